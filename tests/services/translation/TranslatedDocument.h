/*
 * Translates documents without the real engine and checks the result, for tests of pages, parallel
 * blocks and updates. A fake translator turns each sentence of a page into target words that any
 * reader can predict, and the page writes them into the target document. A test makes a pair,
 * translates it as a whole, may edit the source and update the changed fragments, and then runs
 * the checks. These compare the two sides through the attribute objects that source and target
 * share. The checks of blocks and sentences hold for any translator, but the one of words relies
 * on the reversed spelling.
 */
#pragma once

#include "context/AnalysisStatistics.h"
#include "context/EngineContext.h"
#include "modules/letters/Letters.h"
#include "services/translation/DocumentUpdatesFinder.h"
#include "services/translation/ParallelBlocks.h"
#include "support/LanguagePair.h"
#include "text/DocumentView.h"

#include <random>

// The current engine context, for English and Russian without a word.
class CTranslationContext {
public:
	CTranslationContext()
	{
		languages.Write();
		Context.SetLanguages(English, Russian);
		Context.LoadSettings({});
	}

	CEngineContext Context;

private:
	CLanguagePair languages;
	// Stands last, so the scope ends before the context that it refers to is destroyed.
	const CEngineContextScope scope{Context};
};

// In place of the engine: sentences end with a full stop, and the words of their translations stand in reverse order,
// spelt backwards. Every word offers a variant.
class CBackwardTranslator {
public:
	// Turns round UTF-16 units, so "cat" becomes "tac". ExpectLinkedWords counts on this spelling.
	static std::u16string TranslateWord(std::u16string_view word) { return {word.rbegin(), word.rend()}; }

	void Translate(CEngineTextPage& page)
	{
		const std::u16string text(page.Text.Text);
		// The object replacement character counts as a gap like a space, so it never begins or
		// ends a sentence.
		const auto isBetween = [&](std::size_t i) { return IsUnicodeSpace(text[i]) || text[i] == u'\uFFFC'; };
		for (std::size_t begin = 0, end = 0; begin < text.size(); begin = end) {
			while (begin < text.size() && isBetween(begin))
				++begin;
			// A missing stop or separator gives npos, and the size of the text then wins. The
			// separator itself has to count as a space: if the loop above didn't step over it, the
			// next round would find it again at its beginning and never move on.
			end = std::min({text.find(u'.', begin), text.find(Text::ParagraphSeparator, begin), text.size()});
			if (end < text.size() && text[end] == u'.')
				++end;
			// Without a full stop, spaces may be left before the paragraph's end. They belong to
			// the gap and not to the sentence.
			std::size_t last = end;
			while (last > begin && isBetween(last - 1))
				--last;
			if (begin < last)
				page.AddSentence(TranslateSentence(text, static_cast<int>(begin), static_cast<int>(last), page.Offset),
				                 addStatistics());
		}
	}

	// Walks from the end to the beginning, which puts the words in reverse order. With "The cat."
	// at offset 10, the structure covers 10-18, "tac" comes from 14-17, "ehT" from 10-13 and the
	// stop from 17-18, so the translation reads "tac ehT.".
	static CTargetLexicalStructure TranslateSentence(std::u16string_view text, int begin, int end, int offset)
	{
		CTargetLexicalStructure structure;
		structure.SourceBegin = offset + begin;
		structure.SourceEnd = offset + end;
		structure.IsCorrectlyAnalyzed = structure.IsCorrectlySynthesized = true;
		for (int wordEnd = end; wordEnd > begin;) {
			int wordBegin = wordEnd;
			while (wordBegin > begin && LettersSets::Letters.Contains(text[wordBegin - 1]))
				--wordBegin;
			// No letter stands before this place. The sign is stepped over without a segment, so a
			// comma inside a sentence is missing from its translation.
			if (wordBegin == wordEnd) {
				--wordEnd;
				continue;
			}
			// The space goes before each word but the first. It has no place in the source, as the
			// words around it have changed sides.
			if (!structure.Segments.empty())
				structure.Segments.emplace_back(std::make_unique<CTargetPunctuator>())->Text = u" ";
			auto word = std::make_unique<CTargetWord>();
			word->SourceBeginTextPos = offset + wordBegin;
			word->SourceEndTextPos = offset + wordEnd;
			word->SourceText = text.substr(wordBegin, wordEnd - wordBegin);
			word->Text = TranslateWord(word->SourceText);
			word->TranslationVariants.push_back({u"variant", u"class", 7});
			structure.Segments.push_back(std::move(word));
			wordEnd = wordBegin;
		}
		// Added after the loop, so the stop ends the sentence on both sides although the words are
		// turned round.
		if (end > begin && text[end - 1] == u'.') {
			auto stop = std::make_unique<CTargetPunctuator>();
			stop->SourceBeginTextPos = offset + end - 1;
			stop->SourceEndTextPos = offset + end;
			stop->ShouldCopySourceText = true;
			structure.Segments.push_back(std::move(stop));
		}
		return structure;
	}

private:
	// A deque, because the pages are given pointers to its elements: adding at the end of a deque
	// leaves the others where they are, while a growing vector would move them.
	std::deque<CSentenceAnalysisStatistics> statistics;

	const CSentenceAnalysisStatistics* addStatistics() { return &statistics.emplace_back(CSentenceRange()); }
};

inline CPtr<Text::IParallelDocument> MakePair(const CPtr<Text::ITextDocument>& source)
{
	const auto pair = CreateObject<Text::IParallelDocument>(u"Sembra.Text.ParallelDocument");
	pair->SetDocument(Text::DS_Source, source);
	return pair;
}

// Writes the pages one after the other; answers where their translation ends.
inline CPtr<Text::ITextPosition> TranslatePages(const CPageSet& pages, CPtr<Text::ITextPosition> target, bool isUpdate)
{
	CBackwardTranslator translator; // keeps what the pages refer to
	for (const CPtr<CEngineTextPage>& page : pages) {
		translator.Translate(*page);
		// The end of one page is where the next one is written, so the pages have to come in the
		// order of the text.
		target = page->WriteResults(*target, isUpdate);
	}
	return target;
}
inline void TranslateDocument(Text::IParallelDocument& pair)
{
	const CPageSet pages = BuildPagesOfParallelDocument(pair);
	const CPtr<Text::ITextPosition> end = TranslatePages(pages, pair.GetDocument(Text::DS_Target)->GetBegin(), false);
	// A place before the end would mean that some of the target was left behind the last page.
	EXPECT_TRUE(end->IsAtEnd());
}

inline void UpdateDocument(Text::IParallelDocument& pair, std::span<const CUpdateFragment> fragments)
{
	const CPtr<Text::ITextDocument> source = pair.GetDocument(Text::DS_Source);
	for (const auto& [begin, end, pages, contextBegin] : fragments) {
		const CPtr<Text::ITextPosition> place = UpdateTargetStructure(pair, begin, end);
		const int sourceBegin = begin.Source->GetOffset(), length = end.Source->GetOffset() - sourceBegin;
		// Before the new translation is written, the target has to hold the source text of the
		// fragment at this place, character for character.
		ASSERT_EQ(GetText(*source, sourceBegin, sourceBegin + length),
		          GetText(place->GetDocument(), place->GetOffset(), place->GetOffset() + length));
		TranslatePages(pages, place, true);
	}
	// Done once, after the last fragment has got its blocks.
	RenumberParallelBlocks(pair);
}

// --- What holds for every translated document

inline void ExpectSameBlocks(const CPtr<Text::IBlock>& source, const CPtr<Text::IBlock>& target)
{
	// A fatal failure leaves this call alone, so the recursion below has to pass it on explicitly.
	ASSERT_TRUE(ShareParallelBlockAttribute(*source, *target)) << Describe(source) << "\n" << Describe(target);
	const auto cell = QueryInterface<Text::ITableCell>(source), otherCell = QueryInterface<Text::ITableCell>(target);
	ASSERT_EQ(static_cast<bool>(cell), static_cast<bool>(otherCell));
	if (cell) {
		ASSERT_EQ(std::pair(cell->GetColumn(), cell->GetRow()), std::pair(otherCell->GetColumn(), otherCell->GetRow()));
	}
	CPtr<Text::IBlock> child = source->GetFirstChild(), otherChild = target->GetFirstChild();
	for (; child && otherChild; child = child->GetNextSibling()) {
		ASSERT_NO_FATAL_FAILURE(ExpectSameBlocks(child, otherChild));
		otherChild = otherChild->GetNextSibling();
	}
	// The loop ends as soon as one side has no more children; here both must have run out.
	ASSERT_TRUE(!child && !otherChild) << Describe(source) << "\n" << Describe(target);
}

inline CArray<Text::CAttributeOccurrence> GetAllOccurrences(const Text::ITextDocument& document,
                                                            std::u16string_view name)
{
	return document.GetOccurrences(name, *document.GetBegin(), *document.GetEnd());
}

// The sentences stand in the same order on both sides, and nothing but signs is left between them.
inline void ExpectSameSentences(const Text::ITextDocument& source, const Text::ITextDocument& target)
{
	const auto sentences = GetAllOccurrences(source, TextAttributes::SentenceInText);
	const auto translations = GetAllOccurrences(target, TextAttributes::SentenceInText);
	ASSERT_EQ(sentences.size(), translations.size());
	std::set<const IObject*> known;
	// Where the sentences before ended. Both begin at 0, so the first gap is whatever stands
	// before the first sentence.
	int sourceEnd = 0, targetEnd = 0;
	const auto expectSameGap = [&](int sourceBegin, int targetBegin) {
		const std::string gap = GetText(source, sourceEnd, sourceBegin);
		ASSERT_EQ(gap, GetText(target, targetEnd, targetBegin)) << "at " << sourceEnd << ", " << targetEnd;
		ASSERT_TRUE(std::ranges::none_of(gap, [](unsigned char c) { return std::isalpha(c); })) << gap;
	};
	for (std::size_t i = 0; i < sentences.size(); ++i) {
		const auto &sentence = sentences[i], &translation = translations[i];
		// The two sides are linked by sharing one object, and the set shows that no object serves
		// two sentences.
		ASSERT_EQ(sentence.Object, translation.Object) << GetText(source, sentence.Begin, sentence.End);
		ASSERT_TRUE(known.insert(sentence.Object.Get()).second);
		const auto& link = TextAttributes::As<TextAttributes::ISentenceInText>(sentence.Object);
		ASSERT_TRUE(
			link.HasText(Text::DS_Source, *source.GetPosition(sentence.Begin), *source.GetPosition(sentence.End)))
			<< GetText(source, sentence.Begin, sentence.End);
		ASSERT_TRUE(link.HasText(Text::DS_Target, *target.GetPosition(translation.Begin),
		                         *target.GetPosition(translation.End)));
		ASSERT_NO_FATAL_FAILURE(expectSameGap(sentence.Begin, translation.Begin));
		sourceEnd = sentence.End;
		targetEnd = translation.End;
	}
	// What follows the last sentence. Without any sentence, this compares the whole of both texts.
	expectSameGap(source.GetLength(), target.GetLength());
}

inline void ExpectLinkedWords(const Text::ITextDocument& source, const Text::ITextDocument& target)
{
	const auto words = GetAllOccurrences(source, TextAttributes::WordInParallelText);
	ASSERT_EQ(words.size(), GetAllOccurrences(target, TextAttributes::WordInParallelText).size());
	// Keyed by the shared object, because the words stand in another order in the target and can't
	// be compared by index.
	std::map<const IObject*, std::string> translations;
	for (const auto& word : GetAllOccurrences(target, TextAttributes::WordInParallelText))
		translations[word.Object.Get()] = GetText(target, word.Begin, word.End);
	for (const auto& word : words) {
		std::string text = GetText(source, word.Begin, word.End);
		// Turns round bytes and not characters, so the words of the source have to be plain ASCII.
		std::ranges::reverse(text);
		// A word without a partner finds an empty string in the map, which differs from its own
		// text and fails.
		ASSERT_EQ(translations[word.Object.Get()], text);
	}
}

inline void ExpectSoundTranslation(const Text::IParallelDocument& pair)
{
	const CPtr<Text::ITextDocument> source = pair.GetDocument(Text::DS_Source);
	const CPtr<Text::ITextDocument> target = pair.GetDocument(Text::DS_Target);
	ASSERT_NO_FATAL_FAILURE(ExpectSameBlocks(source->GetRootBlock(), target->GetRootBlock()));
	// The index below is used for both documents, so the counts have to agree first.
	ASSERT_EQ(source->GetFurtherBlockTreeCount(), target->GetFurtherBlockTreeCount());
	for (int i = 0; i < source->GetFurtherBlockTreeCount(); ++i)
		ASSERT_NO_FATAL_FAILURE(ExpectSameBlocks(source->GetFurtherBlockTree(i), target->GetFurtherBlockTree(i)));
	ASSERT_NO_FATAL_FAILURE(ExpectSameSentences(*source, *target));
	ASSERT_NO_FATAL_FAILURE(ExpectLinkedWords(*source, *target));
}
