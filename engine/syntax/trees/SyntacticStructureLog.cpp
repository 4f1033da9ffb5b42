/*
 * Writes a finished structure to the XML log as one node: its tree, its links, its qualities,
 * where it came from, and the links that go against the markup. Qualities are shown from two
 * sides, as sums over the whole tree and as shares of the single constituents, with the same
 * templates serving the proper and the link components. The nesting of the log follows the calls,
 * so each function closes the nodes it opens before it returns. Nothing is changed in the
 * structure, and both public functions return at once when the log is disabled.
 */
#include "syntax/trees/SyntacticStructureLog.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/SemanticSlot.h"
#include "syntax/precise/PreciseConstituentLog.h"

namespace {

// Indexed by the value of TStructureComponent, so the order must follow that enumeration. The
// assertion below compares only the number of names: two that are swapped would compile and
// mislabel their values. The leading spaces indent the terms under their total.
constexpr std::u16string_view StructureTermNames[] = {
	u"  ConstituentTreeQuality", u"  NonTreeLinksQuality",    u"  AdditionalConstraintsQuality",
	u"  EllipsisQuality",        u"  Collocations",           u"  LeftBracketOrder",
	u"  StatisticalDiathesis",   u"  ControllerMarkupPenalty"};
static_assert(std::size(StructureTermNames) == CStructureQuality::ComponentCount);

// Relies on the enumeration running from 0 without gaps up to Count.
template <class TComponent>
auto allQualityComponents()
{
	return std::views::iota(0, static_cast<int>(TComponent::Count)) |
	       std::views::transform([](int i) { return static_cast<TComponent>(i); });
}

void addStructureQualityAttribute(CXmlLog& log, std::u16string_view name, CQuality quality, int previewFlags = XPF_None)
{
	log.AddStringAttribute(name, FixedPointToString(quality), previewFlags);
}

// These link to all that have a share in a component, and answer its sum.
CQuality WriteProperQualityByConstituent(CXmlLog& log, const CPreciseConstituent& constituent,
                                         TProperComponent component)
{
	// Only shares other than zero get a link, but the search goes on below a zero. A constituent
	// with -2 whose children have 0 and -3 gives two links and the sum -5.
	CQuality sum = constituent.ProperQuality[component];
	if (sum != CQuality())
		log.AddNodeLink(FixedPointToString(sum), constituent.GetDebugName(), &constituent);
	for (const CPreciseChildSlot& slot : constituent.Children)
		sum += WriteProperQualityByConstituent(log, slot.Child(), component);
	return sum;
}

CQuality WriteLinkQualityByConstituent(CXmlLog& log, const CPreciseConstituent& constituent, TLinkComponent component)
{
	// Link quality belongs to the slot and not to the constituent, so the root has none of its
	// own, and the log links point to the filler link. Only the head of each slot counts;
	// alternatives behind its Next add nothing.
	CQuality sum;
	for (const CPreciseChildSlot& slot : constituent.Children) {
		const CQuality own = slot.Head().LinkQuality[component];
		if (own != CQuality())
			log.AddNodeLink(FixedPointToString(own), slot.Child().GetDebugName(), &slot.Head());
		sum += own + WriteLinkQualityByConstituent(log, slot.Child(), component);
	}
	return sum;
}

template <class TComponent>
void writeComponentSums(CXmlLog& log, std::u16string_view name, std::u16string_view title,
                        std::u16string_view totalName, const CPreciseConstituent& root,
                        CQuality (CPreciseConstituent::*sumOf)(TComponent) const)
{
	// The sums are collected before anything is written, because the total goes into the log ahead
	// of its components.
	CCompositeQuality<TComponent> sums;
	for (const TComponent component : allQualityComponents<TComponent>())
		sums.Add(component, (root.*sumOf)(component));
	log.OpenNode(name, title, nullptr, XNF_KeepOrder);
	addStructureQualityAttribute(log, totalName, sums.Total());
	for (const TComponent component : allQualityComponents<TComponent>())
		addStructureQualityAttribute(log, GetIndentedComponentName(component), sums[component]);
	log.CloseNode();
}

template <class TComponent>
void writeComponentShares(CXmlLog& log, std::u16string_view name, const CPreciseConstituent& root,
                          CQuality (*writeShares)(CXmlLog&, const CPreciseConstituent&, TComponent))
{
	log.OpenNode(name, {}, nullptr, XNF_KeepOrder);
	for (const TComponent component : allQualityComponents<TComponent>()) {
		const std::u16string_view indented = GetIndentedComponentName(component);
		// The name is made for an indented list, and here it serves as a title: two leading
		// spaces, for example, are cut by substr(2). It must contain something other than spaces,
		// or substr would throw.
		log.OpenNode(u"Quality", indented.substr(indented.find_first_not_of(u' ')), nullptr, XNF_KeepOrder);
		// The total is what writeShares returns, so the links to the constituents are already in
		// the node when this attribute is added.
		addStructureQualityAttribute(log, u"TotalQuality", writeShares(log, root, component),
		                             XPF_IsInvisible | XPF_IsPreview);
		log.CloseNode();
	}
	log.CloseNode();
}

// By default nothing is subtracted and the terms appear in full. With a term of -7 and -3 in the
// second quality, -4 is written.
void WriteStructureQualityTerms(CXmlLog& log, const CStructureQuality& quality, const CStructureQuality& without = {})
{
	for (const TStructureComponent term : allQualityComponents<TStructureComponent>())
		addStructureQualityAttribute(log, StructureTermNames[static_cast<int>(term)], quality[term] - without[term]);
}

// Those of both kinds are numbered through.
void writeLinksOfStructure(CXmlLog& log, const CSyntacticStructure& structure)
{
	// After three links of the first kind, numbered 0 to 2, the first external link gets 3. A kind
	// without links leaves no node and uses up no number.
	int id = 0;
	if (!structure.NonTreeLinks.empty()) {
		log.OpenNode(u"NonTreeLinks", {}, nullptr, XNF_KeepOrder);
		for (const CPreciseNonTreeLink* const link : structure.NonTreeLinks)
			WritePreciseNonTreeLink(log, *link, {}, id++);
		log.CloseNode();
	}
	if (!structure.ExternalNonTreeLinks.empty()) {
		log.OpenNode(u"ExternalNonTreeLinks", {}, nullptr, XNF_KeepOrder);
		for (const CPreciseExternalNonTreeLink* const link : structure.ExternalNonTreeLinks)
			WriteExternalNonTreeLink(log, *link, {}, id++);
		log.CloseNode();
	}
	// Conjunctions aren't among the link lists of the structure, so they are gathered from the
	// tree itself.
	CArray<CAdjacentChildrenLink> conjunctions;
	structure.Root->CollectLinksBetweenAdjacentChildren(conjunctions);
	WriteObjectNodes(log, u"ConjunctionLinks", conjunctions,
	                 [&](const CAdjacentChildrenLink& link) { WritePreciseConjunctionLink(log, link); });
}

void writeLinkAgainstMarkup(CXmlLog& log, const CPreciseConstituent& parent, const CPreciseChildSlot& slot, int number)
{
	// The number makes the node names differ within one structure.
	log.OpenGenericNode(u"LinkViolatesMarkup" + UnicodeStr(number));
	log.AddNodeLink(u"Parent", parent.GetDebugName(), &parent);
	log.AddNodeLink(u"Child", slot.Child().GetDebugName(), &slot.Child());
	WriteSurfaceSlotLink(log, parent.GetDictionary(), slot.SurfaceSlot, u"SurfaceSlot");
	// A link may have no semantic slot, and then the entry is left out.
	if (const CSemanticSlot* const meaning = slot.Head().SemanticSlot)
		WriteDictionaryObjectToXML(log, parent.GetDictionary(), TDictionaryObjectType::SemanticSlot,
		                           GetObjectId(meaning, meaning), u"SemanticSlot");
	log.CloseNode();
}

// The upper ones first.
void writeLinksAgainstMarkup(CXmlLog& log, const CPreciseConstituent& root)
{
	CArray<const CPreciseConstituent*> queue = {&root};
	int count = 0;
	// The queue grows while it is read, so it is walked by index: push_back may invalidate
	// iterators. The reference to the parent stays good, as it refers to the constituent and not
	// to the element of the queue.
	for (std::size_t i = 0; i < queue.size(); ++i) {
		const CPreciseConstituent& parent = *queue[i];
		for (const CPreciseChildSlot& slot : parent.Children) {
			// Any markup quality other than zero marks a violation. The child is queued in either
			// case, so that violations below a fitting link are found too.
			if (slot.Head().LinkQuality[TLinkComponent::Markup] != CQuality())
				writeLinkAgainstMarkup(log, parent, slot, count++);
			queue.push_back(&slot.Child());
		}
	}
}

} // namespace

void WriteStructureQuality(CXmlLog& log, const CSyntacticStructure& structure)
{
	if (!log.IsEnabled())
		return;
	const CPreciseConstituent& root = *structure.Root;
	log.OpenNode(u"Quality", {}, nullptr, XNF_KeepOrder);
	writeComponentSums(log, u"ProperQuality", u"TotalProperQuality", u"ProperQuality", root,
	                   &CPreciseConstituent::SumProperQualityComponent);
	writeComponentSums(log, u"LinkQuality", u"TotalLinksQuality", u"TotalQuality", root,
	                   &CPreciseConstituent::SumLinkQualityComponent);
	writeComponentShares(log, u"ProperQualityByConstituent", root, WriteProperQualityByConstituent);
	writeComponentShares(log, u"LinkQualityByConstituent", root, WriteLinkQualityByConstituent);

	addStructureQualityAttribute(log, u"FinalQuality", structure.GetFinalQuality());
	// The terms are written twice under the same names: first less the dependent quality,
	// following the final quality, and then in full after the total. The order of these calls is
	// what tells the two groups apart.
	WriteStructureQualityTerms(log, structure.Quality, structure.DependentQuality);
	addStructureQualityAttribute(log, u"Quality", structure.Quality.Total(), XPF_IsPreview);
	WriteStructureQualityTerms(log, structure.Quality);
	log.CloseNode();
}

void WriteSyntacticStructure(CXmlLog& log, const CSyntacticStructure& structure,
                             std::optional<std::u16string_view> title, TStructureOrigin origin)
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"SyntacticStructure", title, &structure, XNF_UseChildTreePreview);
	// The tree writer takes a single list, so both kinds are joined through their common base.
	CArray<const CBaseNonTreeLink*> links(structure.NonTreeLinks.begin(), structure.NonTreeLinks.end());
	links.insert(links.end(), structure.ExternalNonTreeLinks.begin(), structure.ExternalNonTreeLinks.end());
	WritePreciseConstituent(log, *structure.Root, {}, TPreciseLogMode::BestTree, nullptr, links);
	writeLinksOfStructure(log, structure);
	WriteStructureQuality(log, structure);
	// Repeated from the quality node, so that it can be read on the structure itself.
	addStructureQualityAttribute(log, u"FinalQuality", structure.GetFinalQuality());

	// Without an original tree no origin is written at all, not even the link set. Otherwise the
	// caller's choice decides which of the two is linked.
	if (structure.OriginalTree != nullptr) {
		if (origin == TStructureOrigin::LinkSet)
			log.AddNodeLink(u"OriginalNonTreeLinkSet", u"OriginalNonTreeLinkSet", structure.OriginalNonTreeLinkSet);
		else
			log.AddNodeLink(u"OriginalTree", structure.OriginalTree->GetDebugName(), structure.OriginalTree);
	}
	writeLinksAgainstMarkup(log, *structure.Root);
	log.CloseNode();
}
