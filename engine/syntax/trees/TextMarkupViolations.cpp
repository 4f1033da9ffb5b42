/*
 * Counts the prescriptions that a finished tree and its non-tree links go against. One walk over
 * the tree checks words and the links between parents and children; then, for each kind of
 * referent, labels are gathered from the whole tree and the links are searched for each proform
 * that names one. Failures from both steps end up in one method, which raises the count and, if
 * the log is on, notes the reason under the constituent at fault. The reasons are written last,
 * when they are complete.
 */
#include "dictionary/words/SemanticSlot.h"
#include "syntax/links/NonTreeLink.h"
#include "syntax/precise/PreciseConstituent.h"
#include "syntax/trees/TextMarkupChecker.h"

namespace {

using TReferents = CTextMarkupChecker::TReferents;

// It keeps references to the checker and the log, so it must not outlive them. The count only
// grows, so each tree needs a counter of its own.
class CMarkupViolationCounter {
public:
	CMarkupViolationCounter(const CTextMarkupChecker& markup, CXmlLog& log) : markup(markup), log(log) {}

	int GetCount() const { return count; }

	void CountConstituentViolations(const CPreciseConstituent& constituent)
	{
		// A constituent that is not overt is skipped, as are the links to and from it, but the
		// walk goes on to its children, which may be overt.
		if (constituent.IsOvert())
			checkWord(constituent);
		for (const CPreciseChildSlot& slot : constituent.Children) {
			if (constituent.IsOvert() && slot.Child().IsOvert())
				checkTreeLink(constituent, slot);
			CountConstituentViolations(slot.Child());
		}
	}

	void CountLinkViolations(const CPreciseConstituent& root, std::span<const CPreciseNonTreeLink* const> links,
	                         std::span<const CPreciseExternalNonTreeLink* const> externalLinks, TReferents kind)
	{
		// The whole tree is gathered before anything is tested, because a proform may be visited
		// before the constituent that it refers to.
		CReferents referents;
		collectReferents(root, kind, referents);
		for (const auto& [label, referent] : referents) {
			for (const CPreciseConstituent* const proform : referent.Proforms) {
				// A label carried in this sentence needs a link to that very carrier, and an
				// external link doesn't replace it. If a proform names two labels and only one is
				// linked, that is one violation.
				if (referent.Carrier != nullptr)
					require(hasLink(links, *referent.Carrier, *proform, kind), *proform, u"NonTreeLink");
				else
					require(hasExternalLink(externalLinks, label, *proform), *proform, u"ExternalNonTreeLink");
			}
		}
	}

	void WriteOffenders() const
	{
		if (reasons.empty())
			return;
		CArray<const CPreciseConstituent*> offenders;
		// Sorting by Id gives the log an order that doesn't depend on how the map orders its keys.
		for (const auto& entry : reasons)
			offenders.push_back(entry.first);
		// Markup says nothing about the others, so all of these are overt.
		std::ranges::stable_sort(offenders, {},
		                         [](const CPreciseConstituent* one) { return one->GenericConstituent->Id; });

		const CXmlLogNodeScope all(&log, true, u"MarkupViolations");
		for (const CPreciseConstituent* const offender : offenders) {
			const CUnicodeString name = offender->GetDebugName();
			const CXmlLogNodeScope node(&log, true, u"PreciseConstituent", name);
			log.AddNodeLink(u"Constituent", name, offender);
			log.AddStringAttribute(u"Description", *reasons.Find(offender));
		}
	}

private:
	// The constituent that has a label, if it is in this sentence, and those that must refer to it.
	struct CReferent {
		// Stays null if the label is only named by proforms, which sends the search to earlier
		// sentences.
		const CPreciseConstituent* Carrier = nullptr;
		CArray<const CPreciseConstituent*> Proforms;
	};
	using CReferents = COrderedMap<std::u16string_view, CReferent>;

	const CTextMarkupChecker& markup;
	CXmlLog& log;
	int count = 0;
	CPreciseConstituentMap<CUnicodeString> reasons; // only for the log

	void require(bool holds, const CPreciseConstituent& constituent, std::u16string_view reason)
	{
		if (holds)
			return;
		// Counted before the log is looked at, so the result is the same with the log on or off.
		++count;
		if (!log.IsEnabled())
			return;
		// The first failure creates an empty description and later ones are added after a comma,
		// as in "LVSet, Segment".
		CUnicodeString& description = reasons[&constituent];
		if (!description.empty())
			description += u", ";
		description += reason;
	}

	void checkWord(const CPreciseConstituent& word)
	{
		require(markup.CheckLexicalClasses(*word.GenericConstituent, word.GetEffectiveClasses()), word, u"LVSet");
		require(markup.CheckGrammarValue(word), word, u"GrammarValue");
		// An omitted word has no arc, so there are no bounds to check.
		if (const CGenericLexicalArc* const arc = word.GetCoreArc())
			require(markup.CheckSegment(*arc), word, u"Segment");
	}

	void checkTreeLink(const CPreciseConstituent& parent, const CPreciseChildSlot& slot)
	{
		const CPreciseConstituent& child = slot.Child();
		const CGenericConstituent& rough = *child.GenericConstituent;
		const std::uint16_t surfaceSlot = markup.GetMarkupSurfaceSlot(rough);
		require(surfaceSlot == UndefinedSurfaceSlot || surfaceSlot == slot.GetSlotNumber(), child, u"SurfaceSlot");
		// A link without a semantic slot is not held against the child, even if one is marked.
		if (const CSemanticSlot* const role = slot.Head().SemanticSlot)
			require(markup.IsSemanticSlotAllowed(rough, role->GetNumber()), child, u"SemanticSlot");
		// Both checks share one call, so a link that fails both counts once.
		require(markup.IsLinkAllowed(*parent.GenericConstituent, rough) && markup.AreBracketsCompatible(parent, child),
		        child, u"Bracket");
	}

	// Of several constituents with one label the last in the text counts.
	void collectReferents(const CPreciseConstituent& constituent, TReferents kind, CReferents& referents) const
	{
		if (const std::u16string_view label = markup.GetMarkupId(constituent); !label.empty()) {
			// This is a reference into the map, so the assignment below changes the entry. Of two
			// carriers at 4 and 9 the one at 9 stays, whichever is visited first.
			const CPreciseConstituent*& carrier = referents[label].Carrier;
			if (carrier == nullptr || carrier->CoreBegin < constituent.CoreBegin)
				carrier = &constituent;
		}
		for (const CUnicodeString& label : markup.GetRequiredReferents(constituent, kind))
			referents[label].Proforms.push_back(&constituent);
		for (const CPreciseChildSlot& slot : constituent.Children)
			collectReferents(slot.Child(), kind, referents);
	}

	static bool hasLink(std::span<const CPreciseNonTreeLink* const> links, const CPreciseConstituent& controller,
	                    const CPreciseConstituent& proform, TReferents kind)
	{
		// Constituents are compared by address, so the links must point into this same tree. A
		// link without a model satisfies neither kind.
		return std::ranges::any_of(links, [&](const CPreciseNonTreeLink* link) {
			return link->Controller == &controller && link->Proform == &proform && link->Model != nullptr &&
			       link->Model->IsClassReplicating() == (kind == TReferents::Coreferential);
		});
	}

	bool hasExternalLink(std::span<const CPreciseExternalNonTreeLink* const> links, std::u16string_view label,
	                     const CPreciseConstituent& proform) const
	{
		// Controllers without a label give an empty one, so an empty label would match each of
		// them.
		return !label.empty() && std::ranges::any_of(links, [&](const CPreciseExternalNonTreeLink* link) {
			return link->Proform == &proform && markup.GetExternalMarkupId(*link->Controller) == label;
		});
	}
};

} // namespace

int CTextMarkupChecker::CountViolations(const CPreciseConstituent& root,
                                        std::span<const CPreciseNonTreeLink* const> links,
                                        std::span<const CPreciseExternalNonTreeLink* const> externalLinks,
                                        CXmlLog& log) const
{
	CMarkupViolationCounter counter(*this, log);
	counter.CountConstituentViolations(root);
	// A proform has a separate list of labels for each kind, so the tree is gathered anew for
	// each.
	for (const TReferents kind : {TReferents::Coreferential, TReferents::Syntactic})
		counter.CountLinkViolations(root, links, externalLinks, kind);
	counter.WriteOffenders();
	return counter.GetCount();
}
