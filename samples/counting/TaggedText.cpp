/*
 * Reads tagged sentences from a stream, one line for a word. ReadSentence puts the text together
 * from the words and notes where they begin and end in it; split cuts lines and lists of tags, and
 * joinPossessiveEnding adjusts a word and the ending after it.
 */
#include "TaggedText.h"

#include "base/Error.h"

static std::vector<std::string> split(const std::string& text, char separator)
{
	std::vector<std::string> parts;
	// An empty text gives one empty part, and a separator at the end gives an empty last one.
	for (std::size_t begin = 0; begin <= text.size();) {
		const std::size_t end = std::min(text.find(separator, begin), text.size());
		parts.push_back(text.substr(begin, end - begin));
		begin = end + 1;
	}
	return parts;
}

// "Anna's" is one word to the engine. What is left of its ending keeps its number, and no text.
static void joinPossessiveEnding(CTaggedWord& noun, CTaggedWord& ending)
{
	if (ending.PartOfSpeech != "PART" || ending.Relation != "case")
		return;
	noun.Tags.push_back("Case=Gen");
	noun.End = std::exchange(ending.Begin, ending.End);
}

bool ReadSentence(std::istream& input, CTaggedSentence& sentence)
{
	sentence = {};
	for (std::string line; std::getline(input, line) && !line.empty();) {
		const std::vector<std::string> fields = split(line, '\t');
		Verify(fields.size() == 7, "a tagged word has seven fields: " + line);
		const int begin = static_cast<int>(sentence.Text.size());
		sentence.Text += UnicodeStr(fields[0]);
		// Measured before a blank is added, so End is where the word itself stops.
		sentence.Words.push_back({begin, static_cast<int>(sentence.Text.size()), UnicodeStr(fields[1]), fields[2],
		                          split(fields[3], '|'), std::stoi(fields[4]), fields[5]});
		if (sentence.Words.size() > 1)
			joinPossessiveEnding(sentence.Words.end()[-2], sentence.Words.back());
		if (fields[6] != "-")
			sentence.Text += u' ';
	}
	return !sentence.Words.empty();
}
