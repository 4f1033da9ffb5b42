/*
 * Writes segments as attributes and nodes of an XML log. Each WriteToXml of a derived class calls
 * that of its base first and then adds what is its own. Identifiers go through writeObject or
 * writeGrammeme, which give a link or a name if the context has the dictionary or the morphology
 * language for it, and the number otherwise. The grammar values and the lemma indices written
 * later are tied together by the object pointers passed with both.
 */
#include "dictionary/file/ObjectLog.h"
#include "lexical/graph/LexicalSegmentImpl.h"

using SembraEngine::GrammemesType;
using TType = TDictionaryObjectType;

// --- Names of identifiers

// The number of an object, given what the segment calls it; -1 when the dictionary doesn't know it.
static std::int32_t findNumber(const CLexicalGLDXmlContext& context, TType type, std::int32_t id)
{
	// Here the identifiers are the dictionary's numbers already, so there is nothing to look up
	// and the type does not matter.
	if (context.DictionaryIds)
		return id;
	const CSemanticDictionary& dictionary = *context.Dictionary;
	// The first four lookups report through this variable and their results are not looked at; -1
	// remains if a lookup leaves it alone. The one for grammemes is tested by its result instead,
	// since grammeme is given no starting value.
	std::int32_t number = -1;
	TGrammeme grammeme;
	switch (type) {
	case TType::Lexeme:
		dictionary.FindLexemeByTarvikId(id, number);
		return number;
	case TType::SemanticClass:
		dictionary.GetClassByTarvikId(id, number);
		return number;
	case TType::Punctuator:
		dictionary.FindPunctuatorByTarvikId(id, number);
		return number;
	case TType::BracketedConstruction:
		dictionary.FindBracketedConstructionByTarvikId(id, number);
		return number;
	case TType::GrammemeInfo:
		return dictionary.FindGrammemeByTarvikId(id, grammeme) ? grammeme : -1;
	default:
		GenerateInternalError("segments do not name such objects");
	}
}

// A link into the dictionary tool or, for what is unknown there, the bare identifier.
static void writeObject(CXmlLog& log, const CLexicalGLDXmlContext& context, TType type, std::u16string_view name,
                        std::int32_t id)
{
	// It stays null without a dictionary and also when no information is found, for instance
	// because the identifier is unknown and goes in as -1. In both cases the identifier of the
	// segment is written, not the number it was translated to.
	const CObjectDebugInfo* info = nullptr;
	if (context.Dictionary != nullptr)
		info = FindNumberedObjectDebugInfo(*context.Dictionary, type, findNumber(context, type, id));
	if (info != nullptr)
		AddTarvikLinkToObject(log, context.Dictionary->GetLanguage(), info->Type(), info->TarvikId(), name,
		                      info->Name());
	else
		log.AddStringAttribute(name, UnicodeStr(id));
}

static void writeMorphologyGrammeme(CXmlLog& log, const Morphology::ILanguage& language, std::u16string_view name,
                                    std::int32_t code)
{
	// A code stands for a category and a value within it, and the value picks the name from the
	// list of its category. A code that cannot be decoded is written as a number under the same
	// attribute name.
	if (const auto value = language.DecodeValue(code))
		log.AddStringAttribute(name, language.GetValueNames(value->Category)[value->Value]);
	else
		log.AddIntAttribute(name, code);
}

// The second name is for a grammeme that nobody can explain.
static void writeGrammeme(CXmlLog& log, const ILexicalGLD& graph, const CLexicalGLDXmlContext& context,
                          std::u16string_view name, std::u16string_view numberName, std::int32_t grammeme)
{
	// The graph tells which of two numberings its grammemes follow, and each has its own source of
	// names: the dictionary or the morphology language. If the matching source is missing the
	// other one is not tried, and the bare number is written.
	const bool isOfMorphology = graph.GetGrammemesType() == GrammemesType::Morphology;
	if (graph.HasGrammemes() && !isOfMorphology && context.Dictionary != nullptr)
		writeObject(log, context, TType::GrammemeInfo, name, grammeme);
	else if (graph.HasGrammemes() && isOfMorphology && context.MorphologyLanguage != nullptr)
		writeMorphologyGrammeme(log, *context.MorphologyLanguage, name, grammeme);
	else
		log.AddIntAttribute(numberName, grammeme);
}

static void writeQuality(CXmlLog& log, std::u16string_view name, std::int32_t quality)
{
	log.AddStringAttribute(name, FixedPointToString(quality));
}

// --- Segments

void CBasicLexicalSegmentImpl::WriteToXml(const ILexicalGLD&, CXmlLog& log, const CLexicalGLDXmlContext&) const
{
	log.AddStringAttribute(u"Type", GetWordTypeName(type));
	log.AddIntAttribute(u"Begin", begin);
	log.AddIntAttribute(u"End", end);
	log.AddStringAttribute(u"Text", GetText());
	// The attributes come out in the order of this table. A further flag needs no more than a line
	// here.
	const std::pair<std::u16string_view, bool> values[] = {
		{u"IsNormal", IsNormal()},
		{u"IsPunctuator", IsPunctuator()},
		{u"IsSpecial", IsSpecial()},
		{u"IsEmergency", IsEmergency()},
		{u"IsSureGrammatical", IsSureGrammatical()},
		{u"IsBracketed", IsBracketed()},
		{u"IsWithDictionary", IsWithDictionary()},
		{u"IsLeftCompositePart", IsLeftCompositePart()},
		{u"IsRightCompositePart", IsRightCompositePart()},
		{u"IsMainSentence", IsMainSentence()},
		{u"IsSpelledIncorrectly", IsSpelledIncorrectly()},
		{u"IsCompositeFallback", IsCompositeFallback()},
		{u"IsWaitingForMorphology", IsWaitingForMorphology()},
		{u"IsRareForm", IsRareForm()},
		{u"IsCompositePartOnly", IsCompositePartOnly()},
		{u"IsCompositePartChecked", IsCompositePartChecked()},
		{u"IsPseudolemmatized", IsPseudolemmatized()},
	};
	for (const auto& [name, value] : values)
		AddFlagAttribute(log, name, value);
	log.AddStringAttribute(u"CaseTypes", CapitalizationSetToString(caseTypes));
	log.AddStringAttribute(u"ClassifyingCaseTypes", CapitalizationSetToString(classifyingCaseTypes));
}

void CPunctuatorLexicalSegmentImpl::WriteToXml(const ILexicalGLD& graph, CXmlLog& log,
                                               const CLexicalGLDXmlContext& context) const
{
	CBasicLexicalSegmentImpl::WriteToXml(graph, log, context);
	writeQuality(log, u"NGrammQuality", nGrammQuality);
	// Unlike the lists that go through writeList, this node is written even when it has nothing in
	// it.
	log.OpenNode(u"Punctuators");
	for (const std::int32_t punctuator : punctuators) {
		// The attribute name depends on whether there is a dictionary at all. With one, a
		// punctuator it does not know is still written as Punctuator, with the bare identifier as
		// its value.
		if (context.Dictionary != nullptr)
			writeObject(log, context, TType::Punctuator, u"Punctuator", punctuator);
		else
			log.AddIntAttribute(u"PunctuatorTarvikId", punctuator);
	}
	log.CloseNode();
}

// A node with what write(element) adds for each element; none for an empty list.
template <class TElements, class TWrite>
static void writeList(CXmlLog& log, std::u16string_view name, const TElements& elements, TWrite write)
{
	if (elements.empty())
		return;
	log.OpenNode(name);
	// The node is opened once for the whole list. What write adds for the elements stands side by
	// side in it, unless write opens nodes of its own.
	for (const auto& element : elements)
		write(element);
	log.CloseNode();
}

void CBracketedConstructionsLexicalSegmentImpl::WriteToXml(const ILexicalGLD& graph, CXmlLog& log,
                                                           const CLexicalGLDXmlContext& context) const
{
	CBasicLexicalSegmentImpl::WriteToXml(graph, log, context);
	log.AddIntAttribute(u"InternalBegin", internalBegin);
	log.AddIntAttribute(u"InternalEnd", internalEnd);
	if (spellingCorrectionCost != 0)
		writeQuality(log, u"SpellingCorrectionCost", spellingCorrectionCost);
	writeList(log, u"Lexemes", lexemes,
	          [&](const CIdWithQuality& lexeme) { writeObject(log, context, TType::Lexeme, u"Lexeme", lexeme.Id); });
	writeList(log, u"BracketedConstructions", bracketedConstructions, [&](std::int32_t construction) {
		writeObject(log, context, TType::BracketedConstruction, u"BracketedConstruction", construction);
	});
	if (!capitalizations.IsEmpty())
		WriteCapitalizationSetAttribute(log, capitalizations, u"BracketedConstructionsCapitalization");
}

void CBasicWordSegmentImpl::WriteToXml(const ILexicalGLD& graph, CXmlLog& log,
                                       const CLexicalGLDXmlContext& context) const
{
	CBasicLexicalSegmentImpl::WriteToXml(graph, log, context);
	log.AddStringAttribute(u"MorphoLemma", morphoLemma);
	writeGrammeme(log, graph, context, u"PartOfSpeech", u"PartOfSpeech", partOfSpeech);
	if (!partOfSpeechTag.empty())
		log.AddStringAttribute(u"PartOfSpeechTag", partOfSpeechTag);
	// A misspelled word shows its cost even if that is zero, other words only a cost that differs
	// from zero.
	if (IsSpelledIncorrectly() || spellingCorrectionCost != 0)
		writeQuality(log, u"SpellingCorrectionCost", spellingCorrectionCost);
}

void CMorphologicalSegmentImpl::WriteToXml(const ILexicalGLD& graph, CXmlLog& log,
                                           const CLexicalGLDXmlContext& context) const
{
	CBasicWordSegmentImpl::WriteToXml(graph, log, context);
	if (grammemes.empty())
		return;
	log.OpenNode(u"GrammarValues");
	for (int i = 0; i < GetGrammarValueCount(); ++i) {
		// The node names count from 1, so the value at index 0 is GrammarValue_1. The object
		// pointer identifies the node; writeLemmaIndices passes the same one with its links, and
		// both have to go on using grammarValueObject.
		log.OpenNode(u"GrammarValue", u"GrammarValue_" + UnicodeStr(i + 1), grammarValueObject(i));
		for (const std::int32_t grammeme : GetGrammarValues(i))
			writeGrammeme(log, graph, context, u"Grammeme", u"GrammemeTarvikId", grammeme);
		log.CloseNode();
	}
	log.CloseNode();
}

// "GV#07"
static CUnicodeString numbered(std::u16string_view name, int number)
{
	// Single digits get a leading zero: 7 becomes 07 and 12 stays 12. A negative number, which a
	// bad lemma index can be, gets none.
	return name + CUnicodeString(number >= 0 && number < 10 ? u"0" : u"") + UnicodeStr(number);
}

void CSemanticLexicalSegmentImpl::WriteToXml(const ILexicalGLD& graph, CXmlLog& log,
                                             const CLexicalGLDXmlContext& context) const
{
	CMorphologicalSegmentImpl::WriteToXml(graph, log, context);
	writeQuality(log, u"ContextProperNameQuality", contextProperNameQuality);
	writeQuality(log, u"NGrammQuality", nGrammQuality);
	int index = 0;
	writeList(log, u"GrammarValueNGrammQuality", grammarValueNGrammQualities, [&](const auto& set) {
		log.OpenNode(numbered(u"Quality_", index++));
		writeQuality(log, u"GVSetQuality", set.Quality);
		CUnicodeString numbers;
		// FindNext gives the next set bit at or after its argument and -1 behind the last. Bits
		// count from 0 and are shown from 1, like the GrammarValue_ nodes: bits 0 and 2 are
		// written as "1, 3".
		for (int i = set.GrammarValues.FindNext(0); i != -1; i = set.GrammarValues.FindNext(i + 1))
			numbers += (numbers.empty() ? u"" : u", ") + UnicodeStr(i + 1);
		log.AddStringAttribute(u"GrammarValueSetIndexes", numbers);
		log.CloseNode();
	});
	// Identifier and quality alternate under the same two names within one node, so it is their
	// order that shows which quality belongs to which lexeme.
	writeList(log, u"Lexemes", lexemes, [&](const CIdWithQuality& lexeme) {
		writeObject(log, context, TType::Lexeme, u"LexemeTarvikId", lexeme.Id);
		writeQuality(log, u"LexemeQuality", lexeme.Quality);
	});
	writeList(log, u"LexicalClasses", lexicalClasses, [&](const CIdWithQuality& lexicalClass) {
		writeObject(log, context, TType::SemanticClass, u"ClassTarvikId", lexicalClass.Id);
		writeQuality(log, u"TotalQuality", lexicalClass.Quality);
	});
	writeList(log, u"MorphologyLemmas", morphologyLemmas,
	          [&](const CUnicodeString& lemma) { log.AddStringAttribute(u"MorphologyLemma", lemma); });
	if (!capitalizations.IsEmpty())
		WriteCapitalizationSetAttribute(log, capitalizations, u"BracketedConstructionsCapitalization");
	writeLemmaIndices(log);
}

void CSemanticLexicalSegmentImpl::writeLemmaIndices(CXmlLog& log) const
{
	// An index has no grammar value stored with it; its place in the list tells which one it
	// belongs to. These labels count from 0, so GV#00 is the node GrammarValue_1.
	int grammarValue = 0;
	writeList(log, u"MorphoLemmaIndex", morphoLemmaIndices, [&](std::int32_t index) {
		// An index outside of the lemmas is logged with a placeholder instead of being used, so a
		// damaged segment can still be written out.
		const bool isKnown = index >= 0 && index < GetMorphologyLemmaCount();
		const std::u16string_view lemma = isKnown ? GetMorphologyLemma(index) : u"<bad lemma index>";
		// The list may be longer than the number of grammar values, which loading accepts too; the
		// surplus gets no object. The pointer is taken before the call because grammarValue is
		// incremented among its arguments.
		const void* const object = grammarValue < GetGrammarValueCount() ? grammarValueObject(grammarValue) : nullptr;
		log.AddNodeLink(numbered(u"GV#", grammarValue++), numbered(u"Lemma#", index) + u": " + lemma, object);
	});
}
