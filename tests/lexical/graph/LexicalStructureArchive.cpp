/*
 * Checks that a lexical structure can be written to an archive, in whole or in part, and read back
 * with the same dictionary, and that it shows itself properly in an XML log. The log also serves
 * as the means of comparison: two structures count as equal when their summaries are the same.
 * Structures with inconsistent contents must be refused when they are stored and read again.
 */
#include "SampleText.h"

namespace {

std::string logOf(const CLexicalStructure& structure, const CSemanticDictionary& dictionary)
{
	return WriteToLog([&](CXmlLog& log) { structure.WriteToXmlLog(log, &dictionary); }).Summary();
}

// Writes the segments between two text positions and reads them into a new structure. Both steps
// need the dictionary. The bounds are positions in the text, not offsets from its begin.
std::unique_ptr<CLexicalStructure> reload(const CLexicalStructure& structure, const CSemanticDictionary& dictionary,
                                          int from, int to)
{
	const auto blob = StoreInArchive([&](CArchive& archive) { structure.Write(archive, dictionary, from, to); });
	return LoadFromArchive(blob, [&](CArchive& archive) { return CLexicalStructure::Read(archive, dictionary); });
}

} // namespace

TEST(LexicalStructureArchive, KeepsAllThatTheAnalysisFound)
{
	const CSampleText sample;
	const auto structure = sample.Read(u"cat, (catsleep) xyz");
	// Takes "xyz" out, so that no segment starts at 116. Even a structure with such a gap has to
	// come back as it was.
	structure->DetachSegment(structure->GetOutgoing(116)[0]).reset();
	const auto copy = reload(*structure, sample.Dictionary(), structure->GetBegin(), structure->GetEnd());
	EXPECT_EQ(logOf(*copy, sample.Dictionary()), logOf(*structure, sample.Dictionary()));
	EXPECT_EQ(copy->NextSegmentId, structure->NextSegmentId);

	const auto part = reload(*structure, sample.Dictionary(), 106, 114);
	EXPECT_EQ(part->GetBegin(), 106);
	EXPECT_EQ(part->GetText(), u"catsleep");
	// Inside "catsleep" the whole word and its first part both start at 106, and one segment goes
	// on from 109.
	EXPECT_EQ(part->GetOutgoing(106).size(), 2);
	EXPECT_EQ(part->GetOutgoing(109).size(), 1);
	EXPECT_TRUE(part->OmittedCommas.empty());
	// The omitted comma lies in this stretch and not in the one above, so a part takes along only
	// the places that belong to it.
	EXPECT_EQ(reload(*structure, sample.Dictionary(), 100, 105)->OmittedCommas.size(), 1u);
	// 99 lies before the text. That is a mistake of the caller and gives another exception than
	// bad contents do.
	EXPECT_THROW(reload(*structure, sample.Dictionary(), 99, 101), CInternalException);
}

TEST(LexicalStructureArchive, DamageIsNoticed)
{
	const CSampleText sample;
	const auto structure = sample.Read(u"cat, (sleep)");
	const auto blob = StoreInArchive([&](CArchive& archive) { structure->Write(archive, sample.Dictionary()); });
	CheckDamagedArchives(blob, 3000, [&](CArchive& archive) {
		const auto loaded = CLexicalStructure::Read(archive, sample.Dictionary());
		for (int position = loaded->GetBegin(); position < loaded->GetEnd(); ++position) {
			for (const CLexicalSegment* const segment : loaded->GetOutgoing(position)) {
				// The results matter little here; the calls walk through values and lexemes that
				// may come from damaged data.
				segment->GetGrammarValuesUnion().ToString();
				EXPECT_GE(segment->GetDisplayName().size(), segment->Lemma.size());
				EXPECT_TRUE(std::ranges::count(segment->Lexemes, nullptr) == 0);
			}
		}
	});

	// The damage done from here on stays in the structure. Each check therefore reloads a stretch
	// of its own, 100-103, 104-105 and 106-111, so that it meets one fault only.
	structure->GetOutgoing(100)[0]->MorphoLemmaIndices.pop_back(); // one set of values has no lemma
	EXPECT_THROW(reload(*structure, sample.Dictionary(), 100, 103), CCheckException);
	structure->GetOutgoing(104)[0]->Punctuators = 1u << 31;
	EXPECT_THROW(reload(*structure, sample.Dictionary(), 104, 105), CCheckException);
	CLexicalSegment& word = *structure->GetOutgoing(106)[0];
	// Valid indices end at size - 1, so a group that refers to size() points one past the last
	// reading.
	word.GrammarValueNGrammQualities.emplace_back().GrammarValueSets.Add(
		static_cast<int>(word.GrammarValueSets.size()));
	EXPECT_THROW(reload(*structure, sample.Dictionary(), 106, 111), CCheckException);
}

TEST(LexicalStructureLog, ShowsSentencesFirst)
{
	const CSampleText sample;
	const auto structure = sample.Read(u"cat (sleep),");
	// The second segment at 104 is the phrase in brackets; the first is the bracket itself. As a
	// rare segment it gets the asterisk in its title.
	structure->GetOutgoing(104)[1]->IsRare = true;
	const CLogElement log = WriteToLog([&](CXmlLog& l) { structure->WriteToXmlLog(l, &sample.Dictionary(), u"Text"); });
	const CLogElement* const root = log.Find("LexicalStructure");
	EXPECT_EQ(root->Title, "*Text");
	std::string titles;
	// Children without a title are skipped, which leaves the order of segments: the phrase comes
	// before "cat", although it starts four positions later.
	for (const CLogElement& child : root->Children)
		titles += child.Title.empty() ? "" : child.Title + ";";
	EXPECT_EQ(titles, "*(104:105-110:111)  (BracketedPhrase);(100-103) cat <Singular | Plural>;(103-104)  (Space);"
	                  "(104-105)  (Punctuator);(105-110) sleep <Singular | Plural>;(110-111)  (Punctuator);"
	                  "(111-112)  (Punctuator);TextFormatting;");
	EXPECT_EQ(root->Value("NumberOfWords"), "2");
	// The comma would stand at the very end of the text, 100 + 12.
	EXPECT_EQ(root->Value("OmittedCommasPositions"), "(112,-0.007)");

	const CLogElement& word = *root->Find("(100-103) cat <Singular | Plural>");
	EXPECT_EQ(word.Value("CaseTypes"), "WCT_Proper, WCT_Lower");
	EXPECT_EQ(word.Find("GrammarValueNGrammQuality")->Summary(), "BitSetQuality { Indices=1; Quality=-1.0 }");
	EXPECT_NE(word.Find("MergedGrammarValue"), nullptr);
	EXPECT_EQ(word.Find("MorphologyLemmas")->Children[1].Title, "other");
	EXPECT_EQ(root->Children[1].Find("BracketedConstructions")->Value("Size"), "1");
}
