#include "languages/english/English.h"

// Verbs that are more than a line of the vocabulary.
void English::DescribeVerbs(CLanguage& english)
{
	const CWords verb = english.Words({u"Verb"});
	verb(u"be", {u"Existence"});
	verb.Mean(u"be", u"BeingHere"); // "here is your key"
	verb(u"can", {u"Ability"});
	verb.Unusual()(u"can't", {u"Ability"});
	english.LexicalClass(u"can't/Ability").Semantemes = english.Semantemes.Semantemes({u"Negative"});
	verb(u"must", {u"Duty"});
	for (const std::u16string_view lemma : {u"may", u"might"})
		verb.Unusual()(lemma, {u"Ability"});
	verb(u"should", {u"Advisability"});
	verb.Unusual().Mean(u"ought", u"Advisability", u" to");
	english.Vocabulary->Accompany(english.LexicalClass(u"ought to/Advisability"), u"to");
	for (const std::u16string_view meaning : {u"Duty", u"Needing"}) // "had to go", "doesn't have to go"
		verb.Unusual().Mean(u"have", meaning);
	for (const std::u16string_view lemma : {u"like", u"love"}) // "would like"
		verb.Unusual().Mean(lemma, u"Wanting");
	verb.Mean(u"be", u"BeingYearsOld");       // which becomes "is ten years old"
	verb.Unusual().Mean(u"wish", u"Wanting"); // "wish I had a dog"
	verb.Unusual().Mean(u"be", u"Ability", u" able");
	english.Vocabulary->Accompany(english.LexicalClass(u"be able/Ability"), u"able");
	verb.Unusual().Mean(u"be", u"Duty", u" supposed"); // "was supposed to come"
	english.Vocabulary->Accompany(english.LexicalClass(u"be supposed/Duty"), u"supposed");
	const DictionaryWriter::CLexemeDescription& sorry = // "sorry for being late"
		english.Words({u"Verb", u"Finite", u"Imperative"}).Unusual().OfOneForm().Mean(u"sorry", u"Forgiving");
	english.CountedAs.emplace_back(&sorry, u"Adjective");
	english.Topics.FrequentLexemes.emplace_back(&sorry, CQuality::FromReal(-1)); // but "I am sorry"
	verb.Unusual().Mean(u"feel", u"Wanting", u" like");                          // "don't feel like cooking"
	english.Vocabulary->Accompany(english.LexicalClass(u"feel like/Wanting"), u"like");
}
