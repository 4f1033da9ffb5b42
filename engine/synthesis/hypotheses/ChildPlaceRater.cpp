/*
 * Scores how well one surface slot suits one child, seen from the parent that owns the slot. What
 * depends on the parent alone is worked out once in the constructor; Rate then takes a variant and
 * adds its findings to two sums inside it, the detailed Quality and the plain SlotPenalty. The
 * evidence comes from the child's class, its source slot, links of shared children and frequency
 * statistics. Since findings are added and nothing is reset, rating a variant twice would count
 * them twice. The variant needs its hypothesis and slot instance beforehand.
 */
#include "synthesis/hypotheses/ChildPlaceRater.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlotInvariant.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

constexpr CQuality BoostedSlotBonus = 10 * QualityUnit;
constexpr CQuality BrokenCompoundPenalty = -10 * QualityUnit;
// A relation counts for a quarter of its quality: 800 units add 200.
constexpr CQuality RelationShare = CQuality::FromReal(0.25);

// Looks through the debug information slot by slot and takes the first match. Slots without such
// information are passed over, and an unknown name gives UndefinedSurfaceSlot.
std::uint16_t findSurfaceSlot(const CSemanticDictionary& dictionary, std::u16string_view name)
{
	for (int slot = 0; slot < dictionary.SurfaceSlots().Count(); ++slot) {
		const CObjectDebugInfo* const info =
			FindNumberedObjectDebugInfo(dictionary, TDictionaryObjectType::SurfaceSlotInfo, slot);
		if (info != nullptr && info->Name() == name)
			return static_cast<std::uint16_t>(slot);
	}
	return UndefinedSurfaceSlot;
}

// One side is enough. A slot that refuses on both sides is a place for a separate word in
// hasSeparateDescendant.
bool canJoinParent(std::uint16_t slotNumber, const CSemanticSlotInfo& owner)
{
	const CSurfaceSlot& slot = CSurfaceSlot::Get(&owner, slotNumber);
	return slot.AllowsLeftPunctuator(nullptr, nullptr) || slot.AllowsRightPunctuator(nullptr, nullptr);
}

// Whether something in the subtree has to be a word of its own.
bool hasSeparateDescendant(const CConstituent& node)
{
	// Neighbouring children of the same semantic slot would ask the same question again, so for
	// slots 5, 5, 7 the test runs twice, while the descent below still enters all three.
	std::uint16_t previous = UndefinedSemanticSlot;
	for (const CConstituentChild& entry : node.Children) {
		const std::uint16_t slot = entry.SemanticSlot;
		if (slot != UndefinedSemanticSlot && slot != previous) {
			const CSemanticSlotInfo& info = CSemanticSlotInfo::Get(node.Class, slot);
			const CDynamicBitSet surfaceSlots(info.GetSurfaceSlots().Words());
			// One surface slot that can join is enough for the semantic slot to pass. With no
			// surface slots at all it counts as separate, since none_of holds for an empty set.
			if (std::ranges::none_of(surfaceSlots, [&](int number) { return canJoinParent(number, info); }))
				return true;
		}
		previous = slot;
		// This also goes into children that have no semantic slot, because a separate word may
		// stand deeper down.
		if (hasSeparateDescendant(*entry.Child))
			return true;
	}
	return false;
}

} // namespace

CChildPlaceRater::CBoost::CBoost(const CSemanticDictionary& dictionary)
	: ConstituentID(GetCurrentIntOption(u"Synthesis", u"BoostConstituentID", -1))
{
	// -1 means that no boost is wanted. The name isn't looked up then, and SurfaceSlot stays
	// undefined.
	if (ConstituentID == -1)
		return;
	CUnicodeString name = GetCurrentEngineContext().Options.GetValue(u"Synthesis", u"BoostSurfaceSlot");
	name.Trim();
	SurfaceSlot = findSurfaceSlot(dictionary, name);
}

// Keeps a reference to the parent, which has to outlive the rater. The parent's constituent must
// already have its model, because the paradigm is read from it here.
CChildPlaceRater::CChildPlaceRater(const CConstituentHypothesis& parent)
	: parent(parent),
	  parentParadigm(parent.Constituent->Model->SyntParadigm->GetNumber()),
	  calculator(parent.QualityCalculator),
	  relations(*parent.Constituent),
	  boost(parent.Constituent->GetDictionary())
{
}

void CChildPlaceRater::Rate(CChildDiathesisVariant& variant, CNeighbours neighbours) const
{
	using enum TEarlierChoice;
	const CConstituentHypothesis& child = *variant.Hypothesis;
	const CConstituent& node = *child.Constituent;
	const std::uint16_t surfaceSlot = variant.GetSurfaceSlot();
	CSlotLinkQuality& quality = variant.Quality;

	if (boost.ConstituentID == node.ID && boost.SurfaceSlot == surfaceSlot)
		quality.Add(&CSlotLinkQuality::PreferredSlot, BoostedSlotBonus);
	variant.SlotPenalty += getCommonChildPenalty(node, surfaceSlot);
	quality.Add(&CSlotLinkQuality::Restriction,
	            RateDiathesisRestriction(calculator, variant, *child.Class, child.GrammarValue));
	quality.Add(&CSlotLinkQuality::Relation,
	            relations.GetBestQuality(variant, node, *child.Class, child.GrammarValue, neighbours) * RelationShare);
	variant.SlotPenalty += getInvariantPenalty(child, variant.Instance->GetSlot());
	quality.Add(&CSlotLinkQuality::SlotStatistics, getSlotStatisticsQuality(variant));
	quality.Add(&CSlotLinkQuality::SlotParadigm, getParadigmQuality(variant));
	// The size statistics have a key of their own for children without a semantic slot, so the
	// undefined number must not be passed on.
	const int semanticSlot =
		variant.SemanticSlot == UndefinedSemanticSlot ? CFrequencyStatistics::AnySemanticSlot : variant.SemanticSlot;
	quality.Add(&CSlotLinkQuality::SizeStatistics,
	            calculator.Switches().Weigh(calculator.Statistics().Frequencies.GetGradedQuality(
					surfaceSlot, semanticSlot, parentParadigm, node.GetSubtreeSize())));
	// SurfaceSlot is an enumerator of TEarlierChoice here; surfaceSlot after it is the slot being
	// rated.
	quality.Add(&CSlotLinkQuality::ModelPair,
	            calculator.CalculateParallelPairBonus(*parent.Class, variant.SemanticSlot, *child.Class, SurfaceSlot,
	                                                  surfaceSlot));
	// Goes into the same component as the size statistics above, so that component shows the sum
	// of both.
	if (isBrokenCompound(variant))
		quality.Add(&CSlotLinkQuality::SizeStatistics, BrokenCompoundPenalty);
}

// Costs nothing when either side has no invariant or both have the same. Otherwise the weight of
// the wanted invariant scales the penalty, and a preferred substitute halves the result: where the
// weighted penalty is -400 units, a substitute costs -200.
CQuality CChildPlaceRater::getInvariantPenalty(const CConstituentHypothesis& child, const CSurfaceSlot& slot) const
{
	constexpr std::int32_t NoInvariant = CConstituentChild::NoInvariant;
	const std::int32_t wanted = child.SurfaceSlotInvariant, found = slot.GetInvariantNumber();
	if (wanted == NoInvariant || found == NoInvariant || found == wanted)
		return CQuality();
	const CQuality penalty = calculator.Parameters().SurfaceSlotInvariantMismatchPenalty;
	const auto& invariants = calculator.Dictionary().SurfaceSlotInvariants();
	const CSurfaceSlotInvariant* const invariant = wanted < invariants.Count() ? invariants[wanted] : nullptr;
	// Without an entry there is neither a weight nor a list of substitutes, so the full penalty
	// stands.
	if (invariant == nullptr)
		return penalty;
	const CQuality weighted = penalty * invariant->GetWeight();
	const bool isNear =
		std::ranges::find(invariant->GetPreferredSubstitutes(), found) != invariant->GetPreferredSubstitutes().end();
	return isNear ? CQuality(weighted.Units() / 2) : weighted;
}

// The slot of the constituent from which a shared child has its meaning. Where that one has moved away, the slot that
// it comes from counts.
std::uint16_t CChildPlaceRater::findSlotOfSharedChild(const CConstituent& child) const
{
	const CSemanticStructure& structure = *parent.Structure;
	// The child is matched by its ID, not by its address. A child that is no proform of such a
	// link isn't shared, and nothing is expected of its slot.
	const auto shared = std::ranges::find_if(structure.CommonChildLinks,
	                                         [&](const auto& link) { return link.Proform->ID == child.ID; });
	if (shared == structure.CommonChildLinks.end())
		return UndefinedSurfaceSlot;
	const CConstituent* node = shared->Controller;
	// Each step follows one movement link, so a chain without a loop needs at most as many steps
	// as there are links, plus one to read the last slot. With two links that makes three rounds;
	// the bound also ends a loop of links.
	for (std::size_t step = 0; step <= structure.NonTreeLinks.size(); ++step) {
		const CSurfaceSlotInstance* const slot = node->GetSurfaceSlotRefInParent();
		if (slot == nullptr)
			break;
		if (slot->GetSlot().GetType() != TSurfaceSlotType::MovementResult)
			return slot->GetSlotNumber();
		// The slot says only where the movement has put the constituent. The proform of the
		// movement link holds the place it came from, and the next round reads the slot there.
		const auto movement = std::ranges::find_if(structure.NonTreeLinks, [&](const auto& link) {
			return link.Controller == node && link.Model != nullptr &&
			       link.Model->GetModelType() == TNonTreeLinkType::Movement;
		});
		if (movement == structure.NonTreeLinks.end())
			break;
		node = movement->Proform;
	}
	return UndefinedSurfaceSlot;
}

CQuality CChildPlaceRater::getCommonChildPenalty(const CConstituent& child, std::uint16_t surfaceSlot) const
{
	// An undefined slot means that nothing is expected, so it must not be compared as if it were a
	// mismatch.
	const std::uint16_t expected = findSlotOfSharedChild(child);
	return expected == UndefinedSurfaceSlot || expected == surfaceSlot
	           ? CQuality()
	           : calculator.Parameters().CommonChildDiathesisPenalty;
}

CQuality CChildPlaceRater::getSlotStatisticsQuality(const CChildDiathesisVariant& variant) const
{
	if (variant.SemanticSlot == UndefinedSemanticSlot)
		return CQuality();
	const CSurfaceSlotInstance* const source = variant.Hypothesis->SourceSurfaceSlot;
	const CFrequencyStatistics& frequencies = calculator.Statistics().Frequencies;
	// With a known source slot, its dictionary and number are passed along, so that the statistics
	// can take the source language into account.
	return calculator.Switches().Weigh(
		source == nullptr
			? frequencies.GetLanguageRefinedQuality(variant.SemanticSlot, parentParadigm, variant.GetSurfaceSlot())
			: frequencies.GetLanguageRefinedQuality(variant.SemanticSlot, parentParadigm, variant.GetSurfaceSlot(),
	                                                &CSemanticDictionary::Of(source), source->GetSlotNumber()));
}

// The best paradigm that the child can have there.
CQuality CChildPlaceRater::getParadigmQuality(const CChildDiathesisVariant& variant) const
{
	const CConstituentHypothesis& child = *variant.Hypothesis;
	const std::uint16_t surfaceSlot = variant.GetSurfaceSlot();
	CArray<const CSyntParadigm*> paradigms, ownParadigms;
	child.CollectParadigms(variant.Instance, paradigms);
	// What stands for another word may have a paradigm that its class lacks.
	const bool isLinked = child.ChainReachesLinkedNode(*child.Constituent);
	if (isLinked)
		CSyntParadigm::FindParadigmsForClass(*child.Class, variant.Instance, parent.Constituent->GrammarValue,
		                                     ownParadigms);
	// Stays at FailureQuality when no paradigm can be collected, which marks the slot as failed
	// for this child.
	CQuality best = FailureQuality;
	for (const CSyntParadigm* const paradigm : paradigms) {
		const std::uint16_t number = paradigm->GetNumber();
		// isLinked has to be asked first: for other children ownParadigms was never filled, and
		// the search in it would make their own paradigms look foreign.
		const bool isOwn = !isLinked || std::ranges::find(ownParadigms, paradigm) != ownParadigms.end();
		// An own paradigm is rated with the classes of both parent and child. For a foreign one
		// the child's class says nothing, so the parent's class alone is used, and
		// PronounDiathesisPenalty is added.
		best = std::max(best, isOwn ? calculator.CalculateTreeLinkStatisticsDifference(
										  surfaceSlot, parentParadigm, parent.Class, number, child.Class)
		                            : calculator.GetTreeLinkParentClassStatistic(surfaceSlot, parentParadigm, number,
		                                                                         *parent.Class) +
		                                  calculator.Parameters().PronounDiathesisPenalty);
	}
	return best;
}

// A part of a compound word can't have dependents that are words of their own.
bool CChildPlaceRater::isBrokenCompound(const CChildDiathesisVariant& variant) const
{
	// The slot is tested first, so the subtree is walked only for slots that can make a compound.
	return variant.Instance->GetSlot().MatchesRequiredPunctuators(nullptr, nullptr) &&
	       hasSeparateDescendant(*variant.Hypothesis->Constituent);
}

// Needs no rater, only the slot and the child's class and value. A slot that restricts neither
// meaning nor grammar gives zero.
CQuality RateDiathesisRestriction(const CQualityCalculator& calculator, const CSlotVariant& slot,
                                  const CSemanticClass& childClass, const CGrammarValueSet& childValue)
{
	if (slot.SemanticRestriction == nullptr && slot.GrammarRestriction == nullptr)
		return CQuality();
	// The undefined number has to be caught before it is used as an index. For a slot restricted
	// by the lexical core, the calculator is told that the core may be unfilled; for others this
	// is excluded.
	const bool isByCore = slot.SemanticSlot != UndefinedSemanticSlot &&
	                      calculator.Dictionary().SemanticSlots()[slot.SemanticSlot]->IsRestrictedByLexicalCore();
	return calculator.Parameters().DiathesisRestrictionSynthesisCoeff *
	       calculator.CalculateDiathesisRestrictionQuality(
			   {slot.SemanticRestriction, slot.GrammarRestriction}, childClass, &childValue,
			   isByCore ? TUnfilledCore::Possible : TUnfilledCore::Excluded);
}
