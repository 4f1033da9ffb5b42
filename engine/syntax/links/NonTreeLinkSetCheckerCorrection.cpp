// Candidates are made one by one, each with a proform of its own. Here copies of them are made into one consistent set.

#include "syntax/links/NonTreeLinkSetChecker.h"

namespace {

// False when it is neither in the tree nor a proform of the set.
bool completeControllerPlace(CPreciseNonTreeLink& link, const CNonTreeLinkTreeIndex& tree,
                             const CBaseNonTreeLinks& links)
{
	// A place that is already known is kept. After that the tree is asked, and last the links
	// themselves, for a controller that is the proform of another link and takes over the place
	// where that one hangs.
	if (link.ControllerParent != nullptr)
		return true;
	if (const CNonTreeLinkTreeIndex::CPlace* const place = tree.FindPlace(*link.Controller)) {
		link.ControllerParent = place->Parent;
		link.ControllerSlot = place->Slot;
		return true;
	}
	const auto attaching = std::ranges::find(links, link.Controller, &CBaseNonTreeLink::Proform);
	if (attaching == links.end())
		return false;
	Verify((*attaching)->ProformParent != nullptr, "a proform outside the tree has no parent");
	link.ControllerParent = (*attaching)->ProformParent;
	link.ControllerSlot = (*attaching)->ProformSlot;
	return true;
}

// Where the answer is false, the copies that were made are there all the same.
bool makeCorrectedLinkCopies(const CNonTreeLinkSetChecker& checker, const CNonTreeLinkTreeIndex& tree,
                             CBaseNonTreeLinks& copies)
{
	CNonTreeLinkMap<CBaseNonTreeLink*> images;
	copies.reserve(checker.Links.size());
	for (const CBaseNonTreeLink* const source : checker.Links) {
		// The copy enters the list before anything can fail, so that the caller can delete it
		// after a refusal.
		CBaseNonTreeLink* const copy = copies.emplace_back(source->Clone());
		// Other links know a variant only by its group.
		const CBaseNonTreeLink* knownAs = source;
		if (CPreciseNonTreeLink* const inner = copy->AsPrecise()) {
			if (!completeControllerPlace(*inner, tree, checker.Links))
				return RefuseLink(u"Missing controller parent", *copy);
			// The copy is filed under its group and leaves it at the same time. References to the
			// group then lead to this chosen variant, which stands alone in the new set.
			if (inner->VariantGroup != nullptr)
				knownAs = std::exchange(inner->VariantGroup, nullptr);
			inner->VariantList.clear();
		}
		images.Add(knownAs, copy);
	}
	// A second pass is needed, because a link may refer to one that comes later in the list and
	// has no image until all are copied.
	for (CBaseNonTreeLink* const copy : copies) {
		// In relaxed mode these references are dropped before the remapping, so that a link
		// missing from the set can't fail it through them.
		if (checker.IsRelaxed) {
			copy->GoesThrough.clear();
			copy->AdditionalDependencies.clear();
		}
		if (!copy->RemapLinks(images))
			return RefuseLink(u"Missing dependent link", *copy);
	}
	return true;
}

// Links are partners when they give a class to the same proform, or to empty ones in the same slot. Where partners say
// the same thing, their proforms become one.
class CSharedProformResolver {
public:
	// Keeps references only. The links are changed in place, so the checker sees each change when
	// it looks for cycles.
	CSharedProformResolver(const CNonTreeLinkSetChecker& checker, const CNonTreeLinkTreeIndex& tree)
		: checker(checker), tree(tree), links(checker.Links)
	{
	}

	bool ResolveSharedProforms();

private:
	static constexpr int NoPartner = -1;
	struct CPairing {
		int Next = NoPartner;
		bool HasPartner = false; // then the link is inside the sentence
		const CPreciseConstituent* OriginalController = nullptr;
	};
	using CGroup = CShortArray<CPreciseNonTreeLink*, 8>;

	const CNonTreeLinkSetChecker& checker;
	const CNonTreeLinkTreeIndex& tree;
	const CBaseNonTreeLinks& links;
	// Entry i belongs to links[i]. This holds because links are neither added nor removed while
	// proforms are being merged.
	CShortArray<CPairing, 32> pairings; // one for each link
	CIdentityMap<CPreciseConstituent*> replacements;
	// Those that an improper link has brought along, at any depth.
	CPreciseConstituentSet improperDependentProforms;

	// May be used only for a link that has a partner, as external links with partners are refused
	// during the pairing.
	CPreciseNonTreeLink& partner(int index) const { return *links[index]->AsPrecise(); }
	bool haveSameOrigin(int first, int second) const
	{
		return pairings[first].OriginalController == pairings[second].OriginalController;
	}

	bool isFreeOfCycles() const;
	bool PairSharedProforms();
	void FindOriginalControllers();
	const CPreciseNonTreeLink* findLinkThatLendsClass(const CPreciseConstituent& proform) const;
	bool MarkCoordinatedControllersImproper();
	CGroup collectCoordinatedPartners(int first) const;
	void CollectImproperDependentProforms();
	void collectProformsBelow(const CPreciseConstituent& controller);
	void MergeProformsOfSameController();
	void MergeCommonChildProforms();
	template <class TLeads, class TJoins>
	void mergePartners(TLeads leads, TJoins joins);
	CPreciseConstituent& ChooseRepresentativeProform(const CGroup& group) const;
	void replaceProforms(const CGroup& group, CPreciseConstituent& representative);
	bool RemapLinkEnds();
};

// Coordinated controllers are settled first, then proforms with the same original controller are
// merged, and common children last. Each stage only notes its replacements. They have to be
// carried out, and the original controllers found anew, before the next stage compares origins.
bool CSharedProformResolver::ResolveSharedProforms()
{
	if (!isFreeOfCycles() || !PairSharedProforms())
		return false;
	if (MarkCoordinatedControllersImproper()) {
		// Must run before the ends are remapped. Until then an improper link still has its own
		// proform, and what hangs below that can be told from what hangs below the proper one.
		CollectImproperDependentProforms();
		if (!RemapLinkEnds())
			return false;
		FindOriginalControllers();
	}
	MergeProformsOfSameController();
	if (std::ranges::any_of(links, &CBaseNonTreeLink::SharesCommonChild)) {
		if (!RemapLinkEnds())
			return false;
		FindOriginalControllers();
		MergeCommonChildProforms();
	}
	return RemapLinkEnds();
}

bool CSharedProformResolver::isFreeOfCycles() const
{
	if (!checker.HasCycle())
		return true;
	LogCheckFailure(u"Links cycle found");
	return false;
}

// Chains each link to its next later partner. If links 0, 2 and 5 are partners, their Next values
// are 2, 5 and NoPartner, and all three have HasPartner set. So the last of them is known by
// HasPartner, while a loop over Next ends there.
bool CSharedProformResolver::PairSharedProforms()
{
	const auto arePartners = [](const CBaseNonTreeLink& first, const CBaseNonTreeLink& second) {
		return HaveSameProformPlace(first, second) && first.Model->IsClassReplicating() &&
		       second.Model->IsClassReplicating() &&
		       (first.Proform == second.Proform || (!first.Proform->IsOvert() && !second.Proform->IsOvert()));
	};
	pairings.resize(static_cast<int>(links.size()));
	for (int i = 0; i < pairings.size(); ++i) {
		int next = i + 1;
		while (next < pairings.size() && !arePartners(*links[i], *links[next]))
			++next;
		if (next == pairings.size())
			continue;
		pairings[i].Next = next;
		for (const int index : {i, next}) {
			if (links[index]->AsExternal() != nullptr)
				return RefuseLink(u"External link with shared proform", *links[index]);
			pairings[index].HasPartner = true;
		}
	}
	FindOriginalControllers();
	return true;
}

// Climbs from the controller through the links that lend it its class, up to one that has no such
// link. Two proforms that got their class by different ways from one source then have the same
// origin. It has to be called again after ends are remapped or links are made improper.
void CSharedProformResolver::FindOriginalControllers()
{
	for (int i = 0; i < pairings.size(); ++i) {
		if (!pairings[i].HasPartner)
			continue;
		const CPreciseConstituent* controller = partner(i).Controller;
		for (int steps = 0; const CPreciseNonTreeLink* const link = findLinkThatLendsClass(*controller); ++steps) {
			// A climb of more steps than there are links must have come to some link twice.
			Verify(steps < pairings.size(), "controllers form a cycle");
			controller = link->Controller;
		}
		pairings[i].OriginalController = controller;
	}
}

// Improper links lend nothing, and of the class replicating links only common children and slot
// control are followed. Links of other kinds end the climb.
const CPreciseNonTreeLink* CSharedProformResolver::findLinkThatLendsClass(const CPreciseConstituent& proform) const
{
	for (const CBaseNonTreeLink* const link : links) {
		const CPreciseNonTreeLink* const inner = link->AsPrecise();
		if (inner != nullptr && link->Proform == &proform && !inner->IsImproperLink &&
		    link->Model->IsClassReplicating() &&
		    (link->SharesCommonChild() || link->Model->As<CSlotControlModel>() != nullptr))
			return inner;
	}
	return nullptr;
}

// Conjuncts that control one position fill it once: by the link with the most direct path.
bool CSharedProformResolver::MarkCoordinatedControllersImproper()
{
	bool isAnyMarked = false;
	for (int i = 0; i < pairings.size(); ++i) {
		const CGroup group = collectCoordinatedPartners(i);
		if (group.size() < 2)
			continue;
		// Of paths with 2, 0 and 1 intermediate links the second is proper; among equals the first
		// one wins. The others stay in the set as improper links and will get the same proform.
		const CPreciseNonTreeLink* const proper = *std::ranges::min_element(
			group, {}, [](const CPreciseNonTreeLink* link) { return link->GoesThrough.size(); });
		replaceProforms(group, *proper->Proform);
		for (CPreciseNonTreeLink* const link : group) {
			if (link != proper)
				link->MakeImproper();
		}
		isAnyMarked = true;
	}
	return isAnyMarked;
}

// The group is empty when the link has no later partner, is improper already, or isn't controlled
// by the owner of a slot rule. So links that were marked in an earlier round start no group of
// their own.
CSharedProformResolver::CGroup CSharedProformResolver::collectCoordinatedPartners(int first) const
{
	CGroup group;
	if (pairings[first].Next == NoPartner)
		return group;
	CPreciseNonTreeLink& link = partner(first);
	const auto* const model = link.Model->As<CSlotControlModel>();
	if (link.IsImproperLink || model == nullptr || !model->RuleVariant.IsOwnerController())
		return group;

	group.push_back(&link);
	for (int next = pairings[first].Next; next != NoPartner; next = pairings[next].Next) {
		CPreciseNonTreeLink& other = partner(next);
		// Partners with the same origin are left out here, since they aren't different conjuncts
		// but candidates for the merging that follows.
		if (!other.IsImproperLink && !haveSameOrigin(first, next) && FollowSameRule(link, other) &&
		    tree.AreCoordinated(*link.Controller, *other.Controller))
			group.push_back(&other);
	}
	return group;
}

void CSharedProformResolver::CollectImproperDependentProforms()
{
	for (const CBaseNonTreeLink* const link : links) {
		if (link->AsPrecise() != nullptr && link->AsPrecise()->IsImproperLink)
			collectProformsBelow(*link->Proform);
	}
}

void CSharedProformResolver::collectProformsBelow(const CPreciseConstituent& controller)
{
	// Notes the proforms that are attached under this controller, but not the controller itself.
	// The recursion goes on only from a proform that was new to the set, so it comes to an end.
	if (!NeedsAttachingLink(controller))
		return;
	for (const CBaseNonTreeLink* const link : links) {
		const CPreciseNonTreeLink* const inner = link->AsPrecise();
		if (inner != nullptr && inner->Controller == &controller && !inner->IsImproperLink && link->AttachesProform() &&
		    link->Model->IsClassReplicating() && improperDependentProforms.Add(*link->Proform))
			collectProformsBelow(*link->Proform);
	}
}

void CSharedProformResolver::MergeProformsOfSameController()
{
	mergePartners([](const CPreciseNonTreeLink& link) { return !link.SharesCommonChild(); }, FollowSameRule);
}

void CSharedProformResolver::MergeCommonChildProforms()
{
	CPreciseNonTreeLinks inner;
	checker.GetPreciseLinks(inner);
	// The ends of a chain of sharing links may differ while the child is the same. If the second
	// conjunct has it from the first and the third from the second, both links lead to the child
	// in the first, and their proforms can be merged.
	mergePartners([](const CPreciseNonTreeLink& link) { return link.SharesCommonChild(); },
	              [&](const CPreciseNonTreeLink& link, const CPreciseNonTreeLink& other) {
					  return other.SharesCommonChild() && GetCommonChildChainTop(inner, *link.Controller) ==
		                                                      GetCommonChildChainTop(inner, *other.Controller);
				  });
}

// Each link that leads gathers the later partners that have its original controller and join it.
template <class TLeads, class TJoins>
void CSharedProformResolver::mergePartners(TLeads leads, TJoins joins)
{
	CShortArray<bool, 32> isTaken;
	isTaken.resize(pairings.size());
	for (int i = 0; i < pairings.size(); ++i) {
		// A link without a later partner has nobody to gather, and one that is taken already
		// belongs to an earlier leader.
		if (isTaken[i] || pairings[i].Next == NoPartner || !leads(partner(i)))
			continue;
		CGroup group;
		group.push_back(&partner(i));
		for (int next = pairings[i].Next; next != NoPartner; next = pairings[next].Next) {
			if (isTaken[next])
				continue;
			// Nothing needs replacing here, so the link is only kept from leading. With proforms
			// p, p and q, the second link is taken and the third may join. If q is chosen, the
			// second link follows too, because replacements go by constituent and are applied to
			// all links.
			if (partner(next).Proform == partner(i).Proform) {
				isTaken[next] = true;
			} else if (haveSameOrigin(i, next) && joins(partner(i), partner(next))) {
				group.push_back(&partner(next));
				isTaken[next] = true;
			}
		}
		replaceProforms(group, ChooseRepresentativeProform(group));
	}
}

// Prefers a proform that doesn't depend on an improper link. When the whole group depends on such
// links, the first is taken.
CPreciseConstituent& CSharedProformResolver::ChooseRepresentativeProform(const CGroup& group) const
{
	const auto found = std::ranges::find_if(
		group, [&](const CPreciseNonTreeLink* link) { return !improperDependentProforms.Contains(*link->Proform); });
	return *(found != group.end() ? *found : group[0])->Proform;
}

// Only notes the change; the links keep their ends until RemapLinkEnds. The representative is
// never replaced by itself.
void CSharedProformResolver::replaceProforms(const CGroup& group, CPreciseConstituent& representative)
{
	for (const CPreciseNonTreeLink* const link : group) {
		if (link->Proform != &representative)
			replacements[link->Proform->OriginalConstituent] = &representative;
	}
}

// Carries out the replacements that have been noted.
bool CSharedProformResolver::RemapLinkEnds()
{
	if (replacements.empty())
		return true;
	for (CBaseNonTreeLink* const link : links)
		link->RemapConstituents(replacements);
	// Cleared so that the next stage starts afresh and doesn't apply old replacements again.
	// Merging two proforms may close a ring that neither had alone, hence the new search for
	// cycles.
	replacements.clear();
	return isFreeOfCycles();
}

// Those that are dropped stay on the heap: others may point to them.
void dropDuplicatesOfLinkSet(CBaseNonTreeLinks& links)
{
	for (std::size_t i = 0; i < links.size(); ++i) {
		if (links[i]->AsPrecise() == nullptr)
			continue;
		// Goes from the end down, so that erasing one link doesn't shift those still to be
		// compared.
		for (std::size_t j = links.size() - 1; j > i; --j) {
			const CPreciseNonTreeLink *const kept = links[i]->AsPrecise(), *const other = links[j]->AsPrecise();
			if (other == nullptr || other->Controller != kept->Controller || other->Proform != kept->Proform ||
			    !FollowSameRule(*kept, *other))
				continue;
			// A proper link takes the place of an improper duplicate. This is why kept is read
			// anew for each j.
			if (kept->IsImproperLink && !other->IsImproperLink)
				links[i] = links[j];
			links.erase(links.begin() + j);
		}
	}
}

// The control of a common child, for its repetition in another conjunct. It has been paid for.
CPreciseNonTreeLink* repeatControlForCommonChild(CPreciseNonTreeLink& control, const CBaseNonTreeLink& sharing)
{
	const CSlotControlModel& model = *control.Model->As<CSlotControlModel>();
	Verify(HaveSameSlotNumber(control.ProformSlot, sharing.ProformSlot), "a common child fills two different slots");
	Verify(sharing.ProformParent != nullptr, "a common child has no conjunct");
	const TConstituentIdentity conjunct = control.ProformParent->OriginalConstituent;
	const TConstituentIdentity child = control.Proform->OriginalConstituent;
	// The rule must lie outside the child and must not be owned by the conjunct. The conjunct may
	// be its slot filler, though, and that case is handled below.
	Verify(model.RuleOwnerIdentity != conjunct && model.RuleOwnerIdentity != child &&
	           model.RuleSlotFillerIdentity != child,
	       "a rule inside a conjunct has found a controller outside");

	CPreciseNonTreeLink* const repeated = control.Clone();
	repeated->BaseLink = &control;
	repeated->Proform = sharing.Proform;
	repeated->ProformParent = sharing.ProformParent;
	repeated->ProformSlot = sharing.ProformSlot;
	repeated->Quality = {};
	// The rule was applied for the conjunct as the filler of a slot, so the repetition needs a
	// model that names its own conjunct there. Otherwise the clone keeps the model it came with.
	if (model.RuleSlotFillerIdentity == conjunct) {
		repeated->Model =
			new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, model.RuleOwnerIdentity, model.RuleSlot,
		                          model.RuleVariant, sharing.ProformParent->OriginalConstituent);
	}
	return repeated;
}

// "He wants to sing and dance". The new links have their turn too, for a third conjunct.
void PropagateControlThroughCommonChildren(CBaseNonTreeLinks& links, const CNonTreeLinkTreeIndex& tree)
{
	const std::size_t givenCount = links.size();
	// The outer loop also runs over the links it adds, while sharing links are sought among the
	// given ones. If control reaches the child in the first conjunct, a link to the second is
	// added, and when its turn comes, it gives one to the third. This ends because sharing links
	// form no cycle by now.
	for (std::size_t i = 0; i < links.size(); ++i) {
		CPreciseNonTreeLink* const control = links[i]->AsPrecise();
		if (control == nullptr || control->Model->As<CSlotControlModel>() == nullptr)
			continue;
		for (std::size_t j = 0; j < givenCount; ++j) {
			// Control from inside the conjunct isn't repeated: the other conjunct doesn't contain
			// that controller.
			if (links[j]->SharesCommonChild() && links[j]->AsPrecise()->Controller == control->Proform &&
			    !tree.IsAncestorOrSelf(*control->ProformParent, *control->Controller))
				links.push_back(repeatControlForCommonChild(*control, *links[j]));
		}
	}
}

} // namespace

// Replaces the links by copies of its own, or leaves them as they were. On failure the copies made
// so far are deleted, and neither Links nor ownsLinks is touched.
bool CNonTreeLinkSetChecker::CorrectLinks()
{
	CBaseNonTreeLinks copies;
	if (!makeCorrectedLinkCopies(*this, tree, copies)) {
		for (const CBaseNonTreeLink* const copy : copies)
			delete copy;
		return false;
	}
	Links = std::move(copies);
	ownsLinks = true;
	return true;
}

// CorrectLinks has to succeed first, because from here on the links themselves are changed. After
// a refusal they may be left partly merged.
bool CNonTreeLinkSetChecker::NormalizeLinks()
{
	Verify(ownsLinks, "only copies of links may be merged");
	if (!CSharedProformResolver(*this, tree).ResolveSharedProforms())
		return false;
	// Duplicates appear once proforms have been merged, so they are dropped after that, and before
	// control is passed on, or each duplicate would be repeated for the other conjuncts as well.
	dropDuplicatesOfLinkSet(Links);
	PropagateControlThroughCommonChildren(Links, tree);
	return true;
}
