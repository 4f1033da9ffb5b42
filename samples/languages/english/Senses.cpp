#include "languages/Transformations.h"
#include "languages/english/Syntax.h"

// What stands beside a word tells which of its meanings it has, where the words themselves fit as well either way.
void English::AddChoiceOfSenses(CLanguage& english)
{
	const auto read = [&](std::u16string name, const CCondition& use, std::u16string_view meaning) {
		AddAnalysisRule(english, std::move(name), Production(use, SetSemanticClass(meaning)));
	};
	// "Has he come yet?"
	AddAnalysisRule(english, u"Yet in a question",
	                Production({CheckSemanteme(u"Question"), CheckNot(CheckSemanteme(u"Negative")),
	                            CheckChild("yet", CheckSemanticClass(u"yet/Still"))},
	                           ModifyVariable("yet", SetSemanticClass(u"already/Already"))));
	// "On the third floor".
	read(u"Floor of a house", {CheckSemanticClass(u"Floor"), HasRole(u"PlaceInRow")}, u"Storey");
	// "My glasses" are mostly for the eyes, "two glasses" and "glasses of water" for drinking.
	read(u"Glasses",
	     {CheckSemanticClass(u"Glass"), CheckSemanteme(u"Plural"), HasRole(u"Possessor"),
	      CheckNot(HasRole(u"Quantity")), CheckNot(HasRole(u"Whole"))},
	     u"Glasses");
	// "Moved to London", but "moved to the door".
	std::vector<CCondition> homes;
	for (const std::u16string_view home : {u"Territory", u"City", u"Continent", u"Edifice", u"Apartment"})
		homes.push_back(CheckSemanticClass(home));
	read(u"Moving house",
	     {CheckSemanticClass(u"Movement"), CheckSemanticClass(u"move/Movement"), HasRole(u"Aim", CheckOr(homes))},
	     u"Relocation");

	// "It takes me an hour to get there": I need an hour.
	const CCondition isIt = {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")},
					 isSpan = {CheckOr({CheckSlot(u"Object"), CheckSlot(u"Throughout")}),
	                           CheckSemanticClass(u"Period")},
					 isSomebody = {CheckOr({CheckSlot(u"Object"), CheckSlot(u"Addressee")}),
	                               CheckGrammeme(u"Personal")},
					 isDeed = {CheckSlot(u"ForPurpose"), CheckChild("doer", CheckSlot(u"Agent"))};
	const CCondition takesTime = {
		CheckOr({CheckSemanticClass(u"TakingTime"), CheckSemanticClass(u"TakingSomebodyThere"),
	             CheckSemanticClass(u"TakingThere"), CheckSemanticClass(u"Taking")}),
		CheckChild("deed", isDeed), CheckChild("it", isIt), CheckChild("time", isSpan)};
	const CAction need = {SetSemanticClass(u"Needing"), DeleteVariable("it"), DeleteVariable("doer"),
	                      ModifyVariable("time", SetSlot(u"Object"))};
	const CAction nameAgain = NewChild(CopyExactClass("who"), {SetSlot(u"Agent"), AddController("who")});
	AddAnalysisRule(
		english, u"What takes time",
		FirstOf({Production({takesTime, CheckChild("who", isSomebody)},
	                        {need, ModifyVariable("who", SetSlot(u"Agent")), ModifyVariable("deed", nameAgain)}),
	             Production(takesTime, need)}));

	// "How did you get here?", "get there".
	for (const auto& [spot, aim] : std::initializer_list<std::pair<std::u16string_view, std::u16string_view>>{
			 {u"Here", u"ToHere"}, {u"There", u"ToThere"}})
		AddAnalysisRule(english, u"Getting " + std::u16string(aim),
		                Production({CheckSemanticClass(u"Getting"), CheckNot(HasRole(u"Object")),
		                            CheckChild("spot", {CheckSlot(u"Inside"), CheckSemanticClass(spot)})},
		                           {SetSemanticClass(u"GettingThere"),
		                            ModifyVariable("spot", {SetSlot(u"Aim"), SetSemanticClass(aim)})}));

	AddAnalysisRule(english, u"What a day it was", // "it was a good day"
	                GiveRole({CheckSemanticClass(u"Existence"), CheckNot(HasRole(u"Identity")),
	                          HasRole(u"Agent", {CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")})},
	                         {CheckSemanticClass(u"Period"), HasRole(u"Quality")}, u"Throughout", u"Identity"));
	// "When will you finish?": what somebody does, not he, comes to its end.
	const CCondition isSomebodyThere = HasRole(u"Agent", CheckOr({CheckSemanticClass(u"Being"), SpeaksOrListens(),
	                                                              CheckSemanteme(u"Male"), CheckSemanteme(u"Female")}));
	read(u"Who finishes", {CheckSemanticClass(u"Ending"), CheckNot(CheckSemanticClass(u"Dying")), isSomebodyThere},
	     u"Finishing");
	// "He is the best student in the class": it isn't he who is there.
	AddAnalysisRule(english, u"What somebody is somewhere",
	                Production({CheckSemanticClass(u"Existence"), CheckChild("place", CheckSlot(u"Inside")),
	                            CheckChild("identity", {CheckSlot(u"Identity"), CheckGrammeme(u"Noun"),
	                                                    CheckNot(HasRole(u"Inside"))})},
	                           ModifyVariable("identity", AttachChild("place", SetSlot(u"Inside")))));

	// "He is married", but "he was married to her by the priest".
	AddAnalysisRule(english, u"Being married",
	                Production({CheckSemanticClass(u"Marrying"), CheckGrammeme(u"Passive"), CheckNot(HasRole(u"Agent")),
	                            CheckChild("who", CheckSlot(u"Object"))},
	                           {SetSemanticClass(u"Married"), ModifyVariable("who", SetSlot(u"Bearer"))}));

	// "Thank you for your help", "see you on Monday" are no commands.
	const auto tellOfUs = [&](std::u16string_view deed, const CAction& action) {
		AddAnalysisRule(
			english, u"No command, but " + std::u16string(deed),
			Production({CheckSemanticClass(deed), CheckSemanteme(u"Command"),
		                HasRole(u"Object", CheckSemanticClass(u"Listener")),
		                CheckChild("doer", {CheckSlot(u"Agent"), CheckSemanticClass(u"Listener")})},
		               {Default({u"Intention"}), action,
		                ModifyVariable("doer", {SetSemanticClass(u"I/Speaker"), SetSemanteme(u"Singular")})}));
	};
	tellOfUs(u"Thanking", SetSemanteme(u"Present"));
	tellOfUs(u"Seeing", SetSemanteme(u"Future"));

	// "I hope he comes".
	AddAnalysisRule(english, u"What is hoped for",
	                Production({CheckSlot(u"Content"), CheckSemanteme(u"Present"), CheckNot(CheckSemanteme(u"Ongoing")),
	                            CheckGrammeme(u"Verb"), CheckNot(CheckSemanticClass(u"State")),
	                            IsBelow(CheckSemanticClass(u"Hoping"))},
	                           {Default({u"Tense"}), SetSemanteme(u"Future")}));
}
