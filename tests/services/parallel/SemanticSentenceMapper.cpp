/*
 * Checks how the words of two texts are paired and what each difference costs. Texts are analysed,
 * given to a mapper that was told their languages, and the outcome is written as one line with the
 * total penalty and the pairs that have a reason for theirs. Results are read from the mapper
 * after Map, and the next Map replaces them, so a test must read them in between. Further tests
 * look up single pairs, send requests that must fail and then map good texts again, and read the
 * log.
 */
#include "MappedTexts.h"
#include "support/LogText.h"

namespace {

class SemanticSentenceMapper : public testing::Test {
protected:
	const CPtr<ISemanticSentenceMapper> mapper =
		CreateObject<ISemanticSentenceMapper>(u"Sembra.Engine.SemanticSentenceMapper");

	// Most texts here are English with a Russian translation; a test with other languages sets
	// them before it maps.
	SemanticSentenceMapper() { mapper->SetLanguages(English, Russian); }

	static std::string textOf(const ISemanticConstituent* constituent)
	{
		if (constituent == nullptr)
			return "";
		const ISemanticCore& core = *constituent->GetCore();
		// A bracketed constituent is written "." and a word that has no text of its own "[]", so
		// both differ from a missing partner, which is empty.
		return core.IsBracketed() ? "." : core.GetText().empty() ? "[]" : Utf8Str(core.GetText());
	}
	// "2: girl-boy 1 TranslationViaParent": the total, and the pairs that cost something.
	std::string describe() const
	{
		std::ostringstream text;
		// The stream rounds to six digits, the mapper does not: two missed words print as 1.1748
		// each, but their total as 2.34961.
		text << mapper->GetTotalPenalty() << ":";
		CArray<const IMappedSemanticConstituent*> constituents;
		CArray<const IMappedWordsPair*> pairs;
		mapper->GetMappedConstituents(constituents);
		mapper->GetMappedPairs(pairs);
		// The two lists describe the same pairs in the same order, which the loop relies on when
		// it uses one index for both.
		EXPECT_EQ(constituents.size(), pairs.size());
		EXPECT_EQ(std::ssize(pairs), mapper->GetMappedPairCount());
		for (std::size_t i = 0; i < pairs.size(); ++i) {
			EXPECT_EQ(pairs[i]->GetPenalty(), constituents[i]->GetPenalty());
			// Pairs without a reason are left out, so "0:" means that nothing was found to differ.
			if (pairs[i]->GetPenaltyReasons() == 0)
				continue;
			text << " " << textOf(constituents[i]->GetSourceConstituent()) << "-"
				 << textOf(constituents[i]->GetTargetConstituent()) << " " << pairs[i]->GetPenalty();
			// The table of names ends with an entry whose name is null. The reasons are bits, so a
			// pair may have several, and they are written in the order of the table.
			for (const CMappingFlagName* reason = mapper->GetReasonNames(); reason->Name != nullptr; ++reason)
				text << ((pairs[i]->GetPenaltyReasons() & reason->Value) != 0 ? " " + Utf8Str(reason->Name) : "");
		}
		return text.str();
	}
};

TEST_F(SemanticSentenceMapper, TellsWhatDiffers)
{
	mapper->SetLanguages(English, English);
	// Each case holds source, target and expected line. The penalties add up to the total: 1 for
	// girl-boy and 1.1748 for the missing book make 2.1748. A penalty may also be negative, as for
	// the central bank, where -0.174805 takes the missing part of the term back to 1.
	const std::string_view cases[][3] = {
		{"The girl reads the book in the garden.", "The girl reads the book in the garden.", "0:"},
		{"The girl reads the book.", "The boy reads.",
	     "2.1748: girl-boy 1 TranslationViaParent book- 1.1748 MissedConstituent"},
		{"The boat lies at the bank.", "The boat lies in the bank.", "0.75: bank-bank 0.75 SlotChanged"},
		{"Old cats see dogs.", "Cats see old dogs.",
	     "2: see-see 0.5 LinerDisorder cats-Cats 0.5 LinerDisorder Old-old 1 TreeParentNotMapped ParentModelChange"},
		// What is only understood stands nowhere for certain.
		{"The boy wants to sleep.", "The boy wants to sleep.", "0.25: []-[] 0.25 LinerDisorder"},
		// A part of a term may be missing.
		{"The teacher sees the central bank.", "The teacher sees the bank.",
	     "1: bank-bank -0.174805 TranslationViaParent CollocationCompensation central- 1.1748 MissedConstituent"},
		// Sentences stand one behind the other.
		{"The cat sleeps. The dog sleeps.", "The dog sleeps. The cat sleeps.",
	     "1: sleeps-sleeps 0.5 LinerDisorder dog-dog 0.5 LinerDisorder"},
		// A number may be a year.
		{"He reads. 1996.", "He reads 1996 books.",
	     "4.34961: -books 1.1748 MissedConstituent 1996-1996 2 SlotChanged TreeParentNotMapped Hyperonym "
	     ".- 1.1748 MissedConstituent"},
		{"He came at 9:30.", "He came at 9:40.",
	     "2.34961: -9:40 1.1748 MissedConstituent 9:30- 1.1748 MissedConstituent"},
	};
	for (const auto& [source, target, expected] : cases) {
		mapper->Map(AnalyseMeaning(source), AnalyseMeaning(target));
		EXPECT_EQ(describe(), expected) << source << " - " << target;
	}
}

TEST_F(SemanticSentenceMapper, KnowsAnUnknownWordByItsLetters)
{
	mapper->Map(AnalyseMeaning("The hypervisor sleeps."), AnalyseMeaning("Гипервизор спит.", Russian));
	// The word has no partner by meaning, but its letters match those of the Russian word, which
	// costs little and is far cheaper than two missed words.
	EXPECT_EQ(describe(), "0.178711: hypervisor-Гипервизор 0.178711 Transliteration");
}

TEST_F(SemanticSentenceMapper, MapsWordsThatOnlyServeGrammar)
{
	// These sentences are analysed as syntactic trees, which keep words like "does" and "the" that
	// the mapper can then pair or miss.
	const AnalysisParameters trees = {.ResultKind = TAnalysisResultKind::BestSyntacticTree};
	const CSentences source = AnalyseMeaning("The dog does not sleep.", English, trees);
	const CSentences target = AnalyseMeaning("Собака не спит.", Russian, trees);
	mapper->Map(source, target);
	EXPECT_EQ(describe(),
	          "3.09961: does- 1.1748 MissedConstituent not-не 0.75 SlotChanged The- 1.1748 MissedConstituent");
	// The setting counts from the next Map, so the same sentences are mapped again. The three
	// pairs that cost 1.1748, 0.75 and 1.1748 are then gone.
	mapper->SetAlignGrammaticals(false);
	mapper->Map(source, target);
	EXPECT_EQ(describe(), "0:");
}

// All ways to understand a sentence are in a graph.
TEST_F(SemanticSentenceMapper, SettlesWhatOneSideLeavesOpen)
{
	// The variants are kept on purpose, so that "bank" still has more than one meaning when the
	// mapper sees it.
	const CSentences source = AnalyseMeaning(
		"The boy sees the bank.", English,
		{.ResultKind = TAnalysisResultKind::SyntacticGraph, .KeepAllLexicalVariants = true, .MaxStructuresCount = 10});
	std::set<std::int32_t> meanings;
	for (const std::string_view translation : {"Мальчик видит берег.", "Мальчик видит банк."}) {
		mapper->Map(source, AnalyseMeaning(translation, Russian));
		CArray<const IMappedSemanticConstituent*> pairs;
		mapper->GetMappedConstituents(pairs);
		const auto bank = std::ranges::find_if(
			pairs, [](const auto* pair) { return textOf(pair->GetSourceConstituent()) == "bank"; });
		ASSERT_NE(bank, pairs.end());
		// Of the meanings in the graph one must be left, the one that the translation shares, and
		// it costs nothing.
		ASSERT_EQ((*bank)->GetClassPairs().size(), 1u);
		EXPECT_EQ((*bank)->GetPenalty(), 0);
		meanings.insert((*bank)->GetClassPairs()[0].SourceClass);
	}
	// Two translations must have led to two different classes; if the mapper took the same one
	// each time, the set would hold one.
	EXPECT_EQ(meanings.size(), 2u);
}

// The same few words come again and again.
TEST_F(SemanticSentenceMapper, PairsTheWordsOfLongTextsAtLikePlaces)
{
	constexpr std::string_view sentences[][2] = {{"The cat sees the dog. ", "Кошка видит собаку. "},
	                                             {"The dog sleeps. ", "Собака спит. "},
	                                             {"The girl sees the cat. ", "Девочка видит кошку. "},
	                                             {"The dog sees the girl. ", "Собака видит девочку. "}};
	std::string english, russian;
	for (int i = 0; i < 150; ++i) {
		// The index runs 0, 1, 0, 2, 2, 0, 1 and then repeats, so equal sentences come back at
		// uneven distances. Both texts use the same index, so each sentence has its translation at
		// the same place.
		const auto& [sentence, translation] = sentences[i * i % 7 % 4];
		english += sentence;
		russian += translation;
	}
	mapper->Map(AnalyseMeaning(english), AnalyseMeaning(russian, Russian));
	// Any word paired with a like one from another place would show up here with a reason such as
	// LinerDisorder.
	EXPECT_EQ(describe(), "0:");
}

TEST_F(SemanticSentenceMapper, FindsTheWordOfAConstituent)
{
	const CSentences source = AnalyseMeaning("The girl reads a book.");
	const CSentences target = AnalyseMeaning("Девочка читает.", Russian);
	mapper->Map(source, target);
	// Looks up the pair of a word by its text in the first sentence. The text must occur there,
	// since the loop ends only at a match.
	const auto find = [&](TMappedSide side, const CSentences& sentences, std::string_view text) {
		const ISemanticSentence& sentence = *sentences[0];
		int i = 0;
		while (textOf(&sentence.GetConstituent(i)) != text)
			++i;
		return mapper->FindMapping(side, sentence.GetConstituent(i));
	};
	const IMappedWordsPair* const girl = find(TMappedSide::Source, source, "girl");
	ASSERT_NE(girl, nullptr);
	// Both directions lead to the same pair object, not to two equal ones.
	EXPECT_EQ(girl, find(TMappedSide::Target, target, "Девочка"));
	ASSERT_EQ(girl->GetTargetWord()->GetConstituentCount(), 1);
	EXPECT_EQ(textOf(&girl->GetTargetWord()->GetConstituent(0)), "Девочка");
	// The word has one constituent, so 0 is the last valid index.
	EXPECT_THROW(girl->GetTargetWord()->GetConstituent(1), CInternalException);
	EXPECT_FALSE(girl->GetSourceWord()->HasConstituent(girl->GetTargetWord()->GetConstituent(0)));
	EXPECT_EQ(girl->GetLexicalVariantCount(), 1);
	EXPECT_THROW(girl->GetLexicalVariant(1), CInternalException);

	const IMappedWordsPair* const book = find(TMappedSide::Source, source, "book");
	ASSERT_NE(book, nullptr);
	// A missed word still has a pair, but no target word, so callers must check for null. It has
	// no lexical variants either.
	EXPECT_EQ(book->GetTargetWord(), nullptr);
	EXPECT_EQ(book->GetPenaltyReasons(), MF_MissedConstituent);
	EXPECT_EQ(book->GetLexicalVariantCount(), 0);
	// The constituent belongs to the source but is asked for on the target side, which is refused
	// and not answered with null.
	EXPECT_THROW(find(TMappedSide::Target, source, "girl"), CInternalException);
	EXPECT_THROW(mapper->GetMappedPair(mapper->GetMappedPairCount()), CInternalException);
}

TEST_F(SemanticSentenceMapper, OutlivesBadRequests)
{
	const CSentences source = AnalyseMeaning("The cat sees the dog.");
	const CSentences target = AnalyseMeaning("Кошка видит собаку.", Russian);
	const auto fresh = CreateObject<ISemanticSentenceMapper>(u"Sembra.Engine.SemanticSentenceMapper");
	// Before anything is mapped the total is 10000 and not 0, so it can't be taken for a perfect
	// match.
	EXPECT_EQ(fresh->GetTotalPenalty(), 10000);
	EXPECT_THROW(fresh->Map(source, target), CInternalException) << "it has no languages";

	// Maps the good pair and expects all four pairs without a penalty, so leftovers of a failed
	// request would show in the text or in the count.
	const auto expectSound = [&] {
		mapper->Map(source, target);
		EXPECT_EQ(describe(), "0:");
		EXPECT_EQ(mapper->GetMappedPairCount(), 4);
	};
	expectSound();
	// An empty list of sentences is a valid request: it gives no pairs and no penalty, not even
	// for the words of the other side.
	mapper->Map(source, {});
	EXPECT_EQ(describe(), "0:");
	EXPECT_EQ(mapper->GetMappedPairCount(), 0);
	expectSound();
	// The languages are the wrong way round. The failed call also discards the pairs of the
	// mapping before it, as the next line checks.
	EXPECT_THROW(mapper->Map(target, source), CInternalException);
	EXPECT_EQ(mapper->GetMappedPairCount(), 0);
	expectSound();
	EXPECT_THROW(mapper->Map(source, CSentences{nullptr}), CInternalException);
	expectSound();
	// A sentence without a tree has no words.
	const CSentences empty = {CreateObject<ISemanticSentence>(u"SembraEngine.SemanticSentence")};
	EXPECT_THROW(mapper->Map(source, empty), CInternalException) << "nor a language";
	// As the failed call leaves the mapper without languages, the next Map is refused although its
	// texts are good, until SetLanguages succeeds.
	EXPECT_ANY_THROW(mapper->SetLanguages(English, 0x7777));
	EXPECT_THROW(mapper->Map(source, target), CInternalException);
	mapper->SetLanguages(English, Russian);
	expectSound();
}

TEST_F(SemanticSentenceMapper, ShowsItsWork)
{
	const CSentences source = AnalyseMeaning("The girl sleeps.");
	const CSentences target = AnalyseMeaning("Девочка спит.", Russian);
	// Must be set before Map, which writes and opens the log while it works; ReadShownLog would
	// otherwise wait for a viewer that is never started.
	mapper->SetOpenLogInViewer(true);
	const CLogElement log = ReadShownLog([&] { mapper->Map(source, target); });
	for (const char* const fragment : {"SourceFragment", "TargetFragment"})
		ASSERT_NE(log.Find(fragment), nullptr);
	EXPECT_EQ(log.Find("SourceFragment")->Children.size(), 3u);

	// The pairs are still held by the mapper after Map, and each can write itself to another log.
	const CLogElement pairs = WriteToLog([&](CXmlLog& log) {
		for (int i = 0; i < mapper->GetMappedPairCount(); ++i)
			mapper->GetMappedPair(i).WriteToXmlLog(log);
	});
	// The name gives the range of each word, with the end not included: "girl" follows "The " and
	// takes 4 to 8, "Девочка" takes 0 to 7.
	const CLogElement* const girl = pairs.Find("girl[4-8] - Девочка[0-7]");
	ASSERT_NE(girl, nullptr) << pairs.Text();
	EXPECT_EQ(girl->Value("Penalty"), "0.0");
	EXPECT_NE(girl->Find("UsedConstituents")->Find("Constituent"), nullptr);
	// Each side is written as word and class. The classes agree although the words are of
	// different languages, which is why the penalty is 0.
	const CLogElement* const variant = girl->Find("girl/Girl - девочка/Girl");
	ASSERT_NE(variant, nullptr) << pairs.Text();
	EXPECT_EQ(variant->Value("Destination Class"), "девочка/Girl");
}

} // namespace
