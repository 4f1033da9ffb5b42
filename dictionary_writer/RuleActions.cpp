/*
 * Builds the actions of a rule, each from an item kind and its operands in a fixed order. Names,
 * variables and nested actions go in as operands, and most names get their numbers only when the
 * rule is assembled with a dictionary, so an unknown one shows up there and not here. Actions
 * without a kind of their own share UpdateFunction, where the first operand tells which function
 * is meant.
 */
#include "dictionary_writer/RuleActions.h"

namespace DictionaryWriter::Rules {

namespace {

// For functions that need nothing but a variable. The unread operand keeps the variable in third
// place.
CAction updateFunctionOf(TRuleFunction function, CVariable variable)
{
	return CAction(TRuleItemKind::UpdateFunction, {function, COperand::Unread(), variable});
}

} // namespace

// Begins like the items of updateFunctionOf, with the nested action as a fourth operand.
CAction ModifyVariable(CVariable variable, const CAction& action)
{
	return CAction(TRuleItemKind::UpdateFunction,
	               {TRuleFunction::ModifyVariable, COperand::Unread(), variable, action});
}

// The quality travels as the integer that Units gives.
CAction SetQuality(CQuality quality) { return CAction(TRuleItemKind::SetQuality, {COperand::Word(quality.Units())}); }

CAction AddProperty(std::u16string_view text) { return CAction(TRuleItemKind::AddProperty, {COperand::Text(text)}); }

// Classes, grammemes and semantemes.

CAction SetSemanticClass(std::u16string_view name)
{
	return CAction(TRuleItemKind::SetSemanticClass, {COperand::Class(name)});
}

// Here and in the other actions that take a variable, it is a plain use and binds nothing. If it
// has a name, a condition of the same rule must bind that name, or the assembly fails.
CAction CopySemanticClass(CVariable source) { return CAction(TRuleItemKind::CopySemanticClass, {source}); }

CAction CopyExactClass(CVariable source) { return CAction(TRuleItemKind::CopyExactClass, {source}); }

CAction SetGrammeme(std::u16string_view name)
{
	return CAction(TRuleItemKind::SetGrammeme, {COperand::Grammeme(name)});
}

// The category isn't passed, as it follows from the first grammeme. The list must therefore not be
// empty, which is checked at once, and all its grammemes must belong to one category, which is
// checked during assembly.
CAction SetGrammarCategory(std::vector<std::u16string> grammemes)
{
	return CAction(TRuleItemKind::SetGrammarCategory, {COperand::CategoryAndMask(std::move(grammemes))});
}

CAction CopyGrammarCategory(CVariable source, std::u16string_view category)
{
	return CAction(TRuleItemKind::CopyGrammarCategory, {source, COperand::GrammarCategory(category)});
}

CAction SetSemanteme(std::u16string_view name)
{
	return CAction(TRuleItemKind::SetSemanteme, {COperand::Semanteme(name)});
}

CAction CopySemanticCategory(CVariable source, std::u16string_view category)
{
	return CAction(TRuleItemKind::CopySemanticCategory, {source, COperand::SemantemeCategory(category)});
}

// The length of this item varies, so the number of categories stands before them: two categories
// give the operands Default, 2, first, second. Unlike in updateFunctionOf, no unread operand
// follows the function.
CAction Default(const std::vector<std::u16string>& categories)
{
	Verify(!categories.empty(), "Default names no category");
	std::vector<COperand> operands = {TRuleFunction::Default, COperand::Word(static_cast<int>(categories.size()))};
	std::ranges::transform(categories, std::back_inserter(operands), COperand::SemantemeCategory);
	return CAction(TRuleItemKind::UpdateFunction, std::move(operands));
}

// Slots.

CAction SetSlot(std::u16string_view name) { return CAction(TRuleItemKind::SetSlot, {COperand::SemanticSlot(name)}); }

CAction SetSlotOfVariable(CVariable source) { return CAction(TRuleItemKind::SetSlotOfVariable, {source}); }

CAction SetSlotFromSlotClass(std::u16string_view slotClass)
{
	return CAction(TRuleItemKind::SetSlotFromSlotClass, {COperand::SemanticSlotClass(slotClass)});
}

CAction SetSlotFromSlotClassOfVariable(CVariable source)
{
	return CAction(TRuleItemKind::SetSlotFromSlotClassOfVariable, {source});
}

// An empty name writes UndefinedSurfaceSlot, without a search in the dictionary.
CAction SetSurfaceSlot(std::u16string_view name)
{
	return CAction(TRuleItemKind::SetSurfaceSlot, {COperand::SurfaceSlot(name)});
}

// The number is written as given; no name is looked up for it.
CAction SetSurfaceSlotInvariant(std::int32_t invariant)
{
	return CAction(TRuleItemKind::SetSurfaceSlotInvariant, {COperand::Word(invariant)});
}

// The other language.

CAction SetSemanticClassDstLang(std::u16string_view name)
{
	// The dictionary given to Assemble isn't asked for names of the other language. Their ids are
	// made from type and name right here, so the type must fit the kind of object.
	return CAction(TRuleItemKind::ROC_SetSemanticClassDstLang,
	               {COperand::ForeignObject(TDictionaryObjectType::SemanticClass, name)});
}

CAction SetGrammemeDstLang(std::u16string_view name)
{
	return CAction(TRuleItemKind::SetGrammemeDstLang,
	               {COperand::ForeignObject(TDictionaryObjectType::GrammemeInfo, name)});
}

// Entry i of the list speaks of grammeme i of the category, so the list must follow the order that
// the other language has for them.
CAction SetGrammarCategoryDstLang(std::u16string_view category, const std::vector<bool>& grammemes)
{
	const int count = static_cast<int>(grammemes.size());
	// Rounded up to whole words: 34 grammemes need two, and grammeme 33 is bit 1 of the second. An
	// empty list gives no words.
	COperand::TWords mask((count + 31) / 32);
	// The shift is unsigned because bit 31 of a word may be needed too.
	for (int bit = 0; bit < count; ++bit)
		mask[bit / 32] |= static_cast<std::int32_t>(grammemes[bit] ? 1u << bit % 32 : 0);
	// Words puts no length before the mask, hence the count as an operand of its own.
	return CAction(TRuleItemKind::SetGrammarCategoryDstLang,
	               {COperand::ForeignObject(TDictionaryObjectType::GrammarCategoryInfo, category),
	                COperand::Word(count), COperand::Words([mask](const CDictionary&) { return mask; })});
}

CAction SetSurfaceSlotDstLang(std::u16string_view name)
{
	return CAction(TRuleItemKind::SetSurfaceSlotDstLang,
	               {COperand::ForeignObject(TDictionaryObjectType::SurfaceSlotInfo, name)});
}

// The tree.

CAction AttachChild(CVariable children, const CAction& action)
{
	// An action left out is still passed, as an empty CAction, so the item keeps both its
	// operands.
	return CAction(TRuleItemKind::AttachChild, {children, action});
}

// Where AttachChild has a variable with nodes, this has an action in first place, the one for the
// class of the new node.
CAction NewChild(const CAction& setClass, const CAction& action)
{
	return CAction(TRuleItemKind::NewChild, {setClass, action});
}

CAction ReplaceCurrentConstituent(CVariable replacements, const CAction& action)
{
	return CAction(TRuleItemKind::ReplaceCurrentConstituent, {replacements, action});
}

// Takes its operands like NewChild: first the action for the class, then the one for the rest.
CAction ReplaceCurrentConstituentWithNew(const CAction& setClass, const CAction& action)
{
	return CAction(TRuleItemKind::ReplaceCurrentConstituentWithNew, {setClass, action});
}

CAction DeleteVariable(CVariable variable) { return CAction(TRuleItemKind::DeleteVariable, {variable}); }

CAction SplitConjunctionParent(CVariable conjuncts)
{
	return updateFunctionOf(TRuleFunction::SplitConjunctionParent, conjuncts);
}

// Links.

CAction AddController(CVariable controllers, const CAction& action, TAddedControllers added)
{
	// The flag comes before the variable, as 1 for ChainHeads and 0 for All.
	return CAction(TRuleItemKind::AddController,
	               {COperand::Word(added == TAddedControllers::ChainHeads), controllers, action});
}

CAction AddControllerDifferentClasses(CVariable controllers, const CAction& action, TAddedControllers added)
{
	return CAction(TRuleItemKind::AddControllerDifferentClasses,
	               {COperand::Word(added == TAddedControllers::ChainHeads), controllers, action});
}

CAction AddProform(CVariable proforms, const CAction& action)
{
	return CAction(TRuleItemKind::AddProform, {proforms, action});
}

CAction AddProformDifferentClasses(CVariable proforms, const CAction& action)
{
	return CAction(TRuleItemKind::AddProformDifferentClasses, {proforms, action});
}

// An unread operand stands where AddController has its flag. AddCommonChildProform has no such
// place, so the two can't share their operand lists.
CAction AddCommonChildController(CVariable controllers, const CAction& action)
{
	return CAction(TRuleItemKind::AddCommonChildController, {COperand::Unread(), controllers, action});
}

CAction AddCommonChildProform(CVariable proforms, const CAction& action)
{
	return CAction(TRuleItemKind::AddCommonChildProform, {proforms, action});
}

// The type goes between the variable and the action, and isn't checked here.
CAction AddConjunctionHead(CVariable heads, std::int32_t type, const CAction& action)
{
	return CAction(TRuleItemKind::AddConjunctionHead, {heads, COperand::Word(type), action});
}

CAction AddConjunct(CVariable conjuncts, std::int32_t type, const CAction& action)
{
	return CAction(TRuleItemKind::AddConjunct, {conjuncts, COperand::Word(type), action});
}

CAction Pro(CVariable antecedents) { return updateFunctionOf(TRuleFunction::Pro, antecedents); }

// Both ends are of one C++ type, so calls with the ends swapped compile as well: the controllers
// come first. A variable without a name is written as its fixed number and needs no condition that
// binds it.
CAction DeleteNontreeLink(CVariable controllers, CVariable proforms)
{
	return CAction(TRuleItemKind::DeleteNontreeLink, {controllers, proforms});
}

CAction DeleteFullConstituentsNontreelink(CVariable controllers, CVariable proforms)
{
	return CAction(TRuleItemKind::DeleteFullConstituentsNontreelink, {controllers, proforms});
}

CAction DeleteCommonChildLink(CVariable controllers, CVariable proforms)
{
	return CAction(TRuleItemKind::DeleteCommonChildLink, {controllers, proforms});
}

// Here the heads take the first place and the conjuncts the second.
CAction DeleteConjunctionLink(CVariable heads, CVariable conjuncts)
{
	return CAction(TRuleItemKind::DeleteConjunctionLink, {heads, conjuncts});
}

// Also a function under UpdateFunction, so it differs from LeaveConjunctionLinks in its first
// operand only.
CAction LeaveNonTreeLinks(CVariable variable) { return updateFunctionOf(TRuleFunction::LeaveNonTreeLinks, variable); }

CAction LeaveConjunctionLinks(CVariable variable)
{
	return updateFunctionOf(TRuleFunction::LeaveConjunctionLinks, variable);
}

} // namespace DictionaryWriter::Rules
