/*
 * Checks the page that stands between a document and the engine: how it reads its text, takes in
 * translated sentences and proper names, and writes them into the target with their attributes.
 * Some tests translate a whole document; others build target structures by hand, add them to a
 * page and call WriteResults, so that a single case can be set up exactly. Source offsets say
 * where a sentence, a word or a name belongs. The last test stores a page and its results in
 * archives and loads them again, whole and damaged.
 */
#include "lexical/markup/DebugMarkupParser.h"
#include "services/translation/TranslatedDocument.h"

using namespace Text;
using namespace TextAttributes;

namespace {

class EngineTextPage : public testing::Test {
protected:
	CTranslationContext translation;
	// Bound to the member above, which therefore has to be declared first.
	CEngineContext& context = translation.Context;
	CPtr<IParallelDocument> pair;

	static CPtr<CEngineTextPage> MakePage(const CPtr<ITextDocument>& document)
	{
		return MakeObject<CEngineTextPage>(document, *document->GetBegin(), *document->GetEnd());
	}
	// The reference outlives the pointer that GetDocument returns, so it holds only while pair
	// keeps this target.
	const ITextDocument& GetTarget() const { return *pair->GetDocument(DS_Target); }
	std::string Translate(std::u16string text)
	{
		pair = MakePair(MakeDocument(std::move(text)));
		TranslateDocument(*pair);
		return GetText(GetTarget());
	}
};

CTargetLexicalStructure makeStructure(int begin, int end)
{
	CTargetLexicalStructure structure;
	structure.SourceBegin = begin;
	structure.SourceEnd = end;
	// Counts as a success until a test takes one of the flags back.
	structure.IsCorrectlyAnalyzed = structure.IsCorrectlySynthesized = true;
	return structure;
}

CTargetWord& addWord(CTargetLexicalStructure& structure, std::u16string_view text, int begin, int end,
                     int variantCount = 0)
{
	auto word = std::make_unique<CTargetWord>();
	word->Text = text;
	word->SourceBeginTextPos = begin;
	word->SourceEndTextPos = end;
	word->TranslationVariants.resize(variantCount);
	// The structure owns the word through a pointer, so this reference stays good when Segments
	// grows.
	CTargetWord& added = *word;
	structure.Segments.push_back(std::move(word));
	return added;
}

// The words that a user can choose for, as "source=target".
std::string describeWordLinks(const IParallelDocument& pair)
{
	const CPtr<ITextDocument> source = pair.GetDocument(DS_Source), target = pair.GetDocument(DS_Target);
	std::string text;
	// Both sides carry the same attribute object, and this identity finds the partner. The range
	// found is dereferenced at once, so each link in the source needs one in the target.
	for (const CAttributeOccurrence& word : GetAllOccurrences(*source, WordInParallelText))
		text += GetText(*source, word.Begin, word.End) + "=" +
		        GetText(*target->FindAttribute(WordInParallelText, *target->GetBegin(), word.Object.Get())) + " ";
	return text;
}

} // namespace

TEST_F(EngineTextPage, KeepsLinesAndObjectsThatNoWordStandsFor)
{
	// The words change places, but the two spaces between the sentences and the empty paragraph
	// stay.
	EXPECT_EQ(Translate(u"One two.  Three||"), "owt enO.  eerhT||");
	EXPECT_EQ(Translate(u"one: \n\ntwo.|"), "\n\nowt eno.|") << "beside the word that it stood beside";
	// The single line break behind a comma is dropped, unlike the two behind the colon above.
	EXPECT_EQ(Translate(u"one, \ntwo.|"), "owt eno.|") << "the line goes on";
	EXPECT_EQ(Translate(u"one \uFFFC two.|"), "owt eno\uFFFC.|");
	EXPECT_EQ(Translate(u"12|"), "12|") << "nothing to translate";
}

TEST_F(EngineTextPage, OffersVariantsOfWordsWithAPlaceOfTheirOwn)
{
	// In the document "one" is at 0 to 3, "two" at 4 to 7 and "three" at 9 to 14, and the sentence
	// under test goes from 0 to 8. The lambdas capture nothing, so a plain function pointer can
	// hold them.
	struct {
		std::string Links;
		void (*AddWords)(CTargetLexicalStructure&);
	} const cases[] = {
		{"one=A two=B ",
	     [](CTargetLexicalStructure& s) {
			 addWord(s, u"A", 0, 3, 1);
			 addWord(s, u"B", 4, 7, 1);
		 }},
		{"", // several words translate one, and the first could be chosen
	     [](CTargetLexicalStructure& s) {
			 addWord(s, u"A", 0, 3, 1);
			 addWord(s, u"B", 0, 3, 1);
		 }},
		{"one=B ",
	     [](CTargetLexicalStructure& s) {
			 // "A" has no variants, so it doesn't stand in the way of "B", though both come from
			 // the same word.
			 addWord(s, u"A", 0, 3);
			 addWord(s, u"B", 0, 3, 1);
		 }},
		{"one two=A ", // a compound
	     [](CTargetLexicalStructure& s) {
			 // The part lies at "two", so the source range of the link grows from 0-3 to 0-7.
			 auto part = std::make_unique<CTargetWord>();
			 part->SourceBeginTextPos = 4;
			 part->SourceEndTextPos = 7;
			 addWord(s, u"A", 0, 3, 1).RightCompositeParts.push_back(std::move(part));
		 }},
		{"", // comes from another sentence, wholly or in part
	     [](CTargetLexicalStructure& s) {
			 // 9 to 14 lies outside the sentence, so the word gets no link even with a variant to
			 // offer.
			 addWord(s, u"A", 9, 14, 1).ShouldCopySourceText = true;
			 auto part = std::make_unique<CTargetWord>();
			 part->SourceBeginTextPos = 9;
			 part->SourceEndTextPos = 14;
			 // One part from outside is enough to drop the link of the whole word.
			 addWord(s, u"B", 0, 3, 1).RightCompositeParts.push_back(std::move(part));
		 }},
	};
	for (const auto& [links, addWords] : cases) {
		// Each case needs a new pair and new pages, since a page writes its results only once.
		pair = MakePair(MakeDocument(u"one two. three.|"));
		const CPageSet pages = BuildPagesOfParallelDocument(*pair);
		CTargetLexicalStructure structure = makeStructure(0, 8);
		addWords(structure);
		pages[0]->AddSentence(structure, nullptr);
		pages[0]->WriteResults(*GetTarget().GetBegin(), false);
		EXPECT_EQ(describeWordLinks(*pair), links);
		// The structure's text takes the place of the sentence, and the rest of the paragraph
		// stays as in the source.
		EXPECT_EQ(GetText(GetTarget()), Utf8Str(structure.GetText()) + " three.|");
	}
}

TEST_F(EngineTextPage, TellsWhatBecameOfASentence)
{
	context.Statistics.IsOn = true;
	pair = MakePair(MakeDocument(u"one. two. three.|"));
	const CPageSet pages = BuildPagesOfParallelDocument(*pair);
	std::deque<CSentenceAnalysisStatistics> records;
	// Records of 3 and 4 words, so that the word counts below tell them apart.
	for (int i = 0; i < 2; ++i)
		records.emplace_back(CSentenceRange()).Words.resize(i + 3);
	// The page gets bare pointers to the records, and one record points to the other, so both have
	// to stay in place until the results are written.
	records[1].LinkedSentences = {&records[0]};

	CTargetLexicalStructure failed = makeStructure(5, 9);
	failed.IsCorrectlyAnalyzed = false;
	pages[0]->AddSentence(makeStructure(0, 4), &records[0]);
	pages[0]->AddSentence(failed, &records[1]);
	pages[0]->AddSentence(makeStructure(10, 16), nullptr);
	// The last argument comes back below as the flag IsWrittenByUpdate.
	pages[0]->WriteResults(*GetTarget().GetBegin(), true);
	EXPECT_THROW(pages[0]->WriteResults(*GetTarget().GetBegin(), true), CInternalException);
	// The structures have no words, so the source text stands, with an asterisk before the
	// sentence that failed.
	EXPECT_EQ(GetText(GetTarget()), "one. *two. three.|");

	const auto sentences = GetAllOccurrences(GetTarget(), SentenceInText);
	ASSERT_EQ(sentences.size(), 3);
	const auto get = [&](int i) -> const ISentenceInText& { return As<ISentenceInText>(sentences[i].Object); };
	EXPECT_TRUE(get(0).Flags().IsTranslatedCorrectly && get(0).Flags().IsWrittenByUpdate);
	EXPECT_TRUE(get(1).Flags().HasAnalysisError && !get(1).Flags().IsTranslatedCorrectly);
	EXPECT_EQ(std::pair(get(0).GetId(), get(0).GetWordCount()), std::pair(0, 3));
	EXPECT_EQ(std::pair(get(1).GetId(), get(1).GetWordCount()), std::pair(1, 4));
	EXPECT_EQ(std::pair(get(2).GetId(), get(2).GetWordCount()), std::pair(10, 0)) << "nothing is known: its place";
	EXPECT_THAT(get(1).GetLinkedSentenceIds(), testing::ElementsAre(0));
	const CPtr<ITextDocument> source = pair->GetDocument(DS_Source);
	// Ids 0 and 1 went to the sentences with records. The 10 of the third is its offset and
	// doesn't move the count.
	EXPECT_EQ(DescribeAttribute(*source, LastSentenceId), GetText(*source) + "=2")
		<< "the next page goes on from there";
}

TEST_F(EngineTextPage, GivesOneAttributeToAllPlacesOfAName)
{
	const CPtr<ITextDocument> document = MakeDocument(u"before|Ann, Bob, Ann|");
	// The page begins at 7, behind "before" and its separator, yet the names are given in offsets
	// of the document. They are listed out of order on purpose of the check: the occurrences still
	// come back in the order of the text.
	const auto page = MakeObject<CEngineTextPage>(document, *document->GetPosition(7), *document->GetEnd());
	page->ProperNames = {{u"Ann", 17, 20}, {u"Bob", 12, 15}, {u"Ann", 7, 10}};
	pair = MakePair(document);
	// Nothing has been translated here, so the target has to be made before the page can write
	// into it.
	pair->RenewTarget();
	page->WriteResults(*GetTarget().GetPosition(7), false);
	const auto names = GetAllOccurrences(*document, ProperNameInText);
	ASSERT_EQ(names.size(), 3);
	// Identity is compared, not equality: both places of "Ann" share one object, though "Bob"
	// stands between them.
	EXPECT_EQ(names[0].Object, names[2].Object);
	EXPECT_EQ(As<IProperNameInText>(names[1].Object).GetName(), u"Bob");
	EXPECT_EQ(GetText(*document, names[2].Begin, names[2].End), "Ann");
}

TEST_F(EngineTextPage, GivesWayToALaterTranslation)
{
	const auto page = MakePage(MakeDocument(u"one. two. three.|"));
	const auto add = [&](int begin, int end) {
		page->AddSentence(makeStructure(begin, end), nullptr);
		std::string places;
		for (const auto& sentence : page->Sentences)
			places += std::to_string(sentence->SourceBegin) + "-" + std::to_string(sentence->SourceEnd) + " ";
		return places;
	};
	add(0, 4);
	add(10, 16);
	// Sentences are kept in the order of their source places, whatever the order in which they
	// come.
	EXPECT_EQ(add(5, 9), "0-4 5-9 10-16 ");
	EXPECT_EQ(add(5, 9), "0-4 5-9 10-16 ");
	EXPECT_EQ(add(5, 16), "0-4 5-16 ");
	// 0-9 overlaps 5-16 only in part, but that one goes as a whole, and 10 to 16 is left without a
	// sentence.
	EXPECT_EQ(add(0, 9), "0-9 ");
	// The text has 17 characters with its separator, so 18 lies behind its end.
	EXPECT_THROW(add(10, 18), CInternalException);
}

// --- Texts that are analysed otherwise than they are written

TEST_F(EngineTextPage, PutsTranslationsInPlaceThoughTheTextHasGrown)
{
	const auto setReplacement = [this](std::u16string_view codes) {
		context.Options.SetValue(u"DocumentTranslation", u"ReplaceAsteriskWith", codes);
	};
	const CPtr<ITextDocument> document = MakeDocument(u"* one. **two* three. *|");
	// Makes a new page each time, since the option takes effect when a page reads its text.
	const auto getText = [&] { return Utf8Str(MakePage(document)->Text.Text); };
	// This is no list of codes, so the asterisks stay.
	setReplacement(u"nothing, 0");
	EXPECT_EQ(getText(), "* one. **two* three. *\u2029");
	setReplacement(u"2022");
	EXPECT_EQ(getText(), "• one. ••two• three. •\u2029");

	// The codes are hexadecimal: a bullet and a space for each asterisk, which makes the text
	// longer by one character each time.
	setReplacement(u"2022, 20");
	const auto at = [&](int offset) { return document->GetPosition(offset); };
	document->SetIntegerAttribute(Link, 1, *at(9), *at(12));
	document->SetIntegerAttribute(FixedMarkedCore, 1, *at(9), *at(12));
	const auto page = MakePage(document);
	EXPECT_EQ(Utf8Str(page->Text.Text), "•  one. • • two•  three. • \u2029");
	EXPECT_EQ(page->Text.CharacterStyles.size(), page->Text.Text.size());
	// Three asterisks stand before "two", so its 9 to 12 in the document becomes 12 to 15 in the
	// page, for the link and for the marked word alike.
	EXPECT_EQ(page->Text.LinkRanges, (CEngineTextWithFormatting::CRanges{{12, 15}}));
	EXPECT_NE(page->Markup.FindItem(12, 15, CTextMarkupItem::Word), nullptr);

	pair = MakePair(document);
	TranslateDocument(*pair);
	// The last asterisk is there as it was written: the replacement belongs to the page's text and
	// not to the document.
	EXPECT_EQ(GetText(GetTarget()), "eno. eerht owt. *|");
	ExpectLinkedWords(*document, GetTarget());
}

TEST_F(EngineTextPage, TakesDebugMarkupOutOfTheTranslation)
{
	EXPECT_EQ(Translate(u"#12|"), "#12|") << "only translations with debug attributes read it";
	context.IsDebugMarkupRead = true;
	// "2A 2A" turns one asterisk into two, so the brackets behind it are checked both with and
	// without a shift.
	for (const std::u16string_view asterisk : {u"", u"2A 2A"}) {
		context.Options.SetValue(u"DocumentTranslation", u"ReplaceAsteriskWith", asterisk);
		// A bracket may end behind its paragraph, which stays all the same.
		EXPECT_EQ(Translate(u"#[One {two three}]. * [Four five|]. [Six {seven eight}].|"),
		          "eerht owt enO. evif| ruoF. thgie neves xiS.|");
	}
	EXPECT_THROW(Translate(u"#[one|"), CParserException);
}

// --- Archives

TEST_F(EngineTextPage, ComesWholeOutOfAnArchiveOrNotAtAll)
{
	const CSemanticDictionary& dictionary = context.Source().Dictionary.Get();
	const CPtr<ITextDocument> document = MakeDocument(u"One two. Three.|Four.|");
	const auto page = MakePage(document);
	CBackwardTranslator translator;
	translator.Translate(*page);
	// A place without a sentence has to come through the archive as well.
	page->Sentences[1].reset();
	page->ProperNames = {{u"Two", 4, 7}};

	// One function both stores and loads, since names and sentences have to be read in the order
	// in which they were written.
	const auto serializeResults = [](CEngineTextPage& results, CArchive& archive) {
		results.SerializeProperNames(archive);
		results.SerializeSentences(archive);
	};
	CMemoryBlobFile pageFile, resultFile;
	{
		CArchive pageArchive(pageFile, TArchiveDirection::Storing), archive(resultFile, TArchiveDirection::Storing);
		page->Serialize(pageArchive, dictionary);
		serializeResults(*page, archive);
		pageArchive.Close();
		archive.Close();
	}

	CEngineTextPage copy;
	// Storing has moved both files forward, so loading has to begin at the front again.
	pageFile.Seek(0, TSeekFrom::Begin);
	resultFile.Seek(0, TSeekFrom::Begin);
	CArchive pageArchive(pageFile, TArchiveDirection::Loading), archive(resultFile, TArchiveDirection::Loading);
	copy.Serialize(pageArchive, dictionary);
	serializeResults(copy, archive);
	EXPECT_EQ(copy.Text.Text, page->Text.Text);
	ASSERT_EQ(copy.Sentences.size(), 3);
	EXPECT_EQ(copy.Sentences[1], nullptr);
	EXPECT_EQ(copy.Sentences[2]->GetTargetText(), u"ruoF.");
	EXPECT_EQ(copy.ProperNames[0].Name, u"Two");

	// Any change is noticed, or does no harm.
	int refused = 0;
	const auto damage = [&](const CMemoryBlobFile& file, const std::function<void(CArchive&)>& load) {
		const std::vector<std::byte>& bytes = file.Blob()->Bytes;
		for (std::size_t i = 0; i < bytes.size(); ++i) {
			// Four trials for each byte: 0x00 flips nothing and stands for cutting the file off in
			// front of the byte, while the others flip its lowest bit, its highest bit or all
			// eight.
			for (const int change : {0x00, 0x01, 0x80, 0xFF}) {
				CMemoryBlobFile damaged(MakeObject<CMemoryBlob>(bytes));
				damaged.Blob()->Bytes[i] ^= static_cast<std::byte>(change);
				if (change == 0)
					damaged.Blob()->Bytes.resize(i);
				CArchive damagedArchive(damaged, TArchiveDirection::Loading);
				SCOPED_TRACE(i);
				load(damagedArchive);
			}
		}
	};
	damage(pageFile, [&](CArchive& damaged) {
		CEngineTextPage loaded;
		try {
			loaded.Serialize(damaged, dictionary);
		} catch (const CException&) { // it may name another dictionary
			++refused;
			// A load that fails must not leave half a page behind.
			EXPECT_TRUE(loaded.Offset == -1 && loaded.Text.Text.empty());
		}
	});
	damage(resultFile, [&](CArchive& damaged) {
		pair = MakePair(document);
		const CPageSet pages = BuildPagesOfParallelDocument(*pair);
		// This sentence is there before the load, and a refused load has to leave it as the only
		// one.
		pages[0]->AddSentence(makeStructure(0, 8), nullptr);
		try {
			serializeResults(*pages[0], damaged);
		} catch (const CCheckException& error) {
			++refused;
			// Other kinds of exception aren't caught here and fail the test.
			EXPECT_EQ(error.Error(), ERR_BAD_ARCHIVE);
			EXPECT_EQ(pages[0]->Sentences.size(), 1);
		}
		// Whether the results were loaded or refused, the page has to be able to write.
		EXPECT_NO_THROW(pages[0]->WriteResults(*GetTarget().GetBegin(), false));
	});
	// Without this the loops would also pass if no damage were ever noticed.
	EXPECT_GT(refused, 1000);
}
