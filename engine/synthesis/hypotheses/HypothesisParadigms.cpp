// The paradigms in which a class can stand in its place.

#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

namespace {

constexpr CQuality BoostedParadigmBonus = 10 * QualityUnit; // of the debug options

using CParadigms = CArray<const CSyntParadigm*>;
using TGrammarValues = CGrammarValueSet::TValues;

CUnicodeString getBoostedParadigmName(const CConstituent& node)
{
	const CEngineDebugInfoIni& options = GetCurrentEngineContext().Options;
	// With the default of -1 an unset option matches no node that has an ordinary ID. The empty
	// name returned then switches the bonus off.
	if (options.GetNumber(u"Synthesis", u"BoostConstituentID", -1) != node.ID)
		return {};
	return CUnicodeString(TrimmedView(options.GetValue(u"Synthesis", u"BoostSyntParadigm")));
}

// What the words of a class say of themselves, whether or not a paradigm suits them.
CGrammarValueSet uniteLexemeValues(const CSemanticClass& semanticClass)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&semanticClass);
	CGrammarValueSet united;
	for (const std::int32_t lexeme : semanticClass.GetLexemes()) {
		// A lexeme starts from a universal value and narrows it by its own grammemes. One whose
		// grammemes can't be selected together adds nothing, and if none can, the result is null.
		CGrammarValueSet value = CGrammarValueSet::CreateUniversal(dictionary, TGrammarValues::Defaults);
		if (value.SelectGrammemes(dictionary.GetLexeme(lexeme)->GetClassifyingGrammemes()))
			united.Unite(value);
	}
	return united;
}

// First ignores the place, by searching without a slot or a parent's value. Only if that finds
// nothing are all paradigms of the dictionary compared with what the lexemes say of themselves;
// otherwise the values stay null and the function returns with what was found.
void collectEmergencyParadigms(const CSemanticClass& semanticClass, CParadigms& paradigms)
{
	CSyntParadigm::FindParadigmsForClass(semanticClass, nullptr, {}, paradigms);
	const CGrammarValueSet values = paradigms.empty() ? uniteLexemeValues(semanticClass) : CGrammarValueSet();
	if (values.IsNull())
		return;
	for (const CSyntParadigm* const paradigm : CSemanticDictionary::Of(&semanticClass).SyntParadigms()) {
		const CGrammarCategoryTable& table = paradigm->GetCategoryTable();
		// The paradigm has a category table of its own, so the values are carried over category by
		// category into an empty value built on that table.
		CGrammarValueSet converted = CGrammarValueSet::Create(table, TGrammarValues::None);
		converted.UniteCategories(table.GetCategories(), values);
		if (CGrammarValueExpression::IsSatisfied(paradigm->GetExpression(), values) &&
		    paradigm->MatchesSyntForm(semanticClass.GetClassifyingGrammemes(), converted) &&
		    CGrammarValueExpression::Filter(paradigm->GetExpression(), converted))
			paradigms.push_back(paradigm);
	}
}

} // namespace

void CConstituentHypothesis::GenerateParadigmHypotheses(CConstituentHypotheses& hypotheses) const
{
	hypotheses.clear();
	const CQualityParameters& parameters = QualityCalculator.Parameters();
	const CSyntParadigm* const shared = findCommonChildParadigm();
	// Makes one copy of this hypothesis for a paradigm and charges it if the conjunct's shared
	// dependent has another one. The reference stays good while the list grows, as the list holds
	// pointers.
	const auto add = [&](const CSyntParadigm& paradigm) -> CConstituentHypothesis& {
		CConstituentHypothesis& hypothesis = *hypotheses.emplace_back(new CConstituentHypothesis(*this));
		hypothesis.SyntParadigm = &paradigm;
		if (shared != nullptr && shared != &paradigm)
			hypothesis.AddQuality(&CHypothesisQuality::Paradigm, parameters.CommonChildDiathesisPenalty);
		return hypothesis;
	};

	CParadigms paradigms;
	CollectParadigms(SurfaceSlotRef, paradigms);
	const CUnicodeString boosted = getBoostedParadigmName(*Constituent);
	for (const CSyntParadigm* const paradigm : paradigms) {
		CConstituentHypothesis& hypothesis = add(*paradigm);
		// The bonus depends on the parent's class and the slot in it, so the root gets none.
		if (Parent != nullptr)
			hypothesis.AddQuality(&CHypothesisQuality::Paradigm, QualityCalculator.CalculateParallelPairBonus(
																	 *Parent->Class, GetSemanticSlotNumber(), *Class,
																	 TEarlierChoice::Paradigm, paradigm->GetNumber()));
		if (!boosted.empty() && GetDebugInfoOf(paradigm).Name() == boosted)
			hypothesis.AddQuality(&CHypothesisQuality::Paradigm, BoostedParadigmBonus);
	}
	// Outside emergency mode the list may remain empty, which means that the class has no paradigm
	// here.
	if (!paradigms.empty() || !Synthesizer.IsEmergencyMode())
		return;
	// Emergency paradigms carry the penalty, and also that for a shared dependent where it
	// applies, but get neither the parallel nor the debug bonus.
	collectEmergencyParadigms(*Class, paradigms);
	for (const CSyntParadigm* const paradigm : paradigms)
		add(*paradigm).AddQuality(&CHypothesisQuality::Emergency, parameters.EmergencyHypothesisPenalty);
}

void CConstituentHypothesis::CollectParadigms(const CSurfaceSlotInstance* slot, CParadigms& paradigms) const
{
	// A paradigm chosen earlier is final: neither the slot nor the required grammar value is
	// consulted again.
	if (SyntParadigm != nullptr) {
		paradigms.assign(1, SyntParadigm);
		return;
	}
	CSyntParadigm::FindParadigmsForClass(*Class, slot, Parent != nullptr ? Parent->GrammarValue : CGrammarValueSet(),
	                                     paradigms);
	if (ChainReachesLinkedNode(*Constituent))
		collectParadigmsByGrammarValue(slot, paradigms);
	// Comes after both searches, so that paradigms found by grammar value must meet the
	// requirement too.
	if (!RequiredGrammarValue.IsNull())
		std::erase_if(paradigms, [this](const CSyntParadigm* paradigm) {
			return !CGrammarValueExpression::IsSatisfied(paradigm->GetExpression(), RequiredGrammarValue);
		});
}

// A proform need not be a word of its class: its paradigm must only allow what control asks of it. What one paradigm
// leaves of the parent's value is what the next ones must go with.
void CConstituentHypothesis::collectParadigmsByGrammarValue(const CSurfaceSlotInstance* slot,
                                                            CParadigms& paradigms) const
{
	const CSemanticDictionary& dictionary = Constituent->GetDictionary();
	CGrammarValueSet filler = CGrammarValueSet::CreateUniversal(dictionary, TGrammarValues::Defaults);
	CGrammarValueSet parent = Parent != nullptr ? Parent->GrammarValue : CGrammarValueSet();
	const auto fitsSlot = [&](CGrammarValueSet& value) {
		return slot == nullptr || slot->RestrictFillerAndParentGrammarValues(value, parent);
	};
	// If the slot refuses even a universal value, no paradigm can fill it.
	if (!fitsSlot(filler))
		return;
	for (const CSyntParadigm* const paradigm : dictionary.SyntParadigms()) {
		// Paradigms found through the class are already in the list and mustn't appear twice.
		if (std::ranges::find(paradigms, paradigm) != paradigms.end() ||
		    !CGrammarValueExpression::IsSatisfied(paradigm->GetExpression(), filler))
			continue;
		CGrammarValueSet value = Synthesizer.GetParadigmRuleGrammarValue(*paradigm);
		if (value.IsNull())
			continue;
		// The intersection below goes by the categories of the value's table, and the paradigm's
		// expression is then applied to the same value, so both must use one table.
		Verify(&value.GetCategoryTable() == &paradigm->GetCategoryTable(), "grammar values of another paradigm");
		// The slot is tested last because that test also narrows the shared parent value. A
		// paradigm refused by an earlier test thus leaves no mark on those that follow, while the
		// order of the accepted ones can affect the result.
		if (value.IntersectCategories(value.GetCategoryTable().GetCategories(), filler) &&
		    value.SelectSortedGrammemesWithDefaults(Class->GetClassifyingGrammemes()) &&
		    CGrammarValueExpression::Filter(paradigm->GetExpression(), value) && fitsSlot(value))
			paradigms.push_back(paradigm);
	}
}
