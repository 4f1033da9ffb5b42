#pragma once

#include "base/ShortArray.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "lexical/graph/LexicalNGrammCalculator.h"

class CEllipsisNeighboursTable;
class CEllipsisTemplateItem;
class CGenericConstituent;
class CGenericConstituentsGraph;
struct CEllipsisMatch;

// Says how likely the word of an item is left out at a logical position, by what stands around it.
class CEllipsisNeighboursCalculator {
public:
	// The current engine context must know the language of the graph.
	explicit CEllipsisNeighboursCalculator(const CGenericConstituentsGraph& graph);

	// Rates a match of a restored word anew; its sum changes as the components do.
	void UpdateEllipsisQualities(const CGenericConstituent& restored, CEllipsisMatch& match) const;
	// By the words that end and begin there, against the best of them. The graph lists restored words last.
	CQuality CalculateQuality(int position, const CEllipsisTemplateItem& item) const;
	// By the punctuators that the item expects in the place of its word.
	CQuality GetPunctuationQuality(int position, const CEllipsisTemplateItem& item) const;

private:
	using CWords = CShortArray<const CGenericConstituent*, 16>;
	// A token of the n-gram model, and the best word that it stands for.
	struct CNeighbour {
		std::int32_t Key;
		CQuality Quality;
	};
	using CNeighbours = CShortArray<CNeighbour, 16>;

	const CGenericConstituentsGraph& graph;
	const CLexicalNGrammCalculator tokens;
	const CEllipsisNeighboursTable* const statistics; // may be missing

	CQuality rateMissingPreferredMembers(const CGenericConstituent& restored, const CEllipsisTemplateItem& item) const;
	CNeighbours CollectNeighbourKeys(const CWords& words, CSurfaceSlot::TSide side) const;
	void addKeysOfWord(const CGenericConstituent& word, CNeighbours& neighbours) const;
	CQuality ratePlace(std::int32_t left, std::int32_t right, int position, const CEllipsisTemplateItem& item) const;
};
