/*
 * Checks a dictionary that loads word pairs from a text file named after the two languages. The
 * folder is set first, then Initialize reads the list for one direction.
 */
#include "modules/unknown_words/LexicalTranslationDictionary.h"

#include "base/ObjectRegistry.h"
#include "support/Languages.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

TEST(LexicalTranslationDictionary, ReadsAListOfWords)
{
	const CTemporaryFolder folder;
	// Replaces the whole file, and closes it before Initialize reads it.
	const auto write = [&](const char* text) { std::ofstream(folder.Path / "English-Russian.words") << text; };
	const auto dictionary =
		CreateObject<UnknownWordTranslator::ILexicalTranslationDictionary>(u"Sembra.LexicalTranslationDictionary");
	dictionary->SetDataFolder(UnicodeStr(folder.Path.string()));

	// A tab parts word and translation, so phrases may hold spaces; blank lines are skipped.
	write("glorp\tглорпик\n\nice cream\tмороженое\n");
	dictionary->Initialize(English, Russian);
	EXPECT_EQ(dictionary->Translate(u"glorp"), u"глорпик");
	EXPECT_EQ(dictionary->Translate(u"ice cream"), u"мороженое");
	// Case matters, and an unknown word gives an empty text.
	EXPECT_EQ(dictionary->Translate(u"Glorp"), u"");
	write("glorp\n");
	EXPECT_THROW(dictionary->Initialize(English, Russian), CCheckException);
	dictionary->Initialize(Russian, English); // there is no list
	EXPECT_EQ(dictionary->Translate(u"glorp"), u"");
}

} // namespace
