/*
 * Checks how neighbouring children of a hand-made constituent are tied by conjunction rules, from
 * finding the rules to grouping and rating the children. Helpers put precise constituents over the
 * rough graph of a freshly emplaced sentence, one child slot per subject, and a pair is named by
 * the index of its left child. Tests then set link models on pairs by hand or collect them from
 * the tree, and compare groups, qualities and rule names as short strings.
 */
#include "HandMadeTrees.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "support/LogText.h"

namespace {

// Subjects of one verb, over the rough graph of an English sentence.
class PreciseConjunctions : public CHandMadeTreeTest {
protected:
	using enum CConstituent::TConjunctValues;

	struct CSubject {
		std::string_view Name;
		int Begin;
		int End;
	};

	CConstituent& over(const CSubject& place)
	{
		const CGenericConstituent& word = *CTestSentence::Find(sentence->RoughGraph(), place.Name).at(0);
		return *new CConstituent(word, *word.Model->GetOrCreatePreciseModel(word.LexicalClasses, word.GrammarValue),
		                         place.Begin, place.End, false, TParentSlotLocation::Left);
	}
	CConstituent& clause(std::vector<CSubject> subjects)
	{
		// The verb stands right after its last subject, hence the extra position: subjects from 0
		// to 5 give a clause from 0 to 6. The list must not be empty.
		CConstituent& verb = over({"came", subjects.front().Begin, subjects.back().End + 1});
		for (const CSubject& subject : subjects)
			fill(verb, u"Subject", {&over(subject)});
		return verb;
	}
	CConstituent& series()
	{
		sentence.emplace(u"cats, dogs, boys and girls came.");
		// "girls" begins at 3 because its extent takes in the "and" before it.
		return clause({{"cats", 0, 1}, {"dogs", 1, 2}, {"boys", 2, 3}, {"girls", 3, 5}});
	}

	CConjunctionLinkModel* conjunction(std::u16string_view name, int quality = 0)
	{
		const auto& rules = sentence->Dictionary().ConjunctionRules();
		int number = 0;
		// The name must belong to a rule of the dictionary, since nothing else ends the search.
		while (GetDebugInfoOf(rules[number]).Name() != name)
			++number;
		auto* const made = new CConjunctionLinkModel(rules[number]);
		made->Quality.Rule = CQuality(quality);
		return made;
	}
	static CConjunctionLinkModels listOf(std::vector<CConjunctionLinkModel*> models)
	{
		CConjunctionLinkModels list;
		for (CConjunctionLinkModel* const model : models)
			list.push_back(model);
		return list;
	}
	// The rules for a pair, when all children are one chain, with the qualities of rule, punctuation and distance.
	static std::string found(const CConstituent& parent, int pair)
	{
		std::vector<CGrammarValueSet> values;
		for (const CPreciseChildSlot& slot : parent.Children) {
			const CConstituent& child = slot.Child();
			// A child's grammar value depends on where it stands, so it is taken for its extent
			// within the whole chain, from the first child's beginning to the last one's end.
			values.push_back(child.GenericConstituent->GetGrammarValueForExtent(
				child.Begin, child.End, parent.GetChild(0).Begin, parent.Children.back().Child().End));
		}
		CConjunctionLinkModels models;
		parent.CollectConjunctionLinkModels(pair, 0, values, models);
		std::string text;
		for (const CConjunctionLinkModel* const model : models) {
			text += Utf8Str(GetDebugInfoOf(model->Rule).Name());
			for (const CQuality part : {model->Quality.Rule, model->Quality.Punctuation, model->Quality.Distance})
				text += " " + std::to_string(part.Units());
			text += ";";
		}
		return text;
	}
	static std::string groupsOf(const CConstituent& parent)
	{
		std::string groups;
		// One digit for each child: the index of the first child in its group. "0022" means two
		// separate pairs.
		for (const CPreciseChildSlot& slot : parent.Children)
			groups += std::to_string(slot.ConjunctionGroup);
		return groups;
	}
};

TEST_F(PreciseConjunctions, JoinAndPartGroupsAndEarnABonusFromTheThirdOn)
{
	CConstituent& verb = series();
	const auto quality = [&] {
		verb.UpdateConjunctionQuality();
		return verb.ProperQuality.Total().Units();
	};
	// Of several models for one pair the best one counts: -10 here, not -50 and not the sum.
	verb.SetConjunctionWithNext(2, listOf({conjunction(u"Or", -50), conjunction(u"And", -10)}));
	verb.SetSingleConjunctionWithNext(0, conjunction(u"Series"));
	EXPECT_EQ(groupsOf(verb), "0022");
	EXPECT_EQ(quality(), -10);

	verb.SetSingleConjunctionWithNext(1, conjunction(u"Series"));
	EXPECT_EQ(groupsOf(verb), "0000");
	// Two pairs earned nothing above, but one group of four earns 250716 / 1024, cut to 244, which
	// makes 234 in all.
	EXPECT_EQ(quality(), -10 + 2458 * 102 / 1024);

	verb.AreSlotVariantsPrepared = true;
	// A model without a rule means no conjunction, so it cuts "cats" off. The remaining group of
	// three still earns 102. The flag is set beforehand to show that new links make prepared slot
	// variants stale.
	verb.SetSingleConjunctionWithNext(0, new CConjunctionLinkModel());
	EXPECT_EQ(groupsOf(verb), "0111");
	EXPECT_EQ(quality(), -10 + 102);
	EXPECT_FALSE(verb.AreSlotVariantsPrepared);

	// The last child has no next one to join, and a list may not mix "no conjunction" with a real
	// rule.
	EXPECT_THROW(verb.SetSingleConjunctionWithNext(3, conjunction(u"And")), CInternalException);
	EXPECT_THROW(verb.SetConjunctionWithNext(0, listOf({new CConjunctionLinkModel(), conjunction(u"And")})),
	             CInternalException);
}

TEST_F(PreciseConjunctions, ARebuiltConstituentTakesThoseThatFitItsOwnPair)
{
	CConstituent& source = series();
	CConjunctionLinkModel *const simple = conjunction(u"And"), *const reachingBack = conjunction(u"And");
	// Position 1 lies before the shorter clause, which begins at 2, so this model can't be taken
	// over although its rule fits.
	reachingBack->LeftBracketPos = 1;
	source.SetSingleConjunctionWithNext(0, conjunction(u"Series"));
	source.SetConjunctionWithNext(2, listOf({conjunction(u"Series"), reachingBack, simple}));

	// Its pair 0 is the same "boys" and "girls" as pair 2 of the source, so models have to be
	// matched by the children and not by the index.
	CConstituent& shorter = clause({{"boys", 2, 3}, {"girls", 3, 5}});
	const CGrammarValueSet before = shorter.GetChild(1).GrammarValue;
	const CUnicodeString path = TempFile::New(u"log", u".bin");
	sentence->Context.DebugLog.SetFileName(path);
	EXPECT_TRUE(shorter.FilterConjunctionModels(source, Narrowed, TCheckFailures::Logged));
	shorter.LogFailure(TCheckFailures::Logged, u"Refused", 0);
	// The log has to be closed before it is read, and read before its file is deleted.
	sentence->Context.DebugLog.Close();
	const CLogElement log = CXmlLogReader(path).Root();
	TempFile::Delete(path);

	EXPECT_EQ(shorter.Children[0].ConjunctionWithNext, listOf({simple}));
	// Taking "and" narrows the grammar value of the second conjunct, which is why "Or" can't agree
	// with it further down.
	EXPECT_NE(shorter.GetChild(1).GrammarValue, before);
	EXPECT_EQ(log.Find("Filtering conjunction models")->Summary(), "Series failed=Grammar value check failed");
	EXPECT_EQ(log.Find("ConjunctionLinkModel")->Value("Rule"), "And");

	shorter.SetSingleConjunctionWithNext(0, conjunction(u"Or"));
	EXPECT_FALSE(shorter.ApplyConjunctsAgreement(0)) << "the value says \"and\" by now";
}

TEST_F(PreciseConjunctions, AreFoundByWordsAndPunctuators)
{
	const CConstituent& verb = series();
	// The numbers after a name are the qualities of rule, punctuation and distance, in this order.
	EXPECT_EQ(found(verb, 0), "Series -256 0 0;Series without a conjunction -1792 0 0;");
	EXPECT_EQ(found(verb, 2), "And 0 0 -136;");

	// The new sentence replaces the one whose rough graph the first tree points into, so that tree
	// must not be used from here on.
	sentence.emplace(u"boys come, and girls read.");
	CConstituent& whole = over({"#Sentence", 0, 5});
	fill(fill(whole, u"Clause", {&over({"come", 0, 2})}), u"Clause", {&over({"read", 2, 5})});
	// Rough values still allow the second clause to be without its conjunction.
	EXPECT_EQ(found(whole, 0),
	          "And 0 -256 -272;And of clauses -1536 -256 -272;Side by side 0 0 -272;"
	          "What a command leads to 0 0 -272;A statement behind a command 0 0 -272;"
	          "A command behind a statement 2048 0 -272;Another command behind a statement 0 -256 -272;"
	          "Series without a conjunction -1792 0 -272;"
	          "Series without a conjunction of clauses -1792 0 -272;");
}

} // namespace
