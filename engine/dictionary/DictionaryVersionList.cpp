/*
 * Writes dictionary versions as one text, six fields each with a semicolon after every field; an
 * empty list gives empty text.
 */
#include "dictionary/DictionaryVersionList.h"

CUnicodeString CDictionaryVersionList::ToString() const
{
	CUnicodeString text;
	for (const CDictionaryVersion& version : versions) {
		text += Format(u"%0;%1;%2;%3;%4;%5;",
		               {UnicodeStr(version.Language), version.FileName, version.Identity,
		                version.UserDictionaryFileName, version.UserDictionaryVersion, version.Version});
	}
	return text;
}
