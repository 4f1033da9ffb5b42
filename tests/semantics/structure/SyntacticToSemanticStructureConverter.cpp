/*
 * Checks the conversion of an analysed sentence into a semantic structure, in three stages. Whole
 * sentences go through Convert() and are compared by their words; CopyOfReading builds a small
 * reading by hand and runs just the plain copy, looking at slots and links; ProcessingOfCopy
 * starts from a ready structure and runs ProcessStructure() alone. In the last one make() sets up
 * the tree, move() and the tree's own calls add links, and process() returns the resulting text or
 * "refused".
 */
#include "semantics/structure/SyntacticToSemanticStructureConverter.h"

#include "semantics/structure/SyntacticStructureConverter.h"
#include "support/MeaningTree.h"
#include "syntax/links/HandMadeLinks.h"
#include "syntax/precise/GeneratedTree.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

// By the words of the text; "_" has none.
std::string describeByWords(const CConstituent& node)
{
	std::string children;
	for (const CConstituentChild& entry : node.Children)
		children += (children.empty() ? "(" : " ") + describeByWords(*entry.Child);
	const std::string word = !node.TextInfo               ? "_"
	                         : node.TextInfo->IsBracketed ? "#"
	                                                      : Utf8Str(node.TextInfo->Word.Text);
	return word + children + (children.empty() ? "" : ")");
}

TEST(ConversionOfSentences, CutsOutGrammaticalWordsAndJoinsConjuncts)
{
	// Tree is the structure that remains; Detached lists the determiners, prepositions and
	// conjunctions cut out of it. Three conjuncts give two links. "The cats sleeps." does not
	// agree, so its two words hang side by side under the sentence.
	const struct {
		std::u16string_view Text;
		std::string_view Tree;
		std::string_view Detached;
		std::size_t ConjunctionLinkCount = 0;
	} cases[] = {
		{u"The girl sleeps in the garden.", "#(sleeps(girl garden))", "_(the in The)"},
		{u"The girl, the cat and the dog sleep.", "#(sleep(girl cat dog))", "_(the and the The)", 2},
		{u"The cat (the dog) sleeps.", "#(sleeps(cat(#(dog))))", "_(the The)"},
		{u"The cats sleeps.", "#(cats sleeps)", "_(The)"},
	};
	for (const auto& [text, tree, detached, conjunctionLinkCount] : cases) {
		SCOPED_TRACE(Utf8Str(text));
		CTestSentence sentence(text, English, WithoutControl);
		CPreciseConstituent& root = GenerateBestTree(sentence);
		CPreciseConstituentSet all;
		CollectHeadTree(root, all);
		for (CPreciseConstituent* const one : all) {
			// Leaves at most one conjunction on a slot; std::min keeps an empty list from growing
			// an entry.
			for (CPreciseChildSlot& slot : one->Children)
				slot.ConjunctionWithNext.resize(std::min(slot.ConjunctionWithNext.size(), 1));
		}

		CSemanticStructure structure;
		CSyntacticToSemanticStructureConverter converter(root.GetQualityCalculator(), structure, sentence.Dictionary());
		ASSERT_TRUE(converter.Convert(CSyntacticStructure(root)));
		EXPECT_EQ(describeByWords(*structure.Root), tree);
		EXPECT_EQ(describeByWords(*structure.DetachedSubtreesRoot), detached);
		EXPECT_EQ(structure.ConjunctionLinks.size(), conjunctionLinkCount);
		EXPECT_EQ(Utf8Str(structure.Root->TextInfo->TrailingPart.Text), ".");
		EXPECT_TRUE(structure.AreLinksValid());
	}
}

// --- The plain copy

// "the old cat sleeps." with a second, empty verb; the subject of that one is a proform.
class CopyOfReading : public CHandMadeLinkTest {
protected:
	CConstituent *root = nullptr, *cat = nullptr, *proform = nullptr, *emptyVerb = nullptr;
	std::optional<CSyntacticStructure> reading;
	std::optional<CSemanticStructure> copy;

	CopyOfReading()
	{
		// The rule has to be in the grammar before read(). Its common slot rule for the subject is
		// what shareSubject() builds its model from.
		grammar.ConjunctionRules.Add(
			{.Name = u"Series",
		     .AllowedCommonSlotRules = {grammar.ConjunctionRules.AddCommonSlotRule({u"Shared", {u"Subject"}})},
		     .Punctuators = {{grammar.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number}}});
		read();
		cat = &fill(fill(phrase("cat", 0, 3), u"Determiner", {&word("the")}), u"Attribute", {&word("old")});
		// The determiner gets no semantic slot, and the copy must leave it undefined.
		cat->Children[1].Head().SemanticSlot =
			FindSemanticSlot(cat->GetFirstLexicalClass(), grammar.SemanticSlots.Slot(u"Quality"));
		proform = &emptyNoun();
		emptyVerb = &fill(*CConstituent::ConstructFromModel(model("sleeps")), u"Subject", {proform});
		root = &fill(word("#Sentence"), u"Clause", {emptyVerb});
		fill(*root, u"Clause", {&fill(phrase("sleeps", 0, 4), u"Subject", {cat})});
		reading.emplace(*root);
	}

	const CConjunctionRule& series() { return *sentence->Dictionary().ConjunctionRules()[0]; }
	void shareSubject()
	{
		// The agreeing link is given the model of a shared child. It is still put among the
		// reading's NonTreeLinks; the conversion is what moves it into CommonChildLinks.
		CPreciseNonTreeLink& shared = link(Agreeing, *cat, *proform, *emptyVerb);
		shared.Model = new CCommonChildModel(CNonTreeLinkModel::TOrigin::Analysis,
		                                     *series().GetAllowedCommonSlotRules()[0], 0, 0, UndefinedSurfaceSlot);
		reading->NonTreeLinks.push_back(&shared);
	}
	std::string convert(bool isRepaired)
	{
		// The copy is made anew, so convert() may be called repeatedly on one reading, but
		// pointers into the previous copy are then dead.
		CSyntacticStructureConverter converter(*reading, copy.emplace());
		converter.KeepModelReferences = true;
		converter.RepairCommonChildLinks = isRepaired;
		converter.Convert();
		return describeByWords(*copy->Root);
	}
};

TEST_F(CopyOfReading, HasTheSlotsAndEachLinkInItsArray)
{
	shareSubject();
	reading->NonTreeLinks.push_back(&link(ForWordOfText, *cat, *emptyVerb, *emptyVerb));
	auto* const external = reading->ExternalNonTreeLinks.emplace_back(new CPreciseExternalNonTreeLink);
	external->Proform = cat;
	// A controller outside the reading; the copy must point to this same node, while links within
	// the reading are redirected to the copied nodes.
	external->Controller = ::CConstituent::ConstructWithClass(nullptr);
	external->Model = new CAnaphoricEntityModel(sentence->Dictionary(), cat->OriginalConstituent);

	EXPECT_EQ(convert(false), "#(sleeps(cat(the old)) _(_))");
	const ::CConstituent& noun = copy->Root->GetChild(0).GetChild(0);
	EXPECT_EQ(noun.Children[0].SemanticSlot, UndefinedSemanticSlot);
	EXPECT_EQ(noun.Children[1].SemanticSlot, grammar.SemanticSlots.Slot(u"Quality"));
	EXPECT_EQ(noun.Children[1].SourceSurfaceSlot, cat->Children[1].SurfaceSlot);

	ASSERT_EQ(copy->CommonChildLinks.size(), 1u);
	ASSERT_EQ(copy->NonTreeLinks.size(), 1u);
	ASSERT_EQ(copy->ExternalNonTreeLinks.size(), 1u);
	EXPECT_EQ(copy->CommonChildLinks[0].Controller, &noun);
	EXPECT_TRUE(copy->CommonChildLinks[0].IsClassReplicating);
	EXPECT_FALSE(copy->NonTreeLinks[0].IsClassReplicating);
	EXPECT_EQ(copy->NonTreeLinks[0].Model, reading->NonTreeLinks[1]->Model);
	EXPECT_EQ(copy->ExternalNonTreeLinks[0].Controller, external->Controller);
}

TEST_F(CopyOfReading, InAnEmergencyLosesWhatIsSharedWithoutCoordination)
{
	shareSubject();
	// The two clauses are not conjoined, so the shared subject has no ground: the proform goes and
	// the empty verb is left childless.
	EXPECT_EQ(convert(true), "#(sleeps(cat(the old)) _)");
	EXPECT_TRUE(copy->CommonChildLinks.empty());

	// With a conjunction between the clauses the same link and its proform are kept.
	root->SetSingleConjunctionWithNext(0, new CConjunctionLinkModel(&series()));
	EXPECT_EQ(convert(true), "#(sleeps(cat(the old)) _(_))");
	EXPECT_EQ(copy->CommonChildLinks.size(), 1u);
}

// --- What is done to the copy

class ProcessingOfCopy : public testing::Test {
protected:
	CTinyGrammar grammar;
	std::optional<CTestSentence> sentence; // for its heap, which keeps deleted nodes, and its calculator
	std::optional<CMeaningTree> tree;

	ProcessingOfCopy()
	{
		// Both variants of the rule have the same description, yet they are separate objects;
		// move() picks one by index, which lets a test mix two rules.
		const DictionaryWriter::CControlVariantDescription movement{
			.Path = u"Subject", .ProformSemanticCategories = {u"Number"}, .IsMovement = true};
		grammar.SurfaceSlots.Add({.Name = u"Particle",
		                          .Type = TSurfaceSlotType::Idiomatic,
		                          .ControlRule = grammar.ControlRules.Add(u"Fronting", {movement, movement})});
		grammar.IsDraft = true; // no word has that slot
		grammar.SemanticSlots.Add({.Name = u"Other"});
		// Children without a role fall back on this default slot, which accepts the class
		// Anything.
		grammar.ClassSlots.Default = {.Slot = u"Other", .Fillings = {{.Classes = {&grammar.Anything}}}};
		sentence.emplace(u"the cat sleeps.", grammar);
	}

	CMeaningTree& make(std::string_view notation)
	{
		tree.emplace(sentence->Dictionary(), notation);
		tree->Root->ForEachInSubtree([&](CConstituent& node) { node.GrammarValue = noun().ParadigmGrammarValue; });
		return *tree;
	}
	const CGenericModel& noun() { return *CTestSentence::Find(sentence->InitialGraph(), "cat").at(0)->Model; }
	void move(std::string_view proform, std::string_view controller, int variant = 0)
	{
		const CSurfaceSlot& slot = *sentence->Dictionary().SurfaceSlots()[grammar.SurfaceSlots.Slot(u"Particle")];
		tree->Link(proform, controller, TNonTreeLinkType::Movement).Model =
			new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, 0, nullptr, *(*slot.GetControlRule())[variant]);
	}
	// The tree and its links, without the sides of children: nothing here has a place in a text.
	std::string process()
	{
		CSyntacticToSemanticStructureConverter converter(noun().GetQualityCalculator(), *tree, sentence->Dictionary());
		if (!converter.ProcessStructure())
			return "refused";
		std::string text = tree->Text() + " | " + tree->LinksText();
		std::erase(text, '<');
		return text;
	}
};

TEST_F(ProcessingOfCopy, ChildrenWithoutRoleGoByTheirSurfaceSlots)
{
	// x stands in an idiomatic slot without a role and goes with its child y, taking z->y along;
	// the unsaid proform goes too. The determiner is set apart, so old->the is lost. old and z get
	// the default slot Other.
	make("sleep(/Particle:x(Agent:y), Agent/Subject:cat(/Determiner:the, /Attribute:old), z, unsaid)");
	(*tree)["unsaid"].IsSubstitutedProform = true;
	tree->Link("z", "y").IsClassReplicating = false;
	tree->Link("old", "the").IsClassReplicating = false;
	EXPECT_EQ(process(), "sleep(Agent/Subject:cat(Other/Attribute:old), Other:z) | ");
	EXPECT_EQ(tree->Text(*tree->DetachedSubtreesRoot), "'(/Determiner:the)");
	// Detached subtrees are found by the ID of the node they hung on.
	EXPECT_EQ(*tree->DetachedSubtrees.Find((*tree)["cat"].ID), &(*tree)["the"]);
}

TEST_F(ProcessingOfCopy, ProformsTakeTheClassAtTheEndOfTheirLinksWhichStandOnce)
{
	// y has its class from cat by way of x. The second x->cat and the link of cat to itself are
	// removed; of equal links the first stays, so the type is Anaphoric. The free link gives old
	// no class.
	make("sleep(Agent:cat, Agent:x, Agent:y, Agent:old)");
	tree->Link("y", "x");
	tree->Link("x", "cat", TNonTreeLinkType::Anaphoric);
	tree->Link("x", "cat");
	tree->Link("cat", "cat");
	tree->Link("old", "cat").IsClassReplicating = false;
	EXPECT_EQ(process(), "sleep(Agent:cat, Agent:x, Agent:y, Agent:old) | y->x; x->cat; old->cat free");
	EXPECT_EQ(tree->NonTreeLinks[1].Type, TNonTreeLinkType::Anaphoric);
	EXPECT_EQ((*tree)["y"].Class, (*tree)["cat"].Class);
	EXPECT_NE((*tree)["old"].Class, (*tree)["cat"].Class);
}

TEST_F(ProcessingOfCopy, MovedConjunctsTakeThePlaceAndTheNumberOfTheirProform)
{
	// The movements are added in reverse, yet the conjuncts land in the order of their chain. x is
	// made plural, and both take over its grammar value.
	make("sleep(cat1, cat2, Quality:old(Agent:x))");
	tree->Conjoin({"cat1", "cat2"});
	move("x", "cat2");
	move("x", "cat1");
	ASSERT_TRUE((*tree)["x"].GrammarValue.SelectGrammeme(sentence->Dictionary().FindGrammemeByName(u"Plural")));
	EXPECT_EQ(process(), "sleep(Quality:old(Agent:cat1, Agent:cat2)) | cat1+cat2");
	EXPECT_EQ((*tree)["cat2"].GrammarValue, (*tree)["x"].GrammarValue);
}

TEST_F(ProcessingOfCopy, AWordMovedOutOfBothConjunctsIsSharedByThem)
{
	// cat goes to the first conjunct in place of x1. x2=>x1 then becomes x2=>cat, and the second
	// movement needs no place of its own.
	make("old(cat, Agent:sleep1(Agent:x1), Agent:sleep2(Agent:x2))");
	tree->Conjoin({"sleep1", "sleep2"});
	tree->Share("x2", "x1");
	move("x2", "cat");
	move("x1", "cat");
	EXPECT_EQ(process(), "old(Agent:sleep1(Agent:cat), Agent:sleep2(Agent:x2)) | x2=>cat; sleep1+sleep2");
	EXPECT_EQ((*tree)["x2"].Class, (*tree)["cat"].Class);
}

TEST_F(ProcessingOfCopy, ACopyOfAMovedWordIsSetAside)
{
	// y is a copy of cat, so both movements of x mean one word. cat takes the place of x, and y
	// disappears.
	make("old(Agent:sleep1(cat), Agent:sleep2(y, Agent:x))");
	tree->Conjoin({"sleep1", "sleep2"});
	tree->Share("y", "cat");
	move("x", "cat");
	move("x", "y");
	EXPECT_EQ(process(), "old(Agent:sleep1, Agent:sleep2(Agent:cat)) | sleep1+sleep2");
}

TEST_F(ProcessingOfCopy, ContradictoryMovementsAreRefused)
{
	// The functions run after make(), on a tree that already has the valid movement of x to cat1;
	// what they add must cause the refusal.
	const std::pair<const char*, std::function<void()>> cases[] = {
		{"a coordinated proform",
	     [&] {
			 tree->Conjoin({"x", "y"});
		 }},
		{"words that are no conjuncts", [&] { move("x", "cat2"); }},
		{"different rules",
	     [&] {
			 // The two controllers are conjoined, so the refusal comes from the other variant
			 // alone.
			 tree->Conjoin({"cat1", "cat2"}), move("x", "cat2", 1);
		 }},
		{"a copy that stands for another word", [&] { tree->Share("y", "x"), move("y", "cat2"); }},
		{"a proform that repeats the moved word", [&] { tree->Link("x", "y"), tree->Link("y", "cat1"); }},
	};
	for (const auto& [name, spoil] : cases) {
		make("sleep(cat1, cat2, Agent:x, Agent:y)");
		move("x", "cat1");
		spoil();
		EXPECT_EQ(process(), "refused") << name;
	}
}

} // namespace
