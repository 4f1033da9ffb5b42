#pragma once

#include "base/Object.h"
#include "base/UnicodeString.h"

namespace SembraEngine {

// Shows the parameters of scoring as the dictionary of a language has them, before any options.
// Created as "QualityCalcualatorSettings".
class IQualityCalculatorSettings : public virtual Brindle::IObject {
public:
	// To be called first, with a Windows language number. When it fails, the language from before stays.
	virtual void SetDictionary(std::uint16_t language) = 0;

	virtual int GetParameterCount() const = 0;
	virtual Brindle::CUnicodeString GetParameterName(int index) const = 0;
	// 1024 stands for 1.0.
	virtual std::int32_t GetParameterValue(int index) const = 0;
};

} // namespace SembraEngine
