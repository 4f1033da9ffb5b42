#pragma once

#include "lexical/analysis/LexicalAnalyser.h"

// Steps of the lexical analysis that weigh unknown and misspelt words against better readings.

// A compound needs no reading as one unknown word where it has another reading as a whole.
void mergeEmergencyCompositeArcs(CLexicalStructure& structure);

// Deletes unknown words that end within a reliable one.
void filterEmergencySegments(CLexicalStructure& structure);

// A misspelt word beside a correct one goes, or costs something.
void filterIncorrectlySpelledSegments(CLexicalStructure& structure);

// Joins the first chain of foreign words and acronyms that is not joined yet.
void mergeEmergencySegments(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// A word that means something in idioms only may be an unknown one outside of them.
void backupIdiomaticSegmentsWithUnknown(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// Where the first sentence does without capitals, a name that lacks its own is no unknown word. Needs the sentences.
void deleteLowerCaseEmergencyAlternatives(CLexicalStructure& structure);
