#pragma once

#include "dictionary/file/HashTables.h"
#include "dictionary/rules/StateSet.h"

class CXmlLog;

// A stretch of a matched text; begin and end are -1 where a block of an expression took nothing.
struct CTextSpan {
	std::int32_t Begin = -1;
	std::int32_t End = -1;

	bool IsEmpty() const { return Begin == End; }
	bool operator==(const CTextSpan&) const = default;
};

// A pattern for the texts that a lexeme stands for, compiled to an automaton. A character takes a set of states to the
// next one in a few operations, without an allocation. No-break spaces count as spaces.
//
// Parts of a pattern may have names. Where an expression of another dictionary has parts of the same names, it can
// build the text that corresponds: it says what stands between them and in which order they come.
class CRegularExpression : public CDictionaryRecord {
public:
	// An empty expression matches nothing, not even the empty text.
	bool IsEmpty() const { return GetInitialStates().IsEmpty(); }
	bool IsForSynthesis() const { return !literals().IsEmpty(); }
	// The whole text is the only capture.
	bool IsTrivialBlock() const;

	CStateSet GetInitialStates() const { return initialStates; }
	CStateSet GetFinalStates() const { return finalStates; }
	// From where a symbol can be read, and where it leads.
	CStateSet GetSymbolPrevStates(char16_t symbol) const;
	CStateSet GetSymbolNextStates(char16_t symbol) const;
	CStateSet UniteNextStates(const CStateSet& states) const;
	CStateSet UnitePrevStates(const CStateSet& states) const;
	// Where the character leads from these states.
	CStateSet Step(const CStateSet& states, char16_t character) const;

	bool Matches(std::u16string_view text) const;
	// Answers the length of the shortest prefix that matches; an empty one never does.
	std::optional<int> MatchPrefix(std::u16string_view text) const;
	// Finds what each named block takes; the spans stay as they are when the text doesn't match.
	bool MatchWithCaptures(std::u16string_view text, CArray<CTextSpan>& spans) const;

	bool HasSameNamedBlocks(const CRegularExpression& other) const;
	bool BlocksAccept(std::u16string_view text, std::span<const CTextSpan> spans) const;
	CUnicodeString BuildFromTemplate(std::u16string_view text, std::span<const CTextSpan> spans) const;

private:
	friend void WriteRegularExpression(CXmlLog& log, const CRegularExpression& expression);

	struct CSymbolRecord {
		std::int32_t ValueCount;
		CStateTransitions Transitions;
	};
	struct CNamedBlock {
		TObjectId Name;
		CStoredStateSet InitialStates;
		CStoredStateSet FinalStates;
	};

	CStoredStateSet initialStates;
	CStoredStateSet finalStates;
	std::int32_t stateTable;
	std::int32_t symbolMap;
	std::int32_t namedBlockTable;
	std::int32_t stateBlockMap;
	std::int32_t insertionTable;
	std::int32_t literalTable;

	const CCountedArray<CStateTransitions>& states() const
	{
		return *ResolveReference<CCountedArray<CStateTransitions>>(this, stateTable);
	}
	const CKeyedHashTable& symbols() const { return *ResolveReference<CKeyedHashTable>(this, symbolMap); }
	const CCountedArray<CNamedBlock>& namedBlocks() const
	{
		return *ResolveReference<CCountedArray<CNamedBlock>>(this, namedBlockTable);
	}
	const CKeyedHashTable& blocksOfStates() const { return *ResolveReference<CKeyedHashTable>(this, stateBlockMap); }
	const CCountedArray<std::int32_t>& insertions() const
	{
		return *ResolveReference<CCountedArray<std::int32_t>>(this, insertionTable);
	}
	const CObjectIdArray& literals() const { return *ResolveReference<CObjectIdArray>(this, literalTable); }

	std::u16string_view textOf(TObjectId id) const { return ZeroTerminatedText(ResolveObjectId<char16_t>(this, id)); }
	const CStateTransitions* findSymbol(char16_t symbol) const;
	CStateSet run(CStateSet states, std::u16string_view text) const;
	void assignBlocks(std::u16string_view text, std::span<const CStateSet> forward, CArray<CTextSpan>& spans) const;
};
static_assert(sizeof(CRegularExpression) == 56);

void WriteRegularExpression(CXmlLog& log, const CRegularExpression& expression);
