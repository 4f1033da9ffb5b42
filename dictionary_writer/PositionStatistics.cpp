/*
 * Writes three kinds of statistics about positions into the image of a dictionary: neighbours of
 * an ellipsis, distances of links and counts of conjunctions. Each Write builds its records from
 * the innermost outwards, since a record refers to others by their labels, and then enters the
 * outermost in the table of statistics. Where there is nothing to tell, the table gets no entry.
 */
#include "dictionary_writer/PositionStatistics.h"

#include "dictionary/file/MapEntries.h"
#include "dictionary_writer/Statistics.h"

namespace DictionaryWriter {

namespace {

// The lexemes are taken by value, so sorting leaves the statistics as they were. An entry is one
// word: 20 bits for the number, which must be below 1048576, and 12 for the quality, from -2048 to
// 2047.
CLabel addLexemes(CImage& image, std::vector<CEllipsisNeighbours::CLexeme> lexemes)
{
	std::ranges::sort(lexemes, {}, &CEllipsisNeighbours::CLexeme::Number);
	CRecord list;
	list.Int32(static_cast<std::int32_t>(lexemes.size()));
	for (const CEllipsisNeighbours::CLexeme& lexeme : lexemes)
		list.Bits(20, static_cast<std::uint32_t>(lexeme.Number)).SignedBits(12, lexeme.Quality.Units());
	return image.Add(list);
}

CLabel addPlace(CImage& image, std::vector<CEllipsisNeighbours::CPunctuation> punctuation)
{
	std::ranges::sort(punctuation, {}, &CEllipsisNeighbours::CPunctuation::Punctuator);
	CRecord place;
	place.Int32(static_cast<std::int32_t>(punctuation.size()));
	for (const CEllipsisNeighbours::CPunctuation& entry : punctuation) {
		place.BeginEntry().Int16(entry.Punctuator).Int16(entry.Quality.Units());
		place.Reference(entry.Lexemes.empty() ? CLabel() : addLexemes(image, entry.Lexemes));
	}
	return image.Add(place);
}

} // namespace

void CEllipsisNeighbours::Write(CImage& image, CStatistics& statistics) const
{
	if (Representatives.empty())
		return;
	std::map<int, std::map<int, CLabel>> places; // by left and by right token
	std::set<std::int32_t> lexemes;
	for (const CPlace& place : Places) {
		// If a pair of tokens is described twice, the later place counts.
		places[place.Left][place.Right] = addPlace(image, place.Punctuation);
		for (const CPunctuation& punctuation : place.Punctuation) {
			for (const CLexeme& lexeme : punctuation.Lexemes)
				lexemes.insert(lexeme.Number);
		}
	}

	CRecord leftNeighbours;
	leftNeighbours.Int32(static_cast<std::int32_t>(Representatives.size()));
	for (std::size_t token = 0; token < Representatives.size(); ++token) {
		CRecord rightNeighbours;
		// The brackets create an empty map for a token without places, which then gets an entry
		// with an empty reference. So the entries stay in step with the token numbers.
		const std::map<int, CLabel>& rightPlaces = places[static_cast<int>(token)];
		rightNeighbours.Int32(static_cast<std::int32_t>(rightPlaces.size()));
		for (const auto& [right, place] : rightPlaces)
			rightNeighbours.BeginEntry().Int32(right).Reference(place);
		leftNeighbours.BeginEntry().Int32(Representatives[token]);
		leftNeighbours.Reference(rightPlaces.empty() ? CLabel() : image.Add(rightNeighbours));
	}

	// A set has collected these, so each lexeme is listed once and in ascending order, however
	// many places name it.
	const std::vector<std::int32_t> lexemeList(lexemes.begin(), lexemes.end());
	CRecord root;
	root.Int32(Default.Units()).Reference(image.Add(leftNeighbours)).Reference(image.Add(ListOf(lexemeList)));
	root.Reference(image.Add(CRecord().Int32(1).Bits(32, Punctuators)));
	statistics.Set(TStatisticsTable::EllipsisNeighbours, image.Add(root));
}

static CLabel addLengths(CImage& image, const std::vector<CLinkDistances::CLength>& lengths)
{
	if (lengths.empty())
		return CLabel();
	CRecord list;
	list.Int32(static_cast<std::int32_t>(lengths.size()));
	for (const CLinkDistances::CLength& length : lengths) {
		list.Int32(length.Quality.Units());
		list.Reference(length.Distances.empty() ? CLabel() : image.Add(QualityList(length.Distances)));
	}
	return image.Add(list);
}

void CLinkDistances::Write(CImage& image, CStatistics& statistics) const
{
	if (Links.empty() && LastBucket == 0)
		return;
	// The root is reserved first because the references in the fields of the map are made with its
	// label; its contents follow when the map is done.
	const CLabel root = image.Reserve();
	CCompiledMap<CLinkEntry> map;
	for (const CLink& link : Links) {
		std::vector<CField> fields(sizeof(CLinkEntry) / 4, 0);
		fields[0] = link.SurfaceSlot;
		fields[1] = link.OrderTemplate;
		for (const CSide& side : link.Sides) {
			// The three properties of a side form a number from 0 to 7. An elliptic parent with a
			// present child on its right gives 4 + 0 + 1 = 5, so its quality goes to field 12 and
			// its lengths to field 13. Sides that aren't described keep their zeros.
			const int place = 4 * side.IsParentElliptic + 2 * side.IsChildElliptic + side.IsRight;
			fields[2 + 2 * place] = side.Quality.Units();
			fields[3 + 2 * place] = CField::Reference(addLengths(image, side.Lengths), root);
		}
		map.Add(fields);
	}
	image.Place(root, CRecord()
	                      .Reference(std::move(map).AddTo(image))
	                      .Int32(FarthestQuality.Units())
	                      .Int32(LastBucket)
	                      .Int32(LinkQuality.Units())
	                      .Int32(LengthQuality.Units())
	                      .Int32(LastBucketOfKnown)
	                      .Int32(LengthQualityOfKnown.Units()));
	statistics.Set(TStatisticsTable::LinkDistances, root);
}

void CConjunctionCounts::Write(CImage& image, CStatistics& statistics) const
{
	if (!Rules.empty())
		statistics.Set(TStatisticsTable::ConjunctionRules, image.Add(QualityArray(Rules)));
	std::map<std::int32_t, CLabel> rows;
	// A rule has a block of Combinations rows, and the index of the coreless conjuncts chooses the
	// one within it: index 2 of rule 3 is row 3 * Combinations + 2.
	for (const CDistances& row : Distances)
		rows[CCorelessConjuncts::Combinations * row.Rule + row.Coreless.Index()] =
			image.Add(QualityList(row.Qualities));
	if (!rows.empty())
		statistics.Set(TStatisticsTable::ConjunctDistances, image.Add(ReferenceArray(rows)));
}

} // namespace DictionaryWriter
