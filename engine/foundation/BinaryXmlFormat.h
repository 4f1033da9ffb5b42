#pragma once

#include "base/Archive.h"
#include "base/Containers.h"

#include <array>
#include <cstddef>
#include <memory_resource>

inline constexpr CError ERR_XML_STRING_IS_TOO_LONG("ERR_XML_STRING_IS_TOO_LONG");
inline constexpr CError ERR_BAD_STRING_TABLE_IN_BINARY_XML_FILE("ERR_BAD_STRING_TABLE_IN_BINARY_XML_FILE");

// A binary XML file: a header, element records in the order of the document, and a table of all texts, to which the
// records refer by index. Everything is little-endian.
struct CBinaryXmlHeader {
	char16_t Signature[32];
	std::int32_t Version;
	std::byte Reserved[20];
	std::int64_t StringTableOffset; // 0 while the file is being written
};
static_assert(sizeof(CBinaryXmlHeader) == 96 && offsetof(CBinaryXmlHeader, StringTableOffset) == 88);

// The table of texts of one file. Its memory is the process's own, whichever memory manager is current.
class CBinaryXmlFormat {
public:
	explicit CBinaryXmlFormat(TArchiveDirection direction = TArchiveDirection::Storing) : direction(direction) {}

	static CBinaryXmlHeader MakeHeader(std::int64_t stringTableOffset = 0);

	int InternString(std::u16string_view text);
	const std::vector<std::u16string>& LoadedStrings() const { return loadedStrings; }

	void SerializeStringTable(CArchive& archive);
	void Reset();

private:
	const TArchiveDirection direction;
	std::pmr::monotonic_buffer_resource pages{65536};
	std::vector<std::u16string_view> strings; // each is followed by a zero
	std::unordered_map<std::u16string_view, int, CStringHash> indexes;
	std::vector<std::u16string> loadedStrings;

	void storeStringTable(CArchive& archive) const;
	void loadStringTable(CArchive& archive);
};

// The record that opens an element, with its attributes.
class CBinaryXmlRecord {
public:
	// An element without children, which is closed at once.
	CBinaryXmlRecord(CBinaryXmlFormat& format, std::u16string_view name);
	// A node, whose children follow until it is closed.
	CBinaryXmlRecord(CBinaryXmlFormat& format, std::u16string_view name, std::u16string_view title);

	void AddAttribute(std::u16string_view name, std::int32_t value);
	void AddAttribute(std::u16string_view name, std::u16string_view value);

	void Write(CArchive& archive) const { archive.Write(bytes.data(), size); }
	static void WriteClose(CArchive& archive) { archive.WriteValue('c'); }

private:
	static constexpr int CountPosition = 4;
	static constexpr int MaxAttributes = 255;

	CBinaryXmlFormat& format;
	int size = 0;
	std::array<std::uint8_t, 8 + 8 * MaxAttributes> bytes;

	void addTagged(char tag, int index);
	void addIndex(int index);
	void addAttribute(char kind, std::u16string_view name, std::uint32_t value);
};
