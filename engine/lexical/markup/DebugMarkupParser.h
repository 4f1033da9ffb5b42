#pragma once

#include "context/TextMarkup.h"
#include "lexical/markup/DebugMarkupReader.h"

class CEngineTextWithFormatting;

// Debug markup says inside a text how that text is to be analysed. Such a text begins with "#".
//
//   an item      word   {several words as one}   {{what quotes or parentheses enclose}}   #: (a sign as plain text)
//   around items [one constituent]
//   before one   $SurfaceSlot:   or   SemanticSlot:   or   7: (the label of its parent)   or   ($Slot, Slot, 7):
//   behind one   "Class"   <Grammeme | Alternative, Grammeme>   |7| (its label)   @7 (it refers to the word with this
//                label)   #7 (the syntax ties it to that word); each if wanted, but in this order

// A mistake in the markup. The message ends with the position.
class CParserException : public CException {
public:
	CParserException(std::u16string_view message, int position);

	CUnicodeString GetMessageText() const { return UnicodeStr(what()); }
	int Position() const { return position; }

private:
	int position;
};

// A name as it is written; the interval includes the signs that belong to it.
struct CDebugMarkupName : CDebugMarkupInterval {
	CUnicodeString Name;
};

// An item together with the places where its markup stands.
struct CDebugMarkupItem : CTextMarkupItem {
	CDebugMarkupName SurfaceSlotName;
	CDebugMarkupName SemanticSlotName;
	CDebugMarkupName ParentLabel;
	CDebugMarkupName LexicalClassName;
	CDebugMarkupInterval GrammarValueInterval;
	CArray<CArray<CDebugMarkupName>> GrammemeGroups;
	CDebugMarkupInterval LabelInterval;
	CArray<CDebugMarkupName> CoreferentialLabels;
	CArray<CDebugMarkupName> SyntaxLabels;
	CArray<CDebugMarkupInterval> SlotExpressionMarks; // "(", the commas and "):"
	CArray<CDebugMarkupInterval> MarkedCoreMarks;     // "{" and "}"
	CArray<CDebugMarkupInterval> ConstructionMarks;   // "{{" and "}}"
	CArray<CDebugMarkupInterval> Escapes;

	// Not while it has only what stands before its word.
	bool HasText() const { return BeginPos >= 0; }
};

// Nothing here calls itself, so markup may nest as deep as it likes.
class CDebugMarkupParser {
public:
	using CItems = CArray<std::unique_ptr<CDebugMarkupItem>>;

	CDebugMarkupParser() = default;
	CDebugMarkupParser(const CDebugMarkupParser&) = delete;
	CDebugMarkupParser& operator=(const CDebugMarkupParser&) = delete;

	// The dictionary must live while a text is parsed, and no longer.
	void Initialize(const CSemanticDictionary& newDictionary) { dictionary = &newDictionary; }

	// The first mistake is a CParserException. The offset is the caller's position of the first character.
	void Parse(std::u16string_view newText, int newBaseOffset);
	// Passes over mistakes, and looks up no names.
	void ParseSyntax(std::u16string_view newText);

	// What the last parse has found, in the order of the text. A bracket has the positions of its two signs; one that
	// is not closed ends at -1.
	const CItems& Items() const { return items; }
	const CTextMarkup::CBrackets& Brackets() const { return brackets; }
	// Where markup stands: ascending, and without overlaps.
	CArray<CDebugMarkupInterval> GetMarkupIntervals() const;
	// After Parse: takes the markup out of that text, and replaces with it what the text markup had.
	void FillTextMarkup(CTextMarkup& markup, CEngineTextWithFormatting& markedText) const;

private:
	// What was read last. What follows an item must come in this order.
	enum TState {
		DMS_None,
		DMS_SlotPending,
		DMS_Item,
		DMS_Class,
		DMS_GrammarValue,
		DMS_Label,
		DMS_CoreferentialLabel,
		DMS_SyntaxLabel
	};
	struct CPronounLabelKind;

	const CSemanticDictionary* dictionary = nullptr;
	CUnicodeString text;
	int baseOffset = -1;
	CDebugMarkupReader reader;
	TState state = DMS_None;
	CItems items;
	CArray<std::size_t> openConstructions;   // indexes of items
	CDebugMarkupItem* currentItem = nullptr; // a construction that was just closed
	CTextMarkup::CBrackets brackets;
	CArray<CTextMarkupBracket*> openBrackets;

	static void CheckOrThrow(bool condition, int position, std::u16string_view message);

	// ---- The notation: DebugMarkupParser.cpp
	const CDebugMarkupToken& token() const { return reader.Token(); }
	CTextMarkupBracket* innermostBracket() const { return openBrackets.empty() ? nullptr : openBrackets.back(); }
	void expect(TDebugMarkupToken kind, std::u16string_view message);
	void Reset(std::u16string_view newText, int newBaseOffset);
	void parseNextConstruct();
	void checkEnd() const;
	void checkNoSlotIsPending(int position) const;

	CDebugMarkupItem& addItem();
	CDebugMarkupItem& getItemToFill();
	CDebugMarkupItem& getAnnotatedItem() const;
	void dropItemWithoutText();
	void AddWord();
	void ParseMarkedCore();
	void openBracketedConstruction();
	void CloseBracketedConstruction();
	void ParseBracket();

	void endPrefix(int begin, std::u16string_view messageIfSecond);
	void parseSurfaceSlotName(CDebugMarkupName& slot);
	void parseSurfaceSlotPrefix();
	void parseNamePrefix();
	bool IsSlotExpressionAhead() const;
	void ParseSlotExpression();
	void parseSlotExpressionElement(CDebugMarkupItem& item);
	void EndSlotExpression(CDebugMarkupItem& item);

	void endAnnotation(TState annotation, int begin, std::u16string_view messageIfMisplaced);
	void ParseLexicalClass();
	void ParseGrammarValue();
	void ParseLabel();
	void ParseCoreferentialPronounLabel();
	void ParseSyntaxPronounLabel();
	void parsePronounLabel(const CPronounLabelKind& kind);

	// ---- From names to objects: DebugMarkupParserNames.cpp
	void resolveNames();
	void ResolveGrammarValues(CDebugMarkupItem& item) const;
	void ResolveLabels();

	// ---- Taking the markup out: DebugMarkupParserIntervals.cpp
	CDebugMarkupInterval GetLeftMarkupInterval(const CDebugMarkupItem& item) const;
	CDebugMarkupInterval GetRightMarkupInterval(const CDebugMarkupItem& item) const;
	void CopyItemsAndBrackets(CTextMarkup::CItems& itemCopies, CTextMarkup::CBrackets& bracketCopies) const;
	void BuildTextMarkupItems(CTextMarkup::CItems& markedItems, CTextMarkup::CBrackets& markedBrackets,
	                          const CTextPositionMap& earlierMap) const;
};

// Moves the debug markup of a text, which begins at this position, into the text markup.
void ExtractDebugMarkup(const CSemanticDictionary& dictionary, CEngineTextWithFormatting& text, int position,
                        CTextMarkup& markup);

// A position map for a text of this length, from which the intervals are taken out.
CTextPositionMap MapPositionsWithout(std::span<const CDebugMarkupInterval> intervals, int length);
// What is marked in a text that has changed follows it; marks of which nothing is left vanish.
void MoveMarkedRanges(CEngineTextWithFormatting& text, const CTextPositionMap& map);
// The text without the intervals, which ascend and don't overlap. Serves also for what is kept for each character.
template <class TSequence>
TSequence CopyWithout(std::span<const CDebugMarkupInterval> intervals, const TSequence& sequence)
{
	TSequence rest;
	auto next = sequence.begin();
	for (const CDebugMarkupInterval& interval : intervals) {
		rest.insert(rest.end(), next, sequence.begin() + interval.Begin);
		next = sequence.begin() + interval.End;
	}
	rest.insert(rest.end(), next, sequence.end());
	return rest;
}
