/*
 * Checks which words the model finds at the begin of a text that has no spaces between words.
 * readUnspacedWord() runs the model once at the first position and lists the segments, and the
 * tests compare that list. A word of the semantic dictionary becomes a Word, and one that only the
 * morphology knows an Emergency segment.
 */
#include "lexical/models/CJKWordModel.h"

#include "support/JapaneseDictionary.h"
#include "support/LexicalText.h"
#include "support/Morphology.h"

namespace {

// What the model finds at the begin of a text.
std::string readUnspacedWord(const CLexicalTools& tools, CEngineTextWithFormatting text)
{
	CLexicalText words(tools, std::move(text));
	CCJKWordModel(tools.Context(), true, 0).AddSegments(CLexicalText::Begin, words.Structure);
	return words.Segments();
}

TEST(CJKWordModel, FindsWordsOfEveryLength)
{
	CJapaneseDictionary description;
	const CCompiledDictionary dictionary(description);
	const CLexicalTools tools(LoadLanguage(Japanese), *dictionary);
	// Every length that makes a word gives its own segment. A space or a comma ends the search,
	// while a soft hyphen is passed over but counted, so 大学 with one inside is 0-3.
	const std::pair<std::u16string_view, std::string_view> cases[] = {
		{u"大学生が読む", "0-2 Word 大学, 0-3 Word 大学生"},
		{u"日本語", "0-1 Word 日, 0-2 Word 日本, 0-3 Word 日本語"},
		{u"読みませんでした。", "0-5 Word 読む, 0-8 Word 読む"},
		{u"でした", "0-1 Word で, 0-3 Word だ"},
		{u"歩いた", "0-3 Emergency #UnknownWord"}, // the morphology alone knows it
		{u"林檎", ""},
		{u"大学 生", "0-2 Word 大学"},
		{u"大学、生", "0-2 Word 大学"},
		{u"大\u00AD学", "0-3 Word 大学"},
		{u"cat猫", ""},
	};
	for (const auto& [text, segments] : cases)
		EXPECT_EQ(readUnspacedWord(tools, CEngineTextWithFormatting(text)), segments) << Utf8Str(text);

	CEngineTextWithFormatting marked(u"大学生");
	// The protected range is the third character, so 大学生 would run into it and only 大学 is left.
	marked.MarkedToNotTranslate.push_back({2, 3});
	EXPECT_EQ(readUnspacedWord(tools, marked), "0-2 Word 大学");
}

TEST(CJKWordModel, SettlesEachLengthByItself)
{
	const auto repeated = [](int count) { return std::u16string(count, u'哈'); };
	// The morphology knows 山羊 and the semantic dictionary doesn't; 花水 is added to both below.
	const CDataFolder folder(u"ChinesePRC",
	                         "language 0x0804\nletters 一..鿿 a..z\nscript 一..鿿\n"
	                         "category PartOfSpeech Noun\ncategory Case Common\n"
	                         "paradigm noun Noun\n\t-\n"
	                         "compounds\n\tNoun + Noun\n"
	                         "words\n\t山 noun\n\t水 noun\n\t山羊 noun\n\t花 noun\n\t花水 noun\n\tx noun\n\t" +
	                             Utf8Str(repeated(80)) + " noun\n\t" + Utf8Str(repeated(81)) + " noun\n");
	CJapaneseDictionary description(Chinese);
	description.AddWord(u"花水", u"Noun", description.Thing);
	const CCompiledDictionary dictionary(description);
	const CLexicalTools tools(folder.Load(Chinese), *dictionary);
	// A shorter word doesn't stop a longer one. 山水 is no entry and is read as Noun + Noun, which
	// adds its parts and the whole; 花水 is an entry and isn't split. Of the entries with 80 and 81
	// characters only the first is found, so 80 is the longest length tried.
	const std::pair<std::u16string, std::string_view> cases[] = {
		{u"山羊", "0-1 Word 山, 0-2 Emergency #UnknownWord"},
		{u"山水", "0-1 Word 山, 0-1 Word 山, 0-2 Emergency #UnknownWord, 1-2 Word 水"}, // a compound
		{u"花水", "0-1 Word 花, 0-2 Word 花水"},
		{u"x山", ""}, // a letter, but none of the script
		{repeated(100), "0-80 Emergency #UnknownWord"},
	};
	for (const auto& [text, segments] : cases)
		EXPECT_EQ(readUnspacedWord(tools, CEngineTextWithFormatting(text)), segments) << Utf8Str(text);
}

} // namespace
