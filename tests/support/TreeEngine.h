#pragma once

#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "samples/host/Trees.h"
#include "sembra/AnalysisEngine.h"
#include "support/Languages.h"
#include "support/OptionsFile.h"

#include <fstream>

using namespace SembraEngine;

// An engine for a sample language, as a host sees it.
class CTreeEngine {
public:
	explicit CTreeEngine(std::uint16_t language = English, std::string_view options = {}) : settings(options)
	{
		engine->Initialize(language, {}, settings.Path);
	}

	AnalysisParameters Parameters = {.ResultKind = TAnalysisResultKind::BestSyntacticTree};

	CAnalysisResults Analyze(std::string_view text, IEngineProgressCallback* host = nullptr)
	{
		const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
		document->ReplaceText(*document->GetBegin(), *document->GetEnd(), UnicodeStr(text));
		return Analyze(*document, host);
	}
	CAnalysisResults Analyze(Text::ITextDocument& document, IEngineProgressCallback* host = nullptr)
	{
		return engine->Analyze(document, *document.GetBegin(), *document.GetEnd(), Parameters, host);
	}
	std::string Describe(std::string_view text)
	{
		std::string trees;
		const CAnalysisResults results = Analyze(text);
		for (const AnalysisResultItem& result : results)
			trees += result.Sentence->IsEmpty() ? "\t(no tree)\n" : DescribeTree(*result.Sentence, 0, results);
		return trees;
	}

private:
	const COptionsFile settings;
	const CPtr<IAnalysisEngine> engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
};

// A file of cases in tests/sentences/.
inline std::ifstream OpenSentences(std::string_view name)
{
	return std::ifstream(Utf8Str(MergePath(GetBinariesDir(), u"sentences")) + "/" + std::string(name) + ".txt");
}
