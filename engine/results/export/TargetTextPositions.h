#pragma once

#include "base/OrderedMap.h"
#include "sembra/SemanticSentence.h"

class CConstituent;
struct CTargetLexicalStructure;
struct CTargetPunctuator;
struct CTargetWord;

// Where a translation has the words of its tree. Between two words lies a gap, with or without punctuators; parts of
// one written word have gaps too.
class CTargetTextPositions {
public:
	CTargetTextPositions(const CTargetLexicalStructure& text, const CConstituent& root);

	std::span<const SembraEngine::CSemanticLogCoord> GetGaps() const { return gaps; }
	// None for a node that has no word of its own.
	const CTargetWord* FindWord(const CConstituent& node) const
	{
		const CPlacedWord* const found = words.Find(&node);
		return found != nullptr ? found->Word : nullptr;
	}

	// For the core or the constituent of a node; without words it has no place.
	template <class TPlaced>
	void SetWordPlace(const CConstituent& node, TPlaced& placed) const
	{
		if (const CPlacedWord* const word = words.Find(&node))
			setPlace(word->Span, placed);
	}
	template <class TPlaced>
	void SetSubtreePlace(const CConstituent& node, TPlaced& placed) const
	{
		if (const CSpan* const span = subtreeSpans.Find(&node))
			setPlace(*span, placed);
	}

private:
	// The gaps around a stretch.
	struct CSpan {
		int First;
		int Last;
	};
	struct CPlacedWord {
		const CTargetWord* Word;
		CSpan Span;
	};

	CArray<SembraEngine::CSemanticLogCoord> gaps;
	COrderedMap<const CConstituent*, CPlacedWord> words;
	COrderedMap<const CConstituent*, CSpan> subtreeSpans;

	int lastGap() const { return static_cast<int>(gaps.size()) - 1; }
	void AddPunctuator(const CTargetPunctuator& punctuator);
	void AddWord(const CTargetWord& word);
	std::optional<CSpan> ComputeSpans(const CConstituent& node);

	template <class TPlaced>
	void setPlace(const CSpan& span, TPlaced& placed) const
	{
		placed.Begin = gaps[span.First].End;
		placed.End = gaps[span.Last].Begin;
		placed.LogBegin = span.First;
		placed.LogEnd = span.Last;
	}
};
