/*
 * Runs small hand-built trees of tones through the grammar value filter and checks which of Low,
 * Mid and High each node may still have. A test calls start with its rules, builds the tree with
 * node and hang, describes links and conjunctions in the fixture's lists, and then calls run. The
 * filter narrows the nodes in place, so tonesOf reads the outcome from the same tree, and a second
 * run on that tree begins with the narrowed values. The lists are not emptied by run: a test that
 * builds several trees has to clear or replace them before it links the next one.
 */
#include "ToneTrees.h"
#include "dictionary_writer/ControlPaths.h"

namespace {

using enum CSlotCheckDescendantRule::TCheckType;
using enum CNonTreeLinkModel::TOrigin;

class GrammarValueFilter : public CToneTreeTest {
protected:
	std::vector<CPreciseNonTreeLink*> links, commonChildLinks;
	std::vector<CAdjacentChildrenLink> conjunctions;
	std::vector<int> pathLengths; // of the last run

	// Makes a new filter for each call, so nothing but the tree and the fixture's lists carries
	// over from one run to the next.
	bool run(CConstituent& root, const CValueFilterSettings& settings = {})
	{
		CPreciseValueFilter filter(root, links, commonChildLinks, {}, conjunctions);
		// The filter derives from its settings. Assigning through the base class replaces all of
		// them at once and leaves the rest of the filter as it was constructed.
		static_cast<CValueFilterSettings&>(filter) = settings;
		const bool isSuccess = filter.Run();
		// The lengths are also collected after a failed run, because tests expect a length of 0
		// for a link whose path was not found.
		pathLengths.clear();
		for (const auto& path : filter.GetControlPaths())
			pathLengths.push_back(path.Steps.size());
		return isSuccess;
	}

	template <class T>
	const T& record(CLabel label)
	{
		return *ResolveObjectId<T>(&sentence->Dictionary().Header(), tones.Image.GetId(label));
	}
	static CPreciseNonTreeLink* makeLink(CConstituent& proform, CConstituent& controller,
	                                     const CNonTreeLinkModel* model)
	{
		auto* const link = new CPreciseNonTreeLink;
		link->Proform = &proform;
		link->Controller = &controller;
		link->Model = model;
		return link;
	}
	// The owner needs a Clause slot. The variant counts from 0 through the descriptions given to
	// start as ControlOfClause, so 1 picks the second of them.
	void control(CConstituent& owner, CConstituent& proform, CConstituent& controller, int variant = 0)
	{
		const CSurfaceSlotInstance& clause = slot(owner, u"Clause");
		links.push_back(makeLink(proform, controller,
		                         new CSlotControlModel(Analysis, owner.OriginalConstituent, &clause,
		                                               *(*clause.GetSlot().GetControlRule())[variant])));
	}
	// The conjunction joins two neighbours, and a longer chain takes one call for each pair. The
	// default of -1 serves the plain comma, while the tests pass 1 for the rule that is double.
	void coordinate(CConstituent& left, CConstituent& right, std::u16string_view rule, int leftBracket = -1)
	{
		auto* const model = new CConjunctionLinkModel(CMainHeader::FindObject<CConjunctionRule>(
			&sentence->Dictionary().Header(), &CMainHeader::ConjunctionRules, tones.ConjunctionRules.Rule(rule)));
		model->LeftBracketPos = leftBracket;
		conjunctions.push_back({&left, &right, model});
	}
	bool allows(const CConstituent& one, std::u16string_view name)
	{
		return one.GrammarValue.AllowsGrammeme(grammeme(name));
	}

	// Its paths lead from the pronoun and from the controller up to where they meet.
	CLabel addAnaphora(std::vector<std::array<std::u16string_view, 2>> paths)
	{
		using namespace DictionaryWriter;
		const auto addPath = [&](std::u16string_view path) {
			// The index in this array is used as the number of the slot, so the order of the names
			// matters. An unknown name would give 4, one past the last slot.
			const auto findSlot = [](std::u16string_view name) -> std::uint16_t {
				constexpr std::u16string_view slots[] = {u"Subject", u"Attribute", u"Object", u"Clause"};
				return static_cast<std::uint16_t>(std::ranges::find(slots, name) - slots);
			};
			return AddControlPath(tones.Image, tones.Conditions, findSlot, path);
		};
		CRecord conditions;
		conditions.Int32(static_cast<int>(paths.size()));
		// The controller's path is written before the pronoun's, the reverse of their order in the
		// pair.
		for (const auto& [ofProform, ofController] : paths)
			conditions.Int32(0).Id({}).Id(addPath(ofController)).Id(addPath(ofProform));
		CRecord variant;
		// This condition is about neither path. In the test the root, where the two paths meet,
		// loses Low although no path mentions it.
		variant.Id({}).Id({}).Id(tones.Conditions.Add(u"~Low")).Int32(0).Id({});
		variant.Int32(0).Reference(tones.Image.Add(conditions)).Int32(0).Int32(0);
		return tones.Image.Add(variant);
	}
};

TEST_F(GrammarValueFilter, AgreementSpreadsUntilNothingChangesAndNodesGetTheirModels)
{
	start({});
	CConstituent& root = node();
	CConstituent& subject = hang(root, u"Subject", node());
	CConstituent& inner = hang(subject, u"Subject", node(u"Mid High"));
	// One pass from the leaves up would not be enough. The inner subject brings Mid and High to
	// the root, this one brings Low and Mid, so only Mid is left there, and that has to go back
	// down to the inner subject.
	CConstituent& other = hang(root, u"Subject", node(u"Low Mid"));
	CConstituent& object = hang(root, u"Object", node());
	// New nodes have this model in common. The filter must give a narrowed node a model of its
	// own, or the narrowing would show in other nodes too; hence the shared one is still LMH after
	// the run.
	const CPreciseModel* const shared = root.PreciseModel;

	ASSERT_TRUE(run(root));
	EXPECT_EQ(tonesOf({&root, &subject, &inner, &other, &object}), "M M M M LMH");
	EXPECT_EQ(tonesOf(inner.PreciseModel->GrammarValue), "M");
	EXPECT_EQ(tonesOf(shared->GrammarValue), "LMH");
	// The object has no conjunct and no second parent, so the defaults for its role take these
	// grammemes away.
	EXPECT_FALSE(allows(object, u"#Coordinated") || allows(object, u"#Shared") || allows(object, u"#HasNextConjunct"));

	CConstituent& alone = node();
	// Without the defaults nothing in this single node is narrowed, so it also keeps the shared
	// model.
	ASSERT_TRUE(run(alone, {.ApplyRoleDefaults = false}));
	EXPECT_TRUE(allows(alone, u"#Coordinated"));
	EXPECT_EQ(alone.PreciseModel, shared);
}

TEST_F(GrammarValueFilter, FailedAgreementEndsTheRunOrMarksTheParent)
{
	start({});
	const struct {
		CValueFilterSettings Settings;
		bool IsMarked;
	} cases[] = {{{}, false}, {{.Tolerant = true}, true}, {{.Tolerant = true, .KeepFailedLinksOpen = true}, false}};
	for (const auto& [settings, isMarked] : cases) {
		CConstituent& root = node(u"Low");
		CConstituent& subject = hang(root, u"Subject", node(u"High"));
		EXPECT_EQ(run(root, settings), settings.Tolerant);
		EXPECT_EQ(root.HasAgreementFailure, isMarked);
		EXPECT_EQ(tonesOf({&root, &subject}), "L H");
		// Models get the values of their nodes only when the run succeeds. After the strict run
		// the model still has LMH though its node is Low.
		EXPECT_EQ(tonesOf(root.PreciseModel->GrammarValue), settings.Tolerant ? "L" : "LMH");
	}
}

TEST_F(GrammarValueFilter, ChainsOfConjunctsMeetWhatTheirRulesAsk)
{
	// The common condition takes Low from the conjuncts, and the chain condition asks that one of
	// them be High. With LM, LH and LM only the middle one can be High, which gives M H M; with
	// Mid in the middle none can, and the run fails.
	tones.ConjunctionRules.Add({.Name = u"Or",
	                            .IsDouble = true,
	                            .CommonCondition = u"~Low",
	                            .ChainConditions = {u"High"},
	                            .ConjunctAgreementRule = sameTone,
	                            .SurfaceSlots = {u"Object"},
	                            .Punctuators = {{comma}}});
	start({});
	for (const auto& [first, second, after] :
	     {std::tuple{u"Low Mid", u"Low High", "M H M"}, {u"Low Mid", u"Mid", "M M M"}}) {
		CConstituent& root = node();
		CConstituent& a = hang(root, u"Object", node(first));
		CConstituent& b = hang(root, u"Object", node(second));
		CConstituent& c = hang(root, u"Object", node(u"Low Mid"));
		conjunctions.clear();
		// The right pair is entered first here, but last in the block below, so the chain has to
		// come together in either order.
		coordinate(b, c, u"Or", 1);
		coordinate(a, b, u"Comma");
		// Index 2 is the middle tone of the text. In the case that has M there the run should
		// fail, and the tones are not compared.
		const bool hasHigh = after[2] == 'H';
		ASSERT_EQ(run(root), hasHigh);
		if (hasHigh) {
			EXPECT_EQ(tonesOf({&a, &b, &c}), after);
			EXPECT_TRUE(allows(a, u"#HasNextConjunct") && !allows(c, u"#HasNextConjunct"));
		}
	}

	// The two behind the parts of the conjunction agree, across the one between them.
	CConstituent& root = node();
	CConstituent& a = hang(root, u"Object", node(u"High"));
	CConstituent& b = hang(root, u"Object", node());
	CConstituent& c = hang(root, u"Object", node());
	conjunctions.clear();
	coordinate(a, b, u"Comma");
	coordinate(b, c, u"Or", 1);
	ASSERT_TRUE(run(root));
	// The third conjunct takes High from the first. The middle one loses only Low, since the first
	// already meets the condition for High.
	EXPECT_EQ(tonesOf({&a, &b, &c}), "H MH H");
}

TEST_F(GrammarValueFilter, SharedChildObeysBothParentsAndKeepsWhatBelongsToItsPlace)
{
	start({});
	CConstituent& root = node();
	CConstituent& first = hang(root, u"Object", node());
	CConstituent& second = hang(root, u"Object", node(u"Mid High"));
	CConstituent& child = hang(first, u"Attribute", node());
	CConstituent& gap = hang(second, u"Subject", proform());
	// The gap under the second object stands for the child under the first, so what the second
	// asks of its subject has to reach the child through this link.
	commonChildLinks.push_back(makeLink(
		gap, child, new CCommonChildModel(Analysis, record<CConjunctionCommonSlotRule>(sharedSubject), 1, 2, 0)));

	ASSERT_TRUE(run(root, {.ShareAcrossIdentityLinks = false}));
	// The tones meet even though sharing across identity links is off. The first object stays LMH:
	// what its child loses doesn't go up to it.
	EXPECT_EQ(tonesOf({&child, &gap, &second, &first}), "M M M LMH");
	// These grammemes describe the place and not the word, so they are not made equal: the child
	// is overt and the gap is not.
	EXPECT_TRUE(allows(child, u"#Overt") && !allows(gap, u"#Overt"));
	EXPECT_FALSE(allows(child, u"#Unshared") || allows(gap, u"#Unshared"));
}

TEST_F(GrammarValueFilter, TwoPlacesOfAWordShareTheirValueAndPassItOn)
{
	start({.ControlOfClause = {{.Path = u"Clause Object", .HaveTheSameGrammarValue = true}}});
	for (const bool isShared : {true, false}) {
		CConstituent& root = node();
		CConstituent& controller = hang(root, u"Object", node(u"Low"));
		CConstituent& gap = hang(hang(root, u"Clause", node()), u"Object", proform());
		CConstituent& below = hang(gap, u"Subject", node());
		links.clear();
		control(root, gap, controller);
		ASSERT_TRUE(run(root, {.ShareAcrossIdentityLinks = isShared}));
		// Low goes from the controller to the gap and on to the gap's subject, which agrees with
		// it. With sharing off, neither of them is narrowed.
		EXPECT_EQ(tonesOf({&gap, &below}), isShared ? "L L" : "LMH LMH");
	}
}

TEST_F(GrammarValueFilter, SlotControlNarrowsItsOwnerAndItsPathAlsoOverADetour)
{
	start({.ControlOfClause = {{.Path = u"Clause{~Low} Object", .OwnerCondition = u"High", .AgreementRule = sameTone},
	                           {.Path = u"Clause", .IsMovement = true}}});
	enum TPlace { InClause, Elsewhere, InMovedClause };
	for (const TPlace place : {InClause, Elsewhere, InMovedClause}) {
		SCOPED_TRACE(place);
		CConstituent& root = node();
		CConstituent& controller = hang(root, u"Object", node(u"Low"));
		CConstituent& clause = hang(root, place == InClause ? u"Clause" : u"Object", node());
		CConstituent& gap = hang(clause, u"Object", proform());
		links.clear();
		control(root, gap, controller);
		// The clause itself hangs in an Object slot, but a proform in the Clause slot refers to it
		// through the second variant. The path may go by way of that proform to the clause.
		if (place == InMovedClause)
			control(root, hang(root, u"Clause", proform()), clause, 1);

		ASSERT_EQ(run(root), place != Elsewhere);
		// The three nodes are the root, the clause and the gap; the detour adds none. Where no
		// Clause slot leads to the gap, the path is empty and the run fails.
		EXPECT_EQ(pathLengths[0], place != Elsewhere ? 3 : 0);
		if (place == Elsewhere)
			EXPECT_TRUE(run(root, {.RequirePathTargets = false}));
		else
			EXPECT_EQ(tonesOf({&root, &clause, &gap}), "H MH L");
	}
}

TEST_F(GrammarValueFilter, ControlForEllipsisBeginsAtTheWordThatIsRepeated)
{
	start({.ControlOfClause = {{.Path = u"Clause{~Low} Object", .IsFillerController = true, .IsForEllipsis = true}}});
	for (const bool isRepeated : {true, false}) {
		CConstituent& root = node();
		CConstituent &full = hang(root, u"Object", node()), &repeating = hang(root, u"Object", node());
		CConstituent& clause = hang(full, u"Clause", node());
		CConstituent& gap = hang(clause, u"Object", proform());
		links.clear();
		// The owner of the control is the repeating word, but the gap is below the full one, so no
		// path leads straight from the owner to the gap.
		control(repeating, gap, hang(repeating, u"Clause", node()));
		if (isRepeated)
			links.push_back(makeLink(repeating, full, nullptr));
		ASSERT_TRUE(run(root));
		// With the link between the two words the path runs from the full word over its clause to
		// the gap. Without it no path is recorded at all, not even an empty one, and the run still
		// succeeds.
		EXPECT_EQ(pathLengths, isRepeated ? std::vector{3} : std::vector<int>());
		EXPECT_EQ(tonesOf({&clause}), isRepeated ? "MH" : "LMH");
	}
}

TEST_F(GrammarValueFilter, SlotWithoutALinkAvoidsWhatWouldNeedOne)
{
	start({.ControlOfClause = {
			   {.Path = u"Clause Object", .IsRequired = true, .FillerConditionForRequiredControl = u"Low"}}});
	for (const bool hasLink : {false, true}) {
		CConstituent& root = node();
		CConstituent& clause = hang(root, u"Clause", node());
		if (hasLink)
			control(root, hang(clause, u"Object", proform()), hang(root, u"Object", node()));
		ASSERT_TRUE(run(root));
		// A Low clause would require a controlled gap. Without a link Low is therefore removed
		// instead of failing the run; with one, all three tones remain possible.
		EXPECT_EQ(tonesOf({&clause}), hasLink ? "LMH" : "MH");
	}
}

TEST_F(GrammarValueFilter, PronounTakesTheBestPathsToItsController)
{
	// The first two pairs both fit the slots of the first tree, but the first carries -1. The
	// pronoun ends as Mid and not Low, so the second was taken, and its ~High also narrows the
	// controller to LM.
	const CLabel rule = addAnaphora(
		{{u"Object{Low} Clause@-1", u"Object"}, {u"Object{Mid} Clause", u"Object{~High}"}, {u"Object", u"Object"}});
	start({});
	const auto refer = [&](CConstituent& pronoun, CConstituent& controller) {
		links = {makeLink(pronoun, controller,
		                  new CAnaphoricModel(Analysis, {}, CAnaphoricModel::TProform::InText,
		                                      record<CReferentialControlRuleVariant>(rule)))};
	};
	CConstituent& root = node();
	CConstituent& controller = hang(root, u"Object", node());
	CConstituent& pronoun = hang(hang(root, u"Clause", node()), u"Object", node());
	CConstituent& neighbour = hang(root, u"Object", node());
	refer(pronoun, controller);
	ASSERT_TRUE(run(root, {.ApplyRoleDefaults = false}));
	EXPECT_EQ(pathLengths, std::vector({3, 2}));
	EXPECT_EQ(tonesOf({&root, &pronoun, &controller}), "MH M LM");

	refer(neighbour, controller);
	EXPECT_TRUE(run(root, {.ApplyRoleDefaults = false}));
	// Once the two objects are joined by a comma, the pair that just fitted no longer counts: the
	// path is empty and the run fails.
	coordinate(controller, neighbour, u"Comma");
	EXPECT_FALSE(run(root, {.ApplyRoleDefaults = false}));
	EXPECT_EQ(pathLengths, std::vector({0}));
}

// The root has a Clause with two Objects. No tones afterwards: the run fails.
struct CDescendantRuleCase {
	bool IsOfSlot;
	DictionaryWriter::CCheckDescendantDescription Rule;
	std::array<std::u16string_view, 3> Before; // of the root and the objects
	std::string After;
	CValueFilterSettings Settings = {};
};

class DescendantRules : public GrammarValueFilter, public testing::WithParamInterface<CDescendantRuleCase> {};

TEST_P(DescendantRules, NarrowTheTreeOrSwitchFormsOff)
{
	const CDescendantRuleCase& test = GetParam();
	CRules rules;
	(test.IsOfSlot ? rules.OfClause : rules.OfHighForm) = test.Rule;
	start(rules);
	CConstituent& root = node(test.Before[0]);
	CConstituent& clause = hang(root, u"Clause", node(u"Low"));
	CConstituent& a = hang(clause, u"Object", node(test.Before[1]));
	CConstituent& b = hang(clause, u"Object", node(test.Before[2]));
	EXPECT_EQ(run(root, test.Settings) ? tonesOf({&root, &a, &b}) : "", test.After);
}

// Both objects have to be Low: LM and LH become L and L, while a plain Mid fails the run. A
// tolerant run leaves that Mid alone and still narrows the other object.
const DictionaryWriter::CCheckDescendantDescription AllLow = {u"Low", u"Clause Object", AllChildren};
// One Low object is enough. Two objects with LM both stay open, since either may turn out Low, but
// LM beside M has to become L.
const DictionaryWriter::CCheckDescendantDescription SomeLow = {u"Low", u"Clause Object", ChildExistence};
// This looks upwards from the root, which has nothing above it. It fails unless the settings say
// that the tree may continue upward.
const DictionaryWriter::CCheckDescendantDescription LowAbove = {u"Low", u"Object", ParentExistence};
// The question mark lets the step be left out, so the root itself can answer, and its LM becomes
// M.
const DictionaryWriter::CCheckDescendantDescription MidOwner = {u"Mid", u"Object?", ParentExistence};

// A rule of the High form binds only a root that must be High. A root with MH gives up High when
// no object can be Low, whereas a root with H makes LM into L, or fails the run if both objects
// are Mid.
INSTANTIATE_TEST_SUITE_P(GrammarValueFilter, DescendantRules,
                         testing::ValuesIn(std::vector<CDescendantRuleCase>{
							 {true, AllLow, {u"Mid", u"Low Mid", u"Low High"}, "M L L"},
							 {true, AllLow, {u"Mid", u"Low Mid", u"Mid"}, ""},
							 {true, AllLow, {u"Mid", u"Mid", u"Low Mid"}, "M M L", {.Tolerant = true}},
							 {true, SomeLow, {u"Mid", u"Low Mid", u"Low Mid"}, "M LM LM"},
							 {true, SomeLow, {u"Mid", u"Low Mid", u"Mid"}, "M L M"},
							 {true, SomeLow, {u"Mid", u"Mid", u"Mid"}, ""},
							 {true, SomeLow, {u"Mid", u"Mid", u"Mid"}, "M M M", {.RequirePathTargets = false}},
							 {true, MidOwner, {u"Low Mid", u"Mid", u"Mid"}, "M M M"},
							 {true, LowAbove, {u"Mid", u"Mid", u"Mid"}, ""},
							 {true, LowAbove, {u"Mid", u"Mid", u"Mid"}, "M M M", {.TreeMayContinueUpward = true}},
							 // A form that isn't needed narrows nobody else.
							 {false, SomeLow, {u"Mid High", u"Low Mid", u"Mid"}, "MH LM M"},
							 {false, SomeLow, {u"Mid High", u"Mid", u"Mid"}, "M M M"},
							 {false, AllLow, {u"Mid High", u"Low", u"Mid"}, "M L M"},
							 {false, SomeLow, {u"High", u"Low Mid", u"Mid"}, "H L M"},
							 {false, SomeLow, {u"High", u"Mid", u"Mid"}, ""},
							 // A rule without a path speaks of the word that has it.
							 {true, {u"Mid", u"", ParentExistence}, {u"Low Mid", u"Mid", u"Mid"}, "M M M"},
							 {false, {u"High", u"", ChildExistence}, {u"Mid High", u"Mid", u"Mid"}, "MH M M"},
						 }));

} // namespace
