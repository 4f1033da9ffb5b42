// Words that are written as one: the children of a word that join it without a space become its parts.

#include "synthesis/words/LexicalSynthesizer.h"

#include "synthesis/word_order/ConstituentWords.h"

// Turns the children that join a word without a space into its composite parts, nested as the
// nodes are. findJoinedChildren splits one side of a node into joined and separate children, with
// isBadOn looking through the subtrees, and addJoinedParts needs that split for the same node and
// side. It takes whole subtrees through addAllParts and splits again only at the open outer end of
// the last part. Children that stay apart go to a list in the order of the text.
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
	// Without a slot nothing says that joining is allowed, so such a child stays apart.
	return slot == nullptr ||
	       !(entry.IsLeft ? slot->AllowsLeftPunctuator(parent, child) : slot->AllowsRightPunctuator(parent, child));
}

// Something in it must stand apart on that side.
bool CLexicalSynthesizer::isBadOn(const CConstituent& node, TSide side) const
{
	return std::ranges::any_of(node.Children, [&](const CConstituentChild& entry) {
		// Only the first level is limited to one side: a child there lies on that side with its
		// whole subtree, so both of its own sides count.
		return (side == TSide::Left ? entry.IsLeft : entry.IsRight) &&
		       (CannotJoin(entry) || isBadOn(*entry.Child, TSide::Left) || isBadOn(*entry.Child, TSide::Right));
	});
}

// The indexes of the children on one side, the nearest first.
static CShortArray<int, 4> getChildrenOutwards(const CConstituent& node, bool isLeft)
{
	CShortArray<int, 4> children;
	for (int i = 0; i < node.ChildCount(); ++i) {
		if (isLeft ? node.Children[i].IsLeft : node.Children[i].IsRight)
			children.push_back(i);
	}
	// Children are kept in the order of the text, so the nearest left one is the last: 0, 1, 2
	// become 2, 1, 0.
	if (isLeft)
		std::ranges::reverse(children);
	return children;
}

auto CLexicalSynthesizer::findJoinedChildren(const CConstituent& node, TSide side) const -> CSideChildren
{
	CSideChildren found;
	const std::int32_t join = dictionary.Header().CompositeJoinPunctuator;
	const bool isLeft = side == TSide::Left;
	bool canJoin = join != UndefinedPunctuator;
	for (const int i : getChildrenOutwards(node, isLeft)) {
		const CConstituentChild& entry = node.Children[i];
		if (canJoin) {
			const CSlotPunctuation punctuation = ChooseSlotPunctuators(entry, TJoining::Joined);
			// The punctuator that faces the word must be the joining one, and nothing apart may
			// stand on the child's inner side, where it would come between the two.
			canJoin = (isLeft ? punctuation.Right : punctuation.Left) == join &&
			          !isBadOn(*entry.Child, isLeft ? TSide::Right : TSide::Left);
		}
		if (!canJoin) {
			found.Separate.push_back(i);
			continue;
		}
		found.Joined.push_back(i);
		found.IsOutermostOpen = isBadOn(*entry.Child, side);
		// What stands apart outside of this child cuts off everything farther out, so only the
		// last joined child can be open.
		canJoin = !found.IsOutermostOpen;
	}
	if (isLeft)
		std::ranges::reverse(found.Separate);
	return found;
}

// Takes the whole subtree on that side untested, so isBadOn must have been false for it.
void CLexicalSynthesizer::addAllParts(CTargetWord& word, const CConstituent& node, TSide side) const
{
	const bool isLeft = side == TSide::Left;
	for (const int i : getChildrenOutwards(node, isLeft)) {
		const CConstituent& child = node.GetChild(i);
		CTargetWord& part =
			*(isLeft ? word.LeftCompositeParts : word.RightCompositeParts).emplace_back(createWord(child));
		addAllParts(part, child, TSide::Left);
		addAllParts(part, child, TSide::Right);
	}
}

// What stays apart of the outermost part is collected in the order of the text.
void CLexicalSynthesizer::addJoinedParts(CTargetWord& word, const CSideChildren& children, TSide side,
                                         CArray<CSeparateChild>& separate) const
{
	const bool isLeft = side == TSide::Left;
	for (const int i : children.Joined) {
		const CConstituent& child = word.Constituent->GetChild(i);
		CTargetWord& part =
			*(isLeft ? word.LeftCompositeParts : word.RightCompositeParts).emplace_back(createWord(child));
		addAllParts(part, child, isLeft ? TSide::Right : TSide::Left);
		if (!children.IsOutermostOpen || i != children.Joined.back()) {
			addAllParts(part, child, side);
			continue;
		}
		const CSideChildren outer = findJoinedChildren(child, side);
		const auto addSeparate = [&] {
			for (const int apart : outer.Separate)
				separate.push_back({&child, apart});
		};
		// Separate children of this part lie farther out than those that the recursion finds. On
		// the left they therefore come first in the text, on the right last.
		if (isLeft)
			addSeparate();
		addJoinedParts(part, outer, side, separate);
		if (!isLeft)
			addSeparate();
	}
}
