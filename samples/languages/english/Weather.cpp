/*
 * Turns "it is raining" into a meaning where rain is what falls, and back again. Analysis replaces
 * the empty "it" with a child for the rain, and rules for "it may rain" or "it started raining"
 * then lift that child to the verb above. Wording goes the other way and puts "it" back. Verbs,
 * analysis and wording all loop over one table.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "It is raining": the verb alone tells what falls.
namespace {

// Verb is a lemma and also the first half of a class name: "rain" gives "rain/Precipitating".
// Falling is the class of what comes down.
struct CWeather {
	std::u16string_view Verb;
	std::u16string_view Falling;
};
// A new kind here gets its verb, analysis and wording from the loops below. What falls must count
// as Precipitation too, or "it is going to" won't take it.
constexpr CWeather kinds[] = {{u"rain", u"Rain"}, {u"snow", u"Snow"}, {u"hail", u"Hail"}};

} // namespace

void English::AddVerbsOfWeather(CLanguage& english)
{
	for (const CWeather& weather : kinds)
		english.Words({u"Verb"}).Unusual().Mean(weather.Verb, u"Precipitating");
}

void English::AddMeaningOfWeather(CLanguage& english)
{
	for (const CWeather& weather : kinds) {
		AddAnalysisRule(english, u"It " + std::u16string(weather.Verb) + u"s",
		                Production({CheckSemanticClass(std::u16string(weather.Verb) + u"/Precipitating"),
		                            CheckChild("it", CheckSlot(u"Agent"))},
		                           {DeleteVariable("it"), NewChild(SetSemanticClass(weather.Falling),
		                                                           {SetSlot(u"Agent"), SetSemanteme(u"Singular"),
		                                                            SetSemanteme(u"Indefinite")})}));
	}
	// "I think it's going to rain": that is where nothing goes.
	const CCondition isOnlyIt = {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")};
	const CCondition isWeather = {CheckSlot(u"Content"), CheckSemanticClass(u"Precipitating"),
	                              CheckChild("rain", CheckSlot(u"Agent"))};
	// The rain found in the clause becomes the agent of "may", and the clause names it again.
	AddAnalysisRule(english, u"It may rain",
	                Production({IsAny({u"Ability", u"Duty", u"Advisability"}), CheckChild("it", isOnlyIt),
	                            CheckChild("weather", isWeather)},
	                           {DeleteVariable("it"), AttachChild("rain", SetSlot(u"Agent")),
	                            ModifyVariable("weather", NameAgain("rain"))}));
	// Here "rain" was read as a noun, the aim of going. Going itself turns into the falling, with
	// tense and course put back to their defaults for the future.
	AddAnalysisRule(
		english, u"It is going to rain",
		Production({CheckSemanticClass(u"Going"), CheckSemanteme(u"Ongoing"), CheckChild("it", isOnlyIt),
	                CheckChild("rain", {CheckSlot(u"Aim"), CheckSemanticClass(u"Precipitation")})},
	               {SetSemanticClass(u"Precipitating"), Default({u"Tense", u"Course"}), SetSemanteme(u"Future"),
	                DeleteVariable("it"), ModifyVariable("rain", {SetSlot(u"Agent"), SetSemanteme(u"Indefinite")})}));
	const CCondition isRain = {CheckSlot(u"Content"), CheckSemanticClass(u"Precipitating"),
	                           CheckChild("rain", CheckSlot(u"Agent"))};
	AddAnalysisRule(english, u"It is supposed to rain",
	                Production({CheckSemanticClass(u"be supposed/Duty"), CheckChild("it", CheckSlot(u"Agent")),
	                            CheckChild("deed", isRain)},
	                           {DeleteVariable("it"), AttachChild("rain", SetSlot(u"Agent")),
	                            ModifyVariable("deed", NameAgain("rain"))}));
	// «Начался дождь», «дождь прекратился».
	for (const auto& [deed, event] :
	     {std::pair(u"Beginning", u"GettingStarted"), std::pair(u"Ceasing", u"ComingToStop")}) {
		const auto weatherWith = [](const CCondition& child) {
			return CheckChild("weather", {CheckSlot(u"Content"), CheckSemanticClass(u"Precipitating"), child});
		};
		// In "it started raining an hour ago" the hour may hang on the raining. It moves up to the
		// beginning, since the next rule deletes that clause.
		AddAnalysisRule(english, u"When rain " + std::u16string(event),
		                Production({CheckSemanticClass(deed),
		                            weatherWith(CheckChild("when", CheckOr({CheckSlot(u"Ago"), CheckSlot(u"Time")})))},
		                           AttachChild("when")));
		// "It started raining" is Beginning with "it" and a clause of rain; it ends as
		// GettingStarted with the rain as agent and no clause.
		AddAnalysisRule(english, u"Rain " + std::u16string(event),
		                Production({CheckSemanticClass(deed), CheckChild("it", CheckSlot(u"Agent")),
		                            weatherWith(CheckChild("rain", CheckSlot(u"Agent")))},
		                           {SetSemanticClass(event), DeleteVariable("it"),
		                            AttachChild("rain", SetSlot(u"Agent")), DeleteVariable("weather")}));
	}
}

// But "heavy rain is falling".
void English::AddWordingOfWeather(CLanguage& english)
{
	for (const CWeather& weather : kinds) {
		// Rain with a child, such as "heavy", fails here and keeps its noun, for "it rains" has no
		// place for the quality.
		const CCondition falls = {CheckSlot(u"Agent"), CheckSemanticClass(weather.Falling),
		                          CheckNot(CheckChild(NoVariable))};
		AddWordingRule(english, u"It " + std::u16string(weather.Verb) + u"s",
		               Production({CheckSemanticClass(u"Precipitating"), CheckChild("it", falls)},
		                          {SetSemanticClass(std::u16string(weather.Verb) + u"/Precipitating"),
		                           ModifyVariable("it", {SetSemanticClass(u"it/Mentioned")})}));
	}
}
