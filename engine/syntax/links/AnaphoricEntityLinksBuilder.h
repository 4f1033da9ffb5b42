#pragma once

#include "syntax/links/NonTreeLink.h"

class CLeftContext;
class CNonTreeLinkDistanceCalculator;

// Links a name to its last mention: in the same sentence, or else in one of those before. A name is a noun with a
// capital of its own, and is known by its class and its text.
class CAnaphoricEntityLinksBuilder {
public:
	CPreciseNonTreeLinks InnerLinks;
	CPreciseExternalNonTreeLinks ExternalLinks;

	// The left context may be missing.
	CAnaphoricEntityLinksBuilder(const CLeftContext* leftContext, CPreciseConstituent& root);

	// Runs once.
	void BuildLinks();

private:
	struct CName {
		std::int32_t ClassNumber;
		CUnicodeString Lemma;

		bool operator==(const CName&) const = default;
	};
	struct CNameHash {
		std::size_t operator()(const CName& name) const
		{
			return std::hash<std::u16string_view>()(name.Lemma) + 32 * static_cast<std::size_t>(name.ClassNumber);
		}
	};
	template <class T>
	using CNameMap = COrderedMap<CName, T, CNameHash>;

	struct CMention {
		CPreciseConstituent* Noun;
		CPreciseConstituent* Parent;
		const CSurfaceSlotInstance* Slot;
	};
	// Sentences and words are counted back from the current sentence, from 0.
	struct CEarlierMention {
		const CConstituent* Noun;
		int Sentence;
		int WordPosition;
	};

	const CLeftContext* const leftContext;
	CPreciseConstituent& root;
	const TGrammeme noun; // undefined where capitals tell no names

	void CollectNouns(CPreciseConstituent& parent, CNameMap<CArray<CMention>>& mentions) const;
	CNameMap<CEarlierMention> collectEarlierNouns() const;
	void InitLink(CBaseNonTreeLink& link, const CMention& proform, int words, int sentences) const;
	void AddInnerLink(const CMention& controller, const CMention& proform, const CNonTreeLinkDistanceCalculator& words);
	void AddExternalLink(const CEarlierMention& controller, const CMention& proform,
	                     const CNonTreeLinkDistanceCalculator& words);
};
