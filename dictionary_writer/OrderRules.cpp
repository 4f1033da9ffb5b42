/*
 * Turns the order rules of paradigms into records of the image and checks that the slots have
 * places in them. Groups have to be defined before the rules that use them, since a name that
 * isn't a group by then is looked up as a slot. AddRulesOf handles one paradigm at a time and
 * remembers which slots it placed; Rule can hand out the label of a rule that is yet to be added.
 * Write comes last: it makes the checks that need all paradigms, then adds the groups and the tool
 * ids.
 */
#include "dictionary_writer/OrderRules.h"

#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

namespace {

// The paradigm is part of the name, so two paradigms may each have a rule of the same name.
std::u16string fullRuleName(std::u16string_view paradigm, std::u16string_view rule)
{
	return std::u16string(paradigm) + u'/' + std::u16string(rule);
}

bool canStandOn(const CSurfaceSlotDescription& slot, CSurfaceSlot::TSide side)
{
	return side == CSurfaceSlot::TSide::Left ? slot.CanBeLeft : slot.CanBeRight;
}

// Those that need a place in the order.
std::set<std::uint16_t> orderedSlotsOf(const CSurfaceSlots& slots, const CParadigmLevel& level)
{
	std::set<std::uint16_t> numbers;
	for (const CSlotInstanceDescription& instance : level.Slots) {
		if (slots.TakesPartInOrder(instance))
			numbers.insert(slots.Slot(instance.Slot));
	}
	return numbers;
}

// One free group of the slots that can stand on this side; a slot that can stand on both is put on
// both. Without any there is no place at all, because a term without members would be read as a
// name.
std::vector<COrderPlace> freeOrderOn(CSurfaceSlot::TSide side, const CSurfaceSlots& slots,
                                     const std::set<std::uint16_t>& numbers)
{
	COrderPlace place;
	place.Term.Kind = COrderElement::TKind::FreeGroup;
	for (const std::uint16_t number : numbers) {
		if (canStandOn(slots.Description(number), side))
			place.Term.Members.emplace_back().Name = slots.Description(number).Name;
	}
	return place.Term.Members.empty() ? std::vector<COrderPlace>() : std::vector{place};
}

// Looks into nested members but not through the names of other groups.
bool mentionsName(const COrderTerm& term, std::u16string_view name)
{
	return term.Name == name ||
	       std::ranges::any_of(term.Members, [&](const COrderTerm& member) { return mentionsName(member, name); });
}

} // namespace

void COrderRules::Define(std::u16string name, std::u16string_view term)
{
	Verify(!findGroup(name), "two groups of slots are called " + Utf8Str(name));
	groups.push_back({name, ParseOrderTerm(term)});
	// Refuses a group that uses itself, and one defined earlier that already uses this name and so
	// had it taken for a slot. Groups can therefore refer only to earlier ones, which is what lets
	// slotsOf, with its recursion through names, come to an end.
	for (const CGroup& group : groups)
		Verify(!mentionsName(group.Term, name), "the group " + Utf8Str(name) + " is used before it is defined");
}

CLabel COrderRules::Rule(std::u16string_view paradigm, std::u16string_view rule)
{
	return ruleCalled(fullRuleName(paradigm, rule)).Record;
}

// Whoever names a rule first, a reference or its definition, reserves the record. Both get the
// same label, whichever comes first.
COrderRules::CRule& COrderRules::ruleCalled(const std::u16string& name)
{
	CRule& rule = rules[name];
	if (!rule.Record)
		rule.Record = dictionary.Image.Reserve();
	return rule;
}

std::optional<int> COrderRules::findGroup(std::u16string_view name) const
{
	const auto found = std::ranges::find(groups, name, &CGroup::Name);
	return found == groups.end() ? std::nullopt : std::optional(static_cast<int>(found - groups.begin()));
}

// The numbers are positions in the list of groups, as in the members that addElement writes and in
// the variables that Write adds.
std::vector<std::uint16_t> COrderRules::GroupsWithSlot(std::uint16_t slot) const
{
	std::vector<std::uint16_t> numbers;
	for (std::uint16_t number = 0; number < groups.size(); ++number) {
		if (slotsOf(groups[number].Term).contains(slot))
			numbers.push_back(number);
	}
	return numbers;
}

COrderRules::TSlots COrderRules::slotsOf(const COrderTerm& term) const
{
	// Groups come before slots, so a group hides a slot of the same name. addElement has to decide
	// in the same way, or the sets of slots wouldn't match the elements.
	if (const std::optional<int> group = findGroup(term.Name))
		return slotsOf(groups[*group].Term);
	if (term.Members.empty())
		return {dictionary.SurfaceSlots.Slot(term.Name)};
	TSlots slots;
	for (const COrderTerm& member : term.Members)
		slots.merge(slotsOf(member));
	return slots;
}

// Own are the slots of the paradigm's levels. The wider set also has those that classes add
// privately in one of the given categories, as words of these classes may bring them along.
COrderRules::CParadigmSlots COrderRules::slotsOf(const CSyntParadigmDescription& paradigm,
                                                 std::span<const TGrammarCategory> categories) const
{
	CParadigmSlots slots;
	for (const auto* levels : {&paradigm.UniversalLevels, &paradigm.LexicalLevels}) {
		for (const CParadigmLevel& level : *levels)
			slots.Own.merge(orderedSlotsOf(dictionary.SurfaceSlots, level));
	}
	slots.WithThoseOfClasses = slots.Own;
	for (const CClassDescription& owner : dictionary.Classes.All()) {
		for (const CParadigmLevel& level : owner.PrivateParadigmLevels) {
			if (std::ranges::count(categories, level.Category) != 0)
				slots.WithThoseOfClasses.merge(orderedSlotsOf(dictionary.SurfaceSlots, level));
		}
	}
	return slots;
}

CLabel COrderRules::AddRulesOf(const CSyntParadigmDescription& paradigm, std::span<const TGrammarCategory> categories)
{
	const std::string name = Utf8Str(paradigm.Name);
	Verify(paradigm.Order.size() <= CCommunicativeParadigm::MaxFormCount,
	       "the paradigm " + name + " has more than 32 order rules");

	CParadigmSlots slots = slotsOf(paradigm, categories);
	std::vector<CLabel> records;
	for (const COrderRuleDescription& rule : paradigm.Order)
		records.push_back(addRule(fullRuleName(paradigm.Name, rule.Name), rule, ParseOrder(rule.Order), slots));
	// A paradigm without rules gets one that lets its slots stand in any order on each side where
	// they can. With no slots either, it gets no record, and the result is an empty label.
	if (records.empty() && !slots.WithThoseOfClasses.empty()) {
		const COrderPlaces anyOrder = {freeOrderOn(TSide::Left, dictionary.SurfaceSlots, slots.WithThoseOfClasses),
		                               freeOrderOn(TSide::Right, dictionary.SurfaceSlots, slots.WithThoseOfClasses)};
		records.push_back(addRule(fullRuleName(paradigm.Name, u"Any order"), {}, anyOrder, slots));
	}

	// Only the paradigm's own slots must be placed by its own rules. Those of classes may be
	// placed by another paradigm of the category, so they wait for checkLevelsOfClasses. A slot
	// that can stand on neither side fails here even with the free order.
	for (const std::uint16_t slot : slots.Own) {
		Verify(slots.Placed.contains(slot), "no order rule of the paradigm " + name + " has a place for the slot " +
		                                        Utf8Str(dictionary.SurfaceSlots.Description(slot).Name));
	}
	// The entry is made even if nothing was placed: it also tells checkLevelsOfClasses that the
	// category has a paradigm.
	for (const TGrammarCategory category : categories)
		placedByCategory[category].insert(slots.Placed.begin(), slots.Placed.end());
	if (records.empty())
		return {};

	CImage& image = dictionary.Image;
	const CLabel list = image.Add(CRecord().Int32(0).Reference(image.Add(ListOf(records))));
	dictionary.Name(TDictionaryObjectType::CommunicativeParadigm, list, paradigm.Name);
	return list;
}

CLabel COrderRules::addRule(const std::u16string& name, const COrderRuleDescription& description,
                            const COrderPlaces& places, CParadigmSlots& slots)
{
	CRule& rule = ruleCalled(name);
	// The rule may exist already because something referred to it, so the flag, not the entry,
	// tells a second definition from the first.
	Verify(!std::exchange(rule.IsWritten, true), "two order rules are called " + Utf8Str(name));
	// Both sides are checked before anything of them is written. The sets serve twice: for the
	// check in AddRulesOf, and in the record, which lists the slots of each side.
	const TSlots left = checkSide(name, places.Left, TSide::Left, slots.WithThoseOfClasses);
	const TSlots right = checkSide(name, places.Right, TSide::Right, slots.WithThoseOfClasses);
	slots.Placed.insert(left.begin(), left.end());
	slots.Placed.insert(right.begin(), right.end());

	CRecord record;
	record.Id(dictionary.Conditions.Add(description.Condition)).Int32(0).Int32(description.Quality);
	record.Reference(addSide(name, places.Left, TSide::Left), 16).Int16(0);
	record.Reference(addSide(name, places.Right, TSide::Right), 16).Reference(addSlotSet(left), 16);
	record.Int16(0).Reference(addSlotSet(right), 16);
	// Fills the reserved record, so labels that Rule gave out earlier now lead to the finished
	// rule.
	dictionary.Image.Place(rule.Record, record);
	ruleIds.emplace_back(dictionary.Name(TDictionaryObjectType::CommunicativeForm, rule.Record, name), rule.Record);
	return rule.Record;
}

// Answers the slots that have a place there.
COrderRules::TSlots COrderRules::checkSide(const std::u16string& rule, const std::vector<COrderPlace>& places,
                                           TSide side, const TSlots& available) const
{
	TSlots placed;
	for (const COrderPlace& place : places) {
		TSlots slots = slotsOf(place.Term);
		for (const std::uint16_t number : slots) {
			const CSurfaceSlotDescription& slot = dictionary.SurfaceSlots.Description(number);
			Verify(canStandOn(slot, side), "the order rule " + Utf8Str(rule) + " puts the slot " + Utf8Str(slot.Name) +
			                                   " on a side where it can't stand");
		}
		// An optional place may have only slots that the paradigm lacks, and then simply stays
		// empty. An obligatory one could never be filled, and the rule would never hold; one
		// available slot among its alternatives is enough.
		const bool canBeFilled =
			std::ranges::any_of(slots, [&](std::uint16_t slot) { return available.contains(slot); });
		Verify(canBeFilled || !place.IsObligatory,
		       "the order rule " + Utf8Str(rule) + " requires the slot " +
		           Utf8Str(dictionary.SurfaceSlots.Description(*slots.begin()).Name) + ", which its paradigm lacks");
		// Merging moves the numbers out of the place's set, so this has to follow the checks that
		// read it.
		placed.merge(slots);
	}
	return placed;
}

CLabel COrderRules::addSide(const std::u16string& rule, const std::vector<COrderPlace>& places, TSide side)
{
	std::vector<CLabel> items;
	for (const COrderPlace& place : places) {
		// A condition on the whole place is that of the item.
		COrderTerm term = place.Term;
		// Takes the condition out of the copied term, so it isn't written a second time with a
		// member. It also lets addElementFor see a plain group: {Object, Adverbial} if[Passive]
		// becomes a free group whose item has the condition.
		const CLabel condition = dictionary.Conditions.Add(std::exchange(term.ParentCondition, {}));

		CRecord record;
		record.Flag(place.IsObligatory).Bits(15, 0).Int16(positionGrammeme(place, side));
		// A place keeps what its own element took before it failed, but not what a member did: "all or none" needs
		// that.
		const CLabel element = !term.Members.empty() && term.Kind == COrderElement::TKind::Sequence
		                           ? addElement(COrderElement::TKind::OrderedSelection, {&term, 1})
		                           : addElementFor(term);
		record.Id(element).Id(condition).Reference(addSlotSet(slotsOf(term)), 16).Int16(0);
		items.push_back(dictionary.Image.Add(record));
		dictionary.Name(TDictionaryObjectType::CommunicativeZone, items.back(), rule);
	}
	return items.empty() ? CLabel() : dictionary.Image.Add(ListOf(items));
}

// No child fits a place without such a grammeme.
TGrammeme COrderRules::positionGrammeme(const COrderPlace& place, TSide side) const
{
	const CGrammar& grammar = dictionary.Grammar;
	const TGrammarCategory positions = dictionary.Header.OrderPositionCategory;
	// A position named in the notation goes first and must belong to the category of positions.
	// Otherwise the grammeme of the side is taken if it belongs there, and failing that the
	// default of the category. A language without such a category gets none.
	if (!place.Position.empty()) {
		const TGrammeme named = grammar.Grammeme(place.Position);
		Verify(grammar.CategoryOf(named) == positions, Utf8Str(place.Position) + " is no order position");
		return named;
	}
	if (positions == UndefinedGrammarCategory)
		return UndefinedGrammeme;
	// Children get the grammeme of their side in any case, so it must be that one if it is a position.
	const TGrammeme ofSide =
		side == TSide::Left ? dictionary.Header.LeftChildGrammeme : dictionary.Header.RightChildGrammeme;
	return ofSide != UndefinedGrammeme && grammar.CategoryOf(ofSide) == positions ? ofSide
	                                                                              : grammar.DefaultGrammeme(positions);
}

// Only members have names, conditions and weights: such a term becomes the single member of an element.
CLabel COrderRules::addElementFor(const COrderTerm& term)
{
	// A plain (Object | Predicative) becomes a choice with two members. With -300 behind it, it
	// becomes a selection whose single member has the weight and refers to the choice as a nested
	// element.
	const bool isBareGroup =
		!term.Members.empty() && term.ChildCondition.empty() && term.ParentCondition.empty() && term.Weight == 0;
	return isBareGroup ? addElement(term.Kind, term.Members)
	                   : addElement(COrderElement::TKind::OrderedSelection, {&term, 1});
}

// Writes the members of one element and calls itself for groups in brackets, whose elements are
// kept in a list of their own. For (Object, {A, B}, {C, D}) the members are a slot, nested element
// 0 and nested element 1. Groups with a name aren't copied: the member has the number of the
// variable.
CLabel COrderRules::addElement(COrderElement::TKind kind, std::span<const COrderTerm> terms)
{
	using enum COrderElementMember::TKind;
	CImage& image = dictionary.Image;
	std::vector<CLabel> members, nested;
	for (const COrderTerm& term : terms) {
		CRecord record;
		const auto standsFor = [&](COrderElementMember::TKind memberKind, std::size_t number) {
			// The kind and the number share 32 bits, and what the number counts depends on the
			// kind: nested elements of this element, groups, or slots.
			record.Bits(2, static_cast<std::uint32_t>(memberKind)).Bits(30, static_cast<std::uint32_t>(number));
		};
		if (!term.Members.empty()) {
			// The number must be taken before the element is added to the list, while the size is
			// still its index.
			standsFor(NestedElement, nested.size());
			nested.push_back(addElement(term.Kind, term.Members));
		} else if (const std::optional<int> group = findGroup(term.Name)) {
			standsFor(Variable, *group);
		} else {
			standsFor(Slot, dictionary.SurfaceSlots.Slot(term.Name));
		}
		record.Id(dictionary.Conditions.Add(term.ParentCondition)).Id(dictionary.Conditions.Add(term.ChildCondition));
		members.push_back(image.Add(record.Int32(term.Weight)));
	}

	CRecord element;
	element.Bits(3, static_cast<std::uint32_t>(kind)).Bits(11, 0).Reference(image.Add(ListOf(members)), 8);
	return image.Add(element.Reference(nested.empty() ? CLabel() : image.Add(ListOf(nested)), 10));
}

CLabel COrderRules::addSlotSet(const TSlots& slots)
{
	return slots.empty() ? CLabel() : dictionary.Image.Add(BitSetOf(std::vector(slots.begin(), slots.end())));
}

// Which paradigms a class takes depends on its words, so any paradigm with the level's category will do.
void COrderRules::checkLevelsOfClasses() const
{
	for (const CClassDescription& owner : dictionary.Classes.All()) {
		for (const CParadigmLevel& level : owner.PrivateParadigmLevels) {
			// A category that no paradigm was added for has no rules to check against. Otherwise a
			// place in any one of its paradigms is enough, so this gives a sound answer only after
			// the last AddRulesOf.
			const auto placed = placedByCategory.find(level.Category);
			if (placed == placedByCategory.end())
				continue;
			for (const std::uint16_t slot : orderedSlotsOf(dictionary.SurfaceSlots, level)) {
				Verify(placed->second.contains(slot), "no order rule has a place for the slot " +
				                                          Utf8Str(dictionary.SurfaceSlots.Description(slot).Name) +
				                                          " of the class " + Utf8Str(owner.Name));
			}
		}
	}
}

void COrderRules::Write()
{
	checkLevelsOfClasses();
	// A rule that was asked for but never added has a reserved record without content. This is
	// where a misspelt name in a reference comes out.
	for (const auto& [name, rule] : rules)
		Verify(rule.IsWritten, "no order rule is called " + Utf8Str(name));

	CImage& image = dictionary.Image;
	std::vector<CLabel> variables;
	// The variables have to keep the order of the groups, because members refer to them by
	// position. A group's element can itself refer to an earlier variable.
	for (const CGroup& group : groups) {
		variables.push_back(image.Add(CRecord().Id(addElementFor(group.Term))));
		dictionary.Name(TDictionaryObjectType::LinearOrderVariableInfo, variables.back(), group.Name);
	}
	dictionary.Set(&CMainHeader::LinearOrderVariables, image.Add(ListOf(variables)));

	// Pairs each id with the label of its rule, as collected by addRule; all rules must have been
	// added by now to be found by their ids.
	CToolIds toolIds;
	for (const auto& [toolId, rule] : ruleIds)
		toolIds.Add(toolId, rule, rule);
	dictionary.SetToolIds(std::move(toolIds), &CMainHeader::CommunicativeFormsByTarvikId,
	                      &CMainHeader::CommunicativeFormTarvikIds);
}

} // namespace DictionaryWriter
