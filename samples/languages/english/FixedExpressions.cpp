#include "languages/english/English.h"

void English::DescribeFixedExpressions(CLanguage& english)
{
	english.Collocations.AddSource({.Name = u"By hand"});
	english.Collocations.Add(english.LexicalClass(u"take/Taking"),
	                         {.Name = u"take part",
	                          .Root = {.Children = {{.Classes = {&english.LexicalClass(u"part/Participation")},
	                                                 .SurfaceSlots = {u"Object"}}}},
	                          .Source = u"By hand"});
}
