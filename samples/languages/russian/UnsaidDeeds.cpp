/*
 * Supplies the verb that Russian sentences leave out and builds the meaning it would have carried.
 * One entry point describes such sentences: it gives wishing classes further slots, and adds
 * ellipsis templates naming the missing verb, its members and the sides they may stand on. The
 * other adds analysis rules that rework the meaning tree, either by changing a node's class and
 * its children's slots or by hanging a new deed beneath it. The rules look for the same wish
 * classes and slots that the descriptions set up, so the two must be changed together.
 */
#include "dictionary/forms/Punctuator.h"
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Мне кофе, пожалуйста»: give me one.
static void describeOrders(CLanguage& russian)
{
	using CItem = CEllipsisItemDescription;
	// In «Мне кофе, пожалуйста» the speaker must stand on the left and the object on the right.
	// Comment is listed twice, once for each side, and is optional on both.
	const std::vector<CItem> members = {
		{.Classes = {&russian.Meaning(u"Speaker")}, .SurfaceSlots = {u"IndirectObject"}, .CanBeRight = false},
		{.SurfaceSlots = {u"Comment"}, .CanBeRight = false, .IsObligatory = false},
		{.SurfaceSlots = {u"Object"}, .CanBeLeft = false},
		{.SurfaceSlots = {u"Comment"}, .CanBeLeft = false, .IsObligatory = false}};
	// Centre counts from zero: 2 is the object. In each template here it is the index of the first
	// member that cannot stand on the left, so a member inserted before that one shifts the
	// number.
	russian.EllipsisTemplates.Add(
		{.Name = u"What somebody orders",
	     .Items = {{.Lexeme = &russian.Word(u"дать"),
	                .Condition = u"Verb, Imperative, Plural, Command, NoAuxiliary, Transitive",
	                .Members = members,
	                .Centre = 2,
	                .Punctuators = GetPunctuatorSet(russian.Punctuator(u"Space"))}},
	     .ShouldUseInSynthesis = false});
}

// «Мне надо домой», «собака хочет на улицу», «можно счёт?»: who wants to be somewhere goes there, and who wants
// something will have it.
void Russian::DescribeUnsaidDeeds(CLanguage& russian)
{
	// Makes one filling for each name, so that the classes are alternatives. The fillings hold
	// addresses of the meanings, which must therefore outlive them.
	const auto classesOf = [&](std::initializer_list<std::u16string_view> names) {
		std::vector<CFillingDescription> fillings;
		for (const std::u16string_view name : names)
			fillings.push_back({.Classes = {&russian.Meaning(name)}});
		return fillings;
	};
	// These four classes are the ones that the wish rules below test for. A class added only here
	// would get an Aim, but none of those rules would make a deed of it.
	for (const std::u16string_view wish : {u"Wanting", u"Needing", u"Ability", u"HighTime"})
		russian.ClassSlots.Add(russian.Meaning(wish),
		                       {.Slot = u"Aim", .Fillings = classesOf({u"Place", u"Whither", u"Human", u"Event"})});
	// Lets «можно счёт?» take a thing directly; the rule about having it relies on this Object.
	russian.ClassSlots.Add(russian.Meaning(u"Ability"), {.Slot = u"Object", .Fillings = classesOf({u"Entity"})});

	describeOrders(russian);
	using CItem = CEllipsisItemDescription;
	// One member accepts either food or drink, and the other must be the listener, so «мне чай»
	// does not fit here.
	russian.EllipsisTemplates.Add(
		{.Name = u"What somebody would like", // «тебе чай или кофе?»
	     .Items = {{.Lexeme = &russian.Word(u"нужен"),
	                .Condition = u"Verb, Predicate, NoAuxiliary, Pleasing",
	                .Members = {{.Classes = {&russian.Meaning(u"Listener")},
	                             .SurfaceSlots = {u"Experiencer"},
	                             .CanBeRight = false},
	                            {.Classes = {&russian.Meaning(u"Food"), &russian.Meaning(u"Drink")},
	                             .SurfaceSlots = {u"Subject"},
	                             .CanBeLeft = false}},
	                .Centre = 1,
	                .Punctuators = GetPunctuatorSet(russian.Punctuator(u"Space"))}},
	     .ShouldUseInSynthesis = false});
	// «Зачем тебе машина?»: what he needs it for.
	const std::vector<CItem> members = {
		{.SurfaceSlots = {u"Conjunction"}, .CanBeRight = false, .IsObligatory = false},
		{.Classes = {&russian.Meaning(u"Why")}, .SurfaceSlots = {u"Fronted"}, .CanBeRight = false},
		{.SurfaceSlots = {u"Experiencer"}, .CanBeRight = false},
		{.SurfaceSlots = {u"Subject"}, .CanBeLeft = false}};
	// The question word is obligatory: without it, a person and a thing alone do not match this
	// template.
	russian.EllipsisTemplates.Add({.Name = u"What somebody needs it for",
	                               .Items = {{.Lexeme = &russian.Word(u"нужен"),
	                                          .Condition = u"Verb, Predicate, NoAuxiliary, Pleasing",
	                                          .Members = members,
	                                          .Centre = 3,
	                                          .Punctuators = GetPunctuatorSet(russian.Punctuator(u"Space"))}},
	                               .ShouldUseInSynthesis = false});
	// «Как тебе фильм?»: how he likes it.
	std::vector<CItem> likers = members;
	// Only the question word differs from the members above. Index 1 must stay the Fronted member;
	// if the list is reordered, this line and Centre have to follow.
	likers[1].Classes = {&russian.Meaning(u"How")};
	russian.EllipsisTemplates.Add({.Name = u"How somebody likes it",
	                               .Items = {{.Lexeme = &russian.Word(u"нравиться"),
	                                          .Condition = u"Verb, Predicate, Present, NoAuxiliary, Pleasing",
	                                          .Members = likers,
	                                          .Centre = 3,
	                                          .Punctuators = GetPunctuatorSet(russian.Punctuator(u"Space"))}},
	                               .ShouldUseInSynthesis = false});
}

// «Мама где?», «вы кто?», «ты куда?»: two words that no verb joins.
static void addQuestionsBehindThings(CLanguage& russian)
{
	const CCondition isPiece = {CheckSlot(u"Content"), CheckSurfaceSlot(u"Fragment")};
	// Limits what may be asked about to nouns, personal pronouns and things pointed at, so that
	// two arbitrary fragments are not joined.
	const CCondition isKnown =
		CheckOr({CheckGrammeme(u"Noun"), CheckGrammeme(u"Personal"), CheckSemanticClass(u"Shown")});
	struct CQuestion {
		std::u16string_view Asked;
		std::u16string_view Part;
		std::u16string_view Deed = u"быть/Existence";
	};
	// «Мама где?» takes the default deed: быть/Existence, with «мама» as Agent and «где» as
	// Inside. «Ты куда?» names its own: идти/Going, with «куда» as Aim.
	for (const auto& [asked, part, deed] :
	     {CQuestion{u"Where", u"Inside"}, CQuestion{u"Whither", u"Aim", u"идти/Going"}}) {
		const auto takePart = [](std::u16string_view role) {
			return CAction{SetSlot(role), Default({u"Completeness"})};
		};
		// A question whose Content is already a verb is left alone. The thing must not be of the
		// asked class, or the question word could be taken for both children. Ongoing is set for
		// going only; the other deed gets an empty action.
		AddAnalysisRule(
			russian, std::u16string(asked) + u" behind a thing",
			Production({CheckSemanticClass(u"Question"), CheckNot(HasRole(u"Content", CheckGrammeme(u"Verb"))),
		                CheckChild("thing", {isPiece, isKnown, CheckNot(CheckSemanticClass(asked))}),
		                CheckChild("question", {isPiece, CheckSemanticClass(asked)})},
		               NewChild(SetSemanticClass(deed),
		                        {SetSlot(u"Content"), SetSemanteme(u"Present"), SetSemanteme(u"Question"),
		                         deed == u"идти/Going" ? SetSemanteme(u"Ongoing") : CAction(),
		                         AttachChild("thing", takePart(u"Agent")), AttachChild("question", takePart(part))})));
	}
	// Relating is accepted beside Who, and the rule that uses this turns either into кто/Who.
	const CCondition isWho = {CheckSlot(u"Identity"), CheckGrammeme(u"Animate"), IsAny({u"Who", u"Relating"})};
	AddAnalysisRule(russian, u"What is wrong with somebody", // «что с тобой?»
	                Production({CheckSemanticClass(u"Existence"), HasRole(u"Agent", CheckSemanticClass(u"What")),
	                            CheckChild("who", {CheckSlot(u"Company"), CheckOr({CheckSemanticClass(u"Entity"),
	                                                                               CheckGrammeme(u"Personal")})})},
	                           {SetSemanticClass(u"HappeningTo"), Default({u"Tense"}), SetSemanteme(u"Past"),
	                            ModifyVariable("who", SetSlot(u"Object"))}));
	// Swaps the two roles: in «вы кто?» «вы» moves from Agent to Identity, and «кто» from Identity
	// to Agent.
	AddAnalysisRule(russian, u"Who somebody is",
	                Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Question"),
	                            CheckChild("thing", CheckSlot(u"Agent")), CheckChild("who", isWho)},
	                           {ModifyVariable("thing", SetSlot(u"Identity")),
	                            ModifyVariable("who", {SetSemanticClass(u"кто/Who"), SetSlot(u"Agent")})}));
	AddAnalysisRule(russian, u"What time it is", // «сколько времени?»
	                Production({CheckSemanticClass(u"сколько времени/HowLongAsked"), CheckSlot(u"Content")},
	                           SetSemanticClass(u"WhatTimeIsIt")));
	// «Который» stops being the Agent and becomes the time asked for, while «час» gives way to a
	// neuter оно/Mentioned as Agent.
	AddAnalysisRule(russian, u"What time somebody says it is", // «вы знаете, который час?»
	                Production({CheckSemanticClass(u"Existence"),
	                            CheckChild("which", {CheckSlot(u"Agent"), CheckSemanticClass(u"Relating")}),
	                            CheckChild("hour", {CheckSlot(u"Identity"), CheckSemanticClass(u"Hour")})},
	                           {SetSemanteme(u"Question"),
	                            ModifyVariable("which", {SetSemanticClass(u"AtWhatTime"), SetSlot(u"Time")}),
	                            ModifyVariable("hour", {SetSemanticClass(u"оно/Mentioned"), SetSlot(u"Agent"),
	                                                    SetSemanteme(u"Neither")})}));
	// Here a node for being already exists, so it is changed in place, whereas the rule for two
	// fragments has to create one.
	AddAnalysisRule(russian, u"Where somebody goes", // «куда ты?»
	                Production({CheckSemanticClass(u"Existence"), CheckChild("where", CheckSemanticClass(u"Whither"))},
	                           {SetSemanticClass(u"идти/Going"), SetSemanteme(u"Ongoing"),
	                            ModifyVariable("where", SetSlot(u"Aim"))}));
}

void Russian::AddMeaningOfUnsaidDeeds(CLanguage& russian)
{
	const CCondition wishes = IsAny({u"Wanting", u"Needing", u"Ability", u"HighTime"});
	// A wish that already has a Content is complete. The deeds built below go into that slot, so a
	// wish given one no longer matches.
	const CCondition isWish = {wishes, CheckNot(HasRole(u"Content"))};
	// Both productions that use this bind a child called "who" first.
	const CAction nameAgain = NameAgain();
	// Builds a rule that moves the wish's part, with its slot unchanged, beneath a new deed in
	// Content. «Мне надо домой» becomes a need whose Content is Going, with «домой» as its Aim.
	const auto meansTo = [&](std::u16string name, std::u16string_view deed, std::u16string_view part,
	                         const CCondition& wish) {
		const CCondition does = {isWish, wish, CheckChild("part", CheckSlot(part))};
		const auto act = [&](const CAction& again) {
			return NewChild(SetSemanticClass(deed), {SetSlot(u"Content"), AttachChild("part", SetSlot(part)), again});
		};
		// The production with an Agent must come first, since the second matches those wishes too
		// and would leave out who acts. «Можно счёт?» names nobody and falls to the second.
		AddAnalysisRule(russian, std::move(name),
		                FirstOf({Production({does, CheckChild("who", CheckSlot(u"Agent"))}, act(nameAgain)),
		                         Production(does, act({}))}));
	};
	// Covers a wish without an Aim, which the rule for going somewhere cannot match because it
	// needs that child.
	AddAnalysisRule(russian, u"Time to go", // «мне пора»
	                Production({isWish, CheckSemanticClass(u"HighTime"), CheckNot(HasRole(u"Aim")),
	                            CheckChild("who", CheckSlot(u"Agent"))},
	                           NewChild(SetSemanticClass(u"Going"), {SetSlot(u"Content"), nameAgain})));
	// «Будешь кофе?» is future in form but asks about a present wish, so the tense changes along
	// with the class, and the food moves from Identity to Object.
	AddAnalysisRule(russian, u"Offering food", // «будешь кофе?»
	                Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Question"),
	                            CheckSemanteme(u"Future"), HasRole(u"Agent", CheckSemanticClass(u"Listener")),
	                            CheckChild("food", {CheckSlot(u"Identity"), IsAny({u"Food", u"Drink"})})},
	                           {SetSemanticClass(u"Wanting"), Default({u"Tense"}), SetSemanteme(u"Present"),
	                            SetSemanteme(u"Supposed"), ModifyVariable("food", SetSlot(u"Object"))}));
	// Agent and Object already stand in the right slots, so only the class changes and Supposed is
	// added. A verb that was really said keeps its meaning of need.
	AddAnalysisRule(russian, u"Offering food without a verb", // «тебе чай или кофе?»
	                Production({CheckSemanticClass(u"Needing"), CheckNot(CheckGrammeme(u"#NotElliptic")),
	                            CheckSemanteme(u"Question"), HasRole(u"Agent", CheckSemanticClass(u"Listener")),
	                            HasRole(u"Object", IsAny({u"Food", u"Drink"}))},
	                           {SetSemanticClass(u"Wanting"), SetSemanteme(u"Supposed")}));
	// The empty condition leaves this open to all four wishes, while having something is limited
	// to Ability.
	meansTo(u"Wanting to go there", u"Going", u"Aim", {});
	meansTo(u"Whether one may have it", u"Having", u"Object", CheckSemanticClass(u"Ability"));
	addQuestionsBehindThings(russian);
}
