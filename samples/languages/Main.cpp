// Writes the dictionaries of the sample languages into a folder, under the names by which the engine looks for them.

#include "base/Base.h"
#include "base/Path.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "languages/english/English.h"
#include "languages/russian/Russian.h"

#include <iostream>

static void writeLanguage(std::u16string_view name, void (*describe)(CLanguage&), std::u16string_view folder)
{
	const CLanguageInfo& info = *std::ranges::find(GetLanguages(), name, &CLanguageInfo::Name);
	CLanguage language(info.Language, u"0.1");
	describe(language);
	language.Write(MergePath(folder, info.DictionaryFile));
}

int main(int count, char** arguments)
{
	if (count != 2) {
		std::cerr << "usage: sembra_languages FOLDER\n";
		return 2;
	}
	try {
		const CUnicodeString folder = UnicodeStr(std::string_view(arguments[1]));
		writeLanguage(u"English", English::Describe, folder);
		writeLanguage(u"Russian", Russian::Describe, folder);
		return 0;
	} catch (const std::exception& exception) {
		std::cerr << exception.what() << "\n";
		return 1;
	}
}
