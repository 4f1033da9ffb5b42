#pragma once

#include "dictionary_writer/Lexemes.h"
#include "dictionary_writer/StatisticsTables.h"

namespace DictionaryWriter {

class CDictionary;

// What texts can be about, a pragmatic class of the dictionary.
struct CTopicDescription {
	std::u16string Name;
	const CTopicDescription* Parent = nullptr;
	bool IsAvailable = true; // to users
	CQuality Frequency = {}; // what words about it make up of any text

	// Found by the writer.
	std::uint16_t Number = 0xFFFF;
};

class CTopics {
public:
	// Topics are described after those above them.
	CTopicDescription& Add(CTopicDescription description);

	// Objects that are more or less frequent in texts about a topic.
	template <class TDescription>
	struct CFrequency {
		const TDescription* Object;
		const CTopicDescription* Topic;
		CQuality Quality;
	};
	std::vector<CFrequency<CClassDescription>> Classes;
	std::vector<CFrequency<CLexemeDescription>> Lexemes;
	// Lexemes by which one sees that a text is about a topic.
	std::vector<CFrequency<CLexemeDescription>> Markers;

	// How frequent lexemes are in any text.
	std::vector<std::pair<const CLexemeDescription*, CQuality>> FrequentLexemes;

	void Write(CDictionary& dictionary) const;

private:
	std::deque<CTopicDescription> topics;

	void writeTopics(CDictionary& dictionary) const;
	CLabel addClassTable(CImage& image, const CClassQualities& frequencies) const;
	CLabel addLexemeTable(CImage& image) const;
	CLabel addTopicFrequencies(CImage& image) const;
	CLabel addMarkedTopics(CImage& image) const;
};

} // namespace DictionaryWriter
