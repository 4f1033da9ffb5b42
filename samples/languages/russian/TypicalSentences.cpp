#include "languages/russian/Russian.h"

// A noun and what stands beside it, in one case.
static CLanguage::TVariants nounPhrase(std::u16string_view nounCase)
{
	CLanguage::TVariants variants;
	for (const std::u16string_view pattern :
	     {u"Noun.%0", u"Noun.%0", u"Adjective.%0 Noun.%0", u"Noun.%0 Noun.Genitive", u"Pronoun.%0",
	      u"Pronoun.%0 Noun.%0", u"Pronoun.%0 Adjective.%0 Noun.%0", u"Noun.%0^"})
		variants.emplace_back(Format(pattern, {nounCase}));
	return variants;
}

void Russian::DescribeTypicalSentences(CLanguage& russian)
{
	CLanguage::TVariants object = nounPhrase(u"Accusative");
	object.insert(object.end(), {u"", u"Verb", u"Noun.Dative Noun.Accusative"});
	const CLanguage::TVariants circumstance = {
		u"",
		u"Preposition# Noun.Prepositional",
		u"Preposition# Adjective.Prepositional Noun.Prepositional",
		u"Preposition# Pronoun.Prepositional Noun.Prepositional",
		u"Preposition# Numeral Particle#", // «в 1988 году»
		u"Preposition# Noun.Genitive",
		u"Preposition# Noun.Accusative",
	};
	// «В саду мой учитель»: nobody washes him.
	russian.AddTypicalSentences({circumstance, nounPhrase(u"Nominative"), {u"FullStop"}});
	// «Это мой дом.»
	russian.AddTypicalSentences({{u"Pronoun.Nominative"},
	                             CLanguage::TVariants(100, u"Pronoun.Nominative"),
	                             {u"Noun.Nominative", u"Adjective.Nominative Noun.Nominative"},
	                             {u"FullStop"}});
	// Headings and notes have no stop. They tell where to cut a text that has none.
	const CLanguage::TVariants end = {u"FullStop",     u"FullStop", u"FullStop", u"ExclamationMark",
	                                  u"QuestionMark", u"",         u""};
	const CLanguage::TVariants predicate = {u"Verb", u"Verb", u"Particle# Verb", u"Verb# Verb",
	                                        u"Particle# Verb# Verb"};
	russian.AddTypicalSentences({nounPhrase(u"Nominative"), predicate, object, circumstance, end});
	russian.AddTypicalSentences({nounPhrase(u"Nominative"),
	                             {u"Adverb Verb", u"Particle# Adverb Verb", u"Verb Adverb", u"Adverb"},
	                             object,
	                             circumstance,
	                             end});
	russian.AddTypicalSentences({nounPhrase(u"Nominative"),
	                             {u"Verb"},
	                             nounPhrase(u"Accusative"),
	                             {u"Comma Conjunction#"},
	                             nounPhrase(u"Nominative"),
	                             {u"Verb"},
	                             end});
	// «Сказал, что у него есть собака»: no pronoun, though it might be one.
	russian.AddTypicalSentences(
		{nounPhrase(u"Nominative"),
	     {u"Verb"},
	     {u"Comma Conjunction#"},
	     {u"Preposition# Noun.Prepositional", u"Preposition# Noun.Genitive", u"Preposition# Pronoun.Genitive"},
	     {u"Verb"},
	     {u"Noun.Nominative", u"Noun.Genitive"},
	     {u"FullStop"}});
	// Behind a genitive a conjunction may follow, too.
	russian.AddTypicalSentences({{u"Numeral.Nominative Noun.Genitive", u"Noun.Nominative Noun.Genitive"},
	                             {u"", u"Conjunction# Numeral.Nominative Noun.Genitive"},
	                             {u"Verb"},
	                             circumstance,
	                             end});
	russian.AddTypicalSentences({nounPhrase(u"Nominative"),
	                             {u"Verb"},
	                             {u"Numeral.Accusative Noun.Genitive", u"Noun.Accusative Noun.Genitive"},
	                             {u"", u"Conjunction# Numeral.Accusative Noun.Genitive"},
	                             circumstance,
	                             end});
	// «Собак и кошек» are no «собаки кошек» with a blank too many.
	russian.AddTypicalSentences(
		{nounPhrase(u"Nominative"),
	     {u"Verb"},
	     {u"Noun.Accusative Conjunction# Noun.Accusative",
	      u"Pronoun.Accusative Noun.Accusative Conjunction# Pronoun.Accusative Noun.Accusative"},
	     circumstance,
	     end});
	// Questions, relative clauses, and adjectives as predicates.
	russian.AddTypicalSentences(
		{{u"Pronoun.Accusative", u"Pronoun.Accusative Noun.Accusative", u"Pronoun.Dative", u"Adverb"},
	     {u"Verb", u"Verb"},
	     nounPhrase(u"Nominative"),
	     {u"", u"", u"Verb"},
	     {u"QuestionMark"}});
	// «Чья это книга?»
	russian.AddTypicalSentences(
		{{u"Pronoun.Nominative"}, CLanguage::TVariants(100, u"Particle#"), {u"Noun.Nominative QuestionMark"}});
	// «Кто это?» Nobody often asks for anything else in two words.
	russian.AddTypicalSentences(
		{{u"Pronoun.Nominative"}, CLanguage::TVariants(20, u"Pronoun.Nominative"), {u"QuestionMark"}});
	russian.AddTypicalSentences(
		{nounPhrase(u"Nominative"),
	     {u"", u"Comma Pronoun.Accusative Verb Noun.Nominative Comma"},
	     {u"Adjective.Nominative", u"Adjective", u"Verb# Adjective.Instrumental", u"Verb# Verb Noun.Instrumental",
	      u"Adjective Noun.Genitive", u"Verb# Adjective Noun.Genitive"},
	     {u"FullStop"}});
}
