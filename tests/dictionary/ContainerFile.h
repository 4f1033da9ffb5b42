#pragma once

#include "base/Path.h"
#include "dictionary/file/DictionaryMemoryManager.h"

// A compiled file put together byte by byte, so that it can be wrong in every way. The file goes with the object.
class CContainerFile {
public:
	CContainerFile() : path(TempFile::New(u"container", u"bin"))
	{
		table.MagicNumber = CSectionTable::Magic;
		table.VersionNumber = CSectionTable::Version;
	}
	~CContainerFile() { TempFile::Delete(path); }
	CContainerFile(const CContainerFile&) = delete;
	CContainerFile& operator=(const CContainerFile&) = delete;

	const CUnicodeString& Path() const { return path; }

	// Everything in the table may be changed before the file is written.
	CSectionTable& Table() { return table; }
	CSectionTable::CEntry& Section(int index) { return table.Entries[index]; }

	void AddSection(int index, std::int32_t offset, std::int32_t size, std::int32_t flags = CSectionTable::Present)
	{
		table.Entries[index] = {size, offset, flags};
		length = std::max<std::int64_t>(length, std::int64_t{offset} + size);
	}

	// Bytes that nobody sets are zero and take no room on the disk.
	void Write(std::int64_t offset, const void* bytes, int size)
	{
		parts.push_back({offset, {static_cast<const char*>(bytes), static_cast<std::size_t>(size)}});
		length = std::max(length, offset + size);
	}
	template <class T>
	void Write(std::int64_t offset, const T& value)
	{
		Write(offset, &value, sizeof(value));
	}

	void CutTo(std::int64_t newLength) { length = newLength; }

	const CUnicodeString& Save() const
	{
		CFile file(path, TFileMode::Create);
		file.Write(&table, sizeof(table));
		for (const auto& [offset, bytes] : parts) {
			file.Seek(offset, TSeekFrom::Begin);
			file.Write(bytes.data(), static_cast<int>(bytes.size()));
		}
		file.SetLength(length);
		file.Close();
		return path;
	}

private:
	const CUnicodeString path;
	CSectionTable table = {};
	std::vector<std::pair<std::int64_t, std::string>> parts;
	std::int64_t length = sizeof(CSectionTable);
};

// The identifier of the check that a call fails with, and the parameters behind it; empty when it does not fail.
template <class TCall>
std::string FailureOf(TCall call)
{
	try {
		call();
	} catch (const CCheckException& failure) {
		std::string text(failure.Error().MessageId());
		for (int i = 0; i < 3 && !failure.Parameter(i).empty(); ++i)
			text += " " + Utf8Str(failure.Parameter(i));
		return text;
	}
	return {};
}
