/*
 * Finds the surface slots that each child of a constituent can take and rates them for the search
 * over combinations. Initialize groups the coordinated children, then takes the children from last
 * to first: it collects lexical choices, pairs them with slots, and joins the resulting variants
 * to the combinations before it goes on. A variant may also be deferred, holding a penalty but no
 * slot until ExpandVariant turns it into real places. Emergency mode keeps or invents slots that
 * would otherwise be refused, at a price. The reason for the latest refusal is kept in
 * failureText.
 */
#include "synthesis/hypotheses/ChildDiathesesGenerator.h"

#include "dictionary/grammar_values/AgreementRule.h"
#include "dictionary/rules/CompiledRules.h"
#include "semantics/translations/Translation.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/hypotheses/TranslationHypothesesCreator.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using CAlternatives = CObjectList<CAlternativeImplementationRule>;

// Other ways to say what a class says.
const CAlternatives& getAlternatives(const CSemanticClass& semanticClass)
{
	const CSemanticClassRules* const rules = semanticClass.GetRules();
	return rules != nullptr ? rules->GetAlternativeImplementationRules() : TableOrEmpty<CAlternatives>(nullptr);
}

// Only what makes it worse counts.
CQuality getBestPenalty(const CAlternatives& alternatives)
{
	// An empty list would leave this value standing, but both callers ask only when there is a
	// rule. Qualities -3 and -5 give -3, while -3 and 2 give zero.
	CQuality best = ImpossibleQuality;
	for (const CAlternativeImplementationRule* const rule : alternatives)
		best = std::max(best, CQuality(rule->GetQuality()));
	return std::min(best, CQuality());
}

bool hasOthersThan(const CAlternatives& alternatives, const CAlternatives& known)
{
	return std::ranges::any_of(alternatives, [&](const CAlternativeImplementationRule* rule) {
		return std::ranges::find(known, rule) == known.end();
	});
}

template <class TLevels, class TVisit>
void forEachSlot(const TLevels& levels, TVisit visit)
{
	for (const CSyntParadigmLevel* const level : levels) {
		for (const CSyntForm* const form : *level)
			std::ranges::for_each(form->GetSurfaceSlots(), visit);
	}
}

// Those that take any filler, in whichever form of the word.
CArray<const CSurfaceSlotInstance*> collectUnrestrictedSlots(const CSynthesisModel& model)
{
	CArray<const CSurfaceSlotInstance*> slots;
	// One slot can belong to several forms and is then visited once for each, so duplicates are
	// dropped here.
	forEachSlot(*model.AllLevels, [&](const CSurfaceSlotInstance* slot) {
		const bool isRestricted = slot->GetFillerExpression() != nullptr || slot->GetRequiredClass() != UndefinedClass;
		if (!isRestricted)
			AddOnce(slots, slot);
	});
	return slots;
}

// For a child that its parent has no slot for. Where no form opens the default slot, one that asks for nothing does.
const CSurfaceSlotInstance& findDefaultSlot(const CSemanticDictionary& dictionary)
{
	const CSurfaceSlotInstance* found = nullptr;
	// The default slot replaces an emergency slot found earlier, but not the other way round.
	// Among emergency slots the first is kept, among default ones the last, so the walk cannot
	// stop early.
	const auto consider = [&](const CSurfaceSlotInstance* slot) {
		if (slot->GetSlotNumber() == dictionary.Header().DefaultSurfaceSlot ||
		    (found == nullptr && slot->IsEmergencySlot()))
			found = slot;
	};
	for (const CSyntParadigm* const paradigm : dictionary.SyntParadigms()) {
		forEachSlot(paradigm->GetUniversalLevels(), consider);
		forEachSlot(paradigm->GetLexicalLevels(), consider);
	}
	Verify(found != nullptr, "the dictionary has no slot for what fits nowhere");
	return *found;
}

// The lexical choices for a child, with the translations that each can take.
void collectChoices(const CConstituentHypothesis& child, CConstituentHypotheses& choices)
{
	CConstituentHypotheses plain, translated;
	child.GenerateHypotheses(CConstituentHypothesis::TPass::First, plain);
	for (CConstituentHypothesis* const choice : plain) {
		choices.push_back(choice);
		CTranslationHypothesesCreator(*choice).CreateHypotheses(translated);
		choices.insert(choices.end(), translated.begin(), translated.end());
	}
}

} // namespace

CChildDiathesesGenerator::CChildDiathesesGenerator(const CConstituentHypothesis& hypothesis)
	: hypothesis(hypothesis),
	  constituent(*hypothesis.Constituent),
	  model(*constituent.Model),
	  parameters(hypothesis.QualityCalculator.Parameters()),
	  isEmergency(hypothesis.Synthesizer.IsEmergencyMode()),
	  rater(hypothesis),
	  combinations(constituent.ChildCount(), *this)
{
	CSlotCompatibility& compatibility = combinations.Compatibility;
	compatibility.OrderRules = model.SyntParadigm->GetCommunicativeParadigm();
	compatibility.AllowedOrderRules = model.GetCommunicativeForms();
	compatibility.IsEmergency = isEmergency;
	compatibility.ConjunctPenalty = parameters.SythesisConjunctionPenalty;
	combinations.ForcedCombinationPenalty = parameters.EmergencyDiathesisPenalty;
}

bool CChildDiathesesGenerator::Initialize()
{
	collectConjuncts();
	// A child must have its variants before it is joined, and the first child that has none or
	// cannot be joined ends the work. A constituent without children succeeds at once.
	for (int child = constituent.ChildCount() - 1; child >= 0; --child) {
		if (!addVariants(child))
			return false;
		if (!combinations.JoinChild(child)) {
			failureText = u"Incompatible diathesis";
			return false;
		}
	}
	// Clears what is left from refusals along the way: addVariants sets a text before it starts,
	// and a refused slot leaves one even if another slot fits.
	failureText = {};
	return true;
}

// Children of one coordination, however many links are between them.
void CChildDiathesesGenerator::collectConjuncts()
{
	CArray<CDynamicBitSet>& conjuncts = combinations.Compatibility.Conjuncts;
	conjuncts.resize(constituent.ChildCount());
	for (const CSemanticStructureConjunctionLink& link : hypothesis.Structure->ConjunctionLinks) {
		const int head = constituent.FindChildIndex(*link.Head), conjunct = constituent.FindChildIndex(*link.Conjunct);
		if (head == CConstituent::NoChild || conjunct == CConstituent::NoChild)
			continue;
		// Merges the groups of both ends. Links 0-1 and 1-2 first give {0, 1}, then {0, 1, 2},
		// which is written to all three; otherwise child 0 would still know only child 1.
		CDynamicBitSet together = conjuncts[head];
		together.Unite(conjuncts[conjunct]);
		together.Add(head);
		together.Add(conjunct);
		for (const int child : together)
			conjuncts[child] = together;
	}
}

// --- One child

CConstituentHypothesis& CChildDiathesesGenerator::createChildHypothesis(int child) const
{
	CConstituent& node = constituent.GetChild(child);
	auto& created = *new CConstituentHypothesis(node, *hypothesis.Structure, &hypothesis, hypothesis.Synthesizer);
	CQuality translations;
	for (const CTranslation* const translation : node.Translations) {
		if (translation->IsRoot())
			translations += translation->GetTotalQuality();
	}
	// Charges the share of the root translations' quality that SubtreeTranslationQuality leaves
	// over. If that parameter were a quarter of the unit, three quarters of the sum would be added
	// here.
	created.AddQuality(&CHypothesisQuality::Translation,
	                   (QualityUnit - parameters.SubtreeTranslationQuality) * translations);
	// The translations under trial belong to one node, so they are handed down only to the child
	// with that ID.
	if (hypothesis.TranslationHypothesesNodeID == node.ID) {
		created.TranslationHypotheses = hypothesis.TranslationHypotheses;
		created.TranslationHypothesesNodeID = node.ID;
	}
	return created;
}

bool CChildDiathesesGenerator::addVariants(int child)
{
	failureText = u"Lexical choice failure";
	const CConstituentHypothesis& unsettled = createChildHypothesis(child);
	CConstituentHypotheses choices;
	collectChoices(unsettled, choices);

	const CAlternatives& ownAlternatives = getAlternatives(*unsettled.Class);
	if (!ownAlternatives.IsEmpty()) {
		const auto best = std::ranges::max_element(choices, {}, &CConstituentHypothesis::Quality);
		// The unsettled child has not yet paid for a lexical choice, so the loss of the best one
		// is charged to its deferred variant. With -5 unsettled, a best choice of -7 and a best
		// rule of -1, the penalty is -3. A best choice of -4 would be a gain, and the gap counts
		// as zero.
		const CQuality gap = best != choices.end() ? (*best)->Quality - unsettled.Quality : CQuality();
		addDeferredVariant(unsettled, child, std::min(gap, CQuality()) + getBestPenalty(ownAlternatives));
	}
	CVariants& variants = combinations.GetVariants(child);
	for (const CConstituentHypothesis* const choice : choices) {
		const CAlternatives& alternatives = getAlternatives(*choice->Class);
		// A choice gets a deferred variant of its own only if its class brings a rule that the
		// unsettled class lacks. Otherwise the variant added above already covers its
		// alternatives.
		if (hasOthersThan(alternatives, ownAlternatives))
			addDeferredVariant(*choice, child, getBestPenalty(alternatives));
		addPlaces(*choice, child, TRefused::ForcedInEmergency, variants);
	}
	if (variants.empty())
		failureText = u"Can't create lexico-syntactic hypotheses";
	return !variants.empty();
}

void CChildDiathesesGenerator::addDeferredVariant(const CConstituentHypothesis& choice, int child, CQuality penalty)
{
	// A copy, because the emergency flag must not reach the original, which is still to be used
	// with ordinary slots.
	auto& unsettled = *new CConstituentHypothesis(choice);
	unsettled.IsEmergency = true;
	CChildDiathesisVariant& variant = combinations.GetVariants(child).emplace_back(CSlotVariant(), unsettled, child);
	variant.IsDeferred = true;
	variant.AlternativePenalty = penalty + parameters.AlternativeRepresenationPenalty;
	if (isEmergency)
		variant.Quality.Add(&CSlotLinkQuality::Emergency, parameters.EmergencyDiathesisPenalty);
}

void CChildDiathesesGenerator::addPlaces(const CConstituentHypothesis& choice, int child, TRefused refused,
                                         CVariants& variants)
{
	CSlotVariantArray slots;
	collectSlots(choice, slots);
	for (CSlotVariant& slot : slots) {
		// The variant is added first and judged in place. Neither rate nor attach touches the
		// list, so pop_back removes exactly this one. A refused variant stays only in emergency
		// mode and if the caller lets it be forced, and then it pays the penalty.
		CChildDiathesisVariant& variant = variants.emplace_back(std::move(slot), choice, child);
		rate(variant);
		if (attach(variant))
			continue;
		failureText = u"Can't attach semantic class to surface slot";
		if (isEmergency && refused == TRefused::ForcedInEmergency)
			variant.Quality.Add(&CSlotLinkQuality::Emergency, parameters.EmergencyDiathesisPenalty);
		else
			variants.pop_back();
	}
}

void CChildDiathesesGenerator::rate(CChildDiathesisVariant& variant) const
{
	const int child = variant.Position;
	const CSlotCompatibility& compatibility = combinations.Compatibility;
	rater.Rate(variant, {.IsConjunctOfPrevious = compatibility.AreConjuncts(child, child - 1),
	                     .IsConjunctOfNext = compatibility.AreConjuncts(child, child + 1)});
}

// Whether the values of parent and child allow the slot. Then the child is rated by what they leave of it.
bool CChildDiathesesGenerator::attach(CChildDiathesisVariant& variant) const
{
	const CSurfaceSlotInstance& slot = *variant.Instance;
	const CConstituentHypothesis& child = *variant.Hypothesis;
	if (!slot.CheckFillerGrammarValue(child.GrammarValue, constituent.GrammarValue))
		return false;
	// Narrows copies only, since this is one possible slot among several and must not bind the
	// parent or the choice. The agreement rule sees the narrowed child against the parent's full
	// value, and a rare agreement costs quality but does not refuse the slot.
	CGrammarValueSet childValue = child.GrammarValue, parentValue = constituent.GrammarValue;
	slot.RestrictFillerAndParentGrammarValues(childValue, parentValue);
	variant.ModelQuality = EstimateClassQuality(*child.Class, childValue);
	const CAgreementRule* const rule = slot.GetSlot().GetAgreementRule();
	if (rule != nullptr && !rule->IsSatisfiedByRegularVariants(constituent.GrammarValue, childValue))
		variant.Quality.Add(&CSlotLinkQuality::RareAgreement, parameters.RareTreeAgreementPenalty);
	return true;
}

// --- The slots of one choice

void CChildDiathesesGenerator::collectSlots(const CConstituentHypothesis& choice, CSlotVariantArray& slots)
{
	// Emergency slots are sought only after the unfit ones are gone, and are not put through
	// dropUnfitSlots themselves.
	collectModelSlots(choice, slots);
	dropUnfitSlots(choice, slots);
	if (slots.empty() && isEmergency)
		collectEmergencySlots(choice, slots);
}

void CChildDiathesesGenerator::collectModelSlots(const CConstituentHypothesis& choice, CSlotVariantArray& slots)
{
	// A surface slot that is already settled takes precedence over the semantic one. Without
	// either, the list stays empty and the earlier failure text stands.
	const std::uint16_t surfaceSlot = choice.GetSurfaceSlotNumber();
	if (surfaceSlot != UndefinedSurfaceSlot) {
		model.CollectSlotVariantsForSurfaceSlot(surfaceSlot, slots);
	} else if (choice.SemanticSlot == nullptr) {
		return;
	} else if (FindSemanticSlot(*hypothesis.Class, choice.SemanticSlot->GetNumber()) == nullptr) {
		failureText = u"Class hasn't semantic slot";
		return;
	} else {
		model.CollectSlotVariantsForSemanticSlot(choice.SemanticSlot->GetNumber(), slots);
	}
	if (slots.empty())
		failureText = u"Can't find diathesis";
}

void CChildDiathesesGenerator::dropUnfitSlots(const CConstituentHypothesis& choice, CSlotVariantArray& slots) const
{
	// Emergency mode forgives a slot that has no place in the order, but not a reduplication,
	// whose child must have the very class of its parent.
	std::erase_if(slots, [&](const CSlotVariant& variant) {
		const CSurfaceSlot& slot = variant.Instance->GetSlot();
		return (!isEmergency && !combinations.Compatibility.HasPlace(slot)) ||
		       (slot.IsReduplication() && choice.Class != hypothesis.Class);
	});
}

void CChildDiathesesGenerator::collectEmergencySlots(const CConstituentHypothesis& choice,
                                                     CSlotVariantArray& slots) const
{
	// Goes from the mildest means to the last: emergency variants for the semantic slot, then the
	// model's own slots that take any filler, then the default slot of the dictionary. Each is
	// tried only if those before gave nothing, and the last yields a slot or fails in Verify.
	if (choice.SemanticSlot != nullptr)
		model.CollectEmergencySlotVariants(choice.SemanticSlot->GetNumber(), slots);
	if (!slots.empty())
		return;

	const auto addForcedSlot = [&](const CSurfaceSlotInstance* instance) {
		CSlotVariant& variant = slots.emplace_back();
		variant.Instance = instance;
		variant.Quality.Add(&CSlotLinkQuality::Emergency, parameters.EmergencyDiathesisPenalty);
	};
	std::ranges::for_each(collectUnrestrictedSlots(model), addForcedSlot);
	if (slots.empty())
		addForcedSlot(&findDefaultSlot(model.GetDictionary()));
}

// --- For the search

bool CChildDiathesesGenerator::AcceptsSlots(std::span<const CSlotVariant* const> slots) const
{
	// Here the slots of a combination are tested together, whereas attach looks at the demands of
	// one slot alone.
	return model.CheckSlotVariantsGrammarValue(slots);
}

// Adds the places of each alternative to the caller's list under the same child position.
// Alternatives that fit no slot are dropped even in emergency mode, so the list may gain nothing.
void CChildDiathesesGenerator::ExpandVariant(const CChildDiathesisVariant& deferred, CVariants& variants)
{
	CConstituentHypotheses alternatives;
	deferred.Hypothesis->GenerateAlternativeRepresentations(alternatives);
	for (const CConstituentHypothesis* const alternative : alternatives)
		addPlaces(*alternative, deferred.Position, TRefused::Dropped, variants);
}
