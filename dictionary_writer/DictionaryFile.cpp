#include "dictionary_writer/DictionaryFile.h"

#include "dictionary/DictionaryMemoryManager.h"

namespace DictionaryWriter {

namespace {

CRecord debugRecord(std::int32_t id, CLabel name, TDictionaryObjectType type)
{
	return CRecord().Int32(id).Reference(name).Int32(0).Int32(0).Int16(static_cast<int>(type));
}

} // namespace

std::int32_t CDebugInformation::Name(CImage& image, TDictionaryObjectType type, CLabel object, std::u16string_view name,
                                     CLabel storedName)
{
	const auto typeNumber = static_cast<std::uint32_t>(type);
	auto id = static_cast<std::int32_t>((GetUnicodeStringHash(name) * 73 + typeNumber) & 0x7FFF'FFFF);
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
	for (int unused = 0; unused < 4; ++unused)
		table.Int32(0);
	for (CKeyedTable& index : names)
		table.Id(std::move(index).AddTo(image));
	for (int unused = 0; unused < 3; ++unused)
		table.Int32(0);
	return image.Add(table.Id(nameless).Id(nameless).Id(nameless).Int32(0));
}

CLabel CDictionaryFile::List(const std::vector<std::uint16_t>& numbers)
{
	CLabel& list = lists[numbers];
	if (!list)
		list = Image.Add(ShortListOf(numbers));
	return list;
}

int CDictionaryFile::AddFileSection(std::vector<std::byte> content)
{
	fileSections.push_back(std::move(content));
	return static_cast<int>(fileSections.size()) - 1;
}

namespace {

constexpr std::int64_t roundUp(std::int64_t size, std::int64_t step) { return (size + step - 1) / step * step; }

// Puts sections behind the table, each at the start of a 64 KiB stretch. A mapped section is cut into blocks.
class CSectionPlan {
public:
	CSectionTable Table = {CSectionTable::Magic, CSectionTable::Version, {}, {}};

	void Add(std::int64_t size, std::int32_t flags)
	{
		Verify(end + size <= INT32_MAX, "a dictionary file is shorter than 2 GiB");
		for (std::int64_t done = 0; done == 0 || done < size; done += DictionaryBlockSize) {
			Verify(count < CSectionTable::EntryCount, "too many sections");
			const std::int64_t blockSize = std::min(size - done, DictionaryBlockSize);
			Table.Entries[count++] = {static_cast<std::int32_t>(blockSize), static_cast<std::int32_t>(end + done),
			                          CSectionTable::Present | flags};
		}
		end = roundUp(end + size, CSectionTable::SectionAlignment);
	}

private:
	std::int64_t end = CSectionTable::Size;
	int count = 0;
};

void writeAll(CFile& file, std::span<const std::byte> bytes)
{
	file.Seek(roundUp(file.GetPosition(), CSectionTable::SectionAlignment), TSeekFrom::Begin);
	file.Write(bytes.data(), static_cast<int>(bytes.size()));
}

} // namespace

void WriteSections(std::u16string_view path, std::span<const std::byte> image,
                   std::span<const std::vector<std::byte>> fileSections)
{
	CSectionPlan plan;
	plan.Add(static_cast<std::int64_t>(image.size()), 0);
	for (const std::vector<std::byte>& section : fileSections)
		plan.Add(static_cast<std::int64_t>(section.size()), CSectionTable::FileBacked);

	CFile file(path, TFileMode::Create);
	writeAll(file, std::as_bytes(std::span(&plan.Table, 1)));
	writeAll(file, image);
	for (const std::vector<std::byte>& section : fileSections)
		writeAll(file, section);
	file.Close();
}

} // namespace DictionaryWriter
