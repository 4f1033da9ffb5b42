#include "dictionary/forms/Punctuator.h"
#include "languages/Syntax.h"

using namespace DictionaryWriter;

// "The boy reads books, and the girl letters". The second verb is at first a word that may mean any process; the
// first one then gives it its meaning and its tense.
void DescribeEllipsis(CLanguage& language, const CGapping& gapping)
{
	using enum CEllipsisItemDescription::TConjunct;
	const std::u16string clause = u"Verb, Finite, Predicate, Transitive";
	std::uint32_t punctuators = 0;
	for (const std::u16string_view name : gapping.InPlaceOfVerb)
		punctuators |= GetPunctuatorSet(language.Punctuator(name));

	const CEllipsisItemDescription full = {
		.Name = u"Full clause", .Condition = clause + u", #NotElliptic", .NextConjunct = NeededInSameSlot};
	const CEllipsisItemDescription gapped = {
		.Partner = full.Name,
		.AgreementRule = language.AgreementRules.Add(u"Omitted verb", {{{{u"Mood", u"Tense"}}}}),
		.IsClassReplicating = true,
		.Lexeme = &language.Words({u"Verb"}).Rigid(u"#OmittedVerb", {u"Repeating"}),
		.Condition = clause,
		.PreviousConjunct = NeededInSameSlot,
		// A sentence without the conjunction is spared all further search.
		.Members = {{.Lexeme = &language.Word(gapping.Conjunction),
	                 .SurfaceSlots = {u"Conjunction"},
	                 .CanBeRight = false},
	                {.SurfaceSlots = {u"Subject"}, .CanBeRight = false},
	                // "The boy reads, and the girl letters": that would be the boy's, too.
	                {.Condition = u"#Unshared", .SurfaceSlots = {u"Object"}, .CanBeLeft = false}},
		.Centre = 2,
		.Punctuators = punctuators};
	language.EllipsisTemplates.Add({.Name = u"Gapping", .Items = {full, gapped}});
}
