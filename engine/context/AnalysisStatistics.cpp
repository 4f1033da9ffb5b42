/*
 * Records what the words of a sentence can mean, how well each meaning fits and which one the
 * sentence chose. For a word, variants are added first, then ranked, and then one is selected: the
 * choice is kept as an index, which sorting would make point elsewhere. Merging another analysis
 * appends variants at the end, so it leaves such an index valid. The XML methods write the result
 * to a log.
 */
#include "context/AnalysisStatistics.h"

#include "dictionary/file/ObjectLog.h"

static constexpr CQuality InitialChoiceBonus(102);
static constexpr CQuality LowestVariantQuality(-2048); // beside the best one

static CWordStatisticsVariant* findVariant(CWordInStatistics& word, const CWordStatisticsVariant::CKey& key)
{
	const auto found = std::ranges::find(word.Variants, key, &CWordStatisticsVariant::Key);
	return found != word.Variants.end() ? &*found : nullptr;
}

void CWordInStatistics::AddVariant(const CWordStatisticsVariant::CKey& key, CQuality quality, bool isRootOfCollocation)
{
	// A key occurs once in the list. Added with the qualities 40 and then 70, it keeps 70, and it
	// counts as the root of a collocation if either call said so.
	if (CWordStatisticsVariant* known = findVariant(*this, key)) {
		known->Quality = std::max(known->Quality, quality);
		known->IsRootOfCollocation |= isRootOfCollocation;
	} else {
		Variants.push_back({key, quality, isRootOfCollocation});
	}
}

void CWordInStatistics::RankVariants()
{
	if (Variants.empty())
		return;
	// Variants of equal quality stay in the order in which they were added.
	std::ranges::stable_sort(Variants, std::greater(), &CWordStatisticsVariant::Quality);
	const CQuality best = Variants.front().Quality;
	// In units, 300, 100 and -5000 become 0, -200 and -2048: the last would be -5300, but the
	// floor holds it. The best one is copied beforehand, as the loop overwrites it.
	for (CWordStatisticsVariant& variant : Variants)
		variant.Quality = std::max(variant.Quality - best, LowestVariantQuality);
}

bool CWordInStatistics::SelectInitialVariant(const CWordStatisticsVariant::CKey& key)
{
	Verify(InitialVariant == None, "the word has been chosen already");
	CWordStatisticsVariant* chosen = findVariant(*this, key);
	// Nothing has changed yet, so the caller may still try another key.
	if (chosen == nullptr)
		return false;
	InitialVariant = static_cast<int>(chosen - Variants.data());
	// The bonus is added after ranking, so a chosen variant may rise above 0: from -50 to 52, for
	// example. A choice from an emergency analysis is noted but earns nothing.
	if (!IsEmergency)
		chosen->Quality += InitialChoiceBonus;
	return true;
}

const CWordStatisticsVariant& CWordInStatistics::GetBestOtherVariant() const
{
	// With two variants and a choice made, the loop is sure to find one, so the pointer is not
	// null at the end.
	Verify(Variants.size() >= 2 && InitialVariant != None, "there is no other variant");
	const CWordStatisticsVariant* best = nullptr;
	// All variants are searched, since the bonus and merged variants may have broken the order
	// that RankVariants made. Among equals the first one wins.
	for (const CWordStatisticsVariant& variant : Variants) {
		if (&variant != &Variants[InitialVariant] && (best == nullptr || variant.Quality > best->Quality))
			best = &variant;
	}
	return *best;
}

void CSentenceAnalysisStatistics::MergeVariants(const CSentenceAnalysisStatistics& other)
{
	Verify(Range.Begin == other.Range.Begin && Range.End == other.Range.End, "these are different sentences");
	auto theirs = other.Words.begin();
	// Both lists are in the order of the text, so one pass is enough. With our words at 0, 5 and 9
	// and theirs at 0 and 9, the word at 5 finds theirs already at 9 and is skipped, and 9 then
	// matches.
	for (const std::unique_ptr<CWordInStatistics>& word : Words) {
		while (theirs != other.Words.end() && (*theirs)->Begin < word->Begin)
			++theirs;
		if (theirs == other.Words.end())
			return;
		if ((*theirs)->Begin != word->Begin)
			continue;
		for (const CWordStatisticsVariant& variant : (*theirs)->Variants) {
			// A variant that is known here keeps its own quality, even if the other analysis rates
			// it higher.
			if (findVariant(*word, variant.Key) == nullptr)
				word->Variants.push_back(variant);
		}
	}
}

static CUnicodeString positionText(int begin, int end)
{
	return Format(u"(%0, %1)", {UnicodeStr(begin), UnicodeStr(end)});
}

static void writeVariant(CXmlLog& log, const CWordStatisticsVariant& variant)
{
	const auto& [lexeme, meaning, lemma] = variant.Key;
	// Lexeme and class may each be absent. Without a class the node has an empty name, and the
	// lemma still tells what is meant.
	log.OpenNode(u"Variant", meaning != nullptr ? GetDebugInfoOf(meaning).Name() : std::u16string_view());
	log.AddStringAttribute(u"Lemma", lemma);
	if (lexeme != nullptr)
		WriteLexemeRefToXml(log, CSemanticDictionary::Of(lexeme), lexeme->GetNumber());
	if (meaning != nullptr)
		WriteLexicalClassAttribute(log, CSemanticDictionary::Of(meaning), meaning->GetNumber(), u"LexicalClass");
	log.AddStringAttribute(u"SelfQuality", FixedPointToString(variant.Quality));
	AddFlagAttribute(log, u"IsRootOfCollocation", variant.IsRootOfCollocation);
	log.CloseNode();
}

void CWordInStatistics::WriteToXml(CXmlLog& log) const
{
	if (!log.IsEnabled())
		return;
	Verify(!Variants.empty(), "a word without variants means nothing");
	// The first variant gives the node its name: by its lexeme if it has one, otherwise by the
	// lemma in its key.
	const CLexeme* lexeme = Variants.front().Key.Lexeme;
	log.OpenNode(u"WordInStatistics",
	             lexeme != nullptr ? lexeme->GetLemma() : std::u16string_view(Variants.front().Key.Lemma));
	for (const CWordStatisticsVariant& variant : Variants)
		writeVariant(log, variant);
	log.AddStringAttribute(u"PositionInText", positionText(Begin, End));
	log.AddIntAttribute(u"InitiallySelectedVariant", InitialVariant);
	log.AddIntAttribute(u"FinallySelectedVariant", FinalVariant);
	AddFlagAttribute(log, u"IsEmergency", IsEmergency);
	log.CloseNode();
}

void CSentenceAnalysisStatistics::WriteToXml(CXmlLog& log) const
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"SentenceAnalysisStatistics");
	log.AddStringAttribute(u"PositionInText", positionText(Range.Begin, Range.End));
	// The fragment is mentioned when the analysis began before the sentence or its end was cut
	// off.
	if (Range.FragmentBegin < Range.Begin || Range.IsEndTruncated) {
		log.AddIntAttribute(u"FragmentBegin", Range.FragmentBegin);
		AddFlagAttribute(log, u"IsEndTruncated", Range.IsEndTruncated);
	}
	log.AddStringAttribute(u"Quality", FixedPointToString(Quality));
	for (const std::unique_ptr<CWordInStatistics>& word : Words)
		word->WriteToXml(log);
	// Linked sentences appear by position alone, so sentences that link to each other do not lead
	// to endless writing.
	for (const CSentenceAnalysisStatistics* linked : LinkedSentences)
		log.AddStringAttribute(u"LinkedSentence", positionText(linked->Range.Begin, linked->Range.End));
	log.CloseNode();
}
