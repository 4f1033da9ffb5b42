/*
 * Turns values, texts and whole objects into a stream of bytes over a file and back, through one
 * buffer that serves either storing or loading. Values end in Write or Read; lengths, text numbers
 * and versions are small values, and an object is its class name followed by what its own
 * Serialize stores. Loading must ask for the same things in the same order as storing did, since
 * the stream holds no types.
 */
#include "base/Archive.h"

#include "base/Error.h"
#include "base/ObjectRegistry.h"

#include <algorithm>
#include <cstring>

namespace Brindle {

// The texts of an archive by number, in the order in which they were first stored.
class CArchive::CStringTable {
public:
	std::unordered_map<std::u16string, int, CStringHash, std::equal_to<>> Numbers; // storing
	std::vector<std::u16string> Texts;                                             // loading
};

CArchive::CArchive(CBaseFile& file, TArchiveDirection direction, int bufferSize)
	: file(file),
	  direction(direction),
	  buffer(std::make_unique_for_overwrite<std::byte[]>(bufferSize)),
	  capacity(bufferSize),
	  strings(std::make_unique<CStringTable>())
{
}

// Stands here because CStringTable must be complete where the unique_ptr deletes it.
CArchive::~CArchive() = default;

void CArchive::Write(const void* data, int size)
{
	Verify(IsStoring(), "this archive is read");
	if (size == 0) // an empty text may have no address
		return;
	// With a buffer of 4096 bytes and 4000 used, 96 more fit and 97 cause a flush first. Data as
	// large as the buffer then goes straight to the file, behind the older bytes, so the order
	// holds.
	if (size > capacity - position) {
		Flush();
		if (size >= capacity) {
			file.Write(data, size);
			return;
		}
	}
	std::memcpy(buffer.get() + position, data, size);
	position += size;
}

void CArchive::Read(void* data, int size)
{
	Verify(IsLoading(), "this archive is written");
	std::byte* target = static_cast<std::byte*>(data);
	if (size > filled - position) {
		const int inBuffer = filled - position;
		std::memcpy(target, buffer.get() + position, inBuffer);
		target += inBuffer;
		size -= inBuffer;
		// The buffer is used up. Marking it empty before the file is read keeps GetPosition right
		// when a large read bypasses it.
		position = filled = 0;
		if (size >= capacity) {
			Check(file.Read(target, size) == size);
			return;
		}
		filled = file.Read(buffer.get(), capacity);
		Check(size <= filled);
	}
	std::memcpy(target, buffer.get() + position, size);
	position += size;
}

// Seven bits a byte, lowest first, the high bit says that more follow. The value is stored one higher: -1 is the only
// negative number that is common.
void CArchive::WriteSmallValue(std::int32_t value)
{
	std::uint8_t bytes[5];
	int count = 0;
	// Unsigned, so that the addition wraps: -1 becomes 0 and takes one byte, 300 becomes 301 and
	// is stored as AD 02. 32 bits need five bytes at most.
	std::uint32_t rest = static_cast<std::uint32_t>(value) + 1;
	for (; rest >= 0x80; rest >>= 7)
		bytes[count++] = static_cast<std::uint8_t>(rest | 0x80);
	bytes[count++] = static_cast<std::uint8_t>(rest);
	Write(bytes, count);
}

std::int32_t CArchive::ReadSmallValue()
{
	// Five bytes carry 35 bits; the wider type keeps the upper three so that the check below can
	// refuse them.
	std::uint64_t result = 0;
	for (int shift = 0; shift < 35; shift += 7) {
		const auto byte = ReadValue<std::uint8_t>();
		result |= std::uint64_t{byte & 0x7Fu} << shift;
		if (byte < 0x80) {
			Check(result <= UINT32_MAX);
			return static_cast<std::int32_t>(static_cast<std::uint32_t>(result) - 1);
		}
	}
	FailBadArchive();
}

bool CArchive::ReadBool()
{
	const auto value = ReadValue<std::uint8_t>();
	Check(value <= 1);
	return value == 1;
}

void CArchive::WriteString(std::u16string_view text)
{
	Verify(text.size() <= INT32_MAX / sizeof(char16_t), "a text too long for an archive");
	WriteSmallValue(static_cast<int>(text.size()));
	Write(text.data(), static_cast<int>(text.size() * sizeof(char16_t)));
}

CUnicodeString CArchive::ReadString()
{
	// The length is held against the bytes left before memory is taken for the text.
	const int length = ReadCount(sizeof(char16_t));
	Check(length <= static_cast<int>(INT32_MAX / sizeof(char16_t)));
	CUnicodeString text;
	text.resize(length);
	Read(text.data(), static_cast<int>(length * sizeof(char16_t)));
	return text;
}

// The number of the text; a new text follows its number, which is the count of texts so far.
void CArchive::WriteUniqueString(std::u16string_view text)
{
	// Storing A, B, A gives 0 A, 1 B, 0. ReadUniqueString adds its texts in the same order, so
	// both sides agree on the numbers without a stored table.
	const int newNumber = static_cast<int>(strings->Numbers.size());
	if (const auto known = strings->Numbers.find(text); known != strings->Numbers.end()) {
		WriteSmallValue(known->second);
		return;
	}
	WriteSmallValue(newNumber);
	WriteString(text);
	strings->Numbers.emplace(text, newNumber);
}

CUnicodeString CArchive::ReadUniqueString()
{
	const int number = ReadSmallValue();
	const int newNumber = static_cast<int>(strings->Texts.size());
	Check(number >= 0 && number <= newNumber);
	if (number < newNumber)
		return CUnicodeString(strings->Texts[number]);
	CUnicodeString text = ReadString();
	strings->Texts.emplace_back(text);
	return text;
}

void CArchive::WriteObject(const IObject* object)
{
	// Null becomes an empty name, which ReadObject turns back into null; hence the check below
	// that a real object has a name.
	if (object == nullptr) {
		WriteUniqueString({});
		return;
	}
	const CUnicodeString name = GetRegisteredName(*object);
	Verify(!name.empty(), "objects are stored by the registered name of their class");
	WriteUniqueString(name);
	const_cast<IObject*>(object)->Serialize(*this); // a storing archive only reads the object
}

CPtr<IObject> CArchive::ReadObject()
{
	return Brindle::ReadObject(*this, [](std::u16string_view) { return true; });
}

namespace {

// Objects inside of objects are read, and later destroyed, by recursion. Nobody nests them deeply. They are counted for
// the thread, since an object may hold an archive of its own.
class CObjectNesting {
public:
	explicit CObjectNesting(CArchive& archive)
	{
		constexpr int deepest = 16;
		// Checked before counting: when this raises, the destructor doesn't run, so the depth must
		// be unchanged. Sixteen levels pass, the seventeenth fails.
		archive.Check(depth < deepest);
		++depth;
	}
	~CObjectNesting() { --depth; }

private:
	static inline thread_local int depth = 0;
};

} // namespace

CPtr<IObject> ReadObject(CArchive& archive, bool (*isAllowed)(std::u16string_view className))
{
	const CUnicodeString name = archive.ReadUniqueString();
	if (name.empty())
		return nullptr;
	// The caller's filter sees the name before anything is created from it.
	archive.Check(isAllowed(name));
	const CObjectNesting nesting(archive);
	CPtr<IObject> object = DoCreateObject(name);
	object->Serialize(archive);
	return object;
}

void CArchive::SerializeSmallValue(std::int32_t& value)
{
	if (IsStoring())
		WriteSmallValue(value);
	else
		value = ReadSmallValue();
}

void CArchive::SerializeBool(bool& value)
{
	if (IsStoring())
		WriteBool(value);
	else
		value = ReadBool();
}

void CArchive::SerializeString(CUnicodeString& text)
{
	if (IsStoring())
		WriteString(text);
	else
		text = ReadString();
}

void CArchive::SerializeUniqueString(CUnicodeString& text)
{
	if (IsStoring())
		WriteUniqueString(text);
	else
		text = ReadUniqueString();
}

int CArchive::SerializeVersion(int current, int oldest)
{
	int version = current;
	SerializeSmallValue(version);
	if (version < oldest || version > current)
		GenerateCheck(ERR_BAD_ARCHIVE_VERSION, GetName(), UnicodeStr(version), UnicodeStr(current));
	return version;
}

int CArchive::ReadCount(int smallestElement)
{
	const int count = ReadSmallValue();
	CheckCount(count, smallestElement);
	return count;
}

void CArchive::CheckCount(std::int64_t count, int smallestElement)
{
	Check(count >= 0);
	// The file is asked for its length only when the buffer doesn't already hold enough. Dividing
	// avoids the overflow that multiplying the count could bring.
	const std::int64_t inBuffer = filled - position;
	if (count <= inBuffer / smallestElement)
		return;
	Check(count <= GetBytesLeft() / smallestElement);
}

void CArchive::FailBadArchive() { GenerateCheck(ERR_BAD_ARCHIVE, GetName()); }

// When loading, the file is ahead by the unread bytes: at 4096 with 10 of 4096 used, this gives
// 10. When storing, filled stays 0 and the waiting bytes are added.
std::int64_t CArchive::GetPosition() const { return file.GetPosition() + position - filled; }

void CArchive::Seek(std::int64_t newPosition)
{
	Flush();
	position = filled = 0;
	file.Seek(newPosition, TSeekFrom::Begin);
}

std::int64_t CArchive::GetBytesLeft() const { return file.GetLength() - GetPosition(); }

void CArchive::CopyTo(CArchive& target, std::int64_t size)
{
	CheckCount(size);
	for (std::byte bytes[16384]; size > 0; size -= std::ssize(bytes)) {
		const int count = static_cast<int>(std::min<std::int64_t>(size, std::ssize(bytes)));
		Read(bytes, count);
		target.Write(bytes, count);
	}
}

void CArchive::Flush()
{
	// The position is reset before the file writes, so bytes whose writing failed are not written
	// again by a later flush.
	if (IsStoring() && position > 0)
		file.Write(buffer.get(), std::exchange(position, 0));
}

void CArchive::Close() { Flush(); }

} // namespace Brindle
