/*
 * Checks the word order rules of a paradigm from their written notation to the compiled form. A
 * reader walks the compiled rule, from the items of each side through elements and members down to
 * slots, and turns it back into text, so one string comparison covers the whole structure. Further
 * tests cover what is derived from the rules, such as slots per side and links from slots to
 * defined groups, the order of a paradigm without rules, and the messages for rules that are
 * refused.
 */
#include "support/OrderGrammar.h"

#include <gmock/gmock.h>

namespace {

// Reads rules back into the notation in which they were written; a defined group shows its content behind "=".
class COrderReader {
public:
	using TSide = CSurfaceSlot::TSide;

	// The reader keeps a reference, so the grammar must outlive it, and it must be compiled before
	// a rule is read.
	explicit COrderReader(const COrderGrammar& grammar) : grammar(grammar) {}

	const CCommunicativeForm& Rule(int number) const
	{
		return *grammar.Verbs().GetCommunicativeParadigm()->GetForms()[number];
	}

	// The core is not an item of either side. It is put between them here, with the commas set so
	// that a rule with two empty sides reads just "core".
	std::string Text(int number) const
	{
		std::string text;
		for (const COrderItem* item : Rule(number).GetSideExpression(TSide::Left))
			text += textOf(*item) + ", ";
		text += "core";
		for (const COrderItem* item : Rule(number).GetSideExpression(TSide::Right))
			text += ", " + textOf(*item);
		return text;
	}

	// Goes through the slots by number, so the names come in the order of the slots and not in
	// that of the rule.
	std::string Names(const CDictionaryBitSet& slots) const
	{
		std::string names;
		for (int slot = 0; slot < 32; ++slot) {
			if (slots.Contains(slot))
				names += (names.empty() ? "" : " ") + grammar.SlotName(slot);
		}
		return names;
	}

private:
	const COrderGrammar& grammar;

	// The sign brings its own opening bracket, "[" for a restriction or " if[" for a condition; a
	// missing expression gives no text at all.
	static std::string textOf(const std::string& sign, const CGrammarValueExpression* condition)
	{
		return condition == nullptr ? "" : sign + Utf8Str(condition->ToText()) + "]";
	}

	std::string textOf(const COrderItem& item) const
	{
		// Anywhere is the position of an item for which none was written, so it is left out.
		const std::string position = Utf8Str(CGrammeme::Get(&item, item.GetPositionGrammeme()).GetName());
		return textOf(item.GetElement()) + textOf(" if[", item.GetCondition()) + (item.IsObligatory() ? "!" : "") +
		       (position == "Anywhere" ? "" : " as " + position);
	}

	std::string textOf(const COrderElement& element) const
	{
		// Indexed by the kind of the element, so the entries must stay in the order of the
		// enumerators. Two kinds share the comma; the free group is told from the other by its
		// braces.
		constexpr const char* separators[] = {", ", " + ", ", ", " | "};
		std::string text;
		for (const COrderElementMember* member : element.GetMembers())
			text += (text.empty() ? "" : separators[static_cast<int>(element.GetKind())]) + textOf(element, *member);
		if (element.GetKind() == COrderElement::TKind::FreeGroup)
			return "{" + text + "}";
		// A single member needs no parentheses, so a plain slot reads as it was written. A free
		// group keeps its braces even around one member, as in "{Subject}".
		return element.GetMembers().Count() == 1 ? text : "(" + text + ")";
	}

	// Calls the element version for variables and nested elements and is called by it, so groups
	// of any depth are unfolded.
	std::string textOf(const COrderElement& element, const COrderElementMember& member) const
	{
		std::string text;
		if (member.GetKind() == COrderElementMember::TKind::Slot)
			text = grammar.SlotName(member.GetSlotNumber());
		else if (member.GetKind() == COrderElementMember::TKind::Variable)
			text = "=" + textOf(CLinearOrderVariable::Get(&member, member.GetVariableNumber()).GetElement());
		else
			text = textOf(element.GetNestedElement(member));
		// A weight of zero is the same as none and is not shown.
		const int weight = member.GetWeight().Units();
		return text + textOf("[", member.GetRestriction()) + textOf(" if[", member.GetCondition()) +
		       (weight == 0 ? "" : " " + std::to_string(weight));
	}
};

} // namespace

TEST(OrderRules, AreReadAsTheyWereWritten)
{
	// The comparison is literal, so these must be spelled just as the reader writes them:
	// restriction, condition, weight, "!" and position in this order, with single spaces.
	const std::vector<std::u16string> orders = {
		u"Subject, core, Object, Adverbial",
		u"{Subject, Object -300, Adverbial}, core, {Subject -200, Object, Adverbial}",
		u"core",
		u"Object[Pronoun] -50! as Topic, Subject if[Statement], core",
		u"core, (Subject + (Object | Adverbial if[Question]) -7), {(Object, Adverbial)[Noun], Subject} -9",
	};
	// The text serves as the name as well, which keeps the names different; two rules of one name
	// would be refused.
	COrderGrammar::CRules rules;
	for (const std::u16string& order : orders)
		rules.push_back({order, order});
	COrderGrammar grammar;
	grammar.Compile(rules);
	for (int i = 0; i < std::ssize(orders); ++i)
		EXPECT_EQ(COrderReader(grammar).Text(i), Utf8Str(orders[i]));
}

TEST(OrderRules, GetWhatFollowsFromThem)
{
	COrderGrammar grammar;
	DictionaryWriter::COrderRules& rules = grammar.Description.OrderRules;
	// Arguments has to be defined before All, which uses it.
	rules.Define(u"Arguments", u"(Subject, Object)");
	rules.Define(u"All", u"{Arguments, Adverbial}");
	// The label is taken before the rule exists; after compiling it must lead to that very rule.
	const DictionaryWriter::CLabel label = rules.Rule(u"Verbs", u"Inverted");
	grammar.Compile({{u"Inverted", u"Adverbial, core, All", u"Question", -512}});

	const COrderReader reader(grammar);
	const CCommunicativeForm& rule = reader.Rule(0);
	EXPECT_EQ(reader.Text(0), "Adverbial, core, ={=(Subject, Object), Adverbial}");
	EXPECT_EQ(Utf8Str(rule.GetExpression()->ToText()), "Question");
	EXPECT_EQ(rule.GetQuality(), CQuality(-512));
	EXPECT_EQ(reader.Names(rule.GetSlots(CSurfaceSlot::TSide::Left)), "Adverbial");
	EXPECT_EQ(reader.Names(rule.GetSlots(CSurfaceSlot::TSide::Right)), "Subject Object Adverbial");
	// Object is among the gate slots although it stands second in its group.
	EXPECT_EQ(reader.Names(rule.GetSideExpression(CSurfaceSlot::TSide::Right)[0]->GetGateSlots()),
	          "Subject Object Adverbial");
	// Bit 0 stands for Arguments and bit 1 for All. Slot 0, Subject, is in Arguments and through
	// it in All, which gives 0b11; slot 2, Adverbial, is in All alone, which gives 0b10.
	EXPECT_THAT(CSurfaceSlot::Get(&rule, 0).GetLinearOrderVariables().Words(), testing::ElementsAre(0b11));
	EXPECT_THAT(CSurfaceSlot::Get(&rule, 2).GetLinearOrderVariables().Words(), testing::ElementsAre(0b10));
	EXPECT_EQ(grammar.Dictionary().Get<CCommunicativeForm>(label), &rule);

	const CSemanticDictionary& dictionary = *grammar.Dictionary();
	const TObjectId id = GetObjectId(&rule, &rule);
	TObjectId found = NoObjectId;
	EXPECT_TRUE(dictionary.FindCommunicativeFormByTarvikId(dictionary.GetCommunicativeFormTarvikId(id), found));
	EXPECT_EQ(found, id);
}

TEST(OrderRules, ParadigmWithoutAnyHasFreeOrder)
{
	COrderGrammar grammar;
	// The free order is still bound by what each slot allows: Marker appears on the left side
	// alone, Inside and Rest on neither.
	grammar.Slots = {{u"Subject", u"Noun"}, {u"Marker", u"Adverb"}, {u"Inside", u"Noun"}, {u"Rest"}};
	grammar.Compile({});
	EXPECT_EQ(COrderReader(grammar).Text(0), "{Subject, Marker}, core, {Subject}");
}

TEST(OrderRules, WhatCouldNeverWorkIsRefusedByName)
{
	using testing::HasSubstr;
	using testing::ThrowsMessage;
	// Gives a place to Subject, Object and Adverbial. It goes along in the cases below so that the
	// complaint is about rule A and not about a slot without a place.
	const DictionaryWriter::COrderRuleDescription sound = {u"Sound", u"Subject, core, Object, Adverbial"};
	// 33 rules are one more than the limit. In the second case A stands alone and leaves out
	// Object, so the paradigm as a whole fails.
	const std::pair<COrderGrammar::CRules, std::string> cases[] = {
		{COrderGrammar::CRules(33, sound), "Verbs has more than 32 order rules"},
		{{{u"A", u"Subject, core, Adverbial"}}, "paradigm Verbs has a place for the slot Object"},
		{{sound, sound}, "two order rules are called Verbs/Sound"},
		{{sound, {u"A", u"core, Marker"}}, "Verbs/A puts the slot Marker on a side where it can't stand"},
		{{sound, {u"A", u"Marker!, core"}}, "Verbs/A requires the slot Marker"},
		{{sound, {u"A", u"Subjekt, core"}}, "no surface slot is called Subjekt"},
		{{sound, {u"A", u"Subject as Noun, core"}}, "Noun is no order position"},
		{{sound, {u"A", u"Subject, Object"}}, "needs the core"},
		{{sound, {u"A", u"core, Object, core"}}, "needs one core only"},
		{{sound, {u"A", u"core, (Object | Subject, Adverbial)"}}, "needs \")\" before \", Adverbial)\""},
	};
	for (const auto& [rules, message] : cases)
		EXPECT_THAT([&] { COrderGrammar().Compile(rules); }, ThrowsMessage<CInternalException>(HasSubstr(message)));

	// A slot that comes from the private paradigm level of a class needs a place in the order
	// rules too, and the message has to name the class.
	COrderGrammar grammar;
	grammar.Description.Classes.Add({.Name = u"Wanting"}).PrivateParadigmLevels = {
		grammar.Description.SyntParadigms.AddLevel(u"Government",
	                                               {{.Grammeme = u"Governing", .Slots = {{u"Marker", u"Adverb"}}}})};
	EXPECT_THAT([&] { grammar.Compile({sound}); },
	            ThrowsMessage<CInternalException>(HasSubstr("the slot Marker of the class Wanting")));
	// A name is known once its definition is complete, so a group can't contain itself; Define
	// refuses it at once, without compiling.
	EXPECT_THAT([] { COrderGrammar().Description.OrderRules.Define(u"Loop", u"{Object, Loop}"); },
	            ThrowsMessage<CInternalException>(HasSubstr("Loop is used before it is defined")));
}
