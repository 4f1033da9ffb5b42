#include "languages/Language.h"

// What is written alike in all languages. Quotation marks are not.
void DescribeCommonPunctuation(CLanguage& language)
{
	DictionaryWriter::CPunctuators& punctuators = language.Punctuators;
	language.Header.EmptyPunctuator = punctuators.Add({.Name = u"Space", .IsVirtual = true}).Number;
	language.Header.SentenceEndPunctuator = punctuators.Add({.Name = u"SentenceEnd", .IsVirtual = true}).Number;
	language.Header.CompositeJoinPunctuator = punctuators.Add({.Name = u"CompositeJoin", .IsVirtual = true}).Number;

	language.Header.CommaPunctuator =
		punctuators.Add({.Name = u"Comma", .Forms = {u","}, .IsBeforeSpace = true}).Number;
	punctuators.Add({.Name = u"FullStop", .Forms = {u"."}, .IsBeforeSpace = true});
	punctuators.Add({.Name = u"QuestionMark", .Forms = {u"?"}, .IsBeforeSpace = true});
	punctuators.Add({.Name = u"ExclamationMark", .Forms = {u"!"}, .IsBeforeSpace = true});
	punctuators.Add({.Name = u"Ellipsis", .Forms = {u"…", u"..."}, .IsBeforeSpace = true});
	punctuators.Add({.Name = u"Colon", .Forms = {u":"}, .IsBeforeSpace = true});
	punctuators.Add({.Name = u"Semicolon", .Forms = {u";"}, .IsBeforeSpace = true});

	punctuators.Add({.Name = u"SentenceStop", .Forms = {u".", u"?", u"!", u"…", u"..."}, .IsBeforeSpace = true});

	language.Header.HyphenPunctuator = punctuators.Add({.Name = u"Hyphen", .Forms = {u"-"}}).Number;
	punctuators.Add({.Name = u"Dash", .Forms = {u"—", u"–"}, .IsAfterSeparator = true, .IsBeforeSpace = true});
	punctuators.Add({.Name = u"OpeningParenthesis", .Forms = {u"("}, .IsAfterSeparator = true});
	punctuators.Add({.Name = u"ClosingParenthesis", .Forms = {u")"}, .IsBeforeSpace = true});
	punctuators.Add(
		{.Name = u"Emoticon", .Forms = {u":-)", u":)", u";-)", u";)", u":-(", u":("}, .IsBeforeSpace = true});

	language.Separators = u".,;:!?…-–—()\"$€£%+=";
}
