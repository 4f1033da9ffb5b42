#include "languages/AdverbialClauses.h"

#include "languages/russian/Russian.h"

std::vector<CAdverbialConjunction> Russian::GetAdverbialConjunctions()
{
	return {{u"Condition", u"если"},   {u"Reason", u"потому что"}, {u"Reason", u"так как"},
	        {u"Reason", u"поскольку"}, {u"Concession", u"хотя"},   {u"Simultaneity", u"пока"}};
}
