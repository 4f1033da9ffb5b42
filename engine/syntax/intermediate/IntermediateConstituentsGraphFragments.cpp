// What a finished graph tells about a fragment, for the views of it that a host gets.

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/intermediate/ChildPlace.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/rough/ConjunctPossibility.h"

// Answers two questions about a single fragment: which figures were recorded for it, and on which
// sides a conjunct may or must stand beside it. The figures are a plain lookup in SlotStatistics,
// with null for a fragment that has no record. The conjunct flags are built in stages by
// GetFragmentConjunctionFlags: first what is possible on each side, then what templates, grammemes
// and gaps require. The order matters, because the templates are judged against what is possible,
// and the later stages only add to what is required.
const CFragmentStatistics* CIntermediateConstituentsGraph::FindSlotStatistics(const CSlotStatisticsKey& fragment) const
{
	const auto found = SlotStatistics.find(fragment);
	return found != SlotStatistics.end() ? &found->second : nullptr;
}

namespace {

// An item without a parent group fits anywhere. One inside a group needs a parent, so for a
// fragment without one such an item is ruled out.
bool fitsGroupAbove(const CEllipsisTemplateItem& item, const CGenericConstituent* parent, int begin, int end,
                    CConjunctSides possible)
{
	const CEllipsisTemplateItem* const group = item.GetParentGroup();
	return group == nullptr || (parent != nullptr && group->CheckGrammarValue(parent->GrammarValue) &&
	                            CanMeetCentreOfGroup(item, *parent, begin, end, possible));
}

// A child without core needs what all those of its templates need that may stand here.
void requireConjunctsOfTemplates(const CGenericConstituent* parent, const CGenericConstituent& child, int begin,
                                 int end, CFragmentConjunctionFlags& flags)
{
	// The loop can only clear these flags. If none of the templates may stand here, both sides
	// stay required.
	flags.Required = flags.HomogeneousRequired = {true, true};
	for (const CEllipsisMatch& match : child.EllipsisTemplates) {
		const CEllipsisTemplateItem& item = *match.Item;
		if ((item.NeedsPreviousConjunct() && !flags.Possible.Left) ||
		    (item.NeedsNextConjunct() && !flags.Possible.Right) || !item.CheckGrammarValue(child.GrammarValue) ||
		    !fitsGroupAbove(item, parent, begin, end, flags.Possible))
			continue;
		// A side stays required only while each template that passed the tests needs it. If one
		// needs both sides and another only the left, Left stays true and Right becomes false.
		flags.Required.Left &= item.NeedsPreviousConjunct();
		flags.Required.Right &= item.NeedsNextConjunct();
		flags.HomogeneousRequired.Left &= item.NeedsPreviousConjunctInSameSlot();
		flags.HomogeneousRequired.Right &= item.NeedsNextConjunctInSameSlot();
	}
}

void requireConjunctsOfGrammemes(const CGenericConstituent& child, CConjunctSides& required)
{
	const CGrammarValueSet& value = child.GrammarValue;
	const TGrammeme notDouble = CGrammarCategory::GetDefaultGrammemeOf(&child.Graph->Dictionary.Header(),
	                                                                   &CMainHeader::DoubleConjunctionCategory);
	// A side needs a conjunct when the grammar value no longer allows the grammeme for having none
	// there. The |= keeps what the templates have already required.
	required.Left |= !value.AllowsGrammeme(SideOf<TCoreSide::Left>(child).GetNoConjunctGrammeme());
	required.Right |= !value.AllowsGrammeme(SideOf<TCoreSide::Right>(child).GetNoConjunctGrammeme()) ||
	                  !value.AllowsGrammeme(notDouble);
}

// Where a slot goes with no other, only conjuncts can fill the gap between its child and the core, or a bracket.
void requireConjunctsInGaps(const CGenericConstituent& parent, const CGenericChildSlot& slot, int begin, int end,
                            CConjunctSides& required)
{
	const bool isInsideCore = begin >= parent.CoreBegin && end <= parent.CoreEnd;
	Verify(!isInsideCore || parent.IsBracketed(), "a child lies inside of a word");
	if (!GoesWithNoOtherChild(slot))
		return;
	if (isInsideCore) {
		required.Left |= begin > parent.RightLimit;
		required.Right |= end < parent.LeftLimit;
	} else {
		// With a core from 3 to 5, a child from 7 to 9 begins beyond the core's end, so its left
		// side needs a conjunct; a child that begins at 5 leaves no gap.
		required.Left |= begin > parent.CoreEnd;
		required.Right |= end < parent.CoreBegin;
	}
}

template <TCoreSide Side>
bool hasOnlyHomogeneousRules(const CGenericConstituent& conjunct)
{
	// Homogeneous rules have the numbers below this count, so testing the highest number in the
	// set is enough for the whole set.
	return SideOf<Side>(conjunct).RulesWithConjuncts().FindLast() <
	       conjunct.Graph->Dictionary.Header().HomogeneousConjunctionRuleCount;
}

} // namespace

CFragmentConjunctionFlags
CIntermediateConstituentsGraph::GetFragmentConjunctionFlags(const CIntermediateConstituent* parent,
                                                            const CIntermediateConstituent& child,
                                                            const CGenericChildSlot* slot, int begin, int end) const
{
	using enum CSurfaceSlot::TSide;
	Verify((parent == nullptr) == (slot == nullptr), "a fragment has a parent or a slot, but not both");
	const CGenericConstituent* const roughParent = parent != nullptr ? parent->Constituent : nullptr;
	const CGenericConstituent& roughChild = *child.Constituent;

	CFragmentConjunctionFlags flags;
	flags.Possible = {CanHaveConjunctAt<Left>(roughParent, roughChild, begin),
	                  CanHaveConjunctAt<Right>(roughParent, roughChild, end)};
	// Homogeneous conjuncts are a narrower case, so these flags are never set on a side where no
	// conjunct is possible.
	flags.HomogeneousPossible = {flags.Possible.Left && HasHomogeneousConjunctionRule<Left>(roughChild),
	                             flags.Possible.Right && HasHomogeneousConjunctionRule<Right>(roughChild)};

	// This step assigns the required flags anew, so it must come before those that add to them.
	if (!roughChild.HasCore())
		requireConjunctsOfTemplates(roughParent, roughChild, begin, end, flags);
	requireConjunctsOfGrammemes(roughChild, flags.Required);
	if (roughParent != nullptr)
		requireConjunctsInGaps(*roughParent, *slot, begin, end, flags.Required);
	// Comes last because it reads the finished Required flags: a side that needs a conjunct needs
	// a homogeneous one if the child has no other rules there.
	flags.HomogeneousRequired.Left |= flags.Required.Left && hasOnlyHomogeneousRules<Left>(roughChild);
	flags.HomogeneousRequired.Right |= flags.Required.Right && hasOnlyHomogeneousRules<Right>(roughChild);
	return flags;
}
