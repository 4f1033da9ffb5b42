/*
 * A bare «дом» is turned from a house into the place where somebody is or works from, in three
 * readings: as the subject of a plural verb, as the owner of a thing, and as an origin. In all of
 * them a «дом» with children of its own is left alone, so «нового дома» remains a house.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// «Дома» mostly tells where, though it could be houses, or those of a house.
void Russian::AddMeaningOfHome(CLanguage& russian)
{
	// The number belonged to the houses and means nothing at home, so it is dropped along with the
	// old slot.
	const CAction atHome = {SetSlot(u"Inside"), SetSemanticClass(u"At home"), Default({u"Number"})};
	const CCondition areHouses = {CheckSlot(u"Agent"), CheckSemanticClass(u"дом/House"), CheckGrammeme(u"Plural"),
	                              CheckNot(CheckChild(NoVariable))};
	// «Ждут» is plural, so «дома» could be its subject; once moved to Inside, it leaves the verb
	// without that agent.
	AddAnalysisRule(russian, u"At home, where somebody does it", // «его ждут дома»
	                Production({IsAny({u"Waiting", u"Action", u"Communication", u"Transfer"}), ShowsOnly(u"Plural"),
	                            CheckChild("home", areHouses)},
	                           ModifyVariable("home", atHome)));
	// «Забыл телефон дома» tells where, not of what house the phone is.
	const CCondition movables =
		IsAny({u"Being", u"Device", u"Wearable", u"Container", u"Text", u"Money", u"Food", u"Tool", u"Period"});
	const CCondition isHome = {CheckOr({CheckSlot(u"Whole"), CheckSlot(u"Possessor")}),
	                           CheckSemanticClass(u"дом/House"), CheckSemanteme(u"Singular"),
	                           CheckNot(CheckChild(NoVariable))};
	// The kind of thing decides: whatever is not among the movables keeps its house.
	const CCondition isThingAtHome = {movables, CheckNot(CheckSemanticClass(u"Counterpart")),
	                                  CheckChild("home", isHome)};
	AddAnalysisRule(russian, u"From home", // «работает из дома», but «вышел из дома»
	                Production({CheckSlot(u"Origin"), CheckSemanticClass(u"дом/House"), CheckSemanteme(u"Singular"),
	                            CheckNot(CheckChild(NoVariable)), IsBelow(IsAny({u"Working", u"Calling", u"Taking"}))},
	                           {SetSemanticClass(u"FromHome"), SetSlot(u"Manner"), Default({u"Number"})}));
	// In «забыл телефон дома» the home is taken from the phone and hung on the verb. The heading
	// «телефон дома» has no verb, so a new clause of existence takes its place, with the phone as
	// agent.
	AddAnalysisRule(
		russian, u"At home",
		FirstOf({Production({CheckGrammeme(u"Verb"), CheckChild("thing", isThingAtHome)}, AttachChild("home", atHome)),
	             Production({CheckSurfaceSlot(u"Heading"), isThingAtHome},
	                        ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Existence"),
	                                                         {SetSlot(u"Content"), SetSemanteme(u"Present"),
	                                                          AttachChild(This, SetSlot(u"Agent")),
	                                                          AttachChild("home", atHome)}))}));
}
