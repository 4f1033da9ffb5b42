/*
 * Writes the links that join constituents across the tree, and tells the external context what
 * later sentences may refer to. Variants are collected by identity first, since in alternatives
 * mode each end of a link is looked up among them. An inner link then gets its proform and
 * controller from the exported constituents, while an external link takes its controller from the
 * context as a GUID and an ID. Antecedents are registered last, when the exported sentence has its
 * GUID and its constituents have their IDs.
 */
#include "results/export/ExternalContext.h"
#include "results/export/SentenceWriter.h"
#include "semantics/structure/SemanticStructure.h"
#include "syntax/trees/PreciseAnalysisResult.h"

// --- The ends of links

void CSentenceWriter::CollectIdentityVariants(const CSyntacticStructure& structure,
                                              std::span<CPreciseConstituent* const> roots)
{
	const auto watch = [this](const CPreciseConstituent* end) {
		Verify(end != nullptr, "a link lacks an end");
		// The subscript is there for its side effect: it makes an entry for the identity, even if
		// no variant ever joins it. In alternatives mode findExportedVariants dereferences that
		// entry without a check, so both ends of each link must be entered here.
		variantsByIdentity[end->OriginalConstituent];
	};
	for (const CPreciseNonTreeLink* const link : structure.NonTreeLinks) {
		watch(link->Proform);
		watch(link->Controller);
	}
	// The controller is not watched: it lies in another sentence, and exportExternalLink finds it
	// by ID in the external context.
	for (const CPreciseExternalNonTreeLink* const link : structure.ExternalNonTreeLinks)
		watch(link->Proform);

	CPreciseConstituentSet visited;
	for (CPreciseConstituent* const tree : roots)
		CollectWithOriginals(*tree, variantsByIdentity, visited);
}

// Exactly one in a tree. A graph may have several, or none that was good enough.
CArray<CSemanticConstituentImpl*> CSentenceWriter::findExportedVariants(const CPreciseConstituent* end) const
{
	// In a tree the end itself is the key, and its absence is an error. In a graph the key is its
	// identity, and variants that were not exported are passed over: of three variants with two
	// exported, two come back.
	if (!isAlternativesMode()) {
		CSemanticConstituentImpl* const* const exported = semanticConstituentByPrecise.Find(end);
		Verify(exported != nullptr, "an end of a link is not in the tree");
		return {*exported};
	}
	CArray<CSemanticConstituentImpl*> found;
	for (const CPreciseConstituent* const variant : *variantsByIdentity.Find(end->OriginalConstituent)) {
		if (CSemanticConstituentImpl* const* const exported = semanticConstituentByPrecise.Find(variant))
			found.push_back(*exported);
	}
	return found;
}

// --- Links

// False when its proform is not in the sentence.
bool CSentenceWriter::FillNonTreeLinkBase(const CBaseNonTreeLink& precise, CSemanticNonTreeLinkBaseImpl& link,
                                          int structure) const
{
	Verify(precise.Model != nullptr, "a link without a model");
	link.InitFromModel(*precise.Model);
	link.StructureNumbers.Add(structure);
	for (CSemanticConstituentImpl* const proform : findExportedVariants(precise.Proform))
		link.AddProformVariant(*proform);
	// Can be empty in alternatives mode only, since in a tree findExportedVariants returns one
	// constituent or fails.
	return !link.GetProformVariants().empty();
}

static bool haveSameController(const CSemanticNonTreeLinkImpl& first, const CSemanticNonTreeLinkImpl& second)
{
	return first.GetControllerVariants() == second.GetControllerVariants();
}

// The overloads let mergeIntoEqualLink serve both kinds of link. An ID is given within one
// sentence, so it names a controller only together with the GUID.
static bool haveSameController(const CSemanticExternalNonTreeLinkImpl& first,
                               const CSemanticExternalNonTreeLinkImpl& second)
{
	return first.ControllerConstituentId == second.ControllerConstituentId &&
	       first.ControllerSentenceGuid == second.ControllerSentenceGuid;
}

// False when no equal link is there to take its structures.
template <class TLink>
static bool mergeIntoEqualLink(const TLink& link, const CSemanticSentenceImpl::CObjects<TLink>& links)
{
	// If structures 0 and 2 hold equal links, the sentence keeps the first one with both numbers,
	// and the caller drops the second.
	const auto equal = std::ranges::find_if(links, [&](const std::unique_ptr<TLink>& known) {
		return known->IsEqual(link) && haveSameController(*known, link);
	});
	if (equal == links.end())
		return false;
	(*equal)->MergeStructureNumbers(link);
	return true;
}

void CSentenceWriter::ExportNonTreeLink(const CPreciseNonTreeLink& precise, int structure)
{
	// The link stays local until both ends are found, so an early return leaves nothing half
	// filled in the sentence.
	auto link = std::make_unique<CSemanticNonTreeLinkImpl>();
	if (!FillNonTreeLinkBase(precise, *link, structure))
		return;
	link->IsImproper = precise.IsImproperLink;
	for (CSemanticConstituentImpl* const controller : findExportedVariants(precise.Controller))
		link->AddControllerVariant(*controller);
	if (link->GetControllerVariants().empty())
		return;
	// The merge only reads the link, so it can still be moved into the sentence when no equal one
	// is found.
	if (!isAlternativesMode() || !mergeIntoEqualLink(*link, sentence->NonTreeLinks))
		sentence->NonTreeLinks.push_back(std::move(link));
}

void CSentenceWriter::exportExternalLink(const CPreciseExternalNonTreeLink& precise, int structure)
{
	const CExternalContext::CAntecedent* const antecedent =
		settings.ExternalContext != nullptr ? settings.ExternalContext->FindAntecedent(precise.Controller->ID)
											: nullptr;
	// Without a context, or with a controller that the context doesn't know, the link is left out
	// silently.
	if (antecedent == nullptr)
		return;
	auto link = std::make_unique<CSemanticExternalNonTreeLinkImpl>();
	if (!FillNonTreeLinkBase(precise, *link, structure))
		return;
	link->ControllerSentenceGuid = std::u16string_view(antecedent->SentenceGuid);
	link->ControllerConstituentId = antecedent->ConstituentId;
	if (!isAlternativesMode() || !mergeIntoEqualLink(*link, sentence->ExternalNonTreeLinks))
		sentence->ExternalNonTreeLinks.push_back(std::move(link));
}

// --- For the sentences that follow

void CSentenceWriter::RegisterAntecedents(const PreciseAnalysisResult& result) const
{
	if (settings.ExternalContext == nullptr)
		return;
	CExternalContext& context = *settings.ExternalContext;
	Verify(result.SemanticStructure != nullptr, "antecedents in a sentence without semantic analysis");
	const CSemanticStructure& meaning = *result.SemanticStructure;

	// Nodes are entered under the same kind of ID by which exportExternalLink asks for a
	// controller. Those whose source constituent was not exported are skipped.
	meaning.Root->ForEachInSubtree([&](const CConstituent& node) {
		if (const auto* const exported = semanticConstituentByPrecise.Find(node.SourceConstituent))
			context.AddAntecedent(node.ID, sentence->GetGuid(), (*exported)->Id);
	});
	// The relation is entered in both directions, so that the head leads to the conjunct and the
	// conjunct to the head.
	for (const CSemanticStructureConjunctionLink& link : meaning.ConjunctionLinks) {
		const CConstituent& head = meaning.GetConjunctionChainHead(*link.Conjunct);
		context.AddRelatedNode(head.ID, link.Conjunct->ID);
		context.AddRelatedNode(link.Conjunct->ID, head.ID);
	}
}
