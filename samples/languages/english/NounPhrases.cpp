/*
 * Builds the description of an English noun phrase: what it can be marked for, which small words
 * go with it, what it agrees with and what may stand around it. The call also changes the language
 * passed in, since the agreement rules, the separators and the slot for participles are made while
 * the result is put together, and its fields keep what those calls return. Prepositions and
 * postpositions both come from the one table in GetPrepositions.
 */
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

CNounPhrases English::GetNounPhrases(CLanguage& english, const std::vector<CStranding>& stranding)
{
	// In a variant the first member lists categories both words must share, the second is a
	// condition on the noun and the third one on its companion. So {{}, u"Plural",
	// u"OfSeveralParts"} asks for a plural noun beside "twenty-one" and compares nothing, though
	// "one" by itself is singular.
	const CAgreementVariantDescription inNumber = {{u"Number"}}, unknown = {{}, u"Uninflected"};
	// Two singulars joined by "and" share no plural Number with the pronoun, so this variant asks
	// the pronoun for Plural directly.
	const CAgreementVariantDescription joined = {{}, u"#Coordinated", u"Plural"}; // "the cat and the dog that sleep"
	// A braced list is evaluated from left to right, so the rules are added in the order of the
	// fields, and DeclareParticiples runs after the four agreement rules. Forms marked #Analysis
	// or wrapped in OnlyRead are understood but not written: "twenty one" is read, "twenty-one" is
	// what gets written.
	return {
		.Categories = {u"Case", u"Number", u"Person", u"Gender", u"Animacy", u"Sex"},
		.Negation = {u"not/Negation"},
		.Prepositions = FormsWithPreposition(GetPrepositions()),
		.Postpositions = FormsWithPreposition(GetPrepositions(), true),
		.Articles = {{u"WithDefiniteArticle", u"the/Definite"},
	                 {u"WithIndefiniteArticle", u"a/Indefinite", u"~Plural"},
	                 {u"WithNo", u"no/Negation"},
	                 {u"WithNo", u"neither/Negation", u"~Plural, #Analysis"},
	                 {u"WithIndefiniteArticle", u"some/Indefinite", u"#Analysis"},
	                 {u"WithIndefiniteArticle", u"any/Indefinite", u"#Analysis"}},
		.Counting = {{.Grammeme = u"Uncounted", .Condition = u"TellsNumber"}, {u"Counted", {{u"Quantity"}}}},
		.RelativeOwner = u"Possessive",
		.Pointer = english.AgreementRules.Add(u"Noun and pointer",
	                                          {{inNumber, unknown, {{}, {}, u"Indefinite | Interrogative, NoNumber"}}}),
		.Numeral =
			english.AgreementRules.Add(u"Noun and numeral", {{inNumber,
	                                                          unknown,
	                                                          {{}, {}, u"InDigits"},
	                                                          {{}, u"Plural", u"OfSeveralParts"}, // "twenty-one cats"
	                                                          {{}, u"Plural | Uncountable", u"Many | Much"},
	                                                          {{}, u"#Analysis", u"Much", true}}, // "too much noise"
	                                                         AgreementInEnquiry()}),
		.BehindTens = {Between(english, u"Space", u"Hyphen"), OnlyRead(Between(english, u"Space", u"Space"))},
		.BehindHundreds = u"and/Addition",
		.Whole = english.AgreementRules.Add(u"Pronoun and whole", {{inNumber, {{}, {}, u"NoNumber"}}}),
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
		.BeforeCore = u"Month",
		.Participle = DeclareParticiples(english),
		.AroundModifier = {OnlyRead(Between(english, u"Space", u"Hyphen")),
	                       Between(english, u"Space", u"Space", -512)}};
}
