/*
 * Joins neighbouring segments of the lexical graph, such as numbers, acronyms and operators, into
 * longer expression segments. The constructor notes for each position which clues start there, and
 * Merge then runs a fixed list of passes, each on the graph that the earlier ones left. A segment
 * added through addSegment has its clues noted as well, so later passes can find it. An expression
 * that already exists is reused instead of doubled, and the parts it covers are deleted only if
 * the caller asks for that.
 */
#include "lexical/analysis/LexicalExpressionMerger.h"

#include "dictionary/SemanticDictionary.h"
#include "lexical/models/NumberModel.h"
#include "lexical/models/TextCharacters.h"

namespace ExpressionMerging {

bool IsExpressionOperand(const CSegment& segment)
{
	// Parts of composites and misspelled words are refused before their kind is looked at, so even
	// a number inside a composite is no operand. IsCompositePartOnly counts only once it has been
	// checked.
	if (segment.LeftCompositePart || segment.RightCompositePart ||
	    (segment.IsCompositePartOnly && segment.IsCompositePartChecked) || isMisspelled(segment))
		return false;
	constexpr int maxSymbolLength = 3;
	const int length = lengthOf(segment);
	if (segment.Kind == TKind::Number || segment.Kind == TKind::Acronym || segment.Kind == TKind::Expression)
		return true;
	// This answer is final for emergency segments: an unknown one of three characters is an
	// operand, one of four is not.
	if (segment.Kind == TKind::Emergency)
		return length <= maxSymbolLength || !isUnknown(segment);
	if (length == 1 && segment.IsWordLike() && segment.Kind != TKind::Footnote &&
	    !LettersSets::CurrencySymbols.ContainsAny(segment.Text))
		return true;
	// Ordinary dictionary words would turn plain prose into expressions, so they need a further
	// sign: at most three characters with upper case, a single character with idiomatic lexemes
	// only, or a place among the math function words.
	return isDictionaryWord(segment) &&
	       ((length <= maxSymbolLength && segment.CaseTypes.Contains(Morphology::WCT_Upper)) ||
	        (length == 1 && segment.HasOnlyIdiomaticLexemes()) || MathFunctionWords.Contains(segment.Text));
}

CLexicalExpressionMerger::CLexicalExpressionMerger(const LexicalAnalyser::CDictionaryContext& context,
                                                   CLexicalStructure& structure, CSettings settings, CXmlLog* log)
	: context(context),
	  structure(structure),
	  settings(settings),
	  log(log),
	  clues(structure.GetEnd() - structure.GetBegin()),
	  numberPrefixes(Languages::GetNumberPrefixes(context.Language)),
	  numberSeparators(Languages::GetNumberSeparators(context.Language))
{
	// Spaces are not among these kinds. Clues are indexed by the distance from the start of the
	// graph, so a graph that begins at 100 keeps those of position 103 at index 3.
	structure.ForEachPositionOfKinds(AnyWordSegmentKinds |
	                                     CLexicalSegmentKindSet{TKind::Punctuator, TKind::Paragraph, TKind::LineBreak},
	                                 [&](int position) {
										 for (const CSegment* segment : outgoing(position))
											 note(position, findClues(*segment));
									 });
}

void CLexicalExpressionMerger::Merge()
{
	using CMerger = CLexicalExpressionMerger;
	// The order matters, as a pass can take the results of earlier ones for its operands.
	// mergeListsInBrackets and mergeByOperators stand here twice and so appear twice in the log.
	static constexpr struct {
		std::u16string_view Name;
		void (CMerger::*Run)();
	} order[] = {
		{u"mergePrefixWithNumber", &CMerger::mergePrefixWithNumber},
		{u"mergeAjucentNumbers", &CMerger::mergeAjucentNumbers},
		{u"mergeNumbersByPunctuators", &CMerger::mergeNumbersByPunctuators},
		{u"mergeNumberByOperators", &CMerger::mergeNumberByOperators},
		{u"mergeAdjucentPrime", &CMerger::mergeAdjucentPrime},
		{u"mergeWordNumberComposites", &CMerger::mergeWordNumberComposites},
		{u"mergeListsInBrackets", &CMerger::mergeListsInBrackets},
		{u"mergeByOperators", &CMerger::mergeByOperators},
		{u"mergeByDot", &CMerger::mergeByDot},
		{u"mergeAdjucentMinus", &CMerger::mergeAdjucentMinus},
		{u"processListsOfShortNames", &CMerger::processListsOfShortNames},
		{u"mergePhoneNumbers", &CMerger::mergePhoneNumbers},
		{u"mergeExpressionAndBrackets", &CMerger::mergeExpressionAndBrackets},
		// Once more, for the operands that have been made since.
		{u"mergeListsInBrackets", &CMerger::mergeListsInBrackets},
		{u"mergeByOperators", &CMerger::mergeByOperators},
		{u"mergeEmails", &CMerger::mergeEmails},
		{u"expandByBrackets", &CMerger::expandByBrackets},
		{u"mergeGeoCoords", &CMerger::mergeGeoCoords},
	};
	for (const auto& step : order) {
		(this->*step.Run)();
		if (log != nullptr)
			structure.WriteToXmlLog(*log, context.Dictionary, u"LexicalStructure_After_" + CUnicodeString(step.Name));
	}
}

// --- Clues

auto CLexicalExpressionMerger::findClues(const CSegment& segment) const -> CClues
{
	const std::u16string_view text = segment.Text;
	if (text.empty() || segment.IsOverlay() || segment.Kind == TKind::Space)
		return {};
	// The only operators among letters are the likenesses of "×".
	const bool isWord = text.size() > 1 && LettersSets::Letters.Contains(text[0]);
	CClues found = isWord ? CClues() : findCluesOfSign(segment);
	// LeftCompositePart means that the composite goes on behind the segment, RightCompositePart
	// that it began before it. The first without the second therefore marks the start of a
	// composite.
	if (segment.LeftCompositePart && !segment.RightCompositePart)
		found.Add(TClue::CompositeStart);
	if (text == MailSign || text == MailWord)
		found.Add(TClue::MailSeparator);
	// A longer dictionary word leaves here with at most the two clues above, so it is not taken
	// for a number, acronym, address or degree.
	if (isWord && isDictionaryWord(segment))
		return found;

	if (segment.Kind == TKind::Number)
		found.Add(TClue::Number);
	if (segment.Kind == TKind::Acronym || segment.Lemma == LexicalClassAcronym)
		found.Add(TClue::Acronym);
	if (segment.Lemma == LexicalClassURL)
		found.Add(TClue::Address);
	if (DegreeSigns.ContainsAny(text))
		found.Add(TClue::Degree);
	return found;
}

auto CLexicalExpressionMerger::findCluesOfSign(const CSegment& segment) const -> CClues
{
	// The tests do not exclude each other: a full stop gets FullStop and, where the language
	// separates numbers with it, NumberSeparator too.
	CClues found;
	if (segment.Kind == TKind::Emergency && numberPrefixes.ContainsAll(segment.Text))
		found.Add(TClue::NumberPrefix);
	if (segment.Kind == TKind::Punctuator && numberSeparators.ContainsAll(segment.Text))
		found.Add(TClue::NumberSeparator);
	if (segment.Text == u":" || isOperatorSign(segment) || LettersSets::MathSymbols.ContainsAll(segment.Text))
		found.Add(TClue::Operator);
	if (QuoteLikeAccents.ContainsAll(segment.Text))
		found.Add(TClue::Prime);
	if (segment.Text == u".")
		found.Add(TClue::FullStop);
	if (const std::size_t pair = indexAmong(OpeningSigns, segment); pair != OpeningSigns.npos)
		found.Add(openingClue(pair));
	return found;
}

void CLexicalExpressionMerger::note(int position, CClues found)
{
	// Clues are only added here, and deleting a segment does not take its clue back. A clue thus
	// says that something may start at a position, and the graph itself has to confirm it.
	// allClues is the union over all positions.
	CClues& noted = clues[position - structure.GetBegin()];
	noted = noted | found;
	allClues = allClues | found;
}

// --- Looking around

bool CLexicalExpressionMerger::AreAllIncomingLeftCompositeParts(int position) const
{
	// The test for emptiness is needed because all_of is true for an empty range, and a position
	// that nothing leads to would pass.
	return !incoming(position).empty() && std::ranges::all_of(incoming(position), &CSegment::LeftCompositePart);
}

bool CLexicalExpressionMerger::AreAllOutgoingRightCompositeParts(int position) const
{
	return !outgoing(position).empty() && std::ranges::all_of(outgoing(position), &CSegment::RightCompositePart);
}

const CSegment* CLexicalExpressionMerger::findOnlySpace(const CSegments& segments)
{
	// Gives null as soon as there is an alternative to the space, not just when there is no space.
	return segments.size() == 1 && segments[0]->Kind == TKind::Space ? segments[0] : nullptr;
}

std::u16string_view CLexicalExpressionMerger::getExpandedText(int begin, int end) const
{
	const int first = structure.GetExpandedBegin(begin);
	// A negative length would turn into a huge unsigned count and take the rest of the text. With
	// a start of 12 and an end of 10 the result is empty instead.
	return structure.GetExpandedText().substr(first, std::max(structure.GetExpandedEnd(end) - first, 0));
}

static void StripSpacesAndInvalidCharacters(CUnicodeString& text)
{
	text.erase(std::remove_if(text.begin(), text.end(), IsBlank), text.end());
}

bool CLexicalExpressionMerger::isNumberWithoutBlanks(CUnicodeString text) const
{
	// Works on its own copy, so blanks between groups of digits do not count: "12 000" is tested
	// as "12000".
	StripSpacesAndInvalidCharacters(text);
	return IsNumber(context, text);
}

// The merged stretch has to qualify as well as its two sides, including what stands between them.
// Two numbers whose joint text is no number become a plain expression.
std::u16string_view CLexicalExpressionMerger::ChooseMergedClass(const CSegment& left, const CSegment& right) const
{
	const auto areBoth = [&](auto test) { return test(left) && test(right); };
	const auto isInCapitals = [](const CSegment& segment) {
		return segment.Kind == TKind::Acronym && segment.CaseTypes.Contains(Morphology::WCT_Upper);
	};
	if (areBoth(isInCapitals) && context.GetExtendedAlphabet().ContainsAll(getExpandedText(left.Begin, right.End)))
		return LexicalClassAcronym;
	if (areBoth(withLemma(LexicalClassNumber)) && isNumberWithoutBlanks(getExpandedText(left.Begin, right.End)))
		return LexicalClassNumber;
	return areBoth(withLemma(LexicalClassRomanNumber)) ? LexicalClassRomanNumber : LexicalClassExpression;
}

// --- Adding expressions

static TKind KindOfLexicalClass(std::u16string_view lemma)
{
	if (lemma == LexicalClassExpression || lemma == LexicalClassURL)
		return TKind::Expression;
	if (lemma == LexicalClassAcronym)
		return TKind::Acronym;
	if (lemma == LexicalClassNumber || lemma == LexicalClassRomanNumber)
		return TKind::Number;
	return lemma == LexicalClassEnumeration ? TKind::Enumeration : TKind::Emergency;
}

bool CLexicalExpressionMerger::findLexemes(CSegment& segment) const
{
	// Without a dictionary the segment is accepted with no lexemes. With one, a text that matches
	// no pattern of its class is refused, which makes CreateSegment return null.
	if (context.Dictionary == nullptr)
		return true;
	context.Dictionary->FindLexemePatternMatch(segment.Lemma, getExpandedText(segment.Begin, segment.End),
	                                           segment.Lexemes);
	return !segment.Lexemes.empty();
}

CLexicalSegmentPtr CLexicalExpressionMerger::CreateSegment(std::u16string_view lemma, CEdge begin, CEdge end) const
{
	// Lemma, begin and end have to be set before findLexemes, which looks up the lexemes by them.
	auto segment = std::make_unique<CSegment>(KindOfLexicalClass(lemma), begin.Position, end.Position);
	segment->Lemma = lemma;
	if (!findLexemes(*segment))
		return nullptr;
	const bool isAcronym = segment->Kind == TKind::Acronym;
	segment->Text = isAcronym || lemma == LexicalClassNumber ? getExpandedText(begin.Position, end.Position)
	                                                         : structure.GetText(begin.Position, end.Position);
	// Follows the choice of the text, because the case types are calculated from it.
	segment->CaseTypes = CalculateCapitalizationTypes(segment->Text);
	if (isAcronym)
		segment->ClassifyingCaseTypes = segment->CaseTypes;
	segment->RightCompositePart = begin.IsInComposite;
	segment->LeftCompositePart = end.IsInComposite;
	return segment;
}

CSegment* CLexicalExpressionMerger::addSegment(std::u16string_view lemma, CEdge begin, CEdge end)
{
	CLexicalSegmentPtr segment = CreateSegment(lemma, begin, end);
	CSegment* const added = segment.get();
	if (added != nullptr) {
		// Noted while the segment is still owned here. The raw pointer was taken earlier because
		// the move leaves `segment` empty.
		note(added->Begin, findClues(*added));
		structure.AddSegment(std::move(segment));
	}
	return added;
}

static auto isExpressionUpTo(std::u16string_view lemma, int end)
{
	// The lemma is captured as a view, so its characters have to outlive the predicate.
	return [lemma, end](const CSegment& segment) {
		return segment.End == end && segment.Lemma == lemma && segment.Kind == KindOfLexicalClass(lemma);
	};
}

CSegment* CLexicalExpressionMerger::AddExpressionSegment(std::u16string_view lemma, CEdge begin, CEdge end,
                                                         TParts parts)
{
	// Too long a span gives null and leaves the graph as it was.
	if (end.Position - begin.Position > MaxExpressionLength)
		return nullptr;
	// An existing expression is reused only if its composite flags agree too; MergeSegments is
	// less strict and compares just end, lemma and kind.
	CSegment* expression = FirstOf(outgoing(begin.Position), [&](const CSegment& segment) {
		return isExpressionUpTo(lemma, end.Position)(segment) && segment.RightCompositePart == begin.IsInComposite &&
		       segment.LeftCompositePart == end.IsInComposite;
	});
	if (expression == nullptr)
		expression = addSegment(lemma, begin, end);
	// The parts stay if the graph has a word over the same span, even when deletion was asked for.
	if (expression != nullptr && parts == TParts::Delete &&
	    !structure.HasSegmentOfKind(TKind::Word, begin.Position, end.Position))
		structure.DeleteRange(begin.Position, end.Position);
	return expression;
}

CSegment* CLexicalExpressionMerger::MergeSegments(const CSegment& left, const CSegment& right,
                                                  std::u16string_view lemma, TParts parts)
{
	const int begin = left.Begin, end = right.End;
	// The limit also protects the bit set in PruneInnerPaths: with a span no longer than
	// MaxExpressionLength, the inner offsets stay below its size.
	if (end - begin > MaxExpressionLength)
		return nullptr;
	CSegment* merged = FirstOf(outgoing(begin), isExpressionUpTo(lemma, end));
	if (merged == nullptr)
		merged = addSegment(lemma, left.RightCompositePart ? beginOf(left) : beginAt(begin),
		                    right.LeftCompositePart ? endOf(right) : endAt(end));
	if (merged != nullptr && parts == TParts::Delete)
		PruneInnerPaths(begin, end);
	return merged;
}

// Deletes the ways through a span, except those that a segment from outside needs.
void CLexicalExpressionMerger::PruneInnerPaths(int begin, int end)
{
	// Indexed by the distance from `begin`. The first sweep marks positions that a segment from
	// before the span leads to, and what follows from them; the second marks those with a way out
	// behind the span, and what leads to marked ones. In a span from 10 to 14 with ways over 11
	// and over 12, a segment from 12 to 15 marks 12 alone: the segment from 10 to 11 goes, the one
	// from 10 to 12 stays.
	std::bitset<MaxExpressionLength> isNeeded;
	const auto beginsOutside = [begin](const CSegment* segment) { return segment->Begin < begin; };
	const auto endsOutside = [end](const CSegment* segment) { return segment->End > end; };
	for (int position = begin + 1; position < end; ++position) {
		if (!isNeeded[position - begin] && std::ranges::none_of(incoming(position), beginsOutside))
			continue;
		isNeeded.set(position - begin);
		for (const CSegment* segment : outgoing(position)) {
			if (segment->End < end)
				isNeeded.set(segment->End - begin);
		}
	}
	// Has to run backwards, so that a mark set on an earlier position is still visited.
	for (int position = end - 1; position > begin; --position) {
		if (!isNeeded[position - begin] && std::ranges::none_of(outgoing(position), endsOutside))
			continue;
		isNeeded.set(position - begin);
		for (const CSegment* segment : incoming(position)) {
			if (segment->Begin > begin)
				isNeeded.set(segment->Begin - begin);
		}
	}
	// Segments that reach `end` directly are never needless, which keeps the merged expression
	// itself.
	const auto isNeedless = [&](const CSegment& segment) {
		return segment.End < end && !isNeeded[segment.End - begin];
	};
	// Searched afresh each time, because a deletion changes the list of outgoing segments.
	while (CSegment* segment = LastOf(outgoing(begin), isNeedless))
		structure.DeleteSegmentWithDeadEnds(segment);
}

} // namespace ExpressionMerging
