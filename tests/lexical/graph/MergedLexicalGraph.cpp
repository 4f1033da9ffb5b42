/*
 * Lexical graphs built from pieces of one text are merged and compared with what the whole text
 * gives. The fixture cuts graphs out of a sample structure, merges them through the registered
 * merger, and can send the result through an archive and back. The tests cover equality with the
 * undivided graph, gaps between pieces, the conditions under which graphs fit together, and
 * archives whose content is damaged or unsuitable.
 */
#include "SampleText.h"

#include "base/ObjectRegistry.h"

using CGraphs = std::vector<CPtr<ILexicalGLD>>;

class MergedLexicalGraph : public testing::Test {
protected:
	const CSampleText sample;
	const CPtr<SembraEngine::ILexicalGLDMerger> merger =
		CreateObject<SembraEngine::ILexicalGLDMerger>(u"Sembra.ILexicalGLDMerger");

	// The ranges are positions, which start at 100 in the sample, and may overlap or leave gaps;
	// whether the pieces fit is left to the merger.
	CGraphs Cut(const CLexicalStructure& structure, std::initializer_list<std::pair<int, int>> ranges) const
	{
		CGraphs graphs;
		for (const auto& [begin, end] : ranges)
			graphs.push_back(sample.Build(structure, begin, end));
		return graphs;
	}
	CPtr<CMemoryBlob> Store(ILexicalGLD& graph) const
	{
		return StoreInArchive([&](CArchive& archive) { graph.Serialize(archive); });
	}
	CPtr<ILexicalGLD> Load(const CPtr<CMemoryBlob>& blob) const
	{
		return LoadGraph(blob, u"Sembra.LexicalEngine.MergedLexicalGLD");
	}
};

// A failed ASSERT leaves only this function, and the calling test goes on.
static void expectSameGraph(const ILexicalGLD& graph, const ILexicalGLD& expected)
{
	EXPECT_EQ(graph.GetText(), expected.GetText());
	EXPECT_EQ(graph.GetLanguage(), expected.GetLanguage());
	EXPECT_EQ(graph.IsTruncated(), expected.IsTruncated());
	EXPECT_EQ(graph.GetPossiblyOmittedCommaCount(), expected.GetPossiblyOmittedCommaCount());
	EXPECT_EQ(graph.GetSecondIntervalCount(), expected.GetSecondIntervalCount());
	for (int position = expected.GetBegin(); position < expected.GetEnd(); ++position) {
		ASSERT_EQ(graph.GetSegmentCount(position), expected.GetSegmentCount(position)) << position;
		for (int i = 0; i < expected.GetSegmentCount(position); ++i)
			ASSERT_TRUE(graph.GetSegment(position, i).Equals(&expected.GetSegment(position, i))) << position;
		ASSERT_EQ(graph.SkipSpaces(position), expected.SkipSpaces(position));
		// The convergence position is compared only where a segment begins.
		if (expected.GetSegmentCount(position) > 0) {
			ASSERT_EQ(graph.FindConvergencePosition(position), expected.FindConvergencePosition(position));
		}
	}
}

TEST_F(MergedLexicalGraph, EqualsTheGraphOfTheWholeText)
{
	// One repetition has 20 characters, so the text covers 100 to 2100. The cut at 820 lies
	// between two repetitions, while 1701 lies inside the "cat" at 1700-1703 and 132 inside the
	// "catsleep" at 126-134.
	std::u16string text;
	for (int i = 0; i < 100; ++i)
		text += u"cat, (catsleep) xyz ";
	const auto structure = sample.Read(text);
	const auto whole = sample.Build(*structure);
	// Pieces that touch, and pieces that overlap.
	for (const CGraphs& graphs : {Cut(*structure, {{100, 820}, {820, 1701}, {1701, 2100}}),
	                              Cut(*structure, {{100, 132}, {126, 1504}, {1500, 2100}})}) {
		ASSERT_TRUE(merger->CanMergeAll(graphs));
		const auto merged = merger->Merge(graphs, u"", 100);
		expectSameGraph(*merged, *whole);
		expectSameGraph(*Load(Store(*merged)), *whole);
		// Each part answers for itself, so not for the word that is cut at 1701.
		for (int begin = 100; begin < 1695; ++begin)
			ASSERT_EQ(merged->ContainsWords(begin, begin + 5), whole->ContainsWords(begin, begin + 5)) << begin;
	}
}

TEST_F(MergedLexicalGraph, FillsGapsFromTheText)
{
	// "cat" lies at 100-103 and "sleep" at 105-110, so no graph covers 103 and 104. The given text
	// starts at 99: it supplies the first "?" and the ";_" of the gap, but its last "?" at 105
	// gives way to the "s" of the second graph.
	const auto structure = sample.Read(u"cat, sleep");
	const auto merged = merger->Merge(Cut(*structure, {{100, 103}, {105, 110}}), u"?cat;_?", 99);
	EXPECT_EQ(merged->GetText(), u"?cat;_sleep");
	EXPECT_EQ(merged->GetBegin(), 99);
	EXPECT_EQ(merged->GetSegmentCount(103), 0);
	EXPECT_THROW(merged->GetSegment(103, 0), CInternalException);
	EXPECT_THROW(merged->SkipSpaces(103), CInternalException);
	// A range may begin in the gap as long as it ends with a word; 109 would cut "sleep".
	EXPECT_TRUE(merged->ContainsWords(103, 110));
	EXPECT_FALSE(merged->ContainsWords(103, 109));
	// Read marks the characters 2 to 3. The merged text starts one position earlier, at 99, which
	// moves them to 3 to 4.
	EXPECT_EQ(merged->GetSecondInterval(0), (ILexicalGLD::CInterval{3, 4}));
	EXPECT_THAT(sample.Log(*merged), testing::StartsWith("MergedGLD { Text=?cat;_sleep; Begin=99; End=110; Lexical"));
}

TEST_F(MergedLexicalGraph, GraphsMustFit)
{
	// Both texts have 14 characters and agree except at 105-110, where one has "sleep" and the
	// other "cat" with two blanks. From 110 on both read " cat", so a graph of the other text can
	// follow there but not from 105.
	const auto structure = sample.Read(u"cat, sleep cat"), other = sample.Read(u"cat, cat   cat");
	const auto first = sample.Build(*structure, 100, 110);
	// A graph that can follow begins after the first one's begin, ends after its end and repeats
	// the same content where they overlap. 100-114 fails on the begin, and 104-107 ends before
	// 110.
	const struct {
		CPtr<ILexicalGLD> Second;
		bool CanFollow;
	} cases[] = {
		{sample.Build(*structure, 105, 114), true},  {sample.Build(*structure, 110, 114), true},
		{sample.Build(*structure, 100, 114), false}, {sample.Build(*structure, 104, 107), false},
		{sample.Build(*other, 105, 114), false},     {sample.Build(*other, 110, 114), true},
	};
	for (const auto& [second, canFollow] : cases) {
		EXPECT_EQ(merger->CanMerge(*first, *second), canFollow) << second->GetBegin();
		EXPECT_EQ(merger->CanMergeAll(CGraphs{first, second}), canFollow);
	}
	// The order counts: the same two graphs fit only with the earlier one in front.
	EXPECT_FALSE(merger->CanMergeAll(CGraphs{cases[0].Second, first}));
	EXPECT_FALSE(merger->CanMergeAll({}));
	EXPECT_THROW(merger->Merge(CGraphs{first, cases[4].Second}, u"", 100), CInternalException);
	EXPECT_THROW(merger->Merge({}, u"", 100), CInternalException);
}

TEST_F(MergedLexicalGraph, ArchivesFromOutsideAreChecked)
{
	const auto structure = sample.Read(u"cat, sleep");
	auto merged = merger->Merge(Cut(*structure, {{100, 105}, {105, 110}}), u"", 100);
	CheckDamagedArchives(Store(*merged), 3000, [&](CArchive& archive) {
		const auto graph = CreateObject<ILexicalGLD>(u"Sembra.Engine.MergedLexicalGLD");
		graph->Serialize(archive);
		// Asking at every position shows that a graph accepted from damaged bytes can really be
		// used.
		for (int position = graph->GetBegin(); position < graph->GetEnd(); ++position)
			graph->GetSegmentCount(position);
	});

	// Writes the archive of a merged graph by hand, with the range 100 to 110, the ten characters
	// of its text and one part, so that any object can be put in the place of the part. The order
	// of the writes must match what the load reads.
	const auto storeWithPart = [&](const IObject* part) {
		return StoreInArchive([&](CArchive& archive) {
			archive.WriteSmallValue(3);
			archive.WriteBool(false);
			archive.WriteValue(100);
			archive.WriteValue(110);
			archive.WriteString(u"cat, sleep");
			archive.WriteValue(1);
			archive.WriteObject(part);
			for (int i = 0; i < 3; ++i)
				archive.WriteValue(0);
		});
	};
	// A merged graph may itself be a part, and a null part is accepted and leaves its positions
	// without segments.
	EXPECT_EQ(Load(storeWithPart(merged.Get()))->GetSegmentCount(100), 1);
	EXPECT_EQ(Load(storeWithPart(nullptr))->GetSegmentCount(100), 0);
	EXPECT_THROW(Load(storeWithPart(sample.Build(*structure, 100, 107).Get())), CCheckException) << "it is truncated";
	const auto attribute = CreateObject<IObject>(u"TranslationDebugAttribute");
	EXPECT_THROW(Load(storeWithPart(attribute.Get())), CCheckException);

	// Each round wraps the graph in another merged one. Merging and storing twenty levels works,
	// but loading them must be refused.
	for (int depth = 0; depth < 20; ++depth)
		merged = merger->Merge(CGraphs{merged}, u"", 100);
	EXPECT_THROW(Load(Store(*merged)), CCheckException);
}
