/*
 * Finds footnote marks, either a short run of special signs or a stretch set above or below the
 * line, and adds them as footnote segments. AddSegments requires a fitting segment before the mark
 * and no better reading of the mark itself, so it depends on what other models have added by then.
 * Signs are tried first and the formatting second.
 */
#include "lexical/models/FootnoteModel.h"

#include "dictionary/SemanticDictionary.h"
#include "foundation/Constants.h"
#include "lexical/models/TextCharacters.h"

using enum TLexicalSegmentKind;

// What a footnote may follow, and what is a better reading than one.
static constexpr CLexicalSegmentKindSet OtherReadings = {
	Word,     RigidForm, Acronym,    PersonalName, GeographicalName, StreetName, CompanyName,
	Initials, Footnote,  Expression, Space,        Paragraph,        LineBreak};
// These three may stand before a footnote but do not rule one out, so a shifted "1" can be a
// number and a footnote at once.
static constexpr CLexicalSegmentKindSet KindsBefore =
	OtherReadings | CLexicalSegmentKindSet{Number, Enumeration, Punctuator};

// A dictionary without the lexeme for references switches the model off; having no dictionary at
// all leaves it on.
CFootnoteModel::CFootnoteModel(CPtr<const CContext> context)
	: CLexicalModel(Footnote, std::move(context)),
	  Disabled(GetDictionary() != nullptr && !GetDictionary()->ContainsLexemeText(LexicalClassReference))
{
}

// Of the signs that the text begins with; 0 when there are none, or too many.
int CFootnoteModel::findMarkerLength(std::u16string_view text) const
{
	constexpr std::size_t maxLength = 6;
	std::size_t length = 0;
	// The loop may count one sign beyond the limit, which tells six signs from too many: six give
	// 6, seven give 0.
	while (length < text.size() && length <= maxLength && EmergencySymbols.Contains(text[length]))
		++length;
	const bool isWhole = length == text.size() || IsWordSeparator(text[length]);
	return isWhole && length <= maxLength ? static_cast<int>(length) : 0;
}

static bool isShifted(const CEngineTextWithFormatting& text, int index)
{
	constexpr std::uint32_t aboveOrBelowLine = 0x30;
	const int style = text.GetCharacterStyle(index);
	// NoStyle is no index into Styles, so it has to be tested first.
	return style != CEngineTextWithFormatting::NoStyle && (text.Styles[style].Flags & aboveOrBelowLine) != 0;
}

// Of the stretch above or below the line that begins there; 0 when none does.
static int findShiftedLength(const CLexicalStructure& structure, int position, std::u16string_view text)
{
	if (!structure.IsIndexChangeAt(position) || !isShifted(structure.AnalysedText, position - structure.GetBegin()))
		return 0;
	int length = 1;
	// The stretch lasts until the next change or the end of the text; a line break inside it
	// rejects the whole.
	for (; length < static_cast<int>(text.size()) && !structure.IsIndexChangeAt(position + length); ++length) {
		if (IsLineBreak(text[length]))
			return 0;
	}
	return length;
}

void CFootnoteModel::AddSegments(int position, CLexicalStructure& structure)
{
	const std::u16string_view text = structure.GetText(position, position + structure.GetFreeLength(position));
	if (Disabled || text.empty() || !structure.HasIncomingSegmentOfKinds(KindsBefore, position) ||
	    structure.HasOutgoingSegmentOfKinds(OtherReadings, position))
		return;

	// Behind punctuation that is not in FootnoteClosers, signs do not count and only the
	// formatting can show a footnote.
	const bool isAfterPunctuator = structure.HasIncomingSegmentOfKinds({Punctuator}, position) &&
	                               !FootnoteClosers.Contains(structure.GetCharacterBefore(position));
	int length = isAfterPunctuator ? 0 : findMarkerLength(text);
	if (length == 0)
		length = findShiftedLength(structure, position, text);
	if (length == 0 || structure.HasSegmentOfKinds(OtherReadings, position, position + length))
		return;
	AddSimpleSegment(position, length, text.substr(0, length), LexicalClassReference, structure, TRarity::Plain);
}
