/*
 * Narrows a grammar value to the union of what several alternatives accept, be they single
 * expressions or the whole conditions of forms. Both methods with work sets share one template and
 * lend it memory for its intermediate results; the plain ones go through NarrowByAlternatives.
 */
#include "syntax/models/GrammarValueExpressionList.h"

namespace {

// NarrowByAlternatives, in the memory of two sets that the caller keeps.
template <class TAlternatives, class TNarrow>
bool narrowInWorkSets(CGrammarValueSet& value, const TAlternatives& alternatives, CGrammarValueSet& united,
                      CGrammarValueSet& part, TNarrow narrow)
{
	// The loop looks one past its iterator and back() follows it, so both need at least one
	// alternative.
	if (alternatives.empty())
		return false;
	bool isAccepted = false;
	for (auto alternative = alternatives.begin(); alternative + 1 != alternatives.end(); ++alternative) {
		// Until an alternative is accepted, a failed try may leave anything in united, for the
		// next try overwrites it.
		CGrammarValueSet& narrowed = isAccepted ? part : united;
		narrowed.AssignInPlace(value);
		if (!narrow(*alternative, narrowed))
			continue;
		if (isAccepted)
			united.Unite(part);
		isAccepted = true;
		if (united == value)
			return true;
	}

	// The last alternative narrows the value itself, which saves a copy. If {a} and {b} were
	// accepted before and this one fails, the value may be half narrowed and is replaced by {a,
	// b}.
	if (narrow(alternatives.back(), value)) {
		if (isAccepted)
			value.Unite(united);
		return true;
	}
	if (isAccepted)
		value.AssignInPlace(united);
	return isAccepted;
}

} // namespace

bool CGrammarValueExpressionList::FilterGrammarValue(CGrammarValueSet& value) const
{
	return NarrowByAlternatives(value, *this, CGrammarValueExpression::Filter);
}

bool CGrammarValueExpressionList::FilterGrammarValueWithWork(CGrammarValueSet& value, CGrammarValueSet& united,
                                                             CGrammarValueSet& part) const
{
	return narrowInWorkSets(value, *this, united, part, CGrammarValueExpression::Filter);
}

bool CGenericFormCondition::FilterGrammarValue(CGrammarValueSet& value) const
{
	if (!CGrammarValueExpression::Filter(RequiredExpression, value))
		return false;
	return ParentConditions.empty() || ParentConditions.Contains(nullptr) || ParentConditions.FilterGrammarValue(value);
}

bool CFormConditionList::FilterGrammarValueWithWork(CGrammarValueSet& value, CGrammarValueSet& united,
                                                    CGrammarValueSet& part) const
{
	// The parent conditions inside each form can't borrow the two sets, which are in use on this
	// level.
	return narrowInWorkSets(value, conditions, united, part, std::mem_fn(&CGenericFormCondition::FilterGrammarValue));
}
