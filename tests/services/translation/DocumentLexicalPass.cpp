/*
 * Runs the lexical pass over small documents and checks the topics it reports, the unknown words
 * it marks, its progress and its early end. The fixture installs a little language, takes it as
 * both source and target of an engine context, and makes a new pass for each run. A test sets the
 * document first, since both helpers read it. The marks lie in the document itself, where they are
 * read after the pass is gone.
 */
#include "services/translation/DocumentLexicalPass.h"

#include "context/EngineContext.h"
#include "sembra/TranslationEngine.h"
#include "services/translation/LanguageWithTopics.h"
#include "text/DocumentView.h"

namespace {

struct CWordsHost : SembraEngine::ITranslationProgressCallback {
	std::vector<int> Percents;
	bool IsPatient = true;

	bool Progress(int percent) override { return Percents.push_back(percent), IsPatient; }
};

class CWordsOfDocument : public testing::Test {
protected:
	using CWords = std::vector<std::string>;
	using CTopics = std::vector<std::uint16_t>;

	const CLanguageWithTopics language;
	const std::uint16_t pets = language.Pets, sport = language.Sport;
	CEngineContext context;
	const CEngineContextScope contextScope{context};
	CPtr<Text::ITextDocument> document;

	CWordsOfDocument()
	{
		context.SetLanguages(language.GetLanguage(), language.GetLanguage());
		context.LoadSettings({});
	}

	CTopics run(std::initializer_list<std::uint16_t> selectedTopics = {}, CWordsHost* host = nullptr)
	{
		CDocumentLexicalPass pass(host);
		pass.Run(*document, selectedTopics);
		return {pass.GetTopicIds().begin(), pass.GetTopicIds().end()};
	}
	CWords unknownWords() const
	{
		CWords words;
		for (const Text::CAttributeOccurrence& mark :
		     document->GetOccurrences(TextAttributes::UnknownWordInText, *document->GetBegin(), *document->GetEnd()))
			words.push_back(GetText(*document, mark.Begin, mark.End));
		return words;
	}
};

} // namespace

TEST_F(CWordsOfDocument, TellsTopicsAndUnknownWords)
{
	document = MakeDocument(u"the old cat sleeps.|cat, xyzzy cat!|the cat sleeps. zyxxo");
	CWordsHost host;
	EXPECT_EQ(run({}, &host), CTopics{pets});
	EXPECT_EQ(unknownWords(), (CWords{"xyzzy", "zyxxo"}));
	// The numbers fit the characters up to the end of each paragraph, separators included: these
	// ends are 20, 36 and 58, so 20 / 58 gives 34 and 36 / 58 gives 62.
	EXPECT_EQ(host.Percents, (std::vector<int>{34, 62, 100}));
	EXPECT_EQ(run({sport}), (CTopics{pets, sport}));
}

TEST_F(CWordsOfDocument, ForgetsEarlierMarks)
{
	document = MakeDocument(u"the xyzzy sleeps.");
	run();
	// Typed in two steps: "yzzy" becomes "cat" behind the marked "x", then the "x" goes, so the
	// new word grows out of a marked one.
	document->ReplaceText(*document->GetPosition(5), *document->GetPosition(9), u"cat");
	document->ReplaceText(*document->GetPosition(4), *document->GetPosition(5), u"");
	run();
	EXPECT_EQ(GetText(*document), "the cat sleeps.|");
	EXPECT_EQ(unknownWords(), CWords());
}

TEST_F(CWordsOfDocument, StopsBehindAParagraph)
{
	document = MakeDocument(u"xyzzy cat|xyzzy");
	CWordsHost host;
	host.IsPatient = false;
	// The host refuses after the first paragraph: its "cat" still gives a topic, but the "xyzzy"
	// of the second stays unmarked.
	EXPECT_EQ(run({}, &host), CTopics{pets});
	EXPECT_EQ(unknownWords().size(), 1);
}
