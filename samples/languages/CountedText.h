#pragma once

#include "languages/Language.h"

// What was counted in real text by tools/count: which kinds of words follow each other, and how often a word is what it
// may be. Where a word may be several things, this decides before any tree is tried.
//
//     Begin the/Article: Noun.Common 812 Adjective 304   behind a "the" that begins a sentence
//     Comma: and/Conjunction 97                          behind a comma, where what stands before it says little
//     saw/Noun.CommonNoun: 2 Verb 610                    of 612 words that may be this noun, 610 are verbs
//
// A kind of words is a part of speech with its case, if it has one; # marks auxiliary verbs, ^ names. A word is named
// by its lemma and its grammemes. One that the language lacks is any of its kind, and unknown grammemes are passed
// over: so a grammar may change before its text is counted anew.
void AddCountedText(CLanguage& language, std::u16string_view path);
