#include "dictionary_writer/RegularExpressions.h"
#include "languages/Language.h"

void DescribeWordTypes(CLanguage& language)
{
	using enum TGrammarCategoryKind;
	language.AddCategory(ClassifyingForLexeme, u"NounType",
	                     {u"NoNounType", u"CommonNoun", u"ProperNoun", u"WholeSentence", u"Quotation", u"Parenthesis",
	                      u"ItemMark", u"Gap", u"BeforeNumber", u"AfterNumber", u"OfSeveralWords"});
	language.Header.BeforeNumberGrammeme = language.Grammar.Grammeme(u"BeforeNumber");
	language.Header.AfterNumberGrammeme = language.Grammar.Grammeme(u"AfterNumber");
	language.AddCategory(ClassifyingForLexeme, u"PronounType",
	                     {u"NoPronounType", u"Personal", u"Belonging", u"Reflexive", u"Demonstrative", u"Interrogative",
	                      u"Relative", u"Indefinite", u"Negative"});
	// Pronouns that need a clause behind them: «тот, кто спит», "what he said".
	language.AddCategory(ClassifyingForLexeme, u"Correlation",
	                     {u"Uncorrelated", u"BeforeRelativeClause", u"BeforeContactClause"});
	language.AddCategory(ClassifyingForLexeme, u"NumeralType", {u"NoNumeralType", u"Cardinal", u"Ordinal"});
	language.Header.NumberLikeGrammeme1 = language.Grammar.Grammeme(u"Cardinal");
	// Pronouns in front of a noun, auxiliary verbs, numerals by what they ask of their noun, titles, adjectives
	// without forms for their degrees, verbs that no dictionary lists, quotations by the mark at their end, nouns for
	// what isn't counted and for places that one is on and not in, adverbs that come early,
	// or between commas, "both" in "Tom and I both read", "all", which stands before "the" and "my", nouns for hours
	// and days, what is said of the subject again: "himself", "than" where a whole case stands behind it, and
	// "thousand" behind a number, «вот», adverbs that lead on to a clause, "then", and that stand before
	// "don't": "just".
	language.AddCategory(
		ClassifyingForLexicalClass, u"Use",
		{u"Independent", u"Attributive", u"Helping",    u"Single",        u"Few",           u"Many",
	     u"Much",        u"InDigits",    u"BeforeName", u"Ungraded",      u"Unlisted",      u"EndingInQuestion",
	     u"EndingInCry", u"Uncountable", u"Open",       u"BeforeVerb",    u"BehindQuality", u"BehindSubject",
	     u"Totalling",   u"Temporal",    u"InCommas",   u"EarlyInCommas", u"OfSubject",     u"BeforeStandard",
	     u"Multiplied",  u"Pointing",    u"LeadingOn",  u"BeforeDenial"});
	// Adverbs that tell the extent of a quality ("too old") or of anything ("almost old", "almost fell"), or its degree
	// ("more"), or bound an amount ("more than ten"); words that lead to a consequence ("so old that …", "such a book
	// that …"); and whether an adverb is compared by its form, like "faster".
	language.AddCategory(ClassifyingForLexicalClass, u"Extent",
	                     {u"OfNoExtent", u"OfExtent", u"OfExtentOfQualities", u"OfDegree", u"OfSuchExtent",
	                      u"OfSuchKind", u"OfSelection", u"OfBounds"});
	language.AddCategory(ClassifyingForLexicalClass, u"Comparison", {u"ComparedByWord", u"ComparedByForm"});
	language.Header.ProperNamePrefixGrammeme = language.Grammar.Grammeme(u"BeforeName");
	// Mostly it has no values that differ: a word only pays for a meaning that it seldom has. But «пятого марта» tells
	// when, though it has no preposition.
	language.AddCategory(LexicalSyntactic, u"Commonness", {u"AnyCommonness", u"TellingWhen"});
}

// With so few words in the dictionary, a short unknown one before a full stop is seldom an abbreviation: "away.". It
// must look like one. The usual abbreviations have a chapter of their own.
static void describeAcronyms(CLanguage& language)
{
	const std::u16string any = u"[ -\u052F\u2010-\u2026]*", noStop = u"[ -\\-/-\u052F\u2010-\u2026]";
	// Not what ends "don't", "it's", «в 1988-м» or «1990-е».
	const std::u16string letter = u"[A-Za-ce-ln-ru-zА-ЯЁа-дж-иклн-фц-э]";
	const std::u16string capital = u"[A-ZА-ЯЁ]", consonant = u"[b-df-hj-np-tv-xz]";
	// "NATO", but not what ends "I'm" and "I'll".
	const std::u16string notL = u"[ -km-\u052F\u2010-\u2026]", notLOrStop = u"[ -\\-/-km-\u052F\u2010-\u2026]";
	std::u16string pattern = u"[ -\\-/-ln-\u052F\u2010-\u2026]|" + notL + noStop + u"|l" + notLOrStop +
	                         u"|[ -\u052F\u2010-\u2026][ -\u052F\u2010-\u2026]" + any + noStop;
	for (const std::u16string& abbreviation : {
			 letter,                            // "J."
			 any + u"\\." + any,                // "p.m."
			 capital + u"[a-zа-яё]",            // "Th."
			 consonant + consonant + consonant, // "mgr."
		 })
		pattern += u"|" + abbreviation + u"\\.";
	language.Words({u"Noun", u"CommonNoun"}).Unusual().Rigid(u"#Acronym", {u"Unknown"}).Patterns = {
		DictionaryWriter::AddRegularExpression(language.Image, pattern)};
}

// Most new words are nouns. One with a capital, though no sentence begins there, names something.
static void describeCapitals(CLanguage& language, DictionaryWriter::CLexemeDescription& noun,
                             DictionaryWriter::CLexemeDescription& foreignWord)
{
	using CPenalties = DictionaryWriter::CCapitalization::CPenalties;
	const auto penalties = [](double ofSmallWord, double ofOthers) {
		const CQuality others = CQuality::FromReal(ofOthers);
		return CPenalties{CQuality::FromReal(ofSmallWord), others, others, others};
	};
	DictionaryWriter::CCapitalization& capitalization = language.Statistics.Capitalization;
	const auto add = [&](std::u16string_view partOfSpeech, const CPenalties& ofUnknownWords) {
		capitalization.PartsOfSpeech.push_back(
			{language.Grammar.Grammeme(partOfSpeech), TLemmaCapitalization::SpecialLexeme, ofUnknownWords});
	};
	add(u"Noun", {});
	add(u"Verb", penalties(-0.5, -3));
	add(u"Adjective", penalties(0, -3));
	add(u"Adverb", penalties(0, -3));

	// What a dictionary writes with a small letter has a capital only where a sentence begins: «Том» is no «том».
	for (const std::u16string_view partOfSpeech : {u"Noun", u"Verb", u"Adjective", u"Adverb"}) {
		capitalization.PartsOfSpeech.push_back({language.Grammar.Grammeme(partOfSpeech),
		                                        TLemmaCapitalization::Lowercase,
		                                        {.Propercase = CQuality::FromReal(-4)}});
	}

	const CPenalties ofThing = penalties(0, -1), ofName = penalties(-1, 0);
	const std::vector<DictionaryWriter::CClassDescription*>& meanings = foreignWord.LexicalVariants;
	capitalization.Lexemes.push_back({&noun, ofThing});
	capitalization.Lexemes.push_back({&foreignWord, {}, {{meanings[0], ofThing}, {meanings[1], ofName}}});
}

// Lexemes that stand for words no dictionary lists. The engine knows them by their lemmas.
void DescribeWordKinds(CLanguage& language)
{
	const CWords numeral = language.Words({u"Numeral", u"Cardinal"}).UsedAs(u"InDigits");
	numeral.Rigid(u"#Number", {u"AnyNumber"});
	numeral.Rigid(u"#Number", {u"Year"}).Patterns = {
		DictionaryWriter::AddRegularExpression(language.Image, u"(1[0-9]|20)[0-9][0-9]")};
	auto& time = numeral.Rigid(u"#Number", {u"ClockTime"});
	time.Patterns = {DictionaryWriter::AddRegularExpression(language.Image, u"[0-2]?[0-9]:[0-5][0-9]")};
	time.IsExclusivePattern = true; // nothing is counted so
	// Nothing is counted so: "I sleep".
	language.Words({u"Numeral", u"Ordinal"}).UsedAs(u"InDigits").Unusual().Rigid(u"#RomanNumber", {u"AnyNumber"});

	// The morphology may know such a word and tell its type, which the lexeme must have, too.
	const CWords unknown = language.Words({u"Noun", u"CommonNoun"});
	auto& unknownNoun = unknown.Rigid(u"#UnknownWord", {u"Unknown"});
	unknownNoun.IsTransliterated = true;
	describeCapitals(language, unknownNoun, unknown.Unusual().Rigid(u"#ForeignWord", {u"Unknown", u"Name"}));
	language.Words({u"Verb"}).UsedAs(u"Unlisted").Rigid(u"#UnknownWord", {u"UnknownProcess"});
	language.Words({u"Adjective"}).UsedAs(u"Ungraded").Rigid(u"#UnknownWord", {u"UnknownQuality"});
	language.Words({u"Adverb"}).Rigid(u"#UnknownWord", {u"UnknownManner"});
	describeAcronyms(language);
	language.Words({u"Noun", u"ProperNoun"}).Rigid(u"#UnknownName", {u"Name"}).IsTransliterated = true;

	const CWords ofSeveralWords = language.Words({u"Noun", u"OfSeveralWords"}).Unusual();
	ofSeveralWords.RigidAll({u"#UnbracketedProperName", u"#FormattedProperName"}, u"Name");
	ofSeveralWords.Rigid(u"#Hyphenoid", {u"Unknown"});

	const CWords noun = language.Words({u"Noun"});
	noun.Rigid(u"#Expression", {u"Sign"});
	noun.Unusual().Rigid(u"#TemplateExpression", {u"Book"}).Patterns = {
		DictionaryWriter::AddRegularExpression(language.Image, u"ISBN [0-9]+(-[0-9]+)+")};
	// A type of files: ".txt".
	noun.Rigid(u"#TemplateExpression", {u"Sign"}).Patterns = {
		DictionaryWriter::AddRegularExpression(language.Image, u"\\*?\\.[a-z][a-z0-9]*")};
	noun.Rigid(u"#URL", {u"Address"});
	noun.Rigid(u"#PhoneNumber", {u"Address"});
	noun.Rigid(u"#Reference", {u"Footnote"});
	language.Words({u"Noun", u"ItemMark"}).Rigid(u"#Enumeration", {u"ItemMark"});
	language.Words({u"Noun", u"Gap"}).Rigid(u"#EmergencyGap", {u"Gap"});

	// Signs that are read as words.
	noun.Rigid(u"$", {u"Dollar"});
	noun.Rigid(u"€", {u"Euro"});
	noun.Rigid(u"£", {u"Pound"});
	noun.Rigid(u"%", {u"Percent"});
}

// "3.5" and "1,000" are «3,5» and «1 000». A text is read in the first notation that it fits, so the own one comes
// first.
void DescribeNumberNotation(CLanguage& language, std::u16string_view beforeFraction,
                            std::u16string_view betweenThousands)
{
	using TSigns = std::pair<std::u16string_view, std::u16string_view>;
	const auto add = [&](const std::u16string& pattern, const std::u16string& notation) {
		language.Word(u"#Number")
			.ConversionRules.push_back({.Pattern = DictionaryWriter::AddRegularExpression(language.Image, pattern),
		                                .Notation = DictionaryWriter::AddRegularExpression(language.Image, notation)});
	};
	const auto fraction = [](std::u16string_view sign) {
		return u"<whole:[0-9]+>" + std::u16string(sign) + u"<fraction:[0-9]+>";
	};
	const auto thousands = [](std::u16string_view sign) {
		return u"<thousands:[1-9][0-9]?[0-9]?>" + std::u16string(sign) + u"<units:[0-9][0-9][0-9]>";
	};
	for (const auto& [point, comma] :
	     {TSigns(beforeFraction, betweenThousands), TSigns(u".", u","), TSigns(u",", u" ")}) {
		add(thousands(comma), thousands(betweenThousands));
		add(fraction(point), fraction(beforeFraction));
	}
}
