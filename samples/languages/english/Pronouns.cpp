/*
 * Enters pronouns into the English vocabulary, together with adverbs and set phrases that ask or
 * point as they do. Words gathers the grammemes a group has in common, UsedAs adds a way of use,
 * and the calls on the result add a lemma with its meaning. One lemma may be entered several
 * times, as "what" is, once for each way it is used. Rules elsewhere name these entries by lemma
 * and meaning, as in "my/Speaker", so neither part can be changed here alone.
 */
#include "languages/english/English.h"

void English::DescribePronouns(CLanguage& english)
{
	// The meaning tells only the role in the talk: "I" and "we" are both Speaker, and "he", "she",
	// "it" and "they" are all Mentioned. Number and sex have to be told separately.
	const CWords personal = english.Words({u"Pronoun", u"Personal"});
	personal(u"I", {u"Speaker"});
	personal(u"you", {u"Listener"});
	personal(u"he", {u"Mentioned"});
	personal(u"she", {u"Mentioned"});
	personal(u"it", {u"Mentioned"});
	personal(u"we", {u"Speaker"});
	personal(u"they", {u"Mentioned"});

	// These share their meanings with the personal pronouns. The table of "mine" and "yours"
	// refers to these entries as the owners.
	const CWords belonging = english.Words({u"Pronoun", u"Belonging"}).UsedAs(u"Attributive");
	belonging(u"my", {u"Speaker"});
	belonging(u"your", {u"Listener"});
	belonging(u"our", {u"Speaker"});
	for (const std::u16string_view lemma : {u"his", u"her", u"its", u"their"})
		belonging(lemma, {u"Mentioned"});

	// Only "this book" is meant here; the "this" that stands alone is entered further down with
	// the meaning Shown.
	const CWords demonstrative = english.Words({u"Pronoun", u"Demonstrative"}).UsedAs(u"Attributive");
	demonstrative(u"this", {u"Pointing"});
	demonstrative(u"that", {u"PointingAway"});

	// A quantifier stands before a noun, as in "every day", while the plain indefinite ones stand
	// by themselves, as "someone" does.
	const CWords indefinite = english.Words({u"Pronoun", u"Indefinite"}),
				 quantifier = indefinite.UsedAs(u"Attributive");
	quantifier(u"every", {u"Every"});
	quantifier.Unusual()(u"each", {u"Every"});
	indefinite.UsedAs(u"Totalling")(u"all", {u"All"});
	indefinite.UsedAs(u"Totalling").Rigid(u"only", {u"NoOther"}); // "only ten minutes"
	indefinite.UsedAs(u"Totalling").Rigid(u"half", {u"HalfOfIt"}); // "half the cake"
	quantifier(u"another", {u"Another"});
	quantifier(u"any", {u"Whichever"});
	// GetNounPhrases also reads "any" and "some" as indefinite articles, so the pronoun is marked
	// as the rarer reading. The entry is looked up by name and must have been added before.
	english.MeansSeldom(u"any/Whichever"); // "doesn't have any books"
	quantifier(u"some", {u"SomeOrOther"});
	english.MeansSeldom(u"some/SomeOrOther");
	quantifier.Rigid(u"the same", {u"SameOne"});
	quantifier.Rigid(u"such", {u"Such"});
	// The article belongs to the lemma, so "such a day" needs no article of its own, while "such
	// days" uses the entry above.
	quantifier.Unusual().Rigid(u"such a", {u"Such"});
	quantifier.Rigid(u"what", {u"WhatA"}); // "what a beautiful house!"
	quantifier.Unusual().Rigid(u"what a", {u"WhatA"});
	indefinite(u"someone", {u"Someone"});
	indefinite(u"something", {u"Something"});
	for (const std::u16string_view lemma : {u"somebody", u"anyone", u"anybody"})
		indefinite.Unusual()(lemma, {u"Someone"});
	indefinite.Unusual()(u"anything", {u"Something"});
	for (const auto& [deed, meaning] :
	     {std::pair(u" to eat", u"SomethingToEat"), std::pair(u" to drink", u"SomethingToDrink"),
	      std::pair(u" to read", u"SomethingToRead")}) {
		// The whole phrase acts as one uncountable noun: "something" and " to eat" make "something
		// to eat", with the space coming from the second part. "Anything to eat" gets the same
		// meaning.
		const CWords noun = english.Words({u"Noun", u"CommonNoun"}).UsedAs(u"Uncountable");
		noun.Rigid(std::u16string(u"something") + deed, {meaning});
		noun.Unusual().Rigid(std::u16string(u"anything") + deed, {meaning});
	}
	indefinite(u"everyone", {u"Everyone"});
	indefinite.Unusual()(u"everybody", {u"Everyone"});
	indefinite(u"everything", {u"Everything"});
	indefinite(u"others", {u"Others"});
	// The number is given outright here and in the next line, so that "the other" is one and "the
	// others" are several.
	english.Words({u"Pronoun", u"Indefinite", u"Singular", u"ThirdPerson"}).Rigid(u"the other", {u"OtherOne"});
	english.Words({u"Pronoun", u"Indefinite", u"Plural", u"ThirdPerson"}).Unusual().Rigid(u"the others", {u"Others"});

	// "What he said", "those who sleep".
	const auto before = [&](std::u16string_view clause, std::u16string_view number) {
		// The clause that must follow is a grammeme of the word: "what he said" has no relative
		// pronoun after it, "those who sleep" has one.
		return english.Words({u"Pronoun", u"Demonstrative", clause, number, u"ThirdPerson"});
	};
	before(u"BeforeContactClause", u"Singular").Rigid(u"what", {u"ThatWhich"});
	// "What" here competes with the "what" of a question, so this reading is made rarer. The line
	// above has to create the entry first.
	english.IsRarer(english.LexicalClass(u"what/ThatWhich"), 1);                          // "know what he said"
	before(u"BeforeContactClause", u"Singular").Unusual().Rigid(u"all", {u"Everything"}); // "all I know"
	before(u"BeforeRelativeClause", u"Singular").Rigid(u"the one", {u"WhoDoesSo"});
	// "The one who sleeps" and "those who sleep" share a meaning and differ in number.
	before(u"BeforeRelativeClause", u"Plural").Unusual().Rigid(u"those", {u"WhoDoesSo"});

	const CWords negative = english.Words({u"Pronoun", u"Negative"});
	negative(u"nobody", {u"Nobody"});
	negative(u"nothing", {u"Nothing"});
	for (const std::u16string_view lemma : {u"none", u"neither"}) // "none of us"
		negative.Unusual().Rigid(lemma, {u"Nobody"});
	english.Words({u"Pronoun", u"Negative", u"Singular", u"ThirdPerson", u"Nominative"})
		.Unusual()
		.Rigid(u"no one", {u"Nobody"});

	// Ungraded, because "else" has no comparative.
	english.Words({u"Adjective"}).UsedAs(u"Ungraded").Rigid(u"else", {u"OtherThanThat"});

	for (const std::u16string_view lemma :
	     {u"himself", u"herself", u"itself", u"myself", u"yourself", u"ourselves", u"yourselves", u"themselves"}) {
		// Each word is entered twice: as an object in "saw himself", and as a companion of the
		// subject that stresses who did it.
		english.Words({u"Pronoun", u"Reflexive"})(lemma, {u"Oneself"});
		english.Words({u"Pronoun", u"Reflexive"}).UsedAs(u"OfSubject").Mean(lemma, u"InPerson"); // "did it himself"
	}
	english.Words({u"Pronoun", u"Reflexive"}).RigidAll({u"each other", u"one another"}, u"EachOther");

	AddWordsForOnes(english);

	// "This is a book".
	const CWords alone = english.Words({u"Pronoun", u"Demonstrative"});
	// Here the pronoun is the whole phrase and has no noun after it, unlike the attributive "this"
	// above.
	alone(u"this", {u"Shown"});
	alone.Unusual()(u"that", {u"Shown"});

	const CWords relative = english.Words({u"Pronoun", u"Relative"});
	// All four mean the same, so the meaning can't choose between "who" and "which"; the agreement
	// with the noun in GetNounPhrases looks at animacy.
	for (const std::u16string_view lemma : {u"who", u"that", u"which", u"whose"})
		relative(lemma, {u"Relating"});

	const CWords interrogative = english.Words({u"Pronoun", u"Interrogative"});
	interrogative(u"who", {u"Who"});
	interrogative(u"what", {u"What"});
	interrogative.UsedAs(u"Attributive")(u"which", {u"Choice"});
	// "What book" and "what kind of book" are read as the same question as "which book".
	interrogative.UsedAs(u"Attributive").Unusual().RigidAll({u"what", u"what kind of", u"what sort of"}, u"Choice");
	interrogative.UsedAs(u"Attributive")(u"whose", {u"Whose"});

	const CWords adverb = english.Words({u"Adverb", u"Interrogative"});
	// One word serves for two questions: "where do you live" asks for a place, "where are you
	// going" for an aim.
	adverb(u"where", {u"Where", u"Whither"});
	adverb(u"when", {u"When"});
	adverb(u"why", {u"Why"});
	adverb(u"how", {u"How"});
	adverb.Mean(u"how", u"HowVeryAsked"); // "how old"
	// From here on whole phrases are single adverbs, so "how often" isn't put together from "how"
	// and "often", and "what time" needs no preposition.
	adverb.Rigid(u"how often", {u"HowOftenAsked"});
	adverb.Rigid(u"how long", {u"HowLongAsked"});
	adverb.Rigid(u"how many times", {u"HowManyTimesAsked"});
	adverb.Rigid(u"how much", {u"HowMuchAsked"});
	adverb.Rigid(u"how far", {u"HowFarAsked"});
	adverb.Rigid(u"what color", {u"OfWhatColor"});
	adverb.Rigid(u"what size", {u"OfWhatSize"});
	adverb.Rigid(u"what time", {u"AtWhatTime"});
	// The preposition is part of the lemma, and the meaning is that of "what time".
	adverb.Unusual().Rigid(u"at what time", {u"AtWhatTime"});

	const CWords pointing = english.Words({u"Adverb", u"Demonstrative"});
	pointing.Rigid(u"today", {u"Today"});
	pointing.Rigid(u"yesterday", {u"Yesterday"});
	pointing.Rigid(u"tomorrow", {u"Tomorrow"});
	pointing.Rigid(u"now", {u"Now"});
	pointing.Rigid(u"here", {u"Here"});
	pointing.Rigid(u"there", {u"There"});
	pointing.Unusual().Rigid(u"over there", {u"There"});
}
