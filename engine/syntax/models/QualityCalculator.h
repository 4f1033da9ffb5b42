#pragma once

#include "lexical/graph/QualityCalculatorBase.h"
#include "syntax/models/ObjectsQualityCalculator.h"

namespace Zentha {
class IModel;
}

// Turns what the dictionary of a language says into qualities, for every question of analysis and synthesis. An engine
// has one for each of its languages, and only the thread that runs the engine uses it.
class CQualityCalculator {
public:
	// The dictionary must live longer.
	explicit CQualityCalculator(const CSemanticDictionary& dictionary);
	~CQualityCalculator();
	CQualityCalculator(const CQualityCalculator&) = delete;
	CQualityCalculator& operator=(const CQualityCalculator&) = delete;

	// Parameters and objects that the options don't name keep the qualities that they have.
	void ApplySettings(const CEngineDebugInfoIni& options);

	const CQualityParameters& Parameters() const { return parameters; }
	const CStatisticsSwitches& Switches() const { return lexicalBase.Switches(); }
	const CSemanticDictionary& Dictionary() const { return lexicalBase.Dictionary(); }
	std::uint16_t GetLanguage() const { return Dictionary().GetLanguage(); }
	// For words that syntax has not seen yet.
	const CQualityCalculatorBase& LexicalBase() const { return lexicalBase; }
	const CObjectsQualityCalculator& ObjectQualities() const { return objectQualities; }

	// Says which of two controllers a proform prefers. Read from the dictionary when it is first asked for; none when
	// the dictionary has none.
	const Zentha::IModel* GetReferentialControlModel();

private:
	CQualityCalculatorBase lexicalBase;
	CQualityParameters parameters;
	CObjectsQualityCalculator objectQualities;
	CPtr<Zentha::IModel> referentialControlModel;
	bool isModelRead = false;

	void readParameters(const CEngineDebugInfoIni& options, CIniFile* savedQualities);
	void readReferentialControlModel();
};
