/*
 * Relates sentences such as "it is cold" to what they mean, in which the empty "it" has no place,
 * and puts the "it" back when a sentence is worded. The words and the slot for the person
 * concerned are described first; the rules then build on their classes and slots. Analysis rules
 * turn what was read into a meaning, and wording rules go the other way. A rule gives a child a
 * name in its condition, such as "it" or "deed", and its action moves, changes or deletes the
 * child by that name.
 */
#include "languages/Transformations.h"
#include "languages/Vocabulary.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "It is a pity that he sleeps", "it is time to go".
void English::AddWordsOfJudgements(CLanguage& english)
{
	english.Words({u"Adjective"}).UsedAs(u"Ungraded").Rigid(u"a pity", {u"Regrettableness"});
	english.Words({u"Adjective"}).UsedAs(u"Ungraded").Unusual().Rigid(u"a good thing", {u"Good"});
	// "Fun" and "time" are described as adjectives, so "it is fun" is built like "it is good", and
	// CountedAs notes that they are nouns.
	english.CountedAs.emplace_back(&english.Words({u"Adjective"}).UsedAs(u"Ungraded").Rigid(u"fun", {u"BeingFun"}),
	                               u"Noun");
	english.CountedAs.emplace_back(&english.Words({u"Adjective"}).Rigid(u"time", {u"HighTime"}), u"Noun");
	english.Vocabulary->Govern(english.Meaning(u"Regrettableness"), {u"it that", u"it to do"});
}

// "It is hard for me to read": who will read.
void English::DeclareExperiencer(CLanguage& english)
{
	// A filler has to be nominal and to come with "for". "Of" is taken too, but in analysis alone:
	// "nice of you" is understood, yet the slot is worded with "for". The filler becomes an Agent,
	// which the rule about "nice of you to help" below looks for.
	AddSlotOfPhrase(english, {.Name = u"Experiencer",
	                          .SemanticSlots = {u"Agent"},
	                          .FillerCondition = u"Nominal, For | (Of, #Analysis)",
	                          .CanBeLeft = false});
}

// Who doesn't care is indifferent.
static CRule turnIndifference()
{
	// Swaps the polarity: "he doesn't care" is negative as read and becomes a plain
	// BeingIndifferent, while "he cares" becomes a negative one. FirstOf matters, since a second
	// swap would undo the first. As the swap is its own inverse, the same rule serves analysis and
	// wording.
	return Provided(CheckSemanticClass(u"care/BeingIndifferent"),
	                FirstOf({Production(CheckSemanteme(u"Negative"), Default({u"Polarity"})),
	                         Production({}, SetSemanteme(u"Negative"))}));
}

// "It is important to read", "it is cold here": nothing is meant by "it". But "the book is easy to read" says that it
// is easy to read the book.
void English::AddMeaningOfJudgements(CLanguage& english)
{
	AddAnalysisRule(english, u"Not caring", turnIndifference());
	const CCondition isIt = {CheckSlot(u"Bearer"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")};
	const CCondition judges = CheckOr({CheckGrammeme(u"Judging"), CheckGrammeme(u"Demanding")});
	// "It is good here", but what is good may be anything.
	const CCondition isRatherThere = {IsAny({u"OfWorth", u"OfDifficulty"}),
	                                  CheckOr({CheckChild(NoVariable, TellsPlace()), HasRole(u"Time")})};
	// An ambient quality drops "it" at once if the "it" refers back to nothing. If it does refer
	// to something, a place, a time, an extent or a purpose has to show that the surroundings are
	// meant.
	const CCondition isAround = {
		CheckGrammeme(u"Ambient"),
		CheckOr({CheckChild(NoVariable, TellsPlace()), HasRole(u"Time"), HasRole(u"ToSuchExtent"),
	             HasRole(u"ForPurpose"), CheckNot(HasRole(u"Bearer", CheckController(NoVariable)))})};
	// Without "it" the quality has no Bearer, which is what the wording rule of the same name
	// looks for when it adds one.
	AddAnalysisRule(
		english, u"It",
		Production({CheckOr({judges, isRatherThere, isAround}), CheckChild("it", isIt)}, DeleteVariable("it")));
	// "It is cold", "the soup is cold" are no feelings.
	const auto sayOfWeather = [&](std::u16string_view feeling, std::u16string_view quality,
	                              std::u16string_view qualityOfThings) {
		// Beings are left out of the things, so "the dog is cold" stays a feeling.
		const CCondition isNothing = {CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")},
						 isThing = {CheckGrammeme(u"Noun"), CheckNot(CheckSemanticClass(u"Being"))};
		const auto feels = [&](const CCondition& agent) {
			return CCondition{CheckSemanticClass(feeling), CheckChild("it", {CheckSlot(u"Agent"), agent})};
		};
		const CCondition isTime = IsAny({u"Period", u"Weather"});
		// The order of the cases matters. The first is the second with one more condition, so it
		// would never be reached after it. A time is a noun too, so "the summer is hot" has to be
		// tried before things in general: it becomes hot/HotTime, while "the soup is hot" falls
		// through to hot/Hot. In both, the Agent of the feeling becomes the Bearer of the quality.
		AddAnalysisRule(english, u"Weather, not " + std::u16string(feeling),
		                FirstOf({Production({feels(isNothing),
		                                     CheckGrammeme(u"#HasPreviousConjunct")}, // "don't touch it, it's hot"
		                                    {SetSemanticClass(qualityOfThings), DeleteVariable("it")}),
		                         Production(feels(isNothing), {SetSemanticClass(quality), DeleteVariable("it")}),
		                         Production(feels(isTime), // "the summer is hot"
		                                    {SetSemanticClass(quality), ModifyVariable("it", SetSlot(u"Bearer"))}),
		                         Production(feels(isThing), {SetSemanticClass(qualityOfThings),
		                                                     ModifyVariable("it", SetSlot(u"Bearer"))})}));
	};
	// Just "hot" has one class for weather and another for things. For "cold" and "late" the two
	// are the same, and the cases differ only in what becomes of the subject.
	sayOfWeather(u"FeelingCold", u"cold/Coldness", u"cold/Coldness");
	sayOfWeather(u"FeelingHot", u"hot/HotTime", u"hot/Hot");
	sayOfWeather(u"BeingLate", u"late/Lateness", u"late/Lateness");
	// "It was very cold", but "I am very cold".
	const CCondition isVery = {CheckSlot(u"Manner"), CheckSemanticClass(u"Much")};
	// "Very" is folded into the degree of the quality, and its own child goes, or the extent would
	// be told twice.
	AddAnalysisRule(english, u"Very cold weather",
	                Production({CheckSemanticClass(u"Quality"), CheckGrammeme(u"Verb"), CheckChild("very", isVery)},
	                           {SetSemanteme(u"High"), DeleteVariable("very")}));
	const CCondition isSomebody = {CheckSlot(u"Bearer"),
	                               CheckOr({SpeaksOrListens(), CheckSemanteme(u"Male"), CheckSemanteme(u"Female")})};
	for (const auto& [quality, feeling] :
	     {std::pair(u"cold/Coldness", u"FeelingCold"), std::pair(u"hot/Hot", u"FeelingHot")})
		AddAnalysisRule(
			english, u"Very " + std::u16string(feeling),
			Production({CheckSemanticClass(quality), CheckSemanteme(u"High"), CheckChild("who", isSomebody)},
		               {SetSemanticClass(feeling), Default({u"Degree"}), ModifyVariable("who", SetSlot(u"Agent")),
		                NewChild(SetSemanticClass(u"very/Much"), SetSlot(u"Manner"))}));
	// "It is too cold to go outside": nobody in particular does.
	const CCondition isIdle = {CheckSlot(u"ForPurpose"), CheckNot(HasTense()),
	                           CheckChild("it", CheckSurfaceSlot(u"Subject"))};
	// If the quality has a Bearer or an Agent, the rule doesn't apply, and the deed keeps its
	// subject.
	AddAnalysisRule(english, u"Too cold to do so",
	                Production({CheckSemanticClass(u"Quality"), CheckNot(HasRole(u"Bearer")),
	                            CheckNot(HasRole(u"Agent")), CheckChild("deed", isIdle)},
	                           ModifyVariable("deed", DeleteVariable("it"))));
	// Like isIt above, but a verb of change has its subject as Agent, where a quality has a
	// Bearer.
	const CCondition isOnlyIt = {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")};
	AddAnalysisRule(english, u"It is getting dark",
	                Production({CheckSemanticClass(u"GettingDifferent"), HasRole(u"Quality", CheckGrammeme(u"Ambient")),
	                            CheckChild("it", isOnlyIt)},
	                           DeleteVariable("it")));
	// "He is ill" tells of him what "he is sick" does.
	AddAnalysisRule(english, u"Ill",
	                Production({CheckSemanticClass(u"BeingIll"), CheckNot(HasRole(u"Object")),
	                            CheckChild("who", CheckSlot(u"Agent"))},
	                           {SetSemanticClass(u"ill/Sick"), ModifyVariable("who", SetSlot(u"Bearer"))}));
	// "That is true" becomes "that is the truth": the fact turns from Bearer into Agent, and a new
	// child is what it is identified with. "It is true that he sleeps" has a Content and is left
	// alone.
	AddAnalysisRule(
		english, u"What is true is the truth", // «это правда»
		Production({CheckSemanticClass(u"true/True"), CheckGrammeme(u"Predicate"), CheckNot(HasRole(u"Content")),
	                CheckNot({CheckSlot(u"Content"), CheckGrammeme(u"IndirectQuestion"),
	                          CheckNot(CheckGrammeme(u"Statement"))}),
	                CheckChild("fact", CheckSlot(u"Bearer"))},
	               {SetSemanticClass(u"be/Existence"), Default({u"Degree"}), ModifyVariable("fact", SetSlot(u"Agent")),
	                NewChild(SetSemanticClass(u"truth/Truth"), {SetSlot(u"Identity"), SetSemanteme(u"Singular")})}));
	// "He is bored" tells of a state, so the Object becomes the one who feels it. With an Agent,
	// somebody or something does the boring, and the passive stays.
	AddAnalysisRule(english, u"Bored", // nobody need have done it
	                Production({CheckSemanticClass(u"bore/Boring"), CheckGrammeme(u"Passive"),
	                            CheckNot(HasRole(u"Agent")), CheckChild("who", CheckSlot(u"Object"))},
	                           {SetSemanticClass(u"BeingBored"), ModifyVariable("who", SetSlot(u"Agent"))}));
	// "It was nice of you to help": it is good that you did.
	const CCondition isNamedAgain = {CheckSurfaceSlot(u"Subject"), CheckController("who")};
	// In "it was nice of you to help", "you" is "who", and "again" is the unspoken subject of "to
	// help". That subject is deleted before "you" is attached in its place, so the deed has one
	// Agent. The past moves from the judgement to the deed: it is nice that you helped.
	AddAnalysisRule(
		english, u"What it was good of somebody to do",
		Production({CheckChild("who", {CheckSlot(u"Agent"), CheckGrammeme(u"Of")}),
	                CheckChild("deed", {CheckSlot(u"Content"), CheckChild("again", isNamedAgain)})},
	               {Default({u"Tense"}), SetSemanteme(u"Present"), DeleteVariable("again"),
	                ModifyVariable("deed", {SetSemanteme(u"Past"), AttachChild("who", SetSlot(u"Agent"))})}));
	// "The book is easy to read": the book leaves the quality and becomes the Object of reading. A
	// deed that has an Object already is left alone, or it would get two.
	AddAnalysisRule(english, u"What it is done to",
	                Production({CheckGrammeme(u"Judging"), CheckChild("thing", CheckSlot(u"Bearer")),
	                            CheckChild("deed", {CheckSlot(u"Content"), CheckNot(HasRole(u"Object"))})},
	                           ModifyVariable("deed", AttachChild("thing", SetSlot(u"Object")))));
}

void English::AddWordingOfJudgements(CLanguage& english)
{
	AddWordingRule(english, u"Not caring", turnIndifference());
	// The truth must have no children, as deleting it would lose whatever hangs on it.
	const CCondition isTruth = {CheckSlot(u"Identity"), CheckSemanticClass(u"Truth"), CheckNot(CheckChild(NoVariable))};
	AddWordingRule(english, u"What is the truth is true", // «это правда»
	               Production({CheckSemanticClass(u"Existence"), HasTense(), CheckChild("truth", isTruth),
	                           CheckChild("fact", {CheckSlot(u"Agent"), CheckSemanticClass(u"Shown")})},
	                          {SetSemanticClass(u"true/True"), DeleteVariable("truth"),
	                           ModifyVariable("fact", SetSlot(u"Bearer"))}));
	// "It is cold", "so that it isn't cold".
	const CCondition isSaidOfNothing = {CheckSemanticClass(u"Quality"), CheckNot(HasRole(u"Bearer")),
	                                    CheckOr({HasTense(), CheckSlot(u"ForPurpose")})};
	// The quality needs a tense or must be a purpose; one that merely describes a noun gets no
	// "it".
	AddWordingRule(english, u"It",
	               Production(isSaidOfNothing, NewChild(SetSemanticClass(u"it/Mentioned"), SetSlot(u"Bearer"))));
	const CCondition getsSo = {CheckGrammeme(u"Appearing"), HasRole(u"Quality"), CheckNot(HasRole(u"Agent")),
	                           CheckNot(HasRole(u"Object")), HasTense()};
	// The new child is an Agent, and the condition asks that there be none, so "it" isn't added a
	// second time.
	AddWordingRule(
		english, u"It turned out that somebody is ill",
		Production({CheckSemanticClass(u"TurningOut"), HasRole(u"Content"), CheckNot(HasRole(u"Agent")), HasTense()},
	               NewChild(SetSemanticClass(u"it/Mentioned"), SetSlot(u"Agent"))));
	AddWordingRule(english, u"It is getting dark",
	               Production(getsSo, NewChild(SetSemanticClass(u"it/Mentioned"), SetSlot(u"Agent"))));
	AddWordingRule(english, u"Making somebody happy",
	               Production({CheckSemanticClass(u"Doing"), HasRole(u"Quality")}, SetSemanticClass(u"make/Doing")));
	// "Made a chair", "made a mistake", but "did the dishes".
	const CCondition isMade = {IsAny({u"Furniture", u"Food", u"Drink", u"Device", u"Tool", u"Toy", u"Mistake",
	                                  u"Choice", u"Progress", u"Discovery", u"Attempt", u"List", u"Remark"})};
	// With an object outside this list the class stays as it was, which leaves "did the dishes"
	// with "do".
	AddWordingRule(
		english, u"What somebody makes",
		Production({CheckSemanticClass(u"Doing"), HasRole(u"Object", isMade)}, SetSemanticClass(u"make/Doing")));
}
