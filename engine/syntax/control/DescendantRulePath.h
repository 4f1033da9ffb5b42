#pragma once

#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/SlotControlRule.h"

// The path of a descendant rule as a walk over precise constituents sees it. A rule without a path speaks of the word
// that has it: its walk ends where it begins.
class CDescendantRulePath {
public:
	using TCheckType = CSlotCheckDescendantRule::TCheckType;

	const CSlotCheckDescendantRule& Rule;

	explicit CDescendantRulePath(const CSlotCheckDescendantRule& rule) : Rule(rule), path(rule.GetPath()) {}

	// Such a rule holds where its path leads nowhere; the others fail there.
	bool IsAboutAllChildren() const { return Rule.GetCheckType() == TCheckType::AllChildren; }
	bool MayBeEmpty() const { return path == nullptr || path->MayBeEmpty(); }
	bool CanEndIn(const CStateSet& states) const
	{
		return path == nullptr ? !states.IsEmpty() : path->CanEndIn(states);
	}
	bool IsMetBy(const CGrammarValueSet& value) const
	{
		return CGrammarValueExpression::IsSatisfied(Rule.GetDescendantExpression(), value);
	}

	CStateSet Start(const CGrammarValueSet& owner) const
	{
		return path == nullptr ? CStateSet::Of(0) : path->GetInitialStateSet(owner, SomeValueFits);
	}
	bool CanPassSlot(const CStateSet& states, std::uint16_t slot) const
	{
		return path != nullptr && path->CanPassSlot(states, slot);
	}
	// A word is held to a rule about all children only if the path leads to it whichever of its values it will have.
	CStateSet PassSlot(const CStateSet& states, std::uint16_t slot, const CGrammarValueSet& entered) const
	{
		if (path == nullptr)
			return {};
		return path->PassSlot(states, slot, entered, IsAboutAllChildren() ? EveryValueFits : SomeValueFits);
	}

private:
	using enum CControlPath::TCondition;

	const CControlPath* const path;
};
