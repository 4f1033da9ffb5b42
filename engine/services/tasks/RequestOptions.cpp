#include "services/tasks/RequestOptions.h"

#include "foundation/OptionStore.h"

// Every option that names an output file or has one written. The debug options that remain only add to a log, which the
// worker's own host must have asked for.
static constexpr std::u16string_view optionsThatWriteFiles[] = {
	u"LogFileName",
	u"SaveAllProfilesToIni",
	u"SaveQualitiesChangedByIni",
	u"WordBreakNNBaseFolder", // of logs and model files; the engine would keep it after the request
	u"WordBreakNNSentLogsPath",
	u"WordBreakNNGetInconsistenMarkup",
	u"WordBreakNNGetTrainingData",
	u"WordBreakNNGetTrainingDataForPspBorder",
	u"WordBreakNNGetEstimates",
	u"WordBreakNNGetDebugCounters",
};

CUnicodeString ReadOptionText(std::u16string_view settingsFile)
{
	CUnicodeString text;
	if (!settingsFile.empty()) {
		for (const CUnicodeString& line : ReadText(MergePath(GetBinariesDir(), settingsFile)))
			text.append(line).push_back(u'\n');
	}
	return text;
}

// In whichever section, and in every spelling that the option store takes for the key.
static bool setsOptionThatWritesFiles(std::u16string_view line)
{
	const OptionKeyPair key(line.substr(0, line.find(u'=')));
	return std::ranges::any_of(optionsThatWriteFiles, [&key](std::u16string_view option) {
		return OptionKeyPair(option).Normalised == key.Normalised;
	});
}

std::unique_ptr<CTemporaryFile> WriteRequestOptions(std::u16string_view text)
{
	if (text.empty())
		return nullptr;
	// UTF-16 is read back as it stands: no conversion can make another key of one that passed.
	CUnicodeString allowed(u"\uFEFF");
	while (!text.empty()) {
		const std::u16string_view line = text.substr(0, text.find(u'\n'));
		text.remove_prefix(std::min(line.size() + 1, text.size()));
		if (!setsOptionThatWritesFiles(line))
			allowed.append(line);
		allowed.push_back(u'\n');
	}

	auto settings = std::make_unique<CTemporaryFile>();
	CFile file(settings->Name(), TFileMode::ReadWrite);
	file.Write(allowed.data(), static_cast<int>(allowed.size() * sizeof(char16_t)));
	file.Close();
	return settings;
}
