#pragma once

#include "dictionary/file/ObjectNumbers.h"
#include "dictionary/file/Reference.h"

class CRegularExpression;
class CXmlLog;
struct CTextSpan;

// A word of the dictionary: its lemma and what it may mean.
class CLexeme : public CDictionaryRecord {
public:
	std::int32_t GetNumber() const { return number; }
	std::u16string_view GetLemma() const { return ZeroTerminatedText(lemmaText()); }
	bool HasLemma(std::u16string_view text) const { return IsSameText(lemmaText(), text); }
	// Whether it stands for many texts: "#Number".
	bool IsSpecial() const { return *lemmaText() == u'#'; }

	std::span<const TGrammeme> GetClassifyingGrammemes() const
	{
		return ElementsOf(ResolveObjectId<CCountedArray<TGrammeme>>(this, classifyingGrammemes));
	}
	TGrammeme GetPartOfSpeech() const; // one of them, may be undefined
	// Numbers of classes, ascending.
	std::span<const std::int32_t> GetLexicalVariants() const
	{
		return ElementsOf(ResolveOptionalReference<CCountedArray<std::int32_t>>(this, lexicalVariants));
	}
	// Whether the word is a poor way to say one of them, given by its index: another word is the usual one.
	bool IsNonRepresentativeOf(int variantIndex) const
	{
		return CDictionaryBitSet::Resolve(this, nonRepresentativeVariants).Contains(variantIndex);
	}
	// Where the parts of a composite word meet.
	std::span<const std::int32_t> GetCompositeSplitPoints() const
	{
		return ElementsOf(ResolveOptionalReference<CCountedArray<std::int32_t>>(this, compositeSplitPoints));
	}

	// The first of the lexeme's patterns that matches a text; a capturing one says where its named parts lie …
	const CRegularExpression* FindMatchingPattern(std::u16string_view text) const;
	const CRegularExpression* FindCapturingPattern(std::u16string_view text, CArray<CTextSpan>& captures) const;
	// … and one that can build a text from the parts that a pattern of another lexeme has captured.
	const CRegularExpression* FindSynthesisPattern(std::u16string_view text, const CRegularExpression& capturing,
	                                               std::span<const CTextSpan> captures) const;

	bool IsFlective() const { return isFlective; }
	bool IsWaitingForMorphology() const { return isWaitingForMorphology; }
	bool IsUserLexeme() const { return isUserLexeme; }
	bool IsInflectedUserWord() const { return isInflectedUserWord; }
	bool IsCaseSensitivePattern() const { return isCaseSensitivePattern; }
	bool IsExclusivePattern() const { return isExclusivePattern; }
	bool IsTransliterated() const { return isTransliterated; } // rather than translated
	bool CanBeIdiomatic() const { return canBeIdiomatic; }
	bool IsAutomatic() const { return isAutomatic; }
	// Can it mean something outside of idioms?
	bool HasOpenMeaning() const { return hasGrammaticalMeaning || hasNormalMeaning; }
	bool HasGrammaticalMeaning() const { return hasGrammaticalMeaning; }
	bool HasNormalMeaning() const { return hasNormalMeaning; }

	// Of the lexemes that a table of spellings keeps together.
	bool IsLastOfBucket() const { return isLastOfBucket; }

private:
	std::int32_t number;
	TObjectId classifyingGrammemes;

	std::uint32_t lexicalVariants : 21;
	std::uint32_t isFlective : 1;
	std::uint32_t isLastOfBucket : 1;
	std::uint32_t hasGrammaticalMeaning : 1;
	std::uint32_t hasNormalMeaning : 1;
	std::uint32_t isTransliterated : 1;
	std::uint32_t isWaitingForMorphology : 1;
	std::uint32_t isUserLexeme : 1;
	std::uint32_t isCaseSensitivePattern : 1;
	std::uint32_t isExclusivePattern : 1;
	std::uint32_t canBeIdiomatic : 1;
	std::uint32_t isAutomatic : 1;

	std::uint32_t compositeSplitPoints : 10;
	std::uint32_t lemma : 10;
	std::uint32_t nonRepresentativeVariants : 10;
	std::uint32_t isInflectedUserWord : 1;
	std::uint32_t unused3 : 1;

	const char16_t* lemmaText() const { return ResolveReference<char16_t>(this, lemma); }
};
static_assert(sizeof(CLexeme) == 16);

void WriteLexeme(CXmlLog& log, const CLexeme* lexeme);

// Finds lexemes by their lemma. Those with the same hash are numbered one after another.
class CSpellingTable : public CDictionaryRecord {
public:
	const CLexeme* FirstLexeme(std::u16string_view text) const
	{
		if (bucketCount == 0)
			return nullptr;
		const auto* firstLexemes = reinterpret_cast<const TObjectId*>(this + 1);
		return ResolveObjectId<CLexeme>(this, firstLexemes[GetUnicodeStringHash(text) % bucketCount]);
	}

private:
	std::uint32_t bucketCount;
};
