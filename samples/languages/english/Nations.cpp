#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "He is French" tells of a man what "the car is French" tells of a thing. Others call him by a noun: «он француз».
namespace {

constexpr std::u16string_view nations[] = {u"American", u"English",   u"French",  u"German",   u"Italian", u"Spanish",
                                           u"Polish",   u"Ukrainian", u"Chinese", u"Japanese", u"Canadian"};

std::u16string personOf(std::u16string_view nation) { return std::u16string(nation) + u"Person"; }

} // namespace

void English::AddMeaningOfNations(CLanguage& english)
{
	const CCondition isSomebody = CheckOr({CheckSemanticClass(u"Being"),
	                                       SpeaksOrListens(),
	                                       {CheckGrammeme(u"Personal"), CheckNot(ShowsOnly(u"Neuter"))}});
	const CCondition isBearer = {CheckSlot(u"Bearer"), isSomebody};
	const auto belong = [&](std::u16string_view nation, const CCondition& who, std::u16string_view number) {
		return Production({CheckSemanticClass(nation), CheckChild("who", {isBearer, who})},
		                  {SetSemanticClass(u"Existence"), ModifyVariable("who", SetSlot(u"Agent")),
		                   NewChild(SetSemanticClass(personOf(nation)), {SetSlot(u"Identity"), SetSemanteme(number)})});
	};
	std::vector<CRule> rules;
	for (const std::u16string_view nation : nations) {
		rules.push_back(belong(nation, CheckSemanteme(u"Plural"), u"Plural"));
		rules.push_back(belong(nation, {}, u"Singular"));
	}
	AddAnalysisRule(english, u"Who belongs to a nation", FirstOf(rules));
}

void English::AddWordingOfNations(CLanguage& english)
{
	std::vector<CRule> rules;
	for (const std::u16string_view nation : nations) {
		const CCondition isPerson = {CheckSlot(u"Identity"), CheckSemanticClass(personOf(nation)),
		                             CheckNot(CheckChild(NoVariable))};
		rules.push_back(Production(
			{CheckChild("person", isPerson), CheckChild("who", CheckSlot(u"Agent"))},
			{SetSemanticClass(nation), ModifyVariable("who", SetSlot(u"Bearer")), DeleteVariable("person")}));
	}
	AddWordingRule(english, u"Who belongs to a nation",
	               Provided({CheckSemanticClass(u"Existence"), HasRole(u"Identity")}, FirstOf(rules)));
}
