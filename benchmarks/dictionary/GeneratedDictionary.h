/*
 * Builds a dictionary of made-up words and writes it to a temporary file for benchmarks to open.
 * makeWords strings syllables together and shuffles the result; the constructor then fills a
 * writer with grammar, classes, lexemes and word statistics, and writes the file as its last step.
 * Grammar categories come first, since later steps refer to their grammemes. Get keeps one object
 * per size until the program ends, and the destructor removes the file.
 */
#pragma once

#include "base/Path.h"
#include "dictionary_writer/Dictionary.h"

#include <random>

struct CGeneratedWord {
	std::u16string Lemma;
	TGrammeme PartOfSpeech; // 0 for nouns, 1 for verbs, 2 for adjectives
};

// A dictionary of realistic size, the same in every run: made-up words, each with a meaning of its own below one of
// many semantic classes. The file goes with the object.
class CGeneratedDictionary {
public:
	explicit CGeneratedDictionary(int lexemeCount) : CGeneratedDictionary(makeWords(lexemeCount), 0x0409) {}
	CGeneratedDictionary(std::vector<CGeneratedWord> newWords, std::uint16_t language) : words(std::move(newWords))
	{
		using CClass = DictionaryWriter::CClassDescription;
		// At least one word is needed: the remainder below would divide by zero, and the first
		// meaning takes its name from words[0].
		const int lexemeCount = static_cast<int>(words.size());
		DictionaryWriter::CDictionary dictionary(language);
		dictionary.SetVersion(u"generated");
		dictionary.SetIdentity(u"generated");
		using enum TGrammarCategoryKind;
		// Has to be the first category, as CGeneratedWord uses 0, 1 and 2 directly as grammemes.
		dictionary.Header.PartOfSpeechCategory =
			dictionary.Grammar.AddCategory({u"PartOfSpeech", ClassifyingForLexeme, {u"Noun", u"Verb", u"Adjective"}});
		// countNGrams reaches Common and Possessive as NoCase plus 1 and plus 2, so they must
		// follow it directly.
		dictionary.Header.SecondNGramCategory =
			dictionary.Grammar.AddCategory({u"Case", Morphological, {u"NoCase", u"Common", u"Possessive"}});
		dictionary.Header.SecondNGramFallbackGrammeme = dictionary.Grammar.Grammeme(u"NoCase");
		dictionary.Grammar.AddCategory({u"Number", Morphological, {u"Singular", u"Plural"}});

		CClass& root = dictionary.Classes.Add({.Name = u"Root"});
		std::vector<CClass*> areas, meanings;
		// The same lemma names an area with an exclamation mark, a meaning with a question mark
		// and a lexical class without either, which keeps the names of the three layers apart.
		for (int i = 0; i < 100; ++i)
			areas.push_back(&dictionary.Classes.Add({.Name = words[i % lexemeCount].Lemma + u"!", .Parent = &root}));
		// One meaning for twenty words and one more, so that even a short list has one: 100 words
		// give 6, 100,000 give 5001.
		for (int i = 0; i < lexemeCount / 20 + 1; ++i)
			meanings.push_back(
				&dictionary.Classes.Add({.Name = words[i].Lemma + u"?", .Parent = areas[i % areas.size()]}));
		// A slot for what is in some areas, as long as it is big.
		dictionary.Semantemes.AddCategory(u"Size", {{u"Big"}, {u"Small"}});
		const std::vector<TSemanteme> big = dictionary.Semantemes.Semantemes({u"Big"});
		const std::vector<TSemanteme> small = dictionary.Semantemes.Semantemes({u"Small"});
		dictionary.SemanticSlots.Add({.Name = u"Slot", .ExcludedClasses = {areas[3]}});
		// areas[0] is the second class added, right after the root; the benchmark of slot fillers
		// fetches it as class 1.
		dictionary.ClassSlots.Add(*areas[0], {.Slot = u"Slot",
		                                      .Fillings = {{{areas[1], areas[7], areas[20]}, big},
		                                                   {{areas[2], areas[30], areas[50], areas[60]}}}});
		for (int i = 0; i < lexemeCount; ++i) {
			CClass& variant = dictionary.Classes.Add(
				{.Name = words[i].Lemma, .Parent = meanings[i % meanings.size()], .Type = CClass::TType::Lexical});
			variant.Semantemes = i % 3 == 0 ? big : small;
			dictionary.Lexemes.Add({.Lemma = words[i].Lemma,
			                        .Grammemes = {words[i].PartOfSpeech},
			                        .LexicalVariants = {&variant},
			                        .IsFlective = true});
		}
		// Has to come before the lexemes below: they are given no grammemes, and countNGrams reads
		// the first one of any lexeme it draws.
		countNGrams(dictionary);
		for (const std::u16string_view kind : {u"#Number", u"#UnknownWord", u"#UnknownName", u"#ForeignWord",
		                                       u"#Acronym", u"#Expression", u"#URL", u"#Enumeration", u"#Reference"})
			dictionary.Lexemes.Add({.Lemma = std::u16string(kind)});
		for (const std::u16string_view sign : {u",", u"."})
			dictionary.Punctuators.Add({.Name = std::u16string(sign), .Forms = {std::u16string(sign)}});
		dictionary.Separators = u".,";
		dictionary.Write(path);
	}
	~CGeneratedDictionary() { TempFile::Delete(path); }
	// A copy would delete the same file a second time.
	CGeneratedDictionary(const CGeneratedDictionary&) = delete;
	CGeneratedDictionary& operator=(const CGeneratedDictionary&) = delete;

	// Benchmarks of one program share a dictionary of the same size.
	static const CGeneratedDictionary& Get(int lexemeCount)
	{
		static std::map<int, CGeneratedDictionary> dictionaries;
		// Built in place when the size is new, as the class cannot be copied. Nodes of a map do
		// not move, so references given out earlier stay valid.
		return dictionaries.try_emplace(lexemeCount, lexemeCount).first->second;
	}

	std::u16string_view Path() const { return path; }
	const std::vector<CGeneratedWord>& Words() const { return words; }
	std::vector<std::u16string> Lemmas() const
	{
		std::vector<std::u16string> lemmas;
		for (const CGeneratedWord& word : words)
			lemmas.push_back(word.Lemma);
		return lemmas;
	}

private:
	const CUnicodeString path = TempFile::New(u"generated", u".lxq64");
	const std::vector<CGeneratedWord> words;

	// Sentences without sense: of every two words one has a token of its own, the other that of its grammar.
	static void countNGrams(DictionaryWriter::CDictionary& dictionary)
	{
		DictionaryWriter::CNGramCounts& ngrams = dictionary.Statistics.NGrams;
		const std::deque<DictionaryWriter::CLexemeDescription>& lexemes = dictionary.Lexemes.All();
		const TGrammeme noCase = dictionary.Grammar.Grammeme(u"NoCase");
		std::mt19937 random(5);
		for (int i = 0; i < 20'000; ++i) {
			std::vector<std::int32_t> sentence(5 + random() % 15);
			for (std::int32_t& token : sentence) {
				const DictionaryWriter::CLexemeDescription& lexeme =
					lexemes[random() % std::min<std::size_t>(lexemes.size(), 10'000)];
				const TGrammeme partOfSpeech = lexeme.Grammemes[0];
				const CNGramKey key(partOfSpeech, noCase + (partOfSpeech == 0 ? 1 + random() % 2 : 0),
				                    TNGramCapitals::Lower);
				token = random() % 2 == 0 ? ngrams.KeyToken(key) : ngrams.WordToken(lexeme, key);
			}
			ngrams.Count(sentence);
		}
	}

	// Different words of two syllables or more, in no order.
	static std::vector<CGeneratedWord> makeWords(int count)
	{
		static constexpr std::u16string_view begins[] = {u"b",  u"br", u"c", u"ch", u"d",  u"f", u"fl", u"g",
		                                                 u"gr", u"h",  u"j", u"k",  u"l",  u"m", u"n",  u"p",
		                                                 u"pr", u"r",  u"s", u"sh", u"st", u"t", u"v",  u"w"};
		static constexpr std::u16string_view ends[] = {u"a",  u"e",  u"i",  u"o",  u"u",  u"an", u"en",
		                                               u"in", u"on", u"ar", u"er", u"or", u"al", u"el"};
		constexpr int syllableCount = std::size(begins) * std::size(ends);
		std::vector<CGeneratedWord> words(count);
		for (int i = 0; i < count; ++i) {
			// Of ten words six are nouns, two verbs and two adjectives.
			words[i].PartOfSpeech = i % 10 < 6 ? 0 : i % 10 < 8 ? 1 : 2;
			// Writes i + 336 in base 336, lowest digit first, with one syllable for a digit; the
			// added 336 makes sure of at least two digits. For i = 0, 336 gives "ba" and the
			// remaining 1 gives "bra", together "babra".
			for (int rest = i + syllableCount; rest > 0; rest /= syllableCount) {
				words[i].Lemma += begins[rest % std::size(begins)];
				words[i].Lemma += ends[rest / std::size(begins) % std::size(ends)];
			}
		}
		std::ranges::shuffle(words, std::mt19937(1));
		return words;
	}
};
