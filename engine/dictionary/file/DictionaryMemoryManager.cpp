/*
 * Maps dictionary files into one reserved stretch of addresses, where a block's number fixes its
 * place. Open builds a mapping aside, lets it check and map its sections, and merges its lists
 * into the manager's only after that. Close cuts as many items off the ends of those lists, so
 * files leave in the reverse order of opening. File-backed sections are just noted and opened on
 * request.
 */
#include "dictionary/file/DictionaryMemoryManager.h"

// One mapped file. Its blocks are registered with the holder while it lives.
class CDictionaryMemoryManager::CMapping {
public:
	CMapping(CDictionaryMemoryManager& manager, std::u16string_view path, CError badFile)
		: manager(manager), badFile(badFile), file(path)
	{
	}
	~CMapping()
	{
		// This runs before the member file is destroyed, and also when MapSections fails half-way:
		// views then lists just what was registered.
		for (const CView& view : views) {
			ISenseStore::Instance().UnregisterBlocks(&manager, view.Base, view.Size, DictionaryBlockSize,
			                                         view.FirstBlock);
		}
	}

	void MapSections()
	{
		check(file.GetLength() >= CSectionTable::Size);
		table = reinterpret_cast<const CSectionTable*>(file.MapView(0, CSectionTable::Size));
		if (table->MagicNumber != CSectionTable::Magic || table->VersionNumber != CSectionTable::Version)
			GenerateCheck(ERR_BAD_ARCHIVE_VERSION, FileName());
		for (const CSectionTable::CEntry* section = table->Entries; section != std::end(table->Entries);) {
			if (section->IsMapped())
				section = mapRun(section);
			else
				addFileSection(*section++);
		}
	}

	const CUnicodeString& FileName() const { return file.GetFileName(); }

	const void* Header(int smallestSize) const
	{
		check(!Blocks.empty() && Blocks.front().Section.Size >= smallestSize);
		return Blocks.front().Base;
	}

	std::vector<CBlock> Blocks;
	std::vector<CFileSection> FileSections;

private:
	struct CView {
		const std::byte* Base;
		std::int64_t Size;
		int FirstBlock;
	};

	CDictionaryMemoryManager& manager;
	const CError badFile;
	CFileMapping file;
	const CSectionTable* table = nullptr;
	std::vector<CView> views;

	void check(bool isSound) const
	{
		if (!isSound)
			GenerateCheck(badFile, FileName());
	}
	bool isInsideFile(std::int64_t offset, std::int64_t size) const
	{
		// An offset beyond the end makes the difference negative, and no size passes then.
		return offset >= 0 && size >= 0 && size <= file.GetLength() - offset;
	}

	void addFileSection(const CSectionTable::CEntry& section)
	{
		if (!section.IsPresent())
			return;
		// Without a known size only the start is checked; a section may then begin right at the
		// end of the file.
		check(section.Size == CFileSectionAdapter::UnknownLength ? isInsideFile(section.Offset, 0)
		                                                         : isInsideFile(section.Offset, section.Size));
		FileSections.push_back({&file, section});
	}

	// Sections that fill their blocks and the one behind them become one view. Returns the entry after them.
	const CSectionTable::CEntry* mapRun(const CSectionTable::CEntry* first)
	{
		const CSectionTable::CEntry* last = first;
		// A section fills its block when less than 64 KiB are left, too little for another aligned
		// section to begin there.
		while (last->FillsBlock() && last + 1 != std::end(table->Entries) && last[1].IsMapped())
			++last;

		for (const CSectionTable::CEntry* section = first; section <= last; ++section) {
			check(section->Size > 0 && section->Size <= DictionaryBlockSize);
			// One view shows bytes of the file in a row, so each section must lie exactly one
			// block behind the one before.
			check(section->Offset == first->Offset + (section - first) * DictionaryBlockSize);
		}
		const std::int64_t size = (last - first) * DictionaryBlockSize + last->Size;
		check(first->Offset % CSectionTable::SectionAlignment == 0 && isInsideFile(first->Offset, size));

		// Blocks of this file aren't merged yet, so both lists count: with 3 in the manager and 2
		// here, the run starts at block 5.
		const int firstBlock = static_cast<int>(manager.blocks.size() + Blocks.size());
		check(firstBlock + (last - first) < MaxDictionaryBlocks);

		std::byte* const place = manager.space.GetBegin() + firstBlock * DictionaryBlockSize;
		const std::byte* const base = file.MapView(first->Offset, size, place);
		// Room is made first: if push_back failed after the registration, the destructor wouldn't
		// know of the view and its blocks would stay registered.
		views.reserve(views.size() + 1);
		ISenseStore::Instance().RegisterBlocks(&manager, base, size, DictionaryBlockSize, firstBlock);
		views.push_back({base, size, firstBlock});
		for (const CSectionTable::CEntry* section = first; section <= last; ++section)
			Blocks.push_back({base + (section - first) * DictionaryBlockSize, *section});
		return last + 1;
	}
};

CDictionaryMemoryManager::CDictionaryMemoryManager(CSemanticDictionary* dictionary) : dictionary(dictionary) {}

CDictionaryMemoryManager::~CDictionaryMemoryManager()
{
	while (!mappings.empty())
		Close();
}

const void* CDictionaryMemoryManager::Open(std::u16string_view path, int smallestHeader, CError badFile)
{
	const CMemoryManagerSwitcher processHeap;
	auto mapping = std::make_unique<CMapping>(*this, path, badFile);
	mapping->MapSections();
	const void* header = mapping->Header(smallestHeader);

	// What can fail for lack of memory comes first, so that no list is changed without the others.
	blocks.reserve(blocks.size() + mapping->Blocks.size());
	mappings.reserve(mappings.size() + 1);
	fileSections.insert(fileSections.end(), mapping->FileSections.begin(), mapping->FileSections.end());
	blocks.insert(blocks.end(), mapping->Blocks.begin(), mapping->Blocks.end());
	mappings.push_back(std::move(mapping));
	return header;
}

void CDictionaryMemoryManager::Close()
{
	Verify(!mappings.empty(), "no file is mapped");
	// The counts belong to the mapping, so both lists are cut before it is destroyed.
	blocks.erase(blocks.end() - mappings.back()->Blocks.size(), blocks.end());
	fileSections.erase(fileSections.end() - mappings.back()->FileSections.size(), fileSections.end());
	mappings.pop_back();
}

const CUnicodeString& CDictionaryMemoryManager::GetMappedFileName(int index) const
{
	Verify(index >= 0 && index < MappingCount(), "no such mapping");
	return mappings[index]->FileName();
}

bool CDictionaryMemoryManager::Contains(const std::byte* begin, std::size_t size) const
{
	// Of 100 bytes that begin 40 before the end of a full block, 40 are counted there and 60 in
	// the next. In a gap no block matches, so size stays above 0. A size of 0 is contained
	// anywhere.
	for (const CBlock& block : blocks) { // large sections go on in the next one
		const std::byte* const end = block.Base + block.Section.Size;
		if (begin < block.Base || begin >= end)
			continue;
		const std::size_t inBlock = std::min<std::size_t>(size, end - begin);
		begin += inBlock;
		size -= inBlock;
	}
	return size == 0;
}

CPtr<CDictionaryMemoryManager::CDicFileHandle> CDictionaryMemoryManager::OpenFileSection(int index) const
{
	Verify(index >= 0 && index < static_cast<int>(fileSections.size()), "no such file section");
	const CMemoryManagerSwitcher processHeap;
	return MakeObject<CDicFileHandle>(*fileSections[index].File, fileSections[index].Section);
}

CDictionaryMemoryManager::CDicFileHandle::CDicFileHandle(const CFileMapping& file, const CSectionTable::CEntry& section)
{
	dictionaryFile.Open(file);
	// Attach takes the file's position as the section's start, so the seek must come first.
	dictionaryFile.Seek(section.Offset, TSeekFrom::Begin);
	sectionFile.Attach(dictionaryFile, section.Size);
}
