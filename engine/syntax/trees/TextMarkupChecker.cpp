/*
 * Looks up what the markup says about a word, constituent or link and compares it with what
 * analysis has found. Items are found by text offsets, so graph positions are first converted
 * through the log coordinates; an omitted word, which has no width, is found by its gap and its
 * classes. An overt precise constituent is looked up through its rough one. Brackets are compared
 * as lists of candidates, where one pair that goes together is enough. The markup is only read,
 * and the one thing changed for a caller is the grammar value that it passes in to be narrowed.
 */
#include "syntax/trees/TextMarkupChecker.h"

#include "dictionary/words/SemanticClass.h"
#include "semantics/analysis/LeftContext.h"
#include "syntax/precise/ConstituentTextInfo.h"
#include "syntax/precise/PreciseConstituent.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

using TMarkedAttribute = CTextMarkupItem::TAttribute;
using CMarkedBrackets = CTextMarkupChecker::CBracketChain;

// It takes the place of words that can't be read, perhaps since none of their readings is as prescribed.
bool isGap(const CGenericLexicalArc& arc) { return arc.Text.empty(); }

// Preferred classes don't count here, as they rule nothing out.
bool restrictsClasses(const CTextMarkupItem& item)
{
	return item.LexicalClass != UndefinedClass || !item.ProhibitedLexicalClass.empty();
}

// The set holds indices into the classes of the word's own model, so it has to be made for that
// model. An empty set gives false.
template <class TTest>
bool anyClassOfWord(const CGenericConstituent& word, const CDynamicBitSet& classes, TTest test)
{
	for (const int index : classes) {
		if (test(word.Model->GetClass(index)))
			return true;
	}
	return false;
}

// One and the same class must meet both the required class and the prohibitions. Two classes that
// meet one condition each are not enough.
bool hasClassThatFitsItem(const CGenericConstituent& word, const CDynamicBitSet& classes, const CTextMarkupItem& item)
{
	return anyClassOfWord(word, classes, [&](const CSemanticClass& lexicalClass) {
		return CTextMarkupChecker::IsCompatible(&item, lexicalClass);
	});
}

// Several omitted words may be marked in one gap, and only their classes tell them apart.
template <class TFitsClasses>
const CTextMarkupItem* findItemByClasses(const CTextMarkup& markup, int begin, int end, TFitsClasses fitsClasses)
{
	CArray<const CTextMarkupItem*> items;
	if (markup.GetItemsOfType(CTextMarkupItem::ElliptedCore).empty() || !markup.FindItemsInside(begin, end, items))
		return nullptr;
	// Kept for the case where no item fits: the word then still gets an item and can fail the
	// class check, where null would let it pass as unmarked.
	const CTextMarkupItem* const first = items.front();
	// Items that restrict no classes fit any word and stay. With one item that demands a class and
	// one that demands none, a word that has the class keeps both and gets null, since the choice
	// is open; a word that lacks it gets the second item.
	std::erase_if(items, [&](const CTextMarkupItem* item) { return restrictsClasses(*item) && !fitsClasses(*item); });
	if (items.empty())
		return first;
	return items.size() == 1 ? items.front() : nullptr;
}

// The item is chosen by all classes of the omitted word and not by the subset that a caller may be
// testing, so the choice doesn't change from one subset to another.
const CTextMarkupItem* findEllipsisItem(const CTextMarkup& markup, const CGenericConstituent& omitted)
{
	Verify(omitted.CoreBegin == omitted.CoreEnd, "an omitted word has a width");
	const CLogCoordSystem& coords = *omitted.Graph->LogCoords;
	return findItemByClasses(
		markup, coords.GetBegin(omitted.CoreBegin), coords.GetEnd(omitted.CoreBegin),
		[&](const CTextMarkupItem& item) { return hasClassThatFitsItem(omitted, omitted.LexicalClasses, item); });
}

// Analysis puts an omitted word at one end of the gap that it stands in, but it may be marked anywhere there.
CLeftContext::CInterval findGapOfOmittedWord(const CLeftContext* leftContext, int position)
{
	if (leftContext != nullptr) {
		// The offset before the position is tried too, so that a gap can be found from its far
		// end: for a word put at 13, 12 is asked about once 13 gives nothing. If both fail, the
		// range stays empty at the position.
		for (const int inside : {position, position - 1}) {
			if (const auto gap = leftContext->FindWordInterval(inside))
				return *gap;
		}
	}
	return {position, position};
}

// Categories are narrowed one after another up to the first that fails, so a refused value keeps
// the changes made before it. An item without prescribed grammemes passes and changes nothing.
bool restrictToMarkedGrammemes(const CTextMarkupItem& item, CGrammarValueSet& value)
{
	return std::ranges::all_of(item.GrammarValue, [&](const CMarkupGrammarValue& prescribed) {
		return value.RestrictCategoryToGrammemes(prescribed.Category, prescribed.Grammemes);
	});
}

// A child stands in the bracket of its parent, or in one directly inside that.
bool mayHangInBracket(const CTextMarkupBracket* child, const CTextMarkupBracket* parent)
{
	// Null is the whole text and acts as the parent of the outermost brackets. If C is inside B
	// and B inside A, B may hang in A, but C may not, and neither may A in B.
	return child == parent || (child != nullptr && child->Parent == parent);
}

// The test gets the bracket of the child first. If either list is empty there is no pair, and the
// answer is false.
template <class TTest>
bool anyBracketPair(const CMarkedBrackets& children, const CMarkedBrackets& parents, TTest test)
{
	return std::ranges::any_of(children, [&](const CTextMarkupBracket* child) {
		return std::ranges::any_of(parents, [&](const CTextMarkupBracket* parent) { return test(child, parent); });
	});
}

// Keeps the brackets that pass a test with one of the others.
template <class TTest>
void keepBracketsThatGoWith(CMarkedBrackets& brackets, const CMarkedBrackets& others, TTest test)
{
	const auto goesWithNone = [&](const CTextMarkupBracket* own) {
		return std::ranges::none_of(others, [&](const CTextMarkupBracket* other) { return test(own, other); });
	};
	// The brackets that stay are moved to the front in their old order, and the distance to their
	// end is the new size. It may be zero.
	brackets.resize(
		static_cast<int>(std::remove_if(brackets.begin(), brackets.end(), goesWithNone) - brackets.begin()));
}

// Equal bounds count as inside. Without a core arc on both sides the answer is false.
bool isOneCoreInsideOther(const CPreciseConstituent& first, const CPreciseConstituent& second)
{
	const CGenericLexicalArc* const a = first.GetCoreArc();
	const CGenericLexicalArc* const b = second.GetCoreArc();
	return a != nullptr && b != nullptr &&
	       ((a->Begin <= b->Begin && b->End <= a->End) || (b->Begin <= a->Begin && a->End <= b->End));
}

bool fillsMarkedBracket(const CPreciseConstituent& constituent, const CTextMarkupBracket& bracket)
{
	// The bracket is given in text offsets and the constituent in graph positions, so the offsets
	// are converted before the comparison. The whole constituent is measured, not just its core.
	const CLogCoordSystem& coords = constituent.GetLogCoords();
	return coords.FindPosition(bracket.Begin) == constituent.Begin &&
	       coords.FindPosition(bracket.End) == constituent.End;
}

// Text offsets of both words are worked out through these coordinates, and their brackets can be
// compared only if the coordinates are the same.
void verifyOneRoughGraph(const CGenericConstituent& parent, const CGenericConstituent& child)
{
	Verify(parent.Graph->LogCoords == child.Graph->LogCoords, "a link between words of different sentences");
}

} // namespace

// --- Segments

const CTextMarkupItem* CTextMarkupChecker::FindSegmentItem(const CGenericLexicalArc& arc) const
{
	if (isGap(arc))
		return nullptr;
	// A phrase in brackets is matched only with items for such phrases, so an item for a single
	// word with the same bounds is not taken for it.
	if (arc.Type == SembraEngine::LWT_BracketedOrUnknown)
		return markup.FindItem(arc.Begin, arc.End, CTextMarkupItem::BracketedConstituent);
	return NormalSegmentTypes.Contains(arc.Type) ? markup.FindItem(arc.Begin, arc.End, CTextMarkupItem::Word) : nullptr;
}

bool CTextMarkupChecker::CheckSegment(const CGenericLexicalArc& arc) const
{
	if (arc.Type == SembraEngine::LWT_BracketedOrUnknown)
		return markup.IsRangeConsistent(arc.Begin, arc.InternalBegin, arc.InternalEnd, arc.End,
		                                CTextMarkup::TBrackets::Loose);
	if (!NormalSegmentTypes.Contains(arc.Type))
		return true;

	// Ends are exclusive. For a word marked at 5 to 9, a segment at 5 to 9 passes and one at 9 to
	// 12 doesn't touch it, but 7 to 9 and 3 to 12 both fail: a segment may neither cut a marked
	// word nor swallow it with more text.
	const auto overlapsInPart = [&](const CTextMarkupItem* word) {
		return word->BeginPos < arc.End && word->EndPos > arc.Begin &&
		       (word->BeginPos != arc.Begin || word->EndPos != arc.End);
	};
	// The last character is at End - 1. Both ends must have the same bracket, or the word would
	// cross the edge of one.
	return markup.GetBracketAt(arc.Begin) == markup.GetBracketAt(arc.End - 1) &&
	       std::ranges::none_of(markup.GetItemsOfType(CTextMarkupItem::Word), overlapsInPart);
}

bool CTextMarkupChecker::IsCompatible(const CTextMarkupItem* item, const CSemanticClass& lexicalClass)
{
	return item == nullptr || ((item->LexicalClass == UndefinedClass || lexicalClass.HasAncestor(item->LexicalClass)) &&
	                           !IsLexicalClassInClassList(lexicalClass, item->ProhibitedLexicalClass));
}

bool CTextMarkupChecker::CheckSegmentGrammarValue(const CGenericLexicalArc& arc, CGrammarValueSet& value) const
{
	// Without an item the value stays as it was.
	const CTextMarkupItem* const item = prescribes(TMarkedAttribute::GrammarValue) ? FindSegmentItem(arc) : nullptr;
	return item == nullptr || restrictToMarkedGrammemes(*item, value);
}

// --- Rough constituents

const CTextMarkupItem* CTextMarkupChecker::FindLexicalItemItem(const CGenericConstituent& constituent) const
{
	// An omitted word has no arc whose bounds could be matched. Null can then also mean that
	// several marked words suit it equally well.
	if (!constituent.HasCore())
		return findEllipsisItem(markup, constituent);
	const CGenericLexicalArc& arc = constituent.GetFirstArc();
	return markup.FindItem(arc.Begin, arc.End,
	                       constituent.IsBracketed() ? CTextMarkupItem::BracketedConstituent : CTextMarkupItem::Word);
}

CTextMarkupChecker::CBracketChain CTextMarkupChecker::GetBracketChain(const CGenericConstituent& constituent) const
{
	const CLogCoordSystem& coords = *constituent.Graph->LogCoords;
	const int begin = constituent.CoreBegin, end = constituent.CoreEnd;
	// These look at the characters on either side of a gap. If gap 1 runs from 2 to 3, offset 1 is
	// read before it and offset 3 behind it. At the edges of the text there is no such character,
	// and null stands for the whole text.
	const auto bracketBefore = [&](int gap) {
		return gap > 0 ? markup.GetBracketAt(coords.GetBegin(gap) - 1) : nullptr;
	};
	const auto bracketBehind = [&](int gap) {
		return gap < coords.GetPositionCount() - 1 ? markup.GetBracketAt(coords.GetEnd(gap)) : nullptr;
	};

	// For an omitted word these are the brackets of its neighbours.
	const CTextMarkupBracket* const ofBegin = bracketBehind(begin);
	// For a word with a core these are the brackets of its own first and last characters, as its
	// core lies between the two gaps.
	const CTextMarkupBracket* const ofEnd = bracketBefore(end);
	const CTextMarkupBracket* const common = FindCommonBracket(ofBegin, ofEnd);
	CBracketChain chain;
	// The common bracket goes in even when it is null, so the chain is never empty.
	chain.push_back(common);
	if (constituent.HasCore())
		return chain;

	Verify(begin == end, "an omitted word has a width");
	for (const CTextMarkupBracket* bracket : {ofEnd, ofBegin}) {
		// Both walks go up through the parents and end at the common bracket, which is therefore
		// listed once. If the word before stands in C, directly inside A, and the word behind
		// stands in A, the chain is A, C. Between two separate outermost brackets it is null and
		// both of them.
		for (; bracket != common; bracket = bracket->Parent)
			chain.push_back(bracket);
	}
	return chain;
}

std::uint16_t CTextMarkupChecker::findMarkedSurfaceSlot(const CGenericConstituent& constituent) const
{
	const CTextMarkupItem* const item = FindLexicalItemItem(constituent);
	return item != nullptr ? item->SurfaceSlot : UndefinedSurfaceSlot;
}

std::uint16_t CTextMarkupChecker::findMarkedSemanticSlot(const CGenericConstituent& constituent) const
{
	const CTextMarkupItem* const item = FindLexicalItemItem(constituent);
	return item != nullptr ? item->SemanticSlot : UndefinedSemanticSlot;
}

bool CTextMarkupChecker::fitsMarkedClasses(const CGenericConstituent& constituent, const CDynamicBitSet& classes) const
{
	const CTextMarkupItem* const item = FindLexicalItemItem(constituent);
	// A gap with a width has no readings to compare, so it passes whatever classes are marked for
	// it.
	return item == nullptr || !restrictsClasses(*item) || hasClassThatFitsItem(constituent, classes, *item) ||
	       (constituent.HasCore() && isGap(constituent.GetFirstArc()));
}

bool CTextMarkupChecker::hasClassMarkedAsPreferred(const CGenericConstituent& constituent,
                                                   const CDynamicBitSet& classes) const
{
	const CTextMarkupItem* const item = FindLexicalItemItem(constituent);
	// Preferences for the whole text apply even to a word without an item.
	return anyClassOfWord(constituent, classes, [&](const CSemanticClass& lexicalClass) {
		return (item != nullptr && IsLexicalClassInClassList(lexicalClass, item->PreferredLexicalClass)) ||
		       IsLexicalClassInClassList(lexicalClass, markup.WholeTextPreferredClasses());
	});
}

bool CTextMarkupChecker::fitsPreferredParent(const CGenericConstituent& parent, const CGenericConstituent& child) const
{
	const CTextMarkupItem* const item = FindLexicalItemItem(child);
	// Parents are compared by their items, so a parent that has no item is not the preferred one.
	return item == nullptr || item->PreferredParentWord == nullptr ||
	       item->PreferredParentWord == FindLexicalItemItem(parent);
}

bool CTextMarkupChecker::fitsMarkedLinks(const CGenericConstituent& parent, const CGenericConstituent& child) const
{
	verifyOneRoughGraph(parent, child);
	// Without brackets each chain would hold only null and each pair would fit, so the chains are
	// not built.
	if (!markup.Brackets().empty() &&
	    !anyBracketPair(GetBracketChain(child), GetBracketChain(parent), mayHangInBracket))
		return false;
	const CTextMarkupItem* const item = prescribes(TMarkedAttribute::ParentWord) ? FindLexicalItemItem(child) : nullptr;
	return item == nullptr || item->ParentWord == nullptr || item->ParentWord == FindLexicalItemItem(parent);
}

// --- Precise constituents

const CTextMarkupItem* CTextMarkupChecker::FindConstituentItem(const CPreciseConstituent& constituent) const
{
	// The rough constituent is read only for overt constituents.
	return constituent.IsOvert() ? FindLexicalItemItem(*constituent.GenericConstituent) : nullptr;
}

bool CTextMarkupChecker::CheckGrammarValue(const CPreciseConstituent& constituent) const
{
	const CTextMarkupItem* const item =
		prescribes(TMarkedAttribute::GrammarValue) ? FindConstituentItem(constituent) : nullptr;
	if (item == nullptr)
		return true;
	// A copy is narrowed, so that the check leaves the constituent as it is.
	CGrammarValueSet value = constituent.GrammarValue;
	return restrictToMarkedGrammemes(*item, value);
}

bool CTextMarkupChecker::AreBracketsCompatible(const CPreciseConstituent& parent,
                                               const CPreciseConstituent& child) const
{
	// This comes before the Verify, so constituents that are not overt are let through as long as
	// the markup restricts no parents.
	if (!restrictsParents())
		return true;
	Verify(parent.IsOvert() && child.IsOvert(), "only words of the text stand in brackets");
	// A phrase in brackets and a word within it share text, so their marked brackets and parents
	// are not compared.
	if ((parent.IsBracketed || child.IsBracketed) && isOneCoreInsideOther(parent, child))
		return true;

	const CTextMarkupItem* const ofParent = FindConstituentItem(parent);
	const CTextMarkupItem* const ofChild = FindConstituentItem(child);
	// A parent without an item is not refused here, but fitsMarkedLinks does refuse it.
	if (ofParent != nullptr && ofChild != nullptr && ofChild->ParentWord != nullptr && ofChild->ParentWord != ofParent)
		return false;
	return anyBracketPair(GetBracketChain(*child.GenericConstituent), GetBracketChain(*parent.GenericConstituent),
	                      [&](const CTextMarkupBracket* inner, const CTextMarkupBracket* outer) {
							  // If the brackets differ, the inner one is a real bracket directly
							  // inside the outer. With a bracket at 10 to 20, a child that covers
							  // only 10 to 15 is refused here, though IsLinkAllowed accepts it.
							  return inner == outer ||
		                             (mayHangInBracket(inner, outer) && fillsMarkedBracket(child, *inner));
						  });
}

std::optional<int> CTextMarkupChecker::FindBracketingChild(const CPreciseConstituent& parent,
                                                           const CPreciseConstituent& constituent) const
{
	if (constituent.IsBracketed || constituent.Children.empty() || markup.Brackets().empty())
		return {};
	Verify(parent.IsOvert() && constituent.IsOvert(), "only words of the text stand in brackets");
	verifyOneRoughGraph(*parent.GenericConstituent, *constituent.GenericConstituent);

	// The candidates are narrowed first by the parent and then by one child after another. Say
	// null, A and B are left, both brackets being outermost. A child in A leaves null and A, a
	// child in B leaves null, and a third child in C, directly inside A, leaves nothing, so its
	// slot is returned.
	CBracketChain possible = GetBracketChain(*constituent.GenericConstituent);
	if (!parent.IsBracketed)
		keepBracketsThatGoWith(possible, GetBracketChain(*parent.GenericConstituent), mayHangInBracket);
	for (int slot = 0; slot < constituent.ChildCount(); ++slot) {
		const CPreciseConstituent& child = constituent.GetChild(slot);
		if (child.IsBracketed || !child.IsOvert())
			continue;
		keepBracketsThatGoWith(possible, GetBracketChain(*child.GenericConstituent),
		                       [](const CTextMarkupBracket* own, const CTextMarkupBracket* ofChild) {
								   // Here the constituent is the parent, so the arguments change
								   // places.
								   return mayHangInBracket(ofChild, own);
							   });
		if (possible.empty())
			return slot;
	}
	return {};
}

// The view points into the item and is good only as long as the markup is.
std::u16string_view CTextMarkupChecker::GetMarkupId(const CPreciseConstituent& constituent) const
{
	const CTextMarkupItem* const item =
		prescribes(TMarkedAttribute::UserLabel) ? FindConstituentItem(constituent) : nullptr;
	return item != nullptr ? std::u16string_view(item->UserLabel) : std::u16string_view();
}

std::u16string_view CTextMarkupChecker::GetExternalMarkupId(const CConstituent& constituent) const
{
	const CConstituentTextInfo* const info = constituent.TextInfo.Get();
	if (!prescribes(TMarkedAttribute::UserLabel) || info == nullptr || info->Word.Begin == CSourceTextSpan::NoPosition)
		return {};
	// A constituent without a class fits no item that restricts classes.
	const auto fitsClass = [&](const CTextMarkupItem& item) {
		return constituent.Class != nullptr && IsCompatible(&item, *constituent.Class);
	};
	const CSourceTextSpan& word = info->Word;
	const CTextMarkupItem* item;
	// An empty span is an omitted word. Its gap comes from the left context, since the coordinates
	// of this sentence don't cover earlier ones.
	if (word.Begin == word.End) {
		const auto [begin, end] = findGapOfOmittedWord(leftContext, word.Begin);
		item = findItemByClasses(markup, begin, end, fitsClass);
	} else {
		item = markup.FindItem(word.Begin, word.End,
		                       info->IsBracketed ? CTextMarkupItem::BracketedConstituent : CTextMarkupItem::Word);
	}
	return item != nullptr ? std::u16string_view(item->UserLabel) : std::u16string_view();
}

// The span refers to the list inside the item, so it must not outlive the markup.
std::span<const CUnicodeString> CTextMarkupChecker::GetRequiredReferents(const CPreciseConstituent& proform,
                                                                         TReferents kind) const
{
	const bool isCoreferential = kind == TReferents::Coreferential;
	if (!prescribes(isCoreferential ? TMarkedAttribute::CoreferentialPronounLabel
	                                : TMarkedAttribute::SyntaxPronounLabel))
		return {};
	const CTextMarkupItem* const item = FindConstituentItem(proform);
	if (item == nullptr)
		return {};
	return isCoreferential ? item->CoreferentialPronounLabel : item->SyntaxPronounLabel;
}
