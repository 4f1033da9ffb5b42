#pragma once

#include "base/Path.h"

#include <memory>

namespace Brindle {

// A new, empty file that is deleted with this object.
class CTemporaryFile {
public:
	explicit CTemporaryFile(std::u16string_view prefix = u"Sembra", std::u16string_view extension = u"tmp");
	~CTemporaryFile();
	CTemporaryFile(const CTemporaryFile&) = delete;
	CTemporaryFile& operator=(const CTemporaryFile&) = delete;

	const CUnicodeString& Name() const { return name; }
	CUnicodeString Keep(); // its name; the file stays

private:
	std::string nativePath; // so that deleting needs no memory
	CUnicodeString name;

	explicit CTemporaryFile(std::string nativePath) : nativePath(std::move(nativePath)) {}
};

inline std::u16string_view GetNameIfAny(const std::unique_ptr<CTemporaryFile>& file)
{
	return file ? std::u16string_view(file->Name()) : std::u16string_view();
}

} // namespace Brindle
