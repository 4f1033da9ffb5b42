/*
 * Chooses Russian words and forms for numbers, for indefinite and negative words and for parts of
 * a group. Nearly everything is a wording rule that tests a constituent and its neighbours in the
 * tree and then swaps its class or sets its grammemes; two analysis rules near the end go from
 * text to meaning instead. AddWordingOfQuantifiers registers all of it and calls the two static
 * helpers on the way. Names given in a condition, such as "any" or "group", are how the action
 * finds the constituent that was matched.
 */
#include "languages/Groups.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

// «Пять тысяч», «две тысячи», «21 миллион».
static void addThousands(CLanguage& russian)
{
	// LikeOne and LikeTwo cover compound numbers that inflect by their last word: 21 goes with
	// «миллион» as one does, 22 with «миллиона» as two does.
	const CCondition isOne = CheckOr({CheckSemanticClass(u"One"), CheckGrammeme(u"LikeOne")});
	const CCondition areFew = CheckOr({CheckSemanticClass(u"Two"), CheckSemanticClass(u"Three"),
	                                   CheckSemanticClass(u"Four"), CheckGrammeme(u"LikeTwo")});
	// The last production has no condition and must stay last, or it would hide the other two. For
	// Thousands, a multiplier of one gives «тысяча», two gives «тысячи», and five matches neither
	// test and ends up with «тысяч».
	for (const auto& [meaning, one, few, many] : std::initializer_list<std::array<std::u16string_view, 4>>{
			 {u"Thousands", u"тысяча/Thousands", u"тысячи/Thousands", u"тысяч/Thousands"},
			 {u"Millions", u"миллион/Millions", u"миллиона/Millions", u"миллионов/Millions"},
			 {u"Billions", u"миллиард/Billions", u"миллиарда/Billions", u"миллиардов/Billions"},
			 {u"Trillions", u"триллион/Trillions", u"триллиона/Trillions", u"триллионов/Trillions"}})
		AddWordingRule(russian, u"Form of " + std::u16string(meaning),
		               Provided(CheckSemanticClass(meaning),
		                        FirstOf({Production(HasRole(u"Multiplier", isOne), SetSemanticClass(one)),
		                                 Production(HasRole(u"Multiplier", areFew), SetSemanticClass(few)),
		                                 Production({}, SetSemanticClass(many))})));
}

// «Хочу кое-что тебе сказать»: who wants to tell it knows it.
static void addWhatIsToBeTold(CLanguage& russian)
{
	// This property is the only tie between the two rules: the first marks the infinitive, the
	// second looks for the mark above Something. The second can therefore match only where the
	// first has already been at work.
	const std::u16string_view tellsIt = u"TellsWhatIsKnown";
	AddWordingRule(russian, u"Who wants to tell something",
	               Production({IsAny({u"Saying", u"Showing", u"Inquiring"}), IsInfinitive()}, AddProperty(tellsIt)));
	AddWordingRule(russian, u"What is to be told",
	               Production({CheckSemanticClass(u"Something"), IsBelow(CheckProperty(tellsIt))},
	                          SetSemanticClass(u"кое-что/Something")));
}

// «Один из мальчиков», «одна из девочек», «многие из нас».
void Russian::AddWordingOfQuantifiers(CLanguage& russian)
{
	AddWordingRule(russian, u"Both like it", // «Тому и Анне нравится чай»: «оба» has no dative here
	               Production({IsAny({u"Liking", u"Needing"}), CheckChild("both", CheckSemanticClass(u"BothAlike"))},
	                          DeleteVariable("both")));
	AddWordingOfGroups(russian);
	addThousands(russian);
	addWhatIsToBeTold(russian);
	// «Большинство моих друзей», but «большинство из нас» and «один из моих друзей».
	AddWordingRule(
		russian, u"Group that a word stands for",
		Provided({CheckSlot(u"Group"), CheckGrammeme(u"From")},
	             FirstOf({Production(CheckOr({CheckSemanticClass(u"Month"), // «пятое марта»
	                                          {CheckGrammeme(u"Noun"), IsBelow(CheckSemanticClass(u"MostOfGroup"))}}),
	                                 SetGrammeme(u"NoPreposition")),
	                      Production({}, SetGrammeme(u"From"))})));
	// «Кто-нибудь звонил?», «купи что-нибудь», «хочу что-нибудь съесть», but «кто-то звонил».
	const CCondition isOpen = CheckOr(
		{{CheckSemanteme(u"Question"),
	      IsBelow(CheckNot(CheckSemanticClass(u"Perception")))}, // but «слышал, как кто-то вошёл»
	     CheckSemanteme(u"Command"),
	     CheckSemanteme(u"Future"),
	     CheckSemanteme(u"Supposed"),
	     {IsInfinitive(), CheckNot(CheckSemanticClass(u"Communication")), IsBelow(CheckNot(CheckSemanteme(u"Past")))}});
	// The test isOpen is made on the parent and the change on its child. In «купи что-нибудь» the
	// verb is a command, so its Something is replaced. In «кто-то звонил» the verb is past and
	// neither asked nor supposed, so nothing happens. A child with a Group, as in «кто-то из нас»,
	// keeps its word.
	for (const auto& [meaning, word] : std::initializer_list<std::pair<std::u16string_view, std::u16string_view>>{
			 {u"Someone", u"кто-нибудь/Someone"}, {u"Something", u"что-нибудь/Something"}})
		AddWordingRule(
			russian, u"Whoever it may be, " + std::u16string(meaning),
			Production({isOpen, CheckChild("any", {CheckSemanticClass(meaning), CheckNot(HasRole(u"Group"))})},
		               ModifyVariable("any", SetSemanticClass(word))));
	// The test looks two levels down, from the verb to its agent and on to the agent's quantity,
	// but only the verb is changed.
	AddWordingRule(russian, u"What most people like", // «большинство людей любит музыку»
	               Production({CheckSemanticClass(u"Liking"),
	                           HasRole(u"Agent", HasRole(u"Quantity", CheckSemanticClass(u"MostOfThem")))},
	                          SetSemanticClass(u"Loving")));
	// As an agent the word changes below anything but Existence, as an object only below Needing.
	AddWordingRule(
		russian, u"Nothing happened", // «ничего не случилось», «мне ничего не нужно»
		Production({CheckSemanticClass(u"Nothing"), CheckNot(HasRole(u"Quality")),
	                IsBelow(CheckNot(CheckSemanticClass(u"Existence"))),
	                CheckOr({CheckSlot(u"Agent"), {CheckSlot(u"Object"), IsBelow(CheckSemanticClass(u"Needing"))}})},
	               SetSemanticClass(u"ничего/Nothing")));
	// The rule works on the parent of «ничего», not on the word itself. So «больше» becomes a
	// sibling of «ничего» in the Manner slot, while the old word for "else" is deleted from below
	// it.
	AddWordingRule(
		russian, u"Nothing else", // «мне больше ничего не нужно»
		Production({CheckChild("nothing", {CheckSemanticClass(u"Nothing"),
	                                       CheckChild("else", IsAny({u"OtherThanThat", u"SomebodyElse"}))})},
	               {DeleteVariable("else"), NewChild(SetSemanticClass(u"больше/MoreSo"), SetSlot(u"Manner"))}));
	// The name "more" is bound in here and used by the action of the next rule, so the two have to
	// be changed together.
	const CCondition isOffered = {IsAny({u"Food", u"Drink"}), CheckChild("more", CheckSemanticClass(u"MoreOfIt"))};
	AddWordingRule(russian, u"Some more tea", // «хотите ещё чая?», but «пей больше воды»
	               Production({IsAny({u"Wanting", u"Having", u"Transfer"}), CheckChild(NoVariable, isOffered)},
	                          ModifyVariable("more", SetSemanticClass(u"ещё/MoreOfIt"))));
	// The category is set to the values that remain allowed, and AfterBoth is not among them. Thus
	// a later conjunct below a negative word can no longer be joined as after "both".
	AddWordingRule(
		russian, u"Neither of them", // «ни он, ни она не спит»
		Production({CheckConjunct(NoVariable), CheckGrammeme(u"AfterBoth"), CheckGrammeme(u"AfterNeither"),
	                CheckOr({CheckGrammeme(u"Noun"), CheckGrammeme(u"Pronoun")}), IsBelow(CheckSemanteme(u"Negative"))},
	               SetGrammarCategory({u"NoConjunction", u"AfterEither", u"AfterNeither", u"AfterNotOnly"})));
	AddWordingRule(russian, u"Anywhere in a question", // «где-нибудь»
	               Production({CheckSemanticClass(u"Anywhere"), IsBelow(CheckSemanteme(u"Question"))},
	                          SetSemanticClass(u"где-нибудь/Anywhere")));
	// «Двое часов»: what has no singular.
	const CCondition isPair = IsBelow(IsAny({u"часы/Watch", u"часы/Clock", u"ножницы/Scissors", u"очки/Glasses",
	                                         u"брюки/Pants", u"джинсы/Jeans", u"шорты/Shorts", u"ворота/Gate"}));
	// std::pair turns the literals into pointers, so the three pairs have one type though their
	// words differ in length; the braced list needs that. Five is not listed and keeps its usual
	// word: «пять часов».
	for (const auto& [number, word] :
	     {std::pair(u"Two", u"двое/Two"), std::pair(u"Three", u"трое/Three"), std::pair(u"Four", u"четверо/Four")})
		AddWordingRule(russian, std::u16string(number) + u" of what has no singular",
		               Production({CheckSemanticClass(number), isPair}, SetSemanticClass(word)));
	AddWordingRule(russian, u"Nobody else", // «никто другой»
	               Production({CheckSemanticClass(u"OtherThanThat"), IsBelow(IsAny({u"Nobody", u"Nothing"}))},
	                          SetSemanticClass(u"Other")));
	// The search starts at the negated word and goes through a singular child to the NotAny below
	// it, so with a plural child the word stays as it is.
	AddWordingRule(russian, u"Not one", // «ни один врач не спит», but «молоко и никакой хлеб»
	               Production({CheckSemanteme(u"Negative"),
	                           CheckChild(NoVariable, {CheckSemanteme(u"Singular"),
	                                                   CheckChild("any", CheckSemanticClass(u"NotAny"))})},
	                          ModifyVariable("any", SetSemanticClass(u"ни один/NotAny"))));
	// The same class OtherThanThat becomes Other below Nobody or Nothing, and OfTheRest here; the
	// word above decides.
	AddWordingRule(russian, u"Everybody else", // «все остальные»
	               Production({CheckSemanticClass(u"OtherThanThat"), IsBelow(IsAny({u"Everyone", u"Everything"}))},
	                          SetSemanticClass(u"OfTheRest")));
	// With these quantities Somebody keeps its class in the rule for counted people. Five is not
	// among them, which gives «пять человек».
	const CCondition unnumbered =
		IsAny({u"One", u"Two", u"Three", u"Four", u"Both", u"AnyNumber", u"Many", u"NotMany", u"HowMany", u"SoMany",
	           u"TooMany", u"TooFew", u"VeryMany", u"MoreOfIt", u"FewerOfThem", u"MostOfThem", u"EnoughOfIt"});
	// Objects pass as well as agents. Liking and Needing are shut out because the one who likes or
	// needs stands in the dative: «Анне нравится».
	const CCondition isInNominative = {CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Object")}),
	                                   IsBelow(CheckNot(IsAny({u"Liking", u"Needing"})))};
	AddWordingRule(
		russian, u"Counted people",
		Production({CheckSemanticClass(u"Somebody"), isInNominative, HasRole(u"Quantity", CheckNot(unnumbered))},
	               SetSemanticClass(u"человек/CountedPerson")));
	// Holds for the word that has a group below it, such as «один» in «один из мальчиков». The
	// rules for number, gender and animacy below share it.
	const CCondition isOfGroup = HasRole(u"Group");
	// «Он сделал это»: what was not named before.
	AddWordingRule(
		russian, u"It",
		Production({CheckSemanticClass(u"Mentioned"), CheckSemanteme(u"Neither"), CheckNot(CheckController(NoVariable)),
	                CheckOr({CheckSlot(u"Object"), CheckSlot(u"Agent"), CheckSlot(u"Bearer"), CheckSlot(u"Topic")}),
	                IsBelow(CheckNot(CheckSemanteme(u"Undergone")))},
	               {SetSemanticClass(u"этот/Shown"), Default({u"Sex"})}));
	// Where AreSeveralOfGroup holds the word becomes plural, otherwise it is fixed in the
	// singular. A word that does not pass as singular to begin with is not touched.
	AddWordingRule(russian, u"Number of some of them",
	               Provided({isOfGroup, CheckGrammeme(u"Singular")},
	                        FirstOf({Production(AreSeveralOfGroup(), SetGrammeme(u"Plural")),
	                                 Production({}, SetGrammeme(u"Singular"))})));
	// The gender comes from the noun of the group: «одна из девочек» is feminine after «девочек».
	// A pronoun such as «нас» has no noun to copy from, so the second production settles on the
	// masculine.
	AddLateWordingRule(russian, u"Gender of one of them",
	                   Provided({isOfGroup, CheckGrammeme(u"Singular")},
	                            FirstOf({Production(CheckChild("group", {CheckSlot(u"Group"), CheckGrammeme(u"Noun")}),
	                                                CopyGrammarCategory("group", u"Gender")),
	                                     Production({}, SetGrammeme(u"Masculine"))})));
	AddLateWordingRule(
		russian, u"Gender of both of them",
		Production({CheckSlot(u"Totality"), IsBelow(CheckGrammeme(u"Personal")), CheckGrammeme(u"Masculine")},
	               SetGrammeme(u"Masculine")));
	// Moving the word into the Quantity slot gives «многие люди» the same shape as a counted noun.
	AddAnalysisRule(russian, u"Many people", // «многие люди»
	                Production(CheckSemanticClass(u"ManyOfThem"), {SetSemanticClass(u"Many"), SetSlot(u"Quantity")}));
	// «Всего» is also the genitive of «весь», which is how it gets into the Totality slot. A
	// quantity on the word above shows that "only" is meant.
	AddAnalysisRule(russian, u"Only three years", // «всего три года»: the word agrees by accident
	                Production({CheckSlot(u"Totality"), CheckSemanticClass(u"All"), CheckGrammeme(u"Singular"),
	                            IsBelow(HasRole(u"Quantity"))},
	                           SetSemanticClass(u"NoOther")));
	// «Видел одного из мальчиков», «видел их всех».
	const CCondition isAlive =
		CheckNot(CheckChild(NoVariable, {CheckSlot(u"Group"), CheckGrammeme(u"Noun"), CheckGrammeme(u"Inanimate")}));
	// Needed beside isAlive because in «их всех» the word hangs below the pronoun and has no group
	// of its own.
	const CCondition isAllOfThem = {CheckSlot(u"Totality"), IsBelow(CheckGrammeme(u"Personal"))};
	// Animacy decides the accusative: «видел одного из мальчиков», but «видел один из домов». The
	// test in isAlive is negative, so a group named by a pronoun passes too, and only an inanimate
	// noun stops the rule.
	AddLateWordingRule(
		russian, u"Animacy of one of them",
		Production({CheckOr({{isOfGroup, isAlive}, isAllOfThem}), CheckGrammeme(u"Animate")}, SetGrammeme(u"Animate")));
}
