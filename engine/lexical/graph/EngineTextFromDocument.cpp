/*
 * Builds the engine's text from a range of a text document. The constructor takes the plain text
 * first, then walks the style runs to give each character a style index, and then collects the
 * attributes that mark stretches. Offsets in the document become indexes into the plain text by
 * subtracting the offset of the range's begin. The text has to be there before the styles are
 * read, because their number is checked against its length.
 */
#include "foundation/OptionStore.h"
#include "lexical/graph/EngineTextWithFormatting.h"
#include "sembra/TextDocument.h"

using namespace Text;

using CRange = CEngineTextWithFormatting::CRange;
using CRanges = CEngineTextWithFormatting::CRanges;

namespace {

// Numbers values in the order in which they come.
template <class T>
class CNumbering {
public:
	std::pair<int, bool> GetNumber(const T& value) // and whether it is a new one
	{
		// The size is taken before the insertion, so numbers run from 0 without gaps, and a known
		// value keeps its old number. The values red, black, red give 0, 1, 0.
		const auto [place, isNew] = numbers.try_emplace(value, static_cast<int>(numbers.size()));
		return {place->second, isNew};
	}

private:
	CSortedMap<T, int> numbers;
};

bool isImportedFromOCR(const ITextDocument& document)
{
	// Stays false when the document has no metadata or the metadata lacks this value.
	bool isImported = false;
	if (const auto metadata = QueryInterface<IMetadataInfo>(document.GetAttribute(TextAttributes::MetadataInfo))) {
		if (const std::optional<CUnicodeString> value = metadata->FindValue(u"isocrimport"))
			ParseSwitch(*value, isImported);
	}
	return isImported;
}

void readStyles(CEngineTextWithFormatting& text, const ITextPosition& begin, const ITextPosition& end)
{
	const ITextDocument& document = begin.GetDocument();
	CNumbering<CTextColors> colors;
	CNumbering<CTextFont> fonts;
	// A style is known by its flags, colour number and font number, so separate runs that look
	// alike share one entry. A number is new exactly when an entry is added to the text's styles,
	// which keeps it equal to the index there. This needs the list to be empty at the start.
	CNumbering<std::array<std::uint32_t, 3>> styles;
	text.CharacterStyles.reserve(text.Text.size());
	for (CPtr<ITextPosition> runBegin = begin.Clone(); runBegin->Compare(end) < 0;) {
		const CTextStyle& style = document.GetStyle(*runBegin);
		const int color = colors.GetNumber(style.Colors).first, font = fonts.GetNumber(style.Font).first;
		const auto [number, isNew] =
			styles.GetNumber({style.Flags, static_cast<std::uint32_t>(color), static_cast<std::uint32_t>(font)});
		if (isNew)
			text.Styles.push_back({style.Flags, color, font});

		// A style may go on behind the range, so the last run is cut at its end. Otherwise there
		// would be more character styles than characters.
		CPtr<ITextPosition> runEnd = document.FindStyleBoundary(*runBegin);
		if (runEnd->Compare(end) > 0)
			runEnd->Assign(end);
		text.CharacterStyles.insert(text.CharacterStyles.end(), runBegin->GetDistanceTo(*runEnd), number);
		runBegin = std::move(runEnd);
	}
	Verify(text.CharacterStyles.size() == text.Text.size(), "the styles of a document don't cover its text");
}

// Where attributes stand between two places, counted from the first one.
class CAttributeReader {
public:
	// Keeps references only, so both positions must outlive the reader.
	CAttributeReader(const ITextPosition& begin, const ITextPosition& end) : begin(begin), end(end) {}

	// Calls action(range, object) for each occurrence.
	template <class TAction>
	void ForEach(std::u16string_view name, TAction action) const
	{
		// With an origin of 100, an occurrence from 105 to 108 becomes the range from 5 to 8.
		const int origin = begin.GetOffset();
		for (const CAttributeOccurrence& occurrence : begin.GetDocument().GetOccurrences(name, begin, end))
			action(CRange{occurrence.Begin - origin, occurrence.End - origin}, occurrence.Object);
	}
	void AddRanges(std::u16string_view name, CRanges& ranges) const
	{
		ForEach(name, [&](CRange range, const auto&) { ranges.push_back(range); });
	}

private:
	const ITextPosition& begin;
	const ITextPosition& end;
};

void readTranslationMarks(CEngineTextWithFormatting& text, const CAttributeReader& attributes)
{
	// What a user chose for the words of an earlier translation.
	attributes.ForEach(TextAttributes::WordInParallelText, [&](CRange range, const CPtr<IObject>& attribute) {
		const auto& word = TextAttributes::As<TextAttributes::IWordInParallelText>(attribute);
		if (!word.IsMarked())
			return;
		switch (word.GetChoice(word.GetCurrentChoice()).Kind) {
		case TextAttributes::WCK_Transliterate:
			text.MarkedForTransliteration.push_back(range);
			break;
		case TextAttributes::WCK_DoNotTranslate:
			text.MarkedToNotTranslate.push_back(range);
			break;
		case TextAttributes::WCK_Variant:
			break;
		}
	});
	attributes.AddRanges(TextAttributes::UntranslatableText, text.MarkedToNotTranslate);
	attributes.AddRanges(TextAttributes::TransliterateText, text.MarkedForTransliteration);
	// Each list is filled from two sources, one behind the other, so the begins may be out of
	// order. FindRange searches by halving, and an archive with unsorted ranges is rejected when
	// it is read.
	for (CRanges* ranges : {&text.MarkedForTransliteration, &text.MarkedToNotTranslate})
		std::ranges::stable_sort(*ranges, {}, &CRange::Begin);
}

} // namespace

CEngineTextWithFormatting::CEngineTextWithFormatting(const ITextPosition& begin, const ITextPosition& end)
{
	const ITextDocument& document = begin.GetDocument();
	Verify(&document == &end.GetDocument() && begin.Compare(end) <= 0, "a range that ends before it begins");
	// An empty range leaves all members at their defaults, with no styles and the OCR flag off.
	if (begin.Equals(end))
		return;

	Text = document.GetPlainText(begin, end);
	IsImportedFromOCR = isImportedFromOCR(document);
	readStyles(*this, begin, end);
	const CAttributeReader attributes(begin, end);
	attributes.AddRanges(TextAttributes::PossibleEnumeration, EnumerationRanges);
	attributes.AddRanges(TextAttributes::Link, LinkRanges);
	readTranslationMarks(*this, attributes);
	attributes.ForEach(TextAttributes::SymbolVariants, [&](CRange range, const CPtr<IObject>& attribute) {
		// Each variant gets an entry of its own with the same range, so three variants of one
		// place make three entries.
		for (const std::u16string& variant :
		     TextAttributes::As<TextAttributes::ISymbolVariants>(attribute).GetVariants())
			AlternativeTexts.push_back({range.Begin, range.End, std::u16string_view(variant)});
	});
}
