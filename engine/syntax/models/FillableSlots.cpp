/*
 * Tests a grammar value against the conditions of all surface slots of its dictionary once, and
 * answers later questions about an equal value from a cache.
 */
#include "syntax/models/FillableSlots.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/AgreementRule.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"

CFillableSlots::CKey::CKey(const CQuestion& question)
	: Value(CGrammarValueSet::Create(question.Value.GetCategoryTable(), CGrammarValueSet::TValues::None))
{
	// The key outlives the question, which only refers to the caller's value, so the value is
	// copied into a set of the key's own.
	Value.AssignInPlace(question.Value);
}

static bool mayFill(const CGrammarValueSet& value, const CSurfaceSlot& slot)
{
	const CAgreementRule* const agreement = slot.GetAgreementRule();
	// A slot without an agreement rule is decided by its filler expression alone.
	return CGrammarValueExpression::IsSatisfied(slot.GetFillerExpression(), value) &&
	       (agreement == nullptr || agreement->CheckDependentGrammarValue(value));
}

static CDynamicBitSet collectFillableSlots(const CGrammarValueSet& value)
{
	CDynamicBitSet slots;
	for (const CSurfaceSlot* const slot : CSemanticDictionary::Of(&value.GetCategoryTable()).SurfaceSlots()) {
		if (mayFill(value, *slot))
			slots.Add(slot->GetNumber());
	}
	return slots;
}

const CDynamicBitSet& CFillableSlots::Find(const CGrammarValueSet& value)
{
	const CQuestion question = {value};
	const CDynamicBitSet* const known = answers.Find(question);
	// The reference points into the cache, where a later insertion may displace the answer.
	return known != nullptr ? *known : answers.Insert(question, collectFillableSlots(value));
}
