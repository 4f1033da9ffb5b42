#pragma once

#include "dictionary/grammar_values/GrammarCategories.h"
#include "dictionary_writer/DictionaryFile.h"

namespace DictionaryWriter {

class CDictionary;

// Grammatical categories and their values. Everything else names a grammeme by its text, which is unique.
class CGrammar {
public:
	struct CCategory {
		std::u16string Name;
		TGrammarCategoryKind Kind;
		std::vector<std::u16string> Grammemes;
		std::u16string Default = {}; // the grammeme that holds where none is named
		bool CanBeUndefined = true;  // may a word have no value of it?
	};

	TGrammarCategory AddCategory(CCategory category);

	TGrammeme Grammeme(std::u16string_view name) const;
	bool HasGrammeme(std::u16string_view name) const { return grammemesByName.contains(name); }
	TGrammarCategory Category(std::u16string_view name) const;
	bool HasCategory(std::u16string_view name) const
	{
		return std::ranges::count(categories, name, &CCategory::Name) != 0;
	}
	TGrammarCategory CategoryOf(TGrammeme grammeme) const { return categoryOfGrammeme[grammeme]; }
	TGrammeme FirstGrammeme(TGrammarCategory category) const { return firstGrammemes[category]; }
	TGrammeme DefaultGrammeme(TGrammarCategory category) const // may be undefined
	{
		return categories[category].Default.empty() ? UndefinedGrammeme : Grammeme(categories[category].Default);
	}
	int GrammemeCount(TGrammarCategory category) const
	{
		return static_cast<int>(categories[category].Grammemes.size());
	}
	// In ascending order, as the lists of words and classes have them.
	std::vector<TGrammeme> Grammemes(std::initializer_list<std::u16string_view> names) const;

	// A layout of grammar values over some categories, for the objects that have values of their own. Its values allow
	// everything at first. Where every one of these objects has a value of each category, none can be undefined.
	enum class TUndefinedValues { AsInGrammar, None };
	CLabel AddCategoryTable(CDictionaryFile& file, std::span<const TGrammarCategory> categories,
	                        TUndefinedValues undefined = TUndefinedValues::AsInGrammar);

	void Write(CDictionary& dictionary);

private:
	std::vector<CCategory> categories;
	std::vector<TGrammeme> firstGrammemes;
	std::vector<TGrammarCategory> categoryOfGrammeme;
	std::map<std::u16string, TGrammeme, std::less<>> grammemesByName;
	std::uint16_t categoryTableCount = 0;
};

} // namespace DictionaryWriter
