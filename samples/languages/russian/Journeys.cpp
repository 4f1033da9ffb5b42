#include "languages/Wording.h"

#include "languages/russian/Syntax.h"

// «Идёт домой», «едет в Москву», «ходит в школу», «ездит на море»: Russian tells who walks from who doesn't, and a
// single way from one that is gone again and again.
namespace {

void avoid(CLanguage& russian, std::u16string name, const CCondition& use, double quality)
{
	AddWordingRule(russian, std::move(name), Production(use, SetQuality(CQuality::FromReal(quality))));
}

// «Дорога идёт к реке»
CCondition isNoTraveller()
{
	return HasRole(u"Agent", CheckOr({IsAny({u"Thing", u"Place"}), CheckSemanteme(u"Neither")}));
}

CCondition isHabit()
{
	return CheckOr({Russian::HappensAgainAndAgain(),
	                {CheckSemanteme(u"Present"), CheckNot(CheckSemanteme(u"Ongoing")),
	                 CheckNot(HasRole(u"Time", CheckSemanticClass(u"Now")))}});
}

// «Мы поехали в Москву», «каждое лето ездим на море», but «мы пошли в сад»: nobody walks to another town.
void addRides(CLanguage& russian)
{
	const CCondition isFar = IsAny({u"Territory", u"City", u"Continent", u"Village", u"Sea", u"Ocean", u"Mountain",
	                                u"Airport", u"ToAbroad", u"Journey"});
	const CCondition isRide = {CheckSlot(u"Manner"), IsAny({u"ByVehicle", u"ToVacation"})};
	const CCondition goesFar = CheckChild(NoVariable, CheckOr({isRide, {CheckSlot(u"Aim"), isFar}}));
	AddWordingRule(russian, u"Who goes by bus or far",
	               Provided({CheckSemanticClass(u"Going"), goesFar, CheckNot(isNoTraveller())},
	                        FirstOf({Production(isHabit(), SetSemanticClass(u"ездить/DrivingThere")),
	                                 Production({}, SetSemanticClass(u"DrivingThere"))})));
	AddWordingRule(
		russian, u"Who comes by bus or from far", // «приехал на поезде»
		Production({CheckSemanticClass(u"Coming"), goesFar, CheckNot(isNoTraveller())}, SetSemanticClass(u"Arriving")));
	avoid(russian, u"Nobody walks away to another town", {IsAny({u"уходить/Leaving", u"уйти/Leaving"}), goesFar}, -6);
}

// «Он ходит в школу», but «сейчас он идёт домой».
void addRepeatedJourneys(CLanguage& russian)
{
	const CCondition singleJourneys = IsAny(
		{u"идти/Going", u"ехать/Going", u"ехать/DrivingThere", u"ехать на чём/GoingBy", u"идти пешком/WalkingThere"});
	avoid(russian, u"Who goes there again and again",
	      {singleJourneys, CheckSemanteme(u"Present"), isHabit(), CheckNot(isNoTraveller())}, -10);
	const CCondition isOnWay =
		IsAny({u"идти/Going", u"пойти/Going", u"ехать/Going", u"поехать/Going", u"ехать/DrivingThere",
	           u"поехать/DrivingThere", u"бежать/Running", u"побежать/Running", u"лететь/Flying", u"полететь/Flying"});
	avoid(russian, u"Don't go there", // «не ходи туда»
	      {isOnWay, CheckSemanticClass(u"Going"), CheckSemanteme(u"Command"), CheckSemanteme(u"Negative")}, -12);
	avoid(russian, u"Whoever has ever flown", {isOnWay, Russian::HappensAgainAndAgain()}, -12); // «никогда не летал»
	const CCondition isPastime = IsAny({u"Loving", u"Liking", u"Hating", u"GettingUsed", u"Mastering"});
	avoid(russian, u"What somebody likes to do takes no single way", // «любит бегать», «боится летать»
	      {isOnWay, IsInfinitive(),
	       CheckOr({{CheckNot(HasRole(u"Aim")), IsBelow(CheckSemanticClass(u"Fearing"))}, IsBelow(isPastime)})},
	      -12);
	avoid(russian, u"Who runs every morning", // «он бегает быстро», «птицы летают»
	      {IsAny({u"бежать/Running", u"лететь/Flying"}), CheckSemanteme(u"Present"),
	       CheckNot(CheckSemanteme(u"Ongoing")),
	       CheckOr({HasRole(u"Manner", CheckSemanticClass(u"HowOften")), CheckNot(HasRole(u"Aim"))})},
	      -10);
}

} // namespace

void Russian::AddWordingOfJourneys(CLanguage& russian)
{
	addRides(russian);
	addRepeatedJourneys(russian);
}
