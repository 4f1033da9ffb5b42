#pragma once

#include "base/EnumSet.h"
#include "foundation/FixedPoint.h"

#include <array>
#include <utility>

// The records in which precise constituents and the links to their children are scored.

// A quality and the components that it is the sum of. They are named by an enumeration that ends with Count.
template <class TComponent>
class CCompositeQuality {
public:
	static constexpr int ComponentCount = static_cast<int>(TComponent::Count);

	CQuality Total() const { return total; }
	CQuality operator[](TComponent component) const { return components[static_cast<int>(component)]; }

	void Add(TComponent component, CQuality quality)
	{
		components[static_cast<int>(component)] += quality;
		total += quality;
	}
	// Answers whether it was different.
	bool Set(TComponent component, CQuality quality)
	{
		const CQuality old = std::exchange(components[static_cast<int>(component)], quality);
		total += quality - old;
		return quality != old;
	}
	// All others become 0.
	void KeepOnly(CEnumSet<TComponent> kept)
	{
		total = {};
		for (int i = 0; i < ComponentCount; ++i) {
			if (!kept.Contains(static_cast<TComponent>(i)))
				components[i] = {};
			total += components[i];
		}
	}

	CCompositeQuality& operator+=(const CCompositeQuality& other)
	{
		total += other.total;
		for (int i = 0; i < ComponentCount; ++i)
			components[i] += other.components[i];
		return *this;
	}
	// Each value by itself, so that rounding may part the total from the sum.
	void DivideEach(std::int32_t divisor)
	{
		total = CQuality(total.Units() / divisor);
		for (CQuality& component : components)
			component = CQuality(component.Units() / divisor);
	}

	bool operator==(const CCompositeQuality&) const = default;

private:
	CQuality total;
	std::array<CQuality, ComponentCount> components;
};

// What a constituent scores by itself, without its children and the links to them.
enum class TProperComponent {
	GenericModel,
	SyntForms,
	Ellipsis,
	RequiredFiller,
	Capitalization,
	Punctuation,
	LinearOrder,
	SurfaceTreeStatistics,
	Conjunction,
	CoreLength,
	MissingRequiredSlots,
	LinkLengthAndLinearOrder,
	LexemeNGramms,
	NonTreeEstimate,
	LexicalVariantBasicQuality,
	LexicalVariantParallelAnalysis,
	LexicalVariantFrequencyBonus,
	LexicalVariantTopicBonus,
	LexicalVariantUserStatisticsBonus,
	LexicalVariantRareLexemePenalty,
	Count
};
using CProperQuality = CCompositeQuality<TProperComponent>;

// How well a child fills a slot of its parent.
enum class TLinkComponent {
	SurfaceSlot,
	SemanticSlot,
	Collocation,
	DiathesisRestrictions,
	StatisticalDiathesis,
	Conjunction,
	ParallelAnalysis,
	Markup,
	SemanticStatistics,
	SurfaceStatistics,
	Agreement,
	SlotToLinearOrder,
	NonTree,
	Count
};
using CLinkQuality = CCompositeQuality<TLinkComponent>;
