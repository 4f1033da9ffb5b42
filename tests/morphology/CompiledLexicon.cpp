/*
 * Compiles a small lexicon to bytes, writes them to a temporary file and loads that as a language.
 * One test runs the same look-ups on the compiled language and on the one read from text and
 * compares the two descriptions. The other cuts the bytes short or overwrites them at chosen
 * places and accepts two outcomes: ERR_BAD_LEXICON, or look-ups that finish.
 */
#include "base/File.h"
#include "modules/morphology/Language.h"
#include "modules/morphology/LexiconReader.h"
#include "support/Morphology.h"

// What the build makes of a lexicon, and what happens when such a file is damaged.

namespace {

constexpr std::string_view text = "language 0x0409\n"
								  "letters abcdefghijklmnopqrstuvwxyz -\n"
								  "joining -\n"
								  "category PartOfSpeech Noun Verb Particle*\n"
								  "category Number Singular Plural\n"
								  "paradigm glorp productive Noun\n\tSingular -\n\tPlural -s,~<es\n"
								  "paradigm blenk productive Verb\n\tNumber -\n"
								  "paradigm digits Noun\n\tSingular -\n\tPlural -s\n"
								  "paradigm phrase Particle\n\t-\n"
								  "numbers digits digits\n"
								  "words\n\tglorp glorp 10\n\tgleep glorp 5\n\tglorp blenk 2\n\tblenk blenk\n"
								  "compounds\n\tNoun - Noun agreeing Number\n"
								  "mistakes\n\tglirp glorp\n\talot a lot\n"
								  "confusions\n\tee=ea\n";

class CCompiledFile {
public:
	explicit CCompiledFile(std::span<const std::byte> bytes)
		: path(testing::TempDir() + "lexicon" + std::to_string(getpid()) + ".words")
	{
		// The unnamed stream is closed at the end of this statement, so the file is complete
		// before Load can open it. The path differs by process only: two of these objects alive at
		// once in one process would share a file.
		std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
	}
	~CCompiledFile() { std::filesystem::remove(path); }

	CPtr<const ILanguage> Load() const { return new CLanguage(UnicodeStr(path)); }

private:
	const std::string path;
};

// Goes through all tables.
std::string describeAll(const ILanguage& language)
{
	// The words below aim at different parts of the text: an inflected word, a compound, a number,
	// an unknown word, two listed mistakes and, with "gleap" for "gleep", the confusion of ee and
	// ea.
	std::string result;
	CArray<CWordAnalysisPtr> analyses;
	CArray<CParadigmPtr> paradigms;
	CArray<CSpellingSuggestion> suggestions;
	CArray<CSpellingCorrection> corrections;
	for (const std::u16string_view word :
	     {u"glorps", u"glorp-gleeps", u"25s", u"wuggeep", u"glirps", u"gleap", u"alot"}) {
		language.AnalyseWord(word, AF_RareForms, analyses);
		result += DescribeAnalyses(language, analyses) + "\n";
		for (const CWordAnalysisPtr& analysis : analyses) {
			if (const CParadigmPtr paradigm = analysis->GetParadigm()) {
				CArray<CWordAnalysisPtr> forms;
				paradigm->GetForms(language.CreateGrammarValue(), forms);
				result += DescribeTexts(forms, WCT_Native) + "\n";
			}
		}
		language.PredictWordAnalyses(word, 0, analyses, 0);
		result += DescribeAnalyses(language, analyses) + "\n";
		language.GetSuggestions(word, suggestions);
		for (const CSpellingSuggestion& suggestion : suggestions)
			result += Utf8Str(suggestion.Text) + "\n";
		language.GetCorrections(word, CF_InflectedForms | CF_RareForms, 5, corrections);
		for (const CSpellingCorrection& correction : corrections)
			result += Utf8Str(correction.Text) + "\n";
	}
	return result;
}

TEST(CompiledLexicon, SaysWhatTheTextSays)
{
	const CDataFolder folder(u"English", text);
	const CPtr<const ILanguage> fromText = folder.Load(0x0409);
	const std::vector<std::byte> bytes = CompileLexicon(UnicodeStr(folder.FileName()));
	// The file is already deleted when the language is used in the next line.
	const CPtr<const ILanguage> compiled = CCompiledFile(bytes).Load();
	EXPECT_EQ(describeAll(*compiled), describeAll(*fromText));
	EXPECT_EQ(bytes, CompileLexicon(UnicodeStr(folder.FileName())));
}

// A damaged file is refused, or what it says is wrong: it never leads a look-up out of its tables.
TEST(CompiledLexicon, IsCheckedBeforeItIsRead)
{
	const CDataFolder folder(u"English", text);
	const std::vector<std::byte> intact = CompileLexicon(UnicodeStr(folder.FileName()));
	int refused = 0;
	const auto tryFile = [&](std::span<const std::byte> bytes) {
		try {
			// The look-ups have to run too, since loading alone would not show where a wrong
			// record leads them.
			describeAll(*CCompiledFile(bytes).Load());
		} catch (const CCheckException& exception) {
			EXPECT_EQ(exception.Error(), ERR_BAD_LEXICON);
			++refused;
		}
	};
	for (const std::size_t length :
	     {std::size_t{0}, std::size_t{4}, std::size_t{12}, intact.size() / 2, intact.size() - 8})
		tryFile(std::span(intact).first(length));
	EXPECT_EQ(refused, 5);

	// The head of each table, and its first records.
	std::size_t position = LexiconSignature.size();
	while (position < intact.size()) {
		CTableHead head;
		std::memcpy(&head, intact.data() + position, sizeof(head));
		const std::size_t size = sizeof(head) + std::size_t{head.RecordSize} * head.Count;
		// At most the offsets 0 to 196, which makes 50 places and, with three wrong values each,
		// up to 150 files for a table.
		for (std::size_t offset = 0; offset + 4 <= std::min<std::size_t>(size, 200); offset += 4) {
			for (const std::uint32_t wrong : {0u, 0x7FFFu, UINT32_MAX}) {
				std::vector<std::byte> damaged = intact;
				std::memcpy(damaged.data() + position + offset, &wrong, sizeof(wrong));
				tryFile(damaged);
			}
		}
		// The size is rounded up to the alignment, where the next table starts: if that were 8, a
		// table of 20 bytes would move the position by (20 + 7) / 8 * 8 = 24.
		position += (size + CTableHead::Alignment - 1) / CTableHead::Alignment * CTableHead::Alignment;
	}
	EXPECT_GT(refused, 100);
}

} // namespace
