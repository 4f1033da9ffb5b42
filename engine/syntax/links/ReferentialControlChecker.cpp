#include "syntax/links/ReferentialControlChecker.h"

#include "context/EngineContext.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

TSemanteme findAnimateSemanteme(const CSemanticDictionary& dictionary)
{
	const auto& semantemes = dictionary.Semantemes();
	for (int i = 0; i < semantemes.Count(); ++i) {
		if (semantemes[i]->GetName() == u"Animate")
			return static_cast<TSemanteme>(i);
	}
	return UndefinedSemanteme;
}

bool isFollowedByConjunctOfItsKind(const CPreciseChildSlot& slot)
{
	return std::ranges::any_of(slot.ConjunctionWithNext, [](const CConjunctionLinkModel* model) {
		return model->Rule != nullptr && model->Rule->IsHomogeneous();
	});
}

bool attachesReferentialItem(const CPreciseNonTreeLink& link)
{
	return !link.IsImproperLink && !link.Proform->IsOvert();
}

} // namespace

CReferentialControlChecker::CReferentialControlChecker(const CLeftContext* leftContext, CPreciseConstituent& tree,
                                                       const CRequiredFillingMap& restored,
                                                       const CPreciseNonTreeLinks& givenLinks)
	: Tree(tree),
	  leftContext(leftContext),
	  qualityCalculator(GetCurrentEngineContext().GetQualityCalculator(tree.GetDictionary().GetLanguage()))
{
	collectRuleVariants();
	const auto isProform = [&](const auto& entry) { return hasProforms(*entry.second.Constituent); };
	if (variantsByClass.empty() || (!hasProforms(tree) && std::ranges::none_of(restored, isProform)))
		return;

	distanceCalculator.emplace(tree);
	animateSemanteme = findAnimateSemanteme(tree.GetDictionary());
	BuildRuleAndLinkMaps(restored, givenLinks);

	AddTreeItems(tree);
	for (const auto& [parent, filler] : restored)
		addItem({.Constituent = filler.Constituent, .IsRestored = true});
	for (CPreciseNonTreeLink* const link : givenLinks) {
		if (attachesReferentialItem(*link))
			addItem({.Constituent = link->Proform, .SourceLink = link});
	}
}

// --- Rules

void CReferentialControlChecker::collectRuleVariants()
{
	for (const CReferentialControlRule* const rule : Tree.GetDictionary().ReferentialControlRules()) {
		const CGrammarValueSet& anyValue = Tree.GetGenericGraph().UniversalGrammarValue;
		for (const CVariant* const variant : *rule) {
			if (!CGrammarValueExpression::IsSatisfied(variant->GetControllerExpression(), anyValue) ||
			    !CGrammarValueExpression::IsSatisfied(variant->GetProformExpression(), anyValue))
				continue;
			for (const std::int32_t proformClass : variant->GetProformClasses())
				variantsByClass.Add(proformClass, variant);
		}
	}
}

auto CReferentialControlChecker::findVariants(const CPreciseConstituent& proform) const
	-> CShortArray<const CVariant*, 4>
{
	CShortArray<const CVariant*, 4> variants;
	for (const int index : proform.PreciseModel->LexicalClasses) {
		if (!proform.LexicalClasses.Contains(index))
			continue;
		const CClassChain hierarchy(&proform.GetGenericModel().GetClass(index));
		for (int i = 0; i < hierarchy.Count(); ++i) {
			for (const CVariant* const variant : variantsByClass.ValuesOf(hierarchy[i]))
				AddOnce(variants, variant);
		}
	}
	return variants;
}

bool CReferentialControlChecker::hasProforms(const CPreciseConstituent& subtree) const
{
	return !findVariants(subtree).empty() ||
	       std::ranges::any_of(subtree.Children, [&](const auto& slot) { return hasProforms(slot.Child()); });
}

// --- The tree

void CReferentialControlChecker::BuildRuleAndLinkMaps(const CRequiredFillingMap& restored,
                                                      const CPreciseNonTreeLinks& givenLinks)
{
	Places.Build(Tree);
	RegisterSubtree(Tree);
	for (CPreciseNonTreeLink* const link : givenLinks) {
		if (!link->IsImproperLink && link->Model->IsMovementLike())
			movementLinks.Add(link->Controller, link);
		if (attachesReferentialItem(*link))
			Places.SetPlace(*link->Proform, {link->ProformParent, link->ProformSlot});
	}
	for (const auto& [parent, filler] : restored)
		Places.SetPlace(*filler.Constituent, {filler.Parent, filler.ParentSlot});
}

void CReferentialControlChecker::RegisterSubtree(const CPreciseConstituent& parent)
{
	if (!parent.Children.empty() && !parent.IsCoreless()) {
		for (const int index : parent.PreciseModel->Lexemes) {
			if (const CLexeme* const lexeme = parent.GetGenericModel().Lexemes[index]; !lexeme->IsSpecial())
				sentenceLexemes.insert(lexeme);
		}
	}
	for (int slot = 0; slot < parent.ChildCount(); ++slot) {
		RegisterSubtree(parent.GetChild(slot));
		if (isFollowedByConjunctOfItsKind(parent.Children[slot]))
			seriesMembers.insert(&parent.GetChild(slot + 1));
	}
}

void CReferentialControlChecker::AddTreeItems(CPreciseConstituent& subtree)
{
	addItem({.Constituent = &subtree});
	for (const CPreciseChildSlot& slot : subtree.Children)
		AddTreeItems(slot.Child());
}

// What hangs on nothing in the text has no distance to anything, and takes no part.
void CReferentialControlChecker::addItem(CItem item)
{
	item.Anchor = item.Constituent;
	while (item.Anchor != nullptr && !item.Anchor->IsOvert())
		item.Anchor = placeOf(*item.Anchor).Parent;
	if (item.Anchor != nullptr)
		Items.push_back(item);
}

CNonTreeLinkTreeIndex::CPlace CReferentialControlChecker::placeOf(const CPreciseConstituent& constituent) const
{
	const CNonTreeLinkTreeIndex::CPlace* const place = Places.FindPlace(constituent);
	return place != nullptr ? *place : CNonTreeLinkTreeIndex::CPlace();
}

bool CReferentialControlChecker::AreInSamePosition(const CPreciseConstituent& first,
                                                   const CPreciseConstituent& second) const
{
	const auto [parent, slot] = placeOf(first);
	const auto [secondParent, secondSlot] = placeOf(second);
	if (parent == nullptr || parent != secondParent)
		return false;
	Verify(slot != nullptr && secondSlot != nullptr, "a constituent has a parent but no slot");
	return slot == secondSlot &&
	       (!first.IsOvert() || !second.IsOvert() || &first == &second || Places.AreCoordinated(first, second));
}

// --- One proform

void CReferentialControlChecker::ProcessProform(const CReferentialControlItem& item)
{
	// What a link attaches has its controller already, and the root has no slot to take one.
	if (item.SourceLink != nullptr || placeOf(*item.Constituent).Parent == nullptr)
		return;
	for (const CVariant* const variant : findVariants(*item.Constituent))
		ApplyRuleVariant(item, *variant);
}

void CReferentialControlChecker::ApplyRuleVariant(const CItem& item, const CVariant& variant)
{
	const CPreciseConstituent& proform = *item.Constituent;
	if (!variant.CheckProformGrammarValue(proform.GrammarValue))
		return;

	CSearch search = {item, proform, placeOf(proform), variant};
	const CGrammarValueExpression* const meeting = variant.GetMeetingNodeExpression();
	for (const CReferentialControlCondition& condition : variant.GetLinkConditions()) {
		search.LinkNodes.push_back(
			paths(CReferentialPathSearch::ForLinks).FindControllerCandidates(proform, condition));
		std::erase_if(search.LinkNodes.back(), [&](const CMeetingCandidate& candidate) {
			return !CGrammarValueExpression::IsSatisfied(meeting, candidate.Node->GrammarValue);
		});
	}
	if (std::ranges::all_of(search.LinkNodes, &CMeetingCandidates::empty))
		return;
	Verify(meeting == nullptr || !variant.AllowsExternalControllers(),
	       "a rule for controllers in earlier sentences has a condition on the meeting node");

	for (const CReferentialControlCondition& restriction : variant.GetAnalysisRestrictions()) {
		search.RestrictionNodes.push_back(
			paths(CReferentialPathSearch::ForRestrictions).FindControllerCandidates(proform, restriction));
	}
	FindInternalControllers(search);
	if (variant.AllowsExternalControllers() && leftContext != nullptr)
		FindExternalControllers(search);
}
