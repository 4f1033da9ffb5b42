/*
 * Rates words by their meanings, using the calculator's statistics, switches and parameters.
 * Commonness in general texts, in the page's topics and in the user's texts is rated in one
 * helper, which serves both the variants of a model and single classes. The variant rating adds
 * the best lexeme that the class shares with the model; the rating of classes for synthesis
 * measures frequency against a compared class instead. The last two methods charge for semantemes
 * that differ between a class and a required meaning, and the second builds on the categories that
 * the first one marks.
 */
#include "syntax/models/QualityCalculator.h"

#include "context/EngineContext.h"
#include "context/PageContext.h"
#include "context/TextMarkup.h"
#include "dictionary/statistics/UserFrequencyStatistics.h"
#include "dictionary/words/SemanticValue.h"
#include "syntax/models/GenericModel.h"
#include "syntax/rough/GenericLexicalArc.h"

namespace {

// How common a class is: in any text, in one about the topics of the page, and in the user's texts.
struct CClassCommonness {
	CQuality Frequency;
	CQuality Topic;
	CQuality User;
};

CQuality rateClassInTopics(const CQualityCalculator& calculator, const CSemanticClass& semanticClass)
{
	const CPragmaticClassWeights& topics = GetCurrentEngineContext().PageContext().ActiveWeights();
	return calculator.Switches().Weigh(
		calculator.Statistics().Topics.GetWeightedClassQuality(semanticClass.GetNumber(), topics));
}

// The count is taken through a callback, so classes and pairs of classes share the same scaling.
// Without user statistics for the calculator's language the callback is not run and the result is
// 0.
template <class TCount>
CQuality rateInUserTexts(const CQualityCalculator& calculator, TCount count)
{
	const CUserFrequencyStatistics* user =
		GetCurrentEngineContext().GetUserFrequencyStatistics(calculator.GetLanguage());
	const CStatisticsSwitches& switches = calculator.Switches();
	return user != nullptr ? switches.Weigh(CQuality(count(*user)) * switches.UserStatisticsBonusShare) : CQuality();
}

CClassCommonness rateClassCommonness(const CQualityCalculator& calculator, const CSemanticClass& semanticClass)
{
	// This switch turns off all three parts, not just the general frequency.
	if (!calculator.Switches().ClassFrequency)
		return {};
	return {calculator.Switches().Weigh(calculator.Statistics().Frequencies.GetClassQuality(semanticClass)),
	        rateClassInTopics(calculator, semanticClass), rateInUserTexts(calculator, [&](const auto& user) {
				return user.GetUserKeyCount(semanticClass.GetNumber());
			})};
}

bool standsForWrittenLexemes(const CGenericModel& model)
{
	// Lexeme statistics apply only if the model's own lexemes express its classes. A model with
	// ellipsis items, a derived key or class grammemes is left out.
	return !model.Family->FirstArcKind6 && !model.HasEllipsisItems() && model.DerivedKey == 0 &&
	       !model.UseClassGrammemes;
}

// How likely a lexeme is the word for a meaning, and how likely it is then written as in the text.
struct CLexemeOfMeaning {
	// Stays in force if no lexeme of the model belongs to the meaning, so such a meaning is rated
	// as a failure and not as neutral.
	CQuality Frequency = FailureQuality;
	CQuality Capitalization;

	CQuality Total() const { return Frequency + Capitalization; }
};

CLexemeOfMeaning findBestLexemeOfMeaning(const CQualityCalculator& calculator, const CGenericModel& model,
                                         const CSemanticClass& meaning, TSentencePosition position)
{
	const CQualityCalculatorBase& base = calculator.LexicalBase();
	// The first arc is read only for a model with a core; otherwise empty case types are passed
	// on.
	const CWordCaseTypes caseTypes = model.HasCore() ? model.Arcs[0]->CaseTypes : CWordCaseTypes();
	const CWordCaseTypes classifyingTypes = model.HasCore() ? model.Arcs[0]->ClassifyingCaseTypes : CWordCaseTypes();
	CLexemeOfMeaning best;
	for (const CLexeme* lexeme : model.Lexemes) {
		if (std::ranges::count(meaning.GetLexemes(), lexeme->GetNumber()) == 0)
			continue;
		CLexemeOfMeaning candidate = {
			calculator.Switches().Weigh(calculator.Statistics().Frequencies.GetQuality(*lexeme, meaning)),
			base.CalculateCapitalizationQuality(*lexeme, &meaning, caseTypes, classifyingTypes,
		                                        GetCapitalizationContext(position))};
		if (meaning.IsSpecial() && model.SpecialTextLength > 0)
			candidate.Frequency += base.CalculateSpecialClassQuality(*lexeme, model.SpecialTextLength);
		// Frequency and capitalization are compared as a sum but kept apart for the caller. On a
		// tie the later lexeme wins, which can change how the total is split, but not the total.
		if (candidate.Total() >= best.Total())
			best = candidate;
	}
	return best;
}

bool isSemantemeBelow(const CSemanticDictionary& dictionary, TSemanteme lower, TSemanteme upper)
{
	// Relies on descendants being numbered directly after their ancestor. If semanteme 10 has 3
	// descendants, 11 to 13 are below it, while 10 itself and 14 are not.
	return upper < lower && lower <= upper + dictionary.Semantemes()[upper]->GetDescendantCount();
}

CQuality getSemantemeCategoryWeight(const CSemanticDictionary& dictionary, int category)
{
	return dictionary.SemantemeCategories()[category]->GetWeight();
}

} // namespace

// Collects each part in a field of its own and adds them up at the end, so a new part must also
// enter the sum for the total. The position matters only to the lexeme part.
CLexicalVariantQuality CQualityCalculator::CalculateLexicalVariantQuality(const CGenericModel& model, int classIndex,
                                                                          TSentencePosition position) const
{
	const CSemanticClass& meaning = model.GetClass(classIndex);
	CLexicalVariantQuality quality;
	if (meaning.IsUnderConstruction())
		quality.Basic += parameters.UnderConstructionClassPenalty;
	if (model.Family->ClassesMarkedByLexeme.Contains(classIndex))
		quality.Basic += parameters.NonRepresentativeClassPenalty;

	const CClassCommonness commonness = rateClassCommonness(*this, meaning);
	quality.FrequencyBonus = commonness.Frequency;
	quality.TopicBonus = commonness.Topic;
	quality.UserStatisticsBonus = commonness.User;
	// This bonus and the next do not depend on the frequency switch, so they can be given even
	// where the commonness is all 0.
	if (model.Family->ClassesWithLexemeEntry.Contains(classIndex))
		quality.UserStatisticsBonus += parameters.UserClassBonus;
	// What the user has shown to be meant in the text: the bonus of the word helps all its meanings alike.
	if (IsLexicalClassInClassList(meaning, GetCurrentEngineContext().TextMarkup().WholeTextPreferredClasses()))
		quality.UserStatisticsBonus += parameters.PreferredLexicalVariantQuality;

	// Where a condition fails, both lexeme parts keep their initial value and the variant is
	// neither helped nor hurt by its spelling.
	if (Switches().LexemeFrequency && position != TSentencePosition::NoText && standsForWrittenLexemes(model) &&
	    meaning.IsLexical()) {
		const CLexemeOfMeaning lexeme = findBestLexemeOfMeaning(*this, model, meaning, position);
		quality.RareLexemePenalty = lexeme.Frequency;
		quality.Capitalization = lexeme.Capitalization;
	}
	quality.Total = quality.Basic + quality.FrequencyBonus + quality.TopicBonus + quality.UserStatisticsBonus +
	                quality.RareLexemePenalty + quality.Capitalization;
	return quality;
}

CQuality CQualityCalculator::CalculatePreferredLexicalVariantQuality(std::span<const CLexeme* const> lexemes) const
{
	constexpr CQuality RareBelow = CQuality::FromReal(-0.2);
	// Without this exit the best would stay at the impossible quality and be turned into a bonus.
	if (lexemes.empty())
		return CQuality();
	CQuality best = ImpossibleQuality;
	for (const CLexeme* lexeme : lexemes)
		best = std::max(best, statistics.Topics.FindRowFrequency(lexeme->GetNumber()).value_or(CQuality()));
	return -(std::min(best - RareBelow, CQuality()) * parameters.PreferredLexicalVariantQuality);
}

CQuality CQualityCalculator::CalculateClassStatisticsQuality(const CSemanticClass* semanticClass) const
{
	if (semanticClass == nullptr)
		return CQuality();
	const CClassCommonness commonness = rateClassCommonness(*this, *semanticClass);
	return commonness.Frequency + commonness.Topic + commonness.User;
}

// The rated class must belong to this calculator's dictionary, while the compared one may come
// from another or be null. The language of the compared class decides whether this counts as a
// translation.
CLexicalClassQuality CQualityCalculator::CalculateLexicalClassQuality(const CSemanticClass& semanticClass,
                                                                      const CSemanticClass* compared) const
{
	Verify(&CSemanticDictionary::Of(&semanticClass) == &Dictionary(), "a class of another dictionary is rated");
	CLexicalClassQuality quality;
	if (semanticClass.IsUnderConstruction())
		quality.Basic += parameters.UnderConstructionClassPenalty;
	// Compares addresses, so a class of another dictionary never gets this bonus.
	if (&semanticClass == compared)
		quality.Basic += parameters.ExactLexicalClassSelectionQuality;

	if (Switches().ClassFrequency && !semanticClass.IsSpecial()) {
		// Without a compared class the language is the calculator's own, so a translation implies
		// that the compared class is not null. The user's pair count below relies on this.
		const std::uint16_t language =
			compared != nullptr ? CSemanticDictionary::Of(compared).GetLanguage() : GetLanguage();
		const bool isTranslation = language != GetLanguage();
		const bool arePairsCounted =
			isTranslation && Switches().LexicalClassPairs && semanticClass.IsNormal() && !semanticClass.IsControlled();
		// Null in place of the compared class asks for the frequency without pair counts.
		quality.Frequency = Switches().Weigh(statistics.Frequencies.GetForeignClassQuality(
			semanticClass, arePairsCounted ? compared : nullptr, language));
		quality.TopicFrequency = rateClassInTopics(*this, semanticClass);
		if (isTranslation) {
			quality.UserFrequency = rateInUserTexts(
				*this, [&](const auto& user) { return user.GetUserPairFrequency(compared, &semanticClass); });
		}
	}
	quality.Total = quality.Basic + quality.Frequency + quality.TopicFrequency + quality.UserFrequency;
	return quality;
}

// The penalty for a bad lexeme applies to any class, but the frequency of the lexeme counts only
// for lexical ones.
CQuality CQualityCalculator::CalculateLexemeForSynthesisQuality(const CSemanticClass& semanticClass,
                                                                const CLexeme& lexeme) const
{
	CQuality quality;
	if (Dictionary().IsBadLexemeForSynthesis(lexeme.GetNumber(), semanticClass.GetNumber()))
		quality += parameters.BadLexemeForSynthesisPenalty;
	if (semanticClass.IsLexical())
		quality += Switches().Weigh(statistics.Frequencies.GetQuality(lexeme, semanticClass));
	return quality;
}

// Adds the category of each semanteme to the set, matching or not, and does not clear the set
// first. Several semantemes of one category are each rated against the same value of the meaning.
CQuality CQualityCalculator::CalculateRequiredSemantemesQuality(std::span<const TSemanteme> semantemes,
                                                                const CSemanticValue& meaning,
                                                                CDynamicBitSet& categories) const
{
	const CSemanticDictionary& dictionary = Dictionary();
	CQuality sum;
	for (const TSemanteme said : semantemes) {
		const int category = dictionary.Semantemes()[said]->GetCategory();
		categories.Add(category);
		const TSemanteme meant = meaning.GetCategoryValue(category);
		if (said == meant)
			continue;
		// The direction decides the penalty: a semanteme more specific than the meant one costs
		// the child penalty, a more general one the parent penalty, and one on another branch
		// contradicts it. The weight of the category then scales the result.
		const CQuality penalty =
			isSemantemeBelow(dictionary, said, meant)   ? parameters.ChildSemantemeImplementationPenalty
			: isSemantemeBelow(dictionary, meant, said) ? parameters.ParentSemantemeImplementationPenalty
														: parameters.ContradictingSemantemeImplementationPenalty;
		sum += getSemantemeCategoryWeight(dictionary, category) * penalty;
	}
	return sum;
}

// Rates both directions: what the class says against the meaning, then what the meaning has and
// the class leaves unsaid.
CQuality CQualityCalculator::CalculateSemantemesQuality(const CSemanticClass& semanticClass,
                                                        const CSemanticValue& meaning) const
{
	CDynamicBitSet mentioned;
	CQuality sum = CalculateRequiredSemantemesQuality(semanticClass.GetSemantemes(), meaning, mentioned);
	const int categoryCount = Dictionary().SemantemeCategories().Count();
	// Needs the set filled by the call above. If the class mentions category 1 and the meaning
	// defines 1 and 2, only category 2 is charged here; a difference in 1 has been charged
	// already.
	for (int category = 0; category < categoryCount; ++category) {
		if (!mentioned.Contains(category) && !meaning.IsCategoryUndefined(category))
			sum += getSemantemeCategoryWeight(Dictionary(), category) * parameters.NotImplementedSemantemePenalty;
	}
	return sum;
}
