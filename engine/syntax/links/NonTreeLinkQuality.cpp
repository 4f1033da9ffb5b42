// How good a link of control or of a common child is.

#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/ControlPath.h"
#include "dictionary/words/Lexeme.h"
#include "syntax/links/NonTreeLink.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/word_order/OrderChecker.h"

// A rule without groups, or with one group of a single variant, leaves no choice in which the two
// parents could differ. The answer is then true without testing whether that variant is satisfied.
bool CheckCommonChildAgreement(const CAgreementRule& rule, const CGrammarValueSet& firstParent,
                               const CGrammarValueSet& secondParent, const CGrammarValueSet& child)
{
	const auto groups = rule.GetGroups();
	if (groups.empty() || (groups.size() == 1 && groups.front().Count() == 1))
		return true;

	CGrammarValueSet shared = child;
	// The grammeme is taken out of a copy, so the variants are tested without it and the caller's
	// value stays as it was.
	shared.ExcludeGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&rule, &CMainHeader::CommonChildCategory));
	// Each group needs one variant that suits both parents at once. If variant A suits only the
	// first parent and variant B only the second, the group fails, and the whole check with it.
	return std::ranges::all_of(groups, [&](const CAgreementRuleVariantGroup& group) {
		return std::ranges::any_of(group, [&](const CAgreementRuleVariant* variant) {
			return variant->IsSatisfied(firstParent, shared) && variant->IsSatisfied(secondParent, shared);
		});
	});
}

// Slots without a class match nothing, not even each other. A child in the very same slot counts
// as well, as only classes are compared.
bool HasSameSlotClassChild(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot)
{
	const std::uint16_t slotClass = slot.GetSlot().GetClassIndex();
	return slotClass != CSurfaceSlot::NoClass &&
	       std::ranges::any_of(parent.Children, [&](const CPreciseChildSlot& child) {
			   return child.GetSlot().GetClassIndex() == slotClass;
		   });
}

namespace {

// Those of its model that can still mean one of its classes.
CArray<const CLexeme*> collectConjunctLexemes(const CPreciseConstituent& conjunct)
{
	const CPreciseModel& model = *conjunct.PreciseModel;
	CArray<const CLexeme*> lexemes;
	model.GetLexemes(lexemes);
	// Filtering matters only if there is a choice of lexemes and the classes of the conjunct
	// differ from those of its model. It can remove all of them, and then the conjunct matches no
	// other word.
	if (lexemes.size() > 1 && conjunct.LexicalClasses != model.LexicalClasses && !model.IsSubstitutedPronoun()) {
		std::erase_if(lexemes, [&](const CLexeme* lexeme) {
			return std::ranges::none_of(lexeme->GetLexicalVariants(), [&](std::int32_t classNumber) {
				return model.HasLexicalClassInSet(conjunct.LexicalClasses, classNumber);
			});
		});
	}
	return lexemes;
}

// A special lexeme stands for many words, so it proves nothing.
bool mayConjunctsBeTheSameWord(const CPreciseConstituent& first, const CPreciseConstituent& second)
{
	if (first.HasEllipsisItems() || second.HasEllipsisItems())
		return false;
	// Lexemes are compared by address, so one object must be found on both sides; equal spelling
	// is not enough.
	const CArray<const CLexeme*> ofSecond = collectConjunctLexemes(second);
	return std::ranges::any_of(collectConjunctLexemes(first), [&](const CLexeme* lexeme) {
		return !lexeme->IsSpecial() && std::ranges::find(ofSecond, lexeme) != ofSecond.end();
	});
}

// A conjunct that has a child of its own in the place is less likely to share another one.
CQuality rateCommonChildBesideOwnChildren(const CPreciseNonTreeLink& link, const CQualityParameters& parameters)
{
	const CPreciseConstituent& conjunct = *link.ProformParent;
	const CSurfaceSlotInstance& slot = *link.ProformSlot;
	// The full penalty applies when a child already has the same slot number. Half of it applies
	// when a lexical slot merely shares its class with a filled one and both conjuncts may be the
	// same word: a penalty of 10 units then counts as 5. Otherwise nothing is charged.
	const CQuality penalty = parameters.CommonChildMultipleFillingPenalty;
	if (std::ranges::find(conjunct.Children, slot.GetSlotNumber(), &CPreciseChildSlot::GetSlotNumber) !=
	    conjunct.Children.end())
		return penalty;
	if (slot.GetSlot().GetType() == TSurfaceSlotType::Lexical && HasSameSlotClassChild(conjunct, slot) &&
	    mayConjunctsBeTheSameWord(*link.ControllerParent, conjunct))
		return CQuality(penalty.Units() / 2);
	return {};
}

bool doConjunctsAgreeAlikeWithCommonChild(const CPreciseNonTreeLink& link)
{
	const CAgreementRule* const rule = link.ProformSlot->GetSlot().GetAgreementRule();
	if (rule == nullptr || rule->IsEmpty())
		return true;
	// One rule is tested against both parents below, so both slots must point to the same rule
	// object.
	Verify(link.ControllerSlot->GetSlot().GetAgreementRule() == rule,
	       "the slots of a common child have different rules of agreement");
	return CheckCommonChildAgreement(*rule, link.ControllerParent->GrammarValue, link.ProformParent->GrammarValue,
	                                 link.Controller->GrammarValue);
}

// By the order rules of the conjunct that gets the child; a failure when they leave it no place.
CQuality rateOrderOfCommonChild(const CPreciseNonTreeLink& link)
{
	const CPreciseConstituent& original = link.FindOriginalCommonChild();
	// Order is judged only between words that are in the text; if either child is not overt, the
	// link gets a neutral quality.
	if (!link.Controller->IsOvert() || !original.IsOvert())
		return {};
	const CPreciseConstituent& conjunct = *link.ProformParent;
	using enum CSurfaceSlot::TSide;
	// The child is tried at the edge of the conjunct that faces the other one. If the controller's
	// parent begins at 3 and this conjunct at 7, the edge is the left one.
	const CQuality quality =
		COrderChecker(*conjunct.PreciseModel, conjunct.GenericConstituent)
			.CalculateEdgeChildQuality(conjunct, link.ProformSlot->GetSlotNumber(), link.Proform->GrammarValue,
	                                   link.ControllerParent->Begin < conjunct.Begin ? Left : Right);
	if (quality.IsFailed())
		return FailureQuality;
	// An order that is possible but rated below the neutral value is raised to it, so it costs
	// nothing. A gain counts only if the controller is the original child; for a repetition, the
	// order can merely rule the link out.
	return &original == link.Controller ? std::max(quality, CQuality()) : CQuality();
}

// False means that the order leaves the child no place, and the quality of the link is then only
// partly filled in. MultipleFilling may receive two terms, one for own children and one for
// agreement.
bool rateCommonChildLink(CPreciseNonTreeLink& link, const CCommonChildModel& model,
                         const CQualityCalculator& calculator)
{
	using enum ENonTreeLinkQualityComponent;
	link.Quality.Add(Rule, calculator.ObjectQualities().GetObjectQuality(model.Rule));
	link.Quality.Add(MultipleFilling, rateCommonChildBesideOwnChildren(link, calculator.Parameters()));
	if (!doConjunctsAgreeAlikeWithCommonChild(link))
		link.Quality.Add(MultipleFilling, calculator.Parameters().CommonChildDifferentAgreementPenalty);
	const CQuality order = rateOrderOfCommonChild(link);
	if (order.IsFailed())
		return false;
	link.Quality.Add(ProformAttachment, order);
	return true;
}

void rateSlotControlLink(CPreciseNonTreeLink& link, const CSlotControlModel& model, const CStateSet& states,
                         const CQualityCalculator& calculator)
{
	using enum ENonTreeLinkQualityComponent;
	const CControlPath& path = model.RuleVariant.GetPath();
	link.Quality.Add(Rule, calculator.ObjectQualities().GetObjectQuality(model.RuleVariant));
	// Only final states of the path count. With reached states 2 and 5 and final states 5 and 9,
	// state 5 alone is rated.
	link.Quality.Add(Path, path.GetBestQualityOfStates(states & path.GetFinalStates()));
}

// An article, say, that the rule wants conjuncts to share.
bool sharesPreferredFunctionWord(const CPreciseNonTreeLink& link)
{
	// Reads the Rule component, so it must run after the link has been rated by its model.
	return link.SharesCommonChild() && link.ProformSlot->GetSlot().GetType() == TSurfaceSlotType::Grammar &&
	       link.Quality[ENonTreeLinkQualityComponent::Rule] > CQuality();
}

} // namespace

// Only a common child can give false, through its order. The quality is then incomplete and must
// not be used.
bool CPreciseNonTreeLink::CalculateQuality(const CStateSet& states, TCheckMode mode)
{
	using enum ENonTreeLinkQualityComponent;
	const CQualityCalculator& calculator = Proform->GetQualityCalculator();
	// Components are added up below, so without this reset a second call would count the first one
	// again.
	Quality = {};
	if (const auto* const control = Model->As<CSlotControlModel>()) {
		rateSlotControlLink(*this, *control, states, calculator);
	} else {
		const auto* const commonChild = Model->As<CCommonChildModel>();
		Verify(commonChild != nullptr, "a link is neither of slot control nor of a common child");
		if (!rateCommonChildLink(*this, *commonChild, calculator))
			return false;
	}

	// Failing the extra condition lowers the quality but does not reject the link.
	if (!Model->CheckExtraCondition(Proform->GrammarValue, Controller->GrammarValue))
		Quality.Add(Agreement, calculator.Parameters().RareNonTreeAgreementPenalty);
	if (AttachesProform()) {
		if (mode == TCheckMode::Tolerant && !sharesPreferredFunctionWord(*this))
			Quality.Add(EmergencyMode, calculator.Parameters().EmergencyNonTreeLinkPenalty);
		// Charged in both modes. For a common child it comes on top of the order quality already
		// added to this component.
		Quality.Add(ProformAttachment, ProformParent->PreciseModel->CalculateSlotInstanceLoss(*ProformSlot));
	}
	return true;
}

// The kind of controller decides whose paradigm is used, which terms count, and whether the result
// is a difference or a full value.
CQuality CPreciseNonTreeLink::CalculateSlotFillingQuality(const CVariantSet& candidate) const
{
	using enum TSlotLinkTerm;
	const CQualityCalculator& calculator = Proform->GetQualityCalculator();
	// Of some meanings under the paradigm of one of the ends.
	const auto rate = [&](const CVariantSet& meanings, const CPreciseConstituent& end, const CGrammarValueSet* value,
	                      CSlotLinkTerms terms) {
		return calculator.CalculateSlotLinkQuality(CPreciseSlotOwner(*ProformParent), *ProformSlot, value,
		                                           end.GetGenericModel().Paradigm->GetNumber(), meanings, terms);
	};
	// A proform that stands in the text has been paid for: only what the candidate changes counts.
	const auto rateAgainstProform = [&](const CPreciseConstituent& end, CSlotLinkTerms terms) {
		// A candidate at 30 against a proform at 20 gives 10. A failed candidate fails whatever
		// the proform is worth; a failed proform offers no baseline, so the result is neutral.
		const CQuality ofCandidate = rate(candidate, end, nullptr, terms);
		if (ofCandidate.IsFailed())
			return FailureQuality;
		const CQuality ofProform = rate(Proform->GetVariants(), *Proform, nullptr, terms);
		return ofProform.IsFailed() ? CQuality() : ofCandidate - ofProform;
	};

	switch (Model->GetControllerKind()) {
	case TControllerKind::Pronoun:
		return rateAgainstProform(*Controller, {PairStatistics, DiathesisRestrictions});
	case TControllerKind::Constituent:
		// Both sides are rated under the proform's own paradigm, so the difference comes from the
		// meanings alone.
		return rateAgainstProform(*Proform, {PairStatistics});
	case TControllerKind::Proform: {
		CSlotLinkTerms terms = {DiathesisRestrictions, SlotTerms};
		if (SharesCommonChild())
			terms.Add(NoSlotCombinations);
		const CPreciseConstituent& filler =
			Model->ControllerAndProformHaveTheSameGrammarValue() ? *Controller : *Proform;
		// The full value counts here, with no proform subtracted. The paradigm is always the
		// controller's, even where the grammar value is taken from the proform.
		const CQuality quality = rate(candidate, *Controller, &filler.GrammarValue, terms);
		return quality.IsFailed() ? FailureQuality : calculator.Parameters().CorelessConstituentQuality + quality;
	}
	}
	GenerateInternalError("a proform of an unknown kind");
}
