/*
 * Checks sentence finding on text read by the lexical models, with a sample dictionary and with
 * none. CSentenceReader owns the tools, the models and the segmentation rules; for each text it
 * lets the models fill a lexical structure, runs CBracketedConstructionsFinder on it and returns
 * the text with its phrases marked. One reader serves a whole list of texts, so the models are
 * built once per test.
 */
#include "base/ObjectRegistry.h"
#include "context/TextMarkup.h"
#include "lexical/models/EmergencyModel.h"
#include "lexical/models/EnumerationModel.h"
#include "lexical/models/NumberModel.h"
#include "lexical/models/PunctuatorModel.h"
#include "lexical/models/WordModel.h"
#include "lexical/sentences/BracketedConstructionsFinder.h"
#include "support/Languages.h"
#include "support/LexicalText.h"
#include "support/MarkedText.h"

namespace {

// Reads a text and finds its sentences.
class CSentenceReader {
public:
	explicit CSentenceReader(std::uint16_t language,
	                         CLexicalTools::TDictionary dictionary = CLexicalTools::TDictionary::Sample)
		: tools(language, dictionary),
		  punctuators(tools.Context()),
		  words(tools.Context(), true, dictionary == CLexicalTools::TDictionary::None, 0),
		  numbers(tools.Context()),
		  enumerations(tools.Context()),
		  emergency(tools.Context(), words, nullptr),
		  segmentationRules(CreateObject<SembraEngine::ISegmentationRules>(u"SegmentationRules"))
	{
		// Keeps `Dr. Brown came` in one sentence; the rules reach the finder through the context.
		segmentationRules->AddWord(u"Dr.", English);
	}

	std::string FindSentences(std::u16string_view text)
	{
		CLexicalText lexicalText(tools, text);
		// The finder works on the segments that this puts into the structure, so reading has to
		// come first.
		lexicalText.Read({&punctuators, &words, &numbers, &enumerations, &emergency});
		const CTextMarkup markup;
		const CSentenceFindingContext context = {.Structure = lexicalText.Structure,
		                                         .Markup = markup,
		                                         .Dictionary = tools.Context()->Dictionary,
		                                         .SegmentationRules = segmentationRules.Get()};
		CBracketedConstructionsFinder(context).FindBrackets();
		return MarkPhrases(lexicalText.Structure);
	}

private:
	// Comes first because members are initialized in the order of declaration and the models are
	// built from its context. For the same reason words stands before emergency, which is given
	// it.
	const CLexicalTools tools;
	CPunctuatorModel punctuators;
	CWordModel words;
	CNumberModel numbers;
	CEnumerationModel enumerations;
	CEmergencyModel emergency;
	const CPtr<SembraEngine::ISegmentationRules> segmentationRules;
};

void expectSentences(CSentenceReader& reader, std::initializer_list<std::u16string_view> texts)
{
	for (const std::u16string_view marked : texts)
		EXPECT_EQ(reader.FindSentences(RemoveMarks(marked)), Utf8Str(marked));
}

TEST(Sentences, English)
{
	CSentenceReader english(English);
	// Doubled curly marks show that main sentences can overlap: after `He came…` the word `Brown`
	// may go on as a name, so the whole is kept beside its two parts, whereas `She` leaves only
	// the division. A paragraph separator or an empty line ends `Old cats` without a stop.
	expectSentences(english, {
								 u"{The cat sleeps.} {The dog sees the cat.}",
								 u"{{Does the cat sleep?}} {The dog sleeps!} {He came…} {She wants to read.}",
								 u"{{He came…} {Brown sleeps.}}",
								 u"{Dr. Brown came at 9:30.} {He saw the teacher.}",
								 u"{<<\"The dog sleeps,\">> said the girl.}",
								 u"{The girl said: <\"<The dog sleeps.>\">} {The cat sleeps.}",
								 u"{The girl said: \"The dog sleeps.} {The cat sleeps.\"}",
								 u"{The girl reads <(<The dog sleeps.> <The cat sleeps.>)>}",
								 u"{The girl <<(the teacher)>> sleeps.}",
								 u"{The teacher said: <“<The girl reads the <<“Letter”>> in the garden.>”>}",
								 u"{The dog sleeps.} {<(<The cat sleeps.>)>} {The girl reads.}",
								 u"{The cat sleeps.} {The dog sees the cat}",
								 u"{Old cats}\u2029{The cat sleeps.}",
								 u"{Old cats}\n\n{The cat sleeps.}",
								 u"{the cat sleeps.} {the dog sleeps.}",
								 u"{Animals <<(1)>> cats; (2) dogs}",
								 u"{PS} {The cat sleeps.}",
								 u"{THE OLD CAT} {The cat sleeps in the garden.}",
								 u"{1.} {The cat sleeps.}\u2029{2.} {The dog sleeps.}",
							 });
}

// Every label makes the rest another sentence: a long row of them must not be read over and over.
TEST(Sentences, HaveFewLabels)
{
	CSentenceReader english(English);
	// Counts opening curly marks, that is main sentences, nested ones included.
	const auto countPhrases = [&](int labelCount) {
		std::u16string text;
		for (int i = 0; i < labelCount; ++i)
			text += u"§ ";
		return std::ranges::count(english.FindSentences(text + u"The cat sleeps."), '{');
	};
	EXPECT_LT(countPhrases(1), countPhrases(3));
	// More labels give more sentences at first, as 1 and 3 show, but the number must have stopped
	// growing by 20, or a long row would cost ever more.
	EXPECT_EQ(countPhrases(20), countPhrases(40));
}

TEST(Sentences, Russian)
{
	CSentenceReader russian(Russian);
	// The comma stands outside the quotation here, unlike the English `"The dog sleeps,"`, and the
	// sentence still goes on to its stop.
	expectSentences(russian, {
								 u"{Кошка спит.} {Собака видит кошку.}",
								 u"{<<«Собака спит»>>, — сказала девочка.}",
								 u"{Животные <<(1)>> кошки; (2) собаки}",
								 u"{Доктор Браун пришёл в 9:30.} {Он увидел учителя.}",
							 });
}

TEST(Sentences, WithoutADictionary)
{
	CSentenceReader english(English, CLexicalTools::TDictionary::None);
	// Without a dictionary the sentences are still divided, but the quotation isn't marked as a
	// phrase: its closing mark simply stays with the sentence before.
	expectSentences(english, {
								 u"{The cat sleeps.} {The dog sees the cat.}",
								 u"{Dr. Brown came.} {He saw the teacher.}",
								 u"{The girl said: \"The dog sleeps.\"} {The cat sleeps.}",
								 u"{The cat sleeps.} {The dog sees the cat}",
							 });
}

} // namespace
