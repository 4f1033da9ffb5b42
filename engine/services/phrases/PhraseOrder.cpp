// The order of words. Terms of the dictionary tell where theirs stand.

#include "dictionary/expressions/Collocation.h"
#include "semantics/translations/Translation.h"
#include "services/phrases/NormalFormSynthesizerStructureTransformer.h"
#include "synthesis/word_order/OrderSynthesizer.h"

using CTransformer = CNormalFormSynthesizerStructureTransformer;

// The term that an item is the root of; none for any other number that a host may give.
static const CCollocation* findTermOfRootItem(const CSemanticDictionary& dictionary, TObjectId item)
{
	// An identifier counts the words of the dictionary, and the root item stands right behind its collocation.
	const auto id = static_cast<TObjectId>(static_cast<std::uint32_t>(item) - sizeof(CCollocation) / 4);
	if (dictionary.GetObjectTarvikId(id) == -1)
		return nullptr;
	const auto* const collocation = ResolveObjectId<CCollocation>(&dictionary.Header(), id);
	return collocation->GetKind() == CCollocation::TKind::Term ? collocation : nullptr;
}

void CTransformer::AddTermTranslations(CConstituent& node) const
{
	if (const CSourceConstituent* const source = SourceConstituentMap.Find(&node)) {
		for (const TObjectId item : source->Client->CollocationObjects) {
			const CCollocation* const term = findTermOfRootItem(Dictionary, item);
			if (term == nullptr)
				continue;
			auto translation = std::make_unique<CTranslation>(node.ID, *node.Class);
			translation->SetTargetItem(term->GetRootItem());
			attachTranslation(node, std::move(translation));
		}
	}
	for (const CConstituentChild& entry : node.Children)
		AddTermTranslations(*entry.Child);
}

// The words below take their parts in it.
void CTransformer::attachTranslation(CConstituent& node, std::unique_ptr<CTranslation> owned) const
{
	CTranslation& translation = *owned;
	node.Translations.insert(FindTranslationInsertPosition(translation, node.Translations), owned.release());
	int number = 0;
	for (const CCollocationItem& item : translation.GetTargetItem()->GetChildren()) {
		const auto standsForItem = [&](const CConstituentChild& entry) {
			const CSourceConstituent* const source = SourceConstituentMap.Find(entry.Child);
			return source != nullptr &&
			       std::ranges::count(source->Client->CollocationObjects, GetObjectId(&item, &item)) > 0;
		};
		const auto entry = std::ranges::find_if(node.Children, standsForItem);
		if (entry != node.Children.end())
			attachTranslation(*entry->Child, translation.DeriveForTargetItem(item, number));
		++number;
	}
}

// Whether the pipeline has added a word to the subtree.
bool CTransformer::IsSubtreeOutsideMap(const CConstituent& node) const
{
	return !SourceConstituentMap.contains(&node) ||
	       std::ranges::any_of(node.Children,
	                           [this](const CConstituentChild& entry) { return IsSubtreeOutsideMap(*entry.Child); });
}

void CTransformer::SynthesizeLinearOrder(CConstituent& node)
{
	for (const CConstituentChild& entry : node.Children)
		SynthesizeLinearOrder(*entry.Child);
	COrderSynthesizer(node, Target, COrderSynthesizer::TSharedChildren::KeepSide)
		.SynthesizeOrder(COrderSynthesizer::TOutcome::Arranged, COrderSynthesizer::TSearch::Thorough);
}

// What is still open in the form of a word is as the host has it, if that is possible.
void CTransformer::SoftFilterMorphologyGrammemes(CConstituent& node) const
{
	for (const CConstituentChild& entry : node.Children)
		SoftFilterMorphologyGrammemes(*entry.Child);
	const CSourceConstituent* const source = SourceConstituentMap.Find(&node);
	if (source == nullptr)
		return;
	CGrammarValueSet& value = node.GrammarValue;
	for (const TGrammarCategory category : value.GetCategoryTable().GetFormCategories()) {
		if (!value.HasSingleValueInCategory(category) && value.CategoriesIntersect(category, source->GrammarValue))
			value.IntersectCategory(category, source->GrammarValue);
	}
}
