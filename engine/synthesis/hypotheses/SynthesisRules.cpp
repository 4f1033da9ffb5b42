/*
 * Runs the transformation rules of the dictionary, of semantic classes and of alternative
 * representations on a node, and adds up what they cost. While a structure is being built, rules
 * may alter the tree; as soon as one gives the node another parent or class, the run stops and the
 * rule is remembered for the caller. Once the structure is complete, a last pass visits the whole
 * tree without modifying its shape and brings the models into line with the changed values. Nodes
 * in idiomatic slots and proforms of common child links are passed over throughout.
 */
#include "synthesis/hypotheses/SynthesisRules.h"

#include "dictionary/rules/CompiledRules.h"
#include "dictionary/rules/RuleStream.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/rules/RuleDemands.h"
#include "semantics/structure/SemanticStructure.h"
#include "semantics/structure/SemanticStructureTransformer.h"
#include "synthesis/models/SynthesisModel.h"

template <class TRule>
static bool applyRule(CRuleInterpreter& interpreter, const TRule& rule, TTransformationRuleKind kind,
                      CSemanticStructure& structure, CConstituent& node, CQuality& quality)
{
	// The name is looked up only if there are debug rules; otherwise it is empty.
	interpreter.RuleName = HasDebugRules() ? GetRuleDebugInfo(&rule).Name() : std::u16string_view();
	return interpreter.ApplyRule(CRuleStream(rule.GetBody()), kind, structure, node, quality);
}

bool ApplySynthesisRule(CRuleInterpreter& interpreter, const CGrammemeSynthesisRule& rule,
                        CSemanticStructure& structure, CConstituent& node, CQuality& quality)
{
	return applyRule(interpreter, rule, TTransformationRuleKind::Synthesis, structure, node, quality);
}

bool ApplyAlternativeRepresentationRule(CRuleInterpreter& interpreter, const CAlternativeImplementationRule& rule,
                                        CSemanticStructure& structure, CConstituent& node, CQuality& quality)
{
	return applyRule(interpreter, rule, TTransformationRuleKind::AlternativeRepresentation, structure, node, quality);
}

static bool isOpenToRules(const CSemanticStructure& structure, const CConstituent& node)
{
	// A root, or a node its parent doesn't know as a child, has no slot here, so only the link can
	// close it to rules.
	const int index = node.Parent == nullptr ? CConstituent::NoChild : node.Parent->FindChildIndex(node);
	const std::uint16_t slot =
		index == CConstituent::NoChild ? UndefinedSurfaceSlot : node.Parent->Children[index].SurfaceSlot;
	if (slot != UndefinedSurfaceSlot &&
	    node.Parent->GetDictionary().SurfaceSlots()[slot]->GetType() == TSurfaceSlotType::Idiomatic)
		return false;
	return structure.FindCommonChildLinkByProform(node) == CSemanticStructure::NoLink;
}

// A node without a parent is either the root or was cut out by a rule. In the second case links
// may still reach from the tree to the node, and these must go.
static void detachIfCutOff(CSemanticStructure& structure, const CConstituent& node)
{
	if (node.Parent == nullptr)
		CSemanticStructureTransformer(structure).DetachLinksLeavingSubtree(*structure.Root);
}

// Without demands each rule that has a body is tried. With them, the candidates are chosen by the
// traits of the node and its family, and chosen again after each rule that applied, since it may
// have changed those traits.
template <class TRules>
CQuality CSynthesisRulesApplier::applyRules(const TRules& rules, const CRuleDemands* demands,
                                            CSemanticStructure& structure, CConstituent& node)
{
	const auto findRules = [&] {
		return demands != nullptr ? demands->FindRulesFor(GetFamilyTraits(node)) : CDynamicBitSet::Full(rules.Count());
	};
	CRuleInterpreter interpreter(u"SynthesisRules");
	const CConstituent* const parent = node.Parent;
	const CSemanticClass* const semanticClass = node.Class;
	CQuality sum;
	CDynamicBitSet candidates = findRules();
	// The search only goes forward. If rule 4 applies and makes rule 2 suitable, rule 2 isn't
	// tried any more, and the search continues at 5.
	for (int i = candidates.FindNext(0); i >= 0; i = candidates.FindNext(i + 1)) {
		const CGrammemeSynthesisRule& rule = *rules[i];
		// The values are tested when the turn of the rule comes, so they include what earlier
		// rules have changed.
		if (rule.GetBody() == nullptr || (demands != nullptr && !demands->HasValuesFor(i, node)))
			continue;
		CQuality quality;
		if (ApplySynthesisRule(interpreter, rule, structure, node, quality))
			candidates = findRules();
		// The sum so far is dropped, for the work on the old node is void. The rule stays in
		// MovingSynthesisRule or ReclassingSynthesisRule, from which
		// CConstituentHypothesis::reshape applies it again to a clone.
		if (node.Parent != parent) {
			MovingSynthesisRule = &rule;
			return {};
		}
		if (node.Class != semanticClass) {
			ReclassingSynthesisRule = &rule;
			return {};
		}
		sum += quality;
	}
	return sum;
}

CQuality CSynthesisRulesApplier::ApplyDictionaryRules(CSemanticStructure& structure, CConstituent& node, TStage stage)
{
	if (!isOpenToRules(structure, node))
		return {};
	const CSemanticDictionary& dictionary = node.GetDictionary();
	const CLanguageRuleDemands& ofLanguage = GetCurrentEngineContext().GetRuleDemands(dictionary.GetLanguage());
	// Both stages share one list of rules; the demands alone decide which of them are considered.
	const CRuleDemands& demands = stage == TStage::AfterStructure ? ofLanguage.AfterSynthesis : ofLanguage.OfSynthesis;
	const CQuality quality = applyRules(GetSynthesisRules(dictionary), &demands, structure, node);
	detachIfCutOff(structure, node);
	return quality;
}

CQuality CSynthesisRulesApplier::ApplyClassRules(CSemanticStructure& structure, CConstituent& node)
{
	const CSemanticClassRules* const rules = node.Class == nullptr ? nullptr : node.Class->GetRules();
	if (rules == nullptr || !isOpenToRules(structure, node))
		return {};
	// The rules belong to the class the node has now. That holds during the run, because
	// applyRules stops when the class changes.
	const CQuality quality = applyRules(rules->GetGrammemeSynthesisRules(), nullptr, structure, node);
	detachIfCutOff(structure, node);
	return quality;
}

// The node must have a class with rules, and the index must lie within them. ImpossibleQuality
// tells the caller that this alternative is out, as opposed to one that costs nothing.
CQuality CSynthesisRulesApplier::ApplyAlternativeRepresentation(int index, CSemanticStructure& structure,
                                                                CConstituent& node)
{
	const CAlternativeImplementationRule& rule = *node.Class->GetRules()->GetAlternativeImplementationRules()[index];
	if (rule.GetBody() == nullptr || !isOpenToRules(structure, node))
		return ImpossibleQuality;
	CRuleInterpreter interpreter(u"AlternativeRepresentation");
	CQuality quality;
	const bool hasApplied = ApplyAlternativeRepresentationRule(interpreter, rule, structure, node, quality);
	detachIfCutOff(structure, node);
	return hasApplied ? quality : ImpossibleQuality;
}

// --- After the structure

static void CollectSubtreeConstituents(CConstituent& node, bool parentsFirst, CArray<CConstituent*>& nodes)
{
	if (parentsFirst)
		nodes.push_back(&node);
	for (const CConstituentChild& entry : node.Children)
		CollectSubtreeConstituents(*entry.Child, parentsFirst, nodes);
	if (!parentsFirst)
		nodes.push_back(&node);
}

// What a rule has changed in the value of a node must hold for its model whichever forms are chosen.
static bool refitModel(CConstituent& node)
{
	const CSynthesisModel& model = *node.Model;
	if (node.GrammarValue == model.GrammarValue)
		return true;
	// Only categories in which the node differs from its model are copied to the invariant value.
	// If a rule has changed one category, the others stay as open as they were, and the model can
	// still choose among its forms.
	CGrammarValueSet wanted = model.InvariantGrammarValue;
	for (const TGrammarCategory category : wanted.GetCategoryTable().GetCategories()) {
		if (!model.GrammarValue.CategoriesEqual(category, node.GrammarValue))
			wanted.CopyCategory(category, node.GrammarValue);
	}
	if (wanted == model.InvariantGrammarValue)
		return true;
	auto refitted = std::make_unique<CSynthesisModel>(model);
	// If the model has no form for the wanted value, the node keeps the old model and the failure
	// goes up to the caller.
	if (!refitted->SetInvariantGrammarValue(wanted))
		return false;
	node.SetModel(refitted.release());
	return true;
}

bool CSynthesisRulesApplier::ApplyGrammemeSynthesisAfterStructure(CSemanticStructure& structure)
{
	CRuleInterpreter interpreter(u"GrammemeSynthesisAfterStructure");
	// The lists below hold pointers to the nodes, and the candidates are found once, so no rule
	// may change the tree from here on.
	interpreter.ModificationsAllowed = false;
	const CSemanticDictionary& dictionary = structure.Root->GetDictionary();
	const CObjectList<CGrammemeSynthesisRule>& rules = GetSynthesisRules(dictionary);
	const CRuleDemands& demands = GetCurrentEngineContext().GetRuleDemands(dictionary.GetLanguage()).AfterSynthesis;
	CArray<CConstituent*> parentsFirst, childrenFirst;
	CollectSubtreeConstituents(*structure.Root, true, parentsFirst);
	CollectSubtreeConstituents(*structure.Root, false, childrenFirst);

	// Without modifications these hold to the end.
	const CRulesForNodes forParentsFirst(demands, parentsFirst), forChildrenFirst(demands, childrenFirst);
	// Both lists hold the same nodes in a different order, so the rules found for one serve for
	// the other too. One rule visits all its nodes before the next begins.
	for (int i = forParentsFirst.FindNext(0); i >= 0; i = forParentsFirst.FindNext(i + 1)) {
		const CGrammemeSynthesisRule& rule = *rules[i];
		const CArray<CConstituent*>& nodes = rule.VisitsParentsFirst() ? parentsFirst : childrenFirst;
		const CRulesForNodes& candidates = rule.VisitsParentsFirst() ? forParentsFirst : forChildrenFirst;
		for (std::size_t node = 0; node < nodes.size(); ++node) {
			CQuality quality;
			if (candidates.IsFor(i, node) && isOpenToRules(structure, *nodes[node]))
				ApplySynthesisRule(interpreter, rule, structure, *nodes[node], quality);
		}
		// The models are refitted after each rule, so the next one finds values and models in
		// agreement. On failure the changes made up to then remain in the structure.
		if (!std::ranges::all_of(nodes, [](CConstituent* node) { return refitModel(*node); }))
			return false;
	}
	return true;
}
