#pragma once

#include "base/Guid.h"
#include "base/Path.h"

#include <filesystem>

// An empty folder for as long as the object lives.
class CTemporaryFolder {
public:
	const std::filesystem::path Path = std::filesystem::temp_directory_path() / Utf8Str(CreateGuidText());

	CTemporaryFolder() { std::filesystem::create_directory(Path); }
	~CTemporaryFolder() { std::filesystem::remove_all(Path); }
	CTemporaryFolder(const CTemporaryFolder&) = delete;
	CTemporaryFolder& operator=(const CTemporaryFolder&) = delete;
};
