/*
 * Turns what the dictionary's statistics say of a lexeme into qualities: for its capitals, its
 * frequency and topic, the length of special lexemes, and spelling corrections. The methods don't
 * build on each other's results, except that the capitalization quality picks the best of several
 * single statistics. The switches weigh what comes from statistics, while fixed parameters are
 * added as they are. Frequency and spelling also depend on the current engine context, so the same
 * lexeme may be rated differently elsewhere.
 */
#include "lexical/graph/QualityCalculatorBase.h"

#include "context/EngineContext.h"
#include "context/PageContext.h"

using enum Morphology::TWordCaseType;
using CWordCapitalizations = CEnumSet<TWordCapitalization>;

CQualityCalculatorBase::CQualityCalculatorBase(const CSemanticDictionary& dictionary)
	: parameters(dictionary),
	  dictionary(dictionary),
	  statistics(CStatisticsHeader::Find(dictionary.Header())),
	  capitalization(dictionary),
	  specialLexemeLengths(dictionary),
	  topics(CTopicStatistics::Of(dictionary))
{
}

// The ways of writing that a word may be an example of. Capitals that its place asks for may hide another one.
static CWordCapitalizations findCapitalizations(CWordCaseTypes caseTypes, CWordCaseTypes classifyingCaseTypes,
                                                TCapitalizationContext context)
{
	using enum TWordCapitalization;
	constexpr CWordCaseTypes occasional = {WCT_OccasionalProper, WCT_ProperAndOccasionalProper};

	CWordCapitalizations found;
	if (caseTypes.Contains(WCT_Upper)) {
		found.Add(Uppercase);
		// Where everything is in capitals they tell nothing about the word, so the other ways stay
		// open. Mixed case joins them only if the classifying types speak for it.
		if (context == TCapitalizationContext::AllCapitals) {
			found = found | CWordCapitalizations{Lowercase, Propercase};
			if (classifyingCaseTypes.ContainsAny(occasional))
				found.Add(Mixedcase);
		}
	}
	if (caseTypes.Contains(WCT_Proper)) {
		found.Add(Propercase);
		// At a place that may ask for a capital, a proper-case word may be a lowercase one: it
		// counts as both there, but in a plain context as proper case alone.
		if (context != TCapitalizationContext::Plain)
			found.Add(Lowercase);
	}
	if (caseTypes.ContainsAny(occasional))
		found.Add(Mixedcase);
	// The fallback keeps the set from being empty, so the caller's loop finds at least one kind.
	if (caseTypes.Contains(WCT_Lower) || found.IsEmpty())
		found.Add(Lowercase);
	return found;
}

CQuality CQualityCalculatorBase::CalculateCapitalizationQuality(const CLexeme& lexeme, const CSemanticClass* meaning,
                                                                CWordCaseTypes caseTypes,
                                                                CWordCaseTypes classifyingCaseTypes,
                                                                TCapitalizationContext context) const
{
	// Must be asked first, since the fallback of findCapitalizations would take a word without
	// case types for lowercase.
	if (caseTypes.IsEmpty())
		return CQuality();
	const CWordCapitalizations kinds = findCapitalizations(caseTypes, classifyingCaseTypes, context);
	// Only a start for the maximum: the kind that suits the lexeme best decides.
	CQuality best = ImpossibleQuality;
	for (const TWordCapitalization kind : {TWordCapitalization::Lowercase, TWordCapitalization::Uppercase,
	                                       TWordCapitalization::Propercase, TWordCapitalization::Mixedcase}) {
		if (kinds.Contains(kind))
			best = std::max(best, GetCapitalizationStatistic(lexeme, meaning, kind));
	}
	return switches.Weigh(best);
}

CQuality CQualityCalculatorBase::GetCapitalizationStatistic(const CLexeme& lexeme, const CSemanticClass* meaning,
                                                            TWordCapitalization kind) const
{
	const TGrammeme partOfSpeech = lexeme.GetPartOfSpeech();
	if (partOfSpeech == UndefinedGrammeme)
		return CQuality();
	const CCapitalizationPenalties* penalties = capitalization.FindPartOfSpeechEntry(
		partOfSpeech, CCapitalizationStatistics::GetLexemeCapitalizationType(lexeme));
	if (penalties == nullptr)
		return CQuality();

	// Penalties add up from the general to the special: part of speech, lexeme, meaning. With -3,
	// 1 and -2 the result is -4. Without an entry for the lexeme the meaning isn't asked for.
	CQuality quality = penalties->GetPenaltyOfType(kind);
	const std::optional<CQuality> lexemePenalty = capitalization.GetLexemePenalty(lexeme, kind);
	if (!lexemePenalty)
		return quality;
	quality += *lexemePenalty;
	if (meaning != nullptr) {
		const std::span<const std::int32_t> meanings = lexeme.GetLexicalVariants();
		// The penalties go by the place in the lexeme's list, not by the number of the class:
		// among 12, 40 and 7, class 40 is variant 1.
		const auto place = std::ranges::find(meanings, meaning->GetNumber());
		if (place != meanings.end()) {
			const int variant = static_cast<int>(place - meanings.begin());
			quality += capitalization.GetLexicalVariantPenalty(lexeme, variant, kind).value_or(CQuality());
		}
	}
	return quality;
}

CQualityCalculatorBase::CClassFrequencyQuality
CQualityCalculatorBase::CalculateClassFrequencyQuality(const CLexeme& lexeme) const
{
	CClassFrequencyQuality quality;
	if (switches.ClassFrequency) {
		// The weights belong to the page in work, so the topic quality must not be kept for
		// another one.
		const CPragmaticClassWeights& weights = GetCurrentEngineContext().PageContext().ActiveWeights();
		quality.Frequency = switches.Weigh(topics.FindRowFrequency(lexeme.GetNumber()).value_or(CQuality()));
		quality.Topic = switches.Weigh(topics.GetWeightedRowQuality(lexeme.GetNumber(), weights));
	}
	// Outside of the switch and unweighed: user lexemes get their bonus even when class
	// frequencies are off.
	if (lexeme.IsUserLexeme())
		quality.Frequency += parameters.UserClassBonus;
	return quality;
}

CQuality CQualityCalculatorBase::CalculateSpecialClassQuality(const CLexeme& lexeme, int length) const
{
	if (!lexeme.IsSpecial() || length == 0)
		return CQuality();
	// A web address or a hash may be of any length, and no word may cost its sentence the tree.
	constexpr int longestThatCounts = 100;
	// Limits both the penalty that grows with the length and the length looked up in the
	// statistics: 250 characters are rated like 100.
	length = std::min(length, longestThatCounts);
	return length * parameters.SpecialLexemeLengthPenalty +
	       switches.Weigh(specialLexemeLengths.GetQuality(lexeme.GetNumber(), length));
}

CQuality CQualityCalculatorBase::CalculateSpellingCorrectionQuality(CQuality cost) const
{
	// Without this, a word that needed no correction would still pay the constant part below.
	if (cost == CQuality())
		return CQuality();
	// Any correction costs something; the largest parts of the penalty grow with what had to be changed.
	const std::int64_t weight = cost.Units() + std::int64_t{20} * QualityUnit.Units();
	// A cost of 30 quality units makes a weight of 50 and so the parameter itself, a cost of 5
	// makes half of it. Multiplying in 64 bits before the division keeps the fraction.
	const std::int64_t penalty = weight * parameters.SuggestedSpellingPenalty.Units() / (50 * QualityUnit.Units());
	const bool isInformal = GetCurrentEngineContext().Switches.AllowedGenres.Contains(TGenre::Informal);
	// Where the informal genre is allowed, the factor is half as large.
	return CQuality::FromUnits(penalty) * CQuality(isInformal ? 512 : 1024);
}
