/*
 * Opens a debug log node for an attempt, lists its children there, and turns the node into a
 * failure once a refusal comes in. The header calls in here only when logging is on, so the names
 * and positions are formatted for nobody else.
 */
#include "syntax/precise/BuildAttemptLog.h"

#include "context/EngineContext.h"
#include "dictionary/file/ObjectLog.h"
#include "syntax/intermediate/IntermediateConstituent.h"

namespace {

CUnicodeString describeAttemptedPhrase(const CGenericConstituent& rough, int begin, int end)
{
	// A phrase named NP that was tried over 3 to 7 reads "NP [3, 7]".
	return Format(u"%0 [%1, %2]", {rough.GetDebugName(), UnicodeStr(begin), UnicodeStr(end)});
}

CUnicodeString describeAttemptedChild(const CConstituentFragment& child)
{
	return Format(u"%0: %1", {GetDebugInfoOf(&child.GetSlot()).Name(),
	                          describeAttemptedPhrase(child.GetRoughChild(), child.Begin, child.End)});
}

} // namespace

void CBuildAttemptLog::open(std::u16string_view name, const CGenericConstituent& rough, int begin, int end,
                            std::span<const CConstituentFragment* const> children)
{
	CXmlLog& log = GetCurrentDebugLog();
	node.emplace(&log, true, name, describeAttemptedPhrase(rough, begin, end), nullptr, XNF_KeepOrder);
	// Set in advance, as nothing is called when an attempt succeeds.
	node->SetResult(true);
	for (const CConstituentFragment* const child : children)
		log.AddStringAttribute(u"Child", describeAttemptedChild(*child));
}

void CBuildAttemptLog::writeRefusal(std::u16string_view reason, const CConstituentFragment* child)
{
	// Needs the node that open makes, which Refuse checks beforehand.
	node->SetResult(false);
	CXmlLog& log = GetCurrentDebugLog();
	log.AddStringAttribute(u"Failure", reason, XPF_IsPreview);
	if (child != nullptr)
		log.AddStringAttribute(u"FailedChild", describeAttemptedChild(*child));
}
