/*
 * Looks up how much a way of writing a word in capitals costs, for a part of speech, a lexeme or
 * one of its lexical variants. The constructor resolves two tables of the dictionary: a hash map
 * by lexeme number and a list sorted by a key made of part of speech and lemma type. The lookups
 * are independent of each other and none falls back on another; a missing entry is reported as
 * null or nullopt, so that a caller can tell it from a penalty of zero. The log puts the results
 * side by side.
 */
#include "dictionary/statistics/CapitalizationStatistics.h"

#include "dictionary/file/ObjectLog.h"
#include "modules/letters/Letters.h"

namespace {

// Both fields are references that are resolved from the address of this root, so it must be used
// in place and not from a copy.
struct CStatisticsRoot {
	std::int32_t Lexemes;
	std::int32_t PartsOfSpeech;
};

// Indexed by the value of TLemmaCapitalization, so the order must follow that enumeration.
constexpr std::u16string_view lemmaCapitalizationNames[] = {u"DLCT_Lowercase", u"DLCT_Uppercase", u"DLCT_Mixedcase",
                                                            u"DLCT_SpecialLexeme"};
// Indexed by TWordCapitalization in the same way; the log also takes the number of types from the
// length of this array.
constexpr std::u16string_view wordCapitalizationNames[] = {u"AWCT_Lowercase", u"AWCT_Uppercase", u"AWCT_Propercase",
                                                           u"AWCT_Mixedcase"};

} // namespace

CQuality CCapitalizationPenalties::GetPenaltyOfType(TWordCapitalization type) const
{
	switch (type) {
	case TWordCapitalization::Lowercase:
		return CQuality(lower);
	case TWordCapitalization::Uppercase:
		return CQuality(upper);
	case TWordCapitalization::Propercase:
		return CQuality(proper);
	case TWordCapitalization::Mixedcase:
		return CQuality(mixed);
	}
	GenerateInternalError("no such way to write a word");
}

CCapitalizationStatistics::CCapitalizationStatistics(const CSemanticDictionary& dictionary)
{
	const auto& root = GetStatisticsTable<CStatisticsRoot>(dictionary, TStatisticsTable::Capitalization);
	// May stay null if the dictionary has no such map; findLexeme allows for that.
	lexemes = ResolveOptionalReference<CCompiledHashMap<CLexemeCapitalization>>(&root, root.Lexemes);
	partsOfSpeech = ResolveList<CPartOfSpeechEntry>(&root, root.PartsOfSpeech);
}

TLemmaCapitalization CCapitalizationStatistics::GetLexemeCapitalizationType(const CLexeme& lexeme)
{
	const std::u16string_view lemma = lexeme.GetLemma();
	Verify(!lemma.empty(), "a lexeme has no lemma");
	// The mark decides before any letter is looked at, so capitals after it don't matter.
	if (lemma.front() == u'#')
		return TLemmaCapitalization::SpecialLexeme;

	bool hasUpper = false, hasLower = false;
	for (const char16_t character : lemma) {
		hasUpper = hasUpper || LettersSets::UppercaseLetters.Contains(character);
		hasLower = hasLower || LettersSets::LowercaseLetters.Contains(character);
	}
	// A lemma without letters, such as one of digits, also ends up here. Of the rest, "NATO" is
	// uppercase and "Paris" mixed.
	if (!hasUpper)
		return TLemmaCapitalization::Lowercase;
	// A single letter, as in "I", does not tell whether it is a name or an abbreviation.
	return hasLower || lemma.size() == 1 ? TLemmaCapitalization::Mixedcase : TLemmaCapitalization::Uppercase;
}

const CCapitalizationPenalties* CCapitalizationStatistics::FindPartOfSpeechEntry(TGrammeme partOfSpeech,
                                                                                 TLemmaCapitalization type) const
{
	// Four lemma types fit under each part of speech: part of speech 5 with type 2 gives 5 * 4 + 2
	// = 22, and 24 begins the next.
	const auto key = static_cast<std::int16_t>(partOfSpeech * 4 + static_cast<int>(type));
	// The binary search relies on the list being sorted by Key. It yields the first entry that is
	// not less, which may belong to another key, hence the comparison below.
	const auto entry = std::ranges::lower_bound(partsOfSpeech, key, {}, &CPartOfSpeechEntry::Key);
	return entry != partsOfSpeech.end() && entry->Key == key ? &entry->Penalties : nullptr;
}

const CLexemeCapitalization* CCapitalizationStatistics::findLexeme(const CLexeme& lexeme) const
{
	// A lexeme without a part of speech is treated as unknown, even if the map has its number.
	if (lexemes == nullptr || lexeme.GetPartOfSpeech() == UndefinedGrammeme)
		return nullptr;
	return lexemes->Find(static_cast<std::uint32_t>(lexeme.GetNumber()));
}

std::optional<CQuality> CCapitalizationStatistics::GetLexemePenalty(const CLexeme& lexeme,
                                                                    TWordCapitalization type) const
{
	const CLexemeCapitalization* entry = findLexeme(lexeme);
	return entry != nullptr ? std::optional(entry->Penalties.GetPenaltyOfType(type)) : std::nullopt;
}

std::optional<CQuality> CCapitalizationStatistics::GetLexicalVariantPenalty(const CLexeme& lexeme, int variant,
                                                                            TWordCapitalization type) const
{
	const CLexemeCapitalization* entry = findLexeme(lexeme);
	if (entry == nullptr)
		return std::nullopt;
	// The reference is resolved from the start of the map, not from the entry that holds it.
	const auto variants = ResolveList<CCapitalizationPenalties>(lexemes, entry->Variants);
	// The variant is a position counted from 0. The list may be shorter than that of the lexeme,
	// and a variant past its end has no penalty.
	return variant < std::ssize(variants) ? std::optional(variants[variant].GetPenaltyOfType(type)) : std::nullopt;
}

void CCapitalizationStatistics::WriteToXmlLog(CXmlLog& log, const CLexeme& lexeme) const
{
	if (!log.IsEnabled())
		return;
	// Writes a missing penalty as a word of its own, so that it isn't mistaken for zero.
	const auto addPenalty = [&](std::u16string_view name, std::optional<CQuality> penalty) {
		log.AddStringAttribute(name, penalty ? FixedPointToString(*penalty) : CUnicodeString(u"<empty>"));
	};
	const TLemmaCapitalization lemmaType = GetLexemeCapitalizationType(lexeme);
	log.AddStringAttribute(u"Lexeme CCT: ", lemmaCapitalizationNames[static_cast<int>(lemmaType)]);

	// Found once for all ways of writing, as the key depends on the lexeme alone.
	const CCapitalizationPenalties* partOfSpeech = FindPartOfSpeechEntry(lexeme.GetPartOfSpeech(), lemmaType);
	for (int i = 0; i < std::ssize(wordCapitalizationNames); ++i) {
		const auto type = static_cast<TWordCapitalization>(i);
		const std::u16string_view name = wordCapitalizationNames[i];
		addPenalty(Format(u"Part of speech %0 penalty", {name}),
		           partOfSpeech != nullptr ? std::optional(partOfSpeech->GetPenaltyOfType(type)) : std::nullopt);
		addPenalty(Format(u"Lexeme %0 penalty", {name}), GetLexemePenalty(lexeme, type));
	}

	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&lexeme);
	const std::span<const std::int32_t> variants = lexeme.GetLexicalVariants();
	// The position goes to the penalty lookup, while the value stored at it is the number of the
	// class, needed here just for the name.
	for (int variant = 0; variant < std::ssize(variants); ++variant) {
		const std::u16string_view className = GetDebugInfoOf(dictionary.GetClass(variants[variant])).Name();
		for (int i = 0; i < std::ssize(wordCapitalizationNames); ++i) {
			addPenalty(Format(u"LV %0 %1 penalty", {className, wordCapitalizationNames[i]}),
			           GetLexicalVariantPenalty(lexeme, variant, static_cast<TWordCapitalization>(i)));
		}
	}
}
