/*
 * Writes a lexeme as a node of an XML log. The object's node is opened first and closed last; the
 * helpers in between write to the same log, so whatever they open they must close again. Data
 * comes partly from the lexeme itself and partly from its dictionary, which is found from the
 * lexeme's address.
 */
#include "dictionary/Lexeme.h"
#include "dictionary/ObjectLog.h"
#include "dictionary/RegularExpression.h"
#include "dictionary/SemanticClass.h"

using enum TDictionaryObjectType;

static void writeSplitPoints(CXmlLog& log, std::span<const std::int32_t> points)
{
	// Without split points no node appears. Points 3 and 7 give "Point #0" = 3 and "Point #1" = 7.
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
	// The flags are written only when the first pattern has content. The test for an empty list
	// must come first, since patterns[0] needs an element.
	if (!patterns.IsEmpty() && !patterns[0]->IsEmpty()) {
		AddFlagAttribute(log, u"IsExclusivePattern", lexeme.IsExclusivePattern());
		AddFlagAttribute(log, u"IsCaseSensitivePattern", lexeme.IsCaseSensitivePattern());
	}
}

void WriteLexeme(CXmlLog& log, const CLexeme* lexeme)
{
	// When OpenObjectNode returns false, CloseObjectNode must not run either, hence the early
	// return.
	if (lexeme == nullptr || !OpenObjectNode(log, lexeme, u"Lexeme", lexeme->GetLemma()))
		return;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(lexeme);
	log.AddStringAttribute(u"Name", GetDebugInfoOf(lexeme).Name(), XPF_IsPreview);
	WriteObjectTarvikLink(log, lexeme);
	AddFlagAttribute(log, u"IsFlective", lexeme->IsFlective());
	AddFlagAttribute(log, u"IsAutomatic", lexeme->IsAutomatic());
	AddFlagAttribute(log, u"IsUserLexeme", lexeme->IsUserLexeme());
	AddFlagAttribute(log, u"CanBeIdiomatic", lexeme->CanBeIdiomatic());
	log.AddIntAttribute(u"LemmaLength", static_cast<std::int32_t>(lexeme->GetLemma().size()));
	WriteObjectList(log, dictionary, u"LexicalVariants", SemanticClass, lexeme->GetLexicalVariants());
	WriteClassifyingGrammemes(log, dictionary, lexeme->GetClassifyingGrammemes());
	writeSplitPoints(log, lexeme->GetCompositeSplitPoints());
	writePatterns(log, dictionary, *lexeme);
	AddFlagAttribute(log, u"IsWaitingForMorphology", lexeme->IsWaitingForMorphology());
	log.AddIntAttribute(u"TLexemeID", lexeme->GetNumber());
	CloseObjectNode(log, lexeme);
}
