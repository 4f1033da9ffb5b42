/*
 * Adds unknown words to the graph of a Japanese text in two ways that share one builder of
 * segments. The border model cuts the whole text into words with a part of speech, and rules take
 * runs of katakana and the stretches that no segment covers. The builder refuses a stretch that
 * already has a segment, so the earlier reading stays. Initialize has to run before
 * AddUnknownWords, which adds nothing while there is no processor.
 */
#include "lexical/analysis/JapaneseUnknownWords.h"

#include "context/EngineContext.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "lexical/sentences/WordBreakModules.h"
#include "modules/text/TextDocument.h"

// Not in the structure yet; none where the structure has a reading of just this text.
static CLexicalSegmentPtr createJapaneseUnknownWord(const CLexicalStructure& structure, int begin, int end,
                                                    const CSemanticDictionary* dictionary)
{
	if (structure.HasArc(begin, end))
		return nullptr;
	auto segment = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Emergency, begin, end);
	segment->Text = structure.GetText(begin, end);
	// The first character alone decides between unknown and foreign, whatever follows it. It also
	// means that begin must lie before end, as an empty text has no front.
	const bool isNative = Languages::GetAlphabet(structure.Language).Contains(segment->Text.front());
	segment->Lemma = isNative ? LexicalClassUnknownWord : LexicalClassForeignWord;
	segment->CaseTypes = CalculateCapitalizationTypes(segment->Text);
	segment->ClassifyingCaseTypes = {Morphology::WCT_Lower};
	if (dictionary != nullptr)
		dictionary->FindLexemePatternMatch(segment->Lemma, segment->Text, segment->Lexemes);
	return segment;
}

// --- By the border model

void CJapaneseUnknownWordGenerator::Initialize(std::uint16_t language)
{
	using namespace WordBreakNN;
	CEngineContext* const context = FindCurrentEngineContext();
	// On this way out the processor stays null, which is what AddUnknownWords tests before it
	// touches the module or the model.
	if (context == nullptr || language != GetJapaneseLcid() || !context->BoundaryModule().HasLoadedModel())
		return;
	const CSemanticDictionary& dictionary = context->GetDictionary(language);
	// The table is indexed by the part of speech that the model answers, so that
	// AddUnknownWordSegment can compare it with the grammemes of the dictionary.
	partsOfSpeech[POS_Noun] = dictionary.FindGrammemeByName(u"Noun");
	partsOfSpeech[POS_Adjective] = dictionary.FindGrammemeByName(u"Adjective");
	partsOfSpeech[POS_Adverb] = dictionary.FindGrammemeByName(u"Adverb");
	partsOfSpeech[POS_Verb] = dictionary.FindGrammemeByName(u"Verb");
	module = context->BoundaryModule().Module();
	model = context->BoundaryModule().Model();
	processor = module->CreateProcessor(*model);
}

void CJapaneseUnknownWordGenerator::AddUnknownWords(CLexicalStructure& structure,
                                                    const CSemanticDictionary& dictionary) const
{
	const std::u16string_view text = structure.GetText();
	if (!processor || text.empty())
		return;
	const CPtr<WordBreakNN::IWordBreakSample> sample = module->CreateSample(*model);
	sample->SetText(text);
	// Each character is an arc of its own, closed before the next one opens: a text of three gives
	// 0-1, 1-2 and 2-3. The model is thus free to put a border behind any character.
	for (int i = 0; i < static_cast<int>(text.size()); ++i) {
		sample->AddArc(i, i + 1);
		sample->EndArc();
	}
	sample->Finish();

	WordBreakNN::CWordBreakResult word;
	for (const auto words = processor->Process(*sample); !words->IsEnd();) {
		words->GetNext(word);
		AddUnknownWordSegment(word, structure, dictionary);
	}
}

void CJapaneseUnknownWordGenerator::AddUnknownWordSegment(const WordBreakNN::CWordBreakResult& word,
                                                          CLexicalStructure& structure,
                                                          const CSemanticDictionary& dictionary) const
{
	// The number is an index into partsOfSpeech below, so one outside the table has to be dropped
	// first.
	if (word.PartOfSpeech < 0 || word.PartOfSpeech >= WordBreakNN::POS_Count)
		return;
	// The model counts from the start of the text, the structure from its place in the document:
	// with a base of 100, a word at 3-5 becomes 103-105.
	const int base = structure.GetBegin();
	CLexicalSegmentPtr segment = createJapaneseUnknownWord(structure, base + word.Begin, base + word.End, &dictionary);
	// Whatever the model says, no reading goes past the end of a paragraph.
	if (segment == nullptr || segment->Text.find(Text::ParagraphSeparator) != CUnicodeString::npos)
		return;
	// The lexemes were found by the class of the word alone. Those of another part of speech go,
	// and a word left with none is not added.
	std::erase_if(segment->Lexemes,
	              [&](const CLexeme* lexeme) { return lexeme->GetPartOfSpeech() != partsOfSpeech[word.PartOfSpeech]; });
	if (!segment->Lexemes.empty())
		structure.AddOrFindSegment(std::move(segment));
}

// --- By rules

static void AddUnknownWordSegment(const CLexicalAnalyser& analyser, CLexicalStructure& structure, int begin, int end)
{
	if (CLexicalSegmentPtr word = createJapaneseUnknownWord(structure, begin, end, analyser.GetSemanticDictionary()))
		structure.AddOrFindSegment(std::move(word));
}

static bool isKatakanaDot(char16_t character) { return character == u'・' || character == u'･'; }
static bool isKatakana(char16_t character)
{
	// The full-width dot lies inside the first range and has to be taken out, or it would glue two
	// words together.
	return (character >= 0x30A0 && character <= 0x30FF && !isKatakanaDot(character)) ||
	       (character >= 0x31F0 && character <= 0x31FF) || (character >= 0xFF66 && character <= 0xFF9F);
}

void AddKatakanaWords(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	const std::u16string_view text = structure.GetText();
	const int base = structure.GetBegin(), length = static_cast<int>(text.size());
	for (int begin = 0, end; begin < length; begin = end) {
		// The next round starts at end, so it has to move on even for a character that is skipped.
		// With "アイ・ウ" at base 10 the words are 10-12, 12-13 for the dot alone, and 13-14.
		end = begin + 1;
		if (isKatakana(text[begin])) {
			while (end < length && isKatakana(text[end]))
				++end;
		} else if (!isKatakanaDot(text[begin])) {
			continue;
		}
		AddUnknownWordSegment(analyser, structure, base + begin, base + end);
	}
}

void AddUncoveredWords(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	// Everything before coveredEnd is covered or already filled. With segments 0-2 and 5-6 in a
	// text of eight, the gap 2-5 is filled on reaching 5, and 6-8 after the loop.
	int coveredEnd = structure.GetBegin();
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		int end = position;
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			// An overlay does not count as cover, so a position where only overlays begin still
			// belongs to the gap.
			if (!segment->IsOverlay())
				end = std::max(end, segment->End);
		}
		if (end == position)
			continue;
		if (coveredEnd < position)
			AddUnknownWordSegment(analyser, structure, coveredEnd, position);
		// A short segment inside a longer one must not pull the border back: after 0-5, a segment
		// 2-3 leaves it at 5.
		coveredEnd = std::max(coveredEnd, end);
	}
	if (coveredEnd < structure.GetEnd())
		AddUnknownWordSegment(analyser, structure, coveredEnd, structure.GetEnd());
}
