// Proforms that stand for their controller by no rule: they keep their place and get the model that fits it.

#include "synthesis/control/ControlSynthesizer.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/models/SynthesisModel.h"

CControlSynthesizer::CControlSynthesizer(CConstituentHypothesis& hypothesis)
	: Hypothesis(hypothesis),
	  Structure(*hypothesis.Structure),
	  Eraser(Structure),
	  ConjunctionChains(Structure),
	  CommonChildChains(Structure)
{
}

// Both passes use &=, which evaluates its right side even after a failure, so each remaining link
// still gets its try.
bool CControlSynthesizer::SynthesizeModelLessLinks()
{
	bool areAllRealized = true;
	// The index is needed here because the eraser marks external links by position.
	for (int i = 0; i < std::ssize(Structure.ExternalNonTreeLinks); ++i) {
		const CSemanticStructureExternalNonTreeLink& link = Structure.ExternalNonTreeLinks[i];
		if (link.Model == nullptr && !Eraser.ExternalNonTreeLinks.Contains(i))
			areAllRealized &= SynthesizeModelLessLink(CNonTreeLinkTemplate(link));
	}
	ForEachLink(TLinkArray::NonTree, [&](const CSemanticStructureNonTreeLink& link) {
		if (link.Model == nullptr && link.IsActiveClassReplicating())
			areAllRealized &= SynthesizeModelLessLink(CNonTreeLinkTemplate(link));
	});
	// Marks are positions in the arrays, so links are removed only once both passes are over.
	Eraser.RemoveMarkedLinks();
	return areAllRealized;
}

// The model that the proform has now is tried first, for it needs no change of the parent's value.
// Only then come the paradigms of its class; the first that succeeds has already been applied, and
// the rest aren't tried.
bool CControlSynthesizer::SynthesizeModelLessLink(const CNonTreeLinkTemplate& link)
{
	CConstituent& proform = *link.Proform;
	Verify(proform.Parent != nullptr, "a proform without a parent");
	if (std::unique_ptr<CSynthesisModel> model = TryCurrentProformModel(link)) {
		proform.SetModel(model.release());
		return true;
	}
	CArray<const CSyntParadigm*> paradigms;
	CSyntParadigm::FindParadigmsForClass(*proform.Class, proform.GetEntryInParent().SurfaceSlotRef,
	                                     proform.Parent->GrammarValue, paradigms);
	return std::ranges::any_of(paradigms,
	                           [&](const CSyntParadigm* paradigm) { return tryProformParadigm(link, *paradigm); });
}

// Null if it doesn't fit the place.
std::unique_ptr<CSynthesisModel> CControlSynthesizer::TryCurrentProformModel(const CNonTreeLinkTemplate& link)
{
	const CConstituent& proform = *link.Proform;
	const CConstituent& parent = *proform.Parent;
	const CSurfaceSlotInstance* const slot = proform.GetEntryInParent().SurfaceSlotRef;
	// The trial narrows a clone, so the proform's own model stays as it was if the clone doesn't
	// fit.
	std::unique_ptr<CSynthesisModel> model = synthesizer().CloneModelWithGrammarValue(*proform.Model);
	if (model == nullptr)
		return nullptr;
	CControlSynthesisItem item(link, nullptr, slot, parent.Model);
	item.ProformModel = model.get();
	// For an improper link, or a controller in an earlier sentence, the slot kinds are checked
	// without a controller.
	const bool sharesChildren = !link.IsImproperLink && !link.IsMarked;
	const bool fits = RestrictBySlotKinds(item, sharesChildren ? link.Controller : nullptr) &&
	                  (slot == nullptr || model->ApplyRequiredFillingRule(*slot, parent.GrammarValue));
	return fits ? std::move(model) : nullptr;
}

// On success the proform has a model of the paradigm, and the proforms that it controls have theirs.
bool CControlSynthesizer::tryProformParadigm(const CNonTreeLinkTemplate& link, const CSyntParadigm& paradigm)
{
	CConstituent& proform = *link.Proform;
	CConstituent& parent = *proform.Parent;
	std::unique_ptr<CSynthesisModel> model =
		proform.Model->CloneWithParadigm(paradigm, CSynthesisModel::TProform::Never);
	if (model == nullptr || !model->SetInvariantGrammarValue(proform.Model->InvariantGrammarValue))
		return false;
	// Propagation works on a copy of the parent's model. On failure the copy is dropped; on
	// success only its grammar value is carried over to the parent.
	CSynthesisModel parentModel = *parent.Model;
	CControlSynthesisItem item(link, nullptr, proform.GetEntryInParent().SurfaceSlotRef, &parentModel);
	item.ProformModel = model.get();
	if (!PropagateToFixedPoint(item))
		return false;

	// The node takes over the model, while the item keeps pointing at the same object, which
	// applyChildItems still needs.
	proform.SetModel(model.release());
	parent.GrammarValue.Intersect(parentModel.GrammarValue);
	applyChildItems(item);
	return true;
}
