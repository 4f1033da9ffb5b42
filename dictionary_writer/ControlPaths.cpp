/*
 * Compiles the text of a path into a finite automaton whose sets of states are stored as bit
 * words. CPathParser reads the text by recursive descent and gives steps their states, numbered
 * from 1 in reading order; 0 is the start. Each part of the text reports its first and last
 * states, and joining the last ones of one part to the first ones of the next yields the
 * transitions. CPathWriter then lays the states out as tables: successors, steps by slot and
 * condition, qualities of the final states, and the slots at both ends.
 */
#include "dictionary_writer/ControlPaths.h"

#include "dictionary/rules/ControlPath.h"
#include "dictionary_writer/Dictionary.h"
#include "dictionary_writer/PatternPart.h"
#include "dictionary_writer/Signs.h"

namespace DictionaryWriter {

namespace {

// Each step of the path is a state, entered by passing one of its slots. The first state is the start.
struct CPathState {
	// EmptySymbol marks a state that is entered without passing a slot: the start, or a step
	// written with a minus.
	std::vector<std::uint16_t> Slots = {CControlPath::EmptySymbol};
	std::u16string Condition = {};
	CQuality Quality = {};
	CStateSet Next = {};
};

class CPathParser {
public:
	CPathParser(const TFindSlot& findSlot, std::u16string_view path) : findSlot(findSlot), path(path), rest(path)
	{
		States.emplace_back();
		const CPatternPart whole = parseAlternatives();
		// A closing bracket without an opening one ends the sequence early and is caught here as
		// text left over.
		check(rest.empty());
		First = whole.First;
		// If the whole path can be skipped, the start is a final state too.
		Last = whole.IsOptional ? whole.Last | CStateSet::Of(0) : whole.Last;
		join(CStateSet::Of(0), First);
	}

	std::vector<CPathState> States;
	CStateSet First, Last;

private:
	const TFindSlot& findSlot;
	const std::u16string_view path;
	std::u16string_view rest;

	void check(bool isRight) const { Verify(isRight, "can't read the path " + Utf8Str(path)); }

	bool take(char16_t sign) { return TakeSign(rest, sign); }
	std::u16string_view takeUntil(std::u16string_view signs)
	{
		const std::u16string_view text = rest.substr(0, rest.find_first_of(signs));
		rest.remove_prefix(text.size());
		return text;
	}

	void join(const CStateSet& from, const CStateSet& to)
	{
		from.ForEach([&](int state) { States[state].Next |= to; });
	}

	CPatternPart parseAlternatives()
	{
		CPatternPart all = parseSequence();
		while (take(u'|')) {
			const CPatternPart next = parseSequence();
			if (!joinsStepBefore(all, next))
				all.AddAlternative(next);
		}
		return all;
	}

	// "Subject | Object" is one step: there may be a hundred slots, but not so many states.
	bool joinsStepBefore(const CPatternPart& all, const CPatternPart& next)
	{
		// For "A | B", state 2 gives its slot to state 1 and is dropped. That works only while
		// state 2 is the newest and no transition leaves either: "A+" already leads back to
		// itself. A state has one condition and one quality, so these must agree too.
		const int last = static_cast<int>(States.size()) - 1;
		const auto isStep = [&](const CPatternPart& part, int number) {
			return !part.IsOptional && part.First.Contains(number) && part.Last.Contains(number) &&
			       States[number].Next.IsEmpty() && States[number].Slots.front() != CControlPath::EmptySymbol;
		};
		if (next.First != CStateSet::Of(last) || !isStep(next, last) || !isStep(all, last - 1) ||
		    States[last - 1].Condition != States[last].Condition || States[last - 1].Quality != States[last].Quality)
			return false;
		std::ranges::copy(States[last].Slots, std::back_inserter(States[last - 1].Slots));
		States.pop_back();
		return true;
	}

	CPatternPart parseSequence()
	{
		CPatternPart sequence;
		for (rest = TrimmedView(rest); !rest.empty() && rest.front() != u'|' && rest.front() != u')';
		     rest = TrimmedView(rest)) {
			const CPatternPart part = parseRepeated();
			// The part must be joined to the last states of what came before it, so this precedes
			// Append.
			join(sequence.Last, part.First);
			sequence.Append(part);
		}
		return sequence;
	}

	CPatternPart parseRepeated()
	{
		CPatternPart part;
		if (take(u'(')) {
			part = parseAlternatives();
			check(take(u')'));
		} else {
			part = parseStep();
		}
		// The loop for "(A B)+" makes state 1 a successor of state 2. A star also makes the part
		// optional, so "x+?" comes out like "x*".
		const bool isAny = take(u'*');
		if (isAny || take(u'+'))
			join(part.Last, part.First);
		part.IsOptional |= isAny || take(u'?');
		return part;
	}

	CPatternPart parseStep()
	{
		CPathState state;
		// The pieces come in a fixed order: slot or minus, then the condition, then the quality. A
		// minus leaves the slot at EmptySymbol.
		if (!take(u'-'))
			state.Slots = {findSlot(takeUntil(u" {@?*+|()"))};
		if (take(u'{')) {
			state.Condition = takeUntil(u"}");
			check(take(u'}'));
		}
		if (take(u'@'))
			check(ParseFixedPoint(takeUntil(u" ?*+|()"), state.Quality));
		const CStateSet number = CStateSet::Of(static_cast<int>(States.size()));
		States.push_back(std::move(state));
		check(States.size() <= CStateSet::MaxStateCount);
		return {number, number, false};
	}
};

class CPathWriter {
public:
	CPathWriter(CImage& image, CGrammarValueExpressions& conditions, const TFindSlot& findSlot,
	            std::u16string_view text)
		: image(image), conditions(conditions), path(findSlot, text)
	{
		for (const CPathState& state : path.States) {
			if (&state != &path.States.front() && state.Slots.front() == CControlPath::EmptySymbol)
				emptySteps |= numberOf(state);
		}
	}

	CLabel Write()
	{
		// For "Subject -{Plural}" the last state is 2, an empty step, so state 1 becomes final as
		// well and the result is {1, 2}. In the same way, "-{Plural} Object" starts in {0, 1}, and
		// its first slots are those of state 2.
		const CStateSet start = CStateSet::Of(0);
		// Empty steps are tried from the states before them.
		const CStateSet finalStates = path.Last | statesBefore(path.Last & emptySteps);
		CRecord record;
		record.Reference(addNextStates(), 16);
		addSteps(record);
		record.Reference(addQualities(finalStates), 16);
		record.Reference(addSlots(path.First | followersOf(path.First & emptySteps)), 16);
		record.Reference(addSlots(finalStates), 16);
		write(record, start | (path.First & emptySteps));
		write(record, finalStates);
		write(record, emptySteps.IsEmpty() ? CStateSet() : start);
		return image.Add(record);
	}

private:
	CImage& image;
	CGrammarValueExpressions& conditions;
	const CPathParser path;
	CStateSet emptySteps;

	static void write(CRecord& record, const CStateSet& states)
	{
		for (const std::uint32_t word : states.Words())
			record.Int32(static_cast<std::int32_t>(word));
	}

	CStateSet numberOf(const CPathState& state) const
	{
		// Works by address, so the state has to be an element of path.States, not a copy.
		return CStateSet::Of(static_cast<int>(&state - path.States.data()));
	}
	CStateSet statesBefore(const CStateSet& states) const
	{
		CStateSet before;
		for (const CPathState& state : path.States) {
			if (state.Next.Intersects(states))
				before |= numberOf(state);
		}
		return before;
	}
	CStateSet followersOf(const CStateSet& states) const
	{
		CStateSet followers;
		states.ForEach([&](int state) { followers |= path.States[state].Next; });
		return followers;
	}

	CLabel addNextStates()
	{
		CRecord table;
		table.Int32(static_cast<std::int32_t>(path.States.size()));
		for (const CPathState& state : path.States)
			write(table, state.Next);
		return image.Add(table);
	}

	// Steps through one slot under one condition share a record.
	void addSteps(CRecord& record)
	{
		// In "Subject Object Subject", states 1 and 3 share a group, entered from {0, 2}. The
		// order of the map gives the groups their numbers, so the slot table is filled in the same
		// loop as the records.
		std::map<std::pair<std::uint16_t, std::u16string>, CStateSet> groups;
		for (const CPathState& state : std::span(path.States).subspan(1)) {
			for (const std::uint16_t slot : state.Slots)
				groups[{slot, state.Condition}] |= numberOf(state);
		}

		CRecord steps;
		steps.Int32(static_cast<std::int32_t>(groups.size()));
		CCompiledMap<CNumberMapEntry> slots;
		int number = 0;
		for (const auto& [group, states] : groups) {
			write(steps, statesBefore(states));
			write(steps, states);
			steps.Id(conditions.Add(group.second));
			slots.Add({group.first, number++});
		}
		record.Reference(image.Add(steps), 16);
		record.Reference(groups.empty() ? CLabel() : std::move(slots).AddTo(image), 16);
	}

	CLabel addQualities(const CStateSet& finalStates)
	{
		// With "Subject | Object@-0.5" both states are final: -0.5 comes first with {2}, then 0
		// with {1}.
		std::map<CQuality, CStateSet> qualities;
		finalStates.ForEach([&](int state) { qualities[path.States[state].Quality] |= CStateSet::Of(state); });
		CRecord table;
		table.Int32(static_cast<std::int32_t>(qualities.size()));
		for (const auto& [quality, states] : qualities) {
			table.Int32(quality.Units());
			write(table, states);
		}
		return image.Add(table);
	}

	CLabel addSlots(const CStateSet& states)
	{
		std::set<std::uint16_t> slots;
		states.ForEach(
			[&](int state) { slots.insert(path.States[state].Slots.begin(), path.States[state].Slots.end()); });
		slots.erase(CControlPath::EmptySymbol);
		return image.Add(ShortListOf(std::vector<std::uint16_t>(slots.begin(), slots.end())));
	}
};

} // namespace

CLabel AddControlPath(CImage& image, CGrammarValueExpressions& conditions, const TFindSlot& findSlot,
                      std::u16string_view path)
{
	return CPathWriter(image, conditions, findSlot, path).Write();
}

CLabel AddControlPath(CDictionary& dictionary, std::u16string_view path)
{
	const auto findSlot = [&](std::u16string_view name) { return dictionary.SurfaceSlots.Slot(name); };
	// Without this test an empty path would give an automaton that has just its start state.
	return path.empty() ? CLabel() : AddControlPath(dictionary.Image, dictionary.Conditions, findSlot, path);
}

} // namespace DictionaryWriter
