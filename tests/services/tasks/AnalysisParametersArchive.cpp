/*
 * Checks that analysis parameters stored in versions 0 to 11 can be loaded and that damaged or
 * newer data is refused. spellParameters turns a short string into the bytes of an archive, and
 * listChangedParameters turns the loaded members back into letters, so a row of the table shows
 * input and outcome side by side. Data of version 11 is also stored again and must give the same
 * bytes.
 */
#include "services/tasks/AnalysisParametersArchive.h"

using namespace SembraEngine;

namespace {

// A letter for each member that differs from its default.
std::string listChangedParameters(const AnalysisParameters& p)
{
	// For #, q and L the test is for the very values that spellParameters writes, so any other
	// value gives no letter. ClearMorphologyFlag is on by default, hence the negation. Letters
	// come in the order of this table.
	const std::pair<char, bool> members[] = {{'d', p.IsDebugMarkupText},
	                                         {'m', !p.ClearMorphologyFlag},
	                                         {'r', p.ResultKind == TAnalysisResultKind::SyntacticGraph},
	                                         {'t', p.Translate},
	                                         {'s', p.ExportSemantemes},
	                                         {'g', p.ExportGrammaticalInfo},
	                                         {'k', p.KeepAllLexicalVariants},
	                                         {'#', p.MaxStructuresCount == 7},
	                                         {'q', p.StructureQualityThreshold == -2.5},
	                                         {'2', p.TwoPass},
	                                         {'c', p.MatchCollocations},
	                                         {'N', p.NormalizeExportedSentence},
	                                         {'L', p.TargetLanguage == 1049},
	                                         {'G', p.ExportGenericConstituents},
	                                         {'R', p.ReservedFlag},
	                                         {'I', p.ExportIntermediateConstituents},
	                                         {'F', p.AnalysisMode == AM_Fast},
	                                         {'E', p.ExportMatchedEllipsisTemplates},
	                                         {'A', p.AttachLexicalResult}};
	std::string letters;
	for (const auto& [letter, isChanged] : members)
		letters += isChanged ? std::string(1, letter) : "";
	return letters;
}

// Digits are single bytes, a to z small values, # a count, q a threshold, ? one that is no number and L a language.
CPtr<CMemoryBlob> spellParameters(int version, std::string_view fields)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	// The version goes first, since the loader needs it to know which fields follow.
	archive.SerializeVersion(version);
	for (const char field : fields) {
		// The order of the tests matters: q is caught before the range of small letters and can't
		// be used as a small value. A letter counts from a, so c writes 2. Blanks only group the
		// fields.
		if (field == '#')
			archive.WriteValue<std::int32_t>(7);
		else if (field == 'q')
			archive.WriteValue(-2.5);
		else if (field == '?')
			archive.WriteValue(std::numeric_limits<double>::quiet_NaN());
		else if (field == 'L')
			archive.WriteValue<std::uint16_t>(1049);
		else if (field >= 'a')
			archive.WriteSmallValue(field - 'a');
		else if (field != ' ')
			archive.WriteValue<std::uint8_t>(field - '0');
	}
	// The archive is closed before the blob is taken, so that everything written is in it.
	archive.Close();
	return file.Blob();
}

TEST(StoredParameters, AreLoadedInEveryVersion)
{
	// In the version 1 row, 1 sets the debug markup, 0 turns morphology clearing off and c selects
	// the syntactic graph, which gives "dmr". The refused rows take a valid one and spoil one
	// thing: a newer version, a small value out of range, a threshold that is no number, a flag of
	// 2 or a missing last byte.
	const struct {
		int Version;
		const char* Fields;
		const char* Changed; // none: refused
	} cases[] = {
		{0, "a 00010000 c 1010 #q 01", "dmrtg#qc"},
		{0, "d 11101111 1 1 11 a 0101 #q 10", "sk#q2"},
		{0, "j 00010001 1 1 11 111111 a 0000 #q 00", "d#q"},
		{1, "10 c 0000 #q 00", "dmr#q"},
		{2, "01 a 0000 #q 00 1", "#qN"},
		{3, "01 a 0000 #q 00 0 1", "#q"},
		{4, "01 a 0000 #q 00 00 L", "#qL"},
		{5, "01 a 0000 #q 00 00 L 1", "#qLG"},
		{6, "01 a 0000 #q 00 00 L 01", "#qLR"},
		{7, "01 a 0000 #q 00 00 L 001", "#qLI"},
		{8, "01 a 0000 #q 00 00 L 000 1", "#qLF"},
		{8, "01 a 0000 #q 00 00 L 000 0", "#qL"},
		{9, "01 a 0000 #q 00 00 L 000 c", "#qLF"},
		{10, "01 a 0000 #q 00 00 L 000 a 1", "#qLE"},
		{11, "10 c 1111 #q 11 10 L 111 c 11", "dmrtsgk#q2cNLGRIFEA"},
		{12, "10 c 1111 #q 11 10 L 111 c 11", nullptr},
		{0, "k 00010001 1 1 11 111111 a 0000 #q 00", nullptr},
		{11, "10 e 1111 #q 11 10 L 111 c 11", nullptr},
		{11, "10 c 1111 #q 11 10 L 111 z 11", nullptr},
		{11, "10 c 1111 #? 11 10 L 111 c 11", nullptr},
		{11, "10 c 1111 #q 11 10 L 111 c 12", nullptr},
		{11, "10 c 1111 #q 11 10 L 111 c 1", nullptr},
	};
	for (const auto& [version, fields, changed] : cases) {
		SCOPED_TRACE(std::to_string(version) + ": " + fields);
		CMemoryBlobFile file(spellParameters(version, fields));
		CArchive archive(file, TArchiveDirection::Loading);
		AnalysisParameters parameters;
		if (changed == nullptr) {
			EXPECT_THROW(SerializeAnalysisParameters(archive, parameters), CCheckException);
			// A refused load must leave the defaults untouched, even if the data only fails at its
			// last byte.
			EXPECT_EQ(listChangedParameters(parameters), "");
			continue;
		}
		SerializeAnalysisParameters(archive, parameters);
		EXPECT_EQ(listChangedParameters(parameters), changed);
		// Bytes left over would mean that the loader skipped a field of this version.
		EXPECT_EQ(archive.GetBytesLeft(), 0);
		// Storing writes version 11, so only data of that version can come back byte for byte.
		if (version == 11) {
			CMemoryBlobFile again;
			CArchive storing(again, TArchiveDirection::Storing);
			SerializeAnalysisParameters(storing, parameters);
			storing.Close();
			EXPECT_EQ(again.Blob()->Bytes, file.Blob()->Bytes);
		}
	}
}

} // namespace
