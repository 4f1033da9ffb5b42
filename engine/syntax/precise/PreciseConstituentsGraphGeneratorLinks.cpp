// How a sequence of children becomes a link, or is refused.

#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/BuildAttemptLog.h"
#include "syntax/precise/ChildFilling.h"
#include "syntax/precise/SequenceChecker.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// For failures that no other model of the parent could mend, so the extent is marked as failed in
// all modes. Refusals that come from agreement with the parent or the other children go straight
// to the log, because the same child may still do under another model. The result of Refuse is
// passed on so that callers can return it at once.
bool refuseChildForGood(const CChildFilling& filling, std::u16string_view reason, CBuildAttemptLog& log)
{
	MarkChildAttachmentFailed(filling.Extent, TKnownFailure::Always);
	return log.Refuse(reason, &filling.GetFragment());
}

// Gives all children their models, and narrows a value of the parent to what agrees with these.
bool createModelsOfChildren(std::span<CChildFilling> fillings, CGrammarValueSet& parent, CBuildAttemptLog& log)
{
	// The parent's value shrinks from child to child, so a later child is filtered against what
	// the earlier ones have left. Both models must exist before the filter runs, as it reads the
	// grammar value of UnderModel.
	for (CChildFilling& filling : fillings) {
		if (!filling.CreateChildModel(filling.AsFiller))
			return refuseChildForGood(filling, u"Child has no precise model in the slot", log);
		if (!filling.CreateChildModel(filling.UnderModel))
			return log.Refuse(u"Child has no precise model that agrees with the parent", &filling.GetFragment());
		if (!filling.GetSlotInstance().FilterParentGrammarValueByFiller(filling.UnderModel.Model->GrammarValue, parent))
			return log.Refuse(u"Parent can't agree with all children", &filling.GetFragment());
	}
	return true;
}

} // namespace

// The model is held by address, so it must outlive the key. The location is part of the key
// because the generator of a child node is built with it.
CPreciseConstituentsGraphGenerator::CChildKey::CChildKey(const CConstituentFragment& fragment,
                                                         const CPreciseModel& model)
	: Child(fragment.Child),
	  Model(&model),
	  Location(GetLocationOfChild(fragment)),
	  Begin(fragment.Begin),
	  End(fragment.End)
{
}

std::size_t CPreciseConstituentsGraphGenerator::CChildKey::CHash::operator()(const CChildKey& key) const
{
	// With a phrase of 10, a location of 1, begin 5 and end 7 the result is ((50 + 1) * 131 + 7) *
	// 131 + 5 = 876133. While positions stay below 131, two different pairs of bounds can't give
	// the same sum for the same phrase and location.
	const std::size_t phrase =
		reinterpret_cast<std::size_t>(key.Child) * 1089 + reinterpret_cast<std::size_t>(key.Model);
	return ((phrase * 5 + static_cast<int>(key.Location)) * 131 + key.End) * 131 + key.Begin;
}

// Goes from cheap checks to costly ones: parent model, known facts about the children, order and
// slots, then new models, and child nodes last. True means that exactly one link was added to the
// node. After a refusal the node has no new link, but child nodes made on the way stay in
// childNodes for later sequences.
bool CPreciseConstituentsGraphGenerator::ProcessSequence(CNode& node, CQuality quality, CFragments children)
{
	const CGenericConstituent& rough = node.GetRough();
	CBuildAttemptLog log(options.ChildSequenceGeneratorDetailedOutput || isLoggedInDetail(rough), u"ChildSequence",
	                     rough, node.GetBegin(), node.GetEnd(), children);

	const CPreciseModel& nodeModel = *node.Generator.Model;
	const CPreciseModel* model = sequenceChecker->SelectParentModel(rough, nodeModel, children);
	// In emergency mode the node's own model stands in, not narrowed to the filled slots.
	if (model == nullptr) {
		if (!EmergencyMode)
			return log.Refuse(u"No syntactic forms for the filled slots");
		model = &nodeModel;
	}
	if (!FillChildSlots(*model, children, log))
		return false;

	// A failed order is fatal in ordinary mode. In emergency mode it costs half the usual penalty
	// instead, and the combination of slots is not checked at all.
	if (const CQuality order = sequenceChecker->CalculateOrderQuality(rough, nodeModel, children); !order.IsFailed()) {
		quality += order;
		if (!EmergencyMode && !CheckSlotCombination(*model, children))
			return log.Refuse(u"Slots can't be filled together");
	} else if (EmergencyMode) {
		quality += CQuality(rough.Graph->QualityCalculator.Parameters().BadLinearOrderPenalty.Units() / 2);
	} else {
		return log.Refuse(u"Linear order failure");
	}

	CGrammarValueSet value = model->GrammarValue;
	if (!createModelsOfChildren(fillings, value, log))
		return false;
	// Made only if the children have really narrowed the value; otherwise the link uses the
	// selected model itself. The pointer owns the copy until the link is added, so a refusal by
	// createChildNodes still frees it. In emergency mode an empty intersection drops the copy, and
	// the link falls back on the wider model.
	std::unique_ptr<CPreciseModel> narrowed;
	if (value != model->GrammarValue) {
		narrowed = std::make_unique<CPreciseModel>(*model);
		if (!narrowed->IntersectGrammarValue(value)) {
			if (!EmergencyMode)
				return log.Refuse(u"Parent has no precise model that agrees with the children");
			narrowed.reset();
		}
	}

	if (!createChildNodes(log))
		return false;
	// Constituents will point to the model, so from here on it belongs to the heap.
	addLink(node, narrowed != nullptr ? *narrowed.release() : *model, quality);
	return true;
}

// Makes nothing yet: most sequences that fail do so by what is known already.
bool CPreciseConstituentsGraphGenerator::FillChildSlots(const CPreciseModel& model, CFragments children,
                                                        CBuildAttemptLog& log)
{
	// The fillings are shared by all later steps for this sequence, in the order of the children.
	// They are valid only until the next call, and after a refusal they end with the refused
	// child.
	fillings.clear();
	for (int i = 0; i < std::ssize(children); ++i) {
		CChildFilling& filling = fillings.emplace_back(CalculateChildExtent(children, i));
		const CGrammarValueSet value = CalculateChildGrammarValue(filling.Extent);
		if (value.IsNull())
			return refuseChildForGood(filling, u"Child has no grammar value over its positions", log);
		// Looked up twice, from wide to narrow: first against the rough parent, then, starting
		// from that result, against the chosen model. Only the first failure is independent of the
		// model, so only that one is marked for good.
		if (!filling.LookUpChildModel(filling.AsFiller, value, children[i]->GetRoughParent().GrammarValue))
			return refuseChildForGood(filling, u"Child has no precise model in the slot", log);
		if (!filling.LookUpChildModel(filling.UnderModel, filling.AsFiller.GrammarValue, model.GrammarValue))
			return log.Refuse(u"Child has no precise model that agrees with the parent", children[i]);
		if (!findChildNode(filling))
			return refuseChildNode(filling, log);
	}
	return true;
}

// False when there has been such a node and nothing can come of it.
bool CPreciseConstituentsGraphGenerator::findChildNode(CChildFilling& filling) const
{
	// The model has yet to be created, so no node can have been stored under it.
	if (filling.UnderModel.Model == nullptr)
		return true;
	const CConstituentFragment& fragment = filling.GetFragment();
	const std::unique_ptr<CNode>* const known = childNodes.Find({fragment, *filling.UnderModel.Model});
	if (known == nullptr)
		return true;

	// Kept in the filling so that createChildNodes won't make it again. A stored null is a node
	// that could not start, see CreateChildNode.
	CNode* const node = filling.ChildNode = known->get();
	if (node == nullptr || !node->Potential.IsPossible())
		return false;
	// In emergency mode a node that has no more sequences is also refused if each of its links has
	// failed within these bounds or wider ones.
	return !EmergencyMode || !node->Generator.IsExhausted() ||
	       !node->HasFailedCoveringEntries(CTextBounds::Around(*node->GetRough().Graph, fragment.Begin, fragment.End));
}

bool CPreciseConstituentsGraphGenerator::createChildNodes(CBuildAttemptLog& log)
{
	for (CChildFilling& filling : fillings) {
		if (filling.ChildNode != nullptr)
			continue;
		filling.ChildNode = CreateChildNode(filling.GetFragment(), *filling.UnderModel.Model);
		if (filling.ChildNode == nullptr)
			return refuseChildNode(filling, log);
	}
	return true;
}

auto CPreciseConstituentsGraphGenerator::CreateChildNode(const CConstituentFragment& fragment,
                                                         const CPreciseModel& model) -> CNode*
{
	const CGenericConstituent& rough = fragment.GetRoughChild();
	CBuildAttemptLog log(isLoggedInDetail(rough), u"ChildConstituent", rough, fragment.Begin, fragment.End);
	auto node = std::make_unique<CNode>(childSequenceSettings, fragment, model);
	// The failure is stored as null under the same key, so that the next sequence with this child
	// is refused in findChildNode without another start.
	if (!node->Start(EmergencyMode)) {
		log.Refuse(u"No child sequences");
		node.reset();
	}
	return childNodes.Add({fragment, model}, std::move(node)).get();
}

// Outside emergency mode the mark leaves the attachment open for emergency mode, where a node
// starts under other conditions.
bool CPreciseConstituentsGraphGenerator::refuseChildNode(const CChildFilling& filling, CBuildAttemptLog& log) const
{
	// Under another model of the parent a wider one of the child may still do.
	if (filling.UnderModel.Model == filling.AsFiller.Model)
		MarkChildAttachmentFailed(filling.Extent,
		                          EmergencyMode ? TKnownFailure::Always : TKnownFailure::OutsideEmergencyMode);
	return log.Refuse(u"Child has no subtree", &filling.GetFragment());
}

// The fillings must be complete here, each with its child node. The inner quality of each child is
// taken out because Calculate adds the child's potential in its place: a quality of 100 with inner
// qualities 30 and 20 gives a base of 50, and potentials of 25 and 20 then make a total of 95.
void CPreciseConstituentsGraphGenerator::addLink(CNode& node, const CPreciseModel& model, CQuality quality)
{
	CLink& link = *node.Links.emplace_back(std::make_unique<CLink>(node, model));
	link.BaseQuality = quality;
	for (const CChildFilling& filling : fillings) {
		const CConstituentFragment& fragment = filling.GetFragment();
		CNode& child = *filling.ChildNode;
		link.Children.push_back(&fragment);
		link.ChildNodes.push_back(&child);
		link.BaseQuality -= fragment.InnerQuality;
		child.ParentLinks.push_back(&link);
		// A lowered estimate makes the child's potential out of date, so it is queued and the
		// change reaches its parent links in the next update.
		if (child.LimitEstimate(fragment.InnerQuality))
			EnqueueNode(child);
	}
	link.Calculate();

	// Reachability is worked out again only when this link newly completes a top-level node,
	// directly or through the parents of its owner.
	if (link.AreChildrenComplete() && node.MarkComplete())
		PropagateReachability();
}
