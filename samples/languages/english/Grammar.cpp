#include "languages/english/English.h"

// Categories and grammemes are called as in the morphology's lexicon, which tells the forms of the words.
void English::DescribeGrammar(CLanguage& english)
{
	using enum TGrammarCategoryKind;

	english.Header.PartOfSpeechCategory =
		english.Grammar.AddCategory({u"PartOfSpeech",
	                                 ClassifyingForLexeme,
	                                 {u"Noun", u"Verb", u"Adjective", u"Adverb", u"Pronoun", u"Article", u"Numeral",
	                                  u"Preposition", u"Conjunction", u"Particle", u"Interjection", u"Prefix"}});
	DescribeWordTypes(english);

	english.Header.SecondNGramCategory = english.AddCategory(
		Morphological, u"Case", {u"ZeroCase", u"Common", u"Possessive", u"Nominative", u"Objective"});
	english.Header.SecondNGramFallbackGrammeme = english.Grammar.Grammeme(u"ZeroCase");
	english.AddCategory(Morphological, u"Number", {u"NoNumber", u"Singular", u"Plural"});
	english.AddCategory(Morphological, u"Person", {u"NoPerson", u"FirstPerson", u"SecondPerson", u"ThirdPerson"});
	english.AddCategory(Morphological, u"Gender", {u"NoGender", u"Masculine", u"Feminine", u"Neuter"});
	english.AddCategory(Morphological, u"Animacy", {u"NoAnimacy", u"Animate", u"Inanimate"});
	english.AddCategory(Morphological, u"VerbForm",
	                    {u"NoVerbForm", u"Finite", u"Infinitive", u"Participle", u"Gerund"});
	english.AddCategory(Morphological, u"Mood", {u"NoMood", u"Indicative", u"Imperative"});
	english.AddCategory(Morphological, u"Tense", {u"NoTense", u"Present", u"Past"});
	english.AddCategory(Morphological, u"Voice", {u"Active", u"Passive"});
	english.AddCategory(Morphological, u"Degree", {u"NoDegree", u"Positive", u"Comparative", u"Superlative"});

	// The morphology knows nothing of this one. A teacher is "he" or "she", a cat may also be "it".
	english.AddCategory(ClassifyingForLexicalClass, u"Sex",
	                    {u"Sexless", u"Male", u"Female", u"EitherSex", u"UnseenSex", u"AnySex"});
}
