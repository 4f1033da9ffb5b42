#pragma once

#include "foundation/PositionQualities.h"
#include "syntax/models/GenericChildSlot.h"
#include "syntax/rough/GenericLinkQuality.h"

class CEllipsisTemplateItem;
class CGenericConstituent;
class CIntermediateConstituent;

inline constexpr CQualityPair ImpossibleQualityPair = {ImpossibleQuality, ImpossibleQuality};

// Whether each of two slots of a model can be filled when the other is.
inline bool AreSlotsCompatible(const CGenericChildSlot& a, const CGenericChildSlot& b)
{
	return a.CompatibleSlots.Contains(b.Index) && b.CompatibleSlots.Contains(a.Index);
}

// Of two with the same value the one with the higher sum wins: its bound may yet be hidden by a lower one.
inline void RaiseQualityPair(CQualityPair& kept, CQualityPair offered)
{
	if (std::pair(offered.GetValue(), offered.Sum) > std::pair(kept.GetValue(), kept.Sum))
		kept = offered;
}

// An arc in the graph of an intermediate constituent: one child that lies over certain logical positions and fills one
// slot. Its inner edge faces the core of the parent, its outer edge the other way; inside of brackets all children
// count as right ones.
class CConstituentFragment : public CManaged {
public:
	CIntermediateConstituent* Child;
	const CGenericChildSlot* Link; // of the parent's model
	CIntermediateConstituent* Parent;
	std::int16_t Begin;
	std::int16_t End;

	// --- What may stand beside it

	// It needs a conjunct on that side.
	bool LeftOpen = false;
	bool RightOpen = false;
	// That conjunct must fill the same slot: by an ellipsis template, or since control fails without it.
	bool LeftControlFailed = false;
	bool RightControlFailed = false;
	// It can have no conjunct there.
	bool NoLeftConjunction = false;
	bool NoRightConjunction = false;
	// It can't be the parent's outermost child on that side.
	bool LeftNotFinal = false;
	bool RightNotFinal = false;

	// By the groups of punctuators at each edge: how well it accounts for them.
	CPositionQualities BeginPunctuationQualities;
	CPositionQualities EndPunctuationQualities;

	// Where its best continuation is a chain of conjuncts in its slot: the inner edge of the last of them, and how many
	// they are. Otherwise its own inner edge, and 0.
	std::int16_t JoinPosition;
	std::int16_t JoinCount = 0;

	// --- Qualities

	CQualityPair Quality;                        // of the link; it includes all components
	CQuality SideQuality;                        // added where it is the outermost child; may be impossible
	CQuality ContinuationQuality;                // added where another child stands farther out; may be impossible
	CConstituentFragment* BestPartner = nullptr; // the first that can follow it towards the core
	CQualityPair ExtraPair;                      // of the best path from its inner edge to the core
	CQuality InnerQuality;                       // of the child's own children over these positions

	// The components of Quality. Change them by ReplaceComponent.
	CQuality VariantComponent;
	CQuality SyntFormComponent;
	CQuality SlotFillingComponent;
	CQuality TemplateComponent;
	CQuality ProperComponent;
	CQuality OrderComponent;
	CQuality LinkDistanceComponent;
	CQuality SlotPunctuationComponent; // of the pair of punctuators that the slot has around it
	CQuality CoordinationComponent;    // of the conjunction rule that a punctuator at its inner edge calls for
	CQuality PunctuationComponent;     // of the other punctuators there
	CQuality ContinuationComponent;    // what its best continuation changes in those three

	// --- Making one (ConstituentFragment.cpp)

	// It has InnerQuality, and no quality of the link yet.
	CConstituentFragment(CIntermediateConstituent& parent, CIntermediateConstituent& child,
	                     const CGenericChildSlot& link, int begin, int end);
	// The same child for another parent, without punctuators and without a path to the core.
	CConstituentFragment(const CConstituentFragment& source, CIntermediateConstituent& parent);
	CConstituentFragment& operator=(const CConstituentFragment&) = delete;

	// --- Small questions

	// With the child's own children and the best path to the core.
	CQualityPair GetValue() const { return Combine({InnerQuality + Quality.Sum, Quality.Bound}, ExtraPair); }
	// The lists of a position are sorted by this, best first.
	CQuality GetRank() const { return GetValue().GetValue(); }
	const CSurfaceSlot& GetSlot() const { return Link->GetSlot(); }
	// These are defined with CIntermediateConstituent.
	inline const CGenericConstituent& GetRoughChild() const;
	inline const CGenericConstituent& GetRoughParent() const;
	inline bool IsLeftOfCore() const;

	// --- Its qualities (ConstituentFragment.cpp)

	// Keeps Quality in step: ReplaceComponent(&CConstituentFragment::TemplateComponent, quality).
	void ReplaceComponent(CQuality CConstituentFragment::*component, CQuality quality)
	{
		Quality.Sum += quality - this->*component;
		this->*component = quality;
	}
	// Sets Quality and the components up to LinkDistanceComponent as the rough constituents rate the link.
	void ComputeQuality();
	// Keeps of the child's paths those that fit its value in the slot, and marks it as not final by that value.
	bool RefineInnerQuality(const CGrammarValueSet& childValue);
	// For its distance from the core, if its inner edge were at the position.
	CQuality GetLinkDistanceQuality(int position) const;

	// --- Two fragments of one parent, in any order (ConstituentFragmentPairs.cpp)

	bool HasSlotCompatibleWith(const CConstituentFragment& other) const
	{
		return AreSlotsCompatible(*Link, *other.Link);
	}
	// Some meaning of the parent has semantic slots for both.
	bool CanShareSlotWith(const CConstituentFragment& other) const;
	// They touch, and a conjunction rule joins them there.
	bool CanCoordinateWith(const CConstituentFragment& other) const;
	// They touch and fill one slot, and the rough graph has them as homogeneous conjuncts.
	bool IsConjoinedWith(const CConstituentFragment& other) const;
	// Of the best separator among the rules that join two that touch; FailureQuality where there is none.
	enum class TDistance { Without, With };
	CQuality GetCoordinationQuality(const CConstituentFragment& other, TDistance distance) const;

	// --- A child without core (IntermediateConstituentEllipsis.cpp)

	// Fills an empty set with the child's templates, by index, that are complete and allow it in this place.
	void RestrictEllipsisTemplates(CDynamicBitSet& templates) const;

private:
	CConstituentFragment(const CConstituentFragment&) = default;
};

// Something that is said about the conjuncts on both sides of a child.
struct CConjunctSides {
	bool Left = false;
	bool Right = false;

	bool operator==(const CConjunctSides&) const = default;
};

// Whether two neighbours on one side of the core can be conjuncts, and whether they have to be.
struct CChildJoint {
	bool MayBeJoined = false;
	bool MustBeJoined = false;
};
CChildJoint GetJointOfChildren(const CConstituentFragment& left, const CConstituentFragment& right);

// The members of a group that stand next to its omitted word must touch it, unless they may have a conjunct on the way
// there. Whether a child over these positions can be the item, as far as that goes.
bool CanMeetCentreOfGroup(const CEllipsisTemplateItem& item, const CGenericConstituent& parent, int begin, int end,
                          CConjunctSides possibleConjuncts);
