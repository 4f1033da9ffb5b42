/*
 * Gives objects persistent identifiers and names, stores equal number lists once, and cuts a
 * finished image into the sections of a file. The identifiers in use are remembered while objects
 * are named. AddTo then turns the collected names into tables of the image, so it has to come
 * after the last call to Name.
 */
#include "dictionary_writer/DictionaryFile.h"

#include "base/FileReplacement.h"
#include "dictionary/file/DictionaryMemoryManager.h"

namespace DictionaryWriter {

namespace {

CRecord debugRecord(std::int32_t id, CLabel name, TDictionaryObjectType type)
{
	return CRecord().Int32(id).Reference(name).Int32(0).Int32(0).Int16(static_cast<int>(type));
}

} // namespace

std::int32_t CDebugInformation::IdOfName(TDictionaryObjectType type, std::u16string_view name)
{
	const auto typeNumber = static_cast<std::uint32_t>(type);
	// The number of the kind shifts the result: a hash of 10 with kind 2 gives 10 * 73 + 2 = 732.
	// The mask keeps it from being negative.
	return static_cast<std::int32_t>((GetUnicodeStringHash(name) * 73 + typeNumber) & 0x7FFF'FFFF);
}

std::int32_t CDebugInformation::Name(CImage& image, TDictionaryObjectType type, CLabel object, std::u16string_view name,
                                     CLabel storedName)
{
	std::int32_t id = IdOfName(type, name);
	// The insertion both tests and claims an identifier. If 732 is taken, 733 is next; behind
	// 0x7FFF'FFFF comes 0, which is skipped.
	while (id == 0 || !usedIds.insert(id).second)
		id = (id + 1) & 0x7FFF'FFFF;
	if (!storedName)
		storedName = image.AddSeldomRead(CRecord().Text(name));
	objects.Add(object, image.AddSeldomRead(debugRecord(id, storedName, type)));
	return id;
}

CLabel CDebugInformation::AddTo(CImage& image) &&
{
	const CLabel nameless = image.Add(debugRecord(-1, image.AddText({}), TDictionaryObjectType::ObjectDebugInfo));
	const CLabel objectTable = std::move(objects).AddTo(image);
	CRecord table;
	table.Id(objectTable).Int32(0).Id(objectTable).Int32(0).Int32(0); // rules are looked up in a table of their own
	table.Int32(0).Id(changedLexemes).Id(changedClasses).Int32(0);
	for (CKeyedTable& index : names)
		table.Id(std::move(index).AddTo(image));
	for (int unused = 0; unused < 3; ++unused)
		table.Int32(0);
	return image.Add(table.Id(nameless).Id(nameless).Id(nameless).Int32(0));
}

CLabel CDictionaryFile::List(const std::vector<std::uint16_t>& numbers)
{
	// A new list gets an empty label here, filled through the reference. Order counts: {1, 2} and
	// {2, 1} are stored separately.
	CLabel& list = lists[numbers];
	if (!list)
		list = Image.Add(ShortListOf(numbers));
	return list;
}

static CSectionTable makeSectionTable(std::int64_t imageSize, std::span<const std::vector<std::byte>> fileSections)
{
	CSectionTable table = {CSectionTable::Magic, CSectionTable::Version, {}, {}};
	int count = 0;
	std::int64_t end = CSectionTable::Size;
	const auto add = [&](std::int64_t size, std::int32_t flags) {
		Verify(count < CSectionTable::EntryCount, "too many sections");
		// Reckoned in 64 bits, before the casts narrow it. WriteSections relies on this check when
		// it casts sizes to int.
		Verify(end + size <= INT32_MAX, "a dictionary file is shorter than 2 GiB");
		table.Entries[count++] = {static_cast<std::int32_t>(size), static_cast<std::int32_t>(end), flags};
		end += size;
	};
	// An empty image still gets one section, of size 0. Two and a half blocks give three sections,
	// the last one half a block long.
	for (std::int64_t done = 0; done == 0 || done < imageSize; done += DictionaryBlockSize)
		add(std::min(imageSize - done, DictionaryBlockSize), CSectionTable::Present);
	for (const std::vector<std::byte>& section : fileSections)
		add(std::ssize(section), CSectionTable::Present | CSectionTable::FileBacked);
	return table;
}

void WriteSections(std::u16string_view path, std::span<const std::byte> image,
                   std::span<const std::vector<std::byte>> fileSections)
{
	const CSectionTable table = makeSectionTable(std::ssize(image), fileSections);
	CFileReplacement file(path);
	file.Write(&table, sizeof(table));
	// The table's first offset is this one, whatever sizeof(table) is.
	file.Seek(CSectionTable::Size, TSeekFrom::Begin);
	file.Write(image.data(), static_cast<int>(image.size()));
	for (const std::vector<std::byte>& section : fileSections)
		file.Write(section.data(), static_cast<int>(section.size()));
	file.Close();
}

} // namespace DictionaryWriter
