#pragma once

#include "modules/morphology/Lexicon.h"

#include <memory>

namespace Morphology {

// A lemma of a lexicon, or one made up on its model. The text may belong to whoever uses this.
struct CLemmaView {
	std::u16string_view Text;
	std::int32_t StemLength = 0;
	std::uint32_t Inflection = NoIndex;
	float Frequency = 0;
};

class CWordAnalysis final : public IWordAnalysis {
public:
	// What most analyses have no need of: they refer to the lexicon.
	struct COwnData {
		std::u16string Lemma;
		std::u16string Text; // when it is not the stem of the lemma with an ending
		std::vector<CForm> Forms;
		std::vector<WordAnalysisVariant> Splits;
		CParadigmPtr Paradigm;
	};

	CWordAnalysis(const CLexicon& lexicon, const CLemmaView& lemma, std::span<const CForm> forms, std::uint32_t flags,
	              int length);
	CWordAnalysis(const CLexicon& lexicon, const CLemmaView& lemma, std::unique_ptr<COwnData> ownData,
	              std::uint32_t flags, int length);

	TLemmaCapitals GetCapitalizationKind() const override;
	int GetVariantCount() const override { return static_cast<int>(forms.size()); }
	std::uint32_t GetVariantFlags(int variant) const override
	{
		return (forms[variant].Flags & ~std::uint32_t{FF_CompoundPartOnly}) | flags;
	}
	const CGrammarValue& GetVariantGrammarValue(int variant) const override
	{
		return lexicon.GrammarValues[forms[variant].GrammarValue];
	}
	bool IsVariantCompositePartOnly(int variant) const override
	{
		return (forms[variant].Flags & FF_CompoundPartOnly) != 0;
	}
	int GetPartOfSpeechIndex() const override { return inflection().PartOfSpeech; }
	std::u16string_view GetLemma() const override { return lemma.Text; }
	void GetSplitVariants(std::uint32_t flags, CArray<WordAnalysisVariant>& splits) const override;
	int GetLength() const override { return length; }
	bool MapLemmaPositions(std::u16string_view word, CArray<std::int32_t>& positions) const override;
	bool IsGrammarSure() const override { return (lexicon.ClosedPartsOfSpeech >> GetPartOfSpeechIndex() & 1) != 0; }
	double GetVariantProbability(int variant) const override
	{
		return lemma.Frequency / lexicon.TotalFrequency * forms[variant].Weight;
	}
	std::u16string_view GetAnalysisKey() const override
	{
		return lexicon.HasConversion ? std::u16string_view() : lexicon.ParadigmNameOf(inflection());
	}
	std::int32_t GetRank() const override { return static_cast<std::int32_t>(lemma.Frequency); }
	CUnicodeString GetText(TWordCaseType caseType) const override;
	CParadigmPtr GetParadigm() const override;

	// The same analysis for the word as it was written, with marks in it.
	CWordAnalysisPtr WithMarks(std::u16string_view written) const;
	CWordAnalysisPtr WithForms(std::vector<CForm> newForms) const;

	std::span<const CForm> Forms() const { return forms; }
	const CLemmaView& Lemma() const { return lemma; }
	double Probability() const;

private:
	const CLexicon& lexicon;
	CLemmaView lemma;
	std::span<const CForm> forms;
	std::uint32_t flags; // of all variants
	std::int32_t length;
	std::unique_ptr<COwnData> ownData;

	const CInflection& inflection() const { return lexicon.Inflections[lemma.Inflection]; }
};

class CParadigm final : public IParadigm {
public:
	// The text is copied unless it belongs to the lexicon.
	CParadigm(const CLexicon& lexicon, const CLemmaView& lemma, bool isTextOfLexicon);

	std::u16string_view GetLemma() const override { return lemma.Text; }
	const CGrammarValue& GetLexicalGrammarValue() const override
	{
		return lexicon.GrammarValues[lexicon.Inflections[lemma.Inflection].LexicalValue];
	}
	void GetForms(const CGrammarValue& grammarValue, CArray<CWordAnalysisPtr>& forms) const override;
	bool IsEqual(const IParadigm& other) const override;

private:
	const CLexicon& lexicon;
	const std::u16string ownText;
	CLemmaView lemma;
};

// A compound whose two parts are inflected together, as in "кресло-кровать": its forms are pairs of forms that agree.
class CPairedParadigm final : public IParadigm {
public:
	CPairedParadigm(const CLexicon& lexicon, CParadigmPtr left, CParadigmPtr right, const CCompoundRule& rule);

	std::u16string_view GetLemma() const override { return lemma; }
	const CGrammarValue& GetLexicalGrammarValue() const override { return right->GetLexicalGrammarValue(); }
	void GetForms(const CGrammarValue& grammarValue, CArray<CWordAnalysisPtr>& forms) const override;
	bool IsEqual(const IParadigm& other) const override { return lemma == other.GetLemma(); }

private:
	const CLexicon& lexicon;
	const CParadigmPtr left;
	const CParadigmPtr right;
	const CCompoundRule& rule;
	std::u16string lemma;
};

// Joins two forms under a rule. The result agrees with its head, and tells this split.
CWordAnalysisPtr JoinWords(const CLexicon& lexicon, const CCompoundRule& rule, const CWordAnalysisPtr& left,
                           const CWordAnalysisPtr& right, std::uint32_t flags);

// Marks that lie inside of words without being part of them: stress, and places for hyphens.
inline constexpr std::u16string_view MarksInWords = u"\u0300\u0301\u00AD\u200B";

// How a word is written in another case.
void ApplyCase(CUnicodeString& text, TWordCaseType caseType);

} // namespace Morphology
