/*
 * Searches the translation memories for a stretch of text and picks one match. FindTranslation
 * asks the bases in turn with a tolerance in words. Of the matches that share a base's top score,
 * ChooseBestMatch keeps those most similar by lexical analysis, then takes the one whose two texts
 * differ least in their number of content words. A later base takes the lead only with a higher
 * score. Analysers are made once per language and kept; bases made here are deleted with the
 * manager.
 */
#include "services/translation/TMManager.h"

#include "base/Guid.h"
#include "base/ObjectRegistry.h"
#include "lexical/graph/LexicalStructureMatcher.h"
#include "modules/letters/Letters.h"

using namespace TMEngine;

CTMManager::CTMManager(std::span<const CPtr<ITMBase>> bases, bool isInexactMatchingOn)
	: bases(bases.begin(), bases.end()), isInexactMatchingOn(isInexactMatchingOn)
{
}

CTMManager::~CTMManager()
{
	// Only bases from CreateBase are listed, and it sets storage before it adds a name, so storage
	// is there whenever the loop has something to do.
	for (const CUnicodeString& name : createdNames)
		storage->DeleteBase(name);
}

CPtr<ITMBase> CTMManager::CreateBase()
{
	if (!storage)
		storage = CreateObject<ITMEngine>(u"TMEngine")->GetStorage();
	CUnicodeString name = CreateGuidText();
	while (storage->HasBase(name))
		name = CreateGuidText();
	createdNames.push_back(name);
	const CPtr<ITMBase> base = storage->CreateBase(name);
	AddBase(base);
	return base;
}

bool CTMManager::HasUnits() const
{
	return std::ranges::any_of(bases, [](const CPtr<ITMBase>& base) { return base->GetUnitCount() > 0; });
}

// --- Looking up

struct CTMManager::CQuery {
	const CLexicalStretch Stretch;
	const std::uint16_t TargetLanguage;

	std::uint16_t SourceLanguage() const { return Stretch.Structure.Language; }
	int CountSegments(CLexicalSegmentKindSet kinds) const
	{
		return Stretch.Structure.CountSegmentsOfKinds(kinds, Stretch.Begin, Stretch.End);
	}
};

// Words that have a meaning: words of grammar, and what they are part of, don't count.
static int CountContentWords(const CLexicalStretch& stretch)
{
	int count = 0;
	for (int position = stretch.Begin; position < stretch.End;) {
		int longest = position;
		for (const CLexicalSegment* const segment : stretch.Structure.GetOutgoing(position)) {
			if (!DictionaryWordSegmentKinds.Contains(segment->Kind) || segment->End > stretch.End)
				continue;
			if (segment->IsSureGrammatical) {
				longest = position;
				break;
			}
			longest = std::max(longest, segment->End);
		}
		count += longest > position;
		// At least one step on, or a place without a segment would hold the loop forever. Segments
		// from 0 to 4 and from 0 to 9 count as one word, and the walk goes on at 9.
		position = std::max(longest, position + 1);
	}
	return count;
}

static CLexicalStretch wholeOf(const CLexicalStructure& structure)
{
	return {structure, structure.GetBegin(), structure.GetEnd()};
}

// How many words may differ. Texts that the dictionary doesn't know at all must be the same.
static int computeTolerance(const CLexicalStretch& stretch, int wordCount)
{
	if (!stretch.Structure.HasWordInRange(stretch.Begin, stretch.End, CLexicalStructure::TWords::WithLexemes))
		return 0;
	// The smallest limit wins, in whole numbers: 12 words with 7 of content give min(5, 4, 4) = 4,
	// and 40 with 30 give min(10, 13, 15) = 10. Fewer than 3 words allow no difference.
	return std::min({wordCount < 30 ? 5 : 10, wordCount / 3, (CountContentWords(stretch) + 1) / 2});
}

CTMManager::CFoundTranslation CTMManager::FindTranslation(const CLexicalStructure& structure, int begin, int end,
                                                          std::uint16_t targetLanguage)
{
	const CQuery query{{structure, begin, end}, targetLanguage};
	const int wordCount = query.CountSegments(WordLikeSegmentKinds);
	constexpr CLexicalSegmentKindSet numbers = {TLexicalSegmentKind::Number, TLexicalSegmentKind::Enumeration};
	if (bases.empty() || wordCount == 0 || (wordCount == 1 && query.CountSegments(numbers) == 1))
		return {};

	const CMemoryManagerSwitcher defaultManager;
	const CSegment text = {structure.GetText(begin, end), structure.Language};
	const int tolerance = isInexactMatchingOn ? computeTolerance(query.Stretch, wordCount) : 0;
	CFoundTranslation found;
	for (const CPtr<ITMBase>& base : bases) {
		const CMatches matches = base->FindMatches(text, targetLanguage, tolerance);
		// The first match has to be the base's best. Equal scores leave the earlier base in place,
		// which favours the bases added last.
		if (matches.empty() || (found.Match && matches.front()->GetScore() <= found.Match->GetScore()))
			continue;
		if (const CPtr<ITMMatch> match = ChooseBestMatch(query, matches))
			found = {match, base};
		if (found.Match && found.Match->GetScore() == SameTextScore)
			break;
	}
	return found;
}

// --- Choosing among matches that the memory finds equally good

CPtr<ITMMatch> CTMManager::ChooseBestMatch(const CQuery& query, const CMatches& matches)
{
	// The analysed source is kept for the length check. Match refers into matches, which has to
	// outlive the candidates.
	struct CCandidate {
		const CPtr<ITMMatch>& Match;
		std::unique_ptr<CLexicalStructure> Source;
	};
	CArray<CCandidate> candidates;
	CQuality similarity = ImpossibleQuality;
	for (const CPtr<ITMMatch>& match : matches) {
		if (match->GetScore() < matches.front()->GetScore())
			break;
		std::unique_ptr<CLexicalStructure> source = analyze(match->GetSourceText(), query.SourceLanguage());
		const CQuality quality = ComputeMatchSimilarity(query, *source);
		if (!quality.IsPossible() || quality < similarity)
			continue;
		if (quality > similarity)
			candidates.clear();
		similarity = quality;
		candidates.push_back({match, std::move(source)});
	}

	CPtr<ITMMatch> best;
	CQuality bestPenalty = ImpossibleQuality;
	for (const CCandidate& candidate : candidates) {
		const CQuality penalty = ComputeMatchLengthPenalty(query, *candidate.Match, *candidate.Source);
		// Penalties are 0 or less, and greater is better. An impossible one doesn't beat the start
		// value, so best may stay empty; of equal ones the first stays.
		if (penalty > bestPenalty) {
			best = candidate.Match;
			bestPenalty = penalty;
		}
	}
	return best;
}

CQuality CTMManager::ComputeMatchSimilarity(const CQuery& query, const CLexicalStructure& source) const
{
	return CLexicalStructureMatcher(wholeOf(source), query.Stretch).Calculate();
}

static bool isWrittenWithoutSpaces(std::uint16_t language)
{
	const Languages::TPrimaryLanguage primary = Languages::GetPrimaryLanguage(language);
	return primary == Languages::PL_Chinese || primary == Languages::PL_Japanese;
}

// A text that is far longer than the other one is no translation of it.
CQuality CTMManager::ComputeMatchLengthPenalty(const CQuery& query, const ITMMatch& match,
                                               const CLexicalStructure& source)
{
	if (isWrittenWithoutSpaces(query.SourceLanguage()) == isWrittenWithoutSpaces(query.TargetLanguage)) {
		constexpr std::size_t greatestRatio = 15;
		// The braces matter: minmax of a list returns values, while with two arguments it would
		// return references to temporaries that are gone.
		const auto [shorter, longer] = std::minmax({match.GetSourceText().size(), match.GetTargetText().size()});
		// An empty text counts as 1. Against a length of 10, 150 still passes and 151 doesn't.
		if (longer > greatestRatio * std::max<std::size_t>(shorter, 1))
			return ImpossibleQuality;
	}
	const std::unique_ptr<CLexicalStructure> target = analyze(match.GetTargetText(), query.TargetLanguage);
	const auto [fewer, more] = std::minmax({CountContentWords(wholeOf(source)), CountContentWords(wholeOf(*target))});
	// Against 2 content words, 15 still pass and 16 are too many.
	if (5 * (fewer + 1) < more)
		return ImpossibleQuality;
	// 4 against 6 gives -0.5, and equal counts give 0. The max keeps a count of 0 from being the
	// divisor.
	return CQuality::FromReal(-static_cast<double>(more - fewer) / std::max(fewer, 1));
}

std::unique_ptr<CLexicalStructure> CTMManager::analyze(std::u16string_view text, std::uint16_t language)
{
	// A new language gets an empty entry here, which is filled through the reference.
	std::unique_ptr<CPlainTextAnalyser>& analyser = analysers[language];
	if (!analyser)
		analyser = std::make_unique<CPlainTextAnalyser>(language);
	return analyser->Analyze(CEngineTextWithFormatting(text));
}
