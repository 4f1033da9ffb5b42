#include "languages/Language.h"

// What may stand between punctuators: sentences, quotations and parentheses, one inside the other.
void DescribeBrackets(CLanguage& language)
{
	using SembraEngine::TC_FirstCap;

	const auto name = [&language](std::u16string_view lemma, std::u16string_view type) {
		return &language.Words({u"Noun", type}).Rigid(lemma, {u"Phrase"});
	};
	const auto* const sentence = name(u"#Sentence", u"WholeSentence");
	const auto* const quotation = name(u"#Quotation", u"Quotation");
	const auto* const parenthesis = name(u"#Parenthesis", u"Parenthesis");

	DictionaryWriter::CBracketedConstructions& constructions = language.BracketedConstructions;
	// No full stop: it always ends a sentence. Whole sentences in brackets end the sentence around them, too.
	const std::u16string phrase =
		u"[Word Comma Colon Semicolon Hyphen Dash Quotation Parenthesis IgnorableQuotes IgnorableParentheses]";
	const std::u16string wholeSentences = u"[QuotedSentences SentencesInParentheses]";
	constructions.Add({.Name = u"Sentence",
	                   .Content = phrase + u"* " + wholeSentences + u"?",
	                   .RightBracket = u"SentenceStop",
	                   .Lexeme = sentence,
	                   .Capitalization = TC_FirstCap,
	                   .IsMainSentence = true,
	                   .MaxWordCount = 150});
	// A heading, an item of a list, or a sentence that somebody forgot to end.
	constructions.Add({.Name = u"OpenSentence",
	                   .Content = phrase + u"+",
	                   .RightBracket = u"SentenceEnd",
	                   .Lexeme = sentence,
	                   .Capitalization = TC_FirstCap,
	                   .IsMainSentence = true,
	                   .MaxWordCount = 100});

	constructions.Add({.Name = u"Quotation",
	                   .Content = phrase + u"+ [QuestionMark ExclamationMark Ellipsis]?",
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = quotation});
	constructions.Add({.Name = u"Parenthesis",
	                   .Content = phrase + u"+ [QuestionMark ExclamationMark Ellipsis]?",
	                   .LeftBracket = u"OpeningParenthesis",
	                   .RightBracket = u"ClosingParenthesis",
	                   .Lexeme = parenthesis});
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
	constructions.Add({.Name = u"QuotedSentences",
	                   .Content = u"Sentence+",
	                   .LeftBracket = u"OpeningQuote",
	                   .RightBracket = u"ClosingQuote",
	                   .Lexeme = quotation,
	                   .PunctuatorsMovedUnderRightBracket = {u"SentenceStop"}});
	constructions.Add({.Name = u"SentencesInParentheses",
	                   .Content = u"Sentence+",
	                   .LeftBracket = u"OpeningParenthesis",
	                   .RightBracket = u"ClosingParenthesis",
	                   .Lexeme = parenthesis,
	                   .PunctuatorsMovedUnderRightBracket = {u"SentenceStop"}});

	// Names have no brackets: capitals or another type set them off.
	constructions.Add({.Name = u"UnbracketedName",
	                   .Content = u"[Word Hyphen]+",
	                   .Lexeme = &language.Word(u"#UnbracketedProperName"),
	                   .Capitalization = SembraEngine::TC_AllFirstCap,
	                   .IsAllowedWithNormalLexeme = true});
	constructions.Add({.Name = u"FormattedName",
	                   .Content = u"[Word Hyphen]+",
	                   .Lexeme = &language.Word(u"#FormattedProperName"),
	                   .Capitalization = SembraEngine::TC_AllFirstCap,
	                   .IsAllowedWithNormalLexeme = true});
}
