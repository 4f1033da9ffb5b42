/*
 * Runs the program that builds the languages on a copy of the vocabulary with faulty lines added,
 * and checks the messages it prints. writeLanguagesWith prepares the folder, starts the program
 * and returns its whole output as one string. The tests search that string for parts of messages,
 * so their order does not matter.
 */
#include "base/Path.h"
#include "support/TemporaryFolder.h"

#include <fstream>

namespace {

// Writes the dictionaries, with some more lines in the vocabulary, and answers what the program says.
std::string writeLanguagesWith(const std::string& lines)
{
	const CTemporaryFolder folder;
	for (const char* const data : {"vocabulary", "counted"})
		std::filesystem::copy(std::filesystem::path(LANGUAGES) / data, folder.Path / data);
	// The unnamed stream is closed at the end of this statement, so the lines are in the file
	// before the program starts.
	std::ofstream(folder.Path / "vocabulary/more.txt") << lines;
	const std::string program = Utf8Str(MergePath(GetBinariesDir(), u"sembra_languages"));
	const std::string command = program + " " + folder.Path.string() + " " + folder.Path.string();
	// The pipe carries standard output alone, so the error stream is joined to it to catch
	// messages from both.
	FILE* const pipe = popen((command + " 2>&1").c_str(), "r");
	std::string answer;
	// The character stays an int until it is compared, because EOF must differ from every byte.
	for (int c = fgetc(pipe); c != EOF; c = fgetc(pipe))
		answer += static_cast<char>(c);
	pclose(pipe);
	return answer;
}

// What is wrong in one step of the reading is told together, with the lines.
TEST(Vocabulary, IsRefusedWithAllItsFaults)
{
	using testing::HasSubstr;
	EXPECT_THAT(writeLanguagesWith("Animal\n"
	                               "\t\tzorb                   зорб\n"
	                               "\tcat                     кошка   [uncounted] more\n"
	                               "\tcat                     кошка   кот\n"
	                               "Agent: Being\n"),
	            testing::AllOf(HasSubstr("zorb                   зорб\n\tinternal error: indented too far"),
	                           HasSubstr("something stands behind the brackets"),
	                           HasSubstr("there is no column for each language"),
	                           HasSubstr("Agent: Being\n\tinternal error: no meaning has this role")));
	// The added lines name Cat once; the other class of that name comes from the copied
	// vocabulary.
	EXPECT_THAT(writeLanguagesWith("Animal\n"
	                               "\tCat = cat               кошка\n"
	                               "Zorb\n"
	                               "Action\n"
	                               "\tzorb                    зорбить\n"),
	            testing::AllOf(HasSubstr("two classes are called Cat"), HasSubstr("no such class: Zorb"),
	                           HasSubstr("the English lexicon lacks this verb")));
	EXPECT_THAT(writeLanguagesWith("Animal\n"
	                               "\tzorb                    зорб\n"
	                               "\tZorbs = cat             кошка   [furry]\n"
	                               "Action\n"
	                               "\tZorbing = read zorbwards   читать\n"),
	            testing::AllOf(HasSubstr("the lexicon lacks the Noun zorb"), HasSubstr("no word is furry"),
	                           HasSubstr("the grammar has no complement zorbwards")));
}

// A translation would leave such a word as it is.
TEST(Vocabulary, NeedsARuleForWhatOnlyOneLanguageSays)
{
	// The dash stands in the Russian column, so English alone has a word for this class.
	EXPECT_THAT(writeLanguagesWith("Animal\n"
	                               "\tSaidByFew = cat~        -\n"),
	            testing::HasSubstr("only one language has a word for these, and no rule knows them: SaidByFew"));
}

} // namespace
