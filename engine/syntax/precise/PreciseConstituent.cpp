/*
 * Makes precise constituents, either over a span of a rough one or from a model alone, and copies
 * them. The copy constructor leaves out the children and the state of their variants, so each way
 * of copying decides what to add. A copy keeps the identity of its source until RenewIdentity is
 * called. PossibleItems holds indices whose meaning depends on the kind of constituent: bracketed
 * constructions, ellipsis items or variants of a required filler. Slots point to lists of filler
 * links that copies may share, so a link must be copied before it is changed for one owner.
 */
#include "syntax/precise/PreciseConstituent.h"

#include "context/EngineContext.h"
#include "dictionary/forms/RequiredFillingRule.h"
#include "syntax/intermediate/IntermediateConstituent.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/FillerListBuilder.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// The count runs on from sentence to sentence, since links reach into those before.
TConstituentIdentity takeConstituentIdentity() { return GetCurrentEngineContext().NextPreciseConstituentIdentity(); }

CPunctuatorsRequest copyRequestUnlessVoid(const CPunctuatorsRequest& request)
{
	// A void request isn't carried over; the copy starts with a fresh one instead.
	return request.IsVoid() ? CPunctuatorsRequest() : request;
}

} // namespace

bool CPreciseConstituentSet::Add(CPreciseConstituent& constituent)
{
	// Room is made before the set is touched, so that the push_back below needn't allocate. If it
	// could fail there, the constituent would be a member without a place in the order. The
	// capacity goes from 0 to 16, then to 32.
	if (inOrder.size() == inOrder.capacity())
		inOrder.reserve(std::max<std::size_t>(16, 2 * inOrder.size()));
	if (!members.insert(&constituent).second)
		return false;
	inOrder.push_back(&constituent);
	return true;
}

// --- Making

CPreciseConstituent::CPreciseConstituent(const CPreciseModel& model)
	: PreciseModel(&model),
	  OriginalConstituent(takeConstituentIdentity()),
	  GrammarValue(model.GrammarValue),
	  LexicalClasses(model.LexicalClasses),
	  SyntacticFormsMask(model.ParadigmVariants)
{
}

CPreciseConstituent::CPreciseConstituent(CIntermediateConstituent& intermediate, const CPreciseModel& model, int begin,
                                         int end, bool isTopLevel, TParentSlotLocation location)
	: CPreciseConstituent(*intermediate.Constituent, model, begin, end, isTopLevel, location)
{
	// The rough constructor has done the rest; only the way back to the intermediate constituent
	// is added.
	IntermediateConstituent = &intermediate;
}

CPreciseConstituent::CPreciseConstituent(const CGenericConstituent& rough, const CPreciseModel& model, int begin,
                                         int end, bool isTopLevel, TParentSlotLocation location)
	: CPreciseConstituent(model)
{
	GenericConstituent = &rough;
	// Positions are kept in 16 bits, so they must not exceed 32767.
	Begin = static_cast<std::int16_t>(begin);
	End = static_cast<std::int16_t>(end);
	CoreBegin = static_cast<std::int16_t>(rough.CoreBegin);
	CoreEnd = static_cast<std::int16_t>(rough.CoreEnd);
	ParentSlotLocation = location;
	IsBracketed = rough.IsBracketed();
	IsSentence = rough.IsSentence;
	BracketFlag = isTopLevel;

	// The model brings the classes and forms it allows in general; those that the rough
	// constituent has lost must go as well.
	LexicalClasses.Intersect(rough.LexicalClasses);
	SyntacticFormsMask &= rough.OrderRanks;
	// Must follow the assignments of GenericConstituent and IsBracketed, which decide what the
	// items are.
	initPossibleItems();

	ParentCapitalization = GetLogCoords().GetPosition(CoreBegin).BracketCapitalizations;
	if (Begin < CoreBegin) // the first word is a child's
		ParentCapitalization.Remove(SembraEngine::TC_FirstCap);
	// Comes after the removal above, so that the match is judged by the capitalization that is
	// left for this word.
	CapitalizationClass = ClassifyCapitalizationMatch(GetGenericModel(), ParentCapitalization);
}

CPreciseConstituent* CPreciseConstituent::ConstructFromModel(const CPreciseModel& model,
                                                             const CRequiredFillingRule* rule, CDynamicBitSet variants)
{
	// With a rule of 3 variants, 2 is the highest index that passes. Without a rule the limit is
	// 0, so no variant may be given.
	Verify(variants.FindLast() < (rule != nullptr ? rule->Count() : 0),
	       "a required filler is given a variant that its rule doesn't have");
	std::unique_ptr<CPreciseConstituent> made(new CPreciseConstituent(model));
	made->RequiredFillingRuleVariants = rule;
	made->PossibleItems = std::move(variants);
	// The rule has to be set by now, because the check in there counts it.
	made->initPossibleItems();
	return made.release();
}

void CPreciseConstituent::initPossibleItems()
{
	// All three use PossibleItems with index spaces of their own, so a constituent that was two of
	// them at once would mix up the indices.
	Verify(HasEllipsisItems() + IsBracketed + (RequiredFillingRuleVariants != nullptr) <= 1,
	       "a constituent is more than one of elliptic, bracketed and a required filler");
	if (IsBracketed)
		PossibleItems = CDynamicBitSet::Full(static_cast<int>(GetBracketedConstructions().size()));

	const CArray<const CEllipsisTemplateItem*>& items = GetGenericModel().EllipsisItems;
	for (int i = 0; i < std::ssize(items); ++i) {
		// Items are compared by address, so a match counts only if it is the very item of the
		// model.
		const auto isThatItem = [&](const CEllipsisTemplateItem& matched) { return &matched == items[i]; };
		// A constituent without words has no matches to go by and may be any of the items; an
		// overt one keeps those that its rough constituent matched.
		if (!IsOvert() || GenericConstituent->AnyEllipsisMatch(isThatItem))
			PossibleItems.Add(i);
	}
}

CPreciseChildSlot& CPreciseConstituent::AppendChildSlot(const CSurfaceSlotInstance& instance,
                                                        CPreciseFillerLink& fillers)
{
	CPreciseChildSlot& slot = Children.emplace_back();
	slot.SurfaceSlot = &instance;
	slot.FillerVariants = &fillers;
	// Each slot starts as a group of its own: the third one appended gets 2.
	slot.ConjunctionGroup = static_cast<std::int16_t>(ChildCount() - 1);
	// Whatever was prepared for the earlier slots doesn't cover the new one.
	AreSlotVariantsPrepared = false;
	return slot;
}

// --- Copying

CPreciseConstituent::CPreciseConstituent(const CPreciseConstituent& source)
	: PreciseModel(source.PreciseModel),
	  IntermediateConstituent(source.IntermediateConstituent),
	  GenericConstituent(source.GenericConstituent),
	  OriginalConstituent(source.OriginalConstituent),
	  Begin(source.Begin),
	  End(source.End),
	  CoreBegin(source.CoreBegin),
	  CoreEnd(source.CoreEnd),
	  ParentSlotLocation(source.ParentSlotLocation),
	  IsBracketed(source.IsBracketed),
	  IsSentence(source.IsSentence),
	  BracketFlag(source.BracketFlag),
	  GrammarValue(source.GrammarValue),
	  LexicalClasses(source.LexicalClasses),
	  SyntacticFormsMask(source.SyntacticFormsMask),
	  RequiredFillingRuleVariants(source.RequiredFillingRuleVariants),
	  PossibleItems(source.PossibleItems),
	  ParentCapitalization(source.ParentCapitalization),
	  CapitalizationClass(source.CapitalizationClass),
	  LeftPunctuators(copyRequestUnlessVoid(source.LeftPunctuators)),
	  RightPunctuators(copyRequestUnlessVoid(source.RightPunctuators)),
	  MatchesMarkup(source.MatchesMarkup),
	  HasInvalidPunctuation(source.HasInvalidPunctuation),
	  IsInCollocation(source.IsInCollocation),
	  IsRootOfCollocation(source.IsRootOfCollocation),
	  IsNGramBonusApplied(source.IsNGramBonusApplied),
	  ProperQuality(source.ProperQuality),
	  BestSubtreeQuality(source.BestSubtreeQuality),
	  NextSubtreeQuality(source.NextSubtreeQuality)
{
}

CPreciseConstituent* CPreciseConstituent::ConstructWithModel(const CPreciseConstituent& source,
                                                             const CPreciseModel& model)
{
	std::unique_ptr<CPreciseConstituent> copy(new CPreciseConstituent(source));
	copy->PreciseModel = &model;
	// The value and the classes must change together with the model, since those taken from the
	// source describe its old one. The children are not copied.
	copy->GrammarValue = model.GrammarValue;
	copy->LexicalClasses = model.LexicalClasses;
	return copy.release();
}

CPreciseConstituent* CPreciseConstituent::ConstructForLexicalClass(const CPreciseConstituent& source,
                                                                   const CSemanticClass& lexicalClass)
{
	// Classes are kept as indices into the model, so the number of the class has to be translated
	// first.
	const int index = source.PreciseModel->FindLexicalClassIndex(lexicalClass.GetNumber());
	Verify(source.LexicalClasses.Contains(index), "a constituent is restricted to a class that it doesn't have");
	std::unique_ptr<CPreciseConstituent> copy(new CPreciseConstituent(source));
	copy->LexicalClasses.Clear();
	copy->LexicalClasses.Add(index);
	// The value is cut down to what the model allows for that one class, so that the two can't
	// contradict each other. It is an intersection because the source may have been narrowed
	// already.
	copy->GrammarValue.Intersect(source.PreciseModel->GetGrammarValueForClasses(copy->LexicalClasses));
	return copy.release();
}

CPreciseConstituent* CPreciseConstituent::ConstructCopy(const CPreciseConstituent& source, TFillerLists lists)
{
	std::unique_ptr<CPreciseConstituent> copy(new CPreciseConstituent(source));
	// This copies the slots, but their lists are still the same nodes: a link changed through one
	// constituent changes in the other.
	copy->Children = source.Children;
	copy->NextVariantSlot = source.NextVariantSlot;
	copy->AreSlotVariantsPrepared = source.AreSlotVariantsPrepared;
	copy->HasAgreementFailure = source.HasAgreementFailure;
	// New nodes let the copy relink or drop fillers on its own. The children that they point to
	// stay shared.
	if (lists == TFillerLists::Duplicated) {
		for (int slot = 0; slot < source.ChildCount(); ++slot)
			source.DuplicateFillerVariants(*copy, slot);
	}
	return copy.release();
}

void CPreciseConstituent::DuplicateFillerVariants(CPreciseConstituent& target, int slot) const
{
	CFillerListBuilder copies;
	for (const CPreciseFillerLink& link : Children[slot].Fillers())
		copies.Append(*link.Copy());
	// Assigned only when the walk is over. The target must have this slot already.
	target.Children[slot].FillerVariants = copies.Finish();
}

CPreciseConstituent* CPreciseConstituent::CloneSubtree() const
{
	// Sharing is enough here, because the loop replaces every list anyway.
	CPreciseConstituent* const clone = ConstructCopy(*this, TFillerLists::Shared);
	for (CPreciseChildSlot& slot : clone->Children) {
		// Must be asked before the list is replaced. A clone keeps just the head of each slot, so
		// a slot with three fillers is left with one, and what was prepared for the others no
		// longer holds.
		if (slot.Head().Next != nullptr)
			clone->AreSlotVariantsPrepared = false;
		// The link is copied before its child is exchanged; otherwise the original would be made
		// to point into the clone.
		slot.FillerVariants = slot.Head().Copy();
		slot.Head().Child = slot.Child().CloneSubtree();
	}
	return clone;
}

// For a copy that is to count as a constituent in its own right, as copying alone keeps the old
// identity.
void CPreciseConstituent::RenewIdentity() { OriginalConstituent = takeConstituentIdentity(); }

// --- Questions

// Not those of its model, which may have come from a controller in another sentence.
const CLogCoordSystem& CPreciseConstituent::GetLogCoords() const { return *GenericConstituent->Graph->LogCoords; }

bool CPreciseConstituent::HasPlainCoreArc() const
{
	const CGenericLexicalArc* const arc = GetCoreArc();
	return arc != nullptr && (arc->Type == SembraEngine::LWT_Normal || arc->Type == SembraEngine::LWT_Grammar);
}

std::span<const CBracketedConstruction* const> CPreciseConstituent::GetBracketedConstructions() const
{
	// The arc is looked at only for a bracketed constituent. The order of this span is the one
	// that PossibleItems counts in.
	if (!IsBracketed)
		return {};
	return GenericConstituent->GetFirstArc().BracketedConstructions;
}

const CSemanticClass& CPreciseConstituent::GetFirstLexicalClass() const
{
	const int index = LexicalClasses.FindNext(0);
	// A negative index means that the set is empty, which no constituent may come to when its
	// classes are narrowed.
	Verify(index >= 0, "a constituent has no class");
	return GetGenericModel().GetClass(index);
}

CUnicodeString CPreciseConstituent::GetDebugName() const
{
	// Without words there is no rough constituent to ask for a name.
	return IsOvert() ? GenericConstituent->GetDebugName() : CUnicodeString(u"SubstitutedProform");
}

CQuality CPreciseConstituent::CalculateChildPairsQuality() const
{
	// Link distances are measured between positions, so a constituent without words gets a zero
	// quality, and children without words are left out below.
	if (!IsOvert())
		return {};
	CShortArray<CPlacedChild, 8> placed;
	for (const CPreciseChildSlot& slot : Children) {
		if (slot.Child().IsOvert())
			placed.push_back({slot.GetSlotNumber(), slot.Child().GetPlace()});
	}
	return GetQualityCalculator().CalculateChildrenLinkDistanceQuality(GetLogCoords(), GetPlace(), GetOrderTemplates(),
	                                                                   placed);
}

// The model replaces a list where the calculator speaks of appending; but that always brings an empty one.
void CPreciseSlotOwner::CollectFillerRestrictions(const CSurfaceSlotInstance& slot,
                                                  CArray<const CSemanticSlot*>& restrictions) const
{
	parent.PreciseModel->GetFillerRestrictions(slot, parent.LexicalClasses, parent.GrammarValue, restrictions);
}

void CPreciseSlotOwner::CollectDiathesisRestrictions(const CSurfaceSlotInstance& slot, std::uint16_t semanticSlot,
                                                     CArray<CRestrictionPair>& restrictions) const
{
	// Unlike the filler restrictions, these are asked for by the slots alone; neither the classes
	// nor the value of the parent plays a part.
	parent.PreciseModel->GetSlotFillerConditions(slot, semanticSlot, restrictions);
}
