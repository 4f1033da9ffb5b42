#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <unistd.h>

// Temporary files that are made while it lives come into a folder of their own.
class CWatchedFolder {
public:
	const std::filesystem::path Path = testing::TempDir() + "watched" + std::to_string(getpid());

	CWatchedFolder()
	{
		create_directories(Path);
		setenv("TMPDIR", Path.c_str(), true);
	}
	~CWatchedFolder()
	{
		setenv("TMPDIR", Path.parent_path().c_str(), true);
		remove_all(Path);
	}
	int CountFiles() const { return static_cast<int>(std::distance(std::filesystem::directory_iterator(Path), {})); }
};
