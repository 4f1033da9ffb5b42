/*
 * Builds the condition half of a production: each function pairs an item kind with its operands,
 * and nested conditions become operands of the outer one. Nothing is evaluated here. Assemble
 * looks up names and numbers variables, so a misspelt name or a variable that nothing binds is
 * refused there and not in the call that has it. The order of operands is a contract: foresee in
 * RuleMoves.cpp skips a fixed number of words, by kind, to get to the nested conditions, so a word
 * added, dropped or moved before them needs the same change there.
 */
#include "dictionary_writer/RuleConditions.h"

namespace DictionaryWriter::Rules {

namespace {

// The argument may be a looked-up name or a whole nested item. foresee does not walk into a
// CheckFunction, so the argument must not contain a Raise; those passed here do not.
CCondition checkFunctionOf(TRuleFunction function, const COperand& argument)
{
	constexpr int ArgumentCount = 1;
	return CCondition(TRuleItemKind::CheckFunction, {function, COperand::Word(ArgumentCount), argument});
}

} // namespace

CCondition CheckOr(const std::vector<CCondition>& alternatives)
{
	// Without a member that holds, an "or" fails, so an empty one could never hold. The empty
	// braces of a CCondition mean the opposite, an "and" that always holds.
	Verify(!alternatives.empty(), "CheckOr without alternatives");
	// Braces of CCondition itself would make a CheckAnd, so the sequence is built as an operand
	// first and then wrapped.
	return CCondition(COperand::Sequence(TRuleItemKind::CheckOr, {alternatives.begin(), alternatives.end()}));
}

CCondition CheckNot(const CCondition& condition) { return CCondition(TRuleItemKind::CheckNot, {condition}); }

// The nested condition is asked of the parent, not of the node itself, so Raise(Raise()) goes up
// two levels.
CCondition Raise(const CCondition& condition) { return CCondition(TRuleItemKind::Raise, {condition}); }

// The number of levels depends on the tree, so foresee does not count them and uses SomewhereElse.
CCondition RaiseIterative(const CCondition& condition)
{
	return CCondition(TRuleItemKind::RaiseIterative, {condition});
}

// A plain test. foresee has no case for its kind and assumes that it may hold or fail, with the
// current node unmoved. A new condition that nests others needs a case of its own there.
CCondition CheckSemanticClass(std::u16string_view name)
{
	return CCondition(TRuleItemKind::CheckSemanticClass, {COperand::Class(name)});
}

CCondition ExactClass(std::u16string_view name)
{
	// The function gets the complete CheckSemanticClass item, not just the class.
	return checkFunctionOf(TRuleFunction::ExactClass, CheckSemanticClass(name));
}

CCondition CheckGrammeme(std::u16string_view grammeme)
{
	return CCondition(TRuleItemKind::CheckGrammeme, {COperand::Grammeme(grammeme)});
}

CCondition CheckGrammemeComplement(std::u16string_view grammeme)
{
	return CCondition(TRuleItemKind::CheckGrammemeComplement, {COperand::Grammeme(grammeme)});
}

CCondition CheckGrammarCategoryUndefined(std::u16string_view category)
{
	return CCondition(TRuleItemKind::CheckGrammarCategoryUndefined, {COperand::GrammarCategory(category)});
}

CCondition IsGrammarCategoryDefined(std::u16string_view category)
{
	return checkFunctionOf(TRuleFunction::IsGrammarCategoryDefined, COperand::GrammarCategory(category));
}

CCondition CheckSemanteme(std::u16string_view semanteme)
{
	return CCondition(TRuleItemKind::CheckSemanteme, {COperand::Semanteme(semanteme)});
}

CCondition CheckClassifingSemanteme(std::u16string_view semanteme)
{
	return CCondition(TRuleItemKind::CheckClassifingSemanteme, {COperand::Semanteme(semanteme)});
}

CCondition CheckAnalyticalSemanteme(std::u16string_view semanteme)
{
	return CCondition(TRuleItemKind::CheckAnalyticalSemanteme, {COperand::Semanteme(semanteme)});
}

CCondition CheckSlot(std::u16string_view slot)
{
	// SemanticSlot gives the undefined slot for an empty name, so one kind serves both for a given
	// slot and for none.
	return CCondition(TRuleItemKind::CheckSlot, {COperand::SemanticSlot(slot)});
}

CCondition CheckSurfaceSlot(std::u16string_view slot)
{
	return CCondition(TRuleItemKind::CheckSurfaceSlot, {COperand::SurfaceSlot(slot)});
}

CCondition CheckSlotClass(std::u16string_view slotClass)
{
	return CCondition(TRuleItemKind::CheckSlotClass, {COperand::SemanticSlotClass(slotClass)});
}

CCondition CheckSurfaceSlotClass(std::u16string_view slotClass)
{
	return CCondition(TRuleItemKind::CheckSurfaceSlotClass, {COperand::SurfaceSlotClass(slotClass)});
}

CCondition CheckSurfaceSlotInvariant(std::int32_t invariant)
{
	return CCondition(TRuleItemKind::CheckSurfaceSlotInvariant, {COperand::Word(invariant)});
}

CCondition CheckSlotOfSemanticClass(std::u16string_view slot)
{
	return CCondition(TRuleItemKind::CheckSlotOfSemanticClass, {COperand::SemanticSlot(slot)});
}

CCondition CheckProperty(std::u16string_view text)
{
	return CCondition(TRuleItemKind::CheckProperty, {COperand::Text(text)});
}

// COperand::Grammeme would search the dictionary being written, but this grammeme belongs to the
// other language, hence ForeignObject.
CCondition DstLangHasLexemeWithGrammeme(std::u16string_view grammeme)
{
	return checkFunctionOf(TRuleFunction::DstLangHasLexemeWithGrammeme,
	                       COperand::ForeignObject(TDictionaryObjectType::GrammemeInfo, grammeme));
}

CCondition DstLangHasLexemeWithNoGrammeme(std::u16string_view grammeme)
{
	return checkFunctionOf(TRuleFunction::DstLangHasLexemeWithNoGrammeme,
	                       COperand::ForeignObject(TDictionaryObjectType::GrammemeInfo, grammeme));
}

// Two words come before the nested condition: 1 for Optional or 0 for Required, then the variable.
// foresee takes the first as the result for a node without children. Bound makes this the item
// that finds the variable's nodes, which other items may then read.
CCondition CheckChild(CVariable variable, const CCondition& condition, TPresence presence)
{
	return CCondition(TRuleItemKind::CheckChild,
	                  {COperand::Word(presence == TPresence::Optional), COperand::Bound(variable), condition});
}

// Path and condition are of one type, so the compiler does not notice if they are swapped. They
// are written as two items in a row, the path first.
CCondition CheckChildIterative(CVariable variable, const CCondition& path, const CCondition& condition,
                               TPresence presence)
{
	return CCondition(TRuleItemKind::CheckChildIterative,
	                  {COperand::Word(presence == TPresence::Optional), COperand::Bound(variable), path, condition});
}

// Only one word, the variable, precedes the condition here, as there is no presence to choose. The
// condition is asked of the same node, not of another one.
CCondition CheckCurrentConstituent(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckCurrentConstituent, {COperand::Bound(variable), condition});
}

// From here on variables are passed without Bound, through the implicit constructor of COperand,
// and are thus only read. With Bound, the item would count as the one that finds the nodes, and
// Assemble could no longer refuse a variable that nothing else binds.
CCondition CheckCompareSemanticClass(CVariable variable)
{
	return CCondition(TRuleItemKind::CheckCompareSemanticClass, {variable});
}

CCondition CheckGrammarCategory(CVariable variable, std::u16string_view category)
{
	return CCondition(TRuleItemKind::CheckGrammarCategory, {variable, COperand::GrammarCategory(category)});
}

CCondition CheckSemanticCategory(CVariable variable, std::u16string_view category)
{
	return CCondition(TRuleItemKind::CheckSemanticCategory, {variable, COperand::SemantemeCategory(category)});
}

CCondition CheckSlotOfVariable(CVariable variable)
{
	return CCondition(TRuleItemKind::CheckSlotOfVariable, {variable});
}

CCondition CheckSurfaceSlotOfVariable(CVariable variable)
{
	return CCondition(TRuleItemKind::CheckSurfaceSlotOfVariable, {variable});
}

CCondition CheckSlotClassOfVariable(CVariable variable)
{
	return CCondition(TRuleItemKind::CheckSlotClassOfVariable, {variable});
}

CCondition CheckSurfaceSlotClassOfVariable(CVariable variable)
{
	return CCondition(TRuleItemKind::CheckSurfaceSlotClassOfVariable, {variable});
}

CCondition VerifyGrammeme(CVariable variable, std::u16string_view grammeme)
{
	return CCondition(TRuleItemKind::VerifyGrammeme, {variable, COperand::Grammeme(grammeme)});
}

CCondition VerifyGrammemes(CVariable variable, std::vector<std::u16string> grammemes)
{
	// There is one category number and one mask for the whole list, which is why the grammemes
	// cannot be of different categories.
	return CCondition(TRuleItemKind::VerifyGrammemes, {variable, COperand::CategoryAndMask(std::move(grammemes))});
}

CCondition VerifyCategoryAgreement(CVariable first, CVariable second, std::u16string_view category)
{
	return CCondition(TRuleItemKind::VerifyCategoryAgreement, {first, second, COperand::GrammarCategory(category)});
}

// A controller item has a word before its variable, written as zero by Unread; a proform item has
// none. So foresee skips two words here and one for CheckProform. The same goes for the four pairs
// below.
CCondition CheckController(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckController, {COperand::Unread(), variable, condition});
}

CCondition CheckProform(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckProform, {variable, condition});
}

CCondition CheckControllerAnaphoricEntity(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckControllerAnaphoricEntity, {COperand::Unread(), variable, condition});
}

CCondition CheckProformAnaphoricEntity(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckProformAnaphoricEntity, {variable, condition});
}

CCondition CheckControllerWithDifferentClasses(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckControllerWithDifferentClasses, {COperand::Unread(), variable, condition});
}

CCondition CheckProformWithDifferentClasses(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckProformWithDifferentClasses, {variable, condition});
}

CCondition CheckCommonChildController(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckCommonChildController, {COperand::Unread(), variable, condition});
}

CCondition CheckCommonChildProform(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckCommonChildProform, {variable, condition});
}

CCondition CheckCommonChildControllerIterative(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckCommonChildControllerIterative, {COperand::Unread(), variable, condition});
}

CCondition CheckCommonChildProformIterative(CVariable variable, const CCondition& condition)
{
	return CCondition(TRuleItemKind::CheckCommonChildProformIterative, {variable, condition});
}

// The type is the last parameter, so that it can be left out, but it is written between the
// variable and the condition. If omitted it is AnyConjunction, -1. That makes two words before the
// condition in the four conjunction items that take one.
CCondition CheckConjunctionHead(CVariable variable, const CCondition& condition, std::int32_t type)
{
	return CCondition(TRuleItemKind::CheckConjunctionHead, {variable, COperand::Word(type), condition});
}

CCondition CheckConjunct(CVariable variable, const CCondition& condition, std::int32_t type)
{
	return CCondition(TRuleItemKind::CheckConjunct, {variable, COperand::Word(type), condition});
}

CCondition CheckConjunctionHeadIterative(CVariable variable, const CCondition& condition, std::int32_t type)
{
	return CCondition(TRuleItemKind::CheckConjunctionHeadIterative, {variable, COperand::Word(type), condition});
}

CCondition CheckConjunctIterative(CVariable variable, const CCondition& condition, std::int32_t type)
{
	return CCondition(TRuleItemKind::CheckConjunctIterative, {variable, COperand::Word(type), condition});
}

// Nothing is nested in this item or the next, so foresee treats them as plain tests.
CCondition CheckDoubleConjunctionHead(CVariable variable, std::int32_t type)
{
	return CCondition(TRuleItemKind::CheckDoubleConjunctionHead, {variable, COperand::Word(type)});
}

CCondition CheckDoubleConjunctionConjunct(CVariable variable, std::int32_t type)
{
	return CCondition(TRuleItemKind::CheckDoubleConjunctionConjunct, {variable, COperand::Word(type)});
}

} // namespace DictionaryWriter::Rules
