/*
 * Rates single collocations and the translations made up of them. A collocation is rated from the
 * logarithm of its frequency and from how specific its item and the parent item are, then weighted
 * by its source. Sums over several collocations include a base cost and stop at zero. A
 * translation starts from such a sum, takes adjustments for crossing between classes, terms and
 * words, and in some cases is held to a lower bound.
 */
#include "syntax/models/QualityCalculator.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/expressions/CollocationSource.h"
#include "syntax/models/CollocationCost.h"

#include <cmath>

namespace {

// The items of a collocation that stand in certain slots.
struct CLinkedItems {
	int Count = 0;
	std::int64_t FewestWords = std::numeric_limits<std::int64_t>::max(); // that one of them stands for

	// Walks the whole item tree: an item without a slot restriction is not counted itself, but its
	// children are still visited.
	void Add(const CSemanticDictionary& dictionary, const CCollocationItem& item)
	{
		if (item.HasSlotRestriction()) {
			// Each class counts as at least one word, and so does an item without classes, so
			// FewestWords never drops below 1 and can be divided by. Two classes with 0 and 5
			// lexical children give 1 + 5 = 6.
			std::int64_t words = 0;
			for (const std::int32_t number : item.GetClasses())
				words += std::max(dictionary.GetClass(number)->GetLexicalChildrenCount(), 1);
			FewestWords = std::min(FewestWords, std::max<std::int64_t>(words, 1));
			++Count;
		}
		for (const CCollocationItem& child : item.GetChildren())
			Add(dictionary, child);
	}
};

// How little it is a matter of chance that a word fits an item: the rarer its most common class, the less.
CQuality rateItemSpecificity(const CQualityCalculator& calculator, const CCollocationItem& item)
{
	constexpr CQuality OfWords(724), OfSemanticClasses(362); // where nothing was counted
	const CItemRestriction<std::int32_t> classes = item.GetClasses();
	if (classes.Count() == 0)
		return CQuality();
	const CFrequencyStatistics& frequencies = calculator.Statistics().Frequencies;
	const auto rate = [&](const CSemanticClass& semanticClass) {
		if (!frequencies.HasClassFrequencies())
			return semanticClass.IsLexical() ? OfWords : OfSemanticClasses;
		const bool isOfUser = semanticClass.IsUserClass() && calculator.Dictionary().UserDictionary().IsAttached();
		return (isOfUser ? calculator.Parameters().UserClassBonus : CQuality()) -
		       frequencies.GetClassQuality(semanticClass);
	};
	CQuality least = UnsetQuality;
	for (const std::int32_t number : classes)
		least = std::min(least, rate(*calculator.Dictionary().GetClass(number)));
	// Stops at zero, since a negative rating would make the product in CalculateCollocationQuality
	// eat into the statistics that it is added to.
	return std::max(least, CQuality());
}

// A collocation without a source counts as it is.
CQuality getCollocationSourceWeight(const CSemanticDictionary& dictionary, const CCollocation& collocation,
                                    TCollocationUse use)
{
	const int number = collocation.GetSource();
	if (number == CCollocation::NoSource || number >= dictionary.CollocationSources().Count())
		return QualityUnit;
	const CCollocationSource& source = *dictionary.CollocationSources()[number];
	return CQuality(use == TCollocationUse::Synthesis ? source.GetSynthesisWeight() : source.GetAnalysisWeight());
}

// The cost is added once, however many items there are. An item brings its own rating and ten
// times that as a bonus, up to highestBonus: with a limit of 50, an item of 3 adds 3 + 30 = 33 and
// an item of 8 adds 8 + 50 = 58.
CQuality rateTranslatedCollocation(const CQualityParameters& parameters, std::span<const CQuality> items)
{
	if (items.empty())
		return CQuality();
	const CQuality highestBonus = parameters.CollocationQuality * parameters.SynthesisCollocationBonus;
	CQuality sum = parameters.CollocationQuality * CollocationCost;
	for (const CQuality item : items)
		sum += item + std::min(10 * item, highestBonus);
	return std::max(sum, CQuality());
}

// A term becomes the bare class that it means, though a term is offered for that class too.
bool passesOverTerm(const CTranslationVariant& translation)
{
	using enum CTranslationVariant::TType;
	return translation.SourceType == Term && translation.TargetType == Class &&
	       translation.SourceItem->GetCollocation().GetClass() == translation.TargetClass->GetNumber() &&
	       std::ranges::any_of(translation.TargetClass->GetTerms(), &CCollocation::IsTranslationOfClass);
}

// Goes down through the representatives, which must not form a cycle. A lexical class ends its
// branch, whether it counts as a word or not.
bool hasRepresentingWord(const CSemanticClass& semanticClass)
{
	return std::ranges::any_of(semanticClass.GetRepresentatives(), [&](std::int32_t number) {
		const CSemanticClass& below = *CSemanticDictionary::Of(&semanticClass).GetClass(number);
		return below.IsLexical() ? below.GetType() == CSemanticClass::TType::Lexical : hasRepresentingWord(below);
	});
}

// A class becomes one of its terms, though a single word would do.
bool passesOverWord(const CTranslationVariant& translation)
{
	if (translation.SourceType != CTranslationVariant::TType::Class || !translation.IsTermOfSourceClass ||
	    translation.IsSourceClassComplexIdiom)
		return false;
	// Climbs only while each class allows translation via its parent; a word found at any step
	// settles it.
	for (const CSemanticClass* top = translation.SourceClass; top != nullptr;
	     top = top->IsTranslationViaParentAllowed() ? top->GetParent() : nullptr) {
		if (hasRepresentingWord(*top))
			return true;
	}
	return translation.SourceClass->IsRepresentative();
}

} // namespace

CQuality CQualityCalculator::CalculateCollocationStatisticsQuality(const CCollocationItem& item) const
{
	constexpr double FrequencyOfOneOrder = 32768;
	const CCollocation& collocation = item.GetCollocation();
	if (collocation.GetKind() == CCollocation::TKind::Idiom)
		return CQuality();
	CLinkedItems linked;
	linked.Add(Dictionary(), collocation.GetRootItem());
	if (linked.Count == 0)
		return CQuality();

	// Both frequencies are kept at 1 or more, so that the division and the logarithm are defined.
	// A frequency of 262144, at least 4 words and a usual frequency of 2 give 262144 / 4 / 2 =
	// 32768, which is one order; with two linked items the result is 0.5, if the bounds allow it.
	const double frequency =
		std::max(statistics.Frequencies.GetCollocationFrequency(collocation) / linked.FewestWords, 1.0);
	const double usual = std::max(parameters.ZeroQualityFrequency, CQuality(1)).ToReal();
	const double orders = std::log(frequency / usual) / std::log(FrequencyOfOneOrder);
	const double bounded = std::max(std::min(orders, parameters.MaxCollocationQuality.ToReal()),
	                                parameters.MinCollocationQuality.ToReal());
	return CQuality::FromReal(bounded / linked.Count);
}

CQuality CQualityCalculator::CalculateCollocationQuality(const CCollocationItem& item, TCollocationUse use) const
{
	const CCollocationItem* const parent = item.GetParent();
	CQuality above = parent != nullptr ? rateItemSpecificity(*this, *parent) : CQuality();
	// An item without a parent can still be rated through its own slot restriction. With neither,
	// the statistics are not looked at.
	if (item.HasSlotRestriction())
		above = std::max(above, parameters.CollocationRootItemWithSlotCoeff);
	if (above <= CQuality())
		return CQuality();

	const CQuality value = parameters.StatCollocationQualityCoeff * CalculateCollocationStatisticsQuality(item) +
	                       rateItemSpecificity(*this, item) * above * parameters.BaseCollocationQualityCoeff;
	const CQuality weight = getCollocationSourceWeight(Dictionary(), item.GetCollocation(), use);
	return Switches().Weigh(weight * std::max(value, CQuality()) * parameters.CollocationQuality);
}

CQuality CQualityCalculator::CalculateCollocationsSumQuality(int count, std::span<const CQuality> qualities) const
{
	if (count == 0)
		return CQuality();
	// The cost follows count, not the number of qualities: a count of 3 with 2 qualities costs
	// three times.
	CQuality sum = count * (parameters.CollocationQuality * CollocationCost);
	for (const CQuality quality : qualities)
		sum += quality;
	return std::max(sum, CQuality());
}

CQuality CQualityCalculator::CalculateTranslationQuality(const CTranslationVariant& translation,
                                                         std::span<const CQuality> collocationItems) const
{
	using enum CTranslationVariant::TType;
	CQuality quality = rateTranslatedCollocation(parameters, collocationItems);
	if (passesOverTerm(translation))
		quality += parameters.TermClassCrossTranslationPenalty;
	if (passesOverWord(translation))
		quality += parameters.ClasstermCrossTranslationPenalty;
	if (translation.IsDictionaryTranslation)
		quality += parameters.UserTranslationBonus;
	// The lower bound comes last, so that penalties cannot push a translation under it. A
	// non-lexical source class or an idiom as target gets no such bound.
	const bool isOfWords = translation.SourceType != Class || translation.SourceClass->IsLexical();
	return isOfWords && translation.TargetType != Idiom ? std::max(quality, parameters.MinTranslationQuality) : quality;
}
