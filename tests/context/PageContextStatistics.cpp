/*
 * Tests which sentences a page sends to a second analysis because the rest of the text prefers
 * another meaning than the one chosen. The helper records sentences with one ambiguous word each
 * and registers the choice made in them. Ranges then calculates the bonuses and, after that, asks
 * for the sentences; on the way the preferred meaning is left in the markup. The tests vary how
 * doubtful a choice was, how sentences hang together, the qualities in the dictionary and the
 * markup, and finally read the explanation in the log.
 */
#include "context/AnalysisStatistics.h"
#include "context/PageContext.h"
#include "context/TextMarkup.h"
#include "foundation/XmlLog.h"
#include "support/CompiledDictionary.h"
#include "support/XmlLogReader.h"

namespace {

using namespace DictionaryWriter;

// Sentences of ten characters with one word each, "bank", which means a house or a shore.
class CPageOfBanks {
	CDictionary description{1033};

public:
	static constexpr CQuality Sure{-600}, Doubtful{-60}; // how good the other meaning is

	CPageContext Page;
	CTextMarkup Markup;
	CXmlLog Log;

	// The qualities of both meanings for the lexeme itself.
	explicit CPageOfBanks(std::array<std::int32_t, 2> lexicalVariantQualities = {})
	{
		// Row 0 belongs to "bank", the only lexeme; its values are in the order of the meanings,
		// House before Shore.
		const std::map<std::int32_t, CLabel> rows = {{0, description.Image.Add(ListOf(lexicalVariantQualities))}};
		description.Lexemes.Add({.Lemma = u"bank", .LexicalVariants = meanings});
		description.Statistics.Set(TStatisticsTable::LexicalVariantQualities,
		                           description.Image.Add(ReferenceArray(rows)));
		dictionary.emplace(description);
		Page.Initialize({}, **dictionary, nullptr, {});
	}

	void Add(int begin, std::int32_t chosen, CQuality other, std::initializer_list<int> referred = {})
	{
		const CLexeme* const lexeme = (*dictionary)->GetLexeme(0);
		CSentenceAnalysisStatistics* record = Page.AddSentenceRecord(
			**dictionary, {begin, begin + 10, begin}, [&](CSentenceAnalysisStatistics& sentence) {
				auto word = std::make_unique<CWordInStatistics>(begin, begin + 4);
				for (const std::int32_t meaning : {House, Shore}) {
					// The chosen meaning has 5 and the other lies below it: at -55 when doubtful,
					// near enough for the text to overrule the choice, and at -595 when sure.
					const CQuality quality = meaning == chosen ? CQuality(5) : other + CQuality(5);
					word->AddVariant({lexeme, (*dictionary)->GetClass(meaning), u"bank"}, quality, false);
				}
				sentence.Words.push_back(std::move(word));
			});
		const CAnalysedSentence::CWord word = {begin, begin + 4, chosen, {&lexeme, 1}, u"banks", u"bank"};
		Page.RegisterAnalysedSentences(std::array{CAnalysedSentence{record, {word}, referred}});
	}

	// The begins of the sentences to be analysed again.
	std::vector<int> Ranges()
	{
		Page.CalculateBonuses(Markup, Log);
		CArray<CSentenceRange> ranges;
		Page.GetSecondPassRanges(Markup, ranges, Log);
		std::vector<int> begins;
		for (const CSentenceRange& range : ranges)
			begins.push_back(range.Begin);
		return begins;
	}

	const CSemanticDictionary& Dictionary() const { return **dictionary; }

private:
	std::optional<CCompiledDictionary> dictionary;
	std::vector<CClassDescription*> meanings;

public:
	// These initializers call addMeaning, which uses description and meanings, and members are
	// initialized in the order of their declaration. Both must therefore stay declared above; the
	// constructor body then finds the two meanings in place.
	const std::int32_t House = addMeaning(u"house");
	const std::int32_t Shore = addMeaning(u"shore");

private:
	std::int32_t addMeaning(std::u16string_view name)
	{
		meanings.push_back(
			&description.Classes.Add({.Name = std::u16string(name), .Type = CClassDescription::TType::Lexical}));
		return meanings.back()->Number;
	}
};

TEST(SecondPass, FollowsTheTextWhereASentenceWasInDoubt)
{
	CPageOfBanks banks;
	banks.Add(0, banks.Shore, banks.Sure);
	EXPECT_EQ(banks.Ranges(), std::vector<int>()) << "a single sentence";
	banks.Add(20, banks.House, banks.Doubtful);
	EXPECT_EQ(banks.Ranges(), std::vector<int>()) << "the word is too rare";
	banks.Add(40, banks.Shore, banks.Sure);
	// Shore has now been chosen twice with certainty and House once in doubt, so the sentence at
	// 20 is to be analysed again, with Shore as the preferred class.
	EXPECT_EQ(banks.Ranges(), std::vector{20});
	ASSERT_EQ(banks.Markup.MarkedWords().size(), 1);
	EXPECT_EQ(banks.Markup.MarkedWords()[0]->BeginPos, 20);
	EXPECT_EQ(banks.Markup.MarkedWords()[0]->LexicalClass, banks.Shore);

	banks.Page.IsSecondPassOn = false;
	EXPECT_EQ(banks.Ranges(), std::vector<int>());
	banks.Page.IsCollecting = false;
	// A page that does not collect returns null and has no use for the callback, which is empty
	// here.
	EXPECT_EQ(banks.Page.AddSentenceRecord(banks.Dictionary(), {0, 1, 0}, {}), nullptr);
}

TEST(SecondPass, TakesSentencesThatHangTogether)
{
	CPageOfBanks banks;
	for (const int begin : {0, 20, 40})
		banks.Add(begin, banks.Shore, banks.Sure);
	banks.Add(60, banks.House, banks.Doubtful);
	banks.Add(95, banks.Shore, banks.Sure);
	banks.Add(110, banks.Shore, banks.Sure, {60}); // says "it" of something in the sentence at 60
	// Covers 102 to 112 and so overlaps both 95 to 105 and 110 to 120. The doubt at 60 brings in
	// 110, which refers to it, then 102 and through that 95. The first three sentences have no
	// such tie. The result is sorted by position although this one was added last.
	banks.Add(102, banks.Shore, banks.Sure);       // shares text with both of its neighbours
	EXPECT_EQ(banks.Ranges(), (std::vector<int>{60, 95, 102, 110}));
}

TEST(SecondPass, LeavesMeaningsThatTheWordHardlyHas)
{
	// Shore leads by four sentences to one, and the choice of House is doubtful, yet nothing is
	// repeated: the difference from the tests above lies in these qualities of the lexeme.
	CPageOfBanks banks({0, 52});
	for (const int begin : {0, 20, 40, 60})
		banks.Add(begin, banks.Shore, banks.Sure);
	banks.Add(80, banks.House, banks.Doubtful);
	EXPECT_EQ(banks.Ranges(), std::vector<int>());
}

TEST(SecondPass, ObeysTheMarkup)
{
	// A meaning that the word has as a matter of course needs no help.
	for (const auto& [quality, changed] : {std::pair(205, std::vector{0, 20}), std::pair(206, std::vector<int>())}) {
		// Both sentences chose House with certainty, and the markup asks for Shore at the first
		// word alone. With 205 both are analysed again, also the unmarked one at 20; with 206
		// neither is.
		CPageOfBanks banks({0, quality});
		auto item = std::make_unique<CTextMarkupItem>(0, 4);
		item->LexicalClass = banks.Shore;
		banks.Markup.AddItem(std::move(item));
		banks.Add(0, banks.House, banks.Sure);
		banks.Add(20, banks.House, banks.Sure);
		EXPECT_EQ(banks.Ranges(), changed) << quality;
	}
}

TEST(SecondPass, IsExplainedInTheDebugLog)
{
	const CUnicodeString path = TempFile::New(u"page", u"log");
	CPageOfBanks banks;
	banks.Log.SetFileName(path);
	for (const int begin : {0, 20, 40})
		banks.Add(begin, banks.Shore, banks.Sure);
	banks.Add(60, banks.House, banks.Doubtful, {40});
	banks.Ranges();
	banks.Page.WriteStatisticsToLog(banks.Log);
	// The log has to be closed before it is read back. The root is held by value, so the file can
	// go before the checks.
	banks.Log.Close();
	const CLogElement root = CXmlLogReader(path).Root();
	TempFile::Delete(path);
	// Words are named by their range, here the one in doubt. Index 1 is Shore, the second meaning
	// that Add gives to a word.
	const CLogElement* decision = root.Find("PageContext::CalculateBonuses")->Find("(60, 64)");
	EXPECT_EQ(decision->Value("BestFromTextIndex"), "1");
	EXPECT_EQ(decision->Find("Variant1")->Value("CountInText"), "4");
	EXPECT_EQ(root.Find("PreferredClassesForSecondPass")->Value("60:64"), "shore");
	// The link is written at the sentence that is referred to: number 2, counted from 0, begins at
	// 40 and names the one at 60, which refers back to it.
	EXPECT_EQ(root.Find("Sentence2")->Find("SentenceAnalysisStatistics")->Value("LinkedSentence"), "(60, 70)");
	EXPECT_EQ(root.Find("Sentence3")->Find("WordInStatistics")->Value("FinallySelectedVariant"), "1");
}

} // namespace
