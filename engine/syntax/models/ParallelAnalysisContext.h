#pragma once

#include "base/Containers.h"
#include "dictionary/file/ObjectNumbers.h"
#include "syntax/models/VariantSet.h"

// What one side of a parallel analysis learns from the other, once the words of both are aligned: which classes were
// found at which places of the text, and which links the other side has too. A support of 1 is full. It is filled first
// and only read afterwards; the graphs that point to it do not own it.
class CParallelAnalysisContext : public CManaged {
public:
	// Supports a class wherever it stands. An unknown span supports it only for those who know no span either.
	static constexpr CWordSpan AnySpan = {0, CWordSpan::Unknown};

	struct CLinkKey {
		static constexpr std::int32_t AnyParent = UndefinedClass;

		std::int32_t Parent;
		std::int32_t Child;
		std::uint16_t SemanticSlot;

		bool operator==(const CLinkKey&) const = default;
	};

	// Of several supports for one thing the highest stays.
	void AddLexicalSupport(std::int32_t classNumber, CWordSpan span, CQuality quality);
	void AddLinkSupport(const CLinkKey& key, CQuality quality);

	CQuality GetLexicalSupport(std::int32_t classNumber, CWordSpan span) const;
	// Half of it for a supported child in this slot, the other half for a supported parent of this child.
	CQuality GetLinkSupport(const CVariantSet& parent, const CVariantSet& child, std::uint16_t semanticSlot) const;

private:
	struct CSupport {
		CWordSpan Span;
		CQuality Quality;
	};
	using CSupportList = CShortArray<CSupport, 2>; // that for any span stands first
	struct CLinkKeyHash {
		std::size_t operator()(const CLinkKey& key) const
		{
			return 1089 * static_cast<std::size_t>(key.Parent) + 33 * static_cast<std::size_t>(key.Child) +
			       key.SemanticSlot;
		}
	};

	CHashMap<std::int32_t, CSupportList> lexicalSupport;
	CHashMap<CLinkKey, CQuality, CLinkKeyHash> linkSupport;

	static void addWithoutSpan(CSupportList& list, CSupport added);
	static void addForAnySpan(CSupportList& list, CQuality quality);
	static void addForSpan(CSupportList& list, CSupport added);
	CQuality findLinkSupport(const CLinkKey& key) const;
};
