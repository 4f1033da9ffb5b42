/*
 * Collects the labels that all statistics set while they write themselves, and joins them in one
 * header record whose fields follow the places of the tables.
 */
#include "dictionary_writer/Statistics.h"

namespace DictionaryWriter {

int CStatistics::AddFileSection(std::vector<std::byte> content)
{
	fileSections.push_back(std::move(content));
	return static_cast<int>(fileSections.size()) - 1;
}

CLabel CStatistics::AddTo(CImage& image)
{
	// Reserved before the parts are written, since they may take Header() as the base of their
	// references.
	header = image.Reserve();
	Frequencies.Write(image, *this);
	Capitalization.Write(image, *this);
	SpecialLexemeLengths.Write(image, *this);
	NGrams.Write(image, *this);
	SentenceBreaks.Write(image, *this);
	EllipsisNeighbours.Write(image, *this);
	LinkDistances.Write(image, *this);
	Conjunctions.Write(image, *this);
	Slots.Write(image, *this);
	SlotFillings.Write(image, *this);
	SlotCombinations.Write(image, *this);
	LinkClassifier.Write(image, *this);
	ReferentClassifier.Write(image, *this);
	WordBreak.Write(image, *this);
	PspBorder.Write(image, *this);

	if (std::ranges::none_of(tables, [](CLabel table) { return static_cast<bool>(table); }))
		return CLabel();
	CRecord record;
	// Unset places are written too, as empty references, so a table's position remains its number.
	for (const CLabel table : tables)
		record.Reference(table);
	image.Place(header, record);
	return header;
}

} // namespace DictionaryWriter
