#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// Words that mean something else together than each of them does.
void Russian::AddMeaningOfIdioms(CLanguage& russian)
{
	AddAnalysisRule(russian, u"At the cinema", // «в кино»
	                Production({CheckSemanticClass(u"кино/Movie"), CheckOr({CheckSlot(u"Aim"), CheckSlot(u"Inside")})},
	                           SetSemanticClass(u"Cinema")));
	AddAnalysisRule(
		russian, u"The dishes", // «посуда»
		Production(CheckSemanticClass(u"посуда/Dishware"), {Default({u"Number"}), SetSemanteme(u"Plural")}));
	// «Мы давно не виделись», «я давно здесь живу», but «он давно ушёл».
	const CCondition isStillSo = CheckOr({CheckSemanteme(u"Present"), CheckSemanteme(u"Negative")});
	AddAnalysisRule(russian, u"Long since",
	                Production({CheckGrammeme(u"Verb"), isStillSo, CheckChild("time", CheckSemanticClass(u"Long ago"))},
	                           ModifyVariable("time", {SetSemanticClass(u"For a long time"), SetSlot(u"Manner")})));
}
