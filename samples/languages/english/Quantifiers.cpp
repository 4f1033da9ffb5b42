#include "languages/Groups.h"
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "Doesn't see anybody" sees nobody.
void English::AddMeaningOfQuantifiers(CLanguage& english)
{
	AddMeaningOfGroups(english);
	const auto deny = [&](std::u16string name, const CCondition& any, std::u16string_view none) {
		AddAnalysisRule(english, std::move(name),
		                Production({CheckSemanteme(u"Negative"), CheckChild("any", any)},
		                           {Default({u"Polarity"}), ModifyVariable("any", SetSemanticClass(none))}));
	};
	deny(u"Not anybody", CheckOr({CheckSemanticClass(u"anyone/Someone"), CheckSemanticClass(u"anybody/Someone")}),
	     u"nobody/Nobody");
	deny(u"Not anything", CheckSemanticClass(u"anything/Something"), u"nothing/Nothing");
	// "Can't see anything", «не могу ничего увидеть».
	for (const auto& [any, none] :
	     {std::pair(u"anything/Something", u"nothing/Nothing"), std::pair(u"anyone/Someone", u"nobody/Nobody"),
	      std::pair(u"anybody/Someone", u"nobody/Nobody")})
		AddAnalysisRule(english, u"Not to do so with " + std::u16string(any),
		                Production({CheckOr({CheckSemanteme(u"Negative"), CheckSemanticClass(u"can't/Ability")}),
		                            CheckChild("deed", {CheckSlot(u"Content"), CheckGrammeme(u"Dependent"),
		                                                CheckChild("any", CheckSemanticClass(any))})},
		                           ModifyVariable("any", SetSemanticClass(none))));
	// "All of us" are we all; "both my friends" are two.
	for (const auto& [part, whole] : std::initializer_list<std::pair<std::u16string_view, std::u16string_view>>{
			 {u"AllOfGroup", u"all/All"}, {u"BothOfGroup", u"both/BothOfThem"}})
		AddAnalysisRule(english, u"Whole group, not " + std::u16string(part),
		                Production({CheckSemanticClass(part), CheckChild("group", CheckSlot(u"Group"))},
		                           ReplaceCurrentConstituent(
									   "group", {SetSlotOfVariable(This),
		                                         AttachChild(This, {SetSlot(u"Totality"), SetSemanticClass(whole)})})));
	AddAnalysisRule(
		english, u"Both of them",
		Production({CheckSlot(u"Totality"), CheckSemanticClass(u"BothOfThem"), IsBelow(CheckGrammeme(u"Noun"))},
	               {SetSlot(u"Quantity"), SetSemanticClass(u"both/Both")}));
	const auto read = [&](std::u16string name, std::u16string_view part, std::u16string_view meaning) {
		AddAnalysisRule(english, std::move(name), Production(CheckSemanticClass(part), SetSemanticClass(meaning)));
	};
	read(u"Any of them", u"AnyOfGroup", u"anyone/Someone");
	read(u"Which of them", u"WhichOfGroup", u"who/Who");
	// Who doesn't have much time has little.
	const CCondition isMany = CheckOr({CheckSemanticClass(u"many/Many"), CheckSemanticClass(u"much/Many")});
	AddAnalysisRule(english, u"Not many",
	                Production({CheckSemanteme(u"Negative"),
	                            CheckChild(NoVariable, CheckChild("many", {CheckSlot(u"Quantity"), isMany}))},
	                           {Default({u"Polarity"}), ModifyVariable("many", SetSemanticClass(u"few/NotMany"))}));
}

// "So many books", but "so much water".
static void addWordingOfQuantities(CLanguage& english)
{
	const CCondition isUncounted = IsBelow(CheckOr({CheckGrammeme(u"Uncountable"), CheckSemanticClass(u"Money")}));
	std::vector<CCondition> ofThings, ofSubstances;
	for (const auto& [meaning, many, much] :
	     std::initializer_list<std::array<std::u16string, 3>>{{u"HowMany", u"how many", u"how much"},
	                                                          {u"SoMany", u"so many", u"so much"},
	                                                          {u"TooMany", u"too many", u"too much"},
	                                                          {u"TooFew", u"too few", u"too little"},
	                                                          {u"NotMany", u"few", u"little"},
	                                                          {u"FewerOfThem", u"fewer", u"less"}}) {
		ofThings.push_back(CheckSemanticClass(many + u"/" + meaning));
		ofSubstances.push_back(CheckSemanticClass(much + u"/" + meaning));
	}
	const CAction avoid = SetQuality(CQuality::FromReal(-8));
	AddWordingRule(english, u"So many or so much",
	               FirstOf({Production({CheckOr(ofThings), isUncounted}, avoid),
	                        Production({CheckOr(ofSubstances), CheckNot(isUncounted)}, avoid)}));
}

void English::AddWordingOfQuantifiers(CLanguage& english)
{
	// "Can't do anything", «не может ничего сделать».
	for (const auto& [none, any] :
	     {std::pair(u"Nothing", u"anything/Something"), std::pair(u"Nobody", u"anybody/Someone")}) {
		const CCondition isDeed = {IsInfinitive(), CheckChild("none", CheckSemanticClass(none))};
		AddWordingRule(english, u"What can't be done, not " + std::u16string(none),
		               Production({CheckSemanteme(u"Negative"), CheckChild("deed", isDeed)},
		                          ModifyVariable("none", SetSemanticClass(any))));
	}
	addWordingOfQuantities(english);
	for (const auto& [number, exact] :
	     {std::pair(u"OneHundred", u"one hundred/OneHundred"),
	      std::pair(u"OneThousand", u"one thousand/OneThousand")}) // not "a hundred twenty"
		AddWordingRule(english, u"Exactly one " + std::u16string(number),
		               Production({CheckSemanticClass(number), CheckSlot(u"Hundreds")}, SetSemanticClass(exact)));
	AddWordingOfGroups(english);
	const CCondition isOfGroup = HasRole(u"Group");
	AddWordingRule(
		english, u"Some of them",
		Provided(isOfGroup,
	             FirstOf({Production(CheckSemanticClass(u"Nobody"), SetSemanticClass(u"none/Nobody")),
	                      Production(CheckSemanticClass(u"Who"), SetSemanticClass(u"which/WhichOfGroup")),
	                      Production({CheckSemanticClass(u"Someone"), IsBelow(CheckSemanteme(u"Question"))},
	                                 SetSemanticClass(u"any/AnyOfGroup")),
	                      Production(CheckSemanticClass(u"Someone"), SetSemanticClass(u"one/OneOfGroup"))})));
	// "Such a book", but "such books".
	const CCondition isOneThing = IsBelow({CheckSemanteme(u"Singular"), CheckNot(CheckGrammeme(u"Uncountable"))});
	const CAction avoid = SetQuality(CQuality::FromReal(-4));
	AddWordingRule(english, u"Such a thing",
	               FirstOf({Production({CheckSemanticClass(u"such/Such"), isOneThing}, avoid),
	                        Production({CheckSemanticClass(u"such a/Such"), CheckNot(isOneThing)}, avoid)}));
}
