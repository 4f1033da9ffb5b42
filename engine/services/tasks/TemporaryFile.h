#pragma once

#include "base/Path.h"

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
