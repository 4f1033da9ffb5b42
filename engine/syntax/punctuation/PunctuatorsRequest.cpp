/*
 * Builds and queries the demands that a boundary makes on punctuators. Two records run side by
 * side: a quality by punctuator number, which says what may stand there, and a list of bit sets,
 * each of which needs one member present. Slot variants fill a fresh request; alternatives, extra
 * punctuators and absorption then change it, and a free function joins the requests of a slot and
 * a child.
 */
#include "syntax/punctuation/PunctuatorsRequest.h"

#include <bit>

static std::uint32_t setOfPunctuator(int punctuator)
{
	Verify(punctuator >= 0 && punctuator < CPunctuatorsRequest::MaxPunctuatorCount,
	       "the number of a punctuator must lie between 0 and 31");
	// A shift by 32 or more would be undefined, so the range is checked first.
	return 1u << punctuator;
}

void CPunctuatorsRequest::allow(int punctuator, CQuality quality)
{
	if (punctuator >= Qualities.size())
		Qualities.resize(punctuator + 1, ImpossibleQuality);
	// A punctuator that is named again keeps its better quality, so the order of calls doesn't
	// matter here.
	Qualities[punctuator] = std::max(Qualities[punctuator], quality);
}

void CPunctuatorsRequest::AddSlotVariants(std::span<const CSlotPunctuationVariant> variants, TEdge edge)
{
	Verify(RequiredSets.empty(), "the variants of a slot need a fresh request");
	const bool isLeft = edge == TEdge::Left;
	std::uint32_t named = 0;
	bool areAllRequired = true;
	for (const CSlotPunctuationVariant& variant : variants) {
		const int punctuator = isLeft ? variant.LeftPunctuator : variant.RightPunctuator;
		const auto status = isLeft ? variant.Description->GetLeftStatus() : variant.Description->GetRightStatus();
		named |= setOfPunctuator(punctuator);
		areAllRequired &= status == CSlotPunctuators::TStatus::Required;
		allow(punctuator, CQuality(variant.Quality.Units() / 2));
	}
	// One set holds all the named punctuators, and any one of them satisfies it: with 1 and 3 both
	// required it is 0b1010. A single variant that doesn't require its punctuator leaves the
	// boundary free. Without variants the flag is still true, hence the second test.
	if (areAllRequired && named != 0)
		RequiredSets.push_back(named);
}

void CPunctuatorsRequest::MergeAlternative(const CPunctuatorsRequest& other, CQuality offset)
{
	if (other.IsVoid())
		return;
	if (IsVoid()) {
		*this = other;
		return;
	}

	for (int punctuator = other.Qualities.size(); punctuator-- > 0;) {
		const CQuality quality = other.Qualities[punctuator];
		// The offset is kept off impossible qualities, so that they stay impossible.
		allow(punctuator, quality == ImpossibleQuality ? quality : quality + offset);
	}
	// Sets are paired by index, and those beyond the shorter list are dropped.
	RequiredSets.resize(std::min(RequiredSets.size(), other.RequiredSets.size()));
	for (int i = 0; i < RequiredSets.size(); ++i)
		RequiredSets[i] &= other.RequiredSets[i];
}

void CPunctuatorsRequest::AddPunctuators(std::uint32_t punctuators, CQuality quality)
{
	// From the highest down, so that the array grows once.
	for (; punctuators != 0; punctuators ^= std::bit_floor(punctuators))
		allow(std::bit_width(punctuators) - 1, quality);
}

void CPunctuatorsRequest::Absorb(int punctuator, std::uint32_t absorbed)
{
	const std::uint32_t absorbing = setOfPunctuator(punctuator);
	for (std::uint32_t& required : RequiredSets) {
		// With 1 absorbed by 4, a set of 1 and 3 becomes one of 3 and 4.
		if ((required & absorbed) != 0)
			required = (required & ~absorbed) | absorbing;
	}

	CQuality best = ImpossibleQuality;
	for (std::uint32_t rest = absorbed; rest != 0; rest &= rest - 1)
		best = std::max(best, GetQuality(std::countr_zero(rest)));
	if (best.IsPossible())
		allow(punctuator, best);
}

void CPunctuatorsRequest::AddToQualities(CQuality delta)
{
	for (CQuality& quality : Qualities) {
		if (quality.IsPossible())
			quality += delta;
	}
}

CQuality CPunctuatorsRequest::GetBestQuality() const
{
	// The maximum of an empty range is undefined.
	return Qualities.empty() ? ImpossibleQuality : std::ranges::max(Qualities);
}

std::uint32_t CPunctuatorsRequest::GetAllowedPunctuators() const
{
	std::uint32_t allowed = 0;
	for (int punctuator = 0; punctuator < Qualities.size(); ++punctuator) {
		if (Qualities[punctuator].IsPossible())
			allowed |= 1u << punctuator;
	}
	return allowed;
}

bool CPunctuatorsRequest::IsSatisfiedBy(std::uint32_t punctuators) const
{
	return std::ranges::all_of(RequiredSets,
	                           [=](std::uint32_t required) { return required == 0 || (required & punctuators) != 0; });
}

CPunctuatorsRequest CombinePunctuatorsRequests(const CPunctuatorsRequest& ofSlot, const CPunctuatorsRequest& ofChild)
{
	if (ofChild.IsVoid())
		return ofSlot;

	CPunctuatorsRequest combined;
	// If the slot gives punctuator 1 a quality of 5 and the child gives punctuator 2 a quality of
	// 3, both end up with 3. A void slot makes the limit impossible, and so the result void.
	const CQuality limit = std::min(ofSlot.GetBestQuality(), ofChild.GetBestQuality());
	combined.Qualities.resize(std::max(ofSlot.Qualities.size(), ofChild.Qualities.size()));
	for (int punctuator = 0; punctuator < combined.Qualities.size(); ++punctuator) {
		combined.Qualities[punctuator] =
			std::min(limit, std::max(ofSlot.GetQuality(punctuator), ofChild.GetQuality(punctuator)));
	}
	for (const CPunctuatorsRequest* request : {&ofSlot, &ofChild}) {
		for (const std::uint32_t required : request->RequiredSets) {
			if (required != 0)
				AddOnce(combined.RequiredSets, required);
		}
	}
	return combined;
}
