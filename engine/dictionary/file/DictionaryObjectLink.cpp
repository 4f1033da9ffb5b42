/*
 * Writes a link as three fields, each closed by a semicolon.
 */
#include "dictionary/file/DictionaryObjectLink.h"

CUnicodeString CDictionaryObjectLink::ToString() const
{
	return Format(u"%0;%1;%2;", {UnicodeStr(Language), UnicodeStr(ObjectId), UnicodeStr(ObjectType)});
}
