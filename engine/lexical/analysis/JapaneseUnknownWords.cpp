#include "lexical/analysis/JapaneseUnknownWords.h"

#include "dictionary/SemanticDictionary.h"
#include "foundation/Constants.h"

// Not in the structure yet; none where the structure has a reading of just this text.
static CLexicalSegmentPtr createJapaneseUnknownWord(const CLexicalStructure& structure, int begin, int end,
                                                    const CSemanticDictionary* dictionary)
{
	if (structure.HasArc(begin, end))
		return nullptr;
	auto segment = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Emergency, begin, end);
	segment->Text = structure.GetText(begin, end);
	const bool isNative = Languages::GetAlphabet(structure.Language).Contains(segment->Text.front());
	segment->Lemma = isNative ? LexicalClassUnknownWord : LexicalClassForeignWord;
	segment->CaseTypes = CalculateCapitalizationTypes(segment->Text);
	segment->ClassifyingCaseTypes = {Morphology::WCT_Lower};
	if (dictionary != nullptr)
		dictionary->FindLexemePatternMatch(segment->Lemma, segment->Text, segment->Lexemes);
	return segment;
}

static void AddUnknownWordSegment(const CLexicalAnalyser& analyser, CLexicalStructure& structure, int begin, int end)
{
	if (CLexicalSegmentPtr word = createJapaneseUnknownWord(structure, begin, end, analyser.GetSemanticDictionary()))
		structure.AddOrFindSegment(std::move(word));
}

static bool isKatakanaDot(char16_t character) { return character == u'・' || character == u'･'; }
static bool isKatakana(char16_t character)
{
	return (character >= 0x30A0 && character <= 0x30FF && !isKatakanaDot(character)) ||
	       (character >= 0x31F0 && character <= 0x31FF) || (character >= 0xFF66 && character <= 0xFF9F);
}

void AddKatakanaWords(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	const std::u16string_view text = structure.GetText();
	const int base = structure.GetBegin(), length = static_cast<int>(text.size());
	for (int begin = 0, end; begin < length; begin = end) {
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
	int coveredEnd = structure.GetBegin();
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		int end = position;
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (!segment->IsOverlay())
				end = std::max(end, segment->End);
		}
		if (end == position)
			continue;
		if (coveredEnd < position)
			AddUnknownWordSegment(analyser, structure, coveredEnd, position);
		coveredEnd = std::max(coveredEnd, end);
	}
	if (coveredEnd < structure.GetEnd())
		AddUnknownWordSegment(analyser, structure, coveredEnd, structure.GetEnd());
}
