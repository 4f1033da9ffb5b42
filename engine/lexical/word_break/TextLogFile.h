#pragma once

#include "base/File.h"

// A text file in UTF-16 that grows at its end. It is made if it isn't there.
class CTextLogFile {
public:
	explicit CTextLogFile(std::u16string_view path);

	void Write(std::u16string_view text);

private:
	CFile file;
};
