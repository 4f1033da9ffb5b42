#pragma once

class CSemanticClass;

// Prints what may stand around a word with this meaning: by paradigm and form, each slot with its role and what it asks
// of its filler.
void PrintParadigms(const CSemanticClass& meaning);
