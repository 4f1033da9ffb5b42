/*
 * Writes two statistics tables: capitalization penalties by lexeme and by part of speech, and
 * penalties for lengths with the length ranges of special lexemes. Each Write first adds the inner
 * lists and maps to the image, then a root record of two references, and registers that root under
 * its table. Lexemes and classes must have their numbers by then, because these serve as keys and
 * give the order.
 */
#include "dictionary_writer/LexemeStatistics.h"

#include "dictionary_writer/Statistics.h"

namespace DictionaryWriter {

namespace {

// In the order of CCapitalizationPenalties.
std::array<std::int32_t, 4> shortsOf(const CCapitalization::CPenalties& penalties)
{
	return {penalties.Lowercase.Units(), penalties.Propercase.Units(), penalties.Mixedcase.Units(),
	        penalties.Uppercase.Units()};
}

void writePenalties(CRecord& record, const CCapitalization::CPenalties& penalties)
{
	for (const std::int32_t penalty : shortsOf(penalties))
		record.Int16(penalty);
}

// Penalties of each lexical variant in the order that the lexeme has them: by class number.
CLabel addVariants(CImage& image, const CCapitalization::CLexeme& lexeme)
{
	if (lexeme.Meanings.empty())
		return CLabel();
	std::map<std::int32_t, CCapitalization::CPenalties> variants;
	// Each variant gets an entry with default penalties, so that a position in the list stands for
	// a variant even where no meaning is given for it. The at() below throws for a class that the
	// lexeme doesn't have.
	for (const CClassDescription* variant : lexeme.Lexeme->LexicalVariants)
		variants[variant->Number];
	for (const CCapitalization::CMeaning& meaning : lexeme.Meanings)
		variants.at(meaning.Class->Number) = meaning.Penalties;
	CRecord list;
	list.Int32(static_cast<std::int32_t>(variants.size()));
	for (const auto& [number, penalties] : variants)
		writePenalties(list, penalties);
	return image.Add(list);
}

} // namespace

void CCapitalization::Write(CImage& image, CStatistics& statistics) const
{
	if (PartsOfSpeech.empty())
		return;
	const CRecord root = CRecord().Reference(addLexemes(image)).Reference(addPartsOfSpeech(image));
	statistics.Set(TStatisticsTable::Capitalization, image.Add(root));
}

CLabel CCapitalization::addLexemes(CImage& image) const
{
	CCompiledMap<CLexemeCapitalization> map;
	for (const CLexeme& lexeme : Lexemes) {
		const auto [lower, proper, mixed, upper] = shortsOf(lexeme.Penalties);
		map.Add({lexeme.Lexeme->Number, CField::Reference(addVariants(image, lexeme)), PackShorts(lower, proper),
		         PackShorts(mixed, upper)});
	}
	return std::move(map).AddTo(image);
}

CLabel CCapitalization::addPartsOfSpeech(CImage& image) const
{
	std::map<std::int32_t, CPenalties> entries;
	// Part of speech 5 with the lemma value 2 gets the key 22. The map sorts by key, and the later
	// of two equal entries wins.
	for (const CPartOfSpeech& entry : PartsOfSpeech)
		entries[entry.PartOfSpeech * 4 + static_cast<int>(entry.Lemma)] = entry.Penalties;
	CRecord list;
	list.Int32(static_cast<std::int32_t>(entries.size()));
	for (const auto& [key, penalties] : entries) {
		list.Int16(key);
		writePenalties(list, penalties);
	}
	return image.Add(list);
}

void CSpecialLexemeLengths::Write(CImage& image, CStatistics& statistics) const
{
	// One of the two is enough for a table; the other is then written empty.
	if (Penalties.empty() && Lexemes.empty())
		return;
	CCompiledMap<CNumberMapEntry> map;
	for (const CLexeme& lexeme : Lexemes) {
		CRecord ranges;
		ranges.Int32(static_cast<std::int32_t>(lexeme.Ranges.size()));
		// Each range fills one word. They are written in the order given; nothing sorts them here.
		for (const CRange& range : lexeme.Ranges)
			ranges.Int16(range.FirstLength).Int16(range.Attraction.Units());
		map.Add({lexeme.Lexeme->Number, CField::Reference(image.Add(ranges))});
	}
	CRecord penalties;
	penalties.Int32(static_cast<std::int32_t>(Penalties.size()));
	for (const CQuality penalty : Penalties)
		penalties.Int16(penalty.Units());
	const CRecord root = CRecord().Reference(std::move(map).AddTo(image)).Reference(image.Add(penalties));
	statistics.Set(TStatisticsTable::SpecialLexemeLengths, image.Add(root));
}

} // namespace DictionaryWriter
