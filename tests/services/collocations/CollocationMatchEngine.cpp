/*
 * Checks the engine that analyses a phrase, optionally beside its translations, and reports the
 * places of its words, the collocations found and the meanings left. The fixture creates an
 * engine, and most tests initialize it with a source and a target language before they ask. The
 * describe functions write a whole result as one string, with the translations after equals signs.
 * Other tests look at meaning ids, at threads, at errors between requests and at the queries that
 * compare the dictionary's expressions with their names.
 */
#include "sembra/CollocationMatchEngine.h"

#include "base/ObjectRegistry.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary_writer/TranslationEquivalents.h"
#include "support/InstalledDictionary.h"
#include "support/Languages.h"
#include "support/Morphology.h"
#include "support/TinyGrammar.h"

#include <thread>

using namespace SembraEngine;

namespace {

// "r take[0-4] x part[5-9]<Singular>": a letter for what the translation has too, the word and its place, its values in
// the categories that are shown, and in brackets what stands below it.
std::string describePlace(const ICollocationTemplateItemMatch& place)
{
	// The name is empty unless variables were aligned, and then the place begins with its word.
	std::string text = Utf8Str(place.GetVariableName());
	text += (text.empty() ? "" : " ") + Utf8Str(place.GetText()) + "[" + std::to_string(place.GetCoreBegin()) + "-" +
	        std::to_string(place.GetCoreEnd()) + "]";
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(place.GetLanguage());
	for (int i = 0; i < place.GetGrammarDescriptionCount(); ++i) {
		// The ids belong to the language of the place, so they are looked up in that dictionary.
		// An unknown id fails the test that is running.
		for (const std::int32_t id : place.GetGrammarDescription(i).GrammemeTarvikIds) {
			TGrammeme grammeme;
			EXPECT_TRUE(dictionary->FindGrammemeByTarvikId(id, grammeme));
			text += "<" + Utf8Str(dictionary->Grammemes()[grammeme]->GetName()) + ">";
		}
	}
	for (int i = 0; i < place.GetChildCount(); ++i)
		text += (i == 0 ? "(" : " ") + describePlace(place.GetChild(i));
	return text + (place.GetChildCount() == 0 ? "" : ")");
}

std::string describePhrase(const ISingleCollocationAnalysisResult& phrase)
{
	std::string text;
	for (const CFoundCollocation& found : phrase.GetCollocations())
		text += Utf8Str(found.Name) + "; ";
	// A phrase with several sentences has one match for each, joined by "or". A phrase without
	// matches and collocations gives an empty string.
	for (int i = 0; i < phrase.GetTemplateItemMatchCount(); ++i)
		text += (i == 0 ? "" : " or ") + describePlace(phrase.GetTemplateItemMatch(i));
	return text;
}

std::string describe(const ICollocationAnalysisResult& result)
{
	std::string text = describePhrase(result.GetSourceResult());
	for (int i = 0; i < result.GetParallelResultCount(); ++i)
		text += " = " + describePhrase(result.GetParallelResult(i));
	return text;
}

class CollocationMatchEngine : public testing::Test {
protected:
	CPtr<ICollocationMatchEngine> engine;

	// Initialize is left to the tests, because they need different language pairs and one of them
	// asks an engine that has none yet.
	CollocationMatchEngine()
	{
		LoadLanguage(English);
		engine = CreateObject<ICollocationMatchEngine>(u"Sembra.Engine.CollocationMatchEngine");
	}

	std::string ask(std::u16string_view phrase, std::initializer_list<CUnicodeString> translations = {},
	                const CCollocationMatchOptions& options = {}) const
	{
		return describe(*engine->Analyze(phrase, {translations.begin(), translations.size()}, options));
	}
	template <class TQuestion>
	static std::vector<std::int32_t> askForIds(TQuestion question)
	{
		CArray<std::int32_t> ids = {-7}; // which must go
		question(ids);
		return {ids.begin(), ids.end()};
	}
};

TEST_F(CollocationMatchEngine, DescribesPhrasesAndWhatTheyShareWithTheirTranslation)
{
	engine->Initialize(English, Russian);
	EXPECT_EQ(ask(u"take part"), "take part; take[0-4](part[5-9]<Singular>)");
	EXPECT_EQ(ask(u"the cats see."), "see[9-12](cats[4-8])");
	// Brackets, with or without the leading sign, must neither change the result nor shift the
	// places: "take" stays at 0-4 as in the plain text.
	for (const char16_t* const marked : {u"#[take part]", u"[take part]", u"take part"})
		EXPECT_EQ(ask(marked, {}, {.TextsHaveMarkup = true}), ask(u"take part"));
	// Equal letters on both sides mark places that correspond, with r for the root. The noun "cat"
	// and a verb have nothing in common and get no letters, and a translation of "?" yields no
	// places, so nothing follows the equals sign.
	const struct {
		const char16_t* Phrase;
		const char16_t* Translation;
		const char* Found;
	} pairs[] = {
		{u"take part", u"принимать участие",
	     "take part; r take[0-4](x part[5-9]<Singular>) = "
	     "принимать участие; r принимать[0-9](x участие[10-17]<Singular>)"},
		{u"the central banks", u"центральные банки",
	     "central bank; r banks[12-17]<Plural>(x central[4-11]) = "
	     "центральный банк; r банки[12-17]<Plural>(x центральные[0-11])"},
		{u"take the floor", u"взять слово", "take the floor; r take[0-4] = взять слово; r взять[0-5]"},
		{u"the cat sees the old book", u"кошка видит старую книгу",
	     "r sees[8-12](x cat[4-7] y book[21-25]<Singular>(z old[17-20])) = "
	     "r видит[6-11](x кошка[0-5] y книгу[19-24]<Singular>(z старую[12-18]))"},
		// Names come in the order of each text, so here they differ.
		{u"the cat sees the book", u"книгу видит кошка",
	     "r sees[8-12](x cat[4-7] y book[17-21]) = r видит[6-11](x книгу[0-5] y кошка[12-17])"},
		// Sentences are alike and have names of their own.
		{u"The cat sees it. The dog reads it.", u"Кошка видит его. Собака читает его.",
	     "r sees[8-12](x cat[4-7] y it[13-15]) or z reads[25-30](w dog[21-24] u it[31-33]) = "
	     "r видит[6-11](x Кошка[0-5] y его[12-15]) or z читает[24-30](w Собака[17-23] u его[31-34])"},
		{u"cat", u"спать", "cat[0-3] = спать[0-5]"},
		{u"cat", u"?", "cat[0-3] = "},
	};
	// Each row is asked twice, with the texts analysed apart and as a pair, and both ways must
	// agree.
	for (const auto& [phrase, translation, found] : pairs) {
		EXPECT_EQ(ask(phrase, {translation}, {.AlignVariables = true}), found);
		EXPECT_EQ(ask(phrase, {translation}, {.AnalyzeAsPair = true, .PairAnalyserFlag = true, .AlignVariables = true}),
		          found);
	}
}

TEST_F(CollocationMatchEngine, KeepsMeaningsThatATranslationConfirms)
{
	engine->Initialize(English, Russian);
	const auto getMeanings = [this](std::initializer_list<CUnicodeString> translations,
	                                const CCollocationMatchOptions& options = {}) {
		const auto result = engine->Analyze(u"bank", {translations.begin(), translations.size()}, options);
		// A translation that confirms no meaning gets no parallel result. In these calls that is
		// only "кошка", so {"берег", "кошка"} must give 2 - 1 = 1.
		EXPECT_EQ(result->GetParallelResultCount(), translations.size() - std::ranges::count(translations, u"кошка"));
		// There must be a match to look at, so this helper cannot serve for the case where the
		// filter leaves none.
		const ICollocationTemplateItemMatch& place = result->GetSourceResult().GetTemplateItemMatch(0);
		std::vector<std::int32_t> meanings;
		for (int i = 0; i < place.GetLexicalVariantCount(); ++i)
			meanings.push_back(place.GetLexicalVariant(i).ClassTarvikId);
		return meanings;
	};
	const std::vector<std::int32_t> meanings = getMeanings({});
	ASSERT_EQ(meanings.size(), 2);
	// Without the filter or the pair analysis a translation narrows nothing.
	EXPECT_EQ(getMeanings({u"берег"}), meanings);
	for (const CCollocationMatchOptions& options :
	     {CCollocationMatchOptions{.FilterByRelatedClasses = true}, {.AnalyzeAsPair = true}}) {
		const std::vector<std::int32_t> ofRiver = getMeanings({u"берег"}, options);
		const std::vector<std::int32_t> ofMoney = getMeanings({u"банк"}, options);
		// Each translation keeps exactly one meaning, and the two kept are different, so together
		// they make up the whole list.
		EXPECT_THAT(meanings, testing::UnorderedElementsAre(ofRiver.at(0), ofMoney.at(0)));
		EXPECT_EQ(ofRiver.size() + ofMoney.size(), 2);
		EXPECT_EQ(getMeanings({}), meanings) << "an earlier translation still has a say";
	}
	const CCollocationMatchOptions filter = {.FilterByRelatedClasses = true};
	// With no translations there is nothing to filter by, and both meanings stay. With several, a
	// meaning stays if at least one of them confirms it.
	EXPECT_EQ(getMeanings({}, filter), meanings);
	EXPECT_EQ(getMeanings({u"банк", u"берег"}, filter), meanings);
	EXPECT_EQ(getMeanings({u"берег", u"кошка"}, filter), getMeanings({u"берег"}, filter));
	// If no translation confirms a meaning, the source loses its places as well and the whole
	// description is empty.
	EXPECT_EQ(ask(u"bank", {u"кошка"}, filter), "");
}

TEST_F(CollocationMatchEngine, GoesThroughLongTextsPieceByPiece)
{
	engine->Initialize(Russian, English);
	const auto isUnderstood = [this](std::u16string_view part, int count) {
		CUnicodeString text;
		for (int i = 0; i < count; ++i)
			text += part;
		return engine->Analyze(text)->GetSourceResult().IsCorrectlyAnalysed();
	};
	// Length alone does no harm: these 120 sentences make 1440 characters and are understood.
	// Unknown signs pass at 30 characters but not at 600.
	EXPECT_TRUE(isUnderstood(u"Кошка спит. ", 120));
	EXPECT_TRUE(isUnderstood(u"ก№$", 10));
	EXPECT_FALSE(isUnderstood(u"ก№$", 200));
}

TEST_F(CollocationMatchEngine, ServesOneThreadForEachEngine)
{
	std::string answers[4];
	{
		// The threads live in an inner block. Their destructors join them, so the answers are
		// complete before they are compared.
		std::vector<std::jthread> threads;
		for (std::string& answer : answers) {
			// Each thread has its own engine and its own string, so no lock is needed.
			threads.emplace_back([&answer] {
				const auto own = CreateObject<ICollocationMatchEngine>(u"Sembra.Engine.CollocationMatchEngine");
				own->Initialize(English, Russian);
				const CUnicodeString translations[] = {u"взять слово"};
				// The answers of all rounds are strung together, so a single deviating round in
				// one thread makes its string differ.
				for (int i = 0; i < 20; ++i)
					answer += describe(*own->Analyze(u"take the floor", translations, {.AlignVariables = true}));
			});
		}
	}
	for (const std::string& answer : answers)
		EXPECT_EQ(answer, answers[0]);
}

TEST_F(CollocationMatchEngine, AnswersAsEverAfterOtherRequestsAndFailures)
{
	// An engine must be initialized before it is asked. The failed attempt with German must not
	// spoil the proper one that follows.
	EXPECT_THROW(ask(u"cat"), CInternalException);
	EXPECT_THROW(engine->Initialize(English, German), CException);
	engine->Initialize(English, Russian);
	// One string covers a pair, a whole sentence and a single word with two meanings. It is taken
	// before and after the requests below and must not change.
	const auto askAll = [this] {
		return ask(u"take part", {u"принять участие"}, {.AnalyzeAsPair = true, .AlignVariables = true}) +
		       ask(u"The bank sleeps.") + ask(u"bank");
	};
	const std::string answer = askAll();
	// The number makes each text a new one, and even rounds are analysed as pairs, odd ones not.
	for (int i = 0; i < 100; ++i) {
		const CUnicodeString number = UnicodeStr(std::to_string(i));
		ask(u"It saw " + number + u" old cats.", {u"Он видел " + number + u" берегов."}, {.AnalyzeAsPair = i % 2 == 0});
	}
	// Both kinds of broken markup must throw: a bracket that is not closed in the phrase, and one
	// that was not opened in the translation.
	EXPECT_THROW(ask(u"#take [part", {}, {.TextsHaveMarkup = true}), CException);
	EXPECT_THROW(ask(u"bank", {u"#берег]"}, {.TextsHaveMarkup = true, .AnalyzeAsPair = true}), CException);
	// Pair analysis and alignment each need exactly one translation, so none and two are both
	// refused.
	for (const CCollocationMatchOptions& pair :
	     {CCollocationMatchOptions{.AnalyzeAsPair = true}, {.AlignVariables = true}}) {
		EXPECT_THROW(ask(u"bank", {}, pair), CInternalException);
		EXPECT_THROW(ask(u"bank", {u"берег", u"банк"}, pair), CInternalException);
	}
	// The number of translations is right here, but the filter drops the only one, and nothing is
	// left to align with.
	EXPECT_THROW(ask(u"bank", {u"кошка"}, {.FilterByRelatedClasses = true, .AlignVariables = true}),
	             CInternalException);
	// A failed change of languages must leave the engine usable with the pair it had.
	EXPECT_THROW(engine->Initialize(English, German), CException);
	EXPECT_EQ(askAll(), answer);
}

TEST_F(CollocationMatchEngine, KnowsTemplatesAndMeanings)
{
	engine->Initialize(Russian, English);
	const CPtr<ICollocationAnalysisResult> result = engine->Analyze(u"видеть кошку");
	const ICollocationTemplateItemMatch& found = result->GetSourceResult().GetTemplateItemMatch(0);
	// The id comes from a real match, so the described template can be compared with the one that
	// was found.
	const CPtr<ICollocationTemplateItemMatch> item = engine->DescribeTemplate(Russian, found.GetTemplateTarvikId());
	EXPECT_EQ(item->GetTemplateName(), u"Verb and object");
	EXPECT_EQ(item->GetTemplateObjectId(), found.GetTemplateObjectId());
	EXPECT_EQ(item->GetTemplateExpressionText(), u"Verb");
	// A template stands for no text. Its words are empty and its places run from -1 to -1, for the
	// verb and for the object below it.
	EXPECT_EQ(describePlace(*item), "[-1--1]([-1--1])");
	EXPECT_EQ(item->GetChild(0).GetSurfaceSlotTarvikId(), found.GetChild(0).GetSurfaceSlotTarvikId());
	EXPECT_TRUE(item->IsRoot() && !item->AllowsFreeChildren() && item->GetChild(0).AllowsFreeChildren());
	// An id that does not exist is refused, and so is a language outside the pair of the engine.
	EXPECT_THROW(engine->DescribeTemplate(Russian, -2), CInternalException);
	EXPECT_THROW(engine->DescribeTemplate(German, found.GetTemplateTarvikId()), CInternalException);

	const auto classesOf = [this](std::u16string_view word, std::uint16_t language) {
		return askForIds([&](CArray<std::int32_t>& ids) { engine->GetWordClasses(word, ids, language); });
	};
	// The object of the phrase is the same noun in another case, so its class must be the only one
	// of the dictionary form.
	const std::int32_t cat = found.GetChild(0).GetLexicalVariant(0).ClassTarvikId;
	EXPECT_THAT(classesOf(u"кошка", Russian), testing::ElementsAre(cat));
	EXPECT_EQ(classesOf(u"bank", English).size(), 2);
	// An unknown word is no error and gives an empty list.
	EXPECT_EQ(classesOf(u"xyzzy", English).size(), 0);
}

TEST_F(CollocationMatchEngine, FindsAllExpressionsOfTheSamplesByTheirNames)
{
	for (const auto& [language, other] : {std::pair(English, Russian), std::pair(Russian, English)}) {
		engine->Initialize(language, other);
		// The three queries have the same signature and are called through member pointers. Each
		// must leave the list empty, which also shows that it removes the value that askForIds
		// puts in beforehand.
		for (const auto check : {&ICollocationMatchEngine::FindCollocationsUnmatchedByName,
		                         &ICollocationMatchEngine::FindIdiomsUnmatchedByName,
		                         &ICollocationMatchEngine::FindUnconfirmedTranslations})
			EXPECT_THAT(askForIds([&](CArray<std::int32_t>& ids) { (*engine.*check)(ids); }), testing::IsEmpty());
	}
}

TEST_F(CollocationMatchEngine, NamesTheExpressionThatADictionaryDescribesWrongly)
{
	CTinyGrammar grammar;
	// The word must exist in the grammar, because the found element is dereferenced at once. The
	// pointer leads into the grammar's own list of classes.
	const auto wordOf = [&](std::u16string_view lemma) {
		return &*std::ranges::find(grammar.Classes.All(), lemma, &CTinyGrammar::CClass::Name);
	};
	grammar.Collocations.AddSource({.Name = u"Manual"});
	DictionaryWriter::CTranslationEquivalents equivalents;
	// Both collocations are built from "old" and "cat", and both name "old_cat." as their
	// equivalent. The first therefore fits its name and its translation, while the second is
	// called "young_cat." and fits neither.
	for (const char16_t* const name : {u"old_cat.", u"young_cat."}) {
		const DictionaryWriter::CCollocationItemDescription item = {.Classes = {wordOf(u"old")},
		                                                            .SemanticSlots = {u"Quality"}};
		equivalents.Add(grammar.Collocations.Add(*wordOf(u"cat"),
		                                         {.Name = name, .Root = {.Children = {item}}, .Source = u"Manual"}),
		                {English, DictionaryWriter::CEquivalentDescription::TKind::Collocation, u"old_cat."});
	}
	// The equivalents are moved into the grammar after the last one is added and before the
	// dictionary is installed from it.
	std::move(equivalents).AddTo(grammar);
	// Installed before Initialize, so that the engine and the lookup below work with this small
	// dictionary.
	const CInstalledDictionary installed(grammar);
	engine->Initialize(English, English);
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(English);
	const auto owner = std::ranges::find_if(
		dictionary->Classes(), [](const CSemanticClass* known) { return !known->GetCollocations().IsEmpty(); });
	// Index 1 is the collocation added second, the one with the wrong name. Both queries must
	// report it and nothing else.
	const std::int32_t wrong = GetDebugInfoOf((*owner)->GetCollocations()[1]).TarvikId();
	EXPECT_THAT(askForIds([&](CArray<std::int32_t>& ids) { engine->FindCollocationsUnmatchedByName(ids); }),
	            testing::ElementsAre(wrong));
	EXPECT_THAT(askForIds([&](CArray<std::int32_t>& ids) { engine->FindUnconfirmedTranslations(ids); }),
	            testing::ElementsAre(wrong));
}

} // namespace
