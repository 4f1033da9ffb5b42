/*
 * Answers how semantemes relate within their category: whether one is the category's undefined
 * one, and whether a sorted list satisfies another semanteme or a whole list of them. Semantemes
 * are compared by number alone, so the checks rest on two runs of numbers: the category's and that
 * of a semanteme with its descendants. CheckSemantemeList breaks its question down into calls of
 * CheckSemanteme.
 */
#include "dictionary/words/Semantemes.h"

#include "dictionary/SemanticDictionary.h"

bool CSemanticDictionary::IsUndefinedSemanteme(TSemanteme semanteme) const
{
	return SemantemeCategories()[Semantemes()[semanteme]->GetCategory()]->GetUndefinedSemanteme() == semanteme;
}

bool CSemanticDictionary::CheckSemanteme(std::span<const TSemanteme> list, TSemanteme semanteme,
                                         TSemantemeCheck check) const
{
	const auto covers = [this](TSemanteme ancestor, int descendant) {
		// A semanteme 40 with 3 descendants covers the numbers 40 to 43.
		return ancestor <= descendant && descendant <= ancestor + Semantemes()[ancestor]->GetDescendantCount();
	};

	const CSemantemeCategory& category = *SemantemeCategories()[Semantemes()[semanteme]->GetCategory()];
	const bool isUndefined = semanteme == category.GetUndefinedSemanteme();
	if (check == TSemantemeCheck::Reaches) {
		// The nearest value from the semanteme on decides: if it lies past the run of descendants,
		// so do the later ones.
		const auto value = std::ranges::lower_bound(list, semanteme);
		return isUndefined || (value != list.end() && covers(semanteme, *value));
	}

	const int first = category.GetFirstSemanteme();
	// In a category with first semanteme 10 and count 5, the list 3, 12, 40 gives 12, which is
	// below 15 and so is the value. The list 3, 40 gives 40 and leaves the category open.
	const auto value = std::ranges::lower_bound(list, first);
	const bool hasValue =
		value != list.end() && *value < first + category.GetSemantemeCount() && *value != UndefinedSemanteme;
	switch (check) {
	case TSemantemeCheck::Covers:
		return hasValue ? covers(semanteme, *value) : isUndefined;
	case TSemantemeCheck::Equals:
		return hasValue ? *value == semanteme : isUndefined;
	case TSemantemeCheck::Allows:
		return !hasValue || covers(semanteme, *value);
	case TSemantemeCheck::AllowsBothWays:
		return !hasValue || covers(semanteme, *value) || covers(*value, semanteme);
	case TSemantemeCheck::Admits:
		return !hasValue || *value == semanteme;
	case TSemantemeCheck::Reaches:
		break;
	}
	GenerateInternalError("no such check of semantemes");
}

bool CSemanticDictionary::CheckSemantemeList(std::span<const TSemanteme> list, std::span<const TSemanteme> required,
                                             TSemantemeCheck check) const
{
	const auto categoryOf = [this](TSemanteme semanteme) { return Semantemes()[semanteme]->GetCategory(); };
	for (auto semanteme = required.begin(); semanteme != required.end();) {
		const int category = categoryOf(*semanteme);
		bool holds = false;
		// Required semantemes of one category are alternatives, while different categories must
		// all hold. After a hit the loop still runs on, to step past the rest of the category. An
		// empty requirement holds.
		for (; semanteme != required.end() && categoryOf(*semanteme) == category; ++semanteme)
			holds = holds || CheckSemanteme(list, *semanteme, check);
		if (!holds)
			return false;
	}
	return true;
}
