#include "semantics/analysis/SemanticAnalyser.h"

#include "dictionary/CompiledRules.h"
#include "dictionary/SemanticClass.h"
#include "semantics/analysis/AnalysisTranslationsProcessor.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/rules/RuleInterpreter.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "semantics/structure/SemanticStructureTransformer.h"
#include "syntax/trees/PreciseAnalysisResult.h"

static CArray<CConstituent*> listParentsFirst(CConstituent& root)
{
	CArray<CConstituent*> nodes;
	root.ForEachInSubtree([&](CConstituent& node) { nodes.push_back(&node); });
	return nodes;
}

// With a node above it, the root can be replaced like any other.
static void wrapRoot(CSemanticStructure& structure)
{
	CConstituent& wrapper = *CConstituent::ConstructWithDictionary(structure.Root->GetDictionary());
	wrapper.InsertChildWithoutSurfaceSlot(*structure.Root, UndefinedSemanticSlot);
	structure.Root = &wrapper;
}

static void unwrapRoot(CSemanticStructure& structure)
{
	CConstituent* const wrapper = structure.Root;
	Verify(wrapper->ChildCount() == 1, "the rules have left a sentence with no root, or with several");
	structure.Root = &wrapper->GetChild(0);
	wrapper->RemoveChildAt(0);
	delete wrapper;
}

// An earlier rule may have removed the node.
template <class TRule>
static bool isOpenToRule(const CSemanticStructure& structure, const CConstituent& node, const TRule& rule)
{
	return (!node.IsSubstitutedProform || rule.IsUsedForProform()) && structure.Root->IsAncestorOrSelfOf(node);
}

static std::u16string_view findNameIfDebugged(const void* rule)
{
	return HasDebugRules() ? GetRuleDebugInfo(rule).Name() : std::u16string_view();
}

static bool ApplyAnalysisRule(CRuleInterpreter& interpreter, const CAnalysisRule& rule, CSemanticStructure& structure,
                              CConstituent& node)
{
	interpreter.RuleName = findNameIfDebugged(&rule);
	CQuality quality;
	return interpreter.ApplyRule(rule.GetBody(), TTransformationRuleKind::Analysis, structure, node, quality);
}

// Each rule goes over the whole tree before the next one begins. Nodes that rules make are not visited.
static void RunAnalysisRules(CSemanticStructure& structure, const CSemanticDictionary& target)
{
	WriteSemanticStructure(GetCurrentDebugLog(), structure, u"SemanticStructureBeforeAnalysisRules");
	const CSemanticDictionary& source = structure.Root->GetDictionary();
	const CObjectList<CAnalysisRule>& rules = GetAnalysisRules(source);
	if (rules.IsEmpty())
		return;
	const bool isTranslated = source.GetLanguage() != target.GetLanguage();
	CRuleInterpreter interpreter(u"AnalysisRules");
	CArray<CConstituent*> nodes = listParentsFirst(*structure.Root);
	std::erase_if(nodes, [](const CConstituent* node) { return node->GrammarValue.IsNull(); });

	wrapRoot(structure);
	for (const CAnalysisRule* const rule : rules) {
		if (rule->GetBody() == nullptr || !(isTranslated || rule->IsUsedWithoutTranslation()))
			continue;
		const auto visit = [&](CConstituent* node) {
			if (isOpenToRule(structure, *node, *rule))
				ApplyAnalysisRule(interpreter, *rule, structure, *node);
		};
		if (rule->VisitsParentsFirst())
			std::ranges::for_each(nodes, visit);
		else
			std::for_each(nodes.rbegin(), nodes.rend(), visit);
	}
	unwrapRoot(structure);
}

static void RunTranslationRules(const CSemanticStructure& structure, const CSemanticDictionary& target)
{
	const CSemanticDictionary& source = structure.Root->GetDictionary();
	if (source.GetLanguage() == target.GetLanguage())
		return;
	const CMainHeader& header = source.Header();
	bool hasRules = !header.Table<CObjectList<CTranslationRule>>(header.TranslationRules).IsEmpty();
	structure.Root->ForEachInSubtree([&](const CConstituent& node) {
		const CSemanticClassRules* const rules = node.Class != nullptr ? node.Class->GetRules() : nullptr;
		hasRules |= rules != nullptr && !rules->GetTranslationRules().IsEmpty();
	});
	Verify(!hasRules, "translation rules are not written yet: CSemanticAnalyser::RunTranslationRules");
}

static void RunTranslations(CSemanticStructure& structure, const CSemanticDictionary& target)
{
	RunAnalysisRules(structure, target);
	CSemanticStructureTransformer(structure).DetachLinksLeavingSubtree(*structure.Root);

	const CAnalysisTranslationsProcessor processor(structure, target);
	processor.CollectCollocationMatches();
	RunTranslationRules(structure, target);
	structure.Root->OrderChildrenBySourcePosition();
	processor.Process();
}

// The meaning of a word gives way to the class above it, which is the same in every language.
static void ReplaceFlaggedClasses(CConstituent& node)
{
	if (node.Class == nullptr)
		return;
	const CSemanticClass* shared = node.Class;
	while (shared->IsLexical() && shared->GetParent() != nullptr) {
		Verify(shared->GetParentNumber() < shared->GetNumber(), "the classes of the dictionary form no tree");
		shared = shared->GetParent();
	}
	node.SetClass(shared);
}

void CSemanticAnalyser::Analyze()
{
	Verify(variant.ConvertedStructure != nullptr, "a result without a meaning");
	CSemanticStructure& structure = *new CSemanticStructure(*variant.ConvertedStructure);
	RunTranslations(structure, targetDictionary);
	structure.Root->ForEachInSubtree(ReplaceFlaggedClasses);
	Verify(structure.AreLinksValid(), "semantic analysis has broken the links of a structure");

	variant.SemanticStructure = &structure;
	leftContext.ApplySemanticAnalysis(structure);
	for (CSemanticStructureExternalNonTreeLink& link : structure.ExternalNonTreeLinks)
		link.Model = nullptr;
}
