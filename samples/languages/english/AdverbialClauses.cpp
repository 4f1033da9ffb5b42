#include "languages/AdverbialClauses.h"

#include "languages/english/English.h"

std::vector<CAdverbialConjunction> English::GetAdverbialConjunctions()
{
	return {{u"Condition", u"if"}, {u"Reason", u"because"}};
}
