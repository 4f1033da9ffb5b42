/*
 * Writes a semantic tree and the links outside it to the XML log. CSemanticTreeLog walks
 * depth-first from one constituent: a node gets its place, its word, its rule lists and
 * collocations, then its children through tree links, and last its punctuation. The set of written
 * constituents belongs to the caller and is shared by the whole walk; a link whose child is
 * already in it refers to that child and doesn't write the subtree again. Links outside the tree
 * go through free functions that name constituents by caption and address and never expand them.
 */
#include "dictionary/expressions/Collocation.h"
#include "dictionary/expressions/CollocationLog.h"
#include "dictionary/file/DictionaryObjectLink.h"
#include "results/sentence/SemanticSentenceImpl.h"
#include "results/sentence/SemanticSentenceLog.h"

namespace {

constexpr int ShownInTree = XPF_UseAttributeInTreePreview;
// For values made up just for the preview line, such as the "+" prefix or the joined term names.
constexpr int ShownInTreeOnly = XPF_UseAttributeInTreePreview | XPF_IsInvisible;

// Captions are asked for through this check before anything else of the core is used, which is why
// writeWord and writeLinkToChild can dereference Core directly.
const CSemanticCoreImpl& getLoggedCore(const CSemanticConstituentImpl& constituent)
{
	Verify(constituent.Core != nullptr, "a constituent has no core");
	return *constituent.Core;
}

// No numbers give an empty string. The separator differs by caller: "," for constituents, ", " for
// links outside the tree.
CUnicodeString listStructureNumbers(const CStructureNumbers& numbers, std::u16string_view separator)
{
	CUnicodeString list;
	for (const int number : numbers.Get())
		AppendListed(list, separator, UnicodeStr(number));
	return list;
}

class CSemanticTreeLog {
	using CNode = CSemanticConstituentImpl;

public:
	CSemanticTreeLog(CXmlLog& log, const CSemanticDictionary& dictionary, CWrittenConstituents& written)
		: log(log), dictionary(dictionary), written(written)
	{
	}

	void WriteConstituent(const CNode& constituent, std::u16string_view prefix)
	{
		// Entered before the children are walked, so that a link further down leading back here
		// finds this constituent in the set and writes a reference. Entered afterwards, a cycle
		// would recurse without end.
		written.insert(&constituent);
		// The constituent's address goes with the node, and AddNodeLink is given the same address
		// wherever else this constituent is mentioned, so a copy can't be passed in its place.
		const CXmlLogNodeScope node(&log, true, u"Constituent", Format(u"%0: %1", {prefix, captionOf(constituent)}),
		                            &constituent, XNF_IsTreePreviewNode);
		writePlace(constituent);
		writeWord(constituent);
		WriteObjectList(log, dictionary, u"CommunicativeForms", TType::CommunicativeForm,
		                constituent.GetCommunicativeForms());
		WriteObjectList(log, dictionary, u"EllipsisTemplates", TType::EllipsisTemplate,
		                constituent.GetEllipsisTemplates());
		writeCollocations(constituent);
		WriteConstituentChildren(constituent);
		writePunctuation(constituent);
	}

private:
	using TType = TDictionaryObjectType;

	CXmlLog& log;
	const CSemanticDictionary& dictionary;
	CWrittenConstituents& written;

	CUnicodeString captionOf(const CNode& constituent) const
	{
		return getLoggedCore(constituent).GetCaption(dictionary);
	}
	// The result is a view of either the dictionary's name or the caller's text, so `otherwise`
	// has to outlive its use; the callers pass literals.
	std::u16string_view nameOf(TType type, std::int32_t number, std::u16string_view otherwise) const
	{
		const std::u16string_view name = GetNumberedObjectName(dictionary, type, number);
		return name.empty() ? otherwise : name;
	}
	// A false condition writes nothing: a missing attribute means "no".
	void markIf(bool condition, std::u16string_view name, int previewFlags = XPF_None)
	{
		if (condition)
			log.AddStringAttribute(name, u"yes", previewFlags);
	}

	void writePlace(const CNode& constituent)
	{
		log.AddStringAttribute(u"StructureNumbers", listStructureNumbers(constituent.StructureNumbers, u","));
		log.AddIntAttribute(u"BeginPosition", constituent.Begin);
		log.AddIntAttribute(u"EndPosition", constituent.End);
		log.AddIntAttribute(u"LogBegin", constituent.LogBegin);
		log.AddIntAttribute(u"LogEnd", constituent.LogEnd);
		// This is the constituent's own number; writeWord adds the core's GenericId under the name
		// ConstituentId. The two are separate values.
		log.AddIntAttribute(u"SemanticConstituentId", constituent.Id);
		log.AddStringAttribute(u"BestTreeQuality", FormatWithDecimals(constituent.GetBestTreeQuality(), 4),
		                       ShownInTree);
		const SembraEngine::ISemanticSentence& sentence = constituent.GetSentence();
		// Roots are compared by address, not by number, and a sentence may have several of them,
		// one for each structure.
		for (int i = 0; i < sentence.GetStructureRootsCount(); ++i)
			markIf(&sentence.GetStructureRoot(i) == &constituent, u"IsRoot");
	}

	void writeWord(const CNode& constituent)
	{
		const CSemanticCoreImpl& core = *constituent.Core;
		WriteSemanticCoreToXml(log, core, dictionary, TLoggedForms::All);
		if (const CUnicodeString name = core.GetCaptionClassName(dictionary); !name.empty())
			log.AddStringAttribute(u"PreviewClass", name, ShownInTreeOnly);
		// A core with the text "house" at 4 to 9 gives "house(4,9)". GetText prefers the core's
		// own Text, so the word shown can differ from the sentence's characters at these
		// positions.
		log.AddStringAttribute(u"SourceTextInfo",
		                       Format(u"%0(%1,%2)", {core.GetText(), UnicodeStr(core.Begin), UnicodeStr(core.End)}),
		                       ShownInTree);
		markIf(constituent.IsCollocationRoot(), u"IsCollocationRoot", ShownInTree);
		markIf(constituent.IsCollocationPart(), u"IsCollocationPart", ShownInTree);
		log.AddIntAttribute(u"ConstituentId", core.GenericId, ShownInTree);
	}

	void writeCollocations(const CNode& constituent)
	{
		writeCollocationItems(constituent);
		writeTerms(constituent);

		CArray<SembraEngine::ISemanticCore*> cores;
		constituent.GetCores(cores);
		// With fewer than two cores the list would add nothing to the core that writeWord has
		// written.
		if (cores.size() < 2)
			return;
		const CXmlLogNodeScope node(&log, true, u"AllCores");
		// The cast is unchecked: whatever GetCores returns must be a CSemanticCoreImpl. Forms are
		// left out here, while writeWord asks for all of them.
		for (const SembraEngine::ISemanticCore* const core : cores)
			WriteSemanticCoreToXml(log, static_cast<const CSemanticCoreImpl&>(*core), dictionary, TLoggedForms::None);
	}

	void writeCollocationItems(const CNode& constituent)
	{
		CArray<std::int32_t> items;
		constituent.GetCollocationItemIds(items);
		if (items.empty())
			return;
		const CXmlLogNodeScope node(&log, true, u"Node", u"Collocations");
		log.AddIntAttribute(u"Size", static_cast<std::int32_t>(items.size()));
		for (const TObjectId item : items)
			WriteCollocationItemLink(log, dictionary, item, u"CollocationElement");
	}

	void writeTerms(const CNode& constituent)
	{
		CArray<SembraEngine::ISemanticCollocationMatch*> terms;
		constituent.GetCollocationMatchesOfKind(SembraEngine::TCollocationType::Term, terms);
		// Matches without a collocation go before the test for emptiness, so that a constituent
		// having no others gets no Terms node, and so that the loop below never resolves
		// NoObjectId.
		std::erase_if(terms, [](const auto* term) { return term->GetCollocation() == NoObjectId; });
		if (terms.empty())
			return;
		CUnicodeString names;
		log.OpenGenericNode(u"Terms");
		for (const SembraEngine::ISemanticCollocationMatch* const term : terms) {
			const void* const record = ResolveObjectId<CCollocation>(&dictionary.Header(), term->GetCollocation());
			const CUnicodeString name =
				Format(u"[%0]:%1", {GetDebugInfoOf(record).Name(),
			                        nameOf(TType::SemanticClass, term->GetParentClass(), u"<none>")});
			const CDictionaryObjectLink link = {dictionary.GetLanguage(), term->GetCollocation(),
			                                    static_cast<std::int32_t>(TType::Collocation)};
			log.AddXmlInDllLink(u"Term", name, link.ToString());
			AppendListed(names, u";", name);
		}
		// Closed by hand before TermNames is added, because that attribute belongs to the
		// constituent's node and not to Terms.
		log.CloseNode();
		log.AddStringAttribute(u"TermNames", names, ShownInTreeOnly);
	}

	void writePunctuation(const CNode& constituent)
	{
		const CXmlLogNodeScope all(&log, !constituent.PunctuationVariants.empty(), u"PunctuationVariants");
		int index = 0;
		for (const auto& [left, right] : constituent.PunctuationVariants) {
			// Variants are numbered from zero in their stored order: Variant0, Variant1 and so on.
			const CXmlLogNodeScope node(&log, true, u"Variant", Format(u"Variant%0", {UnicodeStr(index++)}));
			// -1 means that this side has no punctuator. A variant with -1 on both sides still
			// gets its node and uses up a number.
			if (left != -1)
				WriteNumberedObject(log, dictionary, TType::Punctuator, left, u"LeftPunctuator");
			if (right != -1)
				WriteNumberedObject(log, dictionary, TType::Punctuator, right, u"RightPunctuator");
		}
	}

	// --- Children

	static const CSemanticTreeLink& linkOf(const CNode& parent, int child, int index)
	{
		// The cast is unchecked and relies on tree links being CSemanticTreeLink objects.
		return static_cast<const CSemanticTreeLink&>(parent.GetChildLink(child, index));
	}

	void WriteConstituentChildren(const CNode& parent)
	{
		// A child is an index here, not a constituent: behind each index there may be no link, one
		// link or several alternative ones.
		const auto children = std::views::iota(0, parent.GetChildAlternativeCount());
		// One child with several links, or a sentence that is a semantic graph, puts all children
		// into the grouped layout, so that siblings look alike. Link counts 1, 2, 1 send all three
		// to writeAlternatives; counts 1, 0, 1 send just the middle one there.
		const bool hasAlternatives =
			parent.GetSentence().GetSentenceType() == SembraEngine::ST_SemanticGraph ||
			std::ranges::any_of(children, [&](int child) { return parent.GetChildLinkCount(child) > 1; });
		const CXmlLogNodeScope node(&log, !children.empty(), u"Array", u"Children", nullptr,
		                            XNF_IncludeInParentTreePreviewNode);
		for (const int child : children) {
			// A child without links has to take this branch in either layout, since writeOnlyLink
			// reads link 0 unconditionally.
			if (hasAlternatives || parent.GetChildLinkCount(child) == 0)
				writeAlternatives(parent, child);
			else
				writeOnlyLink(parent, child);
		}
	}

	void writeAlternatives(const CNode& parent, int child)
	{
		const int count = parent.GetChildLinkCount(child);
		// The heading takes the surface slot of the first alternative. Others may have a different
		// slot, which each link writes among its own attributes. Without links the undefined slot
		// is looked up, and "Unknown" stands in if it has no name.
		const std::uint16_t slot = count > 0 ? linkOf(parent, child, 0).SurfaceSlot : UndefinedSurfaceSlot;
		const CXmlLogNodeScope node(
			&log, true, u"TreeLink",
			Format(u"ChildAlternatives: %0", {nameOf(TType::SurfaceSlotInfo, slot, u"Unknown")}), nullptr,
			XNF_IncludeInParentTreePreviewNode);
		// Conjunction data belongs to the child index and not to a single link, so it is written
		// once on the group, and the links below get an empty callback.
		writeConjunction(parent, child);
		for (int i = 0; i < count; ++i) {
			const CSemanticTreeLink& link = linkOf(parent, child, i);
			WriteSemanticTreeLink(link, CUnicodeString(nameOf(TType::SemanticSlotInfo, link.SemanticSlot, u"NotFound")),
			                      i > 0, [] {});
		}
	}

	void writeOnlyLink(const CNode& parent, int child)
	{
		const CSemanticTreeLink& link = linkOf(parent, child, 0);
		// Copied into a string of its own because the semantic slot may be appended. Surface slot
		// S and semantic slot M are listed together; with an undefined semantic slot the heading
		// is S alone.
		CUnicodeString slots(nameOf(TType::SurfaceSlotInfo, link.SurfaceSlot, u"Unknown"));
		if (link.SemanticSlot != UndefinedSemanticSlot)
			AppendListed(slots, u",", nameOf(TType::SemanticSlotInfo, link.SemanticSlot, u""));
		// There is no group node here to hold the conjunction data, so it goes into the link's
		// node by way of the callback.
		WriteSemanticTreeLink(link, slots, false, [&] { writeConjunction(parent, child); });
	}

	void writeConjunction(const CNode& parent, int child)
	{
		markIf(parent.HasConjunction(child), u"HasConjunction");
		if (parent.HasConjunction(child)) {
			WriteObjectList(log, dictionary, u"ConjunctionRules", TType::ConjunctionRule,
			                parent.GetConjunctionRules(child));
		}
		// The orphan marks don't depend on HasConjunction and may appear without it.
		markIf(parent.IsLeftOrphanConjunct(child), u"LeftOrphanConjunct");
		markIf(parent.IsRightOrphanConjunct(child), u"RightOrphanConjunct");
	}

	// In the viewer's tree a link stands for a child that was shown before.
	template <class TWriteFirst>
	void WriteSemanticTreeLink(const CSemanticTreeLink& link, const CUnicodeString& slots, bool isFurtherAlternative,
	                           TWriteFirst writeFirst)
	{
		// Looked up once, before the child is written: WriteConstituent puts the child into the
		// set, and a later lookup would always find it. The flags, the body and the closing link
		// below must all follow the same answer.
		const bool isChildWritten = written.contains(link.Child);
		// A first link is folded into the preview of the child written inside it. A repeated link
		// has no such child node, so it becomes a preview node itself.
		const int flags =
			isChildWritten ? XNF_IsTreePreviewNode : XNF_IncludeInChildTreePreviewNode | XNF_UseChildTreePreview;
		CXmlLogNodeScope node(&log, true, u"TreeLink", Format(u"TreeLink: %0", {slots}), &link, flags);
		writeFirst();
		WriteSemanticTreeLinkAttributes(link, isFurtherAlternative);
		isChildWritten ? writeLinkToChild(*link.Child) : WriteConstituent(*link.Child, u"ChildConstituent");
		// Closed early so that the invisible link below lands in the enclosing Children or
		// ChildAlternatives node. It points to this link's node if the child was written before,
		// otherwise to the child's node.
		node.Close();
		log.AddNodeLink(u"Child", u"", isChildWritten ? static_cast<const void*>(&link) : link.Child,
		                XPF_IsInvisible | XPF_AddChildToTreePreviewNode);
	}

	void WriteSemanticTreeLinkAttributes(const CSemanticTreeLink& link, bool isFurtherAlternative)
	{
		AddFlagAttribute(log, u"IsApprovedByParallelText", link.IsApproved);
		log.AddNodeLink(u"ParentConstituent", captionOf(*link.Parent), link.Parent);
		// Marks the second and later alternatives of one child; the first has no prefix, and
		// neither has an only link.
		if (isFurtherAlternative)
			log.AddStringAttribute(u"PreviewPrefix", u"+", ShownInTreeOnly);
		log.AddStringAttribute(u"BSQ Diff", FixedPointToString(link.BsqDiff), ShownInTree);
		WriteSemanticSlotAttributeByIndex(log, dictionary, link.SemanticSlot, u"SemanticSlot", ShownInTree);
		WriteSurfaceSlotAttributeByIndex(log, dictionary, link.SurfaceSlot, u"SurfaceSlot", ShownInTree);
		WriteObjectList(log, dictionary, u"AgreementRuleVariants", TType::AgreementRuleVariant,
		                link.GetAgreementRuleVariants());
	}

	void writeLinkToChild(const CNode& child)
	{
		// Stands in for the whole subtree, which is already elsewhere in the log. captionOf also
		// checks the core that the next line dereferences.
		log.AddNodeLink(u"ChildConstituent", captionOf(child), &child);
		const CUnicodeString name = child.Core->GetCaptionClassName(dictionary);
		// A class named C is previewed as "C ->", and a child without a class name as "... ->".
		log.AddStringAttribute(u"PreviewClass", Format(u"%0 ->", {name.empty() ? u"..." : std::u16string_view(name)}),
		                       ShownInTreeOnly);
	}
};

// --- Links outside the tree

// Nothing for one that the dictionary lacks.
void writeRuleOfSentenceLink(CXmlLog& log, const CSemanticNonTreeLinkBaseImpl& link,
                             const CSemanticDictionary& dictionary)
{
	// The number alone doesn't tell which kind of rule it belongs to; the link's type selects the
	// lookup.
	const std::int32_t id = link.ModelRuleTarvikId;
	TObjectId rule = NoObjectId;
	// The lookups fill `rule` while the arguments of writeIf are evaluated, so it is set by the
	// time the body reads it through the captured reference.
	const auto writeIf = [&](bool isFound, TDictionaryObjectType type) {
		if (isFound)
			WriteDictionaryObjectToXML(log, dictionary, type, rule);
	};
	using enum SembraEngine::TNonTreeLinkType;
	using enum TDictionaryObjectType;
	switch (link.Type) {
	case Anaphoric:
		return writeIf(dictionary.FindReferentialControlRuleVariantByTarvikId(id, rule), ReferentialControlRuleVariant);
	case Elliptic:
		// An ellipsis template is found by two values, the number and the index; the other kinds
		// need the number alone.
		return writeIf(dictionary.FindEllipsisTemplateByTarvikIdAndIndex(id, link.ModelRuleIndex, rule),
		               EllipsisTemplate);
	case CommonChild:
		return writeIf(dictionary.FindConjunctionCommonSlotRuleByTarvikId(id, rule), ConjunctionCommonSlotRule);
	case StructControl:
	case StructControlForEllipsis:
	case Movement:
		return writeIf(dictionary.FindSlotControlRuleVariantByTarvikId(id, rule), SlotControlRuleVariant);
	// Unknown and AnaphoricEntity end here: their links show the rule's number, written by the
	// caller, but no rule object.
	default:
		return;
	}
}

// The part common to both kinds of link outside the tree. It ends with the proforms, and the
// callers then add the controller in their own way.
void WriteSemanticNonTreeLinkBase(CXmlLog& log, const CSemanticNonTreeLinkBaseImpl& link,
                                  const CSemanticDictionary& dictionary)
{
	using enum SembraEngine::TNonTreeLinkType;
	static constexpr std::pair<SembraEngine::TNonTreeLinkType, std::u16string_view> typeNames[] = {
		{Unknown, u"Unknown"},
		{StructControl, u"StructControl"},
		{StructControlForEllipsis, u"StructControlForEllipsis"},
		{Movement, u"Movement"},
		{Anaphoric, u"Anaphoric"},
		{Elliptic, u"Elliptic"},
		{CommonChild, u"CommonChild"},
		{AnaphoricEntity, u"AnaphoricEntity"}};
	log.AddStringAttribute(u"Type", GetEnumeratorName(typeNames, link.Type));
	AddFlagAttribute(log, u"IsClassReplicating", link.ReplicatesClass);
	AddFlagAttribute(log, u"IsCoreferentialLink", link.IsCoreferential);
	// -1 means that the link comes from no rule; neither the number nor a lookup is written then.
	if (link.ModelRuleTarvikId != -1) {
		log.AddIntAttribute(u"ModelRuleTarvikId", link.ModelRuleTarvikId);
		writeRuleOfSentenceLink(log, link, dictionary);
	}
	AddFlagAttribute(log, u"ControllerAndProformHaveTheSameGrammarValue", link.HaveTheSameGrammarValue);
	AddFlagAttribute(log, u"IsImproperLink", link.IsImproper);
	log.AddStringAttribute(u"StructureNumbers", listStructureNumbers(link.StructureNumbers, u", "));
	WriteConstituentLinks(log, link.GetProformVariants(), dictionary, u"Proform", u"ProformVariant");
}

} // namespace

void WriteSemanticConstituent(CXmlLog& log, const CSemanticConstituentImpl& constituent,
                              const CSemanticDictionary& dictionary, CWrittenConstituents& written)
{
	// With the log disabled nothing is added to `written` either. When enabled, the given
	// constituent is written even if the set already holds it, since only links consult the set.
	if (log.IsEnabled())
		CSemanticTreeLog(log, dictionary, written).WriteConstituent(constituent, u"Constituent");
}

void WriteConstituentLinks(CXmlLog& log, std::span<CSemanticConstituentImpl* const> constituents,
                           const CSemanticDictionary& dictionary, std::u16string_view firstName,
                           std::u16string_view otherName)
{
	for (const CSemanticConstituentImpl* const constituent : constituents) {
		// Three proforms are named Proform, ProformVariant, ProformVariant. The first is
		// recognised by its address, and front() is read only inside the loop, so an empty span
		// writes nothing.
		log.AddNodeLink(constituent == constituents.front() ? firstName : otherName,
		                getLoggedCore(*constituent).GetCaption(dictionary), constituent);
	}
}

void WriteSemanticNonTreeLink(CXmlLog& log, const CSemanticNonTreeLinkImpl& link, const CSemanticDictionary& dictionary)
{
	WriteSemanticNonTreeLinkBase(log, link, dictionary);
	// Controllers of this kind are constituents at hand, so they are linked as nodes, just like
	// the proforms.
	WriteConstituentLinks(log, link.GetControllerVariants(), dictionary, u"Controller", u"ControllerVariant");
}

void WriteSemanticExternalNonTreeLink(CXmlLog& log, const CSemanticExternalNonTreeLinkImpl& link,
                                      const CSemanticDictionary& dictionary)
{
	WriteSemanticNonTreeLinkBase(log, link, dictionary);
	// The controller is known here by its sentence's GUID and a number only, so there is no node
	// to link to and no caption to show.
	log.AddStringAttribute(u"ContollerSentenceGUID", link.ControllerSentenceGuid);
	log.AddIntAttribute(u"ControllerConstituentId", link.ControllerConstituentId);
}
