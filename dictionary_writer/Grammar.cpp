/*
 * Numbers grammatical categories and grammemes in the order in which they are added and writes
 * them to the dictionary. The grammemes of a category have consecutive numbers, so a grammeme's
 * place in its category is its number less the category's first one; the bits of the category
 * tables and the loops in Write build on that. CBitLayout gives the chosen categories their bits,
 * and AddCategoryTable turns this layout into a record. Tables and Write cover the categories
 * known at the time of the call, so categories must be added before either.
 */
#include "dictionary_writer/Grammar.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

TGrammarCategory CGrammar::AddCategory(CCategory category)
{
	Verify(!HasCategory(category.Name), "two grammatical categories are called " + Utf8Str(category.Name));
	const auto number = static_cast<TGrammarCategory>(categories.size());
	// The size of categoryOfGrammeme is the next free number. If three grammemes exist, a category
	// of two gets 3 as its first and the numbers 3 and 4.
	firstGrammemes.push_back(static_cast<TGrammeme>(categoryOfGrammeme.size()));
	for (const std::u16string& name : category.Grammemes) {
		const auto grammeme = static_cast<TGrammeme>(categoryOfGrammeme.size());
		Verify(grammemesByName.emplace(name, grammeme).second, "two grammemes are called " + Utf8Str(name));
		categoryOfGrammeme.push_back(number);
	}
	categories.push_back(std::move(category));
	return number;
}

TGrammeme CGrammar::Grammeme(std::u16string_view name) const
{
	const auto found = grammemesByName.find(name);
	Verify(found != grammemesByName.end(), "no grammeme is called " + Utf8Str(name));
	return found->second;
}

TGrammarCategory CGrammar::Category(std::u16string_view name) const
{
	const auto found = std::ranges::find(categories, name, &CCategory::Name);
	Verify(found != categories.end(), "no grammatical category is called " + Utf8Str(name));
	return static_cast<TGrammarCategory>(found - categories.begin());
}

// Sorts by number, not by the order of the names; a name given twice stays in the list twice.
std::vector<TGrammeme> CGrammar::Grammemes(std::initializer_list<std::u16string_view> names) const
{
	std::vector<TGrammeme> grammemes;
	for (const std::u16string_view name : names)
		grammemes.push_back(Grammeme(name));
	std::ranges::sort(grammemes);
	return grammemes;
}

namespace {

// Gives the categories of a table their bits: kind after kind, each kind in words of its own.
class CBitLayout {
public:
	struct CRun {
		int FirstBit = 0;
		int BitCount = 0;
	};
	// A category that was not chosen keeps a run of no bits.
	std::vector<CRun> Runs; // by category
	std::int32_t FirstWords[GrammarCategoryKindCount];
	std::int32_t WordCounts[GrammarCategoryKindCount];

	CBitLayout(const std::vector<CGrammar::CCategory>& categories, std::span<const TGrammarCategory> chosen,
	           CGrammar::TUndefinedValues undefined)
		: Runs(categories.size())
	{
		for (int kind = 0; kind < GrammarCategoryKindCount; ++kind) {
			FirstWords[kind] = nextBit / 32;
			for (const TGrammarCategory number : chosen) {
				const CGrammar::CCategory& category = categories[number];
				// The undefined value takes one more bit, behind those of the grammemes.
				const bool hasUndefined =
					category.CanBeUndefined && undefined == CGrammar::TUndefinedValues::AsInGrammar;
				if (static_cast<int>(category.Kind) == kind)
					Runs[number] = addRun(static_cast<int>(category.Grammemes.size()) + hasUndefined);
			}
			// Closes the last word of this kind, so that the next kind begins in a fresh one. A
			// kind without categories counts 0 words.
			beginWord();
			WordCounts[kind] = nextBit / 32 - FirstWords[kind];
		}
	}

	int WordCount() const { return nextBit / 32; }

private:
	int nextBit = 0;

	// Rounds up, but leaves a full word alone: 38 becomes 64, and 64 stays 64.
	void beginWord() { nextBit = (nextBit + 31) / 32 * 32; }
	// A run of up to 32 bits never crosses a word: with 28 bits used, a run of 6 would end at 34,
	// so it starts at bit 32. A longer run starts at a word and leaves the rest of its last word
	// empty: 40 bits from 0 put the next run at 64.
	CRun addRun(int bitCount)
	{
		if (nextBit % 32 + bitCount > 32)
			beginWord();
		const int firstBit = nextBit;
		nextBit += bitCount;
		if (bitCount >= 32)
			beginWord();
		return {firstBit, bitCount};
	}
};

} // namespace

CLabel CGrammar::AddCategoryTable(CDictionaryFile& file, std::span<const TGrammarCategory> chosen,
                                  TUndefinedValues undefined)
{
	const CBitLayout layout(categories, chosen, undefined);

	CRecord runs;
	runs.Int32(static_cast<int>(categories.size()));
	std::vector<std::int32_t> defaultWords(layout.WordCount());
	for (std::size_t i = 0; i < categories.size(); ++i) {
		const auto [firstBit, bitCount] = layout.Runs[i];
		runs.Int32(static_cast<int>(categories[i].Kind)).Int16(static_cast<int>(categories[i].Grammemes.size()));
		runs.Int16(bitCount).Int16(firstBit).Int16(0);
		// Sets the whole run, the undefined value included where it has a bit.
		for (int bit = firstBit; bit < firstBit + bitCount; ++bit)
			defaultWords[bit / 32] |= static_cast<std::int32_t>(1u << bit % 32);
	}

	std::vector<std::uint16_t> bits;
	std::vector<std::int32_t> otherBitsInWord;
	for (std::size_t grammeme = 0; grammeme < categoryOfGrammeme.size(); ++grammeme) {
		const TGrammarCategory category = categoryOfGrammeme[grammeme];
		const auto [firstBit, bitCount] = layout.Runs[category];
		const int bit = firstBit + static_cast<int>(grammeme) - firstGrammemes[category];
		// Grammemes of a category outside the table have no bit and get -1, which is 65535 in 16
		// bits.
		bits.push_back(static_cast<std::uint16_t>(bitCount == 0 ? -1 : bit));
		// A run of 4 bits from bit 33 gives 15 << 1 = 30; for its second grammeme, at bit 34, the
		// others are 30 & ~4 = 26. Runs of 32 bits or more get 0, as a shift by 32 is undefined.
		const std::uint32_t run = bitCount < 32 ? ((1u << bitCount) - 1) << firstBit % 32 : 0;
		otherBitsInWord.push_back(static_cast<std::int32_t>(run & ~(1u << bit % 32)));
	}

	const auto ofKind = [&](TGrammarCategoryKind kind) {
		std::vector<std::uint16_t> numbers;
		std::ranges::copy_if(chosen, std::back_inserter(numbers),
		                     [&](TGrammarCategory category) { return categories[category].Kind == kind; });
		return ShortListOf(numbers);
	};
	CImage& image = file.Image;
	const auto add = [&](const CRecord& list) { return image.Add(list); };
	CRecord table;
	table.Reference(add(ShortListOf(bits)), 16).Reference(add(runs), 16).Int16(layout.WordCount() * 4);
	table.Reference(add(ListOf(layout.FirstWords)), 16).Reference(add(ListOf(layout.WordCounts)), 16);
	table.Reference(add(ShortListOf(chosen)), 16);
	table.Reference(add(ofKind(TGrammarCategoryKind::Morphological)), 16);
	table.Reference(add(ofKind(TGrammarCategoryKind::ClassifyingForLexeme)), 16);
	table.Reference(add(ofKind(TGrammarCategoryKind::ClassifyingForLexicalClass)), 16);
	// Tables are numbered through the whole grammar, in the order of the calls.
	table.Reference(add(ListOf(otherBitsInWord)), 16).Int16(categoryTableCount++);
	table.Reference(add(ListOf(defaultWords)), 16);
	return image.Add(table);
}

void CGrammar::Write(CDictionary& dictionary)
{
	CImage& image = dictionary.Image;
	std::vector<CLabel> categoryRecords, grammemeRecords;
	CKeyedTable categoriesByName, namedGrammemes;
	CToolIds categoryIds, grammemeIds;
	for (std::size_t i = 0; i < categories.size(); ++i) {
		const CCategory& category = categories[i];
		const auto number = static_cast<std::int32_t>(i);
		const CLabel name = image.AddText(category.Name);
		CRecord record;
		record.Int32(static_cast<int>(category.Kind)).Int16(static_cast<int>(category.Grammemes.size()));
		record.Reference(name, 16).Int16(firstGrammemes[i]);
		// The default is looked up by name only here, so a name that is no grammeme fails now and
		// not in AddCategory.
		record.Int16(DefaultGrammeme(static_cast<TGrammarCategory>(i)));
		categoryRecords.push_back(image.Add(record));
		categoriesByName.Add(category.Name, name, number);
		categoryIds.Add(
			dictionary.Name(TDictionaryObjectType::GrammarCategoryInfo, categoryRecords.back(), category.Name), number);

		for (const std::u16string& grammemeName : category.Grammemes) {
			const CLabel text = image.AddText(grammemeName);
			// Records are added in the order in which AddCategory gave the numbers, so their count
			// so far is the number of this grammeme.
			const auto grammeme = static_cast<std::int32_t>(grammemeRecords.size());
			grammemeRecords.push_back(image.Add(CRecord().Reference(text, 16).Int16(0).Int16(number)));
			namedGrammemes.Add(grammemeName, text, grammeme);
			grammemeIds.Add(dictionary.Name(TDictionaryObjectType::GrammemeInfo, grammemeRecords.back(), grammemeName),
			                grammeme);
		}
	}

	dictionary.Set(&CMainHeader::GrammarCategories, image.Add(ListOf(categoryRecords)));
	dictionary.Set(&CMainHeader::Grammemes, image.Add(ListOf(grammemeRecords)));
	dictionary.Set(&CMainHeader::CategoriesByName, std::move(categoriesByName).AddTo(image));
	dictionary.Set(&CMainHeader::GrammemesByName, std::move(namedGrammemes).AddTo(image));
	dictionary.SetToolIds(std::move(categoryIds), &CMainHeader::CategoriesByTarvikId, &CMainHeader::CategoryTarvikIds);
	dictionary.SetToolIds(std::move(grammemeIds), &CMainHeader::GrammemesByTarvikId, &CMainHeader::GrammemeTarvikIds);

	std::vector<TGrammarCategory> all;
	for (std::size_t i = 0; i < categories.size(); ++i)
		all.push_back(static_cast<TGrammarCategory>(i));
	// Both tables have the same layout, but each is a record of its own with its own number.
	dictionary.Set(&CMainHeader::UniversalCategoryTable, AddCategoryTable(dictionary, all));
	dictionary.Set(&CMainHeader::LexicalCategoryTable, AddCategoryTable(dictionary, all));
}

} // namespace DictionaryWriter
