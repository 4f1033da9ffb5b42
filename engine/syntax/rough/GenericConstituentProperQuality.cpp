// How good a rough constituent is by itself, without any children.

#include "context/EngineContext.h"
#include "foundation/Constants.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/TextMarkupChecker.h"

namespace {

// Of the best separator from one node to another one.
CQuality GetSeparatorArcQuality(const CGenericLexicalStructure& words, int from, int to)
{
	// A bracket arc whose outer and inner edges coincide has no separator there. The default
	// quality then leaves the sum as it is, whereas the search below would answer
	// ImpossibleQuality for want of an arc.
	if (from == to)
		return {};
	CQuality best = ImpossibleQuality;
	for (const CGenericLexicalArc* arc : words.GetOutgoing(from)) {
		if (arc->End == to && PunctuatorSegmentTypes.Contains(arc->Type))
			best = std::max(best, arc->NGrammQuality);
	}
	return best;
}

// As in "example.com". The number of an item in a list needs no blank behind it.
bool followsFullStopWithoutBlank(const CGenericConstituent& sentence)
{
	// These are the arcs that end where the sentence begins. One full stop among them is needed,
	// and a single blank or enumeration arc makes the answer false.
	const auto& before = sentence.Graph->GenericLexicalStructure.GetIncoming(sentence.GetFirstArc().Begin);
	const auto isFullStop = [](const CGenericLexicalArc* arc) { return arc->Text == u"."; };
	const auto setsApart = [](const CGenericLexicalArc* arc) {
		return arc->Type == SembraEngine::LWT_Space || arc->Lemma == LexicalClassEnumeration;
	};
	return std::ranges::any_of(before, isFullStop) && std::ranges::none_of(before, setsApart);
}

CQuality rateCoreInBrackets(const CGenericConstituent& brackets)
{
	const CQualityParameters& parameters = brackets.Graph->QualityCalculator.Parameters();
	const CGenericLexicalStructure& words = brackets.Graph->GenericLexicalStructure;
	const CGenericLexicalArc& arc = brackets.GetFirstArc();

	CQuality bestClass = ImpossibleQuality;
	for (const int index : brackets.LexicalClasses)
		bestClass = std::max(bestClass, brackets.Model->GetLexicalVariantQuality(index, brackets.ParadigmRow).Total);

	// Separators lie between the outer and the inner edges of the arc, one pair on each side. If
	// no lexical class is left, bestClass is still ImpossibleQuality and enters the sum as such.
	CQuality quality = parameters.BracketedConstituentQuality + bestClass + arc.GetBestConstructionQuality() +
	                   GetSeparatorArcQuality(words, arc.Begin, arc.InternalBegin) +
	                   GetSeparatorArcQuality(words, arc.InternalEnd, arc.End);
	// At position 0 nothing stands before the sentence, so there is no full stop to look for.
	if (brackets.IsSentence && brackets.CoreBegin > 0 && followsFullStopWithoutBlank(brackets))
		quality += parameters.PreferredPunctuatorAbsencePenalty;
	return quality;
}

CQuality rateCoreWord(const CGenericConstituent& word)
{
	const CQualityCalculator& calculator = word.Graph->QualityCalculator;
	const CGenericLexicalArc& arc = word.GetFirstArc();
	CQuality quality;
	if (DictionaryWordTypes.Contains(arc.Type)) {
		quality += calculator.CalculateParallelTextQuality(word.Graph->ParallelContext,
		                                                   {*word.Model, word.LexicalClasses, word.ParadigmRow});
	}
	// A core from position 4 to 7 has 7 - 4 - 1 = 2 inner gaps and gets the bonus twice; a core of
	// one gap between positions gets none.
	const int innerGaps = word.CoreEnd - word.CoreBegin - 1;
	if (innerGaps > 0 && !arc.IsCompositeFallback && !word.Model->HasOnlySpecialLexemes())
		quality += innerGaps * calculator.Parameters().MultiwordCoreLengthBonus;
	return quality;
}

CQuality getProperNameBonus(const CGenericModel& model)
{
	CQuality best;
	// rest &= rest - 1 clears the lowest set bit, so the mask 1010 visits arcs 1 and 3 and stops.
	// The maximum starts from the default quality, so a worse arc can't lower the result.
	for (std::uint32_t rest = model.ActiveArcs; rest != 0; rest &= rest - 1)
		best = std::max(best, model.Arcs[std::countr_zero(rest)]->ContextProperNameQuality);
	return best;
}

} // namespace

CQuality CGenericConstituent::CalculateProperQuality() const
{
	// ImpossibleQuality doubles as the mark for "not calculated yet". Once another value is
	// stored, later changes to the classes or to LexicalQuality don't show in the answer.
	if (ProperQuality != ImpossibleQuality)
		return ProperQuality;

	CQuality quality = LexicalQuality;
	if (HasCore())
		quality += (IsBracketed() ? rateCoreInBrackets(*this) : rateCoreWord(*this)) + getProperNameBonus(*Model);
	else
		quality += Graph->QualityCalculator.Parameters().CorelessConstituentQuality;

	// Classes that contradict the markup make the constituent worse by FailureQuality but don't
	// remove it.
	const auto markup = CTextMarkupChecker::Current();
	if (!markup.CheckLexicalClasses(*this, LexicalClasses))
		quality += FailureQuality;
	return ProperQuality = quality;
}
