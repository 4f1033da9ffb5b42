#include "modules/morphology/Lexicon.h"

namespace Morphology {

static std::uint64_t extendKey(std::uint64_t key, char16_t character)
{
	key = (key ^ character) * 0xD6E8FEB86659FD93;
	return key ^ key >> 32;
}

// ---------------------------------------------------------------------------------------------------------------------
// Letters

CLetterFolding::CLetterFolding(std::uint16_t language) : folded(0x10000), unified(0x10000)
{
	static constexpr int FirstWithoutAccents = 0x2000; // letters whose accents may be left out lie below
	for (int code = 0; code < 0x10000; ++code) {
		const char16_t character = static_cast<char16_t>(code);
		char16_t& usual = unified[character];
		usual = Unicode::NormalizeInLanguage(character, language);
		if (LettersSets::Accents.Contains(usual))
			usual = u'\'';
		else if (LettersSets::DashPunctuationMarks.Contains(usual))
			usual = u'-';
		folded[character] = ToLowerCase(usual);
		if (code < FirstWithoutAccents && LettersSets::Letters.Contains(usual)) {
			const CUnicodeString base = Unicode::DropOptionalAccents({&usual, 1}, language);
			if (base.size() == 1)
				folded[character] = ToLowerCase(base.front());
		}
	}
}

CFoldedWord::CFoldedWord(const CLetterFolding& folding, std::u16string_view written)
	: written(written), length(written.size() <= MaximumWordLength ? static_cast<int>(written.size()) : 0)
{
	stemKeys[0] = 0;
	for (int position = 0; position < length; ++position) {
		folded[position] = folding.Fold(written[position]);
		stemKeys[position + 1] = extendKey(stemKeys[position], folded[position]);
	}
}

// ---------------------------------------------------------------------------------------------------------------------
// Building

std::uint32_t CLexicon::AddText(std::u16string_view text)
{
	const std::size_t offset = texts.size();
	texts += text;
	return static_cast<std::uint32_t>(offset);
}

std::uint16_t CLexicon::AddGrammarValue(CGrammarValue value)
{
	const auto [known, isNew] = valueNumbers.emplace(value.Bits(), static_cast<std::uint16_t>(GrammarValues.size()));
	if (isNew) {
		value.SetIndex(known->second);
		GrammarValues.push_back(value);
	}
	return known->second;
}

// The node of the ending in the tree of endings, which is read from the last letter to the first.
std::uint32_t CLexicon::addEnding(std::u16string_view ending)
{
	std::uint32_t node = 0;
	for (auto letter = ending.rbegin(); letter != ending.rend(); ++letter) {
		std::uint32_t& next = endingNodes.Add(pair(node, *letter));
		if (next == None) {
			next = static_cast<std::uint32_t>(isEnding.size());
			isEnding.push_back(false);
			productive.emplace_back();
		}
		node = next;
	}
	isEnding[node] = true;
	return node;
}

std::uint32_t CLexicon::AddInflection(CInflection inflection)
{
	const std::uint32_t number = static_cast<std::uint32_t>(Inflections.size());
	const auto forms = std::span(Forms).subspan(inflection.FirstForm);
	inflection.FormCount = static_cast<std::uint32_t>(forms.size());

	const auto fold = [&](const CForm& form) {
		std::u16string text(EndingOf(form));
		for (char16_t& character : text)
			character = Folding.Fold(character);
		return text;
	};
	std::map<std::u16string, std::vector<CForm>> byEnding;
	for (const CForm& form : forms)
		byEnding[fold(form)].push_back(form);

	std::uint32_t next = inflection.FirstForm;
	for (const auto& [ending, alike] : byEnding) {
		CFormRange range{next, static_cast<std::uint16_t>(alike.size()), true, 0};
		for (const CForm& form : alike) {
			range.HasOneSpelling &= EndingOf(form) == EndingOf(alike.front());
			range.Flags |= form.Flags;
			if (form.Order == 0)
				inflection.LemmaForm = next;
			Forms[next++] = form;
		}
		const std::uint32_t node = addEnding(ending);
		ranges.Add(pair(number, node)) = static_cast<std::uint32_t>(formRanges.size());
		formRanges.push_back(range);
		if (inflection.IsProductive)
			productive[node].push_back(number);
	}
	Inflections.push_back(inflection);
	return number;
}

void CLexicon::AddLemma(CLemmaTable& table, CLemma lemma)
{
	std::uint64_t key = 0;
	for (int position = 0; position < lemma.StemLength; ++position)
		key = extendKey(key, Folding.Fold(texts[lemma.Text + position]));
	std::uint32_t& first = table.FirstOfStem.Add(key);
	lemma.NextOfStem = first;
	first = static_cast<std::uint32_t>(table.Lemmas.size());
	table.Lemmas.push_back(lemma);
}

void CLexicon::Finish()
{
	texts.shrink_to_fit();
	int longestStem = 0;
	for (const CLemma& lemma : Words.Lemmas) {
		TotalFrequency += lemma.Frequency;
		longestStem = std::max<int>(longestStem, lemma.StemLength);
	}
	LongestWord = longestStem + std::ranges::max(Forms, {}, &CForm::EndingLength).EndingLength;
	countTails();
	findRulesForCompounds();
	// Where a character is a syllable or a whole word, another one in its place makes another word, not a mistake.
	if (IsUnspaced)
		return;
	for (char16_t letter = 1; letter != 0; ++letter) {
		if (Properties.Alphabet.Contains(letter) && Folding.Fold(letter) == letter &&
		    LettersSets::Letters.Contains(letter))
			FoldedLetters += letter;
	}
	collectSequences();
	Properties.HasTrigramTest = true;
}

void CLexicon::findRulesForCompounds()
{
	const auto hasCompound = [&](const CGrammarValue& value) {
		return std::ranges::any_of(CompoundRules, [&](const CCompoundRule& rule) {
			return value.IsWithin(rule.Head == CH_First ? rule.Left : rule.Right);
		});
	};
	std::vector<const CGrammarValue*> values;
	for (const CGrammarValue& value : GrammarValues) {
		if (hasCompound(value))
			values.push_back(&value);
	}
	for (CCompoundRule& rule : CompoundRules) {
		rule.MayBeginWithCompound =
			std::ranges::any_of(values, [&](const CGrammarValue* value) { return value->IsWithin(rule.Left); });
	}
}

std::uint64_t CLexicon::tailKey(std::uint32_t inflection, std::u16string_view letters)
{
	std::uint64_t key = std::uint64_t{inflection + 1} << 16;
	for (const char16_t letter : letters)
		key = extendKey(key, letter);
	return key;
}

void CLexicon::countTails()
{
	std::vector<int> names(Inflections.size()); // less the other lemmas
	for (const CLemma& lemma : Words.Lemmas) {
		names[lemma.Inflection] += Unicode::IsUpperCase(texts[lemma.Text]) ? 1 : -1;
		if (!Inflections[lemma.Inflection].IsProductive)
			continue;
		char16_t tail[LongestTail];
		const int length = std::min<int>(lemma.StemLength, LongestTail);
		for (int position = 0; position < length; ++position)
			tail[position] = Folding.Fold(texts[lemma.Text + lemma.StemLength - length + position]);
		for (int letters = 0; letters <= length; ++letters) {
			std::uint32_t& count = tails.Add(tailKey(lemma.Inflection, {tail + length - letters, tail + length}));
			count = count == None ? 1 : count + 1;
		}
	}
	for (std::size_t inflection = 0; inflection < Inflections.size(); ++inflection)
		Inflections[inflection].IsOfNames = names[inflection] > 0;
}

std::vector<CLexicon::CExpectation> CLexicon::FindExpectations(const CFoldedWord& word) const
{
	std::vector<CExpectation> expectations;
	forEachEnding(word, [&](std::uint32_t ending, int stemLength) {
		for (const std::uint32_t inflection : productive[ending]) {
			CExpectation expectation{inflection, &formRanges[ranges.Find(pair(inflection, ending))], stemLength, {}, 0};
			for (int letters = 0; letters <= std::min(stemLength, LongestTail); ++letters) {
				const std::uint32_t count =
					tails.Find(tailKey(inflection, word.Text().substr(stemLength - letters, letters)));
				if (count == None)
					break;
				expectation.LemmaCounts[letters] = count;
			}
			expectations.push_back(expectation);
		}
		return true;
	});
	return expectations;
}

// ---------------------------------------------------------------------------------------------------------------------
// Sequences of letters

std::uint32_t CLexicon::trigram(char16_t first, char16_t second, char16_t third)
{
	// The letters of an alphabet differ in their last six bits, from each other and from the border.
	return (first & 63) << 12 | (second & 63) << 6 | (third & 63);
}

void CLexicon::collectSequences()
{
	// Those that end behind the first letters.
	const auto addSequencesOf = [&](std::u16string_view text, std::size_t firstLetters) {
		CLastLetters letters;
		char16_t first = WordBorder, second = WordBorder;
		for (std::size_t position = 0; position <= text.size(); ++position) {
			const char16_t letter = position < text.size() ? Folding.Fold(text[position]) : WordBorder;
			if (position >= firstLetters) {
				followers[followersIndex(letters)] |= std::uint64_t{1} << (letter & 63);
				const std::uint32_t number = trigram(first, second, letter);
				trigrams[number / 64] |= std::uint64_t{1} << number % 64;
			}
			letters.Add(letter);
			first = std::exchange(second, letter);
		}
	};
	// The other forms differ from the lemma behind the stem only, and lemmas with the same end of the stem differ there
	// from each other no more.
	CFlatTable seen;
	std::u16string text;
	for (const CLemma& lemma : Words.Lemmas) {
		const std::u16string_view lemmaText = TextOf(lemma);
		addSequencesOf(lemmaText, 0);
		const std::u16string_view stem = lemmaText.substr(0, lemma.StemLength);
		const std::u16string_view stemEnd = stem.substr(stem.size() - std::min<std::size_t>(stem.size(), 3));
		std::uint32_t& isSeen = seen.Add(tailKey(lemma.Inflection, stemEnd));
		if (isSeen != None)
			continue;
		isSeen = 1;
		const CInflection& inflection = Inflections[lemma.Inflection];
		for (std::uint32_t form = inflection.FirstForm; form < inflection.FirstForm + inflection.FormCount; ++form) {
			text = stemEnd;
			text += EndingOf(Forms[form]);
			addSequencesOf(text, stemEnd.size());
		}
	}
}

} // namespace Morphology
