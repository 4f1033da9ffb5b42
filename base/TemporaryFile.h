#pragma once

#include "base/Path.h"

#include <memory>

namespace Brindle {

// A new, empty file that is deleted with this object.
class CTemporaryFile {
public:
	CTemporaryFile() = default;
	~CTemporaryFile();
	CTemporaryFile(const CTemporaryFile&) = delete;
	CTemporaryFile& operator=(const CTemporaryFile&) = delete;

	const CUnicodeString& Name() const { return name; }

private:
	const CUnicodeString name = TempFile::New(u"Sembra", u"tmp");
	const std::string nativePath = NativePath(name); // so that deleting needs no memory
};

inline std::u16string_view GetNameIfAny(const std::unique_ptr<CTemporaryFile>& file)
{
	return file ? std::u16string_view(file->Name()) : std::u16string_view();
}

} // namespace Brindle
