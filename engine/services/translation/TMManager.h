#pragma once

#include "foundation/FixedPoint.h"
#include "modules/translation_memory/TranslationMemory.h"
#include "services/translation/PlainTextAnalyser.h"

// The translation memories of one call: those of the host, and new ones that last no longer than the call. A memory
// proposes texts that have most of their words in common with a sentence; which of them fits best, and whether it is a
// translation at all, is judged by the engine's own analysis.
class CTMManager {
public:
	CTMManager() = default;
	CTMManager(std::span<const CPtr<TMEngine::ITMBase>> bases, bool isInexactMatchingOn);
	~CTMManager();
	CTMManager(const CTMManager&) = delete;
	CTMManager& operator=(const CTMManager&) = delete;

	CPtr<TMEngine::ITMBase> CreateBase(); // searched from now on, before all others
	void AddBase(const CPtr<TMEngine::ITMBase>& base) { bases.insert(bases.begin(), base); }
	bool HasUnits() const; // otherwise nothing can be found

	struct CFoundTranslation {
		CPtr<TMEngine::ITMMatch> Match; // none when nothing fits
		CPtr<TMEngine::ITMBase> Base;   // which has it
	};
	// The best match for the text between two positions.
	CFoundTranslation FindTranslation(const CLexicalStructure& structure, int begin, int end,
	                                  std::uint16_t targetLanguage);

private:
	using CMatches = CArray<CPtr<TMEngine::ITMMatch>>;
	struct CQuery;

	CPtr<TMEngine::ITMStorage> storage; // comes with the first base that is made here
	CArray<CPtr<TMEngine::ITMBase>> bases;
	CArray<CUnicodeString> createdNames;
	bool isInexactMatchingOn = true;
	CHashMap<std::uint16_t, std::unique_ptr<CPlainTextAnalyser>> analysers; // by language

	CPtr<TMEngine::ITMMatch> ChooseBestMatch(const CQuery& query, const CMatches& matches);
	CQuality ComputeMatchSimilarity(const CQuery& query, const CLexicalStructure& source) const;
	CQuality ComputeMatchLengthPenalty(const CQuery& query, const TMEngine::ITMMatch& match,
	                                   const CLexicalStructure& source);
	std::unique_ptr<CLexicalStructure> analyze(std::u16string_view text, std::uint16_t language);
};
