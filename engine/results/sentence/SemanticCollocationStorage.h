#pragma once

#include "results/sentence/SemanticConstituentImpl.h"

class CCollocation;
class CCollocationItem;
class CDictionaryIdSerializer;
class CXmlLog;

// A constituent stands in an item if it is listed there or if one of the item's links leads to it.
class CSemanticCollocationItemMatchImpl final : public SembraEngine::ISemanticCollocationItemMatch,
												public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	std::int32_t TemplateItem = -1; // of the dictionary
	CSentenceArray<std::unique_ptr<CSemanticCollocationItemMatchImpl>> Children;
	CSentenceArray<CSemanticConstituentImpl*> Constituents;
	CSentenceArray<CSemanticTreeLink*> TreeLinks;

	// Each only once.
	void Add(CSemanticConstituentImpl& constituent);
	void Add(CSemanticTreeLink& link);

	bool Holds(const CSemanticConstituentImpl& constituent) const;
	bool Holds(const CSemanticTreeLink& link) const;
	bool IsTreeEmpty() const; // with all items below
	CArray<CSemanticConstituentImpl*> GetHeldConstituents() const;
	// However the constituent stands here: it leaves, with all that hangs on it in the items below.
	void Release(const CSemanticConstituentImpl& constituent);

	// The item and all below it.
	template <class TVisit>
	void ForEach(const TVisit& visit)
	{
		visit(*this);
		for (const auto& child : Children)
			child->ForEach(visit);
	}

	std::int32_t GetTemplateItem() const override { return TemplateItem; }
	int GetTreeLinkCount() const override { return static_cast<int>(TreeLinks.size()); }
	SembraEngine::ISemanticTreeLink& GetTreeLink(int index) const override { return *TreeLinks.at(index); }
	int GetConstituentCount() const override { return static_cast<int>(Constituents.size()); }
	SembraEngine::ISemanticConstituent& GetConstituent(int index) const override { return *Constituents.at(index); }
	int GetChildItemCount() const override { return static_cast<int>(Children.size()); }
	SembraEngine::ISemanticCollocationItemMatch& GetChildItem(int index) const override { return *Children.at(index); }
	void RemoveTreeLink(SembraEngine::ISemanticTreeLink& link) override;
	void RemoveConstituent(SembraEngine::ISemanticConstituent& constituent) override;

private:
	void removeConstituent(const CSemanticConstituentImpl& constituent);
	void removeTreeLink(const CSemanticTreeLink& link);
};

class CSemanticCollocationMatchImpl final : public SembraEngine::ISemanticCollocationMatch,
											public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	SembraEngine::TCollocationType Type = SembraEngine::TCollocationType::Collocation;
	std::int32_t TarvikId = -1;
	int IdiomIndex = 0;
	std::uint32_t Checksum = 0; // tells whether another dictionary has the same collocation
	std::int32_t Collocation = -1;
	std::int32_t ParentClass = UndefinedClass;
	CSemanticCollocationItemMatchImpl RootItem;

	void InitFromDictionary(const CCollocation& collocation);
	// Names the collocation and its items. Items that the match lacks are made.
	void BindToDictionary(const CCollocation& collocation);

	SembraEngine::TCollocationType GetType() const override { return Type; }
	std::int32_t GetTarvikId() const override { return TarvikId; }
	int GetIdiomIndex() const override { return IdiomIndex; }
	std::int32_t GetCollocation() const override { return Collocation; }
	std::int32_t GetParentClass() const override { return ParentClass; }
	SembraEngine::ISemanticCollocationItemMatch& GetRootItem() override { return RootItem; }
};

// The collocations of a sentence, by type, identifier and index. There are few of them, so questions look at each one.
class CSemanticCollocationStorage {
public:
	using CItem = CSemanticCollocationItemMatchImpl;
	using CMatches = CSentenceArray<std::unique_ptr<CSemanticCollocationMatchImpl>>;

	const CMatches& GetMatches() const { return matches; }

	// What stands in the place of a dictionary item. The match is made when its first item comes.
	void AddConstituent(const CCollocationItem& item, CSemanticConstituentImpl& constituent);
	void AddTreeLink(const CCollocationItem& item, CSemanticTreeLink& link);

	// These forget an object of the sentence; matches that have nothing left go.
	void RemoveConstituent(const CSemanticConstituentImpl& constituent);
	void RemoveTreeLink(const CSemanticTreeLink& link);
	template <class TCondition>
	void RemoveMatches(TCondition condition)
	{
		std::erase_if(matches, [&](const auto& match) { return condition(*match); });
	}

	// An object is a constituent or a tree link.
	template <class TObject>
	bool IsInRootItem(const TObject& object) const
	{
		return std::ranges::any_of(matches, [&](const auto& match) { return match->RootItem.Holds(object); });
	}
	template <class TObject>
	bool IsInInnerItem(const TObject& object) const
	{
		bool isFound = false;
		for (const auto& match : matches)
			match->RootItem.ForEach([&](CItem& item) { isFound |= &item != &match->RootItem && item.Holds(object); });
		return isFound;
	}
	template <class TObject>
	void GetItemsOf(const TObject& object, CArray<SembraEngine::ISemanticCollocationItemMatch*>& items) const
	{
		items.clear();
		for (const auto& match : matches) {
			match->RootItem.ForEach([&](CItem& item) {
				if (item.Holds(object))
					items.push_back(&item);
			});
		}
	}
	template <class TObject>
	void GetMatchesRootedAt(const TObject& object, CArray<SembraEngine::ISemanticCollocationMatch*>& found,
	                        std::optional<SembraEngine::TCollocationType> type = {}) const
	{
		found.clear();
		for (const auto& match : matches) {
			if (match->RootItem.Holds(object) && (!type || match->Type == *type))
				found.push_back(match.get());
		}
	}

	void GetItemTemplateIds(const CSemanticConstituentImpl& constituent, CArray<std::int32_t>& ids) const;
	// Append, without duplicates, what terms and idioms at a constituent mean and which words make them up.
	void GetTermClasses(const CSemanticConstituentImpl& constituent, CArray<std::int32_t>& classes) const;
	void AddMultiwordCores(const CSemanticConstituentImpl& constituent,
	                       CArray<SembraEngine::ISemanticCore*>& cores) const;

	// A loaded match whose collocation the dictionary lacks, or has changed, names neither that nor its items.
	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

private:
	CMatches matches;

	CSemanticCollocationMatchImpl& insert(std::unique_ptr<CSemanticCollocationMatchImpl> match);
	CItem& findOrCreateItem(const CCollocationItem& item);
	void pruneEmptyMatches();
};

// Tells collocations apart by what their items ask for, whatever the version of the dictionary. Some old archives
// have it without placeholders for what an item doesn't ask for.
enum class TChecksumPlaceholders : bool { Off, On };
std::uint32_t ComputeCollocationChecksum(const CCollocationItem& root,
                                         TChecksumPlaceholders placeholders = TChecksumPlaceholders::On);

void WriteCollocationMatch(CXmlLog& log, const CSemanticDictionary& dictionary,
                           const CSemanticCollocationMatchImpl& match);
