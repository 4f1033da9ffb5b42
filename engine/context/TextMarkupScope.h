#pragma once

#include "context/EngineContext.h"

// What is said about a text guides its analysis alone. The engine context has the markup as long as the scope lives.
class CTextMarkupScope {
public:
	explicit CTextMarkupScope(CTextMarkup* markup)
		: context(GetCurrentEngineContext()), previous(context.SetCurrentTextMarkup(markup))
	{
	}
	~CTextMarkupScope() { context.SetCurrentTextMarkup(previous); }
	CTextMarkupScope(const CTextMarkupScope&) = delete;
	CTextMarkupScope& operator=(const CTextMarkupScope&) = delete;

private:
	CEngineContext& context;
	CTextMarkup* const previous;
};
