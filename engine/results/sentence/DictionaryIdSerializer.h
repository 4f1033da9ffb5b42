#pragma once

#include "base/Archive.h"

class CSemanticConstituentImpl;
class CSemanticDictionary;
class CSemanticSentenceImpl;

// What all records in the archive of one sentence share.
class CDictionaryIdSerializer {
public:
	static constexpr int CurrentVersion = 87;

	const int Version; // of the archive
	const CSemanticDictionary& Dictionary;
	CSemanticSentenceImpl& Sentence; // has all its constituents before a record that names one is read

	// By its index in the sentence; it may be missing.
	void WriteConstituentRef(CArchive& archive, const CSemanticConstituentImpl* constituent) const;
	CSemanticConstituentImpl* ReadConstituentRef(CArchive& archive) const;
};

// Two bytes for most numbers, six for the others.
void SerializeCompactInt(CArchive& archive, std::int32_t& value);
