// Whether a word, a model or a position may stand for an item of a template.

#include "dictionary/forms/Punctuator.h"
#include "syntax/ellipsis/EllipsisNeighboursCalculator.h"
#include "syntax/ellipsis/RoughEllipsisSteps.h"

namespace RoughEllipsis {

// --- By grammar

CGrammarValueSet GetRestoredValue(const CState& state, const CItem& item)
{
	// Begins with the universal value without the default grammeme of the ellipsis category, and
	// lets the item narrow it.
	CGrammarValueSet value = state.Graph.UniversalGrammarValue;
	value.ExcludeGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&item, &CMainHeader::EllipsisCategory));
	return item.FilterGrammarValue(value) ? value : CGrammarValueSet();
}

bool CheckOmittedMembersOnModel(const CItem& item, const CGenericModel& model)
{
	return std::ranges::all_of(item.GetMembers(), [&](const CItem* member) {
		// Members that the text need not supply are ignored. One that can stand only on the left
		// needs a model with slots on its left side, and likewise for the right; one that can
		// stand on either side asks only for a matching slot.
		return !member->IsRequiredInText() ||
		       ((member->CanBeRight() || model.LeftSideSlotsPresent) &&
		        (member->CanBeLeft() || model.RightSideSlotsPresent) && HasSlotAmong(*member, model.FormSlots));
	});
}

static bool canValueFillSlot(const CSurfaceSlot& slot, const CGrammarValueSet& value)
{
	const CAgreementRule* const agreement = slot.GetAgreementRule();
	return CGrammarValueExpression::IsSatisfied(slot.GetFillerExpression(), value) &&
	       (agreement == nullptr || agreement->CheckDependentGrammarValue(value));
}

// Also true of an item that names none.
template <class TTest>
static bool anySlotAmong(const CDynamicBitSet& slots, const CGenericConstituentsGraph& graph, const CItem& item,
                         TTest test)
{
	// A named slot must be both in the given set and active in the graph before the test sees it.
	return item.GetSurfaceSlots().empty() || std::ranges::any_of(item.GetSurfaceSlots(), [&](std::uint16_t number) {
			   return slots.Contains(number) && graph.ActiveSlots.Contains(number) &&
		              test(*graph.Dictionary.SurfaceSlots()[number]);
		   });
}

// Function words fill the grammatical slots of their class, and no lexical ones.
static bool isOfKindForSlot(const CSurfaceSlot& slot, const CGenericModel& model)
{
	const bool isFunctionWord = model.HasClassId(CMainHeader::Of(&slot).GrammaticalRootClass);
	// A grammatical slot without a filler class takes any function word of the category.
	if (slot.GetType() == TSurfaceSlotType::Grammar)
		return isFunctionWord && (slot.GetFillerClass() == UndefinedClass || model.HasClassId(slot.GetFillerClass()));
	return slot.GetType() != TSurfaceSlotType::Lexical || !isFunctionWord;
}

bool CheckItemOnModel(const CState& state, const CItem& item, const CGenericModel& model, const CGrammarValueSet& value)
{
	const auto canFill = [&](const CSurfaceSlot& slot) {
		// Compares addresses, not contents: a caller that passes the model's own value skips the
		// value test, while an equal copy would still go through it.
		return isOfKindForSlot(slot, model) && (&value == &model.GrammarValue || canValueFillSlot(slot, value));
	};
	return HasSlotAmong(item, model.CandidateSlots) && item.CheckGrammarValue(value) &&
	       anySlotAmong(model.CandidateSlots, state.Graph, item, canFill);
}

bool CheckItemAtPosition(const CState& state, const CItem& item, const CPositionValue& restored)
{
	const auto canFill = [&](const CSurfaceSlot& slot) {
		// A position has no model whose class could be compared, so grammatical slots are refused
		// outright.
		return slot.GetType() != TSurfaceSlotType::Grammar && canValueFillSlot(slot, restored.Value);
	};
	// A part is asked for only if the item has one; an extra part at the position does no harm.
	return !restored.Value.IsNull() && (restored.HasLeftPart || !item.HasLeftPart()) &&
	       (restored.HasRightPart || !item.HasRightPart()) && item.CheckGrammarValue(restored.Value) &&
	       anySlotAmong(state.Graph.ActiveSlots, state.Graph, item, canFill);
}

// --- By the parent

bool IsSlotCompatible(CState& state, const CItem& item, const CGenericModel& parent, const CGenericModel& candidate)
{
	// Parent and candidate play different roles, so the key keeps their order. Refusals are stored
	// as well as acceptances, and the answer must depend on nothing beyond the three keys.
	const CSlotCompatibilityKey key{&parent, &candidate, &item};
	if (const auto known = state.SlotCompatibilityCache.find(key); known != state.SlotCompatibilityCache.end())
		return known->second;
	const auto takesCandidate = [&](const CGenericChildSlot& slot) {
		const std::int32_t requiredClass = slot.SlotInstance->GetRequiredClass();
		// All conditions must hold for one and the same slot; two slots that each satisfy half of
		// them don't make a fit.
		return slot.IsLive() && candidate.CandidateSlots.Contains(slot.GetSlotNumber()) &&
		       item.AcceptsGrammarValueInSlot(slot.GetSlotNumber(), candidate.GrammarValue) &&
		       (requiredClass == UndefinedClass || candidate.HasClassId(requiredClass)) &&
		       slot.SlotInstance->CheckFillerGrammarValue(candidate.GrammarValue, parent.GrammarValue);
	};
	const bool isCompatible = !parent.IsImpossible() && std::ranges::any_of(parent.ChildSlots, takesCandidate);
	state.SlotCompatibilityCache.emplace(key, isCompatible);
	return isCompatible;
}

bool CheckAnchorModels(CState& state, const CItem& item, const CGenericModel& candidate)
{
	// The item must have a parent group, as it is dereferenced unasked. One model of that group
	// that takes the candidate is enough.
	const CItem& group = *item.GetParentGroup();
	return std::ranges::any_of(state.ItemEllipsisModels.ValuesOf(&group), [&](const CGenericModel* model) {
		return IsModelOfItem(*model, group) && IsSlotCompatible(state, item, *model, candidate);
	});
}

bool IsOrderCompatible(const CItem& item, const CDynamicBitSet& parents, const CGenericConstituent& candidate)
{
	return std::ranges::any_of(parents, [&](int id) {
		const CGenericConstituent& parent = candidate.Graph->GetConstituent(id);
		// The same parent must offer both a permitted side and a suitable slot. Without any
		// parents the answer is false.
		return ((item.CanBeLeft() && parent.CanHaveOnLeft(candidate)) ||
		        (item.CanBeRight() && parent.CanHaveOnRight(candidate))) &&
		       parent.HasChildThroughSlots(candidate, item.GetSurfaceSlots());
	});
}

// --- One ellipsis upon another

static bool mayShareSlot(const CItem& one, const CItem& other)
{
	// An item that names no slots sets no limit. Otherwise one number in common suffices, as 9 for
	// the slots 4, 9 and 9, 12.
	return one.GetSurfaceSlots().empty() || other.GetSurfaceSlots().empty() ||
	       HaveCommonNumber(one.GetSurfaceSlots(), other.GetSurfaceSlots());
}

static bool mayShareParent(const CItem& one, const CItem& other)
{
	const CItem* const first = one.GetParentGroup();
	const CItem* const second = other.GetParentGroup();
	if (first == nullptr || second == nullptr)
		return true;
	// The two parents must agree in slot and in grammar, because the restored word would have to
	// hang on one that satisfies both items.
	return mayShareSlot(*first, *second) && (first->GetExpression() == nullptr || second->GetExpression() == nullptr ||
	                                         first->GetExpression()->IsCompatibleWith(second->GetExpression()));
}

static bool HasGroupInAnchorChain(const CItem& item)
{
	const CItem* const parent = item.GetParentGroup();
	// Climbs from group to group and ends at an item without a parent. At each level the whole row
	// is searched, the item itself included.
	return parent != nullptr && (HasOmittedCoreAmong(parent->GetMembers()) || HasGroupInAnchorChain(*parent));
}

bool ItemsCompatible(const CState& state, const CItem& item, const CItem& restoring)
{
	if (!mayShareSlot(item, restoring))
		return false;
	// The conditions on level, partner, parent and quality concern only items that the text must
	// supply.
	if (!item.IsRequiredInText())
		return true;

	const int level = item.GetTemplate().GetLevel();
	const int restoringLevel = restoring.GetTemplate().GetLevel();
	// A word restored on level 1 can serve a template of level 2. The other way round takes
	// two-pass analysis and a chain of groups without omitted cores; templates of equal level
	// never serve each other.
	const bool comesInTime = restoringLevel < level ||
	                         (restoringLevel > level && state.EnableTwoPassAnalysis && !HasGroupInAnchorChain(item));
	// Only the better template has to reach the threshold, so a strong one carries a weak one.
	const CQuality better =
		std::max(TemplateQualityOf(state, item.GetTemplate()), TemplateQualityOf(state, restoring.GetTemplate()));
	return comesInTime && restoring.GetPartner() == nullptr && mayShareParent(item, restoring) &&
	       better >= state.Settings.EllipsisMatchingQuality;
}

bool ConstituentAcceptsItem(const CState& state, const CItem& item, const CGenericConstituent& restored)
{
	const CQuality threshold = state.Settings.EllipsisMatchingQuality;
	const CQuality penalty = state.Graph.QualityCalculator.Parameters().AdditionalEllipsisPenalty;
	// Both must fall short for a refusal here: the item's template below the threshold, and the
	// restored constituent below the threshold plus the penalty. This also spares the search
	// through its matches.
	if (item.IsRequiredInText() && TemplateQualityOf(state, item.GetTemplate()) < threshold &&
	    restored.GetBestEllipsisQuality() < threshold + penalty)
		return false;
	return restored.AnyEllipsisMatch([&](const CItem& restoring) { return ItemsCompatible(state, item, restoring); });
}

// --- Positions of a group

void FilterGroupPositions(const CState& state, const CItem& group, CDynamicBitSet& positions)
{
	const CGenericConstituentsGraph& graph = state.Graph;
	const CLexeme* const lexeme = group.GetLexeme();
	// Only an ordinary lexeme that occurs in the sentence can rule out positions, and not in the
	// initial pass.
	if (state.IsInitialPass || lexeme == nullptr || lexeme->IsSpecial() || !OccursInSentence(graph, *lexeme))
		return;
	constexpr CQuality doubtfulReading(-512);
	const std::uint32_t space = GetPunctuatorSet(graph.Dictionary.Header().EmptyPunctuator);
	for (const CGenericConstituent* const word : graph.Constituents) {
		// A reading rated -512 or lower is too doubtful to take a position away from the group.
		if (!word->HasCore() || word->NGrammsQuality <= doubtfulReading || !HasLexeme(*word->Model, lexeme))
			continue;
		// The word may be the very one that the group would restore, so a core from 5 to 6 removes
		// both 5 and 6, each only where the empty punctuator can account for it.
		for (const int edge : {word->CoreBegin, word->CoreEnd}) {
			if (graph.LogCoords->GetPosition(edge).IsAccountedFor(space))
				positions.Remove(edge);
		}
	}
}

static bool RecordSimilarItemMatch(CState& state, const CItem& group, int position, CQuality quality)
{
	const CQuality delta = state.Settings.SimilarItemQualityDelta;
	const CQuality templateQuality = TemplateQualityOf(state, group.GetTemplate());
	const auto isSimilar = [&](const CEllipsisMatch& match) {
		// With a delta of 2 and a rival rated 10, a quality of 8 is similar and one of 7 is not.
		// The template's quality must pass the same test against the same match.
		return quality >= match.Quality - delta && templateQuality >= match.TemplateQuality - delta;
	};
	bool isFound = false;
	// Goes on after the first hit, so that each similar rival at the position is recorded.
	for (const CGenericConstituent* const rival : state.PositionEllipsisConstituents.ValuesOf(position)) {
		if (IsModelOfItem(*rival->Model, group) && std::ranges::any_of(rival->EllipsisTemplates, isSimilar)) {
			state.SimilarItemMatches.Add(&group, {position, rival->Id});
			isFound = true;
		}
	}
	return isFound;
}

void EvaluateEllipsisPositions(CState& state, const CItem& group, bool isPreparatory, CDynamicBitSet& positions)
{
	// Besides saving work, this guarantees at least one rated position below, without which
	// lastKept would be -1.
	if (positions.IsEmpty())
		return;
	const CEllipsisNeighboursCalculator neighbours(state.Graph);
	const CQuality threshold = state.Settings.EllipsisTemplateQuality;
	struct CRatedPosition {
		CQuality Quality;
		int Position;
	};
	CShortArray<CRatedPosition, 16> rated;
	for (const int position : positions) {
		const CQuality quality = neighbours.GetPunctuationQuality(position, group) +
		                         neighbours.CalculateQuality(position, group) +
		                         TemplateQualityOf(state, group.GetTemplate());
		// Rejected positions are rated too, and so take part in the ranking below.
		rated.push_back({quality, position});
		// With a threshold of 10 and a delta of 2, quality 10 stays and 7 goes. Quality 9 stays in
		// a preparatory pass, and otherwise only if a similar rival is found; the order of the
		// tests makes sure that rivals are recorded for this middle band alone.
		if (quality < threshold && (quality < threshold - state.Settings.SimilarItemQualityDelta ||
		                            (!isPreparatory && !RecordSimilarItemMatch(state, group, position, quality))))
			positions.Remove(position);
	}

	// Of a long sentence only about the best quarter.
	const int lastKept = std::min((state.Graph.GetPositionCount() + 20) / 4, rated.size() - 1);
	// Puts the quality with rank lastKept in its place without sorting the rest. For 60 positions
	// in the graph the index is (60 + 20) / 4 = 20; with only five rated it is 4, and nothing is
	// cut.
	std::ranges::nth_element(rated, rated.begin() + lastKept, std::greater(), &CRatedPosition::Quality);
	for (const auto& [quality, position] : rated) {
		// Positions that tie with the last one kept stay, so a few more than that may remain.
		if (quality < rated[lastKept].Quality)
			positions.Remove(position);
	}
}

} // namespace RoughEllipsis
