/*
 * These tests write a main dictionary and a file that belongs to it, either a user dictionary or
 * user frequencies, and read both back through the engine's own classes. The main file has to be
 * written first, because opening it, attaching a user dictionary and asking for the ids of its
 * classes all depend on it.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/statistics/UserFrequencyStatistics.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary_writer/UserDictionary.h"
#include "dictionary_writer/UserFrequencies.h"
#include "support/CompiledDictionary.h"

using namespace DictionaryWriter;

namespace {

// A main dictionary with an animal that is a cat, and what a user added: a kitten, and another word for cats.
class CUserFiles : public testing::Test {
protected:
	CDictionary mainDescription{1033};
	// Declared before cat, which takes it as its parent during initialisation.
	CClassDescription& animal = mainDescription.Classes.Add({.Name = u"Animal"});
	CClassDescription& cat =
		mainDescription.Classes.Add({.Name = u"cat", .Parent = &animal, .Type = CClassDescription::TType::Lexical});
	const CTemporaryFile mainFile, userFile;

	// Expects WriteMain to have run. The user's words become visible only once the file is
	// attached to the opened main dictionary.
	std::unique_ptr<CSemanticDictionary> Open(DictionaryWriter::CUserDictionary& user)
	{
		user.Write(userFile.Name());
		auto dictionary = std::make_unique<CSemanticDictionary>(mainFile.Name());
		dictionary->AttachUserDictionary(userFile.Name());
		return dictionary;
	}
	void WriteMain()
	{
		mainDescription.SetIdentity(u"main");
		mainDescription.Lexemes.Add({.Lemma = u"cat", .LexicalVariants = {&cat}});
		mainDescription.Write(mainFile.Name());
	}
};

TEST_F(CUserFiles, ContinueAMainDictionary)
{
	WriteMain();
	// Continues the description of the main dictionary, so its words may refer to the classes
	// animal and cat from there.
	DictionaryWriter::CUserDictionary user(mainDescription);
	user.SetVersion(u"mine");
	CClassDescription& kitten =
		user.Classes.Add({.Name = u"kitten", .Parent = &animal, .Type = CClassDescription::TType::Lexical});
	// Kitten is named first, but the variants are expected back with cat in front.
	user.Lexemes.Add({.Lemma = u"kitten", .LexicalVariants = {&kitten, &cat}});
	user.Lexemes.Add({.Lemma = u"cat", .LexicalVariants = {&cat}});
	user.Mark(animal, u"first");
	user.Mark(animal, u"second");
	const std::unique_ptr<CSemanticDictionary> dictionary = Open(user);

	// Two classes and one lexeme come from the main dictionary, one class and two lexemes from the
	// user.
	EXPECT_EQ(dictionary->Classes().Count(), 3);
	EXPECT_EQ(dictionary->Lexemes().Count(), 3);
	CArray<const CLexeme*> found;
	dictionary->FindLexemesByText(u"cat", found);
	ASSERT_EQ(found.size(), 2u);
	// For the same text the user's lexeme comes before that of the main dictionary.
	EXPECT_TRUE(found[0]->IsUserLexeme());
	EXPECT_FALSE(found[1]->IsUserLexeme());
	EXPECT_NE(dictionary->GetLexemeTarvikId(found[0]->GetNumber()),
	          dictionary->GetLexemeTarvikId(found[1]->GetNumber()));
	// The two words share their text, so their ids must differ and each must lead back to its own
	// lexeme.
	for (const CLexeme* lexeme : found) {
		std::int32_t number;
		EXPECT_TRUE(dictionary->FindLexemeByTarvikId(dictionary->GetLexemeTarvikId(lexeme->GetNumber()), number));
		EXPECT_EQ(number, lexeme->GetNumber());
	}

	dictionary->FindLexemesByText(u"kitten", found);
	ASSERT_EQ(found.size(), 1u);
	EXPECT_THAT(found[0]->GetLexicalVariants(), testing::ElementsAre(cat.Number, kitten.Number));
	const CSemanticClass* kittenClass = dictionary->GetClass(kitten.Number);
	EXPECT_TRUE(kittenClass->IsUserClass());
	EXPECT_EQ(kittenClass->GetParent(), dictionary->GetClass(animal.Number));
	EXPECT_EQ(GetDebugInfoOf(kittenClass).Name(), u"kitten");
	EXPECT_EQ(GetDebugInfoOf(kittenClass->GetParent()).Name(), u"Animal");

	CArray<const void*> marks;
	EXPECT_TRUE(dictionary->UserDictionary().FindUserObjectsByKey(animal.Number, marks));
	EXPECT_EQ(marks.size(), 2u);
	// Both marks stay under the one key, in the order in which they were made.
	EXPECT_EQ(ZeroTerminatedText(static_cast<const char16_t*>(marks[1])), u"second");
}

TEST_F(CUserFiles, CountPairsAndKeys)
{
	WriteMain();
	// Opened before anything is counted, since the pairs are stored under the ids that the
	// dictionary gives its classes.
	const CSemanticDictionary dictionary(mainFile.Name());
	CUserFrequencies counts;
	counts.AddPair(1033, dictionary.GetClassTarvikId(cat.Number), 0, 7);
	counts.AddPair(1033, dictionary.GetClassTarvikId(cat.Number), 5, 9);
	// Counted under another number than the 1033 of the main dictionary, so the question about
	// animal below is answered with 0 and not with 11.
	counts.AddPair(1049, dictionary.GetClassTarvikId(animal.Number), 0, 11);
	counts.AddKey(42, 3);
	counts.Write(userFile.Name());

	const auto statistics = LoadUserFrequencyStatistics(userFile.Name());
	EXPECT_EQ(statistics->GetUserPairFrequency(dictionary.GetClass(cat.Number), dictionary.GetLexeme(0)), 7);
	EXPECT_EQ(statistics->GetUserPairFrequency(dictionary.GetClass(cat.Number), dictionary.GetClass(cat.Number)), 0);
	EXPECT_EQ(statistics->GetUserPairFrequency(dictionary.GetClass(animal.Number), dictionary.GetLexeme(0)), 0);
	EXPECT_EQ(statistics->GetUserKeyCount(42), 3);
	// A key that was never counted gives 0 and no error.
	EXPECT_EQ(statistics->GetUserKeyCount(43), 0);
}

} // namespace
