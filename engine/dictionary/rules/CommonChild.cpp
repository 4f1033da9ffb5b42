/*
 * Decides whether a shared child's grammar value in one conjunct, the proform, goes with that of
 * the real child, and narrows either or both until they do. The category and grammemes involved
 * are looked up through the dictionary header for each call. The Check function only tests, the
 * Restrict functions change the sets passed as mutable, and the last function copies the two
 * categories that depend on place.
 */
#include "dictionary/rules/CommonChild.h"

namespace {

// Grammemes and categories with a part of their own, in the dictionary that a set belongs to.
struct CCommonChildGrammar {
	TGrammeme CommonChild;
	TGrammeme Presence;
	TGrammarCategory SharedCategory;

	// Everything is found through the set's category table, so the set can't be null. Callers pass
	// the proform and use the result on the controller too, which therefore has to share its
	// dictionary.
	explicit CCommonChildGrammar(const CGrammarValueSet& set)
		: CommonChild(getDefault(set, &CMainHeader::CommonChildCategory)),
		  Presence(getDefault(set, &CMainHeader::PresenceCategory)),
		  SharedCategory(CMainHeader::Of(&set.GetCategoryTable()).FilledSlotCategory)
	{
	}

private:
	static TGrammeme getDefault(const CGrammarValueSet& set, TGrammarCategory CMainHeader::*category)
	{
		return CGrammarCategory::GetDefaultGrammemeOf(&set.GetCategoryTable(), category);
	}
};

} // namespace

bool CheckCommonChildGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller)
{
	const CCommonChildGrammar grammar(proform);
	// Both sides need a value other than the default of the common child category, but only the
	// proform is asked about presence. In the shared category one common value will do: {a, b} and
	// {b, c} pass through b, {a} and {c} don't.
	return controller.HasOtherValuesInCategory(grammar.CommonChild) &&
	       proform.HasOtherValuesInCategory(grammar.CommonChild) &&
	       proform.HasOtherValuesInCategory(grammar.Presence) &&
	       proform.CategoriesIntersect(grammar.SharedCategory, controller);
}

bool RestrictCommonChildProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller)
{
	const CCommonChildGrammar grammar(proform);
	return proform.ExcludeGrammeme(grammar.CommonChild) && controller.HasOtherValuesInCategory(grammar.CommonChild) &&
	       proform.ExcludeGrammeme(grammar.Presence) && proform.IntersectCategory(grammar.SharedCategory, controller);
}

bool RestrictCommonChildControllerGrammarValue(const CGrammarValueSet& proform, CGrammarValueSet& controller)
{
	const CCommonChildGrammar grammar(proform);
	return proform.HasOtherValuesInCategory(grammar.CommonChild) && controller.ExcludeGrammeme(grammar.CommonChild) &&
	       proform.HasOtherValuesInCategory(grammar.Presence) &&
	       controller.IntersectCategory(grammar.SharedCategory, proform);
}

bool RestrictCommonChildGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller)
{
	const CCommonChildGrammar grammar(proform);
	// The controller is cut down by the proform first, and the proform then by what is left of the
	// controller. From {a, b} and {b, c} the controller becomes {b}, and then so does the proform.
	return proform.ExcludeGrammeme(grammar.CommonChild) && controller.ExcludeGrammeme(grammar.CommonChild) &&
	       proform.ExcludeGrammeme(grammar.Presence) && controller.IntersectCategory(grammar.SharedCategory, proform) &&
	       proform.IntersectCategory(grammar.SharedCategory, controller);
}

void CopyCategoriesOfPlace(CGrammarValueSet& value, const CGrammarValueSet& place)
{
	const CMainHeader& header = CMainHeader::Of(&value.GetCategoryTable());
	value.CopyCategory(header.CommonChildCategory, place);
	value.CopyCategory(header.PresenceCategory, place);
}
