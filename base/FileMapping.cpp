#include "base/FileMapping.h"

#include "base/Error.h"
#include "base/Path.h"

#include <bit>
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

static std::size_t roundUp(std::size_t size, std::size_t alignment)
{
	return (size + alignment - 1) & ~(alignment - 1);
}

// Address space of a size that is a multiple of the alignment, and that nothing else uses.
static std::byte* reserve(std::size_t size, std::size_t alignment)
{
	const std::size_t total = size + alignment;
	void* const place = mmap(nullptr, total, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
	if (place == MAP_FAILED)
		ThrowMemoryException();
	std::byte* const begin = static_cast<std::byte*>(place);
	std::byte* const aligned = reinterpret_cast<std::byte*>(roundUp(reinterpret_cast<std::size_t>(begin), alignment));
	if (aligned != begin)
		munmap(begin, aligned - begin);
	munmap(aligned + size, begin + total - (aligned + size));
	return aligned;
}

void CFileMapping::Open(std::u16string_view fileName)
{
	Verify(handle < 0, "this mapping is open already");
	const std::string path = NativePath(fileName);
	handle = open(path.c_str(), O_RDONLY | O_CLOEXEC);
	if (handle < 0)
		throw CFileException::FromSystem(errno, fileName);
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
	for (const CView& view : views)
		munmap(view.address, view.size);
	views.clear();
	if (handle >= 0)
		close(std::exchange(handle, -1));
}

const std::byte* CFileMapping::MapView(std::int64_t offset, std::int64_t size, std::size_t alignment)
{
	const std::size_t pageSize = sysconf(_SC_PAGESIZE);
	Verify(std::has_single_bit(alignment) && offset % pageSize == 0, "views begin at whole pages");
	// Reading behind the end of a file would end the process, so its present length counts.
	if (offset < 0 || size <= 0 || size > lengthOf(handle, name) - offset)
		throw CFileException(TFileFailure::BadSeek, name);

	alignment = std::max(alignment, pageSize);
	views.reserve(views.size() + 1);
	const std::size_t reserved = roundUp(size, alignment);
	std::byte* const place = reserve(reserved, alignment);
	views.push_back({place, reserved});
	if (mmap(place, size, PROT_READ, MAP_PRIVATE | MAP_FIXED, handle, offset) == MAP_FAILED)
		throw CFileException::FromSystem(errno, name);
	return place;
}

} // namespace Brindle
