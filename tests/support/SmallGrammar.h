/*
 * Describes a grammar by hand, compiles it with several layouts of category tables, and turns sets
 * of grammar values into text and back. The constructor adds the categories, then the tables made
 * of them, then one bare paradigm for each table. Compile must come before the layouts, Set and
 * Text are used, because the tables are read from the compiled dictionary. Names and numbers of
 * grammemes come from the description, which has to stay as it was compiled.
 */
#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"
#include "support/CompiledDictionary.h"

// A grammar with a category of every kind, two of them with more values than a word has bits. Sets are written as the
// names of their grammemes and "-Case" for no value of a category; categories that aren't mentioned are full, and
// "!Case" is an empty one. Texts of sets have their categories in the order of the grammar.
class CSmallGrammar {
public:
	DictionaryWriter::CDictionary Description{1033};

	CSmallGrammar()
	{
		using enum TGrammarCategoryKind;
		Description.Grammar.AddCategory({u"PartOfSpeech", Morphological, {u"Noun", u"Verb", u"Adjective"}, u"Noun"});
		Description.Grammar.AddCategory(
			{u"Case", Morphological, {u"Nominative", u"Genitive", u"Dative", u"Accusative"}});
		Description.Grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}, u"Singular"});
		Description.Grammar.AddCategory(
			{u"Gender", ClassifyingForLexeme, {u"Masculine", u"Feminine", u"Neuter"}, u"Neuter"});
		Description.Grammar.AddCategory(
			{u"Animacy", ClassifyingForLexicalClass, {u"Animate", u"Inanimate"}, u"Inanimate"});
		Description.Grammar.AddCategory({u"Position", LexicalSyntactic, {u"Attribute", u"Predicate"}});
		// 40 values are more than 32 bits hold, and 70 more than 64. Place is also in the two
		// short tables, while Topic is in the universal layout only.
		Description.Grammar.AddCategory({u"Place", UniversalSyntactic, numbered(u"Place", 40)});
		Description.Grammar.AddCategory({u"Topic", UniversalSyntactic, numbered(u"Topic", 70)});
		Description.Grammar.AddCategory({u"Mode", Predefined, {u"Analysis", u"Synthesis"}, {}, false});
		Description.Grammar.AddCategory({u"Idiom", Idiomatic, {u"Free", u"Bound"}});

		nounTable = addTable({u"Case", u"Number", u"Gender", u"Animacy", u"Position", u"Place"});
		// The same categories in the same order as in the table above, so the two layouts differ
		// only in how they treat undefined values.
		definedTable = addTable({u"Case", u"Number", u"Gender", u"Animacy", u"Position", u"Place"},
		                        DictionaryWriter::CGrammar::TUndefinedValues::None);
		verbTable = addTable({u"PartOfSpeech"});
		std::vector<DictionaryWriter::CLabel> paradigms;
		for (const DictionaryWriter::CLabel table : {nounTable, definedTable, verbTable}) {
			DictionaryWriter::CRecord paradigm;
			// The record is written field by field: zeros and an empty label, and the category
			// table last. Order and width of the fields have to match the compiled paradigm.
			paradigm.Int32(0).Id({}).Int32(0).Int32(0).Int32(0).Id(table);
			paradigms.push_back(Description.Image.Add(paradigm));
		}
		Description.Set(&CMainHeader::SyntParadigms, Description.Image.Add(DictionaryWriter::ListOf(paradigms)));
	}

	// Ends the description; the rest is for afterwards.
	const CCompiledDictionary& Compile() { return compiled.emplace(Description); }
	const CCompiledDictionary& Dictionary() const { return *compiled; }

	// Layouts of sets: everything; short; the same without undefined values; one other category alone.
	const CGrammarCategoryTable& Universal() const
	{
		return *CGrammarCategoryTable::GetUniversal(&(*compiled)->Header());
	}
	const CGrammarCategoryTable& Noun() const { return *compiled->Get<CGrammarCategoryTable>(nounTable); }
	const CGrammarCategoryTable& Defined() const { return *compiled->Get<CGrammarCategoryTable>(definedTable); }
	const CGrammarCategoryTable& Verb() const { return *compiled->Get<CGrammarCategoryTable>(verbTable); }

	TGrammeme Grammeme(std::u16string_view name) const { return Description.Grammar.Grammeme(name); }
	TGrammarCategory Category(std::u16string_view name) const { return Description.Grammar.Category(name); }

	CGrammarValueSet Set(const CGrammarCategoryTable& table, std::u16string_view values) const
	{
		CGrammarValueSet set = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::Defaults);
		std::set<TGrammarCategory> mentioned;
		for (std::size_t begin = 0; begin < values.size();) {
			// After the last name find returns npos, which the minimum turns into the size; begin
			// then passes the end and the loop stops. Names are separated by exactly one space,
			// because an empty name has no front character.
			const std::size_t end = std::min(values.find(u' ', begin), values.size());
			const std::u16string_view name = values.substr(begin, end - begin);
			begin = end + 1;
			const bool isCategory = name.front() == u'-' || name.front() == u'!';
			const TGrammarCategory category =
				isCategory ? Category(name.substr(1)) : Description.Grammar.CategoryOf(Grammeme(name));
			// A copy of the set in which this category holds just the value named here, or nothing
			// for "!". Only this category is taken from it below.
			CGrammarValueSet only = set;
			only.ClearCategory(category);
			if (name.front() == u'-')
				only.SetCategoryToUndefined(category);
			else if (!isCategory)
				only.AddGrammeme(Grammeme(name));
			// The first mention empties the category, and later ones add to it. "Singular Plural"
			// first leaves Singular alone and then holds both; "Nominative -Case" holds Nominative
			// and the undefined value.
			if (mentioned.insert(category).second)
				set.ClearCategory(category);
			set.UniteCategory(category, only);
		}
		return set;
	}

	// Writes the notation that Set reads. Full categories are left out, so a set with every
	// category full gives an empty text, which differs from "null".
	std::string Text(const CGrammarValueSet& set) const
	{
		if (set.IsNull())
			return "null";
		CUnicodeString text;
		const auto add = [&](std::u16string_view sign, std::u16string_view name) {
			if (!text.empty())
				text += u' ';
			(text += sign) += name;
		};
		for (const TGrammarCategory category : set.GetCategoryTable().GetCategories()) {
			const std::u16string_view categoryName = CGrammarCategory::Get(&set.GetCategoryTable(), category).GetName();
			if (set.IsCategoryFull(category))
				continue;
			if (set.IsCategoryEmpty(category))
				add(u"!", categoryName);
			for (TGrammeme g = set.GetFirstGrammemeInCategory(category); g != UndefinedGrammeme;
			     g = set.GetNextGrammemeInCategory(g))
				add(u"", CGrammeme::Get(&set.GetCategoryTable(), g).GetName());
			// A probe with nothing in it but the undefined value of this category, so that
			// Contains answers for that value alone. It is asked only if the value could be set in
			// this layout.
			CGrammarValueSet undefined =
				CGrammarValueSet::Create(set.GetCategoryTable(), CGrammarValueSet::TValues::None);
			if (undefined.SetCategoryToUndefined(category) && set.Contains(undefined))
				add(u"-", categoryName);
		}
		return Utf8Str(text);
	}

private:
	DictionaryWriter::CLabel nounTable, definedTable, verbTable;
	std::optional<CCompiledDictionary> compiled;

	static std::vector<std::u16string> numbered(const std::u16string& name, int count)
	{
		// Numbers start from 0: a count of 40 gives Place0 to Place39.
		std::vector<std::u16string> names;
		for (int i = 0; i < count; ++i)
			names.push_back(name + std::u16string(UnicodeStr(i)));
		return names;
	}
	DictionaryWriter::CLabel addTable(std::initializer_list<std::u16string_view> names,
	                                  DictionaryWriter::CGrammar::TUndefinedValues undefined = {})
	{
		// Categories are looked up by name, so they must be in the grammar before a table is made
		// of them.
		std::vector<TGrammarCategory> categories;
		for (const std::u16string_view name : names)
			categories.push_back(Category(name));
		return Description.Grammar.AddCategoryTable(Description, categories, undefined);
	}
};
