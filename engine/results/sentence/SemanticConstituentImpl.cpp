/*
 * Carries out what constituents and their tree links need from the rest of the sentence, and keeps
 * the list of children in order. Questions about collocations go from a link to its parent, from
 * there to the core and on to the storage that the whole sentence shares. That storage holds plain
 * pointers to links, so each removal of a link tells it before the link is destroyed. Removing a
 * child also updates the conjunctions of its neighbours.
 */
#include "results/sentence/SemanticConstituentImpl.h"

#include "results/sentence/SemanticSentenceImpl.h"

using namespace SembraEngine;

// Links.

ISemanticConstituent& CSemanticTreeLink::GetParent() const { return *Parent; }
ISemanticConstituent& CSemanticTreeLink::GetChild() const { return *Child; }
bool CSemanticTreeLink::HasStructureNumber(int structure) const { return Parent->HasStructureNumber(structure); }
bool CSemanticTreeLink::SharesStructureWith(const CDynamicBitSet& structures) const
{
	return Parent->SharesStructureWith(structures);
}

bool CSemanticTreeLink::IsCollocationRoot() const { return Parent->GetCollocations().IsInRootItem(*this); }
bool CSemanticTreeLink::IsCollocationPart() const { return Parent->GetCollocations().IsInInnerItem(*this); }
void CSemanticTreeLink::GetCollocationItemMatches(CArray<ISemanticCollocationItemMatch*>& items) const
{
	Parent->GetCollocations().GetItemsOf(*this, items);
}
void CSemanticTreeLink::GetCollocationMatches(CArray<ISemanticCollocationMatch*>& matches) const
{
	Parent->GetCollocations().GetMatchesRootedAt(*this, matches);
}
void CSemanticTreeLink::GetCollocationMatchesOfKind(TCollocationType type,
                                                    CArray<ISemanticCollocationMatch*>& matches) const
{
	Parent->GetCollocations().GetMatchesRootedAt(*this, matches, type);
}

// Children.

ISemanticTreeLink& CSemanticConstituentImpl::GetChildLink(int alternative, int index) const
{
	const CChild& child = childAt(alternative);
	Verify(index >= 0 && index < std::ssize(child.Links), "a child has no such link");
	return *child.Links[index];
}

int CSemanticConstituentImpl::FindChildAlternative(const ISemanticTreeLink& link) const
{
	// Looks for this very object, not an equal one. A link handed to InsertChildLinks is copied,
	// so asking with the caller's own gives -1.
	const auto child = std::ranges::find_if(children, [&](const CChild& c) {
		return std::ranges::any_of(c.Links, [&](const CTreeLinkPtr& own) { return own.get() == &link; });
	});
	return child != children.end() ? static_cast<int>(child - children.begin()) : -1;
}

int CSemanticConstituentImpl::FindAlternativeOfChild(const CSemanticConstituentImpl& constituent) const
{
	const auto child = std::ranges::find_if(children, [&](const CChild& c) {
		return std::ranges::any_of(c.Links, [&](const CTreeLinkPtr& link) { return link->Child == &constituent; });
	});
	return child != children.end() ? static_cast<int>(child - children.begin()) : -1;
}

std::span<const std::int32_t> CSemanticConstituentImpl::GetConjunctionRules(int alternative) const
{
	// Without a conjunction the rules are not shown, even if some are set. The result is a view
	// into the child and holds only while that stays as it is.
	const CConjunctionInfo& conjunction = childAt(alternative).Conjunction;
	return conjunction.HasConjunction ? conjunction.Rules.Elements() : std::span<const std::int32_t>();
}

void CSemanticConstituentImpl::InsertChildLinks(std::span<const CSemanticTreeLink> links, int alternative)
{
	Verify(alternative >= 0 && alternative <= GetChildAlternativeCount(), "there is no such place for a child");
	// Nothing may come between a child and the next one it is joined to. For the same reason, a
	// conjunction is set only after the second child is there: if the last child already had one,
	// adding another child would fail.
	Verify(alternative == 0 || !HasConjunction(alternative - 1), "a child between two conjuncts");
	CChild child;
	for (const CSemanticTreeLink& link : links) {
		Verify(link.Parent == this, "a link of another parent");
		child.Links.push_back(std::make_unique<CSemanticTreeLink>(link));
	}
	children.insert(children.begin() + alternative, std::move(child));
}

// The storage must forget a link while it still exists, or its items would point to a destroyed
// object. Children may end up without links but keep their places, so alternative numbers stay
// valid. The storage is fetched only when a link goes, so a constituent without a core is no
// obstacle if nothing matches.
template <class TCondition>
void CSemanticConstituentImpl::removeLinksIf(TCondition condition)
{
	for (CChild& child : children) {
		std::erase_if(child.Links, [&](const CTreeLinkPtr& link) {
			if (!condition(*link))
				return false;
			GetCollocations().RemoveTreeLink(*link);
			return true;
		});
	}
}

void CSemanticConstituentImpl::RemoveChildLink(const CSemanticTreeLink& link)
{
	// The link is destroyed here, so the caller's reference must not be used afterwards.
	Verify(FindChildAlternative(link) != -1, "a link of another parent");
	removeLinksIf([&](const CSemanticTreeLink& own) { return &own == &link; });
}

void CSemanticConstituentImpl::RemoveLinksToChild(const CSemanticConstituentImpl& child)
{
	removeLinksIf([&](const CSemanticTreeLink& link) { return link.Child == &child; });
}

// Its neighbours remember that they had a partner.
void CSemanticConstituentImpl::removeEntry(int alternative)
{
	// Of three joined children A, B and C, removing B leaves A a left orphan without conjunction
	// or rules, and C a right orphan. This has to happen before the erase, while the numbers still
	// fit. The links themselves are not reported to the storage here; callers see to that first.
	if (alternative > 0 && HasConjunction(alternative - 1)) {
		CConjunctionInfo& previous = children[alternative - 1].Conjunction;
		previous.IsLeftOrphan = true;
		previous.HasConjunction = false;
		previous.Rules.Clear();
	}
	// A conjunction always needs a next child; on the last one, childAt fails its check.
	if (HasConjunction(alternative))
		childAt(alternative + 1).Conjunction.IsRightOrphan = true;
	children.erase(children.begin() + alternative);
}

void CSemanticConstituentImpl::RemoveChildAlternative(int alternative)
{
	for (const CTreeLinkPtr& link : childAt(alternative).Links)
		GetCollocations().RemoveTreeLink(*link);
	removeEntry(alternative);
}

bool CSemanticConstituentImpl::RemoveEmptyAlternatives()
{
	const int countBefore = GetChildAlternativeCount();
	// Runs backwards, so that a removal shifts only children already looked at. If B and C of a
	// joined A, B, C are empty, C goes first and makes B an orphan, then B goes and A becomes one.
	for (int i = countBefore; i-- > 0;) {
		if (children[i].Links.empty())
			removeEntry(i);
	}
	return GetChildAlternativeCount() != countBefore;
}

void CSemanticConstituentImpl::RemoveUnresolvedReferences(bool removesLinks)
{
	// -1 is what an identifier becomes when it cannot be found.
	CommunicativeForms.Remove(-1);
	EllipsisTemplates.Remove(-1);
	if (removesLinks) {
		// One missing slot is enough for a link to go. Children left without links go right after,
		// which may make orphans of their neighbours.
		removeLinksIf([](const CSemanticTreeLink& link) {
			return link.SemanticSlot == UndefinedSemanticSlot || link.SurfaceSlot == UndefinedSurfaceSlot;
		});
		RemoveEmptyAlternatives();
	}
	for (CChild& child : children)
		child.Conjunction.Rules.Remove(-1);
}

// Cores and the children of links are compared by address, so this is meant for constituents of
// one sentence. The order of children, of their links and of punctuation variants counts.
bool CSemanticConstituentImpl::IsEqual(const CSemanticConstituentImpl& other) const
{
	const auto areLinksEqual = [](const CTreeLinkPtr& a, const CTreeLinkPtr& b) { return a->IsEqual(*b); };
	const auto areChildrenEqual = [&](const CChild& a, const CChild& b) {
		return std::ranges::equal(a.Links, b.Links, areLinksEqual) && a.Conjunction.IsEqual(b.Conjunction);
	};
	return Core == other.Core && Begin == other.Begin && End == other.End && LogBegin == other.LogBegin &&
	       LogEnd == other.LogEnd && CommunicativeForms.IsEqual(other.CommunicativeForms) &&
	       EllipsisTemplates.IsEqual(other.EllipsisTemplates) && PunctuationVariants == other.PunctuationVariants &&
	       std::ranges::equal(children, other.children, areChildrenEqual);
}

// What the sentence knows.

ISemanticSentence& CSemanticConstituentImpl::GetSentence() const
{
	Verify(Core != nullptr, "a constituent without a core");
	return Core->GetSentence();
}

// Gives a storage that can be changed even from a const constituent, since it belongs to the
// sentence.
CSemanticCollocationStorage& CSemanticConstituentImpl::GetCollocations() const
{
	Verify(Core != nullptr, "a constituent without a core");
	return Core->GetOwnSentence().Collocations;
}

bool CSemanticConstituentImpl::IsCollocationRoot() const { return GetCollocations().IsInRootItem(*this); }
bool CSemanticConstituentImpl::IsCollocationPart() const { return GetCollocations().IsInInnerItem(*this); }
void CSemanticConstituentImpl::GetCollocationItemIds(CArray<std::int32_t>& items) const
{
	GetCollocations().GetItemTemplateIds(*this, items);
}
void CSemanticConstituentImpl::GetCollocationItemMatches(CArray<ISemanticCollocationItemMatch*>& items) const
{
	GetCollocations().GetItemsOf(*this, items);
}
void CSemanticConstituentImpl::GetRootCollocationMatches(CArray<ISemanticCollocationMatch*>& matches) const
{
	GetCollocations().GetMatchesRootedAt(*this, matches);
}
void CSemanticConstituentImpl::GetCollocationMatchesOfKind(TCollocationType type,
                                                           CArray<ISemanticCollocationMatch*>& matches) const
{
	GetCollocations().GetMatchesRootedAt(*this, matches, type);
}

void CSemanticConstituentImpl::GetSemanticVariants(CArray<std::int32_t>& classes) const
{
	CSemanticCollocationStorage& collocations = GetCollocations(); // needs a core, as the rest does
	// The variants of the core come first; the classes of terms are added after them, leaving out
	// those already there.
	classes.assign(Core->GetSemanticVariants().begin(), Core->GetSemanticVariants().end());
	collocations.GetTermClasses(*this, classes);
}

void CSemanticConstituentImpl::GetCores(CArray<ISemanticCore*>& cores) const
{
	CSemanticCollocationStorage& collocations = GetCollocations();
	// The constituent's own core always stands first.
	cores.assign(1, Core);
	collocations.AddMultiwordCores(*this, cores);
}
