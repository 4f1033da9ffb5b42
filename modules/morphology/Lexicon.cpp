/*
 * Loads a lexicon and guesses how unknown words may inflect. The bytes come from a mapped compiled
 * file or from CompileLexicon, and openTables lays typed spans over them without copying, so the
 * bytes must live as long as the tables. The two checks then prove that stored positions lie
 * inside their tables, after which readGrammar and readRules turn the tables into the fields that
 * other code uses. FindExpectations works on the opened tables later, and relies on those checks
 * instead of testing positions again.
 */
#include "modules/morphology/Lexicon.h"

#include "modules/morphology/LexiconReader.h"

namespace Morphology {

CLexicon::CLexicon(std::u16string_view fileName)
{
	if (fileName.ends_with(CompiledLexiconExtension)) {
		file.Open(fileName);
		const std::int64_t length = file.GetLength();
		// An empty file is not mapped. Its tables stay empty, and areTablesSound turns it down
		// because the single facts record is missing.
		if (length > 0)
			openTables({file.MapView(0, length), static_cast<std::size_t>(length)});
	} else {
		// Kept in a member because the tables point into it; a local result would leave them
		// dangling.
		compiledText = CompileLexicon(fileName);
		openTables(compiledText);
	}
	// The order matters: areWordsSound reads the first entry of CategoryBits, which only
	// areTablesSound proves to exist.
	if (!areTablesSound() || !areWordsSound())
		GenerateCheck(ERR_BAD_LEXICON, fileName, u"0", u"the file is damaged, or was compiled for another version");
	// Both readers index the tables unchecked, so they may run only after the checks have passed.
	// readGrammar goes first because readRules builds its compound rules on CategoryBits.
	readGrammar();
	readRules();
}

// ---------------------------------------------------------------------------------------------------------------------
// Opening

// What the bytes end before stays empty.
void CLexicon::openTables(std::span<const std::byte> bytes)
{
	// Cuts bytes off the front and moves on. A request beyond the end gets what is left, so
	// callers that need the full size must compare it first.
	const auto take = [&bytes](std::size_t size) {
		const std::span<const std::byte> taken = bytes.first(std::min(size, bytes.size()));
		bytes = bytes.subspan(taken.size());
		return taken;
	};
	// On a wrong signature nothing is opened, and the empty facts table makes the checks fail.
	if (!std::ranges::equal(take(LexiconSignature.size()), std::as_bytes(std::span(LexiconSignature))))
		return;
	// Tables carry no names: they are matched by position alone, so the bytes must hold them in
	// the order in which ForEachTable visits them.
	tables.ForEachTable([&]<class TRecord>(std::span<const TRecord>& table) {
		if (bytes.size() < sizeof(CTableHead))
			return;
		const CTableHead& head = *reinterpret_cast<const CTableHead*>(take(sizeof(CTableHead)).data());
		const std::size_t size = std::size_t{head.Count} * sizeof(TRecord);
		// With another record size or too few bytes, the start of the next table can't be relied
		// on. Dropping the remaining bytes leaves this table and those after it empty.
		if (head.RecordSize != sizeof(TRecord) || size > bytes.size()) {
			bytes = {};
			return;
		}
		table = {reinterpret_cast<const TRecord*>(bytes.data()), head.Count};
		// Skips the records and their padding, so that the next head is aligned. With an alignment
		// of 8, for example, 20 bytes of records take up 24. Padding may be absent after the last
		// table, as take stops at the end.
		take((size + CTableHead::Alignment - 1) / CTableHead::Alignment * CTableHead::Alignment);
	});
}

// Subtracts instead of adding, since first + count could overflow and pass. For a size of 8, first
// 5 and count 4 fail because 4 > 3, while an empty range at 8 is accepted.
static bool isWithin(std::size_t first, std::size_t count, std::size_t size)
{
	return first <= size && count <= size - first;
}

// Buckets holds one more entry than there are buckets, and the number of buckets must be a power
// of two. As the entries ascend and the last is within Records, so are the others: {0, 2, 2, 5, 7}
// makes four buckets over at least 7 records, the second one empty.
template <class TRecords>
static bool areBucketsSound(const TRecords& hashed)
{
	return hashed.Buckets.size() >= 2 && std::has_single_bit(hashed.Buckets.size() - 1) &&
	       std::ranges::is_sorted(hashed.Buckets) && hashed.Buckets.back() <= hashed.Records.size();
}

// Whatever look-ups go by must lie inside of its table; they don't ask again.
bool CLexicon::areTablesSound() const
{
	static constexpr std::size_t characters = 0x10000;
	// The character tables need 65536 entries, one for each value of a char16_t. CategoryBits and
	// Endings must not be empty, because later code takes their first entry or checks positions
	// against them.
	if (tables.Facts.size() != 1 || tables.FoldedCharacters.size() != characters ||
	    tables.UnifiedCharacters.size() != characters || tables.Trigrams.size() != TrigramCount / 64 ||
	    tables.Followers.size() != std::size_t{1} << CLastLetters::PlaceBits || tables.CategoryBits.empty() ||
	    tables.CategoryNames.size() != tables.CategoryBits.size() || tables.Endings.empty())
		return false;

	const CLexiconFacts& facts = tables.Facts.front();
	const auto isText = [&](const CTextPlace& place) {
		return isWithin(place.First, place.Length, tables.Texts.size());
	};
	const auto isInflection = [&](std::uint32_t number) { return number < tables.Inflections.size(); };
	std::size_t valueCount = 0;
	// A grammar value is two 64-bit words, and a category must lie within one of them: 4 bits from
	// bit 60 fit, 5 do not. The counts add up to the number of value names that readGrammar will
	// read.
	for (const CCategoryBits& bits : tables.CategoryBits) {
		if (bits.Word > 1 || bits.Count == 0 || bits.FirstBit + bits.Count > 64)
			return false;
		valueCount += bits.Count;
	}
	// The highest set bit must name an existing category: the mask 101 in binary has width 3 and
	// needs at least three categories.
	const auto isRule = [&](const CStoredCompoundRule& rule) {
		return static_cast<std::size_t>(std::bit_width(rule.AgreeingCategories)) <= tables.CategoryBits.size();
	};
	// The written text must not be empty, while the meant text may be.
	const auto isConfusion = [&](const CStoredConfusion& confusion) {
		return isText(confusion.Written) && isText(confusion.Meant) && confusion.Written.Length > 0;
	};
	// NoIndex is accepted for the two number inflections and means that there is none, so users
	// must test for it before indexing.
	return facts.LongestWord >= 0 && facts.LongestWord <= 2 * MaximumWordLength &&
	       (facts.ArabicNumbers == NoIndex || isInflection(facts.ArabicNumbers)) &&
	       (facts.RomanNumbers == NoIndex || isInflection(facts.RomanNumbers)) &&
	       tables.ValueNames.size() == valueCount && std::ranges::all_of(tables.CategoryNames, isText) &&
	       std::ranges::all_of(tables.ValueNames, isText) && std::ranges::all_of(tables.ParadigmNames, isText) &&
	       std::ranges::all_of(tables.CompoundRules, isRule) && std::ranges::all_of(tables.Confusions, isConfusion) &&
	       std::ranges::all_of(tables.LookAlikes, isConfusion);
}

bool CLexicon::areWordsSound() const
{
	const auto isForm = [&](const CForm& form) {
		return isWithin(form.Ending, form.EndingLength, tables.Texts.size()) &&
		       form.GrammarValue < tables.GrammarValues.size();
	};
	const auto isRange = [&](const CFormRange& range) {
		return range.Count > 0 && isWithin(range.FirstForm, range.Count, tables.Forms.size());
	};
	// LemmaForm counts from the start of the whole forms table, not from FirstForm. PartOfSpeech
	// may equal the count of the first category, since its values are numbered from 1.
	const auto isInflection = [&](const CInflection& inflection) {
		return inflection.FormCount > 0 && isWithin(inflection.FirstForm, inflection.FormCount, tables.Forms.size()) &&
		       inflection.LemmaForm < tables.Forms.size() &&
		       isWithin(inflection.FirstRange, inflection.RangeCount, tables.FormRanges.size()) &&
		       isWithin(inflection.FirstTail, inflection.TailCount, tables.Tails.size()) &&
		       inflection.Paradigm < tables.ParadigmNames.size() &&
		       inflection.LexicalValue < tables.GrammarValues.size() &&
		       inflection.PartOfSpeech <= tables.CategoryBits.front().Count && inflection.PartOfSpeech < 64;
	};
	const auto isEnding = [&](const CEndingNode& ending) {
		return isWithin(ending.FirstExpected, ending.ExpectedCount, tables.ExpectedForms.size());
	};
	const auto isStep = [&](const CEndingStep& step) { return step.To < tables.Endings.size(); };
	const auto isExpected = [&](const CExpectedForms& forms) {
		return forms.Inflection < tables.Inflections.size() && forms.Range < tables.FormRanges.size();
	};
	// A stem may be as long as the lemma, but not longer. Mistakes go through this check as well,
	// with their right stem on top.
	const auto isLemma = [&](const CLemma& lemma) {
		return lemma.Length > 0 && isWithin(lemma.Text, lemma.Length, tables.Texts.size()) &&
		       lemma.StemLength <= lemma.Length && lemma.Frequency >= 0 && lemma.Inflection < tables.Inflections.size();
	};
	const auto isMistake = [&](const CMistake& mistake) {
		return isLemma(mistake) && isWithin(mistake.RightStem.First, mistake.RightStem.Length, tables.Texts.size());
	};
	return std::ranges::all_of(tables.Forms, isForm) && std::ranges::all_of(tables.FormRanges, isRange) &&
	       std::ranges::all_of(tables.Inflections, isInflection) && std::ranges::all_of(tables.Endings, isEnding) &&
	       std::ranges::all_of(tables.EndingSteps.Records, isStep) && areBucketsSound(tables.EndingSteps) &&
	       std::ranges::all_of(tables.ExpectedForms, isExpected) &&
	       std::ranges::all_of(tables.Words.Records, isLemma) && areBucketsSound(tables.Words) &&
	       std::ranges::all_of(tables.Mistakes.Records, isMistake) && areBucketsSound(tables.Mistakes);
}

void CLexicon::readGrammar()
{
	const CLexiconFacts& facts = tables.Facts.front();
	Language = facts.Language;
	ClosedPartsOfSpeech = facts.ClosedPartsOfSpeech;
	CategoryBits = tables.CategoryBits;
	// Runs on through the names of successive categories and is not reset between them;
	// areTablesSound has made sure that the names suffice.
	const CTextPlace* name = tables.ValueNames.data();
	for (std::size_t category = 0; category < CategoryBits.size(); ++category) {
		CategoryNames.emplace_back(TextOf(tables.CategoryNames[category]));
		// Starts with one empty name at 0, so real values begin at 1. With counts 3 and 2, the
		// first category gets stored names 0 to 2 as its values 1 to 3, the second gets 3 and 4 as
		// 1 and 2.
		std::vector<CUnicodeString>& names = ValueNames.emplace_back(1);
		for (int value = 0; value < CategoryBits[category].Count; ++value)
			names.emplace_back(TextOf(*name++));
	}
	GrammarValues.reserve(tables.GrammarValues.size());
	for (const std::array<std::uint64_t, 2>& bits : tables.GrammarValues) {
		GrammarValues.emplace_back(CategoryBits, bits);
		// The index equals the position in the stored table, which is what forms and inflections
		// refer to.
		GrammarValues.back().SetIndex(static_cast<int>(GrammarValues.size()) - 1);
	}
}

void CLexicon::readRules()
{
	const auto textOf = [](std::span<const char16_t> table) { return std::u16string_view(table.data(), table.size()); };
	const CLexiconFacts& facts = tables.Facts.front();
	Properties.Alphabet.Add(textOf(tables.Alphabet));
	Properties.JoiningCharacters = textOf(tables.JoiningCharacters);
	Properties.RankAnalysesByProbability = facts.IsRankedByForms != 0;
	Properties.HasTrigramTest = facts.HasSequences != 0;
	ScriptCharacters.Add(textOf(tables.ScriptCharacters));
	IsUnspaced = facts.IsUnspaced != 0;
	HasConversion = facts.HasConversion != 0;
	Folding = CLetterFolding(tables.FoldedCharacters, tables.UnifiedCharacters);
	FoldedLetters = textOf(tables.FoldedLetters);

	Forms = tables.Forms;
	Inflections = tables.Inflections;
	TotalFrequency = facts.TotalFrequency;
	LongestWord = facts.LongestWord;
	ArabicNumbers = facts.ArabicNumbers;
	RomanNumbers = facts.RomanNumbers;

	for (const CStoredCompoundRule& stored : tables.CompoundRules) {
		CCompoundRule& rule = CompoundRules.emplace_back(CCompoundRule{
			{CategoryBits, stored.Left},
			stored.IsLeftPartOnly != 0,
			{CategoryBits, stored.Right},
			stored.JoiningCharacter,
			static_cast<TCompoundHead>(stored.Head),
			{},
			stored.MayBeginWithCompound != 0,
		});
		// Clears the lowest set bit on each round, so categories are listed in ascending order:
		// 101 in binary gives 0, then 2.
		for (std::uint64_t rest = stored.AgreeingCategories; rest != 0; rest &= rest - 1)
			rule.AgreeingCategories.push_back(std::countr_zero(rest));
	}
	for (const CStoredConfusion& confusion : tables.Confusions)
		Confusions.push_back({TextOf(confusion.Written), TextOf(confusion.Meant)});
	for (const CStoredConfusion& confusion : tables.LookAlikes)
		LookAlikes.push_back({TextOf(confusion.Written), TextOf(confusion.Meant)});
}

// ---------------------------------------------------------------------------------------------------------------------
// Words that the lexicon lacks

std::vector<CLexicon::CExpectation> CLexicon::FindExpectations(const CFoldedWord& word) const
{
	// One word can yield several expectations, one for each inflection and form range listed at
	// each ending found. They point into FormRanges, so they must not outlive the lexicon.
	std::vector<CExpectation> expectations;
	forEachEnding(word, [&](std::uint32_t ending, int stemLength) {
		const CEndingNode& node = tables.Endings[ending];
		for (const CExpectedForms& forms : tables.ExpectedForms.subspan(node.FirstExpected, node.ExpectedCount)) {
			CExpectation& expectation = expectations.emplace_back(
				CExpectation{forms.Inflection, &tables.FormRanges[forms.Range], stemLength, {}, 0});
			const CInflection& inflection = Inflections[forms.Inflection];
			std::span<const CTail> alike = tables.Tails.subspan(inflection.FirstTail, inflection.TailCount);
			expectation.LemmaCounts[0] = static_cast<std::uint32_t>(alike.size());
			// Compares the stem from its last letter backwards and narrows the tails at each step.
			// For a stem ending in "lk", 50 tails might shrink to 6 with k and then 2 with l
			// before it, giving counts 50, 6, 2. The loop ends at the stem's start, at LongestTail
			// or when no tail is left.
			for (int letters = 1; letters <= std::min(stemLength, LongestTail) && !alike.empty(); ++letters) {
				const char16_t letter = word.Text()[stemLength - letters];
				// The binary search needs each inflection's tails sorted by first character, then
				// by second and so on; tail[0] is the letter nearest to the ending.
				const auto found =
					std::ranges::equal_range(alike, letter, {}, [=](const CTail& tail) { return tail[letters - 1]; });
				alike = {found.begin(), found.end()};
				expectation.LemmaCounts[letters] = static_cast<std::uint32_t>(alike.size());
			}
		}
		return true;
	});
	return expectations;
}

} // namespace Morphology
