#pragma once

#include <cstdint>
#include <string_view>

// The kinds of objects that a dictionary holds, as debug information and links into the dictionary tool number them.
enum class TDictionaryObjectType : std::int16_t {
	SemanticSlot,
	Lexeme,
	SemanticClass,
	GrammarValueExpression,
	SemantemeValueExpression,
	SurfaceSlotInvariant,
	TransformationRule,
	AnalysisRule,
	TranslationRule,
	SemantemeRealizationRule,
	AlternativeImplementationRule,
	SlotCheckDescendantRule,
	ConjunctionCommonSlotRule,
	ConjunctionType,
	ConjunctionRulesGroup,
	ConjunctionRule,
	MorphonologicalRule,
	SemantemesList,
	GrammemesList,
	SemanticClassesList,
	SyntParadigm,
	SyntParadigmLevel,
	SurfaceSlot,
	SyntForm,
	LinearOrderExpression,
	LinearOrderExpressionItem,
	GrammarValueDescription,
	SlotControlRuleVariant,
	SlotControlRule,
	Path,
	PragmaticClassDistanceMatrix,
	ObjectDebugInfo,
	GlobalConstantDebugInfo,
	RuleDebugInfo,
	BCRegularExpression,
	Punctuator,
	BracketedConstruction,
	DicString,
	GrammarCategoryInfo,
	GrammemeInfo,
	SemantemeCategoryInfo,
	SemantemeInfo,
	SemanticSlotClassInfo,
	SemanticSlotInfo,
	SurfaceSlotInfo,
	SurfaceSlotClassInfo,
	LinearOrderVariableInfo,
	RegularExpression,
	AgreementRuleVariant,
	AgreementRuleVariantGroup,
	AgreementRule,
	CommunicativeForm,
	CommunicativeParadigm,
	CommunicativeZone,
	EllipsisTemplateItem,
	EllipsisTemplate,
	SemanticSlotFilling,
	ReferentialControlRule,
	ReferentialControlRuleVariant,
	CollocationSource,
	CollocationTemplateGroup,
	CollocationItemTemplate,
	Collocation,
	CollocationElement,
	TranslationEquivalent,
	SemanticSlotList,
	PragmaticClass,
	PragmaticClassList,
	BracketPair,
	Array,
	RequiredFillingRule,
	RequiredFillingRuleVariant,
	Quality,
};

std::u16string_view GetDictionaryObjectTypeName(TDictionaryObjectType type);
// The message that names the type to people, in their language.
std::string_view GetDictionaryObjectTypeMessageId(TDictionaryObjectType type);

// The same for parts of objects that have no type of their own.
inline constexpr std::string_view MSG_DICTIONARY_TYPE_NAME_STRUCTURAL_CORRECTION_RULE =
	"MSG_DICTIONARY_TYPE_NAME_STRUCTURAL_CORRECTION_RULE";
inline constexpr std::string_view MSG_DICTIONARY_TYPE_NAME_RIGID_FORM_PREFIX =
	"MSG_DICTIONARY_TYPE_NAME_RIGID_FORM_PREFIX";
inline constexpr std::string_view MSG_DICTIONARY_TYPE_NAME_DIATHESIS_RESTRICTION =
	"MSG_DICTIONARY_TYPE_NAME_DIATHESIS_RESTRICTION";
