/*
 * Copies the links and each node below the root, then puts them back by address. The structure
 * needs a root, and the saved nodes must still be alive at Restore.
 */
#include "semantics/structure/SavedStructure.h"

CSavedStructure::CSavedStructure(CSemanticStructure& structure)
	: structure(structure),
	  root(structure.Root),
	  nonTreeLinks(structure.NonTreeLinks),
	  commonChildLinks(structure.CommonChildLinks),
	  externalLinks(structure.ExternalNonTreeLinks),
	  conjunctionLinks(structure.ConjunctionLinks)
{
	root->ForEachInSubtree([this](CConstituent& node) { nodes.emplace_back(&node, node); });
}

void CSavedStructure::Restore() &&
{
	structure.Root = root;
	structure.NonTreeLinks = std::move(nonTreeLinks);
	structure.CommonChildLinks = std::move(commonChildLinks);
	structure.ExternalNonTreeLinks = std::move(externalLinks);
	structure.ConjunctionLinks = std::move(conjunctionLinks);
	// Nodes made since the saving are not in this list and are not deleted here.
	for (auto& [node, saved] : nodes)
		std::move(saved).RestoreTo(*node);
}
