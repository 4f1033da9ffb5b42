/*
 * Turns bracketed segments, constructions and state lists into nodes, attributes and links of an
 * XML log. The write functions use the log pointer without a test, so a call has to come through
 * the inline functions of the class, or through DumpSegmentInPass and DumpGraph, which ask IsOn()
 * first. DumpGraph goes over the arcs and hands each to DumpSegmentInPass, which picks the caption
 * and leaves the rest to writeSegment.
 */
#include "lexical/sentences/SentenceFindingLog.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/Lexeme.h"

// Empty when the dictionary finds no lexeme; the name that getDebugName builds then starts with
// the point.
std::u16string_view CSentenceFindingLog::getLexemeName(const CBracketedConstruction& construction)
{
	const CLexeme* lexeme = CSemanticDictionary::Of(&construction).GetLexeme(construction.GetLexeme());
	return lexeme != nullptr ? lexeme->GetLemma() : std::u16string_view();
}

CUnicodeString CSentenceFindingLog::getDebugName(const CBracketedConstruction& construction)
{
	CUnicodeString name = getLexemeName(construction);
	return (name += u'.') += GetDebugInfoOf(&construction).Name();
}

static CUnicodeString getSpan(int begin, int end) { return UnicodeStr(begin) + u" -> " + UnicodeStr(end); }

void CSentenceFindingLog::writeLink(const CBracketedConstruction& construction) const
{
	WriteBracketedConstructionByIndex(*log, construction.GetNumber(), CSemanticDictionary::Of(&construction),
	                                  u"BracketedConstruction");
}

void CSentenceFindingLog::writeStates(const CStateQualityList& states) const
{
	for (const CStateQualityList::CEntry& entry : states)
		WriteNumberSetAttribute(*log, entry.States,
		                        u"Regular expression states, quality = " + FixedPointToString(entry.Quality()));
}

void CSentenceFindingLog::writeLexicalSegment(const CLexicalSegment& segment) const
{
	const CGrammarValueSet values = segment.GetGrammarValuesUnion();
	log->OpenNode(u"Segment", UnicodeStr(segment.Begin) + u"->" + UnicodeStr(segment.End));
	log->AddNodeLink(u"Segment", values.IsNull() ? CUnicodeString() : values.ToString(), &segment);
	log->CloseNode();
}

void CSentenceFindingLog::writeMessage(const CBracketedSegment& segment, std::u16string_view message) const
{
	log->AddNodeLink(getSpan(segment.Begin, segment.End), message, &segment);
}

void CSentenceFindingLog::writeSegment(const CBracketedSegment& segment, TPassMode passMode,
                                       std::u16string_view caption) const
{
	const auto writeFlag = [this](std::u16string_view name, bool value) {
		// A flag that is off is still written, with an empty value, so it differs from one that
		// was left out.
		log->AddStringAttribute(name, value ? u"yes" : u"");
	};
	log->OpenNode(u"Found", caption, &segment);
	log->AddIntAttribute(u"Begin", segment.Begin);
	log->AddIntAttribute(u"End", segment.End);
	if (segment.HasLeftBracket())
		log->AddIntAttribute(u"InternalBegin", segment.InternalBegin);
	if (segment.HasRightBracket())
		log->AddIntAttribute(u"InternalEnd", segment.InternalEnd);
	writeFlag(u"IsEmergency", segment.IsEmergency);
	writeFlag(u"IsMainSentence", segment.IsMainSentence);
	writeFlag(u"CapitalizationPenalty", segment.CapitalizationPenalty);
	log->AddStringAttribute(u"ChildrenQuality", FixedPointToString(segment.ChildrenQuality));
	// Forward, the backward check is still to come, so the flag is written only if it is already
	// set. The later passes write it either way.
	if (passMode != TPassMode::Forward || segment.IsBackwardChecked)
		writeFlag(u"IsBackwardChecked", segment.IsBackwardChecked);
	writeLink(*segment.Construction);
	WriteCapitalizationSetAttribute(*log, segment.Capitalization, u"BracketedConstructionsCapitalization");
	// The final pass writes the quality even if it is impossible; before that, an impossible one
	// is left out.
	if (passMode == TPassMode::Final || segment.BestTreeQuality.IsPossible())
		log->AddStringAttribute(u"BestTreeQuality", FixedPointToString(segment.BestTreeQuality));
	if (passMode == TPassMode::Final || segment.IsReachableSentence)
		writeFlag(u"IsReachableSentence", segment.IsReachableSentence);
	if (!segment.Children.empty()) {
		log->OpenNode(u"Children");
		// Each child gets one linked line and not a node of its own, so the dump of a segment
		// doesn't descend into the whole tree.
		for (const CBracketedSegment::CChild& child : segment.Children)
			writeMessage(*child.Segment,
			             FixedPointToString(child.Quality()) + u" - " + getDebugName(*child.Segment->Construction));
		log->CloseNode();
	}
	log->CloseNode();
}

void CSentenceFindingLog::DumpSegmentInPass(const CBracketedSegment& segment, TPassMode passMode) const
{
	if (!IsOn())
		return;
	// The star marks a segment that has dropped out, and each pass asks for more. One that is
	// possible but not checked backward has no star in Forward and has one in Backward; Final also
	// wants a possible tree quality.
	const bool isOut = !segment.IsPossible() || (passMode != TPassMode::Forward && !segment.IsBackwardChecked) ||
	                   (passMode == TPassMode::Final && !segment.BestTreeQuality.IsPossible());
	writeSegment(segment, passMode, (isOut ? u"* " : u"") + getSpan(segment.Begin, segment.End));
}

void CSentenceFindingLog::DumpGraph(std::u16string_view caption, const CSentenceGraph& graph, TPassMode passMode) const
{
	if (!IsOn())
		return;
	const CXmlLogNodeScope node = OpenNode(caption);
	// Arcs are listed by the position where they begin, so each is dumped once, and the end of the
	// graph needs no visit.
	for (int position = graph.GetBegin(); position < graph.GetEnd(); ++position) {
		for (const CBracketedSegment* segment : graph.GetOutgoing(position))
			DumpSegmentInPass(*segment, passMode);
	}
}
