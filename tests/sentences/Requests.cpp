// The cases of Trees.cpp as one long document, which another engine analyses chunk by chunk.

#include "support/TreeCases.h"
#include "text/DocumentView.h"

namespace {

std::vector<std::string> printResultsWithPlaces(const CAnalysisResults& results)
{
	std::vector<std::string> printed;
	for (const auto& [sentence, position, translation] : results) {
		printed.push_back(std::to_string(position->GetOffset()) + " " + Utf8Str(sentence->GetText()) + "\n");
		if (!sentence->IsEmpty()) {
			printed.back() += sentence->GetSentenceType() == ST_SemanticTree ? DescribeMeaning(*sentence, results)
			                                                                 : DescribeTree(*sentence, 0, results);
		}
	}
	return printed;
}

CAnalysisResults analyseByRequestBlobs(IAnalysisEngine& sender, const CPtr<Text::ITextDocument>& document,
                                       const AnalysisParameters& parameters)
{
	const CPtr<IAnalysisSplitter> splitter = sender.CreateSplitter(document, parameters);
	const CRequestBlobs requests = splitter->CreateRequestBlobs();
	EXPECT_GT(requests.Chunks.size(), 2u);
	const auto worker = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	CArray<CPtr<CMemoryBlob>> answers(requests.Chunks.size());
	for (std::size_t i = answers.size(); i-- > 0;)
		answers[i] = worker->AnalyzeToBlob(requests.Shared, requests.Chunks[i]);

	CAnalysisResults results;
	for (const auto merged = splitter->MergeResultBlobs(answers); !merged->IsAtEnd();) {
		int offset = 0;
		merged->GetNextEditable(results.emplace_back().Sentence, offset);
		results.back().BeginPosition = document->GetPosition(offset);
	}
	return results;
}

TEST(RequestBlobs, GiveWhatTheEngineFindsDirectly)
{
	for (const auto& [language, name] : {std::pair(English, "English"), std::pair(Russian, "Russian")}) {
		std::string text;
		for (const CTreeCase& one : ReadTreeCases(name))
			text += one.Text + std::string(100, ' ') + "|"; // blanks make it long at no cost
		const auto document = MakeDocument(std::u16string(UnicodeStr(text)));
		const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
		engine->Initialize(language);
		for (const auto kind : {TAnalysisResultKind::BestSyntacticTree, TAnalysisResultKind::SemanticTree}) {
			const AnalysisParameters parameters = {.ResultKind = kind, .ExportSemantemes = true};
			const auto direct = printResultsWithPlaces(
				engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), parameters));
			const auto byBlobs = printResultsWithPlaces(analyseByRequestBlobs(*engine, document, parameters));
			ASSERT_EQ(byBlobs.size(), direct.size()) << name;
			for (std::size_t i = 0; i < direct.size(); ++i)
				EXPECT_EQ(byBlobs[i], direct[i]);
		}
	}
}

} // namespace
