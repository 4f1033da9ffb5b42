#include "syntax/intermediate/ChildSequencesGenerator.h"

#include "syntax/intermediate/ChildPathEnumerator.h"
#include "syntax/intermediate/ChildSequencesCombiner.h"
#include "syntax/intermediate/SequenceBuilder.h"
#include "syntax/precise/PreciseModel.h"

namespace {

// None where the side is not searched, or has no more paths.
template <class TEnumerator>
std::optional<CQualityPair> getNextPathQuality(const std::unique_ptr<TEnumerator>& enumerator)
{
	if (enumerator == nullptr || enumerator->IsEmpty())
		return {};
	return enumerator->GetBestQuality();
}

// A generator that has used up its quota falls behind the others with every further sequence.
CQuality limitPriorityByQuota(const CChildSequencesGenerator& generator, CQuality quality)
{
	const ChildSequencesGeneratorSettings& settings = *generator.Settings;
	const int count = generator.ResultCount + 1;
	if (count <= settings.BuiltPathQuota)
		return quality;
	const int emergencyQuota = std::max(settings.BuiltPathQuota, settings.EmergencyPathQuota);
	const int ordinary = generator.EmergencyMode ? std::min(count, emergencyQuota) : count;
	return std::min(quality, generator.EstimateBound +
	                             (ordinary - settings.BuiltPathQuota) * settings.ExtraBuiltPathPriorityDelta +
	                             (count - ordinary) * settings.ExtraEmergencyPathPriorityDelta);
}

CQuality calculateSequencePriorityDelta(const CChildSequencesGenerator& generator, CQuality quality)
{
	if (!quality.IsPossible())
		return CQuality();
	CQuality priority = limitPriorityByQuota(generator, quality);
	if (generator.ResultCount > 0)
		priority += generator.Settings->BuiltPathPriorityDelta;
	if (generator.IsConstituentBuilt)
		priority += generator.Settings->BuiltConstituentPriorityDelta;
	return priority - quality;
}

void listFragmentsInTextOrder(const CChildPaths& paths, CChildSequencesGenerator::CFragments& fragments)
{
	fragments.clear();
	for (const CConstituentFragment& fragment : CPathFragments(paths.Left))
		fragments.push_back(&fragment);
	std::ranges::reverse(fragments);
	for (const CConstituentFragment& fragment : CPathFragments(paths.Right))
		fragments.push_back(&fragment);
}

CQuality getQualityOfPaths(const CChildPaths& paths)
{
	CQualityPair quality;
	for (const CChildPathNode* path : {paths.Left, paths.Right}) {
		if (path != nullptr)
			quality = Combine(quality, path->Quality);
	}
	return quality.GetValue();
}

} // namespace

CChildSequencesGenerator::CChildSequencesGenerator(const ChildSequencesGeneratorSettings& settings,
                                                   CIntermediateConstituent& constituent, TParentSlotLocation location,
                                                   const CPreciseModel& model, int begin, int end)
	: Settings(&settings),
	  Constituent(&constituent),
	  Location(location),
	  Begin(begin),
	  End(end),
	  Model(&model),
	  GrammarValue(model.GrammarValue)
{
	Verify(begin <= GetCore().CoreBegin && GetCore().CoreEnd <= end, "the positions don't take in the core");
	Verify(constituent.EdgeQualities.Covers(begin) && constituent.EdgeQualities.Covers(end),
	       "the constituent can't reach so far");
	EstimateBound = constituent.GetSpanQuality(begin, end);
}

CChildSequencesGenerator::~CChildSequencesGenerator() = default;

bool CChildSequencesGenerator::Start(bool emergencyMode)
{
	EmergencyMode = emergencyMode;
	if (startSearches()) {
		NextKind = TNextSequence::FirstPaths;
		UpdateNextQuality();
	} else {
		finish();
	}
	return !IsExhausted();
}

bool CChildSequencesGenerator::GetNextSequence(CFragments& fragments, CQuality& quality)
{
	if (IsExhausted())
		return false;
	const std::optional<CChildPaths> paths = takeNextPaths();
	if (paths) {
		listFragmentsInTextOrder(*paths, fragments);
		const CQuality found = getQualityOfPaths(*paths);
		if (ResultCount == 0)
			qualityOffset = std::min(CQuality(), EstimateBound - found);
		quality = limitQuality(found);
		++ResultCount;
	}
	UpdateNextQuality();
	return paths.has_value();
}

void CChildSequencesGenerator::UpdateNextQuality()
{
	if (IsExhausted())
		return;
	const CSequenceForecast next = forecast();
	if (next.Kind == TNextSequence::None)
		return finish();
	NextKind = next.Kind;
	PriorityDelta = calculateSequencePriorityDelta(*this, next.Quality);
	NextQuality =
		limitQuality(combiner != nullptr ? std::min(next.Quality, combiner->GetFailureBound()) : next.Quality);
}

bool CChildSequencesGenerator::startSearches()
{
	if (Begin < GetCore().CoreBegin || GetCore().CoreEnd < End)
		OrderRanks = GetCachedOrderRanks(*Model->GenericModel, GrammarValue);
	CSideSlotSets left;
	CSideSlotSets right;
	CollectSlotSets(left, right);
	if (!RequiredSlots.IsSubsetOf(GetCore().FilledSlots) || !startSide<TSide::Left>(leftEnumerator, left) ||
	    !startSide<TSide::Right>(rightEnumerator, right))
		return false;
	if (leftEnumerator != nullptr && rightEnumerator != nullptr)
		combiner = std::make_unique<CChildSequencesCombiner>(*Settings);
	return leftEnumerator != nullptr || rightEnumerator != nullptr || RequiredSlots.IsEmpty();
}

template <CChildSequencesGenerator::TSide Side>
bool CChildSequencesGenerator::startSide(CEnumeratorPtr<Side>& enumerator, CSideSlotSets& slots)
{
	if (!HasChildrenOn(Side))
		return slots.Required.IsEmpty();
	enumerator = std::make_unique<CChildPathEnumerator<CSequenceBuilder<Side>>>(*Settings, *this);
	// The longer a path, the further it may turn out from its estimate.
	const int length = std::abs(GetOuterPosition(Side) - GetStopPosition(Side));
	const CQuality window = std::max(Settings->MaxPathReoderingDelta, Settings->MinPathReoderingDelta * length);
	return enumerator->Rules.Initialize(std::move(slots)) && enumerator->Start(window);
}

void CChildSequencesGenerator::finish()
{
	NextKind = TNextSequence::None;
	NextQuality = ImpossibleQuality;
	combiner.reset();
	leftEnumerator.reset();
	rightEnumerator.reset();
}

CSequenceForecast CChildSequencesGenerator::forecast() const
{
	const std::optional<CQualityPair> left = getNextPathQuality(leftEnumerator);
	const std::optional<CQualityPair> right = getNextPathQuality(rightEnumerator);
	if (combiner != nullptr)
		return combiner->Forecast(left, right);
	if (left)
		return {TNextSequence::NewLeftPath, left->GetValue()};
	if (right)
		return {TNextSequence::NewRightPath, right->GetValue()};
	// A bare core has one sequence, the empty one.
	if (leftEnumerator == nullptr && rightEnumerator == nullptr && ResultCount == 0)
		return {TNextSequence::FirstPaths, CQuality()};
	return {};
}

// The bound sinks by a unit with each sequence, so that those which it cuts keep their order.
CQuality CChildSequencesGenerator::limitQuality(CQuality quality) const
{
	return std::min(quality + qualityOffset, EstimateBound - CQuality(ResultCount));
}

std::optional<CChildPaths> CChildSequencesGenerator::takeNextPaths()
{
	if (combiner != nullptr)
		return takeCompatiblePair();
	CChildPaths paths;
	if (leftEnumerator != nullptr)
		paths.Left = leftEnumerator->GetNext();
	else if (rightEnumerator != nullptr)
		paths.Right = rightEnumerator->GetNext();
	else
		return paths;
	return paths.Left != nullptr || paths.Right != nullptr ? std::optional(paths) : std::nullopt;
}

std::optional<CChildPaths> CChildSequencesGenerator::takeCompatiblePair()
{
	if (combiner->NeedsLeftPath(NextKind)) {
		const CChildPathNode* const path = leftEnumerator->GetNext();
		if (path == nullptr)
			return {};
		combiner->AddLeftPath(*path);
	}
	if (combiner->NeedsRightPath(NextKind)) {
		const CChildPathNode* const path = rightEnumerator->GetNext();
		if (path == nullptr)
			return {};
		combiner->AddRightPath(*path);
	}
	const std::optional<CChildPaths> paths = combiner->TakePair(NextKind, NextQuality);
	if (!paths)
		return {};
	if (!ArePathsCompatible(*paths->Left, *paths->Right)) {
		combiner->NoteIncompatiblePair(*paths);
		return {};
	}
	combiner->NoteCompatiblePair();
	return paths;
}
