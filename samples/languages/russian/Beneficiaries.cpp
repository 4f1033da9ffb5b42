/*
 * Verbs get an optional dative for somebody concerned, and the analysis then settles what that
 * person is: the owner of the thing, or the one it is done for. The slot Beneficiary is just a
 * halfway house between the two steps.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Он открыл мне дверь», «сломал ему руку»: whom it is done for, or whose things it is done to.
CParadigmLevel Russian::DescribeBeneficiaries(CLanguage& russian)
{
	// Pronouns alone fill it, «мне» or «себе»; a noun in the dative needs a slot from elsewhere.
	russian.SurfaceSlots.Add({.Name = u"Beneficiary",
	                          .SemanticSlots = {u"Beneficiary"},
	                          .FillerCondition = u"Personal | Reflexive, AsIndirectObject"});
	russian.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Benefit", {u"OfNoBenefit", u"OfBenefit"});
	// The level names the grammemes of the category, which therefore has to be added first. At
	// -1024, a reading without a beneficiary is preferred where both fit.
	return russian.SyntParadigms.AddLevel(u"Benefit", {{u"OfNoBenefit"},
	                                                   {.Grammeme = u"OfBenefit",
	                                                    .Slots = {{u"Beneficiary"}},
	                                                    .Condition = u"Transitive | Intransitive, Active, #Analysis",
	                                                    .Quality = -1024}});
}

void Russian::AddMeaningOfBeneficiaries(CLanguage& russian)
{
	const CCondition isBodyPart = IsAny({u"BodyPart", u"Temperature", u"BloodPressure"});
	// In «сломал ему руку», «ему» goes from the verb to the hand as its possessor. A thing that
	// has a possessor already is passed over, so it never gets a second one.
	const auto belongsTo = [&](const CCondition& deed, const CCondition& thing) {
		return Production({deed, CheckChild("owner", CheckSlot(u"Beneficiary")),
		                   CheckChild("thing", {thing, CheckNot(HasRole(u"Possessor"))})},
		                  ModifyVariable("thing", AttachChild("owner", SetSlot(u"Possessor"))));
	};
	const CCondition isDoneByOthers = // «нам перенесли урок», «мне починили машину»
		IsAny({u"MovingEvent", u"Canceling", u"MakingWhole", u"Raising", u"Increasing", u"Replacing"});
	// The last case asks for nothing but a beneficiary and has to stay last. «Он открыл мне дверь»
	// falls through to it, since a door is no body part and opening is not among the deeds above.
	AddAnalysisRule(
		russian, u"Whom it is done for",
		FirstOf(
			{belongsTo({}, isBodyPart), belongsTo(CheckSemanticClass(u"BreakingThings"), CheckSlot(u"Object")),
	         belongsTo({isDoneByOthers, CheckGrammeme(u"Finite"), CheckNot(HasRole(u"Agent"))}, CheckSlot(u"Object")),
	         Production(CheckChild("owner", CheckSlot(u"Beneficiary")),
	                    ModifyVariable("owner", SetSlot(u"Purpose")))}));
}
