#include "dictionary/SemanticDictionary.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// The cores of the live words, by their begins; the longer one first.
static CArray<std::pair<int, int>> collectLiveWordCores(const CGenericConstituentsGraph& graph)
{
	CArray<std::pair<int, int>> cores;
	cores.reserve(graph.Constituents.size());
	for (const CGenericConstituent* const word : graph.Constituents) {
		if (word->IsAlive() && word->HasCore() && !word->IsBracketed())
			cores.emplace_back(word->CoreBegin, word->CoreEnd);
	}
	std::ranges::sort(cores, {}, [](std::pair<int, int> core) { return std::pair(core.first, -core.second); });
	return cores;
}

void CGenericConstituentsGraph::AddEmergencyGaps()
{
	// The positions to which some chain of words and gaps leads from the first one.
	CDynamicBitSet reached;
	reached.Add(0);
	for (const auto& [begin, end] : collectLiveWordCores(*this)) {
		if (!reached.Contains(begin)) {
			// A chain that gets as far without this word needs no gap.
			if (reached.FindLast() >= end)
				continue;
			int from = begin - 1;
			while (!reached.Contains(from))
				--from;
			AddEmergencyGap(from, begin);
			reached.Add(begin);
		}
		reached.Add(end);
	}

	const int last = GetPositionCount() - 1;
	if (!reached.Contains(last))
		AddEmergencyGap(reached.FindLast(), last);
}

void CGenericConstituentsGraph::AddEmergencyGap(int from, int to)
{
	auto* const arc =
		new CGenericLexicalArc(SembraEngine::LWT_Unknown, LogCoords->GetEnd(from), LogCoords->GetBegin(to));
	arc->IsEmergency = true;
	Dictionary.FindLexemesByText(u"#EmergencyGap", arc->Lexemes);
	Verify(!arc->Lexemes.empty(), "the dictionary has no lexeme #EmergencyGap");

	const CGenericLexicalArc* const arcs[] = {arc};
	CModels models;
	CreateModelsForArcs(arcs, {}, models);
	for (CGenericModel* const model : models)
		AddConstituent(*model).InitializeAdded();
}
