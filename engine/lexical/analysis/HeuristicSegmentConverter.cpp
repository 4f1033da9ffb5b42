/*
 * Gives single letters and number abbreviations an acronym reading where their neighbours speak
 * against the usual one. One pass over the graph first collects the positions worth a look; the
 * rules then run over these lists in a fixed order, and the last two depend on the language. Most
 * conversions go through ConvertToAcronym, which decides whether the old word stays beside the
 * acronym. The order matters, because a rule may skip a position where an earlier one has already
 * added a reading.
 */
#include "lexical/analysis/HeuristicSegmentConverter.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "lexical/analysis/AcronymProcessor.h"
#include "lexical/analysis/StepTools.h"
#include "lexical/sentences/SentenceSigns.h"

// Checks both the span and the text, since they can differ: a separator taken from an alternative
// text may have one character and still cover a longer stretch.
static bool isOneCharacterLong(const CLexicalSegment& segment)
{
	return segment.End == segment.Begin + 1 && segment.Text.size() == 1;
}

CHeuristicSegmentConverter::CHeuristicSegmentConverter(const LexicalAnalyser::CDictionaryContext& context,
                                                       CLexicalStructure& structure)
	: context(context), header(context.Dictionary->Header()), structure(structure)
{
}

void CHeuristicSegmentConverter::Convert()
{
	findPlaces();
	ConvertAbbreviationsWithoutNumber();
	AddQuotedLetterAcronyms();
	ConvertLettersBeforeClosingQuote();
	if (context.IsLanguage({Languages::PL_English}))
		ConvertEnglishArticleA();
	if (context.IsLanguage({Languages::PL_Russian}))
		ConvertRussianLetterA();
}

// No rule makes a new span, so one pass serves them all.
void CHeuristicSegmentConverter::findPlaces()
{
	structure.ForEachPositionOfKinds(AnyWordSegmentKinds, [&](int position) {
		bool hasWord = false, hasLetter = false, hasOrdinaryWord = false;
		for (const CLexicalSegment* word : structure.GetOutgoing(position)) {
			if (!word->IsWordLike())
				continue;
			hasWord = true;
			hasLetter |= word->Text.size() == 1;
			// A word is ordinary unless all its lexemes go before a number or all go behind one. A
			// single ordinary reading keeps the position off the list of abbreviations.
			hasOrdinaryWord = hasOrdinaryWord || !(AllLexemesCarry(*word, header.BeforeNumberGrammeme) ||
			                                       AllLexemesCarry(*word, header.AfterNumberGrammeme));
		}
		if (hasLetter)
			letters.push_back(position);
		if (hasWord && !hasOrdinaryWord)
			abbreviations.push_back(position);
	});
}

// The word is detached in any case, and with Replace it is not put back. Callers must not use
// their pointer afterwards.
void CHeuristicSegmentConverter::ConvertToAcronym(CLexicalSegment* word, TConversion conversion)
{
	CLexicalSegmentPtr acronym =
		MakeAcronym(context, word->Begin, word->End, word->Text, Unicode::ExpandTypographicLigatures(word->Text));
	// Without an acronym the graph stays untouched, even for Replace, so no position loses its
	// reading.
	if (acronym == nullptr)
		return;
	// The acronym takes over the role in a compound, so that it can stand where the word stood.
	acronym->LeftCompositePart = word->LeftCompositePart;
	acronym->RightCompositePart = word->RightCompositePart;
	acronym->IsRare = conversion == TConversion::AddRare;
	structure.AddSegment(std::move(acronym));
	// A word that stays comes to stand behind its acronym.
	CLexicalSegmentPtr detached = structure.DetachSegment(word);
	if (conversion != TConversion::Replace)
		structure.AddOrFindSegment(std::move(detached));
}

// --- Abbreviations that belong to a number: "p. 5", "5 km"

void CHeuristicSegmentConverter::ConvertAbbreviationsWithoutNumber()
{
	for (const int position : abbreviations) {
		// A copy, because the conversions below change the list of this position; the acronyms
		// they add are not visited.
		const CLexicalStructure::CArcs segments = structure.GetOutgoing(position);
		// One word that does find its number leaves the whole position unchanged.
		if (!std::ranges::all_of(segments, [this](const CLexicalSegment* segment) {
				return !segment->IsWordLike() || lacksItsNumber(*segment);
			}))
			continue;
		for (int i = segments.size(); i-- > 0;) {
			if (segments[i]->IsWordLike())
				ConvertToAcronym(segments[i], TConversion::Add);
		}
	}
}

bool CHeuristicSegmentConverter::lacksItsNumber(const CLexicalSegment& word)
{
	// "p." needs a number behind it, "km" one in front. A word that carries both grammemes is
	// already converted if one of the two sides has none.
	return (AllLexemesCarry(word, header.BeforeNumberGrammeme) && !HasNumberAfter(word.End)) ||
	       (AllLexemesCarry(word, header.AfterNumberGrammeme) && !HasNumberBefore(word.Begin));
}

bool CHeuristicSegmentConverter::isNumberLike(const CLexicalSegment& word) const
{
	return word.IsWordLike() &&
	       (word.Lemma == LexicalClassNumber || word.Lemma == LexicalClassRomanNumber ||
	        AllLexemesCarry(word, header.NumberLikeGrammeme1) || AllLexemesCarry(word, header.NumberLikeGrammeme2));
}

// Breadth first. hasNumberAt(position, goOn) calls goOn with the positions to which the search may cross. Earlier
// answers keep a row of abbreviations from being searched again for each of them.
template <class THasNumberAt>
static bool searchForNumber(int start, CHashMap<int, bool>& answers, THasNumberAt hasNumberAt)
{
	CArray<int> queue = {start};
	CHashSet<int> visited;
	const auto goOn = [&](int position) {
		if (visited.insert(position).second)
			queue.push_back(position);
	};
	for (std::size_t i = 0; i < queue.size(); ++i) {
		const auto known = answers.find(queue[i]);
		// A known answer replaces the search from that position. If it is false, the way beyond it
		// is not followed again, since the earlier search has covered it.
		if (known != answers.end() ? known->second : hasNumberAt(queue[i], goOn))
			return answers[start] = true;
	}
	return answers[start] = false;
}

bool CHeuristicSegmentConverter::HasNumberAfter(int position)
{
	const int start = PositionBehindSpaces(structure, position);
	return searchForNumber(start, numbersAfter, [this](int from, auto goOn) {
		for (const CLexicalSegment* next : structure.GetOutgoing(from)) {
			if (isNumberLike(*next))
				return true;
			// Separators do not break the bond, so in 'p. “5”' the search crosses the opening
			// quotation mark. It also crosses overlay words that wait for a number themselves,
			// which lets several such abbreviations share one number.
			if (next->IsSeparator() || (next->IsOverlay() && AllLexemesCarry(*next, header.BeforeNumberGrammeme)))
				goOn(next->End);
		}
		return false;
	});
}

bool CHeuristicSegmentConverter::HasNumberBefore(int position)
{
	const int start = PositionBeforeSpaces(structure, position);
	return searchForNumber(start, numbersBefore, [this](int from, auto goOn) {
		for (const CLexicalSegment* previous : structure.GetIncoming(from)) {
			if (isNumberLike(*previous))
				return true;
			// Mirrors HasNumberAfter, but crosses word-like segments that follow a number, as the
			// search runs backwards through a row of units.
			if (previous->IsSeparator() ||
			    (previous->IsWordLike() && AllLexemesCarry(*previous, header.AfterNumberGrammeme)))
				goOn(previous->Begin);
		}
		return false;
	});
}

// --- Letters and quotation marks

const CLexicalSegment* CHeuristicSegmentConverter::findSign(int position, std::u16string_view signs) const
{
	for (const CLexicalSegment* sign : structure.GetOutgoing(position)) {
		if (sign->IsSeparator() && isOneCharacterLong(*sign) && signs.find(sign->Text[0]) != signs.npos)
			return sign;
	}
	return nullptr;
}

void CHeuristicSegmentConverter::AddQuotedLetterAcronyms()
{
	for (const int position : letters) {
		// At the begin of the text there is no position in front to look at.
		const CLexicalSegment* const opening =
			position > structure.GetBegin() ? findSign(position - 1, OpeningQuoteChars) : nullptr;
		// The closing mark must be the partner of the opening one, found at the same index of the
		// other string: the third opening mark demands the third closing mark. The two constants
		// must therefore keep the same order. A letter that already has an acronym, perhaps from
		// the rule before, is skipped.
		if (opening == nullptr ||
		    findSign(position + 1, ClosingQuoteChars.substr(OpeningQuoteChars.find(opening->Text[0]), 1)) == nullptr ||
		    structure.HasSegmentOfKind(TLexicalSegmentKind::Acronym, position, position + 1))
			continue;
		if (std::ranges::none_of(structure.GetOutgoing(position), [](const CLexicalSegment* word) {
				return word->IsWordLike() && isOneCharacterLong(*word) && !word->IsCompositePartOnly &&
			           LettersSets::Letters.Contains(word->Text[0]);
			}))
			continue;
		// Built from the text of the document and not from one of the words, whose readings all
		// stay.
		CLexicalSegmentPtr acronym =
			MakeAcronym(context, position, position + 1, structure.GetText(position, position + 1),
		                ExpandedTextBetween(structure, position, position + 1));
		if (acronym != nullptr)
			structure.AddSegment(std::move(acronym));
	}
}

// “Plan A”
void CHeuristicSegmentConverter::ConvertLettersBeforeClosingQuote()
{
	for (const int position : letters) {
		// The word must be the sole reading. A letter that an earlier rule has given an acronym
		// has at least two and is passed over.
		if (structure.GetOutgoing(position).size() != 1)
			continue;
		CLexicalSegment* const word = structure.GetOutgoing(position)[0];
		// The letter must be written in a case that its word does not have by itself, such as a
		// capital "A" for the article. Without this contrast nothing hints at a name.
		if (!isOneCharacterLong(*word) || !word->IsSureGrammatical || word->IsCompositePartOnly ||
		    word->LeftCompositePart || word->RightCompositePart ||
		    word->ClassifyingCaseTypes.ContainsAll(word->CaseTypes) ||
		    !Languages::GetAlphabet(structure.Language).Contains(word->Text[0]))
			continue;
		const CLexicalSegment* const quote = findSign(word->End, ClosingQuoteChars);
		// If something word-like ends behind the mark, the mark may belong to that word, as an
		// apostrophe can, and then closes no quotation.
		if (quote != nullptr && !structure.HasIncomingSegmentOfKinds(WordLikeSegmentKinds, quote->End))
			ConvertToAcronym(word, TConversion::Add);
	}
}

// --- The first letter of the alphabet, which is a word as well

// The first segment with one of the texts, if it is a word of grammar and no first part of a compound.
CLexicalSegment* CHeuristicSegmentConverter::findGrammaticalWord(int position, const CWordSet<2>& texts) const
{
	for (CLexicalSegment* word : structure.GetOutgoing(position)) {
		if (texts.Contains(word->Text))
			return word->IsSureGrammatical && !word->LeftCompositePart ? word : nullptr;
	}
	return nullptr;
}

void CHeuristicSegmentConverter::ConvertEnglishArticleA()
{
	for (const int position : letters) {
		CLexicalSegment* const article = findGrammaticalWord(position, LatinLetterA);
		if (article == nullptr)
			continue;
		// The article is given up altogether at the end of the text, before a paragraph break, or
		// where the sole neighbour touches it directly, like the bracket in "a)". A hyphen is
		// excepted and left to the tests below.
		const CLexicalStructure::CArcs& adjacent = structure.GetOutgoing(article->End);
		// A line may well end between an article and its noun.
		if (article->End == structure.GetEnd() ||
		    structure.HasOutgoingSegmentOfKind(TLexicalSegmentKind::Paragraph, article->End) ||
		    (adjacent.size() == 1 && !SpaceAndLineBreakSegmentKinds.Contains(adjacent[0]->Kind) &&
		     adjacent[0]->Text != u"-")) {
			ConvertToAcronym(article, TConversion::Replace);
			continue;
		}
		const CLexicalStructure::CArcs& following =
			structure.GetOutgoing(PositionBehindSpaces(structure, article->End));
		const auto endsLabel = [](const CLexicalSegment* sign) {
			return sign->IsSeparator() && sign->Text.size() == 1 && ConversionStopMarks.Contains(sign->Text[0]);
		};
		// A stop mark on one reading is enough, but all readings must be unfit to follow an
		// article. If nothing begins there, all_of is true and the acronym is added as well.
		if (std::ranges::any_of(following, endsLabel) ||
		    std::ranges::all_of(following, [this](const CLexicalSegment* next) { return cannotFollowArticle(*next); }))
			ConvertToAcronym(article, TConversion::Add);
	}
}

// "If a is small", but "a not unusual case".
bool CHeuristicSegmentConverter::cannotFollowArticle(const CLexicalSegment& segment) const
{
	static constexpr CWordSet beginsAttribute({u"not", u"no", u"non", u"per"});
	// The word must stand alone, with a space behind it or at most one character left in the text.
	// In "a so-called case" the hyphen behind "so" prevents the conversion.
	return segment.IsSureGrammatical && !beginsAttribute.Contains(segment.Lemma) &&
	       (segment.End + 1 >= structure.GetEnd() ||
	        structure.HasOutgoingSegmentOfKind(TLexicalSegmentKind::Space, segment.End));
}

void CHeuristicSegmentConverter::ConvertRussianLetterA()
{
	for (const int position : letters) {
		CLexicalSegment* const conjunction = findGrammaticalWord(position, CyrillicLetterA);
		if (conjunction == nullptr)
			continue;
		const CLexicalStructure::CArcs& adjacent = structure.GetOutgoing(conjunction->End);
		// A hyphen or closing sign that is the sole neighbour leaves no room for a conjunction, so
		// the word is replaced.
		if (adjacent.size() == 1 && HyphenAndClosers.Contains(adjacent[0]->Text)) {
			ConvertToAcronym(conjunction, TConversion::Replace);
			continue;
		}
		// Behind an initial or an abbreviation no sentence need begin.
		const int previousEnd = PositionBeforeSpaces(structure, position);
		// A word-like segment that ends with the dot shows that the dot may belong to an
		// abbreviation, so the capital needs another explanation than a new sentence. As that is
		// no proof, the acronym is marked as rare and the conjunction stays.
		if (conjunction->CaseTypes.Contains(Morphology::WCT_Upper) &&
		    structure.GetCharacterBefore(previousEnd) == u'.' &&
		    structure.HasIncomingSegmentOfKinds(WordLikeSegmentKinds, previousEnd))
			ConvertToAcronym(conjunction, TConversion::AddRare);
	}
}
