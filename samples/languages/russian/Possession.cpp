#include "languages/Transformations.h"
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
	// «Он помыл руки», «подними руку»: they are his, and yours.
	const CCondition isWorn = {CheckSemanticClass(u"Wearable"),
	                           Raise(CheckOr({CheckSemanticClass(u"DailyCare"), CheckSemanticClass(u"PuttingOn")}))};
	const auto own = [&](std::u16string_view who, const CCondition& owner, const CCondition& sameOwner) {
		const CCondition isOwn = {CheckNot(CheckSlot(u"Agent")), CheckOr({CheckSemanticClass(u"BodyPart"), isWorn}),
		                          CheckChild("own", {CheckSlot(u"Possessor"), sameOwner})};
		AddWordingRule(russian, u"Own hands of " + std::u16string(who),
		               Production({CheckGrammeme(u"Verb"), CheckChild("owner", {CheckSlot(u"Agent"), owner}),
		                           CheckChild("hand", isOwn)},
		                          DeleteVariable("own")));
	};
	own(u"Speaker", CheckSemanticClass(u"Speaker"), CheckSemanticClass(u"Speaker"));
	own(u"Listener", CheckSemanticClass(u"Listener"), CheckSemanticClass(u"Listener"));
	own(u"others", {}, CheckController("owner"));
	const CCondition isPart = {CheckSlot(u"Agent"), CheckChild("owner", CheckSlot(u"Possessor"))};
	AddWordingRule(russian, u"Whose head aches",
	               Production({CheckSemanticClass(u"Aching"), CheckChild("part", isPart)},
	                          AttachChild("owner", SetSlot(u"Nearness"))));
}

// «У меня болит голова», «у девочки сломалась кукла»: whose thing it is that something happens to.
void Russian::AddMeaningOfPossession(CLanguage& russian)
{
	const auto belongsTo = [&](std::u16string_view role) {
		const CCondition isThing = {CheckSlot(role),
		                            CheckOr({CheckNot(CheckSemanticClass(u"Being")), CheckSemanticClass(u"Kinswoman"),
		                                     CheckSemanticClass(u"Kinsman")}),
		                            CheckNot(CheckGrammeme(u"Pronoun")), CheckNot(HasRole(u"Possessor"))};
		const CCondition isOwner = {CheckSlot(u"Nearness"), CheckGrammeme(u"At"),
		                            CheckOr({CheckSemanticClass(u"Being"), CheckGrammeme(u"Personal")})};
		return Production({CheckOr({CheckNot(CheckSemanticClass(u"State")), CheckSemanticClass(u"Aching")}),
		                   CheckChild("thing", isThing), CheckChild("owner", isOwner)},
		                  ModifyVariable("thing", AttachChild("owner", SetSlot(u"Possessor"))));
	};
	AddAnalysisRule(russian, u"Whose thing it is", FirstOf({belongsTo(u"Object"), belongsTo(u"Agent")}));

	// «Мы были у врача», but «у девочки был брат».
	const CCondition isGuest = {CheckSlot(u"Object"), CheckGrammeme(u"#LeftChild"),
	                            CheckOr({CheckSemanticClass(u"Being"), CheckGrammeme(u"Personal")})};
	const CCondition isHost = {CheckSlot(u"Agent"), CheckGrammeme(u"At"), CheckGrammeme(u"#RightChild")};
	AddAnalysisRule(
		russian, u"At whose place somebody is",
		Production({CheckSemanticClass(u"быть/Having"), CheckChild("guest", isGuest), CheckChild("host", isHost)},
	               {SetSemanticClass(u"Existence"), ModifyVariable("host", SetSlot(u"Nearness")),
	                ModifyVariable("guest", SetSlot(u"Agent"))}));
}
