/*
 * Makes a target sentence from an analysed source sentence in two steps: the meaning is translated
 * into a target semantic structure, then a structure and its words are synthesized from that.
 * SynthesizeSentence runs both, but they can also be called one by one. The description of the
 * source, with its left context, translations, separators and brackets, is made beforehand and
 * serves both. Languages, dictionary and debug log come from the current engine context, which
 * must therefore be set up before any of these calls.
 */
#include "synthesis/SentenceSynthesis.h"

#include "semantics/structure/SemanticStructureLog.h"
#include "semantics/structure/SemanticStructureTransformer.h"
#include "semantics/translations/SemanticStructureTranslator.h"
#include "syntax/precise/PreciseConstituent.h"
#include "syntax/punctuation/PunctuationDetector.h"
#include "syntax/trees/PreciseAnalysisResult.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/words/LexicalSynthesizer.h"

CSourceSentenceInfo DescribeSourceSentence(const PreciseAnalysisResult& result, const CLeftContext& leftContext)
{
	CSourceSentenceInfo source = {.LeftContext = leftContext,
	                              .Language = GetCurrentEngineContext().Source().Language,
	                              .Translations = result.Translations};
	// Without a core arc, Begin and End keep their initial values.
	if (const CGenericLexicalArc* const arc = result.GetRoot().GetCoreArc()) {
		source.Begin = arc->Begin;
		source.End = arc->End;
	}
	CPunctuationDetector detector(result.GetRoot());
	// Has to run before the spans are moved out below; the detector isn't used after that.
	detector.Detect(result.GetRoot());
	source.Separators = std::move(detector.UncoveredTextSpans);
	source.OpeningBrackets = std::move(detector.OpeningBracketSpans);
	source.ClosingBrackets = std::move(detector.ClosingBracketSpans);
	return source;
}

CSynthesizedSentence SynthesizeSentence(const PreciseAnalysisResult& result, const CSourceSentenceInfo& source)
{
	return SynthesizeMeaning(TranslateMeaning(result, source), result, source);
}

CSemanticStructure& TranslateMeaning(const PreciseAnalysisResult& result, const CSourceSentenceInfo& source)
{
	CEngineContext& context = GetCurrentEngineContext();
	CSemanticStructure& meaning = TranslateSemanticStructure(
		*result.SemanticStructure, context.Target().Dictionary.Get(), source.LeftContext, source.Translations);
	// Done before the structure is logged and handed on, so that the log shows the links as
	// synthesis will meet them.
	CSemanticStructureTransformer(meaning).ResolveCommonChildLinks();
	WriteSemanticStructure(context.DebugLog, meaning, u"TargetSemanticStructure");
	return meaning;
}

CSynthesizedSentence SynthesizeMeaning(CSemanticStructure& meaning, const PreciseAnalysisResult& result,
                                       const CSourceSentenceInfo& source)
{
	CEngineContext& context = GetCurrentEngineContext();
	const CEngineLanguageSlot& target = context.Target();
	// Counts until the return, so it covers the structure, the words and the logging, but not the
	// translation of the meaning.
	const StageTimerScope timer(context, ST_Synthesis);
	CSynthesizer synthesizer(meaning, source, *target.Convertor);
	CSynthesizedSentence sentence;
	// On failure the structure stays as constructed, and word synthesis still runs on it, so the
	// sentence gets a text either way.
	if (synthesizer.Synthesize())
		sentence.Structure = synthesizer.GetStructure();
	CLexicalSynthesizer words(sentence.Structure, synthesizer.GetOmittedConstituents(), source, *target.Convertor);
	const bool areWordsFound = words.Synthesize();
	sentence.Text = words.TakeResult();
	words.GetBracketedConstituents(sentence.BracketedConstituents);
	sentence.Text->IsCorrectlyAnalyzed = result.IsCorrectlyAnalysed();
	// Finding all words isn't enough: a failure in building the structure also clears this flag.
	// The analysis has a flag of its own, so a sentence can be well analysed and badly
	// synthesized.
	sentence.Text->IsCorrectlySynthesized = areWordsFound && !synthesizer.HasFailed();
	// Comes last so that both flags are already set in what is logged.
	WriteTargetLexicalStructureToXml(context.DebugLog, *sentence.Text);
	return sentence;
}
