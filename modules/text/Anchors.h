#pragma once

#include "base/Base.h"

#include <deque>
#include <mutex>

namespace Text {

// The places that positions, ranges and blocks hold while somebody uses them.

enum class TAnchorKind { Position, RangeBegin, RangeEnd };

struct CAnchor {
	int Offset;
	TAnchorKind Kind;
};

class CAnchors {
public:
	// Threads that read the same document make and free theirs at any time.
	CAnchor* Create(int offset, TAnchorKind kind);
	void Free(CAnchor* anchor);

	// New text has taken the place of old text; or blocks were inserted.
	void Replace(int begin, int end, int newLength, bool areBlocks);

private:
	std::mutex lock;
	std::deque<CAnchor> anchors;
	std::vector<CAnchor*> unused;
};

} // namespace Text
