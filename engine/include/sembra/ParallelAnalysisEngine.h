#pragma once

#include "sembra/AnalysisEngine.h"
#include "sembra/TMAnalysisData.h"

namespace SembraEngine {

struct CTextStretch {
	const Text::ITextDocument& Document;
	const Text::ITextPosition& Begin;
	const Text::ITextPosition& End;
};

// Analyses a text together with its translation. Each of the two settles what the other leaves open: beside «берег» a
// bank is a riverside. Created as "IParallelAnalysisEngine". An engine serves one thread at a time.
class IParallelAnalysisEngine : public virtual IObject {
public:
	virtual CUnicodeString GetVersion() const = 0;

	// Must come before any analysis; may come again. A relative path of the settings counts from the folder of the
	// engine's modules; each analysis reads them anew. If the parameters want translations, each text is translated
	// into the language of the other.
	virtual void Initialize(std::uint16_t sourceLanguage, std::uint16_t targetLanguage,
	                        const AnalysisParameters& parameters = {}, std::u16string_view settingsFile = {},
	                        std::u16string_view sourceUserDictionary = {},
	                        std::u16string_view targetUserDictionary = {}) = 0;

	// Shows the debug log of each analysis in the viewer of such logs.
	virtual void SetOpenLogInViewer(bool isOn) = 0;
	// What a text may be about, and what the user says that the next ones are about.
	virtual CArray<CPtr<ITopic>> GetAvailableTopics() const = 0;
	virtual void SetSelectedTopics(std::span<const CPtr<ITopic>> topics) = 0;

	// Both texts are held in memory as a whole, so they should be short: a sentence or a paragraph. No word is linked to
	// an earlier sentence. There are no results if the host stops the analysis.
	struct CPairResults {
		CAnalysisResults Source;
		CAnalysisResults Target;
	};
	virtual CPairResults AnalyzePair(const CTextStretch& source, const CTextStretch& target,
	                                 IEngineProgressCallback* progress = nullptr) = 0;
	// The same, with a report. It has an attribute "AnalysisError" when a sentence of either text was not analysed
	// correctly, and "SynthesisError" when one was not translated correctly.
	virtual CPairResults AnalyzePairWithStatistics(const CTextStretch& source, const CTextStretch& target,
	                                               CDebugAttributes& statistics,
	                                               IEngineProgressCallback* progress = nullptr) = 0;

	// What a translation memory keeps of a sentence and its translation.
	virtual CPtr<ITMAnalysisData> CreateTMAnalysisData(std::u16string_view source, std::u16string_view target) = 0;
};

} // namespace SembraEngine
