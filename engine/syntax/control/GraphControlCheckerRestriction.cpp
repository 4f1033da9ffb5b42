// Once the links stand, it is known which slots of a constituent are filled and whether it has a controller.

#include "dictionary/SemanticDictionary.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/control/DescendantRulePath.h"
#include "syntax/control/GraphControlChecker.h"
#include "syntax/control/GraphNarrowing.h"

namespace {

// Neighbouring children of one surface slot are asked about once: A, A, B makes two questions. A
// proform is not held to the condition on filled slots.
bool keepFormsOfFilledSlots(const CPreciseConstituent& constituent, CPreciseModel& model,
                            std::span<const std::uint16_t> filledSlots)
{
	const CSurfaceSlotInstance* previous = nullptr;
	for (const CPreciseChildSlot& slot : constituent.Children) {
		if (std::exchange(previous, slot.SurfaceSlot) != slot.SurfaceSlot &&
		    !model.KeepFormsWithInstance(*slot.SurfaceSlot))
			return false;
	}
	return model.IsProform() || model.FilterSlotFormsByCondition(filledSlots);
}

// Keeps the classes that some usable parent takes, if there are parents.
bool RestrictClassesByParents(const CConstituentMark& mark, const CPreciseModel& model, CDynamicBitSet& classes)
{
	// No parents at all means no restriction, but parents of which none is usable leave the union
	// empty, and the answer is no.
	if (mark.ParentOccurrences.empty())
		return true;
	CDynamicBitSet taken;
	for (const auto& [parent, index] : mark.ParentOccurrences) {
		if (!parent->IsUsable())
			continue;
		const CPreciseChildSlot& slot = parent->Children[index];
		// One usable parent with a slot that is not lexical is enough to keep all classes,
		// whatever the others take.
		if (!slot.IsLexical())
			return true;
		// Each parent starts from the full set, and the results are united. If the classes are 1,
		// 2 and 3, and one parent takes 1 and another 3, then 1 and 3 remain. The search ends
		// early once everything is taken.
		CDynamicBitSet takenHere = classes;
		if (parent->CheckSlotFillerRestrictions(*slot.SurfaceSlot, model, takenHere))
			taken.Unite(takenHere);
		if (taken == classes)
			break;
	}
	classes = std::move(taken);
	return !classes.IsEmpty();
}

// The meanings come from the rough constituent of the child, not from its narrowed classes. The
// forms are filtered child by child on the same model, and the first failure ends it.
bool keepFormsForMeaningsOfChildren(const CPreciseConstituent& constituent, CPreciseModel& model)
{
	CShortArray<const CSemanticClass*, 16> meanings;
	return std::ranges::all_of(constituent.Children, [&](const CPreciseChildSlot& slot) {
		if (!slot.IsLexical())
			return true;
		const CGenericConstituent& rough = *slot.Child().GenericConstituent;
		meanings.clear();
		for (const int index : rough.LexicalClasses)
			meanings.push_back(&rough.Model->GetClass(index));
		return model.FilterFormsByFiller(*slot.SurfaceSlot, meanings);
	});
}

// A pronoun may still find its controller by reference, once there is a tree.
bool restrictToUncontrolled(const CPreciseConstituent& constituent, CPreciseModel& model, CGrammarValueSet& value)
{
	if (!model.RemoveNonReferentialControlledClasses())
		return false;
	// If a class can be controlled by reference, the value is left alone. Otherwise it must admit
	// the default grammeme of the control category, and the caller goes on with the value as
	// selected here.
	return constituent.LexicalClasses.Intersects(model.GenericModel->Family->RefControllableClasses) ||
	       value.SelectGrammeme(
			   CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), &CMainHeader::ControlCategory));
}

// The possible items are indexes into the list of the generic model, which is looked at only if
// the constituent has ellipsis items.
template <class TTest>
bool hasPossibleEllipsisItem(const CPreciseConstituent& constituent, TTest test)
{
	return constituent.HasEllipsisItems() && std::ranges::any_of(constituent.PossibleItems, [&](int index) {
			   return test(*constituent.GetGenericModel().EllipsisItems[index]);
		   });
}

// The partner is its controller.
bool HasEllipsisItemWithPartner(const CPreciseConstituent& constituent)
{
	return hasPossibleEllipsisItem(constituent, [](const CEllipsisTemplateItem& item) {
		return item.GetPartner() != nullptr && item.IsClassReplicating();
	});
}

// A word that is restored from another one may get the children of that one too.
void addSlotsOfRestoredWord(const CPreciseConstituent& constituent, CFilledSlots& filled)
{
	const auto repeatsPartner = [](const CEllipsisTemplateItem& item) {
		return !item.IsEllipted() && (item.IsClassReplicating() || item.NeedsSameLexeme());
	};
	if (!hasPossibleEllipsisItem(constituent, repeatsPartner))
		return;
	using enum TSurfaceSlotType;
	// These slots count as filled although no child stands in them, so that the condition on
	// filled slots sees them when the forms are filtered.
	CDynamicBitSet slots;
	constituent.PreciseModel->GetSlotObjectsOfKinds({Lexical, Idiomatic, MovementResult, Core}, slots);
	for (const int slot : slots)
		filled.Add(static_cast<std::uint16_t>(slot), {});
}

// A link that positions in the text require is paid for mostly by these.
CQuality getShareOfProformParent(const CGraphNonTreeLink& link)
{
	if (!link.IsRequiredSlotControl() ||
	    !std::ranges::all_of(link.ControlledPositions, &CControlledPosition::IsChildSlotInText))
		return link.Quality.Total();
	// A negative rule quality is taken out first, and half of what is still negative remains. A
	// total of -10 units with a rule part of -4 gives -6 and then -3; with a rule part of +4 it
	// gives -5. A positive rest counts as 0.
	const CQuality quality =
		link.Quality.Total() - std::min(link.Quality[ENonTreeLinkQualityComponent::Rule], CQuality());
	return CQuality(std::min(quality.Units(), 0) / 2);
}

} // namespace

// A refused proform no longer fills its slot, so the filled slots and the model are worked out
// again after each refusal. Every repetition has lost at least one proform, so the loop ends.
// Qualities are recorded only afterwards, from the final set of slots; if the model fails, nothing
// is recorded.
void CGraphControlChecker::RestrictByControl(CPreciseConstituent& constituent)
{
	CFilledSlots filled;
	do {
		if (!RestrictModelByFilledSlots(constituent, filled))
			return;
	} while (refuseDisagreeingProforms(constituent));
	RecordFilledSlotQualities(constituent, filled);
	if (constituent.IsUsable())
		detachFromDroppedFillerVariants(constituent);
}

bool CGraphControlChecker::RestrictModelByFilledSlots(CPreciseConstituent& constituent, CFilledSlots& filled)
{
	// The list is built anew on each call, since proforms used the last time may have been refused
	// since.
	filled.Clear();
	for (const CPreciseChildSlot& slot : constituent.Children)
		filled.Add(slot.GetSlotNumber(), {});
	addSlotsOfRestoredWord(constituent, filled);
	for (const CGraphNonTreeLink* const link : linksAt(LinksByParent, constituent)) {
		if (link->Proform->IsUsable())
			filled.Add(link->ProformSlot->GetSlotNumber(), getShareOfProformParent(*link));
	}
	// Attachments are listed under the original constituent, so constituents with the same
	// original find the same ones. Unlike a link, an attachment brings its full quality and that
	// of the attached constituent.
	for (const CRequiredFillingEntry& attachment : Attachments.ValuesOf(constituent.OriginalConstituent)) {
		if (attachment.Constituent->IsUsable()) {
			filled.Add(attachment.ParentSlot->GetSlotNumber(),
			           attachment.LinkQuality + attachment.Constituent->ProperQuality.Total());
		}
	}

	// The restrictions are tried on a copy, which replaces the model only if all of them succeed.
	// On failure the copy is freed, and the constituent keeps its old model but is no longer
	// alive.
	auto model = std::make_unique<CPreciseModel>(*constituent.PreciseModel);
	if (!RestrictModelCopy(constituent, *model, filled.Numbers)) {
		constituent.IsAlive = false;
		return false;
	}
	constituent.ReplaceModel(*model.release());
	return true;
}

// Answers whether it has refused any.
bool CGraphControlChecker::refuseDisagreeingProforms(const CPreciseConstituent& parent)
{
	// Proforms that are already unusable are passed over, so a yes always means a new refusal; the
	// loop in RestrictByControl relies on this to come to an end.
	bool isAnyRefused = false;
	const auto check = [&](CPreciseConstituent& proform, const CSurfaceSlotInstance& slot) {
		if (proform.IsUsable() && !(HasMatchingRequiredFillingRule(&proform, parent.GrammarValue) &&
		                            slot.CheckFillerGrammarValue(proform.GrammarValue, parent.GrammarValue))) {
			proform.IsAlive = false;
			isAnyRefused = true;
		}
	};
	for (const CGraphNonTreeLink* const link : linksAt(LinksByParent, parent))
		check(*link->Proform, *link->ProformSlot);
	for (const CRequiredFillingEntry& attachment : Attachments.ValuesOf(parent.OriginalConstituent))
		check(*attachment.Constituent, *attachment.ParentSlot);
	return isAnyRefused;
}

// It lives on under other parents, so a dead copy takes its place here. That belongs to the graph.
void CGraphControlChecker::detachFromDroppedFillerVariants(const CPreciseConstituent& constituent)
{
	// One dead copy serves all the dropped variants and is made only when the first is met.
	// Marking the constituent itself dead would take it from the parents that keep it.
	CPreciseConstituent* deadCopy = nullptr;
	for (CPreciseFillerLink* const filler : droppedFillerVariants.ValuesOf(&constituent)) {
		if (filler->Child != &constituent)
			continue;
		if (deadCopy == nullptr) {
			deadCopy = CPreciseConstituent::ConstructCopy(constituent, CPreciseConstituent::TFillerLists::Shared);
			deadCopy->IsAlive = false;
		}
		filler->Child = deadCopy;
	}
}

// Changes only the model and its own copies of the classes and the value, so the constituent is
// untouched if a step fails. The forms go first, because the classes that they leave are the
// starting point for the parents.
bool CGraphControlChecker::RestrictModelCopy(const CPreciseConstituent& constituent, CPreciseModel& model,
                                             std::span<const std::uint16_t> filledSlots)
{
	if (!keepFormsOfFilledSlots(constituent, model, filledSlots))
		return false;

	const CConstituentMark& mark = Marks[constituent];
	CDynamicBitSet classes = constituent.LexicalClasses;
	classes.Intersect(model.LexicalClasses);
	if (!RestrictClassesByParents(mark, model, classes) || !model.RestrictLexicalClasses(classes) ||
	    !keepFormsForMeaningsOfChildren(constituent, model) || !restrictByDiatheses(constituent, model))
		return false;

	// A link whose controller is of the constituent kind doesn't make this one controlled.
	const bool isControlled = std::ranges::any_of(linksAt(LinksByProform, constituent), [](const auto* link) {
		return link->Model->GetControllerKind() != CNonTreeLinkModel::TControllerKind::Constituent;
	});
	// The pronouns of an idiom need no controller.
	CGrammarValueSet value = constituent.GrammarValue;
	if (!isControlled && !mark.MayFillIdiomaticSlot && !HasEllipsisItemWithPartner(constituent) &&
	    !restrictToUncontrolled(constituent, model, value))
		return false;
	// The value is narrowed by the parents, then by the fillers of the children, and only the
	// result is intersected with the model. The first step that leaves nothing possible ends it.
	return NarrowByParentSlots(mark, value) && NarrowByChildFillers(constituent, value) &&
	       model.IntersectGrammarValue(value) && model.KeepOrderRules(constituent.SyntacticFormsMask);
}

bool CGraphControlChecker::restrictByDiatheses(const CPreciseConstituent& constituent, CPreciseModel& model)
{
	CPreciseModel::CDescendantRules rules;
	CDynamicBitSet uncertain;
	model.GetDiathesisRestrictions(rules, uncertain);
	if (rules.empty())
		return true;
	// Satisfied rules are struck out, so the model gets the broken ones to filter by. Of three
	// rules with one satisfied, two are passed on.
	std::erase_if(rules, [&](const auto* rule) { return !SatisfiesDiathesisControlPath(constituent, *rule); });
	return model.FilterByDiathesisRestrictions(rules);
}

bool CGraphControlChecker::SatisfiesDiathesisControlPath(const CPreciseConstituent& constituent,
                                                         const CSlotCheckDescendantRule& rule)
{
	const CDescendantRulePath path(rule);
	const CStateSet states = path.Start(constituent.GrammarValue);
	// If the path can't even start, a rule about all children has nothing to break it and holds,
	// while a rule that demands a child or a parent fails.
	if (states.IsEmpty())
		return path.IsAboutAllChildren();

	using enum CSlotCheckDescendantRule::TCheckType;
	switch (rule.GetCheckType()) {
	case AllChildren:
		return CheckAllDescendantsMemoized(rule, constituent, states);
	case ChildExistence:
		return FindMatchingDescendant(rule, constituent, states);
	case ParentExistence:
		return FindMatchingAncestor(rule, constituent, states);
	}
	// Each kind above returns, so only a kind added without a case of its own gets here.
	GenerateInternalError("a descendant rule of an unknown kind");
}
