#include "dictionary_writer/RegularExpressions.h"

#include "dictionary/RegularExpression.h"

namespace DictionaryWriter {

namespace {

// An automaton with a state for every place of the pattern that reads a character. Two places are joined when one may
// be read behind the other.
struct CAutomaton {
	struct CState {
		CStateSet Prev;
		CStateSet Next;
	};
	struct CBlock {
		std::u16string Name;
		CStateSet Initial;
		CStateSet Final;
	};

	std::vector<CState> States;
	std::map<char16_t, CStateSet> Symbols; // the states that read each
	std::map<int, int> BlocksOfStates;     // indexes into Blocks
	std::vector<CBlock> Blocks;            // in the order of the pattern

	int AddState()
	{
		Verify(States.size() < CStateSet::MaxStateCount, "a pattern is too long for a compiled expression");
		States.emplace_back();
		return static_cast<int>(States.size()) - 1;
	}
	void Join(const CStateSet& from, const CStateSet& to)
	{
		from.ForEach([&](int state) { States[state].Next |= to; });
		to.ForEach([&](int state) { States[state].Prev |= from; });
	}
};

class CPatternParser {
public:
	CPatternParser(CAutomaton& automaton, std::u16string_view pattern) : automaton(automaton), pattern(pattern)
	{
		const int start = automaton.AddState();
		const CPart whole = parseAlternatives();
		Verify(place == pattern.size(), "a pattern has a bracket too many");
		Initial = CStateSet::Of(start);
		Final = whole.Last;
		if (whole.IsOptional)
			Final |= Initial;
		automaton.Join(Initial, whole.First);
		Literals.push_back(literal);
	}

	CStateSet Initial;
	CStateSet Final;
	// What stands around the named parts; meaningful if IsTemplate.
	std::vector<std::u16string> Literals;
	bool IsTemplate = true;

private:
	// A stretch of the pattern: where it may begin and end.
	struct CPart {
		CStateSet First;
		CStateSet Last;
		bool IsOptional;
	};

	CAutomaton& automaton;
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

	CPart parseAlternatives()
	{
		CPart all = parseSequence();
		while (take(u'|')) {
			const CPart other = parseSequence();
			all = {all.First | other.First, all.Last | other.Last, all.IsOptional || other.IsOptional};
			leaveTemplate();
		}
		return all;
	}

	CPart parseSequence()
	{
		CPart sequence = {{}, {}, true};
		while (place < pattern.size() && next() != u'|' && next() != u')' && next() != u'>') {
			const CPart part = parseRepeated();
			automaton.Join(sequence.Last, part.First);
			if (sequence.IsOptional)
				sequence.First |= part.First;
			sequence.Last = part.IsOptional ? sequence.Last | part.Last : part.Last;
			sequence.IsOptional &= part.IsOptional;
		}
		return sequence;
	}

	CPart parseRepeated()
	{
		CPart part = parseOne();
		for (char16_t sign = next(); sign == u'?' || sign == u'*' || sign == u'+'; sign = next()) {
			++place;
			leaveTemplate();
			part.IsOptional |= sign != u'+';
			if (sign != u'?')
				automaton.Join(part.Last, part.First);
		}
		return part;
	}

	CPart parseOne()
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

	CPart parseGroup()
	{
		const CPart group = parseAlternatives();
		Verify(take(u')'), "a pattern lacks a closing bracket");
		return group;
	}

	void parseClass(int state)
	{
		while (!take(u']')) {
			const int first = takeCharacter();
			const int last = take(u'-') ? takeCharacter() : first;
			for (int character = first; character <= last; ++character)
				automaton.Symbols[static_cast<char16_t>(character)] |= CStateSet::Of(state);
		}
	}

	// A named part can be matched alone: it has a state of its own to begin in.
	CPart parseBlock()
	{
		const std::size_t end = pattern.find(u':', place);
		Verify(blockDepth++ == 0 && end != std::u16string_view::npos, "a named part has a name and no other inside");
		const std::u16string name(pattern.substr(place, end - place));
		place = end + 1;
		Literals.push_back(literal);

		const int start = automaton.AddState();
		const CPart part = parseAlternatives();
		Verify(take(u'>'), "a named part has no end");
		--blockDepth;
		literal.clear();

		const int index = static_cast<int>(automaton.Blocks.size());
		for (int state = start + 1; state < static_cast<int>(automaton.States.size()); ++state)
			automaton.BlocksOfStates[state] = index;
		const CStateSet initial = CStateSet::Of(start);
		automaton.Join(initial, part.First);
		automaton.Blocks.push_back({name, initial, part.IsOptional ? part.Last | initial : part.Last});
		return part;
	}

	void leaveTemplate()
	{
		if (blockDepth == 0)
			IsTemplate = false;
	}
};

CRecord& writeStates(CRecord& record, const CStateSet& states)
{
	std::int32_t words[4];
	std::memcpy(words, &states, sizeof(words));
	for (const std::int32_t word : words)
		record.Int32(word);
	return record;
}

class CExpressionWriter {
public:
	CExpressionWriter(CImage& image, std::u16string_view pattern) : image(image), parser(automaton, pattern)
	{
		// Expressions have the same parts when these have one order, whatever the order in the pattern.
		for (std::size_t i = 0; i < automaton.Blocks.size(); ++i)
			blockOrder.push_back(static_cast<int>(i));
		std::ranges::stable_sort(blockOrder, {}, [this](int block) { return automaton.Blocks[block].Name; });
	}

	CLabel Write()
	{
		CRecord record;
		writeStates(record, parser.Initial);
		writeStates(record, parser.Final);
		record.Reference(addStates()).Reference(addSymbols()).Reference(addBlocks()).Reference(addBlocksOfStates());
		record.Reference(image.Add(ListOf(insertions()))).Reference(addLiterals());
		return image.Add(record);
	}

private:
	CImage& image;
	CAutomaton automaton;
	CPatternParser parser;
	std::vector<int> blockOrder;

	std::vector<std::int32_t> insertions() const
	{
		std::vector<std::int32_t> places(blockOrder.size());
		for (std::size_t i = 0; i < blockOrder.size(); ++i)
			places[blockOrder[i]] = static_cast<std::int32_t>(i);
		return places;
	}

	CLabel addStates()
	{
		CRecord table;
		table.Int32(static_cast<std::int32_t>(automaton.States.size()));
		for (const CAutomaton::CState& state : automaton.States)
			writeStates(writeStates(table, state.Prev), state.Next);
		return image.Add(table);
	}

	CLabel addSymbols()
	{
		std::map<std::vector<int>, CLabel> records; // symbols of one class share theirs
		CKeyedTable symbols;
		for (const auto& [symbol, readers] : automaton.Symbols) {
			std::vector<int> key;
			CStateSet previous;
			readers.ForEach([&](int state) {
				key.push_back(state);
				previous |= automaton.States[state].Prev;
			});
			CLabel& record = records[key];
			if (!record) {
				CRecord content;
				content.Int32(1);
				record = image.Add(writeStates(writeStates(content, previous), readers));
			}
			symbols.Add(symbol, record);
		}
		return std::move(symbols).AddTo(image);
	}

	CLabel addBlocks()
	{
		CRecord table;
		table.Int32(static_cast<std::int32_t>(blockOrder.size()));
		for (const int index : blockOrder) {
			const CAutomaton::CBlock& block = automaton.Blocks[index];
			table.Id(image.AddText(block.Name));
			writeStates(writeStates(table, block.Initial), block.Final);
		}
		return image.Add(table);
	}

	CLabel addBlocksOfStates()
	{
		const std::vector<std::int32_t> numbers = insertions();
		CKeyedTable blocks;
		for (const auto& [state, block] : automaton.BlocksOfStates)
			blocks.Add(state, numbers[block]);
		return std::move(blocks).AddTo(image);
	}

	CLabel addLiterals()
	{
		std::vector<CLabel> texts;
		if (parser.IsTemplate) {
			for (const std::u16string& text : parser.Literals)
				texts.push_back(image.AddText(text));
		}
		return image.Add(ListOf(texts));
	}
};

} // namespace

CLabel AddRegularExpression(CImage& image, std::u16string_view pattern)
{
	return CExpressionWriter(image, pattern).Write();
}

CLabel AddEmptyRegularExpression(CImage& image)
{
	const CLabel empty = image.Add(ListOf(std::span<const std::int32_t>()));
	CRecord record;
	writeStates(writeStates(record, {}), {});
	for (int table = 0; table < 6; ++table)
		record.Reference(empty);
	return image.Add(record);
}

} // namespace DictionaryWriter
