/*
 * Tests control paths, patterns over surface slots with alternatives, repetition and grammar
 * conditions, by walking their compiled form as a state machine. A path is added as text and gives
 * a label, the grammar is compiled, and only then is the label turned into a CControlPath. A walk
 * starts from the initial state set, narrows or moves it with PassSlot for each slot, and ends
 * with ApplyEmptyTransitions; a set that is not empty means that the path accepts the slots. The
 * other tests ask about sets of states directly and read the path back from the log.
 */
#include "dictionary/rules/ControlPath.h"

#include "dictionary_writer/ControlPaths.h"
#include "support/LogText.h"
#include "support/SmallGrammar.h"

namespace {

// The values are positions in the list of names in findSlot, so both must keep the same order.
enum TSlot : std::uint16_t { Subject, Object, Clause, Attribute };

class ControlPath : public testing::Test {
protected:
	using TCondition = CControlPath::TCondition;
	CSmallGrammar grammar;

	DictionaryWriter::CLabel Add(std::u16string_view path)
	{
		const auto findSlot = [](std::u16string_view name) {
			const std::u16string_view names[] = {u"Subject", u"Object", u"Clause", u"Attribute"};
			// A name that is not in the list gives 4, one past Attribute, and no error.
			return static_cast<std::uint16_t>(std::ranges::find(names, name) - names);
		};
		return DictionaryWriter::AddControlPath(grammar.Description.Image, grammar.Description.Conditions, findSlot,
		                                        path);
	}
	const CControlPath& Get(DictionaryWriter::CLabel label) const
	{
		// The label is looked up in the compiled dictionary, so the tests call this after
		// grammar.Compile().
		return *grammar.Dictionary().Get<CControlPath>(label);
	}
	CGrammarValueSet Set(std::u16string_view values) const { return grammar.Set(grammar.Noun(), values); }

	// Goes through the slots in constituents of one grammar value.
	CStateSet Walk(const CControlPath& path, std::span<const std::uint16_t> slots, std::u16string_view values,
	               TCondition condition) const
	{
		const CGrammarValueSet constituent = Set(values);
		CStateSet states = path.GetInitialStateSet(constituent, condition);
		for (const std::uint16_t slot : slots) {
			// The yes-or-no question must agree with a real step under SomeValueFits, whatever
			// condition the walk itself uses. It has to be asked before states is replaced by the
			// next set.
			EXPECT_EQ(path.CanPassSlotWithGrammarValue(states, slot, constituent),
			          !path.PassSlot(states, slot, constituent, TCondition::SomeValueFits).IsEmpty());
			states = path.PassSlot(states, slot, constituent, condition);
		}
		// A condition may follow the last slot, as in "Subject -{Plural}", so the walk isn't over
		// after the last step. States in which the path can't end must be gone as well: "Subject"
		// with no slots is expected to give an empty set.
		return path.ApplyEmptyTransitions(states, constituent, condition);
	}
};

TEST_F(ControlPath, Walks)
{
	struct CCase {
		const char16_t* Path;
		std::vector<std::uint16_t> Slots;
		const char16_t* Values;
		// The two differ when a constituent is ambiguous: "Singular Plural" against {Plural} has
		// one value that fits and one that doesn't, so the first is true and the second false.
		bool SomeValueFits, EveryValueFits;
	} const cases[] = {
		{u"Subject", {Subject}, u"", true, true},
		{u"Subject", {Object}, u"", false, false},
		{u"Subject", {}, u"", false, false},
		{u"", {}, u"", true, true},
		{u"", {Subject}, u"", false, false},
		{u"Clause* (Subject | Object)", {Clause, Clause, Object}, u"", true, true},
		{u"Clause* (Subject | Object)", {Clause, Subject, Object}, u"", false, false},
		{u"Clause+ Subject?", {Clause}, u"", true, true},
		{u"Clause+ Subject?", {Subject}, u"", false, false},
		{u"Clause{Plural} Object", {Clause, Object}, u"Plural", true, true},
		{u"Clause{Plural} Object", {Clause, Object}, u"Singular", false, false},
		{u"Clause{Plural} Object", {Clause, Object}, u"Singular Plural", true, false},
		// A way without the condition is as good.
		{u"Clause{Plural} Object | Clause{Singular}", {Clause, Object}, u"Singular", false, false},
		{u"Clause{Plural} Object | Clause{Singular}", {Clause}, u"Singular", true, true},
		// Conditions without a step.
		{u"-{Plural} Subject", {Subject}, u"Plural", true, true},
		{u"-{Plural} Subject", {Subject}, u"Singular", false, false},
		{u"Subject -{Plural}", {Subject}, u"Plural", true, true},
		{u"Subject -{Plural}", {Subject}, u"Singular", false, false},
		{u"Subject -{Plural}", {Subject}, u"Singular Plural", true, false},
	};
	// All paths go into one grammar that is compiled once; labels[i] belongs to cases[i].
	std::vector<DictionaryWriter::CLabel> labels;
	for (const CCase& c : cases)
		labels.push_back(Add(c.Path));
	grammar.Compile();
	for (std::size_t i = 0; i < std::size(cases); ++i) {
		const CCase& c = cases[i];
		SCOPED_TRACE(Utf8Str(c.Path) + ": " + Utf8Str(c.Values));
		EXPECT_EQ(!Walk(Get(labels[i]), c.Slots, c.Values, TCondition::SomeValueFits).IsEmpty(), c.SomeValueFits);
		EXPECT_EQ(!Walk(Get(labels[i]), c.Slots, c.Values, TCondition::EveryValueFits).IsEmpty(), c.EveryValueFits);
	}
}

TEST_F(ControlPath, WhatIsKnownOfStates)
{
	const DictionaryWriter::CLabel finite = Add(u"Subject{Plural}@-0.5 Object? | Clause@-1 Object{~Genitive}");
	const DictionaryWriter::CLabel endless = Add(u"Clause* Object");
	grammar.Compile();
	const CControlPath& path = Get(finite);
	const CGrammarValueSet plural = Set(u"Plural"), singular = Set(u"Singular");
	const CStateSet start = path.GetInitialStateSet(plural, TCondition::SomeValueFits);
	const CStateSet subject = path.PassSlotUnconditionally(start, Subject);
	const CStateSet object = path.PassSlotUnconditionally(subject, Object);

	// The quality is that of the step leading into a state. Subject was entered at -0.5 and Object
	// without a mark, so the best of both is the default quality. No step leads to the start,
	// hence the impossible one.
	EXPECT_EQ(path.GetBestQualityOfStates(subject), CQuality::FromReal(-0.5));
	EXPECT_EQ(path.GetBestQualityOfStates(subject | object), CQuality());
	EXPECT_EQ(path.GetBestQualityOfStates(start), ImpossibleQuality);

	// This is the longest way to go, not the shortest: the path may end after Subject alone, yet
	// the start has 2 left, as in Subject Object. The loop in Clause* has no longest way and gives
	// INT32_MAX.
	EXPECT_EQ(path.GetRemainingLength(start), 2);
	EXPECT_EQ(path.GetRemainingLength(object), 0);
	EXPECT_EQ(Get(endless).GetRemainingLength(CStateSet::Of(0)), INT32_MAX);

	CArray<const CGrammarValueExpression*> conditions;
	path.CollectTransitionTargets(subject, conditions);
	ASSERT_EQ(conditions.size(), 1);
	EXPECT_EQ(conditions.front()->ToText(), u"Plural");
	// The array still holds "Plural" from the call before and must come back empty, so the call
	// replaces its contents. One unconditional way into the set is enough to make the conditions
	// of the others needless.
	path.CollectTransitionTargets(subject | object, conditions);
	EXPECT_TRUE(conditions.empty()) << "an object needs no condition";

	const auto slots = [](std::initializer_list<int> numbers) {
		CDynamicBitSet set;
		for (const int number : numbers)
			set.Add(number);
		return set;
	};
	// The path can begin with Subject or Clause. It can end with Object, or with Subject because
	// the Object after it is optional, but not with Clause.
	EXPECT_TRUE(path.HasInitialSlotIn(slots({Clause})));
	EXPECT_FALSE(path.HasInitialSlotIn(slots({Object, Attribute})));
	EXPECT_TRUE(path.HasFinalSlotIn(slots({Object})));
	EXPECT_FALSE(path.HasFinalSlotIn(slots({Clause})));
	const auto reachable = [&](std::initializer_list<int> numbers, const CGrammarValueSet& constituent) {
		CDynamicBitSet set;
		path.CollectReachableFinalSlots(slots(numbers), constituent, set);
		return set;
	};
	// Only the given slots may be passed, and the final ones among them are collected. With
	// Subject and Object both can be last; with Clause and Object the way is Clause Object, so
	// Clause itself is left out; Clause alone never gets to an end.
	EXPECT_EQ(reachable({Subject, Object}, plural), slots({Subject, Object}));
	EXPECT_EQ(reachable({Clause, Object}, singular), slots({Object}));
	EXPECT_EQ(reachable({Clause}, plural), slots({}));
}

TEST_F(ControlPath, Log)
{
	const DictionaryWriter::CLabel label = Add(u"Subject{Plural}@-0.5");
	// The list has one entry, which is enough for Subject, slot 0, the only slot in the path. It
	// has to be in the header before the grammar is compiled.
	grammar.Description.Set(&CMainHeader::SurfaceSlots,
	                        grammar.Description.Image.Add(DictionaryWriter::ListOf(std::vector<std::int32_t>{5})));
	grammar.Compile();
	const CLogElement log = WriteToLog([&](CXmlLog& l) { WriteControlPath(l, &Get(label), u"Path to controller"); });
	const CLogElement& path = log.Children.front();
	EXPECT_EQ(path.Title, "Path to controller");
	// One slot makes two states: 0 is the start, and the step through Subject leads to 1.
	EXPECT_EQ(path.Value("InitialStates"), "0");
	EXPECT_EQ(path.Find("Transitions")->Find("StateTransition")->Value("NextStates"), "1");
	EXPECT_EQ(path.Find("BestQualityOfStates")->Find("BestQualityOfStates")->Value("Quality"), "-0.5");
	const CLogElement& steps = *path.Find("SlotStates")->Find("SlotStates");
	EXPECT_EQ(steps.Value("GrammarValueExpression"), "Plural");
	EXPECT_EQ(steps.Value("SurfaceSlotInfo"), "SurfaceSlotInfo");
}

} // namespace
