/*
 * Answers questions about the words of a language from its lexicon: what a written word may be,
 * how it splits, what an unknown word probably is and which paradigms a lemma has. AnalyseWord is
 * the centre: it strips marks, looks for lexicon words and numbers, and turns to compounds, whose
 * parts go through the same searches by way of a CPartReader that remembers them. SegmentText,
 * SplitWord and GetParadigms build on it. Prediction takes another way and weighs inflections by
 * the endings of known words. Results go into arrays that the caller passes in.
 */
#include "modules/morphology/Language.h"

namespace Morphology {

CLanguage::CLanguage(std::u16string_view lexiconFile) : lexicon(lexiconFile)
{
	// With fewer than two categories the table stays empty, and CanOccurTogether answers false to
	// everything.
	if (lexicon.CategoryBits.size() < 2)
		return;
	// Values count from 1 and 0 stands for no value, hence one more row and column than there are
	// values.
	pairsOfFirstCategories.assign(lexicon.CategoryBits[0].Count + 1,
	                              std::vector<bool>(lexicon.CategoryBits[1].Count + 1));
	for (const CGrammarValue& value : lexicon.GrammarValues) {
		for (int second = 1; second <= lexicon.CategoryBits[1].Count; ++second) {
			// A grammar value may have several values of one category at once, so each is tested
			// by itself.
			if (value.HasValue({1, second}))
				pairsOfFirstCategories[value.GetValue(0)][second] = true;
		}
	}
}

// ---------------------------------------------------------------------------------------------------------------------
// Grammar values

std::span<const CUnicodeString> CLanguage::GetValueNames(int category) const
{
	Verify(category >= 0 && category < static_cast<int>(lexicon.ValueNames.size()), "no such category");
	return lexicon.ValueNames[category];
}

std::optional<CCategoryValue> CLanguage::FindValue(std::u16string_view name) const
{
	for (int category = 0; category < static_cast<int>(lexicon.ValueNames.size()); ++category) {
		const std::vector<CUnicodeString>& names = lexicon.ValueNames[category];
		// Entry 0 names no value and is skipped, which requires each list to have it. If two
		// categories share a name, the lower category wins.
		const auto found = std::find(names.begin() + 1, names.end(), name);
		if (found != names.end())
			return CCategoryValue{category, static_cast<int>(found - names.begin())};
	}
	return std::nullopt;
}

// Value 3 of category 2 has the code 2 * 256 + 3 = 515, and DecodeValue gets back 515 / 256 = 2
// and 515 % 256 = 3. This holds as long as values stay below 256.
static constexpr int ValueCodesOfCategory = 256;

std::int32_t CLanguage::GetValueCode(CCategoryValue value) const
{
	return value.Category * ValueCodesOfCategory + value.Value;
}

std::optional<CCategoryValue> CLanguage::DecodeValue(std::int32_t code) const
{
	const CCategoryValue value{code / ValueCodesOfCategory, code % ValueCodesOfCategory};
	// The order of the tests matters: a negative code or an unknown category ends them before
	// CategoryBits is indexed. A code such as 512, category 2 with value 0, names no value and is
	// refused.
	const bool isKnown = code >= 0 && value.Category < static_cast<int>(lexicon.CategoryBits.size()) &&
	                     value.Value > 0 && value.Value <= lexicon.CategoryBits[value.Category].Count;
	return isKnown ? std::optional(value) : std::nullopt;
}

// True when some grammar value of the lexicon has both, the first from category 0 and the second
// from category 1. Numbers outside the table give false, since the bounds are tested before each
// index is used.
bool CLanguage::CanOccurTogether(int partOfSpeech, int value) const
{
	return partOfSpeech >= 0 && partOfSpeech < static_cast<int>(pairsOfFirstCategories.size()) && value >= 0 &&
	       value < static_cast<int>(pairsOfFirstCategories[partOfSpeech].size()) &&
	       pairsOfFirstCategories[partOfSpeech][value];
}

// The place of a number is its category, and 0 leaves that category unset: {2, 0, 1} sets value 2
// of category 0 and value 1 of category 2.
CGrammarValue CLanguage::CreateGrammarValue(std::span<const std::int32_t> values) const
{
	Verify(values.size() <= lexicon.CategoryBits.size(), "more values than categories");
	CGrammarValue result = CreateGrammarValue();
	for (int category = 0; category < static_cast<int>(values.size()); ++category) {
		Verify(values[category] >= 0 && values[category] <= lexicon.CategoryBits[category].Count, "no such value");
		if (values[category] != 0)
			result.AddValue({category, values[category]});
	}
	return result;
}

// Here 0 means that the caller doesn't care. An empty result tells that no form can match, which
// differs from a filter without restrictions. Two values are passed on even if both are 0, so the
// lexicon must have at least two categories.
std::optional<CGrammarValue> CLanguage::CreateFormFilter(int partOfSpeech, int value) const
{
	if (partOfSpeech != 0 && value != 0 && !CanOccurTogether(partOfSpeech, value))
		return std::nullopt;
	const std::int32_t values[] = {partOfSpeech, value};
	return CreateGrammarValue(values);
}

const CGrammarValue& CLanguage::GetGrammarValue(int index) const
{
	Verify(index >= 0 && index < GetGrammarValueCount(), "no such grammar value");
	return lexicon.GrammarValues[index];
}

CUnicodeString CLanguage::Describe(const CGrammarValue& grammarValue) const
{
	CUnicodeString text;
	for (int category = 0; category < grammarValue.GetCategoryCount(); ++category) {
		const int count = lexicon.CategoryBits[category].Count;
		CUnicodeString names;
		int named = 0;
		for (int value = 1; value <= count; ++value) {
			if (!grammarValue.HasValue({category, value}))
				continue;
			// The count of names so far decides on the slash, so it stands between names and not
			// in front.
			names += named++ == 0 ? u"" : u"/";
			names += lexicon.ValueNames[category][value];
		}
		// A category with all its values set restricts nothing and is left out. If it has just one
		// value, "all" would be true whenever it is set, so that value is named.
		if (named == 0 || (named == count && count > 1))
			continue;
		text += text.empty() ? u"" : u" ";
		text += names;
	}
	return text;
}

// ---------------------------------------------------------------------------------------------------------------------
// How a word is written

namespace {

// In what a written word differs from the spelling of the lexicon.
struct CDeviation {
	bool Case = false;
	bool Accents = false;
	bool HasOwnAccents = false; // who writes «всё» doesn't mean «все»

	// HasOwnAccents plays no part here; it only ranks spellings against each other in findWords.
	bool IsWrong(std::uint32_t flags) const
	{
		return (Case && (flags & AF_AnyCase) == 0) || (Accents && (flags & AF_OptionalAccents) == 0);
	}
};

} // namespace

// Only a lower-case letter makes this false, so a single capital or a word of caseless characters
// passes as well.
static bool isUpperCaseWord(std::u16string_view word)
{
	return std::ranges::none_of(word,
	                            [](char16_t letter) { return Unicode::GetSymbolCase(letter) == Unicode::SC_Lower; });
}

// A word may always begin with a capital letter, and may be written in capitals as a whole. The letters are known to be
// the same but for case and accents.
static CDeviation compareSpelling(const CLetterFolding& folding, std::u16string_view written, std::u16string_view stem,
                                  std::u16string_view ending)
{
	if (written.starts_with(stem) && written.substr(stem.size()) == ending)
		return {};
	CDeviation deviation;
	for (std::size_t position = 0; position < written.size(); ++position) {
		const char16_t letter = folding.Unify(written[position]);
		// Stem and ending are separate texts that together must be as long as the written word;
		// the position decides which of them is read.
		const char16_t expected = position < stem.size() ? stem[position] : ending[position - stem.size()];
		if (letter == expected)
			continue;
		if (ToLowerCase(letter) != ToLowerCase(expected)) {
			deviation.Accents = true;
			// If folding changes nothing but the case of the expected letter, the lexicon has it
			// plain and the accent is the writer's. With "ё" folded to "е", written «всё» against
			// «все» sets the flag, while «все» against «всё» sets Accents alone.
			deviation.HasOwnAccents |= ToLowerCase(expected) == folding.Fold(expected);
		}
		const bool isUpper = Unicode::IsUpperCase(letter);
		// Only an added capital is excused at the start: «иван» for «Иван» is a deviation of case.
		if (isUpper != Unicode::IsUpperCase(expected) && !(isUpper && position == 0))
			deviation.Case = true;
	}
	// «ИВАН» for «Иван» deviates from the second letter on, and is forgiven here because the whole
	// word is in capitals.
	deviation.Case = deviation.Case && !isUpperCaseWord(written);
	return deviation;
}

// ---------------------------------------------------------------------------------------------------------------------
// Analysis

// Which forms a caller wants, going by their flags.
static bool isWanted(const CForm& form, std::uint32_t flags)
{
	// The two conditions are independent: a form that is both rare and for compounds only needs
	// both flags.
	return ((form.Flags & (VF_Secondary | VF_Rare)) == 0 || (flags & AF_RareForms) != 0) &&
	       ((form.Flags & FF_CompoundPartOnly) == 0 || (flags & AF_CompoundParts) != 0);
}

static void sortByProbability(CArray<CWordAnalysisPtr>& analyses)
{
	if (analyses.size() < 2)
		return;
	const auto probability = [](const CWordAnalysisPtr& analysis) {
		return static_cast<const CWordAnalysis&>(*analysis).Probability();
	};
	// The sort is stable, so analyses of equal probability stay in the order in which they were
	// found.
	std::ranges::stable_sort(analyses, std::greater<>(), probability);
}

// Splits nest three deep, for depths 0 to 2, so a compound has at most 2 * 2 * 2 = 8 simple parts.
static constexpr int MaximumDepthOfCompounds = 3;

// Reads each part of a word once, however often the ways to split it have it.
class CLanguage::CPartReader {
public:
	CPartReader(const CLanguage& language, std::u16string_view word, std::uint32_t flags)
		: language(language),
		  word(word),
		  flags(flags),
		  places(word.size() * (word.size() + 1) / 2 * MaximumDepthOfCompounds)
	{
	}

	// The part may be a compound itself, if the word isn't split too often already.
	const CArray<CWordAnalysisPtr>& Read(std::u16string_view part, int depth)
	{
		// The part has to be a view into the very text that the reader was made for, as its place
		// is found by subtracting pointers.
		const std::size_t begin = part.data() - word.data(), end = begin + part.size();
		// Parts are numbered in a triangle: those that end at 3 follow the three that end earlier,
		// so the part from 1 to 3 has the number 3 * 2 / 2 + 1 = 4. A word of three letters has
		// six parts and 18 places. An empty part has no place.
		int& place = places[(end * (end - 1) / 2 + begin) * MaximumDepthOfCompounds + depth];
		if (place != 0)
			return readings[place - 1];
		// This reference is used while findCompounds comes back to Read and adds more readings, so
		// the container must not move its elements as it grows.
		CArray<CWordAnalysisPtr>& found = readings.emplace_back();
		// Entered even if nothing will be found, so that a failed search isn't repeated either.
		place = static_cast<int>(readings.size());
		language.findWords(part, flags | AF_CompoundParts, found);
		language.findNumbers(part, flags, found);
		// A part is split further only if it is neither a word nor a number.
		if (found.empty() && depth + 1 < MaximumDepthOfCompounds)
			language.findCompounds(part, *this, depth + 1, found);
		return found;
	}

private:
	const CLanguage& language;
	const std::u16string_view word;
	const std::uint32_t flags;
	CArray<int> places; // by end, begin and depth: one more than the index of the readings
	CDeque<CArray<CWordAnalysisPtr>> readings;
};

void CLanguage::AnalyseWord(std::u16string_view word, std::uint32_t flags, CArray<CWordAnalysisPtr>& analyses) const
{
	analyses.clear();
	// The limit is that of the arrays in CFoldedWord, and an empty word would break findNumbers,
	// which reads the first character.
	if (word.empty() || word.size() > MaximumWordLength)
		return;
	if (word.find_first_of(MarksInWords) != std::u16string_view::npos) {
		std::u16string bare(word);
		std::erase_if(bare,
		              [](char16_t character) { return MarksInWords.find(character) != std::u16string_view::npos; });
		// The bare word has no marks left, so the call goes no deeper than this. If the word
		// consisted of marks only, bare is empty and nothing is found.
		AnalyseWord(bare, flags, analyses);
		for (CWordAnalysisPtr& analysis : analyses)
			analysis = static_cast<const CWordAnalysis&>(*analysis).WithMarks(word);
		return;
	}
	if ((flags & AF_CompoundsOnly) == 0) {
		findWords(word, flags, analyses);
		findNumbers(word, flags, analyses);
	}
	// Compounds are a last resort for words not found whole, unless the caller wants nothing else.
	// AF_CompoundsOnly prevails over AF_NoCompounds.
	const bool wantsCompounds = (flags & AF_CompoundsOnly) != 0 || (analyses.empty() && (flags & AF_NoCompounds) == 0);
	if (wantsCompounds && !lexicon.CompoundRules.empty()) {
		CPartReader parts(*this, word, flags);
		findCompounds(word, parts, 0, analyses);
	}
	sortByProbability(analyses);
}

void CLanguage::findWords(std::u16string_view word, std::uint32_t flags, CArray<CWordAnalysisPtr>& analyses) const
{
	if (!lexicon.MayBeWord(word))
		return;
	const CFoldedWord folded(lexicon.Folding, word);
	bool hasRightSpelling = false;
	lexicon.ForEachReading(folded, [&](const CLemma& lemma, const CFormRange& range) {
		const CLemmaView view{lexicon.TextOf(lemma), lemma.StemLength, lemma.Inflection, lemma.Frequency};
		const std::u16string_view stem = view.Text.substr(0, lemma.StemLength);
		const auto forms = std::span(lexicon.Forms).subspan(range.FirstForm, range.Count);

		// The first form speaks for the whole range unless one of the flags tested below is set.
		CDeviation deviation = compareSpelling(lexicon.Folding, word, stem, lexicon.EndingOf(forms.front()));
		std::unique_ptr<CWordAnalysis::COwnData> ownData;
		if ((range.Flags & (VF_Secondary | VF_Rare | FF_CompoundPartOnly | FF_SeveralSpellings)) != 0) {
			// Only the forms that are wanted, in the best spelling that any of them has.
			std::vector<CForm> chosen;
			for (const CForm& form : forms) {
				if (!isWanted(form, flags))
					continue;
				const CDeviation other = compareSpelling(lexicon.Folding, word, stem, lexicon.EndingOf(form));
				// Pairs compare by their first member and then by the second: a wrong spelling is
				// the worst, then come accents that only the writer has. For a written «всё» with
				// optional accents, a form «все» scores {false, true} and gives way to «всё» with
				// {false, false}.
				const std::pair otherFault = {other.IsWrong(flags), other.HasOwnAccents},
								fault = {deviation.IsWrong(flags), deviation.HasOwnAccents};
				// Until a form is chosen, deviation belongs to the first form, which may be an
				// unwanted one, so there is nothing to compare with. Afterwards a worse form is
				// skipped, a better one replaces the chosen ones and an equal one joins them.
				if (!chosen.empty() && otherFault != fault) {
					if (otherFault > fault)
						continue;
					chosen.clear();
				}
				deviation = other;
				chosen.push_back(form);
			}
			if (chosen.empty())
				return true;
			// Own data is made only when forms were left out; otherwise the analysis is given the
			// lexicon's own range.
			if (chosen.size() < forms.size()) {
				ownData = std::make_unique<CWordAnalysis::COwnData>();
				ownData->Forms = std::move(chosen);
			}
		}

		std::uint32_t variantFlags = 0;
		// A wrong spelling is dropped with AF_ExactSpelling, marked with AF_MarkMisspelled, and
		// with neither flag passes like a right one.
		if (deviation.IsWrong(flags)) {
			if ((flags & AF_ExactSpelling) != 0)
				return true;
			if ((flags & AF_MarkMisspelled) != 0)
				variantFlags |= VF_Corrected;
		}
		// This must precede VF_Capitalized, while zero still means that nothing had to be
		// corrected.
		hasRightSpelling |= variantFlags == 0;
		// Goes by the spelling in the lexicon, not by the written word.
		if (Unicode::IsUpperCase(view.Text.front()))
			variantFlags |= VF_Capitalized;
		const int length = static_cast<int>(word.size());
		analyses.push_back(ownData != nullptr
		                       ? new CWordAnalysis(lexicon, view, std::move(ownData), variantFlags, length)
		                       : new CWordAnalysis(lexicon, view, forms, variantFlags, length));
		return true;
	});
	// Corrections matter only when nothing fits as written. The erasing covers the whole array, so
	// it must hold readings of this word alone on entry, as it does for both callers.
	if (hasRightSpelling && (flags & AF_MarkMisspelled) != 0) {
		std::erase_if(analyses,
		              [](const CWordAnalysisPtr& analysis) { return (analysis->GetFlags() & VF_Corrected) != 0; });
	}
}

// Each cut is a length counted from the beginning of the text. The analyses of all cuts stand one
// after another, and counts tells them apart: {2, 0, 1} gives the first two to the first cut and
// the third to the last.
void CLanguage::SegmentText(std::u16string_view text, std::uint32_t flags, std::span<const std::int32_t> cuts,
                            CArray<CWordAnalysisPtr>& analyses, CArray<std::int32_t>& counts) const
{
	analyses.clear();
	counts.assign(cuts.size(), 0);
	// With compounds the limit is eight times the longest word, 160 characters for a longest word
	// of 20. Longer cuts are not analysed and keep the count 0.
	const int longest = lexicon.LongestWord << (lexicon.CompoundRules.empty() ? 0 : MaximumDepthOfCompounds);
	CArray<CWordAnalysisPtr> found;
	for (std::size_t i = 0; i < cuts.size(); ++i) {
		if (cuts[i] > longest)
			continue;
		AnalyseWord(text.substr(0, cuts[i]), flags, found);
		counts[i] = static_cast<std::int32_t>(found.size());
		std::ranges::move(found, std::back_inserter(analyses));
	}
}

// ---------------------------------------------------------------------------------------------------------------------
// Numbers

static bool isDigit(char16_t character) { return character >= u'0' && character <= u'9'; }

// The digits at the beginning, with single separators between them.
static std::size_t digitsLength(std::u16string_view word)
{
	static constexpr std::u16string_view separators = u".,:/ \u00A0\u202F'";
	std::size_t length = 0;
	// The length moves only at a digit, so a separator counts once a digit follows it: "1,000"
	// gives 5, "5," gives 1, and "1,,2" gives 1 because a separator needs a digit before it.
	for (std::size_t position = 0; position < word.size(); ++position) {
		if (isDigit(word[position]))
			length = position + 1;
		else if (position == 0 || !isDigit(word[position - 1]) || separators.find(word[position]) == separators.npos)
			break;
	}
	return length;
}

// The letters of a well-formed Roman number at the beginning.
static std::size_t romanNumberLength(std::u16string_view word)
{
	struct CRank {
		char16_t One, Five, Ten;
	};
	static constexpr CRank ranks[] = {{u'C', u'D', u'M'}, {u'X', u'L', u'C'}, {u'I', u'V', u'X'}};
	std::size_t position = 0;
	const auto take = [&](char16_t letter) {
		const bool isThere = position < word.size() && word[position] == letter;
		position += isThere;
		return isThere;
	};
	// Thousands have no rank of their own, so "M" may be repeated without limit.
	while (take(u'M')) {
	}
	for (const CRank& rank : ranks) {
		if (take(rank.One)) {
			// After a One comes a Ten as in "IX", a Five as in "IV", or up to two more Ones as in
			// "III". For "XIV" the tens take "X", then the ones take "I" and "V", which makes 3.
			if (!take(rank.Ten) && !take(rank.Five) && take(rank.One))
				take(rank.One);
		} else if (take(rank.Five)) {
			for (int count = 0; count < 3 && take(rank.One); ++count) {
			}
		}
	}
	return position;
}

// A number may have endings of its own, as "5th" has.
void CLanguage::findNumbers(std::u16string_view word, std::uint32_t flags, CArray<CWordAnalysisPtr>& analyses) const
{
	const auto add = [&](std::uint32_t inflection, std::size_t length) {
		// NoIndex stands for a lexicon without an inflection for such numbers.
		if (length == 0 || inflection == NoIndex)
			return;
		const CFoldedWord ending(lexicon.Folding, word.substr(length));
		// What follows the digits must be an ending of the inflection, which may have an empty
		// one. In "5th" the length is 1 and "th" is looked up; an unknown remainder means that the
		// word is no number.
		const CFormRange* const range = lexicon.FindForms(inflection, ending.Text());
		if (range == nullptr)
			return;
		auto ownData = std::make_unique<CWordAnalysis::COwnData>();
		for (const CForm& form : std::span(lexicon.Forms).subspan(range->FirstForm, range->Count)) {
			if (isWanted(form, flags))
				ownData->Forms.push_back(form);
		}
		if (ownData->Forms.empty())
			return;
		ownData->Lemma = word.substr(0, length);
		ownData->Text = word;
		// The lexicon has no text for a number, so the view's text is empty and the lemma goes
		// into the own data.
		const CLemmaView lemma{{}, static_cast<std::int32_t>(length), inflection, 1};
		analyses.push_back(
			new CWordAnalysis(lexicon, lemma, std::move(ownData), VF_Number, static_cast<int>(word.size())));
	};
	if (isDigit(word.front()))
		add(lexicon.ArabicNumbers, digitsLength(word));
	else
		add(lexicon.RomanNumbers, romanNumberLength(word));
}

// ---------------------------------------------------------------------------------------------------------------------
// Compounds

static constexpr std::size_t ShortestPart = 3; // in letters, of a compound without a joining character

// The part with only those variants that a rule admits; none when there are none.
static CWordAnalysisPtr narrowPart(const CLexicon& lexicon, const CWordAnalysisPtr& part, const CGrammarValue& value,
                                   bool isPartOnly = false)
{
	const auto isAdmitted = [&](const CForm& form) {
		return lexicon.GrammarValues[form.GrammarValue].IsWithin(value) &&
		       (!isPartOnly || (form.Flags & FF_CompoundPartOnly) != 0);
	};
	const auto& analysis = static_cast<const CWordAnalysis&>(*part);
	const std::span<const CForm> forms = analysis.Forms();
	const auto first = std::ranges::find_if(forms, isAdmitted);
	if (first == forms.end())
		return nullptr;
	// When no form is dropped the same pointer comes back. That saves a copy, and Compose compares
	// pointers to learn whether a rule admits a word as it is.
	if (first == forms.begin() && std::ranges::all_of(forms, isAdmitted))
		return part;
	std::vector<CForm> admitted;
	std::ranges::copy_if(first, forms.end(), std::back_inserter(admitted), isAdmitted);
	return analysis.WithForms(std::move(admitted));
}

void CLanguage::findCompounds(std::u16string_view word, CPartReader& parts, int depth,
                              CArray<CWordAnalysisPtr>& analyses) const
{
	for (std::size_t position = 1; position < word.size(); ++position) {
		// Unified, so that each way of writing the joining character meets the one in the rule.
		const char16_t character = lexicon.Folding.Unify(word[position]);
		// The left part is analysed when a rule may apply that takes it, the right one when there is a left one.
		const CArray<CWordAnalysisPtr>* leftWords = nullptr;
		const CArray<CWordAnalysisPtr>* leftWordsOrCompounds = nullptr;
		for (const CCompoundRule& rule : lexicon.CompoundRules) {
			// The joining character belongs to neither part: in "e-mail", position 1 gives "e" on
			// the left and "mail" from 2 on the right.
			const std::size_t rightBegin = position + (rule.JoiningCharacter != 0 ? 1 : 0);
			if (rightBegin >= word.size() || (rule.JoiningCharacter != 0 && rule.JoiningCharacter != character))
				continue;
			if (rule.JoiningCharacter == 0 && !lexicon.IsUnspaced && word.size() - position < ShortestPart)
				continue;
			// A reference to one of the two pointers, so that rules of the same kind share the
			// reading of the left part at this position.
			const CArray<CWordAnalysisPtr>*& leftParts = rule.MayBeginWithCompound ? leftWordsOrCompounds : leftWords;
			// Depth MaximumDepthOfCompounds - 1 keeps Read from splitting further, so the left
			// part must then be a word or a number by itself.
			if (leftParts == nullptr)
				leftParts = &parts.Read(word.substr(0, position),
				                        rule.MayBeginWithCompound ? depth : MaximumDepthOfCompounds - 1);
			for (const CWordAnalysisPtr& left : *leftParts) {
				const CWordAnalysisPtr narrowLeft = narrowPart(lexicon, left, rule.Left, rule.IsLeftPartOnly);
				if (!narrowLeft)
					continue;
				// The right part may be a compound under each rule, so three words can be read as
				// a + (b + c); (a + b) + c takes a rule that may begin with a compound.
				for (const CWordAnalysisPtr& right : parts.Read(word.substr(rightBegin), depth)) {
					const CWordAnalysisPtr narrowRight = narrowPart(lexicon, right, rule.Right);
					if (!narrowRight)
						continue;
					if (CWordAnalysisPtr whole = JoinWords(lexicon, rule, narrowLeft, narrowRight, 0))
						analyses.push_back(std::move(whole));
				}
			}
		}
	}
}

void CLanguage::SplitWord(std::u16string_view word, std::uint32_t flags, CArray<WordAnalysisVariant>& splits) const
{
	splits.clear();
	CArray<CWordAnalysisPtr> compounds;
	// AF_CompoundsOnly is set so that a word which the lexicon has whole is split as well.
	AnalyseWord(word, (flags & ~AF_NoCompounds) | AF_CompoundsOnly, compounds);
	CArray<WordAnalysisVariant> ofOne;
	for (const CWordAnalysisPtr& compound : compounds) {
		compound->GetSplitVariants(flags, ofOne);
		std::ranges::move(ofOne, std::back_inserter(splits));
	}
}

void CLanguage::Compose(const CWordAnalysisPtr& first, const CWordAnalysisPtr& second, TCompoundHead heads,
                        CArray<CWordAnalysisPtr>& compounds) const
{
	compounds.clear();
	for (const CCompoundRule& rule : lexicon.CompoundRules) {
		// A rule applies only if it admits both words with all their forms; narrowPart returns
		// another pointer, or none, as soon as a form would be lost.
		if ((rule.Head & heads) == 0 || narrowPart(lexicon, first, rule.Left, rule.IsLeftPartOnly) != first ||
		    narrowPart(lexicon, second, rule.Right) != second)
			continue;
		if (CWordAnalysisPtr compound = JoinWords(lexicon, rule, first, second, 0))
			compounds.push_back(std::move(compound));
	}
}

// ---------------------------------------------------------------------------------------------------------------------
// Words that the lexicon lacks

// Gives each expectation its share of the known words that end like this one. Words with more letters in common tell
// more, but there are fewer of them: each further letter corrects what the shorter endings say.
static void weighExpectations(std::vector<CLexicon::CExpectation>& expectations, int wordLength)
{
	static constexpr double trustInShorterEnding = 3; // as much as in so many words

	const auto countLemmas = [&](const CLexicon::CExpectation& expectation, int letters) {
		// The letters in common cover the ending first, and only the rest reaches into the stem.
		// In a word of 7 letters with a stem of 5, four letters in common leave two of the stem,
		// and two or fewer leave none, which gives the count at 0.
		const int lettersOfStem = letters - (wordLength - expectation.StemLength);
		return expectation.LemmaCounts[std::max(lettersOfStem, 0)];
	};
	for (int letters = 0; letters <= LongestTail; ++letters) {
		double sum = letters == 0 ? 0 : trustInShorterEnding;
		for (const CLexicon::CExpectation& expectation : expectations)
			sum += countLemmas(expectation, letters);
		for (CLexicon::CExpectation& expectation : expectations) {
			const double known = expectation.Weight * trustInShorterEnding;
			// Suppose two weights stand at 0.75 and 0.25, and one more letter leaves 1 and 5
			// lemmas. The sum is 3 + 6 = 9, and the weights become (1 + 2.25) / 9 = 0.36 and (5 +
			// 0.75) / 9 = 0.64. When no lemma shares the longer ending, the weights stay as they
			// were.
			expectation.Weight = (countLemmas(expectation, letters) + known) / sum;
		}
	}
}

void CLanguage::PredictWordAnalyses(std::u16string_view word, std::uint32_t flags, CArray<CWordAnalysisPtr>& analyses,
                                    int stemLength) const
{
	predict(word, TPredicted::AnyForm, flags, stemLength, analyses);
}

void CLanguage::predict(std::u16string_view word, TPredicted form, std::uint32_t flags, int stemLength,
                        CArray<CWordAnalysisPtr>& analyses) const
{
	static constexpr std::size_t maximumCount = 8;
	static constexpr double leastShare = 0.01;
	static constexpr double weightOfLemma = 3; // words are met in this form more often than in others
	static constexpr double weightOfName = 10; // other words have a capital letter only where a sentence begins

	analyses.clear();
	if (word.empty() || word.size() > MaximumWordLength)
		return;
	const CFoldedWord folded(lexicon.Folding, word);
	const bool canBeName = Unicode::IsUpperCase(word.front());
	// A word all in capitals may be a name, but its capitals don't speak for one, so it gets no
	// extra weight.
	const bool isWrittenAsName = canBeName && !isUpperCaseWord(word);
	std::vector<CLexicon::CExpectation> expectations = lexicon.FindExpectations(folded);
	const auto isLemma = [this](const CLexicon::CExpectation& expectation) {
		// One subtraction tests both ends of the range. It relies on unsigned indices, where a
		// lemma form before the range wraps round to a huge number.
		return lexicon.Inflections[expectation.Inflection].LemmaForm - expectation.Range->FirstForm <
		       expectation.Range->Count;
	};
	std::erase_if(expectations, [&](const CLexicon::CExpectation& expectation) {
		// «Адам» may be inflected like «Иван», but no known lemma without an ending ends like «Антони».
		const bool isUnseenLemma = expectation.StemLength == folded.Length() && expectation.LemmaCounts[1] == 0;
		// Without a stem, the whole word would be an ending.
		return expectation.StemLength == 0 || (lexicon.Inflections[expectation.Inflection].IsOfNames && !canBeName) ||
		       (form == TPredicted::Lemma && (!isLemma(expectation) || isUnseenLemma));
	});
	// The weights are shares among the expectations, so the impossible ones have to be gone
	// before.
	weighExpectations(expectations, folded.Length());
	double sum = 0;
	for (CLexicon::CExpectation& expectation : expectations) {
		if (isLemma(expectation))
			expectation.Weight *= weightOfLemma;
		if (isWrittenAsName && lexicon.Inflections[expectation.Inflection].IsOfNames)
			expectation.Weight *= weightOfName;
		// The factors above change the total, so it is summed anew and the probabilities are taken
		// from it.
		sum += expectation.Weight;
	}
	std::ranges::stable_sort(expectations, std::greater<>(), &CLexicon::CExpectation::Weight);
	for (const CLexicon::CExpectation& expectation : expectations) {
		// Weights descend, so the first one below a hundredth of the sum ends the search.
		if (analyses.size() == maximumCount || expectation.Weight < sum * leastShare)
			break;
		CWordAnalysisPtr analysis = makePrediction(word, flags, expectation, expectation.Weight / sum);
		// The caller can demand that the lemma keep at least so many of the word's first letters.
		if (!analysis || CommonPrefixLength(analysis->GetLemma(), word) < static_cast<std::size_t>(stemLength))
			continue;
		// Another paradigm may say the same of the word.
		const auto saysTheSame = [&](const CWordAnalysisPtr& other) {
			return other->GetLemma() == analysis->GetLemma() &&
			       std::ranges::equal(static_cast<const CWordAnalysis&>(*other).Forms(),
			                          static_cast<const CWordAnalysis&>(*analysis).Forms(), {}, &CForm::GrammarValue,
			                          &CForm::GrammarValue);
		};
		// The likelier of two equal predictions came first and stays; its probability isn't raised
		// by the other's.
		if (std::ranges::none_of(analyses, saysTheSame))
			analyses.push_back(std::move(analysis));
	}
}

CWordAnalysisPtr CLanguage::makePrediction(std::u16string_view word, std::uint32_t flags,
                                           const CLexicon::CExpectation& expectation, double probability) const
{
	auto ownData = std::make_unique<CWordAnalysis::COwnData>();
	const CFormRange& range = *expectation.Range;
	for (const CForm& form : std::span(lexicon.Forms).subspan(range.FirstForm, range.Count)) {
		if (isWanted(form, flags))
			ownData->Forms.push_back(form);
	}
	if (ownData->Forms.empty())
		return nullptr;
	const CInflection& inflection = lexicon.Inflections[expectation.Inflection];
	CUnicodeString ending(lexicon.EndingOf(lexicon.Forms[inflection.LemmaForm]));
	// The stem is copied as written, so the ending has to follow its case: «КОШКАМИ» with the stem
	// «КОШК» and the ending «а» gives «КОШКА». A single capital may just begin a sentence and
	// doesn't count.
	if (word.size() > 1 && isUpperCaseWord(word))
		ending.MakeUpper();
	ownData->Lemma = word.substr(0, expectation.StemLength);
	ownData->Lemma += ending;
	ownData->Text = word;
	// The share stands where a lexicon word has its frequency.
	const CLemmaView lemma{{}, expectation.StemLength, expectation.Inflection, static_cast<float>(probability)};
	return CWordAnalysisPtr(
		new CWordAnalysis(lexicon, lemma, std::move(ownData), VF_Predicted, static_cast<int>(word.size())));
}

// ---------------------------------------------------------------------------------------------------------------------
// Paradigms

void CLanguage::GetParadigms(std::u16string_view lemma, const CGrammarValue& grammarValue, std::uint32_t flags,
                             CArray<CParadigmPtr>& paradigms) const
{
	paradigms.clear();
	CArray<CWordAnalysisPtr> analyses;
	// Rare forms are admitted here because the lemma itself may be one.
	AnalyseWord(lemma, flags | AF_RareForms, analyses);
	for (const CWordAnalysisPtr& analysis : analyses) {
		// The word may also be an inflected form of some other lemma, whose paradigm was not asked
		// for.
		if (CompareNoCase(analysis->GetLemma(), lemma) != 0)
			continue;
		const CParadigmPtr paradigm = analysis->GetParadigm();
		const auto isSame = [&](const CParadigmPtr& known) { return known->IsEqual(*paradigm); };
		// The pointer is tested first because isSame dereferences it. Several analyses may lead to
		// one paradigm, which is listed once.
		if (paradigm && paradigm->GetLexicalGrammarValue().Agrees(grammarValue) &&
		    std::ranges::none_of(paradigms, isSame))
			paradigms.push_back(paradigm);
	}
}

void CLanguage::PredictParadigms(std::u16string_view lemma, std::uint32_t flags, CArray<CParadigmPtr>& paradigms) const
{
	paradigms.clear();
	CArray<CWordAnalysisPtr> analyses;
	// The full length as stemLength demands lemmas that begin with the whole word; the comparison
	// below then drops those that go on after it.
	predict(lemma, TPredicted::Lemma, flags, static_cast<int>(lemma.size()), analyses);
	for (const CWordAnalysisPtr& analysis : analyses) {
		if (analysis->GetLemma() == lemma)
			paradigms.push_back(analysis->GetParadigm());
	}
}

} // namespace Morphology
