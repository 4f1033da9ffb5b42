#pragma once

#include "dictionary_writer/RuleAssembler.h"

// What a rule can ask about a node. Conditions are called like their kinds.
namespace DictionaryWriter::Rules {

inline CCondition CheckSemanticClass(std::u16string_view name)
{
	return CCondition(TRuleItemKind::CheckSemanticClass, {COperand::Class(name)});
}

// Every child for which the condition holds becomes a node of the variable.
inline CCondition CheckChild(CVariable variable, const CCondition& condition = {})
{
	return CCondition(TRuleItemKind::CheckChild, {COperand::Word(false), COperand::Bound(variable), condition});
}

} // namespace DictionaryWriter::Rules
