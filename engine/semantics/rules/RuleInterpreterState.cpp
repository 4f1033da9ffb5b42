// Finding the production of a rule that applies, and the order of its steps.

#include "semantics/rules/RuleInterpreterState.h"

#include "semantics/structure/LinkEditing.h"

namespace {

// Makes a production the current one while it lives.
class CProductionScope {
public:
	// The constructor hands back the production that was current before, so scopes nest: a
	// production inside a precondition gives way to that precondition again when it ends.
	CProductionScope(CRuleInterpreterState& state, CRuleInterpreter::CProduction& production)
		: state(state), outer(std::exchange(state.CurrentProduction, &production))
	{
	}
	// Runs when an exception passes too, so CurrentProduction doesn't point at a production that
	// has left the stack.
	~CProductionScope() { state.CurrentProduction = outer; }

private:
	CRuleInterpreterState& state;
	CRuleInterpreter::CProduction* const outer;
};

} // namespace

CRuleInterpreterState::CRuleInterpreterState(const CRuleInterpreter& interpreter, const CRuleStream& stream,
                                             TTransformationRuleKind kind, CSemanticStructure& structure,
                                             const CSemanticDictionary* targetDictionary)
	: Stream(stream),
	  RuleDictionary(stream.Dictionary()),
	  RuleKind(kind),
	  TargetDictionary(targetDictionary),
	  Structure(structure),
	  StructureChecker(interpreter.StructureChecker),
	  ModificationsAllowed(interpreter.ModificationsAllowed)
{
}

CRuleInterpreterState::~CRuleInterpreterState() { detachRemoved(); }

bool CRuleInterpreterState::RunRule(CConstituent& node)
{
	// The notes of a run are not emptied, so a second one would mix its own with them.
	Verify(!savedStructure, "the state of a rule is used twice");
	try {
		return applyItem(node);
	} catch (const CInterpreterException& failure) {
		// False has two meanings for the caller: with Failure set, a production broke off and was
		// undone; without it, none applied.
		RestoreStructure();
		Failure = failure;
		return false;
	}
}

void CRuleInterpreterState::Fail(CInterpreterException failure) const
{
	// Filled in here because the CItem objects on the call stack are gone by the time RunRule()
	// catches the failure.
	if (failure.Item == nullptr)
		failure.Item = Stream.CurrentItem();
	throw failure;
}

bool CRuleInterpreterState::applyItem(CConstituent& node)
{
	const CRuleStream::CItem item(Stream);
	return item.Kind() == TRuleItemKind::ProductionSequence ? applyAlternatives(node)
	                                                        : applyWithOwnVariables(item.Kind(), node);
}

// The first alternative that applies ends the search. Given A, Q{B, C}, D, where A doesn't hold,
// Q's precondition does, but neither B nor C applies, D is tried next.
bool CRuleInterpreterState::applyAlternatives(CConstituent& node)
{
	while (!Stream.IsAtSequenceEnd()) {
		const CRuleStream::CItem alternative(Stream);
		if (applyWithOwnVariables(alternative.Kind(), node))
			return true;
	}
	return false;
}

bool CRuleInterpreterState::applyWithOwnVariables(TRuleItemKind kind, CConstituent& node)
{
	Verify(kind == TRuleItemKind::Production || kind == TRuleItemKind::PreconditionedProductions,
	       "a rule has another item in the place of a production");
	CProduction production(node, StackMemory);
	// Read before the scope below replaces it. Whatever is current here is an enclosing
	// precondition, and its resolved variables become the pool of this production.
	if (const CProduction* const precondition = CurrentProduction)
		production.VariablesPool = precondition->ResolvedPool;
	const CProductionScope scope(*this, production);

	// Nothing in the structure has been saved or changed yet, so a false here simply lets the next
	// alternative have its turn.
	if (!EvaluateCondition(node) || !production.ResolvePool())
		return false;
	if (kind == TRuleItemKind::PreconditionedProductions)
		return applyItem(node);
	// Failing is told by an exception, so coming back means that the production applied.
	applyProduction();
	return true;
}

void CRuleInterpreterState::applyProduction()
{
	// Snapshots, saved structure, link shapes and child groups describe the state before the
	// actions, so they must be taken ahead of ExecuteAction().
	TakeSnapshots();
	SaveStructure();
	if (!Structure.NonTreeLinks.empty()) {
		RecordLinkShapes();
		CollectCommonChildGroups();
	}
	ExecuteAction(*CurrentProduction->Current);
	// Most productions only change the nodes of a plain tree, and leave nothing to finish.
	if (LinkEditing::HasAnyLink(Structure) || !RemovedNonTreeLinks.empty() || !CopiedMasters.empty())
		finishProduction();
	// Waits until the finishing steps are over, since they too may change what the requirements
	// are about.
	CheckDeferredRequirements();
	CheckWithStructureChecker();
}

void CRuleInterpreterState::finishProduction()
{
	if (!AddedConjunctionLinks.empty())
		ValidateConjunctionLinks();
	CarrySemantemesToProforms();

	// Links follow the nodes that were replaced or copied.
	MergeConjunctProforms();
	MaintainConjunctionLinks();
	ReresolveRemovedControllers();
	MoveNonTreeLinksToReplacements();
	LinkCopies();
	MergeCommonChildParents();
	MoveCommonChildLinksToReplacements();

	// What has no purpose any more goes.
	DropLinksOfRemoved();
	DropLinksRedundantWithCommonChildChains();
	DropCommonChildLinksParallelToConjunctions();
	RemoveUnlinkedProforms();

	// Meanings flow along the links that are left.
	ReplicateClasses(Structure.NonTreeLinks);
	ReplicateClasses(Structure.CommonChildLinks);
	CheckSelfLinks(Structure.NonTreeLinks);
	CheckSelfLinks(Structure.CommonChildLinks);
	CheckReplicationChains();
	SpreadSemantemes();
	// Done once more because the steps since the first call may have removed further nodes.
	DropLinksOfRemoved();
}
