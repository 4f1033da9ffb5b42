// Children are added slot by slot, and the value of their parent narrows to what agrees with them.

#include "syntax/precise/PreciseConstituent.h"

namespace {

// Narrows the child's value to where it stands; at one edge also when the other one fails.
bool selectEdgeGrammemes(const CPreciseConstituent& parent, const CPreciseConstituent& child, CGrammarValueSet& value)
{
	// Edges are a matter of position, so unless both constituents are overt the value stays as it
	// is and the child passes.
	if (!parent.IsOvert() || !child.IsOvert())
		return true;
	const auto select = [&](bool isAtEdge, TGrammeme grammeme) {
		return isAtEdge ? value.SelectGrammeme(grammeme) : value.ExcludeGrammeme(grammeme);
	};
	const CMainHeader& header = parent.GetDictionary().Header();
	const bool fitsLeft = select(parent.HasAtLeftEdge(child), header.LeftEdgeGrammeme);
	// The right edge is selected before fitsLeft is looked at. The other way round, && would skip
	// it after a failure on the left, and the tolerant caller goes on to use the value even when
	// the answer is false.
	return select(parent.HasAtRightEdge(child), header.RightEdgeGrammeme) && fitsLeft;
}

// By itself, or by a word that it may bring along.
bool mayPlayRole(const CPreciseConstituent& child, const CSemanticSlot& role)
{
	// The judgement rests on the first lexical class alone; any others that the child has don't
	// enter into it.
	const CSemanticClass& meaning = child.GetFirstLexicalClass();
	return role.AcceptsFiller(meaning) || (child.CanTransferClass() && role.CheckRestriction(meaning));
}

// Puts a link for each of the roles that pass before the others; without roles, a single one.
template <class TPasses>
void prependLinksForRoles(CPreciseFillerLink*& links, CPreciseConstituent& child,
                          std::span<const CSemanticSlot* const> roles, TPasses passes)
{
	// Links go in at the front, so the chain comes out reversed: child A with roles r1 and r2,
	// then child B with r1, gives B-r1, A-r2, A-r1. Without roles, passes isn't asked at all.
	if (roles.empty())
		links = new CPreciseFillerLink(child, nullptr, links);
	for (const CSemanticSlot* role : roles) {
		if (passes(*role))
			links = new CPreciseFillerLink(child, role, links);
	}
}

} // namespace

// Only asks, and leaves the child's value alone. A child at the left edge but not at the right one
// must allow LeftEdgeGrammeme and must also have some value other than RightEdgeGrammeme in that
// category.
bool CPreciseConstituent::CheckEdgeGrammemes(const CPreciseConstituent& child) const
{
	const auto allows = [&](bool isAtEdge, TGrammeme grammeme) {
		return isAtEdge ? child.GrammarValue.AllowsGrammeme(grammeme)
		                : child.GrammarValue.HasOtherValuesInCategory(grammeme);
	};
	const CMainHeader& header = GetDictionary().Header();
	return allows(HasAtLeftEdge(child), header.LeftEdgeGrammeme) &&
	       allows(HasAtRightEdge(child), header.RightEdgeGrammeme);
}

// The parent keeps each value that agrees with at least one candidate: if one filler leaves {a, b}
// and another {b, c}, the result is {a, b, c}. False means that no slot was added. Tolerant mode
// can end that way too, since IsRepeatedIfNeeded is asked in both modes.
bool CPreciseConstituent::CalculateAgreementGrammarValue(const CSurfaceSlotInstance& instance,
                                                         std::span<CPreciseConstituent* const> candidates,
                                                         TCheckMode mode)
{
	CPreciseFillerLink* links = nullptr;
	CGrammarValueSet agreeing;
	bool hasEdgeFailure = false, hasDisagreement = false;
	const auto admits = [&](const CPreciseConstituent& child) {
		CGrammarValueSet childValue = child.GrammarValue;
		if (!selectEdgeGrammemes(*this, child, childValue)) {
			if (mode == TCheckMode::Strict)
				return false;
			hasEdgeFailure = true;
		}
		// A fresh copy for each candidate, so that it is tested against the parent's value from
		// before the call and not against what an earlier candidate has left of it.
		CGrammarValueSet value = GrammarValue;
		if (instance.FilterParentGrammarValueByFiller(childValue, value)) {
			agreeing.Unite(value);
			return true;
		}
		// In tolerant mode the first disagreement lets in this candidate and, through the test in
		// the loop below, those after it without a check. In strict mode the flag stays false and
		// the candidate is dropped.
		hasDisagreement = mode == TCheckMode::Tolerant;
		return hasDisagreement;
	};
	for (CPreciseConstituent* child : candidates) {
		if (IsRepeatedIfNeeded(instance, *child) && (hasDisagreement || admits(*child)))
			links = new CPreciseFillerLink(*child, nullptr, links);
	}
	if (links == nullptr)
		return false;

	AppendChildSlot(instance, *links);
	HasAgreementFailure |= hasDisagreement || hasEdgeFailure;
	// After a disagreement, agreeing covers only the candidates tested before it, so the parent's
	// value isn't narrowed to it.
	if (!hasDisagreement)
		SetGrammarValue(agreeing);
	return true;
}

bool CPreciseConstituent::CheckChildAgreement(const CSurfaceSlotInstance& instance, CPreciseConstituent& child,
                                              TCheckMode mode)
{
	const bool fitsEdges = CheckEdgeGrammemes(child);
	CGrammarValueSet value = GrammarValue;
	const bool agrees = instance.FilterParentGrammarValueByFiller(child.GrammarValue, value);
	// Strict mode leaves before a link is allocated or anything is changed. Tolerant mode adds the
	// child whatever the tests say.
	if (mode == TCheckMode::Strict && !(fitsEdges && agrees && IsRepeatedIfNeeded(instance, child)))
		return false;

	AppendChildSlot(instance, *new CPreciseFillerLink(child));
	HasAgreementFailure |= !fitsEdges || !agrees;
	// A failure at the edges alone doesn't keep the parent's value from narrowing; only a
	// disagreement does.
	if (agrees)
		SetGrammarValue(value);
	return true;
}

bool CPreciseConstituent::AddSlotWithSemanticSlots(const CSurfaceSlotInstance& instance,
                                                   std::span<const CSemanticSlot* const> semanticSlots,
                                                   std::span<CPreciseConstituent* const> candidates, TCheckMode mode)
{
	// The tolerant pass at the end dereferences links, and only a nonempty list of candidates
	// makes sure that there is one.
	Verify(!candidates.empty(), "a slot is added without a filler");
	const bool lacksRoles = semanticSlots.empty() && instance.GetSlot().GetType() == TSurfaceSlotType::Lexical;
	if (lacksRoles && mode == TCheckMode::Strict)
		return false;

	CPreciseFillerLink* links = nullptr;
	CGrammarValueSet agreeing;
	for (CPreciseConstituent* child : candidates) {
		CGrammarValueSet value = GrammarValue;
		if (!CheckEdgeGrammemes(*child) || !instance.FilterParentGrammarValueByFiller(child->GrammarValue, value) ||
		    (!semanticSlots.empty() && !IsRepeatedIfNeeded(instance, *child)))
			continue;
		// Links go in front, so a changed head shows that some role took this child. Only then
		// does its value count; a child that agrees but can play none of the roles must not widen
		// the parent's value.
		const CPreciseFillerLink* const before = links;
		prependLinksForRoles(links, *child, semanticSlots,
		                     [&](const CSemanticSlot& role) { return mayPlayRole(*child, role); });
		if (links != before)
			agreeing.Unite(value);
	}
	if (links != nullptr) {
		AppendChildSlot(instance, *links);
		SetGrammarValue(agreeing);
		return true;
	}
	if (mode == TCheckMode::Strict)
		return false;

	// Nothing fitted, so each candidate is taken with each role untested: 2 candidates and 3 roles
	// give 6 links. The parent's grammar value stays as it was.
	for (CPreciseConstituent* child : candidates)
		prependLinksForRoles(links, *child, semanticSlots, [](const CSemanticSlot&) { return true; });
	AppendChildSlot(instance, *links);
	HasAgreementFailure = true;
	return true;
}

// A value is in the result when at least one filler variant has it. The slot must be a valid index
// into Children.
CGrammarValueSet CPreciseConstituent::GetSlotFillersGrammarValue(int slot) const
{
	CGrammarValueSet united;
	for (const CPreciseFillerLink& link : Children[slot].Fillers())
		united.Unite(link.Child->GrammarValue);
	return united;
}
