#pragma once

class CGrammarValueExpression;
class CSemanticSlotFilling;

// What one way to express a semantic slot asks of the filler's meaning and of its grammar. Either may be missing.
struct CRestrictionPair {
	const CSemanticSlotFilling* SemanticRestriction = nullptr;
	const CGrammarValueExpression* DiathesisRestriction = nullptr;

	bool operator==(const CRestrictionPair&) const = default;
};
