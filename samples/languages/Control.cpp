// What a clause leaves unsaid in its place, and where that is found.

#include "dictionary_writer/RequiredFillingRules.h"
#include "languages/Syntax.h"

using namespace DictionaryWriter;

// One empty word stands for all conjuncts, which may differ.
CLabel AddAgreementWithEmptySubject(CLanguage& language)
{
	return language.AgreementRules.Add(
		u"Controller and empty subject",
		{{{{u"Number", u"Person", u"Gender"}, u"#Uncoordinated"}, {{}, u"#Coordinated"}}});
}

static CControlVariantDescription subjectControlledBy(CLabel agreement, std::u16string slot, std::u16string government)
{
	return {.Path = u"Infinitive Subject",
	        .PathToController = slot,
	        .PossibleControllerSlots = {slot},
	        .OwnerCondition = std::move(government),
	        .AgreementRule = agreement,
	        .IsRequired = true};
}

CLabel AddControlOfInfinitives(CLanguage& language, const CClauses& clauses)
{
	const CLabel alike = AddAgreementWithEmptySubject(language);
	// Who "wants to read" reads himself; who "asks the girl to write" does not write.
	std::vector<CControlVariantDescription> variants = {
		subjectControlledBy(alike, u"Subject", u"Intending | Able"),
		subjectControlledBy(alike, u"Object", u"Requesting | Wishing | Witnessing"),
		subjectControlledBy(alike, u"Complement", u"Advising"),
	};
	variants.push_back(subjectControlledBy(alike, clauses.Experiencer, u"Befalling | Judging"));
	return language.ControlRules.Add(u"Subject of an infinitive", variants);
}

CLabel AddControlOfContentClauses(CLanguage& language)
{
	CControlVariantDescription speaker =
		subjectControlledBy(AddAgreementWithEmptySubject(language), u"Subject", u"~Wishing");
	speaker.Path = u"ContentClause Subject";
	speaker.IsRequired = false;
	return language.ControlRules.Add(u"Subject of a content clause", {speaker});
}

// "What are you waiting for?": rather what the verb asks for than a circumstance.
static std::u16string leftBehind(const std::u16string& slot)
{
	return u"(Complement{NoPreposition} | " + slot + u"{NoPreposition}@-0.5)";
}

CLabel AddControlOfContactClauses(CLanguage& language, const std::vector<CStranding>& stranding)
{
	const CLabel alike = AddAgreementWithEmptySubject(language);
	// Each form of the clause lacks something else, and no less.
	const auto lacks = [&](const std::u16string& form, std::u16string path) {
		return CControlVariantDescription{.Path = u"ContactClause{" + form + u"} " + path,
		                                  .AgreementRule = alike,
		                                  .IsRequired = true,
		                                  .FillerConditionForRequiredControl = form,
		                                  .IsOwnerController = true};
	};
	const std::u16string infinitive = u"Intending | Able, ~AfterWhere";
	// "The book I read", "the book he wants to read", "the man I spoke to".
	std::vector<CControlVariantDescription> variants = {
		lacks(u"~Intending, ~Able, NotStranded, ~AfterWhere", u"Object"),
		// "The house where he lives" is one that he lives in.
		lacks(u"AfterWhere", u"Inside{NoPreposition}"), lacks(infinitive, u"Infinitive+ (Object | Complement)")};
	for (const auto& [form, slot] : stranding)
		variants.push_back(lacks(form, leftBehind(slot)));
	return language.ControlRules.Add(u"What a contact clause lacks", variants);
}

CLabel AddControlOfRelativePronouns(CLanguage& language, CLabel agreement, const std::u16string& clause)
{
	return language.ControlRules.Add(u"Relative pronoun of " + clause,
	                                 {{.Path = clause + u" (Subject | Fronted) RelativeOwner?",
	                                   .ProformType = CControlVariantDescription::TProformType::Pronoun,
	                                   .ProformClass = &language.Meaning(u"Relating"),
	                                   .ProformCondition = u"Relative",
	                                   .AgreementRule = agreement,
	                                   .IsRequired = true,
	                                   .IsOwnerController = true}});
}

CParadigmLevel AddFronting(CLanguage& language, const CClauses& clauses)
{
	std::vector<std::u16string> participants = {u"Object", u"IndirectObject{AsMovedIndirectObject}", u"Predicative",
	                                            u"Performer", u"Matter"};
	std::vector<std::u16string> sources = {u"Object", u"IndirectObject", u"Predicative", u"Performer", u"Matter"};
	for (std::vector<std::u16string>* const slots : {&participants, &sources})
		std::ranges::copy(clauses.Participants, std::back_inserter(*slots));
	std::ranges::copy(GetCircumstanceSlots(), std::back_inserter(sources));
	const std::u16string participant = AnyOf(participants),
						 circumstance = AnyOf(GetCircumstanceSlots(), u"AsMovedCircumstance");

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
		places.push_back(movedFrom(leftBehind(slot), true));
		places.back().OwnerCondition = form;
	}
	// "What do you think he said?": the clause lacks what is asked for.
	places.push_back(movedFrom(u"ContentClause (" + participant + u" | " + circumstance + u")", true));
	places.back().OwnerCondition = u"Guessing";
	// It needs some place, and takes that of a participant which its own verb lacks. All others compete, however deep
	// they lie: "what does he want to read?" He may also want somebody to do something, but rather reads himself.
	places.push_back(movedFrom(participant, true));
	const std::u16string leavesNothing = clauses.Stranding.empty() ? u"" : u"NotStranded"; // "what is it about?"
	places.back().OwnerCondition = CGrammarValueExpressions::Both(u"~Wishing, ~Guessing", leavesNothing);
	// «Что она хочет, чтобы он купил?»
	const std::u16string below = u"(Infinitive | ContentClause{AfterSoThat})* ";
	places.push_back(movedFrom(below + participant + u" | " + below + circumstance, false));
	places.back().OwnerCondition = leavesNothing;
	const CLabel movement = language.ControlRules.Add(u"Fronting", places);
	language.SurfaceSlots.Add({.Name = u"Fronted",
	                           .Type = TSurfaceSlotType::MovementResult,
	                           .FillerCondition = u"Nominal | Adverb, Asking | Relating",
	                           .MovementSources = sources,
	                           .CanBeRight = false,
	                           .ControlRule = movement});
	return language.SyntParadigms.AddOptional({{u"Fronted"}});
}

CLabel AddUnderstoodSubjects(CLanguage& language, const CClauses& clauses)
{
	std::vector<CRequiredFillingDescription> variants;
	for (const auto& [form, pronoun] : clauses.Listeners)
		variants.push_back({.ParentCondition = u"Command, " + form, .FillerClass = &language.LexicalClass(pronoun)});
	for (const auto& [form, pronoun] : clauses.ShownByVerb) {
		variants.push_back({.ParentCondition = u"Predicate, " + form,
		                    .FillerClass = &language.LexicalClass(pronoun),
		                    .ShouldUseInSynthesis = false});
	}
	return AddRequiredFillingRule(language, u"Understood subject", variants);
}
