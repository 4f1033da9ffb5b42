#pragma once

#include "dictionary/SemanticDictionary.h"
#include "dictionary/file/HashTables.h"
#include "dictionary/statistics/NGramModel.h"

// The tokens by which an n-gram model knows a text. A token stands for a word with some grammar, for all words with
// that grammar, for a punctuator or for the border of a sentence.

enum class TNGramCapitals { Lower, Proper, Upper, Special };

// The grammar by which the model knows a word: its part of speech, one more grammeme, and how it is written.
class CNGramKey {
public:
	CNGramKey(TGrammeme partOfSpeech, TGrammeme second, TNGramCapitals capitals, bool isGrammatical = false)
		: bits((partOfSpeech & NoPartOfSpeech) | std::uint32_t{second} << 10 | std::uint32_t{isGrammatical} << 26 |
	           static_cast<std::uint32_t>(capitals) << 27)
	{
	}
	explicit CNGramKey(std::uint32_t bits) : bits(bits) {}

	std::uint32_t Bits() const { return bits; }
	TGrammeme GetPartOfSpeech() const // may be undefined, like the second
	{
		const std::uint32_t number = bits & NoPartOfSpeech;
		return number == NoPartOfSpeech ? UndefinedGrammeme : static_cast<TGrammeme>(number);
	}
	TGrammeme GetSecondGrammeme() const { return static_cast<TGrammeme>(bits >> 10); }
	bool IsGrammatical() const { return (bits >> 26 & 1) != 0; }
	TNGramCapitals GetCapitals() const { return static_cast<TNGramCapitals>(bits >> 27 & 3); }

private:
	static constexpr std::uint32_t NoPartOfSpeech = 0x3FF;

	std::uint32_t bits;
};

// "Noun,Genitive#G@Lo".
enum class TNGramKeyText { Grammar, GrammarAndCapitals };
void AppendNGramKeyText(CUnicodeString& text, const CSemanticDictionary& dictionary, CNGramKey key, TNGramKeyText what);

class CNGramVocabulary : public CDictionaryRecord {
public:
	// None for a dictionary without n-grams.
	static const CNGramVocabulary* Find(const CSemanticDictionary& dictionary);

	const CNGramModel* GetModel() const { return ResolveOptionalReference<CNGramModel>(this, model); }

	std::int32_t GetLeftBorderToken() const { return leftBorder; }
	std::int32_t GetRightBorderToken() const { return rightBorder; }
	CQuality GetBorderQuality() const { return CQuality(borderQuality); }

	// Tokens may be unknown.
	std::int32_t GetPunctuatorToken(int punctuator) const
	{
		return valueOf(punctuatorTokens, punctuator, CNGramModel::UnknownToken);
	}
	CQuality GetPunctuatorQuality(int punctuator) const
	{
		return CQuality(valueOf(punctuatorQualities, punctuator, 0));
	}
	std::int32_t FindWordToken(std::int32_t lexeme, CNGramKey key) const;
	std::int32_t FindKeyToken(CNGramKey key) const;

	// What a debug log calls the tokens. A missing vocabulary has none.
	static void CollectTokenNames(const CNGramVocabulary* vocabulary, CHashMap<std::int32_t, CUnicodeString>& names);

private:
	std::int32_t model;
	std::int32_t leftBorder;
	std::int32_t rightBorder;
	std::int32_t borderQuality;
	std::int32_t punctuatorTokens;
	std::int32_t punctuatorQualities;
	std::int32_t keyTokens;
	std::int32_t wordTokens;

	std::int32_t valueOf(std::int32_t list, int punctuator, std::int32_t missing) const
	{
		const std::span<const std::int32_t> values = ResolveList<std::int32_t>(this, list);
		return static_cast<std::size_t>(punctuator) < values.size() ? values[punctuator] : missing;
	}
};
static_assert(sizeof(CNGramVocabulary) == 32);

struct CNGramWordKey {
	std::uint32_t Grammar;
	std::uint32_t Lexeme;

	auto operator<=>(const CNGramWordKey&) const = default;
};
inline std::uint32_t HashMapKey(const CNGramWordKey& key) { return key.Grammar + 1024 * key.Lexeme; }

struct CNGramWordToken {
	CNGramWordKey Key;
	std::int32_t Token;
};
