#pragma once

#include "base/Path.h"
#include "dictionary_writer/Dictionary.h"

#include <random>

// A dictionary of realistic size, the same in every run: made-up words, each with a meaning of its own below one of
// many semantic classes. The file goes with the object.
class CGeneratedDictionary {
public:
	explicit CGeneratedDictionary(int lexemeCount) : words(makeWords(lexemeCount))
	{
		using CClass = DictionaryWriter::CClassDescription;
		DictionaryWriter::CDictionary dictionary(0x0409);
		dictionary.SetVersion(u"generated");
		dictionary.SetIdentity(u"generated");
		using enum TGrammarCategoryKind;
		dictionary.Header.PartOfSpeechCategory =
			dictionary.Grammar.AddCategory({u"PartOfSpeech", ClassifyingForLexeme, {u"Noun", u"Verb", u"Adjective"}});
		dictionary.Grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}});

		CClass& root = dictionary.Classes.Add({.Name = u"Root"});
		std::vector<CClass*> areas, meanings;
		for (int i = 0; i < 100; ++i)
			areas.push_back(&dictionary.Classes.Add({.Name = words[i % lexemeCount] + u"!", .Parent = &root}));
		for (int i = 0; i < lexemeCount / 20 + 1; ++i)
			meanings.push_back(&dictionary.Classes.Add({.Name = words[i] + u"?", .Parent = areas[i % areas.size()]}));
		// A slot for what is in some areas, as long as it is big.
		dictionary.Semantemes.AddCategory(u"Size", {{u"Big"}, {u"Small"}});
		const std::vector<TSemanteme> big = dictionary.Semantemes.Semantemes({u"Big"});
		const std::vector<TSemanteme> small = dictionary.Semantemes.Semantemes({u"Small"});
		dictionary.SemanticSlots.Add({.Name = u"Slot", .ExcludedClasses = {areas[3]}});
		dictionary.ClassSlots.Add(*areas[0], {.Slot = u"Slot",
		                                      .Fillings = {{{areas[1], areas[7], areas[20]}, big},
		                                                   {{areas[2], areas[30], areas[50], areas[60]}}}});
		for (int i = 0; i < lexemeCount; ++i) {
			CClass& variant = dictionary.Classes.Add(
				{.Name = words[i], .Parent = meanings[i % meanings.size()], .Type = CClass::TType::Lexical});
			variant.Semantemes = i % 3 == 0 ? big : small;
			const auto partOfSpeech = static_cast<TGrammeme>(i % 10 < 6 ? 0 : i % 10 < 8 ? 1 : 2);
			dictionary.Lexemes.Add({.Lemma = words[i], .Grammemes = {partOfSpeech}, .LexicalVariants = {&variant}});
		}
		dictionary.Write(path);
	}
	~CGeneratedDictionary() { TempFile::Delete(path); }
	CGeneratedDictionary(const CGeneratedDictionary&) = delete;
	CGeneratedDictionary& operator=(const CGeneratedDictionary&) = delete;

	// Benchmarks of one program share a dictionary of the same size.
	static const CGeneratedDictionary& Get(int lexemeCount)
	{
		static std::map<int, CGeneratedDictionary> dictionaries;
		return dictionaries.try_emplace(lexemeCount, lexemeCount).first->second;
	}

	std::u16string_view Path() const { return path; }
	const std::vector<std::u16string>& Words() const { return words; }

private:
	const CUnicodeString path = TempFile::New(u"generated", u".lxq64");
	const std::vector<std::u16string> words;

	// Different words of two syllables or more, in no order.
	static std::vector<std::u16string> makeWords(int count)
	{
		static constexpr std::u16string_view begins[] = {u"b",  u"br", u"c", u"ch", u"d",  u"f", u"fl", u"g",
		                                                 u"gr", u"h",  u"j", u"k",  u"l",  u"m", u"n",  u"p",
		                                                 u"pr", u"r",  u"s", u"sh", u"st", u"t", u"v",  u"w"};
		static constexpr std::u16string_view ends[] = {u"a",  u"e",  u"i",  u"o",  u"u",  u"an", u"en",
		                                               u"in", u"on", u"ar", u"er", u"or", u"al", u"el"};
		constexpr int syllableCount = std::size(begins) * std::size(ends);
		std::vector<std::u16string> words(count);
		for (int i = 0; i < count; ++i) {
			for (int rest = i + syllableCount; rest > 0; rest /= syllableCount) {
				words[i] += begins[rest % std::size(begins)];
				words[i] += ends[rest / std::size(begins) % std::size(ends)];
			}
		}
		std::ranges::shuffle(words, std::mt19937(1));
		return words;
	}
};
