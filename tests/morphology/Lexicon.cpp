/*
 * Writes lexicon texts into a data folder and loads them, to check the errors for faulty lines and
 * which lexicon is taken when there are several or none. The faulty texts are put behind a shared
 * beginning of four correct lines, so the line numbers expected depend on its length.
 */
#include "support/Morphology.h"

// Lexicons that a test writes itself, found through the data folder.

namespace {

constexpr std::string_view head = "language 0x0409\n"
								  "letters abcdefghijklmnopqrstuvwxyz\n"
								  "category PartOfSpeech Noun Verb Particle*\n"
								  "category Number Singular Plural\n";

} // namespace

TEST(Lexicon, SaysWhatIsWrongInALine)
{
	const struct {
		std::string_view Text;
		int Line;
		std::string_view Reason;
	} cases[] = {
		{"", 4, "the file has no words"},
		{"  indented", 5, "an indented line continues nothing"},
		{"category Number Dual", 5, "a second category of this name"},
		{"category Case Plural", 5, "a second Plural"},
		{"nonsense here", 5, "\"nonsense\" begins nothing that a lexicon has"},
		{"paradigm dog Noun\n", 5, "the paradigm \"dog\" has no forms"},
		{"paradigm dog Noun\n\tSingular -\n\tDual -s", 7, "there is no grammar value \"Dual\""},
		{"paradigm dog Noun\n\tSingular - -s", 6, "the row does not have an ending for each column"},
		{"words\n\tdog", 6, "a word needs a paradigm"},
		{"words\n\tdog dog", 6, "there is no paradigm \"dog\" above"},
		{"paradigm man Noun\n\tSingular -\n\tPlural <<en\nwords\n\tx man", 9,
	     "the stem is too short for this paradigm"},
		{"paradigm dog Noun\n\tSingular -og\nwords\n\tcat dog", 8,
	     "\"cat\" does not end in \"og\", as the paradigm \"dog\" asks"},
		{"paradigm dog Noun\n\tSingular -\nwords\n\tcat dog -1", 8, "a frequency is above 0"},
	};
	for (const auto& test : cases) {
		const CDataFolder folder(u"English", std::string(head).append(test.Text));
		try {
			folder.Load(0x0409);
			// Records the failure and goes on with the next case.
			ADD_FAILURE() << test.Text << " was accepted";
		} catch (const CCheckException& exception) {
			EXPECT_EQ(exception.Error(), ERR_BAD_LEXICON);
			EXPECT_EQ(Utf8Str(exception.Parameter(2)), test.Reason) << test.Text;
			EXPECT_EQ(Utf8Str(exception.Parameter(1)), std::to_string(test.Line)) << test.Text;
		}
	}
}

TEST(Lexicon, OfTheDataFolderComesBeforeThatOfTheModule)
{
	const CDataFolder folder(
		u"English", std::string(head).append("paradigm dog Noun\n\tSingular -\n\tPlural -s\nwords\n\tglorp dog\n"));
	const CPtr<const ILanguage> language = folder.Load(0x0409);
	EXPECT_EQ(language, folder.Load(0x0409)) << "a file is loaded once";
	EXPECT_EQ(language->CheckWord(u"glorps", 0), TWordStatus::Correct);
	// "book" is unknown here because the file of the folder replaces the other lexicon and is not
	// merged with it; en keeps its own words.
	EXPECT_EQ(language->CheckWord(u"book", 0), TWordStatus::Unknown);
	EXPECT_EQ(en->CheckWord(u"book", 0), TWordStatus::Correct);
}

TEST(Lexicon, MayBeMissing)
{
	try {
		LoadLanguage(0x0407);
		FAIL() << "there is no German lexicon";
	} catch (const CCheckException& exception) {
		EXPECT_EQ(exception.Error(), ERR_LEXICON_NOT_FOUND);
	}
}
