/*
 * Keeps, by position, how well a constituent's core accounts for the punctuators at its edges, and
 * prices those that may be ignored.
 */
#include "syntax/intermediate/PositionTables.h"

#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

static void addPunctuationOfCore(const CGenericConstituent& constituent, int position, std::uint32_t ofWord,
                                 CPositionQualities& qualities)
{
	const CLogCoordPosition& gap = constituent.Graph->LogCoords->GetPosition(position);
	// An omitted core has no word to account for anything, so both of its edges take what the
	// ellipsis allows at its begin.
	const std::uint32_t accounted = constituent.HasCore() ? ofWord : constituent.GetEllipsisPunctuationAtBegin();
	RaiseQualitiesWhereMaskMeets(qualities, gap.Groups, accounted & gap.Punctuators, CQuality());
}

void AddCoreBeginPunctuation(const CGenericConstituent& constituent, CPositionQualities& qualities)
{
	addPunctuationOfCore(constituent, constituent.CoreBegin, constituent.BeginPunctuation, qualities);
}

void AddCoreEndPunctuation(const CGenericConstituent& constituent, CPositionQualities& qualities)
{
	addPunctuationOfCore(constituent, constituent.CoreEnd, constituent.EndPunctuation, qualities);
}

void CPathPunctuation::Initialize(const CGenericConstituent& constituent)
{
	// Right(p) is stored where Left(p + 1) would be, hence the one entry more. With a core at 5,
	// Left uses the entries up to 5 and Right those from 6.
	entries.Assign(constituent.MinBegin, constituent.MaxEnd + 1);
	AddCoreBeginPunctuation(constituent, Left(constituent.CoreBegin));
	AddCoreEndPunctuation(constituent, Right(constituent.CoreEnd));
	if (constituent.IsBracketed())
		Right(constituent.CoreBegin) = Left(constituent.CoreBegin);
}

CQuality RateIgnorablePunctuators(const CQualityCalculator& calculator, const CLogCoordPosition& gap, int group)
{
	const std::uint32_t ignorable = gap.Groups[group] & gap.IgnorablePunctuators;
	if (ignorable == 0)
		return ImpossibleQuality;
	const CQualityParameters& penalties = calculator.Parameters();
	// One common punctuator is enough to avoid the second penalty: ignorable bits 110 with rare
	// bits 010 leave 100, so the group is not rare.
	const bool isRare = (ignorable & ~gap.RarePunctuators) == 0;
	return penalties.ExtraIgnorablePunctuatorPenalty + (isRare ? penalties.SuspiciousPunctuatorPenalty : CQuality());
}
