/*
 * Tests trees of constituents against their brackets in separate passes: positions of words, kinds
 * of content, and the sequence that an automaton reads. The passes go down the tree recursively
 * and treat a child in a slot of the internal class as content of the brackets, while the position
 * of the other children decides or they stay with the brackets further out. All of them work on
 * the constructions still selected for a constituent, so a narrower selection makes them stricter.
 * The last function judges a candidate with all its fillers before a tree is chosen.
 */
#include "syntax/collocations/BracketChecks.h"

#include "syntax/rough/BracketCompatibility.h"
#include "syntax/rough/CapitalGrammemes.h"
#include "syntax/rough/GenericConstituentsGraph.h"

CSelectedConstructions GetSelectedConstructions(const CPreciseConstituent& constituent)
{
	CSelectedConstructions selected;
	const std::span<const CBracketedConstruction* const> all = constituent.GetBracketedConstructions();
	if (all.empty())
		return selected;
	// The possible items are indices into the full list. Numbers are checked here because they
	// later become members of a set with room for 0 to 127.
	for (const int index : constituent.PossibleItems) {
		Verify(static_cast<unsigned>(all[index]->GetNumber()) < CConstructionSet::MaxStateCount,
		       "the number of a bracketed construction is not below 128");
		selected.push_back(all[index]);
	}
	return selected;
}

static bool hasBracketedConstructions(const CPreciseConstituent& constituent)
{
	return !constituent.GetBracketedConstructions().empty();
}

// --- Where the words stand

static bool liesBetweenBrackets(const CPreciseConstituent& brackets, const CPreciseConstituent& word, TCheckMode mode)
{
	const CGenericLexicalArc* const outer = brackets.GetCoreArc();
	const CGenericLexicalArc* const inner = word.GetCoreArc();
	if (outer == nullptr || inner == nullptr)
		return false;
	// The whole segment counts, the brackets included, and no construction is asked.
	if (mode == TCheckMode::Tolerant)
		return outer->Begin <= inner->Begin && inner->End <= outer->End;

	// Rough analysis has asked all their constructions; only the selected ones count now.
	const auto bothMay = [&](bool (CBracketedConstruction::*share)() const) {
		// Sharing needs consent from both sides: one selected construction of the outer brackets
		// and one of the word. If the inside begins at 11 and the word at 10, the word passes only
		// when both may share the left bracket.
		return std::ranges::any_of(GetSelectedConstructions(brackets), share) &&
		       std::ranges::any_of(GetSelectedConstructions(word), share);
	};
	return CheckCorePositionsInBrackets(*brackets.GenericConstituent, *word.GenericConstituent) &&
	       (inner->Begin >= outer->InternalBegin || bothMay(&CBracketedConstruction::LeftBracketCanBeShared)) &&
	       (inner->End <= outer->InternalEnd || bothMay(&CBracketedConstruction::RightBracketCanBeShared));
}

static bool checkNestingInside(const CPreciseConstituent* brackets, const CPreciseConstituent& constituent,
                               TCheckMode mode)
{
	// A coreless constituent has no position of its own to test, but its children are still
	// visited with the same brackets.
	if (brackets != nullptr && !constituent.IsCoreless() && !liesBetweenBrackets(*brackets, constituent, mode))
		return false;
	return std::ranges::all_of(constituent.Children, [&](const CPreciseChildSlot& slot) {
		// Only what fills an internal slot stands between the brackets of this constituent. Other
		// children hang beside them and are still measured against the outer ones.
		return checkNestingInside(slot.GetSlot().IsOfInternalClass() ? &constituent : brackets, slot.Child(), mode);
	});
}

bool CheckBracketNesting(const CBracketCheckContext& context, const CPreciseConstituent& root)
{
	return checkNestingInside(nullptr, root, context.Mode);
}

// --- Which constructions admit what is inside

namespace {

// Check tries the constructions of a constituent one by one, and checkContent tests one of them
// against the outer construction and then calls Check for the children. Content is therefore
// examined anew for each construction under trial.
class CAdmittedConstructionsFinder {
public:
	explicit CAdmittedConstructionsFinder(CBracketCheckContext& context) : context(context) {}

	// The outer construction, which it stands in, may be missing.
	bool Check(const CBracketedConstruction* outer, const CPreciseConstituent& constituent)
	{
		// Without constructions there is nothing to choose, so the content is checked once with
		// none of its own.
		if (!hasBracketedConstructions(constituent))
			return checkContent(outer, constituent, nullptr);

		CConstructionSet admitted;
		bool isAnyRefused = false;
		for (const CBracketedConstruction* const own : GetSelectedConstructions(constituent)) {
			if (fitsCapitals(constituent, *own) && checkContent(outer, constituent, own))
				admitted |= CConstructionSet::Of(own->GetNumber());
			else
				isAnyRefused = true;
		}
		if (admitted.IsEmpty())
			return false;
		// An entry is made only when the choice got smaller. If 3 passes and 7 is refused, the set
		// holds just 3; if both pass, nothing is noted.
		if (isAnyRefused)
			context.AdmittedConstructions[&constituent] = admitted;
		return true;
	}

private:
	CBracketCheckContext& context;

	static bool fitsCapitals(const CPreciseConstituent& brackets, const CBracketedConstruction& construction)
	{
		// The narrowing works on a copy, as only its answer matters here and the constituent has
		// to keep its grammar value.
		CGrammarValueSet value = brackets.GrammarValue;
		return NarrowByCapitalsInBrackets(*brackets.GetCoreArc(), {construction.GetCapitalization()}, value);
	}

	static bool canEmbed(const CBracketedConstruction& outer, const CPreciseConstituent& constituent,
	                     const CBracketedConstruction* own)
	{
		// A constituent without brackets counts as ordinary words, so the outer construction needs
		// at least one transition for these. With brackets, its number has to be among the
		// embedded models, unless it has no construction to compare.
		if (!constituent.IsBracketed)
			return outer.GetNormalLexemesTransitions().NextStates != 0;
		return own == nullptr || outer.GetEmbeddedModels().Contains(own->GetNumber());
	}

	bool checkContent(const CBracketedConstruction* outer, const CPreciseConstituent& constituent,
	                  const CBracketedConstruction* own)
	{
		// A constituent that isn't overt passes together with everything below it.
		if (!constituent.IsOvert())
			return true;
		if (outer != nullptr && !canEmbed(*outer, constituent, own))
			return false;
		return std::ranges::all_of(constituent.Children, [&](const CPreciseChildSlot& slot) {
			// Emergency children are not examined at all. For the others the slot decides which
			// construction they have to suit.
			return slot.IsEmergency() || Check(slot.GetSlot().IsOfInternalClass() ? own : outer, slot.Child());
		});
	}
};

} // namespace

bool CheckBracketedConstructions(CBracketCheckContext& context, const CPreciseConstituent& root)
{
	return CAdmittedConstructionsFinder(context).Check(nullptr, root);
}

// --- Whether an automaton accepts it

static bool liesInsideOfCore(const CPreciseConstituent& child, const CPreciseConstituent& brackets)
{
	// The child has to lie in the core as a whole; one that only overlaps it counts as outside.
	return child.IsOvert() && brackets.CoreBegin <= child.Begin && child.End <= brackets.CoreEnd;
}

namespace {

// Feeds the words, punctuators and inner brackets of a tree to a construction, in the order of the text.
class CBracketContentReader {
public:
	// Runs the automaton over the content with all reachable states at once, one bit for each. It
	// starts from the initial states, and the content is accepted if a final state is among those
	// left at the end.
	static bool Accepts(const CBracketedConstruction& construction, const CPreciseConstituent& brackets)
	{
		CBracketContentReader reader(construction, brackets.GetLogCoords());
		// Children beside the core are not content of these brackets, so they are left to the
		// caller.
		for (const CPreciseChildSlot& slot : brackets.Children) {
			if (liesInsideOfCore(slot.Child(), brackets) && !reader.readTree(slot.Child()))
				return false;
		}
		// A core reads the punctuators at its own beginning, so those at the end of the brackets
		// are still unread.
		reader.readPunctuatorsAt(brackets.CoreEnd);
		return (reader.states & construction.GetFinalStates()) != 0;
	}

private:
	const CBracketedConstruction& construction;
	const CLogCoordSystem& coords;
	TConstructionStates states;

	CBracketContentReader(const CBracketedConstruction& construction, const CLogCoordSystem& coords)
		: construction(construction), coords(coords), states(construction.GetInitialStates())
	{
	}

	// False as soon as no state is left.
	bool readTree(const CPreciseConstituent& root)
	{
		// Reads the overt children that begin before the core, then the core, then the rest. The
		// index is shared by both loops, so the second goes on with the child at which the first
		// stopped.
		int slot = 0;
		for (; slot < root.ChildCount(); ++slot) {
			const CPreciseConstituent& child = root.GetChild(slot);
			if (!child.IsOvert())
				continue;
			if (child.Begin >= root.CoreBegin)
				break;
			if (!readTree(child))
				return false;
		}
		readCore(root);
		for (; slot < root.ChildCount() && states != 0; ++slot) {
			const CPreciseConstituent& child = root.GetChild(slot);
			// Children within the core of inner brackets were consumed when these were read as a
			// single step. With a core from 10 to 20, a child at 12 is skipped and one at 20 is
			// read.
			const bool isReadWithCore = hasBracketedConstructions(root) && child.Begin < root.CoreEnd;
			if (child.IsOvert() && !isReadWithCore && !readTree(child))
				return false;
		}
		return states != 0;
	}

	void readCore(const CPreciseConstituent& constituent)
	{
		// Inner brackets and plain words each make one step, after the punctuators in front of
		// them. A coreless constituent, or a bracketed one without constructions, leaves the
		// states as they are.
		if (hasBracketedConstructions(constituent)) {
			readPunctuatorsAt(constituent.CoreBegin);
			readInnerBrackets(constituent);
		} else if (!constituent.IsBracketed && !constituent.IsCoreless()) {
			readPunctuatorsAt(constituent.CoreBegin);
			states = construction.StepForward(states, construction.GetNormalLexemesTransitions());
		}
	}

	void readInnerBrackets(const CPreciseConstituent& brackets)
	{
		// Each inner construction steps from the same states, and the results are united, because
		// the inner brackets may be any of those selected.
		TConstructionStates behind = 0;
		for (const CBracketedConstruction* const inner : GetSelectedConstructions(brackets)) {
			const TConstructionStates reached =
				construction.StepForward(states, construction.GetEmbeddedConstructionStates(inner->GetNumber()));
			// The recursive check is made only if it could add a state: with binary 0110 already
			// reached, a construction that leads to 0010 is not examined. If none is accepted, the
			// states become empty and the reading fails.
			if ((reached & ~behind) != 0 && Accepts(*inner, brackets))
				behind |= reached;
		}
		states = behind;
	}

	void readPunctuatorsAt(int position)
	{
		states =
			PassPunctuators(construction, states, coords.GetPosition(position).Punctuators, TReadingDirection::Forward);
	}
};

} // namespace

bool CheckBracketPatterns(const CPreciseConstituent& root)
{
	const bool hasPatterns = hasBracketedConstructions(root);
	const auto accepts = [&](const CBracketedConstruction* own) { return CBracketContentReader::Accepts(*own, root); };
	// One accepting construction is enough. Which one it was is not noted, unlike in the check of
	// admitted contents.
	if (hasPatterns && !std::ranges::any_of(GetSelectedConstructions(root), accepts))
		return false;
	return std::ranges::all_of(root.Children, [&](const CPreciseChildSlot& slot) {
		// Content of the core was read by Accepts, along with the brackets nested in it, so only
		// children outside need a check of their own.
		return (hasPatterns && liesInsideOfCore(slot.Child(), root)) || CheckBracketPatterns(slot.Child());
	});
}

// --- Candidates

static bool hasCoreBesideContent(const CPreciseConstituent& candidate, const CPreciseConstituent& brackets)
{
	const CGenericLexicalArc* const outer = brackets.GetCoreArc();
	const CGenericLexicalArc* const inner = candidate.GetCoreArc();
	// Touching the inside is still beside it. If the inside runs from 11 to 19, a word from 8 to
	// 11 passes and one from 10 to 12 doesn't. A candidate without a core arc can't pass here
	// unless the brackets have none either.
	return outer == nullptr ||
	       (inner != nullptr && (inner->End <= outer->InternalBegin || outer->InternalEnd <= inner->Begin));
}

bool CanStayOutsideBracketContent(const CPreciseConstituent& brackets, const CPreciseConstituent& candidate,
                                  CPreciseConstituentMap<bool>& memo)
{
	if (hasCoreBesideContent(candidate, brackets))
		return true;
	// The key is the candidate alone, so one memo must serve a single pair of brackets; answers
	// for others would be mixed up.
	if (const bool* const known = memo.Find(&candidate))
		return *known;

	// Every slot needs just one filler that fits, and the choice in one slot doesn't affect
	// another. A slot of the internal class passes unasked, whereas any other slot without fillers
	// fails.
	const auto hasFittingFiller = [&](const CPreciseChildSlot& slot) {
		return slot.GetSlot().IsOfInternalClass() ||
		       std::ranges::any_of(slot.Fillers(), [&](const CPreciseFillerLink& link) {
				   return CanStayOutsideBracketContent(brackets, *link.Child, memo);
			   });
	};
	// A candidate that isn't overt needs no compatibility with the brackets, but its children are
	// still asked.
	const bool isAdmitted = !candidate.IsOvert() || CheckBracketedParentCompatibility(*brackets.GenericConstituent,
	                                                                                  *candidate.GenericConstituent);
	// Fillers are searched only if the candidate itself is admitted. Refusals are remembered too,
	// so a shared constituent isn't searched again.
	return memo.Add(&candidate, isAdmitted && std::ranges::all_of(candidate.Children, hasFittingFiller));
}
