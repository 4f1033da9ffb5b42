#pragma once

#include "base/EnumSet.h"
#include "base/ShortArray.h"
#include "dictionary/file/ObjectNumbers.h"

class CSemanticDictionary;
class CXmlLog;

// Brackets around a stretch that must be analysed as one constituent.
struct CTextMarkupBracket {
	std::int32_t Begin = -1;
	std::int32_t End = -1;
	CTextMarkupBracket* Parent = nullptr; // the next one around this one
	std::int32_t Depth = -1;              // how many are around it
};

// The innermost one that is, or is around, each of the two. None stands for the whole text.
const CTextMarkupBracket* FindCommonBracket(const CTextMarkupBracket* a, const CTextMarkupBracket* b);

// The values that a word may have in a category.
struct CMarkupGrammarValue {
	TGrammarCategory Category = UndefinedGrammarCategory;
	CShortArray<TGrammeme, 8> Grammemes;
};

// What is said about a stretch of the text. Objects of the dictionary are named by their numbers.
struct CTextMarkupItem {
	enum TType : std::int32_t { Word, BracketedConstituent, ElliptedCore, SubstitutedProform, TypeCount };
	enum class TAttribute {
		SurfaceSlot,
		SemanticSlot,
		LexicalClass,
		ProhibitedLexicalClass,
		PreferredLexicalClass,
		GrammarValue,
		UserLabel,
		CoreferentialPronounLabel,
		SyntaxPronounLabel,
		ParentWord,
		PreferredParentWord
	};

	CTextMarkupItem() = default;
	CTextMarkupItem(std::int32_t begin, std::int32_t end) : BeginPos(begin), EndPos(end), Type(Word) {}

	std::int32_t BeginPos = -1;
	std::int32_t EndPos = -1;
	TType Type = TypeCount;
	std::uint16_t SurfaceSlot = UndefinedSurfaceSlot;
	std::uint16_t SemanticSlot = UndefinedSemanticSlot;
	std::int32_t LexicalClass = UndefinedClass;  // the one that the word must have
	CArray<std::int32_t> ProhibitedLexicalClass; // ascending in a markup
	CArray<std::int32_t> PreferredLexicalClass;  // ascending in a markup
	CArray<CMarkupGrammarValue> GrammarValue;
	CUnicodeString UserLabel;
	CArray<CUnicodeString> CoreferentialPronounLabel; // ties pronouns to what they stand for
	CArray<CUnicodeString> SyntaxPronounLabel;
	// Of the same markup.
	CTextMarkupBracket* BracketArc = nullptr;
	CTextMarkupItem* ParentWord = nullptr;
	CTextMarkupItem* PreferredParentWord = nullptr;

	CEnumSet<TAttribute> GetAttributes() const;
	// Takes over what another item says about the same stretch. They may not contradict each other.
	void Merge(const CTextMarkupItem& other);
};

// Where the characters of a text stand once markup signs are taken out and others are replaced.
class CTextPositionMap {
public:
	CTextPositionMap() = default;
	CTextPositionMap(std::int32_t base, int length); // nothing removed yet

	std::int32_t Base = 0; // the first position of the old text
	CArray<std::int32_t> OldToNew;
	CArray<std::int32_t> NewToOldFirst;
	CArray<std::int32_t> NewToOldLast;

	bool IsEmpty() const { return OldToNew.empty(); }
	std::int32_t GetNewPosition(std::int32_t position) const { return OldToNew[position - Base]; }
	std::int32_t GetNewBegin() const { return OldToNew.front(); }
	std::int32_t GetNewEnd() const { return OldToNew.back(); }
	// Of what begins or ends at a position of the new text; the same where nothing was changed.
	std::int32_t GetOldBegin(std::int32_t position) const
	{
		return IsEmpty() ? position : NewToOldLast.at(position - GetNewBegin());
	}
	std::int32_t GetOldEnd(std::int32_t position) const
	{
		return IsEmpty() ? position : NewToOldFirst.at(position - GetNewBegin());
	}

	// Positions that leave the text as it is now.
	struct CRange {
		std::int32_t Begin;
		std::int32_t End;
	};
	void RemoveRanges(CArray<CRange> ranges);
	// Characters of the text as it is now, in ascending order, that give way to so many each.
	void ExpandCharacters(std::span<const std::int32_t> positions, int length);
	// What it says about a stretch of the new text.
	CTextPositionMap GetPart(std::int32_t newBegin, std::int32_t newEnd) const;

	void Serialize(CArchive& archive);

private:
	void rebuildMaps();
};

// What a user or a document says about the analysis of a text before it starts. It is filled once and only read after
// that; an engine always has one, which may be empty.
class CTextMarkup {
public:
	using CItems = CArray<std::unique_ptr<CTextMarkupItem>>;
	using CBrackets = CArray<std::unique_ptr<CTextMarkupBracket>>;

	CTextMarkup() = default;
	CTextMarkup(const CTextMarkup&) = delete;
	CTextMarkup& operator=(const CTextMarkup&) = delete;

	bool FromDebugMarkup = false; // written into the text itself

	// Positions are those of the old text of the map, if it has one. References to an item that is merged into another
	// lead to that one afterwards.
	void Set(CItems items, CBrackets brackets, std::span<const std::int32_t> preferredClasses,
	         const CTextPositionMap& positionMap = {});
	// Joins the item to one of the same place and type, if there is one. Answers the item that the markup keeps.
	CTextMarkupItem* AddItem(std::unique_ptr<CTextMarkupItem> item);
	void Clear();
	void CopyFrom(const CTextMarkup& other);
	// Only what matters to the analysis of a stretch of the text, and the places of words elsewhere that it names.
	void CopyPartFrom(const CTextMarkup& other, std::int32_t begin, std::int32_t end);
	// The text has changed, and everything that is said about it moves along.
	void ApplyPositionMap(const CTextPositionMap& newPositionMap);
	// The dictionary must be the one that the markup was made for. A markup that can't be loaded is empty afterwards.
	void Serialize(CArchive& archive, const CSemanticDictionary& dictionary);

	const CTextPositionMap& PositionMap() const { return positionMap; }
	const CItems& MarkedWords() const { return markedWords; } // by place and type
	std::span<CTextMarkupItem* const> GetItemsOfType(CTextMarkupItem::TType type) const { return itemsByType[type]; }
	const CBrackets& Brackets() const { return brackets; } // by place, outer ones first
	std::span<const std::int32_t> WholeTextPreferredClasses() const { return wholeTextPreferredClasses; }
	// Which attributes occur at all.
	CEnumSet<CTextMarkupItem::TAttribute> AttributeKinds() const { return attributeKinds; }

	const CTextMarkupItem* FindItem(std::int32_t begin, std::int32_t end, CTextMarkupItem::TType type) const;
	// Adds the ellipted cores between the two positions; false when there is none.
	bool FindItemsInside(std::int32_t begin, std::int32_t end, CArray<const CTextMarkupItem*>& found) const;

	// The innermost one around a character; may be none.
	const CTextMarkupBracket* GetBracketAt(std::int32_t position) const;

	// May a constituent take the outer range, with its inner part in the inner one? Its borders may not cross those of
	// marked constituents. A strict one has no marked bracket around it alone.
	enum class TBrackets { Loose, Strict };
	bool IsRangeConsistent(int outerBegin, int innerBegin, int innerEnd, int outerEnd, TBrackets strictness) const;

private:
	CTextPositionMap positionMap;
	CItems markedWords;
	CBrackets brackets;
	CArray<std::int32_t> wholeTextPreferredClasses;

	// Follow from the rest.
	CEnumSet<CTextMarkupItem::TAttribute> attributeKinds;
	std::array<CArray<CTextMarkupItem*>, CTextMarkupItem::TypeCount> itemsByType;
	// From a position up to that of the next run: the innermost bracket, or none.
	struct CBracketRun {
		std::int32_t Begin;
		const CTextMarkupBracket* Bracket;
	};
	CArray<CBracketRun> bracketRuns;

	void addItems(CItems items);
	template <class TIsWanted>
	void copyObjects(const CTextMarkup& other, TIsWanted isWanted);
	void serialize(CArchive& archive, const CSemanticDictionary& dictionary);
	bool isSound(const CSemanticDictionary& dictionary) const;
	void rebuildIndexes();
	void rebuildBracketTable();
	bool crossesBrackets(int outerBegin, int innerBegin, int innerEnd, int outerEnd, bool isStrict) const;
};

// The debug log of a markup; nothing while the log is disabled.
void WriteTextMarkup(CXmlLog& log, const CTextMarkup& markup, const CSemanticDictionary& dictionary);
