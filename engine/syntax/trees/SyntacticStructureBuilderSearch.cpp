#include "syntax/trees/SyntacticStructureBuilder.h"

#include "context/EngineContext.h"
#include "semantics/analysis/PreciseValueFilter.h"
#include "syntax/collocations/BracketChecks.h"
#include "syntax/collocations/PreciseCollocationChecker.h"
#include "syntax/coordination/ConjunctionChainsGenerator.h"
#include "syntax/ellipsis/ElliptedConstituentHypothesesGenerator.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/trees/SyntacticStructure.h"
#include "syntax/trees/TextMarkupChecker.h"

namespace {

constexpr int MaxEllipsisAttempts = 33;
constexpr int MaxChainSetsForOneBase = 8;
// A tree that loses as much by its idioms is given up.
constexpr CQuality FatalRootVariantLoss = CQuality::FromReal(-50);

bool HasSingleFillers(const CPreciseConstituent& constituent)
{
	return std::ranges::all_of(constituent.Children, [](const CPreciseChildSlot& slot) {
		return slot.Head().Next == nullptr && HasSingleFillers(slot.Child());
	});
}

// A copy of the whole family, in which parents share their children as they do in the source.
CPreciseConstituent* copyFamily(const CPreciseConstituent& source, CPreciseConstituentMap<CPreciseConstituent*>& copies)
{
	if (CPreciseConstituent* const* const known = copies.Find(&source))
		return *known;
	CPreciseConstituent* const copy =
		CPreciseConstituent::ConstructCopy(source, CPreciseConstituent::TFillerLists::Duplicated);
	for (CPreciseChildSlot& slot : copy->Children) {
		for (CPreciseFillerLink& link : slot.Fillers())
			link.Child = copyFamily(*link.Child, copies);
	}
	return copies.Add(&source, copy);
}

bool hasCoordinatedChildren(const CPreciseConstituent& root)
{
	CArray<CAdjacentChildrenLink> links;
	root.CollectLinksBetweenAdjacentChildren(links);
	return !links.empty();
}

} // namespace

bool CSyntacticStructureBuilder::BuildStructures()
{
	if ((IsEmergency || CheckTreeConstraints(Root, nullptr)) && PropagateLinkGrammarValues())
		searchStructures();
	Clear();
	return !AcceptedStructures.empty();
}

// --- The final tree

void CSyntacticStructureBuilder::searchStructures()
{
	CalculateTreeCapitalizations({.Mode = getCheckMode(), .AdmittedConstructions = {}}, Root, Capitalizations);
	SubtreeLinks.emplace(Root, RequiredFillers, LinkSet, NodesOfTree->KnownLinks);
	const CNodeVariantList& roots = GetNodeVariants(Root, nullptr, nullptr, nullptr);

	// The search changes its trees, and other sets of links need the nodes as they are.
	if (roots.size() == 1 && HasSingleFillers(*roots[0])) {
		CPreciseConstituent* const tree = roots[0]->CloneSubtree();
		searchOverFinalTree(*tree);
		tree->DeleteSubtree();
		return;
	}
	CPreciseConstituentMap<CPreciseConstituent*> copies;
	CPreciseConstituents variants;
	for (const CPreciseConstituent* const root : roots)
		variants.push_back(copyFamily(*root, copies));
	if (SelectRootVariant(variants)) {
		CPreciseConstituent* const best = variants[0]->CloneSubtree();
		searchOverFinalTree(*best);
		best->DeleteSubtree();
	}
	DeletePreciseConstituentTrees(variants);
}

// Brings the best variant to the front, now that idioms can be told from what only looks like them.
bool CSyntacticStructureBuilder::SelectRootVariant(CPreciseConstituents& variants) const
{
	if (variants.empty())
		return false;
	const CQuality before = variants[0]->BestSubtreeQuality;

	CPreciseCollocationChecker collocations(variants[0]->GetQualityCalculator());
	collocations.SyntacticMode = true;
	collocations.DoCheckIdiomClasses = true;
	collocations.NonTreeLinks = LinkSet.Links;
	collocations.CheckGraph(variants);
	if (collocations.FailedConstituents.empty() && !collocations.IsChanged)
		return true;
	for (CPreciseConstituent* const failed : collocations.FailedConstituents)
		failed->ProperQuality.Add(TProperComponent::NonTreeEstimate, FailureQuality);

	CPreciseConstituentSet visited;
	for (CPreciseConstituent* const variant : variants)
		PrepareFillerVariantsRecursively(*variant, visited, TConjunctRating::ByClasses);
	std::ranges::stable_sort(variants, std::greater(), &CPreciseConstituent::BestSubtreeQuality);
	return IsEmergency || variants[0]->BestSubtreeQuality - before > FatalRootVariantLoss;
}

bool CSyntacticStructureBuilder::CheckConjunctAgreement(CPreciseConstituent& constituent) const
{
	for (const CPreciseChildSlot& slot : constituent.Children) {
		if (!CheckConjunctAgreement(slot.Child()))
			return false;
	}
	for (int pair = 0; pair < constituent.ChildCount(); ++pair) {
		if (constituent.Children[pair].HasConjunctionWithNext() && !constituent.ApplyConjunctsAgreement(pair) &&
		    !IsEmergency)
			return false;
	}
	return true;
}

// What all structures have in common is done once, on one that is only copied.
void CSyntacticStructureBuilder::searchOverFinalTree(CPreciseConstituent& finalRoot)
{
	if (!CheckConjunctAgreement(finalRoot))
		return;

	CSyntacticStructure initial(finalRoot);
	initial.IsEmergencySentence = IsEmergency;
	initial.OriginalTree = &Root;
	initial.OriginalNonTreeLinkSet = LinkSet.Hypothesis;
	initial.SetLinks(LinkSet);
	initial.RebindLinks();
	Verify(initial.CheckLinks(), "the links of a structure don't fit its tree");

	if (RebuildLinkedModels(initial) && harmoniseClassChains(initial)) {
		const CQuality forEachDependent = finalRoot.GetQualityCalculator().Parameters().LeftBracketOrderPenalty;
		initial.Quality.Add(TStructureComponent::LeftBracketOrder,
		                    forEachDependent * CountLeftBracketOrder(nullptr, CPreciseConstituent::NoSlot, finalRoot));
		const CTextMarkupChecker markup(GetCurrentEngineContext().TextMarkup(), LeftContext);
		if (markup.PrescribesControllers() && !CheckControllerMarkupRecursively(markup, finalRoot, initial))
			initial.Quality.Add(TStructureComponent::ControllerMarkupPenalty, FailureQuality);
		searchEllipses(initial);
	}
	deleteLinksOf(initial);
}

// --- Candidates

CSyntacticStructure& CSyntacticStructureBuilder::makeCandidate(const CSyntacticStructure& source)
{
	return *RejectedStructures.emplace_back(source.Clone());
}

void CSyntacticStructureBuilder::acceptLastCandidate()
{
	AcceptedStructures.push_back(RejectedStructures.back());
	RejectedStructures.pop_back();
}

// The first set of templates that gives any structure ends the search.
void CSyntacticStructureBuilder::searchEllipses(const CSyntacticStructure& initial)
{
	CElliptedConstituentHypothesesGenerator generator(EllipsisRecords);
	const CQuality estimate = initial.Root->SumProperQualityComponent(TProperComponent::Ellipsis);
	CElliptedConstituentHypothesesGenerator::CTemplates templates;
	for (int attempt = 0; attempt < MaxEllipsisAttempts && AcceptedStructures.empty(); ++attempt) {
		CQuality quality;
		if (!generator.GetNextTemplateSet(templates, quality))
			return;
		CSyntacticStructure& candidate = makeCandidate(initial);
		if (!CEllipsisChecker().CheckStructure(candidate, templates) && !IsEmergency)
			continue;
		candidate.Quality.Add(TStructureComponent::EllipsisQuality, quality - estimate);

		if (hasCoordinatedChildren(*candidate.Root))
			searchConjunctionChains(candidate);
		else if (std::ranges::none_of(candidate.NonTreeLinks, &CBaseNonTreeLink::SharesCommonChild) &&
		         FinishStructure(candidate))
			acceptLastCandidate();
	}
}

void CSyntacticStructureBuilder::searchConjunctionChains(CSyntacticStructure& base)
{
	// Who is a conjunct is still open, and so are the links that conjuncts hand on.
	const CValueFilterSettings beforeChains = {.ApplyRoleDefaults = false,
	                                           .ShareAcrossIdentityLinks = false,
	                                           .RequirePathTargets = false,
	                                           .Tolerant = IsEmergency};
	if (!FilterGrammarValues(base, beforeChains))
		return;

	CPreciseNonTreeLinks otherLinks;
	CPreciseNonTreeLinks commonChildLinks;
	base.GetNonTreeLinksExceptCommonChild(otherLinks);
	base.GetCommonChildLinks(commonChildLinks);
	CConjunctionChainsGenerator generator(getCheckMode(), ConjunctionParentId);
	if (!generator.Initialize(*base.Root, otherLinks, commonChildLinks))
		return;

	// A set is expected to fall as far behind the base as it is behind the best set. The base has only its penalties so
	// far, and not the quality of its tree: the worse a tree turns out, the more sets get their chance.
	const CQuality ofBestSet = generator.NextSetQuality();
	CQuality bestAccepted = ImpossibleQuality;
	const auto mayNextBeBetter = [&] {
		return base.Quality.Total() + generator.NextSetQuality() - ofBestSet > bestAccepted;
	};

	CArray<CConjunctionChain> chains;
	for (int sets = 0; sets < MaxChainSetsForOneBase && mayNextBeBetter() && generator.GetNextSet(chains); ++sets) {
		CSyntacticStructure& candidate = makeCandidate(base);
		if (!generator.ApplyChains(*candidate.Root, chains) || !CheckChainedStructure(candidate) ||
		    !FinishStructure(candidate))
			continue;
		acceptLastCandidate();
		if (IsEmergency)
			return;
		bestAccepted = std::max(bestAccepted, candidate.Quality.Total());
	}
}
