/*
 * Gives an English language object typical sentence patterns, written as parts of speech instead
 * of words. Each call passes a list of slots, and a sentence takes one variant from each slot, in
 * order. Repeating an equal variant within a slot makes that pattern more frequent. The lists for
 * subject, predicate, circumstance and end are shared by many calls, so changing one shifts the
 * balance of patterns in all the calls that use it. The narrower calls add shapes that those lists
 * can't form.
 */
#include "languages/english/English.h"

void English::DescribeTypicalSentences(CLanguage& english)
{
	// Serves before the verb in statements and after it in questions. Kinds with ^ are words that
	// have their capital inside a sentence too, so names like "Anna" or "Anna Brown" need variants
	// of their own.
	const CLanguage::TVariants subject = {
		u"Article# Noun.Common",
		u"Article# Adjective Noun.Common",
		u"Article# Noun.Possessive Noun.Common",
		u"Pronoun Noun.Common",
		u"Noun.Common",
		u"Adjective Noun.Common",
		u"Numeral.Common Noun.Common",
		u"Pronoun.Nominative",
		u"Noun.Common^",
		u"Noun.Common^ Noun.Common^",
		u"Article# Noun.Common Conjunction# Article# Noun.Common",
		u"Article# Noun.Possessive Adjective Noun.Common",
	};
	// Starts at the first verb and holds neither subject nor stop. Small words count one by one:
	// in "is not going to read", "is" is Verb#, then "not", "going" and "to" are three Particle#,
	// and "read" is the Verb.
	const CLanguage::TVariants predicate = {
		u"Verb",
		u"Verb# Adjective",
		u"Verb Article# Noun.Common",
		u"Verb Article# Adjective Noun.Common",
		u"Verb Noun.Common",
		u"Verb Numeral.Common Noun.Common",
		u"Verb Adjective Noun.Common",
		u"Verb Pronoun.Objective",
		u"Verb Article# Noun.Common Article# Noun.Common",
		u"Verb Particle# Verb Article# Noun.Common",
		u"Verb Article# Noun.Common Particle# Verb",
		u"Verb# Particle# Verb",
		u"Verb# Particle# Verb Article# Noun.Common",
		u"Verb# Particle# Adjective",
		u"Verb Particle#",
		u"Verb Verb",
		u"Verb# Verb",
		u"Verb# Verb# Verb",
		u"Verb Particle# Verb# Verb",
		u"Verb# Particle# Verb Particle# Verb",
		u"Verb Pronoun.Objective Particle# Verb",
		u"Verb# Particle# Particle# Verb",           // "is going to read"
		u"Verb# Particle# Particle# Particle# Verb", // "is not going to read"
	};
	const CLanguage::TVariants circumstance = {
		u"",
		u"Preposition# Article# Noun.Common",
		u"Preposition# Noun.Common",
		u"Preposition# Article# Noun.Common Preposition# Article# Noun.Common",
	};
	// Headings and notes have no stop. They tell where to cut a text that has none.
	const CLanguage::TVariants end = {u"FullStop",     u"FullStop", u"FullStop", u"ExclamationMark",
	                                  u"QuestionMark", u"",         u""};
	// The basic statement: 12 subjects, 23 predicates, 4 circumstances and 7 endings make 12 × 23
	// × 4 × 7 = 7728 combinations, three sevenths of them with a full stop.
	english.AddTypicalSentences({subject, predicate, circumstance, end});
	// No variant in the predicate list holds an adverb, so they come in here: "often sleeps", "is
	// often hungry", "reads the book slowly".
	english.AddTypicalSentences(
		{subject,
	     {u"Adverb Verb", u"Adverb Verb Article# Noun.Common", u"Verb# Adverb Verb", u"Verb# Adverb", u"Verb Adverb",
	      u"Verb# Verb Adverb", u"Verb Article# Noun.Common Adverb", u"Verb Pronoun.Objective Adverb",
	      u"Verb# Adverb Adjective"},
	     circumstance,
	     end});
	// Two clauses: "The cat sleeps, and he reads." The second is kept short, with two possible
	// subjects and a bare verb.
	english.AddTypicalSentences({subject,
	                             predicate,
	                             {u"Comma Conjunction#"},
	                             {u"Pronoun.Nominative", u"Article# Noun.Common"},
	                             {u"Verb"},
	                             end});
	english.AddTypicalSentences(
		{{u"Article# Noun.Common", u"Pronoun.Nominative"}, predicate, {u"Conjunction#"}, predicate, {u"FullStop"}});
	english.AddTypicalSentences({{u"Particle# Verb"}, subject, circumstance, end}); // "there is a cat"
	// "Asked the boy not to sleep".
	english.AddTypicalSentences({subject, {u"Verb Article# Noun.Common Particle# Particle# Verb"}, end});
	// "Brown's dog sleeps."
	english.AddTypicalSentences({{u"Noun.Possessive^ Noun.Common"}, predicate, circumstance, {u"FullStop"}});
	// "It's Anna's book": no quotation begins there.
	english.AddTypicalSentences(
		{{u"Pronoun.Nominative"}, CLanguage::TVariants(12, u"Verb"), {u"Noun.Possessive^ Noun.Common FullStop"}});
	// Questions: by an auxiliary, with "is", and about the subject.
	english.AddTypicalSentences({{u"", u"Pronoun.Objective", u"Pronoun.Objective Noun.Common", u"Adverb"},
	                             {u"Verb#"},
	                             subject,
	                             {u"Verb", u"Verb Particle# Verb", u"Verb Article# Noun.Common", u"Particle# Verb"},
	                             circumstance,
	                             {u"QuestionMark"}});
	english.AddTypicalSentences({{u"", u"Adverb", u"Pronoun.Nominative"},
	                             {u"Verb"},
	                             subject,
	                             {u"", u"Article# Noun.Common", u"Preposition# Article# Noun.Common"},
	                             {u"QuestionMark"}});
	english.AddTypicalSentences({{u"Verb#"}, subject, {u"Adjective QuestionMark"}});
	// Keeps the word order of a statement, as in "Who reads a book?", so only the mark tells them
	// apart.
	english.AddTypicalSentences(
		{{u"Pronoun.Nominative", u"Pronoun.Nominative Noun.Common"}, predicate, {u"QuestionMark"}});
	// Commands have no subject: "Give me the book!", or "Do not sleep!" as Verb# Particle# Verb.
	english.AddTypicalSentences(
		{{u"Verb", u"Verb# Particle# Verb"},
	     {u"", u"Article# Noun.Common", u"Pronoun.Objective", u"Pronoun.Objective Article# Noun.Common"},
	     circumstance,
	     {u"ExclamationMark"}});
	// "He is older than I." doesn't end with an initial. "I" is a kind of its own, since it always has its capital.
	english.AddTypicalSentences({{u"Pronoun.Nominative", u"Article# Noun.Common"},
	                             {u"Verb", u"Verb#", u"Verb# Adjective Preposition#"},
	                             {u"Pronoun.Nominative^ FullStop"}});
	// Relative clauses.
	const CLanguage::TVariants verb = {u"Verb", u"Verb# Verb"};
	english.AddTypicalSentences({{u"Article# Noun.Common Pronoun.Objective"}, subject, verb, predicate, {u"FullStop"}});
	english.AddTypicalSentences(
		{subject, {u"Verb Article# Noun.Common Pronoun.Objective"}, subject, verb, circumstance, {u"FullStop"}});
	english.AddTypicalSentences({{u"Article# Noun.Common Pronoun.Nominative"}, predicate, predicate, {u"FullStop"}});
	// In the call above, "Verb# Adjective" before a bare "Verb" is just one of 23 × 23 = 529
	// pairs. This call raises its share: "The man who is old sleeps."
	english.AddTypicalSentences({{u"Article# Noun.Common Pronoun.Nominative"},
	                             {u"Verb# Adjective"}, // more often than a verb with an adjective and a noun
	                             {u"Verb", u"Verb", u"Verb", u"Verb"},
	                             {u"FullStop"}});
	english.AddTypicalSentences(
		{subject, {u"Verb Article# Noun.Common Pronoun.Nominative"}, predicate, circumstance, {u"FullStop"}});
	// "Says that …".
	english.AddTypicalSentences(
		{subject, {u"Verb", u"Verb Preposition# Noun.Common"}, {u"Conjunction#"}, subject, {u"Verb"}, {u"FullStop"}});
	english.AddTypicalSentences(
		{subject, {u"Verb Conjunction# Particle# Verb Article# Noun.Common"}, circumstance, {u"FullStop"}});
	const CLanguage::TVariants shortSubject = {u"Pronoun.Nominative", u"Article# Noun.Common"};
	// The second clause follows with no conjunction: "He says the cat is hungry."
	english.AddTypicalSentences({shortSubject, {u"Verb"}, shortSubject, {u"Verb", u"Verb# Adjective"}, {u"FullStop"}});
}
