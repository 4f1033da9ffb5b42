#pragma once

#include "semantics/rules/RuleInterpreter.h"
#include "semantics/structure/CollocationMatch.h"

// Keeps the collocations of a structure true while rules change it: a match follows the nodes that a production has
// replaced, and a production that breaks one is refused.
class CCollocationMatchKeeper final : public IStructureChecker {
public:
	using CMatches = CArray<CCollocationItemMatch>;

	// The list stays the caller's. Every production that passes replaces its elements; one that is refused leaves it.
	explicit CCollocationMatchKeeper(CMatches& matches) : Matches(&matches) {}

	CMatches* const Matches;
	// The root item of the match for which the last production was refused.
	const CCollocationItem* FailedItem = nullptr;

	bool VerifyAfterRule(const CSemanticStructure& structure,
	                     std::span<const CPendingAttachment> replacements) override;
	const CCollocationItem* GetFailedItem() const override { return FailedItem; }
};
