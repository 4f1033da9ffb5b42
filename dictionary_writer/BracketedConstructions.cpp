/*
 * Compiles the patterns of bracketed constructions into automata and writes these with the other
 * properties into the dictionary. The place of a construction in the order of adding is its number
 * in the symbols, sets, tables and tool ids alike. All automata are built before the first record,
 * because a record also names the constructions whose patterns mention it. Write therefore has to
 * come after the last Add, and after the punctuators that the patterns name are known.
 */
#include "dictionary_writer/BracketedConstructions.h"

#include "dictionary_writer/Dictionary.h"
#include "dictionary_writer/PatternAutomaton.h"

namespace DictionaryWriter {

// The reference stays valid while more constructions are added, because a deque doesn't move its
// elements when it grows at the end. The limit comes from the sets of constructions in a record,
// which have four words of 32 bits: the 128th is still accepted, the next one fails.
CBracketedConstructionDescription& CBracketedConstructions::Add(CBracketedConstructionDescription description)
{
	Verify(constructions.size() < 128, "a language has at most 128 bracketed constructions");
	return constructions.emplace_back(std::move(description));
}

namespace {

// To the automaton every name is a character, one of those that are for private use.
constexpr char16_t WordSymbol = u'\uE000';
// The ranges lie 256 characters apart, more than the 32 punctuators or 128 constructions that are
// written, so their symbols can't meet.
constexpr char16_t FirstPunctuatorSymbol = u'\uE100';
constexpr char16_t FirstConstructionSymbol = u'\uE200';

class CConstructionsWriter {
public:
	CConstructionsWriter(const std::deque<CBracketedConstructionDescription>& constructions, CDictionary& dictionary)
		: constructions(constructions), dictionary(dictionary), image(dictionary.Image)
	{
		// The automata stand in the order of the constructions, so one number serves for both.
		for (const CBracketedConstructionDescription& construction : constructions)
			automata.emplace_back(toSymbols(construction.Content));
	}

	std::vector<CLabel> Write()
	{
		std::vector<CLabel> records;
		for (int number = 0; number < std::ssize(constructions); ++number)
			records.push_back(write(number));
		return records;
	}

private:
	const std::deque<CBracketedConstructionDescription>& constructions;
	CDictionary& dictionary;
	CImage& image;
	std::vector<CPatternAutomaton> automata;

	// An empty name may go without a number, which lets a construction lack a bracket; any other
	// unknown name stops the writing.
	std::int32_t punctuator(std::u16string_view name) const
	{
		const std::int32_t number = dictionary.Punctuators.FindNumber(name);
		Verify(number != -1 || name.empty(), "no such punctuator: " + Utf8Str(name));
		return number;
	}

	// A construction is preferred to a punctuator of the same name. The third construction, number
	// 2, becomes U+E202, and a name that is neither fails in punctuator.
	char16_t symbolOf(std::u16string_view name) const
	{
		if (name == u"Word")
			return WordSymbol;
		const auto found = std::ranges::find(constructions, name, &CBracketedConstructionDescription::Name);
		return static_cast<char16_t>(found != constructions.end()
		                                 ? FirstConstructionSymbol + (found - constructions.begin())
		                                 : FirstPunctuatorSymbol + punctuator(name));
	}

	std::u16string toSymbols(std::u16string_view content) const
	{
		constexpr std::u16string_view signs = u" ()[]|?*+";
		std::u16string pattern;
		for (std::size_t place = 0; place < content.size();) {
			// A name runs up to the next sign or to the end of the content, where the search finds
			// nothing and min supplies the size. A length of zero means that a sign stands here:
			// it is copied, unless it is a space, which only separates names. So "[Word Comma]+"
			// becomes five characters: the bracket, two symbols, the bracket and the plus. Either
			// branch moves on, so the loop ends.
			if (const std::size_t length = std::min(content.find_first_of(signs, place), content.size()) - place) {
				pattern += symbolOf(content.substr(place, length));
				place += length;
			} else if (content[place++] != u' ') {
				pattern += content[place - 1];
			}
		}
		return pattern;
	}

	// The states that are entered by reading the symbol; the set is empty if the pattern doesn't
	// use it.
	static CStateSet readersOf(const CPatternAutomaton& automaton, int symbol)
	{
		const auto found = automaton.Symbols.find(static_cast<char16_t>(symbol));
		return found != automaton.Symbols.end() ? found->second : CStateSet();
	}

	static CRecord& writeWords(CRecord& record, const CStateSet& set, int count)
	{
		for (const std::uint32_t word : set.Words().first(count))
			record.Bits(32, word);
		return record;
	}
	static CRecord& writeStates(CRecord& record, const CStateSet& states)
	{
		// Only the lower two of the four words are written, so a state beyond the 64th would be
		// lost without this check.
		Verify(states.Words()[2] == 0 && states.Words()[3] == 0, "a construction has at most 64 states");
		return writeWords(record, states, 2);
	}
	// Of one symbol.
	static CRecord& writeTransitions(CRecord& record, const CPatternAutomaton& automaton, int symbol)
	{
		// Written as a pair: first the states from which the symbol can be read, then those that
		// it leads to.
		const CStateSet readers = readersOf(automaton, symbol);
		return writeStates(writeStates(record, automaton.StatesBefore(readers)), readers);
	}

	// Transitions of neighbouring symbols.
	CLabel addTable(const CPatternAutomaton& automaton, char16_t firstSymbol, int count)
	{
		// Symbols that the pattern doesn't use get a row of empty sets, so that the number of a
		// punctuator or construction is also the index of its row.
		CRecord table;
		table.Int32(count);
		for (int i = 0; i < count; ++i)
			writeTransitions(table, automaton, firstSymbol + i);
		return image.Add(table);
	}

	CLabel addStateTable(const CPatternAutomaton& automaton)
	{
		CRecord table;
		table.Int32(static_cast<std::int32_t>(automaton.States.size()));
		for (const CPatternAutomaton::CState& state : automaton.States)
			writeStates(writeStates(table, state.Prev), state.Next);
		return image.Add(table);
	}

	CLabel addBracketVariants(const CBracketedConstructionDescription& construction)
	{
		// Without variants there is an empty reference and no list of length zero.
		std::vector<CLabel> pairs;
		for (const auto& [left, right] : construction.BracketVariants) {
			pairs.push_back(image.Add(CRecord().Id(image.AddText(left)).Id(image.AddText(right))));
			dictionary.Name(TDictionaryObjectType::BracketPair, pairs.back(), left + right);
		}
		return pairs.empty() ? CLabel() : image.Add(ListOf(pairs));
	}

	CLabel write(int number)
	{
		const CBracketedConstructionDescription& construction = constructions[number];
		const CPatternAutomaton& automaton = automata[number];
		// If the pattern of construction 0 mentions construction 1, then 0 is a parent in the
		// record of 1, and 1 is embedded in the record of 0. One that mentions itself is in both
		// sets of its own record. The input holds the states from which some embedded construction
		// may begin.
		CStateSet parents, embedded, embeddedInput;
		for (int other = 0; other < std::ssize(constructions); ++other) {
			if (!readersOf(automata[other], FirstConstructionSymbol + number).IsEmpty())
				parents |= CStateSet::Of(other);
			const CStateSet readers = readersOf(automaton, FirstConstructionSymbol + other);
			if (readers.IsEmpty())
				continue;
			embedded |= CStateSet::Of(other);
			embeddedInput |= automaton.StatesBefore(readers);
		}
		// Bit n stands for punctuator n, so the names here must not be empty and their numbers
		// must stay below 32.
		std::uint32_t moved = 0;
		for (const std::u16string& name : construction.PunctuatorsMovedUnderRightBracket)
			moved |= 1u << punctuator(name);

		// The order of the writes below is the layout of the record, so a field can't be moved or
		// widened here alone. A construction without a lexeme has -1 in its place.
		CRecord record;
		record.Int32(number).Int32(construction.Lexeme != nullptr ? construction.Lexeme->Number : -1);
		record.Int32(punctuator(construction.LeftBracket)).Int32(punctuator(construction.RightBracket));
		record.Bits(32, construction.LeftAbsorbedPunctuators).Bits(32, construction.RightAbsorbedPunctuators);
		writeWords(writeWords(record, parents, 4), embedded, 4);
		record.Bits(32, construction.LeftAbsorbingPunctuators).Bits(32, construction.RightAbsorbingPunctuators);
		writeStates(writeStates(record, automaton.Initial), automaton.Final);
		writeTransitions(writeStates(record, embeddedInput), automaton, WordSymbol);
		// Eight flags, two bits of capitalization and 22 more would not do: the
		record.Flag(construction.IsMainSentence).Flag(construction.IsStartParagraph).Flag(construction.IsEndParagraph);
		record.Bits(2, construction.Capitalization).Flag(construction.IsAllowedWithNormalLexeme);
		record.Flag(construction.ShouldUseInSynthesis);
		record.Flag(construction.LeftBracketCanBeShared).Flag(construction.RightBracketCanBeShared).Bits(23, 0);
		record.Reference(addBracketVariants(construction)).Reference(addStateTable(automaton));
		// Always 32 rows, however many punctuators there are, while the table after it has one row
		// for each construction.
		record.Reference(addTable(automaton, FirstPunctuatorSymbol, 32));
		record.Reference(addTable(automaton, FirstConstructionSymbol, static_cast<int>(constructions.size())));
		record.Int32(construction.MaxWordCount).Int32(construction.Quality.Units()).Bits(32, moved);
		return image.Add(record);
	}
};

} // namespace

void CBracketedConstructions::Write(CDictionary& dictionary) const
{
	const std::vector<CLabel> records = CConstructionsWriter(constructions, dictionary).Write();
	// The records come in the order of the constructions, so the index leads from a tool id to the
	// number that the record itself carries.
	CToolIds toolIds;
	for (int number = 0; number < std::ssize(records); ++number)
		toolIds.Add(
			dictionary.Name(TDictionaryObjectType::BracketedConstruction, records[number], constructions[number].Name),
			number);
	dictionary.Set(&CMainHeader::BracketedConstructions, dictionary.Image.Add(ListOf(records)));
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::BracketedConstructionsByTarvikId,
	                      &CMainHeader::BracketedConstructionTarvikIds);
}

} // namespace DictionaryWriter
