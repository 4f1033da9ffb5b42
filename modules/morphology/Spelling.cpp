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

void CLanguage::GetSuggestions(std::u16string_view text, CArray<CSpellingSuggestion>& suggestions) const
{
	suggestions.clear();
	const CFoldedWord folded(lexicon.Folding, text);
	lexicon.ForEachReading(lexicon.Mistakes, folded, [&](const CLemma& mistake, const CFormRange& range) {
		const CLemma& right = lexicon.Mistakes.Lemmas[mistake.RightLemma];
		const CForm& form = lexicon.Forms[range.FirstForm];
		CSpellingSuggestion suggestion;
		suggestion.Text = lexicon.TextOf(right).substr(0, right.StemLength);
		suggestion.Text += lexicon.EndingOf(form);
		if (Unicode::IsUpperCase(text.front()))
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
	char16_t first = CLexicon::WordBorder;
	for (std::size_t position = 0; position < text.size(); ++position) {
		const char16_t third = position + 1 < text.size() ? text[position + 1] : CLexicon::WordBorder;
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

// Finds known words by undoing likely mistakes one after the other. What a mistake costs is set against the length of
// the word: it weighs less in a long one.
class CCorrectionFinder {
public:
	CCorrectionFinder(const CLexicon& lexicon, std::u16string_view word, std::uint32_t flags)
		: lexicon(lexicon), flags(flags), length(static_cast<int>(word.size()))
	{
		for (const char16_t letter : word)
			text += lexicon.Folding.Fold(letter);
	}

	void Find()
	{
		changeAnywhere(text, 0);
		if (!found.empty() || length < ShortestWordWithTwoMistakes)
			return;
		// A second mistake is believed only beside one that is easily made.
		std::vector<std::pair<std::u16string, int>> changed;
		changeEasily(text, [&](std::u16string_view candidate, int weight) { changed.emplace_back(candidate, weight); });
		for (const auto& [candidate, weight] : changed)
			changeAnywhere(candidate, weight);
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
	std::u16string text;
	std::map<std::u16string, CFound> found; // by folded text

	// Also for positions before the first letter, which wrap around.
	char16_t letterAt(const std::u16string& word, std::size_t position) const
	{
		return position < word.size() ? lexicon.Folding.Fold(word[position]) : CLexicon::WordBorder;
	}

	void tryWord(const std::u16string& candidate, int weight)
	{
		for (std::size_t i = 0; i < candidate.size(); ++i) {
			if (!lexicon.HasTrigram(letterAt(candidate, i - 1), letterAt(candidate, i), letterAt(candidate, i + 1)))
				return;
		}
		const CFoldedWord folded(lexicon.Folding, candidate);
		lexicon.ForEachReading(lexicon.Words, folded, [&](const CLemma& lemma, const CFormRange& range) {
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

	void changeAnywhere(const std::u16string& word, int weightBefore)
	{
		changeEasily(word,
		             [&](const std::u16string& candidate, int weight) { tryWord(candidate, weightBefore + weight); });
		// One change must mend every sequence of three letters that no word has, and make no new one.
		std::size_t from = 0, to = word.size();
		for (std::size_t middle = 0; middle < word.size(); ++middle) {
			if (!lexicon.HasTrigram(letterAt(word, middle - 1), letterAt(word, middle), letterAt(word, middle + 1))) {
				from = std::max<std::size_t>(middle, 1) - 1;
				to = std::min(to, middle + 1);
			}
		}
		std::u16string candidate;
		for (std::size_t position = from; position <= to; ++position) {
			const char16_t before = letterAt(word, position - 1), here = letterAt(word, position),
						   next = letterAt(word, position + 1);
			for (const char16_t letter : lexicon.FoldedLetters) {
				if (position > 0 && !lexicon.HasTrigram(letterAt(word, position - 2), before, letter))
					continue;
				if (lexicon.HasTrigram(before, letter, here)) {
					candidate = word;
					candidate.insert(position, 1, letter);
					tryWord(candidate, weightBefore + WholeMistake);
				}
				if (position < word.size() && here != letter && lexicon.HasTrigram(before, letter, next)) {
					candidate = word;
					candidate[position] = letter;
					tryWord(candidate, weightBefore + WholeMistake);
				}
			}
			if (position < word.size()) {
				candidate = word;
				candidate.erase(position, 1);
				tryWord(candidate, weightBefore + WholeMistake);
			}
		}
	}

	template <class F>
	void changeEasily(const std::u16string& word, F use) const
	{
		std::u16string candidate;
		for (std::size_t position = 0; position < word.size(); ++position) {
			if (position + 1 < word.size() && word[position] != word[position + 1]) {
				candidate = word;
				std::swap(candidate[position], candidate[position + 1]);
				use(candidate, EasyMistake);
			}
			candidate = word;
			if (position + 1 < word.size() && word[position] == word[position + 1])
				candidate.erase(position, 1);
			else
				candidate.insert(position, 1, word[position]);
			use(candidate, EasyMistake);
			replaceAt(word, position, lexicon.Confusions, use);
			if ((flags & CF_LookAlikes) != 0)
				replaceAt(word, position, lexicon.LookAlikes, use);
		}
	}

	template <class F>
	static void replaceAt(const std::u16string& word, std::size_t position,
	                      const std::vector<CLetterConfusion>& confusions, F use)
	{
		for (const CLetterConfusion& confusion : confusions) {
			if (word.compare(position, confusion.Written.size(), confusion.Written) == 0) {
				std::u16string candidate = word;
				candidate.replace(position, confusion.Written.size(), confusion.Meant);
				use(candidate, LikelyMistake);
			}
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
