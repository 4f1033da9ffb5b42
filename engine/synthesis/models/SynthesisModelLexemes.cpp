// The lexemes of a model, what its forms ask of descendants, and its part as the filler of a slot.

#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/rules/RegularExpression.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "modules/letters/Letters.h"
#include "semantics/structure/Constituent.h"
#include "synthesis/models/SynthesisModel.h"

// Ranks the words of a model and narrows them, along with its forms and grammar value, by what its
// surroundings demand: the text of the source word, the rules for descendants, or the filling rule
// of the slot above. The rules for descendants take two calls, one that collects them and one that
// keeps the forms whose rules have passed. A filling rule turns the model into a filler without
// words, or else leaves it an ordinary one. Where a function answers a bool, false means that the
// demand cannot be met, and by then the model may already be partly narrowed.
void CSynthesisModel::GetAllowedLexemes(CArray<const CLexeme*>& lexemes) const
{
	CArray<std::pair<CQuality, const CLexeme*>> rated;
	const auto rateThose = [&](auto isWanted) {
		for (const CLexeme* const lexeme : Lexemes) {
			if (isWanted(*lexeme))
				rated.emplace_back(CalculateLexemeFrequencyQuality(*lexeme), lexeme);
		}
	};
	rateThose([this](const CLexeme& lexeme) { return IsLexemeCompatible(lexeme); });
	// Only in an emergency, and only if no lexeme is compatible, are the incompatible ones let in,
	// so the two kinds never mix in the result.
	if (rated.empty() && IsEmergency)
		rateThose([](const CLexeme&) { return true; });
	// Stable, so lexemes of equal quality stay in the order of Lexemes.
	std::ranges::stable_sort(rated, std::greater(), [](const auto& pair) { return pair.first; });
	lexemes.clear();
	std::ranges::copy(std::views::values(rated), std::back_inserter(lexemes));
}

bool CSynthesisModel::FilterLexemesByGrammarValue()
{
	// The flag falls whatever the filtering answers.
	IsApplied = false;
	return RestrictGrammarValueByLexemeList(GrammarValue, Lexemes, SyntParadigm);
}

// --- Special lexemes

bool HasForeignLetter(std::u16string_view text, std::uint16_t language)
{
	const CUnicodeSet& alphabet = Languages::GetAlphabet(language);
	// Digits, spaces and punctuation outside the alphabet do not count, since they are not
	// letters. An empty text has no foreign letter.
	return std::ranges::any_of(text, [&](char16_t character) {
		return !alphabet.Contains(character) && Unicode::GetLetters().Contains(character);
	});
}

namespace {

// A text that a word had in the source sentence, and what its own patterns have found in it.
class CSourceText {
public:
	CSourceText(const CConstituent& node, std::uint16_t language)
		: text(Unicode::NormalizeToLanguage(Unicode::ExpandTypographicLigatures(node.TextInfo->Word.SegmentText),
	                                        language))
	{
		// Without a source lexeme there are no captures, and CanBecome is left with the direct
		// match alone.
		if (node.SourceLexeme != nullptr)
			capturing = node.SourceLexeme->FindCapturingPattern(text, captures);
	}

	// As it is, or rewritten from the parts that both languages know.
	bool CanBecome(const CLexeme& lexeme) const
	{
		return lexeme.FindMatchingPattern(text) != nullptr ||
		       (capturing != nullptr && lexeme.FindSynthesisPattern(text, *capturing, captures) != nullptr);
	}

private:
	// The captures were found in exactly this form of the text and are read together with it in
	// CanBecome, so it must not change after construction.
	const CUnicodeString text;
	const CRegularExpression* capturing = nullptr;
	CArray<CTextSpan> captures;
};

} // namespace

// True also stands for having nothing to decide. False means that no lexeme fits the text, or that
// those that fit leave no grammar value.
bool CSynthesisModel::RestrictLexemesBySourceText(const CConstituent& node)
{
	const CSemanticDictionary& dictionary = GetDictionary();
	const auto hasPatterns = [&](const CLexeme* lexeme) {
		return lexeme->IsSpecial() && !dictionary.GetLexemePatterns(*lexeme).IsEmpty();
	};
	// Patterns are not consulted when there is no text, when no lexeme has a pattern, or when the
	// text has a letter from outside the alphabet of the model's language.
	if (node.TextInfo == nullptr || node.TextInfo->Word.SegmentText.empty() ||
	    std::ranges::none_of(Lexemes, hasPatterns) ||
	    HasForeignLetter(node.TextInfo->Word.SegmentText, dictionary.GetLanguage()))
		return true;

	const CSourceText text(node, dictionary.GetLanguage());
	CArray<const CLexeme*> fitting;
	CArray<const CLexeme*> forAnyText;
	for (const CLexeme* const lexeme : Lexemes) {
		// Ordinary lexemes pass unchecked, special ones with patterns must match, and special ones
		// without patterns wait as a last resort. With one of each kind and no match, only the
		// ordinary one stays; were it absent, the one without patterns would be taken.
		if (lexeme->IsSpecial() && !hasPatterns(lexeme))
			forAnyText.push_back(lexeme);
		else if (!lexeme->IsSpecial() || text.CanBecome(*lexeme))
			fitting.push_back(lexeme);
	}
	if (fitting.empty())
		fitting = std::move(forAnyText);
	if (fitting.empty())
		return false;
	// Each lexeme enters a list at most once, so equal sizes mean that none was dropped and the
	// grammar value can stay.
	if (fitting.size() == Lexemes.size())
		return true;

	Lexemes = std::move(fitting);
	CGrammarValueSet united;
	for (const CLexeme* const lexeme : Lexemes) {
		// Each lexeme starts from the full invariant value, since the lexemes are alternatives and
		// one must not narrow the next.
		CGrammarValueSet value = InvariantGrammarValue;
		if (SyntParadigm->SelectGrammemesWithDefaults(lexeme->GetClassifyingGrammemes(), value))
			united.Unite(value);
	}
	return !united.IsNull() && SetInvariantGrammarValue(united);
}

// --- Rules for descendants

void CSynthesisModel::CollectDescendantCheckRules(CArray<const CSlotCheckDescendantRule*>& rules,
                                                  CDynamicBitSet& undecided) const
{
	rules.clear();
	undecided.Clear();
	// RestrictToDescendantCheckRules has the same condition, so a model that reports no rules here
	// is not cut for lacking them there.
	if (Lexemes.empty() || CanBeProform)
		return;
	for (std::size_t level = 0; level < OpenLevels->size(); ++level) {
		for (const CSyntForm* const form : GetAllowedForms(level)) {
			const CSlotCheckDescendantRule* const rule = form->GetCheckDescendantRule();
			if (rule == nullptr)
				continue;
			const auto index = static_cast<int>(std::ranges::find(rules, rule) - rules.begin());
			// A rule is undecided when first met, and its bit is its index in the array. Meeting
			// it again at another level does not add the bit back.
			if (index == std::ssize(rules)) {
				rules.push_back(rule);
				undecided.Add(index);
			}
			// One level with a chosen form settles the rule: if levels 0 and 1 both name rule 0
			// and only level 1 has chosen, bit 0 is removed at level 1 and stays out.
			if (ChosenForms[level] != nullptr)
				undecided.Remove(index);
		}
	}
}

bool CSynthesisModel::RestrictToDescendantCheckRules(std::span<const CSlotCheckDescendantRule* const> passed)
{
	if (Lexemes.empty() || CanBeProform)
		return true;
	const auto isAdmitted = [passed](const CSyntForm& form) {
		const CSlotCheckDescendantRule* const rule = form.GetCheckDescendantRule();
		return rule == nullptr || std::ranges::find(passed, rule) != passed.end();
	};
	for (std::size_t level = 0; level < OpenLevels->size(); ++level) {
		// The first level that keeps no admitted form ends the work, when the levels before it
		// have already been cut.
		if (!KeepForms(level, isAdmitted))
			return false;
	}
	return true;
}

// --- The filler of a slot

namespace {

using CFillingVariants = CArray<const CRequiredFillingRuleVariant*>;

// The ways in which a model may be the filler that the slot's rule asks for, best first.
CFillingVariants findFillingVariants(const CSynthesisModel& model, const CSurfaceSlot& slot, TGrammeme ordinary)
{
	CFillingVariants variants;
	const CRequiredFillingRule* const rule = slot.GetRequiredFillingRule();
	// A variant applied earlier is the only candidate from then on, so a repeated call cannot
	// switch to another one of the same rule.
	if (const CRequiredFillingRuleVariant* const chosen = model.RequiredFillingRuleVariant) {
		Verify(rule != nullptr && std::ranges::find(*rule, chosen) != rule->end(),
		       "a filler that the rule of another slot asked for");
		variants.push_back(chosen);
	} else if (rule != nullptr && !model.IsProform() && model.GrammarValue.HasOtherValuesInCategory(ordinary)) {
		variants.assign(rule->begin(), rule->end());
		SortRequiredFillingVariantsByQuality(variants);
	}
	return variants;
}

// On failure nothing changes.
bool becomeRequiredFiller(CSynthesisModel& model, const CRequiredFillingRuleVariant& variant,
                          const CGrammarValueSet& parentValue)
{
	const CSemanticClass& meaning = model.PronounClass != nullptr ? *model.PronounClass : *model.LexicalClass;
	CGrammarValueSet value = model.GrammarValue;
	// These tests touch only a copy of the grammar value and come before the costlier copy of the
	// whole model.
	if (!variant.ShouldUseInSynthesis() || variant.GetFillerClassNumber() != meaning.GetNumber() ||
	    !CGrammarValueExpression::IsSatisfied(variant.GetParentExpression(), parentValue) ||
	    !CGrammarValueExpression::Filter(variant.GetFillerExpression(), value))
		return false;

	// The new state is built on a copy and moved into the model only after its grammar value has
	// held. The filler loses its lexemes and can no longer be a proform.
	CSynthesisModel filler = model;
	filler.Lexemes.clear();
	filler.CanBeProform = false;
	filler.RequiredFillingRuleVariant = &variant;
	if (!filler.RestrictGrammarValue(value))
		return false;
	model.TakeStateFrom(std::move(filler));
	return true;
}

} // namespace

bool CSynthesisModel::ApplyRequiredFillingRule(const CSurfaceSlotInstance& instance,
                                               const CGrammarValueSet& parentValue)
{
	const TGrammeme ordinary = CGrammarCategory::GetDefaultGrammemeOf(SyntParadigm, &CMainHeader::FilledSlotCategory);
	// The first variant that succeeds wins, so the order by quality decides among several that
	// would fit.
	for (const CRequiredFillingRuleVariant* const variant : findFillingVariants(*this, instance.GetSlot(), ordinary)) {
		if (becomeRequiredFiller(*this, *variant, parentValue))
			return true;
	}

	CGrammarValueSet value = GrammarValue;
	// A model that has lexemes and cannot be a proform must also lose the proform grammeme. With
	// no lexemes, or with the choice still open, that exclusion is skipped.
	const bool hasWord = !Lexemes.empty() && !CanBeProform;
	return value.SelectGrammeme(ordinary) &&
	       (!hasWord || value.ExcludeGrammeme(CMainHeader::Of(SyntParadigm).ProformGrammeme)) &&
	       RestrictGrammarValue(value);
}
