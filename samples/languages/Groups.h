#pragma once

#include "languages/NodeConditions.h"
#include "languages/Syntax.h"

// "One of my friends", «многие из нас». What stands for some of a group is somebody or something, while the same word
// before a noun only tells how many there are. So it has one more meaning, one of these.
const std::vector<std::u16string>& GetPartsOfGroups();
// Of a word with a group beside it: "many of us", not "one of us".
CCondition AreSeveralOfGroup();
void AddMeaningOfGroups(CLanguage& language);
void AddWordingOfGroups(CLanguage& language);
