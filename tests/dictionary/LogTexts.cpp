/*
 * Checks the log texts of object links and version lists: a semicolon follows each field, empty
 * ones included, and the entries of a list run on with nothing more between them.
 */
#include "dictionary/file/DictionaryObjectLink.h"
#include "dictionary/file/DictionaryVersionList.h"

TEST(LogTexts, NameDictionariesAndTheirObjects)
{
	EXPECT_EQ((CDictionaryObjectLink{0, 1234567, 36}.ToString()), u"0;1234567;36;");
	EXPECT_EQ((CDictionaryObjectLink{65535, NoObjectId, -1}.ToString()), u"65535;-1;-1;");

	CDictionaryVersionList versions;
	EXPECT_EQ(versions.ToString(), u"");
	versions.Add({1, u"en%1.dic", u"id", u"user.dic", u"3", u"2"});
	versions.Add({2, u"ru.dic", u"id", u"", u"", u"7"});
	EXPECT_EQ(versions.ToString(), u"1;en%1.dic;id;user.dic;3;2;2;ru.dic;id;;;7;");
}
