/*
 * Writes what a translation works on to the debug log: the source text with its markup, the two
 * dictionaries, and the proper names found on a page. Without an enabled log the functions return
 * early or skip the log entries. Proper names also go to the statistics, which have a switch of
 * their own.
 */
#include "services/translation/TranslationLog.h"

#include "modules/letters/Letters.h"

#include <ctime>

void WriteSourceText(CEngineContext& context, const CEngineTextPage& page)
{
	CXmlLog& log = context.DebugLog;
	if (!log.IsEnabled())
		return;
	const CMemoryManagerSwitcher defaultManager;
	log.OpenNode(u"SourceText",
	             Format(u"%0<%1->%2>", {page.Text.Text, Languages::GetDisplayName(context.Source().Language),
	                                    Languages::GetDisplayName(context.Target().Language)}));
	// Present only in translations with debug attributes, whose scope sets the text and clears it
	// again.
	if (!context.DebugText.empty())
		log.AddStringAttribute(u"DebugText", context.DebugText);
	log.CloseNode();
	WriteTextMarkup(log, page.Markup, context.Source().Dictionary.Get());
}

// Header times count 100 ns since 1601.
static CUnicodeString describeTime(const std::uint32_t (&fileTime)[2])
{
	// Ticks become seconds, and the distance between the two epochs is taken off.
	// 116,444,736,000,000,000 ticks are 11,644,473,600 seconds, which leaves 0 and prints as
	// 01-01-70,00:00:00 in UTC.
	constexpr std::int64_t ticksPerSecond = 10'000'000, secondsFrom1601To1970 = 11'644'473'600;
	// The second element is the high half. It is widened before the shift, as shifting a 32-bit
	// value by 32 is undefined.
	const auto ticks = static_cast<std::int64_t>(std::uint64_t{fileTime[1]} << 32 | fileTime[0]);
	const std::time_t seconds = ticks / ticksPerSecond - secondsFrom1601To1970;
	std::tm time = {};
	char text[64] = {};
	// If the time can't be converted, the zeroed buffer gives an empty text.
	if (gmtime_r(&seconds, &time) != nullptr)
		std::strftime(text, sizeof(text), "%d-%m-%y,%H:%M:%S", &time);
	return UnicodeStr(text);
}

static void writeDictionaryInfo(CXmlLog& log, const CSemanticDictionary& dictionary)
{
	const CDictionaryVersion version = GetDictionaryVersion(dictionary);
	log.OpenGenericNode(UnicodeStr(version.Language));
	log.AddStringAttribute(u"Language", Languages::GetDisplayName(version.Language), XPF_IsPreview);
	log.AddStringAttribute(u"DictionaryFullFileName", version.FileName);
	log.AddStringAttribute(u"Version", version.Version);
	log.AddStringAttribute(u"Time", describeTime(dictionary.Header().BuildTime));
	if (const std::u16string_view label = GetHeaderText(dictionary.Header().Label); !label.empty())
		log.AddStringAttribute(u"Label", label);
	if (dictionary.UserDictionary().IsAttached())
		log.AddStringAttribute(u"UserDictionaryFileName", version.UserDictionaryFileName);
	log.CloseNode();
}

void WriteDictionariesInfo(CEngineContext& context)
{
	CXmlLog& log = context.DebugLog;
	if (!log.IsEnabled())
		return;
	log.OpenTitledNode(u"DictionariesInfo");
	writeDictionaryInfo(log, context.Source().Dictionary.Get());
	writeDictionaryInfo(log, context.Target().Dictionary.Get());
	log.CloseNode();
}

void ReportProperNames(CEngineContext& context, const CEngineTextPage& page, int pageIndex)
{
	CXmlLog& log = context.DebugLog;
	// The node is opened only if there is something to put in it, and the scope closes it on every
	// way out.
	const CXmlLogNodeScope node(&log, log.IsEnabled() && !page.ProperNames.empty(), u"FoundProperNames");
	for (std::size_t i = 0; i < page.ProperNames.size(); ++i) {
		const auto& [name, begin, end] = page.ProperNames[i];
		const CUnicodeString beginText = UnicodeStr(begin), endText = UnicodeStr(end);
		if (log.IsEnabled())
			log.AddStringAttribute(u"ProperName", Format(u"%0(%1,%2)", {name, beginText, endText}));
		// Does not depend on the log, so the loop runs even if the log is off.
		if (context.Statistics.IsOn) {
			// Begin and end count from the same origin as the page's offset, so the offset comes
			// off first. With offset 100, a name from 105 to 110 is the 5 characters from index 5
			// of the page text.
			const std::u16string_view text =
				std::u16string_view(page.Text.Text).substr(begin - page.Offset, end - begin);
			// The number in the key starts at 0 on each page; the page index in the value tells
			// equal keys apart.
			context.Statistics.AddDebugAttribute(
				u"ProperName_" + UnicodeStr(static_cast<int>(i)),
				Format(u"%0 (%1, %2, %3)", {text, UnicodeStr(pageIndex), beginText, endText}));
		}
	}
}
