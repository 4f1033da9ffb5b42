/*
 * Makes the target language's copy of a tree of meanings. The tree is cloned into the target
 * dictionary and gets copies of the links; then proforms are bound to what the left context holds,
 * and the requests of the analysis come last, so that they prevail over a class set by that
 * binding.
 */
#include "semantics/translations/SemanticStructureTranslator.h"

#include "dictionary/words/SemanticClass.h"
#include "semantics/analysis/LeftContext.h"

// A pronoun is as male or as short as what it stands for in the target language.
static void bindToEarlierTranslations(CSemanticStructure& structure, const CLeftContext& leftContext)
{
	// The predicate also updates the links that it keeps. The controller is still a source node
	// here, and its ID leads to the target one; without such a node the link goes and the proform
	// keeps its cloned class.
	std::erase_if(structure.ExternalNonTreeLinks, [&](CSemanticStructureExternalNonTreeLink& link) {
		const CConstituent* const controller = leftContext.FindTargetConstituent(link.Controller->ID);
		if (controller == nullptr)
			return true;
		link.Controller = controller;
		link.Proform->ChangeClass(controller->Class);
		return false;
	});
}

static void ReattachWithSurfaceSlot(CConstituent& node, std::uint16_t surfaceSlot)
{
	CConstituent& parent = *node.Parent;
	// A copy, taken before the removal, because the invariant and the source slot are needed again
	// for the insertion.
	const CConstituentChild entry = node.GetEntryInParent();
	parent.RemoveChildAt(node.GetIndexInParent());
	parent.InsertChildBySlotNumber(node, UndefinedSemanticSlot, surfaceSlot, entry.SurfaceSlotInvariant,
	                               entry.SourceSurfaceSlot);
}

// What the target lacks, and a slot for the root, can't be had. There a node stays in its place: with no slot at all it
// would lose its role, and the sentence its grammar.
static void ApplyTranslationOverrides(CConstituent& root, const CRuleTranslations& requests)
{
	if (requests.empty())
		return;
	CConstituentIdMap nodes;
	root.AddSubtreeToIdMap(nodes);
	const CSemanticDictionary& target = root.GetDictionary();
	// A node may have several requests. They are applied in turn, so of two classes the later one
	// stays.
	for (const auto& [id, request] : requests) {
		const auto found = nodes.find(id);
		if (found == nodes.end())
			continue;
		CConstituent& node = *found->second;
		std::int32_t semanticClass = UndefinedClass;
		std::uint16_t slot = UndefinedSurfaceSlot;
		if (request.Kind == CRuleTranslation::TKind::SemanticClass &&
		    target.GetClassByTarvikId(request.Value, semanticClass))
			node.SetClass(target.GetClass(semanticClass));
		else if (request.Kind == CRuleTranslation::TKind::SurfaceSlot && node.Parent != nullptr &&
		         target.FindSurfaceSlotByTarvikId(request.Value, slot))
			ReattachWithSurfaceSlot(node, slot);
	}
}

CSemanticStructure& TranslateSemanticStructure(const CSemanticStructure& source, const CSemanticDictionary& target,
                                               const CLeftContext& leftContext, const CAnalysisTranslations* requests)
{
	CSemanticStructure& structure = *new CSemanticStructure;
	structure.Root = source.Root->CloneTreeIntoDictionary(target);
	source.CopyLinksTo(structure);
	const auto isEntityLink = [](const auto& link) { return link.Type == TNonTreeLinkType::AnaphoricEntity; };
	// Entity links have to go before the binding, or their proforms would take the class of the
	// controller as well.
	std::erase_if(structure.ExternalNonTreeLinks, isEntityLink);
	std::erase_if(structure.NonTreeLinks, isEntityLink);
	bindToEarlierTranslations(structure, leftContext);
	if (requests != nullptr)
		ApplyTranslationOverrides(*structure.Root, requests->RuleTranslations);
	Verify(structure.AreLinksValid(), "translation has broken the links of a structure");
	return structure;
}
