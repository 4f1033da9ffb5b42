#pragma once

#include "dictionary_writer/RuleConditions.h"
#include "languages/Language.h"

// What rules of the analysis and of the translation ask alike of a node in the tree of meanings.

using namespace DictionaryWriter::Rules;

// Something plays this part.
CCondition HasRole(std::u16string_view role, const CCondition& filler = {});
// Of a dependent: its head is such a word. After a mere Raise, the actions of the rule would go to that head.
CCondition IsBelow(const CCondition& head);
// It means any of these.
CCondition IsAny(CLanguage::TNames meanings);
// The word may have no other grammeme of that category.
CCondition ShowsOnly(std::u16string_view grammeme);
CCondition SpeaksOrListens();
// «Девочка», «она»: who, as far as the word can tell.
CCondition IsSomebody();
// Of a dependent: it tells where something is.
CCondition TellsPlace();
// "Let's go", «давай пойдём».
CCondition IsProposed();
// Of a predicate, but for infinitives.
CCondition HasTense();
// Of a process: something is then where it tells. "Put it into the box", «поставил на стол».
CCondition IsPlacing();
// Of a process: "nobody", "nothing" or "never" beside it denies it. Russian says so twice: «никто не спит».
CCondition IsDeniedAnyway();
