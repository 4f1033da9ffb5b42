/*
 * Gathers the English grammar of clauses into one description: the forms of verbs and adjectives,
 * degrees, subordinators, punctuation, agreement and commands. GetClauses first registers surface
 * slots and special constructions in the language, then builds the lists that the returned
 * structure refers to. The remaining calls run inside the braces of the return statement, from
 * left to right, so the auxiliaries of verbs are added before those of adjectives. That order
 * counts, because the adjectives use the slots InfinitiveMarker and AspectMarker, which
 * AddAuxiliaries registers.
 */
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "If I were you", "if he were tired".
static TAgreement agreementWithSubject()
{
	// The shared agreement is extended in a copy, and the additions hold only while reading a
	// condition.
	TAgreement variants = AgreementWithSubject();
	// Pairs a plural past with a singular subject, for "if he were". The next variant does the
	// same where the auxiliary carries the number, as in "if he were tired".
	variants.push_back({{}, u"Finite, Past, Plural, TellingCondition, #Analysis", u"Singular, #Uncoordinated", true});
	variants.push_back(
		{{}, u"Compound, PastAuxiliary, ThirdPlural, TellingCondition, #Analysis", u"Singular, #Uncoordinated", true});
	return variants;
}

CClauses English::GetClauses(CLanguage& english, const std::vector<CStranding>& stranding)
{
	english.SurfaceSlots.Add({.Name = u"Companion", .CanBeLeft = false});
	english.SurfaceSlots.Add({.Name = u"HowMuchSo", // "is so proud of him"
	                          .SemanticSlots = {u"Manner"},
	                          .FillerCondition = u"OfExtent | OfExtentOfQualities | OfSuchExtent",
	                          .CanBeLeft = false});
	DescribePhrasalVerbs(english);
	DescribeThereIs(english);
	DeclareExperiencer(english);
	// Filled by the participle form OfAnybody, and asked for by the impersonal form of adjectives;
	// both are described in the structure returned below. The three have to match for "learning
	// English is hard" to be read.
	english.SurfaceSlots.Add({.Name = u"Doing", // "learning English is hard"
	                          .SemanticSlots = {u"Content"},
	                          .FillerCondition = u"OfAnybody, Participle, Statement",
	                          .CanBeRight = false});
	const CSlotInstanceDescription as = {u"DegreeWord", {}, &english.LexicalClass(u"as/Degree")};
	// Keeps "as" away from words that are compared already, such as "older" or "oldest".
	const std::u16string isPlain = u"~Comparative, ~Superlative";
	english.SurfaceSlots.Add({.Name = u"DegreeEnd"});
	// The first form leaves room for a model, "as old as his brother"; the second closes with a
	// fixed phrase, "as soon as possible".
	const std::vector<CForm> asMuch = {
		{.Grammeme = u"WithAs", .Slots = {as, {u"Model"}}, .Condition = isPlain},
		{.Grammeme = u"WithAsPossible",
	     .Slots = {as, {u"DegreeEnd", {}, &english.LexicalClass(u"as possible/Connection")}},
	     .Condition = isPlain}};
	// The conjunctions of adverbial clauses come from their own table; those of content clauses
	// are added by hand.
	std::vector<CMarkedForm> subordinators = FormsWithAdverbialConjunction(GetAdverbialConjunctions());
	subordinators.push_back({u"AfterThat", u"that/Connection", u"Predicate, Statement"});
	subordinators.push_back({u"AfterWhether", u"whether/Connection", u"Predicate, IndirectQuestion"});
	// "If" shares its grammeme with "whether" but is only read, so a translation says "whether".
	// The table above has "if" as well, for conditions; here the clause must be an indirect
	// question.
	subordinators.push_back({u"AfterWhether", u"if/Connection", u"Predicate, IndirectQuestion, #Analysis"});
	subordinators.push_back({u"AfterWhere", u"where/Connection", u"Predicate, ContactClause, #Analysis"});
	// "Do not read", but "did not read" is no command.
	const std::u16string forbids = u"((WithDo, Negated) | WithDont, PresentAuxiliary, ~ThirdSingular)";
	// "She is the youngest", "this one is the most expensive".
	english.SurfaceSlots.Add({.Name = u"DegreeArticle", .CanBeRight = false});
	const CSlotInstanceDescription the = {u"DegreeArticle", {}, &english.LexicalClass(u"the/Definite")};
	// A copy, because the forms with "the" added next are for adjectives only, while adverbs get
	// `asMuch` as it is.
	std::vector<CForm> ofQualities = asMuch;
	// "The youngest" has its degree in the ending and needs only the article. "The most expensive"
	// has it in a word of its own, so there the adjective must be Positive.
	ofQualities.push_back(
		{.Grammeme = u"NoDegreeWord", .Slots = {the}, .Condition = u"Superlative, Predicate, #Analysis"});
	ofQualities.push_back({.Grammeme = u"WithMost",
	                       .Slots = {the, {u"DegreeWord", {}, &english.LexicalClass(u"most/Degree")}},
	                       .Condition = u"Positive, Predicate, #Analysis"});
	// `forbids` goes into the condition for commands, so "do not read" can be one, but "does not
	// read" and "did not read" cannot. "Not" is kept from joining "don't", which is negative by
	// itself. The one addressed depends on the form: "let's go" means "we", other commands "you".
	// After an opening clause a comma is written, and a missing one is still read at -512.
	return {.Verbs = {.Categories = {u"Number", u"Person", u"VerbForm", u"Mood", u"Tense", u"Voice", u"There?",
	                                 u"Stranding", u"Phrasal"},
	                  .Auxiliaries = AddAuxiliaries(english),
	                  .Negation = {u"not/Negation",
	                               u"WithTo | (NoAuxiliary, Participle, Present) | (NoAuxiliary, Finite, Existential | "
	                               u"Copular | PhraseWithBe | Able | Capable)",
	                               u"Compound, ~WithDont", u"WithDont"},
	                  .WithSubject = u"Indicative | Compound",
	                  .Dependent = u"WithTo | WithOf | ToDoing | OfDoing | AboutDoing | WithInfinitive | (NoAuxiliary, "
	                               u"Infinitive | (Participle, Present) | (Participle, Past, Passive, #Analysis))",
	                  // "Knows how to read".
	                  .Impersonal = {{.Grammeme = u"Predicate",
	                                  .Condition = u"WithTo, Active, Question | IndirectQuestion"},
	                                 {.Grammeme = u"OfAnybody",
	                                  .Condition = u"NoAuxiliary, Participle, Present, Active, #Analysis",
	                                  .Quality = -256}},
	                  .Order = GetOrderOfVerbs(),
	                  .Others = {DescribeInPerson(english)},
	                  .Defaults = {english.SyntParadigms.AddLevel(u"Phrasal", {{u"PlainVerb"}}),
	                               english.SyntParadigms.AddLevel(u"There?", {{u"NoThere"}})}},
	        .Adjectives =
	            {.Categories = {u"Degree"},
	             .Auxiliaries = AddCopula(english),
	             .Negation = {u"not/Negation", u"Dependent",
	                          u"WithBe | WithWill | WithWould | WithHave | WithDo | WithTo", u"WithDont"},
	             .WithSubject = u"WithBe | WithWill | WithWould | WithHave",
	             .Dependent = u"NoAuxiliary",
	             .Command = u"WithBidding | (WithDo, Negated) | WithDont",
	             .Infinitive = u"WithInfinitive | WithTo",
	             .Impersonal = {{.Grammeme = u"Predicate", .Slots = {{u"Doing"}}, .Condition = u"WithBe, #Analysis"}},
	             .Order = GetOrderOfAdjectives()},
	        .Degrees = {.More = u"more/Degree",
	                    .Most = u"most/Degree",
	                    .Very = u"very/Degree",
	                    .Measured = u"Predicate, Positive",
	                    .OfQualities = ofQualities,
	                    .OfAdverbs = asMuch},
	        .Subordinators = subordinators,
	        .OmittedSubordinator = {{.Quality = -512}},
	        .CanWantSomebodyToAct = true,
	        .CanBeGivenSomething = true,
	        .SaysIt = true,
	        .AroundContentClause = {Between(english, u"Space", u"Space")},
	        .AroundAdverbialClause = GetPunctuationAroundAdverbialClause(english),
	        .BehindOpeningClause = {Between(english, u"Space", u"Comma"),
	                                OnlyRead(Between(english, u"Space", u"Space", -512))},
	        .BehindSpeech = {Between(english, u"Space", u"Space")},
	        .Subject = english.AgreementRules.Add(u"Predicate and subject", {agreementWithSubject()}),
	        .Auxiliary =
	            english.AgreementRules.Add(u"Predicate and auxiliary", {AgreementWithAuxiliary(), AgreementInTense()}),
	        .Command = u"(Imperative, NoAuxiliary) | (Infinitive, " + forbids + u" | WithLet)",
	        .Listeners = {{u"~WithLet, Imperative | Infinitive | Adjective", u"you/Listener"},
	                      {u"WithLet, Infinitive", u"we/Speaker"}},
	        .Stranding = stranding,
	        .Experiencer = u"Experiencer"};
}
