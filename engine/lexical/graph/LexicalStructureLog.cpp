#include "dictionary/BracketedConstruction.h"
#include "dictionary/Lexeme.h"
#include "dictionary/ObjectLog.h"
#include "lexical/graph/LexicalStructure.h"
#include "modules/letters/Letters.h"

CUnicodeString CapitalizationSetToString(CWordCaseTypes caseTypes)
{
	constexpr std::u16string_view names[] = {
		u"WCT_Native", u"WCT_Proper", u"WCT_Upper", u"WCT_OccasionalProper", u"WCT_ProperAndOccasionalProper",
		u"WCT_Lower"};
	CUnicodeString text;
	for (std::uint32_t rest = caseTypes.Bits(); rest != 0; rest &= rest - 1) {
		const int member = std::countr_zero(rest);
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

static void openGrammarValueSet(CXmlLog& log, const CGrammarValueSet& set,
                                std::optional<std::u16string_view> title = {})
{
	log.OpenNode(u"GrammarValueSet", title);
	if (!set.IsNull())
		WriteGrammarValueSetAttributes(log, set);
}

static void writeGrammarValueSets(CXmlLog& log, const CLexicalSegment& segment,
                                  std::optional<std::u16string_view> title, const CGrammarValueSet& setsUnion)
{
	for (std::size_t i = 0; i < segment.GrammarValueSets.size(); ++i) {
		openGrammarValueSet(log, segment.GrammarValueSets[i], title);
		for (const auto& [sets, quality] : segment.GrammarValueNGrammQualities) {
			if (sets.Contains(static_cast<int>(i)))
				writeQuality(log, u"NGrammQuality", quality);
		}
		log.CloseNode();
	}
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
static void writeMorphologyLemmas(CXmlLog& log, const CLexicalSegment& segment)
{
	if (segment.MorphologyLemmas.empty())
		return;
	log.OpenNode(u"MorphologyLemmas");
	for (std::size_t lemma = 0; lemma < segment.MorphologyLemmas.size(); ++lemma) {
		log.OpenNode(segment.MorphologyLemmas[lemma]);
		const std::size_t count = std::min(segment.GrammarValueSets.size(), segment.MorphoLemmaIndices.size());
		for (std::size_t i = 0; i < count; ++i) {
			if (segment.MorphoLemmaIndices[i] != static_cast<std::int32_t>(lemma))
				continue;
			openGrammarValueSet(log, segment.GrammarValueSets[i]);
			log.CloseNode();
		}
		log.CloseNode();
	}
	log.CloseNode();
}

void CLexicalSegment::WriteToXmlLog(CXmlLog& log, const CSemanticDictionary* dictionary,
                                    std::optional<std::u16string_view> title) const
{
	if (!log.IsEnabled())
		return;
	const CGrammarValueSet setsUnion = GetGrammarValuesUnion();
	log.OpenNode(u"LexicalSegment", title ? CUnicodeString(*title) : GetDisplayName(setsUnion), this);
	log.AddIntAttribute(u"Begin", Begin);
	log.AddIntAttribute(u"End", End);
	if (InternalBegin != Begin)
		log.AddIntAttribute(u"InternalBegin", InternalBegin);
	if (InternalEnd != End)
		log.AddIntAttribute(u"InternalEnd", InternalEnd);
	const std::u16string_view kindName = GetSegmentKindName(Kind);
	Verify(!kindName.empty(), "a segment of no known kind");
	log.AddStringAttribute(u"Type", kindName);
	if (Kind == TLexicalSegmentKind::Punctuator)
		WritePunctuatorSet(log, Punctuators, dictionary, u"Punctuators");
	log.AddStringAttribute(u"Text", Text);
	log.AddStringAttribute(u"Lemma", Lemma);
	log.AddStringAttribute(u"MorphoLemma", MorphoLemma);
	AddFlagAttribute(log, u"IsRare", IsRare);
	AddFlagAttribute(log, u"IsCompositeFallback", IsCompositeFallback);
	AddFlagAttribute(log, u"IsSpelledIncorrectly", IsSpelledIncorrectly);
	AddFlagAttribute(log, u"IsCompositePartOnly", IsCompositePartOnly);
	AddFlagAttribute(log, u"IsPseudolemmatized", IsPseudolemmatized);
	AddFlagAttribute(log, u"LeftCompositePart", LeftCompositePart);
	AddFlagAttribute(log, u"RightCompositePart", RightCompositePart);
	log.AddStringAttribute(u"CaseTypes", CapitalizationSetToString(CaseTypes));
	log.AddStringAttribute(u"ClassifyingCaseTypes", CapitalizationSetToString(ClassifyingCaseTypes));
	AddFlagAttribute(log, u"IsSureGrammatical", IsSureGrammatical);
	AddFlagAttribute(log, u"IsCompositePartChecked", IsCompositePartChecked);
	if (IsMainSentence)
		AddFlagAttribute(log, u"IsMainSentence", true);
	writeQuality(log, u"SpellingCorrectionCost", SpellingCorrectionCost);
	if (ContextProperNameQuality != CQuality())
		writeQuality(log, u"ContextProperNameQuality", ContextProperNameQuality);

	WriteObjectNodes(log, u"Lexemes", Lexemes, [&log](const CLexeme* lexeme) { WriteLexeme(log, lexeme); });
	writeGrammarValueSets(log, *this, title, setsUnion);
	WriteBracketedConstructions(log, BracketedConstructions);
	writeQuality(log, u"NGrammQuality", NGrammQuality);
	writeMorphologyLemmas(log, *this);
	if (!BracketedConstructionsCapitalization.IsEmpty())
		WriteCapitalizationSetAttribute(log, BracketedConstructionsCapitalization,
		                                u"BracketedConstructionsCapitalization");
	log.CloseNode();
}

// --- Structures

static CArray<const CLexicalSegment*> sortForReading(const CLexicalStructure& structure)
{
	CArray<const CLexicalSegment*> segments;
	for (int position = structure.GetBegin(); position <= structure.GetEnd(); ++position) {
		const auto& outgoing = structure.GetOutgoing(position);
		segments.insert(segments.end(), outgoing.begin(), outgoing.end());
	}
	std::ranges::sort(segments, {}, [](const CLexicalSegment* segment) {
		return std::tuple(!segment->IsMainSentence, segment->Begin, segment->End, segment->IsOverlay(),
		                  -segment->NGrammQuality, segment->Id);
	});
	return segments;
}

void CLexicalStructure::WriteToXmlLog(CXmlLog& log, const CSemanticDictionary* dictionary,
                                      std::u16string_view name) const
{
	if (!log.IsEnabled())
		return;
	const CArray<const CLexicalSegment*> segments = sortForReading(*this);
	const bool hasRareSentence = std::ranges::any_of(
		segments, [](const CLexicalSegment* segment) { return segment->IsMainSentence && segment->IsRare; });
	CUnicodeString title = hasRareSentence ? u"*" : u"";
	title += !name.empty() ? name : u"LexicalStructure";
	log.OpenNode(u"LexicalStructure", title, this);
	log.AddStringAttribute(u"Language", Languages::GetDisplayName(Language));
	for (const CLexicalSegment* const segment : segments)
		segment->WriteToXmlLog(log, dictionary);
	log.AddIntAttribute(u"NumberOfWords", CountSegmentsOfKinds(WordLikeSegmentKinds, GetBegin(), GetEnd()));
	if (!OmittedCommas.empty()) {
		CUnicodeString commas;
		for (const auto& [position, quality] : OmittedCommas) {
			if (!commas.empty())
				commas += u", ";
			commas += u"(" + UnicodeStr(position) + u"," + FixedPointToString(quality) + u")";
		}
		log.AddStringAttribute(u"OmittedCommasPositions", commas);
	}
	WriteFormattingToXmlLog(log, AnalysedText);
	log.AddStringAttribute(u"SembraWiki", u"", XPF_IsInvisible | XPF_IsPreview);
	log.CloseNode();
}
