/*
 * Ranks and filters the fillers of a child slot and works out what conjuncts gain from each other.
 * The fillers form a linked list, which sorting puts in order, best first, and cuts to a maximum
 * length. The filters differ only in the test that they hand to FilterSlotFillers. The shares of
 * two conjuncts come from the generic graph, are weighed against the ranking of the neighbour's
 * fillers and end up in the Conjunction component of each link. The ranking key contains that
 * component, so it is taken out before new values are calculated, and lists are sorted after it
 * has been set.
 */
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/PreciseConstituent.h"
#include "syntax/precise/SlotFillingContext.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- Ranking

void CPreciseConstituent::SortFillerVariants(int slot)
{
	// Also for a single filler: lists are sorted because something about their children has changed.
	AreSlotVariantsPrepared = false;
	CPreciseChildSlot& sorted = Children[slot];
	if (sorted.Head().Next == nullptr)
		return;

	struct CRankedLink {
		CQuality Key;
		CPreciseFillerLink* Link;
	};
	// One place more than the maximum, because a link is inserted before the worst one is dropped.
	CShortArray<CRankedLink, CPreciseChildSlot::MaxFillerCount + 1> best;
	for (CPreciseFillerLink& link : sorted.Fillers()) {
		const CQuality key = link.GetRankingKey();
		// The list runs from high to low, and upper_bound places a link behind those with an equal
		// key, so equals keep their order: a new 3 goes behind both in 5, 3, 3.
		best.insert(std::ranges::upper_bound(best, key, std::greater(), &CRankedLink::Key), {key, &link});
		if (best.size() > CPreciseChildSlot::MaxFillerCount)
			best.pop_back();
	}

	// Relinking has to wait until the loop above is done, as that loop still follows the old Next
	// pointers. The null at the end cuts off the links that were dropped.
	CPreciseFillerLink** tail = &sorted.FillerVariants;
	for (const CRankedLink& ranked : best) {
		*tail = ranked.Link;
		tail = &ranked.Link->Next;
	}
	*tail = nullptr;
}

// --- Filters

TFilterResult CPreciseConstituent::FilterSlotFillersByLinkEvaluation(int slot)
{
	CSlotFillingContext context(*this, CSlotFillingContext::TStatistics::Cached);
	PreciseModel->GetFillerRestrictions(*Children[slot].SurfaceSlot, LexicalClasses, GrammarValue,
	                                    context.SemanticSlots);
	// A lexical slot without any semantic slot left has nothing that its fillers could be
	// evaluated for. The answer is given without touching the list.
	if (context.SemanticSlots.empty() && Children[slot].IsLexical())
		return TFilterResult::NonePassed;
	return FilterSlotFillers(slot, [&](CPreciseFillerLink& link) { return EvaluateChildLink(context, slot, link); });
}

bool CPreciseConstituent::RefilterSlotFillersBySemanticLinks(int slot)
{
	CArray<CFillerCondition> restrictions;
	const TFilterResult result = FilterSlotFillers(
		slot, [&](CPreciseFillerLink& link) { return EvaluateSemanticLink(slot, link, restrictions); });
	// Also where all failed: a tolerant check keeps them, and their evaluation has wiped these components.
	if (!Children[slot].IsEmergency()) {
		UpdateSlotQualities(slot);
		UpdateAgreementComponents(slot);
	}
	// Losing some of the fillers still counts as success.
	return result != TFilterResult::NonePassed;
}

TFilterResult CPreciseConstituent::FilterSlotFillersByGrammeme(int slot, TGrammeme grammeme)
{
	return FilterSlotFillersByGrammemes(slot, {&grammeme, 1});
}

TFilterResult CPreciseConstituent::FilterSlotFillersByGrammemes(int slot, std::span<const TGrammeme> grammemes)
{
	// Without this, any_of over no grammemes would be false for each filler and reject them all,
	// though nothing was asked for.
	if (grammemes.empty())
		return TFilterResult::AllPassed;
	return FilterSlotFillers(slot, [&](const CPreciseFillerLink& link) {
		// One of the grammemes is enough; the filler need not allow them all.
		return std::ranges::any_of(grammemes,
		                           [&](TGrammeme one) { return link.Child->GrammarValue.AllowsGrammeme(one); });
	});
}

TFilterResult CPreciseConstituent::FilterSlotFillersByPunctuators(int slot, std::uint32_t left, std::uint32_t right)
{
	return FilterSlotFillers(slot, [&](const CPreciseFillerLink& link) {
		// Every required bit must be allowed on its side. For 0110 on the left, allowed 0111
		// leaves nothing and passes, while 0011 leaves 0100 and fails. A zero asks for nothing.
		return (left & ~link.Child->LeftPunctuators.GetAllowedPunctuators()) == 0 &&
		       (right & ~link.Child->RightPunctuators.GetAllowedPunctuators()) == 0;
	});
}

TFilterResult CPreciseConstituent::FilterSlotFillersForSyntacticGraph(int slot, CPreciseConstituentMap<bool>& memo,
                                                                      int debugId)
{
	const CSurfaceSlotInstance& instance = *Children[slot].SurfaceSlot;
	return FilterSlotFillers(slot, [&](const CPreciseFillerLink& link) {
		// The filler's own graph is filtered first, so the grammar check sees the value that the
		// filler has after that.
		return FilterSyntacticGraph(*link.Child, memo, debugId) &&
		       instance.CheckFillerGrammarValue(link.Child->GrammarValue, GrammarValue);
	});
}

// --- How well conjuncts go together

namespace {

// The statistics of conjuncts are kept apart for these.
enum TConjunctPairKind { ConjunctsInOneSlot = 1, ConjunctsInDifferentSlots = 2 };

// What each of two conjuncts gets for standing beside the other.
struct CConjunctShares {
	// Seen from the filler that is being rated, whichever side it stands on.
	CQuality Own;
	CQuality Partner;
};

bool areOneConjunctReading(const CPreciseConstituent& a, const CPreciseConstituent& b)
{
	return &a == &b || (a.GetEffectiveModel().GenericModel == b.GetEffectiveModel().GenericModel &&
	                    a.GetEffectiveClasses() == b.GetEffectiveClasses());
}

// With this test no answer is shared between different fillers, so each one is calculated for
// itself.
bool areOneConjunct(const CPreciseConstituent& a, const CPreciseConstituent& b) { return &a == &b; }

// The fillers of a slot mostly differ in their subtrees alone, so an answer for one serves all that are like it.
template <class TAnswer, auto AreAlike>
class CConjunctAnswers {
public:
	// The calculation runs only if no like filler has been seen. The entries point to fillers and
	// hold answers for one question, so a new object is needed for each slot and partner.
	template <class TCalculate>
	TAnswer Get(const CPreciseConstituent& filler, TCalculate calculate)
	{
		for (const CEntry& entry : entries) {
			if (AreAlike(*entry.Filler, filler))
				return entry.Answer;
		}
		entries.push_back({&filler, calculate()});
		return entries.back().Answer;
	}

private:
	struct CEntry {
		const CPreciseConstituent* Filler;
		TAnswer Answer;
	};
	CShortArray<CEntry, 8> entries;
};

CConjunctShares getConjunctShares(const CPreciseConstituent& parent, int slot, const CPreciseConstituent& filler,
                                  int otherSlot, const CPreciseConstituent& partner)
{
	const bool isOneSlot = parent.Children[slot].SurfaceSlot == parent.Children[otherSlot].SurfaceSlot;
	const bool isLeft = slot < otherSlot;
	// The graph wants the left reading first, so the two are put in text order and the answer is
	// turned back. For slot 3 with partner slot 2, the partner goes first and Own is the right
	// quality.
	const auto [left, right] = parent.GetGenericGraph().GetConjunctionQualities(
		isOneSlot ? ConjunctsInOneSlot : ConjunctsInDifferentSlots, (isLeft ? filler : partner).GetEffectiveReading(),
		(isLeft ? partner : filler).GetEffectiveReading());
	return isLeft ? CConjunctShares{left, right} : CConjunctShares{right, left};
}

CQuality getRankingKeyApart(const CPreciseFillerLink& link)
{
	// Without this, the result of an earlier round would enter the next one, and repeated updates
	// would drift.
	return link.GetRankingKey() - link.LinkQuality[TLinkComponent::Conjunction];
}

// How far the best filler of a slot moves when each gets an addition.
template <class TGetAddition>
CQuality getGainOfBestFiller(const CPreciseChildSlot& slot, TGetAddition getAddition)
{
	// The winner may change, so the gain is not simply the addition of one filler. With keys 10
	// and 8 and additions 0 and 5, the best goes from 10 to 13, a gain of 3. The slot must have a
	// filler, else both stay impossible.
	CConjunctAnswers<CQuality, areOneConjunctReading> known;
	CQuality bestWithout = ImpossibleQuality;
	CQuality bestWith = ImpossibleQuality;
	for (const CPreciseFillerLink& link : slot.Fillers()) {
		const CQuality apart = getRankingKeyApart(link);
		bestWithout = std::max(bestWithout, apart);
		bestWith = std::max(bestWith, apart + known.Get(*link.Child, [&] { return getAddition(*link.Child); }));
	}
	return bestWith - bestWithout;
}

// What the best choice in the other slot gains, or loses, when this filler's share counts too.
CQuality CalculatePairConjunctionQuality(const CPreciseConstituent& parent, int slot, const CPreciseConstituent& filler,
                                         int otherSlot)
{
	const CPreciseChildSlot& partners = parent.Children[otherSlot];
	// With a single partner, its key and share cancel out in the difference below, and only this
	// filler's own share remains.
	if (partners.Head().Next == nullptr)
		return getConjunctShares(parent, slot, filler, otherSlot, partners.Child()).Own;

	CConjunctAnswers<CConjunctShares, areOneConjunctReading> known;
	CQuality bestAlone = ImpossibleQuality;
	CQuality bestTogether = ImpossibleQuality;
	for (const CPreciseFillerLink& partner : partners.Fillers()) {
		const CConjunctShares shares = known.Get(
			*partner.Child, [&] { return getConjunctShares(parent, slot, filler, otherSlot, *partner.Child); });
		// The partner's share is in both sums, so the difference shows the effect of this filler's
		// share alone. Partners at 10 and 9 with own shares 1 and 4 give 11 and 13 against 10, so
		// the result is 3.
		const CQuality alone = getRankingKeyApart(partner) + shares.Partner;
		bestAlone = std::max(bestAlone, alone);
		bestTogether = std::max(bestTogether, alone + shares.Own);
	}
	return bestTogether - bestAlone;
}

CQuality CalculateConjunctionQuality(const CPreciseConstituent& parent, int slot, const CPreciseConstituent& filler)
{
	CQuality quality;
	// Only direct neighbours count, so the outer two of three conjuncts don't rate each other. The
	// index may be -1 or lie behind the last child, and AreInOneConjunctionGroup has to cope with
	// both.
	for (const int neighbour : {slot + 1, slot - 1}) {
		if (parent.AreInOneConjunctionGroup(slot, neighbour))
			quality += CalculatePairConjunctionQuality(parent, slot, filler, neighbour);
	}
	return quality;
}

// Answers whether a link changed.
template <auto AreAlike>
bool setConjunctionComponents(CPreciseConstituent& parent, int slot)
{
	const bool isConjunct =
		parent.AreInOneConjunctionGroup(slot, slot + 1) || parent.AreInOneConjunctionGroup(slot, slot - 1);
	CConjunctAnswers<CQuality, AreAlike> known;
	bool isChanged = false;
	for (CPreciseFillerLink& link : parent.Children[slot].Fillers()) {
		const auto calculate = [&] { return CalculateConjunctionQuality(parent, slot, *link.Child); };
		// A slot that is no conjunct gets zero, which removes what an earlier conjunction has
		// left. The operator doesn't stop at the first change, so every link is set.
		isChanged |= link.LinkQuality.Set(TLinkComponent::Conjunction,
		                                  isConjunct ? known.Get(*link.Child, calculate) : CQuality());
	}
	return isChanged;
}

// Classes of semantic slots; those without one count as a class of their own.
using CConjunctSlotClasses = CShortArray<int, 8>;

bool expressesSlotClass(const CPreciseFillerLink& link, int slotClass)
{
	// A link without a semantic slot matches no class.
	return link.SemanticSlot != nullptr && link.SemanticSlot->GetInfo().GetClassIndex() == slotClass;
}

// Those that each of the conjuncts can express.
CConjunctSlotClasses findCommonSlotClasses(std::span<const CPreciseChildSlot> conjuncts)
{
	CConjunctSlotClasses common;
	// A common class must occur in the first conjunct, so its fillers supply all candidates. With
	// classes 4, 7, 4 there and 7, 9 in the second, the result is 7 alone. For a single conjunct,
	// all of its classes count as common.
	for (const CPreciseFillerLink& first : conjuncts.front().Fillers()) {
		if (first.SemanticSlot == nullptr)
			continue;
		const int slotClass = first.SemanticSlot->GetInfo().GetClassIndex();
		const auto canExpress = [&](const CPreciseChildSlot& conjunct) {
			return std::ranges::any_of(conjunct.Fillers(), [&](const CPreciseFillerLink& link) {
				return expressesSlotClass(link, slotClass);
			});
		};
		if (std::ranges::find(common, slotClass) == common.end() &&
		    std::ranges::all_of(conjuncts.subspan(1), canExpress))
			common.push_back(slotClass);
	}
	return common;
}

void penalizeUnlikeConjuncts(CPreciseChildSlot& slot, const CConjunctSlotClasses& common, CQuality penalty)
{
	for (CPreciseFillerLink& link : slot.Fillers()) {
		const auto isExpressed = [&](int slotClass) { return expressesSlotClass(link, slotClass); };
		// Links without a semantic slot go free. If the conjuncts have no class in common, every
		// link that has one pays.
		if (link.SemanticSlot != nullptr && std::ranges::none_of(common, isExpressed))
			link.LinkQuality.Add(TLinkComponent::Conjunction, penalty);
	}
}

} // namespace

// Sets the components but doesn't sort. The answer tells whether any link has changed and the
// order may be out of date.
bool CPreciseConstituent::UpdateConjunctionComponents(int slot)
{
	return setConjunctionComponents<areOneConjunctReading>(*this, slot);
}

// Rates a run of conjuncts in the same surface slot and returns the first slot behind it, so a
// caller can go on from there. A slot without a conjunction is passed over, and the answer is the
// next slot.
int CPreciseConstituent::EvaluateConjunctionGroup(int slot)
{
	int end = slot + 1;
	if (!Children[slot].HasConjunctionWithNext())
		return end;
	while (AreInOneConjunctionGroup(slot, end) && Children[end].SurfaceSlot == Children[slot].SurfaceSlot)
		++end;

	// Found before the loop, because sorting may drop fillers and with them some classes that the
	// conjuncts have in common.
	const CConjunctSlotClasses common = findCommonSlotClasses(std::span(Children).subspan(slot, end - slot));
	const CQuality penalty = GetQualityCalculator().Parameters().NonHomomgeniousSemanticConjunctionPenalty;
	for (int conjunct = slot; conjunct < end; ++conjunct) {
		// The order is fixed: this overwrites the component, the penalty is added on top, and
		// sorting needs the finished sum.
		setConjunctionComponents<areOneConjunct>(*this, conjunct);
		penalizeUnlikeConjuncts(Children[conjunct], common, penalty);
		SortFillerVariants(conjunct);
	}
	return end;
}

CQuality CPreciseConstituent::CalculatePairGain(int pair) const
{
	// For each left filler, the inner call finds how far the best right one moves when both shares
	// count, and the outer call does the same for the left slot with that as the addition. With
	// one left filler and right ones at 10 and 8 with shares of 1 and 4 in sum, the best goes from
	// 10 to 12, so the gain is 2. No link is changed.
	return getGainOfBestFiller(Children[pair], [&](const CPreciseConstituent& left) {
		return getGainOfBestFiller(Children[pair + 1], [&](const CPreciseConstituent& right) {
			const CConjunctShares shares = getConjunctShares(*this, pair, left, pair + 1, right);
			return shares.Own + shares.Partner;
		});
	});
}
