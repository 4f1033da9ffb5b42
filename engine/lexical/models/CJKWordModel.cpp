/*
 * Offers the lexical structure every word that it can find from one position onwards. AddSegments
 * takes the run of letters there, collectCuts lists the lengths at which a word may end, and the
 * morphology analyses them in one call. One candidate then grows from length to length, and
 * analyseCut adds the segments of each to it.
 */
#include "lexical/models/CJKWordModel.h"

#include "lexical/models/TextCharacters.h"
#include "lexical/models/WordModel.h"

// The candidate begins at an index of the normalised text.
static void ExtendCandidateText(const CLexicalStructure& structure, int begin, int length, CWordCandidate& candidate)
{
	// Adds only what the candidate lacks: after a length of 1, a length of 3 appends two
	// characters.
	for (int index = begin + static_cast<int>(candidate.Text.size()); index < begin + length; ++index) {
		candidate.Text += structure.GetExpandedText()[index];
		candidate.PositionMap.push_back(structure.GetOriginalPosition(index) - candidate.Start);
	}
}

void CCJKWordModel::AddSegments(int position, CLexicalStructure& structure)
{
	const int begin = structure.GetExpandedBegin(position);
	const int end = structure.GetExpandedEnd(position + structure.GetFreeLength(position));
	if (structure.GetOriginalPosition(begin) != position || begin >= end)
		return; // inside of a ligature
	// The limit also keeps the cuts within the capacity of CCuts, as there is at most one for each
	// character.
	const std::u16string_view text = structure.GetExpandedText().substr(begin, std::min(end - begin, MaxWordLength));
	if (!Context->Morphology->GetScriptCharacters().Contains(text.front()))
		return;
	CCuts cuts;
	collectCuts(structure, begin, begin + static_cast<int>(text.size()), cuts);
	if (cuts.empty())
		return;
	CArray<Morphology::CWordAnalysisPtr> analyses;
	CArray<std::int32_t> counts;
	Context->Morphology->SegmentText(text, 0, {cuts.begin(), cuts.end()}, analyses, counts);

	CWordCandidate candidate;
	candidate.Start = position;
	std::span<const Morphology::CWordAnalysisPtr> rest = analyses;
	// The analyses lie one after another, grouped by length. With counts 2, 0, 1 the first two
	// belong to cuts[0] and the third to cuts[2]. The counts must add up to the number of
	// analyses, since only an empty rest ends the loop.
	for (int i = 0; !rest.empty(); ++i) {
		if (counts[i] == 0)
			continue;
		ExtendCandidateText(structure, begin, cuts[i], candidate);
		analyseCut(candidate, rest.first(counts[i]));
		rest = rest.subspan(counts[i]);
	}
	MergeEquivalentSegments(candidate.AcceptedSegments);
	for (CLexicalSegmentPtr& segment : candidate.AcceptedSegments)
		structure.AddOrFindSegment(std::move(segment));
}

// A word may end behind every letter of the run, but not inside of a ligature.
void CCJKWordModel::collectCuts(const CLexicalStructure& structure, int begin, int end, CCuts& cuts) const
{
	const std::u16string_view text = structure.GetExpandedText();
	for (int index = begin; index < end && Context->IsAlphabetCharacter(text[index]) && !IsGap(text[index]);) {
		++index;
		// If one original character fills indexes 4 to 6, then 5 and 6 lead back to a beginning at
		// 4 and are no cuts.
		if (structure.GetExpandedBegin(structure.GetOriginalPosition(index)) == index)
			cuts.push_back(index - begin);
	}
}

// Each length is a word of its own: what the dictionary says about a shorter one settles nothing here.
void CCJKWordModel::analyseCut(CWordCandidate& candidate, std::span<const Morphology::CWordAnalysisPtr> analyses) const
{
	// Remembers the number of segments on entry, so those of shorter lengths don't count as found.
	const auto isFound = [&candidate, before = candidate.AcceptedSegments.size()] {
		return candidate.AcceptedSegments.size() > before;
	};
	bool hasCompound = false;
	for (const Morphology::CWordAnalysisPtr& analysis : analyses) {
		if (analysis->IsNumber())
			continue;
		if (analysis->IsCompound())
			hasCompound = true;
		else
			WordAnalyser.AnalyseWithMorphology(candidate, *analysis);
	}
	// Compounds are tried only if the simple analyses have given no segment for this length.
	if (hasCompound && !isFound() && WordAnalyser.NeedsCompositeAnalysis(candidate)) {
		for (const Morphology::CWordAnalysisPtr& analysis : analyses) {
			if (analysis->IsCompound() && !analysis->IsNumber())
				WordAnalyser.AnalyseComposite(candidate, *analysis);
		}
		WordAnalyser.AddCompositeFallbacks(candidate);
	}
	PromotePendingSegments(candidate, isFound());
	// The candidate goes on to the next length; its text and accepted segments stay, but these two
	// belong to this length alone.
	candidate.CoveredLength = 0;
	candidate.SplitPositions.clear();
}
