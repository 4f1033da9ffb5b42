#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

CNounPhrases English::GetNounPhrases(CLanguage& english, const std::vector<CStranding>& stranding)
{
	const CAgreementVariantDescription inNumber = {{u"Number"}}, unknown = {{}, u"Uninflected"};
	// "The cat and the dog that sleep": a translation can't know it, and has the number of the one noun.
	const CAgreementVariantDescription joined = {{}, u"#Coordinated, #Analysis", u"Plural"};
	return {
		.Categories = {u"Case", u"Number", u"Person", u"Gender", u"Animacy", u"Sex"},
		.Negation = {u"not/Negation"},
		.Prepositions = FormsWithPreposition(GetPrepositions()),
		.Articles = {{u"WithDefiniteArticle", u"the/Definite"},
	                 {u"WithIndefiniteArticle", u"a/Indefinite", u"~Plural"},
	                 {u"WithNo", u"no/Negation", u"#Analysis"},
	                 {u"WithIndefiniteArticle", u"some/Indefinite", u"#Analysis"},
	                 {u"WithIndefiniteArticle", u"any/Indefinite", u"#Analysis"}},
		.Counting = {{u"Uncounted"}, {u"Counted", {{u"Quantity"}}}},
		.RelativeOwner = u"Possessive",
		.Pointer = english.AgreementRules.Add(u"Noun and pointer", {{inNumber, unknown, {{}, {}, u"Indefinite"}}}),
		.Numeral = english.AgreementRules.Add(
			u"Noun and numeral", {{inNumber, unknown, {{}, {}, u"InDigits"}, {{}, u"Plural | Uncountable", u"Many"}}}),
		.RelativePronoun = english.AgreementRules.Add(u"Noun and relative pronoun",
	                                                  {{inNumber, joined, unknown},
	                                                   {{{}, u"Male | Female | EitherSex", u"Animate"},
	                                                    {{}, u"UnseenSex | AnySex, #Analysis", u"Animate"},
	                                                    {{}, u"Sexless | UnseenSex | AnySex", u"Inanimate"},
	                                                    {{}, {}, u"NoAnimacy"}}}),
		.AroundRelativeClause = {Between(english, u"Space", u"Space"), OnlyRead(Between(english, u"Comma", u"Comma")),
	                             OnlyRead(Between(english, u"Comma", u"Space", -256))},
		.CanOmitRelativePronoun = true,
		.Stranding = stranding,
		.AroundModifier = {OnlyRead(Between(english, u"Space", u"Hyphen")),
	                       Between(english, u"Space", u"Space", -512)}};
}
