// What a constituent scores by itself: its word, its forms, and the arrangement of its children.

#include "syntax/precise/PreciseConstituent.h"

#include "context/EngineContext.h"
#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/forms/SyntParadigm.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/punctuation/PrecisePunctuation.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/rough/WordFormLoss.h"
#include "syntax/trees/TextMarkupChecker.h"

namespace {

// The quality of a word in the rough graph holds the same evidence, and counts with the remaining share.
constexpr CQuality OwnLexicalEvidenceWeight = CQuality::FromReal(0.8);
// Together with the 0.8 above this makes one whole, so a change to one weight calls for a change
// to the other.
constexpr CQuality RoughLexicalEvidenceWeight = CQuality::FromReal(0.2);

// --- The word in the text

// How much less likely the best form that is left is than the best of the word.
CQuality CalculateLexicalVariantNGramDifference(const CPreciseConstituent& word)
{
	const CGenericModel& model = word.GetGenericModel();
	const CPreciseModel& precise = *word.PreciseModel;
	// Where there is no choice of forms, or the word does not stand for itself in the text, there
	// is nothing to compare and the difference is zero.
	if (word.IsBracketed || precise.IsProform() || precise.IsSubstitutedPronoun() || model.GrammarValues.size() < 2)
		return {};
	const auto isAdmitted = [&](const CGrammarValueSet& form) { return precise.AgreesWithGrammarValue(form); };
	// No value from the search counts as a loss of a whole unit. After the weight of 0.1 in
	// rateWrittenFormOfCore this costs a tenth of a unit.
	return FindWordFormLoss(model, precise.CoreSet, isAdmitted).value_or(-QualityUnit);
}

// Of the arc that needs the least correction.
CQuality rateSpellingOfCore(const CPreciseConstituent& word)
{
	const CQualityCalculatorBase& calculator = word.GetQualityCalculator().LexicalBase();
	std::optional<CQuality> best;
	// CoreSet is a bit mask over the arcs of the model, and clearing the lowest set bit moves on
	// to the next one. A mask of binary 1010 visits arcs 1 and 3.
	for (std::uint32_t arcs = word.PreciseModel->CoreSet; arcs != 0; arcs &= arcs - 1) {
		const CGenericLexicalArc& arc = *word.GetGenericModel().Arcs[std::countr_zero(arcs)];
		// One arc that needs no correction settles the matter for the whole core, whatever the
		// arcs before it would have cost.
		if (!arc.IsSpelledIncorrectly || arc.SpellingCorrectionCost == CQuality())
			return {};
		best = std::max(best.value_or(ImpossibleQuality),
		                calculator.CalculateSpellingCorrectionQuality(arc.SpellingCorrectionCost));
	}
	// Reached without a value only when the set of arcs is empty, which costs nothing.
	return best.value_or(CQuality());
}

CQuality rateWrittenFormOfCore(const CPreciseConstituent& word)
{
	constexpr CQuality FormLossWeight = CQuality::FromReal(0.1);
	const CQualityParameters& parameters = word.GetQualityCalculator().Parameters();
	// The loss of the form has its own small weight, while the spelling and the two penalties
	// below share the weight of the word's own evidence.
	CQuality quality = CalculateLexicalVariantNGramDifference(word) * FormLossWeight +
	                   rateSpellingOfCore(word) * OwnLexicalEvidenceWeight;
	// There may be no single core arc, so the pointer is tested before use. The two penalties are
	// independent, and an arc that is both rare and a composite fallback gets both.
	const CGenericLexicalArc* const arc = word.GetCoreArc();
	if (arc != nullptr && arc->IsRare)
		quality += parameters.RareMorphologicalFormPenalty * OwnLexicalEvidenceWeight;
	if (arc != nullptr && arc->IsCompositeFallback)
		quality += parameters.EmergencyLexicalModelPenalty * OwnLexicalEvidenceWeight;
	return quality;
}

CQuality rateLengthOfCore(const CPreciseConstituent& word)
{
	// A core from position 3 to 6 covers three steps and has two inner gaps, which earns the bonus
	// twice. A core of one step has none and earns nothing.
	const int innerGaps = word.CoreEnd - word.CoreBegin - 1;
	const CGenericLexicalArc* const arc = word.GetCoreArc();
	if (innerGaps <= 0 || word.IsBracketed || (arc != nullptr && arc->IsEmergency) ||
	    word.GetGenericModel().HasOnlySpecialLexemes())
		return {};
	return innerGaps * word.GetQualityCalculator().Parameters().MultiwordCoreLengthBonus;
}

void addQualitiesOfOvertCore(CPreciseConstituent& word)
{
	using enum TProperComponent;
	CProperQuality& quality = word.ProperQuality;
	// GenericModel receives a second term below, so these calls rely on Add accumulating and not
	// replacing.
	quality.Add(GenericModel, word.GetGenericModel().AbsorbedQuality);
	quality.Add(SyntForms, word.PreciseModel->CalculateSyntFormsQualityFor(word.LexicalClasses, word.GrammarValue));
	// Ellipsis items are not judged as a written word: neither spelling and form nor length is
	// rated for them.
	if (!word.HasEllipsisItems()) {
		quality.Add(GenericModel, rateWrittenFormOfCore(word));
		quality.Add(CoreLength, rateLengthOfCore(word));
	}
	// With the bonus flag already set, the lexical quality q counts as 0.2q + q = 1.2q, otherwise
	// as 0.2q. A bonus granted by AddCoreBonus is thus kept when the qualities are evaluated anew.
	const CQuality inGraph = word.GenericConstituent->LexicalQuality;
	quality.Add(LexemeNGramms,
	            inGraph * RoughLexicalEvidenceWeight + (word.IsNGramBonusApplied ? inGraph : CQuality()));
}

// --- Its meaning

template <class TRate>
CQuality rateBestPossibleItem(const CPreciseConstituent& constituent, TRate rate)
{
	// With no possible items the result stays at ImpossibleQuality, so callers ask only where a
	// choice of items exists.
	CQuality best = ImpossibleQuality;
	for (const int item : constituent.PossibleItems)
		best = std::max(best, rate(item));
	return best;
}

// Of equally good classes the last counts.
CLexicalVariantQuality rateBestClassOfWord(const CPreciseConstituent& word)
{
	const CGenericModel& model = *word.GetEffectiveModel().GenericModel;
	const CLexicalVariantQuality* best = nullptr;
	for (const int index : word.GetEffectiveClasses()) {
		const CLexicalVariantQuality& quality = model.GetLexicalVariantQuality(index, word.CapitalizationClass);
		// The comparison has to include equality to let a later class replace an earlier one with
		// the same total.
		if (best == nullptr || quality.Total >= best->Total)
			best = &quality;
	}
	if (best != nullptr)
		return *best;
	// Without classes the failure goes into Basic as well as Total, because
	// UpdateLexicalVariantQuality stores the separate parts and never the total.
	CLexicalVariantQuality none;
	none.Total = none.Basic = FailureQuality;
	return none;
}

CQuality rateClassesAgainstMarkup(const CPreciseConstituent& word)
{
	const auto markup = CTextMarkupChecker::Current();
	// The order separates three outcomes: classes that the markup does not admit fail, admitted
	// ones without a preferred class are neutral, and a preferred class earns its bonus.
	if (!markup.CheckLexicalClasses(*word.GenericConstituent, word.GetEffectiveClasses()))
		return FailureQuality;
	if (!markup.HasPreferredLexicalClass(*word.GenericConstituent, word.GetEffectiveClasses()))
		return {};
	return word.GetQualityCalculator().CalculatePreferredLexicalVariantQuality(
		word.GetEffectiveModel().GenericModel->Lexemes);
}

CQuality rateWordByAlignedText(const CPreciseConstituent& word, const CVariantSet& variants)
{
	if (!word.HasPlainCoreArc())
		return {};
	return word.GetQualityCalculator().CalculateParallelTextQuality(word.GenericConstituent->Graph->ParallelContext,
	                                                                variants);
}

// --- The roles of its children

// What the form costs that the most modest filler of the slot needs.
CQuality getLeastFormLossOfSlot(const CPreciseConstituent& parent, const CPreciseChildSlot& slot)
{
	// Losses are zero or negative here, so the greatest is the mildest. Fillers without a semantic
	// slot are passed over, and if none has one, ImpossibleQuality comes back;
	// CalculateSlotFormsQuality therefore checks the head of the slot before it asks.
	CQuality best = ImpossibleQuality;
	for (const CPreciseFillerLink& link : slot.Fillers()) {
		if (link.SemanticSlot == nullptr)
			continue;
		best = std::max(best, parent.PreciseModel->CalculateSemanticSlotLoss(
								  parent.LexicalClasses, parent.GrammarValue, *slot.SurfaceSlot, *link.SemanticSlot,
								  link.Child->GrammarValue, link.Child->GetFirstLexicalClass()));
		// Nothing can be milder than no loss, so the search stops. Returning zero also keeps a
		// positive value from counting as a reward.
		if (best >= CQuality())
			return {};
	}
	return best;
}

// Whether some filler plays the role, or another one of its class that leaves no room for it.
bool isRequiredRoleAccountedFor(const CPreciseConstituent& parent, const CSemanticSlot& required)
{
	const CSemanticSlotClassInfo* const roleClass = required.GetInfo().GetClass();
	// If a class admits one slot at a time, a filler in any role of that class takes the place of
	// the required one. If it allows several, or the role has no class, the number of the role
	// itself must match.
	const bool hasRivals = roleClass != nullptr && !roleClass->AllowsSeveralSlots();
	const auto accountsForIt = [&](const CPreciseFillerLink& link) {
		const CSemanticSlot* const role = link.SemanticSlot;
		return role != nullptr &&
		       (role->GetNumber() == required.GetNumber() || (hasRivals && role->GetInfo().GetClass() == roleClass));
	};
	return std::ranges::any_of(parent.Children, [&](const CPreciseChildSlot& slot) {
		return slot.IsLexical() && std::ranges::any_of(slot.Fillers(), accountsForIt);
	});
}

} // namespace

void CPreciseConstituent::EvaluateOwnQualities()
{
	// The table is shared by the next two calls: the variants are calculated first, and the
	// punctuation quality is then updated with the same table.
	CSlotPunctuationTable punctuationOfSlots(*this);
	CalculatePunctuatorVariants(*this, punctuationOfSlots);
	UpdatePunctuationQuality(*this, punctuationOfSlots);
	// Here PossibleItems numbers the variants of the required filling rule, and the best of those
	// left is what counts.
	if (RequiredFillingRuleVariants != nullptr) {
		const auto rate = [&](int variant) { return CQuality(GetRequiredFillingVariant(variant).GetQuality()); };
		ProperQuality.Add(TProperComponent::RequiredFiller, rateBestPossibleItem(*this, rate));
	}
	UpdateLexicalVariantQuality();
	// These terms are added, not set, so evaluating the same constituent again needs a
	// ProperQuality that has been cleared of them.
	if (IsOvert())
		addQualitiesOfOvertCore(*this);
	UpdateConjunctionQuality();
	UpdateStatisticsComponents();
}

void CPreciseConstituent::AddCoreBonus()
{
	// The order of the two tests matters: an omitted word returns before the exchange and keeps
	// its flag unset. The exchange then makes a second call do nothing.
	if (IsOvert() && !std::exchange(IsNGramBonusApplied, true))
		ProperQuality.Add(TProperComponent::LexemeNGramms, GenericConstituent->LexicalQuality);
}

CLexicalVariantQuality CPreciseConstituent::CalculateLexicalVariantQuality() const
{
	using Part = CLexicalVariantQuality;
	const CQualityParameters& parameters = GetQualityCalculator().Parameters();
	// A coreless constituent starts from zero, as it has no classes to rate; the search would
	// otherwise find none and report a failure.
	CLexicalVariantQuality quality = IsCoreless() ? CLexicalVariantQuality() : rateBestClassOfWord(*this);
	// Each term goes through this helper so that Total remains the sum of what was put into the
	// parts.
	const auto add = [&](CQuality Part::*part, CQuality term) {
		quality.*part += term;
		quality.Total += term;
	};
	if (IsCoreless()) {
		add(&Part::Basic, parameters.CorelessConstituentQuality);
	} else {
		add(&Part::Basic, rateClassesAgainstMarkup(*this));
		add(&Part::Basic, IsBracketed ? parameters.BracketedConstituentQuality : CQuality());
		add(&Part::ParallelAnalysis, rateWordByAlignedText(*this, GetEffectiveVariants()));
	}
	// The quality of the best construction that is still possible is booked under Capitalization,
	// so it is stored with that component.
	if (const auto constructions = GetBracketedConstructions(); !constructions.empty())
		add(&Part::Capitalization, rateBestPossibleItem(*this, [&](int i) { return constructions[i]->GetQuality(); }));
	if (IsOvert() && IsInCollocation)
		add(&Part::Basic, parameters.IdiomGrammarValueQuality);
	return quality;
}

void CPreciseConstituent::UpdateLexicalVariantQuality()
{
	using enum TProperComponent;
	const CLexicalVariantQuality quality = CalculateLexicalVariantQuality();
	// Set replaces the earlier value, so this method may be called again after the classes have
	// changed. Total is not stored, since the parts already contain it.
	ProperQuality.Set(LexicalVariantBasicQuality, quality.Basic);
	ProperQuality.Set(LexicalVariantParallelAnalysis, quality.ParallelAnalysis);
	ProperQuality.Set(LexicalVariantFrequencyBonus, quality.FrequencyBonus);
	ProperQuality.Set(LexicalVariantTopicBonus, quality.TopicBonus);
	ProperQuality.Set(LexicalVariantUserStatisticsBonus, quality.UserStatisticsBonus);
	ProperQuality.Set(LexicalVariantRareLexemePenalty, quality.RareLexemePenalty);
	ProperQuality.Set(Capitalization, quality.Capitalization);
}

CQuality CPreciseConstituent::CalculateSurfaceTreeStatisticsQuality() const
{
	if (!IsOvert() || SyntacticFormsMask == 0)
		return {};
	CShortArray<CSlotChild, 8> counted;
	int leftCount = 0;
	for (int slot = 0; slot < ChildCount(); ++slot) {
		const CPreciseConstituent& child = GetChild(slot);
		CSlotChild entry = {.SurfaceSlot = Children[slot].GetSlotNumber(),
		                    .Paradigm = child.GetGenericModel().Paradigm->GetNumber(),
		                    .FillerCount = CSlotChild::NotFilled};
		if (child.IsOvert()) {
			const CLogCoordPosition& end = GetLogCoords().GetPosition(child.End);
			// The length is a difference of ordinals, with one more if the child ends at a
			// composite join: ordinals 4 and 6 give 2, or 3 with the join.
			entry.FillerCount = end.Ordinal - GetLogCoords().GetPosition(child.Begin).Ordinal + end.IsCompositeJoin;
			// The conjunction is recorded at the earlier child, so it is looked up one slot back,
			// and the first child has none.
			entry.JoinsPrevious = slot > 0 && Children[slot - 1].HasConjunctionWithNext();
		} else if (!child.GrammarValue.AllowsGrammeme(GetDictionary().Header().ProformGrammeme)) {
			// An omitted child is counted only if it may be a proform, in which case it keeps the
			// mark NotFilled. Others leave no entry at all.
			continue;
		}
		counted.push_back(entry);
		// Taken from the size of the list and not from the slot number, because omitted children
		// may have been skipped. Two counted children before the core with a skipped one between
		// them give 2, not 3.
		if (ChildStartsBeforeCore(slot))
			leftCount = counted.size();
	}
	return GetQualityCalculator().CalculateChildrenSlotCombinationsQuality(GetOrderedWord(), GetOrderTemplates(),
	                                                                       counted, leftCount);
}

void CPreciseConstituent::UpdateStatisticsComponents()
{
	ProperQuality.Set(TProperComponent::LinkLengthAndLinearOrder, CalculateChildPairsQuality());
	ProperQuality.Set(TProperComponent::SurfaceTreeStatistics, CalculateSurfaceTreeStatisticsQuality());
}

// A level has one form for all its slots, so only the worst of them counts.
CQuality CPreciseConstituent::CalculateSlotFormsQuality() const
{
	struct CLevelLoss {
		TGrammarCategory Category;
		CQuality Loss;
	};
	CShortArray<CLevelLoss, 8> levels;
	const CSurfaceSlotInstance* previous = nullptr;
	for (const CPreciseChildSlot& slot : Children) {
		// Neighbouring children in the same surface slot are taken once, through the first of
		// them. The exchange updates the previous slot even when the child is then skipped for
		// lack of a semantic slot.
		if (std::exchange(previous, slot.SurfaceSlot) == slot.SurfaceSlot || slot.Head().SemanticSlot == nullptr)
			continue;
		const CLevelLoss needed = {slot.GetSlot().GetCategory(), getLeastFormLossOfSlot(*this, slot)};
		// Slots of one category share an entry that keeps the lowest value. Losses of -0.3 and
		// -0.5 in one category and -0.2 in another sum to -0.7, not to -1.0.
		if (const auto level = std::ranges::find(levels, needed.Category, &CLevelLoss::Category); level != levels.end())
			level->Loss = std::min(level->Loss, needed.Loss);
		else
			levels.push_back(needed);
	}
	CQuality sum;
	for (const CLevelLoss& level : levels)
		sum += level.Loss;
	return sum;
}

CQuality CPreciseConstituent::CalculateMissingRequiredSlotsQuality() const
{
	if (!IsOvert())
		return {};
	CQuality sum;
	// The roles come from the first lexical class alone, and the penalty is added once for each
	// role that is missing, so two missing roles cost twice as much.
	for (const CSemanticSlot* role : GetFirstLexicalClass().GetSemanticSlots()) {
		if (role->IsRequired() && !isRequiredRoleAccountedFor(*this, *role))
			sum += GetQualityCalculator().Parameters().MissingRequiredSemanticSlotPenalty;
	}
	return sum;
}

bool CPreciseConstituent::RemoveCollocationQuality()
{
	bool isChanged = std::exchange(IsRootOfCollocation, false);
	for (const CPreciseChildSlot& slot : Children) {
		// The assignment with |= evaluates its right side in any case, so the remaining links are
		// cleared even after a change has been found.
		for (CPreciseFillerLink& link : slot.Fillers())
			isChanged |= link.LinkQuality.Set(TLinkComponent::Collocation, {});
	}
	return isChanged;
}

bool CPreciseConstituent::RemoveCollocationQualityRecursively()
{
	bool isChanged = RemoveCollocationQuality();
	// The descent follows the child that each slot returns from Child(), not all of its fillers,
	// although the links of all fillers are cleared at each level reached.
	for (const CPreciseChildSlot& slot : Children)
		isChanged |= slot.Child().RemoveCollocationQualityRecursively();
	return isChanged;
}

void RecalculateParallelAnalysisQualities(CPreciseConstituent& root, CPreciseConstituentSet& visited)
{
	// A constituent may be reached through several parents, and the set keeps it from being
	// processed twice. It is added at the very end, so the links must not form a cycle.
	if (visited.Contains(root))
		return;
	root.ProperQuality.Set(TProperComponent::LexicalVariantParallelAnalysis,
	                       rateWordByAlignedText(root, root.GetVariants()));
	CArray<const CSemanticSlot*> roles;
	for (int slot = 0; slot < root.ChildCount(); ++slot) {
		const CPreciseChildSlot& filled = root.Children[slot];
		// The list is reused from slot to slot. For a slot that is not lexical it stays empty, and
		// its links then keep the semantic slots they have.
		roles.clear();
		if (filled.IsLexical())
			root.PreciseModel->GetFillerRestrictions(*filled.SurfaceSlot, root.LexicalClasses, root.GrammarValue,
			                                         roles);
		for (CPreciseFillerLink& link : filled.Fillers()) {
			CPreciseConstituent& child = *link.Child;
			// The child is brought up to date before the semantic slot of its link is chosen and
			// before the fillers are sorted, so both see its new quality.
			RecalculateParallelAnalysisQualities(child, visited);
			if (!roles.empty()) {
				root.ChooseSemanticSlot(link.LinkQuality, root.LexicalClasses, child, child.LexicalClasses,
				                        root.GetMarkupUse(child), *filled.SurfaceSlot, roles);
			}
		}
		// Sorted once all links of the slot are renewed, since the loop above still walks over the
		// fillers and their order depends on the results.
		root.SortFillerVariants(slot);
	}
	root.UpdateChildrenState();
	visited.Add(root);
}
