#pragma once

#include "dictionary_writer/Image.h"

namespace DictionaryWriter {

class CStatistics;

// Features by name, each with what it adds to the natural logarithm of the odds. modules/word_break/StoredModel.h lists
// the features of words and of gaps.
using CNamedWeights = std::map<std::u16string, float>;

// Which of the candidate words of a Japanese sentence are its words:
//     Statistics.WordBreak.Word = {{u"Always", 1}, {u"Has1symbols:Yes", -1}, {u"Text:東京", 2}};
class CWordBreakWeights {
public:
	CNamedWeights Word;

	// As it stands in the dictionary, or in a file of its own.
	std::vector<std::byte> StoreModel() const;
	void Write(CImage& image, CStatistics& statistics) const;
};

// Where Japanese words that no dictionary knows begin and end, and what they are:
//     Statistics.PspBorder.InnerGap = {{u"Scripts:Katakana+Katakana", 3}};
//     Statistics.PspBorder.Noun = {{u"Script:Katakana", 2}};
class CPspBorderWeights {
public:
	// Two characters belong to one word if the gap between them weighs more than 0.
	CNamedWeights InnerGap;
	// A word is what weighs most; only one that outweighs None is proposed.
	CNamedWeights Noun;
	CNamedWeights Adjective;
	CNamedWeights Adverb;
	CNamedWeights Verb;
	CNamedWeights None;

	std::vector<std::byte> StoreModel() const;
	void Write(CImage& image, CStatistics& statistics) const;

private:
	std::vector<CNamedWeights> tables() const { return {Noun, Adjective, Adverb, Verb, None, InnerGap}; }
};

} // namespace DictionaryWriter
