#pragma once

#include "base/DynamicBitSet.h"
#include "base/ShortArray.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "syntax/precise/ConstituentTextInfo.h"

class CGenericLexicalArc;
class CGenericLexicalStructure;
class CLogCoordSystem;
class CPreciseConstituent;
class CSemanticDictionary;
struct CBracketPunctuators;

// How a constituent is set off from its neighbours.
struct CConstituentPunctuationRecord {
	struct CEdge {
		std::int32_t Choice = UndefinedPunctuator;
		bool IsBinding = false; // nothing else could explain that punctuator
	};

	// Those of the slot that it fills which are left; none for the root.
	CArray<CSlotPunctuationVariant> Variants;
	CEdge Left;
	CEdge Right;
};

// Finds out which punctuators of the text a finished tree explains, and at the edge of which constituent each stands;
// and what is left of the text then, which a translation has to carry over as it is.
//
// It serves one tree, which must outlive it. Positions are logical ones; sets of punctuators have a bit for each.
class CPunctuationDetector {
public:
	using CSpans = CArray<CSourceTextSpan>;

	// Pieces of the root's text that belong to no word and to no explained punctuator.
	CSpans UncoveredTextSpans;
	// Pairs of ignorable brackets that no constituent stands for; both lists have the same order.
	CSpans OpeningBracketSpans;
	CSpans ClosingBracketSpans;

	CPunctuationDetector(const CSemanticDictionary& dictionary, const CGenericLexicalStructure& words,
	                     const CLogCoordSystem& coords);
	// With those of an overt constituent's sentence.
	explicit CPunctuationDetector(const CPreciseConstituent& constituent);
	CPunctuationDetector(const CPunctuationDetector&) = delete;

	// Once, before all questions.
	void Detect(const CPreciseConstituent& root);

	// What words, slots, conjunctions and brackets have taken of the text at a position.
	std::uint32_t GetClaimedPunctuators(int position) const { return claimedPunctuators[position]; }
	// These, what is written together with them, and what the edges of constituents have chosen without finding it.
	std::uint32_t GetAccountedPunctuators(int position) const { return accountedPunctuators[position]; }
	// Every overt constituent of the tree has one.
	const CConstituentPunctuationRecord& GetRecord(const CPreciseConstituent& constituent) const;
	// Adds the punctuators at its edges, and its brackets.
	void FillTextInfo(const CPreciseConstituent& constituent, CConstituentTextInfo& info) const;

private:
	const CSemanticDictionary& dictionary;
	const CGenericLexicalStructure& words;
	const CLogCoordSystem& coords;
	// The text of the root's word, which is the whole sentence.
	int spanBegin = CSourceTextSpan::NoPosition;
	int spanEnd = CSourceTextSpan::NoPosition;

	CHashMap<const CPreciseConstituent*, CConstituentPunctuationRecord> constituentRecords;
	CArray<const CPreciseConstituent*> bracketedConstituents;
	// By position: those that begin or end there, parents first.
	CArray<CShortArray<const CPreciseConstituent*, 4>> positionConstituents;
	CArray<std::uint32_t> accountedPunctuators;
	CArray<std::uint32_t> claimedPunctuators;

	// ==== Choosing: PunctuationDetector.cpp

	CConstituentPunctuationRecord& CollectVariants(const CPreciseConstituent& constituent);
	void accountAroundChild(const CPreciseConstituent& parent, int slot);
	void accountForCore(const CPreciseConstituent& constituent);
	void ResolvePunctuator(std::int32_t punctuator, int position);
	void PropagateChoices(const CPreciseConstituent& constituent);
	void accountForChoices();
	CConstituentPunctuationRecord& recordOf(const CPreciseConstituent& constituent);

	// ==== Pieces of text: PunctuationDetectorSpans.cpp

	void DetectUnmatchedBrackets();
	bool areBracketsUnexplained(const CBracketPunctuators& brackets) const;
	void CollectUncoveredText(const CPreciseConstituent& root);
	void clearAccountedText(int position, CDynamicBitSet& uncovered) const;
	void setMissingClosingBracket(const CPreciseConstituent& constituent, CSourceTextSpan& span) const;
	const CGenericLexicalArc* FindPunctuatorSegment(std::int32_t punctuator, int position) const;
	void SetPunctuatorText(std::int32_t punctuator, int position, CSourceTextSpan& span) const;
};
