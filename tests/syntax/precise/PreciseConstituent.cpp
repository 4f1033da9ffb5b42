/*
 * Tests a precise constituent by itself, over trees whose qualities, links and marks are set by
 * hand. A slot holds a linked list of alternative fillers, and the head of the list is the one
 * that belongs to the best tree. Much here turns on that difference: copies, filters and deletion
 * deal with all the alternatives, while sums, hashes and clones follow the heads. The identity in
 * OriginalConstituent ties the copies of one constituent together.
 */
#include "syntax/precise/PreciseConstituent.h"

#include "HandMadeTrees.h"
#include "support/CountingManager.h"
#include "support/LogText.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/ConstituentTextInfo.h"

#include <gmock/gmock.h>

namespace {

using PreciseConstituent = CHandMadeTreeTest;

TEST_F(PreciseConstituent, IsOvertOnlyOverARoughOne)
{
	read();
	// The phrase starts at the first word while its core is the third, so Begin and CoreBegin must
	// come out differently, as 0 and 2.
	const CConstituent& cat = phrase("cat", 0, 3);
	EXPECT_TRUE(cat.IsOvert() && !cat.IsCoreless() && !cat.IsBracketed);
	EXPECT_EQ((std::array{cat.Begin, cat.CoreBegin, cat.CoreEnd}), (std::array<std::int16_t, 3>{0, 2, 3}));
	CArray<const CCommunicativeForm*> orders;
	cat.GetCommunicativeForms(orders);
	EXPECT_EQ(orders.size(), 1u);

	const CConstituent& whole = word("#Sentence");
	EXPECT_TRUE(whole.IsBracketed && whole.IsSentence);
	EXPECT_EQ(whole.PossibleItems.Count(), 1);

	const CConstituent& proform = *CConstituent::ConstructFromModel(model("cat"));
	EXPECT_TRUE(!proform.IsOvert() && proform.IsCoreless() && proform.IsUsable());
	// Without a rough constituent it covers no words, which shows as a range whose begin lies
	// after its end and as a text begin of -1.
	EXPECT_GT(proform.Begin, proform.End);
	EXPECT_EQ(proform.GetTextBegin(), -1);
	EXPECT_NE(proform.OriginalConstituent, cat.OriginalConstituent);
	EXPECT_THROW(CConstituent::ConstructFromModel(model("cat"), nullptr, CDynamicBitSet::Full(1)), CInternalException);
}

TEST_F(PreciseConstituent, LeavesTheFirstCapitalToAChildBeforeItsCore)
{
	read();
	// The graph hands out its positions as constant, but the capital has to be in place before the
	// phrases are made. Position 2 is where the core of both begins.
	auto& place = const_cast<CLogCoordPosition&>(sentence->InitialGraph().LogCoords->GetPosition(2));
	place.BracketCapitalizations = {SembraEngine::TC_FirstCap};
	EXPECT_TRUE(phrase("cat", 2, 3).ParentCapitalization.Contains(SembraEngine::TC_FirstCap));
	// This phrase begins one word earlier, so the capital is not taken for the whole although the
	// core still stands at position 2.
	EXPECT_TRUE(phrase("cat", 1, 3).ParentCapitalization.IsEmpty());
}

TEST_F(PreciseConstituent, CopiesShareWhatTheyAreToldTo)
{
	using enum CConstituent::TFillerLists;
	read();
	CConstituent& verb = fill(phrase("sleeps", 2, 4), u"Subject", {&word("cat"), &word("cat")});
	// The marks are set against what a fresh constituent would have, so the checks show which ones
	// a copy takes over and which start anew.
	verb.HasAgreementFailure = verb.AreSlotVariantsPrepared = verb.VariantsDiffer = true;
	verb.IsAlive = false;
	verb.BestVariant = &verb;
	// The left side gets nothing but an impossible quality and the right side a real entry: the
	// copy leaves the first empty and takes over the second.
	verb.LeftPunctuators.Qualities.push_back(ImpossibleQuality);
	verb.RightPunctuators.AddPunctuators(2, CQuality(-5));

	const CConstituent& shared = *CConstituent::ConstructCopy(verb, Shared);
	// A shared copy has the very same links, not just the same children, so changing its list of
	// fillers would concern the source too.
	EXPECT_EQ(&shared.Children[0].Head(), &verb.Children[0].Head());
	EXPECT_EQ(shared.OriginalConstituent, verb.OriginalConstituent);
	EXPECT_TRUE(shared.IsAlive && shared.HasAgreementFailure && shared.AreSlotVariantsPrepared);
	EXPECT_TRUE(!shared.VariantsDiffer && shared.BestVariant == nullptr);
	EXPECT_TRUE(shared.LeftPunctuators.Qualities.empty());
	EXPECT_EQ(shared.RightPunctuators, verb.RightPunctuators);

	CConstituent& own = *CConstituent::ConstructCopy(verb, Duplicated);
	EXPECT_EQ(fillers(own), fillers(verb));
	// A duplicated list has links of its own, though they lead to the same children. Dropping one
	// here must leave both fillers in the source.
	own.FilterSlotFillers(0, [&](const CPreciseFillerLink& link) { return link.Child == &verb.GetChild(0); });
	EXPECT_EQ(fillers(verb).size(), 2u);

	const CConstituent& clone = *verb.CloneSubtree();
	// Cloning copies the children as well, but only the head of each list, so two fillers become
	// one. The cloned child keeps the identity of its source.
	ASSERT_EQ(fillers(clone).size(), 1u);
	EXPECT_NE(&clone.GetChild(0), &verb.GetChild(0));
	EXPECT_EQ(clone.GetChild(0).OriginalConstituent, verb.GetChild(0).OriginalConstituent);
	EXPECT_FALSE(clone.AreSlotVariantsPrepared) << "it has no alternatives any more";

	const CConstituent& bare = *CConstituent::ConstructForLexicalClass(verb, verb.GetFirstLexicalClass());
	EXPECT_TRUE(bare.Children.empty() && !bare.HasAgreementFailure);
	// The class must be one of the constituent's own; that of another word is refused with an
	// exception.
	EXPECT_THROW(CConstituent::ConstructForLexicalClass(verb, word("cat").GetFirstLexicalClass()), CInternalException);
}

TEST_F(PreciseConstituent, SortingKeepsTheBestFillersAndTheOrderOfEqualOnes)
{
	read();
	std::vector<CConstituent*> cats;
	// With a maximum of 50 this makes 52 fillers whose qualities go up in pairs: 0, 0, 1, 1 and so
	// on up to 25, 25. Two are too many, and each pair tests the order of equals.
	for (int i = 0; i < CPreciseChildSlot::MaxFillerCount + 2; ++i)
		cats.push_back(&word("cat", i / 2));
	CConstituent& verb = fill(word("sleeps"), u"Subject", cats);
	// The quality of the link counts along with that of the child, so the first cat gets 0 + 100
	// and overtakes the pair at 25.
	verb.Children[0].Head().LinkQuality.Add(TLinkComponent::Collocation, CQuality(100));
	verb.SortFillerVariants(0);

	const CChildren sorted = fillers(verb);
	ASSERT_EQ(std::ssize(sorted), CPreciseChildSlot::MaxFillerCount);
	EXPECT_EQ(CChildren(sorted.begin(), sorted.begin() + 3), (CChildren{cats[0], cats[50], cats[51]}));
	// After the first cat come the pairs from 25 downwards. Place 50 falls on the first cat of the
	// pair at 1, so its twin and the remaining cat at 0 are dropped.
	EXPECT_EQ(sorted.back(), cats[2]);
}

TEST_F(PreciseConstituent, FiltersNeverEmptyASlotAndForgetItsMarksWhenTheyDrop)
{
	read(u"cats cat sleeps.");
	const auto grammeme = [&](std::u16string_view name) { return sentence->Dictionary().FindGrammemeByName(name); };
	CConstituent &first = word("cat"), &second = word("cat");
	// The plural fillers stand at the head, in the middle and at the end, so removing them tests
	// the relinking of the list in each place.
	CConstituent& verb =
		fill(word("sleeps"), u"Subject", {&word("cats"), &first, &word("cats"), &second, &word("cats")});
	verb.AreSlotVariantsPrepared = true;

	// When no filler passes, the list stays as it was, and the result tells the caller so. An
	// empty list of grammemes asks for nothing and lets all of them pass.
	EXPECT_EQ(verb.FilterSlotFillersByGrammeme(0, grammeme(u"Verb")), TFilterResult::NonePassed);
	EXPECT_EQ(verb.FilterSlotFillersByGrammemes(0, {}), TFilterResult::AllPassed);
	EXPECT_EQ(verb.FilterSlotFillersByGrammemes(0, std::array{grammeme(u"Singular"), grammeme(u"Plural")}),
	          TFilterResult::AllPassed);
	EXPECT_TRUE(verb.AreSlotVariantsPrepared);
	EXPECT_EQ(verb.FilterSlotFillersByGrammeme(0, grammeme(u"Singular")), TFilterResult::SomeDropped);
	EXPECT_EQ(fillers(verb), (CChildren{&first, &second}));
	// The mark holds for a certain set of alternatives. It survived the calls that dropped nothing
	// and goes with the first that drops some.
	EXPECT_FALSE(verb.AreSlotVariantsPrepared);

	first.LeftPunctuators.AddPunctuators(0b110, {});
	second.LeftPunctuators.AddPunctuators(0b010, {});
	second.RightPunctuators.AddPunctuators(0b100, {});
	// Both sides must fit. The first cat has no punctuators on the right, and the second lacks bit
	// 0b100 on the left; once that bit is no longer asked for, the second passes.
	EXPECT_EQ(verb.FilterSlotFillersByPunctuators(0, 0b110, 0b100), TFilterResult::NonePassed);
	EXPECT_EQ(verb.FilterSlotFillersByPunctuators(0, 0b010, 0b100), TFilterResult::SomeDropped);
	EXPECT_EQ(fillers(verb), CChildren{&second});
}

TEST_F(PreciseConstituent, ConjunctsAreRatedByTheirBestPartnersAndTheirSemanticSlots)
{
	const auto* const girl = grammar.AddWord(u"girl", u"Noun", grammar.Being).LexicalVariants[0];
	const auto* const dog = grammar.AddWord(u"dog", u"Noun", grammar.Being).LexicalVariants[0];
	grammar.Statistics.Slots.Conjuncts[0] = {
		.First = {{girl, CQuality(10)}}, .Second = {{dog, CQuality(20)}}, .Pairs = {{girl, dog, CQuality(200)}}};
	read(u"girl dog cat sleeps.");
	CConstituent& verb = fill(word("sleeps"), u"Subject", {&word("girl")});
	fill(verb, u"Subject", {&word("cat"), &word("dog", -200)});
	const auto components = [&](int slot) {
		std::vector<int> units;
		for (const CPreciseFillerLink& link : verb.Children[slot].Fillers()) {
			// The conjunction must be the only part of the link's quality, so the totals below can
			// be read as that component.
			EXPECT_EQ(link.LinkQuality.Total(), link.LinkQuality[TLinkComponent::Conjunction]);
			units.push_back(link.LinkQuality.Total().Units());
		}
		return units;
	};
	// A slot that is joined to no other has nothing to update, and its group ends after one slot.
	EXPECT_FALSE(verb.UpdateConjunctionComponents(0));
	EXPECT_EQ(verb.EvaluateConjunctionGroup(0), 1);

	// The statistics weigh double: girl and dog get 220 and 240, girl and cat 20 and 0.
	verb.Children[0].ConjunctionWithNext.push_back(new CConjunctionLinkModel);
	// The group is named by the slot where it begins: 0 joins this slot to the one before, and its
	// own number, set at the end of the test, makes it stand alone.
	verb.Children[1].ConjunctionGroup = 0;
	// The second slot goes first because the first one rates its partners with their links
	// included: the dog stands at -200 + 240 = 40 and beats the cat at 0, which gives the girl the
	// full 220.
	EXPECT_TRUE(verb.UpdateConjunctionComponents(1));
	EXPECT_EQ(components(1), (std::vector{0, 240}));
	EXPECT_TRUE(verb.UpdateConjunctionComponents(0));
	EXPECT_EQ(components(0), std::vector{220});
	// Now the cat leads with 100 against the dog's 40, and the girl's 220 shrinks by that gap of
	// 60. The resulting 160 is still more than the 20 she would get with the cat.
	verb.Children[1].Head().Child->BestSubtreeQuality = CQuality(100);
	EXPECT_TRUE(verb.UpdateConjunctionComponents(0));
	EXPECT_EQ(components(0), std::vector{220 - 60}) << "the dog is the second choice by itself";
	// The result tells whether a component has changed, so repeating the call with nothing new
	// gives false.
	EXPECT_FALSE(verb.UpdateConjunctionComponents(0));

	const CSemanticSlot* const agent = verb.GetFirstLexicalClass().GetSemanticSlots()[0];
	const int penalty = verb.GetQualityCalculator().Parameters().NonHomomgeniousSemanticConjunctionPenalty.Units();
	verb.Children[1].Head().SemanticSlot = agent;
	EXPECT_EQ(verb.EvaluateConjunctionGroup(0), 2);
	// Evaluating the group also sorts its fillers: the penalty puts the cat behind, and the dog's
	// 240 comes first.
	EXPECT_EQ(components(1), (std::vector{240, penalty})) << "the girl can't be an agent, and the cat falls behind";
	verb.Children[0].Head().SemanticSlot = agent;
	verb.EvaluateConjunctionGroup(0);
	// With the same semantic slot on both sides the penalty is gone, and the cat at 100 is again
	// ahead of the dog at 40.
	EXPECT_EQ(components(1), (std::vector{0, 240}));

	verb.Children[1].ConjunctionGroup = 1;
	EXPECT_TRUE(verb.UpdateConjunctionComponents(1));
	// Outside the group the dog loses what it had gained from the girl, so both components return
	// to zero.
	EXPECT_EQ(components(1), (std::vector{0, 0}));
}

TEST_F(PreciseConstituent, TellsWhichChildrenItCouldStillTake)
{
	using enum CConstituent::TFillerClasses;
	read(u"the old cat sleeps cats.");
	CConstituent &cat = word("cat"), &verb = word("sleeps"), &the = word("the"), &old = word("old");
	const std::array both = {slot(cat, u"Determiner").GetSlotNumber(), slot(cat, u"Attribute").GetSlotNumber()};
	CConstituent::CInstanceList found;
	cat.GetCompatibleSlotVariants(both, found);
	// The list passed in is refilled and not added to, which is why one variable serves all of
	// these calls.
	EXPECT_EQ(namesOf(found), "DeterminerAttribute");
	fill(cat, u"Determiner", {&the});
	cat.GetUnfilledSlotInstances(found);
	EXPECT_EQ(namesOf(found), "Attribute");
	fill(fill(cat, u"Attribute", {&old}), u"Attribute", {&old});
	cat.GetCompatibleSlotVariants(both, found);
	EXPECT_EQ(namesOf(found), "Attribute") << "only that may be filled again";
	// Attribute occupies two child slots by now but is named once, as each surface slot is listed
	// a single time.
	cat.GetDistinctSurfaceSlots(found);
	EXPECT_EQ(namesOf(found), "DeterminerAttribute");

	const auto accepts = [&](const CConstituent& parent, std::u16string_view name, const CConstituent& child) {
		return parent.CanAcceptFiller(slot(parent, name), child.GrammarValue, child.GetGenericModel(),
		                              child.LexicalClasses);
	};
	EXPECT_TRUE(accepts(verb, u"Subject", cat));
	EXPECT_FALSE(accepts(verb, u"Subject", word("cats")));
	EXPECT_TRUE(accepts(cat, u"Determiner", the));
	EXPECT_FALSE(accepts(cat, u"Determiner", old));
	// The same word was accepted as a determiner just above; it fails here because the classes are
	// looked for as Substituted.
	EXPECT_FALSE(
		cat.CheckSlotFillerClasses(slot(cat, u"Determiner"), Substituted, the.GetGenericModel(), the.LexicalClasses));
	EXPECT_FALSE(verb.CheckSlotFillerClasses(slot(verb, u"Subject"), Own, old.GetGenericModel(), old.LexicalClasses));

	CDynamicBitSet classes = old.LexicalClasses;
	// The restrictions are only a part of the whole test: "old" passes them as a determiner,
	// although accepts() has refused it.
	EXPECT_TRUE(cat.CheckSlotFillerRestrictions(slot(cat, u"Determiner"), *old.PreciseModel, classes));
	EXPECT_TRUE(cat.CheckSlotFillerRestrictions(slot(cat, u"Attribute"), *old.PreciseModel, classes));
	// The set of classes is narrowed in place, so a failure leaves it empty. This call has to be
	// the last one to use the set.
	EXPECT_FALSE(verb.CheckSlotFillerRestrictions(slot(verb, u"Subject"), *old.PreciseModel, classes));
	EXPECT_TRUE(classes.IsEmpty());
}

TEST_F(PreciseConstituent, WalksMeetASharedChildOnceAndDeletionFreesItOnce)
{
	read();
	// The precise models are created before counting begins. They belong to the rough words and
	// outlive the trees, so their memory would otherwise remain in the count.
	for (const char* const name : {"old", "cat", "sleeps"})
		model(name);
	CCountingManager counter;
	const CMemoryManagerSwitcher counted(&counter);
	CConstituent& old = word("old");
	CConstituent& cat = fill(word("cat"), u"Attribute", {&old});
	// The copy shares its link to "old" with the cat, and both become fillers of the verb. The
	// trees thus meet in one child, which must be visited and freed only once.
	CConstituent& copy = *CConstituent::ConstructCopy(cat, CConstituent::TFillerLists::Shared);
	CConstituent& verb = fill(word("sleeps"), u"Subject", {&cat, &copy});
	{
		CPreciseConstituentSet family, best, visited;
		CollectPreciseConstituentsRecursively(verb, family);
		// This walk takes all alternatives and puts children before their parents. The walk along
		// the best tree below starts with the parent and leaves out the copy, which is not the
		// head.
		EXPECT_EQ(CChildren(family.begin(), family.end()), (CChildren{&old, &cat, &copy, &verb}));
		CollectHeadTree(verb, best);
		EXPECT_EQ(CChildren(best.begin(), best.end()), (CChildren{&verb, &cat, &old}));

		CIdentityMap<CPreciseConstituents> groups;
		// Naming the key makes an empty group for it. Only identities that already have a group
		// are collected, so the size stays at 1 although the verb and "old" are visited too.
		groups[cat.OriginalConstituent];
		CollectWithOriginals(verb, groups, visited);
		EXPECT_EQ(groups.size(), 1);
		EXPECT_THAT(groups[cat.OriginalConstituent], testing::ElementsAre(&cat, &copy));

		CIdentityMap<CConstituent*> byIdentity;
		RegisterAllByOriginal(std::array{&verb, &copy}, byIdentity);
		EXPECT_EQ(byIdentity.size(), 4);
		copy.RegisterSubtreeByOriginal(byIdentity);
		EXPECT_EQ(byIdentity.size(), 3);
		EXPECT_EQ(byIdentity[cat.OriginalConstituent], &copy);
	}
	verb.CloneSubtree()->DeleteSubtree();
	// The copy is given both as a root and as a filler of the verb. A count of exactly zero shows
	// that nothing is left over.
	DeletePreciseConstituentTrees(std::array{&verb, &copy});
	EXPECT_EQ(counter.Blocks, 0);
}

TEST_F(PreciseConstituent, SumsTestsAndHashesSeeTheBestTreeAlone)
{
	using enum CConstituent::THashed;
	read();
	CConstituent& cat = fill(word("cat"), u"Attribute", {&word("old")});
	CConstituent& verb = fill(word("sleeps"), u"Subject", {&cat, &word("cat")});
	const CQuality penalty = verb.GetQualityCalculator().Parameters().DiathesisRestrictionPenalty;
	const auto spoil = [&](CPreciseFillerLink& link) {
		link.LinkQuality.Add(TLinkComponent::Markup, CQuality(-1));
		link.LinkQuality.Add(TLinkComponent::DiathesisRestrictions, penalty);
		link.Child->ProperQuality.Add(TProperComponent::Ellipsis, CQuality(-7));
	};
	// The second subject is outside the best tree, so the faults of its link and of the word
	// itself must not be noticed.
	spoil(*verb.Children[0].Head().Next);
	EXPECT_TRUE(verb.MatchesMarkupRecursively() && !verb.HasDiathesisRestrictionFailure());
	spoil(cat.Children[0].Head());
	EXPECT_TRUE(!verb.MatchesMarkupRecursively() && verb.HasDiathesisRestrictionFailure());
	// Two links were spoiled by -1 each, but only the one below the head counts, so the sum is -1;
	// the same goes for -7.
	EXPECT_EQ(verb.SumLinkQualityComponent(TLinkComponent::Markup), CQuality(-1));
	EXPECT_EQ(verb.SumProperQualityComponent(TProperComponent::Ellipsis), CQuality(-7));

	// The value grows by a factor of 33 per number, and 1089 is 33 * 33. "Old" at 1 to 2 comes
	// first with 35, then the cat at 2 to 3 adds 69, which makes 1089 * 35 + 69 = 38184.
	EXPECT_EQ(cat.CalculateHash({}), 1089u * (33 * 1 + 2) + 33 * 2 + 3);
	const std::uint32_t withoutMeaning = verb.CalculateHash({Class, SurfaceSlot, SemanticSlot});
	// An unset semantic slot adds nothing to the hash, so asking for it makes a difference only
	// after one has been set.
	EXPECT_EQ(withoutMeaning, verb.CalculateHash({Class, SurfaceSlot}));
	EXPECT_NE(withoutMeaning, verb.CalculateHash({Class}));
	verb.Children[0].Head().SemanticSlot = verb.GetFirstLexicalClass().GetSemanticSlots()[0];
	EXPECT_NE(withoutMeaning, verb.CalculateHash({Class, SurfaceSlot, SemanticSlot}));
}

TEST_F(PreciseConstituent, KnowsItsPlaceAndItsWordInTheText)
{
	read();
	CConstituent& cat = fill(phrase("cat", 1, 3), u"Attribute", {&word("old")});
	CConstituent& verb = fill(phrase("sleeps", 1, 4), u"Subject", {&cat});
	CConstituent& whole = fill(word("#Sentence"), u"Clause", {&verb});
	EXPECT_TRUE(cat.ChildStartsBeforeCore(0) && !cat.ChildEndsAfterCore(0));
	EXPECT_EQ(FindCoreConstituentAt(whole, 2), &cat);
	EXPECT_EQ(FindCoreConstituentAt(whole, 0), nullptr) << "brackets are no word";
	// A position within the range may have no word of its own and gives null, but the verb begins
	// at 1, so asking it for 0 is an error.
	EXPECT_THROW(FindCoreConstituentAt(verb, 0), CInternalException);

	CConstituentTextInfo info;
	verb.GetTextInfo(info);
	// The range counts characters and includes the children: "old" begins at 4 and "sleeps" ends
	// at 18. The verb's word alone lies at 12 to 18.
	EXPECT_EQ((std::array{info.RangeBegin, info.RangeEnd}), (std::array{4, 18}));
	EXPECT_EQ(info.Word.Text, u"sleeps");
	EXPECT_TRUE(info.HasPlainCoreArc);
	EXPECT_EQ(info.PartOfSpeech,
	          sentence->Dictionary().GetGrammemeTarvikId(sentence->Dictionary().FindGrammemeByName(u"Verb")));
	// The text information is written into an open node, where it appears as an attribute.
	const CLogElement log = WriteToLog([&](CXmlLog& to) {
		to.OpenNode(u"Word");
		WriteSourceTextInfo(to, info);
		to.CloseNode();
	});
	EXPECT_EQ(log.Find("Word")->Value("SourceTextInfo"), "sleeps(12-18)");

	whole.GetTextInfo(info);
	EXPECT_TRUE(info.IsBracketed && !info.HasPlainCoreArc);
	EXPECT_EQ(info.RangeEnd, 19) << "with the full stop, which lies in the last gap";

	// The sentence reaches further than its clause, as a quotation does beside a plain phrase.
	CConstituent& outer = fill(phrase("cat", 0, 4), u"Attribute", {&whole, &phrase("sleeps", 0, 4)});
	CPreciseConstituentMap<int> memo;
	EXPECT_EQ(outer.GetTextEnd(), 19);
	// The first filler leads GetTextEnd to 19. Once the alternatives count as well, the plain
	// phrase, which ends with "sleeps", brings the end back to 18.
	EXPECT_EQ(outer.GetVariantsTextEnd(memo), 18);
}

} // namespace
