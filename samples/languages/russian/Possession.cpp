#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «У девочки есть собака»: the thing is the subject, and its owner stands beside the verb. What is not there is in the
// genitive, and then the verb has no subject: «у девочки нет собаки», «на столе не было книг».
void Russian::DescribePossession(CLanguage& russian)
{
	AddSlotOfPhrase(
		russian,
		{.Name = u"Holder", .SemanticSlots = {u"Agent"}, .FillerCondition = u"Nominal, At", .CanStayEmpty = true});
	AddSlotOfPhrase(russian, {.Name = u"Absentee", .FillerCondition = u"Bare, InGenitive", .CanStayEmpty = true});

	const auto govern = [&](std::u16string_view lexicalClass, const std::vector<CForm>& forms) {
		russian.LexicalClass(lexicalClass)
			.PrivateParadigmLevels.push_back(russian.SyntParadigms.AddLevel(u"Government", forms));
	};
	govern(u"быть/Having", {{.Grammeme = u"Owning", .Slots = {{u"Holder"}}, .Condition = u"Active"},
	                        {.Grammeme = u"Lacking", .Slots = {{u"Holder"}}, .Condition = IsAbsent}});
	govern(u"нет/Having", {{.Grammeme = u"Lacking", .Slots = {{u"Holder"}}}});
	govern(u"нет/Existence", {{.Grammeme = u"Missing"}});
}

// «У девочки есть собака», but «у девочки нет собаки» and «не было собаки».
void Russian::AddWordingOfPossession(CLanguage& russian)
{
	AddWordingRule(russian, u"What somebody has",
	               Provided(CheckSemanticClass(u"быть/Having"),
	                        FirstOf({Production(CheckSemanteme(u"Negative"), SetGrammeme(u"Lacking")),
	                                 Production({}, SetGrammeme(u"Owning"))})));
}
