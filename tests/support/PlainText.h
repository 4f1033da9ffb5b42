/*
 * Cuts a text into segments that follow one another without gaps or overlaps and puts them into a
 * lexical structure. The constructor finds where each run ends, and add chooses its kind, case and
 * punctuators. The dictionary may be null, and then no segment gets punctuators.
 */
#pragma once

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "lexical/models/LexicalModel.h"
#include "modules/letters/Letters.h"

// A text without any ambiguity: runs of letters and digits are words, the rest is blanks and what the dictionary lists
// as punctuators.
class CPlainText {
public:
	CLexicalStructure Structure;

	CPlainText(std::u16string_view text, const CSemanticDictionary* dictionary)
		: Structure(100, CEngineTextWithFormatting(text), 1033)
	{
		for (std::size_t begin = 0; begin < text.size();) {
			// A character outside words ends its run at once, which gives a length of 0; the
			// maximum makes it 1, so the loop moves on. "cat, 2" becomes "cat", ",", " " and "2".
			const auto end = std::find_if_not(text.begin() + begin, text.end(), isWordCharacter) - text.begin();
			const std::size_t length = std::max<std::size_t>(end - begin, 1);
			add(begin, text.substr(begin, length), dictionary);
			begin += length;
		}
	}

private:
	static bool isWordCharacter(char16_t character)
	{
		return LettersSets::Letters.Contains(character) || Unicode::GetDigits().Contains(character);
	}

	void add(std::size_t begin, std::u16string_view text, const CSemanticDictionary* dictionary)
	{
		using enum TLexicalSegmentKind;
		// The first character decides for the whole run, since runs are uniform. Whatever is
		// neither a word nor one of the three blanks counts as a punctuator, a tab too.
		const TLexicalSegmentKind kind = isWordCharacter(text[0]) ? Word
		                                 : text == u"\n"          ? LineBreak
		                                 : text == u"\u2029"      ? Paragraph
		                                 : text == u" "           ? Space
		                                                          : Punctuator;
		const int position = Structure.GetBegin() + static_cast<int>(begin);
		auto segment = std::make_unique<CLexicalSegment>(kind, position, position + static_cast<int>(text.size()));
		segment->Text = text;
		if (kind == Word) {
			segment->CaseTypes = CalculateCapitalizationTypes(text);
			segment->ClassifyingCaseTypes = {Morphology::WCT_Lower};
		} else if (kind != Punctuator) {
			segment->Punctuators = dictionary != nullptr ? GetPunctuatorSet(dictionary->Header().EmptyPunctuator) : 0;
		} else if (dictionary != nullptr) {
			for (const CPunctuator* punctuator : dictionary->Punctuators()) {
				// Bits add up, so a form that several punctuators share sets the bits of them all.
				for (const char16_t* form : punctuator->GetForms())
					segment->Punctuators |= IsSameText(form, text) ? punctuator->GetBit() : 0;
			}
		}
		Structure.AddSegment(std::move(segment));
	}
};
