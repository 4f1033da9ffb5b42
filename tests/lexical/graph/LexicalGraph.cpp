/*
 * Builds graphs from analysed sample texts and checks what a host can ask of them: segments by
 * position, ways through the text, object ids and the log. Sample texts begin at position 100, so
 * positions can't be confused with offsets in the text. Most graphs come from the sample's own
 * builder, and the tests that need other parameters call BuildFromLexicalStructure themselves. The
 * last test makes its structure by hand and works with a morphology but no dictionary.
 */
#include "SampleText.h"

#include "foundation/XmlLog.h"

using SembraEngine::GrammemesType;

TEST(LexicalGraph, ShowsHostsWhatTheAnalysisFound)
{
	const CSampleText sample;
	// The nine characters take up 100 to 109. The opening bracket and the whole bracketed
	// construction both begin at 100, the latter with its inside at 101 to 106. The marked ranges
	// at the end of the log are offsets in the text instead: [1,4] is "sle".
	const auto structure = sample.Read(u"(sleep) ,");
	// The log is compared as a whole, so a new or renamed property anywhere in it changes this
	// string.
	EXPECT_EQ(sample.Log(*sample.Build(*structure)),
	          "LexicalStructure { Language=1033; Text=(sleep) ,; Begin=100; End=109; "
	          "GrammemesType=SemanticTarvikId; "
	          "(100, 101)( { Type=LWT_Punctuator; Begin=100; End=101; Text=; IsPunctuator=yes; "
	          "IsWithDictionary=yes; CaseTypes=; ClassifyingCaseTypes=; NGrammQuality=0.0; "
	          "Punctuators { Punctuator=Sign( } }; "
	          "(100, 107)(sleep) { Type=LWT_BracketedOrUnknown; Begin=100; End=107; Text=; IsBracketed=yes; "
	          "IsMainSentence=yes; CaseTypes=; ClassifyingCaseTypes=; InternalBegin=101; InternalEnd=106; "
	          "BracketedConstructions { BracketedConstruction=Parenthesis }; "
	          "BracketedConstructionsCapitalization=FirstCap }; "
	          "(101, 106)sleep { Type=LWT_Normal; Begin=101; End=106; Text=; IsNormal=yes; IsWithDictionary=yes; "
	          "CaseTypes=WCT_Proper, WCT_Lower; ClassifyingCaseTypes=; MorphoLemma=sleep; "
	          "PartOfSpeech=Verb; PartOfSpeechTag=Noun, Verb; "
	          "GrammarValues { GrammarValue[GrammarValue_1] { Grammeme=Genitive; Grammeme=Dative; "
	          "Grammeme=Singular }; GrammarValue[GrammarValue_2] { Grammeme=Plural } }; "
	          "ContextProperNameQuality=0.0; NGrammQuality=-0.001; "
	          "GrammarValueNGrammQuality { Quality_00 { GVSetQuality=-1.0; GrammarValueSetIndexes=2 } }; "
	          "Lexemes { LexemeTarvikId=sleep; LexemeQuality=-0.5; LexemeTarvikId=sleep; LexemeQuality=-0.5 }; "
	          "LexicalClasses { ClassTarvikId=sleep:THING; TotalQuality=-0.25; ClassTarvikId=sleep:THING; "
	          "TotalQuality=-0.25 }; "
	          "MorphologyLemmas { MorphologyLemma=sleep; MorphologyLemma=other }; "
	          "MorphoLemmaIndex { GV#00=Lemma#01: other; GV#01=Lemma#00: sleep } }; "
	          "(106, 107)) { Type=LWT_Punctuator; Begin=106; End=107; Text=; IsPunctuator=yes; "
	          "IsWithDictionary=yes; CaseTypes=; ClassifyingCaseTypes=; NGrammQuality=-0.006; "
	          "Punctuators { Punctuator=Sign) } }; "
	          "(107, 108)  { Type=LWT_Space; Begin=107; End=108; Text=; IsPunctuator=yes; CaseTypes=; "
	          "ClassifyingCaseTypes= }; "
	          "(108, 109), { Type=LWT_Punctuator; Begin=108; End=109; Text=; IsPunctuator=yes; "
	          "IsWithDictionary=yes; CaseTypes=; ClassifyingCaseTypes=; NGrammQuality=-0.008; "
	          "Punctuators { Punctuator=Sign, } }; "
	          "MarkedForTransliteration { [1,4]=sle }; MarkedToNotTranslate { [2,3]=l; [5,9]=p) , } }");
}

TEST(LexicalGraph, HasWhatBeginsInAStretch)
{
	const CSampleText sample;
	const auto structure = sample.Read(u"cat, (catsleep) cat,");
	// The stretch cuts through words at both ends. The first "cat" begins at 100 and is left out,
	// though its last letter is in the text; "catsleep" begins at 106 and is kept, though it ends
	// at 114, beyond the stretch, which makes the graph truncated.
	const auto graph = sample.Build(*structure, 102, 112);
	EXPECT_EQ(graph->GetText(), u"t, (catsle");
	EXPECT_TRUE(graph->IsTruncated());
	EXPECT_EQ(graph->GetSegmentCount(101), 0);
	EXPECT_EQ(graph->GetSegmentCount(102), 0);
	// Two words begin here, "cat" and "catsleep", so 0 and 1 are the valid indexes and 2 throws.
	// The end of the stretch, 112, has no segments to ask for.
	EXPECT_EQ(graph->GetSegmentCount(106), 2);
	EXPECT_EQ(graph->GetSegmentCount(112), 0);
	EXPECT_THROW(graph->GetSegment(106, 2), CInternalException);
	EXPECT_THROW(graph->GetSegment(112, 0), CInternalException);
	EXPECT_EQ(graph->GetPossiblyOmittedCommaCount(), 1);
	EXPECT_EQ(graph->GetFirstInterval(0), (ILexicalGLD::CInterval{0, 2}));
	EXPECT_EQ(graph->GetSecondInterval(1), (ILexicalGLD::CInterval{3, 7}));
	// The segment keeps its true end, 114, but the log can show only the letters that the stretch
	// has, up to 112.
	EXPECT_THAT(sample.Log(*graph), testing::HasSubstr("(106, 114)catsle>> to be continued..."));

	// A stretch that the structure does not have is empty.
	for (const auto& [begin, end] : {std::pair(0, 50), {500, 600}, {110, 105}})
		EXPECT_EQ(sample.Build(*structure, begin, end)->GetLength(), 0);
	EXPECT_FALSE(sample.Build(*structure)->IsTruncated());

	// With a mask of normal words alone the comma at 103 disappears, while "sleep", which begins
	// at 109 within "catsleep", stays.
	const auto words =
		CLexicalGLDImpl::BuildFromLexicalStructure(sample.Params(*structure), 0, INT32_MAX, {SembraEngine::LWT_Normal});
	EXPECT_EQ(words->GetSegmentCount(103), 0);
	EXPECT_EQ(words->GetSegmentCount(109), 1);
}

TEST(LexicalGraph, LeadsThroughTheText)
{
	const CSampleText sample;
	const auto structure = sample.Read(u"cat  (catsleep) , xyz");
	const auto graph = sample.Build(*structure);
	// The result is the first position where all ways from the start meet again. From 106 one way
	// goes through "cat" and "sleep" and another through "catsleep", and both reach 114. From 105
	// the bracketed construction runs as far as 115, so the ways meet only there.
	EXPECT_EQ(graph->FindConvergencePosition(100), 103);
	EXPECT_EQ(graph->FindConvergencePosition(106), 114);
	EXPECT_EQ(graph->FindConvergencePosition(105), 115);
	// No segment begins at 107, in the middle of a word, nor at 121, the end of the text, so there
	// is no way to follow.
	EXPECT_THROW(graph->FindConvergencePosition(107), CInternalException);
	EXPECT_THROW(graph->FindConvergencePosition(121), CInternalException);
	// Both spaces are skipped at once. A position without a space comes back unchanged, even one
	// far outside the text.
	EXPECT_EQ(graph->SkipSpaces(103), 105);
	EXPECT_EQ(graph->SkipSpaces(100), 100);
	EXPECT_EQ(graph->SkipSpaces(999), 999);

	int begin = 0, end = 0;
	// The bracketed construction counts as a main sentence. The search takes in segments that
	// begin at or after the given position, so from 106 it is already missed.
	EXPECT_TRUE(graph->FindNextMainSentence(100, begin, end));
	EXPECT_EQ(std::pair(begin, end), std::pair(105, 115));
	EXPECT_FALSE(graph->FindNextMainSentence(106, begin, end));

	EXPECT_TRUE(graph->ContainsWords(100, 103));
	// A word must lie wholly within the bounds: the first "cat" begins before 101 and the second
	// ends at 109, after 107.
	EXPECT_FALSE(graph->ContainsWords(101, 107));
	EXPECT_FALSE(graph->ContainsWords(118, 121)); // the dictionary doesn't know it
	// The text ends at 121, and a bound beyond it is an error, not an empty answer.
	EXPECT_THROW(graph->ContainsWords(100, 122), CInternalException);

	// Everything that holds a position must move together: the segments, the inside of the
	// brackets and the possibly omitted commas. The bracket goes from 105 to 55 and its inside
	// from 106 to 56. The new text must be as long as the old one, so "short" is refused.
	graph->MovePositions(-50, u"CAT  (CATSLEEP) , XYZ");
	EXPECT_EQ(graph->GetSubText(55, 65), u"(CATSLEEP)");
	EXPECT_EQ(graph->GetSegment(55, 1).GetInternalBegin(), 56);
	EXPECT_EQ(graph->GetSegment(55, 1).GetInternalEnd(), 64);
	EXPECT_EQ(graph->GetPossiblyOmittedComma(0).Position, 67);
	EXPECT_THROW(graph->MovePositions(1, u"short"), CInternalException);
}

TEST(LexicalGraph, NamesObjectsOfTheDictionary)
{
	const CSampleText sample;
	const auto structure = sample.Read(u"cat,");
	CLexicalGLDBuildParams params = sample.Params(*structure);
	// The graph now names lexemes by their numbers in the dictionary, while the sample's own
	// builder gives identifiers that don't depend on this setting. The checks below lead from one
	// to the other through the dictionary.
	params.UseDictionaryIds = true;
	const auto numbers = CLexicalGLDImpl::BuildFromLexicalStructure(params, 0, INT32_MAX, AllSegmentTypesMask);
	const auto identifiers = sample.Build(*structure);
	const std::int32_t lexeme = numbers->GetSegment(100, 0).GetLexeme(0);
	EXPECT_EQ(sample.Dictionary().GetLexeme(lexeme)->GetLemma(), u"cat");
	EXPECT_EQ(identifiers->GetSegment(100, 0).GetLexeme(0), sample.Dictionary().GetLexemeTarvikId(lexeme));
	EXPECT_EQ(numbers->GetSegment(103, 0).GetPunctuator(0), 0);
	// The comma has a punctuator but no lexeme, and asking for one throws.
	EXPECT_THROW(numbers->GetSegment(103, 0).GetLexeme(0), CInternalException);
	EXPECT_EQ(numbers->GetGrammemesType(), GrammemesType::SemanticDictionaryId);
	// The log names the same objects.
	const std::string log = sample.Log(*numbers);
	// Compares only from the first segment on, since the heads of the logs differ: each states its
	// own GrammemesType.
	EXPECT_EQ(log.substr(log.find("(100")), sample.Log(*identifiers).substr(sample.Log(*identifiers).find("(100")));
	// A graph with dictionary numbers can't be stored, unlike one that holds identifiers.
	EXPECT_THROW(StoreInArchive([&](CArchive& archive) { numbers->Serialize(archive); }), CInternalException);

	// Dictionary numbers can't be had without a dictionary, so the building itself fails.
	params.Dictionary = nullptr;
	EXPECT_THROW(CLexicalGLDImpl::BuildFromLexicalStructure(params, 0, 200, AllSegmentTypesMask), CInternalException);
}

TEST(LexicalGraph, DoesWithoutADictionary)
{
	const auto language = CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(1033);
	CLexicalStructure structure(0, CEngineTextWithFormatting(u"cities +"), 1033);
	auto word = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Word, 0, 6);
	word->Text = u"cities";
	// The lemma deliberately doesn't belong to the word; the grammar values come from analysing
	// the text "cities", not from here.
	word->Lemma = u"house";
	CArray<Morphology::CWordAnalysisPtr> analyses;
	language->AnalyseWord(word->Text, 0, analyses);
	// Takes the first variant of each analysis, which is enough for the noun and plural looked for
	// in the log.
	for (const auto& analysis : analyses)
		word->MorphologyGrammarValues.push_back(analysis->GetVariantGrammarValue(0));
	// The structure takes the segment over and word is empty afterwards, so text, lemma and
	// grammar values must be set before this.
	structure.AddSegment(std::move(word));
	// Also of the kind Word, but without grammar values, and so ContainsWords doesn't count it.
	// Nothing covers the space at 6.
	auto sign = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Word, 7, 8);
	sign->Text = u"+";
	structure.AddSegment(std::move(sign));

	// The two graphs differ only in whether grammemes are exported; structure and language are the
	// same, so any difference in the answers comes from that flag.
	const auto build = [&](bool exportGrammemes) {
		return CLexicalGLDImpl::BuildFromLexicalStructure(
			{.Structure = structure, .ExportGrammemes = exportGrammemes, .MorphologyLanguage = language.Get()}, 0, 8,
			AllSegmentTypesMask);
	};
	const auto graph = build(true);
	EXPECT_EQ(graph->GetGrammemesType(), GrammemesType::Morphology);
	EXPECT_TRUE(graph->ContainsWords(0, 6));
	EXPECT_FALSE(graph->ContainsWords(7, 8));
	// The dictionary is null here too, so the names of the grammemes must come from the morphology
	// language.
	const CLogElement log = WriteToLog([&](CXmlLog& l) { graph->WriteToXml(l, {nullptr, language.Get()}); });
	EXPECT_EQ(log.Find("(0, 6)cities")->Value("PartOfSpeechTag"), "Noun");
	EXPECT_THAT(log.Find("GrammarValues")->Summary(),
	            testing::AllOf(testing::StartsWith("GrammarValue[GrammarValue_1] { Grammeme=Noun; "),
	                           testing::HasSubstr("Grammeme=Plural")));

	// Without the export the word is still in the graph but has no grammar values, so even index 0
	// is out of range and throws.
	const auto plain = build(false);
	EXPECT_FALSE(plain->HasGrammemes());
	EXPECT_FALSE(plain->IsGrammarInfoAvailable());
	EXPECT_EQ(plain->GetSegment(0, 0).GetGrammarValueCount(), 0);
	EXPECT_THROW(plain->GetSegment(0, 0).GetGrammarValues(0), CInternalException);
}
