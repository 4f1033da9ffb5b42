#pragma once

#include "languages/Syntax.h"

// "If the dog sleeps, the boy reads", "because it is dark": a clause that tells when or why another one holds. Each
// kind has one name in all languages: for the meaning of its conjunctions, the role of the clause and the slot that it
// fills.
const std::vector<std::u16string>& GetAdverbialClauses();
std::u16string FormOfAdverbialClause(const std::u16string& kind); // which its conjunction gives it
// Those that may have no subject of their own: "before going to sleep", "without looking".
const std::vector<std::u16string>& GetDeedsBesides();

// The conjunctions of a language: for a kind of clause, the usual one first.
struct CAdverbialConjunction {
	std::u16string Kind;
	std::u16string Word;                     // none if the form of the verb tells it: «глядя»
	std::u16string Condition = u"Predicate"; // on the clause
	bool IsPreposition = false;              // elsewhere: "without"
	std::int32_t Quality = 0;
};
void AddAdverbialConjunctions(CLanguage& language, const std::vector<CAdverbialConjunction>& conjunctions);
std::vector<CMarkedForm> FormsWithAdverbialConjunction(const std::vector<CAdverbialConjunction>& conjunctions);

// The slots. Rules of order call them AdverbialClauses.
DictionaryWriter::CParadigmLevel DescribeAdverbialClauses(CLanguage& language, const CClauses& clauses);
