/*
 * Checks that a lexical structure is consistent and answers false at the first violation. The
 * graph is tested first: arcs must fit together at the positions, and paragraph separators must
 * stand alone. If there is a semantic dictionary, the segments are then held against it, their
 * lexemes against the text and their grammar values against lemmas and lexemes. The structure
 * itself is only read.
 */
#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Lexeme.h"
#include "lexical/analysis/LexicalAnalyser.h"
#include "modules/text/TextDocument.h"

namespace {

using CArcs = CLexicalStructure::CArcs;

// An overlay alone does not make a position passable, so it is not counted here.
bool hasOrdinarySegment(const CArcs& segments)
{
	return std::ranges::any_of(segments, [](const CLexicalSegment* segment) { return !segment->IsOverlay(); });
}

bool hasSeparator(const CLexicalStructure& structure, int begin, int end)
{
	return std::ranges::any_of(structure.GetOutgoing(begin), [end](const CLexicalSegment* segment) {
		return segment->IsSeparator() && segment->End == end;
	});
}

// What an overlay wraps besides its phrase must be separators.
bool isWrappedBySeparators(const CLexicalStructure& structure, const CLexicalSegment& overlay)
{
	return (overlay.Begin == overlay.InternalBegin || hasSeparator(structure, overlay.Begin, overlay.InternalBegin)) &&
	       (overlay.End == overlay.InternalEnd || hasSeparator(structure, overlay.InternalEnd, overlay.End));
}

// Past the beginning, ordinary segments must leave a position exactly when some reach it, so that
// no path breaks off midway. Where none leave, as inside an undivided word, no overlay may begin
// or end either.
bool isNodeSound(const CLexicalStructure& structure, int position)
{
	const CArcs& outgoing = structure.GetOutgoing(position);
	const CArcs& incoming = structure.GetIncoming(position);
	const bool isLeft = hasOrdinarySegment(outgoing);
	return std::ranges::all_of(outgoing,
	                           [&](const CLexicalSegment* segment) {
								   return segment->Id != -1 &&
		                                  (!segment->IsOverlay() || isWrappedBySeparators(structure, *segment));
							   }) &&
	       (position == structure.GetBegin() || isLeft == hasOrdinarySegment(incoming)) &&
	       (isLeft || (outgoing.empty() && incoming.empty()));
}

bool areParagraphsSeparate(const CLexicalStructure& structure)
{
	int furthestEnd = structure.GetBegin(); // of what began before the position
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		const CArcs& outgoing = structure.GetOutgoing(position);
		// Nothing from before may reach past the separator. The one segment that ends behind it is
		// then the same one that begins at it, so the separator is a segment of its own.
		if (structure.GetText(position, position + 1)[0] == Text::ParagraphSeparator &&
		    (furthestEnd > position || outgoing.size() != 1 || structure.GetIncoming(position + 1).size() != 1))
			return false;
		// Updated after the test, or the separator's own segment would count among those that
		// began earlier.
		for (const CLexicalSegment* segment : outgoing)
			furthestEnd = std::max(furthestEnd, segment->End);
	}
	return true;
}

bool areLexemesSound(const CLexicalSegment& segment, const CSemanticDictionary& dictionary)
{
	// The first lexeme must carry the lemma of the segment; the test for emptiness has to precede
	// that access.
	if (segment.Lexemes.empty() || !segment.Lexemes[0]->HasLemma(segment.Lemma))
		return false;
	CUnicodeString text;
	CArray<std::int32_t> map;
	// Lexemes are matched against the normalized text, or against the text as it stands if the
	// normalization answers false.
	if (!NormalizeLexicalText(dictionary.GetLanguage(), segment.Text, text, map))
		text = segment.Text;
	const bool isWord = DictionaryWordSegmentKinds.Contains(segment.Kind);
	return std::ranges::all_of(segment.Lexemes, [&](const CLexeme* lexeme) {
		// A dictionary word may not have a lemma that begins with "#", and a lexeme must wait for
		// morphology exactly when its segment does.
		return dictionary.LexemeAcceptsText(*lexeme, text) && !(isWord && lexeme->GetLemma().starts_with(u'#')) &&
		       lexeme->IsWaitingForMorphology() == segment.IsWaitingForMorphology;
	});
}

bool isGrammarSound(const CLexicalSegment& segment)
{
	if (segment.GrammarValueSets.empty())
		return true;
	const CThinArray<std::int32_t>& lemmas = segment.MorphoLemmaIndices;
	const auto isLemma = [count = static_cast<std::int32_t>(segment.MorphologyLemmas.size())](std::int32_t index) {
		return index >= 0 && index < count;
	};
	if (!lemmas.empty() && lemmas.size() != segment.GrammarValueSets.size())
		return false;
	// Lemmas come in two forms: one for the whole segment, with both lists empty, or a list that
	// the indices point into. Indices, if present, are one for each grammar value set.
	if (segment.MorphoLemma.empty() ? !std::ranges::all_of(lemmas, isLemma)
	                                : !lemmas.empty() || !segment.MorphologyLemmas.empty())
		return false;
	// Each lexeme must fit at least one set, but a set that no lexeme fits is accepted.
	return std::ranges::all_of(segment.Lexemes, [&segment](const CLexeme* lexeme) {
		return std::ranges::any_of(segment.GrammarValueSets, [lexeme](const CGrammarValueSet& set) {
			return LexemeFitsGrammarValueSet(*lexeme, set);
		});
	});
}

bool agreesWithDictionary(const CLexicalSegment& segment, const CSemanticDictionary& dictionary)
{
	// A separator needs punctuator flags instead of lexemes, and an overlay needs neither. The
	// grammar test applies to all of them.
	if (segment.IsSeparator() ? segment.Punctuators == 0
	                          : !segment.IsOverlay() && !areLexemesSound(segment, dictionary))
		return false;
	return isGrammarSound(segment);
}

} // namespace

bool CLexicalAnalyser::ValidateLexicalStructure(const CLexicalStructure& structure) const
{
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		if (!isNodeSound(structure, position))
			return false;
	}
	if (!areParagraphsSeparate(structure))
		return false;
	const CSemanticDictionary* const dictionary = GetSemanticDictionary();
	// Without a dictionary this loop does not run, and the checks of the graph decide alone.
	for (int position = structure.GetBegin(); dictionary != nullptr && position < structure.GetEnd(); ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (!agreesWithDictionary(*segment, *dictionary))
				return false;
		}
	}
	return true;
}
