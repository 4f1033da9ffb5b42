/*
 * Builds nodes from hand-made trees and compares them with what is expected: which constituents
 * are copied, refused, replaced by the word they refer to, or supplied by a rule. The fixture
 * extends a small grammar and reads one text, from which the tests take single words. They hang
 * these under a common holder, record links in linkSet and supplied words in requiredFillers, and
 * call build(), which gives both to a fresh builder and returns the nodes as sorted texts. Links
 * and fillers stay in place between calls, so a test can add one more and build again to see what
 * it changes.
 */
#include "syntax/trees/SyntacticStructureBuilder.h"

#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary_writer/RequiredFillingRules.h"
#include "semantics/structure/Constituent.h"
#include "syntax/precise/HandMadeTrees.h"

namespace {

// "Walk" has two instances of its subject, one of them only for the singular. "Wait" may have an owner, which is
// supplied as one dog or several; a dog in the plural alone would need a controller there.
class StructureBuilderNodes : public CHandMadeTreeTest {
protected:
	// The values are indexes into the variants of the "Control" rule, in the order in which the
	// constructor lists them. describeLink() picks the variant by this number, so both lists must
	// be changed together.
	enum TControl { OfPronoun, OfEmptyWord, OfDogsOnly };
	using CTexts = std::vector<std::string>;

	CNonTreeLinkSetResult linkSet;
	CRequiredFillingMap requiredFillers;
	bool isEmergency = false;
	CChildren failed;

	StructureBuilderNodes()
	{
		using enum CSlotControlRuleVariant::TProformType;
		const auto addMeaning = [&](const char16_t* lemma, const char16_t* partOfSpeech, auto& parent) {
			return grammar.AddWord(lemma, partOfSpeech, parent).LexicalVariants[0];
		};
		const auto* const dog = addMeaning(u"dog", u"Noun", grammar.Being);
		addMeaning(u"bird", u"Noun", grammar.Being);
		const auto controlLabel = grammar.ControlRules.Add(
			u"Control", {{.Path = u"Subject", .ProformType = Pronoun, .FillerConditionForRequiredControl = u"Plural"},
		                 {.Path = u"Subject", .ProformType = Proform},
		                 {.Path = u"Subject", .ProformType = Pronoun, .ProformClass = dog}});

		const auto takesSubject = [](const char16_t* grammeme, const char16_t* condition) {
			return DictionaryWriter::CSyntFormDescription{
				.Grammeme = grammeme, .Slots = {{u"Subject", condition}}, .Diatheses = {{u"Agent", {u"Subject"}}}};
		};
		// A singular subject meets both conditions and a plural one just the first. So "walk" with
		// "bird" gets two nodes, and with "dogs" a single one.
		addMeaning(u"walk", u"Verb", grammar.Process)->PrivateParadigmLevels = {grammar.SyntParadigms.AddLevel(
			u"Government", {takesSubject(u"Intransitive", u"Noun"), takesSubject(u"Transitive", u"Noun, Singular")})};

		// The place in this list is the bit in the set of variants that a filler is constructed
		// with: Full(1) leaves the singular, Full(2) both numbers.
		const DictionaryWriter::CRequiredFillingDescription fillings[] = {
			{.FillerCondition = u"Singular", .FillerClass = dog}, {.FillerCondition = u"Plural", .FillerClass = dog}};
		grammar.SurfaceSlots.AddClass({.Name = u"Unordered", .IsInternal = true});
		grammar.SurfaceSlots.Add({.Name = u"Owner",
		                          .Class = u"Unordered",
		                          .FillerCondition = u"Noun",
		                          .ControlRule = controlLabel,
		                          .RequiredFillingRule = AddRequiredFillingRule(grammar, u"Someone", fillings)});
		addMeaning(u"wait", u"Verb", grammar.Process)->PrivateParadigmLevels = {
			grammar.SyntParadigms.AddLevel(u"Government", {{u"Intransitive"}, {u"Transitive", {{u"Owner", {}, dog}}}})};

		const auto shared =
			grammar.ConjunctionRules.AddCommonSlotRule({.Name = u"Shared", .SurfaceSlots = {u"Subject"}});
		const std::int32_t comma = grammar.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;
		// Must stay the first conjunction rule, with "Shared" as its first common slot rule, since
		// a test below fetches both by index 0.
		grammar.ConjunctionRules.Add({.Name = u"Series", .AllowedCommonSlotRules = {shared}, .Punctuators = {{comma}}});

		read(u"the cat sleeps, dogs walk bird walks waits.");
	}

	TGrammeme grammeme(std::u16string_view name) { return grammar.Grammar.Grammemes({name})[0]; }
	const CSurfaceSlotInstance& owner() { return slot(word("waits"), u"Owner"); }
	const CSurfaceSlotInstance& subject() { return slot(word("sleeps"), u"Subject"); }
	CConstituent& clause(std::string_view verb, std::string_view noun)
	{
		// The span runs from the noun's begin to the verb's end, so the noun has to stand before
		// its verb in the text, as in "bird walks".
		return fill(phrase(verb, rough(noun).CoreBegin, rough(verb).CoreEnd), u"Subject", {&word(noun)});
	}
	// A word like that one which is not in the text, and may have any number.
	const CPreciseModel& emptyModel(std::string_view name)
	{
		CGenericModel& companion = *rough(name).Model->GetCompanionModel();
		return *companion.GetOrCreatePreciseModel(companion.ActiveClasses, companion.GrammarValue);
	}
	CConstituent& supplyDog(CConstituent& parent)
	{
		const CRequiredFillingRule* const rule = owner().GetSlot().GetRequiredFillingRule();
		CConstituent* const dog = CConstituent::ConstructFromModel(emptyModel("dogs"), rule, CDynamicBitSet::Full(2));
		// Filed under the parent's original constituent. A second call adds another filler for the
		// same slot instead of replacing the first.
		requiredFillers.Add(parent.OriginalConstituent, {dog, &owner(), &parent, {}});
		return *dog;
	}

	// The ends hang side by side under a root that is never built.
	CConstituent& holder() { return root != nullptr ? *root : *(root = &word("waits")); }
	CConstituent& held(CConstituent& constituent)
	{
		fill(holder(), u"Owner", {&constituent});
		return constituent;
	}
	CPreciseNonTreeLink& link(CConstituent& proform, CConstituent& controller, TControl control = OfPronoun)
	{
		auto* const made = new CPreciseNonTreeLink;
		describeLink(*made, proform, control);
		made->Controller = &controller;
		return *linkSet.Links.emplace_back(made);
	}
	// Sets what links within the sentence and from outside have in common. The controller is left
	// to the caller, since its type differs between the two.
	void describeLink(CBaseNonTreeLink& made, CConstituent& proform, TControl control)
	{
		made.Proform = &proform;
		made.ProformParent = &holder();
		made.ProformSlot = &slot(word("cat"), u"Determiner"); // asks nothing of the value
		// Owner is the slot that has the control rule, so the variant comes from there, whatever
		// slot the proform is said to fill.
		made.Model = new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, holder().OriginalConstituent, &owner(),
		                                   *(*owner().GetSlot().GetControlRule())[control]);
	}

	// The nodes of a constituent: "sleep(cat)". An empty word has "_" before it and its number behind.
	CTexts build(CConstituent& constituent)
	{
		// A builder keeps the nodes it has made for a place, so one from an earlier call would not
		// notice new links or a changed isEmergency.
		CSyntacticStructureBuilder builder(holder(), requiredFillers, {}, linkSet);
		builder.IsEmergency = isEmergency;
		CTexts texts;
		for (const CConstituent* const node : builder.GetNodeVariants(constituent, nullptr, nullptr, nullptr))
			texts.push_back(describe(*node));
		failed.assign(builder.FailedConstituents.begin(), builder.FailedConstituents.end());
		std::ranges::sort(texts);
		return texts;
	}

private:
	CConstituent* root = nullptr;

	std::string describe(const CConstituent& node)
	{
		std::string text = Utf8Str(GetDebugInfoOf(&node.GetFirstLexicalClass()).Name());
		// A word that still allows both numbers gets the "s" too, so "_dog" shows that the plural
		// has been ruled out. Overt words are written without their number: "dogs" gives "dog".
		if (!node.IsOvert())
			text = "_" + text + (node.GrammarValue.AllowsGrammeme(grammeme(u"Plural")) ? "s" : "");
		for (const CPreciseChildSlot& child : node.Children)
			text += "(" + describe(child.Child()) + ")";
		return text;
	}
};

TEST_F(StructureBuilderNodes, ANodeIsACopyThatIsBuiltOnceForItsPlace)
{
	CConstituent& sleeps = clause("sleeps", "cat");
	sleeps.ProperQuality.Set(TProperComponent::NonTreeEstimate, CQuality(-700));
	CSyntacticStructureBuilder builder(sleeps, requiredFillers, {}, linkSet);
	const CNodeVariantList& nodes = builder.GetNodeVariants(sleeps, nullptr, nullptr, nullptr);
	ASSERT_EQ(nodes.size(), 1);
	const CConstituent& node = *nodes[0];
	EXPECT_NE(&node.GetChild(0), &sleeps.GetChild(0));
	EXPECT_EQ(node.GetChild(0).OriginalConstituent, sleeps.GetChild(0).OriginalConstituent);
	EXPECT_EQ(node.ProperQuality[TProperComponent::NonTreeEstimate], CQuality());
	// The same address, not just equal content: the second request is answered from what was kept.
	EXPECT_EQ(&builder.GetNodeVariants(sleeps, nullptr, nullptr, nullptr), &nodes);
}

TEST_F(StructureBuilderNodes, AChildThatDisagreesIsBlamedUnlessInAnEmergency)
{
	CConstituent& walks = clause("walks", "bird");
	CConstituent& bird = walks.GetChild(0);
	// Model and grammar value are exchanged together, as the two have to fit. "walks" now has a
	// plural subject, with which it does not agree.
	bird.PreciseModel = &model("dogs");
	bird.GrammarValue = model("dogs").GrammarValue;
	EXPECT_EQ(build(walks), CTexts());
	// Blame falls on the child first and then on the parent that is left without a node.
	EXPECT_EQ(failed, (CChildren{&bird, &walks}));
	isEmergency = true;
	EXPECT_EQ(build(walks), CTexts{"walk(dog)"});
}

TEST_F(StructureBuilderNodes, ATreeIsRefusedForAWordThatNeedsWhatIsNotThere)
{
	const auto isAccepted = [&](CConstituent& tree) {
		CSyntacticStructureBuilder builder(holder(), requiredFillers, {}, linkSet);
		return builder.CheckTreeConstraints(tree, nullptr);
	};
	CConstituent& sleeps = held(clause("sleeps", "cat"));
	EXPECT_TRUE(isAccepted(sleeps));
	EXPECT_FALSE(isAccepted(word("sleeps"))) << "its subject is missing";

	const auto emptyCat = [&](std::u16string_view form) -> CConstituent& {
		CGenericModel& companion = *rough("cat").Model->GetCompanionModel();
		CGrammarValueSet value = companion.GrammarValue;
		EXPECT_TRUE(value.SelectGrammeme(grammeme(form)));
		return *CConstituent::ConstructFromModel(*companion.GetOrCreatePreciseModel(companion.ActiveClasses, value));
	};
	// linkSet is still empty at this point, so nothing controls the word.
	EXPECT_FALSE(isAccepted(emptyCat(u"#Controlled")));
	CConstituent& shared = held(emptyCat(u"#Shared"));
	EXPECT_FALSE(isAccepted(shared)) << "nobody shares it";
	CPreciseNonTreeLink& sharing = link(held(word("cat")), shared);
	sharing.ControllerParent = &holder();
	// Replaces the control model that link() has set. The empty word is now the controller of a
	// shared child, in the slot of a subject, which is what it lacked.
	sharing.Model =
		new CCommonChildModel(CNonTreeLinkModel::TOrigin::Analysis,
	                          *sentence->Dictionary().ConjunctionRules()[0]->GetAllowedCommonSlotRules()[0],
	                          shared.OriginalConstituent, holder().OriginalConstituent, subject().GetSlotNumber());
	EXPECT_TRUE(isAccepted(shared));
}

TEST_F(StructureBuilderNodes, ARequiredFillerKeepsWhatItsRuleAllows)
{
	CConstituent& waits = held(word("waits"));
	const auto numberOfFiller = [&](const char* noun, CDynamicBitSet variants) {
		requiredFillers.clear();
		CConstituent* const filler = CConstituent::ConstructFromModel(
			emptyModel(noun), owner().GetSlot().GetRequiredFillingRule(), std::move(variants));
		requiredFillers.Add(waits.OriginalConstituent, {filler, &owner(), &waits, {}});
		CPreciseConstituentMap<CGrammarValueSet> values;
		CSyntacticStructureBuilder builder(holder(), requiredFillers, {}, linkSet);
		// Writes the narrowed values into the map. A filler without an entry there is reported as
		// an empty text below.
		EXPECT_TRUE(builder.CheckTreeConstraints(waits, &values));
		const CGrammarValueSet* const value = values.Find(filler);
		return value == nullptr ? "" : Utf8Str(value->GetCategoryText(grammar.Grammar.Category(u"Number")));
	};
	EXPECT_EQ(numberOfFiller("dogs", CDynamicBitSet::Full(2)), "Singular | Plural");
	EXPECT_EQ(numberOfFiller("dogs", CDynamicBitSet::Full(1)), "Singular");
	EXPECT_EQ(numberOfFiller("bird", CDynamicBitSet::Full(2)), "") << "the rule is about dogs";
}

TEST_F(StructureBuilderNodes, ClassesAreHandedDownAChainOfPronounsButNotRoundACycle)
{
	CConstituent &cat = held(word("cat")), &bird = held(word("bird")), &dogs = held(word("dogs"));
	// The link alone makes "cat" a pronoun; the word in the text is an ordinary noun.
	link(cat, bird);
	EXPECT_EQ(build(cat), CTexts{"bird"});
	link(bird, dogs);
	// "bird" is a pronoun itself by now, so its own controller is followed and "cat" ends up with
	// the class of "dogs".
	EXPECT_EQ(build(cat), CTexts{"dog"});
	// Closes the ring cat, bird, dogs, cat. Following it must end in an exception rather than in
	// endless recursion.
	link(dogs, cat);
	EXPECT_THROW(build(cat), CInternalException);
}

TEST_F(StructureBuilderNodes, TheBestLinkSubstitutesAlsoFromAnotherSentence)
{
	CConstituent& cat = held(word("cat"));
	auto* const external = new CPreciseExternalNonTreeLink;
	describeLink(*external, cat, OfPronoun);
	auto* const earlier = ::CConstituent::ConstructWithClass(&word("dogs").GetFirstLexicalClass());
	earlier->GrammarValue = model("dogs").GrammarValue;
	external->Controller = earlier;
	linkSet.ExternalLinks.push_back(external);

	CPreciseNonTreeLink& inner = link(cat, held(word("bird")));
	// At equal quality the link from outside wins here; a single unit for the rule is enough to
	// turn it round.
	EXPECT_EQ(build(cat), CTexts{"dog"});
	inner.Quality.Add(ENonTreeLinkQualityComponent::Rule, CQuality(1));
	EXPECT_EQ(build(cat), CTexts{"bird"});
}

TEST_F(StructureBuilderNodes, APronounMustHaveTheClassThatItsRuleNames)
{
	CConstituent &cat = held(word("cat")), &bird = held(word("bird")), &dogs = held(word("dogs"));
	link(cat, bird, OfDogsOnly);
	link(dogs, bird, OfDogsOnly);
	EXPECT_EQ(build(dogs), CTexts{"bird"});
	EXPECT_EQ(build(cat), CTexts());
	isEmergency = true;
	// Unlike a disagreement in number, a wrong class is not forgiven in an emergency.
	EXPECT_EQ(build(cat), CTexts());
}

TEST_F(StructureBuilderNodes, AnEmptyProformIsAttachedOnce)
{
	CConstituent &sleeps = held(word("sleeps")), &bird = held(word("bird"));
	EXPECT_EQ(build(sleeps), CTexts()) << "its subject is missing";

	CConstituent& empty = *CConstituent::ConstructFromModel(emptyModel("bird"));
	// Both links describe the same empty word in the same place; attached once for each, it would
	// fill the subject twice.
	for (int i = 0; i < 2; ++i) {
		CPreciseNonTreeLink& control = link(empty, bird, OfEmptyWord);
		// link() has put the proform under the holder, but here it has to become the missing
		// subject.
		control.ProformParent = &sleeps;
		control.ProformSlot = &subject();
	}
	EXPECT_EQ(build(sleeps), CTexts{"sleep(_bird)"});
}

TEST_F(StructureBuilderNodes, ASubstitutedWordHasANodeForEachInstanceThatItsChildFits)
{
	CConstituent &singular = held(clause("walks", "bird")), &plural = held(clause("walk", "dogs"));
	CConstituent& controller = held(word("walks"));
	link(singular, controller);
	link(plural, controller);
	// The two texts look alike but stand for two instances of the subject slot. The plural below
	// fits just the one that asks for no number.
	EXPECT_EQ(build(singular), (CTexts{"walk(bird)", "walk(bird)"}));
	EXPECT_EQ(build(plural), CTexts{"walk(dog)"});
}

TEST_F(StructureBuilderNodes, RequiredFillersComeInEachVariantOfTheirRule)
{
	CConstituent& waits = held(word("waits"));
	CConstituent& dog = supplyDog(waits);
	EXPECT_EQ(build(waits), (CTexts{"wait", "wait(_dog)", "wait(_dogs)"}));

	CConstituent& cat = held(word("cat"));
	link(cat, dog);
	EXPECT_EQ(build(waits), (CTexts{"wait(_dog)", "wait(_dogs)"})) << "a link needs it";
	link(held(word("bird")), supplyDog(waits));
	EXPECT_EQ(build(waits), CTexts()) << "links need two in one slot";
}

TEST_F(StructureBuilderNodes, ARequiredFillerGoesWhenItLacksTheControllerThatItsSlotRequires)
{
	CConstituent& waits = held(word("waits"));
	CConstituent& dog = supplyDog(waits);
	// With the singular gone, the filler meets the condition for required control, and no link
	// gives it a controller.
	dog.GrammarValue.SelectGrammeme(grammeme(u"Plural"));
	EXPECT_EQ(build(waits), CTexts{"wait"});
	link(held(word("cat")), dog);
	// Both ways are closed: the dog may not stay without a controller, and "cat" needs it as its
	// own.
	EXPECT_EQ(build(waits), CTexts());
}

} // namespace
