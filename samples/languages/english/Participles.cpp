#include "languages/Transformations.h"
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "The boy sitting next to me": what somebody does who is spoken of. A slot of its own takes it, and no clause without
// a subject does: else "the boy reads" would describe a boy.
std::u16string English::DeclareParticiples(CLanguage& english)
{
	const std::u16string slot = u"DoingSo";
	const auto doneBy = [&](std::u16string noun, std::int32_t quality) {
		return CControlVariantDescription{.Path = slot + u" Subject",
		                                  .OwnerCondition = std::move(noun),
		                                  .AgreementRule = AddAgreementWithEmptySubject(english),
		                                  .IsRequired = true,
		                                  .IsOwnerController = true,
		                                  .Quality = CQuality(quality)};
	};
	english.SurfaceSlots.Add(
		{.Name = slot,
	     .SemanticSlots = {u"Description"},
	     .FillerCondition = u"Verb, Dependent, Participle, NoAuxiliary, Statement, Unsubordinated, Present | "
	                        u"WithPerformer | WithCircumstances | Appearing",
	     .CanBeLeft = false,
	     .ControlRule = english.ControlRules.Add(
			 u"Who is doing so",
			 {doneBy(u"~Sexless | Pronoun", 0), doneBy(u"Sexless, ~Pronoun", -2048)})}); // "the bus leaving now"
	return slot;
}

// It goes on while the other thing does or did; but "a book written by him" has been written before.
void English::AddMeaningOfParticiples(CLanguage& english)
{
	const CAction ongoing = SetSemanteme(u"Ongoing");
	AddAnalysisRule(
		english, u"What somebody does who is spoken of",
		Provided(CheckSurfaceSlot(u"DoingSo"),
	             FirstOf({Production(CheckGrammeme(u"Passive"), SetSemanteme(u"Past")),
	                      Production(IsBelow(IsBelow(CheckSemanteme(u"Past"))), {SetSemanteme(u"Past"), ongoing}),
	                      Production({}, {SetSemanteme(u"Present"), ongoing})})));
}
