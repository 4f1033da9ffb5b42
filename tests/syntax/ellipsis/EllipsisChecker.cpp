/*
 * Links gaps in precise trees to the clauses that they repeat, and checks what gaps cost and which
 * of them a whole graph keeps. The rough graph comes from a text, but restored words are built by
 * hand: a test adjusts the item descriptions, calls read(), assembles clauses under one root and
 * calls check(), which fills hypotheses and links for that root. checkStructure() takes links that
 * are already chosen and only confirms or rejects them. Positions count words from 0.
 */
#include "syntax/ellipsis/EllipsisChecker.h"

#include "../precise/HandMadeTrees.h"
#include "support/Qualities.h"
#include "syntax/control/GraphEllipsisChecker.h"
#include "syntax/ellipsis/EllipsisLinksBuilder.h"
#include "syntax/ellipsis/EllipsisNeighboursCalculator.h"
#include "syntax/ellipsis/EllipsisTemplateQuality.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

// The words of a text stand for themselves, whatever they are called; the trees and the restored words are made here.
class CEllipsisTest : public CHandMadeTreeTest {
protected:
	using CItemDescription = DictionaryWriter::CEllipsisItemDescription;
	using CTexts = std::multiset<std::string>;
	using enum CItemDescription::TConjunct;

	const DictionaryWriter::CLexemeDescription& run = grammar.AddWord(u"run", u"Verb", grammar.Process);
	const DictionaryWriter::CLexemeDescription& dog = grammar.AddWord(u"dog", u"Noun", grammar.Being);
	CConjunctionLinkModel conjunction;
	// "The dog runs, and the cat."
	CItemDescription whole = {.Name = u"Whole", .Condition = u"Verb"};
	// Centre counts the members before the core, so the one noun stands in front of the lost verb.
	// Lexeme points to run, which therefore has to be declared earlier.
	CItemDescription gapped = {.Partner = u"Whole",
	                           .NeedsSameLexeme = true,
	                           .NeedsSameSlot = true,
	                           .Lexeme = &run,
	                           .Members = {{.Condition = u"Noun", .SurfaceSlots = {u"Subject"}}},
	                           .Centre = 1};

	// The items go into the dictionary of the sentence here, so changes to whole or gapped have to
	// come before. The option keeps the analysis from restoring words of its own beside those made
	// by hand.
	void read(std::u16string_view text, std::vector<CItemDescription> items)
	{
		grammar.IsDraft = true; // restored words are made by hand, so the items need not name them
		grammar.EllipsisTemplates.Add({u"Gapping", std::move(items), q(-1024)});
		sentence.emplace(text, grammar, "[RoughAnalysis]\nDisableEllipsisProcessing=1");
	}
	void TearDown() override
	{
		hypotheses.reset();
		links.reset();
	}

	CGenericConstituentsGraph& graph() { return sentence->InitialGraph(); }
	const CEllipsisTemplate& ellipsis() { return *sentence->Dictionary().EllipsisTemplates()[0]; }
	const CEllipsisTemplateItem& item(int index) { return *ellipsis().GetItems()[index]; }

	CConstituent& wordAt(int position, int begin, int end)
	{
		const auto found = std::ranges::find_if(graph().Constituents, [&](const CGenericConstituent* one) {
			return one->IsAlive() && one->HasCore() && !one->IsBracketed() && one->CoreBegin == position;
		});
		Verify(found != graph().Constituents.end(), "no such word");
		return over(**found, begin, end);
	}
	CConstituent& wordAt(int position) { return wordAt(position, position, position + 1); }
	static CConstituent& over(const CGenericConstituent& word, int begin, int end)
	{
		// begin and end are the span of the precise node and may reach beyond the core: clause()
		// lets the verb cover its noun, too.
		const CPreciseModel* const model = word.Model->GetOrCreatePreciseModel(word.LexicalClasses, word.GrammarValue);
		Verify(model != nullptr, "no such model");
		return *new CConstituent(word, *model, begin, end, false, TParentSlotLocation::Internal);
	}
	// A noun and a verb.
	CConstituent& clause(int begin) { return fill(wordAt(begin + 1, begin, begin + 2), u"Subject", {&wordAt(begin)}); }
	// A noun, and behind it the verb of the text once more, in any form.
	CConstituent& gappedClause(int begin, const CEllipsisTemplateItem& group)
	{
		// The verb is a copy of the model of "runs", so the text must contain that form. Its core
		// lies at begin + 1, where its node already ends, so it covers no word of its own: for
		// begin 2 the node spans 2 to 3 and the core is at 3.
		CGenericModel& model = *rough("runs").Model->CopyToGraph(graph());
		model.EllipsisItems = {&group};
		// The number is the count at this moment, so the constituent has to be pushed into the
		// graph before the next one is made.
		auto& restored = *new CGenericConstituent(model, graph(), graph().ConstituentCount(), begin + 1);
		restored.LexicalClasses = model.ActiveClasses;
		restored.EllipsisTemplates.emplace_back().Item = &group;
		CConstituent& made = over(restored, begin, begin + 1);
		model.Arcs.clear();
		graph().Constituents.push_back(&restored);
		return fill(made, u"Subject", {&wordAt(begin)});
	}
	CConstituent& sentenceOf(std::vector<CConstituent*> clauses)
	{
		// The root ends where the last clause does, so the clauses have to be given in the order
		// of the text.
		CConstituent& root = phrase("#Sentence", 0, clauses.back()->End);
		for (CConstituent* const one : clauses)
			fill(root, u"Clause", {one});
		return root;
	}

	std::optional<CElliptedConstituentHypotheses> hypotheses;
	std::optional<CPreciseNonTreeLinks> links;
	// Each call replaces both results, so links taken from an earlier call must not be used after
	// it.
	bool check(CConstituent& root) { return CEllipsisChecker().Check(root, hypotheses.emplace(), links.emplace()); }
	bool checkStructure(CConstituent& root, CPreciseNonTreeLinks chosen)
	{
		CSyntacticStructure structure(root);
		structure.NonTreeLinks = std::move(chosen);
		return CEllipsisChecker().CheckStructure(structure, std::array{&ellipsis()});
	}

	// The positions of the cores, "proform>controller", and of the links that it needs.
	static std::string endsOf(const CBaseNonTreeLink& link)
	{
		// An end that is not overt is written "new"; an underscore marks a gap, so "_3>1" is a gap
		// at 3 that repeats the word at 1.
		const auto name = [](const CConstituent* end) {
			return !end->IsOvert() ? "new" : (end->IsCoreless() ? "_" : "") + std::to_string(end->CoreBegin);
		};
		return name(link.Proform) + ">" + name(link.AsPrecise()->Controller);
	}
	CTexts linkTexts() const
	{
		CTexts texts;
		for (const CPreciseNonTreeLink* const link : *links) {
			std::string text = endsOf(*link) + (link->BaseLink != nullptr ? " on " + endsOf(*link->BaseLink) : "");
			for (const CBaseNonTreeLink* const needed : link->AdditionalDependencies)
				text += " with " + endsOf(*needed);
			texts.insert(text);
		}
		return texts;
	}
};

TEST_F(CEllipsisTest, AGappedClauseIsLinkedToTheClauseThatItRepeats)
{
	read(u"dog runs cat.", {whole, gapped});
	CConstituent& gap = gappedClause(2, item(1));
	CConstituent& root = sentenceOf({&clause(0), &gap});
	EXPECT_EQ(CalculateConstituentEllipsisQuality(gap), q(-1024));
	gap.ProperQuality.Set(TProperComponent::Ellipsis, q(-1000));

	ASSERT_TRUE(check(root));
	ASSERT_EQ(linkTexts(), CTexts{"_3>1"});
	const CPreciseNonTreeLink& link = *links->front();
	EXPECT_TRUE(link.IsOfType(TNonTreeLinkType::Elliptic));
	EXPECT_EQ(link.ProformParent, &root);
	EXPECT_EQ(link.Quality.Total(), q(-24 + 205)); // what the clause has not paid yet, and an obligatory item
	ASSERT_EQ(hypotheses->size(), 1u);
	EXPECT_EQ(hypotheses->front().Constituent, &gap);
	EXPECT_EQ(hypotheses->front().Item, &item(1));

	EXPECT_TRUE(checkStructure(root, *links));
	EXPECT_FALSE(checkStructure(root, {}));
	CSyntacticStructure structure(root);
	EXPECT_FALSE(CEllipsisChecker().CheckStructure(structure, {}));
}

TEST_F(CEllipsisTest, ATreeFailsWhenItsGapRepeatsNothing)
{
	read(u"dog sleeps cat dog runs.", {whole, gapped});
	// clause(0) has the verb sleeps, and clause(3) has the right verb but stands behind the gap,
	// so neither can be its partner.
	EXPECT_FALSE(check(sentenceOf({&clause(0), &gappedClause(2, item(1)), &clause(3)}))) << "another verb";
	EXPECT_TRUE(links->empty());
	EXPECT_FALSE(check(sentenceOf({&gappedClause(2, item(1)), &clause(3)}))) << "the wrong order";
	EXPECT_TRUE(check(sentenceOf({&clause(0), &clause(3)}))) << "no gap";
}

TEST_F(CEllipsisTest, LinksOfOneMatchNeedEachOther)
{
	// Both sides now ask for a conjunct beside them, so the check fails until ConjunctionWithNext
	// is filled below.
	whole.NextConjunct = gapped.PreviousConjunct = Needed;
	gapped.NeedsSameLexeme = false;
	whole.Members = {{.Name = u"Subject"}};
	whole.Centre = 1;
	gapped.Members[0].Partner = u"Subject";
	read(u"dog runs cat cat cat cat.", {whole, gapped});
	// Both groups have lost their verbs. Each pair of clauses is a coordination of its own.
	CConstituent& root = sentenceOf(
		{&gappedClause(2, item(0)), &gappedClause(3, item(1)), &gappedClause(4, item(0)), &gappedClause(5, item(1))});
	for (CPreciseChildSlot& clause : root.Children) { // the grammar has no conjunctions
		CGrammarValueSet& value = clause.Child().GrammarValue;
		value = CGrammarValueSet::Create(value.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
	}
	EXPECT_FALSE(check(root));
	// Joins children 0 and 1, then 2 and 3; nothing joins 1 and 2, which keeps the pairs apart.
	for (const int pair : {0, 2})
		root.Children[pair].ConjunctionWithNext.push_back(&conjunction);

	ASSERT_TRUE(check(root));
	// The gaps have their cores at 3 to 6. In the first pair the lost verb at 4 repeats the one at
	// 3, and the subject at 3 repeats the one at 2; the subject link is based on the verb link,
	// and each names the other as needed.
	EXPECT_EQ(linkTexts(), (CTexts{"_4>_3 with 3>2 with 3>2", "3>2 on _4>_3 with _4>_3", //
	                               "_6>_5 with 5>4 with 5>4", "5>4 on _6>_5 with _6>_5"}));
	EXPECT_EQ(hypotheses->size(), 4u);
	for (const CPreciseNonTreeLink* const link : *links) {
		if (!link->Proform->IsCoreless()) { // half the template, cores that touch
			EXPECT_EQ(link->Quality.Total(), q(-512 - 51 + 205));
		}
	}
	EXPECT_TRUE(checkStructure(root, *links));
}

TEST_F(CEllipsisTest, AnElliptedMemberIsRestored)
{
	// In "the cat, and old" the second noun is left out, and with it its article.
	const CItemDescription article = {
		.Partner = u"Whole", .Condition = u"Article", .SurfaceSlots = {u"Determiner"}, .IsEllipted = true};
	// Item 0 is the article, item 1 the noun and item 2 the group whose own noun is lost; its two
	// members, the omitted article and the attribute, come before the centre.
	read(u"the cat old dog.", {{.Name = u"Whole", .Condition = u"Article"},
	                           {.Condition = u"Noun"},
	                           {.Members = {article, {.SurfaceSlots = {u"Attribute"}}}, .Centre = 2}});
	const CEllipsisTemplateItem* const member = item(2).GetMembers()[0];
	graph().CreateEllipsisModels(rough("the").Model->Lexemes, graph().UniversalGrammarValue, {&member, 1},
	                             graph().ExtraModels);
	ASSERT_FALSE(graph().ExtraModels.empty());

	// The lost noun has its core at 3, behind old, and its node covers only that word.
	CGenericModel& model = *rough("dog").Model->CopyToGraph(graph());
	model.EllipsisItems = {&item(2)};
	CGenericConstituent noun(model, graph(), graph().ConstituentCount(), 3);
	noun.EllipsisTemplates.emplace_back().Item = &item(2);
	CConstituent& gap = fill(over(noun, 2, 3), u"Attribute", {&wordAt(2)});
	CConstituent& root = phrase("#Sentence", 0, 3);
	for (CConstituent* const fragment : {&wordAt(0), &wordAt(1), &gap})
		fill(root, u"Fragment", {fragment});
	EXPECT_FALSE(check(root)) << "rough analysis has found no slot for it";

	// SlotMap pairs the free Determiner slot with the omitted member; without this entry the same
	// tree was refused above.
	noun.SlotMap.push_back({&slot(gap, u"Determiner"), member});
	ASSERT_TRUE(check(root));
	ASSERT_EQ(linkTexts(), CTexts{"new>0"});
	ASSERT_EQ(hypotheses->size(), 2u);
	CConstituent& restored = *hypotheses->back().Constituent;
	EXPECT_EQ(hypotheses->back().Item, member);
	EXPECT_EQ(links->front()->Proform, &restored);
	EXPECT_EQ(links->front()->Quality.Total(), q(-1024 + 205));

	CGraphEllipsisChecker graphChecker;
	graphChecker.Check(std::array{&root});
	ASSERT_EQ(graphChecker.Attachments.size(), 1);
	EXPECT_EQ(graphChecker.Attachments.Find(&gap)->ParentSlot, &slot(gap, u"Determiner"));

	EXPECT_FALSE(checkStructure(root, {})) << "it is not in the tree";
	// check() has only proposed the article, so the test hangs it in the slot itself; the
	// structure needs both the node in the tree and its link.
	fill(gap, u"Determiner", {&restored});
	EXPECT_FALSE(checkStructure(root, {})) << "it has no link";
	EXPECT_TRUE(checkStructure(root, *links));
}

TEST_F(CEllipsisTest, AGraphKeepsTheGapsThatAgreeWithSomePartner)
{
	gapped.AgreementRule = grammar.AgreementRules.Add(u"Repeated", {{{.Categories = {u"Number"}}}});
	read(u"dog runs cat dogs run dog cat.", {whole, gapped});
	CConstituent& agreeing = gappedClause(2, item(1));
	CConstituent& alone = gappedClause(6, item(1));
	// agreeing hangs in two trees at once, so the roots form a graph. It directly follows a whole
	// clause and is kept, while alone follows only another gap in its one tree and is dropped.
	CConstituent& root = sentenceOf({&clause(0), &agreeing, &alone});
	CConstituent& otherRoot = sentenceOf({&clause(0), &agreeing});
	CGraphEllipsisChecker().Check(std::array{&root, &otherRoot});
	EXPECT_TRUE(agreeing.IsUsable());
	EXPECT_FALSE(alone.IsUsable());

	CConstituent& singular = gappedClause(5, item(1));
	CConstituent& plural = clause(3);
	// The partner is forced to Plural while the gap belongs to a singular noun, so the rule on
	// Number leaves the gap without a partner.
	ASSERT_TRUE(plural.GrammarValue.SelectGrammeme(sentence->Dictionary().FindGrammemeByName(u"Plural")));
	CGraphEllipsisChecker().Check(std::array{&sentenceOf({&plural, &singular})});
	EXPECT_FALSE(singular.IsUsable());
}

TEST_F(CEllipsisTest, AGapPaysForThePreferredMembersAndThePunctuatorThatItLacks)
{
	gapped.Members[0].IsPreferred = true;
	gapped.Members.push_back({.IsObligatory = false, .IsPreferred = true});
	gapped.Punctuators = 1;
	read(u"dog runs cat old.", {whole, gapped});
	CConstituent& gap = gappedClause(2, item(1));
	// The template costs 1024, the missing second member 1024 and the missing punctuator 1024; the
	// noun is there and costs nothing. The hypothesis below leaves out the cost of the template
	// and has -2048.
	EXPECT_EQ(CalculateConstituentEllipsisQuality(gap), q(-3 * 1024));
	ASSERT_TRUE(check(sentenceOf({&clause(0), &gap})));
	EXPECT_EQ(hypotheses->front().Quality, q(-2 * 1024));

	CConstituent& ofAdjective = gappedClause(3, item(1));
	// The member has to be a noun, and an adjective in its place fails the item outright instead
	// of costing something.
	EXPECT_EQ(CalculateConstituentEllipsisQuality(ofAdjective), FailureQuality);

	// Rough analysis knows only whether a side has one.
	CGenericConstituent& restored = graph().GetConstituent(gap.GenericConstituent->Id);
	restored.ExtraCandidates.Add(rough("cat").Id);
	CEllipsisMatch match = restored.EllipsisTemplates[0];
	match.Quality = q(7);
	// The second round must end at the same 7 - 4096 = -4089: an update replaces the charge of the
	// former one and does not add to it.
	for (int time = 0; time < 2; ++time) {
		CEllipsisNeighboursCalculator(graph()).UpdateEllipsisQualities(restored, match);
		EXPECT_EQ(match.PreferredItemQuality, q(-1024));
		EXPECT_EQ(match.Quality, q(7 - 4 * 1024));
	}
}

TEST_F(CEllipsisTest, NeighboursCountAgainstTheBestOfThem)
{
	grammar.Statistics.EllipsisNeighbours.Default = q(-100);
	grammar.Statistics.EllipsisNeighbours.Representatives = {0};
	grammar.Statistics.EllipsisNeighbours.Places = {{0, 0, {{0, q(1)}}}};
	read(u"the old.", {whole, gapped});
	CGenericConstituent& the = graph().GetConstituent(rough("the").Id);
	CGenericConstituent& old = graph().GetConstituent(rough("old").Id);
	the.NGrammsQuality = q(-30);
	old.NGrammsQuality = q(-5);
	const CEllipsisNeighboursCalculator neighbours(graph());
	// At 0, where "the" is the only neighbour, nothing is added to -200; at 1 its -30 counts,
	// giving -230, and the -5 of "old" leaves no trace.
	EXPECT_EQ(neighbours.CalculateQuality(0, item(1)), q(-200));
	EXPECT_EQ(neighbours.CalculateQuality(1, item(1)), q(-200 - 30));
	the.Clear();
	old.Clear();
	EXPECT_EQ(neighbours.CalculateQuality(1, item(1)), q(-200)) << "no neighbour is no reason for a bonus";
}

} // namespace
