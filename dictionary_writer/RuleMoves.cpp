/*
 * Finds out where the actions after an assembled condition would begin, without a tree to run it
 * on. It walks the items and keeps a set of the outcomes they could have: whether they hold, where
 * the current node is left and where it was meant to be. foresee chooses the treatment by kind,
 * and the helpers call it again for nested items. FindBeginOfActions then compares the two places
 * in the outcomes that hold.
 */
#include "dictionary_writer/RuleMoves.h"

#include "dictionary/rules/RuleItems.h"

#include <set>

namespace DictionaryWriter::Rules {

namespace {

using TWords = std::span<const std::int32_t>;

// A node, by the way to it from the rule's own: so many steps up, then so many down.
struct CPlace {
	int Up = 0;
	int Down = 0;

	// A step up first takes back a step down: a Raise from a child, {0, 1}, leads to the rule's
	// own node, {0, 0}, and one from there to {1, 0}.
	CPlace Parent() const { return Down > 0 ? CPlace{Up, Down - 1} : CPlace{Up + 1, 0}; }
	CPlace Child() const { return {Up, Down + 1}; }
	auto operator<=>(const CPlace&) const = default;
};
// Stands for nodes at an unknown distance. The number only has to exceed the depth to which a rule
// nests Raise.
constexpr CPlace SomewhereElse = {1000};

struct COutcome {
	bool Holds = true;
	CPlace Current = {};
	CPlace Meant = {}; // what the current node would be if failed and negated items put it back

	auto operator<=>(const COutcome&) const = default;
};
using TOutcomes = std::set<COutcome>;

struct CItem {
	TRuleItemKind Kind;
	TWords Body;
};

CItem takeItem(TWords& words)
{
	constexpr int HeaderWords = 2;
	// The second header word is the size of the body in bytes: 12 means three words.
	const CItem item = {static_cast<TRuleItemKind>(words[0]), words.subspan(HeaderWords, words[1] / 4)};
	words = words.subspan(HeaderWords + item.Body.size());
	return item;
}

TOutcomes foresee(const CItem& item, CPlace node, const COutcome& before);

// Members are tried in their order, until one decides. What fails was not meant to move anything.
TOutcomes foreseeSequence(TWords members, CPlace node, COutcome before, bool decisive)
{
	// This is the result of an empty sequence: an "and" holds, an "or" fails.
	before.Holds = !decisive;
	TOutcomes decided, open = {before};
	while (!members.empty()) {
		const CItem member = takeItem(members);
		if (member.Kind == TRuleItemKind::NOP)
			continue;
		TOutcomes next;
		for (const COutcome& outcome : open) {
			for (COutcome later : foresee(member, node, outcome)) {
				// Current is not put back, only Meant. The difference between them is what
				// FindBeginOfActions looks for.
				if (!later.Holds)
					later.Meant = before.Meant;
				(later.Holds == decisive ? decided : next).insert(later);
			}
		}
		open = std::move(next);
	}
	decided.merge(open);
	return decided;
}

TOutcomes foreseeAll(TWords members, CPlace node, const COutcome& before)
{
	return foreseeSequence(members, node, before, false);
}

TOutcomes foreseeNot(TWords nested, CPlace node, const COutcome& before)
{
	TOutcomes outcomes;
	for (const COutcome& outcome : foreseeAll(nested, node, before))
		outcomes.insert({!outcome.Holds, outcome.Current, before.Meant});
	return outcomes;
}

// Only this puts the current node back when it fails.
TOutcomes foreseeRaise(TWords nested, CPlace ancestor, const COutcome& before)
{
	TOutcomes outcomes = foreseeAll(nested, ancestor, {true, ancestor, ancestor});
	std::erase_if(outcomes, [](const COutcome& outcome) { return !outcome.Holds; });
	// Added whatever the nested items give, so even a Raise with empty braces is expected to fail
	// at times.
	outcomes.insert({false, before.Current, before.Meant});
	return outcomes;
}

// Any number of nodes, which are all tried.
TOutcomes foreseeNodes(TWords nested, CPlace place, const COutcome& before, bool areOptional = false)
{
	// Starts with the case of no nodes, which holds only if they are optional. Each round tries
	// one more node after whatever the earlier ones left, until no new outcome turns up. This ends
	// because nested items derive their places from the fixed place, not from the current node, so
	// there are finitely many.
	TOutcomes outcomes = {{areOptional, before.Current, before.Meant}};
	for (std::size_t known = 0; known != outcomes.size();) {
		known = outcomes.size();
		for (const COutcome& outcome : TOutcomes(outcomes)) {
			for (const COutcome& later : foreseeAll(nested, place, outcome))
				outcomes.insert({outcome.Holds || later.Holds, later.Current, later.Meant});
		}
	}
	return outcomes;
}

TOutcomes foresee(const CItem& item, CPlace node, const COutcome& before)
{
	using enum TRuleItemKind;
	const TWords operands = item.Body;
	switch (item.Kind) {
	case CheckAnd:
		return foreseeAll(operands, node, before);
	case CheckOr:
		return foreseeSequence(operands, node, before, true);
	case CheckNot:
		return foreseeNot(operands, node, before);
	case Raise:
		return foreseeRaise(operands, node.Parent(), before);
	case RaiseIterative:
		return foreseeRaise(operands, SomewhereElse, before);

	// Before the nested items: a variable, and with some of these another word.
	case CheckCurrentConstituent:
		return foreseeAll(operands.subspan(1), node, before);
	case CheckChild:
		return foreseeNodes(operands.subspan(2), node.Child(), before, operands[0] != 0);
	case CheckChildIterative:
		return foreseeNodes(operands.subspan(2), SomewhereElse, before, operands[0] != 0);
	case CheckProform:
	case CheckProformWithDifferentClasses:
	case CheckProformAnaphoricEntity:
	case CheckCommonChildProform:
	case CheckCommonChildProformIterative:
		return foreseeNodes(operands.subspan(1), SomewhereElse, before);
	case CheckController:
	case CheckControllerWithDifferentClasses:
	case CheckControllerAnaphoricEntity:
	case CheckCommonChildController:
	case CheckCommonChildControllerIterative:
	case CheckConjunctionHead:
	case CheckConjunct:
	case CheckConjunctionHeadIterative:
	case CheckConjunctIterative:
		return foreseeNodes(operands.subspan(2), SomewhereElse, before);

	// Either result is possible, and both places stay.
	default:
		return {{false, before.Current, before.Meant}, {true, before.Current, before.Meant}};
	}
}

} // namespace

TActionsBegin FindBeginOfActions(TWords condition)
{
	TOutcomes outcomes = foreseeAll(condition, {}, {});
	// Actions run only if the condition holds. Take CheckNot({Raise(), CheckSlot(name)}): if the
	// parent exists but the slot check fails, the negation holds with Current {1, 0} and Meant {0,
	// 0}, which gives AstrayFromOwnNode. If no outcome holds, as for CheckNot({}), the answer is
	// WhereMeant.
	std::erase_if(outcomes, [](const COutcome& outcome) { return !outcome.Holds; });
	const auto isAsMeant = [](const COutcome& outcome) { return outcome.Current == outcome.Meant; };
	const auto isMeantForOwnNode = [](const COutcome& outcome) { return outcome.Meant == CPlace(); };
	return std::ranges::all_of(outcomes, isAsMeant)           ? TActionsBegin::WhereMeant
	       : std::ranges::all_of(outcomes, isMeantForOwnNode) ? TActionsBegin::AstrayFromOwnNode
	                                                          : TActionsBegin::Astray;
}

} // namespace DictionaryWriter::Rules
