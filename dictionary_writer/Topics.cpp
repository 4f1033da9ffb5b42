/*
 * Writes the topics of the dictionary and the statistics that tie them to classes and lexemes. Add
 * numbers the topics by position, and every table here relies on these numbers as indexes or bit
 * positions. Write first stores the topic records, then builds four tables, for classes, lexemes,
 * topic frequencies and marked topics, and joins them in one statistics record. The helpers
 * between them sort scattered entries by object number, so that the tables can be written as dense
 * rows.
 */
#include "dictionary_writer/Topics.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CTopicDescription& CTopics::Add(CTopicDescription description)
{
	// Replaces whatever number the caller has set, since it must equal the index in topics.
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
		// The topic itself is left out, so one without a parent gets an empty list. The chain of
		// parents must end in null for this loop to finish.
		for (const CTopicDescription* above = topic.Parent; above != nullptr; above = above->Parent)
			ancestors.push_back(above->Number);
		// The stored text serves both the record and the naming of the topic below.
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
	// Nested maps sort by object and then by topic. If a pair occurs twice, the later quality
	// wins.
	std::map<std::int32_t, std::map<std::uint16_t, CQuality>> qualities;
	for (const auto& [object, topic, quality] : frequencies)
		qualities[object->Number][topic->Number] = quality;
	std::map<std::int32_t, CLabel> lists;
	for (const auto& [number, topics] : qualities) {
		// The list is a count and then a topic and its quality, 16 bits each, by rising topic
		// number.
		CRecord list;
		list.Int32(static_cast<std::int32_t>(topics.size()));
		for (const auto& [topic, quality] : topics)
			list.Int16(topic).Int16(quality.Units());
		lists[number] = image.Add(list);
	}
	return lists;
}

// A repeated object keeps its last quality.
std::map<std::int32_t, CQuality> byNumber(const auto& qualities)
{
	std::map<std::int32_t, CQuality> found;
	for (const auto& [object, quality] : qualities)
		found[object->Number] = quality;
	return found;
}

template <class TValue>
TValue find(const std::map<std::int32_t, TValue>& values, std::int32_t number)
{
	const auto found = values.find(number);
	// A missing number gives a default value, a null label for lists, so gaps in the numbering
	// still get a row.
	return found != values.end() ? found->second : TValue();
}

// A row for each number up to the last one of which anything is known.
std::int32_t rowCount(const auto&... tables)
{
	// Maps are ordered, so the last key is the greatest. Tables that end at 2 and 5 give 6 rows,
	// and empty ones count as 0.
	return std::max({(tables.empty() ? 0 : tables.rbegin()->first + 1)...});
}

} // namespace

// References in both tables count from their fields.
CLabel CTopics::addClassTable(CImage& image, const CClassQualities& frequencies) const
{
	const auto medians = byNumber(frequencies);
	const auto topicLists = addLists(image, Classes);
	const std::int32_t count = rowCount(medians, topicLists);
	CRecord table;
	table.Int32(count);
	// The row index is the class number itself, so no number may be skipped.
	for (std::int32_t number = 0; number < count; ++number)
		table.Int32(find(medians, number).Units()).BeginEntry().Reference(find(topicLists, number));
	return image.Add(table);
}

CLabel CTopics::addLexemeTable(CImage& image) const
{
	const auto medians = byNumber(FrequentLexemes);
	const auto topicLists = addLists(image, Lexemes);
	const auto markerLists = addLists(image, Markers);
	// All three maps take part, because a lexeme may have markers but no median, or the reverse.
	const std::int32_t count = rowCount(medians, topicLists, markerLists);
	CRecord table;
	table.Int32(count);
	for (std::int32_t number = 0; number < count; ++number) {
		table.Int32(find(medians, number).Units());
		table.BeginEntry().Reference(find(topicLists, number));
		table.BeginEntry().Reference(find(markerLists, number));
	}
	return image.Add(table);
}

CLabel CTopics::addTopicFrequencies(CImage& image) const
{
	std::vector<std::int32_t> frequencies;
	for (const CTopicDescription& topic : topics)
		frequencies.push_back(topic.Frequency.Units());
	return image.Add(ListOf(frequencies));
}

CLabel CTopics::addMarkedTopics(CImage& image) const
{
	// One bit for each topic, rounded up to whole words and sized by the topics, not by the
	// highest marked one. With 40 topics there are 2 words, and topic 33 sets bit 1 of the second.
	std::vector<std::int32_t> words((topics.size() + 31) / 32);
	for (const auto& marker : Markers)
		words[marker.Topic->Number / 32] |= std::int32_t{1} << marker.Topic->Number % 32;
	return image.Add(ListOf(words));
}

void CTopics::Write(CDictionary& dictionary) const
{
	if (!topics.empty())
		writeTopics(dictionary);
	const CClassQualities& frequentClasses = dictionary.Statistics.Frequencies.Classes;
	// Medians of classes or lexemes are worth a table even without topics; the tables by topic are
	// then empty lists.
	if (topics.empty() && frequentClasses.empty() && FrequentLexemes.empty())
		return;
	CImage& image = dictionary.Image;
	CRecord table;
	table.Reference(addClassTable(image, frequentClasses)).Reference(addLexemeTable(image));
	table.Reference(addTopicFrequencies(image)).Reference(addMarkedTopics(image));
	dictionary.Statistics.Set(TStatisticsTable::Topics, image.Add(table));
}

} // namespace DictionaryWriter
