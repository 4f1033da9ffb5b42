#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

void Russian::DescribeTerms(CLanguage& russian)
{
	using enum TGrammarCategoryKind;
	russian.AddCategory(UniversalSyntactic, u"Quantity",
	                    {u"Uncounted", u"Counted", u"CountedInNominative", u"CountedInAccusative"});
	russian.AddCategory(UniversalSyntactic, u"Novelty", {u"OfSomethingKnown", u"OfSomethingNew"});
	russian.AddCategory(UniversalSyntactic, u"SubjectGender",
	                    {u"MasculineSubject", u"FeminineSubject", u"NeuterSubject", u"PluralSubject"});
	DescribeSyntacticTerms(russian);

	// The case of a whole phrase. In «пять книг» it is that of the numeral, and the noun is in the genitive.
	CGrammarValueExpressions& terms = russian.Conditions;
	terms.Define(u"Numerous", u"Many | Much | Multiplied"); // «пять книг», «пять тысяч книг»
	terms.Define(u"Governed", u"CountedInNominative | CountedInAccusative");
	terms.Define(u"Ungoverned", u"Uncounted | Counted");
	terms.Define(u"InNominative", u"Nominative | ZeroCase | CountedInNominative");
	terms.Define(u"InGenitive", u"Genitive | ZeroCase, Ungoverned");
	terms.Define(u"InDative", u"Dative | ZeroCase");
	terms.Define(u"InAccusative", u"Accusative | ZeroCase | CountedInAccusative");
	terms.Define(u"InInstrumental", u"Instrumental | ZeroCase");
	terms.Define(u"InPrepositional", u"Prepositional | ZeroCase");
	terms.Define(u"Oblique", u"Genitive | Dative | Instrumental | Prepositional");

	terms.Define(u"LikeAdjective", u"Participle, Active, Short"); // «должен», «нужен»
	terms.Define(u"AsSubject", u"Bare, (~Belonging, InNominative) | (Belonging, Nominative, #Analysis)");
	terms.Define(u"AsObject", u"Bare, InAccusative | (Genitive, Ungoverned)"); // «не читает книги»
	terms.Define(u"AsIndirectObject", u"Bare, InDative");
	terms.Define(u"AsSureIndirectObject", u"NoPreposition");
	terms.Define(u"AsMovedIndirectObject", u"AsIndirectObject");
	terms.Define(u"AsMovedCircumstance", u"Nominal | Adverb");
	terms.Define(u"AsPerformer", u"Bare, InInstrumental");
	terms.Define(u"AsPredicative", u"Bare, InInstrumental | InNominative");
	terms.Define(u"AsImpression", u"Adjective, (Dependent, Instrumental) | Impressing");
	terms.Define(u"AsInfinitive", u"(Verb, Dependent, Infinitive | WithInfinitive) | BeingSo");
	terms.Define(u"AsFullInfinitive", u"Infinitive | WithInfinitive");
	terms.Define(u"AsDeedGoingOn", u"AsFullInfinitive");
	terms.Define(u"AsBareInfinitive", u"Infinitive | WithInfinitive");
	terms.Define(u"AsPurposeClause", u"Statement, TellingForPurpose");
	terms.Define(u"AsIndirectQuestion", u"Predicate, Question");

	terms.Define(u"AsPossessor", u"NoPreposition, Belonging");
	terms.Define(u"AsGroup", u"Nominal, From | (NoPreposition, InGenitive, #Synthesis)");
	terms.Define(u"AsOwner", u"Substantive, NoPreposition, InGenitive");
	terms.Define(u"AsHeading", u"InNominative");
	terms.Define(u"AsAnswer", u"InNominative");
	// «Чем та», «старше твоей»: their noun was named before.
	terms.Define(u"AsMeasurement", u"Temporal, Onto");
	terms.Define(u"AsStandard", u"Nominal | (Pronoun, Demonstrative | Belonging), (NoPreposition, InGenitive) | Than");
	terms.Define(u"AsDifference", u"Temporal, Onto");

	// A translation may need other prepositions than these roles mostly have: «на собрании», «у учителя».
	DefineRelations(
		russian, GetPrepositions(),
		{{u"Instrument", // «ножом», «чем?»
	      u"Substantive | (Pronoun, Interrogative | (Indefinite, Neuter)), NoPreposition, Instrumental, Inanimate"},
	     {u"Inside", u"(On | Into, #Synthesis)"},
	     {u"Surface", u"(Onto, #Synthesis)"}, // «на стол»
	     {u"Beneath", u"ToUnder"},
	     {u"Nearness", u"(On, Open) | (In | Behind, #Synthesis)"}, // «на вокзале», «в школе»
	     {u"Origin", u"(At, #Synthesis)"},
	     {u"Aim", u"(Into | Onto, ~Temporal) | (Before, #Synthesis)"}, // not «в пять часов», «на час»
	     {u"Purpose", u"(Beyond, ~Temporal | #Synthesis) | (Onto, #Synthesis)"}, // «на завтрак», «за пять рублей»
	     {u"Throughout", u"(Temporal, ~TellingWhen, NoPreposition, InAccusative, Singular | ~Uncounted | #Synthesis)"},
	     {u"ForTime", u"Temporal, Onto, Singular | ~Uncounted"}, // «приехал на неделю», but «посмотрел на часы»
	     {u"WithinTime", u"Temporal, Beyond"}, // «прочитал за два дня»
	     {u"NotLater", u"Temporal | Numeral, To"},
	     {u"FromNow", u"Temporal, Through"},
	     {u"Since", u"Off, Temporal | Numeral | (Substantive, #Synthesis)"},
	     {u"Until", u"Before, Temporal | Numeral | (Nominal, #Synthesis)"}});
	terms.Define(u"AsTime",
	             u"(Numeral, Into | InYear | AroundHour) | (TellingWhen, Into | (NoPreposition, InGenitive)) | "
	             u"(Temporal, Into, ~Undetermined | ~Uncounted | #Synthesis) | "
	             u"(Temporal, In | On) | (Uncountable, Into) | (NearHour, #Synthesis) | "
	             u"(Temporal, Plural, Along, #Synthesis)"); // «в тот день», «на этой неделе», «по пятницам»
}
