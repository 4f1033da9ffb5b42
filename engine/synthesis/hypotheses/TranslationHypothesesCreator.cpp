/*
 * Turns the translations that the synthesizer offers for a node into hypotheses, each a clone of
 * the base in which one selection of them is applied. The translations come in groups; a group is
 * first cleared of those that don't fit the node's subtree, and then each subset of it gets a
 * trial. A trial first splits coordinations whose conjuncts the translations treat differently,
 * which replaces the list by one projected onto the copies. Only then are the translations
 * applied, node by node. The map from ids to nodes is shared by both steps and has to follow every
 * change of the tree.
 */
#include "synthesis/hypotheses/TranslationHypothesesCreator.h"

#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/LinkEditing.h"
#include "semantics/translations/Translation.h"
#include "semantics/translations/TranslationCoverage.h"
#include "semantics/translations/TranslationProjector.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/collocations/CollocationSynthesizer.h"

void CTranslationHypothesesCreator::CreateHypotheses(CConstituentHypotheses& hypotheses) const
{
	hypotheses.clear();
	// A base that already carries translation hypotheses gets no further ones, so expressions
	// aren't translated on top of each other; the list has been emptied by then.
	if (!base.TranslationHypotheses.empty())
		return;
	CArray<CGroup> groups;
	base.Synthesizer.GetTranslationVariants(base.Constituent->ID, groups);
	if (groups.empty())
		return;

	CConstituentIdMap nodes;
	base.Constituent->AddSubtreeToIdMap(nodes);
	// A translation is out of place when its node isn't in the subtree of the base, or when it
	// clashes with even one translation attached to that node already.
	const auto isOutOfPlace = [&](const CTranslation* translation) {
		const auto node = nodes.find(translation->GetConstituentID());
		return node == nodes.end() ||
		       !std::ranges::all_of(node->second->Translations, [&](const CTranslation* attached) {
				   return translation->IsCompatibleWith(*attached);
			   });
	};
	for (CGroup& group : groups) {
		// Filtering comes before the subsets are built, as these are indexes into the group and
		// depend on its final size. A group left empty yields one empty subset, for which no
		// hypothesis is made.
		std::erase_if(group, isOutOfPlace);
		for (const CSubset& subset : BuildTranslationSubsets(static_cast<int>(group.size()))) {
			if (CConstituentHypothesis* const created = createHypothesisForSubset(group, subset))
				hypotheses.push_back(created);
		}
	}
}

// The number of subsets is kept small by the limits: those without one member are built for 2 to
// 10 members, those without two for 3 or 4. A group of 4 gives 1 + 4 + 6 = 11 subsets, one of 3
// gives 1 + 3 + 3 = 7, one of 2 gives 3, and one of 11 only the whole.
auto CTranslationHypothesesCreator::BuildTranslationSubsets(int count) -> CArray<CSubset>
{
	constexpr int maxCountWithoutOne = 10, minCountWithoutTwo = 3, maxCountWithoutTwo = 4;
	CArray<CSubset> subsets;
	const auto addWithout = [&](int first, int second) {
		CSubset& subset = subsets.emplace_back();
		for (int i = 0; i < count; ++i) {
			if (i != first && i != second)
				subset.push_back(i);
		}
	};
	// No index equals count, so nothing is left out here; passing the same index twice below
	// leaves out just one.
	addWithout(count, count);
	for (int i = 0; i < count && count > 1 && count <= maxCountWithoutOne; ++i)
		addWithout(i, i);
	if (count < minCountWithoutTwo || count > maxCountWithoutTwo)
		return subsets;
	for (int i = 0; i < count; ++i) {
		for (int k = i + 1; k < count; ++k)
			addWithout(i, k);
	}
	return subsets;
}

// Those of one node are applied at once.
CConstituentHypothesis* CTranslationHypothesesCreator::createHypothesisForSubset(const CGroup& group,
                                                                                 const CSubset& subset) const
{
	if (subset.empty())
		return nullptr;
	CGroup waiting;
	for (const int member : subset)
		waiting.push_back(group[member]);
	CConstituentIdMap nodes;
	// The call may replace the waiting list by translations projected onto copied nodes, so the
	// subset's own members mustn't be used after it. It also fills the map.
	CHypothesisTrial created = createDistributedHypothesis(waiting, nodes);

	while (!waiting.empty()) {
		const std::int32_t id = waiting.front()->GetConstituentID();
		CGroup batch;
		std::ranges::copy(waiting | std::views::filter([=](const auto* t) { return t->GetConstituentID() == id; }),
		                  std::back_inserter(batch));
		// Taking the batch out before any test makes each round shorten the list, even when the
		// node is missing or the synthesis fails.
		std::erase_if(waiting, [=](const CTranslation* translation) { return translation->GetConstituentID() == id; });
		const auto node = nodes.find(id);
		if (node == nodes.end())
			continue;
		Verify(node->second->Parent != nullptr, "a translation for a node without a parent");
		CQuality quality = CCollocationSynthesizer(*created->Structure, *created->Constituent, *node->second, batch)
		                       .CalculateQuality();
		// A failed batch is passed over, and the others still get their chance; the hypothesis may
		// thus hold fewer translations than the subset.
		if (quality.IsFailed())
			continue;
		// The quality holds for the batch as a whole, so the first translation carries it and the
		// others get a default one; otherwise it would be recorded once per translation.
		for (CTranslation* const translation : batch)
			created->AddTranslationHypothesis(*translation, std::exchange(quality, {}));
		// Applying a batch may have changed the tree, so the next id must be looked up in a fresh
		// map.
		nodes.clear();
		created->Constituent->AddSubtreeToIdMap(nodes);
	}
	return created->TranslationHypotheses.empty() ? nullptr : created.release();
}

// ==== Coordinations of which only a part is translated so

namespace {

// What the translations of a list want of the conjuncts below one node, and of that node itself.
class CDistributionCheck {
public:
	// The conjuncts must be a non-empty list with a common parent, since the parent is taken from
	// the first of them. The spans are not copied and must outlive the check.
	CDistributionCheck(std::span<const CTranslationCoverages> coverages, LinkEditing::CNodeSpan conjuncts)
		: coverages(coverages), parent(*conjuncts.front()->Parent), conjuncts(conjuncts)
	{
	}

	// Distribution is needed when the parent can't serve all conjuncts alike. With three
	// conjuncts, translations that impose another class on the parent and cover only the first two
	// give 2 of 3, so the parent must be split. If one of them covers no conjunct at all, its
	// class is meant for the whole coordination and this reason lapses. Dropping some conjuncts
	// but not all is a reason too.
	bool NeedsConjunctionDistribution() const
	{
		CDynamicBitSet ofImposing, dropped;
		bool isAnyImposing = false, isFreeOfConjuncts = false;
		for (const CTranslationCoverages& ofOne : coverages) {
			dropped.Unite(
				findCovered(ofOne, [](const CTranslationCoverage& coverage) { return coverage.IsDropped; }).Words());
			if (!imposesOtherClass(ofOne))
				continue;
			const CDynamicBitSet covered = findCovered(ofOne, [](const CTranslationCoverage&) { return true; });
			isAnyImposing = true;
			isFreeOfConjuncts |= covered.IsEmpty();
			ofImposing.Unite(covered.Words());
		}
		if (isAnyImposing && !isFreeOfConjuncts && !isComplete(ofImposing))
			return true;
		return (!dropped.IsEmpty() && !isComplete(dropped)) || hasConflict();
	}

private:
	const std::span<const CTranslationCoverages> coverages; // of each translation
	const CConstituent& parent;
	const LinkEditing::CNodeSpan conjuncts;

	// The members are distinct indexes of conjuncts, so equal counts mean that every conjunct is
	// in.
	bool isComplete(const CDynamicBitSet& members) const { return members.Count() == std::ssize(conjuncts); }

	template <class TTest>
	CDynamicBitSet findCovered(const CTranslationCoverages& ofOne, TTest test) const
	{
		CDynamicBitSet members;
		for (const CTranslationCoverage& coverage : ofOne) {
			const auto member = std::ranges::find(conjuncts, coverage.Constituent);
			if (member != conjuncts.end() && test(coverage))
				members.Add(static_cast<int>(member - conjuncts.begin()));
		}
		return members;
	}

	bool imposesOtherClass(const CTranslationCoverages& ofOne) const
	{
		return std::ranges::any_of(ofOne, [this](const CTranslationCoverage& coverage) {
			return coverage.Constituent == &parent && coverage.Class != nullptr &&
			       !IsSemanticClassDescendantOf(parent.Class->GetLinkedClass(), *coverage.Class);
		});
	}

	// Two that each translate a conjunct can't have the parent in common.
	bool hasConflict() const
	{
		const auto coversConjunct = [this](const CTranslationCoverages& ofOne) {
			return !findCovered(ofOne, [](const CTranslationCoverage&) { return true; }).IsEmpty();
		};
		const auto clashes = [this](const CTranslationCoverages& a, const CTranslationCoverages& b) {
			return std::ranges::any_of(a, [&](const CTranslationCoverage& ofA) {
				return ofA.Constituent == &parent && std::ranges::any_of(b, [&](const CTranslationCoverage& ofB) {
						   return ofB.Constituent == &parent && !ofA.IsCompatibleWith(ofB);
					   });
			});
		};
		for (std::size_t i = 0; i < coverages.size(); ++i) {
			if (!coversConjunct(coverages[i]))
				continue;
			for (std::size_t k = i + 1; k < coverages.size(); ++k) {
				if (coversConjunct(coverages[k]) && clashes(coverages[i], coverages[k]))
					return true;
			}
		}
		return false;
	}
};

} // namespace

// "Takes part and the floor" needs two verbs: the translations hold for copies of the node then.
CHypothesisTrial CTranslationHypothesesCreator::createDistributedHypothesis(CGroup& translations,
                                                                            CConstituentIdMap& nodes) const
{
	CHypothesisTrial created(base.CloneIntoNewStructure(base.Parent));
	CSemanticStructure& structure = *created->Structure;
	CConstituent& top = *created->Constituent;
	top.AddSubtreeToIdMap(nodes);
	CSemanticStructureTransformer transformer(structure);

	const auto distributeOne = [&] {
		CArray<LinkEditing::CNodes> chains;
		CArray<CArray<int>> linkIndexes;
		transformer.CollectAllConjunctionChains(chains, linkIndexes);
		// Only parents strictly below the top are split: the top has to remain the single node of
		// the hypothesis, and what lies outside its subtree isn't its concern.
		std::erase_if(chains, [&](const LinkEditing::CNodes& chain) {
			const CConstituent* const parent = chain.front()->Parent;
			return parent == nullptr || parent == &top || !top.IsAncestorOrSelfOf(*parent);
		});
		if (chains.empty())
			return false;

		// Indexes match those of the translations. One whose node isn't in the map keeps an empty
		// entry and so has no say in the check.
		CArray<CTranslationCoverages> coverages(translations.size());
		for (std::size_t i = 0; i < translations.size(); ++i) {
			if (nodes.contains(translations[i]->GetConstituentID()))
				FindCoveredConstituents(structure, nodes, *translations[i], coverages[i]);
		}
		const auto chain = std::ranges::find_if(chains, [&](const LinkEditing::CNodes& conjuncts) {
			return CDistributionCheck(coverages, conjuncts).NeedsConjunctionDistribution();
		});
		if (chain == chains.end())
			return false;

		// The order matters: the split fills the copy map, the ids are collected once the copies
		// exist, and the projector needs both to carry the translations over.
		CTranslationProjector::CCopyMap copies;
		transformer.SplitConjunctionParent(*chain->front(), &copies);
		CConstituentIdMap allNodes;
		structure.Root->AddSubtreeToIdMap(allNodes);
		CGroup projected;
		CTranslationProjector(structure, copies, allNodes).ProjectTranslations(translations, projected);
		translations = std::move(projected);
		top.AddSubtreeToIdMap(nodes);
		return true;
	};
	// Each round splits at most one parent and then collects chains and coverages anew, because
	// the split changes the tree they point into. A copy may still hold a coordination that needs
	// splitting.
	while (distributeOne()) {
	}
	return created;
}
