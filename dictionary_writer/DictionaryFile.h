#pragma once

#include "dictionary/file/ObjectTypes.h"
#include "dictionary_writer/Tables.h"

namespace DictionaryWriter {

// What a debug log, a saved quality or an archive knows about a dictionary's objects: their names for people, and
// identifiers that survive the next compilation. Both go with every object.
class CDebugInformation {
public:
	// Answers the object's persistent identifier. It follows from the kind and the name, so that it survives; only
	// where several objects of a kind have one name their order matters. The name may be stored already.
	std::int32_t Name(CImage& image, TDictionaryObjectType type, CLabel object, std::u16string_view name,
	                  CLabel storedName = {});
	// That identifier in any dictionary, unless another object has taken it there.
	static std::int32_t IdOfName(TDictionaryObjectType type, std::u16string_view name);

	// Identifiers that another file has given are not given again.
	void KeepApartFrom(const CDebugInformation& other) { usedIds.insert(other.usedIds.begin(), other.usedIds.end()); }

	// Tables that find an object's number by its name.
	enum class TNameIndex { Classes, SurfaceSlots, SemanticSlots };
	void AddToIndex(TNameIndex index, std::u16string_view name, CLabel storedName, std::int32_t number)
	{
		names[static_cast<int>(index)].Add(name, storedName, number);
	}

	// Lists of the numbers of lexemes and classes that have changed since the base version.
	void SetBaseVersionChanges(CLabel lexemes, CLabel classes)
	{
		changedLexemes = lexemes;
		changedClasses = classes;
	}

	CLabel AddTo(CImage& image) &&;

private:
	CLabel changedLexemes, changedClasses;
	CKeyedTable objects; // by identifier
	CKeyedTable names[3];
	std::unordered_set<std::int32_t> usedIds;
};

// What every compiled dictionary has: an image and debug information.
class CDictionaryFile {
public:
	CImage Image;
	CDebugInformation Debug;

	bool IsUserDictionary() const { return isUserDictionary; }

	// Every object that people may ask about gets a name. Answers its persistent identifier.
	std::int32_t Name(TDictionaryObjectType type, CLabel object, std::u16string_view name, CLabel storedName = {})
	{
		return Debug.Name(Image, type, object, name, storedName);
	}

	// Lists of grammemes, semantemes and the like. Equal ones are stored once.
	CLabel List(const std::vector<std::uint16_t>& numbers);
	CLabel EmptyList() { return List({}); }

protected:
	CDictionaryFile(int headerSize, int firstBlock, bool isUserDictionary)
		: Image(headerSize, firstBlock), isUserDictionary(isUserDictionary)
	{
	}

private:
	const bool isUserDictionary;
	std::map<std::vector<std::uint16_t>, CLabel> lists;
};

// A text inside a header.
template <std::size_t Size>
void CopyToHeader(char16_t (&place)[Size], std::u16string_view text)
{
	Verify(text.size() < Size, "a text is too long for the header");
	*std::ranges::copy(text, place).out = 0;
}

// The section table, the image cut into the sections that it lists, and the sections that are read as files.
void WriteSections(std::u16string_view path, std::span<const std::byte> image,
                   std::span<const std::vector<std::byte>> fileSections = {});

} // namespace DictionaryWriter
