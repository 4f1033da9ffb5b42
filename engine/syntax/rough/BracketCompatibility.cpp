/*
 * Decides whether a candidate constituent can stand inside a parent in brackets. The two parent
 * checks first let through parents without constructions and settle candidates outside the
 * brackets; the rest goes through one shared test of core positions, then capitals, then the
 * automata of the parent's constructions, of which one must match. An automaton's states are bits
 * in a set, stepped over punctuators and content, forward from the left bracket and backward from
 * the right. That test may ask a parent check about other bracketed constituents of the graph, but
 * only one level deep.
 */
#include "syntax/rough/BracketCompatibility.h"

#include "dictionary/expressions/BracketedConstruction.h"
#include "syntax/rough/CapitalGrammemes.h"
#include "syntax/rough/GenericConstituentsGraph.h"

using SembraEngine::TTextCapitalization;

// None for what is not in brackets.
static std::span<const CBracketedConstruction* const> constructionsOfCore(const CGenericConstituent& constituent)
{
	if (!constituent.IsBracketed())
		return {};
	return constituent.GetFirstArc().BracketedConstructions;
}

// --- The places of the cores

bool HasLeftShareableBracket(const CGenericConstituent& constituent)
{
	return std::ranges::any_of(constructionsOfCore(constituent), &CBracketedConstruction::LeftBracketCanBeShared);
}

bool HasRightShareableBracket(const CGenericConstituent& constituent)
{
	return std::ranges::any_of(constructionsOfCore(constituent), &CBracketedConstruction::RightBracketCanBeShared);
}

// By characters: both ends of a bracket lie in one logical position.
bool CheckCorePositionsInBrackets(const CGenericConstituent& parent, const CGenericConstituent& candidate)
{
	const CGenericLexicalArc& outer = parent.GetFirstArc();
	const CGenericLexicalArc& inner = candidate.GetFirstArc();
	if (inner.Begin < outer.Begin || inner.End > outer.End)
		return false;
	const bool takesLeftBracket = inner.Begin < outer.InternalBegin;
	const bool takesRightBracket = inner.End > outer.InternalEnd;
	// If the outer bracket takes characters 0 to 1 and the candidate begins at 0, both opening
	// brackets must cover the same characters, and both constituents need a construction that lets
	// the bracket be shared. A candidate that reaches into both brackets is refused. One without
	// brackets has no constructions, so it can share nothing.
	if (takesLeftBracket) {
		return !takesRightBracket && inner.Begin == outer.Begin && inner.InternalBegin == outer.InternalBegin &&
		       HasLeftShareableBracket(parent) && HasLeftShareableBracket(candidate);
	}
	return !takesRightBracket || (inner.End == outer.End && inner.InternalEnd == outer.InternalEnd &&
	                              HasRightShareableBracket(parent) && HasRightShareableBracket(candidate));
}

// --- Capitals

static TTextCapitalization findMostCapitalsOfBrackets(const CGenericLexicalArc& arc)
{
	using enum TTextCapitalization;
	TTextCapitalization most = TC_Normal;
	for (const CBracketedConstruction* const construction : arc.BracketedConstructions)
		most = std::max(most, construction->GetCapitalization());
	if (arc.BracketedConstructions.empty()) {
		// Later entries replace earlier ones, so a set with both TC_FirstCap and TC_AllCaps gives
		// TC_AllCaps.
		for (const TTextCapitalization written : {TC_FirstCap, TC_AllFirstCap, TC_AllCaps}) {
			if (arc.BracketedConstructionsCapitalization.Contains(written))
				most = written;
		}
	}
	return most;
}

bool BeginInSameWord(const CGenericConstituent& first, const CGenericConstituent& second)
{
	const CLogCoordSystem& coords = *first.Graph->LogCoords;
	return coords.GetPosition(first.CoreBegin).Ordinal == coords.GetPosition(second.CoreBegin).Ordinal;
}

TTextCapitalization GetBracketCapitalization(const CGenericConstituent& brackets, const CGenericConstituent* other)
{
	using enum TTextCapitalization;
	if (!brackets.IsBracketed())
		return TC_Normal;
	const TTextCapitalization most = findMostCapitalsOfBrackets(brackets.GetFirstArc());
	// Anything above a first capital holds wherever the other constituent stands; a first capital
	// reaches only one that begins in the same word as the brackets.
	if (most > TC_FirstCap)
		return most;
	if (other != nullptr && !BeginInSameWord(brackets, *other))
		return TC_Normal;
	// A phrase that has a capital as a whole, like a name, shows it in its first word.
	return most == TC_FirstCap || AllowsOwnCapital(brackets.GrammarValue) ? TC_FirstCap : TC_Normal;
}

bool CheckCapitalizationInBrackets(const CGenericConstituent& parent, const CGenericConstituent& candidate,
                                   const CGrammarValueSet& value)
{
	// The core is tested before the first arc is read, so a candidate without one passes here.
	return candidate.IsBracketed() || !candidate.HasCore() || AllowsLowerCaseCapitalization(candidate.GetFirstArc()) ||
	       GetBracketCapitalization(parent, &candidate) != SembraEngine::TC_Normal || AllowsOwnCapital(value);
}

// --- The automata of the constructions

TConstructionStates PassPunctuators(const CBracketedConstruction& construction, TConstructionStates states,
                                    std::uint32_t punctuators, TReadingDirection direction)
{
	const CConstructionTransitions any = construction.GetPunctuatorStates(punctuators);
	// One pass may reach states from which the punctuators lead further: if 1 leads to 2 and 2 to
	// 4, the set grows from {1} to {1, 2} to {1, 2, 4}, and a last pass changes nothing. States
	// are only added, so the loop ends; an empty set skips it.
	for (TConstructionStates before = 0; states != before;) {
		before = states;
		states |= direction == TReadingDirection::Forward ? construction.StepForward(states, any)
		                                                  : construction.StepBackward(states, any);
	}
	return states;
}

namespace {

// The candidate, with its children, reaches the parent's bracket on that side.
struct CSharedBrackets {
	bool Left = false;
	bool Right = false;
};

// Whether one construction of a parent can read a candidate somewhere between its brackets.
class CConstructionContentCheck {
public:
	CConstructionContentCheck(const CBracketedConstruction& construction, const CGenericConstituent& parent,
	                          const CGenericConstituent& candidate, CSharedBrackets shared)
		: construction(construction), parent(parent), candidate(candidate), shared(shared)
	{
	}

	bool MatchBracketedConstruction() const
	{
		const auto embedded = constructionsOfCore(candidate);
		if (embedded.empty()) {
			const CConstructionTransitions words = construction.GetNormalLexemesTransitions();
			return words != CConstructionTransitions() && MatchBracketedConstructionTransitions(words);
		}
		// The candidate's brackets may have several readings; one that this construction embeds
		// and has room for is enough.
		return std::ranges::any_of(embedded, [&](const CBracketedConstruction* inner) {
			return construction.GetEmbeddedModels().Contains(inner->GetNumber()) &&
			       MatchBracketedConstructionTransitions(
					   construction.GetEmbeddedConstructionStates(inner->GetNumber()));
		});
	}

private:
	using enum TReadingDirection;

	const CBracketedConstruction& construction;
	const CGenericConstituent& parent;
	const CGenericConstituent& candidate;
	const CSharedBrackets shared;

	bool MatchBracketedConstructionTransitions(const CConstructionTransitions& content) const
	{
		const TConstructionStates first = passPunctuators(construction.GetInitialStates(), parent.CoreBegin, Forward);
		// A candidate that fills the whole core is the only content, so one step over it must lead
		// from the initial to the final states, with the punctuators at both ends passed.
		if (candidate.CoreBegin == parent.CoreBegin && candidate.CoreEnd == parent.CoreEnd) {
			const TConstructionStates behind = construction.StepForward(first, content);
			return (passPunctuators(behind, parent.CoreEnd, Forward) & construction.GetFinalStates()) != 0;
		}
		// From here on the candidate fills only part of the core. It must be able to come first
		// itself, or something else must be able to come before it; the same is then asked at the
		// right bracket, backward from the final states. What lies between isn't traced.
		if ((first & content.PrevStates) == 0 && !canOtherContentComeFirst())
			return false;
		const TConstructionStates last = passPunctuators(construction.GetFinalStates(), parent.CoreEnd, Backward);
		if ((last & content.NextStates) == 0 && !canOtherContentComeLast())
			return false;
		return !hasRoomForOneThingOnly();
	}

	// Every first step ends the construction, and none can follow. The first alone is true of "Word+" as well.
	bool hasRoomForOneThingOnly() const
	{
		const TConstructionStates ends = construction.GetFinalStates();
		// For a single word, state 1 leads to 2 and 2 to nothing, so a candidate that fills only
		// part of the core is refused. For "Word+", 2 leads to itself, and the second test fails.
		return construction.UniteNextStates(construction.GetInitialStates()) == ends &&
		       construction.UniteNextStates(ends) == 0;
	}

	TConstructionStates passPunctuators(TConstructionStates states, int position, TReadingDirection direction) const
	{
		return PassPunctuators(construction, states, parent.Graph->LogCoords->GetPosition(position).Punctuators,
		                       direction);
	}

	bool canOtherContentComeFirst() const
	{
		// Where both begin together, nothing fits before the candidate unless it has no core.
		if (candidate.CoreBegin == parent.CoreBegin)
			return !candidate.HasCore();
		// For a candidate without brackets the automaton has already refused ordinary words in
		// first place, so only embedded brackets are looked for. When the candidate reaches the
		// left bracket with its children, what comes first must be among its descendants.
		return candidate.IsBracketed() || hasInnerBrackets([&](const CGenericConstituent& inner) {
				   return inner.CoreBegin == parent.CoreBegin && inner.CoreEnd <= candidate.CoreBegin &&
			              (!shared.Left || candidate.Descendants.Contains(inner.Id));
			   });
	}

	bool canOtherContentComeLast() const
	{
		if (candidate.CoreEnd == parent.CoreEnd)
			return !candidate.HasCore();
		return candidate.IsBracketed() || hasInnerBrackets([&](const CGenericConstituent& inner) {
				   return inner.CoreEnd == parent.CoreEnd && inner.CoreBegin >= candidate.CoreEnd &&
			              (!shared.Right || candidate.Descendants.Contains(inner.Id));
			   });
	}

	// This recursion ends at once: for a candidate in brackets nothing is looked for.
	template <class TIsInPlace>
	bool hasInnerBrackets(TIsInPlace isInPlace) const
	{
		return std::ranges::any_of(parent.Graph->Constituents, [&](const CGenericConstituent* inner) {
			return inner != &parent && inner->IsBracketed() && isInPlace(*inner) &&
			       CheckBracketedParentCompatibility(parent, *inner);
		});
	}
};

} // namespace

static bool canStandInsideOfBrackets(const CGenericConstituent& parent, const CGenericConstituent& candidate,
                                     const CGrammarValueSet& value, CSharedBrackets shared)
{
	// A candidate without a core has no arc whose characters could be compared.
	if (candidate.HasCore() && !CheckCorePositionsInBrackets(parent, candidate))
		return false;
	if (!CheckCapitalizationInBrackets(parent, candidate, value))
		return false;
	// A sentence that was guessed or cut is not held to its construction.
	if (parent.IsSentence && parent.GetFirstArc().IsRare)
		return true;
	return std::ranges::any_of(constructionsOfCore(parent), [&](const CBracketedConstruction* construction) {
		return CConstructionContentCheck(*construction, parent, candidate, shared).MatchBracketedConstruction();
	});
}

bool CheckBracketedParentCompatibility(const CGenericConstituent& parent, const CGenericConstituent& candidate)
{
	if (constructionsOfCore(parent).empty())
		return true;
	if (candidate.CoreBegin > parent.CoreEnd || candidate.CoreEnd < parent.CoreBegin)
		return !parent.IsSentence;
	return canStandInsideOfBrackets(parent, candidate, candidate.GrammarValue, {});
}

bool CheckFragmentInsideBrackets(const CGenericConstituent& parent, const CGenericConstituent& candidate, int begin,
                                 int end, const CGrammarValueSet& value)
{
	if (constructionsOfCore(parent).empty())
		return true;
	// A fragment that only touches an edge is outside: for a core from 3 to 7, one from 7 to 9 is.
	if (begin >= parent.CoreEnd || end <= parent.CoreBegin)
		return !parent.IsSentence;
	// The fragment's edges, not those of the candidate's core, tell whether it reaches a bracket.
	// The value passed in replaces the candidate's own in the check of capitals.
	return canStandInsideOfBrackets(parent, candidate, value,
	                                {.Left = begin == parent.CoreBegin, .Right = end == parent.CoreEnd});
}
