#pragma once

#include "modules/morphology/LexiconTables.h"

namespace Morphology {

inline std::size_t CommonPrefixLength(std::u16string_view first, std::u16string_view second)
{
	return std::ranges::mismatch(first, second).in1 - first.begin();
}

// How characters are compared. A word is looked up in its folded form: lower case, without the accents that the
// language's writers may leave out, and with one character for all that mean the same, as apostrophes do. Refers to the
// tables of a lexicon.
class CLetterFolding {
public:
	CLetterFolding() = default;
	CLetterFolding(std::span<const char16_t> folded, std::span<const char16_t> unified)
		: folded(folded.data()), unified(unified.data())
	{
	}

	char16_t Fold(char16_t character) const { return folded[character]; }
	// Keeps case and accents.
	char16_t Unify(char16_t character) const { return unified[character]; }

private:
	const char16_t* folded = nullptr;
	const char16_t* unified = nullptr;
};

// Of a stem, letter by letter from its beginning.
inline std::uint64_t ExtendStemKey(std::uint64_t key, char16_t foldedLetter)
{
	key = (key ^ foldedLetter) * 0xD6E8FEB86659FD93;
	return key ^ key >> 32;
}
// What tells a stem from nearly all others in its bucket, which the lower half of the key chooses.
inline std::uint32_t ShortStemKey(std::uint64_t key) { return static_cast<std::uint32_t>(key >> 32); }

// For a step from one ending to that with one more letter in front.
inline std::uint64_t HashOfStep(std::uint32_t ending, char16_t foldedLetter)
{
	return (std::uint64_t{ending} << 16 | foldedLetter) * 0x9E3779B97F4A7C15 >> 32;
}

// A word prepared for look-up. It refers to the written text.
class CFoldedWord {
public:
	CFoldedWord(const CLetterFolding& folding, std::u16string_view written)
		: written(written), length(written.size() <= MaximumWordLength ? static_cast<int>(written.size()) : 0)
	{
		stemKeys[0] = 0;
		for (int position = 0; position < length; ++position) {
			folded[position] = folding.Fold(written[position]);
			stemKeys[position + 1] = ExtendStemKey(stemKeys[position], folded[position]);
		}
	}

	std::u16string_view Written() const { return written; }
	std::u16string_view Text() const { return {folded, static_cast<std::size_t>(length)}; }
	int Length() const { return length; }
	std::uint64_t StemKey(int stemLength) const { return stemKeys[stemLength]; }

private:
	std::u16string_view written;
	int length; // 0 when the word is too long for any lexicon
	char16_t folded[MaximumWordLength];
	std::uint64_t stemKeys[MaximumWordLength + 1];
};

// ---- Sequences of letters

inline constexpr char16_t WordBorder = 0x10; // as a letter of a sequence

// The letters of an alphabet differ in their last six bits, from each other and from the border.
inline constexpr std::size_t TrigramCount = std::size_t{1} << 18;
inline std::uint32_t TrigramNumber(char16_t first, char16_t second, char16_t third)
{
	return (first & 63) << 12 | (second & 63) << 6 | (third & 63);
}

// The last three letters of a text that is read letter by letter, beginning with word borders.
class CLastLetters {
public:
	// Some sequences share a place, so that all of them fit into a fast cache.
	static constexpr int PlaceBits = 15;

	void Add(char16_t letter) { number = (number << 6 | (letter & 63)) & (TrigramCount - 1); }
	std::uint32_t Place() const { return number * 0x9E3779B1U >> (32 - PlaceBits); }

private:
	std::uint32_t number = TrigramNumber(WordBorder, WordBorder, WordBorder);
};

} // namespace Morphology
