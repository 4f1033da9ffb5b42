/*
 * Writes a lexeme to the XML log with its flags, meanings, patterns and statistics. WriteLexeme
 * opens the node and the static helpers add to it, so they must run before it is closed, and a
 * helper that opens a node of its own closes it again. Statistics are fetched by the lexeme's
 * number from tables of the same dictionary.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/RegularExpression.h"
#include "dictionary/statistics/CapitalizationStatistics.h"
#include "dictionary/statistics/SpecialLexemeLengthStatistics.h"
#include "dictionary/statistics/TopicStatistics.h"

using enum TDictionaryObjectType;

// A word without split points gets no node at all. Points 4 and 9 are written as "Point #0" with 4
// and "Point #1" with 9.
static void writeSplitPoints(CXmlLog& log, std::span<const std::int32_t> points)
{
	if (points.empty())
		return;
	log.OpenNode(u"CompositeSplitPoints");
	for (std::size_t i = 0; i < points.size(); ++i)
		log.AddIntAttribute(u"Point #" + UnicodeStr(i), points[i]);
	log.CloseNode();
}

static void writePatterns(CXmlLog& log, const CSemanticDictionary& dictionary, const CLexeme& lexeme)
{
	const CObjectList<CRegularExpression>& patterns = dictionary.GetLexemePatterns(lexeme);
	for (const CRegularExpression* const pattern : patterns)
		WriteRegularExpression(log, *pattern);
	// The flags are written only when the first pattern has content. The list must be tested
	// first, as an empty one has no element 0.
	if (!patterns.IsEmpty() && !patterns[0]->IsEmpty()) {
		AddFlagAttribute(log, u"IsExclusivePattern", lexeme.IsExclusivePattern());
		AddFlagAttribute(log, u"IsCaseSensitivePattern", lexeme.IsCaseSensitivePattern());
	}
}

static void writeStatistics(CXmlLog& log, const CSemanticDictionary& dictionary, const CLexeme& lexeme)
{
	const CTopicStatistics& topics = CTopicStatistics::Of(dictionary);
	const std::int32_t number = lexeme.GetNumber();
	log.OpenNode(u"TopicStatistics");
	// A lexeme that was not counted is logged with quality 0, so the log does not tell it from one
	// whose quality is 0.
	log.AddStringAttribute(u"MedianFrequencyQuality",
	                       FixedPointToString(topics.FindRowFrequency(number).value_or(CQuality())));
	// The writer takes a function from topic to quality, so the same code serves this node and the
	// marker node below. Qualities inherited from ancestors come through it as well.
	WriteTopicQualities(log, dictionary, [&](std::uint16_t topic) { return topics.GetRowTopicQuality(number, topic); });
	log.CloseNode();

	log.OpenNode(u"TopicMarkerQuality");
	WriteTopicQualities(log, dictionary,
	                    [&](std::uint16_t topic) { return topics.GetTopicMarkerQuality(number, topic); });
	log.CloseNode();

	// Only lexemes that stand for many texts have statistics of length.
	if (lexeme.GetLemma().starts_with(u'#')) {
		log.OpenNode(u"SpecialLexemeLengthStatistics");
		CSpecialLexemeLengthStatistics(dictionary).WriteToXmlLog(log, lexeme);
		log.CloseNode();
	}
	// Capitalization is logged only for a lexeme with a known part of speech.
	if (lexeme.GetPartOfSpeech() != UndefinedGrammeme) {
		log.OpenNode(u"CapitalizationStatistics");
		CCapitalizationStatistics(dictionary).WriteToXmlLog(log, lexeme);
		log.CloseNode();
	}
}

// Writes nothing for a null lexeme.
void WriteLexeme(CXmlLog& log, const CLexeme* lexeme)
{
	// The null test must come first, since the lemma is read in the same condition. When
	// OpenObjectNode returns false, the function leaves without the CloseNode at its end, which
	// pairs with a successful opening.
	if (lexeme == nullptr || !OpenObjectNode(log, lexeme, u"Lexeme", lexeme->GetLemma()))
		return;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(lexeme);
	log.AddStringAttribute(u"Name", GetDebugInfoOf(lexeme).Name(), XPF_IsPreview);
	WriteObjectTarvikLink(log, lexeme);
	AddFlagAttribute(log, u"IsFlective", lexeme->IsFlective());
	AddFlagAttribute(log, u"IsAutomatic", lexeme->IsAutomatic());
	AddFlagAttribute(log, u"IsUserLexeme", lexeme->IsUserLexeme());
	AddFlagAttribute(log, u"CanBeIdiomatic", lexeme->CanBeIdiomatic());
	// The length is in UTF-16 units and includes the leading sign of a special lexeme: 7 for
	// "#Number".
	log.AddIntAttribute(u"LemmaLength", static_cast<std::int32_t>(lexeme->GetLemma().size()));
	WriteObjectList(log, dictionary, u"LexicalVariants", SemanticClass, lexeme->GetLexicalVariants());
	WriteClassifyingGrammemes(log, dictionary, lexeme->GetClassifyingGrammemes());
	writeSplitPoints(log, lexeme->GetCompositeSplitPoints());
	writePatterns(log, dictionary, *lexeme);
	AddFlagAttribute(log, u"IsWaitingForMorphology", lexeme->IsWaitingForMorphology());
	log.AddIntAttribute(u"TLexemeID", lexeme->GetNumber());
	WriteTarvikId(log, lexeme);
	writeStatistics(log, dictionary, *lexeme);
	log.CloseNode();
}
