/*
 * Gives a node another class and rewrites its meaning to match. The value is updated while the
 * node still has its former class, since that tells which categories to clear. The semantemes of
 * the new class go in first; over them go the substitutes chosen for what the source class
 * implied, and the values in which the node differed from its source. CImpliedSemantemes finds the
 * substitutes by comparing what the words for the new class say in a category.
 */
#include "synthesis/collocations/ClassChange.h"

#include "dictionary/words/LexicalizedClasses.h"
#include "dictionary/words/Semantemes.h"
#include "semantics/structure/Constituent.h"
#include "semantics/structure/NamedProperties.h"

namespace {

// Descendants are numbered right after their ancestor, so a range check is enough: 100 with 3
// descendants covers 100 to 103, itself included.
bool covers(const CSemanticDictionary& dictionary, TSemanteme ancestor, TSemanteme semanteme)
{
	return semanteme >= ancestor && semanteme <= ancestor + dictionary.Semantemes()[ancestor]->GetDescendantCount();
}

// Decides what becomes of the semantemes that only the former word of a node implied.
class CImpliedSemantemes {
public:
	CImpliedSemantemes(const CSemanticDictionary& dictionary, const CSemanticClass& meaning) : dictionary(dictionary)
	{
		CReachedClasses visited;
		CollectLexicalizedClasses(meaning, words, visited);
	}

	// What the new words let a node say in place of the semanteme; nothing if they are to speak for themselves.
	std::optional<TSemanteme> Choose(TSemanteme semanteme) const
	{
		const CSemantemeCategory& category =
			*dictionary.SemantemeCategories()[dictionary.Semantemes()[semanteme]->GetCategory()];
		const CValues values = collectValues(category);
		const auto coversIt = [&](TSemanteme value) { return covers(dictionary, value, semanteme); };
		// In a propagated category the semanteme stays if no word says anything there, or if some
		// word says the same or something more general.
		if (category.IsPropagated() && (values.empty() || std::ranges::any_of(values, coversIt)))
			return semanteme;
		// A single value replaces the semanteme. With several, the semanteme survives only if one
		// of them lies at or below it: where 100 covers 100 to 103, values 102 and 110 keep it,
		// while 110 and 120 give nothing.
		if (values.size() == 1)
			return values[0];
		const auto isCovered = [&](TSemanteme value) { return covers(dictionary, semanteme, value); };
		return std::ranges::any_of(values, isCovered) ? std::optional(semanteme) : std::nullopt;
	}

private:
	using CValues = CShortArray<TSemanteme, 8>;

	const CSemanticDictionary& dictionary;
	CReachedClasses words; // that may express the new class

	// What each of them says in the category.
	CValues collectValues(const CSemantemeCategory& category) const
	{
		const TSemanteme first = category.GetFirstSemanteme();
		CValues values;
		bool isLeftOpen = false; // by one that goes on with later categories
		for (const CSemanticClass* const word : words) {
			const std::span<const TSemanteme> semantemes = word->GetSemantemes();
			// The search relies on sorted semantemes. For a category of 50 to 59, a word with 12,
			// 53, 80 says 53; one with 12, 80 leaves the category open; one with 12 alone isn't
			// counted at all.
			const auto value = std::ranges::lower_bound(semantemes, first);
			if (value == semantemes.end())
				continue;
			if (*value < first + category.GetSemantemeCount())
				values.push_back(*value);
			else
				isLeftOpen = true;
		}
		// Added once, however many words leave the category open, so that the value of one word
		// doesn't pass for the choice of all.
		if (!values.empty() && isLeftOpen)
			values.push_back(category.GetUndefinedSemanteme());
		return values;
	}
};

} // namespace

void UpdateSemanticValueForClass(CSemanticValue& value, const CConstituent& constituent, const CSemanticClass& newClass,
                                 const CSemanticClass* termClass)
{
	const CSemanticClass& formerClass = *constituent.Class;
	if (IsSemanticClassDescendantOf(formerClass, newClass))
		return;
	if (value.IsNull()) {
		value = CSemanticValue::CreateUndefined(CSemanticDictionary::Of(&newClass));
		value.SetSemantemes(newClass.GetSemantemes());
		return;
	}

	// Both lists have to be filled before the resets below, which clear the values that they are
	// read from.
	CShortArray<TSemanteme, 8> chosen, kept;
	if (constituent.SourceClass != nullptr) {
		const CSemanticDictionary& dictionary = value.GetDictionary();
		const CImpliedSemantemes implied(dictionary, termClass != nullptr ? *termClass : newClass);
		for (const TSemanteme semanteme : constituent.SourceClass->GetSemantemes()) {
			const TSemanteme present = value.GetCategoryValue(dictionary.Semantemes()[semanteme]->GetCategory());
			// The node no longer says what its source class implied, so this was set on purpose
			// and outlives the change.
			if (present != semanteme)
				kept.push_back(present);
			else if (const std::optional<TSemanteme> choice = implied.Choose(semanteme))
				chosen.push_back(*choice);
		}
		value.ResetSemantemeCategories(constituent.SourceClass->GetSemantemes());
	}
	// The later calls go over the earlier ones: the new class first, then the substitutes, then
	// the node's own values.
	value.ResetSemantemeCategories(formerClass.GetSemantemes());
	value.SetSemantemes(newClass.GetSemantemes());
	value.SetSemantemes(chosen);
	value.SetSemantemes(kept);
}

void ChangeClassByCollocation(CConstituent& node, const CSemanticClass& newClass, const CSemanticClass* termClass,
                              TClassChange change)
{
	const CSemanticClass& formerClass = *node.Class;
	const bool isGeneralised = IsSemanticClassDescendantOf(formerClass, newClass);
	if (isGeneralised && change == TClassChange::IfNeeded)
		return;
	// Has to come before SetClass: the update reads the former class from the node.
	UpdateSemanticValueForClass(node.SemanticValue, node, newClass, termClass);
	node.SetClass(&newClass);
	const std::int32_t listed[] = {newClass.GetNumber()};
	if (formerClass.IsRepresentedByAnyListed(listed))
		return;
	// After a real change the source class no longer describes the node; without it, a later
	// update skips the comparison with the source. A mere generalisation keeps it.
	if (!isGeneralised) {
		node.SourceClass = nullptr;
		node.SourceSyntParadigm = nullptr;
	}
	AddNamedProperty(node.NamedProperties, ClassChangedByCollocationProperty);
}
