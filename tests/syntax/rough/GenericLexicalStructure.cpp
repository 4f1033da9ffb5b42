/*
 * Builds lexical structures from small texts and checks the order, contents and merging of their
 * arcs, the searches over stretches of text, and the log. A CSmallText makes segments for the text
 * itself, a test adds or alters some, and Build turns them into arcs. Add and At take offsets in
 * the text, while the structure works with positions that start at CSmallText::Begin, which is 10,
 * so offset 3 is position 13.
 */
#include "SmallText.h"
#include "dictionary/words/Lexeme.h"
#include "support/LogText.h"

using enum TLexicalSegmentKind;

static std::string summaryOf(const CGenericLexicalStructure::CArcs& arcs)
{
	// Writes an arc as index=begin-end with offsets in the text, so that "catdog" in "catdog x" is
	// 0=0-6.
	std::string summary;
	for (const CGenericLexicalArc* arc : arcs) {
		summary += std::to_string(arc->ArcIndex) + "=" + std::to_string(arc->Begin - CSmallText::Begin) + "-" +
		           std::to_string(arc->End - CSmallText::Begin) + " ";
	}
	return summary;
}

TEST(GenericLexicalStructure, HasTheBestArcsFirst)
{
	// The text itself gives "catdog", the space and "x". Arcs are numbered by where they begin and
	// then by when they were added: 0-8 is added last but gets 4, ahead of 3-6 and 3-8 with 5 and
	// 6.
	CSmallText text(SmallLanguage(), u"catdog x");
	text.Add(Word, 0, 3);
	text.Add(Word, 0, 3).NGrammQuality = CQuality(5);
	text.Add(Number, 0, 3);
	text.Add(Word, 3, 6);
	text.Add(Word, 3, 8);
	text.Add(Word, 0, 8).NGrammQuality = CQuality(5);
	const auto structure = text.Build();
	// The two arcs with a quality of 5 come first, even 0-8, which is the longest.
	EXPECT_EQ(summaryOf(structure->GetOutgoing(10)), "2=0-3 4=0-8 1=0-3 3=0-3 0=0-6 ");
	EXPECT_EQ(summaryOf(structure->GetIncoming(16)), "5=3-6 0=0-6 ");
	EXPECT_EQ(summaryOf(structure->GetIncoming(18)), "4=0-8 6=3-8 8=7-8 ");
	// The arc 0-8 passes over all nodes between its ends, so the first node that all ways share is
	// 18. Nothing follows the end itself, and asking there throws.
	EXPECT_EQ(structure->FindNextCommonNode(10), 18);
	EXPECT_THROW(structure->FindNextCommonNode(18), CInternalException);
}

TEST(GenericLexicalStructure, KnowsWhatItsSegmentsSay)
{
	CSmallText text(SmallLanguage(), u"cat, \"dog\"");
	const auto& dictionary = SmallLanguage().Dictionary();
	const CGrammarCategoryTable& table = CGrammarCategoryTable::GetLexical(&dictionary.Header());
	CGrammarValueSet plural = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None);
	plural.AddGrammeme(dictionary.FindGrammemeByName(u"Plural"));
	CLexicalSegment& cat = text.At(0);
	cat.GrammarValueSets = {plural};
	cat.GrammarValueNGrammQualities.push_back({{}, CQuality(-3)});
	// The 0 is an index into GrammarValueSets, where plural is the only entry.
	cat.GrammarValueNGrammQualities.back().GrammarValueSets.Add(0);
	cat.Lemma = u"cats";
	cat.CaseTypes = {Morphology::WCT_Lower};
	cat.SpellingCorrectionCost = CQuality(-9);
	// Both segments start without a text. The ordinary one gets "dog" from its inner stretch,
	// which leaves out the quotes at offsets 5 and 9; the main sentence stays without one.
	for (const bool isMainSentence : {false, true}) {
		CLexicalSegment& quotation = text.Add(BracketedPhrase, 5, 10);
		quotation.Text.clear();
		++quotation.InternalBegin;
		--quotation.InternalEnd;
		quotation.IsMainSentence = isMainSentence;
		quotation.BracketedConstructions = {SmallLanguage().Quotation()};
		quotation.BracketedConstructionsCapitalization = {SembraEngine::TC_AllCaps};
	}
	// The key is a position, not an offset: 13 is where "cat" ends.
	text.Lexical.OmittedCommas[13] = CQuality(-8);
	const auto structure = text.Build();

	const CGenericLexicalArc& word = *structure->GetOutgoing(10)[0];
	EXPECT_EQ(word.Type, SembraEngine::LWT_Normal);
	EXPECT_EQ(word.Text, u"cat");
	// The lemma set on the segment goes to MorphoLemma and leaves Lemma alone.
	EXPECT_EQ(word.Lemma, u"cat");
	EXPECT_EQ(word.MorphoLemma, u"cats");
	EXPECT_EQ(word.Punctuators, 0u);
	EXPECT_EQ(word.CaseTypes, cat.CaseTypes);
	EXPECT_EQ(word.SpellingCorrectionCost, CQuality(-9));
	EXPECT_TRUE(word.GrammarValueNGrammQualities[0].GrammarValueSets.Contains(0));
	const CGrammarValueSet& grammar = word.GrammarValueSets[0];
	// The segment names only Plural. A category it says nothing about, such as Case, comes out
	// full and so forbids nothing, while Singular stays ruled out.
	EXPECT_TRUE(grammar.IsCategoryFull(dictionary.FindCategoryByName(u"Case")));
	EXPECT_FALSE(grammar.AllowsGrammeme(dictionary.FindGrammemeByName(u"Singular")));

	EXPECT_EQ(CSmallLanguage::Text(structure->GetOutgoing(13)[0]->Punctuators), ",");
	EXPECT_EQ(CSmallLanguage::Text(structure->GetOutgoing(14)[0]->Punctuators), " ");
	const CGenericLexicalArc& phrase = *structure->GetOutgoing(15)[1];
	EXPECT_EQ(phrase.Text, u"dog");
	EXPECT_EQ(phrase.InternalEnd, 19);
	EXPECT_EQ(phrase.BracketedConstructions[0], SmallLanguage().Quotation());
	EXPECT_TRUE(phrase.BracketedConstructionsCapitalization.Contains(SembraEngine::TC_AllCaps));
	EXPECT_EQ(structure->GetOutgoing(15)[2]->Text, u"");
	EXPECT_EQ(structure->OmittedCommas.at(13), CQuality(-8));
}

TEST(GenericLexicalStructure, FindsWordsAndSpaces)
{
	CSmallText text(SmallLanguage(), u"x  cat dog");
	const auto structure = text.Build();
	// "x" is at 10-11, "cat" at 13-16 and "dog" at 17-20. A word counts only if the whole of it is
	// in the stretch: 10-15 cuts "cat" short and 14-19 cuts both words. "x" fits into 10-13 but is
	// not in the dictionary.
	struct {
		int Begin, End;
		bool HasWord;
	} const stretches[] = {{10, 13, false}, {10, 15, false}, {10, 16, true}, {13, 16, true}, {14, 19, false}};
	for (const auto& [begin, end, hasWord] : stretches)
		EXPECT_EQ(structure->HasDictionaryWord(begin, end), hasWord) << begin << "-" << end;
	// At a word or at the end of the text the position stays as it is; from 11 both spaces are
	// passed at once.
	EXPECT_EQ(structure->SkipSpaces(10), 10);
	EXPECT_EQ(structure->SkipSpaces(11), 13);
	EXPECT_EQ(structure->SkipSpaces(20), 20);
}

TEST(GenericLexicalStructure, RefusesGraphsThatNameOtherObjects)
{
	const CSmallText text(SmallLanguage(), u"cat");
	const auto withToolIds = CLexicalGLDImpl::BuildFromLexicalStructure(
		{.Structure = text.Lexical, .Dictionary = &SmallLanguage().Dictionary()}, 10, 13, AllSegmentTypesMask);
	EXPECT_THROW(CGenericLexicalStructure(*withToolIds, SmallLanguage().Dictionary()), CInternalException);

	DictionaryWriter::CDictionary russian(1049);
	const CCompiledDictionary otherLanguage(russian);
	EXPECT_THROW(CGenericLexicalStructure(*text.Graph(), *otherLanguage), CInternalException);
	// The language is the right one this time, so it is the lack of words that makes the
	// constructor throw.
	DictionaryWriter::CDictionary english(1033);
	const CCompiledDictionary withoutWords(english);
	EXPECT_THROW(CGenericLexicalStructure(*text.Graph(), *withoutWords), CInternalException);
}

TEST(GenericLexicalStructure, MergesArcsOfOneWord)
{
	struct {
		std::string_view What;
		void (*Change)(CGenericLexicalArc&);
		std::size_t LexemeCount; // 0: they stay apart
	} const cases[] = {
		{"lexemes", [](CGenericLexicalArc&) {}, 2},
		{"rare", [](CGenericLexicalArc& arc) { arc.IsRare = true; }, 0},
		{"type", [](CGenericLexicalArc& arc) { arc.Type = SembraEngine::LWT_Unknown; }, 0},
		{"case", [](CGenericLexicalArc& arc) { arc.CaseTypes = {Morphology::WCT_Upper}; }, 0},
	};
	CSmallText text(SmallLanguage(), u"cat");
	const auto structure = text.Build();
	const CGenericLexicalArc& arc = *structure->GetOutgoing(10)[0];
	for (const auto& [what, change, lexemeCount] : cases) {
		CGenericLexicalArc merged = arc, other = arc;
		// A copy has no place in the structure and so doesn't take over the index.
		EXPECT_EQ(merged.ArcIndex, -1);
		other.Lexemes = {SmallLanguage().Dictionary().Lexemes()[4]};
		// With equal lists the count of 2 would prove nothing, so the test stops here if they are.
		ASSERT_NE(other.Lexemes, arc.Lexemes);
		// The change comes on top of different lexemes. The first case changes nothing more and
		// merges, which shows that lexemes alone don't keep arcs apart.
		change(other);
		EXPECT_EQ(merged.Merge(other), lexemeCount != 0) << what;
		// A refused merge leaves the arc with the one lexeme it had, so 0 in the table means 1
		// here.
		EXPECT_EQ(merged.Lexemes.size(), std::max<std::size_t>(lexemeCount, 1)) << what;
	}
	CGenericLexicalArc merged = arc, rare = arc;
	rare.IsRare = true;
	// Here the rare arc takes in the common one, and their lexemes are the same. The result is no
	// longer rare.
	EXPECT_TRUE(rare.Merge(merged));
	EXPECT_FALSE(rare.IsRare);
}

TEST(GenericLexicalStructure, WritesItselfToTheLog)
{
	CSmallText text(SmallLanguage(), u"cat, dog");
	const auto& dictionary = SmallLanguage().Dictionary();
	const CGrammarCategoryTable& table = CGrammarCategoryTable::GetLexical(&dictionary.Header());
	// "cat" gets two sets with one number each, not one set with both, and that is why its log has
	// a MergedGrammarValue. "dog" gets only the second set below and has none.
	for (const char16_t* const number : {u"Singular", u"Plural"}) {
		auto& set =
			text.At(0).GrammarValueSets.emplace_back(CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None));
		set.AddGrammeme(dictionary.FindGrammemeByName(number));
	}
	text.At(5).GrammarValueSets = {text.At(0).GrammarValueSets.back()};
	text.Add(Number, 5, 8).NGrammQuality = QualityUnit;
	text.Add(BracketedPhrase, 5, 8).NGrammQuality = 2 * QualityUnit;
	CLexicalSegment& sentence = text.Add(BracketedPhrase, 3, 8);
	sentence.Text.clear();
	// Moves the inner beginning past the comma and the space, from 13 to 15, which the title shows
	// as 13:15-18.
	sentence.InternalBegin += 2;
	sentence.IsMainSentence = sentence.IsRare = true;
	const auto structure = text.Build();
	// Given out of order but logged by position, and in units of quality: -512 is written as -0.5.
	structure->OmittedCommas = {{14, CQuality(-512)}, {11, -QualityUnit}};

	const CLogElement log = WriteToLog([&](CXmlLog& log) { structure->WriteToXmlLog(log, dictionary); });
	const CLogElement* const root = log.Find("*LexicalStructure");
	ASSERT_NE(root, nullptr);
	std::vector<std::string> titles;
	for (const CLogElement& child : root->Children) {
		if (child.Name == "LexicalSegment")
			titles.push_back(child.Title + child.Value("Type"));
	}
	const std::vector<std::string> expected = {
		"*(13:15-18)  (LWT_BracketedOrUnknown)LWT_BracketedOrUnknown",
		"(10-13) cat <Singular | Plural>LWT_Normal",
		"(13-14) , LWT_Punctuator",
		"(14-15)   LWT_Space",
		"(15-18) dog LWT_Number",
		"(15-18) dog <Plural>LWT_Normal",
		"(15-18) dog LWT_BracketedOrUnknown",
	};
	EXPECT_EQ(titles, expected);
	EXPECT_EQ(root->Value("NumberOfWords"), "2");
	EXPECT_EQ(root->Value("OmittedCommasPositions"), "(11,-1.0), (14,-0.5)");
	EXPECT_NE(root->Find("(13-14) , ")->Value("Punctuators"), "(none)");
	EXPECT_NE(root->Find("(10-13) cat <Singular | Plural>")->Find("MergedGrammarValue"), nullptr);
	EXPECT_EQ(root->Find("(15-18) dog <Plural>")->Find("MergedGrammarValue"), nullptr);
}
