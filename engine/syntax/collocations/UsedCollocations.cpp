/*
 * Reports a matched collocation to the statistics of the current engine context, but only if the
 * kind of used object that it maps to is among those that the context's switches ask for.
 */
#include "syntax/collocations/UsedCollocations.h"

#include "context/EngineContext.h"
#include "dictionary/expressions/Collocation.h"

static TUsedObjectKind getUsedObjectKind(const CCollocation& collocation)
{
	switch (collocation.GetKind()) {
	case CCollocation::TKind::Collocation:
		return TUsedObjectKind::Collocation;
	case CCollocation::TKind::Term:
		return TUsedObjectKind::Term;
	case CCollocation::TKind::Idiom:
		return TUsedObjectKind::Idiom;
	}
	// Reached only with a value outside the cases above, which all return.
	GenerateInternalError("a collocation of an unknown kind");
}

void RegisterUsedCollocation(const CCollocation& collocation, const void* user, TObjectUse use)
{
	CEngineContext& context = GetCurrentEngineContext();
	if (context.Switches.UsedObjectsToReport.Contains(getUsedObjectKind(collocation)))
		context.Statistics.RegisterUsedDictionaryObject(&collocation, user, use);
}
