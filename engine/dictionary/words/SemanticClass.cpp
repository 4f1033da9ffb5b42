/*
 * Copies a class's chain of numbers into the caller's array, replacing its contents.
 */
#include "dictionary/words/SemanticClass.h"

void CSemanticClass::GetAncestors(CArray<std::int32_t>& numbers) const
{
	const CClassChain chain(this);
	numbers.resize(chain.Count());
	for (int i = 0; i < chain.Count(); ++i)
		numbers[i] = chain[i];
}
