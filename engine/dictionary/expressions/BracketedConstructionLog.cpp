/*
 * Writes constructions, their bracket pairs and references to them into the debug XML log. The
 * main function opens a node for a construction, adds attributes and child nodes through the
 * smaller writers, and closes it at the end. Embedded constructions appear as references by
 * number. Each writer that opens a node also closes it, which keeps later attributes on the right
 * node.
 */
#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/file/ObjectLog.h"

using enum TDictionaryObjectType;

void WriteBracketedConstructionLink(CXmlLog& log, TObjectId construction, const CSemanticDictionary& dictionary,
                                    std::u16string_view name, int previewFlags)
{
	WriteDictionaryObjectToXML(log, dictionary, BracketedConstruction, construction, name, previewFlags);
}

void WriteBracketedConstructionByIndex(CXmlLog& log, std::int32_t number, const CSemanticDictionary& dictionary,
                                       std::u16string_view name, int previewFlags)
{
	WriteNumberedObject(log, dictionary, BracketedConstruction, number, name, previewFlags);
}

void WriteEmbeddedModels(CXmlLog& log, const CConstructionSet& constructions, const CSemanticDictionary& dictionary)
{
	// The return stands before OpenNode, so no node is left open, and a disabled log doesn't cost
	// a walk through the set.
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"Children", u"EmbeddedModels");
	// An empty set calls nothing here, but the node around it is still written.
	constructions.ForEach(
		[&](int number) { WriteBracketedConstructionByIndex(log, number, dictionary, u"BracketedConstruction"); });
	log.CloseNode();
}

void WriteBracketPair(CXmlLog& log, const CBracketPair* pair)
{
	// A null pair is accepted and leaves no trace in the log.
	if (pair == nullptr || !log.IsEnabled())
		return;
	log.OpenNode(u"BracketPair");
	log.AddStringAttribute(u"LeftBracket", pair->GetLeftBracket());
	log.AddStringAttribute(u"RightBracket", pair->GetRightBracket());
	log.CloseNode();
}

// How a construction begins, or ends.
static void writeBracket(CXmlLog& log, const CSemanticDictionary& dictionary, std::int32_t bracket, bool canBeShared,
                         std::u16string_view name, std::u16string_view canBeSharedName)
{
	// A construction may have no punctuator on this side. Only the reference to it is left out
	// then; the sharing attribute below is written in either case, for false too.
	if (bracket != UndefinedPunctuator)
		WriteNumberedObject(log, dictionary, Punctuator, bracket, name);
	log.AddStringAttribute(canBeSharedName, UnicodeStr(canBeShared));
}

void WriteBracketedConstruction(CXmlLog& log, const CBracketedConstruction* construction)
{
	// Null is tested first, because OpenObjectNode gets the pointer. If that function declines,
	// the return also skips CloseNode at the end, which would have no node of its own to close.
	if (construction == nullptr || !OpenObjectNode(log, construction, u"BracketedConstruction"))
		return;
	// The record itself leads to its dictionary, and its lists and tables are resolved from its
	// own address. It must therefore be passed where it lies in the dictionary, not as a copy.
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(construction);
	const auto writePunctuators = [&](std::u16string_view name, std::uint32_t punctuators) {
		WritePunctuatorSet(log, punctuators, &dictionary, name);
	};
	WriteObjectTarvikLink(log, construction);
	// The lexeme is optional. Its reference is written under the construction's own debug name,
	// not under a fixed one.
	if (construction->GetLexeme() != UndefinedLexeme)
		WriteLexemeRefToXml(log, dictionary, construction->GetLexeme(), GetDebugInfoOf(construction).Name());
	AddFlagAttribute(log, u"IsMainSentence", construction->IsMainSentence());
	AddFlagAttribute(log, u"IsAllowedWithNormalLexeme", construction->IsAllowedWithNormalLexeme());
	AddFlagAttribute(log, u"IsStartParagraph", construction->IsStartParagraph());
	AddFlagAttribute(log, u"IsEndParagraph", construction->IsEndParagraph());
	AddFlagAttribute(log, u"ShouldUseInSynthesis", construction->ShouldUseInSynthesis());
	log.AddStringAttribute(u"Quality", FixedPointToString(construction->GetQuality()));
	log.AddStringAttribute(u"Capitalization", GetCapitalizationName(construction->GetCapitalization()));

	writeBracket(log, dictionary, construction->GetLeftBracket(), construction->LeftBracketCanBeShared(),
	             u"LeftBracket", u"LeftBracketCanBeShared");
	writeBracket(log, dictionary, construction->GetRightBracket(), construction->RightBracketCanBeShared(),
	             u"RightBracket", u"RightBracketCanBeShared");
	writePunctuators(u"PunctuatorsMovedUnderRightBracket", construction->GetPunctuatorsMovedUnderRightBracket());
	WriteObjectNodes(log, u"BracketVariants", construction->GetBracketVariants(),
	                 [&log](const CBracketPair* pair) { WriteBracketPair(log, pair); });
	writePunctuators(u"LeftAbsorbedPunctuators", construction->GetLeftAbsorbedPunctuators());
	writePunctuators(u"RightAbsorbedPunctuators", construction->GetRightAbsorbedPunctuators());

	// Loaded once from its 4-byte aligned storage and used for both sides below. In all these sets
	// state s is bit s, so 0b101 means states 0 and 2.
	const CConstructionTransitions words = construction->GetNormalLexemesTransitions();
	WriteNumberSetAttribute(log, construction->GetInitialStates(), u"InitialStates");
	WriteNumberSetAttribute(log, construction->GetFinalStates(), u"FinalStates");
	WriteNumberSetAttribute(log, words.PrevStates, u"NormalLexemesTransitions.PrevStates");
	WriteNumberSetAttribute(log, words.NextStates, u"NormalLexemesTransitions.NextStates");
	WriteNumberSetAttribute(log, construction->GetEmbeddedBCInputStates(), u"EmbeddedBCInputStates");
	// Parents go into one attribute straight from the words of the set, while embedded
	// constructions get a child node with a reference for each.
	WriteBitSetAttribute(log, construction->GetParentModels().Words(), u"ParentModels");
	WriteEmbeddedModels(log, construction->GetEmbeddedModels(), dictionary);

	writePunctuators(u"LeftAbsorbingPunctuators", construction->GetLeftAbsorbingPunctuators());
	writePunctuators(u"RightAbsorbingPunctuators", construction->GetRightAbsorbingPunctuators());
	WriteTarvikId(log, construction);
	// The number by which sets such as the parent models name this construction, so it links those
	// entries to this node.
	log.AddIntAttribute(u"ThisID", construction->GetNumber());
	log.CloseNode();
}
