/*
 * Finds the ellipsis templates that a best tree realises, or confirms given ones on a finished
 * structure. For Check, the overt tree is laid out as a graph, templates are collected from its
 * elliptic constituents and from the graph of the root, and each is matched, linked and turned
 * into hypotheses. For CheckStructure the links exist already, so the matches have to agree with
 * them and the constituents are narrowed to fit. Both paths mark the elliptic constituents that a
 * template accounts for, and a tree passes when none is left unmarked.
 */
#include "syntax/ellipsis/EllipsisChecker.h"

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/ellipsis/EllipsisLinksBuilder.h"
#include "syntax/ellipsis/EllipsisNarrowing.h"
#include "syntax/ellipsis/EllipsisTemplateQuality.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

// The overt constituents of a best tree over their positions, and the templates that are found among them.
class CEllipticTree {
public:
	explicit CEllipticTree(CPreciseConstituent& root) : root(root)
	{
		// The root has neither a parent nor a slot. If it is not overt, the graph and the records
		// stay empty, and IsCovered holds because there is nothing to cover.
		BuildConstituentsGraph(root, nullptr, CPreciseConstituent::NoSlot);
	}

	bool FindTemplates(CElliptedConstituentHypotheses& hypotheses, CPreciseNonTreeLinks& links)
	{
		// Kept apart so that they end up behind the hypotheses of all elliptic constituents,
		// whichever template restores them.
		CElliptedConstituentHypotheses ofRestoredWords;
		for (const CEllipsisTemplate* const ellipsis : collectTemplates())
			tryTemplate(*ellipsis, ofRestoredWords, links);
		for (CEllipsisConstituentRecord& record : records) {
			// Hypotheses arrive template by template; within one constituent they are put in the
			// order of their items' ids instead. Equal ids keep the order of arrival.
			std::ranges::stable_sort(record.Hypotheses, {}, [](const CElliptedConstituentHypothesis& hypothesis) {
				return GetObjectId(hypothesis.Item, hypothesis.Item);
			});
			hypotheses.insert(hypotheses.end(), record.Hypotheses.begin(), record.Hypotheses.end());
		}
		hypotheses.insert(hypotheses.end(), ofRestoredWords.begin(), ofRestoredWords.end());
		return IsCovered();
	}

	// The links are all those of the structure.
	bool CheckTemplateOnStructure(const CEllipsisTemplate& ellipsis, const CPreciseNonTreeLinks& links)
	{
		CShortArray<CMatcher::CMatch, 20> linked;
		for (const CPreciseNonTreeLink* const link : links) {
			// GetItemOfLink accepts elliptic links alone, so the type has to be tested first.
			if (!link->IsOfType(TNonTreeLinkType::Elliptic) || &GetItemOfLink(*link).GetTemplate() != &ellipsis)
				continue;
			linked.push_back({link->Proform, &GetItemOfLink(*link)});
			// Both ends are narrowed before the matching, so the matcher works on what the links
			// leave of them.
			if (!FilterLinkEndsByItem(*linked.back().Item, *link->Proform, *link->Controller))
				return false;
		}

		CMatcher matcher(graph, CMatcher::TElliptedWords::InTree);
		if (!matcher.MatchTemplate(ellipsis))
			return false;
		const CMatcher::CItemsByConstituent matches = exportMatches(matcher);
		for (const auto& [constituent, item] : matches) {
			const CMatcher::CMatch match = {constituent, item};
			// An item with a partner must have a link in the structure, from the same constituent
			// as the same item. A match without one is withdrawn, as is a match whose constituent
			// can't be narrowed to its item. An item without a partner needs no link.
			const bool lacksLink = item->GetPartner() != nullptr && std::ranges::count(linked, match) == 0;
			if (lacksLink || !FilterConstituentByItem(*item, *constituent))
				matcher.RejectMatch(match);
		}
		// This is the opposite direction: each link must stand for a match that was found.
		// Revalidate then tells whether the template still holds without the rejected matches.
		const auto wasMatched = [&](CMatcher::CMatch match) { return contains(matches, match); };
		if (!std::ranges::all_of(linked, wasMatched) || !matcher.Revalidate())
			return false;

		// Exported again, because the first export still contains what was rejected. Marks are
		// added and not taken back, so several templates can cover the tree between them.
		const CMatcher::CItemsByConstituent confirmed = exportMatches(matcher);
		for (CEllipsisConstituentRecord& record : records)
			record.IsCovered |= confirmed.contains(record.Constituent);
		return true;
	}

	// Whether some template has accounted for each elliptic constituent.
	bool IsCovered() const { return std::ranges::all_of(records, &CEllipsisConstituentRecord::IsCovered); }

private:
	using CMatcher = CEllipsisTemplateMatcher;
	struct CEllipsisConstituentRecord {
		CPreciseConstituent* Constituent;
		CShortArray<CElliptedConstituentHypothesis, 5> Hypotheses = {};
		bool IsCovered = false;
	};

	CPreciseConstituent& root;
	CMatcher::CConstituentsGLD graph;
	CArray<CEllipsisConstituentRecord> records; // parents first

	void BuildConstituentsGraph(CPreciseConstituent& constituent, CPreciseConstituent* parent, int slotOfParent)
	{
		// What is not overt is left out together with everything below it.
		if (!constituent.IsOvert())
			return;
		graph.Add(constituent, parent, slotOfParent);
		if (constituent.HasEllipsisItems())
			records.push_back({&constituent});
		for (int slot = 0; slot < constituent.ChildCount(); ++slot)
			BuildConstituentsGraph(constituent.GetChild(slot), &constituent, slot);
	}

	CEllipsisTemplateList collectTemplates() const
	{
		CEllipsisTemplateList templates;
		for (const CEllipsisConstituentRecord& record : records) {
			// PossibleItems holds indices into the EllipsisItems of the generic model, not items.
			for (const int index : record.Constituent->PossibleItems)
				templates.AddTemplateOf(*record.Constituent->GetGenericModel().EllipsisItems[index]);
		}
		// These depend on the graph and not on a record, so they are tried even in a tree without
		// elliptic constituents.
		templates.AddRestoringTemplates(*root.GenericConstituent->Graph);
		return templates;
	}

	void tryTemplate(const CEllipsisTemplate& ellipsis, CElliptedConstituentHypotheses& ofRestoredWords,
	                 CPreciseNonTreeLinks& links)
	{
		CMatcher matcher(graph, CMatcher::TElliptedWords::Restored);
		// Build withdraws matches that need a link and get none, so it has to run before
		// candidates and matches are read. When it fails, the template leaves no links and no
		// hypotheses behind.
		if (!matcher.MatchTemplate(ellipsis) || !CEllipsisLinksBuilder(matcher, graph).Build(links))
			return;
		for (const CEllipsisItemCandidate& candidate : matcher.GetCandidates())
			ofRestoredWords.push_back({candidate.Constituent, candidate.Item, {}});

		const CMatcher::CItemsByConstituent matches = exportMatches(matcher);
		for (CEllipsisConstituentRecord& record : records) {
			for (const CEllipsisTemplateItem* const item : matches.ValuesOf(record.Constituent)) {
				// Only as an item with an omitted core is an elliptic constituent accounted for; a
				// match as another item gives neither a hypothesis nor a mark.
				if (!item->HasOmittedCore())
					continue;
				record.Hypotheses.push_back(
					{record.Constituent, item, CalculateHypothesisQuality(*record.Constituent, *item, matches)});
				record.IsCovered = true;
			}
		}
	}

	// Without what the template itself is worth.
	static CQuality CalculateHypothesisQuality(const CPreciseConstituent& constituent,
	                                           const CEllipsisTemplateItem& group,
	                                           const CMatcher::CItemsByConstituent& matches)
	{
		// Members are counted, not children. If a group has two preferred members and two children
		// both fill the first, the count is 1 and the second member still counts as missing.
		const auto foundCount = std::ranges::count_if(group.GetMembers(), [&](const CEllipsisTemplateItem* member) {
			const auto fillsIt = [&](const CPreciseChildSlot& slot) {
				return contains(matches, {&slot.Child(), member});
			};
			return member->IsPreferred() && std::ranges::any_of(constituent.Children, fillsIt);
		});
		return CalculateOmittedCoreQuality(constituent, group) +
		       CalculateMissingPreferredQuality(constituent, group, static_cast<int>(foundCount));
	}

	static CMatcher::CItemsByConstituent exportMatches(const CMatcher& matcher)
	{
		CMatcher::CItemsByConstituent matches;
		matcher.ExportMatchesByConstituent(matches);
		return matches;
	}
	static bool contains(const CMatcher::CItemsByConstituent& matches, CMatcher::CMatch match)
	{
		return std::ranges::count(matches.ValuesOf(match.Constituent), match.Item) > 0;
	}
};

bool hasEllipticConstituent(const CPreciseConstituent& root)
{
	const auto inChild = [](const CPreciseChildSlot& slot) { return hasEllipticConstituent(slot.Child()); };
	// The descent stops at what is not overt, just as BuildConstituentsGraph does, so both see the
	// same elliptic constituents.
	return root.IsOvert() && (root.HasEllipsisItems() || std::ranges::any_of(root.Children, inChild));
}

bool mayLeaveOutWords(const CPreciseConstituent& root)
{
	return root.IsOvert() && (!root.GenericConstituent->Graph->ExtraModels.empty() || hasEllipticConstituent(root));
}

// The link of the group that the proform is a member of; may be missing.
CPreciseNonTreeLink* findLinkOfGroup(const CPreciseNonTreeLink& member, const CPreciseNonTreeLinks& links)
{
	const CEllipsisTemplateItem* const group = GetItemOfLink(member).GetParentGroup();
	// An item at the top of its template has no group, and no link has a null item, so nothing is
	// found for it. If several links fit, the first in the list is taken.
	const auto found = std::ranges::find_if(links, [&](const CPreciseNonTreeLink* link) {
		return link->Proform == member.ProformParent && &GetItemOfLink(*link) == group;
	});
	return found != links.end() ? *found : nullptr;
}

} // namespace

bool CEllipsisChecker::Check(CPreciseConstituent& root, CElliptedConstituentHypotheses& hypotheses,
                             CPreciseNonTreeLinks& links)
{
	hypotheses.clear();
	const bool isCovered = !mayLeaveOutWords(root) || CEllipticTree(root).FindTemplates(hypotheses, links);
	// The whole list is processed, including links that were in it before the call, so it may hold
	// only elliptic ones. A second pass over the same links would add the bonuses and dependencies
	// again.
	PostProcessLinks(links);
	return isCovered;
}

bool CEllipsisChecker::CheckStructure(CSyntacticStructure& structure,
                                      std::span<const CEllipsisTemplate* const> templates)
{
	CPreciseConstituent& root = *structure.Root;
	// With no template to account for it, a single elliptic constituent is enough to fail.
	if (templates.empty())
		return !hasEllipticConstituent(root);

	CEllipticTree tree(root);
	const auto isRealised = [&](const CEllipsisTemplate* ellipsis) {
		return tree.CheckTemplateOnStructure(*ellipsis, structure.NonTreeLinks);
	};
	// All templates work on one tree object, so their marks add up; coverage can be judged only
	// after the last of them.
	if (!std::ranges::all_of(templates, isRealised) || !tree.IsCovered())
		return false;
	// The checks have narrowed constituents, so their state is worked out again from the root
	// before its best quality is read.
	root.UpdateStateRecursively();
	structure.Quality.Set(TStructureComponent::ConstituentTreeQuality, root.BestSubtreeQuality);
	return true;
}

void CEllipsisChecker::PostProcessLinks(CPreciseNonTreeLinks& links)
{
	// Added or subtracted, so it sets an obligatory item 0.4 above an optional one that is
	// otherwise equal.
	constexpr CQuality ObligatoryItemBonus = CQuality::FromReal(0.2);
	COrderedMap<CPreciseNonTreeLink*, CPreciseNonTreeLink*> obligatoryMembers;
	for (CPreciseNonTreeLink* const link : links) {
		const bool isObligatory = GetItemOfLink(*link).IsObligatory();
		link->Quality.Add(ENonTreeLinkQualityComponent::Ellipsis,
		                  isObligatory ? ObligatoryItemBonus : -ObligatoryItemBonus);

		CPreciseNonTreeLink* const ofGroup = findLinkOfGroup(*link, links);
		if (ofGroup == nullptr)
			continue;
		// There is room for one base link; if it is taken, the link of the group becomes a further
		// dependency.
		if (link->BaseLink == nullptr)
			link->BaseLink = ofGroup;
		else
			link->AdditionalDependencies.push_back(ofGroup);
		if (isObligatory)
			obligatoryMembers.Add(ofGroup, link);
	}
	// Several may be alternatives; a single one can't be done without.
	for (const auto& [ofGroup, member] : obligatoryMembers) {
		// The dependency then runs both ways, as the member already depends on its group. With
		// links a, b1 and b2 of obligatory members under one group link, the count is 3 and the
		// group depends on none of them.
		if (std::ranges::distance(obligatoryMembers.ValuesOf(ofGroup)) == 1)
			ofGroup->AdditionalDependencies.push_back(member);
	}
}
