/*
 * Checks translation and its updates on random documents, one seed after another. The update tests
 * translate a source, edit one or both sides in rounds, hand the changed fragments to
 * UpdateDocument and then check what must hold, such as a sound translation and the survival of
 * work that needed no change. Sentences are recognised by the address of their attribute object,
 * which source and target share, so the same address before and after an update means that the
 * sentence was not translated again.
 */
#include "services/translation/RandomDocument.h"
#include "services/translation/TranslatedDocument.h"
#include "support/Morphology.h"

using namespace Text;

TEST(DocumentPages, TranslateAnyDocument)
{
	const CTranslationContext context;
	for (unsigned seed = 0; seed < 200; ++seed) {
		SCOPED_TRACE(seed);
		const CPtr<ITextDocument> source = CRandomEditor(seed).MakeDocument();
		const std::string text = GetText(*source);
		const CPtr<IParallelDocument> pair = MakePair(source);
		TranslateDocument(*pair);
		EXPECT_EQ(GetText(*source), text);
		ASSERT_NO_FATAL_FAILURE(ExpectSoundTranslation(*pair));
	}
}

// --- Updates

namespace {

// Finds what has to be translated again: the gaps between sentences that nobody has touched.
class CChangeFinder {
public:
	CArray<CUpdateFragment> Fragments;
	// Held by CPtr, so an object stays alive through the update and its address cannot be taken by
	// a new sentence meanwhile.
	CArray<CPtr<IObject>> UnchangedSentences;

	explicit CChangeFinder(const IParallelDocument& pair)
		: source(pair.GetDocument(DS_Source)), target(pair.GetDocument(DS_Target))
	{
		addTree(source->GetRootBlock(), target->GetRootBlock());
		// Further trees are paired by index. A tree past the target's count, such as a note just
		// added to the source, gets a null translation, and addTree then uses the empty range at
		// the target's end.
		for (int i = 0; i < source->GetFurtherBlockTreeCount(); ++i)
			addTree(source->GetFurtherBlockTree(i),
			        i < target->GetFurtherBlockTreeCount() ? target->GetFurtherBlockTree(i) : nullptr);
	}

private:
	const CPtr<ITextDocument> source;
	const CPtr<ITextDocument> target;

	void addTree(const CPtr<IBlock>& tree, const CPtr<IBlock>& translation)
	{
		const CPtr<ITextRange> range = tree->GetRange();
		const CPtr<ITextRange> translatedRange =
			translation ? translation->GetRange() : target->GetRange(*target->GetEnd(), *target->GetEnd());
		CParallelPosition last = {range->GetBegin(), translatedRange->GetBegin(), tree, translation};
		for (const CAttributeOccurrence& sentence :
		     source->GetOccurrences(TextAttributes::SentenceInText, *range->GetBegin(), *range->GetEnd())) {
			// The search starts where the last kept translation ended, so kept pairs stand in the
			// same order on both sides.
			const CPtr<ITextRange> translated =
				target->FindAttribute(TextAttributes::SentenceInText, *last.Target, sentence.Object.Get());
			const auto& link = TextAttributes::As<TextAttributes::ISentenceInText>(sentence.Object);
			const auto begin = source->GetPosition(sentence.Begin), end = source->GetPosition(sentence.End);
			// A sentence is kept only if its translation is found, both texts are still those its
			// link knows, and the blocks are parallel. Otherwise last stays put and the sentence
			// falls into the next gap: with A, B, C and B edited, one gap runs from the end of A
			// to the begin of C.
			if (!translated || !link.HasText(DS_Source, *begin, *end) ||
			    !link.HasText(DS_Target, *translated->GetBegin(), *translated->GetEnd()) ||
			    !AreParallelBlocks(begin->GetBlock(), translated->GetBegin()->GetBlock()))
				continue;
			CParallelPosition next = {begin, translated->GetBegin(), begin->GetBlock(),
			                          translated->GetBegin()->GetBlock()};
			// The gap must be added before last moves on, since it ends where this sentence
			// begins. After that last takes the ends of the sentence but keeps the blocks of its
			// begin.
			addGap(last, next);
			last = next;
			last.Source = end;
			last.Target = translated->GetEnd();
			UnchangedSentences.push_back(sentence.Object);
		}
		addGap(last, {range->GetEnd(), translatedRange->GetEnd(), tree, translation});
	}

	void addGap(const CParallelPosition& begin, const CParallelPosition& end)
	{
		const std::string gap = GetText(*source, begin.Source->GetOffset(), end.Source->GetOffset());
		// Sentences found inside a gap are those that addTree refused, so the gap needs work even
		// if both sides read alike. Without one, a gap is passed over when the texts are equal and
		// have no '|', as with a single space between two sentences on both sides.
		const bool hasOldSentence =
			!source->GetOccurrences(TextAttributes::SentenceInText, *begin.Source, *end.Source).empty();
		if (hasOldSentence || gap.find('|') != gap.npos ||
		    gap != GetText(*target, begin.Target->GetOffset(), end.Target->GetOffset()))
			Fragments.push_back({begin, end, BuildPagesOfRange(source, *begin.Source, *end.Source)});
	}
};

} // namespace

// The host has cut the documents into sections.
static void beginSections(IParallelDocument& pair, CRandomEditor& editor)
{
	const CPtr<ITextDocument> source = pair.GetDocument(DS_Source), target = pair.GetDocument(DS_Target);
	// Occurrences are paired by index, so this must run right after TranslateDocument, before an
	// edit can add or remove a sentence on one side.
	const auto sentences = GetAllOccurrences(*source, TextAttributes::SentenceInText);
	const auto translations = GetAllOccurrences(*target, TextAttributes::SentenceInText);
	for (std::size_t i = editor.Choose(10); i < sentences.size(); i += 1 + editor.Choose(10))
		pair.BeginSection(*source->GetPosition(sentences[i].Begin), *target->GetPosition(translations[i].Begin));
}

// Both sides are edited, several times.
TEST(TargetStructureUpdate, FollowsAnyEdit)
{
	const CTranslationContext context;
	for (unsigned seed = 0; seed < 100; ++seed) {
		SCOPED_TRACE(seed);
		CRandomEditor editor(seed);
		const CPtr<ITextDocument> source = editor.MakeDocument();
		const CPtr<IParallelDocument> pair = MakePair(source);
		TranslateDocument(*pair);
		if (seed % 2 == 0)
			beginSections(*pair, editor);
		for (int round = 0; round < 3; ++round) {
			SCOPED_TRACE(round);
			for (int i = editor.Choose(4); i > 0; --i)
				editor.EditSource(*source);
			for (int i = editor.Choose(3); i > 0; --i)
				editor.Edit(*pair->GetDocument(DS_Target));

			const std::string text = GetText(*source);
			const CChangeFinder changes(*pair);
			ASSERT_NO_FATAL_FAILURE(UpdateDocument(*pair, changes.Fragments));
			EXPECT_EQ(GetText(*source), text);
			ASSERT_NO_FATAL_FAILURE(ExpectSoundTranslation(*pair));
			std::set<const IObject*> sentences;
			for (const CAttributeOccurrence& sentence : GetAllOccurrences(*source, TextAttributes::SentenceInText))
				sentences.insert(sentence.Object.Get());
			for (const CPtr<IObject>& sentence : changes.UnchangedSentences)
				ASSERT_TRUE(sentences.contains(sentence.Get())) << "translated again without need";
		}
	}
}

static std::string translateAnew(const ITextDocument& source)
{
	const CPtr<IParallelDocument> pair = MakePair(QueryInterface<ITextDocument>(DuplicateObject(source)));
	TranslateDocument(*pair);
	return GetText(*pair->GetDocument(DS_Target));
}

static void expectSameText(const std::string& text, const std::string& expected)
{
	// The first difference is at most the length of the shorter text, so both substr calls stay in
	// range. A difference at 100 shows bytes 60 to 139; one at 10 shows 0 to 79.
	const auto place = std::ranges::mismatch(text, expected).in1 - text.begin();
	const auto begin = std::max<std::ptrdiff_t>(place - 40, 0);
	ASSERT_TRUE(text == expected) << "at " << place << "\n"
								  << text.substr(begin, 80) << "\n"
								  << expected.substr(begin, 80);
}

// The sentences of each paragraph, with its text.
using CParagraphs = std::map<std::string, std::set<const IObject*>>;
static CParagraphs getParagraphs(const ITextDocument& document)
{
	CParagraphs paragraphs;
	for (int offset = 0; offset < document.GetLength();) {
		const CPtr<ITextRange> range = document.GetPosition(offset)->GetBlock()->GetRange();
		const CPtr<IObject> block =
			document.GetPosition(offset)->GetBlock()->GetAttribute(CParallelBlockAttribute::Name);
		std::set<const IObject*> sentences;
		for (const auto& sentence :
		     document.GetOccurrences(TextAttributes::SentenceInText, *range->GetBegin(), *range->GetEnd()))
			sentences.insert(sentence.Object.Get());
		// The key joins the text with the address of the block's attribute, so equal texts under
		// different attributes stay apart and an edited paragraph gets a new key. Blocks without
		// the attribute are left out.
		if (block)
			paragraphs[GetText(*range) + std::to_string(std::uintptr_t(block.Get()))] = std::move(sentences);
		offset = range->GetEnd()->GetOffset();
	}
	return paragraphs;
}

TEST(DocumentUpdatesFinder, FindsAnyEditOfTheSource)
{
	const CTranslationContext context;
	for (unsigned seed = 0; seed < 200; ++seed) {
		SCOPED_TRACE(seed);
		CRandomEditor editor(seed);
		const CPtr<ITextDocument> source = editor.MakeDocument();
		const CPtr<IParallelDocument> pair = MakePair(source);
		TranslateDocument(*pair);
		// Nothing has been edited yet, so the finder must report nothing.
		EXPECT_TRUE(CDocumentUpdatesFinder(pair, nullptr).FindUpdates({}).empty());
		for (int round = 0; round < 3; ++round) {
			SCOPED_TRACE(round);
			const CParagraphs before = getParagraphs(*source);
			for (int i = editor.Choose(4); i > 0; --i)
				editor.EditSource(*source);
			// What was cut out of a sentence may leave the same text behind.
			std::set<const IObject*> cutSentences;
			for (const CAttributeOccurrence& sentence : GetAllOccurrences(*source, TextAttributes::SentenceInText)) {
				if (GetText(*source, sentence.Begin, sentence.End).find('|') != std::string::npos)
					cutSentences.insert(sentence.Object.Get());
			}
			CParagraphs untouched = getParagraphs(*source);
			// Leaves the paragraphs that the edits did not reach: the same key and the same
			// sentence objects as before, and no sentence with '|' in its text. This must be
			// worked out before the update, which can replace sentences.
			std::erase_if(untouched, [&](const auto& paragraph) {
				const auto& [text, sentences] = paragraph;
				const auto old = before.find(text);
				return old == before.end() || old->second != sentences ||
				       std::ranges::any_of(sentences, [&](auto sentence) { return cutSentences.contains(sentence); });
			});
			ASSERT_NO_FATAL_FAILURE(UpdateDocument(*pair, CDocumentUpdatesFinder(pair, nullptr).FindUpdates({})));
			ASSERT_NO_FATAL_FAILURE(ExpectSoundTranslation(*pair));
			if (source->GetLength() < 4000) { // longer texts may be cut inside a sentence
				// Only the source was edited, so the updated target must read as if the whole
				// source had been translated afresh.
				ASSERT_NO_FATAL_FAILURE(expectSameText(GetText(*pair->GetDocument(DS_Target)), translateAnew(*source)));
			}
			// An untouched paragraph whose key is still found after the update must have the very
			// same sentence objects; one whose key is gone is not compared.
			for (const auto& [paragraph, sentences] : getParagraphs(*source)) {
				ASSERT_TRUE(!untouched.contains(paragraph) || untouched.at(paragraph) == sentences)
					<< "translated again without need: " << paragraph;
			}
		}
	}
}

// --- What the user writes

namespace {

// Keeps all texts that it gets.
class CTestMemory : public TMEngine::ITMBase {
public:
	// The last segment of each added unit, one to a line, so a test can search it for words that
	// left the document.
	std::string Translations;

	int GetUnitCount() const override { return 0; }
	CPtr<TMEngine::ITMUnit> CreateUnit() const override { return MakeObject<CUnit>(); }
	void AddUnits(std::span<const CPtr<TMEngine::ITMUnit>> units) override
	{
		for (const auto& unit : units)
			Translations += Utf8Str(unit->GetSegments().back().Text) + "\n";
	}
	// Offers no match, so what is stored here never comes back as a translation.
	CArray<CPtr<TMEngine::ITMMatch>> FindMatches(const TMEngine::CSegment&, std::uint16_t, int) const override
	{
		return {};
	}
	void Export(std::u16string_view) const override {}
	void Import(std::u16string_view) override {}

private:
	struct CUnit : TMEngine::ITMUnit {
		CArray<TMEngine::CSegment> Segments;

		void AddSegment(TMEngine::CSegment segment) override { Segments.push_back(std::move(segment)); }
		std::span<const TMEngine::CSegment> GetSegments() const override { return Segments; }
	};
};

// Types words that stand nowhere else: into translations, between them, as paragraphs.
class CTypist {
public:
	explicit CTypist(CRandomEditor& editor) : editor(editor) {}

	void Type(ITextDocument& document)
	{
		static constexpr std::u16string_view ends[] = {u"", u" ", u". ", u"\u2029"};
		if (document.GetLength() == 0)
			return;
		const CPtr<ITextPosition> place = document.GetPosition(editor.Choose(document.GetLength()));
		// The count runs on through all rounds, so each word is new. The closing q keeps words
		// apart in a search: q1q is not found in q12q.
		const CUnicodeString word = u"q" + UnicodeStr(++count) + u"q";
		document.ReplaceText(*place, *place, word + ends[editor.Choose(std::size(ends))]);
	}
	std::vector<std::string> FindWords(const ITextDocument& document) const
	{
		const std::string text = GetText(document);
		std::vector<std::string> words;
		for (int i = 1; i <= count; ++i) {
			// A word that a later one was typed into is no longer whole and is not listed.
			if (const std::string word = "q" + std::to_string(i) + "q"; text.find(word) != text.npos)
				words.push_back(word);
		}
		return words;
	}

private:
	CRandomEditor& editor;
	int count = 0;
};

// Translations that were rewritten while their source stayed where it was, by their attributes.
std::map<const IObject*, std::string> findRewrittenSentences(const IParallelDocument& pair)
{
	const CPtr<ITextDocument> source = pair.GetDocument(DS_Source), target = pair.GetDocument(DS_Target);
	std::map<const IObject*, std::string> rewritten;
	for (const CAttributeOccurrence& sentence : GetAllOccurrences(*source, TextAttributes::SentenceInText)) {
		const auto& link = TextAttributes::As<TextAttributes::ISentenceInText>(sentence.Object);
		const CPtr<ITextPosition> begin = source->GetPosition(sentence.Begin), end = source->GetPosition(sentence.End);
		const CPtr<ITextRange> translation =
			target->FindAttribute(TextAttributes::SentenceInText, *target->GetBegin(), sentence.Object.Get());
		if (!translation || !link.HasText(DS_Source, *begin, *end))
			continue;
		const std::string text = GetText(*translation);
		// The link still knows the source text but no longer the target text, which means that the
		// translation alone was changed.
		if (!link.HasText(DS_Target, *translation->GetBegin(), *translation->GetEnd()) && text.find('|') == text.npos &&
		    AreParallelBlocks(begin->GetBlock(), translation->GetBegin()->GetBlock()))
			rewritten[sentence.Object.Get()] = text;
	}
	return rewritten;
}

} // namespace

// It is still in the document, or in the memory; and in the document as long as its source stays.
TEST(DocumentUpdatesFinder, LosesNothingThatTheUserHasWritten)
{
	LoadLanguage(English);
	CEngineContext context;
	const CEngineContextScope scope(context);
	context.SetLanguages(English, Russian);
	context.Profile.SetRequestedMode(SembraEngine::AM_Normal);
	context.LoadSettings({});
	for (unsigned seed = 0; seed < 100; ++seed) {
		SCOPED_TRACE(seed);
		CRandomEditor editor(seed);
		const CPtr<ITextDocument> source = editor.MakeDocument();
		const CPtr<IParallelDocument> pair = MakePair(source);
		TranslateDocument(*pair);
		const CPtr<ITextDocument> target = pair->GetDocument(DS_Target);
		// Odd seeds get a null memory; then lost words are accepted, but the check of rewritten
		// sentences still runs.
		const auto memory = seed % 2 == 0 ? MakeObject<CTestMemory>() : CPtr<CTestMemory>();
		CTypist user(editor);
		for (int round = 0; round < 3; ++round) {
			SCOPED_TRACE(round);
			for (int i = editor.Choose(4); i > 0; --i)
				editor.EditSource(*source);
			for (int i = editor.Choose(6); i > 0; --i)
				user.Type(*target);
			const std::vector<std::string> words = user.FindWords(*target);
			const auto rewritten = findRewrittenSentences(*pair);
			ASSERT_NO_FATAL_FAILURE(UpdateDocument(*pair, CDocumentUpdatesFinder(pair, memory).FindUpdates({})));
			const std::string text = GetText(*target);
			for (const std::string& word : words) {
				ASSERT_TRUE(!memory || text.find(word) != text.npos || memory->Translations.find(word) != text.npos)
					<< word;
			}
			// Where the attribute of a rewritten sentence is still in the target, its text must be
			// exactly what the user left.
			for (const CAttributeOccurrence& sentence : GetAllOccurrences(*target, TextAttributes::SentenceInText)) {
				const auto kept = rewritten.find(sentence.Object.Get());
				ASSERT_TRUE(kept == rewritten.end() || kept->second == GetText(*target, sentence.Begin, sentence.End));
			}
		}
	}
}
