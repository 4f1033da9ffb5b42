#include "languages/Language.h"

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
}
