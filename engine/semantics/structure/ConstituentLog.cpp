// A node of the tree of meanings in the debug log.

#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/AgreementRule.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "semantics/structure/SemanticStructure.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "semantics/translations/Translation.h"

// Synthesis has these, and includes this stage.
void WriteSynthesisModel(CXmlLog& log, const CSynthesisModel& model);
void WriteParadigmLevelLink(CXmlLog& log, const CSynthesisModel& model, TGrammarCategory category);

namespace {

// The word of the source says more than the semantic class that it was generalised to.
const CSemanticClass* chooseClassForPreview(const CConstituent& node)
{
	// With Class 40 and a SourceClass whose semantic class is 40, the source is shown; if Class
	// has since become 57, Class is shown. Without a SourceClass it is Class, and with neither the
	// answer is null, which the caller has to check.
	const bool isSourceShown =
		node.Class == nullptr ||
		(node.SourceClass != nullptr && node.SourceClass->GetSemanticClass().GetNumber() == node.Class->GetNumber());
	return isSourceShown ? node.SourceClass : node.Class;
}

// The dictionary is asked of the class and not of the node: after CloneTreeIntoDictionary, Class
// and SourceClass of one node come from different dictionaries, and a number means something only
// within its own.
void writeClassOfConstituent(CXmlLog& log, const CSemanticClass* semanticClass, std::u16string_view name)
{
	if (semanticClass != nullptr)
		WriteLexicalClassAttribute(log, CSemanticDictionary::Of(semanticClass), semanticClass->GetNumber(), name);
}

void writeMeaningOfConstituent(CXmlLog& log, const CConstituent& node)
{
	writeClassOfConstituent(log, node.Class, u"Class");
	writeClassOfConstituent(log, node.SourceClass, u"SourceClass");
	if (!node.SemanticValue.IsNull())
		WriteSemanticValue(log, node.SemanticValue);
	if (const CLexeme* const lexeme = node.SourceLexeme)
		WriteLexemeRefToXml(log, CSemanticDictionary::Of(lexeme), lexeme->GetNumber(), u"SourceLexeme");
	if (const CSyntParadigm* const paradigm = node.SourceSyntParadigm)
		WriteNumberedObject(log, CSemanticDictionary::Of(paradigm), TDictionaryObjectType::SyntParadigm,
		                    paradigm->GetNumber(), u"SourceSyntParadigm");
	// This attribute is not visible itself and only feeds the tree preview, so it may differ from
	// the Class written above.
	if (const CSemanticClass* const preview = chooseClassForPreview(node))
		log.AddStringAttribute(u"PreviewClass", GetDebugInfoOf(preview).Name(),
		                       XPF_IsInvisible | XPF_UseAttributeInTreePreview);
	WriteGrammarValueSet(log, node.GrammarValue, u"GrammarValue");
	if (node.Model != nullptr)
		WriteSynthesisModel(log, *node.Model);
}

// Writes one entry of a parent's children. It refers straight into the parent's array, so it is
// made for a valid index, used at once and dropped before the children can change.
class CChildEntryWriter {
public:
	CChildEntryWriter(CXmlLog& log, const CConstituent& parent, int index)
		: log(log),
		  parent(parent),
		  entry(parent.Children[index]),
		  semanticSlot(parent.GetChildSemanticSlot(index)),
		  // The holder of detached subtrees has none.
		  dictionary(parent.Dictionary != nullptr ? *parent.Dictionary : entry.Child->GetDictionary())
	{
	}

	// Writes what the entry says about the link between parent and child first, then the child
	// itself through WriteConstituent, which comes back here for the grandchildren. The structure
	// is handed down so that every depth can list its roles in links.
	void Write(const CSemanticStructure* structure) const
	{
		log.OpenNode(u"Child", getTitle(), nullptr, XNF_IncludeInChildTreePreviewNode | XNF_UseChildTreePreview);
		writeSemanticSlot();
		writeSurfaceSlot();
		WriteNumberedObject(log, dictionary, TDictionaryObjectType::SurfaceSlotInvariant, entry.SurfaceSlotInvariant,
		                    u"SurfaceSlotInvariant", XPF_UseAttributeInTreePreview);
		// The level is looked up in the parent's synthesis model by the category of the slot, so
		// both must be there.
		if (parent.Model != nullptr && entry.SurfaceSlotRef != nullptr)
			WriteParadigmLevelLink(log, *parent.Model, entry.SurfaceSlotRef->GetSlot().GetCategory());
		AddFlagAttribute(log, u"IsLeft", entry.IsLeft, XPF_UseAttributeInTreePreview);
		AddFlagAttribute(log, u"IsRight", entry.IsRight, XPF_UseAttributeInTreePreview);
		WriteConstituent(log, *entry.Child, {}, structure);
		log.CloseNode();
		// Added after the Child node is closed, so that it falls to the enclosing array, whose
		// preview then leads to the constituent itself.
		log.AddNodeLink(u"Child", u"Child", entry.Child, XPF_IsInvisible | XPF_AddChildToTreePreviewNode);
	}

private:
	// Members are initialised in the order of these declarations. The dictionary may be taken from
	// the child in the entry, so entry has to stay above it.
	CXmlLog& log;
	const CConstituent& parent;
	const CConstituentChild& entry;
	const CSemanticSlot* const semanticSlot;
	const CSemanticDictionary& dictionary;

	// Empty if the dictionary has no debug information for the number.
	std::u16string_view findSlotName(TDictionaryObjectType type, std::uint16_t slot) const
	{
		const CObjectDebugInfo* const info = FindNumberedObjectDebugInfo(dictionary, type, slot);
		return info != nullptr ? info->Name() : std::u16string_view();
	}

	// For a slot named Agent and a child "DOG" with ID 7 this gives Agent: "DOG"(ID=7). Without a
	// slot name the colon is left out too.
	CUnicodeString getTitle() const
	{
		CUnicodeString title(findSlotName(TDictionaryObjectType::SemanticSlotInfo, entry.SemanticSlot));
		if (!title.empty())
			title += u": ";
		return title + entry.Child->GetDebugName();
	}

	// A slot that was found in the parent is written as a dictionary object. Otherwise only the
	// name for its number is given, and an undefined slot writes nothing.
	void writeSemanticSlot() const
	{
		if (semanticSlot != nullptr)
			WriteDictionaryObjectToXML(log, dictionary, TDictionaryObjectType::SemanticSlot,
			                           GetObjectId(semanticSlot, semanticSlot), u"SemanticSlot",
			                           XPF_UseAttributeInTreePreview);
		else if (entry.SemanticSlot != UndefinedSemanticSlot)
			log.AddStringAttribute(u"SemanticSlotName",
			                       findSlotName(TDictionaryObjectType::SemanticSlotInfo, entry.SemanticSlot));
	}

	// With a reference, the agreement rule of the slot is also written along with the grammar
	// values of parent and child that it is matched against. A bare number gives only a name.
	// Entries from CloneTreeIntoDictionary have neither, and write nothing.
	void writeSurfaceSlot() const
	{
		if (entry.SurfaceSlotRef != nullptr) {
			WriteSurfaceSlotLink(log, dictionary, entry.SurfaceSlotRef, u"SurfaceSlot", XPF_UseAttributeInTreePreview);
			WriteAgreementRuleMatch(log, entry.SurfaceSlotRef->GetSlot().GetAgreementRule(), parent.GrammarValue,
			                        entry.Child->GrammarValue);
		} else if (entry.SurfaceSlot != UndefinedSurfaceSlot) {
			log.AddStringAttribute(u"SurfaceSlotName",
			                       findSlotName(TDictionaryObjectType::SurfaceSlotInfo, entry.SurfaceSlot));
		}
	}
};

void writeChildrenOfConstituent(CXmlLog& log, const CConstituent& node, const CSemanticStructure* structure)
{
	// A leaf gets no empty array in the log.
	if (node.Children.empty())
		return;
	log.OpenNode(u"Array", u"Children", nullptr, XNF_IncludeInParentTreePreviewNode);
	for (int index = 0; index < node.ChildCount(); ++index)
		CChildEntryWriter(log, node, index).Write(structure);
	log.CloseNode();
}

void writeTranslationsOfConstituent(CXmlLog& log, const CConstituent& node)
{
	// One translation stands directly under the constituent; two or more are grouped in a node of
	// their own. The same flag decides on opening and closing, which keeps the log balanced.
	const bool areSeveral = node.Translations.size() > 1;
	if (areSeveral)
		log.OpenGenericNode(u"Translations");
	for (const CTranslation* const translation : node.Translations)
		WriteTranslation(log, *translation, nullptr, u"Translation: " + translation->GetLabel());
	if (areSeveral)
		log.CloseNode();
}

void writeNamedProperties(CXmlLog& log, const CConstituent& node)
{
	if (node.NamedProperties.empty())
		return;
	// The first name starts the text and the rest follow with a comma, as in "CollocationRoot,
	// ClassChangedByCollocation". Taking front() relies on the check for an empty list above.
	CUnicodeString names = node.NamedProperties.front();
	for (const char16_t* const name : std::span(node.NamedProperties).subspan(1))
		(names += u", ") += name;
	log.AddStringAttribute(u"NamedProperties", names);
}

void writeFlagsOfConstituent(CXmlLog& log, const CConstituent& node)
{
	AddFlagAttribute(log, u"IsSubstitutedProform", node.IsSubstitutedProform);
	AddFlagAttribute(log, u"IsSubstitutedConstituent", node.IsSubstitutedConstituent);
	AddFlagAttribute(log, u"WasEverSubstitutedAsProform", node.WasEverSubstitutedAsProform);
	AddFlagAttribute(log, u"IsDiffTranslation", node.IsDiffTranslation);
	AddFlagAttribute(log, u"IsSourceClassComplexIdiom", node.IsSourceClassComplexIdiom);
}

// Nodes are compared by address, so a clone with the same ID has no part in the links of its
// original. The search doesn't stop at the first hit, since a node may be the proform of one link
// and the controller of several others.
void writeRolesInLinks(CXmlLog& log, const CConstituent& node, const CSemanticStructure::CNonTreeLinks& links,
                       std::u16string_view asProform, std::u16string_view asController)
{
	for (const CSemanticStructureNonTreeLink& link : links) {
		if (link.Proform == &node)
			log.AddNodeLink(asProform, u"Link " + UnicodeStr(link.ID), &link);
		if (link.Controller == &node)
			log.AddNodeLink(asController, u"Link " + UnicodeStr(link.ID), &link);
	}
}

// Runs through the whole link lists for each node that is logged, so the work grows with nodes
// times links.
void writeRolesInStructure(CXmlLog& log, const CConstituent& node, const CSemanticStructure& structure)
{
	writeRolesInLinks(log, node, structure.CommonChildLinks, u"Is proform of common child link",
	                  u"Is controller of common child link");
	writeRolesInLinks(log, node, structure.NonTreeLinks, u"Is proform of non-tree link",
	                  u"Is controller of non-tree link");
	for (const CSemanticStructureConjunctionLink& link : structure.ConjunctionLinks) {
		if (link.Head == &node)
			log.AddNodeLink(u"Is conjunction head", u"Conjunction link", &link);
		if (link.Conjunct == &node)
			log.AddNodeLink(u"Is conjunct", u"Conjunction link", &link);
	}
}

} // namespace

// A node of class DOG with the paradigm Noun and ID 7 reads "DOG"<Noun>(ID=7). The paradigm is
// there only once a model is set. Without a class, a node that has no parent is called a fake
// root, and one that has a parent shows empty quotes.
CUnicodeString CConstituent::GetDebugName() const
{
	CUnicodeString name = u"\"";
	if (Class != nullptr)
		name += GetDebugInfoOf(Class).Name();
	else if (Parent == nullptr)
		name += u"Fake root";
	name += u"\"";
	if (Model != nullptr)
		((name += u"<") += GetDebugInfoOf(&GetModelParadigm()).Name()) += u">";
	return name + u"(ID=" + UnicodeStr(ID) + u")";
}

void WriteConstituent(CXmlLog& log, const CConstituent& node, std::optional<std::u16string_view> title,
                      const CSemanticStructure* structure)
{
	// Leaves before any name is built, so a disabled log costs almost nothing, and the walk over
	// the subtree is spared too.
	if (!log.IsEnabled())
		return;
	// Kept in a variable because value_or may answer a view into it, which must stay valid while
	// the node is opened.
	const CUnicodeString name = node.GetDebugName();
	const CXmlLogNodeScope scope(&log, true, u"Constituent", title.value_or(name), &node, XNF_IsTreePreviewNode);
	log.AddStringAttribute(u"Name", name, XPF_IsPreview);
	log.AddIntAttribute(u"ID", node.ID, XPF_UseAttributeInTreePreview);
	writeMeaningOfConstituent(log, node);
	writeChildrenOfConstituent(log, node, structure);
	writeTranslationsOfConstituent(log, node);
	writeNamedProperties(log, node);
	if (node.TextInfo)
		WriteSourceTextInfo(log, *node.TextInfo);
	writeFlagsOfConstituent(log, node);
	// Without a structure the subtree is written all the same, only without the roles in links.
	if (structure != nullptr)
		writeRolesInStructure(log, node, *structure);
}
