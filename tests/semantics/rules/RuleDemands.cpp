/*
 * Tests the quick check of whether a compiled rule can be meant for a given node at all. A table
 * pairs rules with small trees and the expected answer of IsRuleForNode. The rules are first
 * written into the grammar, and then each is read back from the compiled dictionary and asked
 * about the start node of its tree.
 */
#include "support/RuleCases.h"

using namespace DictionaryWriter::Rules;

class RuleDemands : public CRuleTest {};

// That rules which apply have their demands met is checked wherever a table of rules is.
TEST_F(RuleDemands, RefuseNodesThatTheRuleIsNotFor)
{
	const CCondition isCat = CheckSemanticClass(u"cat"), isOld = CheckSemanticClass(u"old");
	const auto rule = [](const CCondition& condition) { return Production(condition, {}); };
	// In Tree a star marks the start node; without one it is the root. A FirstOf needs one
	// alternative that fits, so {isOld, isCat} does not help a node that is just old, while
	// Provided needs its precondition and its rule together. An optional child demands nothing.
	struct CCase {
		CRule Rule;
		const char* Tree;
		bool AreMet;
	} const cases[] = {
		{rule({}), "the", true},
		{rule({isCat, CheckSlot(u"Agent")}), "sleep(Agent:*cat)", true},
		{rule({isCat, CheckSlot(u"Agent")}), "sleep(Agent:*old)", false},
		{rule({isCat, CheckSlot(u"Agent")}), "sleep(*cat)", false},
		{rule(CheckSlot(u"Agent")), "sleep(Agent:*cat)", true},
		{rule(CheckSlot(u"Agent")), "sleep(*cat)", false},
		{rule(CheckOr({isCat, isOld})), "old", true},
		{rule(CheckOr({isCat, isOld})), "the", false},
		{rule(CheckOr({isCat, CheckNot(isOld)})), "the", true},
		{rule(CheckChild("x", isCat)), "sleep(old, cat)", true},
		{rule(CheckChild("x", isCat)), "sleep(old)", false},
		{rule(CheckChild("x", {isCat, CheckSlot(u"Agent")})), "sleep(Agent:cat)", true},
		{rule(CheckChild("x", {isCat, CheckSlot(u"Agent")})), "sleep(cat, old)", false},
		{rule(CheckChild("x")), "sleep", false},
		{rule(CheckChild("x", isCat, TPresence::Optional)), "sleep", true},
		{FirstOf({rule(isCat), rule({isOld, CheckSlot(u"Agent")})}), "sleep(Agent:*old)", true},
		{FirstOf({rule(isCat), rule({isOld, CheckSlot(u"Agent")})}), "sleep(*cat)", true},
		{FirstOf({rule(isCat), rule({isOld, isCat})}), "old", false},
		{FirstOf({rule(isCat), rule(isOld)}), "the", false},
		{Provided(isCat, rule(CheckSlot(u"Agent"))), "sleep(Agent:*cat)", true},
		{Provided(isCat, rule(isOld)), "cat", false},
		{Provided(isCat, rule(isOld)), "old", false},
	};
	std::vector<DictionaryWriter::CLabel> bodies;
	// Written in a loop of their own, so that the dictionary is asked for when the grammar already
	// holds all the bodies.
	for (const CCase& c : cases)
		bodies.push_back(grammar.TransformationRules.Body(c.Rule));
	for (std::size_t i = 0; i < std::size(cases); ++i) {
		const CRuleTree tree(dictionary(), cases[i].Tree);
		EXPECT_EQ(IsRuleForNode(compiledDictionary().Get<void>(bodies[i]), *tree.Start), cases[i].AreMet)
			<< "case " << i;
	}
}
