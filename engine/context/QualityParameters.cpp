/*
 * Fills the scoring parameters from a dictionary and the statistics switches from the options. In
 * both cases a value that the source does not name keeps what it had before.
 */
#include "context/QualityParameters.h"

#include "dictionary/SemanticDictionary.h"
#include "foundation/OptionStore.h"

// The built-in values are in place before this body runs, so a parameter without an entry in the
// table keeps its own.
CQualityParameters::CQualityParameters(const CSemanticDictionary& dictionary)
{
	const CMainHeader& header = dictionary.Header();
	const CKeyedHashTable& table = header.Table<CKeyedHashTable>(header.QualityParameters);
	for (const CQualityParameter& parameter : QualityParameterTable) {
		if (const CKeyedHashTable::CEntry* entry = table.Find(parameter.Name))
			this->*parameter.Value = CQuality(*ResolveObjectId<std::int32_t>(&header, entry->Value));
	}
}

void CStatisticsSwitches::ReadOptions(const CEngineDebugInfoIni& options)
{
	constexpr std::u16string_view section = u"Statistics";
	// The options say what to disable, so 0 means on. The default is the current state turned
	// round: a switch that is on defaults to 0 and stays on.
	const auto readSwitch = [&](std::u16string_view key, bool& isOn) {
		isOn = options.GetNumber(section, key, isOn ? 0 : 1) == 0;
	};
	readSwitch(u"DisableTreeLinkStatistics", TreeLinks);
	readSwitch(u"DisableClassFrequencyStatistics", ClassFrequency);
	readSwitch(u"DisableTreeLinkDistanceStatistics", TreeLinkDistance);
	readSwitch(u"DisableLexicalClassPairsStatistics", LexicalClassPairs);
	readSwitch(u"DisableLexemesFrequency", LexemeFrequency);

	const auto readCoefficient = [&](std::u16string_view key, CQuality& value) {
		value = CQuality::FromReal(options.GetNumber(section, key, value.ToReal()));
	};
	readCoefficient(u"UserStatisticsBonusShare", UserStatisticsBonusShare);
	// Both limits are allowed; a share outside them stops the reading.
	Verify(UserStatisticsBonusShare >= CQuality() && UserStatisticsBonusShare <= QualityUnit,
	       "the share of the user's statistics lies between 0 and 1");
	readCoefficient(u"StatisticalQualityCoeff", StatisticalQualityCoeff);
}
