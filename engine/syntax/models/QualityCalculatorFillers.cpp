/*
 * Rates how well a filler suits a semantic slot of its owner and how well it meets the
 * restrictions of a diathesis. A slot rating grows out of the number of classes the slot lists or
 * admits, to which the slot's status and, outside synthesis, a lexical function between owner and
 * filler are added. For synthesis and lexical functions the filler is first widened to the classes
 * with words that may express it. Results of that widening and of the weak check on it are kept in
 * caches of the current engine context. A diathesis rating is zero where a restriction is met and
 * a penalty parameter where it is not.
 */
#include "syntax/models/QualityCalculator.h"

#include "context/EngineContext.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/grammar_values/GrammarValueSet.h"
#include "dictionary/words/SemanticSlot.h"
#include "syntax/models/QualityCaches.h"
#include "syntax/models/RelativeQuality.h"
#include "syntax/models/RestrictedMeaning.h"

namespace {

// --- The words that may express a filler

using CExpressingClasses = CShortArray<const CSemanticClass*, 16>;

// Such a filler needs neither the walk nor the cache: collectRelatedClasses returns it alone, even
// if it has no lexemes.
bool standsOnlyForItself(const CSemanticClass& filler)
{
	return filler.IsLexical() && filler.GetRepresentatives().empty();
}

const CSemanticClass* findExpressingParent(const CSemanticClass& semanticClass)
{
	return semanticClass.IsTranslationViaParentAllowed() ? semanticClass.GetParent() : nullptr;
}

// Goes down through the representatives and leaves out the branch at addedBefore, which the climb
// in collectRelatedClasses has already covered. A class reached by two other paths is added twice,
// which does not change the outcome of the searches made over these lists.
void addClassesWithWords(const CSemanticClass& top, const CSemanticClass* addedBefore, CExpressingClasses& classes)
{
	if (&top == addedBefore)
		return;
	if (!top.GetLexemes().empty())
		classes.push_back(&top);
	for (const std::int32_t below : top.GetRepresentatives())
		addClassesWithWords(*CSemanticDictionary::Of(&top).GetClass(below), addedBefore, classes);
}

// The classes with words that stand for the filler, or for a class above it through which it may be expressed.
CExpressingClasses collectRelatedClasses(const CSemanticClass& filler)
{
	CExpressingClasses classes;
	if (standsOnlyForItself(filler)) {
		classes.push_back(&filler);
		return classes;
	}
	auto& cache = GetCurrentEngineContext().Caches().RelatedClasses;
	if (const CArray<const CSemanticClass*>* known = cache.Find({&filler})) {
		for (const CSemanticClass* related : *known)
			classes.push_back(related);
		return classes;
	}
	const CSemanticClass* below = nullptr;
	// The exchange moves top to its parent and leaves the old top in below. For a filler C with
	// parent B and grandparent A the calls are (C, null), (B, C) and (A, B), so each step adds
	// only what is new beside the branch it came from.
	for (const CSemanticClass* top = &filler; top != nullptr; below = std::exchange(top, findExpressingParent(*top)))
		addClassesWithWords(*top, below, classes);
	cache.Insert({&filler}, CArray<const CSemanticClass*>(classes.begin(), classes.end()));
	return classes;
}

// The same, and the heads of the terms that translate those classes.
CExpressingClasses collectLexicalFunctionClasses(const CSemanticClass& filler)
{
	CExpressingClasses classes = collectRelatedClasses(filler);
	if (standsOnlyForItself(filler))
		return classes;
	// Climbs the same parents again, this time for their terms. Heads may repeat classes already
	// in the list, as nothing is passed as added before.
	for (const CSemanticClass* top = &filler; top != nullptr; top = findExpressingParent(*top)) {
		for (const CCollocation* term : top->GetTerms()) {
			if (!term->IsTranslationOfClass())
				continue;
			for (const std::int32_t head : term->GetRootItem().GetClasses())
				addClassesWithWords(*CSemanticDictionary::Of(top).GetClass(head), nullptr, classes);
		}
	}
	return classes;
}

// The key holds the restriction and the filler but not the words. The words must therefore be
// those that collectRelatedClasses gives for this filler, or later callers would get an answer for
// another list.
bool isWeakFillerInAnyWord(const CSemanticSlot& restriction, const CSemanticClass& filler,
                           const CExpressingClasses& words)
{
	auto& cache = GetCurrentEngineContext().Caches().RestrictionChecks;
	if (const bool* known = cache.Find({&restriction, &filler}))
		return *known;
	const auto isWeakFiller = [&](const CSemanticClass* word) { return restriction.CheckRestriction(*word); };
	return cache.Insert({&restriction, &filler}, std::ranges::any_of(words, isWeakFiller));
}

// --- How much it says that a filler fits

CQuality rateFillerCount(const CQualityParameters& parameters, std::int64_t count)
{
	return CQuality::FromCount(count) * parameters.SemanticSlotFillersQuality;
}

CQuality rateUnrestrictedFilling(const CQualityCalculator& calculator)
{
	const CSemanticDictionary& dictionary = calculator.Dictionary();
	const CMainHeader& header = dictionary.Header();
	const std::int32_t roots[] = {header.RootClass, header.GrammaticalRootClass, header.TargetRootClass};
	std::int64_t count = 0;
	// Goes by reference because the address tells whether this is the first place where the root
	// occurs. With roots 5, 5 and 7 the second 5 is found at the first place and skipped, so that
	// its words are not counted twice.
	for (const std::int32_t& root : roots) {
		// One class may serve as several roots.
		if (root != UndefinedClass && std::ranges::find(roots, root) == &root)
			count += dictionary.GetClass(root)->GetLexicalChildrenCount();
	}
	return rateFillerCount(calculator.Parameters(), count) + calculator.Parameters().SemanticSlotFillingQuality;
}

// What the kinds of filler are worth in one slot.
struct CFillerQualities {
	CQuality Listed;
	CQuality Admitted;
	// Computed from the two above, so it has to be declared after them.
	CQuality Pronoun; // may stand for either

	// A pronoun is rated halfway in a slot that admits more than it lists: Listed of 10 and
	// Admitted of 20 units give 15. Where the slot admits nothing beyond its list, it is rated as
	// Listed.
	CFillerQualities(const CQualityParameters& parameters, const CSemanticSlot& restriction)
		: Listed(rateFillerCount(parameters, restriction.GetListedClassCount())),
		  Admitted(rateFillerCount(parameters, restriction.GetAdmittedClassCount()) +
	               parameters.SemanticSlotFillingQuality),
		  Pronoun(AdmitsUnlisted(restriction) ? CQuality((Listed + Admitted).Units() / 2) : Listed)
	{
	}

	static bool AdmitsUnlisted(const CSemanticSlot& restriction)
	{
		return restriction.GetListedClassCount() < restriction.GetAdmittedClassCount();
	}
	// None for a filler that the slot does not accept.
	std::optional<CQuality> Rate(const CSemanticSlot& restriction, const CSemanticClass& filler) const
	{
		bool isListed = false;
		if (!restriction.AcceptsFillerWithFlag(filler, isListed))
			return std::nullopt;
		// Being listed comes first, so a pronoun that the slot itself lists is not rated halfway.
		return isListed ? Listed : filler.IsPronoun() ? Pronoun : Admitted;
	}
};

CQuality rateSlotStatus(const CQualityParameters& parameters, const CSemanticSlot& restriction)
{
	using enum CSemanticSlot::TStatus;
	// Any status other than Allowed and Neutral is rated as preferred.
	return restriction.GetStatus() == Allowed   ? parameters.AllowedSemanticSlotStatusQuality
	       : restriction.GetStatus() == Neutral ? CQuality()
	                                            : parameters.PreferredSemanticSlotStatusQuality;
}

// --- Diatheses

// Whether a pronoun may stand for such a meaning, or the core of a phrase bring it along. Neither can be a certain
// word.
bool mayHideRestrictedMeaning(const CSemanticSlotFilling& meanings, const CSemanticClass& filler)
{
	const auto isWord = [&](std::int32_t number) {
		return CSemanticDictionary::Of(&meanings).GetClass(number)->IsLexical();
	};
	// The test for all words is true of an empty list, so without the first condition a filling
	// that names no classes would be refused here.
	if (!meanings.GetClasses().empty() && std::ranges::all_of(meanings.GetClasses(), isWord))
		return false;
	return filler.IsPronoun() ? meanings.AllowsSemantemesOf(filler) : meanings.MatchesCoreSlot(filler);
}

// The set is taken by value because its categories are overwritten here, while the caller still
// needs its own.
bool holdsForAnyValueOfLayout(const CGrammarValueExpression* condition, CGrammarValueSet value)
{
	for (const TGrammarCategory category : value.GetCategoryTable().GetCategories())
		value.SetCategoryFull(category);
	return CGrammarValueExpression::IsSatisfied(condition, value);
}

// One pair with nothing set lets any filler pass. An empty list is a different case: the callers
// find no pair to rate and return ImpossibleQuality.
bool isUnrestrictedDiathesis(std::span<const CRestrictionPair> restrictions)
{
	return restrictions.size() == 1 && restrictions[0] == CRestrictionPair();
}

} // namespace

CQuality CQualityCalculator::CalculateSemanticSlotFillingQuality(const CSemanticClass& owner,
                                                                 const CSemanticSlot* restriction,
                                                                 const CSemanticClass& filler,
                                                                 TWeakFillers weakFillers) const
{
	if (restriction == nullptr)
		return rateUnrestrictedFilling(*this);
	const CFillerQualities qualities(parameters, *restriction);
	const CQuality status = rateSlotStatus(parameters, *restriction);
	if (const std::optional<CQuality> fit = qualities.Rate(*restriction, filler))
		return *fit + GetLexicalFunctionQuality(owner, restriction, filler) + status;
	// Reached only by a filler that the slot does not accept. It is rated as an admitted one,
	// without any lexical function.
	if (weakFillers == TWeakFillers::Accepted && restriction->CheckRestriction(filler))
		return qualities.Admitted + status;
	return FailureQuality;
}

CQuality CQualityCalculator::CalculateSemanticSlotFillingQualityOverVariants(const CVariantSet& owner,
                                                                             const CSemanticSlot* restriction,
                                                                             const CVariantSet& filler,
                                                                             TWeakFillers weakFillers) const
{
	if (restriction == nullptr)
		return rateUnrestrictedFilling(*this);
	const CLexicalVariantList owners = owner.Collect(), fillers = filler.Collect();
	// With no variants on one side there is nothing to compare, and the slot is rated as if it had
	// no restriction.
	if (owners.empty() || fillers.empty())
		return rateUnrestrictedFilling(*this);

	const CFillerQualities qualities(parameters, *restriction);
	CQuality best = FailureQuality;
	for (const CLexicalVariant& second : fillers) {
		const std::optional<CQuality> fit = qualities.Rate(*restriction, *second.Class);
		if (!fit)
			continue;
		for (const CLexicalVariant& first : owners) {
			const CQuality function = GetLexicalFunctionQuality(*first.Class, restriction, *second.Class);
			best = std::max(best, *fit + function + first.Quality + second.Quality);
		}
	}
	// Leaves only what is lost by not taking the best variants. Take owners of 5 and 3, a filler
	// of 2 and a fit of 10, where only the second owner has a function, worth 4. The pairs give 17
	// and 19; 19 - (5 + 2) = 12, which is the fit and the function less 2 for the weaker owner.
	if (!best.IsFailed())
		best -= GetBestVariantQuality(owners) + GetBestVariantQuality(fillers);

	const CQuality weak = CFillerQualities::AdmitsUnlisted(*restriction) ? qualities.Admitted : qualities.Listed;
	const auto isWeakFiller = [&](const CLexicalVariant& variant) {
		return restriction->CheckRestriction(*variant.Class);
	};
	// A weak filler replaces an accepted pair too, if that pair is rated lower. The status is
	// added afterwards in both cases.
	if (weakFillers == TWeakFillers::Accepted && best < weak && std::ranges::any_of(fillers, isWeakFiller))
		best = weak;
	return best.IsFailed() ? FailureQuality : best + rateSlotStatus(parameters, *restriction);
}

CSynthesisFillingQuality CQualityCalculator::CalculateSemanticSlotFillingQualityForSynthesis(
	const CSemanticSlot* restriction, const CSemanticClass& filler, const CSemanticValue& meaning) const
{
	const CQuality weight = parameters.FillersQualitySynthesisCoeff;
	if (restriction == nullptr)
		return {rateUnrestrictedFilling(*this) * weight};
	const CExpressingClasses words = collectRelatedClasses(filler);
	const bool isWeakFiller = isWeakFillerInAnyWord(*restriction, filler, words);
	const CFillerQualities qualities(parameters, *restriction);

	bool isAccepted = false;
	for (const CSemanticClass* word : words) {
		bool isListed = false;
		// Every word is asked until a listed one turns up, even after one was accepted, because a
		// later word may still be listed and that decides the rating.
		isAccepted |= restriction->AcceptsFillerWithSemantics(*word, meaning, isListed);
		if (isListed)
			return {qualities.Listed * weight, isWeakFiller};
	}
	// It is enough that one of the words is a pronoun; it need not be the word that was accepted.
	if (isAccepted && std::ranges::any_of(words, &CSemanticClass::IsPronoun))
		return {qualities.Pronoun * weight, isWeakFiller};
	// A failure is not weighted: it would be none afterwards.
	return {isAccepted || isWeakFiller ? qualities.Admitted * weight : FailureQuality, isWeakFiller};
}

TLexicalFunctionRelation CQualityCalculator::GetLexicalFunctionRelation(const CSemanticClass& owner,
                                                                        std::uint16_t semanticSlot,
                                                                        const CSemanticClass& filler) const
{
	using enum TLexicalFunctionRelation;
	const CExpressingClasses words = collectLexicalFunctionClasses(filler);
	// The first argument that the owner has for this slot decides; later ones for the same slot
	// are not read.
	for (const CLexicalFunctionArgument& argument : owner.GetLexicalFunctionArguments()) {
		if (argument.GetArgumentSlot() != semanticSlot)
			continue;
		const auto isNamed = [&](const CSemanticClass* word) {
			return word->IsInClassList(argument.GetArgumentClasses());
		};
		return std::ranges::any_of(words, isNamed) ? FillerIsArgument : FillerIsNoArgument;
	}

	const auto namesOwner = [&](const CLexicalFunctionArgument& argument) {
		return owner.IsInClassList(argument.GetArgumentClasses());
	};
	// The owner is ruled out only if each word is a value for this slot and none names the owner.
	// If one of two words has no arguments at all, the result is None and brings no penalty.
	// Without any words it is None as well.
	bool areAllValues = !words.empty();
	for (const CSemanticClass* word : words) {
		const std::span<const CLexicalFunctionArgument> arguments = word->GetLexicalFunctionArguments();
		// Only the first argument's value slot is compared, so the arguments of one word are taken
		// to share it.
		if (arguments.empty() || arguments.front().GetValueSlot() != semanticSlot)
			areAllValues = false;
		else if (std::ranges::any_of(arguments, namesOwner))
			return OwnerIsArgument;
	}
	return areAllValues ? OwnerIsNoArgument : None;
}

CQuality CQualityCalculator::GetLexicalFunctionQuality(const CSemanticClass& owner, const CSemanticSlot* restriction,
                                                       const CSemanticClass& filler) const
{
	using enum TLexicalFunctionRelation;
	if (restriction == nullptr)
		return CQuality();
	// A pronoun may stand for an argument.
	switch (GetLexicalFunctionRelation(owner, restriction->GetNumber(), filler)) {
	case FillerIsArgument:
	case OwnerIsArgument:
		return parameters.LexicalFunctionQuality;
	case FillerIsNoArgument:
		if (!filler.IsPronoun())
			return parameters.LexicalFunctionPenalty;
		// In an open slot the halfway rating of an unlisted pronoun already holds half of
		// SemanticSlotFillingQuality. In a closed slot a pronoun is rated as Listed, without that
		// half, so it is added here. With a count worth 10 and a filling quality of 6, both ways
		// come to 13: (10 + 16) / 2 and 10 + 3.
		return restriction->GetListedClassCount() == restriction->GetAdmittedClassCount()
		           ? CQuality(parameters.SemanticSlotFillingQuality.Units() / 2)
		           : CQuality();
	case OwnerIsNoArgument:
		return owner.IsPronoun() ? CQuality() : parameters.LexicalFunctionPenalty;
	case None:
		return CQuality();
	}
	GenerateInternalError("no such relation of a lexical function");
}

CQuality CQualityCalculator::CalculateDiathesisRestrictionQuality(const CRestrictionPair& restriction,
                                                                  const CSemanticClass& filler,
                                                                  const CGrammarValueSet* value,
                                                                  TUnfilledCore core) const
{
	const CSemanticSlotFilling* const meanings = restriction.SemanticRestriction;
	const CGrammarValueExpression* const condition = restriction.DiathesisRestriction;
	// Without a grammar value the condition is taken as met, and only the meaning is checked.
	const bool conditionHolds = value == nullptr || CGrammarValueExpression::IsSatisfied(condition, *value);
	if (conditionHolds && (meanings == nullptr || HasRestrictedMeaning(*meanings, filler)))
		return CQuality();

	// What the filler stands for may still be right.
	const bool standsForOther =
		filler.IsPronoun() || (core == TUnfilledCore::Possible && filler.GetLexicalCoreSlot() != nullptr);
	// The value is dereferenced only if the condition failed, which cannot happen when value is
	// null; the order of the last two tests matters for that.
	const bool mayBeRight = standsForOther && (meanings == nullptr || mayHideRestrictedMeaning(*meanings, filler)) &&
	                        (conditionHolds || holdsForAnyValueOfLayout(condition, *value));
	return mayBeRight ? parameters.UnfilledLexicalCoreDiathesisPenalty : parameters.DiathesisRestrictionPenalty;
}

CQuality CQualityCalculator::CalculateBestDiathesisRestrictionQuality(std::span<const CRestrictionPair> restrictions,
                                                                      const CSemanticClass& filler,
                                                                      const CGrammarValueSet* value,
                                                                      TUnfilledCore core) const
{
	if (isUnrestrictedDiathesis(restrictions))
		return CQuality();
	// The restrictions are alternatives, so the best one counts.
	CQuality best = ImpossibleQuality;
	for (const CRestrictionPair& restriction : restrictions)
		best = std::max(best, CalculateDiathesisRestrictionQuality(restriction, filler, value, core));
	return best;
}

CQuality CQualityCalculator::CalculateDiathesisRestrictionsQuality(std::span<const CRestrictionPair> restrictions,
                                                                   const CVariantSet& filler,
                                                                   const CGrammarValueSet* value,
                                                                   TUnfilledCore core) const
{
	if (isUnrestrictedDiathesis(restrictions))
		return CQuality();
	const CLexicalVariantList variants = filler.Collect();
	CQuality best = ImpossibleQuality;
	for (const CRestrictionPair& restriction : restrictions) {
		for (const CLexicalVariant& variant : variants) {
			const CQuality quality = CalculateDiathesisRestrictionQuality(restriction, *variant.Class, value, core);
			// Zero is what a met restriction gives, so the remaining pairs need not be tried. If
			// the filler has no variants, the loop rates nothing and the result stays
			// ImpossibleQuality.
			if (quality == CQuality())
				return quality;
			best = std::max(best, quality);
		}
	}
	return best;
}
