#include "modules/translation_memory/TextIndex.h"

#include "modules/letters/Letters.h"

#include <bit>

namespace TMEngine {

namespace {

constexpr int UnknownWord = -1;

// Counts the differences between two rows of words: for each shift between them it knows how far into the first one a
// growing number of differences leads. Texts that have little in common cost next to nothing.
class CDifferenceCounter {
public:
	CDifferenceCounter(std::span<const int> words, int limit)
		: words(words), limit(limit), reached(2 * static_cast<std::size_t>(limit) + 3)
	{
	}

	std::optional<int> Count(std::span<const int> other); // none for more than the limit

private:
	const std::span<const int> words;
	const int limit;
	CArray<int> reached; // by shift, from -limit - 1 to limit + 1

	int& reachedAt(int shift) { return reached[shift + limit + 1]; }
};

std::optional<int> CDifferenceCounter::Count(std::span<const int> other)
{
	const int length = std::ssize(words), otherLength = std::ssize(other), lastShift = otherLength - length;
	if (std::abs(lastShift) > limit)
		return std::nullopt;
	constexpr int nowhere = INT32_MIN / 2;
	std::ranges::fill(reached, nowhere);
	reachedAt(0) = -1; // the first difference may stand before the first word
	for (int differences = 0; differences <= limit; ++differences) {
		int before = nowhere;
		for (int shift = -differences; shift <= differences; ++shift) {
			int& place = reachedAt(shift);
			const int furthest = std::max({before, place + 1, reachedAt(shift + 1) + 1});
			before = place;
			place = std::min({furthest, length, otherLength - shift});
			while (place < length && place + shift < otherLength && words[place] == other[place + shift])
				++place;
		}
		if (reachedAt(lastShift) == length)
			return differences;
	}
	return std::nullopt;
}

// A bit for each word, which it may share with others. Two texts that differ in more bits than words may differ don't
// match, and most don't.
std::uint64_t GetSignature(std::span<const int> words)
{
	std::uint64_t signature = 0;
	for (const int word : words)
		if (word != UnknownWord)
			signature |= std::uint64_t{1} << (word % 64);
	return signature;
}

// Runs of letters and digits, in lower case. Scripts without spaces have a word in each character. A text without any
// is a word by itself.
template <class TUse>
void forEachWord(std::u16string_view text, TUse use)
{
	static const CUnicodeSet wordCharacters = Unicode::GetLetters() | Unicode::GetDigits();
	CUnicodeString lower(TrimmedView(text));
	lower.MakeLower();
	const std::u16string_view view = lower;
	const auto isAlone = [](char16_t character) { return Unicode::IsKanji(character) || Unicode::IsKana(character); };
	bool hasWord = false;
	for (std::size_t begin = 0; begin < view.size();) {
		std::size_t end = begin + 1;
		if (wordCharacters.Contains(view[begin])) {
			while (!isAlone(view[begin]) && end < view.size() && wordCharacters.Contains(view[end]) &&
			       !isAlone(view[end]))
				++end;
			use(view.substr(begin, end - begin));
			hasWord = true;
		}
		begin = end;
	}
	if (!hasWord)
		use(view);
}

} // namespace

int CTextIndex::getWordNumber(std::u16string_view word)
{
	const auto known = wordNumbers.find(word);
	if (known != wordNumbers.end())
		return known->second;
	const int number = std::ssize(textsByWord);
	textsByWord.emplace_back();
	wordNumbers.emplace(word, number);
	return number;
}

void CTextIndex::Add(std::u16string_view text, int unit)
{
	const int number = std::ssize(texts), firstWord = std::ssize(words);
	forEachWord(text, [&](std::u16string_view word) { words.push_back(getWordNumber(word)); });
	const CWords added = CWords(words).subspan(firstWord);
	texts.push_back({unit, firstWord, static_cast<int>(std::ssize(added))});
	signatures.push_back(GetSignature(added));
	for (const int word : added) {
		CArray<int>& places = textsByWord[word];
		if (places.empty() || places.back() != number)
			places.push_back(number);
	}
}

void CTextIndex::ForgetFrom(int unit)
{
	const auto first = std::ranges::lower_bound(texts, unit, {}, &CText::Unit);
	const int number = static_cast<int>(first - texts.begin());
	const int firstWord = first != texts.begin() ? first[-1].FirstWord + first[-1].WordCount : 0;
	for (const int word : CWords(words).subspan(firstWord)) {
		CArray<int>& places = textsByWord[word];
		while (!places.empty() && places.back() >= number)
			places.pop_back();
	}
	texts.resize(number);
	signatures.resize(number);
	words.resize(firstWord);
}

CArray<CTextIndex::CFound> CTextIndex::Find(std::u16string_view text, int maximumDifferences) const
{
	CArray<int> query;
	forEachWord(text, [&](std::u16string_view word) {
		const auto known = wordNumbers.find(word);
		query.push_back(known != wordNumbers.end() ? known->second : UnknownWord);
	});
	CArray<CFound> found;
	CDifferenceCounter counter(query, maximumDifferences);
	for (const int candidate : findCandidates(query, maximumDifferences)) {
		const CText& other = texts[candidate];
		const std::optional<int> differences = counter.Count(wordsOf(other));
		const int length = std::max<int>(std::ssize(query), other.WordCount);
		if (differences)
			found.push_back({other.Unit, 100 * (length - *differences) / length});
	}
	return found;
}

// Of any words, one more than may differ, each text that is wanted has at least one. The rarest ones lead to few texts.
CArray<int> CTextIndex::findCandidates(CWords query, int maximumDifferences) const
{
	CArray<CWords> textsOfWords;
	for (const int word : query)
		textsOfWords.push_back(word != UnknownWord ? CWords(textsByWord[word]) : CWords());
	std::ranges::sort(textsOfWords, {}, [](CWords found) { return found.size(); });
	if (std::ssize(textsOfWords) > maximumDifferences)
		textsOfWords.resize(maximumDifferences + 1);

	const std::uint64_t signature = GetSignature(query);
	const auto mayMatch = [&](int text) {
		return std::popcount(signature & ~signatures[text]) <= maximumDifferences &&
		       std::popcount(signatures[text] & ~signature) <= maximumDifferences;
	};
	CArray<int> candidates;
	for (const CWords found : textsOfWords)
		std::ranges::copy_if(found, std::back_inserter(candidates), mayMatch);
	std::ranges::sort(candidates);
	const auto repeated = std::ranges::unique(candidates);
	candidates.erase(repeated.begin(), repeated.end());
	return candidates;
}

} // namespace TMEngine
