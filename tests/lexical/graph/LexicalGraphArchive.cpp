/*
 * Checks that a lexical graph survives being stored in an archive and loaded again. One test
 * stores a graph built from a sample text, compares the loaded copy with it, and then feeds
 * damaged copies of the same blob to the loader. COldGraph writes the layouts of earlier archive
 * versions by hand, field by field, so that one set of expectations can be held against each
 * readable version. The remaining tests cover grammar values without a lemma and the conversion of
 * probabilities to qualities.
 */
#include "SampleText.h"

#include <cmath>

TEST(LexicalGraphArchive, KeepsTheGraph)
{
	const CSampleText sample;
	const auto structure = sample.Read(u"cat, (catsleep) xyz");
	// The text covers 100 to 119, so a graph that ends at 118 cuts into "xyz". That is why
	// IsTruncated() is expected to be true below.
	const auto graph = sample.Build(*structure, 0, 118);
	const auto blob = StoreInArchive([&](CArchive& archive) { graph->Serialize(archive); });
	const auto loaded = LoadGraph(blob, u"Sembra.LexicalEngine.LexicalGLD");
	EXPECT_EQ(sample.Log(*loaded), sample.Log(*graph));
	EXPECT_TRUE(loaded->IsTruncated());
	EXPECT_TRUE(loaded->IsGrammarInfoAvailable());
	for (int position = 100; position < 118; ++position) {
		// ASSERT ends the test on a different count, because the inner loop uses the count of one
		// graph to index into the other.
		ASSERT_EQ(loaded->GetSegmentCount(position), graph->GetSegmentCount(position));
		for (int i = 0; i < graph->GetSegmentCount(position); ++i)
			EXPECT_TRUE(loaded->GetSegment(position, i).Equals(&graph->GetSegment(position, i)));
	}

	CheckDamagedArchives(blob, 5000, [&](CArchive& archive) {
		const auto damaged = CreateObject<ILexicalGLD>(u"Sembra.Engine.LexicalGLD");
		try {
			damaged->Serialize(archive);
		} catch (const CCheckException&) {
			// A load that fails part-way must leave no segments behind. The exception is then
			// passed on, so that CheckDamagedArchives sees the failure too.
			EXPECT_EQ(damaged->GetSegmentCount(100), 0);
			throw;
		}
		// Damage may also go unnoticed while loading. What was loaded must then still be readable,
		// so the loops fetch each grammar value and compare the inner bounds.
		for (int position = damaged->GetBegin(); position < damaged->GetEnd(); ++position) {
			for (int i = 0; i < damaged->GetSegmentCount(position); ++i) {
				const ILexicalSegment& segment = damaged->GetSegment(position, i);
				for (int value = 0; value < segment.GetGrammarValueCount(); ++value)
					segment.GetGrammarValues(value);
				EXPECT_LE(segment.GetInternalBegin(), segment.GetInternalEnd());
			}
		}
	});
}

namespace {

// "cat," and a phrase over it, at 100, as older versions of the engine stored them.
class COldGraph {
public:
	explicit COldGraph(int version) : version(version) {}

	CPtr<CMemoryBlob> Store()
	{
		return StoreInArchive([this](CArchive& newArchive) {
			// The private writers go through this pointer, so it has to be set before the first of
			// them runs. Their order here is the order of the data in the archive.
			archive = &newArchive;
			writeHeader();
			if (version < 6)
				writeOldRecords();
			else
				writeRecords();
			writeEnd();
		});
	}

private:
	const int version;
	CArchive* archive = nullptr;

	void small(std::initializer_list<int> values)
	{
		for (const int value : values)
			archive->WriteSmallValue(value);
	}
	// The element type fixes what is stored: each value goes out as a 32-bit number, while small()
	// uses WriteSmallValue. Swapping the two shifts everything that follows for the reader.
	void numbers(std::initializer_list<std::int32_t> values)
	{
		for (const std::int32_t value : values)
			archive->WriteValue(value);
	}

	void writeHeader()
	{
		small({version});
		if (version >= 4 && version <= 14)
			archive->WriteBool(false); // truncated
		if (version >= 8)
			archive->WriteBool(true); // has a dictionary
		if (version >= 15)
			small({1}); // grammemes
		if (version >= 13)
			archive->WriteBool(true); // has tags
		if (version >= 15)
			archive->WriteBool(true); // has all grammar
		// 100 and 104 bound the text "cat,", and 3 is the number of records that follow.
		numbers({100, 104, 3});
	}

	void writeOldRecord(int type, int begin, int end, std::u16string_view lemma)
	{
		// Without a stored type, version 2 gives back the phrase and the comma as normal words,
		// which the test expects.
		if (version >= 3)
			small({type});
		// Old records hold the end itself, 100 and 104 for the phrase; writeBase() stores a length
		// instead, 100 and 4.
		numbers({begin, end});
		archive->WriteUniqueString(u"");
		archive->WriteUniqueString(lemma);
		// 77, 501 and -9 return in the test as part of speech, lexeme and lexical class quality.
		// writeRecords() uses the same values, so the expectations need not depend on the layout.
		numbers({4, 77, 0, 1, 501, 1});
		archive->WriteValue(0.5);
		numbers({1, 601, 1, -9, 0});
	}
	void writeOldRecords()
	{
		writeOldRecord(SembraEngine::LWT_Normal, 100, 103, u"cat");
		writeOldRecord(SembraEngine::LWT_BracketedOrUnknown, 100, 104, u"");
		writeOldRecord(SembraEngine::LWT_Punctuator, 103, 104, u"");
	}

	// The front part that the newer records share. What follows it depends on the type, unlike in
	// the old records, where the three types have the same fields.
	void writeBase(int type, int begin, int length)
	{
		small({type});
		numbers({begin});
		small({length});
		archive->WriteUniqueString(u"");
		if (version >= 10)
			numbers({4});
		if (version >= 17)
			numbers({2, 0});
	}
	void writeRecords()
	{
		writeBase(SembraEngine::LWT_Normal, 100, 3);
		archive->WriteUniqueString(u"cat");
		// This value stands behind the lemma before version 10 and in the shared front part from
		// then on, so exactly one of the two places writes it.
		if (version < 10)
			numbers({4});
		if (version < 15)
			small({77});
		else
			numbers({77});
		if (version >= 11) {
			small({1});
			archive->WriteString(u"Noun");
		}
		if (version >= 17)
			numbers({0});
		// The group with 701 and 702 moved: versions below 12 have it only near the end of the
		// record, 12 to 14 write it in both places, and from 15 on it stands only here.
		if (version >= 12)
			numbers({2, 701, 702, 1, 0});
		numbers({-3});
		if (version >= 16) {
			small({1});
			numbers({1, 1, -6});
		}
		small({1});
		numbers({501});
		// 0.5 as a float and -68 as a whole number are the same quality in two notations; the test
		// expects -68 from both.
		if (version >= 15)
			numbers({-68});
		else
			archive->WriteValue(0.5f);
		small({1});
		numbers({601, -9});
		if (version < 15)
			numbers({0, 2, 701, 702, 1, 0});
		if (version >= 17)
			numbers({0, 0});
		if (version >= 18)
			numbers({0, 0});

		writeBase(SembraEngine::LWT_BracketedOrUnknown, 100, 4);
		// From version 17 on the phrase has inner bounds. The 1 counts back from its end, 104 - 1
		// = 103; before that the inner end is simply 104.
		if (version >= 17) {
			small({0, 1});
			numbers({0, 0, 0});
		}
		if (version >= 19)
			numbers({0});

		writeBase(SembraEngine::LWT_Punctuator, 103, 1);
		small({1});
		numbers({501});
		if (version >= 20)
			numbers({-4});
	}

	void writeEnd()
	{
		if (version == 4 || version == 5)
			numbers({1, 9, 0});
		if (version >= 5) {
			archive->WriteValue<std::uint16_t>(1033);
			archive->WriteString(u"cat,");
		}
		if (version >= 12 && version <= 14)
			small({5});
		if (version >= 18)
			numbers({1, 104, -2, 0, 0});
	}
};

} // namespace

TEST(LexicalGraphArchive, OlderVersionsAreRead)
{
	// 6, 7 and 8 are left out because the loader refuses them, as the second loop checks.
	for (const int version : {2, 3, 4, 5, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20}) {
		SCOPED_TRACE(version);
		const auto graph = LoadGraph(COldGraph(version).Store(), u"Sembra.Engine.LexicalGLD");
		EXPECT_EQ(graph->GetText(), version >= 5 ? u"cat," : u"");
		EXPECT_EQ(graph->GetGrammemesType(), SembraEngine::GrammemesType::SemanticTarvikId);
		// Versions 11 and 12 store a tag but no flag that says so, so the loader has to find this
		// out by itself.
		EXPECT_EQ(graph->HasPartOfSpeechTags(), version >= 11);
		EXPECT_EQ(graph->IsGrammarInfoAvailable(), version >= 15);
		EXPECT_EQ(graph->GetPossiblyOmittedCommaCount(), version >= 18 ? 1 : 0);

		const ILexicalSegment& word = graph->GetSegment(100, 0);
		EXPECT_EQ(word.GetMorphoLemma(), u"cat");
		EXPECT_TRUE(word.IsWithDictionary());
		EXPECT_EQ(word.GetPartOfSpeech(), 77);
		EXPECT_EQ(word.GetPartOfSpeechTag(), version >= 11 ? u"Noun" : u"");
		EXPECT_EQ(word.GetLexeme(0), 501);
		EXPECT_EQ(word.GetLexemeQuality(0), -68);
		EXPECT_EQ(word.GetLexicalClassQuality(0), -9);
		EXPECT_EQ(word.GetGrammarValueCount(), version >= 9 ? 1 : 0);
		EXPECT_EQ(word.GetGrammarValueSetCount(), version >= 16 ? 1 : 0);

		// Version 2 knows normal words only.
		const ILexicalSegment& phrase = graph->GetSegment(100, 1);
		EXPECT_EQ(phrase.GetType(), version >= 3 ? SembraEngine::LWT_BracketedOrUnknown : SembraEngine::LWT_Normal);
		EXPECT_EQ(phrase.GetInternalEnd(), version >= 17 ? 103 : 104);
		const ILexicalSegment& punctuator = graph->GetSegment(103, 0);
		EXPECT_EQ(punctuator.GetPunctuatorCount(), version >= 3 ? 1 : 0);
		EXPECT_EQ(punctuator.GetNGrammQuality(), version >= 20 ? -4 : 0);

		// It is as good as any other graph, also without a text.
		const auto again = LoadGraph(StoreInArchive([&](CArchive& archive) { graph->Serialize(archive); }),
		                             u"Sembra.Engine.LexicalGLD");
		EXPECT_EQ(again->GetText(), graph->GetText());
		EXPECT_TRUE(again->GetSegment(100, 0).Equals(&word));
		EXPECT_TRUE(again->GetSegment(103, 0).Equals(&punctuator));
		again->MovePositions(5, graph->GetText());
		// Three characters do not fit a graph of four positions. The refused call must not move
		// anything: the two accepted ones add up to 100 + 5 + 5 = 110.
		EXPECT_THROW(again->MovePositions(5, u"cat"), CInternalException);
		again->MovePositions(5, u"Cat,");
		EXPECT_EQ(again->GetSubText(110, again->GetSegment(110, 0).GetEnd()), u"Cat");
	}
	for (const int version : {1, 6, 7, 8, 21}) {
		try {
			LoadGraph(COldGraph(version).Store(), u"Sembra.Engine.LexicalGLD");
			ADD_FAILURE() << version;
		} catch (const CCheckException& exception) {
			EXPECT_EQ(exception.Error(), ERR_BAD_ARCHIVE_VERSION) << version;
		}
	}
}

TEST(LexicalGraphArchive, EveryGrammarValueMustHaveALemma)
{
	const CSampleText sample;
	// There are two sets of values but one lemma. {0} is an index short, in {0, 1} the 1 lies past
	// the only lemma, and {0, -1} has a negative index.
	for (const CThinArray<std::int32_t>& indices : {CThinArray<std::int32_t>{0}, {0, 1}, {0, -1}}) {
		const auto structure = sample.Read(u"cat");
		CLexicalSegment& word = *structure->GetOutgoing(100)[0];
		word.GrammarValueSets.resize(2, CGrammarValueSet(word.GrammarValueSets.front()));
		word.MorphologyLemmas = {u"cat"};
		word.MorphoLemmaIndices = indices;
		const auto graph = sample.Build(*structure, 0, 103);
		// Storing does not object to the bad indices; it is the loader that must.
		const auto blob = StoreInArchive([&](CArchive& archive) { graph->Serialize(archive); });
		EXPECT_THROW(LoadGraph(blob, u"Sembra.LexicalEngine.LexicalGLD"), CCheckException);
	}
}

TEST(LexicalGraphArchive, ProbabilitiesBecomeQualities)
{
	// A factor of ten costs 227, so 0.1 gives -227 and 0.01 gives -454. The floor is -2048: 2^-30
	// would fall just below it, and zero, negative numbers and NAN end there as well. Infinity
	// gives the largest value.
	const std::pair<double, int> cases[] = {{1, 0},       {0.5, -68},   {0.1, -227},
	                                        {0.01, -454}, {0, -2048},   {0x1p-30, -2048},
	                                        {-1, -2048},  {NAN, -2048}, {HUGE_VAL, INT32_MAX}};
	for (const auto& [probability, quality] : cases)
		EXPECT_EQ(ProbabilityToQuality(probability), quality) << probability;
}
