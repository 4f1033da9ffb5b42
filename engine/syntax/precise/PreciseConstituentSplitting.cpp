// Semantic analysis parts a constituent whose fillers mix readings that must not share a node, and joins those that
// have become alike. All these constituents have lists of their own.

#include "syntax/precise/PreciseConstituent.h"

#include "dictionary/words/SemanticSlot.h"
#include "syntax/precise/FillerListBuilder.h"

namespace {

// Counted from the size that the list had at the start: with startCount 10, splitting stops once
// the list holds 211 entries.
constexpr int MaxPartsBySlotForm = 200;

// A copy that takes away those fillers of some slots for which moves(link) is true.
template <class TMoves>
CPreciseConstituent& splitOffFillers(CPreciseConstituent& source, std::span<const int> slots, TMoves moves)
{
	CPreciseConstituent& part = *CPreciseConstituent::ConstructCopy(source, CPreciseConstituent::TFillerLists::Shared);
	for (int slot = 0; slot < source.ChildCount(); ++slot) {
		if (std::ranges::find(slots, slot) == slots.end()) {
			// Slots outside the split keep all their fillers in both constituents, so they need
			// separate lists: a later change to one must not reach the other.
			source.DuplicateFillerVariants(part, slot);
			continue;
		}
		// Links are moved, not copied, so each ends up in exactly one of the two lists. A list
		// that gets no links ends up null, which callers must rule out or check.
		CFillerListBuilder moved, staying;
		for (CPreciseFillerLink& link : source.Children[slot].Fillers())
			(moves(link) ? moved : staying).Append(link);
		part.Children[slot].FillerVariants = moved.Finish();
		source.Children[slot].FillerVariants = staying.Finish();
	}
	// Either constituent may have a new head in the split slots, so marks made for the old heads
	// no longer hold.
	source.AreSlotVariantsPrepared = part.AreSlotVariantsPrepared = false;
	return part;
}

auto fillerHasFirstClass(const CSemanticClass* first)
{
	// Classes are compared by address, that is, as the same record and not as equal contents.
	return [first](const CPreciseFillerLink& link) { return &link.Child->GetFirstLexicalClass() == first; };
}

// Those that some filler of each slot has, in the order of the first slot.
CShortArray<const CSemanticClass*, 8> findCommonFirstClasses(const CPreciseConstituent& parent,
                                                             std::span<const int> slots)
{
	CShortArray<const CSemanticClass*, 8> common;
	// The list of slots must not be empty. If the first slot has first classes a, b, c and the
	// second has c, a, the result is a, c.
	for (const CPreciseFillerLink& link : parent.Children[slots.front()].Fillers()) {
		const CSemanticClass* const first = &link.Child->GetFirstLexicalClass();
		const auto hasIt = [&](int slot) {
			return std::ranges::any_of(parent.Children[slot].Fillers(), fillerHasFirstClass(first));
		};
		if (std::ranges::find(common, first) == common.end() && std::ranges::all_of(slots.subspan(1), hasIt))
			common.push_back(first);
	}
	return common;
}

bool isTransitFiller(const CPreciseFillerLink& link)
{
	return link.SemanticSlot != nullptr && link.SemanticSlot->IsTransit();
}

// Whether the choice of a filler may change what the forms of the model are worth.
bool mayFillersNeedDifferentForms(const CPreciseConstituent& parent, int slot)
{
	const CPreciseChildSlot& filled = parent.Children[slot];
	// A slot joined by a conjunction to the one before it is passed over, so a chain is judged by
	// its first conjunct. A single filler leaves nothing to choose.
	if ((slot > 0 && parent.Children[slot - 1].HasConjunctionWithNext()) || filled.Head().Next == nullptr ||
	    filled.Head().SemanticSlot == nullptr)
		return false;
	const CGenericParadigmLevel* const level = parent.PreciseModel->FindLevel(filled.GetSlot().GetCategory());
	return level != nullptr && level->HasQuality;
}

// Forms are told apart by what they cost: equally good ones may share a node.
std::optional<CQuality> findFormLossOfFiller(const CPreciseConstituent& parent, int slot,
                                             const CPreciseFillerLink& link)
{
	// An empty result differs from any loss, even a zero one, so a filler without a semantic slot
	// gets parted from a head that has one.
	if (link.SemanticSlot == nullptr)
		return {};
	return parent.PreciseModel->CalculateSemanticSlotLoss(parent.LexicalClasses, parent.GrammarValue,
	                                                      *parent.Children[slot].SurfaceSlot, *link.SemanticSlot,
	                                                      link.Child->GrammarValue, link.Child->GetFirstLexicalClass());
}

} // namespace

void CPreciseConstituent::SplitByFillerClassRecord(std::span<const int> slots, CPreciseConstituents& parts)
{
	if (slots.empty()) {
		parts.push_back(this);
		return;
	}
	const auto common = findCommonFirstClasses(*this, slots);
	// With no class shared by all the slots, no part could fill them consistently, and not even
	// this constituent is added.
	if (common.empty())
		return;
	parts.push_back(this);
	// Each part takes the fillers of its class from all the slots at once. Since a common class
	// occurs in every slot, no part is left with an empty one.
	for (const CSemanticClass* const other : common | std::views::drop(1))
		parts.push_back(&splitOffFillers(*this, slots, fillerHasFirstClass(other)));
	// This comes last because it discards what is left over: earlier, it would destroy the fillers
	// that the other parts are to take. Fillers whose first class isn't common vanish here.
	for (const int slot : slots)
		FilterSlotFillers(slot, fillerHasFirstClass(common[0]));
}

bool CPreciseConstituent::NeedsSemanticSlotSplit(int slot) const
{
	const CPreciseFillerRange fillers = Children[slot].Fillers();
	if (!Children[slot].GetSlot().IsInner() || std::ranges::none_of(fillers, isTransitFiller))
		return false;
	CDynamicBitSet classes;
	for (const CPreciseFillerLink& link : fillers) {
		// A mix of transit and other fillers, or of children from different generic models, needs
		// a split whatever the classes are.
		if (!isTransitFiller(link) || &link.Child->GetGenericModel() != &GetChild(slot).GetGenericModel())
			return true;
		classes.Unite(link.Child->LexicalClasses);
	}
	// Two fillers that both have just class 3 give one class and may stay together; classes 3 and
	// 7 give two and call for a split.
	return classes.Count() > 1;
}

void CPreciseConstituent::SplitOffTransferSemanticSlots(int slot, CPreciseConstituents& parts)
{
	Verify(Children[slot].GetSlot().IsInner(), "a slot is split by classes that it doesn't pass on");
	if (std::ranges::none_of(Children[slot].Fillers(), isTransitFiller)) {
		parts.push_back(this);
		return;
	}
	CPreciseConstituent& transit = splitOffFillers(*this, {&slot, 1}, isTransitFiller);
	bool isHeadChanged = false;
	// When all fillers were transit, this constituent has lost its whole list and must not be used
	// further. The caller has to go on with the parts, not with the object it called.
	if (Children[slot].FillerVariants != nullptr) {
		parts.push_back(this);
		FilterConflictingSemanticSlots(TFillerLists::Duplicated, slot, isHeadChanged);
	}
	// Each side now has fewer semantic slots in this slot, which may leave fillers elsewhere
	// without a partner. The lists are already separate, so no links need copying.
	transit.FilterConflictingSemanticSlots(TFillerLists::Duplicated, slot, isHeadChanged);
	transit.SplitByFillerClassRecord({&slot, 1}, parts);
}

void CPreciseConstituent::SplitBySlotForm(int firstSlot, int startCount, CPreciseConstituents& parts)
{
	for (int slot = firstSlot; slot < ChildCount(); ++slot) {
		if (!mayFillersNeedDifferentForms(*this, slot))
			continue;
		if (std::ssize(parts) > startCount + MaxPartsBySlotForm)
			return;
		// The head has a semantic slot, as checked above, so its loss is always known. Fillers
		// with the same loss stay here, the others leave together.
		const std::optional<CQuality> ofHead = findFormLossOfFiller(*this, slot, Children[slot].Head());
		const auto needsOtherForm = [&](const CPreciseFillerLink& link) {
			return findFormLossOfFiller(*this, slot, link) != ofHead;
		};
		// The part starts again from the same slot, since its fillers may still differ among
		// themselves. With losses 0, 1, 0, 2 this constituent keeps both zeros, and the part with
		// 1 and 2 splits once more. Each part lacks at least the head, so the recursion ends.
		if (std::ranges::any_of(CPreciseFillerRange(Children[slot].Head().Next), needsOtherForm))
			splitOffFillers(*this, {&slot, 1}, needsOtherForm).SplitBySlotForm(slot, startCount, parts);
	}
	parts.push_back(this);
}

// --- Merging

// The links forget their semantic slots. A replaced child leaves its difference in the link, which keeps its rank.
static void prepareFillersForMerge(CPreciseChildSlot& slot, CQuality shift,
                                   const CIdentityMap<CPreciseConstituent*>& replacements)
{
	// Looked up once, before the loop replaces the head's child; all the links of the slot then
	// get the same replacement.
	CPreciseConstituent* const* const replacement = replacements.Find(slot.Child().OriginalConstituent);
	for (CPreciseFillerLink& link : slot.Fillers()) {
		const CQuality before = link.Child->BestSubtreeQuality;
		if (replacement != nullptr)
			link.Child = *replacement;
		link.SemanticSlot = nullptr;
		// If the old child was worth -3 and the new one is worth -5, the link gains 2 and the sum
		// is unchanged. A shift of -1 would make the gain 1.
		link.LinkQuality.Add(TLinkComponent::SurfaceSlot, before + shift - link.Child->BestSubtreeQuality);
	}
}

void CPreciseConstituent::MergeFrom(CPreciseConstituent& other, CQuality margin,
                                    const CIdentityMap<CPreciseConstituent*>& replacements)
{
	Verify(other.PreciseModel == PreciseModel && other.ChildCount() == ChildCount(),
	       "constituents of different models or slots are merged");
	// Merged with itself, a constituent drops the semantic slots of its own links and folds those
	// that became alike. Links of another constituent arrive without semantic slots, so they can
	// fold only into own links that have none either.
	const bool isItself = &other == this;
	AreSlotVariantsPrepared = other.AreSlotVariantsPrepared = false;
	for (int slot = 0; slot < ChildCount(); ++slot) {
		CPreciseChildSlot& merged = other.Children[slot];
		// Limits how far the other's head may surpass the child here. With margin 1, a head key of
		// -2 and a child worth -5, the lead is 3 and the shift is -2, which brings the key down to
		// -4, one above the child. It must be read before the links are changed.
		const CQuality lead = std::max(merged.Head().GetRankingKey() - GetChild(slot).BestSubtreeQuality, CQuality());
		prepareFillersForMerge(merged, isItself ? CQuality() : std::min(margin - lead, CQuality()), replacements);
		MergeFillerVariants(slot, merged.Head());
	}
	if (!isItself) {
		LexicalClasses.Unite(other.LexicalClasses);
		GrammarValue.Unite(other.GrammarValue);
	}
}

void CPreciseConstituent::MergeFillerVariants(int slot, CPreciseFillerLink& fillers)
{
	AreSlotVariantsPrepared = false;
	const bool isOwn = &fillers == Children[slot].FillerVariants;
	// The slot's own list is cut after its head and the rest is added again link by link, which
	// removes duplicates inside one list.
	CPreciseFillerLink* next = isOwn ? std::exchange(fillers.Next, nullptr) : &fillers;
	while (next != nullptr) {
		// The step forward is taken first, because an own link gets its Next cleared when it is
		// appended.
		CPreciseFillerLink& added = *std::exchange(next, next->Next);
		CPreciseFillerLink** place = &Children[slot].FillerVariants;
		while (*place != nullptr && ((*place)->Child != added.Child || (*place)->SemanticSlot != added.SemanticSlot))
			place = &(*place)->Next;

		// Foreign links are copied, so the other constituent keeps its list. Of two alike, the
		// better quality stays: A with -1, B with -2 and A with 0 give A with 0, then B. New links
		// go to the end, so the list isn't sorted by rank afterwards.
		if (*place == nullptr) {
			*place = isOwn ? &added : added.Copy();
			(*place)->Next = nullptr;
		} else if ((*place)->LinkQuality.Total() < added.LinkQuality.Total()) {
			(*place)->LinkQuality = added.LinkQuality;
		}
	}
}
