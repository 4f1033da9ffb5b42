/*
 * Gives access by index to the names and values of the quality parameters for the dictionary of a
 * language. SetDictionary must come first, since the other methods go through allParameters, which
 * fails without a calculator. Names come from a common table, values from the calculator.
 */
#include "sembra/QualityCalculatorSettings.h"

#include "base/ObjectRegistry.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "syntax/models/QualityCalculator.h"

namespace {

class CQualityCalculatorSettings final : public SembraEngine::IQualityCalculatorSettings {
public:
	void SetDictionary(std::uint16_t language) override
	{
		const CSemanticDictionaryPtr newDictionary = GetSemanticDictionary(language);
		// The old calculator goes before the dictionary it was made from, and if the new one can't
		// be built, both stay.
		calculator = std::make_unique<CQualityCalculator>(newDictionary.Get());
		dictionary = newDictionary;
	}

	int GetParameterCount() const override { return static_cast<int>(allParameters().size()); }
	CUnicodeString GetParameterName(int index) const override { return CUnicodeString(parameter(index).Name); }
	std::int32_t GetParameterValue(int index) const override
	{
		const CQualityParameter& asked = parameter(index);
		// The table entry holds a pointer to a member, which is applied to this calculator's
		// parameters.
		return (calculator->Parameters().*asked.Value).Units();
	}

private:
	CSemanticDictionaryPtr dictionary;
	std::unique_ptr<CQualityCalculator> calculator;

	std::span<const CQualityParameter> allParameters() const
	{
		Verify(calculator != nullptr, "no dictionary is set");
		return QualityParameterTable;
	}
	const CQualityParameter& parameter(int index) const
	{
		const std::span<const CQualityParameter> parameters = allParameters();
		Verify(index >= 0 && index < static_cast<int>(parameters.size()), "there is no such parameter");
		return parameters[index];
	}
};

const CClassRegistration<CQualityCalculatorSettings> registration(u"QualityCalcualatorSettings");

} // namespace
