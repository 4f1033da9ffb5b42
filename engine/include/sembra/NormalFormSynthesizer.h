#pragma once

#include "sembra/StructureForSynthesis.h"

namespace SembraEngine {

class INormalizationResult : public virtual IObject {
public:
	virtual CUnicodeString GetText() const = 0;
	virtual bool IsEmergency() const = 0; // something in the phrase had to be forced
};

// Writes phrases, usually as a dictionary would list them: "маленькая кошка" for "маленьких кошек". Created as
// "Sembra.Engine.INormalFormSynthesizer". It serves one thread at a time.
class INormalFormSynthesizer : public virtual IObject {
public:
	// Must come first; may come again. Without settings every option has its default.
	virtual void Initialize(std::uint16_t language, std::u16string_view settingsFile = {}) = 0;
	virtual std::uint16_t GetLanguage() const = 0;

	// Each request tells in the debug log, which the settings name, what it got and how long its stages took.
	virtual void SetTranslationLogEnabled(bool isOn) = 0;
	virtual bool IsTranslationLogEnabled() const = 0;
	// Whether a phrase gets a text, as good as it can be had, where a stage fails. It does at first; else the failure
	// is a CNormalFormSynthesizerException. A phrase that no stage can do without is one in any case.
	virtual void SetEmergencyProcessingEnabled(bool isOn) = 0;

	virtual CPtr<INormalizationResult> Synthesize(IStructureForSynthesis& phrase) = 0;
};

} // namespace SembraEngine
