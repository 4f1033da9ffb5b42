#pragma once

#include "base/File.h"

namespace Brindle {

// A file that is written anew. Its old content stays until Close: the new one grows beside it, so that a full disk
// costs nothing. What is no file of a folder, such as a device, is written directly.
class CFileReplacement : public CFile {
public:
	explicit CFileReplacement(std::u16string_view path);
	~CFileReplacement() override;

	void Close() override;

private:
	std::string path;
	std::string newPath; // empty when there is none, or no more
};

} // namespace Brindle
