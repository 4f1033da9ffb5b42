/*
 * Checks that lexical analysis graphs are turned into the sentence objects of the semantic
 * interface. The fixture analyses a text with the lexical engine, hands the graph to the converter
 * and either prints the sentences compactly with describe or looks at single fields. Graph and
 * document belong together: the converter takes its texts and offsets from both. The converter has
 * to be initialised with a language before use, and one converter serves several calls within a
 * test.
 */
#include "sembra/AnalysisResultsConverter.h"
#include "support/Languages.h"

#include "sembra/LexicalAnalysisEngine.h"
#include "support/Morphology.h"
#include "text/DocumentView.h"

using namespace SembraEngine;

namespace {

class CAnalysisResultsConverterTest : public testing::Test {
protected:
	CPtr<Deprecated::IAnalysisResultsConverter> converter;

	CAnalysisResultsConverterTest()
	{
		LoadLanguage(English); // and with it the engine
		converter = CreateObject<Deprecated::IAnalysisResultsConverter>(u"Sembra.AnalysisResultsConverter");
		converter->Initialize(English);
	}

	// The three settings below are switched on whatever the caller passes; a caller chooses only
	// the others.
	static CPtr<ILexicalGLD> analyse(const Text::ITextDocument& document, CLexicalAnalysisSettings settings = {})
	{
		settings.UseEngineContext = settings.DetailedSegments = settings.SpellingCorrection = true;
		const auto engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
		engine->Initialize(English, settings);
		return engine->Analyze(document, *document.GetBegin(), *document.GetEnd());
	}
	// The converter accepts graphs made with this setting and refuses those made without it.
	static constexpr CLexicalAnalysisSettings ByNumbers = {.ExtendedSemanticSegments = true};

	CAnalysisResults convert(const Text::ITextDocument& document) const
	{
		const CPtr<ILexicalGLD> graph = analyse(document, ByNumbers);
		// The graph is passed as a list of one, which merely points at the local variable and is
		// valid during the call.
		return converter->Convert(document, {&graph, 1});
	}
};

// "The cat sleeps. [0 The, 4 cat, 8 sleeps]": words that are written with corrected spelling follow a "=".
std::string describe(const CAnalysisResults& results)
{
	// A number before a word is its logical place, not its offset: "4cats" is the fifth word, and
	// "32" is the word "2" at place 3.
	std::string text;
	for (const auto& [sentence, begin, translation] : results) {
		text +=
			(text.empty() ? "" : " ") + std::to_string(begin->GetOffset()) + ":" + Utf8Str(sentence->GetText()) + " [";
		std::set<std::string> words; // of several readings, each place once
		std::string list;
		for (int i = 0; i < sentence->GetConstituentsCount(); ++i) {
			const ISemanticConstituent& word = sentence->GetConstituent(i);
			// The end position is exclusive and both positions count from the begin of the
			// sentence.
			std::string place = Utf8Str(
				sentence->GetText().substr(word.GetBeginPosition(), word.GetEndPosition() - word.GetBeginPosition()));
			if (word.GetCore()->HasCorrectedText())
				place += "=" + Utf8Str(word.GetCore()->GetCorrectedText());
			// The key contains the correction too, so "techer=teacher" and "techer" at the same
			// place are both listed, while readings that differ in grammar alone appear once.
			if (words.insert(std::to_string(word.GetBeginPosition()) + place).second)
				list += (list.empty() ? "" : " ") + std::to_string(word.GetLogBegin()) + place;
		}
		text += list + "]";
	}
	return text;
}

} // namespace

TEST_F(CAnalysisResultsConverterTest, MakesSentencesOfWords)
{
	// The offset before each sentence counts in the document: two blanks, the 15 characters of
	// "The cat sleeps." and one more blank put the second sentence at 18.
	const std::pair<std::u16string, std::string> cases[] = {
		{u"", ""},
		{u"The cat sleeps.", "0:The cat sleeps. [0The 1cat 2sleeps]"},
		{u"  The cat sleeps. A dog sees 2 cats.| |",
	     "2:The cat sleeps. [0The 1cat 2sleeps] 18:A dog sees 2 cats. [0A 1dog 2sees 32 4cats]"},
		{u"The old techer sleeps.", "0:The old techer sleeps. [0The 1old 2techer=teacher 2techer 3sleeps]"},
	};
	for (const auto& [text, expected] : cases)
		EXPECT_EQ(describe(convert(*MakeDocument(text))), expected);
}

TEST_F(CAnalysisResultsConverterTest, KeepsWhatIsKnownOfEachWord)
{
	const auto document = MakeDocument(u"The cats, sleep.");
	const CPtr<ISemanticSentence> sentence = convert(*document).at(0).Sentence;
	EXPECT_EQ(sentence->GetLanguage(), English);
	EXPECT_EQ(sentence->GetStructuresCount(), 1);
	EXPECT_EQ(sentence->GetStructureQuality(0), 0);
	EXPECT_TRUE(sentence->IsStructureCorrectlyAnalysed(0));
	EXPECT_EQ(sentence->GetCoresCount(), sentence->GetConstituentsCount());
	// Three words have four gaps, counting the ones before the first and behind the last. Gap 2
	// lies between "cats", which ends at 8, and "sleep", which begins at 10.
	ASSERT_EQ(sentence->GetLogCoordsCount(), 4);
	EXPECT_EQ(sentence->GetLogCoord(2).Begin, 8);
	EXPECT_EQ(sentence->GetLogCoord(2).End, 10);
	EXPECT_EQ(sentence->GetLogCoord(2).Punctuators.size(), 2); // a comma and a blank
	CArray<ISemanticTreeLink*> links;
	sentence->GetTreeLinks(links);
	// Words stand side by side without any syntax between them.
	EXPECT_TRUE(links.empty());

	for (int i = 0; i < sentence->GetCoresCount(); ++i) {
		const ISemanticCore& core = sentence->GetCore(i);
		EXPECT_FALSE(core.GetLexemes().empty());
		EXPECT_FALSE(core.GetLexicalVariants().empty());
		// The index of a constituent is also its id.
		EXPECT_EQ(&sentence->GetConstituent(i), sentence->GetConstituentById(i));
		EXPECT_TRUE(sentence->GetConstituent(i).HasStructureNumber(0));
		if (core.GetBeginPosition() == 4) {
			EXPECT_FALSE(core.GetGrammemes().empty()); // the plural
		}
	}
}

TEST_F(CAnalysisResultsConverterTest, NeedsGraphsThatNameObjectsByNumbers)
{
	const auto document = MakeDocument(u"The cat sleeps.");
	// Made with the default settings, hence not by numbers.
	const CPtr<ILexicalGLD> toBeStored = analyse(*document);
	EXPECT_THROW(converter->Convert(*document, {&toBeStored, 1}), CInternalException);
	EXPECT_TRUE(converter->Convert(*document, {}).empty());
	EXPECT_EQ(convert(*document).size(), 1); // the failure has left nothing behind

	const CPtr<ILexicalGLD> graph = analyse(*document, ByNumbers);
	// The graph reaches beyond the end of this shorter document.
	EXPECT_THROW(converter->Convert(*MakeDocument(u"The cat"), {&graph, 1}), CException);
}
