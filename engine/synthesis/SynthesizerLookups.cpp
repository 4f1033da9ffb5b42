/*
 * Answers what the search asks about the source sentence and the dictionary. Requests and
 * translation groups are read from the source on each call, and without translations they change
 * or yield nothing. Models for a class, movement slots and the rule values of a paradigm depend on
 * their keys and the dictionary alone, so they are worked out on first use and kept in the
 * synthesizer. For a paradigm, the variants of slot and referential rules are each turned into a
 * value by CRuleValueFinder, and the values are united.
 */
#include "synthesis/Synthesizer.h"

#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/rules/SlotControlRule.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/translations/AnalysisTranslations.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/models/SynthesisModel.h"

void CSynthesizer::GetTranslationVariants(std::int32_t constituentID, CArray<CArray<CTranslation*>>& groups) const
{
	// Cleared before the check, so that an array used before comes back empty when there are no
	// translations.
	groups.clear();
	if (source.Translations == nullptr)
		return;
	for (const int group : source.Translations->GroupsByAnchor.ValuesOf(constituentID))
		groups.push_back(source.Translations->Groups[group]);
}

// The category may have grown since the rule was written.
static bool coversCategory(const CRuleTranslation& request, const CGrammarValueSet& value, TGrammarCategory category)
{
	// The mask has 32 bits per element, and a category missing from the value's table needs one
	// bit more than it has values. One element is enough for 31 values (32 bits) but not for 32
	// (33 bits); a mask that is too short is not applied.
	const CGrammarCategoryTable::CRun& run = value.GetCategoryTable().GetRun(category);
	const int bitCount = run.IsPresent() ? run.GetBitCount() : run.GetValueCount() + 1;
	return 32 * std::ssize(request.Mask) >= bitCount;
}

void CSynthesizer::ApplySourceGrammarRestrictions(const CConstituent& node, CGrammarValueSet& value) const
{
	if (source.Translations == nullptr)
		return;
	for (const CRuleTranslation& request : source.Translations->RuleTranslations.ValuesOf(node.ID)) {
		using TKind = CRuleTranslation::TKind;
		// Other kinds are passed over before the value is made, so they can't turn a null value
		// into a universal one.
		if (request.Kind != TKind::Grammeme && request.Kind != TKind::GrammarCategory)
			continue;
		if (value.IsNull())
			value = CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::Defaults);
		TGrammeme grammeme = UndefinedGrammeme;
		TGrammarCategory category = UndefinedGrammarCategory;
		// A request with an identifier that the dictionary doesn't know is passed over; the ones
		// after it still count.
		if (request.Kind == TKind::Grammeme && dictionary.FindGrammemeByTarvikId(request.Value, grammeme))
			value.SelectGrammeme(grammeme);
		else if (request.Kind == TKind::GrammarCategory &&
		         dictionary.FindGrammarCategoryByTarvikId(request.Value, category) &&
		         coversCategory(request, value, category))
			value.IntersectCategoryWithBits(category, request.Mask.begin(),
			                                CGrammarValueSet::TUndefinedValue::Included);
	}
}

std::size_t CSynthesizer::CModelsKeyHash::operator()(const CModelsKey& key) const
{
	// A missing pronoun class is a valid key, so null needs a number too.
	const auto numberOf = [](const CSemanticClass* c) { return c == nullptr ? UndefinedClass : c->GetNumber(); };
	// The shift binds tighter than the exclusive or: the lexical class goes to the upper half.
	// Classes 5 and 7 give 5 * 2^32 + 7. Equal hashes do no harm, since keys are compared by their
	// pointers.
	return std::hash<std::int64_t>()(std::int64_t{numberOf(key.LexicalClass)} << 32 ^ numberOf(key.PronounClass));
}

void CSynthesizer::GetModelsForClass(const CSemanticClass& lexicalClass, const CSemanticClass* pronounClass,
                                     CArray<CSynthesisModel*>& found)
{
	// The entry is made before its models, and an empty list is remembered like any other, so a
	// class without models isn't tried again.
	const auto [entry, isNew] = models.try_emplace({&lexicalClass, pronounClass});
	if (isNew)
		CSynthesisModel::CreateProformModels(lexicalClass, pronounClass, entry->second);
	found = entry->second;
}

std::span<const std::uint16_t> CSynthesizer::GetMovementSlots()
{
	// The optional tells "not looked up yet" from "looked up, and there are none"; an empty array
	// alone couldn't.
	if (!movementSlots) {
		movementSlots.emplace();
		for (const CSurfaceSlot* const slot : dictionary.SurfaceSlots()) {
			const CSlotControlRule* const rule = slot->GetControlRule();
			if (slot->GetType() == TSurfaceSlotType::Lexical && rule != nullptr && rule->IsMovement())
				movementSlots->push_back(slot->GetNumber());
		}
	}
	return *movementSlots;
}

// ==== Grammar values that rules of control can give to words of a paradigm

namespace {

// Narrows a value to the words of some classes that a rule admits. Null when there are none.
template <class TRestrict>
class CRuleValueFinder {
public:
	CRuleValueFinder(const CSyntParadigm& paradigm, TRestrict restrict) : paradigm(paradigm), restrict(restrict) {}

	// Works in two passes: all classes first yield their admitted lexemes, then each lexeme
	// narrows the start value by itself. The grammemes of a class thus decide which lexemes get
	// in, but don't narrow the result. The lexemes are never cleared, so a finder is good for one
	// call.
	CGrammarValueSet Find(CGrammarValueSet start, std::span<const CSemanticClass* const> classes)
	{
		for (const CSemanticClass* const semanticClass : classes)
			CollectRuleLexemes(*semanticClass, start);
		CGrammarValueSet united;
		for (const CLexeme* const lexeme : lexemes) {
			CGrammarValueSet ofLexeme = start;
			if (ofLexeme.SelectGrammemesWithDefaults(lexeme->GetClassifyingGrammemes()) && Admits(ofLexeme))
				united.Unite(ofLexeme);
		}
		return united;
	}
	// Narrows its argument, possibly also when it returns false; that is why the searches hand it
	// a copy for each lexeme.
	bool Admits(CGrammarValueSet& value) const
	{
		return restrict(value) && CGrammarValueExpression::Filter(paradigm.GetExpression(), value);
	}

private:
	const CSyntParadigm& paradigm;
	const TRestrict restrict;
	CArray<const CLexeme*> lexemes;

	void CollectRuleLexemes(const CSemanticClass& semanticClass, const CGrammarValueSet& start)
	{
		const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&semanticClass);
		// Children are visited before the class itself is tested, so a class that contradicts the
		// start value doesn't shut out those below it.
		for (const std::int32_t child : semanticClass.GetChildren())
			CollectRuleLexemes(*dictionary.GetClass(child), start);
		CGrammarValueSet ofClass = start;
		if (!ofClass.SelectSortedGrammemesWithDefaults(semanticClass.GetClassifyingGrammemes()))
			return;
		for (const std::int32_t number : semanticClass.GetLexemes()) {
			const CLexeme* const lexeme = dictionary.GetLexeme(number);
			CGrammarValueSet ofLexeme = ofClass;
			// A lexeme can be reached through several classes. It is listed once, but one refused
			// under the first class gets another chance under the next.
			if (std::ranges::find(lexemes, lexeme) == lexemes.end() &&
			    ofLexeme.SelectGrammemesWithDefaults(lexeme->GetClassifyingGrammemes()) && Admits(ofLexeme))
				lexemes.push_back(lexeme);
		}
	}
};

CGrammarValueSet getStartValue(const CSyntParadigm& paradigm)
{
	CGrammarValueSet value = CGrammarValueSet::Create(paradigm.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
	value.SelectGrammeme(CMainHeader::Of(&paradigm).SynthesisGrammeme);
	return value;
}

CGrammarValueSet GetRuleGrammarValue(const CSyntParadigm& paradigm, const CSlotControlRuleVariant& rule)
{
	const CSemanticClass* const proformClass = rule.GetProformClass();
	if (proformClass == nullptr)
		return {};
	CRuleValueFinder finder(paradigm,
	                        [&rule](CGrammarValueSet& value) { return rule.RestrictProformGrammarValue(value); });
	CGrammarValueSet start = getStartValue(paradigm);
	// Admits also narrows the start value by the rule and the paradigm, and the search goes on
	// from the narrowed one. If even that fails, no lexeme needs to be looked at.
	return finder.Admits(start) ? finder.Find(std::move(start), {&proformClass, 1}) : CGrammarValueSet();
}

CGrammarValueSet GetRuleGrammarValue(const CSyntParadigm& paradigm, const CReferentialControlRuleVariant& rule)
{
	CRuleValueFinder finder(paradigm,
	                        [&rule](CGrammarValueSet& value) { return rule.RestrictProformForSynthesis(value); });
	CArray<const CSemanticClass*> classes;
	for (const std::int32_t number : rule.GetProformClasses())
		classes.push_back(CSemanticDictionary::Of(&rule).GetClass(number));
	// The start value isn't narrowed beforehand here; the rule is applied to each lexeme's copy.
	return finder.Find(getStartValue(paradigm), classes);
}

} // namespace

const CGrammarValueSet& CSynthesizer::GetParadigmRuleGrammarValue(const CSyntParadigm& paradigm)
{
	const auto [entry, isNew] = paradigmRuleGrammarValues.try_emplace(&paradigm);
	if (isNew)
		entry->second = CalculateParadigmRuleGrammarValue(paradigm);
	return entry->second;
}

CGrammarValueSet CSynthesizer::CalculateParadigmRuleGrammarValue(const CSyntParadigm& paradigm) const
{
	CGrammarValueSet united;
	const auto addRule = [&](const auto& rule) { united.Unite(GetRuleGrammarValue(paradigm, rule)); };

	// Several slots may share a rule, and one rule may serve a slot in both roles; listing each
	// once saves computing the same value again.
	CArray<const CSlotControlRule*> slotRules;
	for (const CSurfaceSlot* const slot : dictionary.SurfaceSlots()) {
		for (const CSlotControlRule* const rule : {slot->GetControlRule(), slot->GetControlForEllipsisRule()}) {
			if (rule != nullptr)
				AddOnce(slotRules, rule);
		}
	}
	for (const CSlotControlRule* const rule : slotRules) {
		for (const CSlotControlRuleVariant* const variant : *rule) {
			// Of the slot rules only the pronoun variants count, while every variant of a
			// referential rule does. A variant that admits no words adds nothing to the union.
			if (variant->GetProformType() == CSlotControlRuleVariant::TProformType::Pronoun)
				addRule(*variant);
		}
	}
	for (const auto* const rule : dictionary.ReferentialControlRules()) {
		for (const CReferentialControlRuleVariant* const variant : *rule)
			addRule(*variant);
	}
	return united;
}
