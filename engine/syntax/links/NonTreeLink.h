#pragma once

#include "syntax/precise/PreciseConstituent.h"

// Links outside a syntactic tree: each gives a proform its controller. They point at each other and at constituents,
// and own nothing; links and their models belong to the heap of the sentence.

class CConstituent;
class CPreciseExternalNonTreeLink;
class CPreciseNonTreeLink;

enum class ENonTreeLinkQualityComponent {
	Rule,
	Path,
	MultipleFilling,
	ReferentialDistance,
	EmergencyMode,
	ProformAttachment,
	SubstitutedChild,
	Ellipsis,
	Agreement,
	Classifier,
	Markup,
	Count
};
using CNonTreeLinkQuality = CCompositeQuality<ENonTreeLinkQualityComponent>;

using CBaseNonTreeLinks = CArray<CBaseNonTreeLink*>;
using CPreciseNonTreeLinks = CArray<CPreciseNonTreeLink*>;
using CPreciseExternalNonTreeLinks = CArray<CPreciseExternalNonTreeLink*>;
template <class T>
using CNonTreeLinkMap = COrderedMap<const CBaseNonTreeLink*, T>;

class CBaseNonTreeLink : public CManaged {
public:
	using TControllerKind = CNonTreeLinkModel::TControllerKind;

	CPreciseConstituent* Proform = nullptr;
	CPreciseConstituent* ProformParent = nullptr; // these two may be missing until the generator completes them
	const CSurfaceSlotInstance* ProformSlot = nullptr;
	CNonTreeLinkQuality Quality;
	const CNonTreeLinkModel* Model = nullptr;
	// A set of links needs this one or an equal one. Never so for a link into another sentence.
	bool IsRequired = false;

	// The links without which it can't be: the one that it builds on, those that its path passes, and others.
	CBaseNonTreeLink* BaseLink = nullptr;
	CShortArray<CBaseNonTreeLink*, 2> GoesThrough;
	CShortArray<CBaseNonTreeLink*, 2> AdditionalDependencies;

	virtual ~CBaseNonTreeLink() = default;
	// The copy points to the same constituents, model and links.
	virtual CBaseNonTreeLink* Clone() const = 0;

	// The link as one of the two kinds; none if it is of the other.
	inline CPreciseNonTreeLink* AsPrecise();
	inline const CPreciseNonTreeLink* AsPrecise() const;
	inline CPreciseExternalNonTreeLink* AsExternal();
	inline const CPreciseExternalNonTreeLink* AsExternal() const;

	bool IsOfType(::TNonTreeLinkType type) const { return Model != nullptr && Model->GetModelType() == type; }
	bool SharesCommonChild() const { return IsOfType(::TNonTreeLinkType::CommonChild); }
	// Its proform is no child in the tree: the link itself puts it into the slot of the parent.
	bool AttachesProform() const { return Model->GetControllerKind() == TControllerKind::Proform; }

	// Without what a finished structure counts in its tree.
	CQuality GetFinalQuality() const;
	virtual const CGrammarValueSet& GetControllerGrammarValue() const = 0;
	// Charges ends that agree only in a rare way; never twice.
	void ApplyAgreementPenalty(CQuality penalty);

	// Replaces the links that it points to. False when one has no image, which then stays; the base link may lack one.
	virtual bool RemapLinks(const CNonTreeLinkMap<CBaseNonTreeLink*>& images);
	// Replaces its ends by the constituents that are registered for their identities. False when one has none.
	virtual bool RemapConstituents(const CIdentityMap<CPreciseConstituent*>& images);
	// Whether it depends on no other link, and has all its ends in the set.
	virtual bool IsPlainLinkWithin(const CPreciseConstituentSet& constituents) const;

	// The controller, the proform and the rule.
	CUnicodeString GetDescription() const;
	virtual CUnicodeString GetControllerName() const = 0;

protected:
	explicit CBaseNonTreeLink(bool isExternal) : isExternal(isExternal) {}
	CBaseNonTreeLink(const CBaseNonTreeLink&) = default;

private:
	const bool isExternal;
};

// One whose controller is in the same tree, as that of a common child always is.
class CPreciseNonTreeLink : public CBaseNonTreeLink {
public:
	CPreciseConstituent* Controller = nullptr;
	CPreciseConstituent* ControllerParent = nullptr; // may be missing
	const CSurfaceSlotInstance* ControllerSlot = nullptr;
	// The proform gets its class through another link.
	bool IsImproperLink = false;

	// Links that differ only in rule or slot are searched as one: it lists the others, and is their group.
	CPreciseNonTreeLink* VariantGroup = nullptr;
	CShortArray<CPreciseNonTreeLink*, 2> VariantList;

	CPreciseNonTreeLink() : CBaseNonTreeLink(false) {}
	CPreciseNonTreeLink* Clone() const override { return new CPreciseNonTreeLink(*this); }

	// Rates a link of slot control, whose path has reached these states, or one of a common child. False when its
	// proform can't be attached.
	bool CalculateQuality(const CStateSet& states, TCheckMode mode);
	// How well the slot of the proform takes these meanings of the controller.
	CQuality CalculateSlotFillingQuality(const CVariantSet& candidate) const;
	// It no longer pays for attaching its proform: the proper link does.
	void MakeImproper()
	{
		IsImproperLink = true;
		Quality.Set(ENonTreeLinkQualityComponent::ProformAttachment, {});
	}
	// Adds to a component, also for all its variants.
	void AddQualityRecursively(ENonTreeLinkQualityComponent component, CQuality quality);

	// Whether it, or a link that it builds on, has an end without text in this slot.
	bool AttachesSubstitutedAt(const CPreciseConstituent& parent, std::uint16_t surfaceSlot) const;
	// Two children that the same conjunct shares are linked one upon the other, but say nothing about each other's
	// slots.
	bool SharesAnotherChildOf(const CPreciseConstituent* conjunct, const CPreciseConstituent& child) const
	{
		return SharesCommonChild() && ControllerParent == conjunct && Proform != &child && child.IsOvert();
	}
	// Narrows a value to what may fill the slot of its proform, or that of a variant. False when nothing may.
	bool NarrowByProformSlots(CGrammarValueSet& value) const;
	// A child may be handed on from conjunct to conjunct: the controller at the start of that chain.
	const CPreciseConstituent& FindOriginalCommonChild() const;

	const CGrammarValueSet& GetControllerGrammarValue() const override { return Controller->GrammarValue; }
	bool RemapLinks(const CNonTreeLinkMap<CBaseNonTreeLink*>& images) override;
	bool RemapConstituents(const CIdentityMap<CPreciseConstituent*>& images) override;
	bool IsPlainLinkWithin(const CPreciseConstituentSet& constituents) const override;
	CUnicodeString GetControllerName() const override { return Controller->GetDebugName(); }
};

// One whose controller is a node in the meaning of an earlier sentence.
class CPreciseExternalNonTreeLink final : public CBaseNonTreeLink {
public:
	const CConstituent* Controller = nullptr;

	CPreciseExternalNonTreeLink() : CBaseNonTreeLink(true) {}
	CPreciseExternalNonTreeLink* Clone() const override { return new CPreciseExternalNonTreeLink(*this); }

	const CGrammarValueSet& GetControllerGrammarValue() const override;
	CUnicodeString GetControllerName() const override;
};

inline CPreciseNonTreeLink* CBaseNonTreeLink::AsPrecise()
{
	return isExternal ? nullptr : static_cast<CPreciseNonTreeLink*>(this);
}
inline const CPreciseNonTreeLink* CBaseNonTreeLink::AsPrecise() const
{
	return isExternal ? nullptr : static_cast<const CPreciseNonTreeLink*>(this);
}
inline CPreciseExternalNonTreeLink* CBaseNonTreeLink::AsExternal()
{
	return isExternal ? static_cast<CPreciseExternalNonTreeLink*>(this) : nullptr;
}
inline const CPreciseExternalNonTreeLink* CBaseNonTreeLink::AsExternal() const
{
	return isExternal ? static_cast<const CPreciseExternalNonTreeLink*>(this) : nullptr;
}

// Whether two conjuncts can agree with the child that they share by the same variants of a rule.
bool CheckCommonChildAgreement(const CAgreementRule& rule, const CGrammarValueSet& firstParent,
                               const CGrammarValueSet& secondParent, const CGrammarValueSet& child);
// Whether a child fills a slot of the same class.
bool HasSameSlotClassChild(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot);

// ---- The debug log: NonTreeLinkLog.cpp. Nothing is written while it is off.

inline constexpr int NoNonTreeLinkId = -1;
void WritePreciseNonTreeLink(CXmlLog& log, const CPreciseNonTreeLink& link,
                             std::optional<std::u16string_view> title = {}, int id = NoNonTreeLinkId);
void WriteExternalNonTreeLink(CXmlLog& log, const CPreciseExternalNonTreeLink& link,
                              std::optional<std::u16string_view> title = {}, int id = NoNonTreeLinkId);
// What both kinds have, into the node that is open.
void WriteNonTreeLinkCommon(CXmlLog& log, const CBaseNonTreeLink& link, int id = NoNonTreeLinkId);
void WritePreciseConjunctionLink(CXmlLog& log, const CAdjacentChildrenLink& link);
