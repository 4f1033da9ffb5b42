/*
 * Checks a score from 0 to 100 for how close a candidate text comes to its references. Fixed cases
 * show the rules one at a time, then random texts are compared with countNGrams, a plain second
 * implementation of the same formula. The score multiplies the fourth roots of the shares of
 * matching rows of one to four words and lowers the product for candidates that are too short.
 * Single words must match in form, longer rows by lemma. A score object needs Initialize before
 * its first calculation.
 */
#include "sembra/BleuScore.h"
#include "support/Languages.h"

#include "support/Morphology.h"

#include <cmath>
#include <random>

using SembraEngine::IBleuScore;

static CPtr<IBleuScore> makeScore(std::uint16_t language = English)
{
	LoadLanguage(language);
	auto score = CreateObject<IBleuScore>(u"SembraEngine.BleuScore");
	score->Initialize(language);
	return score;
}

using CStrings = std::vector<CUnicodeString>;

TEST(BleuScore, ComparesWordsAndRowsOfThem)
{
	const auto score = makeScore();
	// The fourth root of 1 / 3, for one matching word out of three.
	const double third = std::sqrt(std::sqrt(1.0 / 3));
	// For "dog dog dog" against "dog cat", one of three words counts, as the reference has "dog"
	// once. Neither of the two pairs matches, which gives 0.5 / 2. Rows of three are left out,
	// since the reference has two words. "cat" against four words costs exp(1 - 4 / 1); with "dog,
	// cat" beside them the shortest reference has three words, the comma being one, and it costs
	// exp(1 - 3).
	const struct {
		CStrings References;
		std::u16string_view Candidate;
		double Score;
	} cases[] = {
		{{u"The cat sleeps."}, u"The cat sleeps.", 100},
		{{u"The cat sleeps."}, u"THE cat  sleeps .", 100},
		{{u"", u" \t", u"A dog", u"The cat"}, u"The cat", 100},
		{{u"The cat sleeps."}, u"My dogs ran away", 0},
		{{u"The cat"}, u"", 0},
		{{u"The cat"}, u" ", 0},
		{{u"", u"  "}, u"The cat", 0},
		{{}, u"The cat", 0},
		// A row may have other forms of its words, a single word may not. Of rows that nobody has, half a one counts.
		{{u"cat cats"}, u"cats cats", 100 * std::pow(0.5, 0.25)},
		{{u"the cat"}, u"cat the", 100 * std::pow(0.5, 0.25)},
		{{u"dog cat"}, u"dog dog dog", 100 * third * std::pow(0.5 / 2, 0.25)},
		{{u"cat cat dog dog"}, u"cat", 100 * std::exp(-3)},
		{{u"cat cat dog dog", u"dog, cat"}, u"cat", 100 * std::exp(-2)},
	};
	for (const auto& [references, candidate, expected] : cases)
		EXPECT_NEAR(score->CalculateScore(references, candidate), expected, 1e-9) << Utf8Str(candidate);
}

// The same measure, told in a few lines and as slow as can be.
static double countNGrams(const std::vector<CStrings>& references, const CStrings& candidate)
{
	// Two words are the same if they share at least one lemma of any reading. A word without a
	// reading, such as "glorp", stands for itself.
	const auto haveSameLemma = [](const CUnicodeString& first, const CUnicodeString& second) {
		const auto lemmasOf = [](const CUnicodeString& word) {
			CArray<CWordAnalysisPtr> analyses;
			en->AnalyseWord(word, 0, analyses);
			std::set<std::u16string> lemmas;
			for (const CWordAnalysisPtr& analysis : analyses)
				lemmas.emplace(analysis->GetLemma());
			return lemmas.empty() ? std::set{std::u16string(word)} : lemmas;
		};
		for (const std::u16string& lemma : lemmasOf(first)) {
			if (lemmasOf(second).contains(lemma))
				return true;
		}
		return false;
	};
	double score = 100;
	std::size_t shortest = SIZE_MAX;
	for (const CStrings& reference : references)
		shortest = std::min(shortest, reference.size());
	for (std::size_t order = 1; order <= 4; ++order) {
		const auto count = [order](const CStrings& text, const CStrings& row, auto areSame) {
			int found = 0;
			// Adding the order on the left avoids size() - order, which would wrap around for a
			// text shorter than the row.
			for (std::size_t i = 0; i + order <= text.size(); ++i)
				found += std::equal(row.begin(), row.end(), text.begin() + i, areSame);
			return found;
		};
		// An order for which some text is too short leaves the score as it is, and the total below
		// stays positive.
		if (std::min(shortest, candidate.size()) < order)
			continue;
		std::set<CStrings> rows;
		for (std::size_t i = 0; i + order <= candidate.size(); ++i)
			rows.emplace(candidate.begin() + i, candidate.begin() + i + order);
		double matched = 0;
		for (const CStrings& row : rows) {
			int best = 0;
			for (const CStrings& reference : references) {
				best = std::max(best, order == 1 ? count(reference, row, std::equal_to())
				                                 : count(reference, row, haveSameLemma));
			}
			// A row counts at most as often as the reference that has it most often. "cats cats"
			// against "cat cats" thus gets 1 of 2 for its words, but 1 of 1 for its pair.
			matched += std::min(best, count(candidate, row, std::equal_to()));
		}
		const double total = static_cast<double>(candidate.size() + 1 - order);
		// Without any matching word the factor, and with it the score, is 0. For longer rows 0.5
		// stands in for none.
		score *= std::pow(std::max(matched, order == 1 ? 0 : 0.5) / total, 0.25);
	}
	// The candidate must not be empty; makeText gives at least one word.
	const double ratio = static_cast<double>(shortest) / static_cast<double>(candidate.size());
	return ratio > 1 ? score * std::exp(1 - ratio) : score;
}

TEST(BleuScore, IsThatOfAPlainCount)
{
	const auto score = makeScore();
	// Forms that share a lemma, a mark and an unknown word, few enough for rows to match often.
	constexpr std::u16string_view words[] = {u"cat", u"cats", u"saw", u"see", u"sees", u"seen", u"the", u",", u"glorp"};
	// Seeded by default, so each run has the same texts.
	std::minstd_rand random;
	const auto makeText = [&] {
		CStrings text(1 + random() % 12);
		std::ranges::generate(text, [&] { return CUnicodeString(words[random() % std::size(words)]); });
		return text;
	};
	// Blanks around each word, the comma included, let the score find the very words that
	// countNGrams is given.
	const auto join = [](const CStrings& text) {
		CUnicodeString joined;
		for (const CUnicodeString& word : text)
			(joined += word) += u" ";
		return joined;
	};
	for (int i = 0; i < 300; ++i) {
		std::vector<CStrings> references(1 + random() % 3);
		std::ranges::generate(references, makeText);
		const CStrings candidate = makeText();
		CStrings joined;
		std::ranges::transform(references, std::back_inserter(joined), join);
		EXPECT_NEAR(score->CalculateScore(joined, join(candidate)), countNGrams(references, candidate), 1e-9)
			<< Utf8Str(join(candidate));
	}
}

TEST(BleuScore, KeepsItsLanguageWhenAnotherOneIsMissing)
{
	LoadLanguage(English);
	const auto score = CreateObject<IBleuScore>(u"SembraEngine.BleuScore");
	EXPECT_THROW(score->CalculateScore(CStrings{u"cat"}, u"cat"), CInternalException);
	score->Initialize(English);
	// The failed call must leave English in use, which the comparison with a fresh score shows.
	EXPECT_THROW(score->Initialize(Polish), CCheckException);
	EXPECT_EQ(score->CalculateScore(CStrings{u"see dogs"}, u"dogs see"),
	          makeScore()->CalculateScore(CStrings{u"see dogs"}, u"dogs see"));
}

TEST(BleuScore, TakesLongTexts)
{
	CUnicodeString text;
	// A round adds at most 15 characters, so there are more than 66,000 rounds and the numbers
	// begin to repeat after 50,000.
	for (int i = 0; text.size() < 1'000'000; ++i)
		text += u"the " + UnicodeStr(i % 50'000) + u" cats ";
	const auto score = makeScore();
	EXPECT_DOUBLE_EQ(score->CalculateScore(CStrings{text}, text), 100);
	// One single word as long as the whole text above.
	EXPECT_DOUBLE_EQ(score->CalculateScore(CStrings{CUnicodeString(1'000'000, u'x')}, CUnicodeString(1'000'000, u'x')),
	                 100);
}
