/*
 * Turns words, forms and inflections into the tables of a compiled lexicon and writes them out as
 * one block of bytes. While words come in, AddForm appends to one list, and AddInflection claims
 * what was appended since the inflection before, groups it by folded ending and enters the endings
 * into a tree that the whole lexicon shares. The folding must therefore be set before the first
 * inflection. Finish derives what depends on the whole vocabulary, then puts the records into hash
 * buckets, then writes; nothing may be added after it.
 */
#include "modules/morphology/LexiconBuilder.h"

#include <numeric>
#include <unordered_set>

namespace Morphology {

CLexiconBuilder::CLexiconBuilder()
{
	// Node 0 is the root of the tree of endings. expectedForms has an element for each node, so it
	// must grow wherever Endings does.
	Facts.emplace_back();
	Facts.front().ArabicNumbers = Facts.front().RomanNumbers = NoIndex;
	Endings.emplace_back();
	expectedForms.emplace_back();
}

void CLexiconBuilder::SetLanguage(int languageNumber)
{
	static constexpr int firstWithoutAccents = 0x2000; // letters whose accents may be left out lie below
	const std::uint16_t language = static_cast<std::uint16_t>(languageNumber);
	Facts.front().Language = languageNumber;
	FoldedCharacters.clear();
	UnifiedCharacters.clear();
	// Both tables are indexed by the character code itself, so each of the 65536 codes needs its
	// entry, in order.
	for (int code = 0; code < 0x10000; ++code) {
		char16_t usual = Unicode::NormalizeInLanguage(static_cast<char16_t>(code), language);
		if (LettersSets::Accents.Contains(usual))
			usual = u'\'';
		else if (LettersSets::DashPunctuationMarks.Contains(usual))
			usual = u'-';
		char16_t folded = ToLowerCase(usual);
		// The unified character keeps its case and accent; only the folded one loses them. A
		// letter whose base is not a single character keeps its accent, as folding puts one
		// character in the place of one.
		if (code < firstWithoutAccents && LettersSets::Letters.Contains(usual)) {
			const CUnicodeString base = Unicode::DropOptionalAccents({&usual, 1}, language);
			if (base.size() == 1)
				folded = ToLowerCase(base.front());
		}
		FoldedCharacters.push_back(folded);
		UnifiedCharacters.push_back(usual);
	}
	Folding = CLetterFolding(FoldedCharacters, UnifiedCharacters);
}

std::u16string CLexiconBuilder::fold(std::u16string_view text) const
{
	std::u16string folded(text);
	for (char16_t& character : folded)
		character = Folding.Fold(character);
	return folded;
}

CTextPlace CLexiconBuilder::AddText(std::u16string_view text)
{
	// Places are offsets, because the table may move in memory as it grows.
	const std::size_t first = Texts.size();
	Texts.insert(Texts.end(), text.begin(), text.end());
	return {static_cast<std::uint32_t>(first), static_cast<std::uint32_t>(text.size())};
}

std::uint16_t CLexiconBuilder::AddGrammarValue(const CGrammarValue& value)
{
	// The number offered is the next free index, and emplace drops it when the value is known.
	// KnownValues and GrammarValues grow together, so one number serves for both.
	const auto [known, isNew] = valueNumbers.emplace(value.Bits(), static_cast<std::uint16_t>(KnownValues.size()));
	if (isNew) {
		KnownValues.push_back(value);
		GrammarValues.push_back(value.Bits());
	}
	return known->second;
}

void CLexiconBuilder::AddForm(std::u16string_view ending, const CGrammarValue& value, std::uint32_t flags, float weight)
{
	// Equal endings share one text, so that AddInflection can tell different spellings apart by
	// their offsets.
	const auto [known, isNew] = knownEndings.emplace(ending, 0);
	if (isNew)
		known->second = AddText(ending).First;
	Forms.push_back({known->second, static_cast<std::uint16_t>(ending.size()), AddGrammarValue(value),
	                 static_cast<std::uint16_t>(flags), 0, weight});
}

// The node of the ending in the tree of endings, which is read from the last letter to the first.
std::uint32_t CLexiconBuilder::addEnding(std::u16string_view folded)
{
	std::uint32_t node = 0;
	for (auto letter = folded.rbegin(); letter != folded.rend(); ++letter) {
		const std::uint32_t next = static_cast<std::uint32_t>(Endings.size());
		// The key is the node, shifted above the 16 bits of the letter: node 3 and "s" (0x73) give
		// 0x30073. For "ing" the steps are g, n, i.
		const auto [step, isNew] = nextEndings.emplace(std::uint64_t{node} << 16 | *letter, next);
		if (isNew) {
			EndingSteps.Records.push_back({node, next, *letter});
			Endings.emplace_back();
			expectedForms.emplace_back();
		}
		node = step->second;
	}
	// Nodes passed on the way to a longer ending stay unmarked unless they are endings themselves.
	Endings[node].IsEnding = 1;
	return node;
}

std::uint32_t CLexiconBuilder::AddInflection(CInflection inflection, bool isProductiveOne)
{
	const std::uint32_t number = static_cast<std::uint32_t>(Inflections.size());
	// Forms are claimed by position: if the last inflection began at 10 and had 4 forms, this one
	// begins at 14, and with 17 forms in the table it gets 3.
	inflection.FirstForm = Inflections.empty() ? 0 : Inflections.back().FirstForm + Inflections.back().FormCount;
	inflection.FormCount = static_cast<std::uint32_t>(Forms.size()) - inflection.FirstForm;
	inflection.FirstRange = static_cast<std::uint32_t>(FormRanges.size());

	// Forms that fold alike must lie side by side to make one range. The groups hold copies, since
	// the forms are written back over their old places below.
	std::map<std::u16string, std::vector<CForm>> byEnding;
	std::uint16_t order = 0;
	for (CForm& form : std::span(Forms).subspan(inflection.FirstForm)) {
		form.Order = order++;
		byEnding[fold({Texts.data() + form.Ending, form.EndingLength})].push_back(form);
	}
	std::uint32_t next = inflection.FirstForm;
	for (const auto& [ending, alike] : byEnding) {
		CFormRange range{addEnding(ending), next, static_cast<std::uint16_t>(alike.size()), 0};
		for (const CForm& form : alike) {
			// Endings in one group fold alike, so different offsets mean that they differ in case,
			// accents or the like.
			range.Flags |= form.Flags | (form.Ending != alike.front().Ending ? FF_SeveralSpellings : 0);
			if (form.Order == 0)
				inflection.LemmaForm = next;
			Forms[next++] = form;
		}
		FormRanges.push_back(range);
	}
	const auto ranges = std::span(FormRanges).subspan(inflection.FirstRange);
	// The groups come in the order of their texts, but CLexicon::findRange searches by node
	// number. expectedForms stores positions of ranges and so has to wait for this sort.
	std::ranges::sort(ranges, {}, &CFormRange::Ending);
	inflection.RangeCount = static_cast<std::uint32_t>(ranges.size());
	if (isProductiveOne) {
		for (std::uint32_t range = inflection.FirstRange; range < FormRanges.size(); ++range)
			expectedForms[FormRanges[range].Ending].push_back({number, range});
	}
	Inflections.push_back(inflection);
	isProductive.push_back(isProductiveOne);
	return number;
}

// ---------------------------------------------------------------------------------------------------------------------
// What follows from the words

std::vector<std::byte> CLexiconBuilder::Finish()
{
	// Joins the lists of the nodes into one table, in which each node keeps only its first place
	// and its count.
	for (std::size_t ending = 0; ending < Endings.size(); ++ending) {
		Endings[ending].FirstExpected = static_cast<std::uint32_t>(ExpectedForms.size());
		Endings[ending].ExpectedCount = static_cast<std::uint32_t>(expectedForms[ending].size());
		std::ranges::copy(expectedForms[ending], std::back_inserter(ExpectedForms));
	}
	countWords();
	collectTails();
	findRulesForCompounds();

	// The counter wraps from 0xFFFF to 0, which ends the loop.
	for (char16_t letter = 1; letter != 0; ++letter) {
		if (AlphabetCharacters.Contains(letter))
			Alphabet.push_back(letter);
	}
	// Where a character is a syllable or a whole word, another one in its place makes another word, not a mistake.
	Trigrams.resize(TrigramCount / 64);
	// The tables have their full size even when no sequences are collected; their bits are then
	// all 0.
	Followers.resize(std::size_t{1} << CLastLetters::PlaceBits);
	if (Facts.front().IsUnspaced == 0) {
		std::ranges::copy_if(Alphabet, std::back_inserter(FoldedLetters), [this](char16_t letter) {
			return Folding.Fold(letter) == letter && LettersSets::Letters.Contains(letter);
		});
		collectSequences();
		Facts.front().HasSequences = 1;
	}
	arrangeRecords();
	return write();
}

void CLexiconBuilder::countWords()
{
	std::vector<int> names(Inflections.size()); // less the other lemmas
	int longestStem = 0;
	for (const CLemma& lemma : Words.Records) {
		Facts.front().TotalFrequency += lemma.Frequency;
		longestStem = std::max<int>(longestStem, lemma.StemLength);
		// Three capitalised lemmas and two others give 1, an inflection of names; a tie gives 0
		// and does not count as one.
		names[lemma.Inflection] += Unicode::IsUpperCase(Texts[lemma.Text]) ? 1 : -1;
	}
	// This is an upper bound: the longest stem and the longest ending need not meet in one word.
	Facts.front().LongestWord = longestStem + std::ranges::max(Forms, {}, &CForm::EndingLength).EndingLength;
	for (std::size_t inflection = 0; inflection < Inflections.size(); ++inflection)
		Inflections[inflection].IsOfNames = names[inflection] > 0 ? 1 : 0;
}

void CLexiconBuilder::collectTails()
{
	std::vector<std::vector<CTail>> tails(Inflections.size());
	for (const CLemma& lemma : Words.Records) {
		if (!isProductive[lemma.Inflection])
			continue;
		CTail& tail = tails[lemma.Inflection].emplace_back();
		// The tail runs backwards from the end of the stem: that of "walk" starts with k. Shorter
		// stems leave the rest of it as it was made.
		for (int letter = 0; letter < std::min<int>(lemma.StemLength, LongestTail); ++letter)
			tail[letter] = Folding.Fold(Texts[lemma.Text + lemma.StemLength - 1 - letter]);
	}
	for (std::size_t inflection = 0; inflection < Inflections.size(); ++inflection) {
		std::ranges::sort(tails[inflection]);
		Inflections[inflection].FirstTail = static_cast<std::uint32_t>(Tails.size());
		Inflections[inflection].TailCount = static_cast<std::uint32_t>(tails[inflection].size());
		std::ranges::copy(tails[inflection], std::back_inserter(Tails));
	}
}

void CLexiconBuilder::findRulesForCompounds()
{
	const auto isWithin = [this](const CGrammarValue& value, const std::array<std::uint64_t, 2>& ruleValue) {
		return value.IsWithin(CGrammarValue(CategoryBits, ruleValue));
	};
	// A compound has the values of its head, which is the left part in head-first rules and the
	// right part in the others.
	const auto mayBeCompound = [&](const CGrammarValue& value) {
		return std::ranges::any_of(CompoundRules, [&](const CStoredCompoundRule& rule) {
			return isWithin(value, rule.Head == CH_First ? rule.Left : rule.Right);
		});
	};
	// With the single rule noun + noun, a noun value fits both the head and the left part, so
	// compounds may be nested. With adjective + noun alone, no adjective is a compound and the
	// rule stays unmarked.
	for (const CGrammarValue& value : KnownValues) {
		if (!mayBeCompound(value))
			continue;
		for (CStoredCompoundRule& rule : CompoundRules)
			rule.MayBeginWithCompound |= isWithin(value, rule.Left) ? 1 : 0;
	}
}

void CLexiconBuilder::collectSequences()
{
	// Those that end behind the first letters.
	const auto addSequencesOf = [&](std::u16string_view text, std::size_t firstLetters) {
		CLastLetters letters;
		char16_t first = WordBorder, second = WordBorder;
		// One step more than there are letters, for the border behind the word. "cat" gives the
		// trigrams border-border-c, border-c-a, c-a-t and a-t-border.
		for (std::size_t position = 0; position <= text.size(); ++position) {
			const char16_t letter = position < text.size() ? Folding.Fold(text[position]) : WordBorder;
			if (position >= firstLetters) {
				// Letters whose codes differ by a multiple of 64 share a bit, which is why
				// MayFollow can say yes too often.
				Followers[letters.Place()] |= std::uint64_t{1} << (letter & 63);
				const std::uint32_t number = TrigramNumber(first, second, letter);
				Trigrams[number / 64] |= std::uint64_t{1} << number % 64;
			}
			letters.Add(letter);
			first = std::exchange(second, letter);
		}
	};
	// The other forms differ from the lemma behind the stem only, and lemmas with the same end of the stem differ there
	// from each other no more.
	std::vector<std::unordered_set<std::u16string_view>> seen(Inflections.size());
	std::u16string text;
	for (const CLemma& lemma : Words.Records) {
		const std::u16string_view lemmaText = TextOf(lemma);
		addSequencesOf(lemmaText, 0);
		const std::u16string_view stem = lemmaText.substr(0, lemma.StemLength);
		// A stem of fewer than three letters is taken whole, so the border before it is the true
		// beginning of the word.
		const std::u16string_view stemEnd = stem.substr(stem.size() - std::min<std::size_t>(stem.size(), 3));
		if (!seen[lemma.Inflection].insert(stemEnd).second)
			continue;
		const CInflection& inflection = Inflections[lemma.Inflection];
		for (const CForm& form : std::span(Forms).subspan(inflection.FirstForm, inflection.FormCount)) {
			text = stemEnd;
			text.append(Texts.data() + form.Ending, form.EndingLength);
			addSequencesOf(text, stemEnd.size());
		}
	}
}

// ---------------------------------------------------------------------------------------------------------------------
// The file

std::uint64_t CLexiconBuilder::keyOfStem(const CLemma& lemma) const
{
	// The key is built from folded letters, from the first to the last, and must agree with
	// CFoldedWord::StemKey, by which lemmas are looked up. An empty stem has the key 0.
	std::uint64_t key = 0;
	for (int position = 0; position < lemma.StemLength; ++position)
		key = ExtendStemKey(key, Folding.Fold(Texts[lemma.Text + position]));
	return key;
}

// Of records with the same hash, the last one comes first.
template <class TRecord, class F>
static void arrange(CHashedRecords<TGrowingTable, TRecord>& hashed, F hashOf)
{
	// A power of two, so that a mask can pick the bucket: 3 records give 7, rounded up to 8
	// buckets, and none give 1.
	const std::size_t bucketCount = std::bit_ceil(hashed.Records.size() * 2 + 1);
	const auto bucketOf = [&](const TRecord& record) { return hashOf(record) & (bucketCount - 1); };
	std::vector<std::uint32_t>& buckets = hashed.Buckets;
	buckets.assign(bucketCount + 1, 0);
	for (const TRecord& record : hashed.Records)
		++buckets[bucketOf(record)];
	// Each bucket now holds its end, and filling backwards turns that into its start. Counts of 2,
	// 0, 1 become 2, 2, 3 and then 0, 2, 2; the extra element behind them keeps the total and
	// closes the last bucket.
	std::partial_sum(buckets.begin(), buckets.end(), buckets.begin());
	std::vector<TRecord> arranged(hashed.Records.size());
	for (const TRecord& record : hashed.Records)
		arranged[--buckets[bucketOf(record)]] = record;
	hashed.Records = std::move(arranged);
}

void CLexiconBuilder::arrangeRecords()
{
	// The whole key chooses the bucket, while the record keeps only the short one, by which a
	// reader skips other stems in the same bucket.
	const auto hashOfStem = [this](const CLemma& lemma) { return keyOfStem(lemma); };
	for (CLemma& lemma : Words.Records)
		lemma.StemKey = ShortStemKey(keyOfStem(lemma));
	for (CLemma& mistake : Mistakes.Records)
		mistake.StemKey = ShortStemKey(keyOfStem(mistake));
	arrange(Words, hashOfStem);
	arrange(Mistakes, hashOfStem);
	arrange(EndingSteps,
	        [](const CEndingStep& step) { return HashOfStep(step.From, static_cast<char16_t>(step.Letter)); });
}

std::vector<std::byte> CLexiconBuilder::write()
{
	std::vector<std::byte> bytes;
	const auto append = [&bytes](const void* records, std::size_t size) {
		const std::size_t end = bytes.size();
		// Rounds the size up, so that whatever is appended next begins at an aligned offset. With
		// an alignment of 16, 20 bytes would take 32.
		bytes.resize((end + size + CTableHead::Alignment - 1) / CTableHead::Alignment * CTableHead::Alignment);
		// An empty table may have a null pointer, which memcpy must not get even for 0 bytes.
		if (size > 0)
			std::memcpy(bytes.data() + end, records, size);
	};
	append(LexiconSignature.data(), LexiconSignature.size());
	ForEachTable([&]<class TRecord>(const std::vector<TRecord>& table) {
		// The size of a record and their number stand before each table; the tables follow in the
		// order in which ForEachTable visits them.
		const CTableHead head{sizeof(TRecord), static_cast<std::uint32_t>(table.size())};
		append(&head, sizeof(head));
		append(table.data(), table.size() * sizeof(TRecord));
	});
	return bytes;
}

} // namespace Morphology
