#include "syntax/word_order/OrderChecker.h"

#include "syntax/word_order/ReachedPositions.h"

// Applies one place of a rule to a side. Each operation takes the positions that are reached so far, adds those to
// which its part of the rule leads from there, and answers whether that part took a child. One that fails may have
// changed them all the same.
template <class TPositions>
class COrderChecker::CItemMatcher {
public:
	CItemMatcher(COrderChecker& checker, CSide& side, const COrderItem& item, TAllowedSlots allowed)
		: checker(checker), side(side), item(item), allowed(allowed)
	{
	}

	// False only for an obligatory place that stays empty.
	bool ApplyItem(TPositions& reached, TEmptyPlace emptyPlace)
	{
		if (!checker.holds(item.GetCondition()))
			return true;
		if (side.HasSlotOf(item.GetGateSlots())) {
			if (item.GetCondition() != nullptr)
				conditions.push_back(item.GetCondition());
			if (ApplyElement(item.GetElement(), reached))
				return true;
		}
		return !item.IsObligatory() || (emptyPlace == TEmptyPlace::Excused && checker.CanSlotStillBeFilled(side, item));
	}

private:
	using TElementKind = COrderElement::TKind;
	using TMemberKind = COrderElementMember::TKind;

	// Neighbours that a sequence inside a free group takes together.
	struct CRun {
		int Start;
		int End;
		CQuality Weight;
	};
	using CRuns = CShortArray<CRun, 4>;
	struct CFreeGroupSteps {
		TPositions Singles; // the entries that a member takes by themselves, with its weight
		CRuns Runs = {};
	};

	COrderChecker& checker;
	CSide& side;
	const COrderItem& item;
	const TAllowedSlots allowed;

	// Of the members that the walk is inside.
	CQuality weight;
	CShortArray<const CGrammarValueExpression*, 8> conditions;
	CShortArray<const CGrammarValueExpression*, 8> restrictions;
	// The order of its members says nothing about that of their children, so all matches in a group share one stamp.
	bool isInsideGroup = false;

	// ---- Members

	bool isPresent(const COrderElementMember& member) const
	{
		switch (member.GetKind()) {
		case TMemberKind::Slot:
			return side.GetPositionsOf(member.GetSlotNumber()) != 0 ||
			       (allowed == TAllowedSlots::Accepted &&
			        checker.allowedSlotsOf(side).Contains(member.GetSlotNumber()));
		case TMemberKind::Variable:
			return side.HasVariable(member.GetVariableNumber());
		case TMemberKind::NestedElement:
			return true;
		case TMemberKind::Invalid:
			break;
		}
		return false;
	}
	bool canEnter(const COrderElementMember& member) const
	{
		return isPresent(member) && checker.holds(member.GetCondition());
	}

	// Answers what is done with the member's slot, or with the element that it stands for.
	template <class TOnSlot, class TOnElement>
	bool enter(const COrderElement& owner, const COrderElementMember& member, TOnSlot onSlot, TOnElement onElement)
	{
		const CQuality outerWeight = std::exchange(weight, weight + member.GetWeight());
		const int conditionCount = conditions.size();
		const int restrictionCount = restrictions.size();
		if (const CGrammarValueExpression* const condition = member.GetCondition())
			conditions.push_back(condition);
		if (const CGrammarValueExpression* const restriction = member.GetRestriction())
			restrictions.push_back(restriction);

		const bool result = member.GetKind() == TMemberKind::Slot ? onSlot(member.GetSlotNumber())
		                                                          : onElement(elementOf(owner, member));
		weight = outerWeight;
		conditions.resize(conditionCount);
		restrictions.resize(restrictionCount);
		return result;
	}
	static const COrderElement& elementOf(const COrderElement& owner, const COrderElementMember& member)
	{
		return member.GetKind() == TMemberKind::Variable
		           ? CLinearOrderVariable::Get(&owner, member.GetVariableNumber()).GetElement()
		           : owner.GetNestedElement(member);
	}

	// Changes nothing where it fails.
	bool applyMember(const COrderElement& owner, const COrderElementMember& member, TPositions& reached)
	{
		const auto applyNested = [&](const COrderElement& element) {
			TPositions tried = reached;
			if (!ApplyElement(element, tried))
				return false;
			reached = std::move(tried);
			return true;
		};
		const auto applySlot = [&](std::uint16_t slot) { return MatchSlot(slot, reached); };
		return canEnter(member) && enter(owner, member, applySlot, applyNested);
	}

	// ---- Entries

	bool AcceptsChildGrammarValue(const CGrammarValueSet& value) const
	{
		if (value.IsNull())
			return true;
		const TGrammeme position = checker.positionGrammemeOf(item);
		const auto isSatisfied = [&](const CGrammarValueExpression* restriction) {
			return CGrammarValueExpression::IsSatisfied(restriction, value);
		};
		return (position == UndefinedGrammeme || value.AllowsGrammeme(position)) &&
		       std::ranges::all_of(restrictions, isSatisfied);
	}
	// Records the match, if it is one.
	bool takeEntry(int entry)
	{
		if (!AcceptsChildGrammarValue(side.Entries[entry].GrammarValue))
			return false;
		if (side.HasRecords())
			side.Records[entry].RecordMatch({checker.matchCounter, &item}, conditions, restrictions);
		return true;
	}
	template <class TVisit>
	static void visitEntries(std::uint32_t entries, TVisit visit)
	{
		for (; entries != 0; entries &= entries - 1)
			visit(std::countr_zero(entries));
	}
	void takeNewStamp()
	{
		if (!isInsideGroup)
			++checker.matchCounter;
	}

	// Upwards, so that it takes all neighbours with this slot.
	bool MatchSlot(std::uint16_t slot, TPositions& reached)
	{
		takeNewStamp();
		bool isMatched = false;
		visitEntries(side.GetPositionsOf(slot), [&](int entry) {
			if (reached.Has(entry) && takeEntry(entry)) {
				reached.Reach(entry + 1, reached.At(entry) + weight);
				isMatched = true;
			}
		});
		return isMatched;
	}

	// ---- Elements

	bool ApplyElement(const COrderElement& element, TPositions& reached)
	{
		switch (element.GetKind()) {
		case TElementKind::OrderedSelection:
			return ApplyOrderedSelection(element, reached);
		case TElementKind::Sequence:
			return checker.isTolerant ? applyPartOfSequence(element, reached) : ApplySequence(element, reached);
		case TElementKind::FreeGroup:
			return underOneStamp([&] { return ApplyFreeGroup(element, reached); });
		case TElementKind::RepeatableChoice:
			return underOneStamp([&] { return ApplyRepeatableChoice(element, reached); });
		}
		return false;
	}
	template <class TApply>
	bool underOneStamp(TApply apply)
	{
		takeNewStamp();
		const bool wasInside = std::exchange(isInsideGroup, true);
		const bool isMatched = apply();
		isInsideGroup = wasInside;
		return isMatched;
	}

	bool ApplyOrderedSelection(const COrderElement& element, TPositions& reached)
	{
		bool isMatched = false;
		for (const COrderElementMember* const member : element.GetMembers())
			isMatched |= applyMember(element, *member, reached);
		return isMatched;
	}

	bool ApplySequence(const COrderElement& element, TPositions& reached)
	{
		for (const COrderElementMember* const member : element.GetMembers()) {
			if (!applyMember(element, *member, reached))
				return false;
		}
		return element.GetMembers().Count() != 0;
	}

	// Some members that follow each other will do, where the others would lie beyond an end of the side.
	bool applyPartOfSequence(const COrderElement& element, TPositions& reached)
	{
		const TPositions before = reached;
		bool isMatched = false;
		bool isFirst = true;
		for (const COrderElementMember* const member : element.GetMembers()) {
			if (!std::exchange(isFirst, false) && !isMatched && !keepOnly(0, reached))
				return false;
			if (applyMember(element, *member, reached)) {
				isMatched = true;
			} else if (isMatched) {
				if (!keepOnly(side.End(), reached))
					return false;
				break;
			}
		}
		reached.Unite(before);
		return isMatched;
	}
	bool keepOnly(int position, TPositions& reached) const
	{
		if (!reached.Has(position))
			return false;
		reached = StartAtPosition<TPositions>(position, side.End());
		return true;
	}

	bool ApplyRepeatableChoice(const COrderElement& element, TPositions& reached)
	{
		const TPositions before = reached;
		TPositions frontier = reached;
		bool isMatched = false;
		for (bool hasConjunctsLeft = true; hasConjunctsLeft;) {
			TPositions pass(side.End());
			for (const COrderElementMember* const member : element.GetMembers()) {
				TPositions next = frontier;
				if (applyMember(element, *member, next)) {
					pass.Unite(next);
					isMatched = true;
				}
			}
			if (!reached.Unite(pass))
				break;

			frontier = TPositions(side.End());
			hasConjunctsLeft = false;
			for (int position = 1; position < side.End(); ++position) {
				if (side.Entries[position].IsJoined && pass.Has(position) && pass.At(position) != before.At(position)) {
					frontier.Reach(position, pass.At(position));
					hasConjunctsLeft = true;
				}
			}
		}
		return isMatched;
	}

	// ---- Free groups: first all steps that members can make anywhere, then a single sweep chains them.

	bool ApplyFreeGroup(const COrderElement& element, TPositions& reached)
	{
		CFreeGroupSteps steps = {TPositions(side.End())};
		CollectFreeGroupSteps(element, steps);

		bool isMatched = false;
		for (int position = 0; position < side.End(); ++position) {
			if (!reached.Has(position))
				continue;
			const auto step = [&](int end, CQuality cost) {
				reached.Reach(end, reached.At(position) + cost);
				isMatched = true;
			};
			if (steps.Singles.Has(position))
				step(position + 1, steps.Singles.At(position));
			for (const CRun& run : steps.Runs) {
				if (run.Start == position)
					step(run.End, run.Weight);
			}
		}
		return isMatched;
	}

	void CollectFreeGroupSteps(const COrderElement& element, CFreeGroupSteps& steps)
	{
		if (element.GetKind() == TElementKind::Sequence) {
			if (CRuns runs; extendRunsByElement(element, runs)) {
				for (const CRun& run : runs)
					steps.Runs.push_back(run);
			}
			return;
		}
		const auto collectSlot = [&](std::uint16_t slot) { return collectSingleSteps(slot, steps.Singles), true; };
		const auto collectNested = [&](const COrderElement& nested) {
			return CollectFreeGroupSteps(nested, steps), true;
		};
		for (const COrderElementMember* const member : element.GetMembers()) {
			if (canEnter(*member))
				enter(element, *member, collectSlot, collectNested);
		}
	}

	void collectSingleSteps(std::uint16_t slot, TPositions& singles)
	{
		visitEntries(side.GetPositionsOf(slot), [&](int entry) {
			// A step that is no better may still be open to other grammar values.
			const bool mayAdd = weight > singles.At(entry) || (side.HasRecords() && !side.Records[entry].IsFree());
			if (mayAdd && takeEntry(entry))
				singles.Reach(entry, weight);
		});
	}

	// Inside a run every element counts as a sequence.
	bool extendRunsByElement(const COrderElement& element, CRuns& runs)
	{
		const auto bySlot = [&](std::uint16_t slot) { return extendRunsBySlot(slot, runs); };
		const auto byNested = [&](const COrderElement& nested) { return extendRunsByElement(nested, runs); };
		for (const COrderElementMember* const member : element.GetMembers()) {
			const bool goesOn = canEnter(*member) ? enter(element, *member, bySlot, byNested) : checker.isTolerant;
			if (!goesOn)
				return false;
		}
		return true;
	}

	bool extendRunsBySlot(std::uint16_t slot, CRuns& runs)
	{
		const std::uint32_t entries = side.GetPositionsOf(slot);
		if (entries == 0) // it is present only as one that could be filled
			return true;

		CRuns extended;
		visitEntries(entries, [&](int entry) {
			if (!takeEntry(entry))
				return;
			if (runs.empty())
				extended.push_back({entry, entry + 1, weight});
			for (const CRun& run : runs) {
				if (run.End == entry)
					extended.push_back({run.Start, entry + 1, std::min(run.Weight, weight)});
			}
		});
		runs = std::move(extended);
		return !runs.empty();
	}
};

template <class TPositions>
CQuality COrderChecker::matchSide(CSide& side, const CCommunicativeForm& rule, TEmptyPlace emptyPlace)
{
	auto reached = StartAtPosition<TPositions>(0, side.End());
	for (const COrderItem* const item : rule.GetSideExpression(side.Side)) {
		const bool mayMatter = item->IsObligatory() || side.HasSlotOf(item->GetGateSlots()); // few do
		if (!mayMatter)
			continue;
		CItemMatcher<TPositions> matcher(*this, side, *item, TAllowedSlots::Ignored);
		if (isTolerant && !item->IsObligatory()) {
			// Only a part of a sequence that fails can lose positions; an optional place must keep them.
			TPositions next = reached;
			matcher.ApplyItem(next, emptyPlace);
			reached.Unite(next);
		} else if (!matcher.ApplyItem(reached, emptyPlace)) {
			return ImpossibleQuality;
		}
	}
	return reached.At(side.End());
}

bool COrderChecker::MatchSidePositions(CSide& side, const CCommunicativeForm& rule, TEmptyPlace emptyPlace)
{
	return matchSide<CReachedPositions>(side, rule, emptyPlace).IsPossible();
}

CQuality COrderChecker::MatchSideQualities(CSide& side, const CCommunicativeForm& rule, TEmptyPlace emptyPlace)
{
	return matchSide<CReachedQualities>(side, rule, emptyPlace);
}

bool COrderChecker::ApplyItemQualities(CSide& side, const COrderItem& item, CReachedQualities& reached,
                                       TEmptyPlace emptyPlace, TAllowedSlots allowed)
{
	return CItemMatcher<CReachedQualities>(*this, side, item, allowed).ApplyItem(reached, emptyPlace);
}
