#include "modules/text/Anchors.h"

using namespace Text;

CAnchor* CAnchors::Create(int offset, TAnchorKind kind)
{
	const std::lock_guard guard(lock);
	if (unused.empty()) {
		if (unused.capacity() <= anchors.size()) // so that Free never fails
			unused.reserve(anchors.size() * 2 + 16);
		return &anchors.emplace_back(CAnchor{offset, kind});
	}
	CAnchor* const anchor = unused.back();
	unused.pop_back();
	*anchor = {offset, kind};
	return anchor;
}

void CAnchors::Free(CAnchor* anchor)
{
	const std::lock_guard guard(lock);
	unused.push_back(anchor);
	if (unused.size() == anchors.size()) {
		unused.clear();
		anchors.clear();
	}
}

void CAnchors::Replace(int begin, int end, int newLength, bool areBlocks)
{
	const int growth = newLength - (end - begin);
	for (CAnchor& anchor : anchors) {
		int& offset = anchor.Offset;
		switch (anchor.Kind) {
		case TAnchorKind::Position:
			if (offset > begin || (offset == begin && areBlocks))
				offset = std::max(offset, end) + growth;
			break;
		case TAnchorKind::RangeBegin:
			if (offset > begin || (offset == begin && end == begin))
				offset = std::max(offset, end) + growth;
			break;
		case TAnchorKind::RangeEnd:
			if (offset > begin)
				offset = offset >= end ? offset + growth : begin;
			break;
		}
	}
}
