#pragma once

#include "dictionary_writer/RuleActions.h"
#include "languages/Language.h"
#include "languages/NodeConditions.h"
#include "languages/Prepositions.h"

// Rules that finish the tree of meanings. Articles, auxiliaries and prepositions have left it by then, but each has
// given its head a form. The rules put what that form says in the terms of all languages: as a semanteme or a role.

using namespace DictionaryWriter::Rules;

// It is tried on every word of a sentence, also on those that are only understood.
void AddAnalysisRule(CLanguage& language, std::u16string name, const CRule& rule);
// Where a word is used so, it means this.
void AddSense(CLanguage& language, std::u16string name, const CCondition& use, std::u16string_view meaning);

// To a deed: who is named beside another one does this, too.
CAction NameAgain(CVariable who = "who");

// The tense of a predicate: by its auxiliary if it has one, and otherwise as the language says.
void AddTenseRule(CLanguage& language, const CRule& withoutAuxiliary);

// "The letter was written by the teacher" says what "the teacher wrote the letter" does, but tells it of the letter.
void AddViewRule(CLanguage& language);
// Behind the tense: "… reads the book", in a sentence that fell into pieces. A preposition still tells the part that
// its noun plays, even one that says little without the word that asks for it: «… на орехи». The first that fits
// counts.
struct CPieceWithPreposition {
	std::u16string_view Form;
	std::u16string_view Role;
	CCondition Noun = {};
};
void AddMeaningOfPieces(CLanguage& language, const std::vector<CPreposition>& prepositions,
                        const std::vector<CPieceWithPreposition>& others);

// Whether one or several are meant. The form may tell it, or something else may tell a plural: in «две книги» the noun
// has the form that the numeral wants.
void AddNumberRule(CLanguage& language, const CCondition& isPluralAnyway);
// Behind the number: "the cat and the dog that sleep" are two, though the clause belongs to the second of them.
void AddNumberOfRelativePronouns(CLanguage& language);
// Behind the number: a possessive pronoun takes that of its owners. Where these speak or listen it refers to no other
// word: «я вижу свою собаку» is "my dog".
void AddOwnerRules(CLanguage& language);
// "She sleeps" tells it where no sentence has said who she is, or only that she is a doctor. A thing may have a pronoun
// with a gender, too.
void AddSexRule(CLanguage& language, const CCondition& isThing, const CCondition& isOfEitherSex);
// What a clause is said for, and the degree of a quality.
void AddIntentionRule(CLanguage& language);
void AddDegreeRule(CLanguage& language);
// "Not" makes what it denies negative.
void AddNegationRule(CLanguage& language);

// For a preposition that says something else than it usually does, with some nouns below some heads.
CRule GiveRole(const CCondition& head, const CCondition& noun, std::u16string_view usualRole, std::u16string_view role);
// "How many books", «сколько времени».
CAction AskHowMany();
