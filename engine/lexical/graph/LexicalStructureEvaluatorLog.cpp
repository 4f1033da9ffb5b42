/*
 * Writes the finished graph into the debug log, followed by the omitted commas or the sentences if
 * there was a reading. Arcs and sentences are listed under both coordinates that they touch, first
 * as outgoing and then as incoming. Only the outgoing entry passes the object's address to the
 * log, so that one node represents it. Nothing here changes the results; sorting is done on lists
 * of pointers.
 */
#include "foundation/XmlLog.h"
#include "lexical/graph/LexicalStructureEvaluator.h"

// The debug log names things as its viewer knows them.

static CUnicodeString getSpanText(int begin, int end)
{
	return Format(u"%0 - %1", {UnicodeStr(begin), UnicodeStr(end)});
}

static void addQuality(CXmlLog& log, std::u16string_view name, CQuality quality)
{
	log.AddStringAttribute(name, FixedPointToString(quality));
}

void CLexicalStructureEvaluator::writeToLog() const
{
	// The log is optional and may be switched off, so both are checked before any text is built.
	if (log == nullptr || !log->IsEnabled())
		return;
	log->OpenGenericNode(SearchForOmittedCommas ? u"SearchForOmittedCommas" : u"LexicalStructureEvaluator");
	writeSegments();
	// The same choice as in Evaluate(): a search for commas leaves no sentences to write, even if
	// the text has some.
	if (hasReading && SearchForOmittedCommas)
		writeOmittedCommas();
	else if (hasReading && hasSentences)
		writeSentences();
	log->CloseNode();
}

void CLexicalStructureEvaluator::writeSegments() const
{
	CNGrammKeyTexts keyTexts;
	// Collected once and handed on, because the names are needed for the arcs of all coordinates.
	CNGramVocabulary::CollectTokenNames(calculator.Vocabulary(), keyTexts);
	log->OpenNode(u"Segments");
	// A single coordinate has nothing to lead to, so the node then stays empty.
	for (int coord = 0; coord < coordCount() && coordCount() > 1; ++coord) {
		log->OpenNode(u"LogCoord", UnicodeStr(coord));
		graph.WriteIncomingPaths(*log, coord, keyTexts);
		log->AddIntAttribute(u"BeginTextPos", coords[coord].BeginTextPos);
		log->AddIntAttribute(u"EndTextPos", coords[coord].EndTextPos);

		CArray<const CNGrammArc*> arcs;
		for (const CNGrammArc& arc : graph.GetOutgoing(coord))
			arcs.push_back(&arc);
		writeArcs(u"OutgoingArcs", arcs, keyTexts, TNodes::Linked);
		// The list is used again for the other direction, where the graph gives indices instead of
		// arcs.
		arcs.clear();
		for (const std::int32_t arc : graph.GetIncoming(coord))
			arcs.push_back(&graph.Arcs()[arc]);
		writeArcs(u"IncomingArcs", arcs, keyTexts, TNodes::Plain);
		log->CloseNode();
	}
	log->CloseNode();
}

void CLexicalStructureEvaluator::writeArcs(std::u16string_view name, CArray<const CNGrammArc*>& arcs,
                                           const CNGrammKeyTexts& keyTexts, TNodes nodes) const
{
	// Best arcs first; equal ones stay in the order of the graph. The caller's list is reordered,
	// which does no harm as it is filled anew for each call.
	std::ranges::stable_sort(arcs, std::greater(), &CNGrammArc::TotalQuality);
	log->OpenNode(name);
	for (const CNGrammArc* arc : arcs) {
		// An arc has one of three titles: the text of its key, a mark for a token that n-grams do
		// not know, or a mark for an arc without any key.
		const bool isKnown = arc->HasKey && arc->Key != CNGramModel::UnknownToken;
		// Kept in a variable because the title below is only a view of it.
		const CUnicodeString keyText = isKnown ? GetNGrammKeyText(arc->Key, keyTexts) : CUnicodeString();
		log->OpenNode(u"LexicalSegmentData",
		              isKnown       ? std::u16string_view(keyText)
		              : arc->HasKey ? u"##Unknown##"
		                            : u"##Space##",
		              nodes == TNodes::Linked ? arc : nullptr);
		log->OpenNode(u"Cores");
		// Cores are stored by the coordinate where they begin, so those of other arcs have to be
		// sorted out. The list stays empty for an arc that stands for no segment, such as the way
		// past a border or a comma that was put in.
		for (const CCore& core : getCores(arc->InitialCoord)) {
			if (&graph.Arcs()[core.Arc] == arc)
				log->AddNodeLink(u"Core", getSpanText(core.Segment->Begin, core.Segment->End), core.Segment);
		}
		log->CloseNode();
		if (isKnown)
			log->AddIntAttribute(keyText, arc->Key);
		log->AddIntAttribute(u"InitialCoord", arc->InitialCoord);
		log->AddIntAttribute(u"FinalCoord", arc->FinalCoord);
		addQuality(*log, u"ProperQuality", arc->ProperQuality);
		addQuality(*log, u"TotalQuality", arc->TotalQuality);
		log->CloseNode();
	}
	log->CloseNode();
}

void CLexicalStructureEvaluator::writeSentences() const
{
	log->OpenNode(u"Sentences");
	for (int coord = 0; coord < coordCount(); ++coord) {
		const auto touches = [coord](const CSentenceData& sentence) {
			return sentence.InitialCoord == coord || sentence.FinalCoord == coord;
		};
		// Coordinates where no sentence begins or ends get no node.
		if (std::ranges::none_of(sentences, touches))
			continue;
		log->OpenNode(u"LogCoord", UnicodeStr(coord));
		writeSentences(u"OutgoingArcs", &CSentenceData::InitialCoord, coord, TNodes::Linked);
		writeSentences(u"IncomingArcs", &CSentenceData::FinalCoord, coord, TNodes::Plain);
		log->CloseNode();
	}
	log->CloseNode();
}

// Those that have the coordinate as their begin or end.
void CLexicalStructureEvaluator::writeSentences(std::u16string_view name, int CSentenceData::*place, int coord,
                                                TNodes nodes) const
{
	log->OpenNode(name);
	for (const CSentenceData& sentence : sentences) {
		// The member pointer picks the begin or the end, so that one function serves both
		// directions.
		if (sentence.*place != coord)
			continue;
		const CUnicodeString title = sentence.Core->GetDisplayName();
		// The node is known by the address of the element, so the sentences must not move while
		// they are written.
		log->OpenNode(u"SentenceData", title, nodes == TNodes::Linked ? &sentence : nullptr);
		log->AddNodeLink(u"Core", title, sentence.Core);
		log->AddIntAttribute(u"InitialCoord", sentence.InitialCoord);
		log->AddIntAttribute(u"FinalCoord", sentence.FinalCoord);
		addQuality(*log, u"ProperQuality", sentence.ProperQuality);
		addQuality(*log, u"PrefixQuality", sentence.PrefixQuality);
		addQuality(*log, u"TotalQuality", sentence.TotalQuality);
		log->CloseNode();
	}
	log->CloseNode();
}

void CLexicalStructureEvaluator::writeOmittedCommas() const
{
	log->OpenGenericNode(u"OmittedCommas");
	// The attributes repeat for each comma, a coordinate followed by its position; the pairs can
	// be told apart only by their order.
	for (const std::int32_t coord : omittedCommaCoords) {
		log->AddIntAttribute(u"Coord", coord);
		log->AddIntAttribute(u"TextPos", coords[coord].BeginTextPos);
	}
	log->CloseNode();
}
