/*
 * Tests how a word moves out of its slot, to the front or beside the governing verb, and leaves an
 * empty proform behind that a link ties to it. Each test gives describeVerbs the paths along which
 * words may move, says a sentence and calls the synthesizer of movement on the result. The trees
 * are compared as text: book' is the empty word in the old slot, and a slot without a role, as in
 * /Fronted:book, holds the word that has moved.
 */
#include "ControlTest.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/control/ControlSynthesizer.h"

namespace {

// Whatever somebody wants to read may come first: "the book he wants to read". A pronoun leaves the infinitive and
// stands beside the word that governs it, as in "he it wants to read".
class Movement : public CControlTest {
protected:
	using CVariant = DictionaryWriter::CControlVariantDescription;

	Movement()
	{
		for (const char16_t* const noun : {u"boy", u"book", u"letter"})
			grammar.AddWord(noun, u"Noun", grammar.Being);
		for (const char16_t* const verb : {u"want", u"read"})
			grammar.AddWord(verb, u"Verb", grammar.Process);
		// Patient may be filled twice so that a sentence can have two objects to conjoin, a book
		// and a letter.
		grammar.SemanticSlots.Add({.Name = u"Patient", .AllowsMultipleFilling = true});
		grammar.ClassSlots.Add(grammar.Process, {.Slot = u"Patient", .Fillings = {{.Classes = {&grammar.Being}}}});
		grammar.ClassSlots.Add(grammar.Process, {.Slot = u"Content", .Fillings = {{.Classes = {&grammar.Process}}}});
	}

	// No path to a controller is given: the word found at the path is the controller itself. That
	// is why the links read book'->book, from the empty word to the moved one.
	static CVariant toFront(std::u16string path)
	{
		return {
			.Path = std::move(path), .HaveTheSameGrammarValue = true, .IsFillerController = true, .IsMovement = true};
	}
	// Must run before say, since it adds the slots that the paradigm of the verbs names. Fronted
	// takes several words, as conjuncts may move together.
	void describeVerbs(std::vector<CVariant> fronting, std::vector<CVariant> climbing = {})
	{
		grammar.SurfaceSlots.Add({.Name = u"Object", .AllowsMultipleFilling = true});
		grammar.SurfaceSlots.Add({.Name = u"Fronted",
		                          .Type = TSurfaceSlotType::MovementResult,
		                          .AllowsMultipleFilling = true,
		                          .ControlRule = grammar.ControlRules.Add(u"Fronting", std::move(fronting))});
		grammar.SurfaceSlots.Add({.Name = u"Clitic", .Type = TSurfaceSlotType::MovementResult});
		DictionaryWriter::CLabel climbingRule;
		// Without climbing variants the label stays empty, and Infinitive has no control rule.
		if (!climbing.empty())
			climbingRule = grammar.ControlRules.Add(u"Climbing", std::move(climbing));
		grammar.SurfaceSlots.Add({.Name = u"Infinitive", .ControlRule = climbingRule});
		// Both levels are optional, so that a sentence in which nothing has moved still has a
		// form.
		describeWishes(
			{grammar.SyntParadigms.AddOptional({{u"Fronted"}}), grammar.SyntParadigms.AddOptional({{u"Clitic"}})},
			u"Fronted, Subject, Clitic, core, Object, Infinitive");
	}

	// The trees with their links, each in a line.
	std::string textOf(const CConstituentHypotheses& hypotheses) const
	{
		std::string text;
		for (const CConstituentHypothesis* const hypothesis : hypotheses)
			text += tree->Text(*hypothesis->Constituent) + " | " + tree->LinksText(*hypothesis->Structure) + "\n";
		return text;
	}
	// As the search does it before it settles which slots there are.
	CConstituentHypotheses moveToFront(CConstituentHypothesis& hypothesis) const
	{
		CConstituent& node = *hypothesis.Constituent;
		// This changes the hypothesis that was passed in, whose node loses its lexemes; the trees
		// with moved words go into moved. The node takes over the clone that release gives up.
		node.SetModel(node.Model->CloneWithoutLexemes().release());
		CConstituentHypotheses moved;
		CControlSynthesizer(hypothesis).SynthesizeMovementIntoSlot(instanceOf("Fronted"), moved);
		return moved;
	}
};

TEST_F(Movement, WordLeavesAnEmptyOneBehind)
{
	// The first path finds the object of the verb itself, the second the object of an infinitive
	// below it, which the last sentence of this test needs.
	describeVerbs({toFront(u"Object"), toFront(u"Infinitive+ Object@-2")});
	CConstituentHypothesis& reading = say("read(Agent:boy, Patient:book)");
	const std::string before = textOf({&reading});
	const CConstituentHypotheses moved = moveToFront(reading);
	EXPECT_EQ(textOf(moved), "read(Agent/Subject:boy, Patient/Object:book', /Fronted:book) | book'->book\n");
	// The movement is made in copies, so the sentence it started from reads as before.
	EXPECT_EQ(textOf({&reading}), before);
	ASSERT_EQ(moved.size(), 1);
	// Children count from 0: the boy, the empty word in Object, then the book in Fronted.
	EXPECT_TRUE(moved[0]->Constituent->GetChild(1).IsSubstitutedProform);
	EXPECT_EQ(moved[0]->Structure->NonTreeLinks[0].Type, TNonTreeLinkType::Movement);
	// The empty word costs as much as a constituent without a core, and the cost is booked under
	// the links. Forms are taken out of both totals below, so that only the price of the move
	// remains.
	const CQuality cost = reading.QualityCalculator.Parameters().SynthesisCorelessConstituentQuality;
	EXPECT_EQ(moved[0]->Parts.Link - reading.Parts.Link, cost);
	EXPECT_EQ(moved[0]->Quality - moved[0]->Parts.Forms, reading.Quality - reading.Parts.Forms + cost);

	// Here the book crosses a clause: it ends up in a slot of "want", while its empty copy keeps
	// the role and slot under "read".
	EXPECT_EQ(textOf(moveToFront(say("want(Agent:boy, Content:read(Agent:cat, Patient:book))"))),
	          "want(Agent/Subject:boy, Content/Infinitive:read(Agent/Subject:cat, Patient/Object:book'), /Fronted:book)"
	          " | book'->book\n");
}

// What a word controls by the rule of another slot, it controls from where it belongs.
TEST_F(Movement, ConjunctsMoveTogether)
{
	describeVerbs({toFront(u"Object")});
	CConstituentHypothesis& reading = say("read(Agent:boy, Patient:book, Patient:letter)");
	reading.Structure->ConjunctionLinks.push_back({.Head = &node("book"), .Conjunct = &node("letter")});
	// One empty word does for both. The letter leaves none of its own in Object; book' has a
	// second link to it, marked improper.
	EXPECT_EQ(textOf(moveToFront(reading)),
	          "read(Agent/Subject:boy, Patient/Object:book', /Fronted:book, /Fronted:letter)"
	          " | book'->book; book'->letter improper; book+letter\n");
}

// "What and who": each may move alone.
TEST_F(Movement, WordsJoinedInDifferentSlotsMoveInAllCombinations)
{
	describeVerbs({toFront(u"Subject | Object")});
	CConstituentHypothesis& reading = say("read(Agent:boy, Patient:book)");
	reading.Structure->ConjunctionLinks.push_back({.Head = &node("book"), .Conjunct = &node("boy")});
	// Two words that may each move or stay make four combinations. The one in which both stay is
	// no movement, so three trees are left.
	EXPECT_EQ(textOf(moveToFront(reading)),
	          "read(Agent/Subject:boy', Patient/Object:book', /Fronted:boy, /Fronted:book)"
	          " | boy'->boy; book'->book; book+boy\n"
	          "read(Agent/Subject:boy', Patient/Object:book, /Fronted:boy) | boy'->boy; book+boy\n"
	          "read(Agent/Subject:boy, Patient/Object:book', /Fronted:book) | book'->book; book+boy\n");
}

TEST_F(Movement, WordClimbsOutOfAnInfinitive)
{
	// Both paths start at the verb that has the infinitive: one goes down to the object of the
	// infinitive, the other to the slot beside the verb where the word has to appear.
	describeVerbs(
		{toFront(u"Object")},
		{{.Path = u"Infinitive Object", .PathToController = u"Clitic", .IsRequired = true, .IsMovement = true}});
	CConstituentHypothesis& wish = say("want(Agent:boy, Content:read(Agent:cat, Patient:book))");
	// The search has moved it already, since it must.
	EXPECT_EQ(textOf({&wish}), "want(Agent/Subject:boy, Content/Infinitive:read(Agent/Subject:cat, "
	                           "Patient/Object:book'), /Clitic:book) | book'->book\n");
	// Child 1 is the infinitive, whose slot has the climbing rule. Its object is an empty word by
	// now, so even a required movement yields no further tree. The flag starts as false, so the
	// true must come from the call.
	CConstituentHypotheses moved;
	bool isOptional = false;
	CControlSynthesizer(wish).SynthesizeMovementOfChild(1, moved, isOptional);
	EXPECT_EQ(textOf(moved), "");
	EXPECT_TRUE(isOptional);
}

} // namespace
