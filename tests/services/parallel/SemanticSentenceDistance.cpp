/*
 * Checks the distance between two semantic sentences, both as a number and as a log that explains
 * it. Texts are analysed, the first sentence of each is compared, and the result is held against a
 * formula worked out here from what each pair of words should add. A parameter object supplies the
 * values, so the tests know which number belongs to which kind of difference. The later tests read
 * the log through the viewer, and must get the same distance as without it.
 */
#include "sembra/SemanticSentenceDistance.h"

#include "MappedTexts.h"
#include "results/sentence/SemanticCoreImpl.h"

#include <cmath>

namespace {

struct CParameters final : ISentenceDistanceParams {
	// Can be changed by a test, which the range checks below make use of.
	double MissedPair = 0.5;
	double DifferentSemantemes = 0.8;

	// Unlike the values below, this one is a weight: it counts in the divisor of the formula and
	// adds nothing to the sum.
	double GetMissedPairWeight() const override { return MissedPair; }
	double GetSameParentClassesValue() const override { return 0.1; }
	double GetDescendantClassValue() const override { return 0.2; }
	double GetEqualSemantemesValue(std::uint16_t) const override { return 0.4; }
	double GetDifferentSemantemesValue(std::uint16_t) const override { return DifferentSemantemes; }
	double GetEqualTextsValue() const override { return 0.5; }
	double GetEqualTextsIgnoringCaseValue() const override { return 0.6; }
	double GetDifferentTextsValue() const override { return 0.7; }
};

class SemanticSentenceDistance : public testing::Test {
protected:
	const CPtr<ISemanticSentenceDistance> distance =
		CreateObject<ISemanticSentenceDistance>(u"Sembra.Engine.SemanticSentenceDistance");
	CParameters parameters;

	double calculate(std::string_view source, std::string_view target, bool hasSemantemes = false,
	                 std::uint16_t targetLanguage = English)
	{
		// Without exported semantemes the words are compared by class or text alone, so the same
		// class in two languages gives 0.
		const AnalysisParameters analysis = {.ExportSemantemes = hasSemantemes};
		return distance->CalculateDistance(AnalyseMeaning(source, English, analysis).at(0),
		                                   AnalyseMeaning(target, targetLanguage, analysis).at(0), false, &parameters);
	}
	// Of pairs that add these values, and words without a partner.
	double expected(std::initializer_list<double> values, int missedCount = 0) const
	{
		double sum = 0;
		for (const double value : values)
			sum += value * value;
		// For {0.1, 0} this is the root of 0.01 / (0.01 + 1.98), about 0.071. One missed word
		// raises the divisor from 1.99 to 2.49 and leaves the sum as it was.
		return std::sqrt(sum / (0.01 + 0.99 * values.size() + parameters.MissedPair * missedCount));
	}
};

TEST_F(SemanticSentenceDistance, FoldsWhatEachPairAdds)
{
	EXPECT_DOUBLE_EQ(calculate("The cat sleeps.", "The cat sleeps."), 0);
	EXPECT_DOUBLE_EQ(calculate("The cat sleeps.", "Кошка спит.", false, Russian), 0);
	// "Girl" and "boy" are different classes under a common parent, which adds 0.1, and "sleeps"
	// adds 0.
	EXPECT_DOUBLE_EQ(calculate("The girl sleeps.", "The boy sleeps."), expected({0.1, 0}));
	EXPECT_DOUBLE_EQ(calculate("The girl reads the book.", "The girl reads."), expected({0, 0}, 1));
	// "Glorp" has no meaning to compare, so its text decides: 0.5 if it is equal, and 0.6 in the
	// next line, where just the case differs.
	EXPECT_DOUBLE_EQ(calculate("Glorp sleeps.", "Glorp sleeps."), expected({0.5, 0}));
	EXPECT_DOUBLE_EQ(calculate("Glorp sleeps.", "GLORP sleeps."), expected({0.6, 0}));
	// With semantemes even a sentence compared with itself is not at 0, as both pairs add the
	// value for equal semantemes.
	EXPECT_DOUBLE_EQ(calculate("The cat sleeps.", "The cat sleeps.", true), expected({0.4, 0.4}));
}

TEST_F(SemanticSentenceDistance, RefusesValuesOutOfRange)
{
	parameters.MissedPair = 1.5;
	// The weight is checked when it is first needed. All words have partners here, so the bad
	// value is not noticed.
	EXPECT_DOUBLE_EQ(calculate("The girl reads.", "The girl reads."), 0) << "nobody asks";
	EXPECT_THROW(calculate("The girl reads the book.", "The girl reads."), CInternalException);
	// NaN is neither below nor above any bound, so a check that asks only for that would let it
	// pass.
	parameters.MissedPair = std::nan("");
	EXPECT_THROW(calculate("The girl reads the book.", "The girl reads."), CInternalException);
	EXPECT_THROW(distance->CalculateDistance(nullptr, nullptr), CInternalException);
}

TEST_F(SemanticSentenceDistance, TellsWhy)
{
	const AnalysisParameters analysis = {.ExportSemantemes = true};
	const CSentences source = AnalyseMeaning("The girl reads books.", English, analysis);
	const CSentences target = AnalyseMeaning("Девочка читает книгу.", Russian, analysis);
	const double quiet = distance->CalculateDistance(source[0], target[0]);
	const CLogElement log =
		ReadShownLog([&] { EXPECT_EQ(distance->CalculateDistance(source[0], target[0], true), quiet); });
	// The log must not change the result, so the loud call is compared exactly with the quiet one.
	EXPECT_EQ(log.Find("matching")->Value("NumberOfMappedNodes"), "4");
	const CLogElement* const books = log.Find("books <-> книгу");
	ASSERT_NE(books, nullptr) << log.Text();
	EXPECT_EQ(books->Value("Calc Reason"), "Semantic class are equal");
	// The class is the same, so what separates the pair is the number: "books" is plural and
	// "книгу" singular.
	EXPECT_EQ(books->Value("Most distant semanteme category"), "Number: Plural <=> Singular");
	EXPECT_EQ(books->Value("Pair distance"), "0.615");
	EXPECT_EQ(log.Find("<bracketed> The girl reads books. <-> <bracketed> Девочка читает книгу.")->Value("Reason"),
	          "Unmatching node types");
}

// Numbers are compared by their texts.
TEST_F(SemanticSentenceDistance, TellsOfWordsWithoutAMeaning)
{
	const CPtr<const ISemanticSentence> sentence = AnalyseMeaning("x=5.")[0];
	// Takes the meanings away from each core by hand, so that the comparison has only texts to go
	// by. The cast is to a reference and throws if a core is of another type.
	for (int i = 0; i < sentence->GetCoresCount(); ++i)
		dynamic_cast<CSemanticCoreImpl&>(sentence->GetCore(i)).SemanticVariants.Clear();
	const CLogElement log =
		ReadShownLog([&] { EXPECT_EQ(distance->CalculateDistance(sentence, sentence, true), 0.89); });
	const CLogElement* const pair = log.Find("x=5 <-> x=5");
	ASSERT_NE(pair, nullptr) << log.Text();
	// A word without variants is still logged, with an empty class.
	EXPECT_EQ(pair->Find("x=5")->Value("Lexical Class"), "");
}

} // namespace
