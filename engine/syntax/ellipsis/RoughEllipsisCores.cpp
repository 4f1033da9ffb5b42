// The core of an item is a word of the graph, a word that another template may restore, or, in a group, a mere gap.

#include "dictionary/forms/Punctuator.h"
#include "syntax/ellipsis/EllipsisNeighboursCalculator.h"
#include "syntax/ellipsis/RoughEllipsisSteps.h"

namespace RoughEllipsis {

// --- Gaps

static void dropPositionsInsideWords(const CGenericConstituentsGraph& graph, CDynamicBitSet& positions)
{
	// A join inside a composite word survives only if its signs include the empty punctuator;
	// positions between words are not touched.
	const std::uint32_t space = GetPunctuatorSet(graph.Dictionary.Header().EmptyPunctuator);
	for (const int number : positions) {
		const CLogCoordPosition& position = graph.LogCoords->GetPosition(number);
		if (position.IsCompositeJoin && (position.Punctuators & space) == 0)
			positions.Remove(number);
	}
}

// Other signs than the group wants are rated in every build, but where that alone rules it out no model need be made.
static void dropPositionsWithoutSigns(const CState& state, const CItem& group, CDynamicBitSet& positions)
{
	const CEllipsisNeighboursCalculator neighbours(state.Graph);
	// The limit lies below the template quality by the delta. If these were 10 and 3, a position
	// rated 7 would stay and one rated 6 would go.
	const CQuality poorest = state.Settings.EllipsisTemplateQuality - state.Settings.SimilarItemQualityDelta;
	for (const int position : positions) {
		if (neighbours.GetPunctuationQuality(position, group) < poorest)
			positions.Remove(position);
	}
}

static void findGapsOfGroup(CState& state, const CItem& group, CDynamicBitSet& positions)
{
	// An empty set tells the caller that there is no way on through this group.
	if (state.DisableConjunctedEllipsisProcessing && (group.NeedsPreviousConjunct() || group.NeedsNextConjunct()))
		return positions.Clear();
	FilterGroupPositions(state, group, positions);
	if (state.IsInitialPass)
		dropPositionsWithoutSigns(state, group, positions);
	// A group that itself carries the composite join sign is meant to stand inside words, so those
	// positions are left to it.
	if ((group.GetPunctuators() & GetPunctuatorSet(state.Graph.Dictionary.Header().CompositeJoinPunctuator)) == 0)
		dropPositionsInsideWords(state.Graph, positions);
	// Gaps add up over several calls. No entry is made for an empty set, and the way back relies
	// on that to tell that nothing was found.
	if (!positions.IsEmpty())
		state.ItemPositions[&group].Unite(positions);
}

static void confirmGapsOfGroup(CState& state, const CItem& group, bool isPreparatory, CDynamicBitSet& positions)
{
	const CDynamicBitSet* const gaps = state.ItemPositions.Find(&group);
	// Without gaps from the way forwards an optional group lets the positions through unchanged,
	// while an obligatory one blocks them.
	if (gaps == nullptr) {
		if (group.IsObligatory())
			positions.Clear();
		return;
	}
	positions.Intersect(*gaps);
	// The costlier rating is left out of the initial pass and made only for gaps reached from both
	// directions.
	if (!state.IsInitialPass)
		EvaluateEllipsisPositions(state, group, isPreparatory, positions);
	if (!positions.IsEmpty())
		state.ItemFinalPositions[&group].Unite(positions);
}

// --- Words

template <TCoreSide Side>
static bool admitsChildren(const CGenericModel& model)
{
	return OnSide<Side>(model.LeftSideSlotsPresent, model.RightSideSlotsPresent);
}

template <TCoreSide Side>
static bool hasPartOn(const CItem& item)
{
	return Side == TCoreSide::Left ? item.HasLeftPart() : item.HasRightPart();
}

// An item that names no lexeme or no classes sets no condition there. Where it names both, both
// must hold, but one common class is enough.
static bool isWordOfItem(const CItem& item, const CGenericModel& model)
{
	return (item.GetLexeme() == nullptr || HasLexeme(model, item.GetLexeme())) &&
	       (item.GetClasses().empty() || HaveCommonNumber<std::int32_t>(item.GetClasses(), model.Family->ClassIds));
}

namespace {

// What the parent item of a slot child has found so far.
class CAnchorContext {
public:
	// The sets are borrowed, not copied, so they must outlive the context. With neither of them,
	// no child is admitted by way of a parent.
	CAnchorContext(CState& state, const CItem& item, const CDynamicBitSet* constituents, const CModelList* models)
		: state(state), item(item), constituents(constituents), models(models)
	{
	}

	// A link to a parent that already exists is enough; slots are compared only with models that
	// may still be restored.
	bool MayHave(const CGenericConstituent& child) const
	{
		return (constituents != nullptr && child.Parents.Intersects(*constituents)) ||
		       IsSlotCompatibleWithAny(*child.Model);
	}
	// An item without surface slots leaves the slot open, so every child passes.
	bool MayHaveInSlot(const CGenericConstituent& child) const
	{
		return item.GetSurfaceSlots().empty() ||
		       (constituents != nullptr && IsOrderCompatible(item, *constituents, child)) ||
		       IsSlotCompatibleWithAny(*child.Model);
	}
	// A model has no parent links to look at, so its slots are compared with constituents and
	// models alike. Unlike the overload above, this one does not let items without surface slots
	// through by itself.
	bool MayHaveInSlot(const CGenericModel& child) const
	{
		return IsSlotCompatibleWithConstituents(child) || IsSlotCompatibleWithAny(child);
	}

private:
	CState& state;
	const CItem& item;
	// Either may be none.
	const CDynamicBitSet* const constituents;
	const CModelList* const models;

	bool IsSlotCompatibleWithAny(const CGenericModel& child) const
	{
		const auto takesIt = [&](const CGenericModel* parent) { return IsSlotCompatible(state, item, *parent, child); };
		return models != nullptr && std::ranges::any_of(*models, takesIt);
	}
	bool IsSlotCompatibleWithConstituents(const CGenericModel& child) const
	{
		const auto takesIt = [&](int id) {
			return IsSlotCompatible(state, item, *state.Graph.GetConstituent(id).Model, child);
		};
		return constituents != nullptr && std::ranges::any_of(*constituents, takesIt);
	}
};

// An item without members stands for its word with all its children, so it is entered and left at the edges of those.
// Before there are links these may be anywhere.
template <TCoreSide Towards>
class CWordSearch {
public:
	// The caller's positions are moved into the input, and the emptied set is then filled as the
	// result. The initialisers depend on one another, so the fields must stay declared in this
	// order: the input before the earliest position, and the distance before the reach.
	CWordSearch(CState& state, const CItem& item, CCycle cycle, CDynamicBitSet& positions)
		: state(state),
		  graph(state.Graph),
		  item(item),
		  cycle(cycle),
		  isWholePhrase(HasNoMembersAndNoCentre(item)),
		  maxDistance(state.Settings.MaxEllipsisAnchorAttachmentDistance),
		  reach(IsMemberOfGroup(item) && IsRequiredBesideCentre<from>(item) ? maxDistance : graph.GetPositionCount()),
		  input(std::exchange(positions, {})),
		  earliest(isForward ? input.FindNext(0) : input.FindLast()),
		  result(positions)
	{
	}

	void Run();

private:
	static constexpr bool isForward = Towards == TCoreSide::Right;
	static constexpr TCoreSide from = OppositeSide(Towards);
	using COnwards = COutwards<Towards>;

	CState& state;
	const CGenericConstituentsGraph& graph;
	const CItem& item;
	const CCycle cycle;
	const bool isWholePhrase;
	const int maxDistance;
	const int reach; // of its children, onwards from its core
	const CDynamicBitSet input;
	// The input position met first in the direction of the search: for input {3, 7} it is 3
	// forwards and 7 backwards.
	const int earliest;
	CDynamicBitSet& result;
	// Empty when the parent sets no condition yet, which differs from a context in which nothing
	// was found.
	std::optional<CAnchorContext> anchor;

	bool findAnchorContext();
	void findWords(CDynamicBitSet& accepted);
	void confirmWords(CDynamicBitSet& accepted);
	bool mayBeWordOfItem(const CGenericConstituent& word) const;
	bool fitsItem(const CGenericConstituent& word) const;
	bool fitsItem(const CGenericModel& model, const CGrammarValueSet& value) const;
	bool canBeEntered(const CGenericConstituent& word) const;
	void leave(const CGenericConstituent& word);

	void allowRestoringAnywhere();
	void findRestorableModels();
	void confirmRestorableModels();
	bool mayRestoreWordOfItem(const CGenericModel& model, const CDynamicBitSet& gaps) const;
	void leave(const CGenericModel& model, const CDynamicBitSet& gaps);
	void findRestorablePositions();
	void confirmRestorablePositions();

	// The position, and so many more onwards.
	void addStretch(int position, int length)
	{
		// Clipped to the text: with 10 positions, 8 and a length of 4 give 8 and 9 forwards, while
		// 2 and a length of 4 give 0 to 2 backwards.
		const CPositionStretch stretch =
			COnwards::Stretch(position, position + COnwards::Step * length).Within({0, graph.GetPositionCount() - 1});
		for (int i = stretch.First; i <= stretch.Last; ++i)
			result.Add(i);
	}
};

template <TCoreSide Towards>
void CWordSearch<Towards>::Run()
{
	// The entry is made even if no word is accepted. The backward search reads the forward entry
	// without a test, so the forward one has to run first.
	CDynamicBitSet& accepted = (isForward ? state.ItemConstituents : state.ItemFinalConstituents)[&item];
	// The result is still empty here, so the item cannot be passed.
	if (!findAnchorContext())
		return;
	isForward ? findWords(accepted) : confirmWords(accepted);

	const bool mayBeRestored = cycle.IsPreparatory || !state.PositionGrammarValues.empty();
	if (!mayBeRestored || !CheckItemGrammar(state, item))
		return;
	// Outside preparation single gaps are judged by their grammar values; in preparation whole
	// models are, except in the initial pass, which has none to go by.
	if (!cycle.IsPreparatory)
		isForward ? findRestorablePositions() : confirmRestorablePositions();
	else if (state.IsInitialPass)
		allowRestoringAnywhere();
	else
		isForward ? findRestorableModels() : confirmRestorableModels();
}

// False when the parent should have been passed and was not.
template <TCoreSide Towards>
bool CWordSearch<Towards>::findAnchorContext()
{
	const CItem* const parent = item.GetParentGroup();
	// Going forwards, a child that may stand to the left of its parent is met before it, so the
	// parent cannot be asked for yet.
	if (state.IsInitialPass || !item.IsSlotChild() || parent == nullptr || (isForward && item.CanBeLeft()))
		return true;
	// Going backwards, a child that can only stand on the left comes after its parent, whose
	// confirmed results are then the narrower choice. Any other child has to do with those of the
	// way forwards.
	const bool isParentFinal = !isForward && !item.CanBeRight();
	const CDynamicBitSet* const constituents =
		(isParentFinal ? state.ItemFinalConstituents : state.ItemConstituents).Find(parent);
	const CModelList* const models =
		cycle.IsOuterPreparatory ? (isParentFinal ? state.ItemFinalModels : state.ItemModels).Find(parent) : nullptr;
	anchor.emplace(state, item, constituents, models);
	// In outer preparation the parent may have models only, so the lack of constituents does not
	// stop the search.
	return constituents != nullptr || cycle.IsOuterPreparatory;
}

// --- Words of the graph

template <TCoreSide Towards>
void CWordSearch<Towards>::findWords(CDynamicBitSet& accepted)
{
	for (const CGenericConstituent* const word : graph.Constituents) {
		// The cheap tests come first. A word accepted in an earlier call skips the full
		// comparison, but it must still be left again, as the input may differ this time.
		if (word->IsAlive() && canBeEntered(*word) && mayBeWordOfItem(*word) &&
		    (accepted.Contains(word->Id) || fitsItem(*word))) {
			accepted.Add(word->Id);
			leave(*word);
		}
	}
}

template <TCoreSide Towards>
void CWordSearch<Towards>::confirmWords(CDynamicBitSet& accepted)
{
	for (const int id : *state.ItemConstituents.Find(&item)) {
		const CGenericConstituent& word = graph.GetConstituent(id);
		const auto fitsAnchor = [&] {
			// The link to the parent is tested every time, because the parent's set may have
			// changed; the slot is not tested again for a word already accepted.
			return anchor->MayHave(word) && (accepted.Contains(id) || anchor->MayHaveInSlot(word));
		};
		if (canBeEntered(word) && (!anchor || fitsAnchor())) {
			accepted.Add(id);
			leave(word);
		}
	}
}

template <TCoreSide Towards>
bool CWordSearch<Towards>::mayBeWordOfItem(const CGenericConstituent& word) const
{
	// Only a core one position long, such as 4 to 5, can be a poor reading, and it is refused only
	// to items that must be in the text.
	const bool isPoorReading =
		word.NGrammsQuality < state.Settings.EllipsisMatchingQuality && word.CoreEnd - word.CoreBegin == 1;
	// A restored word has no core to speak for it, so it must also accept the item by way of what
	// restored it.
	return !(isPoorReading && item.IsRequiredInText()) && isWordOfItem(item, *word.Model) &&
	       (!anchor || anchor->MayHave(word)) && (word.HasCore() || ConstituentAcceptsItem(state, item, word));
}

template <TCoreSide Towards>
bool CWordSearch<Towards>::fitsItem(const CGenericConstituent& word) const
{
	if (item.NeedsPreviousConjunct() && !MayFollowConjunct(word.GrammarValue))
		return false;
	// Where the template gives it neither children nor conjuncts, it is all that it will be.
	const bool isComplete =
		!state.IsInitialPass && HasOrdinaryEdges(item) && !item.NeedsPreviousConjunct() && !item.NeedsNextConjunct();
	// A complete word is compared by the value it shows to a parent; one that may still gain
	// children or conjuncts is given its wider current value.
	return fitsItem(*word.Model, isComplete ? word.ChildGrammarValue : word.GrammarValue) &&
	       (!anchor || anchor->MayHaveInSlot(word));
}

template <TCoreSide Towards>
bool CWordSearch<Towards>::fitsItem(const CGenericModel& model, const CGrammarValueSet& value) const
{
	// The check against the anchor's models waits until after the initial pass and concerns only
	// members of a group.
	return CheckItemOnModel(state, item, model, value) && CheckOmittedMembersOnModel(item, model) &&
	       (state.IsInitialPass || !IsMemberOfGroup(item) || CheckAnchorModels(state, item, model));
}

template <TCoreSide Towards>
bool CWordSearch<Towards>::canBeEntered(const CGenericConstituent& word) const
{
	const auto side = SideOf<from>(word);
	const bool mayHaveChildrenBefore =
		admitsChildren<from>(*word.Model) && (state.IsInitialPass ? hasPartOn<from>(item) : isWholePhrase);
	// Children may fill the space before the core, so it need only lie at or beyond the earliest
	// entry. Forwards from input {3}, a core beginning at 5 is entered if it takes children on the
	// left; otherwise 5 itself must be in the input.
	if (mayHaveChildrenBefore ? !COnwards::IsAtOrBeyond(side.CoreEdge(), earliest) : !input.Contains(side.CoreEdge()))
		return false;
	// Once there are links, a whole phrase must also have a possible outer edge where the search
	// arrives.
	return state.IsInitialPass || !isWholePhrase ||
	       COutwards<from>::Stretch(side.ExtendedEdge(), side.FarthestEdge()).Any([&](int position) {
			   return input.Contains(position);
		   });
}

template <TCoreSide Towards>
void CWordSearch<Towards>::leave(const CGenericConstituent& word)
{
	const auto side = SideOf<Towards>(word);
	const bool hasChildrenBehind = isWholePhrase && admitsChildren<Towards>(*word.Model);
	// In the initial pass the extent of the children is unknown, so every position within reach
	// behind the core is opened.
	addStretch(side.CoreEdge(), state.IsInitialPass && hasChildrenBehind ? reach : 0);
	if (state.IsInitialPass || !(isForward ? hasChildrenBehind : item.HasLeftPart()))
		return;
	// Forwards the nearer limit counts: with a core end of 6, a reach of 3 and a largest end of
	// 12, edges are sought up to 9.
	const int farthest = isForward ? std::min(word.CoreEnd + reach, word.MaxEnd) : word.MinBegin;
	const CPositionStretch edges = COnwards::Stretch(side.ExtendedEdge(), farthest);
	for (int position = edges.First; position <= edges.Last; ++position) {
		// Not every position in between is an edge that some set of children can produce, and the
		// others would let in neighbours that do not touch the phrase.
		if (side.CanHaveEdgeAt(position))
			result.Add(position);
	}
}

// --- Words that are not restored yet

// Nothing is known yet of what the other levels restore.
template <TCoreSide Towards>
void CWordSearch<Towards>::allowRestoringAnywhere()
{
	// The two allowances add up: with a distance of 4 and both present, the stretch is 8 forwards
	// and 9 backwards. The other stretches for restored words are likewise one longer on the way
	// back.
	const int length = (isWholePhrase ? maxDistance : 0) + (hasPartOn<Towards>(item) ? maxDistance : 0);
	for (const int position : input)
		addStretch(position, isForward ? length : length + 1);
}

template <TCoreSide Towards>
void CWordSearch<Towards>::findRestorableModels()
{
	// A required item would inherit the penalty of another restoration, so a template too poor to
	// bear it looks for no models at all.
	const CQuality poorest =
		state.Settings.EllipsisMatchingQuality + graph.QualityCalculator.Parameters().AdditionalEllipsisPenalty;
	if (item.IsRequiredInText() && TemplateQualityOf(state, item.GetTemplate()) < poorest)
		return;
	// A model that has constituents is not among these any more.
	for (const auto& [model, gaps] : state.EllipsisModelBits) {
		if (mayRestoreWordOfItem(*model, gaps)) {
			// Several searches may come upon the same model, and it must be listed once only.
			AddOnce(state.ItemModels[&item], model);
			leave(*model, gaps);
		}
	}
}

template <TCoreSide Towards>
bool CWordSearch<Towards>::mayRestoreWordOfItem(const CGenericModel& model, const CDynamicBitSet& gaps) const
{
	// One compatible restoring item is enough, but all other conditions must hold. With gaps {2,
	// 9} and input {4}, a model that takes children on the left is reached through 9, as they may
	// fill the space from 4; without them it is not, since neither gap is in the input.
	const auto isCompatible = [&](const CItem* restoring) { return ItemsCompatible(state, item, *restoring); };
	return !model.IsImpossible() && std::ranges::any_of(model.EllipsisItems, isCompatible) &&
	       isWordOfItem(item, model) && (!item.HasEllipsedItemBefore() || model.LeftSideSlotsPresent) &&
	       (!item.HasEllipsedItemAfter() || model.RightSideSlotsPresent) &&
	       (model.LeftSideSlotsPresent ? gaps.FindLast() >= earliest : gaps.Intersects(input)) &&
	       (!item.NeedsPreviousConjunct() || MayFollowConjunct(model.GrammarValue)) &&
	       fitsItem(model, model.GrammarValue) && (!anchor || anchor->MayHaveInSlot(model));
}

template <TCoreSide Towards>
void CWordSearch<Towards>::confirmRestorableModels()
{
	const CModelList* const models = state.ItemModels.Find(&item);
	if (models == nullptr)
		return;
	for (const CGenericModel* const model : *models) {
		// Each model listed on the way forwards must still have its gaps here, as the pointer is
		// used without a test.
		const CDynamicBitSet& gaps = *state.EllipsisModelBits.Find(model);
		const bool isReached =
			isWholePhrase && model->RightSideSlotsPresent ? gaps.FindNext(0) <= earliest : gaps.Intersects(input);
		// Items without surface slots are let through here, because the test on models does not do
		// it for them.
		if (isReached && (!anchor || item.GetSurfaceSlots().empty() || anchor->MayHaveInSlot(*model))) {
			AddOnce(state.ItemFinalModels[&item], model);
			leave(*model, gaps);
		}
	}
}

template <TCoreSide Towards>
void CWordSearch<Towards>::leave(const CGenericModel& model, const CDynamicBitSet& gaps)
{
	// Only a whole phrase with children on the far side stretches beyond its gap; otherwise the
	// next item must begin right there.
	const int length = !isWholePhrase || !admitsChildren<Towards>(model) ? 0 : isForward ? reach - 1 : reach;
	for (const int gap : gaps) {
		if (input.Contains(gap))
			addStretch(gap, length);
	}
}

template <TCoreSide Towards>
void CWordSearch<Towards>::findRestorablePositions()
{
	// A gap can only be filled by a lexeme that is present, so a required lexeme that is absent
	// saves the whole scan.
	if (item.GetLexeme() != nullptr && !state.PresentObjects.contains(item.GetLexeme()))
		return;
	int entry = earliest;
	// The entry follows the last input position passed. With input {2, 8} and a distance of 3, a
	// whole phrase reaches gaps 2 to 4 and 8 to 10, and any other item only 2 and 8.
	for (int gap = earliest; gap < std::ssize(state.PositionGrammarValues); ++gap) {
		if (input.Contains(gap))
			entry = gap;
		const bool isReached = gap == entry || (isWholePhrase && gap < entry + maxDistance);
		if (isReached && CheckItemAtPosition(state, item, state.PositionGrammarValues[gap])) {
			addStretch(gap, item.HasRightPart() ? maxDistance - 1 : 0);
			state.ItemPositions[&item].Add(gap);
		}
	}
}

template <TCoreSide Towards>
void CWordSearch<Towards>::confirmRestorablePositions()
{
	const CDynamicBitSet* const gaps = state.ItemPositions.Find(&item);
	if (gaps == nullptr)
		return;
	// Their values have been checked on the way forwards.
	for (const int gap : *gaps) {
		if (input.Contains(gap) && !result.Contains(gap)) {
			addStretch(gap, item.HasLeftPart() ? maxDistance : 0);
			state.ItemFinalPositions[&item].Add(gap);
		}
	}
}

} // namespace

template <TCoreSide Towards>
void ProcessCore(CState& state, const CItem& item, CCycle cycle, CDynamicBitSet& positions)
{
	// An ellipted item takes up no position, so the set passes through it unchanged.
	if (positions.IsEmpty() || item.IsEllipted())
		return;
	// The positions are both input and output: where the item may be entered, then where it may be
	// left. For each item the call towards the right must precede the one towards the left, which
	// only confirms what the first has stored.
	if (!item.IsGroup())
		CWordSearch<Towards>(state, item, cycle, positions).Run();
	else if (Towards == TCoreSide::Right)
		findGapsOfGroup(state, item, positions);
	else
		confirmGapsOfGroup(state, item, cycle.IsPreparatory, positions);
}

// The template is defined in this source file, so both directions are instantiated here for
// callers in other files to link to.
template void ProcessCore<TCoreSide::Left>(CState&, const CItem&, CCycle, CDynamicBitSet&);
template void ProcessCore<TCoreSide::Right>(CState&, const CItem&, CCycle, CDynamicBitSet&);

} // namespace RoughEllipsis
