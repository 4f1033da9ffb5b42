// A position of an intermediate constituent once all its children have been tried.

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/ellipsis/EllipsisItemChecker.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/intermediate/IntermediateSide.h"
#include "syntax/rough/ConjunctJunction.h"

namespace {

// Closes one position on one side of the core once its fragments are known. CloseLeftNode and
// CloseRightNode pick the side, and Run then works on the arrays of that side. Weak fragments go
// first, because the rank, the edge distance and the grammar value are all derived from those that
// remain. The value is held by reference, so each narrowing step changes the stored value at once,
// and the result is finally cut into the model value of the position. NarrowPunctuatorMask and
// CanReuse stand apart: one reduces the flags of a position, the other tells whether the positions
// of a span can be used again.
template <TCoreSide Side>
class CPositionClosing {
public:
	CPositionClosing(CIntermediateConstituent& constituent, int position)
		: constituent(constituent),
		  rough(*constituent.Constituent),
		  paths{constituent},
		  position(position),
		  fragments(paths.FragmentsAt(position)),
		  value(paths.GrammarValues()[position])
	{
	}

	void Run()
	{
		dropPoorFragments();
		sumUpRanks();
		// Distance counts outwards from the core edge: above 0 lies beyond the core, and 0 is the
		// edge itself, where brackets are judged by their content.
		const int distance = COutwards<Side>::Distance(SideOf<Side>(rough).CoreEdge(), position);
		if (distance > 0)
			markEdge(distance);
		else if (distance == 0 && rough.IsBracketed() && !rough.IsSentence)
			narrowByInsideOfBrackets();
		// This step may clear the value, which is why the two filters after it ask again whether
		// anything is left.
		narrowByOrder();
		if (!rough.HasCore() && !value.IsNullOrClear())
			narrowByTemplates();
		if (!value.IsNullOrClear())
			rough.Model->FilterGrammarValueByParadigm(value);
		paths.ModelGrammarValues()[position].Intersect(value);
	}

private:
	CIntermediateConstituent& constituent;
	const CGenericConstituent& rough;
	const CIntermediateSide<Side, CIntermediateConstituent> paths;
	const int position;
	const CIntermediateConstituent::CArcs& fragments;
	CGrammarValueSet& value;

	// They passed the threshold before better ones came.
	void dropPoorFragments()
	{
		// A negative setting counts as 0. Indexes up to the threshold are never tested: with a
		// threshold of 3 and six fragments, only 5 and 4 can go. Walking backwards keeps a removal
		// from shifting the indexes still to come.
		const int threshold = std::max(rough.Graph->Settings.ThresholdNumberOfArcs, 0);
		for (int index = fragments.size() - 1; index > threshold; --index) {
			CConstituentFragment* const fragment = fragments[index];
			if (constituent.Graph->IsBelowArcThreshold(fragments, *fragment) &&
			    !fragment->Link->SlotInstance->IsEmergencySlot())
				constituent.RemoveFragment(fragment);
		}
	}

	void sumUpRanks()
	{
		// The rank of a path is the largest rank on it, and the position takes the smallest over
		// its paths. Inner rank 2 with slot rank 5 gives 5, inner 3 with slot 4 gives 4, so the
		// position gets 4. Without fragments it stays unreachable. The inner position must have
		// its final rank before this one is closed.
		auto& ranks = paths.Distances();
		ranks[position] = CGenericConstituent::UnreachableDistance;
		for (const CConstituentFragment* const fragment : fragments) {
			const std::int16_t inner = ranks[EdgeOf<OppositeSide(Side)>(*fragment).Position()];
			ranks[position] =
				std::min(ranks[position], std::max(inner, CChildSlotSide<Side>{*fragment->Link}.Ranks().Rank));
		}
	}

	void markEdge(int distance)
	{
		const auto canBeLast = [](const CConstituentFragment* fragment) {
			return EdgeOf<Side>(*fragment).CanBeOutermost();
		};
		// Both outcomes are written, so an earlier mark does not outlive the last fragment that
		// could be outermost.
		if (std::ranges::any_of(fragments, canBeLast))
			paths.EdgeDistances().Add(distance);
		else
			paths.EdgeDistances().Remove(distance);
	}

	// Brackets begin with their whole value, whatever stands in them.
	void narrowByInsideOfBrackets()
	{
		CGrammarValueSet allowed;
		for (const CConstituentFragment* const fragment : fragments) {
			const CGrammarValueSet& filler = fragment->Child->BeginGrammarValues[fragment->Begin];
			// Each filler is tried on its own copy of the value, since the fillers are
			// alternatives and their results are united.
			CGrammarValueSet withFiller = value;
			if (rough.Model->CheckSlotFormsGrammarValue(*fragment->Link, withFiller) &&
			    fragment->Link->SlotInstance->FilterParentGrammarValueByFiller(filler, withFiller))
				allowed.Unite(withFiller);
		}
		// When no fragment leaves anything, the value is kept as it was instead of being emptied.
		if (!allowed.IsNull())
			value.Intersect(allowed);
	}

	void narrowByOrder()
	{
		std::uint32_t orders = 0;
		for (const CConstituentFragment* const fragment : fragments) {
			// Order rules know nothing of the inside of brackets, so it leaves them all.
			const std::uint32_t ofSlot = CChildSlotSide<Side>{*fragment->Link}.RankVariants();
			orders |= ofSlot != 0 ? ofSlot : ~0u;
		}
		// Bits of all fragments are joined before the mask is applied: 011 and 110 give 111, and a
		// mask of 010 leaves 010. A zero mask means no filtering by order.
		if (constituent.OrderRankMask != 0 &&
		    !rough.Model->Paradigm->FilterGrammarValueBySelectedVariants(orders & constituent.OrderRankMask, value))
			value.Clear();
	}

	void narrowByTemplates()
	{
		CDynamicBitSet live;
		CEllipsisItemChecker(rough.GetEllipsisTemplatePointers(), Side)
			.GetLiveItems(paths.TemplateStates()[position], live);
		rough.FilterGrammarValueByEllipsisTemplates(live, value);
	}
};

} // namespace

void CIntermediateConstituent::CloseLeftNode(int position) { CPositionClosing<TCoreSide::Left>(*this, position).Run(); }

void CIntermediateConstituent::CloseRightNode(int position)
{
	CPositionClosing<TCoreSide::Right>(*this, position).Run();
}

// A conjunction word is a left child of its conjunct: only now is it known whether the conjunct has one.
void CIntermediateConstituent::NarrowPunctuatorMask(int position)
{
	const CGenericConstituent& rough = *Constituent;
	if (position >= rough.CoreBegin || PositionFlags[position] == 0)
		return;

	// Only the begin is fixed here, so what the right side and the conjuncts may still add is
	// united in before the cut to the value at this position.
	CGrammarValueSet value = BeginModelGrammarValues[position];
	for (const auto* const others :
	     {&rough.RightGrammarValues, &rough.LeftConjunctGrammarValues, &rough.RightConjunctGrammarValues})
		value.Unite(others->GetLastValue());
	value.Intersect(BeginGrammarValues[position]);

	std::uint32_t admitted = 0;
	for (const int number : rough.RightConjunctRules) {
		const CConjunctionRule& rule = *rough.Graph->Dictionary.ConjunctionRules()[number];
		const std::uint32_t separators = FindSeparatorsOfRule(rule, rough, position) & rough.PositionFlags[position];
		// The expressions are evaluated only for a rule that brings a new separator. If 100 is
		// already admitted and the rule finds just 100, it is skipped.
		if ((separators & ~admitted) != 0 &&
		    CGrammarValueExpression::IsSatisfied(rule.GetConjunctExpression(), value) &&
		    CGrammarValueExpression::IsSatisfied(rule.GetCommonExpression(), value))
			admitted |= separators;
		// Separators are masked with the rough flags, so once these are all admitted no further
		// rule can add one.
		if (admitted == rough.PositionFlags[position])
			break;
	}
	PositionFlags[position] &= admitted;
}

bool CIntermediateConstituent::CanReuse(int begin, int end) const
{
	// A root is never reused, nor are brackets while no fragment arrives at their core end.
	if (IsRoot || (Constituent->IsBracketed() && GetIncoming(Constituent->CoreEnd).empty()))
		return false;
	// Where it has a value, the position has been built.
	return !IsInProgress(begin) && (BeginGrammarValues[begin].IsNull() || MayBeginAt(begin)) && !IsInProgress(end) &&
	       (EndGrammarValues[end].IsNull() || MayEndAt(end));
}
