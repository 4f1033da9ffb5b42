// The cases of Trees.cpp as one long document, which another engine analyses chunk by chunk.

#include "support/TaskJobs.h"
#include "support/TreeCases.h"
#include "text/DocumentView.h"

namespace {

// The sender splits the document and merges the answers, and a second engine does the analysis in
// between. All that this one learns comes from the blobs.
CAnalysisResults analyseByRequestBlobs(IAnalysisEngine& sender, const CPtr<Text::ITextDocument>& document,
                                       const AnalysisParameters& parameters)
{
	const CPtr<IAnalysisSplitter> splitter = sender.CreateSplitter(document, parameters);
	const CRequestBlobs requests = splitter->CreateRequestBlobs();
	// With fewer chunks, the order of the answers would hardly be put to the test.
	EXPECT_GT(requests.Chunks.size(), 2u);
	// No language is set here, unlike for the sender, so the requests have to supply it.
	const auto worker = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	CArray<CPtr<CMemoryBlob>> answers(requests.Chunks.size());
	// Chunks are analysed from last to first, so none can build on an earlier one. Each answer is
	// still stored at the index of its chunk, and the merge gets them in document order.
	for (std::size_t i = answers.size(); i-- > 0;)
		answers[i] = worker->AnalyzeToBlob(requests.Shared, requests.Chunks[i]);
	return ReadAllResults(*splitter->MergeResultBlobs(answers), *document);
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
			// The direct way uses the same parameters and the splitter's own ranges, so a
			// difference can come just from the blobs or the merge.
			const auto chunks = engine->CreateSplitter(document, parameters)->SplitToRanges();
			const auto direct = PrintResultsWithPlaces(AnalyzeEach(chunks, *document, *engine, parameters));
			const auto byBlobs = PrintResultsWithPlaces(analyseByRequestBlobs(*engine, document, parameters));
			// Results are compared by index below, so the numbers must agree first.
			ASSERT_EQ(byBlobs.size(), direct.size()) << name;
			for (std::size_t i = 0; i < direct.size(); ++i)
				EXPECT_EQ(byBlobs[i], direct[i]);
		}
	}
}

} // namespace
