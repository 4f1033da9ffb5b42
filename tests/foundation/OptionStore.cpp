#include "foundation/OptionStore.h"

#include "base/Path.h"

namespace {

CEngineDebugInfoIni Parse(std::initializer_list<std::u16string_view> lines)
{
	CEngineDebugInfoIni options;
	options.ParseLines(CArray<CUnicodeString>(lines.begin(), lines.end()));
	return options;
}

} // namespace

TEST(OptionStore, FindsValuesWhateverTheirCaseAndSpacing)
{
	const CEngineDebugInfoIni options = Parse({
		u"early = 1",
		u"; a comment",
		u"// another",
		u"",
		u"  [ Analysis ]  ",
		u"  Key = Value  ",
		u"Mode=",
		u"formula = a = b ; c",
		u"[Other]",
		u"key = 5",
		u"[ANALYSIS]",
		u"KEY\t= Newer",
		u"= no key",
		u"[]",
		u"late = 2",
	});

	const std::array<std::u16string_view, 3> cases[] = {
		{u"", u"Early", u"1"},           {u"analysis", u" kEy ", u"Newer"}, {u"Analysis", u"formula", u"a = b ; c"},
		{u"Analysis", u"", u"no key"},   {u"Analysis", u"Mode", u""},       {u"Analysis", u"Absent", u"default"},
		{u"Absent", u"Key", u"default"}, {u"Other", u"key", u"5"},          {u" ", u"late", u"2"},
	};
	for (const auto& [section, key, value] : cases)
		EXPECT_EQ(options.GetValue(section, key, u"default"), value) << Utf8Str(section) << "/" << Utf8Str(key);
	EXPECT_TRUE(options.HasValue(u"Analysis", u"MODE"));
	EXPECT_FALSE(options.HasValue(u"Analysis", u"Absent"));

	CArray<std::pair<CUnicodeString, CUnicodeString>> pairs = {{u"old", u"content"}};
	options.GetSectionPairs(u"analysis", pairs);
	ASSERT_EQ(pairs.size(), 4);
	EXPECT_EQ(pairs[0].first, u"KEY\t") << "the newest line gives the written form";
	EXPECT_EQ(pairs[3].second, u"no key");
}

TEST(OptionStore, ReadsNumbersOrKeepsDefaults)
{
	const CEngineDebugInfoIni options = Parse({u"[S]", u"number=-12", u"word=12x", u"empty=", u"on=1", u"two=2",
	                                           u"real=2.5", u"quality=-0,5", u"list=1, 2 \"3\"", u"broken=1 x 2"});

	EXPECT_EQ(options.GetNumber(u"S", u"number", 7), -12);
	EXPECT_EQ(options.GetNumber(u"S", u"word", 7), 7);
	EXPECT_EQ(options.GetNumber(u"S", u"empty", 7), 7);
	EXPECT_EQ(options.GetNumber(u"T", u"number", 7), 7);
	EXPECT_EQ(options.GetNumber(u"S", u"real", 0.0), 2.5);
	EXPECT_EQ(options.GetNumber(u"S", u"quality", QualityUnit), CQuality(-512));
	EXPECT_TRUE(options.IsOn(u"S", u"on"));
	EXPECT_FALSE(options.IsOn(u"S", u"two"));
	EXPECT_EQ(options.GetNumberList(u"S", u"list"), (CArray<std::int32_t>{1, 2, 3}));
	EXPECT_TRUE(options.GetNumberList(u"S", u"broken").empty());
}

TEST(OptionStore, RefusesLinesThatSayNothing)
{
	for (const std::u16string_view line : {u"word", u"[Section] ; comment", u"/ half a comment"}) {
		CEngineDebugInfoIni options;
		try {
			options.ParseLines({CUnicodeString(u"[S]"), CUnicodeString(u"a=1"), CUnicodeString(line)});
			FAIL() << Utf8Str(line);
		} catch (const CCheckException& error) {
			EXPECT_EQ(error.Error(), ERR_BAD_INI_FILE);
			EXPECT_EQ(error.Parameter(1), u"2");
		}
		EXPECT_TRUE(options.IsOn(u"S", u"a"));
	}
	CEngineDebugInfoIni options;
	EXPECT_THROW(options.SetValue(u"S\n", u"a", u"1"), CInternalException);
	EXPECT_THROW(options.SetValue(u"S", u"a", u"1\r"), CInternalException);
	EXPECT_FALSE(options.HasValue(u"S", u"a"));
}

TEST(OptionStore, LoadReplacesEverything)
{
	const CUnicodeString fileName = TempFile::New(u"options", u"ini");
	{
		constexpr std::string_view text = "[S]\r\nkey = caf\xC3\xA9\r\n";
		CFile file(fileName, TFileMode::Create);
		file.Write(text.data(), static_cast<int>(text.size()));
		file.Close();
	}
	CEngineDebugInfoIni options = Parse({u"[Old]", u"a=1"});
	options.Load(fileName);
	EXPECT_EQ(options.GetValue(u"S", u"key"), u"caf\u00E9");
	EXPECT_FALSE(options.HasValue(u"Old", u"a"));

	options.Load({});
	EXPECT_FALSE(options.HasValue(u"S", u"key"));
	TempFile::Delete(fileName);
	EXPECT_THROW(options.Load(fileName), CFileException);
}

TEST(OptionStore, SplitsLists)
{
	const std::pair<std::u16string_view, CArray<CUnicodeString>> cases[] = {
		{u"a, b,, c \"d e\" \u201Cf,g\u201D", {u"a", u"b", u"c", u"d e", u"f,g"}},
		{u"  ,x\"y \"\" \"open, end", {u"x\"y", u"open, end"}},
		{u" \t", {}},
	};
	for (const auto& [text, expected] : cases) {
		CArray<CUnicodeString> items;
		SplitOptionList(text, items);
		EXPECT_EQ(items, expected) << Utf8Str(text);
	}
}
