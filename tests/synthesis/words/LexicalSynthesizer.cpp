// What becomes of words and signs when a sentence is written down.

#include "support/TranslatedText.h"

namespace {

struct CCase {
	std::u16string_view Source;
	std::string_view Translation;
};

// Each text is translated by an object of its own, so no case depends on the one before. A
// mismatch prints the source and the remaining cases still run.
void expectTranslations(std::uint16_t source, std::uint16_t target, std::span<const CCase> cases)
{
	for (const CCase& c : cases)
		EXPECT_EQ(CTranslatedText(c.Source, source, target).Translate(), c.Translation) << Utf8Str(c.Source);
}

} // namespace

TEST(LexicalSynthesizer, CarriesSignsOver)
{
	// Quotes around a mere phrase keep their shape, while those around speech become guillemets
	// with a dash. A bracket inside a sentence starts in lower case, and surplus spaces disappear.
	const CCase toRussian[] = {
		{u"(The cat sleeps.)", "(Кошка спит.)"},
		{u"((The cat sleeps))", "((Кошка спит))"},
		{u"The (old (small)) cat sleeps.", "(Старая (маленькая)) кошка спит."},
		{u"The \"old cat\" sleeps in the garden.", "\"Старая кошка\" спит в саду."},
		{u"The girl reads a book (the cat sleeps).", "Девочка читает книгу (кошка спит)."},
		{u"\"The cat sleeps\", the girl says.", "«Кошка спит», — говорит девочка."},
		{u"The   cat sleeps , and the dog sleeps...", "Кошка спит, а собака спит..."},
		{u"- The cat sleeps;", "- Кошка спит;"},
	};
	expectTranslations(English, Russian, toRussian);
	const CCase toEnglish[] = {
		{u"«Старая кошка» спит в саду.", "«The old cat» is sleeping in the garden."},
		{u"Девочка говорит, что кошка спит.", "The girl says that the cat is sleeping."},
	};
	expectTranslations(Russian, English, toEnglish);
}

TEST(LexicalSynthesizer, WritesCapitalsWhereTheyBelong)
{
	// Capitals throughout are kept, but capitals on each word are not. When a phrase moves, the
	// capital stays at the start of the sentence: "In the garden" loses it and "the cat" gains it.
	const CCase cases[] = {
		{u"THE CAT SLEEPS.", "КОШКА СПИТ."},
		{u"The Girl Reads A Book.", "Девочка читает книгу."},
		{u"In the garden, the cat sleeps.", "Кошка спит в саду."},
		{u"The girl says: \"The cat sleeps.\"", "Девочка говорит: «Кошка спит»."},
	};
	expectTranslations(English, Russian, cases);
}

TEST(LexicalSynthesizer, WritesNumbersAndExpressionsInTheNotationOfTheTarget)
{
	// The comma in 1,000 becomes a space and the point in 5.5 a comma, but x=5 is copied as it
	// stands.
	const CCase toRussian[] = {
		{u"The girl reads 5 books.", "Девочка читает 5 книг."},
		{u"The girl reads 1,000 books.", "Девочка читает 1 000 книг."},
		{u"The girl sees 5.5 %.", "Девочка видит 5,5 %."},
		{u"The girl reads x=5.", "Девочка читает x=5."},
	};
	expectTranslations(English, Russian, toRussian);
	const CCase toEnglish[] = {{u"Девочка видит 5,5 км.", "The girl sees 5.5 km."}};
	expectTranslations(Russian, English, toEnglish);
}

TEST(LexicalSynthesizer, InflectsWordsThatTheDictionaryLacks)
{
	// Smith is declined as a living being, so the object becomes "Смита", whereas London keeps its
	// basic form there and changes only after the preposition.
	const CCase toRussian[] = {
		{u"Smith sleeps.", "Смит спит."},
		{u"The girl sees Smith.", "Девочка видит Смита."},
		{u"The girl sees London.", "Девочка видит Лондон."}, // the lexicon knows that it isn't alive
		{u"The cat sleeps in London.", "Кошка спит в Лондоне."},
	};
	expectTranslations(English, Russian, toRussian);
	// The lemma is rewritten, not the form.
	const CCase toEnglish[] = {{u"Девочка видит Вологду.", "The girl sees Vologda."}};
	// "Вологду" is an accusative. It is traced back to "Вологда" first, which gives Vologda and
	// not Vologdu.
	expectTranslations(Russian, English, toEnglish);
}

// Nobody knows "glorp", but any verb has a place. For the first half of a compound there is none.
TEST(LexicalSynthesizer, TellsWhenAWordHasNoPlace)
{
	const std::tuple<std::u16string_view, std::string_view, bool> cases[] = {
		{u"The girl glorps.", "Девочка glorp.", true}, {u"The letter-dog sleeps.", "Писем собака спит.", false}};
	for (const auto& [source, translation, isCorrect] : cases) {
		// Made here and not in expectTranslations, because IsCorrect has to be read from the same
		// object after Translate.
		CTranslatedText text(source, English, Russian);
		EXPECT_EQ(text.Translate(), translation);
		EXPECT_EQ(text.IsCorrect, isCorrect) << translation;
	}
}

TEST(LexicalSynthesizer, LosesNoWordThatItCannotPlace)
{
	// A participle stands where a noun is needed. It is copied in its source form instead of being
	// dropped, and the words around it are still translated.
	const CCase toRussian[] = {
		{u"The girl reads a seen.", "Девочка читает seen."},
	};
	expectTranslations(English, Russian, toRussian);
	const CCase toEnglish[] = {{u"Кошку прочитана.", "Cat прочитана."}};
	expectTranslations(Russian, English, toEnglish);
}
