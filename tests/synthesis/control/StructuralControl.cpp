/*
 * Tests the links that a control rule demands between a word that is unsaid, or said by a pronoun,
 * and the word it stands for. The constructor gives verbs an Infinitive whose subject repeats the
 * one above, and an Object with a rule for ellipsis; nouns get a RelativeClause whose subject is a
 * pronoun. Links are written after the bar in the notation, and where a required one is missing,
 * search finds nothing. The last test calls the control step by hand, to follow a requirement from
 * a lower hypothesis to the one above.
 */
#include "ControlTest.h"
#include "synthesis/control/ControlSynthesizer.h"

namespace {

// "The boy wants to read", "the boy who sleeps": what a clause doesn't say again, or says by a pronoun. Each link must
// have its rule.
class StructuralControl : public CControlTest {
protected:
	StructuralControl()
	{
		for (const char16_t* const noun : {u"boy", u"girl"})
			grammar.AddWord(noun, u"Noun", grammar.Being);
		for (const char16_t* const verb : {u"want", u"read"})
			grammar.AddWord(verb, u"Verb", grammar.Process);
		// Roles come first, because the slots and paradigms described below name them.
		addRole(u"Patient", grammar.Process, grammar.Being);
		addRole(u"Description", grammar.Being, grammar.Process);
		grammar.ClassSlots.Add(grammar.Process, {.Slot = u"Content", .Fillings = {{.Classes = {&grammar.Process}}}});
		describeVerbs();
		describeNouns();
	}

	// The link goes in with its default type. A caller that needs another, such as Elliptic, sets
	// it through the returned reference at once, before the next link is added.
	CSemanticStructureNonTreeLink& link(std::string_view proform, std::string_view controller) const
	{
		return said->Structure->NonTreeLinks.emplace_back(
			CSemanticStructureNonTreeLink{.Proform = &node(proform), .Controller = &node(controller)});
	}
	static bool synthesizeControl(CConstituentHypothesis& hypothesis)
	{
		return CControlSynthesizer(hypothesis).SynthesizeStructuralControl();
	}

private:
	void addRole(std::u16string name, CClass& owner, const CClass& filler)
	{
		grammar.SemanticSlots.Add({.Name = name});
		grammar.ClassSlots.Add(owner, {.Slot = name, .Fillings = {{.Classes = {&filler}}}});
	}
	void describeVerbs()
	{
		// The word in Object is the controller and the Subject is what it controls. The control is
		// required only if the object is plural, which is why the last test makes the girl plural.
		grammar.SurfaceSlots.Add({.Name = u"Object",
		                          .ControlForEllipsisRule = grammar.ControlRules.Add(
									  u"Repeated subject", {{.Path = u"Subject",
		                                                     .FillerConditionForRequiredControl = u"Plural",
		                                                     .IsFillerController = true,
		                                                     .IsForEllipsis = true}})});
		// Both paths start at the verb above. In want(Agent:boy, Content:sleep(Agent:boy2)) the
		// first leads to boy2, which is left unsaid, and the second to boy, its controller.
		grammar.SurfaceSlots.Add(
			{.Name = u"Infinitive",
		     .ControlRule = grammar.ControlRules.Add(
				 u"Unsaid subject",
				 {{.Path = u"Infinitive Subject", .PathToController = u"Subject", .IsRequired = true}})});
		describeWishes();
	}
	// The pronoun is a noun, whose forms morphology knows. By the second variant it stands for an attribute.
	void describeNouns()
	{
		const CClass* const pronoun = grammar.AddWord(u"man", u"Noun", grammar.Reference).LexicalVariants[0];
		using TProformType = DictionaryWriter::CControlVariantDescription::TProformType;
		// The first variant is required and takes the noun that owns the clause as controller: in
		// boy(Description:sleep(Agent:boy2)) the pronoun is boy2 and stands for boy.
		grammar.SurfaceSlots.Add(
			{.Name = u"RelativeClause",
		     .SemanticSlots = {u"Description"},
		     .FillerCondition = u"Verb",
		     .ControlRule = grammar.ControlRules.Add(u"Relative pronoun", {{.Path = u"RelativeClause Subject",
		                                                                    .ProformType = TProformType::Pronoun,
		                                                                    .ProformClass = pronoun,
		                                                                    .IsRequired = true,
		                                                                    .IsOwnerController = true},
		                                                                   {.Path = u"RelativeClause Subject",
		                                                                    .PathToController = u"Attribute",
		                                                                    .ProformType = TProformType::Pronoun,
		                                                                    .ProformClass = pronoun}})});
		// The level is optional, so a noun without a clause still has its form.
		grammar.SyntParadigms.Add({.Name = u"Described nouns",
		                           .Categories = {u"PartOfSpeech", u"Number"},
		                           .Condition = u"Noun",
		                           .UniversalLevels = {grammar.SyntParadigms.AddOptional({{u"RelativeClause"}})},
		                           .Order = {{u"Phrase", u"core, RelativeClause"}}});
	}
};

TEST_F(StructuralControl, SubjectOfAnInfinitiveIsUnsaid)
{
	const CConstituentHypothesis& wish = say("want(Agent:boy, Content:sleep(Agent:boy2)) | boy2->boy");
	EXPECT_EQ(wordsOf("boy2"), "_");
	EXPECT_EQ(wish.Structure->NonTreeLinks[0].Type, TNonTreeLinkType::StructControl);
	// The same words without the link: boy2 might be another boy, so the required rule isn't met
	// and there is no result.
	EXPECT_EQ(search("want(Agent:boy, Content:sleep(Agent:boy2))").size(), 0);
}

TEST_F(StructuralControl, SentenceIsSaidThoughItLacksAController)
{
	// The first two sentences lack their only link. In the third the pronoun girl2 has one, but
	// girl3 in the innermost clause has none.
	for (const char* const notation :
	     {"want(Agent:boy, Content:sleep(Agent:boy2))", "boy(Description:sleep(Agent:boy2))",
	      "read(Agent:boy, Patient:girl(Description:want(Agent:girl2, Content:sleep(Agent:girl3)))) | girl2->girl"}) {
		make(notation);
		// Synthesize succeeds and yet reports a failure: the sentence is said, but not by the
		// rules alone. The stricter search gives nothing for the first two.
		EXPECT_TRUE(synthesizer->Synthesize()) << notation;
		EXPECT_TRUE(synthesizer->HasFailed()) << notation;
	}
}

// The analysis makes no such links, but a host may describe them.
TEST_F(StructuralControl, LinksInACircleHarmOnlyTheirSentence)
{
	using enum TNonTreeLinkType;
	struct CCase {
		std::string Links;
		// Replaces the type of each non-tree link in the case, whatever the notation gave it.
		TNonTreeLinkType Type = Unknown;
	};
	// Three kinds of links are closed into circles: "->" for proforms, "=>" for shared dependents
	// and "+" for conjuncts. One word even shares itself, and the last case hangs a proform on a
	// circle of conjuncts.
	for (const auto& [links, type] : std::vector<CCase>{
			 {"boy->boy2; boy2->boy"},
			 {"boy->boy2; boy2->boy3; boy3->boy"},
			 {"boy->boy2 free; boy2->boy free", Anaphoric},
			 {"read->want free; want->read free", Elliptic},
			 {"boy=>boy2; boy2=>boy"},
			 {"boy=>boy2; boy2->boy"},
			 {"boy2=>boy2"},
			 {"boy+boy2; boy2+boy"},
			 {"boy2+boy3; boy3+boy2; boy2->boy"},
		 }) {
		SCOPED_TRACE(links);
		make("want(Agent:boy, Content:read(Agent:boy2, Patient:boy3)) | " + links);
		for (CSemanticStructureNonTreeLink& link : tree->NonTreeLinks)
			link.Type = type;
		// An answer and a CException are both accepted. What fails the test is a crash, a loop
		// without end or an exception of another kind.
		try {
			synthesizer->Synthesize();
		} catch (const CException&) {
			// Nothing worse may happen.
		}
		// An ordinary sentence follows each circle, so that anything the circle had left behind in
		// the synthesizer would show here.
		say("want(Agent:boy, Content:sleep(Agent:boy2)) | boy2->boy");
		EXPECT_EQ(wordsOf("boy2"), "_");
	}
}

TEST_F(StructuralControl, PronounStandsForTheNounAboveItsClause)
{
	say("boy(Description:sleep(Agent:boy2)) | boy2->boy");
	// There is no "_" here: unlike the subject of an infinitive, this one is said.
	EXPECT_EQ(wordsOf("boy2"), "man");
	EXPECT_EQ(search("boy(Description:sleep(Agent:boy2))").size(), 0);
}

// The object of the infinitive controls the subject of the verb above, as if it stood there itself.
TEST_F(StructuralControl, RepeatedWordWaitsUntilItIsSaid)
{
	CConstituentHypothesis& wish = say("want(Agent:boy, Content:read(Agent:boy2, Patient:girl)) | boy2->boy");
	CSemanticStructure& structure = *wish.Structure;
	// Meets the condition under which the rule of Object requires control.
	setNumber("girl", u"Plural");
	// The infinitive as a hypothesis of its own under the wish. Each attempt works on a fresh
	// clone, so the first can't influence the second.
	const CConstituentHypothesis below(node("read"), structure, &wish, *synthesizer);
	EXPECT_FALSE(synthesizeControl(*below.CloneIntoNewStructure(wish.Constituent))) << "it repeats no other word";
	// Now "read" repeats "want", and the rule for ellipsis applies. The link must be there before
	// the next clone is made, or the clone would lack it.
	link("read", "want").Type = TNonTreeLinkType::Elliptic;
	CConstituentHypothesis& infinitive = *below.CloneIntoNewStructure(wish.Constituent);
	// This succeeds although the girl controls a word outside the infinitive. What can't be
	// settled here is noted as a requirement for the hypothesis above.
	ASSERT_TRUE(synthesizeControl(infinitive));
	ASSERT_EQ(infinitive.StructuralControlRequirements.size(), 1);

	// Hands the requirement upwards. The infinitive keeps its own copy, which is needed again
	// further down.
	wish.StructuralControlRequirements = infinitive.StructuralControlRequirements;
	EXPECT_FALSE(synthesizeControl(wish)) << "nothing links the two";
	// With this link the requirement is met: it is removed from the list, the link gets its type
	// and the boy is left unsaid.
	link("boy", "girl");
	EXPECT_TRUE(synthesizeControl(wish));
	EXPECT_TRUE(wish.StructuralControlRequirements.empty());
	EXPECT_EQ(structure.NonTreeLinks.back().Type, TNonTreeLinkType::StructControlForEllipsis);
	EXPECT_EQ(wordsOf("boy"), "_");

	// The call above has emptied the list, so it is filled again. The controller then gets an ID
	// that no node of this small tree has, and a requirement that nobody can meet must be refused.
	wish.StructuralControlRequirements = infinitive.StructuralControlRequirements;
	wish.StructuralControlRequirements[0].ControllerID = node("girl").ID + 1000;
	EXPECT_FALSE(synthesizeControl(wish)) << "nobody above could say it any more";
}

} // namespace
