// Writes the dictionaries of the sample languages into a folder, under the names by which the engine looks for them.
// The words come from the outlines in another one.

#include "base/Base.h"
#include "base/Path.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "languages/CountedText.h"
#include "languages/english/English.h"
#include "languages/russian/Russian.h"

#include <iostream>

// Data lies beside the chapters.
static std::unique_ptr<CLanguage> describeLanguage(std::u16string_view name, void (*describe)(CLanguage&),
                                                   std::u16string_view data)
{
	const CLanguageInfo& info = *std::ranges::find(GetLanguages(), name, &CLanguageInfo::Name);
	auto language = std::make_unique<CLanguage>(info.Language, u"0.1", MergePath(data, u"vocabulary"));
	describe(*language);
	AddCountedText(*language, MergePath(data, Format(u"counted/%0.txt", {name})));
	return language;
}

static void writeLanguage(CLanguage& language, std::u16string_view folder)
{
	const CLanguageInfo& info = *std::ranges::find(GetLanguages(), language.Header.Language, &CLanguageInfo::Language);
	language.Write(MergePath(folder, info.DictionaryFile));
}

// What only one language has a word for needs a rule that puts it in other terms, before or behind the border. Else
// that word would stand in the translation.
static void checkUnspoken(CLanguage& language, CLanguage& other)
{
	std::string problems;
	for (const CLanguage::CClass* const meaning : language.Vocabulary->GetUnspoken()) {
		if (!meaning->IsNamedByRule && !other.Meaning(meaning->Name).IsNamedByRule)
			problems += " " + Utf8Str(meaning->Name);
	}
	Verify(problems.empty(), "only one language has a word for these, and no rule knows them:" + problems);
}

int main(int count, char** arguments)
{
	if (count != 3) {
		std::cerr << "usage: sembra_languages DATA FOLDER\n";
		return 2;
	}
	try {
		const CUnicodeString data = UnicodeStr(std::string_view(arguments[1])),
							 folder = UnicodeStr(std::string_view(arguments[2]));
		const auto english = describeLanguage(u"English", English::Describe, data);
		const auto russian = describeLanguage(u"Russian", Russian::Describe, data);
		english->Classes.CheckMeanings(russian->Classes);
		writeLanguage(*english, folder);
		writeLanguage(*russian, folder);
		checkUnspoken(*english, *russian);
		checkUnspoken(*russian, *english);
		return 0;
	} catch (const std::exception& exception) {
		std::cerr << exception.what() << "\n";
		return 1;
	}
}
