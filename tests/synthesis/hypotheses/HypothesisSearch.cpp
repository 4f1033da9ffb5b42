#include "synthesis/hypotheses/HypothesisCache.h"
#include "synthesis/hypotheses/HypothesisTest.h"

using HypothesisSearch = CHypothesisTest;

// Meanings, and how they are said: with a surface slot for each word, and the words in their order. What the grammar
// has no way to say is forced.
TEST_F(HypothesisSearch, EveryNodeGetsItsSlotAndPlace)
{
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
		{"other controller",
	     [](CConstituentHypothesis& cat) { cat.Structure->NonTreeLinks[0].Controller = cat.Constituent->Parent; }},
		{"new link",
	     [](CConstituentHypothesis& cat) {
			 cat.Structure->NonTreeLinks.push_back(
				 {.Proform = &cat.Constituent->GetChild(0), .Controller = cat.Constituent});
		 }},
		{"link elsewhere",
	     [](CConstituentHypothesis& cat) {
			 CConstituent& sleep = *cat.Constituent->Parent;
			 cat.Structure->NonTreeLinks.push_back({.Proform = &sleep, .Controller = &sleep});
		 },
	     true},
	};
	const CConstituentHypothesis* sleep = &make("sleep(Agent:cat(Quality:old)) | old->cat");
	const auto makeSubject = [&]() -> CConstituentHypothesis& {
		CConstituentHypothesis& parent = *sleep->CloneIntoNewStructure(nullptr);
		return *new CConstituentHypothesis(parent.Constituent->GetChild(0), *parent.Structure, &parent, *synthesizer);
	};
	for (const auto& c : cases) {
		CConstituentHypothesis& changed = makeSubject();
		c.Change(changed);
		EXPECT_EQ(CHypothesisCache::AreHypothesesEqual(makeSubject(), changed), c.IsEqual) << c.What;
		EXPECT_EQ(CHypothesisCache::AreHypothesesEqual(changed, makeSubject()), c.IsEqual) << c.What;
	}
	sleep = &make("sleep(Agent:cat(Quality:old), Agent:cat2) | cat2->old");
	EXPECT_FALSE(CHypothesisCache::AreHypothesesEqual(makeSubject(), makeSubject())) << "another word takes its class";
}

// In an emergency a class that has failed stays out as long as another one can be said in its place.
TEST_F(HypothesisSearch, FailuresAreForgottenFirstWhereNothingElseIsLeft)
{
	const CConstituentHypothesis& sentence = make("sleep(Agent:cat)");
	const CConstituentHypothesis& cat = of((*tree)["cat"], &sentence);
	CConstituentHypothesis& other = of((*tree)["cat"], &sentence);
	other.SetClass(*tree->Root->Class);
	CHypothesisCache cache;
	cache.Add(sentence, {});
	cache.Add(other, {});
	CConstituentHypothesis* const results[] = {cat.CloneIntoNewStructure(cat.Parent)};
	cache.Add(cat, results);

	cache.ForgetFailures(CHypothesisCache::TFailures::OfNodesWithoutResult);
	EXPECT_EQ(cache.Find(sentence), nullptr);
	EXPECT_NE(cache.Find(other), nullptr);
	cache.ForgetFailures(CHypothesisCache::TFailures::All);
	EXPECT_EQ(cache.Find(other), nullptr);
	EXPECT_NE(cache.Find(cat), nullptr);
}
