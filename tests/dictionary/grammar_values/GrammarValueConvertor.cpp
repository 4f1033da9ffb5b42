/*
 * Checks the translation of grammar values between a morphology, which numbers them by category
 * and value, and a dictionary, which knows them as grammemes. A fake morphology with names but no
 * words is paired with the small test grammar, and each side lacks something that the other has,
 * so the tests can see what becomes of values without a counterpart. The fixture compiles the
 * grammar and builds the convertor before a test body runs; the tests then convert in both
 * directions and ask which cases a part of speech can have.
 */
#include "dictionary/grammar_values/GrammarValueConvertor.h"

#include "support/SmallGrammar.h"

namespace {

// Knows categories and values, but no words. The dictionary of the tests lacks "Tense" and "Locative", and has a part
// of speech and a case more.
class CMorphologyOfNames : public Morphology::ILanguage {
public:
	using CGrammarValue = Morphology::CGrammarValue;
	using CCategoryValue = Morphology::CCategoryValue;

	int GetLanguage() const override { return 1033; }
	std::span<const CUnicodeString> GetCategoryNames() const override { return categories; }
	std::span<const CUnicodeString> GetValueNames(int category) const override { return values[category]; }
	// Index 0 of every category holds an empty name, so the search starts at 1. Dative, for
	// example, gives category 1 and value 2. The first match wins, so names must differ across
	// categories.
	std::optional<CCategoryValue> FindValue(std::u16string_view name) const override
	{
		for (int category = 0; category < 4; ++category) {
			for (int value = 1; value < static_cast<int>(values[category].size()); ++value) {
				if (values[category][value] == name)
					return CCategoryValue{category, value};
			}
		}
		return {};
	}
	// Nouns stand in every case but the locative, adverbs in none.
	bool CanOccurTogether(int partOfSpeech, int value) const override { return partOfSpeech == 1 && value != 4; }
	CGrammarValue CreateGrammarValue() const override { return CGrammarValue(bits); }

	const Morphology::CLanguageProperties& GetProperties() const override { return properties; }
	std::int32_t GetValueCode(CCategoryValue) const override { return 0; }
	std::optional<CCategoryValue> DecodeValue(std::int32_t) const override { return {}; }
	CGrammarValue CreateGrammarValue(std::span<const std::int32_t>) const override { return {}; }
	std::optional<CGrammarValue> CreateFormFilter(int, int) const override { return {}; }
	int GetGrammarValueCount() const override { return 0; }
	const CGrammarValue& GetGrammarValue(int) const override { GenerateInternalError("no words"); }
	CUnicodeString Describe(const CGrammarValue&) const override { return {}; }
	using TAnalyses = CArray<Morphology::CWordAnalysisPtr>;
	using TParadigms = CArray<Morphology::CParadigmPtr>;
	using TSplits = CArray<Morphology::WordAnalysisVariant>;
	void AnalyseWord(std::u16string_view, std::uint32_t, TAnalyses&) const override {}
	void PredictWordAnalyses(std::u16string_view, std::uint32_t, TAnalyses&, int) const override {}
	void SplitWord(std::u16string_view, std::uint32_t, TSplits&) const override {}
	void SegmentText(std::u16string_view, std::uint32_t, std::span<const std::int32_t>, TAnalyses&,
	                 CArray<std::int32_t>&) const override
	{
	}
	const CUnicodeSet& GetScriptCharacters() const override { return properties.Alphabet; }
	void GetParadigms(std::u16string_view, const CGrammarValue&, std::uint32_t, TParadigms&) const override {}
	void PredictParadigms(std::u16string_view, std::uint32_t, TParadigms&) const override {}
	void Compose(const Morphology::CWordAnalysisPtr&, const Morphology::CWordAnalysisPtr&, Morphology::TCompoundHead,
	             TAnalyses&) const override
	{
	}
	Morphology::TWordStatus CheckWord(std::u16string_view, std::uint32_t) const override
	{
		return Morphology::TWordStatus::Unknown;
	}
	void GetSuggestions(std::u16string_view, CArray<Morphology::CSpellingSuggestion>&) const override {}
	void GetCorrections(std::u16string_view, std::uint32_t, int,
	                    CArray<Morphology::CSpellingCorrection>&) const override
	{
	}
	bool TestTrigrams(std::u16string_view) const override { return false; }

private:
	const std::vector<CUnicodeString> categories = {u"PartOfSpeech", u"Case", u"Tense", u"Number"};
	const std::vector<CUnicodeString> values[4] = {{u"", u"Noun", u"Verb", u"Adverb"},
	                                               {u"", u"Nominative", u"Dative", u"Genitive", u"Locative"},
	                                               {u"", u"Past"},
	                                               {u"", u"Singular", u"Plural"}};
	// Must change together with the names above. The third number is how many names a category has
	// without the empty one: 3, 4, 1 and 2. The second is where it starts: 0, 3, then 3 + 4 = 7,
	// and 0 again where the first number moves on to 1.
	const std::vector<Morphology::CCategoryBits> bits = {{0, 0, 3}, {0, 3, 4}, {0, 7, 1}, {1, 0, 2}};
	const Morphology::CLanguageProperties properties;
};

class GrammarValueConvertor : public testing::Test {
protected:
	// Declared first and so destroyed last: the convertor, built from the dictionary and the
	// morphology, goes before either.
	CSmallGrammar grammar;
	CPtr<CMorphologyOfNames> morphology = new CMorphologyOfNames;
	CGrammarValueConvertor convertor;

	GrammarValueConvertor()
	{
		// The header has to be filled in before Compile reads the description. The compatibility
		// tests depend on Case being the second category here, and on Nominative as the fallback
		// for parts of speech without case.
		CMainHeader& header = grammar.Description.Header;
		header.PartOfSpeechCategory = grammar.Category(u"PartOfSpeech");
		header.SecondNGramCategory = grammar.Category(u"Case");
		header.SecondNGramFallbackGrammeme = grammar.Grammeme(u"Nominative");
		convertor.Build(&*grammar.Compile(), morphology);
	}

	// Values by name, as the morphology calls them; "*" leaves a category open.
	Morphology::CGrammarValue Value(std::initializer_list<std::u16string_view> names) const
	{
		Morphology::CGrammarValue value = morphology->CreateGrammarValue();
		for (const std::u16string_view name : names) {
			if (name == u"*") {
				value.AddValue({1, 1});
				value.AddValue({1, 2});
			} else {
				// FindValue must succeed here: a name that the morphology lacks would dereference
				// an empty optional.
				value.AddValue(*morphology->FindValue(name));
			}
		}
		return value;
	}
};

TEST_F(GrammarValueConvertor, ConvertsFromMorphology)
{
	// Categories missing from the expected text are full. Past is dropped because the dictionary
	// has no Tense. A lone Dative gets Noun and Singular as defaults, while Case has no default
	// and stays full after Locative.
	struct CCase {
		std::initializer_list<std::u16string_view> Value;
		const char* Set;
	} const cases[] = {
		{{u"Verb", u"Dative", u"Past", u"Plural"}, "Verb Dative Plural"},
		{{u"Dative"}, "Noun Dative Singular"}, // defaults, where there are any
		{{u"Verb", u"*"}, "Verb Singular"},
		{{u"Verb", u"Locative"}, "Verb Singular"}, // unknown to the dictionary
	};
	for (const CCase& c : cases)
		EXPECT_EQ(grammar.Text(convertor.ConvertMorphologyValue(Value(c.Value))), c.Set);
}

TEST_F(GrammarValueConvertor, ConvertsToMorphology)
{
	const CGrammarValueSet set = grammar.Set(grammar.Universal(), u"Noun Adjective Dative Accusative Singular Plural");
	EXPECT_EQ(convertor.ConvertToMorphology(set), Value({u"Noun", u"Dative", u"Singular", u"Plural"}));
	EXPECT_EQ(convertor.ConvertToMorphology(grammar.Set(grammar.Noun(), u"Genitive Plural")),
	          Value({u"Genitive", u"Plural"}))
		<< "the table has no part of speech";
	EXPECT_THROW(convertor.ConvertToMorphology({}), CInternalException);

	// The result is an index into the names of one morphology category. 0 covers several values at
	// once, the undefined value, and a category that one side lacks; -1 means a single value for
	// which the morphology has no name.
	const auto single = [&](const char16_t* values, int category) {
		return convertor.GetSingleMorphologyValue(grammar.Set(grammar.Noun(), values), category);
	};
	EXPECT_EQ(single(u"Genitive", 1), 3);
	EXPECT_EQ(single(u"Genitive Dative", 1), 0);
	EXPECT_EQ(single(u"-Case", 1), 0);
	EXPECT_EQ(single(u"Accusative", 1), -1) << "unknown to the morphology";
	EXPECT_EQ(single(u"Genitive", 0), 0) << "not in the table";
	EXPECT_EQ(single(u"Genitive", 2), 0) << "unknown to the dictionary";

	// One slot for each category of the morphology. Verb writes 2 to slot 0 and Plural writes 2 to
	// slot 3; Accusative and Masculine have no counterpart and change nothing.
	std::int32_t values[4] = {};
	for (const std::u16string_view name : {u"Verb", u"Plural", u"Accusative", u"Masculine"})
		convertor.AddMorphologyValue(grammar.Grammeme(name), values);
	EXPECT_THAT(values, testing::ElementsAre(2, 0, 0, 2));
}

TEST_F(GrammarValueConvertor, KnowsWhichCasesPartsOfSpeechHave)
{
	const auto isCompatible = [&](const char16_t* partOfSpeech, const char16_t* grammaticalCase) {
		return convertor.IsCompatible(grammar.Grammeme(partOfSpeech), grammar.Grammeme(grammaticalCase));
	};
	EXPECT_TRUE(isCompatible(u"Noun", u"Dative"));
	EXPECT_FALSE(isCompatible(u"Noun", u"Accusative")) << "unknown to the morphology";
	EXPECT_FALSE(isCompatible(u"Verb", u"Dative"));
	EXPECT_TRUE(isCompatible(u"Verb", u"Nominative")) << "what stands for words without case";
	EXPECT_FALSE(isCompatible(u"Adjective", u"Nominative")) << "unknown to the morphology";
	EXPECT_FALSE(convertor.IsCompatible(grammar.Grammeme(u"Noun"), UndefinedGrammeme));

	// A verb has no case, which leaves the fallback Nominative as its one answer. A noun has
	// three, Nominative, Dative and Genitive, an adjective has none, and both of these give the
	// undefined grammeme.
	EXPECT_EQ(convertor.GetOnlyCompatible(grammar.Grammeme(u"Verb")), grammar.Grammeme(u"Nominative"));
	EXPECT_EQ(convertor.GetOnlyCompatible(grammar.Grammeme(u"Noun")), UndefinedGrammeme);
	EXPECT_EQ(convertor.GetOnlyCompatible(grammar.Grammeme(u"Adjective")), UndefinedGrammeme);
	// A grammeme of the wrong category is an error of the caller, not a plain no.
	EXPECT_THROW(convertor.GetOnlyCompatible(grammar.Grammeme(u"Dative")), CInternalException);
	EXPECT_THROW(isCompatible(u"Noun", u"Verb"), CInternalException);
}

} // namespace
