#pragma once

#include "base/FileMapping.h"
#include "dictionary/file/DictionaryErrors.h"
#include "dictionary/file/FileSectionAdapter.h"
#include "dictionary/file/Reference.h"

class CSemanticDictionary;

// The first 64 KiB of every compiled file say where its sections lie. The writer makes this table too.
struct CSectionTable {
	static constexpr std::int32_t Magic = 13114;
	static constexpr std::int32_t Version = 1;
	static constexpr int Size = 65536;
	static constexpr int EntryCount = 5460;
	// Mapped sections begin at multiples of this.
	static constexpr int SectionAlignment = 65536;

	enum TFlags : std::int32_t { Present = 1, FileBacked = 8 };
	// Data of more than 1 GiB is written as several sections, one behind the other, that fill whole blocks.
	struct CEntry {
		std::int32_t Size;
		std::int32_t Offset;
		std::int32_t Flags;

		bool IsPresent() const { return (Flags & Present) != 0; }
		bool IsMapped() const { return (Flags & (Present | FileBacked)) == Present; }
		bool FillsBlock() const { return Size > DictionaryBlockSize - SectionAlignment; }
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
	// One file-backed section as a file of its own. Any thread may release it.
	class CDicFileHandle : public virtual IObject {
	public:
		CDicFileHandle(const CFileMapping& file, const CSectionTable::CEntry& section);

		CBaseFile& File() { return sectionFile; }

	private:
		CFile dictionaryFile;
		CFileSectionAdapter sectionFile;
	};

	// The dictionary that the manager belongs to, none for a file without one (user frequency statistics).
	explicit CDictionaryMemoryManager(CSemanticDictionary* dictionary);
	~CDictionaryMemoryManager();
	CDictionaryMemoryManager(const CDictionaryMemoryManager&) = delete;
	CDictionaryMemoryManager& operator=(const CDictionaryMemoryManager&) = delete;

	CSemanticDictionary* Dictionary() const { return dictionary; }

	// Maps one more file and answers the start of its first mapped section, which holds at least so many bytes. A
	// file whose sections can't be right raises the given error with its path; a refused file leaves nothing behind.
	const void* Open(std::u16string_view path, int smallestHeader, CError badFile = ERR_DKT_BAD_DICTIONARY);
	// Unmaps the file that was mapped last.
	void Close();

	int MappingCount() const { return static_cast<int>(mappings.size()); }
	const CUnicodeString& GetMappedFileName(int index) const;
	// File-backed sections are counted over all files that were mapped, in the order of their tables.
	CPtr<CDicFileHandle> OpenFileSection(int index) const;

	struct CBlock {
		const std::byte* Base;
		CSectionTable::CEntry Section;
	};
	const std::vector<CBlock>& Blocks() const { return blocks; }
	// Do the mapped sections hold so many bytes from there on?
	bool Contains(const std::byte* begin, std::size_t size) const;

private:
	class CMapping;
	struct CFileSection {
		const CFileMapping* File;
		CSectionTable::CEntry Section;
	};

	CSemanticDictionary* const dictionary;
	const CAddressSpace space{DictionarySpaceSize, DictionarySpaceSize};
	std::vector<CBlock> blocks;
	std::vector<std::unique_ptr<CMapping>> mappings;
	std::vector<CFileSection> fileSections;
};
