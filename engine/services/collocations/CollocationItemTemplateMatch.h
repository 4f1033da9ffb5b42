#pragma once

#include "dictionary/file/DictionaryRegistry.h"
#include "sembra/CollocationResults.h"
#include "services/collocations/StructureTreeNode.h"

// The names by which hosts see what belongs together in a text and its translation.
struct CVariableNames {
	const CPreciseConstituentMap<std::int32_t>& Numbers; // what belongs together has the same number
	// The place of each number among those that have a name so far. All items of one result share the names, so that
	// no two numbers get the same one.
	CHashMap<std::int32_t, int> Indexes = {};
};

// These make results: the default memory manager is current.

using CConstituentsByTemplateItem = COrderedMap<const CCollocationItemTemplate*, CPreciseConstituent*>;
// An item without constituents tells what the dictionary says about it.
CPtr<SembraEngine::ICollocationTemplateItemMatch>
BuildItemMatchFromTemplate(const CCollocationItemTemplate& item, const CConstituentsByTemplateItem& constituents,
                           CVariableNames& names, const CSemanticDictionaryPtr& dictionary);
CPtr<SembraEngine::ICollocationTemplateItemMatch>
BuildItemMatchFromTree(const CStructureTreeNode& node, const CStructureTreeNode::CTreeMap& constituents,
                       CVariableNames& names, const CSemanticDictionaryPtr& dictionary);
