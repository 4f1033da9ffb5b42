/*
 * Prepares an empty graph over a rough one and keeps the registries that both build stages share.
 * A constituent made for a bracket parent is filed in a map under that parent and its rough id,
 * any other in an array indexed by the rough id. Lookups choose between the two in the same way,
 * so finding must pass the parent that registering saw. The arrays take their size from the rough
 * graph as it is at construction, and the two kinds of constituent differ in how they treat later
 * ids. The remaining questions about rough constituents only read the rough graph.
 */
#include "syntax/intermediate/IntermediateConstituentsGraph.h"

#include "context/EngineContext.h"

// A position that may keep no fragment has no worst one to compare with: such a limit is ignored.
static std::int32_t chooseMaxNumberOfArcs(std::int32_t ofOptions, const CEngineProfile& profile)
{
	// A limit below 1 falls through to the profile: an option of 3 is taken as it is, while 0 with
	// 5 in the settings gives 5.
	if (ofOptions >= 1)
		return ofOptions;
	// This is a copy, so filling in defaults below leaves the settings of the profile untouched.
	IntermediateGraphSettings settings = profile.GetCurrentSettings().IntermediateGraph;
	if (settings.MaxNumberOfArcs < 1)
		settings.ApplyDefaults(profile.CurrentProfile());
	return settings.MaxNumberOfArcs;
}

CIntermediateConstituentsGraph::CIntermediateConstituentsGraph(CGenericConstituentsGraph& genericGraph)
	: GenericGraph(genericGraph),
	  Settings(GetCurrentEngineContext().Profile.GetCurrentSettings().IntermediateGraph),
	  MiniConstituentsByGenericId(genericGraph.Constituents.size()),
	  ConstituentsByGenericId(genericGraph.Constituents.size()),
	  EmergencyEnd(genericGraph.LogCoords->FindPosition(genericGraph.EndPosition))
{
	const CEngineDebugInfoIni& options = GetCurrentEngineContext().Options;
	constexpr std::u16string_view section = u"RoughAnalysis";
	// Overwrites the number that the initializer list copied from the profile, since the option
	// has precedence.
	Settings.MaxNumberOfArcs =
		chooseMaxNumberOfArcs(options.GetNumber(section, u"MaxNumberOfArcs", 0), GetCurrentEngineContext().Profile);
	ForceEmergencyMode = options.GetNumber(section, u"ForceEmergencyMode", false);
	ForbidSingleEmergencySlot = options.GetNumber(section, u"ForbidSingleEmergencySlot", false);
	ForceSingleEmergencySlot = options.GetNumber(section, u"ForceSingleEmergencySlot", false);
	Verify(!ForbidSingleEmergencySlot || !ForceSingleEmergencySlot,
	       "a single emergency slot is both forbidden and forced");
}

// --- Its constituents

template <class TConstituent, class TMembers>
static TConstituent* findRegisteredConstituent(const CArray<TConstituent*>& byId, const TMembers& bracketMembers,
                                               int genericId, const TConstituent* bracketParent)
{
	// An id outside the array finds nothing instead of failing. A sentence cut later needs that:
	// with 10 entries, id 10 is first looked up in vain and then appended by RegisterConstituent.
	if (bracketParent == nullptr)
		return genericId >= 0 && genericId < std::ssize(byId) ? byId[genericId] : nullptr;
	TConstituent* const* const found = bracketMembers.Find({bracketParent, genericId});
	return found != nullptr ? *found : nullptr;
}

template <class TConstituent, class TMembers>
static void listRegisteredConstituents(const CArray<TConstituent*>& byId, const TMembers& bracketMembers,
                                       CArray<TConstituent*>& list)
{
	// Ids that were not asked for leave null entries, which are skipped. Entries of the caller's
	// list stay in front.
	std::ranges::remove_copy(byId, std::back_inserter(list), nullptr);
	for (const auto& [key, member] : bracketMembers)
		list.push_back(member);
}

CMiniConstituent* CIntermediateConstituentsGraph::FindMiniConstituent(int genericId,
                                                                      const CMiniConstituent* bracketParent) const
{
	return findRegisteredConstituent(MiniConstituentsByGenericId, MiniConstituentsByBracketParent, genericId,
	                                 bracketParent);
}

void CIntermediateConstituentsGraph::RegisterMiniConstituent(CMiniConstituent& mini)
{
	const int id = mini.GenericConstituent->Id;
	if (mini.BracketParent != nullptr) {
		MiniConstituentsByBracketParent[{mini.BracketParent, id}] = &mini;
		return;
	}
	// Unlike the array of intermediate constituents, this one doesn't grow: with 10 entries, id 10
	// already fails here.
	Verify(id < std::ssize(MiniConstituentsByGenericId), "the rough constituent is newer than the mini graph");
	MiniConstituentsByGenericId[id] = &mini;
}

CIntermediateConstituent*
CIntermediateConstituentsGraph::FindConstituent(int genericId, const CIntermediateConstituent* bracketParent) const
{
	return findRegisteredConstituent(ConstituentsByGenericId, ConstituentsByBracketParent, genericId, bracketParent);
}

void CIntermediateConstituentsGraph::RegisterConstituent(CIntermediateConstituent& constituent)
{
	const int id = constituent.Constituent->Id;
	if (constituent.ContextConstituent != nullptr) {
		ConstituentsByBracketParent[{constituent.ContextConstituent, id}] = &constituent;
		return;
	}
	// The rough graph still grows by the sentences that are cut.
	Verify(id <= std::ssize(ConstituentsByGenericId), "the rough graph has grown behind the intermediate one's back");
	// Growth is by one entry at a time, so that index and id stay equal. With 10 entries, id 10 is
	// appended, id 11 fails the check above, and a lower id replaces its entry.
	if (id == std::ssize(ConstituentsByGenericId))
		ConstituentsByGenericId.push_back(&constituent);
	else
		ConstituentsByGenericId[id] = &constituent;
}

void CIntermediateConstituentsGraph::GetAllConstituents(CArray<CIntermediateConstituent*>& constituents) const
{
	listRegisteredConstituents(ConstituentsByGenericId, ConstituentsByBracketParent, constituents);
}

void CIntermediateConstituentsGraph::GetAllMiniConstituents(CArray<CMiniConstituent*>& minis) const
{
	if (RootMiniConstituent != nullptr)
		minis.push_back(RootMiniConstituent);
	listRegisteredConstituents(MiniConstituentsByGenericId, MiniConstituentsByBracketParent, minis);
}

void CIntermediateConstituentsGraph::RemoveResult(const CIntermediateConstituent& constituent)
{
	// The mark and the list entry go together; without the mark nothing is touched, so a second
	// call has no effect.
	if (!BuiltGenericIds.Contains(constituent.Constituent->Id))
		return;
	BuiltGenericIds.Remove(constituent.Constituent->Id);
	std::erase(ResultConstituents, &constituent);
}

// --- Questions about rough constituents

bool CIntermediateConstituentsGraph::CanSpan(const CGenericConstituent& constituent, int begin, int end)
{
	// The span may reach beyond the extended stretch but may not cut into it. A sentence gets no
	// such freedom: with a core from 3 to 8, only 3 and 8 can pass.
	return begin <= constituent.ExtendedBegin && constituent.CanBeginAt(begin) && end >= constituent.ExtendedEnd &&
	       constituent.CanEndAt(end) && constituent.SourceId == CGenericConstituent::NoConstituent &&
	       (!constituent.IsSentence || (begin == constituent.CoreBegin && end == constituent.CoreEnd)) &&
	       constituent.IsAlive();
}

bool CIntermediateConstituentsGraph::CheckBracketCore(const CGenericConstituent& brackets, TInnerWords words) const
{
	bool hasFirstWord = false;
	bool hasLastWord = false;
	// The flags gather over successive calls, so two different words may supply the two edges. For
	// brackets from 2 to 6, a word at 2 to 3 gives the first and one at 5 to 6 the last, and the
	// search stops there.
	const auto completesEdges = [&](int id) {
		const CGenericConstituent& word = GenericGraph.GetConstituent(id);
		if (word.CoreBegin >= brackets.CoreBegin && word.CoreEnd <= brackets.CoreEnd && word.HasCore() &&
		    !word.IsBracketed() && word.IsAlive()) {
			hasFirstWord |= word.CoreBegin == brackets.CoreBegin;
			hasLastWord |= word.CoreEnd == brackets.CoreEnd;
		}
		return hasFirstWord && hasLastWord;
	};
	return words == TInnerWords::OfGraph
	           ? std::ranges::any_of(std::views::iota(0, GenericGraph.ConstituentCount()), completesEdges)
	           : std::ranges::any_of(brackets.Descendants, completesEdges);
}
