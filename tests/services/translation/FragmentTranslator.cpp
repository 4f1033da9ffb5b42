/*
 * Translates short texts between English and Russian and compares the results word for word. It
 * also watches what becomes of sentences that fail: a host can throw at a chosen offset, say
 * whether the error is accepted, and keep its text. In the expected strings square brackets
 * enclose source text that was left as it is, and an asterisk behind the bracket marks a sentence
 * given up. Some tests translate one page several times, so what an earlier run left behind counts
 * too.
 */
#include "support/TranslatedText.h"

using SembraEngine::TEngineStage;

namespace {

// Fails when the sentence at a place is translated.
class CFailingHost : public SembraEngine::IEngineProgressCallback {
public:
	// An offset in the source; -1 matches no sentence and turns the fault off.
	int FailingPlace = -1;
	std::function<void()> Fail = [] { GenerateInternalError("a sentence with a fault"); };
	bool AcceptsErrors = true;
	std::string LastError;

	void OnSentence(CPosition begin, CPosition, TEngineStage stage) override
	{
		// The stage is compared as well, so that a call for another stage at the same place does
		// nothing.
		if (stage == TEngineStage::Translation && begin->GetOffset() == FailingPlace)
			Fail();
	}
	bool OnError(const CException& error) override
	{
		// Kept before the answer is given, so that a refused error can still be read after the
		// exception.
		LastError = error.what();
		return AcceptsErrors;
	}
};

std::string translate(std::u16string_view text, std::uint16_t source, std::uint16_t target,
                      std::string_view options = {}, CFailingHost* host = nullptr)
{
	return CTranslatedText(text, source, target, options, host).Translate();
}

} // namespace

TEST(FragmentTranslator, TranslatesPronounsLikeTheirNouns)
{
	// The pronoun takes the gender of the Russian noun: "письмо" is neuter and gives "Оно",
	// "книга" is feminine and gives "Она", and the adjective follows. Full stops differ as well:
	// the one in "Dr." doesn't end a sentence, the one behind "9:30" does.
	for (const auto& [english, russian] : std::vector<std::pair<const char16_t*, std::string>>{
			 {u"The girl opened the letter. It was short.", "Девочка открыла письмо. Оно было коротким."},
			 {u"The girl opened the book. It was short.", "Девочка открыла книгу. Она была короткой."},
			 {u"Dr. Brown came at 9:30. He saw the teacher.", "Доктор Браун пришёл в 9:30. Он видел учителя."},
			 {u"The boy bought two books. He reads them.", "Мальчик купил две книги. Он читает их."},
			 {u"The girl and the boy came. They read.", "Девочка и мальчик пришли. Они читают."},
			 {u"The teacher came. His book is old.", "Учитель пришёл. Его книга старая."},
		 })
		EXPECT_EQ(translate(english, English, Russian), russian);
	// In this direction a feminine pronoun becomes "it" for a book or a cat but "She" for a girl,
	// so the gender alone doesn't settle it.
	for (const auto& [russian, english] : std::vector<std::pair<const char16_t*, std::string>>{
			 {u"Книга старая. Она лежит на столе.", "The book is old. It is on the table."},
			 {u"Кошка спит. Девочка видит её.", "The cat is sleeping. The girl sees it."},
			 {u"Девочка пришла. Она видит кошку.", "The girl came. She sees a cat."},
		 })
		EXPECT_EQ(translate(russian, Russian, English), english);
}

TEST(FragmentTranslator, LeavesWhatHasNoWordsToTranslate)
{
	EXPECT_EQ(translate(u"The cat sleeps. 12! The dog sleeps.", English, Russian), "Кошка спит. [12!] Собака спит.");
	// With this option set, the same kind of text comes out without the brackets.
	EXPECT_EQ(translate(u"12!", English, Russian, "[DocumentTranslation]\nProcessNonTranslatableFragments=1"), "12!");
}

TEST(FragmentTranslator, KeepsBothOfTwoBracketsSideBySide)
{
	EXPECT_EQ(translate(u"((The cat) sleeps).", English, Russian), "((Кошка) спит).");
}

TEST(FragmentTranslator, GoesOnBehindAFaultIfTheHostAcceptsIt)
{
	CFailingHost host;
	// The first sentence has 15 characters and a space, so the second begins at 16; with its 36
	// characters and another space the third begins at 53.
	host.FailingPlace = 16;
	CTranslatedText page(
		u"The cat sleeps. The girl reads a book in the garden. The old dog sees the small cat in the garden.", English,
		Russian, {}, &host);
	EXPECT_EQ(page.Translate(),
	          "Кошка спит. [*The girl reads a book in the garden.] Старая собака видит маленькую кошку в саду.");
	EXPECT_TRUE(host.LastError.ends_with("\r\nThe girl reads a book in the garden.")) << host.LastError;

	// The same page is translated anew. A refused error ends the whole run with the exception, but
	// the host has been told of it before.
	host.FailingPlace = 53;
	host.AcceptsErrors = false;
	EXPECT_THROW(page.Translate(), CSembraInternalError);
	EXPECT_TRUE(host.LastError.ends_with("\r\nThe old dog sees the small cat in the garden.")) << host.LastError;
	// A run that ended with an exception must leave the page fit for the next one.
	host.FailingPlace = -1;
	EXPECT_TRUE(page.Translate().starts_with("Кошка спит. Девочка читает"));
}

TEST(FragmentTranslator, GivesUpASentenceThatNeedsTooMuchMemory)
{
	const std::u16string_view text = u"The cat sleeps. The dog sleeps.";
	// With no memory allowed both sentences are given up, one after the other, and no exception
	// comes out.
	EXPECT_EQ(translate(text, English, Russian, "[SyntacticMemory]\nMaximumSize=0"),
	          "[*The cat sleeps.] [*The dog sleeps.]");

	CFailingHost host;
	host.FailingPlace = 16;
	host.Fail = [] { ThrowMemoryException(); };
	EXPECT_EQ(translate(text, English, Russian, {}, &host), "Кошка спит. [*The dog sleeps.]");
	// OnError isn't called when memory runs out, though this host would have accepted the error.
	EXPECT_EQ(host.LastError, "") << "nobody is asked";
}

TEST(FragmentTranslator, KeepsTheFirstTranslationWhenTheSecondPassFails)
{
	CFailingHost host;
	CTranslatedText page(u"The cat sleeps. It sleeps.", English, Russian, {}, &host);
	EXPECT_EQ(page.Translate(), "Кошка спит. Она спит.");
	EXPECT_EQ(page.TranslateAgain(16, 26), "Она спит.");
	host.FailingPlace = 0;
	// The new attempt fails and yields nothing, but "It" in the next sentence still finds the
	// feminine "кошка" of the first pass.
	EXPECT_EQ(page.TranslateAgain(0, 15), "");
	EXPECT_EQ(page.TranslateAgain(16, 26), "Она спит.") << "the cat is still known";
}

TEST(FragmentTranslator, OffersWhatElseAWordCouldMean)
{
	CTranslatedText page(u"The teacher opened the letter. The girl sees banks.", English, Russian);
	EXPECT_EQ(page.Translate(), "Учитель открыл письмо. Девочка видит банки.");
	// In each group the variant that stands in the text comes first; "opened" and "sees" have
	// nothing to offer and are left out.
	EXPECT_EQ(page.Variants, "Учитель/Преподаватель/Учительница письмо/букву Девочка/Девушка банки/берега");
}

TEST(FragmentTranslator, CountsSentencesAndTakesTheirFingerprints)
{
	CTranslatedText page(u"The cat sleeps. 12! The girl reads xyzzy books.", English, Russian);
	CEngineStatistics& statistics = page.Context.Statistics;
	const auto get = [&](std::u16string_view name) { return statistics.GetOrAddNamedCounter(name).Get(); };
	page.Translate();
	EXPECT_EQ(get(u"SentencesCount"), 0);

	statistics.IsOn = true;
	statistics.Reset();
	page.Translate();
	// "12!" isn't counted as a sentence. The two others give 2 + 4 = 6 words, with "xyzzy" among
	// them.
	EXPECT_EQ(std::tuple(get(u"SentencesCount"), get(u"TargetWordsCount")), std::tuple(2, 6));
	EXPECT_EQ(get(u"SourceUnknownWordsCount"), 1);
	const std::int32_t meaning = get(u"TargetSemanticStructure"), syntax = get(u"SourceSimpleSyntacticStructure");
	page.Translate();
	// A fingerprint carries on from its former value, so the same text gives another one here, and
	// the first one again after Reset.
	EXPECT_NE(get(u"TargetSemanticStructure"), meaning) << "fingerprints go on";
	statistics.Reset();
	page.Translate();
	EXPECT_EQ(std::tuple(get(u"TargetSemanticStructure"), get(u"SourceSimpleSyntacticStructure")),
	          std::tuple(meaning, syntax));
}
