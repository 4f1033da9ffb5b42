/*
 * Finds the marks of list items and sets an integer attribute on their characters. One candidate
 * is collected for each paragraph that begins with a mark, candidates that may follow each other
 * in a list are paired, and the others are dropped before the attribute is set. The steps hand
 * their work on through the candidates member, so their order is fixed.
 */
#include "services/text/EnumerationDetector.h"

#include "foundation/Constants.h"

using namespace Text;

void CEnumerationDetector::Detect()
{
	CollectCandidates();
	pairCandidates();
	DropUnpairedCandidates();
	MarkEnumerations();
}

void CEnumerationDetector::CollectCandidates()
{
	const int length = document.GetLength();
	for (int begin = 0; begin < length;) {
		const CPtr<ITextPosition> position = document.GetPosition(begin);
		const CPtr<ITextPosition> boundary =
			document.FindCharacter(LineAndParagraphSeparators, *position, length - begin);
		CEnumerationCandidate candidate;
		const int marker = ParseListMarkers(document.GetPlainText(*position, *boundary), candidate.Variants, language);
		if (marker >= 0) {
			candidate.Position = begin + marker;
			candidates.push_back(std::move(candidate));
		}
		// Steps over the separator, so an empty paragraph moves on as well: a separator at 7 makes
		// the next one begin at 8.
		begin = boundary->GetOffset() + 1;
	}
}

void CEnumerationDetector::pairCandidates()
{
	constexpr std::size_t reach = 20; // paragraphs without marks don't count
	for (std::size_t first = 0; first < candidates.size(); ++first) {
		// Looks at up to 19 later candidates. The nearest that fits ends the search, and as both
		// are marked, the last item of a list is kept by the one before it.
		const std::size_t end = std::min(candidates.size(), first + reach);
		for (std::size_t second = first + 1; second < end; ++second) {
			if (AreConsecutiveListItems(candidates[first].Variants, candidates[second].Variants)) {
				candidates[first].IsPaired = candidates[second].IsPaired = true;
				break;
			}
		}
	}
}

void CEnumerationDetector::DropUnpairedCandidates()
{
	std::erase_if(candidates, [](const CEnumerationCandidate& candidate) { return !candidate.IsPaired; });
}

void CEnumerationDetector::MarkEnumerations()
{
	constexpr std::u16string_view attribute = TextAttributes::PossibleEnumeration;
	// Must come before the loop, or it would wipe out the new marks.
	document.SetIntegerAttribute(attribute, 0, *document.GetBegin(), *document.GetEnd());
	for (const CEnumerationCandidate& candidate : candidates) {
		const int end = candidate.Position + candidate.Variants.GetLength();
		document.SetIntegerAttribute(attribute, 1, *document.GetPosition(candidate.Position),
		                             *document.GetPosition(end));
	}
}
