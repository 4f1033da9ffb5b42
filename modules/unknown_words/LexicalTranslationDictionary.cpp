/*
 * Translates words by a text list whose file name is made of the display names of the two
 * languages. Initialize reads the whole list into a map, and Translate only searches that map.
 * SetDataFolder has to come first, since a folder set later counts only from the next Initialize
 * on.
 */
#include "modules/unknown_words/LexicalTranslationDictionary.h"

#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "modules/letters/Letters.h"

namespace UnknownWordTranslator {

namespace {

// Reads "English-Russian.words" in its data folder: a word, a tab and its translation on each line. Without such a list
// it knows no word.
class CLexicalTranslationDictionary : public ILexicalTranslationDictionary {
public:
	void SetDataFolder(std::u16string_view folder) override { dataFolder = folder; }

	void Initialize(std::uint16_t sourceLanguage, std::uint16_t targetLanguage) override
	{
		// Done before the file is looked for, so that a pair without a list doesn't keep the words
		// of the pair before.
		translations.clear();
		const CUnicodeString path =
			MergePath(dataFolder, Format(u"%0-%1.words", {Languages::GetDisplayName(sourceLanguage),
		                                                  Languages::GetDisplayName(targetLanguage)}));
		if (dataFolder.empty() || !FileExists(path))
			return;
		int lineNumber = 0;
		for (const std::u16string_view line : ReadText(path)) {
			// Blank lines count too, so the number in the error is the line's place in the file.
			++lineNumber;
			if (TrimmedView(line).empty())
				continue;
			const std::size_t tab = line.find(u'\t');
			if (tab == line.npos)
				GenerateCheck(ERR_BAD_WORD_LIST, path, UnicodeStr(lineNumber));
			// Where a word comes twice, its first translation stays, as emplace replaces nothing.
			translations.emplace(TrimmedView(line.substr(0, tab)), TrimmedView(line.substr(tab)));
		}
	}

	CUnicodeString Translate(std::u16string_view lemma) const override
	{
		const auto found = translations.find(lemma);
		return found != translations.end() ? found->second : CUnicodeString();
	}

private:
	CUnicodeString dataFolder;
	CStringMap<CUnicodeString> translations;
};

const CClassRegistration<CLexicalTranslationDictionary> registration(u"Sembra.LexicalTranslationDictionary");

} // namespace

} // namespace UnknownWordTranslator
