/*
 * Keeps computed qualities and restriction checks in caches whose keys are made of object
 * addresses and numbers. Hashes use only part of a key, while equality compares all of it, so a
 * collision can't make two keys equal. Entries notice neither changed settings nor objects that
 * are gone; ResetLRUCaches has to drop them in such cases.
 */
#pragma once

#include "foundation/FixedPoint.h"
#include "foundation/LRUHashCache.h"

class CSemanticClass;

// Answers of the quality calculator that every sentence asks for again. They are final: weighted by the settings of the
// engine that keeps them.
struct CQualityCaches {
	struct CTreeLinkKey {
		const CSemanticClass* Parent;
		const CSemanticClass* Child;
		std::uint16_t SurfaceSlot;
		std::uint16_t ParentParadigm;
		std::uint16_t ChildParadigm;

		bool operator==(const CTreeLinkKey&) const = default;
		std::uint32_t Hash() const
		{
			// Slot 5 with paradigms 2 and 1 gives 5 + 131072 + 16777216 = 16908293. The shift by
			// 24 keeps only the low 8 bits of the child's paradigm, so 0 and 256 hash alike but
			// still compare as different.
			const std::uint32_t link =
				SurfaceSlot ^ std::uint32_t{ParentParadigm} << 16 ^ std::uint32_t{ChildParadigm} << 24;
			return 33 * lowWord(Parent) + 1089 * link + lowWord(Child);
		}
	};
	struct CClassPairKey {
		const CSemanticClass* First;
		const CSemanticClass* Second;
		std::uint16_t SemanticSlot;

		bool operator==(const CClassPairKey&) const = default;
		// The different factors keep the order of the classes: a pair and its reverse are two
		// keys.
		std::uint32_t Hash() const { return 1089 * lowWord(First) + 33 * lowWord(Second) + SemanticSlot; }
	};
	struct CSidedClassPairKey {
		CClassPairKey Pair;
		bool Side;

		bool operator==(const CSidedClassPairKey&) const = default;
		std::uint32_t Hash() const { return Pair.Hash() ^ std::uint32_t{Side}; }
	};
	struct CClassKey {
		const CSemanticClass* Class;

		bool operator==(const CClassKey&) const = default;
		std::uint32_t Hash() const { return lowWord(Class); }
	};
	struct CRestrictionKey {
		const void* Restriction;
		const CSemanticClass* Filler;

		bool operator==(const CRestrictionKey&) const = default;
		std::uint32_t Hash() const { return 33 * lowWord(Restriction) + lowWord(Filler); }
	};

	CLRUHashCache<CTreeLinkKey, CQuality> TreeLinks{50000};
	CLRUHashCache<CClassPairKey, CQuality> ClassPairs{50000};
	CLRUHashCache<CSidedClassPairKey, CQuality> SidedClassPairs{50000};
	CLRUHashCache<CClassKey, CArray<const CSemanticClass*>> RelatedClasses{250};
	CLRUHashCache<CRestrictionKey, bool> RestrictionChecks{2500};

	void ResetLRUCaches(bool freeStorage)
	{
		forEach([&](auto& cache) { freeStorage ? cache.Free() : cache.Clear(); });
	}

private:
	// A cache added to the struct must be listed here too, or a reset would leave its old answers
	// in place.
	void forEach(auto action)
	{
		action(TreeLinks);
		action(ClassPairs);
		action(SidedClassPairs);
		action(RelatedClasses);
		action(RestrictionChecks);
	}
	static std::uint32_t lowWord(const void* address)
	{
		// On a 64-bit platform the upper half of the address is lost, which is enough for a hash
		// but not for a comparison.
		return static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(address));
	}
};
