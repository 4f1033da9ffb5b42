#include "semantics/analysis/SemanticAnalyser.h"

#include "dictionary/CompiledRules.h"
#include "dictionary/SemanticClass.h"
#include "semantics/analysis/AnalysisTranslationsProcessor.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "semantics/structure/SemanticStructureTransformer.h"
#include "syntax/trees/PreciseAnalysisResult.h"

class CAnalysisRule;

static void RunAnalysisRules(const CSemanticStructure& structure)
{
	WriteSemanticStructure(GetCurrentDebugLog(), structure, u"SemanticStructureBeforeAnalysisRules");
	const CMainHeader& header = structure.Root->GetDictionary().Header();
	Verify(header.Table<CObjectList<CAnalysisRule>>(header.AnalysisRules).IsEmpty(),
	       "analysis rules are not written yet: CSemanticAnalyser::RunAnalysisRules");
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
	RunAnalysisRules(structure);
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
