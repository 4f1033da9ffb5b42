/*
 * Checks how a chunk reader divides analysed sentences into runs: by size, by links between
 * sentences, and by the blocks of a document. cut() starts a reading over an array and hands the
 * same array to readSizes(), which reads to the end and compares sentences and offsets on the way,
 * so an expected string such as "139 21" stands for sizes and contents at once. Limits are set
 * first, then a reading is started, then chunks are read.
 */
#include "sembra/AnalysisResults.h"
#include "support/Morphology.h"
#include "support/TreeEngine.h"
#include "text/DocumentView.h"

namespace {

class CChunkReading : public testing::Test {
protected:
	const CPtr<const ILanguage> language = LoadLanguage(English);
	const CPtr<IAnalysisResultsChunkReader> reader =
		CreateObject<IAnalysisResultsChunkReader>(u"SembraEngine.AnalysisResultsChunkReader");

	// "3 2": how many sentences each chunk has. All must come once, in their order.
	std::string readSizes(const CArray<CChunkSentence>& expected)
	{
		std::string sizes;
		std::size_t next = 0;
		CArray<CChunkSentence> chunk;
		while (reader->HasMoreChunks()) {
			EXPECT_TRUE(reader->ReadNextChunk(chunk));
			sizes += (sizes.empty() ? "" : " ") + std::to_string(chunk.size());
			for (const auto& [sentence, offset, startsBlock] : chunk) {
				// The arrays from repeat() go in with the third field true, and it has to come
				// back false. at() also stops a reader that returns too many sentences, which
				// makes the unchecked index on the next line valid.
				EXPECT_TRUE(sentence == expected.at(next).Sentence && !startsBlock);
				EXPECT_EQ(offset, expected[next++].Offset);
			}
		}
		EXPECT_EQ(next, expected.size());
		EXPECT_FALSE(reader->ReadNextChunk(chunk) || !chunk.empty());
		return sizes;
	}
	std::string cut(const CArray<CChunkSentence>& sentences, const CPtr<Text::ITextDocument>& document = {})
	{
		reader->StartArrayReading(sentences, document);
		return readSizes(sentences);
	}
	static CArray<CChunkSentence> repeat(const CPtr<ISemanticSentence>& sentence, int count)
	{
		CArray<CChunkSentence> sentences;
		for (int i = 0; i < count; ++i)
			sentences.push_back({sentence, i, true});
		return sentences;
	}
};

TEST_F(CChunkReading, CutsWithinItsLimits)
{
	const CAnalysisResults results =
		CTreeEngine().Analyze("The old cat sees the dog in the old garden. The cat sleeps.");
	// The sizes expected below rest on a first sentence of 10 to 13 constituents, so a change of
	// the analysis stops the test here.
	ASSERT_GE(results.at(0).Sentence->GetConstituentsCount(), 10);
	ASSERT_LE(results.at(0).Sentence->GetConstituentsCount(), 13);
	EXPECT_FALSE(reader->HasMoreChunks());
	CArray<CChunkSentence> chunk;
	EXPECT_THROW(reader->ReadNextChunk(chunk), CInternalException);

	EXPECT_EQ(cut(repeat(results[0].Sentence, 160)), "139 21");
	EXPECT_EQ(cut(repeat(results[1].Sentence, 160)), "149 11"); // a cut further back would leave too few constituents
	EXPECT_EQ(cut(repeat(nullptr, 149)), "149");
	EXPECT_EQ(cut({}), "");
	// cut() has started readings on this reader by now, and the limits are refused; the other
	// tests set them first.
	EXPECT_THROW(reader->SetChunkLimits(10, 10), CInternalException);
}

TEST_F(CChunkReading, CountsConstituents)
{
	const CPtr<ISemanticSentence> sentence = CTreeEngine().Analyze("The cat sleeps.").at(0).Sentence;
	// The first limit is worth 20 of these sentences, and the cuts come after 19. The last run has
	// 60 - 19 - 19 = 22, more than the limit is worth, so it is no hard maximum.
	reader->SetChunkLimits(20 * sentence->GetConstituentsCount(), 30);
	EXPECT_EQ(cut(repeat(sentence, 60)), "19 19 22");
}

TEST_F(CChunkReading, MakesNoEmptyChunkWhateverTheLimits)
{
	reader->SetChunkLimits(0, -1);
	EXPECT_EQ(cut(repeat(nullptr, 3)), "1 1 1");
}

TEST_F(CChunkReading, KeepsAPronounWithItsNoun)
{
	const CAnalysisResults results = CTreeEngine().Analyze("The girl sleeps. Cats sleep. She reads. Dogs sleep.");
	ASSERT_EQ(results.at(2).Sentence->GetExternalNonTreeLink(0).GetControllerSentenceGuid(),
	          results[0].Sentence->GetGuid());
	const int perSentence = results.at(3).Sentence->GetConstituentsCount();
	reader->SetChunkLimits(25 * perSentence, 20);
	const auto firstSize = [&](int noun, bool isThere = true) {
		CArray<CChunkSentence> sentences = repeat(results[3].Sentence, 35), chunk;
		if (isThere)
			sentences[noun].Sentence = results[0].Sentence;
		sentences[noun + 2].Sentence = results[2].Sentence;
		reader->StartArrayReading(sentences);
		reader->ReadNextChunk(chunk);
		return chunk.size();
	};
	// Without links the cut comes before number 19.
	EXPECT_EQ(firstSize(16), 19u);
	// With the noun at 17 the pronoun is at 19, and a cut before 18 or 19 would part them, so it
	// moves back to 17.
	EXPECT_EQ(firstSize(17), 17u);
	EXPECT_EQ(firstSize(18), 18u);
	EXPECT_EQ(firstSize(19), 19u);
	EXPECT_EQ(firstSize(18, false), 29u); // no cut is free: the latest one
}

TEST_F(CChunkReading, CutsBeforeParagraphsAndRows)
{
	const auto document = MakeDocument(u"ab|c|");
	const auto table = CreateObject<Text::ITable>(u"Sembra.Text.Table");
	table->SetSize(2, 2);
	document->GetRootBlock()->AppendChild(*table);
	document->SplitBlock(*document->GetPosition(5));
	ASSERT_EQ(Describe(document->GetRootBlock()), "[ab| c| table[0,0[| |] 1,0[|] 0,1[|] 1,1[|]]]");

	// With such limits a chunk is full at its second start of a block.
	reader->SetChunkLimits(1000, 1);
	// Offsets 5 and 6 are the two paragraphs of the first cell; 7, 8 and 9 are the other cells. So
	// 5 to 6 stays in a cell and 6 to 7 in a row, while 7 to 8 enters the second row.
	const std::tuple<int, int, bool> cases[] = {{0, 1, false}, {1, 3, true}, {3, 5, true}, {5, 6, false},
	                                            {6, 7, false}, {7, 8, true}, {8, 9, false}};
	for (const auto& [previous, next, isStart] : cases) {
		// Where the second offset begins a block, the chunk still takes the first sentence there
		// and then ends, which gives 3 and 1.
		EXPECT_EQ(cut({{{}, previous}, {{}, previous}, {{}, next}, {{}, next}}, document), isStart ? "3 1" : "4")
			<< next;
	}
	// A paragraph stays whole, however long.
	CArray<CChunkSentence> longParagraph(30);
	longParagraph.push_back({{}, 3});
	EXPECT_EQ(cut(longParagraph, document), "30 1");
}

TEST_F(CChunkReading, FindsTheSentencesOfADocument)
{
	const auto document = MakeDocument(u"  One. Two.Three.|Four.");
	CArray<CChunkSentence> attached;
	for (const auto& [begin, end] : {std::pair(2, 6), {7, 11}, {11, 17}, {18, 24}}) {
		const auto sentence = CreateObject<ISemanticSentence>(u"SembraEngine.SemanticSentence");
		// A foreign object under the sentence attribute comes back as a null sentence with its
		// offset, not as a gap.
		const CPtr<IObject> object = begin == 7 ? CPtr<IObject>(MakeObject<CMemoryBlob>()) : sentence;
		document->SetRangeAttribute(u"SembraEngine.SemanticSentence", object, *document->GetPosition(begin),
		                            *document->GetPosition(end));
		attached.push_back({begin == 7 ? nullptr : sentence, begin});
	}
	reader->StartDocumentReading(document);
	EXPECT_EQ(readSizes(attached), "4");
	reader->StartDocumentReading(MakeDocument(u"Nothing."));
	EXPECT_EQ(readSizes({}), "");
}

} // namespace
