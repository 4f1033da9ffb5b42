/*
 * Sets up and drives the search that covers one segment. The constructor fixes the segment, the
 * mode and the work limits, and Prepare makes top-level nodes for those inputs that can still
 * belong to an acceptable cover. Generate alternates batches of search with collections of their
 * results, until output succeeds, nothing is left to ask, or a limit on work, memory or slow
 * progress stops it. An empty Output may then lead to an emergency build. The number of
 * constituents from the last collection steers both the size of the next batch and the decision to
 * stop.
 */
#include "syntax/precise/PreciseConstituentsGraphGenerator.h"

#include "context/EngineContext.h"
#include "foundation/EngineHeap.h"
#include "foundation/HeapGrowth.h"
#include "syntax/precise/BuildAttemptLog.h"
#include "syntax/precise/ChildFilling.h"
#include "syntax/precise/SequenceChecker.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

using CGeneratorLimits = CPreciseConstituentsGraphGenerator::CLimits;

// Settings come from files, and may be anything.
int truncateToWorkLimit(double limit)
{
	// NaN fails the comparison and gives 0, as a negative limit does. The cap is applied while the
	// value is still a double, because converting one too large for int is undefined: 12.7 becomes
	// 12, and 1e12 becomes 2147483647.
	return limit > 0 ? static_cast<int>(std::min<double>(limit, std::numeric_limits<int>::max())) : 0;
}

CGeneratorLimits calculateGeneratorLimits(const PreciseGraphGeneratorSettings& settings, int constituentCount)
{
	const auto scaled = [&](double coefficient) { return truncateToWorkLimit(constituentCount * coefficient); };
	return {.MinNumberOfConstituents = scaled(settings.MinNumberOfConstituentsCoeff),
	        .MaxNumberOfConstituents = scaled(settings.MaxNumberOfConstituentsCoeff),
	        .InitialNumberOfPaths = scaled(settings.InitialNumberOfPathsCoeff),
	        .MaxNumberOfPaths = scaled(settings.MaxNumberOfPathsCoeff),
	        .EffectiveMaxNumberOfTrees = std::min(settings.MaxNumberOfTrees, scaled(settings.MaxNumberOfTreesCoeff))};
}

// As many as should bring the missing constituents, at the rate so far, and a tenth more.
int calculateNextBatch(const CGeneratorLimits& limits, int built, int paths)
{
	// With a minimum of 1000, 200 built and 50 paths, 800 are missing, so 800 * 50 * 1.1 / 200 =
	// 220 paths are wanted. Once the minimum is passed this is negative and truncates to 0, which
	// leaves half the initial batch.
	const double missing = static_cast<double>(limits.MinNumberOfConstituents) - built;
	const int wanted =
		std::max(truncateToWorkLimit(missing * paths * 1.1 / std::max(built, 1)), limits.InitialNumberOfPaths / 2);
	// No batch exceeds a fifth of the path limit or what remains of it. The outer maximum matters
	// when that limit is below 5, where the fifth is 0 and the cycle would take no sequence.
	return std::max(std::min({wanted, limits.MaxNumberOfPaths / 5, limits.MaxNumberOfPaths - paths}), 1);
}

// Ends the search when two cycles in a row have added no more than a twentieth each.
class CSlowCycleCounter {
public:
	bool IsStalled() const { return slowCycles >= 2; }
	void NoteCycle(int built)
	{
		// From 200 to 210 is slow, as 10 * 20 <= 210, but from 200 to 211 is not, as 220 > 211. A
		// drop is slow too. A cycle that built nothing is not, and starts the count afresh.
		const bool isSlow = built > 0 && std::int64_t{built - previousBuilt} * 20 <= built;
		slowCycles = isSlow ? slowCycles + 1 : 0;
		previousBuilt = built;
	}

private:
	int previousBuilt = 0;
	int slowCycles = 0;
};

// How far the heap may grow for one segment.
class CSegmentMemoryGuard {
public:
	bool IsExceeded(const CPreciseConstituents& roots) const
	{
		return growth.Exceeds(roots.empty() ? WithoutRoots : WithRoots);
	}

private:
	static constexpr std::uint64_t WithRoots = 150 << 20;
	static constexpr std::uint64_t WithoutRoots = 500 << 20;

	CHeapGrowth growth;
};

} // namespace

// --- Setting up

CPreciseConstituentsGraphGenerator::CPreciseConstituentsGraphGenerator(
	std::span<CIntermediateConstituent* const> constituents)
	: settings(GetCurrentEngineContext().Profile.GetCurrentSettings().PreciseGraphGenerator),
	  childSequenceSettings(GetCurrentEngineContext().Profile.GetCurrentSettings().ChildSequencesGenerator),
	  inputs(constituents.begin(), constituents.end()),
	  sequenceChecker(std::make_unique<CSequenceChecker>()),
	  heap(dynamic_cast<const CSembraHeap*>(CMemoryManagerSwitcher::CurrentManager()))
{
	Verify(!inputs.empty(), "a segment has no constituents");
	// After this the first input has the smallest begin, but the greatest end may be anywhere:
	// cores 0-3, 0-8 and 3-5 sort in that order. Hence the end needs the loop below. Ties on
	// position are settled by Id.
	std::ranges::stable_sort(inputs, {}, [](const CIntermediateConstituent* input) {
		return std::tuple(input->Constituent->CoreBegin, input->Constituent->CoreEnd, input->Constituent->Id);
	});
	segmentBegin = inputs.front()->Constituent->CoreBegin;
	for (const CIntermediateConstituent* const input : inputs)
		segmentEnd = std::max(segmentEnd, input->Constituent->CoreEnd);
	updateLists.resize(segmentLength());

	// This must precede the estimate and readOptions, since both depend on the mode.
	EmergencyMode = std::ranges::any_of(inputs, &CIntermediateConstituent::IsRoot);
	limits = calculateGeneratorLimits(
		settings, std::max(settings.MinNumberOfGenericConstituents, estimateNumberOfGenericConstituents()));
	readOptions();
}

CPreciseConstituentsGraphGenerator::~CPreciseConstituentsGraphGenerator() = default;

int CPreciseConstituentsGraphGenerator::estimateNumberOfGenericConstituents() const
{
	// The pieces of a chain need not be descendants of its root.
	if (EmergencyMode) {
		const auto isInSegment = [&](const CGenericConstituent* rough) {
			return rough->IsAlive() && segmentBegin <= rough->CoreBegin && rough->CoreEnd <= segmentEnd;
		};
		const CGenericConstituentsGraph& graph = *inputs.front()->Constituent->Graph;
		// The inputs themselves are not counted. The constructor's lower bound from the settings
		// also covers a difference that is zero or negative.
		return static_cast<int>(std::ranges::count_if(graph.Constituents, isInSegment) - std::ssize(inputs));
	}

	int count = 0;
	for (const CIntermediateConstituent* const input : inputs) {
		const int length = input->Constituent->CoreEnd - input->Constituent->CoreBegin;
		Verify(length > 0, "a constituent at the top has no words");
		// The density of one input is extended to the whole segment: 6 descendants over 4 words
		// suggest 10 * 6 / 4 = 15 for a segment of 10. Counting at most two descendants per word
		// keeps a dense short input from inflating the limits.
		const std::int64_t inInput = std::min(2 * length, input->Constituent->Descendants.Count());
		count = std::max(count, static_cast<int>(segmentLength() * inInput / length));
	}
	return count;
}

void CPreciseConstituentsGraphGenerator::readOptions()
{
	const CEngineContext& context = GetCurrentEngineContext();
	const CEngineDebugInfoIni& file = context.Options;
	constexpr std::u16string_view section = u"PreciseAnalysis";
	if (context.DebugLog.IsEnabled()) {
		options.DetailedOutputConstituentID =
			file.GetNumber(section, u"DetailedOutputConstituentID", CGenericConstituent::NoConstituent);
		options.ChildSequenceGeneratorDetailedOutput = file.IsOn(section, u"ChildSequenceGeneratorDetailedOutput");
		options.OutputFullGraph = file.GetNumber(section, u"OutputFullSyntacticPreciseConstituentsGraph", 0) != 0;
	}
	// Here -1 stands for a missing entry, so Steps stays empty and Generate runs to the end.
	// Unlike the options above, this one works without the debug log.
	if (const int steps = file.GetNumber(section, u"PreciseGraphGeneratorSteps", -1); steps != -1)
		options.Steps = steps;
	controlCheckingDisabled = EmergencyMode || file.IsOn(u"RoughAnalysis", u"DisableControlChecking");
}

bool CPreciseConstituentsGraphGenerator::Prepare()
{
	CArray<CPiece> pieces;
	for (const CIntermediateConstituent* const input : inputs) {
		const CGenericConstituent& rough = *input->Constituent;
		const CQuality quality = GetTopLevelWordQuality(rough) + input->GetSpanQuality(rough.CoreBegin, rough.CoreEnd);
		// A piece that is hopeless by itself becomes impossible, so that no chain is valued
		// through it. It keeps its place in the list because the loop below matches pieces to
		// inputs by index.
		pieces.push_back(
			{rough.CoreBegin, rough.CoreEnd, quality > HopelessSequenceQuality ? quality : ImpossibleQuality});
		isPartial |= rough.CoreEnd - rough.CoreBegin != segmentLength();
	}
	Verify(!isPartial || segmentLength() > 1, "a segment of one word has parts");
	calculateChains(pieces);

	for (std::size_t i = 0; i < inputs.size(); ++i) {
		// An input is judged with the best neighbours that could complete the segment. One that is
		// good by itself is still dropped if nothing fits around it or the whole would be
		// hopeless.
		const CQuality around = getQualityAround(pieces[i].Begin, pieces[i].End);
		if (pieces[i].Quality.IsPossible() && around.IsPossible() &&
		    pieces[i].Quality + around > HopelessSequenceQuality)
			addTopLevelNode(*inputs[i]);
	}
	forwardChain.clear(); // from now on the nodes tell what they are worth
	// A row of length 0 has no incomplete node. Without these entries CollectGraph could not
	// accept a node that starts at the begin of the segment or stops at its end.
	forwardReach.Add(0);
	backwardReach.Add(0);
	return !topLevelNodes.empty();
}

void CPreciseConstituentsGraphGenerator::addTopLevelNode(CIntermediateConstituent& input)
{
	const CGenericConstituent& rough = *input.Constituent;
	CBuildAttemptLog log(isLoggedInDetail(rough), u"TopLevelConstituent", rough, rough.CoreBegin, rough.CoreEnd);
	const CGrammarValueSet value = input.GetSpanGrammarValue(rough.CoreBegin, rough.CoreEnd);
	const CPreciseModel* const model =
		value.IsNull() ? nullptr : rough.Model->GetOrCreatePreciseModel(rough.LexicalClasses, value);
	if (model == nullptr) {
		log.Refuse(u"No precise model");
		return;
	}
	auto node = std::make_unique<CNode>(childSequenceSettings, input, *model);
	if (node->Start(EmergencyMode))
		topLevelNodes.push_back(std::move(node));
	else
		log.Refuse(u"No child sequences");
}

// --- Cycles

void CPreciseConstituentsGraphGenerator::Generate()
{
	Verify(!topLevelNodes.empty(), "the generator is not prepared");
	std::optional<CXmlLogNodeScope> logNode;
	OpenBuildLogNode(logNode);

	CTotals totals;
	// A run of set steps makes one batch, has no emergency fallback and keeps its working data.
	if (options.Steps) {
		totals = runSteps(*options.Steps);
	} else {
		totals = runUntilDone();
		if (Output.empty() && EmergencyAllowed) {
			// The log node is opened again only if the mode changes here. For a chain of pieces it
			// already has the emergency title.
			if (!std::exchange(EmergencyMode, true))
				OpenBuildLogNode(logNode);
			BuildEmergency();
			totals.BuiltConstituents += numberOfBuiltConstituents;
		}
		ReleaseWorkingData();
		if (heap != nullptr) {
			const auto size = static_cast<std::int32_t>(std::min<std::uint64_t>(heap->AllocatedSize(), INT32_MAX));
			GetCurrentDebugLog().AddIntAttribute(u"Memory used", size);
		}
	}
	if (logNode)
		logNode->Close();
	addStatistics(totals);
}

auto CPreciseConstituentsGraphGenerator::runSteps(int count) -> CTotals
{
	RunBatch(count);
	CPreciseConstituents roots;
	CollectGraph(roots);
	FilterAndOutputGraph(roots);
	return {count, numberOfBuiltConstituents};
}

auto CPreciseConstituentsGraphGenerator::runUntilDone() -> CTotals
{
	CTotals totals;
	CPreciseConstituents roots;
	if (limits.MaxNumberOfPaths > 0)
		runCycles(roots, totals);
	if (Output.empty() && !roots.empty())
		FilterAndOutputGraph(roots);
	return totals;
}

// Where it stops without output, it leaves the roots that have not been tried.
void CPreciseConstituentsGraphGenerator::runCycles(CPreciseConstituents& roots, CTotals& totals)
{
	const CSegmentMemoryGuard memory;
	CSlowCycleCounter progress;
	for (int batch = limits.InitialNumberOfPaths;;) {
		RunBatch(batch);
		totals.Paths += batch;
		CollectGraph(roots);
		totals.BuiltConstituents += numberOfBuiltConstituents;
		// The roots just collected stay with the caller, so runUntilDone can still try to output
		// them.
		if (memory.IsExceeded(roots))
			return;

		const CExpansion next = FindBestExpansion();
		const bool isOverLimit = numberOfBuiltConstituents > limits.MaxNumberOfConstituents;
		// Output is tried when enough is built, or when even the upper bound of the next expansion
		// is too far behind. With a best of -20 and a delta of 10, that means below -30.
		if (!roots.empty() && (numberOfBuiltConstituents >= limits.MinNumberOfConstituents ||
		                       next.ExpectedQuality < bestQuality - settings.MaxQualityDelta)) {
			if (FilterAndOutputGraph(roots) || isOverLimit)
				return;
			// This also clears the count of slow cycles in NoteCycle and makes calculateNextBatch
			// plan as if nothing had been found. The total was added up before, so it keeps them.
			numberOfBuiltConstituents = 0; // they are of no use
		}
		if (next.Node == nullptr || (isOverLimit && !EmergencyMode))
			return;

		progress.NoteCycle(numberOfBuiltConstituents);
		if (progress.IsStalled() || totals.Paths >= limits.MaxNumberOfPaths)
			return;
		batch = calculateNextBatch(limits, numberOfBuiltConstituents, totals.Paths);
	}
}

// In the place of the one that is open.
void CPreciseConstituentsGraphGenerator::OpenBuildLogNode(std::optional<CXmlLogNodeScope>& node) const
{
	if (options.DetailedOutputConstituentID == CGenericConstituent::NoConstituent)
		return;
	if (node)
		node->Close();
	CXmlLog& log = GetCurrentDebugLog();
	node.emplace(&log, true, u"Node",
	             EmergencyMode ? u"Emergency building precise constituents with ID"
	                           : u"Building precise constituents with ID",
	             nullptr, XNF_KeepOrder);
	log.AddStringAttribute(u"Constituent ID", UnicodeStr(options.DetailedOutputConstituentID));
}

void CPreciseConstituentsGraphGenerator::ReleaseWorkingData()
{
	// Nodes go before the constituents that their link entries point to. Output has its own copies
	// and survives, but the search cannot be resumed after this.
	sequenceChecker.reset();
	fillings.clear();
	updateLists.clear();
	topLevelNodes.clear();
	childNodes.clear();
	builtConstituents.clear();
}

void CPreciseConstituentsGraphGenerator::addStatistics(const CTotals& totals) const
{
	CEngineStatistics& statistics = GetCurrentEngineContext().Statistics;
	if (!statistics.IsOn)
		return;
	statistics.GetOrAddNamedCounter(u"NumberOfPreciseGraphGeneratorCycles").Add(numberOfCycles);
	statistics.GetOrAddNamedCounter(u"NumberOfBuiltPreciseConstituents").Add(numberOfBuiltConstituents);
	statistics.GetOrAddNamedCounter(u"TotalNumberOfBuiltPreciseConstituents").Add(totals.BuiltConstituents);
	statistics.GetOrAddNamedCounter(u"TotalNumberOfPaths").Add(totals.Paths);
}
