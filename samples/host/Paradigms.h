#pragma once

#include <string>

class CSemanticClass;

// What the dictionary calls one of its objects.
std::string NameOf(const void* object);

// Prints what may stand around a word with this meaning: by paradigm and form, each slot with its role and what it asks
// of its filler.
void PrintParadigms(const CSemanticClass& meaning);
