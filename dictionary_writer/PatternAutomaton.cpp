/*
 * Turns the text of a pattern into the states and joins of an automaton, in one pass from left to
 * right. The constructor hands the automaton to a parser with a method for each level of the
 * syntax: alternatives, sequences, repetitions and single places. These return the stretch they
 * have read as a CPatternPart, and their callers join neighbouring stretches while putting them
 * together. On the way the parser notes the named parts and the plain text around them.
 */
#include "dictionary_writer/PatternAutomaton.h"

#include "base/Base.h"
#include "dictionary_writer/PatternPart.h"

namespace DictionaryWriter {

int CPatternAutomaton::AddState()
{
	Verify(States.size() < CStateSet::MaxStateCount, "a pattern is too long for a compiled expression");
	States.emplace_back();
	return static_cast<int>(States.size()) - 1;
}

// A join is kept at both ends, so that the automaton can be followed forwards and backwards.
// Adding to Next or Prev alone would make the two disagree.
void CPatternAutomaton::Join(const CStateSet& from, const CStateSet& to)
{
	from.ForEach([&](int state) { States[state].Next |= to; });
	to.ForEach([&](int state) { States[state].Prev |= from; });
}

namespace {

class CPatternParser {
public:
	CPatternParser(CPatternAutomaton& automaton, std::u16string_view pattern) : automaton(automaton), pattern(pattern)
	{
	}

	void Parse()
	{
		automaton.Initial = CStateSet::Of(automaton.AddState());
		const CPatternPart whole = parseAlternatives();
		Verify(place == pattern.size(), "a pattern has a bracket too many");
		automaton.Final = whole.Last;
		// A pattern that may be empty matches before anything is read, so the state to begin in is
		// final too.
		if (whole.IsOptional)
			automaton.Final |= automaton.Initial;
		automaton.Join(automaton.Initial, whole.First);
		automaton.Literals.push_back(literal);
	}

private:
	CPatternAutomaton& automaton;
	const std::u16string_view pattern;
	std::size_t place = 0;
	int blockDepth = 0;
	std::u16string literal;

	char16_t next() const { return place < pattern.size() ? pattern[place] : u'\0'; }
	bool take(char16_t character)
	{
		if (next() != character)
			return false;
		++place;
		return true;
	}
	char16_t takeCharacter()
	{
		take(u'\\');
		Verify(place < pattern.size(), "a pattern ends too early");
		return pattern[place++];
	}

	CPatternPart parseAlternatives()
	{
		CPatternPart all = parseSequence();
		while (take(u'|')) {
			all.AddAlternative(parseSequence());
			leaveTemplate();
		}
		return all;
	}

	CPatternPart parseSequence()
	{
		CPatternPart sequence;
		while (place < pattern.size() && next() != u'|' && next() != u')' && next() != u'>') {
			const CPatternPart part = parseRepeated();
			// This must come before Append, which replaces Last. In "ab?c" the c is joined to both
			// a and b, as b may be missing.
			automaton.Join(sequence.Last, part.First);
			sequence.Append(part);
		}
		return sequence;
	}

	CPatternPart parseRepeated()
	{
		CPatternPart part = parseOne();
		for (char16_t sign = next(); sign == u'?' || sign == u'*' || sign == u'+'; sign = next()) {
			++place;
			leaveTemplate();
			part.IsOptional |= sign != u'+';
			if (sign != u'?')
				automaton.Join(part.Last, part.First);
		}
		return part;
	}

	CPatternPart parseOne()
	{
		if (take(u'('))
			return parseGroup();
		if (take(u'<'))
			return parseBlock();
		const int state = automaton.AddState();
		if (take(u'[')) {
			leaveTemplate();
			parseClass(state);
		} else {
			const char16_t character = takeCharacter();
			automaton.Symbols[character] |= CStateSet::Of(state);
			literal += character;
		}
		return {CStateSet::Of(state), CStateSet::Of(state), false};
	}

	CPatternPart parseGroup()
	{
		const CPatternPart group = parseAlternatives();
		Verify(take(u')'), "a pattern lacks a closing bracket");
		return group;
	}

	void parseClass(int state)
	{
		while (!take(u']')) {
			const int first = takeCharacter();
			const int last = take(u'-') ? takeCharacter() : first;
			// The counter is an int because a char16_t would wrap round behind 0xFFFF, and a range
			// up to there would never end.
			for (int character = first; character <= last; ++character)
				automaton.Symbols[static_cast<char16_t>(character)] |= CStateSet::Of(state);
		}
	}

	// A named part can be matched alone: it has a state of its own to begin in.
	CPatternPart parseBlock()
	{
		const std::size_t end = pattern.find(u':', place);
		Verify(blockDepth++ == 0 && end != std::u16string_view::npos, "a named part has a name and no other inside");
		const std::u16string name(pattern.substr(place, end - place));
		place = end + 1;
		automaton.Literals.push_back(literal);

		const int start = automaton.AddState();
		const CPatternPart part = parseAlternatives();
		Verify(take(u'>'), "a named part has no end");
		--blockDepth;
		// The characters of the named part were collected too; only those behind it belong to the
		// next literal.
		literal.clear();

		const int index = static_cast<int>(automaton.Blocks.size());
		for (int state = start + 1; state < static_cast<int>(automaton.States.size()); ++state)
			automaton.BlocksOfStates[state] = index;
		const CStateSet initial = CStateSet::Of(start);
		automaton.Join(initial, part.First);
		automaton.Blocks.push_back({name, initial, part.IsOptional ? part.Last | initial : part.Last});
		// The start is left out of what is returned, so the whole pattern never passes through it.
		// In "a<N:b*>c" the states are 0 to begin in, 1 for a, 2 as the start of N, 3 for b and 4
		// for c: state 1 leads to 3 and 4, while N alone begins in 2 and ends in 2 or 3.
		return part;
	}

	void leaveTemplate()
	{
		if (blockDepth == 0)
			automaton.IsTemplate = false;
	}
};

} // namespace

CPatternAutomaton::CPatternAutomaton(std::u16string_view pattern) { CPatternParser(*this, pattern).Parse(); }

} // namespace DictionaryWriter
