/*
 * Tests which surface slot is found for a proform that stands for another word of its clause, here
 * the girl for the boy. The constructor gives one verb two paradigms, with Object and Goal or with
 * Topic, and a referential rule with a variant for each. A test says a sentence, moves the girl or
 * adds links to the tree, and then findPlace asks the synthesizer for an item and names its slot,
 * or answers "none" if there is no item.
 */
#include "ControlTest.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "synthesis/control/ControlSynthesizer.h"

namespace {

// "The boy sees himself", or "sees to himself". Verbs of another paradigm have a topic instead.
class ProformPlaces : public CControlTest {
protected:
	ProformPlaces()
	{
		for (const char16_t* const noun : {u"boy", u"girl"})
			grammar.AddWord(noun, u"Noun", grammar.Being);
		grammar.AddWord(u"see", u"Verb", grammar.Process);
		grammar.SemanticSlots.Add({.Name = u"Patient", .AllowsMultipleFilling = true});
		grammar.ClassSlots.Add(grammar.Process, {.Slot = u"Patient", .Fillings = {{.Classes = {&grammar.Being}}}});
		grammar.SurfaceSlots.AddClass({.Name = u"Complements"});
		// The invariant number leads back to a slot when the reference to it is gone: 1 to Object,
		// 2 to Goal.
		grammar.SurfaceSlots.Add({.Name = u"Object", .Class = u"Complements", .Invariant = 1});
		grammar.SurfaceSlots.Add({.Name = u"Goal", .Class = u"Complements", .Invariant = 2});
		grammar.SurfaceSlots.Add({.Name = u"Topic"});
		addVerbs(u"With an object", {u"Object", u"Goal"});
		addVerbs(u"With a topic", {u"Topic"});

		// The pronoun is a noun, whose forms morphology knows.
		CClass& pronoun = *grammar.AddWord(u"man", u"Noun", grammar.Reference).LexicalVariants[0];
		pronoun.CanBeReferentiallyControlled = true;
		// The path says where the proform may stand, and the link ties it to the Subject. The
		// first variant allows Object as well as Goal, so the rule alone doesn't settle the place.
		const auto ruleFor = [&](std::u16string path) {
			return DictionaryWriter::CReferentialVariantDescription{
				.Name = path, .ProformClasses = {&pronoun}, .Links = {{path, u"Subject"}}, .MayPrecede = true};
		};
		grammar.ReferentialRules.Add(u"Reflexive", {ruleFor(u"(Object | Goal)"), ruleFor(u"Topic")});
	}

	// Indices into the variants of the rule, in the order in which the constructor lists them.
	enum TRule { AsComplement, AsTopic };

	// The slot in which the girl can stand for the boy.
	std::string findPlace(TRule rule = AsComplement, std::u16string_view wantedSlot = {}) const
	{
		// The link is not added to the structure, so that one test can ask for several places in
		// turn.
		const CSemanticStructureNonTreeLink link = {
			.Proform = &node("girl"),
			.Controller = &node("boy"),
			.Model = new CAnaphoricModel(CNonTreeLinkModel::TOrigin::Synthesis, {}, CAnaphoricModel::TProform::InText,
		                                 *(*dictionary().ReferentialControlRules()[0])[rule])};
		// UndefinedSurfaceSlot leaves the choice of the place to the synthesizer.
		const auto item = CControlSynthesizer(*said).CreateItem(
			CNonTreeLinkTemplate(link), nullptr,
			wantedSlot.empty() ? UndefinedSurfaceSlot : grammar.SurfaceSlots.Slot(wantedSlot));
		return item != nullptr ? nameOf(&item->ProformSurfaceSlot->GetSlot()) : "none";
	}
	void moveGirl(const char* slot) const
	{
		CConstituentChild& entry = node("girl").GetEntryInParent();
		// The reference and the number name the same slot and must change together.
		entry.SurfaceSlotRef = &instanceOf(slot);
		entry.SurfaceSlot = entry.SurfaceSlotRef->GetSlotNumber();
	}

private:
	void addVerbs(std::u16string name, std::vector<std::u16string> complements)
	{
		std::vector<DictionaryWriter::CSlotInstanceDescription> slots = {{u"Subject", u"Noun"}};
		// Copies the names, which the diathesis below still needs; only there may they be moved
		// away.
		for (const std::u16string& slot : complements)
			slots.push_back({slot, u"Noun"});
		const auto level = grammar.SyntParadigms.AddLevel(
			u"Government", {{.Grammeme = u"Transitive",
		                     .Slots = std::move(slots),
		                     .Diatheses = {{u"Agent", {u"Subject"}}, {u"Patient", std::move(complements)}}}});
		grammar.SyntParadigms.Add({.Name = std::move(name),
		                           .Categories = {u"PartOfSpeech", u"Number"},
		                           .Condition = u"Verb",
		                           .LexicalLevels = {level}});
	}
};

// Where it stands comes first, then what is its like in all languages.
TEST_F(ProformPlaces, ProformKeepsItsPlaceIfItCan)
{
	say("see(Agent:boy, Patient:girl)");
	CConstituentChild& entry = node("girl").GetEntryInParent();
	for (const char* const slot : {"Object", "Goal"}) {
		moveGirl(slot);
		EXPECT_EQ(findPlace(), slot);
		// The invariant is read through the reference and so must be taken before that is cleared.
		// For Goal it is 2, and the answer must still be Goal.
		entry.SurfaceSlotInvariant = entry.SurfaceSlotRef->GetSlot().GetInvariantNumber();
		entry.SurfaceSlotRef = nullptr;
		EXPECT_EQ(findPlace(), slot);
	}
	// A wanted slot outweighs the one where the girl stands, but only if the verb has it: Goal is
	// taken, while Topic is passed over and she stays in Object.
	moveGirl("Object");
	EXPECT_EQ(findPlace(AsComplement, u"Goal"), "Goal");
	EXPECT_EQ(findPlace(AsComplement, u"Topic"), "Object") << "the verb has none";
}

TEST_F(ProformPlaces, OnlyConjunctsShareAPlace)
{
	say("see(Agent:boy, Patient:girl)");
	// The cat gets a copy of the girl's model and the same role, but stands in Goal.
	CConstituent& cat = tree->NewNode("cat");
	cat.SetModel(new CSynthesisModel(*node("girl").Model));
	node("see").InsertChild(cat, node("girl").GetEntryInParent().SemanticSlot, &instanceOf("Goal"),
	                        CConstituentChild::NoInvariant, nullptr);
	// Two words in one role that nothing joins leave no place for the proform. The conjunction
	// added below is the only change, and with it Object is found.
	EXPECT_EQ(findPlace(), "none");
	said->Structure->ConjunctionLinks.push_back({.Head = &node("girl"), .Conjunct = &cat});
	EXPECT_EQ(findPlace(), "Object");
}

TEST_F(ProformPlaces, VerbThatIsAProformItselfMayChangeItsParadigm)
{
	say("see(Agent:boy, Patient:girl)");
	// The verb was said with the paradigm of objects, which has no Topic. Once a link makes the
	// verb a proform too, the slot of its other paradigm can be used.
	EXPECT_EQ(findPlace(AsTopic), "none");
	said->Structure->NonTreeLinks.push_back({.Proform = &node("see"), .Controller = &node("boy")});
	EXPECT_EQ(findPlace(AsTopic), "Topic");
}

} // namespace
