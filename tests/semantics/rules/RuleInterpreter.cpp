/*
 * Runs whole rules on small trees and checks the changed tree, the failure, the quality and the
 * interpreter's flags. The tables give a rule, the tree before, the expected outcome and optional
 * steps that prepare the interpreter or look at it afterwards. One test follows target language
 * assignments through copied nodes. The last one feeds cut and damaged rule words to the
 * interpreter, with unreadable memory right behind them.
 */
#include "support/RuleCases.h"

#include <sys/mman.h>
#include <unistd.h>

using namespace DictionaryWriter::Rules;

class RuleInterpreter : public CRuleTest {
protected:
	static CAction action(TRuleItemKind kind, std::vector<COperand> operands) { return CAction(kind, operands); }
	static CAction remove(CVariable variable) { return action(TRuleItemKind::DeleteVariable, {variable}); }
	static CAction rate(int units) { return action(TRuleItemKind::SetQuality, {COperand::Word(units)}); }
	// The node that runs this takes the variable's node as its child: ModifyVariable("y",
	// adopt("x")) hangs x below y.
	static CAction adopt(CVariable variable) { return action(TRuleItemKind::AttachChild, {variable, CAction()}); }
	// Ends up in the interpreter's DstLangAssignments and not in the tree.
	static CAction wish(int grammeme) { return action(TRuleItemKind::SetGrammemeDstLang, {COperand::Word(grammeme)}); }
	static CCondition child(CVariable variable, std::u16string_view name)
	{
		return CheckChild(variable, CheckSemanticClass(name));
	}
};

TEST_F(RuleInterpreter, AppliesOneProductionOrNothing)
{
	// The order matters: with both a cat and an old child the first production wins, so old is
	// removed and cat keeps its class.
	const CRule either = FirstOf({Production(child("x", u"old"), remove("x")),
	                              Production(child("x", u"cat"), ModifyVariable("x", SetSemanticClass(u"Being")))});
	const CCondition rise(TRuleItemKind::Raise, {CCondition()});
	const auto expectFlags = [](bool isActive, int units) {
		return [=](CRuleTree&, CRuleInterpreter& interpreter, CQuality quality) {
			EXPECT_EQ(interpreter.IsActive, isActive);
			// Holds just for cases prepared with untouched, which sets the flag before the run so
			// that its clearing can be seen.
			EXPECT_EQ(interpreter.IsUntouched, !isActive);
			EXPECT_EQ(quality.Units(), units);
		};
	};
	const auto untouched = [](CRuleTree&, CRuleInterpreter& interpreter) { interpreter.IsUntouched = true; };
	// Refuses real changes alone: giving a cat the class cat again still passes below.
	const auto readOnly = [](CRuleTree&, CRuleInterpreter& interpreter) { interpreter.ModificationsAllowed = false; };
	// In the case of alternatives, the first one binds y to "the" and then finds no "a" for z. The
	// second starts again with x alone, so remove("y") finds no node and "the" survives, while cat
	// and old go.
	expectRules({
		{either, "sleep(cat, old)", "sleep(cat)", untouched, expectFlags(true, 0)},
		{either, "sleep(cat, cat2)", "sleep(cat, cat2) | cat=Being; cat2=Being"},
		{either, "sleep(the)", NotApplied, untouched, expectFlags(false, 0)},
		{Production({}, rate(7)), "cat", "cat", untouched, expectFlags(true, 7)},
		// Alternatives begin with the variables of their precondition, and at the rule's own node.
		{Provided(child("x", u"cat"),
	              FirstOf({Production({child("y", u"the"), child("z", u"a")}, {}),
	                       Production(child("z", u"old"), {remove("x"), remove("y"), remove("z")})})),
	     "sleep(cat, the, old)", "sleep(the)"},
		{Provided(child("x", u"cat"), Production({}, {})), "sleep(old)", NotApplied},
		{Production(rise, SetSemanticClass(u"Text")), "sleep(*cat)", "sleep(cat) | sleep=Text"},
		{Provided(rise, Production({}, SetSemanticClass(u"Text"))), "sleep(*cat)", "sleep(cat) | cat=Text"},
		// A failure is undone, and ends the rule.
		{FirstOf({Production({child("x", u"cat"), child("y", u"old")},
	                         {ModifyVariable("y", adopt("x")), remove("y"), SetSemanticClass(u"Being")}),
	              Production({}, {})}),
	     "Text(*sleep(cat, old, Agent:the))", TRuleFailure::SlotNotAllowed, untouched, expectFlags(true, 0)},
		{either, "sleep(old)", TRuleFailure::ModificationNotAllowed, readOnly},
		{Production({}, SetSemanticClass(u"cat")), "cat", "cat", readOnly},
	});
}

TEST_F(RuleInterpreter, CopiesInheritAssignmentsAndDebuggedRulesAreReported)
{
	// In capitals although the rule is named Share, and still one attribute of that name is
	// expected.
	context.Switches.RulesToDebug.insert(u"SHARE");
	context.Statistics.IsOn = true;
	const auto prepare = [](CRuleTree& tree, CRuleInterpreter& interpreter) {
		interpreter.RuleName = u"Share";
		interpreter.DstLangAssignments.push_back({tree["old"].ID, TRuleItemKind::SetGrammemeDstLang, 1});
	};
	const auto check = [&](CRuleTree& tree, CRuleInterpreter& interpreter, CQuality) {
		CConstituentIdMap nodes;
		// Assignments hold IDs and not nodes, so the names need a map from ID to node.
		tree.Root->AddSubtreeToIdMap(nodes);
		std::string text;
		for (const CDstLangAssignment& assignment : interpreter.DstLangAssignments)
			text += tree.NameOf(nodes[assignment.ConstituentID]) + std::to_string(assignment.Value) + " ";
		// Two cats adopt old, so a copy old' is made. It inherits the 1 given before the rule and
		// the 3 set by it, each placed right behind the assignment of its original; sleep is not
		// copied and has its 2 once.
		EXPECT_EQ(text, "old1 old'1 sleep2 old3 old'3 ");
		const CMemoryManagerSwitcher defaultManager;
		CDebugAttributeList attributes;
		context.Statistics.Collect(attributes);
		EXPECT_EQ(std::ranges::count_if(attributes, [](const auto& a) { return a->GetName() == u"Share"; }), 1);
	};
	expectRules({
		{Production(CheckChild("x"), wish(4)), "old", NotApplied, prepare},
		{Production({child("x", u"old"), child("cats", u"cat")},
	                {wish(2), ModifyVariable("x", wish(3)), ModifyVariable("cats", adopt("x"))}),
	     "sleep(cat, cat2, old) | cat+cat2", "sleep(cat(old), cat2(old')) | old'=>old; cat+cat2", prepare, check},
	});
}

// The words end where readable memory does, so a read behind them would end the test.
TEST_F(RuleInterpreter, ADamagedRuleIsNeverReadBeyondItsEnd)
{
	// The precondition holds, the first alternative fails and the second runs to its last action,
	// so the interpreter has to come to the very end of the words.
	const CRule rule =
		Provided(CheckSemanticClass(u"sleep"),
	             FirstOf({Production(CCondition(TRuleItemKind::CheckProperty, {COperand::Text(u"None")}), {}),
	                      Production({child("x", u"cat"), child("y", u"old")},
	                                 {ModifyVariable("x", {adopt("y"), SetSemanticClass(u"Being")}),
	                                  action(TRuleItemKind::AddProperty, {COperand::Text(u"Seen")})})}));
	const CSemanticDictionary& compiled = dictionary();
	const std::vector<std::int32_t> sound = Assemble(rule, grammar);

	const std::size_t page = sysconf(_SC_PAGESIZE);
	auto* const pages =
		static_cast<char*>(mmap(nullptr, 2 * page, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
	ASSERT_EQ(mprotect(pages + page, page, PROT_NONE), 0);
	const auto isRefused = [&](std::span<const std::int32_t> words) {
		// The last word ends exactly at the protected page. The words have to fit into one page,
		// or the copy would start before the mapping.
		const std::span placed(reinterpret_cast<std::int32_t*>(pages + page) - words.size(), words.size());
		std::ranges::copy(words, placed.begin());
		// A damaged rule may leave the tree half changed, so each run gets its own heap and tree.
		// The tree is declared last and thus destroyed while its heap is still in use.
		CFastStackManager<16> heap;
		const CMemoryManagerSwitcher switcher(&heap);
		CMeaningTree tree(compiled, "Text(sleep(Agent:cat, Quality:old))");
		try {
			CRuleInterpreterState(CRuleInterpreter(u"Test"), CRuleStream(placed, compiled),
			                      TTransformationRuleKind::Analysis, tree, nullptr)
				.RunRule(tree["sleep"]);
			return false;
		} catch (const CInternalException&) {
			return true;
		}
	};

	// The baseline: if the sound rule were refused as well, the refusals below would prove
	// nothing.
	EXPECT_FALSE(isRefused(sound));
	for (std::size_t i = 0; i < sound.size(); ++i) {
		EXPECT_TRUE(isRefused(std::span(sound).first(i))) << i;
		std::vector<std::int32_t> damaged = sound;
		// Lengths are counted in bytes, so adding or taking 4 makes an item one word longer or
		// shorter.
		for (const std::int32_t word : {INT32_MIN, INT32_MAX, 0x41'0041, 0xFFFF, sound[i] + 4, sound[i] - 4}) {
			damaged[i] = word;
			// The answer is ignored, since a changed word can still make a valid rule. What counts
			// is that the run ends without a read past the words.
			isRefused(damaged);
		}
		for (damaged[i] = -3; damaged[i] < 96; ++damaged[i])
			isRefused(damaged);
	}
	munmap(pages, 2 * page);
}
