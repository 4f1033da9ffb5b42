/*
 * Joins the results of overlapping subtasks into one list in the order of the text. After sorting,
 * each group loses the sentences that start before the end of what is merged already, so the copy
 * of the earlier group is kept. Before they are dropped, links from the group's remaining
 * sentences to them are redirected to the equivalent word of a kept copy, or removed if none is
 * found. Words are matched by their place in the document, their lemma, slots and lexical
 * variants.
 */
#include "services/tasks/SubtaskMerging.h"

#include "results/sentence/SemanticSentenceImpl.h"

using namespace SembraEngine;

namespace {

using CResultItemSpan = std::span<const CTaskResultItem>;

bool isInAllStructures(const ISemanticConstituent& constituent, const ISemanticSentence& sentence)
{
	for (int structure = 0; structure < sentence.GetStructuresCount(); ++structure) {
		if (!constituent.HasStructureNumber(structure))
			return false;
	}
	return true;
}

// Those that lead to a constituent of all structures, each after the links below it. Without recursion: the depth of a
// stored tree is up to its sender.
CArray<const ISemanticTreeLink*> collectSureLinks(const ISemanticSentence& sentence)
{
	struct CStep {
		const ISemanticConstituent* Constituent;
		const ISemanticTreeLink* Link; // to it
	};
	CArray<CStep> steps;
	// Pushed in reverse, so that the first root lies on top and is handled first; the same goes
	// for the children below.
	for (int i = sentence.GetStructureRootsCount() - 1; i >= 0; --i)
		steps.push_back({&sentence.GetStructureRoot(i), nullptr});

	CHashSet<const ISemanticConstituent*> entered;
	CArray<const ISemanticTreeLink*> links;
	while (!steps.empty()) {
		const auto [head, link] = steps.back();
		// A constituent is met twice: first it is entered and its children are stacked above it;
		// once these are done, it is popped and its link collected. For a chain A, B, C the link
		// to C comes before the link to B. One that a further link leads to has been entered
		// already, so it is popped at once and that link is collected too, without going through
		// its children again.
		if (!entered.insert(head).second) {
			steps.pop_back();
			if (link != nullptr && isInAllStructures(*head, sentence))
				links.push_back(link);
			continue;
		}
		for (int place = head->GetChildAlternativeCount() - 1; place >= 0; --place) {
			for (int i = head->GetChildLinkCount(place) - 1; i >= 0; --i)
				steps.push_back({&head->GetChildLink(place, i).GetChild(), &head->GetChildLink(place, i)});
		}
	}
	return links;
}

using CWordPlace = std::pair<std::int64_t, std::int64_t>; // in the document

std::optional<CWordPlace> findWordPlace(const ISemanticConstituent& constituent, std::int64_t sentenceOffset)
{
	const ISemanticCore* const core = constituent.GetCore();
	if (core == nullptr || core->GetBeginPosition() == -1 || core->GetEndPosition() == -1)
		return {};
	return CWordPlace(sentenceOffset + core->GetBeginPosition(), sentenceOffset + core->GetEndPosition());
}

bool AreEquivalentTreeLinks(const ISemanticTreeLink& kept, const ISemanticTreeLink& dropped)
{
	const ISemanticCore* const keptWord = kept.GetChild().GetCore();
	const ISemanticCore* const droppedWord = dropped.GetChild().GetCore();
	return keptWord != nullptr && droppedWord != nullptr &&
	       keptWord->GetMorphoLemma() == droppedWord->GetMorphoLemma() &&
	       kept.GetSurfaceSlot() == dropped.GetSurfaceSlot() && kept.GetSemanticSlot() == dropped.GetSemanticSlot() &&
	       std::ranges::equal(keptWord->GetLexicalVariants(), droppedWord->GetLexicalVariants()); // they ascend
}

// Turns links away from the copies of sentences that are about to be dropped.
class CExternalLinkRepair {
public:
	CExternalLinkRepair(CResultItemSpan dropped, CResultItemSpan referring) : dropped(dropped)
	{
		for (const CTaskResultItem& item : referring) {
			// The alternatives of a sentence form a chain, and each has external links of its own
			// to repair.
			for (ISemanticSentence* sentence = item.Sentence.Get(); sentence != nullptr;
			     sentence = sentence->GetSentenceWithAlternatives())
				collectLinks(dynamic_cast<CSemanticSentenceImpl&>(*sentence));
		}
	}

	void RedirectTo(CResultItemSpan kept)
	{
		if (links.empty())
			return;
		// The places must be known before findTwins, which compares the kept words with them.
		placeControllers();
		findTwins(kept);
		for (const auto& [sentence, link, controller] : links) {
			const CTwin twin = twins.at(controller);
			// The sentence that the link names is about to go, so without a twin the link would
			// lead nowhere.
			if (twin.Sentence == nullptr) {
				sentence->RemoveExternalNonTreeLink(*link);
				continue;
			}
			link->ControllerSentenceGuid = twin.Sentence->GetGuid();
			link->ControllerConstituentId = twin.ConstituentId;
		}
	}

private:
	struct CLink {
		CSemanticSentenceImpl* Sentence;
		CSemanticExternalNonTreeLinkImpl* Link;
		const ISemanticConstituent* Controller; // none if its sentence lacks it
	};
	struct CPlacedController {
		const ISemanticTreeLink* Link; // to it
		CWordPlace Place;
	};
	struct CTwin {
		const ISemanticSentence* Sentence = nullptr; // none: not found
		std::int32_t ConstituentId = -1;
	};

	const CResultItemSpan dropped;
	CArray<CLink> links;
	CArray<CPlacedController> controllers;
	CHashMap<const ISemanticConstituent*, CTwin> twins; // of all controllers

	void collectLinks(CSemanticSentenceImpl& sentence)
	{
		for (const auto& link : sentence.ExternalNonTreeLinks) {
			const auto target = std::ranges::find_if(dropped, [&](const CTaskResultItem& item) {
				return item.Sentence && item.Sentence->GetGuid() == link->GetControllerSentenceGuid();
			});
			if (target == dropped.end())
				continue;
			links.push_back(
				{&sentence, link.get(), target->Sentence->GetConstituentById(link->ControllerConstituentId)});
			// The entry stays empty until findTwins fills it, so at() in RedirectTo finds one for
			// each link. A controller that its sentence lacks has the key null, is never placed,
			// and so its links are removed.
			twins.try_emplace(links.back().Controller);
		}
	}

	// A word that is only understood stands where its head does.
	void placeControllers()
	{
		for (const CTaskResultItem& item : dropped) {
			if (!item.Sentence)
				continue;
			// A controller to which several links lead is placed once for each, so that any of
			// them can match.
			for (const ISemanticTreeLink* const link : collectSureLinks(*item.Sentence)) {
				if (!twins.contains(&link->GetChild()))
					continue;
				std::optional<CWordPlace> place = findWordPlace(link->GetChild(), item.Offset);
				if (!place)
					place = findWordPlace(link->GetParent(), item.Offset);
				if (place)
					controllers.push_back({link, *place});
			}
		}
	}

	void findTwins(CResultItemSpan kept)
	{
		for (const CTaskResultItem& item : kept) {
			if (!item.Sentence)
				continue;
			for (const ISemanticTreeLink* const link : collectSureLinks(*item.Sentence)) {
				const std::optional<CWordPlace> place = findWordPlace(link->GetChild(), item.Offset);
				const auto same = std::ranges::find_if(controllers, [&](const CPlacedController& controller) {
					return controller.Place == place && AreEquivalentTreeLinks(*link, *controller.Link);
				});
				// Only the first matching controller gets this twin, and a later match for the
				// same controller replaces an earlier one.
				if (same != controllers.end())
					twins[&same->Link->GetChild()] = {item.Sentence.Get(), link->GetChild().GetId()};
			}
		}
	}
};

// Takes from the group the sentences that the list has already. Both are in the order of the text.
void MergeOverlap(const CTaskResultItems& merged, CTaskResultItems& group)
{
	Verify(!merged.empty() && !group.empty(), "an overlap of no sentences");
	const CTaskResultItem& last = merged.back();
	// A last sentence at 100 with 50 characters ends at 150: what the group has from 150 on is
	// new, and what starts before is repeated.
	const std::int64_t end = last.Offset + (last.Sentence ? std::ssize(last.Sentence->GetText()) : 0);
	const auto firstNew = std::ranges::lower_bound(group, end, std::less(), &CTaskResultItem::Offset);
	const auto firstRepeated = std::ranges::lower_bound(merged, group.front().Offset, {}, &CTaskResultItem::Offset);
	// Must come before the erase, as the repair reads the dropped sentences and points into them.
	// Twins are sought only among merged sentences from the group's first offset on, where the two
	// overlap.
	CExternalLinkRepair({group.begin(), firstNew}, {firstNew, group.end()}).RedirectTo({firstRepeated, merged.end()});
	group.erase(group.begin(), firstNew);
}

} // namespace

CTaskResultItems MergeSubtaskResults(CArray<CTaskResultItems> groups)
{
	// Empty groups go first, because sorting the groups reads the front of each.
	std::erase_if(groups, [](const CTaskResultItems& group) { return group.empty(); });
	// The binary searches in MergeOverlap rely on this order, and only with it is the front the
	// earliest sentence.
	for (CTaskResultItems& group : groups)
		std::ranges::stable_sort(group, {}, &CTaskResultItem::Offset);
	std::ranges::stable_sort(groups, {}, [](const CTaskResultItems& group) { return group.front().Offset; });

	CTaskResultItems merged;
	for (CTaskResultItems& group : groups) {
		if (!merged.empty())
			MergeOverlap(merged, group);
		// The list stays ascending: what is left of the group starts at or behind the end of the
		// last merged sentence.
		std::ranges::move(group, std::back_inserter(merged));
	}
	return merged;
}
