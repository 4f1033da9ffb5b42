/*
 * Checks complete syntheses first and then the cache that spares the search repeated work. The
 * cache may reuse results only if everything that could influence them is equal, so most tests
 * build two subtrees from the same sentence, change one and compare. The others cover replaying a
 * result in a new tree, refusing a result that can't be replayed, and forgetting failures when the
 * search turns to emergency solutions.
 */
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "synthesis/hypotheses/HypothesisCache.h"
#include "synthesis/hypotheses/HypothesisTest.h"
#include "synthesis/models/SynthesisModel.h"

class HypothesisSearch : public CHypothesisTest {
protected:
	HypothesisSearch() { grammar.AddWord(u"doze", u"Verb", grammar.Process); }

	void changeClass(CConstituent& node) const
	{
		// The grammar's description of a class and the class in the dictionary are different
		// objects, matched by their number.
		const auto other = std::ranges::find(grammar.Classes.All(), u"doze", &CClass::Name);
		node.SetClass(dictionary().GetClass(other->Number));
	}
};

// Meanings, and how they are said: with a surface slot for each word, and the words in their order. What the grammar
// has no way to say is forced.
TEST_F(HypothesisSearch, EveryNodeGetsItsSlotAndPlace)
{
	// Two qualities may share the Attribute slot, but two agents can't share Subject, so that case
	// is forced. The other forced ones are a verb without a subject and a noun in place of a
	// clause.
	const struct {
		std::string Meaning, Syntax;
		bool IsForced = false;
	} cases[] = {
		{"#Sentence(Content:sleep(Agent:cat(Quality:old)))",
	     "#Sentence(Content/Clause:sleep(<Agent/Subject:cat(<Quality/Attribute:old)))"},
		{"#Sentence(Content:sleep(Agent:cat(Quality:old, Quality:old2)))",
	     "#Sentence(Content/Clause:sleep(<Agent/Subject:cat(<Quality/Attribute:old, <Quality/Attribute:old2)))"},
		{"#Sentence(Content:sleep)", "#Sentence(Content/Clause:sleep)", true},
		{"#Sentence(Content:cat)", "#Sentence(Content/Clause:cat)", true},
		{"#Sentence(Content:sleep(Agent:cat, Agent:cat2))",
	     "#Sentence(Content/Clause:sleep(<Agent/Subject:cat, <Agent/Subject:cat2))", true},
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(c.Meaning);
		make(c.Meaning);
		ASSERT_TRUE(synthesizer->Synthesize());
		EXPECT_EQ(tree->Text(*synthesizer->GetStructure()->Root), c.Syntax);
		EXPECT_EQ(synthesizer->HasFailed(), c.IsForced);
	}
}

// What was found for the subject of a singular verb is of no use below a plural one.
TEST_F(HypothesisSearch, OnlyParentsThatAgreeAlikeShareTheirDependents)
{
	CConstituentHypothesis& sleep = make("sleep(Agent:cat)");
	const auto makeSubject = [&](std::u16string_view number) -> const CConstituentHypothesis& {
		// Each subject gets a parent and a tree of its own, so equality has to come from the
		// content and not from shared nodes.
		CConstituentHypothesis& parent = *sleep.CloneIntoNewStructure(nullptr);
		parent.Constituent->GrammarValue =
			CGrammarValueSet::CreateUniversal(dictionary(), CGrammarValueSet::TValues::Defaults);
		EXPECT_TRUE(parent.Constituent->GrammarValue.SelectGrammeme(dictionary().FindGrammemeByName(number)));
		CConstituentHypothesis& subject = of(parent.Constituent->GetChild(0), &parent);
		subject.SurfaceSlotRef = &instanceOf("Subject");
		subject.SurfaceSlot = subject.SurfaceSlotRef->GetSlotNumber();
		return subject;
	};
	const CConstituentHypothesis& ofOne = makeSubject(u"Singular");
	EXPECT_TRUE(CHypothesisCache::AreHypothesesEqual(ofOne, makeSubject(u"Singular")));
	EXPECT_FALSE(CHypothesisCache::AreHypothesesEqual(ofOne, makeSubject(u"Plural")));
}

// Whatever is different in the subtree or around it may lead to other results.
TEST_F(HypothesisSearch, OnlyEqualSubtreesShareTheirResults)
{
	grammar.Semantemes.AddCategory(u"Life", {{u"Alive"}, {u"Dead"}});
	const auto meanDead = [this](CConstituent& node) {
		node.SemanticValue = CSemanticValue::CreateUndefined(dictionary());
		node.SemanticValue.SetSemanteme(grammar.Semantemes.Semanteme(u"Dead"));
	};
	// Each change is made to one of two fresh copies, and IsEqual tells whether the cache may
	// still treat them alike. The first entry changes nothing: without it, a comparison that
	// always fails would pass most of the others. The class of the parent is of no account here,
	// but becomes so further down, once a link or a lexical function depends on it.
	const struct {
		const char* What;
		std::function<void(CConstituentHypothesis&)> Change;
		bool IsEqual = false;
	} cases[] = {
		{"nothing", [](CConstituentHypothesis&) {}, true},
		{"meaning", [&](CConstituentHypothesis& cat) { meanDead(*cat.Constituent); }},
		{"meaning of a dependent", [&](CConstituentHypothesis& cat) { meanDead(cat.Constituent->GetChild(0)); }},
		{"property", [](CConstituentHypothesis& cat) { cat.Constituent->NamedProperties.push_back(u"Property"); }},
		{"emergency", [](CConstituentHypothesis& cat) { cat.IsEmergency = true; }},
		{"translation", [](CConstituentHypothesis& cat) { cat.Translations.push_back(nullptr); }},
		{"tried translation", [](CConstituentHypothesis& cat) { cat.TranslationHypotheses.push_back(nullptr); }},
		{"translation of a dependent",
	     [](CConstituentHypothesis& cat) { cat.Constituent->GetChild(0).Translations.push_back(nullptr); }},
		{"paradigm of the parent",
	     [this](CConstituentHypothesis& cat) {
			 CConstituent& parent = *cat.Constituent->Parent;
			 CArray<CSynthesisModel*> models;
			 // The model is made for the class that the parent already has, so its class stays the
			 // same while it gets a paradigm.
			 synthesizer->GetModelsForClass(*parent.Class, nullptr, models);
			 parent.SetModel(new CSynthesisModel(*models.front()));
		 }},
		{"class of the parent", [this](CConstituentHypothesis& cat) { changeClass(*cat.Constituent->Parent); }, true},
		{"other controller",
	     [](CConstituentHypothesis& cat) { cat.Structure->NonTreeLinks[0].Controller = cat.Constituent->Parent; }},
		{"new link",
	     [](CConstituentHypothesis& cat) {
			 cat.Structure->NonTreeLinks.push_back(
				 {.Proform = &cat.Constituent->GetChild(0), .Controller = cat.Constituent});
		 }},
		{"link elsewhere",
	     [](CConstituentHypothesis& cat) {
			 // Both ends of this link lie outside the subtree, so it can't affect the results
			 // within.
			 CConstituent& sleep = *cat.Constituent->Parent;
			 cat.Structure->NonTreeLinks.push_back({.Proform = &sleep, .Controller = &sleep});
		 },
	     true},
	};
	const CConstituentHypothesis* sleep = &make("sleep(Agent:cat(Quality:old)) | old->cat");
	// `sleep` is captured by reference: assigning another sentence to it below changes what this
	// makes.
	const auto makeSubject = [&]() -> CConstituentHypothesis& {
		CConstituentHypothesis& parent = *sleep->CloneIntoNewStructure(nullptr);
		return *new CConstituentHypothesis(parent.Constituent->GetChild(0), *parent.Structure, &parent, *synthesizer);
	};
	for (const auto& c : cases) {
		CConstituentHypothesis& changed = makeSubject();
		c.Change(changed);
		// Compared both ways round, since the answer must not depend on which of the two was
		// stored.
		EXPECT_EQ(CHypothesisCache::AreHypothesesEqual(makeSubject(), changed), c.IsEqual) << c.What;
		EXPECT_EQ(CHypothesisCache::AreHypothesesEqual(changed, makeSubject()), c.IsEqual) << c.What;
	}
	// Here the proform is outside and its controller inside the subtree. Even two untouched copies
	// are then unequal, because the choice made within has effects beyond it.
	sleep = &make("sleep(Agent:cat(Quality:old), Agent:cat2) | cat2->old");
	EXPECT_FALSE(CHypothesisCache::AreHypothesesEqual(makeSubject(), makeSubject())) << "another word takes its class";
	// Now the controller is the parent and the proform inside. Untouched copies are equal, but the
	// parent's class, which made no difference in the table above, does so now.
	sleep = &make("sleep(Agent:cat(Quality:old)) | old->sleep");
	CConstituentHypothesis& changed = makeSubject();
	EXPECT_TRUE(CHypothesisCache::AreHypothesesEqual(makeSubject(), changed));
	changeClass(*changed.Constituent->Parent);
	EXPECT_FALSE(CHypothesisCache::AreHypothesesEqual(makeSubject(), changed)) << "it takes the class of another word";
}

// Which words sleep deeply is for its class to say.
TEST_F(HypothesisSearch, ClassOfTheParentCountsWhereItChoosesItsWords)
{
	CClass& sleep = *std::ranges::find(grammar.Classes.All(), u"sleep", &CClass::Name);
	// With these arguments the class of the verb matters to its Agent, although no link leads
	// there.
	sleep.LexicalFunctionArguments = {{grammar.SemanticSlots.Slot(u"Agent"), UndefinedSemanticSlot, {&grammar.Being}}};
	const CConstituentHypothesis& sentence = make("sleep(Agent:cat)");
	const auto makeSubject = [&]() -> CConstituentHypothesis& {
		const CConstituentHypothesis& parent = *sentence.CloneIntoNewStructure(nullptr);
		return of(parent.Constituent->GetChild(0), &parent);
	};
	CConstituentHypothesis& changed = makeSubject();
	EXPECT_TRUE(CHypothesisCache::AreHypothesesEqual(makeSubject(), changed));
	changeClass(*changed.Constituent->Parent);
	EXPECT_FALSE(CHypothesisCache::AreHypothesesEqual(makeSubject(), changed));
}

TEST_F(HypothesisSearch, ResultsAreRepeatedWithTheRulesOfTheirLinks)
{
	grammar.IsDraft = true;
	grammar.Reference.CanBeReferentiallyControlled = true;
	grammar.ReferentialRules.Add(u"Pronoun", {{.Name = u"Any", .ProformClasses = {&grammar.Reference}, .Links = {{}}}});
	grammar.ConjunctionRules.Add({.Name = u"And"});
	const CConstituentHypothesis& sentence = make("sleep(Agent:cat(Quality:old), Agent:cat2) | old->cat; cat+cat2");
	sentence.Structure->ConjunctionLinks[0].Model = new CConjunctionLinkModel;
	CConstituentHypothesis& result = *sentence.CloneIntoNewStructure(nullptr);
	// The dictionary has its own objects for the rules. This takes the first link of the first
	// one, which is the only rule added above.
	const CNonTreeLinkModel* const rule =
		new CAnaphoricModel(CNonTreeLinkModel::TOrigin::Synthesis, {}, CAnaphoricModel::TProform::InText,
	                        *(*dictionary().ReferentialControlRules()[0])[0]);
	result.Structure->NonTreeLinks[0].Model = rule;
	result.Structure->ConjunctionLinks[0].Model = new CConjunctionLinkModel(CMainHeader::FindObject<CConjunctionRule>(
		&dictionary().Header(), &CMainHeader::ConjunctionRules, grammar.ConjunctionRules.Rule(u"And")));
	// The third clone stands for a later place with an equal subtree: it gets the result that was
	// found for `sentence`, and its links must refer to the very same rules and models.
	const CSemanticStructure& repeated =
		*CHypothesisCache::ReplayCachedResult(*sentence.CloneIntoNewStructure(nullptr), sentence, result)->Structure;
	EXPECT_EQ(repeated.NonTreeLinks[0].Model, rule);
	EXPECT_EQ(repeated.ConjunctionLinks[0].Model, result.Structure->ConjunctionLinks[0].Model);

	CConstituentHypothesis* const results[] = {&result};
	EXPECT_TRUE(CHypothesisCache::AreResultsCacheable(sentence, results));
	// The controller is now a node of the original sentence, not of the result's own tree. A
	// replay could not find its counterpart in another tree, so such a result must not be stored.
	result.Structure->NonTreeLinks[0].Controller = sentence.Constituent;
	EXPECT_FALSE(CHypothesisCache::AreResultsCacheable(sentence, results)) << "the link leads out of the tree";
}

// In an emergency a class that has failed stays out as long as another one can be said in its place.
TEST_F(HypothesisSearch, FailuresAreForgottenFirstWhereNothingElseIsLeft)
{
	const CConstituentHypothesis& sentence = make("sleep(Agent:cat)");
	const CConstituentHypothesis& cat = of((*tree)["cat"], &sentence);
	CConstituentHypothesis& other = of((*tree)["cat"], &sentence);
	// The same node with another class is an entry of its own, so one can fail while the other
	// succeeds.
	other.SetClass(*tree->Root->Class);
	CHypothesisCache cache;
	// An empty list is stored as a failure. Find gives null only for what is not in the cache, so
	// a known failure and an unknown hypothesis can be told apart.
	cache.Add(sentence, {});
	cache.Add(other, {});
	CConstituentHypothesis* const results[] = {cat.CloneIntoNewStructure(cat.Parent)};
	cache.Add(cat, results);

	// The root has nothing but its failure, so this is forgotten and can be tried again. The
	// failure of `other` stays, because its node has a result with the class "cat".
	cache.ForgetFailures(CHypothesisCache::TFailures::OfNodesWithoutResult);
	EXPECT_EQ(cache.Find(sentence), nullptr);
	EXPECT_NE(cache.Find(other), nullptr);
	// Now the remaining failure goes too, but results that were found are kept.
	cache.ForgetFailures(CHypothesisCache::TFailures::All);
	EXPECT_EQ(cache.Find(other), nullptr);
	EXPECT_NE(cache.Find(cat), nullptr);
}
