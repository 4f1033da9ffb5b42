/*
 * Enters nouns whose forms or use have to be spelled out: a form for counting only, a pair that
 * changes in both halves, abbreviations beside numbers, an idiom and a surname.
 */
#include "languages/russian/Russian.h"

// Nouns that are more than a line of the vocabulary.
void Russian::DescribeNouns(CLanguage& russian)
{
	russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Animate"}).Guessed(u"блогер", {u"Blogger"});
	// Only the genitive plural is entered, since this «человек» is used after numbers alone.
	russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Animate", u"Plural", u"Genitive"})
		.Rigid(u"человек", {u"CountedPerson"}); // «пять человек», but «много людей»
	russian.Words({u"Noun", u"CommonNoun", u"Animate", u"Plural", u"Nominative"})
		.Rigid(u"бабушка и дедушка", {u"Grandparent"});
	// Both halves change with the case, so each form is written out and hung on the class that the
	// nominative has just made.
	for (const auto& [grammaticalCase, form] :
	     {std::pair(u"Genitive", u"бабушки и дедушки"), std::pair(u"Dative", u"бабушке и дедушке"),
	      std::pair(u"Accusative", u"бабушку и дедушку"), std::pair(u"Instrumental", u"бабушкой и дедушкой"),
	      std::pair(u"Prepositional", u"бабушке и дедушке")})
		russian.Words({u"Noun", u"CommonNoun", u"Animate", u"Plural", grammaticalCase})
			.AnotherForm(form, russian.LexicalClass(u"бабушка и дедушка/Grandparent"));
	// The place beside the number is part of the word: «рис. 5», but «5 км».
	russian.Words({u"Noun", u"BeforeNumber"}).Rigid(u"рис.", {u"Text"});
	russian.Words({u"Noun", u"AfterNumber"}).Rigid(u"км", {u"Kilometre"});

	// A word that lives on in idioms only.
	russian.Words({u"Noun", u"CommonNoun", u"Inanimate"}).Unusual().Rigid(u"баклуши", {u"Tool"});
	russian.LexicalClass(u"баклуши/Tool").IsIdiomatic = true;
	russian.LexicalClass(u"баклуши/Tool").IsNormal = false;

	russian.Words({u"Noun", u"ProperNoun", u"Masculine", u"Animate"})(u"Браун", {u"Brown"});
}
