#pragma once

#include "dictionary/SemanticDictionary.h"

class CCollocation;

// None if the dictionary has no class of this number, which may come from another one.
const CSemanticClass* FindClassByNumber(const CSemanticDictionary& dictionary, std::int32_t number);
// Semantic classes have the same numbers in all languages. Only those that a user has added to one are not in the
// others, where the class above stands for them. None if there is no such class.
const CSemanticClass* FindClassInOtherLanguage(const CSemanticClass* source, const CSemanticDictionary& target);

// What an object of the source dictionary is called in the target dictionary: classes, and collocations and terms, each
// in the order of their identifiers.
void FindTranslationEquivalents(const CSemanticDictionary& source, const void* object,
                                const CSemanticDictionary& target, CArray<const CSemanticClass*>& classes,
                                CArray<const void*>& objects);

// The same where equivalents are stored by the object's number.
void FindTranslationEquivalentsByNumber(const CSemanticDictionary& source, const void* object,
                                        const CSemanticDictionary& target, CArray<const CSemanticClass*>& classes,
                                        CArray<const void*>& objects);

// Whether the object has an equivalent in the language; 0 is any language.
bool HasTranslationEquivalent(const void* object, std::uint16_t language = 0);

// How an entry names an object of another language.
struct CEquivalentTarget {
	std::uint16_t Language;
	CTranslationEquivalent::TKind Kind;
	std::int32_t TarvikId;
};

bool IsListedAsEquivalent(const CSemanticClass& source, const CEquivalentTarget& target);
bool IsListedAsEquivalent(const CCollocation& source, const CEquivalentTarget& target);
