#pragma once

#include "dictionary/file/ObjectNumbers.h"
#include "dictionary_writer/Image.h"
#include "lexical/sentences/CapitalizationDetector.h"

namespace DictionaryWriter {

class CStatistics;

// Where a sentence that is too long is cut. What the words around a gap show is weighed and summed:
//     SentenceBreaks.Always = {.End = -2};
//     SentenceBreaks.Before(1).Gaps[u"; "] = {.End = 3, .LinkLength = 1};
//     SentenceBreaks.After(1).Words[u"but"] = {.End = 3};
class CSentenceBreakNetwork {
public:
	struct CWeight {
		float End = 0;        // a sentence may end where the sum is above 0
		float LinkLength = 0; // a cut costs most where the sum is 0 or less, and nothing from 1 on
	};
	struct CWord {
		std::map<std::u16string, CWeight> Words; // as they are written, or a class of them: "#Number"
		std::map<TGrammeme, CWeight> Grammemes;
		std::map<TLetterCase, CWeight> Capitals;
		// The text up to the next word. A gap is full when it has all the optional punctuators of the main header.
		std::map<std::u16string, CWeight> Gaps;
		std::map<std::u16string, CWeight> FullGaps;
	};

	CWeight Always;
	// The nearest word is the first; the network sees four on each side.
	CWord& Before(int distance) { return wordAt(1 - distance); }
	CWord& After(int distance) { return wordAt(distance); }

	// The content of the network's section.
	std::vector<std::byte> StoreModel() const;
	void Write(CImage& image, CStatistics& statistics) const;
	// With another model that knows words by the same numbers.
	void Write(CImage& image, CStatistics& statistics, std::vector<std::byte> model) const;

private:
	std::map<int, CWord> rows; // by their places in the network's window

	CWord& wordAt(int offset);
};

} // namespace DictionaryWriter
