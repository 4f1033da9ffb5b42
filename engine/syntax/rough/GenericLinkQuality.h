#pragma once

#include "foundation/FixedPoint.h"

#include <algorithm>

// The records in which links of the rough graph are scored.

// A child in a slot of its parent, or two conjuncts under a rule.
struct CGenericLinkQuality {
	CQuality TotalQuality; // the sum of the others
	CQuality SyntFormQuality;
	CQuality LinearOrderQuality;
	CQuality SurfaceSlotQuality;
	CQuality LinkDistanceQuality;
	CQuality PunctuationQuality;
	CQuality ControlQuality;
	CQuality CollocationQuality;
	CQuality ParentLexicalVariantQuality;

	// Adds to one component and to the total: Add(&CGenericLinkQuality::ControlQuality, quality).
	void Add(CQuality CGenericLinkQuality::*component, CQuality quality)
	{
		this->*component += quality;
		TotalQuality += quality;
	}
};

// A quality of which one part adds up over the children of a constituent, and one counts only for the worst of them.
struct CQualityPair {
	CQuality Sum;
	CQuality Bound;

	CQuality GetValue() const { return Sum + Bound; }
	friend CQualityPair Combine(CQualityPair a, CQualityPair b) { return {a.Sum + b.Sum, std::min(a.Bound, b.Bound)}; }
	bool operator==(const CQualityPair&) const = default;
};

// A child in a slot, over a certain stretch of positions.
struct CFragmentLinkQuality {
	CQualityPair Total;
	CQuality VariantComponent;
	CQuality SyntFormComponent;
	CQuality SlotFillingComponent;
	CQuality TemplateComponent;
	CQuality ProperComponent;
	CQuality OrderComponent;
	CQuality LinkDistanceComponent;
};
