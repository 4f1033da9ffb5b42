#pragma once

#include "semantics/structure/Constituent.h"
#include "syntax/precise/PreciseQualities.h"

class CQualityCalculator;
class CTranslation;

enum class TClassChoiceComponent {
	ClassBasicQuality,
	ClassFrequencyQuality,
	ClassTopicFrequencyQuality,
	ClassUserFrequencyQuality,
	ParentQuality, // for the way through the hierarchy
	SemantemesQuality,
	ChildSemanticSlotsQuality,
	ChildPairStatisticsQuality,
	ParentSemanticSlotQuality,
	ContextTemplateQuality,
	TranslationQuality,
	LexicalFunctionValue,
	LexicalFunctionArgument,
	Count
};
using ClassChoiceQuality = CCompositeQuality<TClassChoiceComponent>;

struct ClassChoiceCandidate {
	const CSemanticClass* Class;
	ClassChoiceQuality ChoiceQuality = {};
	ClassChoiceQuality ChildrenQuality = {}; // the part of it that the children have brought
};

// Chooses the class whose word will say what a node means: the class of the node, one above it, or one below these.
class CClassChoiceEvaluator {
public:
	// The translations are those that are being tried; the node may have more.
	CClassChoiceEvaluator(const CConstituent& constituent, std::span<CTranslation* const> translations);

	// The classes that can stand for one, the best first.
	void EvaluateClasses(const CSemanticClass& semanticClass, CArray<ClassChoiceCandidate>& candidates) const;

	// How well the children suit a class.
	ClassChoiceQuality CalculateChildrenQuality(const CSemanticClass& candidate) const;

	struct CLexicalFunctionQuality {
		CQuality Quality;
		bool IsOwnerValue = true; // else the filler is the value, and the owner its argument
	};
	// Whether two words are made for each other: rain is "heavy", a smoker too. Without a slot it counts nothing.
	CLexicalFunctionQuality CalculateLexicalFunctionSynthesisQuality(const CSemanticClass& owner,
	                                                                 const CSemanticSlot* slot,
	                                                                 const CConstituent& filler,
	                                                                 const CSemanticClass& fillerClass) const;

private:
	const CConstituent& constituent;
	const std::span<CTranslation* const> translations;
	CQualityCalculator& calculator;
	bool hasTranslations;
	const CTranslation* termTranslation; // one that only adds a term to the class
	bool hasRootTranslation;
	bool hasComplexIdiomTranslation;
	std::int32_t boostedClass = UndefinedClass;

	struct CSearch;
	CSemanticValue getMeaningFor(const CSemanticClass& semanticClass) const;
	void CollectClassCandidates(CSearch& search, const CSemanticClass& semanticClass, CQuality way) const;
	void collectThroughParents(CSearch& search, const CSemanticClass& semanticClass) const;
	CQuality getMoveQuality(const CSemanticClass& semanticClass) const;
	void EvaluateCandidate(ClassChoiceCandidate& candidate, const CSemanticValue& meaning) const;
	void makeUpForTranslation(CArray<ClassChoiceCandidate>& candidates) const;

	enum class TWanted { Filler, Owner };
	ClassChoiceQuality CalculateChildSlotQuality(const CSemanticClass& owner, std::uint16_t slot,
	                                             const CConstituent& child, const CSemanticClass& childClass,
	                                             TWanted wanted) const;
	CQuality CalculateSlotFillingQuality(const CSemanticSlot& slot, const CConstituent& child,
	                                     const CSemanticClass& childClass) const;
	CQuality getMissingSlotsQuality(const CSemanticClass& candidate, std::span<const std::uint16_t> filled) const;
	void AddChildrenLexicalFunctionQuality(ClassChoiceQuality& quality, const CSemanticClass& candidate) const;
	void AddParentLexicalFunctionQuality(ClassChoiceQuality& quality, const CSemanticClass& candidate) const;
	CLexicalFunctionQuality getOwnLexicalFunctionQuality(const CSemanticClass& owner, const CSemanticSlot& slot,
	                                                     const CSemanticClass& filler) const;
};

// The class of a target language that can say a source class in a form with these grammemes, and its best lexeme; both
// may be missing. The lexeme must fit the paradigm.
const CLexeme* ChooseTargetClassAndLexeme(const CSemanticClass& source, const CSyntParadigm& paradigm,
                                          const CGrammarValueSet& value, const CSemanticDictionary& target,
                                          const CSemanticClass*& targetClass);
