#pragma once

#include "syntax/precise/PreciseChildSlot.h"

// Strings filler links into a list, first to last. A link keeps its Next until another one is appended behind it, so
// links may be taken from a list while that is walked.
class CFillerListBuilder {
public:
	CFillerListBuilder() = default;
	CFillerListBuilder(const CFillerListBuilder&) = delete;
	CFillerListBuilder& operator=(const CFillerListBuilder&) = delete;

	void Append(CPreciseFillerLink& link)
	{
		*tail = &link;
		tail = &link.Next;
	}
	// The list, which goes on with the nodes of another one if that is given. None if it is empty.
	CPreciseFillerLink* Finish(CPreciseFillerLink* rest = nullptr)
	{
		*tail = rest;
		return head;
	}

private:
	CPreciseFillerLink* head = nullptr;
	CPreciseFillerLink** tail = &head;
};
