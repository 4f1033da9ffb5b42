/*
 * Turns what Russian grammar shows into meanings that all languages share, by adding named
 * analysis rules to the language that is passed in. Each helper deals with one kind of phrase. Its
 * rules test a constituent and what stands around it, bind some children to names, and then change
 * slots, semantemes and classes or rebuild that part of the tree. DescribeTransformations calls
 * the helpers in a fixed order, since tense, intention and negation must be settled before the
 * rules that ask for them. Where a rule has several branches, the special one stands before the
 * general one.
 */
#include "languages/Transformations.h"

#include "languages/Groups.h"
#include "languages/Wording.h"

#include "languages/russian/Syntax.h"

// What the forms of Russian words say, in the terms of all languages: tenses and number, who is meant, and where.

// «Кошка не в саду», «мужчина — не учитель»: what a missing verb can't have beside it stands farther on.
static void addDenialWithoutVerb(CLanguage& russian)
{
	const CCondition isSaid = CheckOr({CheckSlot(u"Identity"), TellsPlace()});
	// The denial moves from the place or the name up to the verb that is only understood. Polarity
	// of the child then goes back to its default, or the sentence would be denied twice. A child
	// with conjuncts is left alone, since the denial may belong to just one of them, as in «не в
	// саду, а в доме».
	AddAnalysisRule(
		russian, u"Negation without a verb",
		Production({CheckSemanticClass(u"Existence"), CheckNot(CheckSemanteme(u"Negative")),
	                CheckChild("denied", {isSaid, CheckSemanteme(u"Negative"), CheckNot(CheckConjunct(NoVariable))})},
	               {SetSemanteme(u"Negative"), ModifyVariable("denied", Default({u"Polarity"}))}));
}

// «На столе лежит книга», «сегодня концерт»: what stands behind its verb is new.
static void addNewThings(CLanguage& russian)
{
	const CCondition isPlaceInFront = {TellsPlace(), CheckGrammeme(u"#LeftChild")};
	const CCondition isTimeInFront = {CheckSlot(u"Time"), CheckGrammeme(u"#LeftChild")};
	// A name, an owner or a pointing word tells which thing is meant: «на столе лежит моя книга»
	// brings in nothing new, although the book stands behind its verb.
	const CCondition isKnown =
		CheckOr({CheckGrammeme(u"ProperNoun"),
	             CheckChild(NoVariable, CheckOr({CheckSlot(u"Possessor"), CheckSlot(u"Reference")}))});
	// The rules below share this test. Only the order of words makes the difference: «на столе
	// лежит книга» is "a book", while in «книга лежит на столе» the noun is a left child and stays
	// open.
	const CCondition isNewSubject = {CheckSlot(u"Agent"), CheckGrammeme(u"#RightChild"), CheckGrammeme(u"Noun"),
	                                 CheckNot(isKnown)};
	const CCondition isSomething = {CheckSurfaceSlot(u"Absentee"), CheckGrammeme(u"Noun"), CheckNot(isKnown)};
	const CCondition isMissed = {CheckNot(CheckSemanticClass(u"Being")), // «денег нет», but «ключа нет на столе»
	                             CheckNot(Raise(CheckChild(NoVariable, TellsPlace())))};
	const CCondition isAbsent = {CheckSemanticClass(u"Existence"), CheckSemanteme(u"Negative")};
	// Behind the verb the missing noun is indefinite in any case. In front of it, isMissed has to
	// hold as well: no living being, and no place told.
	AddAnalysisRule(
		russian, u"What is not there", // «нет хлеба»
		Production({isAbsent, CheckChild("missing", {isSomething, CheckOr({CheckGrammeme(u"#RightChild"), isMissed})})},
	               ModifyVariable("missing", SetSemanteme(u"Indefinite"))));
	// «Больше» was read as a comparison. With a Standard it really is one, so that case is left
	// out. NoLonger can't be compared, and so the degree is cleared along with the change of
	// class.
	AddAnalysisRule(russian, u"What there is no more of", // «хлеба больше нет»
	                Production({CheckSemanteme(u"Negative"),
	                            CheckChild("more", {CheckSlot(u"Manner"), CheckSemanticClass(u"MoreSo")}),
	                            CheckNot(HasRole(u"Standard"))},
	                           ModifyVariable("more", {SetSemanticClass(u"NoLonger"), Default({u"Degree"})})));
	AddAnalysisRule(russian, u"What shall not be done anymore", // «больше не звони»
	                Production({CheckSemanteme(u"Command"), HasRole(u"Manner", CheckSemanticClass(u"NoLonger"))},
	                           SetSemanteme(u"Negative")));
	const CCondition isSomebody = {CheckSurfaceSlot(u"Absentee"), IsSomebody()};
	const CCondition isPlaceless = {isAbsent, HasRole(u"Agent", isSomebody),
	                                CheckNot(CheckChild(NoVariable, TellsPlace()))};
	// Existence denied of a person would say that there is no such person. A place is added
	// instead: «его нет» becomes "he isn't here", and «тебя вчера не было» "you weren't there".
	// The second branch takes every tense but the present. If a place is told already, isPlaceless
	// fails and nothing is added.
	AddAnalysisRule(
		russian, u"Where somebody is missing", // «его нет», «тебя вчера не было»
		Provided(isPlaceless, FirstOf({Production(CheckSemanteme(u"Present"),
	                                              NewChild(SetSemanticClass(u"Here"), SetSlot(u"Inside"))),
	                                   Production({}, NewChild(SetSemanticClass(u"There"), SetSlot(u"Inside")))})));
	AddAnalysisRule(
		russian, u"What happened", // «произошла авария»
		Production({CheckGrammeme(u"Statement"), CheckSemanticClass(u"Happening"), CheckChild("found", isNewSubject)},
	               ModifyVariable("found", SetSemanteme(u"Indefinite"))));
	AddAnalysisRule(russian, u"What is found in a place",
	                Production({CheckGrammeme(u"Statement"), CheckChild(NoVariable, isPlaceInFront),
	                            CheckChild("found", isNewSubject)},
	                           ModifyVariable("found", SetSemanteme(u"Indefinite"))));
	// «Дверь открыла женщина», «книгу я купил»: what stands in front is known.
	const CCondition isKnownObject = {CheckSlot(u"Object"), CheckGrammeme(u"Noun"), CheckGrammeme(u"#LeftChild")};
	const CCondition wasDone = {CheckGrammeme(u"Statement"), CheckGrammeme(u"Verb"), CheckSemanteme(u"Past"),
	                            CheckChild("known", isKnownObject)};
	const CAction isDefinite = ModifyVariable("known", SetSemanteme(u"Definite"));
	// «Дверь открыла женщина» takes the first branch: the door is definite, the woman indefinite.
	// «Книгу я купил» fails there, because «я» is neither a noun nor behind the verb, and the
	// second branch marks only the book. In the other order the first case would never be reached.
	AddAnalysisRule(russian, u"What something was done to",
	                FirstOf({Production({wasDone, CheckChild("found", isNewSubject)},
	                                    {isDefinite, ModifyVariable("found", SetSemanteme(u"Indefinite"))}),
	                         Production(wasDone, isDefinite)}));
	// «Завтра будет собрание», «если будет хорошая погода».
	const CCondition isThereThen = {CheckSemanticClass(u"Existence"), CheckNot(HasRole(u"Identity")),
	                                CheckOr({CheckSlot(u"Condition"), CheckChild(NoVariable, isTimeInFront)})};
	// A time in front does here what a place in front does above, and a condition needs neither.
	// With an Identity the sentence tells what something is, not that it is there. A noun of time
	// gets no mark, as in «завтра будет пятница».
	AddAnalysisRule(russian, u"What there is then",
	                Production({CheckGrammeme(u"Statement"), isThereThen,
	                            CheckChild("found", {isNewSubject, CheckNot(CheckGrammeme(u"Temporal"))})},
	                           ModifyVariable("found", SetSemanteme(u"Indefinite"))));
}

// «Эта книга старше, чем та», «моя собака старше твоей»: the standard is another one of the same kind.
static void addStandards(CLanguage& russian)
{
	// Builds a second thing of the same class and number as the Bearer and hangs the word below
	// it. In «моя собака старше твоей» the standard becomes another dog whose Possessor is
	// «твоей». Only class and number are copied, so «моя» does not come along.
	const auto nameStandard = [&](std::u16string name, const CCondition& word, std::u16string_view role) {
		AddAnalysisRule(
			russian, std::move(name),
			Production(
				{CheckChild("word", {CheckSlot(u"Standard"), word}), CheckChild("thing", CheckSlot(u"Bearer"))},
				NewChild(CopySemanticClass("thing"), {SetSlot(u"Standard"), CopySemanticCategory("thing", u"Number"),
		                                              AttachChild("word", SetSlot(role))})));
	};
	nameStandard(u"Standard that is pointed at", IsAny({u"Pointing", u"PointingAway"}), u"Reference");
	nameStandard(u"Standard that is somebody's", CheckGrammeme(u"Belonging"), u"Possessor");
}

// «Чья это книга?» asks whose book this is. A word that is only understood may have any form.
static void addAskedOfThis(CLanguage& russian)
{
	DictionaryWriter::CTransformationRules& rules = russian.TransformationRules;
	// Turns the phrase into a clause: a new Existence takes its place, «чья книга» goes below it
	// as Agent, and Shown is added for «это». There is no verb from which tense or question could
	// be read, so both are set here.
	const CRule askedOfThis =
		Production({CheckGrammeme(u"AskedOfThis"), CheckGrammemeComplement(u"Undetermined")},
	               ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Existence"),
	                                                {SetSlot(u"Content"), SetSemanteme(u"Present"),
	                                                 SetSemanteme(u"Question"), AttachChild(This, SetSlot(u"Agent")),
	                                                 NewChild(SetSemanticClass(u"Shown"), SetSlot(u"Identity"))}));
	rules.AddAnalysisRule({.Name = u"Asked of this", .Body = rules.Body(askedOfThis)});
}

// «Купите хлеба» looks like «вы купите хлеба», and only a question does without «вы»; «ешь суп» is like that, too.
static void addCommandsToSeveral(CLanguage& russian)
{
	// The filler is a subject that the text doesn't have. With «вы» any verb will do. With «ты» it
	// must be «есть», because «ешь» is both "you eat" and "eat!", whereas «читаешь» and «читай»
	// differ.
	const CCondition isUnderstood = {
		CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller"),
		CheckOr({CheckSemanticClass(u"вы/Listener"),
	             {CheckSemanticClass(u"ты/Listener"), IsBelow(CheckSemanticClass(u"есть/Eating"))}})};
	const CCondition isInStatement = IsBelow({CheckSemanticClass(u"Phrase"), CheckNot(CheckSemanticClass(u"Question")),
	                                          CheckNot(CheckSemanticClass(u"QuotedQuestion"))});
	// If «вы» is said, the child is no filler and the sentence remains a statement. The tense
	// goes, since «купите» was read as a future and a command has none.
	AddAnalysisRule(
		russian, u"What several shall do",
		Production({CheckGrammeme(u"Verb"), CheckGrammeme(u"Predicate"), CheckChild(NoVariable, isUnderstood),
	                CheckNot(CheckSemanteme(u"Question")), isInStatement},
	               {Default({u"Tense"}), SetSemanteme(u"Command")}));
}

// «Уже поел?»: who is asked, but «уже поел» tells it of who speaks.
static void addQuestionsToListener(CLanguage& russian)
{
	const CCondition isUnderstood = {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller"),
	                                 CheckSemanticClass(u"я/Speaker")};
	const CCondition areUnderstood = {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller"),
	                                  CheckSemanticClass(u"мы/Speaker")};
	const CCondition isAsked = {CheckSemanteme(u"Question"), CheckSemanteme(u"Past"), CheckGrammeme(u"Predicate")};
	// The past shows number but no person, so analysis had filled in the speaker. The number is
	// kept: «уже поел?» goes from «я» to «ты», «уже поели?» from «мы» to «вы». A subject that was
	// really said is no filler and stays as it is.
	AddAnalysisRule(russian, u"Who is asked what he did",
	                FirstOf({Production({isAsked, CheckChild("who", isUnderstood)},
	                                    ModifyVariable("who", SetSemanticClass(u"ты/Listener"))),
	                         Production({isAsked, CheckChild("who", areUnderstood)},
	                                    ModifyVariable("who", SetSemanticClass(u"вы/Listener")))}));
}

// «Посмотрим фильм?», «может, пойдём домой?»: should we do it?
static void addProposalsInQuestions(CLanguage& russian)
{
	const CCondition areUnderstood = {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller"),
	                                  CheckSemanticClass(u"мы/Speaker")};
	const CCondition asks = CheckOr( // «когда пойдём домой?»
		{CheckGrammeme(u"Interrogative"), ShowsOnly(u"WithQuestionWord"), ShowsOnly(u"AsksNumber")});
	// «Успеем?» and «опоздаем?» ask what will happen, not whether to do it, so such verbs are left
	// out. The form must be plural beyond doubt, and the subject one that was only understood.
	const CCondition isProposed = {CheckGrammeme(u"Verb"),
	                               CheckGrammeme(u"NoProposal"),
	                               ShowsOnly(u"Plural"),
	                               CheckSemanteme(u"Question"),
	                               CheckSemanteme(u"Future"),
	                               CheckNot(IsAny({u"CatchingVehicle", u"BeingLate", u"MakingIt", u"Seeing"})),
	                               CheckNot(CheckChild(NoVariable, asks)),
	                               CheckChild("who", areUnderstood)};
	const CAction nameAgain = NameAgain();
	// Puts an Advisability where the deed was and in the slot that the deed had. The subject moves
	// up to it, and the deed goes below as Content. Tense and intention of the deed are cleared,
	// since the new verb above carries them now.
	const auto should = [&](const CAction& besides) {
		return ReplaceCurrentConstituentWithNew(
			SetSemanticClass(u"Advisability"),
			{SetSlotOfVariable(This), SetSemanteme(u"Present"), besides, AttachChild("who", SetSlot(u"Agent")),
		     AttachChild(This, {SetSlot(u"Content"), Default({u"Tense", u"Intention"}), nameAgain})});
	};
	// isProposed holds in both branches, so the one with «может» must come first. «Может, пойдём
	// домой?» becomes a statement with a Comment, "maybe we should go home". «Посмотрим фильм?»
	// remains a question, "should we watch a film?"
	AddAnalysisRule(russian, u"What we should do, if you like",
	                FirstOf({Production({isProposed, CheckChild("maybe", CheckSemanticClass(u"Maybe"))},
	                                    should(AttachChild("maybe", SetSlot(u"Comment")))),
	                         Production(isProposed, should(SetSemanteme(u"Question")))}));
}

// «Купили новую машину», «целый день работал»: what stands there is no subject, and it is told of who speaks.
static void addDeedsOfSpeaker(CLanguage& russian)
{
	const CCondition isHouseholds = IsAny({u"Buying", u"Watching", u"EatingAndDrinking", u"Cooking", u"Listening"});
	const CCondition isBehind = {CheckSlot(u"Object"), CheckGrammeme(u"#RightChild")};
	// A plural without a subject may also tell of some people or other, so much is asked for: a
	// verb of the household, the past, and an object behind it. With an addressee, as in «ему
	// купили машину», the buyers are others, and no «мы» is added.
	AddAnalysisRule(
		russian, u"What we did",
		Production({isHouseholds, CheckSemanteme(u"Past"), CheckGrammeme(u"Predicate"), ShowsOnly(u"Plural"),
	                CheckGrammeme(u"Active"), CheckGrammeme(u"Unsubordinated"), CheckNot(HasRole(u"Agent")),
	                CheckNot(HasRole(u"Addressee")), CheckChild(NoVariable, isBehind),
	                IsBelow(CheckSemanticClass(u"Phrase"))},
	               NewChild(SetSemanticClass(u"мы/Speaker"), {SetSlot(u"Agent"), SetSemanteme(u"Plural")})));
	// «Что купили?» escapes the rule above because its object stands in front. In a question it is
	// the listener who did it, so «вы» is added instead of «мы».
	AddAnalysisRule(russian, u"What several are asked about", // «что делали вчера?»
	                Production({CheckSemanteme(u"Question"), CheckSemanteme(u"Past"), CheckGrammeme(u"Predicate"),
	                            ShowsOnly(u"Plural"), CheckGrammeme(u"Active"), CheckNot(HasRole(u"Agent")),
	                            CheckNot(HasRole(u"Addressee")), HasRole(u"Object", IsAny({u"What", u"Who"})),
	                            IsBelow(CheckSemanticClass(u"Phrase"))},
	                           NewChild(SetSemanticClass(u"вы/Listener"), SetSlot(u"Agent"))));
	// The accusative «день» looks just like the nominative and was taken for the subject. A word
	// such as «целый» beside it is what shows that a stretch of time is meant.
	const CCondition isTime = {CheckSlot(u"Agent"), CheckGrammeme(u"Temporal"), CheckGrammeme(u"Accusative"),
	                           CheckOr({HasRole(u"Totality"), HasRole(u"Quality")})};
	AddAnalysisRule(
		russian, u"How long somebody did it",
		Production({IsAny({u"Action", u"Sleeping", u"Waiting"}), CheckSemanteme(u"Past"), CheckNot(HasRole(u"Object")),
	                CheckChild("time", isTime)},
	               {ModifyVariable("time", SetSlot(u"Throughout")),
	                NewChild(SetSemanticClass(u"я/Speaker"), {SetSlot(u"Agent"), SetSemanteme(u"Singular")})}));
}

// «Ему подарили часы»: some people gave it.
static void addThingsGiven(CLanguage& russian)
{
	const CCondition isGiven = {CheckSlot(u"Agent"), CheckGrammeme(u"Noun"),
	                            CheckNot(IsAny({u"Being", u"Institution", u"Unknown"}))};
	// «Часы» has one form for nominative and accusative, and so it was taken for the giver. It
	// becomes the object only if there is none yet and somebody receives it. Beings and
	// institutions can give things themselves, and an unknown word might be one of them, so
	// isGiven leaves them out.
	AddAnalysisRule(russian, u"Things that somebody gives",
	                Production({IsAny({u"Provision", u"Conveyance", u"BuyingAndSelling"}), CheckNot(HasRole(u"Object")),
	                            HasRole(u"Addressee"), CheckChild("given", isGiven)},
	                           ModifyVariable("given", SetSlot(u"Object"))));
}

// Who puts a flower «в вазу» has it in there.
static void addRolesByPreposition(CLanguage& russian)
{
	// The arguments of GiveRole are what stands above, what the constituent itself must show, the
	// role that it has and the one that it gets. An empty first condition lets anything stand
	// above. DefineRelations reads both Into and Onto as Aim, and this is where they part.
	AddAnalysisRule(russian, u"Into", GiveRole(IsPlacing(), CheckGrammeme(u"Into"), u"Aim", u"Inside"));
	AddAnalysisRule(russian, u"Onto", GiveRole(IsPlacing(), CheckGrammeme(u"Onto"), u"Aim", u"Surface"));
	AddAnalysisRule(russian, u"Entering something", // «вошёл в дом»
	                GiveRole(CheckSemanticClass(u"Entering"), CheckGrammeme(u"Into"), u"Aim", u"Object"));
	// «На завтрак», «подарил на день рождения».
	AddAnalysisRule(russian, u"For a meal",
	                GiveRole({}, {CheckGrammeme(u"Onto"), IsAny({u"Meal", u"Holiday"})}, u"Aim", u"Purpose"));
	// Who speaks «на собрании» is in it, neither on top of it nor near it.
	for (const std::u16string_view usualRole : {u"Surface", u"Nearness"})
		AddAnalysisRule(russian, u"At an event, not " + std::u16string(usualRole),
		                GiveRole({}, {CheckGrammeme(u"On"), CheckSemanticClass(u"Event")}, usualRole, u"Inside"));
	// «Билет до Москвы».
	AddAnalysisRule(russian, u"As far as a place",
	                GiveRole({}, {CheckSemanticClass(u"Place"), CheckGrammeme(u"Before")}, u"Earlier", u"Aim"));
	// «Нет времени на это», «деньги на машину».
	AddAnalysisRule(russian, u"What time and money are for",
	                GiveRole(IsAny({u"Time", u"Money"}), CheckGrammeme(u"Onto"), u"Aim", u"Purpose"));
	// «На кухне», «на фотографии» is inside, «на почте», «за столом» beside it.
	AddAnalysisRule(russian, u"On a place that one is in",
	                GiveRole({},
	                         {CheckGrammeme(u"On"),
	                          IsAny({u"Kitchen", u"Attic", u"Territory", u"SideOfWorld", u"TownSquare", u"Picture"})},
	                         u"Surface", u"Inside"));
	AddAnalysisRule(russian, u"On a place that one is at",
	                GiveRole({},
	                         {CheckGrammeme(u"On"), IsAny({u"Institution", u"Station", u"Stop", u"Warehouse", u"Resort",
	                                                       u"Crossroads", u"Sea"})},
	                         u"Surface", u"Nearness"));
	// Only furniture and machines that one sits at change their role. «За домом» keeps Rear and is
	// really behind the house.
	AddAnalysisRule(
		russian, u"Behind what one sits at",
		GiveRole({}, {CheckGrammeme(u"Behind"), IsAny({u"Table", u"Desk", u"Computer", u"SteeringWheel", u"Piano"})},
	             u"Rear", u"Nearness"));
	// What is taken «у учителя» comes from him.
	const CCondition isSomebody =
		CheckOr({CheckSemanticClass(u"Being"), {CheckGrammeme(u"Personal"), CheckNot(CheckController(NoVariable))}});
	// Both sides are needed: «купил у вокзала» is still near the station, because a station is no
	// being, and «живёт у учителя» has no verb of taking. A pronoun with a controller is left out,
	// since it may stand for a thing.
	AddAnalysisRule(russian, u"From its owner",
	                GiveRole(IsAny({u"Taking", u"Buying", u"Borrowing", u"BorrowingMoney"}),
	                         {CheckGrammeme(u"At"), isSomebody}, u"Nearness", u"Origin"));
}

// «Хочет, чтобы мальчик спал, а девочка читала»: two things are wanted, of two people.
static void addWishesForSeveral(CLanguage& russian)
{
	const CCondition isAnother = {CheckSlot(u"Agent"), CheckNot(CheckController(NoVariable)),
	                              CheckNot(CheckCommonChildController(NoVariable))};
	const CCondition isAnothersDeed = {CheckSlot(u"Content"), CheckConjunctionHead(NoVariable),
	                                   CheckChild(NoVariable, isAnother)};
	// The wish itself is split, so that each deed hangs below a wish of its own: he wants the boy
	// to sleep, and he wants the girl to read. If the second deed has the same subject, as in
	// «чтобы он ел и спал», that subject has a controller, isAnother fails, and the wish stays
	// whole.
	AddAnalysisRule(
		russian, u"What several people shall do",
		Production({CheckGrammeme(u"Wishing"), CheckChild("next", isAnothersDeed)}, SplitConjunctionParent("next")));
}

// «Вы не подскажете, где аптека?»: could you tell me?
static void addPoliteInquiries(CLanguage& russian)
{
	// All of this together makes it polite. Without the negation it is a plain question about the
	// future, and if an addressee is named, the listener is not asked to tell the speaker.
	const CCondition isAsked = {CheckSemanticClass(u"Saying"),
	                            CheckSemanteme(u"Question"),
	                            CheckSemanteme(u"Negative"),
	                            CheckSemanteme(u"Future"),
	                            HasRole(u"Content"),
	                            CheckNot(HasRole(u"Addressee")),
	                            CheckChild("who", {CheckSlot(u"Agent"), CheckSemanticClass(u"Listener")})};
	const CAction toMe = NewChild(SetSemanticClass(u"я/Speaker"), {SetSlot(u"Addressee"), SetSemanteme(u"Singular")});
	const CAction nameAgain = NameAgain();
	// The saying goes below a new «мочь», which takes over its slot and its subject. Its polarity
	// is cleared, or "could you tell me" would turn into "could you not tell me". Supposed makes
	// it "could" instead of "can", and toMe adds the speaker, whom the Russian sentence leaves
	// out.
	AddAnalysisRule(
		russian, u"Whether somebody could tell me",
		Production(isAsked, ReplaceCurrentConstituentWithNew(
								SetSemanticClass(u"мочь/Ability"),
								{SetSlotOfVariable(This), SetSemanteme(u"Present"), SetSemanteme(u"Supposed"),
	                             SetSemanteme(u"Question"), AttachChild("who", SetSlot(u"Agent")),
	                             AttachChild(This, {SetSlot(u"Content"), Default({u"Tense", u"Intention", u"Polarity"}),
	                                                toMe, nameAgain})})));
}

// «Я порежу лук, а ты почисти картошку»: you peel them, beside what I do.
static void addSharedChores(CLanguage& russian)
{
	const CCondition isNamed = {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"),
	                            CheckNot(CheckGrammeme(u"#DefaultFiller"))};
	AddAnalysisRule(
		russian, u"What somebody else shall do meanwhile",
		Production({CheckSemanteme(u"Command"), CheckGrammeme(u"AfterWhereas"),
	                CheckConjunctionHead(NoVariable, CheckGrammeme(u"Predicate")), CheckChild(NoVariable, isNamed)},
	               {Default({u"Intention"}), SetSemanteme(u"Present")}));
}

// «На улице дождь», «сейчас снег»: it is falling.
static void addPrecipitation(CLanguage& russian)
{
	const CCondition falls = {CheckSlot(u"Agent"), IsAny({u"Rain", u"Snow"}), CheckNot(HasRole(u"Quality"))};
	// «Быть» is exchanged for the verb that Russian itself uses of rain, and Ongoing makes it "is
	// raining". With an Identity the sentence says what something is, and no rain need be falling.
	AddAnalysisRule(russian, u"It is raining",
	                Production({CheckSemanticClass(u"быть/Existence"), CheckSemanteme(u"Present"),
	                            CheckNot(CheckSemanteme(u"Negative")), CheckNot(HasRole(u"Identity")),
	                            CheckChild(NoVariable, falls)},
	                           {SetSemanticClass(u"идти/Precipitating"), SetSemanteme(u"Ongoing")}));
}

// «Не пьёт и не курит» denies one as well as the other: "doesn't drink or smoke".
static void addDeniedTogether(CLanguage& russian)
{
	// AddType gives the numbers by which the two kinds of conjunction are known. The rules below
	// look for the first and put the second in its place.
	const std::int32_t addition = russian.ConjunctionRules.AddType(u"Addition"),
					   alternative = russian.ConjunctionRules.AddType(u"Alternative");
	const CCondition isDenied = {CheckGrammeme(u"Verb"), CheckGrammeme(u"Negated"),
	                             CheckNot(CheckChild(NoVariable, CheckSemanticClass(u"Never")))};
	// The second verb is joined to the first one anew, as an alternative. Both must be denied: «не
	// пьёт, но курит» is left alone. So is a second verb with a subject of its own, for «я не пью,
	// и он не курит» makes two statements.
	AddAnalysisRule(russian, u"Denied together",
	                Production({CheckChild("first", {isDenied, CheckConjunct(NoVariable, isDenied, addition)}),
	                            CheckChild("next", {isDenied, CheckConjunctionHead("first"), CheckNot(HasOwnAgent())})},
	                           ModifyVariable("next", AddConjunctionHead("first", alternative))));
	// Here the nouns are joined and the denial stands above them, so it is tested on the parent
	// and not on each of them.
	AddAnalysisRule(russian, u"Things denied together", // «нет ни брата, ни сестры»
	                Production({CheckOr({CheckSemanteme(u"Negative"), CheckGrammeme(u"Negated")}),
	                            CheckChild("first", {CheckSlot(u"Object"), CheckConjunct(NoVariable, {}, addition)}),
	                            CheckChild("next", {CheckSlot(u"Object"), CheckConjunctionHead("first")})},
	                           ModifyVariable("next", AddConjunctionHead("first", alternative))));
}

// «Письмо написано учителем»: he has done it.
static void addMeaningOfTenses(CLanguage& russian)
{
	// A passive participle alone tells of a state, and «письмо написано» remains present. Once
	// somebody is named who did it, it tells of a deed that is over.
	const CCondition isDoneBySomebody = {CheckGrammeme(u"Passive"), HasRole(u"Agent")};
	const CCondition isPast = CheckOr({{CheckGrammeme(u"Finite"), CheckGrammeme(u"Past")}, isDoneBySomebody});
	// «Книга старая», «письмо написано»: the present needs no auxiliary. A verb that may be of either aspect, or that
	// nobody knows, tells of now: «он использует нож», «собака глорпает», but «завтра он женится».
	const CCondition isAhead = CheckChild(NoVariable, IsAny({u"Tomorrow", u"Soon", u"Ever"}));
	// The order of the branches decides. A finite verb that may be past is taken as past. A verb
	// that may be future needs either no other reading or a word such as «завтра». The last branch
	// takes all the rest but infinitives, also sentences without any verb.
	AddTenseRule(russian, FirstOf({Production(isPast, SetSemanteme(u"Past")),
	                               Production({CheckGrammeme(u"Finite"), CheckGrammeme(u"Future"),
	                                           CheckOr({ShowsOnly(u"Future"), isAhead})},
	                                          SetSemanteme(u"Future")),
	                               Production(CheckNot(CheckGrammeme(u"Infinitive")), SetSemanteme(u"Present"))}));
}

// «Хочет, чтобы мальчик спал»: the past tells of no time.
static void addWhatIsWanted(CLanguage& russian)
{
	// The tense rule has just read «спал» as past. After «чтобы» that form only marks the wish, so
	// the tense is taken back here, and this has to run after that rule.
	AddAnalysisRule(
		russian, u"What is wanted",
		Production({CheckGrammeme(u"AfterSoThat"), CheckNot(CheckGrammeme(u"Unsubordinated"))}, Default({u"Tense"})));
}

// «Цветок был дан девочке», but «девочке дали цветок».
static void addView(CLanguage& russian)
{
	// A form that might be active as well gets no Undergone.
	AddAnalysisRule(russian, u"View",
	                Production({CheckGrammeme(u"Verb"), ShowsOnly(u"Passive")}, SetSemanteme(u"Undergone")));
}

// Words that a sentence in pieces leaves without the one that they belong to.
static void addPieces(CLanguage& russian)
{
	AddAnalysisRule(russian, u"Everything", // «… за | всё» has no noun
	                Production({CheckSurfaceSlot(u"Fragment"), CheckSemanticClass(u"All"), ShowsOnly(u"Neuter")},
	                           SetSemanticClass(u"весь/Everything")));
	// «Зеленский | окончил училище»: who it was stands in another piece.
	const CCondition isFragment = CheckSurfaceSlot(u"Fragment");
	const CCondition isUnderstood = {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller"),
	                                 CheckSemanticClass(u"Speaker")};
	const CCondition isNamed = {
		isFragment, CheckOr({CheckGrammeme(u"Noun"), CheckGrammeme(u"Pronoun"), CheckGrammeme(u"Adjective")}),
		CheckOr({CheckGrammeme(u"Nominative"), IsAny({u"Unknown", u"Name"})})};
	const CCondition tellsOfSomebody = {
		CheckGrammeme(u"Predicate"),
		CheckOr({HasRole(u"Agent", CheckNot(CheckGrammeme(u"#DefaultFiller"))), HasRole(u"Bearer")})};
	// «Окончил» without a subject was given an «я», which is wrong if a name stands in another
	// piece of the same phrase. The filler is deleted, and OfNobody marks the deed that is left
	// without a subject.
	AddAnalysisRule(russian, u"Who is named in another piece",
	                Production({CheckSemanticClass(u"Phrase"), CheckChild(NoVariable, isFragment),
	                            CheckChild(NoVariable, CheckOr({isNamed, tellsOfSomebody})),
	                            CheckChild("deed", {CheckSemanteme(u"Past"), CheckChild("i", isUnderstood)})},
	                           {DeleteVariable("i"), ModifyVariable("deed", SetSemanteme(u"OfNobody"))}));
	AddAnalysisRule(russian, u"And if it is so", // «а | если он не придёт?»: others tell no future there
	                Production({isFragment, CheckGrammeme(u"TellingCondition"), CheckSemanteme(u"Future")},
	                           {Default({u"Tense"}), SetSemanteme(u"Present")}));
	AddAnalysisRule(
		russian, u"And what, not than what", // «хорошо, | а | когда?»
		Production({isFragment, CheckSemanticClass(u"а/Comparison"), IsBelow(CheckSemanticClass(u"Question"))},
	               SetSemanticClass(u"AndWhatOf")));
	const CCondition lacksObject = {IsAny({u"Transfer", u"Taking", u"Wanting", u"Emotion", u"Seeing"}),
	                                CheckNot(HasRole(u"Object")), CheckNot(HasRole(u"Content"))};
	const CCondition isKind = {isFragment, CheckGrammeme(u"Adjective"), CheckGrammeme(u"Accusative"),
	                           CheckGrammeme(u"Full")};
	const CCondition isNew = {isKind, CheckSemanticClass(u"New")};
	const auto takes = [](std::u16string_view definiteness) {
		return ModifyVariable("deed",
		                      NewChild(SetSemanticClass(u"#OneOfKind/OneOfKind"),
		                               {SetSlot(u"Object"), SetSemanteme(u"Singular"), SetSemanteme(definiteness),
		                                AttachChild("kind", {SetSlot(u"Quality"), Default({u"Completeness"})})}));
	};
	// isKind holds for «новую» as well, so the branch for New must come first. «Купил | новую»
	// gives "a new one", «возьму | красную» "the red one". A deed that has an object or a content
	// already is left alone by lacksObject.
	AddAnalysisRule(russian, u"The red one", // «я возьму | красную», but «купил | новую»
	                Provided({CheckSemanticClass(u"Phrase"), CheckChild("deed", lacksObject)},
	                         FirstOf({Production(CheckChild("kind", isNew), takes(u"Indefinite")),
	                                  Production(CheckChild("kind", isKind), takes(u"Definite"))})));
	// Only a bare «хорошо» at the beginning is agreement. «Очень хорошо» has a child and «лучше»
	// is a comparative, and both keep their meaning.
	AddAnalysisRule(russian, u"Okay, not well",
	                Production({isFragment, CheckSemanticClass(u"DoneWell"), CheckNot(CheckChild(NoVariable)),
	                            CheckNot(CheckGrammeme(u"Comparative")), CheckGrammeme(u"#AtLeftEdge")},
	                           SetSemanticClass(u"Okay")));
	// «Сегодня теплее, | чем | вчера».
	const CCondition compares =
		CheckChildIterative(NoVariable, {}, CheckOr({CheckGrammeme(u"Comparative"), CheckGrammeme(u"WithMore")}));
	// «Чем» is also the instrumental of «что», and in a piece of its own nothing beside it tells
	// which one is meant. A comparative elsewhere below the same phrase settles it.
	AddAnalysisRule(russian, u"Than, not what",
	                Production({CheckSurfaceSlot(u"Fragment"), CheckSemanticClass(u"What"),
	                            CheckGrammeme(u"Instrumental"), ShowsOnly(u"NoPreposition"), IsBelow(compares)},
	                           SetSemanticClass(u"чем/Comparison")));
	const CCondition isTime = CheckGrammeme(u"Temporal"), isSomewhere = CheckSemanticClass(u"Place");
	// A piece has no verb to tell the role, so the noun must do. For each preposition the rows
	// with a test come before the one without, which takes the rest: «на» with a time is a
	// purpose, with a place or a living being an aim, and otherwise a purpose again. A new row
	// with a test belongs above the general one.
	AddMeaningOfPieces(russian, Russian::GetPrepositions(),
	                   {{u"Onto", u"Purpose", isTime},
	                    {u"Onto", u"Aim", CheckOr({isSomewhere, CheckSemanteme(u"Animate")})},
	                    {u"Onto", u"Purpose"},
	                    {u"Into", u"Time", isTime},
	                    {u"Into", u"Aim"},
	                    {u"Beyond", u"Inside", isTime}, // «за месяц»
	                    {u"Beyond", u"Purpose"},
	                    {u"Along", u"Meantime", isTime}, // «по вечерам»
	                    {u"Along", u"Through", isSomewhere},
	                    {u"Along", u"Topic"},
	                    {u"PastBy", u"Beside"}});
}

// Tells how many are meant where the form of the noun misleads. After «два», «три» and «четыре»
// Russian has a genitive singular, though several things are counted.
static void addNumber(CLanguage& russian)
{
	// «Книги» in «две книги» may be governed by its numeral. If the form can also be Uncounted,
	// nothing is certain, and the noun is not taken as plural for this reason.
	const CCondition isGoverned = {
		CheckNot(CheckGrammeme(u"Uncounted")),
		CheckOr({CheckGrammeme(u"CountedInNominative"), CheckGrammeme(u"CountedInAccusative")})};
	// «Книга» in «21 книга» is singular because the last part of the number is one. The number
	// must have several parts and no reading as a single one, or «одна книга» would be plural,
	// too.
	const CCondition isCountedLikeOne =
		HasRole(u"Quantity",
	            CheckOr({CheckGrammeme(u"LikeOne"),
	                     {CheckGrammeme(u"OfSeveralParts"), CheckNot(CheckGrammeme(u"OfOnePart"))}})); // «21 книга»
	// «Кошки» in a list could be a genitive, but hardly is.
	AddNumberRule(russian,
	              CheckOr({isGoverned,
	                       isCountedLikeOne,
	                       {CheckGrammeme(u"AfterNumber"), HasRole(u"Quantity", CheckNot(CheckGrammeme(u"DigitOne")))},
	                       {CheckSlot(u"Example"), CheckGrammeme(u"Nominative"), CheckGrammeme(u"Plural")}}));
	// The noun is Singular by the rule above. That must be cleared before Plural is set, here as
	// in the next rule, so that the old number doesn't stay beside the new one.
	AddAnalysisRule(russian, u"Potatoes", // «купи картошки»: others count them
	                Production({IsAny({u"Vegetable", u"Nut", u"Fruit", u"Clothing"}), CheckGrammeme(u"Uncountable"),
	                            CheckSemanteme(u"Singular")},
	                           {Default({u"Number"}), SetSemanteme(u"Plural")}));
	AddAnalysisRule(russian, u"Several who speak", // «сначала поедим, потом поговорим»
	                Production({CheckSemanticClass(u"Speaker"), CheckGrammeme(u"#DefaultFiller"), CheckSlot(u"Agent"),
	                            IsBelow({CheckSemanteme(u"Future"), ShowsOnly(u"Plural")})},
	                           {Default({u"Number"}), SetSemanteme(u"Plural")}));
	// «Пальто висит»: only the verb tells that.
	const CCondition showsNone = {CheckGrammeme(u"Noun"), CheckGrammeme(u"ZeroCase"), CheckSlot(u"Agent"),
	                              CheckNot(HasRole(u"Quantity"))};
	// «Пальто» has one form for everything: «пальто висит» is one coat, «пальто висят» several. If
	// there is a numeral, that tells the number already, and the verb isn't asked.
	AddAnalysisRule(russian, u"Number that the verb tells",
	                FirstOf({Production({showsNone, IsBelow(ShowsOnly(u"Singular"))}, SetSemanteme(u"Singular")),
	                         Production({showsNone, IsBelow(ShowsOnly(u"Plural"))}, SetSemanteme(u"Plural"))}));
}

// «Соседка читает свою книгу»: "neighbor" would leave open whose.
static void addSexOfOwners(CLanguage& russian)
{
	// The mark goes to the pronoun and not to the noun, so that «свою» can become "her" even where
	// the other language has one word for neighbors of either sex. The noun has to be feminine in
	// every reading.
	AddAnalysisRule(russian, u"Sex that the noun tells",
	                Production({CheckOr({CheckGrammeme(u"Belonging"), CheckGrammeme(u"Personal")}),
	                            CheckController(NoVariable, {CheckSemanticClass(u"Human"), ShowsOnly(u"Feminine")})},
	                           SetSemanteme(u"Female")));
}

// A thing may be «он», too: nobody gives or reads people.
static void addSex(CLanguage& russian)
{
	std::vector<CCondition> ledSomewhere; // «проводил её домой»
	for (const std::u16string_view verb : {u"SeeingOff", u"BringingAlong", u"TakingSomebodyThere", u"PickingSomebodyUp",
	                                       u"KickingOut", u"LettingIn", u"LettingOut", u"LettingGo", u"Discharging"})
		ledSomewhere.push_back(CheckSemanticClass(verb));
	// From here on the entries are no plain verbs but conditions, which ask for a form or an aim
	// as well. A new one must describe a case in which a person is the object of a Transfer.
	ledSomewhere.push_back({CheckSemanticClass(u"Occupying"), CheckGrammeme(u"Passive")}); // «он занят»
	// «Его отправили домой»
	ledSomewhere.push_back(HasRole(u"Aim", IsAny({u"ToHome", u"Hospital", u"School", u"Prison", u"Work"})));
	// «Прочитал его» and «купил её» speak of things, so the pronoun becomes "it". The list above
	// takes out those transfers whose object is mostly a person, such as seeing somebody off.
	const CCondition isDoneToThings = CheckOr({{CheckSemanticClass(u"Transfer"), CheckNot(CheckOr(ledSomewhere))},
	                                           CheckSemanticClass(u"Reading"),
	                                           CheckSemanticClass(u"Writing"),
	                                           CheckSemanticClass(u"Opening")});
	const CCondition isPlace = CheckOr({CheckSlot(u"Inside"), CheckSlot(u"Surface")}); // «книга лежит на ней»
	// An object that shows only the dative may be the one who receives something, so it doesn't
	// count as a thing. The last argument is a condition that can't hold, as the empty one, which
	// CheckNot turns round, holds for everything.
	AddSexRule(russian,
	           CheckOr({{CheckSlot(u"Object"), IsBelow(isDoneToThings), CheckNot(ShowsOnly(u"Dative"))}, isPlace}),
	           CheckNot({}));
}

// «Лучший» is a word by itself here and no form of «хороший», so its degree has to be read from
// the word. It is split into a plain quality and a degree: «лучший друг» gets Good and
// Superlative.
static void addDegreesOfTheirOwn(CLanguage& russian)
{
	// The name before the slash confines the rule to that one word. If only the quality were
	// tested, every «хороший» would become "best".
	const auto readDegree = [&](std::u16string_view word, std::u16string_view quality, std::u16string_view degree) {
		AddAnalysisRule(russian, std::u16string(degree) + u" " + std::u16string(quality),
		                Production(CheckSemanticClass(word), {SetSemanteme(degree), SetSemanticClass(quality)}));
	};
	readDegree(u"лучший/Good", u"Good", u"Superlative"); // «лучший друг»
	readDegree(u"худший/Bad", u"Bad", u"Superlative");
	readDegree(u"ближайший/Close", u"Close", u"Superlative"); // «ближайший банк»
	readDegree(u"меньший/Small", u"Small", u"Comparative");
	readDegree(u"младший/Young", u"Young", u"Comparative"); // «младшая сестра»
}

// «Я не знаю, что он купил» hardly denies a fact.
static void addUnknownThings(CLanguage& russian)
{
	// Describes a clause in which «что» was read as "that", although the deed lacks the very thing
	// it is done to. Movement is left out, since going somewhere needs no object, and with an
	// object or a content nothing is missing.
	const CCondition isUnknown = {CheckSlot(u"Content"),
	                              CheckNot(CheckSemanteme(u"Question")),
	                              HasRole(u"Agent"),
	                              IsAny({u"Action", u"Transfer", u"Communication", u"Pondering"}),
	                              CheckNot(CheckSemanticClass(u"Movement")),
	                              CheckNot(HasRole(u"Object")),
	                              CheckNot(HasRole(u"Content"))};
	// Puts the missing word back: the clause becomes a question with «что» as its object. «Не
	// знаю, что он купил» turns from "that he bought" into "what he bought".
	const CAction whatToDo = ModifyVariable(
		"deed", {SetSemanteme(u"Question"), NewChild(SetSemanticClass(u"что/What"), SetSlot(u"Object"))});
	const CCondition needsObject =
		IsAny({u"Doing", u"Buying", u"Cooking", u"Giving", u"OrderingGoods", u"WearingClothes"});
	// How much proof is needed depends on the verb above. Not knowing must be of the present. Not
	// hearing or not understanding counts only with a deed of saying. Deciding needs no denial,
	// but then the deed must be one that can hardly do without an object.
	AddAnalysisRule(russian, u"What somebody doesn't know",
	                FirstOf({Production({CheckSemanticClass(u"Knowing"), CheckSemanteme(u"Negative"),
	                                     CheckSemanteme(u"Present"), CheckChild("deed", isUnknown)},
	                                    whatToDo),
	                         Production({IsAny({u"Hearing", u"Understanding"}), CheckSemanteme(u"Negative"),
	                                     CheckChild("deed", {isUnknown, CheckSemanticClass(u"Communication")})},
	                                    whatToDo), // «не слышал, что ты сказал»
	                         Production({CheckSemanticClass(u"Deciding"), // «ещё не решили, что будем делать»
	                                     CheckChild("deed", {isUnknown, needsObject})},
	                                    whatToDo)}));
}

// Small words that say something else beside others, or nothing.
static void addParticles(CLanguage& russian)
{
	const CAction noLonger = ModifyVariable("already", SetSemanticClass(u"NoLonger"));
	// NoLonger denies by itself, so the polarity of the verb is cleared, or «нога уже не болит»
	// would be denied twice. With an absent thing the denial stays on the verb, since it is what
	// makes "there are no tickets". That branch has to come first, as the other one has no test.
	AddAnalysisRule(
		russian, u"No longer", // «нога уже не болит», but «билетов уже нет»: there are no tickets
		Provided({CheckSemanteme(u"Negative"), CheckGrammeme(u"Predicate"), CheckNot(CheckSemanteme(u"Question")),
	              CheckChild("already", CheckSemanticClass(u"Already"))},
	             FirstOf({Production(CheckChild(NoVariable, CheckSurfaceSlot(u"Absentee")), noLonger),
	                      Production({}, {Default({u"Polarity"}), noLonger})})));
	// The verb carries the denial already. «Никаких» is dropped, and what remains of it is that
	// the noun is indefinite.
	AddAnalysisRule(
		russian, u"Not any", // «нет никаких книг»: there are no books, but «ни один мальчик не спит»
		Production({CheckNot(CheckSurfaceSlot(u"Subject")), CheckChild("any", CheckSemanticClass(u"NotAny"))},
	               {DeleteVariable("any"), SetSemanteme(u"Indefinite")}));
	// A perfective future tells of one deed to come, so «ещё» means "again" here and not that
	// something goes on.
	AddAnalysisRule(russian, u"Still to come", // «мы ещё увидимся»
	                Production({CheckSemanteme(u"Future"), CheckNot(CheckSemanteme(u"Negative")),
	                            CheckGrammeme(u"Perfective"), CheckChild("still", CheckSemanticClass(u"Still"))},
	                           ModifyVariable("still", SetSemanticClass(u"Again"))));
	AddAnalysisRule(russian, u"What is only said with more force",
	                Production(CheckChild("word", CheckSemanticClass(u"Insistence")), DeleteVariable("word")));
}

// No word tells whether a thing is definite, so that mostly stays open. The order matters: each rule sees what those
// before it have made of the tree.
void Russian::DescribeTransformations(CLanguage& russian)
{
	// Tenses come first, because many helpers below ask for Past, Present or Future. The next call
	// takes the tense back from clauses with «чтобы», and so it can't stand before this one.
	addMeaningOfTenses(russian);
	addWhatIsWanted(russian);
	addWishesForSeveral(russian);
	AddMeaningOfJudgements(russian);
	AddMeaningOfImpressions(russian);

	AddMeaningOfSupposition(russian);
	AddMeaningOfNames(russian);
	addView(russian);
	addPieces(russian);
	addNumber(russian);
	AddNumberOfRelativePronouns(russian);
	AddOwnerRules(russian);
	addSexOfOwners(russian);
	AddMeaningOfGroups(russian);
	AddMeaningOfBounds(russian);
	// Empties Earlier of all times with «до», long before addRolesByPreposition looks there for
	// places.
	AddMeaningOfTimes(russian);
	addSex(russian);
	// The helpers that follow ask whether something is a question or a command, so the intention
	// has to be known by now. addProposalsInQuestions also replaces whole constituents, and the
	// calls after it find an Advisability where the deed was.
	AddIntentionRule(russian);
	addCommandsToSeveral(russian);
	addQuestionsToListener(russian);
	addDeedsOfSpeaker(russian);
	addProposalsInQuestions(russian);
	AddMeaningOfErrands(russian);
	addDeniedTogether(russian);
	AddMeaningOfSurroundings(russian);
	AddMeaningOfCourse(russian);
	addSharedChores(russian);
	addPrecipitation(russian);
	AddMeaningOfPlans(russian);
	AddMeaningOfLack(russian);
	AddMeaningOfUnsaidDeeds(russian);
	AddMeaningOfHome(russian);
	AddMeaningOfPermission(russian);
	AddMeaningOfAges(russian);
	AddMeaningOfExperiencers(russian);
	AddDegreeRule(russian);
	addDegreesOfTheirOwn(russian);
	// addPoliteInquiries, addUnknownThings, addParticles and addNewThings test Negative, so they
	// have to stay below this line.
	AddNegationRule(russian);
	// Takes back what the rule before has set, where IsDeniedAnyway holds. It must stand between
	// that rule and those that test for a denial, or they would see one too many.
	AddAnalysisRule(russian, u"Negation of what is denied anyway",
	                Production(IsDeniedAnyway(), Default({u"Polarity"})));
	AddMeaningOfRegrets(russian);
	AddMeaningOfPerceptions(russian);
	addPoliteInquiries(russian);
	addUnknownThings(russian);
	AddMeaningOfAmounts(russian);
	// Hands the denial up to the verb, where addParticles and addNewThings look for it. Behind
	// them it would come too late for «уже» and for things that are not there.
	addDenialWithoutVerb(russian);
	addParticles(russian);
	addNewThings(russian);
	addStandards(russian);
	addAskedOfThis(russian);
	AddMeaningOfBeneficiaries(russian);
	AddMeaningOfGovernedNouns(russian);
	AddMeaningOfCompany(russian);
	AddMeaningOfOutcomes(russian);
	AddMeaningOfOnes(russian);
	AddMeaningOfPronounsOfPeople(russian);
	addThingsGiven(russian);
	// Works on the roles that are left: Aim, Surface, Nearness, Rear and Earlier as the
	// prepositions gave them. A helper that tests one of these roles sees other things if it is
	// moved to the other side of this call.
	addRolesByPreposition(russian);
	AddMeaningOfRemainders(russian);
	AddMeaningOfRequests(russian);
	AddMeaningOfPossession(russian);
	AddMeaningOfExclamations(russian);
	AddMeaningOfIdioms(russian);
	AddMeaningOfWishes(russian);
	AddMeaningOfAdverbialClauses(russian);
}
