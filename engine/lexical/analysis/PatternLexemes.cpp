/*
 * Finds stretches of text that match a lexeme's pattern, adds an expression segment for each, and
 * thins out lexeme lists in which an exclusive pattern occurs. A forward pass over the expanded
 * text carries a set of pattern states; where a delimiter follows a final state, a backward walk
 * from there finds the starts. Indexes count characters of the expanded text, while segments take
 * positions of the original text.
 */
#include "lexical/analysis/PatternLexemes.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/rules/RegularExpression.h"
#include "dictionary/words/Lexeme.h"
#include "lexical/analysis/StepTools.h"

namespace {

constexpr CLexicalSegmentKindSet PatternDelimiterKinds =
	SpacingAndPunctuatorSegmentKinds |
	CLexicalSegmentKindSet{TLexicalSegmentKind::Enumeration, TLexicalSegmentKind::Footnote};

// One pass over the expanded text follows all matches at once. Where they began is found out when one ends.
class CTemplateMatcher {
public:
	CTemplateMatcher(CLexicalStructure& structure, const CLexeme& lexeme, const CRegularExpression& pattern)
		: structure(structure),
		  lexeme(lexeme),
		  pattern(pattern),
		  text(structure.GetExpandedText()),
		  initialStates(pattern.GetInitialStates()),
		  finalStates(pattern.GetFinalStates())
	{
	}

	void MatchTemplatePattern()
	{
		CStateSet states = initialStates;
		for (int index = 0; index < static_cast<int>(text.size()); ++index) {
			const int position = structure.GetOriginalPosition(index);
			if (structure.GetNode(position) != nullptr) {
				// The states cover the text before index, so a match is reported before this
				// character is stepped over, and it ends in front of it.
				if (states.Intersects(finalStates) &&
				    structure.HasOutgoingSegmentOfKinds(PatternDelimiterKinds, position))
					addMatches(index, states);
				if (structure.HasOutgoingSegmentOfKind(TLexicalSegmentKind::Paragraph, position)) {
					states = initialStates;
					// Neither the states nor the backward walk cross a paragraph: the former start
					// afresh, the latter stops here.
					paragraphBegin = index + 1;
					continue;
				}
				// The cached test comes first and spares the search among segments where no match
				// can begin.
				if (canBeginWith(text[index]) && structure.HasIncomingSegmentOfKinds(PatternDelimiterKinds, position))
					states |= initialStates;
			}
			if (!states.IsEmpty())
				states = pattern.Step(states, text[index]);
		}
	}

private:
	using CIndexes = CShortArray<int, 8>;

	CLexicalStructure& structure;
	const CLexeme& lexeme;
	const CRegularExpression& pattern;
	const std::u16string_view text;
	const CStateSet initialStates;
	const CStateSet finalStates;
	int paragraphBegin = 0;
	std::array<std::optional<bool>, 128> plainBegins; // what canBeginWith has answered

	// Asked at every word, mostly for the same few characters.
	bool canBeginWith(char16_t character)
	{
		const auto find = [&] { return !pattern.Step(initialStates, character).IsEmpty(); };
		if (character >= plainBegins.size())
			return find();
		std::optional<bool>& answer = plainBegins[character];
		if (!answer)
			answer = find();
		return *answer;
	}

	// The nearest first.
	CIndexes FindPatternStarts(int end, CStateSet states) const
	{
		CIndexes starts;
		states = states & finalStates;
		// Matches longer than MaxJoinedWordLength characters are not found, as the walk gives up
		// there.
		const int limit = std::max(paragraphBegin, end - MaxJoinedWordLength);
		for (int index = end - 1; index >= limit && !states.IsEmpty(); --index) {
			const char16_t character = text[index] == u'\u00A0' ? u' ' : text[index];
			// One step back: keep the states that this character leads into, go to their
			// predecessors, and of these keep the ones it can leave.
			states = pattern.UnitePrevStates(states & pattern.GetSymbolNextStates(character)) &
			         pattern.GetSymbolPrevStates(character);
			if (states.Intersects(initialStates)) {
				starts.push_back(index);
				states = states - initialStates;
			}
		}
		return starts;
	}

	void addMatches(int endIndex, const CStateSet& states)
	{
		const int end = structure.GetOriginalPosition(endIndex);
		for (const int start : FindPatternStarts(endIndex, states)) {
			const int begin = structure.GetOriginalPosition(start);
			// The walk knows the pattern but not the delimiters, so each start is checked here;
			// the structure's begin needs no delimiter.
			if (begin == end || // inside of a ligature
			    (begin > structure.GetBegin() && !structure.HasIncomingSegmentOfKinds(PatternDelimiterKinds, begin)))
				continue;
			auto segment = std::make_unique<CLexicalSegment>(TLexicalSegmentKind::Expression, begin, end);
			// One position can stand for several expanded characters, so the text is cut by
			// indexes and not by begin and end.
			segment->Text = text.substr(start, endIndex - start);
			segment->Lemma = lexeme.GetLemma();
			segment->Lexemes.push_back(&lexeme);
			segment->CaseTypes = segment->ClassifyingCaseTypes = CalculateCapitalizationTypes(segment->Text);
			structure.AddOrFindSegment(std::move(segment));
		}
	}
};

const CObjectList<CRegularExpression>& patternsOfLexeme(const CLexeme* lexeme)
{
	return CSemanticDictionary::Of(lexeme).GetLexemePatterns(*lexeme);
}

} // namespace

void findSpecialLexemesByPattern(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	const CSemanticDictionary& dictionary = *analyser.GetSemanticDictionary();
	CArray<const CLexeme*> lexemes;
	dictionary.FindLexemesByText(LexicalClassTemplateExpression, lexemes);
	for (const CLexeme* lexeme : lexemes) {
		for (const CRegularExpression* pattern : dictionary.GetLexemePatterns(*lexeme))
			CTemplateMatcher(structure, *lexeme, *pattern).MatchTemplatePattern();
	}
}

void CutOffByPatternLexemes(CArray<const CLexeme*>& lexemes)
{
	const auto hasNoPatterns = [](const CLexeme* lexeme) { return patternsOfLexeme(lexeme).IsEmpty(); };
	const auto excludesOthers = [&](const CLexeme* lexeme) {
		// The test for no patterns must come before the access to the first one.
		return lexeme->IsExclusivePattern() && !hasNoPatterns(lexeme) && !patternsOfLexeme(lexeme)[0]->IsEmpty();
	};
	// The lexeme that triggers this has patterns itself, so the list never ends up empty. Of A
	// with an exclusive pattern, B with an ordinary one and C with none, A and B stay.
	if (lexemes.size() > 1 && std::ranges::any_of(lexemes, excludesOthers))
		std::erase_if(lexemes, hasNoPatterns);
}

void cutOfByPatternLexemes(CLexicalStructure& structure)
{
	ForEachSegmentFromLast(structure, AnyWordSegmentKinds | OverlaySegmentKinds,
	                       [](CLexicalSegment* segment) { CutOffByPatternLexemes(segment->Lexemes); });
}
