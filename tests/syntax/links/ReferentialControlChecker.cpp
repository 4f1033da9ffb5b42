/*
 * Tests which words may control a pronoun, how they are ranked, and how movements and empty words
 * take part. A test adjusts the rule and the classifier first, then calls begin, which completes
 * the grammar, builds the sentence and hangs its nouns on the verb by hand. findControllers runs
 * the checker on that tree and gives the ranking as a string. Each run makes a new checker, so
 * links and restored words may be changed between two runs.
 */
#include "syntax/links/ReferentialControlChecker.h"

#include "dictionary/rules/ReferentialControlRule.h"
#include "syntax/links/AnaphoricLinkSetChecker.h"
#include "syntax/links/HandMadeLinks.h"

namespace {

// "Dog" plays the pronoun. All nouns of a text are subjects of its verb.
class ReferentialControl : public CHandMadeLinkTest {
protected:
	DictionaryWriter::CReferentialVariantDescription rule = {
		.Name = u"Dogs", .ProformClasses = {}, .Links = {{u"Subject", u"Subject"}}, .MayPrecede = true};
	DictionaryWriter::CReferentClassifier& classifier = grammar.Statistics.ReferentClassifier;
	CConstituent* verb = nullptr;
	CRequiredFillingMap* restored = nullptr;
	CPreciseNonTreeLinks* givenLinks = nullptr;
	std::optional<CReferentialControlChecker> checker;

	void begin(std::u16string_view text, std::string_view options = {})
	{
		CTinyGrammar::CClass& pronouns = grammar.Classes.Add({.Name = u"Pronouns", .Parent = &grammar.Being});
		pronouns.CanBeReferentiallyControlled = true;
		// The next step hands the rule to the grammar, so a test must change it before begin.
		rule.ProformClasses = {&pronouns, grammar.AddWord(u"dog", u"Noun", pronouns).LexicalVariants[0]};
		grammar.ReferentialRules.Add(u"Reference", {rule});
		describedSlot(u"Clause").ControlRule =
			grammar.ControlRules.Add(u"Movement", {{.Path = u"Subject", .IsMovement = true}});
		sentence.emplace(text, grammar, options);

		restored = new CRequiredFillingMap;
		givenLinks = new CPreciseNonTreeLinks;
		verb = &phrase("sleeps", 0, rough("sleeps").CoreEnd);
		// The map sorts the nouns by position and keeps one constituent for each, so child 0 of
		// the verb is the leftmost noun in whatever order the search finds them.
		std::map<int, const CGenericConstituent*> nouns;
		for (const char* const name : {"cat", "dog"}) {
			for (const CGenericConstituent* const found : CTestSentence::Find(sentence->InitialGraph(), name))
				nouns.emplace(found->CoreBegin, found);
		}
		for (const auto& [position, noun] : nouns) {
			const CPreciseModel& model =
				*noun->Model->GetOrCreatePreciseModel(noun->LexicalClasses, noun->GrammarValue);
			fill(*verb, u"Subject", {new CConstituent(*noun, model, position, noun->CoreEnd, false, {})});
		}
	}
	void TearDown() override
	{
		// The checker was built from restored and givenLinks, so it goes before them. Without
		// begin both are null, and deleting null does nothing.
		checker.reset();
		delete restored;
		delete givenLinks;
	}

	// The positions of the controllers, best first; "_" for an empty word.
	std::string findControllers()
	{
		checker.emplace(nullptr, *verb, *restored, *givenLinks);
		for (const CReferentialControlItem& item : checker->Items)
			checker->ProcessProform(item);
		checker->RankCandidates();
		std::ranges::stable_sort(checker->InternalResults, std::greater(),
		                         [](const CPreciseNonTreeLink* link) { return link->Quality.Total(); });
		// The positions are joined without a separator, so they can be told apart only while each
		// has one digit.
		std::string found;
		for (const CPreciseNonTreeLink* const link : checker->InternalResults)
			found += link->Controller->IsOvert() ? std::to_string(link->Controller->CoreBegin) : "_";
		return found;
	}
	CPreciseNonTreeLink& move(CConstituent& moved, CConstituent& place)
	{
		givenLinks->push_back(&link(Agreeing, moved, place, *verb));
		return *givenLinks->back();
	}
};

TEST_F(ReferentialControl, FiveBestControllersStayAndAreRatedByRulePathAndDistance)
{
	rule.Quality = q(100);
	// Both conditions fit and the better one counts: -0.25 - 0.125 = -0.375, which is -384 at 1024
	// to the unit, against -1024 for the first. The cat at 8 follows the pronoun at 7 and is no
	// candidate; of the seven before it the farthest two, 0 and 1, are dropped.
	rule.Links = {{u"Subject@-1", u"Subject"}, {u"Subject@-0.25", u"Subject@-0.125"}};
	begin(u"cat cat cat cat cat cat cat dog cat sleeps.");
	ASSERT_EQ(findControllers(), "65432");

	const CNonTreeLinkQuality& quality = checker->InternalResults[0]->Quality;
	EXPECT_EQ(quality[TComponent::Path], q(-384));
	EXPECT_EQ(quality[TComponent::ReferentialDistance], q(993 - 143)) << "one word, and two steps in the tree";
	EXPECT_EQ(quality[TComponent::Rule], q(100) + parameters().ReferentialControlSameSlotBonus);
	EXPECT_EQ(quality[TComponent::Classifier], q(0));
}

TEST_F(ReferentialControl, WeightsOverruleTheDistance)
{
	rule.MayFollow = true;
	// The first weight favours the farther cat and the second holds back the cat at 3, which
	// stands after the pronoun.
	classifier.Weights = {{TReferentialFeature::DistanceInPotentialControllers, 1},
	                      {TReferentialFeature::IsControllerRightToProform, -0.5}};
	begin(u"cat cat dog cat sleeps.");
	EXPECT_EQ(findControllers()[0], '0');
}

TEST_F(ReferentialControl, AnOptionForbidsTheClassifier)
{
	classifier.Weights = {{TReferentialFeature::DistanceInWords, 1}};
	begin(u"cat cat dog sleeps.", "[PreciseAnalysis]\nProhibitAutoRefControlClassification=1");
	EXPECT_EQ(findControllers(), "10");
}

TEST_F(ReferentialControl, ClassifierBringsTheBestToTheFrontAndChargesTheMargins)
{
	using enum TReferentialFeature;
	classifier.Weights = {{ControllerLength, 1}, {ControllerSlot, 1}, {ProformClass, 1}};
	// Each entry says that its first slot beats its second. Thus 3 against the undefined slot
	// gives -512/1024 = -0.5, the second entry read backwards. Slot 8 is in no entry and gives 0;
	// it isn't treated as undefined, which would give -0.5 too.
	classifier.ControllerSlots = {{7, UndefinedSurfaceSlot}, {UndefinedSurfaceSlot, 3, q(512)}, {3, 7, q(256)}};
	classifier.ProformClasses = {{&grammar.Being, &grammar.Text, q(2048)}};
	begin(u"dog sleeps.");
	CRefControlClassifier model(sentence->Context.GetQualityCalculator(English));
	const auto with = [](TReferentialFeature feature, double value) {
		CRankingCandidate candidate = {.BaseQuality = 1};
		// Comparing an unset feature throws, so all are set to 0 and two candidates differ only in
		// the feature under test.
		for (int i = 0; i < CReferentialFeatures::Count; ++i)
			candidate.Features[static_cast<TReferentialFeature>(i)] = 0;
		candidate.Features[feature] = value;
		return candidate;
	};
	const auto expectOdds = [&](TReferentialFeature feature, double first, double second, double logOdds) {
		EXPECT_NEAR(model.GetPreference(with(feature, first), with(feature, second)), std::tanh(logOdds / 2), 1e-6);
	};
	expectOdds(ControllerSlot, 7, UndefinedSurfaceSlot, 1);
	expectOdds(ControllerSlot, 3, UndefinedSurfaceSlot, -0.5);
	expectOdds(ControllerSlot, 3, 8, 0);
	expectOdds(ProformClass, grammar.Text.Number, grammar.Being.Number, -2);
	EXPECT_THROW(model.GetPreference(with(ControllerLength, CReferentialFeatures::Unset), with(ControllerLength, 0)),
	             CInternalException);

	CRankingCandidate three[] = {with(ControllerLength, 0), with(ControllerLength, 1), with(ControllerLength, 2)};
	model.OrderCandidates(three);
	// Longer is better here. Length 2 ends at 1, and length 0 pays 0.6 of the margin by which it
	// loses to it: 1 - 0.6 * tanh(2 / 2), about 0.543. Length 1 comes after length 0 but would
	// beat it, so there is no further margin to charge.
	EXPECT_EQ(three[2].ClassifierQuality, 1);
	EXPECT_NEAR(three[0].ClassifierQuality, 1 - 0.6 * std::tanh(1), 1e-3);
	EXPECT_EQ(three[1].ClassifierQuality, three[0].ClassifierQuality) << "it stays last, but is preferred";
}

TEST_F(ReferentialControl, MovedWordIsReachedAtItsOldPlace)
{
	rule.Links = {{u"Subject", u"Attribute"}};
	begin(u"old cat dog sleeps.");
	EXPECT_EQ(findControllers(), "");

	// The cat at 1 is a subject, but the rule wants an attribute. The movement gives it a second
	// place, in the slot Attribute, and there the rule finds it.
	CPreciseNonTreeLink& movement = move(verb->GetChild(0), emptyNoun());
	movement.ProformSlot = &slot(verb->GetChild(0), u"Attribute");
	ASSERT_EQ(findControllers(), "1") << "the empty word itself stands at the verb, behind the pronoun";
	EXPECT_TRUE(std::ranges::equal(checker->InternalResults[0]->GoesThrough, std::array{&movement}));

	movement.IsImproperLink = true;
	EXPECT_EQ(findControllers(), "");
}

TEST_F(ReferentialControl, EmptyWordsControlUnlessTheyStandForThePronounOrHangNowhere)
{
	rule.MayFollow = true;
	begin(u"cat dog sleeps.");
	// This empty word is where the pronoun was moved from, so it would only lead the pronoun back
	// to itself. The next one has no parent. Neither may control, and the cat is left alone.
	move(verb->GetChild(1), emptyNoun());
	restored->Add(0, {&emptyNoun(), &slot(*verb, u"Subject"), nullptr, {}});
	EXPECT_EQ(findControllers(), "0");

	restored->Add(verb->OriginalConstituent, {&emptyNoun(), &slot(*verb, u"Subject"), verb, {}});
	EXPECT_EQ(findControllers(), "0_");
}

TEST_F(ReferentialControl, PathsEndAmongMovementsThatGoInACircle)
{
	rule.Links = {{u"Subject+", u"Subject+"}};
	begin(u"cat dog sleeps.");
	CNonTreeLinkTreeIndex places;
	places.Build(*verb);
	CMovementLinkMap movements;
	CConstituent& pronoun = verb->GetChild(1);
	// The verb now also stands at the place of its own child, so a path can go down from the verb
	// to the pronoun and reach the verb again. The search has to stop by itself; the length of the
	// last path pins where it does.
	movements.Add(verb, &move(*verb, pronoun));
	const CReferentialPathSearch paths(places, movements, CReferentialPathSearch::ForLinks);
	const auto& condition = (*sentence->Dictionary().ReferentialControlRules()[0])[0]->GetLinkConditions()[0];

	const CMeetingCandidates nodes = paths.FindControllerCandidates(pronoun, condition);
	EXPECT_EQ(nodes.back().LinkPath.size(), 13);
	const auto countConnections = [&](const CConstituent& from, CReferentialPathSearch::TWanted wanted) {
		return paths.FindControllerConnections(from, condition.GetControllerPath(), nodes, wanted).size();
	};
	EXPECT_EQ(countConnections(verb->GetChild(0), CReferentialPathSearch::TWanted::First), 1u);
	EXPECT_EQ(countConnections(pronoun, CReferentialPathSearch::TWanted::All), 0u) << "they meet before the verb";
	EXPECT_EQ(paths.FindControllerCandidates(*verb, nullptr).size(), 2u) << "without a path only movements lead on";
}

TEST_F(ReferentialControl, RestrictionAlsoPartsTwoPronounsWithOneController)
{
	rule.Restrictions = {{u"Subject", u"Subject{Singular}"}};
	begin(u"cat dog dog sleeps.");
	// The restriction is about singular controllers, so the plural cat escapes it and the first
	// dog doesn't.
	inNumber(verb->GetChild(0), u"Plural");
	ASSERT_EQ(findControllers(), "00") << "the second dog can't refer to the first";

	const CPreciseNonTreeLinks& links = checker->InternalResults;
	EXPECT_TRUE(CAnaphoricLinkSetChecker(*checker, {{links[0]}, {}}).Check());
	EXPECT_TRUE(CAnaphoricLinkSetChecker(*checker, {{links[1]}, {}}).Check());
	// Together the links make both dogs refer to the cat and so to each other, which the
	// restriction forbids although no link joins them directly.
	EXPECT_FALSE(CAnaphoricLinkSetChecker(*checker, {links, {}}).Check());
}

} // namespace
