#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"

class CSemanticClass;
class CSemanticDictionary;
struct CConstituentTextInfo;

// A node in the tree of meanings of a sentence. So far it has only what the links of later sentences read.
class CConstituent : public CManaged {
public:
	const CSemanticDictionary* Dictionary = nullptr;
	const CSemanticClass* Class = nullptr;          // may be missing
	const CConstituentTextInfo* TextInfo = nullptr; // may be missing
	CGrammarValueSet GrammarValue;

	CUnicodeString GetDebugName() const;
};
