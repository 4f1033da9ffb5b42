/*
 * Finds where the collocations of the dictionary occur in precise trees and reports each match to
 * a sink. For every word visited, the search lists the collocation roots that its classes allow,
 * tries those without a slot restriction at the word itself, and tries the restricted ones from
 * the parent, where the slot is known. The match state compares the items below a root, and it
 * gets its settings from the matcher. The remaining methods answer questions about classes, free
 * children and links. In a graph the search remembers visited words and tried roots, so all roots
 * of one call should share one search.
 */
#include "syntax/collocations/PreciseCollocationMatcher.h"

#include "context/EngineContext.h"
#include "dictionary/words/SemanticClassIterator.h"
#include "syntax/collocations/CollocationMatchState.h"
#include "syntax/links/NonTreeLink.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

bool isMovementTarget(const CSurfaceSlot& slot)
{
	// The sources are a set of bits, so one word that isn't zero means that there is at least one.
	return std::ranges::any_of(slot.GetMovementSources().Words(), [](std::uint32_t word) { return word != 0; });
}

// Whether the word of a root may have come here from a slot that the root allows.
bool isAdmissibleAsMovementResult(const CCollocationItem& root, const CPreciseConstituent& parent, int slot)
{
	const CSurfaceSlot& target = parent.Children[slot].GetSlot();
	// An idiom may have its root in a target slot of any type, while other collocations need a
	// true movement result.
	if ((target.GetType() != TSurfaceSlotType::MovementResult && !root.GetCollocation().IsIdiom()) ||
	    !isMovementTarget(target))
		return false;
	const CItemRestriction origins = root.GetSurfaceSlots();
	// If the root allows slots 5 and 9 and the target takes words from 9, the answer is yes only
	// when 9 is also active at this parent. A root without a restriction accepts any origin.
	return origins.IsAbsent() || std::ranges::any_of(origins, [&](std::uint16_t origin) {
			   return target.GetMovementSources().Contains(origin) &&
		              parent.GetGenericGraph().ActiveSlots.Contains(origin);
		   });
}

// One call of the matcher: which roots are tried at which words.
class CCollocationRootSearch {
public:
	CMatchState State;

	CCollocationRootSearch(const CPreciseCollocationMatcher& settings, const CDynamicBitSet& sources,
	                       CPreciseCollocationMatcher::IMatchSink& sink)
		: State(settings),
		  settings(settings),
		  sources(sources),
		  sink(sink),
		  areSourcesEnabled(sources.IsSubsetOf(GetCurrentEngineContext().Switches.EnabledCollocationSources))
	{
	}

	void VisitTree(CPreciseConstituent& root)
	{
		// A filler reached through a second parent isn't descended into again. In a single tree,
		// with one filler for each slot, the set isn't kept.
		if (!settings.FirstFillerOnly && !visited.insert(&root).second)
			return;
		MatchAtConstituent(root);
		forEachFiller(root, [this](int, CPreciseFillerLink& filler) { VisitTree(*filler.Child); });
	}

	// A root with a slot restriction is left out by MatchRootsAt and tried here from the word's
	// parent, so a word without a visited parent gets no such matches.
	void MatchAtConstituent(CPreciseConstituent& word)
	{
		MatchRootsAt(word);
		forEachFiller(word, [&](int slot, CPreciseFillerLink& filler) {
			forEachRoot(*filler.Child, [&](const CCollocationItem& root) {
				if (root.HasSlotRestriction() && mayHoldRoots(word.Children[slot].GetSlot()))
					matchThroughFiller(root, word, slot, filler);
			});
		});
	}

	void MatchRootsAt(CPreciseConstituent& word)
	{
		forEachRoot(word, [&](const CCollocationItem& root) {
			// Each root gets fresh item matches, so nothing of a failed attempt reaches the sink.
			if (CPreciseItemMatches below; !root.HasSlotRestriction() && State.MatchRoot(root, word, below))
				sink.OnMatch({&word, CPreciseConstituent::NoSlot, &root, nullptr, below});
		});
	}

private:
	const CPreciseCollocationMatcher& settings;
	const CDynamicBitSet& sources;
	CPreciseCollocationMatcher::IMatchSink& sink;
	// Then the models have listed the roots already, except those that are on request.
	const bool areSourcesEnabled;
	// In a graph, where a filler may have many parents.
	CHashSet<const CPreciseConstituent*> visited;
	// Keeps the outcome of a root at a word, which doesn't depend on the parent. It is filled in
	// graphs only.
	COrderedMap<CItemAtWord, bool> triedRoots;

	template <class TVisit>
	void forEachFiller(const CPreciseConstituent& parent, TVisit visit) const
	{
		for (int slot = 0; slot < parent.ChildCount(); ++slot) {
			for (CPreciseFillerLink& filler : parent.Children[slot].Fillers()) {
				visit(slot, filler);
				// The first filler is the best one, and the others are ignored for a single tree.
				if (settings.FirstFillerOnly)
					break;
			}
		}
	}

	bool isEnabled(const CCollocation& collocation) const
	{
		// Idioms are decided before the source is looked at, so they pass even when the set of
		// sources is empty.
		if (collocation.IsIdiom())
			return settings.AllowIdioms;
		return collocation.GetSource() != CCollocation::NoSource && sources.Contains(collocation.GetSource()) &&
		       (!collocation.IsOnRequest() || settings.IncludeFlaggedCollocations);
	}

	// The roots of the enabled collocations that belong to the classes of a word.
	template <class TVisit>
	void forEachRoot(const CPreciseConstituent& word, TVisit visit) const
	{
		// With enabled sources the family's list is enough, and the slower walk over the owners of
		// collocations is added only for those on request. With other sources the list can't be
		// relied on, so the idioms of each class and then everything inherited are visited.
		if (areSourcesEnabled)
			forEachListedRoot(word, visit);
		else
			forEachIdiomRoot(word, visit);
		if (!areSourcesEnabled || settings.IncludeFlaggedCollocations)
			forEachInheritedRoot(word, visit);
	}

	template <class TVisit>
	void forEachListedRoot(const CPreciseConstituent& word, TVisit visit) const
	{
		for (const CGenericCollocationEntry& entry : word.GetGenericModel().Family->CollocationRoots) {
			const CCollocation& collocation = entry.Item->GetCollocation();
			// The list belongs to the whole family, so an entry counts only if the word still has
			// one of its classes.
			if (entry.Classes.Intersects(word.LexicalClasses) && !collocation.IsOnRequest() && isEnabled(collocation))
				visit(*entry.Item);
		}
	}

	template <class TVisit>
	void forEachIdiomRoot(const CPreciseConstituent& word, TVisit visit) const
	{
		for (const int index : word.LexicalClasses) {
			for (const CCollocation* const idiom : word.GetGenericModel().GetClass(index).GetIdioms()) {
				if (isEnabled(*idiom))
					visit(idiom->GetRootItem());
			}
		}
	}

	template <class TVisit>
	void forEachInheritedRoot(const CPreciseConstituent& word, TVisit visit) const
	{
		for (const int index : word.LexicalClasses) {
			const CSemanticClass& lexicalClass = word.GetGenericModel().GetClass(index);
			CSemanticClassIterator owner;
			// Moves from one class that has a list to the next, starting from the word's own
			// class.
			for (bool isFound = owner.FindClassWithList(&lexicalClass); isFound; isFound = owner.FindNext()) {
				for (const CCollocation* const collocation : owner.GetCollocations()) {
					// The family's list has already offered these roots, and visiting them here
					// would report the match twice.
					const bool isListed = areSourcesEnabled && !collocation->IsIdiom() && !collocation->IsOnRequest();
					if (!isListed && isEnabled(*collocation))
						visit(collocation->GetRootItem());
				}
			}
		}
	}

	bool mayHoldRoots(const CSurfaceSlot& slot) const
	{
		using enum TSurfaceSlotType;
		const TSurfaceSlotType type = slot.GetType();
		return type == Grammar || type == Lexical ||
		       (type == MovementResult && settings.UseMovementResultSlots && isMovementTarget(slot));
	}

	// A root that has moved away from its slot is reported like one that needs none.
	void matchThroughFiller(const CCollocationItem& root, CPreciseConstituent& parent, int slot,
	                        CPreciseFillerLink& filler)
	{
		CPreciseConstituent& word = *filler.Child;
		// Null means not tried yet, and false spares the search under every further parent. After
		// true, another parent only has to be attached: of two parents sharing a filler, the first
		// brings the match with its items, the second just its own link.
		const bool* const hasMatched = triedRoots.Find({&root, &word});
		if (hasMatched != nullptr && !*hasMatched)
			return;
		const bool isAttached =
			State.IsItemAdmissibleInSlot(root, parent, slot) && State.AllowsFillerSemanticSlot(root, filler);
		// An unattached match names no parent, so it is reported only when the root is first tried
		// at the word; repeating it for each parent would add nothing.
		if (!isAttached && (hasMatched != nullptr || !settings.UseMovementResultSlots ||
		                    !isAdmissibleAsMovementResult(root, parent, slot)))
			return;

		// Stays empty when an earlier result is reused, as the items below went to the sink with
		// the first report.
		CPreciseItemMatches below;
		if (hasMatched == nullptr) {
			const bool isMatched = State.MatchRoot(root, word, below);
			// A root turned away by the slot before this point isn't recorded, so another parent
			// may still try it.
			if (!settings.FirstFillerOnly)
				triedRoots.Add({&root, &word}, isMatched);
			if (!isMatched)
				return;
		}
		if (isAttached)
			sink.OnMatch({&parent, slot, &root, &filler, below});
		else
			sink.OnMatch({&word, CPreciseConstituent::NoSlot, &root, nullptr, below});
	}
};

} // namespace

// --- Matching

void CPreciseCollocationMatcher::MatchCollocationsInTree(CPreciseConstituent& root, const CDynamicBitSet& sources,
                                                         IMatchSink& sink) const
{
	CCollocationRootSearch(*this, sources, sink).VisitTree(root);
}

void CPreciseCollocationMatcher::MatchCollocations(std::span<CPreciseConstituent* const> roots,
                                                   const CDynamicBitSet& sources, IMatchSink& sink) const
{
	// One search for all roots, so a subtree that they share in a graph is visited once.
	CCollocationRootSearch search(*this, sources, sink);
	for (CPreciseConstituent* const root : roots) {
		Verify(root != nullptr, "collocations are looked for in a missing tree");
		search.VisitTree(*root);
	}
}

void CPreciseCollocationMatcher::MatchCollocationsAt(const CPreciseConstituentSet& constituents,
                                                     const CDynamicBitSet& sources, IMatchSink& sink) const
{
	// Nothing is descended into here: a word gets its own roots tried only if it is in the set,
	// though the fillers of such a word are tried through their slots.
	CCollocationRootSearch search(*this, sources, sink);
	for (CPreciseConstituent* const constituent : constituents)
		search.MatchAtConstituent(*constituent);
}

void CPreciseCollocationMatcher::MatchRootCollocations(CPreciseConstituent& constituent, const CDynamicBitSet& sources,
                                                       IMatchSink& sink) const
{
	CCollocationRootSearch search(*this, sources, sink);
	// Must be set before the matching starts. Roots with a slot restriction aren't tried in this
	// call, since no parent is looked at.
	search.State.AllowFreeChildren = false;
	search.MatchRootsAt(constituent);
}

bool CPreciseCollocationMatcher::MatchesCollocationThroughChild(const CPreciseConstituent& constituent,
                                                                const CCollocation& collocation) const
{
	const CCollocationItem& root = collocation.GetRootItem();
	CMatchState state(*this);
	// The constituent must have exactly one child slot, and that slot must suit the root;
	// otherwise the fillers aren't looked at.
	if (constituent.ChildCount() != 1 || !state.IsItemAdmissibleInSlot(root, constituent, 0))
		return false;
	const auto isRoot = [&](const CPreciseFillerLink& filler) {
		CPreciseItemMatches below;
		return state.AllowsFillerSemanticSlot(root, filler) && state.MatchItem(root, *filler.Child, below);
	};
	const CPreciseChildSlot& slot = constituent.Children.front();
	// Only the head filler is asked in a single tree, while in a graph any filler will do.
	return FirstFillerOnly ? isRoot(slot.Head()) : std::ranges::any_of(slot.Fillers(), isRoot);
}

// --- Classes. One that needs a controller stands in an item for any word that has one.

bool CPreciseCollocationMatcher::HasClassMatch(std::int32_t classNumber, const CPreciseConstituent& word) const
{
	const CSemanticClass& wanted = *word.GetDictionary().GetClass(classNumber);
	const CGenericModel& model = word.GetGenericModel();
	// An ordinary class is matched by any class of the word that descends from it, so an item may
	// name a broad class and accept narrower words.
	if (!wanted.IsControlled()) {
		return std::ranges::any_of(
			word.LexicalClasses, [&](int index) { return IsSemanticClassDescendantOf(model.GetClass(index), wanted); });
	}
	// The pronoun has taken the place of another model, so it counts as controlled even when links
	// are known.
	if (word.PreciseModel->IsSubstitutedPronoun() && word.PreciseModel->OriginalModel != nullptr)
		return true;
	// Until the links are set nobody can tell what controls the word, so a class that could have a
	// controller is accepted. Once they are set, this guess is no longer made.
	return !NonTreeLinks && word.LexicalClasses.Intersects(GetWildcardClasses(model));
}

CDynamicBitSet CPreciseCollocationMatcher::GetClassesMatchingItem(const CCollocationItem& item,
                                                                  const CGenericModel& model,
                                                                  const CDynamicBitSet& classes) const
{
	// An item that names no classes accepts them all.
	if (item.GetClasses().IsAbsent())
		return classes;
	CDynamicBitSet matching;
	// Take classes 2, 5 and 7, where 7 gets its meaning from a controller and the item names an
	// ancestor of 2. Without links the answer is 2 and 7; with links it is 2 alone.
	if (!NonTreeLinks) {
		matching = GetWildcardClasses(model);
		matching.Intersect(classes);
	}
	for (const std::int32_t number : item.GetClasses()) {
		const CSemanticClass& wanted = *model.GetDictionary().GetClass(number);
		// One controlled class among those of the item is enough to accept everything, whatever
		// has been gathered so far.
		if (wanted.IsControlled())
			return classes;
		for (const int index : classes) {
			if (IsSemanticClassDescendantOf(model.GetClass(index), wanted))
				matching.Add(index);
		}
	}
	return matching;
}

// --- Children

bool CPreciseCollocationMatcher::HasFreeChildren(const CCollocationItem& item, const CPreciseConstituent& word) const
{
	// Only three types of slot can make a child free. A lexical one must really be filled, an
	// idiomatic one counts just for the root of an idiom, and a movement result counts only while
	// no links are known.
	return std::ranges::any_of(word.Children, [&](const CPreciseChildSlot& slot) {
		switch (slot.GetSlot().GetType()) {
		case TSurfaceSlotType::Lexical:
			return !IsEmptyChild(slot.Child());
		case TSurfaceSlotType::Idiomatic:
			return IsIdiomRoot(item);
		case TSurfaceSlotType::MovementResult:
			return !NonTreeLinks;
		default:
			return false;
		}
	});
}

bool CPreciseCollocationMatcher::IsEmptyChild(const CPreciseConstituent& child) const
{
	// A silent child still counts as present if it may be shared by conjuncts or if a link leads
	// to it, because then it stands for a real word elsewhere.
	return !child.IsOvert() && MayBeUnshared(child) && FindCommonChildLinkTo(child) == nullptr;
}

// --- Links

bool CPreciseCollocationMatcher::HasCommonChildLinks() const
{
	// Improper links count here too, so a positive answer doesn't promise that
	// FindCommonChildLinkTo will find one for a given proform.
	return std::ranges::any_of(GetLinks(),
	                           [](const CPreciseNonTreeLink* link) { return link->Model->IsMovementLike(); });
}

const CPreciseNonTreeLink* CPreciseCollocationMatcher::FindCommonChildLinkTo(const CPreciseConstituent& proform) const
{
	for (const CPreciseNonTreeLink* const link : GetLinks()) {
		// Originals are compared because the link may have been made for another copy of the
		// proform. The first suitable link is taken, and null means that there is none.
		if (!link->IsImproperLink && link->Proform->OriginalConstituent == proform.OriginalConstituent &&
		    link->Model->IsMovementLike())
			return link;
	}
	return nullptr;
}
