/*
 * Writes the finished graph to the debug log. The root trees come first, in text order, then the
 * attachments and links of the one constituent chosen by DebugConstituentId, and last an attribute
 * for each link that tells where its proform stands. WriteGraphToXml leads through these steps and
 * hands the checker to the helpers, which only read it. Without an output mode, an enabled log and
 * at least one root, nothing is written.
 */
#include "context/EngineContext.h"
#include "dictionary/file/ObjectLog.h"
#include "syntax/control/GraphControlChecker.h"
#include "syntax/links/NonTreeLink.h"

namespace {

// Precise variants of one word share the generic Id, so details are written for each of them.
bool isChosenForDetails(const CGraphControlChecker& checker, const CPreciseConstituent& constituent)
{
	return constituent.IsOvert() && constituent.GenericConstituent->Id == checker.DebugConstituentId;
}

// From left to right, the longer one first, then the better one.
void writeRootsInTextOrder(CXmlLog& log, CGraphControlChecker::CRoots roots, TPreciseLogMode mode)
{
	CPreciseConstituents sorted(roots.begin(), roots.end());
	// Begin sorts upwards, while the negated End and quality put larger values first: a root from
	// 0 to 5 comes before one from 0 to 3.
	std::ranges::stable_sort(sorted, {}, [](const CPreciseConstituent* root) {
		return std::tuple(root->Begin, -root->End, -root->BestSubtreeQuality);
	});
	// The set outlives the single call, so what one root has written is known when the next is
	// written.
	CHashSet<const CPreciseConstituent*> written;
	for (const CPreciseConstituent* const root : sorted)
		WritePreciseConstituent(log, *root, {}, mode, &written);
}

void writeAttachmentsOfChosenParent(CXmlLog& log, const CGraphControlChecker& checker)
{
	constexpr std::u16string_view Name = u"SubsitutedConstituents";
	const CXmlLogNodeScope all(&log, !checker.Attachments.empty(), Name, {}, nullptr, XNF_KeepOrder);
	CHashSet<TConstituentIdentity> written;
	// An identity turns up here once for each of its attachments. The set lets the group be
	// written at the first of them, and ValuesOf then lists them all.
	for (const auto& [identity, first] : checker.Attachments) {
		if (!isChosenForDetails(checker, *first.Parent) || !written.insert(identity).second)
			continue;
		const CXmlLogNodeScope ofParent(&log, true, Name, UnicodeStr(static_cast<std::int64_t>(identity)));
		for (const CRequiredFillingEntry& attachment : checker.Attachments.ValuesOf(identity))
			WriteSubstitutedPreciseConstituent(log, attachment);
	}
}

void writeLinksOfChosenParent(CXmlLog& log, const CGraphControlChecker& checker)
{
	constexpr std::u16string_view Name = u"NotTreeLinks";
	const CXmlLogNodeScope all(&log, !checker.LinksByParent.empty(), Name, Name, nullptr, XNF_KeepOrder);
	std::int64_t ordinal = 0; // copies share their identity, and addresses differ from run to run
	for (const auto& [parent, links] : checker.LinksByParent) {
		// Counted before the filter, so the number is the place of the parent in the whole index
		// and doesn't depend on which constituent is chosen.
		++ordinal;
		if (links.empty() || !isChosenForDetails(checker, *parent))
			continue;
		const CXmlLogNodeScope ofParent(&log, true, Name, UnicodeStr(ordinal));
		for (const CPreciseNonTreeLink* const link : links) {
			WritePreciseConstituent(log, *link->Proform);
			WritePreciseNonTreeLink(log, *link);
		}
	}
}

CUnicodeString describePlaceOfProform(const CBaseNonTreeLink& link)
{
	// This must come first, since the slot is read only for a proform that has a parent.
	if (link.ProformParent == nullptr)
		return u"0";
	CUnicodeString place = link.ProformParent->GetDebugName();
	place += u' ';
	place += GetDebugInfoOf(&link.ProformSlot->GetSlot()).Name();
	return place;
}

} // namespace

void CGraphControlChecker::WriteGraphToXml(CRoots roots, TGraphKind kind) const
{
	CXmlLog& log = GetCurrentDebugLog();
	// The mode is optional and is dereferenced below, so this test has to precede any output.
	if (!OutputMode || roots.empty() || !log.IsEnabled())
		return;
	std::optional<std::u16string_view> title;
	if (kind == TGraphKind::Emergency)
		title = u"EmergencySyntacticPreciseConstituentsGraph";
	const CXmlLogNodeScope graph(&log, true, u"SyntacticPreciseConstituentsGraph", title, nullptr, XNF_KeepOrder);

	writeRootsInTextOrder(log, roots, *OutputMode);
	if (DebugConstituentId != CGenericConstituent::NoConstituent) {
		const CXmlLogNodeScope details(&log, true, u"ProformParent - DetailedOutput", {}, nullptr, XNF_KeepOrder);
		writeAttachmentsOfChosenParent(log, *this);
		writeLinksOfChosenParent(log, *this);
	}
	for (const auto& [proform, links] : LinksByProform) {
		for (const CPreciseNonTreeLink* const link : links)
			log.AddStringAttribute(link->GetDescription(), describePlaceOfProform(*link));
	}
}
