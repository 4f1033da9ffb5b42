// What a translation would do to a tree, which stays as it is. Groups of translations are made by this in the analysis
// of a sentence, long before synthesis applies one.

#include "dictionary/expressions/Collocation.h"
#include "semantics/structure/LinkedConstituents.h"
#include "semantics/structure/SemanticStructure.h"
#include "semantics/translations/Translation.h"
#include "semantics/translations/TranslationCoverage.h"
#include "synthesis/collocations/CollocationVariantMatcher.h"

namespace {

// Null for an item without classes; FindCoveredConstituents then does not follow the links of its
// words.
const CSemanticClass* findFirstClass(const CCollocationItem& item)
{
	const CItemRestriction classes = item.GetClasses();
	return classes.Count() != 0 ? CSemanticDictionary::Of(&item).GetClass(*classes.begin()) : nullptr;
}

void coverWords(const CConstituentIdMap& nodes, const CCollocationVariant& variant, CTranslationCoverages& coverages)
{
	// An item matched by two words gives two entries with the same target item and class.
	for (const CCollocationVariant::CItemPair& pair : variant.ItemMatches) {
		for (const CItemMatchVariant& word : pair.Source->Variants)
			coverages.push_back(
				{&GetConstituentById(nodes, word.ConstituentID), pair.Target, findFirstClass(*pair.Target)});
	}
	for (CConstituent* const dropped : variant.DroppedConstituents)
		coverages.push_back({.Constituent = dropped, .IsDropped = true});
}

// The nodes get what the covered one does, unless they are covered themselves.
void coverLinked(CTranslationCoverage covered, std::span<CConstituent* const> linked,
                 bool CTranslationCoverage::*reason, CTranslationCoverages& coverages)
{
	for (CConstituent* const node : linked) {
		// An entry made through a link does not count, so a node linked to two words gets two
		// entries. A dropped node does count and gets no further one.
		const auto coversItself = [&](const CTranslationCoverage& known) {
			return known.Constituent == node && !known.IsLinked && !known.IsLinkedToRoot;
		};
		if (std::ranges::any_of(coverages, coversItself))
			continue;
		// The reference holds only until the next entry is added, since growing may move the
		// array.
		CTranslationCoverage& added = coverages.emplace_back(covered);
		added.Constituent = node;
		added.*reason = true;
	}
}

} // namespace

CConstituent* FindCoveredConstituents(const CSemanticStructure& structure, const CConstituentIdMap& nodes,
                                      const CTranslation& translation, CTranslationCoverages& coverages)
{
	// Cleared before the first way out, so a null answer comes with an empty list.
	coverages.clear();
	CConstituent& node = GetConstituentById(nodes, translation.GetConstituentID());
	CCollocationVariant variant;
	if (!CCollocationVariantMatcher(structure, nodes, node, translation)
	         .EvaluateVariant(variant, CCollocationVariantMatcher::TPurpose::Choice))
		return nullptr;
	coverWords(nodes, variant, coverages);
	const CTranslationCoverage root = {&node, translation.GetTargetItem(), translation.GetTargetClass()};
	coverages.push_back(root);

	// coverLinked appends to the coverages, so the loop needs a copy. The root is in it too and is
	// treated like the other words.
	const CTranslationCoverages words = coverages;
	CArray<CConstituent*> linked;
	for (const CTranslationCoverage& word : words) {
		if (word.IsDropped || word.Class == nullptr)
			continue;
		linked.clear();
		CollectLinkedProforms(structure, *word.Constituent, linked);
		CollectLinkedControllers(structure, *word.Constituent, linked);
		coverLinked(word, linked, &CTranslationCoverage::IsLinked, coverages);
	}
	// This is done even if the root has no class. If it has one, its proforms have been through
	// the loop already and get a second entry here, marked as linked to the root.
	linked.clear();
	CollectLinkedProforms(structure, node, linked);
	coverLinked(root, linked, &CTranslationCoverage::IsLinkedToRoot, coverages);
	return GetGroupAnchor(coverages);
}
