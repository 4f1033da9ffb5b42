#pragma once

#include "base/Path.h"

#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <unistd.h>

// As long as this lives, debug logs have no viewer.
class CHiddenViewer {
public:
	const std::filesystem::path Path = std::filesystem::path(Utf8Str(GetBinariesDir())) / "XMLViewer.exe";

	CHiddenViewer()
	{
		// Test programs run side by side and have one viewer between them.
		flock(folder, LOCK_EX);
		isInstalled = exists(Path);
		if (isInstalled)
			rename(Path, hidden);
	}
	~CHiddenViewer()
	{
		remove(Path);
		if (isInstalled)
			rename(hidden, Path);
		close(folder);
	}
	CHiddenViewer(const CHiddenViewer&) = delete;
	CHiddenViewer& operator=(const CHiddenViewer&) = delete;

private:
	const std::filesystem::path hidden = Path.native() + ".hidden";
	const int folder = open(Path.parent_path().c_str(), O_RDONLY | O_CLOEXEC);
	bool isInstalled = false;
};
