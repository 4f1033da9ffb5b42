#pragma once

#include "lexical/sentences/SentenceBreakModel.h"

class CLexicalSegment;
class CLexicalStructure;
class CSemanticDictionary;
class CSentenceBreakVocabulary;
class CXmlLog;

// Shows a row of words to the dictionary's network for sentence breaks.
class CLongSentenceBreakCnn : public CManaged {
public:
	// Loads the network. An internal error when the dictionary has none.
	CLongSentenceBreakCnn(Zentha::IMathEngine& math, const CSemanticDictionary& dictionary, CXmlLog* log);

	void Serialize(CArchive& archive) { model.Serialize(archive); }

	void ClearElements() { elements.clear(); }
	int GetElementCount() const { return static_cast<int>(elements.size()); }
	void AddPadding(int position, int count);
	// The last word has no next one.
	void AddElement(const CLexicalStructure& structure, const CLexicalSegment& word, const CLexicalSegment* nextWord);

	// The scores of every element that has all its neighbours.
	void Run(CArray<CSentenceBreakScores>& scores) { model.Run(elements, scores); }

private:
	const CSemanticDictionary& dictionary;
	const CSentenceBreakVocabulary& vocabulary;
	CXmlLog* const log;
	CSentenceBreakModel model;
	CArray<CSentenceBreakElement> elements;

	std::int32_t findWordIndex(const CLexicalSegment& word) const;
	std::int32_t findPunctuatorIndex(const CLexicalStructure& structure, int begin, int end) const;
	bool isFullGap(const CLexicalStructure& structure, int begin, int end) const;
	void writeElement(std::u16string_view title, const CSentenceBreakElement& element,
	                  const CLexicalSegment& word) const;
};
