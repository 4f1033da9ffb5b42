#pragma once

#include "base/OrderedMap.h"
#include "base/UnicodeString.h"

// What exported sentences leave for the later ones: where a host finds the nodes of their meanings, which pronouns may
// refer to. Nodes go by their IDs. It outlives the heaps of the sentences.
class CExternalContext {
public:
	struct CAntecedent {
		CUnicodeString SentenceGuid;
		std::int32_t ConstituentId;
	};

	// None for a node that was never exported.
	const CAntecedent* FindAntecedent(std::int32_t node) const { return antecedents.Find(node); }
	// The other way round, for one that was.
	std::int32_t FindExternalTargetKey(std::u16string_view sentenceGuid, std::int32_t constituentId) const
	{
		for (const auto& [node, antecedent] : antecedents) {
			if (antecedent.ConstituentId == constituentId && antecedent.SentenceGuid == sentenceGuid)
				return node;
		}
		GenerateInternalError("a link to a constituent that was never exported");
	}
	// Those that it is coordinated with.
	auto GetRelatedNodes(std::int32_t node) const { return relatedNodes.ValuesOf(node); }

	void AddAntecedent(std::int32_t node, std::u16string_view sentenceGuid, std::int32_t constituentId)
	{
		Verify(!antecedents.contains(node), "a meaning is exported twice");
		const CMemoryManagerSwitcher defaultManager;
		antecedents.Add(node, {CUnicodeString(sentenceGuid), constituentId});
	}
	void AddRelatedNode(std::int32_t node, std::int32_t related) { relatedNodes.Add(node, related); }
	// Forgets the sentences that none of these nodes belongs to.
	void KeepSentencesOf(std::span<const std::int32_t> nodes)
	{
		CHashSet<std::u16string_view> kept;
		for (const std::int32_t node : nodes) {
			if (const CAntecedent* const antecedent = FindAntecedent(node))
				kept.insert(antecedent->SentenceGuid);
		}
		for (auto entry = antecedents.begin(); entry != antecedents.end();)
			entry = kept.contains(entry->second.SentenceGuid) ? std::next(entry) : antecedents.erase(entry);
		for (auto entry = relatedNodes.begin(); entry != relatedNodes.end();)
			entry = antecedents.contains(entry->first) ? std::next(entry) : relatedNodes.erase(entry);
	}

private:
	COrderedMap<std::int32_t, CAntecedent> antecedents;
	COrderedMap<std::int32_t, std::int32_t> relatedNodes;
};
