/*
 * Builds a small tree of semantic classes and checks what compiled classes, fillings and slots say
 * about it: who descends from whom, which class can stand for which, and what a slot accepts. The
 * fixture describes the tree; a test may add its own fillings or slots, then compiles, and only
 * then asks for compiled objects. The map from names to descriptions links the two sides, since a
 * compiled class is found by the number in its description.
 */
#include "dictionary/words/SemanticSlot.h"

#include "dictionary/words/SemanticClassIterator.h"
#include "dictionary/words/SemanticValue.h"
#include "support/SmallGrammar.h"

namespace {

using DictionaryWriter::CClassDescription;
using DictionaryWriter::CFillingDescription;
using DictionaryWriter::CLabel;
using TType = CClassDescription::TType;
using THyperonym = CClassDescription::THyperonym;

// A tree of meanings with the words "man" and "manly", "elephant", "mouse" and "dog", "glass" and "box".
class SemanticSlot : public testing::Test {
protected:
	CSmallGrammar grammar;
	DictionaryWriter::CDictionary& description = grammar.Description;
	// These pointers into description.Classes stay in use while more classes are added, so adding
	// must not move the earlier ones.
	std::map<std::u16string, CClassDescription*> classes;

	// Parents have to come before their children, and the scope of a pronoun before the pronoun,
	// since both are looked up by name in the map filled so far.
	SemanticSlot()
	{
		description.Semantemes.AddCategory(u"Size", {{u"Big", {{u"Huge"}}}, {u"Small"}});
		add({}, {.Name = u"Thing"});
		add(u"Thing", {.Name = u"Being"});
		add(u"Being", {.Name = u"Human", .IsRepresentative = true});
		add(u"Human", {.Name = u"Man", .IsRepresentative = true});
		add(u"Man", {.Name = u"man", .Type = TType::Lexical});
		add(u"man", {.Name = u"manly", .Type = TType::Derivate});
		add(u"Being", {.Name = u"Animal"});
		add(u"Animal", {.Name = u"elephant", .Type = TType::Lexical, .Semantemes = sizes({u"Huge"})});
		add(u"Animal", {.Name = u"mouse", .Type = TType::Lexical, .Semantemes = sizes({u"Small"})});
		add(u"Animal", {.Name = u"dog", .Type = TType::Lexical});
		add(u"Thing", {.Name = u"Text", .IsRepresentative = true});
		add(u"Text", {.Name = u"News", .IsRepresentative = true});
		add(u"Text", {.Name = u"Book", .IsTranslationViaParentAllowed = true});
		add(u"Thing", {.Name = u"Drink"});
		add(u"Thing", {.Name = u"Vessel"});
		add(u"Vessel", {.Name = u"glass", .Type = TType::Lexical});
		add(u"Vessel", {.Name = u"box", .Type = TType::Lexical});
		add(u"Thing", {.Name = u"Pointing"});
		// The pronouns sit under Pointing, but HyperonymScope tells what they may refer to: "he" a
		// Human, "it" an Animal, "this" any Thing. Only "he" is also marked with IsPronoun.
		for (const auto& [name, scope] : {std::pair(u"he", u"Human"), {u"it", u"Animal"}, {u"this", u"Thing"}})
			add(u"Pointing", {.Name = name,
			                  .Type = TType::Lexical,
			                  .Hyperonym = THyperonym::Pronoun,
			                  .HyperonymScope = classes[scope],
			                  .IsPronoun = std::u16string_view(name) == u"he"});
		for (int i = 0; i < 40; ++i)
			add(u"Thing", {.Name = u"Other" + std::u16string(UnicodeStr(i))});
	}

	std::vector<TSemanteme> sizes(std::initializer_list<std::u16string_view> names) const
	{
		return description.Semantemes.Semantemes(names);
	}
	void add(const std::u16string& parent, CClassDescription c)
	{
		c.Parent = parent.empty() ? nullptr : classes.at(parent);
		// The description is moved away in the next line, so its name is copied first to serve as
		// the key.
		const std::u16string name = c.Name;
		classes[name] = &description.Classes.Add(std::move(c));
	}
	const CSemanticClass& Class(const std::u16string& name) const
	{
		return *grammar.Dictionary()->GetClass(classes.at(name)->Number);
	}
	std::vector<std::int32_t> Numbers(const std::vector<std::u16string>& names) const
	{
		std::vector<std::int32_t> numbers;
		for (const std::u16string& name : names)
			numbers.push_back(classes.at(name)->Number);
		std::ranges::sort(numbers);
		return numbers;
	}
	template <class TClasses>
	std::string Names(const TClasses& found) const
	{
		// Keeps the order in which the classes were found, so comparing the text checks the order
		// as well.
		std::string names;
		for (const CSemanticClass* c : found) {
			const auto named =
				std::ranges::find(classes, c->GetNumber(), [](const auto& n) { return n.second->Number; });
			names += (names.empty() ? "" : " ") + Utf8Str(named->first);
		}
		return names;
	}
};

TEST_F(SemanticSlot, ClassesInLists)
{
	grammar.Compile();
	struct CCase {
		std::u16string Class;
		std::vector<std::u16string> List;
		// IsInList asks whether the class or one of its ancestors is listed, IsAncestorOfListed
		// whether the class or one of its descendants is. Human with {Text, Being} is in the list
		// through Being but above neither of them; with {Text, man} it is the other way round.
		bool IsInList, IsAncestorOfListed;
	} const cases[] = {
		{u"Human", {u"Text", u"Being"}, true, false},
		{u"Human", {u"Human"}, true, true},
		{u"Human", {u"Text", u"man"}, false, true},
		{u"man", {u"man"}, true, true},
		{u"man", {u"Thing"}, true, false},
		{u"manly", {u"man"}, true, false},
		{u"manly", {u"Human"}, true, false},
		{u"manly", {u"manly"}, true, true},
		{u"man", {u"manly"}, false, true},
		{u"man", {u"Animal", u"dog"}, false, false},
		{u"Thing", {}, false, false},
	};
	for (const CCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.Class) + " in " + std::to_string(&c - cases));
		std::vector<std::u16string> longList = c.List;
		// None of the tested classes lies under these forty, so a long list must give the same
		// answers as the short one. The root is the exception: it is above them, so it becomes an
		// ancestor of something listed.
		for (int i = 0; i < 40; ++i)
			longList.push_back(u"Other" + std::u16string(UnicodeStr(i)));
		const bool isRoot = c.Class == u"Thing";
		EXPECT_EQ(Class(c.Class).IsInClassList(Numbers(c.List)), c.IsInList);
		EXPECT_EQ(Class(c.Class).IsInClassList(Numbers(longList)), c.IsInList);
		EXPECT_EQ(Class(c.Class).IsAncestorOfAnyListed(Numbers(c.List)), c.IsAncestorOfListed);
		EXPECT_EQ(Class(c.Class).IsAncestorOfAnyListed(Numbers(longList)), c.IsAncestorOfListed || isRoot);
	}
	EXPECT_TRUE(IsSemanticClassDescendantOf(Class(u"manly"), Class(u"man")));
	EXPECT_FALSE(IsSemanticClassDescendantOf(Class(u"Man"), Class(u"man")));

	CArray<const CSemanticClass*> ancestors;
	Class(u"manly").GetAncestorClasses(ancestors);
	// From the root down, with the class itself last.
	EXPECT_EQ(Names(ancestors), "Thing Being Human Man man manly");
}

TEST_F(SemanticSlot, ClassesThatStandForOthers)
{
	grammar.Compile();
	struct CCase {
		std::u16string Class, Ancestor;
		// The class and those between it and the ancestor have to be marked as representative. Man
		// gets to Being through Human, but not on to Thing, because Being isn't marked. Book isn't
		// marked either, but may go through its parent Text, which is, and so reaches Thing.
		bool IsRepresented, IsRepresentedViaParent;
	} const cases[] = {
		{u"Man", u"Being", true, true},  {u"Man", u"Thing", false, false}, {u"Being", u"Being", true, true},
		{u"Book", u"Text", false, true}, {u"Book", u"Thing", false, true}, {u"News", u"Book", false, false},
		{u"News", u"Thing", true, true},
	};
	for (const CCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.Class) + " for " + Utf8Str(c.Ancestor));
		EXPECT_EQ(Class(c.Class).IsRepresentedBy(Class(c.Ancestor)), c.IsRepresented);
		EXPECT_EQ(Class(c.Class).IsRepresentedByOrViaParent(Class(c.Ancestor)), c.IsRepresentedViaParent);
	}
	// Here the object is the upper class and the list names the candidates below it: Man leads up
	// to Being, but not to Thing.
	EXPECT_TRUE(Class(u"Being").IsRepresentedByAnyListed(Numbers({u"Man", u"dog"})));
	EXPECT_FALSE(Class(u"Thing").IsRepresentedByAnyListed(Numbers({u"Man", u"dog"})));
	EXPECT_TRUE(Class(u"Book").IsRepresentedByAnyListed(Numbers({u"News"}))) << "through its parent";

	CArray<const CSemanticClass*> representatives;
	Class(u"Thing").CollectLinkedObjectsRecursively(representatives);
	// The search goes down only through marked classes. It stops at Being, so it doesn't get to
	// Human and Man, and it leaves out Book.
	EXPECT_EQ(Names(representatives), "Text News");
}

TEST_F(SemanticSlot, Fillings)
{
	const CFillingDescription beings = {{classes[u"Being"]}}, texts = {{classes[u"Text"]}};
	const CFillingDescription bigAnimals = {{classes[u"Animal"]}, sizes({u"Big"})};
	struct CCase {
		const CFillingDescription& Filling;
		// A class is accepted if it is, or lies under, one in the filling. For a pronoun the scope
		// decides, and it may also lie above: "this" may be a Being, though Thing itself is
		// rejected. Among the big animals "elephant" passes, since Huge lies under Big, and
		// "mouse" fails as Small.
		std::u16string Accepted, Rejected;
	} const cases[] = {
		{beings, u"Being Human man manly elephant he it this", u"Thing Text glass"},
		{texts, u"Text Book Thing this", u"he Human man"}, // a thing may be a text
		// An animal of which no more is known may be big, but not a dog.
		{bigAnimals, u"elephant Animal it this", u"mouse dog he Human Thing"},
	};
	std::vector<CLabel> labels;
	for (const CCase& c : cases)
		labels.push_back(
			DictionaryWriter::CSemanticSlots::AddFilling(description, c.Filling.Classes, c.Filling.Semantemes));
	const CCompiledDictionary& dictionary = grammar.Compile();

	for (std::size_t i = 0; i < std::size(cases); ++i) {
		const CSemanticSlotFilling& filling = *dictionary.Get<CSemanticSlotFilling>(labels[i]);
		for (const auto& [names, isAccepted] : {std::pair(cases[i].Accepted, true), {cases[i].Rejected, false}}) {
			for (std::size_t begin = 0; begin < names.size();) {
				// For the last name find gives npos, which min turns into the length of the text;
				// begin then goes past the end and the loop stops.
				const std::size_t end = std::min(names.find(u' ', begin), names.size());
				const std::u16string name = names.substr(begin, end - begin);
				begin = end + 1;
				EXPECT_EQ(filling.AcceptsClass(Class(name)), isAccepted) << i << " " << Utf8Str(name);
			}
		}
	}

	// More may be known of a filler than its class says.
	const CSemanticSlotFilling& bigAnimal = *dictionary.Get<CSemanticSlotFilling>(labels[2]);
	// An undefined value adds nothing to what the class says. Once it holds Huge, it supplies the
	// size that "dog" lacks, but it can't make up for a wrong class, so "man" stays rejected.
	CSemanticValue value = CSemanticValue::CreateUndefined(*dictionary);
	EXPECT_FALSE(bigAnimal.AcceptsClassWithSemantics(Class(u"dog"), value));
	EXPECT_TRUE(bigAnimal.AcceptsClassWithSemantics(Class(u"it"), value));
	value.SetSemantemes(sizes({u"Huge"}));
	EXPECT_TRUE(bigAnimal.AcceptsClassWithSemantics(Class(u"dog"), value));
	EXPECT_FALSE(bigAnimal.AcceptsClassWithSemantics(Class(u"man"), value));
	EXPECT_TRUE(dictionary.Get<CSemanticSlotFilling>(labels[0])->Overlaps(bigAnimal));
	EXPECT_FALSE(dictionary.Get<CSemanticSlotFilling>(labels[1])->Overlaps(bigAnimal));
}

TEST_F(SemanticSlot, SlotsOfClasses)
{
	DictionaryWriter::CSemanticSlots& slots = description.SemanticSlots;
	// Agent and Object may stand together, while Place and Origin, whose class doesn't allow
	// several slots, may not. Circumstances exclude Participants, and Free belongs to no class of
	// slots. The checks of coexistence and compatibility at the end rest on this.
	slots.AddClass({.Name = u"Participants",
	                .Slots = {{.Name = u"Agent", .ExcludedClasses = {classes[u"Animal"]}, .ExcludedSemantemes = {}},
	                          {.Name = u"Object", .AllowsMultipleFilling = true, .IsRestrictedByLexicalCore = true}},
	                .AllowsSeveralSlots = true});
	slots.AddClass({.Name = u"Circumstances",
	                .Slots = {{.Name = u"Place"}, {.Name = u"Origin", .ExcludedSemantemes = sizes({u"Small"})}},
	                .ExcludedClasses = {u"Participants"}});
	slots.Add({.Name = u"Free", .IsIgnoredInAlignment = true});

	using TStatus = DictionaryWriter::CClassSlotDescription::TStatus;
	CClassDescription& drinking = description.Classes.Add({.Name = u"Drinking"});
	DictionaryWriter::CClassSlots& classSlots = description.ClassSlots;
	// Added in another order than the slots were described in; the compiled class gives them as
	// Agent, Object, Place, Origin, Free.
	classSlots.Add(drinking, {.Slot = u"Free", .Fillings = {{{classes[u"Thing"]}}}});
	classSlots.Add(drinking, {.Slot = u"Object", .Fillings = {{{classes[u"Drink"]}}}, .Status = TStatus::Required});
	classSlots.Add(drinking, {.Slot = u"Agent",
	                          .Fillings = {{{classes[u"Being"], classes[u"Text"]}}},
	                          .ListedFillings = {{{classes[u"Human"]}}},
	                          .Status = TStatus::Required});
	// Origin has no ordinary filling and takes a Vessel through the listed one alone.
	classSlots.Add(drinking, {.Slot = u"Origin", .Fillings = {}, .ListedFillings = {{{classes[u"Vessel"]}}}});
	classSlots.Add(drinking, {.Slot = u"Place", .Fillings = {{{classes[u"Thing"]}}}});
	classSlots.Add(*classes[u"glass"], {.Slot = u"Object",
	                                    .Fillings = {{{classes[u"Drink"]}}},
	                                    .ListedFillings = {{{classes[u"Drink"]}}},
	                                    .IsTransit = true,
	                                    .IsLexicalCore = true});
	grammar.Compile();

	const CObjectList<CSemanticSlot>& found = grammar.Dictionary()->GetClass(drinking.Number)->GetSemanticSlots();
	ASSERT_EQ(found.Count(), 5);
	const CSemanticSlot &agent = *found[0], &object = *found[1], &place = *found[2], &origin = *found[3],
						&free = *found[4];
	CArray<std::uint16_t> required;
	grammar.Dictionary()->GetClass(drinking.Number)->CollectFlaggedSlots(required);
	EXPECT_EQ(std::vector(required.begin(), required.end()), slots.Slots({u"Agent", u"Object"}));

	EXPECT_TRUE(agent.AcceptsFiller(Class(u"man")));
	// An Animal is a Being and would suit the filling, but the exclusion comes before it.
	EXPECT_FALSE(agent.AcceptsFiller(Class(u"dog"))) << "excluded";
	EXPECT_FALSE(agent.AcceptsFiller(Class(u"glass")));
	// The filling asks for a Drink and the scope of "he" is Human, yet the slot takes the pronoun.
	EXPECT_TRUE(object.AcceptsFiller(Class(u"he"))) << "a pronoun";
	const CSemanticClass* fillers[] = {&Class(u"dog"), &Class(u"man")};
	EXPECT_TRUE(agent.AcceptsAnyFiller(fillers));
	EXPECT_FALSE(agent.AcceptsAnyFiller(std::span(fillers, 1)));
	EXPECT_TRUE(origin.IsExcludedFiller(Class(u"mouse")));
	EXPECT_FALSE(free.IsExcludedFiller(Class(u"mouse")));

	bool isListed = false;
	EXPECT_TRUE(agent.AcceptsFillerWithFlag(Class(u"man"), isListed));
	EXPECT_TRUE(isListed);
	// Text is only in the ordinary filling, not in the listed one, so News is accepted and the
	// flag goes back to false.
	EXPECT_TRUE(agent.AcceptsFillerWithFlag(Class(u"News"), isListed));
	EXPECT_FALSE(isListed);
	EXPECT_TRUE(origin.AcceptsFillerWithFlag(Class(u"box"), isListed));
	EXPECT_FALSE(origin.AcceptsFillerWithFlag(Class(u"man"), isListed));
	const CSemanticValue value = CSemanticValue::CreateUndefined(*grammar.Dictionary());
	EXPECT_TRUE(agent.AcceptsFillerWithSemantics(Class(u"man"), value, isListed));
	EXPECT_TRUE(isListed);

	// "To drink a glass": what is in it.
	EXPECT_FALSE(object.AcceptsFiller(Class(u"glass")));
	// A "glass" has an Object slot of its own, marked as transit and lexical core, which takes a
	// Drink; a "box" has none. Agent, checked last, isn't marked as restricted by the lexical
	// core.
	EXPECT_TRUE(object.CheckRestriction(Class(u"glass")));
	EXPECT_FALSE(object.CheckRestriction(Class(u"box")));
	EXPECT_FALSE(agent.CheckRestriction(Class(u"glass")));

	EXPECT_FALSE(agent.CanCoexistWith(agent));
	EXPECT_TRUE(object.CanCoexistWith(object));
	EXPECT_FALSE(object.CanCoexistWith(*Class(u"glass").GetSemanticSlots()[0])) << "one slot of two classes";
	EXPECT_TRUE(agent.CanCoexistWith(object));
	// Both slots are in Circumstances, which allow only one at a time. The exclusion of
	// Participants doesn't matter to coexistence, as the next check shows.
	EXPECT_FALSE(place.CanCoexistWith(origin));
	EXPECT_TRUE(place.CanCoexistWith(agent));
	EXPECT_TRUE(free.CanCoexistWith(agent));
	EXPECT_TRUE(free.GetInfo().IsIgnoredInAlignment());
	EXPECT_FALSE(agent.GetInfo().IsIgnoredInAlignment());
	// The exclusion works one way: Circumstances exclude Participants, but not the reverse, so
	// swapping the two slots changes the answer.
	EXPECT_FALSE(place.IsCompatibleWith(agent));
	EXPECT_TRUE(agent.IsCompatibleWith(place));
	EXPECT_TRUE(place.IsCompatibleWith(origin));
	EXPECT_FALSE(object.IsCompatibleWith(*Class(u"glass").GetSemanticSlots()[0])) << "only one is for transit";
}

} // namespace
