/*
 * Checks the search that gives each child of a verb a slot and delivers the combinations best
 * first. A test calls begin, adds the variants of every child, joins the children and then draws
 * combinations until the search is exhausted. The fixture is itself the parent that the search
 * consults: AcceptsSlots can turn a combination down, and ExpandVariant supplies what a deferred
 * variant hides. Most results are compared as text, slot names followed by the total quality, so
 * both the order and the sums are tested.
 */
#include "synthesis/hypotheses/DiathesisCombinations.h"
#include "support/OrderGrammar.h"

#include <gmock/gmock.h>

#include <random>

using testing::ElementsAre;

namespace {

// Children of a verb, with candidates that are made by hand.
class CDiathesisCombinationsTest : public testing::Test, protected CDiathesisCombinations::IParent {
protected:
	// The values serve as indices into the slots of the form, so their order must be that of
	// grammar.Slots in the constructor.
	enum TSlot { Subject, Object, Adverbial, Marker, Time, Place };

	COrderGrammar grammar;
	std::optional<CDiathesisCombinations> combinations;
	std::function<bool(std::span<const CSlotVariant* const>)> accepts = [](auto) { return true; };
	std::vector<std::pair<TSlot, int>> hidden; // behind deferred variants

	CDiathesisCombinationsTest()
	{
		// An adverbial may be filled twice. These two may be coordinated with each other.
		grammar.Description.SurfaceSlots.Add({.Name = u"Time", .ConjunctableSlots = {u"Place"}});
		grammar.Description.SurfaceSlots.Add({.Name = u"Place", .ConjunctableSlots = {u"Time"}});
		grammar.Slots = {{u"Subject"}, {u"Object"}, {u"Adverbial"}, {u"Marker"}, {u"Time"}, {u"Place"}};
		grammar.Compile({});
	}

	CDiathesisCombinations& begin(int childCount)
	{
		// The base is protected, so the conversion to it has to happen here, inside the class,
		// before emplace passes it on.
		IParent& parent = *this;
		combinations.emplace(childCount, parent);
		combinations->Compatibility.Conjuncts.resize(childCount);
		combinations->Compatibility.ConjunctPenalty = CQuality(-100);
		combinations->ForcedCombinationPenalty = CQuality(-1000);
		return *combinations;
	}
	CChildDiathesisVariant& add(int child, TSlot slot, int quality)
	{
		return fill(combinations->GetVariants(child).emplace_back(), child, slot, quality);
	}
	CChildDiathesisVariant& addDeferred(int child, int quality)
	{
		// A deferred variant has no slot yet. Its penalty stands for the hidden ones until it is
		// expanded; in the tests they are all worse than it.
		CChildDiathesisVariant& variant = combinations->GetVariants(child).emplace_back();
		variant.Position = child;
		variant.IsDeferred = true;
		variant.AlternativePenalty = CQuality(quality);
		return variant;
	}
	void conjoin(int first, int second)
	{
		// Each of the two gets both numbers, so a child is also in its own set of conjuncts.
		for (const int child : {first, second}) {
			combinations->Compatibility.Conjuncts[child].Add(first);
			combinations->Compatibility.Conjuncts[child].Add(second);
		}
	}
	bool join()
	{
		// Goes from the last child to the first and stops at the first one that finds no place;
		// the search must not be used after that.
		for (std::size_t child = combinations->Compatibility.Conjuncts.size(); child-- > 0;) {
			if (!combinations->JoinChild(static_cast<int>(child)))
				return false;
		}
		return true;
	}

	// "Subject Object -30", until the search is exhausted.
	std::vector<std::string> list()
	{
		std::vector<std::string> texts;
		CChildDiathesis combination;
		while (!combinations->IsExhausted()) {
			// A step may find nothing although the search isn't over, so only IsExhausted ends the
			// loop.
			if (combinations->GetNext(combination))
				texts.push_back(textOf(combination));
		}
		return texts;
	}
	std::string textOf(const CChildDiathesis& combination) const
	{
		std::string text;
		CQuality quality;
		for (std::size_t i = 0; i < combination.size(); ++i) {
			text += grammar.SlotName(combination[i]->GetSurfaceSlot()) + " ";
			quality += combination[i]->GetOwnQuality();
			// Only neighbours have a pair penalty, so the first child adds none.
			if (i > 0)
				quality += combinations->Compatibility.GetPairPenalty(*combination[i - 1], *combination[i]);
		}
		return text + std::to_string(quality.Units());
	}

private:
	CChildDiathesisVariant& fill(CChildDiathesisVariant& variant, int child, TSlot slot, int quality) const
	{
		variant.Position = child;
		variant.Instance = grammar.Form().GetSurfaceSlots()[slot];
		variant.SlotPenalty = CQuality(quality);
		return variant;
	}

	bool AcceptsSlots(std::span<const CSlotVariant* const> slots) const override { return accepts(slots); }
	void ExpandVariant(const CChildDiathesisVariant& deferred, CDiathesisCombinations::CVariants& variants) override
	{
		// All hidden variants go to the child whose deferred variant is being expanded.
		for (const auto& [slot, quality] : hidden)
			fill(variants.emplace_back(), deferred.Position, slot, quality);
	}
};

TEST_F(CDiathesisCombinationsTest, GivesAllThatGoTogetherBestFirst)
{
	constexpr int ChildCount = 4, VariantCount = 5, FormCount = 4;
	// The seed is fixed, so that a failing round can be repeated.
	std::mt19937 random(1);
	const auto draw = [&](int count) { return static_cast<int>(random() % count); };
	for (int round = 0; round < 50; ++round) {
		begin(ChildCount);
		for (int child = 0; child < ChildCount; ++child) {
			for (int i = 0; i < VariantCount; ++i) {
				CChildDiathesisVariant& variant = add(child, static_cast<TSlot>(draw(Place + 1)), -draw(1000));
				variant.Level = draw(2);
				for (int form = 0; form < FormCount; ++form) {
					// Each variant keeps at least one form, the one with its own number modulo 4;
					// each of the others is there in two cases out of three.
					if (form == i % FormCount || draw(3) != 0)
						variant.Forms.Add(form);
				}
			}
		}

		std::vector<int> expected;
		// Tries every choice of one variant per child, as a plain model for the search. The lambda
		// gets itself as an argument because it can't call itself by name.
		const auto collect = [&](auto& self, std::vector<const CChildDiathesisVariant*>& chosen) -> void {
			if (chosen.size() == ChildCount) {
				int total = 0;
				for (const CChildDiathesisVariant* variant : chosen)
					total += variant->SlotPenalty.Units();
				return expected.push_back(total);
			}
			for (const CChildDiathesisVariant& variant : combinations->GetVariants(static_cast<int>(chosen.size()))) {
				CDynamicBitSet forms = variant.Forms;
				const auto fits = [&](const CChildDiathesisVariant* earlier) {
					// The forms shrink with each earlier variant of the same level, so all of that
					// level need one form in common; agreeing in pairs isn't enough.
					if (earlier->Level == variant.Level)
						forms.Intersect(earlier->Forms);
					return variant.Instance->CanCoexistWith(*earlier->Instance) && !forms.IsEmpty();
				};
				if (!std::ranges::all_of(chosen, fits))
					continue;
				chosen.push_back(&variant);
				self(self, chosen);
				chosen.pop_back();
			}
		};
		std::vector<const CChildDiathesisVariant*> chosen;
		collect(collect, chosen);
		// Only totals are compared, so combinations of equal quality may come in either order. A
		// missing, doubled or misplaced one would still show.
		std::ranges::sort(expected, std::greater());

		std::vector<int> found;
		CChildDiathesis combination;
		for (bool isPossible = join(); isPossible && !combinations->IsExhausted();) {
			if (!combinations->GetNext(combination))
				continue;
			found.push_back(0);
			for (const CChildDiathesisVariant* variant : combination)
				found.back() += variant->SlotPenalty.Units();
		}
		EXPECT_EQ(found, expected) << "round " << round;
	}
}

TEST_F(CDiathesisCombinationsTest, ConjunctsPreferOneSlot)
{
	begin(2);
	conjoin(0, 1);
	for (const TSlot slot : {Subject, Place, Object})
		add(0, slot, 0);
	add(1, Subject, 0);
	add(1, Time, 0);
	ASSERT_TRUE(join());
	// Conjuncts may share Subject at no cost. Place and Time allow each other but are two slots,
	// which costs the penalty of -100; the remaining pairs, such as Object with Subject, aren't
	// allowed at all.
	EXPECT_THAT(list(), ElementsAre("Subject Subject 0", "Place Time -100"));

	begin(2);
	conjoin(0, 1);
	add(0, Place, 0).SemanticSlot = 7;
	add(1, Time, 0).SemanticSlot = 7;
	ASSERT_TRUE(join());
	// The same pair as before, but with one semantic slot for both, pays the penalty twice.
	EXPECT_THAT(list(), ElementsAre("Place Time -200")) << "they play one role";
}

TEST_F(CDiathesisCombinationsTest, OnlyTheBestSlotOfAChildCountsNothing)
{
	begin(1);
	add(0, Subject, 0).Quality.Total = CQuality(500);
	add(0, Object, 0).Quality.Total = CQuality(300);
	ASSERT_TRUE(join());
	// Quality counts from the best variant of the child: 500 becomes 0, and 300 becomes 300 - 500
	// = -200.
	EXPECT_THAT(list(), ElementsAre("Subject 0", "Object -200"));
}

TEST_F(CDiathesisCombinationsTest, ExpandsWhatIsDeferredWhenItsTurnComes)
{
	const auto describe = [&] {
		begin(2);
		add(0, Subject, 0);
		addDeferred(0, -15);
		add(1, Object, 0);
		add(1, Adverbial, -10);
		add(1, Time, -45);
		ASSERT_TRUE(join());
	};
	hidden = {{Marker, -30}, {Object, -20}, {Place, -5'200'000}};
	describe();
	// The deferred variant would come at -15, so it is expanded after "Subject Adverbial -10" and
	// its slots then take their turns: Marker with Object at -30, Object with Adverbial at -20 -
	// 10 = -30. Object can't go with Object, and Place is so poor that it is left out altogether.
	EXPECT_THAT(list(),
	            ElementsAre("Subject Object 0", "Subject Adverbial -10", "Marker Object -30", "Object Adverbial -30",
	                        "Marker Adverbial -40", "Subject Time -45", "Object Time -65", "Marker Time -75"));
	describe();
	combinations->IsExpansionAllowed = false;
	// Without expansion the first child has only Subject to offer.
	EXPECT_THAT(list(), ElementsAre("Subject Object 0", "Subject Adverbial -10", "Subject Time -45"));
}

// Before the deferred variant is reached by a combination that holds, the search has already left it behind.
TEST_F(CDiathesisCombinationsTest, FindsWhatIsExpandedBehindTheEndOfAList)
{
	hidden = {{Marker, -30}};
	begin(3);
	add(0, Subject, 0);
	add(1, Object, 0);
	addDeferred(1, -15);
	add(2, Subject, 0); // taken, but only neighbours are compared
	add(2, Adverbial, -10);
	ASSERT_TRUE(join());
	// Marker comes from the expansion and adds -30 to the -10 of Adverbial. The combinations with
	// Subject at both ends score better, but fail when all slots are compared.
	EXPECT_THAT(list(), ElementsAre("Subject Object Adverbial -10", "Subject Marker Adverbial -40"));
}

TEST_F(CDiathesisCombinationsTest, AnExcludedVariantDoesNotComeBack)
{
	begin(3);
	add(0, Subject, 0);
	add(0, Place, -100);
	add(1, Object, 0);
	add(1, Marker, -1);
	add(2, Adverbial, 0);
	add(2, Time, -1);
	ASSERT_TRUE(join());
	CChildDiathesis combination;
	ASSERT_TRUE(combinations->GetNext(combination));
	// Excludes Object in the middle of the search. "Subject Object Time" would have come next at
	// -1, but neither it nor any later combination may bring the slot back.
	combination[1]->Exclude();
	EXPECT_THAT(list(), ElementsAre("Subject Marker Adverbial -1", "Subject Marker Time -2",
	                                "Place Marker Adverbial -101", "Place Marker Time -102"));
}

TEST_F(CDiathesisCombinationsTest, TheParentMayRejectACombination)
{
	accepts = [](std::span<const CSlotVariant* const> slots) { return slots[0]->GetSurfaceSlot() != Subject; };
	const auto describe = [&](bool isEmergency) {
		begin(1).Compatibility.IsEmergency = isEmergency;
		add(0, Subject, 0);
		add(0, Object, -10);
		ASSERT_TRUE(join());
	};
	describe(false);
	EXPECT_THAT(list(), ElementsAre("Object -10"));
	describe(true);
	// In an emergency a rejected combination is forced at -1000 instead of dropped. It still comes
	// first, since its own quality of 0 had brought it up before the one at -10.
	EXPECT_THAT(list(), ElementsAre("Subject -1000", "Object -10"));

	describe(true);
	CChildDiathesis combination;
	ASSERT_TRUE(combinations->GetNext(combination));
	combination[0]->Exclude();
	EXPECT_TRUE(combinations->GetVariants(0)[0].IsExcluded()) << "a forced variant stands for the one of the child";
}

TEST_F(CDiathesisCombinationsTest, ChildrenWithoutAPlaceAndNoChildren)
{
	begin(2);
	add(0, Subject, 0);
	add(1, Subject, 0);
	// Subject can be filled only once, and the two children aren't conjuncts, so joining fails
	// before there is anything to list.
	EXPECT_FALSE(join());

	begin(0);
	// Without children there is still one combination, the empty one, with a quality of 0.
	EXPECT_THAT(list(), ElementsAre("0"));
}

} // namespace
