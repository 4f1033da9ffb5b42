// A form may ask something of the descendants of its word. Control finds out which of these rules hold in a tree.

#include "syntax/precise/PreciseModel.h"

namespace {

// A proform has no descendants to check.
bool usesDescendantRules(const CPreciseModel& model)
{
	return !model.IsProform() && model.GenericModel->HasDescendantRuleLevel;
}

auto levelsWithDescendantRules(const CPreciseModel& model)
{
	// Stays empty for models without such rules, so callers simply loop over nothing. The view
	// refers to levels owned by the generic model.
	std::span<const CPreciseModel::CLevel> levels;
	if (usesDescendantRules(model))
		levels = model.GenericModel->ParadigmLevels;
	return std::views::filter(levels, &CPreciseModel::CLevel::HasDescendantRule);
}

// By identifier, so that equal sets are equal lists. Empty if some form does without a rule.
CPreciseModel::CDescendantRules collectAlternativeRules(const CPreciseModel& model, const CPreciseModel::CLevel& level)
{
	CPreciseModel::CDescendantRules rules;
	for (const CPreciseModel::CForm& form : model.ActiveForms(level)) {
		const CSlotCheckDescendantRule* const rule = form.Form->GetCheckDescendantRule();
		// One form without a rule lets the whole level do without, so rules already collected are
		// dropped too.
		if (rule == nullptr)
			return {};
		AddOnce(rules, rule);
	}
	std::ranges::sort(rules, {}, [](const CSlotCheckDescendantRule* rule) { return GetObjectId(rule, rule); });
	return rules;
}

} // namespace

// Lists the distinct rules of the active forms and marks by index those that need not hold. If one
// level has only rule A, and the next has B and C, the list is A, B, C; the second level starts at
// 1 and adds two, so 1 and 2 are uncertain and A is not.
void CPreciseModel::GetDiathesisRestrictions(CDescendantRules& rules, CDynamicBitSet& uncertain) const
{
	rules.clear();
	uncertain.Clear();
	for (const CLevel& level : levelsWithDescendantRules(*this)) {
		const int firstOfLevel = static_cast<int>(rules.size());
		bool hasOtherWay = false;
		for (const CForm& form : ActiveForms(level)) {
			const CSlotCheckDescendantRule* const rule = form.Form->GetCheckDescendantRule();
			const auto index = static_cast<int>(std::ranges::find(rules, rule) - rules.begin());
			if (rule == nullptr) {
				hasOtherWay = true;
			} else if (index == std::ssize(rules)) {
				rules.push_back(rule);
			} else if (index < firstOfLevel) {
				// The rule came from an earlier level. It becomes uncertain, and so do the rules
				// that are new in this level.
				uncertain.Add(index);
				hasOtherWay = true;
			}
		}
		if (hasOtherWay || std::ssize(rules) - firstOfLevel > 1) {
			for (int index = firstOfLevel; index < std::ssize(rules); ++index)
				uncertain.Add(index);
		}
	}
}

// Each set holds the alternatives of one level. Levels with the same alternatives give one set,
// which works because the lists are sorted.
void CPreciseModel::GetDiathesisRestrictionSets(CArray<CDescendantRules>& sets) const
{
	sets.clear();
	for (const CLevel& level : levelsWithDescendantRules(*this)) {
		CDescendantRules rules = collectAlternativeRules(*this, level);
		if (!rules.empty())
			AddOnce(sets, std::move(rules));
	}
}

bool CPreciseModel::FilterByDiathesisRestrictions(std::span<const CSlotCheckDescendantRule* const> rules)
{
	// An empty list is allowed for any model. Where there are levels with rules, it leaves just
	// the forms that ask for nothing.
	Verify(rules.empty() || usesDescendantRules(*this), "rules for descendants that the model doesn't have");
	const auto isAdmitted = [&](const CForm& form) {
		const CSlotCheckDescendantRule* const rule = form.Form->GetCheckDescendantRule();
		return rule == nullptr || std::ranges::find(rules, rule) != rules.end();
	};
	// Stops at the first level that fails, with earlier levels already narrowed. After false the
	// model must not be taken as unchanged.
	return std::ranges::all_of(levelsWithDescendantRules(*this), [&](const CLevel& level) {
		return KeepForms(level, isAdmitted) && SelectCommonGrammeme(level);
	});
}
