/*
 * Adds an analysis rule that reads «мы с братом» as two people joined by "and": «мы» becomes a
 * singular «я», and the other person moves into its slot as a conjunct.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// «Мы с братом ходили в кино»: my brother and I, and nobody besides.
void Russian::AddMeaningOfCompany(CLanguage& russian)
{
	const CCondition areWe = {CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")}), CheckSemanticClass(u"мы/Speaker"),
	                          CheckGrammeme(u"#LeftChild")};
	// Both must stand to the left, and the companion must be a being without conjuncts of its own;
	// «мы с чемоданом» remains a plain "we".
	const CCondition isOther = {CheckOr({CheckSlot(u"Company"), CheckSlot(u"Object")}), CheckGrammeme(u"With"),
	                            CheckSemanticClass(u"Being"), CheckGrammeme(u"#LeftChild"),
	                            CheckNot(CheckConjunct(NoVariable))};
	AddAnalysisRule(
		russian, u"Somebody and I",
		Production(
			{CheckChild("we", areWe), CheckChild("other", isOther)},
			{ModifyVariable("other", {SetSlotOfVariable("we"), Default({u"Definiteness"})}),
	         ModifyVariable("we", {SetSemanticClass(u"я/Speaker"), Default({u"Number"}), SetSemanteme(u"Singular"),
	                               AddConjunctionHead("other", russian.ConjunctionRules.AddType(u"Addition"))})}));
}
