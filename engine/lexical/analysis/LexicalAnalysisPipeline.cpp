/*
 * Takes a text through lexical analysis: Analyze has a graph of segments built, then changes it in
 * place by the steps of one constant table, whose order is the order of execution. A CRun carries
 * the analyser, the graph, the markup and the optional outputs to the conditions and steps; the
 * graph is the state they share. A step's condition is asked just before the step would run and
 * may guard what the step dereferences, so the two have to be changed together. With a log, the
 * graph is written out after each named step that ran.
 */
#include "context/EngineContext.h"
#include "foundation/XmlLog.h"
#include "lexical/analysis/AcronymProcessor.h"
#include "lexical/analysis/CompositeSteps.h"
#include "lexical/analysis/EmergencySteps.h"
#include "lexical/analysis/ForeignWords.h"
#include "lexical/analysis/FullStopFilter.h"
#include "lexical/analysis/GraphSteps.h"
#include "lexical/analysis/HeuristicSegmentConverter.h"
#include "lexical/analysis/JapaneseUnknownWords.h"
#include "lexical/analysis/JoiningSteps.h"
#include "lexical/analysis/LexicalClassesEvaluator.h"
#include "lexical/analysis/LexicalExpressionMerger.h"
#include "lexical/analysis/PatternLexemes.h"
#include "lexical/analysis/ProperNamesFinder.h"
#include "lexical/analysis/PunctuatorFilters.h"
#include "lexical/analysis/SentenceSteps.h"
#include "lexical/analysis/SpellingCorrector.h"
#include "lexical/analysis/StepTools.h"
#include "lexical/analysis/UnknownWordGrammarValueCalculator.h"
#include "lexical/graph/LexicalStructureEvaluator.h"
#include "lexical/sentences/BracketedConstructionsFinder.h"
#include "lexical/sentences/WordBreakModules.h"
#include "lexical/word_break/JapaneseWordBreakEvaluator.h"

namespace {

// One analysis on its way through the pipeline.
struct CRun {
	// The members are borrowed from one Analyze call, where the CRun is a local variable; nothing
	// that outlives the call may keep a reference to it.
	const CLexicalAnalyser& Analyser;
	// A const CRun does not protect the graph, since a reference member stays writable through it.
	// Conditions have to leave it alone by convention.
	CLexicalStructure& Structure;
	const CTextMarkup& Markup;
	CEngineStatistics* Statistics; // may be none, like the log
	CXmlLog* Log;
};

// --- Conditions

bool always(const CRun&) { return true; }
// Part of the conditions of steps that dereference the dictionary, such as findProperNames.
bool hasDictionary(const CRun& run) { return run.Analyser.GetSemanticDictionary() != nullptr; }
bool isNotDictionaryFree(const CRun& run) { return !run.Analyser.IsDictionaryFree(); }
bool isFullAnalysis(const CRun& run) { return run.Analyser.Mode == TLexicalAnalysisMode::Full; }
// Excludes one mode, where isFullAnalysis admits one: a mode that is neither Full nor
// SegmentationOnly passes here and fails there.
bool joinsWords(const CRun& run) { return run.Analyser.Mode != TLexicalAnalysisMode::SegmentationOnly; }
bool findsPatterns(const CRun& run) { return joinsWords(run) && hasDictionary(run); }
bool isJapanese(const CRun& run) { return run.Analyser.GetDictionaryContext().IsLanguage({Languages::PL_Japanese}); }
// Japanese texts go through addUnknownWordsForJapanese near the top of the table and skip the
// merging steps under this condition.
bool joinsUnknownWords(const CRun& run) { return joinsWords(run) && !isJapanese(run); }
bool isFilteredByShortestPath(const CRun& run) { return run.Analyser.IsFilteredByShortestPath(); }
bool isSpellingCorrected(const CRun& run) { return !run.Analyser.AreSpellingCorrectionsDisabled(); }
bool hasSentences(const CRun& run) { return run.Analyser.FindSentences; }
// Asks for sentences too, so KeepSingleSentenceChain has no effect on its own when no sentences
// are searched for.
bool hasSingleSentenceChain(const CRun& run) { return hasSentences(run) && run.Analyser.KeepSingleSentenceChain; }
bool isEvaluated(const CRun& run) { return run.Analyser.Evaluate; }
bool hasOption(const CRun& run, std::u16string_view key)
{
	// A missing option counts as false, and a number other than 0 turns the option on. An option
	// with more than two states needs GetNumber itself, as in mergesExpressions.
	return run.Analyser.GetOptions().GetNumber(u"LexicalAnalysis", key, false);
}
bool isValidated(const CRun& run) { return hasOption(run, u"ValidateLexicalStructure"); }

// --- Steps that are known here only

void nothing(CRun&) {}

// Hands out the log only if there is one and the option asks for it. The receiver then needs just
// a null test, and the option is not even read when there is no log.
CXmlLog* getLogIfWanted(const CRun& run, std::u16string_view option)
{
	return run.Log != nullptr && hasOption(run, option) ? run.Log : nullptr;
}

CLexicalStructureEvaluator makeEvaluator(CRun& run, CXmlLog* log)
{
	const CGrammarValueConvertor* const convertor = run.Analyser.GetDictionaryContext().GrammarValueConvertor;
	const CQualityCalculatorBase* const parameters = run.Analyser.QualityParameters;
	// The analyser holds both as pointers and the return below dereferences them, so the check has
	// to stay in front of it.
	Verify(convertor != nullptr && parameters != nullptr, "nothing tells how good a reading is");
	return {*convertor, run.Structure, *parameters, run.Markup, log};
}

// Lets the sentence search rate punctuators in a part of the graph, long before the evaluation
// step of the table is reached. Each call makes its own evaluator, so no range or border setting
// carries over to the next one.
class CPunctuatorEvaluator : public IPunctuatorEvaluator {
public:
	explicit CPunctuatorEvaluator(CRun& run) : run(run) {}

	void EvaluatePunctuators(int begin, int end, std::uint32_t sentenceEndPunctuators,
	                         CHashMap<const CLexicalSegment*, CQuality>& qualities) override
	{
		CLexicalStructureEvaluator evaluator = makeEvaluator(run, nullptr);
		evaluator.Begin = begin;
		evaluator.End = end;
		evaluator.BorderPunctuators = sentenceEndPunctuators;
		evaluator.Evaluate();
		// ApplyToStructure is not called here, unlike in evaluate; the result goes out through
		// `qualities`, for punctuators alone.
		evaluator.CollectSegmentQualities({TLexicalSegmentKind::Punctuator}, qualities);
	}

private:
	CRun& run;
};

void addUnknownWordsForJapanese(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	// The generator is optional and also needs the dictionary. The two calls after it run even
	// when either is absent.
	const CJapaneseUnknownWordGenerator* const generator = analyser.GetUnknownWordGenerator();
	if (generator != nullptr && analyser.GetSemanticDictionary() != nullptr)
		generator->AddUnknownWords(structure, *analyser.GetSemanticDictionary());
	AddKatakanaWords(analyser, structure);
	AddUncoveredWords(analyser, structure);
}

bool convertsLetters(const CRun& run)
{
	const CLexicalAnalyser::CContext& context = run.Analyser.GetDictionaryContext();
	return context.GrammarValueConvertor != nullptr &&
	       !context.IsLanguage({Languages::PL_Chinese, Languages::PL_Japanese});
}

void convertLetters(CRun& run)
{
	CHeuristicSegmentConverter(run.Analyser.GetDictionaryContext(), run.Structure).Convert();
}

bool mergesExpressions(const CRun& run)
{
	// The option has three states: a negative number, the default being -1, leaves the choice to
	// the language; 0 switches the merger off; a positive number switches it on, even for Chinese
	// and Japanese.
	const int option = run.Analyser.GetOptions().GetNumber(u"LexicalAnalysis", u"EnableLexicalExpressionMerger", -1);
	if (option >= 0)
		return option > 0;
	return !run.Analyser.GetDictionaryContext().IsLanguage({Languages::PL_Chinese, Languages::PL_Japanese});
}

void mergeExpressions(CRun& run)
{
	// In the SegmentationOnly mode the merger still runs, but with both of its wider searches
	// switched off.
	const bool isThorough = run.Analyser.Mode != TLexicalAnalysisMode::SegmentationOnly;
	CLexicalExpressionMerger merger(run.Analyser.GetDictionaryContext(), run.Structure,
	                                {.AllowsSpacedExpressions = isThorough, .FindsListsOfShortNames = isThorough},
	                                getLogIfWanted(run, u"DebugLexicalExpressionMerger"));
	merger.Merge();
}

void buildSentenceGLD(CRun& run)
{
	const CLexicalAnalyser& analyser = run.Analyser;
	// Without UseDictionaryConstructions the search gets no dictionary even if the analyser has
	// one. It gets no punctuator evaluator either, since that choice below depends on this
	// variable.
	const CSemanticDictionary* const dictionary =
		analyser.UseDictionaryConstructions ? analyser.GetSemanticDictionary() : nullptr;
	// The context holds raw pointers to this object and to punctuatorEvaluator, so both have to be
	// locals that live until FindBrackets returns.
	const auto segmentationRules = QueryInterface<SembraEngine::ISegmentationRules>(analyser.HostObject);
	CPunctuatorEvaluator punctuatorEvaluator(run);
	CSentenceFindingContext context = {.Structure = run.Structure,
	                                   .Markup = run.Markup,
	                                   .Dictionary = dictionary,
	                                   .SegmentationRules = segmentationRules.Get(),
	                                   .PunctuatorEvaluator =
	                                       dictionary != nullptr && analyser.Evaluate ? &punctuatorEvaluator : nullptr,
	                                   .Convertor = analyser.GetDictionaryContext().GrammarValueConvertor,
	                                   .QualityParameters = analyser.QualityParameters,
	                                   .UsesBreakNetwork = hasOption(run, u"UseLongSentenceBreakCNN"),
	                                   .IsChainFilteringOn = analyser.SentenceChainArgument,
	                                   .Statistics = run.Statistics,
	                                   .Log = CSentenceFindingLog(getLogIfWanted(run, u"DebugBracketConstructions"))};
	// A limit of zero or less keeps the default length that the context brings along.
	if (analyser.SentenceGraphLimit > 0)
		context.MaxSentenceLength = analyser.SentenceGraphLimit;
	CBracketedConstructionsFinder(context).FindBrackets();
}

void filterAbbreviationAtSentenceEnd(CLexicalStructure& structure)
{
	// Picks the signs that have a full stop segment exactly one position long and passes on the
	// position behind it: for a stop from 7 to 8 the filter gets 8. The table runs this after
	// buildSentenceGLD, which searches for the sentences.
	ForEachPositionOfSign(structure, [&](int position) {
		if (structure.HasFullStopSegment(position, position + 1))
			FilterAbbreviationAtSentenceEnd(structure, position + 1);
	});
}

CAcronymProcessor makeAcronymProcessor(CRun& run)
{
	return {run.Analyser.GetDictionaryContext(), run.Structure, run.Analyser.HasModelDetails()};
}

void lemmatizeAcronyms(CRun& run) { makeAcronymProcessor(run).LemmatizeAcronyms(); }

void markNewAcronyms(CRun& run)
{
	// One processor serves both calls. Marking comes before joining, so JoinAcronymChains works on
	// a graph in which the new acronyms are already marked.
	CAcronymProcessor processor = makeAcronymProcessor(run);
	processor.MarkNewAcronyms();
	processor.JoinAcronymChains();
}

bool hasUnknownNames(const CRun& run) { return run.Analyser.GetDictionaryContext().UnknownNamesEnabled; }
bool hasProperNames(const CRun& run) { return hasUnknownNames(run) && hasDictionary(run); }

void findProperNames(CRun& run)
{
	// Dereferenced without a test, because hasProperNames, the condition of this step, has already
	// asked for a dictionary. A weaker condition in the table would need a test here.
	CProperNamesFinder finder(*run.Analyser.GetSemanticDictionary(), run.Structure,
	                          getLogIfWanted(run, u"DebugProperNamesFinder"));
	finder.SearchFormattedNames();
	finder.SearchProperNames();
}

void correctSpelling(CRun& run) { CSpellingCorrector(run.Analyser, run.Log).Correct(run.Structure); }

void calculateGrammarValues(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	const CLexicalAnalyser::CContext& context = analyser.GetDictionaryContext();
	// The table asks only for full analysis, so a missing convertor has to be handled here. The
	// step then changes nothing, yet its name still goes to the log.
	if (context.GrammarValueConvertor != nullptr)
		CUnknownWordGrammarValueCalculator(structure, context, analyser.GetMorphologyFlag(), analyser.HasModelDetails())
			.Calculate();
}

bool evaluatesWordBreaks(const CRun& run)
{
	// Establishes what evaluateWordBreaks relies on: that step dereferences the quality parameters
	// and takes the current engine context without testing either again.
	const CQualityCalculatorBase* const parameters = run.Analyser.QualityParameters;
	CEngineContext* const context = FindCurrentEngineContext();
	// The language is tested twice, for the analyser's context and for the dictionary behind the
	// quality parameters. The null tests must stay to the left of the calls on the same pointers,
	// as && stops at the first failure.
	return isJapanese(run) && isEvaluated(run) && !hasOption(run, u"DisableJapaneseWordNNFilter") &&
	       parameters != nullptr && parameters->Dictionary().GetLanguage() == GetJapaneseLcid() && context != nullptr &&
	       context->WordBreakModule().IsInitialized();
}

void evaluateWordBreaks(CRun& run)
{
	CEngineContext& context = GetCurrentEngineContext();
	CJapaneseWordBreakEvaluator(*run.Analyser.QualityParameters, context.WordBreakModule(), context.Options)
		.Evaluate(run.Structure, run.Markup);
}

// Stands in the table ahead of the steps that change the graph, so writeMissingWords sees it as it
// was built.
bool writesMissingWords(const CRun& run) { return hasOption(run, u"WordBreakNNGetInconsistenMarkup"); }
void writeMissingWords(CRun& run) { WriteInconsistentMarkupWords(run.Structure, run.Analyser.GetOptions()); }
void checkMarkupWords(CRun& run) { CheckMarkupWords(run.Structure, run.Log); }

// The table puts this behind evaluate, so the evaluation still sees the chains that are dropped
// here.
void keepSingleSentenceChain(CRun& run) { run.Structure.KeepSingleSentenceChain(run.Analyser.SentenceChainArgument); }

void evaluate(CRun& run)
{
	const CLexicalAnalyser& analyser = run.Analyser;
	CXmlLog* const log = getLogIfWanted(run, u"DebugNGrammEvaluator");
	CLexicalStructureEvaluator evaluator = makeEvaluator(run, log);
	evaluator.Evaluate();
	evaluator.ApplyToStructure();
	// A second evaluator searches for omitted commas. Only its list of commas is stored, and
	// ApplyToStructure is not called again, so the first evaluator's result remains the applied
	// one.
	if (analyser.EvaluateOmittedCommas) {
		CLexicalStructureEvaluator commas = makeEvaluator(run, log);
		commas.SearchForOmittedCommas = true;
		commas.Evaluate();
		run.Structure.OmittedCommas = commas.OmittedCommas();
	}
	// Has to follow ApplyToStructure: it starts from the N-gram qualities held in the segments and
	// writes lexeme and class qualities beside them.
	if (analyser.EvaluateLexicalClasses)
		CLexicalClassesEvaluator(*analyser.GetSemanticDictionary(), run.Structure, analyser.SelectedTopics).Evaluate();
}

void validate(CRun& run)
{
	// The last row of the table, so it checks the graph that Analyze is about to return, after a
	// possible cut to a single sentence chain.
	Verify(run.Analyser.ValidateLexicalStructure(run.Structure), "the lexical analysis has left a broken graph");
}

// A step gets what it asks for: the graph, the analyser and the graph, or everything.
template <auto step>
void run(CRun& run)
{
	// Decided at compile time, and the first signature that fits wins:
	// filterAbbreviationAtSentenceEnd gets the graph, calculateGrammarValues the analyser and the
	// graph, correctSpelling the whole run. A step that takes a CRun can also stand in the table
	// without this wrapper, as convertLetters does.
	if constexpr (std::is_invocable_v<decltype(step), CLexicalStructure&>)
		step(run.Structure);
	else if constexpr (std::is_invocable_v<decltype(step), const CLexicalAnalyser&, CLexicalStructure&>)
		step(run.Analyser, run.Structure);
	else
		step(run);
}

// One row of the table. A row whose step is `nothing` serves the log alone: the first one shows
// the graph before any step has changed it.
struct CStep {
	std::u16string_view Name; // in the debug log, where the graph follows; empty to leave it out
	// Asked anew for each row, so a step that stands in the table twice is decided twice, each
	// time on the graph as it is then.
	bool (*IsNeeded)(const CRun&);
	void (*Run)(CRun&);
};

// Everything that happens to a graph once the models have built it, in this order.
constexpr CStep steps[] = {
	{u"buildLexicalGLD", always, nothing},
	{u"", writesMissingWords, writeMissingWords},
	{u"mergeEmergencyCompositeArcs", isNotDictionaryFree, run<mergeEmergencyCompositeArcs>},
	{u"findSpecialLexemesByPattern", findsPatterns, run<findSpecialLexemesByPattern>},
	{u"addUnknownWordsForJapanese", isJapanese, run<addUnknownWordsForJapanese>},
	{u"filterByShortestPath", isFilteredByShortestPath, run<filterByShortestPath>},
	{u"addAlternativeTextSegments", always, run<addAlternativeTextSegments>},
	{u"filterCompositeParts", always, run<filterCompositeParts>},
	{u"addPrefixInBracketsVariants", always, run<addPrefixInBracketsVariants>},
	{u"makeEndReachable", always, run<makeEndReachable>},
	{u"FilterUnreachableNodes", always, run<FilterUnreachableNodes>},
	{u"convertParagraphsToAcronyms", always, nothing},
	{u"DeletePunctuatorsInsideNumbers", always, run<DeletePunctuatorsInsideAllNumbers>},
	{u"mergePunctuatorsInBrackets", always, run<mergePunctuatorsInBrackets>},
	{u"mergeNamesWithApostrophes", always, run<mergeNamesWithApostrophes>},
	{u"filterEmergencySegments", always, run<filterEmergencySegments>},
	{u"filterIncorrectlySpelledSegments", always, run<filterIncorrectlySpelledSegments>},
	{u"", isSpellingCorrected, run<correctSpelling>},
	{u"mergeInitialWithDot", always, run<mergeInitialWithDot>},
	{u"", always, run<FilterUrlsBetweenWords>},
	{u"mergeForeignWords", joinsWords, run<mergeForeignWords>},
	{u"HeuristicallyConvertSegments", convertsLetters, convertLetters},
	{u"", mergesExpressions, run<mergeExpressions>},
	{u"filterEmergencySegments", always, run<filterEmergencySegments>},
	{u"mergeEmergencySegments", joinsUnknownWords, run<mergeEmergencySegments>},
	{u"mergeForeignWords", joinsUnknownWords, run<mergeForeignWords>},
	{u"backupIdiomaticSegmentsWithUnknown", joinsUnknownWords, run<backupIdiomaticSegmentsWithUnknown>},
	{u"mergeEmergencySegments", joinsUnknownWords, run<mergeEmergencySegments>},
	{u"filterNumbersOverReference", always, run<filterNumbersOverReference>},
	{u"filterFullStops", always, run<filterFullStops>},
	{u"mergeInitials", joinsWords, run<mergeInitials>},
	{u"filterPunctuatorsByNormalAlternatives", isFullAnalysis, run<filterPunctuatorsByNormalAlternatives>},
	{u"detectSuspiciousPunctuators", hasDictionary, run<detectSuspiciousPunctuators>},
	{u"buildSentenceGLD", hasSentences, run<buildSentenceGLD>},
	{u"deleteLowerCaseEmergencyAlternatives", hasSentences, run<deleteLowerCaseEmergencyAlternatives>},
	{u"filterAbbreviationAtSentenceEnd", hasSentences, run<filterAbbreviationAtSentenceEnd>},
	{u"deleteSegmentsCrossingSentenceBounds", hasSentences, run<deleteSegmentsCrossingSentenceBounds>},
	{u"LemmatizeAcronyms", isFullAnalysis, lemmatizeAcronyms},
	{u"MarkNewAcronyms", hasUnknownNames, markNewAcronyms},
	{u"properNamesFinder", hasProperNames, run<findProperNames>},
	{u"emergencyGrammarValueCalculator", isFullAnalysis, run<calculateGrammarValues>},
	{u"cutOfByPatternLexemes", always, run<cutOfByPatternLexemes>},
	{u"japaneseWordBreakEvaluator", evaluatesWordBreaks, evaluateWordBreaks},
	{u"CLexicalStructureEvaluator", isEvaluated, run<evaluate>},
	{u"", hasSingleSentenceChain, run<keepSingleSentenceChain>},
	{u"", always, checkMarkupWords},
	{u"", isValidated, run<validate>},
};

} // namespace

std::unique_ptr<CLexicalStructure> CLexicalAnalyser::Analyze(CEngineTextWithFormatting text, const CTextMarkup& markup,
                                                             int begin, CEngineStatistics* statistics,
                                                             CXmlLog* log) const
{
	// The text is moved away here and must not be used further down.
	std::unique_ptr<CLexicalStructure> structure = buildLexicalGLD(begin, std::move(text));
	// Refers to the graph while `structure` goes on owning it, so the pointer must not be moved or
	// reset before the loop is done.
	CRun run = {*this, *structure, markup, statistics, log};
	for (const CStep& step : steps) {
		if (!step.IsNeeded(run))
			continue;
		step.Run(run);
		// A skipped step leaves no entry, so a named step that is absent from the log had a false
		// condition. A name that stands in the table twice, such as mergeForeignWords, can give
		// two entries with the same title.
		if (log != nullptr && !step.Name.empty())
			structure->WriteToXmlLog(*log, GetSemanticDictionary(),
			                         u"LexicalStructure_After_" + CUnicodeString(step.Name));
	}
	return structure;
}
