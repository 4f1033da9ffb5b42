/*
 * Writes a structure to the XML log as nested nodes. The structure's own settings come first, then
 * the tree from the root, where constituents and child links call each other in turn, and last the
 * links outside the tree, which refer to constituents by address. Nodes nest by the lifetime of
 * the scope objects, so the order of declarations shapes the output. Slots, classes, lexemes,
 * paradigms and grammemes are looked up in the dictionary before they are written.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "services/phrases/StructureForSynthesisImpl.h"

namespace {

using TType = TDictionaryObjectType;

// Nothing for a number that the dictionary doesn't have: a host may have given any.
template <class TObjects>
void writeNamedObject(CXmlLog& log, const CSemanticDictionary& dictionary, const TObjects& objects, TType type,
                      std::int32_t number, std::u16string_view name = {})
{
	if (FindNumberedObject(objects, number) != nullptr)
		WriteNumberedObject(log, dictionary, type, number, name);
}

template <class TObjects>
void writeNamedObjects(CXmlLog& log, const CSemanticDictionary& dictionary, const TObjects& objects, TType type,
                       std::span<const std::uint16_t> numbers, std::u16string_view title)
{
	const CXmlLogNodeScope node(&log, !numbers.empty(), u"Node", title);
	// Guarded because an empty list has no node of its own to carry the attribute. Size counts the
	// numbers given, not those found: three grammemes, one of them unknown, give Size 3 and two
	// entries.
	if (!numbers.empty())
		log.AddIntAttribute(u"Size", static_cast<std::int32_t>(numbers.size()));
	for (const std::uint16_t number : numbers)
		writeNamedObject(log, dictionary, objects, type, number);
}

void writeIgnorablePunctuators(CXmlLog& log, std::u16string_view name,
                               std::span<const CIgnorablePunctuator> punctuators)
{
	WriteObjectNodes(log, name, punctuators, [&](const CIgnorablePunctuator& punctuator) {
		// Binds by the order of the fields in the struct; swapping BeginPos and EndPos there would
		// still compile but exchange the two here. A comma from 5 to 6 gets the title ", (5, 6)".
		const auto& [text, begin, end] = punctuator;
		const CXmlLogNodeScope node(&log, true, u"PunctuatorNode",
		                            Format(u"%0 (%1, %2)", {text, UnicodeStr(begin), UnicodeStr(end)}));
		log.AddStringAttribute(u"Text", text);
		log.AddIntAttribute(u"BeginPos", begin);
		log.AddIntAttribute(u"EndPos", end);
	});
}

void writeChildLink(CXmlLog& log, const CSemanticDictionary& dictionary, const CConstituentForSynthesisLinkImpl& link)
{
	const CSurfaceSlot* const slot = FindNumberedObject(dictionary.SurfaceSlots(), link.SurfaceSlot);
	// An unknown slot still gets a node, under a fixed name, since the child is written inside it;
	// just the slot's own entry is left out further down.
	const CXmlLogNodeScope node(&log, true, u"ChildLink",
	                            slot != nullptr ? GetDebugInfoOf(slot).Name() : u"NullSurfaceSlot");
	if (link.HasConjunctionWithNext) {
		log.AddStringAttribute(u"hasConjunctionWithNext", u"yes");
		WriteDictionaryObjectToXML(log, dictionary, TType::ConjunctionRule, link.ConjunctionRule);
	}
	writeNamedObject(log, dictionary, dictionary.SurfaceSlots(), TType::SurfaceSlotInfo, link.SurfaceSlot,
	                 u"SurfaceSlot");
	writeNamedObject(log, dictionary, dictionary.SemanticSlots(), TType::SemanticSlotInfo, link.SemanticSlot,
	                 u"SemanticSlot");
	// Written while the link's node is open, so the child nests in it. A child with several
	// parents is written again under each.
	link.Child->WriteToXml(log, dictionary);
}

} // namespace

void CConstituentForSynthesisImpl::WriteToXml(CXmlLog& log, const CSemanticDictionary& dictionary) const
{
	// The address goes along with the name; the links outside the tree pass the same address and
	// the same GetDebugName text to refer to this constituent.
	const CXmlLogNodeScope node(&log, true, u"CConstituentForSynthesisImpl", GetDebugName(dictionary), this);
	log.AddIntAttribute(u"beginPosition", BeginPosition);
	log.AddIntAttribute(u"endPosition", EndPosition);
	AddFlagAttribute(log, u"isBracketed", IsBracketed);
	log.AddIntAttribute(u"segmentType", SegmentType);
	AddFlagAttribute(log, u"shouldTransliterate", ShouldTransliterate);
	log.AddIntAttribute(u"sentenceCapitalization", SentenceCapitalization);
	log.AddStringAttribute(u"sourceText", SourceText);
	log.AddStringAttribute(u"morphoLemma", MorphoLemma);
	AddFlagAttribute(log, u"transliterateWithMorphology", TransliterateWithMorphology);
	AddFlagAttribute(log, u"isVisible", !IsHidden);
	writeNamedObject(log, dictionary, dictionary.Classes(), TType::SemanticClass, Class, u"SemanticClass");
	writeNamedObject(log, dictionary, dictionary.Lexemes(), TType::Lexeme, Lexeme, u"Lexeme");
	writeNamedObject(log, dictionary, dictionary.SyntParadigms(), TType::SyntParadigm, SyntParadigm, u"SyntParadigm");
	writeNamedObjects(log, dictionary, dictionary.Grammemes(), TType::GrammemeInfo, Grammemes, u"Grammemes");
	for (const auto& link : ChildLinks)
		writeChildLink(log, dictionary, *link);
}

void CStructureForSynthesisImpl::WriteToXml(CXmlLog& log, const CSemanticDictionary& dictionary) const
{
	// Leaves before the lookups and name building that a disabled log would waste.
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope structure(&log, true, u"StructureForSynthesis");
	AddFlagAttribute(log, u"DoResetSizeAndStatus", ResetSizeAndStatus);
	// The attribute is written in any case, so an unknown number becomes UndefinedGrammeme instead
	// of being skipped like those in the lists.
	const bool hasGrammeme = FindNumberedObject(dictionary.Grammemes(), RootSyntParadigmGrammeme) != nullptr;
	WriteGrammemeAttribute(log, dictionary, hasGrammeme ? RootSyntParadigmGrammeme : UndefinedGrammeme,
	                       u"RootSyntParadigmGrammeme");
	AddFlagAttribute(log, u"KeepSourceCapitalization", KeepSourceCapitalization);
	writeNamedObjects(log, dictionary, dictionary.Grammemes(), TType::GrammemeInfo, RootGrammemesToSet,
	                  u"RootGrammemesToSet");
	writeNamedObjects(log, dictionary, dictionary.GrammarCategories(), TType::GrammarCategoryInfo, CategoriesToCopy,
	                  u"GrammarCategoriesToCopy");
	writeIgnorablePunctuators(log, u"IgnorableStandalonePunctuators", IgnorableStandalonePunctuators);
	writeIgnorablePunctuators(log, u"IgnorableLeftBrackets", IgnorableLeftBrackets);
	writeIgnorablePunctuators(log, u"IgnorableRightBrackets", IgnorableRightBrackets);
	// Without a root the links outside the tree are left out too.
	if (Root == nullptr)
		return;
	Root->WriteToXml(log, dictionary);

	// Opened once the root's node is closed, so it stands beside the tree and not in it; with no
	// links there is no such node.
	const CXmlLogNodeScope links(&log, !Links.empty(), u"NonTreeLinks");
	for (int number = 0; const CStructureForSynthesisLink& link : Links) {
		const CXmlLogNodeScope node(&log, true, u"Link" + UnicodeStr(number++));
		log.AddNodeLink(u"Proform", link.Proform->GetDebugName(dictionary), link.Proform);
		log.AddNodeLink(u"Controller", link.Controller->GetDebugName(dictionary), link.Controller);
		log.AddIntAttribute(u"Type", static_cast<std::int32_t>(link.Type));
		log.AddIntAttribute(u"RuleTarvikId", link.RuleTarvikId);
		AddFlagAttribute(log, u"IsClassReplicating", link.IsClassReplicating);
		AddFlagAttribute(log, u"IsImproperLink", link.IsImproperLink);
	}
}
