#pragma once

#include "base/DynamicBitSet.h"

#include <span>

class CGenericModel;
class CSemanticSlot;

// Keeps those classes of a filler's model that can play one of the roles, by themselves or by a word that they bring
// along. False when none is left.
bool KeepClassesForRoles(std::span<const CSemanticSlot* const> roles, const CGenericModel& filler,
                         CDynamicBitSet& classes);
