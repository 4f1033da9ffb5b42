#pragma once

#include "dictionary/file/ObjectLog.h"
#include "foundation/PositionGraph.h"
#include "lexical/graph/LexicalSegment.h"

// What the debug log says alike about the graph of lexical analysis and about the one that syntax reads.

// "(12:13-17) house <Plural>". The type stands there if there is neither a text nor a grammar value.
CUnicodeString MakeReadingName(const CLexicalReading& reading, std::u16string_view text, std::u16string_view typeName,
                               const CGrammarValueSet& grammarValuesUnion);
// The first attributes of a reading, and all that follows its punctuators.
void WriteReadingPlace(CXmlLog& log, const CLexicalReading& reading, std::u16string_view typeName);
void WriteReadingContents(CXmlLog& log, const CLexicalReading& reading, const CGrammarValueSet& grammarValuesUnion,
                          std::optional<std::u16string_view> grammarValuesTitle = {});

void OpenLexicalStructureNode(CXmlLog& log, const void* structure, std::u16string_view name, std::uint16_t language,
                              bool hasRareSentence);
void WriteOmittedCommas(CXmlLog& log, const CSortedMap<std::int32_t, CQuality>& commas);
void CloseLexicalStructureNode(CXmlLog& log);

// Sentences first, then by begin and end, then by a key that leaves no two equal.
template <class TArc, class TGetKey>
CArray<const TArc*> SortForLog(const CGLD<TArc>& graph, TGetKey getKey)
{
	CArray<const TArc*> arcs;
	for (int position = graph.GetBegin(); position <= graph.GetEnd(); ++position) {
		const auto& outgoing = graph.GetOutgoing(position);
		arcs.insert(arcs.end(), outgoing.begin(), outgoing.end());
	}
	std::ranges::sort(arcs, {}, [&getKey](const TArc* arc) {
		return std::tuple(!arc->IsMainSentence, arc->Begin, arc->End, getKey(*arc));
	});
	return arcs;
}

template <class TArc>
bool HasRareSentence(const CArray<const TArc*>& arcs)
{
	return std::ranges::any_of(arcs, [](const TArc* arc) { return arc->IsMainSentence && arc->IsRare; });
}
