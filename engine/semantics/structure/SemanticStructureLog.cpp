/*
 * Writes a semantic structure to the XML debug log. WriteSemanticStructure opens a node for the
 * whole, writes the tree, then passes each of the four link arrays through one lambda, which picks
 * the writeStructureLink overload for the type of link. The helpers for ends, values and type
 * names cope with missing ends, so the writers of links need no tests of their own for them.
 */
#include "semantics/structure/SemanticStructureLog.h"

#include "dictionary/file/ObjectLog.h"
#include "semantics/structure/SemanticStructure.h"
#include "syntax/coordination/ConjunctionLinkModel.h"

// Broken structures are written too, just before their failure is raised: any end may be missing.

namespace {

// For a missing end nothing is written, so the gap shows in the log.
void writeEndOfLink(CXmlLog& log, std::u16string_view name, const CConstituent* end)
{
	if (end != nullptr)
		log.AddNodeLink(name, end->GetDebugName(), end);
}

// An empty value stands in for a missing end, so that the model can still be written.
CGrammarValueSet getValueAtEndOfLink(const CConstituent* end)
{
	return end != nullptr ? end->GrammarValue : CGrammarValueSet();
}

template <class TLink>
void writeModelOfLink(CXmlLog& log, const TLink& link)
{
	if (link.Model != nullptr)
		WriteNonTreeLinkModel(log, *link.Model, getValueAtEndOfLink(link.Controller),
		                      getValueAtEndOfLink(link.Proform));
}

// Gives a fixed name for the null type, otherwise the name from the dictionary. It is empty if no
// end leads to a dictionary or the type isn't found there.
std::u16string_view getConjunctionTypeName(const CSemanticStructureConjunctionLink& link)
{
	if (link.Type == CSemanticStructureConjunctionLink::NullConjunctionType)
		return u"NullConjunctionType";
	// Either end will do, as it only leads to the dictionary.
	const CConstituent* const end = link.Head != nullptr ? link.Head : link.Conjunct;
	const CObjectDebugInfo* const info =
		end != nullptr
			? FindNumberedObjectDebugInfo(end->GetDictionary(), TDictionaryObjectType::ConjunctionType, link.Type)
			: nullptr;
	return info != nullptr ? info->Name() : std::u16string_view();
}

void writeStructureLink(CXmlLog& log, const CSemanticStructureNonTreeLink& link)
{
	const CXmlLogNodeScope scope(&log, true, u"NonTreeLink", {}, &link);
	writeEndOfLink(log, u"Proform", link.Proform);
	writeEndOfLink(log, u"Controller", link.Controller);
	// Goes by the type of the link, not by the array it stands in; the two may differ.
	AddFlagAttribute(log, u"IsCommonChildLink", link.Type == TNonTreeLinkType::CommonChild, XPF_IsInvisible);
	log.AddStringAttribute(u"Type", GetNonTreeLinkTypeName(link.Type));
	AddFlagAttribute(log, u"IsClassReplicating", link.IsClassReplicating);
	AddFlagAttribute(log, u"IsImproperLink", link.IsImproperLink);
	writeModelOfLink(log, link);
	log.AddIntAttribute(u"ID", link.ID);
}

void writeStructureLink(CXmlLog& log, const CSemanticStructureExternalNonTreeLink& link)
{
	const CXmlLogNodeScope scope(&log, true, u"ExternalNonTreeLink", {}, &link);
	writeEndOfLink(log, u"Proform", link.Proform);
	writeEndOfLink(log, u"Controller", link.Controller);
	writeModelOfLink(log, link);
	log.AddIntAttribute(u"ID", link.ID);
}

void writeStructureLink(CXmlLog& log, const CSemanticStructureConjunctionLink& link)
{
	const CXmlLogNodeScope scope(&log, true, u"ConjunctionLink", {}, &link);
	writeEndOfLink(log, u"Head", link.Head);
	writeEndOfLink(log, u"Conjunct", link.Conjunct);
	log.AddIntAttribute(u"LeftBracketPosition", link.LeftBracketPosition);
	if (link.Model != nullptr)
		WriteConjunctionLinkModelAgreement(log, *link.Model, getValueAtEndOfLink(link.Head),
		                                   getValueAtEndOfLink(link.Conjunct));
	log.AddStringAttribute(u"Type", getConjunctionTypeName(link));
	log.AddIntAttribute(u"ID", link.ID);
}

} // namespace

void WriteSemanticStructure(CXmlLog& log, const CSemanticStructure& structure, std::optional<std::u16string_view> title)
{
	// Leaves before any names or values are worked out.
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope scope(&log, true, u"SemanticStructure", title, &structure, XNF_UseChildTreePreview);
	if (structure.Root != nullptr)
		WriteConstituent(log, *structure.Root, {}, &structure);
	// Takes links by reference because their address goes into the log node; a copy would have
	// another.
	const auto writeLink = [&](const auto& link) { writeStructureLink(log, link); };
	WriteObjectNodes(log, u"NonTreeLinks", structure.NonTreeLinks, writeLink);
	WriteObjectNodes(log, u"CommonChildLinks", structure.CommonChildLinks, writeLink);
	WriteObjectNodes(log, u"ExternalNonTreeLinks", structure.ExternalNonTreeLinks, writeLink);
	WriteObjectNodes(log, u"ConjunctionLinks", structure.ConjunctionLinks, writeLink);
}
