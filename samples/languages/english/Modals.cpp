#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "Has to go", "would like to go", "let him go", "made him go": verbs that ask for another form than their meaning.
void English::DescribeModals(CLanguage& english)
{
	const auto govern = [&](std::u16string_view verb, const std::vector<CForm>& forms) {
		english.LexicalClass(verb).PrivateParadigmLevels.push_back(
			english.SyntParadigms.AddLevel(u"Government", forms));
	};
	const CSlotInstanceDescription object = {u"Object"}, full = {u"Infinitive", u"AsFullInfinitive"},
								   bare = {u"Infinitive", u"AsBareInfinitive"};
	// Who must not go stays, who doesn't have to may choose.
	govern(u"have/Needing", {{.Grammeme = u"Intending", .Slots = {full}, .Condition = u"Active, #Analysis"}});
	govern(u"need/Needing", {{.Grammeme = u"Intending", .Slots = {full}, .Condition = u"Active"},
	                         {.Grammeme = u"Transitive", .Slots = {object}, .Condition = u"Active"},
	                         {.Grammeme = u"Wishing", .Slots = {object, full}, .Condition = u"Active"}});
	for (const std::u16string_view quality : {u"good/DoingWell", u"bad/DoingBadly"}) // "good at cooking"
		govern(quality, {{.Grammeme = u"Intending",
		                  .Slots = {{u"Infinitive", u"WithOf"}},
		                  .Condition = u"Predicate, #Analysis",
		                  .Quality = 1024}});
	for (const std::u16string_view verb : {u"have/HavingDone", u"get/HavingDone"}) // "had my car repaired"
		govern(verb, {{.Grammeme = u"Requesting",
		               .Slots = {object, {u"Infinitive", u"NoAuxiliary, Participle, Past, Passive, NoPerformer"}},
		               .Condition = u"Active, Statement | Infinitive, #Analysis", // "what has the boy seen?"
		               .Quality = 256}});
	govern(u"pretend/Pretending",
	       {{.Grammeme = u"Reporting", .Slots = {{u"ContentClause", u"AfterThat"}}, .Condition = u"Active"},
	        {.Grammeme = u"Reporting",
	         .Slots = {{u"ContentClause", u"Statement, Unsubordinated"}},
	         .Condition = u"Active, #Analysis",
	         .Quality = -512},
	        {.Grammeme = u"Intending", .Slots = {full}, .Condition = u"Active, #Analysis"},
	        {.Grammeme = u"Intransitive", .Condition = u"Active"}});
	govern(u"turn/TurningYearsOld",
	       {{.Grammeme = u"Copular", .Slots = {{u"Predicative", u"Numeral, Cardinal"}}, .Condition = u"Active"}});
	govern(u"like/Liking",
	       {{.Grammeme = u"Transitive", .Slots = {object}, .Condition = u"Active"},
	        {.Grammeme = u"Intransitive", .Condition = u"Active", .Quality = -1024},
	        {.Grammeme = u"Passivized", .Condition = u"Passive"},
	        {.Grammeme = u"Intending", .Slots = {full}, .Condition = u"Active"},
	        {.Grammeme = u"Reporting", .Slots = {{u"ContentClause", u"AfterThat"}}, .Condition = u"Active, #Synthesis"},
	        // "I like how you sing".
	        {.Grammeme = u"Reporting",
	         .Slots = {{u"ContentClause", u"AsIndirectQuestion"}},
	         .Condition = u"Active, #Synthesis"}});
	govern(u"have/Duty", {{.Grammeme = u"Intending", .Slots = {full}, .Condition = u"Active, #Synthesis"}});
	govern(u"be/BeingYearsOld", {{.Grammeme = u"Transitive", .Slots = {object}, .Condition = u"Active, #Synthesis"}});
	for (const std::u16string_view phrase : {u"be able/Ability", u"be supposed/Duty"})
		govern(phrase, {{.Grammeme = u"Intending", .Slots = {full}, .Condition = u"Active"}});
	const std::u16string would = u"Active, WithWould";
	for (const std::u16string_view verb : {u"like/Wanting", u"love/Wanting"})
		govern(verb, {{.Grammeme = u"Intending", .Slots = {full}, .Condition = would, .Quality = 1024},
		              {.Grammeme = u"Transitive", .Slots = {object}, .Condition = would, .Quality = 1024},
		              {.Grammeme = u"Wishing", .Slots = {object, full}, .Condition = would}});
	govern(u"feel like/Wanting", {{.Grammeme = u"Intending",
	                               .Slots = {{u"Infinitive", u"AsDeedGoingOn"}},
	                               .Condition = u"Active, #Analysis",
	                               .Quality = 2048},
	                              {.Grammeme = u"Transitive", .Slots = {object}, .Condition = u"Active, #Analysis"}});
	govern(u"sorry/Forgiving", {{.Grammeme = u"Intransitive", .Condition = u"Active"},
	                            {.Grammeme = u"Reporting",
	                             .Slots = {{u"ContentClause", u"Statement, AfterThat | Unsubordinated"}},
	                             .Condition = u"Active, #Analysis"}});
	govern(u"wish/Wanting", {{.Grammeme = u"Reporting",
	                          .Slots = {{u"ContentClause", u"Statement, AfterThat | Unsubordinated"}},
	                          .Condition = u"Active, #Analysis"}});
	// Nobody tells without telling somebody, but "tells the truth".
	const CSlotInstanceDescription somebody = {u"IndirectObject", u"NoPreposition"};
	const auto tells = [&](std::vector<CSlotInstanceDescription> slots, std::int32_t quality = 0) {
		slots.push_back(somebody);
		return CForm{.Grammeme = u"Reporting", .Slots = std::move(slots), .Condition = u"Active", .Quality = quality};
	};
	std::vector<CForm> telling = {
		tells({}, -512),
		{.Grammeme = u"Transitive", .Slots = {object, {u"IndirectObject"}}, .Condition = u"Active"},
		{.Grammeme = u"Transitive", .Slots = {{u"Object", u"~Personal"}}, .Condition = u"Active", .Quality = -512},
		{.Grammeme = u"Intransitive", .Condition = u"Active", .Quality = -1536}}; // "tells about his book"
	telling.push_back({.Grammeme = u"Endowed", .Slots = {object}, .Condition = u"Passive"});
	telling.push_back({.Grammeme = u"Passivized", .Condition = u"Passive"});
	govern(u"tell/Telling", telling);
	telling.insert(telling.end(), {tells({{u"ContentClause", u"AfterThat"}}),
	                               tells({{u"ContentClause", u"AsIndirectQuestion"}}, -512),
	                               tells({{u"ContentClause", u"Unsubordinated, #Analysis"}}, -512),
	                               // "I was told that he sleeps".
	                               {.Grammeme = u"Endowed", .Slots = {{u"ContentClause"}}, .Condition = u"Passive"}});
	govern(u"tell/Saying", telling);
	for (const std::u16string_view verb : {u"let/Allowing", u"make/Forcing"})
		govern(verb, {{.Grammeme = u"Requesting", .Slots = {object, bare}, .Condition = u"Active", .Quality = 2048}});
}

// "Should have read" and "could have read" tell of what didn't happen, "must have read", "must have been hard", "may be
// reading" and "must be ill" of what somebody takes for true.
static void addConclusions(CLanguage& english)
{
	const CCondition isCompound = {CheckGrammeme(u"Verb"), CheckGrammeme(u"WithInfinitive"),
	                               CheckNot(CheckGrammeme(u"NoAuxiliary"))};
	const CCondition wasSo = {CheckGrammeme(u"Adjective"), CheckGrammeme(u"WithInfinitive"),
	                          ShowsOnly(u"PastAuxiliary")};
	const CCondition isDone = CheckOr({{isCompound, CheckGrammeme(u"Past"), CheckGrammeme(u"Active")}, wasSo}),
					 goesOn = {isCompound, CheckGrammeme(u"Present")};
	const auto wouldHave = [&](std::u16string_view verb, std::u16string_view semanteme) {
		AddAnalysisRule(english, std::u16string(verb) + u" have",
		                Production({CheckSemanticClass(verb), HasRole(u"Content", isDone)},
		                           {Default({u"Tense"}), SetSemanteme(semanteme)}));
	};
	wouldHave(u"should/Advisability", u"Past");
	wouldHave(u"can/Ability", u"Supposed");

	const CCondition isThing =
		CheckOr({IsAny({u"Thing", u"Shown"}), {CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")}});
	const CCondition isSoNow = {CheckOr({CheckGrammeme(u"Momentary"),
	                                     CheckSemanticClass(u"Existence"),
	                                     {CheckGrammeme(u"Adjective"), HasRole(u"Bearer", isThing)}}),
	                            CheckNot(HasRole(u"Time"))};
	const auto conclude = [&](std::u16string name, std::u16string_view verb, std::u16string_view comment,
	                          const CCondition& deed, const CAction& tense) {
		const CCondition isDeed = {CheckSlot(u"Content"), deed,
		                           CheckChild("again", CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")}))};
		AddAnalysisRule(
			english, name + u" " + std::u16string(verb),
			Production({CheckSemanticClass(verb), CheckNot(CheckSemanteme(u"Question")),
		                CheckChild("who", CheckSlot(u"Agent")), CheckChild("deed", isDeed)},
		               {DeleteVariable("again"), ModifyVariable("deed", AttachChild("who", SetSlotOfVariable("again"))),
		                ReplaceCurrentConstituent(
							"deed", {SetSlotOfVariable(This), tense, CopySemanticCategory(This, u"Polarity"),
		                             NewChild(SetSemanticClass(comment), SetSlot(u"Comment"))})}));
	};
	for (const auto& [verb, comment] : std::initializer_list<std::pair<std::u16string_view, std::u16string_view>>{
			 {u"must/Duty", u"Probably"}, {u"may/Ability", u"Maybe"}, {u"might/Ability", u"Maybe"}}) {
		conclude(u"What was done", verb, comment, isDone, SetSemanteme(u"Past"));
		conclude(u"What goes on", verb, comment, goesOn, {SetSemanteme(u"Present"), SetSemanteme(u"Ongoing")});
	}
	conclude(u"What is so", u"must/Duty", u"Probably", isSoNow, SetSemanteme(u"Present"));
}

// "I've got a dog", "we've got to go".
static void addHaveGot(CLanguage& english)
{
	const CCondition hasGot = {IsAny({u"get/Getting", u"get/GettingPet", u"get/GettingThere"}),
	                           CheckGrammeme(u"WithHave"), CheckGrammeme(u"PresentAuxiliary"),
	                           CheckGrammeme(u"Predicate")};
	const CAction now = {Default({u"Tense"}), SetSemanteme(u"Present")};
	AddAnalysisRule(
		english, u"Have got",
		FirstOf({Production({hasGot, CheckNot(HasRole(u"Object")), CheckChild("deed", CheckSlot(u"ForPurpose"))},
	                        {SetSemanticClass(u"have/Needing"), now, ModifyVariable("deed", SetSlot(u"Content"))}),
	             Production({hasGot, HasRole(u"Object")}, {SetSemanticClass(u"have/Having"), now}),
	             Production({hasGot, CheckChild("minute", CheckSlot(u"Throughout"))}, // "have you got a minute?"
	                        {SetSemanticClass(u"have/Having"), now, ModifyVariable("minute", SetSlot(u"Object"))})}));
}

// "I can't hear you", "can you see it?": I don't hear you, do you see it?
static void addSenses(CLanguage& english)
{
	const CCondition senses = IsAny({u"Hearing", u"Seeing", u"Smelling", u"Remembering"});
	const CCondition isSensed = {CheckSlot(u"Content"), senses, CheckNot(CheckGrammeme(u"WithInfinitive")),
	                             CheckNot(HasRole(u"Time", CheckSemanticClass(u"Tomorrow"))), // "can see you tomorrow"
	                             CheckChild("again", CheckSlot(u"Agent"))};
	const CCondition isAble = IsAny({u"can/Ability", u"can't/Ability"});
	const CCondition asksForIt = {CheckSemanteme(u"Question"), HasRole(u"Agent", CheckSemanticClass(u"Speaker"))};
	AddAnalysisRule(
		english, u"What somebody can see",
		Production({isAble, HasTense(), CheckNot(CheckSemanteme(u"Supposed")), CheckNot(asksForIt), // "can I see it?"
	                CheckChild("who", CheckSlot(u"Agent")), CheckChild("sense", isSensed)},
	               {DeleteVariable("again"), ModifyVariable("sense", AttachChild("who", SetSlotOfVariable("again"))),
	                ReplaceCurrentConstituent("sense", {SetSlotOfVariable(This), CopySemanticCategory(This, u"Tense"),
	                                                    CopySemanticCategory(This, u"Polarity"),
	                                                    CopySemanticCategory(This, u"Intention")})}));
}

// What is told in the past has a tense of its own.
static void addWhatWasTold(CLanguage& english)
{
	// "Said that he was ill", "didn't know she was waiting": it was so then, and other languages tell it in the
	// present.
	std::vector<CCondition> lasting = {CheckSemanteme(u"Ongoing"), CheckSemanticClass(u"Quality")};
	for (const std::u16string_view state : {u"Existence", u"Having", u"Wanting", u"Needing", u"Emotion", u"Mind",
	                                        u"Ability", u"Duty", u"SeemingSomehow", u"BeingRelated", u"Living"})
		lasting.push_back(CheckSemanticClass(state));
	const CCondition tellers = IsAny({u"Communication", u"Mind", u"MentalAct", u"Perception"});
	const CCondition isPast =
		CheckOr({CheckGrammeme(u"Past"), {CheckGrammeme(u"PastAuxiliary"), CheckGrammemeComplement(u"NoAuxiliary")}});
	// "She said that he would come" tells of the future, "he would come" supposes it.
	const CCondition isToldOfPast = {
		CheckOr({CheckSlot(u"Content"), CheckSlot(u"OnEvent")}), // "said when he would come"
		IsBelow({CheckGrammeme(u"Verb"), isPast})};
	AddAnalysisRule(
		english, u"What was so when it was told",
		Production({CheckSlot(u"Content"), CheckSemanteme(u"Past"), CheckOr(lasting), CheckNot(HasRole(u"Time")),
	                CheckNot(CheckGrammeme(u"WithHave")), CheckNot(CheckGrammeme(u"WithUsedTo")),
	                IsBelow({CheckGrammeme(u"Verb"), tellers, isPast})},
	               {Default({u"Tense"}), SetSemanteme(u"Present")}));
	// "The car wouldn't start": it didn't, however one tried.
	const CCondition refuses = {CheckGrammeme(u"Negated"), CheckSlot(u"Content"), CheckNot(HasRole(u"Condition")),
	                            CheckNot(IsBelow(CheckGrammeme(u"Verb"))),
	                            HasRole(u"Agent", CheckSemanticClass(u"Thing"))};
	AddAnalysisRule(
		english, u"Would",
		Provided({CheckGrammeme(u"WithWould"), CheckNot(CheckGrammeme(u"NoAuxiliary"))},
	             FirstOf({Production(refuses, {Default({u"Tense"}), SetSemanteme(u"Past"), SetSemanteme(u"Ongoing")}),
	                      Production(isToldOfPast, {Default({u"Tense"}), SetSemanteme(u"Future")}),
	                      Production({}, SetSemanteme(u"Supposed"))})));
}

// "Could you open the window?" asks for it, and "could I come in?" for leave.
static void addPoliteRequests(CLanguage& english)
{
	const auto asksPolitely = [](std::u16string_view whom) {
		return CCondition{CheckSemanticClass(u"can/Ability"), CheckGrammeme(u"Past"),
		                  CheckNot(CheckGrammeme(u"Infinitive")), CheckGrammeme(u"Question"),
		                  HasRole(u"Agent", CheckSemanticClass(whom))};
	};
	AddAnalysisRule(english, u"Could you",
	                FirstOf({Production(asksPolitely(u"Listener"), {Default({u"Tense"}), SetSemanteme(u"Supposed")}),
	                         Production(asksPolitely(u"Speaker"), {Default({u"Tense"}), SetSemanteme(u"Present")})}));
	// "We could meet tomorrow" proposes it.
	const CCondition proposes = CheckOr({HasRole(u"Agent", CheckSemanticClass(u"we/Speaker")),
	                                     HasRole(u"Content", HasRole(u"Time", CheckSemanticClass(u"Tomorrow")))});
	AddAnalysisRule(
		english, u"What we could do",
		Production({CheckSemanticClass(u"can/Ability"), CheckGrammeme(u"Past"), CheckNot(CheckGrammeme(u"Infinitive")),
	                CheckNot(CheckGrammeme(u"Question")), CheckGrammeme(u"Affirmative"), CheckSlot(u"Content"),
	                CheckNot(IsBelow(CheckGrammeme(u"Verb"))), CheckNot(HasRole(u"OnEvent")), proposes},
	               {Default({u"Tense"}), SetSemanteme(u"Supposed")}));
}

// "I would rather go", "you had better go".
static void addPreferences(CLanguage& english)
{
	AddAnalysisRule(english, u"Would rather",
	                Production({CheckGrammeme(u"WithRather"), CheckNot(CheckGrammeme(u"NoAuxiliary"))},
	                           {Default({u"Tense"}), SetSemanteme(u"Future"),
	                            NewChild(SetSemanticClass(u"Preferably"), SetSlot(u"Comment"))}));
	// "You had better go": it is better for you to go.
	AddAnalysisRule(
		english, u"Had better",
		Production({CheckGrammeme(u"WithBetter"), CheckNot(CheckGrammeme(u"NoAuxiliary")),
	                CheckChild("who", CheckSlot(u"Agent"))},
	               ReplaceCurrentConstituentWithNew(
					   SetSemanticClass(u"Good"),
					   {SetSlotOfVariable(This), SetSemanteme(u"Present"), SetSemanteme(u"Comparative"),
	                    AttachChild("who", SetSlot(u"Agent")),
	                    AttachChild(This, {SetSlot(u"Content"), Default({u"Tense", u"Intention"}), NameAgain()})})));
}

// "Was going to say it", "used to read": so it was once.
static void addFormerCustoms(CLanguage& english)
{
	// "I was going to say it": I meant to.
	AddAnalysisRule(
		english, u"Was going to",
		Production({CheckGrammeme(u"WithWill"), CheckGrammeme(u"PastAuxiliary"),
	                CheckNot(CheckGrammeme(u"NoAuxiliary")),
	                CheckChild("who", {CheckSlot(u"Agent"), CheckNot(CheckSemanticClass(u"Thing"))})},
	               ReplaceCurrentConstituentWithNew(
					   SetSemanticClass(u"intend/Intending"),
					   {SetSlotOfVariable(This), SetSemanteme(u"Past"), AttachChild("who", SetSlot(u"Agent")),
	                    AttachChild(This, {SetSlot(u"Content"), Default({u"Tense", u"Intention"}), NameAgain()})})));
	AddAnalysisRule(english, u"Used to",
	                Production({CheckGrammeme(u"WithUsedTo"), CheckNot(CheckGrammeme(u"NoAuxiliary"))},
	                           {Default({u"Tense"}), SetSemanteme(u"Past"), SetSemanteme(u"Ongoing")}));
}

// "I remember locking the door" tells what was done, "would you mind waiting?" asks whether somebody can.
static void addDeedsInMind(CLanguage& english)
{
	const CCondition backward = IsAny({u"Remembering", u"Denying", u"Regretting"});
	AddAnalysisRule(english, u"What somebody remembers doing",
	                Production({backward, CheckGrammeme(u"Intending"), CheckChild("deed", CheckSlot(u"Content"))},
	                           ModifyVariable("deed", SetSemanteme(u"Past"))));
	AddAnalysisRule(english, u"What somebody doesn't mind doing",
	                Production({CheckSemanticClass(u"Minding"), CheckGrammeme(u"Intending")},
	                           {SetSemanticClass(u"can/Ability"), Default({u"Polarity"})}));
	AddAnalysisRule(english, u"What somebody is afraid of again and again", // "of flying"
	                Production({CheckSlot(u"Content"), CheckGrammeme(u"Dependent"), CheckGrammeme(u"Participle"),
	                            CheckNot(HasRole(u"Object")), IsBelow(CheckSemanticClass(u"Fearing"))},
	                           SetSemanteme(u"Ongoing")));
}

// "Saw him leave": how he left.
static void addWitnessedDeeds(CLanguage& english)
{
	const CCondition isNamedAgain = {CheckSurfaceSlot(u"Subject"), CheckController("doer")};
	AddAnalysisRule(english, u"What somebody saw going on",
	                Production({CheckSlot(u"Content"), CheckGrammeme(u"Dependent"), CheckGrammeme(u"Participle"),
	                            IsBelow(CheckGrammeme(u"Witnessing"))},
	                           SetSemanteme(u"Ongoing")));
	const auto witness = [&](std::u16string_view tense) {
		return Production({CheckSemanteme(tense), CheckChild("doer", CheckSlot(u"Object")),
		                   CheckChild("deed", {CheckSlot(u"Content"), CheckChild("again", isNamedAgain)})},
		                  {DeleteVariable("again"),
		                   ModifyVariable("deed", {AttachChild("doer", SetSlotOfVariable("again")), SetSemanteme(tense),
		                                           SetSemanteme(u"Question"),
		                                           NewChild(SetSemanticClass(u"how/How"), SetSlot(u"Manner"))})});
	};
	AddAnalysisRule(
		english, u"What somebody saw being done",
		Provided(CheckGrammeme(u"Witnessing"), FirstOf({witness(u"Past"), witness(u"Present"), witness(u"Future")})));
}

// "Is used to it", "is late": other languages have verbs for these.
static void addHabits(CLanguage& english)
{
	AddAnalysisRule(english, u"Who is used to something has got used to it",
	                Production({IsAny({u"be used to/GettingUsed", u"BeingTiredOf"}), CheckSemanteme(u"Present")},
	                           SetSemanteme(u"Past")));
	AddAnalysisRule(english, u"Who is late, not what",
	                Production({CheckSemanticClass(u"late/Lateness"),
	                            CheckChild("who", {CheckSlot(u"Bearer"), CheckNot(IsAny({u"Event", u"Period"}))})},
	                           {SetSemanticClass(u"BeingLate"), ModifyVariable("who", SetSlot(u"Agent"))}));
}

// "Let's go", "if he came".
static void addProposals(CLanguage& english)
{
	AddAnalysisRule(english, u"Let's",
	                Production({CheckGrammeme(u"WithLet"), CheckNot(CheckGrammeme(u"NoAuxiliary")),
	                            CheckChild("we", CheckSlot(u"Agent"))},
	                           ModifyVariable("we", SetSemanteme(u"Plural"))));
	AddAnalysisRule(english, u"On what condition it would be",
	                Production({CheckSemanteme(u"Supposed"), CheckChild("condition", CheckSlot(u"Condition"))},
	                           ModifyVariable("condition", {Default({u"Tense"}), SetSemanteme(u"Present"),
	                                                        SetSemanteme(u"Supposed")})));
}

void English::AddMeaningOfModals(CLanguage& english)
{
	addSenses(english);
	addHaveGot(english);
	addConclusions(english);
	addWhatWasTold(english);
	addPoliteRequests(english);
	addPreferences(english);
	addFormerCustoms(english);
	addDeedsInMind(english);
	addWitnessedDeeds(english);
	addHabits(english);
	addProposals(english);
}

void English::AddWordingOfModals(CLanguage& english)
{
	const auto avoid = [&](std::u16string name, const CCondition& use) {
		AddWordingRule(english, std::move(name), Production(use, SetQuality(CQuality::FromReal(-20))));
	};
	const CCondition isElsewhen = CheckOr({CheckSemanteme(u"Past"), CheckSemanteme(u"Future"), IsInfinitive()});
	avoid(u"Had to, not must", {CheckSemanticClass(u"must/Duty"), isElsewhen});
	const CCondition quotes = HasRole(u"Content", CheckSemanticClass(u"Phrase"));
	avoid(u"Tell somebody, not say to somebody",
	      {CheckSemanticClass(u"say/Saying"), HasRole(u"Addressee"), CheckNot(quotes)});
	const CCondition tellsIt = HasRole(u"Object", IsAny({u"Truth", u"Joke", u"Lie"}));
	avoid(u"Say, not tell nobody",
	      {CheckSemanticClass(u"tell/Saying"), CheckOr({CheckNot(HasRole(u"Addressee")), quotes}), CheckNot(tellsIt)});
	avoid(u"Tell the truth, not say it", {CheckSemanticClass(u"say/Saying"), tellsIt});
	avoid(u"Be able, not will can",
	      {IsAny({u"can/Ability", u"can't/Ability"}), CheckOr({CheckSemanteme(u"Future"), IsInfinitive()})});
	avoid(u"Can, not be able", {CheckSemanticClass(u"be able/Ability"),
	                            CheckOr({CheckSemanteme(u"Present"), CheckSemanteme(u"Supposed")})}); // "could you?"
	avoid(u"Can't, not can not", {CheckSemanticClass(u"can/Ability"), CheckSemanteme(u"Negative")});
	for (const std::u16string_view word : {u"allow/Allowing", u"permit/Allowing"})
		avoid(u"Let him, not " + std::u16string(word), {CheckSemanticClass(word), CheckSemanteme(u"Command")});
	const CCondition isInDoubt = {CheckSemanteme(u"Present"), HasRole(u"Agent", CheckSemanticClass(u"Speaker"))};
	AddWordingRule(
		english, u"Should, not must", // "what should I do?", "should I help you?"
		Production({CheckSemanticClass(u"Duty"), CheckSemanteme(u"Question"), CheckOr({AsksForSomething(), isInDoubt})},
	               SetSemanticClass(u"should/Advisability")));
	avoid(u"Would like, not would want", {CheckSemanticClass(u"want/Wanting"), CheckSemanteme(u"Supposed")});
	avoid(u"Want, not like", {CheckSemanticClass(u"like/Wanting"), CheckNot(CheckSemanteme(u"Supposed"))});
	avoid(u"Would like, not would love", CheckSemanticClass(u"love/Wanting"));
	avoid(u"Have to, not be supposed to", CheckSemanticClass(u"be supposed/Duty"));

	// "If he came", "if he were old", "could help".
	const CCondition isPast =
		CheckOr({CheckSlot(u"Condition"), CheckSemanticClass(u"can/Ability"), CheckSemanticClass(u"can't/Ability")});
	AddWordingRule(english, u"What is supposed",
	               Provided({CheckSemanteme(u"Supposed"), CheckNot(CheckSemanteme(u"Past"))},
	                        FirstOf({Production({isPast, CheckGrammeme(u"Verb"), CheckGrammeme(u"Active")},
	                                            {SetGrammeme(u"NoAuxiliary"), SetGrammeme(u"Past")}),
	                                 Production(isPast, {SetGrammeme(u"WithBe"), SetGrammeme(u"PastAuxiliary")}),
	                                 Production({}, SetGrammeme(u"WithWould"))})));
	AddWordingRule(english, u"What is proposed",
	               Production(IsProposed(), {SetGrammeme(u"WithLet"), SetGrammeme(u"Infinitive")}));
}
