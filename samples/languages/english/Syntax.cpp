#include "languages/english/English.h"

using namespace DictionaryWriter;

namespace {

// Who and what takes part in an event.
const CSlotInstanceDescription Subject = {u"Subject", u"Noun | Pronoun, Common | Nominative"};
const CSlotInstanceDescription Object = {u"Object", u"Noun | Pronoun, Common | Objective"};
const CSlotInstanceDescription IndirectObject = {u"IndirectObject", u"Noun | Pronoun, Common | Objective"};
const CSlotInstanceDescription Infinitive = {u"Infinitive", u"Verb, Infinitive"};
const CSlotInstanceDescription Adverbial = {u"Adverbial", u"Preposition | Adverb"};

void describeSlots(CLanguage& english)
{
	const CLabel withSubject =
		english.AgreementRules.Add(u"Verb and subject", {{{.Categories = {u"Number", u"Person"}}}});
	const CLabel inNumber = english.AgreementRules.Add(u"Noun and attribute", {{{.Categories = {u"Number"}}}});

	CSurfaceSlots& slots = english.SurfaceSlots;
	slots.AddClass({.Name = u"Arguments", .AllowsSeveralSlots = true});
	slots.Add({.Name = u"Subject", .Class = u"Arguments", .AgreementRule = withSubject});
	slots.Add({.Name = u"Object", .Class = u"Arguments", .CanBeLeft = false});
	slots.Add({.Name = u"IndirectObject", .Class = u"Arguments", .CanBeLeft = false});
	slots.Add({.Name = u"Predicative", .Class = u"Arguments", .CanBeLeft = false});
	slots.Add({.Name = u"Infinitive", .Class = u"Arguments", .CanBeLeft = false});
	slots.Add({.Name = u"Speech", .Class = u"Arguments"});
	slots.Add({.Name = u"ByAgent", .Class = u"Arguments", .CanBeLeft = false});
	slots.Add({.Name = u"Complement", .Class = u"Arguments", .CanBeLeft = false});

	slots.AddClass({.Name = u"Modifiers", .AllowsSeveralSlots = true});
	slots.Add({.Name = u"Adverbial",
	           .Class = u"Modifiers",
	           .SemanticSlots = {u"Place", u"Origin", u"Aim"},
	           .AllowsMultipleFilling = true});
	slots.Add({.Name = u"Attribute",
	           .Class = u"Modifiers",
	           .SemanticSlots = {u"Quality"},
	           .AllowsMultipleFilling = true,
	           .CanBeRight = false});
	slots.Add({.Name = u"Quantity",
	           .Class = u"Modifiers",
	           .SemanticSlots = {u"Quantity"},
	           .AgreementRule = inNumber,
	           .CanBeRight = false});
	slots.Add({.Name = u"InfinitiveMarker", .Class = u"Modifiers", .CanBeRight = false, .KeepsToLeftEdge = true});

	// "the book" or "her book", never both.
	slots.AddClass({.Name = u"Determination"});
	slots.Add({.Name = u"Determiner",
	           .Class = u"Determination",
	           .SemanticSlots = {u"Reference"},
	           .AgreementRule = inNumber,
	           .CanBeRight = false,
	           .KeepsToLeftEdge = true});
	slots.Add({.Name = u"Possessor",
	           .Class = u"Determination",
	           .SemanticSlots = {u"Possessor"},
	           .CanBeRight = false,
	           .KeepsToLeftEdge = true});
}

// What verbs want beside them depends on their meaning.
void describeGovernment(CLanguage& english)
{
	english.AddCategory(TGrammarCategoryKind::LexicalSyntactic, u"Government",
	                    {u"Intransitive", u"Transitive", u"Ditransitive", u"Passivized", u"Copular", u"Intending",
	                     u"Requesting", u"Quoting", u"Prepositional"});
	const auto add = [&](const std::vector<CSyntFormDescription>& forms) {
		return english.SyntParadigms.AddLevel(u"Government", forms);
	};
	const CSlotInstanceDescription byAgent = {u"ByAgent", u"Preposition", &english.LexicalClass(u"by/Agent")};
	const CSyntFormDescription passive = {.Grammeme = u"Passivized",
	                                      .Slots = {Subject, byAgent},
	                                      .Diatheses = {{u"Object", {u"Subject"}}, {u"Agent", {u"ByAgent"}}},
	                                      .Condition = u"Participle, Passive"};

	// "The dog sees the cat", "the cat was seen by the dog".
	const CParadigmLevel transitive = add({{.Grammeme = u"Transitive",
	                                        .Slots = {Subject, Object},
	                                        .Diatheses = {{u"Agent", {u"Subject"}}, {u"Object", {u"Object"}}},
	                                        .Condition = u"Active"},
	                                       passive});
	for (const std::u16string_view meaning : {u"Perception", u"Writing", u"Transfer", u"Opening"})
		english.Meaning(meaning).PrivateParadigmLevels = {transitive};

	// "The boy gives the girl a flower".
	english.Meaning(u"Giving").PrivateParadigmLevels = {
		add({{.Grammeme = u"Ditransitive",
	          .Slots = {Subject, Object, IndirectObject},
	          .Diatheses = {{u"Agent", {u"Subject"}}, {u"Object", {u"Object"}}, {u"Addressee", {u"IndirectObject"}}},
	          .Condition = u"Active"},
	         passive})};

	// "The book is old".
	english.Meaning(u"Existence").PrivateParadigmLevels = {
		add({{.Grammeme = u"Copular",
	          .Slots = {Subject, {u"Predicative", u"Adjective | Noun | Participle"}},
	          .Diatheses = {{u"Object", {u"Subject"}}, {u"Quality", {u"Predicative"}}}}})};

	// "The boy wants to read", "the teacher asks the girl to write".
	english.Meaning(u"Wanting").PrivateParadigmLevels = {
		add({{.Grammeme = u"Intending",
	          .Slots = {Subject, Infinitive},
	          .Diatheses = {{u"Agent", {u"Subject"}}, {u"Content", {u"Infinitive"}}}}})};
	english.Meaning(u"Asking").PrivateParadigmLevels = {
		add({{.Grammeme = u"Requesting",
	          .Slots = {Subject, Object, Infinitive},
	          .Diatheses = {{u"Agent", {u"Subject"}}, {u"Addressee", {u"Object"}}, {u"Content", {u"Infinitive"}}}}})};

	// "'The dog sleeps,' said the girl".
	english.Meaning(u"Saying").PrivateParadigmLevels = {
		add({{.Grammeme = u"Quoting",
	          .Slots = {Subject, {u"Speech", u"Verb, Finite"}},
	          .Diatheses = {{u"Agent", {u"Subject"}}, {u"Content", {u"Speech"}}}}})};

	const CParadigmLevel intransitive =
		add({{.Grammeme = u"Intransitive", .Slots = {Subject}, .Diatheses = {{u"Agent", {u"Subject"}}}}});
	const CParadigmLevel prepositional = add({{.Grammeme = u"Prepositional",
	                                           .Slots = {{u"Complement", u"Noun | Pronoun, Common | Objective"}},
	                                           .Diatheses = {{u"Related", {u"Complement"}}}}});

	// What every word of a kind may have beside it.
	english.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Modification", {u"Plain", u"Marked"});
	const auto modifiers = [&](const std::vector<CSyntFormDescription>& forms) {
		return english.SyntParadigms.AddLevel(u"Modification", forms);
	};
	const CParadigmLevel ofVerbs =
		modifiers({{.Grammeme = u"Plain", .Slots = {Adverbial}},
	               {.Grammeme = u"Marked", // "to read"
	                .Slots = {{u"InfinitiveMarker", u"Preposition", &english.LexicalClass(u"to/Aim")}, Adverbial},
	                .Condition = u"Infinitive"}});
	const CParadigmLevel ofNouns = modifiers({{.Grammeme = u"Plain",
	                                           .Slots = {{u"Determiner", u"Article | Pronoun"},
	                                                     {u"Possessor", u"Noun | Pronoun, Possessive | -Case"},
	                                                     {u"Quantity", u"Numeral"},
	                                                     {u"Attribute", u"Adjective"},
	                                                     Adverbial}}});

	english.SyntParadigms.Add({.Name = u"Verbs",
	                           .Categories = {u"PartOfSpeech", u"Number", u"Person", u"VerbForm", u"Mood", u"Tense",
	                                          u"Voice", u"Government", u"Modification"},
	                           .Condition = u"Verb",
	                           .UniversalLevels = {ofVerbs},
	                           .LexicalLevels = {intransitive}});
	english.SyntParadigms.Add(
		{.Name = u"Nouns",
	     .Categories = {u"PartOfSpeech", u"NounType", u"Case", u"Number", u"Person", u"Gender", u"Modification"},
	     .Condition = u"Noun",
	     .UniversalLevels = {ofNouns}});
	english.SyntParadigms.Add({.Name = u"Prepositions",
	                           .Categories = {u"PartOfSpeech", u"Government"},
	                           .Condition = u"Preposition",
	                           .LexicalLevels = {prepositional}});
}

} // namespace

void English::DescribeSyntax(CLanguage& english)
{
	describeSlots(english);
	describeGovernment(english);
	english.SyntParadigms.Add(
		{.Name = u"Pronouns",
	     .Categories = {u"PartOfSpeech", u"PronounType", u"Case", u"Number", u"Person", u"Gender"},
	     .Condition = u"Pronoun"});
	english.SyntParadigms.Add(
		{.Name = u"Adjectives", .Categories = {u"PartOfSpeech", u"Degree"}, .Condition = u"Adjective | Adverb"});
	english.SyntParadigms.Add({.Name = u"Numerals",
	                           .Categories = {u"PartOfSpeech", u"NumeralType", u"Case", u"Number"},
	                           .Condition = u"Numeral"});
	english.SyntParadigms.Add({.Name = u"Function words",
	                           .Categories = {u"PartOfSpeech", u"Number"},
	                           .Condition = u"Article | Conjunction | Particle | Interjection"});
}
