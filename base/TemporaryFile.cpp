#include "base/TemporaryFile.h"

#include "base/Error.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <unistd.h>

namespace Brindle {

static std::string createFile(std::u16string_view prefix, std::u16string_view extension)
{
	const char* const configured = std::getenv("TMPDIR");
	const CUnicodeString folder = UnicodeStr(configured != nullptr && *configured != '\0' ? configured : "/tmp");
	const CUnicodeString ending = extension.empty() ? CUnicodeString() : Format(u".%0", {extension});
	const CUnicodeString pattern = MergePath(folder, Format(u"%0XXXXXX%1", {prefix, ending}));
	std::string path = NativePath(pattern);
	const int handle = mkostemps(path.data(), static_cast<int>(Utf8Str(ending).size()), O_CLOEXEC);
	if (handle < 0)
		throw CFileException::FromSystem(errno, pattern);
	close(handle);
	return path;
}

// The other constructor has made a whole object: the file goes even if there is no memory for its name.
CTemporaryFile::CTemporaryFile(std::u16string_view prefix, std::u16string_view extension)
	: CTemporaryFile(createFile(prefix, extension))
{
	name = UnicodeStr(nativePath);
}

// What can't be deleted lies among other temporary files, where the system cleans up.
CTemporaryFile::~CTemporaryFile()
{
	if (!nativePath.empty())
		std::remove(nativePath.c_str());
}

CUnicodeString CTemporaryFile::Keep()
{
	nativePath.clear();
	return std::move(name);
}

CUnicodeString TempFile::New(std::u16string_view prefix, std::u16string_view extension)
{
	return CTemporaryFile(prefix, extension).Keep();
}

} // namespace Brindle
