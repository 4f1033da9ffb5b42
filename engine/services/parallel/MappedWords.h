/*
 * Holds the result of matching two words in a form that no longer needs the aligner's record. A
 * mapped word keeps two lists of constituents, all that it was given and those that support the
 * match; a pair owns two such words and answers most questions by passing them on. Everything is
 * computed in the constructors and read afterwards. The constituents themselves are merely pointed
 * to, so the analysed sentences must outlive these objects.
 */
#pragma once

#include "semantics/alignment/LinearizedSemanticStructure.h"
#include "sembra/SemanticSentenceMapper.h"
#include "services/parallel/LinearizedSentences.h"

using CMappedConstituents = CLinearizedSentences::CConstituents;

// The classes of the pair's word on this side, by their indexes, that the pair needs and that the constituent has.
CDynamicBitSet GetSupportedVariants(const LinearizedSemanticStructure::CWordPairRecord& record,
                                    SembraEngine::TMappedSide side,
                                    const SembraEngine::ISemanticConstituent& constituent);

class CMappedWord final : public SembraEngine::IMappedWord {
public:
	using ISemanticConstituent = SembraEngine::ISemanticConstituent;

	CMappedWord(const LinearizedSemanticStructure::CWordPairRecord& record, SembraEngine::TMappedSide side,
	            const CMappedConstituents& constituents);

	const CMappedConstituents& Constituents() const { return constituents; }
	const CMappedConstituents& UsedConstituents() const { return usedConstituents; }
	// The one that speaks for the word; none for no word.
	const ISemanticConstituent* FindRepresentative() const;

	void WriteToXmlLog(CXmlLog& log, std::u16string_view name) const;
	CUnicodeString GetCaption() const;

	// Replaces what the caller's array held; it doesn't append.
	void GetConstituents(CArray<const ISemanticConstituent*>& found) const override { found = constituents; }
	int GetConstituentCount() const override { return static_cast<int>(constituents.size()); }
	const ISemanticConstituent& GetConstituent(int index) const override
	{
		Verify(index >= 0 && index < GetConstituentCount(), "a word has no such constituent");
		return *constituents[index];
	}
	bool HasConstituent(const ISemanticConstituent& constituent) const override
	{
		// Compares addresses: a constituent with the same content but from another analysis isn't
		// found.
		return std::ranges::find(constituents, &constituent) != constituents.end();
	}

private:
	CMappedConstituents constituents;
	// A part of the constituents above, in the same order; it may be empty when they aren't.
	CMappedConstituents usedConstituents;
};

// One object plays both roles, the pair of words with all their constituents and the pair of
// single constituents that represent them.
class CMappedWordsPair final : public SembraEngine::IMappedWordsPair, public SembraEngine::IMappedSemanticConstituent {
public:
	using ISemanticConstituent = SembraEngine::ISemanticConstituent;
	using CMappedLexicalVariant = SembraEngine::CMappedLexicalVariant;
	using CMappedClassPair = SembraEngine::CMappedClassPair;

	CMappedWordsPair(const LinearizedSemanticStructure::CWordPairRecord& record, const CMappedConstituents& source,
	                 const CMappedConstituents& target);

	// Gives the word even if it is empty, unlike GetSourceWord and GetTargetWord, which return
	// null for it.
	const CMappedWord& GetWord(SembraEngine::TMappedSide side) const
	{
		return side == SembraEngine::TMappedSide::Source ? sourceWord : targetWord;
	}

	// Null if the source side has no constituents, so callers must check; the same goes for the
	// target.
	const ISemanticConstituent* GetSourceConstituent() const override { return sourceWord.FindRepresentative(); }
	const ISemanticConstituent* GetTargetConstituent() const override { return targetWord.FindRepresentative(); }
	std::span<const CMappedClassPair> GetClassPairs() const override { return classPairs; }

	const SembraEngine::IMappedWord* GetSourceWord() const override { return wordOrNone(sourceWord); }
	const SembraEngine::IMappedWord* GetTargetWord() const override { return wordOrNone(targetWord); }
	void GetUsedSourceConstituents(CArray<const ISemanticConstituent*>& found) const override
	{
		found = sourceWord.UsedConstituents();
	}
	void GetUsedTargetConstituents(CArray<const ISemanticConstituent*>& found) const override
	{
		found = targetWord.UsedConstituents();
	}
	void GetLexicalVariants(CArray<const CMappedLexicalVariant*>& found) const override;
	int GetLexicalVariantCount() const override { return static_cast<int>(lexicalVariants.size()); }
	const CMappedLexicalVariant& GetLexicalVariant(int index) const override
	{
		// An index is valid only below the count, so a pair without variants accepts none, not
		// even 0.
		Verify(index >= 0 && index < GetLexicalVariantCount(), "a pair has no such variant");
		return lexicalVariants[index];
	}
	std::uint32_t GetPenaltyReasons() const override { return penaltyReasons; }
	double GetPenalty() const override { return penalty.ToReal(); }
	void WriteToXmlLog(CXmlLog& log) const override;

private:
	// The words are const and built before the body of the constructor runs, so the pointers that
	// GetSourceWord and GetTargetWord hand out stay good while the pair lives.
	const CMappedWord sourceWord;
	const CMappedWord targetWord;
	// The preferred variant comes first if it is among the near-best ones; the order of the rest
	// means nothing.
	CArray<CMappedLexicalVariant> lexicalVariants;
	CArray<CMappedClassPair> classPairs;
	// Flags of the pair as a whole; each lexical variant carries its own as well.
	const std::uint32_t penaltyReasons;
	const CQuality penalty;

	static const SembraEngine::IMappedWord* wordOrNone(const CMappedWord& word)
	{
		return word.Constituents().empty() ? nullptr : &word;
	}
	void collectVariantPairs(const LinearizedSemanticStructure::CWordPairRecord& record);
	void writeLexicalVariants(CXmlLog& log) const;
};
