/*
 * Reads and writes the parameters of an analysis as a versioned sequence of fields, with the same
 * functions for both directions. The version comes first, then the parameters common to the
 * formats, then those that later versions added. Fields that an older archive lacks keep the
 * values the caller passed in. A new parameter therefore needs a higher current version and a
 * place at the end. A small factory for text documents, which creates them by their registered
 * name, stands beside this.
 */
#include "services/tasks/AnalysisParametersArchive.h"

#include "base/ObjectRegistry.h"

#include <cmath>

using namespace SembraEngine;

// last is the greatest value allowed. The number is checked before the cast, so a bad one does not
// reach value.
template <class TEnum>
static void serializeEnumParameter(CArchive& archive, TEnum& value, TEnum last)
{
	std::int32_t number = static_cast<std::int32_t>(value);
	archive.SerializeSmallValue(number);
	archive.Check(number >= 0 && number <= static_cast<std::int32_t>(last));
	value = static_cast<TEnum>(number);
}

// The first version began with switches of the lexical analysis, of which two are left.
static void readLegacySwitches(CArchive& archive, AnalysisParameters& parameters)
{
	// The inner version is an index here: version 3 has 12 switches. The dropped ones must be read
	// as well, or the next field would start at the wrong place. Even the shortest list has 8, so
	// index 7 is there in each version.
	constexpr int switchesOfVersion[] = {8, 9, 10, 12, 13, 14, 15, 16, 17, 18};
	constexpr int debugMarkupSwitch = 3;
	constexpr int clearMorphologySwitch = 7;
	const int version = archive.SerializeVersion(std::ssize(switchesOfVersion) - 1);
	for (int i = 0; i < switchesOfVersion[version]; ++i) {
		const bool isOn = archive.ReadBool();
		if (i == debugMarkupSwitch)
			parameters.IsDebugMarkupText = isOn;
		else if (i == clearMorphologySwitch)
			parameters.ClearMorphologyFlag = isOn;
	}
}

static void serializeFirstParameters(CArchive& archive, AnalysisParameters& parameters, int version)
{
	if (version == 0) {
		readLegacySwitches(archive, parameters);
	} else {
		archive.SerializeBool(parameters.IsDebugMarkupText);
		archive.SerializeBool(parameters.ClearMorphologyFlag);
	}
	serializeEnumParameter(archive, parameters.ResultKind, TAnalysisResultKind::BestTreeAndGraph);
	archive.SerializeBool(parameters.Translate);
	archive.SerializeBool(parameters.ExportSemantemes);
	archive.SerializeBool(parameters.ExportGrammaticalInfo);
	archive.SerializeBool(parameters.KeepAllLexicalVariants);
	archive.SerializeInt32(parameters.MaxStructuresCount);
	archive.SerializeValue(parameters.StructureQualityThreshold);
	// Comparisons with NaN are false, so such a threshold could not be told from a strict or a lax
	// one.
	archive.Check(!std::isnan(parameters.StructureQualityThreshold));
	archive.SerializeBool(parameters.TwoPass);
	archive.SerializeBool(parameters.MatchCollocations);
}

static void serializeLaterParameters(CArchive& archive, AnalysisParameters& parameters, int version)
{
	if (version >= 2)
		archive.SerializeBool(parameters.NormalizeExportedSentence);
	// The value is dropped, but its place in the archive has to stay.
	if (bool unused = false; version >= 3)
		archive.SerializeBool(unused);
	if (version >= 4)
		archive.SerializeValue(parameters.TargetLanguage);
	if (version >= 5)
		archive.SerializeBool(parameters.ExportGenericConstituents);
	if (version >= 6)
		archive.SerializeBool(parameters.ReservedFlag);
	if (version >= 7)
		archive.SerializeBool(parameters.ExportIntermediateConstituents);
	// Only version 8 has this switch; from 9 on the whole mode is stored. The order of the
	// condition keeps other versions from reading a value that isn't there.
	if (version == 8 && archive.ReadBool())
		parameters.AnalysisMode = AM_Fast;
	if (version >= 9)
		serializeEnumParameter(archive, parameters.AnalysisMode, AM_None);
	if (version >= 10)
		archive.SerializeBool(parameters.ExportMatchedEllipsisTemplates);
	if (version >= 11)
		archive.SerializeBool(parameters.AttachLexicalResult);
}

void SerializeAnalysisParameters(CArchive& archive, AnalysisParameters& parameters)
{
	constexpr int currentVersion = 11;
	const int version = archive.SerializeVersion(currentVersion);
	// Loading works on a copy, so a check that throws halfway leaves the caller's parameters as
	// they were.
	AnalysisParameters serialized = parameters;
	serializeFirstParameters(archive, serialized, version);
	serializeLaterParameters(archive, serialized, version);
	if (archive.IsLoading())
		parameters = serialized;
}

CPtr<Text::ITextDocument> CreateTextDocument()
{
	return CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
}
