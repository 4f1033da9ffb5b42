#pragma once

#include "base/File.h"

#include <memory>

namespace Brindle {

enum class TArchiveDirection { Loading, Storing };

// Reads or writes values one after another over a file. All integers are little-endian. Whatever was read and can't be
// right raises ERR_BAD_ARCHIVE with the archive's name.
class CArchive {
public:
	CArchive(CBaseFile& file, TArchiveDirection direction, int bufferSize = 4096);
	~CArchive(); // a storing archive must be closed before; what is left in its buffer is dropped
	CArchive(const CArchive&) = delete;
	CArchive& operator=(const CArchive&) = delete;

	bool IsStoring() const { return direction == TArchiveDirection::Storing; }
	bool IsLoading() const { return direction == TArchiveDirection::Loading; }
	CUnicodeString GetName() const { return file.GetFileName(); }

	void Write(const void* data, int size);
	void Read(void* data, int size);

	template <class T>
	requires std::is_arithmetic_v<T>
	void WriteValue(T value) { Write(&value, sizeof(value)); }
	template <class T>
	requires std::is_arithmetic_v<T> T ReadValue()
	{
		T value;
		Read(&value, sizeof(value));
		return value;
	}

	// A compact form for small numbers, -1 among them; any 32-bit number can be stored.
	void WriteSmallValue(std::int32_t value);
	std::int32_t ReadSmallValue();

	void WriteBool(bool value) { WriteValue<std::uint8_t>(value); }
	bool ReadBool(); // any byte but 0 and 1 is a bad archive

	void WriteString(std::u16string_view text);
	CUnicodeString ReadString();
	// Equal texts are stored once in an archive.
	void WriteUniqueString(std::u16string_view text);
	CUnicodeString ReadUniqueString();

	// An object with its registered class name, or none.
	void WriteObject(const IObject* object);
	CPtr<IObject> ReadObject();

	// One routine for both directions.
	template <class T>
	requires std::is_arithmetic_v<T>
	void SerializeValue(T& value)
	{
		if (IsStoring())
			WriteValue(value);
		else
			value = ReadValue<T>();
	}
	void SerializeInt32(std::int32_t& value) { SerializeValue(value); }
	void SerializeSmallValue(std::int32_t& value);
	void SerializeBool(bool& value);
	void SerializeString(CUnicodeString& text);
	void SerializeUniqueString(CUnicodeString& text);

	// Stores the current version and returns it, or reads the stored one, which must lie between the two.
	int SerializeVersion(int current, int oldest = 0);

	// A count that was read as a small value, refused when the rest of the archive can't hold so many elements.
	int ReadCount(int smallestElement = 1);
	void CheckCount(std::int64_t count, int smallestElement = 1);
	// ERR_BAD_ARCHIVE unless the condition holds.
	void Check(bool condition)
	{
		if (!condition) [[unlikely]]
			FailBadArchive();
	}
	[[noreturn]] void FailBadArchive();

	std::int64_t GetPosition() const;
	void Seek(std::int64_t position);
	std::int64_t GetBytesLeft() const; // to be loaded
	// Loads so many bytes and stores them in the other archive.
	void CopyTo(CArchive& target, std::int64_t size);

	void Flush();
	void Close();

private:
	class CStringTable;

	CBaseFile& file;
	const TArchiveDirection direction;
	std::unique_ptr<std::byte[]> buffer;
	const int capacity;
	int position = 0; // next byte in the buffer
	int filled = 0;   // loading: bytes that were read into the buffer
	std::unique_ptr<CStringTable> strings;
};

} // namespace Brindle
