/*
 * Finds the marked words for which the structure has no word-like segment, and reports them to the
 * XML log, a counter or a file of their own. Both reports share one search, which reads the markup
 * of the current engine context. The check copes without a context; the file writer needs one as
 * soon as its option is set.
 */
#include "lexical/word_break/MarkupWords.h"

#include "base/Guid.h"
#include "context/EngineContext.h"
#include "context/TextMarkup.h"
#include "lexical/word_break/TextLogFile.h"

CArray<CWordInterval> GetMarkupWords(const CTextMarkup& markup, const CLexicalStructure& structure)
{
	CArray<CWordInterval> words;
	for (const CTextMarkupItem* item : markup.GetItemsOfType(CTextMarkupItem::Word)) {
		const CWordInterval word = {std::max(item->BeginPos, structure.GetBegin()),
		                            std::min(item->EndPos, structure.GetEnd())};
		// In a structure 10–20, a word 8–12 is cut to 10–12, while 3–8 becomes 10–8 and is
		// dropped.
		if (word.Begin < word.End)
			words.push_back(word);
	}
	return words;
}

static CArray<CWordInterval> findMissingMarkupWords(const CLexicalStructure& structure)
{
	CArray<CWordInterval> words = GetMarkupWords(GetCurrentEngineContext().TextMarkup(), structure);
	std::erase_if(words, [&](CWordInterval word) {
		return structure.HasSegmentOfKinds(WordLikeSegmentKinds, word.Begin, word.End);
	});
	return words;
}

void CheckMarkupWords(const CLexicalStructure& structure, CXmlLog* log)
{
	CEngineContext* const context = FindCurrentEngineContext();
	if (context == nullptr || !context->IsDebugMarkupChecked)
		return;
	const CArray<CWordInterval> missing = findMissingMarkupWords(structure);
	// The node is written even when nothing is missing.
	if (log != nullptr) {
		log->OpenTitledNode(u"WordsFromMarkupNotInLexicalStructure");
		for (const auto [begin, end] : missing)
			log->AddStringAttribute(Format(u"(%0-%1)", {UnicodeStr(begin), UnicodeStr(end)}),
			                        structure.GetText(begin, end));
		log->CloseNode();
	}
	if (context->Statistics.IsOn)
		context->Statistics.GetOrAddNamedCounter(u"WordsFromMarkupNotInLexicalStructureCount")
			.Add(static_cast<std::int32_t>(missing.size()));
}

void WriteInconsistentMarkupWords(const CLexicalStructure& structure, const CEngineDebugInfoIni& options)
{
	constexpr std::u16string_view Section = u"LexicalAnalysis", PrefixKey = u"WordBreakNNSentLogsPath";
	if (!options.HasValue(Section, PrefixKey))
		return;
	CUnicodeString lines;
	for (const auto [begin, end] : findMissingMarkupWords(structure))
		lines.append(structure.GetText(begin, end)).push_back(u'\n');
	// The option is a prefix, to which the name is joined without a separator. With nothing
	// missing, no file is made.
	if (!lines.empty())
		CTextLogFile(options.GetValue(Section, PrefixKey) + u"unk_" + CreateGuidText()).Write(lines);
}
