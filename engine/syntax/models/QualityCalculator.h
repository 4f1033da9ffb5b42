#pragma once

#include "dictionary/statistics/DictionaryStatistics.h"
#include "lexical/graph/QualityCalculatorBase.h"
#include "syntax/models/FillableSlots.h"
#include "syntax/models/FunctionWordForms.h"
#include "syntax/models/ObjectsQualityCalculator.h"
#include "syntax/models/QualityQuestions.h"

class CCommunicativeForm;
class CLogCoordSystem;
class CParallelAnalysisContext;
class CSemanticValue;
namespace Zentha {
class IModel;
}

// Turns what the dictionary of a language says into qualities, for every question of analysis and synthesis. An engine
// has one for each of its languages, and only the thread that runs the engine uses it.
//
// Statistics that are missing or switched off add nothing. Where a word has several variants or orders, statistics
// count relative to the best of them: they may make another one win, but give 0 where they know nothing. Slots and
// paradigms are named by their numbers.
class CQualityCalculator {
public:
	// The dictionary must live longer.
	explicit CQualityCalculator(const CSemanticDictionary& dictionary);
	~CQualityCalculator();
	CQualityCalculator(const CQualityCalculator&) = delete;
	CQualityCalculator& operator=(const CQualityCalculator&) = delete;

	// Parameters and objects that the options don't name keep the qualities that they have.
	void ApplySettings(const CEngineDebugInfoIni& options);

	const CQualityParameters& Parameters() const { return parameters; }
	const CStatisticsSwitches& Switches() const { return lexicalBase.Switches(); }
	const CSemanticDictionary& Dictionary() const { return lexicalBase.Dictionary(); }
	std::uint16_t GetLanguage() const { return Dictionary().GetLanguage(); }
	// For words that syntax has not seen yet.
	const CQualityCalculatorBase& LexicalBase() const { return lexicalBase; }
	const CObjectsQualityCalculator& ObjectQualities() const { return objectQualities; }
	// Not weighted, and whatever the switches say.
	const CDictionaryStatistics& Statistics() const { return statistics; }

	// Only the dictionary decides about them.
	CFillableSlots& FillableSlots() const { return fillableSlots; }
	const CFunctionWordForms& FunctionWordForms() const { return functionWordForms; }
	// Says which of two controllers a proform prefers. Read from the dictionary when it is first asked for; none when
	// the dictionary has none.
	const Zentha::IModel* GetReferentialControlModel();

	// --- Words and their meanings: QualityCalculatorWords.cpp

	CLexicalVariantQuality CalculateLexicalVariantQuality(const CGenericModel& model, int classIndex,
	                                                      TSentencePosition position) const;
	// Makes up for the rareness of a word that markup has confirmed. Never negative.
	CQuality CalculatePreferredLexicalVariantQuality(std::span<const CLexeme* const> lexemes) const;

	// For synthesis. The compared class is the one that is expressed; it may be of another language.
	CQuality CalculateClassStatisticsQuality(const CSemanticClass* semanticClass) const;
	CLexicalClassQuality CalculateLexicalClassQuality(const CSemanticClass& semanticClass,
	                                                  const CSemanticClass* compared) const;
	CQuality CalculateLexemeForSynthesisQuality(const CSemanticClass& semanticClass, const CLexeme& lexeme) const;
	// How far the semantemes of a class are from a meaning. Adds their categories to the set.
	CQuality CalculateRequiredSemantemesQuality(std::span<const TSemanteme> semantemes, const CSemanticValue& meaning,
	                                            CDynamicBitSet& categories) const;
	// The same, and all of the meaning that the class leaves unsaid.
	CQuality CalculateSemantemesQuality(const CSemanticClass& semanticClass, const CSemanticValue& meaning) const;

	// --- What agrees with the hints of the engine context and with an aligned text, if there is one:
	// QualityCalculatorHints.cpp

	CQuality CalculateParallelClassBonus(const CVariantSet& variants) const;
	CQuality CalculateParallelTextQuality(const CParallelAnalysisContext* alignment, const CVariantSet& variants) const;
	CQuality CalculateParallelLinkBonus(const CParallelAnalysisContext* alignment, const CVariantSet& parent,
	                                    const CVariantSet& child, std::uint16_t surfaceSlot,
	                                    std::uint16_t semanticSlot) const;
	// For what an earlier translation has chosen: the pair itself, or also a surface slot or a paradigm for it.
	CQuality CalculateParallelPairBonus(const CSemanticClass& parent, std::uint16_t semanticSlot,
	                                    const CSemanticClass& child) const;
	CQuality CalculateParallelPairBonus(const CVariantSet& parent, std::uint16_t semanticSlot,
	                                    const CVariantSet& child) const;
	CQuality CalculateParallelPairBonus(const CSemanticClass& parent, std::uint16_t semanticSlot,
	                                    const CSemanticClass& child, TEarlierChoice choice, std::uint16_t chosen) const;

	// --- Meanings in slots: QualityCalculatorFillers.cpp

	// The fewer classes a slot takes, the more it says that one fits. No restriction takes all. FailureQuality for a
	// filler that does not fit.
	CQuality CalculateSemanticSlotFillingQuality(const CSemanticClass& owner, const CSemanticSlot* restriction,
	                                             const CSemanticClass& filler, TWeakFillers weakFillers) const;
	CQuality CalculateSemanticSlotFillingQualityOverVariants(const CVariantSet& owner, const CSemanticSlot* restriction,
	                                                         const CVariantSet& filler, TWeakFillers weakFillers) const;
	CSynthesisFillingQuality CalculateSemanticSlotFillingQualityForSynthesis(const CSemanticSlot* restriction,
	                                                                         const CSemanticClass& filler,
	                                                                         const CSemanticValue& meaning) const;
	TLexicalFunctionRelation GetLexicalFunctionRelation(const CSemanticClass& owner, std::uint16_t semanticSlot,
	                                                    const CSemanticClass& filler) const;
	CQuality GetLexicalFunctionQuality(const CSemanticClass& owner, const CSemanticSlot* restriction,
	                                   const CSemanticClass& filler) const;

	// 0 for a filler that satisfies a restriction, or one of a list; with an empty list there is no way to be a
	// filler: ImpossibleQuality. Without a grammar value conditions hold.
	CQuality CalculateDiathesisRestrictionQuality(const CRestrictionPair& restriction, const CSemanticClass& filler,
	                                              const CGrammarValueSet* value, TUnfilledCore core) const;
	CQuality CalculateBestDiathesisRestrictionQuality(std::span<const CRestrictionPair> restrictions,
	                                                  const CSemanticClass& filler, const CGrammarValueSet* value,
	                                                  TUnfilledCore core) const;
	CQuality CalculateDiathesisRestrictionsQuality(std::span<const CRestrictionPair> restrictions,
	                                               const CVariantSet& filler, const CGrammarValueSet* value,
	                                               TUnfilledCore core) const;

	// --- Where children stand: QualityCalculatorOrder.cpp

	// The place need not name an order template: each of the set is tried.
	CQuality CalculateLinkDistanceQuality(CLinkPlace place, const COrderTemplateSet& templates) const;
	// This one is not weighted.
	CQuality CalculateChildLinkDistanceQuality(const CLogCoordSystem& coords, const CPlacedConstituent& parent,
	                                           const CCommunicativeForm& order, const CPlacedChild& child) const;
	CQuality CalculateChildrenLinkDistanceQuality(const CLogCoordSystem& coords, const CPlacedConstituent& parent,
	                                              const COrderTemplateSet& templates,
	                                              std::span<const CPlacedChild> children) const;

	// An order of children by itself, …
	CQuality CalculateOrderTemplateQuality(const CCommunicativeForm& order) const;
	// … for a word in some place, with the order's own quality, …
	CQuality CalculateOrderTemplateKeyQuality(const CCommunicativeForm& order, TParentSlotLocation location,
	                                          const CSemanticClass& word) const;
	CQuality CalculateBestOrderTemplateQuality(const COrderTemplateSet& templates, COrderedWord word,
	                                           const CVariantSet& variants) const;
	// … and what the slot that this word fills adds to it. The slot may be undefined.
	CQuality CalculateOrderTemplateSlotQuality(std::uint16_t surfaceSlot, TParentSlotLocation location,
	                                           const CCommunicativeForm& order, const CSemanticClass& word) const;
	CQuality CalculateBestOrderTemplateSlotQuality(std::uint16_t surfaceSlot, const COrderTemplateSet& templates,
	                                               COrderedWord word, const CVariantSet& variants) const;

	// The slots that a word fills: one child on one side, or all of them, so many of which stand left of it.
	CQuality CalculateSlotCombinationsQuality(COrderedWord word, const COrderTemplateSet& templates,
	                                          CSurfaceSlot::TSide side, const CSlotChild& child) const;
	CQuality CalculateChildrenSlotCombinationsQuality(COrderedWord word, const COrderTemplateSet& templates,
	                                                  std::span<const CSlotChild> children, int leftCount) const;
	CQuality CalculateTemplateSlotCombinationsQuality(COrderedWord word, const CCommunicativeForm& order,
	                                                  std::span<const CSlotChild> children, int leftCount) const;

	// Whether a child may stand in a place of an order, which a grammeme names; the undefined one is the default place.
	CQuality GetLinearOrderZoneQuality(TGrammeme position, const CGrammarValueSet& child) const;

	// --- Links: QualityCalculatorLinks.cpp

	CQuality GetSlotKindQuality(std::uint16_t surfaceSlot) const;
	CQuality CalculateSlotStatisticsQuality(const CSlotLink& link) const;
	// All that can be said of a child which the text does not have. FailureQuality if it cannot fill the slot.
	CQuality CalculateSlotLinkQuality(const ISlotOwner& parent, const CSurfaceSlotInstance& slot,
	                                  const CGrammarValueSet* childValue, std::uint16_t childParadigm,
	                                  const CVariantSet& child, CSlotLinkTerms terms) const;

	CQuality GetTreeLinkStatistic(std::uint16_t surfaceSlot, std::uint16_t parentParadigm, std::uint16_t childParadigm,
	                              const CSemanticClass* parent, const CSemanticClass* child) const;
	CQuality GetTreeLinkBaseStatistic(std::uint16_t surfaceSlot, std::uint16_t parentParadigm,
	                                  std::uint16_t childParadigm) const;
	// For synthesis: half of what the classes add to a link.
	CQuality CalculateTreeLinkStatisticsDifference(std::uint16_t surfaceSlot, std::uint16_t parentParadigm,
	                                               const CSemanticClass* parent, std::uint16_t childParadigm,
	                                               const CSemanticClass* child) const;
	CQuality GetTreeLinkParentClassStatistic(std::uint16_t surfaceSlot, std::uint16_t parentParadigm,
	                                         std::uint16_t childParadigm, const CSemanticClass& parent) const;
	CQuality GetTreeLinkChildClassStatistic(std::uint16_t surfaceSlot, std::uint16_t parentParadigm,
	                                        std::uint16_t childParadigm, const CSemanticClass& child) const;

	// How often a semantic slot joins two classes; and the same when only one of them is still to be chosen.
	CQuality CalculatePairFrequencyQuality(std::uint16_t semanticSlot, const CSemanticClass& first,
	                                       const CSemanticClass& second) const;
	CQuality CalculatePairFrequencyQuality(std::uint16_t semanticSlot, const CSemanticClass& first,
	                                       const CSemanticClass& second, CFrequencyStatistics::TSide wanted) const;

	// Conjunctions are of kind 1 or 2.
	CConjunctedClassesQuality CalculateConjunctedClassesQuality(int kind, const CVariantSet& first,
	                                                            const CVariantSet& second) const;
	// Without the statistics of the rule, and with them.
	CQuality GetConjunctionRuleOwnQuality(const CConjunctionRule& rule) const;
	CQuality CalculateConjunctionRuleQuality(const CConjunctionRule& rule) const;

	// How far a proform is from its controller. One that is left out in the text reaches back less far.
	CQuality CalculateReferentialControlDistanceQuality(bool isSubstituted, int words, int sentences) const;

	// --- Punctuators and function words: QualityCalculatorPunctuation.cpp

	CQuality CalculatePunctuatorQuality(std::uint16_t surfaceSlot, std::uint16_t parentParadigm,
	                                    CSurfaceSlot::TSide side, const CSlotPunctuationVariant& punctuation) const;
	// How strongly the punctuators at a position part what stands around it, from -1 to 2. Some may not count.
	CQuality CalculateAttachmentMaskQuality(std::uint32_t punctuators, std::uint32_t uncounted) const;

	// A function word in a slot of the child marks the link as punctuation does: "depend" goes with "on". For one word,
	// for the best that a model may be, and for all such slots of the child that are not filled. Either side of the
	// link may be empty.
	CQuality CalculateFillingPunctuationQuality(const CSlotLink& link, const CFillingPunctuationKey& word) const;
	CQuality CalculateBestFillingPunctuationQuality(const CSlotLink& link, std::uint16_t wordSlot,
	                                                const CGenericModel& word, const CDynamicBitSet& wordClasses) const;
	CQuality CalculatePreciseFillingPunctuationQuality(const CSlotLink& link, const CDynamicBitSet& filledSlots) const;

	// --- Collocations and translations: QualityCalculatorCollocations.cpp

	// The share of one item in how common its collocation is.
	CQuality CalculateCollocationStatisticsQuality(const CCollocationItem& item) const;
	// Never negative.
	CQuality CalculateCollocationQuality(const CCollocationItem& item, TCollocationUse use) const;
	CQuality CalculateCollocationsSumQuality(int count, std::span<const CQuality> qualities) const;
	// Asked of the calculator of the source language.
	CQuality CalculateTranslationQuality(const CTranslationVariant& translation,
	                                     std::span<const CQuality> collocationItems) const;

private:
	CQualityCalculatorBase lexicalBase;
	CQualityParameters parameters;
	CObjectsQualityCalculator objectQualities;
	const CDictionaryStatistics statistics;
	mutable CFillableSlots fillableSlots;
	const CFunctionWordForms functionWordForms;
	CPtr<Zentha::IModel> referentialControlModel;
	bool isModelRead = false;

	void readParameters(const CEngineDebugInfoIni& options, CIniFile* savedQualities);
	void readReferentialControlModel();
};

inline TCapitalizationContext GetCapitalizationContext(TSentencePosition position)
{
	return position == TSentencePosition::AllCapitals    ? TCapitalizationContext::AllCapitals
	       : position == TSentencePosition::FirstCapital ? TCapitalizationContext::FirstCapital
	                                                     : TCapitalizationContext::Plain;
}
