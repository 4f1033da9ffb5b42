// The rules and controllers by which one reference can be expressed.

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "semantics/structure/LinkEditing.h"
#include "syntax/links/ReferentialPathSearch.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/control/ProformPlace.h"
#include "synthesis/control/ReferentialControlSynthesizer.h"
#include "synthesis/models/SynthesisModel.h"

using CLink = CSemanticStructureNonTreeLink;
using CNodes = CReferentialControlSynthesizer::CNodes;

// Only the controller is tested in the slot of the proform. Neither node may contain the other, as
// a node can't change places with its own ancestor. A proform without a slot has no place to
// offer.
static bool canTakePlaceOf(const CConstituent& controller, const CConstituent& proform)
{
	const CSurfaceSlotInstance* const slot = proform.GetSurfaceSlotRefInParent();
	return slot != nullptr && !proform.IsAncestorOrSelfOf(controller) && !controller.IsAncestorOrSelfOf(proform) &&
	       slot->CheckFillerGrammarValue(controller.Model->GrammarValue, proform.Parent->GrammarValue);
}

static std::unique_ptr<const CAnaphoricModel> makeModel(const CConstituent& proform,
                                                        const CReferentialControlRuleVariant& rule)
{
	return std::make_unique<CAnaphoricModel>(CNonTreeLinkModel::TOrigin::Synthesis, GetProformPlace(proform),
	                                         CAnaphoricModel::TProform::InText, rule);
}

// Pairs the rule variants with the candidates, keeps the pairs that pass
// EvaluateReferentialOption, and applies the best one that SynthesizeLinkGroup accepts. Answers
// false if there is no such pair.
bool CReferentialControlSynthesizer::SynthesizeReferentialLink(const CNonTreeLinkTemplate& link, TExchange exchange)
{
	const CSemanticDictionary& dictionary = structure.Root->GetDictionary();
	Verify(&link.Controller->GetDictionary() == &dictionary, "a controller from another dictionary");
	CConstituent& proform = *link.Proform;
	CConstituent& controller = *link.Controller;
	// canTakePlaceOf looks at the controller in the place of the proform; for the opposite move
	// the two slots have to be the same.
	const bool mayExchange = exchange == TExchange::Possible &&
	                         controller.GetSurfaceSlotInParent() == proform.GetSurfaceSlotInParent() &&
	                         canTakePlaceOf(controller, proform);
	const CNodes candidates = collectCandidates(link);

	// The options hold plain pointers to these models. The array may move its smart pointers when
	// it grows, but the models keep their addresses, so the options stay valid until the method
	// ends.
	CArray<std::unique_ptr<const CAnaphoricModel>> models;
	CTemplates options;
	for (const CReferentialControlRule* const rule : dictionary.ReferentialControlRules()) {
		for (const CReferentialControlRuleVariant* const variant : *rule) {
			CNonTreeLinkTemplate option = link;
			option.AnaphoricModel = models.emplace_back(makeModel(proform, *variant)).get();
			option.OwnerNode = control.Hypothesis.Constituent;
			for (std::size_t i = 0; i < candidates.size(); ++i) {
				constexpr double lossPerPosition = 0.05;
				option.Controller = candidates[i];
				// The order of the candidates counts: the first loses nothing, the second 0.05,
				// the third 0.10. A later one wins only if its rule and way make up for that.
				option.Quality = CQuality::FromReal(-lossPerPosition * static_cast<double>(i));
				option.IsMarked = !control.IsInTree(*candidates[i]);
				option.AreEndsExchanged = !IsReferentialOrderAllowed(option);
				if (!option.AreEndsExchanged) {
					EvaluateReferentialOption(option, options);
				} else if (mayExchange) {
					// The ways have to be rated with the two nodes in each other's place. The
					// second swap must follow in any case, since the next candidates are rated on
					// the same tree; only AreEndsExchanged tells later that this option needs the
					// exchange.
					controller.SwapPositions(proform);
					EvaluateReferentialOption(option, options);
					controller.SwapPositions(proform);
				}
			}
		}
	}

	// Being stable, the sort leaves options of equal quality in the order of the rules, their
	// variants and the candidates.
	std::ranges::stable_sort(options, std::ranges::greater(), &CNonTreeLinkTemplate::Quality);
	for (const CNonTreeLinkTemplate& option : options) {
		CNonTreeLinkTemplateGroup group;
		group.push_back(option);
		if (!control.SynthesizeLinkGroup(group))
			continue;
		// The options of one variant share a model, so it is looked up by address. It must be
		// released before the array is destroyed, or the stored link would point to a deleted
		// model; the array deletes the others.
		const auto applied =
			std::ranges::find(models, option.AnaphoricModel, [](const auto& model) { return model.get(); });
		applied->release(); // the links of the structure don't own their models
		control.StoreLinkTemplate(option);
		return true;
	}
	return false;
}

// ==== The controllers: the words that name the same thing, the link's own first

CNodes CReferentialControlSynthesizer::collectCandidates(const CNonTreeLinkTemplate& link) const
{
	CNodes candidates;
	control.CollectLinkedGroup(*link.Controller, candidates);
	AddReplicaCandidates(link, candidates);
	// The group or the replicas may contain the proform, which can't be its own controller.
	std::erase(candidates, link.Proform);
	return candidates;
}

// None that takes its class from the proform; and where that has a controller in the sentence, none of another origin.
void CReferentialControlSynthesizer::AddReplicaCandidates(const CNonTreeLinkTemplate& link, CNodes& candidates) const
{
	// The link's own controller is the seed from which the search spreads; it is taken out again
	// once the search is over.
	CNodes replicas = {link.Controller};
	const auto addProformOf = [&](const auto& other) {
		const bool isKnown = other.Proform == link.Proform || LinkEditing::IsAmong(other.Proform, replicas) ||
		                     LinkEditing::IsAmong(other.Proform, candidates);
		if (!isKnown && std::ranges::find(replicas, other.Controller) != replicas.end())
			replicas.push_back(other.Proform);
	};
	// Passes are repeated until one adds nothing, because the links come in no useful order. If B
	// controls C is listed before A controls B, the first pass from A finds B, the second C, and
	// the third ends the loop.
	for (std::size_t countBefore = 0; countBefore != replicas.size();) {
		countBefore = replicas.size();
		std::ranges::for_each(structure.NonTreeLinks | std::views::filter(&CLink::IsActiveClassReplicating),
		                      addProformOf);
		// These links are followed whether or not they are active class-replicating ones.
		std::ranges::for_each(structure.ExternalNonTreeLinks, addProformOf);
	}
	replicas.erase(replicas.begin());

	const CNodes ofProform = CollectReplicas(*link.Proform);
	const CNodes originals = CollectOriginals(*link.Proform);
	const auto isOriginal = [&](const CConstituent* node) { return LinkEditing::IsAmong(node, originals); };
	// A replica that the proform itself controls would close a circle. If the proform already goes
	// back to O, a replica R stays only if it is O or if one of its own originals is among those
	// of the proform; with no originals this test falls away.
	std::ranges::copy_if(replicas, std::back_inserter(candidates), [&](CConstituent* replica) {
		return !LinkEditing::IsAmong(replica, ofProform) &&
		       (originals.empty() || isOriginal(replica) ||
		        std::ranges::any_of(CollectOriginals(*replica), isOriginal));
	});
}

CNodes CReferentialControlSynthesizer::CollectReplicas(CConstituent& node) const
{
	return followLinks(node, &CLink::Controller, &CLink::Proform);
}

CNodes CReferentialControlSynthesizer::CollectOriginals(CConstituent& node) const
{
	return followLinks(node, &CLink::Proform, &CLink::Controller);
}

// The array is both the queue and the record of visited nodes, so links in a circle don't keep the
// search going. The two member pointers give the direction.
CNodes CReferentialControlSynthesizer::followLinks(CConstituent& node, CConstituent* CLink::*from,
                                                   CConstituent* CLink::*to) const
{
	CNodes nodes = {&node};
	// The array grows inside the loop, which therefore goes by index and reads the size anew each
	// time.
	for (std::size_t i = 0; i < nodes.size(); ++i) {
		const auto follow = [&](const CLink& link) {
			if (link.*from == nodes[i] && link.IsActiveClassReplicating() && !LinkEditing::IsAmong(link.*to, nodes))
				nodes.push_back(link.*to);
		};
		control.ForEachLink(TLinkArray::NonTree, follow);
		control.ForEachLink(TLinkArray::CommonChild, follow);
	}
	nodes.erase(nodes.begin());
	return nodes;
}

// ==== The tests of an option

bool CReferentialControlSynthesizer::IsReferentialOrderAllowed(const CNonTreeLinkTemplate& option) const
{
	const CReferentialControlRuleVariant& rule = option.AnaphoricModel->RuleVariant;
	// A controller outside the tree has no place in the surface order, so the rule alone decides.
	if (option.IsMarked)
		return rule.AllowsExternalControllers();
	if (rule.ControllerMayPrecede() && rule.ControllerMayFollow())
		return true;
	const auto proform = std::ranges::find(surfaceOrder, option.Proform);
	const auto controller = std::ranges::find(surfaceOrder, option.Controller);
	if (proform == surfaceOrder.end() || controller == surfaceOrder.end())
		return false;
	// At most one direction is allowed here. If the controller may only precede, places 2 for it
	// and 5 for the proform give true == true, while 7 and 5 give false == true and go on to the
	// test below.
	if ((controller < proform) == rule.ControllerMayPrecede())
		return true;
	// Nobody sees where an empty word stands, as long as it passes no other ones.
	const auto isEmpty = [](const CConstituent* node) { return node->IsSubtreeTriviallyModelled(); };
	// Only the nodes strictly between the two are tested: for places 3 and 6 these are 4 and 5.
	// Neighbours have none between them and pass.
	return (isEmpty(option.Proform) || isEmpty(option.Controller)) &&
	       std::all_of(std::min(proform, controller) + 1, std::max(proform, controller), isEmpty);
}

// Adds a rated copy to the options, or nothing if the option fails. It reads the tree as it
// stands, which during an exchange is the swapped one.
void CReferentialControlSynthesizer::EvaluateReferentialOption(const CNonTreeLinkTemplate& option,
                                                               CTemplates& options) const
{
	const CAnaphoricModel& model = *option.AnaphoricModel;
	const CReferentialControlRuleVariant& rule = model.RuleVariant;
	if (!model.CheckControllerGrammarValue(option.Controller->GrammarValue) ||
	    !model.CheckProformGrammarValue(option.Proform->Model->GrammarValue))
		return;
	// Two members of the same conjunction chain can't refer to each other unless the rule ignores
	// such series.
	const CConjunctionChains::CChain* const series = control.ConjunctionChains.Find(*option.Proform);
	if (!rule.IgnoresSeries() && series != nullptr && series == control.ConjunctionChains.Find(*option.Controller))
		return;
	const CQuality ofWay = rateWays(option);
	// The copy already has the loss for the candidate's position; the quality of the way and that
	// of the rule are added to it.
	if (!ofWay.IsFailed())
		options.emplace_back(option).Quality +=
			ofWay + control.Hypothesis.QualityCalculator.ObjectQualities().GetObjectQuality(rule);
}

// Of the best way on which the rule leads from the proform to the controller.
CQuality CReferentialControlSynthesizer::rateWays(const CNonTreeLinkTemplate& option) const
{
	using TStart = CControlSynthesizer::TPathStart;
	const CReferentialControlRuleVariant& rule = option.AnaphoricModel->RuleVariant;
	// Stays a failure if no condition gives a meeting, and the caller then drops the option.
	CQuality best = FailureQuality;
	for (const CReferentialControlCondition& condition : rule.GetLinkConditions()) {
		const CControlPath* const proformPath = condition.GetProformPath();
		const CControlPath* const controllerPath = condition.GetControllerPath();
		const CControlPathEnds proformEnds =
			control.WalkFromConstituent(*option.Proform, proformPath, TStart::AnyPlace);
		if (proformEnds.empty())
			continue;
		CArray<CControlPathMatch> meetings;
		MatchControlPathEnds(proformEnds,
		                     control.WalkFromConstituent(*option.Controller, controllerPath, TStart::Settled),
		                     rule.GetMeetingNodeExpression(), condition.GetNodeCondition(),
		                     option.IsMarked ? TControllerPlace::Outside : TControllerPlace::InTree, meetings);
		// A way costs what both of its halves cost. Ways don't add up: of two rated -0.3 and -0.1,
		// the second alone counts.
		for (const CControlPathMatch& meeting : meetings)
			best = std::max(best, RateReferentialPath(proformPath, meeting.ProformStates) +
			                          RateReferentialPath(controllerPath, meeting.ControllerStates));
	}
	return best;
}
