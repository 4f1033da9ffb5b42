#pragma once

#include "lexical/graph/LexicalNGrammCalculator.h"
#include "lexical/graph/LexicalStructure.h"
#include "lexical/graph/NGrammGraph.h"
#include "lexical/graph/QualityCalculatorBase.h"

class CTextMarkup;

// Rates every way to read a stretch of text as a sequence of the segments that a lexical structure has for it. The best
// one has the quality 0; any segment has that of the best sequence with it.
//
// Segments become arcs of a graph, one for each token that an n-gram model may take them for. The graph's coordinates
// are the positions where segments meet. Where a sentence may end there are two of them, one for the text on either
// side, and the end of the sentence stands between them. A blank that has no other reading needs no arc: its ends are
// one coordinate.
class CLexicalStructureEvaluator {
public:
	// All of them must live longer. The debug log, if there is one, gets the whole graph.
	CLexicalStructureEvaluator(const CGrammarValueConvertor& convertor, CLexicalStructure& structure,
	                           const CQualityCalculatorBase& qualityCalculator, const CTextMarkup& markup,
	                           CXmlLog* log = nullptr);

	// To be set before the evaluation: the stretch, by default the whole structure …
	int Begin;
	int End;
	// … where sentences end: behind these punctuators and lines, or, if there are none, where main sentences of the
	// structure do …
	std::uint32_t BorderPunctuators = 0;
	// … and whether to look for places where a comma was left out instead of rating segments.
	bool SearchForOmittedCommas = false;

	// Once. False when no sequence of segments covers the stretch: then there are no results.
	bool Evaluate();

	// Gives the segments their qualities. The readings of a word whose readings differ in quality may be split for
	// that. Those that begin at one position are put into the order of their qualities.
	bool ApplyToStructure();
	// The qualities of the segments of some kinds, which are not overlays.
	bool CollectSegmentQualities(CLexicalSegmentKindSet kinds,
	                             CHashMap<const CLexicalSegment*, CQuality>& qualities) const;
	// What the search found: positions, and how sure they are.
	const CSortedMap<std::int32_t, CQuality>& OmittedCommas() const { return omittedCommas; }

private:
	// What a reader going backwards meets first, past blanks and other signs.
	enum class TSign : std::uint8_t { None, Word, Comma };
	struct CPositionCoords {
		int Left = -1;
		int Right = -1;
		TSign SignBefore = TSign::None; // only where commas are looked for

		bool IsBorder() const { return Left != Right; }
	};
	struct CLogCoordData {
		int BeginTextPos;
		int EndTextPos;
		TCapitalizationContext CapitalizationContext = TCapitalizationContext::Plain;
		bool IsOmittedCommaCandidate = false;
		bool IsOmittedCommaEnd = false;
		int FirstCore = 0;
		int CoreCount = 0;
	};
	// An arc may stand for several segments, and a segment may have several arcs.
	struct CCore {
		const CLexicalSegment* Segment;
		int Arc;
	};
	using CCores = std::span<const CCore>;
	struct CKeyQuality {
		std::int32_t Key;
		CQuality Quality;
	};
	// A main sentence among those that the text may be divided into.
	struct CSentenceData {
		const CLexicalSegment* Core;
		int InitialCoord;
		int FinalCoord;
		CQuality ProperQuality;                     // of the readings in it
		CQuality PrefixQuality = ImpossibleQuality; // of the sentences up to its end
		CQuality TotalQuality = ImpossibleQuality;
	};
	// A coordinate between sentences.
	struct CBorder {
		CQuality Quality = ImpossibleQuality;
		bool IsStart = false; // of a sentence, or the end of the text

		void Raise(CQuality quality) { Quality = std::max(Quality, quality); }
	};

	const CGrammarValueConvertor& convertor;
	const CLexicalNGrammCalculator calculator;
	const CSemanticDictionary& dictionary;
	const CQualityCalculatorBase& qualityCalculator;
	CLexicalStructure& structure;
	const CTextMarkup& markup;
	CXmlLog* const log;

	CArray<CPositionCoords> positionCoords; // from Begin to End
	CArray<CLogCoordData> coords;
	CArray<const CLexicalSegment*> overlays;
	CNGrammGraph graph;
	CArray<CCore> cores; // in the order of the coordinates where they begin
	bool hasReading = false;
	bool hasSentences = false;
	CArray<CSentenceData> sentences; // by their ends, the last ones first
	CArray<std::int32_t> omittedCommaCoords;
	CSortedMap<std::int32_t, CQuality> omittedCommas;
	CNGrammKeys keys;                          // of the word that is looked at
	CShortArray<CKeyQuality, 16> keyQualities; // of that word, ascending by key

	int coordCount() const { return static_cast<int>(coords.size()); }
	const CPositionCoords& coordsOf(int position) const { return positionCoords[position - Begin]; }
	CCores getCores(int coord) const { return CCores(cores).subspan(coords[coord].FirstCore, coords[coord].CoreCount); }
	// Segments that lie in the stretch.
	template <class TAction>
	void forEachOutgoing(int position, TAction action) const
	{
		for (CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->End <= End)
				action(*segment);
		}
	}
	template <class TAction>
	void forEachIncoming(int position, TAction action) const
	{
		for (const CLexicalSegment* segment : structure.GetIncoming(position)) {
			if (segment->Begin >= Begin)
				action(*segment);
		}
	}

	// Coordinates.
	void makeCoords();
	bool readIncoming(int position);
	bool isBorderSegment(const CLexicalSegment& segment) const;
	int findBlankEnd(int position) const;
	bool isOmittedCommaCandidate(int position);
	TSign findSignBefore(int position) const;
	void setCapitalizationContexts();
	void raiseContext(int firstCoord, int endCoord, TCapitalizationContext context);

	// The graph.
	void makeArcs();
	void addBorder(int position, bool isInsideSentence);
	void addSegment(const CLexicalSegment& segment);
	void addWord(const CLexicalSegment& segment);
	void addLexeme(const CLexicalSegment& segment, const CLexeme& lexeme);
	void raiseKeyQuality(std::int32_t key, CQuality quality);
	bool addPunctuator(const CLexicalSegment& segment);
	void addSeparator(const CLexicalSegment& segment);
	CNGrammArc arcOf(const CLexicalSegment& segment) const;
	void addOrMergeArc(const CNGrammArc& arc, const CLexicalSegment& segment);
	std::int32_t getCommaKey() const;
	CQuality getOverlayQuality(const CLexicalSegment& segment) const;

	// Larger stretches.
	CQuality getStretchQuality(int begin, int end) const;
	CQuality getSegmentStretchQuality(const CLexicalSegment& segment) const;
	void divideIntoSentences();
	void collectSentences(CArray<CBorder>& borders);
	void rateSentencesForward(CArray<CBorder>& borders);
	void rateSentencesBackward(CArray<CBorder>& borders);
	void findOmittedCommas();

	// Results.
	template <class TFolded, class TStarting>
	void forEachRatedSegment(TFolded folded, TStarting starting) const;
	CQuality getBestArcQuality(const CLexicalSegment& segment, CCores outgoing) const;
	CQuality getSentenceQuality(const CLexicalSegment& segment) const;
	void applyToSegment(CLexicalSegment& segment, CCores outgoing) const;
	void applyToReadings(CLexicalSegment& segment, CCores outgoing) const;

	// The debug log.
	enum class TNodes { Plain, Linked };
	void writeToLog() const;
	void writeSegments() const;
	void writeArcs(std::u16string_view name, CArray<const CNGrammArc*>& arcs, const CNGrammKeyTexts& keyTexts,
	               TNodes nodes) const;
	void writeSentences() const;
	void writeSentences(std::u16string_view name, int CSentenceData::*place, int coord, TNodes nodes) const;
	void writeOmittedCommas() const;
};
