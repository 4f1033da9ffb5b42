/*
 * Checks compiled conditions over grammar values: whether a set can satisfy or violate one, what
 * filtering leaves of the set, and how a condition is written back as text. Conditions must be in
 * the description before Compile, so a test first adds those of its table and keeps the labels,
 * then compiles once and walks the table again in the same order. In a condition | binds tighter
 * than the comma, which means "and". A set holds its values category by category, so uniting what
 * several alternatives leave can readmit combinations that satisfy none of them.
 */
#include "dictionary/grammar_values/GrammarValueExpression.h"

#include "support/SmallGrammar.h"

namespace {

// Each case has its own condition, compiled into one dictionary. In a text of a set a category that isn't mentioned is
// full.
class GrammarValueExpression : public testing::Test {
protected:
	CSmallGrammar grammar;

	DictionaryWriter::CLabel Add(std::u16string_view condition)
	{
		return grammar.Description.Conditions.Add(condition);
	}
	// The result may be null for a condition that demands nothing. The first test therefore starts
	// with the static methods, which take a null expression as satisfied.
	const CGrammarValueExpression* Get(DictionaryWriter::CLabel label) const
	{
		return grammar.Dictionary().Get<CGrammarValueExpression>(label);
	}
};

TEST_F(GrammarValueExpression, TestsAndFilters)
{
	grammar.Description.Conditions.Define(u"Direct", u"Nominative | Accusative");
	struct CCase {
		const char16_t* Condition;
		const char16_t* Set;
		const char* Filtered;    // none: no value satisfies it
		const char* FilteredOut; // none: no value violates it
	} const cases[] = {
		{u"", u"Dative", "Dative", nullptr},
		{u"true", u"Dative", "Dative", nullptr},
		{u"false", u"Dative", nullptr, "Dative"},
		{u"Plural", u"Singular Plural", "Plural", "Singular"},
		{u"Plural", u"Plural", "Plural", nullptr},
		{u"Plural", u"Singular", nullptr, "Singular"},
		{u"~Plural", u"Singular Plural", "Singular", "Plural"},
		{u"~Plural", u"Plural -Number", "-Number", "Plural"},
		{u"~Plural", u"Plural", nullptr, "Plural"},
		{u"Verb", u"Plural", nullptr, "Plural"}, // not in the table
		{u"~Verb", u"Plural", "Plural", nullptr},
		{u"(Singular | -Number)", u"Singular Plural -Number", "Singular -Number", "Plural"},
		{u"(Place3 | Place39)", u"Place2 Place39", "Place39", "Place2"},
		{u"(Verb | -PartOfSpeech)", u"Plural", "Plural", nullptr}, // a category that the table lacks is undefined
		{u"(Verb | Noun)", u"Plural", nullptr, "Plural"},
		{u"Nominative | Accusative", u"Nominative Genitive Accusative", "Nominative Accusative", "Genitive"},
		{u"Nominative | Accusative", u"Nominative", "Nominative", nullptr},
		{u"Nominative | Accusative", u"Genitive", nullptr, "Genitive"},
		{u"Direct", u"Nominative Genitive Accusative", "Nominative Accusative", "Genitive"},
		{u"Direct, ~Plural", u"Nominative Genitive Singular Plural", "Nominative Singular",
	     "Nominative Genitive Singular Plural"},
		{u"Nominative | (Genitive, Plural)", u"Genitive Dative Singular Plural", "Genitive Plural",
	     "Genitive Dative Singular Plural"},
		// A group that fails early must not disturb what follows it.
		{u"(Nominative, Singular, Feminine) | Dative, Neuter", u"Genitive Dative", "Dative Neuter", "Genitive Dative"},
	};
	std::vector<DictionaryWriter::CLabel> labels;
	for (const CCase& c : cases)
		labels.push_back(Add(c.Condition));
	grammar.Compile();

	for (std::size_t i = 0; i < std::size(cases); ++i) {
		const CCase& c = cases[i];
		SCOPED_TRACE(Utf8Str(c.Condition) + " of " + Utf8Str(c.Set));
		const CGrammarValueExpression* const expression = Get(labels[i]);
		const CGrammarValueSet set = grammar.Set(grammar.Noun(), c.Set);

		EXPECT_EQ(CGrammarValueExpression::IsSatisfied(expression, set), c.Filtered != nullptr);
		CGrammarValueSet filtered = set;
		EXPECT_EQ(CGrammarValueExpression::Filter(expression, filtered), c.Filtered != nullptr);
		if (c.Filtered != nullptr) {
			EXPECT_EQ(grammar.Text(filtered), c.Filtered);
		}
		if (expression == nullptr)
			continue;
		EXPECT_EQ(expression->EvaluateNegatedTest(set), c.FilteredOut != nullptr);
		filtered = set;
		// The union shows here. "Direct, ~Plural" is violated by Genitive in either number and by
		// Plural in either case, and the two together give back the whole of Nominative Genitive
		// Singular Plural.
		EXPECT_EQ(expression->EvaluateNegatedFilter(filtered), c.FilteredOut != nullptr);
		if (c.FilteredOut != nullptr) {
			EXPECT_EQ(grammar.Text(filtered), c.FilteredOut);
		}
	}
}

// The flag says whether different readings had to be united.
TEST_F(GrammarValueExpression, FilterWithFlag)
{
	// Alternatives are ambiguous when more than one holds and they leave different sets.
	// "Nominative | Singular" on Nominative Singular leaves the same set twice, so the flag stays
	// false. "Nominative | Accusative, Plural" on Nominative Accusative Singular has two readings
	// at first but fails at the comma, and the flag must be false there too.
	struct CCase {
		const char16_t* Condition;
		const char16_t* Set;
		const char* Filtered;
		bool IsAmbiguous;
	} const cases[] = {
		{u"Nominative | Accusative", u"Nominative Genitive Accusative", "Nominative Accusative", true},
		{u"Nominative | Accusative", u"Nominative Genitive", "Nominative", false},
		{u"Nominative | Singular", u"Nominative Singular", "Nominative Singular", false},
		{u"Nominative | Accusative, Plural", u"Nominative Accusative", "Nominative Accusative Plural", true},
		{u"Nominative | Accusative, Plural", u"Nominative Accusative Singular", nullptr, false},
		{u"Nominative | Accusative", u"Dative", nullptr, false},
		{u"Plural", u"", "Plural", false},
	};
	std::vector<DictionaryWriter::CLabel> labels;
	for (const CCase& c : cases)
		labels.push_back(Add(c.Condition));
	grammar.Compile();
	for (std::size_t i = 0; i < std::size(cases); ++i) {
		const CCase& c = cases[i];
		SCOPED_TRACE(Utf8Str(c.Condition) + " of " + Utf8Str(c.Set));
		CGrammarValueSet set = grammar.Set(grammar.Noun(), c.Set);
		bool isAmbiguous = false;
		EXPECT_EQ(Get(labels[i])->EvaluateFilterWithFlag(set, isAmbiguous), c.Filtered != nullptr);
		EXPECT_EQ(isAmbiguous, c.IsAmbiguous);
		if (c.Filtered != nullptr) {
			EXPECT_EQ(grammar.Text(set), c.Filtered);
		}
	}
}

TEST_F(GrammarValueExpression, SingleChoices)
{
	// A choice fixes one category and leaves the rest open. So "Dative | ~Plural" allows Plural,
	// since the case can still be Dative, while "Dative, ~Plural" rules it out.
	struct CCase {
		const char16_t* Condition;
		const char16_t* Choice;
		bool IsAllowed;
	} const choices[] = {
		{u"Plural", u"Plural", true},
		{u"Plural", u"Singular", false},
		{u"Plural", u"Dative", true}, // says nothing of cases
		{u"Plural", u"-Number", false},
		{u"~Plural", u"Plural", false},
		{u"~Plural", u"-Number", true},
		{u"(Place3 | Place39)", u"Place39", true},
		{u"(Place3 | Place39)", u"Place38", false},
		{u"(Place3 | Place39)", u"-Place", false},
		{u"(Place3 | -Place)", u"-Place", true},
		{u"Dative, ~Plural", u"Plural", false},
		{u"Dative | ~Plural", u"Plural", true},
	};
	// Two conditions are compatible if some choice of values meets both. ~Singular and (Singular |
	// -Number) meet in the undefined number; Mode has no undefined value, so the same pattern
	// fails for Analysis.
	struct CPair {
		const char16_t* A;
		const char16_t* B;
		bool AreCompatible;
	} const pairs[] = {
		{u"Plural", u"Singular", false},
		{u"Plural", u"Dative", true},
		{u"Plural", u"", true},
		{u"~Singular", u"Plural", true},
		{u"~Singular", u"Singular", false},
		{u"~Singular", u"(Singular | -Number)", true}, // no value at all
		{u"~Analysis", u"(Analysis | -Mode)", false},  // which predefined categories don't know
		{u"(Singular | -Number)", u"~Singular", true},
		{u"(Singular | Plural)", u"false", false},
		{u"Singular | Dative", u"Plural, Dative", true},
	};
	std::vector<DictionaryWriter::CLabel> labels;
	for (const CCase& c : choices)
		labels.push_back(Add(c.Condition));
	for (const CPair& pair : pairs) {
		labels.push_back(Add(pair.A));
		labels.push_back(Add(pair.B));
	}
	grammar.Compile();

	// Follows the order in which the labels were added: one for each choice, then two for each
	// pair. A label skipped or taken twice would shift those after it.
	auto label = labels.begin();
	for (const CCase& c : choices) {
		const std::u16string_view choice = c.Choice;
		const CGrammarValueExpression* const expression = Get(*label++);
		// A leading minus asks for the undefined value of the category named after it. Since
		// front() is called on the choice, it mustn't be empty.
		EXPECT_EQ(choice.front() == u'-' ? expression->AllowsUndefinedValue(grammar.Category(choice.substr(1)))
		                                 : expression->AllowsGrammeme(grammar.Grammeme(choice)),
		          c.IsAllowed)
			<< Utf8Str(c.Condition) << " of " << Utf8Str(choice);
	}
	for (const CPair& pair : pairs) {
		// Taken in a statement of its own, so that the label of A is surely read before that of B.
		const CGrammarValueExpression* const a = Get(*label++);
		EXPECT_EQ(a->IsCompatibleWith(Get(*label++)), pair.AreCompatible)
			<< Utf8Str(pair.A) << " / " << Utf8Str(pair.B);
	}
}

TEST_F(GrammarValueExpression, Text)
{
	grammar.Description.Conditions.Define(u"Direct", u"Nominative, Singular");
	// The text is rebuilt from the compiled form: spacing is made uniform, with two blanks after a
	// comma, and Direct is replaced by its definition. That needs brackets, as "Nominative,
	// Singular | Plural" would mean Nominative with either number.
	const std::pair<const char16_t*, const char*> texts[] = {
		{u"Nominative|(Genitive,~Plural)", "Nominative | (Genitive,  ~Plural)"},
		{u"Nominative|Dative, true, false", "Nominative | Dative,  true,  false"},
		{u"( Singular | -Number )", "(Singular | -Number)"},
		{u"Direct | Plural", "(Nominative,  Singular) | Plural"},
	};
	std::vector<DictionaryWriter::CLabel> labels;
	for (const auto& [condition, text] : texts)
		labels.push_back(Add(condition));
	grammar.Compile();
	for (std::size_t i = 0; i < std::size(texts); ++i)
		EXPECT_EQ(Utf8Str(Get(labels[i])->ToText()), texts[i].second);
}

} // namespace
