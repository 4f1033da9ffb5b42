/*
 * Finds out which constituent a word really belongs to when it has several places in a tree, and
 * what the proforms and restored constituents stand for. First the tree is walked to record the
 * parent and slot of each constituent that isn't overt. Then the links outside the tree are read
 * twice: to chain the places of one word to a single owner, and to collect the antecedents of
 * proforms, whose controllers are replaced by those owners. At last each chain of antecedents is
 * followed to its end, and the restored constituents receive their targets. Constituents are
 * identified by OriginalConstituent throughout.
 */
#include "semantics/alignment/ProformControllers.h"

#include "syntax/trees/SyntacticStructure.h"

CProformControllers::CProformControllers(const CSyntacticStructure& structure)
{
	// The records must be there first: choosing between owners climbs through them, and targets
	// are stored in them.
	CollectRestoredConstituents(*structure.Root);
	ResolveControllers(structure.NonTreeLinks);
}

// The root gets no record itself. A climb from a restored constituent thus has to meet an overt
// one on its way, at the latest the root.
void CProformControllers::CollectRestoredConstituents(CPreciseConstituent& parent)
{
	for (const CPreciseChildSlot& slot : parent.Children) {
		CPreciseConstituent& child = slot.Child();
		if (!child.IsOvert())
			restored.Add(child.OriginalConstituent, {&parent, slot.GetSlotNumber()});
		CollectRestoredConstituents(child);
	}
}

void CProformControllers::ResolveControllers(CLinks links)
{
	// Antecedents are collected after the owners, because they leave out proforms that have an
	// owner and point to the owners of their controllers.
	collectWordOwners(links);
	collectAntecedents(links);
	for (const auto& [proform, antecedent] : antecedents)
		resolveAntecedents(proform, 1);
}

// ==== Words in several places

// Of such a link both ends are one word.
static bool joinsPlacesOfWord(const CPreciseNonTreeLink& link)
{
	return link.IsOfType(::TNonTreeLinkType::Movement) || link.SharesCommonChild();
}

void CProformControllers::collectWordOwners(CLinks links)
{
	// Put off until every first link is in, since only then do the chains have their final ends to
	// compare.
	CArray<const CPreciseNonTreeLink*> furtherLinks; // of proforms that have an owner already
	for (const CPreciseNonTreeLink* const link : links) {
		if (link->IsImproperLink || !joinsPlacesOfWord(*link))
			continue;
		if (!link->SharesCommonChild())
			movedWords.insert(link->Controller->OriginalConstituent);
		if (wordOwners.contains(link->Proform->OriginalConstituent))
			furtherLinks.push_back(link);
		else
			wordOwners.Add(link->Proform->OriginalConstituent, link->Controller);
	}
	// Where two chains begin at one place, the end of the one stands for that of the other.
	for (const CPreciseNonTreeLink* const link : furtherLinks) {
		// If A leads to both B and C, the ends are B and C. When C is better, B gets C as its
		// owner, and A reaches C through B. Only an end gets a new entry, so no owner is replaced,
		// and as equal ends are skipped, no circle arises.
		const CPreciseConstituent& end = GetWordOwner(*link->Proform);
		const CPreciseConstituent& otherEnd = GetWordOwner(*link->Controller);
		if (end.OriginalConstituent == otherEnd.OriginalConstituent)
			continue;
		if (isBetterOwner(otherEnd, end))
			wordOwners.Add(end.OriginalConstituent, &otherEnd);
		else
			wordOwners.Add(otherEnd.OriginalConstituent, &end);
	}
}

const CPreciseConstituent& CProformControllers::GetWordOwner(const CPreciseConstituent& constituent) const
{
	const CPreciseConstituent* owner = &constituent;
	for (int depth = 0; const auto* const next = wordOwners.Find(owner->OriginalConstituent); ++depth) {
		// A chain without a circle has at most as many steps as there are entries, so one more
		// step proves a circle.
		Verify(depth < wordOwners.size(), "places of a word lead round in a circle");
		owner = *next;
	}
	return *owner;
}

// One that is written comes first, then the earlier one. What is only understood stands where its parent does.
bool CProformControllers::isBetterOwner(const CPreciseConstituent& constituent, const CPreciseConstituent& other) const
{
	if (constituent.IsOvert() != other.IsOvert())
		return constituent.IsOvert();
	const CPreciseConstituent& place = findOvertAncestor(constituent);
	const CPreciseConstituent& otherPlace = findOvertAncestor(other);
	// A place with a core beats one without, and only then do positions count: 4 wins over 9. If
	// all is equal the answer is false, and the end on the proform's side stays the owner.
	if (place.IsCoreless() != otherPlace.IsCoreless())
		return otherPlace.IsCoreless();
	return place.CoreBegin < otherPlace.CoreBegin;
}

const CPreciseConstituent& CProformControllers::findOvertAncestor(const CPreciseConstituent& constituent) const
{
	const CPreciseConstituent* ancestor = &constituent;
	while (!ancestor->IsOvert())
		ancestor = GetRestoredRecord(*ancestor).Parent;
	return *ancestor;
}

// ==== Words that stand for others

void CProformControllers::collectAntecedents(CLinks links)
{
	for (const CPreciseNonTreeLink* const link : links) {
		const TConstituentIdentity proform = link->Proform->OriginalConstituent;
		// "He became a doctor": a constituent with a word of its own stands for nothing.
		const bool hasOwnMeaning = !link->Model->IsClassReplicating() ||
		                           link->Model->GetControllerKind() == CBaseNonTreeLink::TControllerKind::Constituent;
		// A proform with an owner is only another place of a word, so it needs no antecedent.
		if (!link->IsImproperLink && !hasOwnMeaning && !joinsPlacesOfWord(*link) && !wordOwners.contains(proform))
			antecedents.Add(proform, {link->Proform, &GetWordOwner(*link->Controller)});
	}
}

// Answers where the chain of a proform ends.
const CPreciseConstituent* CProformControllers::resolveAntecedents(TConstituentIdentity proform, int depth)
{
	// Each chain is resolved once. A proform with several antecedents comes up repeatedly in the
	// loop of ResolveControllers and is answered from here.
	if (const CPreciseConstituent* const* const known = finalTargets.Find(proform))
		return *known;
	// Two proforms that stand for each other make two entries, and the third call, at depth 3,
	// fails here instead of going on forever.
	Verify(depth <= antecedents.size(), "proforms stand for each other in a circle");
	const CPreciseConstituent* target = nullptr;
	for (const CAntecedent& antecedent : antecedents.ValuesOf(proform)) {
		const TConstituentIdentity controller = antecedent.Controller->OriginalConstituent;
		const CPreciseConstituent* const end =
			antecedents.contains(controller) ? resolveAntecedents(controller, depth + 1) : antecedent.Controller;
		// Antecedents may differ as long as their chains end at the same constituent.
		Verify(target == nullptr || target == end, "a proform stands for two constituents");
		target = end;
		// Comes after the recursion, so that a restored controller has its own targets before they
		// are passed on. An overt proform has no record to hold any.
		if (!antecedent.Proform->IsOvert())
			addTargets(*antecedent.Proform, *antecedent.Controller);
	}
	return finalTargets.Add(proform, target);
}

// What is only understood passes on what it stands for itself.
void CProformControllers::addTargets(const CPreciseConstituent& proform, const CPreciseConstituent& controller)
{
	// If a restored P stands for a restored Q, and Q for N, P gets N. If Q is overt, P gets Q
	// itself, though its final target is still N. The targets are copied, so the record can grow
	// meanwhile.
	CArray<const CPreciseConstituent*> added = {&controller};
	if (!controller.IsOvert() && antecedents.contains(controller.OriginalConstituent))
		added = GetRestoredRecord(controller).Targets;
	CRestoredRecord* const record = restored.Find(proform.OriginalConstituent);
	Verify(record != nullptr, "a proform has no place in the tree");
	for (const CPreciseConstituent* const target : added)
		AddOnce(record->Targets, target);
}

// Only for constituents that aren't overt, as others have no record and fail the check.
auto CProformControllers::GetRestoredRecord(const CPreciseConstituent& constituent) const -> const CRestoredRecord&
{
	const CRestoredRecord* const record = restored.Find(constituent.OriginalConstituent);
	Verify(record != nullptr, "a constituent without text is not in the tree");
	return *record;
}

// A restored constituent is spelled by its target only if that is the only one and also the end of
// the chain. If it stands for an overt pronoun that stands for a noun, the two differ, and the
// constituent itself is returned, as it is when it has no targets.
const CPreciseConstituent& CProformControllers::GetSpeller(const CPreciseConstituent& constituent) const
{
	if (constituent.IsOvert())
		return constituent;
	const CArray<const CPreciseConstituent*>& targets = GetRestoredRecord(constituent).Targets;
	const CPreciseConstituent* const* const last = finalTargets.Find(constituent.OriginalConstituent);
	const bool isSingle = last != nullptr && targets.size() == 1 && targets.front() == *last;
	return isSingle ? *targets.front() : constituent;
}
