/*
 * Opens and closes the debug log of a call and gathers what a request reports about itself. The
 * log goes to the file that is set or, when it is just to be shown, to a temporary one whose name
 * is kept until it is deleted. Opening closes the previous log first, and DebugLogCloseScope
 * closes the log when its scope ends, even by an exception. CollectDebugAttributes joins the
 * statistics with topics and used objects, as the options ask.
 */
#include "base/Path.h"
#include "context/EngineContext.h"
#include "context/PageContext.h"
#include "context/TranslationDebugAttribute.h"
#include "dictionary/words/PragmaticClass.h"

// The debug log of calls, and what a request reports when it ends.

void CEngineContext::OpenDebugLog()
{
	// Comes before the check, so that a temporary log left to the viewer goes even if logging is
	// off now.
	CloseDebugLog(TFinishedLog::KeepClosed);
	if (!IsLoggingOn())
		return;
	const CMemoryManagerSwitcher defaultManager;
	if (logFileName.empty())
		temporaryLogFileName = TempFile::New(u"Sembra", u"tmp");
	const CUnicodeString& fileName = logFileName.empty() ? temporaryLogFileName : logFileName;
	if (!CheckName(fileName))
		Options.FailBadValue(u"DocumentTranslation", u"LogFileName");
	CDictionaryVersionList versions;
	CollectDictionaryVersions(versions);
	DebugLog.SetFileName(fileName);
	DebugLog.AddStringAttribute(u"SemanticDictionaryVersions", versions.ToString());
}

void CEngineContext::CloseDebugLog(TFinishedLog finishedLog)
{
	if (DebugLog.IsEnabled()) {
		// Taken before Close, since the viewer needs the name afterwards.
		const std::u16string fileName = DebugLog.GetFileName();
		DebugLog.Close();
		if (finishedLog == TFinishedLog::ShowIfWanted && isLogShownInViewer) {
			OpenXmlLogInViewer(fileName);
			return; // the viewer reads a temporary log now: the next call deletes it
		}
	}
	deleteTemporaryLog();
}

void CEngineContext::deleteTemporaryLog() noexcept
{
	if (temporaryLogFileName.empty())
		return;
	try {
		TempFile::Delete(temporaryLogFileName);
	} catch (const CException&) {
		// It lies among other temporary files, where the system cleans up.
	}
	// Forgotten even when the deletion failed, so it is not tried again.
	temporaryLogFileName.clear();
}

DebugLogCloseScope::~DebugLogCloseScope() noexcept(false)
{
	// Compared with the count at construction: a scope made while one exception is under way sees
	// 1 > 1 and may still throw, whereas a failure in its own body gives 2 > 1 and the log's error
	// is dropped.
	const bool isFailing = std::uncaught_exceptions() > exceptionsBefore;
	try {
		if (openNodes == TOpenNodes::Keep)
			context.DebugLog.KeepOpenNodes();
		context.CloseDebugLog(CEngineContext::TFinishedLog::ShowIfWanted);
	} catch (...) {
		// A log that can't be written or shown is an error, but the one that is on its way tells more.
		if (!isFailing)
			throw;
	}
}

CXmlLog* CEngineContext::GetLexicalAnalysisDebugLog()
{
	return IsLoggingOn() && Options.GetNumber(u"LexicalAnalysis", u"DebugLexicalAnalysis", false) ? &DebugLog : nullptr;
}

void CEngineContext::CollectDictionaryVersions(CDictionaryVersionList& versions) const
{
	if (source.Dictionary)
		versions.Add(GetDictionaryVersion(source.Dictionary.Get()));
	if (hasSeparateTarget() && target.Dictionary)
		versions.Add(GetDictionaryVersion(target.Dictionary.Get()));
}

void CEngineContext::addTopics(CDebugAttributeList& list) const
{
	const CPragmaticClassWeights& weights = PageContext().ActiveWeights();
	for (int i = 0; i < weights.Count(); ++i) {
		if (weights[i] <= 0)
			continue;
		const std::u16string_view name = source.Dictionary->PragmaticClasses()[i]->GetName();
		list.push_back(CTranslationDebugAttribute::InitStringAttribute(u"Topic_" + CUnicodeString(name),
		                                                               CPragmaticClassWeights::ToText(weights[i])));
	}
}

static CUnicodeString describeObject(const void* object)
{
	const CObjectDebugInfo& info =
		CSemanticDictionary::Of(object).GetDebugInfo().GetObjectDebugInfo(GetObjectId(object, object));
	// An object named N of type 3 with id 17 gives N(3:17) between two paragraph signs.
	return Format(u"\u00B6%0(%1:%2)\u00B6",
	              {info.Name(), UnicodeStr(static_cast<std::int16_t>(info.Type())), UnicodeStr(info.TarvikId())});
}

// Several objects may have one name: it is reported once for each level.
void CEngineContext::addUsedObjects(CDebugAttributeList& list)
{
	// Indexed by TObjectUse, so the order has to be that of the enum: level 1,
	// OU_InNotBestStructure, takes the second name.
	static constexpr std::u16string_view levelNames[] = {u"UnusedTarvikObject", u"UsedTarvikObjectInNotBestStructure",
	                                                     u"UsedTarvikObjectOnAnalysis", u"UsedTarvikObject"};
	CSortedSet<std::pair<TObjectUse, CUnicodeString>> reported;
	for (const UsedDictionaryObject& used : Statistics.UsedObjects()) {
		Verify(used.Level >= OU_Unused && used.Level <= OU_Used, "there is no such level of use");
		const auto [report, isNew] = reported.emplace(used.Level, describeObject(used.Object));
		if (isNew)
			list.push_back(CTranslationDebugAttribute::InitStringAttribute(levelNames[used.Level], report->second));
	}
}

void CEngineContext::CollectDebugAttributes(CDebugAttributeList& list)
{
	list.clear();
	if (!Statistics.IsOn)
		return;
	Statistics.Collect(list);
	if (Options.IsOn(u"Statistics", u"DebugOutputPragmaticClasses"))
		addTopics(list);
	if (!Switches.UsedObjectsToReport.IsEmpty() && source.Dictionary->HasDebugInformation())
		addUsedObjects(list);
}
