/*
 * Runs the lexical analysis over a document paragraph by paragraph, without sentences or
 * translation. Each result goes to the topic collector and then to MarkUnknownWords, which
 * replaces the marks of that paragraph. At the end, or when the host stops the loop, the topics
 * found are joined with the selected ones and stored.
 */
#include "services/translation/DocumentLexicalPass.h"

#include "base/ObjectRegistry.h"
#include "context/EngineContext.h"
#include "context/TextMarkup.h"
#include "context/TopicDataCollector.h"
#include "lexical/analysis/LexicalAnalyser.h"
#include "sembra/TranslationEngine.h"
#include "syntax/models/QualityCalculator.h"

using namespace Text;
using namespace TextAttributes;

static void setUpForWords(CLexicalAnalyser& analyser)
{
	CEngineContext& context = GetCurrentEngineContext();
	const std::uint16_t language = context.Source().Language;
	analyser.SetDebugInfoIni(&context.Options);
	analyser.SetUserFrequencyStatistics(context.GetUserFrequencyStatistics(language));
	analyser.SetSpellingCorrectionsDisabled(true); // what could be corrected is unknown, too
	analyser.FindSentences = false;
	analyser.Evaluate = analyser.EvaluateLexicalClasses = true;
	analyser.QualityParameters = &context.GetQualityCalculator(language).LexicalBase();
}

void CDocumentLexicalPass::Run(ITextDocument& document, std::span<const std::uint16_t> selectedTopics)
{
	CEngineContext& context = GetCurrentEngineContext();
	const CEngineLanguageSlot& source = context.Source();
	CLexicalAnalyser analyser(context.GetGrammarValueConvertor(source.Language), false);
	setUpForWords(analyser);
	CTopicDataCollector topics(source.Dictionary.Get());

	const std::int64_t length = document.GetLength();
	for (int offset = 0; offset < length;) {
		// The next offset is the end of this block, so the loop relies on a block always ending
		// behind the offset it was found by.
		const CPtr<ITextRange> paragraph = document.GetPosition(offset)->GetBlock()->GetRange();
		// The offset is passed along so that the words carry document positions, which
		// MarkUnknownWords uses as they are.
		const std::unique_ptr<CLexicalStructure> words =
			analyser.Analyze(CEngineTextWithFormatting(*paragraph->GetBegin(), *paragraph->GetEnd()), CTextMarkup(),
		                     offset, nullptr, context.GetLexicalAnalysisDebugLog());
		topics.CollectFromLexicalStructure(*words);
		MarkUnknownWords(document, *paragraph, *words);
		offset = paragraph->GetEnd()->GetOffset();
		// The product is made in 64 bits, as 100 times an offset leaves the range of int above
		// 21,474,836. Offset 30,000 of 120,000 gives 25.
		if (host != nullptr && !host->Progress(static_cast<int>(100 * std::int64_t{offset} / length)))
			break;
	}

	CPragmaticClassSet found(source.Dictionary.Get());
	topics.GetDetectedTopics(found);
	found.AddAll(selectedTopics);
	found.GetMembers(topicIds);
}

static const CLexicalSegment* findUnknownWord(const CLexicalStructure& words, int position)
{
	const auto& readings = words.GetOutgoing(position);
	// One unknown or misspelled reading is enough, even if others start at the same position; the
	// first such reading is marked.
	const auto unknown = std::ranges::find_if(readings, &CLexicalSegment::IsUnknownOrMisspelled);
	return unknown != readings.end() ? *unknown : nullptr;
}

void MarkUnknownWords(ITextDocument& document, const ITextRange& stretch, const CLexicalStructure& words)
{
	// The old marks must go before the loop, or this call would wipe the new ones.
	document.SetRangeAttribute(UnknownWordInText, nullptr, *stretch.GetBegin(), *stretch.GetEnd());
	for (int position = words.GetBegin(); position < words.GetEnd(); ++position) {
		const CLexicalSegment* const word = findUnknownWord(words, position);
		if (word == nullptr)
			continue;
		const auto mark = CreateObject<IUnknownWordInText>(UnknownWordInText);
		mark->SetWordHash(word->Text.HashKey());
		document.SetRangeAttribute(UnknownWordInText, mark, *document.GetPosition(word->Begin),
		                           *document.GetPosition(word->End));
	}
}
