#include "languages/russian/Russian.h"

void Russian::DescribeVerbs(CLanguage& russian)
{
	const CWords imperfective = russian.Words({u"Verb", u"Imperfective"});
	imperfective(u"быть", {u"Existence", u"Having"});
	imperfective.Unusual()(u"находиться", {u"Existence"});
	imperfective(u"спать", {u"Sleeping"});
	imperfective(u"лежать", {u"Lying"});
	imperfective(u"хотеть", {u"Wanting"});
	imperfective(u"иметь", {u"Having"});
	imperfective(u"видеть", {u"Seeing"});
	imperfective(u"читать", {u"Reading"});
	imperfective(u"писать", {u"Writing"});
	imperfective(u"просить", {u"Asking"});
	imperfective(u"спрашивать", {u"Inquiring"});
	imperfective(u"давать", {u"Giving"});
	imperfective(u"принимать", {u"Taking"});
	imperfective(u"покупать", {u"Buying"});
	imperfective(u"брать", {u"Taking", u"Speaking"});
	imperfective(u"приходить", {u"Coming"});
	imperfective(u"говорить", {u"Saying"});
	imperfective(u"открывать", {u"Opening"});
	imperfective(u"делать", {u"Doing"});

	const CWords perfective = russian.Words({u"Verb", u"Perfective"}).Unusual();
	perfective(u"прийти", {u"Coming"});
	perfective(u"увидеть", {u"Seeing"});
	perfective(u"посмотреть", {u"Seeing"});
	perfective(u"прочитать", {u"Reading"});
	perfective(u"написать", {u"Writing"});
	perfective(u"сказать", {u"Saying"});
	perfective(u"дать", {u"Giving"});
	perfective(u"взять", {u"Taking", u"Speaking"});
	perfective(u"купить", {u"Buying"});
	perfective(u"открыть", {u"Opening"});
	perfective(u"принять", {u"Taking"});
	perfective(u"попросить", {u"Asking"});
	perfective(u"спросить", {u"Inquiring"});
	perfective(u"сделать", {u"Doing"});

	// Others come before these: «брать» and «взять»; «видеть», but nobody says «видь»; «у него есть», but «хочет
	// иметь».
	for (const std::u16string_view lemma : {u"принимать", u"принять", u"посмотреть", u"иметь"}) {
		DictionaryWriter::CLexemeDescription& verb = russian.Word(lemma);
		verb.BadVariantsForSynthesis.assign(verb.LexicalVariants.begin(), verb.LexicalVariants.end());
	}

	// «На столе нет книг», «у девочки нет собаки»: "is not", in one word.
	russian.Words({u"Verb", u"Finite", u"Indicative", u"Present"}).Unusual().Rigid(u"нет", {u"Existence", u"Having"});
	for (const std::u16string_view meaning : {u"нет/Existence", u"нет/Having"})
		russian.LexicalClass(meaning).Semantemes = russian.Semantemes.Semantemes({u"Negative"});

	russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Inanimate"}).Nominalize(u"сон", u"спать/Sleeping");
}
