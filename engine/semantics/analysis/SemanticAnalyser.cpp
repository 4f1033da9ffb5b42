/*
 * Turns the converted structure of each syntactic result into its final semantic structure,
 * working on a copy. Analysis rules act first, then translations are sought, with translation
 * rules before the processor if the languages differ, and last the classes give way to their
 * semantic classes. Both kinds of rules walk a list of nodes made before any of them acts, under a
 * temporary root, so a node is tested for still being in the tree before a rule gets it. What
 * translation rules ask of the target language is recorded in the result once they have all run.
 */
#include "semantics/analysis/SemanticAnalyser.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/rules/CompiledRules.h"
#include "dictionary/rules/RuleStream.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/analysis/AnalysisTranslationsProcessor.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/rules/RuleDemands.h"
#include "semantics/structure/CollocationMatchKeeper.h"
#include "semantics/structure/NamedProperties.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "semantics/structure/SemanticStructureTransformer.h"
#include "syntax/trees/PreciseAnalysisResult.h"

// The meaning of a word gives way to the class above it, which is the same in every language.
static void ReplaceFlaggedClasses(CConstituent& node)
{
	if (node.Class != nullptr)
		node.SetClass(&node.Class->GetSemanticClass());
}

void CSemanticAnalyser::Analyze()
{
	Verify(variant.ConvertedStructure != nullptr, "a result without a meaning");
	CSemanticStructure& structure = *new CSemanticStructure(*variant.ConvertedStructure);
	RunAnalysisRules(structure);
	RunTranslations(structure);
	// Has to follow the translations: translation rules are looked up through the class of a node,
	// which this step replaces.
	structure.Root->ForEachInSubtree(ReplaceFlaggedClasses);
	Verify(structure.AreLinksValid(), "semantic analysis has broken the links of a structure");

	variant.SemanticStructure = &structure;
	// The left context gets the structure while the external links still have their models; these
	// are cleared only afterwards.
	leftContext.ApplySemanticAnalysis(structure);
	for (CSemanticStructureExternalNonTreeLink& link : structure.ExternalNonTreeLinks)
		link.Model = nullptr;
}

CPreciseAnalysisResults RunSemanticAnalysis(std::span<PreciseAnalysisResult* const> syntactic,
                                            CLeftContext& leftContext, const CSemanticDictionary& targetDictionary)
{
	CPreciseAnalysisResults results;
	results.reserve(syntactic.size());
	// The order matters: the left context has been told of the earlier results by the time a later
	// one is analysed.
	for (const PreciseAnalysisResult* const source : syntactic) {
		auto* const result = new PreciseAnalysisResult(*source);
		CSemanticAnalyser(leftContext, *result, targetDictionary).Analyze();
		results.push_back(result);
	}
	return results;
}

bool CSemanticAnalyser::isTranslated() const
{
	// Compares languages, not dictionary objects, so a second dictionary of the same language
	// doesn't count as translation.
	return variant.ConvertedStructure->Root->GetDictionary().GetLanguage() != targetDictionary.GetLanguage();
}

void CSemanticAnalyser::RunTranslations(CSemanticStructure& structure) const
{
	// Analysis rules may have taken nodes out of the tree, so links that lead out of it are cut
	// before anything below follows them.
	CSemanticStructureTransformer(structure).DetachLinksLeavingSubtree(*structure.Root);

	CXmlLog& log = GetCurrentDebugLog();
	// This log node is provisional: it is kept at the end only if a rule has acted or the
	// processor has changed something.
	const CXmlLogNodeScope scope(&log, log.IsEnabled(), u"Node", u"Translations", nullptr,
	                             XNF_KeepOrder | XNF_CanRollback);
	WriteSemanticStructure(log, structure, u"SemanticStructureBeforeTranslations");

	CAnalysisTranslationsProcessor processor(structure, variant, targetDictionary);
	// Must precede the rules, which mark the matched nodes and are kept from breaking the matches.
	processor.CollectCollocationMatches(*structure.Root);
	const bool haveRulesActed = isTranslated() && RunTranslationRules(structure, processor.CollocationMatches);
	structure.Root->OrderChildrenBySourcePosition();
	processor.Process();
	if (log.IsEnabled() && (haveRulesActed || processor.IsChanged()))
		log.KeepRollbackNode();
}

// --- What both kinds of rules need

static CArray<CConstituent*> listParentsFirst(CConstituent& root)
{
	// A snapshot: rules may add or remove nodes while a caller walks the list, and it doesn't
	// follow them.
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
	// A rule may have replaced the old root, so whatever single child the wrapper has now becomes
	// the root. It is removed from the wrapper before the delete, so that the wrapper no longer
	// holds it.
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
	// The list of nodes still points to a removed node, and the first test reads it, so such a
	// node must stay allocated until the pass is over.
	return (!node.IsSubstitutedProform || rule.IsUsedForProform()) && structure.Root->IsAncestorOrSelfOf(node);
}

static std::u16string_view findNameIfDebugged(const void* rule)
{
	return HasDebugRules() ? GetRuleDebugInfo(rule).Name() : std::u16string_view();
}

// --- Analysis rules

// Each rule goes over the whole tree before the next one begins. Nodes that rules make are not visited.
void CSemanticAnalyser::RunAnalysisRules(CSemanticStructure& structure) const
{
	WriteSemanticStructure(GetCurrentDebugLog(), structure, u"SemanticStructureBeforeAnalysisRules");
	const CSemanticDictionary& dictionary = structure.Root->GetDictionary();
	const CObjectList<CAnalysisRule>& rules = GetAnalysisRules(dictionary);
	CRuleInterpreter interpreter(u"AnalysisRules");
	CArray<CConstituent*> nodes = listParentsFirst(*structure.Root);
	// Nodes without a grammar value stay in the tree, but no analysis rule visits them.
	std::erase_if(nodes, [](const CConstituent* node) { return node->GrammarValue.IsNull(); });

	const bool isTranslation = isTranslated();
	// The nodes are listed before this, so the wrapper itself is never visited.
	wrapRoot(structure);
	// Rules are numbered here as in the rule list and nodes as in the node list, so neither may
	// change from here on.
	CRulesForNodes candidates(GetCurrentEngineContext().GetRuleDemands(dictionary.GetLanguage()).OfAnalysis, nodes);
	// The next rule is sought only when the last is done, so one that a refresh brings in is still
	// found if it stands later. The walk never goes back to earlier rules.
	for (int i = candidates.FindNext(0); i >= 0; i = candidates.FindNext(i + 1)) {
		const CAnalysisRule& rule = *rules[i];
		if (!isTranslation && !rule.IsUsedWithoutTranslation())
			continue;
		const CRuleStream body(rule.GetBody());
		for (std::size_t visited = 0; visited < nodes.size(); ++visited) {
			// For children first the list is read backwards: of 5 nodes, visit 0 takes index 4 and
			// visit 4 takes index 0.
			const std::size_t index = rule.VisitsParentsFirst() ? visited : nodes.size() - 1 - visited;
			CConstituent& node = *nodes[index];
			if (!candidates.IsFor(i, index) || !isOpenToRule(structure, node, rule))
				continue;
			interpreter.RuleName = findNameIfDebugged(&rule);
			CQuality quality;
			// A change to the tree can open or close it to other rules, so the candidates are
			// worked out again at once, even for the remaining nodes of this rule.
			if (interpreter.ApplyRule(body, TTransformationRuleKind::Analysis, structure, node, quality))
				candidates.Refresh();
		}
	}
	unwrapRoot(structure);
}

// --- Translation rules

// Calls visit(properties, property) for all nodes of the matches.
template <class TVisit>
static void forEachCollocationMark(std::span<const CCollocationItemMatch> matches, TVisit visit)
{
	for (const CCollocationItemMatch& match : matches) {
		const std::u16string_view mark = match.Item->IsRoot() ? CollocationRootProperty : CollocationChildProperty;
		for (const CCollocationNodeMatch& node : match.NodeMatches) {
			visit(node.Constituent->NamedProperties, mark);
			forEachCollocationMark(node.ChildMatches, visit);
		}
	}
}

static void MarkCollocationItems(std::span<const CCollocationItemMatch> matches)
{
	forEachCollocationMark(matches, [](CArray<const char16_t*>& properties, std::u16string_view mark) {
		// Only the pointer is passed on, without a length, so the marks have to end in a zero.
		AddNamedProperty(properties, mark.data());
	});
}

static void UnmarkCollocationItems(std::span<const CCollocationItemMatch> matches)
{
	// Compares text, not pointers, and removes all equal entries, so a node marked by several
	// matches is cleared too.
	forEachCollocationMark(
		matches, [](CArray<const char16_t*>& properties, std::u16string_view mark) { std::erase(properties, mark); });
}

static CRuleTranslation::TKind getKindOfRequest(const CDstLangAssignment& request)
{
	// A new kind of request to the target language needs a case here, or the analysis ends in an
	// internal error.
	switch (request.Kind) {
	case TRuleItemKind::ROC_SetSemanticClassDstLang:
		return CRuleTranslation::TKind::SemanticClass;
	case TRuleItemKind::SetSurfaceSlotDstLang:
		return CRuleTranslation::TKind::SurfaceSlot;
	case TRuleItemKind::SetGrammemeDstLang:
		return CRuleTranslation::TKind::Grammeme;
	case TRuleItemKind::SetGrammarCategoryDstLang:
		return CRuleTranslation::TKind::GrammarCategory;
	default:
		GenerateInternalError("this action asks nothing of the target language");
	}
}

// Each node gets the rules of its class and then those of the language, before the next node has its turn.
bool CSemanticAnalyser::RunTranslationRules(CSemanticStructure& structure, CArray<CCollocationItemMatch>& matches) const
{
	// Declared before the interpreter, which keeps a pointer to it, and so destroyed after it.
	// Without matches there is nothing to protect and no checker is set.
	CCollocationMatchKeeper keeper(matches);
	CRuleInterpreter interpreter(u"TranslationRules");
	interpreter.StructureChecker = matches.empty() ? nullptr : &keeper;
	const CObjectList<CTranslationRule>& ofLanguage = GetTranslationRules(structure.Root->GetDictionary());
	const CArray<CConstituent*> nodes = listParentsFirst(*structure.Root);

	MarkCollocationItems(matches);
	wrapRoot(structure);
	for (CConstituent* const node : nodes) {
		// The class is read when the node has its turn, so if a rule on an earlier node has
		// changed it, the rules of the new class apply. A node without a class, or whose class has
		// no rules, goes straight to those of the language.
		if (const CSemanticClassRules* const ofClass = node->Class != nullptr ? node->Class->GetRules() : nullptr)
			ApplyTranslationRuleList(structure, *node, ofClass->GetTranslationRules(), interpreter);
		ApplyTranslationRuleList(structure, *node, ofLanguage, interpreter);
	}
	unwrapRoot(structure);
	CSemanticStructureTransformer(structure).DetachLinksLeavingSubtree(*structure.Root);
	UnmarkCollocationItems(matches);

	// Requests name their node by constituent ID and become translations of the result only now,
	// when no rule can act any more.
	for (const CDstLangAssignment& request : interpreter.DstLangAssignments)
		AddRuleTranslation(GetTranslationsOf(variant).RuleTranslations, request.ConstituentID,
		                   {getKindOfRequest(request), request.Value, request.Mask});
	return interpreter.IsActive;
}

void CSemanticAnalyser::ApplyTranslationRuleList(CSemanticStructure& structure, CConstituent& node,
                                                 const CObjectList<CTranslationRule>& rules,
                                                 CRuleInterpreter& interpreter) const
{
	for (const CTranslationRule* const rule : rules) {
		// The node is tested again for each rule, because the one before may have removed it.
		if (rule->GetBody() == nullptr ||
		    std::ranges::count(rule->GetTargetLanguages(), targetDictionary.GetLanguage()) == 0 ||
		    !isOpenToRule(structure, node, *rule))
			continue;
		interpreter.RuleName = findNameIfDebugged(rule);
		CQuality quality;
		interpreter.ApplyRule(CRuleStream(rule->GetBody()), TTransformationRuleKind::Translation, structure, node,
		                      quality, &targetDictionary);
	}
}
