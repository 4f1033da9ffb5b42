#pragma once

#include "dictionary_writer/RuleAssembler.h"

// What a rule can do to a node. Actions are called like their kinds.
namespace DictionaryWriter::Rules {

inline CAction SetSemanticClass(std::u16string_view name)
{
	return CAction(TRuleItemKind::SetSemanticClass, {COperand::Class(name)});
}

// Runs the action on every node of the variable.
inline CAction ModifyVariable(CVariable variable, const CAction& action)
{
	return CAction(TRuleItemKind::UpdateFunction,
	               {TRuleFunction::ModifyVariable, COperand::Unread(), variable, action});
}

} // namespace DictionaryWriter::Rules
