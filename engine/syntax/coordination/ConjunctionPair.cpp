/*
 * Tests and narrows the grammar values of two neighbours, either under a conjunction rule or, when
 * the rule is null, so that they stay apart. The Check function changes neither value, the plain
 * Filter function can change both, and its Head and Conjunct variants one side only. Other
 * functions here decide which dependents conjuncts may share and which slots can hold them, and
 * turn the coordination values of a set into the mask that the links generator uses for its graph
 * nodes.
 */
#include "syntax/coordination/ConjunctionPair.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/rules/ConjunctionRule.h"

CCoordinationGrammemes::CCoordinationGrammemes(const CMainHeader& header)
	: NotFollowed(CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::ConjunctionHeadCategory)),
	  NotPreceded(CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::NoConjunctionCategory)),
	  NoLeftBracket(CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::DoubleConjunctionCategory)),
	  Uncoordinated(CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::CoordinationCategory))
{
}

std::uint64_t GetCoordinationMask(const CGrammarValueSet& set)
{
	const CMainHeader& header = CMainHeader::Of(&set.GetCategoryTable());
	const CGrammarCategory& category = CGrammarCategory::Get(&header, header.CoordinationCategory);
	Verify(category.GetGrammemeCount() <= 64, "the coordination category has more than 64 values");
	std::uint64_t mask = 0;
	// Bit k stands for the grammeme at first + k: if the category starts at 40 and the set allows
	// 40 and 42, the mask is 101 in binary.
	for (int value = 0; value < category.GetGrammemeCount(); ++value) {
		if (set.AllowsGrammeme(static_cast<TGrammeme>(category.GetFirstGrammeme() + value)))
			mask |= std::uint64_t{1} << value;
	}
	return mask;
}

bool AllowsSharedDependents(const CConjunctionRule* rule, std::span<const CConjunctionCommonSlotRule* const> used)
{
	if (rule == nullptr)
		return used.empty();
	// A rule can demand a shared child without naming a required one, and then the tests below
	// would let an empty list pass.
	if (rule->RequiresCommonChild() && used.empty())
		return false;
	const auto& allowed = rule->GetAllowedCommonSlotRules();
	const auto& required = rule->GetRequiredCommonSlotRules();
	// With A allowed and B required, B alone or A with B passes; A alone fails for want of B, and
	// any C fails as unlisted.
	return std::ranges::all_of(used,
	                           [&](const auto* one) {
								   return std::ranges::find(allowed, one) != allowed.end() ||
		                                  std::ranges::find(required, one) != required.end();
							   }) &&
	       std::ranges::all_of(required, [&](const auto* one) { return std::ranges::find(used, one) != used.end(); });
}

// Two neighbours that stay apart. One that can't be coordinated on its other side either is in no chain.

static bool canEndChain(const CCoordinationGrammemes& grammemes, const CGrammarValueSet& left)
{
	return left.AllowsGrammeme(grammemes.NotFollowed) && left.AllowsGrammeme(grammemes.NoLeftBracket) &&
	       (left.HasOtherValuesInCategory(grammemes.NotPreceded) || left.AllowsGrammeme(grammemes.Uncoordinated));
}

static bool endChain(const CCoordinationGrammemes& grammemes, CGrammarValueSet& left)
{
	// If the constituent can still be joined to the one before it, its coordination stays open for
	// that link. Otherwise it is in no chain, and Uncoordinated is selected.
	return left.SelectGrammeme(grammemes.NotFollowed) && left.SelectGrammeme(grammemes.NoLeftBracket) &&
	       (left.HasOtherValuesInCategory(grammemes.NotPreceded) || left.SelectGrammeme(grammemes.Uncoordinated));
}

// Unlike beginChain, this test goes by what the constituent allows towards the one before it.
static bool canBeginChain(const CCoordinationGrammemes& grammemes, const CGrammarValueSet& right)
{
	return right.AllowsGrammeme(grammemes.NotPreceded) &&
	       (right.HasOtherValuesInCategory(grammemes.NotPreceded) || right.AllowsGrammeme(grammemes.Uncoordinated));
}

static bool beginChain(const CCoordinationGrammemes& grammemes, CGrammarValueSet& right)
{
	// NotPreceded has just been selected, so only the side towards the next constituent can still
	// tie this one to a chain.
	return right.SelectGrammeme(grammemes.NotPreceded) &&
	       (right.HasOtherValuesInCategory(grammemes.NotFollowed) || right.SelectGrammeme(grammemes.Uncoordinated));
}

bool CheckConjunctionPair(const CConjunctionRule* rule, const CGrammarValueSet& left, const CGrammarValueSet& right)
{
	if (rule != nullptr)
		return rule->CheckHeadConjunctAgreement(left, right);
	const CCoordinationGrammemes grammemes(left);
	return canEndChain(grammemes, left) && canBeginChain(grammemes, right);
}

bool FilterConjunctionPair(const CConjunctionRule* rule, CGrammarValueSet& left, CGrammarValueSet& right)
{
	if (rule != nullptr)
		return rule->FilterHeadAndConjunct(left, right);
	// On false the left value may already be changed, since endChain runs before the right side is
	// tried.
	const CCoordinationGrammemes grammemes(left);
	return endChain(grammemes, left) && beginChain(grammemes, right);
}

bool FilterConjunctionPairHead(const CConjunctionRule* rule, CGrammarValueSet& left, const CGrammarValueSet& right)
{
	if (rule != nullptr)
		return rule->FilterHeadByConjunct(left, right);
	const CCoordinationGrammemes grammemes(left);
	return endChain(grammemes, left) && canBeginChain(grammemes, right);
}

bool FilterConjunctionPairConjunct(const CConjunctionRule* rule, const CGrammarValueSet& left, CGrammarValueSet& right)
{
	if (rule != nullptr)
		return rule->FilterConjunctByHead(left, right);
	const CCoordinationGrammemes grammemes(left);
	return canEndChain(grammemes, left) && beginChain(grammemes, right);
}

bool CanHoldConjuncts(const CSurfaceSlot& left, const CSurfaceSlot& right)
{
	if (!left.GetConjunctableSlots().Contains(right.GetNumber()) ||
	    left.IsOfInternalClass() != right.IsOfInternalClass())
		return false;
	// Slots of the internal class need no common side. For others, one that can only be left and
	// one that can only be right don't go together.
	return left.IsOfInternalClass() || (left.CanBeLeft() && right.CanBeLeft()) ||
	       (left.CanBeRight() && right.CanBeRight());
}

bool CanHoldConjuncts(const CSurfaceSlotInstance& left, const CSurfaceSlotInstance& right)
{
	// Sameness goes by address, so two instances of one slot must pass the slot test, as must a
	// single instance with a required class.
	return (&left == &right && left.GetRequiredClass() == UndefinedClass) ||
	       CanHoldConjuncts(left.GetSlot(), right.GetSlot());
}
