#pragma once

#include "dictionary_writer/Dictionary.h"

class CVocabulary;
class CWords;

// The dictionary of a language while its grammar is told, with what all languages have in common. Everything has a
// name, and chapters refer to each other by names alone.
class CLanguage : public DictionaryWriter::CDictionary {
public:
	using CClass = DictionaryWriter::CClassDescription;
	using TNames = std::initializer_list<std::u16string_view>;

	// The vocabulary is a folder of outlines.
	CLanguage(std::uint16_t language, std::u16string_view version, std::u16string_view vocabulary);
	~CLanguage();

	// The first grammeme holds where a word says nothing of the category.
	TGrammarCategory AddCategory(TGrammarCategoryKind kind, std::u16string_view name, TNames grammemes);

	std::int32_t Punctuator(std::u16string_view name) const;

	// Semantic classes, each more special than the one above it.
	void AddMeanings(std::u16string_view parent, TNames names);
	CClass& Meaning(std::u16string_view name) { return findClass(name, CClass::TType::Semantic); }

	// Words with a part of speech and other grammemes in common.
	CWords Words(std::span<const std::u16string_view> grammemes);
	CWords Words(TNames grammemes);
	// The first one with this lemma.
	DictionaryWriter::CLexemeDescription& Word(std::u16string_view lemma);
	// One meaning of a word, called like both: "bank/Riverside". What the language does with a word in this meaning
	// belongs to it.
	CClass& LexicalClass(std::u16string_view name) { return findClass(name, CClass::TType::Lexical); }
	bool Knows(std::u16string_view lexicalClass) const { return classes.contains(lexicalClass); }
	// Of a noun or a pronoun: where nothing tells what is meant, it is something else.
	void MeansSeldom(std::u16string_view lexicalClass);
	// Of any word, in what is read and in translations.
	void IsRarer(const CClass& lexicalClass, double penalty);

	// Words that tagged text takes for another kind: what follows what was counted with that.
	std::vector<std::pair<const DictionaryWriter::CLexemeDescription*, std::u16string>> CountedAs;
	void CountAs(std::u16string_view lexicalClass, std::u16string kind);

	// What may begin a sentence: "But he sleeps."
	std::vector<CClass*> Openings;

	// What its outlines tell.
	std::unique_ptr<CVocabulary> Vocabulary;

private:
	friend class CWords;
	std::map<std::u16string, CClass*, std::less<>> classes;
	std::map<std::pair<std::u16string, std::vector<TGrammeme>>, DictionaryWriter::CLexemeDescription*> lexemes;

	CClass& addClass(CClass description);
	CClass& findClass(std::u16string_view name, CClass::TType type);
};

// Adds words: noun(u"bank", {u"Riverside", u"MoneyHouse"}) for a lemma and what it can mean.
class CWords {
public:
	DictionaryWriter::CLexemeDescription& operator()(std::u16string_view lemma, CLanguage::TNames meanings) const;
	// The same words with a grammeme of the category Use, which no form shows.
	CWords UsedAs(std::u16string_view grammeme) const;
	// Words that a translation leaves to others with the same meaning, unless only these fit: "Dr." beside "doctor".
	CWords Unusual() const;
	// Words with one form, which the morphology need not know: "e.g.".
	CWords OfOneForm() const;
	// Does the dictionary have such a word?
	bool Include(std::u16string_view lemma) const;
	// A word that the dictionary may have already, in one more meaning. The last argument is what it needs beside it to
	// mean this, and belongs to the name of its class then: "look after/LookingAfter".
	DictionaryWriter::CLexemeDescription& Mean(std::u16string_view lemma, std::u16string_view meaning,
	                                           std::u16string_view company = {}) const;
	DictionaryWriter::CLexemeDescription& Rigid(std::u16string_view lemma, CLanguage::TNames meanings) const
	{
		return OfOneForm()(lemma, meanings);
	}
	void RigidAll(CLanguage::TNames lemmas, std::u16string_view meaning) const
	{
		for (const std::u16string_view lemma : lemmas)
			Rigid(lemma, {meaning});
	}
	// Each of them with its meaning: {u"Jan.", u"January"}.
	void RigidEach(std::initializer_list<std::pair<std::u16string_view, std::u16string_view>> words) const
	{
		for (const auto& [lemma, meaning] : words)
			Rigid(lemma, {meaning});
	}
	// A word that the morphology lacks; its endings tell its forms.
	DictionaryWriter::CLexemeDescription& Guessed(std::u16string_view lemma, CLanguage::TNames meanings) const
	{
		DictionaryWriter::CLexemeDescription& lexeme = Rigid(lemma, meanings);
		lexeme.IsWaitingForMorphology = true;
		return lexeme;
	}
	// For a meaning that has a word already, which a translation takes unless a rule prefers this one: "an" beside "a".
	DictionaryWriter::CLexemeDescription& Another(std::u16string_view lemma, std::u16string_view lexicalClass) const;
	// One more form of a word that the morphology lacks: «дня рождения».
	DictionaryWriter::CLexemeDescription& AnotherForm(std::u16string_view text, CLanguage::CClass& lexicalClass) const;
	// A word that means the same as a word of another part of speech: "sleep", what somebody does who sleeps.
	DictionaryWriter::CLexemeDescription& Derive(std::u16string_view lemma, std::u16string_view lexicalClass) const;
	// A noun for what a verb says. Where a tense is meant, a translation takes the verb.
	DictionaryWriter::CLexemeDescription& Nominalize(std::u16string_view lemma, std::u16string_view lexicalClass) const;

private:
	friend class CLanguage;
	CWords(CLanguage& language, std::vector<TGrammeme> grammemes) : language(language), grammemes(std::move(grammemes))
	{
	}

	CLanguage& language;
	const std::vector<TGrammeme> grammemes;
	std::vector<TGrammeme> use;
	bool isUsual = true;
	bool hasForms = true; // they come from the morphology

	CLanguage::CClass variantOf(std::u16string_view meaning) const;
	CLanguage::CClass& addVariant(std::u16string_view word, CLanguage::CClass variant) const;
	DictionaryWriter::CLexemeDescription& add(std::u16string_view lemma, std::vector<CLanguage::CClass> meanings) const;
};

// The chapters that all languages share.
void DescribeMeanings(CLanguage& language);
void DescribeRoles(CLanguage& language);
void DescribeCommonPunctuation(CLanguage& language);
void DescribeWordTypes(CLanguage& language); // categories for the grammar
void DescribeWordKinds(CLanguage& language); // needs the grammar
// How the language writes numbers: the signs before a fraction and between thousands.
void DescribeNumberNotation(CLanguage& language, std::u16string_view beforeFraction,
                            std::u16string_view betweenThousands);
void DescribeBrackets(CLanguage& language); // needs the grammar and the punctuation
// Behind these: a quotation at the end of a sentence encloses its full stop.
void DescribeStopsInQuotations(CLanguage& language);
void DescribeTopics(CLanguage& language); // needs the words
void DescribeLinkWeights(CLanguage& language);
