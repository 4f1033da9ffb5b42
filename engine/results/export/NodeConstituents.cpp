/*
 * Completes the non-tree links of an exported sentence by looking up the constituents at their
 * ends, and separately collects the ids of the agreement variants that fit a slot.
 */
#include "results/export/NodeConstituents.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/AgreementRule.h"
#include "semantics/structure/SemanticStructure.h"

void CNodeConstituents::AddNonTreeLink(std::unique_ptr<CSemanticNonTreeLinkImpl> link,
                                       const CSemanticStructureNonTreeLink& source,
                                       CSemanticSentenceImpl& sentence) const
{
	link->StructureNumbers.Add(0);
	link->IsImproper = source.IsImproperLink;
	// Both ends are looked up before the sentence takes the link, so a missing one fails first.
	link->AddProformVariant(Get(source.Proform));
	link->AddControllerVariant(Get(source.Controller));
	sentence.NonTreeLinks.push_back(std::move(link));
}

void AddAgreementVariants(const CSurfaceSlot& slot, const CGrammarValueSet& parent, const CGrammarValueSet& filler,
                          CCompactIdSet& ids)
{
	// Without a rule the ids stay as they were.
	const CAgreementRule* const rule = slot.GetAgreementRule();
	if (rule == nullptr)
		return;
	CArray<const CAgreementRuleVariant*> variants;
	rule->CollectAgreeingVariants(variants, parent, filler);
	for (const CAgreementRuleVariant* const variant : variants)
		ids.Add(GetObjectId(variant, variant));
}
