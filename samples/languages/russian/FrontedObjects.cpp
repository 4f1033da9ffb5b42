#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Билеты надо купить заранее», «это трудно объяснить»: what something is to be done to is known, and stands before
// the judgement of it.
void Russian::DeclareFrontedObject(CLanguage& russian)
{
	const CLabel movement = russian.ControlRules.Add(
		u"Fronted object", {{.Path = u"(Infinitive+ | Deed) (Object | Complement | IndirectObject)",
	                         .PossibleControllerSlots = {u"FrontedObject"},
	                         .HaveTheSameGrammarValue = true,
	                         .IsRequired = true,
	                         .IsFillerController = true,
	                         .IsMovement = true}});
	russian.SurfaceSlots.Add({.Name = u"FrontedObject",
	                          .Type = TSurfaceSlotType::MovementResult,
	                          .FillerCondition = u"Nominal, Plain, ~Nominative",
	                          .MovementSources = {u"Object", u"Complement", u"IndirectObject"},
	                          .CanBeRight = false,
	                          .ControlRule = movement});
}
