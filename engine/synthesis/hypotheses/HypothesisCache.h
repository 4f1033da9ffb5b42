#pragma once

#include "synthesis/hypotheses/ConstituentHypothesis.h"

// Remembers what became of a hypothesis. The search comes to the same one again and again, along different ways from
// the root: same node in the same place, same class and translations, same links around its subtree.
class CHypothesisCache {
public:
	// Null for one that is new. Otherwise the results, which may be none, belong to an equal one: see Replay.
	struct CEntry {
		const CConstituentHypothesis* Key;
		CConstituentHypotheses Results;
	};
	const CEntry* Find(const CConstituentHypothesis& hypothesis) const;
	// Copies the results. The hypothesis must stay as it is.
	void Add(const CConstituentHypothesis& hypothesis, std::span<CConstituentHypothesis* const> results);
	// What had no result may have one in an emergency.
	enum class TFailures { OfNodesWithoutResult, All };
	void ForgetFailures(TFailures failures);

	// The results are worth keeping unless a link with a model, made meanwhile, leads out of their tree.
	static bool AreResultsCacheable(const CConstituentHypothesis& hypothesis,
	                                std::span<CConstituentHypothesis* const> results);
	// A result of an equal hypothesis, with the links that this one has around its subtree.
	static CConstituentHypothesis* ReplayCachedResult(const CConstituentHypothesis& hypothesis,
	                                                  const CConstituentHypothesis& key,
	                                                  const CConstituentHypothesis& result);

	static bool AreHypothesesEqual(const CConstituentHypothesis& a, const CConstituentHypothesis& b);

private:
	struct CHash {
		std::size_t operator()(const CConstituentHypothesis* hypothesis) const;
	};
	struct CEqual {
		bool operator()(const CConstituentHypothesis* a, const CConstituentHypothesis* b) const
		{
			return a == b || AreHypothesesEqual(*a, *b);
		}
	};
	CHashMap<const CConstituentHypothesis*, CEntry, CHash, CEqual> entries;
};
