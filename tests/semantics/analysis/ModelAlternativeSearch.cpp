/*
 * Checks the search that settles the models of a tree so that nodes which have to agree end with
 * matching tones. Each test passes a function that picks a value for one model from what the
 * constraint chain allows, and the search tries candidates with it, differing in whether parents
 * or children choose first. The result is read from the nodes, which are narrowed in place.
 */
#include "semantics/analysis/ModelAlternativeSearch.h"

#include "ToneTrees.h"
#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

class ModelAlternativeSearch : public CToneTreeTest {
protected:
	static bool search(CConstituent& root, CModelAlternativeSearch::TFitModel fit)
	{
		CSyntacticStructure structure(root);
		return CModelAlternativeSearch(structure, fit).Run();
	}

	// Takes the highest tone that the ancestors allow, and pays no heed to children.
	static bool fitHighest(CPreciseModel& model, const CGrammarValueConstraintChain& parents,
	                       std::span<const CAgreementPair>)
	{
		// The order of the tones is the order of preference. The value is copied afresh for each,
		// so a tone that doesn't fit leaves the model untouched.
		for (const std::u16string_view tone : {u"High", u"Mid", u"Low"}) {
			CGrammarValueSet value = model.GrammarValue;
			if (value.SelectGrammeme(model.GetDictionary().FindGrammemeByName(tone)) && parents.IsSatisfiedBy(value))
				return model.IntersectGrammarValue(value);
		}
		return false;
	}

	// A parent that chooses before its child takes the lowest tone, and that counts as fitting or doesn't.
	template <bool isFitting>
	static bool fitLowAhead(CPreciseModel& model, const CGrammarValueConstraintChain& parents,
	                        std::span<const CAgreementPair> children)
	{
		CGrammarValueSet value = model.GrammarValue;
		// Without children to agree with, the model chooses like any other. This is also how a
		// child gets its tone after a parent took Low.
		if (children.empty() || !value.SelectGrammeme(model.GetDictionary().FindGrammemeByName(u"Low")))
			return fitHighest(model, parents, children);
		// The model is narrowed to Low before the result is spoilt, so both versions choose the
		// same and differ only in what they report.
		return model.IntersectGrammarValue(value) && isFitting;
	}
};

TEST_F(ModelAlternativeSearch, SettlesAllModelsSoThatTheyAgree)
{
	start({});
	CConstituent& root = node();
	CConstituent& subject = hang(root, u"Subject", node(u"Low Mid"));
	CConstituent& object = hang(root, u"Object", node());
	CConstituent& attribute = hang(root, u"Attribute", node());
	EXPECT_TRUE(search(root, fitHighest));
	// The root and its subject have Mid as their highest common tone. The object agrees with
	// nobody and takes High.
	EXPECT_EQ(tonesOf({&root, &subject, &object, &attribute}), "M M H M");
	EXPECT_EQ(tonesOf(object.PreciseModel->GrammarValue), "H");
	EXPECT_TRUE(search(root, ApplyConstraintChain));
}

TEST_F(ModelAlternativeSearch, KnowsThatNothingIsLeftToChoose)
{
	start({});
	CConstituent& root = node();
	hang(root, u"Subject", node(u"Low Mid"));
	CSyntacticStructure structure(root);
	CModelAlternativeSearch search(structure, fitHighest);
	EXPECT_FALSE(search.IsSettled());
	EXPECT_TRUE(search.Run());
	EXPECT_TRUE(search.IsSettled());
}

// Only where the children choose first does the root not insist on a tone that its form's rule forbids.
TEST_F(ModelAlternativeSearch, GoesOnToTheNextCandidateWhenTheFilterRefusesOne)
{
	start({.OfHighForm = CRule{u"Low", u"Object"}});
	CConstituent& root = node();
	CConstituent& subject = hang(root, u"Subject", node());
	CConstituent& object = hang(root, u"Object", node(u"Low Mid"));
	const auto fit = [](CPreciseModel& model, const CGrammarValueConstraintChain& parents,
	                    std::span<const CAgreementPair> children) {
		CGrammarValueSet value = model.GrammarValue;
		// A model under constraints prefers Mid and otherwise takes the highest tone, as one
		// without constraints does. High at the root would need a Low object.
		if (!parents.IsEmpty() && value.SelectGrammeme(model.GetDictionary().FindGrammemeByName(u"Mid")) &&
		    parents.IsSatisfiedBy(value))
			return model.IntersectGrammarValue(value);
		return fitHighest(model, parents, children);
	};
	EXPECT_TRUE(search(root, fit));
	EXPECT_EQ(tonesOf({&root, &subject, &object}), "M M M");
}

TEST_F(ModelAlternativeSearch, PrefersTheCandidateWhoseModelsAllFit)
{
	start({});
	// If Low counts as fitting, the candidate where the parent chose first wins with L L.
	// Otherwise the one where all models fit wins with H H.
	for (const auto& [fit, after] : {std::pair{&fitLowAhead<true>, "L L"}, {&fitLowAhead<false>, "H H"}}) {
		CConstituent& root = node();
		CConstituent& subject = hang(root, u"Subject", node());
		EXPECT_TRUE(search(root, fit));
		EXPECT_EQ(tonesOf({&root, &subject}), after);
	}
}

TEST_F(ModelAlternativeSearch, FitsEachModelAloneWhereNothingAgrees)
{
	start({});
	CConstituent& root = node(u"Low Mid");
	CConstituent& subject = hang(root, u"Subject", node(u"High"));
	// The search reports failure, but the models still get their own highest tones: Mid out of LM,
	// and High.
	EXPECT_FALSE(search(root, fitHighest));
	EXPECT_EQ(tonesOf({&root, &subject}), "M H");
}

} // namespace
