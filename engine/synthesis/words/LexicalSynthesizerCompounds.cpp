// Words that are written as one: the children of a word that join it without a space become its parts.

#include "synthesis/words/LexicalSynthesizer.h"

#include "synthesis/word_order/ConstituentWords.h"

std::unique_ptr<CTargetWord> CLexicalSynthesizer::createWord(const CConstituent& node) const
{
	auto word = std::make_unique<CTargetWord>();
	word->Constituent = &node;
	if (node.TextInfo && node.TextInfo->Word.Begin < node.TextInfo->Word.End) {
		word->SourceBeginTextPos = node.TextInfo->Word.Begin;
		word->SourceEndTextPos = node.TextInfo->Word.End;
		word->SourceText = node.TextInfo->Word.Text;
	}
	return word;
}

bool CLexicalSynthesizer::CannotJoin(const CConstituentChild& entry) const
{
	const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
	const CGrammarValueSet* const parent = &entry.Child->Parent->GrammarValue;
	const CGrammarValueSet* const child = &entry.Child->GrammarValue;
	return slot == nullptr ||
	       !(entry.IsLeft ? slot->AllowsLeftPunctuator(parent, child) : slot->AllowsRightPunctuator(parent, child));
}

// Something in it must stand apart on that side.
bool CLexicalSynthesizer::isBadOn(const CConstituent& node, TSide side) const
{
	return std::ranges::any_of(node.Children, [&](const CConstituentChild& entry) {
		return (side == TSide::Left ? entry.IsLeft : entry.IsRight) &&
		       (CannotJoin(entry) || isBadOn(*entry.Child, TSide::Left) || isBadOn(*entry.Child, TSide::Right));
	});
}

auto CLexicalSynthesizer::findJoinedRun(const CConstituent& node, TSide side) const -> CJoinedRun
{
	CJoinedRun run;
	const std::int32_t join = dictionary.Header().CompositeJoinPunctuator;
	if (join == UndefinedPunctuator)
		return run;
	const bool isLeft = side == TSide::Left;
	const TSide inner = isLeft ? TSide::Right : TSide::Left;
	for (int i = 0; i < node.ChildCount(); ++i) {
		const CConstituentChild& entry = node.Children[isLeft ? node.ChildCount() - 1 - i : i];
		if (!(isLeft ? entry.IsLeft : entry.IsRight))
			continue;
		const CSlotPunctuation punctuation = ChooseSlotPunctuators(entry, TJoining::Joined);
		if ((isLeft ? punctuation.Right : punctuation.Left) != join || isBadOn(*entry.Child, inner))
			break;
		run.Joined.push_back(&entry);
		if (isBadOn(*entry.Child, side)) {
			run.IsOutermostOpen = true;
			break;
		}
	}
	return run;
}

void CLexicalSynthesizer::addAllParts(CTargetWord& word, const CConstituent& node) const
{
	for (auto entry = node.Children.rbegin(); entry != node.Children.rend(); ++entry) {
		if (entry->IsLeft) {
			word.LeftCompositeParts.push_back(createWord(*entry->Child));
			addAllParts(*word.LeftCompositeParts.back(), *entry->Child);
		}
	}
	for (const CConstituentChild& entry : node.Children) {
		if (entry.IsRight) {
			word.RightCompositeParts.push_back(createWord(*entry.Child));
			addAllParts(*word.RightCompositeParts.back(), *entry.Child);
		}
	}
}

// What stays apart of the outermost part is collected in the order of the text.
void CLexicalSynthesizer::addJoinedParts(CTargetWord& word, const CJoinedRun& run, TSide side,
                                         CArray<CSeparateChild>& separate) const
{
	const bool isLeft = side == TSide::Left;
	for (const CConstituentChild* const entry : run.Joined) {
		auto& parts = isLeft ? word.LeftCompositeParts : word.RightCompositeParts;
		const CConstituent& node = *entry->Child;
		CTargetWord& part = *parts.emplace_back(createWord(node));
		if (!run.IsOutermostOpen || entry != run.Joined.back()) {
			addAllParts(part, node);
			continue;
		}
		const CJoinedRun ownRun = findJoinedRun(node, side);
		CArray<CSeparateChild> ownSeparate;
		for (int i = 0; i < node.ChildCount(); ++i) {
			const CConstituentChild& child = node.Children[i];
			if ((isLeft ? child.IsLeft : child.IsRight) &&
			    std::ranges::find(ownRun.Joined, &child) == ownRun.Joined.end())
				ownSeparate.push_back({&node, i});
		}
		CArray<CSeparateChild> ofParts;
		addJoinedParts(part, ownRun, side, ofParts);
		const CArray<CSeparateChild>& first = isLeft ? ownSeparate : ofParts;
		const CArray<CSeparateChild>& second = isLeft ? ofParts : ownSeparate;
		separate.insert(separate.end(), first.begin(), first.end());
		separate.insert(separate.end(), second.begin(), second.end());
	}
}
