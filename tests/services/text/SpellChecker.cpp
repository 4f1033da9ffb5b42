/*
 * Runs a spell checker over small documents and compares the words it marks, the first unknown
 * word it finds in a range, and its suggestions. The marks live in the document: check lets the
 * checker set them and then reads them back as one string, with spaces between the words. A test
 * that keeps its document therefore sees what a second check keeps, adds or drops, while a text
 * given as a string gets a new document each time. The checker itself remembers texts between
 * checks, which is why some questions are asked twice.
 */
#include "sembra/SpellChecker.h"
#include "support/Languages.h"

#include "support/Morphology.h"
#include "text/DocumentView.h"

using namespace Text;
using SembraEngine::ISpellChecker;

namespace {

class CSpellCheckerTest : public testing::Test {
protected:
	// googletest builds a new fixture for each test, so nothing remembered passes from one test to
	// another, only from check to check within one.
	CPtr<ISpellChecker> checker = makeChecker();

	static CPtr<ISpellChecker> makeChecker(bool useDictionary = false)
	{
		LoadLanguage(English); // and with it the engine
		auto created = CreateObject<ISpellChecker>(u"SembraSpellChecker");
		created->Initialize(English, useDictionary);
		return created;
	}

	// The marked words, after a check of the whole document or a part of it.
	std::string check(ITextDocument& document, int begin = 0, int end = INT32_MAX) const
	{
		// The end is cut to the document's length, so the default INT32_MAX means the whole rest.
		// The beginning is not cut and has to lie within the document.
		checker->Check(document, *document.GetPosition(begin),
		               *document.GetPosition(std::min(end, document.GetLength())));
		return markedIn(document);
	}
	std::string check(std::u16string text) const { return check(*MakeDocument(std::move(text))); }

	static std::string markedIn(const ITextDocument& document)
	{
		std::string words;
		for (const CAttributeOccurrence& mark : getMarks(document))
			words += (words.empty() ? "" : " ") + GetText(document, mark.Begin, mark.End);
		return words;
	}
	static CArray<CAttributeOccurrence> getMarks(const ITextDocument& document)
	{
		return document.GetOccurrences(TextAttributes::UnknownWordInText, *document.GetBegin(), *document.GetEnd());
	}
	static void replace(ITextDocument& document, int begin, int end, std::u16string_view text)
	{
		document.ReplaceText(*document.GetPosition(begin), *document.GetPosition(end), text);
	}
};

} // namespace

TEST_F(CSpellCheckerTest, MarksUnknownWords)
{
	const std::pair<std::u16string, std::string> cases[] = {
		{u"", ""},
		{u" , ,|,|1234 !?", ""},
		{u"The cat saw two dogs, and slept.", ""},
		{u"The glorp saw two zyxxos, and slept.|glorp|A cat|glorp, ", "glorp zyxxos glorp glorp"},
		{u"glorp zyxxo", "glorp zyxxo"},
		{u"A letter, a book etc. in the garden", ""},           // any short word may be an abbreviation there
		{u"He brngs two bks, five km from NATO.", "brngs bks"}, // no acronyms, though without vowels
		{u"He saw a glorp-zyxxo near the garden.", "glorp zyxxo"},
		{u"london", "london"},
		{u"London", ""},
	};
	for (int round = 0; round < 2; ++round) { // the second one knows the short texts
		for (const auto& [text, expected] : cases)
			EXPECT_EQ(check(text), expected) << Utf8Str(text) << ", round " << round;
	}
}

TEST_F(CSpellCheckerTest, ChangesOnlyMarksThatAreWrong)
{
	const auto document = MakeDocument(u"glorp|The old glorp saw a zyxxo in the garden.");
	EXPECT_EQ(check(*document), "glorp glorp zyxxo");
	const auto before = getMarks(*document);
	EXPECT_EQ(TextAttributes::As<TextAttributes::IUnknownWordInText>(before[0].Object).GetWordHash(),
	          CUnicodeString(u"glorp").HashKey());
	check(*document);
	const auto after = getMarks(*document);
	// Compares the mark objects themselves and not just their words: a second check of an
	// unchanged text must leave right marks in place, not remove them and set new ones.
	for (std::size_t i = 0; i < before.size(); ++i)
		EXPECT_EQ(after[i].Object, before[i].Object);

	// A word that was split is marked no longer, not even the half that lies outside.
	replace(*document, 14, 19, u"xyzzy cat");
	// The mark that covered 14 to 19 has stretched over the nine new characters, 14 to 23. Only
	// the next check narrows it to "xyzzy".
	EXPECT_EQ(markedIn(*document), "glorp xyzzy cat zyxxo");
	EXPECT_EQ(check(*document), "glorp xyzzy zyxxo");
	replace(*document, 14, 19, u"small dog");
	document->SetRangeAttribute(TextAttributes::UnknownWordInText, before[1].Object, *document->GetPosition(14),
	                            *document->GetPosition(23));
	// The range ends at 19, between "small" and "dog", yet the whole mark from 14 to 23 goes. The
	// marks on the first "glorp" and on "zyxxo" lie outside the range and remain from the checks
	// before.
	EXPECT_EQ(check(*document, 6, 19), "glorp zyxxo");
}

TEST_F(CSpellCheckerTest, LooksAtAPartOfADocument)
{
	const auto document = MakeDocument(u"glorp cat glorp|glorp dog glorp|glorp");
	// The separator counts as one position, so the unknown words begin at 0, 10, 16, 26 and 32.
	// Only those at 10 and 16 lie between 6 and 25.
	EXPECT_EQ(check(*document, 6, 25), "glorp glorp");
	EXPECT_EQ(getMarks(*document)[0].Begin, 10);

	const auto find = [&](int from, int to) {
		const CPtr<ITextRange> word =
			checker->FindFirstUnknownWord(*document, *document->GetPosition(from), *document->GetPosition(to));
		return word ? word->GetBegin()->GetOffset() : -1;
	};
	EXPECT_EQ(find(0, document->GetLength()), 0);
	EXPECT_EQ(find(5, document->GetLength()), 10);
	EXPECT_EQ(find(5, 15), 10);
	// The word covers 10 to 15. An end at 14 cuts it, and a word that is cut off is not reported.
	EXPECT_EQ(find(5, 14), -1);
	EXPECT_EQ(find(5, 10), -1);
	EXPECT_EQ(find(15, 22), 16);
	// The last word covers 32 to 37, so no word is left from here on.
	EXPECT_EQ(find(37, document->GetLength()), -1);
}

// What hosts and formatting say of a text isn't remembered for the same text elsewhere.
TEST_F(CSpellCheckerTest, RemembersPlainTextsOnly)
{
	const auto document = MakeDocument(u"glorp|glorp");
	document->SetIntegerAttribute(TextAttributes::UntranslatableText, 1, *document->GetPosition(0),
	                              *document->GetPosition(5));
	// Both paragraphs read "glorp", but only the first is untranslatable. An answer remembered by
	// the text alone would pass from one to the other, and the second check would show it.
	EXPECT_EQ(check(*document), "glorp");
	EXPECT_EQ(check(*document), "glorp");
	EXPECT_EQ(getMarks(*document)[0].Begin, 6);
	const CPtr<ITextRange> word = checker->FindFirstUnknownWord(*document, *document->GetBegin(), *document->GetEnd());
	EXPECT_EQ(word->GetBegin()->GetOffset(), 6);

	for (int i = 0; i < 5000; ++i) // more than it remembers
		check(u"cat " + std::u16string(UnicodeStr(i)));
	EXPECT_EQ(check(u"glorp"), "glorp");
}

TEST_F(CSpellCheckerTest, SuggestsWhatIsWrittenAlike)
{
	const auto suggest = [this](std::u16string word) {
		const auto document = MakeDocument(std::move(word));
		// GetSuggestions replaces what the array held, even when it finds nothing: "qqqqqqqq"
		// below gives an empty string, without this entry.
		CArray<CUnicodeString> suggestions = {u"before"};
		checker->GetSuggestions(
			*document, *document->GetRange(*document->GetBegin(), *document->GetPosition(document->GetLength() - 1)),
			suggestions);
		std::string text;
		for (const CUnicodeString& suggestion : suggestions)
			text += Utf8Str(suggestion) + " ";
		return text;
	};
	// Only the best suggestion is fixed, and the space after it keeps a longer word such as
	// "gardens" from passing.
	EXPECT_TRUE(suggest(u"gaden").starts_with("garden "));
	EXPECT_TRUE(suggest(u"techers").starts_with("teachers "));
	EXPECT_EQ(suggest(u"qqqqqqqq"), "");
}

TEST_F(CSpellCheckerTest, TakesAnotherLanguage)
{
	// A refused language leaves the checker as it was, so the English check that follows still
	// works.
	EXPECT_THROW(checker->Initialize(Polish, false), CCheckException);
	EXPECT_EQ(check(u"The glorp saw it"), "glorp");

	// The dictionary is smaller than the morphology. It stays in use, but not in another language.
	checker = makeChecker(true);
	EXPECT_EQ(check(u"The cat saw a hammock"), "hammock");
	checker->Initialize(English, false);
	EXPECT_EQ(check(u"The cat saw a hammock"), "hammock");
	checker->Initialize(Russian, false);
	EXPECT_EQ(check(u"Кошка увидела горп"), "горп");
	// Asking for English without the dictionary did not drop it above, as "hammock" was still
	// unknown. The change to Russian did, so after the return to English the morphology decides
	// and knows the word.
	checker->Initialize(English, false);
	EXPECT_EQ(check(u"The cat saw a hammock"), "");
	checker->Initialize(Japanese, false);
	// No time is asserted, but a reading to the end of the line from each sign would take about 20
	// billion steps (200,000 squared, halved), and the test would seem to hang.
	const auto line = MakeDocument(std::u16string(200'000, u'*')); // is not read from each of its signs
	EXPECT_FALSE(checker->FindFirstUnknownWord(*line, *line->GetBegin(), *line->GetEnd()));
	// A checker that was never initialized throws another exception than one that is given a
	// language it can't take.
	EXPECT_THROW(CreateObject<ISpellChecker>(u"SembraSpellChecker")
	                 ->Check(*MakeDocument(u"cat"), *MakeDocument(u"cat")->GetBegin(), *MakeDocument(u"cat")->GetEnd()),
	             CInternalException);
}
