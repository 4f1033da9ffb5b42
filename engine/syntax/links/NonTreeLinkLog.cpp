/*
 * Writes links into the XML debug log. The writers of whole links first ask whether the log is on,
 * so that captions and descriptions are not built in vain, then open a node and fill it through
 * the small helpers. WriteNonTreeLinkCommon opens no node of its own: it adds to the one its
 * caller has opened, and so serves links with a controller in the tree and external ones alike.
 * Other links are mentioned by description and address; only variants are written out in full.
 */
#include "dictionary/file/ObjectLog.h"
#include "semantics/structure/Constituent.h"
#include "syntax/coordination/ConjunctionLinkModel.h"
#include "syntax/links/NonTreeLink.h"

namespace {

// Indexed by ENonTreeLinkQualityComponent, so the order must follow that enumeration; the
// assertion below compares only the number of titles.
constexpr std::u16string_view NonTreeLinkComponentTitles[] = {u"  Rule",
                                                              u"  Path",
                                                              u"  MultipleFilling",
                                                              u"  ReferentialDistance",
                                                              u"  EmergencyMode",
                                                              u"  ProformAttachment",
                                                              u"  SubstitutedChild",
                                                              u"  Ellipsis",
                                                              u"  Agreement",
                                                              u"  Classifier",
                                                              u"  Markup"};
static_assert(std::size(NonTreeLinkComponentTitles) == CNonTreeLinkQuality::ComponentCount);

void writeLinkEnd(CXmlLog& log, std::u16string_view name, const CPreciseConstituent* end)
{
	if (end != nullptr)
		log.AddNodeLink(name, end->GetDebugName(), end);
}

void writeLinkEndSlot(CXmlLog& log, std::u16string_view name, const CBaseNonTreeLink& link,
                      const CSurfaceSlotInstance* slot)
{
	// The proform must exist even if the slot is missing, since its dictionary is read first. A
	// slot of another dictionary is passed over, because it could not be named through this one.
	const CSemanticDictionary& dictionary = link.Proform->GetDictionary();
	if (slot != nullptr && &CSemanticDictionary::Of(slot) == &dictionary)
		WriteSurfaceSlotLink(log, dictionary, slot, name);
}

void writeLinkReference(CXmlLog& log, std::u16string_view name, const CBaseNonTreeLink* link)
{
	if (link != nullptr)
		log.AddNodeLink(name, link->GetDescription(), link);
}

void writeLinkReferences(CXmlLog& log, std::u16string_view title, const CShortArray<CBaseNonTreeLink*, 2>& links)
{
	const CXmlLogNodeScope node(&log, !links.empty(), u"Array", title);
	// Entries are titled by their index. A null entry is skipped but keeps its number: with the
	// second of three missing, the log shows 0 and 2.
	for (int i = 0; i < links.size(); ++i)
		writeLinkReference(log, UnicodeStr(i), links[i]);
}

void writeLinkMark(CXmlLog& log, std::u16string_view name, bool isSet)
{
	log.AddStringAttribute(name, isSet ? u"yes" : u"");
}

void writeModelOfLink(CXmlLog& log, const CBaseNonTreeLink& link)
{
	// The controller goes first here, whereas the methods of the models take the proform first.
	// Both are sets of the same type, so the compiler would not notice a swap.
	if (link.Model != nullptr)
		WriteNonTreeLinkModel(log, *link.Model, link.GetControllerGrammarValue(), link.Proform->GrammarValue);
}

// The group is only referred to, but each variant is written as a full node by
// WritePreciseNonTreeLink, which comes back here for the variants of that variant. A list must
// therefore never lead back to its own link, or the recursion would not end.
void writeVariantsOfLink(CXmlLog& log, const CPreciseNonTreeLink& link)
{
	writeLinkReference(log, u"VariantGroup", link.VariantGroup);
	const CXmlLogNodeScope node(&log, !link.VariantList.empty(), u"Array", u"VariantList");
	for (const CPreciseNonTreeLink* const variant : link.VariantList)
		WritePreciseNonTreeLink(log, *variant, variant->GetDescription());
}

} // namespace

void WriteNonTreeLinkCommon(CXmlLog& log, const CBaseNonTreeLink& link, int id)
{
	if (!log.IsEnabled())
		return;
	writeLinkEnd(log, u"Proform", link.Proform);
	writeLinkEnd(log, u"ProformParent", link.ProformParent);
	writeLinkEndSlot(log, u"ProformSlot", link, link.ProformSlot);

	log.AddStringAttribute(u"Quality", FixedPointToString(link.Quality.Total()));
	for (int i = 0; i < CNonTreeLinkQuality::ComponentCount; ++i)
		log.AddStringAttribute(NonTreeLinkComponentTitles[i],
		                       FixedPointToString(link.Quality[static_cast<ENonTreeLinkQualityComponent>(i)]));
	log.AddStringAttribute(u"FinalQuality", FixedPointToString(link.GetFinalQuality()));

	writeLinkReference(log, u"BaseLink", link.BaseLink);
	writeLinkReferences(log, u"GoesThrough", link.GoesThrough);
	writeLinkReferences(log, u"AdditionalDependencies", link.AdditionalDependencies);
	writeLinkMark(log, u"IsClassReplicating", link.Model != nullptr && link.Model->IsClassReplicating());
	writeLinkMark(log, u"IsRequired", link.IsRequired);
	if (id != NoNonTreeLinkId)
		log.AddIntAttribute(u"ID", id);
}

void WritePreciseNonTreeLink(CXmlLog& log, const CPreciseNonTreeLink& link, std::optional<std::u16string_view> title,
                             int id)
{
	if (!log.IsEnabled())
		return;
	// Only a missing title gives the default caption; a title that is present but empty is kept as
	// it is.
	const CUnicodeString caption = title ? CUnicodeString(*title) : u"NonTreeLink: " + link.GetDescription();
	const CXmlLogNodeScope node(&log, true, u"Node", caption, &link);
	writeLinkEnd(log, u"Controller", link.Controller);
	// The slot is written only together with the parent. It is looked up in the dictionary of the
	// proform, not in that of the controller.
	if (link.ControllerParent != nullptr) {
		writeLinkEnd(log, u"ControllerParent", link.ControllerParent);
		writeLinkEndSlot(log, u"ControllerSlot", link, link.ControllerSlot);
	}
	WriteNonTreeLinkCommon(log, link, id);
	writeModelOfLink(log, link);
	writeVariantsOfLink(log, link);
	writeLinkMark(log, u"IsCommonChildLink", link.SharesCommonChild());
	writeLinkMark(log, u"IsImproperLink", link.IsImproperLink);
}

void WriteExternalNonTreeLink(CXmlLog& log, const CPreciseExternalNonTreeLink& link,
                              std::optional<std::u16string_view> title, int id)
{
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope node(&log, true, u"Node", title.value_or(u"ExternalNonTreeLink"), &link);
	WriteNonTreeLinkCommon(log, link, id);
	log.AddNodeLink(u"Controller", link.GetControllerName(), link.Controller);
	writeModelOfLink(log, link);
}

void WritePreciseConjunctionLink(CXmlLog& log, const CAdjacentChildrenLink& link)
{
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope node(&log, true, u"Node", u"PreciseConjunctionLink", &link);
	writeLinkEnd(log, u"Head", link.LeftChild);
	writeLinkEnd(log, u"Conjunct", link.RightChild);
	// Without a conjunction only the two ends are logged. With one, both children must exist,
	// since their grammar values are read for the agreement.
	if (link.Conjunction != nullptr) {
		WriteConjunctionLinkModelAgreement(log, *link.Conjunction, link.LeftChild->GrammarValue,
		                                   link.RightChild->GrammarValue, u"Model");
		WriteConjunctionLinkModel(log, *link.Conjunction);
	}
}
