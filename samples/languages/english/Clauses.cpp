#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "The boy and the girl read and write": of what verbs share it isn't known any more that it is coordinated.
static TAgreement englishAgreementWithSubject()
{
	TAgreement variants = AgreementWithSubject();
	variants.push_back({{},
	                    u"(Finite, Plural) | (Compound, FirstPlural | SecondPlural | ThirdPlural)",
	                    u"#Shared, #Uncoordinated, #Analysis",
	                    true});
	return variants;
}

CClauses English::GetClauses(CLanguage& english)
{
	DescribePhrasalVerbs(english);
	DescribeThereIs(english);
	const std::vector<CStranding> stranding = DeclareStranding(english);
	std::vector<CMarkedForm> subordinators = FormsWithAdverbialConjunction(GetAdverbialConjunctions());
	subordinators.push_back({u"AfterThat", u"that/Connection", u"Predicate, Statement"});
	subordinators.push_back({u"AfterWhether", u"whether/Connection", u"Predicate, IndirectQuestion"});
	return {.Verbs = {.Categories = {u"Number", u"Person", u"VerbForm", u"Mood", u"Tense", u"Voice", u"There?",
	                                 u"Stranding", u"Phrasal"},
	                  .Auxiliaries = AddAuxiliaries(english),
	                  .Negation = {u"not/Negation",
	                               u"WithTo | (NoAuxiliary, Finite, Existential | Copular | PhraseWithBe | Able)",
	                               u"Compound"},
	                  .WithSubject = u"Indicative | Compound",
	                  .Dependent = u"WithTo | (Infinitive, NoAuxiliary)",
	                  // "Knows how to read".
	                  .Impersonal = {{.Grammeme = u"Predicate",
	                                  .Condition = u"WithTo, Active, Question | IndirectQuestion"}},
	                  .Order = GetOrderOfVerbs(),
	                  .Defaults = {english.SyntParadigms.AddLevel(u"Phrasal", {{u"PlainVerb"}}),
	                               english.SyntParadigms.AddLevel(u"There?", {{u"NoThere"}})}},
	        .Adjectives = {.Categories = {u"Degree"},
	                       .Auxiliaries = AddCopula(english),
	                       .Negation = {u"not/Negation", u"Dependent", u"WithBe | WithWill | WithWould | WithHave"},
	                       .WithSubject = u"WithBe | WithWill | WithWould | WithHave",
	                       .Dependent = u"NoAuxiliary",
	                       .Order = GetOrderOfAdjectives()},
	        .Degrees = {.More = u"more/Degree", .Most = u"most/Degree", .Very = u"very/Degree"},
	        .Subordinators = subordinators,
	        .CanOmitSubordinator = true,
	        .CanWantSomebodyToAct = true,
	        .AroundContentClause = {Between(english, u"Space", u"Space")},
	        .BehindSpeech = {Between(english, u"Space", u"Space")},
	        .Subject = english.AgreementRules.Add(u"Predicate and subject", {englishAgreementWithSubject()}),
	        .Auxiliary =
	            english.AgreementRules.Add(u"Predicate and auxiliary", {AgreementWithAuxiliary(), AgreementInTense()}),
	        .Command = u"(Imperative, NoAuxiliary) | (Infinitive, (WithDo, Negated) | WithLet)",
	        .Listeners = {{u"~WithLet", u"you/Listener"}, {u"WithLet", u"we/Speaker"}},
	        .Stranding = stranding};
}
