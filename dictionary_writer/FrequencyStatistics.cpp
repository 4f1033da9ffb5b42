/*
 * Turns counts and qualities into the lookup tables of the statistics. Write makes a table for
 * each kind of data that is there and hands its label to CStatistics. The builders first gather
 * their entries in sorted maps, by class, slot, paradigm or language, and then lay them into the
 * image from the innermost lists outwards. Where inner references are made from an outer record,
 * that record is reserved first and placed last.
 */
#include "dictionary_writer/FrequencyStatistics.h"

#include "dictionary/file/MapEntries.h"
#include "dictionary_writer/Statistics.h"

namespace DictionaryWriter {

namespace {

// A CClassMedians, which may have more fields behind it.
CRecord classMedians(CImage& image, const CClassQualities& qualities)
{
	// Sorts by class number; if a class is listed twice, the later quality holds.
	std::map<std::int32_t, CQuality> medians;
	for (const auto& [semanticClass, quality] : qualities)
		medians[semanticClass->Number] = quality;
	// The table is indexed by class number, so it reaches to the highest one. Classes 1 and 3 give
	// four entries, of which 0 and 2 get a default quality from the subscript below.
	const std::int32_t count = medians.empty() ? 0 : medians.rbegin()->first + 1;
	CRecord table;
	table.Int32(count);
	for (std::int32_t number = 0; number < count; ++number)
		table.Int32(medians[number].Units()).Int32(0);
	return CRecord().Reference(image.Add(table));
}

// A list of references that are found by a short number, ascending.
CRecord keyedReferences(const std::map<std::int32_t, CLabel>& objects, CLabel base)
{
	// The map supplies the ascending order that a search by key needs. The references are made
	// from base, so the caller has to pass the record from which the reader will follow them.
	CRecord list;
	list.Int32(static_cast<std::int32_t>(objects.size()));
	for (const auto& [key, object] : objects)
		list.Int16(key).Int16(0).ReferenceFrom(base, object);
	return list;
}

// Entries by two numbers. The parts of the table are sorted.
template <class TEntry>
using CEntriesByNumbers = std::map<std::int32_t, std::map<std::int32_t, std::vector<const TEntry*>>>;

template <class TEntry>
CEntriesByNumbers<TEntry> group(const std::vector<TEntry>& entries, std::uint16_t TEntry::*first,
                                std::uint16_t TEntry::*second, std::uint16_t TEntry::*third)
{
	// Entries with the numbers (2, 1, 9), (2, 1, 4) and (1, 3, 5) become 1 → 3 → {5} and 2 → 1 →
	// {4, 9}. The groups hold pointers into entries, which must stay unchanged as long as the
	// groups are in use.
	CEntriesByNumbers<TEntry> groups;
	for (const TEntry& entry : entries)
		groups[entry.*first][entry.*second].push_back(&entry);
	for (auto& [firstNumber, inner] : groups) {
		for (auto& [secondNumber, group] : inner)
			std::ranges::sort(group, {}, third);
	}
	return groups;
}

CRecord originalSlots(CImage& image, const CFrequencies::CSurfaceSlot& slot)
{
	// Each language gets a table from the identifier of the original slot to the quality, and the
	// languages themselves become a list sorted by number.
	std::map<std::int32_t, CKeyedTable> languages;
	for (const CFrequencies::COriginalSlot& original : slot.Originals)
		languages[original.Language].Add(original.ToolId, original.Quality.Units());
	std::map<std::int32_t, CLabel> tables;
	for (auto& [language, table] : languages)
		tables[language] = std::move(table).AddTo(image);
	return keyedReferences(tables, {});
}

} // namespace

// A table without data isn't set at all. Words and omitted words share one, so either of them is
// enough to have it written. Classes is not laid down here.
void CFrequencies::Write(CImage& image, CStatistics& statistics) const
{
	if (!Words.empty() || !OmittedWords.empty())
		statistics.Set(TStatisticsTable::LexemeFrequencies, addWords(image));
	if (!Collocations.empty())
		statistics.Set(TStatisticsTable::CollocationFrequencies, addCollocations(image));
	if (!Languages.empty())
		statistics.Set(TStatisticsTable::ClassesOfOtherLanguages, addLanguages(image, statistics.Header()));
	if (!SemanticSlots.empty())
		statistics.Set(TStatisticsTable::ClassPairsBySemanticSlot, addSemanticSlots(image, statistics.Header()));
	if (!Sizes.empty())
		statistics.Set(TStatisticsTable::Graded, addSizes(image));
	if (!SurfaceSlots.empty())
		statistics.Set(TStatisticsTable::GradedBySurfaceSlot, addSurfaceSlots(image));
	if (!Links.empty())
		statistics.Set(TStatisticsTable::PairsOfShortKeys, addLinks(image));
}

CLabel CFrequencies::addWords(CImage& image) const
{
	// A row has no lexeme numbers in it: a quality belongs to the lexeme at the same place in the
	// class. If just the third of three lexemes is counted, the row has three entries and the
	// first two keep the default. The order of Lexemes must therefore be final by now.
	std::map<std::int32_t, std::vector<CQuality>> rows; // parallel to the lexemes of the class
	for (const CWord& word : Words) {
		const std::vector<const CLexemeDescription*>& lexemes = word.Meaning->Lexemes;
		const auto place = std::ranges::find(lexemes, word.Lexeme);
		Verify(place != lexemes.end(), "a word is counted for a meaning that it does not have");
		std::vector<CQuality>& row = rows[word.Meaning->Number];
		// Makes room for all lexemes when the class first turns up; for its later words the size
		// is already right and nothing is lost.
		row.resize(lexemes.size());
		row[place - lexemes.begin()] = word.Quality;
	}
	std::map<std::int32_t, CLabel> classes;
	for (const auto& [number, row] : rows)
		classes[number] = image.Add(QualityList(row));
	// The record has both references even if one of the two sources is empty.
	return image.Add(CRecord().Reference(image.Add(ReferenceArray(classes))).Reference(addOmittedWords(image)));
}

CLabel CFrequencies::addOmittedWords(CImage& image) const
{
	std::map<std::int32_t, CQuality> qualities;
	for (const COmittedWord& word : OmittedWords)
		qualities[word.Lexeme->Number] = word.Quality;
	return image.Add(QualityArray(qualities));
}

CLabel CFrequencies::addCollocations(CImage& image) const
{
	CCompiledMap<CNumberMapEntry> counts;
	// The count becomes a quality, and its units are what is stored.
	for (const auto& [collocation, count] : Collocations)
		counts.Add({collocation, (QualityUnit * count).Units()});
	return std::move(counts).AddTo(image);
}

CLabel CFrequencies::addLanguages(CImage& image, CLabel header) const
{
	std::map<std::int32_t, CLabel> records;
	for (const CLanguage& language : Languages) {
		// Reserved before its contents, because the references to the translations are made from
		// this record.
		const CLabel record = image.Reserve();
		CCompiledMap<CForeignClassEntry> originals;
		for (const COriginal& original : language.Originals) {
			originals.Add({original.ToolId, PackShorts(original.PairBase.Units(), original.OtherShift.Units()),
			               CField::Reference(AddClassTable(image, original.Translations), record)});
		}
		const CLabel medians = language.Classes.empty() ? CLabel() : image.Add(classMedians(image, language.Classes));
		image.Place(record,
		            CRecord().Int32(language.Language).Reference(std::move(originals).AddTo(image)).Reference(medians));
		// The key is the place in Languages, counted from 0, and not the language's number, which
		// stands in the record.
		records[static_cast<std::int32_t>(records.size())] = record;
	}
	return image.Add(ReferenceArray(records, header));
}

CLabel CFrequencies::addSemanticSlots(CImage& image, CLabel header) const
{
	std::map<std::int32_t, CLabel> records;
	for (const CSemanticSlot& slot : SemanticSlots) {
		// The pairs come as a flat list and are looked up by their first class: 5-8, 5-9 and 6-8
		// become 5 → {8, 9} and 6 → {8}. Each of these inner lists gets a class table of its own.
		std::map<std::int32_t, CClassQualities> secondClasses; // by the number of the first class
		for (const CClassPairQualities::CPair& pair : slot.Classes.Pairs)
			secondClasses[pair.First->Number].push_back({pair.Second, pair.Quality});

		const CLabel record = image.Reserve();
		CKeyedTable pairs;
		for (const auto& [first, second] : secondClasses)
			pairs.Add(first, CField::Reference(AddClassTable(image, second), record));
		image.Place(record, CRecord()
		                        .Int32(0)
		                        .Int32(0)
		                        .Int32(0)
		                        .Int32(slot.Quality.Units())
		                        .Reference(std::move(pairs).AddTo(image))
		                        .Reference(AddClassTable(image, slot.Classes.First))
		                        .Reference(AddClassTable(image, slot.Classes.Second)));
		// Here the key is the slot's own number, unlike the languages above. If a slot is listed
		// twice, the later record is the one that is found.
		records[slot.Slot] = record;
	}
	return image.Add(ReferenceArray(records, header));
}

CLabel CFrequencies::addSizes(CImage& image) const
{
	// The lists on both inner levels refer to their parts from the root, so its label is needed
	// before it has contents.
	const CLabel root = image.Reserve();
	std::map<std::int32_t, CLabel> surfaceSlots;
	for (const auto& [surfaceSlot, group] :
	     group(Sizes, &CSizes::SurfaceSlot, &CSizes::Paradigm, &CSizes::SemanticSlot)) {
		// The path is surface slot, paradigm, semantic slot, then the qualities by size. The first
		// two levels are arrays by number, and the third is a list with keys.
		std::map<std::int32_t, CLabel> paradigms;
		for (const auto& [paradigm, entries] : group) {
			std::map<std::int32_t, CLabel> semanticSlots;
			for (const CSizes* sizes : entries)
				semanticSlots[sizes->SemanticSlot] = image.Add(QualityList(sizes->Qualities));
			paradigms[paradigm] = image.Add(keyedReferences(semanticSlots, root));
		}
		surfaceSlots[surfaceSlot] = image.Add(ReferenceArray(paradigms, root));
	}
	// Possible only now that every surface slot has its label.
	image.Place(root, ReferenceArray(surfaceSlots));
	return root;
}

CLabel CFrequencies::addSurfaceSlots(CImage& image) const
{
	// The path here starts with the semantic slot and ends with the surface slot, the reverse of
	// addSizes. The innermost list holds the entries themselves, in ascending order of surface
	// slot thanks to group.
	std::map<std::int32_t, CLabel> semanticSlots;
	for (const auto& [semanticSlot, group] :
	     group(SurfaceSlots, &CSurfaceSlot::SemanticSlot, &CSurfaceSlot::Paradigm, &CSurfaceSlot::SurfaceSlot)) {
		std::map<std::int32_t, CLabel> paradigms;
		for (const auto& [paradigm, entries] : group) {
			CRecord list;
			list.Int32(static_cast<std::int32_t>(entries.size()));
			for (const CSurfaceSlot* slot : entries) {
				list.Int16(slot->SurfaceSlot).Int16(0).Int32(slot->Quality.Units());
				// The originals become a record outside the list, so that all entries of the list
				// have the same length; without originals the reference is empty.
				list.Reference(slot->Originals.empty() ? CLabel() : image.Add(originalSlots(image, *slot)));
			}
			paradigms[paradigm] = image.Add(list);
		}
		semanticSlots[semanticSlot] = image.Add(ReferenceArray(paradigms));
	}
	return image.Add(ReferenceArray(semanticSlots));
}

CLabel CFrequencies::addLinks(CImage& image) const
{
	const CLabel root = image.Reserve();
	std::map<std::int32_t, CLabel> semanticSlots;
	for (const auto& [semanticSlot, group] :
	     group(Links, &CLink::SemanticSlot, &CLink::Paradigm, &CLink::SurfaceSlot)) {
		// The same path as in addSurfaceSlots, but the paradigms form a list with keys instead of
		// an array, with references made from the root. That is why the root is reserved first
		// here too.
		std::map<std::int32_t, CLabel> paradigms;
		for (const auto& [paradigm, entries] : group) {
			// The number of entries goes first, then each link with its surface slot and quality.
			// Links that agree in all three numbers are all kept, since no map merges them at this
			// level.
			CRecord list;
			list.Int32(static_cast<std::int32_t>(entries.size()));
			for (const CLink* link : entries)
				list.Int16(link->SurfaceSlot).Int16(0).Int32(link->Quality.Units());
			paradigms[paradigm] = image.Add(list);
		}
		semanticSlots[semanticSlot] = image.Add(keyedReferences(paradigms, root));
	}
	image.Place(root, ReferenceArray(semanticSlots));
	return root;
}

} // namespace DictionaryWriter
