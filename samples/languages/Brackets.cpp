#include "dictionary/forms/Punctuator.h"
#include "languages/Language.h"

// Where a sentence without an end is cut, if the options ask the network and not the n-grams.
static void describeSentenceBreaks(CLanguage& language)
{
	DictionaryWriter::CSentenceBreakNetwork& breaks = language.Statistics.SentenceBreaks;
	breaks.Always = {.End = -3, .LinkLength = 0.25};
	breaks.Before(1).Gaps = {{u", ", {.End = 2, .LinkLength = 0.5}}, {u"; ", {.End = 4, .LinkLength = 1}}};
	breaks.After(1).Capitals[TLetterCase::FirstCapital] = {.End = 2};
	breaks.After(1).Grammemes[language.Grammar.Grammeme(u"Conjunction")] = {.End = 2, .LinkLength = 0.25};
	for (const std::u16string_view leaning : {u"Preposition", u"Conjunction"})
		breaks.Before(1).Grammemes[language.Grammar.Grammeme(leaning)] = {.End = -4, .LinkLength = -1};
}

// What may stand between punctuators: sentences, quotations and parentheses, one inside the other.
void DescribeBrackets(CLanguage& language)
{
	using SembraEngine::TC_FirstCap;

	const auto name = [&language](std::u16string_view lemma, std::u16string_view type, std::u16string_view meaning) {
		return &language.Words({u"Noun", type}).Rigid(lemma, {meaning});
	};
	const auto* const sentence = name(u"#Sentence", u"WholeSentence", u"Sentence");
	const auto* const quotation = name(u"#Quotation", u"Quotation", u"Quotation");
	const auto nameMarked = [&language](std::u16string_view lemma, std::u16string_view ending,
	                                    std::u16string_view meaning) {
		return &language.Words({u"Noun", u"Quotation"}).UsedAs(ending).Rigid(lemma, {meaning});
	};
	const auto* const quotedQuestion = nameMarked(u"#QuotedQuestion", u"EndingInQuestion", u"QuotedQuestion");
	const auto* const quotedCry = nameMarked(u"#QuotedCry", u"EndingInCry", u"QuotedCry");
	const auto* const parenthesis = name(u"#Parenthesis", u"Parenthesis", u"Parenthesis");

	DictionaryWriter::CBracketedConstructions& constructions = language.BracketedConstructions;
	// The end of a sentence also ends the clauses in it, which have a comma elsewhere.
	const std::uint32_t comma = GetPunctuatorSet(language.Punctuator(u"Comma"));
	const std::uint32_t stop = GetPunctuatorSet(language.Punctuator(u"SentenceStop"));
	const auto addSentence = [&](std::u16string name, std::u16string content, std::u16string end) -> auto&
	{
		return constructions.Add({.Name = std::move(name),
		                          .Content = std::move(content),
		                          .RightBracket = std::move(end),
		                          .Lexeme = sentence,
		                          .Capitalization = TC_FirstCap,
		                          .IsMainSentence = true,
		                          .MaxWordCount = 150,
		                          .RightAbsorbedPunctuators = comma | stop});
	};
	// A name is a construction of its own, and stands only where it is listed.
	const std::u16string word = u"Word UnbracketedName FormattedName";
	// No full stop: it always ends a sentence. Whole sentences in brackets end the sentence around them, too.
	const std::u16string phrase = u"(Apostrophe? [" + word +
	                              u" Comma Colon Semicolon Hyphen Dash Emoticon Quotation "
	                              u"OuterQuotation Parenthesis IgnorableQuotes IgnorableParentheses] Apostrophe?)";
	// What stands by itself on a page or a button, without capital or full stop. Texts are never read as that.
	constructions.Add({.Name = u"Label",
	                   .Content = phrase + u"+",
	                   .Lexeme = name(u"#Label", u"WholeSentence", u"Label"),
	                   .IsMainSentence = true,
	                   .ShouldUseInSynthesis = true,
	                   .MaxWordCount = 0,
	                   .RightAbsorbedPunctuators = comma});
	const std::u16string wholeSentences = u"[QuotedSentence SentencesInParentheses]";
	addSentence(u"Sentence", phrase + u"* " + wholeSentences + u"?", u"SentenceStop").ShouldUseInSynthesis = true;
	// The mark tells it where no word does: «Девочка спит?»
	auto& question = addSentence(u"Question", phrase + u"+", u"QuestionMark");
	question.Lexeme = name(u"#Question", u"WholeSentence", u"Question");
	question.ShouldUseInSynthesis = true;
	question.Quality = CQuality::FromReal(0.1);
	// A heading, an item of a list, or a sentence that somebody forgot to end.
	auto& openSentence = addSentence(u"OpenSentence", phrase + u"+", u"SentenceEnd");
	openSentence.MaxWordCount = 100;
	openSentence.ShouldUseInSynthesis = true;
	// A speaker pauses, or the author tells who has asked. Where a new sentence can begin there, that is more likely.
	const std::u16string pause = u"(Ellipsis | [QuestionMark ExclamationMark] [Dash Hyphen Comma] | QuotedCry | "
								 u"QuestionInQuotes | CryInParentheses)";
	// A quotation of several sentences is divided like any other text, so a mark may lack its partner. And a stop
	// before a comma belongs to an abbreviation that the dictionary lacks.
	const std::u16string interruption = u"(" + pause +
	                                    u" | [QuestionMark ExclamationMark]? ClosingQuote | OpeningQuote"
	                                    u" | SentenceStop ClosingQuote? [Comma Semicolon])";
	auto& interrupted = addSentence(
		u"InterruptedSentence", u"(" + phrase + u"* " + interruption + u")+ " + phrase + u"* " + wholeSentences + u"?",
		u"SentenceStop");
	interrupted.ShouldUseInSynthesis = true;
	interrupted.Quality = CQuality::FromReal(-10);
	// "The girl asked: 'Does the dog sleep?'": the mark belongs to the quotation, and the sentence has none of its own.
	constructions.Add({.Name = u"SentenceWithMarkInQuotes",
	                   .Content = u"(" + phrase + u"+ [Comma Colon])? [QuestionInQuotes QuotedCry]",
	                   .Lexeme = sentence,
	                   .Capitalization = TC_FirstCap,
	                   .IsMainSentence = true,
	                   .ShouldUseInSynthesis = true,
	                   .MaxWordCount = 150});
	const std::u16string words = u"(" + phrase + u" | " + pause + u")+";
	auto& firstQuoted = addSentence(u"FirstQuotedSentence", phrase + u"+", u"SentenceStop");
	firstQuoted.LeftBracket = u"OpeningQuote";
	firstQuoted.ShouldUseInSynthesis = true;
	// In a translation its stop is that of the source, which the end of any other sentence has already.
	auto& lastTranslated = addSentence(u"LastQuotedTranslation", phrase + u"+", u"ClosingQuote");
	lastTranslated.ShouldUseInSynthesis = true;
	lastTranslated.MaxWordCount = 0;
	lastTranslated.RightAbsorbedPunctuators = comma;
	addSentence(u"LastQuotedSentence", words + u" SentenceStop ClosingQuote?", u"ClosingQuote");

	// What is in brackets may begin and end in the middle of a sentence. Only its last stop can be that of the sentence
	// around it.
	const std::u16string oneSentence = u"(Sentence | " + words + u" SentenceStop)";
	const std::u16string sentences = oneSentence + u" [Sentence InterruptedSentence]*";
	const std::u16string excerpt = u"(" + sentences + u")? " + words;
	constructions.Add({.Name = u"Quotation",
	                   .Content = words,
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = quotation,
	                   .Capitalization = TC_FirstCap,
	                   .ShouldUseInSynthesis = true,
	                   .RightAbsorbedPunctuators = GetPunctuatorSet(language.Punctuator(u"FullStop"))});
	constructions.Add({.Name = u"Parenthesis",
	                   .Content = excerpt,
	                   .LeftBracket = u"OpeningParenthesis",
	                   .RightBracket = u"ClosingParenthesis",
	                   .Lexeme = parenthesis,
	                   .ShouldUseInSynthesis = true});
	const std::u16string cry = u" [QuestionMark ExclamationMark]";
	constructions.Add({.Name = u"QuotedCry",
	                   .Content = words + u" ExclamationMark",
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = quotedCry,
	                   .ShouldUseInSynthesis = true});
	constructions.Add({.Name = u"QuestionInQuotes",
	                   .Content = words + u" QuestionMark",
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = quotedQuestion,
	                   .ShouldUseInSynthesis = true});
	constructions.Add({.Name = u"CryInParentheses",
	                   .Content = excerpt + cry,
	                   .LeftBracket = u"OpeningParenthesis",
	                   .RightBracket = u"ClosingParenthesis",
	                   .Lexeme = parenthesis});
	// Two marks that look alike are written as one: «the film «Cats».
	const auto addSharing = [&](std::u16string name, std::u16string content) {
		constructions.Add({.Name = std::move(name),
		                   .Content = std::move(content),
		                   .LeftBracket = u"OpeningQuote",
		                   .RightBracket = u"ClosingQuote",
		                   .BracketVariants = {{u"«", u"»"}},
		                   .Lexeme = quotation,
		                   .RightBracketCanBeShared = true});
	};
	addSharing(u"OuterQuotation", u"[" + word + u"]+ InnerQuotation");
	addSharing(u"InnerQuotation", u"[" + word + u" Hyphen]+");
	// Words may be set off and still play their part in the sentence: "the (old) cat sleeps".
	const auto* const ignorable = &language.Words({u"Particle"}).Rigid(u"#IgnorableBrackets", {});
	constructions.Add({.Name = u"IgnorableQuotes",
	                   .Content = phrase + u"+",
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = ignorable});
	constructions.Add({.Name = u"IgnorableParentheses",
	                   .Content = phrase + u"+",
	                   .LeftBracket = u"OpeningParenthesis",
	                   .RightBracket = u"ClosingParenthesis",
	                   .Lexeme = ignorable});
	constructions.Add({.Name = u"QuotedSentence",
	                   .Content = oneSentence,
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = quotation,
	                   .ShouldUseInSynthesis = true,
	                   .PunctuatorsMovedUnderRightBracket = {u"SentenceStop"}});
	constructions.Add({.Name = u"SentencesInParentheses",
	                   .Content = sentences,
	                   .LeftBracket = u"OpeningParenthesis",
	                   .RightBracket = u"ClosingParenthesis",
	                   .Lexeme = parenthesis,
	                   .ShouldUseInSynthesis = true,
	                   .PunctuatorsMovedUnderRightBracket = {u"SentenceStop"}});

	// Names have no brackets: capitals or another type set them off.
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
