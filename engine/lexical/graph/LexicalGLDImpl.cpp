/*
 * Copies the segments that begin in a stretch of a lexical structure into a graph for hosts, then
 * answers questions about that graph, moves it and logs it. Building sets the options and the
 * clamped stretch first, because the choice of segment classes, the index and the clipping of
 * marks read them. Segments stand in one array by their begins, and firstSegments maps a position,
 * counted from begin, to its run there, so moving the graph leaves the index valid.
 */
#include "lexical/graph/LexicalGLDImpl.h"

#include "base/ObjectRegistry.h"
#include "foundation/XmlLog.h"
#include "lexical/graph/LexicalStructure.h"
#include "modules/letters/Letters.h"

using SembraEngine::GrammemesType;
using enum SembraEngine::TLexicalWordType;

static const CClassRegistration<CLexicalGLDImpl> registration(u"Sembra.Engine.LexicalGLD");

// --- Building

CPtr<CLexicalGLDImpl> CLexicalGLDImpl::BuildFromLexicalStructure(const CLexicalGLDBuildParams& params, int begin,
                                                                 int end, CLexicalWordTypeSet types)
{
	// GetGrammemesType looks at hasDictionary first, so a graph with dictionary ids but no
	// dictionary would pass for one with Morphology.
	Verify(params.Dictionary != nullptr || !params.UseDictionaryIds, "numbers of a dictionary without a dictionary");
	const CMemoryManagerSwitcher defaultManager;
	const CLexicalStructure& structure = params.Structure;
	const auto graph = MakeObject<CLexicalGLDImpl>();
	graph->hasDictionary = params.Dictionary != nullptr;
	graph->usesDictionaryIds = params.UseDictionaryIds;
	graph->hasGrammemes = params.ExportGrammemes;
	graph->language = structure.Language;
	// The end is clamped against the new begin, so the length is never negative. In a structure
	// from 10 to 50, a request for 5 to 60 gives 10 to 50, and 30 to 20 gives the empty stretch 30
	// to 30.
	graph->begin = std::clamp(begin, structure.GetBegin(), structure.GetEnd());
	graph->end = std::clamp(end, graph->begin, structure.GetEnd());
	graph->text = structure.GetText(graph->begin, graph->end);
	graph->addSegments(params, types);
	graph->addMarks(structure);
	return graph;
}

void CLexicalGLDImpl::addSegments(const CLexicalGLDBuildParams& params, CLexicalWordTypeSet types)
{
	constexpr std::size_t bytesPerCharacter = 64, maxBlockSize = 1 << 24;
	// 100 characters ask for 6400 bytes, and the limit is reached at 262144 characters. The member
	// is declared ahead of segments and firstSegments, so it is destroyed after them, as memory
	// taken from it requires.
	segmentMemory = std::make_unique<CStackManager>(std::min((end - begin) * bytesPerCharacter, maxBlockSize));
	const CMemoryManagerSwitcher ownMemory(segmentMemory.get());
	segments.reserve((end - begin) / 2);
	firstSegments.reserve(end - begin + 1);
	// Each position then adds the number of segments so far, even if it gave none, so its run lies
	// between its own entry and the next. With begin 10, end 13, two segments at 10 and one at 12,
	// the index is 0, 2, 2, 3.
	firstSegments.push_back(0);
	for (int position = begin; position < end; ++position) {
		params.Structure.PrefetchAhead(position);
		for (const CLexicalSegment* const segment : params.Structure.GetOutgoing(position)) {
			const TLexicalWordType type = segment->GetPublicType();
			if (types.Contains(type)) {
				segments.emplace_back(createSegment(type))->InitFromLexicalSegment(*segment, params);
				isTruncated |= segment->End > end;
			}
		}
		firstSegments.push_back(static_cast<std::int32_t>(segments.size()));
	}
}

void CLexicalGLDImpl::addMarks(const CLexicalStructure& structure)
{
	for (const auto& [position, quality] : structure.OmittedCommas) {
		if (covers(position))
			possiblyOmittedCommas.push_back({position, quality.Units()});
	}
	// Ranges in the structure count from its begin, intervals here from the begin of the graph. If
	// these are 100 and 110 and the graph has 20 characters, the range 5 to 15 is clipped to 10 to
	// 15 and stored as 0 to 5. MovePositions therefore shifts the commas but not the intervals.
	const int offset = begin - structure.GetBegin();
	const auto addIntervals = [&](const CEngineTextWithFormatting::CRanges& ranges, CArray<CInterval>& intervals) {
		CEngineTextWithFormatting::CRanges clipped;
		ClipRanges(ranges, offset, offset + GetLength(), clipped);
		for (const auto& range : clipped)
			intervals.push_back({range.Begin - offset, range.End - offset});
	};
	addIntervals(structure.AnalysedText.MarkedForTransliteration, markedForTransliteration);
	addIntervals(structure.AnalysedText.MarkedToNotTranslate, markedToNotTranslate);
}

CLexicalGLDImpl::CSegmentPtr CLexicalGLDImpl::createSegment(TLexicalWordType type) const
{
	// Loading creates its segments here too, so the same type and settings must go on giving the
	// class that wrote the stored data.
	const bool isWord = !PunctuatorSegmentTypes.Contains(type) && type != LWT_BracketedOrUnknown;
	if (isWord) {
		if (hasDictionary)
			return std::make_unique<CSemanticLexicalSegmentImpl>(type);
		if (hasGrammemes)
			return std::make_unique<CMorphologicalSegmentImpl>(type);
		return std::make_unique<CBasicWordSegmentImpl>(type);
	}
	if (hasDictionary && type == LWT_Punctuator)
		return std::make_unique<CPunctuatorLexicalSegmentImpl>(type);
	if (hasDictionary && type == LWT_BracketedOrUnknown)
		return std::make_unique<CBracketedConstructionsLexicalSegmentImpl>(type);
	return std::make_unique<CBasicLexicalSegmentImpl>(type);
}

bool CLexicalGLDImpl::reachesOverEnd() const
{
	return std::ranges::any_of(segments, [this](const CSegmentPtr& segment) { return segment->GetEnd() > end; });
}

// --- Questions

const ILexicalSegment& CLexicalGLDImpl::GetSegment(int position, int index) const
{
	// GetSegmentCount answers 0 for a position outside the graph, so this check also guards the
	// index lookup below.
	Verify(index >= 0 && index < GetSegmentCount(position), "no such segment begins there");
	return *segments[firstSegments[position - begin] + index];
}

GrammemesType CLexicalGLDImpl::GetGrammemesType() const
{
	// hasGrammemes has no part in this answer; the log and the archive put None in its place
	// themselves.
	if (!hasDictionary)
		return GrammemesType::Morphology;
	return usesDictionaryIds ? GrammemesType::SemanticDictionaryId : GrammemesType::SemanticTarvikId;
}

bool CLexicalGLDImpl::isWord(const ILexicalSegment& segment) const
{
	if (segment.GetType() != LWT_Normal && segment.GetType() != LWT_Grammar)
		return false;
	if (segment.GetLexemeCount() > 0)
		return true;
	// With a dictionary, a segment without lexemes is no word. Without one the letters decide, and
	// spaces are let through so that a segment of several words can pass.
	if (hasDictionary)
		return false;
	const std::u16string_view word =
		!segment.GetText().empty() ? segment.GetText() : GetSubText(segment.GetBegin(), segment.GetEnd());
	const CUnicodeSet& alphabet = Languages::GetAlphabet(language);
	return std::ranges::all_of(
		word, [&alphabet](char16_t character) { return alphabet.Contains(character) || IsUnicodeSpace(character); });
}

bool CLexicalGLDImpl::ContainsWords(int from, int to) const
{
	verifyStretch(from, to);
	// The extra last entry of the index allows a stretch that stops at the end of the graph. The
	// run is chosen by begins alone, so ends are tested below: between 3 and 8, a segment from 6
	// to 9 does not count.
	const auto first = segments.begin() + firstSegments[from - begin],
			   last = segments.begin() + firstSegments[to - begin];
	return std::any_of(first, last,
	                   [&](const CSegmentPtr& segment) { return segment->GetEnd() <= to && isWord(*segment); });
}

void CLexicalGLDImpl::MovePositions(int delta, std::u16string_view newText)
{
	// The second condition lets a graph without a text, as old archives may give, receive one that
	// is as long as its stretch.
	Verify(newText.size() == text.size() || static_cast<int>(newText.size()) == GetLength(),
	       "the graph belongs to another text");
	begin += delta;
	end += delta;
	text = newText;
	for (const CSegmentPtr& segment : segments)
		segment->MovePositions(delta);
	for (CPossiblyOmittedComma& comma : possiblyOmittedCommas)
		comma.Position += delta;
}

// --- Debug log

static CLexicalGLDXmlContext contextOf(const CLexicalGLDImpl& graph, CLexicalGLDXmlContext context)
{
	context.DictionaryIds = graph.GetGrammemesType() == GrammemesType::SemanticDictionaryId;
	return context;
}

void CLexicalGLDImpl::WriteSegmentToXml(const ILexicalSegment& segment, CXmlLog& log,
                                        const CLexicalGLDXmlContext& context) const
{
	const auto* const known = dynamic_cast<const CBasicLexicalSegmentImpl*>(&segment);
	Verify(known != nullptr, "a segment from elsewhere");
	known->WriteToXml(*this, log, contextOf(*this, context));
}

static std::u16string_view getName(GrammemesType type)
{
	switch (type) {
	case GrammemesType::Unknown:
		return u"Unknown";
	case GrammemesType::None:
		return u"None";
	case GrammemesType::SemanticTarvikId:
		return u"SemanticTarvikId";
	case GrammemesType::Morphology:
		return u"Morphology";
	case GrammemesType::SemanticDictionaryId:
		return u"SemanticDictionaryId";
	}
	GenerateInternalError("grammemes of no known type");
}

// "(5, 8)cat"
static CUnicodeString getTitle(const ILexicalSegment& segment, const ILexicalGLD& graph)
{
	CUnicodeString title = u"(" + UnicodeStr(segment.GetBegin()) + u", " + UnicodeStr(segment.GetEnd()) + u")";
	if (!segment.GetText().empty())
		return title += segment.GetText();
	if (graph.GetText().empty())
		return title += segment.GetMorphoLemma();
	// The text of the graph stops at its end, so a longer segment is cut there and marked: with
	// the end at 20, one from 18 to 24 shows two characters and the mark.
	title += graph.GetSubText(segment.GetBegin(), std::min(segment.GetEnd(), graph.GetEnd()));
	return segment.GetEnd() > graph.GetEnd() ? title += u">> to be continued..." : title;
}

void CLexicalGLDImpl::WriteToXmlNode(CXmlLog& log, std::u16string_view name, const CLexicalGLDXmlContext& context) const
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(!name.empty() ? name : u"CLexicalGLDImpl");
	log.AddIntAttribute(u"Language", language);
	log.AddStringAttribute(u"Text", text);
	log.AddIntAttribute(u"Begin", begin);
	log.AddIntAttribute(u"End", end);
	log.AddStringAttribute(u"GrammemesType", getName(hasGrammemes ? GetGrammemesType() : GrammemesType::None));
	for (const CSegmentPtr& segment : segments) {
		log.OpenNode(getTitle(*segment, *this), {}, segment.get());
		segment->WriteToXml(*this, log, contextOf(*this, context));
		log.CloseNode();
	}
	writeMarksToXml(log);
	log.CloseNode();
}
