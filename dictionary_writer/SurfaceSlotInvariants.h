#pragma once

#include "dictionary_writer/DictionaryFile.h"
#include "foundation/FixedPoint.h"

#include <deque>

namespace DictionaryWriter {

class CDictionary;

// What surface slots of different languages and words have in common.
struct CSurfaceSlotInvariantDescription {
	std::u16string Name;
	CQuality Weight = {};
	std::vector<const CSurfaceSlotInvariantDescription*> PreferredSubstitutes = {}; // best first

	// Found by the writer.
	std::int32_t Number = -1;
};

class CSurfaceSlotInvariants {
public:
	CSurfaceSlotInvariantDescription& Add(CSurfaceSlotInvariantDescription description);

	void Write(CDictionary& dictionary) const;

private:
	std::deque<CSurfaceSlotInvariantDescription> invariants;
};

} // namespace DictionaryWriter
