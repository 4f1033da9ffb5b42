/*
 * Loads languages from the morphology engine and turns their analyses into short texts that tests
 * can compare. Sample languages and lexicons written by a test both go through LoadLanguage; the
 * latter are found because CDataFolder writes them to a folder of its own and passes that folder
 * on.
 */
#pragma once

#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "modules/morphology/Morphology.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace Morphology;

inline CPtr<const ILanguage> LoadLanguage(int language, std::u16string_view dataFolder = {})
{
	// The engine tells which module the name belongs to.
	[[maybe_unused]] static const bool isEngineLoaded =
		(LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine"))), true);
	// This has to come after the static above, whose initialiser runs once, on the first call.
	const CPtr<IEngine> engine = CreateObject<IEngine>(u"MorphologyEngine.5");
	engine->SetDataFolder(dataFolder);
	return engine->GetLanguage(language);
}

// A language that comes with the module, loaded on first use.
class CSampleLanguage {
public:
	// Just the number is stored, so the constants below load nothing when the program starts.
	explicit constexpr CSampleLanguage(int number) : number(number) {}

	const ILanguage& operator*() const { return *LoadLanguage(number); }
	const ILanguage* operator->() const { return &**this; }

private:
	int number;
};
inline constexpr CSampleLanguage en(0x0409);
inline constexpr CSampleLanguage ru(0x0419);

// A lexicon that a test writes itself, found through the data folder.
class CDataFolder {
public:
	CDataFolder(std::u16string_view language, std::string_view lexicon)
	{
		// The process ID keeps programs that run side by side apart, and the counter the folders
		// within one: the second folder of process 4711 is "lexicon4711_2".
		static int count = 0;
		path = std::filesystem::path(testing::TempDir()) /
		       ("lexicon" + std::to_string(getpid()) + "_" + std::to_string(++count));
		std::filesystem::create_directories(path);
		file = path / (Utf8Str(language) + ".lexicon");
		// The stream is a temporary, so the file is closed and complete before Load can be called.
		std::ofstream(file) << lexicon;
	}
	~CDataFolder() { std::filesystem::remove_all(path); }
	// A copy would remove the same folder a second time, and too early for the other object.
	CDataFolder(const CDataFolder&) = delete;
	CDataFolder& operator=(const CDataFolder&) = delete;

	std::string FileName() const { return file.string(); }
	CPtr<const ILanguage> Load(int language) const { return LoadLanguage(language, UnicodeStr(path.string())); }

private:
	std::filesystem::path path;
	std::filesystem::path file;
};

// "lemma (what is special): grammar | grammar; lemma: grammar"
inline std::string DescribeAnalyses(const ILanguage& language, const CArray<CWordAnalysisPtr>& analyses)
{
	static constexpr std::pair<std::uint32_t, std::string_view> marks[] = {
		{VF_Compound, " (compound)"}, {VF_Number, " (number)"},       {VF_Secondary, " (secondary)"},
		{VF_Rare, " (rare)"},         {VF_Corrected, " (corrected)"}, {VF_Predicted, " (predicted)"},
	};
	std::string text;
	for (const CWordAnalysisPtr& analysis : analyses) {
		text += text.empty() ? "" : "; ";
		text += Utf8Str(analysis->GetLemma());
		// An analysis can have several marks; they come in the order of the table, whatever the
		// values of the flags.
		for (const auto& [flag, mark] : marks) {
			if ((analysis->GetFlags() & flag) != 0)
				text += mark;
		}
		// Without variants the lemma stands alone, with no colon.
		for (int variant = 0; variant < analysis->GetVariantCount(); ++variant) {
			text += variant == 0 ? ": " : " | ";
			text += Utf8Str(language.Describe(analysis->GetVariantGrammarValue(variant)));
		}
	}
	return text;
}

inline std::string DescribeTexts(const CArray<CWordAnalysisPtr>& forms, TWordCaseType caseType)
{
	std::string text;
	for (const CWordAnalysisPtr& form : forms) {
		text += text.empty() ? "" : " ";
		text += Utf8Str(form->GetText(caseType));
	}
	return text;
}

// From names of values with spaces between them.
inline CGrammarValue MakeValue(const ILanguage& language, std::u16string_view names)
{
	CGrammarValue result = language.CreateGrammarValue();
	while (!names.empty()) {
		const std::size_t end = std::min(names.find(u' '), names.size());
		// An unknown name makes value() throw, so a misspelt one can't pass unnoticed.
		result.AddValue(language.FindValue(names.substr(0, end)).value());
		// With "Noun Plural" the first round removes five characters, the second the remaining
		// six. The minimum matters in the last round, where no space follows and end + 1 would be
		// past the end.
		names.remove_prefix(std::min(end + 1, names.size()));
	}
	return result;
}
