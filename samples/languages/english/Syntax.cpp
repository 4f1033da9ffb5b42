#include "languages/Syntax.h"
#include "languages/english/English.h"

using namespace DictionaryWriter;

namespace {

// Only pronouns show their case; prepositions and the order of words tell the rest.
void describeEnglishTerms(CLanguage& english)
{
	english.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Quantity", {u"Uncounted", u"Counted"});
	DescribeSyntacticTerms(english);

	CGrammarValueExpressions& terms = english.Conditions;
	terms.Define(u"InSubjectCase", u"Common | Nominative | ZeroCase");
	terms.Define(u"InObjectCase", u"Common | Objective | ZeroCase");

	terms.Define(u"AsSubject", u"Bare, InSubjectCase");
	terms.Define(u"AsObject", u"Bare, InObjectCase");
	terms.Define(u"AsIndirectObject", u"Nominal, InObjectCase, NoPreposition | To, (~Neuter, ~Demonstrative) | To");
	// "Showed the girl a flower", but no row of nouns, and "went to the boy" tells an aim.
	terms.Define(u"AsSureIndirectObject", u"NoPreposition, ~Undetermined | Personal");
	terms.Define(u"AsMovedIndirectObject", u"To");
	terms.Define(u"AsPerformer", u"Nominal, By");
	terms.Define(u"AsPredicative", u"Bare, ~Possessive");
	terms.Define(u"AsInfinitive", u"Verb, Dependent, WithTo");
	terms.Define(u"AsIndirectQuestion", u"Predicate, IndirectQuestion");

	terms.Define(u"AsPossessor", u"NoPreposition, (Substantive, Possessive) | Belonging");
	terms.Define(u"AsOwner", u"Nominal, Of");
	terms.Define(u"AsHeading", u"InSubjectCase");
	terms.Define(u"AsStandard", u"Nominal, Than");

	terms.Define(u"LeftBehind", u"NoPreposition, Asking | Relating, #Analysis"); // "the table that the cat sleeps on"
	terms.Define(u"AsMovedCircumstance", u"Adverb | ~NoPreposition");
	std::map<std::u16string, std::u16string> otherFillers;
	for (const CPreposition& preposition : English::GetPrepositions()) {
		if (preposition.LeftBehind == preposition.Relation)
			otherFillers.emplace(preposition.Relation, u"LeftBehind");
	}
	DefineRelations(english, English::GetPrepositions(), otherFillers);
	terms.Define(u"AsTime", u"Numeral, At | In");
}

CNounPhrases englishNounPhrases(CLanguage& english)
{
	const CAgreementVariantDescription inNumber = {{u"Number"}}, unknown = {{}, u"Uninflected"};
	// "The cat and the dog that sleep": a translation can't know it, and has the number of the one noun.
	const CAgreementVariantDescription joined = {{}, u"#Coordinated, #Analysis", u"Plural"};
	return {.Categories = {u"Case", u"Number", u"Person", u"Gender", u"Animacy", u"Sex"},
	        .Negation = {u"not/Negation"},
	        .Prepositions = FormsWithPreposition(English::GetPrepositions()),
	        .Articles = {{u"WithDefiniteArticle", u"the/Definite"},
	                     {u"WithIndefiniteArticle", u"a/Indefinite", u"~Plural"}},
	        .Counting = {{u"Uncounted"}, {u"Counted", {{u"Quantity"}}}},
	        .RelativeOwner = u"Possessive",
	        .Pointer = english.AgreementRules.Add(u"Noun and pointer", {{inNumber, unknown}}),
	        .Numeral = english.AgreementRules.Add(u"Noun and numeral", {{inNumber, unknown, {{}, {}, u"InDigits"}}}),
	        .RelativePronoun = english.AgreementRules.Add(u"Noun and relative pronoun",
	                                                      {{inNumber, joined, unknown},
	                                                       {{{}, u"~Sexless", u"Animate"},
	                                                        {{}, u"Sexless | UnseenSex | AnySex", u"Inanimate"},
	                                                        {{}, {}, u"NoAnimacy"}}}),
	        .AroundRelativeClause = {Between(english, u"Space", u"Space"),
	                                 OnlyRead(Between(english, u"Comma", u"Comma")),
	                                 OnlyRead(Between(english, u"Comma", u"Space", -256))},
	        .AroundModifier = {Between(english, u"Space", u"Hyphen")}};
}

// "Will be written", "has been reading": the second auxiliary has the form that the first one asks for.
void addSecondAuxiliaries(CLanguage& english, std::vector<CForm>& forms)
{
	for (const std::u16string name : {u"PassiveMarker", u"AspectMarker"})
		english.SurfaceSlots.Add({.Name = name, .CanBeRight = false});
	const CForm to = MarkedForms(english, u"InfinitiveMarker", {{u"WithTo", u"to/Auxiliary"}}).front();
	const auto auxiliary = [&](std::u16string grammeme, std::u16string word) {
		return MarkedForms(english, u"Auxiliary", {{std::move(grammeme), std::move(word)}}).front();
	};
	const CForm will = auxiliary(u"WithWill", u"will/Auxiliary"), have = auxiliary(u"WithHave", u"have/Auxiliary"),
				be = auxiliary(u"WithBe", u"be/Auxiliary");
	const auto add = [&](CForm form, std::u16string slot, std::u16string_view second, std::u16string formOfSecond,
	                     std::u16string formOfVerb) {
		form.Slots.push_back({std::move(slot), std::move(formOfSecond), &english.LexicalClass(second)});
		form.Condition = std::move(formOfVerb);
		forms.push_back(std::move(form));
	};
	const std::u16string passive = u"Participle, Past, Passive";
	add(to, u"PassiveMarker", u"be/Auxiliary", u"Infinitive", passive);
	add(will, u"PassiveMarker", u"be/Auxiliary", u"Infinitive", passive);
	add(have, u"PassiveMarker", u"be/Auxiliary", u"Participle, Past", passive);

	// What a translation can do without: "is being written", "has been reading", "will have read".
	const std::u16string progressive = u"Participle, Present, #Analysis";
	add(be, u"PassiveMarker", u"be/Auxiliary", u"Participle, Present", passive + u", #Analysis");
	add(have, u"AspectMarker", u"be/Auxiliary", u"Participle, Past", progressive);
	for (const CForm& first : {to, will}) {
		add(first, u"AspectMarker", u"be/Auxiliary", u"Infinitive", progressive);
		add(first, u"AspectMarker", u"have/Auxiliary", u"Infinitive", u"Participle, Past, Active, #Analysis");
	}
}

std::vector<CForm> englishAuxiliaries(CLanguage& english)
{
	std::vector<CForm> forms = MarkedForms(english, u"Auxiliary",
	                                       {{u"WithBe", u"be/Auxiliary", u"Participle, Past, Passive"}, // "was written"
	                                        {u"WithBe", u"be/Auxiliary", u"Participle, Present"},       // "is writing"
	                                        {u"WithHave", u"have/Auxiliary", u"Participle, Past, Active"},
	                                        {u"WithDo", u"do/Auxiliary", u"Infinitive"},
	                                        {u"WithWill", u"will/Auxiliary", u"Infinitive"}});
	forms.push_back({.Grammeme = u"NoAuxiliary", .Condition = u"Finite"});

	english.SurfaceSlots.Add({.Name = u"InfinitiveMarker", .CanBeRight = false});
	forms.push_back(MarkedForms(english, u"InfinitiveMarker", {{u"WithTo", u"to/Auxiliary", u"Infinitive"}}).front());

	addSecondAuxiliaries(english, forms);
	return forms;
}

// The order is strict. Only a word that asks or relates leaves its place, for the first one.
TOrderRules englishOrderOfVerbs()
{
	const std::u16string rest =
		u"IndirectObject[Plain, NoPreposition] if[Transitive | Passivized], "
		u"(Object | IdiomaticObject | Predicative)[Plain], "
		u"Stranded, {IndirectObject[To], Performer, Circumstances}[Plain], Infinitive, Speech, ContentClause, Remark";
	// "Does not read", "not to be read", but "is not in the garden".
	const std::u16string predicate =
		u"ClauseNegation, Negation if[WithTo], InfinitiveMarker, AspectMarker, PassiveMarker, "
		u"Manner[Adverb, Plain], core, Negation if[Finite], " +
		rest;
	return {
		{u"Statement",
	     u"Conjunction, Subordinator, Speech, Circumstances[Plain] -512, Subject[Plain], Auxiliary, " + predicate,
	     u"Statement | AfterWhether"},
		// "'The dog sleeps,' said the girl", but "he said".
		{u"Behind speech",
	     u"Conjunction, Speech!, core, (Subject[~Personal] | (Subject -512))[Plain]!, "
	     u"{IndirectObject[To], Circumstances}[Plain]",
	     u"Statement, Finite"},
		{u"There is",
	     u"Conjunction, Subordinator, Circumstances[Plain] -512, There!, Auxiliary, ClauseNegation, core, Negation, "
	     u"Subject[Plain]!, Circumstances[Plain], Remark",
	     u"Statement | AfterWhether, Existential"},
		{u"Is there", u"Conjunction, Fronted[Asking], core, There!, Subject[Plain]!, Circumstances[Plain], Remark",
	     u"Question, Finite, Existential"},
		// "Who reads the book?"
		{u"Question about the subject", u"Conjunction, Subject[Asking]!, Auxiliary, " + predicate,
	     u"Question | IndirectQuestion"},
		// "Does the girl read?", "which book does the girl read?", "doesn't she read?"
		{u"Question", u"Conjunction, Fronted[Asking], Auxiliary!, ClauseNegation, Subject[Plain], " + predicate,
	     u"Question"},
		// "Is he a teacher?", "where is the cat?"
		{u"Question with be", u"Conjunction, Fronted[Asking], core, Negation, Subject[Plain]!, Negation, " + rest,
	     u"Question, Finite, Copular | Existential"},
		// "Asks which book the girl reads". With a verb that nobody knows, "where" and "when" mostly join clauses, and
	    // to try this too would cost every text.
		{u"Indirect question", u"Conjunction, Fronted[Asking]!, Subject[Plain], Auxiliary, " + predicate,
	     u"IndirectQuestion, Independent"},
		// "That reads the book", "that the girl reads".
		{u"Relative subject", u"Conjunction, Subject[Relating]!, Auxiliary, " + predicate, u"RelativeClause"},
		{u"Relative", u"Conjunction, Fronted[Relating]!, Subject[Plain], Auxiliary, " + predicate, u"RelativeClause"}};
}

// "There is a cat in the garden".
void addThereIs(CLanguage& english)
{
	english.SurfaceSlots.Add({.Name = u"There"});
	const std::vector<CSlotInstanceDescription> there = {{u"There", {}, &english.LexicalClass(u"there/Auxiliary")}};
	english.Meaning(u"Existence")
		.PrivateParadigmLevels.push_back(
			english.SyntParadigms.AddOptional(there, TGrammarCategoryKind::LexicalSyntactic));
}

// "Who does he give it to?", "the table that the cat sleeps on".
std::vector<CStranding> declareStranding(CLanguage& english)
{
	std::vector<CStranding> stranding;
	std::vector<std::u16string> forms = {u"NotStranded"};
	for (const CPreposition& preposition : English::GetPrepositions()) {
		if (!preposition.LeftBehind.empty()) {
			forms.push_back(u"Stranded" + preposition.Form);
			stranding.push_back({forms.back(), preposition.LeftBehind});
		}
	}
	english.Grammar.AddCategory(
		{u"Stranding", TGrammarCategoryKind::LexicalSyntactic, std::move(forms), u"NotStranded"});
	english.SurfaceSlots.Add({.Name = u"Stranded", .CanBeLeft = false});
	return stranding;
}

void describeStranding(CLanguage& english)
{
	std::vector<CMarkedForm> stranded;
	for (const CPreposition& preposition : English::GetPrepositions()) {
		if (!preposition.LeftBehind.empty())
			stranded.push_back({u"Stranded" + preposition.Form, preposition.LexicalClass(), u"WithFronted, #Analysis"});
	}
	std::vector<CForm> forms = MarkedForms(english, u"Stranded", stranded);
	forms.insert(forms.begin(), {u"NotStranded"});
	const CParadigmLevel level = english.SyntParadigms.AddLevel(u"Stranding", forms);
	for (const std::u16string_view meaning : {u"State", u"Perception", u"Communication", u"Transfer", u"Action"})
		english.Meaning(meaning).PrivateParadigmLevels.push_back(level);
}

// "The boy and the girl read and write": of what verbs share it isn't known any more that it is coordinated.
TAgreement englishAgreementWithSubject()
{
	TAgreement variants = AgreementWithSubject();
	variants.push_back({{},
	                    u"(Finite, Plural) | (Compound, FirstPlural | SecondPlural | ThirdPlural)",
	                    u"#Shared, #Uncoordinated, #Analysis",
	                    true});
	return variants;
}

CClauses englishClauses(CLanguage& english)
{
	addThereIs(english);
	const std::vector<CStranding> stranding = declareStranding(english);
	std::vector<CForm> copula = MarkedForms(english, u"Auxiliary", {{u"WithBe", u"be/Auxiliary"}});
	copula.push_back({u"NoAuxiliary"});
	// "Will be old", "has been old".
	english.SurfaceSlots.Add({.Name = u"Copula", .CanBeRight = false});
	const auto addCopula = [&](std::u16string grammeme, std::u16string auxiliary, std::u16string formOfBe) {
		copula.push_back(MarkedForms(english, u"Auxiliary", {{std::move(grammeme), std::move(auxiliary)}}).front());
		copula.back().Slots.push_back({u"Copula", std::move(formOfBe), &english.LexicalClass(u"be/Auxiliary")});
	};
	addCopula(u"WithWill", u"will/Auxiliary", u"Infinitive");
	addCopula(u"WithHave", u"have/Auxiliary", u"Participle, Past");
	const std::u16string rest = u"Copula, DegreeWord, core, Standard[Plain]";
	return {
		.Verbs = {.Categories = {u"Number", u"Person", u"VerbForm", u"Mood", u"Tense", u"Voice", u"There?",
	                             u"Stranding"},
	              .Auxiliaries = englishAuxiliaries(english),
	              .Negation = {u"not/Negation", u"WithTo | (NoAuxiliary, Existential | Copular)", u"Compound"},
	              .WithSubject = u"Indicative | Compound",
	              .Dependent = u"WithTo",
	              .Order = englishOrderOfVerbs()},
		.Adjectives = {.Categories = {u"Degree"},
	                   .Auxiliaries = copula,
	                   .Negation = {u"not/Negation", u"Dependent", u"WithBe | WithWill | WithHave"},
	                   .WithSubject = u"WithBe | WithWill | WithHave",
	                   .Dependent = u"NoAuxiliary",
	                   .Order = {{u"Statement",
	                              u"Conjunction, Subordinator, Subject[Plain], Auxiliary, ClauseNegation, Negation, " +
	                                  rest,
	                              u"Statement | AfterWhether"},
	                             {u"Question about the subject",
	                              u"Conjunction, Subject[Asking]!, Auxiliary, ClauseNegation, " + rest,
	                              u"Question | IndirectQuestion"},
	                             {u"Question",
	                              u"Conjunction, Auxiliary!, ClauseNegation, Subject[Plain], ClauseNegation, " + rest,
	                              u"Question"},
	                             {u"Relative", u"Conjunction, Subject[Relating]!, Auxiliary, ClauseNegation, " + rest,
	                              u"RelativeClause"}}},
		.Degrees = {.More = u"more/Degree", .Most = u"most/Degree", .Very = u"very/Degree"},
		.Subordinators = {{u"AfterThat", u"that/Connection", u"Predicate, Statement"},
	                      {u"AfterWhether", u"whether/Connection", u"Predicate, IndirectQuestion"}},
		.CanOmitSubordinator = true,
		.CanWantSomebodyToAct = true,
		.AroundContentClause = {Between(english, u"Space", u"Space")},
		.BehindSpeech = {Between(english, u"Space", u"Space")},
		.Subject = english.AgreementRules.Add(u"Predicate and subject", {englishAgreementWithSubject()}),
		.Auxiliary =
			english.AgreementRules.Add(u"Predicate and auxiliary", {AgreementWithAuxiliary(), AgreementInTense()}),
		.Command = u"(Imperative, NoAuxiliary) | (Infinitive, WithDo, Negated)",
		.Listeners = {u"you/Listener"},
		.Stranding = stranding};
}

// "'The dog sleeps,' said the girl."
TPunctuation englishEndOfSpeech(CLanguage& english)
{
	const auto endOf = [&](std::u16string_view sign, const std::u16string& place, const std::u16string& what = {}) {
		CSlotPunctuatorsDescription end = Between(english, u"Space", sign);
		end.ParentCondition = u"Quotation, Independent, #Synthesis, " + place;
		end.ChildCondition = CGrammarValueExpressions::Both(u"#NoNextConjunct", what);
		return end;
	};
	// What stands alone may be a title.
	return {endOf(u"Comma", u"#LeftChild"), endOf(u"FullStop", u"#RightChild"),
	        endOf(u"FullStop", u"~#LeftChild, ~#RightChild", u"Predicate | Command")};
}

} // namespace

void English::DescribeSyntax(CLanguage& english)
{
	describeEnglishTerms(english);
	const CCommonLevels common = DescribeCommonDependents(
		english,
		{{u"AfterAnd", u"and/Addition"},
	     {u"AfterOr", u"or/Alternative"},
	     {u"AfterBut", u"but/Contrast"},
	     {u"AfterBoth", u"both/Addition"},
	     {u"AfterEither", u"either/Alternative"}},
		{Between(english, u"Space", u"Space"), OnlyRead(Between(english, u"Space", u"Comma"))});
	DescribeNounPhrases(english, common, englishNounPhrases(english));
	DescribeClauses(english, common, englishClauses(english));
	describeStranding(english);
	DescribeSentences(english, englishEndOfSpeech(english));
	DescribeCoordination(english, {.InsidePair = u"Space",
	                               .BeforeBut = u"Space",
	                               .Comparing = u"AfterAnd",
	                               .Instead = u"AfterBut",
	                               .Shared = {u"PassiveMarker", u"InfinitiveMarker"},
	                               .Repeated = {u"Determiner"}});
	DescribeEllipsis(english, {.Conjunction = u"and", .InPlaceOfVerb = {u"Space", u"Comma"}});
}
