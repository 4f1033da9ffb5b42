#pragma once

#include "base/Base.h"

namespace SembraEngine {

enum class TMarkupIntervalKind : std::int32_t {
	Item, // a word, several words in braces, or a bracketed construction
	LexicalClass,
	SurfaceSlot,
	SemanticSlot,
	ParentLabel,
	SlotExpressionMark, // "(", a comma or "):"
	MarkedCoreMark,     // "{" or "}"
	ConstructionMark,   // "{{" or "}}"
	Bracket,            // "[" or "]"
	Label,
	CoreferentialPronounLabel,
	SyntaxPronounLabel,
	Escape,
	GrammarValue
};

enum class TMarkupItemType : std::int32_t { Word, BracketedConstituent, ElliptedCore, SubstitutedProform, None };

// A stretch of a text with debug markup, and what it is there.
class IMarkupInterval : public virtual IObject {
public:
	virtual TMarkupIntervalKind GetKind() const = 0;
	virtual TMarkupItemType GetBracketType() const = 0; // only an item has one
	virtual int GetBegin() const = 0;
	virtual int GetEnd() const = 0;
	// The item that it belongs to, which may be itself. A bracket has none.
	virtual const IMarkupInterval* GetOwner() const = 0;
	// Leads from an opening sign to the closing one and back, as long as somebody holds that.
	virtual const IMarkupInterval* GetLinkedInterval() const = 0;
	// The number of a class or a slot whose name was looked up; else -1.
	virtual std::int32_t GetValue() const = 0;
	virtual CUnicodeString GetText() const = 0; // of a label
};

using CMarkupIntervals = CArray<CPtr<IMarkupInterval>>; // by their begins

// For an editor of texts with debug markup (u"SembraEngine.DebugMarkupChecker"): where the markup stands, and what is
// wrong with it. Mistakes in a text are never exceptions.
class IDebugMarkupChecker : public virtual IObject {
public:
	virtual void SetLanguage(std::uint16_t language) = 0; // whose dictionary knows the names
	virtual std::uint16_t GetLanguage() const = 0;

	virtual bool IsDebugMarkup(std::u16string_view text) const = 0; // it begins with "#"
	virtual bool Check(std::u16string_view text) = 0;
	// Of the characters that markup is written with, whatever they mean in this text.
	virtual CArray<std::int32_t> GetMarkupCharacterPositions(std::u16string_view text) const = 0;

	// These two pass over mistakes, look up no names, and forget the last mistake.
	virtual CMarkupIntervals ParseIntervals(std::u16string_view text) = 0;
	// Begin and end of what is no part of the plain text.
	virtual CArray<std::pair<std::int32_t, std::int32_t>> GetMarkupRanges(std::u16string_view text) = 0;

	// False, and no intervals, for a text with a mistake.
	virtual bool ParseMarkup(std::u16string_view text, CMarkupIntervals& intervals) = 0;
	// The text must begin with "#". The intervals lie in what remains of it, so those of the markup are empty.
	virtual bool ParseAndRemoveMarkup(CUnicodeString& text, CMarkupIntervals& intervals) = 0;

	// The last mistake, even if a sound text was checked since; empty and -1 when there was none.
	virtual CUnicodeString GetErrorText() const = 0;
	virtual int GetErrorPosition() const = 0;
};

} // namespace SembraEngine
