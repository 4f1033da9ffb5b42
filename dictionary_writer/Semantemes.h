#pragma once

#include "dictionary_writer/DictionaryFile.h"

#include "dictionary/ObjectNumbers.h"

namespace DictionaryWriter {

class CDictionary;

// Elements of meaning, by category. Whatever has a semanteme has those above it too.
struct CSemantemeDescription {
	std::u16string Name;
	std::vector<CSemantemeDescription> Descendants = {};
};

class CSemantemes {
public:
	void AddCategory(std::u16string name, const std::vector<CSemantemeDescription>& semantemes);

	TSemanteme Semanteme(std::u16string_view name) const;
	// In ascending order, as the lists of classes have them.
	std::vector<TSemanteme> Semantemes(std::initializer_list<std::u16string_view> names) const;

	void Write(CDictionary& dictionary);

private:
	struct CCategory {
		std::u16string Name;
		int FirstSemanteme;
		int Count;
	};
	struct CSemanteme {
		std::u16string Name;
		int Category;
		int DescendantCount;
	};
	std::vector<CCategory> categories;
	std::vector<CSemanteme> semantemes;
	std::map<std::u16string, TSemanteme, std::less<>> semantemesByName;

	void add(const CSemantemeDescription& description, int category);
};

} // namespace DictionaryWriter
