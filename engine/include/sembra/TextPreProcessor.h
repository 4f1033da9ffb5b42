#pragma once

#include "sembra/TextDocument.h"

namespace SembraEngine {

// Prepares a document for its analysis. Created as "Sembra.Engine.TextPreProcessor".
class ITextPreProcessor : public virtual IObject {
public:
	// Marks the numbers, letters and bullets of lists: the attribute TextAttributes::PossibleEnumeration is 1 there,
	// and 0 everywhere else. So the analysis reads them as such. The language says which letters a list may have.
	virtual void Process(std::uint16_t language, Text::ITextDocument& document) = 0;
};

} // namespace SembraEngine
