#include "semantics/rules/ActionExecutor.h"

#include "semantics/structure/NamedProperties.h"

void CRuleInterpreterState::TakeSnapshots()
{
	Snapshots.clear();
	const auto take = [&](const CConstituent* node) {
		if (node == nullptr || Snapshots.contains(node))
			return;
		const CConstituentChild entry = node->Parent != nullptr ? node->GetEntryInParent() : CConstituentChild();
		Snapshots.Add(node, {node->Class, entry.SurfaceSlot, entry.SemanticSlot, entry.SurfaceSlotInvariant,
		                     node->GrammarValue, node->SemanticValue});
	};
	take(CurrentProduction->Current);
	take(CurrentProduction->This);
	for (const CVariableBinding binding : CurrentProduction->ResolvedPool)
		std::ranges::for_each(binding, take);
}

void CRuleInterpreterState::ExecuteAction(CConstituent& node) { CActionExecutor(*this).Execute(node); }

CActionExecutor::CActionExecutor(CRuleInterpreterState& state)
	: state(state), stream(state.Stream), structure(state.Structure), production(*state.CurrentProduction)
{
}

void CActionExecutor::Execute(CConstituent& node)
{
	const CRuleStream::CItem item(stream);
	CRuleInterpreter::CRuleCall call = production.OpenActionCall();
	state.ActedOnNodes.insert(&node);
	dispatch(item.Kind(), node);
}

void CActionExecutor::dispatch(TRuleItemKind kind, CConstituent& node)
{
	using enum TRuleItemKind;
	switch (kind) {
	case NOP:
		return;
	case ProcessSequence:
		return processSequence(node);
	case UpdateFunction:
		return updateFunction(node);
	case SetQuality:
		state.ResultQuality = CQuality(stream.ReadWord());
		return;
	case AddProperty:
		return addProperty(node, stream.ReadText());
	case ROC_SetSemanticClassDstLang:
	case SetGrammemeDstLang:
	case SetGrammarCategoryDstLang:
	case SetSurfaceSlotDstLang:
		return assignInDstLang(kind, node);

	case SetSemanticClass:
		return setClass(node, &stream.ReadClass());
	case CopySemanticClass:
		return copySemanticClass(node);
	case CopyExactClass:
		return setClass(node, snapshotOf(readFirstNode()).Class);
	case SetGrammeme:
		return setGrammeme(node);
	case SetGrammarCategory:
		return setGrammarCategory(node);
	case CopyGrammarCategory:
		return copyGrammarCategory(node);
	case SetSemanteme:
		return setSemanteme(node, stream.ReadSemanteme());
	case CopySemanticCategory:
		return copySemanticCategory(node);

	case SetSlot:
		return setChildSemanticSlot(node, stream.ReadSemanticSlot());
	case SetSlotOfVariable:
		return setChildSemanticSlot(node, snapshotOf(readFirstNode()).SemanticSlot);
	case SetSlotFromSlotClass:
		return setSlotFromSlotClass(node, state.RuleDictionary.SemanticSlotClasses()[stream.ReadSemanticSlotClass()]);
	case SetSlotFromSlotClassOfVariable:
		return setSlotFromSlotClassOfVariable(node);
	case SetSurfaceSlot:
		return changeSlots(node, UndefinedSemanticSlot, stream.ReadSurfaceSlot());
	case SetSurfaceSlotInvariant:
		return setSurfaceSlotInvariant(node);

	case AttachChild:
		return attachChild(node);
	case NewChild:
		return newChild(node);
	case ReplaceCurrentConstituent:
		return replaceCurrentConstituent(node);
	case ReplaceCurrentConstituentWithNew:
		return replaceCurrentConstituentWithNew(node);
	case DeleteVariable:
		return deleteVariable();

	case AddController:
		return addNonTreeLinks(node, TLinkEnd::Controller, TLinkClasses::Same);
	case AddProform:
		return addNonTreeLinks(node, TLinkEnd::Proform, TLinkClasses::Same);
	case AddControllerDifferentClasses:
		return addNonTreeLinks(node, TLinkEnd::Controller, TLinkClasses::Different);
	case AddProformDifferentClasses:
		return addNonTreeLinks(node, TLinkEnd::Proform, TLinkClasses::Different);
	case AddCommonChildController:
		return addCommonChildControllers(node);
	case AddCommonChildProform:
		return addCommonChildProforms(node);
	case AddConjunctionHead:
		return addConjunctionLinks(node, TChainEnd::Head);
	case AddConjunct:
		return addConjunctionLinks(node, TChainEnd::Conjunct);
	case DeleteNontreeLink:
	case DeleteFullConstituentsNontreelink:
	case DeleteConjunctionLink:
	case DeleteCommonChildLink:
		return deleteLinksOfVariables(kind);

	default:
		GenerateInternalError("a rule has another item in the place of an action");
	}
}

void CActionExecutor::updateFunction(CConstituent& node)
{
	using enum TRuleFunction;
	const TRuleFunction function = stream.ReadFunction();
	if (function == Default)
		return resetSemanticCategories(node);
	stream.ReadWord(); // the others have no use for the count of their operands
	switch (function) {
	case ModifyVariable:
		return modifyVariable();
	case Pro:
		return makeProform(node);
	case SplitConjunctionParent:
		return splitConjunctionParents();
	case LeaveNonTreeLinks:
		return leaveLinks(state.LeaveNonTreeLinksNodes);
	case LeaveConjunctionLinks:
		return leaveLinks(state.LeaveConjunctionLinksNodes);
	default:
		GenerateInternalError("a rule calls a function that is no action");
	}
}

// What all actions share.

CConstituent& CActionExecutor::readFirstNode()
{
	const CVariableValues nodes = readNodes();
	Verify(!nodes.empty(), "a rule copies from a variable without nodes");
	return *nodes[0];
}

const CNodeSnapshot& CActionExecutor::snapshotOf(const CConstituent& node) const
{
	const CNodeSnapshot* const snapshot = state.Snapshots.Find(&node);
	Verify(snapshot != nullptr, "a rule copies from a node that its condition has not found");
	return *snapshot;
}

void CActionExecutor::executeOnEach(int variable, CNodeSpan nodes)
{
	forEachBound(variable, nodes, [&](CConstituent& node) { Execute(node); });
}

void CActionExecutor::defer(TRequirement requirement, CConstituent& node, CConstituent* secondNode)
{
	state.DeferredRequirements.push_back({requirement, &node, secondNode, stream.CurrentItem()});
}

// The smallest actions.

void CActionExecutor::processSequence(CConstituent& node)
{
	while (!stream.IsAtSequenceEnd())
		Execute(node);
}

void CActionExecutor::modifyVariable()
{
	const int variable = stream.ReadVariable();
	executeOnEach(variable, resolve(variable));
}

void CActionExecutor::addProperty(CConstituent& node, const char16_t* text)
{
	state.RememberOriginal(node);
	AddNamedProperty(node.NamedProperties, text);
}

void CActionExecutor::assignInDstLang(TRuleItemKind kind, CConstituent& node)
{
	CDstLangAssignment assignment{node.ID, kind, stream.ReadWord()};
	if (kind == TRuleItemKind::SetGrammarCategoryDstLang) {
		for (const std::uint32_t word : stream.ReadMask(stream.ReadWord()))
			assignment.Mask.push_back(word);
	}
	state.DstLangAssignments.push_back(std::move(assignment));
	if (kind == TRuleItemKind::SetSurfaceSlotDstLang)
		state.UncheckedNodes.push_back(&node);
}
