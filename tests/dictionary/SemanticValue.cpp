/*
 * Follows one semantic value from undefined through setting, matching and logging back to
 * undefined. The names are compiled first, and the value then works with the numbers that the
 * description gives them.
 */
#include "dictionary/words/SemanticValue.h"

#include "support/LogText.h"
#include "support/SmallGrammar.h"

TEST(SemanticValue, HoldsOneSemantemeOfEachCategory)
{
	CSmallGrammar grammar;
	DictionaryWriter::CSemantemes& names = grammar.Description.Semantemes;
	names.AddCategory(u"Time", {{u"Past", {{u"Recent"}, {u"Remote"}}}, {u"Future"}});
	names.AddCategory(u"Modality", {{u"Possible"}, {u"Certain"}});
	names.AddCategory(u"Aspect", {{u"Perfect"}, {u"Progressive"}});
	const CCompiledDictionary& dictionary = grammar.Compile();
	const auto semantemes = [&](std::initializer_list<std::u16string_view> list) {
		std::vector<TSemanteme> numbers;
		for (const std::u16string_view name : list)
			numbers.push_back(names.Semanteme(name));
		return numbers;
	};
	// The category numbers follow the order of the AddCategory calls.
	enum { Time, Modality, Aspect };

	CSemanticValue value = CSemanticValue::CreateUndefined(*dictionary);
	for (const int category : {Time, Modality, Aspect})
		EXPECT_TRUE(value.IsCategoryUndefined(category));
	EXPECT_EQ(value.GetCategoryValue(Time), names.Semanteme(u"UndefinedTime"));
	EXPECT_TRUE(value.MatchesSemantemes({}));

	const CSemanticValue undefined = value;
	// Future and Remote are both of the category Time, so the later one replaces the earlier.
	value.SetSemantemes(semantemes({u"Future", u"Remote", u"Certain"}));
	EXPECT_NE(value, undefined);
	EXPECT_TRUE(undefined.IsCategoryUndefined(Time)) << "a copy stays as it was";
	EXPECT_EQ(value.GetCategoryValue(Time), names.Semanteme(u"Remote"));
	// Remote lies under Past, so the value contains Past as well, but not its neighbour Recent.
	EXPECT_TRUE(value.ContainsSemanteme(names.Semanteme(u"Past")));
	EXPECT_FALSE(value.ContainsSemanteme(names.Semanteme(u"Recent")));
	EXPECT_FALSE(value.ContainsSemanteme(names.Semanteme(u"Future")));
	EXPECT_TRUE(value.IsCategoryUndefined(Aspect));

	// Alternatives of one category stand together.
	EXPECT_TRUE(value.MatchesSemantemes(semantemes({u"Future", u"Past", u"Certain"})));
	// Certain splits the group: Future now stands alone and has to hold by itself, but the time is
	// Remote.
	EXPECT_FALSE(value.MatchesSemantemes(semantemes({u"Future", u"Certain", u"Past"})));
	EXPECT_FALSE(value.MatchesSemantemes(semantemes({u"Past", u"Possible"})));

	const CLogElement log = WriteToLog([&](CXmlLog& l) { WriteSemanticValue(l, value); });
	// The undefined Aspect isn't written.
	EXPECT_EQ(log.Children.front().Text(),
	          "SemanticValue { AttrLink Name=Modality Value=Certain; AttrLink Name=Time Value=Remote; }");

	// Only the categories of the listed semantemes count: Recent and Possible clear Remote and
	// Certain.
	value.ResetSemantemeCategories(semantemes({u"Recent", u"Possible"}));
	EXPECT_EQ(value, undefined);
}
