/*
 * Keeps the surface slots and their classes, gathers what syntactic forms demand of each slot, and
 * writes the records of both. A slot is known by its position in the list, and uses runs parallel
 * to it. AddInstance and AddDiathesis record levels, conditions, required classes and meanings
 * there; fillerClassOf, typeOf and fillerConditionOf later derive the defaults of a slot from
 * them. So forms have to be added before Write, or the slot records won't reflect them.
 */
#include "dictionary_writer/SurfaceSlots.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

void CSurfaceSlots::Add(CSurfaceSlotDescription slot)
{
	// Everything refers to slots by name, and a lookup would find only the first of two equal
	// ones.
	Verify(std::ranges::count(slots, slot.Name, &CSurfaceSlotDescription::Name) == 0,
	       "two surface slots are called " + Utf8Str(slot.Name));
	// A meaning given only by a realization joins the general list, since SlotsThatExpress looks
	// nowhere else.
	for (const CRealizationDescription& realization : slot.Realizations)
		AddOnce(slot.SemanticSlots, realization.SemanticSlot);
	slots.push_back(std::move(slot));
	// Keeps uses as long as slots, since both are indexed by the same number.
	uses.emplace_back();
}

std::uint16_t CSurfaceSlots::SlotClass(std::u16string_view name) const
{
	const auto found = std::ranges::find(classes, name, &CSurfaceSlotClassDescription::Name);
	Verify(found != classes.end(), "no class of surface slots is called " + Utf8Str(name));
	// The position is the number of the class, the same one that writeClasses stores.
	return static_cast<std::uint16_t>(found - classes.begin());
}

std::uint16_t CSurfaceSlots::Slot(std::u16string_view name) const
{
	const auto found = std::ranges::find(slots, name, &CSurfaceSlotDescription::Name);
	Verify(found != slots.end(), "no surface slot is called " + Utf8Str(name));
	return static_cast<std::uint16_t>(found - slots.begin());
}

static const CClassDescription* requiredClassOf(const CSurfaceSlotDescription& slot,
                                                const CSlotInstanceDescription& instance)
{
	// A filler class of the slot replaces a missing one of the instance only if it isn't semantic.
	// A class that the instance names itself comes first in any case.
	const bool isForOneWord =
		slot.FillerClass != nullptr && slot.FillerClass->Type != CClassDescription::TType::Semantic;
	return instance.RequiredClass == nullptr && isForOneWord ? slot.FillerClass : instance.RequiredClass;
}

bool CSurfaceSlots::TakesPartInOrder(const CSlotInstanceDescription& instance) const
{
	const CSurfaceSlotDescription& slot = slots[Slot(instance.Slot)];
	// A class name that isn't found counts as not internal here; recordOf is what rejects it.
	const auto slotClass = std::ranges::find(classes, slot.Class, &CSurfaceSlotClassDescription::Name);
	if (slotClass != classes.end() && slotClass->IsInternal)
		return false;
	// One demand on the filler is enough, whether it comes from the instance or from the slot,
	// including its rules.
	return !instance.Condition.empty() || !slot.FillerCondition.empty() || requiredClassOf(slot, instance) != nullptr ||
	       slot.AgreementRule || slot.ControlRule || slot.CheckDescendantRule;
}

std::vector<std::uint16_t> CSurfaceSlots::Slots(const std::vector<std::u16string>& names) const
{
	std::vector<std::uint16_t> numbers;
	for (const std::u16string& name : names)
		numbers.push_back(Slot(name));
	return numbers;
}

CLabel CSurfaceSlots::AddInstance(CDictionary& dictionary, const CSlotInstanceDescription& instance,
                                  TGrammarCategory level)
{
	// The analysis asks the instance alone, so it repeats what its slot demands.
	const std::uint16_t slot = Slot(instance.Slot);
	const std::u16string condition = CGrammarValueExpressions::Both(slots[slot].FillerCondition, instance.Condition);
	const CClassDescription* const required = requiredClassOf(slots[slot], instance);

	// Recorded on every call, even when the instance exists already. The first defined level
	// stays, and a null among the required classes tells fillerClassOf that this form takes any
	// word.
	CUse& use = uses[slot];
	if (use.Level == UndefinedGrammarCategory)
		use.Level = level;
	use.Conditions.insert(condition);
	use.RequiredClasses.push_back(required);

	// The key holds the joined condition and the resolved class, so two descriptions that differ
	// in wording but demand the same share one object. A new entry starts with an empty label,
	// which is the sign to build the record.
	CLabel& label = instances[{slot, condition, required}];
	if (!label) {
		CRecord record;
		record.Id(dictionary.Conditions.Add(condition)).Int32(required != nullptr ? required->Number : UndefinedClass);
		label = dictionary.Image.Add(record.Int16(slot).Int16(0));
		dictionary.Name(TDictionaryObjectType::SurfaceSlot, label, instance.Slot);
	}
	return label;
}

void CSurfaceSlots::AddDiathesis(std::uint16_t slot, std::uint16_t semanticSlot)
{
	uses[slot].Diatheses.push_back(semanticSlot);
}

std::vector<std::uint16_t> CSurfaceSlots::SlotsThatExpress(std::u16string_view semanticSlot) const
{
	std::vector<std::uint16_t> numbers;
	for (std::size_t i = 0; i < slots.size(); ++i) {
		// SemanticSlots includes the meanings that Add took from realizations, so restricted slots
		// are found here too.
		if (std::ranges::find(slots[i].SemanticSlots, semanticSlot) != slots[i].SemanticSlots.end())
			numbers.push_back(static_cast<std::uint16_t>(i));
	}
	return numbers;
}

CLabel CSurfaceSlots::AddRealizations(CDictionary& dictionary, std::u16string_view semanticSlot) const
{
	const std::vector<std::uint16_t> numbers = SlotsThatExpress(semanticSlot);
	CRecord list;
	list.Int32(static_cast<std::int32_t>(numbers.size()));
	for (const std::uint16_t number : numbers) {
		const std::vector<CRealizationDescription>& all = slots[number].Realizations;
		// A count of zero means that the slot expresses the meaning with any filler; its entry
		// then has an empty reference. With two realizations for the same meaning, the entry
		// refers to a list of two restrictions.
		const auto count = std::ranges::count(all, semanticSlot, &CRealizationDescription::SemanticSlot);
		CRecord restrictions;
		restrictions.Int32(static_cast<std::int32_t>(count));
		for (const CRealizationDescription& realization : all) {
			if (realization.SemanticSlot == semanticSlot)
				restrictions.Id(realization.FillerMeanings).Id(dictionary.Conditions.Add(realization.FillerCondition));
		}
		list.BeginEntry().Int16(number).Int16(0).Reference(count == 0 ? CLabel() : dictionary.Image.Add(restrictions));
	}
	return numbers.empty() ? CLabel() : dictionary.Image.Add(list);
}

// The nearest class above all that the forms require; none if some form takes any word.
const CClassDescription* CSurfaceSlots::fillerClassOf(std::uint16_t number) const
{
	const std::vector<const CClassDescription*>& required = uses[number].RequiredClasses;
	// The slot's own class wins. Without it, no forms at all or one form with no required class
	// leaves the result null.
	if (slots[number].FillerClass != nullptr || required.empty() || std::ranges::count(required, nullptr) != 0)
		return slots[number].FillerClass;
	const CClassDescription* top = required.front();
	for (const CClassDescription* other : required) {
		// Climbs only as far as needed: if A and B are both children of P, the search starts at A,
		// finds that B isn't below it and stops at P. Classes without a common ancestor end at
		// null, which sets no restriction.
		while (top != nullptr && !other->IsBelow(*top))
			top = top->Parent;
	}
	return top;
}

TSurfaceSlotType CSurfaceSlots::typeOf(std::uint16_t number) const
{
	// A meaning counts whether the slot lists it or some form assigns it by a diathesis. Either
	// one keeps the slot from being a grammar slot by default, even if it has a filler class.
	const bool hasMeaning = !slots[number].SemanticSlots.empty() || !uses[number].Diatheses.empty();
	const bool isGrammar = !hasMeaning && fillerClassOf(number) != nullptr;
	// A type given in the description overrides all of this.
	return slots[number].Type.value_or(isGrammar ? TSurfaceSlotType::Grammar : TSurfaceSlotType::Lexical);
}

// What a filler satisfies in whatever form: it spares the analysis words that can't be fillers.
std::u16string CSurfaceSlots::fillerConditionOf(std::uint16_t number) const
{
	const std::set<std::u16string>& conditions = uses[number].Conditions;
	// Each form's condition already includes that of the slot. If some form adds nothing to it,
	// the slot's own condition is the widest, and alternatives would only repeat it.
	if (conditions.empty() || conditions.contains(slots[number].FillerCondition))
		return slots[number].FillerCondition;
	if (conditions.size() == 1)
		return *conditions.begin();
	std::u16string any;
	// Conditions A and B give "(A) | (B)". The brackets keep an operator inside one condition from
	// binding across the alternatives, and the set yields them in the same order on every run.
	for (const std::u16string& condition : conditions)
		any += (any.empty() ? u"(" : u" | (") + condition + u")";
	return any;
}

CLabel CSurfaceSlots::addPunctuators(CDictionary& dictionary, std::vector<CSlotPunctuatorsDescription> punctuators,
                                     bool isSideUsed)
{
	const std::int32_t border = dictionary.Header.EmptyPunctuator;
	const auto orBorder = [border](std::int32_t number) { return number != UndefinedPunctuator ? number : border; };
	// A side that can be used but has no description gets one default entry, whose undefined
	// punctuators become the border below. If the dictionary has no border punctuator, no entry is
	// made.
	if (punctuators.empty() && isSideUsed && border != UndefinedPunctuator)
		punctuators.emplace_back();
	if (punctuators.empty())
		return {};
	CRecord record;
	record.Int32(static_cast<std::int32_t>(punctuators.size()));
	for (const CSlotPunctuatorsDescription& p : punctuators) {
		record.Int32(orBorder(p.Left)).Int32(static_cast<int>(p.LeftStatus));
		record.Int32(orBorder(p.Right)).Int32(static_cast<int>(p.RightStatus));
		record.Id(dictionary.Conditions.Add(p.ParentCondition)).Id(dictionary.Conditions.Add(p.ChildCondition));
		record.Int32(p.Quality).Bits(32, p.ShouldUseInSynthesis);
	}
	return dictionary.Image.Add(record);
}

CRecord CSurfaceSlots::recordOf(CDictionary& dictionary, std::uint16_t number) const
{
	const CSurfaceSlotDescription& slot = slots[number];
	CImage& image = dictionary.Image;
	const auto bitSet = [&](const std::vector<std::uint16_t>& members) {
		// An empty set is stored as a missing reference, without an object.
		return members.empty() ? CLabel() : image.Add(BitSetOf(members));
	};
	const auto categoryOf = [&](std::u16string_view name) {
		return name.empty() ? UndefinedGrammarCategory : dictionary.Grammar.Category(name);
	};
	const auto slotClass = std::ranges::find(classes, slot.Class, &CSurfaceSlotClassDescription::Name);
	// An empty name is allowed and means no class; any other name must be found, as its position
	// is written below.
	Verify(slot.Class.empty() || slotClass != classes.end(), "no class of slots is called " + Utf8Str(slot.Class));
	const bool isInternal = slotClass != classes.end() && slotClass->IsInternal; // then the right list holds
	const CClassDescription* const fillerClass = fillerClassOf(number);
	std::vector<TGrammarCategory> movementCategories;
	for (const std::u16string& name : slot.MovementAgreementCategories)
		movementCategories.push_back(categoryOf(name));
	// Written twice below: as a list, which keeps the order of the description, and as a bit set.
	const std::vector<std::uint16_t> semanticSlots = dictionary.SemanticSlots.Slots(slot.SemanticSlots);
	// The two permissions are stored as members 0 and 1 of a bit set, so with neither of them
	// there is no set at all.
	std::vector<std::uint16_t> fillingMarks;
	if (slot.HasFillerOfAnyClass)
		fillingMarks.push_back(0);
	if (slot.CanStayEmpty)
		fillingMarks.push_back(1);

	CRecord record;
	record.Int16(number).Int16(0);
	// From here to the nine zero bits the fields fill exactly 32 bits: 7 in this line, then 4, 3,
	// 3, 5 and 10. A new flag has to take the place of spare bits, or everything after it shifts.
	record.Bits(3, static_cast<std::uint32_t>(typeOf(number))).Bits(3, 0).Flag(slot.AllowsMultipleFilling);
	record.Flag(slot.CanBeLeft).Flag(slot.CanBeRight).Bits(2, slot.CanBeCommonInConjunction ? 3 : 0);
	record.Flag(slot.KeepsToLeftEdge).Flag(slot.KeepsToRightEdge).Flag(slot.IsNeverCommonInConjunction);
	record.Flag(slot.LooksPastBrackets).Flag(slot.AllowsIgnorablePunctuators).Flag(slot.IsReduplication);
	record.Flag(slot.IsInner).Flag(false).Flag(slot.CanCoordinateOwnFillers).Flag(false).Flag(slot.ContinuesChain);
	record.Flag(slot.KeepsSourcePunctuation).Bits(9, 0);

	record.Int16(slot.Class.empty() ? CSurfaceSlot::NoClass : static_cast<int>(slotClass - classes.begin()));
	// Without a category of its own the slot takes the level of the first form that gave one; if
	// none did, the category stays undefined.
	record.Int16(slot.Category.empty() ? uses[number].Level : categoryOf(slot.Category));
	record.Reference(dictionary.List(movementCategories));
	record.Reference(bitSet(fillingMarks)).Reference(bitSet(dictionary.OrderRules.GroupsWithSlot(number)));
	// The condition written is the one derived from all forms, not just that of the description.
	record.Id(dictionary.Conditions.Add(fillerConditionOf(number))).Id(slot.AgreementRule).Int32(slot.Invariant);
	record.Reference(bitSet(Slots(slot.ConjunctableSlots))).Int32(0);
	record.Reference(bitSet(dictionary.ConjunctionRules.RulesForSlot(slot.Name)));
	record.Reference(dictionary.List(semanticSlots)).Reference(bitSet(semanticSlots)).Int32(0);
	record.Reference(bitSet(uses[number].Diatheses));
	record.Reference(addPunctuators(dictionary, slot.LeftPunctuators, slot.CanBeLeft), 16);
	// A slot of an internal class uses the right list even if it can't stand on the right, so the
	// default border entry is made for it too.
	record.Reference(addPunctuators(dictionary, slot.RightPunctuators, slot.CanBeRight || isInternal), 16);
	record.Id(slot.ControlRule).Id(slot.ControlForEllipsisRule).Id(slot.CheckDescendantRule);
	record.Id(slot.RequiredFillingRule);
	record.Int32(fillerClass != nullptr ? fillerClass->Number : UndefinedClass);
	return record.Reference(bitSet(Slots(slot.MovementSources)));
}

void CSurfaceSlots::writeClasses(CDictionary& dictionary) const
{
	// Precise models look for the slots of a class in the level of this category.
	const auto categoryOf = [&](const CSurfaceSlotClassDescription& slotClass) {
		// The class's own category comes first. Otherwise the lowest-numbered slot of the class
		// with a known level decides, so the order in which slots were added can matter.
		if (!slotClass.Category.empty())
			return dictionary.Grammar.Category(slotClass.Category);
		for (std::size_t i = 0; i < slots.size(); ++i) {
			if (slots[i].Class == slotClass.Name && uses[i].Level != UndefinedGrammarCategory)
				return uses[i].Level;
		}
		return UndefinedGrammarCategory;
	};
	CImage& image = dictionary.Image;
	std::vector<CLabel> records;
	for (const CSurfaceSlotClassDescription& slotClass : classes) {
		CRecord record;
		// The number of labels so far is the position of this class, which matches SlotClass. The
		// fields after it fill 32 bits again: 1 + 16 + 1 + 14.
		record.Int32(static_cast<std::int32_t>(records.size())).Flag(slotClass.AllowsSeveralSlots);
		record.Bits(16, categoryOf(slotClass));
		records.push_back(image.Add(record.Flag(slotClass.IsInternal).Bits(14, 0)));
		dictionary.Name(TDictionaryObjectType::SurfaceSlotClassInfo, records.back(), slotClass.Name);
	}
	dictionary.Set(&CMainHeader::SurfaceSlotClasses, image.Add(ListOf(records)));
}

void CSurfaceSlots::Write(CDictionary& dictionary)
{
	CImage& image = dictionary.Image;
	std::vector<CLabel> records;
	CToolIds toolIds;
	// Records go out in the order of their numbers, because the list made of them is indexed by
	// slot number.
	for (std::uint16_t number = 0; number < slots.size(); ++number) {
		records.push_back(image.Add(recordOf(dictionary, number)));
		const std::u16string& text = slots[number].Name;
		// The text is added once, and its label serves both the object's name and the debug index.
		const CLabel name = image.AddText(text);
		// Name answers the id under which tools know the object; it is paired with the slot number
		// for the two tables set after the loop.
		toolIds.Add(dictionary.Name(TDictionaryObjectType::SurfaceSlotInfo, records.back(), text, name), number);
		dictionary.Debug.AddToIndex(CDebugInformation::TNameIndex::SurfaceSlots, text, name, number);
	}
	dictionary.Set(&CMainHeader::SurfaceSlots, image.Add(ListOf(records)));
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::SurfaceSlotsByTarvikId, &CMainHeader::SurfaceSlotTarvikIds);
	writeClasses(dictionary);
}

} // namespace DictionaryWriter
