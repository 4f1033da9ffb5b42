/*
 * Collects the templates of phrases, trees of items, and writes them into the dictionary at the
 * end. Add answers a label that is reserved but not yet filled, so others can refer to a template
 * before Write places its record. Write sends the trees one by one through a CTemplateWriter,
 * which labels the items of a tree first and then writes their records. At last the roots go into
 * the main header, as a list in the order of addition and as a table by identifier.
 */
#include "dictionary_writer/CollocationTemplates.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CLabel CCollocationTemplates::Add(CCollocationTemplateDescription root)
{
	templates.push_back({dictionary.Image.Reserve(), std::move(root)});
	return templates.back().Label;
}

// Items refer to each other, so all of them get their labels first.
class CCollocationTemplates::CTemplateWriter {
public:
	// The root takes the label that Add has handed out already; the items below it get new ones.
	CTemplateWriter(CDictionary& dictionary, const CTemplate& whole) : dictionary(dictionary), whole(whole)
	{
		reserve(whole.Root, whole.Label);
	}

	// Answers the persistent identifier of the root.
	std::int32_t Write() { return write(whole.Root); }

private:
	using CItem = CCollocationTemplateDescription;

	CDictionary& dictionary;
	const CTemplate& whole;
	// Both maps rest on the template itself, by the addresses of its items and by views of their
	// names, so it must not move or change while the writer lives.
	std::map<const CItem*, CLabel> labels;
	std::map<std::u16string_view, CLabel> labelsByName;

	void reserve(const CItem& item, CLabel label)
	{
		labels[&item] = label;
		// Names must differ within a template, and an empty name counts like any other: at most
		// one item can go without.
		const bool isNew = labelsByName.emplace(item.Name, label).second;
		Verify(isNew, "two items of template " + Utf8Str(whole.Root.Name) + " are called " + Utf8Str(item.Name));
		for (const CItem& child : item.Children)
			reserve(child, dictionary.Image.Reserve());
	}

	std::int32_t write(const CItem& item)
	{
		const CLabel label = labels[&item], name = dictionary.Image.AddText(item.Name);
		const std::int32_t toolId =
			dictionary.Name(TDictionaryObjectType::CollocationItemTemplate, label, item.Name, name);
		dictionary.Image.Place(label, recordOf(item, name));
		for (const CItem& child : item.Children)
			write(child);
		return toolId;
	}

	CRecord recordOf(const CItem& item, CLabel name)
	{
		// The value gets six bits in the record, enough for 0 to 63.
		Verify(item.Value28 < 64, "a value of template item " + Utf8Str(item.Name) + " is too large");
		std::vector<std::uint16_t> categories, values;
		std::vector<CLabel> texts, children;
		// The three lists run in parallel, entry by entry. A missing grammeme or text therefore
		// gets a placeholder; leaving it out would shift the entries behind it.
		for (const auto& [category, grammeme, text] : item.ShownCategories) {
			categories.push_back(dictionary.Grammar.Category(category));
			values.push_back(grammeme.empty() ? UndefinedGrammeme : dictionary.Grammar.Grammeme(grammeme));
			texts.push_back(text.empty() ? CLabel() : dictionary.Image.AddText(text));
		}
		// The children have labels by now, though their own records are placed later.
		for (const CItem& child : item.Children)
			children.push_back(labels[&child]);

		CRecord record;
		record.Id(dictionary.Conditions.Add(item.Condition));
		record.Reference(listOrNone(dictionary.SurfaceSlots.Slots(item.SurfaceSlots)), 16);
		record.Reference(listOrNone(dictionary.SemanticSlots.Slots(item.SemanticSlots)), 16).Int32(0);
		record.Id(referencedItemOf(item)).Id(name);
		record.Reference(listOrNone(categories), 16).Reference(listOrNone(values), 16);
		record.Reference(listOrNone(texts), 12).Bits(4, 0).Reference(listOrNone(children), 12);
		record.Flag(item.AllowsFreeChildren).Flag(item.FollowsPrevious).Flag(item.IsLinkedToNext).Flag(false);
		// The root is known by its address. From here to Value30 the fields fill one word: 1 + 6 +
		// 1 + 8 + 16 bits.
		record.Flag(&item == &whole.Root).Bits(6, item.Value28).Flag(item.Flag7);
		return record.Bits(8, static_cast<std::uint32_t>(texts.size())).Int16(item.Value30).Int32(item.Value32);
	}

	CLabel listOrNone(const std::vector<std::uint16_t>& numbers)
	{
		return numbers.empty() ? CLabel() : dictionary.List(numbers);
	}
	CLabel listOrNone(const std::vector<CLabel>& objects)
	{
		return objects.empty() ? CLabel() : dictionary.Image.Add(ListOf(objects));
	}

	// An item may name one that comes behind it, as all names are collected before the first
	// record is written. An unknown name is refused.
	CLabel referencedItemOf(const CItem& item) const
	{
		if (item.ReferencedItem.empty())
			return {};
		const auto found = labelsByName.find(item.ReferencedItem);
		Verify(found != labelsByName.end(),
		       "no item of template " + Utf8Str(whole.Root.Name) + " is called " + Utf8Str(item.ReferencedItem));
		return found->second;
	}
};

void CCollocationTemplates::Write()
{
	// Without templates the fields of the main header stay as they are.
	if (templates.empty())
		return;
	std::vector<CLabel> roots;
	CKeyedTable byToolId;
	for (const CTemplate& whole : templates) {
		byToolId.Add(CTemplateWriter(dictionary, whole).Write(), whole.Label);
		roots.push_back(whole.Label);
	}
	dictionary.Set(&CMainHeader::CollocationItemTemplates, dictionary.Image.Add(ListOf(roots)));
	dictionary.Set(&CMainHeader::CollocationItemTemplatesByTarvikId, std::move(byToolId).AddTo(dictionary.Image));
}

} // namespace DictionaryWriter
