/*
 * GetNounPhrases puts together one description of how Russian noun phrases are built:
 * prepositions, dates, counting, and the agreement of a noun with what stands around it. An
 * agreement is a list of variants, each with the features that both sides share, then what the
 * first side must show, then what the second must. The helpers return the label of such a list or
 * add levels of preference to the classes of words. So a call also changes the language, and a
 * second call would add those levels again.
 */
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

CLabel Russian::AddAgreementWithNumeral(CLanguage& russian)
{
	// In «двум книгам» the noun shares its case with the numeral. In «две книги» it can't: two is
	// Few, and the noun must be CountedInNominative and Singular, which GetNounPhrases defines as
	// a genitive form. «Пять книг» is Numerous and asks for the same in the plural. That is why
	// those variants leave the case out of the shared features.
	return russian.AgreementRules.Add(
		u"Noun and numeral",
		{{// «Одну книгу», «двум книгам», «вижу двух кошек».
	      {{u"Case", u"Number", u"Gender", u"Animacy"}, u"Counted", u"Single"},
	      {{u"Case"}, u"Counted, Plural", u"Few | Numerous, Oblique"},
	      {{u"Case", u"Animacy"}, u"Counted, Plural, Accusative, Animate", u"Few"},
	      // «Две книги», «пять книг».
	      {{u"Gender"}, u"CountedInNominative, Singular", u"Few, Nominative"},
	      {{u"Gender", u"Animacy"}, u"CountedInAccusative, Singular, Inanimate", u"Few, Accusative"},
	      {{}, u"CountedInNominative, Plural", u"Numerous, Nominative"},
	      {{}, u"CountedInAccusative, Plural", u"Numerous, Accusative"},
	      {{}, u"CountedInNominative, Singular, Uncountable | Open", u"Numerous, Nominative"}, // «много воды»
	      {{}, u"CountedInAccusative, Singular, Uncountable | Open", u"Numerous, Accusative"},
	      {{}, u"Governed, Plural | (Singular, Uncountable)", u"Numerous, ZeroCase"}, // «больше еды»
	      {{}, u"Governed, Singular, #Analysis", u"Much", true},                      // «много шума»
	                                                             // Digits show no form of their own.
	      {{}, u"Counted, Singular", u"DigitOne | LikeOne"},
	      {{}, u"Counted, Plural, Oblique", u"LikeTwo | LikeFive"},
	      {{}, u"Counted, Plural, Accusative, Animate", u"LikeTwo"},
	      {{}, u"Singular, CountedInNominative | (CountedInAccusative, Inanimate)", u"LikeTwo"},
	      {{}, u"Plural, Governed", u"LikeFive"},
	      {{}, {}, u"InDigits, AnyDigits"},
	      {{}, u"Uninflected"}},
	     AgreementInEnquiry()});
}

// «Что-то странное», «кого-то другого», but «ничего нового».
static CLabel addAgreementOfQualityAndPronoun(CLanguage& russian)
{
	// After «ничего» the quality stands in the genitive and shares only number and gender, while
	// «что-то странное» shares the case too. A comparative such as «подешевле» has no forms to
	// agree with, so nothing is asked of it.
	return russian.AgreementRules.Add(u"Pronoun and quality",
	                                  {{{{u"Case", u"Number", u"Gender"}, u"~Negative | ~Neuter, ~Accusative | Neuter"},
	                                    {{u"Number", u"Gender"}, u"Masculine, Accusative", u"Accusative, Animate"},
	                                    {{u"Number", u"Gender"}, u"Negative, Neuter", u"Genitive"},
	                                    {{}, {}, u"Comparative"}}});
}

// «Пьёт кофе», «надела пальто»: a noun without cases is seldom an instrument.
static void describeNounsWithoutCases(CLanguage& russian)
{
	// The two conditions together cover every form, so the instrumental is not forbidden but only
	// rated 2048 lower than the rest.
	const CParadigmLevel seldomInstruments = russian.SyntParadigms.AddLevel(
		u"Commonness", {{.Grammeme = u"AnyCommonness", .Condition = u"~Instrumental"},
	                    {.Grammeme = u"AnyCommonness", .Condition = u"Instrumental", .Quality = -2048}});
	for (const std::u16string_view noun :
	     {u"пальто/Coat", u"кофе/Coffee", u"какао/Cocoa", u"кино/Movie", u"радио/Radio", u"фото/Photo", u"видео/Video",
	      u"метро/Subway", u"такси/Taxi", u"кафе/Cafe", u"пианино/Piano"})
		russian.LexicalClass(noun).PrivateParadigmLevels.push_back(seldomInstruments);
}

// «Мы были в Италии»: there is but one.
static void describeNamesOfPlaces(CLanguage& russian)
{
	// A plural such as «две Америки» can still be read, at a cost of 2048.
	const CParadigmLevel mostlySingular = russian.SyntParadigms.AddLevel(
		u"Commonness", {{.Grammeme = u"AnyCommonness", .Condition = u"~Plural"},
	                    {.Grammeme = u"AnyCommonness", .Condition = u"Plural", .Quality = -2048}});
	for (CLanguage::CClass& word : russian.Classes.All()) {
		// A name is told by its first letter: «Италия» changes when put in lower case, «город»
		// doesn't. front() needs at least one letter, so no class may have an empty name.
		const bool isName = word.Name.front() != ToLowerCase(word.Name.front());
		// Meanings such as "Place" begin with a capital too, so the type has to be checked as
		// well.
		if (isName && word.Type == CLanguage::CClass::TType::Lexical && word.IsBelow(russian.Meaning(u"Place")))
			word.PrivateParadigmLevels.push_back(mostlySingular);
	}
}

CNounPhrases Russian::GetNounPhrases(CLanguage& russian)
{
	describeNamesOfPlaces(russian);
	describeNounsWithoutCases(russian);
	std::vector<CMarkedForm> prepositions = FormsWithPreposition(GetPrepositions());
	// The case decides between two meanings of one preposition: «в доме» is inside, «в дом» is
	// into. So the same class is listed again under another label, with the accusative as its
	// condition.
	prepositions.push_back({u"Into", u"в/Inside", u"InAccusative, ~Free"}); // «в него»
	// A rough hour is read from «часов в пять» but written as «около пяти»: #Analysis and
	// #Synthesis keep each form to one direction.
	prepositions.push_back({u"AroundHour", u"часов в/Inside", u"InAccusative, ~Free, #Analysis"});
	prepositions.push_back({u"NearHour", u"около/Beside", u"InGenitive, ~Free, #Synthesis"});
	prepositions.push_back({u"Onto", u"на/Surface", u"InAccusative, ~Free"});
	prepositions.push_back({u"ToUnder", u"под/Beneath", u"InAccusative, ~Free"}); // «под кровать»
	// «Чем» is written with the nominative only; the accusative is accepted when reading.
	prepositions.push_back({u"Than", u"чем/Comparison", u"InNominative | (InAccusative, #Analysis)"});
	prepositions.push_back({u"As", u"как/Comparison", u"InNominative"});
	russian.SurfaceSlots.Add({.Name = u"YearWord", .CanBeLeft = false});
	// «В 1999 году»: the preposition and the word for the year are both bound to fixed classes.
	// The condition and the quality are left to the caller, which gives 1024 for reading, so that
	// a date wins over a number of years, and 0 for writing.
	const auto inYear = [&](std::u16string condition, std::int32_t quality) {
		return CForm{.Grammeme = u"InYear",
		             .Slots = {{u"Preposition", {}, &russian.LexicalClass(u"в/Inside")},
		                       {u"YearWord", {}, &russian.LexicalClass(u"году/Connection")}},
		             .Condition = std::move(condition),
		             .Quality = quality};
	};
	// The noun comes before its number here, which is why RoughQuantity is also the slot named in
	// BehindCore. It is only read, and only with words of time.
	const auto roughly = [](std::u16string grammeme) { // «минут сорок»
		return CForm{.Grammeme = std::move(grammeme),
		             .Slots = {{u"RoughQuantity"}},
		             .Condition = u"Genitive, Temporal, #Analysis"};
	};
	const CAgreementVariantDescription unknown = {{}, u"Uninflected"};
	// Attributes, pointers and possessors all use this agreement, so a change reaches all three.
	// In «две старые книги» the noun is a genitive singular and the attribute a plural, so the
	// variant for governed nouns shares no feature and names the allowed forms instead.
	const CLabel inForm = russian.AgreementRules.Add(
		u"Noun and attribute", {{{{u"Case", u"Number", u"Gender", u"Animacy"}},
	                             // «Эти две старые книги», but «много холодной воды».
	                             {{}, u"Governed, ~Uncountable", u"Plural, Nominative | Genitive | Accusative"},
	                             // «Ту же», «те же»: words that the morphology lacks tell no more than they must.
	                             {{u"Case", u"Number", u"Gender"}, {}, u"NoAnimacy, ~NoGender, #Analysis"},
	                             {{u"Case", u"Number"}, {}, u"NoAnimacy, NoGender, #Analysis"},
	                             unknown}});
	// A counted noun may be a genitive while the whole phrase acts as a nominative or an
	// accusative. So Counting has two grammemes with the same condition, and the agreement with
	// numerals tells them apart. A relative clause closed by a comma is preferred when reading,
	// since the variant without it costs 256.
	return {.Categories = {u"Case", u"Number", u"Person", u"Gender", u"Animacy", u"PronounForm", u"Digits", u"Paucity"},
	        .Negation = {u"не/Negation"},
	        .Prepositions = prepositions,
	        .WithoutPreposition = u"~AfterPreposition",
	        .Postpositions = FormsWithPreposition(GetPrepositions(), true),
	        .Dates = {inYear(u"Numeral, #Analysis", 1024), inYear(u"Numeral, #Synthesis", 0)}, // not a counted year
	        .Counting = {{.Grammeme = u"Uncounted", .Condition = u"TellsNumber, ~AfterFew"},
	                     {.Grammeme = u"Counted", .Slots = {{u"Quantity"}}, .Condition = u"~AfterFew"},
	                     {.Grammeme = u"CountedInNominative", .Slots = {{u"Quantity"}}, .Condition = u"Genitive"},
	                     {.Grammeme = u"CountedInAccusative", .Slots = {{u"Quantity"}}, .Condition = u"Genitive"},
	                     roughly(u"CountedInNominative"),
	                     roughly(u"CountedInAccusative")},
	        .AskedOfThis = u"это/Connection",
	        .RelativeOwner = u"Genitive", // «собака которого»
	        .RelativeOwnerIsBehind = true,
	        .Attribute = inForm,
	        .QualityOfPronoun = addAgreementOfQualityAndPronoun(russian),
	        .Pointer = inForm,
	        .Possessor = inForm,
	        .Numeral = AddAgreementWithNumeral(russian),
	        .Tens = russian.AgreementRules.Add(u"Numeral and tens", {{{{u"Case"}}, {{}, {}, u"ZeroCase"}}}),
	        .Multiplier = russian.AgreementRules.Add(
				u"Thousands and their number",
				{{{{u"Gender"}, {}, u"Nominative"}, {{}, {}, u"InDigits | ~Nominative, InDigits | #Analysis"}}}),
	        .Whole = russian.AgreementRules.Add(u"Pronoun and whole", {{{{u"Case", u"Number"}}}}),
	        // A title shows its case, unless it is short like «проф.». In a row of unknown words each belongs to the
	        // one before it, like a genitive.
	        .Title = russian.AgreementRules.Add(u"Name and title", {{{{u"Case", u"Number"}, {}, u"~ZeroCase"},
	                                                                 {{}, u"Uninflected", u"~ZeroCase"},
	                                                                 {{}, {}, u"BeforeName, ZeroCase"}}}),
	        .Wording = russian.AgreementRules.Add(u"Name and wording",
	                                              {{{{u"Case", u"Number"}}, unknown, {{}, {}, u"Uninflected"}}}),
	        .RelativePronoun = russian.AgreementRules.Add(
				u"Noun and relative pronoun",
				{{{{u"Number", u"Gender", u"Animacy"}, u"Ungoverned, ~Pronoun | ~Neuter", u"~ThirdPerson"},
	              {{}, u"Governed | #Coordinated", u"Plural, ~ThirdPerson"},
	              {{}, u"Uninflected", u"~ThirdPerson"},
	              {{}, u"Pronoun, ~Neuter", u"ThirdPerson, Animate"},  // «тот, кто»
	              {{}, u"Pronoun, Plural", u"ThirdPerson, Inanimate"}, // «те, что»
	              {{}, u"Pronoun, Neuter", u"ThirdPerson"}}}),         // «всё, что»
	        // The end of the sentence takes the place of the second comma.
	        .AroundRelativeClause = {Between(russian, u"Comma", u"Comma"),
	                                 OnlyRead(Between(russian, u"Comma", u"Space", -256))},
	        .BehindCore = u"RoughQuantity",
	        .BehindNumber = u"Bounded"};
}
