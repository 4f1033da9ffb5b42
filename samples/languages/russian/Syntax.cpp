#include "languages/russian/Russian.h"

using namespace DictionaryWriter;

namespace {

// Who and what takes part in an event.
const CSlotInstanceDescription Subject = {u"Subject", u"Noun | Pronoun, Nominative"};
const CSlotInstanceDescription Object = {u"Object", u"Noun | Pronoun, Accusative"};
const CSlotInstanceDescription IndirectObject = {u"IndirectObject", u"Noun | Pronoun, Dative"};
const CSlotInstanceDescription Infinitive = {u"Infinitive", u"Verb, Infinitive"};
const CSlotInstanceDescription Adverbial = {u"Adverbial", u"Preposition | Adverb"};

void describeSlots(CLanguage& russian)
{
	const CLabel withSubject =
		russian.AgreementRules.Add(u"Verb and subject", {{{.Categories = {u"Number", u"Person"}}}});
	const CLabel withAttribute =
		russian.AgreementRules.Add(u"Noun and attribute", {{{.Categories = {u"Case", u"Number", u"Gender"}}}});

	CSurfaceSlots& slots = russian.SurfaceSlots;
	slots.AddClass({.Name = u"Arguments", .AllowsSeveralSlots = true});
	slots.Add({.Name = u"Subject", .Class = u"Arguments", .AgreementRule = withSubject});
	slots.Add({.Name = u"Object", .Class = u"Arguments"});
	slots.Add({.Name = u"IndirectObject", .Class = u"Arguments"});
	slots.Add({.Name = u"Predicative", .Class = u"Arguments"});
	slots.Add({.Name = u"Infinitive", .Class = u"Arguments", .CanBeLeft = false});
	slots.Add({.Name = u"Speech", .Class = u"Arguments"});
	slots.Add({.Name = u"Performer", .Class = u"Arguments"});
	slots.Add({.Name = u"Complement", .Class = u"Arguments", .CanBeLeft = false});
	slots.Add({.Name = u"Counted", .Class = u"Arguments", .CanBeLeft = false});

	slots.AddClass({.Name = u"Modifiers", .AllowsSeveralSlots = true});
	slots.Add({.Name = u"Adverbial",
	           .Class = u"Modifiers",
	           .SemanticSlots = {u"Place", u"Origin", u"Aim"},
	           .AllowsMultipleFilling = true});
	slots.Add({.Name = u"Attribute",
	           .Class = u"Modifiers",
	           .SemanticSlots = {u"Quality", u"Reference"},
	           .AgreementRule = withAttribute,
	           .AllowsMultipleFilling = true,
	           .CanBeRight = false});
	slots.Add({.Name = u"Possessor", .Class = u"Modifiers", .SemanticSlots = {u"Possessor"}, .CanBeLeft = false});
}

// What verbs want beside them depends on their meaning.
void describeVerbs(CLanguage& russian)
{
	const auto add = [&](const std::vector<CSyntFormDescription>& forms) {
		return russian.SyntParadigms.AddLevel(u"Government", forms);
	};
	const CSyntFormDescription passive = {.Grammeme = u"Passivized",
	                                      .Slots = {Subject, {u"Performer", u"Noun | Pronoun, Instrumental"}},
	                                      .Diatheses = {{u"Object", {u"Subject"}}, {u"Agent", {u"Performer"}}},
	                                      .Condition = u"Participle, Passive"};

	// «Собака видит кошку», «письмо написано учителем».
	const CParadigmLevel transitive = add({{.Grammeme = u"Transitive",
	                                        .Slots = {Subject, Object},
	                                        .Diatheses = {{u"Agent", {u"Subject"}}, {u"Object", {u"Object"}}},
	                                        .Condition = u"Active"},
	                                       passive});
	for (const std::u16string_view meaning : {u"Perception", u"Writing", u"Transfer", u"Opening"})
		russian.Meaning(meaning).PrivateParadigmLevels = {transitive};

	// «Мальчик даёт девочке цветок».
	russian.Meaning(u"Giving").PrivateParadigmLevels = {
		add({{.Grammeme = u"Ditransitive",
	          .Slots = {Subject, Object, IndirectObject},
	          .Diatheses = {{u"Agent", {u"Subject"}}, {u"Object", {u"Object"}}, {u"Addressee", {u"IndirectObject"}}},
	          .Condition = u"Active"},
	         passive})};

	// «Оно было коротким».
	russian.Meaning(u"Existence").PrivateParadigmLevels = {
		add({{.Grammeme = u"Copular",
	          .Slots = {Subject, {u"Predicative", u"Adjective | Noun | Participle, Nominative | Instrumental | -Case"}},
	          .Diatheses = {{u"Object", {u"Subject"}}, {u"Quality", {u"Predicative"}}}}})};

	// «Мальчик хочет прочитать», «учитель просит девочку написать».
	russian.Meaning(u"Wanting").PrivateParadigmLevels = {
		add({{.Grammeme = u"Intending",
	          .Slots = {Subject, Infinitive},
	          .Diatheses = {{u"Agent", {u"Subject"}}, {u"Content", {u"Infinitive"}}}}})};
	russian.Meaning(u"Asking").PrivateParadigmLevels = {
		add({{.Grammeme = u"Requesting",
	          .Slots = {Subject, Object, Infinitive},
	          .Diatheses = {{u"Agent", {u"Subject"}}, {u"Addressee", {u"Object"}}, {u"Content", {u"Infinitive"}}}}})};

	// «„Собака спит“, — сказала девочка».
	russian.Meaning(u"Saying").PrivateParadigmLevels = {
		add({{.Grammeme = u"Quoting",
	          .Slots = {Subject, {u"Speech", u"Verb, Finite"}},
	          .Diatheses = {{u"Agent", {u"Subject"}}, {u"Content", {u"Speech"}}}}})};

	const CParadigmLevel intransitive =
		add({{.Grammeme = u"Intransitive", .Slots = {Subject}, .Diatheses = {{u"Agent", {u"Subject"}}}}});
	const CParadigmLevel modifiers =
		russian.SyntParadigms.AddLevel(u"Modification", {{.Grammeme = u"Plain", .Slots = {Adverbial}}});
	russian.SyntParadigms.Add({.Name = u"Verbs",
	                           .Categories = {u"PartOfSpeech", u"Case", u"Number", u"Person", u"Gender", u"Aspect",
	                                          u"VerbForm", u"Mood", u"Tense", u"Voice", u"Government", u"Modification"},
	                           .Condition = u"Verb",
	                           .UniversalLevels = {modifiers},
	                           .LexicalLevels = {intransitive}});
}

// Every preposition has its case.
void describePrepositions(CLanguage& russian)
{
	const auto governing = [&](std::u16string_view grammeme, std::u16string_view oblique) {
		return russian.SyntParadigms.AddLevel(
			u"Government", {{.Grammeme = std::u16string(grammeme),
		                     .Slots = {{u"Complement", u"Noun | Pronoun, " + std::u16string(oblique)}},
		                     .Diatheses = {{u"Related", {u"Complement"}}}}});
	};
	const CParadigmLevel genitive = governing(u"WithGenitive", u"Genitive");
	const CParadigmLevel prepositional = governing(u"WithPrepositional", u"Prepositional");
	russian.LexicalClass(u"в/Inside").PrivateParadigmLevels = {prepositional};
	russian.LexicalClass(u"на/Surface").PrivateParadigmLevels = {prepositional};
	russian.LexicalClass(u"к/Aim").PrivateParadigmLevels = {governing(u"WithDative", u"Dative")};
	russian.SyntParadigms.Add({.Name = u"Prepositions",
	                           .Categories = {u"PartOfSpeech", u"Government"},
	                           .Condition = u"Preposition",
	                           .LexicalLevels = {genitive}});
}

void describeNouns(CLanguage& russian)
{
	const CParadigmLevel modifiers = russian.SyntParadigms.AddLevel(
		u"Modification", {{.Grammeme = u"Plain",
	                       .Slots = {{u"Attribute", u"Adjective | Pronoun | Participle"},
	                                 {u"Possessor", u"Noun, Genitive"}, // «книга учителя»
	                                 Adverbial}}});
	russian.SyntParadigms.Add({.Name = u"Nouns",
	                           .Categories = {u"PartOfSpeech", u"NounType", u"Case", u"Number", u"Person", u"Gender",
	                                          u"Animacy", u"Modification"},
	                           .Condition = u"Noun",
	                           .UniversalLevels = {modifiers}});
	russian.SyntParadigms.Add(
		{.Name = u"Pronouns",
	     .Categories = {u"PartOfSpeech", u"PronounType", u"Case", u"Number", u"Person", u"Gender", u"Animacy"},
	     .Condition = u"Pronoun"});
	russian.SyntParadigms.Add(
		{.Name = u"Adjectives",
	     .Categories = {u"PartOfSpeech", u"Case", u"Number", u"Gender", u"Animacy", u"Degree", u"AdjectiveForm"},
	     .Condition = u"Adjective | Adverb"});
}

} // namespace

void Russian::DescribeSyntax(CLanguage& russian)
{
	using enum TGrammarCategoryKind;
	russian.AddCategory(LexicalSyntactic, u"Government",
	                    {u"Intransitive", u"Transitive", u"Ditransitive", u"Passivized", u"Copular", u"Intending",
	                     u"Requesting", u"Quoting", u"WithGenitive", u"WithDative", u"WithPrepositional", u"Counting"});
	russian.AddCategory(UniversalSyntactic, u"Modification", {u"Plain"});

	describeSlots(russian);
	describeVerbs(russian);
	describePrepositions(russian);
	describeNouns(russian);

	// «Пять книг».
	const CParadigmLevel counting =
		russian.SyntParadigms.AddLevel(u"Government", {{.Grammeme = u"Counting",
	                                                    .Slots = {{u"Counted", u"Noun, Genitive"}},
	                                                    .Diatheses = {{u"Related", {u"Counted"}}}}});
	russian.SyntParadigms.Add(
		{.Name = u"Numerals",
	     .Categories = {u"PartOfSpeech", u"NumeralType", u"Case", u"Number", u"Gender", u"Animacy", u"Government"},
	     .Condition = u"Numeral",
	     .LexicalLevels = {counting}});
	russian.SyntParadigms.Add({.Name = u"Function words",
	                           .Categories = {u"PartOfSpeech"},
	                           .Condition = u"Conjunction | Particle | Interjection | Predicative"});
}
