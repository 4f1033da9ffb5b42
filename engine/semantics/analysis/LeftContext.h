#pragma once

#include "base/Base.h"

// The sentences that were analysed before the current one, in the order of the text.
class CLeftContext {
public:
	void Clear()
	{
		sentences.clear();
		position = 0;
	}

private:
	CArray<CPtr<const IObject>> sentences;
	int position = 0; // behind the last sentence before the current one
};
