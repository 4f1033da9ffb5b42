#pragma once

#include "semantics/translations/ItemMatch.h"
#include "syntax/models/QualityQuestions.h"

class CXmlLog;

using TTranslationType = CTranslationVariant::TType;

TTranslationType GetTranslationType(const CCollocationItem& item);
std::u16string_view GetTranslationTypeName(TTranslationType type);
// One of them is the other, or lies below it.
bool AreClassesRelated(const CSemanticClass& a, const CSemanticClass& b);

// One way to say in the target language what a node says, alone or as the root of a collocation. Its source is a class
// or a collocation, a term or an idiom that was found at the node; its target is one of these too.
class CTranslation : public CManaged {
public:
	enum class TTree : bool { Dropped, Copied };

	// Of a class.
	CTranslation(std::int32_t constituentID, const CSemanticClass& sourceClass);
	explicit CTranslation(const CCollocationItemMatch& match) { SetCollocationMatch(match); }
	// The copy is not rated yet.
	CTranslation(const CTranslation& other, TTree tree);
	CTranslation(const CTranslation&) = delete;
	CTranslation& operator=(const CTranslation&) = delete;

	// For an item below that of the target, with the quality of the whole.
	std::unique_ptr<CTranslation> DeriveForTargetItem(const CCollocationItem& item, int number) const;

	// ==== Its ends

	void SetCollocationMatch(const CCollocationItemMatch& match);
	// It belongs to the first node of the root item then.
	void SetItemMatchTree(CItemMatch tree);
	void SetTargetClass(const CSemanticClass& semanticClass);
	// The target class is the first one of the item.
	void SetTargetItem(const CCollocationItem& item);
	// For a copy of its node.
	void SetConstituentID(std::int32_t id);

	// Otherwise it is derived.
	bool IsRoot() const { return isRoot; }
	std::int32_t GetConstituentID() const { return constituentID; }
	TTranslationType GetSourceType() const { return sourceType; }
	TTranslationType GetTargetType() const { return targetType; }
	// Any of these may be missing.
	const CSemanticClass* GetSourceClass() const { return sourceClass; }
	const CCollocationItem* GetSourceItem() const { return sourceItem; }
	const CSemanticClass* GetTargetClass() const { return targetClass; }
	const CCollocationItem* GetTargetItem() const { return targetItem; }
	const CItemMatch* GetItemMatchTree() const { return itemMatchTree ? &*itemMatchTree : nullptr; }
	// Of a derived one: the item that it was derived from, and its own place among the children of that; else -1.
	const CCollocationItem* GetParentTargetItem() const { return parentTargetItem; }
	int GetTargetItemNumber() const { return targetItemNumber; }
	// The matches below the root, parents first: those that earn a quality.
	std::span<const CItemMatch* const> GetQualityItems() const { return qualityItems; }
	// A class becomes a term that means this very class.
	bool IsSameClassTerm() const { return isSameClassTerm; }

	// ==== Its quality

	bool IsSourceClassComplexIdiom = false;
	CQuality QualityAdjustment;

	CQuality CalculateQuality() const;
	// With the adjustment. Without a target class it is impossible.
	CQuality GetTotalQuality() const;

	// ==== Questions

	// Whether both can be applied to one node.
	bool IsCompatibleWith(const CTranslation& other) const;
	// Whether a node stands for one of the quality items, and whether all such nodes of another translation do.
	bool CoversConstituent(std::int32_t id) const;
	bool CoversConstituentsOf(const CTranslation& other) const;
	bool HasTargetGrammarRestriction() const;
	// Narrows the values to what the target item asks for; false if none is left.
	bool RestrictGrammarValue(CGrammarValueSet& set) const;
	// Whether the source dictionary lists the target among the equivalents of the source.
	bool IsDictionaryTranslation() const;
	// "cat -> кошка(0.25)"
	CUnicodeString GetLabel() const;

private:
	bool isRoot = true;
	bool isSameClassTerm = false;
	std::int32_t constituentID = 0;
	TTranslationType sourceType = TTranslationType::Undefined;
	TTranslationType targetType = TTranslationType::Undefined;
	const CCollocationItem* sourceItem = nullptr;
	const CSemanticClass* sourceClass = nullptr;
	const CSemanticClass* targetClass = nullptr;
	const CCollocationItem* targetItem = nullptr;
	const CCollocationItem* parentTargetItem = nullptr;
	int targetItemNumber = -1;
	std::optional<CItemMatch> itemMatchTree;
	CArray<const CItemMatch*> qualityItems;
	mutable CQuality quality = ImpossibleQuality; // until it is calculated

	void CollectQualityItemMatches(const CItemMatch& match);
	CQuality getQuality() const;
	const CSemanticDictionary& getSourceDictionary() const;
	const CSemanticDictionary& getTargetDictionary() const;
};

// Where a node's list takes another one: terms come first, then the best.
CArray<CTranslation*>::iterator FindTranslationInsertPosition(const CTranslation& translation,
                                                              CArray<CTranslation*>& translations);

// The debug log. With a map, which must have them all, the nodes of a match lead to their constituents.
void WriteTranslation(CXmlLog& log, const CTranslation& translation, const CConstituentIdMap* nodes = nullptr,
                      std::optional<std::u16string_view> title = {});
void WriteItemMatch(CXmlLog& log, const CItemMatch* match, const CConstituentIdMap* nodes = nullptr);
