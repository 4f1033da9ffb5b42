/*
 * Tries a model on a node and puts it in place only when the relatives can follow. The model is
 * narrowed first, then copies of the child models and of the parent's value. The tree is written
 * to after the last check, so an early return just drops the trials.
 */
#include "synthesis/models/SlotFitting.h"

#include "semantics/structure/Constituent.h"
#include "synthesis/models/SynthesisModel.h"

TSlotFitting FitModelToFilledSlots(CConstituent& node, std::unique_ptr<CSynthesisModel> model, CSurfaceSlotTypes types,
                                   std::span<const std::uint16_t> filledSlots)
{
	if (!model->RestrictByFilledSlots(types, filledSlots))
		return TSlotFitting::ModelFailed;
	CArray<std::unique_ptr<CSynthesisModel>> childModels;
	if (model->GrammarValue != node.GrammarValue) {
		for (const CConstituentChild& entry : node.Children) {
			CGrammarValueSet value = entry.Child->GrammarValue;
			if (!entry.SurfaceSlotRef->RestrictFillerGrammarValue(value, model->GrammarValue))
				return TSlotFitting::ChildFailed;
			childModels.push_back(std::make_unique<CSynthesisModel>(*entry.Child->Model));
			if (!childModels.back()->RestrictGrammarValue(value))
				return TSlotFitting::ChildModelFailed;
		}
	}
	if (node.Parent != nullptr) {
		CGrammarValueSet value = model->GrammarValue;
		CGrammarValueSet parentValue = node.Parent->GrammarValue;
		const CSurfaceSlotInstance* const slot = node.GetEntryInParent().SurfaceSlotRef;
		if (!slot->RestrictFillerAndParentGrammarValues(value, parentValue) || !model->RestrictGrammarValue(value))
			return TSlotFitting::ParentFailed;
		node.Parent->GrammarValue = parentValue;
	}
	node.SetModel(model.release());
	// The list is empty when the model's value equalled the node's; otherwise it has one model for
	// each child, in the order of the children, so one index serves both.
	for (std::size_t i = 0; i < childModels.size(); ++i)
		node.Children[i].Child->SetModel(childModels[i].release());
	return TSlotFitting::Done;
}
