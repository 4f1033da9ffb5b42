#pragma once

class CCollocation;
enum TObjectUse : int;

// Tells the statistics of the engine context that a collocation has matched, if its kind is to be reported. The user is
// the structure that it has matched in, or null while there is none.
void RegisterUsedCollocation(const CCollocation& collocation, const void* user, TObjectUse use);
