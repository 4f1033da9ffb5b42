/*
 * Gives every chain of conjuncts its conjunctions, forms and shared dependents by writing into the
 * hypothesis and its semantic structure. The children of the node are first sorted into chains,
 * which fixes their coordination grammemes and narrows their models; then each chain is
 * synthesized by itself. For one chain a generator proposes variants until the models of the
 * conjuncts bear one, and the links, the models and the shared dependents are taken from it in
 * this order. Nodes that lose their use are gathered over all chains and deleted at the end.
 */
#include "synthesis/coordination/ConjunctionSynthesizer.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "semantics/structure/SemanticStructureTransformer.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/links/NonTreeLinkTemplate.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/coordination/CommonChildHandler.h"
#include "synthesis/coordination/ConjunctionChains.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"
#include "synthesis/models/SynthesisModel.h"

// Both members are references, so the hypothesis must outlive this object and keep the same
// structure meanwhile.
CConjunctionSynthesizer::CConjunctionSynthesizer(CConstituentHypothesis& hypothesis)
	: hypothesis(hypothesis), structure(*hypothesis.Structure)
{
}

// ==== The children of the node

bool CConjunctionSynthesizer::SynthesizeChildChains()
{
	CConstituent& parent = *hypothesis.Constituent;
	CConjunctRow row(parent.ChildCount());
	for (int link = 0; link < std::ssize(structure.ConjunctionLinks); ++link) {
		const int head = parent.FindChildIndex(*structure.ConjunctionLinks[link].Head);
		const int conjunct = parent.FindChildIndex(*structure.ConjunctionLinks[link].Conjunct);
		// A link with an end elsewhere than among the children is passed over; only a link that
		// the row refuses ends the attempt.
		if (head != CConstituent::NoChild && conjunct != CConstituent::NoChild && !row.Join(head, conjunct, link))
			return false;
	}
	// The roles come first: they change the grammar values to which the models are then fitted.
	if (!selectRoles(row) || !FitChildModels())
		return false;

	CConstituentSet superfluous;
	CConjunctRow::CChain chain;
	CArray<CConstituent*> conjuncts;
	// A chain is entered at the child that is a head but no conjunct. With links A-B and B-C only
	// A starts one; B and C are collected from there.
	for (int child = 0; child < parent.ChildCount(); ++child) {
		if (!row.IsHead(child) || row.IsConjunct(child))
			continue;
		if (!row.CollectChain(child, chain))
			return false;
		conjuncts.clear();
		for (const int conjunct : chain.Conjuncts)
			conjuncts.push_back(&parent.GetChild(conjunct));
		if (!SynthesizeChain(conjuncts, chain.Links, TLinksWithoutRule::Allowed, superfluous))
			return false;
	}
	// Not earlier, because the row holds child indices, which a deletion between two chains could
	// shift.
	DeleteNodes(superfluous);
	return true;
}

// What each child is in its chain, or that it is in none.
bool CConjunctionSynthesizer::selectRoles(const CConjunctRow& row)
{
	const CConstituent& parent = *hypothesis.Constituent;
	const CCoordinationGrammemes grammemes(parent.GetDictionary().Header());
	for (int child = 0; child < parent.ChildCount(); ++child) {
		CGrammarValueSet& value = parent.GetChild(child).GrammarValue;
		const bool isHead = row.IsHead(child), isConjunct = row.IsConjunct(child);
		// The first of a chain gets only NotPreceded, the last NotFollowed and NoLeftBracket, one
		// in the middle nothing, and a child in no chain all four. The values are changed in
		// place, so a failure leaves earlier children already narrowed.
		const bool isSelected = (isHead || (value.SelectGrammeme(grammemes.NotFollowed) &&
		                                    value.SelectGrammeme(grammemes.NoLeftBracket))) &&
		                        (isHead || isConjunct || value.SelectGrammeme(grammemes.Uncoordinated)) &&
		                        (isConjunct || value.SelectGrammeme(grammemes.NotPreceded));
		if (!isSelected)
			return false;
	}
	return true;
}

// Works on a copy, so a child whose model cannot be restricted keeps the one it had.
bool CConjunctionSynthesizer::FitChildModels()
{
	for (const CConstituentChild& entry : hypothesis.Constituent->Children) {
		CConstituent& child = *entry.Child;
		if (child.GrammarValue == child.Model->GrammarValue)
			continue;
		auto model = std::make_unique<CSynthesisModel>(*child.Model);
		if (!model->RestrictGrammarValue(child.GrammarValue))
			return false;
		child.SetModel(model.release());
	}
	return true;
}

// ==== One chain

bool CConjunctionSynthesizer::SynthesizeChain(std::span<CConstituent* const> conjuncts, std::span<const int> links,
                                              TLinksWithoutRule policy, CConstituentSet& superfluous)
{
	// Expects links[i] to join conjuncts[i] to conjuncts[i + 1]: three conjuncts come with two
	// links.
	CCommonChildHandler sharedDependents(hypothesis);
	CArray<CSemanticStructureConjunctionLink> sources;
	for (const int link : links)
		sources.push_back(structure.ConjunctionLinks[link]);
	CConjunctionLinksGenerator generator(TCheckMode::Strict);
	generator.InitializeForSynthesis(conjuncts, sources, sharedDependents);
	CVariant variant;
	CModels models;
	if (!findVariant(generator, conjuncts, variant, models))
		return false;
	// Rated before anything is installed, so a failed quality leaves the links and models as they
	// were.
	const CQuality quality = rateLinks(variant, links);
	if (quality.IsFailed() || !installLinks(variant, links, policy))
		return false;
	for (std::size_t i = 0; i < conjuncts.size(); ++i)
		conjuncts[i]->SetModel(models[i].release());
	hypothesis.AddQuality(&CHypothesisQuality::Conjunction, quality);
	// Stops at the first shared dependent that cannot be installed; those before it stay.
	return std::ranges::all_of(variant, [&](const CConjunctionLinksGenerator::CConjunct& conjunct) {
		return std::ranges::all_of(conjunct.Templates, [&](const CNonTreeLinkTemplate* shared) {
			return installSharedDependent(*shared, superfluous);
		});
	});
}

// The best one that the models of the conjuncts bear.
bool CConjunctionSynthesizer::findVariant(CConjunctionLinksGenerator& generator,
                                          std::span<CConstituent* const> conjuncts, CVariant& variant,
                                          CModels& models) const
{
	// Bounds the search. A path that gives no variant counts too.
	constexpr int maxVariantCount = 200;
	// Starts afresh for each variant, so that after a success models[i] belongs to conjuncts[i].
	const auto narrowModels = [&] {
		models.clear();
		for (std::size_t i = 0; i < conjuncts.size(); ++i) {
			models.push_back(std::make_unique<CSynthesisModel>(*conjuncts[i]->Model));
			if (!models.back()->RestrictGrammarValue(variant[i].GrammarValue))
				return false;
		}
		return true;
	};
	for (int drawn = 0; drawn < maxVariantCount && generator.HasNextPath(); ++drawn) {
		if (generator.GetNextVariant(variant) && narrowModels())
			return true;
	}
	return false;
}

// A link without a rule costs a fixed penalty in place of a model's quality. If the first of two
// links has a rule and the second none, the sum is the first's quality and change of kind plus one
// penalty.
CQuality CConjunctionSynthesizer::rateLinks(const CVariant& variant, std::span<const int> links) const
{
	const CQualityParameters& parameters = hypothesis.QualityCalculator.Parameters();
	CQuality quality;
	for (std::size_t i = 0; i < links.size(); ++i) {
		const CConjunctionLinkModel& model = variant[i].LinkToNext;
		quality += model.Rule == nullptr
		               ? parameters.ExtraConjunctionPenalty
		               : model.Quality.Total() +
		                     RateChangeOfConjunctionKind(structure.ConjunctionLinks[links[i]], *model.Rule, parameters);
	}
	return quality;
}

bool CConjunctionSynthesizer::installLinks(const CVariant& variant, std::span<const int> links,
                                           TLinksWithoutRule policy)
{
	for (std::size_t i = 0; i < links.size(); ++i) {
		const CConjunctionLinkModel& model = variant[i].LinkToNext;
		// Written before the policy is looked at, so a refusal leaves the links up to and
		// including the one without a rule changed.
		structure.ConjunctionLinks[links[i]].Model = model.Rule != nullptr ? new CConjunctionLinkModel(model) : nullptr;
		if (model.Rule == nullptr && policy == TLinksWithoutRule::Refused)
			return false;
	}
	return true;
}

bool CConjunctionSynthesizer::installSharedDependent(const CNonTreeLinkTemplate& shared, CConstituentSet& superfluous)
{
	CSemanticStructure::CNonTreeLinks& links = structure.CommonChildLinks;
	const auto link = std::ranges::find(links, shared.LinkID, &CSemanticStructureNonTreeLink::ID);
	if (link == links.end())
		return false;
	// The generator may have found that the whole parent is shared. The link must then be lifted
	// to it first, or its ends would not agree with the template below.
	if (shared.Controller == link->Controller->Parent && !LiftCommonChildLink(structure, shared.LinkID, superfluous))
		return false;
	Verify(link->Controller == shared.Controller && link->Proform == shared.Proform,
	       "a shared dependent has other ends than its link");
	*link = shared.FillSemanticLink();
	// Has to follow the assignment, which overwrites the whole link.
	link->Type = TNonTreeLinkType::CommonChild;

	if (!link->IsImproperLink && !hypothesis.ChainReachesLinkedNode(*link->Controller)) {
		std::unique_ptr<CSynthesisModel> model =
			hypothesis.Synthesizer.CloneModelWithGrammarValue(*link->Proform->Model);
		if (model == nullptr)
			return false;
		link->Proform->SetModel(model.release());
	}
	hypothesis.AddQuality(&CHypothesisQuality::Link, shared.Quality);
	return true;
}

void CConjunctionSynthesizer::DeleteNodes(const CConstituentSet& nodes) const
{
	if (nodes.empty())
		return;
	// Collected before deleting, since the walk must not have the tree changed under it. This also
	// gives the order of the tree, not that of the set.
	CArray<CConstituent*> inOrder;
	structure.Root->ForEachInSubtree([&](CConstituent& node) {
		if (nodes.contains(&node))
			inOrder.push_back(&node);
	});
	for (CConstituent* const node : inOrder)
		CSemanticStructureTransformer(structure).DeleteSubtree(*node);
}
