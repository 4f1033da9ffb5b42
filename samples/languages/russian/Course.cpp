#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// «Она идёт домой», «мы ждём автобус»: these verbs tell what goes on right now, as "is going" does. Who goes often
// «ходит».
void Russian::AddMeaningOfCourse(CLanguage& russian)
{
	std::vector<CCondition> verbs;
	for (const std::u16string_view verb :
	     {u"идти/Going", u"ехать/Going", u"бежать/Running", u"лететь/Flying", u"плыть/Swimming", u"ползти/Crawling",
	      u"нести/Carrying", u"вести/LeadingThere", u"везти/Transporting", u"Waiting", u"искать/Searching",
	      u"идти/Precipitating", u"Crying", u"Knocking"})
		verbs.push_back(CheckSemanticClass(verb));
	verbs.push_back({CheckSemanticClass(u"Playing"), CheckNot(HasRole(u"Object"))}); // but «играет в футбол»
	verbs.push_back({CheckOr({CheckSemanticClass(u"Action"), CheckSemanticClass(u"KeepingOn"),
	                          CheckSemanticClass(u"Communication"), CheckSemanticClass(u"Sleeping")}),
	                 CheckChild(NoVariable, CheckSemanticClass(u"Now"))});
	const CCondition isUsual =
		CheckChild(NoVariable, CheckOr({CheckSemanticClass(u"HowOften"), CheckSemanticClass(u"Never")}));
	const CCondition isOfBeings =
		CheckNot(HasRole(u"Agent", {CheckSemanticClass(u"Thing"),
	                                CheckNot(CheckSemanticClass(u"Precipitation"))})); // «автобус идёт в центр»
	AddAnalysisRule(russian, u"Course",
	                Production({CheckSemanteme(u"Present"), CheckOr(verbs), isOfBeings, CheckNot(isUsual)},
	                           SetSemanteme(u"Ongoing")));
}
