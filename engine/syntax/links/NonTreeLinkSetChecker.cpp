/*
 * Carries a set of links from the first copy to the verdict, and provides the functions that log
 * why a set was refused. Check corrects and normalizes the links, then runs the remaining tests,
 * stopping at the first that fails. Afterwards the list holds either the corrected links or
 * nothing.
 */
#include "syntax/links/NonTreeLinkSetChecker.h"

#include "context/EngineContext.h"

void LogCheckFailure(std::u16string_view message)
{
	if (CXmlLog& log = GetCurrentDebugLog(); log.IsEnabled())
		log.AddStringAttribute(message, u"");
}

void LogLink(std::optional<std::u16string_view> title, const CBaseNonTreeLink& link)
{
	// A link that is not precise must be external, as the other cast is dereferenced directly.
	if (const CPreciseNonTreeLink* const inner = link.AsPrecise())
		WritePreciseNonTreeLink(GetCurrentDebugLog(), *inner, title);
	else
		WriteExternalNonTreeLink(GetCurrentDebugLog(), *link.AsExternal(), title);
}

static void logLinksUnderTitle(std::u16string_view title, CNonTreeLinkSpan links)
{
	CXmlLog& log = GetCurrentDebugLog();
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope node(&log, true, u"Node", title);
	for (const CBaseNonTreeLink* const link : links)
		LogLink({}, *link);
}

void LogIncompatibleLinks(const CBaseNonTreeLink& first, const CBaseNonTreeLink& second)
{
	logLinksUnderTitle(u"Incompatible links pair", std::array{&first, &second});
}

bool RefuseLink(std::u16string_view message, const CBaseNonTreeLink& link)
{
	LogCheckFailure(message);
	LogLink(u"Failed link", link);
	return false;
}

// Copies the pointers, not the links, which still belong to the caller at this point.
CNonTreeLinkSetChecker::CNonTreeLinkSetChecker(const CNonTreeLinkTreeIndex& tree,
                                               std::span<CBaseNonTreeLink* const> links)
	: Links(links.begin(), links.end()), tree(tree)
{
}

CNonTreeLinkSetChecker::CNonTreeLinkSetChecker(const CNonTreeLinkTreeIndex& tree, CInnerLinks links,
                                               CInnerLinks moreLinks)
	: Links(links.begin(), links.end()), tree(tree)
{
	Links.insert(Links.end(), moreLinks.begin(), moreLinks.end());
}

void CNonTreeLinkSetChecker::GetPreciseLinks(CPreciseNonTreeLinks& links) const
{
	for (CBaseNonTreeLink* const link : Links) {
		if (CPreciseNonTreeLink* const inner = link->AsPrecise())
			links.push_back(inner);
	}
}

bool CNonTreeLinkSetChecker::Check()
{
	logLinksUnderTitle(u"Original links", Links);
	if (CorrectLinks() && NormalizeLinks() && checkCorrectedLinks())
		return true;

	// Most sets of a hard sentence are refused, so their copies don't wait for the end of its heap.
	if (std::exchange(ownsLinks, false)) {
		// The flag is cleared before deleting, so the copies cannot be deleted twice. If it was
		// not set, the pointers are merely dropped.
		for (const CBaseNonTreeLink* const copy : Links)
			delete copy;
	}
	Links.clear();
	return false;
}

bool CNonTreeLinkSetChecker::checkCorrectedLinks()
{
	logLinksUnderTitle(u"Corrected links", Links);
	if (!CheckLinkPairs())
		return false;
	// External links take part in the pair check above but not in the tests below.
	CPreciseNonTreeLinks inner;
	GetPreciseLinks(inner);
	return CheckRequiredLinks(inner) && CheckControlGroups(inner) && (IsRelaxed || CheckRequiredSlotControl(inner));
}
