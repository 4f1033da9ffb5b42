// The walk over the tree, which lays out words and punctuators.

#include "synthesis/words/LexicalSynthesizer.h"

#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "semantics/structure/LinkEditing.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/word_order/ConstituentWords.h"

#include <bit>

using namespace SembraEngine;

bool CLexicalSynthesizer::IsSkipped(const CConstituent& node) const
{
	// A leaf passes the test of its children at once. One descendant outside the omitted set is
	// enough to send the walk into the subtree, where writeWord leaves out the omitted words one
	// by one.
	const auto isOmitted = [this](const auto& self, const CConstituent& subtree) -> bool {
		return omitted.contains(&subtree) && std::ranges::all_of(subtree.Children, [&](const CConstituentChild& entry) {
				   return self(self, *entry.Child);
			   });
	};
	return node.IsSubtreeTriviallyModelled() || isOmitted(isOmitted, node);
}

// A separator that is written as a space only says that there must be one.
void CLexicalSynthesizer::markJoiningPosition(int position)
{
	// If something has been written from the position on, its first segment asks for a space in
	// front; if nothing has, the last segment before it asks for one behind. In an empty row
	// nothing is marked.
	if (position < segmentCount()) {
		if (CTargetPunctuator* const next = punctuatorAt(position))
			next->SpaceBefore = true;
	} else if (position > 0) {
		if (CTargetPunctuator* const previous = punctuatorAt(position - 1))
			previous->SpaceAfter = true;
	}
}

void CLexicalSynthesizer::SynthesizeConstituent(const CConstituent& node)
{
	const int begin = segmentCount();
	// The template may write the whole subtree, and then the ordinary walk must not run. Its words
	// still get their capitals here, in row order, because a pending TC_FirstCap is used up by the
	// first word that meets it.
	if (fromTemplate && fromTemplate->SynthesizeSubtree(node)) {
		for (int i = begin; i < segmentCount(); ++i) {
			if (CTargetWord* const word = wordAt(i))
				SetCapitalization(*word);
		}
		return;
	}
	// The word is made first because the joined parts are attached to it, but it enters the row
	// after the left children. When the node is written as brackets it never enters the row.
	std::unique_ptr<CTargetWord> word = createWord(node);
	const CSideChildren left = findJoinedChildren(node, TSide::Left);
	const CSideChildren right = findJoinedChildren(node, TSide::Right);
	CArray<CSeparateChild> leftOfParts, rightOfParts;
	addJoinedParts(*word, left, TSide::Left, leftOfParts);
	addJoinedParts(*word, right, TSide::Right, rightOfParts);

	for (const int child : left.Separate) {
		// The nearest child on the left is the last one, unless children of joined parts come
		// between it and the word. With 0 and 2 in Separate and no such children, 2 gets OwnWord
		// and 0 gets Other.
		const bool isNearest = child == left.Separate.back() && leftOfParts.empty();
		SynthesizeChild(node, child, isNearest ? TNeighbour::OwnWord : TNeighbour::Other);
	}
	synthesizeChildrenOfParts(leftOfParts);
	if (isWrittenAsBrackets(node)) {
		SynthesizeBracketedConstruction(node);
	} else {
		writeWord(node, std::move(word));
		synthesizeInnerChildren(node);
	}
	synthesizeChildrenOfParts(rightOfParts);
	for (const int child : right.Separate) {
		const bool isNearest = child == right.Separate[0] && rightOfParts.empty();
		SynthesizeChild(node, child, isNearest ? TNeighbour::OwnWord : TNeighbour::Other);
	}
}

void CLexicalSynthesizer::synthesizeChildrenOfParts(std::span<const CSeparateChild> children)
{
	const int begin = segmentCount();
	for (const CSeparateChild& child : children) {
		const bool isLast = &child == &children.back();
		SynthesizeChild(*child.Parent, child.Index, isLast ? TNeighbour::OwnWord : TNeighbour::Other);
	}
	// An empty list must leave no mark, or the segment written before it would be given a space.
	if (!children.empty())
		markJoiningPosition(begin);
}

void CLexicalSynthesizer::writeWord(const CConstituent& node, std::unique_ptr<CTargetWord> word)
{
	const CSourceBrackets* const brackets = sourceBrackets.Find(&node);
	if (brackets != nullptr)
		appendSourceBrackets(brackets->BeforeWord, TSide::Left);
	if (!omitted.contains(&node)) {
		SetCapitalization(*word);
		segments().push_back(std::move(word));
	} else if (const CEllipsisTemplateItem* const item = node.Model->EllipsisTemplateItem) {
		// A dash may stand where the word would be.
		const std::uint32_t allowed = item->GetPunctuators();
		// The lowest set bit is the number of the punctuator: binary 1100 gives 2. Zero is ruled
		// out first, because countr_zero would then give 32, which numbers no bit of the set.
		if (allowed != 0 && !isEmptyPunctuator(std::countr_zero(allowed)))
			appendPunctuator(std::countr_zero(allowed), TPunctuatorPlace::Standalone);
	}
	if (brackets != nullptr)
		appendSourceBrackets(brackets->AfterWord, TSide::Right);
}

void CLexicalSynthesizer::SynthesizeChild(const CConstituent& parent, int index, TNeighbour neighbour)
{
	// The row gets, in this order, the separator of the conjunction, the left mark, the opening
	// brackets, the child, the closing brackets and the right mark.
	const CConstituentChild& entry = parent.Children[index];
	const CConstituent& child = *entry.Child;
	if (IsSkipped(child))
		return;
	const CSourceBrackets* const brackets = sourceBrackets.Find(&child);
	// The opening brackets are made early and put into the row late: the last of them decides
	// which marks in front of the child are dropped, so it must be known before those are written.
	CArray<std::unique_ptr<CTargetPunctuator>> openings;
	if (brackets != nullptr) {
		for (const CSourceTextSpan* const span : brackets->BeforeNode) {
			if (auto opening = makeSourceBracket(*span, TSide::Left))
				openings.push_back(std::move(opening));
		}
	}
	const std::uint32_t absorbedByOpening = openings.empty() ? 0 : openings.back()->SuppressesRight;

	// What joins it with the conjunct before it.
	using CLink = CSemanticStructureConjunctionLink;
	const CLink* const fromHead = LinkEditing::FindLink(structure->ConjunctionLinks, &CLink::Conjunct, &child);
	const CLink* const toNext = LinkEditing::FindLink(structure->ConjunctionLinks, &CLink::Head, &child);
	using enum TPunctuatorPlace;
	constexpr int noPosition = -1;
	int joiningPosition = noPosition;
	if (fromHead != nullptr && fromHead->Model->Rule != nullptr) {
		const CConjunctionRule& rule = *fromHead->Model->Rule;
		const std::span<const CConjunctionPunctuator> candidates = rule.GetPunctuators();
		Verify(!candidates.empty(), "a conjunction without a separator");
		// The highest quality wins, and the first candidate among equals: qualities 3, 5, 5 give
		// the second one.
		const std::int32_t separator =
			std::ranges::max_element(candidates, {}, &CConjunctionPunctuator::GetQuality)->GetPunctuator();
		// An empty separator writes nothing. Its position is kept until the child has been
		// written, when a segment may stand there to carry the space.
		if (isEmptyPunctuator(separator))
			joiningPosition = segmentCount();
		else if (!rule.LooksAtBrackets() || (absorbedByOpening & GetPunctuatorSet(separator)) == 0)
			appendPunctuator(separator, Standalone);
	}

	const CSlotPunctuation punctuation = ChooseSlotPunctuators(entry, TJoining::Free);
	const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
	const bool keepsSource = slot != nullptr && slot->KeepsSourcePunctuation();
	// This concerns the mark between the child and the place of its parent's word. It is dropped
	// when the child stands right beside that place and the parent's model has an ellipsis
	// template item.
	const bool isFarSideWritten =
		neighbour == TNeighbour::Other || parent.Model == nullptr || parent.Model->EllipsisTemplateItem == nullptr;
	const auto isWritten = [&](std::int32_t punctuator, const CLink* link, std::uint32_t absorbed) {
		// A mark is dropped if it is empty, if the slot keeps the source punctuation and a
		// conjunction link lies on that side, or if a bracket absorbs it.
		return !isEmptyPunctuator(punctuator) && !(link != nullptr && keepsSource) &&
		       (GetPunctuatorSet(punctuator) & absorbed) == 0;
	};
	if (isWritten(punctuation.Left, fromHead, absorbedByOpening) && (!entry.IsRight || isFarSideWritten))
		appendPunctuator(punctuation.Left, entry.IsRight ? Standalone : BeforeChild, punctuation.LeftSource);

	for (std::unique_ptr<CTargetPunctuator>& opening : openings)
		segments().push_back(std::move(opening));
	SynthesizeConstituent(child);
	if (joiningPosition != noPosition)
		markJoiningPosition(joiningPosition);

	const int behindChild = segmentCount();
	if (brackets != nullptr)
		appendSourceBrackets(brackets->AfterNode, TSide::Right);
	// The first bracket behind the child decides what is absorbed; if none was added, the set is
	// empty.
	const std::uint32_t absorbedByClosing =
		behindChild < segmentCount() ? punctuatorAt(behindChild)->SuppressesLeft : 0;
	if (isWritten(punctuation.Right, toNext, absorbedByClosing)) {
		if (!entry.IsLeft)
			appendPunctuator(punctuation.Right, AfterChild, punctuation.RightSource);
		else if (isFarSideWritten)
			appendPunctuator(punctuation.Right, Standalone);
	}
}

// ==== Constructions

// A fragment that found no better place may hang inside an ordinary word, which is written all the same.
bool CLexicalSynthesizer::isWrittenAsBrackets(const CConstituent& node) const
{
	if (std::ranges::none_of(node.Children, IsInnerChild))
		return false;
	const CBracketedConstruction* const* const chosen = constructions.Find(&node);
	return (chosen != nullptr && *chosen != nullptr) || !node.TextInfo || node.TextInfo->IsBracketed;
}

void CLexicalSynthesizer::synthesizeInnerChildren(const CConstituent& node)
{
	for (int i = 0; i < node.ChildCount(); ++i) {
		if (IsInnerChild(node.Children[i]))
			SynthesizeChild(node, i, TNeighbour::Other);
	}
}

void CLexicalSynthesizer::SynthesizeBracketedConstruction(const CConstituent& node)
{
	// The new entry lasts for the inner part only. GetCapitalization reads the enclosing entry, so
	// it must run before the push and the stack must already hold one.
	capitalizations.push_back(GetCapitalization(node));
	const CBracketedConstruction* const* const chosen = constructions.Find(&node);
	const CBracketedConstruction* const construction = chosen == nullptr ? nullptr : *chosen;
	if (construction != nullptr)
		segments().push_back(makeConstructionEnd(*construction, node, TSide::Left));
	synthesizeInnerChildren(node);
	if (construction != nullptr)
		segments().push_back(makeConstructionEnd(*construction, node, TSide::Right));
	capitalizations.pop_back();
	// The inner part has taken over a first capital of the enclosing level, so it is cleared here;
	// otherwise the word behind the brackets would get one too.
	if (capitalizations.back() == TC_FirstCap)
		capitalizations.back() = TC_Normal;
}

// ==== Capitals

TTextCapitalization CLexicalSynthesizer::GetCapitalization(const CConstituent& node) const
{
	if (&node == structure->Root && source.IsCutAtEnd)
		return TC_Normal;
	const CBracketedConstruction* const* const chosen = constructions.Find(&node);
	TTextCapitalization capitalization = &node == structure->Root ? TC_FirstCap : TC_Normal;
	if (chosen != nullptr && *chosen != nullptr)
		capitalization = (*chosen)->GetCapitalization();
	if (node.TextInfo) {
		// Titles have capitals in one language and none in another.
		const CEngineContext& context = GetCurrentEngineContext();
		const bool isOtherLanguage = context.Source().Language != context.Target().Language;
		const TTextCapitalization ofSource = node.TextInfo->BracketCapitalization;
		// Taking the maximum relies on the enum being ordered from weak to strong. Capitals on all
		// words count as a first capital when the languages differ.
		capitalization =
			std::max(capitalization, ofSource == TC_AllFirstCap && isOtherLanguage ? TC_FirstCap : ofSource);
		// What stands in another type is read as a name, though it may be written small.
		const CUnicodeString& text = node.TextInfo->Word.Text;
		if (capitalization == TC_AllFirstCap && !text.empty() &&
		    Unicode::GetSymbolCase(text.front()) == Unicode::SC_Lower)
			capitalization = TC_Normal;
	}
	return std::max(capitalization, capitalizations.back());
}

void CLexicalSynthesizer::SetCapitalization(CTargetWord& word)
{
	using namespace Morphology;
	// A pending capitalization goes before the grammar. TC_FirstCap is spent on one word, so the
	// next one goes by its grammar, while TC_AllCaps and TC_AllFirstCap stay for the words that
	// follow.
	if (!capitalizations.empty() && capitalizations.back() != TC_Normal) {
		word.CaseType = capitalizations.back() == TC_AllCaps ? WCT_Upper : WCT_Proper;
		if (capitalizations.back() == TC_FirstCap)
			capitalizations.back() = TC_Normal;
	} else if (word.Constituent != nullptr && !word.Constituent->GrammarValue.IsNull()) {
		const CGrammarValueSet& value = word.Constituent->GrammarValue;
		const TGrammeme small =
			CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), &CMainHeader::CapitalizationCategory);
		const TGrammarCategory category = dictionary.Header().CapitalizationCategory;
		if (!value.IsCategoryEmpty(category) && !value.AllowsGrammeme(small))
			word.CaseType = WCT_Proper;
	}
	const CConstituentTextInfo* const info = word.Constituent == nullptr ? nullptr : word.Constituent->TextInfo.Get();
	if (word.CaseType == WCT_Proper && info != nullptr && info->CaseTypes.Contains(WCT_ProperAndOccasionalProper))
		word.CaseType = WCT_ProperAndOccasionalProper;
	// The recursion carries TC_AllCaps and TC_AllFirstCap on to every part, however deep, while a
	// TC_FirstCap has already been spent on the word above.
	for (const auto* const parts : {&word.LeftCompositeParts, &word.RightCompositeParts}) {
		for (const std::unique_ptr<CTargetWord>& part : *parts)
			SetCapitalization(*part);
	}
}
