#include "dictionary_writer/RegularExpressions.h"
#include "languages/Language.h"

// Lexemes that stand for words no dictionary lists. The engine knows them by their lemmas.
void DescribeWordKinds(CLanguage& language)
{
	language.AddMeanings(u"Quantity", {u"AnyNumber"});
	language.AddMeanings(u"Event", {u"Year"});
	language.AddMeanings(u"Thing", {u"Unknown", u"Name", u"Sign"});
	language.AddMeanings(u"Text", {u"Address", u"ItemMark", u"Footnote"});

	const CWords numeral = language.Words({u"Numeral", u"Cardinal"});
	numeral.Rigid(u"#Number", {u"AnyNumber"});
	numeral.Rigid(u"#Number", {u"Year"}).Patterns = {
		DictionaryWriter::AddRegularExpression(language.Image, u"(1[0-9]|20)[0-9][0-9]")};
	numeral.Rigid(u"#RomanNumber", {u"AnyNumber"});

	const CWords noun = language.Words({u"Noun"});
	noun.Rigid(u"#UnknownWord", {u"Unknown"});
	noun.Rigid(u"#ForeignWord", {u"Unknown"});
	noun.Rigid(u"#EmergencyGap", {u"Unknown"});
	noun.Rigid(u"#Acronym", {u"Unknown"});
	noun.Rigid(u"#UnknownName", {u"Name"});
	noun.Rigid(u"#UnbracketedProperName", {u"Name"});
	noun.Rigid(u"#FormattedProperName", {u"Name"});
	noun.Rigid(u"#Expression", {u"Sign"});
	noun.Rigid(u"#URL", {u"Address"});
	noun.Rigid(u"#Enumeration", {u"ItemMark"});
	noun.Rigid(u"#Reference", {u"Footnote"});

	// Signs that are read as words.
	for (const std::u16string_view sign : {u"$", u"€", u"£", u"%"})
		noun.Rigid(sign, {u"Sign"});
}
