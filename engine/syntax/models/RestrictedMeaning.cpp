/*
 * Tests a class against the classes and semantemes that a restriction lists, and replaces the
 * classifying part of a grammar value by that of another class.
 */
#include "syntax/models/RestrictedMeaning.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/SemanticClass.h"

bool HasRestrictedMeaning(const CSemanticSlotFilling& meanings, const CSemanticClass& filler)
{
	return (meanings.GetClasses().empty() || filler.IsInClassList(meanings.GetClasses())) &&
	       (meanings.GetSemantemes().empty() ||
	        CSemanticDictionary::Of(&filler).CoversSemantemeList(filler.GetSemantemes(), meanings.GetSemantemes()));
}

CGrammarValueSet GetValueWithCoreClass(CGrammarValueSet value, const CSemanticClass& coreClass)
{
	// Must come first, or classifying grammemes of the outer word would remain beside those of the
	// core class.
	value.ClearCategories(value.GetCategoryTable().GetClassCategories());
	value.AddSortedGrammemesWithDefaults(coreClass.GetClassifyingGrammemes());
	return value;
}
