// What a host program does: it loads the engine module through the base library, creates objects by name and calls them
// through their interfaces.

#include "Dictionaries.h"
#include "Sentences.h"
#include "WordForms.h"
#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "modules/letters/Letters.h"
#include "sembra/ClassNames.h"

#include <filesystem>
#include <fstream>
#include <iostream>

using namespace Brindle;

namespace {

class CLoadedEngine {
public:
	CLoadedEngine() : path(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine"))) { LoadModule(path); }
	~CLoadedEngine() { UnloadModule(path); }

private:
	const CUnicodeString path;
};

// Creates an object; where that fails, says why.
std::string tryToCreate(std::u16string_view name)
{
	try {
		DoCreateObject(name);
		return "ready";
	} catch (const CCheckException& exception) {
		return exception.Error() == ERR_CLASS_NOT_READY ? "to come" : exception.what();
	}
}

void printClasses()
{
	for (const SembraEngine::CClassName& className : SembraEngine::ClassNames)
		std::cout << tryToCreate(className.Name) << "\t" << Utf8Str(className.Name) << "\n";
	for (const SembraEngine::COlderClassName& name : SembraEngine::OlderClassNames) {
		std::cout << tryToCreate(name.OlderName) << "\t" << Utf8Str(name.OlderName) << ", now "
				  << Utf8Str(name.CurrentName) << "\n";
	}
}

// The text itself, or that of the file with this name.
CUnicodeString readText(std::string_view argument)
{
	if (std::error_code isNoPath; std::filesystem::is_directory(argument, isNoPath))
		throw std::runtime_error(std::string(argument) + " is a folder; give a text or a file");
	std::ifstream file{std::string(argument)};
	return UnicodeStr(file ? std::string(std::istreambuf_iterator(file), {}) : std::string(argument));
}

bool isPartOfWord(char16_t character)
{
	return Unicode::GetSymbolCase(character) != Unicode::SC_None || character == u'-' || character == u'\'' ||
	       character == u'’';
}

void run(std::string_view text, const CSentenceDisplay& display)
{
	const CLoadedEngine engine;
	std::cout << "Sembra engine, interface version " << GetBrindleVersion()
			  << "; dictionaries: " << Utf8Str(DescribeDictionaries()) << "\n";
	if (text == "--classes") {
		printClasses();
		return;
	}
	const CUnicodeString content = readText(text);
	if (!content.empty() && std::ranges::all_of(content, isPartOfWord))
		PrintWordForms(content);
	else
		PrintSentences(content, display);
}

constexpr std::string_view usage =
	R"(usage: try [OPTIONS] TEXT   the trees and meanings of a text, or of the file with this name
       try WORD             what a single word may be
       try --classes        what hosts can create
  --trees N         the N best trees, with their qualities
  --words           every way to read each word, in the place of trees
  --markup          follow the debug markup of a text that begins with "#"
  --to LANGUAGE     the translation as well
  --settings FILE   options for the engine
  --log             the debug log as well
)";

// None if the options make no sense.
std::optional<CSentenceDisplay> readOptions(std::span<const std::string_view> options)
{
	CSentenceDisplay display;
	for (std::size_t i = 0; i < options.size(); ++i) {
		const bool hasValue = i + 1 < options.size();
		if (options[i] == "--words")
			display.ShowsWords = true;
		else if (options[i] == "--markup")
			display.FollowsMarkup = true;
		else if (options[i] == "--log")
			display.ShowsDebugLog = true;
		else if (options[i] == "--trees" && hasValue)
			display.TreeCount = std::atoi(options[++i].data());
		else if (options[i] == "--to" && hasValue)
			display.TargetLanguage = Languages::GetId(UnicodeStr(std::string(options[++i])));
		else if (options[i] == "--settings" && hasValue)
			display.SettingsFile = UnicodeStr(std::filesystem::canonical(options[++i]).string());
		else
			return {};
	}
	return display.TreeCount > 0 ? std::optional(display) : std::nullopt;
}

int runCommand(std::span<const std::string_view> arguments)
{
	if (std::ranges::count(arguments, "--help") > 0) {
		std::cout << usage;
		return 0;
	}
	const bool hasText = !arguments.empty() && (!arguments.back().starts_with("--") || arguments.back() == "--classes");
	const auto display = hasText ? readOptions(arguments.first(arguments.size() - 1)) : std::nullopt;
	if (!display) {
		std::cerr << usage;
		return 2;
	}
	run(arguments.back(), *display);
	return 0;
}

} // namespace

int main(int count, char** arguments)
{
	try {
		return runCommand(std::vector<std::string_view>(arguments + 1, arguments + count));
	} catch (const std::exception& exception) {
		std::cerr << exception.what() << "\n";
		return 1;
	}
}
