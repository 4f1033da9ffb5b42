#pragma once

class CConstituentHypothesis;

// Conjuncts that say the same but for one child each become one word with a coordination below it, if at most one of
// them stood in the text: a verb that was only understood before "letters" leaves "reads books and letters".
//
// Answers a copy in which one chain was changed so, or null. Also tells whether there was one that looked fit for it.
CConstituentHypothesis* DescendOneChain(const CConstituentHypothesis& hypothesis, bool& isChainFound);
