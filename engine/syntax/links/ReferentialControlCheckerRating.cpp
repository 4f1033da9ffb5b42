// How good a link from a pronoun is: by itself, and against the others of that pronoun.

#include "context/EngineContext.h"
#include "context/PageContext.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/links/ReferentialControlChecker.h"
#include "syntax/models/QualityCalculator.h"

#include <cmath>

namespace {

constexpr std::size_t MaxLinksOfRuleVariant = 5; // in the sentence, and as many before it
constexpr double LossByStepInTree = 0.07;
// Brings the score of a lexeme down to the scale of the feature: 40 becomes 0.4.
constexpr double KeywordScoreScale = 0.01;

// Orders them from right to left, and on each side of the proform numbers their distances from it outwards.
void numberControllersByDistance(CArray<CRankingCandidate>& candidates)
{
	using enum TReferentialFeature;
	// Needs the word distances and sides that the rating has set. Those distances are compressed,
	// but that doesn't change their order.
	const auto isRight = [](const CRankingCandidate& one) { return one.Features[IsControllerRightToProform] != 0; };
	// Right ones come first with the farthest in front, then left ones with the nearest in front.
	// Distances of 2 and 5 on the right and 1 and 4 on the left give 5, 2, 1, 4.
	std::ranges::stable_sort(candidates, {}, [&](const CRankingCandidate& one) {
		const double words = one.Features[DistanceInWords];
		return std::pair(!isRight(one), isRight(one) ? -words : words);
	});

	// The nearest gets 0, and the number grows only where the distance does: 1, 1 and 4 words give
	// 0, 0 and 1.
	const auto number = [](auto nearest, auto end) {
		int count = 0;
		for (auto one = nearest; one != end; ++one) {
			if (one != nearest && (one - 1)->Features[DistanceInWords] < one->Features[DistanceInWords])
				++count;
			one->Features[DistanceInPotentialControllers] = count;
		}
	};
	const auto firstLeft = std::ranges::find_if_not(candidates, isRight);
	// The right ones end with the nearest, so they are numbered backwards from the border between
	// the sides. An empty side gives an empty range.
	number(std::make_reverse_iterator(firstLeft), candidates.rend());
	number(firstLeft, candidates.end());
}

} // namespace

// --- Whether a controller fits

std::optional<CQuality> CReferentialControlChecker::agree(const CSearch& search, CGrammarValueSet& controller) const
{
	// The proform's value is narrowed in a copy that is dropped on return, while that of the
	// controller stays narrowed for the caller. No result means no agreement; a rare one is
	// allowed and has a penalty as its result.
	CGrammarValueSet proform = search.Proform.GrammarValue;
	// What agreement leaves of the proform must still suit the slot in which it stands.
	if (!search.Variant.RestrictGrammarValuePair(proform, controller) ||
	    !search.Place.Slot->CheckFillerGrammarValue(proform, search.Place.Parent->GrammarValue))
		return {};
	const CAgreementRule* const rule = search.Variant.GetAgreementRule();
	return rule == nullptr || rule->IsSatisfiedByRegularVariants(controller, proform)
	           ? CQuality()
	           : qualityCalculator.Parameters().RareNonTreeAgreementPenalty;
}

CQuality CReferentialControlChecker::CalculateProformAttachmentQuality(const CSearch& search,
                                                                       const CVariantSet& meanings)
{
	// Puts the given meanings into the proform's slot, but with the paradigm of the proform, since
	// that is the form that stands there.
	const auto rate = [&](const CVariantSet& filler) {
		return qualityCalculator.CalculateSlotLinkQuality(
			CPreciseSlotOwner(*search.Place.Parent), *search.Place.Slot, nullptr,
			search.Proform.GetGenericModel().Paradigm->GetNumber(), filler,
			{TSlotLinkTerm::PairStatistics, TSlotLinkTerm::DiathesisRestrictions});
	};
	// A controller that fails here ends the matter, so the difference below isn't taken from a
	// failed quality.
	const CQuality ofController = rate(meanings);
	if (ofController.IsFailed())
		return ofController;
	// The proform's own quality is the same for each of its controllers, so it is computed once.
	// The key is the proform alone, which relies on its place staying the same as long as the
	// cache is used.
	const CQuality* ofProform = attachmentQualityCache.Find(&search.Proform);
	if (ofProform == nullptr)
		ofProform = &attachmentQualityCache.Add(&search.Proform, rate(search.Proform.GetVariants()));
	// In an emergency tree the proform itself may not fit; that is no merit of the controller.
	return ofProform->IsFailed() ? CQuality() : ofController - *ofProform;
}

// --- One link

CRankingCandidate CReferentialControlChecker::startCandidate(CBaseNonTreeLink& link, const CSearch& search,
                                                             const CWay& way) const
{
	// Fills the side of the proform and what comes from the rule and the way. Controller is set by
	// the caller before, and agreement and distance are added after.
	const auto [parent, slot] = search.Place;
	link.Proform = search.Item.Constituent;
	link.ProformParent = parent;
	link.ProformSlot = slot;
	link.GoesThrough = way.LinkPath;
	using enum CAnaphoricModel::TProform;
	link.Model = new CAnaphoricModel(CNonTreeLinkModel::TOrigin::Analysis,
	                                 {search.Proform.OriginalConstituent, parent->OriginalConstituent, slot},
	                                 search.Proform.IsOvert() ? InText : Empty, search.Variant);

	const CQuality ofRule = qualityCalculator.ObjectQualities().GetObjectQuality(search.Variant);
	link.Quality.Add(ENonTreeLinkQualityComponent::Rule, ofRule);
	link.Quality.Add(ENonTreeLinkQualityComponent::Path, way.Quality);

	using enum TReferentialFeature;
	CRankingCandidate candidate = {&link};
	// The features repeat as plain numbers what the quality sums up, so that each part can still
	// be told from the others.
	candidate.Features[RuleID] = GetObjectId(&search.Variant, &search.Variant);
	candidate.Features[RuleQuality] = ofRule.ToReal();
	candidate.Features[PathQuality] = way.Quality.ToReal();
	candidate.Features[ProformSlot] = slot->GetSlotNumber();
	candidate.Features[ProformClass] = search.Proform.GetFirstLexicalClass().GetSemanticClass().GetNumber();
	return candidate;
}

void CReferentialControlChecker::rateCommonTraits(CRankingCandidate& candidate, const CSearch& search,
                                                  const CControllerTraits& traits) const
{
	const CQualityParameters& parameters = qualityCalculator.Parameters();
	const bool isSameSlot = traits.Slot == search.Place.Slot->GetSlotNumber();
	const double keywordScore = GetCurrentEngineContext().PageContext().GetLexemeScore(traits.Lexeme);

	using enum TReferentialFeature;
	CReferentialFeatures& features = candidate.Features;
	// The feature gets the compressed distance, while the quality below is computed from the full
	// one.
	features[DistanceInWords] = compressDistance(traits.Words);
	features[ProformAttachmentQuality] = traits.Attachment.ToReal();
	features[SamePronoun] = traits.IsSamePronoun;
	features[SameSlot] = isSameSlot;
	features[SameParent] = traits.HasSameParent;
	features[ReferentSignificance] = keywordScore * KeywordScoreScale;
	features[ControllerSlot] = traits.Slot;
	features[ControllerClass] = traits.Class.GetSemanticClass().GetNumber();

	using TComponent = ENonTreeLinkQualityComponent;
	CNonTreeLinkQuality& quality = candidate.Link->Quality;
	quality.Add(TComponent::ProformAttachment, traits.Attachment);
	quality.Add(TComponent::ReferentialDistance,
	            qualityCalculator.CalculateReferentialControlDistanceQuality(search.Proform.IsCoreless(), traits.Words,
	                                                                         traits.SentencesBetween));
	// Five steps in the tree give 5 * -0.07 = -0.35, which is then scaled by the parameter.
	quality.Add(TComponent::ReferentialDistance, CQuality::FromReal(traits.TreeDistance * -LossByStepInTree) *
	                                                 parameters.ReferentialControlDistanceQuality);
	if (traits.IsSamePronoun)
		quality.Add(TComponent::Rule, parameters.ReferentialControlPronounBonus);
	// The bonus is the same for any score but zero; how high the score is shows only in the
	// feature.
	if (keywordScore != 0)
		quality.Add(TComponent::Rule, parameters.ReferentialControlKeywordBonus);
	// The same slot of the same word is worth twice what the two are apart.
	const int times = isSameSlot && traits.HasSameParent ? 2 : 1;
	// With both traits each bonus counts twice, so the pair gets two of this one and two of the
	// next. Either trait alone gets its bonus once.
	if (isSameSlot)
		quality.Add(TComponent::Rule, times * parameters.ReferentialControlSameSlotBonus);
	if (traits.HasSameParent)
		quality.Add(TComponent::Rule, times * parameters.ReferentialControlSameParentBonus);
}

double CReferentialControlChecker::compressDistance(int distance)
{
	// Up to 10 a distance stays as it is, and beyond that it grows by a logarithm: 11 gives about
	// 10.7 and 50 about 13.7. The 1 that is added makes the logarithm start from 0 at 10, so there
	// is no jump.
	constexpr int CountsFully = 10;
	return distance <= CountsFully ? distance : CountsFully + std::log(distance - CountsFully + 1);
}

bool CReferentialControlChecker::hasWordAsParent(const CSearch& search)
{
	return !search.Place.Parent->IsCoreless() && search.Place.Parent->HasPlainCoreArc();
}

int CReferentialControlChecker::getDepth(const CPreciseConstituent& constituent) const
{
	// The root has depth 0, which GetTreeDistance and the count across sentences both build on.
	const CPreciseConstituent* const parent = placeOf(constituent).Parent;
	return parent != nullptr ? getDepth(*parent) + 1 : 0;
}

// --- The links of one proform

void CReferentialControlChecker::keepBestLinks(const CSearch& search, CRankingCandidates& created)
{
	// The totals must be complete by now, as the cut below goes by them.
	for (CRankingCandidate& candidate : created)
		candidate.BaseQuality = candidate.Link->Quality.Total().ToReal();
	// Each call makes its own cut, so 8 links found before the sentence leave 5 whatever was found
	// inside it. Equal ones keep the order in which they were found.
	if (created.size() > MaxLinksOfRuleVariant) {
		std::ranges::stable_sort(created, std::greater(), &CRankingCandidate::BaseQuality);
		created.resize(MaxLinksOfRuleVariant);
	}
	for (const CRankingCandidate& candidate : created) {
		if (CPreciseNonTreeLink* const link = candidate.Link->AsPrecise())
			InternalResults.push_back(link);
		else
			ExternalResults.push_back(candidate.Link->AsExternal());
		// Candidates of several calls gather under one proform, so RankCandidates can compare
		// links of different rule variants. The copies point to the same links as the results,
		// which therefore see the later change of quality.
		rankingCandidates[&search.Proform].push_back(candidate);
	}
}

void CReferentialControlChecker::RankCandidates()
{
	// Has to run after the links of all variants have been kept. Without candidates or a model the
	// summed qualities stay as they are.
	if (rankingCandidates.empty())
		return;
	CRefControlClassifier classifier(qualityCalculator);
	if (!classifier.HasModel())
		return;
	for (auto& [proform, candidates] : rankingCandidates) {
		// The numbering sets a feature and must come before the classifier orders the candidates.
		numberControllersByDistance(candidates);
		classifier.OrderCandidates(candidates);
		for (const CRankingCandidate& candidate : candidates) {
			using enum ENonTreeLinkQualityComponent;
			CNonTreeLinkQuality& quality = candidate.Link->Quality;
			// Adds the difference that turns the total into the classifier's quality plus the
			// markup. With a total of 3.0, of which 0.5 is markup, and a classifier quality of
			// 2.0, it adds 2.0 + 0.5 - 3.0 = -0.5, and the total becomes 2.5.
			quality.Add(Classifier,
			            CQuality::FromReal(candidate.ClassifierQuality) + quality[Markup] - quality.Total());
		}
	}
}
