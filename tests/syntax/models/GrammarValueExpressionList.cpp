/*
 * Checks the filters that narrow a set of grammar values to what a list of alternative expressions
 * accepts. A test describes its conditions, compiles the grammar and builds lists from the
 * compiled expressions, in that order. Filtered runs a filter on a copy of a set and returns the
 * result as text, so that refusals and results compare alike. One test takes plain lists, the
 * other forms that join an expression of their own with alternatives from above.
 */
#include "syntax/models/GrammarValueExpressionList.h"

#include "support/SmallGrammar.h"

namespace {

class GrammarValueExpressionList : public testing::Test {
protected:
	using CTexts = std::vector<std::u16string>;

	CSmallGrammar grammar;

	// Before the grammar is compiled. The empty text is no expression.
	void Describe(const CTexts& conditions)
	{
		// A text that occurs in several cases is added again, and the map keeps its last label.
		for (const std::u16string& condition : conditions)
			labels[condition] = grammar.Description.Conditions.Add(condition);
	}
	CGrammarValueExpressionList ListOf(const CTexts& conditions) const
	{
		CGrammarValueExpressionList list;
		// A text that was not described makes at throw.
		for (const std::u16string& condition : conditions)
			list.push_back(grammar.Dictionary().Get<CGrammarValueExpression>(labels.at(condition)));
		return list;
	}
	// What a filter leaves of a set.
	std::string Filtered(const CGrammarCategoryTable& table, std::u16string_view values, auto filter) const
	{
		// Stays as the witness: it has been copied from, and a filter that wrote into values
		// shared between copies would change it.
		const CGrammarValueSet given = grammar.Set(table, values);
		CGrammarValueSet set = given;
		const bool isAccepted = filter(set);
		EXPECT_TRUE(given == grammar.Set(table, values)) << "a copy has changed";
		return isAccepted ? grammar.Text(set) : "refused";
	}

private:
	std::map<std::u16string, DictionaryWriter::CLabel> labels;
};

TEST_F(GrammarValueExpressionList, KeepsWhatSomeAlternativeAccepts)
{
	// The result unites what the alternatives leave, each starting from the full set. With no
	// alternatives nothing accepts the set, while a null one accepts it whole.
	const struct {
		CTexts Alternatives;
		const char16_t* Set;
		const char* Filtered;
	} cases[] = {
		{{}, u"Dative", "refused"},
		{{u"Dative"}, u"Genitive Dative", "Dative"},
		{{u"Dative"}, u"Genitive", "refused"},
		{{u"Nominative", u"Genitive"}, u"Nominative Genitive Dative", "Nominative Genitive"},
		{{u"Nominative", u"Genitive"}, u"Nominative Dative", "Nominative"},
		{{u"Nominative", u"Genitive"}, u"Genitive Dative", "Genitive"},
		{{u"Nominative", u"Genitive", u"Dative"}, u"Accusative", "refused"},
		{{u"Nominative", u"Genitive", u"Dative"}, u"Nominative Genitive Accusative", "Nominative Genitive"},
		{{u"Nominative", u"Genitive", u"Dative"}, u"Genitive Dative Accusative", "Genitive Dative"},
		{{u"Nominative", u"Genitive", u"Dative"}, u"Nominative Genitive", "Nominative Genitive"},
		{{u"Dative", u"", u"Genitive"}, u"Nominative Dative", "Nominative Dative"},
		// What an alternative has narrowed before it failed leaves no trace.
		{{u"Dative, Plural", u"Genitive"}, u"Genitive Dative Singular", "Genitive Singular"},
		{{u"Genitive", u"Dative, Plural"}, u"Genitive Dative Singular", "Genitive Singular"},
	};
	for (const auto& c : cases)
		Describe(c.Alternatives);
	grammar.Compile();

	// The work sets begin null, and then hold what the case before has left, also over another table.
	CGrammarValueSet united, part;
	for (const CGrammarCategoryTable* table : {&grammar.Noun(), &grammar.Universal()}) {
		for (const auto& c : cases) {
			SCOPED_TRACE(&c - cases);
			const CGrammarValueExpressionList list = ListOf(c.Alternatives);
			// Both filters have to agree, whatever the work sets contain.
			EXPECT_EQ(Filtered(*table, c.Set, [&](auto& set) { return list.FilterGrammarValue(set); }), c.Filtered);
			EXPECT_EQ(
				Filtered(*table, c.Set, [&](auto& set) { return list.FilterGrammarValueWithWork(set, united, part); }),
				c.Filtered);
		}
	}
}

TEST_F(GrammarValueExpressionList, AFormNeedsItsOwnExpressionAndThatOfOneDiathesis)
{
	Describe({u"", u"Singular", u"Plural", u"Nominative", u"Genitive", u"Dative"});
	grammar.Compile();
	const auto form = [&](const char16_t* required, const CTexts& parents) {
		return CGenericFormCondition{ListOf({required})[0], ListOf(parents)};
	};
	const auto filtered = [&](std::initializer_list<CGenericFormCondition> forms, std::u16string_view values) {
		CFormConditionList list;
		for (const CGenericFormCondition& condition : forms)
			list.AddUnlessLast(condition);
		CGrammarValueSet united, part;
		return Filtered(grammar.Noun(), values,
		                [&](auto& set) { return list.FilterGrammarValueWithWork(set, united, part); });
	};

	// Without parents just the form's own expression counts, whereas a plain list without
	// alternatives refuses.
	EXPECT_EQ(filtered({form(u"Plural", {})}, u"Dative"), "Dative Plural");
	EXPECT_EQ(filtered({form(u"Plural", {u"Nominative", u"Genitive"})}, u""), "Nominative Genitive Plural");
	EXPECT_EQ(filtered({form(u"Plural", {u"Nominative"})}, u"Dative"), "refused");
	EXPECT_EQ(filtered({form(u"Plural", {u"Nominative", u""})}, u"Dative"), "Dative Plural");
	// Plural nominative and plural dative are united. The third form wants a genitive, which the
	// set lacks, so it brings in no singular either, and no form accepts the accusative.
	EXPECT_EQ(
		filtered({form(u"Plural", {u"Nominative"}), form(u"Plural", {u"Dative"}), form(u"Singular", {u"Genitive"})},
	             u"Nominative Dative Accusative"),
		"Nominative Dative Plural");
}

} // namespace
