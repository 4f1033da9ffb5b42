/*
 * Decides whether a word is an item of a collocation, by its meaning, grammar and children.
 * MatchItem tests the word itself and goes over to its last controller if the word is a proform
 * with a link. Leaves are settled here, while other items go to CChildrenMatcher, which comes back
 * through MatchItemCached for the fillers. The cache lasts from one MatchRoot to the next, and the
 * slot tests at the end are what CChildrenMatcher asks before it tries a filler.
 */
#include "syntax/collocations/CollocationMatchState.h"

#include "context/EngineContext.h"
#include "syntax/collocations/CollocationChildrenMatcher.h"
#include "syntax/links/NonTreeLink.h"

namespace {

bool isLeafItem(const CCollocationItem& item) { return !item.HasChildren() && item.GetAdditionalChildren().empty(); }

bool hasIdiomaticChild(const CPreciseConstituent& word)
{
	return std::ranges::any_of(word.Children, [](const CPreciseChildSlot& slot) {
		return slot.GetSlot().GetType() == TSurfaceSlotType::Idiomatic;
	});
}

bool fitsSurfaceSlot(const CCollocationItem& item, const CSurfaceSlot& slot)
{
	using enum TSurfaceSlotType;
	const TSurfaceSlotType type = slot.GetType();
	if (!item.GetSemanticSlots().IsAbsent() && type != Lexical)
		return false;
	// Numbers given by the item decide alone; the types below are the default for items without
	// them.
	if (!item.GetSurfaceSlots().IsAbsent())
		return item.AllowsSurfaceSlot(slot.GetNumber());
	return type == Grammar || type == Lexical ||
	       (type == Idiomatic && !item.IsRoot() && IsIdiomRoot(*item.GetParent()));
}

bool fitsCoordination(const CCollocationItem& item, const CPreciseConstituent& parent, int slot)
{
	return (!item.IsConjunct() || (slot > 0 && parent.Children[slot - 1].HasConjunctionWithNext())) &&
	       (!item.IsConjunctionHead() || parent.Children[slot].HasConjunctionWithNext());
}

bool mayExpressSemanticSlotOf(const CCollocationItem& item, const CPreciseConstituent& parent, int slot)
{
	const CItemRestriction roles = item.GetSemanticSlots();
	return roles.IsAbsent() || std::ranges::any_of(roles, [&](std::uint16_t role) {
			   return parent.PreciseModel->CanInstanceExpress(*parent.Children[slot].SurfaceSlot, parent.LexicalClasses,
		                                                      role);
		   });
}

} // namespace

// The items of a collocation lie in one record, so their order is the same in every run. Fillers keep theirs.
void AddPreciseItemMatch(CPreciseItemMatches& matches, const CPreciseCollocationMatcher::CItemMatch& match)
{
	using CItemMatch = CPreciseCollocationMatcher::CItemMatch;
	// The binary search needs the array sorted by item, and inserting at the end of the range
	// keeps it so.
	const auto ofItem = std::ranges::equal_range(matches, match.Item, {}, &CItemMatch::Item);
	if (std::ranges::find(ofItem, match.Filler, &CItemMatch::Filler) == ofItem.end())
		matches.insert(ofItem.end(), match);
}

// --- An item and a word

bool CMatchState::MatchRoot(const CCollocationItem& root, CPreciseConstituent& word, CPreciseItemMatches& matches)
{
	// This also ends the life of the pointers that MatchItemCached has given out.
	results.clear();
	return MatchItem(root, word, matches);
}

const CPreciseItemMatches* CMatchState::MatchItemCached(const CCollocationItem& item, CPreciseConstituent& word)
{
	std::optional<CPreciseItemMatches>* result = results.Find({&item, &word});
	if (result == nullptr) {
		// A failure is entered before the work begins, so a chain of links that comes back to the
		// same item and word finds it and stops. MatchItem may add more entries meanwhile, which
		// relies on the map leaving its values in place. What a failed attempt has gathered is
		// dropped with the local array.
		result = &results.Add({&item, &word}, std::nullopt);
		if (CPreciseItemMatches matches; MatchItem(item, word, matches))
			*result = std::move(matches);
	}
	return result->has_value() ? &**result : nullptr;
}

bool CMatchState::MatchItem(const CCollocationItem& item, CPreciseConstituent& word, CPreciseItemMatches& matches)
{
	const bool isProform = HasProformModel(word);
	// Such an idiom is found at the word itself; only one that needs a slot cares where a proform stands.
	if (isProform && IsIdiomRoot(item) && !item.HasSlotRestriction())
		return false;
	// The grammar is tested at the word itself; matchController repeats the test of meaning for
	// the controller, but not this one.
	if (!hasMeaningOf(item, word) || !CGrammarValueExpression::IsSatisfied(item.GetExpression(), word.GrammarValue))
		return false;

	// The children of a moved or shared word are where it stands in the text.
	if (isProform && !(isLeafItem(item) && AllowsFreeChildren(item))) {
		// Without a link the word is judged by its own children. A leaf that allows free children
		// asks nothing of them and needs no controller.
		if (CPreciseConstituent* const controller = findLastController(word))
			return matchController(item, *controller, matches);
	}
	return matchChildren(item, word, matches);
}

bool CMatchState::hasMeaningOf(const CCollocationItem& item, const CPreciseConstituent& word) const
{
	const CItemRestriction classes = item.GetClasses();
	const auto isOfWord = [&](std::int32_t number) { return Settings.HasClassMatch(number, word); };
	return (classes.IsAbsent() || std::ranges::any_of(classes, isOfWord)) && hasSemantemesOf(item, word);
}

bool CMatchState::hasSemantemesOf(const CCollocationItem& item, const CPreciseConstituent& word) const
{
	const std::span<const TSemanteme> wanted = item.GetSemantemes();
	const CGenericModel& model = word.GetGenericModel();
	if (wanted.empty() || (!Settings.NonTreeLinks && word.LexicalClasses.Intersects(GetWildcardClasses(model))))
		return true;
	// One class has to cover the whole list; halves in two classes don't add up.
	return std::ranges::any_of(word.LexicalClasses, [&](int index) {
		return word.GetDictionary().CoversSemantemeList(model.GetClass(index).GetSemantemes(), wanted);
	});
}

// None without a link. Links may form a cycle, and no other way is longer than their number.
CPreciseConstituent* CMatchState::findLastController(const CPreciseConstituent& proform) const
{
	CPreciseConstituent* last = nullptr;
	// With three links there are at most three steps, and a cycle ends at one of its members.
	for (std::size_t steps = Settings.GetLinks().size(); steps > 0; --steps) {
		const CPreciseNonTreeLink* const link = Settings.FindCommonChildLinkTo(last != nullptr ? *last : proform);
		if (link == nullptr)
			break;
		last = link->Controller;
	}
	return last;
}

bool CMatchState::matchController(const CCollocationItem& item, CPreciseConstituent& controller,
                                  CPreciseItemMatches& matches)
{
	bool isMatched = false;
	Settings.ForEachCopyOf(controller, [&](CPreciseConstituent& word) {
		// All copies are tried even after a success, as each may add matches of its own.
		isMatched |= hasMeaningOf(item, word) && matchChildren(item, word, matches);
	});
	return isMatched;
}

bool CMatchState::matchChildren(const CCollocationItem& item, CPreciseConstituent& word, CPreciseItemMatches& matches)
{
	if (!isLeafItem(item))
		return CChildrenMatcher::Match(*this, item, word, matches);
	// A leaf has no item that could explain an idiomatic child, so at the root of an idiom such a
	// child means failure.
	if (IsIdiomRoot(item) && hasIdiomaticChild(word))
		return false;
	return AllowsFreeChildren(item) || !Settings.HasFreeChildren(item, word);
}

bool CMatchState::AllowsFreeChildren(const CCollocationItem& item)
{
	// Strictness for roots comes before what the item itself allows.
	if (item.IsRoot() && Settings.StrictRootFreeChildren)
		return false;
	if (item.AllowsFreeChildren())
		return true;
	if (item.GetCollocation().IsIdiom())
		return false;
	if (!AllowFreeChildren)
		AllowFreeChildren = GetCurrentIntOption(u"Collocations", u"AllowFreeChildrenInPreciseAnalysis", 0) != 0;
	return *AllowFreeChildren;
}

// --- An item and a slot

bool CMatchState::IsItemAdmissibleInSlot(const CCollocationItem& item, const CPreciseConstituent& parent,
                                         int slot) const
{
	return fitsSurfaceSlot(item, parent.Children[slot].GetSlot()) && fitsCoordination(item, parent, slot) &&
	       (!Settings.SyntacticMode || mayExpressSemanticSlotOf(item, parent, slot));
}

bool CMatchState::AllowsFillerSemanticSlot(const CCollocationItem& item, const CPreciseFillerLink& filler) const
{
	// In syntactic mode a missing semantic slot is no obstacle, since IsItemAdmissibleInSlot asks
	// whether the slot can express one that the item allows.
	if (filler.SemanticSlot == nullptr)
		return Settings.SyntacticMode || item.GetSemanticSlots().IsAbsent();
	return item.AllowsSemanticSlot(filler.SemanticSlot->GetNumber());
}
