/*
 * Checks the registry that finds the dictionary of a language and shares it among its users. The
 * store maps a language to a path and to the loaded dictionary; smart pointers count the holders,
 * and the last one to let go removes the dictionary. The threaded tests cover the gap between the
 * count reaching zero and the removal, when somebody else may ask for the same language.
 */
#include "ContainerFile.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary_writer/Dictionary.h"
#include "support/Languages.h"

#include <thread>

namespace {

TEST(Languages, HaveNamesAndStandardPaths)
{
	EXPECT_EQ(GetLanguageName(English), u"English");
	EXPECT_EQ(GetJapaneseLcid(), 1041);
	EXPECT_EQ(GetAvailableDictionaryLanguages(), (CArray<std::uint16_t>{1033, 1049, 1031, 1036, 1041}));
	EXPECT_TRUE(GetStandardDictionaryPath(Russian).ends_with(u"/Russian.lxq64"));

	EXPECT_EQ(FailureOf([] { GetLanguageName(Polish); }), "ERR_SEMBRA_LANGUAGE_IS_NOT_SUPPORTED");
	EXPECT_EQ(FailureOf([] { GetStandardDictionaryPath(Polish); }), "ERR_SEMBRA_LANGUAGE_IS_NOT_SUPPORTED");
	EXPECT_EQ(FailureOf([] { GetSemanticDictionary(Chinese); }), "ERR_SEMBRA_DICTIONARY_DOES_NOT_EXIST");

	ISenseStore& store = ISenseStore::Instance();
	// A path that was set replaces the standard one and is returned as it stands, even for a
	// language without a standard path.
	store.SetDictionaryPath(Chinese, u"/elsewhere/zh");
	EXPECT_EQ(GetStandardDictionaryPath(Chinese), u"/elsewhere/zh");
	// The store is shared by the whole process, so the setting has to be taken back for later
	// tests.
	store.SetDictionaryPath(Chinese, u"");
}

class CSharedDictionary : public testing::Test {
protected:
	CSharedDictionary()
	{
		for (const CContainerFile& file : files) {
			DictionaryWriter::CDictionary dictionary(Russian);
			// The lemmas are the numbers 0 to 99, so each text has exactly one lexeme.
			for (int i = 0; i < 100; ++i)
				dictionary.Lexemes.Add({.Lemma = std::u16string(UnicodeStr(i))});
			dictionary.Write(file.Path());
		}
		store.SetDictionaryPath(Russian, files[0].Path());
	}
	~CSharedDictionary() override { store.SetDictionaryPath(Russian, u""); }

	ISenseStore& store = ISenseStore::Instance();
	CContainerFile files[2]; // alike
};

TEST_F(CSharedDictionary, IsLoadedWhileAnybodyHoldsIt)
{
	CSemanticDictionaryPtr first = GetSemanticDictionary(Russian);
	CSemanticDictionaryPtr second = GetSemanticDictionary(Russian);
	EXPECT_EQ(&first.Get(), &second.Get());
	EXPECT_EQ(first->Registration.ReferenceCount, 2);
	first.Release();
	EXPECT_THROW(first.Get(), CInternalException);
	EXPECT_EQ(store.FindDictionary(Russian), &second.Get());
	// Assigning an empty pointer gives up the last reference, which unloads the dictionary at
	// once.
	second = {};
	EXPECT_EQ(store.FindDictionary(Russian), nullptr);
}

TEST_F(CSharedDictionary, IsLoadedAnewWhileAnotherThreadDeletesIt)
{
	CSemanticDictionaryPtr old = GetSemanticDictionary(Russian);
	const CSemanticDictionary* const oldAddress = &old.Get();
	// With the lock held here, the other thread can bring the count to zero but can't finish the
	// removal.
	std::unique_lock lock(store.GetLock());
	std::thread releasing([&] { old.Release(); });
	// The other thread waits for the lock with the dictionary in its hands.
	while (oldAddress->Registration.ReferenceCount != 0)
		std::this_thread::yield();
	// The store still knows the old dictionary, whose count is zero. It must not be handed out
	// again; a new one is loaded in its place.
	const CSemanticDictionaryPtr anew = GetSemanticDictionary(Russian);
	lock.unlock();
	releasing.join();
	// The delayed removal must take out the old dictionary and leave the entry of the new one
	// alone.
	EXPECT_EQ(store.FindDictionary(Russian), &anew.Get());
}

TEST_F(CSharedDictionary, ServesManyThreadsWhileItComesAndGoes)
{
	std::atomic<int> misses = 0;
	const auto use = [&] {
		// Both pointers go at the end of each round, so the dictionary may be unloaded and loaded
		// again between rounds.
		for (int round = 0; round < 200; ++round) {
			const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(Russian);
			const CSemanticDictionaryPtr copy = dictionary;
			CArray<const CLexeme*> found;
			for (int i = 0; i < 100; ++i) {
				copy->FindLexemesByText(UnicodeStr(i), found);
				// The array is reused, so a size of 1 also shows that old results are replaced.
				// The lexeme must belong to the dictionary held here, not to another copy.
				if (found.size() != 1 || &CSemanticDictionary::Of(found[0]) != &dictionary.Get())
					++misses;
			}
		}
	};
	std::vector<std::thread> threads;
	for (int i = 0; i < 6; ++i)
		threads.emplace_back(use);
	// The path changes while the threads load; since the two files are alike, the answers must not
	// depend on which one is used.
	for (int round = 0; round < 1000; ++round)
		store.SetDictionaryPath(Russian, files[round % 2].Path());
	for (std::thread& thread : threads)
		thread.join();
	EXPECT_EQ(misses, 0);
	EXPECT_EQ(store.FindDictionary(Russian), nullptr);
}

} // namespace
