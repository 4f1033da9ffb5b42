#pragma once

#include "dictionary_writer/Lexemes.h"
#include "dictionary_writer/StatisticsTables.h"

namespace DictionaryWriter {

class CStatistics;

// How often the objects of a dictionary stand together in texts. Slots, paradigms and other languages' objects are
// named by their numbers and persistent identifiers.
class CFrequencies {
public:
	// Words for a meaning. Once there is one, the words that aren't listed count 0.
	struct CWord {
		const CClassDescription* Meaning;
		const CLexemeDescription* Lexeme;
		CQuality Quality;
	};
	std::vector<CWord> Words;

	// How likely words are left out in a text.
	struct COmittedWord {
		const CLexemeDescription* Lexeme;
		CQuality Quality;
	};
	std::vector<COmittedWord> OmittedWords;

	struct CCollocationCount {
		CLabel Collocation;
		int Count;
	};
	std::vector<CCollocationCount> Collocations;

	// How common classes are at all. Stands with what topics say about them.
	CClassQualities Classes;

	// Classes as translations of one that another language's dictionary has.
	struct COriginal {
		std::int32_t ToolId;
		CQuality PairBase;   // added for the classes that are listed
		CQuality OtherShift; // for the others it is added to how common they are
		CClassQualities Translations;
	};
	struct CLanguage {
		std::uint16_t Language;
		std::vector<COriginal> Originals;
		CClassQualities Classes; // how common they are in translations from this language
	};
	std::vector<CLanguage> Languages;

	// Classes that a semantic slot joins.
	struct CSemanticSlot {
		std::uint16_t Slot;
		CQuality Quality;
		CClassPairQualities Classes;
	};
	std::vector<CSemanticSlot> SemanticSlots;

	// How surface slots express semantic slots of words with a paradigm: by the size of the filler …
	struct CSizes {
		std::uint16_t SurfaceSlot;
		std::uint16_t Paradigm;
		std::uint16_t SemanticSlot;
		std::vector<CQuality> Qualities; // the last one holds for all larger sizes
	};
	std::vector<CSizes> Sizes;

	// … by the surface slot of the original …
	struct COriginalSlot {
		std::uint16_t Language;
		std::int32_t ToolId;
		CQuality Quality;
	};
	struct CSurfaceSlot {
		std::uint16_t SemanticSlot;
		std::uint16_t Paradigm;
		std::uint16_t SurfaceSlot;
		CQuality Quality;
		std::vector<COriginalSlot> Originals = {};
	};
	std::vector<CSurfaceSlot> SurfaceSlots;

	// … and as links.
	struct CLink {
		std::uint16_t SemanticSlot;
		std::uint16_t Paradigm;
		std::uint16_t SurfaceSlot;
		CQuality Quality;
	};
	std::vector<CLink> Links;

	void Write(CImage& image, CStatistics& statistics) const;

private:
	CLabel addWords(CImage& image) const;
	CLabel addOmittedWords(CImage& image) const;
	CLabel addCollocations(CImage& image) const;
	CLabel addLanguages(CImage& image, CLabel header) const;
	CLabel addSemanticSlots(CImage& image, CLabel header) const;
	CLabel addSizes(CImage& image) const;
	CLabel addSurfaceSlots(CImage& image) const;
	CLabel addLinks(CImage& image) const;
};

} // namespace DictionaryWriter
