/*
 * Finds which classes and other objects of a target dictionary translate an object of a source
 * dictionary. The two public searches differ only in their key, the object's identifier or its
 * number. Both pass the main map and the user dictionary's map to one helper, which resolves the
 * entries in the target and sorts the results. The last function only asks whether the main map
 * holds a fitting entry and resolves nothing.
 */
#include "dictionary/TranslationEquivalents.h"

using TEquivalents = CCompiledHashMap<CTranslationEquivalent>;

template <class T>
static void sortByIdentifier(const CSemanticDictionary& dictionary, CArray<const T*>& objects)
{
	// The order of entries in the two maps thus doesn't show in the result. Identifiers are
	// compared as unsigned, so one with the top bit set comes last, not first.
	std::ranges::sort(objects, {}, [&](const T* object) {
		return static_cast<std::uint32_t>(GetObjectId(&dictionary.Header(), object));
	});
}

// A user dictionary goes on where the main dictionary's map ends.
static void findEquivalents(const TEquivalents& map, const TEquivalents& userMap, std::uint32_t key,
                            const CSemanticDictionary& target, CArray<const CSemanticClass*>& classes,
                            CArray<const void*>& objects)
{
	// Emptied once, before both maps are read: whatever the caller left in the arrays is lost, and
	// both come back empty if neither map has the key.
	classes.clear();
	objects.clear();
	target.ResolveTarvikReferences(map.FindAll(key), classes, objects);
	target.ResolveTarvikReferences(userMap.FindAll(key), classes, objects);
	sortByIdentifier(target, classes);
	sortByIdentifier(target, objects);
}

void FindTranslationEquivalents(const CSemanticDictionary& source, const void* object,
                                const CSemanticDictionary& target, CArray<const CSemanticClass*>& classes,
                                CArray<const void*>& objects)
{
	const CMainHeader& header = source.Header();
	findEquivalents(header.Table<TEquivalents>(header.EquivalentsById),
	                source.UserDictionary().Table<TEquivalents>(&CUserDictionaryHeader::EquivalentsById),
	                GetObjectId(&header, object), target, classes, objects);
}

void FindTranslationEquivalentsByNumber(const CSemanticDictionary& source, const void* object,
                                        const CSemanticDictionary& target, CArray<const CSemanticClass*>& classes,
                                        CArray<const void*>& objects)
{
	const CMainHeader& header = source.Header();
	findEquivalents(header.Table<TEquivalents>(header.EquivalentsByNumber),
	                source.UserDictionary().Table<TEquivalents>(&CUserDictionaryHeader::EquivalentsByNumber),
	                GetObjectNumber(object), target, classes, objects);
}

bool HasTranslationEquivalent(const void* object, std::uint16_t language)
{
	const CMainHeader& header = CSemanticDictionary::Of(object).Header();
	const auto equivalents = header.Table<TEquivalents>(header.EquivalentsById).FindAll(GetObjectId(&header, object));
	return std::ranges::any_of(equivalents, [&](const CTranslationEquivalent& equivalent) {
		// Language 0 accepts every entry, so the question becomes whether there is any equivalent
		// at all. Without entries the answer is false for each language.
		return language == 0 || equivalent.Language == language;
	});
}
