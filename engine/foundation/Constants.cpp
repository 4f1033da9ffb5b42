/*
 * Defines the character sets that are declared in the header, either as plain lists or as unions
 * with sets of the letters module. Later unions take in earlier sets, so a character added to one
 * of those also reaches the sets built on it.
 */
#include "foundation/Constants.h"

#include "modules/letters/Letters.h"

// Built from top to bottom when the engine is loaded: a set stands below those that it is made of.

const CUnicodeSet InvisibleWordChars = u"\u00AD\u200B\u0301";
// Needs the letters module's sets; the characters of InvisibleWordChars are not added here.
const CUnicodeSet WordDashesAndAccents = LettersSets::DashPunctuationMarks | LettersSets::Accents;

const CUnicodeSet TextBreakChars = u"\r\n\t.?!\u3002\u2029\u2028";
const CUnicodeSet SplitterPunctuation = u";:-";
const CUnicodeSet SpaceAndComma = u" ,";

const CUnicodeSet UnitSigns = u"%$№£€—";
const CUnicodeSet TimesSigns = u"xхXХ…"; // Latin and Cyrillic letters
const CUnicodeSet UpperRomanDigits = u"IVXLCDM";
const CUnicodeSet LowerRomanDigits = u"ivxlcdm";
const CUnicodeSet RomanJoiners = u"-/";
// The joiners belong to it, so "XII-XIV" consists wholly of these characters. Membership says
// nothing about order: "IIV" passes as well.
const CUnicodeSet RomanNumberChars =
	LettersSets::LetterNumerals | RomanJoiners | UpperRomanDigits | LowerRomanDigits | u"хХ"; // Cyrillic letters, too

const CUnicodeSet LatinLetters = u"abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
const CUnicodeSet URLInnerSymbols = u"@*~-=_/\\&+%<>";
// URLInnerSymbols and six more: . : ? # $ !
const CUnicodeSet URLSymbols = u"@*~-=_./\\:?&+%#<>$!";
const CUnicodeSet URLChars = LatinLetters | Unicode::GetDigits() | URLSymbols | InvisibleWordChars;
// Takes the letters of the letters module, where URLChars takes only the 52 Latin ones.
const CUnicodeSet EmailChars = LettersSets::Letters | LettersSets::DecimalNumerals | u".!#$%&'*+-/=?^_`{|}~";

const CUnicodeSet EmergencySymbols = u"*ªº¹²³©®™";
const CUnicodeSet OtherSymbolsExtended = EmergencySymbols | LettersSets::OtherSymbols | u"¬@°";
const CUnicodeSet AllPunctuation = LettersSets::DashPunctuationMarks | LettersSets::OpenPunctuationMarks |
                                   LettersSets::ClosePunctuationMarks | LettersSets::InitialQuotePunctuationMarks |
                                   LettersSets::OtherPunctuationMarks;
const CUnicodeSet MarkerChars = u"*>^";
const CUnicodeSet EnumerationEndMarks = u".:)";
// Also holds combining marks, U+030B, U+030E and U+030F, which follow the letter that they belong
// to.
const CUnicodeSet DoubleQuoteLikeChars = u"\"\u02BA\u02DD\u02EE\u030B\u030E\u030F\u201C\u201D\u201E\u201F\u2033";
const CUnicodeSet PunctuatorRunChars = u".-*\\/()~=+…\u02DC\u223C\u223D\uFF5E";
const CUnicodeSet LongLineChars = LettersSets::DashPunctuationMarks | u"\u2500\u25AC";
const CUnicodeSet FootnoteClosers = u")]}>»";
const CUnicodeSet WordBoundaryChars = u" ,;:*?{}<>()[]@#\"«»“”„";

const CUnicodeSet LineBreakChars = u"\r\n\u2028";
const CUnicodeSet InitialQuotesAndDashes =
	LettersSets::InitialQuotePunctuationMarks | LettersSets::DashPunctuationMarks | u"-¡¿\"";
const CUnicodeSet SentenceEndMarks = u".!?\u3002";
// Primes count as closing quotes here. The straight double quote is also in
// InitialQuotesAndDashes, as it can open or close.
const CUnicodeSet ClosingQuoteMarks = u"\"'»’”′″";
const CUnicodeSet TrailingPunctuation = u",;:.?!)]}/";
// SentenceEndMarks with the semicolon and the colon added.
const CUnicodeSet ClauseEndMarks = u";:.!?\u3002";
const CUnicodeSet PathSeparators = u"/\\:;><\uFFFC";

// TrailingPunctuation without the closing square and curly brackets.
const CUnicodeSet AbbreviationStopMarks = u",;:.?!)/";

const CUnicodeSet ConversionStopMarks = u":;()].!?";
const CUnicodeSet RussianOneLetterWords = u"аяиовскг";
// Case matters: capital A is not in the set, while LatinLetterA lists both forms.
const CUnicodeSet LatinSingleLetters = u"aIs";

const CUnicodeSet QuoteLikeAccents = LettersSets::Accents | u"'\"´’”′″`‘";
// U+2070 is a superscript zero, which looks much like the degree sign.
const CUnicodeSet DegreeSigns = u"°\u2070";
const CUnicodeSet CompassLetters = u"NEWS";
const CUnicodeSet MinuteSigns = u"’'";
const CUnicodeSet SecondSigns = u"\"";
const CUnicodeSet DigitsAndSpaces = LettersSets::DecimalNumerals | LettersSets::SpaceSeparators;
// Holds the digits as well as the two marks, so "3.14" and "3,14" consist wholly of its
// characters.
const CUnicodeSet DecimalMarks = LettersSets::DecimalNumerals | u".,";

const CUnicodeSet DigitsAndJoiners = LettersSets::DecimalNumerals | u"&+";
const CUnicodeSet HyphenAndNot = u"-¬";

const CUnicodeSet BulletChars = u"*·•∙▪●○◊";
// Unlike RomanNumberChars, it has neither the joiners nor the Cyrillic letters.
const CUnicodeSet EnumerationRomanDigits = LowerRomanDigits | UpperRomanDigits;
const CUnicodeSet EnumerationEndPunctuation = LettersSets::ClosePunctuationMarks | u",.:;";
const CUnicodeSet LineAndParagraphSeparators = u"\u2028\u2029";
