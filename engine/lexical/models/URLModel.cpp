/*
 * Finds web and mail addresses, file names and paths. findLength measures the run of address
 * characters, a pair of brackets around it is taken off, and classify judges the rest by its form
 * or, failing that, by its parts. The verdict decides how rare the new segment is and whether the
 * segments inside it are deleted. The parts are compared with segments already in the structure,
 * so the result depends on what has been added before.
 */
#include "lexical/models/URLModel.h"

#include "foundation/Constants.h"
#include "modules/letters/Letters.h"

using namespace Languages;

CURLModel::CURLModel(CPtr<const CContext> context)
	: CLexicalModel(TLexicalSegmentKind::Expression, std::move(context)), Alphabet(GetAlphabet(GetLanguage()))
{
}

static bool isInBrackets(std::u16string_view text)
{
	// At least one character must remain between the brackets. The two bracket lists are parallel:
	// the same index gives the partner.
	const std::size_t bracket = text.size() > 2 ? OpeningBrackets.find(text.front()) : OpeningBrackets.npos;
	return bracket != OpeningBrackets.npos && text.back() == ClosingBrackets[bracket];
}

void CURLModel::AddSegments(int position, CLexicalStructure& structure)
{
	const std::u16string_view text = structure.GetText().substr(position - structure.GetBegin());
	const int freeLength = structure.GetFreeLength(position);
	if (freeLength <= 0)
		return;
	// Behind a word a full stop or the like is its end, not the begin of an address.
	const auto isWord = [](const CLexicalSegment* segment) { return !segment->IsSeparator() && !segment->IsOverlay(); };
	if (URLSymbols.Contains(text.front()) && !URLInnerSymbols.Contains(text.front()) &&
	    std::ranges::any_of(structure.GetIncoming(position), isWord))
		return;

	const int length = findLength(text, freeLength);
	if (length == 0)
		return;
	const int bracketLength = isInBrackets(text.substr(0, length)) ? 1 : 0;
	const std::u16string_view rest = text.substr(bracketLength);
	// A run "(a.b)" of length 5 gives the candidate "a.b", one position further on. The segment
	// added at the end still covers all five characters. The rest goes on past the candidate,
	// because classify looks at what follows a drive letter.
	const CCandidate candidate = {rest.substr(0, length - 2 * bracketLength), rest, position + bracketLength,
	                              IsUnicodeSpace(structure.GetCharacterBefore(position))};
	const TVerdict verdict = classify(candidate, structure);
	if (verdict == TVerdict::NoAddress)
		return;
	// Deleting comes before adding, so that the new segment is not among those deleted.
	if (verdict == TVerdict::SureWithoutWords)
		structure.DeleteSegmentsInside(candidate.Position,
		                               candidate.Position + static_cast<int>(candidate.Text.size()));
	AddSimpleSegment(position, length, text.substr(0, length), LexicalClassURL, structure,
	                 verdict == TVerdict::Possible ? TRarity::Rare : TRarity::Plain);
}

// How far characters of addresses go, without punctuation at the end; 0 when that can't be an address.
int CURLModel::findLength(std::u16string_view text, int freeLength) const
{
	const auto isOwnLetter = [this](char16_t character) {
		return Alphabet.Contains(character) && !IsWordSeparator(character);
	};
	// In an endless row every word looks this far, so the walk does nothing but find the end.
	constexpr int maxLength = 2001;
	// One more than the maximum is walked, so that a run of 2001 characters can be told from a
	// longer one, which is refused.
	const int limit = std::min(freeLength, maxLength + 1);
	int length = 0;
	while (length < limit && (URLChars.Contains(text[length]) || isOwnLetter(text[length])))
		++length;
	// The alphabet may hold digits, so they are taken out: signs and digits alone, as in "12.50",
	// make no address.
	const auto isLetter = [&](char16_t character) {
		return LatinLetters.Contains(character) ||
		       (isOwnLetter(character) && !Unicode::GetDigits().Contains(character));
	};
	const std::u16string_view run = text.substr(0, length);
	if (length > maxLength || !URLSymbols.ContainsAny(run) || std::ranges::none_of(run, isLetter))
		return 0;
	// Shorter runs keep their last sign, or "C:" could lose its colon before classify sees it.
	if (length > 2) {
		while (length > 0 && IsWordSeparator(text[length - 1]) && !URLInnerSymbols.Contains(text[length - 1]))
			--length;
	}
	// An address must not stop in the middle of a word. At the free length the next character is
	// not read.
	return length == freeLength || IsWordSeparator(text[length]) ? length : 0;
}

static bool isSuffix(std::u16string_view text) { return FileExtensions.ContainsNoCase(text); }

static bool isLowerLatin(std::u16string_view text)
{
	return std::ranges::all_of(text, [](char16_t character) { return character >= u'a' && character <= u'z'; });
}

// "http:/", "C:\".
static bool hasScheme(std::u16string_view text)
{
	std::size_t colon = text.find(u":/");
	if (colon == text.npos)
		colon = text.find(u":\\");
	// Letters and spaces are all that may stand before the colon, so "C:\" passes and "a1:/" does
	// not.
	return colon != text.npos && std::ranges::all_of(text.substr(0, colon), [](char16_t character) {
			   return character == u' ' || LatinLetters.Contains(character);
		   });
}

static bool hasSystemFolder(std::u16string_view text)
{
	constexpr std::u16string_view folders[] = {u"bin", u"usr",  u"sbin", u"etc", u"var",
	                                           u"dev", u"proc", u"tmp",  u"opt", u"mnt"};
	if (text.find(u'/') == text.npos)
		return false;
	for (const std::u16string_view folder : folders) {
		// If the folder is not found, the end wraps around, but it is not used before begin has
		// been checked.
		const std::size_t begin = text.find(folder), end = begin + folder.size();
		// The name must fill a whole step of the path: "/usr/bin" passes, "/cabin" does not.
		if (begin != text.npos)
			return (begin == 0 || text[begin - 1] == u'/') && (end == text.size() || text[end] == u'/');
	}
	return false;
}

static bool isMailAddress(std::u16string_view text)
{
	const std::size_t at = text.find(u'@');
	// The first "@" divides the text, and the size test refuses one that stands alone.
	return at != text.npos && text.size() >= 2 && EmailChars.ContainsAll(text.substr(0, at)) &&
	       EmailChars.ContainsAll(text.substr(at + 1));
}

CURLModel::TVerdict CURLModel::classify(const CCandidate& candidate, CLexicalStructure& structure) const
{
	const std::u16string_view text = candidate.Text;
	if (text.empty())
		return TVerdict::NoAddress;
	// The clearest forms come first, as the first match decides. Known file extensions are caught
	// here, which leaves the unknown ones to the two tests below.
	if ((text.size() > 3 && text.starts_with(u"\\\\")) || (text.starts_with(u'.') && isSuffix(text.substr(1))) ||
	    (text.starts_with(u"*.") && isSuffix(text.substr(2))) || hasScheme(text) || hasSystemFolder(text))
		return TVerdict::SureWithoutWords;
	// Two or three small letters behind "*.", as in "*.abc".
	if ((text.size() == 4 || text.size() == 5) && text.starts_with(u"*.") && isLowerLatin(text.substr(2)))
		return TVerdict::Sure;
	if ((text.size() == 3 || text.size() == 4) && text.starts_with(u'.') && isLowerLatin(text.substr(1)) &&
	    candidate.FollowsSpace)
		return TVerdict::Possible;
	// Matches "C: drive": the word begins at index 3 of the rest, and eight characters are needed
	// to hold it.
	const bool isDrive = text.size() == 2 && text[1] == u':' && LatinLetters.Contains(text[0]) &&
	                     candidate.Rest.size() >= 8 && candidate.Rest.substr(3, 5) == u"drive";
	if (isDrive || isMailAddress(text))
		return TVerdict::Possible;
	return classifyByParts(candidate, structure);
}

template <class TVisit>
static void forEachPart(std::u16string_view text, std::u16string_view separators, TVisit visit)
{
	// The "<=" gives an empty last part when the text ends in a separator: "a.b." is visited as
	// "a", "b" and "". The last part matters to classifyByParts.
	for (std::size_t begin = 0; begin <= text.size();) {
		const std::size_t end = std::min(text.find_first_of(separators, begin), text.size());
		visit(begin, text.substr(begin, end - begin));
		begin = end + 1;
	}
}

// Something with dots in it is an address if its parts look like those of one, above all the last.
CURLModel::TVerdict CURLModel::classifyByParts(const CCandidate& candidate, CLexicalStructure& structure) const
{
	const std::u16string_view text = candidate.Text;
	constexpr std::u16string_view separators = u"@.\\";
	// A slash is not among these separators, so "and/or" is no address.
	if (text.find_first_of(separators) == text.npos)
		return TVerdict::NoAddress;

	const bool hasOwnLetters = !Context->IsLanguage({PL_Chinese, PL_Japanese});
	int wordCount = 0, knownCount = 0;
	bool isNextKnown = false, hasSuffix = false;
	std::u16string_view last;
	forEachPart(text, separators, [&](std::size_t index, std::u16string_view part) {
		last = part;
		// Parts of one character don't count as words, but they can still be the last part, which
		// is why that is stored first.
		if (part.size() < 2)
			return;
		wordCount += LatinLetters.ContainsAny(part) || (hasOwnLetters && Alphabet.ContainsAny(part));
		const int begin = candidate.Position + static_cast<int>(index), end = begin + static_cast<int>(part.size());
		// A part is known if a segment covers exactly its characters. "www" is left out, so that
		// it speaks for an address even if it has a segment.
		knownCount += structure.HasArc(begin, end) && part != u"www";
		// True if a segment takes in the separator behind a part as well, as one for an
		// abbreviation with its full stop would.
		isNextKnown |= index + part.size() < text.size() && structure.HasArc(begin, end + 1);
		forEachPart(part, u"/", [&](std::size_t, std::u16string_view name) { hasSuffix |= isSuffix(name); });
	});

	const bool isLastSuffix = isSuffix(last);
	const bool isLastWord = !isLastSuffix && last.size() > 3 && Alphabet.ContainsAll(last);
	const bool isLastPunctuation =
		!isLastSuffix && !isLastWord && GetInterwordPunctuators(GetLanguage()).ContainsAll(last);
	wordCount -= isLastWord || isLastPunctuation;
	if (!hasSuffix && wordCount <= 2) {
		const bool isLastCapitalized = !last.empty() && Unicode::GetSymbolCase(last.front()) == Unicode::SC_Upper;
		// A capital behind the full stop suggests that a space was forgotten between sentences. An
		// underscore or a slash speaks against that.
		const bool beginsSentence = isLastCapitalized && (!isNextKnown || isLastWord) && !isLastSuffix &&
		                            text.find_first_of(u"_/") == text.npos;
		if (wordCount < 2 || beginsSentence || isLastPunctuation || text.find(u"...") != text.npos)
			return TVerdict::NoAddress;
	}

	const int end = candidate.Position + static_cast<int>(text.size());
	// With three or more words unknown to the structure, readings of the pieces are worth little.
	// They go before the number test below, which sees what is left.
	if (wordCount > knownCount + 2) {
		structure.DeleteSegmentsStartingAt(candidate.Position);
		structure.DeleteSegmentsInside(candidate.Position, end);
	}
	if (structure.HasSegmentWithLemma(LexicalClassNumber, candidate.Position, end))
		return TVerdict::NoAddress;
	// Two words without a suffix at the end are possible only, which AddSegments turns into a rare
	// segment.
	return wordCount > 2 || isLastSuffix ? TVerdict::Sure : TVerdict::Possible;
}
