#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Как здесь красиво!», «какой он высокий!», «как я устал!»: so much is it so. The words are those of a question.

void Russian::AddWordsOfExclamations(CLanguage& russian)
{
	russian.Words({u"Adverb", u"Interrogative"}).Unusual().Mean(u"как", u"SoMuch");
	russian.Words({u"Pronoun", u"Interrogative"}).UsedAs(u"Attributive").Unusual().Mean(u"какой", u"SoMuch");
	for (const std::u16string_view word : {u"как/SoMuch", u"какой/SoMuch"})
		russian.IsRarer(russian.LexicalClass(word), 2);
}

void Russian::AddMeaningOfExclamations(CLanguage& russian)
{
	// A question has its own mark, whatever its words.
	const CCondition isExclaimed = {CheckSlot(u"Content"), CheckSemanteme(u"Question"),
	                                IsBelow({CheckSemanticClass(u"Phrase"), CheckNot(CheckSemanticClass(u"Question")),
	                                         CheckNot(CheckSemanticClass(u"QuotedQuestion"))})};
	const CCondition isHow = {CheckSemanticClass(u"How"), CheckGrammeme(u"Interrogative")};
	// «Как быстро летит время!», «как вкусно пахнет!»
	const CCondition isGraded = CheckOr({CheckSemanticClass(u"HowDone"), CheckSlot(u"Quality")});
	const CAction so = {SetSemanticClass(u"так/SoMuch"), SetSlot(u"Manner")},
				  soMuch = {SetSemanticClass(u"SoStrongly"), SetSlot(u"Manner")};
	AddAnalysisRule(
		russian, u"So much",
		Provided({isExclaimed, CheckChild("how", isHow)},
	             FirstOf({Production(CheckChild("manner", isGraded),
	                                 {Default({u"Intention"}), ModifyVariable("manner", AttachChild("how", so))}),
	                      Production(CheckSemanticClass(u"GettingTired"),
	                                 {Default({u"Intention"}), ModifyVariable("how", so)}),
	                      Production({}, {Default({u"Intention"}), DeleteVariable("how"), NewChild(soMuch)})})));
	// «Сколько здесь людей!»
	const CCondition isAmount = CheckChild("amount", {CheckSemanticClass(u"HowMany"), CheckSlot(u"Quantity")});
	AddAnalysisRule(russian, u"So many",
	                Production({isExclaimed, CheckChild("things", isAmount)},
	                           {Default({u"Intention"}), ModifyVariable("amount", SetSemanticClass(u"SoMany")),
	                            ModifyVariable("things", SetSemanteme(u"Indefinite"))}));
	// «Какая у тебя красивая квартира!», «какой сегодня прекрасный день!»
	const CAction suchOne = ModifyVariable(
		"thing", {SetSemanteme(u"Indefinite"), NewChild(SetSemanticClass(u"такой/Such"), SetSlot(u"Reference"))});
	const CCondition isSuch = {isExclaimed, CheckSemanticClass(u"Existence"),
	                           CheckChild("what", {CheckSlot(u"Agent"), CheckSemanticClass(u"What")}),
	                           CheckChild("thing", {CheckSlot(u"Identity"), HasRole(u"Quality")})};
	const CCondition isOwner = {CheckSlot(u"Nearness"), IsSomebody()};
	AddAnalysisRule(
		russian, u"Such a thing",
		FirstOf({Production({isSuch, CheckChild("owner", isOwner)},
	                        {SetSemanticClass(u"быть/Having"), Default({u"Intention"}), DeleteVariable("what"), suchOne,
	                         ModifyVariable("thing", SetSlot(u"Object")), ModifyVariable("owner", SetSlot(u"Agent"))}),
	             Production(isSuch, {Default({u"Intention"}), suchOne,
	                                 ModifyVariable(
										 "what", {SetSemanticClass(u"оно/Mentioned"), SetSemanteme(u"Neither")})})}));
}
