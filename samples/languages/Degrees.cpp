#include "languages/Syntax.h"

using namespace DictionaryWriter;

// "Bigger", "more central", «самый большой»; and what something is compared with.
std::vector<CParadigmLevel> DescribeDegrees(CLanguage& language, const CDegrees& degrees)
{
	using enum TGrammarCategoryKind;
	language.SurfaceSlots.Add({.Name = u"DegreeWord", .AgreementRule = degrees.Agreement, .CanBeRight = false});
	language.AddCategory(UniversalSyntactic, u"DegreeWord", {u"NoDegreeWord", u"WithMore", u"WithMost", u"WithVery"});
	std::vector<CForm> words = MarkedForms(language, u"DegreeWord",
	                                       {{u"WithMore", degrees.More, u"Positive"},
	                                        {u"WithMost", degrees.Most, u"Positive"},
	                                        {u"WithVery", degrees.Very, u"Positive"}});
	words.back().Quality = 1024; // «очень старая собака спит»: the dog doesn't sleep very much
	words.insert(words.begin(), {u"NoDegreeWord"});

	AddSlotOfPhrase(language, {.Name = u"Standard",
	                           .SemanticSlots = {u"Standard"},
	                           .FillerCondition = u"AsStandard",
	                           .CanBeLeft = false,
	                           .RightPunctuators = degrees.AroundStandard});
	// "Ten years old", «на год старше».
	language.SurfaceSlots.Add({.Name = u"Extent", .SemanticSlots = {u"Extent"}, .FillerCondition = u"AsExtent"});
	language.AddCategory(UniversalSyntactic, u"Extent", {u"NoExtent", u"WithExtent"});
	const CForm measured = {.Grammeme = u"WithExtent", .Slots = {{u"Extent"}}, .Condition = degrees.Measured};
	language.AddCategory(UniversalSyntactic, u"Standard", {u"NoStandard", u"WithStandard"});
	const CForm compared = {
		.Grammeme = u"WithStandard", .Slots = {{u"Standard"}}, .Condition = u"Predicate, Comparative | WithMore"};
	return {language.SyntParadigms.AddLevel(u"DegreeWord", words),
	        language.SyntParadigms.AddLevel(u"Standard", {{u"NoStandard"}, compared}),
	        language.SyntParadigms.AddLevel(u"Extent", {{u"NoExtent"}, measured})};
}
