/*
 * Opens or creates the file, starts an empty one with a byte order mark, and appends each text as
 * raw UTF-16.
 */
#include "lexical/word_break/TextLogFile.h"

#include "base/Path.h"

CTextLogFile::CTextLogFile(std::u16string_view path)
	: file(path, FileExists(path) ? TFileMode::ReadWrite : TFileMode::Create)
{
	if (file.Seek(0, TSeekFrom::End) == 0)
		Write(u"\uFEFF"); // tells the order of the bytes
}

void CTextLogFile::Write(std::u16string_view text)
{
	file.Write(text.data(), static_cast<int>(text.size() * sizeof(char16_t)));
}
