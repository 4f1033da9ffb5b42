/*
 * Fits the model of each constituent to its children, its slot in the parent and its own value,
 * going from the root down, so that a child is restricted against a parent whose model has already
 * been replaced. Where no such model can be had, tolerant mode makes do with an approximate one
 * and any other mode gives up. The order check and the rating follow on the way back up, once the
 * children are done. A separate entry point hands the order position of a shared child from
 * controllers to proforms, along chains of links.
 */
#include "semantics/analysis/FinalStructureSteps.h"

#include "context/EngineContext.h"
#include "syntax/precise/PreciseConstituentLog.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

bool restrictModelByChildren(CPreciseModel& model, const CPreciseConstituent& node)
{
	CShortArray<const CSurfaceSlotInstance*, 8> instances;
	CShortArray<const CSemanticSlot*, 8> meanings;
	for (const CPreciseChildSlot& slot : node.Children) {
		instances.push_back(slot.SurfaceSlot);
		meanings.push_back(slot.Head().SemanticSlot);
	}
	return model.FilterFormsBySemanticSlots(instances, meanings);
}

// As near to the constituent as its model can come. Its value may be one that the constituent had excluded.
void assignEmergencyModel(CPreciseConstituent& node)
{
	CPreciseModel& model = *new CPreciseModel(*node.PreciseModel);
	const int kept = node.LexicalClasses.FindNext(0);
	// A class that the model lacks is not forced on it, and a model with a single class is left
	// alone.
	if (model.LexicalClasses.Contains(kept) && model.LexicalClasses.Count() > 1) {
		model.LexicalClasses.Clear();
		model.LexicalClasses.Add(kept);
		model.ResetConsistency();
	}
	model.MakeConsistent();
	model.ApplyGrammarValue(node.GrammarValue);
	node.ReplaceModelWithValues(model, model.GrammarValue, node.LexicalClasses);
}

class CFinalModelAssigner {
public:
	// Both are missing for the root.
	struct CPlace {
		const CPreciseConstituent* Parent = nullptr;
		const CSurfaceSlotInstance* Slot = nullptr;
	};

	CFinalModelAssigner(const CSyntacticStructure& source, TCheckMode mode, int debugId) : mode(mode), debugId(debugId)
	{
		std::ranges::copy_if(source.NonTreeLinks, std::back_inserter(commonChildLinks),
		                     &CBaseNonTreeLink::SharesCommonChild);
	}

	// False leaves the tree changed in part: the nodes visited before the failure keep their new
	// models.
	bool Assign(CPreciseConstituent& node, CPlace place) const
	{
		const CBaseNonTreeLink* const sharing = findCommonChildLink(node);
		if (std::unique_ptr<CPreciseModel> model = ComputeFinalModel(node, place)) {
			if (sharing != nullptr)
				model->AgreeWithGrammarValue(sharing->GetControllerGrammarValue());
			node.ReplaceModel(*model.release());
		} else if (mode == TCheckMode::Tolerant) {
			assignEmergencyModel(node);
		} else {
			// A missing model stops every mode but Tolerant, while a wrong order below stops only
			// Strict.
			return false;
		}

		for (const CPreciseChildSlot& slot : node.Children) {
			if (!Assign(slot.Child(), {&node, slot.SurfaceSlot}))
				return false;
		}
		if (sharing == nullptr && !checkLinearOrder(node) && mode == TCheckMode::Strict)
			return false;
		return node.Reevaluate(mode);
	}

private:
	const TCheckMode mode;
	const int debugId;
	// No other proform has a place in the order of words.
	CArray<const CBaseNonTreeLink*> commonChildLinks;

	// The links point into the source structure and the proform stands in the tree made from it,
	// so they are matched by original constituent, not by address.
	const CBaseNonTreeLink* findCommonChildLink(const CPreciseConstituent& proform) const
	{
		const auto found = std::ranges::find_if(commonChildLinks, [&](const CBaseNonTreeLink* link) {
			return link->Proform->OriginalConstituent == proform.OriginalConstituent;
		});
		return found != commonChildLinks.end() ? *found : nullptr;
	}

	static std::unique_ptr<CPreciseModel> ComputeFinalModel(const CPreciseConstituent& node, CPlace place)
	{
		CGrammarValueSet value = node.GrammarValue;
		if (place.Parent != nullptr) {
			// The slot narrows both sides, but this copy is dropped: only what the child loses is
			// kept.
			CGrammarValueSet ofParent = place.Parent->GrammarValue;
			if (!place.Slot->RestrictFillerAndParentGrammarValues(value, ofParent))
				return nullptr;
		}
		auto model = std::make_unique<CPreciseModel>(*node.PreciseModel);
		if (!restrictModelByChildren(*model, node) || !model->SelectLexicalClass(node.GetFirstLexicalClass()) ||
		    !model->IntersectGrammarValue(value))
			return nullptr;
		return model;
	}

	bool checkLinearOrder(CPreciseConstituent& node) const
	{
		CXmlLog& log = GetCurrentDebugLog();
		const bool isLogged = IsFollowedByLog(node, debugId);
		const CXmlLogNodeScope scope(&log, isLogged, u"Node", u"Checking linear order");
		if (isLogged)
			WritePreciseConstituent(log, node);
		return node.ApplyLinearOrderConstraint(commonChildLinks);
	}
};

} // namespace

bool AssignFinalModels(CPreciseConstituent& tree, const CSyntacticStructure& source, TCheckMode mode, int debugId)
{
	return CFinalModelAssigner(source, mode, debugId).Assign(tree, {});
}

void PropagateCommonChildCategory(const CSyntacticStructure& structure)
{
	CPreciseConstituentMap<CPreciseConstituent*> proformsOf;
	CPreciseConstituentSet proforms;
	for (const CPreciseNonTreeLink* const link : structure.NonTreeLinks) {
		if (link->SharesCommonChild() && !link->IsImproperLink) {
			proformsOf.Add(link->Controller, link->Proform);
			proforms.Add(*link->Proform);
		}
	}

	const TGrammarCategory position = structure.Root->GetDictionary().Header().OrderPositionCategory;
	CPreciseConstituentSet reached;
	const auto handOn = [&](const auto& self, const CPreciseConstituent& controller) -> void {
		for (CPreciseConstituent* const proform : proformsOf.ValuesOf(&controller)) {
			// A proform with several controllers takes the position of the first that reaches it,
			// and a loop further down the chain ends here.
			if (!reached.Add(*proform))
				continue;
			CGrammarValueSet value = proform->GrammarValue;
			value.CopyCategory(position, controller.GrammarValue);
			proform->SetGrammarValue(value);
			self(self, *proform);
		}
	};
	// Only a controller that is no proform itself may begin. With links from A to B and from B to
	// C, the walk starts at A; B takes the position of A, and C then takes it from B. Starting at
	// B would hand C a position that B is yet to lose.
	for (const CPreciseConstituent* const controller : std::views::keys(proformsOf)) {
		if (!proforms.Contains(*controller))
			handOn(handOn, *controller);
	}
	Verify(proforms.empty() || !reached.empty(), "the links of common children form a cycle");
}
