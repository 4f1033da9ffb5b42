#include "languages/AdverbialClauses.h"

#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

std::vector<CAdverbialConjunction> Russian::GetAdverbialConjunctions()
{
	return {{u"Condition", u"если"},
	        {u"Reason", u"потому что"},
	        {u"Reason", u"так как"},
	        {u"Reason", u"поскольку"},
	        {u"Concession", u"хотя"},
	        {u"Simultaneity", u"пока", u"Predicate, Affirmative"},
	        {u"OnEvent", u"когда"},
	        {u"BeforeEvent", u"прежде чем"},
	        {u"BeforeEvent", u"до того как"},
	        {u"BeforeEvent", u"перед тем как"},
	        {u"AfterEvent", u"после того как"},
	        {u"UponEvent", u"как только"},
	        {u"UntilEvent", u"пока", u"Predicate, Negated"}, // «пока он не придёт»
	        {u"InConsequence", u"поэтому"},
	        {u"InConsequence", u"так что"},
	        {u"ForPurpose", u"чтобы",
	         u"(Infinitive, NoAuxiliary, Dependent) | (Predicate, (Finite, Past) | (WithBe, PastAuxiliary))"}};
}

void Russian::AddMeaningOfAdverbialClauses(CLanguage& russian)
{
	AddAnalysisRule(russian, u"Until somebody comes",
	                Production({CheckSlot(u"UntilEvent"), CheckSemanteme(u"Negative")}, Default({u"Polarity"})));
	AddAnalysisRule(russian, u"What somebody else shall do then", // the past tells of no time
	                Production(CheckSlot(u"ForPurpose"), Default({u"Tense"})));
}

void Russian::AddWordingOfAdverbialClauses(CLanguage& russian)
{
	AddWordingRule(russian, u"Until somebody comes",
	               Production(CheckSlot(u"UntilEvent"), {SetSemanteme(u"Negative"), SetGrammeme(u"Negated")}));
	AddWordingRule(russian, u"What somebody else shall do then",
	               Production(CheckSlot(u"ForPurpose"), Default({u"Tense"})));
}
