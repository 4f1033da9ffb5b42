#pragma once

#include "sembra/AnalysisEngine.h"
#include "sembra/SemanticSentenceMapper.h"
#include "services/translation/TMAnalysisDataImpl.h"

class CSemanticDictionary;

// Describes analysed sentences and those of their translation, which the mapper has laid beside each other:
//     CTMAnalysisDataBuilder(data).Build(source, target, mapper);
class CTMAnalysisDataBuilder {
public:
	explicit CTMAnalysisDataBuilder(CTMAnalysisDataImpl& data) : data(data) {}

	// What the data had is gone. The sentences of a side have one language, which may be that of the other side.
	void Build(const SembraEngine::CAnalysisResults& source, const SembraEngine::CAnalysisResults& target,
	           const SembraEngine::ISemanticSentenceMapper& mapper);

private:
	using CWords = CArray<SembraEngine::CTMWordData>;
	struct CPlace {
		int Offset; // of the sentence, in its document
		std::uint16_t Language;
		int Sentence;
	};

	CTMAnalysisDataImpl& data;
	CHashMap<const SembraEngine::ISemanticSentence*, CPlace> places;

	void addSentences(const SembraEngine::CAnalysisResults& results);
	SembraEngine::CTMLanguageData& findOrAddLanguage(std::uint16_t language);
	static CWords AddSentence(const SembraEngine::ISemanticSentence& sentence, int offset,
	                          const CSemanticDictionary& dictionary);
	void AddAlignment(const SembraEngine::ISemanticSentenceMapper& mapper, std::uint16_t sourceLanguage,
	                  std::uint16_t targetLanguage);
	const SembraEngine::CTMWordData* FindWordByPosition(const SembraEngine::ISemanticConstituent* constituent) const;
};
