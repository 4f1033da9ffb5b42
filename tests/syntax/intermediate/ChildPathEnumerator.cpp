/*
 * Drives the path enumerator with made-up steps instead of real fragments, so that a path spells a
 * word and its quality is a plain sum. The rules turn each row of steps into candidates with
 * promised qualities; when the enumerator has a node evaluated, the node receives the candidates
 * of the next row. The tests compare such promises with what the built paths are worth, and watch
 * the order, the failures and the amount of work.
 */
#include "syntax/intermediate/ChildPathEnumerator.h"

#include "support/Qualities.h"

namespace {

// The enumerator never looks into a fragment, so this can stand for one.
struct CPathStep {
	char Name;
	int Estimate;
	int Surprise = 0; // what it turns out to add to that
	bool IsRejected = false;
	char NeverAfter = 0;
};
using CStepRows = std::vector<std::vector<CPathStep>>; // best first

// A path takes one step of each row.
class CStepRules {
public:
	CChildCandidates FirstCandidates;
	int Evaluations = 0;

	CStepRules(IMemoryManager&, CStepRows stepRows) : rows(std::move(stepRows)), lists(rows.size())
	{
		// Goes from the last row to the first, so that a promise includes the best that later rows
		// can add: with -5 at best behind it, a step of -20 promises -25. The first step of a row
		// has to be its best.
		int bestRest = 0;
		for (std::size_t i = rows.size(); i-- > 0;) {
			for (const CPathStep& step : rows[i]) {
				lists[i].push_back(
					{reinterpret_cast<const CConstituentFragment*>(&step), {q(step.Estimate + bestRest), q(0)}});
			}
			bestRest += rows[i].empty() ? 0 : rows[i][0].Estimate;
		}
		FirstCandidates = lists[0];
	}

	static const CPathStep& StepOf(const CConstituentFragment* step)
	{
		return *reinterpret_cast<const CPathStep*>(step);
	}
	static std::string Spell(const CChildPathNode* path)
	{
		return path != nullptr ? Spell(path->Parent) + StepOf(path->Fragment).Name : "";
	}

	bool CanFollow(const CChildPathNode& node, const CConstituentFragment& fragment) const
	{
		return StepOf(&fragment).NeverAfter != StepOf(node.Fragment).Name;
	}
	bool EvaluateNode(CChildPathNode& node)
	{
		++Evaluations;
		const CPathStep& step = StepOf(node.Fragment);
		node.Quality.Sum =
			(node.Parent != nullptr ? node.Parent->Quality.Sum : q(0)) + q(step.Estimate + step.Surprise);
		// The spelling includes this step, so a path of one step goes on with the second row, at
		// index 1.
		if (!IsComplete(node))
			node.Candidates = lists[Spell(&node).size()];
		return !step.IsRejected;
	}
	bool IsComplete(const CChildPathNode& node) const { return Spell(&node).size() == rows.size(); }

private:
	// The candidates point into these rows, which therefore must not change. They are declared
	// before the lists, whose number is taken from them.
	const CStepRows rows;
	std::vector<std::vector<CChildCandidate>> lists;
};
using CStepEnumerator = CChildPathEnumerator<CStepRules>;

const ChildSequencesGeneratorSettings& getStepSettings()
{
	static ChildSequencesGeneratorSettings settings;
	settings.MinAllowedFailedPathCount = 2;
	settings.FailedPathPenalty = q(-1024);
	return settings;
}

std::string spellAllPaths(const CStepRows& rows, int window)
{
	CStepEnumerator enumerator(getStepSettings(), rows);
	enumerator.Start(q(window));
	std::string paths;
	// GetNext may give null before the end, and the limit turns an enumerator that never empties
	// into a failure instead of a hang.
	for (int round = 0; round < 100 && !enumerator.IsEmpty(); ++round) {
		if (const CChildPathNode* const path = enumerator.GetNext())
			paths += CStepRules::Spell(path) + ' ';
	}
	EXPECT_TRUE(enumerator.IsEmpty());
	return paths;
}

} // namespace

TEST(ChildPathEnumerator, GivesEveryPathOnceInTheOrderThatItsWindowCanSee)
{
	// In the plain case ax, bx, ay and by come to 0, -20, -30 and -50. A surprise of -100 on a
	// moves ax and ay to the end, at -100 and -130.
	const std::vector<CPathStep> xy = {{'x', 0}, {'y', -30}};
	// Promised at -100, b turns out to be worth 50. A window of -100 still reaches it before a is
	// given, one of -99 doesn't.
	const CStepRows lateWinner = {{{'a', 0}, {'b', -100, +150}}};
	const struct {
		CStepRows Rows;
		int Window;
		const char* Paths;
	} cases[] = {
		{{{{'a', 0}, {'b', -20}}, xy}, -10, "ax bx ay by "},
		{{{{'a', 0}, {'b', -20}}, xy}, +10, "ax bx ay by "},
		{{{{'a', 0, -100}, {'b', -20}}, xy}, -10, "bx by ax ay "},
		{{{{'a', 0, 0, true}, {'b', -20}}, xy}, -10, "bx by "},
		{{{{'a', 0}, {'b', -20}}, {{'x', 0, 0, false, 'a'}, {'y', -30, 0, false, 'b'}}}, -10, "bx ay "},
		{lateWinner, -100, "b a "},
		{lateWinner, -99, "a b "},
		{{{{'a', 0}}, {}}, -10, ""},
		{{{}}, -10, ""},
	};
	for (const auto& [rows, window, paths] : cases)
		EXPECT_EQ(spellAllPaths(rows, window), paths) << window;
}

TEST(ChildPathEnumerator, WithholdsAPathThatIsWorseThanPromised)
{
	CStepEnumerator enumerator(getStepSettings(), CStepRows{{{'a', 0, 0, true}, {'b', -500, -7}}});
	ASSERT_TRUE(enumerator.Start(q(-100)));
	EXPECT_EQ(enumerator.GetBestQuality().GetValue(), q(-500));
	// The path b was promised at -500 but comes to -507, so this call gives nothing and only
	// corrects the promise.
	EXPECT_EQ(enumerator.GetNext(), nullptr);
	EXPECT_EQ(enumerator.GetBestQuality().GetValue(), q(-507));
	EXPECT_EQ(CStepRules::Spell(enumerator.GetNext()), "b");
}

TEST(ChildPathEnumerator, PromisesLessAfterManyFailuresUntilAPathIsBuilt)
{
	const CPathStep failure = {'-', -3000, 0, true};
	CStepEnumerator enumerator(getStepSettings(), CStepRows{{failure, failure, failure, {'a', -3000}, {'b', -3500}}});
	ASSERT_TRUE(enumerator.Start(q(-100)));
	// Three failures are one more than the two allowed, which adds one penalty: -3000 - 1024 =
	// -4024. Once a path is built the penalty is gone, and b is promised at its plain -3500.
	EXPECT_EQ(enumerator.GetBestQuality().GetValue(), q(-4024));
	EXPECT_EQ(CStepRules::Spell(enumerator.GetNext()), "a");
	EXPECT_EQ(enumerator.GetBestQuality().GetValue(), q(-3500));
}

TEST(ChildPathEnumerator, BoundsItsWorkAmongCountlessEqualPaths)
{
	CStepEnumerator enumerator(getStepSettings(), CStepRows(30, {{'a', 0}, {'b', 0}, {'c', 0}}));
	ASSERT_TRUE(enumerator.Start(q(-1024)));
	// Read before the first GetNext, so this bounds the work of Start, with 3 to the power of 30
	// equal paths to choose from.
	EXPECT_LE(enumerator.Rules.Evaluations, 30 * CStepEnumerator::MaxBuiltPaths);
	std::set<std::string> paths;
	for (int i = 0; i < 1000; ++i)
		paths.insert(CStepRules::Spell(enumerator.GetNext()));
	EXPECT_EQ(paths.size(), 1000u);
}
