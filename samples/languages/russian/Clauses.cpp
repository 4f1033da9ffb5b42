#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Собака спит?» — спросила девочка: a mark in the quotation marks takes the place of the comma.
static TPunctuation signsBehindSpeech(const CLanguage& russian)
{
	static TPunctuation signs = {Between(russian, u"Space", u"CommaAndDash"), Between(russian, u"Space", u"Dash")};
	signs[0].ChildCondition = u"Independent";
	signs[1].ChildCondition = u"EndingInQuestion | EndingInCry";
	return signs;
}

// The past, participles and adjectives show gender and number.
static TAgreement russianAgreementInGender()
{
	return {{{}, u"Infinitive | Gerund | (Finite, Future | Present)"},
	        // «Собака была больше»: the form shows nothing, so the predicate remembers the gender.
	        {{}, u"Comparative, MasculineSubject", u"Singular, Masculine"},
	        {{}, u"Comparative, FeminineSubject", u"Singular, Feminine"},
	        {{}, u"Comparative, NeuterSubject", u"Singular, Neuter"},
	        {{}, u"Comparative, PluralSubject", u"Plural"},
	        {{}, u"Comparative", u"NoGender"},
	        {{u"Number", u"Gender"}, {}, u"#Uncoordinated, ~CountedInNominative"},
	        {{}, u"Singular", u"#Coordinated, Singular, ~AfterAnd, ~AfterBoth", true},
	        {{u"Number"}, {}, u"#Uncoordinated, NoGender"}, // «я читал», «я читала»
	        {{}, u"Plural", u"#Coordinated | CountedInNominative"},
	        {{}, u"Singular, Neuter", u"CountedInNominative"},
	        {{}, {}, u"Uninflected"}};
}

CClauses Russian::GetClauses(CLanguage& russian)
{
	// «Он вчера снова опоздал»: a translation has short words for time before the verb, longer ones behind it.
	russian.OrderRules.Define(
		u"EarlyWords", u"{Time[BeforeVerb], Manner[BeforeVerb, ~Comparative], Inside[BeforeVerb], Aim[BeforeVerb]}");
	russian.OrderRules.Define(u"LateWords",
	                          u"{Surroundings[~BeforeVerb], Manner[~BeforeVerb | Comparative], Times[~BeforeVerb]}");
	const CParadigmLevel doubt = AddQuestionParticle(russian);
	const CParadigmLevel supposition = AddSupposition(russian);
	DeclareExperiencer(russian);
	DeclareFrontedObject(russian);
	russian.SurfaceSlots.Add({.Name = u"Companion"});
	DescribePhrasalVerbs(russian);
	DescribeErrands(russian);
	std::vector<CMarkedForm> subordinators = FormsWithAdverbialConjunction(GetAdverbialConjunctions());
	subordinators.push_back({u"AfterThat", u"что/Connection", u"Predicate, Statement"});
	subordinators.push_back(
		{u"AfterSoThat", u"чтобы/Connection", u"Predicate, Statement, (Finite, Past) | (WithBe, PastAuxiliary)"});
	// «Пять книг лежат» or «лежит».
	TAgreement withSubject = AgreementWithSubject();
	withSubject.push_back(
		{{}, u"(Finite, ThirdPerson) | (Compound, ThirdSingular | ThirdPlural)", u"CountedInNominative"});
	// «Письмо написано» shows no person.
	withSubject.push_back({{}, u"(Participle, NoAuxiliary) | (Infinitive, Command)"});
	withSubject.push_back({{}, u"Pointing"}); // «вот он», «вот твои книги»
	withSubject.push_back({{u"Number"}, u"Imperative", u"SecondPerson"}); // «ты подожди»
	// «Все спят», «это помогает»: only nouns and personal pronouns show their person.
	withSubject.push_back({{u"Number"}, u"Finite, ThirdPerson", u"Indefinite | Demonstrative"});
	// «Это была книга», «это были книги».
	const CAgreementVariantDescription introduction = {
		{}, u"Finite, Copular", u"Bare, Demonstrative, Singular, Neuter"};
	withSubject.push_back(introduction);
	TAgreement inGender = russianAgreementInGender();
	inGender.push_back(introduction);
	inGender.push_back({{}, u"Imperative", u"SecondPerson"});
	inGender.push_back(
		{{}, u"Plural", u"#Shared, #Uncoordinated, #Analysis", true}); // «мальчик и девочка купили и прочитали»

	// «Было написано», «будет читать»; in the present there is no auxiliary.
	const std::u16string passive = u"Participle, Passive, Past, Short"; // «читаем» is what we do
	std::vector<CForm> auxiliaries =
		MarkedForms(russian, u"Auxiliary",
	                {{u"WithBe", u"быть/Auxiliary", u"(" + passive + u") | LikeAdjective"},
	                 {u"WithWill", u"быть/Auxiliary", u"Infinitive, Imperfective", u"Future"}});
	auxiliaries.push_back({u"NoAuxiliary"});
	// «Письмо должно быть написано».
	auxiliaries.push_back(
		MarkedForms(russian, u"Copula", {{u"WithInfinitive", u"быть/Auxiliary", passive, u"Infinitive"}}).front());
	std::vector<CForm> copula = MarkedForms(russian, u"Auxiliary", {{u"WithBe", u"быть/Auxiliary"}});
	copula.push_back({u"NoAuxiliary"});
	copula.push_back(
		MarkedForms(russian, u"Copula", {{u"WithBidding", u"быть/Auxiliary", {}, u"Finite, Imperative"}}).front());
	copula.push_back(
		MarkedForms(russian, u"Copula", {{u"WithInfinitive", u"быть/Auxiliary", {}, u"Infinitive"}}).front());

	// «Такой же старый, как кошка», but «не такой старый, как кошка»; «так же быстро».
	russian.SurfaceSlots.Add({.Name = u"DegreeEnd"});
	const auto asOld = [&](std::u16string_view word, bool isSame) {
		CForm form = {.Grammeme = u"WithAs",
		              .Slots = {{u"DegreeWord", {}, &russian.LexicalClass(word)}, {u"Model"}},
		              .Condition = u"~Comparative, ~Superlative"};
		if (word != u"такой/Degree")
			return form;
		form.Condition += isSame ? u", Full, Affirmative | #Analysis" : u", Full, Negated";
		if (isSame)
			form.Slots.push_back({u"DegreeEnd", {}, &russian.LexicalClass(u"же/Connection")});
		return form;
	};
	const std::vector<CForm> likeAdverb = {asOld(u"так же/Degree", true), asOld(u"так/Degree", false)};
	std::vector<CForm> likeShortAdjective = likeAdverb; // «не так холодно, как вчера»
	for (CForm& form : likeShortAdjective)
		form.Condition += u", ~Full, Predicate";
	const CForm asPossible = {.Grammeme = u"WithAsPossible",
	                          .Slots = {{u"DegreeWord", {}, &russian.LexicalClass(u"как можно/Degree")}},
	                          .Condition = u"Comparative"};
	std::vector<CForm> judgements = GetImpressingForms();
	judgements.push_back(
		{.Grammeme = u"Predicate",
	     .Condition = u"Judging | Demanding | Ambient, (Short, Singular, Neuter) | Comparative"}); // «сегодня теплее»
	const CLabel inForm = russian.AgreementRules.Add(
		u"Adjective and word of degree",
		{{{{u"Case", u"Number", u"Gender", u"Animacy"}, {}, u"Pronoun"}, {{}, {}, u"Adverb"}}});
	const TPunctuation betweenCommas = {Between(russian, u"Comma", u"Comma"),
	                                    Between(russian, u"Comma", u"Space", -256)};
	TPunctuation aroundStandard = {Between(russian, u"Space", u"Space"), Between(russian, u"Comma", u"Space")};
	aroundStandard[0].ChildCondition = u"(~BeforeStandard, ~Than) | #Analysis";
	aroundStandard[1].ChildCondition = u"BeforeStandard | Than | #Analysis";
	return {
		.Verbs = {.Categories = {u"Number", u"Person", u"Gender", u"Aspect", u"VerbForm", u"Mood", u"Tense", u"Voice",
	                             u"AdjectiveForm", u"Novelty", u"Phrasal"},
	              .Auxiliaries = auxiliaries,
	              .Negation = {u"не/Negation", {}, u"WithBe | WithWill"},
	              .WithSubject = u"~Missing, ~Lacking, ~Befalling, ~Naming, Indicative | WithWill | LikeAdjective | (" +
	                             passive + u")",
	              .Dependent = u"(Infinitive | Gerund, NoAuxiliary) | WithInfinitive",
	              .Impersonal =
	                  {// «Взять слово» is what is to be done, or what something is called; «не курить!»
	                   {.Grammeme = u"Command",
	                    .Slots = {{u"Subject", u"#DefaultFiller"}},
	                    .Diatheses = {{u"Agent", {u"Subject"}}},
	                    .Condition = u"Infinitive, Active, NoAuxiliary, NoProposal, Statement, #Analysis, "
	                                 u"#AtLeftEdge | #HasPreviousConjunct",
	                    .Quality = -1280},
	                   // «А ты накрой на стол».
	                   {.Grammeme = u"Command",
	                    .Slots = {{u"Subject", u"Bare, Personal, SecondPerson"}},
	                    .Diatheses = {{u"Agent", {u"Subject"}}},
	                    .Condition = u"Imperative, Active, NoAuxiliary, NoProposal, Statement, #Analysis",
	                    .Quality = -1280},
	                   // «Знает, что делать».
	                   {.Grammeme = u"Predicate", .Condition = u"Infinitive, NoAuxiliary, Question", .Quality = -512},
	                   // «Что мне делать?»
	                   {.Grammeme = u"Predicate",
	                    .Slots = {{u"Obliged", u"FirstPerson"}},
	                    .Condition = u"Infinitive, NoAuxiliary, Question"},
	                   {.Grammeme = u"Predicate", // «открыть окно?»
	                    .Condition = u"Infinitive, NoAuxiliary, Statement, #Synthesis",
	                    .Quality = -512},
	                   {.Grammeme = u"Predicate", // but «что ей подарить?»
	                    .Slots = {{u"Obliged", u"~FirstPerson"}},
	                    .Condition = u"Infinitive, NoAuxiliary, Question, #Analysis",
	                    .Quality = -1024},
	                   {.Grammeme = u"Predicate",
	                    .Slots = {{u"Absentee"}},
	                    .Diatheses = {{u"Agent", {u"Absentee"}, u"Missing"}, {u"Object", {u"Absentee"}, u"Lacking"}},
	                    .Condition = u"Missing | Lacking"},
	                   // «Мне хочется спать», «меня зовут Анна».
	                   {.Grammeme = u"Predicate", .Condition = u"Befalling | Naming"},
	                   // «Письмо прочитали», «которого попросили прийти»: somebody has done it. But who reads are «те,
	                   // которые читают».
	                   {.Grammeme = u"Predicate",
	                    .Condition = u"Independent, Indicative, Plural, Past | ThirdPerson, Transitive | Charging | "
	                                 u"(Intransitive, #Synthesis) | "
	                                 u"Requesting | Advising | Reporting, Requesting | ~RelativeClause",
	                    .Quality = -1536},
	                   {.Grammeme = u"Predicate", // «в газете пишут о погоде»
	                    .Condition = u"Independent, Indicative, Plural, Present, Intransitive, Statement",
	                    .Quality = -2560}},
	              .Order = GetOrderOfVerbs(),
	              .Others = {doubt, supposition, AddProposal(russian), DescribeInPerson(russian),
	                         DescribeBeneficiaries(russian)},
	              .Defaults = {russian.SyntParadigms.AddLevel(u"Phrasal", {{u"PlainVerb"}})}},
		.Adjectives =
			{.Categories = {u"Case", u"Number", u"Gender", u"Animacy", u"Degree", u"AdjectiveForm", u"SubjectGender"},
	         .Auxiliaries = copula,
	         .Negation = {u"не/Negation", {}, u"WithBe | WithWill | WithBidding | WithInfinitive"},
	         .WithSubject =
	             u"~Judging, ~Demanding, ~Ambient, Nominative | Short | Comparative | (Instrumental, WithBe)",
	         .Dependent = u"Full, NoAuxiliary",
	         .Command = u"WithBidding, Short | Instrumental",       // «будь готов»
	         .Infinitive = u"WithInfinitive, Short | Instrumental", // «хочет быть готовым»
	                                                                // «Важно читать», «здесь холодно».
	         .Impersonal = judgements,
	         .Order = GetOrderOfAdjectives(),
	         .Others = {doubt, supposition}},
		.Degrees = {.More = u"более/Degree",
	                .Most = u"самый/Degree",
	                .Very = u"очень/Degree",
	                .DifferenceMayFollow = true,
	                .Agreement = inForm,
	                .AroundStandard = aroundStandard,
	                .AroundModel = {Between(russian, u"Comma", u"Space"),
	                                OnlyRead(Between(russian, u"Space", u"Space"))},
	                .OfQualities = {asOld(u"такой/Degree", true), asOld(u"такой/Degree", false), likeShortAdjective[0],
	                                likeShortAdjective[1], asPossible},
	                .OfAdverbs = {likeAdverb[0], likeAdverb[1], asPossible}},
		.Subordinators = subordinators,
		// Not in «как ты знаешь, он спит», «говорит быстро, я не понимаю» and «плохо слышу, говорите громче».
		.OmittedSubordinator = {{.Condition = u"Active, ~Question, ~Command, ~Infinitive, ~ThirdPerson | Plural, "
	                                          u"~SecondPerson | Singular | Negated",
	                             .Clause = u"Statement, Unsubordinated, #Analysis, ~SecondPerson | Singular"}},
		.AroundContentClause = betweenCommas,
		.AroundAdverbialClause = GetPunctuationAroundAdverbialClause(russian),
		.BehindOpeningClause = {Between(russian, u"Space", u"Comma")},
		.BehindSpeech = signsBehindSpeech(russian),
		.Subject = russian.AgreementRules.Add(u"Predicate and subject", {withSubject, inGender}),
		.Object = russian.AgreementRules.Add(
			u"Verb and object", {{{{}, {}, u"InAccusative"},
	                              {{}, u"Negated", {}, true},
	                              // «Хочешь чаю?», «дай мне воды»
	                              {{}, {}, u"Uncountable, Genitive", true},
	                              // «Купи яблок»
	                              {{}, u"Perfective", u"Plural, Genitive, Inanimate, Uncounted, #Analysis", true},
	                              // «Чего ты хочешь?»
	                              {{}, {}, u"Interrogative | Relative, ThirdPerson, Inanimate, #Analysis", true}}}),
		.Auxiliary = russian.AgreementRules.Add(
			u"Predicate and auxiliary", {AgreementWithAuxiliary(), AgreementInTense(), russianAgreementInGender()}),
		.Command = u"(NoAuxiliary, (NoProposal, Imperative) | WithProposal) | "
				   u"(WithWill, FirstPlural, Negated, WithProposal)", // «давай не будем ждать»
		.Listeners = {{u"~WithProposal", u"ты/Listener"},
	                  {u"~WithProposal", u"вы/Listener"},
	                  {u"WithProposal", u"мы/Speaker"}},
		// What nobody knows may be much else: prose has few verbs without a subject, and many words that look like one.
		.ShownByVerb =
			{{u"Independent, (Indicative, ~Past, FirstPerson, Singular) | (WithWill, FirstSingular)", u"я/Speaker"},
	         {u"Independent, (Indicative, ~Past, FirstPerson, Plural) | (WithWill, FirstPlural)", u"мы/Speaker"},
	         {u"Independent, (Indicative, ~Past, SecondPerson, Singular) | (WithWill, SecondSingular)", u"ты/Listener"},
	         {u"Independent, (Indicative, ~Past, SecondPerson, Plural) | (WithWill, SecondPlural)",
	          u"вы/Listener"}, // «хотите чаю?»
	         {u"Independent, Intending, Indicative, Plural, Past | ThirdPerson",
	          u"они/Mentioned"}, // «мне обещали помочь»
	         // «Вчера купил телефон», «где был?»
	         {u"Independent, Indicative, Past, Singular, Masculine | Feminine, ~Pleasing, ~Copular, Unsubordinated, "
	          u"#NoPreviousConjunct, Statement | (Question, #AtLeftEdge)",
	          u"я/Speaker"},
	         // «Ездили на дачу»
	         {u"Independent, Indicative, Past, Plural, Intransitive | Existential, Unsubordinated, "
	          u"#NoPreviousConjunct, Statement | (Question, #AtLeftEdge)",
	          u"мы/Speaker"}},
		.SubjectGoesOn = true,
		.PlainCopula = u"~Finite | ~Present | ~#NotElliptic",
		.Existence =
			{{.Grammeme = u"Missing", .Condition = IsAbsent},
	         // «Нет времени читать».
	         {.Grammeme = u"Missing", .Slots = {{u"Prevented", u"OfAnybody"}}, .Condition = IsAbsent + u", #Synthesis"},
	         {.Grammeme = u"Missing", .Slots = {{u"Prevented", u"Dependent"}}, .Condition = IsAbsent + u", #Synthesis"},
	         // «Сколько здесь людей?»
	         {.Grammeme = u"Missing",
	          .Condition = u"Question, Affirmative, Active, Finite, Present | (Past, Singular, Neuter), "
	                       u"#Analysis"}},
		.Impressions = {{.Grammeme = u"Befalling", // «становится темно»
	                     .Slots = {{u"Impression", u"Impressing, Ambient"}},
	                     .Condition = u"Active, Singular, (Neuter, Past) | (Finite, ~Past, ThirdPerson)"},
	                    {.Grammeme = u"Befalling", // «ему стало хуже»
	                     .Slots = {{u"Experiencer", u"~#DefaultFiller"}, {u"Impression", u"Impressing, Ambient"}},
	                     .Condition = u"Active, Singular, (Neuter, Past) | (Finite, ~Past, ThirdPerson), #Analysis"}},
		.Participants = {u"Holder", u"Absentee", u"Complement", u"Experiencer"},
		.FrontedObject = u"FrontedObject",
		.Experiencer = u"Experiencer"};
}
