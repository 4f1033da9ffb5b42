/*
 * Finds how far a number reaches from the start of a text, and which shorter numbers could be read
 * there instead. A scanner skips one prefix, walks over digits and the separators between them,
 * notes where groups of digits end, and then decides about what follows the last digit. Roman
 * numbers are checked apart from this, by their letters alone.
 */
#include "lexical_models/NumberRecognition.h"

using LexicalAnalyser::CDictionaryContext;

namespace {

constexpr std::u16string_view stopSymbols = u"%$№£€—";

// Serves a single call of Recognize, since the position moves on and is not reset.
class CNumberScanner {
public:
	CNumberScanner(const CDictionaryContext& context, std::u16string_view text) : context(context), text(text)
	{
		if (!text.empty() && (isIn(Languages::GetNumberPrefixes, text[0]) || text[0] == u'~'))
			position = 1;
	}

	int Recognize(CNumberSyntax syntax, CShortArray<int, 8>& shorterLengths)
	{
		collectDigits(syntax, shorterLengths);
		if (digitsEnd == 0)
			return 0;
		keepSensibleEnds(shorterLengths);

		// The scan went past separators that no digit follows, so they don't belong to the number.
		// The exception is a German ordinal: for "3." the digits end at 1 and the scan at 2, so
		// the answer is 2 and 1 remains as a shorter reading.
		const bool hasSeparatorsBehind = digitsEnd < position;
		if (hasSeparatorsBehind) {
			const bool isOrdinal = syntax.IsGerman && position == digitsEnd + 1 && text[digitsEnd] == u'.';
			if (!isOrdinal)
				return digitsEnd;
			shorterLengths.push_back(digitsEnd);
			shorterLengths.push_back(position);
			return position;
		}
		// A suffix is taken into the number unless it is a stop symbol. Without spaces between
		// words the suffix may belong to the next word, so the digits alone are kept as well.
		if (position < length() && isIn(Languages::GetNumberSuffixes, text[position])) {
			const bool isStop = stopSymbols.find(text[position]) != stopSymbols.npos;
			if (isStop || syntax.IsCJK)
				shorterLengths.push_back(digitsEnd);
			return isStop ? digitsEnd : position + 1;
		}
		return position;
	}

private:
	const CDictionaryContext& context;
	const std::u16string_view text;
	int position = 0;
	int digitsEnd = 0; // behind the last digit

	int length() const { return static_cast<int>(text.size()); }
	bool isIn(const CUnicodeSet& (*getSet)(std::uint16_t), char16_t character) const
	{
		return getSet(context.Language).Contains(character);
	}
	bool isDigit(char16_t character) const
	{
		constexpr char16_t firstNumberForm = 0x2150, lastNumberForm = 0x218E; // fractions and Roman numbers
		return (character >= u'0' && character <= u'9') ||
		       (character >= firstNumberForm && character <= lastNumberForm) || isIn(Languages::GetDigits, character);
	}
	bool isSeparator(char16_t character) const
	{
		constexpr std::u16string_view betweenFactors = u"xхXХ…";
		return !IsUnicodeSpace(character) && LexicalAnalyser::IsValidTextCharacter(character) &&
		       (isIn(Languages::GetNumberSeparators, character) ||
		        betweenFactors.find(character) != betweenFactors.npos);
	}

	void collectDigits(CNumberSyntax syntax, CShortArray<int, 8>& ends)
	{
		// Before the first digit nothing else is accepted. After it, "1,234,567" notes the ends 1
		// and 5 if the comma separates words, and leaves digitsEnd at 9.
		for (; position < length(); ++position) {
			if (isDigit(text[position])) {
				const bool isNewGroup = position != digitsEnd && digitsEnd > 0;
				if (isNewGroup && (syntax.IsCJK || context.IsWordSeparator(text[digitsEnd])))
					ends.push_back(digitsEnd);
				digitsEnd = position + 1;
			} else if (digitsEnd == 0 || !isSeparator(text[position]) ||
			           (position > digitsEnd && !isInDashOrEllipsis())) {
				return;
			}
		}
	}

	// Only these consist of several separators.
	bool isInDashOrEllipsis() const
	{
		// Asked only behind a digit and a first separator, so there is a character before the
		// position.
		const std::u16string_view pair = text.substr(position - 1, 2);
		if (pair == u"--")
			return true;
		// Two full stops need a third on either side: "1...5" is walked through to the 5, "1..5"
		// stops at the second stop.
		return pair == u".." && ((position < length() - 1 && text[position + 1] == u'.') ||
		                         (position >= 2 && text[position - 2] == u'.'));
	}

	// Digits may end at each comma; of other places only the last one counts.
	void keepSensibleEnds(CShortArray<int, 8>& ends) const
	{
		if (ends.empty())
			return;
		const int last = ends.back();
		// The last end is outside the range and put back behind those that stay. Ends at "-", ","
		// and "-" in "1-2,3-4" are 1, 3 and 5; of these 3 and 5 remain.
		int* const end = std::remove_if(ends.begin(), ends.end() - 1, [this](int end) { return text[end] != u','; });
		*end = last;
		ends.resize(static_cast<int>(end - ends.begin()) + 1);
	}
};

bool isSimpleRomanNumber(std::u16string_view text)
{
	const auto consistsOf = [text](const auto& contains) { return std::all_of(text.begin(), text.end(), contains); };
	// The tests for all letters would hold for an empty text.
	if (text.empty())
		return false;
	if (consistsOf([](char16_t character) { return LettersSets::LetterNumerals.Contains(character); }))
		return true;
	// Typed in Cyrillic letters.
	if (text == u"хх" || text == u"ххх" || text == u"Х" || text == u"ХХ" || text == u"ХХХ")
		return true;

	const auto isOneOf = [](std::u16string_view letters) {
		return [letters](char16_t character) { return letters.find(character) != letters.npos; };
	};
	const bool isLower = consistsOf(isOneOf(u"ivx"));
	if (!isLower && !consistsOf(isOneOf(u"IVX")))
		return false;
	const char16_t ten = isLower ? u'x' : u'X';
	// "xxix" has two tens and the rest "ix"; "xxx" has three and no rest. "xxxi" fails, because
	// three tens allow no units.
	const std::size_t tens = std::min(text.find_first_not_of(ten), text.size());
	static constexpr std::u16string_view units[] = {u"",  u"i",  u"ii",  u"iii",  u"iv",
	                                                u"v", u"vi", u"vii", u"viii", u"ix"};
	CUnicodeString rest = text.substr(tens);
	rest.MakeLower();
	return std::ranges::find(units, std::u16string_view(rest)) != std::end(units) &&
	       (tens < 3 || (tens == 3 && rest.empty()));
}

} // namespace

int RecognizeNumber(const CDictionaryContext& context, std::u16string_view text, CNumberSyntax syntax,
                    CShortArray<int, 8>& shorterLengths)
{
	return CNumberScanner(context, text).Recognize(syntax, shorterLengths);
}

bool IsNumber(const CDictionaryContext& context, std::u16string_view text)
{
	CShortArray<int, 8> shorterLengths;
	const CNumberSyntax syntax{context.GetPrimaryLanguage() == Languages::PL_German, false};
	return !text.empty() && RecognizeNumber(context, text, syntax, shorterLengths) == static_cast<int>(text.size());
}

bool IsRomanNumber(std::u16string_view text)
{
	// Each part between the signs must be a number itself, so "X-" fails at its empty second part.
	for (;;) {
		const std::size_t end = text.find_first_of(u"-/");
		if (!isSimpleRomanNumber(text.substr(0, end)))
			return false;
		if (end == text.npos)
			return true;
		text.remove_prefix(end + 1);
	}
}
