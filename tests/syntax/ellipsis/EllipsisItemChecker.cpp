/*
 * Feeds the children of a word, from the core outwards, to the checker of ellipsis items and
 * compares the state of every item after them. compile() writes the groups into a dictionary and
 * collects its items in their order; after() then walks one side and gives one sign for each item,
 * so "+?" means that the first is complete and the second still waits.
 */
#include "syntax/ellipsis/EllipsisItemChecker.h"

#include "dictionary/rules/EllipsisTemplate.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

namespace {

using CItem = DictionaryWriter::CEllipsisItemDescription;
using enum CSurfaceSlot::TSide;

class EllipsisItemChecker : public testing::Test {
protected:
	void compile(std::vector<CItem> groups)
	{
		grammar.IsDraft = true; // the groups name no words
		const DictionaryWriter::CLabel label =
			grammar.EllipsisTemplates.Add({.Name = u"Gapping", .Items = std::move(groups)});
		dictionary.emplace(grammar);
		const auto& written = dictionary->Get<CEllipsisTemplate>(label)->GetItems();
		// Items are only appended, so a test may compile once.
		for (int i = 0; i < written.Count(); ++i)
			items.push_back(written[i]);
	}

	CGrammarValueSet valueOf(std::u16string_view partOfSpeech)
	{
		CGrammarValueSet value = CGrammarValueSet::CreateUniversal(**dictionary, CGrammarValueSet::TValues::Defaults);
		value.SelectGrammeme(grammar.Grammar.Grammemes({partOfSpeech})[0]);
		return value;
	}

	// For each item: complete (+), waiting for more (?) or out (-). Children are named from the core outwards: N, V, A
	// for their parts of speech; "&" behind one says that a conjunct stands on its left, "<" that it has a left child.
	std::string after(CSurfaceSlot::TSide side, std::string_view children)
	{
		const CEllipsisItemChecker checker(items, side);
		CDynamicBitSet states, next, live, complete;
		checker.InitializeAll(states);
		for (std::size_t i = 0; i < children.size(); ++i) {
			const CGrammarValueSet value = valueOf(children[i] == 'N'   ? u"Noun"
			                                       : children[i] == 'V' ? u"Verb"
			                                                            : u"Adjective");
			// A sign behind a letter belongs to it and is skipped together with it, so "N&N" makes
			// two children and not three.
			const char mark = i + 1 < children.size() && !std::isupper(children[i + 1]) ? children[++i] : ' ';
			const bool isTaken = checker.Step(states, {value, 0, mark == '<', false, mark == '&', false}, next);
			EXPECT_EQ(isTaken, !next.IsEmpty());
			states = next;
		}
		checker.GetLiveItems(states, live);
		checker.GetCompleteItems(states, complete);
		EXPECT_EQ(checker.IsAnyItemComplete(states), !complete.IsEmpty());
		std::string text;
		// Complete goes before live: an item that could take still more shows as a plus.
		for (int i = 0; i < std::ssize(items); ++i)
			text += complete.Contains(i) ? '+' : live.Contains(i) ? '?' : '-';
		return text;
	}

	CTinyGrammar grammar;
	std::optional<CCompiledDictionary> dictionary;
	std::vector<const CEllipsisTemplateItem*> items;
};

TEST_F(EllipsisItemChecker, FollowsMembersFromTheCoreOutwards)
{
	const CItem noun = {.Condition = u"Noun"}, verb = {.Condition = u"Verb"};
	const CItem adjectives = {.Condition = u"Adjective", .IsObligatory = false, .IsRepeatable = true};
	const CItem clause = {.Condition = u"Verb", .Members = {noun}, .Centre = 1};
	// On the left the members before the centre are read backwards. For the first item one N is
	// enough, as the adjectives are optional, while the second passes over its omitted article and
	// still waits for the clause; "NV<" gives it that, since the verb has a left child, and plain
	// "NV" does not.
	compile({{.Members = {adjectives, noun, adjectives, verb}, .Centre = 3},
	         {.Members = {clause, {.Condition = u"Article", .IsEllipted = true}, noun}, .Centre = 3}});

	const std::tuple<CSurfaceSlot::TSide, std::string_view, std::string_view> cases[] = {
		{Left, "", "??"},    {Right, "", "?+"},   {Right, "V", "+-"},   {Right, "N", "--"},
		{Left, "N", "+?"},   {Left, "AA", "?-"},  {Left, "AANA", "+-"}, {Left, "NN", "--"},
		{Left, "N&N", "+?"}, {Left, "NV<", "-+"}, {Left, "NV", "--"},   {Right, "V&V", "--"}};
	for (const auto& [side, children, expected] : cases)
		EXPECT_EQ(after(side, children), expected) << (side == Left ? "left " : "right ") << children;
}

TEST_F(EllipsisItemChecker, AnItemWithoutCentreTakesAllAndLeavesTheNextAlone)
{
	const CItem noun = {.Condition = u"Noun"};
	compile({{.Condition = u"Noun", .Members = {noun}}, {.Condition = u"Verb", .Members = {noun}, .Centre = 1}});
	// The first item has no centre: it is complete from the start and even takes a verb on the
	// right, where the second, with nothing behind its centre, drops out.
	EXPECT_EQ(after(Left, ""), "+?");
	EXPECT_EQ(after(Left, "N"), "++");
	EXPECT_EQ(after(Right, "V"), "+-");

	const CEllipsisItemChecker checker(items, Left);
	CDynamicBitSet states;
	// An adjective meets neither condition. A verb starts the second item alone, which still lacks
	// its noun, so nothing is complete.
	EXPECT_FALSE(checker.InitializeForGrammarValue(valueOf(u"Adjective"), states));
	EXPECT_TRUE(checker.InitializeForGrammarValue(valueOf(u"Verb"), states));
	EXPECT_FALSE(checker.IsAnyItemComplete(states));
}

} // namespace
