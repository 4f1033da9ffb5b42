#include "dictionary_writer/RegularExpressions.h"
#include "languages/Language.h"

// Lexemes that stand for words no dictionary lists. The engine knows them by their lemmas.
void DescribeWordKinds(CLanguage& language)
{
	language.AddMeanings(u"Quantity", {u"AnyNumber"});
	language.AddMeanings(u"Event", {u"Year"});
	language.AddMeanings(u"Thing", {u"Unknown", u"Name", u"Sign"});
	language.AddMeanings(u"Text", {u"Address", u"ItemMark", u"Footnote"});

	const auto add = [](const CWords& words, std::u16string_view lemma, std::u16string_view meaning) -> auto&
	{
		DictionaryWriter::CLexemeDescription& lexeme = words(lemma, {meaning});
		lexeme.IsFlective = false;
		return lexeme;
	};
	const CWords numeral = language.Words({u"Numeral", u"Cardinal"});
	add(numeral, u"#Number", u"AnyNumber");
	add(numeral, u"#Number", u"Year").Patterns = {
		DictionaryWriter::AddRegularExpression(language.Image, u"(1[0-9]|20)[0-9][0-9]")};
	add(numeral, u"#RomanNumber", u"AnyNumber");

	const CWords noun = language.Words({u"Noun"});
	add(noun, u"#UnknownWord", u"Unknown");
	add(noun, u"#ForeignWord", u"Unknown");
	add(noun, u"#Acronym", u"Unknown");
	add(noun, u"#UnknownName", u"Name");
	add(noun, u"#UnbracketedProperName", u"Name");
	add(noun, u"#FormattedProperName", u"Name");
	add(noun, u"#Expression", u"Sign");
	add(noun, u"#URL", u"Address");
	add(noun, u"#Enumeration", u"ItemMark");
	add(noun, u"#Reference", u"Footnote");
}
