#pragma once

#include "dictionary/file/ObjectList.h"
#include "dictionary/rules/StateSet.h"
#include "foundation/FixedPoint.h"
#include "sembra/TextCapitalization.h"

class CSemanticDictionary;
class CXmlLog;

// States of the automaton that reads what stands in a construction: state s is bit s.
using TConstructionStates = std::uint64_t;

// Where something that the automaton reads leads from and to.
struct CConstructionTransitions {
	TConstructionStates PrevStates = 0;
	TConstructionStates NextStates = 0;

	bool operator==(const CConstructionTransitions&) const = default;
	CConstructionTransitions& operator|=(const CConstructionTransitions& other)
	{
		PrevStates |= other.PrevStates;
		NextStates |= other.NextStates;
		return *this;
	}
};

// Constructions by their numbers, which are below 128.
using CConstructionSet = CStateSet;

// How a pair of brackets is written.
class CBracketPair : public CDictionaryRecord {
public:
	std::u16string_view GetLeftBracket() const { return ZeroTerminatedText(ResolveObjectId<char16_t>(this, left)); }
	std::u16string_view GetRightBracket() const { return ZeroTerminatedText(ResolveObjectId<char16_t>(this, right)); }

private:
	TObjectId left;
	TObjectId right;
};
static_assert(sizeof(CBracketPair) == 8);

// A stretch of text between punctuators: a quotation, something in parentheses, a sentence. An automaton says which
// words, punctuators and other constructions may stand in it. Sets of punctuators have a bit for each.
class CBracketedConstruction : public CDictionaryRecord {
public:
	std::int32_t GetNumber() const { return number; }
	std::int32_t GetLexeme() const { return lexeme; } // names the construction; may be undefined
	// Punctuators, may be undefined.
	std::int32_t GetLeftBracket() const { return leftBracket; }
	std::int32_t GetRightBracket() const { return rightBracket; }
	// The texts that belong together; without any, all do.
	const CObjectList<CBracketPair>& GetBracketVariants() const
	{
		return CObjectList<CBracketPair>::Resolve(this, bracketVariants);
	}
	// Constructions that may stand around this one, and in it.
	CConstructionSet GetParentModels() const { return parentModels; }
	CConstructionSet GetEmbeddedModels() const { return embeddedModels; }

	bool IsMainSentence() const { return isMainSentence; }
	bool IsStartParagraph() const { return isStartParagraph; } // only there
	bool IsEndParagraph() const { return isEndParagraph; }     // only there
	SembraEngine::TTextCapitalization GetCapitalization() const
	{
		return static_cast<SembraEngine::TTextCapitalization>(capitalization);
	}
	bool IsAllowedWithNormalLexeme() const { return isAllowedWithNormalLexeme; }
	bool ShouldUseInSynthesis() const { return shouldUseInSynthesis; }
	// With another construction that begins, or ends, at the same place.
	bool LeftBracketCanBeShared() const { return leftBracketCanBeShared; }
	bool RightBracketCanBeShared() const { return rightBracketCanBeShared; }
	int GetMaxWordCount() const { return maxWordCount; }
	CQuality GetQuality() const { return CQuality(quality); }

	std::uint32_t GetLeftAbsorbedPunctuators() const { return leftAbsorbedPunctuators; }
	std::uint32_t GetRightAbsorbedPunctuators() const { return rightAbsorbedPunctuators; }
	std::uint32_t GetLeftAbsorbingPunctuators() const { return leftAbsorbingPunctuators; }
	std::uint32_t GetRightAbsorbingPunctuators() const { return rightAbsorbingPunctuators; }
	// They stand before the right bracket, but may belong to the construction around this one: "I sleep."
	std::uint32_t GetPunctuatorsMovedUnderRightBracket() const { return punctuatorsMovedUnderRightBracket; }

	// The automaton.
	TConstructionStates GetInitialStates() const { return initialStates; }
	TConstructionStates GetFinalStates() const { return finalStates; }
	TConstructionStates GetEmbeddedBCInputStates() const { return embeddedBCInputStates; }
	CConstructionTransitions GetNormalLexemesTransitions() const { return normalLexemesTransitions; }
	CConstructionTransitions GetPunctuatorStates(std::uint32_t punctuators) const;
	CConstructionTransitions GetEmbeddedConstructionStates(std::int32_t construction) const
	{
		return tableAt(embeddedConstructionTable)[construction];
	}
	TConstructionStates UniteNextStates(TConstructionStates states) const;
	TConstructionStates UnitePrevStates(TConstructionStates states) const;

	TConstructionStates StepForward(TConstructionStates states, const CConstructionTransitions& symbol) const
	{
		return UniteNextStates(states & symbol.PrevStates) & symbol.NextStates;
	}
	TConstructionStates StepBackward(TConstructionStates states, const CConstructionTransitions& symbol) const
	{
		return UnitePrevStates(states & symbol.NextStates) & symbol.PrevStates;
	}

private:
	// Fields of a record are aligned to 4 bytes only.
	template <class T>
	class CStored {
	public:
		operator T() const { return LoadUnaligned<T>(words); }

	private:
		std::uint32_t words[sizeof(T) / 4];
	};
	using CTransitionTable = CCountedArray<CStored<CConstructionTransitions>>;

	std::int32_t number;
	std::int32_t lexeme;
	std::int32_t leftBracket;
	std::int32_t rightBracket;
	std::uint32_t leftAbsorbedPunctuators;
	std::uint32_t rightAbsorbedPunctuators;
	CStored<CConstructionSet> parentModels;
	CStored<CConstructionSet> embeddedModels;
	std::uint32_t leftAbsorbingPunctuators;
	std::uint32_t rightAbsorbingPunctuators;
	CStored<TConstructionStates> initialStates;
	CStored<TConstructionStates> finalStates;
	CStored<TConstructionStates> embeddedBCInputStates;
	CStored<CConstructionTransitions> normalLexemesTransitions;
	std::uint32_t isMainSentence : 1;
	std::uint32_t isStartParagraph : 1;
	std::uint32_t isEndParagraph : 1;
	std::uint32_t capitalization : 2;
	std::uint32_t isAllowedWithNormalLexeme : 1;
	std::uint32_t shouldUseInSynthesis : 1;
	std::uint32_t leftBracketCanBeShared : 1;
	std::uint32_t rightBracketCanBeShared : 1;
	std::uint32_t unused : 23;
	std::int32_t bracketVariants;
	std::int32_t stateTable;
	std::int32_t punctuatorTable;
	std::int32_t embeddedConstructionTable;
	std::int32_t maxWordCount;
	std::int32_t quality;
	std::uint32_t punctuatorsMovedUnderRightBracket;

	const CTransitionTable& tableAt(std::int32_t reference) const
	{
		return *ResolveReference<CTransitionTable>(this, reference);
	}
};
static_assert(sizeof(CBracketedConstruction) == 136);

// Debug log.
void WriteBracketedConstruction(CXmlLog& log, const CBracketedConstruction* construction);
void WriteBracketPair(CXmlLog& log, const CBracketPair* pair);
void WriteEmbeddedModels(CXmlLog& log, const CConstructionSet& constructions, const CSemanticDictionary& dictionary);
// References to a construction by its object or by its number, -1 for none.
void WriteBracketedConstructionLink(CXmlLog& log, TObjectId construction, const CSemanticDictionary& dictionary,
                                    std::u16string_view name, int previewFlags = 0);
void WriteBracketedConstructionByIndex(CXmlLog& log, std::int32_t number, const CSemanticDictionary& dictionary,
                                       std::u16string_view name, int previewFlags = 0);
