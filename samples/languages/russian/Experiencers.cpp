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
	// «всё равно, где …», «кажется, что …», «жалко собаку»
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
		Somebody
	} Cause = TCause::Deed;
	bool IsUsual = true;
};
using enum CFeeling::TCause;
constexpr CFeeling feelings[] = {
	{.Meaning = u"Liking", .Imperfective = u"нравиться", .Perfective = u"понравиться", .Cause = ThingOrDeed},
	{.Meaning = u"SeeingInDreams", .Imperfective = u"сниться", .Perfective = u"присниться", .Cause = ThingOrDeed},
	{.Meaning = u"Needing", .LikeAdjective = u"нужен", .Perfective = u"понадобиться", .Cause = ThingOrDeed},
	{.Meaning = u"Needing", .Uninflected = u"надо", .IsUsual = false},
	{.Meaning = u"HavingNothing", .Uninflected = u"нечего"}, // «мне нечего делать»
	{.Meaning = u"HavingNoPlace", .Uninflected = u"негде"},
	{.Meaning = u"HavingNobody", .Uninflected = u"некого"},
	{.Meaning = u"Ability", .Uninflected = u"можно", .IsUsual = false},
	{.Meaning = u"Ability", .Uninflected = u"нельзя", .IsUsual = false},
	{.Meaning = u"Wanting", .Imperfective = u"хотеться", .Perfective = u"захотеться", .IsUsual = false},
	{.Meaning = u"Duty", .Imperfective = u"приходиться", .Perfective = u"прийтись", .IsUsual = false},
	{.Meaning = u"BeingYearsOld", .Imperfective = u"быть", .Cause = Thing}, // «ему десять лет»
	{.Meaning = u"Managing", .Imperfective = u"удаваться", .Perfective = u"удаться", .IsUsual = false},
	{.Meaning = u"BeingLucky", .Imperfective = u"везти", .Perfective = u"повезти", .Cause = None},
	{.Meaning = u"Thinking",
     .Imperfective = u"казаться",
     .Perfective = u"показаться",
     .Cause = Opinion,
     .IsUsual = false},
	{.Meaning = u"BeingLazy", .Uninflected = u"лень", .Cause = AnyDeed},
	{.Meaning = u"LackingTime", .Uninflected = u"некогда", .Cause = AnyDeed},
	{.Meaning = u"BeingIndifferent", .Uninflected = u"всё равно", .Cause = AnyQuestion},
	{.Meaning = u"HavingFun", .Uninflected = u"весело", .Cause = None, .IsUsual = false},
	{.Meaning = u"BeingInPain", .Uninflected = u"больно", .Cause = None},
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
	{.Meaning = u"BeingSorry", .Uninflected = u"жаль", .Cause = Fact},
	{.Meaning = u"BeingAshamed", .Uninflected = u"стыдно", .Cause = Fact, .IsUsual = false},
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
	uninflected.Unusual().Mean(u"спасибо", u"Thanking"); // «спасибо за помощь»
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
	std::vector<CForm> withSubject = {{.Grammeme = u"Pleasing", .Slots = {experiencer}, .Condition = u"Active"},
	                                  {.Grammeme = u"Pleasing", .Condition = u"Active", .Quality = -512}};
	const std::vector<CForm> onlyWithSubject = {withSubject.front()};
	std::ranges::copy(withInfinitive, std::back_inserter(withSubject));
	withSubject.push_back({.Grammeme = u"Befalling", // «нравится, как он говорит»
	                       .Slots = {experiencer, {u"ContentClause", u"AsIndirectQuestion"}},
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
		russian.SyntParadigms.AddLevel(u"Government", {befalling({somebody, {u"Object"}})})};
	// «Сколько ей лет?»
	russian.LexicalClass(u"быть/BeingYearsOld")
		.PrivateParadigmLevels.push_back(russian.SyntParadigms.AddLevel(
			u"Government", {onlyWithSubject.front(),
	                        {.Grammeme = u"Lacking",
	                         .Slots = {somebody},
	                         .Condition = u"Question | IndirectQuestion, Affirmative, Active, Finite, Present"}}));
	russian.LexicalClass(u"спасибо/Thanking")
		.PrivateParadigmLevels.push_back(
			russian.SyntParadigms.AddLevel(u"Government", {befalling({{u"Complement", u"Beyond"}})}));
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
	// «Сколько тебе лет?», but «сколько лет твоему брату?»
	const CCondition isAge = CheckChild("many", CheckSemanticClass(u"HowMany"));
	AddWordingRule(russian, u"How old somebody is",
	               Production({CheckSemanticClass(u"BeingYearsOld"), CheckSemanteme(u"Present"),
	                           HasRole(u"Agent", CheckOr({SpeaksOrListens(), CheckSemanticClass(u"Mentioned")})),
	                           CheckChild("years", isAge)},
	                          {SetGrammeme(u"Lacking"), ModifyVariable("years", DeleteVariable("many")),
	                           NewChild(SetSemanticClass(u"сколько/HowMuchAsked"), SetSlot(u"Manner"))}));
	// Nobody need be named: «книга понравилась».
	AddWordingRule(
		russian, u"What somebody feels",
		Production({CheckGrammeme(u"Verb"), CheckOr({CheckGrammeme(u"Pleasing"), CheckGrammeme(u"Befalling")})},
	               SetGrammeme(u"Active")));
}

// «Здесь скучно», «было весело»: that is how it is there, whoever feels it.
static void addFeelingsOfNobody(CLanguage& russian)
{
	constexpr std::pair<std::u16string_view, std::u16string_view> qualities[] = {
		{u"скучно/BeingBored", u"Boringness"},
		{u"весело/HavingFun", u"BeingFun"},
		{u"грустно/BeingSad", u"Sad"},
		{u"холодно/FeelingCold", u"Coldness"},
		{u"жарко/FeelingHot", u"Hot"},
		{u"страшно/Fearing", u"Scary"},
		{u"стыдно/BeingAshamed", u"Shameful"},
		{u"больно/BeingInPain", u"Painful"},
		{u"интересно/Wondering", u"Interestingness"}};
	for (const auto& [feeling, quality] : qualities)
		AddAnalysisRule(
			russian, std::u16string(feeling) + u" of nobody",
			Production({CheckSemanticClass(feeling), CheckNot(HasRole(u"Agent"))}, SetSemanticClass(quality)));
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
	AddAnalysisRule(russian, u"For whom it is so",
	                Production({CheckSemanticClass(u"Quality"), CheckGrammeme(u"Ambient"),
	                            CheckNot(HasRole(u"Content")), CheckChild("who", isWhoFeels)},
	                           ModifyVariable("who", SetSlot(u"Purpose"))));
}

// «Можно войти?» and «интересно, где он» ask for who speaks.
void Russian::AddMeaningOfExperiencers(CLanguage& russian)
{
	addFeelingsOfNobody(russian);
	addFeelings(russian);
	const CCondition isQuestion = CheckOr({CheckSemanticClass(u"Question"), CheckSemanticClass(u"QuotedQuestion")});
	const CCondition isUnderstood = {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller")};
	AddAnalysisRule(russian, u"Who may",
	                Production({isQuestion, CheckChild("clause", {CheckSemanticClass(u"можно/Ability"),
	                                                              CheckChild("asker", isUnderstood)})},
	                           ModifyVariable("asker", SetSemanticClass(u"я/Speaker"))));
	AddAnalysisRule(russian, u"Who wonders",
	                Production({CheckSemanticClass(u"интересно/Wondering"), CheckChild("asker", isUnderstood)},
	                           ModifyVariable("asker", SetSemanticClass(u"я/Speaker"))));

	// «Что мне делать?»: what I should do.
	const CAction nameAgain = NewChild(CopyExactClass("who"), {SetSlot(u"Agent"), AddController("who")});
	AddAnalysisRule(russian, u"What somebody should do",
	                Production({CheckGrammeme(u"Predicate"), ShowsOnly(u"Infinitive"),
	                            CheckChild("who", CheckSurfaceSlot(u"Obliged"))},
	                           ReplaceCurrentConstituentWithNew(
								   SetSemanticClass(u"Duty"),
								   {SetSlotOfVariable(This), SetSemanteme(u"Present"), SetSemanteme(u"Question"),
	                                AttachChild("who", SetSlot(u"Agent")),
	                                AttachChild(This, {SetSlot(u"Content"), Default({u"Intention"}), nameAgain})})));
	// «Вам помочь?»: whether I should.
	AddAnalysisRule(
		russian, u"What I should do",
		Production({ShowsOnly(u"Infinitive"), CheckSlot(u"Content"), IsBelow(isQuestion),
	                CheckChild("who", {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller")})},
	               ReplaceCurrentConstituentWithNew(
					   SetSemanticClass(u"Duty"),
					   {SetSlotOfVariable(This), SetSemanteme(u"Present"), SetSemanteme(u"Question"),
	                    ModifyVariable("who", SetSemanticClass(u"я/Speaker")), AttachChild("who", SetSlot(u"Agent")),
	                    AttachChild(This, {SetSlot(u"Content"), Default({u"Intention"}), nameAgain})})));
	AddAnalysisRule(
		russian, u"Who thanks whom", // «спасибо за помощь»
		Production({CheckSemanticClass(u"спасибо/Thanking"), CheckChild("help", CheckSlot(u"Object"))},
	               {ModifyVariable("help", SetSlot(u"Purpose")),
	                NewChild(SetSemanticClass(u"я/Speaker"), {SetSlot(u"Agent"), SetSemanteme(u"Singular")}),
	                NewChild(SetSemanticClass(u"вы/Listener"), SetSlot(u"Object"))}));
	// «Говорят, что он богат»: some people do.
	AddAnalysisRule(
		russian, u"Who says so",
		Production({CheckGrammeme(u"Reporting"), CheckGrammeme(u"Independent"), ShowsOnly(u"Plural"),
	                CheckGrammeme(u"Active"), HasRole(u"Content"), CheckNot(HasRole(u"Agent"))},
	               NewChild(SetSemanticClass(u"они/Mentioned"), {SetSlot(u"Agent"), SetSemanteme(u"Plural")})));
}
