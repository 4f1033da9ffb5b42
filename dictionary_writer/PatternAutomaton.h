#pragma once

#include "dictionary/rules/StateSet.h"

#include <map>

namespace DictionaryWriter {

// A pattern (RegularExpressions.h tells how it is written) as an automaton with a state for every place that reads a
// character, and one to begin in. Two places are joined when one may be read behind the other.
struct CPatternAutomaton {
	explicit CPatternAutomaton(std::u16string_view pattern);

	struct CState {
		CStateSet Prev;
		CStateSet Next;
	};
	std::vector<CState> States;
	CStateSet Initial;
	CStateSet Final;

	std::map<char16_t, CStateSet> Symbols; // the states that read each
	CStateSet StatesBefore(const CStateSet& readers) const
	{
		CStateSet previous;
		readers.ForEach([&](int state) { previous |= States[state].Prev; });
		return previous;
	}

	// The named parts, in the order of the pattern.
	struct CBlock {
		std::u16string Name;
		CStateSet Initial;
		CStateSet Final;
	};
	std::vector<CBlock> Blocks;
	std::map<int, int> BlocksOfStates; // indexes into Blocks
	// What stands around the named parts; meaningful if IsTemplate.
	std::vector<std::u16string> Literals;
	bool IsTemplate = true;

	int AddState();
	void Join(const CStateSet& from, const CStateSet& to);
};

} // namespace DictionaryWriter
