/*
 * Takes a text from its characters to the fragments in which expressions are looked for. Lexical
 * analysis comes first and fills the words; then either the syntactic analysis of one text or the
 * parallel analysis of a pair adds the fragments. Both refuse a text without words or one that has
 * fragments already. A separate path does the lexical and syntactic steps in one go and hands out
 * only the translations of a single result.
 */
#include "services/collocations/TextAnalysis.h"

#include "context/TextMarkupScope.h"
#include "lexical/markup/DebugMarkupParser.h"
#include "semantics/analysis/SemanticAnalyser.h"
#include "semantics/analysis/SemanticGraphSplitter.h"
#include "services/analysis/SentenceWalk.h"
#include "services/parallel/ParallelSyntacticAnalyser.h"
#include "syntax/trees/SyntacticAnalyser.h"

namespace {

void verifyIsReady(const CTextAnalysis& analysis)
{
	Verify(analysis.Words.GenericStructure != nullptr, "the words of a text are not analysed yet");
	Verify(analysis.Fragments.empty(), "a text is analysed twice");
}

// The sentence in all meanings that its words may have.
void addFragment(const PreciseAnalysisResult& sentence, CCollocationFragments& fragments)
{
	// A sentence that splits into no roots adds no fragment, so a text may have results and still
	// end up without fragments.
	CPreciseConstituents roots = SplitSourceTree(sentence);
	if (!roots.empty())
		fragments.push_back({sentence.SourceStructure, std::move(roots)});
}

} // namespace

std::unique_ptr<CTextAnalysis> AnalyzeTextLexically(std::u16string_view text, CEngineContext& context,
                                                    TTextMarkup markup)
{
	const CEngineContextScope contextScope(context);
	const DebugLogCloseScope debugLog(context);
	context.OpenDebugLog();

	auto analysis = std::make_unique<CTextAnalysis>(context);
	CFragmentLexicalResults& words = analysis->Words;
	const CSemanticDictionary& dictionary = context.Source().Dictionary.Get();
	words.Text = text;
	CEngineTextWithFormatting plainText(text);
	// The markup is cut out of plainText only. The copy in the words is made from the parameter
	// and keeps it.
	if (markup == TTextMarkup::Debug)
		ExtractDebugMarkup(dictionary, plainText, words.StartOffset, words.Markup);

	const CAnalysisProgressCallbackWrapper noHost;
	CFragmentLexicalStructureBuilder builder(dictionary.GetLanguage(), noHost, {});
	// A phrase is taken as it is written. Its capitals tell nothing.
	CLexicalAnalyser& analyser = builder.Analyser();
	analyser.SetFindProperNames(false);
	analyser.SetTransliterationEnabled(false);
	analyser.EvaluateOmittedCommas = false;
	builder.BuildFromText(words, std::move(plainText));
	return analysis;
}

namespace {

// Makes a context that of a text for a while. Nothing that was analysed before has an influence.
class CSyntaxScope {
public:
	// The members are set up in the order of their declaration, so the context is current before
	// the markup and the log are attached, and they are undone in reverse.
	CSyntaxScope(CTextAnalysis& text, CEngineContext& context)
		: context(context), contextScope(context), markupScope(&text.Words.Markup), debugLog(context)
	{
		context.OpenDebugLog();
	}
	// The body runs before the members are destroyed, so the left context is emptied while this
	// context is still the current one.
	~CSyntaxScope() { context.LeftContext().ClearEntries(); }

private:
	CEngineContext& context;
	const CEngineContextScope contextScope;
	const CTextMarkupScope markupScope;
	const DebugLogCloseScope debugLog;
};

// Makes places of the sentences of a text. One that is too long for a phrase is cut into pieces.
class CFragmentCollector final : public ISentenceVisitor {
public:
	explicit CFragmentCollector(CTextAnalysis& analysis) : analysis(analysis) {}

	std::optional<int> VisitPiece(const CSentencePiece& piece) override
	{
		const CEngineContext& context = GetCurrentEngineContext();
		CSyntacticAnalyser analyser(context.Source().Dictionary.Get(), context.LeftContext(),
		                            piece.Fragment.LexicalStructure.get(), *piece.Fragment.GenericStructure,
		                            piece.Begin, piece.End);
		// A later piece of a cut sentence begins after the sentence does. Its context still
		// reaches back to the start of the sentence.
		analyser.ContextBegin = piece.SentenceBegin;
		analyser.CutAtWordLimit = true;
		analyser.AreResultsRecorded = false;
		analyser.Analyze();
		for (const PreciseAnalysisResult* const best : analyser.Results) {
			// Alternatives of one result become fragments of their own, so a sentence may give
			// several. A single one that is not correctly analysed marks the whole text.
			for (const PreciseAnalysisResult* const sentence : analyser.GetStructureAlternatives(*best)) {
				addFragment(*sentence, analysis.Fragments);
				isCorrect = isCorrect && sentence->IsCorrectlyAnalysed();
			}
		}
		hasResults = hasResults || !analyser.Results.empty();
		// With the cut at the word limit the analyser may stop before the end of the piece, so the
		// end that it reached is returned.
		return analyser.RangeEnd;
	}
	bool ReportDone(double) override { return true; }

	// isCorrect starts as true, so without hasResults a text with no results would count as
	// correct. One piece with results is enough: if the first has none and the second is correct,
	// the answer is true.
	bool IsCorrectlyAnalysed() const { return hasResults && isCorrect; }

private:
	CTextAnalysis& analysis;
	bool hasResults = false;
	bool isCorrect = true;
};

} // namespace

void AnalyzeTextSyntactically(CTextAnalysis& analysis, CEngineContext& context)
{
	verifyIsReady(analysis);
	const CSyntaxScope scope(analysis, context);
	CFragmentCollector collector(analysis);
	WalkThroughSentences(analysis.Words, TPassCount::One, collector);
	analysis.IsCorrectlyAnalysed = collector.IsCorrectlyAnalysed();
}

const CAnalysisTranslations* AnalyzeTextForTranslation(std::u16string_view text, CEngineContext& context)
{
	const std::unique_ptr<CTextAnalysis> analysis = AnalyzeTextLexically(text, context, TTextMarkup::None);
	const CSyntaxScope scope(*analysis, context);
	const CGenericLexicalStructure& words = *analysis->Words.GenericStructure;
	CSyntacticAnalyser analyser(context.Source().Dictionary.Get(), context.LeftContext(),
	                            analysis->Words.LexicalStructure.get(), words, words.GetBegin(), words.GetEnd());
	analyser.AreResultsRecorded = false;
	analyser.Analyze();
	// No result and several results both end here, so below there is exactly one sentence to
	// translate.
	if (analyser.Results.size() != 1)
		return nullptr;
	return RunSemanticAnalysis(analyser.Results, context.LeftContext(), context.Target().Dictionary.Get())
	    .front()
	    ->Translations;
}

// --- Pairs

namespace {

CParallelAnalysisInput getInput(CTextAnalysis& analysis, const CEngineContext& context)
{
	return MakeParallelAnalysisInput(context.Source().Dictionary.Get(), analysis.Words);
}

// Here the readings have their meanings already.
void takeResults(const CParallelAnalysisSide& side, CTextAnalysis& analysis)
{
	// The test for emptiness is needed because all_of is true for an empty range.
	analysis.IsCorrectlyAnalysed =
		!side.Results.empty() && std::ranges::all_of(side.Results, &PreciseAnalysisResult::IsCorrectlyAnalysed);
	// Unlike addFragment, this splits nothing: a result becomes one fragment with its root as the
	// only element.
	for (const PreciseAnalysisResult* const sentence : side.Results)
		analysis.Fragments.push_back({sentence->Structure, {sentence->Structure->Root}});
}

} // namespace

void AnalyzeParallelPair(CTextAnalysis& text, CEngineContext& context, CTextAnalysis& translation,
                         const CEngineContext& translationContext)
{
	verifyIsReady(text);
	verifyIsReady(translation);
	// Only the context of the text becomes current. That of the translation merely supplies its
	// dictionary.
	const CEngineContextScope contextScope(context);
	const DebugLogCloseScope debugLog(context);
	context.OpenDebugLog();
	CParallelSyntacticAnalyser analyser(getInput(text, context), getInput(translation, translationContext));
	analyser.Analyze();
	takeResults(analyser.Source, text);
	takeResults(analyser.Target, translation);
}
