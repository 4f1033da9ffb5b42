#include "foundation/XmlLog.h"
#include "lexical_analysis/GraphSteps.h"

namespace {

// One analysis on its way through the pipeline.
struct CRun {
	const CLexicalAnalyser& Analyser;
	CLexicalStructure& Structure;
	const CTextMarkup& Markup;
	CEngineStatistics* Statistics; // may be none, like the log
	CXmlLog* Log;
};

// --- Conditions

bool always(const CRun&) { return true; }
bool isFilteredByShortestPath(const CRun& run) { return run.Analyser.IsFilteredByShortestPath(); }
bool isValidated(const CRun& run)
{
	return run.Analyser.GetOptions().GetNumber(u"LexicalAnalysis", u"ValidateLexicalStructure", false);
}

// --- Steps that are known here only

void nothing(CRun&) {}

void validate(CRun& run)
{
	Verify(run.Analyser.ValidateLexicalStructure(run.Structure), "the lexical analysis has left a broken graph");
}

// A step gets what it asks for: the graph, the analyser and the graph, or everything.
template <auto step>
void run(CRun& run)
{
	if constexpr (std::is_invocable_v<decltype(step), CLexicalStructure&>)
		step(run.Structure);
	else if constexpr (std::is_invocable_v<decltype(step), const CLexicalAnalyser&, CLexicalStructure&>)
		step(run.Analyser, run.Structure);
	else
		step(run);
}

struct CStep {
	std::u16string_view Name; // in the debug log, where the graph follows; empty to leave it out
	bool (*IsNeeded)(const CRun&);
	void (*Run)(CRun&);
};

// Everything that happens to a graph once the models have built it, in this order.
constexpr CStep steps[] = {
	{u"buildLexicalGLD", always, nothing},
	{u"filterByShortestPath", isFilteredByShortestPath, run<filterByShortestPath>},
	{u"addAlternativeTextSegments", always, run<addAlternativeTextSegments>},
	{u"makeEndReachable", always, run<makeEndReachable>},
	{u"FilterUnreachableNodes", always, run<FilterUnreachableNodes>},
	{u"convertParagraphsToAcronyms", always, nothing},
	{u"DeletePunctuatorsInsideNumbers", always, run<DeletePunctuatorsInsideAllNumbers>},
	{u"filterNumbersOverReference", always, run<filterNumbersOverReference>},
	{u"", isValidated, run<validate>},
};

} // namespace

std::unique_ptr<CLexicalStructure> CLexicalAnalyser::Analyze(CEngineTextWithFormatting text, const CTextMarkup& markup,
                                                             int begin, CEngineStatistics* statistics,
                                                             CXmlLog* log) const
{
	std::unique_ptr<CLexicalStructure> structure = buildLexicalGLD(begin, std::move(text));
	CRun run = {*this, *structure, markup, statistics, log};
	for (const CStep& step : steps) {
		if (!step.IsNeeded(run))
			continue;
		step.Run(run);
		if (log != nullptr && !step.Name.empty())
			structure->WriteToXmlLog(*log, GetSemanticDictionary(),
			                         u"LexicalStructure_After_" + CUnicodeString(step.Name));
	}
	return structure;
}
