/*
 * Generates a Russian lexicon for the benchmarks and loads a language from it. The constructor
 * takes the parts around the word list from the real lexicon, puts random lemmas in place of its
 * words, and keeps the same lemmas in memory, so that a dictionary can be built from them. Load
 * hands a folder with such a file to the morphology engine, and MakeForms uses the resulting
 * language to turn lemmas into inflected words. The generators are seeded, so the words are the
 * same in each process.
 */
#pragma once

#include "base/Module.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "benchmarks/dictionary/GeneratedDictionary.h"
#include "modules/morphology/Morphology.h"

#include <filesystem>
#include <fstream>
#include <set>

// A generated lexicon of 100,000 lemmas, with the paradigms of the Russian one: it has the most forms. A dictionary of
// the same words can go with it.
class CGeneratedLexicon {
public:
	static constexpr int LemmaCount = 100'000;

	static const CGeneratedLexicon& Get()
	{
		static const CGeneratedLexicon lexicon;
		return lexicon;
	}

	CGeneratedLexicon()
	{
		// What stands in the real lexicon before its words, then words of the same kinds.
		std::ifstream real(Utf8Str(MergePath(GetBinariesDir(), u"lexicons/Russian.lexicon")));
		std::filesystem::create_directories(folder);
		std::ofstream file(folder / "Russian.lexicon");
		// The real lexicon must have the lines "words", "compounds" and "mistakes" in this order,
		// as the copying goes from one to the next.
		for (std::string line; std::getline(real, line) && line != "words";)
			file << line << "\n";
		file << "words\n";
		std::mt19937 random(1);
		std::set<std::string> lemmas;
		while (lemmas.size() < LemmaCount) {
			int share = static_cast<int>(random() % 100);
			const CKind* kind = Kinds;
			// Picks a kind in proportion to its share. A draw of 60 loses 30 and then 25, and the
			// 5 that is left falls within the 8 of the third kind. The shares add up to 100, so
			// the walk never leaves the table.
			while (share >= kind->Share)
				share -= kind++->Share;
			std::string stem = MakeStem(random, 2 + static_cast<int>(random() % 3));
			// A stem ends in a vowel, which suits "ть" alone; before the other endings a consonant
			// is put in. "ладо" makes "ладоть" but "ладона".
			if (kind->Ending != "ть")
				stem += "н";
			const std::string lemma = stem + std::string(kind->Ending);
			// A lemma drawn twice is written once, and the loop goes on until there are LemmaCount
			// different ones.
			if (!lemmas.insert(lemma).second)
				continue;
			file << "\t" << lemma << " " << kind->Paradigm << " " << 1 + random() % 100 << "\n";
			words.push_back({std::u16string(UnicodeStr(lemma)), kind->PartOfSpeech});
		}
		std::string line;
		while (line != "compounds")
			std::getline(real, line);
		// Starts by writing the line "compounds" itself and stops short of "mistakes", which is
		// left out with what follows it.
		for (; line != "mistakes"; std::getline(real, line))
			file << line << "\n";
	}
	~CGeneratedLexicon() { std::filesystem::remove_all(folder); }

	CPtr<const Morphology::ILanguage> Load(const std::filesystem::path& from) const
	{
		LoadModule(MergePath(GetBinariesDir(), BuildModuleFileName(u"SembraEngine")));
		const CPtr<Morphology::IEngine> engine = CreateObject<Morphology::IEngine>(u"MorphologyEngine.5");
		// The folder has to be set before the language is asked for.
		engine->SetDataFolder(UnicodeStr(from.string()));
		return engine->GetLanguage(0x0419);
	}
	const std::filesystem::path& Folder() const { return folder; }
	const std::vector<CGeneratedWord>& Words() const { return words; }

	// Made up like the words of the lexicon.
	static std::string MakeStem(std::mt19937& random, int syllables)
	{
		// Strings and not characters, since a Cyrillic letter takes two bytes in UTF-8.
		static constexpr std::string_view consonants[] = {"б", "в", "д", "з", "л", "м", "н", "п", "р", "с", "т", "ф"};
		static constexpr std::string_view vowels[] = {"а", "е", "и", "о", "у"};
		std::string stem;
		for (int syllable = 0; syllable < syllables; ++syllable) {
			stem += consonants[random() % std::size(consonants)];
			stem += vowels[random() % std::size(vowels)];
		}
		return stem;
	}

	// Forms of the lemmas, mixed.
	std::vector<CUnicodeString> MakeForms(const Morphology::ILanguage& language, std::size_t count = 10'000) const
	{
		std::mt19937 random(2);
		std::vector<CUnicodeString> forms;
		CArray<Morphology::CParadigmPtr> paradigms;
		CArray<Morphology::CWordAnalysisPtr> ofOne;
		while (forms.size() < count) {
			language.GetParadigms(words[random() % words.size()].Lemma, language.CreateGrammarValue(), 0, paradigms);
			// Relies on the language having been loaded from this lexicon: each lemma must have a
			// paradigm, and the paradigm a form.
			paradigms.front()->GetForms(language.CreateGrammarValue(), ofOne);
			forms.push_back(ofOne[random() % ofOne.size()]->GetText(Morphology::WCT_Native));
		}
		return forms;
	}

private:
	struct CKind {
		std::string_view Paradigm;
		std::string_view Ending; // of the lemma
		int Share;
		TGrammeme PartOfSpeech;
	};
	static constexpr CKind Kinds[] = {{"стол", "", 30, 0},     {"машина", "а", 25, 0},      {"место", "о", 8, 0},
	                                  {"читать", "ть", 12, 1}, {"рисовать", "овать", 8, 1}, {"новый", "ый", 17, 2}};

	const std::filesystem::path folder = std::filesystem::temp_directory_path() / "morphology_benchmark";
	std::vector<CGeneratedWord> words;
};
