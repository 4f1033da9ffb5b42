#include "dictionary_writer/Topics.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CTopicDescription& CTopics::Add(CTopicDescription description)
{
	description.Number = static_cast<std::uint16_t>(topics.size());
	return topics.emplace_back(std::move(description));
}

void CTopics::writeTopics(CDictionary& dictionary) const
{
	CImage& image = dictionary.Image;
	std::vector<CLabel> records;
	CToolIds toolIds;
	for (const CTopicDescription& topic : topics) {
		std::vector<std::uint16_t> ancestors; // nearest first
		for (const CTopicDescription* above = topic.Parent; above != nullptr; above = above->Parent)
			ancestors.push_back(above->Number);
		const CLabel name = image.AddText(topic.Name);
		CRecord record;
		record.Int16(topic.Number).Bits(8, topic.IsAvailable).Bits(8, 0);
		record.Reference(dictionary.List(ancestors), 16).Reference(name, 16);
		records.push_back(image.Add(record));
		toolIds.Add(dictionary.Name(TDictionaryObjectType::PragmaticClass, records.back(), topic.Name, name),
		            topic.Number);
	}
	dictionary.Set(&CMainHeader::PragmaticClasses, image.Add(ListOf(records)));
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::PragmaticClassesByTarvikId,
	                      &CMainHeader::PragmaticClassTarvikIds);
}

namespace {

// The lists of topics of each object that has one, by its number.
std::map<std::int32_t, CLabel> addLists(CImage& image, const auto& frequencies)
{
	std::map<std::int32_t, std::map<std::uint16_t, CQuality>> qualities;
	for (const auto& [object, topic, quality] : frequencies)
		qualities[object->Number][topic->Number] = quality;
	std::map<std::int32_t, CLabel> lists;
	for (const auto& [number, topics] : qualities) {
		CRecord list;
		list.Int32(static_cast<std::int32_t>(topics.size()));
		for (const auto& [topic, quality] : topics)
			list.Int16(topic).Int16(quality.Units());
		lists[number] = image.Add(list);
	}
	return lists;
}

CLabel find(const std::map<std::int32_t, CLabel>& lists, std::int32_t number)
{
	const auto found = lists.find(number);
	return found != lists.end() ? found->second : CLabel();
}

std::int32_t rowCount(const auto&... tables) { return std::max({tables.empty() ? 0 : tables.rbegin()->first + 1 ...}); }

} // namespace

CLabel CTopics::addMarkedTopics(CImage& image) const
{
	std::vector<std::int32_t> words((topics.size() + 31) / 32);
	for (const auto& marker : Markers)
		words[marker.Topic->Number / 32] |= std::int32_t{1} << marker.Topic->Number % 32;
	return image.Add(ListOf(words));
}

// A table has a row for each number up to the last one that it knows anything of. References count from their fields.
void CTopics::Write(CDictionary& dictionary) const
{
	if (!topics.empty())
		writeTopics(dictionary);
	const CClassQualities& frequentClasses = dictionary.Statistics.Frequencies.Classes;
	if (frequentClasses.empty() && Classes.empty() && Lexemes.empty() && Markers.empty())
		return;

	CImage& image = dictionary.Image;
	std::map<std::int32_t, CQuality> medians;
	for (const auto& [semanticClass, quality] : frequentClasses)
		medians[semanticClass->Number] = quality;
	const auto classTopics = addLists(image, Classes);
	CRecord classTable;
	const std::int32_t classCount = rowCount(medians, classTopics);
	classTable.Int32(classCount);
	for (std::int32_t number = 0; number < classCount; ++number)
		classTable.Int32(medians[number].Units()).BeginEntry().Reference(find(classTopics, number));

	const auto lexemeTopics = addLists(image, Lexemes);
	const auto lexemeMarkers = addLists(image, Markers);
	CRecord lexemeTable;
	const std::int32_t lexemeCount = rowCount(lexemeTopics, lexemeMarkers);
	lexemeTable.Int32(lexemeCount);
	for (std::int32_t number = 0; number < lexemeCount; ++number) {
		lexemeTable.Int32(0);
		lexemeTable.BeginEntry().Reference(find(lexemeTopics, number));
		lexemeTable.BeginEntry().Reference(find(lexemeMarkers, number));
	}

	CRecord table;
	table.Reference(image.Add(classTable)).Reference(image.Add(lexemeTable)).Int32(0);
	dictionary.Statistics.Set(TStatisticsTable::Topics, image.Add(table.Reference(addMarkedTopics(image))));
}

} // namespace DictionaryWriter
