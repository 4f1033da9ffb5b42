// What only a whole chain can tell: where the first parts of double conjunctions stand, and whether all its rules hold
// together. A segment is a stretch of links that all have a rule.

#include "syntax/coordination/ConjunctionLinksGenerator.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/coordination/ConjunctionPair.h"

namespace {

using CChainModels = std::span<CConjunctionLinkModel>;

bool isDoubleConjunction(const CConjunctionLinkModel& model) { return model.Rule != nullptr && model.Rule->IsDouble(); }

// Gives each double conjunction of a short chain its first part, as near as can be. Links of one rule inside its reach
// share that part; those of other rules have theirs further in.
class CLeftBracketSearch {
public:
	static constexpr int MaxLinkCount = 7;

	CLeftBracketSearch(CChainModels models, std::span<const CGrammarValueSet> values) : models(models), values(values)
	{
	}

	bool Run()
	{
		CCandidates candidates = {};
		for (int link = 0; link < std::ssize(models); ++link) {
			if (isDoubleConjunction(models[link]))
				candidates[link] = findCandidates(link);
		}
		return SearchLeftBrackets(candidates, static_cast<int>(models.size()) - 1);
	}

private:
	static constexpr int MaxStepCount = 50;
	// For each link, a bit for every conjunct before which its first part may stand.
	using CCandidates = std::array<unsigned, MaxLinkCount>;

	const CChainModels models;
	const std::span<const CGrammarValueSet> values;
	int stepCount = 0;

	unsigned findCandidates(int link) const
	{
		const CConjunctionRule* const rule = models[link].Rule;
		unsigned found = 0;
		for (int conjunct = link; conjunct >= 0 && models[conjunct].Rule != nullptr; --conjunct) {
			const bool continuesRule = conjunct > 0 && models[conjunct - 1].Rule == rule;
			if (!continuesRule && rule->CheckConjunctsAgreement(values[conjunct], values[link + 1]))
				found |= 1u << conjunct;
		}
		return found;
	}

	// For the links up to this one.
	bool SearchLeftBrackets(const CCandidates& candidates, int link)
	{
		while (link >= 0 && !isDoubleConjunction(models[link]))
			--link;
		if (link < 0)
			return true;
		if (++stepCount > MaxStepCount)
			return false;
		for (int bracket = link; bracket >= 0; --bracket) {
			CCandidates rest = candidates;
			if ((candidates[link] >> bracket & 1) != 0 && restrictEnclosedLinks(rest, bracket, link) &&
			    SearchLeftBrackets(rest, link - 1)) {
				models[link].LeftBracketPos = link - bracket;
				return true;
			}
		}
		return false;
	}

	bool restrictEnclosedLinks(CCandidates& candidates, int bracket, int link) const
	{
		for (int enclosed = bracket; enclosed < link; ++enclosed) {
			candidates[enclosed] &= models[enclosed].Rule == models[link].Rule ? 1u << bracket : ~0u << (bracket + 1);
			if (candidates[enclosed] == 0 && isDoubleConjunction(models[enclosed]))
				return false;
		}
		return true;
	}
};

// Unless the source said where, the first part stands before the first of the conjuncts that the rule joins in a row.
void placeLeftBracketsByRuns(CChainModels models)
{
	int runStart = 0;
	for (int link = 0; link < std::ssize(models); ++link) {
		if (models[link].Rule != models[runStart].Rule)
			runStart = link;
		if (isDoubleConjunction(models[link]) && models[link].LeftBracketPos == CConjunctionLinkModel::NoLeftBracket)
			models[link].LeftBracketPos = link - runStart;
	}
}

bool areLeftBracketsInsideSegments(CChainModels models)
{
	int segmentStart = 0;
	for (int link = 0; link < std::ssize(models); ++link) {
		const int distance = models[link].LeftBracketPos;
		if (models[link].Rule == nullptr)
			segmentStart = link + 1;
		else if (models[link].Rule->IsDouble() && (distance < 0 || link - distance < segmentStart))
			return false;
	}
	return true;
}

// Whether passes(rule, conjuncts) is true for the rules of each segment, with the values of all its conjuncts.
template <class TPasses>
bool doAllSegmentRulesPass(CChainModels models, std::span<CGrammarValueSet> values, TPasses passes)
{
	for (int start = 0, end = 0; start < std::ssize(models); start = ++end) {
		while (end < std::ssize(models) && models[end].Rule != nullptr)
			++end;
		for (int link = start; link < end; ++link) {
			const bool isRepeated = link > start && models[link].Rule == models[link - 1].Rule;
			if (!isRepeated && !passes(*models[link].Rule, values.subspan(start, end - start + 1)))
				return false;
		}
	}
	return true;
}

bool narrowByCommonExpression(const CConjunctionRule& rule, std::span<CGrammarValueSet> conjuncts)
{
	return std::ranges::all_of(conjuncts, [&](CGrammarValueSet& value) {
		return CGrammarValueExpression::Filter(rule.GetCommonExpression(), value);
	});
}

// A first part agrees with its second parts, and no conjunct has one that belongs to no link.
bool narrowByLeftBrackets(CChainModels models, std::span<CGrammarValueSet> values)
{
	CDynamicBitSet bracketed;
	for (int link = 0; link < std::ssize(models); ++link) {
		if (!isDoubleConjunction(models[link]))
			continue;
		Verify(models[link].LeftBracketPos >= 0, "a double conjunction has no first part");
		const int bracket = link - models[link].LeftBracketPos;
		bracketed.Add(bracket);
		if (!models[link].Rule->FilterConjuncts(values[bracket], values[link + 1]))
			return false;
	}
	const TGrammeme noLeftBracket = CCoordinationGrammemes(values.front()).NoLeftBracket;
	for (int conjunct = 0; conjunct < std::ssize(values); ++conjunct) {
		if (!bracketed.Contains(conjunct) && !values[conjunct].SelectGrammeme(noLeftBracket))
			return false;
	}
	return true;
}

} // namespace

bool CConjunctionLinksGenerator::AssignLeftBrackets(CModels models) const
{
	if (purpose == TPurpose::Synthesis)
		placeLeftBracketsByRuns(models);
	else if (!FindLeftBrackets(models))
		return false;
	return areLeftBracketsInsideSegments(models);
}

bool CConjunctionLinksGenerator::FindLeftBrackets(CModels models) const
{
	if (linkCount() <= CLeftBracketSearch::MaxLinkCount)
		return CLeftBracketSearch(models, values).Run();

	// A longer chain is not searched.
	placeLeftBracketsByRuns(models);
	if (!areLeftBracketsInsideSegments(models))
		return false;
	return std::ranges::all_of(std::views::iota(0, linkCount()), [&](int link) {
		const CConjunctionLinkModel& model = models[link];
		return !isDoubleConjunction(model) ||
		       model.Rule->CheckConjunctsAgreement(values[link - model.LeftBracketPos], values[link + 1]);
	});
}

// Conjuncts of different segments are not coordinated, so their slots must be such as can be filled side by side.
bool CConjunctionLinksGenerator::CheckMultipleFilling(CModels models) const
{
	int segmentStart = 0;
	for (int conjunct = 1; conjunct < slots.size(); ++conjunct) {
		if (models[conjunct - 1].Rule == nullptr)
			segmentStart = conjunct;
		for (int earlier = 0; earlier < segmentStart && slots[conjunct] != nullptr; ++earlier) {
			if (slots[earlier] != nullptr && !slots[conjunct]->CanCoexistWith(*slots[earlier]))
				return false;
		}
	}
	return true;
}

bool CConjunctionLinksGenerator::CheckChainAgreement(CModels models, CValues& narrowed)
{
	if (!CheckMultipleFilling(models))
		return false;
	narrowed = values;
	CGrammarValueSet parent = parentValue;

	// Values only shrink, so this ends.
	CValues before;
	CGrammarValueSet parentBefore;
	do {
		before = narrowed;
		parentBefore = parent;
		if (!narrowOnce(models, narrowed, parent))
			return false;
	} while (narrowed != before || parent != parentBefore);

	const bool needsOrderCheck =
		orderChecker && orderChecker->HasOrderRules() && (narrowed != values || parent != parentValue);
	return !needsOrderCheck || checkOrder(narrowed, parent);
}

bool CConjunctionLinksGenerator::narrowOnce(CModels models, CValues& narrowed, CGrammarValueSet& parent) const
{
	for (int link = 0; link < linkCount(); ++link) {
		if (!FilterConjunctionPair(models[link].Rule, narrowed[link], narrowed[link + 1]))
			return false;
	}
	if (!doAllSegmentRulesPass(models, narrowed, narrowByCommonExpression) ||
	    !doAllSegmentRulesPass(models, narrowed,
	                           std::mem_fn(&CConjunctionRule::SatisfiesEachExpressionByAnyGrammarValue)) ||
	    !narrowByLeftBrackets(models, narrowed))
		return false;
	for (int conjunct = 0; conjunct < slots.size(); ++conjunct) {
		if (!fitToSlot(conjunct, narrowed[conjunct], parent))
			return false;
	}
	return true;
}

bool CConjunctionLinksGenerator::checkOrder(CValues narrowed, const CGrammarValueSet& parent)
{
	narrowed.insert(orderItems.back() == COrderChecker::CoreMarker ? narrowed.end() : narrowed.begin(), parent);
	return orderChecker->SetChildSlots(orderItems, narrowed) &&
	       !orderChecker->CalculateSequenceQuality(COrderChecker::TSequence::Conjuncts).IsFailed();
}
