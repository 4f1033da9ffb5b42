#pragma once

#include "dictionary/rules/EllipsisTemplate.h"
#include "foundation/Constants.h"
#include "syntax/ellipsis/RoughEllipsisState.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/ConstituentSide.h"

// The steps of CRoughEllipsisProcessor, for its own sources.
//
// "Preparatory" is the first of two cycles, in which a word of the text may also be one that is yet to be restored.
// Templates and rows of members that restore words themselves are never matched in that way.
namespace RoughEllipsis {

using CItems = CObjectList<CEllipsisTemplateItem>;

// --- Shapes of items

// It says nothing of the children of its constituent.
inline bool HasNoMembersAndNoCentre(const CItem& item) { return item.GetCentre() < 0 && item.GetMembers().IsEmpty(); }
// An ordinary link of the graph joins it to its parent.
inline bool IsLinkedInText(const CItem& item) { return item.IsSlotChild() && !item.HasOmittedCore(); }
inline bool IsMemberOfGroup(const CItem& item)
{
	return item.GetParentGroup() != nullptr && item.GetParentGroup()->HasOmittedCore();
}
inline bool HasOmittedCoreAmong(const CItems& items) { return std::ranges::any_of(items, &CItem::HasOmittedCore); }
inline const CItem& LastOf(const CItems& items) { return *items[items.Count() - 1]; }

// Its constituent reaches on both sides as far as it does without any ellipsis.
inline bool HasOrdinaryEdges(const CItem& item)
{
	const CItems& members = item.GetMembers();
	return !item.HasOmittedCore() &&
	       (members.IsEmpty() || ((item.GetCentre() == 0 || IsLinkedInText(*members[0])) &&
	                              (item.GetCentre() == members.Count() || IsLinkedInText(LastOf(members)))));
}

// The word that must stand next to the core of its parent, on that side of it.
template <TCoreSide Side>
bool IsRequiredBesideCentre(const CItem& item)
{
	const CItem* const parent = item.GetParentGroup();
	if (parent == nullptr || !item.IsRequiredInText())
		return false;
	const int index = parent->GetCentre() - (Side == TCoreSide::Left ? 1 : 0);
	return index >= 0 && index < parent->GetMembers().Count() && parent->GetMembers()[index] == &item;
}

// A restored word is open to further children on a side where its group ends with an optional member.
inline bool HasOvertLeftEdge(const CItem& group)
{
	return group.GetCentre() > 0 && !group.NeedsPreviousConjunct() && !group.GetMembers()[0]->IsObligatory();
}
inline bool HasOvertRightEdge(const CItem& group)
{
	return group.HasRightPart() && !group.NeedsNextConjunct() && !LastOf(group.GetMembers()).IsObligatory();
}
inline bool HasOvertEdge(const CItem& group) { return HasOvertLeftEdge(group) || HasOvertRightEdge(group); }

// --- Small questions

inline CQuality TemplateQualityOf(const CState& state, const CEllipsisTemplate& ellipsis)
{
	return state.Graph.QualityCalculator.ObjectQualities().GetEllipsisTemplateQuality(ellipsis);
}
inline bool IsModelOfItem(const CGenericModel& model, const CItem& item)
{
	return std::ranges::find(model.EllipsisItems, &item) != model.EllipsisItems.end();
}
inline bool HasLexeme(const CGenericModel& model, const CLexeme* lexeme)
{
	return std::ranges::find(model.Lexemes, lexeme) != model.Lexemes.end();
}
inline bool OccursInSentence(const CGenericConstituentsGraph& graph, const CLexeme& lexeme)
{
	return graph.LexemesInText.contains(lexeme.GetNumber());
}
// Also true of an item that names none.
inline bool HasSlotAmong(const CItem& item, const CDynamicBitSet& slots)
{
	return item.GetSurfaceSlots().empty() ||
	       std::ranges::any_of(item.GetSurfaceSlots(), [&](std::uint16_t slot) { return slots.Contains(slot); });
}
inline bool MayFollowConjunct(const CGrammarValueSet& value)
{
	return value.HasOtherValuesInCategory(
		CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), &CMainHeader::NoConjunctionCategory));
}
// A proper name without quotes only passes for a phrase in brackets.
inline bool HasRealBrackets(const CGenericConstituent& constituent)
{
	return constituent.IsBracketed() && constituent.GetFirstArc().Lemma != LexicalClassUnbracketedProperName;
}

// Adds the conjuncts on that side of the admitted members, and theirs.
template <TCoreSide Side>
void CloseOverConjuncts(const CGenericConstituentsGraph& graph, CDynamicBitSet& ids, const CDynamicBitSet& admitted)
{
	CDynamicBitSet waiting = ids;
	for (int id = waiting.FindNext(0); id >= 0; id = waiting.FindNext(0)) {
		waiting.Remove(id);
		if (!admitted.Contains(id))
			continue;
		CDynamicBitSet found = SideOf<Side>(graph.GetConstituent(id)).Conjuncts();
		found.Subtract(ids);
		ids.Unite(found);
		waiting.Unite(found);
	}
}

// --- Laying a template over the positions of the graph (RoughEllipsisMatching.cpp, RoughEllipsisCores.cpp)

// A quick look at what the sentence has at all.
bool CanUseTemplate(const CState& state, const CEllipsisTemplate& ellipsis, bool isPreparatory);
// Fills the maps of its items, also where it fails in the end.
bool MatchTemplate(CState& state, const CEllipsisTemplate& ellipsis, bool isPreparatory);

struct CCycle {
	bool IsPreparatory;
	bool IsOuterPreparatory; // of the item's parent
};
// Replaces the positions where the core may be entered by those where it is left, going towards that side.
template <TCoreSide Towards>
void ProcessCore(CState& state, const CItem& item, CCycle cycle, CDynamicBitSet& positions);

// --- May a word stand for an item? (RoughEllipsisCandidates.cpp)

// What its word can be if it is a restored one; null if it can't be.
CGrammarValueSet GetRestoredValue(const CState& state, const CItem& item);
inline bool CheckItemGrammar(const CState& state, const CItem& item)
{
	return item.HasOmittedCore() || !GetRestoredValue(state, item).IsNull();
}
bool CheckOmittedMembersOnModel(const CItem& item, const CGenericModel& model);
bool CheckItemOnModel(const CState& state, const CItem& item, const CGenericModel& model,
                      const CGrammarValueSet& value);
bool CheckItemAtPosition(const CState& state, const CItem& item, const CPositionValue& restored);
// The candidate can fill one of the item's slots under the parent, or under a model of the item's group.
bool IsSlotCompatible(CState& state, const CItem& item, const CGenericModel& parent, const CGenericModel& candidate);
bool CheckAnchorModels(CState& state, const CItem& item, const CGenericModel& candidate);
// It is a child of one of the parents, on the item's side and in one of its slots.
bool IsOrderCompatible(const CItem& item, const CDynamicBitSet& parents, const CGenericConstituent& candidate);
// May a word that is restored for another item stand for this one?
bool ItemsCompatible(const CState& state, const CItem& item, const CItem& restoring);
bool ConstituentAcceptsItem(const CState& state, const CItem& item, const CGenericConstituent& restored);
// These drop the positions beside the very word that the group would restore, and the unlikely ones.
void FilterGroupPositions(const CState& state, const CItem& group, CDynamicBitSet& positions);
void EvaluateEllipsisPositions(CState& state, const CItem& group, bool isPreparatory, CDynamicBitSet& positions);

// --- After the initial pass (RoughEllipsisModels.cpp)

// Gives the graph the models of the words that the matched templates restore.
void CreateModelsOfTemplates(CState& state, std::span<const CEllipsisTemplate* const> templates);

// --- Putting a matched template together (RoughEllipsisCheck.cpp, …Restoring.cpp, …Attachment.cpp, …Records.cpp)

// Restores its words, and makes the links and conjuncts that it describes. What is made stays if it fails.
bool CheckTemplate(CState& state, const CEllipsisTemplate& ellipsis, bool isPreparatory);
// Matches the group with constituents of no width, old or new. False when there are none.
bool RestoreItem(CState& state, const CItem& group);
// Attaches the item's matches to the parents. If that is demanded of an item that the text must have, only those of
// both that got a link are kept, and the answer is whether there are any.
enum class TAttachment { Tried, Demanded };
bool AttachItem(CState& state, const CItem& item, CDynamicBitSet& parents, TAttachment attachment);
// Lets an ellipted item fill the slots of the parents. If it is obligatory, those that can't have it are dropped.
bool FilterByPartnerGrammarValue(CState& state, const CItem& item, CDynamicBitSet& parents);
// Tell the restored words what they stand for, and the graph where the groups were matched. Both include the members.
void RecordEllipsisTemplates(CState& state, const CItem& item);
void SaveGroupRecords(CState& state, const CItem& item);

} // namespace RoughEllipsis
