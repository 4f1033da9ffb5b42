/*
 * Enters Russian verbs of being, ability, duty and agreement, together with the meanings each
 * lemma carries. A CWords handle fixes the grammemes once, and calls on it add lemmas or further
 * meanings; what a meaning governs is set afterwards through its lexical class. The end hands over
 * to other groups of words and then ties «нет» to negation.
 */
#include "languages/russian/Russian.h"

// Verbs that are more than a line of the vocabulary.
void Russian::DescribeVerbs(CLanguage& russian)
{
	const CWords imperfective = russian.Words({u"Verb", u"Imperfective"});
	imperfective(u"быть", {u"Existence", u"Having"});
	for (const std::u16string_view lemma : {u"находиться", u"являться", u"бывать"})
		imperfective.Unusual()(lemma, {u"Existence"});
	for (const std::u16string_view lemma : {u"побывать", u"побыть"})
		russian.Words({u"Verb", u"Perfective"}).Unusual()(lemma, {u"Existence"});
	// A second meaning for «бывать», which the loop above has entered under Existence.
	imperfective.Unusual().Mean(u"бывать", u"Becoming");
	imperfective(u"мочь", {u"Ability"});
	imperfective.Unusual()(u"уметь", {u"Ability"});
	russian.Words({u"Verb", u"Perfective"}).Unusual()(u"смочь", {u"Ability"});
	const CWords likeAdjective = russian.Words({u"Verb", u"Imperfective", u"Participle", u"Short"});
	likeAdjective(u"должен", {u"Duty"});
	likeAdjective.Mean(u"должен", u"Owing"); // «должен мне десять рублей»
	likeAdjective.Unusual().Mean(u"согласен", u"Agreeing");
	// The key is the lemma, a slash and the meaning, the same pair as in the Mean call above; a
	// change to one has to be made in the other.
	russian.Vocabulary->Govern(russian.LexicalClass(u"согласен/Agreeing"),
	                           {u"something", u"that", u"to do", u"nothing"}, u"With");
	likeAdjective.Unusual().Mean(u"намерен", u"Intending");
	russian.Vocabulary->Govern(russian.LexicalClass(u"намерен/Intending"), {u"to do"});
	likeAdjective.Unusual().Mean(u"влюблён", u"LovingSomebody");
	russian.Vocabulary->Govern(russian.LexicalClass(u"влюблён/LovingSomebody"), {u"something"}, u"Into");
	russian.Words({u"Verb", u"Perfective", u"Finite", u"Imperative"}).Unusual().Rigid(u"хватит", {u"Ceasing"});
	russian.Words({u"Verb", u"Finite", u"Indicative", u"Present"})
		.UsedAs(u"Pointing")
		.Rigid(u"вот", {u"BeingHere"}); // «вот твой ключ»
	AddVerbsOfExperiencers(russian);
	AddWordsOfAmounts(russian);
	AddVerbsOfSurroundings(russian);
	AddWordsOfLack(russian);
	AddVerbOfNames(russian);

	// «На столе нет книг», «у девочки нет собаки»: "is not", in one word.
	russian.Words({u"Verb", u"Finite", u"Indicative", u"Present"}).Unusual().Rigid(u"нет", {u"Existence", u"Having"});
	// Both meanings of «нет» are marked Negative, so the word carries the denial by itself.
	for (const std::u16string_view meaning : {u"нет/Existence", u"нет/Having"})
		russian.LexicalClass(meaning).Semantemes = russian.Semantemes.Semantemes({u"Negative"});
}
