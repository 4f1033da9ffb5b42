#include "modules/morphology/Morphology.h"
#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <random>
#include <set>

// A generated lexicon of 100,000 lemmas, with the paradigms of the Russian one: it has the most forms.

using namespace Morphology;

namespace {

constexpr int lemmaCount = 100'000;

struct CKind {
	std::string_view Paradigm;
	std::string_view Ending; // of the lemma
	int Share;
};
constexpr CKind kinds[] = {{"стол", "", 30},     {"машина", "а", 25},      {"место", "о", 8},
                           {"читать", "ть", 12}, {"рисовать", "овать", 8}, {"новый", "ый", 17}};

std::string makeStem(std::mt19937& random, int syllables)
{
	static constexpr std::string_view consonants[] = {"б", "в", "д", "з", "л", "м", "н", "п", "р", "с", "т", "ф"};
	static constexpr std::string_view vowels[] = {"а", "е", "и", "о", "у"};
	std::string stem;
	for (int syllable = 0; syllable < syllables; ++syllable) {
		stem += consonants[random() % std::size(consonants)];
		stem += vowels[random() % std::size(vowels)];
	}
	return stem;
}

class CGeneratedLexicon {
public:
	CGeneratedLexicon()
	{
		// What stands in the real lexicon before its words, then words of the same kinds.
		std::ifstream real(Utf8Str(MergePath(GetBinariesDir(), u"Russian.lexicon")));
		std::filesystem::create_directories(folder);
		std::ofstream file(folder / "Russian.lexicon");
		for (std::string line; std::getline(real, line) && line != "words";)
			file << line << "\n";
		file << "words\n";
		std::mt19937 random(1);
		std::set<std::string> lemmas;
		while (lemmas.size() < lemmaCount) {
			int share = static_cast<int>(random() % 100);
			const CKind* kind = kinds;
			while (share >= kind->Share)
				share -= kind++->Share;
			std::string stem = makeStem(random, 2 + static_cast<int>(random() % 3));
			if (kind->Ending != "ть")
				stem += "н";
			const std::string lemma = stem + std::string(kind->Ending);
			if (!lemmas.insert(lemma).second)
				continue;
			file << "\t" << lemma << " " << kind->Paradigm << " " << 1 + random() % 100 << "\n";
			words.push_back(UnicodeStr(lemma));
		}
		std::string line;
		while (line != "compounds")
			std::getline(real, line);
		for (; line != "mistakes"; std::getline(real, line))
			file << line << "\n";
	}
	~CGeneratedLexicon() { std::filesystem::remove_all(folder); }

	CPtr<const ILanguage> Load(const std::filesystem::path& from) const
	{
		LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine")));
		const CPtr<IEngine> engine = CreateObject<IEngine>(u"MorphologyEngine.5");
		engine->SetDataFolder(UnicodeStr(from.string()));
		return engine->GetLanguage(0x0419);
	}
	const std::filesystem::path& Folder() const { return folder; }

	// Forms of the lemmas, mixed.
	std::vector<CUnicodeString> MakeForms(const ILanguage& language) const
	{
		std::mt19937 random(2);
		std::vector<CUnicodeString> forms;
		CArray<CParadigmPtr> paradigms;
		CArray<CWordAnalysisPtr> ofOne;
		while (forms.size() < 10'000) {
			language.GetParadigms(words[random() % words.size()], language.CreateGrammarValue(), 0, paradigms);
			paradigms.front()->GetForms(language.CreateGrammarValue(), ofOne);
			forms.push_back(ofOne[random() % ofOne.size()]->GetText(WCT_Native));
		}
		return forms;
	}

private:
	const std::filesystem::path folder = std::filesystem::temp_directory_path() / "morphology_benchmark";
	std::vector<CUnicodeString> words;
};

const CGeneratedLexicon& lexicon()
{
	static const CGeneratedLexicon result;
	return result;
}

// A file is loaded once in a process, so every round reads a copy.
void loadLexicon(benchmark::State& state)
{
	int copies = 0;
	for (auto _ : state) {
		state.PauseTiming();
		const std::filesystem::path copy = lexicon().Folder() / std::to_string(++copies);
		std::filesystem::create_directories(copy);
		std::filesystem::copy_file(lexicon().Folder() / "Russian.lexicon", copy / "Russian.lexicon",
		                           std::filesystem::copy_options::overwrite_existing);
		state.ResumeTiming();
		lexicon().Load(copy);
	}
	state.counters["lemmas"] = benchmark::Counter(lemmaCount, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(loadLexicon)->Unit(benchmark::kMillisecond)->Iterations(3);

template <class F>
void measureWords(benchmark::State& state, const std::vector<CUnicodeString>& words, F action)
{
	for (auto _ : state) {
		for (const CUnicodeString& word : words)
			action(word);
	}
	state.counters["words"] =
		benchmark::Counter(static_cast<double>(words.size()), benchmark::Counter::kIsIterationInvariantRate);
}

void analyseKnownWords(benchmark::State& state)
{
	const CPtr<const ILanguage> language = lexicon().Load(lexicon().Folder());
	CArray<CWordAnalysisPtr> analyses;
	measureWords(state, lexicon().MakeForms(*language),
	             [&](const CUnicodeString& word) { language->AnalyseWord(word, 0x6208, analyses); });
}
BENCHMARK(analyseKnownWords);

std::vector<CUnicodeString> makeUnknownWords()
{
	std::mt19937 random(3);
	std::vector<CUnicodeString> words;
	while (words.size() < 1000)
		words.push_back(UnicodeStr(makeStem(random, 4) + "кхами"));
	return words;
}

void predictUnknownWords(benchmark::State& state)
{
	const CPtr<const ILanguage> language = lexicon().Load(lexicon().Folder());
	CArray<CWordAnalysisPtr> analyses;
	measureWords(state, makeUnknownWords(),
	             [&](const CUnicodeString& word) { language->PredictWordAnalyses(word, 0x46240, analyses, 3); });
}
BENCHMARK(predictUnknownWords);

// Every candidate that is no word is tried as a compound as well.
void rejectUnknownWords(benchmark::State& state)
{
	const CPtr<const ILanguage> language = lexicon().Load(lexicon().Folder());
	CArray<CWordAnalysisPtr> analyses;
	measureWords(state, makeUnknownWords(),
	             [&](const CUnicodeString& word) { language->AnalyseWord(word, 0x6800, analyses); });
}
BENCHMARK(rejectUnknownWords);

} // namespace
