/*
 * Answers which punctuators stand at a logical position, as seen by a constituent with given
 * bounds. Most answers join a mask stored for the position with what bracket arcs that begin or
 * end there contribute, provided they reach far enough. The separator queries go back to the
 * lexical structure and collect punctuators from its arcs on one side of a node. Nothing here
 * changes the coordinate system.
 */
#include "syntax/rough/LogCoordSystem.h"

#include "dictionary/forms/Punctuator.h"

static bool isAmong(const CBracketPunctuators& arc, CLogCoordSystem::TBrackets which)
{
	using enum CLogCoordSystem::TBrackets;
	// None equals neither kind, so no arc passes for it and only the position's stored punctuators
	// remain in the callers' results.
	return which == All || which == (arc.IsIgnorable ? Ignorable : NotIgnorable);
}

std::uint32_t CLogCoordSystem::getAbsorbedByOpening(int position, int rightBound, TBrackets which) const
{
	std::uint32_t punctuators = 0;
	for (const CBracketPunctuators* arc : brackets.GetOutgoing(position)) {
		// Brackets count only if they enclose the stretch up to the bound: with a right bound of
		// 6, an arc from 2 to 5 is left out, while those from 2 to 6 and 2 to 8 count.
		if (arc->End >= rightBound && isAmong(*arc, which))
			punctuators |= arc->Construction->GetLeftAbsorbedPunctuators();
	}
	return punctuators;
}

std::uint32_t CLogCoordSystem::getAbsorbedByClosing(int position, int leftBound, TBrackets which) const
{
	std::uint32_t punctuators = 0;
	for (const CBracketPunctuators* arc : brackets.GetIncoming(position)) {
		// The mirror case: an arc that ends here must begin at the left bound or before it.
		if (arc->Begin <= leftBound && isAmong(*arc, which))
			punctuators |= arc->Construction->GetRightAbsorbedPunctuators();
	}
	return punctuators;
}

std::uint32_t CLogCoordSystem::getLeftBrackets(int position, int rightBound) const
{
	std::uint32_t punctuators = 0;
	for (const CBracketPunctuators* arc : brackets.GetOutgoing(position)) {
		// These are the brackets' own punctuators, not the ones they absorb, and arcs that are not
		// ignorable are passed over.
		if (arc->End >= rightBound && arc->IsIgnorable)
			punctuators |= GetPunctuatorSet(arc->Construction->GetLeftBracket());
	}
	return punctuators;
}

std::uint32_t CLogCoordSystem::getRightBrackets(int position, int leftBound) const
{
	std::uint32_t punctuators = 0;
	for (const CBracketPunctuators* arc : brackets.GetIncoming(position)) {
		if (arc->Begin <= leftBound && arc->IsIgnorable)
			punctuators |= GetPunctuatorSet(arc->Construction->GetRightBracket());
	}
	return punctuators;
}

std::uint32_t CLogCoordSystem::GetPunctuatorMask(int position, int leftBound, int rightBound, TBrackets which) const
{
	// Looks both ways, so brackets that open here and brackets that close here both contribute,
	// each measured against its own bound.
	return positions[position].Punctuators | getAbsorbedByOpening(position, rightBound, which) |
	       getAbsorbedByClosing(position, leftBound, which);
}

std::uint32_t CLogCoordSystem::GetOpeningPunctuators(int position, int rightBound, TBrackets which) const
{
	// Starts from the side punctuators, not from all that stand here, and asks only the brackets
	// that open at the position.
	return positions[position].SidePunctuators | getAbsorbedByOpening(position, rightBound, which);
}

std::uint32_t CLogCoordSystem::GetClosingPunctuators(int position, int leftBound, TBrackets which) const
{
	return positions[position].SidePunctuators | getAbsorbedByClosing(position, leftBound, which);
}

std::uint32_t CLogCoordSystem::GetBracketPunctuatorKinds(int position, int leftBound, int rightBound) const
{
	// getWrittenTogether first drops what does not stand at the position, then adds what comes
	// together with the rest. With bits 1001 asked for, 0011 present and a combination 0011, the
	// cut leaves 0001 and the closure gives 0011.
	return getWrittenTogether(position, positions[position].IgnorablePunctuators |
	                                        getLeftBrackets(position, rightBound) |
	                                        getRightBrackets(position, leftBound));
}

std::uint32_t CLogCoordSystem::GetOpeningBracketPunctuators(int position, int rightBound) const
{
	return getWrittenTogether(position, getLeftBrackets(position, rightBound));
}

std::uint32_t CLogCoordSystem::GetClosingBracketPunctuators(int position, int leftBound) const
{
	return getWrittenTogether(position, getRightBrackets(position, leftBound));
}

void CLogCoordSystem::GetIgnorableBracketArcs(int position, CArray<const CBracketPunctuators*>& arcs) const
{
	// Whatever the caller left in the array is dropped, so one array can serve many calls.
	arcs.clear();
	std::ranges::copy_if(brackets.GetOutgoing(position), std::back_inserter(arcs), &CBracketPunctuators::IsIgnorable);
}

static std::uint32_t getSeparatorPunctuators(const CGenericLexicalStructure& structure, int begin, int end)
{
	std::uint32_t punctuators = 0;
	for (int node = begin; node < end; ++node) {
		for (const CGenericLexicalArc* arc : structure.GetOutgoing(node)) {
			// An arc must lie wholly inside the stretch, and an empty stretch gives 0.
			if (arc->End <= end && PunctuatorSegmentTypes.Contains(arc->Type))
				punctuators |= arc->Punctuators;
		}
	}
	return punctuators;
}

std::uint32_t CLogCoordSystem::GetSeparatorPunctuatorsBefore(const CGenericLexicalStructure& structure, int node) const
{
	// A node in no gap has position -1 and gets 0. Otherwise the node splits its gap: with a gap
	// from 10 to 14 and node 12, this looks at 10 to 12 and the method below at 12 to 14. An arc
	// from 11 to 13 counts in neither.
	const int position = FindPosition(node);
	return position >= 0 ? getSeparatorPunctuators(structure, positions[position].Begin, node) : 0;
}

std::uint32_t CLogCoordSystem::GetSeparatorPunctuatorsAfter(const CGenericLexicalStructure& structure, int node) const
{
	const int position = FindPosition(node);
	return position >= 0 ? getSeparatorPunctuators(structure, node, positions[position].End) : 0;
}
