/*
 * Reserves ranges of addresses, and maps stretches of a file for reading, either into such a range
 * or wherever the system puts them. A view at a given place replaces that part of the reservation,
 * and closing the mapping puts the reservation back, so the range has no holes until the address
 * space itself goes. Each view is listed with its kind, because Close treats the two differently.
 */
#include "base/FileMapping.h"

#include "base/Error.h"
#include "base/Path.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Brindle {

static std::int64_t lengthOf(int handle, std::u16string_view name)
{
	struct stat status;
	if (fstat(handle, &status) < 0)
		throw CFileException::FromSystem(errno, name);
	return status.st_size;
}

static void* mapNothing(void* place, std::size_t size, int flags)
{
	return mmap(place, size, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | flags, -1, 0);
}

CAddressSpace::CAddressSpace(std::size_t size, std::size_t alignment) : size(size)
{
	// The surplus leaves room to shift the start: with an alignment of 0x10000 and a place of
	// 0x12345000, before is 0xB000 and begin 0x12350000. Both ends are then given back.
	const std::size_t total = size + alignment;
	void* const place = mapNothing(nullptr, total, 0);
	if (place == MAP_FAILED)
		ThrowMemoryException();
	const std::size_t before = -reinterpret_cast<std::size_t>(place) % alignment;
	begin = static_cast<std::byte*>(place) + before;
	// munmap refuses a length of zero.
	if (before != 0)
		munmap(place, before);
	munmap(begin + size, total - before - size);
}

CAddressSpace::~CAddressSpace() { munmap(begin, size); }

void CFileMapping::Open(std::u16string_view fileName)
{
	Verify(handle < 0, "this mapping is open already");
	const std::string path = NativePath(fileName);
	handle = open(path.c_str(), O_RDONLY | O_CLOEXEC);
	if (handle < 0)
		throw CFileException::FromSystem(errno, fileName);
	// A failure here closes the handle again, so that the object can be opened anew.
	try {
		name = fileName;
		length = lengthOf(handle, name);
	} catch (...) {
		Close();
		throw;
	}
}

void CFileMapping::Close() noexcept
{
	for (const CView& view : views) {
		if (view.isInAddressSpace)
			mapNothing(view.address, view.size, MAP_FIXED); // nobody else may get the place
		else
			munmap(view.address, view.size);
	}
	views.clear();
	if (handle >= 0)
		close(std::exchange(handle, -1));
}

const std::byte* CFileMapping::MapView(std::int64_t offset, std::int64_t size, std::byte* place)
{
	Verify(offset % sysconf(_SC_PAGESIZE) == 0, "views begin at whole pages");
	// Reading behind the end of a file would end the process, so its present length counts.
	if (offset < 0 || size <= 0 || size > lengthOf(handle, name) - offset)
		throw CFileException(TFileFailure::BadSeek, name);

	// Room comes first, so that push_back can't throw after mmap and leave a view that Close
	// doesn't know.
	views.reserve(views.size() + 1);
	void* const view = mmap(place, size, PROT_READ, MAP_PRIVATE | (place != nullptr ? MAP_FIXED : 0), handle, offset);
	if (view == MAP_FAILED)
		throw CFileException::FromSystem(errno, name);
	views.push_back({view, static_cast<std::size_t>(size), place != nullptr});
	return static_cast<const std::byte*>(view);
}

} // namespace Brindle
