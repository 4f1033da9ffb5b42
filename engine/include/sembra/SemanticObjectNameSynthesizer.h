#pragma once

#include "base/Base.h"

namespace SembraEngine {

// Says what objects of a dictionary are called in its language: "cat", "central bank". Created as
// "Sembra.Engine.ISemanticObjectNameSynthesizer". It serves one thread at a time.
class ISemanticObjectNameSynthesizer : public virtual IObject {
public:
	// Must come first; may come again. If that fails, all stays as it was.
	virtual void Initialize(std::uint16_t language, std::u16string_view userDictionary = {}) = 0;
	virtual bool IsInitialized() const = 0;
	// Shows the debug log of each name in the viewer of such logs.
	virtual void SetTranslationLogEnabled(bool isOn) = 0;

	// Of a collocation, a term or an idiom, by its identifier. It must belong to a class.
	virtual CUnicodeString SynthesizeName(std::int32_t collocation) = 0;
	// Of the meaning of a word, by its number: the usual word for it.
	virtual CUnicodeString SynthesizeClassName(std::int32_t lexicalClass) = 0;
};

} // namespace SembraEngine
