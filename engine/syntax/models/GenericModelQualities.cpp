// How likely the classes and lexemes of a model are, and what it costs to lose some of them or some of its forms.

#include "dictionary/words/Lexeme.h"
#include "syntax/models/GenericModel.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericLexicalArc.h"

// --- Capitals

static CWordCaseTypes caseTypesOfModel(const CGenericModel& model)
{
	// A model without a core has no first arc to ask, so it counts as having no capitals of any
	// kind.
	return model.HasCore() ? model.Arcs[0]->CaseTypes : CWordCaseTypes();
}

static bool modelBeginsWithCapital(const CGenericModel& model)
{
	using namespace Morphology;
	return caseTypesOfModel(model).ContainsAny({WCT_Proper, WCT_Upper, WCT_ProperAndOccasionalProper});
}

TSentencePosition ClassifyCapitalizationMatch(const CGenericModel& model, CTextCapitalizations place)
{
	using namespace SembraEngine;
	if (model.DerivedKey != 0)
		return TSentencePosition::NoText;
	if (model.Family->FirstArcKind6 || model.HasEllipsisItems())
		return TSentencePosition::Plain;
	// The stricter match is tried first, because a place in all capitals also passes the next
	// test. A word that is merely proper comes out there as FirstCapital.
	if (caseTypesOfModel(model).Contains(Morphology::WCT_Upper) && place.Contains(TC_AllCaps))
		return TSentencePosition::AllCapitals;
	if (modelBeginsWithCapital(model) && place.ContainsAny({TC_FirstCap, TC_AllFirstCap, TC_AllCaps}))
		return TSentencePosition::FirstCapital;
	return TSentencePosition::Plain;
}

// A place that would explain capitals says nothing about a word that has none.
static TSentencePosition positionThatCounts(const CGenericModel& model, TSentencePosition position)
{
	if (model.UseClassGrammemes || model.DerivedKey != 0 || position == TSentencePosition::NoText)
		return TSentencePosition::NoText;
	return modelBeginsWithCapital(model) ? position : TSentencePosition::Plain;
}

// --- Classes

static constexpr CLexicalVariantQuality uniformVariantQuality(CQuality quality)
{
	CLexicalVariantQuality variant;
	variant.Total = variant.Basic = quality;
	return variant;
}

const CLexicalVariantQuality& CGenericModel::GetLexicalVariantQuality(int classIndex, TSentencePosition position) const
{
	static constexpr CLexicalVariantQuality inactive = uniformVariantQuality(FailureQuality);

	Verify(classIndex >= 0 && classIndex < Family->ClassCount(), "the model has no class with this index");
	// Inactive classes share one constant answer and never enter the caches.
	if (!ActiveClasses.Contains(classIndex))
		return inactive;

	// The position is reduced before a cache is chosen, so that places which make no difference to
	// this model share one set of ratings.
	position = positionThatCounts(*this, position);
	CArray<CLexicalVariantQuality>& cache = classQualityCaches[static_cast<int>(position)];
	// Callers keep references into it, so it never grows again.
	if (cache.empty())
		cache.resize(Family->ClassCount(), uniformVariantQuality(ImpossibleQuality));
	CLexicalVariantQuality& quality = cache[classIndex];
	// ImpossibleQuality marks an entry not calculated yet. A class really rated that low is simply
	// calculated again at each call.
	if (quality.Total <= ImpossibleQuality)
		quality = GetQualityCalculator().CalculateLexicalVariantQuality(*this, classIndex, position);
	return quality;
}

CQuality CalculateFilteringQualityLoss(const CGenericModel& model, const CDynamicBitSet& classes,
                                       const CDynamicBitSet& filter, TSentencePosition position)
{
	// Nothing is lost when the filter keeps every class, so no class need be rated.
	if (classes.IsSubsetOf(filter))
		return {};
	CQuality best = ImpossibleQuality;
	CQuality bestKept = ImpossibleQuality;
	for (const int index : classes) {
		const CQuality quality = model.GetLexicalVariantQuality(index, position).Total;
		best = std::max(best, quality);
		if (filter.Contains(index))
			bestKept = std::max(bestKept, quality);
	}
	return best - bestKept;
}

CDynamicBitSet CGenericModel::SelectClassesWithAncestor(std::int32_t classId) const
{
	CDynamicBitSet selected;
	if (!HasClassId(classId))
		return selected;
	for (const int index : ActiveClasses) {
		if (GetClass(index).HasAncestor(classId))
			selected.Add(index);
	}
	return selected;
}

// --- Lexemes

const CShortArray<CQuality, 4>& CGenericModel::CalculateLexicalVariantQualities() const
{
	Verify(!Lexemes.empty(), "the model has no lexemes to rate");
	const CQualityCalculatorBase& calculator = GetQualityCalculator().LexicalBase();
	// The ratings are stored in the model although the method is const, and each call overwrites
	// them, so a reference returned earlier shows the latest ones.
	LexemeQualities.resize(static_cast<int>(Lexemes.size()));
	MaxLexemeQuality = ImpossibleQuality;
	for (int i = 0; i < LexemeQualities.size(); ++i) {
		const CLexeme& lexeme = *Lexemes[i];
		LexemeQualities[i] = calculator.CalculateClassFrequencyQuality(lexeme).Total();
		if (lexeme.IsSpecial() && SpecialTextLength > 0)
			LexemeQualities[i] += calculator.CalculateSpecialClassQuality(lexeme, SpecialTextLength);
		// The maximum is taken after the addition for special lexemes, so it belongs to the final
		// ratings.
		MaxLexemeQuality = std::max(MaxLexemeQuality, LexemeQualities[i]);
	}
	return LexemeQualities;
}

// --- Forms

static CQuality qualityLossOfLevel(const CGenericModel& model, const CGenericModel::CParadigmLevel& level,
                                   const CGrammarValueSet& value)
{
	// The result is zero or below: with forms of 0 and -5, of which the value satisfies only the
	// second, it is -5 - 0 = -5. If no form is satisfied, bestSatisfied stays at ImpossibleQuality
	// and the loss is prohibitive.
	CQuality best = ImpossibleQuality;
	CQuality bestSatisfied = ImpossibleQuality;
	for (const CGenericModel::CSyntFormVariant& form : level.Forms) {
		const CQuality quality = model.GetSyntFormQuality(*form.Form);
		best = std::max(best, quality);
		// The cheap comparison comes first, so that a condition is evaluated only for a form that
		// could raise the best.
		if (quality > bestSatisfied && CGrammarValueExpression::IsSatisfied(form.Form->GetRequiredExpression(), value))
			bestSatisfied = quality;
	}
	return bestSatisfied - best;
}

static CQuality qualityLossOfValue(const CGenericModel& model, const CGrammarValueSet& value)
{
	if (value.IsNullOrClear())
		return FailureQuality;
	CQuality loss;
	// This spares the walk over the levels when the condition takes nothing away from the value.
	if (value == model.GrammarValue)
		return loss;
	for (const CGenericModel::CParadigmLevel& level : model.ParadigmLevels) {
		// Forms with slots are paid for where their children are attached.
		if (level.HasQuality && level.SlotTypeMask.IsEmpty())
			loss += qualityLossOfLevel(model, level, value);
	}
	return loss;
}

CQuality CGenericModel::GetConditionQualityLoss(const CGrammarValueExpression* condition) const
{
	// The address of the condition is the key, null included, so a condition met again is not
	// worked out twice. A failure is kept as well, as FailureQuality.
	if (const auto known = conditionLossCache.find(condition); known != conditionLossCache.end())
		return known->second;
	const CQuality loss = qualityLossOfValue(*this, GetGrammarValueForCondition(condition));
	conditionLossCache.emplace(condition, loss);
	return loss;
}
