/*
 * Numbers semantemes so that a range check tells whether one lies under another, and writes them
 * with their categories into the dictionary. AddCategory gives out the numbers in the order of
 * adding, and they are also the positions in the lists that Write makes, so the categories must
 * all be added before Write. Inherit and Covers go by category and use the first value that a list
 * has in it.
 */
#include "dictionary_writer/Semantemes.h"

#include "dictionary_writer/Dictionary.h"

#include <bit>

namespace DictionaryWriter {

void CSemantemes::AddCategory(std::u16string name, const std::vector<CSemantemeDescription>& descriptions,
                              CSemantemeCategoryProperties properties)
{
	const int category = static_cast<int>(categories.size());
	const int first = static_cast<int>(semantemes.size());
	for (const CSemantemeDescription& description : descriptions)
		add(description, category);
	// Count leaves out the undefined semanteme, which is added only afterwards. If three
	// semantemes have the numbers 5 to 7, it gets 8, which is FirstSemanteme + Count; Covers and
	// Write rely on that.
	categories.push_back({std::move(name), first, static_cast<int>(semantemes.size()) - first, properties});
	// The number behind them says that a meaning has nothing of the category.
	add({u"Undefined" + categories.back().Name}, category);
}

// Descendants follow what stands above them.
void CSemantemes::add(const CSemantemeDescription& description, int category)
{
	// Numbering is depth first. With A above B and D, and B above C, they get 0, 1, 3 and 2 for A,
	// B, D and C, so A has the 3 numbers after it as descendants and B has 1.
	const std::size_t number = semantemes.size();
	Verify(semantemesByName.emplace(description.Name, static_cast<TSemanteme>(number)).second,
	       "two semantemes are called " + Utf8Str(description.Name));
	semantemes.push_back({description.Name, category, 0});
	for (const CSemantemeDescription& descendant : description.Descendants)
		add(descendant, category);
	// Accessed by number again, since the vector may have been reallocated while descendants were
	// added.
	semantemes[number].DescendantCount = static_cast<int>(semantemes.size() - number) - 1;
}

TSemanteme CSemantemes::Semanteme(std::u16string_view name) const
{
	const auto found = semantemesByName.find(name);
	Verify(found != semantemesByName.end(), "no semanteme is called " + Utf8Str(name));
	return found->second;
}

std::uint16_t CSemantemes::Category(std::u16string_view name) const
{
	const auto found = std::ranges::find(categories, name, &CCategory::Name);
	Verify(found != categories.end(), "no category of semantemes is called " + Utf8Str(name));
	return static_cast<std::uint16_t>(found - categories.begin());
}

std::vector<TSemanteme> CSemantemes::Semantemes(std::initializer_list<std::u16string_view> names) const
{
	std::vector<TSemanteme> numbers;
	for (const std::u16string_view name : names)
		numbers.push_back(Semanteme(name));
	std::ranges::sort(numbers);
	return numbers;
}

// The pointer leads into the list and is valid only until the list changes.
const TSemanteme* CSemantemes::findInCategoryOf(const std::vector<TSemanteme>& list, TSemanteme semanteme) const
{
	const auto categoryOf = [this](TSemanteme number) { return semantemes.at(number).Category; };
	const auto found = std::ranges::find(list, categoryOf(semanteme), categoryOf);
	return found != list.end() ? &*found : nullptr;
}

// An own value keeps out inherited ones of its category, and so does the undefined semanteme, as
// it belongs to the category too. Of several inherited in one category, the first is taken.
void CSemantemes::Inherit(std::vector<TSemanteme>& own, const std::vector<TSemanteme>& inherited) const
{
	for (const TSemanteme semanteme : inherited) {
		if (findInCategoryOf(own, semanteme) == nullptr)
			own.push_back(semanteme);
	}
	std::ranges::sort(own);
}

bool CSemantemes::Covers(const std::vector<TSemanteme>& list, TSemanteme required) const
{
	// In the example at add, a required B is met by 1 and 2, but not by 3.
	if (const TSemanteme* const value = findInCategoryOf(list, required))
		return *value >= required && *value <= required + semantemes[required].DescendantCount;
	const CCategory& category = categories[semantemes[required].Category];
	// With no value of the category in the list, only its undefined semanteme is met.
	return required == category.FirstSemanteme + category.Count;
}

void CSemantemes::Write(CDictionary& dictionary)
{
	CImage& image = dictionary.Image;

	std::vector<CLabel> categoryRecords;
	std::vector<std::uint16_t> categoriesOfOriginal;
	int nextBit = 0;
	for (const CCategory& category : categories) {
		// The width has room for 0 to Count, so that the undefined semanteme fits too: a Count of
		// 3 takes two bits, 4 takes three. No field crosses a 32-bit word: at bit 30 two bits
		// still fit, but three move on to bit 32.
		const int width = std::bit_width(static_cast<unsigned>(category.Count));
		if (nextBit % 32 + width > 32)
			nextBit = (nextBit + 31) / 32 * 32;
		CRecord record;
		record.Bits(32, ((1u << width) - 1) << nextBit % 32).Int16(category.FirstSemanteme);
		record.Int16(category.FirstSemanteme + category.Count).Int16(category.Count);
		record.Reference(image.AddText(category.Name), 16).Int16(nextBit);
		const CSemantemeCategoryProperties& properties = category.Properties;
		record.Bits(5, static_cast<std::uint32_t>(properties.Kind)).Flag(properties.IsPropagated).Bits(10, 0);
		record.Int32(properties.Weight.Units());
		// Must come before the push_back below, while the size is still the number of this
		// category.
		if (properties.StaysWithOriginal)
			categoriesOfOriginal.push_back(static_cast<std::uint16_t>(categoryRecords.size()));
		categoryRecords.push_back(image.Add(record));
		dictionary.Name(TDictionaryObjectType::SemantemeCategoryInfo, categoryRecords.back(), category.Name);
		nextBit += width;
	}

	std::vector<CLabel> semantemeRecords;
	CToolIds toolIds;
	for (const CSemanteme& semanteme : semantemes) {
		const auto number = static_cast<std::int32_t>(semantemeRecords.size());
		CRecord record;
		record.Bits(10, semanteme.Category).Reference(image.AddText(semanteme.Name), 16);
		// Six bits for descendants and ten for the category leave room for values up to 63 and
		// 1023.
		semantemeRecords.push_back(image.Add(record.Bits(6, semanteme.DescendantCount)));
		toolIds.Add(dictionary.Name(TDictionaryObjectType::SemantemeInfo, semantemeRecords.back(), semanteme.Name),
		            number);
	}

	dictionary.Header.SemanticValueBits = nextBit;
	dictionary.Set(&CMainHeader::SemantemeCategories, image.Add(ListOf(categoryRecords)));
	dictionary.Set(&CMainHeader::SemantemeCategoriesOfOriginal, dictionary.List(categoriesOfOriginal));
	dictionary.Set(&CMainHeader::Semantemes, image.Add(ListOf(semantemeRecords)));
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::SemantemesByTarvikId, &CMainHeader::SemantemeTarvikIds);
}

} // namespace DictionaryWriter
