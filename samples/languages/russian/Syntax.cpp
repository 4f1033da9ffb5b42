#include "languages/Syntax.h"
#include "dictionary/forms/Punctuator.h"
#include "languages/russian/Russian.h"

using namespace DictionaryWriter;

namespace {

// «Не было», «не будет».
constexpr const char16_t* isAbsent = u"Negated, Active, Singular, Neuter | (Future, ThirdPerson)";

void describeRussianTerms(CLanguage& russian)
{
	using enum TGrammarCategoryKind;
	russian.AddCategory(UniversalSyntactic, u"Quantity",
	                    {u"Uncounted", u"Counted", u"CountedInNominative", u"CountedInAccusative"});
	russian.AddCategory(UniversalSyntactic, u"Novelty", {u"OfSomethingKnown", u"OfSomethingNew"});
	russian.AddCategory(UniversalSyntactic, u"SubjectGender",
	                    {u"MasculineSubject", u"FeminineSubject", u"NeuterSubject", u"PluralSubject"});
	DescribeSyntacticTerms(russian);

	// The case of a whole phrase. In «пять книг» it is that of the numeral, and the noun is in the genitive.
	CGrammarValueExpressions& terms = russian.Conditions;
	terms.Define(u"Governed", u"CountedInNominative | CountedInAccusative");
	terms.Define(u"Ungoverned", u"Uncounted | Counted");
	terms.Define(u"InNominative", u"Nominative | ZeroCase | CountedInNominative");
	terms.Define(u"InGenitive", u"Genitive | ZeroCase, Ungoverned");
	terms.Define(u"InDative", u"Dative | ZeroCase");
	terms.Define(u"InAccusative", u"Accusative | ZeroCase | CountedInAccusative");
	terms.Define(u"InInstrumental", u"Instrumental | ZeroCase");
	terms.Define(u"InPrepositional", u"Prepositional | ZeroCase");
	terms.Define(u"Oblique", u"Genitive | Dative | Instrumental | Prepositional");

	terms.Define(u"AsSubject", u"Bare, ~Belonging, InNominative");
	terms.Define(u"AsObject", u"Bare, InAccusative | (Genitive, Ungoverned)"); // «не читает книги»
	terms.Define(u"AsIndirectObject", u"Bare, InDative");
	terms.Define(u"AsSureIndirectObject", u"NoPreposition");
	terms.Define(u"AsMovedIndirectObject", u"AsIndirectObject");
	terms.Define(u"AsMovedCircumstance", u"Nominal | Adverb");
	terms.Define(u"AsPerformer", u"Bare, InInstrumental");
	terms.Define(u"AsPredicative", u"Bare, InInstrumental | InNominative");
	terms.Define(u"AsInfinitive", u"Verb, Dependent");
	terms.Define(u"AsIndirectQuestion", u"Predicate, Question");

	terms.Define(u"AsPossessor", u"NoPreposition, Belonging");
	terms.Define(u"AsOwner", u"Substantive, NoPreposition, InGenitive");
	terms.Define(u"AsHeading", u"InNominative");
	// «Чем та», «старше твоей»: their noun was named before.
	terms.Define(u"AsStandard", u"Nominal | (Pronoun, Demonstrative | Belonging), (NoPreposition, InGenitive) | Than");

	// A translation may need other prepositions than these roles mostly have: «на собрании», «у учителя».
	DefineRelations(russian, Russian::GetPrepositions(),
	                {{u"Inside", u"(On, #Synthesis)"}, {u"Origin", u"(At, #Synthesis)"}, {u"Aim", u"Into | Onto"}});
	terms.Define(u"AsTime", u"Numeral, Into | InYear");
}

CLabel addRussianNumeralAgreement(CLanguage& russian)
{
	return russian.AgreementRules.Add(
		u"Noun and numeral",
		{{// «Одну книгу», «двум книгам», «вижу двух кошек».
	      {{u"Case", u"Number", u"Gender", u"Animacy"}, u"Counted", u"Single"},
	      {{u"Case"}, u"Counted, Plural", u"Few | Many, Oblique"},
	      {{u"Case", u"Animacy"}, u"Counted, Plural, Accusative, Animate", u"Few"},
	      // «Две книги», «пять книг».
	      {{u"Gender"}, u"CountedInNominative, Singular", u"Few, Nominative"},
	      {{u"Gender", u"Animacy"}, u"CountedInAccusative, Singular, Inanimate", u"Few, Accusative"},
	      {{}, u"CountedInNominative, Plural", u"Many, Nominative"},
	      {{}, u"CountedInAccusative, Plural", u"Many, Accusative"},
	      // Digits show no form of their own.
	      {{}, u"Counted, Singular", u"DigitOne | LikeOne"},
	      {{}, u"Counted, Plural, Oblique", u"LikeTwo | LikeFive"},
	      {{}, u"Counted, Plural, Accusative, Animate", u"LikeTwo"},
	      {{}, u"Singular, CountedInNominative | (CountedInAccusative, Inanimate)", u"LikeTwo"},
	      {{}, u"Plural, Governed", u"LikeFive"},
	      {{}, {}, u"InDigits, AnyDigits"},
	      {{}, u"Uninflected"}}});
}

CNounPhrases russianNounPhrases(CLanguage& russian)
{
	std::vector<CMarkedForm> prepositions = FormsWithPreposition(Russian::GetPrepositions());
	prepositions.push_back({u"Into", u"в/Inside", u"InAccusative, ~Free"}); // «в него»
	prepositions.push_back({u"Onto", u"на/Surface", u"InAccusative, ~Free"});
	prepositions.push_back({u"Than", u"чем/Comparison", u"InNominative"});
	russian.SurfaceSlots.Add({.Name = u"YearWord", .CanBeLeft = false});
	const CAgreementVariantDescription unknown = {{}, u"Uninflected"};
	const CLabel inForm = russian.AgreementRules.Add(
		u"Noun and attribute",
		{{{{u"Case", u"Number", u"Gender", u"Animacy"}},
	      {{}, u"Governed", u"Plural, Nominative | Genitive | Accusative"}, // «эти две старые книги»
	      unknown}});
	return {.Categories = {u"Case", u"Number", u"Person", u"Gender", u"Animacy", u"PronounForm", u"Digits"},
	        .Negation = {u"не/Negation"},
	        .Prepositions = prepositions,
	        .WithoutPreposition = u"~AfterPreposition",
	        .Dates = {{.Grammeme = u"InYear",
	                   .Slots = {{u"Preposition", {}, &russian.LexicalClass(u"в/Inside")},
	                             {u"YearWord", {}, &russian.LexicalClass(u"году/Connection")}},
	                   .Condition = u"Numeral"}},
	        .Counting = {{u"Uncounted"},
	                     {u"Counted", {{u"Quantity"}}},
	                     {.Grammeme = u"CountedInNominative", .Slots = {{u"Quantity"}}, .Condition = u"Genitive"},
	                     {.Grammeme = u"CountedInAccusative", .Slots = {{u"Quantity"}}, .Condition = u"Genitive"}},
	        .AskedOfThis = u"это/Connection",
	        .RelativeOwner = u"Genitive", // «собака которого»
	        .RelativeOwnerIsBehind = true,
	        .Attribute = inForm,
	        .Pointer = inForm,
	        .Possessor = inForm,
	        .Numeral = addRussianNumeralAgreement(russian),
	        // A title shows its case. In a row of unknown words each belongs to the one before it, like a genitive.
	        .Title = russian.AgreementRules.Add(
				u"Name and title", {{{{u"Case", u"Number"}, {}, u"~ZeroCase"}, {{}, u"Uninflected", u"~ZeroCase"}}}),
	        .Wording = russian.AgreementRules.Add(u"Name and wording",
	                                              {{{{u"Case", u"Number"}}, unknown, {{}, {}, u"Uninflected"}}}),
	        .RelativePronoun = russian.AgreementRules.Add(u"Noun and relative pronoun",
	                                                      {{{{u"Number", u"Gender", u"Animacy"}, u"Ungoverned"},
	                                                        {{}, u"Governed | (#Coordinated, #Analysis)", u"Plural"},
	                                                        unknown}}),
	        // The end of the sentence takes the place of the second comma.
	        .AroundRelativeClause = {Between(russian, u"Comma", u"Comma"),
	                                 OnlyRead(Between(russian, u"Comma", u"Space", -256))}};
}

// Any order is right, though the subject rather comes first; a translation has the plainest one. What asks or relates
// opens its clause.
TOrderRules russianOrder(const std::u16string& first, const std::u16string& subjectBehind, const std::u16string& others,
                         const std::u16string& circumstances, const std::u16string& closing,
                         const std::u16string& plain)
{
	// «Не читает», «не будет читать».
	const std::u16string auxiliary = u"Auxiliary, (ClauseNegation + Auxiliary)";
	// «Мальчик здесь спит», but «мальчик в саду» is mostly one phrase.
	const std::u16string circumstancesBefore =
		circumstances.empty() ? u"" : circumstances + u"[Adverb]" + circumstances + u"[~Adverb] -1024";
	const std::u16string before =
		u"{Subject, " + auxiliary + others + circumstancesBefore + u"}[Plain], Negation, DegreeWord";
	const std::u16string behind =
		u"{" + subjectBehind + u", (" + auxiliary + u") -256" + others + circumstances + u"}[Plain]" + closing;
	const std::u16string opening = u"Conjunction, " + first;
	return {
		{u"Statement", u"Conjunction, Subordinator, " + before + u", core, " + behind, u"Statement, #Analysis"},
		{u"Plain statement",
	     u"Conjunction, Subordinator, Subject[Plain], ClauseNegation, Auxiliary, Negation, DegreeWord, core" + plain,
	     u"Statement, ~OfSomethingNew, #Synthesis"},
		{u"Question", opening + u"[Asking]!, " + before + u", core, " + behind, u"Question"},
		{u"Doubt", u"Conjunction, Negation, DegreeWord, core, QuestionParticle!, " + behind, u"Question"},
		{u"Relative", opening + u"[Relating]!, " + before + u", core, " + behind, u"RelativeClause"}};
}

// Where a translation has the subject behind its verb.
TOrderRules withInversions(TOrderRules order)
{
	// «Собака спит», — сказала девочка.
	order.push_back({u"Behind speech",
	                 u"Conjunction, Speech!, core, Subject[Plain]!, {Object, IndirectObject, Circumstances}[Plain]",
	                 u"Statement, #Synthesis"});
	// «У девочки есть собака», «у девочки не было собаки».
	order.push_back({u"Behind the holder",
	                 u"Conjunction, Subordinator, Holder[Plain]!, Negation, core, (Subject | Absentee)[Plain], "
	                 u"Circumstances[Plain], Remark",
	                 u"Statement, #Synthesis"});
	// «На столе лежит книга».
	order.push_back({u"Behind the place",
	                 u"Conjunction, Subordinator, (Inside | Surface | Nearness)[Plain]!, ClauseNegation, Auxiliary, "
	                 u"Negation, core, (Subject | Absentee)[Plain]!, Circumstances[Plain], Remark",
	                 u"Statement, OfSomethingNew, #Synthesis", 2048});
	// «Девочку попросили прийти».
	order.push_back(
		{u"Behind whom it is done to",
	     u"Conjunction, Subordinator, Object[Plain]!, Negation, core, Infinitive, Circumstances[Plain], Remark",
	     u"Statement, Predicate, Plural, #Uncoordinated, #Synthesis", 256});
	// «Какую книгу читает девочка?», «книга, которую читает девочка», but «где девочка читает книгу?», «где ты спишь?»
	const std::u16string rest = u"!, ClauseNegation, Auxiliary, Negation, core, (Subject[~Personal] | Holder)[Plain]!, "
								u"Circumstances[Plain]";
	const std::u16string alone = u"#Synthesis, #Uncoordinated";
	order.push_back(
		{u"Behind what is asked", u"Conjunction, (Subject | Fronted)[Asking]" + rest, u"Question, " + alone, 256});
	order.push_back({u"Behind what relates", u"Conjunction, (Subject | Fronted)[Relating]" + rest,
	                 u"RelativeClause, " + alone, 256});
	return order;
}

// «Собака спит?» — спросила девочка: a mark in the quotation marks takes the place of the comma.
TPunctuation signsBehindSpeech(const CLanguage& russian)
{
	TPunctuation signs = {Between(russian, u"Space", u"CommaAndDash"), Between(russian, u"Space", u"Dash")};
	signs[0].ChildCondition = u"Independent";
	signs[1].ChildCondition = u"EndingInQuestion | EndingInCry";
	return signs;
}

// The past, participles and adjectives show gender and number.
TAgreement russianAgreementInGender()
{
	return {{{}, u"Infinitive | Future | (Finite, Present)"},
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

// «У девочки есть собака»: the thing is the subject, and its owner stands beside the verb. What is not there is in the
// genitive, and then the verb has no subject: «у девочки нет собаки», «на столе не было книг».
void describePossession(CLanguage& russian)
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
	                        {.Grammeme = u"Lacking", .Slots = {{u"Holder"}}, .Condition = isAbsent}});
	govern(u"нет/Having", {{.Grammeme = u"Lacking", .Slots = {{u"Holder"}}}});
	govern(u"нет/Existence", {{.Grammeme = u"Missing"}});
}

// «Спит ли девочка?», «стара ли собака?»
CParadigmLevel addQuestionParticle(CLanguage& russian)
{
	russian.SurfaceSlots.Add({.Name = u"QuestionParticle", .CanBeLeft = false});
	russian.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Doubt", {u"NoDoubt", u"WithDoubt"});
	return russian.SyntParadigms.AddLevel(
		u"Doubt", {{u"NoDoubt"},
	               {.Grammeme = u"WithDoubt",
	                .Slots = {{u"QuestionParticle", {}, &russian.LexicalClass(u"ли/Connection")}},
	                .Condition = u"Question"}});
}

CClauses russianClauses(CLanguage& russian)
{
	const CParadigmLevel doubt = addQuestionParticle(russian);
	// «Пять книг лежат» or «лежит».
	TAgreement withSubject = AgreementWithSubject();
	withSubject.push_back(
		{{}, u"(Finite, ThirdPerson) | (Compound, ThirdSingular | ThirdPlural)", u"CountedInNominative"});
	// «Письмо написано» shows no person.
	withSubject.push_back({{}, u"(Participle, NoAuxiliary) | (Infinitive, Command)"});
	// «Это была книга», «это были книги».
	const CAgreementVariantDescription introduction = {
		{}, u"Finite, Copular", u"Bare, Demonstrative, Singular, Neuter"};
	withSubject.push_back(introduction);
	TAgreement inGender = russianAgreementInGender();
	inGender.push_back(introduction);

	// «Было написано», «будет читать»; in the present there is no auxiliary.
	const std::u16string passive = u"Participle, Passive, Past, Short"; // «читаем» is what we do
	std::vector<CForm> auxiliaries =
		MarkedForms(russian, u"Auxiliary",
	                {{u"WithBe", u"быть/Auxiliary", passive},
	                 {u"WithWill", u"быть/Auxiliary", u"Infinitive, Imperfective", u"Future"}});
	auxiliaries.push_back({u"NoAuxiliary"});
	std::vector<CForm> copula = MarkedForms(russian, u"Auxiliary", {{u"WithBe", u"быть/Auxiliary"}});
	copula.push_back({u"NoAuxiliary"});

	const CLabel inForm = russian.AgreementRules.Add(
		u"Adjective and word of degree",
		{{{{u"Case", u"Number", u"Gender", u"Animacy"}, {}, u"Pronoun"}, {{}, {}, u"Adverb"}}});
	return {
		.Verbs =
			{.Categories = {u"Number", u"Person", u"Gender", u"Aspect", u"VerbForm", u"Mood", u"Tense", u"Voice",
	                        u"AdjectiveForm", u"Novelty"},
	         .Auxiliaries = auxiliaries,
	         .Negation = {u"не/Negation", {}, u"WithBe | WithWill"},
	         .WithSubject = u"~Missing, ~Lacking, Indicative | WithWill | (" + passive + u")",
	         .Dependent = u"Infinitive, NoAuxiliary",
	         .Impersonal =
	             {{.Grammeme = u"Predicate",
	               .Slots = {{u"Absentee"}},
	               .Diatheses = {{u"Agent", {u"Absentee"}, u"Missing"}, {u"Object", {u"Absentee"}, u"Lacking"}},
	               .Condition = u"Missing | Lacking"},
	              // «Письмо прочитали», «которого попросили прийти»: somebody has done it. But who reads are «те,
	              // которые читают».
	              {.Grammeme = u"Predicate",
	               .Condition = u"Independent, Indicative, Plural, Past | ThirdPerson, Transitive | Requesting, "
	                            u"Requesting | ~RelativeClause",
	               .Quality = -1536}},
	         .Order = withInversions(russianOrder(
				 u"(Subject | Fronted)", u"Subject -256",
				 u", Object, IdiomaticObject, IndirectObject, Predicative, Performer, Infinitive, Speech, "
				 u"Holder, Absentee",
				 u", Circumstances", u", ContentClause, Remark",
				 u", Object[Personal], IndirectObject, (Object[~Personal] | IdiomaticObject | Predicative), Performer, "
				 u"Infinitive, Circumstances, Speech, ContentClause, Remark")),
	         .Others = {doubt}},
		.Adjectives = {.Categories = {u"Case", u"Number", u"Gender", u"Animacy", u"Degree", u"AdjectiveForm",
	                                  u"SubjectGender"},
	                   .Auxiliaries = copula,
	                   .Negation = {u"не/Negation", {}, u"WithBe | WithWill"},
	                   .WithSubject = u"Nominative | Short | Comparative | (Instrumental, WithBe)",
	                   .Dependent = u"Full, NoAuxiliary",
	                   // «Старая книга» is a heading rather than a statement.
	                   .Order = russianOrder(u"Subject", u"Subject -3072", {}, {}, u", Standard", u", Standard"),
	                   .Others = {doubt}},
		.Degrees = {.More = u"более/Degree",
	                .Most = u"самый/Degree",
	                .Very = u"очень/Degree",
	                .Agreement = inForm,
	                .AroundStandard = {Between(russian, u"Space", u"Space"),
	                                   OnlyRead(Between(russian, u"Comma", u"Space"))}},
		.Subordinators = {{u"AfterThat", u"что/Connection", u"Predicate, Statement"},
	                      {u"AfterSoThat", u"чтобы/Connection",
	                       u"Predicate, Statement, (Finite, Past) | (WithBe, PastAuxiliary)"}},
		.AroundContentClause = {Between(russian, u"Comma", u"Comma"), Between(russian, u"Comma", u"Space", -256)},
		.BehindSpeech = signsBehindSpeech(russian),
		.Subject = russian.AgreementRules.Add(u"Predicate and subject", {withSubject, inGender}),
		.Object =
			russian.AgreementRules.Add(u"Verb and object", {{{{}, {}, u"InAccusative"}, {{}, u"Negated", {}, true}}}),
		.Auxiliary = russian.AgreementRules.Add(
			u"Predicate and auxiliary", {AgreementWithAuxiliary(), AgreementInTense(), russianAgreementInGender()}),
		// «Взять слово» is what is to be done, or what something is called.
		.Command = u"NoAuxiliary, Imperative | (Infinitive, #Analysis)",
		.Listeners = {u"ты/Listener", u"вы/Listener"},
		// What nobody knows may be much else: prose has few verbs without a subject, and many words that look like one.
		.ShownByVerb = {{u"Independent, (Indicative, ~Past, FirstPerson, Singular) | (WithWill, FirstSingular)",
	                     u"я/Speaker"},
	                    {u"Independent, (Indicative, ~Past, FirstPerson, Plural) | (WithWill, FirstPlural)",
	                     u"мы/Speaker"},
	                    {u"Independent, (Indicative, ~Past, SecondPerson, Singular) | (WithWill, SecondSingular)",
	                     u"ты/Listener"}},
		.SubjectGoesOn = true,
		.Existence = {{.Grammeme = u"Missing", .Condition = isAbsent}},
		.Participants = {u"Holder", u"Absentee"}};
}

// «Книга на столе», «где книга?», «мужчина — учитель»: the present needs no verb.
void describeOmittedCopula(CLanguage& russian)
{
	using CItem = CEllipsisItemDescription;
	const auto add = [&](std::u16string name, std::u16string government, CItem before, CItem behind,
	                     std::u16string_view inPlaceOfVerb, bool isPlainest) {
		before.CanBeRight = behind.CanBeLeft = false;
		const CItem conjunction = {
			.SurfaceSlots = {u"Conjunction", u"Subordinator"}, .CanBeRight = false, .IsObligatory = false};
		std::vector<CItem> members = {conjunction, before, behind};
		if (government == u"Existential") // «мальчик сейчас в саду»
			members.insert(members.end() - 1,
			               {.SurfaceSlots = {u"Time", u"Manner"}, .CanBeRight = false, .IsObligatory = false});
		russian.EllipsisTemplates.Add(
			{.Name = std::move(name),
		     .Items = {{.Lexeme = &russian.Word(u"быть"),
		                .Condition = u"Verb, Finite, Present, Predicate, NoAuxiliary, " + government,
		                .Members = members,
		                .Centre = static_cast<int>(members.size()) - 1,
		                .Punctuators = GetPunctuatorSet(russian.Punctuator(inPlaceOfVerb))}},
		     // A verb that is there, or was there before, is likelier.
		     .Quality = CQuality::FromReal(government == u"Copular" ? -1 : -0.5),
		     .ShouldUseInSynthesis = isPlainest});
	};
	add(u"Being somewhere", u"Existential", {.SurfaceSlots = {u"Subject"}},
	    {.SurfaceSlots = {u"Inside", u"Surface", u"Nearness"}}, u"Space", true);
	// Two templates that each know their subject cost prose far less than one that leaves it open.
	add(u"Something being there", u"Existential", {.SurfaceSlots = {u"Inside", u"Surface", u"Nearness", u"Fronted"}},
	    {.SurfaceSlots = {u"Subject"}}, u"Space", false);
	// «Это письмо от учителя»: whoever reads that takes it for a heading.
	add(u"Coming from somebody", u"Existential, #Synthesis", {.SurfaceSlots = {u"Subject"}},
	    {.SurfaceSlots = {u"Origin"}}, u"Space", true);
	add(u"Having something", u"Owning", {.SurfaceSlots = {u"Holder", u"Fronted"}}, {.SurfaceSlots = {u"Subject"}},
	    u"Space", false);
	// «Девочка письма» says nothing of the girl, but «я учитель» and «мужчина не учитель» need no dash.
	russian.QualityParameters.emplace_back(u"ElliptedPunctuatorAbsencePenalty", CQuality::FromReal(-1000).Units());
	const CItem subject = {.SurfaceSlots = {u"Subject"}}, predicative = {.SurfaceSlots = {u"Predicative"}};
	add(u"A pronoun being something", u"Copular",
	    {.Condition = u"Pronoun, ~Demonstrative | (Singular, Neuter)", .SurfaceSlots = {u"Subject"}}, predicative,
	    u"Space", true);
	add(u"Being what is shown", u"Copular, #Synthesis", subject, // «чья книга это?»
	    {.Condition = u"Pronoun, Demonstrative", .SurfaceSlots = {u"Predicative"}}, u"Space", true);
	add(u"Being something", u"Copular", subject, predicative, u"Dash", true);
	add(u"Not being something", u"Copular", subject, {.Condition = u"Negated", .SurfaceSlots = {u"Predicative"}},
	    u"Space", false);
}

} // namespace

void Russian::DescribeSyntax(CLanguage& russian)
{
	describeRussianTerms(russian);
	const CCommonLevels common = DescribeCommonDependents(russian,
	                                                      {{u"AfterAnd", u"и/Addition"},
	                                                       {u"AfterOr", u"или/Alternative"},
	                                                       {u"AfterBut", u"но/Contrast"},
	                                                       {u"AfterWhereas", u"а/Comparison"},
	                                                       {u"AfterBoth", u"и/Addition"},
	                                                       {u"AfterEither", u"или/Alternative"},
	                                                       {u"AfterNeither", u"ни/Addition"},
	                                                       {u"AfterNor", u"ни/Addition"}},
	                                                      {});
	DescribeNounPhrases(russian, common, russianNounPhrases(russian));
	describePossession(russian);
	DescribeClauses(russian, common, russianClauses(russian));
	DescribeSentences(russian);
	DescribeCoordination(russian, {.InsidePair = u"Comma",
	                               .BeforeBut = u"Comma",
	                               .HasDenyingPair = true,
	                               .BetweenSentences = u"Comma",
	                               .Comparing = u"AfterWhereas",
	                               .Gapped = u"AfterWhereas, ~#NotElliptic",
	                               .Instead = u"AfterWhereas",
	                               .Shared = {u"Holder"}});
	DescribeEllipsis(russian, {.Conjunction = u"а", .InPlaceOfVerb = {u"Space", u"Dash"}, .HasFreeOrder = true});
	describeOmittedCopula(russian);
}
