#pragma once

#include "base/HeapManager.h"

// What is made for a sentence lies on its heap and goes with it, as in the engine. A fixture has its dictionary and its
// context before this member, and its trees behind it.
class CSentenceHeap {
	CHeapManager heap;
	const CMemoryManagerSwitcher switcher{&heap};
};
