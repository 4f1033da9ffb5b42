#pragma once

#include "base/Error.h"
#include "base/UnicodeSet.h"
#include "base/WordSet.h"

#include <cstdint>

// The characters and words that the engine's rules name, grouped by who uses them. Look here before you write a set of
// your own. Sets that are more than a list are built on those of the letters module when the engine is loaded.

// --- Errors that hosts see

inline constexpr CError
	ERR_DKT_INCOMPATIBLE_SOURCE_AND_TARGET_DICTIONARIES("ERR_DKT_INCOMPATIBLE_SOURCE_AND_TARGET_DICTIONARIES");
inline constexpr CError ERR_SEMBRA_ANALYSED_FRAGMENT_TOO_LARGE("ERR_SEMBRA_ANALYSED_FRAGMENT_TOO_LARGE");

// --- Names of lexical classes: lexical models give them to segments, dictionaries and rules refer to them

inline constexpr std::u16string_view LexicalClassNumber = u"#Number";
inline constexpr std::u16string_view LexicalClassRomanNumber = u"#RomanNumber";
inline constexpr std::u16string_view LexicalClassEnumeration = u"#Enumeration";
inline constexpr std::u16string_view LexicalClassForeignWord = u"#ForeignWord";
inline constexpr std::u16string_view LexicalClassUnknownWord = u"#UnknownWord";
inline constexpr std::u16string_view LexicalClassAcronym = u"#Acronym";
inline constexpr std::u16string_view LexicalClassURL = u"#URL";
inline constexpr std::u16string_view LexicalClassIgnorableBrackets = u"#IgnorableBrackets";
inline constexpr std::u16string_view LexicalClassUnknownName = u"#UnknownName";
inline constexpr std::u16string_view LexicalClassExpression = u"#Expression";
inline constexpr std::u16string_view LexicalClassPhoneNumber = u"#PhoneNumber";
inline constexpr std::u16string_view LexicalClassTemplateExpression = u"#TemplateExpression";
inline constexpr std::u16string_view LexicalClassUnbracketedProperName = u"#UnbracketedProperName";
inline constexpr std::u16string_view LexicalClassReference = u"#Reference";
inline constexpr std::u16string_view LexicalClassFormattedProperName = u"#FormattedProperName";
inline constexpr std::u16string_view LexicalClassHyphenoid = u"#Hyphenoid";

// --- Common to several

// A closing bracket stands at the place of its opening one.
inline constexpr std::u16string_view OpeningBrackets = u"([{<";
inline constexpr std::u16string_view ClosingBrackets = u")]}>";
inline constexpr char16_t IdeographicFullStop = u'\u3002';
inline constexpr std::u16string_view ParagraphSeparatorText = u"\u2029";

extern const CUnicodeSet InvisibleWordChars; // soft hyphen, zero-width space, stress mark
extern const CUnicodeSet WordDashesAndAccents;

// --- Text splitting and the lexical graph

extern const CUnicodeSet TextBreakChars;
extern const CUnicodeSet SplitterPunctuation;
extern const CUnicodeSet SpaceAndComma;

// --- Lexical models: numbers

extern const CUnicodeSet UnitSigns; // end a number, but don't belong to it
extern const CUnicodeSet TimesSigns;

extern const CUnicodeSet UpperRomanDigits;
extern const CUnicodeSet LowerRomanDigits;
extern const CUnicodeSet RomanJoiners;
extern const CUnicodeSet RomanNumberChars;
// 1 to 30; what looks like a larger one is more often a word: "mix".
inline constexpr CWordSet
	LowerRomanNumerals({u"i",   u"ii",   u"iii",   u"iv",   u"v",   u"vi",   u"vii",   u"viii",   u"ix",   u"x",
                        u"xi",  u"xii",  u"xiii",  u"xiv",  u"xv",  u"xvi",  u"xvii",  u"xviii",  u"xix",  u"xx",
                        u"xxi", u"xxii", u"xxiii", u"xxiv", u"xxv", u"xxvi", u"xxvii", u"xxviii", u"xxix", u"xxx"});
inline constexpr CWordSet CyrillicRomanNumerals({u"хх", u"ххх", u"Х", u"ХХ", u"ХХХ"});

// --- Lexical models: addresses

extern const CUnicodeSet LatinLetters;
extern const CUnicodeSet URLInnerSymbols;
extern const CUnicodeSet URLSymbols;
extern const CUnicodeSet URLChars;
extern const CUnicodeSet EmailChars;
inline constexpr CWordSet FileExtensions(
	{u"com",  u"org", u"biz",  u"net",   u"edu", u"gov", u"ru",  u"de",  u"uk",   u"рф",   u"ру",   u"doc",
     u"docx", u"htm", u"html", u"shtml", u"rtf", u"pdf", u"txt", u"chm", u"djvu", u"xml",  u"xls",  u"xlsx",
     u"csv",  u"ppt", u"wmf",  u"odt",   u"ods", u"rar", u"zip", u"jpg", u"jpeg", u"tif",  u"tiff", u"png",
     u"gif",  u"bmp", u"mp3",  u"mp4",   u"wav", u"wma", u"acc", u"mid", u"ogg",  u"mpg",  u"mpeg", u"avi",
     u"wmv",  u"swf", u"flv",  u"divx",  u"asf", u"mkv", u"exe", u"dll", u"bat",  u"java", u"aspx", u"php",
     u"ini",  u"dat", u"log",  u"conf",  u"cab", u"msi", u"inf", u"h",   u"cpp",  u"class"});

// --- Lexical models: punctuation, enumerations, words

extern const CUnicodeSet EmergencySymbols;
extern const CUnicodeSet OtherSymbolsExtended;
extern const CUnicodeSet AllPunctuation;
extern const CUnicodeSet MarkerChars; // mark an item of a list at the beginning of a line only
extern const CUnicodeSet EnumerationEndMarks;
extern const CUnicodeSet DoubleQuoteLikeChars;
extern const CUnicodeSet PunctuatorRunChars; // a long run of them is a line that separates paragraphs
extern const CUnicodeSet LongLineChars;
extern const CUnicodeSet FootnoteClosers;
extern const CUnicodeSet WordBoundaryChars;
inline constexpr CWordSet PunctuatorOperators({u"||", u"::", u":=", u"/=", u"*=", u"-=", u"+=", u"%=", u"!=", u"<=",
                                               u">=", u"=>", u"()", u"->", u"<-", u"//", u"/*", u"*/", u"+/-"});
inline constexpr std::u16string_view EmoticonClassName = u"Emoticon";
inline constexpr std::u16string_view PluralOpeningBrackets = u"(["; // "book(s)"
inline constexpr std::u16string_view PluralClosingBrackets = u")]";

// --- Sentence and bracket finding

extern const CUnicodeSet LineBreakChars;
extern const CUnicodeSet InitialQuotesAndDashes;
extern const CUnicodeSet SentenceEndMarks;
extern const CUnicodeSet ClosingQuoteMarks;
extern const CUnicodeSet TrailingPunctuation;
extern const CUnicodeSet ClauseEndMarks;
extern const CUnicodeSet PathSeparators;

// --- Lexical analyser

extern const CUnicodeSet AbbreviationStopMarks;
// Their full stops don't end a sentence.
inline constexpr CWordSet KnownAbbreviations({u"Mr.",  u"Mrs.", u"Ms.",    u"Messrs.", u"St.",  u"Dr.",   u"Prof.",
                                              u"Rev.", u"Св.",  u"Sen.",   u"Sgt.",    u"Cpt.", u"Nr.",   u"e.g.",
                                              u"e.c.", u"i.e.", u"h.e.",   u"q.v.",    u"vs.",  u"v.s.",  u"a.k.a.",
                                              u"esp.", u"viz.", u"cf.",    u"vol.",    u"ch.",  u"Proc.", u"Cont.",
                                              u"FIG.", u"т.е.", u"в т.ч.", u"т.ч.",    u"т.н.", u"напр.", u"т.к.",
                                              u"ул.",  u"д.",   u"корп.",  u"табл.",   u"стр.", u"ст.",   u"и.о.",
                                              u"pp.",  u"z.B.", u"d.i.",   u"d.h.",    u"d.s.", u"u.zw.", u"фиг."});
// Theirs often do.
inline constexpr CWordSet CompanyAbbreviations({u"etc.", u"Inc.", u"Co.", u"Ltd."});

// --- Lexical analyser: conversion of segments by their neighbours

extern const CUnicodeSet ConversionStopMarks;
extern const CUnicodeSet RussianOneLetterWords;
extern const CUnicodeSet LatinSingleLetters;
inline constexpr CWordSet LatinLetterA({u"a", u"A"});
inline constexpr CWordSet CyrillicLetterA({u"а", u"А"});
inline constexpr CWordSet HyphenAndClosers({u"-", u")", u"]"});
// A closing quote stands at the place of its opening one.
inline constexpr std::u16string_view OpeningQuoteChars = u"'\"«‘“‹";
inline constexpr std::u16string_view ClosingQuoteChars = u"'\"»’”›";

// --- Lexical analyser: merging of expressions

extern const CUnicodeSet QuoteLikeAccents;
extern const CUnicodeSet DegreeSigns;
extern const CUnicodeSet CompassLetters;
extern const CUnicodeSet MinuteSigns;
extern const CUnicodeSet SecondSigns;
extern const CUnicodeSet DigitsAndSpaces;
extern const CUnicodeSet DecimalMarks;
inline constexpr std::u16string_view TimesLetters = u"xXхХ"; // Latin and Cyrillic
inline constexpr CWordSet OperatorWords({u"+",  u"-",  u"+/-", u"±",   u"--", u"\u2010", u"\u2011", u"‒",   u"–",
                                         u"—",  u"―",  u"*",   u"x",   u"X",  u"х",      u"Х",      u"×",   u"·",
                                         u"†",  u"∗",  u"∙",   u"/",   u"÷",  u"\\",     u"<",      u">",   u"=",
                                         u"~",  u"^",  u"&",   u"&&",  u"|",  u"||",     u"::",     u":=",  u":-",
                                         u"==", u"!=", u"<=",  u">=",  u"=>", u"/=",     u"*=",     u"-=",  u"+=",
                                         u"%=", u"->", u"<-",  u"<->", u"←",  u"→",      u"↔",      u"...", u"…"});
inline constexpr CWordSet JoiningOperators({u"/", u"\\", u"&", u"*", u"+"});
inline constexpr CWordSet LongDashes({u"--", u"‒", u"–", u"—", u"―"});
inline constexpr CWordSet MathFunctionWords({u"max", u"min", u"log", u"mod", u"sin", u"tan", u"cot", u"%", u"°", u"ab",
                                             u"abs"});

// --- Lexical analyser: spelling correction

extern const CUnicodeSet DigitsAndJoiners;
extern const CUnicodeSet HyphenAndNot;

// --- Enumerations in lists

extern const CUnicodeSet BulletChars;
extern const CUnicodeSet EnumerationRomanDigits;
extern const CUnicodeSet EnumerationEndPunctuation;
extern const CUnicodeSet LineAndParagraphSeparators;
