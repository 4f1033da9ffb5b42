#include "languages/Transformations.h"
#include "languages/english/Syntax.h"

// "Took a look at the map", "give me a call", "had a rest": the noun tells the deed, which others have a verb for.
namespace {

using TVerbs = std::vector<std::u16string_view>;

struct CDeed {
	std::u16string_view Noun;
	std::u16string_view Meaning;
	TVerbs Verbs;
};

CRule tellDeed(const CDeed& deed)
{
	std::vector<CCondition> verbs;
	for (const std::u16string_view verb : deed.Verbs)
		verbs.push_back(CheckSemanticClass(verb));
	const CCondition isDeed = {CheckSlot(u"Object"), CheckSemanticClass(deed.Noun), CheckNot(HasRole(u"Quality")),
	                           CheckNot(HasRole(u"Possessor"))};
	const CAction act = {SetSemanticClass(deed.Meaning), DeleteVariable("deed")};
	const auto doneTo = [&](std::u16string_view role) {
		return Production({CheckChild("deed", isDeed), CheckChild("whom", CheckSlot(role))},
		                  {act, ModifyVariable("whom", SetSlot(u"Object"))});
	};
	const CCondition ofSomething = {isDeed, CheckChild("whom", CheckSlot(u"Whole"))}; // "a picture of the house"
	return Provided(CheckOr(verbs), FirstOf({doneTo(u"Addressee"), doneTo(u"Nearness"),
	                                         Production(CheckChild("deed", ofSomething),
	                                                    {AttachChild("whom", SetSlot(u"Object")), act}),
	                                         Production(CheckChild("deed", isDeed), act)}));
}

} // namespace

void English::AddMeaningOfLightVerbs(CLanguage& english)
{
	const TVerbs takeOrHave = {u"Taking", u"Having"};
	const CDeed deeds[] = {{u"Look", u"Looking", takeOrHave},
	                       {u"Walk", u"Strolling", takeOrHave},
	                       {u"Leisure", u"Resting", {u"Taking", u"Having", u"Getting"}},
	                       {u"Nap", u"Napping", takeOrHave},
	                       {u"Seat", u"SittingDown", takeOrHave},
	                       {u"Conversation", u"Talking", {u"Having"}},
	                       {u"Call", u"Calling", {u"Giving", u"Doing"}},
	                       {u"Hug", u"Hugging", {u"Giving"}},
	                       {u"Kiss", u"Kissing", {u"Giving"}},
	                       {u"Hand", u"Helping", {u"Giving"}},
	                       {u"Photo", u"Photographing", {u"TakingSteps"}},
	                       {u"Picture", u"Photographing", {u"TakingSteps"}},
	                       {u"Noise", u"MakingNoise", {u"Doing"}}};
	std::vector<CRule> rules;
	for (const CDeed& deed : deeds)
		rules.push_back(tellDeed(deed));
	AddAnalysisRule(english, u"What is done with a deed",
	                Provided({CheckGrammeme(u"Verb"), HasRole(u"Agent"), HasRole(u"Object")}, FirstOf(rules)));
}
