#include "languages/Reference.h"

#include "languages/english/English.h"

// Nouns have no gender: what they mean tells which pronoun stands for them.
static void describeSexOfNouns(CLanguage& english)
{
	constexpr std::pair<std::u16string_view, std::u16string_view> sexes[] = {
		{u"Man", u"Male"},        {u"Boy", u"Male"},      {u"Woman", u"Female"}, {u"Girl", u"Female"},
		{u"Human", u"EitherSex"}, {u"Animal", u"AnySex"}, {u"Name", u"AnySex"},  {u"Unknown", u"AnySex"}};
	for (CLanguage::CClass& word : english.Classes.All()) {
		const auto* const sex =
			std::ranges::find_if(sexes, [&](const auto& one) { return word.IsBelow(english.Meaning(one.first)); });
		if (sex != std::end(sexes) && word.Type == CLanguage::CClass::TType::Lexical &&
		    !word.IsBelow(english.Meaning(u"Who")) && !word.IsBelow(english.Meaning(u"Whose")))
			word.Grammemes.push_back(english.Grammar.Grammeme(sex->second));
	}
}

void English::DescribeReference(CLanguage& english)
{
	describeSexOfNouns(english);
	DictionaryWriter::CGrammarValueExpressions& terms = english.Conditions;
	terms.Define(u"CalledHe", u"Singular | Uninflected, Masculine | (Noun, Male | EitherSex | AnySex)");
	terms.Define(u"CalledShe", u"Singular | Uninflected, Feminine | (Noun, Female | EitherSex | AnySex)");
	terms.Define(u"CalledIt", u"Singular | Uninflected, Neuter | (Noun, Sexless | AnySex)");

	::DescribeReference(
		english,
		{.Agreement = {{{}, u"CalledHe", u"Masculine"},
	                   {{}, u"CalledShe", u"Feminine"},
	                   {{}, u"CalledIt", u"Neuter"},
	                   {{}, u"Plural | (#Coordinated, #NoPreviousConjunct)", u"Plural"}},
	     .Possessives = {{u"his", u"CalledHe"}, {u"her", u"CalledShe"}, {u"its", u"CalledIt"}, {u"their", u"Plural"}}});
}
