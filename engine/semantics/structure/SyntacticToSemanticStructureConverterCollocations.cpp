// Matching is not written yet. Where no word may begin an idiom or a collocation nothing changes and nothing fails; any
// other input is an internal error.

#include "dictionary/SemanticClass.h"
#include "dictionary/SemanticClassIterator.h"
#include "semantics/structure/SemanticStructure.h"
#include "semantics/structure/SyntacticToSemanticStructureConverter.h"

namespace {

// A node that has its class from another one leaves the idiom to that one.
bool mustBeRootOfIdiom(const CSemanticStructure& structure, const CConstituent& node)
{
	if (node.SourceClass == nullptr || node.SourceClass->GetIdioms().Count() == 0 || node.IsSubstitutedProform)
		return false;
	const auto givesClass = [&](const auto& link) { return link.Proform == &node && link.IsActiveClassReplicating(); };
	return std::ranges::none_of(structure.NonTreeLinks, givesClass) &&
	       std::ranges::none_of(structure.ExternalNonTreeLinks,
	                            [&](const auto& link) { return link.Proform == &node; });
}

} // namespace

bool CSyntacticToSemanticStructureConverter::MatchCollocationsInSubtree(CConstituent& node)
{
	node.ForEachInSubtree([&](const CConstituent& one) {
		if (mustBeRootOfIdiom(structure, one))
			GenerateInternalError("matching idioms on the semantic structure is not written yet");
	});
	return true;
}

void CSyntacticToSemanticStructureConverter::MatchRemainingCollocations(CConstituent& root)
{
	root.ForEachInSubtree([](const CConstituent& node) {
		if (CSemanticClassIterator().FindClassWithList(node.SourceClass))
			GenerateInternalError("matching collocations on the semantic structure is not written yet");
	});
}
