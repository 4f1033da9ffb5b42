/*
 * Checks how a parent constituent accepts, narrows and rates the fillers of its child slots. Tests
 * that need special words, slots or rules change the tiny grammar first and then call read(),
 * which makes the sentence that the helpers look things up in. Constituents are then built by hand
 * over its words, given grammar values directly and linked, and one operation is compared with the
 * expected fillers, grammar value or quality. Expected qualities are put together from the named
 * parameters, so that they hold whatever the parameters are.
 */
#include "HandMadeTrees.h"
#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary_writer/RequiredFillingRules.h"
#include "syntax/precise/SlotFillingContext.h"

namespace {

class PreciseLinks : public CHandMadeTreeTest {
protected:
	using enum TCheckMode;

	const CQualityParameters& parameters() { return sentence->InitialGraph().QualityCalculator.Parameters(); }
	TGrammeme grammeme(std::u16string_view name) { return sentence->Dictionary().FindGrammemeByName(name); }
	DictionaryWriter::CSurfaceSlotDescription& describedSlot(std::u16string_view name)
	{
		// The description is edited in place, which has to happen before read() for the sentence
		// to be made with it.
		return const_cast<DictionaryWriter::CSurfaceSlotDescription&>(
			grammar.SurfaceSlots.Description(grammar.SurfaceSlots.Slot(name)));
	}
	const CSemanticSlot& role(const CConstituent& owner, std::u16string_view name)
	{
		const auto& roles = owner.GetFirstLexicalClass().GetSemanticSlots();
		// The role must exist in the first lexical class of the owner, as the result of the search
		// is dereferenced unchecked.
		return **std::ranges::find(roles, grammar.SemanticSlots.Slot(name), &CSemanticSlot::GetNumber);
	}

	// Whatever its form in the text.
	CConstituent& inNumber(CConstituent& constituent, std::vector<std::u16string_view> numbers)
	{
		// Clearing comes first because adding a grammeme only widens the value: without it the
		// number found in the text would stay possible.
		constituent.GrammarValue.ClearCategory(numberCategory());
		for (const std::u16string_view number : numbers)
			constituent.GrammarValue.AddGrammeme(grammeme(number));
		return constituent;
	}
	std::string numberOf(const CGrammarValueSet& value) { return Utf8Str(value.GetCategoryText(numberCategory())); }
	TGrammarCategory numberCategory()
	{
		// The category is taken from one of its grammemes through the dictionary of the sentence,
		// so read() must have been called.
		return CGrammeme::Get(&sentence->Dictionary().Header(), grammeme(u"Plural")).GetCategory();
	}
	CConstituent& verbOfAnyNumber() { return inNumber(phrase("sleeps", 2, 4), {u"Singular", u"Plural"}); }
};

TEST_F(PreciseLinks, ParentNarrowsToTheCandidatesThatItKeeps)
{
	read();
	CConstituent* const one = &inNumber(word("cat"), {u"Singular"});
	CConstituent* const many = &inNumber(word("cat"), {u"Plural"});
	CConstituent* const manyInside = &inNumber(word("cat"), {u"Plural"});
	// Without this grammeme the subject fails to agree even where its number fits, which separates
	// a failure of position from one of number.
	ASSERT_TRUE(manyInside->GrammarValue.ExcludeGrammeme(sentence->Dictionary().Header().LeftEdgeGrammeme));
	const std::vector<std::u16string_view> any = {u"Singular", u"Plural"}, singular = {u"Singular"};
	// Kept fillers come in the reverse order of the candidates. Strict drops those that disagree,
	// and if none is left the verb keeps its value. Tolerant keeps them and sets the failure flag,
	// yet the value still narrows where the numbers meet: a verb of any number with manyInside
	// becomes plural. No candidates means refusal in either mode.
	const struct {
		std::vector<std::u16string_view> Before;
		std::vector<CConstituent*> Candidates;
		TCheckMode Mode;
		CChildren Kept;
		std::string After;
		bool HasFailure;
	} cases[] = {
		{any, {one, many}, Strict, {many, one}, "Singular | Plural", false},
		{any, {manyInside, one}, Strict, {one}, "Singular", false},
		{any, {manyInside}, Tolerant, {manyInside}, "Plural", true},
		{singular, {many, one}, Strict, {one}, "Singular", false},
		{singular, {one, many, manyInside}, Tolerant, {manyInside, many, one}, "Singular", true},
		{singular, {many}, Strict, {}, "Singular", false},
		{singular, {many}, Tolerant, {many}, "Singular", true},
		{any, {manyInside}, Strict, {}, "Singular | Plural", false},
		{any, {many}, Strict, {many}, "Plural", false},
		{any, {}, Tolerant, {}, "Singular | Plural", false},
	};
	for (const auto& test : cases) {
		SCOPED_TRACE(&test - cases);
		const auto check = [&](auto add) {
			// A new verb for each call, because a successful one narrows its value and appends a
			// child.
			CConstituent& verb = inNumber(phrase("sleeps", 2, 4), test.Before);
			EXPECT_EQ(add(verb, slot(verb, u"Subject")), !test.Kept.empty());
			EXPECT_EQ(verb.Children.empty() ? CChildren() : fillers(verb), test.Kept);
			EXPECT_EQ(numberOf(verb.GrammarValue), test.After);
			EXPECT_EQ(verb.HasAgreementFailure, test.HasFailure);
		};
		check([&](CConstituent& verb, const auto& subject) {
			return verb.CalculateAgreementGrammarValue(subject, test.Candidates, test.Mode);
		});
		// Checking a single child must end in the same state as choosing among candidates when
		// there is just one.
		if (test.Candidates.size() == 1) {
			check([&](CConstituent& verb, const auto& subject) {
				return verb.CheckChildAgreement(subject, *test.Candidates[0], test.Mode);
			});
		}
	}
}

TEST_F(PreciseLinks, ReduplicationWantsTheSameWord)
{
	describedSlot(u"Subject").IsReduplication = true;
	read();
	CConstituent& verb = verbOfAnyNumber();
	const CSurfaceSlotInstance& subject = slot(verb, u"Subject");
	EXPECT_TRUE(verb.IsRepeatedIfNeeded(subject, word("sleeps")));
	// Among candidates a different word is refused even in the tolerant mode, while the check of a
	// single child below lets it through.
	EXPECT_FALSE(verb.CalculateAgreementGrammarValue(subject, std::array{&word("cat")}, Tolerant));
	EXPECT_FALSE(verb.CheckChildAgreement(subject, word("cat"), Strict));
	EXPECT_TRUE(verb.CheckChildAgreement(subject, word("cat"), Tolerant));
}

TEST_F(PreciseLinks, RolesChooseTheirFillers)
{
	grammar.AddWord(u"book", u"Noun", grammar.Text);
	read(u"the book cat sleeps.");
	CConstituent* const cat = &inNumber(word("cat"), {u"Singular"});
	// The book is plural so that its influence can be seen: were it counted, the verb would stay
	// both singular and plural instead of becoming singular with the cat.
	CConstituent* const books = &inNumber(word("book"), {u"Plural"});
	CConstituent& verb = verbOfAnyNumber();
	const CSurfaceSlotInstance& subject = slot(verb, u"Subject");
	const std::array roles = {&role(verb, u"Agent")};

	EXPECT_FALSE(verb.AddSlotWithSemanticSlots(subject, roles, std::array{books}, Strict));
	// Without roles nothing can be filled, even by a cat that suits the slot.
	EXPECT_FALSE(verb.AddSlotWithSemanticSlots(subject, {}, std::array{cat}, Strict));
	ASSERT_TRUE(verb.AddSlotWithSemanticSlots(subject, roles, std::array{books, cat}, Strict));
	EXPECT_EQ(fillers(verb), CChildren{cat});
	EXPECT_EQ(verb.Children[0].Head().SemanticSlot, roles[0]);
	EXPECT_EQ(numberOf(verb.GrammarValue), "Singular");

	CConstituent& forced = verbOfAnyNumber();
	ASSERT_TRUE(forced.AddSlotWithSemanticSlots(subject, roles, std::array{books}, Tolerant));
	EXPECT_TRUE(forced.HasAgreementFailure);
	// A filler forced into the role is kept with the failure flag, but it doesn't narrow the verb
	// to its plural.
	EXPECT_EQ(numberOf(forced.GrammarValue), "Singular | Plural");
}

TEST_F(PreciseLinks, OpenAndChosenRolesAreRatedAlike)
{
	using enum TLinkComponent;
	grammar.AddWord(u"book", u"Noun", grammar.Text);
	read(u"the book cat sleeps.");
	CConstituent& cat = word("cat");
	CConstituent& verb = fill(verbOfAnyNumber(), u"Subject", {&cat, &word("book")});
	CPreciseFillerLink& link = verb.Children[0].Head();
	// Taken before filtering, since the link leaves the list of fillers and could not be reached
	// through it afterwards.
	CPreciseFillerLink& misfit = *link.Next;
	link.LinkQuality.Add(Collocation, CQuality(70));
	// Neither value comes from the evaluation itself. The total below shows that rating anew keeps
	// the 70 of the collocation and drops the -9 of the conjunction.
	link.LinkQuality.Add(Conjunction, CQuality(-9));

	EXPECT_EQ(verb.FilterSlotFillersByLinkEvaluation(0), TFilterResult::SomeDropped);
	EXPECT_EQ(fillers(verb), CChildren{&cat});
	EXPECT_EQ(misfit.LinkQuality[SemanticSlot], FailureQuality);
	const CLinkQuality open = link.LinkQuality;
	const CQuality filling = cat.CalculateSemanticSlotQuality(verb.GetFirstLexicalClass(), &role(verb, u"Agent"));
	// A zero here would let the sum below pass even if the role were not rated.
	EXPECT_NE(filling, CQuality());
	EXPECT_EQ(open.Total(), CQuality(70) + parameters().LexicalSlotQuality + filling);

	EXPECT_FALSE(verb.RefilterSlotFillersBySemanticLinks(0)) << "no role has been chosen";
	link.SemanticSlot = &role(verb, u"Agent");
	EXPECT_TRUE(verb.RefilterSlotFillersBySemanticLinks(0));
	// Rating against the chosen role gives the same components as leaving the role open, as the
	// cat fits as the agent in both cases.
	EXPECT_EQ(link.LinkQuality, open);

	EXPECT_TRUE(verb.RemoveCollocationQualityRecursively());
	EXPECT_EQ(link.LinkQuality.Total(), open.Total() - CQuality(70));
	// The result tells whether anything was removed, so a second call has nothing to report.
	EXPECT_FALSE(verb.RemoveCollocationQualityRecursively());
}

TEST_F(PreciseLinks, AgreementThatBecomesRareOrFailsCostsMore)
{
	// The first variant wants equal numbers. The second asks for no common category, but needs a
	// plural head, here the verb, and is rare. A plural verb with a singular subject thus passes
	// as rare, and a singular verb with a plural subject matches neither.
	describedSlot(u"Subject").AgreementRule = grammar.AgreementRules.Add(
		u"Loose", {{{.Categories = {u"Number"}}, {.Categories = {}, .HeadCondition = u"Plural", .IsRare = true}}});
	read();
	const struct {
		std::u16string_view Verb, Subject;
		bool HasFailure;
		CQuality Penalty;
	} cases[] = {{u"Singular", u"Singular", false, {}},
	             {u"Singular", u"Singular", true, {}},
	             {u"Plural", u"Singular", false, parameters().RareTreeAgreementPenalty},
	             {u"Plural", u"Singular", true, parameters().RareTreeAgreementPenalty},
	             {u"Singular", u"Plural", true, parameters().BadTreeAgreementPenalty}};
	for (const auto& test : cases) {
		CConstituent& cat = inNumber(word("cat"), {test.Subject});
		// The same cat is linked twice to show that the penalty reaches every filler of the slot
		// and not just the head.
		CConstituent& verb = fill(inNumber(phrase("sleeps", 2, 4), {test.Verb}), u"Subject", {&cat, &cat});
		// The flag alone costs nothing: agreement is checked again, and singular with singular
		// stays free of penalty even when it is set.
		verb.HasAgreementFailure = test.HasFailure;
		verb.RecalculateAgreementQualities();
		for (const CPreciseFillerLink& link : verb.Children[0].Fillers())
			EXPECT_EQ(link.LinkQuality.Total(), test.Penalty) << &test - cases;
	}
}

TEST_F(PreciseLinks, FragmentsPayForBreaksAndForEachSkippedWordOnce)
{
	read();
	CGenericConstituentsGraph& graph = sentence->InitialGraph();
	graph.SentenceBreakQualities.assign(graph.GetPositionCount(), CQuality(-200));
	const auto rate = [&](std::vector<CConstituent*> fragments) {
		CConstituent& whole = word("#Sentence");
		for (CConstituent* const fragment : fragments)
			fill(whole, u"Fragment", {fragment});
		CQuality sum;
		// One context serves all fragments of the whole, so a word skipped between two of them is
		// paid for once and not by both neighbours.
		CSlotFillingContext context(whole, CSlotFillingContext::TStatistics::Cached);
		for (int i = 0; i < whole.ChildCount(); ++i) {
			whole.EvaluateChildLink(context, i, whole.Children[i].Head());
			// The quality of the slot's kind is taken out, which leaves the costs of fragments,
			// breaks and gaps.
			sum += whole.Children[i].Head().LinkQuality[TLinkComponent::SurfaceSlot] -
			       graph.QualityCalculator.GetSlotKindQuality(whole.Children[i].GetSlotNumber());
		}
		return sum;
	};
	const CQuality fragment = parameters().EmergencyConstituentPenalty;
	const CQuality skipped = parameters().EmergencySentenceGapPenalty;
	EXPECT_EQ(rate({&phrase("sleeps", 0, 4)}), fragment);
	// What remains after two fragment penalties is the price of the break between them, at least
	// the 200 assigned to every position. The next cases reuse it.
	const CQuality cut = rate({&phrase("cat", 0, 3), &word("sleeps")}) - 2 * fragment;
	EXPECT_LE(cut, CQuality(-200));
	// The fragments cover 0 to 2 and 3 to 4, so "cat" at position 2 is the one skipped word.
	EXPECT_EQ(rate({&phrase("old", 0, 2), &word("sleeps")}), 2 * fragment + cut + skipped);
	EXPECT_EQ(rate({&word("the"), &phrase("sleeps", 1, 4)}), 2 * fragment + cut + parameters().EmergencySlotPenalty);
	// A constituent made from a model has no position in the text, so it adds its own penalty but
	// neither a break nor a gap.
	EXPECT_EQ(rate({&phrase("sleeps", 0, 4), CConstituent::ConstructFromModel(model("cat"))}),
	          2 * fragment + parameters().EmergencyCorelessConstituentPenalty)
		<< "a word that has no place leaves no gap";
}

TEST_F(PreciseLinks, AShellIsRatedByWhatItHolds)
{
	grammar.SemanticSlots.Add({.Name = u"Guest", .IsRestrictedByLexicalCore = true});
	grammar.SemanticSlots.Add({.Name = u"Inmate"});
	grammar.ClassSlots.Add(grammar.Process, {.Slot = u"Guest", .Fillings = {{.Classes = {&grammar.Being}}}});
	// The box holds its content in a transit slot that is also its lexical core, so a role
	// restricted by the lexical core looks through the box at what is inside.
	grammar.ClassSlots.Add(*grammar.AddWord(u"box", u"Noun", grammar.Text).LexicalVariants[0],
	                       {.Slot = u"Inmate",
	                        .Fillings = {{.Classes = {&grammar.Anything}}},
	                        .ListedFillings = {{.Classes = {&grammar.Being}}},
	                        .IsTransit = true,
	                        .IsLexicalCore = true});
	read(u"box old cat sleeps.");
	// The family belongs to the graph of the sentence, so this can be set only after read().
	rough("box").Model->Family->SlotEntryValues = {grammar.Anything.Number};
	const CConstituent& verb = word("sleeps");
	const CSemanticSlot& guest = role(verb, u"Guest");
	const std::array<CFillerCondition, 1> onlyBeings = {{{guest.GetFillings()[0]}}};

	// Alternatives in one slot need a single suitable filler, so "old" beside "cat" passes. In
	// separate slots they part the two checks: the role wants every slot to suit, while the
	// restriction is content with one.
	const struct {
		std::vector<std::vector<std::string_view>> Contents; // the fillers of each slot
		bool Fits;
		CQuality Restriction;
	} cases[] = {{{}, true, parameters().UnfilledLexicalCoreDiathesisPenalty},
	             {{{"cat"}}, true, {}},
	             {{{"old"}}, false, parameters().DiathesisRestrictionPenalty},
	             {{{"old", "cat"}}, true, {}},
	             {{{"old"}, {"cat"}}, false, {}}};
	for (const auto& test : cases) {
		SCOPED_TRACE(&test - cases);
		CConstituent& box = word("box");
		for (const auto& names : test.Contents) {
			CPreciseFillerLink* links = nullptr;
			// Each link is put before the earlier ones, so the last name becomes the head of the
			// list.
			for (const std::string_view name : names)
				links = new CPreciseFillerLink(word(name), &role(box, u"Inmate"), links);
			box.AppendChildSlot(slot(word("#Sentence"), u"Clause"), *links);
		}
		EXPECT_EQ(!box.CalculateSemanticSlotQuality(verb.GetFirstLexicalClass(), &guest).IsFailed(), test.Fits);
		EXPECT_EQ(box.CalculateSemanticRestrictionQuality(onlyBeings, TUnfilledCore::Possible), test.Restriction);
		// When an unfilled core is excluded, the penalty is the same whatever the box holds, even
		// a cat.
		EXPECT_EQ(box.CalculateSemanticRestrictionQuality(onlyBeings, TUnfilledCore::Excluded),
		          parameters().DiathesisRestrictionPenalty);
	}
}

TEST_F(PreciseLinks, ConjunctsShareAFunctionWord)
{
	constexpr std::uint16_t Nouns = 0, Verbs = 2;
	describedSlot(u"Determiner").Type = TSurfaceSlotType::Grammar;
	const std::uint16_t determiner = grammar.SurfaceSlots.Slot(u"Determiner");
	const auto& article = grammar.AddWord(u"some", u"Article", grammar.Reference);
	// Numbers are given before the statistics below copy the article's number into their key.
	grammar.Lexemes.NumberBySpelling();
	const CFilledSlotKey subject = {grammar.SurfaceSlots.Slot(u"Subject"), Verbs, Nouns};
	grammar.Statistics.SlotFillings.Punctuations = {
		{.Key = {determiner, article.LexicalVariants[0]->Number, article.Number}, .Slots = {{subject, CQuality(30)}}}};
	grammar.Statistics.SlotFillings.Slots = {{.Key = subject, .Variants = {{determiner, CQuality(-100)}}}};
	read(u"some cat the cat sleeps.");
	const CGenericConstituent& second = *CTestSentence::Find(sentence->InitialGraph(), "cat").at(1);
	// Both subjects are the second "cat". The bare one covers just position 3, and the marked one
	// reaches back to 0 to take in "some" as its determiner.
	CConstituent& bare =
		*new CConstituent(second, *second.Model->GetOrCreatePreciseModel(second.LexicalClasses, second.GrammarValue), 3,
	                      4, false, TParentSlotLocation::Left);
	CConstituent& marked = *new CConstituent(second, *bare.PreciseModel, 0, 4, false, TParentSlotLocation::Left);
	fill(marked, u"Determiner", {&word("some")});
	CConstituent& verb = fill(fill(phrase("sleeps", 0, 5), u"Subject", {&marked}), u"Subject", {&bare});
	using enum CSlotFillingContext::TStatistics;
	const auto rate = [&](int slot, CSlotFillingContext::TStatistics statistics) {
		return CSlotFillingContext(verb, statistics).CalculateChildFillingQuality(slot, verb.GetChild(slot)).Units();
	};
	// With the determiner filled, the entry for "some" counts and gives twice 30. Left empty, the
	// entry for the missing determiner gives twice -100.
	EXPECT_EQ(rate(0, Cached), 60);
	EXPECT_EQ(rate(0, Direct), 60);
	EXPECT_EQ(rate(1, Cached), -200);

	// Joins the subjects by hand: an entry in the list of links and a common group are enough,
	// without any real rule.
	verb.Children[0].ConjunctionWithNext.push_back(nullptr);
	verb.Children[1].ConjunctionGroup = 0;
	EXPECT_EQ(rate(1, Cached), -200) << "rough analysis has not found it shared";
	// The mark that rough analysis leaves when a slot is filled through another conjunct. Together
	// with the common group it lets the bare cat share "some" in the cached mode, while the direct
	// one still sees an empty slot.
	const_cast<CDynamicBitSet&>(second.SecondFilledSlots).Add(second.Model->GetChildSlotsBySlot(determiner)[0]);
	EXPECT_EQ(rate(1, Cached), 60);
	EXPECT_EQ(rate(1, Direct), -200);
}

TEST_F(PreciseLinks, RequiredFillerAndParentNarrowEachOther)
{
	// Each variant ties a condition on the parent to one on the filler. The last has no condition
	// on the filler, so only the parent can rule it out.
	const DictionaryWriter::CRequiredFillingDescription variants[] = {
		{.ParentCondition = u"Singular", .FillerCondition = u"Singular"},
		{.ParentCondition = u"Plural", .FillerCondition = u"Plural"},
		{.ParentCondition = u"Adjective"}};
	describedSlot(u"Attribute").RequiredFillingRule = AddRequiredFillingRule(grammar, u"Somebody", variants);
	read();
	const CRequiredFillingRule& rule = *slot(word("cat"), u"Attribute").GetSlot().GetRequiredFillingRule();
	CConstituent& filler = *CConstituent::ConstructFromModel(model("cat"), &rule, CDynamicBitSet::Full(3));
	CConstituent& verb = fill(verbOfAnyNumber(), u"Subject", {&inNumber(filler, {u"Plural"})});

	CGrammarValueSet value = verb.GrammarValue;
	// Uniting must neither narrow the verb nor use up variants while several remain possible, and
	// a missing filler imposes nothing.
	EXPECT_TRUE(UniteRequiredFillingGrammarValues(&filler, value) && UniteRequiredFillingGrammarValues(nullptr, value));
	EXPECT_EQ(value, verb.GrammarValue);
	EXPECT_EQ(filler.PossibleItems.Count(), 3);

	EXPECT_TRUE(filler.FilterGrammarValueByRequiredFillers() && verb.FilterGrammarValueByRequiredFillers());
	EXPECT_EQ(numberOf(verb.GrammarValue), "Plural");
	// Just the plural variant is left: the first needs a singular filler, and the third an
	// adjective as the parent. The verb becomes plural through it.
	EXPECT_EQ(filler.PossibleItems.Count(), 1);
	EXPECT_TRUE(HasMatchingRequiredFillingRule(&filler, verb.GrammarValue));

	// The one variant now allowed wants a singular parent, but the verb is plural already.
	// Filtering fails and leaves the value as it was.
	filler.SetPossibleRequiredFillingRuleVariants(std::array{rule[0]});
	EXPECT_FALSE(HasMatchingRequiredFillingRule(&filler, verb.GrammarValue));
	EXPECT_FALSE(verb.FilterGrammarValueByRequiredFillers());
	EXPECT_EQ(numberOf(verb.GrammarValue), "Plural");
	// The same variant may not be listed twice.
	EXPECT_THROW(filler.SetPossibleRequiredFillingRuleVariants(std::array{rule[0], rule[0]}), CInternalException);
}

TEST_F(PreciseLinks, ARequiredRoleMayGiveWayToARival)
{
	// Roles of a class exclude each other unless it allows several slots. A filled Floor therefore
	// excuses the required Bed, but a filled Till doesn't excuse From.
	grammar.SemanticSlots.AddClass({.Name = u"Rivals", .Slots = {{u"Bed"}, {u"Floor"}}});
	grammar.SemanticSlots.AddClass({.Name = u"Friends", .Slots = {{u"From"}, {u"Till"}}, .AllowsSeveralSlots = true});
	for (const std::u16string name : {u"Bed", u"Floor", u"From", u"Till"}) {
		const bool isRequired = name == u"Bed" || name == u"From";
		grammar.ClassSlots.Add(grammar.Process, {.Slot = name,
		                                         .Fillings = {{.Classes = {&grammar.Anything}}},
		                                         .Status = isRequired ? CSemanticSlot::TStatus::Required
		                                                              : CSemanticSlot::TStatus::Neutral});
	}
	read();
	CConstituent& verb = fill(verbOfAnyNumber(), u"Subject", {&word("cat")});
	// Bed and From are required. Agent fills neither, so 2 are missing. Bed, Floor and From each
	// settle one of them, and Till settles none.
	for (const auto& [played, missing] :
	     {std::pair(u"Agent", 2), {u"Bed", 1}, {u"Floor", 1}, {u"From", 1}, {u"Till", 2}}) {
		verb.Children[0].Head().SemanticSlot = &role(verb, played);
		EXPECT_EQ(verb.CalculateMissingRequiredSlotsQuality(),
		          missing * parameters().MissingRequiredSemanticSlotPenalty);
	}
}

TEST_F(PreciseLinks, TheWordIsRatedAnewWhenItsClassesChange)
{
	const auto meaning = [&](const char16_t* name) {
		return &grammar.Classes.Add(
			{.Name = name, .Parent = &grammar.Being, .Type = CTinyGrammar::CClass::TType::Lexical});
	};
	grammar.Lexemes.Add({u"seal", grammar.Grammar.Grammemes({u"Noun"}), {meaning(u"animal"), meaning(u"stamp")}});
	read(u"the old seal sleeps.");
	CConstituent& noun = word("seal");
	ASSERT_EQ(noun.LexicalClasses.Count(), 2);
	noun.UpdateLexicalVariantQuality();
	const CQuality plain = noun.ProperQuality.Total();
	EXPECT_EQ(plain, noun.CalculateLexicalVariantQuality().Total);

	// Set without rating the word anew, so the flag shows up in the quality only once a change of
	// classes causes a new rating.
	noun.IsInCollocation = true;
	noun.ReplaceModel(model("seal"));
	EXPECT_EQ(noun.ProperQuality.Total(), plain) << "the classes are the same";
	// Keeps the first of the two classes. The set differs now, so the word is rated again and the
	// collocation counts.
	noun.ReplaceModelWithValues(model("seal"), noun.GrammarValue, CDynamicBitSet::Full(1));
	EXPECT_EQ(noun.ProperQuality.Total(), plain + parameters().IdiomGrammarValueQuality);
	EXPECT_THROW(noun.ReplaceModel(model("old")), CInternalException);

	CDynamicBitSet stamp;
	// The second meaning. The noun above has kept only the first, so nothing would remain and the
	// restriction is refused, while a fresh word with both meanings accepts it.
	stamp.Add(1);
	EXPECT_FALSE(noun.RestrictLexicalClasses(stamp));
	CConstituent& other = word("seal");
	EXPECT_TRUE(other.RestrictLexicalClasses(stamp));
	EXPECT_EQ(other.LexicalClasses, stamp);

	EXPECT_EQ(CConstituent::ConstructFromModel(model("seal"))->CalculateLexicalVariantQuality().Total,
	          parameters().CorelessConstituentQuality);
	CConstituent& whole = word("#Sentence");
	// With no bracketed construction left possible, the sentence has no possible capitalization
	// either.
	whole.SetPossibleBracketedConstructions({});
	EXPECT_FALSE(whole.CalculateLexicalVariantQuality().Capitalization.IsPossible());
}

} // namespace
