#pragma once

#include "dictionary/forms/SurfaceSlot.h"

class CSemanticDictionary;

// What tells promising links of the rough graph from hopeless ones, as it was learned from trees. The score of a link
// is the sum of the terms that apply to it and of its qualities, each times its factor.
struct CLinkFeatureWeights {
	static constexpr int SlotTypeCount = 4; // a core fills no slot

	// Terms.
	CQuality SentenceParent = {}; // on top of the next one
	CQuality BracketedParent = {};
	CQuality CorelessParent = {};
	CQuality BracketedChild = {};
	CQuality CorelessChild = {};
	CQuality LeftChild = {};
	CQuality RightChild = {};
	CQuality InternalChild = {};

	// Factors.
	CQuality ParentNGramms = {};
	CQuality ParentEllipsis = {};
	CQuality ChildNGramms = {};
	CQuality ChildEllipsis = {};
	CQuality SyntForm = {};
	CQuality LinearOrder = {};
	CQuality SurfaceSlot = {};
	CQuality LinkDistance = {};
	CQuality Punctuation = {};
	CQuality Control = {};
	CQuality Collocation = {};

	std::array<CQuality, SlotTypeCount> SlotTypes = {}; // terms, by TSurfaceSlotType
};

class CLinkClassifierWeights : public CDictionaryRecord {
public:
	const CLinkFeatureWeights& Features() const { return features; }

	// More terms; 0 for a paradigm that was never met.
	CQuality GetParentParadigmWeight(std::uint16_t paradigm) const { return weightOf(parentParadigms, paradigm); }
	CQuality GetChildParadigmWeight(std::uint16_t paradigm) const { return weightOf(childParadigms, paradigm); }
	// A link with a lower score is dropped.
	CQuality GetThreshold() const { return threshold; }

private:
	CLinkFeatureWeights features;
	std::int32_t parentParadigms;
	std::int32_t childParadigms;
	CQuality threshold;

	CQuality weightOf(std::int32_t list, std::uint16_t paradigm) const
	{
		const std::span<const CQuality> weights = ResolveList<CQuality>(this, list);
		return paradigm < weights.size() ? weights[paradigm] : CQuality();
	}
};
static_assert(sizeof(CLinkClassifierWeights) == 104);

// The weights for one degree of strictness; a profile names it by its number. Either may be missing.
class CLinkClassifierMode : public CDictionaryRecord {
public:
	// None where the dictionary has no such mode.
	static const CLinkClassifierMode* Find(const CSemanticDictionary& dictionary, int mode);

	// For two words of the text, and for links where one is left out.
	const CLinkClassifierWeights* GetWeights() const { return weightsAt(weights); }
	const CLinkClassifierWeights* GetCorelessWeights() const { return weightsAt(corelessWeights); }

private:
	std::int32_t weights;
	std::int32_t corelessWeights;

	const CLinkClassifierWeights* weightsAt(std::int32_t reference) const
	{
		return ResolveOptionalReference<CLinkClassifierWeights>(this, reference);
	}
};
static_assert(sizeof(CLinkClassifierMode) == 8);
