#include "services/translation/DocumentUpdatesFinder.h"

#include "services/translation/RandomDocument.h"
#include "services/translation/TranslatedDocument.h"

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
	CArray<CPtr<IObject>> UnchangedSentences;

	explicit CChangeFinder(const IParallelDocument& pair)
		: source(pair.GetDocument(DS_Source)), target(pair.GetDocument(DS_Target))
	{
		addTree(*source->GetRootBlock(), target->GetRootBlock());
		for (int i = 0; i < source->GetFurtherBlockTreeCount(); ++i)
			addTree(*source->GetFurtherBlockTree(i),
			        i < target->GetFurtherBlockTreeCount() ? target->GetFurtherBlockTree(i) : nullptr);
	}

private:
	const CPtr<ITextDocument> source;
	const CPtr<ITextDocument> target;

	void addTree(const IBlock& tree, const CPtr<IBlock>& translation)
	{
		const CPtr<ITextRange> range = tree.GetRange();
		const CPtr<ITextRange> translatedRange =
			translation ? translation->GetRange() : target->GetRange(*target->GetEnd(), *target->GetEnd());
		CParallelPosition last = {range->GetBegin(), translatedRange->GetBegin(), nullptr, nullptr};
		for (const CAttributeOccurrence& sentence :
		     source->GetOccurrences(TextAttributes::SentenceInText, *range->GetBegin(), *range->GetEnd())) {
			const CPtr<ITextRange> translated =
				target->FindAttribute(TextAttributes::SentenceInText, *last.Target, sentence.Object.Get());
			const auto& link = TextAttributes::As<TextAttributes::ISentenceInText>(sentence.Object);
			const auto begin = source->GetPosition(sentence.Begin), end = source->GetPosition(sentence.End);
			if (!translated || !link.HasText(DS_Source, *begin, *end) ||
			    !link.HasText(DS_Target, *translated->GetBegin(), *translated->GetEnd()) ||
			    !AreParallelBlocks(begin->GetBlock(), translated->GetBegin()->GetBlock()))
				continue;
			CParallelPosition next = {begin, translated->GetBegin(), begin->GetBlock(),
			                          translated->GetBegin()->GetBlock()};
			addGap(last, next);
			last = next;
			last.Source = end;
			last.Target = translated->GetEnd();
			UnchangedSentences.push_back(sentence.Object);
		}
		addGap(last, {range->GetEnd(), translatedRange->GetEnd(), nullptr, nullptr});
	}

	void addGap(const CParallelPosition& begin, const CParallelPosition& end)
	{
		const std::string gap = GetText(*source, begin.Source->GetOffset(), end.Source->GetOffset());
		const bool hasOldSentence =
			!source->GetOccurrences(TextAttributes::SentenceInText, *begin.Source, *end.Source).empty();
		if (hasOldSentence || gap.find('|') != gap.npos ||
		    gap != GetText(*target, begin.Target->GetOffset(), end.Target->GetOffset()))
			Fragments.push_back({begin, end, BuildPagesOfRange(source, *begin.Source, *end.Source)});
	}
};

void update(IParallelDocument& pair, std::span<const CUpdateFragment> fragments)
{
	const CPtr<ITextDocument> source = pair.GetDocument(DS_Source);
	for (const auto& [begin, end, pages] : fragments | std::views::reverse) {
		const CPtr<ITextPosition> place = UpdateTargetStructure(pair, begin, end);
		const int sourceBegin = begin.Source->GetOffset(), length = end.Source->GetOffset() - sourceBegin;
		ASSERT_EQ(GetText(*source, sourceBegin, sourceBegin + length),
		          GetText(place->GetDocument(), place->GetOffset(), place->GetOffset() + length));
		TranslatePages(pages, place, true);
	}
	RenumberParallelBlocks(pair);
}

} // namespace

// The host has cut the documents into sections.
static void beginSections(IParallelDocument& pair, CRandomEditor& editor)
{
	const CPtr<ITextDocument> source = pair.GetDocument(DS_Source), target = pair.GetDocument(DS_Target);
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
			ASSERT_NO_FATAL_FAILURE(update(*pair, changes.Fragments));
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

TEST(DocumentUpdatesFinder, FindsAnyEditOfTheSource)
{
	const CTranslationContext context;
	for (unsigned seed = 0; seed < 100; ++seed) {
		SCOPED_TRACE(seed);
		CRandomEditor editor(seed);
		const CPtr<ITextDocument> source = editor.MakeDocument();
		const CPtr<IParallelDocument> pair = MakePair(source);
		TranslateDocument(*pair);
		EXPECT_TRUE(CDocumentUpdatesFinder(pair).FindUpdates({}).empty());
		for (int round = 0; round < 3; ++round) {
			SCOPED_TRACE(round);
			for (int i = editor.Choose(4); i > 0; --i)
				editor.EditSource(*source);
			ASSERT_NO_FATAL_FAILURE(update(*pair, CDocumentUpdatesFinder(pair).FindUpdates({})));
			ASSERT_NO_FATAL_FAILURE(ExpectSoundTranslation(*pair));
		}
	}
}
