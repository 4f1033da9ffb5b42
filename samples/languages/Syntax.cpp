/*
 * Builds the syntactic ground that the languages share: grammatical categories, named conditions
 * over them, the slots for circumstances, negations and conjunctions, and the paradigm levels that
 * fill these slots. One table of circumstances, made from the relations, feeds the slots, the
 * ordering groups and the level of circumstances, so the three can't drift apart. Names tie the
 * steps together as plain strings: a value declared in a category is named again in conditions and
 * forms, and a slot declared in one function is filled by a level made in another. A changed
 * spelling must therefore be changed in each of these places.
 */
#include "languages/AdverbialClauses.h"
#include "languages/Prepositions.h"

using namespace DictionaryWriter;

// Turns a table of grammemes and their marking words into forms, one for each entry and in the
// same order. The slot is the same for all of them; the lexical class of the word tells the forms
// apart.
std::vector<CForm> MarkedForms(CLanguage& language, std::u16string_view slot, const std::vector<CMarkedForm>& forms)
{
	std::vector<CForm> described;
	for (const CMarkedForm& form : forms) {
		described.push_back({.Grammeme = form.Grammeme, .Condition = form.Condition, .Quality = form.Quality});
		// An entry without a word gets no slot. It is told by its condition and quality alone.
		if (!form.Word.empty())
			described.back().Slots = {{std::u16string(slot), form.WordCondition, &language.LexicalClass(form.Word)}};
	}
	return described;
}

CSlotPunctuatorsDescription Between(const CLanguage& language, std::u16string_view left, std::u16string_view right,
                                    std::int32_t quality)
{
	return {.Left = language.Punctuator(left), .Right = language.Punctuator(right), .Quality = quality};
}

// Works on a copy, so the punctuators that the caller passes stay usable for synthesis. It can be
// wrapped directly around Between.
CSlotPunctuatorsDescription OnlyRead(CSlotPunctuatorsDescription punctuators)
{
	punctuators.ShouldUseInSynthesis = false;
	return punctuators;
}

void AddSlotOfPhrase(CLanguage& language, CSurfaceSlotDescription slot)
{
	slot.LooksPastBrackets = true;
	language.SurfaceSlots.Add(std::move(slot));
}

void DescribeSyntacticTerms(CLanguage& language)
{
	using enum TGrammarCategoryKind;
	// The value of each conjunction of pieces is made by FormOfPiece, as are the grammemes in
	// addConjunctions. Both must go on using it, or a form there would name a value that this
	// category lacks.
	std::vector<std::u16string> conjunctions = {u"NoConjunction", u"AfterAnd",     u"AfterOr",     u"AfterBut",
	                                            u"AfterWhereas",  u"AfterBoth",    u"AfterEither", u"AfterNeither",
	                                            u"AfterNor",      u"AfterNotOnly", u"AfterButAlso"};
	for (const std::u16string& conjunction : GetConjunctionsOfPieces())
		conjunctions.push_back(FormOfPiece(conjunction));
	language.Grammar.AddCategory({u"Conjunction", UniversalSyntactic, conjunctions, u"NoConjunction"});
	// Adverbial clauses get their values from the same list that gives them their parts in a
	// meaning, so a new kind of clause needs no change here.
	std::vector<std::u16string> subordination = {u"Unsubordinated", u"AfterThat", u"AfterWhether", u"AfterSoThat",
	                                             u"AfterWhere"};
	for (const std::u16string& kind : GetAdverbialClauses())
		subordination.push_back(FormOfAdverbialClause(kind));
	language.Grammar.AddCategory({u"Subordination", UniversalSyntactic, subordination, u"Unsubordinated"});
	language.AddCategory(UniversalSyntactic, u"AdverbialClauses", {u"NoAdverbialClauses", u"WithAdverbialClauses"});
	language.AddCategory(UniversalSyntactic, u"Negation", {u"Affirmative", u"Negated"});
	language.AddCategory(UniversalSyntactic, u"Circumstances", {u"NoCircumstances", u"WithCircumstances"});
	// Other rules rely on single values here. DescribeSentences, for instance, bars a heading with
	// WithRelativeOwner and rates one with WithPointer at -3072 rather than -2048.
	language.AddCategory(UniversalSyntactic, u"Determination",
	                     {u"Undetermined", u"WithDefiniteArticle", u"WithIndefiniteArticle", u"WithNo", u"WithPointer",
	                      u"WithQuestionWord", u"WithPossessor", u"WithRelativeOwner", u"AskedOfThis"});
	language.AddCategory(
		UniversalSyntactic, u"Predication",
		{u"Dependent", u"Predicate", u"Command", u"Unfinished", u"OfAnybody", u"Impressing", u"BeingSo"});
	language.AddCategory(UniversalSyntactic, u"Auxiliary",
	                     {u"NoAuxiliary", u"WithBe", u"WithHave", u"WithDo", u"WithDont", u"WithWill", u"WithTo",
	                      u"WithWould", u"WithLet", u"WithUsedTo", u"WithRather", u"WithBetter", u"WithOf",
	                      u"WithBidding", u"WithInfinitive", u"ToDoing", u"OfDoing", u"AboutDoing"});
	// What a word takes beside it; "Otherwise" where no rule asks for more. Sets of values are slow with a category of
	// more than 30.
	language.AddCategory(LexicalSyntactic, u"Government",
	                     {u"Intransitive", u"Transitive", u"Passivized", u"Existential", u"Copular",   u"Intending",
	                      u"Requesting",   u"Witnessing", u"Advising",   u"Wishing",     u"Otherwise", u"Reporting",
	                      u"Able",         u"Appearing",  u"Owning",     u"Missing",     u"Lacking",   u"Pleasing",
	                      u"Befalling",    u"Naming",     u"Momentary",  u"Judging",     u"Demanding", u"Ambient",
	                      u"Capable",      u"Endowed",    u"Presenting", u"Charging",    u"Guessing"});
	language.AddCategory(UniversalSyntactic, u"Performer", {u"NoPerformer", u"WithPerformer"});
	// One value is enough, for the forms that DescribeSentences gives to this level differ in
	// slots, conditions and quality, not in their grammeme.
	language.AddCategory(UniversalSyntactic, u"Contents", {u"Filled"});

	// No form tells these. The order of its words tells the type of a clause; subject and auxiliary tell the person
	// and number of a predicate that shows none, and so agree with each other.
	language.AddCategory(UniversalSyntactic, u"ClauseType",
	                     {u"Statement", u"Question", u"IndirectQuestion", u"RelativeClause", u"ContactClause"});
	language.AddCategory(
		UniversalSyntactic, u"Concord",
		{u"ThirdSingular", u"FirstSingular", u"SecondSingular", u"FirstPlural", u"SecondPlural", u"ThirdPlural"});
	// So does a noun that a numeral asks it: "how many books".
	language.AddCategory(UniversalSyntactic, u"Enquiry", {u"TellsNumber", u"AsksNumber"});
	language.AddCategory(UniversalSyntactic, u"Parts", {u"OfOnePart", u"OfSeveralParts"}); // "twenty-one"
	language.AddCategory(UniversalSyntactic, u"Group", {u"OfNoGroup", u"OfGroup"});        // "one of us"
	// An auxiliary is no part of the meaning, so its predicate must remember its tense.
	language.AddCategory(UniversalSyntactic, u"AuxiliaryTense",
	                     {u"PresentAuxiliary", u"PastAuxiliary", u"FutureAuxiliary"});
	DeclareServiceGrammar(language);

	CGrammarValueExpressions& terms = language.Conditions;
	// Terms build on one another: Bare is made of Nominal, and Nominal of Substantive. A noun type
	// added to or taken from Substantive changes what all three match.
	terms.Define(u"Substantive",
	             u"Noun, NoNounType | CommonNoun | ProperNoun | BeforeNumber | AfterNumber | OfSeveralWords");
	terms.Define(u"Nominal", u"Substantive | (Pronoun, ~Attributive, ~Totalling) | (Pronoun | Numeral, OfGroup)");
	terms.Define(u"Bare", u"Nominal, NoPreposition");
	terms.Define(u"Uninflected", u"Noun, ZeroCase"); // a word that nobody knows may be in any form
	// Not every value of Auxiliary is listed: WithTo, WithOf and WithInfinitive, among others,
	// don't make a predicate compound.
	terms.Define(u"Compound", u"Adjective | WithBe | WithHave | WithDo | WithDont | WithWill | WithWould | WithLet | "
	                          u"WithUsedTo | WithRather | WithBetter");
	terms.Define(u"Asking", u"Interrogative | WithQuestionWord | AsksNumber"); // "which book", "how many books"
	terms.Define(u"Relating", u"Relative | WithRelativeOwner");                // "that", "whose dog"
	// Denies, one by one, the three values of Asking and the two of Relating. Whoever adds a value
	// to either of these must deny it here, too, or a word could be plain and asking at once.
	terms.Define(u"Plain", u"~Interrogative, ~WithQuestionWord, ~AsksNumber, ~Relative, ~WithRelativeOwner");
	terms.Define(u"GradedAdverb", u"Adverb, ~Interrogative, OfNoExtent");
}

// Each kind of circumstance has a slot of its own, called like the part that it plays. What tells of time in several
// ways shares one, where its form tells which.
struct CCircumstance {
	std::u16string Slot;
	std::u16string Filler;
	// Decides between the ordering groups "Times" and "Surroundings".
	bool IsTime = false;
	bool IsShared = false; // then its filler tells which part it plays
};
// The table is built at the first call and kept. The order of the relations matters: one that
// shares a slot must come behind the relation that the slot is named after, since it is looked up
// among the entries made so far. If A comes first and B names A as its slot, the result is one
// entry A with the filler "AsA | AsB", marked as shared. Were B first, it would get a slot of its
// own.
static const std::vector<CCircumstance>& getCircumstances()
{
	static const std::vector<CCircumstance> circumstances = [] {
		std::vector<CCircumstance> all;
		const std::u16string orAdverb = u" | (Adverb, Interrogative | Demonstrative)";
		std::u16string times = u"AsTime";
		for (const CRelation& relation : GetRelations()) {
			// Such a relation gets no entry. Its form is added to what the slot "Time" accepts,
			// and AddCircumstances tells the relation from that form again.
			if (relation.IsInTimeSlot)
				times += u" | As" + relation.Name;
			else if (const auto shared = std::ranges::find(all, relation.Slot, &CCircumstance::Slot);
			         shared != all.end())
				shared->Filler += u" | As" + relation.Name, shared->IsShared = true;
			else
				all.push_back(
					{relation.Name, u"As" + relation.Name + (relation.HasAdverbs ? orAdverb : u""), relation.IsTime});
		}
		// Comes behind the loop because the filler is complete only then. The adverbs are added
		// here once for all relations of time, whatever their HasAdverbs says.
		all.push_back({u"Time", times + orAdverb, true, true});
		// Of the adverbs, a cause takes those that ask, such as "why"; a manner takes any.
		all.push_back({u"Cause", u"Adverb, Interrogative"});
		all.push_back({u"Manner", u"Adverb"});
		return all;
	}();
	return circumstances;
}

static void describeCircumstances(CLanguage& language, const TPunctuation& behindOpening)
{
	language.SurfaceSlots.AddClass({.Name = u"Circumstances", .AllowsSeveralSlots = true});
	for (const auto& [name, filler, isTime, isShared] : getCircumstances()) {
		// A shared slot names no part in the meaning, since it could be any of several.
		// AddCircumstances supplies the part by a diathesis for each form; without it, the filler
		// of such a slot would have no part to play.
		AddSlotOfPhrase(language, {.Name = name,
		                           .Class = u"Circumstances",
		                           .SemanticSlots = isShared ? std::vector<std::u16string>() : std::vector{name},
		                           .FillerCondition = filler,
		                           // "Only saw her twice", "on Monday at six".
		                           .AllowsMultipleFilling = name == u"Manner" || name == u"Time",
		                           .CanStayEmpty = true,
		                           .ConjunctableSlots = GetCircumstanceSlots(),
		                           .LeftPunctuators = behindOpening});
	}
	// Writes a group such as "{A, B}". The test may be a function or a pointer to a field, which
	// std::invoke treats alike. The first name brings the opening brace, so a group needs at least
	// one member: "Time" and "Cause" see to that in the groups below.
	const auto define = [&](std::u16string name, auto belongs) {
		std::u16string group;
		for (const CCircumstance& circumstance : getCircumstances()) {
			if (std::invoke(belongs, circumstance))
				(group += group.empty() ? u"{" : u", ") += circumstance.Slot;
		}
		language.OrderRules.Define(std::move(name), group + u"}");
	};
	define(u"Circumstances", [](const CCircumstance&) { return true; });
	define(u"Times", &CCircumstance::IsTime);
	// Manner is left out of both smaller groups, so an ordering rule has to name it separately or
	// use "Circumstances".
	define(u"Surroundings",
	       [](const CCircumstance& circumstance) { return !circumstance.IsTime && circumstance.Slot != u"Manner"; });
}

std::vector<std::u16string> GetCircumstanceSlots()
{
	std::vector<std::u16string> names;
	std::ranges::transform(getCircumstances(), std::back_inserter(names), &CCircumstance::Slot);
	return names;
}

// Gives one step of an order rule. For the slots A and B and the form F it is "(A{F} | B{F})", and
// with an empty form "(A | B)". The list must not be empty, because the first slot brings the
// opening bracket.
std::u16string AnyOf(const std::vector<std::u16string>& slots, const std::u16string& form)
{
	std::u16string step;
	for (const std::u16string& slot : slots)
		(step += step.empty() ? u"(" : u" | ") += form.empty() ? slot : slot + u"{" + form + u"}";
	return step + u")";
}

// Makes a level of two forms: one without circumstances, and one that offers all their slots
// together with those in "others". The condition and the quality weigh on the second alone, and
// "manner" restricts the filler of that one slot.
CParadigmLevel AddCircumstances(CLanguage& language, std::int32_t quality, const std::u16string& condition,
                                const std::vector<std::u16string>& others, const std::u16string& manner)
{
	CForm some = {.Grammeme = u"WithCircumstances", .Condition = condition, .Quality = quality};
	for (const std::u16string& slot : GetCircumstanceSlots())
		some.Slots.push_back({slot, slot == u"Manner" ? manner : std::u16string()});
	for (const std::u16string& slot : others)
		some.Slots.push_back({slot});
	const std::vector<std::u16string> time = {u"Time"};
	const auto tellByForm = [&](const std::u16string& relation, const std::vector<std::u16string>& slot) {
		some.Diatheses.push_back({relation, slot, {}, u"As" + relation});
	};
	for (const CRelation& relation : GetRelations()) {
		if (relation.IsInTimeSlot)
			tellByForm(relation.Name, time);
		if (relation.Slot.empty())
			continue;
		// Both lines are needed. The slot has lost its own part by being shared, so the relation
		// that it is named after must be told by its form just like the one that joined it. With B
		// in the slot of A, "AsB" leads to B and "AsA" to A.
		tellByForm(relation.Name, {relation.Slot});
		tellByForm(relation.Slot, {relation.Slot});
	}
	some.Diatheses.push_back({u"Time", time, {}, u"AsTime | Adverb"});
	return language.SyntParadigms.AddLevel(u"Circumstances", {{u"NoCircumstances"}, some});
}

// A clause can be negated in two ways: by its auxiliary, which fills no slot here, or by a
// separate word in one of two slots. The quality applies to the forms with a word and not to the
// one with the auxiliary.
CParadigmLevel AddNegation(CLanguage& language, const CNegation& negation, std::int32_t quality)
{
	std::vector<CForm> forms = {{u"Affirmative"}};
	if (!negation.InAuxiliary.empty()) {
		// Without this, a clause with a negative auxiliary would pass as affirmative as well.
		forms[0].Condition = u"~" + negation.InAuxiliary;
		forms.push_back({.Grammeme = u"Negated", .Condition = negation.InAuxiliary});
	}
	const auto add = [&](std::u16string slot, const std::u16string& condition) {
		forms.push_back({.Grammeme = u"Negated",
		                 .Slots = {{std::move(slot), {}, &language.LexicalClass(negation.Word)}},
		                 .Condition = condition,
		                 .Quality = quality});
	};
	// «Не будет спать» is plainer than «будет не спать», and so comes first.
	if (!negation.AuxiliaryCondition.empty())
		add(u"ClauseNegation", negation.AuxiliaryCondition);
	add(u"Negation", negation.Condition);
	return language.SyntParadigms.AddLevel(u"Negation", forms);
}

// A conjunction belongs to the conjunct behind it.
static CParadigmLevel addConjunctions(CLanguage& language, std::vector<CMarkedForm> conjunctions)
{
	// What the conjuncts share stands before the first of them, and so beyond the conjunction.
	language.SurfaceSlots.Add({.Name = u"Conjunction", .CanBeRight = false, .KeepsToLeftEdge = true});
	// Replaces whatever condition the caller has set. The first half of a pair, like "both", needs
	// a conjunct that has none before it; all others, "nor" and "but also" included, need one
	// before them.
	for (CMarkedForm& form : conjunctions) {
		const bool opensPair = form.Grammeme == u"AfterBoth" || form.Grammeme == u"AfterEither" ||
		                       form.Grammeme == u"AfterNeither" || form.Grammeme == u"AfterNotOnly";
		form.Condition = opensPair ? u"#NoPreviousConjunct, #OpensDoubleConjunction" : u"#HasPreviousConjunct";
	}
	// The count is taken beforehand because the loop appends to the same vector; otherwise it
	// would go over its own additions. The entry is copied for the same reason: a reference into
	// the vector could dangle once it grows.
	for (std::size_t i = 0, count = conjunctions.size(); i < count; ++i) {
		const CMarkedForm form = conjunctions[i];
		// These copies are made after the loop above, so their condition stays "#Synthesis" and
		// doesn't ask for a previous conjunct.
		if (std::ranges::count(GetConjunctionsOfPieces(), form.Grammeme) != 0)
			conjunctions.push_back({.Grammeme = FormOfPiece(form.Grammeme),
			                        .Word = form.Word,
			                        .Condition = u"#Synthesis",
			                        .Quality = -10240}); // only where a rule asks for it
	}
	std::vector<CForm> forms = MarkedForms(language, u"Conjunction", conjunctions);
	forms.insert(forms.begin(), {u"NoConjunction"});
	return language.SyntParadigms.AddLevel(u"Conjunction", forms);
}

// Of two words that a dependent may belong to it is rather the nearer one's: in "the cat that sleeps in the garden" the
// cat sleeps there. No distance is too great.
static void preferNearHeads(CLanguage& language)
{
	language.Statistics.LinkDistances.FarthestQuality = CQuality::FromReal(-1);
	language.Statistics.LinkDistances.LastBucket = 12;
}

// Declares the slots that AddCircumstances and AddNegation refer to by name, and returns the two
// levels that need nothing more from the caller: conjunctions and remarks.
CCommonLevels DescribeCommonDependents(CLanguage& language, const std::vector<CMarkedForm>& conjunctions,
                                       const TPunctuation& behindOpeningCircumstances,
                                       const TPunctuation& aroundComments)
{
	preferNearHeads(language);
	describeCircumstances(language, behindOpeningCircumstances);
	DescribeComments(language, aroundComments);
	// Neither slot says what may fill it. AddNegation does so, by the lexical class of the
	// negating word.
	for (const std::u16string name : {u"Negation", u"ClauseNegation"})
		language.SurfaceSlots.Add({.Name = name});
	language.SurfaceSlots.Add(
		{.Name = u"Remark", .SemanticSlots = {u"Remark"}, .FillerCondition = u"Parenthesis", .CanBeLeft = false});
	language.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Remark?",
	                     {u"NoRemark", u"WithRemark", u"WithClauseInRemark"});
	return {addConjunctions(language, conjunctions), language.SyntParadigms.AddOptional({{u"Remark"}})};
}
