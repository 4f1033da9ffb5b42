/*
 * Builds the list of a class's ancestors: the stored ones, then a derivate's parent, then the
 * class itself unless it is semantic.
 */
#include "dictionary/SemanticClass.h"

void CSemanticClass::GetAncestors(CArray<std::int32_t>& numbers) const
{
	const std::span<const std::int32_t> stored = GetStoredAncestors();
	numbers.assign(stored.begin(), stored.end());
	switch (GetType()) {
	case TType::Semantic:
		return;
	case TType::Derivate:
		numbers.push_back(parent);
		[[fallthrough]];
	case TType::Lexical:
		numbers.push_back(number);
		return;
	}
	GenerateInternalError("no such type of class");
}
