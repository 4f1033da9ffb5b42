#include "languages/Transformations.h"
#include "languages/english/Syntax.h"

// "I put the book on the table", "they cut the bread": these verbs don't show that it is past, but one thing is mostly
// handled once.
static void addUnseenPast(CLanguage& english)
{
	std::vector<CCondition> verbs;
	for (const std::u16string_view verb : {u"put", u"cut", u"hit", u"hurt", u"set", u"shut", u"quit", u"let"}) {
		for (const DictionaryWriter::CLexemeDescription& lexeme : english.Lexemes.All()) {
			if (lexeme.Lemma != verb)
				continue;
			for (const CLanguage::CClass* const meaning : lexeme.LexicalVariants) {
				if (meaning->IsBelow(english.Meaning(u"Process")))
					verbs.push_back(CheckSemanticClass(meaning->Name));
			}
		}
	}
	const CCondition isOneThing = {
		CheckSemanteme(u"Singular"),
		CheckOr({CheckSemanteme(u"Definite"), CheckSemanteme(u"Indefinite"), HasRole(u"Possessor")})};
	const CCondition isNotOneOther = CheckOr({SpeaksOrListens(), CheckSemanteme(u"Plural")});
	AddAnalysisRule(
		english, u"What was done unseen",
		Production({CheckSemanteme(u"Present"), CheckGrammeme(u"NoAuxiliary"), CheckGrammeme(u"Predicate"),
	                CheckGrammeme(u"Statement"), CheckOr(verbs), HasRole(u"Object", isOneThing),
	                HasRole(u"Agent", isNotOneOther), CheckNot(HasRole(u"Manner")), CheckNot(HasRole(u"Condition")),
	                CheckSlot(u"Content"), CheckNot(CheckSemanteme(u"Command"))},
	               {Default({u"Tense"}), SetSemanteme(u"Past")}));
}

// What stands beside a word tells which of its meanings it has, where the words themselves fit as well either way.
void English::AddChoiceOfSenses(CLanguage& english)
{
	addUnseenPast(english);
	const auto read = [&](std::u16string name, const CCondition& use, std::u16string_view meaning) {
		AddAnalysisRule(english, std::move(name), Production(use, SetSemanticClass(meaning)));
	};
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
	read(u"Whom one asks", // "ask the teacher"
	     {CheckSemanticClass(u"ask/Asking"), HasRole(u"Object"),
	      CheckNot(CheckOr({HasRole(u"Content"), HasRole(u"Purpose")}))},
	     u"Inquiring");
	read(u"What somebody can't remember", {CheckSemanticClass(u"Remembering"), IsBelow(CheckSemanticClass(u"Ability"))},
	     u"Recalling");
	read(u"Who starts", {CheckSemanticClass(u"GettingStarted"), isSomebodyThere}, u"Beginning");
	const CCondition goesSomewhere = CheckOr({HasRole(u"Aim"), HasRole(u"Origin"), HasRole(u"Inside")});
	read(u"Who can drive",
	     {CheckSemanticClass(u"DrivingThere"), CheckNot(goesSomewhere),
	      IsBelow(CheckOr(
			  {CheckSemanticClass(u"Ability"), CheckSemanticClass(u"Mastering"), CheckSemanticClass(u"Knowing")}))},
	     u"DrivingSkill");
	const CCondition hurtsSomebody = HasRole(
		u"Object",
		CheckOr({SpeaksOrListens(), CheckSemanteme(u"Male"), CheckSemanteme(u"Female"), CheckSemanticClass(u"Being")}));
	read(u"Whom one hurts", {CheckSemanticClass(u"hurt/Hurting"), hurtsSomebody}, u"HurtingSomebody");
	// "The end was sad": it isn't the end that grieves.
	AddAnalysisRule(english, u"What makes sad",
	                Production({CheckSemanticClass(u"BeingSad"), CheckNot(isSomebodyThere),
	                            CheckChild("what", CheckSlot(u"Agent"))},
	                           {SetSemanticClass(u"Sad"), ModifyVariable("what", SetSlot(u"Bearer"))}));
	AddAnalysisRule(english, u"Changing one's mind",
	                Production({CheckSemanticClass(u"Changing"),
	                            CheckChild("mind", {CheckSlot(u"Object"), CheckSemanticClass(u"Intellect")})},
	                           {SetSemanticClass(u"ChangingMind"), DeleteVariable("mind")}));
	// "I have a headache": my head aches.
	for (const auto& [ache, part] : std::initializer_list<std::pair<std::u16string_view, std::u16string_view>>{
			 {u"Headache", u"Head"}, {u"Toothache", u"Tooth"}, {u"Stomachache", u"Stomach"}})
		AddAnalysisRule(
			english, u"Having a " + std::u16string(ache),
			Production({CheckSemanticClass(u"Having"), CheckChild("who", CheckSlot(u"Agent")),
		                CheckChild("ache", {CheckSlot(u"Object"), CheckSemanticClass(ache)})},
		               {SetSemanticClass(u"Aching"),
		                ModifyVariable("ache", {SetSemanticClass(part), SetSlot(u"Agent"), Default({u"Definiteness"}),
		                                        AttachChild("who", SetSlot(u"Possessor"))})}));
	// What stands around a noun: "the head of the company", "some rest", "a date with her", "the state pays".
	const CCondition isUnspecified = {CheckNot(CheckSemanteme(u"Definite")), CheckNot(HasRole(u"Possessor"))};
	const CCondition isHad = {CheckSlot(u"Object"),
	                          IsBelow(CheckOr({CheckSemanticClass(u"Having"), CheckSemanticClass(u"Needing")}))};
	const CCondition isLed = CheckOr({CheckSemanticClass(u"Place"), CheckSemanticClass(u"Group")});
	read(u"Head of many",
	     {CheckSemanticClass(u"Head"), CheckOr({HasRole(u"Whole", isLed), HasRole(u"Possessor", isLed)})},
	     u"HeadOfMany");
	read(u"Some rest", {CheckSemanticClass(u"Remainder"), CheckNot(HasRole(u"Whole")), isUnspecified}, u"Leisure");
	read(u"A date with somebody", {CheckSemanticClass(u"CalendarDate"), isHad, isUnspecified}, u"RomanticDate");
	read(u"Change in a pocket", {CheckSemanticClass(u"Change"), isHad, isUnspecified, CheckNot(HasRole(u"Quality"))},
	     u"SmallChange");
	read(u"The state",
	     {CheckSemanticClass(u"StateOfThings"), CheckSlot(u"Agent"), IsBelow(CheckSemanticClass(u"Transfer"))},
	     u"TheGoverning");
	read(u"In good condition", {CheckSemanticClass(u"TheCondition"), CheckSlot(u"Inside"), HasRole(u"Quality")},
	     u"StateOfThings");
	read(u"Washing dishes",
	     {CheckSemanticClass(u"Dish"), CheckSemanteme(u"Plural"), CheckSlot(u"Object"),
	      IsBelow(CheckOr({CheckSemanticClass(u"Washing"), CheckSemanticClass(u"DoingDishes")}))},
	     u"Dishware");
	read(u"Works at a plant",
	     {CheckSemanticClass(u"Plant"), CheckSlot(u"Nearness"), IsBelow(CheckSemanticClass(u"Working"))}, u"Factory");
	const CCondition isRelative = CheckOr({CheckSemanticClass(u"Kinsman"), CheckSemanticClass(u"Kinswoman")});
	for (const auto& [age, relative] : std::initializer_list<std::pair<std::u16string_view, std::u16string_view>>{
			 {u"Old", u"OlderRelative"}, {u"Young", u"YoungerRelative"}})
		AddAnalysisRule(english, std::u16string(relative),
		                Production({CheckSemanticClass(age), CheckSemanteme(u"Comparative"), CheckSlot(u"Quality"),
		                            IsBelow(isRelative)},
		                           {SetSemanticClass(relative), Default({u"Degree"})}));
	// "Set a record", "gave a speech": both words tell what the other means.
	const auto readTogether = [&](std::u16string_view verb, std::u16string_view object, std::u16string_view deed,
	                              std::u16string_view thing) {
		AddAnalysisRule(english, u"Together " + std::u16string(deed),
		                Production({CheckSemanticClass(verb),
		                            CheckChild("thing", {CheckSlot(u"Object"), CheckSemanticClass(object)})},
		                           {SetSemanticClass(deed), ModifyVariable("thing", SetSemanticClass(thing))}));
	};
	readTogether(u"PuttingUpright", u"WrittenRecord", u"SettingRecords", u"Record");
	readTogether(u"Breaking", u"WrittenRecord", u"BeatingRecords", u"Record");
	readTogether(u"Giving", u"Speech", u"GivingSpeech", u"Speech");
	readTogether(u"Giving", u"Gift", u"GivingPresents", u"Gift");
	// "He is short": people aren't short as a street is.
	const CCondition isOfSomebody =
		HasRole(u"Bearer", CheckOr({SpeaksOrListens(), CheckSemanteme(u"Male"), CheckSemanteme(u"Female")}));
	read(u"Who is short", {CheckSemanticClass(u"Short"), isOfSomebody}, u"ShortPerson");
	read(u"Who is full", {CheckSemanticClass(u"Full"), isOfSomebody, CheckNot(HasRole(u"Object"))}, u"Fullness");
	read(u"Who works out", {CheckSemanticClass(u"WorkingOut"), isSomebodyThere}, u"Training");
	read(u"What gets better", {CheckSemanticClass(u"Recovering"), CheckNot(isSomebodyThere)}, u"GettingBetter");
	read(u"Who moved last month",
	     {CheckSemanticClass(u"Movement"), CheckSemanticClass(u"move/Movement"), isSomebodyThere, HasRole(u"Time")},
	     u"Relocation");
	const CCondition isOfSomething = CheckOr({HasRole(u"Whole"), HasRole(u"Possessor")});
	read(u"A fan of something", {CheckSemanticClass(u"ElectricFan"), CheckOr({isOfSomething, CheckSlot(u"Identity")})},
	     u"Fan");
	read(u"The third grade", {CheckSemanticClass(u"Grade"), HasRole(u"PlaceInRow")}, u"SchoolClass");
	// "Say it in French".
	for (const std::u16string language :
	     {u"English", u"Russian", u"French", u"German", u"Spanish", u"Italian", u"Chinese", u"Japanese"})
		AddAnalysisRule(
			english, u"Saying in " + language,
			FirstOf({Production({CheckSemanticClass(language + u"Language"), CheckSlot(u"Inside")},
		                        {SetSemanticClass(u"In " + language), SetSlot(u"Manner")}),
		             Production(
						 {CheckSemanticClass(u"SpeakingLanguage"), // "speaks French"
		                  CheckChild("language", {CheckSlot(u"Object"), CheckSemanticClass(language + u"Language")})},
						 {SetSemanticClass(u"Talking"),
		                  ModifyVariable("language", {SetSemanticClass(u"In " + language), SetSlot(u"Manner")})})}));
	read(u"What drops", {CheckSemanticClass(u"Dropping"), CheckNot(HasRole(u"Object")), HasRole(u"Agent")}, u"Falling");
	read(u"Treating somebody somehow", {CheckSemanticClass(u"TreatingIllness"), HasRole(u"Manner")},
	     u"BehavingTowards");
	read(u"Who separated", {CheckSemanticClass(u"GettingDivided"), isSomebodyThere}, u"SplittingUp");
	read(u"Standing in line",
	     {CheckSemanticClass(u"Line"), CheckSlot(u"Inside"),
	      IsBelow(CheckOr({CheckSemanticClass(u"Standing"), CheckSemanticClass(u"Waiting")}))},
	     u"Queue");
	read(u"Somebody's nails", {CheckSemanticClass(u"IronNail"), HasRole(u"Possessor")}, u"Fingernail");
	const CCondition isNoPerson =
		CheckNot(HasRole(u"Bearer", CheckOr({CheckSemanticClass(u"Being"), SpeaksOrListens(), CheckSemanteme(u"Male"),
	                                         CheckSemanteme(u"Female")})));
	read(u"What is wrong", {CheckSemanticClass(u"Wrongness"), isNoPerson}, u"Incorrect");
	AddAnalysisRule(english, u"Over a fence",
	                GiveRole(CheckOr({CheckSemanticClass(u"Jumping"), CheckSemanticClass(u"Climbing"),
	                                  CheckSemanticClass(u"Flying")}),
	                         {}, u"Over", u"Through"));
	std::vector<CCondition> shows;
	for (const std::u16string_view show : {u"Movie", u"Performance", u"Match"})
		shows.push_back(CheckSemanticClass(show));
	read(u"Seeing a movie", {CheckSemanticClass(u"Seeing"), HasRole(u"Object", CheckOr(shows))}, u"Watching");
	read(u"What somebody means", {CheckSemanticClass(u"Signifying"), isSomebodyThere}, u"HavingInMind");
	read(u"What something means", {CheckSemanticClass(u"HavingInMind"), CheckNot(isSomebodyThere)}, u"Signifying");
	// "Looks like his father": he is similar to him.
	AddAnalysisRule(english, u"Looking like somebody",
	                Production({CheckSemanticClass(u"LookingLike"), CheckChild("who", CheckSlot(u"Agent"))},
	                           {SetSemanticClass(u"Similar"), ModifyVariable("who", SetSlot(u"Bearer"))}));
	// "Remember to lock the door": don't forget it.
	AddAnalysisRule(english, u"What shall be remembered",
	                Production({CheckSemanticClass(u"Remembering"), CheckSemanteme(u"Command"),
	                            CheckChild(NoVariable, {CheckSlot(u"Content"), CheckNot(HasTense())})},
	                           {SetSemanticClass(u"Forgetting"), SetSemanteme(u"Negative")}));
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
