#pragma once

#include "dictionary/file/DictionaryRegistry.h"
#include "modules/morphology/Morphology.h"

// Where dictionaries are looked for. All engines of the process share this.

// Where the dictionaries of all languages lie, and the data of other modules; empty for their standard places.
CUnicodeString GetDictionariesFolder();
void SetDictionariesFolder(std::u16string_view folder);

// From now on the dictionary of the language comes from this file. An internal error when the language is in use with a
// dictionary of another content.
void UseDictionaryFile(std::uint16_t language, std::u16string_view path);
// The same for the user dictionary that lies over it. No path means none, or whichever the language is in use with.
void SetUserDictionaryPath(std::uint16_t language, std::u16string_view path);
// Sets that path and answers the dictionary. A path with which it can't be loaded is forgotten.
CSemanticDictionaryPtr GetDictionaryWithUserDictionary(std::uint16_t language, std::u16string_view userPath);

// What is known about the words of the language; its data lie in that folder, too.
CPtr<const Morphology::ILanguage> GetMorphologyLanguage(std::uint16_t language);
