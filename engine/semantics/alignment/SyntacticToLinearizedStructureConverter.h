#pragma once

#include "semantics/alignment/LinearizedSemanticStructure.h"
#include "semantics/alignment/ProformControllers.h"
#include "syntax/collocations/PreciseCollocationMatcher.h"

class CLogCoordSystem;

// Makes one fragment of the readings of a text: a word for each place that something stands at, with all classes and
// links that some reading within a window of quality gives it.
//
//     CSyntacticToLinearizedStructureConverter converter;
//     for (each reading) {
//         converter.ClearTerms();
//         matcher.MatchCollocations(roots, sources, converter.GetCollocationSink());
//         converter.Convert(structure, roots);
//     }
class CSyntacticToLinearizedStructureConverter {
public:
	using CFragment = LinearizedSemanticStructure::CFragment;

	// How far behind the best tree of a reading another one may be; impossible: as far as it likes.
	CQuality QualityOffset = ImpossibleQuality;

	// The roots are those of the graph of meanings that was made from the structure.
	void Convert(const CSyntacticStructure& structure, std::span<CPreciseConstituent* const> roots);

	// None before the first conversion.
	const CPtr<CFragment>& GetFragment() const { return fragment; }
	// The written word that a constituent of the last structure stands for; none if it has no part in the meaning.
	const LinearizedSemanticStructure::CWord* FindWord(const CPreciseConstituent& constituent) const;

	// The terms of a reading, found before it is converted.
	class CCollocationSink final : public CPreciseCollocationMatcher::IMatchSink {
	public:
		using CItems = CArray<const CCollocationItem*>;

		void OnMatch(const CPreciseCollocationMatcher::CMatch& match) override;

		// Roots that their word matches by itself.
		const CItems& GetRootsOf(const CPreciseConstituent& word) const { return itemsIn(roots, &word); }
		// What a word is when it fills a slot in this way.
		const CItems& GetItemsOf(const CPreciseFillerLink& filler) const { return itemsIn(itemsByFiller, &filler); }
		// The same, whatever the slot; only for words with children.
		const CItems& GetItemsOf(const CPreciseConstituent& word) const { return itemsIn(itemsByWord, &word); }
		// Whether a child belongs to the term too, directly below the item.
		bool IsItemChild(const CPreciseConstituent& word, const CCollocationItem* item, int slot) const;

	private:
		template <class T>
		using CItemsOf = CHashMap<const T*, CItems>;

		CItemsOf<CPreciseConstituent> roots;
		CItemsOf<CPreciseConstituent> itemsByWord;
		CItemsOf<CPreciseFillerLink> itemsByFiller;
		CSortedMap<std::pair<const CPreciseConstituent*, const CCollocationItem*>, CDynamicBitSet> childrenOfItems;

		template <class T>
		static const CItems& itemsIn(const CItemsOf<T>& items, const T* owner)
		{
			static const CItems none;
			const auto found = items.find(owner);
			return found != items.end() ? found->second : none;
		}
		void addItem(const CCollocationItem* item, const CPreciseFillerLink& filler);
	};
	CCollocationSink& GetCollocationSink() { return terms; }
	void ClearTerms() { terms = {}; }

private:
	using CWord = LinearizedSemanticStructure::CWord;
	using CSpanKey = std::tuple<const CLogCoordSystem*, int, int>;
	// The word above, the slot, the words that it stands for, and how many others had the same.
	using CRestoredKey = std::tuple<int, std::uint16_t, CArray<int>, int>;

	// A constituent as one of the classes of its word.
	struct CClassOfWord {
		CWord& Word;
		int Class;

		CClassOfWord In(const CCollocationItem* item, CQuality quality) const;
	};

	CPtr<CFragment> fragment;
	CCollocationSink terms;
	CSortedMap<CSpanKey, CWord*> spanWords;
	CSortedMap<CRestoredKey, CWord*> restoredWords;

	// ---- Of the last structure

	std::optional<CProformControllers> proforms;
	CQuality threshold;
	CPreciseConstituentMap<CQuality> bestTreeThrough;
	CHashSet<const CPreciseConstituent*> visited;
	CHashMap<const CWord*, TConstituentIdentity> restoredByWord;

	void VisitConstituent(const CPreciseConstituent& constituent);
	void visitChild(const CPreciseConstituent& parent, int slot, CQuality quality);
	void addLink(const CPreciseConstituent& parent, int slot, const CPreciseFillerLink& filler, CQuality parentQuality,
	             CQuality quality);
	void addTermLinks(const CPreciseConstituent& parent, const CClassOfWord& parentClass, int slot,
	                  const CPreciseFillerLink& filler, const CClassOfWord& childClass, CQuality quality);
	CClassOfWord getClassOfWord(const CPreciseConstituent& constituent, CQuality quality);

	CWord& GetWord(const CPreciseConstituent& constituent, int depth = 0);
	static CSpanKey getSpanKey(const CPreciseConstituent& constituent);
	CWord& GetSpanWord(const CPreciseConstituent& constituent);
	CWord& GetRestoredWord(const CPreciseConstituent& constituent, int depth);
	void describeWord(CWord& word, const CPreciseConstituent& constituent) const;
};
