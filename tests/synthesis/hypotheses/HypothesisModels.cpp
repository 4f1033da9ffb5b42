/*
 * Checks how the model of a hypothesis is narrowed from three sides: by synthesis rules, by
 * agreement with the parent, and by the children that fill its slots. A model takes two steps,
 * first the paradigms and then the model with its rules, and having none is a regular outcome that
 * the tests expect in places.
 */
#include "synthesis/hypotheses/ChildDiathesisVariant.h"
#include "synthesis/hypotheses/HypothesisTest.h"
#include "synthesis/models/SynthesisModel.h"

using namespace DictionaryWriter::Rules;

class HypothesisModels : public CHypothesisTest {
protected:
	// In its best paradigm; null if it can't have a model.
	static CConstituentHypothesis* fit(const CConstituentHypothesis& hypothesis)
	{
		CConstituentHypotheses ofParadigms;
		hypothesis.GenerateParadigmHypotheses(ofParadigms);
		bool isReshaped = false;
		return ofParadigms.empty() ? nullptr : ofParadigms.front()->ApplyModelAndRules(isReshaped);
	}
	std::string numberOf(const CConstituentHypothesis* hypothesis) const
	{
		if (hypothesis == nullptr)
			return "none";
		const CConstituent& node = *hypothesis->Constituent;
		// Whatever narrows the model must reach the node too, so both values have to be the same.
		EXPECT_EQ(node.GrammarValue, node.Model->GrammarValue);
		return Utf8Str(node.GrammarValue.GetCategoryText(grammar.Grammar.Category(u"Number")));
	}
	void selectNumber(CConstituent& node, std::u16string_view number)
	{
		// A null value has no grammemes to select from, so it is first replaced by one that allows
		// them all.
		if (node.GrammarValue.IsNull())
			node.GrammarValue = CGrammarValueSet::CreateUniversal(dictionary(), CGrammarValueSet::TValues::Defaults);
		node.GrammarValue.SelectGrammeme(dictionary().FindGrammemeByName(number));
	}
};

// Cats are always many. A subject agrees with its verb.
TEST_F(HypothesisModels, RulesAndParentNarrowModel)
{
	const CAction setPlural = SetGrammeme(u"Plural");
	grammar.TransformationRules.AddSynthesisRule(
		{.Name = u"Cats", .Body = grammar.TransformationRules.Body(Production(CheckSemanticClass(u"cat"), setPlural))});
	grammar.AddWord(u"dog", u"Noun", grammar.Being);
	const CConstituentHypothesis& verb = make("sleep(Agent:cat, Agent:dog)");
	const auto inSubject = [&](std::string_view node) -> CConstituentHypothesis& {
		CConstituentHypothesis& hypothesis = of((*tree)[node], &verb);
		// Agreement works through the surface slot. Its reference and its number describe the same
		// slot and are set together.
		hypothesis.SurfaceSlotRef = &instanceOf("Subject");
		hypothesis.SurfaceSlot = hypothesis.SurfaceSlotRef->GetSlotNumber();
		return hypothesis;
	};
	EXPECT_EQ(numberOf(fit(of((*tree)["dog"], &verb))), "Singular | Plural");
	EXPECT_EQ(numberOf(fit(of((*tree)["cat"], &verb))), "Plural");
	// From here on the verb is singular. "dog" follows it, but the rule insists on a plural "cat",
	// and the contradiction leaves no model.
	selectNumber(*tree->Root, u"Singular");
	EXPECT_EQ(numberOf(fit(inSubject("dog"))), "Singular");
	EXPECT_EQ(numberOf(fit(inSubject("cat"))), "none");
	// The models were fitted on copies, so the node in the tree is still without one.
	EXPECT_EQ((*tree)["cat"].Model, nullptr);
}

TEST_F(HypothesisModels, ModelNeedsItsSlotsFilled)
{
	const CConstituentHypothesis& verb = *fit(make("sleep(Agent:cat)"));
	// Without children the subject stays empty, and the verb has no model that accepts this.
	EXPECT_EQ(verb.FitModelToChildren({}), nullptr);

	CConstituentHypothesis& cat = of((*tree)["cat"], &verb);
	cat.GrammarValue.SelectGrammeme(dictionary().FindGrammemeByName(u"Plural"));
	CSlotVariantArray places;
	verb.Constituent->Model->CollectSlotVariantsForSemanticSlot(cat.GetSemanticSlotNumber(), places);
	ASSERT_EQ(places.size(), 1u);
	const CChildDiathesisVariant item(places[0], cat, 0);
	const CChildDiathesisVariant* const items[] = {&item};
	// Agreement works upwards as well: the plural of the child narrows the number of the verb.
	const CSynthesisModel* const model = verb.FitModelToChildren(items);
	ASSERT_NE(model, nullptr);
	EXPECT_EQ(Utf8Str(model->GrammarValue.GetCategoryText(grammar.Grammar.Category(u"Number"))), "Plural");
}
