#pragma once

#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "synthesis/hypotheses/HypothesisCache.h"

class CTranslation;
struct CSourceSentenceInfo;

// Turns the meaning of one sentence, translated into the target dictionary, into its syntax: the class, the forms and
// the order of all words, those that the language wants besides, and those that stay unsaid.
//
// A best-first search over hypotheses settles classes, slots and models from the root down; CStructureCompletion
// completes what it found. A synthesizer serves one structure once.
class CSynthesizer {
public:
	CSynthesizer(CSemanticStructure& structure, const CSourceSentenceInfo& source,
	             const CGrammarValueConvertor& convertor);
	CSynthesizer(const CSynthesizer&) = delete;
	CSynthesizer& operator=(const CSynthesizer&) = delete;

	// False when there is no way to say it: then there is no structure either.
	bool Synthesize();

	// ==== The result

	CSemanticStructure* GetStructure() const { return structure; }
	// Nodes that the target text doesn't spell out.
	const CConstituentSet& GetOmittedConstituents() const { return omittedConstituents; }
	const CGrammarValueConvertor& GetConvertor() const { return convertor; }
	// The sentence is complete, but something in it had to be forced.
	bool HasFailed() const { return hasFailed; }

	// ==== For the search. An emergency search takes what fails, and charges it.

	bool IsEmergencyMode() const { return hasFailed; }
	bool IsBudgetLeft() const;
	void CountDiathesisHypothesis() { ++diathesisHypothesisCount; }
	// The finished hypotheses for a node and its subtree.
	void SynthesizeConstituent(const CConstituentHypothesis& hypothesis, CConstituentHypotheses& results);

	// ==== What the source sentence says of a node: SynthesizerLookups.cpp

	// The groups of translations that can be used together.
	void GetTranslationVariants(std::int32_t constituentID, CArray<CArray<CTranslation*>>& groups) const;
	// Makes the value if there is none yet.
	void ApplySourceGrammarRestrictions(const CConstituent& node, CGrammarValueSet& value) const;

	// ==== Look-ups that are made once

	void GetModelsForClass(const CSemanticClass& lexicalClass, const CSemanticClass* pronounClass,
	                       CArray<CSynthesisModel*>& models);
	// Surface slots that only a moved constituent fills.
	std::span<const std::uint16_t> GetMovementSlots();
	// The values that rules of control can give to words of a paradigm; null if there are none.
	const CGrammarValueSet& GetParadigmRuleGrammarValue(const CSyntParadigm& paradigm);

	// ==== Grammar values of word forms: SynthesizerGrammarValues.cpp

	// Narrows a value to that of the forms which spell the model's lexemes, and to their capitals. Rare forms count
	// only where there are no others; a caller may want them to.
	enum class TRareForms { Usual, Secondary };
	enum class TForms { All, PrimaryIfAny };
	bool CalculateModelGrammarValue(const CSynthesisModel& model, CGrammarValueSet& value, TRareForms rareForms,
	                                TForms forms, bool* isPrimaryFound = nullptr) const;
	// Missing when no lexeme fits.
	std::unique_ptr<CSynthesisModel> CloneModelWithGrammarValue(const CSynthesisModel& model) const;

private:
	CSemanticStructure* structure;
	const CSourceSentenceInfo& source;
	const CGrammarValueConvertor& convertor;
	const CSemanticDictionary& dictionary;
	bool hasFailed = false;
	CConstituentSet omittedConstituents;

	// ---- The search: Synthesizer.cpp

	int constituentHypothesisCount = 0;
	int diathesisHypothesisCount = 0;
	int maximalChangeCount = 0;
	CArray<int> budgets; // the first is that of the sentence
	CHypothesisCache cache;
	const bool isCacheUsed = GetCurrentIntOption(u"Synthesis", u"UseHypothesisCache", true) != 0; // for debugging

	CConstituentHypothesis* FindBestHypothesis();
	void CreateInitialHypotheses(CConstituentHypotheses& hypotheses);
	void expandWithinBudget(const CConstituentHypothesis& hypothesis, CConstituentHypotheses& results);
	void ExpandHypothesis(const CConstituentHypothesis& hypothesis, CConstituentHypotheses& results);
	void DescendHypothesis(const CConstituentHypothesis& hypothesis, CConstituentHypotheses& results);

	void reportUse() const;

	// ---- What was looked up

	struct CModelsKey {
		const CSemanticClass* LexicalClass;
		const CSemanticClass* PronounClass;

		bool operator==(const CModelsKey&) const = default;
	};
	struct CModelsKeyHash {
		std::size_t operator()(const CModelsKey& key) const;
	};
	CHashMap<CModelsKey, CArray<CSynthesisModel*>, CModelsKeyHash> models;
	std::optional<CArray<std::uint16_t>> movementSlots;
	CHashMap<const CSyntParadigm*, CGrammarValueSet> paradigmRuleGrammarValues;
	CGrammarValueSet CalculateParadigmRuleGrammarValue(const CSyntParadigm& paradigm) const;
};
