#include "dictionary/forms/Punctuator.h"
#include "languages/Syntax.h"

using namespace DictionaryWriter;

// "The boy reads books, and the girl letters". The second verb is at first a word that may mean any process; the
// first one then gives it its meaning and its tense.
void DescribeEllipsis(CLanguage& language, const CGapping& gapping)
{
	using enum CEllipsisItemDescription::TConjunct;
	const std::u16string clause = u"Verb, Predicate";
	std::uint32_t punctuators = 0;
	for (const std::u16string_view name : gapping.InPlaceOfVerb)
		punctuators |= GetPunctuatorSet(language.Punctuator(name));

	std::vector<std::u16string> remnants = GetCircumstanceSlots();
	remnants.insert(remnants.end(), {u"Object", u"Predicative", u"Infinitive"});

	// "The boy reads, and the girl letters" is no sentence, but "the boy reads letters, and the girl in the garden".
	const TAgreement inForm = {{{u"VerbForm", u"Mood", u"Tense", u"Voice"}},
	                           {{}, u"Compound, Active", u"Finite, Present, Active"}};
	const TAgreement inGovernment = {{{u"Government"}}, {{}, {}, u"Intransitive"}};
	const CLabel alike = language.AgreementRules.Add(u"Omitted verb", {inForm, inGovernment});

	const CEllipsisItemDescription full = {
		.Name = u"Full clause", .Condition = clause + u", #NotElliptic", .NextConjunct = NeededInSameSlot};
	const CEllipsisItemDescription gapped = {
		.Partner = full.Name,
		.AgreementRule = alike,
		.IsClassReplicating = true,
		.Lexeme = &language.Words({u"Verb"}).Rigid(u"#OmittedVerb", {u"Repeating"}),
		.Condition = clause,
		.PreviousConjunct = NeededInSameSlot,
		// A sentence without the conjunction is spared all further search.
		.Members = {{.Lexeme = &language.Word(gapping.Conjunction),
	                 .SurfaceSlots = {u"Conjunction"},
	                 .CanBeRight = false},
	                {.SurfaceSlots = {u"Subject"}, .CanBeRight = false},
	                {.SurfaceSlots = {u"IndirectObject"}, .CanBeLeft = false, .IsObligatory = false},
	                // In "the boy reads, and the girl writes letters" they could be the boy's, too.
	                {.Condition = u"#Unshared", .SurfaceSlots = remnants, .CanBeLeft = false}},
		.Centre = 2,
		.Punctuators = punctuators};
	language.EllipsisTemplates.Add({.Name = u"Gapping", .Items = {full, gapped}});
	// "The boy reads a book, the girl a letter, and the teacher an answer".
	CEllipsisItemDescription between = gapped;
	between.Members.erase(between.Members.begin());
	between.Centre = 1;
	language.EllipsisTemplates.Add({.Name = u"Gapping in a row", .Items = {full, between, gapped}});
	const auto withoutSubject = [&](std::vector<std::u16string> first, std::vector<std::u16string> second) {
		CEllipsisItemDescription clause = gapped;
		clause.Members = {gapped.Members.front(),
		                  {.SurfaceSlots = std::move(first), .CanBeLeft = false},
		                  {.SurfaceSlots = std::move(second), .CanBeLeft = false}};
		clause.Centre = 1;
		return clause;
	};
	if (!gapping.HasFreeOrder) {
		// "Gives a flower to the girl and a book to the teacher", "wants the boy to sleep and the girl to read".
		language.EllipsisTemplates.Add(
			{.Name = u"Gapping of verb and subject",
		     .Items = {full, withoutSubject({u"Object"}, {u"IndirectObject", u"Infinitive"})}});
		// "Gives the boy a key and the girl a flower": who gets something in the first clause rather does in both.
		const CEllipsisItemDescription others = {.IsObligatory = false, .IsRepeatable = true, .IsSlotChild = true};
		CEllipsisItemDescription giving = full;
		giving.Members = {
			others, {.Condition = u"NoPreposition", .SurfaceSlots = {u"IndirectObject"}, .IsSlotChild = true}, others};
		giving.Centre = 1;
		giving.IsCoreInText = true;
		language.EllipsisTemplates.Add({.Name = u"Gapping before an addressee",
		                                .Items = {giving, withoutSubject({u"IndirectObject"}, {u"Object"})},
		                                .Quality = QualityUnit});
		return;
	}
	const auto addOther = [&](std::u16string name, const std::vector<std::u16string>& behind) {
		std::vector<std::u16string> before = GetCircumstanceSlots();
		before.insert(before.end(), {u"Object", u"IndirectObject"});
		CEllipsisItemDescription item = gapped;
		item.Members = {gapped.Members.front(),
		                {.SurfaceSlots = before, .CanBeRight = false},
		                {.Condition = u"#Unshared", .SurfaceSlots = behind, .CanBeLeft = false}};
		language.EllipsisTemplates.Add({.Name = std::move(name), .Items = {full, item}});
	};
	addOther(u"Gapping before the subject", {u"Subject"});
	addOther(u"Gapping of verb and subject", {u"Object"});
	// A translation has them in their usual places behind the verb.
	language.EllipsisTemplates.Add(
		{.Name = u"Gapping behind the conjunction", .Items = {full, withoutSubject({u"IndirectObject"}, {u"Object"})}});
}
