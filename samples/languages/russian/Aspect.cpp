#include "languages/Wording.h"

#include "languages/russian/Syntax.h"

// What is being done is told by the imperfective, what has come to an end or will by the perfective: «хочет прочитать
// книгу» and «прочитай книгу», but «хочет читать» and «не хочет читать книгу». A state has no end.

// «Часто забывал ключи», «каждое лето ездили на море», «ты когда-нибудь летал?»; «в субботу мы ходили в театр», but «в
// пять он пошёл домой».
CCondition Russian::HappensAgainAndAgain()
{
	const CCondition isEach = HasRole(u"Reference", CheckSemanticClass(u"Every"));
	const CCondition isUsual =
		CheckChild(NoVariable, CheckOr({IsAny({u"AgainAndAgain", u"HowOftenAsked", u"All the time"}), isEach}));
	const CCondition isVisit = {IsAny({u"Going", u"Flying", u"DrivingThere"}),
	                            HasRole(u"Aim", IsAny({u"Place", u"Event", u"Being"})),
	                            HasRole(u"Time", IsAny({u"Moment", u"Weekday", u"Week"})),
	                            CheckNot(CheckOr({CheckConjunct(NoVariable), CheckConjunctionHead(NoVariable)}))};
	// «Ты читал эту книгу?», «я уже смотрел этот фильм»: it isn't new to somebody.
	const CCondition isExperience = {
		IsAny({u"Reading", u"Watching", u"TryingOut", u"Listening", u"Hearing"}), HasRole(u"Object"),
		CheckOr({CheckSemanteme(u"Question"), CheckChild(NoVariable, CheckSemanticClass(u"EarlierOn"))})};
	const CCondition isOuting = {CheckSemanticClass(u"Outing"), HasRole(u"Time")}; // «вчера мы ходили купаться»
	return CheckOr({isUsual,
	                {CheckSemanteme(u"Past"),
	                 CheckOr({isVisit, isOuting, isExperience, HasRole(u"Manner", IsAny({u"Never", u"Ever"}))})}});
}

namespace {

CCondition isDenied() { return CheckSemanteme(u"Negative"); }

CCondition isOngoing()
{
	return CheckOr({{CheckSemanteme(u"Present"), CheckNot(CheckSemanteme(u"Supposed")), CheckNot(IsOnlyDone())},
	                CheckSemanteme(u"Ongoing")});
}

// «Накрой на стол», «взять слово»: some verbs have it in themselves.
CCondition hasObject()
{
	return CheckOr({HasRole(u"Object"), HasRole(u"Content"), HasRole(u"InReturn"),
	                CheckSemanticClass(u"WithFixedWords"), CheckSemanticClass(u"Speaking")});
}

// Who just reads need not come to an end, and who doesn't see a cat looks all the time.
CCondition isPastime()
{
	const CCondition speaksSo = {CheckSemanticClass(u"Talking"), HasRole(u"Manner", CheckSemanteme(u"Comparative"))};
	return {CheckOr({CheckSemanticClass(u"Perception"), CheckSemanticClass(u"Writing"), CheckSemanticClass(u"Cooking"),
	                 speaksSo}),
	        CheckNot(hasObject())};
}

// «Видел, как он ушёл», «слышал, что он уехал».
CCondition isWitnessed()
{
	return CheckOr({{CheckSemanticClass(u"Perception"), HasRole(u"Content", CheckSemanteme(u"Question"))},
	                {CheckSemanticClass(u"Hearing"), HasRole(u"Content")}});
}

// «Ты видел собаку?», but «когда он увидел её».
CCondition isUnseen()
{
	const CCondition isInstant = CheckOr(
		{CheckSlot(u"OnEvent"), CheckSlot(u"UponEvent"), CheckConjunct(NoVariable), CheckConjunctionHead(NoVariable)});
	return {CheckSemanticClass(u"Seeing"), CheckSemanteme(u"Past"),
	        CheckOr({isDenied(), CheckSemanteme(u"Question"), CheckNot(isInstant)})};
}

// «Вчера я гулял и говорил с учителем»: it just went on.
CCondition wentOn()
{
	return {CheckSemanteme(u"Past"),
	        CheckOr({IsAny({u"Talking", u"Chatting", u"Communicating", u"Strolling", u"Dancing"}),
	                 {CheckSemanticClass(u"Laughing"), HasRole(u"Object")},
	                 {CheckSemanticClass(u"Carrying"), CheckNot(HasRole(u"Aim"))}})};
}

// «Весь день искал ключи», «два часа готовил обед», but «остался на неделю».
CCondition tookLong()
{
	return {CheckSemanteme(u"Past"), CheckNot(CheckSemanticClass(u"BeginningAndEnding")),
	        CheckOr({CheckNot(CheckSemanticClass(u"Movement")),
	                 {CheckSemanticClass(u"DrivingThere"), CheckNot(HasRole(u"Aim"))}}),
	        CheckChild(NoVariable, CheckOr({CheckSlot(u"Throughout"), CheckSemanticClass(u"AllTheWhile")}))};
}

// «Что ты делал?», «что делать?», «нечего делать», but «что бы ты сделал?»
CCondition isAskedFor()
{
	const CCondition isNamed = HasRole(u"Object", CheckNot(CheckSemanticClass(u"What")));
	return {CheckSemanticClass(u"Doing"), CheckNot(isNamed), CheckNot(CheckSemanteme(u"Supposed")),
	        CheckOr({CheckSemanteme(u"Question"), IsInfinitive()})};
}

// «Я этого не делал».
CCondition isDeniedDeed()
{
	return {CheckSemanticClass(u"Doing"), CheckSemanteme(u"Past"), isDenied(),
	        HasRole(u"Object", IsAny({u"Shown", u"Mentioned", u"Nothing"}))};
}

// «Пей больше воды», «тебе стоит есть больше фруктов».
CCondition isCounsel()
{
	return {HasRole(u"Object", HasRole(u"Quantity", CheckSemanticClass(u"MoreOfIt"))),
	        CheckOr({CheckSemanteme(u"Command"), IsInfinitive()}), CheckSemanticClass(u"EatingAndDrinking")};
}

// «Читая», «идя домой».
CCondition isDoneMeanwhile() { return CheckOr({CheckSlot(u"Simultaneity"), CheckSlot(u"ByDoing")}); }

// «Начал читать», «любит читать книги», «важно читать книги».
CCondition isDoneForItself()
{
	std::vector<CCondition> pastimes;
	for (const std::u16string_view verb :
	     {u"BeginningAndEnding", u"Loving", u"Liking", u"Hating", u"Preferring", u"HighTime", u"Mastering",
	      u"GettingUsed", u"Teaching", u"Refusing", u"GettingTired", u"уметь/Ability", u"Lateness", u"Earliness"})
		pastimes.push_back(CheckSemanticClass(verb));
	pastimes.push_back(
		{CheckSemanticClass(u"Quality"), HasRole(u"Content", HasRole(u"Object", CheckSemanteme(u"Plural")))});
	return Raise({CheckOr(pastimes), CheckNot(CheckSemanteme(u"Supposed"))});
}

CCondition feelsNow()
{
	return {CheckSemanteme(u"Present"), CheckNot(CheckSemanteme(u"Supposed")),
	        IsAny({u"Glad", u"Happy", u"Pleasant", u"BeingSorry", u"BeingPleased", u"Regrettableness"})};
}

// An infinitive that tells of no end: «хочет читать».
CCondition isCourse()
{
	// «Мне нужно идти», «я не могу говорить»: it just begins, or doesn't.
	const CCondition isDeparture = {CheckSemanticClass(u"Going"), CheckNot(HasRole(u"Aim")),
	                                CheckNot(HasRole(u"Content")), IsBelow(IsAny({u"Needing", u"Duty"}))};
	const CCondition isBusy = {CheckSemanticClass(u"Talking"), CheckNot(hasObject()),
	                           IsBelow({CheckSemanticClass(u"Ability"), isDenied()})};
	// «Рад это слышать»: whoever is glad already hears it.
	const CCondition isPerceived = {IsAny({u"Hearing", u"Seeing"}), IsBelow(feelsNow())};
	const CCondition isLong = HasRole(u"Manner", CheckSemanticClass(u"AllTheWhile")); // «смеяться весь вечер»
	const CCondition isMoved = {// «заставляет меня смеяться»
	                            IsAny({u"Laughing", u"Crying", u"Smiling", u"Pondering"}),
	                            IsBelow({CheckSemanticClass(u"Forcing"), CheckSemanteme(u"Present")})};
	const CCondition isTakenInTurn = {CheckSlot(u"Matter"), IsBelow(CheckSemanticClass(u"Queue"))};
	return {IsInfinitive(),
	        CheckOr({isMoved, isTakenInTurn, isDeparture, isBusy, isPerceived, isLong, isDoneForItself()})};
}

// «Забыть», «упасть»: nobody would do so on purpose.
CCondition isMishap() { return IsAny({u"Forgetting", u"Losing", u"Dropping", u"Falling"}); }

// An infinitive that tells of an end: «хочет прочитать книгу», but «не хочет читать книгу».
CCondition isAim()
{
	const CCondition isWish = CheckOr({CheckSemanticClass(u"Wanting"),
	                                   CheckSemanticClass(u"Needing"),
	                                   CheckSemanticClass(u"Duty"),
	                                   CheckSemanticClass(u"Allowing"),
	                                   {CheckSemanteme(u"Command"), CheckNot(isMishap())}});
	const CCondition isUnwanted = CheckOr({isDenied(), Raise({isWish, isDenied()})});
	return {IsInfinitive(), CheckNot(isUnwanted), CheckNot(isCourse())};
}

// «Прочитай книгу», «остановись!», «спроси ещё раз», but «садись», «смотри» and «приходи».
CCondition isTask()
{
	const CCondition isTold = {CheckSemanticClass(u"Telling"), HasRole(u"Topic")};
	const CCondition isProposed = HasRole(u"Agent", CheckSemanticClass(u"Speaker")); // «давай пойдём»
	const CCondition isAtOnce =
		IsAny({u"TurningRound", u"Halting",      u"CalmingDown", u"Relaxing",    u"TryingToDo", u"AnsweringPhone",
	           u"HangingUp",    u"SteppingBack", u"SlowingDown", u"Inquiring",   u"Explaining", u"SayingAgain",
	           u"Answering",    u"Replying",     u"Calling",     u"CallingBack", u"Helping",    u"Smiling",
	           u"Choosing",     u"Knocking",     u"Forgiving"});
	return {CheckSemanteme(u"Command"), CheckNot(CheckSemanticClass(u"Following")),
	        CheckNot(IsDeniedAnyway()), // «никому не говори»
	        CheckOr({hasObject(), HasRole(u"Addressee"), isTold, isProposed, isAtOnce}), CheckNot(isDenied())};
}

// «Не забудь купить хлеб», «не упади».
CCondition isWarning() { return {CheckSemanteme(u"Command"), isDenied(), isMishap()}; }

CCondition isBidToWait() { return {CheckSemanticClass(u"Waiting"), CheckSemanteme(u"Command"), CheckNot(isDenied())}; }

// States have no end, but «фильм понравился», «тебе нужно отдохнуть», «я подумаю об этом», «может пойти дождь».
CCondition isEndlessState()
{
	const CCondition wasLiked = {CheckSemanticClass(u"Liking"),
	                             CheckOr({CheckSemanteme(u"Past"), CheckSemanteme(u"Future")}),
	                             HasRole(u"Object", CheckNot(CheckSemanticClass(u"Being")))};
	const CCondition isRest = {isAim(),
	                           CheckOr({CheckSemanticClass(u"Resting"),
	                                    {CheckSemanticClass(u"Waiting"), IsBelow(CheckSemanticClass(u"Asking"))}})};
	const CCondition isConsidered = {CheckSemanticClass(u"Pondering"), HasRole(u"Object"), CheckNot(isDenied()),
	                                 CheckOr({CheckSemanteme(u"Future"), CheckSemanteme(u"Command")})};
	const CCondition maySetIn = {CheckSemanticClass(u"Precipitating"), IsBelow(CheckSemanticClass(u"Ability"))};
	return {CheckSemanticClass(u"State"), CheckNot(CheckOr({isBidToWait(), wasLiked, isRest, isConsidered, maySetIn}))};
}

// It has come to an end, or will.
CCondition hasEnd()
{
	// «Поев», «не сказав ни слова», «прежде чем уйти».
	const CCondition isDoneBesides = {IsDeedBesides(), CheckNot(isDoneMeanwhile())};
	return {
		CheckOr({CheckSemanteme(u"Past"), CheckSemanteme(u"Future"), CheckSemanteme(u"Supposed"), IsOnlyDone(), isAim(),
	             isTask(), isWarning(), isDoneBesides, isBidToWait()}),
		CheckNot(CheckOr({isEndlessState(), CheckSemanteme(u"Ongoing"), isPastime(), wentOn(), tookLong(), isCounsel(),
	                      isAskedFor(), isDeniedDeed(), isUnseen(), Russian::HappensAgainAndAgain(), isWitnessed()}))};
}

// It has no end, whatever else the clause tells.
CCondition goesOn()
{
	return CheckOr({isOngoing(),
	                isCourse(),
	                {IsDeedBesides(), isDoneMeanwhile()},
	                isDeniedDeed(),
	                tookLong(),
	                isCounsel(),
	                Russian::HappensAgainAndAgain()});
}

// «Пойдёт дождь», «если смогу», «рад, что ты смог прийти».
CCondition begins()
{
	const CCondition isSuccess = {CheckSemanticClass(u"Ability"), CheckSemanteme(u"Past"),
	                              CheckOr({CheckSlot(u"Content"), CheckSlot(u"ToSuchExtent")}), IsBelow(feelsNow())};
	return CheckOr({{CheckSemanteme(u"Future"), IsAny({u"Precipitating", u"Ability"})}, isSuccess});
}

CRule avoidFor(const CCondition& meaning, double quality)
{
	return Provided(meaning, Production({}, SetQuality(CQuality::FromReal(quality))));
}

// As rules of the verbs, and not of all words, they are heard before the search tries whole sentences: of three verbs
// beside each other each has its aspect at once.
DictionaryWriter::CLabel addVerbRule(CLanguage& russian, std::u16string name, const CRule& rule)
{
	return DictionaryWriter::AddClassRules(
		russian,
		{.GrammemeSyntheses = {
			 {.Name = std::move(name), .Body = russian.TransformationRules.Body(rule), .IsUsedForProform = true}}});
}

void avoidAspect(CLanguage& russian, std::u16string_view aspect, const CRule& rule)
{
	const DictionaryWriter::CLabel rules = addVerbRule(russian, u"Not " + std::u16string(aspect), rule);
	for (const DictionaryWriter::CLexemeDescription& lexeme : russian.Lexemes.All()) {
		if (!std::ranges::binary_search(lexeme.Grammemes, russian.Grammar.Grammeme(aspect)))
			continue;
		for (CLanguage::CClass* const meaning : lexeme.LexicalVariants)
			meaning->Rules = rules;
	}
}

} // namespace

void Russian::AddWordingOfAspect(CLanguage& russian)
{
	avoidAspect(russian, u"Perfective", avoidFor(goesOn(), -20));
	const CRule notImperfective = avoidFor(CheckOr({hasEnd(), begins()}), -4);
	avoidAspect(russian, u"Imperfective", notImperfective);
	// An expression inside a clause gets its verb before anything asks for the aspect: «хочет принять участие».
	const CCondition isExpression = HasRole(u"Object", CheckSemanticClass(u"Participation"));
	russian.LexicalClass(u"принимать/Taking").Rules = addVerbRule(
		russian, u"Perfective of an expression",
		FirstOf({Production({isExpression, hasEnd()}, SetSemanticClass(u"принять/Taking")), notImperfective}));
	AddWordingRule(russian, u"Who eats without telling what", // «я хочу поесть»
	               Production({CheckSemanticClass(u"съесть/Eating"), CheckNot(HasRole(u"Object"))},
	                          SetSemanticClass(u"поесть/Eating")));
}
