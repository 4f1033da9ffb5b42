/*
 * Checks a store of translated texts: fuzzy search, export and import, naming of bases, and use
 * from several threads. Each test starts with a new, empty base, fills it through small helpers
 * and compares what a search or a unit count returns. One test sets the search against a plain
 * word-by-word count on random texts, so the expected answers don't come from the engine itself.
 * The file tests work inside a temporary folder, and they load what was exported into a second
 * base to see what it holds.
 */
#include "modules/translation_memory/TranslationMemory.h"

#include "base/ObjectRegistry.h"
#include "support/Languages.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <csignal>
#include <fstream>
#include <random>
#include <sstream>
#include <sys/resource.h>
#include <thread>

using namespace TMEngine;

namespace {

// Members are built in the order they are declared, and base is created from storage, so storage
// must stay above it.
class TranslationMemory : public testing::Test {
protected:
	const CPtr<ITMStorage> storage = CreateObject<ITMEngine>(u"TMEngine")->GetStorage();
	const CPtr<ITMBase> base = storage->CreateBase(u"Letters");
	const CTemporaryFolder folder;

	// Tests call this directly when they need a pair that add can't make, such as English with
	// German or English with English.
	static CPtr<ITMUnit> makeUnit(const ITMBase& base, std::initializer_list<CSegment> segments)
	{
		const CPtr<ITMUnit> unit = base.CreateUnit();
		for (const CSegment& segment : segments)
			unit->AddSegment(segment);
		return unit;
	}
	void add(std::u16string_view english, std::u16string_view russian)
	{
		base->AddUnits({{makeUnit(*base, {{english, English}, {russian, Russian}})}});
	}
	// "100 text=translation|" for each match.
	std::string find(std::u16string_view text, int tolerance, std::uint16_t from = English, std::uint16_t to = Russian)
	{
		// Matches are joined in the order they came back, so one string comparison checks scores,
		// texts and ranking together. No match gives an empty string.
		std::string found;
		for (const CPtr<ITMMatch>& match : base->FindMatches({text, from}, to, tolerance))
			found += std::to_string(match->GetScore()) + " " + Utf8Str(match->GetSourceText()) + "=" +
			         Utf8Str(match->GetTargetText()) + "|";
		return found;
	}
	CUnicodeString pathOf(const char* name) const { return UnicodeStr((folder.Path / name).string()); }
};

TEST_F(TranslationMemory, AnswersTheBestMatchFirst)
{
	// The translations are only numbers in the order of adding, so the expected strings show which
	// unit was found and how ties are ordered.
	add(u"The girl reads a new book.", u"1");
	add(u"The girl reads a book!", u"2");
	add(u"The girl reads a book.", u"3");
	add(u"She reads.", u"4");
	add(u"The girl reads a book.", u"5");
	add(u"--", u"6");
	add(u"猫が寝る", u"7");
	// This unit has the same English text but no Russian, so the searches for Russian below must
	// leave it out.
	base->AddUnits({{makeUnit(*base, {{u"The girl reads a book.", English}, {u"ein Buch", German}})}});

	EXPECT_EQ(find(u"The girl reads a book.", 0), "100 The girl reads a book.=3|100 The girl reads a book.=5|");
	// One added word among six leaves 5/6, which gives 83. A difference in punctuation alone costs
	// one point, yet that match needs a tolerance above 0.
	EXPECT_EQ(find(u"The girl reads a book.", 1),
	          "100 The girl reads a book.=3|100 The girl reads a book.=5|99 The girl reads a book!=2|"
	          "83 The girl reads a new book.=1|");
	EXPECT_EQ(find(u"a girl reads a book", 0), "");
	// One of five words differs, which gives 80. The missing full stop takes nothing more off, and
	// equal scores keep the order of adding.
	EXPECT_EQ(find(u"a girl reads a book", 1), "80 The girl reads a book!=2|80 The girl reads a book.=3|"
	                                           "80 The girl reads a book.=5|");
	EXPECT_EQ(find(u" She reads.\u2029", 0), "100 She reads.=4|"); // the ends of a paragraph don't count
	EXPECT_EQ(find(u"--", 0), "100 --=6|");
	// Each of these characters counts as a word: one of four differs, so the score is 75.
	EXPECT_EQ(find(u"猫は寝る", 1), "75 猫が寝る=7|");
	// "She reads." is only two changed words away, well within 5, but a match must share at least
	// one word with the query.
	EXPECT_EQ(find(u"Completely different", 5), "");
	EXPECT_EQ(find(u"", 5), "");

	// In any direction, and between texts of one language.
	EXPECT_EQ(find(u"4", 0, Russian, English), "100 4=She reads.|");
	EXPECT_EQ(find(u"The girl reads a book.", 0, English, German), "100 The girl reads a book.=ein Buch|");
	// The unit has one English segment so far, and a segment is not offered as its own
	// translation.
	EXPECT_EQ(find(u"She reads.", 0, English, English), "");
	base->AddUnits({{makeUnit(*base, {{u"She reads.", English}, {u"She is reading.", English}})}});
	EXPECT_EQ(find(u"She reads.", 0, English, English), "100 She reads.=She is reading.|");
}

// The plain way to count the words that differ.
int countDifferences(const std::string& first, const std::string& second)
{
	// A single row of the edit distance table: after round i, row[k] is the distance between the
	// first i characters of first and the first k of second. It starts as 0, 1, 2 and so on, the
	// cost of inserting k characters. For "ab" and "b" the row goes from {0, 1} to {1, 1} to {2,
	// 1}, so the answer is 1.
	std::vector<int> row(second.size() + 1);
	std::iota(row.begin(), row.end(), 0);
	for (std::size_t i = 1; i <= first.size(); ++i) {
		int diagonal = std::exchange(row[0], static_cast<int>(i));
		for (std::size_t k = 1; k <= second.size(); ++k) {
			const int changed = diagonal + (first[i - 1] != second[k - 1]);
			// Keeps the previous round's value before the next line overwrites it; the next k
			// needs it as its diagonal.
			diagonal = row[k];
			row[k] = std::min({changed, row[k] + 1, row[k - 1] + 1});
		}
	}
	return row.back();
}

TEST_F(TranslationMemory, MissesNoTextWithinTheTolerance)
{
	// The fixed seed repeats the same texts and queries on each run, so a failure can be
	// reproduced.
	std::mt19937 random(1);
	const auto makeText = [&] {
		// One to nine words out of only six letters, so that near matches and repeated texts are
		// common.
		std::string words(1 + random() % 9, ' ');
		for (char& word : words)
			word = static_cast<char>('a' + random() % 6);
		return words;
	};
	// Turns each letter into a word, "ab" into "a b ", so a distance in characters equals a
	// distance in words.
	const auto spell = [](const std::string& words) {
		std::string text;
		for (const char word : words)
			text += std::string(1, word) + " ";
		return UnicodeStr(text);
	};
	std::vector<std::string> texts(300);
	for (std::string& text : texts) {
		text = makeText();
		// The unspaced text is the translation, so a match can be compared with the expected text
		// directly.
		add(spell(text), UnicodeStr(text));
	}
	for (int i = 0; i < 300; ++i) {
		const std::string query = makeText();
		const int tolerance = 1 + static_cast<int>(random() % 4);
		// Texts can repeat, and each copy must be found, which a plain set would hide.
		std::multiset<std::string> expected, found;
		std::ranges::copy_if(texts, std::inserter(expected, expected.end()), [&](const std::string& text) {
			// The second condition mirrors the search, which needs a common word: "a" and "b" are
			// one change apart but don't match.
			return countDifferences(query, text) <= tolerance && text.find_first_of(query) != text.npos;
		});
		int lastScore = 100;
		for (const CPtr<ITMMatch>& match : base->FindMatches({spell(query), English}, Russian, tolerance)) {
			found.insert(Utf8Str(match->GetTargetText()));
			EXPECT_LE(match->GetScore(), lastScore);
			lastScore = match->GetScore();
		}
		ASSERT_EQ(found, expected) << query << " " << tolerance;
	}
}

TEST_F(TranslationMemory, ImportsWhatWasExportedOrNothing)
{
	add(u"The girl reads.", u"Девочка читает.");
	add(u"The boy sleeps.", u"Мальчик спит.");
	const CUnicodeString path = pathOf("memory"), damagedPath = pathOf("damaged");
	base->Export(path);
	const CPtr<ITMBase> other = storage->CreateBase(u"Other");
	other->Import(path);
	other->Import(path); // adds to what is there
	EXPECT_EQ(other->GetUnitCount(), 4);
	EXPECT_EQ(other->FindMatches({u"Мальчик спит.", Russian}, English, 0).size(), 2u);

	std::stringstream stored;
	stored << std::ifstream(folder.Path / "memory", std::ios::binary).rdbuf();
	const std::string bytes = stored.str();
	const auto importDamaged = [&](const std::string& damaged) {
		// The temporary stream closes at the end of this statement, so the file is complete before
		// Import reads it.
		std::ofstream(folder.Path / "damaged", std::ios::binary) << damaged;
		other->Import(damagedPath);
	};
	// Tries every shorter beginning of the file, the empty one included; each must be refused with
	// the same error.
	for (std::size_t length = 0; length < bytes.size(); ++length) {
		try {
			importDamaged(bytes.substr(0, length));
			ADD_FAILURE() << length;
		} catch (const CCheckException& exception) {
			EXPECT_EQ(exception.Error(), ERR_BAD_ARCHIVE) << length;
		}
	}
	EXPECT_THROW(importDamaged(bytes + '\0'), CCheckException);
	EXPECT_THROW(importDamaged("a text that is no memory"), CCheckException);
	EXPECT_THROW(other->Import(pathOf("missing")), CFileException);
	// Still the four units from the two good imports: a refused file adds none of its units, even
	// those before the damage.
	EXPECT_EQ(other->GetUnitCount(), 4);

	// A changed letter can't be told from a right one, but nothing else may happen.
	for (std::size_t i = 0; i < bytes.size(); ++i) {
		std::string damaged = bytes;
		damaged[i] = static_cast<char>(damaged[i] ^ 0xFF);
		// Taken anew each round, since a damaged file that is still accepted may add units.
		const int count = other->GetUnitCount();
		try {
			importDamaged(damaged);
		} catch (const CCheckException&) {
			EXPECT_EQ(other->GetUnitCount(), count);
		}
	}
}

TEST_F(TranslationMemory, KeepsTheOldFileWhenAnExportFails)
{
	add(u"The girl reads.", u"Девочка читает.");
	const CUnicodeString path = pathOf("memory");
	base->Export(path);
	// Makes the next export larger than the 4096 bytes allowed below.
	for (int i = 0; i < 1000; ++i)
		add(u"The boy sleeps.", u"Мальчик спит.");
	rlimit old;
	getrlimit(RLIMIT_FSIZE, &old);
	// By default this signal ends the process. When it is ignored, a write past the limit fails
	// with an error that Export can report.
	const auto oldHandler = std::signal(SIGXFSZ, SIG_IGN);
	// Only the soft limit is lowered; with the hard limit unchanged, the old value can be set
	// again afterwards.
	const rlimit full = {.rlim_cur = 4096, .rlim_max = old.rlim_max};
	setrlimit(RLIMIT_FSIZE, &full);
	EXPECT_THROW(base->Export(path), CFileException);
	// The limit and the handler belong to the whole process, so both are put back before anything
	// else writes.
	setrlimit(RLIMIT_FSIZE, &old);
	std::signal(SIGXFSZ, oldHandler);

	const CPtr<ITMBase> other = storage->CreateBase(u"Other");
	other->Import(path);
	EXPECT_EQ(other->GetUnitCount(), 1);
}

TEST_F(TranslationMemory, TakesAnyTextForAName)
{
	// A name that is also a path into the temporary folder, so a file made from it would show up
	// in the last check.
	const CUnicodeString inFolder = pathOf("base");
	for (const std::u16string_view name : {std::u16string_view(inFolder), std::u16string_view(u"../../base"),
	                                       std::u16string_view(u"CON"), std::u16string_view()}) {
		EXPECT_FALSE(storage->HasBase(name));
		const CPtr<ITMBase> created = storage->CreateBase(name);
		EXPECT_TRUE(storage->HasBase(name));
		EXPECT_THROW(storage->CreateBase(name), CInternalException);
		storage->DeleteBase(name);
		EXPECT_FALSE(storage->HasBase(name));
		EXPECT_EQ(created->GetUnitCount(), 0); // whoever holds it keeps it
	}
	EXPECT_TRUE(std::filesystem::is_empty(folder.Path));
}

TEST_F(TranslationMemory, ServesSeveralThreads)
{
	std::vector<std::thread> threads;
	for (int i = 0; i < 4; ++i) {
		threads.emplace_back([this] {
			for (int k = 0; k < 200; ++k) {
				add(u"She reads.", u"Она читает.");
				// Each thread has added a unit just before, so the search must find something
				// however the threads interleave.
				EXPECT_FALSE(base->FindMatches({u"She reads.", English}, Russian, 1).empty());
			}
		});
	}
	for (std::thread& thread : threads)
		thread.join();
	EXPECT_EQ(base->GetUnitCount(), 800);
}

} // namespace
