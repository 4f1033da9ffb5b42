/*
 * Sets up a lexical analyser once, from the engine context that is current at construction, and
 * then runs it on one text at a time.
 */
#include "services/translation/PlainTextAnalyser.h"

#include "context/EngineContext.h"
#include "context/TextMarkup.h"

CPlainTextAnalyser::CPlainTextAnalyser(std::uint16_t language)
	: analyser(GetCurrentEngineContext().GetGrammarValueConvertor(language), false)
{
	const CEngineContext& context = GetCurrentEngineContext();
	analyser.SetDebugInfoIni(&context.Options);
	analyser.SetUserFrequencyStatistics(context.GetUserFrequencyStatistics(language));
	analyser.SetSpellingCorrectionsDisabled(context.Switches.AreSpellingCorrectionsDisabled);
	analyser.SetFindProperNames(false);
}

std::unique_ptr<CLexicalStructure> CPlainTextAnalyser::Analyze(CEngineTextWithFormatting text) const
{
	// The debug log is fetched at the call, so a context must be current here as well.
	return analyser.Analyze(std::move(text), CTextMarkup(), 0, nullptr,
	                        GetCurrentEngineContext().GetLexicalAnalysisDebugLog());
}
