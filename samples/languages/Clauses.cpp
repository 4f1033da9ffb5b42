#include "languages/Syntax.h"

using namespace DictionaryWriter;

TAgreement AgreementWithAuxiliary()
{
	return {{{}, u"Compound, FirstSingular", u"FirstPerson, Singular, #Uncoordinated"},
	        {{}, u"Compound, SecondSingular", u"SecondPerson, Singular, #Uncoordinated"},
	        {{}, u"Compound, ThirdSingular", u"ThirdPerson | NoPerson, Singular, #Uncoordinated"},
	        {{}, u"Compound, FirstPlural", u"FirstPerson, Plural, #Uncoordinated"},
	        {{}, u"Compound, SecondPlural", u"SecondPerson, Plural, #Uncoordinated"},
	        {{}, u"Compound, ThirdPlural", u"ThirdPerson | NoPerson, Plural, #Uncoordinated"}};
}

TAgreement AgreementInTense()
{
	return {{{}, u"PresentAuxiliary", u"Present"},
	        {{}, u"PastAuxiliary", u"Past"},
	        {{}, u"FutureAuxiliary", u"~Present, ~Past"}};
}

TAgreement AgreementWithSubject()
{
	TAgreement variants = {
		{{u"Number", u"Person"}, u"Finite", u"#Uncoordinated, Uncounted | Counted"},
		{{u"Number"}, u"Finite, ThirdPerson", u"Relative"},
		{{}, u"(Finite, ThirdPerson) | Compound", u"Uninflected"},
		{{}, u"Verb, Dependent", u"#Proform"},
		// "The boy and the girl sleep", but also "the boy or the girl sleeps".
		{{}, u"(Finite, Plural) | (Compound, FirstPlural | SecondPlural | ThirdPlural)", u"#Coordinated"},
		{.Categories = {u"Number", u"Person"},
	     .HeadCondition = u"Finite",
	     .DependentCondition = u"#Coordinated, ~AfterAnd, ~AfterBoth",
	     .IsRare = true},
		{{}, u"Compound, ThirdSingular", u"#Coordinated, Singular, ~AfterAnd, ~AfterBoth", true}};
	std::ranges::copy(AgreementWithAuxiliary(), std::back_inserter(variants));
	return variants;
}

namespace {

void describeSlotsOfClauses(CLanguage& language, const CClauses& clauses)
{
	CSurfaceSlots& slots = language.SurfaceSlots;
	// A participant may be understood, or stand elsewhere.
	const auto addParticipant = [&](CSurfaceSlotDescription slot) {
		slot.CanStayEmpty = true;
		AddSlotOfPhrase(language, std::move(slot));
	};
	addParticipant({.Name = u"Subject",
	                .FillerCondition = u"AsSubject",
	                .AgreementRule = clauses.Subject,
	                .RequiredFillingRule = AddUnderstoodSubjects(language, clauses)});
	slots.Add({.Name = u"Auxiliary", .FillerCondition = u"Finite, Indicative", .AgreementRule = clauses.Auxiliary});
	addParticipant({.Name = u"Object",
	                .SemanticSlots = {u"Object"},
	                .FillerCondition = u"AsObject",
	                .AgreementRule = clauses.Object});
	addParticipant(
		{.Name = u"IndirectObject", .SemanticSlots = {u"Addressee"}, .FillerCondition = u"AsIndirectObject"});
	addParticipant({.Name = u"Performer", .SemanticSlots = {u"Agent"}, .FillerCondition = u"AsPerformer"});
	addParticipant({.Name = u"Predicative", .SemanticSlots = {u"Identity"}, .FillerCondition = u"AsPredicative"});
	slots.Add({.Name = u"IdiomaticObject",
	           .Type = TSurfaceSlotType::Idiomatic,
	           .FillerCondition = u"AsObject",
	           .AgreementRule = clauses.Object});
	AddSlotOfPhrase(language, {.Name = u"Infinitive",
	                           .SemanticSlots = {u"Content"},
	                           .FillerCondition = u"AsInfinitive, Statement",
	                           .ControlRule = AddControlOfInfinitives(language)});

	slots.Add({.Name = u"Subordinator", .CanBeRight = false});
	slots.Add({.Name = u"ContentClause",
	           .SemanticSlots = {u"Content"},
	           .FillerCondition = u"Predicate, Statement | AsIndirectQuestion",
	           .CanBeLeft = false,
	           .RightPunctuators = clauses.AroundContentClause,
	           .ContinuesChain = true, // one pair of commas encloses all conjuncts
	           .KeepsSourcePunctuation = true,
	           .ControlRule = clauses.SubjectGoesOn ? AddControlOfContentClauses(language) : CLabel()});

	const auto between = [&](std::u16string_view left, std::u16string_view right) {
		return Between(language, left, right);
	};
	TPunctuation behindSpeech = clauses.BehindSpeech;
	for (const std::u16string_view sign : {u"Comma", u"Dash", u"SentenceStop", u"Space"})
		behindSpeech.push_back(OnlyRead(between(u"Space", sign)));
	slots.Add({.Name = u"Speech",
	           .SemanticSlots = {u"Content"},
	           .FillerCondition = u"Quotation",
	           .LeftPunctuators = behindSpeech,
	           .RightPunctuators = {between(u"Colon", u"Space"), OnlyRead(between(u"Comma", u"Space")),
	                                OnlyRead(between(u"Space", u"Space"))}});
}

// What verbs want beside them depends on their meaning.
void describeGovernment(CLanguage& language, const CClauses& clauses)
{
	const auto govern = [&](CLanguage::TNames meanings, const std::vector<CForm>& forms) {
		const CParadigmLevel level = language.SyntParadigms.AddLevel(u"Government", forms);
		for (const std::u16string_view meaning : meanings)
			language.Meaning(meaning).PrivateParadigmLevels.push_back(level);
	};
	const CForm transitive = {.Grammeme = u"Transitive", .Slots = {{u"Object"}}, .Condition = u"Active"};
	const CForm absolute = {.Grammeme = u"Intransitive", .Condition = u"Active", .Quality = -1024};
	const CForm passive = {.Grammeme = u"Passivized", .Condition = u"Passive"};
	// "Says that the dog sleeps".
	const CForm reporting = {
		.Grammeme = u"Reporting", .Slots = {{u"ContentClause", u"AfterThat"}}, .Condition = u"Active"};
	// "Asks or says where the dog sleeps", "asks the girl whether the dog sleeps".
	const CForm wondering = {
		.Grammeme = u"Reporting", .Slots = {{u"ContentClause", u"AsIndirectQuestion"}}, .Condition = u"Active"};
	CForm wonderingAloud = wondering;
	wonderingAloud.Slots.push_back({u"Object"});
	const CForm quoting = {.Grammeme = u"Quoting", .Slots = {{u"Speech"}}, .Condition = u"Active"};

	const CForm intending = {.Grammeme = u"Intending", .Slots = {{u"Infinitive"}}, .Condition = u"Active"};
	const CForm requesting = {
		.Grammeme = u"Requesting", .Slots = {{u"Object"}, {u"Infinitive"}}, .Condition = u"Active"};
	// "The boy gives the girl a flower", "reads to the girl", "says to the girl that the dog sleeps".
	const auto toSomebody = [](const std::vector<CForm>& forms) {
		std::vector<CForm> all = forms;
		for (CForm form : forms) {
			form.Slots.push_back({u"IndirectObject"});
			all.push_back(std::move(form));
		}
		return all;
	};

	// "The dog sees the cat", "the dog sees", "the cat was seen".
	govern({u"Having", u"Taking", u"Opening", u"Doing", u"Building"}, {transitive, absolute, passive});
	govern({u"Seeing"}, {transitive, absolute, passive, reporting, wondering});
	govern({u"Giving", u"Buying"}, toSomebody({transitive, absolute, passive}));
	govern({u"Reading", u"Writing"}, toSomebody({transitive, absolute, passive, reporting}));
	// What nobody knows may want anything of this. Whatever it may want costs every text.
	std::vector<CForm> unknown = {transitive, transitive};
	unknown.back().Slots.push_back({u"IndirectObject", u"AsSureIndirectObject"});
	unknown.insert(unknown.end(), {absolute, passive, reporting, intending});
	unknown.back().Quality = -1024;
	govern({u"UnknownProcess"}, unknown);
	// "The cat is in the garden", "the man is a teacher".
	const CForm existential = {.Grammeme = u"Existential", .Condition = u"Active"};
	const CForm copular = {.Grammeme = u"Copular", .Slots = {{u"Predicative"}}, .Condition = u"Active"};
	std::vector<CForm> existence = {existential, copular};
	std::ranges::copy(clauses.Existence, std::back_inserter(existence));
	govern({u"Existence"}, existence);
	// "The boy wants to read", "wants the girl to read" or «хочет, чтобы девочка читала».
	CForm wishing = {.Grammeme = u"Wishing", .Slots = {{u"ContentClause", u"AfterSoThat"}}, .Condition = u"Active"};
	if (clauses.CanWantSomebodyToAct) {
		wishing.Slots = requesting.Slots;
		wishing.Quality = -1024;
	}
	govern({u"Wanting"}, {intending, transitive, wishing});
	// What is left out may be any of these.
	std::vector<CForm> repeated = toSomebody({transitive, absolute, passive});
	repeated.insert(repeated.end(), {intending, existential, copular});
	govern({u"Repeating"}, repeated);
	// "The teacher asks the girl to write", "the girl was asked to write".
	std::vector<CForm> asking = {requesting,
	                             {.Grammeme = u"Intending", .Slots = {{u"Infinitive"}}, .Condition = u"Passive"},
	                             transitive,
	                             passive};
	if (!clauses.CanWantSomebodyToAct) // «попросил, чтобы девочка написала»
		asking.push_back(wishing);
	govern({u"Asking"}, asking);
	// "The teacher asked: 'Where is the dog?'", "asked the girl: …"
	const CForm quotingToSomebody = {
		.Grammeme = u"Quoting", .Slots = {{u"Object"}, {u"Speech"}}, .Condition = u"Active"};
	govern({u"Inquiring"}, {quoting, quotingToSomebody, wondering, wonderingAloud, transitive, absolute, passive});
	// "'The dog sleeps,' said the girl".
	// «Сказала, что хочет спать»: who says something seldom says what was asked.
	CForm answering = wondering;
	answering.Quality = -1536;
	std::vector<CForm> saying = toSomebody({quoting, reporting, answering, transitive, absolute, passive});
	if (clauses.CanOmitSubordinator) {
		saying.push_back({.Grammeme = u"Reporting",
		                  .Slots = {{u"ContentClause", u"Unsubordinated, #Analysis"}},
		                  .Condition = u"Active",
		                  .Quality = -512});
	}
	govern({u"Saying"}, saying);
}

CParadigmLevel addSubordination(CLanguage& language, const CClauses& clauses)
{
	std::vector<CForm> forms = MarkedForms(language, u"Subordinator", clauses.Subordinators);
	forms.insert(forms.begin(), {u"Unsubordinated"});
	return language.SyntParadigms.AddLevel(u"Subordination", forms);
}

std::vector<std::u16string> categoriesOf(const CPredicates& predicates)
{
	std::vector<std::u16string> categories = predicates.Categories;
	categories.insert(categories.end(), {u"PartOfSpeech", u"Use", u"ClauseType", u"Concord", u"AuxiliaryTense"});
	return categories;
}

void describeVerbs(CLanguage& language, const CCommonLevels& common, const CParadigmLevel& subordination,
                   const CClauses& clauses)
{
	describeGovernment(language, clauses);
	const CPredicates& verbs = clauses.Verbs;
	CSyntParadigms& paradigms = language.SyntParadigms;
	// Every verb has a subject, though only a predicate has it in the text.
	const auto withSubject = [](std::u16string grammeme, std::u16string subject, std::u16string condition) {
		return CForm{
			.Grammeme = std::move(grammeme),
			.Slots = {{u"Subject", std::move(subject)}},
			.Diatheses = {{u"Agent", {u"Subject"}, u"Active, ~Owning"}, {u"Object", {u"Subject"}, u"Passive | Owning"}},
			.Condition = std::move(condition)};
	};
	CForm command = withSubject(u"Command", u"#DefaultFiller", clauses.Command + u", Statement");
	command.Quality = -1024;
	std::vector<CForm> predication = {withSubject(u"Predicate", {}, verbs.WithSubject), command,
	                                  withSubject(u"Dependent", u"#Proform", verbs.Dependent)};
	predication.insert(predication.end(), verbs.Impersonal.begin(), verbs.Impersonal.end());
	std::u16string showsSubject;
	for (const CShownSubject& shown : clauses.ShownByVerb)
		showsSubject += (showsSubject.empty() ? u"(" : u" | (") + shown.Form + u")";
	if (!showsSubject.empty()) {
		predication.push_back(withSubject(u"Predicate", u"#DefaultFiller", showsSubject + u", #Analysis"));
		predication.back().Quality = -1024;
	}
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Performer", {u"NoPerformer", u"WithPerformer"});
	const CParadigmLevel performer = paradigms.AddLevel(
		u"Performer",
		{{u"NoPerformer"}, {.Grammeme = u"WithPerformer", .Slots = {{u"Performer"}}, .Condition = u"Passive"}});

	std::vector<std::u16string> categories = categoriesOf(verbs);
	CSyntParadigmDescription listed = {
		.Name = u"Verbs",
		.Categories = categories,
		.Condition = u"Verb, Independent",
		.UniversalLevels = {common.Conjunction, subordination, paradigms.AddLevel(u"Predication", predication),
	                        paradigms.AddLevel(u"Auxiliary", verbs.Auxiliaries), AddNegation(language, verbs.Negation),
	                        performer, AddCircumstances(language, 0), common.Remark, AddFronting(language, clauses)},
		.LexicalLevels = {paradigms.AddLevel(u"Government", {{.Grammeme = u"Intransitive", .Condition = u"Active"}})},
		.Order = verbs.Order};
	std::ranges::copy(verbs.Others, std::back_inserter(listed.UniversalLevels));
	paradigms.Add(listed);
	// A word that may be a verb or a noun needs its case to be rated by what mostly stands there: «Смит спит».
	listed.Name = u"Verbs that nobody knows";
	listed.Categories.push_back(u"Case");
	listed.Condition = u"Verb, Unlisted";
	paradigms.Add(listed);

	categories = verbs.Categories;
	categories.insert(categories.end(), {u"PartOfSpeech", u"Use"});
	paradigms.Add({.Name = u"Auxiliaries", .Categories = categories, .Condition = u"Verb, Helping"});
}

// In "the book is old" the adjective is the head, since a language may do without the copula.
void describeAdjectives(CLanguage& language, const CCommonLevels& common, const CParadigmLevel& subordination,
                        const CPredicates& adjectives, const CDegrees& degrees)
{
	CSyntParadigms& paradigms = language.SyntParadigms;
	const CParadigmLevel predication =
		paradigms.AddLevel(u"Predication", {{.Grammeme = u"Dependent", .Condition = adjectives.Dependent},
	                                        {.Grammeme = u"Predicate",
	                                         .Slots = {{u"Subject"}},
	                                         .Diatheses = {{u"Bearer", {u"Subject"}}},
	                                         .Condition = adjectives.WithSubject}});
	std::vector<CParadigmLevel> levels = {common.Conjunction, subordination, predication,
	                                      paradigms.AddLevel(u"Auxiliary", adjectives.Auxiliaries),
	                                      AddNegation(language, adjectives.Negation)};
	std::ranges::copy(DescribeDegrees(language, degrees), std::back_inserter(levels));
	std::ranges::copy(adjectives.Others, std::back_inserter(levels));
	paradigms.Add({.Name = u"Adjectives",
	               .Categories = categoriesOf(adjectives),
	               .Condition = u"Adjective",
	               .UniversalLevels = levels,
	               .Order = adjectives.Order});
}

} // namespace

void DescribeClauses(CLanguage& language, const CCommonLevels& common, const CClauses& clauses)
{
	describeSlotsOfClauses(language, clauses);
	const CParadigmLevel subordination = addSubordination(language, clauses);
	describeVerbs(language, common, subordination, clauses);
	describeAdjectives(language, common, subordination, clauses.Adjectives, clauses.Degrees);
}
