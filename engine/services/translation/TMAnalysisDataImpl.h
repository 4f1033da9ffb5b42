/*
 * Holds the words by language and the alignments as plain arrays, which the builder fills directly
 * and Serialize replaces when loading.
 */
#pragma once

#include "sembra/TMAnalysisData.h"

class CTMAnalysisDataImpl final : public SembraEngine::ITMAnalysisData {
public:
	CArray<SembraEngine::CTMLanguageData> Languages;
	CArray<SembraEngine::CTMAlignmentData> Alignments;

	CArray<std::uint16_t> GetLanguages() const override;
	const SembraEngine::CTMLanguageData* GetLanguageData(std::uint16_t language) const override;
	const SembraEngine::CTMAlignmentData* GetAlignment(std::uint16_t firstLanguage,
	                                                   std::uint16_t secondLanguage) const override;

	// Damaged data are ERR_BAD_ARCHIVE and change nothing.
	void Serialize(CArchive& archive) override;
	void WriteToXmlLog(CXmlLog& log) const override;
};

// Over all sentences. The builder takes this number as the next free id of the language.
std::int32_t CountWords(const SembraEngine::CTMLanguageData& language);
