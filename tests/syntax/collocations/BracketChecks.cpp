#include "syntax/collocations/BracketChecks.h"

#include "../precise/HandMadeTrees.h"

namespace {

using namespace SembraEngine;

class BracketChecks : public CHandMadeTreeTest {
protected:
	enum TConstruction { Statement, TwoWords, Nesting, Title, Sharing };

	const CBracketCheckContext context;

	BracketChecks()
	{
		grammar.Punctuators.Add({.Name = u"Bar", .Forms = {u"|"}});
		const auto add = [&](DictionaryWriter::CBracketedConstructionDescription construction) {
			construction.LeftBracket = construction.RightBracket = u"Bar";
			construction.Lexeme = &grammar.AddWord(u"#" + construction.Name, u"Sentence", grammar.Text);
			grammar.BracketedConstructions.Add(std::move(construction));
		};
		add({.Name = u"TwoWords", .Content = u"Word Word"});
		add({.Name = u"Nesting", .Content = u"TwoWords"});
		add({.Name = u"Title", .Content = u"Word+", .Capitalization = TC_FirstCap});
		add({.Name = u"Sharing", .Content = u"Word+", .RightBracketCanBeShared = true});
	}

	CGenericLexicalArc& arc(std::string_view name)
	{
		return const_cast<CGenericLexicalArc&>(rough(name).GetFirstArc());
	}
	void allowAllConstructions()
	{
		const CMemoryManagerSwitcher defaultManager; // words outlive the trees
		const auto& all = sentence->Dictionary().BracketedConstructions();
		arc("#Sentence").BracketedConstructions.clear();
		for (int i = 0; i < all.Count(); ++i)
			arc("#Sentence").BracketedConstructions.push_back(all[i]);
	}
	// The sentence, as if it were these constructions.
	CConstituent& brackets(std::vector<TConstruction> selected, CConstituent& content,
	                       std::u16string_view slot = u"Clause")
	{
		allowAllConstructions();
		CConstituent& made = fill(word("#Sentence"), slot, {&content});
		made.PossibleItems.Clear();
		for (const TConstruction construction : selected)
			made.PossibleItems.Add(construction);
		return made;
	}
	CConstituent& clause(std::string_view subject = "cat")
	{
		return fill(phrase("sleeps", 0, 2), u"Subject", {&word(subject)});
	}
};

TEST_F(BracketChecks, WordsStayBetweenTheirBrackets)
{
	read(u"cat sleeps.");
	const CConstituent& whole = brackets({Statement}, clause());
	EXPECT_TRUE(CheckBracketNesting(context, whole));

	EXPECT_FALSE(CheckBracketNesting(context, brackets({Sharing}, brackets({Statement}, clause()))));
	EXPECT_TRUE(CheckBracketNesting(context, brackets({Sharing}, brackets({Sharing}, clause()))));

	CPreciseConstituentMap<bool> memo;
	EXPECT_TRUE(CanStayOutsideBracketContent(whole, whole.GetChild(0), memo));
	++arc("#Sentence").InternalBegin; // the subject now reaches into the bracket
	EXPECT_FALSE(CheckBracketNesting(context, whole));
	EXPECT_TRUE(CheckBracketNesting({.Mode = TCheckMode::Tolerant}, whole));
	memo.clear();
	EXPECT_FALSE(CanStayOutsideBracketContent(whole, whole.GetChild(0), memo));
}

TEST_F(BracketChecks, ConstructionsThatDontAdmitTheContentAreNoted)
{
	read(u"cat sleeps.");
	CBracketCheckContext found;
	EXPECT_TRUE(CheckBracketedConstructions(found, brackets({Statement, TwoWords}, clause())));
	EXPECT_FALSE(CheckBracketedConstructions(found, brackets({Nesting}, clause())));
	EXPECT_TRUE(CheckBracketedConstructions(found, brackets({Nesting}, clause(), u"Fragment")));
	EXPECT_TRUE(found.AdmittedConstructions.empty());

	CConstituent& inner = brackets({Statement, TwoWords}, clause());
	EXPECT_TRUE(CheckBracketedConstructions(found, brackets({Nesting}, inner)));
	ASSERT_EQ(found.AdmittedConstructions.size(), 1);
	EXPECT_EQ(found.AdmittedConstructions[&inner], CConstructionSet::Of(TwoWords));
}

TEST_F(BracketChecks, PatternsReadTheWordsOfTheTree)
{
	read(u"old cat sleeps.");
	CConstituent& two = fill(phrase("sleeps", 1, 3), u"Subject", {&word("cat")});
	CConstituent& three =
		fill(phrase("sleeps", 0, 3), u"Subject", {&fill(phrase("cat", 0, 2), u"Attribute", {&word("old")})});
	EXPECT_TRUE(CheckBracketPatterns(brackets({TwoWords}, two)));
	EXPECT_FALSE(CheckBracketPatterns(brackets({TwoWords}, word("sleeps"))));
	EXPECT_FALSE(CheckBracketPatterns(brackets({TwoWords}, three)));
	EXPECT_TRUE(CheckBracketPatterns(brackets({TwoWords, Title}, three)));
	EXPECT_TRUE(CheckBracketPatterns(brackets({Nesting}, brackets({TwoWords}, two))));
	EXPECT_FALSE(CheckBracketPatterns(brackets({Nesting}, brackets({TwoWords, Title}, three))));
}

TEST_F(BracketChecks, OnlyTheFirstWordHasTheCapitalOfItsBrackets)
{
	read(u"Cat sleeps.");
	CConstituent &verb = clause("Cat"), &subject = verb.GetChild(0), &other = word("Cat");
	verb.Children[0].Head().Next = new CPreciseFillerLink(other);
	CConstituent* const roots[] = {&brackets({Title}, verb)};
	const CTextCapitalizations first = {TC_FirstCap}, none = {TC_Normal};

	CParentCapitalizations ofTree, ofFamily;
	CalculateTreeCapitalizations(context, *roots[0], ofTree);
	CalculateParentCapitalizations(context, roots, ofFamily);
	EXPECT_FALSE(ofTree.contains(&other));
	EXPECT_EQ(ofFamily[&other], first);
	for (CParentCapitalizations* const found : {&ofTree, &ofFamily})
		EXPECT_EQ((std::array{(*found)[roots[0]], (*found)[&verb], (*found)[&subject]}),
		          (std::array{none, none, first}));

	// Where the place doesn't explain it, the capital is the word's own.
	arc("Cat").CaseTypes = {Morphology::WCT_Proper};
	CGrammarValueSet value = subject.GrammarValue;
	ASSERT_TRUE(value.SelectGrammeme(
		CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), &CMainHeader::CapitalizationCategory)));
	EXPECT_TRUE(subject.IsGrammarValueAdmissible(first, value));
	EXPECT_FALSE(subject.IsGrammarValueAdmissible(none, value));

	subject.ParentCapitalization = first;
	EXPECT_FALSE(FindCapitalizedInternalWord(brackets({Statement}, subject)));
	subject.ParentCapitalization = none;
	EXPECT_TRUE(FindCapitalizedInternalWord(brackets({Statement}, subject)));
	EXPECT_FALSE(FindCapitalizedInternalWord(brackets({Statement}, verb))) << "the verb is written small";
}

} // namespace
