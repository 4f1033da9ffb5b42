#pragma once

#include "dictionary/file/MainHeader.h"

#include <vector>

// What the engine needs of every grammar and no grammar book mentions: the objects that the main header names. Their
// names begin with "#". What a description has put into the header itself stays.
namespace DictionaryWriter {

class CDictionary;

// Categories and punctuators. Writing declares them; a description that speaks of them asks for them earlier.
void DeclareServiceGrammar(CDictionary& dictionary);
// Classes, slots and the like, which need the whole description.
void DeclareServiceDefaults(CDictionary& dictionary);

// The categories that every paradigm must have.
std::vector<TGrammarCategory> GetServiceCategories(const CDictionary& dictionary);

} // namespace DictionaryWriter
