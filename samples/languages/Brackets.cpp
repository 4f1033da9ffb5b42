#include "dictionary/forms/Punctuator.h"
#include "languages/Language.h"

namespace {

// Where a sentence without an end is cut, if the options ask the network and not the n-grams.
void describeSentenceBreaks(CLanguage& language)
{
	DictionaryWriter::CSentenceBreakNetwork& breaks = language.Statistics.SentenceBreaks;
	breaks.Always = {.End = -3, .LinkLength = 0.25};
	breaks.Before(1).Gaps = {{u", ", {.End = 2, .LinkLength = 0.5}}, {u"; ", {.End = 4, .LinkLength = 1}}};
	breaks.After(1).Capitals[TLetterCase::FirstCapital] = {.End = 2};
	breaks.After(1).Grammemes[language.Grammar.Grammeme(u"Conjunction")] = {.End = 2, .LinkLength = 0.25};
	for (const std::u16string_view leaning : {u"Preposition", u"Conjunction"})
		breaks.Before(1).Grammemes[language.Grammar.Grammeme(leaning)] = {.End = -4, .LinkLength = -1};
}

// What may stand in sentences and between brackets.
struct CContents {
	// A name is a construction of its own, and stands only where it is listed.
	std::u16string Word = u"Word UnbracketedName FormattedName";
	// No full stop: it always ends a sentence. Whole sentences in brackets end the sentence around them, too.
	std::u16string Phrase = u"(Apostrophe? [" + Word +
	                        u" Comma Colon Semicolon Hyphen Dash Emoticon Quotation "
	                        u"OuterQuotation Parenthesis IgnorableQuotes IgnorableParentheses] Apostrophe?)";
	std::u16string WholeSentences = u"[QuotedSentence SentencesInParentheses]";
	// A speaker pauses, or the author tells who has asked. Where a new sentence can begin there, that is more likely.
	std::u16string Pause = u"(Ellipsis | [QuestionMark ExclamationMark] [Dash Hyphen Comma] | QuotedCry | "
						   u"QuestionInQuotes | CryInParentheses)";
	std::u16string Words = u"(" + Phrase + u" | " + Pause + u")+";
	// What is in brackets may begin and end in the middle of a sentence. Only its last stop can be that of the sentence
	// around it.
	std::u16string OneSentence = u"(Sentence | " + Words + u" SentenceStop)";
	std::u16string Sentences = OneSentence + u" [Sentence InterruptedSentence]*";
	std::u16string Excerpt = u"(" + Sentences + u")? " + Words;
};

// Each construction stands in the tree as a word of its own.
void describeServiceWords(CLanguage& language)
{
	const auto name = [&language](std::u16string_view lemma, std::u16string_view type, std::u16string_view meaning) {
		language.Words({u"Noun", type}).Rigid(lemma, {meaning});
	};
	name(u"#Sentence", u"WholeSentence", u"Sentence");
	name(u"#Quotation", u"Quotation", u"Quotation");
	const auto nameMarked = [&language](std::u16string_view lemma, std::u16string_view ending,
	                                    std::u16string_view meaning) {
		language.Words({u"Noun", u"Quotation"}).UsedAs(ending).Rigid(lemma, {meaning});
	};
	nameMarked(u"#QuotedQuestion", u"EndingInQuestion", u"QuotedQuestion");
	nameMarked(u"#QuotedCry", u"EndingInCry", u"QuotedCry");
	name(u"#Parenthesis", u"Parenthesis", u"Parenthesis");
	name(u"#Label", u"WholeSentence", u"Label");
	name(u"#Question", u"WholeSentence", u"Question");
	language.Words({u"Particle"}).Rigid(u"#IgnorableBrackets", {});
}

void describeWholeSentences(CLanguage& language, const CContents& contents)
{
	DictionaryWriter::CBracketedConstructions& constructions = language.BracketedConstructions;
	// The end of a sentence also ends the clauses in it, which have a comma elsewhere.
	const std::uint32_t comma = GetPunctuatorSet(language.Punctuator(u"Comma"));
	const std::uint32_t stop = GetPunctuatorSet(language.Punctuator(u"SentenceStop"));
	const auto addSentence = [&](std::u16string name, std::u16string content, std::u16string end) -> auto&
	{
		return constructions.Add({.Name = std::move(name),
		                          .Content = std::move(content),
		                          .RightBracket = std::move(end),
		                          .Lexeme = &language.Word(u"#Sentence"),
		                          .Capitalization = SembraEngine::TC_FirstCap,
		                          .IsMainSentence = true,
		                          .MaxWordCount = 150,
		                          .LeftAbsorbedPunctuators = comma,
		                          .RightAbsorbedPunctuators = comma | stop});
	};
	// What stands by itself on a page or a button, without capital or full stop. Texts are never read as that.
	constructions.Add({.Name = u"Label",
	                   .Content = contents.Phrase + u"+",
	                   .Lexeme = &language.Word(u"#Label"),
	                   .IsMainSentence = true,
	                   .ShouldUseInSynthesis = true,
	                   .MaxWordCount = 0,
	                   .RightAbsorbedPunctuators = comma});
	addSentence(u"Sentence", contents.Phrase + u"* " + contents.WholeSentences + u"?", u"SentenceStop")
		.ShouldUseInSynthesis = true;
	// The mark tells it where no word does: «Девочка спит?»
	auto& question = addSentence(u"Question", contents.Phrase + u"+", u"QuestionMark");
	question.Lexeme = &language.Word(u"#Question");
	question.ShouldUseInSynthesis = true;
	question.Quality = CQuality::FromReal(0.1);
	// A heading, an item of a list, or a sentence that somebody forgot to end.
	auto& openSentence = addSentence(u"OpenSentence", contents.Phrase + u"+", u"SentenceEnd");
	openSentence.MaxWordCount = 100;
	openSentence.ShouldUseInSynthesis = true;
	// A quotation of several sentences is divided like any other text, so a mark may lack its partner. And a stop
	// before a comma belongs to an abbreviation that the dictionary lacks.
	const std::u16string interruption = u"(" + contents.Pause +
	                                    u" | [QuestionMark ExclamationMark]? ClosingQuote | OpeningQuote"
	                                    u" | SentenceStop ClosingQuote? [Comma Semicolon])";
	auto& interrupted = addSentence(u"InterruptedSentence",
	                                u"(" + contents.Phrase + u"* " + interruption + u")+ " + contents.Phrase + u"* " +
	                                    contents.WholeSentences + u"?",
	                                u"SentenceStop");
	interrupted.ShouldUseInSynthesis = true;
	interrupted.Quality = CQuality::FromReal(-10);
	// "The girl asked: 'Does the dog sleep?'": the mark belongs to the quotation, and the sentence has none of its own.
	constructions.Add({.Name = u"SentenceWithMarkInQuotes",
	                   .Content = u"(" + contents.Phrase + u"+ [Comma Colon])? [QuestionInQuotes QuotedCry]",
	                   .Lexeme = &language.Word(u"#Sentence"),
	                   .Capitalization = SembraEngine::TC_FirstCap,
	                   .IsMainSentence = true,
	                   .ShouldUseInSynthesis = true,
	                   .MaxWordCount = 150});
	auto& firstQuoted = addSentence(u"FirstQuotedSentence", contents.Phrase + u"+", u"SentenceStop");
	firstQuoted.LeftBracket = u"OpeningQuote";
	firstQuoted.ShouldUseInSynthesis = true;
	// In a translation its stop is that of the source, which the end of any other sentence has already.
	auto& lastTranslated = addSentence(u"LastQuotedTranslation", contents.Phrase + u"+", u"ClosingQuote");
	lastTranslated.ShouldUseInSynthesis = true;
	lastTranslated.MaxWordCount = 0;
	lastTranslated.RightAbsorbedPunctuators = comma;
	addSentence(u"LastQuotedSentence", contents.Words + u" SentenceStop ClosingQuote?", u"ClosingQuote");
}

void describeQuotationsAndParentheses(CLanguage& language, const CContents& contents)
{
	DictionaryWriter::CBracketedConstructions& constructions = language.BracketedConstructions;
	constructions.Add({.Name = u"Quotation",
	                   .Content = contents.Words,
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = &language.Word(u"#Quotation"),
	                   .Capitalization = SembraEngine::TC_FirstCap,
	                   .ShouldUseInSynthesis = true,
	                   .RightAbsorbedPunctuators = GetPunctuatorSet(language.Punctuator(u"FullStop"))});
	constructions.Add({.Name = u"Parenthesis",
	                   .Content = contents.Excerpt,
	                   .LeftBracket = u"OpeningParenthesis",
	                   .RightBracket = u"ClosingParenthesis",
	                   .Lexeme = &language.Word(u"#Parenthesis"),
	                   .ShouldUseInSynthesis = true});
	constructions.Add({.Name = u"QuotedCry",
	                   .Content = contents.Words + u" ExclamationMark",
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = &language.Word(u"#QuotedCry"),
	                   .ShouldUseInSynthesis = true});
	constructions.Add({.Name = u"QuestionInQuotes",
	                   .Content = contents.Words + u" QuestionMark",
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = &language.Word(u"#QuotedQuestion"),
	                   .ShouldUseInSynthesis = true});
	constructions.Add({.Name = u"CryInParentheses",
	                   .Content = contents.Excerpt + u" [QuestionMark ExclamationMark]",
	                   .LeftBracket = u"OpeningParenthesis",
	                   .RightBracket = u"ClosingParenthesis",
	                   .Lexeme = &language.Word(u"#Parenthesis")});
	// Two marks that look alike are written as one: «the film «Cats».
	const auto addSharing = [&](std::u16string name, std::u16string content) {
		constructions.Add({.Name = std::move(name),
		                   .Content = std::move(content),
		                   .LeftBracket = u"OpeningQuote",
		                   .RightBracket = u"ClosingQuote",
		                   .BracketVariants = {{u"«", u"»"}},
		                   .Lexeme = &language.Word(u"#Quotation"),
		                   .RightBracketCanBeShared = true});
	};
	addSharing(u"OuterQuotation", u"[" + contents.Word + u"]+ InnerQuotation");
	addSharing(u"InnerQuotation", u"[" + contents.Word + u" Hyphen]+");
}

void describeIgnorableBrackets(CLanguage& language, const CContents& contents)
{
	DictionaryWriter::CBracketedConstructions& constructions = language.BracketedConstructions;
	// Words may be set off and still play their part in the sentence: "the (old) cat sleeps".
	constructions.Add({.Name = u"IgnorableQuotes",
	                   .Content = contents.Phrase + u"+",
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = &language.Word(u"#IgnorableBrackets")});
	constructions.Add({.Name = u"IgnorableParentheses",
	                   .Content = contents.Phrase + u"+",
	                   .LeftBracket = u"OpeningParenthesis",
	                   .RightBracket = u"ClosingParenthesis",
	                   .Lexeme = &language.Word(u"#IgnorableBrackets")});
}

void describeSentencesInBrackets(CLanguage& language, const CContents& contents)
{
	DictionaryWriter::CBracketedConstructions& constructions = language.BracketedConstructions;
	constructions.Add({.Name = u"QuotedSentence",
	                   .Content = contents.OneSentence,
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = &language.Word(u"#Quotation"),
	                   .ShouldUseInSynthesis = true,
	                   .PunctuatorsMovedUnderRightBracket = {u"SentenceStop"}});
	constructions.Add({.Name = u"SentencesInParentheses",
	                   .Content = contents.Sentences,
	                   .LeftBracket = u"OpeningParenthesis",
	                   .RightBracket = u"ClosingParenthesis",
	                   .Lexeme = &language.Word(u"#Parenthesis"),
	                   .ShouldUseInSynthesis = true,
	                   .PunctuatorsMovedUnderRightBracket = {u"SentenceStop"}});
}

// Names have no brackets: capitals or another type set them off.
void describeNamesWithoutBrackets(CLanguage& language)
{
	DictionaryWriter::CBracketedConstructions& constructions = language.BracketedConstructions;
	constructions.Add({.Name = u"UnbracketedName",
	                   .Content = u"[Word Hyphen]+",
	                   .Lexeme = &language.Word(u"#UnbracketedProperName"),
	                   .Capitalization = SembraEngine::TC_AllFirstCap,
	                   .IsAllowedWithNormalLexeme = true,
	                   .ShouldUseInSynthesis = true});
	constructions.Add({.Name = u"FormattedName",
	                   .Content = u"[Word Hyphen]+",
	                   .Lexeme = &language.Word(u"#FormattedProperName"),
	                   .Capitalization = SembraEngine::TC_AllFirstCap,
	                   .IsAllowedWithNormalLexeme = true,
	                   .ShouldUseInSynthesis = true});
}

} // namespace

// What may stand between punctuators: sentences, quotations and parentheses, one inside the other.
void DescribeBrackets(CLanguage& language)
{
	const CContents contents;
	describeServiceWords(language);
	describeWholeSentences(language, contents);
	describeQuotationsAndParentheses(language, contents);
	describeIgnorableBrackets(language, contents);
	describeSentencesInBrackets(language, contents);
	describeNamesWithoutBrackets(language);
	describeSentenceBreaks(language);
}

void DescribeStopsInQuotations(CLanguage& language)
{
	// Only translations are written so: a text may go on behind its quotation marks. Together they are better than the
	// usual pair, and each alone is worse.
	DictionaryWriter::CBracketedConstructions& constructions = language.BracketedConstructions;
	constructions.Add({.Name = u"QuotationAtEnd",
	                   .Content = u"[Word Comma Colon Semicolon Hyphen Dash Quotation Parenthesis]+",
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = &language.Word(u"#Quotation"),
	                   .Capitalization = SembraEngine::TC_FirstCap,
	                   .ShouldUseInSynthesis = true,
	                   .MaxWordCount = 0,
	                   .Quality = CQuality::FromReal(2)});
	constructions.Add({.Name = u"SentenceWithQuotationAtEnd",
	                   .Content = u"([Word Comma Hyphen Dash Quotation Parenthesis]+ [Comma Colon])? QuotationAtEnd",
	                   .Lexeme = &language.Word(u"#Sentence"),
	                   .Capitalization = SembraEngine::TC_FirstCap,
	                   .IsMainSentence = true,
	                   .ShouldUseInSynthesis = true,
	                   .MaxWordCount = 0,
	                   .Quality = CQuality::FromReal(-0.5)});
}
