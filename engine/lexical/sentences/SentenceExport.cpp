/*
 * Turns the segments left in the graph into bracketed phrases of the lexical structure and reports
 * how many there were. Each segment first looks for a phrase that differs from it in its
 * construction alone and joins it; otherwise a new phrase is made. The final counters grow during
 * the export, so ReportStatistics has to be called after it. What fitsLexicalSegment compares
 * mirrors what makeLexicalSegment sets, and the two must be changed together.
 */
#include "context/EngineStatistics.h"
#include "dictionary/words/Lexeme.h"
#include "lexical/sentences/SentenceDivision.h"

void CSentenceDivision::ExportToLexicalStructure()
{
	for (int position = interval.Begin; position < interval.End; ++position) {
		for (const CBracketedSegment* segment : graph.GetOutgoing(position)) {
			// A merged segment isn't counted, so the final numbers are those of new phrases, not
			// of graph segments.
			if (mergeIntoLexicalSegment(*segment))
				continue;
			++finalSegmentCount;
			finalSentenceCount += segment->IsMainSentence;
			finalBadCapitalizationCount += segment->CapitalizationPenalty;
			context.Structure.AddSegment(makeLexicalSegment(*segment));
		}
	}
}

void CSentenceDivision::ReportStatistics(CEngineStatistics& statistics) const
{
	// If the matcher made no segments, no counters appear in the statistics; below, a count of 0
	// doesn't create one either.
	if (matcher.GetSegmentCount() == 0)
		return;
	const auto add = [&statistics](std::u16string_view name, int count) {
		if (count > 0)
			statistics.GetOrAddNamedCounter(name).Add(count);
	};
	add(u"BracketsGLDTotalArcsCount", matcher.GetSegmentCount());
	add(u"BracketsGLDTotalBadCapitalizationArcsCount", matcher.GetBadCapitalizationCount());
	add(u"BracketsGLDFinalArcsCount", finalSegmentCount);
	add(u"BracketsGLDFinalMainSentencesCount", finalSentenceCount);
	add(u"BracketsGLDFinalBadCapitalizationArcsCount", finalBadCapitalizationCount);
}

CLexicalSegmentPtr CSentenceDivision::makeLexicalSegment(const CBracketedSegment& segment) const
{
	auto phrase = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::BracketedPhrase, segment.Begin, segment.End);
	phrase->InternalBegin = segment.InternalBegin;
	phrase->InternalEnd = segment.InternalEnd;
	phrase->BracketedConstructions.push_back(segment.Construction);
	phrase->BracketedConstructionsCapitalization = segment.Capitalization;
	// Without a lexeme the phrase stays without a lemma too, and as fitsLexicalSegment asks for
	// exactly one lexeme, no other segment will join it.
	if (const CLexeme* lexeme = context.Dictionary->GetLexeme(segment.Construction->GetLexeme())) {
		phrase->Lexemes.push_back(lexeme);
		phrase->Lemma = lexeme->GetLemma();
	}
	// Marks sentences made without reading them, and keeps them apart from proper ones when
	// segments are merged.
	phrase->IsRare = segment.IsEmergency;
	phrase->IsMainSentence = segment.IsMainSentence;
	// The penalty is turned into a spelling error that costs one unit of quality.
	if (segment.CapitalizationPenalty) {
		phrase->IsSpelledIncorrectly = true;
		phrase->SpellingCorrectionCost = QualityUnit;
	}
	return phrase;
}

// Constructions that differ only in what they mean share a lexical segment.
bool CSentenceDivision::mergeIntoLexicalSegment(const CBracketedSegment& segment) const
{
	const CLexicalStructure::CArcs& phrases = context.Structure.GetOutgoing(segment.Begin);
	for (int i = phrases.size(); i-- > 0;) {
		CLexicalSegment& phrase = *phrases[i];
		if (!fitsLexicalSegment(segment, phrase))
			continue;
		auto& constructions = phrase.BracketedConstructions;
		// The constructions are kept in the order of their numbers. With 3 and 9 present, 5 goes
		// between them, while a second 9 is not added.
		const auto place = std::ranges::lower_bound(constructions, segment.Construction->GetNumber(), {},
		                                            &CBracketedConstruction::GetNumber);
		if (place == constructions.end() || *place != segment.Construction)
			constructions.insert(place, segment.Construction);
		// Also true if the construction was there before: the segment is represented either way
		// and needs no phrase.
		return true;
	}
	return false;
}

bool CSentenceDivision::fitsLexicalSegment(const CBracketedSegment& segment, const CLexicalSegment& phrase) const
{
	const CLexeme* const lexeme = context.Dictionary->GetLexeme(segment.Construction->GetLexeme());
	// The size is tested before the first lexeme is read, and the emptiness of the constructions
	// because all_of would accept an empty list.
	return phrase.IsOverlay() && !phrase.BracketedConstructions.empty() && phrase.End == segment.End &&
	       phrase.InternalBegin == segment.InternalBegin && phrase.InternalEnd == segment.InternalEnd &&
	       phrase.IsMainSentence == segment.IsMainSentence && phrase.IsRare == segment.IsEmergency &&
	       phrase.IsSpelledIncorrectly == segment.CapitalizationPenalty &&
	       phrase.BracketedConstructionsCapitalization == segment.Capitalization && phrase.Lexemes.size() == 1 &&
	       phrase.Lexemes[0] == lexeme &&
	       std::ranges::all_of(phrase.BracketedConstructions, [&](const CBracketedConstruction* construction) {
			   // One construction is not enough to compare with: one that lacks a right bracket
			   // fits two others whose right brackets differ and which don't fit each other.
			   return haveSameBrackets(segment, *construction);
		   });
}

// At the end of the interval a sentence needs no right bracket.
bool CSentenceDivision::haveSameBrackets(const CBracketedSegment& segment, const CBracketedConstruction& other) const
{
	const CBracketedConstruction& construction = *segment.Construction;
	const CMainHeader& header = context.Dictionary->Header();
	// A right bracket may be missing if it is undefined or empty, or if it is the end of a main
	// sentence whose inside reaches the end of the interval. One InternalEnd serves for both
	// constructions, since fitsLexicalSegment has already found it equal.
	const auto mayLack = [&](const CBracketedConstruction& one) {
		const std::int32_t bracket = one.GetRightBracket();
		return bracket == UndefinedPunctuator || bracket == header.EmptyPunctuator ||
		       (bracket == header.SentenceEndPunctuator && one.IsMainSentence() && segment.InternalEnd == interval.End);
	};
	// Just the right bracket is treated leniently; left brackets and absorbed punctuators must be
	// the same.
	return construction.GetLeftBracket() == other.GetLeftBracket() &&
	       (construction.GetRightBracket() == other.GetRightBracket() || mayLack(construction) || mayLack(other)) &&
	       construction.GetLeftAbsorbedPunctuators() == other.GetLeftAbsorbedPunctuators() &&
	       construction.GetRightAbsorbedPunctuators() == other.GetRightAbsorbedPunctuators();
}
