/*
 * Divides the intervals of a lexical structure into sentences one after the other: with a
 * dictionary through a graph of constructions, without one by DivideWithoutDictionary. The
 * constructor chooses once which constructions the division gets. Both ways work on the shared
 * structure, and the penalty for line breaks comes last because it looks for the main sentences
 * that the division has left there.
 */
#include "lexical/sentences/BracketedConstructionsFinder.h"

#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "lexical/sentences/DictionaryFreeDivision.h"
#include "lexical/sentences/Hyphenoids.h"
#include "lexical/sentences/SentenceDivision.h"

CBracketedConstructionsFinder::CBracketedConstructionsFinder(const CSentenceFindingContext& context) : context(context)
{
	if (context.Dictionary == nullptr)
		return;
	for (const CBracketedConstruction* construction : context.Dictionary->BracketedConstructions()) {
		const CLexeme* const lexeme = context.Dictionary->GetLexeme(construction->GetLexeme());
		const bool isProperName = lexeme != nullptr && (lexeme->HasLemma(LexicalClassUnbracketedProperName) ||
		                                                lexeme->HasLemma(LexicalClassFormattedProperName));
		// A construction without a lexeme counts as no proper name and so stays in the set.
		if (!isProperName)
			constructions |= CConstructionSet::Of(construction->GetNumber());
	}
}

void CBracketedConstructionsFinder::FindBrackets()
{
	const CXmlLogNodeScope node = context.Log.OpenNode(u"FindingBrackets", u"Finding Brackets");
	for (const CTextRange range : ComputeIntervals(context.Structure))
		divide(range);
}

void CBracketedConstructionsFinder::divide(CTextRange range) const
{
	const CXmlLogNodeScope node = context.Log.OpenNode(range);
	const CTextInterval interval(context.Structure, context.Markup, range.Begin, range.End);
	if (context.Dictionary != nullptr) {
		FindHyphenoids(context.Structure, *context.Dictionary, range);
		CSentenceDivision division(context, interval, constructions);
		division.BuildSentenceGraph();
		division.ExportToLexicalStructure();
		if (context.Statistics != nullptr)
			division.ReportStatistics(*context.Statistics);
	} else {
		DivideWithoutDictionary(context, interval);
	}
	penalizeLineBreaksInSentences(interval);
}

void CBracketedConstructionsFinder::penalizeLineBreaksInSentences(const CTextInterval& interval) const
{
	// Looking only at outgoing segments visits each sentence once, at its beginning; what begins
	// at interval.End is left out.
	for (int position = interval.Begin; position < interval.End; ++position) {
		for (CLexicalSegment* segment : context.Structure.GetOutgoing(position)) {
			if (!segment->IsOverlay() || !segment->IsMainSentence || segment->BracketedConstructions.empty() ||
			    !LineBreakChars.ContainsAny(context.Structure.GetText(segment->Begin, segment->End)))
				continue;
			segment->IsSpelledIncorrectly = true;
			// Added to the cost that the segment already has, and once per sentence: three line
			// breaks inside cost as much as one.
			segment->SpellingCorrectionCost += QualityUnit;
		}
	}
}
