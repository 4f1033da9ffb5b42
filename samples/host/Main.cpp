// What a host program does: it loads the engine module through the base library, creates objects by name and calls them
// through their interfaces.

#include "Dictionaries.h"
#include "Documents.h"
#include "NormalForms.h"
#include "Phrases.h"
#include "Sentences.h"
#include "TextDescription.h"
#include "WordForms.h"
#include "WordPairs.h"
#include "base/File.h"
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

// Keeps the engine module loaded for as long as the object lives. Locals are destroyed in reverse
// order, so it has to be declared ahead of whatever uses the engine, as in run; otherwise the
// module would be unloaded while objects made by its code still exist.
class CLoadedEngine {
public:
	// If LoadModule throws, the destructor does not run, so a module that failed to load is not
	// unloaded.
	CLoadedEngine() : path(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine"))) { LoadModule(path); }
	~CLoadedEngine() { UnloadModule(path); }

private:
	// Kept so that the destructor unloads by the very string that the constructor loaded by.
	const CUnicodeString path;
};

// Creates an object; where that fails, says why.
std::string tryToCreate(std::u16string_view name)
{
	try {
		// The result is dropped at once: what counts is whether creation succeeds. Exceptions
		// other than CCheckException pass through and end the listing.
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
	// An older name is tried by itself, not through its current one, so the line shows whether
	// hosts that still use it get an object.
	for (const SembraEngine::COlderClassName& name : SembraEngine::OlderClassNames) {
		std::cout << tryToCreate(name.OlderName) << "\t" << Utf8Str(name.OlderName) << ", now "
				  << Utf8Str(name.CurrentName) << "\n";
	}
}

// The text itself, or that of the file with this name, whose paragraphs are parted by blank lines.
CUnicodeString readText(std::string_view argument)
{
	// The overload with an error code does not throw, so a long text that could never be a path
	// simply counts as no folder. Folders are refused here because on some platforms a stream
	// opens them without complaint.
	if (std::error_code isNoPath; std::filesystem::is_directory(argument, isNoPath))
		throw std::runtime_error(std::string(argument) + " is a folder; give a text or a file");
	const CUnicodeString text = UnicodeStr(argument);
	// Opening is the whole test: whatever cannot be opened as a file is taken as the text itself.
	if (!std::ifstream(std::string(argument)))
		return text;
	CUnicodeString content;
	// A blank line becomes a paragraph separator and any other line keeps its line feed. The lines
	// "a", "b", "" and "c" give "a", line feed, "b", line feed, separator, "c", line feed.
	for (const CUnicodeString& line : ReadText(text))
		content += TrimmedView(line).empty() ? CUnicodeString(u"\u2029") : line + u"\n";
	return content;
}

bool isPartOfWord(char16_t character)
{
	// Letters are known by having case, so a blank or a digit makes run treat the text as more
	// than a word, while the hyphen and both apostrophes do not.
	return Unicode::GetSymbolCase(character) != Unicode::SC_None || character == u'-' || character == u'\'' ||
	       character == u'’';
}

// What becomes of the text.
enum class TTask {
	ShowSentences, // or its only word, or its pairs with another text
	TranslateDocument,
	DescribeText, // as a whole
	ShowNormalForms,
	LookUpPhrase
};

// The views point into the arguments of main, which last as long as the program, so a command can
// be copied freely.
struct CCommand {
	std::string_view Text;
	TTask Task = TTask::ShowSentences;
	std::string_view Beside; // a text whose translation it is, or the translation of a phrase
	CSentenceDisplay Display;
};

void run(const CCommand& command)
{
	const auto& [text, task, beside, display] = command;
	const CLoadedEngine engine;
	// Comes before the line about the engine, so that this line does not get mixed into the
	// translated document.
	if (task == TTask::TranslateDocument) {
		PrintTranslatedDocument(readText(text), display);
		return;
	}
	std::cout << "Sembra engine, interface version " << GetBrindleVersion()
			  << "; dictionaries: " << Utf8Str(DescribeDictionaries()) << "\n";
	// Tested before readText, which would otherwise take the option for a text to analyse.
	if (text == "--classes") {
		printClasses();
		return;
	}
	// The order decides: a task goes before a second text, and that before the test for a single
	// word, so one word with "--beside" still gives pairs. The test for emptiness is needed since
	// all_of is true of an empty text.
	const CUnicodeString content = readText(text);
	if (task == TTask::DescribeText)
		PrintTextDescription(content);
	else if (task == TTask::ShowNormalForms)
		PrintNormalForms(content, display.SettingsFile);
	else if (task == TTask::LookUpPhrase)
		PrintPhrase(content, readText(beside), display.SettingsFile);
	else if (!beside.empty())
		PrintWordPairs(readText(beside), content);
	else if (!content.empty() && std::ranges::all_of(content, isPartOfWord))
		PrintWordForms(content);
	else
		PrintSentences(content, display);
}

constexpr std::string_view usage =
	R"(usage: try [OPTIONS] TEXT   the trees and meanings of a text, or of the file with this name
       try WORD             what a single word may be
       try --classes        what hosts can create
  --about           its languages, topics, lists and unknown words, in the place of trees
  --trees N         the N best trees, with their qualities
  --words           every way to read each word, in the place of trees
  --markup          follow the debug markup of a text that begins with "#"
  --to LANGUAGE     the translation as well
  --document        only the translation, of a text or file whose lines are paragraphs
  --normal-forms    the noun phrases of a text, as a dictionary lists them
  --phrase          which expressions of the dictionary a text is, and how it is built
  --beside TEXT     which of its words belong to those of its translation, this text
  --settings FILE   options for the engine
  --log             the debug log as well
)";

// None if the options make no sense.
std::optional<CCommand> readCommand(std::span<const std::string_view> options)
{
	CCommand command;
	CSentenceDisplay& display = command.Display;
	// An option that lacks its value matches no branch and ends in the refusal at the bottom, as
	// does a second text. Stepping i over a value keeps it from being read as an option. If
	// several tasks are given, the last one wins. A settings file that does not exist makes
	// canonical throw, which main reports.
	for (std::size_t i = 0; i < options.size(); ++i) {
		const bool hasValue = i + 1 < options.size();
		if ((!options[i].starts_with("--") || options[i] == "--classes") && command.Text.empty())
			command.Text = options[i];
		else if (options[i] == "--document")
			command.Task = TTask::TranslateDocument;
		else if (options[i] == "--about")
			command.Task = TTask::DescribeText;
		else if (options[i] == "--normal-forms")
			command.Task = TTask::ShowNormalForms;
		else if (options[i] == "--phrase")
			command.Task = TTask::LookUpPhrase;
		else if (options[i] == "--words")
			display.ShowsWords = true;
		else if (options[i] == "--markup")
			display.FollowsMarkup = true;
		else if (options[i] == "--log")
			display.ShowsDebugLog = true;
		else if (options[i] == "--trees" && hasValue)
			display.TreeCount = std::atoi(options[++i].data());
		else if (options[i] == "--to" && hasValue)
			display.TargetLanguage = Languages::GetId(UnicodeStr(std::string(options[++i])));
		else if (options[i] == "--beside" && hasValue)
			command.Beside = options[++i];
		else if (options[i] == "--settings" && hasValue)
			display.SettingsFile = UnicodeStr(std::filesystem::canonical(options[++i]).string());
		else
			return {};
	}
	// atoi gives 0 for what is no number, so "--trees abc" is refused here. So is "--document"
	// without "--to", as its target language is still 0.
	const bool isPossible = !command.Text.empty() && display.TreeCount > 0 &&
	                        (command.Task != TTask::TranslateDocument || display.TargetLanguage != 0);
	return isPossible ? std::optional(command) : std::nullopt;
}

int runCommand(std::span<const std::string_view> arguments)
{
	// Found anywhere among the arguments, it wins over all else, and the engine is not loaded for
	// it.
	if (std::ranges::count(arguments, "--help") > 0) {
		std::cout << usage;
		return 0;
	}
	const auto command = readCommand(arguments);
	if (!command) {
		std::cerr << usage;
		// A command that makes no sense gives 2, so that scripts can tell it from a failure at
		// work, for which main returns 1.
		return 2;
	}
	run(*command);
	return 0;
}

} // namespace

int main(int count, char** arguments)
{
	try {
		// Leaves out the first argument, the name of the program.
		return runCommand(std::vector<std::string_view>(arguments + 1, arguments + count));
	} catch (const std::exception& exception) {
		std::cerr << exception.what() << "\n";
		return 1;
	}
}
