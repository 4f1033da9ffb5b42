/*
 * Runs the word break and part-of-speech border models, first directly on a text with arcs, then
 * through the holders that take them from a dictionary or a file. CRunningModel wraps a module
 * with one model and writes the paths it finds as text. A sample is filled in a fixed order: text,
 * arcs, Finish, and only then does a processor read it. The holder tests change shared options and
 * initialize both holders again, to show when a change takes effect.
 */
#include "support/TemporaryFolder.h"
#include "foundation/OptionStore.h"
#include "lexical/sentences/WordBreakModules.h"
#include "support/JapaneseDictionary.h"
#include "support/Morphology.h"

using namespace WordBreakNN;

namespace {

using TBytes = std::vector<std::byte>;
using TSpans = std::vector<std::pair<int, int>>;

// A module with one model.
class CRunningModel {
public:
	const CPtr<IModule> Module;
	const CPtr<IWordBreakModel> Model = Module->CreateModel();

	// The comma makes the language load before the module is created. Module also has to be
	// declared before Model, which it creates.
	explicit CRunningModel(std::u16string_view name) : Module((LoadLanguage(Japanese), CreateObject<IModule>(name))) {}

	void Load(TBytes bytes)
	{
		CMemoryFile file(MakeObject<CMemoryBlob>(std::move(bytes)));
		Model->LoadFromFile(file);
	}

	// "ab c / a bc": the paths, and behind a word the number of its part of speech.
	std::string Read(std::u16string_view text, const TSpans& arcs) const
	{
		const auto sample = Module->CreateSample(*Model);
		sample->SetText(text);
		for (const auto& [begin, end] : arcs) {
			sample->AddArc(begin, end);
			sample->EndArc();
		}
		sample->Finish();
		std::string found;
		CWordBreakResult word;
		int rank = 0;
		for (const auto results = Module->CreateProcessor(*Model)->Process(*sample); !results->IsEnd();) {
			results->GetNext(word);
			// A change of rank starts a new path. The exchange is skipped for the first word, so
			// rank stays 0 and the first path must have rank 0.
			found += found.empty() ? "" : std::exchange(rank, word.Rank) == word.Rank ? " " : " / ";
			found += Utf8Str(text.substr(word.Begin, word.End - word.Begin));
			found += word.PartOfSpeech >= 0 ? ":" + std::to_string(word.PartOfSpeech) : "";
		}
		return found;
	}
};

TBytes wordBreakModel(DictionaryWriter::CNamedWeights weights)
{
	return DictionaryWriter::CWordBreakWeights{std::move(weights)}.StoreModel();
}

TEST(WordBreakModel, ReportsTheBestPaths)
{
	// The arcs are in no order of position, which the model has to accept.
	const TSpans all = {{2, 3}, {0, 3}, {0, 1}, {1, 3}, {0, 2}, {1, 2}};
	const DictionaryWriter::CNamedWeights graded = {{u"Text:ab", 3}, {u"Text:c", 2}, {u"Text:a", 1}, {u"Text:b", -9}};
	// A path's score is the product of 1 / (1 + exp(-s)) over its words. With the graded weights
	// ab c has 0.95 * 0.88 = 0.84, abc 0.5, a bc 0.73 * 0.5 = 0.37 and a b c about 0.0001, so a
	// minimum of 0.01 drops the last and 0.5 still admits abc. Arcs that don't lead from 0 to 3
	// give no path.
	const struct {
		DictionaryWriter::CNamedWeights Weights;
		int MaxPaths;
		double MinScore;
		TSpans Arcs;
		std::string Paths;
	} cases[] = {
		{graded, 9, 0, all, "ab c / abc / a bc / a b c"},
		{graded, INT32_MAX, 0.01, all, "ab c / abc / a bc"},
		{graded, 9, 0.5, all, "ab c / abc"},
		{graded, 2, 0, all, "ab c / abc"},
		{graded, -1, 7, all, "ab c"}, // the best one in any case
		{{{u"Always", 1}}, 1, 0, all, "abc"},
		{{{u"Before:a", 5}, {u"After:b", 5}, {u"Last:b", -9}}, 1, 0, all, "a bc"},
		{{{u"Always", -1e30f}, {u"First:c", 1e30f}, {u"Last:b", 1e30f}}, 1, 0, all, "ab c"},
		{graded, 9, 0, {{0, 1}, {0, 2}, {1, 2}}, ""},
		{graded, 9, 0, {{0, 1}, {2, 3}}, ""},
		{graded, 9, 0, {}, ""},
	};
	for (const auto& [weights, maxPaths, minScore, arcs, paths] : cases) {
		CRunningModel running(WordBreakModuleName);
		running.Model->SetSearchParameters(maxPaths, minScore);
		// Without a loaded model there are no paths.
		EXPECT_EQ(running.Read(u"abc", arcs), "");
		running.Load(wordBreakModel(weights));
		EXPECT_EQ(running.Read(u"abc", arcs), paths) << maxPaths << " " << minScore;
	}
}

TEST(PspBorderModel, JoinsCharactersToWordsWithAPartOfSpeech)
{
	DictionaryWriter::CPspBorderWeights weights;
	// A gap joins its characters if its weights come to more than 0: the one in 林檎 has 2 - 1 = 1,
	// but 京|大 has 2 - 1 - 2 = -1 because of the pair to its right.
	weights.InnerGap = {{u"Always", -1},
	                    {u"Scripts:Katakana+Katakana", 2},
	                    {u"Scripts:Kanji+Kanji", 2},
	                    {u"Right:る", 2},
	                    {u"Right:い", 2},
	                    {u"RightPair:大学", -2}};
	weights.Noun = {{u"Script:Katakana", 2}, {u"Script:Kanji", 2}, {u"After:だ", 2}};
	weights.Verb = {{u"Last:る", 3}};
	weights.Adjective = {{u"Last:い", 3}};
	// Words for which this outweighs the parts of speech, such as が, aren't reported.
	weights.None = {{u"Always", 1}};
	CRunningModel running(PspBorderModuleName);
	running.Load(weights.StoreModel());

	const std::pair<std::u16string_view, std::string_view> cases[] = {
		{u"赤いリンゴを林檎がググる", "赤い:1 リンゴ:0 林檎:0 ググる:3"},
		{u"東京大学", "東京:0 大学:0"},
		{u"𠮟だ", "𠮟:0"}, // two code units
		{u"を、", ""},
		{u"", ""},
	};
	for (const auto& [text, words] : cases) {
		TSpans characters;
		// Each code unit is an arc, so 𠮟 comes as two that have to be joined again.
		for (int i = 0; i < std::ssize(text); ++i)
			characters.emplace_back(i, i + 1);
		EXPECT_EQ(running.Read(text, characters), words);
	}
}

TEST(WordBreakModel, RefusesWhatIsNoWholeModelOfItsKind)
{
	const TBytes sound = wordBreakModel({{u"Text:ab", 1}, {u"Text:c", 2}});
	// One byte too many, a model of another kind, a weight that is no number, and then each
	// shorter beginning of the sound model, from the empty one on.
	std::vector<TBytes> damaged = {sound, DictionaryWriter::CPspBorderWeights().StoreModel(),
	                               wordBreakModel({{u"Always", std::nanf("")}})};
	damaged[0].emplace_back();
	for (std::size_t size = 0; size < sound.size(); ++size)
		damaged.emplace_back(sound.begin(), sound.begin() + size);

	CRunningModel running(WordBreakModuleName);
	running.Load(wordBreakModel({{u"Text:a", 9}, {u"Text:b", 9}}));
	for (const TBytes& bytes : damaged)
		EXPECT_THROW(running.Load(bytes), CCheckException) << bytes.size();
	// A failed load must leave the model before it in place: there a and b have 9 each, and ab has
	// 0.
	EXPECT_EQ(running.Read(u"ab", {{0, 1}, {1, 2}, {0, 2}}), "a b / ab");
}

class WordBreakHolders : public testing::Test {
protected:
	CJapaneseDictionary description;
	CEngineDebugInfoIni options;
	CWordBreakNNHolder words;
	CPspBorderHolder borders;

	WordBreakHolders() { LoadLanguage(Japanese); }

	void set(std::u16string_view key, std::u16string_view value) { options.SetValue(u"LexicalAnalysis", key, value); }
	void initialize(std::uint16_t language, const CCompiledDictionary& dictionary)
	{
		words.Initialize(language, *dictionary, options);
		borders.Initialize(language, *dictionary, options);
	}
};

TEST_F(WordBreakHolders, KeepTheirModelsWhileTheLanguageIsJapanese)
{
	description.Statistics.WordBreak.Word = {{u"Always", 1}};
	description.Statistics.PspBorder.Noun = {{u"Always", 1}};
	const CCompiledDictionary dictionary(description);
	const auto searchParameters = [this] {
		std::pair<std::int32_t, double> parameters;
		words.Model()->GetSearchParameters(parameters.first, parameters.second);
		return parameters;
	};

	initialize(English, dictionary);
	EXPECT_FALSE(words.Module() || borders.Module());
	set(u"WordBreakNNMaxPaths", u"many");
	initialize(Japanese, dictionary);
	EXPECT_TRUE(words.HasLoadedModel() && borders.HasLoadedModel());
	const CUnicodeString firstLog = words.LogFilePath();
	EXPECT_TRUE(firstLog.starts_with(MergePath(GetEXEDir(), u"log_WordBreakNN")));

	set(u"WordBreakNNMaxPaths", u"7");
	set(u"WordBreakNNMinScore", u"0.5");
	set(u"WordBreakNNGetTrainingData", u"true");
	// The models exist already, so the new options have no effect: the parameters are still the
	// defaults 4 and 0.01, since "many" is no number.
	initialize(Japanese, dictionary);
	EXPECT_EQ(searchParameters(), std::pair(4, 0.01));
	EXPECT_EQ(words.LogFilePath(), firstLog);

	// Another language drops modules, models and log name, so the next call for Japanese reads the
	// options anew.
	initialize(English, dictionary);
	EXPECT_FALSE(words.Module() || words.Model() || borders.Module() || borders.Model());
	EXPECT_TRUE(words.LogFilePath().empty());
	initialize(Japanese, dictionary);
	EXPECT_EQ(searchParameters(), std::pair(7, 0.5));
	EXPECT_NE(words.LogFilePath(), firstLog);
	EXPECT_FALSE(words.HasLoadedModel()); // training data needs none
	EXPECT_TRUE(borders.HasLoadedModel());
}

TEST_F(WordBreakHolders, PassOverAModelThatTheDictionaryLacks)
{
	description.Statistics.PspBorder.Noun = {{u"Always", 1}};
	initialize(Japanese, CCompiledDictionary(description));
	EXPECT_TRUE(words.IsInitialized());
	EXPECT_FALSE(words.HasLoadedModel());
	EXPECT_TRUE(borders.HasLoadedModel());
}

TEST_F(WordBreakHolders, RefuseADamagedModelOfTheDictionary)
{
	description.Statistics.WordBreak.Word = {{u"Always", std::nanf("")}};
	EXPECT_THROW(initialize(Japanese, CCompiledDictionary(description)), CCheckException);
	// The load fails in the middle of Initialize, which must not leave a half made model behind.
	EXPECT_EQ(words.Model(), nullptr);
}

TEST_F(WordBreakHolders, LoadFromFilesOrStayEmpty)
{
	const CCompiledDictionary dictionary(description);
	const CTemporaryFolder folder;
	std::filesystem::create_directory(folder.Path / "bin");
	std::filesystem::create_directory(folder.Path / "Dictionaries");
	// missing is the number of bytes to cut from the end.
	const auto write = [&](std::string_view name, const TBytes& bytes, int missing) {
		std::ofstream(folder.Path / "Dictionaries" / name)
			.write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes) - missing);
	};
	set(u"WordBreakNNBaseFolder", UnicodeStr((folder.Path / "bin").native()));
	set(u"WordBreakNNLoadModelFromFile", u"1");
	set(u"PspBorderLoadModelFromFile", u"1");

	// The base folder is bin, but the models are looked for in Dictionaries next to it. There is
	// no file yet; words is initialized first and throws, so borders isn't reached.
	EXPECT_THROW(initialize(Japanese, dictionary), CFileException);
	write("Japanese.WordBreakNN", wordBreakModel({{u"Always", 1}}), 1);
	EXPECT_THROW(initialize(Japanese, dictionary), CCheckException);
	EXPECT_FALSE(words.Module());

	// The failed tries must not keep the same holder from loading now.
	write("Japanese.WordBreakNN", wordBreakModel({{u"Always", 1}}), 0);
	write("Japanese.PspBorder", DictionaryWriter::CPspBorderWeights().StoreModel(), 0);
	initialize(Japanese, dictionary);
	EXPECT_TRUE(words.HasLoadedModel() && borders.HasLoadedModel());
}

} // namespace
