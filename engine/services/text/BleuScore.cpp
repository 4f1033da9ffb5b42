#include "sembra/BleuScore.h"

#include "base/ObjectRegistry.h"
#include "context/DictionaryFiles.h"
#include "modules/letters/Letters.h"

#include <cmath>

namespace {

// The forms of words and their lemmas, by numbers that hold for all texts of one calculation.
class CWordForms {
public:
	explicit CWordForms(const Morphology::ILanguage& morphology) : morphology(morphology) {}

	int AddWord(const CUnicodeString& form)
	{
		return add(form, [&](CArray<int>& formLemmas) {
			morphology.AnalyseWord(form, 0, analyses);
			for (const Morphology::CWordAnalysisPtr& analysis : analyses)
				formLemmas.push_back(numberOf(lemmaNumbers, analysis->GetLemma()));
		});
	}
	int AddPunctuator(char16_t sign)
	{
		return add(CUnicodeString(1, sign), [](CArray<int>&) {});
	}

	int GetCount() const { return static_cast<int>(lemmas.size()); }
	int GetLemmaCount() const { return static_cast<int>(lemmaNumbers.size()); }
	const CArray<int>& GetLemmas(int form) const { return lemmas[form]; } // ascending

private:
	const Morphology::ILanguage& morphology;
	CStringMap<int> formNumbers, lemmaNumbers;
	CArray<CArray<int>> lemmas; // by form
	CArray<Morphology::CWordAnalysisPtr> analyses;

	static int numberOf(CStringMap<int>& numbers, std::u16string_view text)
	{
		if (const auto known = numbers.find(text); known != numbers.end())
			return known->second;
		return numbers.emplace(text, static_cast<int>(numbers.size())).first->second;
	}

	int add(const CUnicodeString& form, auto findLemmas)
	{
		const int number = numberOf(formNumbers, form);
		if (number < GetCount())
			return number;
		CArray<int> formLemmas;
		findLemmas(formLemmas);
		if (formLemmas.empty())
			formLemmas.push_back(numberOf(lemmaNumbers, form));
		std::ranges::sort(formLemmas);
		formLemmas.erase(std::ranges::unique(formLemmas).begin(), formLemmas.end());
		lemmas.push_back(std::move(formLemmas));
		return number;
	}
};

using CTokens = CArray<int>; // the forms of a text, in their order

// For each form the places of a text that match it, ascending. A row of words is found by these, without a look at any
// text. There are as many places as the text has, however many forms are asked for, so long texts take little memory.
using CMatchTable = CArray<CArray<int>>;

CMatchTable BuildExactMatchTable(const CTokens& text, const CWordForms& forms)
{
	CMatchTable table(forms.GetCount());
	for (int place = 0; place < std::ssize(text); ++place)
		table[text[place]].push_back(place);
	return table;
}

// Forms match when they share a lemma.
CMatchTable BuildLemmaMatchTable(const CTokens& text, const CTokens& candidate, const CWordForms& forms)
{
	CMatchTable placesOfLemmas(forms.GetLemmaCount());
	for (int place = 0; place < std::ssize(text); ++place) {
		for (const int lemma : forms.GetLemmas(text[place]))
			placesOfLemmas[lemma].push_back(place);
	}
	CMatchTable table(forms.GetCount());
	for (const int form : candidate) {
		CArray<int>& places = table[form];
		if (!places.empty())
			continue;
		for (const int lemma : forms.GetLemmas(form))
			places.insert(places.end(), placesOfLemmas[lemma].begin(), placesOfLemmas[lemma].end());
		std::ranges::sort(places);
		places.erase(std::ranges::unique(places).begin(), places.end());
	}
	return table;
}

using CNGram = std::span<const int>;

// How often the row of words occurs in the text of the table. The search begins with the rarest of them.
int countOccurrences(CNGram words, const CMatchTable& table)
{
	const auto rarest = std::ranges::min_element(words, {}, [&](int word) { return table[word].size(); });
	const auto isRowAt = [&](int begin) {
		for (int i = 0; i < std::ssize(words); ++i) {
			if (i != rarest - words.begin() && !std::ranges::binary_search(table[words[i]], begin + i))
				return false;
		}
		return true;
	};
	return static_cast<int>(std::ranges::count_if(
		table[*rarest], [&](int place) { return isRowAt(place - static_cast<int>(rarest - words.begin())); }));
}

// Calls the function with every different row of so many words, and how often it occurs.
void forEachNGram(const CTokens& text, int order, auto use)
{
	CArray<CNGram> rows;
	for (std::size_t begin = 0; begin + order <= text.size(); ++begin)
		rows.push_back(CNGram(text).subspan(begin, order));
	std::ranges::sort(rows,
	                  [](CNGram first, CNGram second) { return std::ranges::lexicographical_compare(first, second); });
	for (auto row = rows.begin(); row != rows.end();) {
		const auto next = std::find_if(row, rows.end(), [&](CNGram other) { return !std::ranges::equal(*row, other); });
		use(*row, static_cast<int>(next - row));
		row = next;
	}
}

// The share of the candidate's rows of so many words that a reference has, each as often as there.
double CalculatePrecision(int order, const CTokens& candidate, std::span<const CTokens> references,
                          std::span<const CMatchTable> tables)
{
	const auto isTooShort = [order](const CTokens& text) { return std::ssize(text) < order; };
	if (isTooShort(candidate) || std::ranges::any_of(references, isTooShort))
		return 1;
	int matched = 0;
	forEachNGram(candidate, order, [&](CNGram words, int count) {
		int inReference = 0;
		for (const CMatchTable& table : tables)
			inReference = std::max(inReference, countOccurrences(words, table));
		matched += std::min(count, inReference);
	});
	const double least = order == 1 ? 0 : 0.5; // one missing row must not spoil everything
	return std::max<double>(matched, least) / static_cast<double>(std::ssize(candidate) - order + 1);
}

class CBleuScore final : public SembraEngine::IBleuScore {
public:
	void Initialize(std::uint16_t newLanguage) override
	{
		if (morphology != nullptr && newLanguage == language)
			return;
		morphology = GetMorphologyLanguage(newLanguage);
		language = newLanguage;
	}

	double CalculateScore(std::span<const CUnicodeString> references, std::u16string_view candidate) override
	{
		Verify(morphology != nullptr, "a score needs a language");
		CWordForms forms(*morphology);
		const CTokens candidateTokens = Tokenize(candidate, forms);
		CArray<CTokens> referenceTokens;
		for (const CUnicodeString& reference : references) {
			if (CTokens tokens = Tokenize(reference, forms); !tokens.empty())
				referenceTokens.push_back(std::move(tokens));
		}
		if (candidateTokens.empty() || referenceTokens.empty())
			return 0;
		return 100 * calculatePrecisions(candidateTokens, referenceTokens, forms) *
		       calculateBrevity(candidateTokens, referenceTokens);
	}

private:
	CPtr<const Morphology::ILanguage> morphology;
	std::uint16_t language = 0;

	// Words, and each punctuator by itself.
	CTokens Tokenize(std::u16string_view text, CWordForms& forms) const
	{
		const CUnicodeSet& punctuators = Languages::GetInterwordPunctuators(language);
		CTokens tokens;
		CUnicodeString word;
		for (const char16_t character : text) {
			const bool isPunctuator = punctuators.Contains(character) && character != u'N';
			if (!isPunctuator && !IsUnicodeSpace(character)) {
				word += character;
				continue;
			}
			AddWordToken(word, tokens, forms);
			if (isPunctuator)
				tokens.push_back(forms.AddPunctuator(character));
		}
		AddWordToken(word, tokens, forms);
		return tokens;
	}
	static void AddWordToken(CUnicodeString& word, CTokens& tokens, CWordForms& forms)
	{
		if (word.empty())
			return;
		word.MakeLower();
		tokens.push_back(forms.AddWord(word));
		word.clear();
	}

	static double calculatePrecisions(const CTokens& candidate, std::span<const CTokens> references,
	                                  const CWordForms& forms)
	{
		constexpr int longestRow = 4;
		CArray<CMatchTable> exact, byLemma;
		for (const CTokens& reference : references) {
			exact.push_back(BuildExactMatchTable(reference, forms));
			byLemma.push_back(BuildLemmaMatchTable(reference, candidate, forms));
		}
		double product = 1;
		for (int order = 1; order <= longestRow; ++order)
			product *= CalculatePrecision(order, candidate, references, order == 1 ? exact : byLemma);
		return std::pow(product, 1.0 / longestRow);
	}

	static double calculateBrevity(const CTokens& candidate, std::span<const CTokens> references)
	{
		const auto length = static_cast<double>(candidate.size());
		const auto shortest = static_cast<double>(std::ranges::min_element(references, {}, std::ranges::size)->size());
		return length < shortest ? std::exp(1 - shortest / length) : 1;
	}
};

const CClassRegistration<CBleuScore> bleuRegistration(u"SembraEngine.BleuScore");

} // namespace
