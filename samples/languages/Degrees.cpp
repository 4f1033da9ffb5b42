#include "languages/Syntax.h"

using namespace DictionaryWriter;

// "Bigger", "more central", «самый большой»; and what something is compared with.
std::vector<CParadigmLevel> DescribeDegrees(CLanguage& language, const CDegrees& degrees)
{
	using enum TGrammarCategoryKind;
	language.SurfaceSlots.Add({.Name = u"DegreeWord", .AgreementRule = degrees.Agreement, .CanBeRight = false});
	language.AddCategory(UniversalSyntactic, u"DegreeWord", {u"NoDegreeWord", u"WithMore", u"WithMost"});
	std::vector<CForm> words = MarkedForms(
		language, u"DegreeWord", {{u"WithMore", degrees.More, u"Positive"}, {u"WithMost", degrees.Most, u"Positive"}});
	words.insert(words.begin(), {u"NoDegreeWord"});

	AddSlotOfPhrase(language, {.Name = u"Standard",
	                           .SemanticSlots = {u"Standard"},
	                           .FillerCondition = u"AsStandard",
	                           .CanBeLeft = false,
	                           .RightPunctuators = degrees.AroundStandard});
	language.AddCategory(UniversalSyntactic, u"Standard", {u"NoStandard", u"WithStandard"});
	const CForm compared = {
		.Grammeme = u"WithStandard", .Slots = {{u"Standard"}}, .Condition = u"Predicate, Comparative | WithMore"};
	return {language.SyntParadigms.AddLevel(u"DegreeWord", words),
	        language.SyntParadigms.AddLevel(u"Standard", {{u"NoStandard"}, compared})};
}
