#pragma once

#include "base/Path.h"

#include <memory>

// A new, empty file that is deleted with this object.
class CTemporaryFile {
public:
	CTemporaryFile() = default;
	~CTemporaryFile();
	CTemporaryFile(const CTemporaryFile&) = delete;
	CTemporaryFile& operator=(const CTemporaryFile&) = delete;

	const Brindle::CUnicodeString& Name() const { return name; }

private:
	const Brindle::CUnicodeString name = Brindle::TempFile::New(u"Sembra", u"tmp");
	const std::string nativePath = Brindle::NativePath(name); // so that deleting needs no memory
};

inline std::u16string_view GetNameIfAny(const std::unique_ptr<CTemporaryFile>& file)
{
	return file ? std::u16string_view(file->Name()) : std::u16string_view();
}
