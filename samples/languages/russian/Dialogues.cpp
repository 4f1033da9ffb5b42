#include "dictionary/forms/Punctuator.h"
#include "languages/russian/Russian.h"

// «— Собака спит, — сказала девочка»: a line of a dialogue begins with a dash, and another one divides what is said
// from who says it. Other languages have quotation marks there.
void Russian::DescribeDialogues(CLanguage& russian)
{
	using SembraEngine::TC_FirstCap;

	DictionaryWriter::CBracketedConstructions& constructions = russian.BracketedConstructions;
	const std::u16string words = u"[Word Comma Colon Hyphen Dash Quotation Parenthesis]+";
	const auto addSpeech = [&](std::u16string name, const std::u16string& end, std::u16string_view lexeme) {
		constructions.Add({.Name = std::move(name),
		                   .Content = words + u" " + end,
		                   .LeftBracket = u"Dash",
		                   .RightBracket = u"Dash",
		                   .Lexeme = &russian.Word(lexeme),
		                   .Capitalization = TC_FirstCap,
		                   .IsStartParagraph = true});
	};
	addSpeech(u"SpokenStatement", u"Comma", u"#Quotation");
	addSpeech(u"SpokenQuestion", u"QuestionMark", u"#QuotedQuestion");
	addSpeech(u"SpokenCry", u"ExclamationMark", u"#QuotedCry");
	constructions.Add({.Name = u"Line",
	                   .Content = u"[SpokenStatement SpokenQuestion SpokenCry] " + words,
	                   .RightBracket = u"SentenceStop",
	                   .Lexeme = &russian.Word(u"#Sentence"),
	                   .IsMainSentence = true,
	                   .IsStartParagraph = true,
	                   .MaxWordCount = 150,
	                   .RightAbsorbedPunctuators = GetPunctuatorSet(russian.Punctuator(u"Comma"))});
}
