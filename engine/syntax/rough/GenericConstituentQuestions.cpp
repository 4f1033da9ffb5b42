// What later stages ask of a rough constituent once they know where it lies.

#include "syntax/rough/ConjunctPossibility.h"

// Grammar values are kept by interval, so all extents that fall into the same four intervals share
// one answer, which is worked out at the first request and then taken from GrammarValueMap.
CGrammarValueSet CGenericConstituent::GetGrammarValueForExtent(int begin, int end, std::optional<int> leftConjunctEdge,
                                                               std::optional<int> rightConjunctEdge) const
{
	// The edge of a conjunct counts if the position where this constituent ends on that side has
	// flags; otherwise the conjunct is ignored.
	const bool hasLeftConjunct = leftConjunctEdge && PositionFlags[begin] != 0;
	const bool hasRightConjunct = rightConjunctEdge && PositionFlags[end] != 0;
	constexpr int noInterval = -1;
	// Intervals are looked up by the distance from the limit outwards: with LeftLimit 5 and begin
	// 3 the distance is 2.
	const int left = LeftGrammarValues.FindInterval(LeftLimit - begin);
	const int right = RightGrammarValues.FindInterval(end - RightLimit);
	const int leftConjunct =
		hasLeftConjunct ? LeftConjunctGrammarValues.FindInterval(LeftLimit - *leftConjunctEdge) : noInterval;
	const int rightConjunct =
		hasRightConjunct ? RightConjunctGrammarValues.FindInterval(*rightConjunctEdge - RightLimit) : noInterval;

	// Each interval takes 16 bits. Left 2 and right 0 without conjuncts give 0002 FFFF 0000 FFFF,
	// since -1 turns into FFFF; a real interval must therefore stay below that number.
	std::uint64_t key = 0;
	for (const int interval : {left, leftConjunct, right, rightConjunct})
		key = key << 16 | static_cast<std::uint16_t>(interval);
	if (const auto known = GrammarValueMap.find(key); known != GrammarValueMap.end())
		return known->second;

	CGrammarValueSet value = LeftGrammarValues.Intervals()[left].GrammarValue;
	value.Unite(RightGrammarValues.Intervals()[right].GrammarValue);
	if (hasLeftConjunct)
		AddValuesOfConjunct<TCoreSide::Left>(*this, begin, *leftConjunctEdge, value);
	if (hasRightConjunct)
		AddValuesOfConjunct<TCoreSide::Right>(*this, end, *rightConjunctEdge, value);
	Model->FilterGrammarValueByParadigm(value);
	GrammarValueMap.emplace(key, value);
	return value;
}

// The distance runs between the facing edges of the two cores, whichever comes first, and is 0 if
// they touch or overlap.
int CGenericConstituent::GetWordDistance(const CGenericConstituent& other) const
{
	const auto wordsBetween = [this](int from, int to) {
		return Graph->LogCoords->GetPosition(to).Ordinal - Graph->LogCoords->GetPosition(from).Ordinal;
	};
	if (CoreBegin >= other.CoreEnd)
		return wordsBetween(other.CoreEnd, CoreBegin);
	return other.CoreBegin >= CoreEnd ? wordsBetween(CoreEnd, other.CoreBegin) : 0;
}

CUnicodeString CGenericConstituent::GetDebugName() const
{
	CUnicodeString name;
	if (!HasCore())
		((name += u"new(") += UnicodeStr(CoreBegin)) += u") ";
	name += Model->GetDebugName();
	if (IsFilteredOut() && !Model->IsImpossible())
		name += u"(filtered)";
	return name;
}
