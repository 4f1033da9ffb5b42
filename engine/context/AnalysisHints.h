#pragma once

#include "base/Base.h"
#include "foundation/FixedPoint.h"

// Evidence from outside of a sentence for what its words mean: from a translation of the text that is analysed with it,
// or from the sentences around it. The quality calculator prefers what agrees with it.

// A link between two classes, in the slots that it fills; a slot may stay open.
struct CLinkHintKey {
	std::int32_t Parent;
	std::int32_t Child;
	std::uint16_t SurfaceSlot = 0xFFFF;
	std::uint16_t SemanticSlot = 0xFFFF;

	bool operator==(const CLinkHintKey&) const = default;
};
struct CLinkHintHash {
	std::size_t operator()(const CLinkHintKey& key) const
	{
		return static_cast<std::uint32_t>(key.Parent ^ key.Child ^ key.SurfaceSlot ^ key.SemanticSlot);
	}
};

using CObjectHints = CHashSet<std::int32_t>; // class numbers
using CPairHints = CHashMap<CLinkHintKey, std::int32_t, CLinkHintHash>;

// Hints for one language.
struct CLanguageHints {
	CObjectHints Objects;
	CPairHints Pairs;

	void Clear()
	{
		Objects.clear();
		Pairs.clear();
	}
};

// Hints for any language.
struct CCommonHints {
	CObjectHints Objects; // classes that are known to occur

	// Choices made in sentences translated before: pairs of classes, and what joined them.
	CPairHints ChosenPairs;
	CPairHints ChosenSurfaceSlots;
	CPairHints ChosenParadigms;

	CQuality Weight = QualityUnit; // of all hints

	void AddLexicalChoiceLink(const CLinkHintKey& link, std::int32_t surfaceSlot, std::int32_t paradigm)
	{
		ChosenSurfaceSlots.insert_or_assign(link, surfaceSlot);
		ChosenParadigms.insert_or_assign(link, paradigm);
	}
	void Clear()
	{
		Objects.clear();
		for (CPairHints* hints : {&ChosenPairs, &ChosenSurfaceSlots, &ChosenParadigms})
			hints->clear();
	}
};
