// Choosing the best value of a word in a finished tree.
//
// A model holds its arcs, lexemes and levels apart, and a value that suits the best of each may suit no combination of
// them. So the combinations are spelt out, level by level, in a beam. What falls out of the beam is not lost but merged
// into its last hypothesis; if that one wins, the search is worth repeating.

#include "context/QualityParameters.h"
#include "dictionary/words/Lexeme.h"
#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/FormHypothesis.h"
#include "syntax/precise/PreciseModel.h"

namespace {

using CFormHypotheses = CArray<CFormHypothesis>;

constexpr int FormHypothesisLimit = 15;

// Unlike the predicate of erase_if, this one may change what it keeps. It sees the hypotheses in their order.
template <class TKeep>
bool keepHypotheses(CFormHypotheses& list, TKeep keep)
{
	auto end = list.begin();
	for (CFormHypothesis& hypothesis : list) {
		if (!keep(hypothesis))
			continue;
		if (&*end != &hypothesis)
			*end = std::move(hypothesis);
		++end;
	}
	list.erase(end, list.end());
	return !list.empty();
}

// Whether only one combination is left.
bool isSettled(const CPreciseModel& model)
{
	return model.GrammarValueVariants.Count() <= 1 && model.Lexemes.Count() <= 1 &&
	       std::ranges::all_of(model.GenericModel->ParadigmLevels, [&](const CPreciseModel::CLevel& level) {
			   return model.GetSingleActiveForm(level) >= 0;
		   });
}

CFormHypotheses seedHypotheses(const CPreciseModel& model, const CGrammarValueConstraintChain& chain,
                               std::span<const CAgreementPair> items)
{
	CFormHypotheses list;
	const bool hasSeveralLexemes = model.Lexemes.Count() > 1;
	if (model.GrammarValueVariants.Count() <= 1) {
		if (hasSeveralLexemes)
			model.AddLexemeHypotheses(chain, items, {model.GrammarValue}, model.CoreSet, list);
		else
			list.push_back({model.GrammarValue});
		return list;
	}

	const CGenericModel& generic = *model.GenericModel;
	for (const int variant : model.GrammarValueVariants) {
		CFormHypothesis seed{generic.GrammarValues[variant]};
		if (!seed.GrammarValue.IntersectCheckingCategories(model.GrammarValue))
			continue;
		if (hasSeveralLexemes)
			model.AddLexemeHypotheses(chain, items, seed, model.CoreSet & generic.GrammarValueArcMasks[variant], list);
		else if (NarrowByRelatives(chain, items, seed.GrammarValue))
			list.push_back(std::move(seed));
	}
	return list;
}

// Against the best lexeme of the word.
CQuality getLexemeLoss(const CGenericModel& generic, int lexeme)
{
	if (generic.Lexemes.size() == 1)
		return {};
	if (generic.LexemeQualities.empty())
		generic.CalculateLexicalVariantQualities();
	return generic.LexemeQualities[lexeme] - generic.MaxLexemeQuality;
}

// The bonus decides between forms that are otherwise equal.
CQuality getFormQualityWithBonus(const CGenericModel& generic, const CSyntForm& form)
{
	const CQuality bonus = generic.GetQualityCalculator().Parameters().DefaultGrammemeBonusForSyntform;
	return generic.GetSyntFormQuality(form) + (form.HasDefaultGrammeme() ? bonus : CQuality());
}

// Leaves the best first.
void rankHypotheses(const CPreciseModel& model, const CGrammarValueConstraintChain& chain,
                    std::span<const CAgreementPair> items, CFormHypotheses& list)
{
	for (CFormHypothesis& hypothesis : list)
		model.PenalizeHypothesis(items, chain, hypothesis);
	std::ranges::stable_sort(list, std::greater(), &CFormHypothesis::Quality);
}

// The list is ranked, so the last one that stays has the best quality of those that it takes in.
void mergeHypothesesBeyond(CFormHypotheses& list, int limit)
{
	CFormHypothesis& last = list[limit - 1];
	for (const CFormHypothesis& hypothesis : std::views::drop(list, limit))
		last.GrammarValue.Unite(hypothesis.GrammarValue);
	last.IsMerged = true;
	list.erase(list.begin() + limit, list.end());
}

auto bestHypothesesOf(const CFormHypotheses& list)
{
	const CQuality best = std::ranges::max_element(list, {}, &CFormHypothesis::Quality)->Quality;
	return std::views::filter(list, [best](const CFormHypothesis& hypothesis) { return hypothesis.Quality == best; });
}

CGrammarValueSet UniteBestHypothesisGrammarValues(const CFormHypotheses& list)
{
	CGrammarValueSet united;
	for (const CFormHypothesis& hypothesis : bestHypothesesOf(list))
		united.Unite(hypothesis.GrammarValue);
	return united;
}

} // namespace

// The second pass looks closer at what a merged winner has left, or begins anew with a wider beam if that was nothing.
// Where it fails, the first has only seemed to succeed.
bool ApplyConstraintChain(CPreciseModel& model, const CGrammarValueConstraintChain& chain,
                          std::span<const CAgreementPair> items)
{
	const CPreciseModel original = model;
	bool wantsMore = false;
	bool isSelected = model.SelectGrammarValueByHypotheses(chain, items, FormHypothesisLimit, wantsMore);
	if (wantsMore) {
		if (!isSelected)
			model = original;
		const int limit = isSelected ? FormHypothesisLimit : 2 * FormHypothesisLimit;
		isSelected = model.SelectGrammarValueByHypotheses(chain, items, limit, wantsMore);
	}
	if (!isSelected) {
		model = original;
		model.SelectDefaultGrammemes();
	}
	return isSelected;
}

bool CPreciseModel::SelectGrammarValueByHypotheses(const CGrammarValueConstraintChain& chain,
                                                   std::span<const CAgreementPair> items, int limit, bool& wantsMore)
{
	Verify(limit > 0, "no room for hypotheses");
	wantsMore = false;
	if (IsProform())
		return true;
	CGrammarValueSet value = GrammarValue;
	if (!NarrowByRelatives(chain, items, value))
		return false;
	const bool suitedRelatives = value == GrammarValue;
	if (!IntersectGrammarValue(value))
		return false;
	if (suitedRelatives && value == GrammarValue && isSettled(*this)) // as most words
		return true;

	CFormHypotheses list = seedHypotheses(*this, chain, items);
	bool mustFilter = list.size() > 1 || !IsConsistent;
	for (const CLevel& level : GenericModel->ParadigmLevels) {
		if (!ExpandHypothesesByLevel(list, level, mustFilter))
			return false;
		if (std::ssize(list) > limit) {
			rankHypotheses(*this, chain, items, list);
			mergeHypothesesBeyond(list, limit);
		}
	}
	if (!keepHypotheses(list, [&](CFormHypothesis& one) { return NarrowByRelatives(chain, items, one.GrammarValue); }))
		return false;

	rankHypotheses(*this, chain, items, list);
	wantsMore = std::ranges::any_of(bestHypothesesOf(list), &CFormHypothesis::IsMerged);
	return FilterHypothesesByParadigmVariants(items, chain, list) &&
	       IntersectGrammarValue(UniteBestHypothesisGrammarValues(list));
}

void CPreciseModel::AddLexemeHypotheses(const CGrammarValueConstraintChain& chain,
                                        std::span<const CAgreementPair> items, const CFormHypothesis& seed,
                                        std::uint32_t cores, CFormHypotheses& list) const
{
	const CGenericModel& generic = *GenericModel;
	for (const int index : Lexemes) {
		// Models without text have no arcs to go by.
		if (CoreSet != 0 && (generic.LexemeArcMasks[index] & cores) == 0)
			continue;
		CFormHypothesis hypothesis = seed;
		if (!generic.Paradigm->SelectGrammemesWithDefaults(generic.Lexemes[index]->GetClassifyingGrammemes(),
		                                                   hypothesis.GrammarValue) ||
		    !NarrowByRelatives(chain, items, hypothesis.GrammarValue))
			continue;
		hypothesis.Quality += getLexemeLoss(generic, index);
		list.push_back(std::move(hypothesis));
	}
}

bool CPreciseModel::ExpandHypothesesByLevel(CFormHypotheses& list, const CLevel& level, bool& mustFilter) const
{
	// The only form adds the same to all, and the model's own value already suits it.
	if (const int single = GetSingleActiveForm(level); single >= 0) {
		const CGrammarValueExpression* const condition = level.Forms[single].Form->GetRequiredExpression();
		return level.IsGrammemeDetermined || !mustFilter || keepHypotheses(list, [condition](CFormHypothesis& one) {
				   return CGrammarValueExpression::Filter(condition, one.GrammarValue);
			   });
	}

	mustFilter = true;
	CFormHypotheses expanded;
	expanded.reserve(2 * list.size());
	for (const CForm& form : ActiveForms(level)) {
		const CQuality quality = getFormQualityWithBonus(*GenericModel, *form.Form);
		for (CFormHypothesis hypothesis : list) {
			hypothesis.Quality += quality;
			if (CGrammarValueExpression::Filter(form.Form->GetRequiredExpression(), hypothesis.GrammarValue))
				expanded.push_back(std::move(hypothesis));
		}
	}
	list = std::move(expanded);
	return !list.empty();
}

void CPreciseModel::PenalizeHypothesis(std::span<const CAgreementPair> items, const CGrammarValueConstraintChain& chain,
                                       CFormHypothesis& hypothesis) const
{
	const CQuality penalty = GenericModel->GetQualityCalculator().Parameters().RareTreeAgreementPenalty;
	for (int i = 0; i < std::ssize(items); ++i) {
		if (!hypothesis.FailedItems.Contains(i) && !items[i].CheckRegularAgreement(hypothesis.GrammarValue)) {
			hypothesis.FailedItems.Add(i);
			hypothesis.Quality += penalty;
		}
	}
	if (!hypothesis.ChainFailed && !chain.CheckRegularAgreement(hypothesis.GrammarValue)) {
		hypothesis.ChainFailed = true;
		hypothesis.Quality += penalty;
	}
}

bool CPreciseModel::FilterHypothesesByParadigmVariants(std::span<const CAgreementPair> items,
                                                       const CGrammarValueConstraintChain& chain,
                                                       CFormHypotheses& list) const
{
	if (ParadigmVariants == 0)
		return true;
	const CObjectList<CCommunicativeForm>& rules = GenericModel->Paradigm->GetCommunicativeParadigm()->GetForms();
	if (rules.Count() == 1)
		return true;
	CGrammarValueExpressionList conditions;
	for (TOrderRuleMask rest = ParadigmVariants; rest != 0; rest &= rest - 1)
		AddOnce(conditions, rules[std::countr_zero(rest)]->GetExpression());

	// What the rules leave of a value may agree only in a rare way, and so let the next hypotheses compete.
	CQuality threshold = ImpossibleQuality;
	return keepHypotheses(list, [&](CFormHypothesis& hypothesis) {
		if (hypothesis.Quality < threshold || !conditions.FilterGrammarValue(hypothesis.GrammarValue))
			return false;
		PenalizeHypothesis(items, chain, hypothesis);
		threshold = hypothesis.Quality;
		return true;
	});
}

void CPreciseModel::SelectDefaultGrammemes()
{
	const CGrammarCategoryTable& table = GrammarValue.GetCategoryTable();
	for (const TGrammarCategory category : table.GetCategories()) {
		const TGrammeme defaultGrammeme = CGrammarCategory::Get(&table, category).GetDefaultGrammeme();
		if (defaultGrammeme != UndefinedGrammeme)
			GrammarValue.SelectGrammeme(defaultGrammeme);
	}
	IsConsistent = false;
}

void CPreciseModel::AgreeWithGrammarValue(const CGrammarValueSet& value)
{
	CGrammarValueSet agreed = GrammarValue;
	NarrowAgreeingCategories(value, {TGrammarCategoryKind::Predefined}, agreed);
	if (agreed == GrammarValue)
		return;
	if (CPreciseModel narrowed = *this; narrowed.IntersectGrammarValue(agreed))
		*this = std::move(narrowed);
}
