#include "languages/Syntax.h"

using namespace DictionaryWriter;

// "Warmer than yesterday", "older than I thought", «не такой сильный, как раньше»: the word behind a comparison heads
// what tells of another time, place or opinion. Before a noun it is a preposition.
void AddWordsOfComparison(CLanguage& language, const CWordsOfComparison& words)
{
	const CWords conjunction = language.Words({u"Conjunction"});
	conjunction.UsedAs(u"AfterMore").Mean(words.Than, u"ComparedCase");
	language.IsRarer(*conjunction.UsedAs(u"AfterAs").Mean(words.As, u"ComparedCase").LexicalVariants.back(), 1);
	// "Works more than before"; beside an adjective it is a word of degree.
	language.Words({u"Adverb"}).Mean(words.More, u"ToHigherDegree");
	language.Words({u"Adverb"}).Mean(words.Less, u"ToLowerDegree");
	const CWords whole = language.Words({u"Particle"}).UsedAs(u"AfterMore"); // "earlier than usual"
	std::set<std::u16string_view> expressed;
	for (const auto& [phrase, meaning] : words.Phrases)
		(expressed.insert(meaning).second ? whole : whole.Unusual()).Rigid(phrase, {meaning});
}

void DescribeComparedCases(CLanguage& language)
{
	language.SurfaceSlots.Add({.Name = u"Opinion",
	                           .SemanticSlots = {u"Content"},
	                           .FillerCondition = u"Predicate, Statement, Unsubordinated",
	                           .CanBeLeft = false});
	const CForm opinion = {.Grammeme = u"WithCircumstances", .Slots = {{u"Opinion"}}};
	CSyntParadigms& paradigms = language.SyntParadigms;
	paradigms.Add({.Name = u"Words of comparison",
	               .Categories = {u"PartOfSpeech", u"Use"},
	               .Condition = u"Conjunction, AfterMore | AfterAs",
	               .UniversalLevels = {paradigms.AddLevel(u"Circumstances",
	                                                      {FormWithCircumstances(u"WithCircumstances"), opinion})},
	               .Order = {{u"Phrase", u"core, {Circumstances, Opinion}[Plain]"}}});
}
