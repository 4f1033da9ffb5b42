#pragma once

#include "base/Archive.h"
#include "base/Containers.h"
#include "results/sentence/CompactIdSet.h"

class CSemanticDictionary;

// Short forms for what the cores of one archive have in common.

// The forms of a core are bits for the entries of a table, which follows all cores.
class CSyntFormsZipper {
public:
	// A set that is loaded stays empty until the table is read, and must stay in its place so long.
	void SerializeSyntForms(CArchive& archive, CCompactIdSet& forms);
	void SerializeTable(CArchive& archive, const CSemanticDictionary& dictionary, int version);

private:
	CArray<std::int32_t> table;
	CArray<std::pair<CCompactIdSet*, CDynamicBitSet>> pending;

	void loadTable(CArchive& archive, const CSemanticDictionary& dictionary, int version);
};

// Only one old version has it: each grammeme in as few bits as those of its category need that came before it.
class CGrammemesZipper {
public:
	static constexpr int Version = 59;

	void Read(CArchive& archive, const CSemanticDictionary& dictionary, CCompactGrammemeSet& grammemes);

private:
	class CBitReader;
	struct CCategory {
		CArray<std::int32_t> TarvikIds;
		CDynamicBitSet Seen;
		int SeenCount = 0;
	};
	std::optional<CArray<CCategory>> table; // it comes with the first core

	void readTable(CArchive& archive, CBitReader& bits);
	static std::int32_t readTarvikId(CArchive& archive, CBitReader& bits, CCategory& category);
};
