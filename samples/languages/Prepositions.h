#pragma once

#include "languages/Syntax.h"

// What a phrase with a preposition tells of something: its place, its company, its aim. In all languages one name
// stands for the meaning of the prepositions, the role of the phrase and the slot that it fills.
struct CRelation {
	std::u16string Name;
	bool IsPlace = false;
	bool IsTime = false;
	std::vector<std::u16string_view> Fillers = {u"Entity"}; // beside anything; Roles.cpp tells it of single meanings
	std::vector<std::u16string_view> BestFillers = {};
	bool HasAdverbs = false;   // that tell it as well: "where", "here"
	bool IsInTimeSlot = false; // it has no slot of its own: its form tells it from other times
	std::u16string Slot = {};  // of the relation that it shares one with, in the same way
};
const std::vector<CRelation>& GetRelations();
std::vector<std::u16string> GetPlaces(); // their slots

// A preposition of one language. Each meaning of a word has its row; one relation may have several.
struct CPreposition {
	std::u16string Relation; // or another meaning, for which the grammar has its own place: "of", "than"
	std::u16string Form;     // what the noun behind it has: "With"
	std::u16string Word;
	std::u16string Condition = {};  // on the noun, as its case
	std::u16string LeftBehind = {}; // the slot of what may go without it: "the table that the cat sleeps on"
	bool IsBehind = false;          // its noun: "three months ago"

	std::u16string LexicalClass() const { return Word + u"/" + Relation; }
};

// The words, and the category Preposition with the forms that they give, and others that no row tells of.
void AddPrepositions(CLanguage& language, const std::vector<CPreposition>& prepositions,
                     const std::vector<std::u16string>& otherForms = {});

// For the syntax: a term for each relation, such as AsCompany, where some have other fillers beside those with their
// prepositions; and the forms of nouns.
void DefineRelations(CLanguage& language, const std::vector<CPreposition>& prepositions,
                     const std::map<std::u16string, std::u16string>& otherFillers);
std::vector<CMarkedForm> FormsWithPreposition(const std::vector<CPreposition>& prepositions, bool isBehind = false);
