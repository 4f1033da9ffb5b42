#pragma once

#include "dictionary/statistics/StatisticsTables.h"
#include "dictionary/words/Lexeme.h"

// How often the objects of a dictionary were seen together in texts. What was never counted adds nothing to a score.
class CFrequencyStatistics {
public:
	explicit CFrequencyStatistics(const CSemanticDictionary& dictionary);

	// The lexeme among all words with a meaning. A failure if it is not one of them.
	CQuality GetQuality(const CLexeme& lexeme, const CSemanticClass& meaning) const;

	// How likely the lexeme is left out in a text.
	CQuality GetEllipsisQuality(std::int32_t lexemeNumber) const;
	// Whether classes were counted, and how common one is at all.
	bool HasClassFrequencies() const { return !medians.IsEmpty(); }
	CQuality GetClassQuality(const CSemanticClass& semanticClass) const
	{
		return medians.GetMedianQuality(semanticClass.GetNumber());
	}
	// How many times a collocation was seen.
	double GetCollocationFrequency(const CCollocation& collocation) const;

	// The class as a translation of one of another language. How common it is by itself if that is none, or if nothing
	// was counted for the language.
	CQuality GetForeignClassQuality(const CSemanticClass& translation, const CSemanticClass* original,
	                                std::uint16_t language) const;

	// Two classes joined by a semantic slot.
	CQuality GetSlotPairQuality(std::uint16_t semanticSlot, const CClassChain& first, const CClassChain& second) const;
	// The same when one of them is given: the slot itself and the given class count for nothing alone.
	enum class TSide { First, Second };
	CQuality GetSlotPairQualityOneSided(std::uint16_t semanticSlot, const CClassChain& first, const CClassChain& second,
	                                    TSide wanted) const;

	// A surface slot that expresses a semantic slot of words with a paradigm, by the size of what fills it. Without a
	// semantic slot the best one counts.
	static constexpr int AnySemanticSlot = -1;
	CQuality GetGradedQuality(std::uint16_t surfaceSlot, int semanticSlot, std::uint16_t paradigm, int size) const;

	// The same whatever its size is. In a translation the surface slot of the original may say more.
	CQuality GetLanguageRefinedQuality(std::uint16_t semanticSlot, std::uint16_t paradigm, std::uint16_t surfaceSlot,
	                                   const CSemanticDictionary* originalDictionary = nullptr,
	                                   std::uint16_t originalSurfaceSlot = UndefinedSurfaceSlot) const;

	// A link through both slots to words with a paradigm.
	CQuality GetTwoKeyQuality(std::uint16_t semanticSlot, std::uint16_t surfaceSlot, std::uint16_t paradigm) const;

private:
	class CLanguageRecord;
	class CSlotRecord;

	const CStatisticsHeader* header;
	const CClassMedians& medians;
	const CReferenceArray& lexemesOfClasses;
	const std::span<const std::int32_t> omittedLexemes;
	const CNumberMap& collocations;
	const CReferenceArray& languages; // counted from the header, as the next one
	const CReferenceArray& semanticSlots;
	const CReferenceArray& sizes;
	const CReferenceArray& surfaceSlots;
	const CReferenceArray& links;

	const CLanguageRecord* findLanguage(std::uint16_t language) const;
};
