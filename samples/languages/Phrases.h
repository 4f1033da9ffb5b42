#pragma once

#include "modules/morphology/Morphology.h"

// A noun of several words, as it is written with certain grammemes: «дня рождения».
struct CPhraseForm {
	std::u16string Text;
	std::vector<std::u16string> Grammemes;
};

// The forms of a noun of several words, the one that the dictionary lists first: «день рождения», "phone numbers". Its
// head is the last word before a preposition in English, in Russian the first noun, which the adjectives before it
// agree with. None if the morphology lacks one of these.
std::vector<CPhraseForm> InflectPhrase(const Morphology::ILanguage& morphology, std::u16string_view phrase);
