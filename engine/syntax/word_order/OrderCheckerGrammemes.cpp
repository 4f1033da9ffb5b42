/*
 * Carries the outcome of order matching back into the grammar values of a constituent and its
 * children. Filtering unites what every matching rule leaves and restricts each child to the
 * positions recorded for its entry. Assigning instead divides each side into segments, one
 * position per segment, picks the best-scoring rules and gives each child a single position. Both
 * need the entries collected first, and both start each rule from the same initial value. Overt
 * children that no entry covered get the default position.
 */
#include "syntax/word_order/OrderChecker.h"

#include "syntax/word_order/ReachedPositions.h"

// Places that follow each other and give the same order position. Only the first may be obligatory.
struct COrderChecker::CItemGroup {
	// Must not be empty, since the first item speaks for the group; GroupSideItems adds an item to
	// each group as soon as it opens it.
	CShortArray<const COrderItem*, 8> Items;

	TGrammeme Grammeme() const { return Items[0]->GetPositionGrammeme(); }
	bool IsObligatory() const { return Items[0]->IsObligatory(); }
};

// The best way to deal out the entries of a side among such groups.
struct COrderChecker::CSegmentation {
	CQuality Quality = ImpossibleQuality;
	CShortArray<TGrammeme, 10> Grammemes = {}; // by entry; may be undefined
};

namespace {

// The entries that one group takes, at the end of a chain that begins at position 0.
struct COrderSegment {
	static constexpr int None = -1;

	int Start = 0;
	int End = 0;
	int Previous = None;
	TGrammeme Grammeme = UndefinedGrammeme;
	CQuality Quality = {}; // of the chain
};

// Stores what narrow(value) leaves, also where it fails.
template <class TNarrow>
bool narrowValueByOrder(CPreciseConstituent& constituent, TNarrow narrow)
{
	CGrammarValueSet value = constituent.GrammarValue;
	const bool isAnyLeft = narrow(value);
	// Written back only when something changed, and before the answer is known to the caller, so a
	// failed narrowing leaves its remains in the constituent.
	if (value != constituent.GrammarValue)
		constituent.SetGrammarValue(value);
	return isAnyLeft;
}

void intersectValueWithOrder(CPreciseConstituent& constituent, const CGrammarValueSet& allowed)
{
	narrowValueByOrder(constituent, [&](CGrammarValueSet& value) { return value.Intersect(allowed), true; });
}

// Goes on after a failure.
template <class TNarrow>
bool narrowChildrenOfEntry(const CPreciseConstituent& parent, const COrderEntry& entry, CDynamicBitSet& covered,
                           TNarrow narrow)
{
	bool isAllWell = true;
	for (int child = entry.FirstChild; child <= entry.LastChild; ++child) {
		// The operator doesn't short-circuit, so after a failure the remaining children are still
		// narrowed and marked. Marked children are passed over when the default position is given
		// out.
		isAllWell &= narrowValueByOrder(parent.GetChild(child), narrow);
		covered.Add(child);
	}
	return isAllWell;
}

bool FilterByPositionConditions(CGrammarValueSet& value, const COrderSide& side)
{
	return std::ranges::all_of(side.Records,
	                           [&](const COrderPositionRecord& record) { return record.Conditions().Filter(value); });
}

bool FilterChildrenByRestrictions(const CPreciseConstituent& parent, const COrderSide& side)
{
	for (int k = 0; k < side.End(); ++k) {
		const auto restrict = [&](CGrammarValueSet& value) { return side.Records[k].Restrictions().Filter(value); };
		for (int child = side.Entries[k].FirstChild; child <= side.Entries[k].LastChild; ++child) {
			if (!narrowValueByOrder(parent.GetChild(child), restrict))
				return false;
		}
	}
	return true;
}

} // namespace

// ---- All that the rules allow

// A place that names no position is the default one.
TGrammeme COrderChecker::positionGrammemeOf(const COrderItem& item) const
{
	return item.GetPositionGrammeme() != UndefinedGrammeme
	           ? item.GetPositionGrammeme()
	           : CGrammarCategory::GetDefaultGrammemeOf(&item, &CMainHeader::OrderPositionCategory);
}

COrderChecker::CGrammemes COrderChecker::matchedGrammemesOf(const CPositionRecord& record) const
{
	CGrammemes grammemes;
	for (const CPositionRecord::CMatch& match : record.Matches()) {
		const TGrammeme grammeme = positionGrammemeOf(*match.Item);
		if (grammeme != UndefinedGrammeme)
			AddOnce(grammemes, grammeme);
	}
	return grammemes;
}

COrderChecker::CGrammemes COrderChecker::GetPositionGrammemes(int child) const
{
	for (const CSide* const side : {&left, &right}) {
		// Bounded by the records, not the entries: until they are prepared the answer is empty.
		// Children merged into one entry all get the same positions.
		for (std::size_t k = 0; k < side->Records.size(); ++k) {
			if (side->Entries[k].FirstChild <= child && child <= side->Entries[k].LastChild)
				return matchedGrammemesOf(side->Records[k]);
		}
	}
	return {};
}

bool COrderChecker::AssignDefaultPositionGrammeme(const CPreciseConstituent& constituent,
                                                  const CDynamicBitSet& covered) const
{
	const TGrammeme position =
		CGrammarCategory::GetDefaultGrammemeOf(&model.GetDictionary().Header(), &CMainHeader::OrderPositionCategory);
	if (position == UndefinedGrammeme)
		return true;
	const auto select = [&](CGrammarValueSet& value) { return value.SelectGrammeme(position); };
	bool isAllWell = true;
	for (int child = 0; child < constituent.ChildCount(); ++child) {
		if (!covered.Contains(child) && constituent.GetChild(child).IsOvert())
			isAllWell &= narrowValueByOrder(constituent.GetChild(child), select);
	}
	return isAllWell;
}

bool COrderChecker::RestrictEntryPositionGrammemes(const CPreciseConstituent& constituent) const
{
	const TGrammarCategory positions = model.GetDictionary().Header().OrderPositionCategory;
	CDynamicBitSet covered;
	bool isAllWell = true;
	for (const CSide* const side : {&left, &right}) {
		for (int k = 0; k < side->End(); ++k) {
			const CGrammemes grammemes = matchedGrammemesOf(side->Records[k]);
			isAllWell &= narrowChildrenOfEntry(constituent, side->Entries[k], covered, [&](CGrammarValueSet& value) {
				// When no recorded position fits, the category is cleared and that value is
				// stored, but the failure is still reported.
				if (value.RestrictCategoryToGrammemes(positions, grammemes))
					return true;
				value.ClearCategory(positions);
				return false;
			});
		}
	}
	// The call stands before the flag, so that uncovered children get their default even after a
	// failure.
	return AssignDefaultPositionGrammeme(constituent, covered) && isAllWell;
}

bool COrderChecker::FilterGrammarValues(CPreciseConstituent& constituent, TEmptyPlace emptyPlace)
{
	if (!HasOrderRules() || !CollectConstituentEntries(constituent, {}) || left.End() + right.End() == 0)
		return AssignDefaultPositionGrammeme(constituent);
	PreparePositionRecords();

	const CGrammarValueSet initial = CGrammarValueSet::Intersection(model.GrammarValue, constituent.GrammarValue);
	CGrammarValueSet allowed;
	visitRules(constituent.SyntacticFormsMask, [&](const CCommunicativeForm& rule, TOrderRuleMask) {
		// Each rule narrows this value by its own condition, so it must start afresh or one rule
		// would restrict the next. The results are united: if one rule leaves nominative and
		// another accusative, both stay allowed.
		grammarValue = initial;
		if (holds(rule.GetExpression()) && CGrammarValueExpression::Filter(rule.GetExpression(), grammarValue) &&
		    evaluateAndRecord(rule, emptyPlace).IsPossible())
			allowed.Unite(grammarValue);
	});

	// The children's positions are restricted first, even if no rule matched. The constituent's
	// own value is touched only after all these tests succeed.
	if (!RestrictEntryPositionGrammemes(constituent) || allowed.IsNull() ||
	    !FilterByPositionConditions(allowed, left) || !FilterByPositionConditions(allowed, right))
		return false;
	intersectValueWithOrder(constituent, allowed);
	return FilterChildrenByRestrictions(constituent, left) && FilterChildrenByRestrictions(constituent, right);
}

// ---- The best that they allow

CArray<COrderChecker::CItemGroup> COrderChecker::GroupSideItems(const CSideExpression& items) const
{
	CArray<CItemGroup> groups;
	for (const COrderItem* const item : items) {
		if (!holds(item->GetCondition()))
			continue;
		// An obligatory place opens a group even if the position stays the same, so that it comes
		// first in it. Optional A, optional A, obligatory A, optional B make three groups: the
		// first two, the obligatory one, and B.
		if (groups.empty() || item->IsObligatory() || item->GetPositionGrammeme() != groups.back().Grammeme())
			groups.emplace_back();
		groups.back().Items.push_back(item);
	}
	return groups;
}

bool COrderChecker::ApplyItemGroup(CSide& side, const CItemGroup& group, CReachedQualities& reached)
{
	return std::ranges::all_of(group.Items, [&](const COrderItem* item) {
		return ApplyItemQualities(side, *item, reached, TEmptyPlace::Refused, TAllowedSlots::Ignored);
	});
}

// Group by group, it keeps for each position the best chain of segments that ends there; of equal ones the first.
COrderChecker::CSegmentation COrderChecker::SegmentSide(CSide& side, const CCommunicativeForm& rule)
{
	using CChains = CShortArray<int, 10>; // by position: the last segment
	const int end = side.End();
	CShortArray<COrderSegment, 16> segments;
	// The root: an empty segment at index 0 with no cost, from which every chain starts. Segments
	// refer to each other by index, which stays valid as the list grows, and replaced ones simply
	// remain unused.
	segments.push_back({});
	CChains best;
	best.resize(end + 1, COrderSegment::None);
	best[0] = 0;

	const CArray<CItemGroup> groups = GroupSideItems(rule.GetSideExpression(side.Side));
	for (const CItemGroup& group : groups) {
		CChains next;
		next.resize(end + 1, COrderSegment::None);
		const auto offer = [&](int start, int position, CQuality cost) {
			const CQuality quality = segments[best[start]].Quality + cost;
			if (next[position] != COrderSegment::None && segments[next[position]].Quality >= quality)
				return;
			// A group that takes no entry adds no segment and hands the old chain on, so the last
			// segment still tells which position the preceding entry got.
			if (position > start)
				segments.push_back({start, position, best[start], group.Grammeme(), quality});
			next[position] = position > start ? segments.size() - 1 : best[start];
		};
		const auto canBeginAt = [&](int start) {
			// A bound entry must keep the position of the entry before it. If entry 1 is bound and
			// A took entry 0, a later group can begin at 1 only if it gives A too. At position 0
			// there is nothing to agree with.
			return start < end &&
			       (start == 0 || !side.Entries[start].IsBound || segments[best[start]].Grammeme == group.Grammeme());
		};

		for (int start = 0; start <= end; ++start) {
			if (best[start] == COrderSegment::None)
				continue;
			if (!canBeginAt(start)) {
				// An optional group may take nothing here, so the chain passes through unchanged.
				// An obligatory one ends it, which also happens when no entries are left.
				if (!group.IsObligatory())
					offer(start, start, CQuality());
			} else if (auto reached = StartAtPosition<CReachedQualities>(start, end);
			           ApplyItemGroup(side, group, reached)) {
				// The last group has to finish the side, so its shorter segments aren't offered:
				// with three entries and a start of 1, only position 3 counts.
				for (int position = &group == &groups.back() ? end : start; position <= end; ++position) {
					if (reached.Has(position))
						offer(start, position, reached.At(position));
				}
			}
		}
		best = std::move(next);
	}
	if (best[end] == COrderSegment::None)
		return {};

	CSegmentation segmentation = {segments[best[end]].Quality};
	segmentation.Grammemes.resize(end);
	// Walks back from the last segment to the root, whose empty range fills nothing. With entry 0
	// taken by A and entry 1 by B, the segment from 1 to 2 writes B first, then the one from 0 to
	// 1 writes A.
	for (int link = best[end]; link != COrderSegment::None; link = segments[link].Previous) {
		for (int entry = segments[link].Start; entry < segments[link].End; ++entry)
			segmentation.Grammemes[entry] = segments[link].Grammeme;
	}
	return segmentation;
}

bool COrderChecker::ApplySegmentGrammemes(const CPreciseConstituent& constituent, const CSegmentation& leftSegments,
                                          const CSegmentation& rightSegments) const
{
	CDynamicBitSet covered;
	bool isAllWell = true;
	for (const auto& [side, segmentation] : {std::pair(&left, &leftSegments), std::pair(&right, &rightSegments)}) {
		for (int k = 0; k < segmentation->Grammemes.size(); ++k) {
			const TGrammeme position = segmentation->Grammemes[k];
			const auto select = [&](CGrammarValueSet& value) { return value.SelectGrammeme(position); };
			// Entries without a named position stay uncovered, so their overt children receive the
			// default below.
			if (position != UndefinedGrammeme)
				isAllWell &= narrowChildrenOfEntry(constituent, side->Entries[k], covered, select);
		}
	}
	return AssignDefaultPositionGrammeme(constituent, covered) && isAllWell;
}

CQuality COrderChecker::AssignPositionGrammemes(CPreciseConstituent& constituent, CNonTreeLinkSpan links,
                                                TOrderRuleMask& held)
{
	// Copied before held is cleared, as both may be the same mask, and used again in the second
	// pass over the rules.
	const TOrderRuleMask admissible = constituent.SyntacticFormsMask;
	held = 0;
	if (!HasOrderRules() || !CollectConstituentEntries(constituent, links))
		return AssignDefaultPositionGrammeme(constituent) ? CQuality() : FailureQuality;

	struct CWinners {
		CQuality Score = ImpossibleQuality;
		CQuality Order = ImpossibleQuality; // without what the narrower value costs
		CGrammarValueSet Value = {};
		CSegmentation Left = {}; // of the first of them
		CSegmentation Right = {};
	} best;
	const CGrammarValueSet initial = CGrammarValueSet::Intersection(model.GrammarValue, constituent.GrammarValue);
	visitRules(admissible, [&](const CCommunicativeForm& rule, TOrderRuleMask) {
		grammarValue = initial;
		if (!holds(rule.GetExpression()) || !CGrammarValueExpression::Filter(rule.GetExpression(), grammarValue))
			return;
		CSegmentation onLeft = SegmentSide(left, rule);
		// The right side is left at its impossible default when the left fails, so the next test
		// covers both.
		CSegmentation onRight = onLeft.Quality.IsPossible() ? SegmentSide(right, rule) : CSegmentation();
		if (!onRight.Quality.IsPossible())
			return;
		const CQuality order = onLeft.Quality + onRight.Quality + qualityOf(rule);
		const CQuality score = order + model.CalculateGrammarValueLoss(grammarValue);
		// Rules compete by order plus value loss. An order of -1 with a loss of -4 ties with -3
		// and -2 at -5: the values are united, the better order of -1 is kept, and the segments
		// stay those of the first winner.
		if (score > best.Score) {
			best = {score, order, grammarValue, std::move(onLeft), std::move(onRight)};
		} else if (score == best.Score && score.IsPossible()) {
			best.Value.Unite(grammarValue);
			best.Order = std::max(best.Order, order);
		}
	});
	if (best.Value.IsNull())
		return AssignDefaultPositionGrammeme(constituent) ? ImpossibleQuality : FailureQuality;
	// The children come first; if one can't take its position, the parent's value isn't narrowed
	// and held stays zero.
	if (!ApplySegmentGrammemes(constituent, best.Left, best.Right))
		return FailureQuality;

	intersectValueWithOrder(constituent, best.Value);
	CQuality bestRule = ImpossibleQuality;
	visitRules(admissible, [&](const CCommunicativeForm& rule, TOrderRuleMask bit) {
		// Tested on the value as finally stored, and by condition alone: a rule that didn't win is
		// also reported if the united value satisfies it.
		if (CGrammarValueExpression::IsSatisfied(rule.GetExpression(), constituent.GrammarValue)) {
			held |= bit;
			bestRule = std::max(bestRule, qualityOf(rule));
		}
	});
	// The value loss helped to choose the winners but isn't charged here. An order of -3, rule
	// quality included, against a best held rule of -1 gives -2.
	return best.Order - bestRule;
}
