// Which punctuators stand around a child, and where the brackets of the source text go.

#include "synthesis/words/LexicalSynthesizer.h"

#include "dictionary/forms/Punctuator.h"
#include "lexical/models/PunctuatorModel.h"
#include "semantics/structure/LinkEditing.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/word_order/ConstituentWords.h"

namespace {

// Chooses the punctuators around a child, makes punctuator segments, and finds places in the
// translated tree for the brackets of the source text. The choice rates the descriptions of the
// slot, then prefers one that agrees with the source text if the slot keeps its punctuation. Each
// pair of brackets starts at the root and goes down wherever an end of the bracketed text cuts
// through a child. Placement only records spans by node in sourceBrackets, so it has to be done
// before the segments are written from them.
bool hasPosition(const CSourceTextSpan& span) { return span.Begin != CSourceTextSpan::NoPosition; }

// Null means that the source text tells nothing about this side, which matches any punctuator
// later on.
const CSourceTextSpan* spanWithText(const CSourceTextSpan& span) { return span.Text.empty() ? nullptr : &span; }

} // namespace

// ==== Between a child and its parent

auto CLexicalSynthesizer::ChooseSlotPunctuators(const CConstituentChild& entry, TJoining joining) const
	-> CSlotPunctuation
{
	CSlotPunctuation chosen;
	const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
	if (slot == nullptr)
		return chosen;
	const TSide side = entry.IsLeft ? TSide::Left : TSide::Right; // what is inside of brackets counts as right
	const std::span<const CSlotPunctuators> descriptions = slot->GetPunctuators(side);
	if (descriptions.empty())
		return chosen;
	const CConstituent& parent = *entry.Child->Parent;
	const std::uint16_t paradigm = parent.Model->SyntParadigm->GetNumber();
	const std::int32_t join = dictionary.Header().CompositeJoinPunctuator;

	struct CRated {
		const CSlotPunctuators* Description;
		CQuality Quality;
	};
	CShortArray<CRated, 8> rated;
	for (const CSlotPunctuators& description : descriptions) {
		CQuality quality = calculator.CalculatePunctuatorQuality(slot->GetNumber(), paradigm, side,
		                                                         CSlotPunctuationVariant(description));
		// A penalty instead of removal: if the slot has nothing better, such a description can
		// still be chosen.
		if (!description.ShouldUseInSynthesis())
			quality += FailureQuality;
		// The doubled penalty puts a joining punctuator behind descriptions that are merely not
		// meant for synthesis, since a free child is written as a word of its own.
		if (joining == TJoining::Free && join != UndefinedPunctuator &&
		    (description.GetLeftPunctuator() == join || description.GetRightPunctuator() == join))
			quality += FailureQuality * 2;
		rated.push_back({&description, quality});
	}
	// Equally rated descriptions keep the order that the slot gives them.
	std::stable_sort(rated.begin(), rated.end(),
	                 [](const CRated& a, const CRated& b) { return a.Quality > b.Quality; });
	// Goes from the worst to the best and stops when one is left. If A, B and C are all
	// unsatisfied, C and B go and A stays, so rated[0] exists below. Going backwards also keeps
	// the indexes still to be visited valid.
	for (int i = rated.size() - 1; i >= 0 && rated.size() > 1; --i) {
		if (!rated[i].Description->IsSatisfied(&parent.GrammarValue, &entry.Child->GrammarValue))
			rated.erase(rated.begin() + i);
	}

	chosen.Left = rated[0].Description->GetLeftPunctuator();
	chosen.Right = rated[0].Description->GetRightPunctuator();
	if (!slot->KeepsSourcePunctuation())
		return chosen;
	CSlotPunctuation ofSource;
	findSourcePunctuation(entry, ofSource);
	if (ofSource.LeftSource == nullptr && ofSource.RightSource == nullptr)
		return chosen;
	// A side that the source text doesn't tell about matches anything. An empty punctuator has no
	// spelling to compare, so it matches a single space.
	const auto matches = [this](std::int32_t punctuator, const CSourceTextSpan* span) {
		if (span == nullptr)
			return true;
		if (isEmptyPunctuator(punctuator))
			return span->Text == u" ";
		return MatchesPunctuatorSpelling(dictionary, punctuator, span->Text);
	};
	for (const CRated& candidate : rated) {
		const std::int32_t left = candidate.Description->GetLeftPunctuator();
		const std::int32_t right = candidate.Description->GetRightPunctuator();
		// When the two sides differ and only one is known, a mere space there is no evidence for a
		// punctuator on the other. With " " on the left and nothing known on the right, a
		// description with an empty left and a comma on the right is passed over; a comma on the
		// left and an empty right would do if the source has the comma.
		const bool passesSpaceTest = left == right || ((ofSource.LeftSource != nullptr || !isEmptyPunctuator(right)) &&
		                                               (ofSource.RightSource != nullptr || !isEmptyPunctuator(left)));
		if (!candidate.Description->ShouldUseInSynthesis() || !passesSpaceTest || !matches(left, ofSource.LeftSource) ||
		    !matches(right, ofSource.RightSource))
			continue;
		ofSource.Left = left;
		ofSource.Right = right;
		// The same punctuator stands on both sides, so the one spelling found serves for both.
		if (left == right) {
			ofSource.LeftSource = ofSource.LeftSource != nullptr ? ofSource.LeftSource : ofSource.RightSource;
			ofSource.RightSource = ofSource.RightSource != nullptr ? ofSource.RightSource : ofSource.LeftSource;
		}
		return ofSource;
	}
	// No description agrees with the source text, so the best rated one is returned without source
	// spans.
	return chosen;
}

// What stood around the whole coordination that the child belongs to.
void CLexicalSynthesizer::findSourcePunctuation(const CConstituentChild& entry, CSlotPunctuation& punctuation) const
{
	using CLink = CSemanticStructureConjunctionLink;
	// Follows the conjunction links one way and moves on only to nodes with the same parent and
	// slot. For b in "a, b and c", all in one slot, the left punctuator comes from a and the right
	// one from c.
	const auto follow = [&](CConstituent* CLink::*from, CConstituent* CLink::*to) {
		const CConstituent* last = entry.Child;
		LinkEditing::ForEachLinkAlong(structure->ConjunctionLinks, entry.Child, from, to, [&](const CLink& link) {
			const CConstituent* const next = link.*to;
			if (next->Parent == last->Parent && next->GetEntryInParent().SurfaceSlot == entry.SurfaceSlot)
				last = next;
		});
		return last;
	};
	if (const CConstituent* const first = follow(&CLink::Conjunct, &CLink::Head); first->TextInfo)
		punctuation.LeftSource = spanWithText(first->TextInfo->LeftPunctuator);
	if (const CConstituent* const last = follow(&CLink::Head, &CLink::Conjunct); last->TextInfo)
		punctuation.RightSource = spanWithText(last->TextInfo->RightPunctuator);
}

// ==== Making them

void CLexicalSynthesizer::appendPunctuator(std::int32_t number, TPunctuatorPlace place, const CSourceTextSpan* span)
{
	// The number is used directly as an index, so it must be one from the dictionary.
	auto made = std::make_unique<CTargetPunctuator>();
	made->Punctuator = dictionary.Punctuators()[number];
	made->SpaceBefore = made->Punctuator->IsAfterSeparator();
	made->SpaceAfter = made->Punctuator->IsBeforeSpace();
	made->IsProtectedExceptByPairs = place == TPunctuatorPlace::Standalone;
	// Beside a child, the implied punctuators are suppressed only towards the child; a standalone
	// punctuator does it both ways.
	if (place != TPunctuatorPlace::BeforeChild)
		made->SuppressesLeft = made->Punctuator->GetImpliedPunctuators();
	if (place != TPunctuatorPlace::AfterChild)
		made->SuppressesRight = made->Punctuator->GetImpliedPunctuators();
	// Without a usable span the segment keeps no source position and no text of its own.
	if (span != nullptr && !made->Punctuator->IsWithoutSourceText() && hasPosition(*span) && !span->Text.empty()) {
		made->SourceBeginTextPos = span->Begin;
		made->SourceEndTextPos = span->End;
		made->Text = span->Text;
	}
	segments().push_back(std::move(made));
}

// An opening bracket gets its space before it and a closing one after it, so the space falls
// outside of the pair.
static std::unique_ptr<CTargetPunctuator> makeBracket(CSurfaceSlot::TSide side)
{
	auto made = std::make_unique<CTargetPunctuator>();
	made->IsProtected = true;
	made->IsOpening = made->SpaceBefore = side == CSurfaceSlot::TSide::Left;
	made->IsClosing = made->SpaceAfter = !made->IsOpening;
	return made;
}

// Suppression points into the brackets: to the right of the opening one, to the left of the
// closing one.
static void suppressInside(CTargetPunctuator& bracket, const CBracketedConstruction& construction)
{
	if (bracket.IsOpening)
		bracket.SuppressesRight = construction.GetLeftAbsorbedPunctuators();
	else
		bracket.SuppressesLeft = construction.GetRightAbsorbedPunctuators();
}

std::unique_ptr<CTargetPunctuator> CLexicalSynthesizer::makeSourceBracket(const CSourceTextSpan& span, TSide side) const
{
	if (span.Text.empty())
		return nullptr;
	auto made = makeBracket(side);
	made->SourceBeginTextPos = span.Begin;
	made->SourceEndTextPos = span.End;
	made->Text = span.Text;
	made->ShouldCopySourceText = true;
	// The first construction with a matching bracket on this side gives the punctuator and what it
	// absorbs. If none matches, the bracket is still copied as the source text writes it, with no
	// punctuator set.
	for (const CBracketedConstruction* const brackets : ignorableBrackets) {
		const std::int32_t number = made->IsOpening ? brackets->GetLeftBracket() : brackets->GetRightBracket();
		const bool matches =
			isEmptyPunctuator(number) ? span.Text == u" " : MatchesPunctuatorSpelling(dictionary, number, span.Text);
		if (!matches)
			continue;
		made->Punctuator = number == UndefinedPunctuator ? nullptr : dictionary.Punctuators()[number];
		suppressInside(*made, *brackets);
		break;
	}
	return made;
}

std::unique_ptr<CTargetPunctuator> CLexicalSynthesizer::makeConstructionEnd(const CBracketedConstruction& construction,
                                                                            const CConstituent& node, TSide side) const
{
	auto made = makeBracket(side);
	suppressInside(*made, construction);
	const std::int32_t number = made->IsOpening ? construction.GetLeftBracket() : construction.GetRightBracket();
	// Replaces the protection that makeBracket gave. An end without a bracket stays as an
	// unprotected segment with no punctuator, but it still carries its suppression.
	made->IsProtected = number != UndefinedPunctuator;
	if (!made->IsProtected)
		return made;
	made->Punctuator = dictionary.Punctuators()[number];
	if (!node.TextInfo)
		return made;
	const CSourceTextSpan& span = made->IsOpening ? node.TextInfo->LeadingPart : node.TextInfo->TrailingPart;
	// If the source text has something else at this end, neither its position nor its text is
	// taken over.
	if (!span.Text.empty() && !MatchesPunctuatorSpelling(dictionary, number, span.Text))
		return made;
	made->SourceBeginTextPos = span.Begin;
	made->SourceEndTextPos = span.End;
	if (!made->Punctuator->IsWithoutSourceText() && hasPosition(span)) {
		made->Text = span.Text;
		made->ShouldCopySourceText = true;
	}
	return made;
}

void CLexicalSynthesizer::appendSourceBrackets(const CSpans& spans, TSide side)
{
	// The spans are ascending, so nested brackets come out in their source order.
	for (const CSourceTextSpan* const span : spans) {
		if (std::unique_ptr<CTargetPunctuator> bracket = makeSourceBracket(*span, side))
			segments().push_back(std::move(bracket));
	}
}

// ==== Brackets of the source text: they go around the words that they held there

namespace {

// Starts inverted, so that the first word sets both ends through min and max and a range without
// words counts as empty.
struct CWordRange {
	int Begin = INT_MAX;
	int End = INT_MIN;

	bool IsEmpty() const { return Begin >= End; }
	bool HoldsOwnWordOf(const CConstituent& node) const
	{
		return node.TextInfo && Begin <= node.TextInfo->Word.Begin && node.TextInfo->Word.End <= End;
	}
	bool HoldsWordOf(const CConstituent& node) const
	{
		return HoldsOwnWordOf(node) ||
		       std::ranges::any_of(node.Children, [this](const auto& entry) { return HoldsWordOf(*entry.Child); });
	}
};

CWordRange getWordRange(const CConstituent& node)
{
	CWordRange range;
	const_cast<CConstituent&>(node).ForEachInSubtree([&](const CConstituent& below) {
		// Words without a source position are left out, as they would distort the range. The range
		// may also span words of other nodes that stood in between.
		if (below.TextInfo && hasPosition(below.TextInfo->Word)) {
			range.Begin = std::min(range.Begin, below.TextInfo->Word.Begin);
			range.End = std::max(range.End, below.TextInfo->Word.End);
		}
	});
	return range;
}

// Whether a word of that text stands before or behind a child in the translation, below the same parent.
bool isBesideChild(CWordRange text, const CConstituentChild& entry, CSurfaceSlot::TSide side)
{
	// The entry must be the element in the parent's own array and not a copy, because its address
	// divides the children into those before and those behind.
	const CConstituent& parent = *entry.Child->Parent;
	const bool isBefore = side == CSurfaceSlot::TSide::Left;
	const CConstituentChild* const end = parent.Children.data() + parent.Children.size();
	const std::span beside = isBefore ? std::span(parent.Children.data(), &entry) : std::span(&entry + 1, end);
	// The parent's own word stands before a right child and behind a left one.
	return ((isBefore ? entry.IsRight : entry.IsLeft) && text.HoldsOwnWordOf(parent)) ||
	       std::ranges::any_of(beside, [&](const CConstituentChild& other) { return text.HoldsWordOf(*other.Child); });
}

void insertByBegin(CArray<const CSourceTextSpan*>& spans, const CSourceTextSpan* span)
{
	// Spans with the same beginning keep the order in which they were inserted. A null span is the
	// end that another part of the split text takes care of.
	if (span != nullptr)
		spans.insert(std::ranges::upper_bound(spans, span->Begin, {}, &CSourceTextSpan::Begin), span);
}

} // namespace

void CLexicalSynthesizer::AttachSourceBrackets()
{
	Verify(source.OpeningBrackets.size() == source.ClosingBrackets.size(), "a source bracket without its partner");
	for (std::size_t i = 0; i < source.OpeningBrackets.size(); ++i) {
		// Brackets are paired by index. The text between them leaves both out: with an opening one
		// at 9 to 10 and a closing one at 26 to 27 it is 10 to 26.
		const CSourceTextSpan &opening = source.OpeningBrackets[i], &closing = source.ClosingBrackets[i];
		attachSourceBrackets(*structure->Root, {opening.End, closing.Begin, &opening, &closing});
	}
}

void CLexicalSynthesizer::attachSourceBrackets(const CConstituent& node, const CBracketedText& text)
{
	constexpr int none = -1;
	int lastLeft = none, firstRight = none;
	int outsideLeft = none, outsideRight = none;
	int firstInside = none, lastInside = none;
	for (int i = 0; i < node.ChildCount(); ++i) {
		const CConstituentChild& entry = node.Children[i];
		if (entry.IsLeft)
			lastLeft = i;
		if (entry.IsRight && firstRight == none)
			firstRight = i;
		const CWordRange range = getWordRange(*entry.Child);
		if (range.IsEmpty())
			continue;
		// The comparison is strict, so a bracket at the very edge of a child doesn't cut it. With
		// a child at 15 to 40, an end at 15 or 40 leaves it whole, while 30 goes through it.
		const auto isWithin = [&](int position) { return range.Begin < position && position < range.End; };
		if (isWithin(text.Begin) || isWithin(text.End))
			return attachAcrossChild(entry, range.Begin, range.End, text);
		// Since no end cuts the child, it lies wholly inside or wholly outside. Children without
		// source words were skipped above and belong to neither group.
		if (range.Begin < text.Begin || text.End < range.End) {
			if (entry.IsLeft)
				outsideLeft = i;
			if (entry.IsRight && outsideRight == none)
				outsideRight = i;
			continue;
		}
		if (firstInside == none)
			firstInside = i;
		lastInside = i;
	}
	const CSourceTextSpan* const word = node.TextInfo ? &node.TextInfo->Word : nullptr;
	const bool isWordInside =
		word != nullptr && hasPosition(*word) && word->Begin >= text.Begin && word->End <= text.End;
	// No child is held, so the brackets go around the word alone. If the word isn't held either,
	// nothing is placed here.
	if (firstInside == none) {
		if (isWordInside) {
			placeBeforeWord(node, text.Opening);
			placeAfterWord(node, text.Closing);
		}
		return;
	}
	// The word comes before all held children, so the opening bracket belongs to the word and the
	// closing one to the last held child.
	if (isWordInside && lastLeft < firstInside) {
		// Left children behind the last outside one have no source words. They are taken into the
		// brackets unless the bracket touched the word itself: with outsideLeft 0 and lastLeft 1,
		// it goes before child 1.
		if (text.Begin == word->Begin || outsideLeft == none || outsideLeft == lastLeft)
			placeBeforeWord(node, text.Opening);
		else
			placeBeforeChild(node.GetChild(outsideLeft + 1), text.Opening);
		insertByBegin(sourceBrackets[&node.GetChild(lastInside)].AfterNode, text.Closing);
	} else if (isWordInside && (firstRight == none || lastInside < firstRight)) {
		placeBeforeChild(node.GetChild(firstInside), text.Opening);
		if (text.End == word->End || outsideRight == none || outsideRight == firstRight)
			placeAfterWord(node, text.Closing);
		else
			insertByBegin(sourceBrackets[&node.GetChild(firstRight - 1)].AfterNode, text.Closing);
	} else {
		// Either the word isn't held or held children stand on both sides of it, so the outermost
		// held children carry the brackets.
		placeBeforeChild(node.GetChild(firstInside), text.Opening);
		insertByBegin(sourceBrackets[&node.GetChild(lastInside)].AfterNode, text.Closing);
	}
}

// The brackets hold a part of the child. If they also hold other words of its parent, each end has its own place:
// "the girl (sleeps and reads)".
void CLexicalSynthesizer::attachAcrossChild(const CConstituentChild& entry, int childBegin, int childEnd,
                                            const CBracketedText& text)
{
	const CConstituent &child = *entry.Child, &parent = *child.Parent;
	// With a right child at 15 to 40, its parent's word at 10 to 14 and a text of 10 to 30, the
	// parent gets 10 to 15 with the opening bracket and the child 15 to 30 with the closing one.
	// If the text begins inside the child, this range is inverted and holds no word.
	if (isBesideChild({text.Begin, childBegin}, entry, TSide::Left)) {
		// The part given to the parent ends just at the edge of the child, which therefore counts
		// as outside there and isn't split again.
		attachSourceBrackets(parent, {text.Begin, childBegin, text.Opening, nullptr});
		attachSourceBrackets(child, {childBegin, text.End, nullptr, text.Closing});
	} else if (isBesideChild({childEnd, text.End}, entry, TSide::Right)) {
		attachSourceBrackets(child, {text.Begin, childEnd, text.Opening, nullptr});
		attachSourceBrackets(parent, {childEnd, text.End, nullptr, text.Closing});
	} else {
		// Nothing else that the brackets held stands on the fitting side in the translation, so
		// the child gets both ends.
		attachSourceBrackets(child, text);
	}
}

void CLexicalSynthesizer::placeBeforeWord(const CConstituent& node, const CSourceTextSpan* opening)
{
	// An opening bracket that lies outside of this sentence is dropped.
	if (opening == nullptr || opening->End < source.Begin || opening->Begin >= source.End)
		return;
	CSourceBrackets& brackets = sourceBrackets[&node];
	// A bracket that touched the word stays with it; otherwise something stood between them, and
	// it goes before the whole node. TextInfo is read unchecked, so the node must have a source
	// word.
	insertByBegin(opening->End == node.TextInfo->Word.Begin ? brackets.BeforeWord : brackets.BeforeNode, opening);
}

void CLexicalSynthesizer::placeAfterWord(const CConstituent& node, const CSourceTextSpan* closing)
{
	if (closing == nullptr)
		return;
	CSourceBrackets& brackets = sourceBrackets[&node];
	insertByBegin(closing->Begin == node.TextInfo->Word.End ? brackets.AfterWord : brackets.AfterNode, closing);
}

// A preposition of the child may have stood before the bracket.
void CLexicalSynthesizer::placeBeforeChild(const CConstituent& child, const CSourceTextSpan* opening)
{
	if (opening == nullptr)
		return;
	// The source text of the child begins no earlier than the bracket, so the bracket can stand
	// before all of it.
	if (!child.TextInfo || child.TextInfo->RangeBegin >= opening->Begin) {
		insertByBegin(sourceBrackets[&child].BeforeNode, opening);
		return;
	}
	// Passes over left children in grammar slots and skipped ones. In "in (old houses)" the child
	// begins at 0 and the bracket at 3; if "in" has a grammar slot, the bracket goes before "old".
	for (const CConstituentChild& entry : child.Children) {
		if (!entry.IsLeft)
			break;
		const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
		if (slot != nullptr && slot->GetType() != TSurfaceSlotType::Grammar && !IsSkipped(*entry.Child)) {
			insertByBegin(sourceBrackets[entry.Child].BeforeNode, opening);
			return;
		}
	}
	// No left child can carry the bracket, so it stands right before the word, behind all that
	// precedes it.
	insertByBegin(sourceBrackets[&child].BeforeWord, opening);
}
