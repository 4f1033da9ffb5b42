#include "languages/Syntax.h"

using namespace DictionaryWriter;

// "Did it himself", «живёт один»: what is said of the subject again.
CParadigmLevel DescribeInPerson(CLanguage& language)
{
	language.SurfaceSlots.Add(
		{.Name = u"InPerson", .SemanticSlots = {u"Manner"}, .FillerCondition = u"OfSubject, NoPreposition, OfNoGroup"});
	return language.SyntParadigms.AddOptional({{u"InPerson"}});
}
