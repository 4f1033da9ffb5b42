/*
 * Lays the templates for constructions with ellipsis into the image, each as a record with a tree
 * of items. Add only reserves a label and keeps the description; Write sorts the templates, and a
 * CTemplateWriter for each of them reserves labels for the whole tree before it fills the records.
 * The same pass collects the tables that lead from numbers, identifiers and indexes to names and
 * objects. The main header gets these tables at the end.
 */
#include "dictionary_writer/EllipsisTemplates.h"

#include "dictionary/file/MapEntries.h"
#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CLabel CEllipsisTemplates::Add(CEllipsisTemplateDescription description)
{
	// The label is valid at once, so that other records can refer to the template before Write
	// places it.
	templates.push_back({dictionary.Image.Reserve(), std::move(description)});
	return templates.back().Label;
}

// Items refer to each other, so all of them get their labels first.
class CEllipsisTemplates::CTemplateWriter {
public:
	CTemplateWriter(CDictionary& dictionary, CLabel label, std::u16string_view name)
		: dictionary(dictionary), label(label), name(name)
	{
	}

	CLabel AddRow(const std::vector<CEllipsisItemDescription>& items)
	{
		// A partner may stand later in the description or at another depth, and a member refers to
		// its group, so no record can be made until the whole tree has labels.
		reserve(items);
		return addRow(items, {});
	}
	// In the order of the description.
	const std::vector<CLabel>& GetItems() const { return allItems; }

private:
	CDictionary& dictionary;
	const CLabel label;
	const std::u16string_view name;
	// Found by the address of the description, and the names below are views into it. The
	// descriptions must therefore neither move nor change while the writer is at work; Write has
	// sorted them before.
	std::map<const CEllipsisItemDescription*, CLabel> labels;
	std::map<std::u16string_view, CLabel> labelsByName;
	std::vector<CLabel> allItems;

	void reserve(const std::vector<CEllipsisItemDescription>& items)
	{
		for (const CEllipsisItemDescription& item : items) {
			// An item comes before its members: A with the members B and C, followed by D, gives
			// A, B, C, D. Write takes the indexes of the items from this order.
			labels[&item] = allItems.emplace_back(dictionary.Image.Reserve());
			if (!item.Name.empty())
				labelsByName[item.Name] = labels[&item];
			reserve(item.Members);
		}
	}

	CLabel addRow(const std::vector<CEllipsisItemDescription>& items, CLabel group)
	{
		if (items.empty())
			return {};
		std::vector<CLabel> row;
		for (const CEllipsisItemDescription& item : items) {
			row.push_back(labels[&item]);
			// recordOf calls addRow for the members, so these are placed and named before their
			// group. All items have the template's name, and their identifiers differ because Name
			// counts on from the ones in use.
			dictionary.Image.Place(row.back(), recordOf(item, group));
			dictionary.Name(TDictionaryObjectType::EllipsisTemplateItem, row.back(), name);
		}
		return dictionary.Image.Add(ListOf(row));
	}

	CLabel partnerOf(const CEllipsisItemDescription& item) const
	{
		if (item.Partner.empty())
			return {};
		// The names are those of one template, since each has a writer of its own; a partner can't
		// be in another template.
		const auto partner = labelsByName.find(item.Partner);
		Verify(partner != labelsByName.end(), "no item of the template is called " + Utf8Str(item.Partner));
		return partner->second;
	}

	CLabel addClasses(const CEllipsisItemDescription& item)
	{
		std::vector<std::int32_t> numbers;
		for (const CClassDescription* const semanticClass : item.Classes)
			numbers.push_back(semanticClass->Number);
		std::ranges::sort(numbers);
		return numbers.empty() ? CLabel() : dictionary.Image.Add(ListOf(numbers));
	}

	// Readers expect the slots in ascending order, and each condition at the place of its slot.
	std::pair<CLabel, CLabel> addSlots(const CEllipsisItemDescription& item)
	{
		// The map sorts the slots and takes the conditions along: slots 9 and 4 with the
		// conditions a and b become 4, 9 and b, a. If a slot is listed twice, its last condition
		// holds.
		std::map<std::uint16_t, CLabel> slots;
		for (std::size_t i = 0; i < item.SurfaceSlots.size(); ++i) {
			// Conditions are given for all slots or for none; at() throws if the list is too
			// short.
			slots[dictionary.SurfaceSlots.Slot(item.SurfaceSlots[i])] =
				item.SlotConditions.empty() ? CLabel() : dictionary.Conditions.Add(item.SlotConditions.at(i));
		}
		if (slots.empty())
			return {};
		std::vector<std::uint16_t> numbers;
		std::vector<CLabel> conditions;
		for (const auto& [number, condition] : slots) {
			numbers.push_back(number);
			conditions.push_back(condition);
		}
		return {dictionary.Image.Add(ShortListOf(numbers)),
		        item.SlotConditions.empty() ? CLabel() : dictionary.Image.Add(ListOf(conditions))};
	}

	CRecord recordOf(const CEllipsisItemDescription& item, CLabel group)
	{
		Verify(!item.IsEllipted || item.Members.empty(), "an ellipted item of " + Utf8Str(name) + " has members");
		// The centre may equal the number of members, which leaves the right part empty; -1 is the
		// default.
		Verify(item.Centre >= -1 && item.Centre <= std::ssize(item.Members),
		       "the centre of a group of " + Utf8Str(name) + " lies outside its members");
		using enum CEllipsisItemDescription::TConjunct;
		const auto [slots, slotConditions] = addSlots(item);
		CRecord record;
		record.Int32(item.Lexeme != nullptr ? item.Lexeme->Number : UndefinedLexeme).Reference(addClasses(item));
		record.Id(dictionary.Conditions.Add(item.Condition)).Id(item.AgreementRule).Id(partnerOf(item));
		record.Id(label).Id(group).Bits(32, item.Punctuators).Flag(item.CanBeLeft).Flag(item.CanBeRight);
		// Two bits for each neighbour, with the first two for the need and the next two for the
		// same slot. NeededInSameSlot sets both of its bits, Needed the first one, Free none.
		record.Flag(item.PreviousConjunct != Free).Flag(item.NextConjunct != Free);
		record.Flag(item.PreviousConjunct == NeededInSameSlot).Flag(item.NextConjunct == NeededInSameSlot);
		record.Flag(item.IsObligatory).Flag(item.IsRepeatable).Flag(item.IsPreferred).Flag(item.IsSlotChild);
		// Set if the core is absent from the text. IsCoreInText matters only for an item with
		// members; an ellipted one has the flag in any case.
		record.Flag(item.IsEllipted || (!item.Members.empty() && !item.IsCoreInText));
		record.Flag(item.IsClassReplicating).Flag(item.NeedsSameLexeme).Flag(item.NeedsSameSlot);
		record.Reference(slots, 7).Reference(slotConditions, 11);
		record.Reference(addRow(item.Members, labels[&item]), 11).Flag(item.NeedsBracketedParent).Bits(4, 0);
		// Ten bits hold the centre, so -1 is stored as 1023.
		return record.Bits(10, static_cast<std::uint32_t>(item.Centre) & 0x3FF).Bits(6, 0);
	}
};

// Sorts by ascending level, then by descending quality, and keeps the order of Add among equals:
// level 1 with quality 5, level 0 with 2 and level 0 with 7 become 0/7, 0/2, 1/5. Without
// templates the header's tables aren't set.
void CEllipsisTemplates::Write()
{
	if (templates.empty())
		return;
	// As the engine tries them.
	std::ranges::stable_sort(templates, {},
	                         [](const CTemplate& t) { return std::pair(t.Description.Level, -t.Description.Quality); });
	CImage& image = dictionary.Image;
	std::vector<CLabel> records;
	CCompiledMap<CNumberMapEntry> names;
	CCompiledMap<CEllipsisTemplateByKey> byKey;
	CCompiledMap<CEllipsisTemplateIdentity> identities;
	CKeyedTable byToolId;
	for (const auto& [label, description] : templates) {
		// The place after sorting. The record, the table of names and the list of templates agree
		// on it.
		const auto number = static_cast<std::int32_t>(records.size());
		// Before its items, which have the same name: its identifier must not change with their number.
		const CLabel name = image.AddText(description.Name);
		const std::int32_t toolId =
			dictionary.Name(TDictionaryObjectType::EllipsisTemplate, label, description.Name, name);
		CRecord record;
		CTemplateWriter items(dictionary, label, description.Name);
		record.Reference(items.AddRow(description.Items), 31);
		record.Flag(false).Flag(description.ShouldUseInSynthesis).Bits(31, 0);
		record.Int32(description.Quality.Units()).Int16(description.Level).Int16(0).Int32(number);
		image.Place(label, record);
		records.push_back(label);

		names.Add({number, name});
		byToolId.Add(toolId, label);
		// The items share the identifier of their template, and have the indexes behind its own.
		std::int32_t index = 0;
		// For a template with the identifier 732 and the items A, with a member B, and C, the keys
		// are 732/0 for the template, 732/1 for A, 732/2 for B and 732/3 for C. Both tables are
		// filled together, one for each direction.
		const auto identify = [&](CLabel object) {
			byKey.Add({toolId, index, object});
			identities.Add({object, toolId, index++});
		};
		identify(label);
		std::ranges::for_each(items.GetItems(), identify);
	}
	dictionary.Set(&CMainHeader::EllipsisTemplates, image.Add(ListOf(records)));
	dictionary.Set(&CMainHeader::EllipsisTemplateNames, std::move(names).AddTo(image));
	dictionary.Set(&CMainHeader::EllipsisTemplatesByTarvikId, std::move(byToolId).AddTo(image));
	dictionary.Set(&CMainHeader::EllipsisTemplatesByTarvikIdAndIndex, std::move(byKey).AddTo(image));
	dictionary.Set(&CMainHeader::EllipsisTemplateTarvikIdsAndIndexes, std::move(identities).AddTo(image));
}

} // namespace DictionaryWriter
