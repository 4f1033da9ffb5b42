/*
 * Finds the tokens of words and of grammar keys, and gives tokens readable names for logs. A
 * missing map counts as empty, so lookups in it yield the unknown token. When names are collected,
 * the order of the passes matters: the first word keeps a shared token, while keys, punctuators
 * and finally borders overwrite what is there.
 */
#include "dictionary/statistics/NGramVocabulary.h"

#include "dictionary/grammar_values/GrammarCategories.h"
#include "dictionary/statistics/StatisticsHeader.h"
#include "dictionary/words/Lexeme.h"

void AppendNGramKeyText(CUnicodeString& text, const CSemanticDictionary& dictionary, CNGramKey key, TNGramKeyText what)
{
	// An undefined grammeme must not be used as an index; it leaves its place empty, as in
	// "Noun,".
	const auto nameOf = [&](TGrammeme grammeme) {
		return grammeme == UndefinedGrammeme ? std::u16string_view() : dictionary.Grammemes()[grammeme]->GetName();
	};
	text += nameOf(key.GetPartOfSpeech());
	text += u',';
	text += nameOf(key.GetSecondGrammeme());
	if (key.IsGrammatical())
		text += u"#G";
	if (what == TNGramKeyText::GrammarAndCapitals) {
		// Indexed by TNGramCapitals, so the order must follow that enumeration: Special, 3, gives
		// "@Un".
		static constexpr std::u16string_view capitals[] = {u"@Lo", u"@Mi", u"@Up", u"@Un"};
		text += capitals[static_cast<int>(key.GetCapitals())];
	}
}

const CNGramVocabulary* CNGramVocabulary::Find(const CSemanticDictionary& dictionary)
{
	return CStatisticsHeader::FindTable<CNGramVocabulary>(dictionary.Header(), TStatisticsTable::NGrams);
}

using TWordTokens = CCompiledHashMap<CNGramWordToken>;

std::int32_t CNGramVocabulary::FindWordToken(std::int32_t lexeme, CNGramKey key) const
{
	const auto& map = TableOrEmpty(ResolveOptionalReference<TWordTokens>(this, wordTokens));
	const CNGramWordToken* entry = map.Find({key.Bits(), static_cast<std::uint32_t>(lexeme)});
	return entry != nullptr ? entry->Token : CNGramModel::UnknownToken;
}

std::int32_t CNGramVocabulary::FindKeyToken(CNGramKey key) const
{
	const CNumberMapEntry* entry = TableOrEmpty(ResolveOptionalReference<CNumberMap>(this, keyTokens)).Find(key.Bits());
	return entry != nullptr ? entry->Value : CNGramModel::UnknownToken;
}

void CNGramVocabulary::CollectTokenNames(const CNGramVocabulary* vocabulary,
                                         CHashMap<std::int32_t, CUnicodeString>& names)
{
	names.clear();
	if (vocabulary == nullptr)
		return;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(vocabulary);

	const auto& words = TableOrEmpty(ResolveOptionalReference<TWordTokens>(vocabulary, vocabulary->wordTokens));
	for (int array = 0; array < words.EntryArrayCount(); ++array) {
		for (const CNGramWordToken& word : words.EntryArray(array)) {
			const auto [name, isNew] = names.try_emplace(word.Token);
			// Several words may share a token; the first one met in the map names it.
			if (!isNew)
				continue;
			const auto number = static_cast<std::int32_t>(word.Key.Lexeme);
			name->second = dictionary.GetLexeme(number)->GetLemma();
			// Such lemmas get the lexeme's number as well: "#Name" of lexeme 12 begins as
			// "#Name/12", followed by the grammar in angle brackets.
			if (name->second.starts_with(u'#'))
				name->second += u"/" + UnicodeStr(number);
			name->second += u'<';
			AppendNGramKeyText(name->second, dictionary, CNGramKey(word.Key.Grammar), TNGramKeyText::Grammar);
			name->second += u'>';
		}
	}

	const auto& keys = TableOrEmpty(ResolveOptionalReference<CNumberMap>(vocabulary, vocabulary->keyTokens));
	for (int array = 0; array < keys.EntryArrayCount(); ++array) {
		for (const CNumberMapEntry& key : keys.EntryArray(array)) {
			CUnicodeString& name = names[key.Value];
			// Assigning, not appending, drops a name that a word may have left.
			name = u"##";
			AppendNGramKeyText(name, dictionary, CNGramKey(key.Key), TNGramKeyText::GrammarAndCapitals);
		}
	}

	for (int punctuator = 0; punctuator < dictionary.Punctuators().Count(); ++punctuator) {
		const std::int32_t token = vocabulary->GetPunctuatorToken(punctuator);
		// Otherwise punctuators without a token would all write to the entry for -1.
		if (token != CNGramModel::UnknownToken) {
			const TObjectId object = dictionary.Punctuators().Ids()[punctuator];
			names[token] = dictionary.GetDebugInfo().GetObjectDebugInfo(object).Name();
		}
	}
	names[vocabulary->leftBorder] = u"##LeftBorder##";
	names[vocabulary->rightBorder] = u"##RightBorder##";
}
