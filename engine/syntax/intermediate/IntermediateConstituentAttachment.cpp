// A child becomes a fragment. The checks run for every arc of the mini graph, so qualities and punctuators, which
// refuse most of them, come before any grammar value is computed.

#include "dictionary/grammar_values/AgreementRule.h"
#include "syntax/ellipsis/EllipsisItemChecker.h"
#include "syntax/intermediate/ChildPlace.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/intermediate/IntermediateSide.h"
#include "syntax/intermediate/SlotAttachmentContext.h"
#include "syntax/rough/BracketCompatibility.h"
#include "syntax/rough/EmergencyBreak.h"

namespace {

bool isFragmentListFull(const CIntermediateConstituentsGraph& graph, const CIntermediateConstituent::CArcs& kept)
{
	return kept.size() >= graph.Settings.MaxNumberOfArcs;
}

// The list is sorted best first, so its back is the worst rival. In a full list a newcomer must
// outrank that one; a tie is refused. The threshold rule applies as well, whether the list is full
// or not.
bool deservesPlaceAmong(const CIntermediateConstituentsGraph& graph, const CIntermediateConstituent::CArcs& kept,
                        const CConstituentFragment& fragment)
{
	return !(isFragmentListFull(graph, kept) && kept.back()->GetRank() >= fragment.GetRank()) &&
	       !graph.IsBelowArcThreshold(kept, fragment);
}

// The extra quality goes into the sum alone; the bound is handed on as it was.
CQualityPair getValueWith(const CConstituentFragment& fragment, CQuality extra)
{
	const CQualityPair value = fragment.GetValue();
	return {value.Sum + extra, value.Bound};
}

// Offers a path to a position, whose punctuators are measured from its best path. True when those had to be lowered.
bool offerPathWithPunctuation(CQualityPair& best, CPositionQualities& punctuation, CQualityPair path,
                              const CPositionQualities& pathPunctuation)
{
	// With a best of 10, a path of 13 gains 3: it becomes the best, the punctuators gathered so
	// far drop by 3, and its own come in unshifted. A path of 8 changes no best, and its
	// punctuators come in lowered by 2. The gain must be taken before the best is overwritten, and
	// where there was no possible path before, there is nothing to lower.
	const CQuality gain = path.GetValue() - best.GetValue();
	const bool isLowered = gain > CQuality() && best.GetValue().IsPossible();
	if (gain > CQuality())
		best = path;
	if (isLowered)
		AddToPossibleQualities(punctuation, -gain);
	MergeShiftedQualities(punctuation, pathPunctuation, std::min(gain, CQuality()));
	return isLowered;
}

// One attempt to attach a child on one side of the core.
template <TCoreSide Side>
class CFragmentAttachment {
public:
	// The inner edge faces the core and the outer one faces away: for a left child inner is its
	// end and outer its begin, for a right child the reverse. Both reaches start at the rough
	// child's extended borders, and the conjunct checks may move them later.
	CFragmentAttachment(CIntermediateConstituent& parent, CIntermediateConstituent& child,
	                    const CGenericChildSlot& slot, int begin, int end)
		: parent(parent),
		  child(child),
		  roughParent(*parent.Constituent),
		  roughChild(*child.Constituent),
		  header(roughParent.Graph->Dictionary.Header()),
		  slot(slot),
		  instance(*slot.SlotInstance),
		  surfaceSlot(slot.GetSlot()),
		  begin(begin),
		  end(end),
		  inner(OnSide<Inner>(begin, end)),
		  outer(OnSide<Side>(begin, end)),
		  context(roughParent, roughChild, begin, end),
		  leftReach(roughChild.ExtendedBegin),
		  rightReach(roughChild.ExtendedEnd)
	{
	}

	// The order of the steps matters, since each one reads what earlier ones have left: the
	// conjuncts and reaches decide the child's value, that value decides which edges stay open,
	// and these feed the second punctuation rating and the control check. The parent's tables and
	// arcs are written in the last step alone, so a refusal before it leaves them untouched. A
	// null value at the inner edge means that no path leads from there to the core.
	bool Run()
	{
		if (!child.MayBeginAt(begin) || !child.MayEndAt(end) || paths().GrammarValues()[inner].IsNullOrClear())
			return false;
		return isBareEnoughForIdiom() && makeFragment() && isGoodEnough() && findInnerConjunct() && checkOuterEdge() &&
		       narrowValues() && checkEllipsis() && settleConjuncts() && checkFormsAndPunctuation() && checkControl() &&
		       settleQuality() && keepFragment();
	}

private:
	static constexpr TCoreSide Inner = OppositeSide(Side);
	static constexpr bool IsLeft = Side == TCoreSide::Left;

	CIntermediateConstituent& parent;
	CIntermediateConstituent& child;
	const CGenericConstituent& roughParent;
	const CGenericConstituent& roughChild;
	const CMainHeader& header;
	const CGenericChildSlot& slot;
	const CSurfaceSlotInstance& instance;
	const CSurfaceSlot& surfaceSlot;
	const int begin;
	const int end;
	const int inner;
	const int outer;

	CSlotAttachmentContext context;
	CSlotAttachmentResult punctuation;
	std::unique_ptr<CConstituentFragment> fragment;
	// The conjuncts that the child may still have, and how far its slot may be filled with them.
	CConjunctSides conjuncts;
	int leftReach;
	int rightReach;
	CGrammarValueSet childValue;
	CGrammarValueSet parentValue;
	// Filled in only where the parent has no core; keepFragment passes it on under the same
	// condition.
	CDynamicBitSet templateStates;

	auto paths() const { return PathsOf<Side>(parent); }
	// A live list: once the fragment has been inserted, it is among its own rivals here.
	const CIntermediateConstituent::CArcs& rivals() const { return paths().FragmentsAt(outer); }
	template <TCoreSide Edge>
	bool& mayHaveConjunct()
	{
		return OnSide<Edge>(conjuncts.Left, conjuncts.Right);
	}
	// A right row is measured from RightLimit and not from CoreEnd, because children inside of
	// brackets begin before the core ends.
	bool touchesCore() const { return inner == (IsLeft ? roughParent.CoreBegin : roughParent.RightLimit); }
	bool isAtFarthestEdge() const { return outer == SideOf<Side>(roughParent).FarthestEdge(); }
	TGrammeme defaultOf(TGrammarCategory CMainHeader::*category) const
	{
		return CGrammarCategory::GetDefaultGrammemeOf(&header, category);
	}
	// An edge counts only where the side has a conjunct; otherwise the empty option says that
	// there is none, and the reach on that side is ignored.
	CGrammarValueSet getChildValue(CConjunctSides sides, int leftEdge, int rightEdge) const
	{
		return child.GetSpanGrammarValue(begin, end, sides.Left ? std::optional(leftEdge) : std::nullopt,
		                                 sides.Right ? std::optional(rightEdge) : std::nullopt);
	}

	// --- By punctuators and qualities

	// A part of an idiom has no children with a meaning of their own, unless a collocation is there to judge them.
	bool isBareEnoughForIdiom() const
	{
		using enum TSurfaceSlotType;
		if (surfaceSlot.GetType() != Idiomatic || slot.InCollocation)
			return true;
		// A stretch without children passes at once, which the path search would deny because it
		// wants at least one fragment. For a child over 3 to 5 with its core from 4 to 5, the left
		// stretch 3 to 4 needs a path and the right one is empty.
		const auto isBare = [&](int from, int to) {
			return from >= to || child.HasPathOfSlotKinds(from, to, {Grammar, Idiomatic});
		};
		return isBare(begin, roughChild.CoreBegin) && isBare(roughChild.CoreEnd, end);
	}

	// A first rating with wide values: the parent's whole grammar value and what the child's table
	// holds for its outer edge. Neither has been narrowed to this attachment yet, so
	// checkFormsAndPunctuation has to rate the pair again. The fragment is allocated only after
	// the punctuators and brackets have let the child through.
	bool makeFragment()
	{
		context.PossibleConjuncts = conjuncts = GetPossibleConjuncts(roughParent, roughChild, begin, end);
		context.IsAtOutermostEdge = isAtFarthestEdge();
		context.ChildLeftBorderQualities = &child.EdgePunctuation[begin];
		context.ChildRightBorderQualities = &child.EdgePunctuation[end];
		if (!ratePunctuation(roughParent.GrammarValue, PathsOf<Side>(child).GrammarValues()[outer]))
			return false;
		if (!instance.IsEmergencySlot() &&
		    !CheckFragmentInsideBrackets(roughParent, roughChild, begin, end, child.BeginGrammarValues[begin]))
			return false;

		fragment = std::make_unique<CConstituentFragment>(parent, child, slot, begin, end);
		fragment->NoLeftConjunction = !conjuncts.Left;
		fragment->NoRightConjunction = !conjuncts.Right;
		fragment->ComputeQuality();
		takePunctuation();
		return true;
	}

	bool ratePunctuation(const CGrammarValueSet& ofParent, const CGrammarValueSet& ofChild)
	{
		return context.Prepare(slot, ofParent, ofChild) &&
		       context.Evaluate(paths().ContinuationPunctuationAt(inner), punctuation);
	}

	// Runs after each of the two ratings. The flags are only ever added to, so what was set in
	// between, such as IsNotFinal from the ellipsis check, survives the second run. The components
	// are replaced rather than added, so that no punctuator is counted twice.
	void takePunctuation()
	{
		fragment->LeftOpen |= punctuation.LeftOpen;
		fragment->RightOpen |= punctuation.RightOpen;
		EdgeOf<Side>(*fragment).IsNotFinal() |= !punctuation.FinalQuality.IsPossible();
		fragment->ReplaceComponent(&CConstituentFragment::SlotPunctuationComponent,
		                           punctuation.SlotPunctuationComponent);
		fragment->ReplaceComponent(&CConstituentFragment::PunctuationComponent, punctuation.PunctuationComponent);
		fragment->ReplaceComponent(&CConstituentFragment::CoordinationComponent, punctuation.CoordinationComponent);
		// SideQuality is used if the parent ends at this child, ContinuationQuality if more
		// children follow it outwards; offerPaths keeps the two apart.
		fragment->SideQuality = punctuation.FinalQuality;
		fragment->ContinuationQuality = punctuation.PathQuality;
	}

	// A child next to the core needs no path. For others the cheap estimate from the table comes
	// first, and the search among the fragments runs only if that leaves a chance.
	bool isGoodEnough()
	{
		if (!touchesCore() && (isHopelessOnBestPath() || !findPathToCore()))
			return false;
		return !fragment->Quality.GetValue().IsFailed() && deservesPlaceAmong(*parent.Graph, rivals(), *fragment);
	}

	// Takes the best continuation at the inner edge, whether or not this fragment could really
	// follow it. With a full list whose worst rank is 20 and a delta of -5, a combined value of 14
	// is below 15 and ends the attempt.
	bool isHopelessOnBestPath() const
	{
		return isFragmentListFull(*parent.Graph, rivals()) &&
		       Combine(fragment->GetValue(), parent.ContinuationEdgeQualities[inner]).GetValue() <
		           rivals().back()->GetRank() + roughParent.Graph->Settings.ThresholdArcQualityDelta;
	}

	bool findPathToCore()
	{
		fragment->ExtraPair =
			IsLeft ? parent.GetLeftContinuation(*fragment, context) : parent.GetRightContinuation(*fragment, context);
		return fragment->ExtraPair.GetValue().IsPossible();
	}

	// --- Conjuncts

	// Towards the core all is built, so a conjunct there must be one of the fragments.
	bool findInnerConjunct()
	{
		// The general permission isn't enough: one of the fragments already at the inner edge must
		// be able to coordinate with this one. If none can, an edge that punctuation has already
		// left open can't be satisfied, and the child is refused.
		mayHaveConjunct<Inner>() =
			MayHaveConjunctAtEdge<Inner>(*fragment) &&
			std::ranges::any_of(paths().FragmentsAt(inner),
		                        [&](const CConstituentFragment* next) { return fragment->CanCoordinateWith(*next); });
		if (!mayHaveConjunct<Inner>())
			return !EdgeOf<Inner>(*fragment).IsOpen();

		// With a homogeneous conjunct next to it, the slot may be filled all the way to the core,
		// so the reach is moved there. For a right child that is CoreEnd if its extended begin is
		// at or beyond it, and RightLimit if it lies before, as inside of brackets.
		if (IsLeft && parent.HasConjoinedNeighbourAtEnd(*fragment))
			rightReach = roughParent.CoreBegin;
		if (!IsLeft && parent.HasConjoinedNeighbourAtBegin(*fragment))
			leftReach = roughChild.ExtendedBegin >= roughParent.CoreEnd ? roughParent.CoreEnd : roughParent.RightLimit;
		return true;
	}

	// If no conjunct can follow outwards but the parent still needs a child beyond this edge, the
	// slot must tolerate another filler, or the row could not go on. If a homogeneous one can
	// follow, the reach goes out to the parent's farthest edge. narrowValues reads the reaches, so
	// this has to come before it.
	bool checkOuterEdge()
	{
		if (!mayHaveConjunct<Side>()) {
			return !NeedsChildBeyond<Side>(roughParent, outer) ||
			       IsSlotRefillable(*roughParent.Model, SideOf<Side>(roughParent).FilledSlots(), slot);
		}
		if (HasHomogeneousConjunctionRule<Side>(roughChild))
			OnSide<Side>(leftReach, rightReach) = SideOf<Side>(roughParent).FarthestEdge();
		return true;
	}

	// Now that the child's value is known: which conjuncts it needs, and which it can't have.
	bool settleConjuncts()
	{
		const TGrammeme noLeftConjunct = SideOf<TCoreSide::Left>(roughChild).GetNoConjunctGrammeme();
		const TGrammeme noRightConjunct = SideOf<TCoreSide::Right>(roughChild).GetNoConjunctGrammeme();
		// An edge is open when the value no longer admits "no conjunct" there. If it admits that
		// and a joining rule, the conjunct is optional; if only the rule, it is required; if only
		// "no conjunct", the side is closed.
		fragment->LeftOpen |= !childValue.AllowsGrammeme(noLeftConjunct);
		fragment->RightOpen |= !childValue.AllowsGrammeme(noRightConjunct) ||
		                       !childValue.AllowsGrammeme(defaultOf(&CMainHeader::DoubleConjunctionCategory));
		EdgeOf<Inner>(*fragment).IsOpen() |= canReachCoreOnlyByConjuncts();

		conjuncts.Left = conjuncts.Left && childValue.HasOtherValuesInCategory(noLeftConjunct);
		conjuncts.Right = conjuncts.Right && childValue.HasOtherValuesInCategory(noRightConjunct);
		// A conjunct that is required on a side where none is possible rules the child out.
		if ((fragment->LeftOpen && !conjuncts.Left) || (fragment->RightOpen && !conjuncts.Right))
			return false;
		fragment->NoLeftConjunction |= !conjuncts.Left;
		fragment->NoRightConjunction |= !conjuncts.Right;
		if (childValue.AllowsGrammeme(defaultOf(&CMainHeader::CoordinationCategory)))
			return true;

		// It is a conjunct, on one side or the other.
		fragment->LeftOpen |= !conjuncts.Right;
		fragment->RightOpen |= !conjuncts.Left;
		return conjuncts.Left || conjuncts.Right;
	}

	bool canReachCoreOnlyByConjuncts() const
	{
		// Between the core and the child there is a gap that no child of another slot may fill, so
		// conjuncts must. With a core that ends at 5, a right child that begins at 7 has a gap of
		// 2. Inside of brackets the distance isn't positive, and the rule doesn't apply.
		return COutwards<Side>::Distance(SideOf<Side>(roughParent).CoreEdge(), inner) > 0 && GoesWithNoOtherChild(slot);
	}

	// --- Grammar values

	bool narrowValues()
	{
		// The parent's value starts as a copy of what the children nearer to the core have left,
		// so narrowing it here doesn't touch the table.
		childValue = getChildValue(conjuncts, leftReach, rightReach);
		parentValue = paths().GrammarValues()[inner];
		if (childValue.IsNullOrClear() || !selectPlace() ||
		    !instance.RestrictFillerAndParentGrammarValues(childValue, parentValue))
			return false;
		const CGrammarValueSet& inSlot = roughChild.Model->GetGrammarValueForCondition(instance.GetFillerExpression());
		return childValue.IntersectCheckingCategories(inSlot);
	}

	bool selectPlace()
	{
		// A right child that ends no later than the core lies inside of it, and takes the default
		// order position instead of that of a right child.
		const TGrammeme side = IsLeft                      ? header.LeftChildGrammeme
		                       : end > roughParent.CoreEnd ? header.RightChildGrammeme
		                                                   : defaultOf(&CMainHeader::OrderPositionCategory);
		if (!childValue.SelectGrammeme(side))
			return false;
		if (isAtFarthestEdge() &&
		    !childValue.SelectGrammeme(IsLeft ? header.LeftEdgeGrammeme : header.RightEdgeGrammeme))
			return false;
		// It could only be shared with a conjunct on the other side of the parent.
		if (!HasHomogeneousConjunctionRule<Inner>(roughParent))
			childValue.SelectGrammeme(defaultOf(&CMainHeader::CommonChildCategory));
		return true;
	}

	// Either side may lack a core. A parent without one must find the child in a template; a child
	// without one narrows the parent's value by its own templates. Both may apply to the same
	// pair.
	bool checkEllipsis()
	{
		return (roughParent.HasCore() || fillsMemberOfTemplate()) &&
		       (roughChild.HasCore() || parent.ApplyEllipsisTemplates(*fragment, parentValue, childValue, conjuncts));
	}

	bool fillsMemberOfTemplate()
	{
		const CEllipsisItemChecker checker(roughParent.GetEllipsisTemplatePointers(), Side);
		const CEllipsisItemChecker::CChild member{.GrammarValue = childValue,
		                                          .SurfaceSlot = slot.GetSlotNumber(),
		                                          .HasTextBeforeCore = begin < roughChild.CoreBegin,
		                                          .HasTextAfterCore = roughChild.CoreEnd < end,
		                                          .MayRepeatOnLeft = conjuncts.Left,
		                                          .MayRepeatOnRight = conjuncts.Right};
		// Goes on from the states that the row has reached at the inner edge. When no template is
		// complete after this child, the row can't stop here, so the edge is marked as not final.
		// At the farthest edge nothing more can follow, and the child is refused.
		if (!checker.Step(paths().TemplateStates()[inner], member, templateStates))
			return false;
		if (checker.IsAnyItemComplete(templateStates))
			return true;
		EdgeOf<Side>(*fragment).IsNotFinal() = true;
		return !isAtFarthestEdge();
	}

	// Some pairs of punctuators are for certain values only.
	bool checkFormsAndPunctuation()
	{
		if (!roughParent.Model->RestrictParentValueByChild(slot, roughParent.LexicalClasses, *roughChild.Model,
		                                                   childValue, parentValue))
			return false;
		// The context still holds the conjuncts of the first rating; they and the open borders
		// must be brought up to date before the punctuators are rated with the narrowed values.
		context.PossibleConjuncts = conjuncts;
		context.OpenBorders = {fragment->LeftOpen, fragment->RightOpen};
		if (!ratePunctuation(parentValue, childValue))
			return false;
		takePunctuation();
		context.CollectLeftBorderQualities(punctuation, CQuality(), fragment->BeginPunctuationQualities);
		context.CollectRightBorderQualities(punctuation, CQuality(), fragment->EndPunctuationQualities);
		return true;
	}

	// --- Control

	bool checkControl()
	{
		// The range covers the child and any conjuncts in its slot. A child over 4 to 6 with
		// reaches 2 and 6 is checked over 2 to 6, open on the left and closed on the right. The
		// full range must pass; the checks without a neighbour only mark an edge.
		const CRoughControlRange range{std::min(begin, leftReach), std::max(end, rightReach), leftReach < begin,
		                               end < rightReach};
		if (!isControlled(range, CRoughControlChecker::TParentRules::Check))
			return false;
		if (range.IsLeftOpen)
			checkWithoutSlotMate<TCoreSide::Left>({begin, range.End, false, range.IsRightOpen});
		if (range.IsRightOpen)
			checkWithoutSlotMate<TCoreSide::Right>({range.Begin, end, range.IsLeftOpen, false});
		return true;
	}

	bool isControlled(CRoughControlRange range, CRoughControlChecker::TParentRules parentRules) const
	{
		return roughParent.Graph->ControlCheckState.CheckControl(roughParent, parentValue, instance, roughChild,
		                                                         childValue, range, parentRules);
	}

	// So far a conjunct in the same slot was allowed for on that side. The child may be unable to do without.
	template <TCoreSide Edge>
	void checkWithoutSlotMate(CRoughControlRange range)
	{
		const auto edge = EdgeOf<Edge>(*fragment);
		if (edge.NeedsConjunctInSameSlot())
			return;
		// The conjunct stays, but its edge is put at the child's own core instead of the reach,
		// which gives the value for a child that shares its slot with nobody on that side.
		const CGrammarValueSet alone = Edge == TCoreSide::Left
		                                   ? getChildValue({true, conjuncts.Right}, roughChild.CoreBegin, rightReach)
		                                   : getChildValue({conjuncts.Left, true}, leftReach, roughChild.CoreEnd);
		// Rules numbered below the count are homogeneous, and the last one tells whether there are
		// others. With a count of 8, rules 3 and 10 allow a conjunct in another slot, while 3 and
		// 5 do not.
		const bool joinsOtherSlots =
			SideOf<Edge>(roughChild).RulesWithConjuncts().FindLast() >= header.HomogeneousConjunctionRuleCount;
		if (!CGrammarValueExpression::IsSatisfied(instance.GetFillerExpression(), alone) ||
		    (edge.IsOpen() && !joinsOtherSlots) || !isControlled(range, CRoughControlChecker::TParentRules::Skip))
			edge.NeedsConjunctInSameSlot() = edge.IsOpen() = true;
	}

	// --- Keeping it

	bool settleQuality()
	{
		// The path of isGoodEnough was chosen before it was known that the inner edge must have a
		// conjunct. If it is open now, the search is repeated with that demand, and may fail.
		const bool needsOtherPath = !touchesCore() && EdgeOf<Inner>(*fragment).IsOpen();
		return (!needsOtherPath || findPathToCore()) && fragment->RefineInnerQuality(childValue);
	}

	bool keepFragment()
	{
		if (IsLeft)
			parent.InsertLeftFragment(fragment.get());
		else
			parent.InsertRightFragment(fragment.get());
		const CConstituentFragment& kept = *fragment.release();
		// The quality may have changed since isGoodEnough compared it, so the limit is enforced
		// again after the insertion. Whether the new fragment is the last one must be noted before
		// the removal, which deletes it; in that case the tables are left alone.
		if (rivals().size() > parent.Graph->Settings.MaxNumberOfArcs) {
			const bool isWorst = rivals().back() == &kept;
			parent.RemoveFragment(rivals().back());
			if (isWorst)
				return false;
		}

		paths().GrammarValues()[outer].Unite(parentValue);
		paths().ModelGrammarValues()[outer].Unite(getOpenedValue());
		auto& ranks = paths().Distances();
		// A path's rank is the highest among its slots, and the table keeps the lowest over all
		// paths. With 1 at the inner edge, a slot of rank 3 and 4 noted so far, the outer edge
		// gets 3.
		ranks[outer] = std::min(ranks[outer], std::max(ranks[inner], CChildSlotSide<Side>{slot}.Ranks().Rank));
		offerPaths(kept);
		shareInnerPunctuation(kept);
		if (!roughParent.HasCore())
			paths().TemplateStates()[outer].Unite(templateStates);
		++parent.SlotCounters[slot.Index];
		return true;
	}

	// What the path so far and this child make possible of the parent.
	CGrammarValueSet getOpenedValue() const
	{
		// Begins with what the path had opened and adds to it only for a slot without a class: its
		// category from the parent's value, and the categories of agreeing variants from the
		// child's. The intersections at the end keep out whatever the slot's side or the narrowed
		// parent value excludes.
		CGrammarValueSet opened = paths().ModelGrammarValues()[inner];
		if (surfaceSlot.GetClass() == nullptr) {
			if (surfaceSlot.GetCategory() != UndefinedGrammarCategory)
				opened.UniteCategory(surfaceSlot.GetCategory(), parentValue);
			if (const CAgreementRule* const agreement = surfaceSlot.GetAgreementRule()) {
				CArray<const CAgreementRuleVariant*> variants;
				agreement->CollectAgreeingVariants(variants, parentValue, childValue);
				for (const CAgreementRuleVariant* const variant : variants)
					opened.UniteCategories(variant->GetCategories(), childValue);
			}
		}
		opened.Intersect(OnSide<Side>(slot.LeftSideValue, slot.RightSideValue));
		opened.Intersect(parentValue);
		return opened;
	}

	// One fragment may offer two paths, one that ends the parent here and one that goes on. In
	// brackets with a core from 2 to 6, a child that ends at 4 has distance -2 and offers only the
	// second, while one that ends at 6 may offer both.
	void offerPaths(const CConstituentFragment& kept)
	{
		const auto edge = EdgeOf<Side>(kept);
		// Negative inside of brackets; 0 for the child that fills them up, whatever else it may ask for.
		const int distance = COutwards<Side>::Distance(SideOf<Side>(roughParent).CoreEdge(), outer);
		if (distance == 0 || (distance > 0 && edge.CanBeOutermost())) {
			offerPathWithPunctuation(parent.EdgeQualities[outer], parent.EdgePunctuation[outer],
			                         getValueWith(kept, kept.SideQuality), edge.PunctuationQualities());
		}
		if (!kept.ContinuationQuality.IsPossible())
			return;
		CPositionQualities& onPath = paths().ContinuationPunctuationAt(outer);
		const bool isLowered =
			offerPathWithPunctuation(parent.ContinuationEdgeQualities[outer], onPath,
		                             getValueWith(kept, kept.ContinuationQuality), edge.PunctuationQualities());
		// The closing bracket costs nothing on any path.
		if (isLowered && distance == 0)
			AddCoreEndPunctuation(roughParent, onPath);
	}

	// An omitted core or a bracket leaves the inner edge of the child open to the other side.
	void shareInnerPunctuation(const CConstituentFragment& kept)
	{
		// With a core from 3 to 4, a right child begins at 4 while the left edge is 3, and nothing
		// is shared. With an omitted core at 3 both edges coincide, and the child's punctuators
		// there also matter to the first child on the other side.
		if (inner != SideOf<Inner>(roughParent).CoreEdge())
			return;
		const CPositionQualities& qualities = EdgeOf<Inner>(kept).PunctuationQualities();
		const auto otherSide = PathsOf<Inner>(parent);
		MergeShiftedQualities(otherSide.ContinuationPunctuationAt(inner), qualities, CQuality());
		if (otherSide.MayHaveEdgeAt(inner))
			MergeShiftedQualities(parent.EdgePunctuation[inner], qualities, CQuality());
	}
};

} // namespace

bool CIntermediateConstituent::AttachLeftChild(CIntermediateConstituent& child, const CChildSlot& slot, int begin,
                                               int end)
{
	return CFragmentAttachment<TCoreSide::Left>(*this, child, slot, begin, end).Run();
}

bool CIntermediateConstituent::AttachRightChild(CIntermediateConstituent& child, const CChildSlot& slot, int begin,
                                                int end)
{
	Verify(end <= Constituent->CoreEnd || !slot.GetSlot().IsOfInternalClass(),
	       "the filler of an internal slot lies outside of its parent");
	return CFragmentAttachment<TCoreSide::Right>(*this, child, slot, begin, end).Run();
}

// The chain grows from left to right, so all pieces that end where this one begins must be
// attached before it. The first of them becomes its partner; the first piece of the chain has
// none.
static void continueBestChain(const CIntermediateConstituent& root, CConstituentFragment& piece)
{
	const CIntermediateConstituent::CArcs& before = root.GetIncoming(piece.Begin);
	piece.ExtraPair = root.ContinuationEdgeQualities[piece.Begin];
	piece.BestPartner = before.empty() ? nullptr : before[0];
}

static void raiseChainQualities(CIntermediateConstituent& root, const CConstituentFragment& piece)
{
	RaiseQualityPair(root.ContinuationEdgeQualities[piece.End], getValueWith(piece, piece.ContinuationQuality));
	RaiseQualityPair(root.EdgeQualities[piece.End], getValueWith(piece, piece.SideQuality));
}

bool CIntermediateConstituent::AttachChainChild(CIntermediateConstituent& child, const CChildSlot& slot, int begin,
                                                int end)
{
	auto fragment = std::make_unique<CConstituentFragment>(*this, child, slot, begin, end);
	fragment->ComputeQuality();
	// The first piece has no break before it, so only later ones are charged for one.
	if (begin > Constituent->CoreBegin) {
		fragment->ReplaceComponent(&CConstituentFragment::SlotPunctuationComponent,
		                           GetEmergencyBreakQuality(Graph->GenericGraph, begin));
	}
	if (fragment->Quality.GetValue().IsFailed())
		return false;
	continueBestChain(*this, *fragment);
	if (!deservesPlaceAmong(*Graph, GetIncoming(end), *fragment))
		return false;

	InsertRightFragment(fragment.get());
	raiseChainQualities(*this, *fragment.release());
	++SlotCounters[slot.Index];
	return true;
}

// Nothing is checked or rated anew, but the link has to be replaced by this root's slot and the
// path before the piece taken from this root's tables.
void CIntermediateConstituent::CopyChainChild(const CConstituentFragment& source, const CChildSlot& slot)
{
	auto fragment = std::make_unique<CConstituentFragment>(source, *this);
	fragment->Link = &slot;
	continueBestChain(*this, *fragment);
	AppendFragment(fragment.get());
	raiseChainQualities(*this, *fragment.release());
}

bool CIntermediateConstituentsGraph::IsBelowArcThreshold(const CIntermediateConstituent::CArcs& kept,
                                                         const CConstituentFragment& fragment) const
{
	const GenericGraphSettings& limits = GenericGraph.Settings;
	// A negative setting would give an invalid index, hence the lower limit of 0. With a threshold
	// of 3 and a delta of -10, a fourth rival of rank 40 shuts out ranks below 30; with three
	// rivals or fewer nothing is shut out.
	const int threshold = std::max(limits.ThresholdNumberOfArcs, 0);
	return kept.size() > threshold && fragment.GetRank() < kept[threshold]->GetRank() + limits.ThresholdArcQualityDelta;
}

CQuality CIntermediateConstituentsGraph::EstimateFragmentQuality(const CGenericConstituent& parent,
                                                                 const CGenericChildSlot& slot,
                                                                 const CGenericConstituent& child, int begin, int end)
{
	// Works from the rough values alone and needs neither a fragment nor the tables of a path. A
	// refusal by either step comes back as ImpossibleQuality.
	CSlotAttachmentContext context(parent, child, begin, end);
	context.IsQuick = true;
	context.PossibleConjuncts = GetPossibleConjuncts(parent, child, begin, end);
	return context.Prepare(slot, parent.GrammarValue, child.GrammarValue) && context.EvaluateBest()
	           ? context.BestQuality
	           : ImpossibleQuality;
}
