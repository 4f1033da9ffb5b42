#pragma once

#include "base/EnumSet.h"
#include "dictionary/grammar_values/GrammarValueSet.h"
#include "dictionary/words/SemanticValue.h"
#include "syntax/precise/ConstituentTextInfo.h"

class CConstituent;
class CPreciseConstituent;
class CSemanticSlot;
class CSynthesisModel;
class CTranslation;
enum class TSurfaceSlotType;

// How a child hangs on its parent.
struct CConstituentChild {
	static constexpr std::int32_t NoInvariant = -1;

	CConstituent* Child = nullptr;
	std::uint16_t SemanticSlot = UndefinedSemanticSlot;
	std::uint16_t SurfaceSlot = UndefinedSurfaceSlot;
	const CSurfaceSlotInstance* SurfaceSlotRef = nullptr; // of that slot; may be missing
	std::int32_t SurfaceSlotInvariant = NoInvariant;
	// What it filled in the analysed sentence; it stays through translation.
	const CSurfaceSlotInstance* SourceSurfaceSlot = nullptr;
	// Before or behind the parent's own words. Neither: among them, or not ordered yet.
	bool IsLeft = false;
	bool IsRight = false;
};

// For looking up only: their order is not the same in every run.
using CConstituentIdMap = CHashMap<std::int32_t, CConstituent*>;
using CConstituentSet = CHashSet<const CConstituent*>;

// A node in the tree of meanings. The same kind of node takes a sentence from its analysis, through translation into
// another dictionary, to the words that synthesis chooses.
//
// Nodes come from the current memory manager. To delete one deletes its subtree; one that is only unlinked stays valid
// as long as the heap of its sentence. A node is known in all copies of its tree by its ID, which the current engine
// context gives out.
class CConstituent : public CManaged {
public:
	static constexpr int AtEnd = -1;
	static constexpr int NoChild = -1;

	// ---- What it stands for, and where it came from. Any of these may be missing, and values may be null.

	const CSemanticDictionary* Dictionary = nullptr;
	const CSemanticClass* Class = nullptr;
	// Of the analysed word, in the dictionary of its language. The lexeme only where no other one was left.
	const CSemanticClass* SourceClass = nullptr;
	const CSyntParadigm* SourceSyntParadigm = nullptr;
	const CLexeme* SourceLexeme = nullptr;
	std::int32_t ID;
	const CPreciseConstituent* SourceConstituent = nullptr;
	CSynthesisModel* Model = nullptr;
	CPtr<CConstituentTextInfo> TextInfo; // copies share it
	CSemanticValue SemanticValue;
	CGrammarValueSet GrammarValue;
	CArray<CTranslation*> Translations; // best first

	// ---- Its place in the tree

	CArray<CConstituentChild> Children;
	CConstituent* Parent = nullptr;

	// ---- Marks

	CArray<const char16_t*> NamedProperties; // rules give them; the texts belong to the dictionary
	bool IsSubstitutedProform = false;       // it has no word of its own
	bool WasEverSubstitutedAsProform = false;
	bool IsSubstitutedConstituent = false;
	bool IsDiffTranslation = false;
	bool IsSourceClassComplexIdiom = false;

	// ==== Making and copying: ConstituentCreation.cpp

	static CConstituent* ConstructWithDictionary(const CSemanticDictionary& dictionary);
	// Without a class it has no dictionary either, and serves to hold subtrees.
	static CConstituent* ConstructWithClass(const CSemanticClass* semanticClass);
	// With the first of its classes; children and text info are left to the caller.
	static CConstituent* ConstructFromPreciseConstituent(const CPreciseConstituent& source);
	// With the same ID, but without parent and children.
	CConstituent(const CConstituent& source);
	CConstituent& operator=(const CConstituent&) = delete;
	~CConstituent();

	CConstituent* CloneWithNewId() const;
	// A note of its present state. It names the same parent and children, which don't know of it and must outlive it.
	CConstituent* CloneShallow() const;

	// Copies of the subtree, with the same IDs. The first shares what it can with the original.
	CConstituent* CloneTree() const;
	// This one shares nothing, so that it may outlive the sentence: it has no marks, models or translations.
	CConstituent* CloneTreeDeep() const;
	// The same meanings in another language, as yet without grammar values and surface slots. All need a class.
	CConstituent* CloneTreeIntoDictionary(const CSemanticDictionary& target) const;

	// ==== Changing its class, which is too late once it has a model

	// The semantemes of the class are taken only if it has no semantic value yet.
	void SetClass(const CSemanticClass* semanticClass);
	// Those of the new class replace those of the present one and of the source class.
	void ChangeClass(const CSemanticClass* semanticClass);

	// ==== Changing the tree. Siblings and patterns must hang on a parent.

	void InsertChild(CConstituent& child, std::uint16_t semanticSlot, const CSurfaceSlotInstance* surfaceSlot,
	                 std::int32_t invariant, const CSurfaceSlotInstance* sourceSurfaceSlot, int index = AtEnd);
	void InsertChildBySlotNumber(CConstituent& child, std::uint16_t semanticSlot, std::uint16_t surfaceSlot,
	                             std::int32_t invariant, const CSurfaceSlotInstance* sourceSurfaceSlot,
	                             int index = AtEnd);
	void InsertChildWithoutSurfaceSlot(CConstituent& child, std::uint16_t semanticSlot,
	                                   std::int32_t invariant = CConstituentChild::NoInvariant,
	                                   const CSurfaceSlotInstance* sourceSurfaceSlot = nullptr, int index = AtEnd);
	// The child lives on.
	void RemoveChildAt(int index);
	// These give a node the slots and the side that another one has.
	void InsertBeforeSibling(const CConstituent& sibling);
	void AppendChildLike(CConstituent& child, const CConstituent& pattern);
	void AppendChildLikeWithSemanticSlot(CConstituent& child, const CConstituent& pattern, std::uint16_t semanticSlot);
	// Takes a node from its parent and appends it in the same slots.
	void MoveChildHere(CConstituent& child);
	// In these two the slots stay where they are, and subtrees go with their nodes.
	void SwapPositions(CConstituent& other);
	void ReplaceWith(CConstituent& replacement);

	// Orders the children and sets their sides. Those whose indexes are in no list go behind the middle ones.
	void ArrangeChildren(std::span<const int> left, std::span<const int> middle, std::span<const int> right);
	// The same in the whole subtree, as they stood in the source text. Those that didn't stand there come last.
	void OrderChildrenBySourcePosition();

	// ==== Its model: synthesis/models/ConstituentModel.cpp

	// Its grammar value becomes that of the model, or null.
	void SetModel(CSynthesisModel* model);
	// These two need a model. No lexeme where none fits the grammar value.
	const CSyntParadigm& GetModelParadigm() const;
	const CLexeme* GetBestLexeme() const;
	// Whether no node of the subtree needs a word of its own.
	bool IsSubtreeTriviallyModelled() const;
	// The surface slots of some types that the model opens and the children leave room for. Each child must stand in
	// one.
	void GetFreeModelSurfaceSlots(CEnumSet<TSurfaceSlotType> types,
	                              CArray<const CSurfaceSlotInstance*>& instances) const;

	// ==== Questions

	const CSemanticDictionary& GetDictionary() const
	{
		Verify(Dictionary != nullptr, "a constituent without a dictionary");
		return *Dictionary;
	}
	int ChildCount() const { return static_cast<int>(Children.size()); }
	CConstituent& GetChild(int index) const { return *Children[index].Child; }
	int FindChildIndex(const CConstituent& child) const;
	// Its place among the children of its parent, which it must have.
	int GetIndexInParent() const;
	CConstituentChild& GetEntryInParent() const;
	// In which it stands there. A root stands in none.
	std::uint16_t GetSurfaceSlotInParent() const
	{
		return Parent != nullptr ? GetEntryInParent().SurfaceSlot : UndefinedSurfaceSlot;
	}
	const CSurfaceSlotInstance* GetSurfaceSlotRefInParent() const
	{
		return Parent != nullptr ? GetEntryInParent().SurfaceSlotRef : nullptr;
	}

	// The slot of its class, or the default one of the dictionary, in which a child stands; may be missing.
	const CSemanticSlot* GetChildSemanticSlot(int index) const;
	// Appends the numbers of the filled slots of some types, unless the list has them.
	void CollectChildSurfaceSlots(CEnumSet<TSurfaceSlotType> types, CArray<std::uint16_t>& slots) const;

	// Whether a node is this one or lies below it.
	bool IsAncestorOrSelfOf(const CConstituent& node) const;
	// The lowest node that is so for both; none if they belong to different trees.
	CConstituent* FindCommonAncestor(const CConstituent& other);

	// Calls visit(node) for the subtree, parents first.
	template <class TVisit>
	void ForEachInSubtree(TVisit&& visit)
	{
		visit(*this);
		for (const CConstituentChild& entry : Children)
			entry.Child->ForEachInSubtree(visit);
	}
	int GetSubtreeSize() const;
	// Of nodes with the same ID the last stays.
	void AddSubtreeToIdMap(CConstituentIdMap& map);
	void AddSubtreeToSet(CConstituentSet& set) const;

	// From the first word of the subtree to the last, in the source text.
	struct CSourceRange {
		int Begin = CSourceTextSpan::NoPosition;
		int End = CSourceTextSpan::NoPosition;

		bool operator==(const CSourceRange&) const = default;
	};
	CSourceRange GetSubtreeSourceSpan() const;

	// Of the shape of the subtree and the slots that are asked for; the same for every build of a dictionary.
	enum class THashed { SurfaceSlot, SemanticSlot };
	std::uint32_t CalculateStructureHash(CEnumSet<THashed> hashed) const;

	// "cat"(ID=12). Defined with the debug log, see SemanticStructureLog.h.
	CUnicodeString GetDebugName() const;

private:
	explicit CConstituent(const CSemanticDictionary* dictionary);

	void insertEntry(CConstituentChild entry, int index);
};

// The slot of this number that a class opens; may be missing.
const CSemanticSlot* FindSemanticSlot(const CSemanticClass& owner, std::uint16_t number);

// A copy on the current memory manager, for what outlives the sentence: plain copies of a long value share its bits.
CGrammarValueSet CopyUnshared(const CGrammarValueSet& value);
