#pragma once

#include "base/Containers.h"
#include "base/EnumSet.h"
#include "syntax/models/RestrictionPair.h"
#include "syntax/models/VariantSet.h"

class CCollocationItem;
class CSemanticSlot;
class CSurfaceSlotInstance;
class CSyntParadigm;

// What the quality calculator is told about the constituents that it rates, and its answers that have several parts.
// Every stage has constituents of its own kind; these descriptions are the same for all.

// --- Meaning

// A class that synthesis may choose: the total, and the parts that it is the sum of.
struct CLexicalClassQuality {
	CQuality Total = {};
	CQuality Basic = {};
	CQuality Frequency = {};
	CQuality TopicFrequency = {};
	CQuality UserFrequency = {};
};

// A filler that a slot does not accept may still bring an accepted one along as the core of a phrase: "a glass of milk"
// is drunk.
enum class TWeakFillers : bool { Refused, Accepted };

// Whether the core of a filler may still be filled with what a diathesis asks for.
enum class TUnfilledCore : bool { Excluded, Possible };

// Whether two words are meant for each other: one is the value of a lexical function, the other one its argument.
enum class TLexicalFunctionRelation { FillerIsArgument, FillerIsNoArgument, OwnerIsArgument, OwnerIsNoArgument, None };

struct CSynthesisFillingQuality {
	CQuality Quality = {};
	bool IsWeakFiller = false;
};

// --- Order

// Where a constituent stands against its parent.
enum class TParentSlotLocation : std::uint8_t { Proform, Left, Right, Internal };

// The orders that the children of a word may still have: a bit for each order template of its paradigm.
struct COrderTemplateSet {
	const CSyntParadigm& Paradigm;
	std::uint32_t Mask;
};

// What the statistics of orders know about the word whose children are ordered.
struct COrderedWord {
	TParentSlotLocation Location;
	bool IsElliptic; // left out in the text
};

// A constituent whose borders are settled, in logical positions.
struct CPlacedConstituent {
	int Begin;
	int End;
	int CoreBegin;
	int CoreEnd;
	bool IsElliptic;
};
// A child that stands in the text, or was restored by rough analysis. Others have no distance.
struct CPlacedChild {
	std::uint16_t SurfaceSlot;
	CPlacedConstituent Place;
};

// --- Links

// A word that may get another child.
class ISlotOwner {
public:
	virtual CVariantSet GetVariants() const = 0;
	virtual COrderTemplateSet GetOrderTemplates() const = 0;
	virtual COrderedWord GetOrderedWord() const = 0;
	// Appends the semantic slots that a lexical slot may express, and what the diatheses ask for with one of them.
	virtual void CollectFillerRestrictions(const CSurfaceSlotInstance& slot,
	                                       CArray<const CSemanticSlot*>& restrictions) const = 0;
	virtual void CollectDiathesisRestrictions(const CSurfaceSlotInstance& slot, std::uint16_t semanticSlot,
	                                          CArray<CRestrictionPair>& restrictions) const = 0;

protected:
	~ISlotOwner() = default;
};

// What counts in the quality of a link, besides how well the meanings fit.
enum class TSlotLinkTerm { PairStatistics, DiathesisRestrictions, SlotTerms, NoSlotCombinations };
using CSlotLinkTerms = CEnumSet<TSlotLinkTerm>;

// Two words joined by a surface slot.
struct CSlotLink {
	std::uint16_t SurfaceSlot;
	std::uint16_t ParentParadigm;
	CVariantSet Parent;
	std::uint16_t ChildParadigm;
	CVariantSet Child;
};

// The share of one of two conjuncts in how well they go together, and what it loses by taking the meaning that goes
// best.
struct CConjunctQuality {
	CQuality Quality = {};
	CQuality LexicalLoss = {};

	CQuality Total() const { return Quality + LexicalLoss; }
};
struct CConjunctedClassesQuality {
	CConjunctQuality First;
	CConjunctQuality Second;
};

// --- Collocations and translations

enum class TCollocationUse { Analysis, Synthesis };

// What was chosen for a pair of classes in a sentence that was translated before.
enum class TEarlierChoice { SurfaceSlot, Paradigm };

// One way to translate a word or a phrase. Each end is a class or the item of a collocation.
struct CTranslationVariant {
	enum class TType { Undefined = -1, Class, Collocation, Term, Idiom };

	TType SourceType = TType::Undefined;
	TType TargetType = TType::Undefined;
	const CSemanticClass* SourceClass = nullptr;
	const CCollocationItem* SourceItem = nullptr;
	const CSemanticClass* TargetClass = nullptr;
	bool IsTermOfSourceClass = false; // the target is one
	bool IsSourceClassComplexIdiom = false;
	bool IsDictionaryTranslation = false;
};
