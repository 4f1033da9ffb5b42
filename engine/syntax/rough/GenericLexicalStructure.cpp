/*
 * Copies a lexical graph into arcs that are tied to a dictionary and sorted by likelihood. The
 * constructor first checks that graph and dictionary fit together, then sets the end, adds and
 * sorts the arcs, and copies the omitted commas and the marked ranges. The two queries walk the
 * outgoing arcs of a position and change nothing.
 */
#include "syntax/rough/GenericLexicalStructure.h"

#include "dictionary/SemanticDictionary.h"

#include <tuple>

using SembraEngine::ILexicalGLD;

CGenericLexicalStructure::CGenericLexicalStructure(const ILexicalGLD& graph, const CSemanticDictionary& dictionary)
	: CGLD(graph.GetBegin()), Language(graph.GetLanguage()), Text(graph.GetText())
{
	// Numbers of another kind could fall inside the dictionary's tables and pick wrong objects
	// unnoticed, so this is settled before any arc is made.
	Verify(graph.GetGrammemesType() == SembraEngine::GrammemesType::SemanticDictionaryId,
	       "the lexical graph does not name objects by their numbers in a dictionary");
	Verify(Language == dictionary.GetLanguage(), "the lexical graph is in another language than the dictionary");
	// addArcs takes the limit of its loops and of its range check from GetEnd().
	SetEnd(graph.GetEnd());
	addArcs(graph, dictionary);
	addMarks(graph);
}

void CGenericLexicalStructure::addArcs(const ILexicalGLD& graph, const CSemanticDictionary& dictionary)
{
	int arcCount = 0;
	for (int position = GetBegin(); position < GetEnd(); ++position) {
		for (int i = 0; i < graph.GetSegmentCount(position); ++i) {
			auto arc = std::make_unique<CGenericLexicalArc>(graph.GetSegment(position, i), dictionary, graph);
			Verify(arc->Begin == position && arc->End <= GetEnd(), "a segment reaches out of its graph");
			arc->ArcIndex = arcCount++;
			// The unique_ptr lets go only after AddArc has returned, so the arc is not lost if
			// AddArc throws.
			AddArc(arc.get());
			arc.release();
		}
	}
	// Arcs that end at the last position stay as they came.
	const auto isBefore = [](const CGenericLexicalArc* a, const CGenericLexicalArc* b) {
		// Quality stands with its sides swapped, which puts the highest first, while length and
		// index ascend. Arcs of quality 5, 5 and 3 with lengths 4, 2 and 1 come out as 5 with
		// length 2, 5 with length 4, then 3. The index settles ties, so the order does not depend
		// on the sorting method.
		return std::tuple(b->NGrammQuality, a->End - a->Begin, a->ArcIndex) <
		       std::tuple(a->NGrammQuality, b->End - b->Begin, b->ArcIndex);
	};
	for (int position = GetBegin(); position < GetEnd(); ++position) {
		SortIncoming(position, isBefore);
		SortOutgoing(position, isBefore);
	}
}

void CGenericLexicalStructure::addMarks(const ILexicalGLD& graph)
{
	for (int i = 0; i < graph.GetPossiblyOmittedCommaCount(); ++i) {
		const ILexicalGLD::CPossiblyOmittedComma comma = graph.GetPossiblyOmittedComma(i);
		// If the graph names a position twice, the later quality replaces the earlier one.
		OmittedCommas.insert_or_assign(comma.Position, CQuality(comma.Quality));
	}
	const auto copyRanges = [&graph](int count, ILexicalGLD::CInterval (ILexicalGLD::*get)(int) const) {
		CEngineTextWithFormatting::CRanges ranges;
		for (int i = 0; i < count; ++i) {
			const ILexicalGLD::CInterval interval = (graph.*get)(i);
			ranges.push_back({interval.Begin, interval.End});
		}
		return ranges;
	};
	MarkedForTransliteration = copyRanges(graph.GetFirstIntervalCount(), &ILexicalGLD::GetFirstInterval);
	MarkedToNotTranslate = copyRanges(graph.GetSecondIntervalCount(), &ILexicalGLD::GetSecondInterval);
}

bool CGenericLexicalStructure::HasDictionaryWord(int begin, int end) const
{
	for (int position = begin; position < end; ++position) {
		for (const CGenericLexicalArc* arc : GetOutgoing(position)) {
			// The whole word must fit: between 3 and 7, a word from 5 to 7 counts and one from 5
			// to 9 does not.
			if (arc->End <= end && DictionaryWordTypes.Contains(arc->Type) && !arc->Lexemes.empty())
				return true;
		}
	}
	return false;
}

int CGenericLexicalStructure::SkipSpaces(int position) const
{
	const auto isSpace = [](const CGenericLexicalArc* arc) { return arc->Type == SembraEngine::LWT_Space; };
	// Goes from one space arc to the next, so a run of them is skipped as a whole: arcs 4 to 5 and
	// 5 to 7 lead from 4 to 7. Where no space begins, the position comes back unchanged.
	while (position < GetEnd()) {
		const CArcs& arcs = GetOutgoing(position);
		const auto space = std::ranges::find_if(arcs, isSpace);
		if (space == arcs.end())
			break;
		position = (*space)->End;
	}
	return position;
}
