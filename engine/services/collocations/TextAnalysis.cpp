#include "services/collocations/TextAnalysis.h"

#include "context/TextMarkupScope.h"
#include "lexical/markup/DebugMarkupParser.h"
#include "semantics/analysis/SemanticAnalyser.h"
#include "semantics/analysis/SemanticGraphSplitter.h"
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

// Leads a text through syntax.
struct CSyntacticTextAnalysis {
	CSyntacticTextAnalysis(CTextAnalysis& text, CEngineContext& context)
		: ContextScope(context),
		  MarkupScope(&text.Words.Markup),
		  DebugLog(context),
		  Analyser(context.Source().Dictionary.Get(), NothingBefore, text.Words.LexicalStructure.get(),
	               *text.Words.GenericStructure, text.Words.GenericStructure->GetBegin(),
	               text.Words.GenericStructure->GetEnd())
	{
		context.OpenDebugLog();
		Analyser.AreResultsRecorded = false;
		Analyser.Analyze();
	}

	const CEngineContextScope ContextScope;
	const CTextMarkupScope MarkupScope;
	const DebugLogCloseScope DebugLog;
	CLeftContext NothingBefore;
	CSyntacticAnalyser Analyser;
};

} // namespace

void AnalyzeTextSyntactically(CTextAnalysis& analysis, CEngineContext& context)
{
	verifyIsReady(analysis);
	CSyntacticTextAnalysis syntax(analysis, context);
	analysis.IsCorrectlyAnalysed = !syntax.Analyser.Results.empty();
	for (const PreciseAnalysisResult* const best : syntax.Analyser.Results) {
		for (const PreciseAnalysisResult* const sentence : syntax.Analyser.GetStructureAlternatives(*best)) {
			addFragment(*sentence, analysis.Fragments);
			analysis.IsCorrectlyAnalysed = analysis.IsCorrectlyAnalysed && sentence->IsCorrectlyAnalysed();
		}
	}
}

const CAnalysisTranslations* AnalyzeTextForTranslation(std::u16string_view text, CEngineContext& context)
{
	const std::unique_ptr<CTextAnalysis> analysis = AnalyzeTextLexically(text, context, TTextMarkup::None);
	CSyntacticTextAnalysis syntax(*analysis, context);
	if (syntax.Analyser.Results.size() != 1)
		return nullptr;
	return RunSemanticAnalysis(syntax.Analyser.Results, syntax.NothingBefore, context.Target().Dictionary.Get())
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
	analysis.IsCorrectlyAnalysed =
		!side.Results.empty() && std::ranges::all_of(side.Results, &PreciseAnalysisResult::IsCorrectlyAnalysed);
	for (const PreciseAnalysisResult* const sentence : side.Results)
		analysis.Fragments.push_back({sentence->Structure, {sentence->Structure->Root}});
}

} // namespace

void AnalyzeParallelPair(CTextAnalysis& text, CEngineContext& context, CTextAnalysis& translation,
                         const CEngineContext& translationContext)
{
	verifyIsReady(text);
	verifyIsReady(translation);
	const CEngineContextScope contextScope(context);
	const DebugLogCloseScope debugLog(context);
	context.OpenDebugLog();
	CParallelSyntacticAnalyser analyser(getInput(text, context), getInput(translation, translationContext));
	analyser.Analyze();
	takeResults(analyser.Source, text);
	takeResults(analyser.Target, translation);
}
