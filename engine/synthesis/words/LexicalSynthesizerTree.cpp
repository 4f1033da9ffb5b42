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
	std::unique_ptr<CTargetWord> word = createWord(node);
	const CJoinedRun leftRun = findJoinedRun(node, TSide::Left);
	const CJoinedRun rightRun = findJoinedRun(node, TSide::Right);
	CArray<CSeparateChild> separateLeft, separateRight;
	addJoinedParts(*word, leftRun, TSide::Left, separateLeft);
	addJoinedParts(*word, rightRun, TSide::Right, separateRight);

	CArray<int> left, right;
	bool hasInner = false;
	for (int i = 0; i < node.ChildCount(); ++i) {
		const CConstituentChild& entry = node.Children[i];
		if (entry.IsLeft)
			left.push_back(i);
		else if (entry.IsRight)
			right.push_back(i);
		else
			hasInner |= IsInnerChild(entry);
	}
	left.resize(left.size() - leftRun.Joined.size());
	right.erase(right.begin(), right.begin() + static_cast<std::ptrdiff_t>(rightRun.Joined.size()));

	for (const int child : left) {
		const bool isNearest = child == left.back() && separateLeft.empty();
		SynthesizeChild(node, child, isNearest ? TNeighbour::OwnWord : TNeighbour::Other);
	}
	const int beforeSeparate = segmentCount();
	for (const CSeparateChild& child : separateLeft) {
		const bool isNearest = &child == &separateLeft.back();
		SynthesizeChild(*child.Parent, child.Index, isNearest ? TNeighbour::OwnWord : TNeighbour::Other);
	}
	if (!separateLeft.empty())
		markJoiningPosition(beforeSeparate);

	if (hasInner)
		SynthesizeBracketedConstruction(node);
	else
		writeWord(node, std::move(word));

	const int behindWord = segmentCount();
	for (const CSeparateChild& child : separateRight) {
		const bool isFarthest = &child == &separateRight.back();
		SynthesizeChild(*child.Parent, child.Index, isFarthest ? TNeighbour::OwnWord : TNeighbour::Other);
	}
	if (!separateRight.empty())
		markJoiningPosition(behindWord);
	for (const int child : right) {
		const bool isNearest = child == right.front() && separateRight.empty();
		SynthesizeChild(node, child, isNearest ? TNeighbour::OwnWord : TNeighbour::Other);
	}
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
		if (const std::uint32_t allowed = item->GetPunctuators(); allowed != 0) {
			auto punctuator = makePunctuator(std::countr_zero(allowed), nullptr);
			punctuator->IsProtectedExceptByPairs = true;
			punctuator->SuppressesLeft = punctuator->SuppressesRight = punctuator->Punctuator->GetImpliedPunctuators();
			segments().push_back(std::move(punctuator));
		}
	}
	if (brackets != nullptr)
		appendSourceBrackets(brackets->AfterWord, TSide::Right);
}

void CLexicalSynthesizer::SynthesizeChild(const CConstituent& parent, int index, TNeighbour neighbour)
{
	const CConstituentChild& entry = parent.Children[index];
	const CConstituent& child = *entry.Child;
	if (IsSkipped(child))
		return;
	const auto append = [this](std::int32_t number, const CSourceTextSpan* span, bool isStandalone, TSide side) {
		auto punctuator = makePunctuator(number, span);
		const std::uint32_t implied = punctuator->Punctuator->GetImpliedPunctuators();
		punctuator->IsProtectedExceptByPairs = isStandalone;
		punctuator->SuppressesRight = isStandalone || side == TSide::Left ? implied : 0;
		punctuator->SuppressesLeft = isStandalone || side == TSide::Right ? implied : 0;
		segments().push_back(std::move(punctuator));
	};
	const CSourceBrackets* const brackets = sourceBrackets.Find(&child);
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
	constexpr int noPosition = -1;
	int joiningPosition = noPosition;
	if (fromHead != nullptr && fromHead->Model->Rule != nullptr) {
		const CConjunctionRule& rule = *fromHead->Model->Rule;
		const std::span<const CConjunctionPunctuator> candidates = rule.GetPunctuators();
		Verify(!candidates.empty(), "a conjunction without a separator");
		const std::int32_t separator =
			std::ranges::max_element(candidates, {}, &CConjunctionPunctuator::GetQuality)->GetPunctuator();
		if (isEmptyPunctuator(separator))
			joiningPosition = segmentCount();
		else if (!rule.LooksAtBrackets() || (absorbedByOpening & GetPunctuatorSet(separator)) == 0)
			append(separator, nullptr, true, TSide::Left);
	}

	const CSlotPunctuation punctuation = ChooseSlotPunctuators(entry, TJoining::Free);
	const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
	const bool keepsSource = slot != nullptr && slot->KeepsSourcePunctuation();
	const bool isFarSideWritten =
		neighbour == TNeighbour::Other || parent.Model == nullptr || parent.Model->EllipsisTemplateItem == nullptr;
	const auto isWritten = [&](std::int32_t punctuator, const CLink* link, std::uint32_t absorbed) {
		return !isEmptyPunctuator(punctuator) && !(link != nullptr && keepsSource) &&
		       (GetPunctuatorSet(punctuator) & absorbed) == 0;
	};
	if (isWritten(punctuation.Left, fromHead, absorbedByOpening) && (!entry.IsRight || isFarSideWritten))
		append(punctuation.Left, punctuation.LeftSource, entry.IsRight, TSide::Left);

	for (std::unique_ptr<CTargetPunctuator>& opening : openings)
		segments().push_back(std::move(opening));
	SynthesizeConstituent(child);
	if (joiningPosition != noPosition)
		markJoiningPosition(joiningPosition);

	const int behindChild = segmentCount();
	if (brackets != nullptr)
		appendSourceBrackets(brackets->AfterNode, TSide::Right);
	const std::uint32_t absorbedByClosing =
		behindChild < segmentCount() ? punctuatorAt(behindChild)->SuppressesLeft : 0;
	if (isWritten(punctuation.Right, toNext, absorbedByClosing) && (!entry.IsLeft || isFarSideWritten))
		append(punctuation.Right, entry.IsLeft ? nullptr : punctuation.RightSource, entry.IsLeft, TSide::Right);
}

// ==== Constructions

void CLexicalSynthesizer::SynthesizeBracketedConstruction(const CConstituent& node)
{
	capitalizations.push_back(GetCapitalization(node));
	const CBracketedConstruction* const* const chosen = constructions.Find(&node);
	const CBracketedConstruction* const construction = chosen == nullptr ? nullptr : *chosen;
	if (construction != nullptr)
		segments().push_back(makeConstructionEnd(*construction, node, TSide::Left));
	for (int i = 0; i < node.ChildCount(); ++i) {
		if (IsInnerChild(node.Children[i]))
			SynthesizeChild(node, i, TNeighbour::Other);
	}
	if (construction != nullptr)
		segments().push_back(makeConstructionEnd(*construction, node, TSide::Right));
	capitalizations.pop_back();
	if (capitalizations.back() == TC_FirstCap)
		capitalizations.back() = TC_Normal;
}

// ==== Capitals

TTextCapitalization CLexicalSynthesizer::GetCapitalization(const CConstituent& node) const
{
	if (&node == structure->Root && (source.IsCutAtEnd || Text == TText::Phrase))
		return TC_Normal;
	const CBracketedConstruction* const* const chosen = constructions.Find(&node);
	TTextCapitalization capitalization =
		chosen == nullptr || *chosen == nullptr ? TC_AllFirstCap : (*chosen)->GetCapitalization();
	if (node.TextInfo) {
		// Titles have capitals in one language and none in another.
		const CEngineContext& context = GetCurrentEngineContext();
		const bool isOtherLanguage = context.Source().Language != context.Target().Language;
		const TTextCapitalization ofSource = node.TextInfo->BracketCapitalization;
		capitalization =
			std::max(capitalization, ofSource == TC_AllFirstCap && isOtherLanguage ? TC_FirstCap : ofSource);
	}
	return std::max(capitalization, capitalizations.back());
}

void CLexicalSynthesizer::SetCapitalization(CTargetWord& word)
{
	using namespace Morphology;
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
	for (const auto* const parts : {&word.LeftCompositeParts, &word.RightCompositeParts}) {
		for (const std::unique_ptr<CTargetWord>& part : *parts)
			SetCapitalization(*part);
	}
}
