// A word that takes the classes of its controller takes their government too. Its children were attached without that,
// so their slots get the instances of the new model: one node for each combination that suits them.

#include "syntax/trees/SyntacticStructureBuilder.h"

namespace {

// The limit is checked before each variant is tried, against the one list that all levels of the
// recursion share. Combinations beyond it are dropped without an error.
constexpr int MaxSlotVariantNodes = 100;

// Switches off the instances that some filler doesn't fit. False when a slot, or its level, has nothing left.
bool dropSlotVariantsUnfitForFillers(CPreciseModel& model, const CLexicalSlotEntry& entry)
{
	// The entry's list isn't shortened here: an unfit instance loses its forms in the model, and
	// NarrowGrammarValueBySlotVariants thins the list by its own test. A sole instance that
	// doesn't fit fails before the model is touched.
	for (const CSurfaceSlotInstance* const variant : entry.SlotVariants) {
		const auto fits = [&](const CPreciseConstituent* filler) {
			return variant->CheckFillerGrammarValue(filler->GrammarValue, model.GrammarValue);
		};
		if (!std::ranges::all_of(entry.Fillers, fits) &&
		    (entry.SlotVariants.size() == 1 || !model.RemoveFormsWithInstance(*variant)))
			return false;
	}
	return true;
}

// Keeps the instances in which all fillers agree with the value, and narrows it to them.
bool NarrowGrammarValueBySlotVariants(CGrammarValueSet& value, CLexicalSlotEntry& entry)
{
	CGrammarValueSet united;
	// Each instance starts from the incoming value and is narrowed by all fillers in turn. The
	// results are united because any surviving instance may still be chosen: if one leaves {a} and
	// another {b}, the value becomes {a, b}.
	std::erase_if(entry.SlotVariants, [&](const CSurfaceSlotInstance* variant) {
		CGrammarValueSet narrowed = value;
		for (const CPreciseConstituent* const filler : entry.Fillers) {
			if (!variant->FilterParentGrammarValueByFiller(filler->GrammarValue, narrowed))
				return true;
		}
		united.Unite(narrowed);
		return false;
	});
	// This also covers the case that no instance survived. The caller's value is then left as it
	// was.
	if (united.IsNull())
		return false;
	value = std::move(united);
	return true;
}

bool FilterLexicalSlotVariants(CPreciseModel& model, CLexicalSlotEntries& slots)
{
	// One value passes through all slots, so each slot is judged by what the earlier ones left.
	// The model gets it only at the end.
	CGrammarValueSet value = model.GrammarValue;
	for (CLexicalSlotEntry& entry : std::views::values(slots)) {
		if (!dropSlotVariantsUnfitForFillers(model, entry) || !NarrowGrammarValueBySlotVariants(value, entry))
			return false;
		entry.Chosen = 0;
	}
	return model.IntersectGrammarValue(value);
}

CLexicalSlotEntries::iterator findSlotWithChoice(CLexicalSlotEntries::iterator from, CLexicalSlotEntries& slots)
{
	return std::ranges::find_if(from, slots.end(),
	                            [](const auto& slot) { return slot.second.SlotVariants.size() > 1; });
}

// Narrows the model in place and may leave it half narrowed on failure, so it must be given a copy
// that can be thrown away.
bool narrowToChosenSlotVariant(CPreciseModel& model, const CLexicalSlotEntry& entry)
{
	const CSurfaceSlotInstance& variant = *entry.SlotVariants[entry.Chosen];
	if (!model.KeepFormsWithInstance(variant))
		return false;
	if (variant.GetSlot().GetType() == TSurfaceSlotType::Lexical) {
		CArray<const CSemanticClass*> classes;
		for (const CPreciseConstituent* const filler : entry.Fillers) {
			filler->PreciseModel->GetLexicalClassesInSet(filler->LexicalClasses, classes);
			if (!model.FilterFormsByFiller(variant, classes))
				return false;
		}
	}
	return model.MakeConsistent();
}

} // namespace

bool CSyntacticStructureBuilder::isLexicalSyntactic(const CSurfaceSlotInstance& slot, const CGrammarValueSet& value)
{
	return value.GetCategoryTable().GetRun(slot.GetSlot().GetCategory()).GetKind() ==
	       TGrammarCategoryKind::LexicalSyntactic;
}

// Fillers come from three sources: the children of the source node, proforms of its empty proform
// links, and the constituents that the hypothesis puts in. All must be registered before
// filtering, since an instance has to suit every filler of its slot.
bool CSyntacticStructureBuilder::buildDerivedNodes(CNodeVariantList& nodes, const CNodeRequest& request,
                                                   CPreciseModel& model)
{
	const CPreciseConstituent& source = *request.Key.Constituent;
	CLexicalSlotEntries slots;
	for (const CPreciseChildSlot& slot : source.Children) {
		if (!RegisterLexicalSlotFiller(*slot.SurfaceSlot, model, slots, slot.Child()))
			return false;
	}
	for (const CBaseNonTreeLink* const link : getEmptyProformLinks(source)) {
		if (!RegisterLexicalSlotFiller(*link->ProformSlot, model, slots, *link->Proform))
			return false;
	}
	for (const CSubstitutedPreciseConstituentExt& filler : request.Hypothesis) {
		if (!RegisterLexicalSlotFiller(*filler.ParentSlot, model, slots, *filler.Constituent))
			return false;
	}
	return FilterLexicalSlotVariants(model, slots) && BuildNodesWithSlotVariants(nodes, request, model, slots);
}

bool CSyntacticStructureBuilder::RegisterLexicalSlotFiller(const CSurfaceSlotInstance& slot, const CPreciseModel& model,
                                                           CLexicalSlotEntries& slots, CPreciseConstituent& filler)
{
	if (!isLexicalSyntactic(slot, model.GrammarValue))
		return true;
	// Fillers with the same slot number share an entry, and the first of them fetches the
	// instances. If the model has none for the slot, the whole node is given up.
	CLexicalSlotEntry& entry = slots[slot.GetSlotNumber()];
	if (entry.SlotVariants.empty())
		model.GetSlotVariantsOf(slot.GetSlotNumber(), entry.SlotVariants);
	entry.Fillers.push_back(&filler);
	return !entry.SlotVariants.empty();
}

bool CSyntacticStructureBuilder::BuildNodesWithSlotVariants(CNodeVariantList& nodes, const CNodeRequest& request,
                                                            const CPreciseModel& model, CLexicalSlotEntries& slots)
{
	const CLexicalSlotEntries::iterator first = findSlotWithChoice(slots.begin(), slots);
	// With no slot left to choose for, Chosen is 0 everywhere and the model needs no further
	// narrowing.
	if (first == slots.end())
		return BuildOneNode(nodes, request, model, slots);

	// The nodes of earlier hypotheses don't count towards the limit.
	CNodeVariantList built;
	EnumerateSlotVariants(built, request, model, slots, first);
	for (CPreciseConstituent* const node : built)
		nodes.push_back(node);
	return !built.empty();
}

// Fixes one slot per level and recurses to the next that has a choice. Slots with 2, 1 and 3
// instances give at most 2 * 3 = 6 combinations; the middle one is skipped and keeps its Chosen of
// 0.
void CSyntacticStructureBuilder::EnumerateSlotVariants(CNodeVariantList& nodes, const CNodeRequest& request,
                                                       const CPreciseModel& model, CLexicalSlotEntries& slots,
                                                       CLexicalSlotEntries::iterator entry)
{
	const CLexicalSlotEntries::iterator next = findSlotWithChoice(std::ranges::next(entry), slots);
	CLexicalSlotEntry& slot = entry->second;
	for (int variant = 0; variant < std::ssize(slot.SlotVariants) && nodes.size() < MaxSlotVariantNodes; ++variant) {
		slot.Chosen = variant;
		// A fresh copy for each variant keeps the narrowing for one from spoiling the next. It
		// ends with the iteration, so a node is built on the result of copyModel instead.
		CPreciseModel narrowed = model;
		if (!narrowToChosenSlotVariant(narrowed, slot))
			continue;
		if (next == slots.end())
			BuildOneNode(nodes, request, copyModel(narrowed), slots);
		else
			EnumerateSlotVariants(nodes, request, narrowed, slots, next);
	}
}
