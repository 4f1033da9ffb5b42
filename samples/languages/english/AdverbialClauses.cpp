#include "languages/AdverbialClauses.h"

#include "languages/english/English.h"

std::vector<CAdverbialConjunction> English::GetAdverbialConjunctions()
{
	return {{u"Condition", u"if"},        {u"Reason", u"because"},    {u"Reason", u"since"},
	        {u"Concession", u"although"}, {u"Concession", u"though"}, {u"Simultaneity", u"while"}};
}
