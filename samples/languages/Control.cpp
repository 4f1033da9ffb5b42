// What a clause leaves unsaid in its place, and where that is found.

#include "dictionary_writer/RequiredFillingRules.h"
#include "languages/Syntax.h"

using namespace DictionaryWriter;

CLabel AddControlOfInfinitives(CLanguage& language)
{
	// One empty word stands for all conjuncts, which may differ.
	const CLabel alike =
		language.AgreementRules.Add(u"Controller and empty subject",
	                                {{{{u"Number", u"Person", u"Gender"}, u"#Uncoordinated"}, {{}, u"#Coordinated"}}});
	const auto controlledBy = [&](std::u16string slot, std::u16string government) {
		return CControlVariantDescription{.Path = u"Infinitive Subject",
		                                  .PathToController = slot,
		                                  .PossibleControllerSlots = {slot},
		                                  .OwnerCondition = std::move(government),
		                                  .AgreementRule = alike,
		                                  .IsRequired = true};
	};
	// Who "wants to read" reads himself; who "asks the girl to write" does not write.
	return language.ControlRules.Add(u"Subject of an infinitive", {controlledBy(u"Subject", u"Intending"),
	                                                               controlledBy(u"Object", u"Requesting | Wishing")});
}

CLabel AddControlOfRelativePronouns(CLanguage& language, CLabel agreement)
{
	return language.ControlRules.Add(u"Relative pronoun",
	                                 {{.Path = u"RelativeClause (Subject | Fronted) RelativeOwner?",
	                                   .ProformType = CControlVariantDescription::TProformType::Pronoun,
	                                   .ProformClass = &language.Meaning(u"Relating"),
	                                   .ProformCondition = u"Relative",
	                                   .AgreementRule = agreement,
	                                   .IsRequired = true,
	                                   .IsOwnerController = true}});
}

CParadigmLevel AddFronting(CLanguage& language, const CClauses& clauses)
{
	std::u16string participant = u"(Object | IndirectObject{AsMovedIndirectObject} | Predicative | Performer";
	std::vector<std::u16string> sources = {u"Object", u"IndirectObject", u"Predicative", u"Performer"};
	for (const std::u16string& slot : clauses.Participants) {
		sources.push_back(slot);
		participant += u" | " + slot;
	}
	participant += u")";
	std::u16string circumstance;
	for (const std::u16string& slot : GetCircumstanceSlots()) {
		sources.push_back(slot);
		(circumstance += circumstance.empty() ? u"(" : u" | ") += slot + u"{AsMovedCircumstance}";
	}
	circumstance += u")";

	// The word keeps the form that its own place asks for.
	const auto movedFrom = [](std::u16string path, bool isRequired) {
		return CControlVariantDescription{.Path = std::move(path),
		                                  .PossibleControllerSlots = {u"Fronted"},
		                                  .HaveTheSameGrammarValue = true,
		                                  .IsRequired = isRequired,
		                                  .IsFillerController = true,
		                                  .IsMovement = true};
	};
	std::vector<CControlVariantDescription> places;
	for (const auto& [form, slot] : clauses.Stranding) {
		places.push_back(movedFrom(slot + u"{NoPreposition}", true));
		places.back().OwnerCondition = form;
	}
	// It needs some place, and takes that of a participant which its own verb lacks. All others compete, however deep
	// they lie: "what does he want to read?" He may also want somebody to do something, but rather reads himself.
	places.push_back(movedFrom(participant, true));
	places.back().OwnerCondition = u"~Wishing";
	places.push_back(movedFrom(u"Infinitive* " + participant + u" | Infinitive* " + circumstance, false));
	const CLabel movement = language.ControlRules.Add(u"Fronting", places);
	language.SurfaceSlots.Add({.Name = u"Fronted",
	                           .Type = TSurfaceSlotType::MovementResult,
	                           .FillerCondition = u"Nominal | Adverb, Asking | Relating",
	                           .MovementSources = sources,
	                           .CanBeRight = false,
	                           .ControlRule = movement});
	return language.SyntParadigms.AddOptional({{u"Fronted"}});
}

CLabel AddSubjectOfCommands(CLanguage& language, const std::vector<std::u16string_view>& listeners)
{
	std::vector<CRequiredFillingDescription> variants;
	for (const std::u16string_view pronoun : listeners)
		variants.push_back({.ParentCondition = u"Command", .FillerClass = &language.LexicalClass(pronoun)});
	return AddRequiredFillingRule(language, u"Subject of a command", variants);
}
