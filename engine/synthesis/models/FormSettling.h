#pragma once

#include "dictionary/forms/SyntForm.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"

// Whether a grammar value can say by itself all that a form asks for. One set can't hold "this and that, or else
// those": such a form stays open and is asked again for narrower values.
enum class TFormSettling { Settled, Open, Impossible };

// For a form without slots. Narrows the value to what the form allows.
inline TFormSettling SettleForm(const CSyntForm& form, CGrammarValueSet& value)
{
	const CGrammarValueExpression* const expression = form.GetRequiredExpression();
	bool isAmbiguous = false;
	if (expression != nullptr && !expression->EvaluateFilterWithFlag(value, isAmbiguous))
		return TFormSettling::Impossible;
	return isAmbiguous ? TFormSettling::Open : TFormSettling::Settled;
}
