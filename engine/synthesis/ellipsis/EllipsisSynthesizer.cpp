/*
 * Tries the ellipsis templates of a dictionary on a semantic structure and passes on what they
 * match to be left out. Synthesize lays the tree out once as arcs in a graph, and the templates
 * then run over it one after another, those of the highest level first. A forward pass stores a
 * record where a node fits an item; a backward pass confirms records and looks for their
 * antecedents. ApplyMatches is reached only when both passes come through, and the records are
 * cleared for the next template.
 */
#include "synthesis/ellipsis/EllipsisSynthesizer.h"

#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/LinkEditing.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

using CConjunctionLink = CSemanticStructureConjunctionLink;

const CConjunctionLink* findLinkFrom(const CSemanticStructure& structure, const CConstituent& head)
{
	return LinkEditing::FindLink(structure.ConjunctionLinks, &CConjunctionLink::Head, &head);
}

const CConjunctionLink* findLinkTo(const CSemanticStructure& structure, const CConstituent& conjunct)
{
	return LinkEditing::FindLink(structure.ConjunctionLinks, &CConjunctionLink::Conjunct, &conjunct);
}

// What it is comes from its partner.
bool takesClassFromPartner(const CEllipsisTemplateItem& item)
{
	return item.GetPartner() != nullptr && item.IsClassReplicating();
}

} // namespace

CEllipsisSynthesizer::CEllipsisSynthesizer(CSemanticStructure& structure, const CConstituentSet& excluded,
                                           const CQualityCalculator& calculator)
	: structure(structure), excluded(excluded), calculator(calculator)
{
}

// Defaulted here because the records own their models through unique_ptr, and deleting those needs
// the complete CSynthesisModel, which the header only declares.
CEllipsisSynthesizer::~CEllipsisSynthesizer() = default;

void CEllipsisSynthesizer::Synthesize()
{
	graph.FreeNodesAndArcs();
	AddConstituentArcs(0, *structure.Root);

	CArray<const CEllipsisTemplate*> templates;
	for (const CEllipsisTemplate* const known : structure.Root->GetDictionary().EllipsisTemplates()) {
		if (known->ShouldUseInSynthesis() && !known->GetItems().IsEmpty())
			templates.push_back(known);
	}
	// Higher level first, then higher quality: (2, -5) comes before (1, 0). Equal pairs keep the
	// order of the dictionary.
	std::ranges::stable_sort(templates, std::greater(), [this](const CEllipsisTemplate* ellipsis) {
		return std::pair(ellipsis->GetLevel(), calculator.ObjectQualities().GetEllipsisTemplateQuality(*ellipsis));
	});
	for (const CEllipsisTemplate* const ellipsis : templates)
		ApplyTemplate(*ellipsis);
}

// A leaf takes one position, any other node those of its children. Answers the next free one.
int CEllipsisSynthesizer::AddConstituentArcs(int position, CConstituent& node)
{
	// A skipped subtree takes no position, so its neighbours become adjacent and no item can match
	// inside it. A parent whose children are all skipped counts as a leaf.
	if (excluded.contains(&node) || node.IsSubtreeTriviallyModelled())
		return position;
	// With two left leaves and a right one from position 3, the children take 3-4, 4-5 and 5-6,
	// both core ends are 5 and the node spans 3-6. A leaf at 3 has its core from 3 to 4.
	int end = position, coreBegin = position, coreEnd = position;
	for (const CConstituentChild& entry : node.Children) {
		end = AddConstituentArcs(end, *entry.Child);
		if (!entry.IsRight)
			coreEnd = end;
		if (entry.IsLeft)
			coreBegin = end;
	}
	if (end == position)
		coreEnd = end = position + 1;
	graph.SetEnd(std::max(end, graph.GetEnd()));
	auto arc = std::make_unique<CConstituentArc>(CConstituentArc{{}, &node, position, end, coreBegin, coreEnd});
	graph.AddArc(arc.get());
	arc.release();
	return end;
}

bool CEllipsisSynthesizer::ApplyTemplate(const CEllipsisTemplate& ellipsis)
{
	records.clear();
	const CObjectList<CItem>& items = ellipsis.GetItems();
	for (const TDirection direction : {TDirection::Forward, TDirection::Backward}) {
		CPositions positions = CPositions::Full(graph.GetEnd() + 1);
		for (int i = 0; i < items.Count(); ++i) {
			const CItem& item = *items[direction == TDirection::Forward ? i : items.Count() - 1 - i];
			if (!step(direction, item, TSide::Any, nullptr, positions))
				return false;
		}
	}
	ApplyMatches();
	return true;
}

// ==== Steps

bool CEllipsisSynthesizer::step(TDirection direction, const CItem& item, TSide side, const CConstituentArc* parent,
                                CPositions& positions)
{
	return direction == TDirection::Forward ? StepForward(item, side, parent, positions)
	                                        : StepBackward(item, side, parent, positions);
}

// The arc and side types are private to the class, so this free function takes them as auto. Given
// a parent, only its direct children fit: a left one must end by the start of the core, a right
// one begin no earlier than its end.
static bool fitsSide(const auto& arc, const auto* parent, auto side)
{
	using TSide = decltype(side);
	return parent == nullptr ||
	       (arc.Constituent->Parent == parent->Constituent && (side != TSide::Left || arc.End <= parent->CoreBegin) &&
	        (side != TSide::Right || arc.Begin >= parent->CoreEnd));
}

// Behind a conjunct the item may match again, but only the next one.
bool CEllipsisSynthesizer::StepForward(const CItem& item, TSide side, const CConstituentArc* parent,
                                       CPositions& positions)
{
	CPositions ends;
	CHashMap<int, const CConstituent*> expectedConjuncts;
	// The set grows while the loop runs. An arc is at least one position long, so what is added
	// lies ahead, and the loop relies on coming to it.
	for (const int position : positions) {
		const auto expectation = expectedConjuncts.find(position);
		const CConstituent* const expected = expectation != expectedConjuncts.end() ? expectation->second : nullptr;
		for (const CConstituentArc* const arc : graph.GetOutgoing(position)) {
			if (!fitsSide(*arc, parent, side) || (expected != nullptr && expected != arc->Constituent) ||
			    !MatchItem(item, *arc))
				continue;
			ends.Add(arc->End);
			if (item.IsRepeatable()) {
				positions.Add(arc->End);
				expectedConjuncts.erase(arc->End);
			}
			// If the end was already open, any node may follow there and no conjunct is demanded.
			// Otherwise it opens for the linked conjunct alone.
			if (const CConjunctionLink* const link = findLinkFrom(structure, *arc->Constituent);
			    link != nullptr && !positions.Contains(arc->End)) {
				positions.Add(arc->End);
				expectedConjuncts[arc->End] = link->Conjunct;
			}
		}
	}
	// An obligatory item must have consumed an arc, so the starts are dropped. An optional one may
	// be passed over, so they stay beside the ends.
	if (item.IsObligatory())
		positions = std::move(ends);
	else
		positions.Unite(ends);
	return !positions.IsEmpty();
}

// Does not test words or values again: only arcs with a record from the forward pass count, and
// ConfirmMatch decides on those.
bool CEllipsisSynthesizer::StepBackward(const CItem& item, TSide side, const CConstituentArc* parent,
                                        CPositions& positions)
{
	CPositions begins;
	for (int position = graph.GetEnd(); position > graph.GetBegin(); --position) {
		if (!positions.Contains(position))
			continue;
		for (const CConstituentArc* const arc : graph.GetIncoming(position)) {
			if (!fitsSide(*arc, parent, side))
				continue;
			if (CEllipsisMatchRecord* const record = FindMatchRecord(item, *arc->Constituent))
				ConfirmMatch(*record, *arc, begins);
		}
	}
	if (item.IsObligatory())
		positions = begins;
	else
		positions.Unite(begins);
	// Repetition goes on from the begins just found. Each round moves to the left, so the
	// recursion ends, and a round that finds nothing takes no earlier position away.
	if (item.IsRepeatable() && !begins.IsEmpty()) {
		StepBackward(item, side, parent, begins);
		positions.Unite(begins);
	}
	return !positions.IsEmpty();
}

// Whether the children of a node match the members of its item, from one end to the other. Where an ellipted member has
// been found the others step over it.
bool CEllipsisSynthesizer::matchMembers(TDirection direction, const CItem& item, const CConstituentArc& arc)
{
	const CObjectList<CItem>& members = item.GetMembers();
	if (members.IsEmpty())
		return true;
	CPositions span, ellipted;
	for (const CItem* const member : members) {
		if (!member->IsEllipted())
			continue;
		// An ellipted member may stand anywhere in the arc, so its search starts from every
		// position and ignores sides. Going forward the set then holds where it ends, going
		// backward where it begins.
		for (int position = arc.Begin; position <= arc.End; ++position)
			span.Add(position);
		if (!step(direction, *member, TSide::Any, &arc, span))
			return false;
		ellipted.Unite(span);
	}

	const bool isForward = direction == TDirection::Forward;
	const int coreFront = isForward ? arc.CoreBegin : arc.CoreEnd;
	const int coreBack = isForward ? arc.CoreEnd : arc.CoreBegin;
	// The number of members left of the core; a negative one ties the core to no place. With three
	// members and centre 1, member 0 must be a left child, members 1 and 2 right ones.
	const int centre = item.GetCentre();
	CPositions positions;
	positions.Add(isForward ? arc.Begin : arc.End);
	// An ellipted leaf at 4-5 leaves 5 in the set going forward, so a match standing at 4 may also
	// go on from 5. Reading from a copy limits each call to one such step.
	const auto skipEllipted = [&] {
		const int shift = isForward ? 1 : -1;
		const CPositions before = positions;
		for (const int position : before) {
			if (ellipted.Contains(position + shift))
				positions.Add(position + shift);
		}
	};
	// At the centre the match must stand at the near edge of the core, and goes on from the far
	// edge alone. Without a centre the jump is an extra possibility at any index.
	const auto passCore = [&](int index) {
		if (centre >= 0 && index != centre)
			return true;
		const bool isAtCore = positions.Contains(coreFront);
		if (centre >= 0)
			positions.Clear();
		if (isAtCore)
			positions.Add(coreBack);
		return isAtCore || centre < 0;
	};
	const auto stepOver = [&](int index) {
		if (index == members.Count() || members[index]->IsEllipted())
			return true;
		const TSide side = centre < 0 ? TSide::Any : index < centre ? TSide::Left : TSide::Right;
		return step(direction, *members[index], side, &arc, positions);
	};
	// One round more than there are members, so that a core behind the last one gets its turn.
	// Going backward, the member at an index is met before the core in front of it, hence the
	// swapped order.
	for (int i = 0; i <= members.Count(); ++i) {
		const int index = isForward ? i : members.Count() - i;
		if (!isForward && !stepOver(index))
			return false;
		skipEllipted();
		if (!passCore(index) || (isForward && !stepOver(index)))
			return false;
	}
	skipEllipted();
	return positions.Contains(isForward ? arc.End : arc.Begin);
}

// ==== Single matches

bool CEllipsisSynthesizer::MatchItem(const CItem& item, const CConstituentArc& arc)
{
	CConstituent& node = *arc.Constituent;
	CGrammarValueSet value = node.GrammarValue;
	CEllipsisMatchRecord record = {&item, &node};
	// The order matters: checkWords may widen the copied value before the filter narrows it.
	// Members come last, and those already recorded stay even if this node fails, so a record
	// alone does not prove a match.
	if (!checkPlace(item, node) || !checkWords(item, node, value) || !item.FilterGrammarValue(value) ||
	    (item.HasOmittedCore() && !makeEllipsisModel(record, value)) || !matchMembers(TDirection::Forward, item, arc))
		return false;
	records.Add(&item, std::move(record));
	return true;
}

bool CEllipsisSynthesizer::checkPlace(const CItem& item, const CConstituent& node) const
{
	if (item.HasOmittedCore() && node.Model->EllipsisTemplateItem != nullptr)
		return false;
	const std::span<const std::uint16_t> slots = item.GetSurfaceSlots();
	const std::uint16_t slot = node.GetSurfaceSlotInParent();
	return (slots.empty() || std::ranges::binary_search(slots, slot)) &&
	       (!item.NeedsPreviousConjunct() || findLinkTo(structure, node) != nullptr) &&
	       (!item.NeedsNextConjunct() || findLinkFrom(structure, node) != nullptr);
}

bool CEllipsisSynthesizer::checkWords(const CItem& item, const CConstituent& node, CGrammarValueSet& value)
{
	using enum TGrammarCategoryKind;
	const CSynthesisModel& model = *node.Model;
	// Such an item's lexeme and classes are not compared with the node's. If it names a lexeme,
	// the categories bound to the word are opened instead, so that the node's own do not decide
	// the filter.
	if (takesClassFromPartner(item)) {
		if (item.GetLexeme() != nullptr)
			value.SetCategoriesOfKindsFull({Morphological, ClassifyingForLexeme});
	} else {
		CArray<const CLexeme*> lexemes;
		model.GetAllowedLexemes(lexemes);
		if (item.GetLexeme() != nullptr && std::ranges::find(lexemes, item.GetLexeme()) == lexemes.end())
			return false;
		if (!item.GetClasses().empty() && !model.LexicalClass->IsInClassList(item.GetClasses()))
			return false;
	}
	if (item.IsEllipted()) {
		if (model.IsProform())
			return false;
		value.SetCategoryFull(CMainHeader::Of(&item).PresenceCategory);
	}
	return true;
}

bool CEllipsisSynthesizer::makeEllipsisModel(CEllipsisMatchRecord& record, CGrammarValueSet& value)
{
	// The non-elliptic reading is taken out before the model is made. A negative bit means the
	// table lacks that grammeme, so there is nothing to exclude.
	const TGrammeme notElliptic = CGrammarCategory::GetDefaultGrammemeOf(record.Item, &CMainHeader::EllipsisCategory);
	if (value.GetCategoryTable().GetBit(notElliptic) >= 0 && !value.ExcludeGrammeme(notElliptic))
		return false;
	record.EllipsisModel = record.Constituent->Model->CloneForEllipsisItem(*record.Item);
	return record.EllipsisModel != nullptr && record.EllipsisModel->RestrictGrammarValue(value);
}

bool CEllipsisSynthesizer::ConfirmMatch(CEllipsisMatchRecord& record, const CConstituentArc& arc, CPositions& positions)
{
	if (!matchMembers(TDirection::Backward, *record.Item, arc) || !FindAntecedent(record))
		return false;
	record.IsConfirmed = true;
	positions.Add(arc.Begin);
	const CConjunctionLink* const link = findLinkTo(structure, *arc.Constituent);
	if (link == nullptr)
		return true;
	// StepForward let a conjunct follow its head under one item, so the way back goes from
	// conjunct to head, up to the first of the chain. A head that fails does not undo its
	// conjunct.
	const auto& before = graph.GetIncoming(arc.Begin);
	const auto head = std::ranges::find(before, link->Head, &CConstituentArc::Constituent);
	if (head != before.end()) {
		if (CEllipsisMatchRecord* const ofHead = FindMatchRecord(*record.Item, *link->Head))
			ConfirmMatch(*ofHead, **head, positions);
	}
	return true;
}

auto CEllipsisSynthesizer::FindMatchRecord(const CItem& item, const CConstituent& node) -> CEllipsisMatchRecord*
{
	for (CEllipsisMatchRecord& record : records.ValuesOf(&item)) {
		if (record.Constituent == &node)
			return &record;
	}
	return nullptr;
}
