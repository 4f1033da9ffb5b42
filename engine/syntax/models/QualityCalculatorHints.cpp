/*
 * Rates how far an analysis agrees with hints held by the current engine context and with a
 * parallel text. The hints are sets and maps of class numbers and slots, kept partly for the
 * context as a whole and partly by language, and a hit earns one fixed bonus however many entries
 * match. The support that an alignment reports is scaled by the same two factors, and where both
 * sources speak the larger one counts, not their sum.
 */
#include "syntax/models/QualityCalculator.h"

#include "context/EngineContext.h"
#include "syntax/models/ParallelAnalysisContext.h"

namespace {

CQuality getHintBonus(const CQualityCalculator& calculator)
{
	return GetCurrentEngineContext().Hints.Weight * calculator.Parameters().ParallelAnalysisBonus;
}

// Uses the same factors as the bonus for a hint, so that std::max can compare the two: a support
// of 0.5 comes to half of that bonus.
CQuality weighAlignmentSupport(const CQualityCalculator& calculator, CQuality support)
{
	return support * calculator.Parameters().ParallelAnalysisBonus * GetCurrentEngineContext().Hints.Weight;
}

// Hints from another language speak of classes that all languages have.
std::int32_t getHintedNumber(const CSemanticClass& semanticClass) { return semanticClass.GetLinkedClass().GetNumber(); }

// Choices are looked up by the classes' own numbers, not by those of the linked classes, and with
// no surface slot. What is stored in ChosenPairs, ChosenSurfaceSlots or ChosenParadigms must be
// keyed the same way, or it is not found.
CLinkHintKey getChosenPairKey(const CSemanticClass& parent, std::uint16_t semanticSlot, const CSemanticClass& child)
{
	return {parent.GetNumber(), child.GetNumber(), UndefinedSurfaceSlot, semanticSlot};
}

// Stops at the first variant pair that matches; with an empty set on either side the answer is
// false.
template <class TIsHinted>
bool hasHintedPair(const CVariantSet& parent, const CVariantSet& child, TIsHinted isHinted)
{
	const CLexicalVariantList children = child.Collect();
	for (const CLexicalVariant& first : parent.Collect()) {
		for (const CLexicalVariant& second : children) {
			if (isHinted(*first.Class, *second.Class))
				return true;
		}
	}
	return false;
}

} // namespace

CQuality CQualityCalculator::CalculateParallelClassBonus(const CVariantSet& variants) const
{
	const CEngineContext& context = GetCurrentEngineContext();
	const CObjectHints& common = context.Hints.Objects;
	const CObjectHints& own = context.GetObjectHints(GetLanguage());
	if (common.empty() && own.empty())
		return CQuality();
	for (const CLexicalVariant& variant : variants.Collect()) {
		const std::int32_t number = getHintedNumber(*variant.Class);
		if (common.contains(number) || own.contains(number))
			return getHintBonus(*this);
	}
	return CQuality();
}

CQuality CQualityCalculator::CalculateParallelTextQuality(const CParallelAnalysisContext* alignment,
                                                          const CVariantSet& variants) const
{
	const CQuality classBonus = CalculateParallelClassBonus(variants);
	if (alignment == nullptr)
		return classBonus;
	// Starts from zero, so a support below zero is not taken over. The alignment is asked by the
	// variant's own class number, whereas the class hints go by the linked class.
	CQuality support;
	for (const CLexicalVariant& variant : variants.Collect())
		support = std::max(support, alignment->GetLexicalSupport(variant.Class->GetNumber(), variants.GetSpan()));
	return std::max(classBonus, weighAlignmentSupport(*this, support));
}

CQuality CQualityCalculator::CalculateParallelLinkBonus(const CParallelAnalysisContext* alignment,
                                                        const CVariantSet& parent, const CVariantSet& child,
                                                        std::uint16_t surfaceSlot, std::uint16_t semanticSlot) const
{
	const CQuality aligned = alignment != nullptr
	                             ? weighAlignmentSupport(*this, alignment->GetLinkSupport(parent, child, semanticSlot))
	                             : CQuality();
	const CPairHints& links = GetCurrentEngineContext().GetPairHints(GetLanguage());
	const auto isHinted = [&](const CSemanticClass& parentClass, const CSemanticClass& childClass) {
		const std::int32_t first = getHintedNumber(parentClass), second = getHintedNumber(childClass);
		// A hint may leave one slot open: it matches with both slots equal, with the surface slot
		// undefined or with the semantic slot undefined.
		return links.contains({first, second, surfaceSlot, semanticSlot}) ||
		       links.contains({first, second, UndefinedSurfaceSlot, semanticSlot}) ||
		       links.contains({first, second, surfaceSlot, UndefinedSemanticSlot});
	};
	return !links.empty() && hasHintedPair(parent, child, isHinted) ? std::max(getHintBonus(*this), aligned) : aligned;
}

CQuality CQualityCalculator::CalculateParallelPairBonus(const CSemanticClass& parent, std::uint16_t semanticSlot,
                                                        const CSemanticClass& child) const
{
	return CalculateParallelPairBonus(CVariantSet(parent), semanticSlot, CVariantSet(child));
}

CQuality CQualityCalculator::CalculateParallelPairBonus(const CVariantSet& parent, std::uint16_t semanticSlot,
                                                        const CVariantSet& child) const
{
	const CPairHints& pairs = GetCurrentEngineContext().Hints.ChosenPairs;
	const auto isChosen = [&](const CSemanticClass& parentClass, const CSemanticClass& childClass) {
		return pairs.contains(getChosenPairKey(parentClass, semanticSlot, childClass));
	};
	return !pairs.empty() && hasHintedPair(parent, child, isChosen) ? getHintBonus(*this) : CQuality();
}

CQuality CQualityCalculator::CalculateParallelPairBonus(const CSemanticClass& parent, std::uint16_t semanticSlot,
                                                        const CSemanticClass& child, TEarlierChoice choice,
                                                        std::uint16_t chosen) const
{
	const CCommonHints& hints = GetCurrentEngineContext().Hints;
	const CPairHints& choices =
		choice == TEarlierChoice::SurfaceSlot ? hints.ChosenSurfaceSlots : hints.ChosenParadigms;
	// The key only finds the earlier decision; the bonus is due if the stored value also equals
	// chosen. With 3 stored, 3 earns the bonus and 4 earns nothing.
	const auto earlier = choices.find(getChosenPairKey(parent, semanticSlot, child));
	return earlier != choices.end() && earlier->second == chosen ? getHintBonus(*this) : CQuality();
}
