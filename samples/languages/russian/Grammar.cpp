#include "languages/russian/Russian.h"

// Categories and grammemes are called as in the morphology's lexicon, which tells the forms of the words.
void Russian::DescribeGrammar(CLanguage& russian)
{
	using enum TGrammarCategoryKind;

	russian.Header.PartOfSpeechCategory =
		russian.Grammar.AddCategory({u"PartOfSpeech",
	                                 ClassifyingForLexeme,
	                                 {u"Noun", u"Verb", u"Adjective", u"Adverb", u"Pronoun", u"Numeral", u"Preposition",
	                                  u"Conjunction", u"Particle", u"Interjection", u"Predicative", u"Prefix"}});
	DescribeWordTypes(russian);
	// How a number is read, as far as its noun can tell: «1 книга» and «21 книга», «3 книги», «5 книг».
	russian.AddCategory(ClassifyingForLexeme, u"Digits",
	                    {u"AnyDigits", u"DigitOne", u"LikeOne", u"LikeTwo", u"LikeFive"});

	// «Два ночных клуба»: a form of nouns of several words.
	russian.AddCategory(ClassifyingForLexeme, u"Paucity", {u"AfterAnyNumber", u"AfterFew"});

	russian.Header.SecondNGramCategory = russian.AddCategory(
		Morphological, u"Case",
		{u"ZeroCase", u"Nominative", u"Genitive", u"Dative", u"Accusative", u"Instrumental", u"Prepositional"});
	russian.Header.SecondNGramFallbackGrammeme = russian.Grammar.Grammeme(u"ZeroCase");
	russian.AddCategory(Morphological, u"Number", {u"NoNumber", u"Singular", u"Plural"});
	russian.AddCategory(Morphological, u"Person", {u"NoPerson", u"FirstPerson", u"SecondPerson", u"ThirdPerson"});
	russian.AddCategory(Morphological, u"Gender", {u"NoGender", u"Masculine", u"Feminine", u"Neuter"});
	russian.AddCategory(Morphological, u"Animacy", {u"NoAnimacy", u"Animate", u"Inanimate"});
	russian.AddCategory(Morphological, u"Aspect", {u"NeutralAspect", u"Imperfective", u"Perfective"});
	russian.AddCategory(Morphological, u"VerbForm",
	                    {u"NoVerbForm", u"Finite", u"Infinitive", u"Participle", u"Gerund"});
	russian.AddCategory(Morphological, u"Mood", {u"NoMood", u"Indicative", u"Imperative"});
	russian.AddCategory(Morphological, u"Tense", {u"NoTense", u"Present", u"Past", u"Future"});
	russian.AddCategory(Morphological, u"Voice", {u"Active", u"Passive"});
	russian.AddCategory(Morphological, u"Degree", {u"NoDegree", u"Positive", u"Comparative", u"Superlative"});
	russian.AddCategory(Morphological, u"AdjectiveForm", {u"NoAdjectiveForm", u"Full", u"Short"});
	russian.AddCategory(Morphological, u"PronounForm", {u"NoPronounForm", u"Free", u"AfterPreposition"});
}
