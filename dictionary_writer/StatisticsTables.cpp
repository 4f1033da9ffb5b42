/*
 * Builds the small records that the statistics share: sorted class tables, lists and arrays of
 * qualities, arrays of references, and tables of class pairs. Functions that return a CRecord
 * leave adding it to the caller, while those that take the image add objects themselves.
 */
#include "dictionary_writer/StatisticsTables.h"

namespace DictionaryWriter {

CRecord SortedClassTable(CClassQualities qualities)
{
	// Sorts the function's own copy, so the caller's order is untouched.
	std::ranges::sort(qualities, {}, [](const CClassQuality& entry) { return entry.Class->Number; });
	CRecord table;
	table.Int32(static_cast<std::int32_t>(qualities.size()));
	// Quality and class number share 12 + 20 = 32 bits, so a class number must stay below 1048576.
	for (const auto& [semanticClass, quality] : qualities)
		table.SignedBits(12, quality.Units()).Bits(20, static_cast<std::uint32_t>(semanticClass->Number));
	return table;
}

CLabel AddClassTable(CImage& image, const CClassQualities& qualities)
{
	return qualities.empty() ? CLabel() : image.Add(SortedClassTable(qualities));
}

CRecord QualityList(std::span<const CQuality> qualities)
{
	CRecord list;
	list.Int32(static_cast<std::int32_t>(qualities.size()));
	for (const CQuality quality : qualities)
		list.Int32(quality.Units());
	return list;
}

CRecord QualityArray(const std::map<std::int32_t, CQuality>& qualities)
{
	// Keys must not be negative. Keys 1 and 4 give five entries, of which 0, 2 and 3 keep the
	// default quality.
	std::vector<CQuality> list(qualities.empty() ? 0 : qualities.rbegin()->first + 1);
	for (const auto& [number, quality] : qualities)
		list.at(number) = quality;
	return QualityList(list);
}

CRecord ReferenceArray(const std::map<std::int32_t, CLabel>& objects, CLabel base)
{
	const std::int32_t count = objects.empty() ? 0 : objects.rbegin()->first + 1;
	CRecord array;
	array.Int32(count);
	// Goes through numbers and not map entries, so that a gap gets an empty reference and later
	// objects keep their index.
	for (std::int32_t number = 0; number < count; ++number) {
		const auto object = objects.find(number);
		array.ReferenceFrom(base, object != objects.end() ? object->second : CLabel());
	}
	return array;
}

std::array<CField, 3> AddClassPairTable(CImage& image, const CClassPairQualities& qualities)
{
	// Pairs (A, X), (B, X) and (A, Y) become two rows: X with a table of A and B, and Y with a
	// table of A.
	std::map<std::int32_t, CClassQualities> firstClasses; // by the number of the second class
	for (const CClassPairQualities::CPair& pair : qualities.Pairs)
		firstClasses[pair.Second->Number].push_back({pair.First, pair.Quality});

	const CLabel table = image.Reserve();
	CCompiledMap<CNumberMapEntry> pairs;
	for (const auto& [second, first] : firstClasses)
		pairs.Add({second, CField::Reference(AddClassTable(image, first), table)});
	// Begin puts the base at the first field, and the other two are counted from it as well, so
	// this field must be written where the table starts.
	return {CField::Reference(AddClassTable(image, qualities.First), table).Begin(table),
	        CField::Reference(AddClassTable(image, qualities.Second), table),
	        CField::Reference(std::move(pairs).AddTo(image), table)};
}

} // namespace DictionaryWriter
