#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Пора спать».
void Russian::AddWordsOfJudgements(CLanguage& russian)
{
	const CWords uninflected = russian.Words({u"Adjective", u"Short", u"Singular", u"Neuter"});
	russian.CountedAs.emplace_back(&uninflected.Rigid(u"пора", {u"HighTime"}), u"Predicative");
}

// «Важно, чтобы ты читал»: the past tells of no time, but others say "that you read".
void Russian::AddMeaningOfJudgements(CLanguage& russian)
{
	AddAnalysisRule(russian, u"What is important",
	                Production({CheckGrammeme(u"AfterSoThat"), CheckNot(CheckGrammeme(u"Unsubordinated")),
	                            CheckSlot(u"Content"), IsBelow(CheckSemanticClass(u"Quality"))},
	                           SetSemanteme(u"Present")));
}

// «Важно читать», «здесь холодно», but «книга холодная».
void Russian::AddWordingOfJudgements(CLanguage& russian)
{
	AddWordingRule(russian, u"What is important",
	               Production({CheckSlot(u"Content"), IsBelow(CheckGrammeme(u"Demanding")), HasRole(u"Agent")},
	                          Default({u"Tense"})));
	const CCondition isSaidOfNothing = {CheckGrammeme(u"Adjective"), CheckNot(HasRole(u"Bearer")), HasTense()};
	AddWordingRule(
		russian, u"Form of judgements",
		Production(isSaidOfNothing, {SetGrammeme(u"Short"), SetGrammeme(u"Singular"), SetGrammeme(u"Neuter")}));
}
