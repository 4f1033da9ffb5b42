#include "languages/Reference.h"

#include "languages/russian/Russian.h"

// The gender of a noun decides, whatever it means: «книга» is «она».
void Russian::DescribeReference(CLanguage& russian)
{
	// «Две книги» are «они».
	russian.Conditions.Define(u"CalledThey", u"Plural | Governed | (#Coordinated, #NoPreviousConjunct)");
	::DescribeReference(russian,
	                    {.Agreement = {{{u"Gender"}, u"Singular, Ungoverned", u"Singular"},
	                                   {{}, u"CalledThey", u"Plural"},
	                                   {{}, u"Uninflected, ~AfterNumber"}, // «2005 г.» is nobody
	                                   // «Доктор пришёл. Она увидела мальчика»: a woman, too, may be one.
	                                   {{}, u"Singular, Masculine, Animate, #Synthesis", u"Singular, Feminine", true}},
	                     .ToldByMeaning = {u"Number", u"Gender", u"Preposition"},
	                     .Possessives = {{u"его", u"(Singular, Masculine | Neuter) | Uninflected", u"Male"},
	                                     {u"её", u"(Singular, Feminine) | Uninflected", u"Female"},
	                                     {u"их", u"CalledThey", u"Plural"}},
	                     .PossessivesOfParticipants = {{u"Speaker", u"мой", u"наш"}, {u"Listener", u"твой", u"ваш"}},
	                     .ReflexivePossessive = u"свой"});
}
