/*
 * Each rule here marks the current node with the class Text, so the resulting tree shows which
 * node the action reached. The tests check the outcome on trees, the kind of item that a rule is
 * assembled into, and the refusal of a rule that no kind can serve.
 */
#include "support/RuleCases.h"

namespace {

using namespace DictionaryWriter::Rules;

class WrittenRules : public CRuleTest {
protected:
	static CCondition is(std::u16string_view name) { return CheckSemanticClass(name); }
	// Raise fails if the head is the wanted one, and the outer CheckNot turns this into success.
	// So when isBelow holds, the node has not moved.
	static CCondition isBelow(std::u16string_view head) { return CheckNot(Raise(CheckNot(is(head)))); }
	static CRule mark(const CCondition& condition) { return Production(condition, SetSemanticClass(u"Text")); }
};

// The engine leaves the current node at a head where Raise held, even if that made the condition around it fail.
TEST_F(WrittenRules, ActOnAHeadOnlyIfTheyAreMeantTo)
{
	const char* const tree = "Text(sleep(old, *cat))";
	const char* const onCat = "Text(sleep(old, cat)) | cat=Text";
	const char* const onSleep = "Text(sleep(old, cat)) | sleep=Text";
	// In the first group the node is meant to end where the condition leads it. In the second, a
	// Raise holds inside something that fails: isBelow(old) climbs from cat to sleep and fails
	// there, yet the mark belongs on cat.
	expectRules({
		{mark(Raise(is(u"sleep"))), tree, onSleep},
		{mark({Raise(CheckChild(NoVariable, is(u"old"))), is(u"cat"), CheckNot(Raise(is(u"old")))}), tree, onSleep},
		{mark(CheckOr({is(u"old"), Raise()})), tree, onSleep},
		{mark(isBelow(u"sleep")), tree, onCat},

		{mark(CheckNot(isBelow(u"old"))), tree, onCat},
		{mark(CheckNot({is(u"cat"), isBelow(u"old")})), tree, onCat},
		{mark(CheckOr({isBelow(u"old"), is(u"cat")})), tree, onCat},
		{mark(CheckNot({{Raise(), is(u"old")}})), tree, onCat},
		{mark({CheckChild("x", {is(u"old"), CheckNot(Raise(Raise()))}, TPresence::Optional), is(u"sleep")}),
	     "Text(*sleep(old))", "Text(sleep(old)) | sleep=Text"},
		{mark(CheckNot(Raise({is(u"sleep"), isBelow(u"old")}))), tree, onCat},
		{mark(CheckNot(RaiseIterative({is(u"Text"), CheckChild(NoVariable, is(u"cat"))}))), tree, onCat},
	});
}

TEST_F(WrittenRules, KeepTheirItemsUnlessTheirActionsWouldGoAstray)
{
	const auto kindOf = [&](const CCondition& condition) {
		return static_cast<TRuleItemKind>(Assemble(mark(condition), grammar)[0]);
	};
	for (const CCondition& condition :
	     {CCondition(), is(u"cat"), Raise(), isBelow(u"old"), CheckOr({is(u"cat"), isBelow(u"old")}),
	      CheckNot(Raise(is(u"old"))), CheckChild("x", CheckNot(isBelow(u"old")))})
		EXPECT_EQ(kindOf(condition), TRuleItemKind::Production);
	// Here success means that the inner Raise held, so the node would be left at the head.
	EXPECT_EQ(kindOf(CheckNot(isBelow(u"old"))), TRuleItemKind::PreconditionedProductions);
}

TEST_F(WrittenRules, AreRefusedIfTheirActionsCouldGoToAWrongHead)
{
	// The first alternative should act on the head, the second on the starting node, and one rule
	// can't do both.
	grammar.TransformationRules.AddAnalysisRule(
		{.Name = u"Marks",
	     .Body = grammar.TransformationRules.Body(mark(CheckOr({{Raise(), is(u"old")}, is(u"cat")})))});
	EXPECT_THAT([&] { dictionary(); }, testing::ThrowsMessage<CInternalException>(testing::HasSubstr("rule Marks: ")));
}

} // namespace
