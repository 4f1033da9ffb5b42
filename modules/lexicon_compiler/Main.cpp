// Compiles a lexicon of the morphology while the project is built.

#include "base/File.h"
#include "modules/morphology/LexiconReader.h"

#include <iostream>

// Returns 2 for a wrong call and 1 after an exception. The lexicon is compiled completely before
// the output file is created, so a text that fails to compile leaves the output untouched.
int main(int count, char** arguments)
{
	if (count != 3) {
		std::cerr << "usage: lexicon_compiler TEXT COMPILED\n";
		return 2;
	}
	try {
		const std::vector<std::byte> bytes = Morphology::CompileLexicon(UnicodeStr(std::string_view(arguments[1])));
		CFile file(UnicodeStr(std::string_view(arguments[2])), TFileMode::Create);
		file.Write(bytes.data(), static_cast<int>(bytes.size()));
		file.Close();
		return 0;
	} catch (const std::exception& exception) {
		std::cerr << exception.what() << "\n";
		return 1;
	}
}
