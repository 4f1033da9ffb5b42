#pragma once

#include "dictionary/statistics/SlotFillingStatistics.h"
#include "dictionary/statistics/SurfaceSlotsCombinationsStatistics.h"
#include "dictionary_writer/NGramModel.h"
#include "dictionary_writer/StatisticsTables.h"

namespace DictionaryWriter {

class CStatistics;

// What surface slots are filled with. Slots, paradigms and punctuators are named by their numbers, order templates by
// their labels.
class CSlotStatistics {
public:
	// Links between words of two paradigms.
	struct CLink {
		std::uint16_t SurfaceSlot;
		std::uint16_t FirstParadigm;
		std::uint16_t SecondParadigm;
		CQuality Quality = {};
		CClassPairQualities Classes = {};
	};
	std::vector<CLink> Links;

	// Classes that conjunctions of both kinds join.
	CClassPairQualities Conjuncts[2];

	struct COrderTemplate {
		CField Template;
		CQuality Quality;
	};
	std::vector<COrderTemplate> OrderTemplates;
	struct COrderKey {
		CField Template;
		std::int32_t Key; // CFormStatistics::PackPlace
		CQuality Quality = {};
		CClassQualities Classes = {};
		CClassQualities Words[2] = {}; // single words: those in the text, and those left out
	};
	std::vector<COrderKey> OrderKeys;

	struct CPunctuation {
		std::uint16_t SurfaceSlot;
		std::uint16_t Paradigm;
		bool IsLeft;
		std::int32_t LeftPunctuator;
		std::int32_t RightPunctuator;
		CQuality Quality;
	};
	std::vector<CPunctuation> Punctuation;

	void Write(CImage& image, CStatistics& statistics) const;

private:
	CLabel addLinks(CImage& image) const;
	CLabel addConjuncts(CImage& image) const;
	CLabel addOrders(CImage& image) const;
	CLabel addPunctuation(CImage& image) const;
};

// Function words of the child that go with a link. First classes are those of the parent, second ones of the child.
class CSlotFillings {
public:
	struct CSlot {
		CFilledSlotKey Key;
		CQuality Quality = {};
		CClassQualities FirstClasses = {};
		CClassQualities SecondClasses = {};
	};
	struct CPunctuation {
		CFillingPunctuationKey Key;
		CQuality Threshold = {};
		std::vector<CClassQualities> Classes = {}; // of the child in any slot, by its paradigm
		std::vector<CSlot> Slots = {};
	};
	std::vector<CPunctuation> Punctuations;

	// A slot of the child that has no function word.
	struct CVariant {
		std::uint16_t Number;
		CQuality Quality = {};
		CClassQualities FirstClasses = {};
		CClassQualities SecondClasses = {};
	};
	struct CSlotVariants {
		CFilledSlotKey Key;
		CQuality Quality = {};
		std::vector<CVariant> Variants = {};
	};
	std::vector<CSlotVariants> Slots;

	void Write(CImage& image, CStatistics& statistics) const;
};

// Slots that are filled together.
class CSlotCombinationStatistics {
public:
	struct CChild {
		std::uint16_t SurfaceSlot;
		std::uint16_t Paradigm;
		TChildSide Side;
		CQuality Presence = {}; // the same for all sides of a slot
		CQuality Quality = {};
	};
	// A child as a symbol of sequences. Symbols are numbered from 0.
	struct CSymbol {
		std::uint16_t SurfaceSlot;
		std::uint16_t Paradigm;
		TChildSide Side;
		int FillerCount;
	};
	struct COrder {
		CField OrderTemplate;
		int Variant = 0;
		bool Flag = false;
		std::vector<CChild> Children = {};
		std::vector<CQuality> LeftCounts = {};
		std::vector<CQuality> RightCounts = {};
		std::vector<CSymbol> Symbols = {};
		CNGrams Sequences = {}; // of symbols
	};
	std::vector<COrder> Orders;

	static constexpr std::int32_t Start = 1000, End = 1001, Head = 1002; // symbols around the children
	std::uint32_t UncountedSlots = 0;                                    // a set of the first slots

	void Write(CImage& image, CStatistics& statistics) const;
};

} // namespace DictionaryWriter
