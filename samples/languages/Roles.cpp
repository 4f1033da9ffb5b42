#include "languages/AdverbialClauses.h"
#include "languages/Prepositions.h"

// What can play a part in a meaning and in all those below it, unless they say something else.
static void describeFillers(CLanguage& language)
{
	using TNames = std::vector<std::u16string_view>;
	const auto classesOf = [&language](const TNames& names) {
		std::vector<DictionaryWriter::CFillingDescription> fillings;
		for (const std::u16string_view name : names)
			fillings.push_back({.Classes = {&language.Meaning(name)}});
		return fillings;
	};
	const auto fill = [&](std::u16string_view owner, std::u16string_view slot, const TNames& fillers,
	                      const TNames& best = {}) {
		language.ClassSlots.Add(
			language.Meaning(owner),
			{.Slot = std::u16string(slot), .Fillings = classesOf(fillers), .ListedFillings = classesOf(best)});
	};
	fill(u"Process", u"Agent", {u"Entity"}, {u"Being"}); // "the kitchen has one door"
	for (const std::u16string_view owner : {u"Transfer", u"Communication", u"Action", u"Wanting", u"Having"})
		fill(owner, u"Agent", {u"Entity"}, {u"Being", u"MoneyHouse", u"Institution"}); // "the bank buys a boat"
	for (const std::u16string_view owner : {u"Existence", u"BeingHere"})
		fill(owner, u"Agent", {u"Entity"});
	fill(u"Ready", u"Until", {});                                                       // "ready to start"
	fill(u"Staying", u"Aim", {});                                                       // "stays home"
	fill(u"Entering", u"Object", {u"Place", u"Thing", u"Event", u"Being"}, {u"Place"}); // not "came in two days"
	fill(u"Lying", u"Agent", {u"Entity"}, {u"Thing"});
	fill(u"Coming", u"Agent", {u"Being", u"Thing", u"Event", u"Season"});
	fill(u"UnknownProcess", u"Agent", {u"Entity"});
	fill(u"Process", u"Object", {u"Entity"});
	for (const std::u16string_view owner : {u"Needing", u"Wanting"}) // "needs more sleep"
		fill(owner, u"Object", {u"Entity", u"Sleeping"});
	fill(u"Buying", u"Object", {u"Entity"}, {u"Thing", u"Place", u"Animal"});
	fill(u"Giving", u"Object", {u"Entity"}, {u"Thing", u"Place", u"Event", u"Animal"});
	fill(u"Opening", u"Object", {u"Entity"}, {u"Thing", u"Place", u"Event"});
	fill(u"Reading", u"Object", {u"Text", u"Answer"}, {u"Text", u"Answer"});
	fill(u"Writing", u"Object", {u"Text", u"Answer"});
	fill(u"Saying", u"Object", {u"Entity"}, {u"WhatIsSaid", u"Answer"});
	for (const std::u16string_view owner : {u"Asking", u"Inquiring"})
		fill(owner, u"Object", {u"Being"});
	for (const std::u16string_view owner : {u"Transfer", u"Communication", u"Reading", u"Repeating", u"UnknownProcess"})
		fill(owner, u"Addressee", {u"Being"});
	fill(u"Communication", u"Content", {u"Process", u"Quality", u"Phrase"});
	fill(u"Perception", u"Content", {u"Process", u"Quality"});
	for (const std::u16string_view owner : {u"Wanting", u"Repeating", u"Ability", u"Duty"})
		fill(owner, u"Content", {u"Process", u"Quality"});
	for (const std::u16string_view owner : {u"UnknownProcess", u"Regrettableness"})
		fill(owner, u"Content", {u"Process", u"Quality"});
	fill(u"Parenthesis", u"Description", {u"Process", u"Quality"});
	fill(u"GoingAndDoing", u"Content", {u"Process"});
	fill(u"Phrase", u"Content", {u"Anything", u"Grammar"}); // a fragment may be a lone article
	for (const std::u16string_view owner : {u"Existence", u"Repeating", u"TurningYearsOld"})
		fill(owner, u"Identity", {u"Entity", u"Quantity"});                        // "he is ten"
	for (const std::u16string_view owner : {u"BeingYearsOld", u"TurningYearsOld"}) // «мне тридцать»
		fill(owner, u"Object", {u"Period", u"Quantity"});
	fill(u"Quality", u"Bearer", {u"Entity", u"Process"});
	fill(u"Quality", u"Object", {u"Entity"}); // "full of water"
	fill(u"Quality", u"Agent", {u"Being"});   // "hard for him to read"
	fill(u"Quality", u"Time", {u"Moment"});
	fill(u"Quality", u"Cause", {u"Why"});
	fill(u"Quality", u"Manner", {u"How", u"Already", u"Manner"});
	for (const std::u16string_view owner :
	     {u"Quality", u"Circumstance", u"Process"}) // "older than the cat", "faster than the cat"
		fill(owner, u"Standard", {u"Entity", u"Process", u"Reference", u"OtherCase"});
	fill(u"MoreSo", u"Standard", {u"Being", u"Process", u"Reference", u"OtherCase"}); // not «больше времени»
	fill(u"OtherCase", u"Content", {u"Process", u"Quality"});
	fill(u"OtherCase", u"Manner", {u"How", u"Manner"});
	fill(u"OtherCase", u"Time", {u"Moment", u"Period", u"Quantity"});
	for (const std::u16string_view owner : {u"Quality", u"Circumstance"}) // "a year older"
		fill(owner, u"Difference", {u"Period", u"Measure"});
	fill(u"Circumstance", u"Manner", {u"HowVery"});
	fill(u"Quality", u"Measurement", {u"Measure", u"Period"});
	// "The girl bought a boat. It is big": the sizes of people are told less.
	fill(u"Size", u"Bearer", {u"Entity", u"Process"}, {u"Thing", u"Place", u"Event", u"Animal"});

	fill(u"Phrase", u"Called", {u"Being", u"Name"}); // "Where are you, Tom?"
	fill(u"Phrase", u"Time", {u"Moment", u"Period", u"Quantity"});
	for (const CRelation& relation : GetRelations()) {
		fill(u"Phrase", relation.Name, {u"Entity"}); // "In the garden."
		for (const std::u16string_view owner : {u"Process", u"Entity", u"Quality", u"OtherCase"}) {
			if (relation.IsInTimeSlot && owner != u"Entity" && relation.Name != u"Throughout")
				fill(owner, relation.Name, {u"Entity", u"Quantity"}, {u"Period"});
			else if (!relation.Fillers.empty() && !relation.IsInTimeSlot)
				fill(owner, relation.Name, relation.Fillers, relation.BestFillers);
		}
	}
	fill(u"BackOfBody", u"Whole", {u"Being", u"Furniture"});
	fill(u"BackOfBody", u"Kind", {});
	// Nothing goes on for a birthday.
	const TNames spans = {u"Instant",      u"Second",    u"Minute", u"Hour",    u"Half an hour", u"Day",
	                      u"Weekday",      u"PartOfDay", u"Week",   u"Weekend", u"Month",        u"Half a year",
	                      u"CalendarYear", u"Season",    u"Decade", u"Century", u"Time"};
	for (const std::u16string_view owner : {u"Process", u"Quality"})
		fill(owner, u"Throughout", spans, spans);
	for (const std::u16string_view owner : {u"Needing", u"Remembering"}) // "needs two minutes", "remembers that day"
		fill(owner, u"Throughout", {});
	fill(u"Process", u"Along", {u"Place", u"Thing", u"Being"}, {u"Place"}); // "walks along the street"
	for (const std::u16string_view owner : {u"Movement", u"BodyMovement", u"Perception"})
		fill(owner, u"Towards", {u"Entity"});
	for (const std::u16string_view role : {u"Along", u"Throughout"})
		fill(u"Emotion", role, {});                                           // "loves the summer"
	fill(u"Movement", u"Inside", {u"Entity", u"Where", u"Spot"}, {u"Event"}); // «пошли в кафе»
	for (const std::u16string_view owner :
	     {u"Process", u"Entity", u"OtherCase"}) // «у меня новая книга»: it isn't new there
		fill(owner, u"Nearness", {u"Entity"}, {u"Institution", u"Event", u"Riverside"}); // "at school"
	// "An allergy to milk", "a ticket to London", "time for this": what these are for belongs to them.
	for (const std::u16string_view owner :
	     {u"Illness", u"Ticket", u"Vehicle", u"Journey", u"Way", u"Right", u"Invitation", u"Money", u"Time"})
		fill(owner, u"Aim", {u"Entity"});
	fill(u"Process", u"Instrument", {u"Thing"}, {u"Tool", u"Dishware", u"Stationery", u"Weapon", u"Limb", u"Device"});
	fill(u"Existence", u"Surface", {u"Place", u"Thing", u"Event", u"Human"});  // «на нём шляпа»
	fill(u"Existence", u"Aim", {u"Place", u"Human"}, {u"Territory", u"City"}); // "has been to London"
	fill(u"Existence", u"Topic", {u"Entity"});                                 // "what is the song about?"
	for (const std::u16string_view owner : {u"EatingAndDrinking", u"Perception"}) // «пьёт кофе», «слушает радио»
		fill(owner, u"Instrument", {u"Tool", u"Dishware", u"Limb"}, {u"Tool", u"Dishware", u"Limb"});
	// Who takes something "from the bank" hardly stands at a river.
	fill(u"Taking", u"Origin", {u"Entity", u"Whence"}, {u"MoneyHouse", u"Being", u"Thing", u"Garden"});
	// Who sleeps goes nowhere, and "where did he buy it?" asks for the place.
	for (const std::u16string_view owner : {u"Action", u"Transfer", u"Communication"})
		fill(owner, u"Aim", {u"Place", u"Thing", u"Event", u"Whither", u"Holiday", u"Meal"});
	for (const std::u16string_view owner :
	     {u"Volition", u"Agreeing", u"BeingLate", u"GettingStarted", u"StartingUp"}) // "refused to help"
		fill(owner, u"Aim", {});
	fill(u"Wanting", u"Aim", {u"ToBehind"}, {u"ToBehind"}); // "wants his money back"
	for (const std::u16string_view owner : {u"Coming", u"UnknownProcess"})
		fill(owner, u"Aim", {u"Entity", u"Whither"}, {u"Entity", u"Whither"});
	for (const std::u16string_view owner : {u"Communication", u"Reading", u"Thinking", u"Knowing", u"Hearing",
	                                        u"FindingOut", u"UnknownProcess", u"Unknown"})
		fill(owner, u"Topic", {u"Entity", u"Process"});
	// "Reads a book about cats", "reads the letter from the teacher": the text has them.
	for (const std::u16string_view owner : {u"Text", u"Artwork"}) {
		fill(owner, u"Topic", {u"Entity", u"Process"}, {u"Entity"});
		fill(owner, u"Origin", {u"Entity", u"Whence"}, {u"Being"});
	}
	for (const std::u16string_view owner : {u"Process", u"Event"})
		fill(owner, u"Time", {u"Moment", u"Period", u"Quantity"}, {u"Moment", u"Period"}); // "at six"
	fill(u"Process", u"Cause", {u"Why"});
	fill(u"Action", u"Beneficiary", {u"Being"});
	for (const std::u16string_view owner : {u"Perception", u"State", u"Acquisition"}) // «посмотрел мне в глаза»
		fill(owner, u"Beneficiary", {u"Being"});
	for (const std::u16string& clause : GetAdverbialClauses()) {
		for (const std::u16string_view owner : {u"Process", u"Quality"})
			fill(owner, clause, {u"Process", u"Quality"});
	}
	// Who wants or asks for something to be done doesn't do so in order to do it.
	for (const std::u16string_view owner :
	     {u"Wanting", u"Asking", u"Inquiring", u"AskingQuestion", u"AskingSomebodyFor"})
		fill(owner, u"ForPurpose", {});
	fill(u"Process", u"Manner", {u"How", u"Already", u"Manner", u"HowMuchAsked", u"HowMuchSo", u"Rate"});
	fill(u"Standing", u"Manner", {u"How", u"Already", u"Manner"}); // «сколько это стоит?»
	for (const std::u16string_view owner : {u"Process", u"Quality"})
		fill(owner, u"Comment", {u"OfSentence"});
	// Nobody sleeps or reads very much.
	for (const std::u16string_view owner :
	     {u"Wanting", u"Asking", u"Emotion", u"Helping", u"Suiting", u"SuitingWearer", u"UnknownProcess"})
		fill(owner, u"Manner", {u"How", u"Already", u"Manner", u"Much", u"HowMuchSo"});

	for (const std::u16string_view owner : {u"Entity", u"Sleeping"}) { // "sleep" is a noun, too
		fill(owner, u"Quality", {u"Quality"});
		fill(owner, u"Quantity", {u"Quantity"});
		fill(owner, u"PlaceInRow", {u"PlaceInRow"});
		fill(owner, u"Possessor", {u"Being"});
		fill(owner, u"Reference", {u"Reference"});
		fill(owner, u"Totality", {u"All"});
		fill(owner, u"Description", {u"Process", u"Quality"});
	}
	for (const std::u16string_view unit :
	     {u"One", u"Two", u"Three", u"Four", u"Five", u"Six", u"Seven", u"Eight", u"Nine"}) {
		fill(unit, u"Tens", {u"Tens"});
		fill(unit, u"Hundreds", {u"Hundreds", u"Thousands", u"OneThousand"});
	}
	for (const std::u16string_view part : {u"Ten", u"Teens", u"Tens"})
		fill(part, u"Hundreds", {u"Hundreds", u"Thousands", u"OneThousand"});
	fill(u"Hundreds", u"Hundreds", {u"Thousands", u"OneThousand"});
	fill(u"Thousands", u"Hundreds", {u"Millions", u"OneMillion"});
	for (const std::u16string_view many : {u"Thousands", u"Millions", u"Billions", u"Trillions"})
		fill(many, u"Multiplier", {u"Quantity"});
	fill(u"Quantity", u"Half", {u"HalfMore"});
	fill(u"Bound", u"Standard", {u"Quantity"}); // «больше десяти»
	fill(u"Anything", u"Group", {u"Entity"});   // "one of us"
	fill(u"Anything", u"Focus", {u"Selecting", u"Bounding", u"HowVery"});
	fill(u"Quantity", u"Focus", {u"Selecting", u"Bounding", u"HowVery", u"SomeMore"}); // "two more books"
	for (const std::u16string_view other : {u"Who", u"What", u"Someone", u"Something", u"Nobody", u"Nothing"})
		fill(other, u"Focus", {u"Selecting", u"Bounding", u"HowVery", u"SomebodyElse"});
	fill(u"Entity", u"Kind", {u"Entity"});
	fill(u"Entity", u"Whole", {u"Entity"}, {u"Thing", u"Place", u"Event"});
	fill(u"DayOfMonth", u"Matter", {u"Month"});
	for (const std::u16string_view owner : {u"Queue", u"Turn", u"Chance", u"Opportunity"})
		fill(owner, u"Matter", {u"Process", u"Quality"}); // "a chance to win"
	fill(u"Being", u"Whole", {u"Place", u"Event"});       // "the mayor of the city"
	for (const std::u16string_view owner : {u"Worker", u"Teacher", u"Counterpart", u"Leader"}) // "a bus driver"
		fill(owner, u"Whole", {u"Place", u"Event", u"Thing", u"Notion", u"Text"});
	fill(u"Riverside", u"Whole", {u"River", u"Sea", u"Ocean", u"Lake"}, {u"River", u"Sea", u"Ocean", u"Lake"});
	fill(u"Riverside", u"Possessor", {u"Being", u"River"}); // "its banks"
	fill(u"Key", u"Possessor", {u"Being", u"Boat", u"Place"});
	for (const std::u16string_view owner : {u"Brown", u"Name", u"Unknown"}) // "Tom Brown"
		fill(owner, u"Title", {u"Doctor", u"Teacher", u"Rank", u"Mountain", u"NamedMan", u"NamedWoman"});
	for (const std::u16string_view owner : {u"NamedMan", u"NamedWoman"}) // "my friend Anna"
		fill(owner, u"Title", {u"Human"});

	for (const std::u16string_view owner : {u"Name", u"Unknown"})
		fill(owner, u"Wording", {u"Entity"});

	fill(u"Entity", u"Example", {u"Anything"});
	fill(u"Anything", u"Label", {u"ItemMark"});
	fill(u"Anything", u"Remark", {u"Phrase"});
}

// The parts that something can play in what is said, in any language. Each language has slots of its own for them.
void DescribeRoles(CLanguage& language)
{
	using CSlot = DictionaryWriter::CSemanticSlotDescription;
	const auto add = [&](std::u16string name, std::vector<CSlot> slots, CLanguage::TNames names) {
		for (const std::u16string_view slot : names)
			slots.push_back({.Name = std::u16string(slot)});
		language.SemanticSlots.AddClass({.Name = std::move(name), .Slots = slots, .AllowsSeveralSlots = true});
	};
	std::vector<CSlot> relations;
	for (const CRelation& relation : GetRelations())
		relations.push_back({.Name = relation.Name});
	for (const std::u16string& clause : GetAdverbialClauses())
		relations.push_back({.Name = clause});
	add(u"Participants", {},
	    {u"Agent", u"Object", u"Addressee", u"Matter", u"Beneficiary", u"Identity", u"Bearer", u"Standard",
	     u"Difference", u"Measurement"});
	relations.push_back({.Name = u"Time", .AllowsMultipleFilling = true}); // "tomorrow at seven in the morning"
	add(u"Circumstances", relations, {u"Cause"});
	add(u"Properties", {},
	    {u"Quantity", u"Possessor", u"Whole", u"Reference", u"Title", u"Kind", u"Description", u"Totality", u"Group",
	     u"PlaceInRow", u"Tens", u"Hundreds", u"Multiplier", u"Half", u"Focus"});
	add(u"Additions", {}, {u"Example", u"Label", u"Remark", u"Wording", u"Called"});
	// "A small old dog", several sentences in one quotation, and "only saw her twice".
	for (const std::u16string name : {u"Quality", u"Content", u"Manner", u"Comment"})
		language.SemanticSlots.Add(CSlot{.Name = name, .AllowsMultipleFilling = true});
	describeFillers(language);
}
