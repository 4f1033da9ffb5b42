/*
 * Turns hypotheses about left-out words into rated sets of templates. The constructor opens a row
 * of variants for each constituent at its first hypothesis, and rates each variant by hypothesis
 * and template together. GetNextTemplateSet then takes the generator's next pick, one variant from
 * each row, reduces it to distinct templates and works out a quality that includes the penalties
 * for size.
 */
#include "syntax/ellipsis/ElliptedConstituentHypothesesGenerator.h"

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/models/QualityCalculator.h"

CElliptedConstituentHypothesesGenerator::CElliptedConstituentHypothesesGenerator(
	std::span<const CElliptedConstituentHypothesis> hypotheses)
{
	CPreciseConstituentMap<std::size_t> groups;
	for (const CElliptedConstituentHypothesis& hypothesis : hypotheses) {
		if (!groups.contains(hypothesis.Constituent)) {
			// The map holds the index of the row about to be appended, so it must be set before
			// emplace_back.
			groups.Add(hypothesis.Constituent, generator.Variants.size());
			generator.Variants.emplace_back();
		}
		const CEllipsisTemplate& owner = hypothesis.Item->GetTemplate();
		const CQuality ofTemplate =
			hypothesis.Constituent->GetQualityCalculator().ObjectQualities().GetEllipsisTemplateQuality(owner);
		generator.Variants[groups[hypothesis.Constituent]].push_back({&owner, hypothesis.Quality + ofTemplate});
	}
}

bool CElliptedConstituentHypothesesGenerator::GetNextTemplateSet(CTemplates& templates, CQuality& quality)
{
	templates.clear();
	CArray<CRatedTemplate> set;
	if (!generator.GetNextSet(set))
		return false;
	for (const CRatedTemplate& chosen : set)
		AddOnce(templates, chosen.Template);
	quality = CalculateHypothesisSetQuality(set, static_cast<int>(templates.size()));
	return true;
}

// Each further hypothesis, and each further template, costs more than the one before.
CQuality CElliptedConstituentHypothesesGenerator::CalculateHypothesisSetQuality(std::span<const CRatedTemplate> set,
                                                                                int templateCount)
{
	constexpr CQuality PenaltyForPair = CQuality::FromReal(-0.1);
	const auto pairsOf = [](int count) { return count * (count - 1) / 2; };
	// Three hypotheses from two templates make 3 + 1 pairs and cost 0.4; a single hypothesis costs
	// nothing.
	CQuality quality = PenaltyForPair * (pairsOf(static_cast<int>(set.size())) + pairsOf(templateCount));
	for (const CRatedTemplate& chosen : set)
		quality += chosen.Quality;
	return quality;
}
