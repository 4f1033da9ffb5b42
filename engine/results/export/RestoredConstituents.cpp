/*
 * Finds out for one structure what its restored constituents stand for, and gives each an id made
 * from the id of its parent, its slot and the ids of its candidates. The constructor does all the
 * work in a fixed order: candidates from the links, final targets, places in the tree, then ids;
 * the public queries only look up. The id table outlives the structure, which is how equal keys
 * get equal ids across structures. Chains are followed with a depth limited by the size of a
 * table, so that a cycle fails instead of running on.
 */
#include "results/export/RestoredConstituents.h"

#include "syntax/rough/GenericConstituentsGraph.h"

void CRestoredIdTable::BeginSentence(const CGenericConstituentsGraph& graph)
{
	// Graphs are told apart by address. For another graph with 40 constituents the first new id is
	// 41.
	if (genericGraph == &graph)
		return;
	restoredIdByKey.clear();
	genericGraph = &graph;
	lastId = graph.ConstituentCount();
}

std::int32_t CRestoredIdTable::GetId(const CKey& key)
{
	// The counter moves only if the key is new, so repeated questions leave no gaps.
	const auto [entry, isNew] = restoredIdByKey.try_emplace(key, lastId + 1);
	if (isNew)
		++lastId;
	return entry->second;
}

CRestoredConstituents::CRestoredConstituents(std::span<CPreciseNonTreeLink* const> links, CPreciseConstituent& root,
                                             CRestoredIdTable& ids, TCheckMode mode)
	: ids(ids), mode(mode)
{
	CollectRestoredTargets(links);
	for (auto& [proform, entry] : restoredTargets)
		ResolveRestoredTarget(entry, 1);
	AssignRestoredIds(root);
}

std::int32_t CRestoredConstituents::GetGenericId(const CPreciseConstituent& constituent) const
{
	if (constituent.IsOvert())
		return constituent.GenericConstituent->Id;
	const RestoredTargetEntry* const entry = restoredTargets.Find(constituent.OriginalConstituent);
	// An entry made from links alone has no id if its proform was never met in the tree.
	Verify(entry != nullptr && entry->Id != NoId, "a restored constituent is not in the tree");
	return entry->Id;
}

const CPreciseConstituent* CRestoredConstituents::FindTarget(const CPreciseConstituent& proform) const
{
	const RestoredTargetEntry* const entry = restoredTargets.Find(proform.OriginalConstituent);
	return entry != nullptr ? entry->Target : nullptr;
}

// --- Targets

using CControllersByProform = CIdentityMap<const CPreciseConstituent*>;

// The controllers that give proforms their classes. A shared dependent has no other than the one that it repeats.
static CControllersByProform findClassControllers(std::span<CPreciseNonTreeLink* const> links)
{
	const auto givesClass = [](const CPreciseNonTreeLink* link) {
		return !link->IsImproperLink && link->Model->IsClassReplicating();
	};
	CControllersByProform controllers;
	// Common children go first, because the second pass must know all of them to leave out their
	// other controllers, whatever the order of the links.
	CHashSet<TConstituentIdentity> commonChildren;
	for (const CPreciseNonTreeLink* const link : std::views::filter(links, givesClass)) {
		if (!link->SharesCommonChild())
			continue;
		const bool isFirst = commonChildren.insert(link->Proform->OriginalConstituent).second;
		Verify(isFirst, "a proform repeats two common children");
		controllers.Add(link->Proform->OriginalConstituent, link->Controller);
	}
	for (const CPreciseNonTreeLink* const link : std::views::filter(links, givesClass)) {
		if (!commonChildren.contains(link->Proform->OriginalConstituent))
			controllers.Add(link->Proform->OriginalConstituent, link->Controller);
	}
	return controllers;
}

static const CPreciseConstituent* skipRestoredControllers(const CPreciseConstituent* controller,
                                                          const CControllersByProform& controllers)
{
	for (int depth = 1; !controller->IsOvert(); ++depth) {
		const CPreciseConstituent* const* const next = controllers.Find(controller->OriginalConstituent);
		if (next == nullptr)
			break;
		// If A repeats B and B repeats overt C, there are two entries, and the walk from B takes
		// one step. If B repeated A instead, the second step would fail here.
		Verify(depth < controllers.size(), "proforms control each other");
		controller = *next;
	}
	return controller;
}

void CRestoredConstituents::CollectRestoredTargets(std::span<CPreciseNonTreeLink* const> links)
{
	const CControllersByProform controllers = findClassControllers(links);
	for (const auto& [proform, controller] : controllers) {
		const CPreciseConstituent* const candidate = skipRestoredControllers(controller, controllers);
		auto& candidates = restoredTargets[proform].Candidates;
		// Several links may lead to the same constituent, which then counts once.
		AddOnce(candidates, candidate);
	}
}

// A candidate may be a pronoun, which stands for something else in turn.
const CPreciseConstituent* CRestoredConstituents::ResolveRestoredTarget(RestoredTargetEntry& entry, int depth)
{
	if (entry.Target != nullptr)
		return entry.Target;
	const CPreciseConstituent* common = nullptr;
	for (const CPreciseConstituent* target : entry.Candidates) {
		if (RestoredTargetEntry* const next = restoredTargets.Find(target->OriginalConstituent)) {
			Verify(depth < restoredTargets.size(), "proforms control each other");
			target = ResolveRestoredTarget(*next, depth + 1);
		}
		// Candidates may differ as long as they all end at the same constituent.
		Verify(common == nullptr || common == target, "a proform stands for two constituents");
		common = target;
	}
	return entry.Target = common;
}

// --- Ids

// From left to right, which is the order of new ids.
void CRestoredConstituents::collectPlaces(CPreciseConstituent& parent, CPreciseConstituentSet& visited)
{
	if (!visited.Add(parent))
		return;
	for (const CPreciseChildSlot& slot : parent.Children) {
		for (const CPreciseFillerLink& link : slot.Fillers()) {
			// The place is noted before the visit, so a child that was already visited under
			// another parent still gets a place under this one.
			if (!link.Child->IsOvert())
				places.Add(link.Child->OriginalConstituent, {&parent, slot.GetSlotNumber()});
			collectPlaces(*link.Child, visited);
		}
	}
}

void CRestoredConstituents::AssignRestoredIds(CPreciseConstituent& root)
{
	CPreciseConstituentSet visited;
	collectPlaces(root, visited);
	for (auto& [identity, place] : places)
		AssignRestoredId(identity, place, 1);
}

std::int32_t CRestoredConstituents::AssignRestoredId(TConstituentIdentity identity, CPlace& place, int depth)
{
	if (place.Id != NoId)
		return place.Id;
	// A chain longer than the number of places must have come back to one of them.
	Verify(depth <= places.size(), "restored constituents depend on each other");

	// This also makes an entry for a constituent without links, whose key then has no targets.
	RestoredTargetEntry& entry = restoredTargets[identity];
	CRestoredIdTable::CKey key = {GetConstituentGenericId(*place.Parent, depth), place.SurfaceSlot, {}};
	for (const CPreciseConstituent* const candidate : entry.Candidates)
		key.TargetIds.push_back(GetConstituentGenericId(*candidate, depth));
	// The key must not depend on the order of the links: targets 7, 3, 7 become 3, 7.
	std::ranges::sort(key.TargetIds);
	key.TargetIds.erase(std::ranges::unique(key.TargetIds).begin(), key.TargetIds.end());

	const std::int32_t id = claimId(std::move(key), identity);
	// A constituent may hang on several copies of its parent, but all of these places must yield
	// one id.
	Verify(entry.Id == NoId || entry.Id == id, "a constituent is restored in two places");
	return place.Id = entry.Id = id;
}

// If two constituents have the same key in tolerant mode, the first keeps the id of attempt 0 and
// the second moves on to attempt 1. In other modes the clash is an error.
std::int32_t CRestoredConstituents::claimId(CRestoredIdTable::CKey key, TConstituentIdentity identity)
{
	for (;; ++key.Attempt) {
		const std::int32_t id = ids.GetId(key);
		if (identityByRestoredId.try_emplace(id, identity).first->second == identity)
			return id;
		Verify(mode == TCheckMode::Tolerant, "two constituents are restored in one place");
	}
}

std::int32_t CRestoredConstituents::GetConstituentGenericId(const CPreciseConstituent& constituent, int depth)
{
	if (constituent.IsOvert())
		return constituent.GenericConstituent->Id;
	// One place is enough, since all places of a constituent must agree on its id.
	CPlace* const place = places.Find(constituent.OriginalConstituent);
	Verify(place != nullptr, "a restored constituent is not in the tree");
	return AssignRestoredId(constituent.OriginalConstituent, *place, depth + 1);
}
