// Where a child meets the next one, or the core, every group of punctuators needs an explanation, and the best one for
// each counts.

#include "dictionary/forms/Punctuator.h"
#include "syntax/intermediate/ChildEvaluation.h"
#include "syntax/intermediate/NeighbouringFragments.h"
#include "syntax/models/QualityCalculator.h"

#include <numeric>

namespace {

// The best explanation so far for each group of punctuators at one position.
class CJointExplanations {
public:
	const CLogCoordPosition& Gap;
	const CQualityCalculator& Calculator;

	CJointExplanations(const CGenericConstituentsGraph& graph, int position)
		: Gap(graph.LogCoords->GetPosition(position)),
		  Calculator(graph.QualityCalculator),
		  position(position),
		  brackets(graph.LogCoords->GetBrackets()),
		  qualities(Gap.Groups.size(), ImpossibleQuality)
	{
	}

	int GroupCount() const { return Gap.Groups.size(); }
	CQuality operator[](int group) const { return qualities[group]; }
	bool IsComplete() const { return std::ranges::all_of(qualities, &CQuality::IsPossible); }
	CQuality GetSum() const { return std::accumulate(qualities.begin(), qualities.end(), CQuality()); }
	// Those that have no explanation as good as this.
	std::uint32_t GetPunctuatorsBelow(CQuality quality) const
	{
		std::uint32_t punctuators = 0;
		for (int group = 0; group < GroupCount(); ++group)
			punctuators |= qualities[group] < quality ? Gap.Groups[group] : 0;
		return punctuators;
	}

	void Add(const CPositionQualities& byGroup) { MergeShiftedQualities(qualities, byGroup, CQuality()); }
	void Allow(std::uint32_t punctuators, CQuality quality = {})
	{
		RaiseQualitiesWhereMaskMeets(qualities, Gap.Groups, punctuators & Gap.PunctuatorsWithoutBoundary, quality);
	}

	// Those that are parts of words.
	void AllowInWordPunctuators(const CGenericConstituent& child)
	{
		Allow(Gap.InWordPunctuators | child.HyphenoidGrammemes);
	}

	void AddIgnorablePunctuators(const CSurfaceSlot& slot)
	{
		if (!slot.AllowsIgnorablePunctuators())
			return;
		for (int group = 0; group < GroupCount(); ++group)
			RaiseQualityAt(qualities, group, RateIgnorablePunctuators(Calculator, Gap, group));
	}

	// Of ignorable brackets that close, or open, at this edge of a child or of the core. Each of the two pays half.
	template <TCoreSide Edge>
	void AddBracketPenalties(const CGenericConstituent& constituent, int otherEdge, bool mayEncloseCore)
	{
		using CInwards = COutwards<OppositeSide(Edge)>;
		constexpr bool isOpening = Edge == TCoreSide::Left;
		for (const CBracketPunctuators* const arc :
		     isOpening ? brackets.GetOutgoing(position) : brackets.GetIncoming(position)) {
			const int partner = isOpening ? arc->End : arc->Begin;
			const bool staysBesideCore = CInwards::IsAtOrBeyond(SideOf<Edge>(constituent).CoreEdge(), partner);
			const bool enclosesCore =
				CInwards::IsAtOrBeyond(partner, SideOf<OppositeSide(Edge)>(constituent).CoreEdge());
			if (!arc->IsIgnorable || !(staysBesideCore || (mayEncloseCore && enclosesCore)))
				continue;
			const CBracketedConstruction& construction = *arc->Construction;
			CQuality quality =
				CQuality(construction.GetQuality().Units() / 2) + Calculator.Parameters().IgnorableBracketPenalty;
			// They take in the core, but not all of its children.
			if (!staysBesideCore && !CInwards::IsAtOrBeyond(partner, otherEdge))
				quality += Calculator.Parameters().SuspiciousIgnorableBracketPenalty;
			Allow(GetPunctuatorSet(isOpening ? construction.GetLeftBracket() : construction.GetRightBracket()),
			      quality);
		}
	}
	template <TCoreSide Edge>
	void AddBracketPenalties(const CConstituentFragment& fragment)
	{
		AddBracketPenalties<Edge>(fragment.GetRoughChild(), EdgeOf<OppositeSide(Edge)>(fragment).Position(),
		                          fragment.GetSlot().LooksPastBrackets());
	}

private:
	const int position;
	const CGLD<CBracketPunctuators>& brackets;
	CPositionQualities qualities;
};

// --- The punctuators between two conjuncts

struct CConjunctionExplanation {
	CQuality OfSeparator = ImpossibleQuality;
	CQuality OfRule = ImpossibleQuality;
};

CConjunctionExplanation getConjunctionPunctuation(const CNeighbouringFragments& pair, const CJointExplanations& joint,
                                                  int group)
{
	CConjunctionExplanation best;
	const std::uint32_t separators =
		pair.GetCommonSeparators() & joint.Gap.PunctuatorsWithoutBoundary & joint.Gap.Groups[group];
	if (separators == 0)
		return best;
	pair.AnyRule([&](const CConjunctionRule& rule) {
		for (const CConjunctionPunctuator& separator : rule.GetPunctuators()) {
			const std::uint32_t punctuator = GetPunctuatorSet(separator.GetPunctuator());
			if ((punctuator & separators) == 0)
				continue;
			CQuality quality(separator.GetQuality());
			if ((punctuator & joint.Gap.RarePunctuators) != 0)
				quality += joint.Calculator.Parameters().SuspiciousPunctuatorPenalty;
			best.OfSeparator = std::max(best.OfSeparator, quality);
			best.OfRule =
				std::max(best.OfRule, std::min(CQuality(), joint.Calculator.CalculateConjunctionRuleQuality(rule)));
		}
		return false;
	});
	return best;
}

// --- The punctuator that parts a whole chain of conjuncts from what follows towards the core: "slowly, sadly, he left"
//
// A path that is tried for a list of candidates may lack its outer children. They are taken to suit it.

// Those here that the child has earned in some chain.
template <TCoreSide Side>
std::uint32_t getPunctuatorsClosingChain(const CChildPathNode& node, const CJointExplanations& joint)
{
	return joint.Gap.PunctuatorsWithoutBoundary &
	       SideOf<OppositeSide(Side)>(node.Fragment->GetRoughChild()).ConjunctionFlags();
}

// Visits the rules that join the last child of a path to the one before it. False when the two can't be conjuncts.
template <class TVisit>
bool visitRulesWithOuterChild(const CChildPathNode& node, TVisit visit)
{
	const CNeighbouringFragments pair(*node.Fragment, *node.Parent->Fragment);
	if (!pair.AreRoughConjuncts() || !pair.HaveCoordinableSlots())
		return false;
	pair.AnyRule([&](const CConjunctionRule& rule) {
		if (pair.HaveSeparatorOf(rule))
			visit(rule);
		return false;
	});
	return true;
}

// Any rule of the chain may allow it behind the last conjunct.
void addPunctuatorsBehindChain(const CChildSequencesGenerator& generator, const CChildPathNode& last,
                               CJointExplanations& joint)
{
	const CQuality penalty = joint.Calculator.Parameters().ConjunctionRightPunctuatorPenalty;
	const std::uint32_t earned = getPunctuatorsClosingChain<TCoreSide::Left>(last, joint);
	const auto allowByRule = [&](const CConjunctionRule& rule) {
		joint.Allow(GetPunctuatorSet(rule.GetOuterRightSeparator()) & earned, penalty);
	};
	for (const CChildPathNode* node = &last;; node = node->Parent) {
		const std::uint32_t ofChild = getPunctuatorsClosingChain<TCoreSide::Left>(*node, joint);
		if ((earned & ofChild & joint.GetPunctuatorsBelow(penalty)) == 0)
			return;
		if (node->Parent == nullptr) {
			if (node->Fragment->Begin != generator.Begin)
				joint.Allow(ofChild, penalty);
			return;
		}
		if (!visitRulesWithOuterChild(*node, allowByRule))
			return;
	}
}

// Before the first conjunct, the rule between the first two must allow it. It costs what that rule is worse than the
// one that the second conjunct has been rated for.
void addPunctuatorsBeforeChain(const CChildSequencesGenerator& generator, const CChildPathNode& first,
                               CJointExplanations& joint)
{
	const std::uint32_t earned = getPunctuatorsClosingChain<TCoreSide::Right>(first, joint);
	if (earned == 0)
		return;
	if (first.Parent == nullptr) {
		if (first.Fragment->End != generator.End)
			joint.Allow(earned);
		return;
	}
	visitRulesWithOuterChild(first, [&](const CConjunctionRule& rule) {
		const CQuality loss =
			joint.Calculator.CalculateConjunctionRuleQuality(rule) - first.Parent->Fragment->CoordinationComponent;
		joint.Allow(GetPunctuatorSet(rule.GetOuterLeftSeparator()) & earned, std::min(CQuality(), loss));
	});
}

template <TCoreSide Side>
void addPunctuatorsClosingChain(const CChildSequencesGenerator& generator, const CChildPathNode& innermost,
                                CJointExplanations& joint)
{
	if constexpr (Side == TCoreSide::Left)
		addPunctuatorsBehindChain(generator, innermost, joint);
	else
		addPunctuatorsBeforeChain(generator, innermost, joint);
}

// --- The two kinds of joints

template <TCoreSide Side>
CJointExplanations explainJointOfChildren(const CChildSequencesGenerator& generator, const CChildPathNode& outerNode,
                                          const CConstituentFragment& inner)
{
	const CConstituentFragment& outer = *outerNode.Fragment;
	const CGenericConstituent& core = generator.GetCore();
	const int position = OuterEdgeOfChild<Side>(inner).Position();

	CJointExplanations joint(*core.Graph, position);
	joint.Add(InnerEdgeOfChild<Side>(outer).PunctuationQualities());
	joint.Add(OuterEdgeOfChild<Side>(inner).PunctuationQualities());
	// A closing bracket, between the last child inside and the first one behind.
	if (Side == TCoreSide::Right && position == core.CoreEnd)
		joint.Allow(core.EndPunctuation);
	joint.AllowInWordPunctuators(inner.GetRoughChild());
	joint.AddIgnorablePunctuators(outer.GetSlot());
	if (joint.Gap.BracketPunctuators != 0) {
		joint.AddBracketPenalties<OppositeSide(Side)>(outer);
		joint.AddBracketPenalties<Side>(inner);
	}
	if (getPunctuatorsClosingChain<Side>(outerNode, joint) != 0 && MayHaveConjunctAtEdge<Side>(outer))
		addPunctuatorsClosingChain<Side>(generator, outerNode, joint);
	return joint;
}

template <TCoreSide Side>
bool rateJointWithCore(const CChildSequencesGenerator& generator, const CChildPathNode& node, bool mayCoordinate,
                       CJoinPunctuation& punctuation)
{
	const CConstituentFragment& fragment = *node.Fragment;
	const CGenericConstituent& core = generator.GetCore();
	const int position = SideOf<Side>(core).CoreEdge();

	CJointExplanations joint(*core.Graph, position);
	joint.Add(InnerEdgeOfChild<Side>(fragment).PunctuationQualities());
	joint.Add(PathsOf<Side>(*generator.Constituent).ContinuationPunctuationAt(position));
	joint.AllowInWordPunctuators(fragment.GetRoughChild());
	joint.AddIgnorablePunctuators(fragment.GetSlot());
	if (joint.Gap.BracketPunctuators != 0) {
		joint.AddBracketPenalties<OppositeSide(Side)>(fragment);
		joint.AddBracketPenalties<Side>(core, SideOf<OppositeSide(Side)>(core).CoreEdge(), /*mayEncloseCore=*/true);
	}
	if (mayCoordinate && getPunctuatorsClosingChain<Side>(node, joint) != 0) {
		punctuation.MustJoin |= !joint.IsComplete();
		addPunctuatorsClosingChain<Side>(generator, node, joint);
	}
	punctuation.Sum = joint.GetSum();
	return joint.IsComplete();
}

} // namespace

bool CChildSequencesGenerator::PairPunctuation(TSide side, const CChildPathNode& outer,
                                               const CConstituentFragment& inner, bool mayCoordinate,
                                               CJoinPunctuation& punctuation) const
{
	const CJointExplanations joint = side == TSide::Left ? explainJointOfChildren<TSide::Left>(*this, outer, inner)
	                                                     : explainJointOfChildren<TSide::Right>(*this, outer, inner);
	const CNeighbouringFragments pair(*outer.Fragment, inner);
	punctuation.Sum = {};
	for (int group = 0; group < joint.GroupCount(); ++group) {
		const CConjunctionExplanation asSeparator =
			mayCoordinate ? getConjunctionPunctuation(pair, joint, group) : CConjunctionExplanation();
		if (!joint[group].IsPossible()) {
			if (!asSeparator.OfSeparator.IsPossible())
				return false;
			punctuation.MustJoin = true;
		}
		if (joint[group] < asSeparator.OfRule + asSeparator.OfSeparator) {
			punctuation.Sum += asSeparator.OfSeparator;
			punctuation.Minimum = std::min(punctuation.Minimum, asSeparator.OfRule);
		} else {
			punctuation.Sum += joint[group];
		}
	}
	return true;
}

bool CChildSequencesGenerator::CoreBoundaryPunctuation(TSide side, const CChildPathNode& node, bool mayCoordinate,
                                                       CJoinPunctuation& punctuation) const
{
	// The place of an omitted core is checked when both sides are known.
	if (GetCore().CoreBegin == GetCore().CoreEnd) {
		punctuation.Sum = {};
		return true;
	}
	return side == TSide::Left ? rateJointWithCore<TSide::Left>(*this, node, mayCoordinate, punctuation)
	                           : rateJointWithCore<TSide::Right>(*this, node, mayCoordinate, punctuation);
}
