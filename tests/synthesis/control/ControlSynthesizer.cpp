#include "synthesis/control/ControlSynthesizer.h"

#include "../hypotheses/HypothesisTest.h"
#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/words/Lexeme.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

// Somebody wants to read something. Who reads is who wants, and isn't named again; or a pronoun stands there.
class ControlSynthesizer : public CHypothesisTest {
protected:
	using CGroup = CNonTreeLinkTemplateGroup;
	using CPaths = DictionaryWriter::CReferentialPaths;

	ControlSynthesizer()
	{
		grammar.Grammar.AddCategory(
			{u"Gender", TGrammarCategoryKind::ClassifyingForLexeme, {u"Masculine", u"Feminine", u"Neuter"}});
		agreement = grammar.AgreementRules.Add(u"Controller", {{{.Categories = {u"Number", u"Gender"}}}});
		addNoun(u"boy", u"Masculine", grammar.Being);
		addNoun(u"girl", u"Feminine", grammar.Being);
		CClass& many = addNoun(u"people", u"Masculine", grammar.Reference);
		CClass& one = addNoun(u"man", u"Masculine", grammar.Reference);
		many.CanBeReferentiallyControlled = one.CanBeReferentiallyControlled = true;
		addLexeme(u"woman", u"Feminine", one);
		grammar.SyntParadigms.Add({.Name = u"Persons",
		                           .Categories = {u"PartOfSpeech", u"Number", u"Gender"},
		                           .Condition = u"Noun, (Masculine | Feminine)"});
		describeVerbs();
		grammar.ReferentialRules.Add(u"Pronoun", {{.Name = u"Personal",
		                                           .ProformClasses = {&many, &one},
		                                           .AgreementRule = agreement,
		                                           .Links = {{u"Subject Infinitive", u"Subject"},
		                                                     {u"Object", u"Subject"},
		                                                     {u"Object Object", u"(Subject | Infinitive)*"}},
		                                           .MayPrecede = true}});
	}

	// The best tree without any links, which tests add to it.
	CConstituentHypothesis& say(const std::string& notation)
	{
		const CConstituentHypothesis& start = make(notation);
		CConstituentHypotheses choices, results;
		start.GenerateHypotheses(TPass::First, choices);
		for (std::size_t i = 0; i < choices.size() && results.empty(); ++i)
			synthesizer->SynthesizeConstituent(*choices[i], results);
		Verify(!results.empty(), "nothing can be said");
		said = results[0];
		return *said;
	}

	CConstituent& node(std::string_view name) const
	{
		CConstituentIdMap nodes;
		said->Structure->Root->AddSubtreeToIdMap(nodes);
		return *nodes.at((*tree)[name].ID);
	}
	void setNumber(std::string_view name, std::u16string_view number) const
	{
		CConstituent& changed = node(name);
		auto* const model = new CSynthesisModel(*changed.Model);
		CGrammarValueSet value = model->GrammarValue;
		Verify(value.SelectGrammeme(dictionary().FindGrammemeByName(number)) && model->RestrictGrammarValue(value));
		changed.SetModel(model);
	}
	// The words that a node may have; "_" for none.
	std::string wordsOf(std::string_view name) const
	{
		const CSynthesisModel& model = *node(name).Model;
		std::string text = model.IsProform() ? "_" : "";
		CArray<const CLexeme*> lexemes;
		model.GetAllowedLexemes(lexemes);
		for (const CLexeme* const lexeme : lexemes)
			text += (text.empty() ? "" : " ") + Utf8Str(lexeme->GetLemma());
		return text;
	}

	// For a proform right below the infinitive.
	const CNonTreeLinkModel& control() const
	{
		CSlotControlModel& model = controlOf("Infinitive");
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
		CSemanticStructureNonTreeLink realized = link;
		realized.Model = &model;
		CGroup group;
		group.emplace_back(realized);
		return group;
	}

private:
	DictionaryWriter::CLabel agreement;
	CConstituentHypothesis* said = nullptr;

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
		grammar.SurfaceSlots.Add(
			{.Name = u"Object",
		     .ControlRule = grammar.ControlRules.Add(u"Movement", {{.Path = u"Subject",
		                                                            .HaveTheSameGrammarValue = true,
		                                                            .IsFillerController = true,
		                                                            .IsMovement = true}})});
		grammar.SurfaceSlots.Add(
			{.Name = u"Infinitive",
		     .ControlRule = grammar.ControlRules.Add(
				 u"Unsaid subject",
				 {{.Path = u"Infinitive Subject", .PathToController = u"Subject", .AgreementRule = agreement}})});
		const auto level = grammar.SyntParadigms.AddLevel(
			u"Government", {{.Grammeme = u"Intransitive",
		                     .Slots = {{u"Subject", u"Noun"}, {u"Infinitive", u"Verb"}},
		                     .Diatheses = {{u"Agent", {u"Subject"}}, {u"Content", {u"Infinitive"}}}},
		                    {.Grammeme = u"Transitive",
		                     .Slots = {{u"Subject", u"Noun"}, {u"Object", u"Noun"}},
		                     .Diatheses = {{u"Agent", {u"Subject"}}, {u"Patient", {u"Object"}}}}});
		grammar.SyntParadigms.Add({.Name = u"Wishes",
		                           .Categories = {u"PartOfSpeech", u"Number"},
		                           .Condition = u"Verb",
		                           .LexicalLevels = {level},
		                           .Order = {{u"Statement", u"Subject, core, Object, Infinitive"}}});
	}
};

constexpr const char* Wish = "want(Agent:boy, Content:read(Agent:boy2, Patient:girl))";

TEST_F(ControlSynthesizer, SubjectOfAnInfinitiveStaysUnsaid)
{
	CConstituentHypothesis& wish = say(Wish);
	EXPECT_EQ(wordsOf("boy2"), "boy");
	const CGroup group = groupOf(link("boy2", "boy"), control());
	{
		CControlSynthesizer synthesis(wish);
		ASSERT_TRUE(synthesis.SynthesizeLinkGroup(group));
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
	for (const auto& [controller, number, pronoun] : std::vector<CCase>{
			 {"boy", u"Singular", "man"}, {"girl", u"Singular", "woman"}, {"boy", u"Plural", "people"}}) {
		CConstituentHypothesis& wish =
			say("want(Agent:" + controller + ", Content:read(Agent:" + controller + "2, Patient:cat))");
		setNumber(controller, number);
		const CGroup group = groupOf(link(controller + "2", controller), anaphora());
		ASSERT_TRUE(CControlSynthesizer(wish).SynthesizeLinkGroup(group)) << pronoun;
		EXPECT_EQ(wordsOf(controller + "2"), pronoun);
	}
}

TEST_F(ControlSynthesizer, ProformChangesPlacesWithItsController)
{
	// Who reads comes first, now that he is the one with a name.
	CConstituentHypothesis& wish = say("want(Agent:boy, Content:read(Agent:boy2, Patient:girl))");
	CGroup group = groupOf(link("boy", "boy2"), anaphora());
	link("girl", "boy2");
	EXPECT_FALSE(CControlSynthesizer(wish).SynthesizeLinkGroup(group)) << "the rule finds no controller down there";

	group.front().AreEndsExchanged = true;
	ASSERT_TRUE(CControlSynthesizer(wish).SynthesizeLinkGroup(group));
	EXPECT_EQ(tree->Text(*wish.Constituent),
	          "want(Agent/Subject:boy2, Content/Infinitive:read(Agent/Subject:boy, Patient/Object:girl))");
	EXPECT_EQ(tree->LinksText(*wish.Structure), "boy->boy2; girl->boy");
	EXPECT_EQ(wordsOf("boy") + ", " + wordsOf("boy2"), "people, boy");

	CGroup nested = groupOf(link("girl", "read"), anaphora());
	nested.front().AreEndsExchanged = true;
	EXPECT_FALSE(CControlSynthesizer(wish).SynthesizeLinkGroup(nested)) << "one end lies inside the other";
}

TEST_F(ControlSynthesizer, LinksInACircleCostNoMoreThanTheSentence)
{
	CConstituentHypothesis& wish = say(Wish);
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
	group.front().Controller = &infinitive.Constituent->GetChild(0);
	ASSERT_TRUE(CControlSynthesizer(infinitive).SynthesizeLinkGroup(group));
	ASSERT_EQ(infinitive.PendingControlItems.size(), 1);
	EXPECT_EQ(wordsOf("boy"), "boy");

	CConstituentHypothesis& whole = *wish.CloneIntoOwnStructure();
	whole.AttachChild(subject);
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
	structure.ExternalNonTreeLinks.push_back({.Proform = &node("boy2"), .Controller = tree->Root});
	CNonTreeLinkTemplate found(structure.ExternalNonTreeLinks[0]);
	found.AnaphoricModel = anaphora().As<CAnaphoricModel>();
	found.Quality = CQuality(-7);
	const CQuality before = wish.Quality;
	CControlSynthesizer(wish).StoreLinkTemplate(found);
	EXPECT_EQ(structure.ExternalNonTreeLinks[0].Model, found.AnaphoricModel);
	EXPECT_EQ(wish.Quality - before, CQuality(-7));

	found.Controller = &node("boy");
	found.IsMarked = false;
	CControlSynthesizer(wish).StoreLinkTemplate(found);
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
	EXPECT_FALSE(CControlSynthesizer(wish).SynthesizeModelLessLinks());
	EXPECT_NE(node("boy").Model, ofBoy);
}

} // namespace
