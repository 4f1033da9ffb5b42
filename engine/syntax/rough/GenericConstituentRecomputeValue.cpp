// Classes, grammar value and word order of a constituent, brought into line with its model and its relations.

#include "dictionary/forms/Punctuator.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/models/SlotDemands.h"
#include "syntax/rough/BracketCompatibility.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/word_order/OrderRankCalculator.h"

// --- Parts of composite words

// The whole that the core is a part of, if it is written together with its neighbours.
static std::pair<int, int> findCompositeAroundCore(const CGenericConstituent& part)
{
	// Each walk goes outwards until a position without the joining punctuator. For a core from 4
	// to 5 with a joint at 4 but none at 3 or 5, the result is 3 to 5. With no joint at either
	// edge the core itself comes back.
	const CGenericConstituentsGraph& graph = *part.Graph;
	const std::uint32_t join = GetPunctuatorSet(graph.Dictionary.Header().CompositeJoinPunctuator);
	const auto isJoint = [&](int position) { return (graph.LogCoords->GetPosition(position).Punctuators & join) != 0; };
	int begin = part.CoreBegin;
	while (begin >= 0 && isJoint(begin))
		--begin;
	int end = part.CoreEnd;
	while (end < graph.GetPositionCount() && isJoint(end))
		++end;
	return {begin, end};
}

// One word for what the part would cover with its children.
static bool isWiderFormOf(const CGenericConstituent& wider, const CGenericConstituent& part)
{
	// The wider core must be strictly longer, or the part would count as a wider form of itself
	// and lose all its own classes.
	return wider.CoreBegin <= part.CoreBegin && wider.CoreEnd >= part.CoreEnd &&
	       wider.CoreEnd - wider.CoreBegin > part.CoreEnd - part.CoreBegin && wider.IsWordOfDictionary() &&
	       wider.IsAlive() && wider.HyphenoidId == part.HyphenoidId && wider.Model->Paradigm == part.Model->Paradigm &&
	       part.CanBeginAt(wider.CoreBegin) && part.CanEndAt(wider.CoreEnd);
}

// Where the dictionary knows a composite as a whole, its head doesn't compete for the same meanings.
static void excludeClassesOfWiderForms(CGenericConstituent& part)
{
	if (!part.IsWordOfDictionary() || !part.IsAlive())
		return;
	// A core that isn't joined to anything has no wider form, which spares the pass over all
	// constituents.
	const auto [begin, end] = findCompositeAroundCore(part);
	if (begin == part.CoreBegin && end == part.CoreEnd)
		return;

	// Class indices belong to one model, so they can't be compared between two constituents. The
	// numbers of the semantic classes can.
	CShortArray<std::int32_t, 8> taken;
	for (const CGenericConstituent* const wider : part.Graph->Constituents) {
		if (wider->CoreBegin < begin || wider->CoreEnd > end || !isWiderFormOf(*wider, part))
			continue;
		for (const int index : wider->LexicalClasses)
			AddOnce(taken, wider->Model->GetClass(index).GetSemanticClass().GetNumber());
	}
	for (const int index : part.LexicalClasses) {
		if (IsLexicalClassInClassList(part.Model->GetClass(index), taken))
			part.LexicalClasses.Remove(index);
	}
}

// --- Parents, brackets and grammatical children

void CGenericConstituent::RefreshParentSideGrammemes()
{
	// A left child needs a parent to its right. If the core ends at 4 and no parent begins at 4 or
	// later, the left grammeme goes; the right one is treated likewise. Without parents both go. A
	// category emptied here is noticed later in RecomputeGrammarValue().
	const CMainHeader& header = Graph->Dictionary.Header();
	if (!Graph->HasConstituentBeginningAtOrAfter(Parents, CoreEnd))
		GrammarValue.ExcludeGrammeme(header.LeftChildGrammeme);
	if (!Graph->HasConstituentEndingAtOrBefore(Parents, CoreBegin))
		GrammarValue.ExcludeGrammeme(header.RightChildGrammeme);
}

// A word of a kind that is written small, but here it isn't.
static bool hasCapitalToExplain(const CGenericModel& model)
{
	constexpr CWordCaseTypes small = {Morphology::WCT_OccasionalProper, Morphology::WCT_Lower};
	// One active arc is enough: its case types are known, none of them is small, and yet its
	// classifying types include a small one.
	for (std::uint32_t arcs = model.ActiveArcs; arcs != 0; arcs &= arcs - 1) {
		const CGenericLexicalArc& arc = *model.Arcs[std::countr_zero(arcs)];
		if (!arc.CaseTypes.IsEmpty() && !arc.CaseTypes.ContainsAny(small) &&
		    arc.ClassifyingCaseTypes.ContainsAny(small))
			return true;
	}
	return false;
}

void CGenericConstituent::RefreshCapitalizationGrammeme()
{
	if (!HasCore() || IsBracketed() || !hasCapitalToExplain(*Model))
		return;
	// Brackets that ask for capitals, such as those of a title, can account for the capital, and
	// any ancestor will do. Otherwise the default grammeme of the category is ruled out, and a
	// constituent that can't do without it is cleared.
	const bool isExplained = std::ranges::any_of(Ancestors, [&](int id) {
		const CGenericConstituent& ancestor = Graph->GetConstituent(id);
		return ancestor.IsBracketed() && GetBracketCapitalization(ancestor, this) != SembraEngine::TC_Normal;
	});
	const CMainHeader& header = Graph->Dictionary.Header();
	const TGrammeme usual = CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::CapitalizationCategory);
	if (!isExplained && !GrammarValue.ExcludeGrammeme(usual))
		Clear();
}

// A grammatical slot with agreement, for which the constituents in the graph are the only fillers.
static bool isNarrowedByItsFillers(const CGenericConstituent& parent, const CGenericChildSlot& slot)
{
	// Slots that a rule may fill, or that have an external filler, are left alone: the fillers
	// found in the graph don't tell everything about them.
	return slot.GetSlot().GetType() == TSurfaceSlotType::Grammar && slot.IsLive() &&
	       FindSlotAgreement(slot.GetSlot()) != nullptr && !parent.HasExternalFiller(slot.SlotInstance) &&
	       !parent.Graph->RuleSlots.Contains(slot.GetSlotNumber());
}

static CGrammarValueSet uniteValuesOfSlotFillers(const CGenericConstituent& parent, const CGenericChildSlot& slot)
{
	// The union starts from no values, so a slot whose fillers have all dropped out yields nothing
	// to agree with.
	auto united = CGrammarValueSet::CreateUniversal(parent.Graph->Dictionary, CGrammarValueSet::TValues::None);
	for (int id = 0; id < parent.SlotFillerTable.GetRowCount(); ++id) {
		if (!parent.IsAttached(id, slot.Index) && !parent.SlotFillerTable.IsShared(id, slot.Index))
			continue;
		const CGenericConstituent& filler = parent.Graph->GetConstituent(id);
		// Order ranks may have been lost on one side since the filler was attached. Such a filler
		// must not lend its grammemes any more.
		const bool hasLostItsSide = (parent.CanHaveOnLeft(filler) && !slot.HasLeftRanks()) ||
		                            (parent.CanHaveOnRight(filler) && !slot.HasRightRanks());
		if (filler.IsAlive() && !hasLostItsSide)
			united.UniteByCategories(filler.GrammarValue);
	}
	return united;
}

static CDynamicBitSet withSharedFillings(CDynamicBitSet slots, const CDynamicBitSet& sharedSlots)
{
	slots.Unite(sharedSlots);
	return slots;
}

void CGenericConstituent::RefreshFilledSlotGrammarValue()
{
	// Shared fillers from a coordination count as much as attached ones, so both pairs of sets are
	// united.
	CDynamicBitSet filled = withSharedFillings(LeftFilledSlots, SecondLeftFilledSlots);
	filled.Unite(withSharedFillings(RightFilledSlots, SecondRightFilledSlots));
	for (const int index : filled) {
		const CChildSlot& slot = Model->ChildSlots[index];
		if (!isNarrowedByItsFillers(*this, slot))
			continue;
		// There are two ways to go on: leave the slot empty, or agree with a filler. The copy must
		// be taken before the next call narrows GrammarValue to the first way; the second is then
		// united with it. Each further slot starts from the result of the previous one.
		CGrammarValueSet withFiller = GrammarValue;
		if (!Model->RestrictValueToFormsWithoutSlot(slot, GrammarValue))
			GrammarValue.Clear();
		if (slot.SlotInstance->FilterParentGrammarValueByFiller(uniteValuesOfSlotFillers(*this, slot), withFiller) &&
		    Model->CheckSlotFormsGrammarValue(slot, withFiller))
			GrammarValue.Unite(withFiller);
	}
}

// --- The whole

static bool keepWhatParentsMaySee(CGenericConstituent& constituent)
{
	// ChildGrammarValue is cut down first, by the model and by the present value, and then cuts
	// the present value in turn. Both end up consistent, which the reverse order wouldn't give.
	constituent.ChildGrammarValue.Intersect(constituent.Model->GrammarValue);
	constituent.ChildGrammarValue.Intersect(constituent.GrammarValue);
	return constituent.GrammarValue.IntersectCheckingCategories(constituent.ChildGrammarValue);
}

static bool keepOrdersOfFilledSlots(CGenericConstituent& constituent)
{
	const CGenericModel& model = *constituent.Model;
	if (model.OrderRanks == nullptr)
		return true;
	// The filled slots select the order ranks first, and the ranks that remain then filter the
	// grammar value. Either step may fail, and the caller clears the constituent.
	const CDynamicBitSet left = withSharedFillings(constituent.LeftFilledSlots, constituent.SecondLeftFilledSlots);
	const CDynamicBitSet right = withSharedFillings(constituent.RightFilledSlots, constituent.SecondRightFilledSlots);
	return model.OrderRanks->SelectRanksByChildren(constituent.GrammarValue, left, right, constituent.OrderRanks) &&
	       model.Paradigm->FilterGrammarValueBySelectedVariants(constituent.OrderRanks, constituent.GrammarValue);
}

// If its own children and the conjuncts on one side don't make it possible, it needs a conjunct on the other side.
static bool requireIndispensableConjuncts(CGenericConstituent& constituent)
{
	const CCoordinationGrammemes grammemes(constituent.GrammarValue);
	const CGrammarValueSet byChildren = CGrammarValueSet::Union(constituent.LeftGrammarValues.GetLastValue(),
	                                                            constituent.RightGrammarValues.GetLastValue());
	// Suppose that the children and the right conjuncts together leave a category empty. Then
	// something must come from the left, so both NotPreceded and Uncoordinated are excluded. The
	// second call does the same with the sides exchanged; if both apply, conjuncts are needed on
	// both sides.
	const auto require = [&](const CGrammarValueIntervals& byOneSide, TGrammeme noneOnOtherSide) {
		return !CGrammarValueSet::Union(byChildren, byOneSide.GetLastValue()).HasEmptyCategory() ||
		       (constituent.GrammarValue.ExcludeGrammeme(noneOnOtherSide) &&
		        constituent.GrammarValue.ExcludeGrammeme(grammemes.Uncoordinated));
	};
	return require(constituent.RightConjunctGrammarValues, grammemes.NotPreceded) &&
	       require(constituent.LeftConjunctGrammarValues, grammemes.NotFollowed);
}

static void keepOuterSeparatorsOfRules(CGenericConstituent& conjunct)
{
	// Flags are only taken away here. With 0110 earned and 0011 allowed by the rules, 0010 stays;
	// an empty set of rules leaves 0.
	const auto keep = [&](std::uint32_t& earned, const CDynamicBitSet& rules, auto getSeparator) {
		if (earned == 0)
			return;
		std::uint32_t separators = 0;
		for (const int rule : rules)
			separators |= GetPunctuatorSet((conjunct.Graph->Dictionary.ConjunctionRules()[rule]->*getSeparator)());
		earned &= separators;
	};
	keep(conjunct.ConjunctionFlags, conjunct.LeftConjunctRules, &CConjunctionRule::GetOuterLeftSeparator);
	// These are handed down a chain, so any rule of the sentence may have earned them.
	if (conjunct.RightConjunctRules.IsEmpty())
		conjunct.ConjunctionFlags2 = 0;
	keep(conjunct.ConjunctionFlags2, conjunct.Graph->CandidateConjunctionRules,
	     &CConjunctionRule::GetOuterRightSeparator);
}

void CGenericConstituent::NarrowExtentGrammarValues()
{
	// No extent may offer a value that the constituent as a whole has lost, so this has to follow
	// each narrowing of GrammarValue that is to be seen by extent.
	LeftGrammarValues.IntersectAll(GrammarValue);
	RightGrammarValues.IntersectAll(GrammarValue);
	LeftConjunctGrammarValues.IntersectAll(GrammarValue);
	RightConjunctGrammarValues.IntersectAll(GrammarValue);
}

void CGenericConstituent::RecomputeGrammarValue()
{
	if (!IsAlive())
		return;
	// Classes come first, because losing the last of them makes the work on grammar values
	// pointless. Both steps can take classes away, hence the second check of IsAlive() below.
	LexicalClasses.Intersect(Model->ActiveClasses);
	excludeClassesOfWiderForms(*this);
	if (!IsAlive() || GrammarValue.IsNullOrClear())
		return Clear();

	// The three refreshes narrow the value by parents, capitals and fillers. The checks after them
	// rely on the narrowed value, and the first that fails clears the constituent.
	RefreshParentSideGrammemes();
	RefreshCapitalizationGrammeme();
	RefreshFilledSlotGrammarValue();
	if (!keepWhatParentsMaySee(*this) || !keepOrdersOfFilledSlots(*this) || !requireIndispensableConjuncts(*this))
		return Clear();
	Model->FilterGrammarValueByParadigm(GrammarValue);
	if (GrammarValue.HasEmptyCategory())
		return Clear();

	// The value is final at this point, so it can be passed on to the intervals.
	NarrowExtentGrammarValues();
	keepOuterSeparatorsOfRules(*this);
}
