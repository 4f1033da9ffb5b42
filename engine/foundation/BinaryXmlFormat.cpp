/*
 * Turns element records and their texts into the binary form and reads the table of texts back.
 * CBinaryXmlRecord passes names, titles and string values through InternString and keeps just
 * their indexes, so the table is complete only once the last record has been made. Loading fills
 * loadedStrings in index order and leaves the storing side empty.
 */
#include "foundation/BinaryXmlFormat.h"

#include <bit>

namespace {

constexpr std::u16string_view Signature = u"Quorvel binary XML";
static_assert(Signature.size() < std::size(CBinaryXmlHeader().Signature));

constexpr int MaxStringCount = 0xFFFFFF; // indexes have 24 bits, and the last one means that there is no title

// Bytes that one text takes in the table: a 16-bit length, the characters and a closing zero.
// "abc" takes 2 + 4 * 2 = 10, an empty text 4.
constexpr std::int64_t EntrySize(std::size_t length)
{
	return sizeof(std::uint16_t) + static_cast<std::int64_t>(length + 1) * sizeof(char16_t);
}

} // namespace

CBinaryXmlHeader CBinaryXmlFormat::MakeHeader(std::int64_t stringTableOffset)
{
	CBinaryXmlHeader header = {};
	Signature.copy(header.Signature, Signature.size());
	header.Version = 1;
	header.StringTableOffset = stringTableOffset;
	return header;
}

int CBinaryXmlFormat::InternString(std::u16string_view text)
{
	if (const auto known = indexes.find(text); known != indexes.end())
		return known->second;
	// The stored length counts the closing zero and has 16 bits, so the longest text has 65534
	// characters.
	if (text.size() >= UINT16_MAX)
		GenerateCheck(ERR_XML_STRING_IS_TOO_LONG);
	// The highest index given out is 0xFFFFFE, which leaves 0xFFFFFF free as the mark for no
	// title.
	Verify(strings.size() < MaxStringCount, "more texts than a binary XML file can name");

	auto* copy = static_cast<char16_t*>(pages.allocate((text.size() + 1) * sizeof(char16_t), alignof(char16_t)));
	text.copy(copy, text.size());
	copy[text.size()] = 0;
	const int index = static_cast<int>(strings.size());
	strings.emplace_back(copy, text.size());
	// The key must be the view of the copy in pages: the caller's text need not live until the
	// next lookup.
	indexes.emplace(strings.back(), index);
	return index;
}

void CBinaryXmlFormat::SerializeStringTable(CArchive& archive)
{
	Verify(archive.IsStoring() == (direction == TArchiveDirection::Storing), "a string table made for the other way");
	if (archive.IsStoring())
		storeStringTable(archive);
	else
		loadStringTable(archive);
}

void CBinaryXmlFormat::Reset()
{
	indexes.clear();
	strings.clear();
	loadedStrings.clear();
	// Released last, because the views in strings and indexes point into this memory.
	pages.release();
}

void CBinaryXmlFormat::storeStringTable(CArchive& archive) const
{
	// Counts the entries alone, without the two numbers written before them: "a" and "bc" give 6 +
	// 8 = 14.
	std::int64_t totalSize = 0;
	for (const std::u16string_view text : strings)
		totalSize += EntrySize(text.size());
	Verify(totalSize <= INT32_MAX, "the texts of a binary XML file are too large together");

	archive.WriteValue(static_cast<std::int32_t>(totalSize));
	archive.WriteValue(static_cast<std::int32_t>(strings.size()));
	for (const std::u16string_view text : strings) {
		archive.WriteValue(static_cast<std::uint16_t>(text.size() + 1));
		archive.Write(text.data(), static_cast<int>((text.size() + 1) * sizeof(char16_t)));
	}
}

void CBinaryXmlFormat::loadStringTable(CArchive& archive)
{
	Reset();
	const auto check = [&](bool isGood) {
		if (!isGood)
			GenerateCheck(ERR_BAD_STRING_TABLE_IN_BINARY_XML_FILE, archive.GetName());
	};
	std::int64_t sizeLeft = archive.ReadValue<std::int32_t>();
	const auto count = archive.ReadValue<std::int32_t>();
	// An entry is never smaller than that of an empty text, 4 bytes. The count comes from the
	// file, so it is checked before memory is reserved for it.
	archive.CheckCount(count, EntrySize(0));
	loadedStrings.reserve(count);
	for (int i = 0; i < count; ++i) {
		const auto lengthWithZero = archive.ReadValue<std::uint16_t>();
		check(lengthWithZero > 0);
		std::u16string& text = loadedStrings.emplace_back(lengthWithZero, 0);
		archive.Read(text.data(), static_cast<int>(lengthWithZero * sizeof(char16_t)));
		check(text.back() == 0);
		text.pop_back();
		sizeLeft -= EntrySize(text.size());
	}
	check(sizeLeft == 0);
}

CBinaryXmlRecord::CBinaryXmlRecord(CBinaryXmlFormat& format, std::u16string_view name) : format(format)
{
	addTagged('a', format.InternString(name));
	// The attribute count, at CountPosition. The array has no initial values, so it must be set
	// before AddAttribute increments it.
	bytes[size++] = 0;
}

CBinaryXmlRecord::CBinaryXmlRecord(CBinaryXmlFormat& format, std::u16string_view name, std::u16string_view title)
	: format(format)
{
	addTagged('n', format.InternString(name));
	bytes[size++] = 0;
	// The title fills bytes 5 to 7, so the attributes of a node begin at 8, those of a childless
	// element at 5.
	addIndex(format.InternString(title));
}

void CBinaryXmlRecord::AddAttribute(std::u16string_view name, std::int32_t value)
{
	addAttribute('i', name, static_cast<std::uint32_t>(value));
}

void CBinaryXmlRecord::AddAttribute(std::u16string_view name, std::u16string_view value)
{
	// The value is interned before the name, so of two new texts the value gets the lower index.
	addAttribute('s', name, static_cast<std::uint32_t>(format.InternString(value)));
}

void CBinaryXmlRecord::addTagged(char tag, int index)
{
	bytes[size++] = static_cast<std::uint8_t>(tag);
	addIndex(index);
}

void CBinaryXmlRecord::addIndex(int index)
{
	for (int shift = 0; shift < 24; shift += 8)
		bytes[size++] = static_cast<std::uint8_t>(index >> shift);
}

void CBinaryXmlRecord::addAttribute(char kind, std::u16string_view name, std::uint32_t value)
{
	// The count has one byte, and the limit also keeps the record within its array: at most 8
	// bytes of opening and 8 for each attribute.
	Verify(bytes[CountPosition] < MaxAttributes, "too many attributes for one element");
	++bytes[CountPosition];
	addTagged(kind, format.InternString(name));
	// 0x11223344 becomes 0x22334411, which lies in memory as 11 44 33 22. An index of a text is
	// below 2^24, so its first byte is 0.
	const std::uint32_t rotated =
		std::rotl(value, 8); // the highest byte comes first, the others from lowest to highest
	std::memcpy(bytes.data() + size, &rotated, sizeof(rotated));
	size += sizeof(rotated);
}
