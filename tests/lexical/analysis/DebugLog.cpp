/*
 * Runs a full English analysis with a log and checks that the expected steps leave their nodes in
 * it. The options, the evaluation flags and the quality parameters are set on the analyser first,
 * and the analysis follows.
 */
#include "context/EngineContext.h"
#include "context/TextMarkup.h"
#include "lexical/analysis/LexicalAnalyser.h"
#include "support/LogText.h"
#include "syntax/models/QualityCalculator.h"

// The steps write the graph, and what else the options ask for.
TEST(LexicalAnalyser, TellsADebugLogOfItsSteps)
{
	constexpr std::uint16_t english = 0x0409;
	// The languages are set before the settings are loaded, and both before the analyser asks the
	// context for its convertor.
	CEngineContext context;
	const CEngineContextScope scope(context);
	context.SetLanguages(english, english);
	context.LoadSettings({});
	CEngineDebugInfoIni options;
	for (const std::u16string_view key : {u"DebugNGrammEvaluator", u"DebugBracketConstructions"})
		options.SetValue(u"LexicalAnalysis", key, u"true");
	CLexicalAnalyser analyser(context.GetGrammarValueConvertor(english), false);
	analyser.SetDebugInfoIni(&options);
	// The evaluator and the search for omitted commas have nodes of their own in the list below,
	// so these parts must be switched on.
	analyser.Evaluate = analyser.EvaluateOmittedCommas = analyser.EvaluateLexicalClasses = true;
	analyser.QualityParameters = &context.GetQualityCalculator(english).LexicalBase();

	// The analyser is captured by reference, so the change to its parameters further down applies
	// to the next call.
	const auto analyse = [&](CXmlLog* log) {
		return analyser.Analyze(CEngineTextWithFormatting(u"The cat (a dog) sleeps."), CTextMarkup(), 0, nullptr, log);
	};
	const CLogElement log = WriteToLog([&](CXmlLog& opened) { analyse(&opened); });
	for (const char* const node : {"LexicalStructure_After_buildLexicalGLD", "LexicalStructure_After_makeEndReachable",
	                               "LexicalStructure_After_buildSentenceGLD", "LexicalStructureEvaluator",
	                               "SearchForOmittedCommas", "LexicalStructure_After_CLexicalStructureEvaluator"})
		EXPECT_NE(log.Find(node), nullptr) << node;
	EXPECT_EQ(log.Find("LexicalStructure_After_filterByShortestPath"), nullptr); // not in English

	// With evaluation still on, missing parameters are an internal error, even when there is no
	// log.
	analyser.QualityParameters = nullptr;
	EXPECT_THROW(analyse(nullptr), CInternalException);
}
