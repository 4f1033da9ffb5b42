/*
 * Calculates the stretch of text that a child may claim, so that no bracket is used by two
 * phrases. The parent's bounds are first cut back at the brackets of the direct neighbours, then
 * loosened for a tolerant check, and last widened to a form that depends only on which brackets
 * are shut out.
 */
#include "syntax/precise/ConstituentBounds.h"

#include "syntax/intermediate/IntermediateConstituent.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

CTextBounds getBoundsBetweenNeighbours(CTextBounds bounds, std::span<const CConstituentFragment* const> children,
                                       int index)
{
	// With a parent from 0 to 20, a bracketed previous child whose arc ends at 7 and a bracketed
	// next one whose arc begins at 15 leave 7 to 15.
	if (index > 0) {
		if (const CGenericConstituent& previous = children[index - 1]->GetRoughChild(); previous.IsBracketed())
			bounds.LeftBound = std::max(bounds.LeftBound, previous.GetFirstArc().End);
	}
	if (index + 1 < std::ssize(children)) {
		if (const CGenericConstituent& next = children[index + 1]->GetRoughChild(); next.IsBracketed())
			bounds.RightBound = std::min(bounds.RightBound, next.GetFirstArc().Begin);
	}
	return bounds;
}

// The widest bounds of the child that shut out every bracket which the given ones do.
CTextBounds widenBoundsUpToBrackets(CTextBounds given, const CConstituentFragment& child)
{
	const CGenericConstituent& rough = child.GetRoughChild();
	CTextBounds bounds = CTextBounds::Around(*rough.Graph, child.Begin, child.End);
	// Nothing is shut out here, so the widest bounds serve for all such cases.
	if (given.Contains(bounds))
		return bounds;

	const auto shutOut = [&](const CGenericConstituent& inside) {
		if (!inside.IsBracketed())
			return;
		const CGenericLexicalArc& brackets = inside.GetFirstArc();
		// A bracket lies at the child's edge only if the core inside it starts there. With
		// brackets that open at 3 and 7, given left bounds of 5 and 6 both come out as 4.
		if (inside.CoreBegin == child.Begin && brackets.Begin < given.LeftBound)
			bounds.LeftBound = std::max(bounds.LeftBound, brackets.Begin + 1);
		if (inside.CoreEnd == child.End && brackets.End > given.RightBound)
			bounds.RightBound = std::min(bounds.RightBound, brackets.End - 1);
	};
	shutOut(rough);
	for (const int id : rough.Descendants)
		shutOut(rough.Graph->GetConstituent(id));
	return bounds;
}

} // namespace

CTextBounds CTextBounds::Around(const CGenericConstituentsGraph& graph, int begin, int end)
{
	return {graph.LogCoords->GetBegin(begin), graph.LogCoords->GetEnd(end)};
}

bool KeepsBracketsWithin(const CGenericConstituent& rough, int begin, int end, CTextBounds bounds)
{
	if (!rough.IsBracketed())
		return true;
	const CGenericLexicalArc& brackets = rough.GetFirstArc();
	// A side on which the phrase goes beyond its core isn't checked, as the bracket then lies
	// inside the phrase.
	return (begin != rough.CoreBegin || brackets.Begin >= bounds.LeftBound) &&
	       (end != rough.CoreEnd || brackets.End <= bounds.RightBound);
}

CTextBounds CalculateConstituentBounds(CTextBounds parent, std::span<const CConstituentFragment* const> children,
                                       int index, TCheckMode mode)
{
	const CConstituentFragment& child = *children[index];
	CTextBounds bounds = getBoundsBetweenNeighbours(parent, children, index);
	// This has to come before the widening, which would otherwise shut the opening bracket out.
	// With a left bound of 7, brackets that begin at 6 and have their inside from 7 on lower it to
	// 6.
	if (mode == TCheckMode::Tolerant && child.GetRoughChild().IsBracketed()) {
		const CGenericLexicalArc& brackets = child.GetRoughChild().GetFirstArc();
		if (brackets.InternalBegin >= bounds.LeftBound)
			bounds.LeftBound = std::min(bounds.LeftBound, brackets.Begin);
	}
	return widenBoundsUpToBrackets(bounds, child);
}
