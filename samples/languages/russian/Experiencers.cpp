#include "dictionary_writer/RequiredFillingRules.h"
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Мне нравится эта книга», «мне нужно идти», «ему хочется спать»: what others say of somebody comes over him here. He
// is in the dative; the subject is what he feels it for, or there is none.
namespace {

struct CFeeling {
	std::u16string_view Meaning;
	std::u16string_view LikeAdjective = {};
	std::u16string_view Imperfective = {};
	std::u16string_view Perfective = {};
	std::u16string_view Uninflected = {};
	// «Нужно читать», «нравится книга», «скучно», «жаль, что …», «интересно, где …», «мне десять лет», «лень идти»,
	// «всё равно, где …», «кажется, что …», «жалко собаку», «можно счёт?», «отсюда видно море»
	enum class TCause {
		Deed,
		ThingOrDeed,
		None,
		Fact,
		Question,
		Thing,
		AnyDeed,
		AnyQuestion,
		Opinion,
		Somebody,
		DeedOrObject,
		Perceived
	} Cause = TCause::Deed;
	bool IsUsual = true;
};
using enum CFeeling::TCause;
constexpr CFeeling feelings[] = {
	{.Meaning = u"Liking", .Imperfective = u"нравиться", .Perfective = u"понравиться", .Cause = ThingOrDeed},
	{.Meaning = u"SeeingInDreams", .Imperfective = u"сниться", .Perfective = u"присниться", .Cause = ThingOrDeed},
	{.Meaning = u"Needing", .LikeAdjective = u"нужен", .Perfective = u"понадобиться", .Cause = ThingOrDeed},
	{.Meaning = u"Needing", .Uninflected = u"надо", .IsUsual = false},
	{.Meaning = u"Ability", .Uninflected = u"можно", .Cause = DeedOrObject, .IsUsual = false},
	{.Meaning = u"Ability", .Uninflected = u"нельзя", .Cause = DeedOrObject, .IsUsual = false},
	{.Meaning = u"Wanting", .Imperfective = u"хотеться", .Perfective = u"захотеться", .IsUsual = false},
	{.Meaning = u"Duty", .Imperfective = u"приходиться", .Perfective = u"прийтись", .IsUsual = false},
	{.Meaning = u"Advisability", .Imperfective = u"стоить"},
	{.Meaning = u"Advisability", .Imperfective = u"следовать", .IsUsual = false},
	{.Meaning = u"BeingYearsOld", .Imperfective = u"быть", .Cause = Thing}, // «ему десять лет»
	{.Meaning = u"TurningYearsOld", // «сыну исполнится пять лет»
     .Imperfective = u"исполняться",
     .Perfective = u"исполниться",
     .Cause = Thing},
	{.Meaning = u"Managing", .Imperfective = u"удаваться", .Perfective = u"удаться", .IsUsual = false},
	{.Meaning = u"BeingLucky", .Imperfective = u"везти", .Perfective = u"повезти", .Cause = None},
	{.Meaning = u"Thinking",
     .Imperfective = u"казаться",
     .Perfective = u"показаться",
     .Cause = Opinion,
     .IsUsual = false},
	{.Meaning = u"BeingLazy", .Uninflected = u"лень", .Cause = AnyDeed},
	{.Meaning = u"LackingTime", .Uninflected = u"некогда", .Cause = AnyDeed},
	{.Meaning = u"BeingImpatient", .Uninflected = u"не терпится"},
	{.Meaning = u"BeingIndifferent", .Uninflected = u"всё равно", .Cause = AnyQuestion},
	{.Meaning = u"HavingFun", .Uninflected = u"весело", .Cause = None, .IsUsual = false},
	{.Meaning = u"BeingInPain", .Uninflected = u"больно", .Cause = Fact},
	{.Meaning = u"Pitying", .Uninflected = u"жалко", .Cause = Somebody, .IsUsual = false},
	{.Meaning = u"Pitying", .Uninflected = u"жаль", .Cause = Somebody, .IsUsual = false},
	{.Meaning = u"BeingBored", .Uninflected = u"скучно", .Cause = None, .IsUsual = false},
	{.Meaning = u"GettingTired",
     .Imperfective = u"надоедать",
     .Perfective = u"надоесть",
     .Cause = ThingOrDeed,
     .IsUsual = false},
	{.Meaning = u"BeingSad", .Uninflected = u"грустно", .Cause = None, .IsUsual = false},
	{.Meaning = u"FeelingCold", .Uninflected = u"холодно", .Cause = None},
	{.Meaning = u"FeelingHot", .Uninflected = u"жарко", .Cause = None},
	{.Meaning = u"BeingAbleToSleep", .Imperfective = u"спаться", .Cause = None},
	{.Meaning = u"BeingInSight", .Uninflected = u"видно", .Cause = Perceived},
	{.Meaning = u"BeingInEarshot", .Uninflected = u"слышно", .Cause = Perceived},
	{.Meaning = u"BeingSorry", .Uninflected = u"жаль", .Cause = Fact},
	{.Meaning = u"BeingAshamed", .Uninflected = u"стыдно", .Cause = Fact, .IsUsual = false},
	{.Meaning = u"BeingUpset", .Uninflected = u"обидно", .Cause = Fact, .IsUsual = false},
	{.Meaning = u"BeingPleased", .Uninflected = u"приятно", .Cause = Fact},
	{.Meaning = u"Fearing", .Uninflected = u"страшно", .Cause = Fact, .IsUsual = false},
	{.Meaning = u"Wondering", .Uninflected = u"интересно", .Cause = Question},
};

} // namespace

void Russian::AddVerbsOfExperiencers(CLanguage& russian)
{
	const auto add = [&](CLanguage::TNames grammemes, std::u16string_view lemma, const CFeeling& feeling) {
		if (lemma.empty())
			return;
		const CWords words = russian.Words(grammemes);
		(feeling.IsUsual && lemma != feeling.Perfective ? words : words.Unusual()).Mean(lemma, feeling.Meaning);
	};
	const CWords uninflected = russian.Words({u"Verb", u"Participle", u"Short", u"Singular", u"Neuter"}).OfOneForm();
	for (const CFeeling& feeling : feelings) {
		add({u"Verb", u"Imperfective", u"Participle", u"Short"}, feeling.LikeAdjective, feeling);
		add({u"Verb", u"Imperfective"}, feeling.Imperfective, feeling);
		add({u"Verb", u"Perfective"}, feeling.Perfective, feeling);
		if (!feeling.Uninflected.empty())
			(feeling.IsUsual ? uninflected : uninflected.Unusual()).Mean(feeling.Uninflected, feeling.Meaning);
	}
	for (const std::u16string_view word : {u"спасибо", u"большое спасибо"}) // «спасибо за помощь»
		uninflected.Unusual().Mean(word, u"Thanking");
	russian.LexicalClass(u"нельзя/Ability").Semantemes = russian.Semantemes.Semantemes({u"Negative"});
}

void Russian::DeclareExperiencer(CLanguage& russian)
{
	// «Нужно спать» is said to somebody.
	const CRequiredFillingDescription listener = {.ParentCondition = u"Befalling",
	                                              .FillerClass = &russian.LexicalClass(u"ты/Listener"),
	                                              .ShouldUseInSynthesis = false};
	AddSlotOfPhrase(russian, {.Name = u"Obliged", .SemanticSlots = {u"Agent"}, .FillerCondition = u"AsIndirectObject"});
	AddSlotOfPhrase(
		russian, {.Name = u"Experiencer",
	              .SemanticSlots = {u"Agent"},
	              .FillerCondition = u"AsIndirectObject",
	              .CanStayEmpty = true,
	              .RequiredFillingRule = AddRequiredFillingRule(russian, u"Understood experiencer", {&listener, 1})});
}

void Russian::DescribeExperiencers(CLanguage& russian)
{
	const std::u16string impersonal =
		u"Active, Singular, (Neuter, Past | LikeAdjective) | (Finite, ~Past, ThirdPerson)";
	const CSlotInstanceDescription experiencer = {u"Experiencer"}, understood = {u"Experiencer", u"#DefaultFiller"},
								   infinitive = {u"Infinitive", u"AsFullInfinitive"};
	std::vector<CForm> withInfinitive =
		WithFrontedObject({{.Grammeme = u"Befalling", .Slots = {experiencer, infinitive}, .Condition = impersonal},
	                       {.Grammeme = u"Befalling",
	                        .Slots = {understood, infinitive},
	                        .Condition = impersonal + u", #Analysis",
	                        .Quality = -512}},
	                      u"FrontedObject");
	// «Мне надо домой», «сюда нельзя».
	for (const CForm& form : {withInfinitive[0], withInfinitive[1]}) {
		withInfinitive.push_back(form);
		withInfinitive.back().Slots.pop_back();
		withInfinitive.back().Condition = impersonal + u", #Analysis";
		withInfinitive.back().Quality -= 1536;
	}
	std::vector<CForm> withObject = withInfinitive;
	for (std::size_t alone = withInfinitive.size() - 2; alone < withInfinitive.size(); ++alone) {
		withObject.push_back(withInfinitive[alone]);
		withObject.back().Slots.push_back({u"Object"});
	}
	withObject.push_back(DescribePermission(russian));
	std::vector<CForm> withSubject = {{.Grammeme = u"Pleasing", .Slots = {experiencer}, .Condition = u"Active"},
	                                  {.Grammeme = u"Pleasing", .Condition = u"Active", .Quality = -512}};
	const std::vector<CForm> onlyWithSubject = {withSubject.front(), DescribeAge(russian)};
	std::ranges::copy(withInfinitive, std::back_inserter(withSubject));
	withSubject.push_back({.Grammeme = u"Befalling", // «нравится, как он говорит»
	                       .Slots = {experiencer, {u"ContentClause", u"AsIndirectQuestion"}},
	                       .Condition = impersonal});
	withSubject.push_back({.Grammeme = u"Befalling", // «нравится, что здесь тихо»
	                       .Slots = {experiencer, {u"ContentClause", u"AfterThat"}},
	                       .Condition = impersonal + u", #Analysis",
	                       .Quality = 512});
	withSubject.push_back({.Grammeme = u"Befalling", // «нужно, чтобы он пришёл»
	                       .Slots = {experiencer, {u"ContentClause", u"AfterSoThat"}},
	                       .Condition = impersonal});
	// «Мне надо домой», «можно счёт?»
	withInfinitive.push_back({.Grammeme = u"Befalling",
	                          .Slots = {{u"Experiencer", u"~#DefaultFiller"}},
	                          .Condition = impersonal + u", #Analysis",
	                          .Quality = -1536});
	withInfinitive.push_back(withInfinitive.back());
	withInfinitive.back().Slots.push_back({u"Object"});
	const auto befalling = [&](std::vector<CSlotInstanceDescription> slots, std::int32_t quality = 0) {
		return CForm{.Grammeme = u"Befalling", .Slots = std::move(slots), .Condition = impersonal, .Quality = quality};
	};
	const CSlotInstanceDescription somebody = {u"Experiencer", u"~#DefaultFiller"}; // «здесь скучно» is said of no one
	const CSlotInstanceDescription question = {u"ContentClause", u"AsIndirectQuestion"};
	std::vector<CForm> withDeed = withInfinitive;
	withDeed.push_back(befalling({somebody}));
	withDeed.push_back(
		{.Grammeme = u"Befalling", .Slots = {{u"Deed"}}, .Condition = impersonal + u", #Synthesis"}); // «нечего есть»
	const CParadigmLevel levels[] = {
		russian.SyntParadigms.AddLevel(u"Government", withInfinitive),
		russian.SyntParadigms.AddLevel(u"Government", withSubject),
		russian.SyntParadigms.AddLevel(u"Government", {befalling({somebody})}),
		russian.SyntParadigms.AddLevel(u"Government",
	                                   {befalling({somebody}), befalling({somebody, {u"ContentClause", u"AfterThat"}}),
	                                    befalling({somebody, infinitive})}),
		russian.SyntParadigms.AddLevel(
			u"Government", {befalling({somebody, question}),
	                        befalling({understood, question}, 512)}), // what is asked is seldom called interesting
		russian.SyntParadigms.AddLevel(u"Government", onlyWithSubject),
		russian.SyntParadigms.AddLevel(u"Government", withDeed),
		russian.SyntParadigms.AddLevel(u"Government", {befalling({somebody}), befalling({somebody, question})}),
		russian.SyntParadigms.AddLevel(
			u"Government", {befalling({somebody, {u"ContentClause", u"AfterThat"}}),
	                        befalling({somebody, {u"ContentClause", u"Statement, Unsubordinated, #Analysis"}})}),
		russian.SyntParadigms.AddLevel(u"Government", {befalling({somebody, {u"Object"}})}),
		russian.SyntParadigms.AddLevel(u"Government", withObject),
		russian.SyntParadigms.AddLevel(u"Government",
	                                   {befalling({somebody, {u"Object"}}), befalling({understood, {u"Object"}}),
	                                    befalling({somebody}), befalling({understood}, -512),
	                                    befalling({understood, {u"ContentClause", u"AfterThat"}})})};
	// «Сколько ей лет?»
	russian.LexicalClass(u"быть/BeingYearsOld")
		.PrivateParadigmLevels.push_back(russian.SyntParadigms.AddLevel(
			u"Government", {onlyWithSubject.front(),
	                        onlyWithSubject.back(),
	                        {.Grammeme = u"Lacking",
	                         .Slots = {somebody},
	                         .Condition = u"Question | IndirectQuestion, Affirmative, Active, Finite, Present"}}));
	for (const std::u16string_view word : {u"спасибо/Thanking", u"большое спасибо/Thanking"})
		russian.LexicalClass(word).PrivateParadigmLevels.push_back(russian.SyntParadigms.AddLevel(
			u"Government", {befalling({{u"Complement", u"Beyond"}}),
		                    {.Grammeme = u"Befalling", .Condition = impersonal + u", #Synthesis"}}));
	for (const CFeeling& feeling : feelings) {
		for (const std::u16string_view lemma :
		     {feeling.LikeAdjective, feeling.Imperfective, feeling.Perfective, feeling.Uninflected}) {
			if (!lemma.empty() && feeling.Meaning != u"BeingYearsOld")
				russian.LexicalClass(std::u16string(lemma) + u"/" + std::u16string(feeling.Meaning))
					.PrivateParadigmLevels.push_back(levels[static_cast<int>(feeling.Cause)]);
		}
	}
}

void Russian::AddWordingOfExperiencers(CLanguage& russian)
{
	const CCondition thanks = {CheckSemanticClass(u"Thanking"), CheckSemanteme(u"Present"),
	                           CheckNot(CheckSemanteme(u"Negative")),
	                           CheckChild("i", {CheckSlot(u"Agent"), CheckSemanticClass(u"Speaker")}),
	                           CheckChild("you", {CheckSlot(u"Object"), CheckSemanticClass(u"Listener")})};
	const CAction say = {SetSemanticClass(u"спасибо/Thanking"), DeleteVariable("i"), DeleteVariable("you")};
	const CCondition isKindness = {CheckSlot(u"InReturn"),
	                               CheckChild("again", {CheckSlot(u"Agent"), CheckSemanticClass(u"Listener")})};
	AddWordingRule(russian, u"Thanks", // «спасибо за то, что ты пришёл»
	               FirstOf({Production({thanks, CheckChild("kindness", isKindness)},
	                                   {ModifyVariable("kindness",
	                                                   {DeleteVariable("again"),
	                                                    NewChild(SetSemanticClass(u"ты/Listener"), SetSlot(u"Agent"))}),
	                                    say}),
	                        Production(thanks, say)}));
	AddWordingRule(russian, u"Thanks a lot",
	               Production({CheckSemanticClass(u"спасибо/Thanking"),
	                           CheckChild("much", IsAny({u"Much", u"Very much", u"SoMuch", u"So much", u"SoStrongly",
	                                                     u"MuchOfIt"}))},
	                          {SetSemanticClass(u"большое спасибо/Thanking"), DeleteVariable("much")}));
	// «Сколько тебе лет?», but «сколько лет твоему брату?»
	const CCondition isAge = CheckChild("many", CheckSemanticClass(u"HowMany"));
	AddWordingRule(russian, u"How old somebody is",
	               Production({CheckSemanticClass(u"BeingYearsOld"), CheckSemanteme(u"Present"),
	                           HasRole(u"Agent", CheckOr({SpeaksOrListens(), CheckSemanticClass(u"Mentioned")})),
	                           CheckChild("years", isAge)},
	                          {SetGrammeme(u"Lacking"), ModifyVariable("years", DeleteVariable("many")),
	                           NewChild(SetSemanticClass(u"сколько/HowMuchAsked"), SetSlot(u"Manner"))}));
	AddWordingRule(russian, u"Try not to worry", // «постарайся не волноваться»
	               Production({CheckSemanticClass(u"Trying"), CheckSemanteme(u"Command"), HasRole(u"Content")},
	                          SetSemanticClass(u"постараться/Trying")));
	// «Что мне делать?», «где мне заплатить?»
	const CCondition isAgain = {CheckSlot(u"Agent"), CheckController("who")};
	AddWordingRule(
		russian, u"What I should do",
		Production(
			{CheckSemanticClass(u"Advisability"), CheckSemanteme(u"Question"), CheckSemanteme(u"Present"),
	         CheckOr({AsksForSomething(), HasRole(u"Agent", CheckSemanteme(u"Singular"))}), // «открыть окно?»
	         CheckChild("who", {CheckSlot(u"Agent"), CheckSemanticClass(u"Speaker")}),
	         CheckChild("deed", {CheckSlot(u"Content"), CheckChild("again", isAgain)})},
			ReplaceCurrentConstituent("deed", {SetSlotOfVariable(This), SetSemanteme(u"Question"),
	                                           DeleteVariable("again"), AttachChild("who", SetSlot(u"Agent"))})));
	const CAction withoutTense = {SetGrammeme(u"Infinitive"), SetGrammeme(u"NoAuxiliary")};
	AddWordingRule(russian, u"What is asked for without a tense",
	               Provided({CheckSemanteme(u"Question"), CheckNot(HasTense()),
	                         CheckChild("who", {CheckSlot(u"Agent"), CheckSemanticClass(u"Speaker")})},
	                        FirstOf({Production(AsksForSomething(), withoutTense),
	                                 Production({}, {withoutTense, DeleteVariable("who")})}))); // «открыть окно?»
	// «Тебе стоит отдохнуть», but «он должен быть дома», «что я должен делать?» and «я должен был сказать»
	const CCondition isMoreThanAdvice = CheckOr({{CheckSemanteme(u"Question"), AsksForSomething()},
	                                             {CheckSemanteme(u"Past"), CheckNot(CheckSemanteme(u"Negative"))},
	                                             HasRole(u"Content", CheckSemanticClass(u"Existence"))});
	AddWordingRule(russian, u"What hurts to do", // «ему больно ходить»
	               Production({CheckSemanticClass(u"Painful"), HasRole(u"Content"), HasRole(u"Agent")},
	                          SetSemanticClass(u"больно/BeingInPain")));
	AddWordingRule(
		russian, u"More than advice",
		Production({CheckSemanticClass(u"Advisability"), isMoreThanAdvice}, SetSemanticClass(u"должен/Duty")));
	AddWordingRule(russian, u"What comes over somebody", // «мне было холодно»: the auxiliary tells the tense
	               Production({CheckGrammeme(u"Verb"), ShowsOnly(u"Short"), CheckGrammeme(u"NeutralAspect")},
	                          SetGrammeme(u"NoTense")));
	// Nobody need be named: «книга понравилась».
	AddWordingRule(
		russian, u"What somebody feels",
		Production({CheckGrammeme(u"Verb"), CheckOr({CheckGrammeme(u"Pleasing"), CheckGrammeme(u"Befalling")})},
	               SetGrammeme(u"Active")));
}

// «Здесь скучно», «было весело»: that is how it is there, whoever feels it. «Мне стало скучно»: now I feel so.
static void addFeelingsOfNobody(CLanguage& russian)
{
	constexpr std::pair<std::u16string_view, std::u16string_view> qualities[] = {
		{u"скучно/BeingBored", u"Boringness"},  {u"весело/HavingFun", u"BeingFun"},
		{u"грустно/BeingSad", u"Sad"},          {u"холодно/FeelingCold", u"Coldness"},
		{u"жарко/FeelingHot", u"Hot"},          {u"страшно/Fearing", u"Scary"},
		{u"стыдно/BeingAshamed", u"Shameful"},  {u"больно/BeingInPain", u"Painful"},
		{u"приятно/BeingPleased", u"Pleasant"}, {u"интересно/Wondering", u"Interestingness"}};
	const CCondition becomesSo = {CheckSemanticClass(u"Becoming"), HasRole(u"Agent", CheckSurfaceSlot(u"Experiencer"))};
	for (const auto& [feeling, quality] : qualities) {
		AddAnalysisRule(
			russian, std::u16string(feeling) + u" of nobody",
			Production({CheckSemanticClass(feeling), CheckNot(HasRole(u"Agent"))}, SetSemanticClass(quality)));
		if (quality == u"Boringness" || quality == u"BeingFun" || quality == u"Scary" || quality == u"Shameful")
			AddAnalysisRule(
				russian, std::u16string(feeling) + u" begins",
				Production({becomesSo, CheckChild("how", {CheckSlot(u"Quality"), CheckSemanticClass(quality)})},
			               {SetSemanticClass(feeling.substr(feeling.find(u'/') + 1)), DeleteVariable("how")}));
	}
	for (const auto& [feeling, quality] : // «мне очень страшно»
	     {std::pair(u"Fearing", u"Scary"), std::pair(u"BeingBored", u"Boringness"),
	      std::pair(u"HavingFun", u"BeingFun")})
		AddAnalysisRule(
			russian, u"Very strong " + std::u16string(feeling),
			Production({CheckSemanticClass(quality), CheckGrammeme(u"Ambient"), CheckGrammeme(u"WithVery"),
		                CheckChild(NoVariable, {CheckSlot(u"Agent"), CheckSurfaceSlot(u"Experiencer")})},
		               {SetSemanticClass(feeling), NewChild(SetSemanticClass(u"очень/Much"), SetSlot(u"Manner"))}));
	AddAnalysisRule(russian, u"What hurts to do", // «мне больно глотать»
	                Production({CheckSemanticClass(u"BeingInPain"), HasRole(u"Content"),
	                            CheckChild("who", CheckSurfaceSlot(u"Experiencer"))},
	                           {SetSemanticClass(u"Painful"), ModifyVariable("who", SetSlot(u"Purpose"))}));
	AddAnalysisRule(russian, u"How somebody begins to feel", // «ей стало лучше»
	                Production(becomesSo, SetSemanticClass(u"FeelingSomehow")));
}

// «Мне плохо», «ему было лучше», but «мне трудно» is hard for me.
static void addFeelings(CLanguage& russian)
{
	const CCondition isWhoFeels = {CheckSlot(u"Agent"), CheckSurfaceSlot(u"Experiencer")};
	const CCondition isFelt = {CheckSemanticClass(u"OfWorth"), CheckGrammeme(u"Ambient"),
	                           CheckNot(HasRole(u"Content"))};
	const auto feels = [&](const CCondition& besides, const CAction& takeBesides) {
		return Production(
			{isFelt, CheckChild("who", isWhoFeels), besides},
			ReplaceCurrentConstituentWithNew(
				SetSemanticClass(u"FeelingSomehow"),
				{SetSlotOfVariable(This), CopySemanticCategory(This, u"Tense"),
		         CopySemanticCategory(This, u"Intention"), AttachChild("who", SetSlot(u"Agent")), takeBesides,
		         AttachChild(This, {SetSlot(u"Quality"), Default({u"Tense", u"Intention"})})}));
	};
	const CCondition isSoNow = {CheckSlot(u"Manner"), CheckNot(CheckSemanticClass(u"HowVery"))}; // «мне уже лучше»
	AddAnalysisRule(
		russian, u"How somebody feels",
		FirstOf({feels(CheckChild("already", isSoNow), AttachChild("already", SetSlot(u"Manner"))), feels({}, {})}));
	AddAnalysisRule(russian, u"Who feels easier", // «мне стало легче»: better
	                Production({CheckSemanticClass(u"FeelingSomehow"),
	                            CheckChild("easier", {CheckSemanticClass(u"Easy"), CheckGrammeme(u"Comparative")})},
	                           ModifyVariable("easier", SetSemanticClass(u"Good"))));
	AddAnalysisRule(russian, u"For whom it is so",
	                Production({CheckSemanticClass(u"Quality"), CheckGrammeme(u"Ambient"),
	                            CheckNot(HasRole(u"Content")), CheckChild("who", isWhoFeels)},
	                           ModifyVariable("who", SetSlot(u"Purpose"))));
}

// «Что мне делать?», «открыть окно?»: what I should do; «где купить билет?»: where I can do so.
static void addDoubts(CLanguage& russian, const CCondition& isQuestion)
{
	AddAnalysisRule(
		russian, u"How to help", // «чем помочь?»
		Production({CheckSemanticClass(u"Helping"), CheckNot(HasRole(u"Object", CheckSemanticClass(u"What"))),
	                CheckChild("how", CheckSemanticClass(u"What"))},
	               ModifyVariable("how", {SetSemanticClass(u"How"), SetSlot(u"Manner")})));
	const CCondition isInfinitive = {CheckGrammeme(u"Verb"), ShowsOnly(u"Infinitive"), CheckGrammeme(u"NoAuxiliary")};
	const CCondition isAskedAlone = {isInfinitive, IsBelow(isQuestion)};
	const CCondition isUnderstood = {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller")};
	const CCondition isProposal = HasRole(u"Cause", CheckSemanticClass(u"почему бы/Why"));
	const auto byAsker = [](std::u16string_view number) {
		return NewChild(SetSemanticClass(u"я/Speaker"), {SetSlot(u"Agent"), SetSemanteme(number)});
	};
	AddAnalysisRule(
		russian, u"Who is in doubt",
		Provided(isAskedAlone, FirstOf({Production(CheckChild("asker", isUnderstood),
	                                               ModifyVariable("asker", SetSemanticClass(u"я/Speaker"))),
	                                    Production(HasRole(u"Agent"), {}), Production(isProposal, byAsker(u"Plural")),
	                                    Production({}, byAsker(u"Singular"))})));

	const CCondition asksForWay = CheckChild(NoVariable, IsAny({u"Where", u"How"}));
	const CCondition asksForEffort = CheckChild(NoVariable, IsAny({u"For a long time", u"Far away"})); // «долго ждать?»
	const CCondition offersHelp = {CheckSemanticClass(u"Helping"), HasRole(u"Object", CheckSemanticClass(u"Listener"))};
	const CAction nameAgain = NameAgain();
	const auto doubts = [&](std::u16string_view modal, const CCondition& question) {
		return Production({question, CheckChild("who", CheckSlot(u"Agent"))},
		                  ReplaceCurrentConstituentWithNew(
							  SetSemanticClass(modal),
							  {SetSlotOfVariable(This), SetSemanteme(u"Present"), SetSemanteme(u"Question"),
		                       AttachChild("who", SetSlot(u"Agent")),
		                       AttachChild(This, {SetSlot(u"Content"), Default({u"Intention"}), nameAgain})}));
	};
	const CCondition asksHowLong = CheckChild("how", IsAny({u"HowMuchAsked", u"HowLongAsked"}));
	const CAction needsHowMuchTime =
		NewChild(SetSemanticClass(u"Time"), {SetSlot(u"Object"), SetSemanteme(u"Singular"), AskHowMany()});
	const CAction it = {SetSemanticClass(u"оно/Mentioned"), Default({u"Number"}), SetSemanteme(u"Singular"),
	                    SetSemanteme(u"Neither")};
	const auto takes = [&](const CAction& howMuchTime) {
		return CAction{
			SetSemanticClass(u"GettingThere"), ModifyVariable("who", it),
			ReplaceCurrentConstituentWithNew(
				SetSemanticClass(u"Needing"),
				{SetSlotOfVariable(This), SetSemanteme(u"Present"), howMuchTime, AttachChild("who", SetSlot(u"Agent")),
		         AttachChild(This, {SetSlot(u"ForPurpose"), Default({u"Intention"}), nameAgain})})};
	};
	const CCondition isJourney = {isInfinitive, CheckSemanticClass(u"Movement"),
	                              CheckOr({HasRole(u"Aim"), HasRole(u"Earlier")}),
	                              CheckChild("who", {CheckSlot(u"Agent"), CheckNot(CheckSurfaceSlot(u"Obliged"))})};
	const CCondition takesSomeTime = {CheckSlot(u"Content"), CheckSemanteme(u"Command"),
	                                  CheckChild("time", {CheckSlot(u"Throughout"), HasRole(u"Quantity")})};
	AddAnalysisRule(
		russian, u"How long it takes to get there",
		Provided(isJourney,
	             FirstOf({Production({IsBelow(isQuestion), asksHowLong}, // «сколько ехать до центра?»
	                                 {DeleteVariable("how"), takes({SetSemanteme(u"Question"), needsHowMuchTime})}),
	                      Production(takesSomeTime, // «до центра идти десять минут»
	                                 takes(AttachChild("time", SetSlot(u"Object"))))})));
	// «До деревни два часа на поезде»: it takes them to get there.
	const auto isDistance = [](const CCondition& time) {
		return CCondition{CheckSemanticClass(u"Existence"), CheckSemanteme(u"Present"),
		                  HasRole(u"Earlier", CheckSemanticClass(u"Place")),
		                  CheckChild("time", {CheckSlot(u"Agent"), time})};
	};
	AddAnalysisRule(russian, u"Hours, not o'clock",
	                Production(isDistance(CheckSemanticClass(u"ClockHour")),
	                           ModifyVariable("time", SetSemanticClass(u"час/Hour"))));
	AddAnalysisRule(russian, u"How far it is",
	                Production(isDistance(IsAny({u"Minute", u"Hour", u"Day"})),
	                           {SetSemanticClass(u"GettingThere"), Default({u"Tense"}),
	                            ModifyVariable("time", {SetSlot(u"Throughout"), SetSemanteme(u"Indefinite")}),
	                            NewChild(it, SetSlot(u"Agent"))}));
	AddAnalysisRule(russian, u"How long it takes as it is so far",
	                Production({CheckSemanticClass(u"GettingThere"), CheckNot(HasTense()),
	                            CheckChild("who", {CheckSlot(u"Agent"), CheckSemanticClass(u"оно/Mentioned")}),
	                            CheckChild("time", CheckSlot(u"Throughout"))},
	                           takes(AttachChild("time", SetSlot(u"Object")))));
	const CCondition isDoubted = {isInfinitive,
	                              CheckOr({IsBelow(isQuestion), HasRole(u"Agent", CheckSurfaceSlot(u"Obliged"))})};
	AddAnalysisRule(russian, u"What somebody should do",
	                Provided(isDoubted, FirstOf({Production(isProposal, SetSemanteme(u"Present")),
	                                             doubts(u"Ability", asksForWay), doubts(u"Ability", offersHelp),
	                                             doubts(u"Needing", asksForEffort), doubts(u"Advisability", {})})));
}

// «Можно войти?» and «интересно, где он» ask for who speaks.
void Russian::AddMeaningOfExperiencers(CLanguage& russian)
{
	addFeelingsOfNobody(russian);
	addFeelings(russian);
	const CCondition isQuestion = IsAny({u"Question", u"QuotedQuestion"});
	const CCondition isUnderstood = {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller")};
	AddAnalysisRule(russian, u"Who may",
	                Production({isQuestion, CheckChild("clause", {CheckSemanticClass(u"можно/Ability"),
	                                                              CheckChild("asker", isUnderstood)})},
	                           ModifyVariable("asker", SetSemanticClass(u"я/Speaker"))));
	const CCondition isFeltHere = // «хочется спать»
		CheckOr({CheckSemanticClass(u"интересно/Wondering"),
	             {CheckSemanticClass(u"хотеться/Wanting"), CheckNot(IsBelow(isQuestion))}});
	AddAnalysisRule(
		russian, u"Who needs it", // «пакет нужен?»
		Production({isQuestion, CheckChild("clause", {CheckSemanticClass(u"Needing"), HasRole(u"Object"),
	                                                  CheckNot(HasRole(u"Agent"))})},
	               ModifyVariable("clause", NewChild(SetSemanticClass(u"вы/Listener"), SetSlot(u"Agent")))));
	AddAnalysisRule(russian, u"Who wonders or wants",
	                Production({isFeltHere, CheckChild("asker", isUnderstood)},
	                           ModifyVariable("asker", SetSemanticClass(u"я/Speaker"))));

	const CCondition isTimeNeeded = {CheckSemanticClass(u"Needing"),
	                                 CheckChild("time", {CheckSlot(u"Object"), CheckSemanticClass(u"WhatTimeIsIt")})};
	const CAction asTime = ModifyVariable("time", {SetSemanticClass(u"Time"), AskHowMany()});
	AddAnalysisRule(russian, u"How much time is needed", // «сколько времени нужно, чтобы …?»
	                Provided(isTimeNeeded, FirstOf({Production(CheckChild("anybody", isUnderstood),
	                                                           {asTime, DeleteVariable("anybody")}),
	                                                Production({}, asTime)})));
	addDoubts(russian, isQuestion);
	AddAnalysisRule(
		russian, u"Who thanks whom", // «спасибо за помощь»
		Production(
			{IsAny({u"спасибо/Thanking", u"большое спасибо/Thanking"}), CheckChild("help", CheckSlot(u"Object"))},
			{ModifyVariable("help", SetSlot(u"Purpose")),
	         NewChild(SetSemanticClass(u"я/Speaker"), {SetSlot(u"Agent"), SetSemanteme(u"Singular")}),
	         NewChild(SetSemanticClass(u"вы/Listener"), SetSlot(u"Object"))}));
	// «Мне подарили цветы», «там пели песни»: nouns of things look the same where they do it and where it is done to
	// them.
	const CCondition isMadeOrGiven =
		CheckOr({IsAny({u"Transfer", u"MakingThings", u"Singing"}),
	             {IsAny({u"Action", u"Communication"}), CheckChild(NoVariable, CheckSurfaceSlot(u"Beneficiary"))}});
	AddAnalysisRule(
		russian, u"What they did it to",
		Production({isMadeOrGiven, ShowsOnly(u"Plural"), CheckGrammeme(u"Active"), CheckNot(HasRole(u"Object")),
	                CheckChild("thing", {CheckSlot(u"Agent"), CheckSemanticClass(u"Thing"), CheckGrammeme(u"Noun")})},
	               ModifyVariable("thing", SetSlot(u"Object"))));
	// «Говорят, что он богат», «меня ждут»: some people do. But «меня пригласили» tells it of me.
	const CCondition isTold = CheckOr({{CheckGrammeme(u"Reporting"), HasRole(u"Content")},
	                                   CheckSemanteme(u"Present"),
	                                   CheckSemanticClass(u"Waiting"),
	                                   CheckNot(HasRole(u"Object"))});
	AddAnalysisRule(
		russian, u"Who does so",
		Production({CheckGrammeme(u"Verb"), CheckGrammeme(u"Predicate"), CheckGrammeme(u"Independent"),
	                ShowsOnly(u"Plural"), CheckGrammeme(u"Active"), isTold, CheckNot(CheckGrammeme(u"Pleasing")),
	                CheckNot(CheckSurfaceSlot(u"Fragment")), CheckNot(HasRole(u"Agent"))},
	               NewChild(SetSemanticClass(u"они/Mentioned"), {SetSlot(u"Agent"), SetSemanteme(u"Plural")})));
}

// «Отсюда видно море»: you can see it; «тебя не слышно»: I can't hear you.
void Russian::AddMeaningOfPerceptions(CLanguage& russian)
{
	const CCondition isUnderstood = {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller")};
	const CCondition isDenied = CheckOr({CheckSemanteme(u"Negative"), IsDeniedAnyway()});
	const CAction nameAgain = NameAgain();
	const CAction likeBefore = {CopySemanticCategory(This, u"Tense"), CopySemanticCategory(This, u"Intention"),
	                            CopySemanticCategory(This, u"Polarity")};
	const CAction inItself = {SetSlot(u"Content"), Default({u"Tense", u"Intention", u"Polarity"}), nameAgain};
	AddAnalysisRule(russian, u"What is not perceived well", // «тебя плохо слышно»
	                Production({IsAny({u"BeingInSight", u"BeingInEarshot"}), CheckNot(CheckSemanteme(u"Negative")),
	                            CheckChild("badly", CheckSemanticClass(u"Badly"))},
	                           {SetSemanteme(u"Negative"), ModifyVariable("badly", SetSemanticClass(u"DoneWell"))}));
	for (const auto& [possible, perceiving] :
	     {std::pair(u"BeingInSight", u"Seeing"), std::pair(u"BeingInEarshot", u"Hearing"),
	      std::pair(u"BeingAbleToSleep", u"Sleeping")}) {
		const std::u16string name = perceiving;
		AddAnalysisRule(russian, u"Who is not " + name,
		                Production({CheckSemanticClass(possible), isDenied, CheckChild("who", isUnderstood),
		                            CheckNot(HasRole(u"Object", CheckSemanticClass(u"Speaker")))},
		                           ModifyVariable("who", SetSemanticClass(u"я/Speaker"))));
		AddAnalysisRule(russian, u"Who can be " + name,
		                Production({CheckSemanticClass(possible), CheckChild("who", CheckSlot(u"Agent"))},
		                           {SetSemanticClass(perceiving),
		                            ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Ability"),
		                                                             {SetSlotOfVariable(This), likeBefore,
		                                                              AttachChild("who", SetSlot(u"Agent")),
		                                                              AttachChild(This, inItself)})}));
	}
}
