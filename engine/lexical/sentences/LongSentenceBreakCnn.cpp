/*
 * Turns words into the numbers that the sentence break network reads, and loads that network from
 * the dictionary. Each word becomes one element: the index of the word, features for its
 * grammemes, its capitalization and the index of the punctuation behind it. AddElement appends to
 * one row, so words must come in the order of the text, and AddPadding fills up the row where
 * neighbours are lacking before Run scores it.
 */
#include "lexical/sentences/LongSentenceBreakCnn.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/file/DictionaryMemoryManager.h"
#include "dictionary/statistics/SentenceBreakVocabulary.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/XmlLog.h"
#include "lexical/sentences/CapitalizationDetector.h"
#include "lexical/sentences/SegmentGrammemes.h"

static const CSentenceBreakVocabulary& getBreakVocabulary(const CSemanticDictionary& dictionary)
{
	// Called while the members are initialized, before the model is made, so a dictionary without
	// the network stops the construction there.
	const CSentenceBreakVocabulary* const vocabulary = CSentenceBreakVocabulary::Find(dictionary.Header());
	Verify(vocabulary != nullptr, "the dictionary has no network for sentence breaks");
	return *vocabulary;
}

CLongSentenceBreakCnn::CLongSentenceBreakCnn(Zentha::IMathEngine& math, const CSemanticDictionary& dictionary,
                                             CXmlLog* log)
	: dictionary(dictionary), vocabulary(getBreakVocabulary(dictionary)), log(log), model(math)
{
	// The address of the vocabulary leads to the memory manager that can open the network's
	// section. The section must outlive the archive, which reads from its file.
	const auto section =
		ISenseStore::f_FindMemoryManagerByPtr(&vocabulary)->OpenFileSection(vocabulary.GetNetworkSection());
	CArchive archive(section->File(), TArchiveDirection::Loading);
	Serialize(archive);
}

void CLongSentenceBreakCnn::AddPadding(int position, int count)
{
	// Elements from this position on move back, so positions that a caller remembers behind it
	// change by count.
	elements.insert(elements.begin() + position, count, model.PaddingElement);
}

void CLongSentenceBreakCnn::AddElement(const CLexicalStructure& structure, const CLexicalSegment& word,
                                       const CLexicalSegment* nextWord)
{
	const int gapEnd = nextWord != nullptr ? nextWord->Begin : structure.GetEnd();
	// Starts from the model's defaults, which stand for whatever the vocabulary does not know.
	CSentenceBreakElement element = model.DefaultElement;
	element.Word = findWordIndex(word);
	for (const TGrammeme grammeme : CollectGrammemes(dictionary, structure, word)) {
		const std::uint16_t feature = vocabulary.GetGrammemeFeature(grammeme);
		// Grammemes without a feature are left out, as the network has no input for them.
		if (feature != CSentenceBreakVocabulary::NoFeature)
			element.Grammemes.Add(feature);
	}
	element.Capitalization = static_cast<std::int32_t>(DetectCapitalization(word.Text));
	element.Punctuator = findPunctuatorIndex(structure, word.End, gapEnd);

	// Logged before the element is moved into the row, while its contents are still there.
	if (log != nullptr && log->IsEnabled())
		writeElement(structure.GetText(word.Begin, gapEnd), element, word);
	elements.push_back(std::move(element));
}

// All numbers, all unknown words and the like are one word to the network.
std::int32_t CLongSentenceBreakCnn::findWordIndex(const CLexicalSegment& word) const
{
	// Words with a special lexeme are looked up by their lemma, which names the class, and others
	// by their own text.
	const bool isOfClass = !word.Lemma.empty() && std::ranges::any_of(word.Lexemes, &CLexeme::IsSpecial);
	std::int32_t index = model.DefaultElement.Word;
	vocabulary.FindWordInCharacterTrie(isOfClass ? word.Lemma : word.Text, index);
	return index;
}

std::int32_t CLongSentenceBreakCnn::findPunctuatorIndex(const CLexicalStructure& structure, int begin, int end) const
{
	// The same gap is looked up in two ways. If both give 5, that is the answer at once; if they
	// give 5 and 9, then 9 is taken only for a full gap.
	std::int32_t plain = model.DefaultElement.Punctuator, full = plain;
	vocabulary.FindTextInCharacterTrie(structure.GetText(begin, end), false, plain);
	vocabulary.FindTextInCharacterTrie(structure.GetText(begin, end), true, full);
	// The gap behind the last word is all the rest of the text: its segments are read only where they matter.
	return plain != full && isFullGap(structure, begin, end) ? full : plain;
}

bool CLongSentenceBreakCnn::isFullGap(const CLexicalStructure& structure, int begin, int end) const
{
	// Holds the optional punctuators not yet met. Each segment that lies wholly in the gap strikes
	// out its own: from bits 0110, a segment with 0010 leaves 0100, so the gap is not full until
	// another brings that bit.
	std::uint32_t missing = dictionary.Header().OptionalPunctuators;
	for (int position = begin; position < end; ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->End <= end)
				missing &= ~segment->Punctuators;
		}
	}
	return missing == 0;
}

void CLongSentenceBreakCnn::writeElement(std::u16string_view title, const CSentenceBreakElement& element,
                                         const CLexicalSegment& word) const
{
	CUnicodeString features;
	for (const int feature : element.Grammemes) {
		if (!features.empty())
			features += u", ";
		features += UnicodeStr(feature);
	}
	// Needs a log, which the caller has checked. The node stays open to the end of the method, so
	// the attributes and the word's own entry go into it.
	const CXmlLogNodeScope node(log, true, u"ElementNode", title);
	log->AddIntAttribute(u"Word embedding", element.Word);
	log->AddStringAttribute(u"Grammeme embeddings", features);
	log->AddIntAttribute(u"Capitalization", element.Capitalization);
	log->AddIntAttribute(u"Punctuator embedding", element.Punctuator);
	word.WriteToXmlLog(*log, &dictionary);
}
