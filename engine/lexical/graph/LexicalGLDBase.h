/*
 * Holds the state that lexical graphs share and answers the questions that need only this state or
 * a walk through the segments. Derived classes supply the segments and fill the protected members.
 * Positions in the graph run from begin up to, but not including, end.
 */
#pragma once

#include "sembra/LexicalGraph.h"

// What all lexical graphs have in common: a stretch of text with marks, and ways through the segments, whoever keeps
// them.
class CLexicalGLDBase : public SembraEngine::ILexicalGLD {
public:
	// The view points into the graph's own text, so it must not be used after that text changes.
	std::u16string_view GetText() const final { return text; }
	int GetBegin() const final { return begin; }
	int GetEnd() const final { return end; }
	bool IsTruncated() const final { return isTruncated; }

	int FindConvergencePosition(int position) const final;
	bool FindNextMainSentence(int from, int& sentenceBegin, int& sentenceEnd) const final;
	// Unlike the other walks, this one may be replaced by a derived class.
	int SkipSpaces(int position) const override;

	int GetPossiblyOmittedCommaCount() const final { return static_cast<int>(possiblyOmittedCommas.size()); }
	CPossiblyOmittedComma GetPossiblyOmittedComma(int index) const final { return at(possiblyOmittedCommas, index); }
	int GetFirstIntervalCount() const final { return static_cast<int>(markedForTransliteration.size()); }
	CInterval GetFirstInterval(int index) const final { return at(markedForTransliteration, index); }
	int GetSecondIntervalCount() const final { return static_cast<int>(markedToNotTranslate.size()); }
	CInterval GetSecondInterval(int index) const final { return at(markedToNotTranslate, index); }

protected:
	// Both ends are -1 while there is no stretch; then no position is covered and verifyStretch
	// fails for every pair.
	int begin = -1;
	int end = -1;
	CUnicodeString text;
	bool isTruncated = false;
	CArray<CPossiblyOmittedComma> possiblyOmittedCommas;
	CArray<CInterval> markedForTransliteration;
	CArray<CInterval> markedToNotTranslate;

	bool covers(int position) const { return begin <= position && position < end; }
	// For questions about a stretch that has text.
	void verifyStretch(int from, int to) const
	{
		Verify(begin <= from && from < to && to <= end, "a stretch that the graph does not have");
	}

	void clearStretch();
	// Also checks the two ends, and accepts those of a cleared graph.
	void serializeRange(CArchive& archive);
	void serializeMarks(CArchive& archive); // after the text
	void writeMarksToXml(CXmlLog& log) const;

private:
	template <class T>
	static const T& at(const CArray<T>& elements, int index)
	{
		// A negative index is rejected too, before it can reach the array.
		Verify(index >= 0 && index < static_cast<int>(elements.size()), "the graph has no such element");
		return elements[index];
	}
};
