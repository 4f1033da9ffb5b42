/*
 * Walks depth first from a class to others that may express it and gathers those that have
 * lexemes.
 */
#include "dictionary/words/LexicalizedClasses.h"

#include "dictionary/expressions/Collocation.h"

void CollectLexicalizedClasses(const CSemanticClass& semanticClass, CReachedClasses& lexicalized,
                               CReachedClasses& visited)
{
	// Classes can lead back to one another, so this test ends the recursion and also keeps a class
	// from being appended twice.
	if (!AddOnce(visited, &semanticClass))
		return;
	// A class with words of its own does not end the walk: its neighbours are still visited and
	// come after it in the result.
	if (!semanticClass.GetLexemes().empty())
		lexicalized.push_back(&semanticClass);

	const auto walk = [&](std::int32_t number) {
		if (const CSemanticClass* const next = CSemanticDictionary::Of(&semanticClass).GetClass(number))
			CollectLexicalizedClasses(*next, lexicalized, visited);
	};
	// Only a class that is not lexical itself and permits it is expressed through its parent.
	if (!semanticClass.IsLexical() && semanticClass.IsTranslationViaParentAllowed())
		walk(semanticClass.GetParentNumber());
	std::ranges::for_each(semanticClass.GetRepresentatives(), walk);
	for (const CCollocation* const term : semanticClass.GetTerms()) {
		if (term->IsTranslationOfClass())
			std::ranges::for_each(term->GetRootItem().GetClasses(), walk);
	}
}
