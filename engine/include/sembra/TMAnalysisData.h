#pragma once

#include "base/Base.h"

class CXmlLog;

// A text and its translation word by word, for whoever keeps translations: what each word means, on which word it
// depends, and which words of the two belong together. Dictionary objects go by the numbers of the dictionary tool,
// which stay the same from version to version; -1 stands for none.
namespace SembraEngine {

struct CTMWordData {
	std::int32_t Id = -1;    // counts the words of the language, over all its sentences
	std::int32_t Begin = -1; // offsets in the document
	std::int32_t End = -1;
	std::int32_t TarvikClassID = -1;
	std::int32_t LexemeTarvikId = -1; // of a word that can only be one
	std::int32_t ParentIndex = -1;    // in the same sentence
	std::int32_t SemanticSlotTarvikId = -1;
	std::int32_t SurfaceSlotTarvikId = -1;

	bool operator==(const CTMWordData&) const = default;
};

struct CTMLanguageData {
	std::uint16_t Language = 0;
	CArray<CArray<CTMWordData>> Sentences; // words by their begins

	bool operator==(const CTMLanguageData&) const = default;
};

struct CTMWordPair {
	std::int32_t FirstId;
	std::int32_t SecondId;

	auto operator<=>(const CTMWordPair&) const = default;
};

struct CTMAlignmentData {
	std::uint16_t FirstLanguage = 0;
	std::uint16_t SecondLanguage = 0;
	CArray<CTMWordPair> Pairs; // ascending

	bool operator==(const CTMAlignmentData&) const = default;
};

// Created as "SembraEngine.TMAnalysisData", it is empty and can load what another one has stored.
class ITMAnalysisData : public virtual IObject {
public:
	virtual CArray<std::uint16_t> GetLanguages() const = 0;
	// What they answer lives as long as the object, unless it loads something else; none for other languages.
	virtual const CTMLanguageData* GetLanguageData(std::uint16_t language) const = 0;
	virtual const CTMAlignmentData* GetAlignment(std::uint16_t firstLanguage, std::uint16_t secondLanguage) const = 0;

	virtual void WriteToXmlLog(CXmlLog& log) const = 0;
};

} // namespace SembraEngine
