// What a node of the tree of meanings says of its synthesis model.

#include "semantics/structure/Constituent.h"
#include "synthesis/models/SynthesisModel.h"

void CConstituent::SetModel(CSynthesisModel* model)
{
	// The former model isn't freed here, so whoever replaces it must see to its ownership. Without
	// a model the value is cleared, but the proform mark stays as it was.
	Model = model;
	GrammarValue = model != nullptr ? model->GrammarValue : CGrammarValueSet();
	if (model != nullptr)
		IsSubstitutedProform = model->IsProform();
}

const CSyntParadigm& CConstituent::GetModelParadigm() const { return *Model->SyntParadigm; }

const CLexeme* CConstituent::GetBestLexeme() const
{
	Verify(Model != nullptr, "a constituent without a model");
	// A lone lexeme is returned without asking whether it is compatible.
	if (Model->Lexemes.size() == 1)
		return Model->Lexemes.front();
	const CLexeme* best = nullptr;
	CQuality bestQuality = ImpossibleQuality;
	for (const CLexeme* const lexeme : Model->Lexemes) {
		if (!Model->IsLexemeCompatible(*lexeme))
			continue;
		const CQuality quality = Model->CalculateLexemeFrequencyQuality(*lexeme);
		// Of equally frequent lexemes the first wins. The result is null if no lexeme is
		// compatible or none is better than impossible.
		if (quality > bestQuality) {
			best = lexeme;
			bestQuality = quality;
		}
	}
	return best;
}

bool CConstituent::IsSubtreeTriviallyModelled() const
{
	// One node that needs a word of its own makes the whole subtree non-trivial; a node without
	// children is judged by itself.
	const bool needsNoWord = IsSubstitutedProform ||
	                         (Model != nullptr && (Model->IsProform() || Model->RequiredFillingRuleVariant != nullptr));
	return needsNoWord && std::ranges::all_of(Children, [](const CConstituentChild& entry) {
			   return entry.Child->IsSubtreeTriviallyModelled();
		   });
}

void CConstituent::GetFreeModelSurfaceSlots(CSurfaceSlotTypes types,
                                            CArray<const CSurfaceSlotInstance*>& instances) const
{
	instances.clear();
	if (Model == nullptr)
		return;
	Model->CollectSlotInstances(types, instances);
	// A slot stays free only if it can coexist with the slots of all children; children without a
	// slot block nothing.
	std::erase_if(instances, [this](const CSurfaceSlotInstance* instance) {
		return std::ranges::any_of(Children, [instance](const CConstituentChild& entry) {
			return entry.SurfaceSlotRef != nullptr && !instance->CanCoexistWith(*entry.SurfaceSlotRef);
		});
	});
}
