#pragma once

#include "languages/Language.h"

// What "he", "it" and "their" refer to. A language tells how they agree; where a noun may stand is the same in all.
struct CReference {
	// Of a personal pronoun with its controller, which is the head.
	DictionaryWriter::CAgreementRules::TGroup Agreement;
	// With one in an earlier sentence, if fewer can be meant there.
	DictionaryWriter::CAgreementRules::TGroup AgreementWithEarlier = {};
	// Where this allows several forms, what is meant decides: "the boy and the girl" are "they", and «к нему» leads to
	// somebody, «в него» into something.
	std::vector<std::u16string> ToldByMeaning = {u"Number", u"Preposition"};
	// A possessive pronoun agrees with what is owned, if at all. Only its lemma tells about the owner.
	struct CPossessive {
		std::u16string Lemma;
		std::u16string Owner; // a condition
		std::u16string Sense; // a semanteme of the owner, where nothing else tells of him
	};
	std::vector<CPossessive> Possessives;
	// "My" and "our": for one owner and for several, if the language has two words.
	struct CPossessiveOfParticipant {
		std::u16string Meaning;
		std::u16string One;
		std::u16string Several;
	};
	std::vector<CPossessiveOfParticipant> PossessivesOfParticipants;
	std::u16string ReflexivePossessive = {}; // for what belongs to the subject; a language may lack such a word
};

// Comes behind all slots.
void DescribeReference(CLanguage& language, const CReference& reference);
