#pragma once

#include <cerrno>
#include <iostream>
#include <system_error>
#include <unistd.h>

// The viewer of debug logs prints by itself, and the engine doesn't wait for it. It inherits one end of a pipe, which
// the other end tells when it is gone.
class CViewerWait {
public:
	CViewerWait()
	{
		std::cout << std::flush;
		if (pipe(ends) != 0)
			throw std::system_error(errno, std::generic_category(), "the viewer");
	}
	~CViewerWait()
	{
		close(ends[1]);
		char nothing;
		while (read(ends[0], &nothing, 1) < 0 && errno == EINTR) {
		}
		close(ends[0]);
	}
	CViewerWait(const CViewerWait&) = delete;
	CViewerWait& operator=(const CViewerWait&) = delete;

private:
	int ends[2];
};
