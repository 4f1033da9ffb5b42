/*
 * Fills a language's table of punctuators with the marks that languages share, and notes in its
 * header the numbers of those that have a special part to play. Each mark has its written forms
 * and flags for the spacing around it. A number exists only once its mark has been added, so the
 * marks come before whatever refers to them.
 */
#include "dictionary/forms/Punctuator.h"
#include "languages/Language.h"

// What is written alike in all languages. Quotation marks are not.
void DescribeCommonPunctuation(CLanguage& language)
{
	DictionaryWriter::CPunctuators& punctuators = language.Punctuators;
	// The three virtual punctuators have no written form and are known only by their numbers.
	language.Header.EmptyPunctuator = punctuators.Add({.Name = u"Space", .IsVirtual = true}).Number;
	language.Header.SentenceEndPunctuator = punctuators.Add({.Name = u"SentenceEnd", .IsVirtual = true}).Number;
	language.Header.CompositeJoinPunctuator = punctuators.Add({.Name = u"CompositeJoin", .IsVirtual = true}).Number;

	language.Header.CommaPunctuator =
		punctuators.Add({.Name = u"Comma", .Forms = {u","}, .IsBeforeSpace = true}).Number;
	// A noun's clause ends with a comma, which its head must look past: "the cat, which sleeps, in the garden".
	language.Header.SkipPunctuators[0] = GetPunctuatorSet(language.Header.CommaPunctuator);
	// Gathers the forms of all the marks that can end a sentence, for SentenceStop below.
	std::vector<std::u16string> stops;
	const auto addStop = [&](std::u16string name, std::vector<std::u16string> forms) {
		// The forms must be copied before the next statement moves them away.
		stops.insert(stops.end(), forms.begin(), forms.end());
		punctuators.Add({.Name = std::move(name), .Forms = std::move(forms), .IsBeforeSpace = true});
	};
	addStop(u"FullStop", {u"."});
	addStop(u"QuestionMark", {u"?", u"?!", u"!?", u"??", u"???", u"?..", u"?...", u"?…"});
	addStop(u"ExclamationMark", {u"!", u"!!", u"!!!", u"!..", u"!...", u"!…"});
	addStop(u"Ellipsis", {u"…", u"...", u"….", u"...."});
	punctuators.Add({.Name = u"Colon", .Forms = {u":"}, .IsBeforeSpace = true});
	punctuators.Add({.Name = u"Semicolon", .Forms = {u";"}, .IsBeforeSpace = true});

	// Any of the 19 forms gathered above. It has to follow the last addStop, and leaves out the
	// colon and the semicolon.
	punctuators.Add({.Name = u"SentenceStop", .Forms = stops, .IsBeforeSpace = true});

	language.Header.HyphenPunctuator = punctuators.Add({.Name = u"Hyphen", .Forms = {u"-"}}).Number;
	// A plain "-" is a form of both Hyphen and Dash, but only the dash has the flags for spacing.
	punctuators.Add({.Name = u"Dash", .Forms = {u"—", u"–", u"-"}, .IsAfterSeparator = true, .IsBeforeSpace = true});
	punctuators.Add({.Name = u"OpeningParenthesis", .Forms = {u"("}, .IsAfterSeparator = true});
	punctuators.Add({.Name = u"ClosingParenthesis", .Forms = {u")"}, .IsBeforeSpace = true});
	punctuators.Add(
		{.Name = u"Emoticon", .Forms = {u":-)", u":)", u";-)", u";)", u":-(", u":("}, .IsBeforeSpace = true});

	// Holds every character of the forms above, and also signs such as "$" and "%" that have no
	// punctuator here.
	language.Separators = u".,;:!?…-–—()\"$€£%+=";
}
