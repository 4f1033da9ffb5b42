#include "semantics/analysis/AnalysisTranslationsProcessor.h"

#include "dictionary/Collocation.h"
#include "dictionary/SemanticClass.h"
#include "dictionary/TranslationEquivalents.h"
#include "semantics/structure/SemanticStructure.h"

// The collocations of a class are those of the nearest class at or above it that has any, with all that it inherits.
static bool beginsTranslatedCollocation(const CSemanticClass* word, const CSemanticDictionary& target)
{
	const auto isTranslated = [&](const CCollocation* collocation) {
		return !collocation->IsOnRequest() && (collocation->GetClass() != UndefinedClass ||
		                                       HasTranslationEquivalent(collocation, target.GetLanguage()));
	};
	for (const CSemanticClass* owner = word; owner != nullptr; owner = owner->GetParent()) {
		const CObjectList<CCollocation>& collocations = owner->GetCollocations();
		if (std::ranges::any_of(collocations, isTranslated))
			return true;
		if (!collocations.IsEmpty() && !owner->InheritsCollocations())
			break;
	}
	return false;
}

void CAnalysisTranslationsProcessor::CollectCollocationMatches() const
{
	structure.Root->ForEachInSubtree([&](const CConstituent& node) {
		Verify(!beginsTranslatedCollocation(node.SourceClass, targetDictionary),
		       "translations of collocations are not written yet: "
		       "CAnalysisTranslationsProcessor::CollectCollocationMatches");
	});
}

void CAnalysisTranslationsProcessor::Process() const
{
	const CSemanticDictionary& source = structure.Root->GetDictionary();
	CArray<const CSemanticClass*> classes;
	CArray<const void*> objects;
	structure.Root->ForEachInSubtree([&](const CConstituent& node) {
		if (node.Class == nullptr)
			return;
		FindTranslationEquivalentsByNumber(source, node.Class, targetDictionary, classes, objects);
		Verify(classes.empty() && objects.empty(), "translation equivalents are not written yet: "
		                                           "CAnalysisTranslationsProcessor::CreateClassTranslations");
	});
}
