/*
 * Reads Russian phrases of time into roles such as Time, Until and NotLater, and chooses the
 * prepositions and words with which those roles are written in Russian again. Both functions only
 * add named rules to the language that they are given. The analysis rules build on each other: one
 * makes an Until out of Earlier, and a later one may make a NotLater out of that. So a rule that
 * is moved up may find nothing to work on.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

// «В шесть часов», «сейчас шесть часов»: so late it is.
void Russian::AddMeaningOfTimes(CLanguage& russian)
{
	const CCondition isHour = CheckOr({CheckGrammeme(u"Numeral"), {CheckSemanticClass(u"Hour"), HasRole(u"Quantity")}});
	// «Около» was read as standing beside something. The hour moves from Beside to Time, and a
	// RoughlySoMuch below it keeps the "about". «Около семи» has no noun, so a bare numeral will
	// do for isHour as well.
	AddAnalysisRule(russian, u"Near some hour", // «приду около семи»
	                Production({CheckSlot(u"Beside"), CheckGrammeme(u"Near"), isHour},
	                           {SetSlot(u"Time"), NewChild(SetSemanticClass(u"RoughlySoMuch"), SetSlot(u"Focus"))}));
	const CCondition tellsHour =
		CheckOr({CheckSlot(u"Time"), {CheckSlot(u"Agent"), IsBelow(CheckSemanticClass(u"Existence"))}});
	// Comes after the rule for «около», which has put «около семи часов» into Time by now, so that
	// this becomes a ClockHour, too. In «спал шесть часов» the slot is another one, and Hour
	// remains a length of time.
	AddAnalysisRule(
		russian, u"By the clock",
		Production({CheckSemanticClass(u"Hour"), HasRole(u"Quantity"), tellsHour}, SetSemanticClass(u"ClockHour")));
	// «В январе 2005 года», «в мае 2010 г.»: in which year, not for how many.
	const auto inYear = [](const CCondition& year, const CCondition& number) {
		return Production({year, CheckChild("number", {CheckSlot(u"Quantity"), number})},
		                  ReplaceCurrentConstituent("number", {SetSemanticClass(u"Year"), SetSlot(u"Time")}));
	};
	// The number takes the place of the noun, so «2005 года» becomes one Year in the slot Time. A
	// number that is no Year yet needs digits and a noun of the form AfterNumber. Something in
	// Time, such as the month, has to stand beside it.
	AddAnalysisRule(russian, u"The year of a month",
	                Provided({CheckSemanticClass(u"CalendarYear"), CheckSlot(u"Throughout"),
	                          IsBelow(CheckChild(NoVariable, CheckSlot(u"Time")))},
	                         FirstOf({inYear({}, CheckSemanticClass(u"Year")),
	                                  inYear(CheckGrammeme(u"AfterNumber"), CheckGrammeme(u"InDigits"))})));
	AddAnalysisRule(russian, u"Around some hour", // «приду часов в семь»
	                Production({CheckSlot(u"Time"), ShowsOnly(u"AroundHour")},
	                           NewChild(SetSemanticClass(u"RoughlySoMuch"), SetSlot(u"Focus"))));
	// Only what is Temporal leaves Earlier here. «До Москвы» stays there for the rule about places
	// among the roles by preposition.
	AddAnalysisRule(
		russian, u"Until some time", // «в отпуске до понедельника»
		Production({CheckSlot(u"Earlier"), CheckGrammeme(u"Before"), CheckGrammeme(u"Temporal")}, SetSlot(u"Until")));
	AddAnalysisRule(russian, u"Not before some time", // «приедем не раньше субботы»
	                Production(CheckChild(NoVariable, {CheckSlot(u"Earlier"), CheckGrammeme(u"NoEarlierThan")}),
	                           SetSemanteme(u"Negative")));
	// Without a verb «скоро лето» was taken for the present, so the old tense is cleared before
	// Future is set.
	AddAnalysisRule(russian, u"What will soon be", // «скоро лето»
	                Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Present"),
	                            CheckChild(NoVariable, CheckSemanticClass(u"Soon"))},
	                           {Default({u"Tense"}), SetSemanteme(u"Future")}));
	// «Закончит отчёт до пятницы», but «подождёт до пятницы».
	const CCondition lasts = // as does «магазин открыт до десяти»
		CheckOr({IsAny({u"State", u"Staying", u"Delaying", u"Disconnecting", u"SwitchingOff", u"Closing", u"Lending",
	                    u"Borrowing", u"BorrowingMoney", u"LeavingBehind"}),
	             CheckGrammeme(u"Passive")});
	// Needs the Until that was set above: «до пятницы» goes from Earlier to Until, and only then
	// to NotLater. With a Since beside it, as in «с понедельника до пятницы», it remains the end
	// of a span.
	AddAnalysisRule(russian, u"What is done before some time",
	                Production({CheckSlot(u"Until"), CheckGrammeme(u"Before"),
	                            IsBelow({CheckGrammeme(u"Perfective"), CheckNot(CheckSemanteme(u"Negative")),
	                                     CheckNot(HasRole(u"Since")), CheckNot(lasts)})},
	                           SetSlot(u"NotLater")));
}

// «Спал час», «пришёл час назад», «придёт через час», «с понедельника до пятницы».
void Russian::AddWordingOfTimes(CLanguage& russian)
{
	// «Приехал на неделю», «комната на две ночи»: so long it shall last.
	std::vector<CCondition> passing = {CheckSemanticClass(u"Entity")};
	for (const std::u16string_view verb :
	     {u"Coming", u"Leaving", u"Borrowing", u"Lending", u"Staying", u"StayingSomewhere", u"LeavingBehind",
	      u"GoingOut", u"Needing", u"Wanting", u"Going", u"Flying"})
		passing.push_back(CheckSemanticClass(verb));
	passing.push_back({CheckSemanticClass(u"DrivingThere"), HasRole(u"Aim")}); // but «ехал три часа»
	// The second branch takes all that the first leaves: «спал час» and «каждое лето» get no
	// preposition, «приехал на неделю» gets Onto.
	AddWordingRule(
		russian, u"How long it shall last",
		Provided(CheckSlot(u"Throughout"),
	             FirstOf({Production({CheckNot(HasRole(u"Reference", CheckSemanticClass(u"Every"))), // «каждое лето»
	                                  IsBelow(CheckOr(passing))},
	                                 SetGrammeme(u"Onto")),
	                      Production({}, SetGrammeme(u"NoPreposition"))})));
	const CCondition isHers = {CheckSlot(u"Possessor"), CheckController("she")};
	AddWordingRule(russian, u"For her birthday", // «подарил ей книгу на день рождения»
	               Production({CheckChild("she", CheckOr({CheckSlot(u"Addressee"), CheckSlot(u"Object")})),
	                           CheckChild(NoVariable, {CheckSemanticClass(u"Birthday"), CheckChild("her", isHers)})},
	                          DeleteVariable("her")));
	for (const auto& [partOfDay, word] :
	     {std::pair(u"In the morning", u"утра/In the morning"), std::pair(u"In the evening", u"вечера/In the evening"),
	      std::pair(u"In the afternoon", u"дня/In the afternoon"), std::pair(u"At night", u"ночи/At night")})
		AddWordingRule(russian, u"By the clock " + std::u16string(partOfDay), // «в семь утра»
		               Production({HasRole(u"Time", IsAny({u"ClockHour", u"Quantity"})),
		                           CheckChild("part", CheckSemanticClass(partOfDay))},
		                          ModifyVariable("part", SetSemanticClass(word))));
	// Reverses what DefineRelations reads: ForTime is written with Onto and read from it,
	// WithinTime with Beyond, and so on. Only Ago has no counterpart there. Whoever changes one
	// table should look at the other.
	AddTimeWording(russian, {{u"ForTime", SetGrammeme(u"Onto")},
	                         {u"WithinTime", SetGrammeme(u"Beyond")},
	                         {u"Ago", SetGrammeme(u"Ago")},
	                         {u"FromNow", SetGrammeme(u"Through")},
	                         {u"NotLater", SetGrammeme(u"To")},
	                         {u"Since", SetGrammeme(u"Off")},
	                         {u"Until", SetGrammeme(u"Before")}});
}
