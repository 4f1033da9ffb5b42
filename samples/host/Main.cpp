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
	if (std::filesystem::is_directory(argument))
		throw std::runtime_error(std::string(argument) + " is a folder; give a text or a file");
	std::ifstream file{std::string(argument)};
	return UnicodeStr(file ? std::string(std::istreambuf_iterator(file), {}) : std::string(argument));
}

bool isPartOfWord(char16_t character)
{
	return Unicode::GetSymbolCase(character) != Unicode::SC_None || character == u'-' || character == u'\'' ||
	       character == u'’';
}

void run(std::string_view text, TDebugLog debugLog)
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
		PrintSentences(content, debugLog);
}

} // namespace

int main(int count, char** arguments)
{
	const bool isLogged = count == 3 && arguments[1] == std::string_view("--log");
	const bool isHelpWanted = count == 2 && arguments[1] == std::string_view("--help");
	if (isHelpWanted || (count != 2 && !isLogged)) {
		(isHelpWanted ? std::cout : std::cerr)
			<< "usage: try [--log] TEXT, with the text itself or a file; try WORD, or try --classes\n";
		return isHelpWanted ? 0 : 2;
	}
	try {
		run(arguments[count - 1], isLogged ? TDebugLog::Shown : TDebugLog::None);
		return 0;
	} catch (const std::exception& exception) {
		std::cerr << exception.what() << "\n";
		return 1;
	}
}
