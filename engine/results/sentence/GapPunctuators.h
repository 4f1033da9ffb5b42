#pragma once

#include "foundation/PositionGraph.h"
#include "lexical/graph/SegmentKinds.h"
#include "sembra/SemanticSentence.h"

// Whatever any reading of the text has between two positions of its graph. For a sentence that owns the gap this needs
// a CSentenceHeapScope.
template <class TArc>
void AddPunctuators(SembraEngine::CSemanticLogCoord& gap, const CGLD<TArc>& graph, int begin, int end,
                    SembraEngine::TLexicalWordType (*getType)(const TArc&))
{
	for (int position = begin; position < end; ++position) {
		for (const TArc* const arc : graph.GetOutgoing(position)) {
			if (arc->End > end || !PunctuatorSegmentTypes.Contains(getType(*arc)))
				continue;
			for (std::uint32_t rest = arc->Punctuators; rest != 0; rest &= rest - 1)
				gap.Punctuators.push_back({std::countr_zero(rest), arc->Begin - begin, arc->End - begin});
		}
	}
}
