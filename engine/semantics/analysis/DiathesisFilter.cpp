// A word may express a role in several ways, each for some meanings and in some forms. Once its meaning is known, it
// keeps only the forms of the ways that are open to it.

#include "semantics/analysis/FinalStructureSteps.h"

#include "context/EngineContext.h"
#include "syntax/models/RestrictedMeaning.h"

namespace {

// The class of a filler, or one that it passes on from a word inside it.
struct CDiathesisFiller {
	const CSemanticClass& Class;
	bool IsTransferred;
	TUnfilledCore Core;
};

enum class TMeaningFit { None, Own, ByUnfilledCore };

TMeaningFit fitMeaningToRestriction(const CSemanticSlotFilling* meanings, const CDiathesisFiller& filler)
{
	if (meanings == nullptr || (filler.Class.IsPronoun() ? meanings->AllowsSemantemesOf(filler.Class)
	                                                     : HasRestrictedMeaning(*meanings, filler.Class)))
		return TMeaningFit::Own;
	return filler.Core == TUnfilledCore::Possible && meanings->MatchesCoreSlot(filler.Class)
	           ? TMeaningFit::ByUnfilledCore
	           : TMeaningFit::None;
}

// That of the word which the restriction is about. Of one that isn't there nothing is known.
CGrammarValueSet getValueUnderRestriction(CGrammarValueSet value, const CDiathesisFiller& filler, TMeaningFit fit)
{
	if (fit == TMeaningFit::Own)
		return filler.IsTransferred ? GetValueWithCoreClass(value, filler.Class) : value;
	for (const TGrammarCategory category : value.GetCategoryTable().GetCategories())
		value.SetCategoryFull(category);
	return value;
}

// What only the word inside can satisfy says nothing about its shell.
void bringBackToShell(CGrammarValueSet& value, const CGrammarValueSet& ofShell)
{
	for (const TGrammarCategory category : value.GetCategoryTable().GetCategories()) {
		if (!value.IntersectCategory(category, ofShell))
			value.CopyCategory(category, ofShell);
	}
}

// Null when no restriction is met.
CGrammarValueSet EvaluateDiathesisRestrictions(const CDiathesisFiller& filler,
                                               std::span<const CFillerCondition> restrictions,
                                               const CGrammarValueSet& value)
{
	CGrammarValueSet united;
	for (const CFillerCondition& restriction : restrictions) {
		const TMeaningFit fit = fitMeaningToRestriction(restriction.SemanticRestriction, filler);
		if (fit == TMeaningFit::None)
			continue;
		if (restriction.DiathesisRestriction == nullptr)
			return value;
		CGrammarValueSet allowed = getValueUnderRestriction(value, filler, fit);
		if (!CGrammarValueExpression::Filter(restriction.DiathesisRestriction, allowed))
			continue;
		if (filler.IsTransferred || fit == TMeaningFit::ByUnfilledCore)
			bringBackToShell(allowed, value);
		united.Unite(allowed);
		if (united == value)
			break;
	}
	return united;
}

void logDiathesisFiltering(const CPreciseConstituent& child, const CGrammarValueSet& filtered)
{
	CXmlLog& log = GetCurrentDebugLog();
	const CXmlLogNodeScope node(&log, true, u"Filtering by diathesis restrictions");
	child.LogFailureLink(TCheckFailures::Logged, u"Constituent");
	WriteGrammarValueSet(log, child.GrammarValue, u"GrammarValue");
	if (filtered.IsNull())
		log.AddStringAttribute(u"FilteredValue", {});
	else
		WriteGrammarValueSet(log, filtered, u"FilteredValue");
}

void FilterDiathesis(const CPreciseConstituent& parent, const CPreciseChildSlot& slot, int debugId)
{
	CPreciseConstituent& child = slot.Child();
	// Only the ways to express a semantic slot have restrictions.
	if (child.GrammarValue.IsNull() || slot.Head().SemanticSlot == nullptr)
		return;
	CArray<CFillerCondition> restrictions;
	parent.PreciseModel->GetFillerConditions(*slot.SurfaceSlot, slot.Head().SemanticSlot, parent.LexicalClasses,
	                                         parent.GrammarValue, restrictions);
	const CGrammarValueSet filtered = FilterByDiathesis(slot.Head(), restrictions);
	if (filtered == child.GrammarValue)
		return;
	if (IsFollowedByLog(child, debugId))
		logDiathesisFiltering(child, filtered);
	if (!filtered.IsNull())
		child.SetGrammarValue(filtered);
}

} // namespace

CGrammarValueSet FilterByDiathesis(const CPreciseFillerLink& link, std::span<const CFillerCondition> restrictions)
{
	const CPreciseConstituent& child = *link.Child;
	CPreciseConstituent::CTransferredClasses transferred;
	const bool isShell = link.SemanticSlot != nullptr && link.SemanticSlot->GetInfo().IsRestrictedByLexicalCore() &&
	                     child.CollectRestrictionClasses(transferred);
	const TUnfilledCore core = isShell && transferred.empty() ? TUnfilledCore::Possible : TUnfilledCore::Excluded;

	CGrammarValueSet united =
		EvaluateDiathesisRestrictions({.Class = child.GetFirstLexicalClass(), .IsTransferred = false, .Core = core},
	                                  restrictions, child.GrammarValue);
	for (const CPreciseConstituent::CTransferredClass& inner : transferred) {
		united.Unite(EvaluateDiathesisRestrictions({.Class = *inner.Class, .IsTransferred = true, .Core = inner.Core},
		                                           restrictions, child.GrammarValue));
	}
	return united;
}

void FilterDiathesisRecursively(CPreciseConstituent& tree, int debugId)
{
	for (const CPreciseChildSlot& slot : tree.Children) {
		FilterDiathesis(tree, slot, debugId);
		FilterDiathesisRecursively(slot.Child(), debugId);
	}
}
