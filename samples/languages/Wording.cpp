#include "languages/Wording.h"

void AddWordingRule(CLanguage& language, std::u16string name, const CRule& rule)
{
	DictionaryWriter::CTransformationRules& rules = language.TransformationRules;
	rules.AddSynthesisRule({.Name = std::move(name), .Body = rules.Body(rule), .IsUsedForProform = true});
}

CCondition HasRole(std::u16string_view role, const CCondition& filler)
{
	return CheckChild(NoVariable, {CheckSlot(role), filler});
}

CCondition IsAskedFor()
{
	std::vector<CCondition> alternatives = {HasRole(u"Reference", CheckSemanticClass(u"Choice")),
	                                        HasRole(u"Possessor", CheckSemanticClass(u"Whose"))};
	for (const std::u16string_view meaning :
	     {u"Who", u"What", u"Where", u"Whither", u"Whence", u"When", u"Why", u"How"})
		alternatives.push_back(CheckSemanticClass(meaning));
	return CheckOr(alternatives);
}

void AddCaseWording(CLanguage& language, std::vector<std::u16string> cases)
{
	const CCondition isInflected =
		CheckOr({CheckGrammeme(u"Noun"), CheckGrammeme(u"Pronoun"), CheckGrammeme(u"Numeral")});
	AddWordingRule(language, u"Case",
	               Production({isInflected, CheckGrammeme(u"ZeroCase")}, SetGrammarCategory(std::move(cases))));
	AddWordingRule(language, u"Person",
	               Provided(CheckGrammeme(u"ThirdPerson"),
	                        FirstOf({Production(CheckGrammeme(u"Noun"), SetGrammeme(u"ThirdPerson")),
	                                 // "Who reads?"
	                                 Production(CheckOr({CheckSemanticClass(u"Who"), CheckSemanticClass(u"What")}),
	                                            {SetGrammeme(u"ThirdPerson"), SetGrammeme(u"Singular")})})));
}

void AddNumberWording(CLanguage& language, const CCondition& isShown)
{
	AddWordingRule(
		language, u"Number",
		Provided(isShown, FirstOf({Production(CheckSemanteme(u"Singular"), SetGrammeme(u"Singular")),
	                               Production(CheckSemanteme(u"Plural"), SetGrammeme(u"Plural")),
	                               Production(CheckOr({CheckSemanticClass(u"Unknown"), CheckSemanticClass(u"Name")}),
	                                          SetGrammeme(u"Singular"))})));
}

void AddVoiceWording(CLanguage& language)
{
	const CCondition isOnlyDone = {HasRole(u"Object"), CheckNot(HasRole(u"Agent"))};
	AddWordingRule(language, u"Voice",
	               Provided(CheckGrammeme(u"Verb"), FirstOf({Production(isOnlyDone, SetGrammeme(u"Passive")),
	                                                         Production({}, SetGrammeme(u"Active"))})));
}

void AddClauseWording(CLanguage& language, const CCondition& isQuestion)
{
	const CCondition hasTense =
		CheckOr({CheckSemanteme(u"Past"), CheckSemanteme(u"Present"), CheckSemanteme(u"Future")});
	AddWordingRule(language, u"Predicate",
	               Production({hasTense, CheckGrammeme(u"Predicate")}, SetGrammeme(u"Predicate")));
	AddWordingRule(language, u"Type of clause",
	               FirstOf({Production(CheckSemanteme(u"Command"), {SetGrammeme(u"Command"), SetGrammeme(u"Finite")}),
	                        Production({CheckSemanteme(u"Question"), isQuestion}, SetGrammeme(u"Question")),
	                        // A relative clause takes its type from its noun.
	                        Production({CheckGrammeme(u"Statement"), CheckNot(CheckSlot(u"Description"))},
	                                   SetGrammeme(u"Statement"))}));
}

void AddDegreeWording(CLanguage& language)
{
	AddWordingRule(language, u"Degree",
	               Provided(CheckGrammeme(u"Adjective"),
	                        FirstOf({Production(CheckSemanteme(u"Comparative"), SetGrammeme(u"Comparative")),
	                                 Production(CheckSemanteme(u"Superlative"), SetGrammeme(u"Superlative")),
	                                 Production({}, SetGrammeme(u"Positive"))})));
}
