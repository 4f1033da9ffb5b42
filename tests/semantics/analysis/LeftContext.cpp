/*
 * Checks the memory of earlier sentences that later ones refer back to. Sentences are entered by
 * their position in the text, and the tests read them back through positions and kept. The helpers
 * build small meaning trees: addNoun enters a possible antecedent, and addPronouns enters a
 * sentence that points at it and then applies what semantic analysis found out, which may narrow
 * the antecedent. A noun has to be at position 0 before addPronouns is called.
 */
#include "semantics/analysis/LeftContext.h"

#include "dictionary/rules/ReferentialControlRule.h"
#include "support/CountingManager.h"
#include "support/MeaningTree.h"
#include "syntax/precise/HandMadeTrees.h"

namespace {

class CLeftContextTest : public CMeaningTreeTest {
protected:
	CLeftContextTest()
	{
		// Kind comes first and Size second, and tests ask for them as categories 0 and 1. Only
		// Kind is propagated, so a pronoun that is Huge must not change a noun that is Big.
		grammar.Semantemes.AddCategory(u"Kind", {{u"Living", {{u"Human", {{u"Woman"}, {u"Man"}}}}}},
		                               {.IsPropagated = true});
		grammar.Semantemes.AddCategory(u"Size", {{u"Big", {{u"Huge"}}}});
		DictionaryWriter::CRecord variant;
		variant.Id({}).Id({}).Id({}).Reference({}, 16).Reference({}, 16);
		variant.Id(grammar.AgreementRules.Add(u"SameNumber", {{{.Categories = {u"Number"}}}}));
		sameNumber = grammar.Image.Add(variant.Int32(0).Int32(0).Int32(0).Int32(0));
	}

	CLeftContext left;

	// Moves the words on by the position, so that several trees can lie one behind another in the
	// same text.
	static void place(CMeaningTree& tree, int position, std::initializer_list<std::string_view> words)
	{
		tree.PlaceInText(words);
		tree.Root->ForEachInSubtree([&](CConstituent& node) {
			if (node.TextInfo)
				node.TextInfo->RangeBegin += position;
		});
	}
	std::string positions(const CLeftContext& of) const
	{
		std::string text;
		for (int i = 0; i < of.GetPrecedingCount(); ++i)
			text += (i > 0 ? " " : "") + std::to_string(of.GetPreceding(i).Position);
		return text;
	}
	// The trees that the helpers enter are local to them, so tests look at the structure kept in
	// the context. The position must be the exact one of a sentence.
	CSemanticStructure& kept(int position) const { return *left.GetEntry(left.FindSentence(position)).SourceStructure; }

	// Without a name any number.
	CGrammarValueSet number(std::u16string_view name = {})
	{
		CGrammarValueSet value = CGrammarValueSet::CreateUniversal(dictionary(), CGrammarValueSet::TValues::Defaults);
		if (!name.empty())
			value.SelectGrammeme(grammar.Grammar.Grammeme(name));
		return value;
	}
	void mean(CConstituent& node, std::initializer_list<std::u16string_view> semantemes)
	{
		node.SemanticValue.SetSemantemes(grammar.Semantemes.Semantemes(semantemes));
	}
	void addNoun(int position)
	{
		CMeaningTree tree = make("cat");
		place(tree, position, {"cat"});
		tree.Root->GrammarValue = number();
		mean(*tree.Root, {u"Living", u"Big"});
		left.AddSentence(tree);
	}
	// Two pronouns that refer to the first sentence. Only semantic analysis finds out what they are.
	void addPronouns(int position, std::u16string_view ofNumber, std::u16string_view kind = u"Living",
	                 std::u16string_view otherKind = u"Living")
	{
		CMeaningTree tree = make("sleep(it, it2)");
		place(tree, position, {"it", "sleep", "it2"});
		const CAnaphoricModel model(CNonTreeLinkModel::TOrigin::Analysis, {}, CAnaphoricModel::TProform::InText,
		                            *compiledDictionary().Get<CReferentialControlRuleVariant>(sameNumber));
		// The links have to lead to the kept noun, and they are made before the sentence is
		// entered.
		for (const char* const pronoun : {"it", "it2"})
			tree.LinkOut(pronoun, *kept(0).Root).Model = &model;
		left.AddSentence(tree);
		// The values are set only after the sentence was entered, so they can reach the context
		// just through the call at the end.
		tree["it"].GrammarValue = number(ofNumber);
		tree["it2"].GrammarValue = number();
		mean(tree["it"], {kind, u"Huge"});
		mean(tree["it2"], {otherKind});
		left.ApplySemanticAnalysis(tree);
	}

private:
	DictionaryWriter::CLabel sameNumber;
};

TEST_F(CLeftContextTest, SentencesAreKeptInTheOrderOfTheText)
{
	for (const int position : {10, 30, 40, 20, 20})
		left.AddEmptySentence(position);
	// The second 20 replaces the first, which leaves four entries. After an addition the new
	// sentence itself counts as preceding; after setting the current position to 20 it doesn't.
	EXPECT_EQ(positions(left), "20 10");
	EXPECT_EQ(left.GetEntryCount(), 4);
	EXPECT_EQ(left.FindSentence(25), CLeftContext::NoSentence);
	for (const auto& [position, before] : {std::pair{5, ""}, {20, "10"}, {41, "40 30 20 10"}}) {
		left.SetCurrentPosition(position);
		EXPECT_EQ(positions(left), before);
	}

	CLeftContext snapshot = left;
	// The end is not part of the range: 20 and 30 go, and 40 stays. The snapshot doesn't list 40
	// at once because its current position is now in front of it.
	snapshot.RemoveRange(20, 40);
	EXPECT_EQ(positions(snapshot), "10");
	snapshot.AddEmptySentence(50);
	EXPECT_EQ(positions(left), "40 30 20 10");
	// Copying replaces all entries, so 20 and 30 disappear from the original as well.
	snapshot.CopyEntriesTo(left);
	EXPECT_EQ(positions(left), "50 40 10");

	// Index 1 is the newer sentence and 2 the older. An interval leaves out its end: 9 lies in the
	// one from 8 to 10, but 14 is outside the one from 13 to 14.
	left.GetEntry(1).WordIntervals = {{44, 46}};
	left.GetEntry(2).WordIntervals = {{8, 10}, {13, 14}};
	EXPECT_EQ(left.FindWordInterval(45), (CLeftContext::CInterval{44, 46}));
	EXPECT_EQ(left.FindWordInterval(9), (CLeftContext::CInterval{8, 10}));
	EXPECT_FALSE(left.FindWordInterval(14));

	CMeaningTree translations = make("r(older, newer)");
	left.GetEntry(2).TargetConstituents[7] = &translations["older"];
	left.GetEntry(1).TargetConstituents[7] = &translations["newer"];
	// Both sentences have an entry for 7, and the newer one wins.
	EXPECT_EQ(left.FindTargetConstituent(7), &translations["newer"]);
	EXPECT_EQ(left.FindTargetConstituent(8), nullptr);
}

TEST_F(CLeftContextTest, CandidatesComeFromRightToLeft)
{
	CMeaningTree tree = make("s(v(a, b(c), lost), w(d, x, y))");
	place(tree, 0, {"s", "a", "v", "c", "b", "w", "d"});
	tree.Link("x", "y");
	// Through this share the word a is also met under w. It therefore comes right after w and
	// isn't repeated at its own place between v and s. The node named lost has no place in the
	// text and is no candidate.
	tree.Share("y", "a");
	left.AddSentence(tree);
	std::string names;
	for (const CConstituent* const candidate : left.GetAntecedentCandidates(0))
		names += tree.NameOf(candidate);
	EXPECT_EQ(names, "dwabcvs"); // the shared word counts where it is nearest
}

TEST_F(CLeftContextTest, NoLinkOutlivesTheSentenceThatItLeadsTo)
{
	addNoun(0);
	addPronouns(10, u"Singular");
	EXPECT_EQ(kept(10).ExternalNonTreeLinks.size(), 2u);
	// A sentence at the same position replaces the old noun, so both links of the pronouns have to
	// go with it, just as when a range is removed.
	addNoun(0);
	EXPECT_TRUE(kept(10).ExternalNonTreeLinks.empty());
	addPronouns(20, u"Singular");
	left.RemoveRange(0, 10);
	EXPECT_TRUE(kept(20).ExternalNonTreeLinks.empty());
}

TEST_F(CLeftContextTest, NothingStaysOnTheHeapOfASentence)
{
	// Called before the switch, so that whatever it sets up is not counted as a block of the
	// sentence.
	dictionary();
	CCountingManager sentenceHeap;
	{
		const CMemoryManagerSwitcher inSentence(&sentenceHeap);
		addNoun(0);
		addPronouns(10, u"Singular", u"Woman");
		CLeftContext snapshot = left;
		snapshot.AddEmptySentence(20);
		snapshot.CopyEntriesTo(left);
	}
	// The context still has three sentences, yet none of their memory may come from the manager
	// that was in force while they were added.
	EXPECT_EQ(sentenceHeap.Blocks, 0);
	EXPECT_EQ(positions(left), "20 10 0");
	// The context is a member and outlives the local manager, so it is emptied while that still
	// exists.
	left.ClearEntries();
}

TEST_F(CLeftContextTest, PronounsTellAboutTheirAntecedent)
{
	const auto isMeant = [&](int category, std::u16string_view name) {
		return kept(0).Root->SemanticValue.GetCategoryValue(category) == grammar.Semantemes.Semanteme(name);
	};
	// The more special kind wins, whichever pronoun has it: Human and Woman give Woman. Woman and
	// Man exclude each other, so the noun stays Living.
	for (const auto& [one, other, result] : {std::array{u"Human", u"Woman", u"Woman"},
	                                         {u"Woman", u"Human", u"Woman"},
	                                         {u"Living", u"Man", u"Man"},
	                                         {u"Woman", u"Man", u"Living"}}) {
		addNoun(0);
		addPronouns(10, u"Plural", one, other);
		EXPECT_EQ(kept(10).Root->GetChild(0).GrammarValue, number(u"Plural"));
		EXPECT_EQ(kept(0).Root->GrammarValue, number(u"Plural"));
		EXPECT_TRUE(isMeant(0, result));
		EXPECT_TRUE(isMeant(1, u"Big"));
	}

	// Not against what it is known to be, nor against a pronoun in between.
	addPronouns(20, u"Singular", u"Man");
	EXPECT_EQ(kept(0).Root->GrammarValue, number(u"Plural"));
	// With the noun open again, only the Plural pronoun at 10 speaks against Singular, and that is
	// enough to keep the noun as it is.
	kept(0).Root->GrammarValue = number();
	addPronouns(20, u"Singular", u"Man");
	EXPECT_EQ(kept(0).Root->GrammarValue, number());
	EXPECT_TRUE(isMeant(0, u"Living"));
}

class CLeftContextOfTextTest : public CHandMadeTreeTest {};

TEST_F(CLeftContextOfTextTest, TheGapsBetweenWordsAreRemembered)
{
	read(u"the old   cat sleeps.");
	CMeaningTree tree(sentence->Dictionary(), "cat");
	tree.PlaceInText({"cat"});
	tree.Root->SourceConstituent = &word("cat");
	CLeftContext left;
	left.AddSentence(tree);
	// The word before the gap ends at 7 and cat begins at 10, so 8 lies in the gap, whereas 11 is
	// inside cat.
	EXPECT_EQ(left.FindWordInterval(8), (CLeftContext::CInterval{7, 10}));
	EXPECT_FALSE(left.FindWordInterval(11));
}

} // namespace
