/*
 * Checks a dictionary file against the SHA-1 digest in its header, and compares two files by
 * content. Both read in chunks, so memory use doesn't grow with the file, and both answer false
 * when a CFileException is thrown.
 */
#include "dictionary/file/DictionaryIntegrity.h"

#include "base/Digests.h"
#include "base/Path.h"
#include "dictionary/file/DictionaryMemoryManager.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/MainHeader.h"

static constexpr int ChunkSize = 1 << 18;

static bool isIntact(CFile& file)
{
	constexpr int digestEnd = offsetof(CMainHeader, Digest) + sizeof(CMainHeader::Digest);
	CMainHeader header;
	std::int32_t magic = 0;
	if (file.Read(&magic, sizeof(magic)) != sizeof(magic) || magic != CSectionTable::Magic)
		return false;
	file.Seek(CSectionTable::Size, TSeekFrom::Begin);
	if (file.Read(&header, digestEnd) != digestEnd || header.MagicNumber != CMainHeader::Magic)
		return false;
	// DigestedSize counts from the start of the main header, so what has been read already is
	// subtracted. Bytes of the file beyond that size play no part.
	std::int64_t rest = std::int64_t{header.DigestedSize} - digestEnd;
	if (rest <= 0 || file.GetLength() - file.GetPosition() < rest)
		return false;

	// The digest leaves out its own place.
	CSha1 sha1;
	sha1.Update(&header, offsetof(CMainHeader, Digest));
	std::vector<std::byte> chunk(ChunkSize);
	while (rest > 0) {
		const int count = file.Read(chunk.data(), static_cast<int>(std::min<std::int64_t>(rest, ChunkSize)));
		// Without this, a file that ends early would keep the loop running forever, as the rest
		// would no longer shrink.
		if (count == 0)
			return false;
		sha1.Update(chunk.data(), count);
		rest -= count;
	}
	return std::ranges::equal(sha1.GetDigest(), header.Digest);
}

bool CheckDictionaryIntegrity(std::uint16_t language)
{
	const CUnicodeString path = GetStandardDictionaryPath(language);
	try {
		CFile file(path, TFileMode::Read);
		return isIntact(file);
	} catch (const CFileException&) {
		return false;
	}
}

static bool haveSameContent(CFile& first, CFile& second)
{
	if (first.GetLength() != second.GetLength())
		return false;
	std::vector<std::byte> firstChunk(ChunkSize), secondChunk(ChunkSize);
	for (;;) {
		const int count = first.Read(firstChunk.data(), ChunkSize);
		if (second.Read(secondChunk.data(), ChunkSize) != count ||
		    std::memcmp(firstChunk.data(), secondChunk.data(), count) != 0)
			return false;
		// A short read marks the end. Files of exactly two chunks need a third round, which reads
		// 0 bytes from both and ends here.
		if (count < ChunkSize)
			return true;
	}
}

bool AreSameDictionaryFiles(std::u16string_view first, std::u16string_view second)
{
	if (first == second || IsSameFile(first, second))
		return true;
	try {
		CFile firstFile(first, TFileMode::Read);
		CFile secondFile(second, TFileMode::Read);
		return haveSameContent(firstFile, secondFile);
	} catch (const CFileException&) {
		return false;
	}
}
