/*
 * Runs the English and Russian sample languages through analysis, inflection, prediction for
 * unknown words, compounds and grammar values. Analysis leads from a word to its lemma and
 * grammar, a paradigm leads from a lemma to its forms, and one test joins the two by analysing the
 * forms that paradigms give. Many results are compared as the text that DescribeAnalyses or
 * DescribeTexts writes, so the order of analyses, variants and forms is part of what is expected.
 */
#include "support/Morphology.h"

namespace {

struct CWordCase {
	CSampleLanguage Language;
	std::u16string_view Word;
	std::uint32_t Flags;
	std::string_view Expected; // as DescribeAnalyses writes it
};

// AF_OptionalAccents softens AF_ExactSpelling: with both, "дает" is still found as a form of
// "давать"; with AF_ExactSpelling alone it is not.
constexpr std::uint32_t exact = AF_ExactSpelling | AF_OptionalAccents;

// In Expected a semicolon parts the analyses and a bar the variants of one analysis, so "lying"
// has two analyses, both with the lemma "lie". An empty string means that nothing was found.
// Leaving out the accent works one way: "все" yields the readings with е and with ё, while a
// written "всё" rules out those with е. Case is similar: "LONDON" passes even as exact spelling,
// "london" then needs AF_AnyCase.
const CWordCase knownWords[] = {
	{en, u"mice", 0, "mouse: Noun Common Plural ThirdPerson CommonNoun"},
	{en, u"women’s", 0, "woman: Noun Possessive Plural ThirdPerson CommonNoun"},
	{en, u"stopped", 0, "stop: Verb Finite Indicative Past | Verb Participle Past"},
	{en, u"lying", 0,
     "lie: Verb Participle Present Active | Verb Gerund; lie: Verb Participle Present Active | Verb Gerund"},
	{en, u"saw", AF_NoCompounds,
     "see: Verb Finite Indicative Past; saw: Noun Common Singular ThirdPerson CommonNoun; saw: Verb Infinitive | "
     "Verb FirstPerson Finite Indicative Present | Verb SecondPerson Finite Indicative Present | "
     "Verb Plural ThirdPerson Finite Indicative Present | Verb SecondPerson Finite Imperative"},
	{en, u"worst", 0, "bad: Adjective Superlative; badly: Adverb Superlative"},
	{en, u"glorp", 0, ""},
	{en, u"", 0, ""},
	{ru, u"деньгами", 0, "деньги: Noun Instrumental Plural ThirdPerson Inanimate CommonNoun"},
	{ru, u"кошек", 0,
     "кошка: Noun Genitive Plural ThirdPerson Feminine Animate CommonNoun | "
     "Noun Accusative Plural ThirdPerson Feminine Animate CommonNoun"},
	{ru, u"написано", 0, "написать: Verb ZeroCase Singular Neuter Perfective Participle Past Passive Short"},
	{ru, u"прочитает", 0, "прочитать: Verb ZeroCase Singular ThirdPerson Perfective Finite Indicative Future"},

	// Capitals and accents: what a writer may leave out or add, and what is marked or refused.
	{en, u"London", exact, "London: Noun Common Singular ThirdPerson ProperNoun"},
	{en, u"LONDON", exact, "London: Noun Common Singular ThirdPerson ProperNoun"},
	{en, u"london", 0, "London: Noun Common Singular ThirdPerson ProperNoun"},
	{en, u"london", exact, ""},
	{en, u"london", exact | AF_AnyCase, "London: Noun Common Singular ThirdPerson ProperNoun"},
	{en, u"london", AF_MarkMisspelled, "London (corrected): Noun Common Singular ThirdPerson ProperNoun"},
	{en, u"cAt", exact, ""},
	{ru, u"дает", exact, "давать: Verb ZeroCase Singular ThirdPerson Imperfective Finite Indicative Present"},
	{ru, u"дает", AF_ExactSpelling, ""},
	{ru, u"да\u0301ёт", exact, "давать: Verb ZeroCase Singular ThirdPerson Imperfective Finite Indicative Present"},
	{ru, u"все", exact,
     "всё: Particle; весь: Pronoun Nominative Singular Neuter Indefinite | Pronoun Nominative Plural Indefinite | "
     "Pronoun Accusative Singular Neuter Inanimate Indefinite | Pronoun Accusative Plural Inanimate Indefinite | "
     "Pronoun Accusative Singular Neuter Animate Indefinite"},
	{ru, u"всё", exact, // no «все»
     "всё: Particle; весь: Pronoun Nominative Singular Neuter Indefinite | "
     "Pronoun Accusative Singular Neuter Inanimate Indefinite | "
     "Pronoun Accusative Singular Neuter Animate Indefinite"},

	// Rare forms are told when they are asked for.
	{ru, u"кошкою", 0, ""},
	{ru, u"кошкою", AF_RareForms,
     "кошка (secondary): Noun Instrumental Singular ThirdPerson Feminine Animate CommonNoun"},

	{en, u"25th", 0, "25 (number): Numeral Common Ordinal"},
	{en, u"1,234.5", 0, "1,234.5 (number): Numeral Common Cardinal"},
	{en, u"XIV", 0, "XIV (number): Numeral Common"},
	{en, u"IIII", 0, ""},

	{en, u"tea-cup", 0, "tea-cup (compound): Noun Common Singular ThirdPerson CommonNoun"},
	{en, u"tea-cup", AF_NoCompounds, ""},
	{en, u"unhappier", 0, "unhappy (compound): Adjective Comparative"},
	{ru, u"чёрно-белую", 0,
     "чёрно-белый (compound): Adjective Accusative Singular Feminine Inanimate Positive Full | "
     "Adjective Accusative Singular Feminine Animate Positive Full"},
	{ru, u"пятиэтажного", AF_CompoundsOnly,
     "пятиэтажный (compound): Adjective Genitive Singular Masculine Positive Full | "
     "Adjective Genitive Singular Neuter Positive Full | "
     "Adjective Accusative Singular Masculine Animate Positive Full"},
};

TEST(Words, AreAnalysed)
{
	CArray<CWordAnalysisPtr> analyses;
	for (const CWordCase& test : knownWords) {
		// The one array serves for all cases, so AnalyseWord has to empty it: a leftover would
		// show at the next word that expects nothing.
		test.Language->AnalyseWord(test.Word, test.Flags, analyses);
		EXPECT_EQ(DescribeAnalyses(*test.Language, analyses), test.Expected) << Utf8Str(test.Word) << " " << test.Flags;
	}
}

// Whatever form the paradigms of a word give is analysed as that form again.
TEST(Words, AreFoundInAllTheirForms)
{
	const std::pair<CSampleLanguage, std::u16string_view> lemmas[] = {
		{en, u"city"},    {en, u"knife"},   {en, u"be"},      {en, u"stop"},        {en, u"write"},
		{en, u"good"},    {en, u"I"},       {en, u"London"},  {en, u"twenty-one"},  {en, u"resleep"},
		{ru, u"стол"},    {ru, u"отец"},    {ru, u"день"},    {ru, u"мать"},        {ru, u"письмо"},
		{ru, u"время"},   {ru, u"метро"},   {ru, u"человек"}, {ru, u"Браун"},       {ru, u"короткий"},
		{ru, u"читать"},  {ru, u"просить"}, {ru, u"учиться"}, {ru, u"идти"},        {ru, u"быть"},
		{ru, u"который"}, {ru, u"весь"},    {ru, u"два"},     {ru, u"чёрно-белый"}, {ru, u"город-сад"},
	};
	CArray<CParadigmPtr> paradigms;
	// forms and analyses must be two arrays, since analyses is filled anew while the loop goes
	// through forms.
	CArray<CWordAnalysisPtr> forms;
	CArray<CWordAnalysisPtr> analyses;
	for (const auto& [language, lemma] : lemmas) {
		language->GetParadigms(lemma, language->CreateGrammarValue(), 0, paradigms);
		EXPECT_FALSE(paradigms.empty()) << Utf8Str(lemma);
		for (const CParadigmPtr& paradigm : paradigms) {
			EXPECT_EQ(Utf8Str(paradigm->GetLemma()), Utf8Str(lemma));
			paradigm->GetForms(language->CreateGrammarValue(), forms);
			EXPECT_FALSE(forms.empty()) << Utf8Str(lemma);
			for (const CWordAnalysisPtr& form : forms) {
				const CUnicodeString text = form->GetText(WCT_Native);
				// AF_RareForms is needed because GetForms also gives secondary forms, such as
				// "кошкою", which AnalyseWord leaves out otherwise.
				language->AnalyseWord(text, AF_RareForms | AF_CompoundParts, analyses);
				// Other readings are allowed: it is enough that one analysis has this lemma and,
				// in one of its variants, the grammar of the form. Looking at the first variant
				// alone would miss the accusative of a form like "кошек", which comes second
				// there.
				const bool isFound = std::ranges::any_of(analyses, [&](const CWordAnalysisPtr& analysis) {
					for (int variant = 0; variant < analysis->GetVariantCount(); ++variant) {
						if (analysis->GetLemma() == lemma &&
						    analysis->GetVariantGrammarValue(variant) == form->GetVariantGrammarValue(0))
							return true;
					}
					return false;
				});
				EXPECT_TRUE(isFound) << Utf8Str(lemma) << ": " << Utf8Str(text) << " "
									 << Utf8Str(language->Describe(form->GetVariantGrammarValue(0)));
			}
		}
	}
}

TEST(Words, AreInflected)
{
	// CaseType only changes how the forms are written out. Where several forms fit the values, all
	// are expected in the order that GetForms gives, as in "кошкой кошкою"; where none does, as
	// for the present gerund of "взять", the text is empty.
	const struct {
		CSampleLanguage Language;
		std::u16string_view Lemma;
		std::u16string_view Values;
		TWordCaseType CaseType;
		std::string_view Expected;
	} cases[] = {
		{en, u"story", u"Possessive Plural", WCT_Native, "stories'"},
		{en, u"go", u"Finite Indicative Past", WCT_Proper, "Went"},
		{en, u"London", u"Possessive Singular", WCT_Lower, "london's"},
		{ru, u"молодой", u"Comparative", WCT_Native, "моложе младше молодее молодо"},
		{ru, u"кошка", u"Instrumental Singular", WCT_Native, "кошкой кошкою"},
		{ru, u"девочка", u"Accusative Plural", WCT_Upper, "ДЕВОЧЕК"},
		{ru, u"кресло-кровать", u"Genitive Singular", WCT_Native, "кресла-кровати"},
		{ru, u"написать", u"Gerund", WCT_Native, "написав написавши"},
		{ru, u"взять", u"Gerund Present", WCT_Native, ""},
	};
	CArray<CParadigmPtr> paradigms;
	CArray<CWordAnalysisPtr> forms;
	for (const auto& test : cases) {
		test.Language->GetParadigms(test.Lemma, test.Language->CreateGrammarValue(), 1025, paradigms);
		ASSERT_FALSE(paradigms.empty()) << Utf8Str(test.Lemma);
		// Only the first paradigm is inflected, so a lemma with several depends on their order.
		paradigms.front()->GetForms(MakeValue(*test.Language, test.Values), forms);
		EXPECT_EQ(DescribeTexts(forms, test.CaseType), test.Expected) << Utf8Str(test.Lemma);
	}
}

TEST(UnknownWords, AreReadByTheirEndings)
{
	// The words are made up, so lemma and part of speech have to be guessed from their shape:
	// "glorping" loses "ing" and is a verb, "глорпов" loses "ов" and is a noun.
	const struct {
		CSampleLanguage Language;
		std::u16string_view Word;
		std::string_view Lemma;
		std::string_view PartOfSpeech;
	} cases[] = {
		{en, u"glorping", "glorp", "Verb"},          {en, u"glorpiness's", "glorpiness", "Noun"},
		{en, u"blenkier", "blenky", "Adjective"},    {en, u"Glorpington", "Glorpington", "Noun"},
		{ru, u"глорпов", "глорп", "Noun"},           {ru, u"глорпового", "глорповый", "Adjective"},
		{ru, u"глорпирует", "глорпировать", "Verb"}, {ru, u"Глорпиным", "Глорпин", "Noun"},
		{ru, u"ГЛОРПКОЙ", "ГЛОРПКА", "Noun"},
	};
	CArray<CWordAnalysisPtr> analyses;
	for (const auto& [language, word, lemma, partOfSpeech] : cases) {
		language->PredictWordAnalyses(word, 0x46240, analyses, 3);
		ASSERT_FALSE(analyses.empty()) << Utf8Str(word);
		EXPECT_EQ(Utf8Str(analyses.front()->GetLemma()), lemma);
		// Category 0 holds the parts of speech, and the index picks the name in it.
		EXPECT_EQ(Utf8Str(language->GetValueNames(0)[analyses.front()->GetPartOfSpeechIndex()]), partOfSpeech)
			<< Utf8Str(word);
		// The further guesses may differ in their lemma, but not in its first three letters, which
		// also keep their case as in "ГЛОРПКА".
		for (const CWordAnalysisPtr& analysis : analyses)
			EXPECT_TRUE(analysis->GetLemma().starts_with(word.substr(0, 3)));
	}

	CArray<CParadigmPtr> paradigms;
	ru->PredictParadigms(u"глорп", 262657, paradigms);
	ASSERT_FALSE(paradigms.empty());
	paradigms.front()->GetForms(MakeValue(*ru, u"Instrumental Plural"), analyses);
	EXPECT_EQ(DescribeTexts(analyses, WCT_Native), "глорпами");
}

TEST(Compounds, AreSplitAndJoined)
{
	CArray<WordAnalysisVariant> splits;
	en->SplitWord(u"tea-cups", AF_OptionalAccents, splits);
	ASSERT_EQ(splits.size(), 1);
	EXPECT_EQ(splits[0].LeftPart->GetLemma(), u"tea");
	EXPECT_EQ(splits[0].RightPart->GetLemma(), u"cup");
	EXPECT_EQ(splits[0].HasSeparator, 1);
	// The lengths count the parts as written, without the joining character: 3 + 1 + 4 for
	// "tea-cups", though the right lemma is the shorter "cup".
	EXPECT_EQ(splits[0].LeftPart->GetLength() + 1 + splits[0].RightPart->GetLength(), 8);

	CArray<CWordAnalysisPtr> compounds;
	// Joining the two parts again must restore the hyphen and the plural. The parts are taken from
	// splits here, before GetSplitVariants fills it anew.
	en->Compose(splits[0].LeftPart, splits[0].RightPart, CH_FirstOrSecond, compounds);
	ASSERT_EQ(compounds.size(), 1);
	EXPECT_EQ(compounds[0]->GetText(WCT_Native), u"tea-cups");
	compounds[0]->GetSplitVariants(AF_OptionalAccents, splits);
	ASSERT_EQ(splits.size(), 1);
	EXPECT_EQ(splits[0].JoiningCharacter, u'-');

	// splits still holds a result at this point, so this also shows that a word without a split
	// empties the array.
	en->SplitWord(u"books", AF_OptionalAccents, splits);
	EXPECT_TRUE(splits.empty());

	// The combining accent is a character of its own, so the right part has 5 letters but a length
	// of 6.
	ru->SplitWord(u"чёрно-бе\u0301лый", AF_OptionalAccents, splits);
	ASSERT_EQ(splits.size(), 1);
	EXPECT_EQ(splits[0].LeftPart->GetLength(), 5);
	EXPECT_EQ(splits[0].RightPart->GetLength(), 6) << "with its accent";
}

TEST(Words, TellWhereTheLettersOfTheLemmaAre)
{
	CArray<CWordAnalysisPtr> analyses;
	CArray<std::int32_t> positions;
	ru->AnalyseWord(u"кошек", 0, analyses);
	ASSERT_EQ(analyses.size(), 1);
	// positions is read only after MapLemmaPositions has returned true; it refuses a text that is
	// not this word, such as "люди".
	ASSERT_TRUE(analyses[0]->MapLemmaPositions(u"кошек", positions));
	EXPECT_THAT(positions, testing::ElementsAre(0, 1, 2, 3));
	EXPECT_FALSE(analyses[0]->MapLemmaPositions(u"люди", positions));
}

TEST(GrammarValues, AreFoundByNameAndCode)
{
	const std::optional<CCategoryValue> dative = ru->FindValue(u"Dative");
	ASSERT_TRUE(dative.has_value());
	EXPECT_EQ(ru->GetValueNames(dative->Category)[dative->Value], u"Dative");
	// A code must lead back to the same category and value, and numbers that are no code give
	// nothing instead of a wrong value.
	EXPECT_EQ(ru->DecodeValue(ru->GetValueCode(*dative)), dative);
	EXPECT_FALSE(ru->FindValue(u"Objective").has_value());
	EXPECT_FALSE(ru->FindValue(u"").has_value());
	EXPECT_FALSE(ru->DecodeValue(-1).has_value());
	EXPECT_FALSE(ru->DecodeValue(0x7fff'ffff).has_value());

	// Value is an index within its category and does not tell which one, so the calls below depend
	// on the order of their arguments: part of speech first, then case.
	const int noun = ru->FindValue(u"Noun")->Value;
	const int conjunction = ru->FindValue(u"Conjunction")->Value;
	EXPECT_TRUE(ru->CanOccurTogether(noun, dative->Value));
	EXPECT_FALSE(ru->CanOccurTogether(conjunction, dative->Value));
	// A pair that cannot occur together has no filter, so the result may be dereferenced only for
	// a possible one.
	EXPECT_FALSE(ru->CreateFormFilter(conjunction, dative->Value).has_value());
	EXPECT_EQ(ru->Describe(*ru->CreateFormFilter(noun, dative->Value)), u"Noun Dative");
}

} // namespace
