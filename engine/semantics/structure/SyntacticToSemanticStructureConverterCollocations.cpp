/*
 * Finds the collocations in a tree of meanings and adds up how well they fit. Idioms are matched
 * from the leaves upward; the first one that fits is taken at once and may rehang nodes, and a
 * node that needs an idiom but gets none makes the result false. The remaining collocations are
 * first gathered from the whole subtree, then thinned out, and only the survivors are entered in
 * the structure and rated. Both ways add to CollocationQuality.
 */
#include "dictionary/expressions/Collocation.h"
#include "dictionary/expressions/CollocationSource.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/SemanticClassIterator.h"
#include "semantics/structure/CollocationChecker.h"
#include "semantics/structure/SemanticStructure.h"
#include "semantics/structure/SyntacticToSemanticStructureConverter.h"
#include "syntax/collocations/UsedCollocations.h"
#include "syntax/models/QualityCalculator.h"

namespace {

const CCollocationNodeMatch& getRootOfMatch(const CCollocationItemMatch& match)
{
	Verify(match.NodeMatches.size() == 1, "a collocation has one root");
	return match.NodeMatches.front();
}

} // namespace

// An item counts half for each way in which its word fits it badly.
CQuality CSyntacticToSemanticStructureConverter::CalculateItemQuality(const CCollocationNodeMatch& match) const
{
	constexpr CQuality Half = CQuality::FromReal(0.5);
	const CCollocationItem& item = *match.Item;
	const CConstituent& node = *match.Constituent;
	CQuality quality = calculator.CalculateCollocationQuality(item, TCollocationUse::Analysis);
	// The two conditions for a term cost one half between them, not one each. A term item that
	// fails here and in the next check is left with a quarter of its quality.
	if (item.GetCollocation().GetKind() == CCollocation::TKind::Term) {
		const TGrammeme unshared = CGrammarCategory::GetDefaultGrammemeOf(&item, &CMainHeader::CommonChildCategory);
		if (node.IsSubstitutedProform || !node.GrammarValue.AllowsGrammeme(unshared))
			quality *= Half;
	}
	if (!item.CheckRequiredGrammeme(node.GrammarValue))
		quality *= Half;
	if (item.GetParent() != nullptr && node.Parent != nullptr && !item.CheckRequiredGrammeme(node.Parent->GrammarValue))
		quality *= Half;
	return quality;
}

// --- Idioms

namespace {

// A node that has its class from another one leaves the idiom to that one.
bool mustBeRootOfIdiom(const CSemanticStructure& structure, const CConstituent& node)
{
	if (node.SourceClass == nullptr || node.SourceClass->GetIdioms().Count() == 0 || node.IsSubstitutedProform)
		return false;
	// A link inside the structure counts only while it replicates the class actively. An external
	// link to the node is enough, whatever its state.
	const auto givesClass = [&](const auto& link) { return link.Proform == &node && link.IsActiveClassReplicating(); };
	return std::ranges::none_of(structure.NonTreeLinks, givesClass) &&
	       std::ranges::none_of(structure.ExternalNonTreeLinks,
	                            [&](const auto& link) { return link.Proform == &node; });
}

// An idiomatic slot is only for a word that the idiom asks for in its slot.
bool CoversIdiomaticChildren(const CCollocationNodeMatch& root)
{
	// Only direct children of the root are looked at. One in an idiomatic slot passes if an item
	// right below the root lists surface slots and has this very child among its nodes; a match by
	// an item without surface slots doesn't explain it.
	return std::ranges::all_of(root.Constituent->Children, [&](const CConstituentChild& entry) {
		if (entry.SurfaceSlotRef == nullptr || entry.SurfaceSlotRef->GetSlot().GetType() != TSurfaceSlotType::Idiomatic)
			return true;
		return std::ranges::any_of(root.ChildMatches, [&](const CCollocationItemMatch& below) {
			return !below.Item->GetSurfaceSlots().IsAbsent() &&
			       std::ranges::count(below.NodeMatches, entry.Child, &CCollocationNodeMatch::Constituent) > 0;
		});
	});
}

// In "pull his leg" the owner of the leg becomes the object of the whole.
void reattachIdiomItems(const CCollocationItemMatch& match, CConstituent& root)
{
	for (const CCollocationNodeMatch* const item : match.CollectReattachedMatches()) {
		CConstituent& node = *item->Constituent;
		// The root may be in the list itself and can't be hung below itself.
		if (&node == &root)
			continue;
		if (node.Parent != nullptr)
			node.Parent->RemoveChildAt(node.GetIndexInParent());
		root.InsertChildWithoutSurfaceSlot(node, item->Item->GetReattachmentSlot());
	}
}

} // namespace

bool CSyntacticToSemanticStructureConverter::MatchCollocationsInSubtree(CConstituent& node)
{
	// Nothing is cut short: if the first of two children fails, the second and the node itself are
	// still matched, and the idioms found there are taken, though the result is false.
	bool haveChildrenPassed = true;
	for (int i = 0; i < node.ChildCount(); ++i)
		haveChildrenPassed &= MatchCollocationsInSubtree(node.GetChild(i));
	return MatchNodeCollocation(node) && haveChildrenPassed;
}

bool CSyntacticToSemanticStructureConverter::MatchNodeCollocation(CConstituent& node)
{
	if (!mustBeRootOfIdiom(structure, node))
		return true;
	CCollocationChecker checker = {&structure, &dictionary};
	// The order of the class decides, not the quality. An idiom that matches but is refused by
	// TakeIdiom only makes way for the next one.
	for (const CCollocation* const idiom : node.SourceClass->GetIdioms()) {
		const std::unique_ptr<CCollocationItemMatch> match = checker.CheckCollocation(*idiom, node);
		if (match != nullptr && TakeIdiom(*match))
			return true;
	}
	return false;
}

bool CSyntacticToSemanticStructureConverter::TakeIdiom(const CCollocationItemMatch& match)
{
	if (!CoversIdiomaticChildren(getRootOfMatch(match)))
		return false;
	// The check above has to come before this point, because from here on the tree is changed and
	// the idiom can't be refused any more.
	CConstituent& root = *getRootOfMatch(match).Constituent;
	reattachIdiomItems(match, root);
	root.IsSourceClassComplexIdiom |= match.Item->HasChildren();
	structure.NodeCollocationMatches.Add(&root, match.Item);

	// A node that stands for several items counts once, by its best: 0.25 and 0.5 give 0.5. Each
	// starts from a default CQuality and so never falls below it.
	COrderedMap<const CConstituent*, CQuality> best;
	for (const CCollocationNodeMatch* const item : match.CollectMainMatches()) {
		CQuality& ofNode = best[item->Constituent];
		ofNode = std::max(ofNode, CalculateItemQuality(*item));
	}
	CArray<CQuality> qualities;
	for (const auto& [node, quality] : best)
		qualities.push_back(quality);
	CollocationQuality += calculator.CalculateCollocationsSumQuality(1, qualities);
	RegisterUsedCollocation(match.Item->GetCollocation(), &structure, OU_InNotBestStructure);
	return true;
}

// --- Collocations and terms

// What a program has gathered is for ordinary words only.
static bool isWorthTrying(const CCollocation& collocation, const CSemanticClass& word,
                          const CSemanticDictionary& dictionary)
{
	if (collocation.IsOnRequest())
		return false;
	const int source = collocation.GetSource();
	// The source is compared with the count before it serves as an index. A collocation without a
	// known source, or from one that isn't gathered, is tried for every word.
	if (source == CCollocation::NoSource || source >= dictionary.CollocationSources().Count() ||
	    !dictionary.CollocationSources()[source]->IsGathered())
		return true;
	return word.IsNormal() && GetCurrentEngineContext().Switches.EnabledCollocationSources.Contains(source);
}

void CSyntacticToSemanticStructureConverter::MatchRemainingCollocations(CConstituent& root)
{
	CMatches matches, discarded;
	CollectCollocationMatches(root, matches);
	SelectCollocationMatches(matches, discarded);
	// Matches that lost to another one are registered as used too, though they add no quality.
	for (const CMatches* const list : {&matches, &discarded}) {
		for (const auto& match : *list)
			RegisterUsedCollocation(match->Item->GetCollocation(), &structure, OU_InNotBestStructure);
	}
}

void CSyntacticToSemanticStructureConverter::CollectCollocationMatches(CConstituent& node, CMatches& matches) const
{
	// Children come first, so the matches of a node stand behind those of its descendants. That
	// order settles ties in discardCoveredMatches.
	for (const CConstituentChild& entry : node.Children)
		CollectCollocationMatches(*entry.Child, matches);
	CCollocationChecker checker = {&structure, &dictionary};
	CSemanticClassIterator owner;
	for (bool isFound = owner.FindClassWithList(node.SourceClass); isFound; isFound = owner.FindNext()) {
		for (const CCollocation* const collocation : owner.GetCollocations()) {
			if (!isWorthTrying(*collocation, *node.SourceClass, dictionary))
				continue;
			if (std::unique_ptr<CCollocationItemMatch> match = checker.CheckCollocation(*collocation, node))
				matches.push_back(std::move(match));
		}
	}
}

void CSyntacticToSemanticStructureConverter::SelectCollocationMatches(CMatches& matches, CMatches& discarded)
{
	discardCoveredMatches(matches, discarded);
	for (const auto& match : matches) {
		structure.NodeCollocationMatches.Add(getRootOfMatch(*match).Constituent, match->Item);
		for (const CCollocationNodeMatch* const item : match->CollectMainMatches()) {
			// The root item has been entered just above and must not be entered twice.
			if (item->Item != match->Item)
				structure.NodeCollocationMatches.Add(item->Constituent, item->Item);
		}
	}
	CollocationQuality += rateMatches(matches);
}

// Of two with the same nodes the better one stays, or else the earlier one.
void CSyntacticToSemanticStructureConverter::discardCoveredMatches(CMatches& matches, CMatches& discarded) const
{
	const auto sumOf = [this](const CCollocationItemMatch& match) {
		CQuality sum;
		for (const CCollocationNodeMatch* const item : match.CollectMainMatches())
			sum += CalculateItemQuality(*item);
		return sum;
	};
	const auto discard = [&](std::ptrdiff_t index) {
		discarded.push_back(std::move(matches[index]));
		matches.erase(matches.begin() + index);
	};
	// Both loops run backwards, so that erasing a match shifts only places that have been dealt
	// with. The signed size lets a list of fewer than two matches skip the loop.
	for (auto i = std::ssize(matches) - 2; i >= 0; --i) {
		for (auto j = std::ssize(matches) - 1; j > i; --j) {
			const CCollocationItemMatch &earlier = *matches[i], &later = *matches[j];
			const bool coversLater = earlier.Covers(later);
			// If only the later match covers the other, the earlier one goes. If each covers the
			// other, it goes only when its sum is strictly lower: with 0.5 against 0.75 the later
			// one stays, with 0.5 against 0.5 the earlier one.
			if (later.Covers(earlier) && (!coversLater || sumOf(earlier) < sumOf(later))) {
				discard(i);
				// Another match has moved to this index, so the comparison can't go on with it.
				break;
			}
			if (coversLater)
				discard(j);
		}
	}
}

// A node counts once, by the best item that it stands for, and the matches that gain by it share that. The matches of
// one root are rated together.
CQuality CSyntacticToSemanticStructureConverter::rateMatches(const CMatches& matches) const
{
	struct CGain {
		CQuality Best;
		CArray<const CCollocationItemMatch*> Matches;
	};
	COrderedMap<const CConstituent*, CGain> gains;
	COrderedMap<const CConstituent*, CArray<const CCollocationItemMatch*>> matchesByRoot;
	for (const auto& match : matches) {
		matchesByRoot[getRootOfMatch(*match).Constituent].push_back(match.get());
		for (const CCollocationNodeMatch* const item : match->CollectMainMatches()) {
			const CQuality quality = CalculateItemQuality(*item);
			// A node without a positive item gets no entry, and so no share below.
			if (quality <= CQuality())
				continue;
			CGain& gain = gains[item->Constituent];
			gain.Best = std::max(gain.Best, quality);
			gain.Matches.push_back(match.get());
		}
	}

	// Shares need the complete gains, hence the second pass. If a node rates 0.5 in one match and
	// 0.25 in another, its best is 0.5 and each match gets 0.25 of it, even when their roots
	// differ.
	CQuality sum;
	for (const auto& [root, ofRoot] : matchesByRoot) {
		CArray<CQuality> shares;
		for (const CCollocationItemMatch* const match : ofRoot) {
			for (const CCollocationNodeMatch* const item : match->CollectMainMatches()) {
				const CGain* const gain = gains.Find(item->Constituent);
				if (gain != nullptr && std::ranges::count(gain->Matches, match) > 0)
					shares.push_back(CQuality(gain->Best.Units() / static_cast<int>(gain->Matches.size())));
			}
		}
		sum += calculator.CalculateCollocationsSumQuality(static_cast<int>(ofRoot.size()), shares);
	}
	return sum;
}
