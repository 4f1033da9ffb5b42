#pragma once

#include "dictionary_writer/RuleActions.h"
#include "languages/Language.h"
#include "languages/NodeConditions.h"
#include "languages/Prepositions.h"

// Rules that choose the forms of a translation. They give back to the grammar what the rules of the analysis have taken
// from it: number, tense, the type of a clause. Where several forms would be right they pick the plainest. A rule can
// only narrow what a word may be; what stays open follows from agreement and from the slots that the words fill.

using namespace DictionaryWriter::Rules;

// It is tried on every word of a translation, on a head before its dependents. Each rule sees what those before it
// left. Of what stands beside a word only the role is known yet; a rule that asks for its meaning is one for the head.
void AddWordingRule(CLanguage& language, std::u16string name, const CRule& rule);
// It is tried when all words are in their places. Then a head knows what its dependents are.
void AddLateWordingRule(CLanguage& language, std::u16string name, const CRule& rule);

// Of a head, in a late rule: its subject is such a word.
CCondition HasSubject(const CCondition& filler);

// Nouns, pronouns and numerals stand in one of these cases. Otherwise a word that nobody knows would have none, and
// agree with anything.
void AddCaseWording(CLanguage& language, std::vector<std::u16string> cases);
// What tells of time in several ways has one slot, so the form of each way must be chosen: {u"Ago", u"Ago"}.
void AddTimeWording(CLanguage& language, std::initializer_list<std::pair<std::u16string_view, CAction>> forms);
// Of a process: nobody is said to do it.
CCondition IsOnlyDone();
// It asks for something, or a word beside it does: "who", "which book".
CCondition IsAskedFor();
// Of a process: who does it is named there, and not only understood from elsewhere.
CCondition HasOwnAgent();
// Of what is wanted or asked for, or what something is done for: it has no tense of its own.
CCondition IsInfinitive();
// "Without looking", "before going to sleep": who does this does something else besides, and the language has a form
// for it that tells neither of time nor of him.
CCondition IsDeedBesides();
// Of a question: it is part of another clause.
CCondition IsIndirectQuestion();
// Of a clause: something in it is asked for, be it the object of an infinitive.
CCondition AsksForSomething();

// Singular and plural, as far as the word shows them itself. What nobody knows is one thing if nothing tells otherwise.
void AddNumberWording(CLanguage& language, const CCondition& isShown = {});
// "She", if nobody was named: then the pronoun has no noun to agree with.
void AddSexWording(CLanguage& language);
// The active voice, unless nobody is said to do it, or it is told of whom it is done to and the language can say so.
void AddVoiceWording(CLanguage& language, const CCondition& canBeUndergone = {});
// What is denied has its "not", unless the word says so itself, and nothing else has one.
void AddNegationWording(CLanguage& language, const CCondition& deniesItself = CheckNot({}));
// "Asks who sleeps", "asks whether the dog sleeps".
struct CIndirectQuestion {
	std::u16string_view Type;    // of the clause
	std::u16string_view Whether; // what it has if it asks for nothing in it
};
// What stands alone because nobody could read its sentence as a whole. Before the wording of clauses.
void AddWordingOfPieces(CLanguage& language, std::u16string_view objectCase);
// Behind the rules that choose among several: what plays a part without a predicate has the usual preposition of that.
void AddPrepositionsOfPieces(CLanguage& language, const std::vector<CPreposition>& prepositions);
// Statements, commands, and what shows that it is a question.
void AddClauseWording(CLanguage& language, const CCondition& isQuestion, const CIndirectQuestion& indirectQuestion);
// "Whose book" stays one: the owner isn't named again. Then the phrase can open its clause.
void AddRelativeWording(CLanguage& language);
// By the form of the word if it has that and the language uses it there, else by a word beside it.
void AddDegreeWording(CLanguage& language, const CCondition& usesForm);
