#pragma once

#include "base/Path.h"

#include <filesystem>

// As long as this lives, debug logs have no viewer.
class CHiddenViewer {
public:
	const std::filesystem::path Path = std::filesystem::path(Utf8Str(GetBinariesDir())) / "XMLViewer.exe";

	CHiddenViewer() : isInstalled(exists(Path))
	{
		if (isInstalled)
			rename(Path, hidden);
	}
	~CHiddenViewer()
	{
		remove(Path);
		if (isInstalled)
			rename(hidden, Path);
	}
	CHiddenViewer(const CHiddenViewer&) = delete;
	CHiddenViewer& operator=(const CHiddenViewer&) = delete;

private:
	const std::filesystem::path hidden = Path.native() + ".hidden";
	const bool isInstalled;
};
