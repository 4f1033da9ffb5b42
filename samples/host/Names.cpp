/*
 * Turns the numbers found in analysis results into names, using the dictionary of one language
 * that the constructor fetches and the object holds on to. Most lookups go through nameIn, which
 * checks the number against a list of the dictionary. They differ in the list and in where the
 * name comes from: the debug information, the object itself or its lemma.
 */
#include "Names.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"

// A negative number, one past the end and an empty place in the list all give an empty name. For a
// list of 5 objects, 4 is looked up and 5 is not.
template <class TGetName>
static CUnicodeString nameIn(const auto& objects, std::int32_t number, TGetName getName)
{
	const bool isKnown = number >= 0 && number < objects.Count() && objects[number] != nullptr;
	return isKnown ? CUnicodeString(getName(*objects[number])) : CUnicodeString();
}

static CUnicodeString debugNameIn(const auto& objects, std::int32_t number)
{
	return nameIn(objects, number, [](const auto& object) { return GetDebugInfoOf(&object).Name(); });
}

static CUnicodeString ownNameIn(const auto& objects, std::int32_t number)
{
	return nameIn(objects, number, [](const auto& object) { return object.GetName(); });
}

CNames::CNames(std::uint16_t language)
	: dictionary(std::make_unique<const CSemanticDictionaryPtr>(GetSemanticDictionary(language)))
{
}
// Defined here because the header only declares the dictionary pointer, and unique_ptr needs the
// complete type to delete it.
CNames::~CNames() = default;

CUnicodeString CNames::OfClass(std::int32_t semanticClass) const
{
	return debugNameIn((*dictionary)->Classes(), semanticClass);
}
CUnicodeString CNames::OfLexeme(std::int32_t lexeme) const
{
	return nameIn((*dictionary)->Lexemes(), lexeme, [](const CLexeme& known) { return known.GetLemma(); });
}
CUnicodeString CNames::OfSurfaceSlot(std::uint16_t slot) const
{
	return debugNameIn((*dictionary)->SurfaceSlots(), slot);
}
CUnicodeString CNames::OfSemanticSlot(std::uint16_t slot) const
{
	return debugNameIn((*dictionary)->SemanticSlots(), slot);
}
CUnicodeString CNames::OfSemanteme(std::uint16_t semanteme) const
{
	return ownNameIn((*dictionary)->Semantemes(), semanteme);
}
CUnicodeString CNames::OfGrammeme(std::uint16_t grammeme) const
{
	return ownNameIn((*dictionary)->Grammemes(), grammeme);
}
CUnicodeString CNames::OfCollocation(std::int32_t collocation) const
{
	// Resolved as an object id against the header of the dictionary, not as a place in a list.
	return CUnicodeString(GetDebugInfoOf(ResolveObjectId<CCollocation>(&(*dictionary)->Header(), collocation)).Name());
}
