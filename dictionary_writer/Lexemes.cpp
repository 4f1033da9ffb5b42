/*
 * Keeps the lexemes of a dictionary, numbers them and writes their records and the tables that
 * lead to or from them. Numbering comes first: what follows goes through the numbered list and
 * uses the numbers as keys. WriteRecords then leaves the labels of text and record in each lexeme,
 * which AddSpellingTable and AddUserWords need. The numbers of the lexical variants must be set
 * before the records are written.
 */
#include "dictionary_writer/Lexemes.h"

#include "dictionary/file/WordTries.h"
#include "dictionary_writer/CharacterTries.h"
#include "dictionary_writer/Dictionary.h"

namespace DictionaryWriter {

CLexemeDescription& CLexemes::Add(CLexemeDescription description)
{
	CLexemeDescription& lexeme = lexemes.emplace_back(std::move(description));
	// The classes point to the stored lexeme, not to the argument, so its address must not change
	// afterwards.
	for (CClassDescription* variant : lexeme.LexicalVariants)
		variant->Lexemes.push_back(&lexeme);
	return lexeme;
}

void CLexemes::NumberInOrder()
{
	numbered.clear();
	for (CLexemeDescription& lexeme : lexemes) {
		lexeme.Number = firstNumber + static_cast<std::int32_t>(numbered.size());
		numbered.push_back(&lexeme);
	}
}

// Lexemes whose lemmas share a bucket get consecutive numbers, in the order in which they were
// added. If three lexemes fall into the buckets 7, 3 and 3, the second gets firstNumber, the third
// firstNumber + 1 and the first firstNumber + 2.
void CLexemes::NumberBySpelling()
{
	bucketCount = PrimeAtLeast(static_cast<std::uint32_t>(lexemes.size() * 2));
	std::vector<std::pair<std::uint32_t, CLexemeDescription*>> sorted;
	sorted.reserve(lexemes.size());
	for (CLexemeDescription& lexeme : lexemes)
		sorted.emplace_back(GetUnicodeStringHash(lexeme.Lemma) % bucketCount, &lexeme);
	std::ranges::stable_sort(sorted, {}, &std::pair<std::uint32_t, CLexemeDescription*>::first);

	numbered.clear();
	buckets.clear();
	for (const auto& [bucket, lexeme] : sorted) {
		lexeme->Number = firstNumber + static_cast<std::int32_t>(numbered.size());
		numbered.push_back(lexeme);
		buckets.push_back(bucket);
	}
}

// For the buckets 3, 3, 7 the answers are false, true, true. While there are no buckets, as after
// NumberInOrder alone, it is true for each lexeme.
bool CLexemes::isLastOfBucket(std::size_t index) const
{
	return index + 1 >= buckets.size() || buckets[index + 1] != buckets[index];
}

static CLabel addNonRepresentativeVariants(CImage& image, const CLexemeDescription& lexeme,
                                           const std::vector<std::int32_t>& variants)
{
	std::vector<std::uint16_t> indexes;
	for (const CClassDescription* variant : lexeme.NonRepresentativeVariants) {
		// The index counts in the sorted list that the record refers to: of the classes 4, 9 and
		// 15, class 15 has the index 2.
		const auto found = std::ranges::find(variants, variant->Number);
		Verify(found != variants.end(), "a non-representative variant that the lexeme doesn't have");
		indexes.push_back(static_cast<std::uint16_t>(found - variants.begin()));
	}
	return indexes.empty() ? CLabel() : image.Add(BitSetOf(indexes));
}

void CLexemes::WriteRecords(CDictionaryFile& file)
{
	CImage& image = file.Image;
	for (std::size_t i = 0; i < numbered.size(); ++i) {
		CLexemeDescription& lexeme = *numbered[i];
		const auto isAny = [&](bool CClassDescription::*property) {
			return std::ranges::any_of(lexeme.LexicalVariants, property);
		};
		std::vector<std::int32_t> variants;
		for (const CClassDescription* variant : lexeme.LexicalVariants)
			variants.push_back(variant->Number);
		// The penalties that CCapitalization adds for the variants of a lexeme follow the same
		// order by class number.
		std::ranges::sort(variants);
		lexeme.Text = image.AddText(lexeme.Lemma);

		// The record has four words: the number, the grammemes, a 21-bit reference with 11 flags,
		// and three 10-bit references with 2 flags. A change must keep the sum of each word at 32
		// bits, as Bits refuses a field that crosses a word.
		CRecord record;
		record.Int32(lexeme.Number).Id(file.List(lexeme.Grammemes));
		record.Reference(image.Add(ListOf(variants)), 21).Flag(lexeme.IsFlective).Flag(isLastOfBucket(i));
		record.Flag(isAny(&CClassDescription::IsGrammatical)).Flag(isAny(&CClassDescription::IsNormal));
		record.Flag(lexeme.IsTransliterated);
		record.Flag(lexeme.IsWaitingForMorphology).Flag(file.IsUserDictionary()).Flag(lexeme.IsCaseSensitivePattern);
		record.Flag(lexeme.IsExclusivePattern).Flag(isAny(&CClassDescription::IsIdiomatic)).Flag(lexeme.IsAutomatic);
		record.Reference(lexeme.SplitPoints.empty() ? CLabel() : image.Add(ListOf(lexeme.SplitPoints)), 10);
		record.Reference(lexeme.Text, 10).Reference(addNonRepresentativeVariants(image, lexeme, variants), 10);
		record.Flag(file.IsUserDictionary() && lexeme.IsFlective).Flag(false);
		lexeme.Record = image.Add(record);
		lexeme.ToolId = file.Name(TDictionaryObjectType::Lexeme, lexeme.Record, lexeme.Lemma, lexeme.Text);
	}
}

CLabel CLexemes::AddSpellingTable(CImage& image) const
{
	std::vector<CLabel> heads(bucketCount);
	// Going backwards, the first lexeme of a bucket is stored last and so becomes its head.
	// Buckets without lexemes keep an empty label.
	for (std::size_t i = numbered.size(); i-- > 0;)
		heads[buckets[i]] = numbered[i]->Record;
	return image.Add(ListOf(heads));
}

CLabel CLexemes::AddVariantTable(CImage& image,
                                 std::vector<const CClassDescription*> CLexemeDescription::*variants) const
{
	CKeyedTable table;
	bool isEmpty = true;
	for (const CLexemeDescription* lexeme : numbered) {
		for (const CClassDescription* variant : lexeme->*variants) {
			Verify(std::ranges::count(lexeme->LexicalVariants, variant) != 0,
			       Utf8Str(lexeme->Lemma) + " does not mean " + Utf8Str(variant->Name));
			table.Add(lexeme->Number, variant->Number);
			isEmpty = false;
		}
	}
	return isEmpty ? CLabel() : std::move(table).AddTo(image);
}

CLabel CLexemes::AddPatternTable(CImage& image) const
{
	CKeyedTable patterns;
	for (const CLexemeDescription* lexeme : numbered) {
		if (!lexeme->Patterns.empty())
			patterns.Add(lexeme->Number, image.Add(ListOf(lexeme->Patterns)));
	}
	// Unlike the tables of variants and rules, this one is added even when it has no entries.
	return std::move(patterns).AddTo(image);
}

CLabel CLexemes::AddNextWordRules(CDictionary& dictionary) const
{
	CImage& image = dictionary.Image;
	CCompiledMap<CNumberMapEntry> rules;
	bool isEmpty = true;
	for (const CLexemeDescription* lexeme : numbered) {
		if (!lexeme->NextWordRule)
			continue;
		const CNextWordRuleDescription& rule = *lexeme->NextWordRule;
		Verify(!rule.Patterns.empty() || !rule.Lexemes.empty(),
		       "the rule for the word behind " + Utf8Str(lexeme->Lemma) + " holds before no word");
		std::vector<std::int32_t> words;
		// The rule may name lexemes that come later in the order, so all must be numbered before.
		for (const CLexemeDescription* word : rule.Lexemes)
			words.push_back(word->Number);
		CRecord record;
		record.Reference(image.Add(ListOf(rule.Patterns))).Reference(image.Add(ListOf(words)));
		rules.Add({lexeme->Number, image.Add(record.Id(dictionary.Conditions.Add(rule.Condition)))});
		isEmpty = false;
	}
	return isEmpty ? CLabel() : std::move(rules).AddTo(image);
}

CLabel CLexemes::AddConversionRules(CImage& image) const
{
	CCompiledMap<CNumberMapEntry> rules;
	bool isEmpty = true;
	for (const CLexemeDescription* lexeme : numbered) {
		if (lexeme->ConversionRules.empty())
			continue;
		// The rules of a lexeme keep their order, each as a record of two identifiers.
		std::vector<CLabel> records;
		for (const auto& [pattern, notation] : lexeme->ConversionRules)
			records.push_back(image.Add(CRecord().Id(pattern).Id(notation)));
		rules.Add({lexeme->Number, image.Add(ListOf(records))});
		isEmpty = false;
	}
	return isEmpty ? CLabel() : std::move(rules).AddTo(image);
}

CLabel CLexemes::AddRigidForms(CImage& image, std::uint16_t language) const
{
	CCharacterTrie forms(CCharacterTrie::TValues::Long);
	for (const CLexemeDescription* lexeme : numbered) {
		if (!lexeme->IsFlective && !lexeme->IsForTranslations && !lexeme->Lemma.starts_with(u'#'))
			forms.Add(GetTrieText(lexeme->Lemma, language), lexeme->Number);
	}
	return forms.AddTo(image);
}

CLabel CLexemes::AddUserWords(CImage& image, std::uint16_t language) const
{
	CCharacterTrie words(CCharacterTrie::TValues::Pair);
	for (const CLexemeDescription* lexeme : numbered) {
		// Only a flective lexeme names the text of its lemma. The user's forms below carry the
		// same pair as the lemma, so that they lead to the same lexeme.
		const CField lemma = lexeme->IsFlective ? CField(lexeme->Text) : CField(NoObjectId);
		words.Add(GetTrieText(lexeme->Lemma, language), lexeme->Number, lemma);
		for (const std::u16string& form : lexeme->UserForms)
			words.Add(GetTrieText(form, language), lexeme->Number, lemma);
	}
	return words.AddTo(image);
}

} // namespace DictionaryWriter
