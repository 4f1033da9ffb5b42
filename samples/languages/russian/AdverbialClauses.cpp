#include "languages/AdverbialClauses.h"

#include "languages/russian/Russian.h"

std::vector<CAdverbialConjunction> Russian::GetAdverbialConjunctions()
{
	return {{u"Condition", u"если"}, {u"Reason", u"потому что"}};
}
