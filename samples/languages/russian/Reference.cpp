#include "languages/Reference.h"

#include "languages/russian/Russian.h"

// The gender of a noun decides, whatever it means: «книга» is «она».
void Russian::DescribeReference(CLanguage& russian)
{
	::DescribeReference(russian, {.Agreement = {{{u"Gender"}, u"Singular, Ungoverned", u"Singular"},
	                                            {{},
	                                             u"Plural | Governed | (#Coordinated, #NoPreviousConjunct)",
	                                             u"Plural"}, // «две книги» are «они»
	                                            {{}, u"Uninflected"}},
	                              .Possessives = {{u"его", u"(Singular, Masculine | Neuter) | Uninflected", u"Male"},
	                                              {u"её", u"(Singular, Feminine) | Uninflected", u"Female"},
	                                              {u"их", u"Plural | Governed", u"Plural"}},
	                              .ReflexivePossessive = u"свой"});
}
