#pragma once

#include "dictionary/rules/StateSet.h"

namespace DictionaryWriter {

// A stretch of a pattern whose places are the states of an automaton: where it may begin and end. At first it is empty.
struct CPatternPart {
	CStateSet First = {};
	CStateSet Last = {};
	bool IsOptional = true;

	void AddAlternative(const CPatternPart& other)
	{
		First |= other.First;
		Last |= other.Last;
		IsOptional |= other.IsOptional;
	}

	// The automaton must already lead from the last states of this one to the first ones of the other.
	void Append(const CPatternPart& next)
	{
		if (IsOptional)
			First |= next.First;
		Last = next.IsOptional ? Last | next.Last : next.Last;
		IsOptional &= next.IsOptional;
	}
};

} // namespace DictionaryWriter
