/*
 * Takes one piece of a page through syntactic and semantic analysis, then takes its sentences one
 * by one through transfer of meaning, synthesis and a search for variants. TranslateFragment drops
 * the last piece, translateRange sets up a fresh heap and sorts the exceptions, and
 * CPieceTranslation does the work on that heap. Results gather in one shared list, while the left
 * context carries state from sentence to sentence. The end of the piece is passed by reference, so
 * that a shortened piece is known even after a failure.
 */
#include "services/translation/FragmentTranslator.h"

#include "context/EngineContext.h"
#include "context/PageContext.h"
#include "modules/transliteration/Transliterator.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/analysis/SemanticAnalyser.h"
#include "services/analysis/AnalysisHeap.h"
#include "services/translation/TranslationStatistics.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/LexicalChoices.h"
#include "syntax/trees/PageRecords.h"
#include "syntax/trees/SyntacticAnalyser.h"
#include "synthesis/SentenceSynthesis.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/words/TranslationVariantsFinder.h"

using SembraEngine::TEngineStage;

// A text of 60 characters gives its first 50 and "...", one of exactly 50 is given whole without
// dots. The limit counts UTF-16 units, not bytes of the message.
static std::string describeWithText(const char* error, std::u16string_view text)
{
	constexpr std::size_t longestText = 50;
	const std::string_view ellipsis = text.size() > longestText ? "..." : "";
	return std::string(error).append("\r\n").append(Utf8Str(text.substr(0, longestText))).append(ellipsis);
}

CSembraInternalError::CSembraInternalError(const CInternalException& cause, std::u16string_view text)
	: CInternalException(cause), message(describeWithText(cause.what(), text))
{
}

namespace {

// Where a text is rewritten in its own language, synthesis prefers the words and forms that the analysis has found.
class CLexicalChoiceScope {
public:
	// The caches are cleared even when the languages differ; only the collecting of choices is
	// skipped then.
	explicit CLexicalChoiceScope(const CPreciseAnalysisResults& results)
	{
		constexpr int weight = 4;
		context.ClearCaches(weight * QualityUnit);
		if (context.Source().Language != context.Target().Language)
			return;
		CLexicalChoiceCollector choices;
		for (const PreciseAnalysisResult* const result : results) {
			// A result with a failed analysis gives no choices, though Translate still translates
			// it.
			if (result->IsCorrectlyAnalysed())
				choices.Collect(result->GetRoot());
		}
		choices.StoreInEngineContext();
	}
	// Runs also when a sentence throws, so that nothing cached under the choices of this piece is
	// left for the next one.
	~CLexicalChoiceScope() { context.ClearCaches(); }
	CLexicalChoiceScope(const CLexicalChoiceScope&) = delete;
	CLexicalChoiceScope& operator=(const CLexicalChoiceScope&) = delete;

private:
	CEngineContext& context = GetCurrentEngineContext();
};

// The translation of one piece, while its heap is the current memory manager.
class CPieceTranslation {
public:
	// Where the piece ends counts even if a later step fails.
	CPieceTranslation(const CSentencePiece& piece, const CAnalysisProgressCallbackWrapper& progress,
	                  const CTextMarkup& checkMarkup, CSimpleFragmentTranslator::CSentences& sentences, int& end)
		: piece(piece), progress(progress), checkMarkup(checkMarkup), sentences(sentences), end(end)
	{
	}

	void Translate()
	{
		// Without a word from the dictionary there is nothing to analyse. The left context still
		// gets an entry for the place, and the kept source counts as correctly analysed.
		if (!isTranslatable(piece.Begin, piece.End)) {
			context.LeftContext().AddEmptySentence(piece.Begin);
			keepSource(piece.Begin, piece.End, TAnalysis::Correct);
			return;
		}
		notify(piece.Begin, piece.End, TEngineStage::Analysis);
		const CPreciseAnalysisResults results = analyze();
		RegisterResultsOnPage(results);
		if (results.empty()) {
			// Uses end and not piece.End, since analyze() may have moved it: a piece from 0 to 100
			// that was cut at 80 keeps the source from 0 to 80 only.
			keepSource(piece.Begin, end, TAnalysis::Failed);
			return;
		}
		// Must live until the loop is done, because its destructor clears the caches.
		const CLexicalChoiceScope choices(results);
		for (const PreciseAnalysisResult* const result : results)
			translateSentence(*result);
	}

	enum class TAnalysis : bool { Failed, Correct };
	// Static, so that TranslateFragment can call it after the heap of a failed piece is gone. No
	// synthesis was tried, so that step counts as correct even where the analysis failed.
	static std::unique_ptr<CTargetLexicalStructure> MakeUntranslated(int begin, int end, TAnalysis analysis)
	{
		auto sentence = std::make_unique<CTargetLexicalStructure>();
		sentence->SourceBegin = begin;
		sentence->SourceEnd = end;
		sentence->IsCorrectlyAnalyzed = analysis == TAnalysis::Correct;
		sentence->IsCorrectlySynthesized = true;
		return sentence;
	}

private:
	const CSentencePiece& piece;
	const CAnalysisProgressCallbackWrapper& progress;
	const CTextMarkup& checkMarkup;
	CSimpleFragmentTranslator::CSentences& sentences;
	int& end;
	CEngineContext& context = GetCurrentEngineContext();
	const bool isEverythingTranslated =
		context.Options.GetNumber(u"DocumentTranslation", u"ProcessNonTranslatableFragments", 0) != 0;

	bool isTranslatable(int from, int to) const
	{
		return isEverythingTranslated || piece.Fragment.GenericStructure->HasDictionaryWord(from, to);
	}
	void keepSource(int from, int to, TAnalysis analysis) { sentences.push_back(MakeUntranslated(from, to, analysis)); }
	void notify(int from, int to, TEngineStage stage) const
	{
		// The host hears positions from before the text was prepared, so the offsets of the
		// analysed text are mapped back.
		const CTextPositionMap& positionMap = piece.Fragment.Markup.PositionMap();
		progress.NotifySentencePosition(positionMap.GetOldBegin(from), positionMap.GetOldEnd(to), stage);
	}

	CPreciseAnalysisResults analyze()
	{
		// Still runs while analyzeSemantics starts its own timer, so the two stages are nested.
		const StageTimerScope timer(context, ST_Analysis);
		CSyntacticAnalyser analyser(context.Source().Dictionary.Get(), context.LeftContext(),
		                            piece.Fragment.LexicalStructure.get(), *piece.Fragment.GenericStructure,
		                            piece.Begin, piece.End);
		analyser.ContextBegin = piece.SentenceBegin;
		// The first pass may stop at the word limit and so end before piece.End; the second pass
		// does not ask for that cut.
		analyser.CutAtWordLimit = !piece.IsSecondPass;
		analyser.Analyze();
		// Stored before the semantic analysis, so that a failure there is reported with the range
		// really analysed. If Analyze() itself throws, end is still piece.End.
		end = analyser.RangeEnd;
		return analyzeSemantics(analyser.Results);
	}
	CPreciseAnalysisResults analyzeSemantics(const CPreciseAnalysisResults& syntactic)
	{
		const StageTimerScope timer(context, ST_SemanticAnalysis);
		return RunSemanticAnalysis(syntactic, context.LeftContext(), context.Target().Dictionary.Get());
	}

	void translateSentence(const PreciseAnalysisResult& result)
	{
		CSourceSentenceInfo source = DescribeSourceSentence(result, context.LeftContext());
		// Tested again for the single sentence: a piece may pass because of a known word in its
		// first sentence, while its second has none and stays as it is.
		if (!isTranslatable(source.Begin, source.End)) {
			keepSource(source.Begin, source.End, TAnalysis::Correct);
			return;
		}
		notify(source.Begin, source.End, TEngineStage::Translation);
		const CGenericConstituent& sentence = *result.GetRoot().GenericConstituent;
		// Must be set before TranslateMeaning and SynthesizeMeaning, which both receive the source
		// info.
		source.IsCutAtEnd = sentence.Graph->EndsInCutWord(sentence);

		CountAnalysedSentence(result, checkMarkup);
		CSemanticStructure& meaning = TranslateMeaning(result, source);
		CountTranslatedMeaning(meaning);
		CSynthesizedSentence translation = SynthesizeMeaning(meaning, result, source);
		context.LeftContext().SetTranslation(result.ConvertedStructure->Root->TextInfo->RangeBegin,
		                                     translation.Structure);
		findVariants(*translation.Text);
		CountTranslatedSentence(result, translation);
		// Comes last, because the steps above still use the text that is moved away here.
		sentences.push_back(std::move(translation.Text));
	}

	void findVariants(CTargetLexicalStructure& translation) const
	{
		const CSentenceAnalysisStatistics* const record =
			context.PageContext().FindSentence(translation.SourceBegin, translation.SourceEnd);
		// Without a record for exactly this range the translation stands, but its words get no
		// variants.
		if (record == nullptr)
			return;
		const CEngineLanguageSlot &source = context.Source(), &target = context.Target();
		const CTranslationVariantsFinder finder(source.Dictionary.Get(), *target.Convertor,
		                                        context.GetTransliterator(source.Language, target.Language));
		for (const std::unique_ptr<CTargetLexicalSegment>& segment : translation.Segments) {
			// Segments that are no target words give null here and are passed over, as are words
			// without grammar values.
			auto* const word = dynamic_cast<CTargetWord*>(segment.get());
			if (word != nullptr && !word->GrammarValueSet.IsNull())
				finder.FindVariants(*word, *record);
		}
	}
};

} // namespace

CSimpleFragmentTranslator::CSimpleFragmentTranslator(CAnalysisProgressCallbackWrapper& progress,
                                                     const CTextMarkup& checkMarkup)
	: progress(progress), checkMarkup(checkMarkup)
{
}

void CSimpleFragmentTranslator::forgetLastPiece()
{
	// The sentences lie on the heap, so in the other order their destructors would run on freed
	// memory.
	sentences.clear();
	heap.reset();
}

// False when it needs too much memory.
bool CSimpleFragmentTranslator::translateRange(const CSentencePiece& piece, int& end)
{
	CEngineContext& context = GetCurrentEngineContext();
	// The heap is a member and outlives this call, since the caller still reads the sentences on
	// it; only the switch to it ends here.
	heap.emplace(&progress).ReadLimits(context.Options);
	const CMemoryManagerSwitcher pieceHeap(&*heap);
	const CallDepthScope call(context);
	try {
		CPieceTranslation(piece, progress, checkMarkup, sentences, end).Translate();
		return true;
	} catch (const CHeapLimitException&) { // the heap has told the host
	} catch (const CMemoryException&) {
		reportOutOfMemory();
	} catch (const std::bad_alloc&) {
		reportOutOfMemory();
	} catch (const CInternalException& error) {
		const CGenericLexicalStructure& words = *piece.Fragment.GenericStructure;
		const std::u16string_view text = words.Text;
		// The text starts at words.GetBegin(), not at 0: with a begin of 500, a piece from 520 to
		// 560 is the substring at 20 with length 40.
		throw CSembraInternalError(error, text.substr(piece.Begin - words.GetBegin(), end - piece.Begin));
	}
	return false;
}

void CSimpleFragmentTranslator::reportOutOfMemory()
{
	// The heap of the piece is still current in the handlers that call this, and it may be full,
	// so the report must not allocate there.
	const CMemoryManagerSwitcher defaultManager;
	progress.OnOutOfMemory();
}

int CSimpleFragmentTranslator::TranslateFragment(const CSentencePiece& piece)
{
	Verify(piece.Begin < piece.End, "a piece has text");
	forgetLastPiece();
	CLeftContext& leftContext = GetCurrentEngineContext().LeftContext();
	// A failed second pass may have changed the left context already. The copy is made before the
	// heap of the piece becomes current, so it does not go with it.
	std::optional<CLeftContext> earlier;
	if (piece.IsSecondPass)
		earlier = leftContext;

	int end = piece.End;
	bool isTranslated = false;
	// If the host accepts the error, isTranslated stays false and the piece is handled like one
	// that ran out of memory.
	RunUnlessHostAcceptsFailure(progress.GetHost(), [&] { isTranslated = translateRange(piece, end); });
	if (isTranslated)
		return end;
	// Drops sentences finished before the failure, so that a piece is never half translated.
	forgetLastPiece();
	// In a first pass one entry without segments stands for the piece: if 100 to 200 was cut at
	// 160 and then failed, it covers 100 to 160, and 160 is returned.
	if (earlier)
		leftContext = *earlier; // the translation of the first pass stays
	else
		sentences.push_back(
			CPieceTranslation::MakeUntranslated(piece.Begin, end, CPieceTranslation::TAnalysis::Failed));
	return end;
}
