/*
 * Writes the semantic slots of classes and hands each class the list of slots that hold for it,
 * its own and the inherited ones. For every slot it walks down the class tree to count the lexical
 * classes that the fillings admit, and stores the counts beside the fillings. Write changes the
 * class descriptions themselves, so it has to run once, before their slots are read, and it relies
 * on parents standing before their children.
 */
#include "dictionary_writer/ClassSlots.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

namespace {

using TClassSet = std::set<const CClassDescription*>;

// A class that doesn't qualify is passed over, but its children are still visited, as they may
// qualify. Without required semantemes every lexical class below the top is taken. The set keeps a
// class single even if several fillings reach it.
void collectLexicalClasses(const CSemantemes& semantemes, const CClassDescription& top,
                           const std::vector<TSemanteme>& required, TClassSet& classes)
{
	const auto isCovered = [&](TSemanteme semanteme) { return semantemes.Covers(top.Semantemes, semanteme); };
	if (top.Type == CClassDescription::TType::Lexical && std::ranges::all_of(required, isCovered))
		classes.insert(&top);
	for (const CClassDescription* child : top.Children)
		collectLexicalClasses(semantemes, *child, required, classes);
}

// Adds what the fillings admit and answers how many classes there are then.
std::int32_t addAdmittedClasses(const CSemantemes& semantemes, const std::vector<CFillingDescription>& fillings,
                                TClassSet& classes)
{
	for (const CFillingDescription& filling : fillings) {
		for (const CClassDescription* top : filling.Classes)
			collectLexicalClasses(semantemes, *top, filling.Semantemes, classes);
	}
	return static_cast<std::int32_t>(classes.size());
}

// Whether the listed fillings take all that a filling does, whatever words may be added to the dictionary.
bool isListedAsWell(const CFillingDescription& filling, const std::vector<CFillingDescription>& listed)
{
	// Each class of the filling needs a listed filling with a top above it that requires no
	// semanteme beyond those of the filling. If the filling requires 1 and 2, a listed one that
	// requires only 1 will do, but one that requires 3 won't. The test with includes needs both
	// lists of semantemes sorted.
	return std::ranges::all_of(filling.Classes, [&](const CClassDescription* admitted) {
		return std::ranges::any_of(listed, [&](const CFillingDescription& other) {
			return std::ranges::includes(filling.Semantemes, other.Semantemes) &&
			       std::ranges::any_of(other.Classes,
			                           [&](const CClassDescription* top) { return admitted->IsBelow(*top); });
		});
	});
}

} // namespace

CLabel CClassSlots::addFillings(const std::vector<CFillingDescription>& fillings)
{
	std::vector<CLabel> records;
	for (const CFillingDescription& filling : fillings)
		records.push_back(CSemanticSlots::AddFilling(dictionary, filling.Classes, filling.Semantemes));
	return records.empty() ? CLabel() : dictionary.Image.Add(ListOf(records));
}

CLabel CClassSlots::addSlot(std::uint16_t number, const CClassSlotDescription& slot)
{
	TClassSet classes;
	// Both calls fill the same set, so the second count is that of the union and never the smaller
	// one. If the listed fillings admit A, B and C and the others B, C and D, the counts are 3 and
	// 4.
	const std::int32_t listedCount = addAdmittedClasses(dictionary.Semantemes, slot.ListedFillings, classes);
	std::int32_t admittedCount = addAdmittedClasses(dictionary.Semantemes, slot.Fillings, classes);
	// Equal counts tell readers that the listed fillings are all there is.
	const auto isListed = [&](const CFillingDescription& filling) {
		return isListedAsWell(filling, slot.ListedFillings);
	};
	// The counts may agree only because the dictionary has no further words yet. If a filling is
	// wider than the listed ones, 3 and 3 become 4 and 3, so that readers don't take the list for
	// complete.
	if (admittedCount == listedCount && !std::ranges::all_of(slot.Fillings, isListed))
		++admittedCount;

	CRecord record;
	// The widths add up to 32 bits, and the number of a slot has to fit into 12 of them.
	record.Bits(12, number).Bits(2, static_cast<std::uint32_t>(slot.Status)).Flag(slot.IsTransit).Bits(17, 0);
	record.Reference(addFillings(slot.Fillings)).Reference(addFillings(slot.ListedFillings));
	record.Int32(admittedCount).Int32(listedCount);
	const CLabel label = dictionary.Image.Add(record);
	dictionary.Name(TDictionaryObjectType::SemanticSlot, label, slot.Slot);
	return label;
}

void CClassSlots::Write()
{
	// The default slot goes into the header even if no class has slots of its own.
	if (Default)
		dictionary.Set(&CMainHeader::DefaultSemanticSlot,
		               addSlot(dictionary.SemanticSlots.Slot(Default->Slot), *Default));
	if (slots.empty())
		return;
	std::deque<CClassDescription>& classes = dictionary.Classes.All();
	std::vector<TSlotsByNumber> slotsOfClasses(classes.size());
	const auto ownSlots = [&](const CClassDescription& owner) {
		TSlotsByNumber own;
		for (const auto& [slotOwner, slot] : slots) {
			if (slotOwner != &owner)
				continue;
			const std::uint16_t number = dictionary.SemanticSlots.Slot(slot.Slot);
			// If an owner has two slots of the same number, the later one takes the place of the
			// earlier.
			own[number] = {addSlot(number, slot), slot.IsLexicalCore};
		}
		return own;
	};
	for (CClassDescription& owner : classes) { // parents come before their children
		TSlotsByNumber& all = slotsOfClasses[owner.Number];
		all = ownSlots(owner);
		// Insertion leaves the entries that are already there, so an own slot hides the inherited
		// one of the same number. With slots 2 and 5 in the parent and an own 5, the child gets
		// the parent's 2 and its own 5. Inherited records are shared, not written again.
		if (owner.Parent != nullptr)
			all.insert(slotsOfClasses[owner.Parent->Number].begin(), slotsOfClasses[owner.Parent->Number].end());
		for (const auto& [number, slot] : all) {
			// The size before the record is appended is the index that it will have.
			if (slot.IsLexicalCore)
				owner.LexicalCoreSlot = static_cast<int>(owner.SemanticSlots.size());
			owner.SemanticSlots.push_back(slot.Record);
		}
	}
}

} // namespace DictionaryWriter
