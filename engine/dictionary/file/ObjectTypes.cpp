/*
 * Gives each type of dictionary object two texts: a fixed name for viewers and the identifier of a
 * message for people. Both public functions hand the type to namesOf, which uses its number as an
 * index into one constant table and returns the row found there. That works only while the rows
 * stand in the order of the enumeration, which the compiler checks through areInOrder. Nothing
 * here changes at run time, so the functions can be called in any order.
 */
#include "dictionary/file/ObjectTypes.h"

#include "base/Error.h"

#include <iterator>

namespace {

// One row of the table. The type is stored beside its texts only so that the order can be checked;
// look-ups go by position and do not read it.
struct CTypeNames {
	TDictionaryObjectType Type;
	// Not always an identifier: the name of AgreementRule has a space in it. Take the names as
	// they stand here and do not derive them from the enumerators.
	std::u16string_view Name; // viewers know the types by these names, the misspelt ones too
	// Cannot be worked out from the name either. CollocationItemTemplate has the message that ends
	// in COLLOCATION_TEMPLATE_ITEM, and CollocationElement the one that ends in COLLOCATION_ITEM.
	std::string_view MessageId;
};

using enum TDictionaryObjectType;
// The position of a row is the number of its type: SemanticSlot is row 0, AnalysisRule row 7 and
// Quality, the last, row 72. A type put into the middle of the enumeration needs its row at the
// same place here. One added at the end needs a row too, and the compiler does not ask for it,
// because the order check walks over the rows and not over the enumerators; such a type fails the
// range check in namesOf instead. The texts are literals, so views of them stay valid as long as
// the program runs.
constexpr CTypeNames Types[] = {
	{SemanticSlot, u"SemanticSlot", "MSG_DICTIONARY_TYPE_NAME_SEMANTIC_SLOT"},
	{Lexeme, u"Lexeme", "MSG_DICTIONARY_TYPE_NAME_LEXEME"},
	{SemanticClass, u"SemanticClass", "MSG_DICTIONARY_TYPE_NAME_SEMANTIC_CLASS"},
	{GrammarValueExpression, u"GrammarValueExpression", "MSG_DICTIONARY_TYPE_NAME_GRAMMAR_VALUE_EXPRESSION"},
	{SemantemeValueExpression, u"SemantemeValueExpression", "MSG_DICTIONARY_TYPE_NAME_SEMANTEME_VALUE_EXPRESSION"},
	{SurfaceSlotInvariant, u"SurfaceSlotInvariant", "MSG_DICTIONARY_TYPE_NAME_SURFACE_SLOT_INVARIANT"},
	{TransformationRule, u"TransformationRule", "MSG_DICTIONARY_TYPE_NAME_TRANSFORMATION_RULE"},
	{AnalysisRule, u"AnalisysRule", "MSG_DICTIONARY_TYPE_NAME_ANALYSIS_RULE"},
	{TranslationRule, u"TranslationRule", "MSG_DICTIONARY_TYPE_NAME_TRANSLATION_RULE"},
	{SemantemeRealizationRule, u"SemantemeRealizationRule", "MSG_DICTIONARY_TYPE_NAME_SEMANTEME_REALIZATION_RULE"},
	{AlternativeImplementationRule, u"AlternativeImplementationRule",
     "MSG_DICTIONARY_TYPE_NAME_ALTERNATIVE_IMPLEMENTATION_RULE"},
	{SlotCheckDescendantRule, u"SlotCheckDescendantRule", "MSG_DICTIONARY_TYPE_NAME_SLOT_CHECK_DESCENDANT_RULE"},
	{ConjunctionCommonSlotRule, u"ConjunctionCommonSlotRule", "MSG_DICTIONARY_TYPE_NAME_CONJUNCTION_COMMON_SLOT_RULE"},
	{ConjunctionType, u"ConjunctionType", "MSG_DICTIONARY_TYPE_NAME_CONJUNCTION_TYPE"},
	{ConjunctionRulesGroup, u"ConjunctionRulesGroup", "MSG_DICTIONARY_TYPE_NAME_CONJUNCTION_RULES_GROUP"},
	{ConjunctionRule, u"ConjunctionRule", "MSG_DICTIONARY_TYPE_NAME_CONJUNCTION_RULE"},
	{MorphonologicalRule, u"MorphonologicalRule", "MSG_DICTIONARY_TYPE_NAME_MORPHONOLOGICAL_RULE"},
	{SemantemesList, u"SemantemesList", "MSG_DICTIONARY_TYPE_NAME_SEMANTEMES_LIST"},
	{GrammemesList, u"GrammemesList", "MSG_DICTIONARY_TYPE_NAME_GRAMMEMES_LIST"},
	{SemanticClassesList, u"SemanticClassesList", "MSG_DICTIONARY_TYPE_NAME_SEMANTIC_CLASSES_LIST"},
	{SyntParadigm, u"SyntParadigm", "MSG_DICTIONARY_TYPE_NAME_SYNT_PARADIGM"},
	{SyntParadigmLevel, u"SyntParadigmLevel", "MSG_DICTIONARY_TYPE_NAME_SYNT_PARADIGM_LEVEL"},
	{SurfaceSlot, u"SurfaceSlot", "MSG_DICTIONARY_TYPE_NAME_SURFACE_SLOT"},
	{SyntForm, u"SyntForm", "MSG_DICTIONARY_TYPE_NAME_SYNT_FORM"},
	{LinearOrderExpression, u"LinearOrderExpression", "MSG_DICTIONARY_TYPE_NAME_LINEAR_ORDER_EXPRESSION"},
	{LinearOrderExpressionItem, u"LinearOrderExpressionItem", "MSG_DICTIONARY_TYPE_NAME_LINEAR_ORDER_EXPRESSION_ITEM"},
	{GrammarValueDescription, u"GrammarValueDescription", "MSG_DICTIONARY_TYPE_NAME_GRAMMAR_VALUE_DESCRIPTION"},
	{SlotControlRuleVariant, u"SlotControlRuleVariant", "MSG_DICTIONARY_TYPE_NAME_SLOT_CONTROL_RULE_VARIANT"},
	{SlotControlRule, u"SlotControlRule", "MSG_DICTIONARY_TYPE_NAME_SLOT_CONTROL_RULE"},
	{Path, u"Path", "MSG_DICTIONARY_TYPE_NAME_PATH"},
	{PragmaticClassDistanceMatrix, u"PragmaticClassDistanceMatrix",
     "MSG_DICTIONARY_TYPE_NAME_PRAGMATIC_CLASS_DISTANCE_MATRIX"},
	{ObjectDebugInfo, u"ObjectDebugInfo", "MSG_DICTIONARY_TYPE_NAME_OBJECT_DEBUG_INFO"},
	{GlobalConstantDebugInfo, u"GloblaConstantDebugInfo", "MSG_DICTIONARY_TYPE_NAME_GLOBAL_CONSTANT_DEBUG_INFO"},
	{RuleDebugInfo, u"RuleDebugInfo", "MSG_DICTIONARY_TYPE_NAME_RULE_DEBUG_INFO"},
	{BCRegularExpression, u"BCRegularExpression", "MSG_DICTIONARY_TYPE_NAME_BC_REGULAR_EXPRESSION"},
	{Punctuator, u"Punctuator", "MSG_DICTIONARY_TYPE_NAME_PUNCTUATOR"},
	{BracketedConstruction, u"BracketedConstruction", "MSG_DICTIONARY_TYPE_NAME_BRACKETED_CONSTRUCTION"},
	{DicString, u"DicString", "MSG_DICTIONARY_TYPE_NAME_DIC_STRING"},
	{GrammarCategoryInfo, u"GrammarCategoryInfo", "MSG_DICTIONARY_TYPE_NAME_GRAMMAR_CATEGORY_INFO"},
	{GrammemeInfo, u"GrammemeInfo", "MSG_DICTIONARY_TYPE_NAME_GRAMMEME_INFO"},
	{SemantemeCategoryInfo, u"SemantemeCategoryInfo", "MSG_DICTIONARY_TYPE_NAME_SEMANTEME_CATEGORY_INFO"},
	{SemantemeInfo, u"SemantemeInfo", "MSG_DICTIONARY_TYPE_NAME_SEMANTEME_INFO"},
	{SemanticSlotClassInfo, u"SemanticSlotClassInfo", "MSG_DICTIONARY_TYPE_NAME_SEMANTIC_SLOT_CLASS_INFO"},
	{SemanticSlotInfo, u"SemanticSlotInfo", "MSG_DICTIONARY_TYPE_NAME_SEMANTIC_SLOT_INFO"},
	{SurfaceSlotInfo, u"SurfaceSlotInfo", "MSG_DICTIONARY_TYPE_NAME_SURFACE_SLOT_INFO"},
	{SurfaceSlotClassInfo, u"SurfaceSlotClassInfo", "MSG_DICTIONARY_TYPE_NAME_SURFACE_SLOT_CLASS_INFO"},
	{LinearOrderVariableInfo, u"LinearOrderVariableInfo", "MSG_DICTIONARY_TYPE_NAME_LINEAR_ORDER_VARIABLE_INFO"},
	{RegularExpression, u"RegularExpression", "MSG_DICTIONARY_TYPE_NAME_REGULAR_EXPRESSION"},
	{AgreementRuleVariant, u"AgreementRuleVariant", "MSG_DICTIONARY_TYPE_NAME_AGREEMENT_RULE_VARIANT"},
	{AgreementRuleVariantGroup, u"AgreementRuleVariantGroup", "MSG_DICTIONARY_TYPE_NAME_AGREEMENT_RULE_VARIANT_GROUP"},
	{AgreementRule, u"Agreement Rule", "MSG_DICTIONARY_TYPE_NAME_AGREEMENT_RULE"},
	{CommunicativeForm, u"CommunicativeForm", "MSG_DICTIONARY_TYPE_NAME_COMMUNICATIVE_FORM"},
	{CommunicativeParadigm, u"CommunicativeParadigm", "MSG_DICTIONARY_TYPE_NAME_COMMUNICATIVE_PARADIGM"},
	{CommunicativeZone, u"CommunicativeZone", "MSG_DICTIONARY_TYPE_NAME_COMMUNICATIVE_ZONE"},
	{EllipsisTemplateItem, u"EllipsisTemplateItem", "MSG_DICTIONARY_TYPE_NAME_ELLIPSIS_TEMPLATE_ITEM"},
	{EllipsisTemplate, u"EllipsisTemplate", "MSG_DICTIONARY_TYPE_NAME_ELLIPSIS_TEMPLATE"},
	{SemanticSlotFilling, u"SemanticSlotFilling", "MSG_DICTIONARY_TYPE_NAME_SEMANTIC_SLOT_FILLING"},
	{ReferentialControlRule, u"ReferentialControlRule", "MSG_DICTIONARY_TYPE_NAME_REFERENTIAL_CONTROL_RULE"},
	{ReferentialControlRuleVariant, u"ReferentialControlRuleVariant",
     "MSG_DICTIONARY_TYPE_NAME_REFERENTIAL_CONTROL_RULE_VARIANT"},
	{CollocationSource, u"CollocationSource", "MSG_DICTIONARY_TYPE_NAME_COLLOCATION_SOURCE"},
	{CollocationTemplateGroup, u"CollocationTemplateGroup", "MSG_DICTIONARY_TYPE_NAME_COLLOCATION_TEMPLATE_GROUP"},
	{CollocationItemTemplate, u"CollocationItemTemplate", "MSG_DICTIONARY_TYPE_NAME_COLLOCATION_TEMPLATE_ITEM"},
	{Collocation, u"Collocation", "MSG_DICTIONARY_TYPE_NAME_COLLOCATION"},
	{CollocationElement, u"CollocationElement", "MSG_DICTIONARY_TYPE_NAME_COLLOCATION_ITEM"},
	{TranslationEquivalent, u"TranslationEquivalent", "MSG_DICTIONARY_TYPE_NAME_TRANSLATION_EQUIVALENT"},
	{SemanticSlotList, u"SemanticSlotList", "MSG_DICTIONARY_TYPE_NAME_SEMANTIC_SLOT_LIST"},
	{PragmaticClass, u"PragmaticClass", "MSG_DICTIONARY_TYPE_NAME_PRAGMATIC_CLASS"},
	{PragmaticClassList, u"PragmaticClassList", "MSG_DICTIONARY_TYPE_NAME_PRAGMATIC_CLASS_LIST"},
	{BracketPair, u"BracketPair", "MSG_DICTIONARY_TYPE_NAME_BRACKET_PAIR"},
	{Array, u"Array", "MSG_DICTIONARY_TYPE_NAME_ARRAY"},
	{RequiredFillingRule, u"RequiredFillingRule", "MSG_DICTIONARY_TYPE_NAME_REQUIRED_FILLING_RULE"},
	{RequiredFillingRuleVariant, u"RequiredFillingRuleVariant",
     "MSG_DICTIONARY_TYPE_NAME_REQUIRED_FILLING_RULE_VARIANT"},
	{Quality, u"Quality", "MSG_DICTIONARY_TYPE_NAME_QUALITY"},
};

// Evaluated by the compiler alone, so the check costs nothing at run time. It compares the number
// of each row's type with the row's index. If the rows of SemanticSlot and Lexeme changed places,
// row 0 would hold type 1 and the result would be false at the first step.
consteval bool areInOrder()
{
	for (std::size_t i = 0; i < std::size(Types); ++i) {
		// Equality with the index rules out gaps and duplicates as well as a wrong order: a
		// repeated row would carry a number one less than its index.
		if (static_cast<std::size_t>(Types[i].Type) != i)
			return false;
	}
	return true;
}
// Stops the build when a row is out of place. Without it a misplaced row would give types the
// texts of others, and nothing would show it at run time.
static_assert(areInOrder());

// The single way into the table. It returns a reference to a constant row, which callers may keep.
const CTypeNames& namesOf(TDictionaryObjectType type)
{
	// The enumeration is signed, 16 bits wide. The cast turns a negative number into a huge
	// unsigned one, so the one comparison below refuses both ends: -1 becomes the largest
	// std::size_t, and 73 is the first number past the table.
	const auto number = static_cast<std::size_t>(type);
	// Type numbers can come from data, such as debug information or links, and a cast to the
	// enumeration does not check them. So the range is verified before the table is read.
	Brindle::Verify(number < std::size(Types), "no such type of dictionary object");
	return Types[number];
}

} // namespace

// The view points at a literal that ends in a zero, and it needs no copy to outlive the call.
std::u16string_view GetDictionaryObjectTypeName(TDictionaryObjectType type) { return namesOf(type).Name; }

// Yields the key of a message and not text to show; finding the words for it is up to the caller.
std::string_view GetDictionaryObjectTypeMessageId(TDictionaryObjectType type) { return namesOf(type).MessageId; }
