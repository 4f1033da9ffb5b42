/*
 * Holds what is marked in a text, namely items on words and stretches, brackets and preferred
 * classes, and answers questions by position. Items are kept sorted by begin, end and type, so
 * that lookups can use binary search; brackets are turned into a table of runs that gives the
 * innermost one at a position. Set, copying and loading fill the lists first and then rebuild what
 * is derived from them, and a change to the lists that leaves this out makes the answers wrong.
 * Position maps lead from old text positions to new ones and back, and move the markup along when
 * characters are removed or expanded. Items and brackets refer to each other by address, so
 * merging, copying and loading each have to redirect these references.
 */
#include "context/TextMarkup.h"

#include "base/SerializeArray.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/grammar_values/GrammarCategories.h"

#include <numeric>

using TAttribute = CTextMarkupItem::TAttribute;

// --- Items

CEnumSet<TAttribute> CTextMarkupItem::GetAttributes() const
{
	// An attribute counts as set when its field differs from the undefined value or is not empty.
	// Merge uses this to find contradictions, and the markup to know which kinds occur at all.
	CEnumSet<TAttribute> attributes;
	const auto add = [&attributes](TAttribute attribute, bool isSet) {
		if (isSet)
			attributes.Add(attribute);
	};
	add(TAttribute::SurfaceSlot, SurfaceSlot != UndefinedSurfaceSlot);
	add(TAttribute::SemanticSlot, SemanticSlot != UndefinedSemanticSlot);
	add(TAttribute::LexicalClass, LexicalClass != UndefinedClass);
	add(TAttribute::ProhibitedLexicalClass, !ProhibitedLexicalClass.empty());
	add(TAttribute::PreferredLexicalClass, !PreferredLexicalClass.empty());
	add(TAttribute::GrammarValue, !GrammarValue.empty());
	add(TAttribute::UserLabel, !UserLabel.empty());
	add(TAttribute::CoreferentialPronounLabel, !CoreferentialPronounLabel.empty());
	add(TAttribute::SyntaxPronounLabel, !SyntaxPronounLabel.empty());
	add(TAttribute::ParentWord, ParentWord != nullptr);
	add(TAttribute::PreferredParentWord, PreferredParentWord != nullptr);
	return attributes;
}

template <class T>
static void append(CArray<T>& list, const CArray<T>& added)
{
	list.insert(list.end(), added.begin(), added.end());
}

// A field with a single value is taken over if this item has none; if both have one, the merge
// fails, even when the values are equal. Lists are joined and may then hold duplicates and be out
// of order, which is why AddItem sorts the class lists afterwards.
void CTextMarkupItem::Merge(const CTextMarkupItem& other)
{
	const CEnumSet<TAttribute> attributes = GetAttributes(), others = other.GetAttributes();
	const auto take = [&](TAttribute attribute, auto CTextMarkupItem::*field) {
		if (!others.Contains(attribute))
			return;
		Verify(!attributes.Contains(attribute), "the markup contradicts itself");
		this->*field = other.*field;
	};
	take(TAttribute::SurfaceSlot, &CTextMarkupItem::SurfaceSlot);
	take(TAttribute::SemanticSlot, &CTextMarkupItem::SemanticSlot);
	take(TAttribute::LexicalClass, &CTextMarkupItem::LexicalClass);
	take(TAttribute::UserLabel, &CTextMarkupItem::UserLabel);
	take(TAttribute::ParentWord, &CTextMarkupItem::ParentWord);
	take(TAttribute::PreferredParentWord, &CTextMarkupItem::PreferredParentWord);
	append(ProhibitedLexicalClass, other.ProhibitedLexicalClass);
	append(PreferredLexicalClass, other.PreferredLexicalClass);
	append(GrammarValue, other.GrammarValue);
	append(CoreferentialPronounLabel, other.CoreferentialPronounLabel);
	append(SyntaxPronounLabel, other.SyntaxPronounLabel);
}

// --- Positions

CTextPositionMap::CTextPositionMap(std::int32_t base, int length) : Base(base), OldToNew(length)
{
	// Starts with each position leading to itself: base 10 and length 3 give 10, 11, 12.
	std::iota(OldToNew.begin(), OldToNew.end(), base);
	rebuildMaps();
}

// The ranges are in new positions, with exclusive ends, and may come in any order. Removing 1 to 3
// from positions 0 to 5 makes them lead to 0, 1, 1, 1, 2, 3.
void CTextPositionMap::RemoveRanges(CArray<CRange> ranges)
{
	if (IsEmpty())
		return;
	std::ranges::sort(ranges, {}, &CRange::Begin);
	// A removed position leads where the next one that is kept does.
	const std::int32_t begin = GetNewBegin(), end = GetNewEnd();
	CArray<std::int32_t> moved(end - begin + 1);
	std::int32_t next = begin;
	auto range = ranges.begin();
	for (std::int32_t position = begin; position <= end; ++position) {
		// Ranges that end at or before the position are behind it. As each position is visited
		// once, ranges that overlap do not remove it twice.
		while (range != ranges.end() && range->End <= position)
			++range;
		moved[position - begin] = next;
		// Adds 1 for a position that is kept and 0 for one that is removed.
		next += range == ranges.end() || position < range->Begin;
	}
	// The table is about the new positions as they were, so the old ones are led through it in a
	// second step. Earlier removals are kept that way.
	for (std::int32_t& position : OldToNew)
		position = moved[position - begin];
	rebuildMaps();
}

// Each character at one of the given positions becomes length characters. The positions are new
// ones and must be in ascending order for the search.
void CTextPositionMap::ExpandCharacters(std::span<const std::int32_t> positions, int length)
{
	Verify(length > 0, "a character gives way to others");
	for (std::int32_t& position : OldToNew) {
		// Counts the replaced characters strictly before this position. With length 3 and a
		// replaced character at 2, position 2 stays and position 3 moves to 5; nothing old leads
		// to 3 and 4.
		const auto before = std::ranges::lower_bound(positions, position) - positions.begin();
		position += static_cast<std::int32_t>(before) * (length - 1);
	}
	rebuildMaps();
}

CTextPositionMap CTextPositionMap::GetPart(std::int32_t newBegin, std::int32_t newEnd) const
{
	CTextPositionMap part;
	if (IsEmpty())
		return part;
	part.Base = GetOldEnd(newBegin); // with the signs that were taken out around the stretch
	// Includes the entry for the end position, hence the 1. The values are copied unchanged, so
	// the part still speaks of new positions in the whole text.
	part.OldToNew.assign(OldToNew.begin() + (part.Base - Base), OldToNew.begin() + (GetOldBegin(newEnd) - Base) + 1);
	part.rebuildMaps();
	return part;
}

// A position that no old one leads to lies inside of a character that was replaced.
void CTextPositionMap::rebuildMaps()
{
	NewToOldFirst.clear();
	NewToOldLast.clear();
	if (IsEmpty())
		return;
	// Both indexes just move forward, which needs OldToNew in ascending order. For 0, 1, 1, 1, 2,
	// 3 with base 0, new position 1 gets 1 as its first old position and 3 as its last.
	std::size_t first = 0, behindLast = 0;
	for (std::int32_t position = GetNewBegin(); position <= GetNewEnd(); ++position) {
		while (OldToNew[first] < position)
			++first;
		while (behindLast < OldToNew.size() && OldToNew[behindLast] <= position)
			++behindLast;
		NewToOldFirst.push_back(Base + static_cast<std::int32_t>(first));
		NewToOldLast.push_back(Base + static_cast<std::int32_t>(behindLast) - 1);
	}
}

// --- The markup

static auto placeOf(const std::unique_ptr<CTextMarkupItem>& item)
{
	// The sort key of the marked words. Begin comes first, so a search by begin alone works on the
	// same order.
	return std::tuple(item->BeginPos, item->EndPos, item->Type);
}

void CTextMarkup::Set(CItems items, CBrackets newBrackets, std::span<const std::int32_t> preferredClasses,
                      const CTextPositionMap& newPositionMap)
{
	Clear();
	addItems(std::move(items));

	brackets = std::move(newBrackets);
	// Puts an outer bracket before the inner ones that begin with it: 0 to 10 comes before 0 to 4,
	// and at equal ends the smaller depth comes first. The table of runs relies on this.
	std::ranges::stable_sort(brackets, {}, [](const std::unique_ptr<CTextMarkupBracket>& bracket) {
		return std::tuple(bracket->Begin, -bracket->End, bracket->Depth);
	});
	wholeTextPreferredClasses.assign(preferredClasses.begin(), preferredClasses.end());
	std::ranges::sort(wholeTextPreferredClasses);

	// Moving the positions rebuilds the table itself, so it is built once either way.
	if (!newPositionMap.IsEmpty())
		ApplyPositionMap(newPositionMap);
	else
		rebuildBracketTable();
}

void CTextMarkup::ApplyPositionMap(const CTextPositionMap& newPositionMap)
{
	positionMap = newPositionMap;
	const std::int32_t oldEnd = positionMap.Base + static_cast<std::int32_t>(positionMap.OldToNew.size()) - 1;
	// Positions before the base stay, those inside the map are looked up, and those behind it
	// shift as much as its end does. If the end moves from 5 to 3, position 8 becomes 6.
	const auto move = [&](std::int32_t& position) {
		if (position > oldEnd) // a parent may stand in another part of the document
			position += positionMap.GetNewPosition(oldEnd) - oldEnd;
		else if (position >= positionMap.Base)
			position = positionMap.GetNewPosition(position);
	};
	for (const std::unique_ptr<CTextMarkupItem>& item : markedWords) {
		move(item->BeginPos);
		move(item->EndPos);
	}
	std::ranges::stable_sort(markedWords, {}, placeOf); // begins that differed may be equal now
	for (const std::unique_ptr<CTextMarkupBracket>& bracket : brackets) {
		move(bracket->Begin);
		move(bracket->End);
	}
	rebuildBracketTable();
}

void CTextMarkup::addItems(CItems items)
{
	// Maps the address of each incoming item to the item that now stands for it: itself, or the
	// one it was merged into. The keys serve as mere addresses, since a merged item is gone by the
	// time they are looked up.
	CHashMap<const CTextMarkupItem*, CTextMarkupItem*> survivors;
	try {
		for (std::unique_ptr<CTextMarkupItem>& item : items) {
			CTextMarkupItem*& survivor = survivors[item.get()];
			survivor = AddItem(std::move(item));
		}
	} catch (...) {
		Clear(); // those that are in may refer to those that are not
		throw;
	}
	// Runs after the last item is in, because a parent may come later in the list than its child.
	// A reference to a merged item would otherwise point to freed memory. References that are not
	// among the keys, null included, stay as they are.
	for (const std::unique_ptr<CTextMarkupItem>& item : markedWords) {
		for (CTextMarkupItem** parent : {&item->ParentWord, &item->PreferredParentWord}) {
			if (const auto survivor = survivors.find(*parent); survivor != survivors.end())
				*parent = survivor->second;
		}
	}
}

// Takes over the item and returns the one that holds its data. That is an older item if one has
// the same begin, end and type; the given one is then merged into it and destroyed, so callers
// must go on with the returned pointer.
CTextMarkupItem* CTextMarkup::AddItem(std::unique_ptr<CTextMarkupItem> item)
{
	Verify(item->Type >= CTextMarkupItem::Word && item->Type < CTextMarkupItem::TypeCount, "an item of no known type");
	const auto place = std::ranges::lower_bound(markedWords, placeOf(item), {}, placeOf);
	CTextMarkupItem* added = item.get();
	if (place != markedWords.end() && placeOf(*place) == placeOf(item)) {
		added = place->get();
		added->Merge(*item);
	} else {
		// Inserting at the place that was found keeps the list sorted. The raw pointer was taken
		// before this, as item is empty after the move.
		markedWords.insert(place, std::move(item));
		itemsByType[added->Type].push_back(added);
	}
	// Merging appends, so the order has to be restored; isSound demands it of a loaded markup.
	std::ranges::sort(added->ProhibitedLexicalClass);
	std::ranges::sort(added->PreferredLexicalClass);
	attributeKinds = attributeKinds | added->GetAttributes();
	return added;
}

// Leaves FromDebugMarkup and the position map alone. Rebuilding from the empty lists is what
// empties the indexes.
void CTextMarkup::Clear()
{
	markedWords.clear();
	brackets.clear();
	wholeTextPreferredClasses.clear();
	rebuildIndexes();
	rebuildBracketTable();
}

// Needed after the list was filled without AddItem, which keeps the indexes up to date by itself.
void CTextMarkup::rebuildIndexes()
{
	attributeKinds = {};
	for (CArray<CTextMarkupItem*>& items : itemsByType)
		items.clear();
	for (const std::unique_ptr<CTextMarkupItem>& item : markedWords) {
		itemsByType[item->Type].push_back(item.get());
		attributeKinds = attributeKinds | item->GetAttributes();
	}
}

// Each run names the innermost bracket from its begin up to the next run. Brackets A at 0 to 10
// and B at 3 to 5 give the runs 0 A, 3 B, 5 A and 10 none. The brackets must be sorted by begin,
// with outer ones first.
void CTextMarkup::rebuildBracketTable()
{
	bracketRuns.clear();
	CArray<const CTextMarkupBracket*> open;
	const auto closeUpTo = [&](std::int32_t position) {
		while (!open.empty() && open.back()->End <= position) {
			const std::int32_t end = open.back()->End;
			// Brackets that end at the same place are closed together, so one run leads straight
			// to the bracket that is still open around them.
			while (!open.empty() && open.back()->End <= end)
				open.pop_back();
			bracketRuns.push_back({end, open.empty() ? nullptr : open.back()});
		}
	};
	for (const std::unique_ptr<CTextMarkupBracket>& bracket : brackets) {
		closeUpTo(bracket->Begin);
		open.push_back(bracket.get());
		bracketRuns.push_back({bracket->Begin, bracket.get()});
	}
	// Closes what is still open behind the last begin.
	closeUpTo(INT32_MAX);
}

void CTextMarkup::CopyFrom(const CTextMarkup& other)
{
	copyObjects(other, [](const void*) { return true; });
	positionMap = other.positionMap;
}

// Takes whatever overlaps or touches the stretch, so an item that ends just at begin is included.
// The arc and the parents of such an item come along even if they lie elsewhere; a parent's own
// references are kept only if their targets were chosen too.
void CTextMarkup::CopyPartFrom(const CTextMarkup& other, std::int32_t begin, std::int32_t end)
{
	CHashSet<const void*> wanted;
	for (const std::unique_ptr<CTextMarkupItem>& item : other.markedWords) {
		if (item->BeginPos <= end && item->EndPos >= begin)
			wanted.insert({item.get(), item->BracketArc, item->ParentWord, item->PreferredParentWord});
	}
	for (const std::unique_ptr<CTextMarkupBracket>& bracket : other.brackets) {
		if (bracket->Begin <= end && bracket->End >= begin)
			wanted.insert(bracket.get());
	}
	copyObjects(other, [&wanted](const void* object) { return wanted.contains(object); });
	positionMap = other.positionMap.GetPart(begin, end);
}

// All but the positions. What is left out is referred to no more.
template <class TIsWanted>
void CTextMarkup::copyObjects(const CTextMarkup& other, TIsWanted isWanted)
{
	// The other markup must not be this one, since its objects would be gone before they are
	// copied.
	Clear();
	FromDebugMarkup = other.FromDebugMarkup;
	wholeTextPreferredClasses = other.wholeTextPreferredClasses;

	CHashMap<const void*, void*> copies;
	const auto copyWanted = [&]<class T>(const CArray<std::unique_ptr<T>>& from, CArray<std::unique_ptr<T>>& to) {
		// The copies keep the order of the originals, so nothing has to be sorted again. Until
		// redirect has run, they still refer to objects of the other markup.
		for (const std::unique_ptr<T>& object : from) {
			if (isWanted(object.get()))
				copies[object.get()] = to.emplace_back(std::make_unique<T>(*object)).get();
		}
	};
	copyWanted(other.markedWords, markedWords);
	copyWanted(other.brackets, brackets);
	// Leads a reference to the copy of its target. A target that was not copied becomes null, and
	// null stays null because it is no key in the map.
	const auto redirect = [&copies]<class T>(T*& reference) {
		const auto copy = copies.find(reference);
		reference = copy != copies.end() ? static_cast<T*>(copy->second) : nullptr;
	};
	for (const std::unique_ptr<CTextMarkupItem>& item : markedWords) {
		redirect(item->BracketArc);
		redirect(item->ParentWord);
		redirect(item->PreferredParentWord);
	}
	for (const std::unique_ptr<CTextMarkupBracket>& bracket : brackets)
		redirect(bracket->Parent);

	rebuildIndexes();
	rebuildBracketTable();
}

// The three values must match exactly; otherwise the result is null.
const CTextMarkupItem* CTextMarkup::FindItem(std::int32_t begin, std::int32_t end, CTextMarkupItem::TType type) const
{
	const auto place = std::ranges::lower_bound(markedWords, std::tuple(begin, end, type), {}, placeOf);
	return place != markedWords.end() && placeOf(*place) == std::tuple(begin, end, type) ? place->get() : nullptr;
}

// Finds items of type ElliptedCore that lie wholly inside, ends included. They are appended to the
// list, and the result tells whether this call added some, whatever the list held before.
bool CTextMarkup::FindItemsInside(std::int32_t begin, std::int32_t end, CArray<const CTextMarkupItem*>& found) const
{
	const std::size_t countBefore = found.size();
	auto place = std::ranges::lower_bound(markedWords, begin, {},
	                                      [](const std::unique_ptr<CTextMarkupItem>& item) { return item->BeginPos; });
	for (; place != markedWords.end() && (*place)->BeginPos <= end; ++place) {
		if ((*place)->Type == CTextMarkupItem::ElliptedCore && (*place)->EndPos <= end)
			found.push_back(place->get());
	}
	return found.size() > countBefore;
}

const CTextMarkupBracket* CTextMarkup::GetBracketAt(std::int32_t position) const
{
	// The run that applies is the last one to begin at or before the position, so of several runs
	// with the same begin the latest counts. Before the first run there is no bracket.
	const auto behind = std::ranges::upper_bound(bracketRuns, position, {}, &CBracketRun::Begin);
	return behind != bracketRuns.begin() ? behind[-1].Bracket : nullptr;
}

const CTextMarkupBracket* FindCommonBracket(const CTextMarkupBracket* a, const CTextMarkupBracket* b)
{
	while (a != b && a != nullptr && b != nullptr) {
		// A reference to one of the two pointers, so the assignment below moves that one up. The
		// deeper one climbs first, because the shallower one may be its ancestor; depths fall
		// towards the root, so the walk ends at a shared bracket or at null.
		const CTextMarkupBracket*& deeper = a->Depth >= b->Depth ? a : b;
		deeper = deeper->Parent;
	}
	return a == b ? a : nullptr;
}

// Looks at the brackets around the first and the last character of the inner range. Those that
// hold just one of the two are cut if they reach beyond the outer range on their side.
bool CTextMarkup::crossesBrackets(int outerBegin, int innerBegin, int innerEnd, int outerEnd, bool isStrict) const
{
	const CTextMarkupBracket* const first = GetBracketAt(innerBegin);
	const CTextMarkupBracket* const last = GetBracketAt(innerEnd - 1);
	const CTextMarkupBracket* const common = FindCommonBracket(first, last);
	// A bracket around both ends can't be cut by the range, so it matters in strict mode alone,
	// where it has to lie within the outer range.
	if (isStrict && common != nullptr && (common->End > outerEnd || common->Begin < outerBegin))
		return true;
	// Brackets around the start but not the end. With an outer range of 5 to 20 and an inner one
	// of 8 to 15, a bracket at 3 to 10 holds 8, but begins before 5, so it is crossed.
	for (const CTextMarkupBracket* bracket = first; bracket != common; bracket = bracket->Parent) {
		if (bracket->Begin < outerBegin && (bracket->End > innerBegin || isStrict))
			return true;
	}
	// The same for the end: a bracket at 12 to 25 holds the last character, 14, but ends behind
	// 20.
	for (const CTextMarkupBracket* bracket = last; bracket != common; bracket = bracket->Parent) {
		if (bracket->End > outerEnd && (bracket->Begin < innerEnd || isStrict))
			return true;
	}
	return false;
}

bool CTextMarkup::IsRangeConsistent(int outerBegin, int innerBegin, int innerEnd, int outerEnd,
                                    TBrackets strictness) const
{
	// The inner range must lie within the outer one; both may be empty.
	Verify(outerBegin <= innerBegin && innerBegin <= innerEnd && innerEnd <= outerEnd);
	if (!brackets.empty() &&
	    crossesBrackets(outerBegin, innerBegin, innerEnd, outerEnd, strictness == TBrackets::Strict))
		return false;
	// A constituent may lie inside the outer range, around it or apart from it, but not partly in
	// it. For a range of 5 to 10, one at 7 to 12 is refused, while 5 to 12 passes because it
	// shares the begin.
	return std::ranges::none_of(itemsByType[CTextMarkupItem::BracketedConstituent], [&](const CTextMarkupItem* item) {
		const int begin = item->BeginPos, end = item->EndPos;
		return (outerBegin < begin && begin < outerEnd && outerEnd < end) ||
		       (begin < outerBegin && outerBegin < end && end < outerEnd);
	});
}

// --- Archives

static void serializeShort(CArchive& archive, std::uint16_t& number)
{
	// The archive holds 32 bits for a number that has 16 here. Loading keeps the low 16.
	std::int32_t wide = number;
	archive.SerializeInt32(wide);
	number = static_cast<std::uint16_t>(wide);
}

static void serializeRecord(CArchive& archive, CMarkupGrammarValue& value)
{
	serializeShort(archive, value.Category);
	std::int32_t count = value.Grammemes.size();
	archive.SerializeInt32(count);
	if (archive.IsLoading()) {
		// The count comes from the archive, so it is checked before memory is reserved for it.
		archive.CheckCount(count, sizeof(TGrammeme));
		value.Grammemes.resize(count);
		archive.Read(value.Grammemes.begin(), count * sizeof(TGrammeme));
	} else {
		archive.Write(value.Grammemes.begin(), count * sizeof(TGrammeme));
	}
}

// The order of the fields is the archive format. References to brackets and parents are left to
// serializeReference, since their targets may not exist yet while items are being read.
static void serializeRecord(CArchive& archive, CTextMarkupItem& item)
{
	archive.SerializeInt32(item.BeginPos);
	archive.SerializeInt32(item.EndPos);
	std::int32_t type = item.Type;
	archive.SerializeSmallValue(type);
	// Checked before the cast, because the type later serves as an index into the lists by type.
	archive.Check(type >= CTextMarkupItem::Word && type < CTextMarkupItem::TypeCount);
	item.Type = static_cast<CTextMarkupItem::TType>(type);
	serializeShort(archive, item.SurfaceSlot);
	serializeShort(archive, item.SemanticSlot);
	archive.SerializeInt32(item.LexicalClass);
	SerializeNumbers(archive, item.ProhibitedLexicalClass);
	SerializeNumbers(archive, item.PreferredLexicalClass);
	SerializeArray(archive, item.GrammarValue, 8,
	               [&archive](CMarkupGrammarValue& value) { serializeRecord(archive, value); });
	archive.SerializeString(item.UserLabel);
	SerializeTexts(archive, item.CoreferentialPronounLabel);
	SerializeTexts(archive, item.SyntaxPronounLabel);
}

static void serializeRecord(CArchive& archive, CTextMarkupBracket& bracket)
{
	archive.SerializeInt32(bracket.Begin);
	archive.SerializeInt32(bracket.End);
	archive.SerializeInt32(bracket.Depth);
}

// The objects with their indexes, then their number again.
template <class T>
static void serializeOwned(CArchive& archive, CArray<std::unique_ptr<T>>& objects)
{
	// Two objects are written as count 2, then 0, object, 1, object, 2. An index that is not the
	// expected one shows on loading that the reading has lost its place. Loaded objects are
	// appended, so the list has to be empty at the start.
	std::int32_t count = static_cast<std::int32_t>(objects.size());
	archive.SerializeInt32(count);
	if (archive.IsLoading())
		archive.CheckCount(count, sizeof(std::int32_t));
	for (std::int32_t i = 0; i <= count; ++i) {
		std::int32_t index = i;
		archive.SerializeInt32(index);
		archive.Check(index == i);
		if (i < count)
			serializeRecord(archive, archive.IsLoading() ? *objects.emplace_back(std::make_unique<T>()) : *objects[i]);
	}
}

template <class T>
static void serializeReference(CArchive& archive, T*& reference, const CArray<std::unique_ptr<T>>& objects)
{
	// Stores a reference as the index of its target, with -1 for none. The whole list must be
	// loaded before this is called, otherwise the index finds nothing.
	std::int32_t index = -1;
	if (archive.IsStoring() && reference != nullptr) {
		const auto place = std::ranges::find(objects, reference, &std::unique_ptr<T>::get);
		Verify(place != objects.end(), "the markup refers to something outside of it");
		index = static_cast<std::int32_t>(place - objects.begin());
	}
	archive.SerializeInt32(index);
	archive.Check(index >= -1 && index < static_cast<std::int32_t>(objects.size()));
	if (archive.IsLoading())
		reference = index >= 0 ? objects[index].get() : nullptr;
}

void CTextPositionMap::Serialize(CArchive& archive)
{
	SerializeNumbers(archive, OldToNew);
	SerializeNumbers(archive, NewToOldLast);
	SerializeNumbers(archive, NewToOldFirst);
	archive.SerializeInt32(Base);
	if (archive.IsStoring())
		return;
	// The ways back follow from the way there; their length only proves that the archive can hold them.
	archive.Check(Base >= 0 && Base <= INT32_MAX - std::ssize(OldToNew));
	// rebuildMaps walks up to the last value and would run off the list if the values were not
	// ascending. The sum is made in 64 bits, since new positions from 0 to INT32_MAX would
	// overflow 32 bits by one.
	archive.Check(IsEmpty() || (GetNewBegin() >= 0 && std::ranges::is_sorted(OldToNew) &&
	                            GetNewEnd() - GetNewBegin() + std::int64_t{1} == std::ssize(NewToOldLast)));
	rebuildMaps();
}

// The number that stands for none passes, too.
template <class T, class TNumber>
static bool isNumberIn(const CObjectList<T>& objects, TNumber number, TNumber undefined)
{
	// The limits are tested before the list is accessed. The comparison functions take signed and
	// unsigned numbers alike, so -1 is not mistaken for a huge one.
	return number == undefined ||
	       (std::cmp_less(number, objects.Count()) && std::cmp_greater_equal(number, 0) && objects[number] != nullptr);
}

static bool areSortedClasses(std::span<const std::int32_t> classes, const CSemanticDictionary& dictionary)
{
	const auto isClass = [&](std::int32_t number) { return isNumberIn(dictionary.Classes(), number, UndefinedClass); };
	return std::ranges::is_sorted(classes) && std::ranges::all_of(classes, isClass);
}

static bool isSoundValue(const CMarkupGrammarValue& value, const CSemanticDictionary& dictionary)
{
	const auto isGrammeme = [&](TGrammeme grammeme) { return grammeme < dictionary.Grammemes().Count(); };
	return value.Category < dictionary.GrammarCategories().Count() && std::ranges::all_of(value.Grammemes, isGrammeme);
}

static bool isSoundItem(const CTextMarkupItem& item, const CSemanticDictionary& dictionary)
{
	// An empty item, whose begin equals its end, passes.
	return 0 <= item.BeginPos && item.BeginPos <= item.EndPos &&
	       isNumberIn(dictionary.SurfaceSlots(), item.SurfaceSlot, UndefinedSurfaceSlot) &&
	       isNumberIn(dictionary.SemanticSlots(), item.SemanticSlot, UndefinedSemanticSlot) &&
	       isNumberIn(dictionary.Classes(), item.LexicalClass, UndefinedClass) &&
	       areSortedClasses(item.ProhibitedLexicalClass, dictionary) &&
	       areSortedClasses(item.PreferredLexicalClass, dictionary) &&
	       std::ranges::all_of(item.GrammarValue, [&](const auto& value) { return isSoundValue(value, dictionary); });
}

// Depths fall on the way up, so that nobody walks in a circle.
static bool isSoundBracket(const std::unique_ptr<CTextMarkupBracket>& bracket)
{
	const CTextMarkupBracket* const parent = bracket->Parent;
	// A child must lie within its parent, as the table of runs takes the enclosing bracket to last
	// at least as long as the inner one.
	return 0 <= bracket->Begin && bracket->Begin <= bracket->End &&
	       (parent == nullptr ||
	        (parent->Depth < bracket->Depth && parent->Begin <= bracket->Begin && bracket->End <= parent->End));
}

bool CTextMarkup::isSound(const CSemanticDictionary& dictionary) const
{
	// Tests what the other methods take for granted: numbers that exist in the dictionary, items
	// in the order that binary search needs, and brackets sorted by begin.
	return std::ranges::all_of(markedWords, [&](const auto& item) { return isSoundItem(*item, dictionary); }) &&
	       std::ranges::is_sorted(markedWords, {}, placeOf) && std::ranges::all_of(brackets, isSoundBracket) &&
	       std::ranges::is_sorted(brackets, {}, [](const auto& bracket) { return bracket->Begin; }) &&
	       areSortedClasses(wholeTextPreferredClasses, dictionary);
}

void CTextMarkup::Serialize(CArchive& archive, const CSemanticDictionary& dictionary)
{
	// Clear leaves the flag and the position map, so they are reset here as well to give an
	// entirely empty markup.
	const auto clear = [this] {
		Clear();
		FromDebugMarkup = false;
		positionMap = {};
	};
	SerializeWhole(
		archive, [&] { serialize(archive, dictionary); }, clear);
}

void CTextMarkup::serialize(CArchive& archive, const CSemanticDictionary& dictionary)
{
	CUnicodeString identity = dictionary.GetIdentityString();
	archive.SerializeString(identity);
	archive.Check(identity == dictionary.GetIdentityString()); // else it means other words

	archive.SerializeBool(FromDebugMarkup);
	positionMap.Serialize(archive);
	// Both lists come before the references, which are stored as indexes into them. The four loops
	// below have to keep their order, because it is part of the format.
	serializeOwned(archive, markedWords);
	serializeOwned(archive, brackets);
	for (const std::unique_ptr<CTextMarkupItem>& item : markedWords)
		serializeReference(archive, item->BracketArc, brackets);
	for (const std::unique_ptr<CTextMarkupItem>& item : markedWords)
		serializeReference(archive, item->ParentWord, markedWords);
	for (const std::unique_ptr<CTextMarkupItem>& item : markedWords)
		serializeReference(archive, item->PreferredParentWord, markedWords);
	for (const std::unique_ptr<CTextMarkupBracket>& bracket : brackets)
		serializeReference(archive, bracket->Parent, brackets);
	SerializeNumbers(archive, wholeTextPreferredClasses);
	std::uint32_t storedKinds = attributeKinds.Bits();
	if (archive.IsStoring()) {
		archive.WriteValue(storedKinds);
		return;
	}
	// The value is read just to get past it; rebuildIndexes works the kinds out anew.
	archive.ReadValue<std::uint32_t>(); // follows from the items
	// Has to come before the rebuilding, which relies on the order and nesting tested here.
	archive.Check(isSound(dictionary));
	rebuildIndexes();
	rebuildBracketTable();
}

// --- Debug log

template <class T>
static CUnicodeString rangeText(T begin, T end)
{
	return u"[" + UnicodeStr(begin) + u", " + UnicodeStr(end) + u")";
}

static std::u16string_view typeName(CTextMarkupItem::TType type)
{
	// In the order of TType, whose values serve as indexes.
	constexpr std::u16string_view names[] = {u"Word", u"BracketedConstituent", u"ElliptedCore", u"SubstitutedProform"};
	Verify(type >= 0 && type < CTextMarkupItem::TypeCount, "an item of no known type");
	return names[type];
}

static CUnicodeString grammarValueText(const CArray<CMarkupGrammarValue>& values, const CSemanticDictionary& dictionary)
{
	CUnicodeString text = u"<";
	for (const CMarkupGrammarValue& value : values) {
		// Comparing addresses tells the first element from the others, so separators stand just
		// between elements: two values, the first with two grammemes, give <a | b, c>. An empty
		// list gives <>.
		if (&value != &values.front())
			text += u", ";
		for (const TGrammeme& grammeme : value.Grammemes) {
			if (&grammeme != value.Grammemes.begin())
				text += u" | ";
			text += CGrammeme::Get(&dictionary.Header(), grammeme).GetName();
		}
	}
	return text += u">";
}

static void writeClasses(CXmlLog& log, const CSemanticDictionary& dictionary, std::span<const std::int32_t> classes,
                         std::u16string_view name)
{
	for (const std::int32_t number : classes) {
		// Skipping the undefined class lets writeItem pass its single class without a test, as a
		// list of one.
		if (number != UndefinedClass)
			WriteLexicalClassAttribute(log, dictionary, number, name);
	}
}

static void writeItem(CXmlLog& log, const CTextMarkupItem& item, const CSemanticDictionary& dictionary)
{
	log.AddStringAttribute(u"BeginPos", UnicodeStr(item.BeginPos));
	log.AddStringAttribute(u"EndPos", UnicodeStr(item.EndPos));
	log.AddStringAttribute(u"Type", typeName(item.Type));
	if (item.SurfaceSlot != UndefinedSurfaceSlot)
		WriteSurfaceSlotAttributeByIndex(log, dictionary, item.SurfaceSlot, u"SurfaceSlot");
	if (item.SemanticSlot != UndefinedSemanticSlot)
		WriteSemanticSlotAttributeByIndex(log, dictionary, item.SemanticSlot, u"SemanticSlot");
	writeClasses(log, dictionary, {&item.LexicalClass, 1}, u"LexicalClass");
	writeClasses(log, dictionary, item.ProhibitedLexicalClass, u"ProhibitedLexicalClass");
	writeClasses(log, dictionary, item.PreferredLexicalClass, u"PreferredLexicalClass");
	log.AddStringAttribute(u"GrammarValue", grammarValueText(item.GrammarValue, dictionary));
	if (!item.UserLabel.empty())
		log.AddStringAttribute(u"UserLabel", item.UserLabel);
	for (const CUnicodeString& label : item.CoreferentialPronounLabel)
		log.AddStringAttribute(u"CoreferentialPronounLabel", label);
	for (const CUnicodeString& label : item.SyntaxPronounLabel)
		log.AddStringAttribute(u"SyntaxPronounLabel", label);
	if (item.BracketArc != nullptr)
		log.AddStringAttribute(u"BracketArc", rangeText(item.BracketArc->Begin, item.BracketArc->End));
	// Parents are shown by their range, such as [3, 7), where the end is exclusive.
	if (item.ParentWord != nullptr)
		log.AddStringAttribute(u"ParentWord", rangeText(item.ParentWord->BeginPos, item.ParentWord->EndPos));
	if (item.PreferredParentWord != nullptr)
		log.AddStringAttribute(u"PreferredParentWord",
		                       rangeText(item.PreferredParentWord->BeginPos, item.PreferredParentWord->EndPos));
}

// Lists that are empty get no node, so a markup without content leaves a bare DebugMarkup node.
void WriteTextMarkup(CXmlLog& log, const CTextMarkup& markup, const CSemanticDictionary& dictionary)
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"DebugMarkup");
	if (!markup.MarkedWords().empty()) {
		log.OpenNode(u"MarkedWords");
		for (const std::unique_ptr<CTextMarkupItem>& item : markup.MarkedWords())
			writeItem(log, *item, dictionary);
		log.CloseNode();
	}
	if (!markup.Brackets().empty()) {
		log.OpenNode(u"Brackets");
		for (const std::unique_ptr<CTextMarkupBracket>& bracket : markup.Brackets()) {
			log.AddStringAttribute(u"BeginPos", UnicodeStr(bracket->Begin));
			log.AddStringAttribute(u"EndPos", UnicodeStr(bracket->End));
			if (bracket->Parent != nullptr)
				log.AddStringAttribute(u"Parent", rangeText(bracket->Parent->Begin, bracket->Parent->End));
		}
		log.CloseNode();
	}
	if (!markup.WholeTextPreferredClasses().empty()) {
		log.OpenNode(u"WholeTextPreferredClasses");
		writeClasses(log, dictionary, markup.WholeTextPreferredClasses(), u"Preferred class");
		log.CloseNode();
	}
	log.CloseNode();
}
