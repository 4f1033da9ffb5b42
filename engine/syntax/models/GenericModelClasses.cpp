// What follows from the lexical classes of a generic model.

#include "syntax/models/GenericModel.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/SortedNumbers.h"

namespace {

// The index of a class among the meanings of a lexeme; -1 when it is none of them.
int findLexicalVariantIndex(const CLexeme& lexeme, const CSemanticClass& lexicalClass)
{
	// The binary search needs the variants in ascending order. Among 12, 30 and 45 the class 30
	// gets index 1; for 31 the search stops at 45, which differs, so the answer is -1.
	const std::span<const std::int32_t> variants = lexeme.GetLexicalVariants();
	const auto found = std::ranges::lower_bound(variants, lexicalClass.GetNumber());
	return found != variants.end() && *found == lexicalClass.GetNumber() ? static_cast<int>(found - variants.begin())
	                                                                     : -1;
}

// Lexemes that do not have the class among their meanings have no say. One that represents it is
// enough for false, and so is the lack of any lexeme with this meaning.
bool hasOnlyNonRepresentativeLexemes(const CSemanticClass& lexicalClass, std::span<const CLexeme* const> lexemes)
{
	bool hasLexeme = false;
	for (const CLexeme* lexeme : lexemes) {
		const int index = findLexicalVariantIndex(*lexeme, lexicalClass);
		if (index < 0)
			continue;
		if (!lexeme->IsNonRepresentativeOf(index))
			return false;
		hasLexeme = true;
	}
	return hasLexeme;
}

bool isPairedWithLexeme(const CSemanticClass& lexicalClass, std::span<const CLexeme* const> lexemes,
                        const CSemanticDictionary& dictionary)
{
	return std::ranges::any_of(lexemes, [&](const CLexeme* lexeme) {
		return dictionary.HasLexemeClassPair(lexeme->GetNumber(), lexicalClass.GetNumber()) &&
		       findLexicalVariantIndex(*lexeme, lexicalClass) >= 0;
	});
}

bool isIdiomBoundToSlots(const CCollocation* idiom) { return idiom->GetRootItem().HasSlotRestriction(); }

} // namespace

// Covers all classes of the family and not just the active ones, so the sets remain usable when
// ActiveClasses changes. A mark is removed as well as added, which lets the method run again over
// old results.
void CGenericModel::ComputeClassProperties()
{
	const CSemanticDictionary& dictionary = GetDictionary();
	for (int i = 0; i < Family->ClassCount(); ++i) {
		const CSemanticClass& lexicalClass = GetClass(i);
		const auto mark = [i](CDynamicBitSet& classes, bool belongs) { belongs ? classes.Add(i) : classes.Remove(i); };
		// Relies on the order of the enumerators: Pronoun and those after it count.
		mark(Family->HyperonymClasses, lexicalClass.GetHyperonymType() >= CSemanticClass::THyperonymType::Pronoun);
		mark(Family->ControlledClasses, lexicalClass.IsControlled());
		mark(Family->PronounClasses, lexicalClass.IsPronoun());
		mark(Family->RefControllableClasses, lexicalClass.CanBeReferentiallyControlled());
		mark(Family->ClassesWithIdioms, !lexicalClass.GetIdioms().IsEmpty());
		mark(Family->ClassesWithRestrictedIdioms, std::ranges::any_of(lexicalClass.GetIdioms(), isIdiomBoundToSlots));
		// This mark and the next depend on the lexemes of the model too, while those above follow
		// from the class alone.
		mark(Family->ClassesMarkedByLexeme, hasOnlyNonRepresentativeLexemes(lexicalClass, Lexemes));
		mark(Family->ClassesWithLexemeEntry, isPairedWithLexeme(lexicalClass, Lexemes, dictionary));
	}
}

// Built anew from the active classes, so it has to be called again when these change, or the ids
// and semantemes of dropped classes would remain.
void CGenericModel::CollectClassIds()
{
	Family->ClassIds.clear();
	Family->ClassSemantemes.clear();
	Family->HasClassFlag80 = Family->HasClassFlag100 = false;
	for (const int index : ActiveClasses) {
		const CSemanticClass& lexicalClass = GetClass(index);
		const CClassChain chain(&lexicalClass);
		for (int i = 0; i < chain.Count(); ++i)
			InsertSorted(Family->ClassIds, chain[i]);
		MergeSorted(Family->ClassSemantemes, lexicalClass.GetSemantemes());
		// One class sets at most one of the flags, but different classes may set both.
		if (lexicalClass.IsNormal())
			Family->HasClassFlag80 = true;
		else if (lexicalClass.IsGrammatical())
			Family->HasClassFlag100 = true;
	}
}

// Null when no class has a value.
CGrammarValueSet CGenericModel::uniteParadigmValuesOfClasses() const
{
	CGrammarValueSet united;
	CShortArray<const CSemanticClass*, 8> different; // few of a word's meanings are
	for (const int index : ActiveClasses) {
		const CSemanticClass& lexicalClass = GetClass(index);
		const auto isSame = [&](const CSemanticClass* known) {
			return CSyntParadigm::HaveSameGrammar(*known, lexicalClass);
		};
		// A class with the same grammar as an earlier one would add nothing to the union. The list
		// also keeps classes that turn out to have no value, so that others like them are skipped
		// too.
		if (std::ranges::any_of(different, isSame))
			continue;
		different.push_back(&lexicalClass);
		CGrammarValueSet value = ParadigmGrammarValue;
		if (UseClassGrammemes ? Paradigm->MatchesSyntForm(lexicalClass.GetClassifyingGrammemes(), value)
		                      : CSyntParadigm::RestrictGrammarValues(lexicalClass, value))
			united.Unite(value);
	}
	return united;
}

void CGenericModel::RecomputeParadigmGrammarValue()
{
	// A pair of value and classes is remembered as settled only when uniting changed nothing.
	// After a change the next call calculates again, until the value repeats itself.
	if (ParadigmGrammarValue != settledParadigmValue || ActiveClasses != settledClasses) {
		CGrammarValueSet united = uniteParadigmValuesOfClasses();
		if (united == ParadigmGrammarValue) {
			settledParadigmValue = ParadigmGrammarValue;
			settledClasses = ActiveClasses;
		} else if (united.IsNull()) {
			ParadigmGrammarValue.Clear();
		} else {
			ParadigmGrammarValue = std::move(united);
		}
	}

	// Stands outside the test above because it also depends on GrammarValue, which may have
	// changed while the settled pair has not.
	if (DerivedKey == 0 && !UseClassGrammemes)
		ParadigmGrammarValue.IntersectCategoriesOfKinds({TGrammarCategoryKind::Idiomatic}, GrammarValue);
}

bool CGenericModel::IsActiveClass(const CSemanticClass& lexicalClass) const
{
	return std::ranges::any_of(ActiveClasses, [&](int index) { return &GetClass(index) == &lexicalClass; });
}

bool CGenericModel::SelectedClassesHaveId(const CDynamicBitSet& classes, std::int32_t classId) const
{
	// The question to the whole model comes first, and a miss there spares the walk through the
	// classes.
	return HasClassId(classId) &&
	       std::ranges::any_of(classes, [&](int index) { return GetClass(index).HasAncestor(classId); });
}
