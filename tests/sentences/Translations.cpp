// Translations between the sample languages, as a host gets them.

#include "sembra/TranslationEngine.h"
#include "support/MeaningCases.h"
#include "support/MeaningOutline.h"

#include <random>

namespace {

// Both languages, each with the other one as its target.
class CTranslators {
public:
	// One options text goes to both engines, so a setting given here acts on translation in either
	// direction.
	explicit CTranslators(std::string_view options = {}) : english(English, options), russian(Russian, options)
	{
		// Each assignment replaces the whole parameter set: a field that isn't named gets its
		// default, not what the engine had before.
		english.Parameters = {.Translate = true, .TargetLanguage = Russian, .ExportSemantemes = true};
		russian.Parameters = {.Translate = true, .TargetLanguage = English, .ExportSemantemes = true};
	}

	// Meaning belongs to the text that was passed in, Text to its translation. To get the meaning
	// of a translation, pass Text to Translate again.
	struct CTranslated {
		std::string Meaning; // of the source; empty where an emergency tree had to do
		std::string Text;
	};
	// One sentence.
	CTranslated Translate(const std::string& text)
	{
		// The language of the text picks the engine, so one object translates there and back:
		// English goes in and Russian comes out, and that result can go straight in again.
		const CAnalysisResults results = (GetLanguageOf(text) == English ? english : russian).Analyze(text);
		// This check only records a failure and goes on. If there are no results, at(0) below
		// throws rather than reading past the end; if there are several, only the first is used.
		EXPECT_EQ(results.size(), 1u) << text;
		const ISemanticSentence& source = *results.at(0).Sentence;
		const bool isUnderstood = !source.IsEmpty() && !source.IsEmergencyAnalysed();
		const CPtr<ISemanticSentence>& translation = results[0].Translation;
		return {isUnderstood ? OutlineMeaning(source) : "",
		        translation != nullptr ? Utf8Str(translation->GetText()) : "(no translation)"};
	}

private:
	CTreeEngine english, russian;
};

// Calls visit(source, translation) for each case of a file.
template <class TVisit>
void forEachCase(TVisit visit, const char* name = "Translations")
{
	std::ifstream file = OpenSentences(name);
	std::string source;
	int count = 0;
	// A line without a tab sets the source, which holds until the next such line. So "A", "\tB",
	// "\tC" gives visit(A, B) and visit(A, C), and a source with no tabbed line after it is never
	// visited.
	for (std::string line; std::getline(file, line);) {
		if (!line.starts_with('\t')) {
			source = line;
			continue;
		}
		visit(source, line.substr(1));
		++count;
	}
	// Without this, an empty file would let a test pass with no case checked.
	EXPECT_GT(count, 0);
}

TEST(Translations, OfSentences)
{
	CTranslators translators;
	forEachCase([&](const std::string& source, const std::string& translation) {
		EXPECT_EQ(translators.Translate(source).Text, translation) << source;
	});
}

// Nothing in it may have to be forced.
void expectNoSynthesisErrors(const Text::ITextDocument& document)
{
	constexpr std::u16string_view name = TextAttributes::SentenceInText;
	for (const Text::CAttributeOccurrence& sentence :
	     document.GetOccurrences(name, *document.GetBegin(), *document.GetEnd()))
		EXPECT_FALSE(QueryInterface<TextAttributes::ISentenceInText>(sentence.Object)->Flags().HasSynthesisError)
			<< Utf8Str(document.GetPiece(sentence.Begin, sentence.End));
}

CPtr<Text::IParallelDocument> makeDocument(const std::string& text)
{
	const auto pair = CreateObject<Text::IParallelDocument>(u"Sembra.Text.ParallelDocument");
	// This is a plain reference, so the pair has to keep the document alive while it is filled.
	Text::ITextDocument& document = *pair->GetDocument(Text::DS_Source);
	document.ReplaceText(*document.GetBegin(), *document.GetEnd(), UnicodeStr(text));
	return pair;
}

// The result is not returned by the engine but read from the target side of the pair, so that side
// is fetched after Translate. The engine needs its languages, and the translation its document,
// before that call. Every test that goes through here also checks for synthesis errors.
CPtr<Text::ITextDocument> translate(const CPtr<Text::IParallelDocument>& pair, std::uint16_t source,
                                    std::uint16_t target)
{
	const auto translation = CreateObject<SembraEngine::ITranslation>(u"Translation");
	translation->SetDocument(pair);
	const auto engine = CreateObject<SembraEngine::ITranslationEngine>(u"TranslationEngine");
	engine->Initialize(source, target);
	engine->Translate(*translation);
	const CPtr<Text::ITextDocument> translated = pair->GetDocument(Text::DS_Target);
	expectNoSynthesisErrors(*translated);
	return translated;
}

std::string translateDocument(const std::string& text, std::uint16_t source, std::uint16_t target)
{
	// The pair is a temporary that ends with this statement; from then on the text is reached
	// through the returned pointer alone.
	const CPtr<Text::ITextDocument> translated = translate(makeDocument(text), source, target);
	return Utf8Str(translated->GetPiece(0, translated->GetLength()));
}

// In a document each of them, a paragraph of its own, becomes what it does alone.
TEST(Translations, OfDocuments)
{
	const std::string paragraphEnd = Utf8Str(std::u16string_view(&Text::ParagraphSeparator, 1));
	// ofEnglish is what english should become, so it holds Russian text, and ofRussian holds
	// English text.
	std::string english, russian, ofEnglish, ofRussian;
	forEachCase([&](const std::string& source, const std::string& translation) {
		const bool isEnglish = GetLanguageOf(source) == English;
		// The separator goes between paragraphs and not after the last one: A and B become A,
		// separator, B. The comparison below is exact, so an extra separator at either end would
		// fail it.
		const auto add = [&](std::string& text, const std::string& paragraph) {
			text += (text.empty() ? "" : paragraphEnd) + paragraph;
		};
		// Both lines choose by the same condition, which keeps the sources and their expected
		// translations in the same order.
		add(isEnglish ? english : russian, source);
		add(isEnglish ? ofEnglish : ofRussian, translation);
	});
	EXPECT_EQ(translateDocument(english, English, Russian), ofEnglish);
	EXPECT_EQ(translateDocument(russian, Russian, English), ofRussian);
}

// A bold word stays the only one, and is no name for that.
TEST(Translations, OfTextsWithFormatting)
{
	struct {
		const char* Source;
		const char* Bold;
		const char* Translation; // with what is bold between asterisks
	} const cases[] = {
		{"The girl reads the letter in the garden.", "letter", "Девочка читает *письмо* в саду."},
		{"Письмо в саду.", "Письмо", "*The letter* is in the garden."},
		{"The boy wrote the key.", "key", "Мальчик написал *ключ*."},
		{"The girl reads the Old River in the garden.", "Old River", "Девочка читает *Старую Реку* в саду."},
		{"The boy sees the old river.", "old river", "Мальчик видит *старую реку*."},
	};
	for (const auto& [source, bold, expected] : cases) {
		const CPtr<Text::IParallelDocument> pair = makeDocument(source);
		const CPtr<Text::ITextDocument> document = pair->GetDocument(Text::DS_Source);
		const CPtr<Text::ITextRange> range = document->FindText(UnicodeStr(bold), *document->GetBegin());
		document->SetStyle({.Flags = Text::TSF_Bold}, *range->GetBegin(), *range->GetEnd());
		const bool isEnglish = GetLanguageOf(source) == English;
		const CPtr<Text::ITextDocument> translated =
			translate(pair, isEnglish ? English : Russian, isEnglish ? Russian : English);
		std::string text;
		// Walks the translation in runs of one style and puts asterisks around the bold ones.
		// "Девочка читает " is plain, "письмо" bold and " в саду." plain, which gives "Девочка
		// читает *письмо* в саду.". A run that has other flags besides bold gets no asterisks, so
		// it fails the comparison.
		for (CPtr<Text::ITextPosition> begin = translated->GetBegin(); !begin->IsAtEnd();) {
			const CPtr<Text::ITextPosition> end = translated->FindStyleBoundary(*begin);
			const char* const mark = translated->GetStyle(*begin).Flags == Text::TSF_Bold ? "*" : "";
			text += mark + Utf8Str(translated->GetPlainText(*begin, *end)) + mark;
			begin->Assign(*end);
		}
		// Drops whatever follows the last full stop. If there is none, rfind gives npos, npos + 1
		// wraps to 0, and the empty text doesn't match.
		EXPECT_EQ(text.substr(0, text.rfind('.') + 1), expected) << source;
	}
}

// A pronoun finds its noun in the sentence before.
TEST(Translations, OfTexts)
{
	// The texts go through a document, since CTranslators::Translate expects exactly one sentence
	// and would give a pronoun nothing to refer to.
	forEachCase(
		[](const std::string& source, const std::string& translation) {
			const bool isEnglish = GetLanguageOf(source) == English;
			EXPECT_EQ(translateDocument(source, isEnglish ? English : Russian, isEnglish ? Russian : English),
		              translation);
		},
		"TranslatedTexts");
}

// Who wants something and who shall do it stay who they are.
TEST(Translations, OfWhatOthersShallDo)
{
	CTranslators translators;
	EXPECT_EQ(translators.Translate("Мы хотим, чтобы они купили и прочитали книгу.").Text,
	          "We want them to buy and read a book.");
	EXPECT_EQ(translators.Translate("Они хотят, чтобы я купил и прочитал их книгу.").Text,
	          "They want me to buy and read their book.");
}

// What the search remembers only saves time, as long as no budget runs out.
TEST(Translations, AreTheSameWithoutTheHypothesisCache)
{
	// The results are compared with the same file that OfSentences reads, so both settings have to
	// give the same text for each case.
	CTranslators translators("[Synthesis]\nUseHypothesisCache=0\nMaxNumberOfHypotheses=1000000");
	forEachCase([&](const std::string& source, const std::string& translation) {
		EXPECT_EQ(translators.Translate(source).Text, translation) << source;
	});
}

// The debug log tells the numbers of the nodes; these are few.
TEST(Translations, PreferTheClassThatDebugOptionsNameForANode)
{
	// A multiset keeps repeats, so that the runs can be counted: one number of the six should hit
	// the verb and change its translation, and the other five should leave it alone. As 1 + 5 is
	// 6, no third translation can occur.
	std::multiset<std::string> translations;
	for (int node = 0; node < 6; ++node) {
		const std::string number = std::to_string(node);
		// Options are taken when the engines are created, so each node number needs new ones.
		CTranslators translators("[Synthesis]\nBoostConstituentID=" + number + "\nBoostLexicalClass=увидеть/Seeing");
		translations.insert(translators.Translate("The girl saw a cat.").Text);
	}
	EXPECT_EQ(translations.count("Девочка увидела кошку."), 1);
	EXPECT_EQ(translations.count("Девочка видела кошку."), 5);
}

// Makes English sentences of the vocabulary, always the same ones.
class CSentenceMaker {
public:
	virtual ~CSentenceMaker() = default;

	std::string Make()
	{
		std::string text = makePhrase();
		text.front() = static_cast<char>(std::toupper(text.front()));
		return text;
	}

protected:
	using CChoices = std::vector<std::string_view>;

	// Must not return an empty text, because Make changes its first character; that character
	// should be an ASCII letter for toupper to work on.
	virtual std::string makePhrase() = 0;
	bool isDrawn() { return random() % 2 == 0; }
	std::string draw(const CChoices& choices) { return std::string(choices[random() % choices.size()]); }

	// Every maker starts from the same seed, and all choices draw from this one sequence. Adding,
	// removing or moving a draw therefore changes the sentences that come after it.
	std::mt19937 random{1};
};

class CPlainSentenceMaker : public CSentenceMaker {
protected:
	std::string makePhrase() override
	{
		// Drawn once and used for both the noun and the verb, so that they agree in number.
		const bool isPlural = isDrawn();
		const CVerb& verb = verbs[random() % std::size(verbs)];
		std::string text = phrase(draw({"girl", "boy", "teacher", "dog", "man"}), isPlural);
		text += " ";
		// The past is the same for both numbers. A verb without one skips the draw and stays in
		// the present.
		text += !verb.Past.empty() && isDrawn() ? verb.Past : isPlural ? verb.Plural : verb.Singular;
		// draw takes a remainder by the number of choices, so it must not be called with an empty
		// list, as "sleeps" and "lies" have.
		if (!verb.Objects.empty())
			text += " " + phrase(draw(verb.Objects), isDrawn());
		if (isDrawn())
			text += draw({" in the garden", " at the river", " on the table", " in the old boat"});
		return text + ".";
	}

private:
	struct CVerb {
		std::string_view Singular, Plural, Past;
		CChoices Objects;
	};

	// The size must match the entries: with fewer of them the rest would be verbs without words,
	// which could still be drawn.
	const CVerb verbs[7] = {
		{"reads", "read", {}, {"book", "letter"}}, // "they read" may be now or then
		{"writes", "write", "wrote", {"letter", "answer"}},
		{"buys", "buy", "bought", {"boat", "flower", "saw"}},
		{"opens", "open", "opened", {"book", "letter"}},
		{"sees", "see", "saw", {"cat", "man", "river"}},
		{"sleeps", "sleep", "slept", {}},
		{"lies", "lie", "lay", {}},
	};

	std::string phrase(std::string_view noun, bool isPlural)
	{
		std::string text(isPlural ? draw({"the ", "", "two ", "my two "}) : draw({"the ", "a ", "my ", "this "}));
		// The empty choice stands twice, so two phrases in five have no adjective.
		text += draw({"", "", "small ", "big ", "new "});
		text += noun;
		// The text ends with the noun, so replacing its last three letters turns "two man" into
		// "two men". Other nouns just get an "s", and a new one has to allow that.
		if (isPlural)
			return noun == "man" ? text.replace(text.size() - 3, 3, "men") : text + "s";
		// Only the bare phrase needs "an": in "a small answer" the adjective follows the article.
		// A new noun or adjective that begins with a vowel would need the same care.
		return text == "a answer" ? "an answer" : text;
	}
};

// Words that have moved, that aren't said again, or that stand for others.
class CLinkedSentenceMaker : public CSentenceMaker {
protected:
	std::string makePhrase() override
	{
		// One sentence in five is a question, which brings its own question mark; the others get
		// their full stop below.
		if (random() % 5 == 0)
			return draw({"which", "whose"}) + " book does " + person() +
			       draw({" read?", " want to read?", " buy and read?"});
		return describedPerson() + " " + predicate() + ".";
	}

private:
	std::string person() { return draw({"the girl", "the boy", "the teacher", "the dog"}); }
	std::string describedPerson()
	{
		// The two are drawn independently and may be the same, as in "the girl that the girl
		// sees".
		const std::string described = person(), other = person();
		const std::vector<std::string> clauses = {"",
		                                          " that " + other + " sees",
		                                          " whose " + draw({"dog sleeps", "dogs and cats sleep"}),
		                                          " whose letters " + other + " reads",
		                                          " to whom " + other + " gives a flower",
		                                          " in whose garden " + other + " sleeps",
		                                          " that wants to sleep"};
		return described + clauses[random() % clauses.size()];
	}
	std::string thing()
	{
		return draw({"the book", "the letters"}) + (isDrawn() ? " that " + person() + " wrote" : "");
	}
	std::string predicate()
	{
		// All the choices are built before one is picked, so the unused ones take their draws too.
		// Neither thing nor describedPerson calls predicate, so the nesting ends.
		const std::vector<std::string> predicates = {
			"wants to read " + thing(), "asks " + person() + " to read " + thing(), "sees " + describedPerson(),
			"reads the letter that " + person() + " wants to read", "sleeps"};
		return predicates[random() % predicates.size()];
	}
};

template <class TMaker>
void expectSameMeanings()
{
	CTranslators translators;
	TMaker sentences;
	std::string english, russian;
	for (int i = 0; i < 100; ++i) {
		const std::string sentence = sentences.Make();
		// Three translations are needed to compare three meanings, since each call tells the
		// meaning of its source: there has that of the original, back that of the Russian text,
		// and again that of the English text that came back.
		const auto there = translators.Translate(sentence);
		const auto back = translators.Translate(there.Text);
		const auto again = translators.Translate(back.Text);
		// An analysis that failed has an empty meaning; without this check, three failures would
		// count as equal.
		EXPECT_NE(there.Meaning, "") << sentence;
		EXPECT_EQ(back.Meaning, there.Meaning) << sentence << " " << there.Text;
		EXPECT_EQ(again.Meaning, there.Meaning) << sentence << " " << there.Text << " " << back.Text;
		// The sentences are also collected into one text for each language, to be translated below
		// as documents, where each has others around it.
		english += sentence + "\n";
		russian += there.Text + "\n";
	}
	translateDocument(english, English, Russian); // which expects no errors
	translateDocument(russian, Russian, English);
}

TEST(Translations, KeepTheMeaningThereAndBack) { expectSameMeanings<CPlainSentenceMaker>(); }
TEST(Translations, KeepWhatIsOnlyUnderstoodThereAndBack) { expectSameMeanings<CLinkedSentenceMaker>(); }

} // namespace
