/*
 * Adds a footnote segment at a position of the graph when the text there looks like a reference
 * mark. That is either a short run of special signs up to a word separator, or a stretch set above
 * or below the line, which is tried only when the signs yield nothing. The position is left alone
 * when another reading already begins there, so the result depends on what was added to the graph
 * before.
 */
#include "lexical_models/FootnoteModel.h"

#include "dictionary/SemanticDictionary.h"
#include "foundation/Constants.h"
#include "lexical_models/TextCharacters.h"

using enum TLexicalSegmentKind;

// What a footnote may follow, and what is a better reading than one.
static constexpr CLexicalSegmentKindSet OtherReadings = {
	Word,     RigidForm, Acronym,    PersonalName, GeographicalName, StreetName, CompanyName,
	Initials, Footnote,  Expression, Space,        Paragraph,        LineBreak};
static constexpr CLexicalSegmentKindSet KindsBefore =
	OtherReadings | CLexicalSegmentKindSet{Number, Enumeration, Punctuator};

CFootnoteModel::CFootnoteModel(CPtr<const CContext> context)
	: CLexicalModel(Footnote, std::move(context)),
	  Disabled(GetDictionary() != nullptr && !GetDictionary()->ContainsLexemeText(LexicalClassReference))
{
}

// The end of the signs that begin there, an index in the text; the begin when there are none, or too many.
int CFootnoteModel::findMarkerRun(const CLexicalStructure& structure, int begin, int limit) const
{
	// The loop may take one sign more than this: a seventh makes the length 7, which fails the
	// test below, while six signs pass.
	constexpr int maxCount = 6;
	const std::u16string_view text = structure.GetText();
	int end = begin;
	while (end < limit && end - begin <= maxCount && EmergencySymbols.Contains(text[end]))
		++end;
	return end - begin <= maxCount && (end == limit || IsWordSeparator(text[end])) ? end : begin;
}

static bool isShifted(const CEngineTextWithFormatting& text, int index)
{
	constexpr std::uint32_t aboveOrBelowLine = 0x30;
	const int style = text.GetCharacterStyle(index);
	return style != CEngineTextWithFormatting::NoStyle && (text.Styles[style].Flags & aboveOrBelowLine) != 0;
}

// Reads the character before the index, so the index must be at least 1.
static bool isShiftAt(const CEngineTextWithFormatting& text, int index)
{
	return (CompareStyles(text, text.GetCharacterStyle(index - 1), text.GetCharacterStyle(index)) & SD_Index) != 0;
}

// The end of the stretch that begins there above or below the line; the begin when none does.
static int findFormattedMarkerEnd(const CEngineTextWithFormatting& text, int begin, int limit)
{
	// The end of a raised stretch is a shift, too, so the character itself must also be off the
	// line.
	if (begin <= 0 || begin >= text.Text.Length() || !isShiftAt(text, begin) || !isShifted(text, begin))
		return begin;
	int end = begin + 1;
	// The stretch ends at the next shift or at the limit; a line break inside rejects all of it.
	for (; end < limit && !isShiftAt(text, end); ++end) {
		if (IsLineBreak(text.Text[end]))
			return begin;
	}
	return end;
}

void CFootnoteModel::AddSegments(int position, CLexicalStructure& structure)
{
	const int freeLength = structure.GetFreeLength(position);
	if (Disabled || freeLength == 0 || !structure.HasIncomingSegmentOfKinds(KindsBefore, position) ||
	    structure.HasOutgoingSegmentOfKinds(OtherReadings, position))
		return;

	// Positions of the graph start at GetBegin(), indices in the text at 0.
	const int begin = position - structure.GetBegin();
	// Behind a punctuator that closes nothing, signs alone are not enough; only the formatting can
	// make a footnote there.
	const bool isAfterPunctuator = structure.HasIncomingSegmentOfKinds({Punctuator}, position) &&
	                               !FootnoteClosers.Contains(structure.GetCharacterBefore(position));
	int end = isAfterPunctuator ? begin : findMarkerRun(structure, begin, begin + freeLength);
	if (end == begin)
		end = findFormattedMarkerEnd(structure.AnalysedText, begin, begin + freeLength);
	const int length = end - begin;
	if (length == 0 || structure.HasSegmentOfKinds(OtherReadings, position, position + length))
		return;
	AddSimpleSegment(position, length, structure.GetText(position, position + length), LexicalClassReference, structure,
	                 TRarity::Plain);
}
