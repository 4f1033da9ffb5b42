#pragma once

#include "base/ShortArray.h"
#include "foundation/FixedPoint.h"
#include "semantics/rules/InterpreterException.h"

class CRuleStream;
class CSemanticStructure;

enum class TTransformationRuleKind { Analysis = 7, Translation, Synthesis, AlternativeRepresentation };

// What a rule wants of a node once it is in the other language. The value is an identifier that the dictionary of that
// language keeps when it is compiled anew.
struct CDstLangAssignment {
	std::int32_t ConstituentID;
	TRuleItemKind Kind; // of the action
	std::int32_t Value;
	CShortArray<std::uint32_t, 1> Mask = {}; // of the grammemes, if the value is a category
};

// A node, and those that stand for it since a production has replaced or copied it.
struct CPendingAttachment {
	CConstituent* Node;
	CArray<CConstituent*> Replacements;
};

// Has the last word on what a production has done.
class IStructureChecker {
public:
	// Each node has one entry, without repetitions. The nodes that were replaced still exist.
	virtual bool VerifyAfterRule(const CSemanticStructure& structure,
	                             std::span<const CPendingAttachment> replacements) = 0;
	// What the last refusal was about.
	virtual const CCollocationItem* GetFailedItem() const = 0;

protected:
	~IStructureChecker() = default;
};

// Applies the rules of one set to a semantic structure; the caller chooses rules and nodes.
//
// Nodes that a rule removes, or that a failed one made, are not freed: they belong to the heap of the sentence.
class CRuleInterpreter {
public:
	class CProduction;
	class CRuleCall;

	explicit CRuleInterpreter(std::u16string_view ruleSet) : RuleSet(ruleSet) {}

	// ---- Set by the caller

	const std::u16string_view RuleSet;
	IStructureChecker* StructureChecker = nullptr;
	// Otherwise a production may change values, but fails if it changes a class, the tree or a link.
	bool ModificationsAllowed = true;
	bool IsForced = false;        // every application makes it active
	std::u16string_view RuleName; // of the next rule; worth looking up only if HasDebugRules

	// ---- What came of the rules so far

	bool IsUntouched = false;                // cleared when a production applies or fails
	bool IsActive = false;                   // set then
	std::optional<TRuleFailure> LastFailure; // of the last application
	CArray<CDstLangAssignment> DstLangAssignments;

	// Whether a production of the rule applied; if not, the structure is as it was. The quality is what the rule has
	// set, or 0. Only rules of translation have a target.
	bool ApplyRule(const CRuleStream& rule, TTransformationRuleKind kind, CSemanticStructure& structure,
	               CConstituent& node, CQuality& quality, const CSemanticDictionary* targetDictionary = nullptr);
};

// Whether the options name rules whose use is to be reported.
bool HasDebugRules();
