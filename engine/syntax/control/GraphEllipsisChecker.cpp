/*
 * Matches the templates of ellipsis on the whole precise graph, then narrows each constituent that
 * may take part in one to the groups that matched there. Building the graph walks the overt
 * constituents from the roots and collects the templates that they and the rough graph name.
 * Matching fills two indexes, items by constituent and constituents by item, and records the words
 * to restore under their parents. Narrowing reads both indexes, so it has to come after all
 * templates have been matched.
 */
#include "syntax/control/GraphEllipsisChecker.h"

#include "context/EngineContext.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/ellipsis/EllipsisNarrowing.h"
#include "syntax/ellipsis/EllipsisTemplateMatcher.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// The overt constituents of all trees over their positions, each once for every place that it has.
class CEllipticGraph {
public:
	CEllipticGraph(std::span<CPreciseConstituent* const> roots,
	               CEllipsisTemplateMatcher::CConstituentsByItem& constituentsByItem)
		: constituentsByItem(constituentsByItem)
	{
		BuildGraph(roots);
	}

	void MatchTemplates(CPreciseConstituentMap<CRequiredFillingEntry>& attachments)
	{
		for (const CEllipsisTemplate* const ellipsis : templates)
			MatchTemplate(*ellipsis, attachments);
	}

	void NarrowByMatchedItems()
	{
		PrepareCompanionUnions();
		for (CPreciseConstituent* const constituent : ellipticConstituents)
			constituent->SetPossibleEllipsisItems(narrowToGroups(*constituent));
	}

private:
	using CMatcher = CEllipsisTemplateMatcher;
	using CItems = CArray<const CEllipsisTemplateItem*>;

	CMatcher::CConstituentsGLD graph;
	CPreciseConstituentSet walked;
	CPreciseConstituents ellipticConstituents;
	CEllipsisTemplateList templates;
	CMatcher::CItemsByConstituent itemsByConstituent;
	CMatcher::CConstituentsByItem& constituentsByItem;
	// For a partner, the values of all constituents that it has matched.
	CHashMap<const CEllipsisTemplateItem*, CGrammarValueSet> partnerValues;

	void BuildGraph(std::span<CPreciseConstituent* const> roots)
	{
		for (CPreciseConstituent* const root : roots)
			AddConstituent(*root, CPreciseConstituent::NoSlot, nullptr);
		// Only the first root is asked for its rough graph, so there must be a root, which Check
		// sees to, and the roots must belong to one graph.
		templates.AddRestoringTemplates(roots.front()->GetGenericGraph());
	}

	void AddConstituent(CPreciseConstituent& constituent, int slotOfParent, CPreciseConstituent* parent)
	{
		if (!constituent.IsOvert())
			return;
		// The place is recorded before the test for an earlier visit: a constituent under three
		// parents gets three places, but its children are walked once.
		graph.Add(constituent, parent, slotOfParent);
		if (!walked.Add(constituent))
			return;
		const CArray<CEllipsisMatch>& roughMatches = constituent.GenericConstituent->EllipsisTemplates;
		if (!roughMatches.empty())
			ellipticConstituents.push_back(&constituent);
		for (const CEllipsisMatch& match : roughMatches)
			templates.AddTemplateOf(*match.Item);
		for (int slot = 0; slot < constituent.ChildCount(); ++slot) {
			for (const CPreciseFillerLink& filler : constituent.Children[slot].Fillers())
				AddConstituent(*filler.Child, slot, &constituent);
		}
	}

	void MatchTemplate(const CEllipsisTemplate& ellipsis, CPreciseConstituentMap<CRequiredFillingEntry>& attachments)
	{
		// Each template has its own matcher, while the exports gather in indexes common to all
		// templates. A template that fails to match leaves nothing in them.
		CMatcher matcher(graph, CMatcher::TElliptedWords::Restored);
		if (!matcher.MatchTemplate(ellipsis))
			return;
		matcher.ExportMatchesByConstituent(itemsByConstituent);
		matcher.ExportMatchesByItem(constituentsByItem);
		for (const CEllipsisItemCandidate& candidate : matcher.GetCandidates())
			attachments.Add(candidate.Parent, CMatcher::GetCandidateQuality(candidate));
	}

	// Before anything is narrowed, so that the order of the constituents doesn't matter.
	void PrepareCompanionUnions()
	{
		for (const auto& [item, constituent] : constituentsByItem) {
			const CEllipsisTemplateItem* const partner = item->GetPartner();
			// An item stands here once for each constituent that it matched, so a partner whose
			// values are already united is skipped.
			if (item->IsEllipted() || partner == nullptr || partnerValues.contains(partner))
				continue;
			// The union starts with no values at all and grows category by category with each
			// companion.
			auto united =
				CGrammarValueSet::CreateUniversal(constituent->GetDictionary(), CGrammarValueSet::TValues::None);
			for (const CPreciseConstituent* const companion : constituentsByItem.ValuesOf(partner))
				united.UniteByCategories(companion->GrammarValue);
			partnerValues.emplace(partner, std::move(united));
		}
	}

	bool narrowByItem(const CEllipsisTemplateItem& item, const CGenericModel& model, CGrammarValueSet& value,
	                  CDynamicBitSet& classes) const
	{
		const CEllipsisTemplateItem* const partner = item.GetPartner();
		// The lookup relies on PrepareCompanionUnions having stored the values of the partner.
		const bool isPossible = partner != nullptr ? item.FilterGrammarValueByPartner(value, partnerValues.at(partner))
		                                           : item.FilterGrammarValue(value);
		// Classes refuse the item only if its list did filter them and left none; a set that is
		// empty without such a filter is no refusal.
		return isPossible && !(model.FilterLexicalClassesByList(item, classes) && classes.IsEmpty());
	}

	// Answers the matched groups that leave something of it.
	CItems narrowToGroups(CPreciseConstituent& constituent) const
	{
		CItems kept;
		CGrammarValueSet allowedValue;
		CDynamicBitSet allowedClasses;
		for (const CEllipsisTemplateItem* const item : itemsByConstituent.ValuesOf(&constituent)) {
			// The groups are alternatives, so each narrows its own copies and the results are
			// united. If one leaves the classes {1} of {1, 3, 4} and another {3}, then {1, 3} are
			// allowed.
			CGrammarValueSet value = constituent.GrammarValue;
			CDynamicBitSet classes = constituent.LexicalClasses;
			if (item->IsGroup() && narrowByItem(*item, constituent.GetGenericModel(), value, classes)) {
				kept.push_back(item);
				allowedValue.Unite(value);
				allowedClasses.Unite(classes);
			}
		}
		// Without a matched group, or with nothing to take away, the model needs no narrowing.
		if (kept.empty() || (allowedValue == constituent.GrammarValue && allowedClasses == constituent.LexicalClasses))
			return kept;
		return NarrowThroughModel(constituent, allowedValue, &allowedClasses) ? kept : CItems();
	}
};

bool mayLeaveOutWords(const CGenericConstituentsGraph& rough)
{
	const auto isRestored = [](const CGenericConstituent* word) { return !word->EllipsisTemplates.empty(); };
	return !rough.ExtraModels.empty() || std::ranges::any_of(rough.Constituents, isRestored);
}

} // namespace

CGraphEllipsisChecker::CGraphEllipsisChecker()
	: TemplatesToDebug(GetCurrentEngineContext().Options.GetNumberList(u"Ellipsis", u"EllipsisTemplateToDebug"))
{
}

void CGraphEllipsisChecker::Check(std::span<CPreciseConstituent* const> roots)
{
	// The results of an earlier call go first, so that an early return leaves both maps empty.
	Attachments.clear();
	ConstituentsByMatchedItem.clear();
	if (roots.empty() || !mayLeaveOutWords(roots.front()->GetGenericGraph()))
		return;
	CEllipticGraph graph(roots, ConstituentsByMatchedItem);
	graph.MatchTemplates(Attachments);
	graph.NarrowByMatchedItems();
}
