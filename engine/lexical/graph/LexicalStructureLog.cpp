/*
 * Writes segments and whole lexical structures as nodes of the XML debug log. A structure opens
 * its node, lets its sorted segments write themselves, and adds word count, omitted commas and
 * formatting before the node is closed. The name, place and contents of a reading are written by
 * free functions that know only CLexicalReading, so the name of the kind is passed in. Attributes
 * belong to the node that is open at the moment, which makes the order of opening, writing and
 * closing matter throughout.
 */
#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/words/Lexeme.h"
#include "lexical/graph/LexicalLog.h"
#include "lexical/graph/LexicalStructure.h"
#include "modules/letters/Letters.h"

CUnicodeString CapitalizationSetToString(CWordCaseTypes caseTypes)
{
	// A name stands at the index of its bit, from bit 0 for WCT_Native to bit 5 for WCT_Lower, so
	// the order must follow the bit numbers.
	constexpr std::u16string_view names[] = {
		u"WCT_Native", u"WCT_Proper", u"WCT_Upper", u"WCT_OccasionalProper", u"WCT_ProperAndOccasionalProper",
		u"WCT_Lower"};
	CUnicodeString text;
	// Each round clears the lowest bit that is set. Bits 100010 give member 1 and then member 5,
	// that is "WCT_Proper, WCT_Lower"; an empty set gives an empty text.
	for (std::uint32_t rest = caseTypes.Bits(); rest != 0; rest &= rest - 1) {
		const int member = std::countr_zero(rest);
		// Checked before the array is read, as a bit from 6 on has no name in it.
		Verify(member < static_cast<int>(std::size(names)), "capitals of no known kind");
		if (!text.empty())
			text += u", ";
		text += names[member];
	}
	return text;
}

void WriteBracketedConstructions(CXmlLog& log, std::span<const CBracketedConstruction* const> constructions)
{
	WriteObjectNodes(log, u"BracketedConstructions", constructions, [&log](const CBracketedConstruction* construction) {
		WriteBracketedConstruction(log, construction);
	});
}

// --- Segments

static void writeQuality(CXmlLog& log, std::u16string_view name, CQuality quality)
{
	log.AddStringAttribute(name, FixedPointToString(quality));
}

// Leaves the node open, so that the caller can add to it and must close it. A null set still gets
// its node, but without attributes.
static void openGrammarValueSet(CXmlLog& log, const CGrammarValueSet& set,
                                std::optional<std::u16string_view> title = {})
{
	log.OpenNode(u"GrammarValueSet", title);
	if (!set.IsNull())
		WriteGrammarValueSetAttributes(log, set);
}

static void writeGrammarValueSets(CXmlLog& log, const CLexicalReading& segment,
                                  std::optional<std::u16string_view> title, const CGrammarValueSet& setsUnion)
{
	for (std::size_t i = 0; i < segment.GrammarValueSets.size(); ++i) {
		openGrammarValueSet(log, segment.GrammarValueSets[i], title);
		// A group names its value sets by index. The quality of a group with the indices 0 and 2
		// therefore appears in the nodes of both sets, and once more below with the group itself.
		for (const auto& [sets, quality] : segment.GrammarValueNGrammQualities) {
			if (sets.Contains(static_cast<int>(i)))
				writeQuality(log, u"NGrammQuality", quality);
		}
		log.CloseNode();
	}
	// A single set would only be repeated by its union, so the union is written from two sets on.
	if (segment.GrammarValueSets.size() >= 2)
		WriteGrammarValueSet(log, setsUnion, u"MergedGrammarValue");
	if (segment.GrammarValueNGrammQualities.empty())
		return;
	log.OpenNode(u"GrammarValueNGrammQuality");
	for (const auto& [sets, quality] : segment.GrammarValueNGrammQualities) {
		log.OpenNode(u"BitSetQuality");
		WriteBitSetAttribute(log, sets, u"Indices");
		writeQuality(log, u"Quality", quality);
		log.CloseNode();
	}
	log.CloseNode();
}

// The grammar values of each lemma.
static void writeMorphologyLemmas(CXmlLog& log, const CLexicalReading& segment)
{
	if (segment.MorphologyLemmas.empty())
		return;
	log.OpenNode(u"MorphologyLemmas");
	for (std::size_t lemma = 0; lemma < segment.MorphologyLemmas.size(); ++lemma) {
		log.OpenNode(segment.MorphologyLemmas[lemma]);
		// Both arrays run in parallel, entry i of the indices naming the lemma of value set i. The
		// shorter one sets the limit, so a value set without an index is left out here.
		const std::size_t count = std::min(segment.GrammarValueSets.size(), segment.MorphoLemmaIndices.size());
		for (std::size_t i = 0; i < count; ++i) {
			// With the indices 0, 1, 0 the first lemma gets the value sets 0 and 2, the second
			// lemma gets set 1.
			if (segment.MorphoLemmaIndices[i] != static_cast<std::int32_t>(lemma))
				continue;
			openGrammarValueSet(log, segment.GrammarValueSets[i]);
			log.CloseNode();
		}
		log.CloseNode();
	}
	log.CloseNode();
}

// Internal borders show only where they differ from the outer ones: a reading from 3 to 9 with the
// internal borders 4 and 8 starts with "(3:4-8:9)", one without a difference with "(3-9)".
CUnicodeString MakeReadingName(const CLexicalReading& reading, std::u16string_view text, std::u16string_view typeName,
                               const CGrammarValueSet& grammarValuesUnion)
{
	CUnicodeString name = u"(" + UnicodeStr(reading.Begin);
	if (reading.InternalBegin != reading.Begin)
		name += u":" + UnicodeStr(reading.InternalBegin);
	name += u"-";
	if (reading.InternalEnd != reading.End)
		name += UnicodeStr(reading.InternalEnd) + u":";
	name += UnicodeStr(reading.End) + u") " + CUnicodeString(text) + u" ";
	// The type name is a last resort, for a reading that has neither grammar values nor a text to
	// be known by.
	if (!grammarValuesUnion.IsNull())
		name += u"<" + grammarValuesUnion.ToString() + u">";
	else if (text.empty())
		name += u"(" + CUnicodeString(typeName) + u")";
	return name;
}

void WriteReadingPlace(CXmlLog& log, const CLexicalReading& reading, std::u16string_view typeName)
{
	log.AddIntAttribute(u"Begin", reading.Begin);
	log.AddIntAttribute(u"End", reading.End);
	// An internal border that is absent from the log equals the outer one.
	if (reading.InternalBegin != reading.Begin)
		log.AddIntAttribute(u"InternalBegin", reading.InternalBegin);
	if (reading.InternalEnd != reading.End)
		log.AddIntAttribute(u"InternalEnd", reading.InternalEnd);
	Verify(!typeName.empty(), "a segment of no known kind");
	log.AddStringAttribute(u"Type", typeName);
}

void WriteReadingContents(CXmlLog& log, const CLexicalReading& reading, const CGrammarValueSet& grammarValuesUnion,
                          std::optional<std::u16string_view> grammarValuesTitle)
{
	log.AddStringAttribute(u"Text", reading.Text);
	log.AddStringAttribute(u"Lemma", reading.Lemma);
	log.AddStringAttribute(u"MorphoLemma", reading.MorphoLemma);
	AddFlagAttribute(log, u"IsRare", reading.IsRare);
	AddFlagAttribute(log, u"IsCompositeFallback", reading.IsCompositeFallback);
	AddFlagAttribute(log, u"IsSpelledIncorrectly", reading.IsSpelledIncorrectly);
	AddFlagAttribute(log, u"IsCompositePartOnly", reading.IsCompositePartOnly);
	AddFlagAttribute(log, u"IsPseudolemmatized", reading.IsPseudolemmatized);
	AddFlagAttribute(log, u"LeftCompositePart", reading.LeftCompositePart);
	AddFlagAttribute(log, u"RightCompositePart", reading.RightCompositePart);
	log.AddStringAttribute(u"CaseTypes", CapitalizationSetToString(reading.CaseTypes));
	log.AddStringAttribute(u"ClassifyingCaseTypes", CapitalizationSetToString(reading.ClassifyingCaseTypes));
	AddFlagAttribute(log, u"IsSureGrammatical", reading.IsSureGrammatical);
	AddFlagAttribute(log, u"IsCompositePartChecked", reading.IsCompositePartChecked);
	if (reading.IsMainSentence)
		AddFlagAttribute(log, u"IsMainSentence", true);
	writeQuality(log, u"SpellingCorrectionCost", reading.SpellingCorrectionCost);
	// Left out at its default, so a missing attribute stands for the default quality.
	if (reading.ContextProperNameQuality != CQuality())
		writeQuality(log, u"ContextProperNameQuality", reading.ContextProperNameQuality);

	WriteObjectNodes(log, u"Lexemes", reading.Lexemes, [&log](const CLexeme* lexeme) { WriteLexeme(log, lexeme); });
	writeGrammarValueSets(log, reading, grammarValuesTitle, grammarValuesUnion);
	WriteBracketedConstructions(log, reading.BracketedConstructions);
	// This is the quality of the whole reading. The attribute of the same name in a
	// GrammarValueSet node belongs to that one set, and those nodes are closed by now.
	writeQuality(log, u"NGrammQuality", reading.NGrammQuality);
	writeMorphologyLemmas(log, reading);
	if (!reading.BracketedConstructionsCapitalization.IsEmpty())
		WriteCapitalizationSetAttribute(log, reading.BracketedConstructionsCapitalization,
		                                u"BracketedConstructionsCapitalization");
}

CUnicodeString CLexicalSegment::GetDisplayName(const CGrammarValueSet& grammarValuesUnion) const
{
	// The asterisk marks rare overlays only; a rare segment of another sort goes without it. The
	// name shows the lemma, not the text.
	return (IsOverlay() && IsRare ? u"*" : u"") +
	       MakeReadingName(*this, Lemma, GetSegmentKindName(Kind), grammarValuesUnion);
}

void CLexicalSegment::WriteToXmlLog(CXmlLog& log, const CSemanticDictionary* dictionary,
                                    std::optional<std::u16string_view> title) const
{
	// Asked first, so that a disabled log costs neither the union of the grammar values nor the
	// making of a name.
	if (!log.IsEnabled())
		return;
	const CGrammarValueSet setsUnion = GetGrammarValuesUnion();
	// A given title replaces the display name and is also passed on to the nodes of the grammar
	// values.
	log.OpenNode(u"LexicalSegment", title ? CUnicodeString(*title) : GetDisplayName(setsUnion), this);
	WriteReadingPlace(log, *this, GetSegmentKindName(Kind));
	// The dictionary serves this kind alone; for other segments it goes unused.
	if (Kind == TLexicalSegmentKind::Punctuator)
		WritePunctuatorSet(log, Punctuators, dictionary, u"Punctuators");
	WriteReadingContents(log, *this, setsUnion, title);
	log.CloseNode();
}

// --- Structures

void OpenLexicalStructureNode(CXmlLog& log, const void* structure, std::u16string_view name, std::uint16_t language,
                              bool hasRareSentence)
{
	// The node stays open for the contents until CloseLexicalStructureNode. A structure without a
	// name that has a rare sentence is titled "*LexicalStructure".
	CUnicodeString title = hasRareSentence ? u"*" : u"";
	title += !name.empty() ? name : u"LexicalStructure";
	log.OpenNode(u"LexicalStructure", title, structure);
	log.AddStringAttribute(u"Language", Languages::GetDisplayName(language));
}

void WriteOmittedCommas(CXmlLog& log, const CSortedMap<std::int32_t, CQuality>& commas)
{
	if (commas.empty())
		return;
	CUnicodeString text;
	// The map is sorted, so the pairs come in ascending order of position: commas at 12 and 30
	// give "(12,…), (30,…)" with their qualities.
	for (const auto& [position, quality] : commas) {
		if (!text.empty())
			text += u", ";
		text += u"(" + UnicodeStr(position) + u"," + FixedPointToString(quality) + u")";
	}
	log.AddStringAttribute(u"OmittedCommasPositions", text);
}

// Has to come last, since whatever is written afterwards no longer belongs to the structure's
// node.
void CloseLexicalStructureNode(CXmlLog& log)
{
	log.AddStringAttribute(u"SembraWiki", u"", XPF_IsInvisible | XPF_IsPreview);
	log.CloseNode();
}

void CLexicalStructure::WriteToXmlLog(CXmlLog& log, const CSemanticDictionary* dictionary,
                                      std::u16string_view name) const
{
	if (!log.IsEnabled())
		return;
	// Plain segments come before overlays, as false sorts before true. The negated quality puts
	// the best first within each group, -100 before -300, and the Id settles ties so that the
	// order is definite.
	const CArray<const CLexicalSegment*> segments = SortForLog(*this, [](const CLexicalSegment& segment) {
		return std::tuple(segment.IsOverlay(), -segment.NGrammQuality, segment.Id);
	});
	OpenLexicalStructureNode(log, this, name, Language, HasRareSentence(segments));
	for (const CLexicalSegment* const segment : segments)
		segment->WriteToXmlLog(log, dictionary);
	log.AddIntAttribute(u"NumberOfWords", CountSegmentsOfKinds(WordLikeSegmentKinds, GetBegin(), GetEnd()));
	WriteOmittedCommas(log, OmittedCommas);
	WriteFormattingToXmlLog(log, AnalysedText);
	CloseLexicalStructureNode(log);
}
