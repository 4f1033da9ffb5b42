/*
 * Writes single arcs and the whole lexical structure to an XML log. The structure's method opens a
 * node, lets each arc write its own node inside it, then adds the word count and the omitted
 * commas before closing. Arc names come from one helper, so the log and GetDisplayName agree.
 */
#include "foundation/XmlLog.h"
#include "lexical/graph/LexicalLog.h"
#include "lexical/graph/LongestArcs.h"
#include "syntax/rough/GenericLexicalStructure.h"

using SembraEngine::LWT_BracketedOrUnknown;

static CUnicodeString makeArcName(const CGenericLexicalArc& arc, const CGrammarValueSet& grammarValuesUnion)
{
	// Only rare arcs of this one type get the star; a rare arc of another type is named without
	// it.
	const bool isRarePhrase = arc.Type == LWT_BracketedOrUnknown && arc.IsRare;
	return (isRarePhrase ? u"*" : u"") + MakeReadingName(arc, arc.Text, GetWordTypeName(arc.Type), grammarValuesUnion);
}

CUnicodeString CGenericLexicalArc::GetDisplayName() const { return makeArcName(*this, GetGrammarValuesUnion()); }

void CGenericLexicalArc::WriteToXmlLog(CXmlLog& log, const CSemanticDictionary& dictionary) const
{
	// Leaves before the union is computed, so a disabled log costs next to nothing.
	if (!log.IsEnabled())
		return;
	// Made once because both the name and the contents need it.
	const CGrammarValueSet setsUnion = GetGrammarValuesUnion();
	log.OpenNode(u"LexicalSegment", makeArcName(*this, setsUnion), this);
	WriteReadingPlace(log, *this, GetWordTypeName(Type));
	if (Type == SembraEngine::LWT_Punctuator)
		WritePunctuatorSet(log, Punctuators, &dictionary, u"Punctuators");
	WriteReadingContents(log, *this, setsUnion);
	log.CloseNode();
}

void CGenericLexicalStructure::WriteToXmlLog(CXmlLog& log, const CSemanticDictionary& dictionary,
                                             std::u16string_view name) const
{
	if (!log.IsEnabled())
		return;
	const CArray<const CGenericLexicalArc*> arcs = SortForLog(*this, [](const CGenericLexicalArc& arc) {
		// In ascending order of this key, bracketed or unknown arcs come last, since false sorts
		// before true. The minus puts the highest quality first, and the index keeps equal arcs in
		// the order they were added.
		return std::tuple(arc.Type == LWT_BracketedOrUnknown, -arc.NGrammQuality, arc.ArcIndex);
	});
	OpenLexicalStructureNode(log, this, name, Language, HasRareSentence(arcs));
	for (const CGenericLexicalArc* const arc : arcs)
		arc->WriteToXmlLog(log, dictionary);
	const auto isWord = [](const CGenericLexicalArc& arc) { return NormalSegmentTypes.Contains(arc.Type); };
	log.AddIntAttribute(u"NumberOfWords", CountLongestArcs(*this, GetBegin(), GetEnd(), isWord));
	WriteOmittedCommas(log, OmittedCommas);
	CloseLexicalStructureNode(log);
}
