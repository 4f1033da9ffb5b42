#include "dictionary/forms/Punctuator.h"
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Мне тридцать», «сыну исполнилось пять»: so many years, though nobody says so.
CForm Russian::DescribeAge(CLanguage& russian)
{
	russian.SurfaceSlots.Add({.Name = u"Age",
	                          .SemanticSlots = {u"Object"},
	                          .FillerCondition = u"Numeral, Cardinal, ~Much, NoPreposition, Nominative | InDigits"});
	return {.Grammeme = u"Befalling",
	        .Slots = {{u"Experiencer", u"~#DefaultFiller"}, {u"Age"}},
	        .Condition = u"Active, Singular, (Neuter, Past) | (Finite, ~Past, ThirdPerson), "
	                     u"~Present | ~#NotElliptic, #Analysis", // not «есть два …»
	        .Quality = -2048}; // «мне тридцать | два года» is one number
}

void Russian::AddMeaningOfAges(CLanguage& russian)
{
	AddAnalysisRule(
		russian, u"How many years somebody has",
		Production(CheckChild("number", CheckSurfaceSlot(u"Age")),
	               NewChild(SetSemanticClass(u"CalendarYear"), {SetSlot(u"Object"), SetSemanteme(u"Plural"),
	                                                            AttachChild("number", SetSlot(u"Quantity"))})));
}
