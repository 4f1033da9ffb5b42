// A constituent without a core lives by its ellipsis templates alone: value, extent and punctuators follow from those
// that still hold.

#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/rough/ConstituentSide.h"

namespace {

// What some templates say together.
struct CSupportedTemplates {
	// One side of the omitted core.
	struct CSide {
		// The All flags start true and are only ever cleared, the Some flag starts false and is
		// only ever set. They therefore mean something only after at least one Add.
		bool AllNeedWord = true;        // a word of the text must stand there
		bool AllEndWithThatWord = true; // and nothing beyond it
		bool AllNeedConjunct = true;
		bool SomeHaveMembers = false;
	};

	CGrammarValueSet GrammarValue;
	CSide Left;
	CSide Right;
	std::uint32_t Punctuators = 0;

	void Add(const CEllipsisTemplateItem& group, const CGrammarValueSet& value)
	{
		GrammarValue.Unite(value);
		Punctuators |= group.GetPunctuators();

		const CObjectList<CEllipsisTemplateItem>& members = group.GetMembers();
		Left.AllNeedWord &= group.HasEllipsedItemBefore();
		// AllNeedWord must be updated first: one template that can do without a word clears both
		// flags for good. It also guards members[0], which is read only for a group that has an
		// ellipsed item before its core.
		Left.AllEndWithThatWord &= Left.AllNeedWord && members[0]->IsRequiredInText();
		Left.AllNeedConjunct &= group.NeedsPreviousConjunct();
		Left.SomeHaveMembers |= group.HasLeftPart();

		Right.AllNeedWord &= group.HasEllipsedItemAfter();
		Right.AllEndWithThatWord &= Right.AllNeedWord && members[members.Count() - 1]->IsRequiredInText();
		Right.AllNeedConjunct &= group.NeedsNextConjunct();
		Right.SomeHaveMembers |= group.HasRightPart();
	}
};

} // namespace

// What the words that it may repeat can be; those that have become impossible are forgotten.
static CGrammarValueSet uniteLivePartnerValues(CGenericConstituent& restored)
{
	// Starts from nothing, so without a live partner the result holds no values.
	auto united = CGrammarValueSet::CreateUniversal(restored.Graph->Dictionary, CGrammarValueSet::TValues::None);
	for (const int id : restored.ConjunctionCandidates) {
		const CGenericConstituent& partner = restored.Graph->GetConstituent(id);
		if (partner.IsAlive())
			united.UniteByCategories(partner.ChildGrammarValue);
		else
			restored.ConjunctionCandidates.Remove(id);
	}
	return united;
}

static CSupportedTemplates dropUnsupportedTemplates(CGenericConstituent& restored)
{
	// The same for all templates, so it is gathered once, before the first of them is tested.
	const CGrammarValueSet partnerValues = uniteLivePartnerValues(restored);
	CSupportedTemplates supported;
	// Erasing and summing up share one pass: a template reaches the summary only by surviving both
	// tests, so the summary describes just what remains in the list.
	std::erase_if(restored.EllipsisTemplates, [&](const CEllipsisMatch& match) {
		const CEllipsisTemplateItem& group = *match.Item;
		if ((group.NeedsPreviousConjunct() && restored.LeftConjuncts.IsEmpty()) ||
		    (group.NeedsNextConjunct() && restored.RightConjuncts.IsEmpty()))
			return true;
		// Fresh copies for each template, since the checks narrow them; otherwise one template
		// would restrict the next. The narrowed value of a survivor is what goes into the union.
		CGrammarValueSet value = restored.GrammarValue;
		CGrammarValueSet partnerValue = partnerValues;
		if (!group.RestrictGrammarValuePair(value, partnerValue) ||
		    !restored.Model->RestrictGrammarValueByEllipsisItem(group, value))
			return true;
		supported.Add(group, value);
		return false;
	});
	return supported;
}

// It reaches no farther than the outermost word that its templates need.
template <TCoreSide Side>
static void endExtentWithTemplateWord(CGenericConstituent& restored)
{
	using COut = COutwards<Side>;
	// Starts at the opposite edge, so that any live word moves it outwards. On the left, with the
	// opposite edge at 7 and words reaching to 4 and 5, it becomes 4.
	int farthest = SideOf<OppositeSide(Side)>(restored).ExtendedEdge();
	for (const int id : OnSide<Side>(restored.LeftEllipsisPartners, restored.RightEllipsisPartners)) {
		if (const CGenericConstituent& word = restored.Graph->GetConstituent(id); word.IsAlive())
			farthest = COut::Outer(farthest, SideOf<Side>(word).FarthestEdge());
	}
	int& edge = SideOf<Side>(restored).FarthestEdge();
	// Can only shrink the extent: a left edge at 2 moves in to 4, while one already at 5 stays.
	edge = COut::Inner(edge, farthest);
}

static void fitExtentToTemplateWords(CGenericConstituent& restored, const CSupportedTemplates& templates)
{
	// The partner edge is that of the nearest partner, as RegisterEllipsisPartner keeps it, so the
	// extent covers no more than every choice of partner would demand.
	if (templates.Left.AllNeedWord)
		restored.ExtendedBegin = restored.LeftPartnerBegin;
	if (templates.Right.AllNeedWord)
		restored.ExtendedEnd = restored.RightPartnerEnd;
	// No template that is left has anything on this side, so the constituent may not reach beyond
	// its core there.
	if (!templates.Left.SomeHaveMembers)
		restored.MinBegin = restored.CoreBegin;
	if (!templates.Right.SomeHaveMembers)
		restored.MaxEnd = restored.CoreEnd;
	// Comes after the extended edges have been set, because the limit is counted from the extended
	// edge of the opposite side.
	if (templates.Left.AllEndWithThatWord)
		endExtentWithTemplateWord<TCoreSide::Left>(restored);
	if (templates.Right.AllEndWithThatWord)
		endExtentWithTemplateWord<TCoreSide::Right>(restored);
}

// Its edge lies at a position where it meets a conjunct.
template <TCoreSide Side>
static void endExtentAtConjunct(CGenericConstituent& restored)
{
	using COut = COutwards<Side>;
	const auto side = SideOf<Side>(restored);
	// Both start at the wrong end on purpose, so that the first flagged position replaces them. On
	// the left, with the core at 9, the farthest edge at 3 and flags at 4 and 6, outermost becomes
	// 4 and innermost 6.
	int innermost = side.FarthestEdge();
	int outermost = side.CoreEdge();
	const CPositionStretch reach = COut::Stretch(side.CoreEdge(), side.FarthestEdge());
	for (int position = reach.First; position <= reach.Last; ++position) {
		if (restored.PositionFlags[position] != 0) {
			innermost = COut::Inner(innermost, position);
			outermost = COut::Outer(outermost, position);
		}
	}
	side.FarthestEdge() = outermost;
	// The extent must reach at least the nearest meeting point but keeps any wider demand: with
	// innermost 6, an extended begin of 8 becomes 6, while one of 5 stays.
	OnSide<Side>(restored.ExtendedBegin, restored.ExtendedEnd) = COut::Outer(side.ExtendedEdge(), innermost);
}

// A parent on the side of the conjuncts must stand beyond the nearest of them.
template <TCoreSide Side>
static void dropParentsInsideOfChain(CGenericConstituent& restored)
{
	using COut = COutwards<Side>;
	const auto side = SideOf<Side>(restored);
	// The outer limit of the side, from which each conjunct that counts pulls the edge inwards. If
	// none counts, it stays there, and practically no parent on that side can pass.
	int chainEdge = Side == TCoreSide::Left ? 0 : std::numeric_limits<int>::max();
	for (const int id : side.Conjuncts()) {
		const CGenericConstituent& conjunct = restored.Graph->GetConstituent(id);
		if (conjunct.IsAlive() || conjunct.GrammarValue.AllowsGrammeme(side.GetNoConjunctGrammeme()))
			chainEdge = COut::Inner(chainEdge, SideOf<Side>(conjunct).ExtendedEdge());
	}
	for (const int id : restored.Parents) {
		const CGenericConstituent& parent = restored.Graph->GetConstituent(id);
		// A parent for which the restored word lies on this same side stands across from the chain
		// and is spared. Of the others, on the left with conjuncts beginning at 3 and 6, the edge
		// is 6: a parent whose core ends at 5 stays, one whose core ends at 7 goes.
		if (!SideOf<Side>(parent).CanHave(restored) &&
		    !COut::IsAtOrBeyond(SideOf<OppositeSide(Side)>(parent).CoreEdge(), chainEdge))
			restored.Parents.Remove(id);
	}
}

static void dropDependentsBeyondExtent(const CGenericConstituent& restored, CDynamicBitSet& dependents)
{
	for (const int id : dependents) {
		const CGenericConstituent& dependent = restored.Graph->GetConstituent(id);
		// The extended edges of the dependent are held against the widest extent of the restored
		// word. A dependent that merely could reach farther out stays.
		if (dependent.ExtendedBegin < restored.MinBegin || dependent.ExtendedEnd > restored.MaxEnd)
			dependents.Remove(id);
	}
}

// Where it begins at its core, which has no width, the punctuators there are those before its right children; where it
// ends there, those behind its left ones.
static void narrowPunctuatorsAtOmittedCore(CGenericConstituent& restored, std::uint32_t templatePunctuators)
{
	const CGenericConstituentsGraph& graph = *restored.Graph;
	// What the surviving templates bring along and the empty punctuator are admitted at both
	// edges, whatever the children are.
	std::uint32_t atBegin = templatePunctuators | GetPunctuatorSet(graph.Dictionary.Header().EmptyPunctuator);
	std::uint32_t atEnd = atBegin;
	for (const int slot : restored.RightFilledSlots)
		atBegin |= restored.Model->ChildSlots[slot].PunctuationMasks.Right.LeftEdge;
	for (const int slot : restored.LeftFilledSlots)
		atEnd |= restored.Model->ChildSlots[slot].PunctuationMasks.Left.RightEdge;
	for (const int id : restored.Children) {
		// The core has no width, so a child on its right begins at CoreEnd and one on its left
		// ends at CoreBegin; their masks at that position carry over to the edge.
		atBegin |= graph.GetConstituent(id).BeginPunctuationMasks[restored.CoreEnd];
		atEnd |= graph.GetConstituent(id).EndPunctuationMasks[restored.CoreBegin];
	}

	const auto writtenAt = [&](int number, std::uint32_t punctuators) {
		const CLogCoordPosition& position = graph.LogCoords->GetPosition(number);
		// Only punctuators that really stand at the position survive, and the combinations are
		// closed after that cut: masks 0110 and 0011 leave 0010 to be closed.
		return position.CloseOverCombinations(position.Punctuators & punctuators);
	};
	// Only the entry at the core is narrowed; a begin or end farther out keeps its mask.
	restored.BeginPunctuationMasks[restored.CoreBegin] &= writtenAt(restored.CoreBegin, atBegin);
	restored.EndPunctuationMasks[restored.CoreEnd] &= writtenAt(restored.CoreEnd, atEnd);
}

void CGenericConstituent::RefreshCorelessConstituent()
{
	if (HasCore() || !IsAlive())
		return;
	// Without templates, children or a grammar value nothing supports the word any more, so it is
	// cleared instead of being narrowed further.
	if (EllipsisTemplates.empty() || Children.IsEmpty() || GrammarValue.IsNullOrClear())
		return Clear();

	// Must precede the templates, which are judged by what the children still permit.
	GrammarValue.Intersect(ChildGrammarValue);
	const CSupportedTemplates templates = dropUnsupportedTemplates(*this);
	if (EllipsisTemplates.empty())
		return Clear();

	// The union of what the survivors allow replaces the old value, is then cut to the paradigm,
	// and is copied to ChildGrammarValue so that the next refresh starts from it.
	GrammarValue = templates.GrammarValue;
	Model->FilterGrammarValueByParadigm(GrammarValue);
	ChildGrammarValue = GrammarValue;
	NarrowExtentGrammarValues();
	if (GrammarValue.IsNullOrClear())
		return Clear();

	// The order matters from here on: the search for conjuncts runs up to the farthest edge set
	// here, dependents are measured against the final extent, and the punctuators are taken only
	// from children that remain.
	fitExtentToTemplateWords(*this, templates);
	if (templates.Left.AllNeedConjunct) {
		endExtentAtConjunct<TCoreSide::Left>(*this);
		dropParentsInsideOfChain<TCoreSide::Left>(*this);
	}
	if (templates.Right.AllNeedConjunct) {
		endExtentAtConjunct<TCoreSide::Right>(*this);
		dropParentsInsideOfChain<TCoreSide::Right>(*this);
	}
	dropDependentsBeyondExtent(*this, Children);
	dropDependentsBeyondExtent(*this, Descendants);
	narrowPunctuatorsAtOmittedCore(*this, templates.Punctuators);
}
