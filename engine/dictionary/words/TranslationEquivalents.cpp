/*
 * Finds what corresponds to an object of one dictionary in the dictionary of another language.
 * Semantic classes can be matched directly by their common number. Other equivalents come from
 * tables of the main and the user dictionary, keyed by identifier or by number. The entries found
 * are either resolved into objects of the target dictionary and sorted, or just compared with a
 * given target.
 */
#include "dictionary/words/TranslationEquivalents.h"

#include <array>
#include <ranges>

const CSemanticClass* FindClassByNumber(const CSemanticDictionary& dictionary, std::int32_t number)
{
	// With 100 classes the numbers 0 to 99 are looked up; a negative or larger one gives null
	// instead of reaching the table.
	return number >= 0 && number < dictionary.Classes().Count() ? dictionary.GetClass(number) : nullptr;
}

const CSemanticClass* FindClassInOtherLanguage(const CSemanticClass* source, const CSemanticDictionary& target)
{
	// User classes may be nested, so the climb goes on until it meets a class that no user has
	// added. It ends with null if there is none, and a null source gives null as well.
	while (source != nullptr && source->IsUserClass())
		source = source->GetParent();
	return source != nullptr ? FindClassByNumber(target, source->GetNumber()) : nullptr;
}

using TEquivalents = CCompiledHashMap<CTranslationEquivalent>;

template <class T>
static void sortByIdentifier(const CSemanticDictionary& dictionary, CArray<const T*>& objects)
{
	std::ranges::sort(objects, {}, [&](const T* object) {
		// Identifiers are compared as unsigned numbers, so one with the top bit set comes last,
		// not first.
		return static_cast<std::uint32_t>(GetObjectId(&dictionary.Header(), object));
	});
}

// Those of the main dictionary, and those with which a user dictionary goes on.
using CEquivalentEntries = std::array<std::span<const CTranslationEquivalent>, 2>;

static CEquivalentEntries findEntriesById(const CSemanticDictionary& source, const void* object)
{
	const CMainHeader& header = source.Header();
	// The identifier is taken relative to the main header, and the same one serves as the key in
	// the user dictionary's table.
	const TObjectId id = GetObjectId(&header, object);
	return {header.Table<TEquivalents>(header.EquivalentsById).FindAll(id),
	        source.UserDictionary().Table<TEquivalents>(&CUserDictionaryHeader::EquivalentsById).FindAll(id)};
}

static CEquivalentEntries findEntriesByNumber(const CSemanticDictionary& source, const void* object)
{
	const CMainHeader& header = source.Header();
	const std::int32_t number = GetObjectNumber(object);
	// The user dictionary's entries are added to those of the main one and don't replace them.
	return {header.Table<TEquivalents>(header.EquivalentsByNumber).FindAll(number),
	        source.UserDictionary().Table<TEquivalents>(&CUserDictionaryHeader::EquivalentsByNumber).FindAll(number)};
}

static void resolveEquivalents(const CEquivalentEntries& entries, const CSemanticDictionary& target,
                               CArray<const CSemanticClass*>& classes, CArray<const void*>& objects)
{
	// Cleared once, before the loop, so that the results of both parts gather in the same arrays
	// while those of an earlier call are dropped. Sorting removes nothing: an object found twice
	// stays twice.
	classes.clear();
	objects.clear();
	for (const std::span<const CTranslationEquivalent> part : entries)
		target.ResolveTarvikReferences(part, classes, objects);
	sortByIdentifier(target, classes);
	sortByIdentifier(target, objects);
}

void FindTranslationEquivalents(const CSemanticDictionary& source, const void* object,
                                const CSemanticDictionary& target, CArray<const CSemanticClass*>& classes,
                                CArray<const void*>& objects)
{
	resolveEquivalents(findEntriesById(source, object), target, classes, objects);
}

void FindTranslationEquivalentsByNumber(const CSemanticDictionary& source, const void* object,
                                        const CSemanticDictionary& target, CArray<const CSemanticClass*>& classes,
                                        CArray<const void*>& objects)
{
	resolveEquivalents(findEntriesByNumber(source, object), target, classes, objects);
}

bool HasTranslationEquivalent(const void* object, std::uint16_t language)
{
	const CMainHeader& header = CSemanticDictionary::Of(object).Header();
	// Only the main dictionary's table by identifier is asked here; entries of the user dictionary
	// or those stored by number don't count.
	const auto equivalents = header.Table<TEquivalents>(header.EquivalentsById).FindAll(GetObjectId(&header, object));
	return std::ranges::any_of(equivalents, [&](const CTranslationEquivalent& equivalent) {
		// With language 0 the first entry decides, so the answer is false only if there are no
		// entries at all.
		return language == 0 || equivalent.Language == language;
	});
}

static bool namesEquivalent(const CEquivalentEntries& entries, const CEquivalentTarget& target)
{
	// Both parts are searched as one sequence. Entries are compared as they are stored, so the
	// target dictionary isn't needed.
	return std::ranges::any_of(std::views::join(entries), [&](const CTranslationEquivalent& entry) {
		return entry.Language == target.Language && entry.Kind == target.Kind && entry.TarvikId == target.TarvikId;
	});
}

bool IsListedAsEquivalent(const CSemanticClass& source, const CEquivalentTarget& target)
{
	// Classes are looked up by number and collocations, below, by identifier. Each must use the
	// table in which its entries are stored, or nothing would be found.
	return namesEquivalent(findEntriesByNumber(CSemanticDictionary::Of(&source), &source), target);
}

bool IsListedAsEquivalent(const CCollocation& source, const CEquivalentTarget& target)
{
	return namesEquivalent(findEntriesById(CSemanticDictionary::Of(&source), &source), target);
}
