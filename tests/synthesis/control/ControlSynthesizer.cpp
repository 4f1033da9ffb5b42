/*
 * Realises links between a proform and its controller in small sentences: the proform stays
 * unsaid, becomes a pronoun, or changes places with the controller. The fixture describes nouns
 * with genders, two verbs, and the rules for control, movement and anaphora. A test says a
 * sentence, adds links to its structure by hand, and passes them to CControlSynthesizer as a group
 * with a chosen model, or lets the synthesizer find the rules itself. It then compares words, tree
 * and links. Links go into the structure of the sentence said last, so saying comes before
 * linking.
 */
#include "synthesis/control/ControlSynthesizer.h"

#include "ControlTest.h"
#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/words/Lexeme.h"
#include "synthesis/control/ReferentialControlSynthesizer.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

// Somebody wants to read something. Who reads is who wants, and isn't named again; or a pronoun stands there.
class ControlSynthesizer : public CControlTest {
protected:
	using CGroup = CNonTreeLinkTemplateGroup;
	using CPaths = DictionaryWriter::CReferentialPaths;

	ControlSynthesizer()
	{
		grammar.Grammar.AddCategory(
			{u"Gender", TGrammarCategoryKind::ClassifyingForLexeme, {u"Masculine", u"Feminine", u"Neuter"}});
		// Needs the gender category from above, and must itself exist before the verbs and the
		// pronoun rule, which both refer to it.
		agreement = grammar.AgreementRules.Add(u"Controller", {{{.Categories = {u"Number", u"Gender"}}}});
		addNoun(u"boy", u"Masculine", grammar.Being);
		addNoun(u"girl", u"Feminine", grammar.Being);
		CClass& many = addNoun(u"people", u"Masculine", grammar.Reference);
		CClass& one = addNoun(u"man", u"Masculine", grammar.Reference);
		many.CanBeReferentiallyControlled = one.CanBeReferentiallyControlled = true;
		// A second lexeme of the same class as "man". Gender agreement therefore chooses between
		// the two words without a change of class.
		addLexeme(u"woman", u"Feminine", one);
		grammar.SyntParadigms.Add({.Name = u"Persons",
		                           .Categories = {u"PartOfSpeech", u"Number", u"Gender"},
		                           .Condition = u"Noun, (Masculine | Feminine)"});
		describeVerbs();
		// The order counts: anaphora() takes the first variant, and one test takes its third link
		// condition by index. The first variant needs a controller in the sentence; the second
		// reaches an earlier one, but only from a subject.
		grammar.ReferentialRules.Add(u"Pronoun", {{.Name = u"Personal",
		                                           .ProformClasses = {&many, &one},
		                                           .AgreementRule = agreement,
		                                           .Links = {{u"Subject Infinitive", u"Subject"},
		                                                     {u"Object", u"Subject"},
		                                                     {u"Object Object", u"(Subject | Infinitive)*"}},
		                                           .MayPrecede = true},
		                                          {.Name = u"Known before",
		                                           .ProformClasses = {&many, &one},
		                                           .AgreementRule = agreement,
		                                           .Links = {{.FromProform = u"Subject"}},
		                                           .MayBeInEarlierSentence = true}});
	}

	// In the order of words, subjects first. There is one of each.
	CConstituentHypothesis& sayOfTwoGirls(const std::string& notation)
	{
		CConstituentHypothesis& result = say(notation);
		// With the number left open "people" would agree too, and it is tried before "woman".
		for (const char* const girl : {"girl", "girl2"})
			setNumber(girl, u"Singular");
		// The first child goes to the left of its parent and the others to the right: want(girl,
		// read(girl2, boy)) is said as girl, want, girl2, read, boy.
		result.Constituent->ForEachInSubtree([](CConstituent& parent) {
			for (CConstituentChild& entry : parent.Children) {
				entry.IsLeft = &entry == &parent.Children.front();
				entry.IsRight = !entry.IsLeft;
			}
		});
		return result;
	}

	// For a proform right below the infinitive.
	const CNonTreeLinkModel& control() const
	{
		CSlotControlModel& model = controlOf("Infinitive");
		// The rule's path is "Infinitive Subject". The slot that bears the rule is passed here
		// already, so that only "Subject" is left to walk to the proform.
		model.StartStates =
			model.RuleVariant.GetPath().PassSlotUnconditionally(model.StartStates, model.RuleSlot->GetSlotNumber());
		return model;
	}
	// For a word that stands somewhere else than its subject.
	const CNonTreeLinkModel& movement() const { return controlOf("Object"); }
	CSlotControlModel& controlOf(std::string_view slotName) const
	{
		const CSurfaceSlotInstance& slot = instanceOf(slotName);
		return *new CSlotControlModel(CNonTreeLinkModel::TOrigin::Synthesis, 1, &slot,
		                              *(*slot.GetSlot().GetControlRule())[0]);
	}
	const CNonTreeLinkModel& anaphora() const
	{
		return *new CAnaphoricModel(CNonTreeLinkModel::TOrigin::Synthesis, {}, CAnaphoricModel::TProform::InText,
		                            *(*dictionary().ReferentialControlRules()[0])[0]);
	}
	CSemanticStructureNonTreeLink& link(std::string_view proform, std::string_view controller,
	                                    const CNonTreeLinkModel* model = nullptr) const
	{
		return said->Structure->NonTreeLinks.emplace_back(
			CSemanticStructureNonTreeLink{.Proform = &node(proform), .Controller = &node(controller), .Model = model});
	}
	// As a search for the link's rule hands it over.
	static CGroup groupOf(const CSemanticStructureNonTreeLink& link, const CNonTreeLinkModel& model)
	{
		// A copy, so the link in the structure keeps the model it had, or none, while the group
		// tries this one.
		CSemanticStructureNonTreeLink realized = link;
		realized.Model = &model;
		CGroup group;
		group.emplace_back(realized);
		return group;
	}

private:
	DictionaryWriter::CLabel agreement;

	CClass& addNoun(std::u16string name, std::u16string_view gender, CClass& parent)
	{
		CClass& meaning = grammar.Classes.Add({.Name = name, .Parent = &parent, .Type = CClass::TType::Lexical});
		addLexeme(name, gender, meaning);
		return meaning;
	}
	void addLexeme(std::u16string lemma, std::u16string_view gender, CClass& meaning)
	{
		grammar.Lexemes.Add({.Lemma = std::move(lemma),
		                     .Grammemes = grammar.Grammar.Grammemes({u"Noun", gender}),
		                     .LexicalVariants = {&meaning},
		                     .IsFlective = true});
	}

	void describeVerbs()
	{
		for (const char16_t* const verb : {u"want", u"read"})
			grammar.AddWord(verb, u"Verb", grammar.Process);
		grammar.SemanticSlots.Add({.Name = u"Patient"});
		grammar.ClassSlots.Add(grammar.Process, {.Slot = u"Patient", .Fillings = {{.Classes = {&grammar.Being}}}});
		grammar.ClassSlots.Add(grammar.Process, {.Slot = u"Content", .Fillings = {{.Classes = {&grammar.Process}}}});
		// The word in the object slot is itself the controller here; the path leads to the
		// subject, where its proform stands.
		grammar.SurfaceSlots.Add(
			{.Name = u"Object",
		     .ControlRule = grammar.ControlRules.Add(u"Movement", {{.Path = u"Subject",
		                                                            .HaveTheSameGrammarValue = true,
		                                                            .IsFillerController = true,
		                                                            .IsMovement = true}})});
		// The first path leads to the proform, the second to the controller, both from the verb
		// above the infinitive. The two must agree in number and gender.
		grammar.SurfaceSlots.Add(
			{.Name = u"Infinitive",
		     .AgreementRule = grammar.AgreementRules.Add(u"Infinitive", {{{.Categories = {u"Number"}}}}),
		     .ControlRule = grammar.ControlRules.Add(
				 u"Unsaid subject",
				 {{.Path = u"Infinitive Subject", .PathToController = u"Subject", .AgreementRule = agreement}})});
		describeWishes();
	}
};

// "boy" and "boy2" are separate nodes with the same word; only a link makes them one person.
constexpr const char* Wish = "want(Agent:boy, Content:read(Agent:boy2, Patient:girl))";

TEST_F(ControlSynthesizer, SubjectOfAnInfinitiveStaysUnsaid)
{
	CConstituentHypothesis& wish = say(Wish);
	EXPECT_EQ(wordsOf("boy2"), "boy");
	const CGroup group = groupOf(link("boy2", "boy"), control());
	{
		CControlSynthesizer synthesis(wish);
		ASSERT_TRUE(synthesis.SynthesizeLinkGroup(group));
		// The group was made from a copy, so the outcome has to be stored before the structure's
		// own link can show its type.
		synthesis.StoreLinkTemplate(group.front());
	}
	EXPECT_EQ(wordsOf("boy2"), "_");
	EXPECT_TRUE(node("boy2").IsSubstitutedProform);
	EXPECT_EQ(tree->Text(*wish.Constituent),
	          "want(Agent/Subject:boy, Content/Infinitive:read(Agent/Subject:boy2, Patient/Object:girl))");
	EXPECT_EQ(wish.Structure->NonTreeLinks[0].Type, TNonTreeLinkType::StructControl);
}

// "People" is tried first. It needs a plural verb, which must not be left to "man" and "woman".
TEST_F(ControlSynthesizer, PronounAgreesWithItsControllerWhateverWasTriedBefore)
{
	struct CCase {
		std::string Controller;
		std::u16string_view Number;
		std::string Pronoun;
	};
	// For a singular boy "people" fails by number and "man" fits. For the girl "man" fails as
	// well, by gender, and "woman" of the same class is left. A plural boy takes "people" at once.
	for (const auto& [controller, number, pronoun] : std::vector<CCase>{
			 {"boy", u"Singular", "man"}, {"girl", u"Singular", "woman"}, {"boy", u"Plural", "people"}}) {
		CConstituentHypothesis& wish =
			say("want(Agent:" + controller + ", Content:read(Agent:" + controller + "2, Patient:cat))");
		setNumber(controller, number);
		const CGroup group = groupOf(link(controller + "2", controller), anaphora());
		ASSERT_TRUE(CControlSynthesizer(wish).SynthesizeLinkGroup(group)) << pronoun;
		EXPECT_EQ(wordsOf(controller + "2"), pronoun);
	}

	// What else the pronoun stands for is one. Only behind the controller does "people" fail here.
	CConstituentHypothesis& wish = say("want(Agent:boy, Content:read(Agent:boy2, Patient:boy3))");
	setNumber("boy3", u"Singular");
	// "boy" has no number, so "people" would agree with him. The singular "boy3", for whom the
	// pronoun stands too, rules it out and leaves "man".
	link("boy2", "boy3", &anaphora()).IsImproperLink = true;
	const CGroup group = groupOf(link("boy2", "boy"), anaphora());
	ASSERT_TRUE(CControlSynthesizer(wish).SynthesizeLinkGroup(group));
	EXPECT_EQ(wordsOf("boy2"), "man");
}

// Its place says what it stands for, so the rule needs no way to the controller.
TEST_F(ControlSynthesizer, SharedDependentStandsInTheSlotOfTheOtherOne)
{
	CConstituentHypothesis& wish = say(Wish);
	const CNonTreeLinkTemplate made = groupOf(link("boy", "boy2"), anaphora()).front();
	EXPECT_EQ(CControlSynthesizer(wish).CreateItem(made), nullptr);
	// "boy" is the subject of the upper verb, and the rule's conditions start from the subject of
	// an infinitive or from an object. Without this link no item can be made.
	wish.Structure->CommonChildLinks.push_back(
		{.Type = TNonTreeLinkType::CommonChild, .Proform = &node("boy"), .Controller = &node("boy2")});
	const CControlSynthesizer::CItemHolder item = CControlSynthesizer(wish).CreateItem(made);
	ASSERT_NE(item, nullptr);
	EXPECT_EQ(item->ProformSurfaceSlot, &instanceOf("Subject"));
}

TEST_F(ControlSynthesizer, ProformChangesPlacesWithItsController)
{
	// Who reads comes first, now that he is the one with a name.
	CConstituentHypothesis& wish = say("want(Agent:boy, Content:read(Agent:boy2, Patient:girl))");
	CGroup group = groupOf(link("boy", "boy2"), anaphora());
	// Points to the place of "boy2" rather than to the node: after the exchange it has "boy" as
	// its controller.
	link("girl", "boy2");
	EXPECT_FALSE(CControlSynthesizer(wish).SynthesizeLinkGroup(group)) << "the rule finds no controller down there";

	// Once exchanged, the proform "boy" is the subject of the infinitive and "boy2" that of the
	// upper verb, which is just what the rule's first condition asks for.
	group.front().AreEndsExchanged = true;
	// "want" would have to move together with "boy2", but it contains "boy", the other end of the
	// exchange.
	wish.Structure->ConjunctionLinks.push_back({.Head = &node("boy2"), .Conjunct = &node("want")});
	EXPECT_FALSE(CControlSynthesizer(wish).SynthesizeLinkGroup(group))
		<< "a conjunct that goes along has the proform in it";
	wish.Structure->ConjunctionLinks.clear();
	ASSERT_TRUE(CControlSynthesizer(wish).SynthesizeLinkGroup(group));
	EXPECT_EQ(tree->Text(*wish.Constituent),
	          "want(Agent/Subject:boy2, Content/Infinitive:read(Agent/Subject:boy, Patient/Object:girl))");
	EXPECT_EQ(tree->LinksText(*wish.Structure), "boy->boy2; girl->boy");
	// No number is set, so "people" agrees and "man" isn't needed.
	EXPECT_EQ(wordsOf("boy") + ", " + wordsOf("boy2"), "people, boy");

	// Swapping them would tie the tree into a ring.
	const std::string before = tree->Text(*wish.Constituent);
	// "boy2" hangs below "want" by now, so in both directions one end contains the other. The
	// group is turned down with false, the direct exchange throws, and neither may have touched
	// the tree.
	for (const auto& [proform, controller] : {std::pair("boy2", "want"), std::pair("want", "boy2")}) {
		CGroup nested = groupOf(link(proform, controller), anaphora());
		nested.front().AreEndsExchanged = true;
		CControlSynthesizer synthesis(wish);
		EXPECT_FALSE(synthesis.SynthesizeLinkGroup(nested));
		EXPECT_THROW(synthesis.ExchangeProformAndController(nested.front().FillSemanticLink()), CException);
		EXPECT_EQ(tree->Text(*wish.Constituent), before);
	}
}

TEST_F(ControlSynthesizer, LinksInACircleCostNoMoreThanTheSentence)
{
	CConstituentHypothesis& wish = say(Wish);
	// Together with the next link this closes a circle: each of the two gets its word from the
	// other. The attempt must end, and both must have their own words back.
	link("boy", "boy2", &anaphora());
	const CGroup group = groupOf(link("boy2", "boy", &control()), control());
	CControlSynthesizer synthesis(wish);
	EXPECT_FALSE(synthesis.SynthesizeLinkGroup(group));
	EXPECT_EQ(wordsOf("boy") + ", " + wordsOf("boy2"), "boy, boy");

	// Words that have moved round about.
	for (CSemanticStructureNonTreeLink& moved : wish.Structure->NonTreeLinks)
		moved.Model = &movement();
	const CReferentialControlCondition& anywhere =
		*&anaphora().As<CAnaphoricModel>()->RuleVariant.GetLinkConditions()[2];
	using TStart = CControlSynthesizer::TPathStart;
	// The path "(Subject | Infinitive)*" may repeat without end, and so may the steps along the
	// links. The walk still ends: "want" is reached as the parent of "boy" and again from "read",
	// which is the parent of "boy2".
	const CControlPathEnds ends =
		synthesis.WalkFromConstituent(node("boy"), anywhere.GetControllerPath(), TStart::Settled);
	std::string reached;
	for (const CControlPathEnd& end : ends)
		reached += (reached.empty() ? "" : " ") + tree->NameOf(&end.GetNode());
	EXPECT_EQ(reached, "boy boy2 want read want");
	CArray<CConstituent*> together;
	synthesis.CollectLinkedGroup(node("boy"), together);
	EXPECT_EQ(tree->NamesOf(together), "boy boy2");
}

// The hypothesis of the infinitive decides what stands above it.
TEST_F(ControlSynthesizer, ModelWaitsForItsNode)
{
	CConstituentHypothesis& wish = say(Wish);
	const auto part = [&](std::string_view name) -> CConstituentHypothesis& {
		const CConstituentHypothesis hypothesis(node(name), *wish.Structure, &wish, *synthesizer);
		return *hypothesis.CloneIntoNewStructure(wish.Constituent);
	};
	CConstituentHypothesis &subject = part("boy"), &infinitive = part("read");
	CGroup group = groupOf(link("boy", "boy2"), movement());
	// The part was cloned into a structure of its own, so the link must point to its copy of
	// "boy2", not to the node in the wish.
	group.front().Controller = &infinitive.Constituent->GetChild(0);
	ASSERT_TRUE(CControlSynthesizer(infinitive).SynthesizeLinkGroup(group));
	// "boy" lies outside this part and can't be changed from here. The item is kept until both
	// ends are in one hypothesis.
	ASSERT_EQ(infinitive.PendingControlItems.size(), 1);
	EXPECT_EQ(wordsOf("boy"), "boy");

	CConstituentHypothesis& whole = *wish.CloneIntoOwnStructure();
	whole.AttachChild(subject);
	// Now "boy" and his controller are both there, so the waiting item is carried out and "boy"
	// becomes the proform.
	whole.AttachChild(infinitive);
	EXPECT_TRUE(whole.PendingControlItems.empty());
	EXPECT_TRUE(whole.Constituent->GetChild(0).IsSubstitutedProform);
}

TEST_F(ControlSynthesizer, LinksFollowTheirController)
{
	CConstituentHypothesis& wish = say(Wish);
	CSemanticStructure& structure = *wish.Structure;
	link("boy2", "boy", &control());
	link("want", "boy");
	CControlSynthesizer synthesis(wish);
	// Without a second node all links to "boy" go over to "girl", with or without a model. The
	// call below names one and takes along only the link that has a model.
	ASSERT_TRUE(synthesis.MoveController(node("boy"), nullptr, node("girl")));
	EXPECT_EQ(tree->LinksText(structure), "boy2->girl; want->girl");
	EXPECT_EQ(wordsOf("boy2"), "_");
	ASSERT_TRUE(synthesis.MoveController(node("girl"), &node("boy"), node("boy")));
	EXPECT_EQ(tree->LinksText(structure), "boy2->boy; want->girl") << "one without a rule stays when a word moves";
}

// What an earlier sentence seemed to control has its controller here.
TEST_F(ControlSynthesizer, ExternalLinkIsReplacedByOneInTheTree)
{
	CConstituentHypothesis& wish = say(Wish);
	CSemanticStructure& structure = *wish.Structure;
	// The root merely plays a constituent of an earlier sentence; what makes the link external is
	// the list it stands in.
	structure.ExternalNonTreeLinks.push_back({.Proform = &node("boy2"), .Controller = tree->Root});
	CNonTreeLinkTemplate found(structure.ExternalNonTreeLinks[0]);
	found.AnaphoricModel = anaphora().As<CAnaphoricModel>();
	found.Quality = CQuality(-7);
	const CQuality before = wish.Quality;
	CControlSynthesizer(wish).StoreLinkTemplate(found);
	// As long as the controller is outside, the link stays in its list and gets the model. The
	// quality of the template is added to that of the hypothesis.
	EXPECT_EQ(structure.ExternalNonTreeLinks[0].Model, found.AnaphoricModel);
	EXPECT_EQ(wish.Quality - before, CQuality(-7));

	found.Controller = &node("boy");
	found.IsMarked = false;
	CControlSynthesizer(wish).StoreLinkTemplate(found);
	// An external link would be written with "->>", so this text also shows that the old one is
	// gone.
	EXPECT_EQ(tree->LinksText(structure), "boy2->boy");
	EXPECT_EQ(structure.NonTreeLinks[0].Type, TNonTreeLinkType::Anaphoric);
}

TEST_F(ControlSynthesizer, ProformWithoutARuleKeepsWhatFitsItsPlace)
{
	CConstituentHypothesis& wish = say(Wish);
	link("boy2", "boy");
	EXPECT_TRUE(CControlSynthesizer(wish).SynthesizeModelLessLinks());
	EXPECT_EQ(wordsOf("boy2"), "boy");
	wish.Structure->NonTreeLinks.clear();

	// A verb that has lost its dependents can't stand for another one; the next link is realised all the same.
	node("read").Children.clear();
	link("read", "want");
	link("boy", "read");
	const CSynthesisModel* const ofBoy = node("boy").Model;
	// Only "read" becomes singular. If the failed link from "read" to "want" let its value
	// through, the comparison of "want" with its former value would show it.
	auto* const singular = new CSynthesisModel(*node("read").Model);
	CGrammarValueSet value = singular->InvariantGrammarValue;
	ASSERT_TRUE(value.SelectGrammeme(dictionary().FindGrammemeByName(u"Singular")) &&
	            singular->SetInvariantGrammarValue(value));
	node("read").SetModel(singular);
	const CGrammarValueSet ofWish = node("want").Model->GrammarValue;
	EXPECT_FALSE(CControlSynthesizer(wish).SynthesizeModelLessLinks());
	EXPECT_EQ(node("want").Model->GrammarValue, ofWish);
	// A new model shows that "boy" was dealt with, although the link before it failed and the
	// whole call returned false.
	EXPECT_NE(node("boy").Model, ofBoy);
}

// ==== Which pronoun, or which noun, stands for what was named before

TEST_F(ControlSynthesizer, PronounsStandForWhatWasNamedBeforeThem)
{
	CConstituentHypothesis* wish = &sayOfTwoGirls("want(Agent:girl, Content:read(Agent:girl2, Patient:boy))");
	link("girl2", "girl");
	CControlSynthesizer(*wish).SynthesizeReferentialControl();
	EXPECT_EQ(wordsOf("girl") + ", " + wordsOf("girl2"), "girl, woman");
	EXPECT_EQ(wish->Structure->NonTreeLinks[0].Type, TNonTreeLinkType::Anaphoric);

	wish = &sayOfTwoGirls("want(Agent:girl, Content:read(Agent:girl2, Patient:boy))");
	link("girl", "girl2");
	CControlSynthesizer(*wish).SynthesizeReferentialControl();
	EXPECT_EQ(wordsOf("girl") + ", " + wordsOf("girl2"), "girl, girl") << "it comes behind";
	EXPECT_EQ(wish->Structure->NonTreeLinks[0].Model, nullptr);

	wish = &sayOfTwoGirls("want(Agent:girl, Content:read(Agent:girl2, Patient:boy))");
	link("girl2", "girl");
	wish->Structure->ConjunctionLinks.push_back({.Head = &node("girl"), .Conjunct = &node("girl2")});
	CControlSynthesizer(*wish).SynthesizeReferentialControl();
	EXPECT_EQ(wordsOf("girl2"), "girl") << "she and herself";
}

// Only a subject can refer to an earlier sentence here, but another word can refer to the subject.
TEST_F(ControlSynthesizer, PronounRefersToAnotherOneThatMeansTheSame)
{
	const CConstituentHypothesis& reading = sayOfTwoGirls("read(Agent:girl, Patient:girl2)");
	CSemanticStructure& structure = *reading.Structure;
	CMeaningTree earlier(dictionary(), "girl");
	// The controller outside needs the same number, or "people" could stand for it as well. The
	// links point into this tree, so it has to live as long as they are used.
	earlier.Root->GrammarValue = node("girl").GrammarValue;
	for (const char* const name : {"girl", "girl2"})
		structure.ExternalNonTreeLinks.push_back({.Proform = &node(name), .Controller = earlier.Root});
	CControlSynthesizer(*said).SynthesizeReferentialControl();
	EXPECT_EQ(wordsOf("girl") + ", " + wordsOf("girl2"), "woman, woman");
	// "girl" is the subject and refers back to the earlier sentence. "girl2" is an object, from
	// which that variant has no way, so its external link gives way to one to "girl".
	EXPECT_EQ(tree->LinksText(structure), "girl2->girl; girl->>");
	EXPECT_NE(structure.ExternalNonTreeLinks[0].Model, nullptr);
}

TEST_F(ControlSynthesizer, SharedDependentsAreSharedAgainWhereNoPronounFits)
{
	const auto share = [&](std::string_view proform, std::string_view controller, bool isImproper) {
		said->Structure->CommonChildLinks.push_back({.Type = TNonTreeLinkType::CommonChild,
		                                             .Proform = &node(proform),
		                                             .Controller = &node(controller),
		                                             .IsImproperLink = isImproper});
	};
	const char* const notation = "want(Agent:girl, Content:read(Agent:girl2, Patient:boy))";
	sayOfTwoGirls(notation);
	// No pronoun rule starts from the subject of the upper verb, and so both links stay as they
	// are, the improper one included.
	share("girl", "boy", false);
	share("girl", "girl2", true);
	CControlSynthesizer(*said).SynthesizeReferentialControl();
	EXPECT_EQ(tree->LinksText(*said->Structure), "girl=>boy; girl=>girl2 improper");

	sayOfTwoGirls(notation);
	share("girl2", "girl", false);
	// Here the proform is the subject of the infinitive and a pronoun fits. One link to "girl"
	// remains, and the improper one to "boy" goes.
	share("girl2", "boy", true);
	CControlSynthesizer(*said).SynthesizeReferentialControl();
	EXPECT_EQ(tree->LinksText(*said->Structure), "girl2->girl");
	EXPECT_EQ(wordsOf("girl2"), "woman");

	// Both are subjects, so the noun can come first.
	sayOfTwoGirls(notation);
	// The pronoun can't stand in front here, so the nodes change places: "girl2" goes up and keeps
	// the noun, "girl" goes down and becomes "woman".
	share("girl", "girl2", false);
	CControlSynthesizer(*said).SynthesizeReferentialControl();
	EXPECT_EQ(tree->Text(*said->Constituent),
	          "want(<Agent/Subject:girl2, >Content/Infinitive:read(<Agent/Subject:girl, >Patient/Object:boy))");
	EXPECT_EQ(wordsOf("girl2") + ", " + wordsOf("girl"), "girl, woman");
}

TEST_F(ControlSynthesizer, NodesGetTheirControllersBeforeTheyControlOthers)
{
	struct CCase {
		std::vector<std::pair<const char*, const char*>> Links; // proform first
		std::vector<int> Order;
	};
	// Orders are indices into the links as added. First, "b" must have its class from "a" before
	// "c" takes it, hence 1, 0. Next, with one controller for all, "b", "c" and "d" follow by
	// their depth. Last, "b" and "c" control each other, which no order can satisfy: the free link
	// 3 comes first and the rest keep their order.
	for (const auto& [links, order] : std::vector<CCase>{
			 {{{"c", "b"}, {"b", "a"}}, {1, 0}},
			 {{{"d", "a"}, {"b", "a"}, {"c", "a"}}, {1, 2, 0}}, // the nearest first
			 {{{"b", "c"}, {"d", "b"}, {"c", "b"}, {"e", "a"}}, {3, 0, 1, 2}},
		 }) {
		CConstituentHypothesis& hypothesis = make("a(b(c(d)), e)");
		for (const auto& [proform, controller] : links)
			tree->Link(proform, controller);
		CControlSynthesizer control(hypothesis);
		const CArray<int> found = CReferentialControlSynthesizer(control).OrderReplicatingLinks();
		EXPECT_EQ(std::vector(found.begin(), found.end()), order) << tree->LinksText();
	}
}

} // namespace
