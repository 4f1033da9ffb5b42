/*
 * Translates a document, edits the source or the translation as a user would, and checks which
 * stretches of the source then need a new translation. One test runs a table of edits, one adds
 * notes in block trees of their own, and one links sentences to each other. The order matters: the
 * pair is translated first, then edited, then searched, and the first two tests hand the fragments
 * on to the update and compare the target. What the user wrote into the target has to survive
 * that.
 */
#include "services/translation/DocumentUpdatesFinder.h"

#include "services/translation/TranslatedDocument.h"

using namespace Text;

namespace {

struct CTextEdit {
	// The edits of a case are made one after the other, after the translation, each in the
	// document of its side.
	TDocumentSide Side;
	std::u16string_view Old;
	std::u16string_view New;
};
struct CUpdateCase {
	std::u16string Text;
	std::vector<CTextEdit> Edits;
	std::string Fragments; // of the source, each before a "/"
	std::string Result;
};

// As a user does it: only what is different is typed.
void edit(ITextDocument& document, const CTextEdit& edit)
{
	std::u16string text(edit.Old), newText(edit.New);
	// The tables write a paragraph separator as "|". The views can't be changed, so copies are.
	for (std::u16string* const one : {&text, &newText})
		std::ranges::replace(*one, u'|', ParagraphSeparator);
	// The first occurrence is taken, so the old text has to be long enough to name its place.
	const CPtr<ITextRange> place = document.FindText(text, *document.GetBegin());
	ASSERT_TRUE(place) << Utf8Str(edit.Old);
	const std::size_t shorter = std::min(text.size(), newText.size());
	std::size_t begin = 0, rest = 0;
	while (begin < shorter && text[begin] == newText[begin])
		++begin;
	// The common end may not reach into the common beginning. From "two." to "two. new." begin is
	// 4, the whole old text; without the bound the last "." would match again and put the end of
	// the range before its beginning.
	while (rest < shorter - begin && text[text.size() - 1 - rest] == newText[newText.size() - 1 - rest])
		++rest;
	const CPtr<ITextPosition> from = place->GetBegin(), to = place->GetEnd();
	from->MoveBy(static_cast<int>(begin));
	// The cast comes before the minus, since rest is unsigned and would wrap around.
	to->MoveBy(-static_cast<int>(rest));
	document.ReplaceText(*from, *to, std::u16string_view(newText).substr(begin, newText.size() - rest - begin));
}

} // namespace

TEST(DocumentUpdatesFinder, FindsWhatAnEditChanges)
{
	const CTranslationContext context;
	const std::u16string text = u"one. two. three.|four. 100.|";
	// The expected results show how these tests translate: a sentence is written backwards with
	// its full stop last, so "not two." becomes "owt ton.", and of "100." just the stop is left. A
	// "/" closes each fragment: "on. too./" is one fragment over two neighbours, while
	// "on./tree./" is two with an unchanged sentence between them.
	const CUpdateCase cases[] = {
		{text, {}, "", "eno. owt. eerht.|ruof. .|"},
		// Sentences
		{text, {{DS_Source, u"two", u"too"}}, "too./", "eno. oot. eerht.|ruof. .|"},
		{text, {{DS_Source, u" two.", u""}}, " /", "eno. eerht.|ruof. .|"},
		{text, {{DS_Source, u"two.", u"two. new."}}, " new. /", "eno. owt. wen. eerht.|ruof. .|"},
		{text, {{DS_Source, u"one", u"on"}, {DS_Source, u"two", u"too"}}, "on. too./", "no. oot. eerht.|ruof. .|"},
		{text, {{DS_Source, u"one", u"on"}, {DS_Source, u"three", u"tree"}}, "on./tree./", "no. owt. eert.|ruof. .|"},
		{text, {{DS_Source, u" 100.", u""}}, "|/", "eno. owt. eerht.|ruof.|"},
		// Borders of sentences
		{text, {{DS_Source, u"two", u"not two"}}, " not two./", "eno. owt ton. eerht.|ruof. .|"},
		{text, {{DS_Source, u"one.", u"one"}}, "one two./", "owt eno. eerht.|ruof. .|"},
		{u"title|one.|", {{DS_Source, u"title", u"title here"}}, "title here|/", "ereh eltit|eno.|"},
		// Paragraphs
		{text, {{DS_Source, u"two. ", u"two.|"}}, "|three.|/", "eno. owt.|eerht.|ruof. .|"},
		{text, {{DS_Source, u"three.|", u"three. "}}, " four. 100.|/", "eno. owt. eerht. ruof. .|"},
		{text, {{DS_Source, u"one. two. three.|", u""}}, "four. 100.|/", "ruof. .|"},
		// Translations
		{text, {{DS_Target, u" owt.", u""}}, " two. /", "eno. owt. eerht.|ruof. .|"},
		{text, {{DS_Target, u"owt", u"mine"}, {DS_Source, u"three", u"tree"}}, "tree./", "eno. mine. eert.|ruof. .|"},
		{text,
	     {{DS_Target, u" owt. ", u" MINE "}, {DS_Source, u"three", u"tree"}},
	     "tree./",
	     "eno. MINE eert.|ruof. .|"},
		{text,
	     {{DS_Target, u"owt.", u"owt. A note."}, {DS_Source, u"two", u"too"}, {DS_Source, u"three", u"tree"}},
	     "too./tree./",
	     "eno. oot. A note. eert.|ruof. .|"},
	};
	for (const CUpdateCase& update : cases) {
		const CPtr<ITextDocument> source = MakeDocument(update.Text);
		const CPtr<IParallelDocument> pair = MakePair(source);
		TranslateDocument(*pair);
		std::string description;
		for (const CTextEdit& change : update.Edits) {
			// An ASSERT in a helper leaves only the helper; this wrapper ends the test as well.
			ASSERT_NO_FATAL_FAILURE(edit(*pair->GetDocument(change.Side), change));
			description += Utf8Str(change.Old) + " -> " + Utf8Str(change.New) + "; ";
		}
		SCOPED_TRACE(description);
		// An empty range asks about the whole document.
		const CArray<CUpdateFragment> fragments = CDocumentUpdatesFinder(pair, nullptr).FindUpdates({});
		std::string found;
		for (const CUpdateFragment& fragment : fragments)
			found += GetText(*source, fragment.Begin.Source->GetOffset(), fragment.End.Source->GetOffset()) + "/";
		EXPECT_EQ(found, update.Fragments);
		ASSERT_NO_FATAL_FAILURE(UpdateDocument(*pair, fragments));
		EXPECT_EQ(GetText(*pair->GetDocument(DS_Target)), update.Result);
		// The update has to settle all that was found, or the same fragments would come up again.
		EXPECT_TRUE(CDocumentUpdatesFinder(pair, nullptr).FindUpdates({}).empty());
	}
}

static void addNote(ITextDocument& document, std::u16string_view text)
{
	// The same position serves as both ends of the range, so the text is inserted and replaces
	// nothing.
	const CPtr<ITextPosition> begin = document.AddFurtherBlockTree()->GetRange()->GetBegin();
	document.ReplaceText(*begin, *begin, text);
}

TEST(DocumentUpdatesFinder, TellsNotesOfTheUserFromTranslatedOnes)
{
	const CTranslationContext context;
	const CPtr<ITextDocument> source = MakeDocument(u"one.|");
	addNote(*source, u"two.");
	const CPtr<IParallelDocument> pair = MakePair(source);
	TranslateDocument(*pair);
	const CPtr<ITextDocument> target = pair->GetDocument(DS_Target);
	addNote(*target, u"MINE.");
	// From here on the third tree of the target is the user's, while the third of the source is
	// "three.", so notes can't be paired by their index. The new translations have to go behind
	// the user's note, and a later change of "three." has to reach the fourth tree.
	addNote(*source, u"three.");
	addNote(*source, u"four.");
	const auto update = [&] {
		const CArray<CUpdateFragment> fragments = CDocumentUpdatesFinder(pair, nullptr).FindUpdates({});
		UpdateDocument(*pair, fragments);
		return fragments.size();
	};
	EXPECT_EQ(update(), 2);
	EXPECT_EQ(Describe(*target), "[eno.|] [owt.|] [MINE.|] [eerht.|] [ruof.|]");
	edit(*source, {DS_Source, u"three", u"tree"});
	EXPECT_EQ(update(), 1);
	EXPECT_EQ(Describe(*target), "[eno.|] [owt.|] [MINE.|] [eert.|] [ruof.|]");
	EXPECT_EQ(update(), 0);
}

TEST(DocumentUpdatesFinder, TakesAlongWhatIsLinkedToAChange)
{
	const CTranslationContext context;
	const CPtr<ITextDocument> source = MakeDocument(u"one. two. three. four.|");
	const CPtr<IParallelDocument> pair = MakePair(source);
	TranslateDocument(*pair);
	const auto sentences = GetAllOccurrences(*source, TextAttributes::SentenceInText);
	ASSERT_EQ(sentences.size(), 4);
	// This makes a chain: sentence 0 is linked to 1, 1 to 2 and 2 to 3, while the last names 4,
	// which no sentence has. The attributes are changed in place, inside the document.
	for (int i = 0; i < 4; ++i) {
		auto& link = TextAttributes::As<TextAttributes::ISentenceInText>(sentences[i].Object);
		link.SetSentence(i, 1, {});
		link.AddLinkedSentenceId(i + 1);
	}
	edit(*source, {DS_Source, u"one", u"on"});
	const auto find = [&](int begin, int end) {
		std::string found;
		const CPtr<ITextRange> range = source->GetRange(*source->GetPosition(begin), *source->GetPosition(end));
		for (const CUpdateFragment& fragment : CDocumentUpdatesFinder(pair, nullptr).FindUpdates(range))
			found += GetText(*source, fragment.Begin.Source->GetOffset(), fragment.End.Source->GetOffset()) + "/";
		return found;
	};
	EXPECT_EQ(find(0, 2), "on. two. three. four./") << "wherever it stands";
	// Offsets 10 to 12 lie in "three.", which starts at 9 now that "one" is "on". It is unchanged
	// itself, and the change it hangs on lies outside the range.
	EXPECT_EQ(find(10, 12), "");
	// The user's word in the third translation cuts the chain there, and "four." is reached only
	// through "three.".
	edit(*pair->GetDocument(DS_Target), {DS_Target, u"eerht", u"mine"});
	EXPECT_EQ(find(0, 2), "on. two./") << "a translation of the user stays, and what is linked to it";
	edit(*source, {DS_Source, u"three", u"tree"});
	EXPECT_EQ(find(0, 2), "on. two./") << "another change waits for its own update";
}
