// The collocations and idioms in which the classes of a generic model may take part.

#include "syntax/models/GenericModel.h"

#include "context/EngineContext.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClassIterator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// An item gets one entry for all its classes, and is only tested before it has that.
template <class TIsPossible>
static void addCollocationEntry(CArray<CGenericCollocationEntry>& entries, const CCollocationItem& item, int classIndex,
                                TIsPossible isPossible)
{
	// Items are told apart by address. The test sees the item but not the class, so whatever
	// depends on the class must be checked by the caller before it comes here.
	if (const auto known = std::ranges::find(entries, &item, &CGenericCollocationEntry::Item); known != entries.end())
		known->Classes.Add(classIndex);
	else if (isPossible(item))
		entries.emplace_back(&item, CDynamicBitSet()).Classes.Add(classIndex);
}

// Can only take away: classes that are no longer active leave their entries, and an entry goes
// when it has none left or its item no longer passes. To get new entries the list must be
// collected again.
template <class TIsPossible>
static void refreshCollocationEntries(CArray<CGenericCollocationEntry>& entries, const CDynamicBitSet& classes,
                                      TIsPossible isPossible)
{
	for (CGenericCollocationEntry& entry : entries)
		entry.Classes.Intersect(classes);
	std::erase_if(entries, [&](const CGenericCollocationEntry& entry) {
		return entry.Classes.IsEmpty() || !isPossible(*entry.Item);
	});
}

static bool hasSemantemesOfItem(const CGenericModel& model, int classIndex, const CCollocationItem& item)
{
	const std::span<const TSemanteme> wanted = item.GetSemantemes();
	return wanted.empty() ||
	       model.GetDictionary().CoversSemantemeList(model.GetClass(classIndex).GetSemantemes(), wanted);
}

// --- Roots

bool CGenericModel::IsCollocationRootAdmissible(const CCollocationItem& root) const
{
	// Measured against the value of the paradigm and not the narrower concerns of one form, as the
	// roots are kept in the family.
	return CGrammarValueExpression::IsSatisfied(root.GetExpression(), ParadigmGrammarValue) &&
	       root.CheckSlotGrammarValue(ParadigmGrammarValue) && GetGraph().CheckCollocationItemValues(root);
}

static bool isCollocationInUse(const CCollocation& collocation)
{
	return !collocation.IsOnRequest() && collocation.GetSource() != CCollocation::NoSource &&
	       GetCurrentEngineContext().Switches.EnabledCollocationSources.Contains(collocation.GetSource());
}

// Idioms come from the class itself and need only an admissible root. Other collocations are found
// through the classes that own lists, and must also be in use and have their semantemes covered by
// the active class.
void CGenericModel::CollectCollocationRoots()
{
	CArray<CCollocationEntry>& roots = Family->CollocationRoots;
	const auto isAdmissible = [this](const CCollocationItem& root) { return IsCollocationRootAdmissible(root); };
	roots.clear();
	for (const int index : ActiveClasses) {
		for (const CCollocation* idiom : GetClass(index).GetIdioms())
			addCollocationEntry(roots, idiom->GetRootItem(), index, isAdmissible);

		CSemanticClassIterator owner;
		for (bool isFound = owner.FindClassWithList(&GetClass(index)); isFound; isFound = owner.FindNext()) {
			for (const CCollocation* collocation : owner.GetCollocations()) {
				// The semantemes are checked here for each class, because an item that already has
				// an entry takes further classes without a test.
				if (isCollocationInUse(*collocation) && hasSemantemesOfItem(*this, index, collocation->GetRootItem()))
					addCollocationEntry(roots, collocation->GetRootItem(), index, isAdmissible);
			}
		}
	}
}

void CGenericModel::RefreshCollocationRoots()
{
	refreshCollocationEntries(Family->CollocationRoots, ActiveClasses,
	                          [this](const CCollocationItem& root) { return IsCollocationRootAdmissible(root); });
}

// --- Items

// Whether the root says anything about a link of its word.
static bool hasLinksInCollocation(const CCollocationItem& root)
{
	return root.HasChildren() || root.HasSlotRestriction();
}

static bool mayStandForCollocationItem(const CGenericModel& model, const CCollocationItem& item)
{
	// An optional child never stands in the way. An obligatory one needs a slot among those of the
	// forms, for it would hang below this word, whereas the item's own place is sought among the
	// slots that the word itself may fill.
	const auto hasSlotFor = [&](const CCollocationItem& child) {
		return !child.IsObligatory() || child.AllowsAnySurfaceSlot(model.FormSlots);
	};
	return CGrammarValueExpression::IsSatisfied(item.GetExpression(), model.GrammarValue) &&
	       item.AllowsAnySurfaceSlot(model.CandidateSlots) && std::ranges::all_of(item.GetChildren(), hasSlotFor) &&
	       std::ranges::all_of(item.GetAdditionalChildren(), hasSlotFor);
}

// First come the roots of the family that say something about links, then the items that other
// collocations have for the active classes. An item found in both keeps a single entry and only
// gains classes.
void CGenericModel::CollectCollocations(const CCollocationItemsByClass& activeItems)
{
	Collocations.clear();
	for (const CCollocationEntry& root : Family->CollocationRoots) {
		// The entry is copied before its classes are cut down, so the family's list keeps the
		// wider set.
		if (root.Classes.Intersects(ActiveClasses) && hasLinksInCollocation(*root.Item))
			Collocations.emplace_back(root).Classes.Intersect(ActiveClasses);
	}

	const auto isPossible = [this](const CCollocationItem& item) { return mayStandForCollocationItem(*this, item); };
	for (const int index : ActiveClasses) {
		// Climbs to the top of the hierarchy, as an item that names a class also holds for its
		// descendants. A class with two ancestors is looked up three times.
		for (const CSemanticClass* named = &GetClass(index); named != nullptr; named = named->GetParent()) {
			const auto items = activeItems.find(named->GetNumber());
			if (items == activeItems.end())
				continue;
			for (const CCollocationItem* item : items->second) {
				if (hasSemantemesOfItem(*this, index, *item))
					addCollocationEntry(Collocations, *item, index, isPossible);
			}
		}
	}
}

void CGenericModel::RefreshCollocations()
{
	refreshCollocationEntries(Collocations, ActiveClasses, [this](const CCollocationItem& item) {
		// An item is of use only while the root of its collocation is still in the graph's set,
		// whatever its own word allows.
		return GetGraph().RuleNodeSet.contains(&item.GetCollocation().GetRootItem()) &&
		       mayStandForCollocationItem(*this, item);
	});
}

// --- Slots of idioms

static void markChildSlotsOfIdiomPart(CGenericModel& model, const CCollocationItem& part)
{
	const CItemRestriction classes = part.GetClasses();
	for (const std::uint16_t surfaceSlot : part.GetSurfaceSlots()) {
		for (const int index : model.GetChildSlotsBySlot(surfaceSlot)) {
			CGenericChildSlot& slot = model.ChildSlots[index];
			const std::int32_t required = slot.SlotInstance->GetRequiredClass();
			// A part that names no classes matches only a slot that requires none; a part that
			// names some matches a slot whose required class is among them. Slots of other types
			// are left alone even if their number fits.
			if (slot.GetSlot().GetType() == TSurfaceSlotType::Idiomatic &&
			    (classes.IsAbsent() ? required == UndefinedClass : classes.Allows(required)))
				slot.InCollocation = true;
		}
	}
}

void CGenericModel::MarkCollocationChildSlots()
{
	// The marks below are only ever set, so old ones have to go first.
	for (CChildSlot& slot : ChildSlots)
		slot.InCollocation = false;
	for (const int index : ActiveClasses) {
		for (const CCollocation* idiom : GetClass(index).GetIdioms()) {
			const CCollocationItem& root = idiom->GetRootItem();
			// Since an idiom counts only while its root fits GrammarValue, the marks go stale when
			// that value or the active classes change.
			if (!CGrammarValueExpression::IsSatisfied(root.GetExpression(), GrammarValue))
				continue;
			for (const CCollocationItem& part : root.GetChildren())
				markChildSlotsOfIdiomPart(*this, part);
		}
	}
}
