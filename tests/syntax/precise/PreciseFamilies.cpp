/*
 * Builds nouns by hand whose slots hold several fillers each, so that one node stands for a family
 * of trees, and checks the operations on such families: splitting, filtering, copying within
 * margins and merging. Tests describe a noun as lists of CFiller; noun turns them into linked
 * fillers and updates the state that the checks read. spellOut lists every valid tree by plain
 * enumeration, as the measure for drawBySplitting, which has to get the same trees best first.
 */
#include "HandMadeTrees.h"

#include <gmock/gmock.h>

#include <random>

namespace {

// Families of nouns with attributes. A noun may have any number of qualities, but one colour and one size.
class PreciseFamilies : public CHandMadeTreeTest {
protected:
	struct CFiller {
		CConstituent* Child;
		std::u16string_view Role = {};
		int Quality = 0;
	};
	using CSlots = std::vector<std::vector<CFiller>>;

	void SetUp() override
	{
		for (const std::u16string name : {u"Colour", u"Size", u"Inmate"}) {
			grammar.SemanticSlots.Add({.Name = name});
			grammar.ClassSlots.Add(
				grammar.Being,
				{.Slot = name, .Fillings = {{.Classes = {&grammar.Property}}}, .IsTransit = name == u"Inmate"});
			// A role is needed in two places, on the class that takes it and in the Attribute slot
			// that expresses it. Description gives a const object, hence the cast.
			const_cast<DictionaryWriter::CSurfaceSlotDescription&>(
				grammar.SurfaceSlots.Description(grammar.SurfaceSlots.Slot(u"Attribute")))
				.SemanticSlots.push_back(name);
		}
		read();
	}

	const CSemanticSlot* role(std::u16string_view name)
	{
		if (name.empty())
			return nullptr;
		const auto& roles = word("cat").GetFirstLexicalClass().GetSemanticSlots();
		return *std::ranges::find(roles, grammar.SemanticSlots.Slot(name), &CSemanticSlot::GetNumber);
	}
	CConstituent* leaf(int quality = 0, std::string_view name = "old")
	{
		CConstituent& made = word(name);
		made.ProperQuality.Set(TProperComponent::GenericModel, CQuality(quality));
		made.UpdateChildrenState();
		return &made;
	}
	CConstituent& noun(const CSlots& slots)
	{
		CConstituent& made = word("cat");
		for (const auto& variants : slots) {
			CPreciseFillerLink* head = nullptr;
			// The chain grows at its front, so going backwards leaves the first variant as head.
			// Nothing is sorted here: where a test needs the best first, it lists them so.
			for (const CFiller& filler : std::views::reverse(variants)) {
				head = new CPreciseFillerLink(*filler.Child, role(filler.Role), head);
				head->LinkQuality.Set(TLinkComponent::SurfaceSlot, CQuality(filler.Quality));
			}
			made.AppendChildSlot(slot(made, u"Attribute"), *head);
		}
		made.UpdateChildrenState();
		return made;
	}
	static std::vector<int> keysOf(const CConstituent& parent, int slot = 0)
	{
		std::vector<int> keys;
		for (const CPreciseFillerLink& link : parent.Children[slot].Fillers())
			keys.push_back(link.GetRankingKey().Units());
		return keys;
	}

	// Its quality, and a text that tells it from all others.
	using CTree = std::pair<int, std::string>;
	static CTree rootOf(const CConstituent& root)
	{
		// OriginalConstituent outlasts a split, so a tree drawn from a split part gets the same
		// text as in the whole.
		return {root.ProperQuality.Total().Units(), std::to_string(root.OriginalConstituent)};
	}
	static CTree attach(const CTree& parent, const CPreciseFillerLink& link, const CTree& child)
	{
		return {parent.first + link.LinkQuality.Total().Units() + child.first,
		        parent.second + "(" + std::to_string(link.SemanticSlot->GetNumber()) + ":" + child.second + ")"};
	}
	static CTree bestTreeOf(const CConstituent& root)
	{
		CTree tree = rootOf(root);
		for (const CPreciseChildSlot& slot : root.Children)
			tree = attach(tree, slot.Head(), bestTreeOf(slot.Child()));
		return tree;
	}
	static std::vector<CTree> spellOut(const CConstituent& root)
	{
		std::vector<CTree> trees;
		std::vector<const CSemanticSlot*> taken;
		// taken holds the role chosen in each slot so far, so its size is also the index of the
		// slot to fill next; once all slots are filled the tree is complete.
		const std::function<void(const CTree&)> extend = [&](const CTree& tree) {
			if (taken.size() == root.Children.size())
				return trees.push_back(tree);
			for (const CPreciseFillerLink& link : root.Children[taken.size()].Fillers()) {
				if (!link.SemanticSlot->GetInfo().AllowsMultipleFilling() &&
				    std::ranges::count(taken, link.SemanticSlot))
					continue;
				taken.push_back(link.SemanticSlot);
				for (const CTree& child : spellOut(*link.Child))
					extend(attach(tree, link, child));
				taken.pop_back();
			}
		};
		extend(rootOf(root));
		return trees;
	}
	static std::vector<CTree> drawBySplitting(CConstituent& root)
	{
		std::vector<CTree> trees;
		std::multimap<CQuality, std::pair<CConstituent*, bool>, std::greater<>> waiting;
		const auto wait = [&](CConstituent* family, bool isBestDrawn) {
			waiting.insert(
				{isBestDrawn ? family->NextSubtreeQuality : family->BestSubtreeQuality, {family, isBestDrawn}});
		};
		for (wait(&root, false); !waiting.empty();) {
			const auto [family, isBestDrawn] = waiting.extract(waiting.begin()).mapped();
			// A valid family gives its best tree first and waits again for its next one. If the
			// best is already drawn or is not valid, the family is split; a split without Best
			// means that no tree is left.
			if (family->IsSuccessfullyChecked && !isBestDrawn) {
				trees.push_back(bestTreeOf(*family));
				EXPECT_EQ(trees.back().first, family->BestSubtreeQuality.Units());
				wait(family, true);
			} else if (const CConstituent::CSplit split = family->SplitBestAndNext(); split.Best != nullptr) {
				EXPECT_TRUE(split.Differ || bestTreeOf(*split.Best) == bestTreeOf(*family));
				EXPECT_EQ(family->SplitBestAndNext().Next, split.Next);
				// Unless it differs, the best part repeats the family's best tree, so a tree
				// already drawn stays marked as drawn.
				wait(split.Best, isBestDrawn && !split.Differ);
				wait(split.Next, false);
			}
		}
		return trees;
	}
};

TEST_F(PreciseFamilies, SplittingDrawsEveryValidTreeOnceAndBestFirst)
{
	std::mt19937 random(14);
	const auto below = [&](int bound) { return static_cast<int>(random() % bound); };
	std::size_t treeCount = 0;
	for (int round = 0; round < 150; ++round) {
		SCOPED_TRACE(round);
		// Each level takes its children from all below, so they are shared. Qualities are few, for ties, and of both
		// signs.
		std::vector<CConstituent*> pool = {leaf(below(9) - 4), leaf(below(9) - 4), leaf(below(9) - 4)};
		for (const int slotCount : {1 + below(2), 1 + below(3), 1 + below(2)}) {
			CSlots slots(slotCount);
			for (auto& variants : slots) {
				const int first = below(100), count = 1 + below(3);
				for (int i = 0; i < count; ++i)
					variants.push_back({pool[(first + i) % pool.size()],
					                    std::array{u"Quality", u"Colour", u"Size"}[below(3)], -below(6)});
			}
			pool.push_back(&noun(slots));
		}
		CConstituent& root = *pool.back();
		CPreciseConstituentSet visited;
		PrepareFillerVariantsRecursively(root, visited, TConjunctRating::ByClasses);

		std::vector<CTree> all = spellOut(root);
		std::vector<CTree> drawn = drawBySplitting(root);
		EXPECT_EQ(spellOut(root), all) << "the family itself is as it was";
		// Order is checked before sorting; after it, equal lists mean that no tree is missing,
		// added or drawn twice.
		EXPECT_TRUE(std::ranges::is_sorted(drawn, std::greater(), &CTree::first));
		std::ranges::sort(all);
		std::ranges::sort(drawn);
		ASSERT_EQ(drawn, all);
		treeCount += all.size();
	}
	EXPECT_GT(treeCount, 1000u);
}

TEST_F(PreciseFamilies, TheNextTreeComesFromTheLastOpenSlotOrElseTheFirstCheapest)
{
	const auto slotOf = [&](std::u16string_view role, int loss) {
		return std::vector<CFiller>{{leaf(5), role}, {leaf(5 - loss), u"Quality"}};
	};
	// The three heads sum to 15 without a clash of roles. Slots 1 and 2 both lose 2, the first of
	// them is taken, and 15 - 2 gives 13.
	const CConstituent& closed = noun({slotOf(u"Size", 3), slotOf(u"Colour", 2), slotOf(u"Quality", 2)});
	EXPECT_TRUE(closed.IsSuccessfullyChecked);
	EXPECT_EQ(closed.NextVariantSlot, 1);
	EXPECT_EQ(closed.NextSubtreeQuality, CQuality(13));

	// Size is taken twice, so the tree is invalid, and a change in the cheap Colour slot would not
	// help; of the two slots that clash, the last is chosen.
	const CConstituent& open = noun({slotOf(u"Size", 4), slotOf(u"Size", 4), slotOf(u"Colour", 1)});
	EXPECT_FALSE(open.IsSuccessfullyChecked);
	EXPECT_EQ(open.NextVariantSlot, 1);

	CConstituent* const dead = leaf(5);
	dead->IsAlive = false;
	CConstituent& hopeless = noun({slotOf(u"Size", 1), {{dead}}});
	hopeless.UpdateStateRecursively();
	EXPECT_FALSE(hopeless.IsSuccessfullyChecked);
	EXPECT_EQ(hopeless.SplitBestAndNext().Best, nullptr);
}

TEST_F(PreciseFamilies, ARoleWithoutPartnerIsDroppedAndMayTakeOthersAlong)
{
	using enum CConstituent::TFillerLists;
	// Slot 2 has only Colour, which bars it in slot 1 and leaves Size at -2; that bars Size in
	// slot 0 and leaves Quality at -1. With the 0 of slot 2 this makes -3.
	CConstituent& cat = noun({{{leaf(0), u"Size"}, {leaf(-1), u"Quality"}},
	                          {{leaf(0), u"Colour"}, {leaf(-2), u"Size"}},
	                          {{leaf(0), u"Colour"}}});
	bool isHeadChanged = false;
	EXPECT_TRUE(cat.FilterConflictingSemanticSlots(Duplicated, 2, isHeadChanged));
	EXPECT_TRUE(isHeadChanged);
	cat.UpdateChildrenState();
	EXPECT_TRUE(cat.IsSuccessfullyChecked);
	EXPECT_EQ(cat.BestSubtreeQuality, CQuality(-3));

	// Slot 1 loses both its roles to its neighbours, so filtering fails and leaves its list as it
	// was.
	CConstituent& crowded =
		noun({{{leaf(), u"Size"}}, {{leaf(), u"Size"}, {leaf(), u"Colour"}}, {{leaf(), u"Colour"}}});
	EXPECT_FALSE(crowded.FilterConflictingSemanticSlots(Duplicated, CConstituent::NoSlot, isHeadChanged));
	EXPECT_EQ(fillers(crowded, 1).size(), 2u);
}

TEST_F(PreciseFamilies, ACopyWithinMarginsSharesWhatItsSourceShared)
{
	CConstituent* const shared = leaf(-4);
	CConstituent& inner = noun({{{leaf(0)}, {leaf(0)}, {shared}}});
	CConstituent& root = noun({{{&inner}, {shared, {}, 2}, {leaf(-3)}}, {{shared}}});
	CPreciseConstituentMap<CQuality> through;
	MapConstituentsToQualityLoss(root, CQuality(100), through);
	// shared is part of the best tree through the second slot, so it loses nothing, whatever its
	// other paths cost. The leaf at -3 trails the head at 0 by 3, which leaves 97.
	EXPECT_EQ(through[shared], CQuality(100));
	EXPECT_EQ(through[fillers(root).back()], CQuality(97));

	CPreciseConstituentMap<CQuality> margins;
	for (const auto& [constituent, quality] : through)
		margins[constituent] = constituent == &root ? CQuality(-2) : CQuality();
	CPreciseConstituentMap<CConstituent*> copies;
	const CConstituent& copy = *CopySubtreeWithinMargin(root, margins, copies);
	// A margin of -2 for the root keeps 0 and -2 and drops -3; in inner the margin is 0, so only
	// the two equal leaves stay. shared is copied once and serves both slots.
	EXPECT_EQ(keysOf(copy), (std::vector{0, -2}));
	EXPECT_EQ(keysOf(copy.GetChild(0)), (std::vector{0, 0}));
	EXPECT_EQ(fillers(copy).back(), &copy.GetChild(1));
	EXPECT_NE(copy.GetChild(1).OriginalConstituent, shared->OriginalConstituent);
	EXPECT_EQ(keysOf(root), (std::vector{0, -2, -3}));
	EXPECT_THROW(CopySubtreeWithinMargin(*leaf(), margins, copies), CInternalException);
}

TEST_F(PreciseFamilies, ASlotWithOnlyDeadFillersTakesItsParentsAlong)
{
	CConstituent* const dead = leaf();
	dead->IsAlive = false;
	CConstituent& root = noun({{{&noun({{{dead}}})}}});
	CPreciseConstituentMap<bool> stands;
	EXPECT_FALSE(FilterSyntacticGraph(root, stands, CGenericConstituent::NoConstituent));
	EXPECT_EQ(stands.size(), 3);
	CPreciseConstituentMap<TFilterResult> results;
	EXPECT_EQ(root.FilterForSemanticGraph(results), TFilterResult::NonePassed);
	EXPECT_EQ(noun({{{leaf()}, {leaf()}}}).FilterForSemanticGraph(results), TFilterResult::AllPassed);
}

TEST_F(PreciseFamilies, SlotsAreSplitByTheClassesThatTheyAllHave)
{
	const auto makeNoun = [&]() -> CConstituent& {
		return noun({{{leaf(0, "the")}, {leaf(-1, "old")}, {leaf(-2, "cat")}, {leaf(-3, "old")}},
		             {{leaf(-4, "cat")}, {leaf(-5, "old")}},
		             {{leaf(-6, "sleeps")}}});
	};
	const auto split = [&](std::vector<int> slots) {
		CPreciseConstituents parts;
		makeNoun().SplitByFillerClassRecord(slots, parts);
		std::vector<std::vector<int>> keys;
		for (const CConstituent* const part : parts) {
			keys.push_back(keysOf(*part));
			std::ranges::copy(keysOf(*part, 1), std::back_inserter(keys.back()));
		}
		return keys;
	};
	using CKeys = std::vector<std::vector<int>>;
	// One part for each class: both "old" leaves, -1 and -3, go together, and slot 1 comes along
	// whole. With slots 0 and 1, "the" falls out because slot 1 lacks it; slots 0 and 2 have no
	// class in common.
	EXPECT_EQ(split({0}), (CKeys{{0, -4, -5}, {-1, -3, -4, -5}, {-2, -4, -5}}));
	EXPECT_EQ(split({0, 1}), (CKeys{{-1, -3, -5}, {-2, -4}}));
	EXPECT_EQ(split({0, 2}), CKeys());
}

TEST_F(PreciseFamilies, FillersThatPassOnTheirClassGetNodesOfTheirOwn)
{
	const auto shell = [&](std::vector<CFiller> variants) -> CConstituent& {
		CConstituent& made = noun({variants});
		made.Children[0].SurfaceSlot = &slot(word("#Sentence"), u"Clause");
		return made;
	};
	// The first three need no split: one isn't in a Clause slot, one has fillers of a single
	// class, and one has no transit role. The fourth passes on two different classes through
	// Inmate.
	EXPECT_FALSE(noun({{{leaf(), u"Inmate"}, {leaf(), u"Size"}}}).NeedsSemanticSlotSplit(0));
	EXPECT_FALSE(shell({{leaf(), u"Inmate"}, {leaf(), u"Inmate"}}).NeedsSemanticSlotSplit(0));
	EXPECT_FALSE(shell({{leaf(), u"Size"}, {leaf(0, "cat"), u"Colour"}}).NeedsSemanticSlotSplit(0));
	EXPECT_TRUE(shell({{leaf(), u"Inmate"}, {leaf(0, "cat"), u"Inmate"}}).NeedsSemanticSlotSplit(0));

	CConstituent& mixed = shell({{leaf(0), u"Inmate"}, {leaf(-1), u"Size"}, {leaf(-2, "cat"), u"Inmate"}});
	EXPECT_TRUE(mixed.NeedsSemanticSlotSplit(0));
	CPreciseConstituents parts;
	mixed.SplitOffTransferSemanticSlots(0, parts);
	ASSERT_EQ(parts.size(), 3u);
	EXPECT_EQ((std::array{keysOf(*parts[0]), keysOf(*parts[1]), keysOf(*parts[2])}),
	          (std::array{std::vector{-1}, std::vector{0}, std::vector{-2}}));
}

TEST_F(PreciseFamilies, MergingKeepsTheBestLinkToEachChildAndCapsTheLeadOfTheOther)
{
	CConstituent *const first = leaf(0), *const second = leaf(-1), *const better = leaf(10);
	CConstituent& cat = noun({{{first, u"Size", -3}, {second, u"Size"}, {first, u"Colour", -2}}});
	// Merging with itself folds the two links to first into the better one, -2. They disagreed
	// about the role, so the link is left without any.
	cat.MergeFrom(cat, CQuality(), {});
	EXPECT_EQ(keysOf(cat), (std::vector{-2, -1}));
	EXPECT_EQ(cat.Children[0].Head().SemanticSlot, nullptr);

	cat.MergeFrom(noun({{{better, u"Size"}}}), CQuality(4), {});
	// The limit of 4 holds the newcomer down from 10 to 4.
	EXPECT_EQ(keysOf(cat), (std::vector{-2, -1, 4}));

	CConstituent* const replaced = leaf(0);
	CIdentityMap<CConstituent*> replacements;
	// replaced stands for second, so its key of 0 improves the link to second from -1 instead of
	// adding a filler.
	replacements[replaced->OriginalConstituent] = second;
	cat.MergeFrom(noun({{{replaced}}}), CQuality(4), replacements);
	EXPECT_EQ(fillers(cat), (CChildren{first, second, better}));
	EXPECT_EQ(keysOf(cat), (std::vector{-2, 0, 4}));
}

TEST_F(PreciseFamilies, ALinkSharesTheFateOfTheOtherClassesThatStandForItsFiller)
{
	CConstituent& cat = noun({{{leaf(), u"Size"}}});
	const CSemanticClass& owner = cat.GetFirstLexicalClass();
	const int own = cat.GetChild(0).CalculateSemanticSlotQuality(owner, role(u"Size")).Units();
	const auto nonTreeWith = [&](std::string_view name) {
		const CSemanticClass* const other = &word(name).GetFirstLexicalClass();
		cat.UpdateNonTreeLinkQualities(0, {&other, 1});
		return cat.Children[0].Head().LinkQuality[TLinkComponent::NonTree].Units();
	};
	// "sleeps" counts as a failure in this role, and the link bears a quarter of the distance from
	// its own quality to failure. The class of "old" costs nothing, and its result replaces the
	// earlier one.
	EXPECT_EQ(nonTreeWith("sleeps"), (FailureQuality.Units() - own) / 4);
	EXPECT_EQ(nonTreeWith("old"), 0);

	CIdentityMap<const CSemanticClass*> chosen;
	// The filler is "old", so choosing the class of "cat" for it cannot be met, even in tolerant
	// mode.
	chosen[cat.GetChild(0).OriginalConstituent] = &owner;
	EXPECT_FALSE(cat.ApplyLexicalClassSelection(chosen, {}, TCheckMode::Tolerant));
}

} // namespace
