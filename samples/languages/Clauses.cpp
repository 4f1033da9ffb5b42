/*
 * Builds the clause grammar of one language from the settings in a CClauses. DescribeClauses is
 * the entry: it registers the surface slots first, then the paradigms of verbs and adjectives,
 * whose forms refer to slots by name. The levels for subordination and adverbial clauses are made
 * once and handed to both kinds of predicate. What the steps share is the CLanguage, which grows
 * with each call. The agreement functions stand apart, since they only return tables of variants
 * and touch no language.
 */
#include "languages/AdverbialClauses.h"

using namespace DictionaryWriter;

// A compound form has person and number in one grammeme, so there is no category to compare and
// each row pairs fixed values: FirstSingular goes with a subject that is FirstPerson and Singular.
// A subject without person counts as third. Coordinated subjects are left to AgreementWithSubject.
TAgreement AgreementWithAuxiliary()
{
	return {{{}, u"Compound, FirstSingular", u"FirstPerson, Singular, #Uncoordinated"},
	        {{}, u"Compound, SecondSingular", u"SecondPerson, Singular, #Uncoordinated"},
	        {{}, u"Compound, ThirdSingular", u"ThirdPerson | NoPerson, Singular, #Uncoordinated"},
	        {{}, u"Compound, FirstPlural", u"FirstPerson, Plural, #Uncoordinated"},
	        {{}, u"Compound, SecondPlural", u"SecondPerson, Plural, #Uncoordinated"},
	        {{}, u"Compound, ThirdPlural", u"ThirdPerson | NoPerson, Plural, #Uncoordinated"}};
}

// The last row takes whatever is neither Present nor Past, so an auxiliary with no tense of its
// own also counts as future.
TAgreement AgreementInTense()
{
	return {{{}, u"PresentAuxiliary", u"Present"},
	        {{}, u"PastAuxiliary", u"Past"},
	        {{}, u"FutureAuxiliary", u"~Present, ~Past"}};
}

// The kind of subject selects the row. A row with categories wants equal values on both sides,
// while one with an empty list only tests its two conditions.
TAgreement AgreementWithSubject()
{
	// "The boy and the girl" is coordinated and takes a plural verb. With "or" neither ~AfterAnd
	// nor ~AfterBoth fails, so the rare rows admit a verb that agrees in number and person as
	// well.
	TAgreement variants = {
		{{u"Number", u"Person"}, u"Finite", u"#Uncoordinated, Uncounted | Counted"},
		{{u"Number"}, u"Finite, ThirdPerson", u"Relative"},
		{{}, u"(Finite, ThirdPerson) | Compound", u"Uninflected"},
		{{u"Number"}, u"Finite, ThirdPerson", u"OfGroup, ~NoNumber"}, // "one of us sleeps", "some of us sleep"
		{{}, u"(Finite, ThirdPerson) | (Compound, ThirdSingular | ThirdPlural)", u"OfGroup, NoNumber"},
		{{}, u"Verb, Dependent", u"#Proform"},
		// "The boy and the girl sleep", but also "the boy or the girl sleeps".
		{{}, u"(Finite, Plural) | (Compound, FirstPlural | SecondPlural | ThirdPlural)", u"#Coordinated"},
		{.Categories = {u"Number", u"Person"},
	     .HeadCondition = u"Finite",
	     .DependentCondition = u"#Coordinated, ~AfterAnd, ~AfterBoth",
	     .IsRare = true},
		{{}, u"Compound, ThirdSingular", u"#Coordinated, Singular, ~AfterAnd, ~AfterBoth", true}};
	// The first row covers only finite forms of plain subjects; these six add the compound ones.
	std::ranges::copy(AgreementWithAuxiliary(), std::back_inserter(variants));
	// "The boy and the girl read and write": of what verbs share it isn't known any more that it is coordinated. But «я
	// не слышу, говорите громче» shares nothing.
	variants.push_back({{},
	                    u"(Finite, Plural, ~SecondPerson) | (Compound, FirstPlural | SecondPlural | ThirdPlural)",
	                    u"#Shared, #Uncoordinated, #Analysis",
	                    true});
	return variants;
}

namespace {

// Rules of control and of understood subjects are added to the language while their slot is being
// described, because the slot carries the label that comes back.
void describeSlotsOfClauses(CLanguage& language, const CClauses& clauses)
{
	CSurfaceSlots& slots = language.SurfaceSlots;
	// A participant may be understood, or stand elsewhere.
	const auto addParticipant = [&](CSurfaceSlotDescription slot) {
		// The description is taken by value, so the flag is set on a copy of its own before that
		// is moved on.
		slot.CanStayEmpty = true;
		AddSlotOfPhrase(language, std::move(slot));
	};
	// When the subject is empty, the filling rule offers a pronoun from clauses.Listeners in a
	// command, or from clauses.ShownByVerb in a predicate whose form shows the person.
	addParticipant({.Name = u"Subject",
	                .FillerCondition = u"AsSubject",
	                .AgreementRule = clauses.Subject,
	                .RequiredFillingRule = AddUnderstoodSubjects(language, clauses)});
	slots.Add({.Name = u"Copula", .CanBeRight = false}); // "will be old", "be careful"
	slots.Add({.Name = u"Auxiliary", .FillerCondition = u"Finite, Indicative", .AgreementRule = clauses.Auxiliary});
	addParticipant({.Name = u"Object",
	                .SemanticSlots = {u"Object"},
	                .FillerCondition = u"AsObject",
	                .AgreementRule = clauses.Object});
	addParticipant(
		{.Name = u"IndirectObject", .SemanticSlots = {u"Addressee"}, .FillerCondition = u"AsIndirectObject"});
	// Object and Complement express the same semantic slot and differ in what may fill them:
	// AsObject there, anything Nominal here.
	addParticipant({.Name = u"Complement", .SemanticSlots = {u"Object"}, .FillerCondition = u"Nominal"});
	addParticipant({.Name = u"Matter", .SemanticSlots = {u"Matter"}, .FillerCondition = u"Nominal"});
	addParticipant({.Name = u"Performer", .SemanticSlots = {u"Agent"}, .FillerCondition = u"AsPerformer"});
	addParticipant({.Name = u"Predicative", .SemanticSlots = {u"Identity"}, .FillerCondition = u"AsPredicative"});
	addParticipant({.Name = u"Impression", .SemanticSlots = {u"Quality"}, .FillerCondition = u"AsImpression"});
	// Filled and agreeing like Object, but without a semantic slot, since a noun inside an idiom
	// plays no part of its own.
	slots.Add({.Name = u"IdiomaticObject",
	           .Type = TSurfaceSlotType::Idiomatic,
	           .FillerCondition = u"AsObject",
	           .AgreementRule = clauses.Object});
	// The infinitive has a subject that isn't in the text. The control rule finds it among the
	// participants of the governing verb, whose government decides which one: with Advising it is
	// the Complement.
	AddSlotOfPhrase(language, {.Name = u"Infinitive",
	                           .SemanticSlots = {u"Content"},
	                           .FillerCondition = u"AsInfinitive, Statement",
	                           .ControlRule = AddControlOfInfinitives(language, clauses)});

	// OfAnybody has no subject slot, so this slot needs no control rule, unlike Infinitive.
	AddSlotOfPhrase(language,
	                {.Name = u"Deed", .SemanticSlots = {u"Content"}, .FillerCondition = u"OfAnybody, Statement"});

	slots.Add({.Name = u"Subordinator", .CanBeRight = false});
	// Only a language with SubjectGoesOn looks for the clause's subject in the main clause;
	// otherwise the label stays empty and no control rule is added.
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
	// Works on a copy, since clauses is const. The language's own marks stay in front, and the
	// four pairs added behind them all pass through OnlyRead.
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

// The plain form is put before the marked ones, so that a clause may also do without a
// subordinator. The slot Opinion asks for Unsubordinated by this name.
CParadigmLevel addSubordination(CLanguage& language, const CClauses& clauses)
{
	std::vector<CForm> forms = MarkedForms(language, u"Subordinator", clauses.Subordinators);
	forms.insert(forms.begin(), {u"Unsubordinated"});
	return language.SyntParadigms.AddLevel(u"Subordination", forms);
}

// Adds to the language's own categories the five that verbs and adjectives share as heads of
// clauses. Helping verbs don't use it, as they need only two of these.
std::vector<std::u16string> categoriesOf(const CPredicates& predicates)
{
	std::vector<std::u16string> categories = predicates.Categories;
	categories.insert(categories.end(), {u"PartOfSpeech", u"Use", u"ClauseType", u"Concord", u"AuxiliaryTense"});
	return categories;
}

// Collects all forms of predication before the level is added, then registers three paradigms:
// listed verbs, unlisted verbs with the same levels, and helping verbs with none.
void describeVerbs(CLanguage& language, const CCommonLevels& common, const std::vector<CParadigmLevel>& ofClauses,
                   const CClauses& clauses)
{
	DescribeGovernment(language, clauses);
	const CPredicates& verbs = clauses.Verbs;
	CSyntParadigms& paradigms = language.SyntParadigms;
	// Every verb has a subject, though only a predicate has it in the text.
	const auto withSubject = [](std::u16string grammeme, std::u16string subject, std::u16string condition) {
		// The diatheses tell which role the subject expresses: the Agent in "the boy reads", the
		// Object in "the book is read", the Addressee in "the girl is given a book". Owning and
		// Pleasing verbs are excluded from the first, so that even their active subject is the
		// Object.
		return CForm{.Grammeme = std::move(grammeme),
		             .Slots = {{u"Subject", std::move(subject)}},
		             .Diatheses = {{u"Agent", {u"Subject"}, u"Active, ~Owning, ~Pleasing"},
		                           {u"Object", {u"Subject"}, u"(Passive, ~Endowed) | Owning | Pleasing"},
		                           {u"Addressee", {u"Subject"}, u"Endowed"}},
		             .Condition = std::move(condition)};
	};
	CForm command = withSubject(u"Command", u"#DefaultFiller", clauses.Command + u", Statement");
	// Set before the copy below is taken, but the late command then gets a much lower value of its
	// own.
	command.Quality = -1024;
	// Nobody begins to command in the middle of a sentence.
	CForm lateCommand = command;
	// The two conditions are opposites, so a command meets exactly one: "Read!" at the left edge
	// costs 1024, the same word further inside costs 5120 when analysed. Synthesis uses only this
	// one. The parentheses hold clauses.Command together whatever commas it contains.
	command.Condition = u"(" + clauses.Command + u"), Statement, #AtLeftEdge | #HasPreviousConjunct | #Synthesis";
	lateCommand.Condition = u"(" + clauses.Command + u"), Statement, ~#AtLeftEdge, #NoPreviousConjunct, #Analysis";
	lateCommand.Quality = -5120;
	// The predicate leaves its subject to the conditions of the slot. A dependent verb has a
	// #Proform instead, for which AgreementWithSubject keeps a row that asks for no number or
	// person.
	std::vector<CForm> predication = {withSubject(u"Predicate", {}, verbs.WithSubject), command, lateCommand,
	                                  withSubject(u"Dependent", u"#Proform", verbs.Dependent)};
	predication.insert(predication.end(), verbs.Impersonal.begin(), verbs.Impersonal.end());
	predication.push_back( // "it is good to read"
		{.Grammeme = u"OfAnybody", .Condition = u"Verb, AsFullInfinitive, Infinitive, Active", .Quality = -256});
	// "Reads a book": a piece of a sentence whose subject is missing. No slot takes it but the one for whatever is
	// left.
	predication.push_back(
		{.Grammeme = u"Unfinished",
	     .Condition = u"(Finite, Indicative, NoAuxiliary) | WithDo | WithWill | WithHave, Active, #Analysis",
	     .Quality = -4096});
	// The form above is for analysis only and this one for synthesis only. It takes the verb forms
	// of both Predicate and Dependent, but gives them no subject slot.
	predication.push_back({.Grammeme = u"Unfinished",
	                       .Condition = u"(" + verbs.WithSubject + u") | (" + verbs.Dependent + u"), #Synthesis"});
	// Two forms "A, B" and "C, D" become "(A, B) | (C, D)". Without parentheses the bar would join
	// only B and C, as it binds closer than the comma.
	std::u16string showsSubject;
	for (const CShownSubject& shown : clauses.ShownByVerb)
		showsSubject += (showsSubject.empty() ? u"(" : u" | (") + shown.Form + u")";
	// With nothing collected the condition would start with a comma and name no verb form, so the
	// whole variant is left out.
	if (!showsSubject.empty()) {
		// Limited to analysis, just as the filling rule for ShownByVerb is not used in synthesis:
		// there the subject is put into words.
		predication.push_back(withSubject(u"Predicate", u"#DefaultFiller", showsSubject + u", #Analysis"));
		predication.back().Quality = -1024;
	}
	// Only a passive verb has this slot: its subject is no longer the Agent, so that role is free
	// for "by the boy".
	const CParadigmLevel performer = paradigms.AddLevel(
		u"Performer",
		{{u"NoPerformer"}, {.Grammeme = u"WithPerformer", .Slots = {{u"Performer"}}, .Condition = u"Passive"}});

	std::vector<std::u16string> categories = categoriesOf(verbs);
	// Kept in a variable because it is registered twice, with a few fields changed in between.
	CSyntParadigmDescription listed = {
		.Name = u"Verbs",
		.Categories = categories,
		.Condition = u"Verb, Independent | Pointing",
		.UniversalLevels = {common.Conjunction, paradigms.AddLevel(u"Predication", predication),
	                        paradigms.AddLevel(u"Auxiliary", verbs.Auxiliaries), AddNegation(language, verbs.Negation),
	                        performer, AddCircumstances(language, 0, {}, {u"Comment"}), common.Remark,
	                        AddFronting(language, clauses),
	                        // "Reads more than the girl".
	                        paradigms.AddLevel(u"Standard", {{u"NoStandard"},
	                                                         {.Grammeme = u"WithStandard",
	                                                          .Slots = {{u"Standard", u"Than | BeforeStandard"}},
	                                                          .Quality = -512}})},
		.LexicalLevels = {paradigms.AddLevel(u"Government", {{.Grammeme = u"Intransitive", .Condition = u"Active"}})},
		.Order = verbs.Order};
	// These must be appended before the first Add, so that both listed and unlisted verbs get
	// them.
	std::ranges::copy(ofClauses, std::back_inserter(listed.UniversalLevels));
	std::ranges::copy(verbs.Others, std::back_inserter(listed.UniversalLevels));
	std::ranges::copy(verbs.Defaults, std::back_inserter(listed.LexicalLevels));
	paradigms.Add(listed);
	// A word that may be a verb or a noun needs its case to be rated by what mostly stands there: «Смит спит».
	listed.Name = u"Verbs that nobody knows";
	listed.Categories.push_back(u"Case");
	listed.Condition = u"Verb, Unlisted";
	paradigms.Add(listed);

	// Starts again from the language's own categories, without ClauseType, Concord and
	// AuxiliaryTense, which belong to the verb that heads the clause. A helping verb only fills a
	// slot there.
	categories = verbs.Categories;
	categories.insert(categories.end(), {u"PartOfSpeech", u"Use"});
	paradigms.Add({.Name = u"Auxiliaries", .Categories = categories, .Condition = u"Verb, Helping"});
}

// In "the book is old" the adjective is the head, since a language may do without the copula.
void describeAdjectives(CLanguage& language, const CCommonLevels& common, const std::vector<CParadigmLevel>& ofClauses,
                        const CPredicates& adjectives, const CDegrees& degrees)
{
	CSyntParadigms& paradigms = language.SyntParadigms;
	// Adjectives have no voice, so one diathesis without a condition is enough: the subject is the
	// Bearer. As a dependent, in "the old book", the adjective has no subject slot.
	std::vector<CForm> predication = {{.Grammeme = u"Dependent", .Condition = adjectives.Dependent},
	                                  {.Grammeme = u"Predicate",
	                                   .Slots = {{u"Subject"}},
	                                   .Diatheses = {{u"Bearer", {u"Subject"}}},
	                                   .Condition = adjectives.WithSubject}};
	std::ranges::copy(adjectives.Impersonal, std::back_inserter(predication));
	// An empty string means that adjectives have no such form in this language. Adding it anyway
	// would give a condition that begins with a comma.
	if (!adjectives.Command.empty()) {
		predication.push_back({.Grammeme = u"Command",
		                       .Slots = {{u"Subject", u"#DefaultFiller"}},
		                       .Diatheses = {{u"Bearer", {u"Subject"}}},
		                       .Condition = adjectives.Command + u", Statement"});
	}
	// One setting yields two forms: BeingSo keeps a subject slot for a #Proform, while OfAnybody
	// has none and is rated lower, as with verbs.
	if (!adjectives.Infinitive.empty()) {
		predication.push_back({.Grammeme = u"BeingSo",
		                       .Slots = {{u"Subject", u"#Proform"}},
		                       .Diatheses = {{u"Bearer", {u"Subject"}}},
		                       .Condition = adjectives.Infinitive});
		predication.push_back(
			{.Grammeme = u"OfAnybody", .Condition = u"AsFullInfinitive, " + adjectives.Infinitive, .Quality = -256});
	}
	// "Predicate | BeingSo" names forms of the predication level above, so renaming one there
	// means changing it here too.
	std::vector<CParadigmLevel> levels = {
		common.Conjunction, paradigms.AddLevel(u"Predication", predication),
		paradigms.AddLevel(u"Auxiliary", adjectives.Auxiliaries), AddNegation(language, adjectives.Negation),
		AddCircumstances(language, 0, u"Predicate | BeingSo", {u"Comment"}, u"OfNoExtent | OfSelection")};
	std::ranges::copy(DescribeDegrees(language, degrees), std::back_inserter(levels));
	std::ranges::copy(ofClauses, std::back_inserter(levels));
	std::ranges::copy(adjectives.Others, std::back_inserter(levels));
	paradigms.Add({.Name = u"Adjectives",
	               .Categories = categoriesOf(adjectives),
	               .Condition = u"Adjective",
	               .UniversalLevels = levels,
	               .LexicalLevels = {paradigms.AddLevel(u"Government", {{u"Intransitive"}})},
	               .Order = adjectives.Order});
}

} // namespace

void DescribeClauses(CLanguage& language, const CCommonLevels& common, const CClauses& clauses)
{
	describeSlotsOfClauses(language, clauses);
	DescribeStandards(language, clauses.Degrees.AroundStandard);
	// Calling addSubordination separately for verbs and adjectives would add the level
	// Subordination twice.
	const std::vector<CParadigmLevel> ofClauses = {addSubordination(language, clauses),
	                                               DescribeAdverbialClauses(language, clauses)};
	describeVerbs(language, common, ofClauses, clauses);
	describeAdjectives(language, common, ofClauses, clauses.Adjectives, clauses.Degrees);
}
