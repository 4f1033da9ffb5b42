#include "modules/morphology/Language.h"

// Word check, suggestions for common mistakes, and words that are written alike.

namespace Morphology {

TWordStatus CLanguage::CheckWord(std::u16string_view word, std::uint32_t flags) const
{
	CArray<CWordAnalysisPtr> analyses;
	const auto isFound = [&](std::uint32_t spelling) {
		AnalyseWord(word, (flags & ~(AF_MarkMisspelled | AF_CompoundsOnly)) | AF_RareForms | spelling, analyses);
		return !analyses.empty();
	};
	if (!isFound(0)) // most of what a corrector tries
		return TWordStatus::Unknown;
	if (isFound(AF_ExactSpelling | AF_OptionalAccents))
		return TWordStatus::Correct;
	if (isFound(AF_ExactSpelling | AF_OptionalAccents | AF_AnyCase))
		return TWordStatus::OtherCase;
	return TWordStatus::OtherAccents;
}

static constexpr char16_t SignOfAnyWord = u'-';

void CLanguage::GetSuggestions(std::u16string_view text, CArray<CSpellingSuggestion>& suggestions) const
{
	suggestions.clear();
	const CFoldedWord folded(lexicon.Folding, text);
	addSuggestions(folded, {}, suggestions);
	// "Dinner's ready": the lexicon has "-'s" for words that it doesn't name.
	const std::size_t apostrophe = folded.Text().rfind(u'\'');
	if (!suggestions.empty() || apostrophe == std::u16string_view::npos || apostrophe == 0)
		return;
	const CUnicodeString ending = SignOfAnyWord + CUnicodeString(text.substr(apostrophe));
	addSuggestions(CFoldedWord(lexicon.Folding, ending), text.substr(0, apostrophe), suggestions);
}

// The named word stands in the place of the sign for any.
void CLanguage::addSuggestions(const CFoldedWord& mistaken, std::u16string_view anyWord,
                               CArray<CSpellingSuggestion>& suggestions) const
{
	lexicon.ForEachMistake(mistaken, [&](const CMistake& mistake, const CFormRange& range) {
		const CForm& form = lexicon.Forms[range.FirstForm];
		CSpellingSuggestion suggestion;
		suggestion.Text = lexicon.TextOf(mistake.RightStem);
		suggestion.Text += lexicon.EndingOf(form);
		if (!anyWord.empty())
			suggestion.Text.replace(0, 1, anyWord);
		else if (Unicode::IsUpperCase(mistaken.Written().front()))
			ApplyCase(suggestion.Text, WCT_Proper);
		if (range.Count == 1 && suggestion.Text.find(u' ') == CUnicodeString::npos)
			suggestion.GrammarValue = lexicon.GrammarValues[form.GrammarValue];
		const auto same = std::ranges::find(suggestions, suggestion.Text, &CSpellingSuggestion::Text);
		if (same == suggestions.end())
			suggestions.push_back(std::move(suggestion));
		else
			same->GrammarValue.reset(); // a form of several lemmas
		return true;
	});
}

bool CLanguage::TestTrigrams(std::u16string_view word) const
{
	// One sequence in four may be unheard of: every lexicon lacks some.
	static constexpr int unknownOfAll = 4;
	const CFoldedWord folded(lexicon.Folding, word);
	const std::u16string_view text = folded.Text();
	if (text.empty())
		return false;
	int unknown = 0;
	char16_t first = WordBorder;
	for (std::size_t position = 0; position < text.size(); ++position) {
		const char16_t third = position + 1 < text.size() ? text[position + 1] : WordBorder;
		if (!lexicon.Properties.Alphabet.Contains(text[position]))
			return false;
		unknown += !lexicon.HasTrigram(first, text[position], third);
		first = text[position];
	}
	return unknown * unknownOfAll <= static_cast<int>(text.size());
}

// ---------------------------------------------------------------------------------------------------------------------
// Corrections

namespace {

// What is put in the place of some letters of a word.
struct CChange {
	int Position;
	int Length;
	std::u16string_view Letters;
	int Weight;
};

// A word on its way from what was written to what was meant. Where a letter follows three others as in no known word is
// a fault: the next change has to mend them all and make no new one.
class CAttempt {
public:
	CAttempt(const CLexicon& lexicon, std::u16string word, int weight)
		: Text(std::move(word)), Weight(weight), lexicon(lexicon)
	{
		CLastLetters letters;
		for (int position = 0; position <= std::ssize(Text); ++position) {
			const char16_t letter = LetterAt(position);
			if (!lexicon.MayFollow(letters, letter)) {
				firstFault = std::min(firstFault, position);
				lastFault = position;
			}
			letters.Add(letter);
		}
	}

	const std::u16string Text;
	const int Weight; // of the mistakes that are undone already

	// Folded; behind the word stands its border.
	char16_t LetterAt(int position) const
	{
		return position < std::ssize(Text) ? lexicon.Folding.Fold(Text[position]) : WordBorder;
	}
	CLastLetters LettersBefore(int position) const
	{
		CLastLetters letters;
		for (int i = std::max(0, position - 3); i < position; ++i)
			letters.Add(LetterAt(i));
		return letters;
	}

	// Where a change of so many letters may begin.
	int FirstPlace(int changeLength) const { return std::max(0, lastFault - reach - changeLength); }
	int LastPlace() const { return std::min(firstFault, static_cast<int>(Text.size())); }

	bool IsMendedBy(const CChange& change) const
	{
		if (change.Position < FirstPlace(change.Length) || change.Position > LastPlace())
			return false;
		CLastLetters letters = LettersBefore(change.Position);
		const auto mayFollow = [&](char16_t letter) {
			const bool isPossible = lexicon.MayFollow(letters, letter);
			letters.Add(letter);
			return isPossible;
		};
		for (const char16_t letter : change.Letters) {
			if (!mayFollow(lexicon.Folding.Fold(letter)))
				return false;
		}
		const int end = change.Position + change.Length;
		for (int position = end; position <= std::min<int>(end + reach, std::ssize(Text)); ++position) {
			if (!mayFollow(LetterAt(position)))
				return false;
		}
		return true;
	}

private:
	static constexpr int reach = 2; // the third letter behind a change follows what it followed before

	const CLexicon& lexicon;
	int firstFault = INT32_MAX;
	int lastFault = -1;
};

// Finds known words by undoing likely mistakes one after the other. What a mistake costs is set against the length of
// the word: it weighs less in a long one.
class CCorrectionFinder {
public:
	CCorrectionFinder(const CLexicon& lexicon, std::u16string_view word, std::uint32_t flags)
		: lexicon(lexicon), flags(flags), length(static_cast<int>(word.size()))
	{
		for (const char16_t letter : word)
			text += lexicon.Folding.Fold(letter);
		for (const std::vector<CLetterConfusion>* confusions : {&lexicon.Confusions, &lexicon.LookAlikes}) {
			for (const CLetterConfusion& confusion : *confusions)
				longestChange = std::max(longestChange, static_cast<int>(confusion.Written.size()));
		}
	}

	void Find()
	{
		changeAnywhere(CAttempt(lexicon, text, 0));
		if (!found.empty() || length < ShortestWordWithTwoMistakes)
			return;
		// A second mistake is believed only beside one that is easily made.
		changeEasily(text, 0, length - 1, [this](const CChange& change) {
			changeAnywhere(CAttempt(lexicon, apply(change, text), change.Weight));
		});
	}

	void TakeBest(int maximumCount, CArray<CSpellingCorrection>& corrections) const
	{
		std::vector<const CFound*> ordered;
		for (const auto& [candidate, correction] : found)
			ordered.push_back(&correction);
		std::ranges::stable_sort(ordered, {}, [](const CFound* correction) {
			return std::pair(correction->Weight, -correction->Frequency);
		});
		for (const CFound* correction : ordered) {
			if (static_cast<int>(corrections.size()) == maximumCount)
				return;
			corrections.push_back({CUnicodeString(correction->Text),
			                       std::max(1, CostOfMistake * correction->Weight / (WholeMistake * length))});
		}
	}

private:
	static constexpr int ShortestWordWithTwoMistakes = 8;
	static constexpr int CostOfMistake = 240;
	static constexpr int WholeMistake = 4;
	static constexpr int EasyMistake = 3;   // letters in the wrong order, doubled or not doubled
	static constexpr int LikelyMistake = 2; // letters that the language's writers confuse

	struct CFound {
		std::u16string Text;
		int Weight;
		float Frequency;
	};

	const CLexicon& lexicon;
	const std::uint32_t flags;
	const int length;
	int longestChange = 2; // in letters of the word
	std::u16string text;
	std::u16string candidate;               // the last one
	std::map<std::u16string, CFound> found; // by folded text

	const std::u16string& apply(const CChange& change, const std::u16string& word)
	{
		candidate = word;
		return candidate.replace(change.Position, change.Length, change.Letters);
	}

	void tryChange(const CAttempt& word, const CChange& change)
	{
		if (!word.IsMendedBy(change))
			return;
		apply(change, word.Text);
		const int weight = word.Weight + change.Weight;
		const CFoldedWord folded(lexicon.Folding, candidate);
		lexicon.ForEachReading(folded, [&](const CLemma& lemma, const CFormRange& range) {
			const CForm& form = lexicon.Forms[range.FirstForm];
			std::u16string written(lexicon.TextOf(lemma).substr(0, lemma.StemLength));
			written += lexicon.EndingOf(form);
			const bool isName = Unicode::IsUpperCase(written.front());
			if ((isName && (flags & CF_Names) == 0) ||
			    (written != lexicon.TextOf(lemma) && (flags & CF_InflectedForms) == 0) ||
			    ((form.Flags & (VF_Secondary | VF_Rare)) != 0 && (flags & CF_RareForms) == 0) ||
			    (form.Flags & FF_CompoundPartOnly) != 0)
				return true;
			const auto [known, isNew] = found.emplace(candidate, CFound{written, weight, lemma.Frequency});
			if (!isNew && weight < known->second.Weight)
				known->second.Weight = weight;
			if (!isNew && lemma.Frequency > known->second.Frequency) {
				known->second.Text = written;
				known->second.Frequency = lemma.Frequency;
			}
			return true;
		});
	}

	void changeAnywhere(const CAttempt& word)
	{
		const int last = word.LastPlace();
		if (word.FirstPlace(longestChange) > last)
			return; // its faults lie too far apart
		changeEasily(word.Text, word.FirstPlace(longestChange), std::min(last, static_cast<int>(word.Text.size()) - 1),
		             [&](const CChange& change) { tryChange(word, change); });
		for (int position = word.FirstPlace(1); position <= last; ++position) {
			const CLastLetters before = word.LettersBefore(position);
			const bool isInside = position < std::ssize(word.Text);
			for (const char16_t letter : lexicon.FoldedLetters) {
				if (!lexicon.MayFollow(before, letter))
					continue;
				tryChange(word, {position, 0, {&letter, 1}, WholeMistake});
				if (isInside && letter != word.LetterAt(position))
					tryChange(word, {position, 1, {&letter, 1}, WholeMistake});
			}
			if (isInside)
				tryChange(word, {position, 1, {}, WholeMistake});
		}
	}

	// From the first position to the last. The letters of a change last until the next one.
	template <class F>
	void changeEasily(const std::u16string& word, int first, int last, F use) const
	{
		const int size = static_cast<int>(word.size());
		for (int position = first; position <= last; ++position) {
			const char16_t pair[] = {position + 1 < size ? word[position + 1] : u'\0', word[position]};
			if (pair[0] == pair[1]) {
				use({position, 1, {}, EasyMistake});
			} else {
				if (position + 1 < size)
					use({position, 2, {pair, 2}, EasyMistake});
				use({position, 0, {pair + 1, 1}, EasyMistake});
			}
			replaceAt(word, position, lexicon.Confusions, use);
			if ((flags & CF_LookAlikes) != 0)
				replaceAt(word, position, lexicon.LookAlikes, use);
		}
	}

	template <class F>
	static void replaceAt(const std::u16string& word, int position, const std::vector<CLetterConfusion>& confusions,
	                      F use)
	{
		for (const auto& [written, meant] : confusions) {
			if (word[position] == written[0] && word.compare(position, written.size(), written) == 0)
				use({position, static_cast<int>(written.size()), meant, LikelyMistake});
		}
	}
};

} // namespace

void CLanguage::GetCorrections(std::u16string_view word, std::uint32_t flags, int maximumCount,
                               CArray<CSpellingCorrection>& corrections) const
{
	corrections.clear();
	if (word.size() < 2 || word.size() > MaximumWordLength || lexicon.IsUnspaced)
		return;
	CCorrectionFinder finder(lexicon, word, flags);
	finder.Find();
	finder.TakeBest(maximumCount, corrections);
}

} // namespace Morphology
