/*
 * Checks how real English and Russian prose is divided into sentences, using the engines as the
 * object registry creates them. Most tests go through expectDivisions, which strips the marks from
 * a text, analyzes it and rebuilds the marked text from the sentences found, once from the results
 * of the analysis engine and once from the graph of the lexical engine. The last two tests ask the
 * lexical engine alone about text without stops and about a long row of signs.
 */
#include "base/ObjectRegistry.h"
#include "sembra/AnalysisEngine.h"
#include "sembra/LexicalAnalysisEngine.h"
#include "support/Languages.h"
#include "support/MarkedText.h"
#include "support/Morphology.h"

using namespace SembraEngine;

namespace {

// The language must be loaded before the document is created. A new document is filled by
// replacing everything from its begin to its end.
CPtr<Text::ITextDocument> makeProse(std::u16string_view text)
{
	LoadLanguage(English); // and with it the engine
	const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	return document;
}

// Each search starts at the end of the sentence before and overwrites both bounds. Sentences are
// joined by a single blank, so an expected text must have just one between them.
std::string markSentences(const ILexicalGLD& graph)
{
	std::string marked;
	for (int begin = 0, end = 0; graph.FindNextMainSentence(end, begin, end);)
		marked += (marked.empty() ? "{" : " {") + Utf8Str(graph.GetSubText(begin, end)) + "}";
	return marked;
}

// AnalysisOnly is for texts whose lexical graph holds more than one division, which can't be
// compared with a single marked text.
enum class TEngines { Both, AnalysisOnly };

// As a host gets them, whether the grammar knows such sentences or not.
void expectDivisions(std::uint16_t language, std::initializer_list<std::u16string_view> texts,
                     TEngines engines = TEngines::Both)
{
	LoadLanguage(language);
	const auto engine = CreateObject<IAnalysisEngine>(u"AnalysisEngine");
	engine->Initialize(language);
	const auto lexicalEngine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	lexicalEngine->Initialize(language, {.UseEngineContext = true});
	for (const std::u16string_view marked : texts) {
		const auto document = makeProse(RemoveMarks(marked));
		std::string found;
		// Built from the text of the sentences rather than their positions, so a missing,
		// additional or differently cut sentence shows up in the comparison.
		for (const AnalysisResultItem& result :
		     engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), {}))
			found += (found.empty() ? "{" : " {") + Utf8Str(result.Sentence->GetText()) + "}";
		EXPECT_EQ(found, Utf8Str(marked));
		if (engines == TEngines::AnalysisOnly)
			continue;
		EXPECT_EQ(markSentences(*lexicalEngine->Analyze(*document, *document->GetBegin(), *document->GetEnd())),
		          Utf8Str(marked));
	}
}

TEST(Prose, English)
{
	// A quotation of several sentences is cut inside: in `"We won. They lost," she said.` the
	// opening mark goes with the first sentence and the closing one with the last. Stops after
	// `Gov.`, `Jan.` and `p.m.` end nothing here, while the one after `UK` does.
	expectDivisions(English, {
								 u"{It is a few blocks away.} {Maybe the dress code was too stuffy.}",
								 u"{The cat sleeps?!} {The dog sleeps!!!} {He came.}",
								 u"{He said: “The cat sleeps”.} {She said: “The dog sleeps.”.} {He came.}",
								 u"{She said: “He said ‘Stop.’”} {“He read ‘Cats’ again,” she said.}",
								 u"{He called it “a disgrace.”} {\"We won.} {They lost,\" she said.}",
								 u"{He came… and she sleeps.} {He came...} {She sleeps.}",
								 u"{Nobody of us knew why...} {Then it was over.}",
								 u"{Gov. Brown came on Jan. 5 with approx. ten dogs.} {Acme Inc. sold them.}",
								 u"{He saw Sen. Brown in the garden.}",
								 u"{It was sold in the UK.} {Nobody of us knew Lee.} {Then the .txt file was lost.}",
								 u"{He said no.} {We left at 5 p.m. on foot.}",
							 });
	// "Nobody" might be the name of who asks: the lexical graph has both divisions.
	expectDivisions(English, {u"{\"Why?\" she asked.} {\"Why not?\"} {Nobody of us knew.}"}, TEngines::AnalysisOnly);
}

TEST(Prose, Russian)
{
	// A question mark doesn't end the sentence when the words of the speaker follow, as in `—
	// Куда? — спросил он.`, but the next dash after a stop begins a new one.
	expectDivisions(Russian, {
								 u"{Кошка спит?!} {Он сказал: «Кошка спит.} {Собака спит».} {Девочка читает.}",
								 u"{Он пришёл… и она спит.} {— Куда? — спросил он.} {— Домой.}",
								 u"{Это фильм «Кошка видит «Собаку».} {Он сказал: «Это „Кошка“».} {Она спит.}",
								 u"{Об этом писали в США.} {Президент же молчал.}",
								 u"{Всё дело в том, что ниже.} {Там есть файл.} {Он пуст.}",
								 u"{В 1999 г. он жил в г. Москве и купил 5 тыс. книг, т. е. всё.} {Он спит.}",
							 });
}

TEST(Prose, EnglishNews)
{
	// The same abbreviation can go both ways: `U.S.` ends the first sentence about jobs but not
	// the one about the Army. Likewise ’ is an apostrophe in `Don’t` and closes the quotation
	// after `back.`, and the one in `workers'` opens nothing.
	expectDivisions(
		English,
		{
			// Quotations of several sentences, left open, or never opened.
			u"{\"This is not the end,\" he told us.} {\"We will fight.} {We owe it to them.\"} {\"That's all.\"}",
			u"{“Prices rose.} {Markets are waiting.} {Why not?” he asked.} {Nobody answered.}",
			u"{“The numbers are bad.} {Analysts agree.}",
			u"{Nothing is lost,” she said.} {Critics doubt it.}",
			u"{He asked: “Why should we pay?”} {Nobody answered.}",
			u"{'It was loud,' he said.} {'I just ran.'} {‘Why me?’ she asked.} {‘People are tired.} {They wait.’}",
			u"{“He told me, ‘Don’t come back.’} {So I didn’t.”} {The workers' union won't.} {Bosses will.}",
			// A stop that a word may own.
			u"{Jobs were cut in the U.S.} {The U.S. Army bought food, fuel, etc.} {It left at 4 p.m. Monday.}",
			u"{He wants a plan B.} {There is none for George W. Bush or J. A. Smith.}",
			u"{Shares fell 4.5% to $31.20.} {Analysts left.} {It weighs 5 lbs.} {Doctors worry.}",
			u"{She is No. 1 in Salem, Mass., and says no.} {2016 was worse.} {(Much worse.)} {#Tennis trended.}",
		});
}

TEST(Prose, RussianNews)
{
	// Many pairs differ only in what follows the stop. `1897 г.` ends a sentence before `Потом`,
	// while `1999 г.` doesn't before the name `Иванов`; `им.` is an abbreviation before `Пушкина`
	// and a pronoun at the end of `Он дал книгу им.`
	expectDivisions(
		Russian,
		{
			u"{«Мы не молчим.} {Это сон!» — сказал адвокат.} {Он написал: «Наконец-то!»} {Запись удалили.}",
			u"{\"Мы готовы\", - заявил он.} {\"Газпром\" не ответил.} {Фильм «Кто там?» выйдет позже.}",
			u"{— Почему же?} {— Могли забить ещё, — ответил он.} {Тренер ушёл…} {Игроки остались.}",
			u"{Завод основан в 1897 г.} {Потом его купил А. В. Кузнецов из г. Твери.} {В 1999 г. Иванов ушёл.}",
			u"{Выделено 12,5 млрд руб.} {Дороги строят в 2021–2023 гг.} {Ущерб достиг 5 млн долл. США.}",
			u"{Заседание назначено на 12.05.2020.} {Обвиняемому грозит срок по ч. 4 ст. 159 УК.} {300 человек ждут.}",
			u"{Дорожают хлеб, сахар и т. д.} {Аналитики ждут спада в Кот-д'Ивуаре.}",
			// A letter that is no initial.
			u"{Роман вышел в 1988-м.} {Автор умер в 2000-х.} {Высота башни 50 м.} {Строители ушли.}",
			// Abbreviations that close a phrase, with a blank inside or without.
			u"{Город разрушен в 146 г. до н. э.} {Римляне ушли в I веке н.э.} {Жители остались.}",
			u"{Ставка выросла на 2 п. п.} {Дорожают хлеб, соль и т.д.} {Добыто 300 т.} {Экспорт растёт.}",
			u"{Скорость достигла 90 км/ч.} {Задержан водитель 1985 г. р.} {Возбуждено дело.}",
			// Those that do not.
			u"{Ген. директор театра им. Пушкина живёт в мкр. Южный.} {Он дал книгу им.} {Они спят.}",
			u"{Акции Acme Inc. выросли на 5 проц. за год.} {Подробности см. Приложение 2.}",
			// Words that begin a sentence and no name.
			u"{Так было в 2018 г.} {Сейчас долг меньше, чем в 2017 г.} {Кроме того, растёт спрос.}",
			u"{Он сказал (и это важно, что всё хорошо.} {Суд согласился.}",
		});
}

TEST(Prose, WithoutStopsIsCutBetweenClauses)
{
	const std::u16string_view clauses[] = {u"they are very old ", u"he gave her a book ", u"we want to go there ",
	                                       u"she wants to read it ", u"i saw him again "};
	std::u16string text;
	// Offsets at which a cut is allowed: 0, 18, 37, 57 and so on, the sum of the clause lengths so
	// far. They can be compared with the positions in the graph because the document holds just
	// this text.
	std::set<int> clauseBegins;
	for (int i = 0; i < 40; ++i) {
		clauseBegins.insert(static_cast<int>(text.size()));
		text += clauses[i % std::size(clauses)];
	}
	const auto document = makeProse(text);
	const auto engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	engine->Initialize(English, {.UseEngineContext = true});
	const CPtr<ILexicalGLD> graph = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd());

	int count = 0;
	for (int begin = 0, end = 0; graph->FindNextMainSentence(end, begin, end); ++count) {
		EXPECT_TRUE(clauseBegins.contains(begin)) << Utf8Str(text.substr(begin));
		// Each word is followed by one blank, so blanks count words: a sentence may have at most
		// 75.
		EXPECT_LT(std::count(text.begin() + begin, text.begin() + end, u' '), 76);
	}
	// Five clauses have 23 words, so forty have 184. Two sentences of 75 would cover only 150,
	// hence at least three.
	EXPECT_GE(count, 3);
}

// N-grams may see each of the signs or not: to rate every choice of four of them would take hours.
TEST(Prose, RowOfSignsComesToAnEnd)
{
	const auto document = makeProse(u"x " + std::u16string(300, u'!'));
	const auto engine = CreateObject<ILexicalAnalysisEngine>(u"Sembra.ILexicalAnalysisEngine");
	engine->Initialize(English, {.UseEngineContext = true});
	const CPtr<ILexicalGLD> graph = engine->Analyze(*document, *document->GetBegin(), *document->GetEnd());
	// Declared outside the loop because it is checked afterwards; the last search, which finds
	// nothing, must leave it as it was.
	int end = 0;
	for (int begin = 0; graph->FindNextMainSentence(end, begin, end);)
		EXPECT_LT(begin, end);
	// One letter, one blank and 300 signs: the last sentence has to reach the end of the text.
	EXPECT_EQ(end, 302);
}

} // namespace
