/*
 * Compiles a pattern into linked records of an image. The automaton is built from the pattern
 * first; then its states, symbols, named blocks and literals are written as tables, and one root
 * record holds the start and end states and the references to those tables in a fixed order.
 * Blocks are written sorted by name, so whatever knows a block by its place in the pattern is
 * translated to its place in that order. The expression that matches nothing keeps the same root
 * layout.
 */
#include "dictionary_writer/RegularExpressions.h"

#include "dictionary/rules/RegularExpression.h"
#include "dictionary_writer/PatternAutomaton.h"

namespace DictionaryWriter {

namespace {

// Copies the set as it lies in memory, so it must have at least 16 bytes. Returning the record
// lets calls nest, and the inner set is written first.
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
	CExpressionWriter(CImage& image, std::u16string_view pattern) : image(image), automaton(pattern)
	{
		// Expressions have the same parts when these have one order, whatever the order in the pattern.
		for (std::size_t i = 0; i < automaton.Blocks.size(); ++i)
			blockOrder.push_back(static_cast<int>(i));
		// Blocks of equal name keep the order of the pattern.
		std::ranges::stable_sort(blockOrder, {}, [this](int block) { return automaton.Blocks[block].Name; });
	}

	CLabel Write()
	{
		CRecord record;
		writeStates(record, automaton.Initial);
		writeStates(record, automaton.Final);
		record.Reference(addStates()).Reference(addSymbols()).Reference(addBlocks()).Reference(addBlocksOfStates());
		record.Reference(image.Add(ListOf(insertions()))).Reference(addLiterals());
		return image.Add(record);
	}

private:
	CImage& image;
	const CPatternAutomaton automaton;
	std::vector<int> blockOrder;

	// Inverts blockOrder. For blocks c, a, b in the pattern, blockOrder is {1, 2, 0} and the
	// result {2, 0, 1}: c, the first in the pattern, is third by name.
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
		for (const CPatternAutomaton::CState& state : automaton.States)
			writeStates(writeStates(table, state.Prev), state.Next);
		return image.Add(table);
	}

	CLabel addSymbols()
	{
		std::map<std::vector<int>, CLabel> records; // symbols of one class share theirs
		CKeyedTable symbols;
		for (const auto& [symbol, readers] : automaton.Symbols) {
			std::vector<int> key;
			readers.ForEach([&key](int state) { key.push_back(state); });
			CLabel& record = records[key];
			// An unset label means that these readers are met for the first time. As record refers
			// into the map, later symbols with the same readers find the label set here.
			if (!record) {
				CRecord content;
				content.Int32(1);
				record = image.Add(writeStates(writeStates(content, automaton.StatesBefore(readers)), readers));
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
			const CPatternAutomaton::CBlock& block = automaton.Blocks[index];
			table.Id(image.AddText(block.Name));
			writeStates(writeStates(table, block.Initial), block.Final);
		}
		return image.Add(table);
	}

	CLabel addBlocksOfStates()
	{
		const std::vector<std::int32_t> numbers = insertions();
		CKeyedTable blocks;
		// The automaton numbers blocks as in the pattern, but the table written by addBlocks is
		// sorted.
		for (const auto& [state, block] : automaton.BlocksOfStates)
			blocks.Add(state, numbers[block]);
		return std::move(blocks).AddTo(image);
	}

	CLabel addLiterals()
	{
		std::vector<CLabel> texts;
		// Other patterns get an empty list, so the root record has its last reference in any case.
		if (automaton.IsTemplate) {
			for (const std::u16string& text : automaton.Literals)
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
	// As many references as Write makes, all to one empty list.
	for (int table = 0; table < 6; ++table)
		record.Reference(empty);
	return image.Add(record);
}

} // namespace DictionaryWriter
