/*
 * Keeps one semanteme for each category, packed into bit fields of 32-bit words. The setters all
 * end in store and the tests read through GetCategoryValue, so these two must agree on the layout.
 * A category that carries nothing holds its undefined semanteme rather than a separate mark. A
 * value must come from one of the creating functions before it is read or changed, because they
 * attach the dictionary and size the words.
 */
#include "dictionary/words/SemanticValue.h"

#include "foundation/XmlLog.h"

CSemanticValue CSemanticValue::CreateUndefined(const CSemanticDictionary& dictionary)
{
	CSemanticValue value;
	value.dictionary = &dictionary;
	// Rounded up to whole words: 33 bits take (33 + 31) / 32 = 2 words. The words must have their
	// size before store writes into them.
	value.words = CBitWords((dictionary.Header().SemanticValueBits + 31) / 32);
	for (const CSemantemeCategory* const category : dictionary.SemantemeCategories())
		value.store(*category, category->GetUndefinedSemanteme());
	return value;
}

CSemanticValue CSemanticValue::CreateFromSemantemes(const CSemantemeList& semantemes)
{
	// The dictionary is found from the address of the list, so the list must lie in the dictionary
	// itself; a copy made elsewhere won't do.
	CSemanticValue value = CreateUndefined(CSemanticDictionary::Of(&semantemes));
	value.SetSemantemes(semantemes);
	return value;
}

CSemanticValue CSemanticValue::CopyFor(const CSemanticDictionary& target) const
{
	const int bits = GetDictionary().Header().SemanticValueBits;
	// Only the sizes are compared. The words are then copied as they are, which relies on both
	// dictionaries giving a category the same place and numbering.
	Verify(bits == target.Header().SemanticValueBits, "two dictionaries have different semantemes");
	const int wordCount = (bits + 31) / 32;
	CSemanticValue copy;
	copy.dictionary = &target;
	copy.words = CBitWords(wordCount);
	std::copy_n(words.Words(), wordCount, copy.words.OwnWords());
	return copy;
}

// A category's field holds the number of its semanteme, counted from the category's first.

TSemanteme CSemanticValue::GetCategoryValue(int number) const
{
	const CSemantemeCategory& category = getCategory(number);
	const std::uint32_t word = words.Words()[category.GetBitPosition() / 32];
	// The mask is already in its place within the word, so it is applied before the shift. A field
	// at bit 37 lies in word 1 and is shifted by 5; if it holds 3 and the category starts at
	// semanteme 120, the result is 123.
	return category.GetFirstSemanteme() + ((word & category.GetFieldMask()) >> category.GetBitPosition() % 32);
}

void CSemanticValue::store(const CSemantemeCategory& category, TSemanteme semanteme)
{
	const std::uint32_t field = static_cast<std::uint32_t>(semanteme - category.GetFirstSemanteme())
	                            << category.GetBitPosition() % 32;
	// Bits outside the mask would alter neighbouring categories. For a two-bit field at bit 4 the
	// mask is 0x30; offset 5 gives 0x50, whose bit 0x40 falls outside, and the check fails before
	// the word is touched.
	Verify((field & ~category.GetFieldMask()) == 0, "a semanteme doesn't fit the field of its category");
	std::uint32_t& word = words.OwnWords()[category.GetBitPosition() / 32];
	word = (word & ~category.GetFieldMask()) | field;
}

bool CSemanticValue::IsCategoryUndefined(int category) const
{
	return GetCategoryValue(category) == getCategory(category).GetUndefinedSemanteme();
}

bool CSemanticValue::ContainsSemanteme(TSemanteme semanteme) const
{
	const CSemanteme& required = getSemanteme(semanteme);
	const int value = GetCategoryValue(required.GetCategory());
	// The descendants of a semanteme are numbered right after it: semanteme 10 with 3 descendants
	// covers 10 to 13.
	return value >= semanteme && value <= semanteme + required.GetDescendantCount();
}

bool CSemanticValue::MatchesSemantemes(std::span<const TSemanteme> semantemes) const
{
	// Semantemes of one category are alternatives, while different categories must all be met. For
	// categories 2, 2, 5 one of the first two and the third must hold. A category that returned
	// after another would start a new run and be required again, so equal ones must stand
	// together. An empty list matches.
	for (std::size_t i = 0; i < semantemes.size();) {
		const int category = getSemanteme(semantemes[i]).GetCategory();
		bool isContained = false;
		for (; i < semantemes.size() && getSemanteme(semantemes[i]).GetCategory() == category; ++i)
			isContained = isContained || ContainsSemanteme(semantemes[i]);
		if (!isContained)
			return false;
	}
	return true;
}

void CSemanticValue::SetSemanteme(TSemanteme semanteme)
{
	store(getCategory(getSemanteme(semanteme).GetCategory()), semanteme);
}

void CSemanticValue::SetSemantemes(std::span<const TSemanteme> semantemes)
{
	for (const TSemanteme semanteme : semantemes)
		SetSemanteme(semanteme);
}

void CSemanticValue::SetCategoryUndefined(int category)
{
	store(getCategory(category), getCategory(category).GetUndefinedSemanteme());
}

void CSemanticValue::ResetSemantemeCategory(TSemanteme semanteme)
{
	// The semanteme only names the category: the field is reset even if it holds a different one.
	SetCategoryUndefined(getSemanteme(semanteme).GetCategory());
}

void CSemanticValue::ResetSemantemeCategories(std::span<const TSemanteme> semantemes)
{
	for (const TSemanteme semanteme : semantemes)
		ResetSemantemeCategory(semanteme);
}

void WriteSemanticValue(CXmlLog& log, const CSemanticValue& value)
{
	// This return comes before the dictionary is asked for, so a null value fails only when the
	// log is enabled.
	if (!log.IsEnabled())
		return;
	const CSemanticDictionary& dictionary = value.GetDictionary();
	CArray<std::pair<std::u16string_view, std::u16string_view>> semantemes; // by the names of their categories
	for (int i = 0; i < dictionary.SemantemeCategories().Count(); ++i) {
		if (!value.IsCategoryUndefined(i))
			semantemes.emplace_back(dictionary.SemantemeCategories()[i]->GetName(),
			                        dictionary.Semantemes()[value.GetCategoryValue(i)]->GetName());
	}
	// Orders the attributes by category name instead of category index.
	std::ranges::sort(semantemes);
	log.OpenNode(u"SemanticValue");
	for (const auto& [category, semanteme] : semantemes)
		log.AddStringAttribute(category, semanteme);
	log.CloseNode();
}
