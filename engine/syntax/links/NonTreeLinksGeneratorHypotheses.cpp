// Drawing the sets of links, best first.
//
// A hypothesis is a family of sets. Once its best set has been drawn it waits among the successors, ranked by its
// second one. When that has its turn the family is split in two, of which one has the old best set and the other has
// the wanted one as its best; both go on waiting. So only what is looked at is ever taken apart.

#include "context/EngineContext.h"
#include "syntax/links/AnaphoricLinkSetChecker.h"
#include "syntax/links/NonTreeLinkSetChecker.h"
#include "syntax/links/NonTreeLinksGenerator.h"
#include "syntax/models/QualityCalculator.h"

namespace {

// The last of equal ones; none of an empty list.
CLinkSetVariantNode* findBestHypothesis(const CVariantNodes& hypotheses, CQuality CLinkSetVariantNode::*quality)
{
	CLinkSetVariantNode* best = nullptr;
	for (CLinkSetVariantNode* const hypothesis : hypotheses) {
		if (best == nullptr || hypothesis->*quality >= best->*quality)
			best = hypothesis;
	}
	return best;
}

CLinkSetVariantNode* PopInitialHypothesis(CNonTreeLinksGenerator& generator, CLinkSetVariantNode& hypothesis)
{
	generator.SuccessorHypotheses.push_back(&hypothesis);
	std::erase(generator.InitialHypotheses, &hypothesis);
	return &hypothesis;
}

// None when it has no second set.
CLinkSetVariantNode* ExpandHypothesis(CVariantNodes& successors, CLinkSetVariantNode& hypothesis)
{
	successors.erase(std::find(successors.rbegin(), successors.rend(), &hypothesis).base() - 1);
	const CLinkSetVariantNode::CSplit parts = hypothesis.Split();
	if (parts.Rest != nullptr)
		successors.insert(successors.end(), {parts.Best, parts.Rest});
	return parts.Rest;
}

struct CDrawnHypothesis {
	CLinkSetVariantNode* Node = nullptr; // its best set is the next one
	bool WasDeferred = false;
};

CDrawnHypothesis PopBestHypothesis(CNonTreeLinksGenerator& generator)
{
	CLinkSetVariantNode* const initial =
		findBestHypothesis(generator.InitialHypotheses, &CLinkSetVariantNode::BestQuality);
	CLinkSetVariantNode* const successor =
		findBestHypothesis(generator.SuccessorHypotheses, &CLinkSetVariantNode::SecondQuality);
	if (initial != nullptr && (successor == nullptr || initial->BestQuality >= successor->SecondQuality))
		return {PopInitialHypothesis(generator, *initial)};
	if (successor != nullptr)
		return {ExpandHypothesis(generator.SuccessorHypotheses, *successor)};

	CVariantNodes& deferred = generator.DeferredHypotheses;
	if (deferred.empty())
		return {};
	CLinkSetVariantNode* const oldest = deferred.front();
	deferred.erase(deferred.begin());
	return {oldest, true};
}

// The tree of variants sees to required groups of one link, and to the alternatives that are no longer active.
bool servesAllRequiredGroups(const CNonTreeLinksGenerator& generator, const CBaseNonTreeLinks& links)
{
	const auto isServed = [&](const CGroupLinks& group) {
		return std::ranges::find_first_of(group, links) != group.end();
	};
	const auto lacksRequired = [&](const CRequiredLinkGroup& group) {
		return group.Links.size() > 1 && !isServed(group.Links);
	};
	const auto lacksAlternative = [&](const CLinkGroup* group) {
		return group->IsRequired && group->IsActive && !isServed(group->Links);
	};
	return std::ranges::none_of(generator.RequiredGroups, lacksRequired) &&
	       std::ranges::none_of(generator.AlternativeGroups, lacksAlternative);
}

bool checkDrawnHypothesis(CNonTreeLinksGenerator& generator, CDrawnHypothesis drawn, CNonTreeLinkSetResult& result)
{
	CBaseNonTreeLinks links;
	drawn.Node->CollectBestLinks(links);
	if (!servesAllRequiredGroups(generator, links))
		return false;

	CNonTreeLinkSetChecker checker(generator.TreeIndex, links);
	checker.IsRelaxed = drawn.WasDeferred || generator.IsCheckRelaxed;
	if (!checker.Check()) {
		if (generator.IsEmergency() && !drawn.WasDeferred)
			generator.DeferredHypotheses.push_back(drawn.Node);
		return false;
	}
	checker.GetPreciseLinks(result.Links);
	for (CBaseNonTreeLink* const link : checker.Links) {
		if (CPreciseExternalNonTreeLink* const external = link->AsExternal())
			result.ExternalLinks.push_back(external);
	}
	return CAnaphoricLinkSetChecker(*generator.ReferentialControl, result).Check();
}

} // namespace

CQuality CNonTreeLinksGenerator::GetBestPendingQuality() const
{
	CQuality best = ImpossibleQuality;
	for (const CLinkSetVariantNode* const hypothesis : InitialHypotheses)
		best = std::max(best, hypothesis->BestQuality);
	for (const CLinkSetVariantNode* const hypothesis : SuccessorHypotheses)
		best = std::max(best, hypothesis->SecondQuality);
	for (const CLinkSetVariantNode* const hypothesis : DeferredHypotheses) {
		const CQuality penalty = Root.GetQualityCalculator().Parameters().EmergencyNonTreeLinkSetPenalty;
		best = std::max(best, hypothesis->BestQuality + penalty);
	}
	return best;
}

bool CNonTreeLinksGenerator::BuildNextHypothesis(CNonTreeLinkSetResult& result)
{
	result.Clear();
	const CDrawnHypothesis drawn = PopBestHypothesis(*this);
	if (drawn.Node == nullptr)
		return false;
	result.IsEmergency = drawn.WasDeferred;

	CXmlLog& log = GetCurrentDebugLog();
	const CXmlLogNodeScope failureNode(&log, log.IsEnabled(), u"Node", u"Non-tree link set hypothesis failure", nullptr,
	                                   XNF_KeepOrder | XNF_CanRollback);
	if (!checkDrawnHypothesis(*this, drawn, result)) {
		log.KeepRollbackNode();
		return false;
	}
	result.Hypothesis = LastChosenHypothesis = drawn.Node;
	if (!drawn.WasDeferred)
		DeferredHypotheses.clear();
	return true;
}

void CNonTreeLinksGenerator::ClearPendingHypotheses()
{
	Verify(IsEmergency(), "only the tolerant mode has deferred sets of links");
	InitialHypotheses.clear();
	SuccessorHypotheses.clear();
}
