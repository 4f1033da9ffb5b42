/*
 * Works out which syntactic paradigms the words of a lexical class can take, which grammar values
 * they have there and which paradigm levels apply. The class queries convert a set of values to
 * the categories of a paradigm and then try the lexemes, each on its own copy; an open class skips
 * the lexemes. SelectGrammemesWithDefaults and MatchesSyntForm insist on a set over the paradigm's
 * own table. Levels are merged step by step into one list sorted by category, where the level that
 * came first for a category stays.
 */
#include "dictionary/forms/SyntParadigm.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/grammar_values/GrammarValueAlternatives.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"

#include <ranges>

namespace {

using TValues = CGrammarValueSet::TValues;

// Words that no dictionary lists may belong to this class, so its lexemes say nothing.
bool isOpen(const CSemanticClass& lexicalClass)
{
	return lexicalClass.GetNumber() == CMainHeader::Of(&lexicalClass).ProformClass;
}

auto lexemesOf(const CSemanticClass& lexicalClass)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&lexicalClass);
	// The view is lazy and is used after this function returns. The captured reference leads to
	// the dictionary itself and not to a local, so it stays valid.
	return std::views::transform(lexicalClass.GetLexemes(), [&dictionary](std::int32_t number) -> const CLexeme& {
		return *dictionary.GetLexeme(number);
	});
}

// Narrows values to those that some lexeme of the class has. False, without a change, when none fits.
bool restrictToLexemes(const CSemanticClass& lexicalClass, CGrammarValueSet& values)
{
	CGrammarValueSet united;
	for (const CLexeme& lexeme : lexemesOf(lexicalClass)) {
		// A fresh copy for each lexeme, so that one can't narrow what the next may choose from.
		// The union no longer tells which lexeme gave which value, which is why callers try the
		// lexemes again for each paradigm.
		CGrammarValueSet selected = values;
		if (selected.SelectGrammemes(lexeme.GetClassifyingGrammemes()))
			united.Unite(selected);
	}
	if (united.IsNull())
		return false;
	values = std::move(united);
	return true;
}

// What the words of a class have of the given values in a paradigm; null when they can't take it.
CGrammarValueSet convertToParadigm(const CSyntParadigm& paradigm, const CSemanticClass& lexicalClass,
                                   const CGrammarValueSet& values)
{
	if (!CGrammarValueExpression::IsSatisfied(paradigm.GetExpression(), values))
		return {};
	const CGrammarCategoryTable& table = paradigm.GetCategoryTable();
	CGrammarValueSet converted = CGrammarValueSet::Create(table, TValues::None);
	converted.UniteCategories(table.GetCategories(), values);
	// The grammemes of the class are selected before the filter runs, so the expression judges
	// only values that this class can have. If either step fails, the result is null.
	const bool fits = converted.SelectSortedGrammemesWithDefaults(lexicalClass.GetClassifyingGrammemes()) &&
	                  CGrammarValueExpression::Filter(paradigm.GetExpression(), converted);
	return fits ? converted : CGrammarValueSet();
}

bool restrictToLexeme(const CSyntParadigm& paradigm, const CLexeme& lexeme, CGrammarValueSet& values)
{
	return values.SelectGrammemesWithDefaults(lexeme.GetClassifyingGrammemes()) &&
	       CGrammarValueExpression::Filter(paradigm.GetExpression(), values);
}

} // namespace

// Paradigms of a class.

void CSyntParadigm::FindParadigmsForClass(const CSemanticClass& lexicalClass, const CSurfaceSlotInstance* slot,
                                          const CGrammarValueSet& parent, CArray<const CSyntParadigm*>& paradigms)
{
	paradigms.clear();
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&lexicalClass);
	CGrammarValueSet values = CGrammarValueSet::CreateUniversal(dictionary, TValues::Defaults);
	// Asks the slot about the class as a whole, which can rule it out before a paradigm is looked
	// at; the list has been emptied by then.
	if (slot != nullptr && !slot->RestrictFillerGrammarValue(values, parent))
		return;
	if (!isOpen(lexicalClass) && !restrictToLexemes(lexicalClass, values))
		return;

	for (const CSyntParadigm* const paradigm : dictionary.SyntParadigms()) {
		const CGrammarValueSet converted = convertToParadigm(*paradigm, lexicalClass, values);
		if (converted.IsNull())
			continue;
		// One and the same lexeme must fit both the paradigm and the slot. If one word suits only
		// the slot and another only the paradigm, the joined values may pass, but the paradigm is
		// refused here.
		const auto fits = [&](const CLexeme& lexeme) {
			CGrammarValueSet narrowed = converted;
			return restrictToLexeme(*paradigm, lexeme, narrowed) &&
			       (slot == nullptr || slot->RestrictFillerGrammarValue(narrowed, parent));
		};
		if (isOpen(lexicalClass) || std::ranges::any_of(lexemesOf(lexicalClass), fits))
			paradigms.push_back(paradigm);
	}
}

bool CSyntParadigm::RestrictToIdioms(const CSemanticClass& lexicalClass, CGrammarValueSet& values)
{
	const auto filter = [](const CCollocation* idiom, CGrammarValueSet& set) {
		return CGrammarValueExpression::Filter(idiom->GetRootItem().GetExpression(), set);
	};
	// A class without idioms sets no limit and leaves the values as they are.
	return lexicalClass.GetIdioms().IsEmpty() || NarrowByAlternatives(values, lexicalClass.GetIdioms(), filter);
}

bool CSyntParadigm::RestrictGrammarValues(const CSemanticClass& lexicalClass, CGrammarValueSet& values)
{
	const CGrammarCategoryTable& table = values.GetCategoryTable();
	// A universal set is tried against each paradigm, any other set only against paradigms that
	// share its table. Tables are compared by address.
	const bool isUniversal = &table == CGrammarCategoryTable::GetUniversal(&table);
	// Keeps the input, because values is cleared below to gather the results. The early return of
	// false leaves values untouched; a later one does not restore it.
	CGrammarValueSet given = values;
	if (isUniversal && !isOpen(lexicalClass) && !restrictToLexemes(lexicalClass, given))
		return false;

	values.Clear();
	bool isFound = false;
	const auto add = [&](const CGrammarValueSet& found) {
		isFound = true;
		if (isUniversal)
			values.UniteByCategories(found);
		else
			values.UniteCategories(found.GetCategoryTable().GetCategories(), found);
	};
	for (const CSyntParadigm* const paradigm : CSemanticDictionary::Of(&lexicalClass).SyntParadigms()) {
		if (!isUniversal && &table != &paradigm->GetCategoryTable())
			continue;
		const CGrammarValueSet converted = convertToParadigm(*paradigm, lexicalClass, given);
		if (converted.IsNull())
			continue;
		if (isOpen(lexicalClass)) {
			add(converted);
			continue;
		}
		for (const CLexeme& lexeme : lexemesOf(lexicalClass)) {
			CGrammarValueSet narrowed = converted;
			if (restrictToLexeme(*paradigm, lexeme, narrowed))
				add(narrowed);
		}
	}
	return isFound && RestrictToIdioms(lexicalClass, values);
}

bool CSyntParadigm::HaveSameGrammar(const CSemanticClass& a, const CSemanticClass& b)
{
	// Equal lists of grammemes are one list.
	const auto listOf = [](const auto& classOrLexeme) { return classOrLexeme.GetClassifyingGrammemes().data(); };
	// Idioms narrow the values of a class, and the lexemes of an open class don't tell all its
	// words, so neither kind ever counts as the same. Lexemes are compared pair by pair, so equal
	// ones in another order make the classes differ.
	return listOf(a) == listOf(b) && a.GetIdioms().IsEmpty() && b.GetIdioms().IsEmpty() && !isOpen(a) && !isOpen(b) &&
	       std::ranges::equal(lexemesOf(a), lexemesOf(b), {}, listOf, listOf);
}

// Grammar values of a paradigm's words.

bool CSyntParadigm::AllowsGrammemesOf(const CLexeme& lexeme) const
{
	const auto isAllowed = [expression = GetExpression()](TGrammeme grammeme) {
		return grammeme == UndefinedGrammeme || expression->AllowsGrammeme(grammeme);
	};
	// Null must be tested first, since isAllowed dereferences the expression; a paradigm without
	// one allows any lexeme.
	return GetExpression() == nullptr || std::ranges::all_of(lexeme.GetClassifyingGrammemes(), isAllowed);
}

bool CSyntParadigm::AcceptsLexeme(const CLexeme& lexeme) const
{
	if (!AllowsGrammemesOf(lexeme))
		return false;
	CGrammarValueSet values = CGrammarValueSet::Create(GetCategoryTable(), TValues::Defaults);
	return SelectGrammemesWithDefaults(lexeme.GetClassifyingGrammemes(), values) &&
	       CGrammarValueExpression::IsSatisfied(GetExpression(), values);
}

bool CSyntParadigm::SelectGrammemesWithDefaults(std::span<const TGrammeme> lexemeGrammemes,
                                                CGrammarValueSet& values) const
{
	Verify(&values.GetCategoryTable() == &GetCategoryTable(), "grammar values of another paradigm");
	return values.SelectGrammemesWithDefaults(lexemeGrammemes);
}

bool CSyntParadigm::MatchesSyntForm(std::span<const TGrammeme> classGrammemes, CGrammarValueSet& values) const
{
	Verify(&values.GetCategoryTable() == &GetCategoryTable(), "grammar values of another paradigm");
	return values.SelectSortedGrammemesWithDefaults(classGrammemes);
}

CGrammarValueSet CSyntParadigm::GetDefaultGrammarValue(const CGrammarValueSet& values) const
{
	CGrammarValueSet result = CGrammarValueSet::Create(values.GetCategoryTable(), TValues::Defaults);
	// Only the categories that classify a lexical class come from the given values; the others
	// keep their defaults. If the expression rejects that mix, the result is cleared.
	result.CopyCategoriesOfKinds({TGrammarCategoryKind::ClassifyingForLexicalClass}, values);
	if (!CGrammarValueExpression::Filter(GetExpression(), result))
		result.Clear();
	return result;
}

bool CSyntParadigm::FilterGrammarValueBySelectedVariants(std::uint32_t selectedForms, CGrammarValueSet& values) const
{
	const CCommunicativeParadigm* const forms = GetCommunicativeParadigm();
	// As many set bits as forms means that all are selected, so there is nothing to narrow. This
	// holds only while no bit beyond the last form is set.
	if (forms == nullptr || std::popcount(selectedForms) == forms->GetForms().Count())
		return true;
	CShortArray<const CCommunicativeForm*, 32> selected;
	for (int i = 0; i < forms->GetForms().Count(); ++i) {
		// Bit i stands for form i: 0b101 with three forms keeps forms 0 and 2.
		if ((selectedForms >> i & 1) != 0)
			selected.push_back(forms->GetForms()[i]);
	}
	return NarrowByAlternatives(values, selected, [](const CCommunicativeForm* form, CGrammarValueSet& set) {
		return CGrammarValueExpression::Filter(form->GetExpression(), set);
	});
}

// Levels.

void CSyntParadigm::MergeLevels(const CObjectList<CSyntParadigmLevel>& added, CGrammarCategoryKinds kinds,
                                CArray<const CSyntParadigmLevel*>& levels) const
{
	auto place = levels.begin(); // both lists ascend
	for (const CSyntParadigmLevel* const level : added) {
		const TGrammarCategory category = level->GetCategory();
		const CGrammarCategoryTable::CRun& run = GetCategoryTable().GetRun(category);
		if (!run.IsPresent() || !kinds.Contains(run.GetKind()))
			continue;
		// place only moves forward, which is right only while both lists ascend by category.
		// Merging categories 5 and 7 into 3 and 7 puts 5 before 7 and keeps the 7 already there,
		// giving 3, 5, 7. The iterator is taken anew from insert, as an insertion may invalidate
		// the old one.
		while (place != levels.end() && (*place)->GetCategory() < category)
			++place;
		if (place == levels.end() || (*place)->GetCategory() != category)
			place = levels.insert(place, level);
	}
}

static CGrammarCategoryKinds lexicalKinds(CSyntParadigm::TIdiomaticLevels idiomatic)
{
	using enum TGrammarCategoryKind;
	return idiomatic == CSyntParadigm::TIdiomaticLevels::With ? CGrammarCategoryKinds{LexicalSyntactic, Idiomatic}
	                                                          : CGrammarCategoryKinds{LexicalSyntactic};
}

void CSyntParadigm::CollectLevelsOfClass(const CSemanticClass& lexicalClass, CArray<const CSyntParadigmLevel*>& levels,
                                         TIdiomaticLevels idiomatic) const
{
	levels.clear();
	// Climbs from the class to its ancestors, so for a category that several of them have, the
	// level nearest to the class is kept.
	for (const CSemanticClass* c = &lexicalClass; c != nullptr; c = c->GetParent())
		MergeLevels(c->GetPrivateParadigmLevels(), lexicalKinds(idiomatic), levels);
}

void CSyntParadigm::CollectSharedLevels(CArray<const CSyntParadigmLevel*>& levels, TIdiomaticLevels idiomatic) const
{
	levels.clear();
	MergeLevels(GetLexicalLevels(), lexicalKinds(idiomatic), levels);
}

void CSyntParadigm::CollectLevels(const CSemanticClass& lexicalClass, CArray<const CSyntParadigmLevel*>& levels,
                                  TIdiomaticLevels idiomatic) const
{
	// The order decides who wins: the levels of the class go in before the lexical ones of the
	// paradigm, which then fill only categories that the class and its ancestors leave open.
	CollectLevelsOfClass(lexicalClass, levels, idiomatic);
	MergeLevels(GetUniversalLevels(), {TGrammarCategoryKind::UniversalSyntactic}, levels);
	MergeLevels(GetLexicalLevels(), lexicalKinds(idiomatic), levels);
}

const CSurfaceSlotInstance* CSemanticDictionary::FindDefaultSlotOccurrence() const
{
	for (const CSyntParadigm* const paradigm : SyntParadigms()) {
		for (const CSyntParadigmLevel* const level : paradigm->GetUniversalLevels()) {
			for (const CSyntForm* const form : *level) {
				for (const CSurfaceSlotInstance* const slot : form->GetSurfaceSlots()) {
					// The first match in the order of paradigms, levels, forms and slots is taken,
					// and only universal levels are searched. The result is null when there is
					// none.
					if (slot->IsEmergencySlot() && !slot->GetSlot().IsOfInternalClass())
						return slot;
				}
			}
		}
	}
	return nullptr;
}
