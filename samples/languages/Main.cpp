// Writes the dictionaries of the sample languages into a folder, under the names by which the engine looks for them.

#include "base/Path.h"
#include "languages/english/English.h"
#include "languages/russian/Russian.h"

#include <iostream>

static void writeLanguage(std::uint16_t number, void (*describe)(CLanguage&), std::u16string_view path)
{
	CLanguage language(number, u"0.1");
	describe(language);
	language.Write(path);
}

int main(int count, char** arguments)
{
	if (count != 2) {
		std::cerr << "usage: sembra_languages FOLDER\n";
		return 2;
	}
	try {
		const CUnicodeString folder = UnicodeStr(std::string_view(arguments[1]));
		writeLanguage(0x0409, English::Describe, MergePath(folder, u"English.lxq64"));
		writeLanguage(0x0419, Russian::Describe, MergePath(folder, u"Russian.lxq64"));
		return 0;
	} catch (const std::exception& exception) {
		std::cerr << exception.what() << "\n";
		return 1;
	}
}
