#pragma once

#include "base/File.h"
#include "base/Path.h"

#include <fstream>

// A settings file for as long as the object lives. An engine reads its file anew for every request.
class COptionsFile {
public:
	const CUnicodeString Path = TempFile::New(u"options", u"ini");

	explicit COptionsFile(std::string_view options) { std::ofstream(Utf8Str(Path)) << options << '\n'; }
	~COptionsFile() { TempFile::Delete(Path); }
	COptionsFile(const COptionsFile&) = delete;
	COptionsFile& operator=(const COptionsFile&) = delete;
};
