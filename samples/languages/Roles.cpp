#include "languages/Language.h"

// What can play a part in a meaning and in all those below it, unless they say something else.
static void describeFillers(CLanguage& language)
{
	const auto fill = [&language](std::u16string_view owner, std::u16string slot, CLanguage::TNames fillers) {
		DictionaryWriter::CFillingDescription filling;
		for (const std::u16string_view filler : fillers)
			filling.Classes.push_back(&language.Meaning(filler));
		language.ClassSlots.Add(language.Meaning(owner), {.Slot = std::move(slot), .Fillings = {filling}});
	};
	fill(u"Process", u"Agent", {u"Being"});
	fill(u"Process", u"Object", {u"Being", u"Thing", u"Place", u"Event"});
	fill(u"Reading", u"Object", {u"Text"});
	fill(u"Writing", u"Object", {u"Text", u"Answer"});
	fill(u"Transfer", u"Addressee", {u"Being"});
	fill(u"Communication", u"Addressee", {u"Human"});
	fill(u"Communication", u"Content", {u"Process", u"Event"});
	fill(u"Wanting", u"Content", {u"Process"});
	for (const std::u16string slot : {u"Place", u"Origin", u"Aim"})
		fill(u"Process", slot, {u"Relation"});
	for (const std::u16string_view owner : {u"Being", u"Thing", u"Place", u"Event"}) {
		fill(owner, u"Quality", {u"Quality"});
		fill(owner, u"Quantity", {u"Quantity"});
		fill(owner, u"Possessor", {u"Being"});
		fill(owner, u"Reference", {u"Reference"});
	}
}

// The parts that something can play in what is said, in any language. Each language has slots of its own for them.
void DescribeRoles(CLanguage& language)
{
	using CSlot = DictionaryWriter::CSemanticSlotDescription;
	const auto slotsOf = [](CLanguage::TNames names) {
		std::vector<CSlot> slots;
		for (const std::u16string_view name : names)
			slots.push_back({.Name = std::u16string(name)});
		return slots;
	};
	const auto add = [&](std::u16string name, CLanguage::TNames slots, bool allowsSeveral) {
		language.SemanticSlots.AddClass(
			{.Name = std::move(name), .Slots = slotsOf(slots), .AllowsSeveralSlots = allowsSeveral});
	};
	add(u"Participants", {u"Agent", u"Object", u"Addressee", u"Content"}, true);
	add(u"Circumstances", {u"Place", u"Origin", u"Aim"}, true);
	add(u"Properties", {u"Quality", u"Quantity", u"Possessor", u"Reference"}, true);
	add(u"Connections", {u"Related", u"Connected"}, false);
	describeFillers(language);
}
