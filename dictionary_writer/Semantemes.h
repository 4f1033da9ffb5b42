#pragma once

#include "dictionary/words/Semantemes.h"
#include "dictionary_writer/DictionaryFile.h"

namespace DictionaryWriter {

class CDictionary;

// Elements of meaning, by category. Whatever has a semanteme has those above it too.
struct CSemantemeDescription {
	std::u16string Name;
	std::vector<CSemantemeDescription> Descendants = {};
};

struct CSemantemeCategoryProperties {
	CSemantemeCategory::TKind Kind = CSemantemeCategory::TKind::Exclusive;
	CQuality Weight = CQuality(1024);
	bool IsPropagated = false;
	bool StaysWithOriginal = false; // a proform never gets it
};

class CSemantemes {
public:
	void AddCategory(std::u16string name, const std::vector<CSemantemeDescription>& semantemes,
	                 CSemantemeCategoryProperties properties = {});

	TSemanteme Semanteme(std::u16string_view name) const;
	std::uint16_t Category(std::u16string_view name) const;
	// In ascending order, as the lists of classes have them.
	std::vector<TSemanteme> Semantemes(std::initializer_list<std::u16string_view> names) const;

	// Adds the inherited semantemes of categories in which a list has none of its own.
	void Inherit(std::vector<TSemanteme>& own, const std::vector<TSemanteme>& inherited) const;
	// Whether a list has the semanteme or one below it; for an undefined one, nothing of its category.
	bool Covers(const std::vector<TSemanteme>& list, TSemanteme required) const;

	void Write(CDictionary& dictionary);

private:
	struct CCategory {
		std::u16string Name;
		int FirstSemanteme;
		int Count;
		CSemantemeCategoryProperties Properties;
	};
	struct CSemanteme {
		std::u16string Name;
		int Category;
		int DescendantCount;
	};
	std::vector<CCategory> categories;
	std::vector<CSemanteme> semantemes;
	std::map<std::u16string, TSemanteme, std::less<>> semantemesByName;

	const TSemanteme* findInCategoryOf(const std::vector<TSemanteme>& list, TSemanteme semanteme) const;
	void add(const CSemantemeDescription& description, int category);
};

} // namespace DictionaryWriter
