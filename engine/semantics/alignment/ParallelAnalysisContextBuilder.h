#pragma once

#include "base/OrderedMap.h"
#include "semantics/alignment/LinearizedSemanticStructureMapper.h"

class CParallelAnalysisContext;

// Turns the word pairs of two texts into what each text learns from the other: the classes that a partner confirms, and
// the links that both texts have.
class CParallelAnalysisContextBuilder {
public:
	// Of a pair the classes that the sentences prefer, or all that are nearly as good.
	enum class TUsedVariants { Preferred, AllNearBest };
	// Once, after the mapping.
	void Build(const CLinearizedSemanticStructureMapper& mapper, TUsedVariants usedVariants);

	// They belong to the heap that was current when they were made; none if there is nothing to learn.
	CParallelAnalysisContext* SourceContext = nullptr;
	CParallelAnalysisContext* TargetContext = nullptr;

private:
	using CWord = LinearizedSemanticStructure::CWord;
	using CWordLink = LinearizedSemanticStructure::CWordLink;

	struct CClassOfWord {
		const CWord* Word;
		int Class; // its index there

		std::int32_t GetNumber() const;
	};

	CDynamicBitSet MappedSourceWords;
	COrderedMap<std::uint64_t, CClassOfWord> PairMap; // to the partners of a class, by keyOf

	static std::uint64_t keyOf(const CClassOfWord& source);
	void addClassPair(const CClassOfWord& source, const CClassOfWord& target);
	void supportSlotsOf(const CWord& sourceWord);
	void supportLink(const CWordLink& sourceLink);
	// With a parent the link is supported below it, without one below any.
	void addLinkSupport(const CClassOfWord* sourceParent, const CClassOfWord& sourceChild,
	                    const CClassOfWord* targetParent, const CClassOfWord& targetChild, std::uint16_t slot);
};
