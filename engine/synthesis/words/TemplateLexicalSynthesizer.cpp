/*
 * Reuses the text of a translation template for those parts of the target tree that still agree
 * with it. The constructor lists the leaves of the template, maps the two trees onto each other
 * and then marks the changed nodes, and the later calls rest on these three results.
 * SynthesizeSubtree copies a whole subtree with the punctuation inside it, while CopyWordText
 * takes over a single word. JoinTemplateWords goes over the row of segments and restores the
 * template's punctuation between words that are neighbours there.
 */
#include "synthesis/words/TemplateLexicalSynthesizer.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "modules/letters/Letters.h"
#include "semantics/structure/SemanticStructure.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/word_order/ConstituentWords.h"

namespace {

// The child is written together with its parent.
bool isJoined(const CConstituent& parent, const CConstituentChild& entry)
{
	const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
	if (slot == nullptr)
		return false;
	// The side of the child decides which punctuator of the slot is asked. A child that is neither
	// left nor right, or has no surface slot, is never joined.
	return (entry.IsLeft && slot->MatchesLeftPunctuator(&parent.GrammarValue, &entry.Child->GrammarValue)) ||
	       (entry.IsRight && slot->MatchesRightPunctuator(&parent.GrammarValue, &entry.Child->GrammarValue));
}

bool isFunctionWord(const CConstituent& parent, const CConstituentChild& entry)
{
	const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
	return slot != nullptr && slot->GetType() == TSurfaceSlotType::Grammar && !isJoined(parent, entry);
}

bool areBracketed(const CConstituent& one, const CConstituent& other)
{
	// Two bracketed nodes are not treated as such when both have a plain core arc; haveSameWord
	// then compares class and grammar, not the text.
	return one.TextInfo && other.TextInfo && one.TextInfo->IsBracketed && other.TextInfo->IsBracketed &&
	       !(one.TextInfo->HasPlainCoreArc && other.TextInfo->HasPlainCoreArc);
}

bool haveSameWord(const CConstituent& one, const CConstituent& other)
{
	if (areBracketed(one, other))
		return Unicode::AreCaseInsensitiveEqual(one.TextInfo->Word.Text, other.TextInfo->Word.Text,
		                                        one.GetDictionary().GetLanguage(), Unicode::SP_Only);
	// Agreement is asked for only when both values exist and share one category table. A null
	// value on either side makes the words different.
	return one.Class == other.Class && !one.GrammarValue.IsNull() && !other.GrammarValue.IsNull() &&
	       &one.GrammarValue.GetCategoryTable() == &other.GrammarValue.GetCategoryTable() &&
	       one.GrammarValue.Agrees(other.GrammarValue);
}

// The same word in the same form, with the same function words.
bool IsEquivalentToTemplate(const CConstituent& node, const CConstituent* partner)
{
	// A node that has no partner in the template is never equivalent to it.
	if (partner == nullptr || !haveSameWord(node, *partner))
		return false;
	CArray<bool> isUsed(partner->Children.size());
	for (const CConstituentChild& entry : node.Children) {
		if (!isFunctionWord(node, entry))
			continue;
		bool isFound = false;
		for (std::size_t i = 0; i < partner->Children.size(); ++i) {
			const CConstituentChild& other = partner->Children[i];
			// Function words are paired by their surface slot, not by their position, so a
			// different order among the children does no harm.
			if (other.SurfaceSlot != entry.SurfaceSlot || !isFunctionWord(*partner, other))
				continue;
			// The first unlike pair in a shared slot settles the matter for the whole node. After
			// a match the search goes on, so every function word of the partner in that slot has
			// to match and gets its mark.
			if (!IsEquivalentToTemplate(*entry.Child, other.Child))
				return false;
			isFound = isUsed[i] = true;
		}
		if (!isFound)
			return false;
	}
	// The loop above starts from the node's children and cannot see function words that exist in
	// the template alone; those are the ones left without a mark.
	for (std::size_t i = 0; i < partner->Children.size(); ++i) {
		if (!isUsed[i] && isFunctionWord(*partner, partner->Children[i]))
			return false;
	}
	return true;
}

bool hasWord(const CConstituent& node) { return node.Model != nullptr && !node.Model->Lexemes.empty(); }

bool hasSmallLetter(const CConstituent& node)
{
	const CGrammarValueSet& value = node.GrammarValue;
	return !value.IsNull() && value.AllowsGrammeme(CGrammarCategory::GetDefaultGrammemeOf(
								  &value.GetCategoryTable(), &CMainHeader::ClassCapitalizationCategory));
}

} // namespace

CTemplateLexicalSynthesizer::CTemplateLexicalSynthesizer(const CTranslationTemplate& translation,
                                                         const CSemanticStructure& structure,
                                                         const CQualityParameters& parameters, CSegments& segments)
	: translation(translation), segments(segments), mapper(parameters)
{
	Verify(translation.Root != nullptr, "a template without a tree");
	// The order matters: marking the changes asks the mapper for partners, so the mapping must be
	// complete by then.
	CollectLeavesInOrder(*translation.Root);
	mapper.Map(structure.Root, translation.Root);
	MarkChangedConstituents(structure);
	mapper.WriteResultToXml(GetCurrentDebugLog());
}

const CConstituent* CTemplateLexicalSynthesizer::GetTemplateConstituent(const CConstituent* node) const
{
	const auto* const pair = node == nullptr ? nullptr : mapper.FindBySource(*node);
	return pair == nullptr ? nullptr : pair->Target;
}

const CConstituent* CTemplateLexicalSynthesizer::GetTargetConstituent(const CConstituent* node) const
{
	// For the mapper the tree being synthesized is the source and the template is the target. The
	// constituent of the target sentence is therefore found by the pair's Target and returned as
	// its Source.
	const auto* const pair = node == nullptr ? nullptr : mapper.FindByTarget(*node);
	return pair == nullptr ? nullptr : pair->Source;
}

void CTemplateLexicalSynthesizer::CollectLeavesInOrder(const CConstituent& node)
{
	bool hasCore = false;
	const auto collect = [&](auto isWanted) {
		for (const CConstituentChild& entry : node.Children) {
			if (isWanted(entry))
				CollectLeavesInOrder(*entry.Child);
		}
	};
	collect([](const CConstituentChild& entry) { return entry.IsLeft; });
	collect([&](const CConstituentChild& entry) {
		const bool isCore = !entry.IsLeft && !entry.IsRight;
		hasCore |= isCore;
		return isCore;
	});
	// A node stands in the list itself only if it has no core child, and then in the place of the
	// core. With left child A and right child B the order is A, node, B; with a core C it is A, C,
	// B, and the node is missing. The core pass must come before this test, because it sets
	// hasCore.
	if (!hasCore)
		templateLeaves.push_back(&node);
	collect([](const CConstituentChild& entry) { return entry.IsRight; });
}

// ==== What has changed

bool CTemplateLexicalSynthesizer::isUnlikeTemplate(const CConstituent& node) const
{
	return !IsEquivalentToTemplate(node, GetTemplateConstituent(&node));
}

// A change spreads to whatever agrees with a changed word and has changed itself. Answers whether it has.
bool CTemplateLexicalSynthesizer::PropagateChanges(const CConstituent& node)
{
	const auto agrees = [](const CConstituentChild& entry) {
		const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
		return slot != nullptr && slot->GetAgreementRule() != nullptr;
	};
	// A node already marked is not compared again, but its children are still visited below.
	const bool isUnlike = !changed.contains(&node) && isUnlikeTemplate(node);
	bool isAnyNew = false;
	// The step from the parent comes before the recursion, so that one pass can carry a change
	// down a whole chain.
	if (isUnlike && node.Parent != nullptr && changed.contains(node.Parent) && agrees(node.GetEntryInParent()))
		isAnyNew = changed.insert(&node).second;
	for (const CConstituentChild& entry : node.Children)
		isAnyNew |= PropagateChanges(*entry.Child);
	// The step from the children comes after the recursion, so that a change also climbs in the
	// same pass. If c below b below a has changed, and all of them agree and are unlike the
	// template, b is marked on the way back and then a.
	if (isUnlike && std::ranges::any_of(node.Children, [&](const CConstituentChild& entry) {
			return changed.contains(entry.Child) && agrees(entry);
		}))
		isAnyNew |= changed.insert(&node).second;
	return isAnyNew;
}

void CTemplateLexicalSynthesizer::MarkChangedConstituents(const CSemanticStructure& structure)
{
	// The nodes flagged as differing are the seeds; all other marks spread from them.
	structure.Root->ForEachInSubtree([this](const CConstituent& node) {
		if (node.IsDiffTranslation)
			changed.insert(&node);
	});
	const auto spreadOverLinks = [this](const CSemanticStructure::CNonTreeLinks& links) {
		bool isAnyNew = false;
		for (const CSemanticStructureNonTreeLink& link : links) {
			// A link passes a change on when exactly one of its ends is marked and both are unlike
			// the template. One end is in the set already, so the insertion adds the other.
			if (changed.contains(link.Proform) != changed.contains(link.Controller) &&
			    isUnlikeTemplate(*link.Proform) && isUnlikeTemplate(*link.Controller)) {
				changed.insert({link.Proform, link.Controller});
				isAnyNew = true;
			}
		}
		return isAnyNew;
	};
	// Each round marks another node or is the last.
	for (bool isAnyNew = true; isAnyNew;) {
		// One pass is not enough: a parent marked through its second child can reach the first
		// child only in the next round, and a link can mark a node anywhere in the tree. The marks
		// are never removed and the tree is finite, so the loop ends.
		isAnyNew = PropagateChanges(*structure.Root);
		isAnyNew |= spreadOverLinks(structure.NonTreeLinks);
		isAnyNew |= spreadOverLinks(structure.CommonChildLinks);
	}
}

bool CTemplateLexicalSynthesizer::HasChangedLexicalContent(const CConstituent& node) const
{
	// A changed node without lexemes does not count, as it has no word that could differ. The
	// whole subtree is searched, since one changed word rules out copying it in one piece.
	return (changed.contains(&node) && hasWord(node)) ||
	       std::ranges::any_of(node.Children, [this](const CConstituentChild& entry) {
			   return HasChangedLexicalContent(*entry.Child);
		   });
}

bool CTemplateLexicalSynthesizer::NeedsResynthesis(const CConstituent& node) const
{
	// Unlike the search above, this one follows only joined children, which are written as one
	// word with the node, and it asks in addition that the node be unlike the template.
	return (changed.contains(&node) && hasWord(node) && isUnlikeTemplate(node)) ||
	       std::ranges::any_of(node.Children, [&](const CConstituentChild& entry) {
			   return isJoined(node, entry) && NeedsResynthesis(*entry.Child);
		   });
}

bool CTemplateLexicalSynthesizer::IsSubtreeMappedInto(const CConstituent& node, const CConstituent& partner) const
{
	const CConstituent* const own = GetTemplateConstituent(&node);
	// A node without a partner is let through; one with a partner outside the given subtree shows
	// that the copied text would lack its word.
	return (own == nullptr || partner.IsAncestorOrSelfOf(*own)) &&
	       std::ranges::all_of(node.Children, [&](const CConstituentChild& entry) {
			   return IsSubtreeMappedInto(*entry.Child, partner);
		   });
}

bool CTemplateLexicalSynthesizer::IsTemplateSubtreeMappedInto(const CConstituent& node,
                                                              const CConstituent& partner) const
{
	const CConstituent* const own = GetTargetConstituent(&node);
	// The opposite direction: a template word whose counterpart lies elsewhere in the target tree
	// would be written twice if this subtree were copied.
	return (own == nullptr || partner.IsAncestorOrSelfOf(*own)) &&
	       std::ranges::all_of(node.Children, [&](const CConstituentChild& entry) {
			   return IsTemplateSubtreeMappedInto(*entry.Child, partner);
		   });
}

// ==== Writing

bool CTemplateLexicalSynthesizer::SynthesizeSubtree(const CConstituent& node)
{
	const CConstituent* const partner = GetTemplateConstituent(&node);
	// All conditions are checked before anything is written, so on false the row is untouched and
	// the caller can go on in the ordinary way. The text info is required because
	// SynthesizeFromTemplate reads it without a check.
	if (partner == nullptr || !partner->TextInfo || HasChangedLexicalContent(node) ||
	    !IsSubtreeMappedInto(node, *partner) || !IsTemplateSubtreeMappedInto(*partner, node))
		return false;
	const std::size_t begin = segments.size();
	firstLetter = TFirstLetter::ByGrammar;
	SynthesizeFromTemplate(*partner);
	// Only the words added by this call are filled in. A template word without a counterpart in
	// the target tree keeps its default grammar value.
	for (std::size_t i = begin; i < segments.size(); ++i) {
		auto* const word = dynamic_cast<CTargetWord*>(segments[i].get());
		if (word != nullptr && word->Constituent != nullptr)
			word->GrammarValueSet = word->Constituent->GrammarValue;
	}
	return true;
}

CTemplateLexicalSynthesizer::CWordWithParts CTemplateLexicalSynthesizer::findWordWithParts(const CConstituent& node)
{
	const int childCount = node.ChildCount();
	// The initial bounds mean that nothing is joined: the loops of SynthesizeFromTemplate then run
	// over all left and all right children.
	CWordWithParts word = {{node.TextInfo->Word.Begin, node.TextInfo->Word.End}, childCount, 0};
	// The scan goes outwards from the word and stops at the first left child that is not joined.
	// If child 0 is not joined, child 1 is joined with its range beginning at 7, and the word is
	// 10 to 15, then FirstJoinedLeft is 1 and the span becomes 7 to 15.
	for (int i = childCount - 1; i >= 0; --i) {
		const CConstituentChild& entry = node.Children[i];
		if (!entry.IsLeft)
			continue;
		if (!isJoined(node, entry))
			break;
		word.FirstJoinedLeft = i;
		if (entry.Child->TextInfo)
			word.Span.Begin = entry.Child->TextInfo->RangeBegin;
	}
	for (int i = 0; i < childCount; ++i) {
		const CConstituentChild& entry = node.Children[i];
		if (!entry.IsRight)
			continue;
		if (!isJoined(node, entry))
			break;
		word.BehindJoinedRight = i + 1;
		if (entry.Child->TextInfo)
			word.Span.End = entry.Child->TextInfo->RangeEnd;
	}
	return word;
}

void CTemplateLexicalSynthesizer::SynthesizeFromTemplate(const CConstituent& node)
{
	const CWordWithParts word = findWordWithParts(node);
	// The position is how far the template text has been copied. For a range of 0 to 12 with a
	// left child at 0 to 4 and the word at 5 to 10, the row gets the child, the gap 4 to 5, the
	// word and the gap 10 to 12.
	int position = node.TextInfo->RangeBegin;
	for (int i = 0; i < word.FirstJoinedLeft; ++i) {
		if (node.Children[i].IsLeft)
			position = SynthesizeChild(*node.Children[i].Child, position);
	}
	appendGap(position, word.Span.Begin);

	const auto isCore = [](const CConstituentChild& entry) { return !entry.IsLeft && !entry.IsRight; };
	const auto core = std::ranges::find_if(node.Children, isCore);
	if (core == node.Children.end()) {
		auto written = MakeTemplateWord(node, word.Span);
		if (!written->Text.empty())
			segments.push_back(std::move(written));
	} else {
		// The first word inside the core keeps the case it has in the template. The outer state is
		// put back afterwards, so the words behind the core go on as if it had not been there.
		const TFirstLetter outside = std::exchange(firstLetter, TFirstLetter::Kept);
		position = word.Span.Begin;
		// What lies between the start of the span and the first core child is marked as opening,
		// and what is left behind the last one as closing.
		if (core->Child->TextInfo && core->Child->TextInfo->RangeBegin > position) {
			appendGap(position, core->Child->TextInfo->RangeBegin, &CTargetPunctuator::IsOpening);
			position = core->Child->TextInfo->RangeBegin;
		}
		for (const CConstituentChild& entry : node.Children) {
			if (isCore(entry))
				position = SynthesizeChild(*entry.Child, position);
		}
		appendGap(position, word.Span.End, &CTargetPunctuator::IsClosing);
		firstLetter = outside;
	}

	// Joined right children lie inside the span and have been copied with it, so the walk goes on
	// behind them.
	position = word.Span.End;
	for (int i = word.BehindJoinedRight; i < node.ChildCount(); ++i) {
		if (node.Children[i].IsRight)
			position = SynthesizeChild(*node.Children[i].Child, position);
	}
	appendGap(position, node.TextInfo->RangeEnd);
}

int CTemplateLexicalSynthesizer::SynthesizeChild(const CConstituent& child, int position)
{
	// A child without text leaves the position where it was, and the next gap covers whatever
	// stands there.
	if (!child.TextInfo)
		return position;
	appendGap(position, child.TextInfo->RangeBegin);
	SynthesizeFromTemplate(child);
	return child.TextInfo->RangeEnd;
}

void CTemplateLexicalSynthesizer::appendGap(int begin, int end, bool CTargetPunctuator::*side)
{
	// Pieces that touch have no gap. The test is also needed because getText fails on an empty
	// span.
	if (begin >= end)
		return;
	auto punctuator = MakeTemplatePunctuator(begin, end);
	if (side != nullptr)
		(*punctuator).*side = true;
	segments.push_back(std::move(punctuator));
}

std::unique_ptr<CTargetPunctuator> CTemplateLexicalSynthesizer::MakeTemplatePunctuator(int begin, int end) const
{
	auto punctuator = std::make_unique<CTargetPunctuator>();
	punctuator->Text = getText({begin, end});
	// The protection keeps neighbours from suppressing the mark, so the template's own punctuation
	// stays as it was copied.
	punctuator->IsProtected = true;
	punctuator->GeneratedFromTemplate = true;
	punctuator->TemplateBegin = begin;
	punctuator->TemplateEnd = end;
	return punctuator;
}

std::unique_ptr<CTargetWord> CTemplateLexicalSynthesizer::MakeTemplateWord(const CConstituent& node, CSpan span)
{
	auto word = std::make_unique<CTargetWord>();
	word->GeneratedFromTemplate = true;
	word->TemplateBegin = span.Begin;
	word->TemplateEnd = span.End;
	word->TemplateConstituent = &node;
	if (!span.IsEmpty()) {
		word->Text = getText(span);
		// The exchange lets one word at most keep its case: the state falls back to ByGrammar as
		// soon as it is read. A word with an empty span does not use it up.
		word->SaveTemplateCase = std::exchange(firstLetter, TFirstLetter::ByGrammar) == TFirstLetter::Kept;
		if (!word->SaveTemplateCase && hasSmallLetter(node))
			word->MakeFirstLetterSmall(node.GetDictionary().GetLanguage());
	}
	word->Constituent = GetTargetConstituent(&node);
	if (word->Constituent != nullptr && word->Constituent->TextInfo) {
		const CSourceTextSpan& source = word->Constituent->TextInfo->Word;
		// An empty source span leaves both positions at NoPosition, so that HasSource answers
		// false.
		if (source.Begin < source.End) {
			word->SourceBeginTextPos = source.Begin;
			word->SourceEndTextPos = source.End;
		}
	}
	return word;
}

bool CTemplateLexicalSynthesizer::CopyWordText(CTargetWord& word) const
{
	const CConstituent* const partner = GetTemplateConstituent(word.Constituent);
	if (partner == nullptr || !partner->TextInfo)
		return false;
	const CSpan span = findWordWithParts(*partner).Span;
	// The partner exists but has no text of its own. The answer is still true, and the word is
	// left as it came.
	if (span.IsEmpty())
		return true;
	word.Text = getText(span);
	word.SaveTemplateCase = false;
	word.GeneratedFromTemplate = true;
	word.TemplateConstituent = partner;
	word.TemplateBegin = span.Begin;
	word.TemplateEnd = span.End;
	// An acronym keeps its capitals.
	const bool isOrdinaryWord = word.Text.size() < 2 || Unicode::GetSymbolCase(word.Text[1]) == Unicode::SC_Lower;
	// The second letter decides: "NATO" stays as it is, while "Table" may become "table". A word
	// of one letter counts as ordinary.
	if (isOrdinaryWord && hasSmallLetter(*partner))
		word.MakeFirstLetterSmall(partner->GetDictionary().GetLanguage());
	return true;
}

CUnicodeString CTemplateLexicalSynthesizer::getText(CSpan span) const
{
	// Spans are half-open, so the end may equal the length of the text but the begin may not, and
	// an empty span is refused.
	Verify(span.Begin >= 0 && span.Begin < span.End && span.End <= std::ssize(translation.Text),
	       "a place outside the text of the template");
	return translation.Text.substr(span.Begin, span.End - span.Begin);
}

// ==== The finished row

void CTemplateLexicalSynthesizer::JoinTemplateWords()
{
	// Gives the index of the nearest word before the end, or -1 if there is none.
	const auto findWordBefore = [this](int end) {
		while (--end >= 0 && dynamic_cast<const CTargetWord*>(segments[end].get()) == nullptr) {
		}
		return end;
	};
	int right = findWordBefore(static_cast<int>(segments.size()));
	while (right >= 0) {
		const int left = findWordBefore(right);
		if (left < 0)
			return;
		const auto& leftWord = static_cast<const CTargetWord&>(*segments[left]);
		const auto& rightWord = static_cast<const CTargetWord&>(*segments[right]);
		const auto between = segments.begin() + left + 1;
		const bool isAnyNew = std::any_of(between, segments.begin() + right,
		                                  [](const auto& segment) { return !segment->GeneratedFromTemplate; });
		// A pair is touched only if something between its words did not come from the template;
		// punctuation copied from it, or nothing at all, is left alone. Both words need their
		// template constituents, which are dereferenced here.
		if (leftWord.GeneratedFromTemplate && rightWord.GeneratedFromTemplate && isAnyNew &&
		    AreAdjacentInTemplate(*leftWord.TemplateConstituent, *rightWord.TemplateConstituent)) {
			const int gapBegin = leftWord.TemplateEnd;
			const int gapEnd = rightWord.TemplateBegin;
			// With the left word ending at 4 in the template and the right one beginning at 5, all
			// between them gives way to the characters from 4 to 5; if both numbers are 4, nothing
			// is put in and the words touch.
			segments.erase(between, segments.begin() + right);
			if (gapBegin < gapEnd)
				segments.insert(segments.begin() + left + 1, MakeTemplatePunctuator(gapBegin, gapEnd));
		}
		// The row is walked from its end, so the erasing and inserting happen behind the left word
		// and its index stays valid for the next round.
		right = left;
	}
}

// Only parts of the two words themselves may stand between them.
bool CTemplateLexicalSynthesizer::AreAdjacentInTemplate(const CConstituent& left, const CConstituent& right) const
{
	const auto first = std::ranges::find(templateLeaves, &left);
	const auto last = std::find(first, templateLeaves.end(), &right);
	// Equal positions mean the same leaf or a left word that is not in the list. As the second
	// search starts at the first, a right word standing earlier in the template is not found
	// either.
	if (first == last || last == templateLeaves.end())
		return false;
	return std::all_of(first + 1, last, [&](const CConstituent* leaf) {
		if (leaf->Parent == nullptr)
			return false;
		const CConstituentChild& entry = leaf->GetEntryInParent();
		// The leaves allowed in between are the joined right-hand parts of the left word and the
		// joined left-hand parts of the right word; their text is already inside the spans of the
		// two words.
		return isJoined(*leaf->Parent, entry) &&
		       ((entry.IsRight && left.IsAncestorOrSelfOf(*leaf)) || (entry.IsLeft && right.IsAncestorOrSelfOf(*leaf)));
	});
}
