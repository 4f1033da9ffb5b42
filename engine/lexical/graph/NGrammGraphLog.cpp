/*
 * Writes to the debug log which paths come to a coordinate, how good they are and which tokens the
 * model sees at their last arc. It reads the tables that FindBestPaths leaves and pairs each
 * incoming arc with the contexts at its begin. A path is named by its index in the common table
 * and linked by its address, so that entries of different coordinates can refer to the same one.
 */
#include "foundation/XmlLog.h"
#include "lexical/graph/NGrammGraph.h"

CUnicodeString GetNGrammKeyText(std::int32_t key, const CNGrammKeyTexts& texts)
{
	// A key without a text gives an empty string, not an error.
	const auto place = texts.find(key);
	return place != texts.end() ? place->second : CUnicodeString();
}

// A path as it comes to a coordinate.
struct CNGrammGraph::CIncomingPath {
	// Points into the arcs of the graph, as Data does into its paths, so an entry must not outlive
	// a change of either.
	const CNGrammArc* Endpoint;
	std::int32_t Previous; // context
	const CPathData* Data;
	std::int64_t PrefixQuality;
	std::int64_t TotalQuality;
};

// The best ones first.
CArray<CNGrammGraph::CIncomingPath> CNGrammGraph::getIncomingPaths(int coord) const
{
	CArray<CIncomingPath> found;
	for (const std::int32_t number : GetIncoming(coord)) {
		const CNGrammArc& arc = arcs[number];
		const CPathData* path = paths.data() + firstPaths[number];
		for (int previous = firstContexts[arc.InitialCoord]; previous < firstContexts[arc.InitialCoord + 1];
		     ++previous) {
			// The way forward has made the same sum and checked it, so it needs no check here.
			const std::int64_t prefix = contexts[previous].PrefixQuality + path->DeltaFromPrevPath.Units();
			const std::int64_t suffix = contexts[path->Context].SuffixQuality;
			// Dead ends are listed too. They keep NoPath itself, which sorts them behind the paths
			// that reach the end.
			found.push_back({&arc, previous, path++, prefix, suffix == NoPath ? NoPath : prefix + suffix});
		}
	}
	// Stable, so that equal paths stay in the order of their arcs and contexts.
	std::ranges::stable_sort(found, std::greater(), &CIncomingPath::TotalQuality);
	return found;
}

// The tokens that the model sees when it rates the last one.
CArray<std::int32_t> CNGrammGraph::getPathElements(const CIncomingPath& path) const
{
	CArray<std::int32_t> elements(keysOf(path.Previous), keysOf(path.Previous) + contextSize);
	if (path.Endpoint->IsRightCompositePart && joinKey != CNGramModel::UnknownToken)
		elements.push_back(joinKey);
	if (path.Endpoint->HasKey)
		elements.push_back(path.Endpoint->Key);
	// With a joiner there may be one token too many: a b, the joiner j and the key k shrink to b j
	// k when contexts have two tokens.
	const int extra = std::max(static_cast<int>(elements.size()) - (contextSize + 1), 0);
	elements.erase(elements.begin(), elements.begin() + extra);
	return elements;
}

void CNGrammGraph::WriteIncomingPaths(CXmlLog& log, int coord, const CNGrammKeyTexts& keyTexts) const
{
	const auto idOf = [&](const CPathData* path) { return UnicodeStr(static_cast<int>(path - paths.data())); };
	const CArray<CIncomingPath> incomingPaths = getIncomingPaths(coord);
	if (incomingPaths.empty())
		return;
	log.OpenNode(u"IncomingPaths");
	for (std::size_t i = 0; i < incomingPaths.size(); ++i) {
		const CIncomingPath& path = incomingPaths[i];
		const CNGrammArc& arc = *path.Endpoint;
		const CArray<std::int32_t> elements = getPathElements(path);
		log.OpenNode(u"IncomingPath", UnicodeStr(static_cast<int>(i)), path.Data);
		log.AddStringAttribute(u"ID", idOf(path.Data));
		// Asked of the model anew. The delta written below also holds the arc's proper quality and
		// the rating of a joiner, so the two may differ.
		const CQuality quality = model != nullptr
		                             ? model->AccumulateNGramQuality(elements, static_cast<int>(elements.size()) - 1)
		                             : CQuality();
		log.AddStringAttribute(u"NGrammQuality", FixedPointToString(switches.Weigh(quality)));
		log.AddNodeLink(u"Endpoint", Format(u"%0 - %1", {UnicodeStr(arc.InitialCoord), UnicodeStr(arc.FinalCoord)}),
		                &arc);
		log.AddStringAttribute(u"PrefixQuality", FixedPoint64ToString(path.PrefixQuality));
		log.AddStringAttribute(u"DeltaFromPrevPath", FixedPointToString(path.Data->DeltaFromPrevPath));
		log.AddStringAttribute(u"TotalQuality", FixedPoint64ToString(path.TotalQuality));
		log.AddStringAttribute(u"PathQuality", FixedPointToString(getPathQuality(path.TotalQuality)));

		log.OpenNode(u"PathElements");
		for (std::size_t k = 0; k < elements.size(); ++k) {
			CUnicodeString name = u"Element" + UnicodeStr(static_cast<int>(k));
			// Unknown tokens get no number; the position alone keeps the names apart.
			if (elements[k] != CNGramModel::UnknownToken)
				name += u"_" + UnicodeStr(elements[k]);
			log.AddStringAttribute(name, GetNGrammKeyText(elements[k], keyTexts));
		}
		log.CloseNode();

		log.OpenNode(u"Prefixes");
		int index = 0;
		// Of the paths that come to the arc's begin, those that lead to the context this path
		// continues. At the first coordinate there are none, and the node stays empty.
		for (const CIncomingPath& prefix : getIncomingPaths(arc.InitialCoord)) {
			if (prefix.Data->Context == path.Previous)
				log.AddNodeLink(UnicodeStr(index++), idOf(prefix.Data), prefix.Data);
		}
		log.CloseNode();
		log.CloseNode();
	}
	log.CloseNode();
}
