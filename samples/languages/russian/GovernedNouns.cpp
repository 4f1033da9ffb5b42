#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// «Сходи за хлебом», «иди за мной», «надеемся на тебя», «спроси у него»: what a preposition says beside some verbs.
void Russian::AddMeaningOfGovernedNouns(CLanguage& russian)
{
	const auto anyOf = [](std::initializer_list<std::u16string_view> meanings) {
		std::vector<CCondition> any;
		for (const std::u16string_view meaning : meanings)
			any.push_back(CheckSemanticClass(meaning));
		return CheckOr(any);
	};
	const CCondition isSomebody = CheckOr({CheckSemanticClass(u"Being"), CheckGrammeme(u"Personal")});
	const CCondition isBehind = {CheckSlot(u"Rear"), CheckGrammeme(u"Behind")};

	AddAnalysisRule(russian, u"What somebody goes for",
	                GiveRole(CheckSemanticClass(u"Movement"),
	                         {CheckGrammeme(u"Behind"), anyOf({u"Food", u"Drink", u"Text", u"Money", u"Remedy",
	                                                           u"Liquid", u"Purchase", u"Tool", u"Help"})},
	                         u"Rear", u"Purpose"));
	AddAnalysisRule(russian, u"Where it hits somebody", // «ударил по лицу»
	                GiveRole(CheckSemanticClass(u"DoingHarm"),
	                         {CheckGrammeme(u"Along"), CheckSemanticClass(u"BodyPart")}, u"Along", u"Inside"));
	AddAnalysisRule(russian, u"Whom somebody follows",
	                Production({anyOf({u"Going", u"Walking", u"Running"}), CheckNot(HasRole(u"Aim")),
	                            CheckChild("leader", {isBehind, isSomebody})},
	                           {SetSemanticClass(u"Following"), ModifyVariable("leader", SetSlot(u"Object"))}));
	AddAnalysisRule(
		russian, u"Whom somebody counts on",
		Production({CheckSemanticClass(u"Hoping"), HasRole(u"Object", isSomebody)}, SetSemanticClass(u"Relying")));
	// «Спросил у учителя», «попросил у отца денег».
	const CCondition isOwner = {CheckSlot(u"Nearness"), CheckGrammeme(u"At"), isSomebody};
	AddAnalysisRule(
		russian, u"Whom somebody asks",
		Production({CheckSemanticClass(u"Inquiring"), CheckNot(HasRole(u"Object")), CheckChild("asked", isOwner)},
	               ModifyVariable("asked", SetSlot(u"Object"))));
	AddAnalysisRule(russian, u"Whom somebody asks for something",
	                Production({anyOf({u"AskingFor", u"AskingForHelp", u"Asking"}), CheckChild("asked", isOwner),
	                            CheckChild("thing", CheckSlot(u"Object"))},
	                           {SetSemanticClass(u"AskingSomebodyFor"), ModifyVariable("thing", SetSlot(u"Matter")),
	                            ModifyVariable("asked", SetSlot(u"Object"))}));
	// «Она похожа на мать»: she looks like her.
	AddAnalysisRule(russian, u"Whom somebody looks like",
	                Production({CheckSemanticClass(u"Similar"), HasRole(u"Object", isSomebody),
	                            CheckChild("who", {CheckSlot(u"Bearer"), isSomebody})},
	                           {SetSemanticClass(u"LookingLike"), ModifyVariable("who", SetSlot(u"Agent"))}));
	AddAnalysisRule(russian, u"Who goes up", // but the sun rises
	                Production({CheckSemanticClass(u"Rising"),
	                            HasRole(u"Agent", CheckOr({CheckSemanticClass(u"Human"), SpeaksOrListens(),
	                                                       CheckSemanteme(u"Male"), CheckSemanteme(u"Female")}))},
	                           SetSemanticClass(u"GoingUp")));
	// «Он мешает мне работать»: he doesn't let me.
	AddAnalysisRule(
		russian, u"What somebody is kept from",
		FirstOf({Production({CheckSemanticClass(u"Disturbing"), HasRole(u"Content"), CheckSemanteme(u"Negative")},
	                        {SetSemanticClass(u"Allowing"), Default({u"Polarity"})}),
	             Production({CheckSemanticClass(u"Disturbing"), HasRole(u"Content")},
	                        {SetSemanticClass(u"Allowing"), SetSemanteme(u"Negative")})}));
	// «Интересуется историей», «урок истории».
	AddAnalysisRule(
		russian, u"History, not a story",
		Production({CheckSemanticClass(u"история/Story"),
	                CheckOr({CheckSlot(u"Matter"),
	                         {CheckSlot(u"Object"), IsBelow(anyOf({u"BeingInterested", u"GainingKnowledge",
	                                                               u"StudyingSubject", u"TeachingSubject"}))}})},
	               SetSemanticClass(u"History")));
}
