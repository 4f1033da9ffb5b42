/*
 * Checks which alternatives a hypothesis branches into: classes and terms for the meaning of a
 * node, paradigms for a class, and trees that a rule of the class has reshaped. Each test
 * completes its grammar first and then calls make, since the tree is built on the words defined by
 * then. GenerateHypotheses chooses the class, and GenerateParadigmHypotheses goes on from a
 * hypothesis that has one. The outcomes are compared as text in the order of the list, so the
 * order is tested along with the choice.
 */
#include "synthesis/hypotheses/HypothesisTest.h"

#include "context/QualityParameters.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/models/SynthesisModel.h"

using namespace DictionaryWriter::Rules;

class HypothesisAlternatives : public CHypothesisTest {
protected:
	CClass& addWord(std::u16string lemma, CClass& parent, std::u16string_view partOfSpeech = u"Noun")
	{
		// The new class lands at the end of the list, from where it is handed back for further
		// settings.
		grammar.AddWord(lemma, partOfSpeech, parent);
		return grammar.Classes.All().back();
	}
	CClass& addTranslatable(std::u16string lemma, CClass& parent, bool isRepresentative)
	{
		// Such a word may be said for its parent class. Representatives come ahead of their
		// siblings with a better quality.
		CClass& word = addWord(std::move(lemma), parent);
		word.IsTranslationViaParentAllowed = true;
		word.IsRepresentative = isRepresentative;
		return word;
	}
	static std::string classesOf(const CConstituentHypotheses& hypotheses)
	{
		return choicesOf(hypotheses, &CHypothesisState::Class);
	}
};

// A few of the best classes are tried, all of those that are equally good, and none that is hopeless.
TEST_F(HypothesisAlternatives, ClassesComeInOrderAndPruned)
{
	// Of these eight words six are kept: the two representatives, in the order in which they were
	// added, then four of the others. "ray" and "tuna" fall off the end.
	CClass& fish = grammar.Classes.Add({.Name = u"Fish", .Parent = &grammar.Being});
	for (const char16_t* const name : {u"carp", u"cod", u"eel", u"pike", u"ray", u"tuna"})
		addTranslatable(name, fish, false);
	addTranslatable(u"trout", fish, true);
	addTranslatable(u"salmon", fish, true);
	CClass& bird = grammar.Classes.Add({.Name = u"Bird", .Parent = &grammar.Being});
	// Seven words of equal quality are one more than were kept for the fish, yet none is cut,
	// because nothing tells which one should go.
	for (const char16_t* const name : {u"crow", u"dove", u"gull", u"hawk", u"lark", u"rook", u"swan"})
		addTranslatable(name, bird, true);
	addWord(u"dodo", bird); // doesn't stand for birds
	grammar.Classes.Add({.Name = u"Ghost", .Parent = &grammar.Being});

	make("sleep(Agent:Fish, Agent:Bird, Agent:Ghost)");
	CConstituentHypotheses hypotheses;
	// One list serves all the calls, so each call has to replace the old content rather than add
	// to it.
	const auto generate = [&](std::string_view node) {
		of((*tree)[node], nullptr).GenerateHypotheses(TPass::First, hypotheses);
		return classesOf(hypotheses);
	};
	EXPECT_EQ(generate("Fish"), "trout salmon carp cod eel pike");
	EXPECT_GT(hypotheses[1]->GetTotalQuality(), hypotheses[2]->GetTotalQuality());
	EXPECT_EQ(generate("Bird"), "crow dove gull hawk lark rook swan");
	// A meaning that no word has.
	EXPECT_EQ(generate("Ghost"), "#UnknownWord");
	EXPECT_EQ(hypotheses[0]->Quality, hypotheses[0]->QualityCalculator.Parameters().EmergencyHypothesisPenalty);
}

// Their noun may have the class that they stand for. One on top of the other would be more than any memory holds.
TEST_F(HypothesisAlternatives, OneTermStandsForAClass)
{
	CClass& ghost = grammar.Classes.Add({.Name = u"Ghost", .Parent = &grammar.Being});
	addTranslatable(u"spirit", ghost, true);
	constexpr int termCount = 12;
	// The names end in 0 to 11 letters "x", which keeps the twelve terms apart.
	for (int i = 0; i < termCount; ++i)
		grammar.Collocations.Add(ghost, {.Name = u"old ghost " + std::u16string(i, u'x'),
		                                 .Root = {.Children = {{.Classes = {&grammar.Property}}}},
		                                 .Kind = CCollocation::TKind::Term,
		                                 .Class = &ghost,
		                                 .IsTranslationOfClass = true});
	make("sleep(Agent:Ghost)");
	CConstituentHypotheses hypotheses;
	of((*tree)["Ghost"], nullptr).GenerateHypotheses(TPass::First, hypotheses);
	// The word "spirit" and one hypothesis for each term: 1 + 12 = 13. Putting terms inside terms
	// just once would already add 12 * 12 = 144.
	EXPECT_EQ(hypotheses.size(), 1 + termCount);
}

TEST_F(HypothesisAlternatives, ProformTakesClassOfControllerAtFirst)
{
	addWord(u"dog", grammar.Being);
	make("sleep(Agent:cat, Agent:dog) | dog->cat");
	const CConstituentHypothesis& proform = of((*tree)["dog"], nullptr);
	CConstituentHypotheses hypotheses;
	proform.GenerateHypotheses(TPass::First, hypotheses);
	EXPECT_EQ(classesOf(hypotheses), "dog"); // the controller is still open
	// Settles the controller: the model of its best paradigm is set on the node in the tree
	// itself, where the proform can find it.
	const CConstituentHypothesis& cat = of((*tree)["cat"], nullptr);
	CConstituentHypotheses ofParadigms;
	cat.GenerateParadigmHypotheses(ofParadigms);
	bool isReshaped = false;
	(*tree)["cat"].SetModel(ofParadigms[0]->ApplyModelAndRules(isReshaped)->Constituent->Model);
	proform.GenerateHypotheses(TPass::First, hypotheses);
	EXPECT_EQ(classesOf(hypotheses), "cat");
	// The later pass offers the proform's own class, which the first one held back in favour of
	// the controller's.
	proform.GenerateHypotheses(TPass::Later, hypotheses);
	EXPECT_EQ(classesOf(hypotheses), "dog");
}

// A "walk" is a noun or a verb, but a subject is a noun.
TEST_F(HypothesisAlternatives, SlotChoosesParadigms)
{
	grammar.IsDraft = true; // it can't be said as a verb
	CClass& walk = addWord(u"walk", grammar.Being);
	// A second lexeme for the same class, so that one meaning has both a noun and a verb paradigm
	// to choose from.
	grammar.Lexemes.Add({.Lemma = u"walking",
	                     .Grammemes = grammar.Grammar.Grammemes({u"Verb"}),
	                     .LexicalVariants = {&walk},
	                     .IsFlective = true});
	make("sleep(Agent/Subject:walk)");
	CConstituentHypothesis& hypothesis = of((*tree)["walk"], nullptr);
	const auto paradigms = [&] {
		CConstituentHypotheses hypotheses;
		hypothesis.GenerateParadigmHypotheses(hypotheses);
		return choicesOf(hypotheses, &CHypothesisState::SyntParadigm);
	};
	// A universal value excludes nothing, so the parent does not narrow the choice yet. It is also
	// the basis of the requirement set further down.
	hypothesis.Parent->GrammarValue =
		CGrammarValueSet::CreateUniversal(dictionary(), CGrammarValueSet::TValues::Defaults);
	EXPECT_EQ(paradigms(), "Nouns Verbs");

	{
		const CMemoryManagerSwitcher atHome(nullptr); // the context outlives the sentence
		// The blanks around the name must not keep it from matching. The ID limits the boost to
		// this one node.
		context.Options.SetValue(u"Synthesis", u"BoostSyntParadigm", u" Verbs ");
		context.Options.SetValue(u"Synthesis", u"BoostConstituentID",
		                         UnicodeStr(std::to_string(hypothesis.Constituent->ID)));
	}
	CConstituentHypotheses boosted;
	hypothesis.GenerateParadigmHypotheses(boosted);
	// The boost changes the quality but not the order: the verb paradigm stays second, though it
	// is now 10 units better than the first.
	EXPECT_EQ(boosted[1]->Quality - boosted[0]->Quality, 10 * QualityUnit);

	hypothesis.SurfaceSlotRef = &instanceOf("Subject");
	EXPECT_EQ(paradigms(), "Nouns");
	// The slot asks for a noun and the requirement for a verb, so no paradigm is left.
	hypothesis.RequiredGrammarValue = hypothesis.Parent->GrammarValue;
	hypothesis.RequiredGrammarValue.SelectGrammeme(dictionary().FindGrammemeByName(u"Verb"));
	EXPECT_EQ(paradigms(), "");
}

// "Cattle" are counted by the head: a rule of the class puts the other word above.
TEST_F(HypothesisAlternatives, RulesOfClassInsertParent)
{
	CClass& head = addWord(u"head", grammar.Being);
	grammar.SemanticSlots.Add({.Name = u"Substance"});
	// Without this slot the new parent would have no place for the word that it is put above.
	grammar.ClassSlots.Add(head, {.Slot = u"Substance", .Fillings = {{.Classes = {&grammar.Being}}}});
	// The new node takes the place of the current one, which then becomes its child.
	const auto insertHead =
		ReplaceCurrentConstituentWithNew(SetSemanticClass(u"head"), AttachChild(This, SetSlot(u"Substance")));
	addWord(u"cattle", grammar.Being).Rules =
		AddClassRules(grammar, {.GrammemeSyntheses = {{.Name = u"ByHead",
	                                                   .Body = grammar.TransformationRules.Body(
														   Production({}, {insertHead, SetQuality(CQuality(-7))}))}}});
	make("sleep(Agent:cattle(Quality:old), Agent:cat) | cat->cattle");

	const CConstituentHypothesis& cattle = of((*tree)["cattle"], nullptr);
	CConstituentHypotheses hypotheses;
	cattle.GenerateHypotheses(TPass::First, hypotheses);
	ASSERT_EQ(classesOf(hypotheses), "head");
	const CConstituentHypothesis& inserted = *hypotheses[0];
	// "head" inherits the Agent slot, while "cattle" keeps its own dependent. The link that led to
	// "cattle" now has the new node as its controller.
	EXPECT_EQ(tree->Text(*inserted.Structure->Root), "sleep(Agent:head'(Substance:cattle(Quality:old)))");
	EXPECT_EQ(inserted.Structure->NonTreeLinks[0].Controller, inserted.Constituent);
	EXPECT_EQ(inserted.TransformationCount, 1);
	EXPECT_EQ(inserted.Parts.Rule, CQuality(-7));
	EXPECT_EQ(tree->Text(), "sleep(Agent:cattle(Quality:old), Agent:cat)");

	// Every insertion is counted, and a hypothesis that has reached the maximum yields nothing
	// more. This bounds rules that would go on putting one parent above another.
	CConstituentHypothesis spent(cattle);
	spent.TransformationCount = CConstituentHypothesis::MaxTransformationCount;
	spent.GenerateHypotheses(TPass::First, hypotheses);
	EXPECT_TRUE(hypotheses.empty());
}
