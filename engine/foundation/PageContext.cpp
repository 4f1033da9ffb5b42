/*
 * Keeps pointers to one or two dictionaries, which the context doesn't own, and drops them when it
 * is cleared.
 */
#include "foundation/PageContext.h"

void CPageContext::Initialize(const CEngineDebugInfoIni&, const CSemanticDictionary& newDictionary,
                              const CSemanticDictionary* newSecondDictionary, std::span<const std::uint16_t>)
{
	dictionary = &newDictionary;
	secondDictionary = newSecondDictionary;
}

void CPageContext::Clear()
{
	dictionary = nullptr;
	secondDictionary = nullptr;
}
