#pragma once

#include "sembra/AnalysisEngine.h"
#include "sembra/LexicalGraph.h"

namespace SembraEngine::Deprecated {

// For hosts that work with sentences and run the lexical analysis only: every reading of every word becomes a
// constituent, and none depends on another. New hosts read the lexical graphs themselves. Created as
// "Sembra.AnalysisResultsConverter".
class IAnalysisResultsConverter : public virtual IObject {
public:
	virtual void Initialize(std::uint16_t language) = 0;
	// The graphs were made from the document, with ExtendedSemanticSegments. There is a result for each sentence that
	// the analysis has found and, where it has found none, for each word.
	virtual CAnalysisResults Convert(const Text::ITextDocument& document,
	                                 std::span<const CPtr<ILexicalGLD>> graphs) = 0;
};

} // namespace SembraEngine::Deprecated
