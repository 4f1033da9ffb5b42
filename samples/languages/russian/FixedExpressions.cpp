#include "languages/russian/Russian.h"

void Russian::DescribeFixedExpressions(CLanguage& russian)
{
	russian.Collocations.AddSource({.Name = u"By hand"});
	russian.Collocations.Add(russian.LexicalClass(u"принимать/Taking"),
	                         {.Name = u"принимать участие",
	                          .Root = {.Children = {{.Classes = {&russian.LexicalClass(u"участие/Participation")},
	                                                 .SurfaceSlots = {u"Object"}}}},
	                          .Source = u"By hand"});
}
