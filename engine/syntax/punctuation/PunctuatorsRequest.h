#pragma once

#include "base/ShortArray.h"
#include "dictionary/forms/SurfaceSlot.h"

// What a constituent wants at one of its two boundaries: which punctuators may stand there, how good each is, and which
// must. Sets of punctuators have a bit for each.
class CPunctuatorsRequest {
public:
	static constexpr int MaxPunctuatorCount = 32;
	enum class TEdge { Left, Right }; // of a filler

	// Of each set some punctuator must be present; an empty one asks for nothing.
	CShortArray<std::uint32_t, 4> RequiredSets;
	// By punctuator. Those that are impossible, or lie beyond the end, are not allowed.
	CShortArray<CQuality, 2> Qualities;

	// For a fresh request: what a slot wants at an edge of its filler. A variant's quality is split between its edges.
	void AddSlotVariants(std::span<const CSlotPunctuationVariant> variants, TEdge edge);
	// Also allows what another filler of the same slot does, which is better than the first one by the offset.
	void MergeAlternative(const CPunctuatorsRequest& other, CQuality offset);
	// Allows the punctuators; those that are allowed already keep the better quality.
	void AddPunctuators(std::uint32_t punctuators, CQuality quality);
	// Lets one punctuator stand for some others, as a closing quote does for a comma.
	void Absorb(int punctuator, std::uint32_t absorbed);
	// To those that are allowed.
	void AddToQualities(CQuality delta);

	CQuality GetQuality(int punctuator) const
	{
		return punctuator < Qualities.size() ? Qualities[punctuator] : ImpossibleQuality;
	}
	CQuality GetBestQuality() const;
	std::uint32_t GetAllowedPunctuators() const;
	// Then it allows nothing.
	bool IsVoid() const { return !GetBestQuality().IsPossible(); }
	// As far as the required ones go.
	bool IsSatisfiedBy(std::uint32_t punctuators) const;

	bool operator==(const CPunctuatorsRequest&) const = default;

private:
	void allow(int punctuator, CQuality quality);
};

// For a boundary that a slot shares with the child at its edge: a punctuator of either will do, but is no better than
// the best of the other, and what either requires is required.
CPunctuatorsRequest CombinePunctuatorsRequests(const CPunctuatorsRequest& ofSlot, const CPunctuatorsRequest& ofChild);
