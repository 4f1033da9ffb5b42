#pragma once

#include "base/Base.h"

namespace DictionaryWriter::Rules {

// The actions of a production begin at the current node: the rule's own, until a Raise of the condition leaves it at an
// ancestor. It stays there even if that Raise made something fail that is negated, or that has another alternative:
// then nobody meant the actions for that ancestor.
enum class TActionsBegin { WhereMeant, AstrayFromOwnNode, Astray };

// The condition is assembled.
TActionsBegin FindBeginOfActions(std::span<const std::int32_t> condition);

} // namespace DictionaryWriter::Rules
