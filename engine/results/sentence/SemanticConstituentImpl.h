/*
 * Holds the syntactic-semantic tree of a sentence: constituents, and the links that lead from a
 * parent to its possible children. A parent owns its links and keeps them grouped by child, each
 * group with the alternatives for that child and its conjunction with the next. Constituents point
 * to each other and to their cores without owning them. A constituent is filled through its public
 * fields and AddChildLinks, then read through the interface. Answers about collocations come from
 * the sentence and need a core.
 */
#pragma once

#include "dictionary/file/ObjectNumbers.h"
#include "foundation/FixedPoint.h"
#include "results/sentence/SemanticCoreImpl.h"

class CSemanticCollocationStorage;
class CSemanticConstituentImpl;

// Whoever exports a result fills such links and hands them to their parent, which keeps copies.
class CSemanticTreeLink final : public SembraEngine::ISemanticTreeLink,
								public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	// Neither end is owned, so both constituents must outlive the link. InsertChildLinks accepts a
	// link only if this is the constituent that takes it.
	CSemanticConstituentImpl* Parent;
	CSemanticConstituentImpl* Child;
	CCompactIdSet AgreementRuleVariants;
	CQuality BsqDiff;
	std::uint16_t SemanticSlot = UndefinedSemanticSlot;
	std::uint16_t SurfaceSlot = UndefinedSurfaceSlot;
	bool IsApproved = false; // by a parallel text

	CSemanticTreeLink(CSemanticConstituentImpl& parent, CSemanticConstituentImpl& child)
		: Parent(&parent), Child(&child)
	{
	}

	// Whether two links of equal constituents say the same.
	bool IsEqual(const CSemanticTreeLink& other) const
	{
		// Parents are left out because they differ between two constituents. The quality
		// difference and the approval do not count either. Children must be the same object.
		return Child == other.Child && SemanticSlot == other.SemanticSlot && SurfaceSlot == other.SurfaceSlot &&
		       AgreementRuleVariants.IsEqual(other.AgreementRuleVariants);
	}

	SembraEngine::ISemanticConstituent& GetParent() const override;
	SembraEngine::ISemanticConstituent& GetChild() const override;
	std::uint16_t GetSemanticSlot() const override { return SemanticSlot; }
	std::uint16_t GetSurfaceSlot() const override { return SurfaceSlot; }
	bool IsApprovedByParallelText() const override { return IsApproved; }
	std::span<const std::int32_t> GetAgreementRuleVariants() const override { return AgreementRuleVariants; }
	// In raw fixed-point units, unlike GetBestTreeQuality, which converts to a real number.
	std::int32_t GetBsqDiff() const override { return BsqDiff.Units(); }
	// A link has no structure numbers of its own and answers with those of its parent.
	bool HasStructureNumber(int structure) const override;
	bool SharesStructureWith(const CDynamicBitSet& structures) const override;

	bool IsCollocationRoot() const override;
	bool IsCollocationPart() const override;
	void GetCollocationItemMatches(CArray<SembraEngine::ISemanticCollocationItemMatch*>& items) const override;
	void GetCollocationMatches(CArray<SembraEngine::ISemanticCollocationMatch*>& matches) const override;
	void GetCollocationMatchesOfKind(SembraEngine::TCollocationType type,
	                                 CArray<SembraEngine::ISemanticCollocationMatch*>& matches) const override;
};

// Made by its sentence and filled by whoever exports a result. It needs a core before anything is asked that the
// sentence has to answer.
class CSemanticConstituentImpl final : public SembraEngine::ISemanticConstituent,
									   public CAllocatedOn<CSemanticSentenceAllocator> {
public:
	// Not owned. It may be null until the constituent is filled, and only some questions, such as
	// GetGenericId, can be answered before that.
	CSemanticCoreImpl* Core = nullptr;
	int Begin = -1;
	int End = -1;
	int LogBegin = -1;
	int LogEnd = -1;
	std::int32_t Id = -1;
	CQuality BestTreeQuality;
	CStructureNumbers StructureNumbers;
	CCompactIdSet CommunicativeForms;
	CCompactIdSet EllipsisTemplates;
	// Loading sorts these in descending order, and IsEqual goes by position.
	CSentenceArray<SembraEngine::CPunctuationVariant> PunctuationVariants;

	// Describes how a child is joined to the one after it, so it depends on the order of children.
	// A child can be an orphan on both sides if both its partners were removed.
	struct CConjunctionInfo {
		bool HasConjunction = false; // with the next child
		bool IsLeftOrphan = false;   // the next child was removed
		bool IsRightOrphan = false;  // the one before was
		// Count only together with HasConjunction: otherwise they are neither shown nor stored.
		// IsEqual still compares them.
		CCompactIdSet Rules;

		bool IsEqual(const CConjunctionInfo& other) const
		{
			return HasConjunction == other.HasConjunction && IsLeftOrphan == other.IsLeftOrphan &&
			       IsRightOrphan == other.IsRightOrphan && Rules.IsEqual(other.Rules);
		}
	};

	// One more child, with a link for each alternative; at the end, or before another one. Conjuncts stay together.
	void AddChildLinks(std::span<const CSemanticTreeLink> links)
	{
		InsertChildLinks(links, GetChildAlternativeCount());
	}
	void InsertChildLinks(std::span<const CSemanticTreeLink> links, int alternative);
	// Nothing is created, as each child has this from the start. The reference holds until a child
	// is inserted or removed. Set HasConjunction only once the next child has been added, since
	// InsertChildLinks refuses a place right after a joined child.
	CConjunctionInfo& GetOrCreateConjunctionInfo(int alternative) { return childAt(alternative).Conjunction; }
	int FindAlternativeOfChild(const CSemanticConstituentImpl& child) const; // the first; -1 for none

	// A child whose last link goes stays, without links, until RemoveEmptyAlternatives.
	void RemoveChildLink(const CSemanticTreeLink& link);
	// Links to the same constituent may stand under several children; all of them go.
	void RemoveLinksToChild(const CSemanticConstituentImpl& child);
	// Tells whether any child went. The numbers of those behind it change.
	bool RemoveEmptyAlternatives();
	// Drops what the present dictionary lacks; links without slots only if they are asked for.
	void RemoveUnresolvedReferences(bool removesLinks);

	// Whether two constituents say the same; identifiers, structures and qualities may differ.
	bool IsEqual(const CSemanticConstituentImpl& other) const;

	// With its links. Loading needs a new constituent.
	void Serialize(CArchive& archive, const CDictionaryIdSerializer& context);

	// Every link, child after child. What it does must not remove any.
	template <class TVisit>
	void ForEachChildLink(TVisit visit) const
	{
		// The links can be changed though the constituent is const, because the pointers do not
		// pass constness on. Loading fills them this way.
		for (const CChild& child : children) {
			for (const CTreeLinkPtr& link : child.Links)
				visit(*link);
		}
	}

	std::int32_t GetId() const override { return Id; }
	SembraEngine::ISemanticCore* GetCore() const override { return Core; }
	SembraEngine::ISemanticSentence& GetSentence() const override;
	int GetBeginPosition() const override { return Begin; }
	int GetEndPosition() const override { return End; }
	int GetLogBegin() const override { return LogBegin; }
	int GetLogEnd() const override { return LogEnd; }
	double GetBestTreeQuality() const override { return BestTreeQuality.ToReal(); }
	// The one question about the core that is answered without one, by -1.
	std::int32_t GetGenericId() const override { return Core != nullptr ? Core->GenericId : -1; }

	// Counts children, not the choices for one of them. Throughout the interface, "alternative" is
	// the position of a child, and the index of a link picks a choice within it.
	int GetChildAlternativeCount() const override { return static_cast<int>(children.size()); }
	int GetChildLinkCount(int alternative) const override
	{
		return static_cast<int>(childAt(alternative).Links.size());
	}
	SembraEngine::ISemanticTreeLink& GetChildLink(int alternative, int index) const override;
	int FindChildAlternative(const SembraEngine::ISemanticTreeLink& link) const override;
	void RemoveChildAlternative(int alternative) override;
	// Speaks of the pair made of this child and the next.
	bool HasConjunction(int alternative) const override { return childAt(alternative).Conjunction.HasConjunction; }
	std::span<const std::int32_t> GetConjunctionRules(int alternative) const override;
	bool IsLeftOrphanConjunct(int alternative) const override { return childAt(alternative).Conjunction.IsLeftOrphan; }
	bool IsRightOrphanConjunct(int alternative) const override
	{
		return childAt(alternative).Conjunction.IsRightOrphan;
	}

	std::span<const std::int32_t> GetCommunicativeForms() const override { return CommunicativeForms; }
	std::span<const std::int32_t> GetEllipsisTemplates() const override { return EllipsisTemplates; }
	std::span<const SembraEngine::CPunctuationVariant> GetPunctuationVariants() const override
	{
		return PunctuationVariants;
	}

	int GetFirstStructureNumber() const override { return StructureNumbers.GetFirst(); }
	bool HasStructureNumber(int structure) const override { return StructureNumbers.Contains(structure); }
	bool SharesStructureWith(const CDynamicBitSet& structures) const override
	{
		return StructureNumbers.Get().Intersects(structures);
	}
	const CDynamicBitSet& GetStructureNumbers() const override { return StructureNumbers.Get(); }

	bool IsCollocationRoot() const override;
	bool IsCollocationPart() const override;
	void GetCollocationItemIds(CArray<std::int32_t>& items) const override;
	void GetCollocationItemMatches(CArray<SembraEngine::ISemanticCollocationItemMatch*>& items) const override;
	void GetRootCollocationMatches(CArray<SembraEngine::ISemanticCollocationMatch*>& matches) const override;
	void GetCollocationMatchesOfKind(SembraEngine::TCollocationType type,
	                                 CArray<SembraEngine::ISemanticCollocationMatch*>& matches) const override;
	void GetSemanticVariants(CArray<std::int32_t>& classes) const override;
	void GetCores(CArray<SembraEngine::ISemanticCore*>& cores) const override;

	CSemanticCollocationStorage& GetCollocations() const;

private:
	using CTreeLinkPtr = std::unique_ptr<CSemanticTreeLink>;
	// One place in the list of children, with the links that compete for it. Each link is
	// allocated by itself, so its address stays the same when children are inserted, shifted or
	// removed. The collocation storage relies on that, as it remembers links by address.
	struct CChild {
		CSentenceArray<CTreeLinkPtr> Links;
		CConjunctionInfo Conjunction;
	};
	CSentenceArray<CChild> children;

	const CChild& childAt(int alternative) const
	{
		Verify(alternative >= 0 && alternative < GetChildAlternativeCount(), "a constituent has no such child");
		return children[alternative];
	}
	// Shares the range check of the const version. Casting constness away is allowed here because
	// this constituent itself is not const.
	CChild& childAt(int alternative) { return const_cast<CChild&>(std::as_const(*this).childAt(alternative)); }

	// Defined in the source file, so it can be used only there.
	template <class TCondition>
	void removeLinksIf(TCondition condition);
	// The caller must already have made the collocation storage forget the links of this child.
	void removeEntry(int alternative);

	// Takes one start more than there are children; the last is the number of all links.
	void serializeChildLinks(CArchive& archive, const CDictionaryIdSerializer& context, std::span<const int> starts);
	void serializeConjunctions(CArchive& archive, const CDictionaryIdSerializer& context);
};
