/*
 * Builds the lexical part of a semantic sentence out of an analysed text and checks its text, gaps
 * and punctuators. The fixture fills a lexical structure by hand; MakeSentence gives a converter
 * the wanted range and the logical positions, and InitFromAnalysedText uses it to turn positions
 * of the whole text into positions of the sentence. One test puts markup between the two kinds of
 * positions, another lets the sentence outlive the heap that was current when it was made.
 */
#include "base/HeapManager.h"
#include "base/ObjectRegistry.h"
#include "context/TextMarkup.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "lexical/graph/LexicalStructure.h"
#include "results/sentence/SemanticSentenceCoordsConverter.h"
#include "results/sentence/SemanticSentenceImpl.h"
#include "support/Languages.h"

using namespace SembraEngine;

namespace {

// Bit n of a segment's mask stands for punctuator number n, here 3 and 0.
constexpr std::uint32_t Comma = 1 << 3, Space = 1 << 0;

// "Xyz. cat, dog" from position 10 on, where the second sentence is wanted.
class SentenceLexicalPart : public testing::Test {
protected:
	static constexpr int Begin = 10, Second = 15, End = 23;
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(English);
	CLexicalStructure structure{Begin, CEngineTextWithFormatting(u"Xyz. cat, dog"), English};
	CTextPositionMap positionMap;
	// Each is a gap with its begin, its end and whether it is composite. The begin and the end of
	// the whole text are empty gaps.
	const CLogicalPosition positions[4] = {{10, 10, false}, {13, 15, false}, {18, 20, true}, {23, 23, false}};

	SentenceLexicalPart()
	{
		add(TLexicalSegmentKind::Word, 10, 13, u"xyz");
		add(TLexicalSegmentKind::Punctuator, 13, 14);
		add(TLexicalSegmentKind::Space, 14, 15, {}, Space);
		add(TLexicalSegmentKind::Word, 15, 18, u"cat");
		add(TLexicalSegmentKind::Punctuator, 18, 19, {}, Comma | Space);
		add(TLexicalSegmentKind::Punctuator, 18, 21, {}, Comma); // too long
		add(TLexicalSegmentKind::Space, 19, 20, {}, Space);
		add(TLexicalSegmentKind::Word, 20, 23, u"dog");
	}
	void add(TLexicalSegmentKind kind, int begin, int end, std::u16string_view lemma = {},
	         std::uint32_t punctuators = 0)
	{
		auto segment = std::make_unique<CLexicalSegment>(kind, begin, end);
		segment->Lemma = lemma;
		segment->Punctuators = punctuators;
		// Nothing is found for "xyz", which is what keeps a sentence with it from being ready for
		// compilation.
		dictionary->FindLexemesByText(lemma, segment->Lexemes);
		structure.AddSegment(std::move(segment));
	}
	CPtr<CSemanticSentenceImpl> MakeSentence(int begin, int end) const
	{
		const CSemanticSentenceCoordsConverter converter(begin, end - begin, positionMap, positions);
		const CPtr<CSemanticSentenceImpl> sentence = MakeObject<CSemanticSentenceImpl>();
		sentence->InitFromAnalysedText(structure, structure.GetText(), Begin, converter, ST_SemanticTree);
		return sentence;
	}
};

TEST_F(SentenceLexicalPart, WordsOfTheAnalysedText)
{
	const CPtr<CSemanticSentenceImpl> sentence = MakeSentence(Second, End);
	EXPECT_EQ(sentence->GetText(), u"cat, dog");
	EXPECT_EQ(sentence->GetLanguage(), English);
	EXPECT_EQ(sentence->GetSentenceType(), ST_SemanticTree);
	EXPECT_TRUE(sentence->AreAllWordsReadyForCompilation());
	// Of the gaps 13-15, 18-20 and 23-23 the first lies before 15 and shrinks to 0-0.
	ASSERT_EQ(sentence->GetLogCoordsCount(), 3);
	EXPECT_EQ(sentence->GetLogCoord(0).Begin, 0) << "cut off at the begin of the sentence";
	EXPECT_EQ(sentence->GetLogCoord(0).End, 0);
	const CSemanticLogCoord& gap = sentence->GetLogCoord(1);
	EXPECT_EQ(gap.Begin, 3);
	EXPECT_EQ(gap.End, 5);
	EXPECT_TRUE(gap.IsComposite);
	// The mask of the comma gives the numbers 0 and 3 at 0-1, counted from the gap's begin, and
	// the space gives 0 at 1-2. The segment 18-21 reaches beyond the gap and is left out.
	const CSemanticLogCoord::CPunctuator punctuators[] = {{0, 0, 1}, {3, 0, 1}, {0, 1, 2}};
	EXPECT_TRUE(std::ranges::equal(gap.Punctuators, punctuators));

	sentence->MarkApprovedWordBegin(5);
	EXPECT_TRUE(sentence->GetLogCoord(1).IsBeginOfApprovedWord) << "the word that ends there";
	// Position 1 is inside "cat" and 9 is behind the text of 8 characters, so no gap ends there.
	EXPECT_THROW(sentence->MarkApprovedWordBegin(1), CInternalException);
	EXPECT_THROW(sentence->MarkApprovedWordBegin(9), CInternalException);

	EXPECT_FALSE(MakeSentence(Begin, End)->AreAllWordsReadyForCompilation()) << "nobody knows \"xyz\"";
	EXPECT_THROW(MakeSentence(Begin, 12), CInternalException) << "inside a word";
}

TEST_F(SentenceLexicalPart, MarkupThatTheAnalysisDidNotSee)
{
	const std::u16string_view document = u"Xyz. <b>cat</b>, dog";
	positionMap = CTextPositionMap(Begin, static_cast<int>(document.size()) + 1);
	// Takes out the two tags at 15-18 and 21-25. The analysed position 15 then becomes 18 in the
	// document and 18 becomes 25, which is 7 from the sentence's begin.
	positionMap.RemoveRanges({{15, 18}, {21, 25}});
	const CSemanticSentenceCoordsConverter converter(Second, End - Second, positionMap, positions);
	const CPtr<CSemanticSentenceImpl> sentence = MakeObject<CSemanticSentenceImpl>();
	sentence->InitFromAnalysedText(structure, document, Begin, converter, ST_Lexical);
	EXPECT_EQ(sentence->GetText(), u"cat</b>, dog");
	EXPECT_EQ(sentence->GetLogCoord(1).Begin, 7);
	EXPECT_EQ(sentence->GetLogCoord(1).End, 9);
	// -1 passes unchanged, while 10 is a real position before the sentence and is refused.
	EXPECT_EQ(converter.ConvertBegin(-1), -1);
	EXPECT_THROW(converter.ConvertBegin(Begin), CInternalException);
}

TEST_F(SentenceLexicalPart, OutlivesTheHeapOfItsAnalysis)
{
	const CPtr<ISemanticSentence> empty = CreateObject<ISemanticSentence>(u"SembraEngine.SemanticSentence");
	// The empty sentence reports memory that other sentences take as well, so it can tell whether
	// the one below gives all of it back.
	const std::size_t memoryBefore = empty->GetAllocatedMemory();
	CPtr<CSemanticSentenceImpl> sentence;
	{
		CHeapManager heap;
		const CMemoryManagerSwitcher inHeap(&heap);
		sentence = MakeSentence(Second, End);
		sentence->CreateGuid();
		CSemanticConstituentImpl& constituent = sentence->CreateConstituent();
		constituent.Core = &sentence->CreateCore();
		constituent.Core->Text = u"a text that doesn't fit into the object itself";
		constituent.StructureNumbers.Add(1000);
		// The sentence and its parts took nothing from the current heap, so they stay valid when
		// it is gone.
		EXPECT_EQ(heap.AllocatedSize(), 0);
	}
	EXPECT_EQ(sentence->GetGuid().size(), 38);
	EXPECT_EQ(sentence->GetConstituent(0).GetFirstStructureNumber(), 1000);
	EXPECT_GT(empty->GetAllocatedMemory(), memoryBefore);
	sentence = nullptr;
	EXPECT_EQ(empty->GetAllocatedMemory(), memoryBefore);
}

} // namespace
