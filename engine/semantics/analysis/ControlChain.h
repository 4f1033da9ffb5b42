#pragma once

#include "syntax/precise/PreciseConstituent.h"

// Constituents of one syntactic structure that must end up with the same lexical class: a controller, its proforms,
// and theirs in turn.
class CControlChain {
public:
	using CConstituents = CShortArray<const CPreciseConstituent*, 4>;

	CConstituents Members; // the head comes first
	// Those that every member may have, in the head's order.
	CArray<const CSemanticClass*> CommonClasses;
	// Words with a class of their own that are controlled from here. The chain's class has a say in their links.
	CConstituents ControlledProforms;

	explicit CControlChain(const CPreciseConstituent& head);

	const CPreciseConstituent& GetHead() const { return *Members[0]; }
	bool HasMember(const CPreciseConstituent& constituent) const;
	// Some class is still to be chosen.
	bool IsOpen() const { return CommonClasses.size() > 1; }

	// Nobody is added twice.
	void AddMember(const CPreciseConstituent& member);
	void AddControlledProform(const CPreciseConstituent& proform);
};

bool AdmitsLexicalClass(const CPreciseConstituent& constituent, const CSemanticClass& lexicalClass);
