#pragma once

#include "foundation/FixedPoint.h"

#include <optional>
#include <span>

class CConjunctionRule;
class CGrammarValueSet;
class CXmlLog;

// One way in which two neighbours may be coordinated, and how good it is.
struct CConjunctionLinkModel : CManaged {
	static constexpr int NoLeftBracket = -1;

	struct CLinkQuality {
		CQuality Rule;
		CQuality Punctuation;
		CQuality Distance;
		CQuality Agreement;

		CQuality Total() const { return Rule + Punctuation + Distance + Agreement; }
	};

	const CConjunctionRule* Rule; // none: they are not coordinated
	CLinkQuality Quality;
	// "Either … or": how many conjuncts before the left one of the two the first part stands.
	int LeftBracketPos = NoLeftBracket;

	explicit CConjunctionLinkModel(const CConjunctionRule* rule = nullptr) : Rule(rule) {}
};

// Narrows the values of two conjuncts to what one of the models allows. False, and nothing changes, when none fits.
bool FilterConjunctsByLinkModels(std::span<CConjunctionLinkModel* const> models, CGrammarValueSet& left,
                                 CGrammarValueSet& right);

struct CAgreementRuleCheck {
	// Charges a link whose conjuncts don't agree in a regular way, if its rule knows a rare one; never twice.
	static void ApplyPenaltyOnce(CConjunctionLinkModel& model, const CGrammarValueSet& left,
	                             const CGrammarValueSet& right, CQuality penalty);
};

// The debug log: one model, and all those between two children.
void WriteConjunctionLinkModel(CXmlLog& log, const CConjunctionLinkModel& model);
void WriteBetweenChildrenRecord(CXmlLog& log, std::span<CConjunctionLinkModel* const> models);
// Its rule, and the variants of agreement that two conjuncts have by it.
void WriteConjunctionLinkModelAgreement(CXmlLog& log, const CConjunctionLinkModel& model, const CGrammarValueSet& head,
                                        const CGrammarValueSet& conjunct,
                                        std::optional<std::u16string_view> title = {});
