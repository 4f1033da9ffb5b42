#pragma once

#include "dictionary/expressions/Collocation.h"
#include "dictionary_writer/DictionaryFile.h"
#include "foundation/FixedPoint.h"

namespace DictionaryWriter {

class CDictionary;
struct CClassDescription;

// Where collocations come from.
struct CCollocationSourceDescription {
	std::u16string Name;
	bool IsGathered = false; // by a program
	bool IsDerived = false;
	CQuality AnalysisWeight = CQuality(1024);
	CQuality SynthesisWeight = CQuality(1024);
};

// One word of a collocation. What is left empty may be anything.
struct CCollocationItemDescription {
	std::vector<const CClassDescription*> Classes = {};
	std::vector<std::u16string> SurfaceSlots = {};
	std::vector<std::u16string> SemanticSlots = {};
	std::u16string Condition = {};
	std::vector<std::uint16_t> Semantemes = {}; // ascending
	std::u16string OwnWord = {};                // without a class

	bool RequiresCapitalization = false;
	bool IsObligatory = true;
	bool IsNeverCreated = false;
	bool StandsForFreeChildren = false; // then it is never obligatory
	bool AllowsFreeChildren = true;
	bool IsConjunct = false;        // of the item before it
	bool IsConjunctionHead = false; // of the next one

	std::vector<CCollocationItemDescription> Children = {};
	std::vector<CCollocationItemDescription> AdditionalChildren = {};
	std::vector<CCollocationItemDescription> ForbiddenItems = {};

	// Two items whose words stand for the same thing: one has the name, the other names it.
	std::u16string Name = {};
	std::u16string LinkedItem = {};
	bool IsLinkClassReplicating = false;
	bool CreatesLink = true; // in synthesis, if the item has a name or names one

	const CClassDescription* OwnClass = nullptr; // of a word that is made for the item
	std::u16string ReattachmentSlot = {};        // a semantic slot of the whole, for the item's word
};

struct CCollocationDescription {
	using TKind = CCollocation::TKind;

	std::u16string Name;
	CCollocationItemDescription Root;
	TKind Kind = TKind::Collocation;
	std::u16string Source = {};
	const CClassDescription* Class = nullptr; // what a term means
	bool IsTranslationOfClass = false;
	bool IsOnRequest = false;
};

class CCollocations {
public:
	explicit CCollocations(CDictionary& dictionary) : dictionary(dictionary) {}

	void AddSource(CCollocationSourceDescription source) { sources.push_back(std::move(source)); }
	// For the collocations that name none so far, if there are any: without a source they have no weight.
	void AddSourceOfTheRest(const CCollocationSourceDescription& source);
	// Analysis finds it at the words of its owner, and of the classes below that inherit collocations. The root item
	// stands for the owner, unless it names other classes. A term is also listed with the semantic class that it means.
	// The owner of an idiom is a lexical class, which a word then has nowhere but in its idioms.
	CLabel Add(CClassDescription& owner, CCollocationDescription collocation);

	void Write();

private:
	struct CEntry {
		CLabel Label;
		CCollocationDescription Description;
	};

	CDictionary& dictionary;
	std::vector<CCollocationSourceDescription> sources;
	std::vector<CEntry> collocations;

	CRecord recordOf(const CCollocationDescription& collocation) const;
	std::uint32_t numberOfSource(const std::u16string& name) const;
	void writeSources();
};

} // namespace DictionaryWriter
