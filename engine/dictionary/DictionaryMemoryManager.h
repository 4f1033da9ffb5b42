#pragma once

#include "base/FileMapping.h"
#include "dictionary/Reference.h"

class CSemanticDictionary;

// The first 64 KiB of every compiled file say where its sections lie. The writer makes this table too.
struct CSectionTable {
	static constexpr std::int32_t Magic = 13114;
	static constexpr std::int32_t Version = 1;
	static constexpr int Size = 65536;
	static constexpr int EntryCount = 5460;

	enum TFlags : std::int32_t { Present = 1, FileBacked = 8 };
	struct CEntry {
		std::int32_t Size;
		std::int32_t Offset;
		std::int32_t Flags;
	};

	std::int32_t MagicNumber;
	std::int32_t VersionNumber;
	CEntry Entries[EntryCount];
	std::int32_t Unused[2];
};
static_assert(sizeof(CSectionTable) == CSectionTable::Size);

// Maps compiled dictionary files read-only, section by section, and opens the sections that are read as files. A main
// dictionary and its user dictionary share one manager and so one list of blocks.
class CDictionaryMemoryManager {
public:
	// One file-backed section as a file of its own.
	class CDicFileHandle;

	// The dictionary that the manager belongs to, none for a file without one (user frequency statistics).
	explicit CDictionaryMemoryManager(CSemanticDictionary* dictionary) : dictionary(dictionary) {}
	~CDictionaryMemoryManager();
	CDictionaryMemoryManager(const CDictionaryMemoryManager&) = delete;
	CDictionaryMemoryManager& operator=(const CDictionaryMemoryManager&) = delete;

	CSemanticDictionary* Dictionary() const { return dictionary; }

	// Maps one more file and answers the start of its first mapped section, which holds at least so many bytes. A
	// file that is refused leaves nothing mapped or registered.
	const void* Open(std::u16string_view path, int smallestHeader);
	// Unmaps the file that was mapped last.
	void Close();

	int MappingCount() const { return static_cast<int>(mappings.size()); }
	const CUnicodeString& GetMappedFileName(int index) const;
	CPtr<CDicFileHandle> OpenFileSection(int index) const;

	struct CBlock {
		const std::byte* Base;
		CSectionTable::CEntry Section;
	};
	const std::vector<CBlock>& Blocks() const { return blocks; }

private:
	struct CMapping;
	struct CFileSection {
		std::u16string Path;
		CSectionTable::CEntry Section;
	};

	CSemanticDictionary* const dictionary;
	std::vector<CBlock> blocks;
	std::vector<std::unique_ptr<CMapping>> mappings;
	std::vector<CFileSection> fileSections;
};
