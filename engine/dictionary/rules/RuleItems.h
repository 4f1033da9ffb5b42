#pragma once

#include <cstdint>

// The body of a transformation rule is a tree of items in 32-bit words. An item is its kind, the number of bytes that
// follow, and these: operands and further items. A sequence of items ends with an empty NOP. The reader is in
// RuleStream.h, the writer in dictionary_writer/RuleAssembler.h.

enum class TRuleItemKind : std::int32_t {
	NOP = 0,

	// Conditions
	Raise = 1,
	RaiseIterative,
	CheckSemanticClass,
	CheckCompareSemanticClass,
	CheckGrammeme,
	CheckGrammemeComplement,
	CheckSemanteme,
	CheckClassifingSemanteme,
	CheckAnalyticalSemanteme,
	CheckGrammarCategory,
	CheckGrammarCategoryUndefined,
	CheckSemanticCategory,
	CheckChild,
	CheckChildIterative,
	CheckSlot,
	CheckSlotClass,
	CheckSlotOfSemanticClass,
	CheckSurfaceSlot,
	CheckSurfaceSlotClass,
	CheckSlotOfVariable,
	CheckSurfaceSlotOfVariable,
	CheckSlotClassOfVariable,
	CheckSurfaceSlotClassOfVariable,
	CheckSurfaceSlotInvariant,
	CheckProform,
	CheckController,
	CheckProformWithDifferentClasses,
	CheckControllerAnaphoricEntity,
	CheckProformAnaphoricEntity,
	CheckControllerWithDifferentClasses,
	CheckCommonChildController,
	CheckCommonChildProform,
	CheckCommonChildControllerIterative,
	CheckCommonChildProformIterative,
	CheckConjunctionHead,
	CheckConjunct,
	CheckDoubleConjunctionHead,
	CheckDoubleConjunctionConjunct,
	CheckConjunctionHeadIterative,
	CheckConjunctIterative,
	CheckProperty,
	CheckAnd,
	CheckOr,
	CheckNot,
	CheckCurrentConstituent,
	VerifyGrammeme,
	VerifyGrammemes,
	VerifyCategoryAgreement,

	// Actions
	SetSemanticClass = 49,
	ROC_SetSemanticClassDstLang,
	CopySemanticClass,
	CopyExactClass,
	SetGrammeme,
	SetGrammemeDstLang,
	SetGrammarCategory,
	SetGrammarCategoryDstLang,
	SetSemanteme,
	CopyGrammarCategory,
	CopySemanticCategory,
	SetQuality,
	AttachChild,
	NewChild,
	SetSlot,
	SetSlotOfVariable,
	SetSlotFromSlotClass,
	SetSlotFromSlotClassOfVariable,
	SetSurfaceSlot,
	SetSurfaceSlotDstLang,
	SetSurfaceSlotInvariant,
	DeleteSlot,
	AddProperty,
	AddController,
	AddProform,
	AddControllerDifferentClasses,
	AddProformDifferentClasses,
	AddCommonChildController,
	AddCommonChildProform,
	AddConjunctionHead,
	AddConjunct,
	ReplaceCurrentConstituent,
	ReplaceCurrentConstituentWithNew,
	ProcessSequence,

	// Productions
	Production = 83,
	ProductionSequence,
	PreconditionedProductions,

	// Stands in no rule
	Undefined = 86,

	// A condition and an action that name a TRuleFunction
	CheckFunction = 87,
	UpdateFunction,

	// More actions
	Delete = 89,
	DeleteVariable,
	DeleteNontreeLink,
	DeleteConjunctionLink,
	DeleteFullConstituentsNontreelink,
	DeleteCommonChildLink,
};
static_assert(static_cast<int>(TRuleItemKind::DeleteCommonChildLink) == 94);

enum class TRuleFunction : std::int32_t {
	ExactClass,
	ModifyVariable,
	Default,
	Pro,
	SplitConjunctionParent,
	LeaveNonTreeLinks,
	LeaveConjunctionLinks,
	IsGrammarCategoryDefined,
	DstLangHasLexemeWithGrammeme,
	DstLangHasLexemeWithNoGrammeme,
};

// The others belong to actions.
constexpr bool IsCheckFunction(TRuleFunction function)
{
	return function == TRuleFunction::ExactClass || function >= TRuleFunction::IsGrammarCategoryDefined;
}

// A rule names constituents by numbers: these, and its own variables from 1 on.
inline constexpr int ThisRuleVariable = 0;     // the one that the rule is applied to
inline constexpr int NoRuleVariable = -1;      // where an item allows it
inline constexpr int CurrentRuleVariable = -2; // the same as "this", until a condition rises to an ancestor
inline constexpr int MaxRuleVariable = 255;
